#pragma once

#include <span>

#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

/// Things that complete workshop and scooter, built from turned shapes, boxes and tubes.
namespace WorkshopCompletionMeshes {

/// The tuned air filter in place of the model's own. `kind`: of the intake as installed ("cono", "tromboncino"); a kind
/// that keeps the air box brings the model's filter back. `root` may be null.
void Filter(Engine::Node* root, std::string_view kind);

/// A surface turned about the local y axis and seen from both sides. Points: radius, height, m.
Engine::Node& Lathe(Engine::Node& parent, std::string_view name, std::span<const Engine::Vec2> profile, int sides,
					Engine::MaterialPtr material);

// Each returns what it has built. Poses are the parent's.
Engine::Node& FuelCanAndCup(Engine::Node& parent, Engine::Vec3 position);
Engine::Node& Jig(Engine::Node& parent, Engine::Vec3 position, const Engine::Quat& rotation);
Engine::Node& PaintBooth(Engine::Node& parent, Engine::Vec3 position, const Engine::Quat& rotation);

} // namespace WorkshopCompletionMeshes

} // namespace Torvella::AllodolaSim
