#pragma once

#include "engine/core/maths.h"

/// Measured dimensions of the crankcase, the cylinder and what moves in it. Millimetres unless a name says otherwise;
/// in names: Dia = diameter, Od and Id = outer and inner diameter, T = thickness, AF = across flats.
namespace Torvella::EngineModule1Spec {

// Crank train. Rod = distance between the rod's two eyes.
inline constexpr float Bore = 55, Stroke = 51, Rod = 97;
inline constexpr float PinDia = 15, PinLength = 46, PinInnerDia = 10; // gudgeon pin
inline constexpr float CageId = 15, CageOd = 19, CageWidth = 20;      // needle cage in the rod's small end
inline constexpr float NeedleLength = 13.8f, NeedleDia = 2;
inline constexpr int CageNeedles = 14;

// Heights and gaskets.
inline constexpr float DeckHeight = 63.84f;       // crank axis to the crankcase's cylinder face
inline constexpr float CompressionHeight = 31.5f; // gudgeon pin to the edge of the crown
inline constexpr float BaseGasket = 0.3f, CaseGasket = 0.4f;
inline constexpr float SquishTarget = 1.5f;

// Piston and rings.
inline constexpr float PistonDia = 54.95f, PistonHeight = 62, DomeHeight = 2.8f;
inline constexpr float RingHeight = 1.5f, RingRadial = 2.2f, RingGap = 0.25f;
inline constexpr float RingTopLand = 3, RingLand = 2.5f; // crown edge to the upper groove, and between the grooves
inline constexpr float RingPinAngleDeg = 18;             // locating pegs, from the pin axis towards the intake
inline constexpr float SkirtWindowW = 18, SkirtWindowH = 14, SkirtWindowCenter = 12;

// Ports: how long they are open, in crank degrees, and the exhaust's outlet.
inline constexpr float ExhaustDurationDeg = 160, TransferDurationDeg = 117;
inline constexpr float ExhaustWidth = 32, ExhaustOutletDia = 26.3f, ExhaustStudSpacing = 53.4f;

// Cylinder studs, M7; they stand in a square.
inline constexpr float StudLength = 138, StudSquare = 56, StudThreadCase = 18, StudThreadTop = 22;
inline constexpr float StudShankDia = 6.4f, StudEngage = 18;

// M7 nuts, flat washers and spring washers (Grower).
inline constexpr float NutAF = 11, NutHeight = 7, WasherId = 7.4f, WasherOd = 14, WasherT = 1.6f;
inline constexpr float GrowerId = 7.1f, GrowerWidth = 2.55f, GrowerS = 1.6f, GrowerFreeH = 3.8f;
inline constexpr float CaseBoltHeadK = 4.8f; // height of a case bolt's head

// Gudgeon-pin circlip, DIN 472 for a 15 mm bore.
inline constexpr float CirclipBore = 15, CirclipT = 1, CirclipFreeOd = 16.2f, CirclipGroove = 15.7f;
inline constexpr float CirclipGrooveW = 1.1f, CirclipB = 2, CirclipA = 3.7f, CirclipHole = 1.7f;

// Spark plug.
inline constexpr float PlugReach = 12.7f, PlugHex = 21, PlugHexHeight = 10.5f, PlugInsulator = 28, PlugGap = 0.7f;

// Head and the cowl around it.
inline constexpr float ChamberDia = 55.2f, SquishBandWidth = 7.5f, SquishBandAngleDeg = 14, DomeDepth = 11.5f;
inline constexpr int HeadFins = 6;
inline constexpr float HeadFinT = 2.5f, HeadFinPitch = 6.5f, ShroudGap = 12, ShroudWall = 2.5f;

// Crankcase and swing arm.
inline constexpr float CrankToLayshaft = 74.5f, LayshaftToWheel = 68, GearChamberDia = 124;
inline constexpr float SwingArmLength = 335, PivotTubeLength = 168, PivotTubeOd = 32, SilentBlockId = 14;
inline constexpr float CrankChamberR = 42.25f, CrankChamberHalfW = 19.25f;

// Axes and reference points seen along the crankshaft: x towards the carburettor, y along the cylinder.
inline constexpr Engine::Vec2 Layshaft{-22.750816f, -70.94118f};
inline constexpr Engine::Vec2 WheelAxle = Layshaft + Engine::Vec2{13.5972805f, -66.62668f};
inline constexpr Engine::Vec2 SilentBlock = WheelAxle + Engine::Vec2{107.7822f, 317.18762f}; // swing-arm pivot
inline constexpr Engine::Vec2 SwingArmRoot{62, 10}, ShockEye{66, -150};

} // namespace Torvella::EngineModule1Spec
