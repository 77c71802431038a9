/*
 * Builds the mesh of a house from nothing but its variant's number. `Plan` turns the number into
 * measures, storeys and a grid of windows; `HouseMesh` puts up the walls as one box and has roof,
 * ground floor and upper storeys added to it. `HouseBuilder` supplies these parts and sorts their
 * faces into the material slots. The far version follows the same plan but leaves out small parts.
 * Since `HouseSize` makes its own `Plan` from the same number, it agrees with the mesh.
 */
#include "coast/kit/prop_meshes.h"
#include "engine/core/random.h"

namespace Torvella::AllodolaSim::CoastKit {

using Engine::Forward;
using Engine::Random;
using Engine::Right;
using Engine::RoundToInt;
using Engine::Up;

namespace {

enum Slot { Walls, Glass, Trim, Details, Tiles, Slots }; // as `HouseMaterials`

constexpr float Storey = 3.1f; // m

/// A picture in the texture of façade details: u and v of its lower left and upper right corner.
using Cell = Engine::Vec4;
// clang-format off
constexpr Cell RShutGreen{0.00f, 0.50f, 0.25f, 1.00f}, RShutBlue{0.25f, 0.50f, 0.50f, 1.00f},
               RShutBrown{0.50f, 0.50f, 0.75f, 1.00f}, RDoor    {0.75f, 0.50f, 1.00f, 1.00f},
               RLemon    {0.00f, 0.00f, 0.50f, 0.50f}, RWood    {0.50f, 0.25f, 0.75f, 0.50f},
               RIron     {0.75f, 0.25f, 1.00f, 0.50f}, RMajolica{0.50f, 0.00f, 0.75f, 0.25f},
               RAwning   {0.75f, 0.00f, 1.00f, 0.25f};
// clang-format on
constexpr Cell ShutterByVariant[] = {RShutGreen, RShutBlue, RShutBrown, RShutGreen, RShutBlue, RShutGreen};

/// Builds with what houses are made of. The street front looks to -z.
class HouseBuilder : public MeshBuilder {
public:
	explicit HouseBuilder(bool far) : MeshBuilder(Slots), far(far) {}

	void WindowRich(Vec3 c, float w, float h, Vec3 outward, const Cell& shut, bool arched);
	void Arch(Vec3 baseCenter, float w, float h);
	void Door(float x, float zWall);
	void Balcony(float x, float y, float zWall);
	void Terrace(float x0, float x1, float y, float zWall, float depth);
	void Parapet(float w, float d, float y);
	void PitchedRoof(float w, float d, float y);
	void BarrelRoof(float y, float radius, float length);
	void RoofPergola(float x0, float x1, float z0, float z1, float y);

	const bool far; // without details

private:
	void AtlasQuad(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing, const Cell& r);
	void AtlasBox(Vec3 min, Vec3 max, const Cell& r, bool sides4 = false); // sides4: open above and below
	void TileQuad(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing);
};

// The points go round from the picture's lower left corner, p0, by way of the lower right to the
// upper left, p3. Starting elsewhere would turn the picture.
void HouseBuilder::AtlasQuad(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing, const Cell& r) {
	const int first = V(p0, {r.x, r.y});
	V(p1, {r.z, r.y});
	V(p2, {r.z, r.w});
	V(p3, {r.x, r.w});
	Quad(Details, first, first + 1, first + 2, first + 3, facing);
}

void HouseBuilder::AtlasBox(Vec3 min, Vec3 max, const Cell& r, bool sides4) {
	for (const auto& [p, facing] : BoxFaces(min, max))
		if (!sides4 || facing.y == 0) AtlasQuad(p[0], p[1], p[2], p[3], facing, r);
}

/// Roof tiles are 1.44 m wide and 1.6 m long.
void HouseBuilder::TileQuad(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing) {
	// p0 to p1 runs along the eaves and p0 to p3 up the slope. An edge of 7.2 m repeats the tiles
	// 7.2 / 1.44 = 5 times.
	const float wide = glm::length(p1 - p0) / 1.44f, high = glm::length(p0 - p3) / 1.6f;
	const int first = V(p0, {0, 0});
	V(p1, {wide, 0});
	V(p2, {wide, high});
	V(p3, {0, high});
	Quad(Tiles, first, first + 1, first + 2, first + 3, facing);
}

// Openings

void HouseBuilder::Arch(Vec3 baseCenter, float w, float h) {
	constexpr int Steps = 8;
	// `h` includes the half circle: an arch 1.4 m wide and 2.6 m high is straight up to 1.9 m and
	// has a radius of 0.7 m above. `h` must not be less than half of `w`.
	const Vec3 half = Right * (w / 2), spring = Up * (h - w / 2);
	const Vec3 left = baseCenter - half, right = baseCenter + half;
	Quad(Glass, left, right, right + spring, left + spring, -Forward);
	const int middle = V(baseCenter + spring, {0, 0});
	for (int i = 0; i <= Steps; ++i) {
		const float angle = float(i) * Engine::Pi / Steps;
		const int rim = V(v[size_t(middle)] + w / 2 * Vec3{std::cos(angle), std::sin(angle), 0}, {0, 0});
		// Relies on the rim's points being added one straight after the other, so that `rim - 1`
		// is the previous one.
		if (i > 0) Tri(Glass, middle, rim - 1, rim, -Forward);
	}
}

// `c` is the middle of the window's lower edge, not of its area.
void HouseBuilder::WindowRich(Vec3 c, float w, float h, Vec3 outward, const Cell& shut, bool arched) {
	const Vec3 side = Engine::Normalise(glm::cross(Up, outward));
	const Vec3 p0 = c - side * (w / 2), p1 = c + side * (w / 2);
	// `Arch` can only build in the plane of the street front, so an arched window on another side
	// gets a rectangle.
	if (arched && outward == -Forward)
		Arch(c, w, h);
	else
		Quad(Glass, p0, p1, p1 + Up * h, p0 + Up * h, outward);
	if (far) return;

	const Vec3 inner = p0 - side * 0.1f - Up * 0.09f, outer = p1 + side * 0.1f + outward * 0.14f;
	// `side` points to -x or -z on some walls, so the two corners have to be sorted into a
	// smallest and a largest.
	Box(Trim, glm::min(inner, outer), glm::max(inner, outer)); // the sill

	// The shutters stand open beside the window, each half as wide as it. On an arched window they
	// end where the curve begins: 1.6 - 0.45 = 1.15 m.
	const Vec3 leaf = side * (w / 2), tall = Up * (arched ? h - w / 2 : h), off = outward * 0.035f;
	for (const Vec3 corner : {p0 - leaf + off, p1 + off})
		AtlasQuad(corner, corner + leaf, corner + leaf + tall, corner + tall, outward, shut);
}

void HouseBuilder::Door(float x, float zWall) {
	// The arch lies 0.02 m before the wall, so the door is 0.01 m in front of it. Its 1.9 m are
	// the straight part of the doorway, which is 2.6 m high and 1.4 m wide.
	const float z = zWall - 0.03f;
	AtlasQuad({x - 0.6f, 0, z}, {x + 0.6f, 0, z}, {x + 0.6f, 1.9f, z}, {x - 0.6f, 1.9f, z}, -Forward, RDoor);
	TileQuad({x - 1.1f, 2.85f, zWall - 0.85f}, {x + 1.1f, 2.85f, zWall - 0.85f}, {x + 1.1f, 3.1f, zWall},
			 {x - 1.1f, 3.1f, zWall}, {0, 1, -0.3f}); // a small roof over it
}

void HouseBuilder::Balcony(float x, float y, float zWall) {
	Box(Trim, {x - 0.9f, y - 0.25f, zWall - 0.75f}, {x + 0.9f, y - 0.1f, zWall});
	for (int k = 0; k < 5; ++k) {
		// Five bars from x - 0.86 to x + 0.86, just inside the slab's 0.9 m.
		const float bar = x - 0.86f + float(k) * 0.43f;
		AtlasBox({bar - 0.015f, y - 0.1f, zWall - 0.73f}, {bar + 0.015f, y + 0.75f, zWall - 0.7f}, RIron, true);
	}
	AtlasBox({x - 0.9f, y + 0.72f, zWall - 0.74f}, {x + 0.9f, y + 0.78f, zWall - 0.69f}, RIron);
}

void HouseBuilder::Terrace(float x0, float x1, float y, float zWall, float depth) {
	const float front = zWall - depth;
	// The slab is built for the far house too, as it changes the outline.
	Box(Trim, {x0, y - 0.18f, front}, {x1, y, zWall});
	if (far) return;

	// A little above the slab, or the tiles would flicker with its upper side.
	const float floor = y + 0.005f;
	AtlasQuad({x0, floor, front + 0.05f}, {x1, floor, front + 0.05f}, {x1, floor, zWall}, {x0, floor, zWall}, Up,
			  RMajolica);
	// A house 9 m wide has a terrace of 8.4 m, which gives 15 gaps and 16 bars. Both ends get a
	// bar, hence the <= below.
	const int gaps = std::max(RoundToInt((x1 - x0) / 0.55f), 3);
	for (int k = 0; k <= gaps; ++k) {
		const float bar = Engine::Lerp(x0 + 0.04f, x1 - 0.04f, float(k) / float(gaps));
		AtlasBox({bar - 0.015f, y, front + 0.03f}, {bar + 0.015f, y + 0.95f, front + 0.06f}, RIron, true);
	}
	AtlasBox({x0, y + 0.92f, front + 0.02f}, {x1, y + 0.98f, front + 0.07f}, RIron);

	const float shade = x0 + (x1 - x0) * 0.45f; // the awning covers the rest
	// The same sheet twice, facing down and up, so that the awning is seen from the street and
	// from above.
	for (const Vec3 facing : {Vec3{0, -0.4f, -1}, Vec3{0, 1, 0.4f}})
		AtlasQuad({shade, y + 2.15f, front + 0.1f}, {x1, y + 2.15f, front + 0.1f}, {x1, y + 2.75f, zWall},
				  {shade, y + 2.75f, zWall}, facing, RAwning);
}

// Roofs

/// A flat roof's slab and the low walls around it.
void HouseBuilder::Parapet(float w, float d, float y) {
	constexpr float Thick = 0.18f;
	const float x = w / 2, z = d / 2, low = y + 0.18f, high = y + 0.75f;
	Box(Trim, {-x - 0.12f, y, -z - 0.12f}, {x + 0.12f, low, z + 0.12f});
	Box(Walls, {-x, low, -z}, {x, high, -z + Thick}, 2.5f);
	Box(Walls, {-x, low, z - Thick}, {x, high, z}, 2.5f);
	Box(Walls, {-x, low, -z}, {-x + Thick, high, z}, 2.5f);
	Box(Walls, {x - Thick, low, -z}, {x, high, z}, 2.5f);
}

/// A gable roof with its ridge along x.
void HouseBuilder::PitchedRoof(float w, float d, float y) {
	const float x = w / 2, z = d / 2, over = 0.3f, eaves = y + 0.06f, rise = 0.22f * d;
	Box(Trim, {-x - 0.08f, y - 0.05f, -z - 0.08f}, {x + 0.08f, y + 0.1f, z + 0.08f});
	const Vec3 ridge{x + over, eaves + rise, 0}, otherEnd{-x - over, eaves + rise, 0};
	for (const float side : {-1.f, 1.f}) { // front, back
		// `a` and `b` change ends from front to back, and the ridge's ends are swapped with them.
		// So the third point is always above `b` and the fourth above `a`, and the quad isn't
		// twisted.
		const Vec3 a{side * ridge.x, eaves, side * (z + over)}, b{-a.x, a.y, a.z};
		TileQuad(a, b, side < 0 ? ridge : otherEnd, side < 0 ? otherEnd : ridge, {0, 1, side * 0.45f});
		if (!far) Quad(Trim, a, b, {b.x, eaves, side * z}, {a.x, eaves, side * z}, -Up); // seen from below
	}
	if (!far) Box(Tiles, {-ridge.x, y + rise - 0.02f, -0.13f}, {ridge.x, y + rise + 0.16f, 0.13f}, 1.44f);

	for (const float side : {-1.f, 1.f}) {
		const int first = V({side * x, y, -z}, {0, 0});
		V({side * x, y, z}, {d / 2.5f, 0});
		// The gable's tip stays under the tiles: in a house 8 m deep it is 1.64 m above the eaves,
		// the ridge 1.76 m.
		V({side * x, eaves + rise * z / (z + over), 0}, {d / 5, rise / 2.5f});
		Tri(Walls, first, first + 1, first + 2, Right * side);
	}
}

/// A vault along x with its two end walls.
void HouseBuilder::BarrelRoof(float y, float radius, float length) {
	constexpr int Strips = 10;
	const int first = Count();
	Vault(Trim, {0, y, 0}, radius, length, Strips);
	for (const int end : {0, 1}) {
		const int wall = Count();
		for (int i = 0; i <= Strips; ++i) {
			// Counts on `Vault` adding its points in pairs, one for each end of the vault. The end
			// walls get their own copies, with texture coordinates that suit a flat wall.
			const Vec3 rim = v[size_t(first + 2 * i + end)];
			V(rim, {rim.z, rim.y - y});
		}
		// A fan from the first rim point: eleven points, nine triangles.
		for (int i = 1; i < Strips; ++i) Tri(Trim, wall, wall + i, wall + i + 1, Right * (end ? 1.f : -1.f));
	}
}

void HouseBuilder::RoofPergola(float x0, float x1, float z0, float z1, float y) {
	const float top = y + 2.3f;
	for (const float z : {z0, z1}) {
		// From afar only the canopy is left.
		if (far) break;
		for (const float x : {x0, x1}) AtlasBox({x - 0.06f, y, z - 0.06f}, {x + 0.06f, top, z + 0.06f}, RWood, true);
		AtlasBox({x0 - 0.15f, top, z - 0.06f}, {x1 + 0.15f, top + 0.1f, z + 0.06f}, RWood);
	}
	AtlasBox({x0 - 0.3f, top + 0.1f, z0 - 0.3f}, {x1 + 0.3f, top + 0.42f, z1 + 0.3f}, RLemon);
}

/// What a variant's number decides.
struct Plan {
	explicit Plan(int variant) : variant(variant), details(uint64_t(variant * 13 + 500)) {
		// Sizes have a generator of their own, so the details can draw more or fewer numbers
		// without changing the walls. Width comes to 6 to 12 m, depth to 6 to 10 m, storeys to 2
		// to 4; three storeys are 9.7 m high.
		Random size(uint64_t(variant * 17 + 100));
		width = float(size.NextDouble()) * 6 + 6;
		depth = float(size.NextDouble()) * 4 + 6;
		storeys = size.Next(3) + 2;
		height = float(storeys) * Storey + 0.4f;
		columns = std::max(RoundToInt(width / 2.6f), 1);
		rows = std::max(RoundToInt(depth / 3), 1);
		// Even variants may get a terrace and odd ones an arched top storey, so no house has both.
		if (storeys >= 3 && variant % 2 == 0) terraceStorey = storeys - 1;
		if (variant % 2 == 1) archedStorey = storeys - 1;
	}
	// The middles of equal columns: a front of 9 m with three of them has windows at -3, 0 and 3.
	float ColumnX(int j) const { return width * ((float(j) + 0.5f) / float(columns) - 0.5f); }
	float RowZ(int k) const { return depth * ((float(k) + 0.5f) / float(rows) - 0.5f); }

	int variant;
	float width, depth, height; // m
	int storeys, columns, rows; // of windows: along the front, along a side
	// -1 matches no storey.
	int terraceStorey = -1, archedStorey = -1;
	Random details; // drawn from in the order of building
};

void AddRoof(HouseBuilder& b, Plan& plan) {
	// The 0.18 m are the slab that `Parapet` lays, so what stands on a flat roof starts at its
	// upper side. The two must change together.
	const float w = plan.width, d = plan.depth, top = plan.height + 0.18f;
	// For the variants 0 to 5 this gives pergola, gable, barrel, pergola, gable and dome.
	if (plan.variant % 3 == 1) return b.PitchedRoof(w, d, plan.height);
	b.Parapet(w, d, plan.height);
	if (plan.variant % 3 == 0)
		b.RoofPergola(-w / 2 + 0.6f, std::min(w / 2 - 0.6f, -w / 2 + 4.6f), -d / 2 + 0.6f,
					  std::min(d / 2 - 0.6f, -d / 2 + 4.2f), top);
	else if (plan.variant % 2 == 1)
		b.Dome(Trim, {w * 0.25f, top, d * 0.1f}, float(plan.details.NextDouble()) * 0.8f + 1.1f);
	else
		b.BarrelRoof(top, std::min(d, 5.f) * 0.42f, w * 0.8f);
}

void AddGroundFloor(HouseBuilder& b, const Plan& plan) {
	const float front = -plan.depth / 2;
	// The middle one of three columns, the third of four.
	const int doorColumn = plan.columns / 2;
	for (int j = 0; j < plan.columns; ++j) {
		const Vec3 foot{plan.ColumnX(j), 0, front - 0.02f};
		if (j != doorColumn) {
			b.Arch(foot, 1.2f, 2.3f);
			continue;
		}
		b.Arch(foot, 1.4f, 2.6f);
		if (!b.far) b.Door(foot.x, front);
	}
}

void AddFront(HouseBuilder& b, Plan& plan, int storey, const Cell& shutter) {
	const float front = -plan.depth / 2, y = float(storey) * Storey + 1;
	const bool terrace = storey == plan.terraceStorey, arched = storey == plan.archedStorey;
	// The windows begin 1 m above their storey's floor, so the terrace lies 0.05 m above that
	// floor.
	if (terrace) b.Terrace(-plan.width / 2 + 0.3f, plan.width / 2 - 0.3f, y - 0.95f, front, 1.3f);
	for (int j = 0; j < plan.columns; ++j) {
		const float x = plan.ColumnX(j);
		b.WindowRich({x, y, front - 0.02f}, 0.9f, arched ? 1.6f : 1.35f, -Forward, shutter, arched);
		// The order of the conditions matters: a far house and a terrace's storey draw no number
		// at all.
		if (!b.far && !terrace && plan.details.NextDouble() < 0.35) b.Balcony(x, y, front);
	}
}

} // namespace

Engine::Vec2 HouseSize(int v) {
	const Plan plan(v);
	return {plan.width, plan.depth};
}

MeshPtr HouseMesh(int variant, bool far) {
	Plan plan(variant);
	HouseBuilder b(far);
	const float x = plan.width / 2, z = plan.depth / 2;
	// The variant must not be negative, as it chooses a place in the table.
	const Cell& shutter = ShutterByVariant[variant % 6];
	b.Box(Walls, {-x, -8, -z}, {x, plan.height, z}, 2.5f); // reaches down into sloping ground
	if (!far) b.Box(Trim, {-x - 0.05f, 2.98f, -z - 0.06f}, {x + 0.05f, 3.12f, z + 0.06f});
	// Before the storeys, because the dome's size is drawn from `details`. The far house draws
	// nothing for balconies, so with a later roof its dome would differ from the near one's.
	AddRoof(b, plan);

	AddGroundFloor(b, plan);
	for (int storey = 1; storey < plan.storeys; ++storey) AddFront(b, plan, storey, shutter);
	// The two sides have windows from the ground floor up, the back only from the first storey on.
	for (int storey = 0; storey < plan.storeys; ++storey) {
		const float y = float(storey) * Storey + 1;
		for (int k = 0; k < plan.rows; ++k)
			for (const float side : {-1.f, 1.f})
				b.WindowRich({side * (x + 0.02f), y, plan.RowZ(k)}, 0.8f, 1.2f, Right * side, shutter, false);
		for (int j = 0; j < plan.columns && storey > 0; ++j)
			b.WindowRich({plan.ColumnX(j), y, z + 0.02f}, 0.9f, 1.35f, Forward, shutter, false);
	}
	return b.ToMesh(MeshName("Casa", "lontana", variant, far));
}

} // namespace Torvella::AllodolaSim::CoastKit
