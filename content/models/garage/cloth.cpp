/*
 * Makes the towel and the apron, both as thin sheets described twice: by a function for the cloth
 * lying flat and by one for the cloth hanging. AddCloth joins the two, so hems, stripes and
 * pockets are measured in flat mm and follow the folds. Folds and Hem are brushes laid over the
 * fabric for shading and stitching.
 */
#include "cloth.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr double Pi = glm::pi<double>();

using Shape = std::function<Point3(double across, double along)>;

/// Painted as it lies flat, and put where it hangs.
void AddCloth(const Group& group, glm::ivec2 cells, const Shape& flat, const Shape& hanging, const Brush& brush,
			  Colour colour) {
	// Both sheets need the same number of cells, because a point of the one is matched with its
	// twin in the other. Only the hanging one is put into the room.
	AddPainted(group.item, brush, Cloth(cells.x, cells.y, flat), group.Put(Cloth(cells.x, cells.y, hanging)), colour);
}

/// The light of the room is too even to show folds: their flanks are shaded as if it came from one side.
Brush Folds(float strength) {
	return {[=](const Texel& texel) {
		// Ramp runs downwards here: no shade where the normal leans 0.3 or more to `side`, full
		// strength at -0.8.
		const Vec3 side = glm::normalize(glm::cross(Engine::Up, texel.toEye));
		return texel.colour * (1 - strength * Ramp(glm::dot(texel.normal, side), 0.3f, -0.8f));
	}};
}

/// Turned over and stitched, so far from the cloth's edges.
Brush Hem(float widthMm) {
	return {[=](const Texel& texel) {
		// Distance to the nearest edge in x and z; y is left out, as the flat cloth has no height.
		const Vec3 to = glm::min(texel.own - texel.box.min, texel.box.max - texel.own);
		return texel.colour * (1 - 0.35f * Peak(std::min(to.x, to.z), widthMm, 2.5f));
	}};
}

} // namespace

void AddRag(const Group& edge, double width, Colour colour, Colour stripes) {
	constexpr double Lies = 150, Hangs = 235, Bend = 12; // mm
	// Rows stand closest where it bends.
	const auto length = [](double v) {
		// Maps v to mm from the edge: 0 gives -150, 0.5 gives 0, 1 gives 235. The cubic is flat in
		// the middle: 0.5625 is just 4.8 mm down.
		const double way = 2 * v - 1;
		return way * (0.15 + 0.85 * way * way) * (way < 0 ? Lies : Hangs);
	};
	const auto flat = [=](double u, double v) { return Point3{(u - 0.5) * width, 0, length(v)}; };
	const auto hanging = [=](double u, double v) {
		// Within the first 12 mm the cloth turns by 90°. `off` is its height above the top before
		// the bend and its distance from the front after it, which keeps the surface unbroken.
		// Folds deepen with `free`.
		const double s = length(v), bend = std::clamp(s / Bend, 0., 1.) * Pi / 2, down = std::max(s - Bend, 0.),
					 free = down / Hangs, fold = 0.5 + 0.5 * std::sin(u * 5 * Pi + 0.9 * free - 1.2),
					 off = 4 + fold * (5 + 30 * std::pow(free, 0.8));
		return Point3{(u - 0.5) * width * (0.96 - 0.14 * free) + 0.16 * std::min(s, 0.),
					  off * std::cos(bend) - down * (0.9 + 0.14 * u), std::min(s, 0.) + off * std::sin(bend)};
	};
	// Prints count from the middle of the cloth, so its ends are at ±192.5 and the stripes lie 48
	// and 74 mm inside them.
	constexpr float End = (Lies + Hangs) / 2;
	const Outline woven = Rectangle(Endless, 20).Copies({{0, 48 - End}, {0, End - 48}}) +
						  Rectangle(Endless, 7).Copies({{0, 74 - End}, {0, End - 74}});
	AddCloth(edge, {25, 16}, flat, hanging,
			 Print(woven, stripes, Lying::OnTop) | Hem(11) | Smudge({30, 0, 40}, {70, 9, 60}, 0.3f) | Folds(0.45f) |
				 Fabric(0.25f),
			 colour);
}

void AddApron(const Group& hook, Colour colour) {
	constexpr double Strap = 170, Length = 800; // mm
	const auto flat = [](double u, double v) {
		return Point3{(u - 0.5) * (210 + 200 * Ramp(float(v), 0.05f, 0.36f)), 0, v * Length};
	};
	const auto hanging = [&](double u, double v) {
		const Point3 p = flat(u, v);
		// The waves grow from 4 to 16 mm around z 16, so the cloth never swings behind the hook's
		// plane.
		return Point3{p.x * 0.92, -Strap - p.z, 16 + (4 + 12 * v) * std::sin(u * 5 * Pi + v)};
	};
	const Outline pocket = Rectangle(230, 160, {0, -60}).Rounded(14);
	AddCloth(hook, {15, 10}, flat, hanging,
			 Print(pocket, colour * 0.8f, Lying::OnTop) | Print(pocket.Grown(6) - pocket, Pale * 0.8f, Lying::OnTop) |
				 Hem(14) | Folds(0.3f) | Fabric(0.25f),
			 colour);
	// The strap starts 9 mm below the apron's upper edge and just inside its corners.
	hook.Paint(Fabric(0), Hose({{-88, -Strap - 9, 20}, {-8, 0, 30}, {8, 0, 30}, {88, -Strap - 9, 20}}, 16, 4), Pale);
}

} // namespace Torvella::Models
