#pragma once

#include <span>

#include "ui_input/kits/allodola_ui.h"

/// Room for long Italian words.
namespace Torvella::AllodolaSim::CaptionFit {

/// The widget's text takes the largest size between both at which it fits its place.
void Fit(Node& widget, int min, int max);

/// Captions of two lines keep clear of their buttons' edges, in all of the panel.
void Tighten(Node& panel);

/// Puts buttons side by side into a strip of their parent, each as wide as its caption needs. `gap`: of the parent's
/// width.
void Spread(std::span<Engine::Button* const> buttons, Area strip, float gap);

} // namespace Torvella::AllodolaSim::CaptionFit
