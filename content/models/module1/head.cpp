#include "data/engine_layout/engine_module1.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "patina.h"
#include "wires.h"

/// The head and its spark plug.
namespace Torvella::Models {

using namespace EngineModule1Spec;

namespace {

const std::vector<Vec2> StudPlaces(Studs.begin(), Studs.end());
constexpr float PlateY = CylTopY() + 6.5f, PlateHalf = 47; // the plate that the fins stand on
constexpr float PlugThread = 14, PlugPitch = 1.25f;

/// Squish band, dome and the plug's hole, seen as what is missing: (radius, y).
Outline Chamber() {
	const float outer = ChamberDia / 2, centre = ChamberApexY() - ChamberDomeR();
	const float start = std::atan2(ChamberBaseY() - centre, BandInnerR()) * Engine::RadToDeg;
	const float hole = PlugThread / 2 + 0.15f * PlugPitch, end = std::acos(hole / ChamberDomeR()) * Engine::RadToDeg;
	return Pen(0, CylTopY() - 3)
		.To(outer, CylTopY() - 3)
		.To(outer, CylTopY())
		.To(BandInnerR(), ChamberBaseY())
		.ArcAbout({0, centre}, end - start)
		.To(hole, PlugSeatY() - 1)
		.To(hole + 2, PlugSeatY() + 1)
		.To(0, PlugSeatY() + 1)
		.Close();
}

/// The dome over the chamber, up to the plug's seat, as (radius, y).
Outline Dome() {
	constexpr float Boss = 13;
	return Pen(0, PlugSeatY())
		.To(0, PlateY - 1)
		.To(31, PlateY - 1)
		.ArcTo({Boss + 1, PlugSeatY() - 6}, 2.2f)
		.To(Boss, PlugSeatY())
		.Close();
}

/// On either side of the plug they stand along the way of the fan's air, lower and shorter outwards, and leave room for
/// the spanners.
Solid Fins() {
	constexpr float PlugRoom = 16, NutRoom = 10.5f; // radii
	Solid fins;
	for (int i = 0; i < HeadFins; ++i) {
		const float x = HeadFinPitch * (float(i) + 1.5f), top = HeadTopY - 0.3f * float(i * i);
		const float end = PlateHalf - 1.5f - 12 * Engine::SmoothStep(0, 1, (x - 24) / 22), foot = PlateY - 1;
		Outline side = Pen(-end, foot).To(end, foot).To(end - 2, top - 7).ArcTo({2 - end, top - 7}, 7).Close();
		if (x < PlugRoom - 2) side = side - Rectangle(2 * PlugRoom - 4, 100, {0, PlugSeatY() + 42});
		if (std::abs(x - Studs[0].x) < NutRoom) side = side & Rectangle(2 * (Studs[0].y - NutRoom), 500);
		const Solid fin = Extrude(side.Rounded(3.5f, 0).Coarse(0.12f), -HeadFinT / 2, HeadFinT / 2, Along::X);
		fins = fins.With(fin.Copies({{x, 0, 0}, {-x, 0, 0}}));
	}
	return fins;
}

/// Sooty where the flame has been, less on the squish band.
Vec3 BurntChamber(Vec3 at, Vec3 normal, PbrKind kind) {
	constexpr Vec3 Carbon{0.62f, 0.585f, 0.54f};
	const float radius = glm::length(Vec2{at.x, at.z});
	if (kind != PbrKind::AluMachined || normal.y > -0.2f || radius > BandInnerR() + 1) return Vec3(1);
	return glm::mix(Vec3(1), Carbon, 0.45f + 0.55f * Clouds(at, 9));
}

/// The tan of a mixture that is right, on all that reaches into the chamber.
Vec3 FiredTip(Vec3 at, Vec3, PbrKind kind) {
	constexpr Vec3 Tan{0.86f, 0.74f, 0.58f}, Soot{0.66f, 0.63f, 0.6f};
	const float fired = Engine::SmoothStep(0, 1, (PlugSeatY() - PlugReach + 6 - at.y) / 5);
	return glm::mix(Vec3(1), kind == PbrKind::Ceramic ? Tan : Soot, fired);
}

} // namespace

static const Part Head(
	"M1_Testata",
	{.kind = PbrKind::AluCast,
	 .bevelMm = 0.35f,
	 .toleranceMm = 0.03f,
	 .castEdgeMm = 0.75f,
	 .shadeMm = 14,
	 .stain = BurntChamber},
	[] {
		const Outline joint = (Circle(80) + Circle(18).Copies(StudPlaces)).Rounded(0, 8).Coarse(0.08f);
		Solid head = Extrude(joint, CylTopY(), CylTopY() + 3);
		head += Extrude(Rectangle(2 * PlateHalf, 2 * PlateHalf).Rounded(20).Coarse(0.08f), CylTopY() + 2, PlateY);
		head += Extrude(Circle(18.5f, Vec2(0), 24).Copies(StudPlaces), PlateY - 1, HeadSeatY(), Along::Y, 4);
		head += Lathe(Dome(), Along::Y, 0, 360, 36);
		head += Fins();
		head -= Extrude(Circle(7.8f, Vec2(0), 20).Copies(StudPlaces), 100, 220).Of(PbrKind::AluMachined);
		head -= Lathe(Chamber(), Along::Y, 0, 360, 54).Of(PbrKind::AluMachined).Shaded(0.85f);
		head = head.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) {
			return (at.y < CylTopY() + 0.01f && normal.y < -0.9f) ||
				   (normal.y > 0.9f && std::abs(at.y - HeadSeatY()) < 0.01f) ||
				   (normal.y > 0.9f && std::abs(at.y - PlugSeatY()) < 0.01f);
		});
		return head.With(InnerThread(PlugThread, PlugPitch, ChamberApexY(), PlugSeatY() - 1).Of(PbrKind::AluMachined));
	});

static const Part Plug("M1_Candela", {.kind = PbrKind::Nickel, .bevelMm = 0.2f, .stain = FiredTip}, [] {
	const float seat = PlugSeatY(), tip = seat - PlugReach, hex = seat + 2 + PlugHexHeight,
				top = hex + 3 + PlugInsulator;
	// Shell: hollow at its end; thread, sealing ring, hexagon between two round collars, the upper one crimped.
	constexpr float Plain = 2.8f; // the thread begins behind the rim
	Solid plug = Thread(PlugThread, PlugPitch, tip + Plain, seat + 0.5f, Along::Y, 700);
	const Outline rimLine = Pen(4.6f, tip + 0.4f)
								.To(5, tip)
								.To(5.9f, tip)
								.To(6.2f, tip + 0.3f)
								.To(6.2f, tip + Plain + 0.6f)
								.To(4.6f, tip + Plain + 0.6f)
								.Close();
	plug = plug.With(Lathe(rimLine)).With(Cylinder(9.4f, tip + Plain - 0.15f, tip + Plain + 0.5f).Shaded(0.3f));
	const Outline ring = Rectangle(2.6f, 1.7f, {8.3f, seat + 0.85f}).Rounded(0.7f);
	plug = plug.With(Lathe(ring));
	plug = plug.With(Lathe(
		Pen(0, seat + 1.5f).To(9, seat + 1.5f).To(10.2f, seat + 2.4f).To(10.2f, seat + 4).To(0, seat + 4).Close()));
	plug = plug.With(HexBody(PlugHex - 0.2f, seat + 3.2f, hex));
	plug = plug.With(Lathe(
		Pen(0, hex - 1).To(8.7f, hex - 1).To(8.7f, hex + 1.5f).ArcTo({6.2f, hex + 3}, 0.6f).To(0, hex + 3).Close()));
	// Insulator with its printed bands: the pattern's height runs along it once.
	const float foot = hex + 2.5f, tall = top - 5 - foot;
	Pen line(0, foot);
	line.To(5.9f, foot).To(5.9f, foot + 0.1f * tall).To(5.3f, foot + 0.16f * tall);
	// Ripples lengthen the way of a spark that would creep down the outside.
	constexpr int Ripples = 4, OnRipple = 6;
	for (int i = 0; i <= Ripples * OnRipple; ++i) {
		const float along = float(i) / (Ripples * OnRipple);
		line.To(5 + 0.3f * std::cos(2 * Engine::Pi * Ripples * along), foot + (0.5f + 0.47f * along) * tall);
	}
	Solid insulator = Lathe(line.To(4.5f, foot + tall).To(0, foot + tall).Close(), Along::Y, 0, 360, 28);
	for (Solid::Face& face : insulator.faces)
		for (int i = 0; i < 3; ++i)
			face.uv[i].y = 0.48f + 0.6f * (float(insulator.points[face.points[i]].y) - foot) / tall;
	plug = plug.With(insulator.Of(PbrKind::Ceramic));
	// Terminal nut.
	plug = plug.With(Lathe(Pen(0, top - 6)
							   .To(2.2f, top - 6)
							   .To(2.2f, top - 5)
							   .To(3.1f, top - 4.5f)
							   .To(3.1f, top - 2.6f)
							   .To(2.4f, top - 2)
							   .To(3, top - 1.2f)
							   .To(2.6f, top)
							   .To(0, top)
							   .Close(),
						   Along::Y, 0, 360, 24));
	// The insulator's nose stands free in the hollow, round its electrode. The other one is welded to the shell's rim
	// and bends over it across the gap.
	const Outline nose = Pen(0, tip + Plain)
							 .To(0, tip - 0.4f)
							 .To(1.9f, tip - 0.4f)
							 .ArcAbout({1.9f, tip + 0.2f}, 80)
							 .To(2.9f, tip + Plain)
							 .Close();
	plug = plug.With(Lathe(nose, Along::Y, 0, 360, 24).Of(PbrKind::Ceramic)).With(Cylinder(2.5f, tip - 1.6f, tip + 2));
	SweepOptions flat;
	flat.side = Engine::Forward;
	const float gap = tip - 1.6f - PlugGap - 0.7f, rim = 5.7f;
	return plug.With(
		Sweep(Rectangle(2.7f, 1.4f), Bent({{rim, tip + 0.4f, 0}, {rim, gap, 0}, {-1.3f, gap, 0}}, 1.6f), flat));
});

} // namespace Torvella::Models
