#pragma once

#include "engine/render/camera.h"

namespace Torvella {

/// The garage's room model with its light. Other models borrow its materials.
namespace GarageVisuals {

struct Lift {
	Engine::Vec3 top{0, 0.12f, 0}; // middle of the platform
	Engine::Vec3 axis{1, 0, 0};    // along which a scooter stands
};
/// Where the platform of a garage lies; with `otherwise` when it has none.
Lift LiftOf(Engine::Node& garage, const Lift& otherwise);

/// "Garage3D" with lamps, ambient light, reflections and post effects; null when there is no such model. `parent` and
/// `camera` may be null.
Engine::Node* Build(Engine::Node* parent, Engine::Camera* camera, Lift& lift);
/// Lamps and air for a room without the model, 14 m square and 5 m high.
void LightPlainRoom(Engine::Node& room, Engine::Camera* camera);
/// Replaces every material that has a better one of its name (up to the first ".") in "Materials/Garage/".
void ApplyMaterials(Engine::Node& root);
Engine::Node* Find(Engine::Node& root, std::string_view name);

} // namespace GarageVisuals

} // namespace Torvella
