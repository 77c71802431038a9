#include "../module2/shafts.h"
#include "places.h"

/// Flywheels, stock and lightened, with what holds and closes them.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float SeatZ =
	EngineModule2Spec::ConeEndZ(); // of the spring washer, at the bottom of the hub's threaded mouth
constexpr float PullerThread = 28; // M28 x 1: the puller is screwed in here

struct Shape {
	float rimR, bodyR; // outer radius at the open rim and in front of it
	int fins;
	float finTopZ, finR0;
};
constexpr Shape Stock{FlyOd / 2, 75, FinCount, FlyRimZ + FlyHeight, 48.5f}, Racing{70.25f, 70.25f, 11, 106, 50};

/// What the shaft, its key, washer and nut need.
Solid HubBore() {
	using namespace EngineModule2Spec;
	const float crest = PullerThread / 2 - 0.55f;
	Pen bore(0, ConeStartZ - 3);
	bore.To(ConeBig / 2 + 0.25f, ConeStartZ - 3).To(ConeBig / 2, ConeStartZ).To(ConeSmall / 2, ConeEndZ());
	bore.To(crest, ConeEndZ());
	// Drawn as grooves, which tell no difference on a thread so wide.
	for (float z = ConeEndZ() + 1.5f; z < HubZ1() - 1.5f; z += 1) bore.To(crest, z).To(crest + 0.55f, z + 0.5f);
	bore.To(crest, HubZ1() - 1).To(crest + 2, HubZ1() + 1).To(0, HubZ1() + 1);
	return Lathe(bore.Close(), Along::Z, 0, 360, 32) + FlywheelKey.Groove(ConeStartZ - 3, ConeEndZ() - 0.5f);
}

Outline Window(float larger = 0) {
	const float half = (WindowL - WindowW) / 2;
	return Slot({-half, WindowR}, {half, WindowR}, WindowW + 2 * larger).Turned(-WindowDeg);
}

/// Blades that bend back from the way they run.
Solid Fins(const Shape& shape) {
	const float r0 = shape.finR0, r1 = shape.bodyR - 0.4f;
	const auto blade = [&](float side) {
		Outline::Ring line;
		for (int i = 0; i <= 4; ++i) {
			const float share = float(i) / 4;
			line.push_back(Polar(r0 + (r1 - r0) * share, -14 * share * share) + Vec2{0, side});
		}
		return line;
	};
	Outline::Ring ring = blade(-FinT / 2), back = blade(FinT / 2);
	ring.insert(ring.end(), back.rbegin(), back.rend());
	const Solid fins = Extrude(Outline(ring).Rounded(0.6f).Coarse(0.25f).Around(shape.fins), FlyFaceZ() - 1,
							   shape.finTopZ, Along::Z, 0.8f);
	// Lower towards the hub.
	const Outline room = Pen(r0 - 2, FlyFaceZ() - 2)
							 .To(r1 + 3, FlyFaceZ() - 2)
							 .To(r1 + 3, shape.finTopZ - 3.5f)
							 .To(r1 - 3, shape.finTopZ + 0.5f)
							 .To(r0 + 12, shape.finTopZ + 0.5f)
							 .To(r0 - 2, FlyFaceZ() + 3)
							 .Close();
	return fins & Lathe(room, Along::Z, 0, 360, 44);
}

/// Ferrite magnets, held in the cup by a strip of plastic between each two.
Solid Magnets() {
	Solid magnets;
	for (int i = 0; i < MagnetCount; ++i) {
		const float middle = 360.f / MagnetCount * float(i);
		const auto arc = [&](float half) {
			return Arc(2 * CupBoreR() + 0.2f, MagnetBore, middle - half, middle + half);
		};
		magnets = magnets.With(Extrude(arc(MagnetArcDeg / 2).Coarse(0.12f), MagnetZ0, MagnetZ0 + MagnetH, Along::Z)
								   .Of(PbrKind::SteelBlack));
	}
	return magnets;
}

Solid Wheel(const Shape& shape) {
	const float hub = FlyHubOd / 2, inner = FlyFaceZ() - FlyWebT, bore = CupBoreR(), face = FlyFaceZ();
	Pen section(0, HubZ0());
	section.To(hub, HubZ0())
		.To(hub, inner - 4)
		.ArcTo({hub + 4, inner}, -1.1f)
		.To(bore - 5, inner)
		.ArcTo({bore, inner - 5}, -1.4f)
		.To(bore, FlyRimZ);
	section.To(shape.rimR, FlyRimZ);
	if (shape.rimR > shape.bodyR) section.To(shape.rimR, FlyRimZ + 15).To(shape.bodyR, FlyRimZ + 19);
	section.To(shape.bodyR, face - 3)
		.ArcTo({shape.bodyR - 3, face}, 0.9f)
		.To(hub + 2.5f, face)
		.ArcTo({hub, face + 2.5f}, -0.7f)
		.To(hub, HubZ1())
		.To(0, HubZ1());
	Solid wheel = Lathe(section.Close(), Along::Z, 0, 360, 60);
	// Machined: the rim's outside, the cup's, and the hub's ends.
	wheel = wheel.Of(PbrKind::AluMachined, [&](Vec3 at, Vec3 normal) {
		const float r = glm::length(Vec2(at));
		return (r > shape.bodyR + 0.5f) || (at.z < FlyRimZ + 0.1f) || (r < hub + 0.1f) ||
			   (r > bore - 1 && normal.z < 0.5f && r < bore + 0.5f);
	});
	wheel -= HubBore().Of(PbrKind::SteelPolished);
	wheel -= Extrude(Window(), inner - 2, face + 2, Along::Z);
	return wheel;
}

/// The line that meets the crankcase's when the spark jumps, on the rim and on the face.
Solid TimingMark(const Shape& shape) {
	const float r = shape.rimR;
	const Solid onRim = Block({-0.6f, r - 0.9f, FlyRimZ - 1}, {0.6f, r + 1, FlyRimZ + 12});
	return onRim.Turned(Along::Z, -18);
}

/// Which way it turns, cast on the face.
Solid Arrow(float radius) {
	const Outline shaft = Arc(2 * radius + 4, 2 * radius - 4, 205, 290);
	const Vec2 tip = Polar(radius, 302), a = Polar(radius - 5, 286), b = Polar(radius + 5, 286);
	return Extrude((shaft + Outline({tip, a, b})).Rounded(0.3f), FlyFaceZ() - 0.5f, FlyFaceZ() + 1.3f, Along::Z);
}

} // namespace

static const Part StockWheel("M3_Volano", {PbrKind::AluCast, 0.4f, 0.04f}, [] {
	const Solid wheel = Wheel(Stock) - TimingMark(Stock);
	return wheel.With(Fins(Stock)).With(Arrow(34)).With(Magnets());
});

/// The same casting, turned down and drilled.
static const Part RacingWheel("M3_Volano_Racing", {PbrKind::AluMachined, 0.4f, 0.03f}, [] {
	Solid wheel = Wheel(Racing) - TimingMark(Racing);
	std::vector<Vec2> holes;
	for (int i = 1; i < 9; ++i) holes.push_back(OnCrank(WindowR, 40.f * float(i)));
	wheel -= Extrude(Circle(13).Copies(holes), 90, 105, Along::Z);
	return wheel.With(Fins(Racing)).With(Magnets());
});

/// Its groove holds it in the web.
static const Part WindowPlug("M3_Tappo_Volano", {PbrKind::RubberNBR, 0.4f}, [] {
	const float inner = FlyFaceZ() - FlyWebT, face = FlyFaceZ();
	Solid plug =
		Extrude(Window(2), face, face + 1.8f, Along::Z) + Extrude(Window(-0.1f), inner - 1.5f, face + 1, Along::Z);
	plug += Extrude(Window(0.8f), inner - 2.2f, inner, Along::Z, 12);
	plug -= Extrude(Window(-3), face + 0.6f, face + 3, Along::Z);
	return plug + Extrude(Rectangle(11, 2.4f, OnCrank(WindowR, WindowDeg)).Rounded(1), face, face + 4, Along::Z);
});

static const Part SpringRing("M3_Grower_M10", {PbrKind::SteelBlack, 0.2f}, [] {
	return FacingFlywheel(SpringWasher(GrowerM10D1, (GrowerM10D2 - GrowerM10D1) / 2, GrowerM10S, 0.1f), {0, 0}, SeatZ);
});

static const Part WheelNut("M3_Dado_Volano", {PbrKind::SteelZinc, 0.3f}, [] {
	using namespace EngineModule2Spec;
	return FacingFlywheel(Nut(NutM10AF, NutM10H, 10, M10Pitch), {0, 0}, FlyNutZ0());
});

} // namespace Torvella::Models
