#pragma once

#include "shade.h"
#include "shapes.h"

/// The fittings that make real machines of the plain boxes and cylinders that the game builds at its work stations.
/// Each is drawn in mm, in the frame of the node that it is hung on. The camera first sees them from +z: their front.
namespace Torvella::Models::Stations {

/// What they are made of: few materials, all of them pale, so that a tint gives the colour.
inline constexpr Surface Enamel = Surface::Sheet, Metal = Surface::Steel, Matt = Surface::Rubber;
inline constexpr Surface Gloss = Surface::WindowGlass; // fresh paint
inline constexpr Surface Glow = Surface::Tube;         // lamps and lit dials
inline constexpr Surface Film = Surface::Veil;         // shadows and stains; as dark as its points are `open`
inline constexpr Surface Lining = Surface::Plaster;    // all that is flat in the paint booth, in the light of its lamps
// These differ from enamel only on a fitting that is aged (ageing.h).
inline constexpr Surface Casting = Surface::CastIron; // painted, and rough under its paint
inline constexpr Surface Wood = Surface::Wood, Plastic = Surface::Plastic;
inline constexpr Surface Print = Surface::FloorPaint; // on what lies just behind it; costs no triangles

// clang-format off
inline constexpr Colour
	MachineGreen{0.44f, 0.50f, 0.45f}, Oxide{0.46f, 0.20f, 0.14f}, Mustard{0.66f, 0.51f, 0.20f},
	Parchment{0.76f, 0.72f, 0.60f},    Blued{0.40f, 0.41f, 0.44f},
	MachineBlue{0.38f, 0.47f, 0.54f}, ToolRed{0.62f, 0.19f, 0.14f}, Yellow{0.88f, 0.68f, 0.16f},
	Ivory{0.90f, 0.87f, 0.78f},       Graphite{0.22f, 0.23f, 0.25f}, Coal{0.11f, 0.11f, 0.12f},
	Bright{0.95f, 0.95f, 0.96f},      Dull{0.66f, 0.67f, 0.69f},     Copper{0.85f, 0.55f, 0.36f};
// clang-format on

/// A fitting for the game's node of this name; `origin` is where that node stands in the frame that is drawn in.
Item& NewFitting(std::string_view host, Point3 origin = Point3(0));

void AddDyno();        // console, cooling fan, roller
void AddBenchTools();  // vice, fuel can, feeler gauge
void AddPorting();     // the cabinet with the rotary tool
void AddEngineStand(); // base, column, head, the arm that holds the engine
void AddTrolley();     // its pieces: how wide it is only the game knows
void AddJig();
void AddWelder(Item& jig);
void AddBooth();

inline constexpr float GoldenTurn = 137.508f; // degrees; spreads rays evenly

bool IsSolid(const Item::Coat& coat);
/// Each fitting has a frame of its own, so only its own pieces hide anything of it.
Engine::TriangleTree SolidOf(const Item& item);
/// Takes away the triangles that are hidden by what is solid or face the floor, unless the fitting turns.
void DropUnseen(Item& item, const Engine::TriangleTree& solid, bool turns);

/// In the order of `Surface`; null for those that no fitting wears.
std::vector<Engine::MaterialPtr> Materials();
/// The picture on `Lining`: the booth's walls, floor and labels side by side.
Engine::TexturePtr BoothLining();

} // namespace Torvella::Models::Stations
