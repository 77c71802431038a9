/*
 * Writes the textures and material files for a table of surface families. Each family's skin is
 * made once and gives a mask and a normal map that all its looks share; each look then adds its
 * own colour texture and a JSON file that ties the three together. The families run in parallel,
 * so no two of them may write the same file name.
 */
#include <cstdio>

#include <nlohmann/json.hpp>

#include "engine/core/files.h"
#include "engine/core/parallel.h"
#include "skins.h"
#include "visuals/engine/engine_materials.h"

/// make_surfaces CONTENT: writes the materials of the engine's parts, finer and more used than those that the game
/// makes by itself. Gasket paper, cork, the plug's insulator and the like are left to the game.
namespace Torvella::Models {

using AllodolaSim::PbrKind;
using Engine::Colour;

namespace {

// File names come from `kind` alone, so a kind may stand only once in the whole table, or one look
// would overwrite another.
struct Look {
	PbrKind kind;
	Colour colour, dirt; // of the clean surface, and of what time leaves on it
	float dirtiness;     // 0..1
	Colour scratch;      // what lies below
	float metallic, smoothness, bump;
};
// `tiling` scales the texture coordinates: at 0.1 one tile stretches over ten units of them, at
// 0.5 over two.
struct Family {
	const char* name;
	PartSkin (*make)();
	float tiling; // the parts' texture coordinates are laid out for the game's own, smaller tiles
	std::vector<Look> looks;
};

// clang-format off
const Family Families[] = {
	{"pressofuso", DieCast, 0.6f, {
		// kind                  colour                    dirt                    dirty  scratches               metal  smooth bump
		{PbrKind::AluCast,       {0.655f, 0.67f, 0.69f},  {0.50f, 0.48f, 0.44f},  0.45f, {0.84f, 0.84f, 0.85f},  0.90f, 0.50f, 1}}},
	{"sabbia", SandCast, 0.6f, {
		{PbrKind::CastIron,      {0.30f, 0.30f, 0.31f},    {0.28f, 0.23f, 0.19f},  0.50f, {0.48f, 0.48f, 0.49f},  0.62f, 0.42f, 1}}},
	{"tornito", Turned, 0.5f, {
		{PbrKind::AluMachined,   {0.87f, 0.875f, 0.88f},   {0.66f, 0.64f, 0.60f},  0.45f, {0.95f, 0.95f, 0.95f},  1,     0.74f, 1},
		{PbrKind::IronMachined,  {0.67f, 0.675f, 0.685f},  {0.48f, 0.42f, 0.35f},  0.55f, {0.78f, 0.78f, 0.79f},  1,     0.74f, 1},
		{PbrKind::PistonCrown,   {0.78f, 0.78f, 0.78f},    {0.55f, 0.50f, 0.42f},  0.55f, {0.90f, 0.90f, 0.90f},  1,     0.66f, 1.2f},
		{PbrKind::SteelPolished, {0.74f, 0.745f, 0.755f},  {0.60f, 0.57f, 0.51f},  0.40f, {0.82f, 0.82f, 0.83f},  1,     0.90f, 0.3f},
		{PbrKind::Brass,         {0.86f, 0.72f, 0.44f},    {0.58f, 0.45f, 0.24f},  0.55f, {0.94f, 0.84f, 0.58f},  1,     0.74f, 0.7f}}},
	{"trattato", Plated, 0.1f, {
		{PbrKind::SteelZinc,     {0.79f, 0.805f, 0.82f},   {0.64f, 0.63f, 0.60f},  0.40f, {0.88f, 0.89f, 0.90f},  1,     0.74f, 1},
		{PbrKind::SteelBlack,    {0.35f, 0.36f, 0.39f},    {0.31f, 0.28f, 0.25f},  0.60f, {0.62f, 0.62f, 0.63f},  0.95f, 0.78f, 1},
		{PbrKind::Nickel,        {0.74f, 0.725f, 0.69f},   {0.53f, 0.48f, 0.41f},  0.55f, {0.84f, 0.83f, 0.81f},  1,     0.74f, 1},
		{PbrKind::Copper,        {0.86f, 0.56f, 0.41f},    {0.52f, 0.30f, 0.20f},  0.55f, {0.95f, 0.70f, 0.56f},  1,     0.72f, 1}}},
	{"stampato", Moulded, 0.25f, {
		{PbrKind::RubberNBR,     {0.15f, 0.15f, 0.15f},    {0.24f, 0.23f, 0.215f}, 0.55f, {0.19f, 0.19f, 0.19f},  0,     0.46f, 1},
		{PbrKind::PlasticBlack,  {0.105f, 0.108f, 0.115f}, {0.18f, 0.17f, 0.16f},  0.45f, {0.21f, 0.21f, 0.21f},  0,     0.64f, 0.7f}}},
};
// clang-format on

const std::string Folder(AllodolaSim::PBRWorkshopMaterials::MatFolder);

void WriteTexture(const std::string& name, Grid grid, const Engine::Bytes& pixels) {
	Engine::Files::WriteWhole(Folder + "/" + name + ".png", Engine::EncodePng(grid.width, grid.height, 4, pixels));
}

void WriteLook(const Family& family, const PartSkin& skin, const Look& look) {
	const std::string name = "M1_" + std::string(AllodolaSim::PbrKindNames[size_t(look.kind)]);
	Picture picture(skin.shade.grid, look.colour);
	// The order matters: scratches go over the dirt because they cut through it, and the shade
	// comes last so that it works on both. Dirt of 0.8 in the skin with a dirtiness of 0.45 covers
	// by 0.36.
	picture.Cover(look.dirt, skin.dirt * look.dirtiness).Cover(look.scratch, skin.scratches).Shade(skin.shade);
	WriteTexture(name + "_colore", picture.grid, picture.ToTexture(name)->Read());

	const std::string shared = Folder + "/" + family.name;
	// The paths carry no ".png", and their endings must match the names given to WriteTexture.
	// `_BaseMap_ST` holds the scale in both directions, then the offset.
	const nlohmann::json material{{"_BaseMap", Folder + "/" + name + "_colore"},
								  {"_MetallicGlossMap", shared + "_mask"},
								  {"_BumpMap", shared + "_normal"},
								  {"_BaseMap_ST", {family.tiling, family.tiling, 0, 0}},
								  {"_Metallic", look.metallic},
								  {"_Smoothness", look.smoothness},
								  {"_BumpScale", look.bump}};
	Engine::Files::WriteWhole(Folder + "/" + name + ".json", material.dump(1, '\t'));
}

void WriteFamily(const Family& family) {
	const PartSkin skin = family.make();
	const Grid grid = skin.height.grid;
	// Dirt dulls the metal, down to 0.8 where it is full. The mask serves all looks, so it takes
	// the skin's own dirt and knows nothing of a look's dirtiness.
	const Field metal = Field(grid, 1) - skin.dirt * 0.2f;
	WriteTexture(family.name + std::string("_mask"), grid, MetalAndGloss(metal, skin.gloss));
	WriteTexture(family.name + std::string("_normal"), grid, ToNormals("", skin.height)->Read());
	for (const Look& look : family.looks) WriteLook(family, skin, look);
}

} // namespace

} // namespace Torvella::Models

int main(int argc, char** argv) {
	using namespace Torvella;
	// Without a folder it prints its usage and returns 1; the comma lets both fit one statement.
	if (argc < 2) return std::puts("make_surfaces CONTENT"), 1;
	// The working directory belongs to the whole process, so it is set before the parallel work
	// starts, and before Folder is created, which lands inside CONTENT if its path is relative. A
	// missing directory throws here, before anything is written.
	std::filesystem::current_path(argv[1]);
	std::filesystem::create_directories(Models::Folder);
	Engine::InParallel(std::size(Models::Families), [](size_t i) { Models::WriteFamily(Models::Families[i]); });
}
