/*
 * Gathers the geometry of one mesh in millimetres: points with normals and texture coordinates in
 * common arrays, and a list of triangles for each material key. Mat turns a key into a slot, the
 * shapes add their points and triangles through V, Tri, Quad and Sheet, and Emit moves everything
 * into a node, after which the Ctx is used up. Most round shapes rest on Sweep, which carries a
 * ring along a path. Shapes share no points, so pieces may simply be pushed into each other.
 */
#include "visuals/exhaust/exhaust_mesh.h"

#include <algorithm>

#include "visuals/exhaust/exhaust_materials.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

using namespace Engine;

namespace {

constexpr float UvMm = 20; // so much surface for one unit of texture coordinates

/// Some direction at right angles to a unit vector, not of length 1.
Vec3 Beside(Vec3 along) { return glm::cross(along, std::abs(along.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 0, 1}); }

/// Two directions that span the plane of a ring.
struct Frame {
	Vec3 u, w;
	/// Follows the path to its next direction without twisting about it.
	void Follow(Vec3 along) {
		// Removes the part of `u` that points along the new direction and keeps the rest, so a
		// ring's first point hardly turns from one ring to the next. If the path turns exactly
		// into `u`, nothing is left and a new direction is chosen.
		u -= along * glm::dot(along, u);
		if (glm::dot(u, u) < 1e-6f) u = Beside(along);
		u = Normalise(u);
		// Already of length 1, as both vectors are and they stand at right angles; `along`
		// therefore has to be a unit vector.
		w = glm::cross(along, u);
	}
	explicit Frame(Vec3 along) : u(Beside(along)) { Follow(along); }
	Vec3 At(float angle) const { return u * std::cos(angle) + w * std::sin(angle); }
};

float AngleOf(int corner, int corners) { return 2 * Pi * float(corner) / float(corners); }

} // namespace

// A slot is the position in both `mats` and `sub`, so the two must grow together. Nothing is ever
// taken out, and a slot stays valid while others are added.
int Ctx::Mat(std::string_view key) {
	const auto known = std::ranges::find(mats, key);
	if (known != mats.end()) return int(known - mats.begin());
	mats.emplace_back(key);
	sub.emplace_back();
	return int(mats.size()) - 1;
}

// Returns the new point's index. Callers count on points added in a row having indices in a row.
int Ctx::V(Vec3 position, Vec3 normal, Vec2 at) {
	v.push_back(position);
	n.push_back(normal);
	uv.push_back(at);
	return int(v.size()) - 1;
}

// The order of the corners decides which side is seen: (b - a) × (c - a) points to the viewer, as
// Sweep, Sphere and RoundedBox arrange it.
void Ctx::Tri(int slot, int a, int b, int c) {
	sub[size_t(slot)].insert(sub[size_t(slot)].end(), {uint32_t(a), uint32_t(b), uint32_t(c)});
}

void Ctx::Quad(int slot, int a, int b, int c, int d) {
	Tri(slot, a, b, c);
	Tri(slot, a, c, d);
}

// The same four points, joined in both orders, so the face is seen from either side with one and
// the same normal.
void Ctx::Sheet(int slot, int a, int b, int c, int d) {
	Quad(slot, a, b, c, d);
	Quad(slot, a, d, c, b);
}

// ------------------------------------------------------------------------------------------------ round things

void Ctx::Sweep(int slot, const Polyline& path, const Radius& radius, int seg) {
	// A single point has no direction.
	if (path.size() < 2) return;
	Frame frame(Normalise(path[1] - path[0]));
	float way = 0;
	for (size_t i = 0; i < path.size(); ++i) {
		const bool ends = i == 0 || i + 1 == path.size();
		// Inside the path the direction goes from the previous point to the next, which spreads a
		// bend over both pieces; at the ends only one neighbour exists.
		const Vec3 before = path[i == 0 ? 0 : i - 1], after = path[i + 1 == path.size() ? i : i + 1];
		const float back = ends ? 0.5f : glm::distance(before, path[i]);
		const float on = ends ? 0.5f : glm::distance(path[i], after);
		if (i > 0) way += glm::distance(before, path[i]);
		const Vec3 along = Normalise(after - before);
		// Change of radius for each mm of path. It tilts the normals so that a cone is lit as a
		// cone: growing from 10 to 30 over 100 mm gives 0.2 at an inner point, and the normal
		// leans back by that much.
		const float growth = (radius(way + on) - radius(std::max(way - back, 0.f))) / std::max(back + on, 0.01f);

		frame.Follow(along);
		const float r = radius(way);
		// One point more than `seg`: the last lies on the first but has its own texture
		// coordinate, so the texture closes without running backwards.
		for (int j = 0; j <= seg; ++j) {
			const float angle = AngleOf(j, seg);
			const Vec3 out = frame.At(angle);
			V(path[i] + r * out, Normalise(out - growth * along), {r * angle / UvMm, way / UvMm});
		}
		if (i == 0) continue;
		// The new ring and the one before it are the last points in the array, so nothing else may
		// be added between rings.
		const int ring = seg + 1, first = int(v.size()) - 2 * ring;
		for (int a = first; a < first + seg; ++a) Quad(slot, a, a + 1, a + 1 + ring, a + ring);
	}
}

void Ctx::Cone(int slot, const Polyline& path, float from, float to, float length, int seg) {
	// `length` should be that of the path: if it is longer, the radius doesn't get as far as `to`.
	// The minimum avoids a division by zero.
	const float whole = std::max(length, 0.01f);
	Sweep(
		slot, path, [=](float way) { return Lerp(from, to, way / whole); }, seg);
}

void Ctx::CapAt(int slot, Vec3 centre, Vec3 normal, float radius, float hole, int seg) {
	// `normal` has to be a unit vector. Points come in pairs, outer then inner, and each pair is
	// joined to the one before; a hole of 0 draws the inner points together into a full disc.
	const Frame frame(normal);
	for (int j = 0; j <= seg; ++j) {
		const Vec3 out = frame.At(AngleOf(j, seg));
		const Vec2 at{std::cos(AngleOf(j, seg)), std::sin(AngleOf(j, seg))};
		const int outer = V(centre + radius * out, normal, at);
		V(centre + hole * out, normal, 0.3f * at);
		if (j > 0) Sheet(slot, outer - 2, outer, outer + 1, outer - 1);
	}
}

void Ctx::Lathe(int slot, Vec3 origin, Vec3 direction, const std::vector<Vec2>& profile, int seg, bool capEnd) {
	for (size_t k = 1; k < profile.size(); ++k) {
		// Each pair is (distance, radius), and distances must not fall. Every stretch gets points
		// of its own, which keeps the edges between them sharp.
		const auto [from, r0] = std::pair(profile[k - 1].x, profile[k - 1].y);
		const auto [to, r1] = std::pair(profile[k].x, profile[k].y);
		const Vec3 a = origin + direction * from, b = origin + direction * to;
		if (to - from < 0.01f) // a step
			CapAt(slot, a, r0 < r1 ? -direction : direction, std::max(r0, r1), std::min(r0, r1), seg);
		else
			Cone(slot, {a, b}, r0, r1, to - from, seg);
	}
	if (capEnd) CapAt(slot, origin + direction * profile.back().x, direction, profile.back().y, 0, seg);
}

void Ctx::Tube(int slot, Vec3 a, Vec3 b, float outer, float inner, int seg) {
	Sweep(slot, {a, b}, outer, seg);

	// This reference holds only as long as no call to Mat adds a slot; Sweep makes none.
	std::vector<uint32_t>& corners = sub[size_t(slot)];
	const size_t firstCorner = corners.size(), firstPoint = v.size();
	Sweep(slot, {a, b}, inner, seg);
	// The inner wall is an ordinary sweep turned inside out: its triangles change direction here
	// and its normals below, both from the marks taken before it was drawn.
	for (size_t i = firstCorner; i < corners.size(); i += 3)
		std::swap(corners[i + 1], corners[i + 2]); // seen from within
	for (size_t i = firstPoint; i < n.size(); ++i) n[i] = -n[i];

	const Vec3 along = Normalise(b - a);
	CapAt(slot, a, -along, outer, inner, seg);
	CapAt(slot, b, along, outer, inner, seg);
}

void Ctx::Sphere(int slot, Vec3 centre, float radius) {
	constexpr int Rows = 8, Columns = 12, Row = Columns + 1;
	for (int i = 0; i <= Rows; ++i)
		for (int j = 0; j <= Columns; ++j) {
			const float down = Pi * float(i) / Rows, round = AngleOf(j, Columns);
			const Vec3 out{std::sin(down) * std::cos(round), std::cos(down), std::sin(down) * std::sin(round)};
			const int q = V(centre + radius * out, out, {float(j) / Columns, float(i) / Rows});
			// Joins the point to its neighbours in the row above and the column before, so the
			// first row and column draw nothing.
			if (i > 0 && j > 0) Quad(slot, q - Row - 1, q - Row, q, q - 1);
		}
}

void Ctx::Spring(int slot, Vec3 a, Vec3 b, float coil, float wire, int turns) {
	constexpr int HookPoints = 12, TurnPoints = 16;
	// The coil fills what two hooks leave. With a coil of 4.2 a hook takes 6.72 mm, so the ends
	// must be more than 13.4 mm apart.
	const float length = glm::distance(a, b), hook = 1.6f * coil;
	const Vec3 along = (b - a) / length;
	const Frame frame(along);
	const auto hookAt = [&](Vec3 end, Vec3 inwards, int i) {
		// Half a circle that starts at the end point, swings out by hook / 2 and returns to the
		// axis `hook` further in.
		const float angle = Pi * float(i) / HookPoints;
		return end + hook / 2 * ((1 - std::cos(angle)) * inwards + std::sin(angle) * frame.u);
	};

	Polyline line;
	for (int i = 0; i <= HookPoints; ++i) line.push_back(hookAt(a, along, i));
	const int points = TurnPoints * turns;
	for (int i = 0; i <= points; ++i)
		line.push_back(a + along * (hook + (length - 2 * hook) * float(i) / float(points)) +
					   coil * frame.At(AngleOf(i, TurnPoints)));
	for (int i = 0; i <= HookPoints; ++i) line.push_back(hookAt(b, -along, i));

	constexpr int Seg = 8;
	Sweep(slot, line, wire, Seg);
	CapAt(slot, line.front(), Normalise(line[0] - line[1]), wire, 0, Seg);
	CapAt(slot, line.back(), Normalise(line.back() - line[line.size() - 2]), wire, 0, Seg);
}

void Ctx::WeldRing(Vec3 centre, Vec3 along, float radius, float bead, float slopeIn, float slopeOut, float heat) {
	constexpr int Round = 64, Over = 8, Row = Over + 1;
	const Vec3 axis = Normalise(along);
	const Frame frame(axis);
	const float halfWidth = 1.4f * bead;
	// A radius of 25 gives 157 mm of seam and 60 drops; a thin pipe still gets 18.
	const int ripples = std::max(18, RoundToInt(2 * Pi * radius / 2.6f)); // one for each drop of metal
	const int weld = Mat("cordone_tig");
	for (int i = 0; i <= Round; ++i) {
		const float angle = AngleOf(i, Round);
		// Starts 0.2 mm under the pipe's surface, so no gap shows beneath the bead.
		const Vec3 out = frame.At(angle), foot = centre + (radius - 0.2f) * out;
		// The absolute value makes a hump of every half wave, hence the half angle: one hump for
		// each drop.
		const float high = bead * (1 + 0.18f * std::abs(std::sin(float(ripples) * angle / 2)));
		for (int j = 0; j <= Over; ++j) {
			// Goes over the bead from one foot to the other, in half an ellipse of height `high`
			// and half width 1.4 beads.
			const float over = Pi * float(j) / Over, up = std::sin(over), aside = std::cos(over);
			const int q = V(foot + high * up * out + halfWidth * aside * axis, Normalise(up * out + aside * axis),
							{float(ripples * i) / Round, float(j) / Over});
			if (i > 0 && j > 0) Quad(weld, q - Row - 1, q - Row, q, q - 1);
		}
	}

	static constexpr std::string_view Tints[] = {"tinta_paglierino", "tinta_bronzo", "tinta_viola", "tinta_blu"};
	static constexpr float Edges[] = {0, 1.6f, 3, 4.4f, 6.2f}; // mm from the bead
	// Full heat shows all four colours, a heat of 0.15 only the one nearest to the bead.
	const int bands = std::clamp(RoundToInt(3 * heat) + 1, 1, 4);
	for (const float side : {-1.f, 1.f})
		for (int band = 0; band < bands; ++band) {
			// Slopes are given along the axis, so on the near side, where the band runs against
			// it, the sign turns. With a slopeIn of 0.2 the pipe is 1 mm thinner 5 mm before the
			// weld.
			const float slope = side < 0 ? -slopeIn : slopeOut;
			const float above = radius + 0.3f + std::abs(slope); // the pipe's surface, also where a steep cone bends
			// A bead of 1.6 is 2.24 to each side, so its first band covers 2.24 to 3.84 mm from
			// the centre. Edges needs one entry more than Tints.
			const float from = halfWidth + Edges[band], to = halfWidth + Edges[band + 1];
			Cone(Mat(Tints[band]), {centre + side * from * axis, centre + side * to * axis}, above + slope * from,
				 above + slope * to, to - from, 48);
		}
}

// ------------------------------------------------------------------------------------------------ flat things

void Ctx::RoundedBox(int slot, Vec3 centre, Vec3 size, float edge, float bulge) {
	constexpr int Cells = 10, Row = Cells + 1;
	// The core is the box without its rounding: a side of 75 with an edge of 16 leaves ±21.5. An
	// edge above half a side would push the surface beyond the given size.
	const Vec3 half = size / 2.f, core = glm::max(half - edge, Vec3(0));
	for (const Vec3 face : {Vec3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
		const Vec3 h = std::abs(face.x) > 0.5f ? Vec3{0, 1, 0} : Vec3{1, 0, 0}, a = glm::cross(face, h);
		for (int i = 0; i <= Cells; ++i)
			for (int j = 0; j <= Cells; ++j) {
				const float s = 2 * float(i) / Cells - 1, t = 2 * float(j) / Cells - 1;
				// Every grid point is brought back to the core and then moved out again by `edge`,
				// which leaves the faces flat and rounds edges and corners.
				const Vec3 onBox = (face + h * s + a * t) * half, inner = glm::clamp(onBox, -core, core);
				const Vec3 beyond = onBox - inner;
				// With an edge of 0 there is no way out of the core to follow, so the face's own
				// direction is used.
				const Vec3 normal = glm::dot(beyond, beyond) > 1e-8f ? Normalise(beyond) : face;
				// The bulge is 0 along the border of a face, where it has to meet its neighbours,
				// and full in the middle.
				const Vec3 at = inner + edge * normal + face * (bulge * (1 - s * s) * (1 - t * t));
				const int q = V(centre + at, normal, Vec2{glm::dot(h, at), glm::dot(a, at)} / UvMm);
				// Goes round the other way than in Sphere, because here rows × columns points
				// outwards.
				if (i > 0 && j > 0) Quad(slot, q - Row - 1, q - 1, q, q - Row);
			}
	}
}

void Ctx::Bar(int slot, Vec3 a, Vec3 b, Vec3 normal, float width, float thickness) {
	const float length = glm::distance(a, b);
	// Too short to see, and the division below needs a length.
	if (length < 0.1f) return;
	const Vec3 along = (b - a) / length;
	// `normal` may lean: only its part across the bar counts. If it runs along the bar, a
	// direction across both the bar and y takes over, so such a bar must not itself follow y.
	Vec3 flat = normal - along * glm::dot(along, normal);
	if (glm::dot(flat, flat) < 1e-6f) flat = glm::cross(along, Vec3{0, 1, 0});
	flat = Normalise(flat);
	const Vec3 side = glm::cross(along, flat);

	const auto face = [&](Vec3 out, float away, float halfWidth) {
		const Vec3 across = halfWidth * Normalise(glm::cross(along, out)), lift = away * out;
		const int q = V(a + lift - across, out, {0, 0});
		V(b + lift - across, out, {length / UvMm, 0});
		V(b + lift + across, out, {length / UvMm, 1});
		V(a + lift + across, out, {0, 1});
		Sheet(slot, q, q + 1, q + 2, q + 3);
	};
	// Four long sides and no ends: a bar should end in or against another piece.
	for (const float sign : {1.f, -1.f}) face(sign * flat, thickness / 2, width / 2);
	for (const float sign : {1.f, -1.f}) face(sign * side, width / 2, thickness / 2);
}

void Ctx::FlangePlate(int slot, Vec3 origin, const Plate& plate) {
	std::vector<Vec2> outline; // (z, y)
	const Vec2 corner{plate.halfZ - plate.corner, plate.halfY - plate.corner};
	for (int i = 0; i < 4; ++i)
		for (int j = 0; j <= 6; ++j) {
			const float angle = (90 * float(i) + 15 * float(j)) * DegToRad;
			// The centre of the corner's arc, one for each quarter turn from (+z, +y). Seven
			// points each make 28; the straight sides are simply the gaps between two arcs.
			const Vec2 middle = corner * Vec2{i == 0 || i == 3 ? 1 : -1, i < 2 ? 1 : -1};
			outline.push_back(middle + plate.corner * Vec2{std::cos(angle), std::sin(angle)});
		}
	const int points = int(outline.size());
	const auto at = [&](int point, float x, float scale) {
		// The remainder brings point 28 back to point 0 and closes the outline.
		const Vec2 p = scale * outline[size_t(point % points)];
		return origin + Vec3{x, p.y, p.x};
	};

	const float rim = plate.thickness - plate.chamfer;
	// The front is the outline shrunk towards the centre. With a chamfer of 1.2 and a longer half
	// of 33 the scale is 0.964, which takes off 1.2 mm at the far ends and less elsewhere.
	const float frontScale = 1 - plate.chamfer / std::max(plate.halfZ, plate.halfY);
	const auto edge = [&](float x0, float scale0, float x1, float scale1, float forwards) {
		for (int k = 0; k < points; ++k) {
			// The normal goes from the plate's centre through the middle of the piece; a
			// `forwards` of 1 tilts it by 45° for the chamfer.
			const Vec3 middle = (at(k, 0, 1) + at(k + 1, 0, 1)) / 2.f - origin;
			const Vec3 out = Normalise(Normalise(middle) + Vec3{forwards, 0, 0});
			const int q = V(at(k, x0, scale0), out, {float(k) / 4, 0});
			V(at(k + 1, x0, scale0), out, {float(k + 1) / 4, 0});
			V(at(k + 1, x1, scale1), out, {float(k + 1) / 4, 1});
			V(at(k, x1, scale1), out, {float(k) / 4, 1});
			Sheet(slot, q, q + 1, q + 2, q + 3);
		}
	};
	edge(0, 1, rim, 1, 0);
	edge(rim, 1, plate.thickness, frontScale, 1);

	const int hole = Mat("interno_scuro");
	for (const bool front : {false, true}) {
		const Vec3 out{front ? 1 : -1, 0, 0};
		const float x = front ? plate.thickness : 0;
		const float scale = front ? frontScale : 1;
		// Each face is a fan around this point, which works because the outline has no dents.
		const int centre = V(origin + Vec3{x, 0, 0}, out, Vec2(0.5f));
		for (int k = 0; k <= points; ++k) {
			const Vec3 p = at(k, x, scale);
			const int q = V(p, out, Vec2{p.z - origin.z, p.y - origin.y} / 40.f);
			if (k == 0) continue;
			Tri(slot, centre, q - 1, q);
			Tri(slot, centre, q, q - 1);
		}
		// The dark discs lie 0.1 mm in front of each face; level with it they would flicker.
		for (const float side : {1.f, -1.f}) // the plate itself is whole
			CapAt(hole, origin + Vec3{x, 0, side * plate.holeZ} + 0.1f * out, out, plate.holeRadius, 0, 16);
	}
}

// ------------------------------------------------------------------------------------------------ the mesh

Node& Ctx::Emit(Node& parent, std::string_view name) {
	const auto mesh = std::make_shared<Mesh>(parent.name + "_" + std::string(name));
	mesh->vertices = std::move(v);
	// From mm to m. The scale is the same in all directions, so the normals stay right.
	for (Vec3& vertex : mesh->vertices) vertex *= 0.001f;
	mesh->normals = std::move(n);
	mesh->uv = std::move(uv);
	mesh->submeshes = std::move(sub);
	// Only once all arrays are in place.
	mesh->Changed();
	std::vector<MaterialPtr> materials;
	// In the order of the slots, so that each list of triangles meets its own material.
	for (const std::string& key : mats) materials.push_back(ExhaustMaterials::Get(key));
	return MeshRenderer::Create(name, &parent, mesh, std::move(materials)).node();
}

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
