// What is drawn on the bore, and the stick that moves the burr.

#include "classic/porting/dremel_screen.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

static constexpr Colour White{1, 1, 1}, Red{1, 0.15f, 0.1f}, Green{0.2f, 1, 0.3f}, Blue{0.25f, 0.55f, 1};
static constexpr Colour DimRed = Red * 0.75f;
static constexpr Colour Working{1, 0.93f, 0.75f}; // the burr's tint while it cuts
static constexpr Colour RingWorking{1, 0.8f, 0.15f}, RingIdle{0.3f, 0.9f, 1};

static Rect Around(Vec2 centre, float radius) { return {centre.x - radius, centre.y - radius, 2 * radius, 2 * radius}; }
// The tint holds for whatever is drawn next, so it is put back to white here; callers can rely on
// white.
static void Tinted(Rect at, const TexturePtr& picture, Colour tint) {
	Gui::SetTint(tint);
	Gui::Picture(at, picture);
	Gui::SetTint(White);
}
static void Cross(Vec2 centre, float length, Colour colour) {
	Gui::Fill({centre.x - 1, centre.y - length / 2, 2, length}, colour);
	Gui::Fill({centre.x - length / 2, centre.y - 1, length, 2}, colour);
}

// Guide lines

/// A thin line in its colour on a black one.
static void GuideLine(Rect area, Vec2 at, bool across, Colour colour) {
	constexpr float Band = 4.5f, Line = 2.5f, Edge = 2;
	// A line that falls outside is drawn at the edge, 2 units in, instead of being left out: it
	// still shows on which side the limit lies.
	at = glm::clamp(at, area.Min() + Edge, area.Max() - Edge);
	// The black band goes first and stays visible for 1 unit on either side of the coloured line.
	for (const auto& [thickness, ink] : {std::pair(Band, Colour(0, 0, 0, 0.85f)), std::pair(Line, colour)})
		Gui::Fill(across ? Rect{area.x, at.y - thickness / 2, area.width, thickness}
						 : Rect{at.x - thickness / 2, area.y, thickness, area.height},
				  ink);
}
// Only one coordinate of the point places a line, here the depth and in VLine the offset; the
// other just has to be some value on the wall.
void DremelScreen::HLine(Rect area, float depth, Colour colour) {
	GuideLine(area, DremelBench::ToScreen(area, 0, depth), true, colour);
}
void DremelScreen::VLine(Rect area, float offset, Colour colour) {
	GuideLine(area, DremelBench::ToScreen(area, offset, BoreGrid::V0), false, colour);
}

/// Red must not be passed, green is wanted, blue shows the transfers' height, white the piston's lowest.
void DremelScreen::DremelGuides(Rect area) const {
	// Called for the picture and again for the lens, so it places everything by the area it is
	// given. It needs a cylinder on the bench, as the sheet is read without a test.
	const PortState& port = dremel.View();
	const CylinderPorting& sheet = *dremel.d;
	// The targets are chords, straight across the port, but the wall is drawn unrolled: HalfArc
	// gives half the width along the arc.
	const float from = sheet.HalfArc(port.tgtChordMin), to = sheet.HalfArc(port.tgtChordMax);
	const auto bothSides = [&](float offset, Colour colour) {
		VLine(area, -offset, colour);
		VLine(area, offset, colour);
	};
	if (port.kind == PortKind::Exhaust) {
		HLine(area, port.origTop, DimRed);
		// Depth counts from the deck, so raising means subtracting: with the roof at 30 and a
		// raise of 2 the line lies at 28, higher up in the picture.
		HLine(area, port.origTop - sheet.exhaustRaiseTargetMaxMm, Red);
		HLine(area, port.origTop - sheet.exhaustRaiseTargetMinMm, Red);
		HLine(area, sheet.transferTopFromDeckMm, Blue);
		// The limit is a share of the bore, the same one that CheckRedLine holds the chord
		// against: a bore of 50 with 70 % gives a chord of 35.
		bothSides(sheet.HalfArc(sheet.boreMm * sheet.exhaustChordMaxPct / 100), Red);
	} else {
		// Where a raise is wanted, the factory roof is only a dim reference below the green goal;
		// with a raise of 0 the roof itself is the limit.
		HLine(area, port.origTop, port.raiseTarget > 0 ? DimRed : Red);
		if (port.raiseTarget > 0) HLine(area, port.origTop - port.raiseTarget, Green);
	}
	if (port.kind == PortKind::Transfer) {
		const float fixed = port.exhaustSide > 0 ? port.origEdgeHi : port.origEdgeLo;
		VLine(area, fixed, Red);
		// The whole target width is laid off from the edge that stays, with exhaustSide as the
		// sign: an edge at 10, a sign of 1 and a half arc of 8 put the line at 10 - 16 = -6.
		VLine(area, fixed - 2 * port.exhaustSide * from, Green); // where the other side should come to rest
		VLine(area, fixed - 2 * port.exhaustSide * to, Green);
	} else {
		bothSides(from, Green);
		bothSides(to, Green);
	}
	HLine(area, dremel.bdcFromDeck, White);
}

// The burr

void DremelScreen::Turned(Rect at, const TexturePtr& picture, Colour tint) const {
	// The rotation would turn all that is drawn afterwards, so the old matrix is kept and put
	// back.
	const Mat4 matrix = Gui::Matrix();
	Gui::RotateAbout(burrAngle, at.Centre());
	Tinted(at, picture, tint);
	Gui::SetMatrix(matrix);
}

void DremelScreen::DrawBurr(Vec2 centre, float radius, float unitsPerMm) const {
	using PortingPictures::Disc;
	constexpr float ShankMm = 3.2f;
	// The shank goes first, so that the tip lies on top of it.
	if (dremel.burrKind == int(AllodolaSim::Burr::SmallBall))
		Tinted(Around(centre, unitsPerMm * ShankMm / 2), Disc(false), {0.3f, 0.3f, 0.33f, 0.95f});
	Turned(Around(centre, radius), PortingPictures::BurrTex(dremel.burrKind),
		   burrActive ? Working : White.WithAlpha(0.92f));
	Tinted(Around(centre, radius + 1), Disc(true), (burrActive ? RingWorking : RingIdle).WithAlpha(0.9f));
	Cross(centre, 8, White);
}

void DremelScreen::DrawLens(Rect view) const {
	constexpr float Magnified = 3.2f, Gap = 6;
	const float size = std::clamp(view.height / 2, 160.0f, 512.0f);
	const float beside = view.x - size - 10;
	const Rect lens = beside >= 4 ? Rect{beside, view.y + 4, size, size} : Rect{view.x + Gap, view.y + Gap, size, size};
	Gui::Fill({lens.x - 3, lens.y - 3, size + 6, size + 6}, {0, 0, 0, 0.9f});

	constexpr float WideMm = 2 * DremelBench::ViewHalf, HighMm = BoreGrid::V1 - BoreGrid::V0;
	// With the picture at 10 units per mm the lens has 32, so a lens of 320 units shows 10 mm of
	// wall.
	const float unitsPerMm = view.width / WideMm * Magnified, shownMm = size / unitsPerMm;
	// The lower left corner of the piece shown, in mm, with the burr in its middle. The texture is
	// counted from the bottom up and depth from the top down, hence the distance from V1.
	const float left = burrMm.x + DremelBench::ViewHalf - shownMm / 2, bottom = BoreGrid::V1 - burrMm.y - shownMm / 2;
	Gui::Picture(lens, dremel.tex, {left / WideMm, bottom / HighMm, shownMm / WideMm, shownMm / HighMm});

	const auto clip = Gui::Area(lens);
	const Vec2 middle(size / 2);
	// Inside the clip the origin is the lens's own corner. The whole wall is laid out at the
	// lens's scale and shifted until the burr's place falls on the middle; the clip cuts off what
	// sticks out. Thus the guides fit the enlarged picture without any code of their own.
	DremelGuides({middle.x - (burrMm.x + DremelBench::ViewHalf) * unitsPerMm,
				  middle.y - (burrMm.y - BoreGrid::V0) * unitsPerMm, WideMm * unitsPerMm, HighMm * unitsPerMm});
	const float radius = unitsPerMm * dremel.burrDiaMm / 2;
	Turned(Around(middle, radius), PortingPictures::BurrTex(dremel.burrKind),
		   burrActive ? Working.WithAlpha(0.95f) : White.WithAlpha(0.85f));
	Tinted(Around(middle, radius + 1.5f), PortingPictures::Disc(true), burrActive ? RingWorking : RingIdle);
	Cross(middle, 14, White);
	Gui::Fill({0, size - 26, 96, 26}, {0, 0, 0, 0.6f});
	Gui::Label({6, size - 24, 90, 24}, "lente " + Number(Magnified, "0.0") + "x", GameApp::sSmall());
}

// The stick

void DremelScreen::DrawPad() {
	using PortingPictures::Disc;
	const Rect joy = JoyRect();
	const Vec2 centre = joy.Centre();
	// Together 85, the stick's radius: at full way the knob just touches the rim.
	constexpr float KnobWay = 59, KnobRadius = 26;
	Tinted(joy, Disc(false), {0, 0, 0, 0.55f});
	Tinted(joy, Disc(true), White.WithAlpha(0.55f));
	// The inner ring shows the dead zone, 6.8 units wide from the centre, the outer one half the
	// way.
	for (const float share : {JoyDead, 0.5f})
		Tinted(Around(centre, joy.width / 2 * share), Disc(true), White.WithAlpha(0.25f));
	Cross(centre, 158, White.WithAlpha(0.25f));
	Tinted(Around(centre + joyDefl * KnobWay, KnobRadius), Disc(false),
		   joyId ? Colour(1, 0.62f, 0.12f) : Colour(0.85f, 0.85f, 0.88f, 0.9f));
	Gui::Style speed = GameApp::sSmall();
	speed.text.size = 14;
	speed.text.anchor = TextAnchor::MiddleCentre;
	Gui::Label({joy.x, joy.Max().y - 36, joy.width, 20}, "v = " + Number(glm::length(StickSpeed()), "0.0") + " mm/s",
			   speed);

	// Not a button: `Update` sees which pointers hold it.
	const Gui::Style& work = UiKit::Btn(burrActive ? UiKit::Tone::Danger : UiKit::Tone::Go);
	// burrActive comes from Update, so the lock and the pad's trigger light the button up as well
	// as a finger does.
	Gui::SetTint(burrActive ? Colour(1, 0.55f, 0.1f) : Colour(0.85f, 0.85f, 0.88f));
	Gui::Box(GrindRect(), "", work);
	Gui::SetTint(White);
	Gui::Style caption = work;
	// The box is drawn already; without its background the caption can go on top of it, untinted.
	caption.normal = nullptr;
	Gui::Label(GrindRect(), "LAVORA\n<size=14>tieni premuto</size>", caption);

	// Once on, the lock holds until it is pressed again, until CenterBurr moves the burr to a new
	// place, or until MayLeave asks about unsaved cuts.
	if (PadNav::Btn(LockRect(), contactLock ? "Contatto fisso: SI" : "Contatto fisso: no",
					SmallButton(contactLock ? UiKit::Tone::Primary : UiKit::Tone::Subtle)))
		contactLock = !contactLock;
	// Goes from the last speed back to the first. One index reads both the speeds and their names,
	// so the two tables must keep the same length and order.
	if (PadNav::Btn(SpeedRect(), JoySpeedName[speedMode], SmallButton(UiKit::Tone::Normal)))
		speedMode = (speedMode + 1) % int(std::size(JoySpeed));
}

} // namespace Torvella
