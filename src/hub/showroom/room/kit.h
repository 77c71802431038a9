#pragma once

#include "engine/render/renderer.h"

/// How the showroom's things are made. Lengths in metres, colours in display space; above 1 they are amounts of light.
namespace Torvella::AllodolaSim::ShowroomKit {

using Engine::Colour;
using Engine::MaterialPtr;
using Engine::MeshPtr;
using Engine::Node;
using Engine::TexturePtr;
using Engine::Vec2;
using Engine::Vec3;

inline constexpr int FloorLayer = 1; // floor and turntable: not mirrored in themselves
inline constexpr int FxLayer = 4;    // light in the air, mirrors, contact shadows: only the main camera sees them
inline constexpr int UiLayer = 5;
inline constexpr uint32_t ReflectedLayers = ~(1u << FxLayer | 1u << UiLayer);

bool Hdr(); // some lights are stronger with it

// Materials
struct Maps {
	TexturePtr albedo = nullptr, normal = nullptr;
	float bump = 1;
};
MaterialPtr Lit(std::string_view name, Colour c, float metallic, float smooth, const Maps& maps = {});
MaterialPtr Emissive(std::string_view name, Colour baseCol, Colour emission);
MaterialPtr Unlit(std::string_view name, const TexturePtr& tex, Colour c);
MaterialPtr Additive(std::string_view name, const TexturePtr& tex, Colour c, float intensity); // null = no shader
TexturePtr Tex(std::string_view n); // of "Textures/Garage/"; null = there is none

// Textures drawn here
TexturePtr EpoxyTex();                       // dark resin, with grains
TexturePtr PlasterTex(int seed);             // a patch of old plaster, transparent around it
TexturePtr SkyTex();                         // sunset
TexturePtr RadialTex();                      // a soft disc
TexturePtr ShaftTex();                       // a beam, fading along v
TexturePtr FlagIt(), FlagCheck();            // whole flags
TexturePtr CanTex(Colour main, Colour band); // an oil can's label

// Shapes
MeshPtr Torus();                              // a tyre, lying flat
MeshPtr Ring(float rIn, float rOut, int seg); // flat, seen from above
MeshPtr Disk(float r, int seg);               // the same
MeshPtr Drum(); // a cylinder as of `Mesh`, round enough to stand before the camera; without its underside
/// Open tubes for light: from a rectangle along `dir`, and from the origin along z.
MeshPtr ShaftMesh(const std::array<Vec3, 4>& rect, Vec3 dir, float len);
MeshPtr ConeMesh(float len, float r0, float r1, int seg);
MeshPtr Cloth(float w, float h, float phase); // hangs from y = 0, waving, x away from its pole

// Objects
Node& Obj(std::string_view name, Node& parent, const MeshPtr& mesh, const MaterialPtr& mat, Vec3 pos,
		  const Engine::Quat& rot, Vec3 scale, int layer, bool shadows);
/// A unit shape of `Mesh`, made as large as `size`. `tile`: how often the material's maps repeat; 0 = as it says
/// itself.
Node& Prim(const MeshPtr& type, std::string_view name, Node& parent, const MaterialPtr& mat, Vec3 pos, Vec3 size,
		   Vec3 euler = Vec3(0), Vec2 tile = Vec2(0), int layer = 0);

} // namespace Torvella::AllodolaSim::ShowroomKit
