#pragma once

#include "data/engine_layout/engine_module.h"
#include "data/engine_layout/engine_module2_dimensions.h"

/// Engine module 2: crankshaft, primary drive, gearbox, clutch, kick start, rear brake. Named dimensions are constants;
/// what follows from them is a function. Positions are z, mm: + flywheel side, − clutch side.
namespace Torvella::EngineModule2Spec {

inline constexpr int Version = 1;
/// `euler` of a part whose own y runs along the shaft, towards the flywheel.
inline constexpr Vec3 AlongZ{90, 0, 0};

/// The module's parts in the order in which they are built and listed.
std::vector<M1Part> Parts();
const M1Part* Part(std::string_view id); // null = no such part
std::vector<std::string> MeshNames();
const std::vector<M1Quota>& Quote(); // documented dimensions

/// The assembly node that mounts a part: the older node that covers it, else its id without "m2_".
std::string NodeOf(std::string_view partId);
/// Nodes that no assembly knew before this module.
std::set<std::string> NewNodes();
/// Nodes to redo when the clutch is changed, with the primary drive or without it.
std::vector<std::string> ClutchNodes(bool withPrimary);

// Along the crankshaft.
constexpr float Zf(float mm) { return mm + Wc; }    // so far beyond the chamber's flywheel-side wall
constexpr float Zc(float mm) { return -(mm + Wc); } // … clutch-side wall
constexpr float J17End() { return -(WebOuter + J17Len); }
constexpr float J15End() { return J17End() - J15Len; }
constexpr float CrankClutchEnd() { return J15End() - M12Len; }
constexpr float ConeEndZ() { return ConeStartZ + ConeLen; }
constexpr float CrankFlyEnd() { return ConeEndZ() + M10Len; }
constexpr float B6303Z0() { return Zc(1.5f); } // main ball bearing, clutch side…
constexpr float B6303Z1() { return Zc(15.5f); }
constexpr float Seeger47Z() { return Zc(15.6f); } // …and its circlip
constexpr float NU204Z0() { return Zf(2); }       // main roller bearing, flywheel side…
constexpr float NU204Z1() { return Zf(16); }
constexpr float SealFlyZ0() { return Zf(17); } // …and its seal
constexpr float SealFlyZ1() { return Zf(24); }
constexpr float NuRollerDia() { return (NuE - NuF) / 2; }
constexpr float PinionShimZ0() { return B6303Z1(); }
constexpr float PinionZ0() { return B6303Z1() - PinionShimT; }
constexpr float PinionTeethZ0() { return J17End(); }
constexpr float PinionTeethZ1() { return J15End(); }

// Gears on the wheel axle, from 0 = first gear.
constexpr float GearHubZ0(int gear) { return float(gear) * GearPitch - 19.9f; }
constexpr float GearCentreZ(int gear) { return GearHubZ0(gear) + GearHubW / 2; }
constexpr float ShimCalZ0() { return GearHubZ0(3) + GearHubW; }
/// End play of the gears: what the shim leaves before the circlip, which itself moves 0.15 mm.
constexpr float AxialPlay() { return Seeger34Z - (ShimCalZ0() + ShimCalT) + 0.15f; }

// Clutch on the layshaft, from the bell outwards.
constexpr float B6200Z0() { return 44.9f; }
constexpr float SealBellZ0() { return -36.75f; }
constexpr float SealBellZ1() { return -43.75f; }
constexpr float BellOpenZ() { return BellBottomZ0 - BellH; }
constexpr float PackZ0() { return HubBaseZ1; }
constexpr float PackZ1() { return PackZ0() - (CorkPlates * CorkT + SteelPlates * SteelT); }
constexpr float SpringZ0() { return PackZ1() - PressureT; }
constexpr float SpringZ1() { return SpringZ0() - ClutchInstalled; }
constexpr float ClutchNutZ0() { return SpringZ1() - PushPlateT - TabWasherT; }
constexpr float CoverFaceZ() { return CaseCoverFaceZ - CoverGasketT; }
constexpr float CoverInnerBottomZ() { return CoverFaceZ() - CoverDepth; }
float PlateZ(int plate); // plates from 0, cork and steel in turn
Vec2 CoverScrewXY(int screw);

constexpr float BrakeEngineZ(float brakeZ) { return BrakeZShift - brakeZ; }

// Around the shafts, seen along them: degrees from +x towards +y.
constexpr Vec3 OnAxis(Vec2 axis) { return {axis.x, axis.y, 0}; }
float AngleDeg(Vec2 from, Vec2 to);
float WheelDirDeg();             // from the layshaft to the wheel axle
bool InSector(Vec2 enginePoint); // does the kick-start sector sweep over it?
/// Turn of a driving gear on the first axis that points a tooth at its mate on the second…
float MeshPhaseDriver(Vec2 driver, Vec2 driven);
/// …and of that mate, which meets the tooth with a gap.
float MeshPhaseDriven(Vec2 driver, Vec2 driven, int drivenTeeth);

} // namespace Torvella::EngineModule2Spec
