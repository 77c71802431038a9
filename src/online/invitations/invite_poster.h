#pragma once

#include <string>
#include <string_view>

#include "engine/core/files.h"
#include "engine/render/texture.h"

/// A picture to post: the game's logo, a QR code of the download link and the player's invitation code.
namespace Torvella::Cloud::InvitePoster {

/// A PNG of 1080 × 1920 for stories, or 1080 × 1080. Raises an error when it can't be drawn.
Engine::Bytes Render(bool vertical, const std::string& link, const std::string& code, int starterCredits);
/// Into the phone's gallery. The result is for the player.
std::string Save(const Engine::Bytes& png, const std::string& fileName);
bool Saved(); // the last one is there
/// Offers the picture saved last in the phone's share menu; false when there is none.
bool Share(const std::string& text);

/// The code with its light margin, dark on white.
Engine::TexturePtr QrTexture(std::string_view link, int pixelsPerModule);
/// `rgb`: rows from the bottom up.
Engine::Bytes Png(int width, int height, const Engine::Bytes& rgb);

} // namespace Torvella::Cloud::InvitePoster
