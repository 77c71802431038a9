#pragma once

#include "cast.h"
#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "data/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "raised.h"

/// What the two crankcase halves have in common. Both are built up from raised shapes, then machined.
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

/// A hole of few corners that still lets the whole circle in.
inline Solid Hole(Vec2 at, float diameter, float from, float to, int corners, Along axis = Along::Z) {
	return Machined(Cylinder(diameter / std::cos(Engine::Pi / float(corners)), from, to, axis, at, corners));
}
/// For a bearing or seal.
inline Solid Seat(Vec2 at, float diameter, float from, float to) { return Hole(at, diameter, from, to, 24); }
/// For screws.
inline Solid Drilled(const std::vector<Vec2>& places, float diameter, float from, float to, Along axis = Along::Z) {
	Solid holes;
	for (const Vec2 place : places) holes = holes.With(Hole(place, diameter, from, to, 8, axis));
	return holes;
}
constexpr float M4Hole = 3.7f, M5Hole = 4.7f, M6Hole = 5.6f;

inline std::vector<Vec2> StudPlaces() { return {M1::Studs.begin(), M1::Studs.end()}; }

/// The pad that the cylinder stands on; both halves have their part of it.
inline Solid Deck() {
	// Drawn downwards along z, then turned upright.
	Solid deck = Raised(CylinderFoot(), M1::DeckHeight + 4, 49, 3);
	deck += Raised(Rectangle(78, 70).Rounded(10), 58, 20, 6);
	for (const Vec2 stud : StudPlaces()) deck += Cylinder(17, 36, 60, Along::Z, stud, 12);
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
	half -= Machined(Cylinder(61.2f, 47, top + 5));
	half -= Drilled(StudPlaces(), 6.9f, M1::StudBottomY() - 2, top + 5, Along::Y);
}

inline float BoltSeat(const M1CaseBolt& bolt, bool flywheelSide) {
	return flywheelSide ? bolt.zFly + Half : bolt.zClutch - Half;
}

/// Lugs that end where heads or washers sit.
inline void AddBoltColumns(Solid& half, bool flywheelSide) {
	const float way = flywheelSide ? 1.f : -1.f;
	for (const M1CaseBolt& bolt : M1::CaseBolts)
		half += Cylinder(16.4f, 5 * way, BoltSeat(bolt, flywheelSide) + 0.6f * way, Along::Z, {bolt.x, bolt.y}, 12);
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
		rooms = rooms.With(Hole(places.back(), narrow ? 13.2f : 17.2f, seat, seat + (narrow ? 7 : 40) * way, 12));
	}
	half -= rooms.Of(PbrKind::AluCast, [](Vec3, Vec3 normal) { return std::abs(normal.z) < 0.5f; });
	half -= Drilled(places, 7.3f, -60, 60);
}

} // namespace Torvella::Models
