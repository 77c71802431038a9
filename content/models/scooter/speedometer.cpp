/*
 * Draws the dial's two textures and builds the shapes that wear them. Both halves work in
 * millimetres around FaceMiddle: MapDial paints the face and the glass's reflection on flat grids,
 * and AddSpeedometer lays its turned face and glass on those same grids through AcrossDial. The
 * needle is a separate item that takes its angle from the constants that also place the scale, so
 * figures and pointer agree only while both use them.
 */
#include "letters.h"
#include "maps.h"

/// The speedometer: a printed face at the bottom of a well, under a domed glass.
namespace Torvella::Models {

using Engine::Colour;

namespace {

constexpr Point3 DialAhead{0, 0.37460658, 0.92718387};
// Both grids span 76.8 mm (512 × 0.15 and 128 × 0.6), so FaceMiddle is the middle of either. A
// change to one span must be made to the other.
constexpr Grid FaceGrid{512, 512, 0.15f}, GlassGrid{128, 128, 0.6f};
// Zero lies at -120 degrees, 60 km/h at the top and 120 km/h at +120, which leaves the lower third
// free for the odometer.
constexpr double FaceRadius = 35.5, RestDegrees = -120, DegreesPerKmh = 2;
constexpr Colour Ink{0.08f, 0.08f, 0.09f}, Red{0.72f, 0.1f, 0.07f};
const Vec2 FaceMiddle = FaceGrid.SizeMm() / 2.f;

/// From the dial's middle as (right, ahead), `turn` degrees clockwise from its top as the rider sees it.
Point2 Clockwise(double radius, double turn) {
	return Point2{std::sin(glm::radians(turn)), std::cos(glm::radians(turn))} * radius;
}
Point3 OnDial(Point2 place, double high) {
	return DialCentre + Point3{place.x, 0, 0} + DialAhead * place.y + DialUp * high;
}
// Height above the dial is dropped, so the flat face and the domed glass share one mapping. It
// undoes OnDial only while DialCentre has x = 0, since p.x is taken as it stands.
Point2 AcrossDial(Point3 p) { return Point2{p.x, glm::dot(p - DialCentre, DialAhead)} + Point2(FaceMiddle); }
Vec2 OnFace(double radius, double turn) { return FaceMiddle + Vec2(Clockwise(radius, turn)); }

// Centres by the extent of the strokes themselves, so a narrow figure sits in the middle too; the
// height is taken as one unit.
void PrintCentred(Field& ink, std::string_view text, Vec2 middle, Vec2 size, float penMm) {
	float left = 1, right = 0;
	for (const Stroke& stroke : Capitals(text))
		for (const Point2 p : stroke) left = std::min(left, float(p.x)), right = std::max(right, float(p.x));
	Print(ink, text, middle - size * Vec2{left + right, 1} / 2.f, size, penMm);
}

Field Scale() {
	Field ink(FaceGrid);
	for (int speed = 0; speed <= 120; speed += 5) {
		const double turn = RestDegrees + DegreesPerKmh * speed;
		const bool numbered = speed % 20 == 0;
		Mark(ink, {OnFace(speed % 10 == 0 ? 29.6 : 31.4, turn), OnFace(33, turn)}, numbered ? 1.4f : 0.65f);
		// Three figures are wider, so 100 and 120 move inwards to stay clear of the marks.
		if (numbered)
			PrintCentred(ink, std::to_string(speed), OnFace(speed < 100 ? 23.6 : 22.4, turn), {4.8f, 6}, 1.05f);
	}
	// "km/h": letters of its own, for which the block letters are too coarse.
	const std::vector<Vec2> unit[] = {{{0, 0}, {0, 1.5}},
									  {{0.55, 1}, {0, 0.5}, {0.6, 0}},
									  {{0.95, 0}, {0.95, 1}, {1.3, 0.95}, {1.4, 0}},
									  {{1.4, 0.8}, {1.75, 0.95}, {1.85, 0}},
									  {{2.1, -0.2}, {2.7, 1.5}},
									  {{3, 0}, {3, 1.5}},
									  {{3, 0.85}, {3.4, 0.95}, {3.55, 0}}};
	for (std::vector<Vec2> stroke : unit) {
		// The strokes reach from 0 to 3.55 across, which becomes -4.8 to about 4.8 mm: centred,
		// and above the middle.
		for (Vec2& p : stroke) p = FaceMiddle + p * 2.7f + Vec2{-4.8f, 7.8f};
		Mark(ink, stroke, 0.5f);
	}
	return ink;
}

/// Black drums with white figures, the tenths on a red one, in the gap below the scale.
void PaintOdometer(Picture& face) {
	constexpr std::string_view Reading = "28461";
	constexpr float Drum = 4.5f, Below = 22.5f;
	Field figures(FaceGrid);
	for (size_t i = 0; i < Reading.size(); ++i) {
		const Vec2 middle = FaceMiddle + Vec2{(float(i) - 2) * Drum, -Below};
		face.Cover(i + 1 < Reading.size() ? Ink : Red, Plotted(FaceGrid, [&](Point2 at) {
					   const Point2 off = glm::abs(at - Point2(middle));
					   // Half of 4.5 less 0.04 leaves a gap of 0.08 mm between neighbouring drums.
					   return off.x < Drum / 2 - 0.04 && off.y < 3.3;
				   }));
		PrintCentred(figures, Reading.substr(i, 1), middle, {3.4f, 3.9f}, 0.42f);
	}
	face.Cover({1, 1, 0.96f}, figures);
}

} // namespace

void MapDial(Engine::Material& material, Engine::Material& glass) {
	const Field radius = Plotted(FaceGrid, [](Point2 at) { return glm::distance(at, Point2(FaceMiddle)); });
	Picture face(FaceGrid, {0.88f, 0.87f, 0.84f});
	face.Cover({0.76f, 0.72f, 0.62f}, Step(radius, 14.2f, 13.9f));
	face.Cover({0.55f, 0.46f, 0.32f}, Step(radius, 27, 42)); // yellowed, and in the well's shade
	// The circle's middle is shifted right and down, so the shadow falls at the upper left: there
	// the rim is about 40 mm from it and fully shaded, opposite only 31 mm and clear.
	const Field rimShadow = Plotted(FaceGrid, [](Point2 at) {
		return 0.5 * Ease(33, 39, glm::distance(at, Point2(FaceMiddle) + Point2{2, -4}));
	});
	face.Cover({0.36f, 0.3f, 0.22f}, rimShadow);
	PaintOdometer(face.Cover(Ink, Scale()));
	material.Set("_BaseMap", face.ToTexture(material.name));
	// Over a pale face the glass's own reflections are lost: a sickle of sky is drawn on it.
	const Field sky = Plotted(GlassGrid, [](Point2 at) {
		const Point2 p = at - Point2(FaceMiddle);
		// What lies inside the glass's edge but outside a larger circle set to the lower right is
		// left as a crescent at the upper left.
		const double sickle = Ease(35.2, 34, glm::length(p)) * Ease(52.4, 53.6, glm::distance(p, {20, -27}));
		return 0.1 + 0.9 * sickle * Ease(-25, 55, p.y - 0.7 * p.x);
	});
	glass.Set("_BaseMap", Picture(GlassGrid, {1, 1, 1}).CutOut(sky).ToTexture(glass.name));
}

void AddSpeedometer() {
	constexpr double Sunk = -2.6; // the face, below the dial's centre
	const std::string cover = "ALD_cuffia_manubrio";
	const auto turned = [](const std::vector<Point2>& profile) { return Turned(profile, DialCentre, DialUp, 48); };
	NewItem("ALD_tachimetro_sede", cover, DialCentre)
		.Add(Look::Paint, turned({{44.3, -3.4}, {43.4, -1.6}, {41, -0.4}}));

	Item& dial = NewItem("ALD_tachimetro", cover, DialCentre);
	dial.Add(Look::Chrome, turned({{42, -1}, {41.9, 2}, {40.8, 4.2}, {39, 5.2}, {37.2, 4.9}}));
	// The wall ends 0.5 mm inside the face's edge, so no slit shows between them.
	dial.Add(Look::Chrome, turned({{37.2, 4.9}, {FaceRadius - 0.5, Sunk}}), Gap);
	for (const auto& [x, colour] : {std::pair{-5.5, Colour{0.1f, 0.7f, 0.3f}}, {5.5, Colour{0.95f, 0.15f, 0.1f}}})
		dial.Add(Look::Chrome, Turned({{2.1, 0}, {1.6, 1.1}, {0, 1.6}}, OnDial({x, -29.8}, Sunk), DialUp, 10),
				 colour); // warning lamps
	Lay(dial.Add(Look::Dial, turned({{FaceRadius, Sunk}, {28, Sunk}, {0, Sunk}})).coats.back(), FaceGrid, AcrossDial);

	const Point3 pivot = OnDial({0, 0}, 1.6);
	std::vector<Point3> needle;
	// Built pointing at zero, with a short tail behind the pivot; its tip at 28 stops short of the
	// long marks, which begin at 29.6.
	for (const double r : {-7.5, -5.5, 4.0, 14.0, 28.0}) needle.push_back(OnDial(Clockwise(r, RestDegrees), 1.6));
	NewItem("ALD_tachimetro_lancetta", cover, pivot)
		.Add(Look::White, Bead(needle, std::vector<Point3>(needle.size(), DialUp), 2, 0.8, 3), {0.9f, 0.08f, 0.06f})
		.Add(Look::White, Turned({{3.6, -3.6}, {3.6, 1}, {2.2, 2}, {0, 2}}, pivot, DialUp, 14), Gap);
	Item& glass = NewItem("ALD_tachimetro_vetro", cover, DialCentre);
	// The foot at 37 lies just behind the well's wall, which hides the glass's edge.
	glass.Add(Look::DialGlass, turned({{37, 3.6}, {33, 6.8}, {25, 9.4}, {13, 11.3}, {0, 12}}));
	Lay(glass.coats.back(), GlassGrid, AcrossDial);
}

} // namespace Torvella::Models
