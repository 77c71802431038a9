/*
 * Collects named items in one program-wide list and turns them into a tree of nodes for a .glb.
 * Items are drawn in mm in the model's frame; Assemble puts each one into its parent's frame and
 * into metres, and has MeshOf merge its coats by material. Write and PrintItems then only read the
 * finished model.
 */
#include "item.h"

#include <cstdio>

#include "engine/core/files.h"
#include "finish.h"

namespace Torvella::Models {

using Engine::Colour;
using Engine::MaterialPtr;

std::vector<Item>& Items() {
	static std::vector<Item> items;
	return items;
}

// The reference may be kept while more items are added, up to 400 of them: the next one makes the
// vector move its contents.
Item& NewItem(std::string name, std::string parent, Point3 origin) {
	Items().reserve(400); // references to earlier items stay good
	Item& item = Items().emplace_back();
	item.name = std::move(name);
	item.parent = std::move(parent);
	item.origin = origin;
	return item;
}

Item& Item::AddCoat(int material, Skin skin, Colour tint) {
	coats.push_back({material, std::move(skin), tint, {}, {}, {}});
	return *this;
}

// The finished mesh is in metres, so its points go back to mm. Its submeshes become one corner
// list, as a coat has a single material.
Skin Item::Bevelled(const Solid& solid, float bevelMm) const {
	const FinishedPart part = Finish(name, solid, {PbrKind::AluCast, bevelMm, 0.4f});
	Skin skin;
	for (const Vec3 v : part.mesh->vertices) skin.points.emplace_back(v * 1000.f);
	skin.normals = part.mesh->normals;
	for (const auto& corners : part.mesh->submeshes)
		skin.corners.insert(skin.corners.end(), corners.begin(), corners.end());
	return skin;
}

/// Vertices carry the tint and the light that falls on them; in their alpha how open to the light they are.
static Engine::MeshPtr MeshOf(const Item& item, const std::vector<MaterialPtr>& materials,
							  std::vector<MaterialPtr>& used) {
	auto mesh = std::make_shared<Engine::Mesh>(item.name);
	const Engine::Quat back = glm::conjugate(item.turn);
	// One coat with uv is enough to give all vertices one, (0, 0) where a coat has none, so that
	// both lists stay equally long.
	const bool textured =
		std::any_of(item.coats.begin(), item.coats.end(), [](auto& coat) { return !coat.uv.empty(); });
	for (const Item::Coat& coat : item.coats) {
		const MaterialPtr& material = materials.at(size_t(coat.material));
		const size_t slot = size_t(std::find(used.begin(), used.end(), material) - used.begin());
		// Coats of the same material share a submesh. Both lists grow together, so one slot number
		// fits both; `used` has to come in empty.
		if (slot == used.size()) used.push_back(material), mesh->submeshes.emplace_back();
		std::vector<uint32_t> order(coat.skin.points.size(), ~0u); // without points that no triangle uses
		for (const uint32_t corner : coat.skin.corners) {
			if (order[corner] == ~0u) {
				order[corner] = uint32_t(mesh->vertices.size());
				mesh->vertices.push_back(back * Vec3((coat.skin.points[corner] - item.origin) * 0.001));
				mesh->normals.push_back(back * coat.skin.normals[corner]);
				if (textured) mesh->uv.push_back(coat.uv.empty() ? Vec2(0) : coat.uv[corner]);
				const Colour tint = coat.tint, light = coat.light.empty() ? Colour{1, 1, 1} : coat.light[corner];
				mesh->colours.push_back(
					{tint.r * light.r, tint.g * light.g, tint.b * light.b, coat.open.empty() ? 1 : coat.open[corner]});
			}
			mesh->submeshes[slot].push_back(order[corner]);
		}
	}
	mesh->RecalculateBounds();
	return mesh;
}

Engine::Model Assemble(std::string name, const std::vector<Item>& items, const std::vector<MaterialPtr>& materials) {
	Engine::Model model;
	model.name = std::move(name);
	model.parts.emplace_back().name = model.name;
	// Place 0 is the root, found by an empty parent name. `known` keeps step with `model.parts`;
	// `at` throws if the parent has not come up yet.
	std::map<std::string, int> places{{"", 0}};
	std::vector<const Item*> known{nullptr};
	for (const Item& item : items) {
		Engine::Model::Part part;
		part.name = item.name;
		part.parent = places.at(item.parent);
		const Item* parent = known[size_t(part.parent)];
		const Engine::Quat back = parent ? glm::conjugate(parent->turn) : Engine::Quat(1, 0, 0, 0);
		// Both origins are in the model's frame, so the parent's turn is taken out of their
		// difference. With an unturned parent at (0, 0, 500), an item at (0, 200, 500) lands at
		// (0, 0.2, 0).
		part.position = back * Vec3((item.origin - (parent ? parent->origin : Point3(0))) * 0.001);
		part.rotation = back * item.turn;
		if (!item.coats.empty()) part.mesh = MeshOf(item, materials, part.materials);
		places.emplace(item.name, int(model.parts.size()));
		known.push_back(&item);
		model.parts.push_back(std::move(part));
	}
	return model;
}

size_t Write(const std::filesystem::path& folder, const Engine::Model& model) {
	Engine::Files::WriteWhole(folder / (model.name + ".glb"), model.ToGlb());
	size_t triangles = 0;
	for (const auto& part : model.parts)
		if (part.mesh) triangles += part.mesh->TriangleCount();
	std::printf("%s: %zu triangles\n", model.name.c_str(), triangles);
	return triangles;
}

void PrintItems(const Engine::Model& model) {
	for (const auto& part : model.parts) {
		if (!part.mesh) continue;
		const Vec3 size = part.mesh->bounds.Size() * 1000.f;
		std::printf("%-32s %6zu triangles  %5.0f x %5.0f x %5.0f mm\n", part.name.c_str(), part.mesh->TriangleCount(),
					size.x, size.y, size.z);
	}
}

} // namespace Torvella::Models
