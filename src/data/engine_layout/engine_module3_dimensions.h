#pragma once

#include "data/engine_layout/engine_module2_dimensions.h"

/// Measured dimensions of ignition, intake, electrics and exhaust. Millimetres unless a name says otherwise. In names:
/// Dia, Od, Id = diameters, R = radius, T = thickness, L, W, H = length, width, height, Deg = degrees from the cylinder
/// axis towards the carburettor.
namespace Torvella::EngineModule3Spec {

// Exhaust flange on the cylinder, and where the silencer's body runs.
inline constexpr float ExFaceX = -62, ExGasketT = 1.5f, ExPlateT = 6, ExStudHoleDepth = 12, ExStudLen = 30;
inline constexpr float ExNutAF = 13, ExNutH = 6.8f, ExWasherId = 8.4f, ExWasherOd = 16, ExWasherT = 1.6f;
inline constexpr float ExUnderCaseX = -115, ExBodyZ = 25, ExBodyX = -135;

// Stock exhaust, "Siluro".
inline constexpr float SilCollOd = 32, SilCollId = 29, SilBendR = 58; // header
inline constexpr float SilBodyDia = 96, SilBodyLen = 460, SilFrontCone = 80, SilCylLen = 310, SilRearEnd = 70;
inline constexpr float SilTailOd = 20, SilTailId = 18, SilTailLen = 30;

// Expansion chamber "Proma": header, cone, belly, counter-cone, stinger, silencer.
inline constexpr float PromaCollIn = 28, PromaCollOut = 32, PromaCone = 240, PromaBelly = 88, PromaBellyLen = 95;
inline constexpr float PromaCounter = 140, PromaStingerDia = 18, PromaStingerLen = 65, PromaSilLen = 160,
					   PromaSilDia = 50;

// Expansion chamber "Quattroni".
inline constexpr float QuaCollIn = 34, QuaCollOut = 38, QuaCollLen = 190, QuaCollB = 40, QuaCone = 280, QuaBelly = 118;
inline constexpr float QuaBellyLen = 110, QuaCounter = 160, QuaStingerDia = 22, QuaStingerLen = 80, QuaSilDia = 60;
inline constexpr float QuaSilLen = 240, StingerWall = 1.5f;

// Strap that carries the exhaust, and the swing arm's through bolt (M10) that it hangs on.
inline constexpr float StrapW = 25, StrapT = 4, StrapEyeR = 14;
inline constexpr float PivotBoltD = 10, PivotHeadAF = 16, PivotHeadK = 6.4f, PivotNutH = 8.4f;
inline constexpr float PivotWasherId = 10.5f, PivotWasherOd = 20, PivotWasherT = 2;

// Racing clutch: four cork plates and three of steel in the place of three and two.
inline constexpr int RacingCorkPlates = 4, RacingSteelPlates = 3;
inline constexpr float RacingCorkT = 2.5f, RacingSteelT = 1;

// Stator.
inline constexpr float StatorSeatZ = 56.5f, StatorPlateT = 4.5f, StatorOd = 128, StatorHole = 42;
inline constexpr float StatorScrewR = 47.5f, StatorSlotLen = 14, StatorScrewDeg[] = {0, 120, 240};
inline constexpr float CoilRingDia = 113, CoilPackH = 24, PoleDeg0 = 45, PickupDeg = -45, PickupR = 56.5f;
inline constexpr int HtPole = 2; // the pole that carries the high-tension coil

// Flywheel.
inline constexpr float FlyRimZ = 59.5f, FlyHeight = 54, FlyOd = 156, FlyHubLen = 34, FlyHubOd = 36, FlyWebT = 4;
inline constexpr int MagnetCount = 6, FinCount = 22;
inline constexpr float MagnetBore = 116, MagnetArcDeg = 46, MagnetT = 6.5f, MagnetH = 26, MagnetZ0 = 61.5f;
inline constexpr float FinH = 13.5f, FinT = 2.2f, WindowL = 24, WindowW = 14, WindowR = 38, WindowDeg = 0;
inline constexpr float FlyMassKg = 2.85f, FlyRacingMassKg = 1.6f;
inline constexpr float GrowerM10D1 = 10.2f, GrowerM10D2 = 18.1f, GrowerM10S = 2.2f; // spring washer under its nut

// Fan cowl.
inline constexpr float CoverRimZ = 80, CoverDepth = 36, CoverOd = 174, GrilleDia = 92, CoverWall = 1.5f;
inline constexpr float CoverScrewR = 83, CoverScrewDeg[] = {60, 125, 255, 300};

// Intake: its face on the crankcase, then the S-shaped manifold (Man): straight, bend, straight, bend, rest.
inline constexpr float IntakeR = 64, IntakeDeg = 145, IntakeZ = 12, IntakeTiltDeg = 38, IntakeStudSpacing = 42;
inline constexpr float IntakeDuct = 19, IntakeRaise = 0, GasketT = 0.5f, StudM6Len = 32;
inline constexpr float ManFlangeT = 8, ManId = 19, ManOd = 23, ManLength = 165;
inline constexpr float ManStraight1 = 15, ManBend1 = -45, ManStraight2 = 70, ManBend2 = 25,
					   ManBendR = 30; // bends: degrees

// Carburettor. Jets by their stamped number, hundredths of a millimetre.
inline constexpr float BocchOd = 25, BocchLen = 25, ClampDia = 37; // spigot and clamp
inline constexpr float CarbH = 118, CarbL = 74, BowlDia = 54, BowlH = 28, FilterInlet = 52;
inline constexpr int JetMain = 76, JetIdle = 45, JetStarter = 60;

// Low-tension box, high-tension coil, its lead and the plug cap.
inline constexpr float BtBoxL = 48, BtBoxW = 32, BtBoxH = 22, BtBoxR = 95, BtBoxDeg = 165, BtBoxZ0 = 37;
inline constexpr float HtCoilL = 62, HtCoilW = 44, HtCoilH = 34, HtCableDia = 7, HtCableLen = 430, CapDia = 22,
					   CapH = 48;

} // namespace Torvella::EngineModule3Spec
