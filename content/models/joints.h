#pragma once

#include "outline.h"

/// Faces where two parts meet, drawn once for both and for the gasket between them. Millimetres in the engine's frame.
namespace Torvella::Models {

/// Crankcase halves, seen along the crank (x, y): the whole face with its chambers left out, without the bolt holes.
Outline CaseJoint();
Outline CaseShape(); // the same with its chambers filled
/// What lies inside the face: crank chamber (with its neck to the cylinder) and gearbox.
Outline CrankRoom();
Outline GearRoom();

/// Crankcase and clutch cover (x, y). Towards the rear axle the wall is thin and close to the clutch, so that the axle
/// passes outside it.
Outline CoverJoint();            // without the screw holes
Outline CoverRoom();             // its inside
Outline CoverRim();              // its outside, without the screws' lugs
std::vector<Vec2> CoverScrews(); // M6

/// Crankcase and cylinder (x, z), with holes for the spigot, the transfers' feeds and the studs.
Outline CylinderJoint();
Outline CylinderFoot();  // without the holes
Outline TransferFeeds(); // ducts that rise from the crankcase beside the spigot

/// The head's highest fins end here; the cowl keeps its distance from them.
constexpr float HeadTopY = 193;

/// Exhaust flange on the cylinder, as (z, y − ExPortY): outer shape, without holes.
Outline ExhaustFlange();
/// Intake flange on the crankcase, as (along the face's tangent, z − IntakeZ): outer shape, without holes.
Outline IntakeFlange();

/// Fan housing: the crankcase's flywheel half stands around the flywheel, at most up to z CoverRimZ, where the fan cowl
/// closes it (x, y). It grows towards its outlet above, which leads into the cylinder's cowl. The cowl's screws, M5,
/// stand at CoverScrewDeg on CoverScrewR.
Outline FanHousing(); // outer edge, without the screws' holes
Outline FanRoom();    // its inside

/// Low-tension box on the crankcase's flywheel half, its foot at z BtBoxZ0 (x, y), and its screw, M4, 9 mm deep.
Outline BoxFoot();
Vec2 BoxScrew();
/// From under the flywheel to that box runs the stator's cable: nothing else is there from z 46 up (x, y).
Outline CableChannel();

/// Bracket of the ignition coil: two M6, 14 mm deep, in the clutch half's rib to the shock absorber, which has a flat
/// face towards the clutch here (x, y).
std::vector<Vec2> CoilScrews();
constexpr float CoilSeatZ = -30;

/// Flywheel side, behind the gears from z 25 to 54: what the kick start's sector and return spring need free inside the
/// crankcase, and the selector's rod on its way out (x, y). The selector's box stands outside on its foot; above z 56
/// its rocker reaches over to the rod.
Outline KickRoom();
/// The crankcase's arm beside the rear axle, which carries the brake plate at its end (x, y), and the plate's screws,
/// M6.
Outline BrakeFoot();
std::vector<Vec2> BrakeFootScrews();

/// Clutch plates lying flat, as (x, own z): the stock ones and the racing ones share basket and hub.
Outline CorkPlate();
Outline SteelPlate();
constexpr int ClutchBellSlots = 8, ClutchHubSplines = 12; // one slot and one spline point along x
Outline ClutchSplines(float clearanceMm);                 // the hub's

} // namespace Torvella::Models
