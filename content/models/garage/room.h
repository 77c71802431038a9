#pragma once

#include "painting.h"

/// The plan of the room: its walls, windows, lamps and paints. The shapes and the light are both made from it.
namespace Torvella::Models {

using Engine::Vec3;

/// The item of that name, made when it is first asked for. Every item costs a draw call for each of its surfaces, so
/// what stands together shares one.
Item& Shared(std::string_view name);

/// Things drawn round their own middle, each put to its place in the room.
struct Group {
	Item& item;
	Point3 at;
	double degrees = 0; // about y
	Skin Put(Skin skin) const { return Placed(std::move(skin), at, {0, float(degrees), 0}); }
	void Add(Surface surface, Skin skin, Colour tint = {1, 1, 1}) const {
		item.Add(surface, Put(std::move(skin)), tint);
	}
	void Paint(const Brush& brush, const Skin& skin, Colour tint) const {
		AddPainted(item, brush, skin, Put(skin), tint);
	}
	/// Another one that stands at a place of this one.
	Group Within(Point3 own, double turned = 0) const {
		return {item, at + glm::dquat(Engine::Euler(0, float(degrees), 0)) * own, degrees + turned};
	}
};

/// A wall seen from inside the room, in its own measures: x along it, y up, z towards the room.
struct Wall {
	Point3 corner;
	float degrees; // about y
	double length;

	Point3 At(Point3 own) const;
	Group Of(std::string_view item) const { return {Shared(item), corner, degrees}; }
};
inline constexpr Wall BackWall{{-RoomX, 0, RoomBack}, 0, 2 * RoomX},
	LeftWall{{-RoomX, 0, RoomFront}, 90, RoomFront - RoomBack},
	RightWall{{RoomX, 0, RoomBack}, -90, RoomFront - RoomBack}, FrontWall{{RoomX, 0, RoomFront}, 180, 2 * RoomX};

/// A part of a wall. On floor and ceiling left and right are x, bottom and top are z.
struct Area {
	double left, bottom, right, top;
	bool Holds(double x, double y) const { return x > left && x < right && y > bottom && y < top; }
	Area Grown(double mm) const { return {left - mm, bottom - mm, right + mm, top + mm}; }
};

// Paints

// clang-format off
inline constexpr Colour
	Lime{1.00f, 0.99f, 0.97f},   Dado{0.60f, 0.71f, 0.78f},  DadoLine{0.56f, 0.27f, 0.21f},
	Petrol{0.38f, 0.51f, 0.58f}, Ivory{0.88f, 0.84f, 0.73f}, Oxide{0.62f, 0.25f, 0.18f};
// clang-format on

/// Walls are enamelled to the height of a shoulder and limewashed above, with a line between.
struct Band {
	double bottom, top;
	Colour paint;
};
inline constexpr Band Bands[] = {{0, 1230, Dado}, {1230, 1275, DadoLine}, {1275, RoomHeight, Lime}};

/// The floor is painted or tiled where the work is done.
struct Bay {
	Area area;
	Colour paint;
	bool tiled = false;
};
inline constexpr Bay Bays[] = {{{-1250, -1500, 1400, 2200}, {0.70f, 0.56f, 0.53f}},
							   {{-1470, RoomBack, 4870, -2000}, {0.76f, 0.71f, 0.70f}, true},
							   {{-3500, -1500, -1750, 1500}, {0.80f, 0.68f, 0.65f}}};

/// Where the floor's slabs meet, and the side of a tile: a whole number of the veil's pixels.
inline constexpr float SlabJointsX[] = {-5100, -1620, 1700, 5100}, SlabJointsZ[] = {-1750, 2600}, FloorTile = 336;

inline constexpr Point2 Drain{2650, 2050};

// Where light comes from

/// Afternoon: it comes in through the left wall and the roof.
inline const Vec3 ToSun = glm::normalize(Vec3(-0.56f, 0.68f, -0.47f));

struct Window {
	const Wall* wall;
	Area hole;
	int columns, rows;
};
// clang-format off
inline constexpr Window Windows[] = {
	{&LeftWall,  {800,  1400, 3000, 3050}, 4, 3},
	{&LeftWall,  {3900, 1400, 6100, 3050}, 4, 3},
	{&LeftWall,  {7000, 1400, 9200, 3050}, 4, 3},
	{&BackWall,  {5500, 1400, 8000, 2450}, 5, 2},
	{&RightWall, {800,  1700, 3000, 3050}, 4, 2},
	{&RightWall, {3900, 1700, 6100, 3050}, 4, 2},
	{&FrontWall, {5400, 950,  8100, 3050}, 4, 3}, // the gate's glazed part
};
// clang-format on
inline constexpr const Window& Gate = Windows[std::size(Windows) - 1];

/// The first two are what the engine on its stand mirrors.
inline constexpr Area Skylights[] = {
	{-1300, -3690, 1300, -1310}, {2100, -2440, 4700, -1310}, {-1300, 1310, 1300, 3690}};

/// The game hangs a light 0.2 m below each of them, and no more than eight.
struct Neon {
	Point3 at;
	bool along;     // the room, below a beam
	float strength; // of the light that is baked, at 1 m
};
inline constexpr Neon Neons[] = {{{3400, 2650, -3950}, false, 0.8f}, {{1700, 3050, -1900}, true, 0.1f},
								 {{1700, 3050, 3500}, true, 0.35f},  {{-1700, 3050, -1900}, true, 0.6f},
								 {{-1700, 3050, 1900}, true, 0.7f},  {{-5100, 3050, -1900}, true, 0.5f},
								 {{5100, 3050, -1900}, true, 0.5f},  {{5100, 3050, 1900}, true, 0.25f}};

/// Bulbs in enamelled shades. The game's spot hangs 0.9 m to the right of the first.
struct Pendant {
	Point3 at;
	float strength; // at 1 m
};
inline constexpr Pendant Pendants[] = {
	{{-900, 2700, 0}, 0},     {{0, 2700, 0}, 10},          {{1250, 2600, 1200}, 1.5f},  {{1950, 2600, -2750}, 8},
	{{4150, 2450, -3900}, 7}, {{4150, 2550, -2350}, 1.2f}, {{-300, 2750, -3500}, 2.8f}, {{-3350, 2600, 500}, 4}};

// Shapes

/// A flat surface with holes, cut into cells of about this size. `at` places a point of it in the room.
Skin Net(const Area& area, const std::function<Point3(double, double)>& at, const std::vector<Area>& holes = {},
		 double cell = 1500);
/// A long box with rounded edges and open ends, with enough points along it to carry soft light.
Skin Beam(Point3 min, Point3 max, int axis, double edge, double cell = 450);
/// A cloth as a grid; `at` tells where each point is, across and along from 0 to 1.
Skin Cloth(int across, int along, const std::function<Point3(double, double)>& at);
/// A scooter's tyre, lying on `at`.
Skin Tyre(Point3 at, Point3 axis);

} // namespace Torvella::Models
