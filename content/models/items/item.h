#pragma once

#include <filesystem>

#include "engine/render/model.h"
#include "skin.h"
#include "solid.h"

/// Models of many named nodes, drawn in mm: the scooter, the garage. A program draws its items one after another and
/// writes them as one .glb.
namespace Torvella::Models {

/// One named node of the model with all that is drawn on it.
///
///     NewItem("G_tanica_0").Add(Surface::Plastic, Block({0, 0, 0}, {300, 400, 160}), 6, {0.6f, 0.1f, 0.1f});
struct Item {
	std::string name, parent; // parent empty = the root
	Point3 origin{0};         // mm, in the model's frame, as are all its points
	struct Coat {
		int material; // place in the model's list of them
		Skin skin;
		Engine::Colour tint{1, 1, 1};
		std::vector<Engine::Vec2> uv;      // by point, if it has a texture
		std::vector<float> open;           // by point: how much light reaches it, 0..1
		std::vector<Engine::Colour> light; // by point: the light that falls on it, white = all that there is
	};
	std::vector<Coat> coats;
	Engine::Quat turn{1, 0, 0, 0}; // of its own axes; what is nested in it keeps the model's

	/// `material`: a number, or the value of any enum that lists the model's materials. `tint` is multiplied into its
	/// colour. Sharp edges of a solid get a bevel that catches the light.
	template <class Material>
	Item& Add(Material material, Skin skin, Engine::Colour tint = {1, 1, 1}) {
		return AddCoat(int(material), std::move(skin), tint);
	}
	template <class Material>
	Item& Add(Material material, const Solid& solid, float bevelMm, Engine::Colour tint = {1, 1, 1}) {
		return AddCoat(int(material), Bevelled(solid, bevelMm), tint);
	}

private:
	Item& AddCoat(int material, Skin skin, Engine::Colour tint);
	Skin Bevelled(const Solid& solid, float bevelMm) const;
};

/// All nodes so far. A parent must be there before its children.
std::vector<Item>& Items();
Item& NewItem(std::string name, std::string parent = "", Point3 origin = Point3(0));

/// The model: a node for each item, a submesh for each material.
Engine::Model Assemble(std::string name, const std::vector<Item>& items,
					   const std::vector<Engine::MaterialPtr>& materials);
/// Writes it into the folder and says how many triangles it has.
size_t Write(const std::filesystem::path& folder, const Engine::Model& model);
void PrintItems(const Engine::Model& model);

} // namespace Torvella::Models
