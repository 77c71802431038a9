#pragma once

#include <filesystem>

#include "simulation/dismantling.h"
#include "skin.h"
#include "solid.h"

/// The scooter is drawn in mm in its own frame: x to the right, y up, z forward, the origin on the ground under the
/// rear axle. Every file adds a group of its nodes; make_scooter.cpp puts them together and writes the model.
namespace Torvella::Models {

/// What a surface is made of; colours and names stand in make_scooter.cpp, in the same order.
enum class Look {
	Paint,
	Chrome,
	Aluminium,
	CastAlu,
	Steel,
	Iron,
	Rubber,
	Tyre,
	Vinyl,
	Piping,
	Plastic,
	Cable,
	Glass,
	RedGlass,
	AmberGlass,
	Dial,
	White,
	Brass,
	Gasket,
	Count
};

/// One named node of the model with all that is drawn on it.
struct Item {
	std::string name, parent; // parent empty = the root
	Point3 origin{0};         // mm, in the scooter's frame, as are all its points
	struct Coat {
		Look look;
		Skin skin;
		std::vector<float> open; // by point: how much light reaches it, 0..1
	};
	std::vector<Coat> coats;
	Engine::Quat turn{1, 0, 0, 0}; // of its own axes; what is nested in it keeps the scooter's

	Item& Add(Look look, Skin skin);
	Item& Add(Look look, const Solid& solid, float bevelMm);
};

/// All nodes so far. A parent must be there before its children.
std::vector<Item>& Items();
Item& NewItem(std::string name, std::string parent = "", Point3 origin = Point3(0));

// The groups, in the order in which they are made.
void AddBody();
void AddTrim();
void AddHandlebar();
void AddSeat();
void AddFront();
void AddEngine(const std::filesystem::path& parts); // the folder of the engine's part models
void AddWheels();
void AddDetails();
DManifest AddFastenings();

void Darken(std::vector<Item>& items); // corners and what lies under something
std::string BodyProbe();               // where the body is, for parts that the game adds

// Measures and shapes that several groups share, mm.

inline constexpr double WheelRadius = 203.2, Wheelbase = 1180;
/// A point on the steering axis at a height, moved forwards from it.
inline Point3 OnColumn(double y, double forward = 0) { return {0, y, 1020 + (720 - y) * 0.3446 + forward}; }
/// 0 before, 1 after, without a kink in its curvature.
double Ease(double from, double to, double x);

/// Where something as wide as `size` that comes from outside, from 60 mm away, meets the item: holes are bridged.
Point3 Touch(const Item& item, Point3 at, Point3 towards, double size);
/// A spring's wire round the line between two points.
std::vector<Point3> Coil(Point3 from, Point3 to, double radius, double turns);

/// The frame's outer skin without its openings: doors, strips and letters lie on it.
const Form& BodySkin();
/// What is cut out of it under a side door.
Form DoorOpening(bool right);
/// The floor and the leg shield, one sheet.
const Sheet& FloorAndShield();

} // namespace Torvella::Models
