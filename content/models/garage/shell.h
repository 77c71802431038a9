#pragma once

#include "room.h"
#include "surfaces.h"

/// The building: its parts, each with the looks that it wears. Every node's name begins with one of "G_pavimento",
/// "G_muro_" and "G_soffitto": when the room is done up later, these go together.
namespace Torvella::Models {

inline constexpr const char* Structure = "G_muro_struttura";    // all that stands out of walls and ceiling
inline constexpr Area Plan{-RoomX, RoomBack, RoomX, RoomFront}; // of the room
inline constexpr double Beams[] = {-5100, -1700, 1700, 5100};   // x

/// For a surface whose picture is not a tile: `place` tells where on it a point of the skin lies, mm. Such a skin is
/// not divided later.
void AddMapped(const Group& group, Surface surface, Skin skin, const std::function<Point2(Point3)>& place);
/// A level surface that is seen from below.
Skin Overhead(const Area& area, double height, const std::vector<Area>& holes = {}, double cell = 20000);
/// A part of a wall, standing out of it from … to.
Skin Plate(const Area& area, double from, double to, double edge);

// floor.cpp
void AddFloor();
Look Concrete(Grid grid);
Look FloorPaint(Grid grid);

// masonry.cpp
inline constexpr double PierWidth = 460;
inline constexpr int PierKinds = 3; // side by side in their picture
Look Piers(Grid grid);
Look Plaster(Grid grid);
Look BackMasonry(Grid grid);
Look LeftMasonry(Grid grid);
Look RightMasonry(Grid grid);
Look FrontMasonry(Grid grid);

// windows.cpp
enum class Glass {
	Dusty,
	Grimy,
	Streaked,
	Cracked,
	Frosted,
	Ribbed,
	Wired,
	Leafy,
	Smoky,
	Tarnished,
	Milky,
	Silted,
	Count
};
/// `at` places the pane's corners, across and up from 0 to 1. Two with different numbers look a little different.
void AddPane(const Group& group, Glass glass, int number, const std::function<Point3(double, double)>& at);
void AddWindows();
Look Panes(Grid grid);

// gate.cpp
void AddDoors();
Look GateSteel(Grid grid);

// roof.cpp
void AddCeiling();
Look CeilingTiles(Grid grid);
Look Rafters(Grid grid);

// yard.cpp
inline constexpr float YardLight = 2; // what white stands for in its picture
void AddYard();
Look Yard(Grid grid);

} // namespace Torvella::Models
