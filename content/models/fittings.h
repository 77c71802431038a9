#pragma once

#include "solid.h"

/// What every module needs: threads, hexagons, springs, gears, bearings, rings. Lengths in mm, along the part's own y
/// unless an axis is given.
namespace Torvella::Models {

// Threads and heads

/// A threaded rod, right-handed, whose thread runs out at both ends: into a chamfer, or into the shank when it begins a
/// little inside that. Set it beside its bolt (`With`), don't join it. It is as round as its `vertices` allow (0 =
/// 250 to 300, more from M10 up), and a very long one is drawn coarser than it is.
Solid Thread(float diameter, float pitch, float from, float to, Along axis = Along::Y, int vertices = 0);
/// The threads in a hole of that diameter or a little more, which must be there already; set beside the nut. Their ends
/// dive into the hole's wall.
Solid InnerThread(float diameter, float pitch, float from, float to, Along axis = Along::Y);
/// A hexagon whose corners are chamfered at the ends, as on nuts and bolt heads.
Solid HexBody(float acrossFlats, float from, float to, bool chamferFrom = true, bool chamferTo = true,
			  Along axis = Along::Y);
/// A whole nut, from 0 upwards.
Solid Nut(float acrossFlats, float height, float threadDiameter, float pitch);
/// A spring washer: a ring cut open, its ends apart by `lift`. From 0 upwards.
Solid SpringWasher(float innerDiameter, float width, float thickness, float lift);

// Springs

struct Coil {
	float wire, diameter, length; // of the middle of the wire; over all
	float turns;                  // the two that lie flat included
	float endDiameter = 0;        // 0 = the same: conical springs grow narrower
	bool flatEnds = true;         // the last turns lie on one another and are ground flat
};
Solid CoilSpring(const Coil& coil); // from 0 upwards

// Gears

/// An involute gear seen from its end, a tooth pointing along the first axis. Cut its bore and extrude it.
struct Gear {
	int teeth;
	float module;       // in the plane of rotation: helical gears have the normal one / cos(helix angle)
	float shift = 0;    // profile shift, in modules
	float thinning = 0; // mm of arc taken from each tooth, for the backlash
	float pressureDeg = 20;
	float PitchDiameter() const { return module * float(teeth); }
	float TipDiameter() const { return module * (float(teeth) + 2 + 2 * shift); }
	float RootDiameter() const { return module * (float(teeth) - 2.5f + 2 * shift); }
};
Outline Teeth(const Gear& gear);
/// A shaft's or hub's serrations: `count` straight ridges between two diameters.
Outline Serrated(float outerDiameter, float rootDiameter, int count);

// Rings and bearings, from 0 upwards

/// Circlips with their eyes for the pliers, lying flat. `diameter` is that of the open side: inner for shafts, outer
/// for bores; b is the width opposite the gap, a that of the eyes.
Outline ShaftCirclip(float innerDiameter, float b, float a, float holeDiameter);
Outline BoreCirclip(float outerDiameter, float b, float a, float holeDiameter);
Solid ORing(float innerDiameter, float cord); // its middle at height 0
Solid BallBearing(float innerDiameter, float outerDiameter, float width, int balls, float ballDiameter);
/// Rollers between two diameters in a cage, without rings.
Solid RollerCage(float innerDiameter, float outerDiameter, float width, int rollers, float rollerDiameter,
				 float rollerLength);
/// A shaft seal: metal case, rubber lip, its garter spring.
Solid ShaftSeal(float innerDiameter, float outerDiameter, float width);

} // namespace Torvella::Models
