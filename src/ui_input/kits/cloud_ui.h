#pragma once

#include <functional>

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Online screens and the hub's overlays: whole-screen overlays on canvases of their own, cards, coloured buttons, text
/// fields, short notices and a yes-or-no question.
namespace CloudUI {

// clang-format off
inline constexpr Colour Bg    {0.04f, 0.05f, 0.06f}; // no letters of the screen below shine through
inline constexpr Colour Card  {0.10f, 0.11f, 0.13f, 0.98f};
inline constexpr Colour Green {0.15f, 0.45f, 0.22f}; // confirms
inline constexpr Colour Blue  {0.16f, 0.36f, 0.62f}; // other actions
inline constexpr Colour Orange{0.85f, 0.52f, 0.08f}; // the main action
inline constexpr Colour Grey  {0.22f, 0.24f, 0.28f}; // cancels and closes
inline constexpr Colour Gold  {1.00f, 0.80f, 0.15f}; // titles
// clang-format on

/// A `Layer` that covers the screen and all below it, over scene changes too, until the caller destroys it. Orders:
/// screens 520 to 560, sign-in 600, dialogs and sheets 620 to 660.
Node& Overlay(std::string_view name, int sortOrder);
bool AnyOverlay(); // is one shown?
Engine::Image& CardAt(Node& parent, Area area);
Engine::Text& Txt(Node& parent, std::string_view name, std::string_view text, int size, Area area,
				  TextAnchor align = TextAnchor::MiddleLeft, FontStyle style = FontStyle::Normal);
Engine::Button& Btn(Node& parent, std::string_view name, std::string_view caption, Area area, Colour colour,
					int size = AllodolaUI::TextSize, std::function<void()> click = nullptr);
Engine::TextField& Field(Node& parent, std::string_view name, std::string_view placeholder, Area area,
						 bool password = false, int size = AllodolaUI::TextSize);

Engine::UiTransform& List(Node& parent, std::string_view name, Area area); // fill the result with `Row`s
Engine::UiTransform& Row(Node& content, std::string_view name, float height, Colour colour);
void Clear(Node& content);

/// A notice near the bottom, over everything online; the game below stays usable. It ends the one before at its
/// height, unless that has longer to stand.
void Toast(std::string_view text, float seconds = 3.5f);
bool HasRoomForToast(); // it would end or cover none
/// The same with its lower edge at that share of the screen's height. Who destroys the node ends it early.
Node& ToastAt(float bottom, std::string_view text, float seconds);
float ToastTop(); // how far up one reaches, as a share of the screen's height; 0 = none stands there
/// Asks; closes on either button, Enter (yes, unless "no" is selected), Escape or B (no). With an action for "no" it
/// closes on the buttons alone, and Enter presses the selected one. `yes` or `no` runs after that; neither when the
/// scene ends under the dialog, which is returned.
Engine::Node& Confirm(std::string_view title, std::string_view text, std::string_view yesCaption,
					  std::function<void()> yes, std::string_view noCaption = "Annulla",
					  std::function<void()> no = nullptr);

} // namespace CloudUI

} // namespace Torvella::AllodolaSim
