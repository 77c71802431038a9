/*
 * Draws a dial in layers, arcs first, then ticks, then the needle on top. Deg turns a reading into
 * an angle for all three, so scale and needle agree. Set moves the needle and asks for the redraw.
 */
#include "ui_input/kits/gauge.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

void UIGauge::Set(float newValue) {
	// The gap is taken from the last accepted value, so slow creep adds up: from 100, 100.6 is
	// dropped and 101.2 drawn. NaN is dropped too.
	if (!(std::abs(newValue - value) > 1)) return;
	value = newValue;
	MarkChanged();
}

// 6000 of 12000 gives 225 - 135 = 90 degrees, straight up; readings off the scale stop at its
// ends.
float UIGauge::Deg(float ofValue) const { return StartDeg - SweepDeg * Clamp01(ofValue / std::max(maxValue, 1.f)); }

void UIGauge::Draw(Shape& shape) {
	const Vec2 centre = shape.rect.Centre();
	const float radius = std::min(shape.rect.width, shape.rect.height) * 0.46f;
	const auto at = [&](float share, float degrees) { // share: of the radius
		return centre + Vec2(std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)) * (radius * share);
	};

	const auto arc = [&](float from, float to, Colour colour) {
		constexpr int StepsOfWhole = 60;
		// 9000 of 12000 takes 45 steps; at least one, as the loop divides by it.
		const int steps = std::max(1, CeilToInt((to - from) / std::max(maxValue, 1.f) * StepsOfWhole));
		std::vector<Vec2> points;
		for (int i = 0; i <= steps; ++i) points.push_back(at(0.965f, Deg(Lerp(from, to, float(i) / float(steps)))));
		shape.Line(points, radius * 0.07f, colour);
	};
	const float red = std::clamp(redFrom, 0.f, std::max(maxValue, 0.f));
	if (red > 0) arc(0, red, arcColor);
	if (red < maxValue) arc(red, maxValue, redColor);

	for (int i = 0; majorStep > 0 && float(i) * majorStep <= maxValue + 0.1f; ++i) {
		const float tick = float(i) * majorStep, degrees = Deg(tick);
		const Vec2 ends[] = {at(0.78f, degrees), at(0.92f, degrees)};
		shape.Line(ends, 5, tick >= redFrom ? redColor : arcColor);
	}

	const float degrees = Deg(value);
	const Vec2 needle[] = {at(0.06f, degrees + 90), at(0.88f, degrees), at(0.06f, degrees - 90),
						   at(0.12f, degrees + 180)};
	shape.Polygon(needle, needleColor);
}

} // namespace Torvella::AllodolaSim
