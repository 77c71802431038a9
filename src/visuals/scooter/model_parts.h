#pragma once

#include "engine/render/renderer.h"

/// What every builder of scooter parts uses: the parts of the scooter's model by name, shared materials by key, boxes
/// and tubes.
namespace Torvella::AllodolaSim {

/// The scooter's model names its parts "ALD_" and an Italian word ("ALD_scocca"). Roots may be null everywhere.
namespace AllodolaModelParts {

Engine::Node* Find(Engine::Node* root, std::string_view name); // inactive ones too; null = there is none
/// Does the node belong to that part itself, not to another "ALD_" part nested in it?
bool OwnedBy(const Engine::Node& node, const Engine::Node& part);
inline Engine::Box WorldBounds(const Engine::Renderer& renderer) { return renderer.MeshBounds(); } // hidden or not
/// Around everything below the part, in the root's own space. The root must stand square to the world's axes.
bool LocalBounds(Engine::Node* root, std::string_view name, Engine::Box& bounds);
void SetVisible(Engine::Node* root, std::string_view name, bool visible);    // with all that is nested in it
void SetOwnVisible(Engine::Node* root, std::string_view name, bool visible); // it and its screws, "ALD_sella__vite_01"
/// False when the part, or one that carries it below the root, was taken off. A model without it lacks nothing.
bool Mounted(Engine::Node* root, std::string_view name);

} // namespace AllodolaModelParts

namespace AllodolaMaterials {

/// One material for each key. Whoever asks first decides how it looks.
Engine::MaterialPtr Get(std::string_view key, Engine::Colour colour, float metallic, float smoothness);

/// A material as a constant, for tables.
struct Finish {
	std::string_view key;
	Engine::Colour colour;
	float metallic, smoothness; // 0..1
	operator Engine::MaterialPtr() const { return Get(key, colour, metallic, smoothness); }
};

// What several builders use. The front end's own finishes end in "_fe".
// clang-format off
inline constexpr Finish
	Chrome           {"cromo",                 {0.92f, 0.93f, 0.95f}, 1,     0.95f},
	MilledSteel      {"acciaio_cnc",           {0.62f, 0.64f, 0.68f}, 0.85f, 0.6f},
	BlackAnodic      {"anodizzato_nero",       {0.08f, 0.08f, 0.09f}, 0.6f,  0.55f},
	Carbon           {"carbonio",              {0.09f, 0.09f, 0.10f}, 0.3f,  0.75f},
	CastIron         {"ghisa_grigia",          {0.40f, 0.41f, 0.43f}, 0.55f, 0.35f},
	FrontChrome      {"cromo_fe",              {0.92f, 0.93f, 0.95f}, 1,     0.95f},
	FrontBlackAnodic {"anodizzato_nero_fe",    {0.07f, 0.07f, 0.08f}, 0.65f, 0.6f},
	FrontSatinAlu    {"alluminio_satinato_fe", {0.80f, 0.81f, 0.83f}, 1,     0.42f};
// clang-format on

} // namespace AllodolaMaterials

namespace AllodolaVisualPrim {

Engine::Node& Box(Engine::Node& parent, std::string_view name, Engine::Vec3 centre, Engine::Vec3 size,
				  Engine::MaterialPtr material);

} // namespace AllodolaVisualPrim

namespace ChassisMeshes {

/// A closed cylinder from `a` to `b`, in the parent's space. Null when they are the same point.
Engine::Node* Tube(Engine::Node& parent, std::string_view name, Engine::Vec3 a, Engine::Vec3 b, float radius, int sides,
				   Engine::MaterialPtr material);

} // namespace ChassisMeshes

} // namespace Torvella::AllodolaSim
