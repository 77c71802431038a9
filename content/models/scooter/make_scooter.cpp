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
	{"quadrante",        {0.05f, 0.05f, 0.06f},        0.00f, 0.50f},
	{"bianco",           {0.90f, 0.90f, 0.86f},        0.00f, 0.50f},
	{"ottone",           {0.80f, 0.64f, 0.32f},        0.95f, 0.65f},
	{"guarnizione",      {0.33f, 0.19f, 0.10f},        0.00f, 0.45f},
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

/// A submesh for each material; vertices carry in their alpha how open to the light they are.
static Engine::MeshPtr MeshOf(const Item& item, const std::vector<MaterialPtr>& materials,
							  std::vector<MaterialPtr>& used) {
	auto mesh = std::make_shared<Engine::Mesh>(item.name);
	const Engine::Quat back = glm::conjugate(item.turn);
	for (const Item::Coat& coat : item.coats) {
		const MaterialPtr& material = materials[size_t(coat.look)];
		const size_t slot = size_t(std::find(used.begin(), used.end(), material) - used.begin());
		if (slot == used.size()) used.push_back(material), mesh->submeshes.emplace_back();
		std::vector<uint32_t> order(coat.skin.points.size(), ~0u); // without points that no triangle uses
		for (const uint32_t corner : coat.skin.corners) {
			if (order[corner] == ~0u) {
				order[corner] = uint32_t(mesh->vertices.size());
				mesh->vertices.push_back(back * Vec3((coat.skin.points[corner] - item.origin) * 0.001));
				mesh->normals.push_back(back * coat.skin.normals[corner]);
				mesh->colours.push_back({1, 1, 1, coat.open.empty() ? 1 : coat.open[corner]});
			}
			mesh->submeshes[slot].push_back(order[corner]);
		}
	}
	mesh->RecalculateBounds();
	return mesh;
}

static Engine::Model Assemble(std::string name, const std::vector<Item>& items) {
	Engine::Model model;
	model.name = std::move(name);
	const std::vector<MaterialPtr> materials = Materials();
	model.parts.emplace_back().name = model.name;
	std::map<std::string, int> places{{"", 0}};
	std::vector<const Item*> known{nullptr};
	for (const Item& item : items) {
		Engine::Model::Part part;
		part.name = item.name;
		part.parent = places.at(item.parent);
		const Item* parent = known[size_t(part.parent)];
		const Engine::Quat back = parent ? glm::conjugate(parent->turn) : Engine::Quat(1, 0, 0, 0);
		part.position = back * Vec3((item.origin - (parent ? parent->origin : Point3(0))) * 0.001);
		part.rotation = back * item.turn;
		if (!item.coats.empty()) part.mesh = MeshOf(item, materials, part.materials);
		places.emplace(item.name, int(model.parts.size()));
		known.push_back(&item);
		model.parts.push_back(std::move(part));
	}
	return model;
}

/// Whether hardly any light reaches a coat: it lies inside.
static bool IsHidden(const Item::Coat& coat) {
	float sum = 0;
	for (const float open : coat.open) sum += open;
	return !coat.open.empty() && sum < 0.3f * float(coat.open.size());
}

/// The same for a distance: what is small or hidden is left out, the rest keeps about a tenth of its triangles.
static std::vector<Item> FromAfar(std::vector<Item> items) {
	for (Item& item : items) {
		Engine::Box box;
		for (const Item::Coat& coat : item.coats)
			for (const Point3 p : coat.skin.points) box.Add(Vec3(p));
		const bool small = glm::length(box.Size()) < 80 || item.name.find("__") != item.name.npos;
		for (Item::Coat& coat : item.coats) {
			std::vector<uint32_t>& corners = coat.skin.corners;
			if (small || IsHidden(coat)) {
				corners.clear();
				continue;
			}
			const std::vector<Vec3> points(coat.skin.points.begin(), coat.skin.points.end());
			const size_t share = coat.look == Look::Paint ? 12 : 30,
						 most = std::min(std::max<size_t>(16, corners.size() / 3 / share) * 3, corners.size());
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

static size_t Write(const std::filesystem::path& folder, const Engine::Model& model) {
	Engine::Files::WriteWhole(folder / (model.name + ".glb"), model.ToGlb());
	size_t triangles = 0;
	for (const auto& part : model.parts)
		if (part.mesh) triangles += part.mesh->TriangleCount();
	std::printf("%s: %zu triangles\n", model.name.c_str(), triangles);
	return triangles;
}

static void PrintItems(const Engine::Model& model) {
	for (const auto& part : model.parts) {
		if (!part.mesh) continue;
		const Vec3 size = part.mesh->bounds.Size() * 1000.f;
		std::printf("%-32s %6zu triangles  %5.0f x %5.0f x %5.0f mm\n", part.name.c_str(), part.mesh->TriangleCount(),
					size.x, size.y, size.z);
	}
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
		AddHandlebar();
		AddSeat();
		AddFront();
		AddEngine(argv[2]);
		AddWheels();
		AddDetails();
		const DManifest manifest = AddFastenings();
		Darken(Items());

		const Engine::Model model = Assemble(name, Items());
		if (argc > 3) PrintItems(model);
		const size_t near = Write(folder, model), far = Write(folder, Assemble(name + "_far", FromAfar(Items())));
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
