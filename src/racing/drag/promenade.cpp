/*
 * Turns the extent of a drag strip into its surroundings: a ground mesh with its materials, a much
 * simpler collider, a backdrop of hills and lists of repeated props. The ground is put together
 * from bands running along z, which are cut into pieces, and each band goes into the slot of its
 * material. Mesh and material list are made by separate functions and fit together by slot order
 * alone. Houses come from a seeded generator, so the same extent and seed give the same street
 * again.
 */
#include "racing/drag/promenade.h"

#include "engine/core/random.h"
#include "racing/drag/drag_strip.h"

namespace Torvella::AllodolaSim::Promenade {

using namespace Engine;

namespace {

// GroundMaterials lists its materials in this order. A slot added, removed or moved here needs the
// same change there; Unused holds its place for that reason.
enum Slot { Deck, Paint, Rubber, Pavement, White, Wall, Beach, Unused, Scrub, Slots };

constexpr float Road = DragStrip::RoadY, Half = DragStrip::HalfWidth;
constexpr float Kerb = Road + 0.15f, RightKerb = 10, LeftKerb = -9; // m; pavements from the road to there
constexpr float LongestPiece = 20;                                  // m

/// Cuts a stretch into equal pieces.
void InPieces(float z0, float z1, const std::function<void(float from, float to)>& add) {
	// 450 m give 23 pieces of 19.57 m. Even a stretch of no length gives one piece, so the
	// division below never meets zero.
	const int pieces = std::max(1, CeilToInt((z1 - z0) / LongestPiece));
	// Neighbours work out their common edge with the same formula, so there is no gap between
	// them.
	const auto at = [&](int i) { return z0 + (z1 - z0) * float(i) / float(pieces); };
	for (int i = 0; i < pieces; ++i) add(at(i), at(i + 1));
}

/// A level band from x0 to x1.
void Strip(MeshBuilder& mb, int sub, float z0, float z1, float x0, float x1, float y, float tile) {
	InPieces(z0, z1, [&](float from, float to) {
		// Texture coordinates come from the world position, so the pattern runs on across the
		// pieces; `tile` is the length of one repeat in m.
		const auto corner = [&](float x, float z) { return mb.V({x, y, z}, {x / tile, z / tile}); };
		const int first = corner(x0, from);
		corner(x1, from);
		corner(x1, to);
		corner(x0, to);
		mb.Quad(sub, first, first + 1, first + 2, first + 3, Up);
	});
}

/// An upright band.
void Side(MeshBuilder& mb, int sub, float z0, float z1, float x, float y0, float y1, float facingX) {
	InPieces(z0, z1, [&](float from, float to) {
		const auto corner = [&](float y, float z) { return mb.V({x, y, z}, {z * 0.5f, y * 0.5f}); };
		// Only the first index is kept: the four corners must be added one after the other, with
		// nothing in between. The same corner order serves walls of either side, as the last
		// argument of Quad tells which way they face.
		const int first = corner(y0, from);
		corner(y0, to);
		corner(y1, to);
		corner(y1, from);
		mb.Quad(sub, first, first + 1, first + 2, first + 3, {facingX, 0, 0});
	});
}

// Layers on the road lie a few millimetres above each other.
constexpr float LineY = Road + 0.006f, CrossLineY = Road + 0.007f, RubberY = Road + 0.004f;

void AddRoad(MeshBuilder& mb, const Extent& along) {
	const auto [start, finish, z0, z1] = along;
	Strip(mb, Deck, z0, z1, -Half, Half, Road, 3.5f);
	Strip(mb, Paint, z0, z1, -5.85f, -5.7f, LineY, 1);
	Strip(mb, Paint, z0, z1, 5.7f, 5.85f, LineY, 1);
	Strip(mb, Paint, z0 + 30, z1, -0.075f, 0.075f, LineY, 1);
	Strip(mb, Paint, start - 0.15f, start + 0.15f, -5.7f, 5.7f, CrossLineY, 1);
	// 24 squares of 0.475 m fill the 11.4 m between the edge lines. Even ones end at the finish
	// line, odd ones begin there.
	for (int i = 0; i < 24; ++i) { // two rows of a chequered flag
		const float x = -5.7f + 0.475f * float(i), z = i % 2 ? finish : finish - 0.5f;
		Strip(mb, Paint, z, z + 0.5f, x, x + 0.475f, CrossLineY, 1);
	}
	// What starting tyres have left behind, narrower from piece to piece.
	for (const float lane : {-DragStrip::Lane, DragStrip::Lane})
		for (const float track : {lane - 0.45f, lane + 0.45f})
			for (int k = 0; k < 6; ++k) {
				// The half width shrinks from 18 to 13 cm over 60 m, beginning 2 m before the
				// start. The last piece lies 4.5 mm above the road, still below the paint at 6 mm.
				const float half = 0.18f - 0.01f * float(k), z = start - 2 + 10 * float(k);
				Strip(mb, Rubber, z, z + 10, track - half, track + half, RubberY + 0.0001f * float(k), 2);
			}
}

void AddSeaSide(MeshBuilder& mb, const Extent& along) {
	const auto [start, finish, z0, z1] = along;
	Strip(mb, Pavement, z0, z1, Half, RightKerb, Kerb, 2);
	Side(mb, Pavement, z0, z1, Half, Road, Kerb, -1);
	// From here up the heights are world heights. They don't follow RoadY as the kerb does.
	Side(mb, White, z0, z1, RightKerb, Kerb, 2.95f, -1);
	Strip(mb, White, z0, z1, RightKerb, 10.35f, 2.95f, 1);
	Strip(mb, White, z0, z1, 9.95f, 10.4f, 3.65f, 1); // a rail on posts
	for (float z = z0 + 1; z < z1; z += 3) mb.Box(White, {10.1f, 2.95f, z}, {10.25f, 3.65f, z + 0.15f});
	// The sea wall's outer face ends at x = 10.35 and y = 0.9, which is also the first point of
	// the beach profile. Change both together, or a gap opens.
	Side(mb, Wall, z0, z1, 10.35f, 0.9f, 2.95f, 1);
}

void AddLandSide(MeshBuilder& mb, const Extent& along) {
	Strip(mb, Pavement, along.z0, along.z1, LeftKerb, -Half, Kerb, 2);
	Side(mb, Pavement, along.z0, along.z1, -Half, Road, Kerb, 1);
	Strip(mb, Scrub, along.z0, along.z1, -66, LeftKerb, 2.66f, 6);
}

/// From the foot of the sea wall down into the water.
void BeachGrid(MeshBuilder& mb, const Extent& along) {
	// Pairs of x and height; five points make four slopes, which fall from 0.9 m to -2 m.
	static constexpr Vec2 Profile[] = {{10.35f, 0.9f}, {16, 0.6f}, {24, 0.15f}, {32, -0.4f}, {44, -2}};
	InPieces(along.z0, along.z1, [&](float from, float to) {
		for (size_t i = 0; i + 1 < std::size(Profile); ++i) {
			const auto corner = [&](Vec2 at, float z) { return mb.V({at, z}, {at.x / 3, z / 3}); };
			const int first = corner(Profile[i], from);
			corner(Profile[i + 1], from);
			corner(Profile[i + 1], to);
			corner(Profile[i], to);
			mb.Quad(Beach, first, first + 1, first + 2, first + 3, Up);
		}
	});
}

} // namespace

MeshPtr Ground(const Extent& along) {
	MeshBuilder mb(Slots);
	AddRoad(mb, along);
	AddSeaSide(mb, along);
	BeachGrid(mb, along);
	AddLandSide(mb, along);
	return mb.ToMesh("Rettilineo");
}

std::vector<MaterialPtr> GroundMaterials() {
	using namespace CoastKit;
	// In the order of Slot. The last entry needs its namespace because the slot Scrub has the same
	// name.
	return {Asphalt(),
			Mat("vernice_drag", {0.95f, 0.95f, 0.92f}, 0.4f),
			Mat("gommata", {0.1f, 0.1f, 0.11f}, 0.48f),
			Mat("marciapiede", {0.8f, 0.78f, 0.74f}, 0.15f, 0, "muro_pietra_albedo", "muro_pietra_normal", 0.4f),
			WhiteParapet(),
			StoneWall(),
			Pebbles(),
			Plaster(0),
			CoastKit::Scrub()};
}

MeshPtr GroundCollider(const Extent& along) {
	MeshBuilder mb(1);
	// `from` and `to` are x and height; the plane joins them along the whole strip. Texture
	// coordinates stay zero, as a collider needs none.
	const auto plane = [&](Vec2 from, Vec2 to, Vec3 facing) {
		const int first = mb.V({from, along.z0}, {0, 0});
		mb.V({to, along.z0}, {0, 0});
		mb.V({to, along.z1}, {0, 0});
		mb.V({from, along.z1}, {0, 0});
		mb.Quad(0, first, first + 1, first + 2, first + 3, facing);
	};
	plane({-Half, Road}, {Half, Road}, Up);
	// A smooth wall in place of parapet, rail and posts. It ends at 3.7 m, just above the rail's
	// 3.65 m, and faces the road.
	plane({RightKerb, Road}, {RightKerb, 3.7f}, -Right);
	plane({LeftKerb, Road}, {LeftKerb, 5.5f}, Right);
	return mb.ToMesh("Collider_drag", false);
}

// Hills to the left

MeshPtr Backdrop(const Extent& along) {
	static constexpr struct {
		float away, height; // m
	} Columns[] = {{70, 6}, {260, 160}, {700, 420}, {1400, 760}, {2600, 1050}, {4200, 900}};
	constexpr int Count = std::size(Columns);
	MeshBuilder mb(1);
	// The hills go on for 3 km beyond both ends. An extent of 600 m gives 33 steps of 200 m, hence
	// 34 lines of points.
	const int rows = CeilToInt((along.z1 - along.z0 + 6000) / 200);
	for (int i = 0; i <= rows; ++i) {
		const float z = along.z0 - 3000 + 200 * float(i);
		for (int j = 0; j < Count; ++j) {
			const auto [away, height] = Columns[j];
			// Noise of 0 leaves 80 % of the height and noise of 1 gives 120 %, so the 160 m column
			// ranges from 128 to 192 m. The column number shifts the noise, so that the ridges
			// don't rise and fall together.
			const float uneven = 0.8f + 0.4f * Noise(z * 0.0009f + float(j), 0.7f * float(j));
			const int here = mb.V({-6 - away, Road + height * uneven, z}, {z / 60, away / 60});
			// Joins this point to the column before it and the line before it, so the first of
			// each are left out. With 6 columns, point 7 closes the quad 0, 6, 7, 1.
			if (i > 0 && j > 0) mb.Quad(0, here - Count - 1, here - 1, here, here - Count, {0.6f, 1, 0});
		}
	}
	return mb.ToMesh("Monti_drag");
}

MaterialPtr BackdropMaterial() {
	return CoastKit::Mat("monti", {0.55f, 0.6f, 0.5f}, 0.04f, 0, "macchia_albedo", "macchia_normal", 0.5f);
}

// Palms, umbrellas, houses

namespace {

Mat4 At(Vec3 place, const Quat& turned, float scale = 1) { return Compose(place, turned, Vec3(scale)); }

Prop Palms(const Extent& along) {
	Prop palms{CoastKit::Palm(), 0, {CoastKit::Wood(), CoastKit::Leaves()}, {}};
	// From palm to palm the angle grows by 23 * 16 = 368 degrees, which shows as a turn of 8.
	for (float z = along.z0 + 4; z < along.z1; z += 16)
		palms.places.push_back(At({9, Kerb, z}, AngleAxis(23 * z, Up), 0.95f));
	return palms;
}

Prop Umbrellas(const Extent& along) {
	const MaterialPtr blue = CoastKit::Mat("ombrellone_blu", {0.1f, 0.3f, 0.62f}, 0.3f);
	Prop umbrellas{CoastKit::Umbrella(), 0, {CoastKit::Steel(), blue}, {}};
	int row = 0;
	InPieces(along.z0, along.z1, [&](float from, float to) {
		// Every second piece gets an umbrella in its middle. For rows 0, 2 and 4 the remainders
		// are 0, 2 and 1, so they stand at x = 18, 24 and 21.
		if (row % 2 == 0)
			umbrellas.places.push_back(
				At({18 + 3 * float(row % 3), 0.55f, (from + to) / 2}, AngleAxis(31 * float(row), Up)));
		++row;
	});
	return umbrellas;
}

/// Three terraces above each other, with gaps in the upper two. The walls are grouped by house and colour, everything
/// else by house.
void AddHouses(std::vector<Prop>& props, const Extent& along, int seed) {
	std::map<std::pair<int, int>, std::vector<Mat4>> walls; // by variant and plaster
	std::map<int, std::vector<Mat4>> rest;
	// Each draw depends on those before it: one more or one fewer in the loop changes all houses
	// after it. The step along the road, 9 to 13 m, is drawn from the same sequence.
	Random random{uint64_t(seed)};
	const Quat toRoad = LookRotation(-Right); // their fronts look to -z
	for (float z = along.z0 + 5; z < along.z1; z += 9 + 4 * random.NextFloat())
		for (int row = 0; row < 3; ++row) {
			// The lowest terrace has no gaps and takes no number here; an upper one takes one even
			// when it stays empty.
			if (row > 0 && random.NextFloat() < 0.3f) continue;
			const float back = 11 * float(row) + 1.5f * random.NextFloat();
			const Mat4 place = At({-15 - back, Kerb + 4.5f * float(row), z}, toRoad);
			const int variant = random.Next(6), plaster = random.Next(CoastKit::PlasterCount);
			walls[{variant, plaster}].push_back(place);
			rest[variant].push_back(place);
		}
	for (auto& [look, places] : walls)
		props.push_back({CoastKit::House(look.first), 0, {CoastKit::Plaster(look.second)}, std::move(places)});
	for (auto& [variant, places] : rest) {
		std::vector<MaterialPtr> materials = CoastKit::HouseMaterials(0);
		// Slot 0 holds the walls, which the props above already draw in their own plaster. Without
		// this the materials would be one slot off, as this prop starts at slot 1.
		materials.erase(materials.begin());
		props.push_back({CoastKit::House(variant), 1, std::move(materials), std::move(places)});
	}
}

} // namespace

std::vector<Prop> Props(const Extent& along, int houseSeed) {
	std::vector<Prop> props{Palms(along), Umbrellas(along)};
	AddHouses(props, along, houseSeed);
	return props;
}

} // namespace Torvella::AllodolaSim::Promenade
