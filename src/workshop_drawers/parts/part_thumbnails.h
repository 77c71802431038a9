#pragma once

#include <functional>

#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// Small pictures of catalogue parts, taken one after another and kept until the game ends.
namespace PartThumbnails {

inline constexpr int Size = 320; // pixels a side

using Taken = std::function<void(const Engine::TexturePtr& picture)>; // null = there is none

/// `done` is called at once when the picture is there already.
void Request(const std::string& partId, Taken done);
/// Shows the picture on an image as soon as there is one; until then, and when there is none, the image stays as it is.
void Into(Engine::Handle<Engine::Image> image, const std::string& partId);

} // namespace PartThumbnails

} // namespace Torvella::AllodolaSim
