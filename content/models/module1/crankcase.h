#pragma once

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "patina.h"
#include "signs.h"

/// What the two crankcase halves have in common. Both are pressure die castings: thin walls with a draft, stiffened by
/// ribs, then machined.
namespace Torvella::Models {

namespace M1 = EngineModule1Spec;
namespace M2 = EngineModule2Spec;
namespace M3 = EngineModule3Spec;
using M2::Crank;
using M2::Lay;
using M2::Wheel;

constexpr float Half = M1::CaseGasket / 2; // the faces stand apart by the gasket
constexpr float GearFloorClutch = -21.9f, GearFloorFlywheel = 27.4f;

inline Solid Machined(const Solid& tool) { return tool.Of(PbrKind::AluMachined); }

/// Oil has crept down the outside, and has left its varnish in the chambers.
inline Vec3 OilStains(Vec3 at, Vec3 normal, PbrKind kind) {
	constexpr Vec3 OldOil{0.74f, 0.72f, 0.675f}, Varnish{0.95f, 0.92f, 0.85f};
	if (kind != PbrKind::AluCast) return Vec3(1);
	const float low = Engine::SmoothStep(0, 1, (-at.x - 25) / 60), patch = Clouds(at * Vec3{0.4f, 1, 1}, 22);
	const bool inside = std::abs(at.z) < 33 && normal.z * at.z < 0.1f && glm::distance(Vec2(at), Wheel) < 63;
	return inside ? glm::mix(Vec3(1), Varnish, patch) : glm::mix(Vec3(1), OldOil, low * patch);
}
constexpr FinishOptions DieCasting{.kind = PbrKind::AluCast,
								   .bevelMm = 0.4f,
								   .toleranceMm = 0.05f,
								   .castEdgeMm = 1.4f,
								   .shadeMm = 13,
								   .stain = OilStains};

constexpr float DraftDeg = 1.5f; // walls lean inwards, so that they leave the die
inline Solid Drafted(const Outline& outline, float from, float to) {
	return Extrude(outline.Coarse(0.2f), from, to, Along::Z, DraftDeg);
}
inline Solid Boss(Vec2 at, float diameter, float from, float to, int corners) {
	return Extrude(Circle(diameter, at, corners), from, to, Along::Z, DraftDeg);
}

/// A thin rib on a face at `floor`, running away from a centre: from one radius and z to another.
inline Solid Gusset(Vec2 centre, float degrees, float floor, Vec2 inner, Vec2 outer) {
	constexpr float Thickness = 3.2f;
	const float sunk = floor + (inner.y > floor ? -1.5f : 1.5f);
	const Outline side({{inner.x, sunk}, {outer.x, sunk}, outer, inner});
	return Extrude(side, -Thickness / 2, Thickness / 2).Turned(Along::Z, degrees).Moved({centre, 0});
}
inline Solid Gussets(Vec2 centre, const std::vector<float>& degrees, float floor, Vec2 inner, Vec2 outer) {
	Solid ribs;
	for (const float angle : degrees) ribs = ribs.With(Gusset(centre, angle, floor, inner, outer));
	return ribs;
}

/// A thick floor is cored out between spokes, from one of these angles to the next.
inline Outline Pockets(Vec2 centre, float innerRadius, float outerRadius, const std::vector<float>& spokeDegrees) {
	constexpr float Spoke = 4;
	Outline pockets;
	for (size_t i = 1; i < spokeDegrees.size(); ++i) {
		Outline::Ring ring;
		const auto arc = [&](float radius, float from, float to, int pieces) {
			const float inset = std::copysign(std::asin(Spoke / 2 / radius) * Engine::RadToDeg, to - from);
			for (int k = 0; k <= pieces; ++k)
				ring.push_back(centre +
							   Polar(radius, Engine::Lerp(from + inset, to - inset, float(k) / float(pieces))));
		};
		arc(outerRadius, spokeDegrees[i - 1], spokeDegrees[i], 3);
		arc(innerRadius, spokeDegrees[i], spokeDegrees[i - 1], 2);
		pockets.rings.push_back(Outline(ring).rings.at(0));
	}
	return pockets;
}
/// Round the wheel axle's bearing, in the gearbox's floor; so many mm deep, away from the joint.
inline Solid GearPockets(float floor, float innerRadius, float depth) {
	const float way = floor > 0 ? 1.f : -1.f;
	const Outline pockets = Pockets(Wheel, innerRadius, 57, {-205, -170, -135, -100, -65, -30, 5, 40});
	return Extrude(pockets, floor - way, floor + way * depth, Along::Z, 10);
}

/// A hole of few corners that still lets the whole circle in.
inline Solid Hole(Vec2 at, float diameter, float from, float to, int corners, Along axis = Along::Z) {
	const Outline circle = Circle(diameter / std::cos(Engine::Pi / float(corners)), at, corners);
	return Machined(Extrude(circle, from, to, axis));
}
/// For a bearing or seal.
inline Solid Seat(Vec2 at, float diameter, float from, float to) {
	return Hole(at, diameter, from, to, diameter > 40 ? 28 : 20);
}
/// For screws.
inline Solid Drilled(const std::vector<Vec2>& places, float diameter, float from, float to, Along axis = Along::Z) {
	Solid holes;
	for (const Vec2 place : places) holes = holes.With(Hole(place, diameter, from, to, 11, axis));
	return holes;
}
constexpr float M4Hole = 3.7f, M5Hole = 4.7f, M6Hole = 5.6f;

inline std::vector<Vec2> StudPlaces() { return {M1::Studs.begin(), M1::Studs.end()}; }

/// The pad that the cylinder stands on; both halves have their part of it.
inline Solid Deck() {
	// Drawn downwards along z, then turned upright. Below the pad the transfers and the studs show as bulges.
	const Outline neck = Rectangle(84, 24) + Rectangle(75, 56) + Rectangle(33, 81) + Circle(17).Copies(StudPlaces());
	const Solid deck = Extrude(CylinderFoot().Coarse(0.25f), M1::DeckHeight + 4, 55, Along::Z) + Drafted(neck, 58, 21);
	return deck.Turned(Along::X, -90);
}

/// What is cut from both halves for the cylinder: its face, mouth, transfers and studs.
inline void MachineDeck(Solid& half) {
	const float top = M1::DeckHeight;
	// Higher up the cylinder's fins reach over the fan's floor.
	const Outline above({{-60, top}, {43.7f, top}, {43.7f, 76.5f}, {53, 76.5f}, {53, top + 45}, {-60, top + 45}});
	half -= Extrude(above, -53, 53, Along::X)
				.Of(PbrKind::AluMachined, [&](Vec3 at, Vec3 normal) { return normal.y < -0.9f && at.y < top + 1; })
				.Of(PbrKind::AluCast);
	half -= Extrude(TransferFeeds().Coarse(0.4f), 44, top + 5).Of(PbrKind::AluCast);
	half -= Extrude(Rectangle(24, 61), 43, 52).Of(PbrKind::AluCast); // from there into the crank chamber
	half -= Machined(Extrude(Circle(61.4f, Vec2(0), 40), 47, top + 5));
	half -= Drilled(StudPlaces(), 6.9f, M1::StudBottomY() - 2, top + 5, Along::Y);
}

inline float BoltSeat(const M1CaseBolt& bolt, bool flywheelSide) {
	return flywheelSide ? bolt.zFly + Half : bolt.zClutch - Half;
}

/// The walls round both chambers: a hair wider than the gasket, so that the lugs run out into them.
inline Outline ChamberWalls() {
	constexpr float Wall = 6.2f;
	return (GearRoom().Grown(Wall) + (CrankRoom().Grown(Wall) & Rectangle(200, 120, {0, -10}))).Rounded(0, 8.3f);
}

/// Lugs as the gasket has them, up to the machined faces where heads or washers sit.
inline void AddLugs(Solid& half, bool flywheelSide) {
	const float way = flywheelSide ? 1.f : -1.f;
	const Outline shape = CaseShape();
	Solid lugs;
	for (const M1CaseBolt& bolt : M1::CaseBolts) {
		const Outline lug = (shape & Circle(34, {bolt.x, bolt.y}, 12)).Coarse(0.22f);
		lugs += Extrude(lug, -3 * way, BoltSeat(bolt, flywheelSide), Along::Z);
	}
	half += lugs;
}

/// Holes through the joint; above them faces for heads and washers, and room for the spanner. Bolt `tight` sits close
/// to a wall and gets no more than its head needs.
inline void MachineBolts(Solid& half, bool flywheelSide, int tight = 0) {
	const float way = flywheelSide ? 1.f : -1.f;
	Solid rooms;
	std::vector<Vec2> places;
	for (const M1CaseBolt& bolt : M1::CaseBolts) {
		places.push_back({bolt.x, bolt.y});
		const bool narrow = int(places.size()) == tight;
		const float seat = BoltSeat(bolt, flywheelSide);
		rooms = rooms.With(Hole(places.back(), narrow ? 13.2f : 15.5f, seat, seat + (narrow ? 7 : 40) * way, 12));
	}
	half -= rooms.Of(PbrKind::AluCast, [](Vec3, Vec3 normal) { return std::abs(normal.z) < 0.5f; });
	half -= Drilled(places, 7.3f, -60, 60);
	half = half.Of(PbrKind::AluMachined, [&](Vec3 at, Vec3 normal) {
		return normal.z * way > 0.99f && std::ranges::any_of(M1::CaseBolts, [&](const M1CaseBolt& bolt) {
				   return std::abs(at.z - BoltSeat(bolt, flywheelSide)) < 0.02f &&
						  glm::distance(Vec2(at), {bolt.x, bolt.y}) < 18;
			   });
	});
}

} // namespace Torvella::Models
