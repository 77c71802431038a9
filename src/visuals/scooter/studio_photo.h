#pragma once

#include "engine/core/routine.h"
#include "engine/ui/graphic.h"
#include "workshop_rules/economy/listing_sheet.h"

/// Photos of vehicles for the marketplace, taken in a small studio far away from the scene, one at a time. A listing
/// brings its vehicle's look along, so that every device can take the picture anew.
namespace Torvella::AllodolaSim::FullVehicleListingBuilder {

using Photographed = std::function<void(const Engine::TexturePtr& photo)>; // null = there is none

/// Builds the vehicle with its paint and parts below the stage. May raise an error: the photo shows what is there.
inline Hook<void(Engine::Node& stage, const ShowVehicle& subject)> MakeVehicleVisual{"MakeVehicleVisual"};

/// `key` names the photo: the next call with the same one gets it at once. Empty = not kept.
void Photo(const std::string& key, const ShowVehicle& subject, int width, int height, Photographed done);
void PhotoFromLook(const std::string& key, const Cloud::JsonValue& look, int width, int height, Photographed done);
/// Shows the photo on an image as soon as it is ready.
void Into(Engine::Handle<Engine::Image> image, const std::string& key, const Cloud::JsonValue& look);

/// Puts a photo into the back end's public storage; `done` gets its address, empty when that failed.
Engine::Routine Upload(Engine::TexturePtr photo, std::string name, std::function<void(const std::string& url)> done);

/// Photographs all that is shown below the node, with camera, lights and floor of the studio. Null = nothing is shown.
Engine::TexturePtr Render(const Engine::Node& stage, int width, int height);
Engine::Bytes Png(const Engine::Texture& photo);

} // namespace Torvella::AllodolaSim::FullVehicleListingBuilder
