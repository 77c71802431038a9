#pragma once

#include "lettering.h"
#include "painting.h"

/// What things are made of and what happened to them. The game takes the gloss off the room, so shine is painted in.
namespace Torvella::Models::Brushes {

// For brushes of one's own

/// Clouds of about this size, 0..1 and mostly near 0.5.
float Clouds(Engine::Vec3 at, Engine::Vec3 sizeMm);
inline float Clouds(Engine::Vec3 at, float sizeMm) { return Clouds(at, Engine::Vec3(sizeMm)); }
/// 0 at `from`, 1 at `to`, soft between.
float Ramp(float value, float from, float to);
/// 1 at `middle`, fading over `width` to both sides.
float Peak(float value, float middle, float width);

// Materials. `wear`: 0 = new, 1 = thirty years in a workshop.

Brush Enamel(float wear);
Brush Polished(float wear); // bare metal
Brush Casting();
Brush Timber(float wear); // its grain runs along the longest side
Brush Cardboard();        // taped shut
Brush Fabric(float wear);
Brush Tread(Colour wall); // of a tyre drawn round the z axis

// Marks

/// Where hands go; the place is the shape's own.
Brush Smudge(Point3 at, Point3 reach, float strength, Colour dirt = {0.13f, 0.11f, 0.09f});
/// What ran down from the upper edge, about so far.
Brush Runs(Colour colour, float lengthMm, float share);
/// Where a drum or a door was knocked in.
Brush Dent(Point3 at, float radiusMm);

/// The length of a stripe that runs all over a shape, or round it, mm.
inline constexpr float Endless = 1900;
/// How a print lies on a shape; its origin is the shape's middle.
enum class Lying { OnFront, OnTop, Around };
/// Flat shapes and lettering, as seen from their front.
Brush Print(const Skin& flat, Colour ink, Lying lying = Lying::OnFront);
Brush Print(const Outline& shape, Colour ink, Lying lying = Lying::OnFront);
/// One line with its middle at `at`.
Brush Words(std::string_view text, Script script, double height, Vec2 at, Colour ink, Lying lying = Lying::OnFront);

} // namespace Torvella::Models::Brushes
