#include "data/engine_layout/engine_module1.h"
#include "fittings.h"
#include "part.h"
#include "patina.h"
#include "signs.h"

/// Piston with rings, pin, circlips and needle cage, as they stand at top dead centre.
namespace Torvella::Models {

using namespace EngineModule1Spec;

namespace {

constexpr float Radius = PistonDia / 2, BottomY = CrownEdgeY() + DomeHeight - PistonHeight;
const float DomeDeg = std::atan2(Radius, CrownEdgeY() - DomeCenterY()) * Engine::RadToDeg; // from the edge to the top
constexpr float BossGap = 20.6f; // between the pin bosses: the rod's eye with its cage

/// The crown's dome, lowered by so many mm, with everything below it.
Outline BelowDome(float lower, float from) {
	const float edge = CrownEdgeY() - lower;
	return Pen(0, from)
		.To(Radius + 1, from)
		.To(Radius + 1, edge - 0.1f)
		.To(Radius, edge)
		.ArcAbout({0, DomeCenterY() - lower}, DomeDeg)
		.To(0, edge + DomeHeight)
		.Close();
}

/// Outer surface: crown, ring lands, skirt.
Solid Turned() {
	const float groove = Radius - RingRadial - 0.25f;
	Pen line(0, BottomY);
	line.To(Radius - 0.4f, BottomY).To(Radius, BottomY + 3);
	for (const float y : {LowGrooveBotY(), TopGrooveBotY()}) {
		line.To(Radius, y - 0.02f)
			.To(groove, y - 0.02f)
			.To(groove, y + RingHeight + 0.02f)
			.To(Radius, y + RingHeight + 0.02f);
	}
	line.To(Radius, CrownEdgeY()).ArcAbout({0, DomeCenterY()}, DomeDeg);
	return Lathe(line.To(0, CrownEdgeY() + DomeHeight).Close(), Along::Y, 0, 360, 72);
}

/// The cast inside: walls of 3 mm, pin bosses hanging from the crown.
Solid Hollow() {
	const float roof = CrownEdgeY() - 5;
	const Outline room = Pen(0, BottomY - 2)
							 .To(Radius - 3, BottomY - 2)
							 .To(Radius - 3, LowGrooveBotY() - 4)
							 .ArcTo({Radius - 9, roof - 1}, 2)
							 .To(0, roof)
							 .Close();
	Solid hollow = Lathe(room, Along::Y, 0, 360, 48);
	const Outline boss = Circle(24, {0, PinY()}) + Rectangle(15, 40, {0, PinY() + 20});
	for (const float side : {1.f, -1.f})
		hollow -= Extrude(boss, std::min(side * BossGap / 2, side * 40), std::max(side * BossGap / 2, side * 40),
						  Along::Z, 0);
	return hollow;
}

/// Points towards the exhaust, as it must when the piston goes in.
Outline Arrow() {
	return Outline(
		{{-20, 0}, {-15.5f, 2.7f}, {-15.5f, 0.8f}, {-9, 0.8f}, {-9, -0.8f}, {-15.5f, -0.8f}, {-15.5f, -2.7f}});
}

/// The skirt is cast lower round the pin, where it would swell and seize.
Solid Reliefs() {
	constexpr float Floor = Radius - 1;
	const Outline panel = Rectangle(31, 29, {0, PinY() + 1}).Rounded(6) - Circle(PinDia + 6.5f, {0, PinY()});
	const Solid relief = Extrude(panel.Coarse(0.05f), 10, Radius + 1, Along::Z) -
						 Cylinder(2 * Floor, BottomY, CrownEdgeY(), Along::Y, Vec2(0), 48);
	return relief.With(relief.Mirrored(Along::Z)).Of(PbrKind::AluCast);
}

/// What the wire brush has left: tan on the crown, washed off before the transfers, and varnish down to the rings.
Vec3 RunMarks(Vec3 at, Vec3 normal, PbrKind kind) {
	constexpr Vec3 Carbon{0.64f, 0.59f, 0.52f}, Varnish{0.84f, 0.78f, 0.66f};
	if (kind == PbrKind::PistonCrown) {
		const float washed = Engine::SmoothStep(0, 1, glm::length(Vec2{0.7f * (at.x + 6), at.z}) / Radius);
		return glm::mix(Carbon, Vec3(0.95f), Engine::Clamp01(washed + 0.7f * (Clouds(at, 7) - 0.5f)));
	}
	const bool land = at.y > LowGrooveBotY() + 0.1f && normal.y > -0.5f;
	return land ? glm::mix(Varnish, Vec3(1), 0.6f * Clouds(at, 12)) : Vec3(1);
}

} // namespace

static const Part
	PistonPart("M1_Pistone", {.kind = PbrKind::AluMachined, .bevelMm = 0.3f, .shadeMm = 9, .stain = RunMarks}, [] {
		Solid piston = Turned().Of(PbrKind::PistonCrown,
								   [](Vec3 at, Vec3 normal) { return at.y > CrownEdgeY() - 0.1f && normal.y > 0.5f; });
		piston -= Hollow().Of(PbrKind::AluCast);
		piston -= Reliefs();

		const float groove = PinLength / 2 + 0.05f; // the circlips lie just outside the pin
		const Outline bore = Pen(0, -40)
								 .To(PinDia / 2 + 0.7f, -40)
								 .To(PinDia / 2 + 0.7f, -Radius + 1.2f)
								 .To(PinDia / 2, -Radius + 1.9f)
								 .To(PinDia / 2, -groove - CirclipGrooveW)
								 .To(CirclipGroove / 2, -groove - CirclipGrooveW)
								 .To(CirclipGroove / 2, -groove)
								 .To(PinDia / 2, -groove)
								 .To(PinDia / 2, 0)
								 .To(0, 0)
								 .Close();
		const Solid half = Lathe(bore, Along::Z, 0, 360, 36).Moved({0, PinY(), 0});
		piston -= half;
		piston -= half.Mirrored(Along::Z);

		// Window towards the intake, and room for the crank webs at the bottom of the skirt.
		const Outline window = Rectangle(SkirtWindowW, SkirtWindowH, {0, BottomY + SkirtWindowCenter}).Rounded(3);
		piston -= Extrude(window, Radius - 8, Radius + 8, Along::X);
		const Outline arch = (Rectangle(25, 12, {0, BottomY}) + Rectangle(200, 20, {0, BottomY - 10})).Rounded(5, 4);
		piston -= Extrude(arch, -40, 40, Along::Z);

		const Solid stamps = Extrude(Arrow() + Stamped("55.0", 4).Moved({12, 0}), CrownEdgeY() - 3, CrownEdgeY() + 9) -
							 Lathe(BelowDome(0.5f, CrownEdgeY() - 8), Along::Y, 0, 360, 72);
		piston -= stamps.Of(PbrKind::PistonCrown).Shaded(0.45f); // grey with soot: the eye finds it

		// Pegs that keep the rings from turning.
		const float angle = 90 - RingPinAngleDeg; // from x towards z
		const Solid peg = Cylinder(1.3f, Radius - RingRadial - 1, Radius - RingRadial + 0.6f, Along::X).Shaded(0.7f);
		for (const float y : {LowGrooveBotY(), TopGrooveBotY()})
			piston = piston.With(peg.Turned(Along::Y, -angle).Moved({0, y + RingHeight / 2, 0}));
		return piston;
	});

static const Part Pin("M1_Spinotto", {PbrKind::SteelPolished, 0.4f}, [] {
	return Extrude(Washer(PinDia, PinInnerDia), -PinLength / 2, PinLength / 2, Along::Z).Moved({0, PinY(), 0});
});

/// As it springs open in the hand; in the cylinder the gap all but closes. Its ends are hollowed for the peg.
static Solid Ring(const Outline& section, float bottom) {
	constexpr float FreeGap = 4.5f, PegRoom = 1.9f;
	const float angle = 90 - RingPinAngleDeg, half = FreeGap / Bore * Engine::RadToDeg;
	Solid ring = Lathe(section, Along::Y, angle + half, angle + 360 - half, 120);
	for (const float end : {angle - half, angle + half})
		ring -= Cylinder(PegRoom, -1, RingHeight + 1, Along::Y, Polar(Bore / 2 - RingRadial, end));
	return ring.Moved({0, bottom, 0});
}
constexpr float RingOut = Bore / 2, RingIn = Bore / 2 - RingRadial;

static const Part LowRing("M1_Fascia_Inferiore", {PbrKind::IronMachined, 0.1f}, [] {
	return Ring(Outline({{RingIn, 0}, {RingOut, 0}, {RingOut, RingHeight}, {RingIn, RingHeight}}), LowGrooveBotY());
});

/// Its section is an L: a thin lip that the gas presses outwards stands on a foot.
static const Part TopRing("M1_Fascia_Superiore", {PbrKind::IronMachined, 0.1f}, [] {
	const Outline section({{RingIn, 0},
						   {RingOut, 0},
						   {RingOut, RingHeight},
						   {RingOut - 0.9f, RingHeight},
						   {RingOut - 0.9f, 0.8f},
						   {RingIn, 0.8f}});
	return Ring(section, TopGrooveBotY());
});

/// In their grooves, the eyes for the pliers at the bottom.
static Solid PinCirclip(float from) {
	const Outline clip = BoreCirclip(CirclipGroove, CirclipB, CirclipA, CirclipHole).Fine(2).Turned(-90);
	return Extrude(clip, from, from + CirclipT, Along::Z).Moved({0, PinY(), 0});
}
static const Part FlywheelClip("M1_Seeger_Volano", {PbrKind::SteelBlack, 0.12f, 0.005f},
							   [] { return PinCirclip(PinLength / 2 + 0.1f); });
static const Part ClutchClip("M1_Seeger_Frizione", {PbrKind::SteelBlack, 0.12f, 0.005f},
							 [] { return PinCirclip(-PinLength / 2 - 0.1f - CirclipT); });

static const Part Cage("M1_Gabbia_Rulli", {PbrKind::SteelZinc, 0.15f}, [] {
	return RollerCage(CageId, CageOd, CageWidth, CageNeedles, NeedleDia, NeedleLength)
		.Moved({0, -CageWidth / 2, 0})
		.Turned(Along::X, 90)
		.Moved({0, PinY(), 0});
});

} // namespace Torvella::Models
