/*
 * Builds tyres and rims as shapes round the x axis. BuildTire gets its mesh from TireMesh, which
 * sweeps a TyreProfile round and lowers the points where Groove tells it to; BuildRim puts turned
 * rings and box spokes under one group node. Lathe and BuildTire keep their meshes in the map of
 * Meshes(), while TireMesh itself builds anew at each call. Materials stay out of that map, so one
 * mesh can carry different paints.
 */
#include "visuals/tuning/wheel_meshes.h"

#include <algorithm>
#include <map>

#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/tuning_part.h"
#include "visuals/tuning/wheels.h"

namespace Torvella::WheelSystem {

using namespace Engine;
using AllodolaSim::AllodolaMaterials::Finish;

// Callers hold references to its entries while they fill them; a std::map keeps those valid when
// others are added. Nothing here removes an entry, so each size that was built stays in memory.
static std::map<std::string, MeshPtr>& Meshes() {
	static std::map<std::string, MeshPtr> meshes;
	return meshes;
}

/// A point of a profile (place along the axle, radius), turned about the axle.
static Vec3 P(Vec2 point, float angle) { return {point.x, point.y * std::cos(angle), point.y * std::sin(angle)}; }

static Node& AddMesh(Node& parent, std::string_view name, MeshPtr mesh, MaterialPtr material) {
	return MeshRenderer::Create(name, &parent, std::move(mesh), {std::move(material)}).node();
}

// A known key returns its mesh without a look at the profile or the segments. The key must
// therefore hold everything that shapes the mesh, or two sizes would share one.
MeshPtr Lathe(std::span<const Vec2> profile, int segments, const std::string& key) {
	MeshPtr& mesh = Meshes()[key];
	if (mesh) return mesh;
	mesh = std::make_shared<Mesh>(key);
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();

	float area =
		0; // twice what the profile encloses; positive when it runs anticlockwise, with its outside on the right
	// The sum closes only if the last point repeats the first. A rectangle from (-1, 1) over (1,
	// 1), (1, 2) and (-1, 2) back to its start gives -2 + 1 + 4 + 1 = 4, twice its area of 2.
	for (size_t i = 1; i < profile.size(); ++i)
		area += profile[i - 1].x * profile[i].y - profile[i].x * profile[i - 1].y;
	for (size_t i = 1; i < profile.size(); ++i) {
		const Vec2 p = profile[i - 1], q = profile[i];
		for (int s = 0; s < segments; ++s) {
			const float from = 2 * Pi * float(s) / float(segments), to = 2 * Pi * float(s + 1) / float(segments);
			const uint32_t first = uint32_t(mesh->vertices.size()); // of its own, so that the face is flat
			mesh->vertices.insert(mesh->vertices.end(), {P(p, from), P(q, from), P(p, to), P(q, to)});
			const uint32_t p0 = first, q0 = first + 1, p1 = first + 2, q1 = first + 3;
			// Lets mirrored profiles through: the two stripes of SidewallStripe run in opposite
			// directions, and both face outwards.
			if (area > 0)
				corners.insert(corners.end(), {p0, q0, p1, q0, q1, p1});
			else
				corners.insert(corners.end(), {p0, p1, q0, q0, p1, q1});
		}
	}
	mesh->RecalculateNormals();
	mesh->Changed();
	return mesh;
}

// The tyre

bool Groove(int kind, float weight, int ring) {
	const float u = std::abs(weight);
	if (kind == 3) return u > 0.3f && u < 0.38f; // one line each side
	if (kind == 2) {                             // slanting cuts
		// Each cut repeats after 16 rings, 12 times round the 192. At u = 0.5, ring 7 gives 0.575
		// + 0.4375 = 1.0125, whose fraction is below 0.17, so it is cut; so are 8 and 9, but ring
		// 10 with 1.2 is not.
		const float turns = 1.15f * u + float(ring) / 16;
		return u >= 0.1f && u <= 0.93f && turns - std::floor(turns) < 0.17f;
	}
	const bool line = u < 0.05f || (u > 0.34f && u < 0.44f);
	// Two of every 8 rings are cut: 0 and 1 at the shoulders, 4 and 5 in the middle. 192 is a
	// multiple of 8, so the pattern meets itself after a full turn.
	const int step = (u >= 0.44f ? ring : ring + 4) % 8; // the shoulders' cuts stand between the middle's
	return line || step < 2;
}

namespace {

struct TreadPoint {
	Vec2 at;                          // place along the axle, radius
	float weight;                     // 0 in the middle of the tread, ±1 at its shoulders
	static constexpr float Wall = -2; // no tread
};

/// From bead to bead, 75 points.
std::vector<TreadPoint> TyreProfile(int kind, float radius, float width, float beadRatio) {
	const float half = width / 2, bead = radius * beadRatio, height = radius - bead;
	const float shoulder = kind == 3 ? 0.975f : 0.955f; // of the wall's height: a semi-slick's crown is flat and wide
	const float crown = kind == 3 ? 0.84f : 0.74f;      // of the width
	const Vec2 wall[] = {{-0.6f * half, bead},
						 {-0.9f * half, bead + 0.16f * height},
						 {-half, bead + 0.48f * height},
						 {-0.94f * half, bead + 0.8f * height},
						 {-crown * half, bead + shoulder * height}};
	std::vector<TreadPoint> profile;
	// 3 + 4 + 4 + 4 = 15 points; the last wall point is left out because the crown begins with it.
	for (int i = 0; i < 4; ++i) {
		const int steps = i == 0 ? 3 : 4;
		for (int k = 0; k < steps; ++k)
			profile.push_back({glm::mix(wall[i], wall[i + 1], float(k) / float(steps)), TreadPoint::Wall});
	}
	for (int i = 0; i <= 22; ++i) {
		// Runs from -1 at the shoulder to 0 in the middle, half of the crown; at -0.5 three
		// quarters of the rise are reached.
		const float e = float(i) / 22 - 1;
		profile.push_back({{crown * half * e, wall[4].y + (1 - e * e) * (radius - wall[4].y)}, e});
	}
	// Starts one before the end, so that the middle point is not doubled: 38 points and 37
	// mirrored ones make 75.
	for (int i = int(profile.size()) - 2; i >= 0; --i) {
		const TreadPoint& mirrored = profile[size_t(i)];
		// The mark for a wall keeps its sign; as +2 it would no longer equal Wall and would be
		// taken for tread.
		const float weight = mirrored.weight == TreadPoint::Wall ? TreadPoint::Wall : -mirrored.weight;
		profile.push_back({{-mirrored.at.x, mirrored.at.y}, weight});
	}
	return profile;
}

} // namespace

MeshPtr TireMesh(int kind, float radius, float width, float beadRatio) {
	constexpr int Rings = 192;
	const std::vector<TreadPoint> profile = TyreProfile(kind, radius, width, beadRatio);
	const float depth = (kind == 3 ? 0.03f : 0.05f) * (radius - radius * beadRatio);
	const uint32_t row = uint32_t(profile.size());

	const auto mesh = std::make_shared<Mesh>("Gomma_" + std::to_string(kind));
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	// The last ring lies on the first but has its own vertices, so the texture can run on to 8
	// instead of jumping back to 0. The modulo gives both the same grooves.
	for (int ring = 0; ring <= Rings; ++ring)
		for (uint32_t k = 0; k < row; ++k) {
			const auto [at, weight] = profile[k];
			const bool cut = weight != TreadPoint::Wall && Groove(kind, weight, ring % Rings);
			mesh->vertices.push_back(P({at.x, cut ? at.y - depth : at.y}, 2 * Pi * float(ring) / Rings));
			mesh->uv.push_back({8 * float(ring) / Rings, float(k) / float(row - 1)});
			if (ring == Rings || k + 1 == row) continue;
			const uint32_t here = uint32_t(ring) * row + k, next = here + row;
			corners.insert(corners.end(), {here, next, here + 1, here + 1, next, next + 1});
		}
	mesh->RecalculateNormals();
	mesh->Changed();
	return mesh;
}

/// Two thin rings that stand out of the tyre's walls.
static void SidewallStripe(Node& parent, float radius, float width, Colour colour, float beadRatio) {
	const float bead = radius * beadRatio, inner = bead + 0.46f * (radius - bead),
				outer = bead + 0.54f * (radius - bead);
	const MaterialPtr paint = Finish{"gomma_fascia_gialla", colour, 0, 0.35f};
	for (const int k : {0, 1}) {
		// The wall is widest at 0.48 of its height, between the stripe's edges. 0.95 of the half
		// width is buried in the rubber there, and 1.011 stands out of it.
		const float side = k == 0 ? width / 2 : -width / 2, in = 0.95f * side, out = 1.011f * side;
		const Vec2 section[] = {{in, inner}, {out, inner}, {out, outer}, {in, outer}, {in, inner}};
		const std::string name = "Fascia_" + std::to_string(k);
		AddMesh(parent, name, Lathe(section, 96, AllodolaSim::TuningPart::Plan(name, radius, width, beadRatio)), paint);
	}
}

Node& BuildTire(Node& parent, int kind, float radius, float width, MaterialPtr rubber, float beadRatio) {
	// The reference is to the map's own slot, so the mesh built next is stored for later wheels of
	// this kind and size.
	MeshPtr& mesh = Meshes()[AllodolaSim::TuningPart::Plan("tire", kind, radius, width, beadRatio)];
	if (!mesh) mesh = TireMesh(kind, radius, width, beadRatio);
	if (!rubber) rubber = Finish{"gomma_nera", {0.035f, 0.035f, 0.04f}, 0, 0.28f};
	Node& tread = AddMesh(parent, "Battistrada", mesh, rubber);
	if (kind == 2) SidewallStripe(parent, radius, width, {1, 0.82f, 0.08f}, beadRatio);
	return tread;
}

// The rim

/// `cutLips`: its edges are turned bright.
static MaterialPtr RimMaterial(std::string_view rimId, std::string_view tint, bool& cutLips) {
	// Set before the first return, since BuildRim passes it in without a value. A tint from
	// RimColors wins over the id's ending and leaves the lips unturned, even on a rim that ends in
	// "nero".
	cutLips = false;
	for (const RimPaint& paint : RimColors)
		if (paint.name == tint)
			return Finish{"cerchio_tinta_" + std::string(tint), paint.colour, paint.metallic, paint.smooth};

	const std::string key = "cerchio_" + std::string(rimId);
	cutLips = rimId.ends_with("nero");
	if (cutLips) return Finish{key, {0.03f, 0.03f, 0.035f}, 0.35f, 0.22f};
	Colour colour{0.74f, 0.75f, 0.77f};
	if (rimId.ends_with("oro")) colour = {0.83f, 0.62f, 0.18f};
	if (rimId.ends_with("rosso")) colour = {0.72f, 0.04f, 0.05f};
	return Finish{key, colour, 0.9f, rimId.ends_with("argento") ? 0.45f : 0.68f};
}

Node& BuildRim(Node& parent, std::string_view rimId, float radius, float width, float hubRadius,
			   std::string_view tint) {
	using AllodolaSim::TuningPart;
	const bool tenSpokes = rimId.find("10r") != rimId.npos;
	bool cutLips;
	const MaterialPtr paint = RimMaterial(rimId, tint, cutLips);
	Node& group = Node::Create(tenSpokes ? "Lega_10_razze" : "Lega_5_razze", &parent);
	/// Points in widths and radii of the rim.
	const auto turned = [&](const char* name, std::span<const Vec2> section) {
		std::vector<Vec2> profile;
		for (const Vec2 point : section) profile.push_back(point * Vec2(width, radius));
		// The section is not part of the key, so each name must stand for one section.
		return Lathe(profile, 48, TuningPart::Plan(name, radius, width));
	};

	static constexpr Vec2 Barrel[] = {{-0.5f, 0.955f}, {-0.44f, 0.955f}, {-0.4f, 0.9f},   {-0.12f, 0.87f},
									  {0.12f, 0.87f},  {0.4f, 0.9f},     {0.44f, 0.955f}, {0.5f, 0.955f},
									  {0.5f, 0.84f},   {-0.5f, 0.84f},   {-0.5f, 0.955f}};
	AddMesh(group, "Canale", turned("Canale", Barrel), paint);
	if (cutLips) {
		// Slightly larger than the barrel, 0.505 against 0.5 and 0.96 against 0.955, so that the
		// bright ring covers the paint.
		static constexpr Vec2 Lip[] = {
			{-0.505f, 0.96f}, {-0.44f, 0.96f}, {-0.44f, 0.9f}, {-0.505f, 0.9f}, {-0.505f, 0.96f}};
		const MaterialPtr bright = Finish{"cerchio_bordo_diamantato", {0.88f, 0.89f, 0.9f}, 1, 0.85f};
		AddMesh(group, "Bordo_A", turned("Bordo", Lip), bright);
		AddMesh(group, "Bordo_B", turned("Bordo", Lip), bright).SetLocalScale({-1, 1, 1});
	}

	// The cap keeps the flange inside the barrel, whose inner side is at 0.84 of the radius:
	// `edge` reaches 0.81 at most. It also keeps the spokes' `length` at 0.12 of the radius or
	// more.
	const float top = std::min(0.74f * radius, hubRadius), edge = top + 0.07f * radius, half = width / 4;
	const Vec2 flange[] = {{-half, edge}, {half, edge}, {half, top}, {-half, top}, {-half, edge}};
	AddMesh(group, "Flangia", Lathe(flange, 48, TuningPart::Plan("Flangia", top, edge, width)), paint);

	const int spokes = tenSpokes ? 10 : 5;
	const float length = 0.86f * radius - top;
	// The box is 0.03 of the radius longer than the gap and so runs 0.015 into the flange and
	// towards the barrel's outside. With `top` at 0.74 it reaches from 0.725 to 0.875.
	const Vec3 size{(tenSpokes ? 0.45f : 0.5f) * width, length + 0.03f * radius, (tenSpokes ? 0.1f : 0.21f) * radius};
	for (int k = 0; k < spokes; ++k) {
		const Quat turn = Euler(360.f * float(k) / float(spokes), 0, 0);
		// The turn is needed twice: here it carries the centre round the axle, below it points the
		// box outwards.
		AllodolaSim::AllodolaVisualPrim::Box(group, "Razza_" + std::to_string(k), turn * Vec3(0, top + length / 2, 0),
											 size, paint)
			.SetLocalRotation(turn);
	}
	return group;
}

} // namespace Torvella::WheelSystem
