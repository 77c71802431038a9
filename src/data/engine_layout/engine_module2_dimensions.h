#pragma once

#include "data/engine_layout/engine_module1_dimensions.h"

/// Measured dimensions of crankshaft, primary drive, gearbox, clutch, kick start and rear brake. Millimetres unless a
/// name says otherwise. In names: Dia = diameter, Od and Id = outer and inner diameter, T = thickness, W = width,
/// Z0 and Z1 = where a part begins and ends along the shaft (+ flywheel side, − clutch side), Z alone after a gear =
/// teeth.
namespace Torvella::EngineModule2Spec {

// Crank webs.
inline constexpr float Wc = 19.25f; // centre plane to the wall of the crank chamber
inline constexpr float WebDia = 83, WebT = 12, WebGap = 13.8f, WebInner = 6.9f, WebOuter = 18.9f;
inline constexpr float WebNotchDeg = 115, WebNotchDia = 68, WebNotchCentreDeg = -14; // of the flywheel-side web

// Crank pin and connecting rod.
inline constexpr float CrankPinDia = 20, CrankPinLen = 37.8f;
inline constexpr float BigEndBore = 26, BigEndOd = 34, BigEndW = 12, SmallEndId = 19, SmallEndOd = 22, SmallEndW = 14;
inline constexpr float RodShimT = 0.8f, BigCageId = 20, BigCageOd = 26, BigCageW = 12;
inline constexpr float BigRollerDia = 3, BigRollerLen = 11.8f;
inline constexpr int BigRollers = 13;

// Shaft ends, from the webs outwards. Clutch side: journals of 17 and 15 mm, M12. Flywheel side: 20 mm, cone, M10.
inline constexpr float J17 = 17, J17Len = 18, J15 = 15, J15Len = 14, M12Len = 12, M12Pitch = 1.25f;
inline constexpr float J20 = 20, J20Len = 16, ConeBig = 19, ConeSmall = 15, ConeLen = 20, ConeStartZ = 72;
inline constexpr float M10Len = 14, M10Pitch = 1.25f;

// Roller bearing NU204: raceways F (inner) and E (outer).
inline constexpr float NuF = 26.5f, NuE = 41.5f, NuRibDia = 38.8f, NuRollerLen = 8;
inline constexpr int NuRollers = 11;

// Nuts of pinion (M12) and clutch (M10).
inline constexpr float PinionShimT = 1, TabWasherT = 1;
inline constexpr float NutM12AF = 18, NutM12H = 10.8f, NutM10AF = 16, NutM10H = 8.4f;

// Primary drive: helical pinion on the crank, crown on the clutch bell.
inline constexpr int PinionZ = 24, CrownZ = 61;
inline constexpr float PrimaryMn = 1.65f;                 // normal module
inline constexpr float PrimaryBetaDeg = 19.5f;            // helix angle
inline constexpr float PrimaryX1 = 0.068f, PrimaryX2 = 0; // profile shifts
inline constexpr float PrimaryFace = 14;

// Gearbox. Teeth from first to fourth gear, on the layshaft and on the wheel axle.
inline constexpr int ClusterZ[] = {10, 14, 18, 22};
inline constexpr int WheelGearZ[] = {58, 54, 50, 46};
inline constexpr float GearModule = 2, GearThinning = 0.04f; // thinned teeth give the backlash
inline constexpr float GearFace = 8.5f, GearPitch = 11, GearHubW = 10.95f;
inline constexpr float WheelSeatDia = 34, WheelBore = 12, SlotW = 6;
inline constexpr float CruciformArmW = 5.8f, CruciformT = 5.2f, CruciformH = 51, SelectorRodDia = 11.8f;
inline constexpr int CruciformGear = 0; // the gear that the cruciform stands in, from 0
inline constexpr float ShimFixedT = 1, ShimCalT = 1.15f, WheelFlangeZ1 = -20.9f, Seeger34Z = 25.3f;
inline constexpr float NeedleZ0 = 28, NeedleZ1 = 40;
inline constexpr int NeedleCageRollers = 13;
inline constexpr float B6204Z0 = -22.4f, B6204Z1 = -36.4f, SealWheelZ0 = 44.5f, SealWheelZ1 = 51.5f;
inline constexpr float SpacerZ0 = 44, SpacerZ1 = 54;
inline constexpr float WheelSerrZ0 = 136, WheelSerrZ1 = 154, WheelThreadZ1 = 170; // along the brake's own axis
inline constexpr int WheelSerrations = 24;

// Kick start: a toothed sector on its own shaft turns a gear with a ratchet on the layshaft.
inline constexpr int SectorTeeth = 13, KickGearZ = 12;
inline constexpr float SectorArcDeg = 110, SectorPitchR = 46, KickShaftDia = 16, KickToLayshaft = 58;
inline constexpr float KickTeethZ0 = 26.9f, KickTeethZ1 = 32.9f, RatchetZ0 = 24.9f, RatchetH = 2;
inline constexpr float ReturnWire = 3.2f, ReturnDm = 36, ReturnTurns = 4.5f; // return spring
inline constexpr float ConeWire = 1.5f, ConeD0 = 22, ConeD1 = 15, ConeFree = 24, ConeTurns = 5, ConeInstalled = 12;

// Clutch: plates in turn cork and steel, held by one central spring; bell with cushioning springs.
inline constexpr int CorkPlates = 3, SteelPlates = 2, CushSprings = 6;
inline constexpr float CorkTeethDia = 107, CorkOd = 99, CorkId = 68, CorkT = 3;
inline constexpr float SteelOd = 99, SteelId = 62, SteelT = 1.5f, PressureT = 2.5f, PushPlateT = 2.5f,
					   PlatePushDia = 72;
inline constexpr float BellOd = 110, BellInnerDia = 101, BellH = 28, BellBottomZ0 = -50.9f, BellBottomZ1 = -53.4f;
inline constexpr float CushWire = 2.2f, CushDia = 11, CushLen = 22, CushRadius = 36, CushPlateZ0 = -45.4f;
inline constexpr float ClutchWire = 3.8f, ClutchSpringOd = 48, ClutchTurns = 4.5f, ClutchFree = 36,
					   ClutchInstalled = 23;
inline constexpr float B16005Z0 = -28.4f, B16005Z1 = -36.4f, Seeger25Z = -26.9f;
inline constexpr float CrownWebZ0 = -46.9f, CrownWebZ1 = -50.9f, HubBaseZ0 = -57.2f, HubBaseZ1 = -60.2f;

// Clutch cover with its lever.
inline constexpr float CaseCoverFaceZ = -80.9f, CaseClutchFloorZ = -36.4f;
inline constexpr float CoverGasketT = 0.4f, CoverDepth = 31, CoverInnerDia = 124, CoverFlangeT = 5, CoverFlangeR = 78;
inline constexpr int CoverScrews = 6;
inline constexpr float CoverScrewR = 72, GrowerM6S = 1.6f;
inline constexpr float FungoDia = 14.5f, FungoLen = 16, LeverShaftDia = 12, MultiploM10Z1 = -110;

// Rear brake. Its Z run outwards along the wheel axle; `BrakeEngineZ` turns them into the engine's.
inline constexpr float DrumInnerDia = 125, ShoeW = 25, LiningT = 4;
inline constexpr float BrakePlateZ0 = 118, BrakePlateZ1 = 121, ShoeZ0 = 123, DrumOpenZ = 122, DrumWebZ0 = 150,
					   DrumWebZ1 = 154;
inline constexpr float BrakeZShift = -24, BrakeAxialDeg = -90;

// Room that the kick-start sector sweeps, about the layshaft.
inline constexpr float SectorOuterR = 57, SectorHalfDeg = 50, CaseSectorInnerR = 55.5f, CoverSectorInnerR = 55;

// Selector box.
inline constexpr Engine::Vec2 SelBoxXY{-75, -135};
inline constexpr float SelBoxZ0 = 36, SelBoxZ1 = 52, SelDetentStep = 10.4f;

/// A standard circlip; letters as in the norm.
struct Circlip {
	float s, d3, a, b, d5, grooveDia, grooveWidth;
};
inline constexpr Circlip DIN471_25{1.2f, 23.2f, 4.4f, 3, 2, 23.9f, 1.3f};         // on a 25 mm shaft
inline constexpr Circlip DIN471_34{1.5f, 31.5f, 5.4f, 3.8f, 2.5f, 32.3f, 1.6f};   // on a 34 mm shaft
inline constexpr Circlip DIN472_47{1.75f, 50.5f, 6.4f, 4.4f, 2.5f, 49.5f, 1.85f}; // in a 47 mm bore

// The four shafts, seen along the crankshaft.
inline constexpr Engine::Vec2 Crank{0, 0};
inline constexpr Engine::Vec2 Lay = EngineModule1Spec::Layshaft;
inline constexpr Engine::Vec2 Wheel = EngineModule1Spec::WheelAxle;
inline constexpr Engine::Vec2 KickAxis = Lay - Engine::Vec2{KickToLayshaft, 0};

} // namespace Torvella::EngineModule2Spec
