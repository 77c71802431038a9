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
};
// clang-format off
static const LookRow Looks[] = {
	{"vernice",          {0.35f, 0.60f, 0.50f},        0.05f, 0.80f, 1},
	{"cromo",            {0.90f, 0.91f, 0.93f},        1.00f, 0.93f},
	{"alluminio",        {0.80f, 0.81f, 0.83f},        0.90f, 0.62f},
	{"alluminio_fuso",   {0.60f, 0.60f, 0.60f},        0.80f, 0.42f},
	{"acciaio",          {0.56f, 0.57f, 0.58f},        0.90f, 0.60f},
	{"ghisa",            {0.24f, 0.24f, 0.25f},        0.60f, 0.35f},
	{"gomma_nera",       {0.05f, 0.05f, 0.05f},        0.00f, 0.38f},
	{"pneumatico",       {0.055f, 0.055f, 0.06f},      0.00f, 0.28f},
	{"similpelle",       {0.06f, 0.055f, 0.05f},       0.00f, 0.50f},
	{"bordino",          {0.75f, 0.74f, 0.70f},        0.00f, 0.50f},
	{"plastica_nera",    {0.07f, 0.07f, 0.08f},        0.00f, 0.55f},
	{"guaina",           {0.30f, 0.31f, 0.32f},        0.00f, 0.45f},
	{"vetro_faro",       {0.85f, 0.88f, 0.90f, 0.22f}, 0.00f, 0.96f, 1},
	{"vetro_rosso",      {0.62f, 0.03f, 0.03f},        0.10f, 0.90f, 1},
	{"vetro_arancio",    {0.90f, 0.40f, 0.04f},        0.10f, 0.90f, 1},
	{"quadrante",        {0.90f, 0.86f, 0.74f},        0.00f, 0.35f},
	{"bianco",           {0.90f, 0.90f, 0.86f},        0.00f, 0.50f},
	{"ottone",           {0.80f, 0.64f, 0.32f},        0.95f, 0.65f},
	{"guarnizione",      {0.33f, 0.19f, 0.10f},        0.00f, 0.45f},
	{"smalto_blu",       {0.05f, 0.10f, 0.26f},        0.00f, 0.60f},
	{"vetro_strumento",  {1.00f, 1.00f, 1.00f, 0.05f}, 0.00f, 0.90f},
	{"lancetta",         {0.80f, 0.06f, 0.04f},        0.00f, 0.50f},
	{"cuoio",            {0.32f, 0.17f, 0.09f},        0.00f, 0.35f},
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

/// Whether hardly any light reaches a coat: it lies inside.
static bool IsHidden(const Item::Coat& coat) {
	float sum = 0;
	for (const uint32_t corner : coat.skin.corners) sum += coat.open.empty() ? 1 : coat.open[corner];
	return sum < 0.42f * float(coat.skin.corners.size());
}

/// The same for a distance: what is small or hidden is left out, the rest keeps about a tenth of its triangles.
static std::vector<Item> FromAfar(std::vector<Item> items) {
	for (Item& item : items) {
		for (Item::Coat& coat : item.coats) {
			Engine::Box box;
			for (const uint32_t corner : coat.skin.corners) box.Add(Vec3(coat.skin.points[corner]));
			const bool small = glm::length(box.Size()) < 105 || item.name.find("__") != item.name.npos;
			std::vector<uint32_t>& corners = coat.skin.corners;
			if (small || IsHidden(coat)) {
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
			const bool tyre = coat.material == int(Look::Tyre), paint = coat.material == int(Look::Paint);
			const size_t share = paint  ? 5
								 : tyre ? 40
										: 18,
						 most = std::max<size_t>(paint ? 90 : 16, corners.size() / 3 / share) * 3;
			if (!tyre) coat.skin = Fewer(std::move(coat.skin), most / 3); // its tread is made of many pieces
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
		AddTrim();
		AddLettering();
		AddHandlebar();
		AddSeat();
		AddFront();
		AddEngine(argv[2]);
		AddWheels();
		AddDetails();
		const DManifest manifest = AddFastenings();
		Darken(Items());

		const Engine::Model model = Assemble(name, Items(), Materials());
		if (argc > 3) PrintItems(model);
		const size_t near = Write(folder, model),
					 far = Write(folder, Assemble(name + "_far", FromAfar(Items()), Materials()));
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
