/*
 * Puts up the building round the turntable: floor, ceiling, brick walls, windows and the sunset
 * light coming through them. `Room` makes the steel once and passes it to the ceiling beams and
 * the window frames. The back wall is assembled from boxes that leave two gaps, and the windows
 * are fitted into these from a separate table, so both tables must agree. `Atmosphere` stands
 * apart: it builds nothing but overwrites the current environment's ambient light, fog and sky.
 */
#include "hub/showroom/room/room.h"

#include "engine/render/environment.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

void Atmosphere() {
	Environment& air = Environment::Current();
	air.ambientSky = {0.24f, 0.18f, 0.14f};
	air.ambientEquator = {0.12f, 0.1f, 0.085f};
	air.ambientGround = {0.04f, 0.035f, 0.03f};
	air.ambientIntensity = 6;
	air.fog = Environment::Fog::ExponentialSquared;
	// With squared exponential fog, something 16 m away has 0.022 · 16 = 0.352, squared 0.124, and
	// so loses about 12 % of its colour to the fog.
	air.fogDensity = 0.022f;
	air.fogColour = {0.1f, 0.07f, 0.05f};
	// No sky is needed here, as the windows look onto quads of their own.
	air.sky = nullptr;
}

// The shell

namespace {

struct Wall {
	const char* name;
	Vec3 centre, size;
};
// clang-format off
constexpr Wall Walls[] = {
	{"Muro_fondo_basso", {0,      0.625f, -6.65f}, {18,    1.25f, WallT}},
	{"Muro_fondo_alto",  {0,      4.775f, -6.65f}, {18,    1.65f, WallT}},
	{"Pilastro",         {-4.85f, 2.6f,   -6.65f}, {8.3f,  2.7f,  WallT}},
	{"Pilastro",         {2.7f,   2.6f,   -6.65f}, {1,     2.7f,  WallT}},
	{"Pilastro",         {7.3f,   2.6f,   -6.65f}, {3.4f,  2.7f,  WallT}},
	{"Muro_sinistro",    {-9.15f, 2.8f,   -0.5f},  {WallT, RoomH, 16}},
	{"Muro_destro",      {9.15f,  2.8f,   -0.5f},  {WallT, RoomH, 16}},
	{"Muro_ingresso",    {0,      2.8f,   7.65f},  {18,    RoomH, WallT}},
};
struct Patch {
	Vec2 centre, size;
};
constexpr Patch OldPlaster[] = {
	{{0.5f,  0.62f}, {2.4f, 1}},
	{{3,     4.55f}, {2.2f, 1.3f}},
	{{-2.6f, 4.65f}, {2.6f, 1.1f}},
	{{-6.4f, 1.9f},  {2,    1.6f}},
};
// clang-format on
constexpr float BrickTile = 1.4f; // m

struct Opening {
	float x0, x1;
	static constexpr float Bottom = 1.25f, Top = 3.95f;
};
constexpr Opening Openings[] = {{-0.7f, 2.2f}, {3.2f, 5.6f}};

void AddWalls(Node& showroom) {
	const MaterialPtr brick = Lit("Mattoni", {0.86f, 0.74f, 0.66f}, 0, 0.16f,
								  {.albedo = Tex("mattoni_albedo"), .normal = Tex("mattoni_normal")});
	for (const Wall& wall : Walls) {
		// The side walls run along z and the others along x, so the longer one is the length.
		// Dividing by `BrickTile` keeps the bricks equally large on every wall: 18 m give 12.9
		// repeats, 1 m gives 0.71.
		const float length = std::max(wall.size.x, wall.size.z);
		Prim(Mesh::Cube(), wall.name, showroom, brick, wall.centre, wall.size, Vec3(0),
			 Vec2(length, wall.size.y) / BrickTile);
	}
	// Counts from 1 because `k` is also the seed of the patch's texture; each patch therefore
	// needs a material of its own.
	for (int k = 1; k <= int(std::size(OldPlaster)); ++k) {
		const MaterialPtr plaster = Lit("Intonaco", {1, 1, 1}, 0, 0.12f, {.albedo = PlasterTex(k)});
		// Cuts away what is more transparent than the cutoff, so that the brick shows round the
		// ragged plaster.
		plaster->Set("_AlphaClip", 1.f);
		plaster->Set("_Cutoff", 0.45f);
		const Patch& patch = OldPlaster[k - 1];
		// 6 mm in front of the wall, lest the two surfaces flicker through each other; the half
		// turn faces the quad into the room.
		Prim(Mesh::Quad(), "Intonaco_vissuto", showroom, plaster, {patch.centre, ZBack + 0.006f}, {patch.size, 0},
			 {0, 180, 0});
	}
}

void AddFloorAndCeiling(Node& showroom, const MaterialPtr& steel) {
	const MaterialPtr floor =
		Lit("Resina", {1, 1, 1}, 0, 0.86f, {.albedo = EpoxyTex(), .normal = Tex("cemento_normal"), .bump = 0.12f});
	const MaterialPtr ceilingMat = Lit("Soffitto", {0.1f, 0.095f, 0.09f}, 0, 0.2f, {.albedo = Tex("cemento_albedo")});
	const MaterialPtr ring = Emissive("Cerchio", {0.4f, 0.15f, 0.02f}, {0.75f, 0.3f, 0.05f});

	// 9 by 8 repeats over 18 by 16 m make squares of 2 m. The plane has no thickness, so the 0 in
	// its size is ignored by `Prim`.
	Prim(Mesh::Plane(), "Pavimento_resina", showroom, floor, {0, 0, -0.5f}, {18, 0, 16}, Vec3(0), {9, 8}, FloorLayer);
	Prim(Mesh::Cube(), "Soffitto", showroom, ceilingMat, {0, 5.65f, -0.5f}, {18, 0.1f, 16}, Vec3(0), {6, 5});
	for (float x = -7.5f; x <= 7.5f; x += 3)
		Prim(Mesh::Cube(), "Trave_IPE", showroom, steel, {x, 5.4f, -0.5f}, {0.18f, 0.32f, 16});
	// Raised by 2 mm to stay visible above the floor.
	Obj("Cerchio_pedana", showroom, Ring(2.06f, 2.11f, 128), ring, {0, 0.002f, 0}, Euler(Vec3(0)), Vec3(1), 0, false);
}

// The windows, and what comes in through them

void AddFrame(Node& showroom, const Opening& opening, const MaterialPtr& steel) {
	// The frame sits in the middle of the wall's thickness.
	const float middle = (opening.x0 + opening.x1) / 2, width = opening.x1 - opening.x0, z = ZBack - WallT / 2;
	const float height = Opening::Top - Opening::Bottom;
	for (float y : {Opening::Top - 0.035f, Opening::Bottom + 0.035f})
		Prim(Mesh::Cube(), "Telaio_vetrata", showroom, steel, {middle, y, z}, {width, 0.07f, 0.12f});
	// Panes about half a metre wide: 2.9 m give 5.8, rounded to 6, and 2.4 m give 5. At least two,
	// so there is always a bar between the edges. `panes` panes need one bar more, hence the `<=`
	// below.
	const int panes = std::max(2, RoundToInt(2 * width));
	for (int i = 0; i <= panes; ++i)
		Prim(Mesh::Cube(), "Montante", showroom, steel,
			 {opening.x0 + width * float(i) / float(panes), Opening::Bottom + height / 2, z},
			 {i == 0 || i == panes ? 0.07f : 0.035f, height, 0.08f});
	for (int i = 1; i <= 3; ++i)
		Prim(Mesh::Cube(), "Traverso", showroom, steel, {middle, Opening::Bottom + height * float(i) / 4, z},
			 {width, 0.03f, 0.08f});
}

void Windows(Node& showroom, const MaterialPtr& steel) {
	const bool hdr = Hdr();
	const MaterialPtr sky = Unlit("Cielo", SkyTex(), hdr ? Colour(1.5f, 1.4f, 1.3f) : Colour(1, 1, 1));
	const MaterialPtr sun = Additive("Sole", RadialTex(), {1, 0.72f, 0.42f}, hdr ? 2.2f : 1.2f);
	const MaterialPtr light = Additive("Fascio", ShaftTex(), {1, 0.7f, 0.42f}, hdr ? 0.055f : 0.07f);
	for (const Opening& opening : Openings) {
		AddFrame(showroom, opening, steel);
		// Stands behind the wall and is larger than the opening, 0.8 m to either side, so that a
		// slanting look through the window still meets sky.
		Prim(Mesh::Quad(), "Cielo_tramonto", showroom, sky, {(opening.x0 + opening.x1) / 2, 2.7f, -7.5f},
			 {opening.x1 - opening.x0 + 1.6f, 3.6f, 0}, {0, 180, 0});
		// Without the additive shader the window keeps its frame and sky and loses only the beam.
		if (!light) continue;
		const float z = ZBack - WallT / 2;
		// The corners are already in the showroom's coordinates, which is why the node below stays
		// at the origin. `SunTravel` has length 1, so the beam is 10 m long; its lower edge,
		// starting at 1.25, meets the floor after 1.25 / 0.373 = 3.35 m.
		const MeshPtr shaft = ShaftMesh({Vec3{opening.x0, Opening::Bottom, z},
										 {opening.x1, Opening::Bottom, z},
										 {opening.x1, Opening::Top, z},
										 {opening.x0, Opening::Top, z}},
										SunTravel, 10);
		Obj("Fascio_luce", showroom, shaft, light, Vec3(0), Euler(Vec3(0)), Vec3(1), FxLayer, false);
	}
	// A little nearer than the sky quads at -7.5, so that the glow lies over them.
	if (sun)
		Obj("Sole_basso", showroom, Mesh::Quad(), sun, {1, 3, -7.4f}, Euler(Vec3(0)), {2.6f, 2.6f, 1}, FxLayer, false);
}

} // namespace

void Room(Node& showroom) {
	const MaterialPtr steel = Lit("Acciaio", {0.09f, 0.09f, 0.1f}, 0.75f, 0.45f);
	AddFloorAndCeiling(showroom, steel);
	AddWalls(showroom);
	Windows(showroom, steel);
}

} // namespace Torvella::AllodolaSim::ShowroomKit
