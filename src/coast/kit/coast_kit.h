#pragma once

#include <functional>

#include "coast/kit/mesh_builder.h"
#include "engine/render/material.h"

/// What the coast and the race tracks are dressed with: materials by key and props by name, each made once and kept.
/// The material slots of a prop's mesh are the caller's to fill, in the order given.
namespace Torvella::AllodolaSim::CoastKit {

using Engine::Colour;
using Engine::MaterialPtr;
using Engine::MeshPtr;
using Engine::TexturePtr;

// Materials. The first call with a key decides how it looks.
MaterialPtr Mat(std::string_view key, Colour colour, float smooth, float metal = 0, std::string_view albedo = "",
				std::string_view normal = "", float bump = 1, Colour emission = {0, 0, 0, 0});
MaterialPtr Foliage(std::string_view key, std::string_view texture, Colour colour); // leaf cards, seen from both sides
MaterialPtr Terrain(std::string_view key, float rockScale, float scrubScale);
TexturePtr Tex(std::string_view name); // of "Textures/Coast/"; null = there is none
TexturePtr NoiseTex();
MaterialPtr Cached(std::string_view key); // null = not made yet
/// All materials and props that builders use. From then on they may be asked for on any thread.
void MakeAll();
void Register(std::string_view key, MaterialPtr material);
void ClearCache();

MaterialPtr Rock(), Asphalt(), Paint(), Scrub(), StoneWall(), WhiteParapet(), Steel(), Pebbles(), Canopy(), Wood(),
	Dark(), Shutter(), Terracotta(), Majolica(), Leaves(), Bark(), AgaveMat(), Boulder(), Lamp(), TunnelRock(), Sand(),
	FacadeDetails(), RoofTiles(), Bougainvillea(), Macchia(), MacchiaDry(), FoliageLight(), Needles(), CypressGreen(),
	OliveLeaves(), Reflector();
inline constexpr int PlasterCount = 8;
MaterialPtr Plaster(int index);                       // any index
std::vector<MaterialPtr> HouseMaterials(int plaster); // for the five slots of a house

// Props, standing on the ground at their origin. `v` chooses a variant.
MeshPtr House(int v);          // slots: `HouseMaterials`
Engine::Vec2 HouseSize(int v); // of its walls, along x and z, m
MeshPtr UmbrellaPine(int v);   // Bark, Needles
MeshPtr Cypress(int v);        // Bark, CypressGreen
MeshPtr Olive(int v);          // Bark, OliveLeaves
MeshPtr Bush(), BushFar();     // a foliage
MeshPtr Agave();               // AgaveMat
MeshPtr Palm();                // trunk, fronds
MeshPtr Rock3D(int v);         // Boulder
MeshPtr Pergola();             // posts, Canopy
MeshPtr GuardrailPost();
MeshPtr Gozzo(); // a boat: lower hull, upper band, deck cover
MeshPtr TunnelLamp();
MeshPtr Umbrella(); // pole, canopy
MeshPtr MajolicaDome();
MeshPtr Baluster();
/// A rough ball, as boulders are and a hand in its glove.
void Blob(MeshBuilder& b, int sub, Vec3 c, Vec3 rad, int seed, int seg = 10, int rings = 6, float rough = 0.22f);
MeshPtr Cached(const std::string& key, const std::function<MeshPtr()>& make);
/// What is drawn in its place from `distance` metres on; null = it is always drawn itself.
MeshPtr FarVersion(const Engine::Mesh& prop, float& distance);

} // namespace Torvella::AllodolaSim::CoastKit
