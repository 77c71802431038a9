#pragma once

#include "engine/text/font.h"

/// Texts measured and laid out lately: a screen asks for the same ones in every pass. Colours make no difference.
namespace Torvella::Engine::Gui::TextCache {

float Width(std::string_view text, const TextStyle& style);
float Height(std::string_view text, float width, const TextStyle& style);
/// Letters in the text's own colour have a negative red.
const TextLayout& Layout(std::string_view text, Vec2 size, const TextStyle& style, float scale);
void ForgetOld(); // once a frame

} // namespace Torvella::Engine::Gui::TextCache
