#include "tints.h"

/// Pressed cowl over the fan: the air comes in through its grille and leaves upwards, round the cylinder.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float FlangeT = 2; // where it lies on the crankcase
constexpr float WasherT = 1;

std::vector<Vec2> ScrewPlaces() {
	std::vector<Vec2> places;
	for (const float degrees : CoverScrewDeg) places.push_back(OnCrank(CoverScrewR, degrees));
	return places;
}

/// The drum's outside: within its flange, with a hollow beside each screw.
Outline Drum() { return (FanHousing().Grown(-5) - Circle(12).Copies(ScrewPlaces())).Rounded(8.5f, 7); }

/// How far a ring lies from the crank, in a direction.
float Reach(const Outline::Ring& ring, Vec2 way) {
	const Vec2 across = RightOf(way);
	float reach = 0;
	for (size_t i = 0; i < ring.size(); ++i) {
		const Vec2 a = ring[i], b = ring[(i + 1) % ring.size()];
		const float offA = glm::dot(a, across), offB = glm::dot(b, across);
		if (offA * offB <= 0 && offA != offB)
			reach = std::max(reach, glm::dot(glm::mix(a, b, offA / (offA - offB)), way));
	}
	return reach;
}

/// How much room the air has at a heading, 0..1: the snail begins beside the outlet and grows all the way round to it.
float Swell(float headingDeg) {
	constexpr float TongueDeg = 33, TongueWidthDeg = 9;
	const float way = std::fmod(headingDeg - TongueDeg + 720, 360.f);
	return std::max(Engine::Clamp01(way / 310), 1 - Engine::SmoothStep(0, 1, way / TongueWidthDeg));
}

/// The sheet cut through at one heading, as (radius, z): from the flange up the wall, over the snail's shoulder, down
/// into the mouth and back inside.
std::vector<Vec2> Section(float wall, float swell) {
	const float face = CoverFaceZ(), mouth = GrilleDia / 2, foot = CoverRimZ + 0.5f;
	const float crest = Engine::Lerp(60, wall - 11, swell), shoulder = face - Engine::Lerp(9, 2.5f, swell),
				t = CoverWall;
	const float step = glm::mix(face, shoulder, 0.75f);
	return {{wall, foot},
			{wall, foot + 4},
			{wall, shoulder - 4.5f},
			{wall - 0.9f, shoulder - 1.7f},
			{wall - 3.6f, shoulder},
			{crest + 5, step},
			{crest + 3.2f, step + 0.35f * (face - step)},
			{crest + 1.4f, face - 0.25f},
			{crest, face},
			{mouth + 7, face},
			{mouth + 5.8f, face + 0.3f},
			{mouth + 4, face + 1.5f},
			{mouth + 1.8f, face + 1.3f},
			{mouth + 0.3f, face - 0.6f},
			{mouth - 0.5f, face - 6},
			{mouth + 1, face - 6},
			{mouth + 1.8f, face - t},
			{crest, face - t},
			{crest + 4, step - t + 0.3f},
			{wall - 3.4f, shoulder - t},
			{wall - t, shoulder - 4.5f},
			{wall - t, foot}};
}

Solid Snail() {
	constexpr int Steps = 144;
	const Outline::Ring drum = Drum().rings.at(0);
	Rings sections;
	for (int i = 0; i < Steps; ++i) {
		const float heading = 360.f * float(i) / Steps;
		const Vec2 way = OnCrank(1, heading);
		sections.emplace_back();
		for (const Vec2 at : Section(Reach(drum, way), Swell(heading))) sections.back().push_back({way * at.x, at.y});
	}
	return Skinned(sections, Ends::Joined);
}

/// Straight louvres, tilted against the spray from the road, on two ribs.
Solid Grille() {
	constexpr int Louvres = 8;
	constexpr float Pitch = GrilleDia / (Louvres + 0.6f), RibAt = 15;
	const float rim = GrilleDia / 2 + 0.6f, face = CoverFaceZ();
	const auto chord = [&](float off) { return std::sqrt(rim * rim - off * off); };
	const Outline blade = Slot({-2.2f, -1.7f}, {2.2f, 1.7f}, 1.8f).Coarse(0.1f);
	Solid grille;
	for (int i = 0; i < Louvres; ++i) {
		const float x = Pitch * (float(i) - (Louvres - 1) / 2.f), half = chord(std::abs(x) - 2);
		grille = grille.With(Extrude(blade.Moved({x, face - 3.2f}), -half, half));
	}
	const float half = chord(RibAt);
	for (const float y : {-RibAt, RibAt})
		grille = grille.With(Extrude(Rectangle(5, 3, {face - 2.8f, y}).Rounded(1).Coarse(0.1f), -half, half, Along::X));
	return grille;
}

/// Grey enamel, grimy towards the flange.
Vec3 CowlTint(Vec3 at, Vec3 /*normal*/, PbrKind) {
	constexpr Vec3 Enamel{0.86f, 0.9f, 0.94f}, Grime{0.52f, 0.48f, 0.43f};
	return glm::mix(Enamel, Grime, Engine::InverseLerp(CoverRimZ + 25, CoverRimZ, at.z) * Blotches(at, 24));
}

} // namespace

static const Part
	Cowl("M3_Coprivolano", {.kind = PbrKind::AluCast, .bevelMm = 0.3f, .toleranceMm = 0.04f, .stain = CowlTint}, [] {
		const Outline flange = (FanHousing() - Drum().Grown(-CoverWall / 2)).Coarse(0.08f) -
							   Circle(5.5f, Vec2(0), 16).Copies(ScrewPlaces());
		return Snail().With(Extrude(flange, CoverRimZ, CoverRimZ + FlangeT, Along::Z)).With(Grille());
	});

template <int Number>
static Solid CowlScrew() {
	const Solid washer = CaptiveWasher(9.4f, WasherT);
	const Solid screw = SlottedScrew(5, 0.8f, 14, 8.5f, 3.2f).Moved({0, WasherT, 0});
	return FacingFlywheel(washer.With(screw), ScrewPlaces()[Number - 1], CoverRimZ + FlangeT);
}
static const Part Screw1("M3_Vite_Coprivolano_1", {PbrKind::SteelZinc, 0.15f}, CowlScrew<1>);
static const Part Screw2("M3_Vite_Coprivolano_2", {PbrKind::SteelZinc, 0.15f}, CowlScrew<2>);
static const Part Screw3("M3_Vite_Coprivolano_3", {PbrKind::SteelZinc, 0.15f}, CowlScrew<3>);
static const Part Screw4("M3_Vite_Coprivolano_4", {PbrKind::SteelZinc, 0.15f}, CowlScrew<4>);

} // namespace Torvella::Models
