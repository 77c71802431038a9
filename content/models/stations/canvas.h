#pragma once

#include "field.h"
#include "lettering.h"
#include "stations.h"

/// Painting a picture that is seen once, in mm: paper, tape, spray and dirt on a wall cost no triangles.
namespace Torvella::Models::Stations {

/// A place on a canvas.
struct Mark {
	Vec2 min, max;
	std::function<float(Vec2)> distance; // from its edge, negative inside
	Mark Moved(Vec2 by) const;
};
Mark Patch(Vec2 middle, Vec2 size, float degrees = 0);
Mark Streak(Vec2 from, Vec2 to, float width);
Mark Hoop(Vec2 middle, float diameter, float width);

class Canvas {
public:
	/// `corner`: where its lower left corner lies.
	Canvas(Grid grid, Vec2 corner);
	Picture picture;

	void Prime(Colour ground); // all over, a little uneven
	/// `soft`: over so many mm the edge fades, as far in as out.
	void Fill(const Mark& mark, Colour colour, float cover = 1, float soft = 0);
	void Shade(const Mark& mark, float factor, float soft = 0);
	void Shade(const std::function<float(Vec2)>& factor);
	void Spray(const Mark& mark, Colour colour, float cover, float soft); // droplets where it thins out
	/// The same round something that was in the way, and has left its clean shape.
	void SprayRound(const Mark& masked, Vec2 aimedOff, Colour colour, float cover, float reach);
	void Scuff(const Mark& mark, Colour colour, float share, float soft); // flakes, on about that share of it
	/// Paint or rust that has run down from somewhere on a level line.
	void Runs(Vec2 middle, Vec2 size, int count, float width, Colour colour, float cover = 1);
	/// Rust that the damp has drawn down from one point: narrow, and ever fainter.
	void Bleed(Vec2 from, Vec2 size, Colour colour, float cover);
	void Write(const Skin& letters, Vec2 middle, Colour colour, float degrees = 0); // as `Typeset` gives them
	void Crease(const Mark& mark); // folds that catch the light from above
	/// A creased sheet, with its shadow and two strips of tape over its upper edge.
	void Paper(Vec2 middle, Vec2 size, float degrees, Colour colour);

private:
	Vec2 corner;
	Field grain, flakes, clouds;
	Engine::Random random{7};
	/// `inside` is 1 within the mark and falls to 0 at its edge.
	void ForEachPixel(const Mark& mark, float soft, const std::function<void(size_t pixel, float inside)>& call) const;
	void Tape(Vec2 middle, float degrees);
	Vec2 PlaceOf(size_t pixel) const;
};

} // namespace Torvella::Models::Stations
