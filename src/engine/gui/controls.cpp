/*
 * Draws the controls and answers the pointer in the same call: a control asks Touch for its
 * contact, draws if the pass repaints, and returns the click or new value, which the caller must
 * keep. The versions without a rectangle get one from the layout through LaidOut and call the
 * others. Containers push the pass's origin and clip on `open`, and the Scope they return restores
 * both, so it must live as long as the contents are being made.
 */
#include "engine/gui/pass.h"

namespace Torvella::Engine::Gui {

// Drawing

constexpr float DisabledAlpha = 0.4f;

// Dims what belongs to a disabled control. Picture and Fill do not come through here and keep
// their full colour.
static Painter::Where Place(Rect at, Colour colour) {
	if (!Now().enabled) colour.a *= DisabledAlpha;
	return Now().Where(at, colour);
}

// Padding is left, top, right, bottom: {10, 10, 100, 20} with {4, 2, 6, 3} gives {14, 12, 90, 15}.
// Too much padding gives size 0, never a negative one.
Rect Inside(Rect at, Vec4 padding) {
	return {at.x + padding.x, at.y + padding.y, std::max(at.width - padding.x - padding.z, 0.f),
			std::max(at.height - padding.y - padding.w, 0.f)};
}

void DrawBackground(Rect at, const Style& style, const Contact& contact) {
	// A held button looks pressed only while the pointer is over it; dragged off, it looks normal
	// again.
	const bool pressed = contact.held && contact.over;
	const TexturePtr& wanted = !Now().enabled ? style.normal
							   : pressed      ? style.pressed
							   : contact.over ? style.hover
											  : style.normal;
	// A style without a picture for this state uses its normal one; without that either, nothing
	// is drawn.
	const TexturePtr& texture = wanted ? wanted : style.normal;
	if (Repainting() && texture) Paint().AddSliced(Place(at, {1, 1, 1}), texture, style.border, style.density);
}

void DrawText(Rect at, std::string_view text, const Style& style) {
	if (!Repainting() || text.empty()) return;
	Painter::Where where = Place(Inside(at, style.padding), style.text.colour);
	constexpr float Overhang = 100; // units that a text may run out of its rectangle above or below
	// Text wholly above or below the clip is skipped. A rectangle from 500 to 520 counts as 400 to
	// 620, so lines that run out of it still show.
	const Rect around = where.placement.BoxAround({at.x, at.y - Overhang, at.width, at.height + 2 * Overhang});
	if (around.y > where.clip.Max().y || around.Max().y < where.clip.y) return;
	TextStyle look = style.text;
	look.cutBelow = style.clip;
	if (style.clip) where.clip = Common(where.clip, where.placement.BoxAround(at));
	Paint().AddText(where, text, look);
}

void Picture(Rect at, const TexturePtr& texture, Rect uv) {
	if (Repainting() && texture) Paint().AddPicture(Now().Where(at, {1, 1, 1}), texture, uv);
}
void Fill(Rect at, Colour colour) {
	if (Repainting() && at.width > 0 && at.height > 0) Paint().AddFlat(Now().Where(at, colour));
}

// By rectangle

void Label(Rect at, std::string_view text, const Style& style) { Box(at, text, style); }

// Never calls Touch, so it doesn't react to the pointer.
void Box(Rect at, std::string_view text, const Style& style) {
	DrawBackground(at, style);
	DrawText(at, text, style);
}

bool Button(Rect at, std::string_view text, const Style& style) {
	const Contact contact = Touch(at);
	DrawBackground(at, style, contact);
	DrawText(at, text, style);
	return contact.Clicked();
}

/// Side of a toggle's box.
static float BoxSide(const Style& style) { return std::round(style.text.size * 1.3f); }

bool Toggle(Rect at, bool on, std::string_view text, const Style& style) {
	const Contact contact = Touch(at);
	// The box is a centred square, never higher than the row, but a click on the text counts as
	// well.
	const float side = std::min(at.height, BoxSide(style));
	DrawBackground({at.x, at.y + (at.height - side) / 2, side, side}, on ? GetSkin().ticked : style, contact);
	DrawText({at.x + side, at.y, at.width - side, at.height}, text, style);
	return contact.Clicked() ? !on : on;
}

/// The pointer on a slider. A press on the track counts only once it moves sideways or ends: it may begin a scroll.
struct Slide {
	float pressedAt; // units
	float grip;      // where on the thumb, from its middle
	bool onThumb, moving;
};

/// Does the slider follow the pointer in this pass?
static bool Follows(Slide& slide, const Contact& contact, float pointer, float middle, float thumb) {
	constexpr float Threshold = 4; // units
	if (contact.pressed) {
		// On the thumb the grip is kept, so it doesn't jump to the pointer; on the track it is 0
		// and the thumb's middle goes to the pointer.
		const bool onThumb = std::abs(pointer - middle) <= thumb / 2;
		slide = {pointer, onThumb ? pointer - middle : 0, onThumb, false};
	}
	// Pressed at 100, the pointer moves nothing at 103 and begins at 104; from then on the slide
	// stays moving until the next press, even if the pointer comes back.
	if (contact.dragged) slide.moving |= std::abs(pointer - slide.pressedAt) >= Threshold;
	// Without movement, only the release of a press on the track sets a value; a mere click on the
	// thumb changes nothing.
	return Enabled() && (slide.moving ? contact.dragged : contact.released && !slide.onThumb);
}

// A height of 0 means none is fixed: the whole rectangle is used.
static Rect OfHeight(Rect at, float height) {
	return height > 0 ? Rect{at.x, at.y + (at.height - height) / 2, at.width, height} : at;
}

float Slider(Rect at, float value, float from, float to) {
	// One for all sliders: each press overwrites it, so it describes the slider pressed last.
	static Slide slide;
	const Skin& skin = GetSkin();
	const Contact contact = Touch(at);
	const float thumb = std::min(skin.thumb.fixedWidth, at.width);
	// The thumb's middle runs over `way`, so the thumb stays inside. Width 110 and thumb 10 from x
	// 0 give start 5 and way 100; a quarter puts the middle at 30.
	const float start = at.x + thumb / 2, way = at.width - thumb;
	const float middle = start + way * InverseLerp(from, to, value);
	const float pointer = Current().position.x;
	// A slider no wider than its thumb has no way to go and would divide by 0. Otherwise pointer
	// 80 with grip 2 gives (80 - 2 - 5) / 100 = 0.73 of the range.
	if (Follows(slide, contact, pointer, middle, thumb) && way > 0)
		return Lerp(from, to, (pointer - slide.grip - start) / way);

	const Rect track = OfHeight(at, skin.slider.fixedHeight);
	DrawBackground(track, skin.slider);
	DrawBackground({track.x, track.y, middle - track.x, track.height}, skin.filled);
	Contact grip = contact;
	// Keeps the thumb looking pressed while a drag leaves the slider, as DrawBackground wants both
	// held and over.
	grip.over |= grip.held;
	DrawBackground(OfHeight({middle - thumb / 2, at.y, thumb, at.height}, skin.thumb.fixedHeight), skin.thumb, grip);
	return value;
}

// Laid out

static Rect LaidOut(std::string_view text, const Style& style, Size size) {
	Pass& pass = Now();
	// The layout counts in the pass's own units: a clip of 1920 by 1080 at scale 2 is a screen of
	// 960 by 540. The lower bound avoids dividing by 0.
	if (Layout().Gathering() && Layout().OnScreen())
		Layout().SetScreen(Vec2(pass.clip.width, pass.clip.height) / std::max(pass.Here().Scale(), 0.01f));
	return pass.last = Layout().Element(text, style, size);
}

void Label(std::string_view text, const Style& style, Size size) { Label(LaidOut(text, style, size), text, style); }
bool Button(std::string_view text, const Style& style, Size size) {
	return Button(LaidOut(text, style, size), text, style);
}
bool Toggle(bool on, std::string_view text, Size size) {
	Style style = GetSkin().toggle;
	// Widens only the copy that is measured; Toggle itself moves the text beside the box, so it
	// gets the plain style.
	style.padding.x += BoxSide(style);
	return Toggle(LaidOut(text, style, size), on, text, GetSkin().toggle);
}
float Slider(float value, float from, float to, Size size) {
	return Slider(LaidOut("", GetSkin().slider, size), value, from, to);
}
std::string TextField(std::string_view text, int limit, Size size) {
	// Measured without its text, so the field doesn't grow while the player types.
	return TextField(LaidOut("", GetSkin().textField, size), text, limit);
}
void Space(float amount) { Layout().Space(amount); }
Rect Reserve(float width, float height) {
	// Width 0 or less leaves the width to the layout.
	const std::optional<float> own = width > 0 ? std::optional(width) : std::nullopt;
	return LaidOut("", {}, {own, height});
}
Rect LastRect() { return Now().last; }

// Containers

static void Open(Rect at) { Now().open.push_back({at, Now().origin, Now().clip}); }

/// Begins a clip, with coordinates that count from `origin`.
static void OpenView(Rect at, Vec2 origin) {
	Pass& pass = Now();
	Open(at);
	// Must come before the origin moves, as `at` still counts in the outer coordinates. The clip
	// can only shrink: an inner view never shows more than the outer one.
	pass.clip = Common(pass.clip, pass.Here().BoxAround(at));
	pass.origin += origin;
	pass.Locate();
}

static void CloseLast() {
	Pass& pass = Now();
	const Pass::Opened opened = pass.open.back();
	pass.open.pop_back();
	// After a container closes, LastRect gives the whole container, not its last element.
	pass.last = opened.at;
	pass.origin = opened.origin;
	pass.clip = opened.clip;
	pass.Locate();
	Layout().Close();
}

// Made after the container was pushed, so `depth` includes it.
Scope::Scope() : pass(Now().number), depth(Now().open.size()) {}
Scope::~Scope() {
	// A scope that outlives its pass must not touch the next one's stack. Otherwise it also closes
	// what is still open inside: if depth 1 ends before depth 2, both close, and the inner scope
	// then finds nothing to do.
	if (pass != Now().number) return;
	while (Now().open.size() >= depth && depth > 0) CloseLast();
}

Scope Area(Rect at) {
	OpenView(at, at.Min());
	Layout().OpenArea(at);
	return Scope();
}
Scope Row(const Style* box) {
	const Rect at = Layout().OpenRow(box);
	// Rows and columns keep the outer coordinates and clip; the background comes before the
	// contents so that it lies beneath them.
	Open(at);
	if (box) DrawBackground(at, *box);
	return Scope();
}
Scope Column(Size size) {
	Open(Layout().OpenColumn(size));
	return Scope();
}
Scope Scroll(Vec2 offset, Size size) {
	const Rect at = Layout().OpenScroll(size);
	Cover(at);
	// With the view at y 100 and an offset of 50 the contents begin at 50, and the clip hides the
	// part above 100.
	OpenView(at, at.Min() - offset);
	return Scope();
}

} // namespace Torvella::Engine::Gui
