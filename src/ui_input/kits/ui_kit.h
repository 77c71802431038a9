#pragma once

#include "engine/gui/gui.h"

namespace Torvella {

/// The look of the immediate GUI's screens, for a canvas 720 units high. Styles are made when first asked for.
namespace UiKit {

using Engine::Colour;
using Engine::Gui::Style;

enum class Tone { Normal, Primary, Danger, Go, Subtle };
const Style& Btn(Tone tone);
const Style& Header();
const Style& Sub();          // a secondary line
void Panel(Engine::Rect at); // rounded; takes neither presses nor room

Style Make(Colour fill, Colour edge, Colour text); // another button
Engine::TexturePtr Rounded(Colour fill, Colour edge, int radius);

} // namespace UiKit

} // namespace Torvella
