#pragma once

#include "engine/core/format.h"
#include "engine/ui/controls.h"

namespace Torvella::AllodolaSim {

using Engine::Colour;
using Engine::Node;
using Engine::TextAnchor;
enum class CompatLight; // workshop_rules/master/master_mechanic.h

/// A part of the parent's rectangle: fractions from its lower left corner.
struct Area {
	float x0 = 0, y0 = 0, x1 = 1, y1 = 1;
};
enum class FontStyle { Normal, Bold, Italic };

/// The widgets of every canvas screen, built in code: each call makes one child, places it and returns the component to
/// keep. Sizes are canvas units (1920 × 1080); the responsive adapter raises texts and touch areas to what the real
/// screen needs, so screens do none of this themselves.
///
///     Image& drawer = AllodolaUI::Panel(canvas.node(), "Cassetto", AllodolaUI::Drawer, AllodolaUI::PanelBg);
///     AllodolaUI::Button(drawer.node(), "Chiudi", "Chiudi", {0.6, 0.02, 0.96, 0.08}).clicked.Add(close);
namespace AllodolaUI {

// clang-format off
inline constexpr Colour PanelBg   {0.05f, 0.06f, 0.07f, 0.88f}; // drawers and panels
inline constexpr Colour PanelBg2  {0.10f, 0.11f, 0.13f, 0.95f}; // a panel on a panel
inline constexpr Colour TextCol   {0.94f, 0.94f, 0.90f};
inline constexpr Colour DimText   {0.65f, 0.67f, 0.70f};        // secondary text
inline constexpr Colour Accent    {1.00f, 0.55f, 0.10f};
inline constexpr Colour BtnCol    {0.20f, 0.22f, 0.26f};
inline constexpr Colour Green     {0.20f, 0.80f, 0.30f};        // verdict lights
inline constexpr Colour Yellow    {1.00f, 0.80f, 0.10f};
inline constexpr Colour Red       {0.95f, 0.20f, 0.15f};
inline constexpr Colour PowerRed  {0.95f, 0.18f, 0.15f};        // power curves, CV
inline constexpr Colour TorqueBlue{0.20f, 0.55f, 1.00f};        // torque curves, Nm
inline constexpr Colour Clear     {0, 0, 0, 0};
// clang-format on

inline constexpr int TitleSize = 28, TextSize = 20, SmallSize = 18, BigButton = 22;

/// Where a side drawer of the workshop stands: the right-hand strip of the screen.
inline constexpr float DrawerX0 = 0.725f, DrawerY0 = 0.055f, DrawerX1 = 0.995f, DrawerY1 = 0.935f;
inline constexpr Area Drawer{DrawerX0, DrawerY0, DrawerX1, DrawerY1};

/// Makes the node a canvas over the whole screen, once; calling it again only sets the order.
Engine::Canvas& EnsureCanvas(Node& node, int sortOrder);

Engine::UiTransform& Rect(Node& parent, std::string_view name, Area area);
void Place(Engine::UiTransform& rect, Area area);
/// Flat, and catches pointers.
Engine::Image& Panel(Node& parent, std::string_view name, Area area, Colour colour);
/// Wraps, leaves out lines that do not fit, lets pointers through.
Engine::Text& Label(Node& parent, std::string_view name, std::string_view text, int size, Area area,
					TextAnchor align = TextAnchor::MiddleLeft, FontStyle style = FontStyle::Normal);
Engine::Button& Button(Node& parent, std::string_view name, std::string_view caption, Area area, int size = TextSize);
void SetText(Engine::Button* button, std::string_view caption); // null is ignored
/// A level, filled from the left: `SetFillAmount` (0..1) of the result shows it.
Engine::Image& Bar(Node& parent, std::string_view name, Area area, Colour fill);
Engine::Slider& Slider(Node& parent, std::string_view name, Area area, float min, float max, float value,
					   bool wholeNumbers = false);
Engine::Toggle& Toggle(Node& parent, std::string_view name, std::string_view label, Area area, bool on,
					   int size = TextSize);
/// A list that scrolls up and down; fill the result with `Row`s.
Engine::UiTransform& ScrollList(Node& parent, std::string_view name, Area area);
Engine::UiTransform& Row(Node& content, std::string_view name, float height, Colour background);

/// What can be touched has round corners. `radius`: canvas units.
void RoundCorners(Engine::Image& image, float radius = 6);
/// Darkens what lies behind a translucent panel, so that no lamp or edge of the room runs through its texts.
void Back(Engine::Image& panel);
/// A panel that floats over the room: backed, with round corners, a hairline and a soft shadow.
Engine::Image& Card(Node& parent, std::string_view name, Area area, Colour colour);
/// Keeps a widget away from the sides of its place, canvas units.
void Inset(const Node& widget, float x, float y);
/// For a text that the adapter leaves alone: its size, larger by the room that a long screen (a phone) has to spare.
int SizeForScreen(int size);
Colour LightColor(CompatLight light);
Engine::SpritePtr WhiteSprite();
/// As the player reads it: "2,5" with "0.0", "12.000" with "N0".
inline std::string Num(float value, std::string_view pattern) { return Engine::Number(value, pattern); }

} // namespace AllodolaUI

} // namespace Torvella::AllodolaSim
