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
	return Lathe(bore, Along::Z, 0, 360, 28) + Block({-1.55f, 0, ConeStartZ - 3}, {1.55f, 11.6f, ConeEndZ() - 0.3f});
}

Outline Window(float larger = 0) {
	const float half = (WindowL - WindowW) / 2;
	return Slot({-half, WindowR}, {half, WindowR}, WindowW + 2 * larger).Turned(-WindowDeg);
}

/// Blades that bend back from the way they run and grow out of the face in a fillet. They are highest where the air
/// comes in, and fall away under the cowl's shoulder.
Solid Fins(const Shape& shape) {
	struct Cut {
		float share, height, thickness; // of the way outwards; of the whole; of FinT
	};
	constexpr Cut Cuts[] = {{0, 0.05f, 0.5f}, {0.03f, 0.62f, 0.8f}, {0.1f, 0.93f, 1},
							{0.22f, 1, 1},    {0.42f, 0.95f, 1},    {0.6f, 0.68f, 1},
							{0.8f, 0.47f, 1}, {0.97f, 0.32f, 1},    {1, 0.05f, 0.6f}};
	constexpr float SweepDeg = 24, Fillet = 1.3f;
	const float face = FlyFaceZ(), tall = shape.finTopZ - face;
	Rings rings;
	for (const Cut& cut : Cuts) {
		const float degrees = -SweepDeg * cut.share * (0.35f + 0.65f * cut.share), half = cut.thickness * FinT / 2;
		const float top = face + std::min(tall, cut.height * FinH), root = glm::mix(face, top, 0.2f);
		const Vec2 at = Polar(Engine::Lerp(shape.finR0, shape.bodyR - 1.6f, cut.share), degrees);
		const Vec2 across = Polar(1, degrees + 90 - 40 * cut.share);
		rings.emplace_back();
		for (const Vec2 point : {Vec2{-half - Fillet, face - 0.6f},
								 {-half - 0.2f, root},
								 {-half, top - 0.5f},
								 {0, top},
								 {half, top - 0.5f},
								 {half + 0.2f, root},
								 {half + Fillet, face - 0.6f}})
			rings.back().push_back({at + across * point.x, point.y});
	}
	return Skinned(rings).Around(shape.fins, Along::Z);
}

/// Each magnet is held in the cup by its pole shoe.
Solid Magnets() {
	constexpr float Joint = MagnetBore / 2 + 2.2f, Half = MagnetArcDeg / 2;
	const Outline magnet = Arc(2 * CupBoreR() + 0.2f, 2 * Joint, -Half, Half).Coarse(0.2f);
	const Outline shoe = Arc(2 * Joint + 0.4f, MagnetBore, 3 - Half, Half - 3).Coarse(0.1f);
	return Extrude(magnet, MagnetZ0, MagnetZ0 + MagnetH, Along::Z)
		.Of(PbrKind::SteelBlack)
		.With(Extrude(shoe, MagnetZ0 + 1, MagnetZ0 + MagnetH - 1, Along::Z).Of(PbrKind::AluMachined))
		.Around(MagnetCount, Along::Z);
}

/// The steel hub's flange, riveted to the web.
Solid HubFlange() {
	constexpr float Inner = FlyHubOd / 2 - 1, Outer = 28.4f, Thickness = 2;
	const Solid flange =
		Spun({{Inner, -1}, {Outer, -1}, {Outer, Thickness - 0.4f}, {Outer - 0.4f, Thickness}, {Inner, Thickness}}, 40,
			 Ends::Joined);
	const Solid rivets = RivetHead(6.4f, 1.9f).Moved({23.6f, Thickness, 0}).Around(8, Along::Y);
	return FacingFlywheel(flange.Of(PbrKind::SteelBlack).With(rivets.Of(PbrKind::AluMachined)), {0, 0}, FlyFaceZ());
}

Solid Wheel(const Shape& shape) {
	const float hub = FlyHubOd / 2, inner = FlyFaceZ() - FlyWebT, bore = CupBoreR(), face = FlyFaceZ();
	Pen section(0, HubZ0());
	section.To(hub, HubZ0()).To(hub, inner).To(bore, inner).To(bore, FlyRimZ);
	section.To(shape.rimR, FlyRimZ);
	if (shape.rimR > shape.bodyR) section.To(shape.rimR, FlyRimZ + 15).To(shape.bodyR, FlyRimZ + 19);
	section.To(shape.bodyR, face - 1.2f)
		.To(shape.bodyR - 1.2f, face)
		.To(shape.finR0, face)
		.To(hub, face)
		.To(hub, HubZ1())
		.To(0, HubZ1());
	Solid wheel = Lathe(section.Close(), Along::Z, 0, 360, 56);
	// Machined: the rim's outside, the cup's, and the hub's ends.
	wheel = wheel.Of(PbrKind::AluMachined, [&](Vec3 at, Vec3 normal) {
		const float r = glm::length(Vec2(at));
		return (r > shape.bodyR + 0.5f) || (at.z < FlyRimZ + 0.1f) || (r < hub + 0.1f) ||
			   (r > bore - 1 && normal.z < 0.5f && r < bore + 0.5f);
	});
	wheel -= HubBore().Of(PbrKind::AluMachined);
	wheel -= Extrude(Window().Coarse(0.08f), inner - 2, face + 2, Along::Z);
	return wheel;
}

/// For the puller, in the hub's mouth.
Solid PullersThread() {
	constexpr float Root = PullerThread / 2 + 0.3f, Crest = PullerThread / 2 - 0.3f;
	constexpr float Pitch = 1.85f, Top = HubZ1() - 1.35f; // coarser than it is, or it would shimmer
	std::vector<Vec2> profile{{Root + 0.5f, Top}};
	for (float z = Top; z > SeatZ + Pitch; z -= Pitch)
		profile.insert(profile.end(), {{Root, z}, {Crest, z - 0.4f * Pitch}, {Crest, z - 0.55f * Pitch}});
	profile.push_back({Root + 0.5f, SeatZ});
	return FacingFlywheel(Spun(profile, 28, Ends::Joined), {0, 0}, 0).Of(PbrKind::AluMachined);
}

/// Where metal was drilled out of the rim to balance it.
Solid BalancingHoles() {
	Solid holes;
	for (const float degrees : {-62.f, -52.f, -42.f})
		holes = holes.With(
			Cone(2, 9, FlyOd / 2 - 3, FlyOd / 2 + 1, Along::X, {FlyRimZ + 7.5f, 0}, 14).Turned(Along::Z, degrees));
	return holes.Of(PbrKind::AluMachined);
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
	return Extrude((shaft + Outline({tip, a, b})).Coarse(0.1f), FlyFaceZ() - 0.5f, FlyFaceZ() + 1.3f, Along::Z);
}

} // namespace

static const Part StockWheel("M3_Volano", {PbrKind::AluCast, 0.4f, 0.06f}, [] {
	const Solid wheel = (Wheel(Stock) - TimingMark(Stock).With(BalancingHoles())).With(Arrow(38));
	return wheel.With(Fins(Stock)).With(Magnets()).With(HubFlange()).With(PullersThread());
});

/// The same casting, turned down and drilled.
static const Part RacingWheel("M3_Volano_Racing", {PbrKind::AluMachined, 0.4f, 0.05f}, [] {
	Solid wheel = Wheel(Racing) - TimingMark(Racing);
	std::vector<Vec2> holes;
	for (int i = 1; i < 9; ++i) holes.push_back(OnCrank(WindowR, 40.f * float(i)));
	wheel -= Extrude(Circle(13, Vec2(0), 20).Copies(holes), 90, 105, Along::Z);
	return wheel.With(Fins(Racing)).With(Magnets()).With(HubFlange()).With(PullersThread());
});

/// Its groove holds it in the web; hollow behind, so that it gives way when it is pressed in.
static const Part WindowPlug("M3_Tappo_Volano", {PbrKind::RubberNBR, 0.35f, 0.004f}, [] {
	const float inner = FlyFaceZ() - FlyWebT, face = FlyFaceZ();
	const auto window = [](float larger) { return Window(larger); };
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
