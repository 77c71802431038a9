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

/// What the shaft, its key, washer and nut need. The keyway is broached right through the cone.
Solid HubBore() {
	using namespace EngineModule2Spec;
	constexpr float Mouth = PullerThread / 2 + 0.22f;
	const Outline bore = Pen(0, ConeStartZ - 3)
							 .To(ConeBig / 2 + 0.25f, ConeStartZ - 3)
							 .To(ConeBig / 2, ConeStartZ)
							 .To(ConeSmall / 2, ConeEndZ())
							 .To(Mouth, ConeEndZ())
							 .To(Mouth, HubZ1() - 1)
							 .To(Mouth + 2, HubZ1() + 1)
							 .To(0, HubZ1() + 1)
							 .Close();
	return Lathe(bore, Along::Z, 0, 360, 40) + Block({-1.55f, 0, ConeStartZ - 3}, {1.55f, 11.6f, ConeEndZ() - 0.3f});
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

/// Each magnet is held in the cup by its pole shoe and a countersunk screw.
Solid Magnets() {
	constexpr float Joint = MagnetBore / 2 + 2.8f, Middle = MagnetZ0 + MagnetH / 2, Half = MagnetArcDeg / 2;
	const Outline magnet = Arc(2 * CupBoreR() + 0.2f, 2 * Joint, -Half, Half).Coarse(0.1f);
	const Outline shoe = Arc(2 * Joint + 0.1f, MagnetBore, 1.5f - Half, Half - 1.5f).Coarse(0.05f);
	const Solid head = Cylinder(7, MagnetBore / 2 + 0.15f, Joint - 1.65f, Along::X, {Middle, 0}, 14) -
					   Block({50, -5, Middle - 0.6f}, {MagnetBore / 2 + 1, 5, Middle + 0.6f});
	const Solid one = Extrude(magnet, MagnetZ0, MagnetZ0 + MagnetH, Along::Z)
						  .Of(PbrKind::SteelBlack)
						  .With((Extrude(shoe, MagnetZ0 + 1, MagnetZ0 + MagnetH - 1, Along::Z) -
								 Cylinder(7.8f, 50, Joint - 1.6f, Along::X, {Middle, 0}, 16))
									.Of(PbrKind::IronMachined))
						  .With(head.Of(PbrKind::SteelZinc));
	return one.Around(MagnetCount, Along::Z);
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

/// For the puller, in the hub's mouth.
Solid PullersThread() {
	return InnerThread(PullerThread, 1, EngineModule2Spec::ConeEndZ() + 0.3f, HubZ1() - 0.6f, Along::Z)
		.Of(PbrKind::SteelPolished);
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

static const Part StockWheel("M3_Volano", {PbrKind::AluCast, 0.4f, 0.06f}, [] {
	const Solid wheel = Wheel(Stock) - TimingMark(Stock) + Arrow(34);
	return wheel.With(Fins(Stock)).With(Magnets()).With(PullersThread());
});

/// The same casting, turned down and drilled.
static const Part RacingWheel("M3_Volano_Racing", {PbrKind::AluMachined, 0.4f, 0.05f}, [] {
	Solid wheel = Wheel(Racing) - TimingMark(Racing);
	std::vector<Vec2> holes;
	for (int i = 1; i < 9; ++i) holes.push_back(OnCrank(WindowR, 40.f * float(i)));
	wheel -= Extrude(Circle(13).Copies(holes), 90, 105, Along::Z);
	return wheel.With(Fins(Racing)).With(Magnets()).With(PullersThread());
});

/// Its groove holds it in the web; hollow behind, so that it gives way when it is pressed in.
static const Part WindowPlug("M3_Tappo_Volano", {PbrKind::RubberNBR, 0.35f, 0.004f}, [] {
	const float inner = FlyFaceZ() - FlyWebT, face = FlyFaceZ();
	const auto window = [](float larger) { return Window(larger).Fine(3); };
	Solid plug =
		Extrude(window(2), face, face + 1.8f, Along::Z) + Extrude(window(-0.1f), inner - 0.5f, face + 1, Along::Z);
	plug += Extrude(window(1), inner - 2.4f, inner, Along::Z, -18);
	plug -= Extrude(window(-2.6f), inner - 5, face - 0.4f, Along::Z);
	const Vec2 middle = OnCrank(WindowR, WindowDeg);
	plug += Extrude(Rectangle(1.6f, WindowW - 4, middle), inner - 1.2f, face, Along::Z);
	plug -= Extrude(window(-3), face + 0.6f, face + 3, Along::Z);
	return plug + Extrude(Rectangle(11, 2.4f, middle).Rounded(1), face, face + 4, Along::Z);
});

static const Part SpringRing("M3_Grower_M10", {PbrKind::SteelBlack, 0.2f}, [] {
	return FacingFlywheel(SpringWasher(GrowerM10D1, (GrowerM10D2 - GrowerM10D1) / 2, GrowerM10S, 0.1f), {0, 0}, SeatZ);
});

static const Part WheelNut("M3_Dado_Volano", {PbrKind::SteelZinc, 0.3f}, [] {
	using namespace EngineModule2Spec;
	return FacingFlywheel(Nut(NutM10AF, NutM10H, 10, M10Pitch), {0, 0}, FlyNutZ0());
});

} // namespace Torvella::Models
