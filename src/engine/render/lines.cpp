/*
 * Draws a line as a flat ribbon built anew for each view, so that it faces that view's eye.
 * Enabling registers Show with the render world and disabling removes it, which matters because
 * the callback holds a plain pointer to the renderer. The one ribbon mesh is reused, so it holds
 * the shape for the last view only.
 */
#include "engine/render/effects.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

void LineRenderer::OnEnable() {
	RenderWorld::Get().AddEffect(*this, [this](EffectView& view) { Show(view); });
}
void LineRenderer::OnDisable() { RenderWorld::Get().RemoveEffect(*this); }

Box LineRenderer::MeshBounds() const {
	Box box;
	for (const Vec3& point : points) box.Add(Box::FromCentre(point, Vec3(width)));
	return box;
}

static const MaterialPtr& PlainLine() {
	static const MaterialPtr plain = [] {
		auto material = std::make_shared<Material>(Shader::Unlit(), "Line");
		// 0 shows both sides and 1 for the surface makes it blended, as Material::Values::Resolve
		// reads them.
		material->Set("_Cull", 0.f);
		material->Set("_Surface", 1.f);
		return material;
	}();
	return plain;
}

/// A half disc from one side of the line's end round to the other.
static void AddCap(Mesh& mesh, Vec3 end, Vec3 side, Vec3 outwards, int corners) {
	const uint32_t centre = uint32_t(mesh.vertices.size());
	mesh.vertices.push_back(end);
	// Four corners give six rim points and five triangles of 36 degrees each. The angle runs from
	// +side through outwards to -side.
	for (int i = 0; i <= corners + 1; ++i) {
		const float angle = Pi * float(i) / float(corners + 1);
		mesh.vertices.push_back(end + side * std::cos(angle) + outwards * std::sin(angle));
		if (i > 0) mesh.submeshes[0].insert(mesh.submeshes[0].end(), {centre, centre + i, centre + i + 1});
	}
}

void LineRenderer::Show(EffectView& view) {
	std::vector<Vec3> path; // relative to its first point, without stops
	for (const Vec3& point : points)
		if (path.empty() || glm::length(point - points[0] - path.back()) > 1e-6f) path.push_back(point - points[0]);
	if (path.size() < 2 || !(width > 0)) return;

	if (!ribbon) ribbon = std::make_shared<Mesh>("Line");
	ribbon->vertices.clear();
	ribbon->uv.clear();
	ribbon->submeshes.assign(1, {});
	std::vector<uint32_t>& corners = ribbon->submeshes[0];
	Vec3 firstSide{0}, side{0};
	for (size_t i = 0; i < path.size(); ++i) {
		// At the first point this difference is zero, and at the last point the next one is.
		const Vec3 before = Normalise(path[i] - path[i ? i - 1 : 0]);
		const Vec3 after = Normalise(path[std::min(i + 1, path.size() - 1)] - path[i]);
		const Vec3 toEye = view.eye - points[0] - path[i];
		side = glm::cross(before + after, toEye);
		const float length = glm::length(side);
		// When the line runs straight at the eye the cross product vanishes, and the view's right
		// stands in.
		side = length > 0 ? side / length : view.right;
		// Wider in a bend, so that the line itself keeps its width.
		const Vec3 along = before == Vec3(0) ? after : before;
		// The sine between side and segment: in a right-angled bend it is 0.71, so the half width
		// grows 1.41 times. The floor of 0.4 limits this to 2.5 times in sharp bends.
		const float bend = glm::length(glm::cross(side, Normalise(along)));
		side *= width / 2 / std::max(bend, 0.4f);
		if (i == 0) firstSide = side;
		ribbon->vertices.insert(ribbon->vertices.end(), {path[i] - side, path[i] + side});
		const uint32_t at = uint32_t(2 * i);
		// Two triangles join this pair of vertices to the one before: for the second point 0, 1, 2
		// and 2, 1, 3.
		if (i > 0) corners.insert(corners.end(), {at - 2, at - 1, at, at, at - 1, at + 1});
	}
	if (capVertices > 0) {
		const size_t last = path.size() - 1;
		AddCap(*ribbon, path[0], firstSide, Normalise(path[0] - path[1]) * (width / 2), capVertices);
		AddCap(*ribbon, path[last], side, Normalise(path[last] - path[last - 1]) * (width / 2), capVertices);
	}
	ribbon->Changed();
	view.Add(*ribbon, 0, material ? *material : *PlainLine(), glm::translate(Mat4(1), points[0]), colour);
}

} // namespace Torvella::Engine
