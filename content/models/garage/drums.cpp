/*
 * Builds two steel drums as turned bodies with layered paint, then puts something on the lid of
 * each. Both public functions hand their own marks and dirt to AddDrum, which adds the wear that
 * the two share. The bung is placed at height - 18 because the profile sinks the lid that far
 * below the rim; change one and the pump or funnel floats or drowns.
 */
#include "brushes.h"
#include "props.h"

/// Oil drums: fresh oil is pumped out of one, and old oil poured into the other.
namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr Point3 Upright{0, 1, 0};
constexpr Colour OldOil{0.09f, 0.07f, 0.05f}, Rusty{0.42f, 0.24f, 0.14f};

/// With rolled hoops and rims, which are the first to lose their paint. `marks` lie over its paint, `dirt` over all.
void AddDrum(const Group& drum, double r, double height, Colour colour, const Brush& marks, const Brush& dirt) {
	const double low = height * 0.3, high = height * 0.7;
	const Brush rolled{[=](const Texel& texel) {
		// Adds up peaks at the foot, both hoops and the top rim. With the clouds' share, rust sets
		// in from 0.68 and bare metal from 0.9, so at 0.85 the spot is fully rusty without any
		// metal showing.
		float proud = 0;
		for (const double y : {4., low, high, height}) proud += Peak(texel.own.y, float(y), 13);
		const float bare = proud * 0.34f + Clouds(texel.place, {60, 22, 60});
		return Engine::Lerp(Engine::Lerp(texel.colour, Rusty, Ramp(bare, 0.68f, 0.8f)), Chrome * 0.7f,
							Ramp(bare, 0.9f, 1));
	}};
	// Pairs of radius and height. They rise in order only while height * 0.3 - 30 stays above 20,
	// so for drums taller than about 167.
	const std::vector<Point2> profile{{r + 5, 0},       {r, 20},         {r, low - 30},   {r + 9, low},
									  {r, low + 30},    {r, high - 30},  {r + 9, high},   {r, high + 30},
									  {r, height - 16}, {r + 5, height}, {r - 6, height}, {r - 9, height - 18},
									  {0, height - 18}};
	drum.Paint(marks | rolled | Enamel(0.9f) | dirt, Turned(profile, Point3(0), Upright, 40), colour);
}

void AddHandPump(const Group& pump) {
	// The column ends at 190, inside the pump's case, whose underside is at 230 - 58 = 172.
	pump.Paint(Polished(0.4f), Turned({{30, 0}, {30, 20}, {15, 24}, {15, 190}}, Point3(0), Upright, 8), Chrome);
	pump.Paint(Print(Washer(84, 76) + Circle(9, {0, 48}).Around(6), Soot) | Enamel(0.8f),
			   Turned({{0, -30}, {58, -30}, {58, 26}, {54, 32}, {0, 32}}, {0, 230, 0}, {0, 0, 1}, 24), Petrol);
	pump.Paint(Enamel(0.4f),
			   Hose(Course({{0, 280, 0}, {14, 340, 0}, {70, 362, 0}, {130, 335, 0}, {146, 280, 0}}, 16), 24, 8),
			   Forged * 0.7f);
	pump.Paint(Polished(0.3f), Hose({{0, 230, 42}, {-84, 170, 46}}, 15, 5), Chrome);
	pump.Paint(Timber(0.8f), Hose({{-84, 170, 50}, {-84, 170, 125}}, 26, 6), Kraft);
}

} // namespace

void AddOilDrum(const Group& drum, double radius, double height, Colour colour) {
	const float r = float(radius);
	const Point3 bung{-radius * 0.5, height - 18, -radius * 0.2};
	// A dent has to lie on the wall to show: 0.5 and 0.86 of the radius give a distance of about
	// 0.99 from the axis.
	AddDrum(drum, radius, height, colour,
			Print(Rectangle(Endless, float(height * 0.3)), Pale, Lying::Around) |
				Words("OLIO 2T", Script::Poster, r * 0.33, {0, 0}, colour * 0.6f, Lying::Around) |
				Dent({radius * 0.5, height * 0.17, radius * 0.86}, 70),
			Smudge(bung + Point3{140, 0, 10}, {70, 10, 60}, 0.7f, Rusty * 0.6f) | Runs(Rusty * 0.7f, 200, 0.4f));
	AddHandPump(drum.Within(bung));
}

void AddWasteDrum(const Group& drum, double radius, double height, Colour colour) {
	const float r = float(radius);
	const Point3 bung{-radius * 0.1, height - 18, radius * 0.3};
	AddDrum(drum, radius, height, colour,
			Words("USATO", Script::Stencil, r * 0.38, {0, 0}, Pale, Lying::Around) |
				Dent({-radius * 0.55, height * 0.84, radius * 0.83}, 62) | Dent({0, height * 0.16, radius}, 85),
			Smudge(bung, {radius * 1.25, 12, radius * 1.1}, 0.85f, OldOil) | Runs(OldOil, float(height * 0.55), 0.6f));
	// The profile climbs the outside, turns over the lip at 146 and comes back down inside to a
	// floor at 64.
	const Skin funnel =
		Turned({{34, 0}, {34, 14}, {16, 16}, {18, 60}, {70, 130}, {72, 146}, {67, 144}, {12, 64}, {0, 64}}, bung,
			   {0, 1, 0}, 28);
	drum.Paint(Enamel(0.7f) | Smudge(bung + Point3{0, 56, 0}, {70, 70, 70}, 1, OldOil), funnel, {0.56f, 0.54f, 0.48f});
}

} // namespace Torvella::Models
