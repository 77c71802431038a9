#pragma once

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

enum class PadFamily;

/// The small picture of a control in front of a prompt: a pad's coloured button with its letter or symbol, a shoulder
/// cap, a d-pad arrow, a key with its name.
namespace PromptGlyphs {

/// Adds the glyph of one binding to a row (a horizontal layout group places it). `control` and `keyText` are what the
/// input adapter says of it: "buttonSouth", and for keyboard bindings (`pad` false) "Left Shift".
void Icon(Node& parent, std::string_view control, bool pad, PadFamily family, std::string_view keyText, float size);

/// What stands on a key: "↑" for "Up Arrow", "Spazio" for "Space"; "?" without a text.
std::string KeyLabel(std::string_view keyText);

/// An image of fixed size in a layout group; lets pointers through.
Engine::Image& NewImage(Node& parent, std::string_view name, Engine::SpritePtr sprite, Colour colour, float width,
						float height);

// White shapes of 64 × 64 pixels, to be coloured by their image.
Engine::SpritePtr Circle();
Engine::SpritePtr Ring();
Engine::SpritePtr Square();
Engine::SpritePtr Triangle();
Engine::SpritePtr Cross();
Engine::SpritePtr Round(); // a key cap, drawn sliced
Engine::SpritePtr Plus();

} // namespace PromptGlyphs

} // namespace Torvella::AllodolaSim
