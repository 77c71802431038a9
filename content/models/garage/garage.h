#pragma once

#include "item.h"

/// The workshop's room with all that stands in it, drawn in mm: x to the right, y up, z forward, the origin on the
/// floor below the middle of the lift. Every file adds a group of its nodes; make_garage.cpp puts them together.
namespace Torvella::Models {

/// What a surface is made of. One material serves many colours: `Item::Add` takes a tint. surfaces.cpp makes their
/// textures and looks.
enum class Surface {
	Concrete,    // the floor: worn, with stains and joints
	Brick,       // the piers, in their whole height
	Plaster,     // white, takes the tint; masonry like the bricks, see `IsMasonry`
	Sheet,       // painted steel: white, so that the tint is its colour
	Steel,       // bare, brushed by use
	CastIron,    // rough, dark
	Wood,        // boards and handles
	WornWood,    // the bench's top: cuts, oil, burns
	Rubber,      // tyres, mats, hoses
	Plastic,     // canisters, boxes: white, takes the tint
	Paper,       // calendar, notes, cartons: white, takes the tint
	WindowGlass, // panes: dirty, frosted or wired; glowing
	Tube,        // neon and skylights, glowing white
	Bulb,        // glowing warm
	Reflector,   // behind tubes, glowing faintly: the game's lamps hang so near that any paint would be blinding
	FloorPaint,  // white, takes the tint; chipped down to the concrete
	Veil,        // a thin layer that carries light, shadow and dirt
	Dust,        // in the sun; unseen until the game gives it its material
	BackWall,    // each wall has one picture, with its paints and its scars
	LeftWall,
	RightWall,
	FrontWall,
	Ceiling,
	Rafters, // timber joists and concrete beams
	Gate,    // old enamel on steel, by the height above the floor
	Yard,    // what is outside, glowing
	Painted, // every thing with a coat of its own, see painting.h
	Count
};

// The room. The camera of most stations looks towards −z, where the back wall is.
inline constexpr double RoomX = 6750, RoomBack = -5000, RoomFront = 5000, RoomHeight = 3800;

// What stands on the floor by itself and where, without what the game adds: leave its places free (README.md).
inline constexpr Point3 LiftTop{0, 120, 0}, BenchTop{3400, 910, -4550};

// The groups, in the order in which they are made.
void AddShell();      // floor, walls, ceiling, beams, windows, doors
void AddLamps();      // and the pipes and wires on the walls
void AddLift();       // the platform the scooter stands on
void AddBench();      // bench and what lies on it, the wall of tools behind it
void AddFurnishing(); // shelves, tyres, canisters, compressor, calendar, radio …
void AddCabinets();   // the large things along the walls: sideboard, lockers, drums, machine tools

// What every item gets at the end.
void Divide(Item& item);                           // large faces into pieces, for the light; away with those never seen
bool IsUnseen(Point3 middle, Engine::Vec3 normal); // turned to the floor or a wall, so near that nobody gets between
void Wrap(Item& item);                             // texture coordinates
// Last, since they take no light and cast no shadow:
void AddSunbeams();
void AddBenchBack();
bool IsVeiled(const Item& item); // floor, walls and ceiling: a picture carries their light, not their points

} // namespace Torvella::Models
