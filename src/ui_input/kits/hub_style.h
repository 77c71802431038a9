#pragma once

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// The garage hub's own look on top of `AllodolaUI`: warm gold on dark glass, round corners, one-colour icons.
namespace HubStyle {

// clang-format off
inline constexpr Colour Gold   {1.00f,  0.76f,  0.24f};         // what is lit, and icons
inline constexpr Colour Orange {1.00f,  0.47f,  0.10f};         // left end of a primary button's gradient; gold is the right
inline constexpr Colour Glass  {0.075f, 0.08f,  0.095f, 0.80f}; // a button
inline constexpr Colour GlassHi{0.16f,  0.17f,  0.20f,  0.94f}; // a lit button
inline constexpr Colour Text   {0.96f,  0.95f,  0.92f};
inline constexpr Colour Dim    {0.74f,  0.76f,  0.80f};         // secondary text
inline constexpr Colour Ink    {0.08f,  0.055f, 0.03f};         // on a primary button
// clang-format on

inline constexpr int Title = 34, ButtonSize = 22, Desc = 18;

/// A button with frame, icon, caption and arrow, which lights up under pointer and pad (`HubButtonFx`). A primary one
/// has the gradient: one a screen. `icon` may be empty.
Engine::Button& Button(Node& parent, std::string_view name, std::string_view caption, Area area, bool primary = false,
					   int size = ButtonSize, std::string_view icon = "");
void SetText(Engine::Button* button, std::string_view caption); // null is ignored

/// `borderDivisor`: a sprite's corners are drawn that much smaller than they are.
Engine::Image& Img(Node& parent, std::string_view name, Engine::SpritePtr sprite, Colour colour, Area area,
				   float borderDivisor = 1.5f);
Engine::Text& Label(Node& parent, std::string_view name, std::string_view text, int size, Colour colour, Area area,
					TextAnchor align = TextAnchor::MiddleLeft, FontStyle style = FontStyle::Normal);

// Sprites, computed when first asked for.
Engine::SpritePtr Round();     // rounded box, drawn sliced
Engine::SpritePtr RoundLine(); // its outline
Engine::SpritePtr Primary();   // the same with the gradient from orange to gold
Engine::SpritePtr Band();      // dark on the left, fading to the right
Engine::SpritePtr BarFade();   // dark, denser at the bottom
Engine::SpritePtr White();
/// White, 64 × 64 pixels: "livello1".."livello3", "barre_vuote", "leva", "manubrio", "piega", "pistone", "moneta",
/// "maestro", "slot", "allodola", "tocco", "trascina", "pizzica", "mouse", "indietro", "lucchetto"; any other name is a
/// disc.
Engine::SpritePtr Icon(std::string_view name);

} // namespace HubStyle

} // namespace Torvella::AllodolaSim
