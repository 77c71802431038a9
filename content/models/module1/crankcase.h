#pragma once

#include "cast.h"
#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "data/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"

/// What the two crankcase halves have in common. Both are cast as lumps, then machined.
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
inline std::vector<Lump> Deck() {
	std::vector<Lump> lumps{SoftPrism(CylinderFoot(), 49, M1::DeckHeight + 4, 3),
							SoftPrism(Rectangle(78, 70).Rounded(10), 20, 58, 3)};
	for (const Vec2 stud : StudPlaces()) lumps.push_back(SoftPrism(Circle(17, stud), 36, 60, 3));
	return lumps;
}

/// What is cut from both halves for the cylinder: its face, mouth, transfers and studs.
inline void MachineDeck(Solid& half) {
	const float top = M1::DeckHeight;
	// Higher up the cylinder's fins reach over the fan's floor.
	const Outline above({{-60, top}, {43.7f, top}, {43.7f, 76.5f}, {53, 76.5f}, {53, top + 45}, {-60, top + 45}});
	half -= Machined(Extrude(above, -53, 53, Along::X));
	half -= Extrude(TransferFeeds().Coarse(0.4f), 44, top + 5).Of(PbrKind::AluCast);
	half -= Extrude(Rectangle(24, 61), 43, 52).Of(PbrKind::AluCast); // from there into the crank chamber
	half -= Machined(Cylinder(61.2f, 47, top + 5));
	half -= Drilled(StudPlaces(), 6.9f, M1::StudBottomY() - 2, top + 5, Along::Y);
}

inline float BoltSeat(const M1CaseBolt& bolt, bool flywheelSide) {
	return flywheelSide ? bolt.zFly + Half : bolt.zClutch - Half;
}

/// Lugs that end where heads or washers sit.
inline std::vector<Lump> BoltColumns(bool flywheelSide) {
	std::vector<Lump> columns;
	for (const M1CaseBolt& bolt : M1::CaseBolts)
		columns.push_back(SoftPrism(Circle(18, {bolt.x, bolt.y}), 0, BoltSeat(bolt, flywheelSide), 1.5f, Along::Z));
	return columns;
}

/// Holes through the joint, and room for heads, washers and the spanner; bolt `tight` sits close to a wall and gets no
/// more than its head needs.
inline void MachineBolts(Solid& half, bool flywheelSide, int tight = 0) {
	Solid rooms;
	std::vector<Vec2> places;
	for (const M1CaseBolt& bolt : M1::CaseBolts) {
		places.push_back({bolt.x, bolt.y});
		const bool narrow = int(places.size()) == tight;
		const float seat = BoltSeat(bolt, flywheelSide), depth = (flywheelSide ? 1.f : -1.f) * (narrow ? 7 : 40);
		rooms = rooms.With(Hole(places.back(), narrow ? 13.2f : 16.5f, seat, seat + depth, 12));
	}
	half -= rooms;
	half -= Drilled(places, 7.3f, -60, 60);
}

inline void Append(std::vector<Lump>& lumps, const std::vector<Lump>& more) {
	lumps.insert(lumps.end(), more.begin(), more.end());
}

} // namespace Torvella::Models
