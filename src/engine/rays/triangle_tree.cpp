/*
 * Finds where a ray meets a mesh by walking a binary tree of boxes. The constructor copies the
 * usable triangles, and `Grow` reorders them while laying out the branches depth first, so that a
 * leaf is a plain range of `triangles`. `Hit` walks the branches with a stack of its own and
 * changes nothing in the tree. `Of` shares one tree per mesh id and version but holds it only
 * weakly, so a tree goes with its last user.
 */
#include "engine/rays/triangle_tree.h"

namespace Torvella::Engine {

static constexpr size_t TrianglesInLeaf = 4;

Box TriangleTree::Triangle::Bounds() const {
	Box box;
	box.Add(corner);
	box.Add(corner + edge1);
	box.Add(corner + edge2);
	return box;
}

TriangleTree::TriangleTree(const Mesh& mesh) {
	triangles.reserve(mesh.TriangleCount());
	for (const auto& corners : mesh.submeshes)
		for (size_t i = 0; i + 2 < corners.size(); i += 3) {
			const uint32_t a = corners[i], b = corners[i + 1], c = corners[i + 2];
			// A triangle with a corner beyond the vertices is left out whole, or the reads below
			// would leave the array.
			if (std::max({a, b, c}) >= mesh.vertices.size()) continue;
			const Vec3 corner = mesh.vertices[a];
			triangles.push_back({corner, mesh.vertices[b] - corner, mesh.vertices[c] - corner});
		}
	// Splitting starts at five triangles, so there are never more branches than triangles: 5 split
	// into 2 and 3, which makes 3 branches.
	branches.reserve(triangles.size());
	if (!triangles.empty()) Grow(0, triangles.size());
}

/// Splits at the middle triangle along the side on which their centres are spread out most.
void TriangleTree::Grow(size_t first, size_t count) {
	const size_t self = branches.size();
	Box box, centres;
	for (size_t i = first; i < first + count; ++i) {
		box.Add(triangles[i].Bounds());
		centres.Add(triangles[i].Centre());
	}
	branches.push_back({box, uint32_t(first), uint32_t(count)});
	if (count <= TrianglesInLeaf) return;

	const Vec3 spread = centres.Size();
	const int side = spread.x >= spread.y && spread.x >= spread.z ? 0 : spread.y >= spread.z ? 1 : 2;
	const auto begin = triangles.begin() + std::ptrdiff_t(first);
	const auto middle = begin + std::ptrdiff_t(count / 2);
	const auto place = [side](const Triangle& t) { return 3 * t.corner[side] + t.edge1[side] + t.edge2[side]; };
	// Only the halves matter, not the order within them. The sum compared is three times the
	// centre, which sorts alike. Halving by count comes to an end even where all centres coincide.
	std::nth_element(begin, middle, begin + std::ptrdiff_t(count),
					 [place](const Triangle& a, const Triangle& b) { return place(a) < place(b); });
	Grow(first, count / 2);
	// The first half now fills the branches from `self + 1` on, so the second begins at the
	// present end. This must be noted before the second `Grow` adds to them.
	branches[self].first = uint32_t(branches.size());
	branches[self].count = 0;
	Grow(first + count / 2, count - count / 2);
}

bool TriangleTree::Hit(const Ray& ray, float& distance, Vec3& normal) const {
	if (branches.empty()) return false;
	const auto invert = [](float side) { return 1 / (std::abs(side) < 1e-30f ? 1e-30f : side); }; // 0 · ∞ is no number
	const Vec3 inverse{invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
	const auto enters = [&](const Box& box) {
		// `distance` shrinks with each hit, so boxes that begin beyond the nearest one so far are
		// passed over.
		float enter = 0, leave = distance;
		for (int side = 0; side < 3; ++side) {
			const float a = (box.min[side] - ray.origin[side]) * inverse[side];
			const float b = (box.max[side] - ray.origin[side]) * inverse[side];
			enter = std::max(enter, std::min(a, b));
			leave = std::min(leave, std::max(a, b));
		}
		return enter <= leave;
	};
	const auto meets = [&](const Triangle& triangle) { // Möller and Trumbore
		const Vec3 across = glm::cross(ray.direction, triangle.edge2);
		const float size = glm::dot(triangle.edge1, across);
		if (size == 0) return false;
		const Vec3 way = ray.origin - triangle.corner;
		const float u = glm::dot(way, across) / size;
		const Vec3 turned = glm::cross(way, triangle.edge1);
		const float v = glm::dot(ray.direction, turned) / size;
		const float t = glm::dot(triangle.edge2, turned) / size;
		// Asked as a negated whole so that a NaN counts as a miss.
		if (!(u >= 0 && v >= 0 && u + v <= 1 && t >= 0 && t <= distance)) return false;
		distance = t;
		normal = glm::cross(triangle.edge1, triangle.edge2);
		return true;
	};

	bool hit = false;
	uint32_t waiting[64]; // halving 2^32 triangles goes no deeper
	size_t count = 0;
	waiting[count++] = 0;
	while (count > 0) {
		const uint32_t index = waiting[--count];
		const Branch& branch = branches[index];
		if (!enters(branch.box)) continue;
		if (branch.count == 0) {
			waiting[count++] = branch.first;
			waiting[count++] = index + 1;
		}
		for (uint32_t i = 0; i < branch.count; ++i)
			if (meets(triangles[branch.first + i])) hit = true;
	}
	return hit;
}

std::shared_ptr<const TriangleTree> TriangleTree::Of(const Mesh& mesh) {
	struct Known {
		std::weak_ptr<const TriangleTree> tree;
		uint32_t version = 0;
	};
	// Never destroyed, so it still stands while other statics are taken down at exit.
	static auto& known = *new std::unordered_map<uint64_t, Known>; // by the mesh's id
	Known& entry = known[mesh.id];
	std::shared_ptr<const TriangleTree> tree = entry.tree.lock();
	if (tree && entry.version == mesh.Version()) return tree;
	tree = std::make_shared<const TriangleTree>(mesh);
	entry = {tree, mesh.Version()};
	// `tree` holds the one just made, so its own entry outlasts the sweep.
	if (known.size() % 256 == 0) std::erase_if(known, [](const auto& other) { return other.second.tree.expired(); });
	return tree;
}

} // namespace Torvella::Engine
