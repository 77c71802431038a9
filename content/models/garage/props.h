#pragma once

#include "room.h"

/// What people put down on shelves and worktops. Each stands on its group's origin, its front towards +z.
namespace Torvella::Models {

// clang-format off
inline constexpr Colour
	Chrome{0.84f, 0.87f, 0.92f}, Forged{0.50f, 0.51f, 0.54f}, Soot{0.20f, 0.20f, 0.21f},    Pale{0.82f, 0.79f, 0.70f},
	Kraft{0.67f, 0.56f, 0.42f},  Ash{0.68f, 0.55f, 0.39f},    Signal{0.57f, 0.20f, 0.15f},  Mustard{0.72f, 0.58f, 0.28f},
	Sky{0.47f, 0.58f, 0.64f};
// clang-format on

/// A bow handle between two places of a front.
void AddPull(const Group& on, Point3 from, Point3 to);

// Stores

void AddTin(const Group& tin, double radius, double height, Colour colour); // round; paint has run down it
void AddOilTin(const Group& tin, Colour colour, double size = 1);           // five litres, flat, with a handle
void AddSprayCan(const Group& can, Colour colour);
void AddCarton(const Group& carton, Point3 size, const char* word = "", Colour colour = Kraft);
void AddBin(const Group& bin, Colour colour); // for small parts, open above its front
void AddToolbox(const Group& box, Colour colour);
void AddBooks(const Group& row); // they lean towards +x

void AddOilDrum(const Group& drum, double radius, double height, Colour colour);   // with a hand pump
void AddWasteDrum(const Group& drum, double radius, double height, Colour colour); // with a funnel

// Spares

/// Upright, round its group's origin. `wall`: of its tyre.
void AddWheel(const Group& wheel, Colour rim, Colour wall);
void AddTyre(const Group& tyre, Vec3 degrees, Colour wall = Soot); // the same, bare, and turned from upright
void AddCowl(const Group& cowl, Colour colour);
void AddHandlebar(const Group& bar, Colour colour); // with its headlamp

} // namespace Torvella::Models
