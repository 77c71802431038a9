/*
 * Fits a canvas of fixed height to the screen and converts between its units, counted from the
 * top, and pixels, counted from the bottom.
 */
#include "workshop_scene/lift/screen/lift_canvas.h"

namespace Torvella {

using namespace Engine;

// `scale` is declared before `width`, which needs it. A screen of 1920 by 1080 gives 1.5 pixels a
// unit and a width of 1280.
LiftCanvas::LiftCanvas() : scale(Gui::ScreenHeight() / Height), width(Gui::ScreenWidth() / scale) {
	Gui::SetMatrix(Gui::Scaled(scale));
}

std::optional<Vec2> LiftCanvas::Place(const Camera& camera, Vec3 point) const {
	const Vec3 pixel = camera.WorldToScreen(point);
	if (pixel.z <= 0) return std::nullopt;
	return FromPixels(pixel);
}

Rect LiftCanvas::ToPixels(Rect at) const {
	// The lower edge on the canvas becomes the pixel origin: at 1.5, y 130 and height 46 give 1080
	// - 264 = 816.
	return {at.x * scale, Gui::ScreenHeight() - (at.y + at.height) * scale, at.width * scale, at.height * scale};
}

const Gui::Style& LiftCanvas::Big() {
	// Made at the first call from the current skin and never destroyed, so the reference stays
	// valid until the program ends.
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style big = Gui::GetSkin().button;
		big.text.size = 20;
		big.text.bold = true;
		big.text.bestFitMin = 13, big.text.bestFitMax = 20; // long names shrink
		return big;
	}());
	return style;
}

const Gui::Style& LiftCanvas::Text() {
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style text = Gui::GetSkin().label;
		text.text.size = 18;
		text.text.wrap = true;
		return text;
	}());
	return style;
}

void LiftCanvas::Shade(Rect at, float opacity) { Gui::Fill(at, Colour(0, 0, 0, opacity)); }

void LiftCanvas::Shadowed(Rect at, std::string_view text, const Gui::Style& style) {
	Gui::Style shadow = style;
	shadow.text.colour = {0, 0, 0};
	Gui::Label({at.x + 1, at.y + 1, at.width, at.height}, text, shadow);
	Gui::Label(at, text, style);
}

} // namespace Torvella
