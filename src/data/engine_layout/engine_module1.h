#pragma once

#include <array>

#include "data/engine_layout/engine_module.h"
#include "data/engine_layout/engine_module1_dimensions.h"

/// Engine module 1: crankcase, cylinder, piston, head. Named dimensions are constants; what follows from them is a
/// function. Heights are above the crank axis, mm.
namespace Torvella::EngineModule1Spec {

inline constexpr int Version = 3;
inline constexpr std::string_view ResRoot = "AllodolaSim/EngineM1", PrefabFolder = "AllodolaSim/EngineM1/Prefabs";

/// The module's parts in the order in which they go on.
std::vector<M1Part> Parts();
std::vector<std::string> MeshNames();
const std::vector<M1Quota>& Quote(); // documented dimensions

// Piston and crank. "Edge" is the rim of the crown, with the piston at top dead centre.
constexpr float CrankR() { return Stroke / 2; }
constexpr float PinY() { return CrankR() + Rod; }
constexpr float CrownEdgeY() { return PinY() + CompressionHeight; }
constexpr float TopGrooveTopY() { return CrownEdgeY() - RingTopLand; }
constexpr float TopGrooveBotY() { return TopGrooveTopY() - RingHeight; }
constexpr float LowGrooveTopY() { return TopGrooveBotY() - RingLand; }
constexpr float LowGrooveBotY() { return LowGrooveTopY() - RingHeight; }
constexpr float BdcCrownY() { return CrownEdgeY() - Stroke; }
constexpr float DomeRadius() { return (Bore / 2 * (Bore / 2) + DomeHeight * DomeHeight) / (2 * DomeHeight); }
constexpr float DomeCenterY() { return CrownEdgeY() + DomeHeight - DomeRadius(); }
Vec3 RingPinDir(); // to the rings' locating pegs

// Cylinder and head.
constexpr float CylBaseY() { return DeckHeight + BaseGasket; }
constexpr float CylTopY() { return CrownEdgeY() + SquishTarget; }
constexpr float CylHeight() { return CylTopY() - CylBaseY(); }
constexpr float HeadSeatY() { return CylTopY() + 16.5f; } // where the head's washers lie
constexpr float StudBottomY() { return DeckHeight - StudThreadCase; }
constexpr float BandInnerR() { return ChamberDia / 2 - SquishBandWidth; }
constexpr float ChamberDomeR() { return (BandInnerR() * BandInnerR() + DomeDepth * DomeDepth) / (2 * DomeDepth); }
float ChamberBaseY(); // inner edge of the squish band
float ChamberApexY();
float PlugSeatY();

// Port timing. The documented durations were measured without the base gasket, which lifts the ports by 0.3 mm.
float PistonTravel(float crankDeg);        // mm below top dead centre
float PortTopAboveBase(float durationDeg); // above the cylinder's foot, mm
float DurationFromTop(float portTopY);     // crank degrees, 0..360
float ExhaustTopY();
float TransferTopY();
constexpr float PortBottomY() { return BdcCrownY() - 1; }

// Fasteners of crankcase and cylinder, numbered from 0.
constexpr M1CaseBolt Bolt(float x, float y, float length, float zMid) {
	return {x, y, length, zMid - (length - 12.1f) / 2, zMid + (length - 12.1f) / 2};
}
// clang-format off
inline constexpr std::array CaseBolts{
	//      x        y    length  middle
	Bolt( 46   ,  -32   ,   45,    0   ),
	Bolt(-50   ,   28   ,   45,    0   ),
	Bolt( 44.52f, -91.09f,  45,   -4.15f),
	Bolt( 52.84f,-172.17f,  55,   -4.15f),
	Bolt(-10.26f,-208.56f,  45,   -4.15f),
	Bolt(-68.31f,-176.83f,  55,   -5.65f),
	Bolt(-72   , -100   ,   45,   -4.15f),
	Bolt(-52   ,  -22   ,   45,    0   ),
	Bolt( 46   ,   30   ,   75,    0   ),
	Bolt( 55   ,    8   ,   45,    0   ),
};
// clang-format on
inline constexpr std::array<Vec2, 4> Studs{Vec2{28, 28}, Vec2{-28, 28}, Vec2{-28, -28}, Vec2{28, -28}}; // x and z
inline constexpr std::array HeadCrossOrder{0, 2, 1, 3}; // the head's nuts are tightened crosswise
/// The order for the crankcase's nuts: each one far from the one before.
std::array<int, CaseBolts.size()> CaseCrossOrder();
/// Turn of a nut that has run down a thread so far; 0..360.
float ThreadPhaseDeg(float axialOffsetMm, float pitchMm);

// Assembly nodes of these fasteners.
std::string BoltNode(int index);
std::string CaseWasherNode(int index);
std::string CaseGrowerNode(int index);
std::string CaseNutNode(int index);
std::string StudNode(int index);
std::string HeadWasherNode(int index);
std::string HeadNutNode(int index);
std::vector<std::string> CaseFastenerNodes(); // bolt by bolt: bolt, washer, spring washer, nut
std::vector<std::string> HeadStackNodes();    // stud by stud: washer, nut; then the cowl
std::string BoltMesh(float lengthMm);

} // namespace Torvella::EngineModule1Spec
