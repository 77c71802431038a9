#pragma once

#include "field.h"
#include "scooter.h"

/// Drawing the maps of the scooter's materials. A map that is made for one part stands beside that part's shape.
namespace Torvella::Models {

inline constexpr double RepeatMm = 256; // of every map that is laid on without regard to the shape

void SetMaps(Engine::Material& material, const Picture& picture, const Field& heightMm);
/// In place of the material's own two figures, which only the far version keeps.
void SetGloss(Engine::Material& material, const Field& metal, const Field& gloss);
/// Draws a line into a mask; its edge fades over `softMm`, at least over a pixel.
void Mark(Field& field, const std::vector<Vec2>& path, float widthMm, float softMm = 0);
/// The same with block letters: the lower left corner of the first, and what one unit of theirs measures.
void Print(Field& field, std::string_view text, Vec2 fromMm, Vec2 sizeMm, float penMm);
/// A number for each pixel, from its place in mm.
Field Plotted(Grid grid, const std::function<double(Point2)>& at);
/// Thin wandering lines where a noise passes through zero.
Field Veins(const Field& noise, float width);
/// Tells a coat's points where on a map they lie, in mm.
void Lay(Item::Coat& coat, Grid map, const std::function<Point2(Point3)>& place);

void LayOnCastings(Item::Coat& coat);
void LayOnPlainCowl(Item::Coat& coat);
/// On the levers' map a point lies where its normal points: `across` the lever, and up.
void LayOnLever(Item::Coat& coat, Engine::Vec3 across);

void MapCastings(Engine::Material& material, const Skin& fineCovers);
void MapDial(Engine::Material& material, Engine::Material& glass);
void MapGrips(Engine::Material& material);
void MapHeadlamp(Engine::Material& lens, Engine::Material& reflector);
void MapLeather(Engine::Material& plain, Engine::Material& pleated);
void MapLevers(Engine::Material& material);
void MapSkirt(Engine::Material& material);
void MapTyre(Engine::Material& tyre, Engine::Material& whiteWall);

} // namespace Torvella::Models
