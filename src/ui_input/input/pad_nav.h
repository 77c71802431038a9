#pragma once

#include "engine/gui/gui.h"

namespace Torvella {

/// Pad focus for screens of the immediate GUI: it walks their buttons in the order in which they are drawn, and A
/// clicks.
///
///     void Shop::OnFrame() { PadNav::Frame(); }
///     void Shop::OnGui() {
///         PadNav::BeginGUI();
///         if (PadNav::Btn("Compra", UiKit::Btn(UiKit::Tone::Go))) Buy();
///         PadNav::EndGUI();
///     }
namespace PadNav {

using Engine::Rect;
using Engine::Vec2;
using Engine::Gui::Size;
using Engine::Gui::Style;

void Frame(bool withStick = true); // without: the stick does something else
void BeginGUI();
/// Buttons that the pad can reach; each tells of a click once.
bool Btn(std::string_view text, Size size = {});
bool Btn(std::string_view text, const Style& style, Size size = {});
bool Btn(Rect at, std::string_view text);
bool Btn(Rect at, std::string_view text, const Style& style);
/// After a scroll view has been drawn: scrolls so that the focused button shows.
void KeepVisible(Vec2& scroll, float viewHeight);
/// After `Reset` focus begins at the next button, not at the first.
void BeginHere();
void EndGUI(); // ends the pass early when the pad has clicked
void Reset();  // for another screen

inline bool InScroll = false; // set by the screen while it draws inside a scroll view
inline Rect FocusRect;        // of the focused button, in the coordinates in which it was drawn
inline bool FocusRectValid = false;
inline std::string FocusText; // what stands on it, for tests

} // namespace PadNav

} // namespace Torvella
