#include "thinning.h"

namespace Torvella::Models {

namespace {

using Face = Solid::Face;

constexpr float Rough = 0.05f; // mm: who allows more wants few points above all

float DistanceToLine(Vec3 p, Vec3 a, Vec3 b) {
	const Vec3 way = b - a;
	return glm::length(p - a - way * std::clamp(glm::dot(p - a, way) / std::max(glm::dot(way, way), 1e-12f), 0.f, 1.f));
}

float DistanceToTriangle(Vec3 p, Vec3 a, Vec3 b, Vec3 c) {
	const Vec3 ab = b - a, ac = c - a, normal = glm::cross(ab, ac), ap = p - a;
	const float area = glm::dot(normal, normal);
	if (area > 1e-14f) {
		const float v = glm::dot(glm::cross(ap, ac), normal) / area, w = glm::dot(glm::cross(ab, ap), normal) / area;
		if (v >= 0 && w >= 0 && v + w <= 1) return std::abs(glm::dot(ap, normal)) / std::sqrt(area);
	}
	return std::min({DistanceToLine(p, a, b), DistanceToLine(p, b, c), DistanceToLine(p, c, a)});
}

/// Pulls points one by one into a neighbour, as long as nobody would see it.
class Thinner {
public:
	Thinner(Solid& solid, float edges, float smooth) : points(solid.points), faces(solid.faces), most{edges, smooth} {
		around.resize(points.size());
		error.resize(points.size());
		locked.resize(points.size());
		gone.resize(faces.size());
		for (uint32_t i = 0; i < faces.size(); ++i)
			for (const uint32_t point : faces[i].points) {
				around[point].push_back(i);
				if (faces[i].keep || (faces[i].whole && smooth < Rough)) locked[point] = true;
			}
	}

	void Run() {
		// What costs nothing goes first: points along a straight rounding before those across it.
		for (const float now : {0.03f, 0.2f, 1.f}) {
			share = now;
			size_t left = points.size();
			for (size_t removed = left; removed > 10 + left / 300;) {
				removed = 0;
				touched.assign(points.size(), false);
				for (uint32_t point = 0; point < points.size(); ++point)
					if (!locked[point] && !touched[point] && !around[point].empty() && Remove(point)) ++removed;
				left -= removed;
			}
		}
		std::vector<Face> rest;
		for (uint32_t i = 0; i < faces.size(); ++i)
			if (!gone[i]) rest.push_back(faces[i]);
		faces = std::move(rest);
	}

private:
	Vec3 At(uint32_t point) const { return Vec3(points[point]); }
	static int CornerOf(const Face& face, uint32_t point) {
		return face.points[0] == point ? 0 : face.points[1] == point ? 1 : 2;
	}

	/// Do two faces go on into each other at a point they share?
	bool Smooth(const Face& one, const Face& other, uint32_t point) const {
		if (one.kind != other.kind || one.mapped != other.mapped) return false;
		const int a = CornerOf(one, point), b = CornerOf(other, point);
		if (glm::dot(one.normals[a], other.normals[b]) < SharpCosine) return false;
		const Vec2 gap = glm::abs(one.uv[a] - other.uv[b]);
		return !one.mapped || std::max(gap.x, gap.y) < 2e-3f;
	}

	struct Neighbour {
		uint32_t point;
		uint32_t before, after; // the faces on both sides of the way there
		bool crease;
	};
	/// False when the surface does not close round the point.
	bool FindNeighbours(uint32_t point) {
		ring.clear();
		for (const uint32_t index : around[point]) {
			const Face& face = faces[index];
			const int corner = CornerOf(face, point);
			ring.push_back({face.points[(corner + 1) % 3], ~0u, index, false});
		}
		for (const uint32_t index : around[point]) {
			const Face& face = faces[index];
			const uint32_t last = face.points[(CornerOf(face, point) + 2) % 3];
			bool found = false;
			for (Neighbour& neighbour : ring)
				if (neighbour.point == last) {
					if (neighbour.before != ~0u) return false;
					neighbour.before = index;
					found = true;
				}
			if (!found) return false;
		}
		for (Neighbour& neighbour : ring) {
			if (neighbour.before == ~0u) return false;
			const Face &one = faces[neighbour.before], &other = faces[neighbour.after];
			neighbour.crease = !Smooth(one, other, point) || !Smooth(one, other, neighbour.point);
		}
		return true;
	}

	/// The two ends of the way may share no other neighbour than the two corners beside it, or the surface would fold
	/// up.
	bool MayJoin(const Neighbour& to) const {
		int shared = 0;
		for (const uint32_t index : around[to.point])
			for (const uint32_t other : faces[index].points)
				if (other != to.point)
					for (const Neighbour& neighbour : ring) shared += neighbour.point == other;
		return shared == 4; // each of them is met twice
	}

	/// What the surface would stray, or infinity when it may not be done. `shape` tells how good the triangles come
	/// out.
	float Cost(uint32_t point, const Neighbour& to, const Neighbour* otherEnd, float& shape) const {
		const Vec3 here = At(point), there = At(to.point);
		float nearest = INFINITY;
		shape = 1;
		for (const uint32_t index : around[point]) {
			if (index == to.before || index == to.after) continue;
			const Face& face = faces[index];
			const int corner = CornerOf(face, point);
			const Vec3 b = At(face.points[(corner + 1) % 3]), c = At(face.points[(corner + 2) % 3]);
			const Vec3 before = glm::cross(b - here, c - here), after = glm::cross(b - there, c - there);
			const float area = glm::length(after),
						longest = std::max(
							{glm::dot(b - there, b - there), glm::dot(c - there, c - there), glm::dot(c - b, c - b)});
			if (area < 1e-4f * longest) return INFINITY;
			// A sliver's own direction tells nothing: its surface's does.
			const Vec3 normal =
				glm::length(before) > 1e-3f * longest ? before / glm::length(before) : face.normals[corner];
			if (glm::dot(normal, after) < 0.8f * area) return INFINITY;
			shape = std::min(shape, area / longest);
			nearest = std::min(nearest, DistanceToTriangle(here, there, b, c));
		}
		if (otherEnd) {
			// However much is allowed, holes stay round.
			const float off = DistanceToLine(here, there, At(otherEnd->point));
			const float length = glm::distance(there, At(otherEnd->point));
			if (off > 0.06f && off > 0.075f * length) return INFINITY;
			// Round edges keep all their points, or their light would ripple.
			if (most[0] == most[1] && off > 0.02f * length) return INFINITY;
			nearest = std::max(nearest, off);
		}
		return nearest + error[point];
	}

	bool Remove(uint32_t point) {
		if (!FindNeighbours(point)) {
			locked[point] = true;
			return false;
		}
		const Neighbour* creases[2] = {};
		int count = 0;
		for (const Neighbour& neighbour : ring)
			if (neighbour.crease && count++ < 2) creases[count - 1] = &neighbour;
		if (count != 0 && count != 2) return false;

		const float tolerance = share * most[count == 0];
		const Neighbour* best = nullptr;
		float bestShape = 0, bestCost = 0;
		for (const Neighbour& to : ring) {
			if (count && !to.crease) continue;
			float shape;
			const float cost = Cost(point, to, count ? creases[creases[0] == &to] : nullptr, shape);
			if (cost > tolerance || shape <= bestShape || !MayJoin(to)) continue;
			best = &to, bestShape = shape, bestCost = cost;
		}
		if (!best) return false;
		Join(point, *best, bestCost);
		return true;
	}

	void Join(uint32_t point, const Neighbour& to, float cost) {
		const Face before = faces[to.before], after = faces[to.after];
		for (const uint32_t index : around[point]) {
			for (const uint32_t other : faces[index].points) touched[other] = true;
			if (index == to.before || index == to.after) continue;
			Face& face = faces[index];
			const int corner = CornerOf(face, point);
			// The new corner looks as its surface does at the other end.
			const Face& like = Smooth(face, before, point) ? before : after;
			const int from = CornerOf(like, to.point);
			face.normals[corner] = like.normals[from];
			face.uv[corner] = like.uv[from];
			face.shade[size_t(corner)] = like.shade[size_t(from)];
			face.points[corner] = to.point;
			around[to.point].push_back(index);
		}
		for (const uint32_t index : {to.before, to.after}) {
			gone[index] = true;
			for (const uint32_t corner : faces[index].points)
				if (corner != point) std::erase(around[corner], index);
		}
		around[point].clear();
		error[to.point] = std::max(error[to.point], cost);
	}

	std::vector<glm::dvec3>& points;
	std::vector<Face>& faces;
	float most[2]; // mm, on edges and between them
	float share = 1;
	std::vector<std::vector<uint32_t>> around; // faces, by point
	std::vector<float> error;                  // by point: how far the surface has strayed there already
	std::vector<bool> locked, touched, gone;
	std::vector<Neighbour> ring;
};

} // namespace

Solid Thinned(Solid solid, float toleranceMm, float smoothMm) {
	Thinner(solid, toleranceMm, std::max(toleranceMm, smoothMm)).Run();
	return solid;
}

} // namespace Torvella::Models
