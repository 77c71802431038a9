/*
 * Improves a triangle mesh in place by turning the shared edge of two flat triangles, and by
 * halving long edges to add points. Relayer works on the solid's own vectors and finds neighbours
 * through a table of directed edges, which must follow each change to the faces. WithoutSlivers
 * just turns edges; WithPointsForShade alternates turning and halving, from coarse to fine, within
 * a budget of vertices.
 */
#include "relaying.h"

#include "thinning.h"

namespace Torvella::Models {

namespace {

using Face = Solid::Face;

/// An edge as one of its two faces has it: from a corner to the next.
struct Side {
	uint32_t face, corner;
	uint32_t At(uint32_t steps) const { return (corner + steps) % 3; }
};
struct Edge {
	// Both sides join the same two points in opposite directions, so corner 0 of `one` is the
	// point at corner 1 of `other`.
	Side one, other;
};

// Direction matters: 1 to 2 and 2 to 1 are different keys, which is how a face finds its
// neighbour.
uint64_t Key(uint32_t from, uint32_t to) { return uint64_t(from) << 32 | to; }

void CopyCorner(Face& to, uint32_t corner, const Face& from, uint32_t fromCorner) {
	to.points[corner] = from.points[fromCorner];
	to.normals[corner] = from.normals[fromCorner];
	to.uv[corner] = from.uv[fromCorner];
	to.shade[corner] = from.shade[fromCorner];
}

class Relayer {
public:
	explicit Relayer(Solid& solid) : points(solid.points), faces(solid.faces) {
		sides.reserve(faces.size() * 3);
		for (uint32_t face = 0; face < faces.size(); ++face) Enter(face);
	}

	/// Delaunay's rule: an edge is turned while the two angles that face it make more than half a turn.
	void TurnEdges() {
		constexpr int MostRounds = 60;
		bool changed = true;
		for (int round = 0; changed && round < MostRounds; ++round) {
			changed = false;
			for (uint32_t face = 0; face < faces.size(); ++face)
				for (uint32_t corner = 0; corner < 3 && IsFlat(faces[face]); ++corner)
					if (const auto edge = EdgeAt({face, corner}); edge && ShouldTurn(*edge))
						Turn(*edge), changed = true;
		}
	}

	/// Halves long edges beside wide triangles, no two of one triangle. Returns the vertices that it cost.
	int HalveEdges(float spacing, int mostVertices) {
		constexpr float Wide = 0.3f;    // of the spacing
		constexpr float LongCrease = 2; // a point on a sharp edge costs two vertices
		std::vector<std::pair<float, Edge>> wanted;
		for (uint32_t face = 0; face < faces.size(); ++face)
			for (uint32_t corner = 0; corner < 3; ++corner) {
				const auto edge = EdgeAt({face, corner});
				if (!edge || faces[face].keep || faces[edge->other.face].keep) continue;
				const float length = glm::distance(Point(edge->one, 0), Point(edge->one, 1));
				const float area = std::max(DoubleArea(edge->one), DoubleArea(edge->other));
				// The doubled area is length times height, so the second test asks for a height
				// above 0.3 of the spacing. At a spacing of 10, a smooth edge must be longer than
				// 10 and a crease longer than 20, with a triangle higher than 3 beside it.
				if (length > spacing * (IsCrease(*edge) ? LongCrease : 1) && area > Wide * spacing * length)
					wanted.emplace_back(area, *edge);
			}
		std::ranges::stable_sort(wanted, std::greater{}, &std::pair<float, Edge>::first);
		std::vector<bool> cut(faces.size());
		int spent = 0;
		for (const auto& [area, edge] : wanted) {
			if (spent >= mostVertices) break;
			// Halving changes a face's corners, so other edges collected from that face no longer
			// describe it; they wait for the next pass.
			if (cut[edge.one.face] || cut[edge.other.face]) continue;
			cut[edge.one.face] = cut[edge.other.face] = true;
			spent += IsCrease(edge) ? 2 : 1;
			Halve(edge);
		}
		return spent;
	}

private:
	uint32_t Index(Side side, uint32_t steps) const { return faces[side.face].points[side.At(steps)]; }
	Vec3 Point(Side side, uint32_t steps) const { return Vec3(points[Index(side, steps)]); }
	Vec3 Normal(Side side, uint32_t steps) const { return faces[side.face].normals[side.At(steps)]; }
	float DoubleArea(Side side) const {
		return glm::length(glm::cross(Point(side, 1) - Point(side, 0), Point(side, 2) - Point(side, 0)));
	}

	void Enter(uint32_t face) {
		for (uint32_t corner = 0; corner < 3; ++corner)
			sides[Key(Index({face, corner}, 0), Index({face, corner}, 1))] = {face, corner};
	}
	/// Every edge once, and none where the surface is open.
	std::optional<Edge> EdgeAt(Side side) const {
		// Of the two directions, the one from the lower index speaks for the edge.
		if (Index(side, 0) > Index(side, 1)) return {};
		const auto twin = sides.find(Key(Index(side, 1), Index(side, 0)));
		return twin == sides.end() ? std::optional<Edge>() : Edge{side, twin->second};
	}
	// Must run before the faces change, because the keys are read from their present points.
	void Forget(const Edge& edge) {
		for (const Side side : {edge.one, edge.other}) sides.erase(Key(Index(side, 0), Index(side, 1)));
	}

	static bool IsFlat(const Face& face) {
		return !face.keep && !face.mapped &&
			   glm::dot(face.normals[0], face.normals[1] + face.normals[2]) > 2 * FlatCosine;
	}
	bool IsCrease(const Edge& edge) const { return glm::dot(Normal(edge.one, 0), Normal(edge.other, 1)) < SharpCosine; }

	bool ShouldTurn(const Edge& edge) const {
		// The margin on the angles keeps four points on a circle, where both diagonals are equally
		// good, from turning back and forth.
		constexpr float Level = 0.02f, Clearly = 0.01f; // mm; radians
		const Face &one = faces[edge.one.face], &other = faces[edge.other.face];
		const Vec3 normal = one.normals[0];
		if (!IsFlat(other) || one.kind != other.kind || glm::dot(normal, other.normals[0]) < FlatCosine) return false;
		const Vec3 a = Point(edge.one, 0), b = Point(edge.one, 1), c = Point(edge.one, 2), d = Point(edge.other, 2);
		for (const Vec3 point : {b, c, d})
			if (std::abs(glm::dot(point - a, normal)) > Level) return false;
		const auto angle = [&](Vec3 at) {
			return std::atan2(glm::length(glm::cross(a - at, b - at)), glm::dot(a - at, b - at));
		};
		// Besides the angles, both new triangles, a-d-c and b-c-d, must face along the normal,
		// which rules out quads that aren't convex. The new diagonal must not exist yet, or its
		// entry would be overwritten.
		return angle(c) + angle(d) > Engine::Pi + Clearly && glm::dot(glm::cross(d - a, c - a), normal) > 0 &&
			   glm::dot(glm::cross(c - b, d - b), normal) > 0 &&
			   !sides.contains(Key(Index(edge.one, 2), Index(edge.other, 2)));
	}
	void Turn(const Edge& edge) {
		Forget(edge);
		Face &one = faces[edge.one.face], &other = faces[edge.other.face];
		// Faces a-b-c and b-a-d become a-d-c and b-c-d. Each copy reads a corner 2, which neither
		// overwrites, so no spare face is needed.
		CopyCorner(one, edge.one.At(1), other, edge.other.At(2));
		CopyCorner(other, edge.other.At(1), one, edge.one.At(2));
		Enter(edge.one.face), Enter(edge.other.face);
	}

	void Halve(const Edge& edge) {
		Forget(edge);
		points.push_back((points[Index(edge.one, 0)] + points[Index(edge.one, 1)]) / 2.0);
		for (const Side side : {edge.one, edge.other}) {
			const uint32_t from = side.At(0), to = side.At(1);
			// A copy, since push_back may move the faces. Triangle a-b-c with midpoint m becomes
			// a-m-c in place and m-b-c at the end. Both sides average their own normals, so a
			// crease stays sharp.
			Face second = faces[side.face];
			second.points[from] = uint32_t(points.size() - 1);
			second.normals[from] = Engine::Normalise(second.normals[from] + second.normals[to]);
			second.uv[from] = (second.uv[from] + second.uv[to]) / 2.f;
			second.shade[from] = (second.shade[from] + second.shade[to]) / 2;
			CopyCorner(faces[side.face], to, second, from);
			faces.push_back(second);
			Enter(side.face), Enter(uint32_t(faces.size() - 1));
		}
	}

	static constexpr float FlatCosine = 0.9999f;
	std::vector<glm::dvec3>& points;
	std::vector<Face>& faces;
	std::unordered_map<uint64_t, Side> sides; // by their two points
};

} // namespace

Solid WithoutSlivers(Solid solid) {
	Relayer(solid).TurnEdges();
	return solid;
}

Solid WithPointsForShade(Solid solid, float spacingMm, int mostVertices) {
	Relayer relayer(solid);
	// At a spacing of 10 the passes ask for 40, 30, 20, 20, 15, 15, 10 and 10. A pass cuts a
	// triangle once at most, hence the repeats.
	for (const float coarser : {4.f, 3.f, 2.f, 2.f, 1.5f, 1.5f, 1.f, 1.f}) {
		relayer.TurnEdges();
		mostVertices -= relayer.HalveEdges(coarser * spacingMm, mostVertices);
	}
	relayer.TurnEdges();
	return solid;
}

} // namespace Torvella::Models
