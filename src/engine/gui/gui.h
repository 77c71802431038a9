#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/render/texture.h"
#include "engine/text/font.h"
#include "engine/ui/ui_transform.h"

/// The immediate-mode GUI: screens drawn and asked in one go, from a component's `OnGui`:
///
///     void Bench::OnGui() {
///         Gui::SetMatrix(Gui::Scaled(Gui::ScreenHeight() / 720));
///         if (Gui::Button({20, 20, 200, 48}, "Avvia")) Start();
///     }
///
/// Origin top left, y down; drawn at canvas order 500. `OnGui` runs several times a frame: for each input event, and
/// then exactly once to repaint, each time after a layout pass that only measures. What is drawn may change from one
/// pass to the next, and any pass may end early. Controls show the value they are given and return the new one; where
/// they overlap, the first drawn gets the press.
namespace Torvella::Engine::Gui {

// The event of this pass.
enum class EventType { Layout, Press, Drag, Release, Scroll, Typing, Repaint, Used };
struct Event {
	EventType type = EventType::Layout;
	Vec2 position{0}; // of the mouse or the first finger, in the present coordinates
	Vec2 delta{0};    // of a drag, likewise; of `Scroll`: notches of the wheel, y towards the player
	void Use();       // no control, component or caller after this sees it
};
Event& Current();
inline bool Repainting() { return Current().type == EventType::Repaint; }
/// Ends this component's pass at once; the next one begins with a new layout. Throws: call it outside `noexcept`.
[[noreturn]] void EndPass();

// Coordinates and state; every component's pass begins with identity (pixels), white and enabled.
float ScreenWidth(); // pixels
float ScreenHeight();
void SetMatrix(const Mat4& matrix);
const Mat4& Matrix();
Mat4 Scaled(float factor);
void RotateAbout(float degrees, Vec2 pivot); // clockwise, on top of the present matrix
Vec2 FromScreen(Vec2 pixel);                 // a pixel, counted from the bottom left, in the present coordinates
Rect Visible();                              // beyond it nothing is drawn: the screen, or a scroll view's window
void SetTint(Colour tint);                   // multiplies all that is drawn
void SetEnabled(bool on);                    // controls are greyed and take presses without acting on them
bool Enabled();

// Looks. Copy a style of the skin and change it.
struct Style {
	TextStyle text;                        // cut to the rectangle only with `clip`
	bool clip = false;                     // whole lines below, letters at the sides
	TexturePtr normal, hover, pressed;     // backgrounds; a missing one is as the normal one
	Vec4 border{0};                        // nine-slice: left, top, right, bottom, texture pixels
	float density = 1;                     // texture pixels in a unit
	Vec4 padding{0}, margin{0};            // left, top, right, bottom; between neighbours the larger margin counts
	float fixedWidth = 0, fixedHeight = 0; // 0 = as laid out
};
struct Skin {
	Style label, button, textField, box;
	Style toggle, ticked;        // the text and the empty box; the box while on
	Style slider, filled, thumb; // the track; its part up to the thumb
};
Skin& GetSkin(); // for the whole process

// By rectangle: left, top, width, height.
void Picture(Rect at, const TexturePtr& texture, Rect uv = {0, 0, 1, 1}); // `uv` from the picture's lower left corner
void Fill(Rect at, Colour colour);
void Label(Rect at, std::string_view text, const Style& style = GetSkin().label);   // never takes a press
void Box(Rect at, std::string_view text = "", const Style& style = GetSkin().box);  // nor does this
bool Button(Rect at, std::string_view text, const Style& style = GetSkin().button); // on release
bool Toggle(Rect at, bool on, std::string_view text, const Style& style = GetSkin().toggle);
float Slider(Rect at, float value, float from, float to);
std::string TextField(Rect at, std::string_view text, int limit, const Style& style = GetSkin().textField);

// Laid out, one below the other or in rows. Without a size an element takes its container's full width; in a row those
// without a width share what the others leave.
struct Size {
	std::optional<float> width = {}, height = {};
};
void Label(std::string_view text, const Style& style = GetSkin().label, Size size = {});
bool Button(std::string_view text, const Style& style = GetSkin().button, Size size = {});
bool Toggle(bool on, std::string_view text, Size size = {});
float Slider(float value, float from, float to, Size size = {});
std::string TextField(std::string_view text, int limit, Size size = {});
void Space(float amount);
Rect Reserve(float width, float height); // width 0 = all there is; empty in the layout pass
Rect LastRect();                         // of the last laid-out element or container; empty in the layout pass

/// Containers end with their scope: `const auto row = Gui::Row();`. Whoever keeps one longer may move it; what was
/// opened inside ends with it, and one left over from an earlier pass does nothing.
class Scope {
public:
	Scope(Scope&& other) noexcept : pass(std::exchange(other.pass, 0)), depth(other.depth) {}
	Scope& operator=(Scope&&) = delete;
	~Scope();

private:
	friend Scope Area(Rect);
	friend Scope Row(const Style*);
	friend Scope Column(Size);
	friend Scope Scroll(Vec2, Size);
	Scope(); // for what was opened last
	uint64_t pass;
	size_t depth;
};
/// Cuts what is drawn to the rectangle, counts from its corner, and lays elements out from its top.
[[nodiscard]] Scope Area(Rect at);
[[nodiscard]] Scope Row(const Style* box = nullptr); // side by side, over the box's background
[[nodiscard]] Scope Column(Size size = {});
/// A window onto a longer column, moved up by `offset` (also negative), without bars. Without a height it takes what
/// the others leave of its area.
[[nodiscard]] Scope Scroll(Vec2 offset, Size size = {});

/// The control that holds the press, 0 = none. Clearing it cancels its click and ends typing.
int HotControl();
void ClearHotControl();
/// Did a control or scroll view of the last repaint lie under this pixel, counted from the bottom left? Canvases below
/// the GUI get no press there.
bool Covers(Vec2 pixel);

/// What the last repaint wrote, for tests.
struct ShownText {
	std::string text; // with its tags
	Rect at;          // pixels from the bottom left; the visible part
};
std::vector<ShownText> ShownTexts();

/// All passes of all components: `Loop::GuiPasses.Add(Gui::RunPasses)`.
void RunPasses();

} // namespace Torvella::Engine::Gui
