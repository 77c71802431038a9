/*
 * Runs the whole build from start to end. The builders come first and fill the shared list behind
 * Items(), later passes rework that list, and only then are materials made and the near and far
 * models assembled from it. Both models draw on one table of looks, whose rows stand in the order
 * of the Look enumeration. Failures travel as exceptions to the end of main, which turns them into
 * a message and exit code 1.
 */
#include <chrono>
#include <cstdio>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/render/model.h"
#include "scooter.h"

/// Puts the scooter together and writes what the game loads of it: the model, the same for a distance, how it comes
/// apart, and where its body is.
namespace Torvella::Models {

using Engine::Colour;
using Engine::MaterialPtr;

// One row for each Look, found by its position. The static_assert below compares only the number
// of rows, so a new look must be put at the same place in the table as in the enumeration, or
// every look after it wears its neighbour's material.
struct LookRow {
	const char* name;
	Colour base;
	float metallic, smoothness, coat = 0;
	float map = 1; // how bright its map is on the whole: the far version has none
};
// Rubber has the colour of its dust here, the seat that of its palest wear: weather.cpp darkens them to their own.
// clang-format off
static const LookRow Looks[] = {
	{"vernice",          {0.16f, 0.50f, 0.46f},        0.05f, 0.90f, 1},
	{"cromo",            {0.90f, 0.91f, 0.93f},        1.00f, 0.97f},
	{"cromo_bordo",      {0.95f, 0.95f, 0.96f},        1.00f, 0.95f},
	{"alluminio",        {0.80f, 0.81f, 0.83f},        0.90f, 0.62f},
	{"alluminio_fuso",   {0.76f, 0.76f, 0.75f},        0.70f, 0.48f},
	{"acciaio_zincato",  {0.68f, 0.69f, 0.70f},        0.85f, 0.60f},
	{"ghisa_motore",     {0.42f, 0.41f, 0.41f},        0.60f, 0.42f},
	{"alluminio_lucidato", {0.95f, 0.95f, 0.96f},      0.84f, 0.93f},
	{"alluminio_leve",   {0.97f, 0.97f, 0.98f},        0.96f, 0.95f, 0, 0.8f},
	{"smalto_argento",   {0.89f, 0.88f, 0.85f},        0.42f, 0.72f, 0, 0.93f},
	{"fusione_unta",     {1.00f, 1.00f, 1.00f},        0.40f, 0.40f, 0, 0.66f},
	{"gomma_nera",       {0.52f, 0.49f, 0.43f},        0.00f, 0.48f},
	{"pneumatico",       {0.74f, 0.74f, 0.74f},        0.00f, 0.46f, 0, 0.34f},
	{"fascia_bianca",    {0.93f, 0.91f, 0.85f},        0.00f, 0.44f, 0, 0.9f},
	{"similpelle",       {0.66f, 0.45f, 0.30f},        0.00f, 0.58f},
	{"similpelle_cucita", {0.66f, 0.45f, 0.30f},       0.00f, 0.60f},
	{"similpelle_fianchi", {0.73f, 0.50f, 0.34f},      0.00f, 0.60f, 0, 0.84f},
	{"gomma_manopole",   {0.29f, 0.295f, 0.31f},       0.00f, 0.28f, 0, 0.75f},
	{"plastica_nera",    {0.17f, 0.17f, 0.18f},        0.00f, 0.55f},
	{"guaina",           {0.52f, 0.53f, 0.52f},        0.00f, 0.45f},
	{"vetro_faro",       {0.92f, 0.96f, 1.00f, 0.99f}, 0.24f, 0.97f, 1},
	{"parabola",         {0.98f, 0.98f, 0.97f},        0.86f, 0.95f},
	{"vetro_rosso",      {0.90f, 0.06f, 0.04f},        0.10f, 0.90f, 1},
	{"quadrante",        {0.90f, 0.86f, 0.74f},        0.00f, 0.35f},
	{"bianco",           {0.92f, 0.91f, 0.89f},        0.00f, 0.50f},
	{"ottone",           {0.80f, 0.64f, 0.32f},        0.95f, 0.65f},
	{"guarnizione",      {0.33f, 0.19f, 0.10f},        0.00f, 0.45f},
	{"smalto_blu",       {0.05f, 0.10f, 0.26f},        0.00f, 0.60f},
	{"vetro_strumento",  {1.00f, 1.00f, 1.00f, 0.27f}, 0.02f, 0.97f, 1},
	{"polvere",          {1.00f, 1.00f, 1.00f, 0.98f}, 1.00f, 0.00f},
};
// clang-format on
static_assert(std::size(Looks) == size_t(Look::Count));

// Keeps the table's order, so that materials[size_t(look)] is the right one; AddMaps relies on
// this.
static std::vector<MaterialPtr> Materials() {
	std::vector<MaterialPtr> materials;
	for (const LookRow& row : Looks) {
		materials.push_back(Engine::Material::Create(row.name, row.base, row.metallic, row.smoothness));
		materials.back()->Set("_ClearCoatMask", row.coat);
		// Alpha below 1 in the table is what makes a look see-through; no other switch is needed.
		if (row.base.a < 1) materials.back()->Set("_Surface", 1.f);
	}
	return materials;
}

// Multiplies the map's mean brightness into the base colour, since AddMaps is not run on these:
// the tyre's 0.74 becomes 0.74 * 0.34, about 0.25. Alpha is taken from the unscaled base, so glass
// stays as clear as it is near by.
static std::vector<MaterialPtr> MaterialsFromAfar() {
	const std::vector<MaterialPtr> materials = Materials();
	for (size_t i = 0; i < materials.size(); ++i) {
		const Colour base = Looks[i].base, seen = base * Looks[i].map;
		materials[i]->Set("_BaseColor", Colour{seen.r, seen.g, seen.b, base.a});
	}
	return materials;
}

} // namespace Torvella::Models

/// make_scooter FOLDER PARTS [list]: writes the scooter's files into a folder; its engine is made of the models in
/// another.
int main(int argc, char** argv) {
	using namespace Torvella;
	using namespace Torvella::Models;
	// Ends without a message if the folder or the parts are not named; the third argument may be
	// left out.
	if (argc < 3) return 1;
	const auto start = std::chrono::steady_clock::now();
	const std::filesystem::path folder = argv[1];
	const std::string name = "Allodolina_Vuvoderad_RU3";
	try {
		AddBody();
		AddFlanks();
		AddTrim();
		AddLettering();
		AddTail();
		AddHandlebar();
		AddHeadlamp();
		AddSpeedometer();
		AddControls();
		AddSeat();
		AddFront();
		// Kept until the materials exist, because AddMaps passes it on to the map of the castings.
		const Skin fineCovers = AddEngine(argv[2]);
		AddEngineCovers();
		AddWheels();
		AddDetails();
		const DManifest manifest = AddFastenings();
		// These two see the items added up to here. The film comes after them, so what it adds is
		// neither darkened nor weathered by them.
		Darken(Items());
		Weather(Items());
		AddFilm();

		const std::vector<MaterialPtr> materials = Materials();
		AddMaps(materials, fineCovers);
		// Mapped works on its own copy. Items() therefore keeps its unprojected skins, and the far
		// version below is thinned out from those, then mapped by itself.
		const Engine::Model model = Assemble(name, Mapped(Items()), materials);
		if (argc > 3) PrintItems(model);
		const size_t near = Write(folder, model),
					 far = Write(folder, Assemble(name + "_far", Mapped(FromAfar(Items())), MaterialsFromAfar()));
		Engine::Files::WriteWhole(folder / (name + "_manifest.json"),
								  Engine::WriteJson(manifest, Engine::JsonStyle::Indented));
		Engine::Files::WriteWhole(folder / (name + "_probe.json"), BodyProbe());
		std::printf("%.1f s\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
		// Tested only after everything is written: too heavy a model leaves its files in the
		// folder, but the run ends with 1. The near one may have exactly 120000, the far one must
		// stay below 15000.
		if (near <= 120'000 && far < 15'000) return 0;
		throw std::runtime_error("too many triangles");
	} catch (const std::exception& error) {
		std::fprintf(stderr, "%s\n", error.what());
		return 1;
	}
}
