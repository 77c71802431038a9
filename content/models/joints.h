#pragma once

#include "outline.h"

/// Faces where two parts meet, drawn once for both and for the gasket between them. Millimetres in the engine's frame.
namespace Torvella::Models {

/// Crankcase halves, seen along the crank (x, y): the whole face with its chambers left out, without the bolt holes.
Outline CaseJoint();
/// What lies inside the face: crank chamber (with its neck to the cylinder) and gearbox.
Outline CrankRoom();
Outline GearRoom();

/// Crankcase and clutch cover (x, y). Towards the rear axle the wall is thin and close to the clutch, so that the axle
/// passes outside it.
Outline CoverJoint(); // without the screw holes
Outline CoverRoom();  // its inside
std::vector<Vec2> CoverScrews(); // M6

/// Crankcase and cylinder (x, z), with holes for the spigot, the transfers' feeds and the studs.
Outline CylinderJoint();

/// Exhaust flange on the cylinder, as (z, y − ExPortY): outer shape, without holes.
Outline ExhaustFlange();
/// Intake flange on the crankcase, as (along the face's tangent, z − IntakeZ): outer shape, without holes.
Outline IntakeFlange();

} // namespace Torvella::Models
