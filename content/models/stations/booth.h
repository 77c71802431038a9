#pragma once

#include "hardware.h"

/// The paint booth, open towards −z. All that is flat in it and on it, with the light of its lamps and the shadows of
/// what hangs there, is one picture on `Lining`; here is what the shapes and that picture must agree on.
namespace Torvella::Models::Stations::Booth {

inline constexpr float HalfWidth = 1500, HalfDepth = 1400, Height = 2400;
inline constexpr float ToFace = 27;     // from a wall's middle to its face
inline constexpr float FloorLevel = 56; // high enough for a pit above the game's own floor plate

// clang-format off
inline constexpr Colour
	Fresh{0.02f, 0.38f, 0.32f},  Mint{0.30f, 0.54f, 0.46f},  Sky{0.30f, 0.42f, 0.55f}, Oxide{0.47f, 0.30f, 0.22f},
	Primer{0.60f, 0.61f, 0.60f}, Kraft{0.55f, 0.47f, 0.35f}, Posts = MachineBlue * 0.85f;
// clang-format on

// On the floor, as (x, z).
inline constexpr Vec2 TrestleAt{70, 260}, PitSize{2100, 340}, TableAt{-1230, 60}, TableSize{420, 900},
	PostAt{1100, 900};
inline constexpr Vec2 TrestleFeet[] = {{-430, -290}, {430, -290}, {-430, 290}, {430, 290}}; // from its middle
inline constexpr Vec2 RimAt{-960, 830};

// On a side wall, as seen from within.
inline constexpr Vec2 LampsAt[] = {{-640, 1930}, {500, 1930}}, LampSize{720, 110};
inline constexpr Vec2 ShelfAt{0, 1290}, ShelfSize{700, 130}, MaskAt{610, 1390}; // that at −x; the shelf's length, depth
inline constexpr Vec2 RollAt{0, 1440};                                          // that at +x
inline constexpr float RollLength = 760;

// clang-format off
/// The pieces of the picture. Walls count from the middle of their foot, all others from their middle.
enum class Tile {
	Floor, MixingWall, PaperWall, FilterWall, Outside, Ceiling, Post, NoSmoking, Gauge, MaskingPaper, Lintel, Fascia,
	Count
};
// clang-format on

/// The whole tile over a bent sheet, as in `AddWoven`.
void PrintOver(Item& item, Tile tile, int columns, int rows, const std::function<Point3(double u, double v)>& at);
/// The tile or a part of it, flat on a side with its origin at `at`.
void Print(const Side& side, Tile tile, Vec2 at = Vec2(0), double off = 0);
void Print(const Side& side, Tile tile, const Outline& part, Vec2 at = Vec2(0), double off = 0);

/// A fitting whose shapes cast the booth's shadows.
Item& NewPiece(std::string_view host, Point3 origin = Point3(0));
/// What the lamps and the pale walls give to a place, with all shadows; about 1 in the open.
float LightAt(Vec3 point, Vec3 normal);
/// Paint on whatever is aged within `radius` of a line; it thins out to droplets over `soft` mm.
void AddStain(Point3 from, Point3 to, float radius, Colour colour, float soft = 1, float cover = 1);
/// Puts those stains and the lamps' shadows on an aged fitting.
void Finish(Look& look, const Spot& spot);

void AddCowl(Item& booth);
/// White, over all of the cowl: the game shows in it what the player thinks of painting.
void AddTrialCoat(Item& aboveTrim, Item& belowTrim);
void AddTrestle(Item& props);
void AddRim(Item& props);
void AddMixingTable(Item& props);
void AddSprayGun(Item& booth); // a fitting of its own, but for the hoses and the dial
void AddPaintShelf(const Side& wall);
void AddMask(const Side& wall);
void AddPaperRoll(const Side& wall);

} // namespace Torvella::Models::Stations::Booth
