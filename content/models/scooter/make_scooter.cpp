#include <chrono>
#include <cstdio>

#include <meshoptimizer.h>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/render/model.h"
#include "scooter.h"

/// Puts the scooter together and writes what the game loads of it: the model, the same for a distance, how it comes
/// apart, and where its body is.
namespace Torvella::Models {

using Engine::Colour;
using Engine::MaterialPtr;
using Engine::Vec3;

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
	{"fusione_unta",     {1.00f, 1.00f, 1.00f},        0.55f, 0.46f, 0, 0.56f},
	{"gomma_nera",       {0.52f, 0.49f, 0.43f},        0.00f, 0.48f},
	{"pneumatico",       {0.74f, 0.74f, 0.74f},        0.00f, 0.46f, 0, 0.34f},
	{"fascia_bianca",    {0.93f, 0.91f, 0.85f},        0.00f, 0.44f, 0, 0.9f},
	{"similpelle",       {0.66f, 0.45f, 0.30f},        0.00f, 0.58f},
	{"similpelle_cucita", {0.66f, 0.45f, 0.30f},       0.00f, 0.60f},
	{"gomma_bruna",      {0.52f, 0.40f, 0.31f},        0.00f, 0.56f, 0, 0.6f},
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
	{"vetro_strumento",  {1.00f, 1.00f, 1.00f, 0.03f}, 0.02f, 0.97f, 1},
	{"polvere",          {1.00f, 1.00f, 1.00f, 0.98f}, 1.00f, 0.00f},
};
// clang-format on
static_assert(std::size(Looks) == size_t(Look::Count));

static std::vector<MaterialPtr> Materials() {
	std::vector<MaterialPtr> materials;
	for (const LookRow& row : Looks) {
		materials.push_back(Engine::Material::Create(row.name, row.base, row.metallic, row.smoothness));
		materials.back()->Set("_ClearCoatMask", row.coat);
		if (row.base.a < 1) materials.back()->Set("_Surface", 1.f);
	}
	return materials;
}

static std::vector<MaterialPtr> MaterialsFromAfar() {
	const std::vector<MaterialPtr> materials = Materials();
	for (size_t i = 0; i < materials.size(); ++i) {
		const Colour base = Looks[i].base, seen = base * Looks[i].map;
		materials[i]->Set("_BaseColor", Colour{seen.r, seen.g, seen.b, base.a});
	}
	return materials;
}

/// Whether hardly any light reaches a coat: it lies inside.
static bool IsHidden(const Item::Coat& coat) {
	float sum = 0;
	for (const uint32_t corner : coat.skin.corners) sum += coat.open.empty() ? 1 : coat.open[corner];
	return sum < 0.42f * float(coat.skin.corners.size());
}

/// One of so many triangles is kept for a distance: more of them where the outline is the scooter's own.
static size_t FarShare(const Item& item, const Item::Coat& coat) {
	if (item.name.ends_with("_pneumatico")) return 4;
	if (item.name.ends_with("_cerchio")) return coat.material == int(Look::Polished) ? 5 : 16;
	if (item.name == "ALD_cuffia_manubrio") return 10;
	if (item.name == "ALD_bordo_scudo" || coat.material == int(Look::Paint)) return 5;
	return coat.material == int(Look::Vinyl) || coat.material == int(Look::Pleats) ? 7 : 18;
}

/// The same for a distance: what is small or hidden is left out, the rest keeps about a tenth of its triangles.
static std::vector<Item> FromAfar(std::vector<Item> items) {
	for (Item& item : items) {
		for (Item::Coat& coat : item.coats) {
			Engine::Box box;
			for (const uint32_t corner : coat.skin.corners) box.Add(Vec3(coat.skin.points[corner]));
			const bool small = glm::length(box.Size()) < 105 || item.name.find("__") != item.name.npos ||
							   item.name == "ALD_scritta_scudo";
			std::vector<uint32_t>& corners = coat.skin.corners;
			if (small || IsHidden(coat) || coat.material == int(Look::Film)) {
				corners.clear();
				continue;
			}
			// Points that stand in one place become one.
			const std::vector<Vec3> points(coat.skin.points.begin(), coat.skin.points.end());
			std::vector<uint32_t> place(points.size()), first(points.size(), ~0u);
			meshopt_generateVertexRemap(place.data(), nullptr, points.size(), points.data(), points.size(),
										sizeof(Vec3));
			for (uint32_t i = 0; i < points.size(); ++i) first[place[i]] = std::min(first[place[i]], i);
			for (uint32_t& corner : corners) corner = first[place[corner]];
			const size_t least = coat.material == int(Look::Paint) ? 90 : 16,
						 most = std::max(least, corners.size() / 3 / FarShare(item, coat)) * 3;
			coat.skin = Fewer(std::move(coat.skin), most / 3);
			if (corners.size() <= most) continue;
			const float scale = meshopt_simplifyScale(&points[0].x, points.size(), sizeof(Vec3));
			std::vector<uint32_t> left(corners.size());
			left.resize(meshopt_simplify(left.data(), corners.data(), corners.size(), &points[0].x, points.size(),
										 sizeof(Vec3), most, 9 / scale, 0, nullptr));
			if (left.size() > 2 * most) { // many pieces, which can't shrink by themselves
				left.resize(corners.size());
				left.resize(meshopt_simplifySloppy(left.data(), corners.data(), corners.size(), &points[0].x,
												   points.size(), sizeof(Vec3), most, 20 / scale, nullptr));
			}
			corners = left;
		}
		std::erase_if(item.coats, [](const Item::Coat& coat) { return coat.skin.corners.empty(); });
	}
	return items;
}

} // namespace Torvella::Models

/// make_scooter FOLDER PARTS [list]: writes the scooter's files into a folder; its engine is made of the models in
/// another.
int main(int argc, char** argv) {
	using namespace Torvella;
	using namespace Torvella::Models;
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
		const Skin fineCovers = AddEngine(argv[2]);
		AddEngineCovers();
		AddWheels();
		AddDetails();
		const DManifest manifest = AddFastenings();
		Darken(Items());
		Weather(Items());
		AddFilm();

		const std::vector<MaterialPtr> materials = Materials();
		AddMaps(materials, fineCovers);
		const Engine::Model model = Assemble(name, Mapped(Items()), materials);
		if (argc > 3) PrintItems(model);
		const size_t near = Write(folder, model),
					 far = Write(folder, Assemble(name + "_far", Mapped(FromAfar(Items())), MaterialsFromAfar()));
		Engine::Files::WriteWhole(folder / (name + "_manifest.json"),
								  Engine::WriteJson(manifest, Engine::JsonStyle::Indented));
		Engine::Files::WriteWhole(folder / (name + "_probe.json"), BodyProbe());
		std::printf("%.1f s\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
		if (near <= 120'000 && far < 15'000) return 0;
		throw std::runtime_error("too many triangles");
	} catch (const std::exception& error) {
		std::fprintf(stderr, "%s\n", error.what());
		return 1;
	}
}
