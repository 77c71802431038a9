/*
 * Turns a finished fitting into one with a painted texture set of its own: `Age` measures the
 * shape, cuts it into charts, paints them and hands back the material. A `Survey` keeps what was
 * read off the fitting; for each texel that lies on a face it gathers a `Spot`, which `LookOf`
 * turns into colour, metal, gloss and height. Traces wait in a list under the fitting's name, so
 * `AddTrace` has to come before `Age`. Charts and crests refer to coats by index, so coats are
 * thrown out only before the crests are read or after the unwrapping.
 */
#include "ageing.h"

#include "atlas.h"

/// Finds out about every place of a fitting what `LookOf` needs to know.
namespace Torvella::Models::Stations {

using Engine::Box, Engine::TriangleTree;

float Line3::Distance(Vec3 point) const {
	const Vec3 way = to - from;
	// The clamp keeps the nearest point between the ends: from x 0 to 10, the point (14, 3, 0)
	// gives 1.4, becomes 1, and lies 5 from the end. The small addend spares a line without length
	// a division by zero.
	return glm::distance(point,
						 from + way * Engine::Clamp01(glm::dot(point - from, way) / (glm::dot(way, way) + 1e-6f)));
}

// The list outlives the call and is keyed by name, so fittings of the same name share one. `Age`
// takes a copy; what is added later doesn't reach a survey already made.
static std::vector<Trace>& TracesOn(const Item& item) {
	static std::map<std::string, std::vector<Trace>> traces;
	return traces[item.name];
}

void AddTrace(const Item& item, Trace::Kind kind, Point3 from, Point3 to, float reachMm, float strength) {
	TracesOn(item).push_back({kind, {Vec3(from), Vec3(to)}, reachMm, strength});
}

namespace {

constexpr float EdgeReach = 40; // mm; further off an edge makes no difference

/// The edges that stick out: sharp ones, and the middle of bevels. The sides of something round are none.
std::vector<Line3> CrestsOf(const Skin& skin) {
	constexpr float WidestBevel = 24; // mm
	const std::vector<uint32_t> welded = Welded(skin);
	// Steps round within one triangle: from corner 8, one step leads back to 6.
	const auto next = [](uint32_t corner, uint32_t by) { return corner - corner % 3 + (corner + by) % 3; };
	const auto point = [&](uint32_t corner) { return Vec3(skin.points[skin.corners[corner]]); };
	const auto alike = [&](uint32_t a, uint32_t b) {
		return glm::dot(skin.normals[skin.corners[a]], skin.normals[skin.corners[b]]) > 0.98f;
	};
	const auto flat = [&](uint32_t corner) { return alike(corner, next(corner, 1)) && alike(corner, next(corner, 2)); };
	// Keyed by direction: neighbours wound the same way run along their common edge in opposite
	// directions, so each finds the other under the swapped key. Welded points are needed here, as
	// a hard edge has separate points for either face.
	std::map<std::pair<uint32_t, uint32_t>, uint32_t> sides;
	for (uint32_t i = 0; i < skin.corners.size(); ++i)
		sides[{welded[skin.corners[i]], welded[skin.corners[next(i, 1)]]}] = i;

	std::vector<Line3> crests;
	for (const auto& [ends, here] : sides) {
		const auto twin = sides.find({ends.second, ends.first});
		// An open border has no neighbour to fall away to, and so no crest.
		if (twin == sides.end()) continue;
		const uint32_t there = twin->second;
		const Vec3 from = point(here), to = point(next(here, 1)), way = Engine::Normalise(to - from);
		// What remains of the way to the neighbour's third corner is square to the edge. `falls`
		// is then the sine of the bend: 1 at a box's edge, 0.71 at a bevel of 45°, 0 where it is
		// flat, and negative in an inner corner.
		Vec3 beyond = point(next(there, 2)) - from;
		beyond -= way * glm::dot(beyond, way);
		const float falls = -glm::dot(Engine::Normalise(beyond), Engine::Normalise(FaceNormal(skin, here - here % 3)));
		if (falls < 0.4f) continue;
		// Both corners stand at `from`. Unlike normals mean a hard edge. Like ones mean smooth
		// shading: if this face is flat, a narrow neighbour is its bevel, and the crest moves half
		// its width over. The facets of a cylinder aren't flat by their normals and drop out.
		if (!alike(here, next(there, 1)))
			crests.push_back({from, to});
		else if (flat(here) && glm::length(beyond) < WidestBevel)
			crests.push_back({from + beyond / 2.f, to + beyond / 2.f});
	}
	return crests;
}

/// How open a place is (x), and how closely something hangs over it (y).
Vec2 Surroundings(const TriangleTree& solid, const Place& place) {
	constexpr int Rays = 20;
	constexpr float Reach = 90, LongestRun = 220; // mm
	const Engine::Quat turn = Engine::FromTo(Engine::Forward, place.normal);
	// The free share of the way: something struck at 45 of 90 mm gives 0.5, and a miss leaves
	// `distance` at the full reach, which gives 1. Starting a little off the face keeps the ray
	// from striking that face itself.
	const auto free = [&](float off, Vec3 way, float reach) {
		float distance = reach;
		Vec3 struck;
		solid.Hit({place.point + place.normal * off, way}, distance, struck);
		return distance / reach;
	};
	float open = 0;
	for (int ray = 0; ray < Rays; ++ray) {
		// Equal steps in the squared radius crowd the rays around the normal, so a plain average
		// already weighs each direction by its cosine.
		const float aside = (float(ray) + 0.5f) / Rays;
		open += free(0.5f, turn * Vec3(Polar(std::sqrt(aside), GoldenTurn * float(ray)), std::sqrt(1 - aside)), Reach);
	}
	// Only faces within about 17° of upright are asked what hangs over them. Something 55 mm above
	// the ray's start gives 0.75.
	return {open / Rays, std::abs(place.normal.y) < 0.3f ? 1 - free(2, Engine::Up, LongestRun) : 0};
}

/// The surroundings of a chart, measured once for each block of texels.
class Shelter {
public:
	// Needs the chart's size from `Pack`, a multiple of the block, so nothing is lost in the
	// division. Blocks with no place count as wide open.
	Shelter(const Chart& chart, const Skin& skin, const TriangleTree& solid) : size(chart.size / Chart::Block) {
		for (const std::optional<Place>& place : PlacesOn(chart, skin, Chart::Block))
			values.push_back(place ? Surroundings(solid, *place) : Vec2(1, 0));
	}
	Vec2 At(glm::ivec2 texel) const {
		// Blends between the middles of blocks: texel 5 lies at 5.5 / 4 - 0.5 = 0.875, mostly
		// block 1. The clamp keeps border texels from reading past the chart.
		const Vec2 at = glm::clamp((Vec2(texel) + 0.5f) / float(Chart::Block) - 0.5f, Vec2(0), Vec2(size - 1));
		const glm::ivec2 low(at), high = glm::min(low + 1, size - 1);
		const auto row = [&](int y) {
			return glm::mix(values[size_t(y * size.x + low.x)], values[size_t(y * size.x + high.x)], glm::fract(at.x));
		};
		return glm::mix(row(low.y), row(high.y), glm::fract(at.y));
	}

private:
	glm::ivec2 size;
	std::vector<Vec2> values;
};

/// Lettering or a patch of colour, on whatever lies just behind it.
struct Transfer {
	static constexpr float Depth = 3; // mm
	TriangleTree shape;
	Box bounds;
	Colour colour;

	bool Touches(const Box& box) const {
		return glm::all(glm::lessThan(bounds.min - Depth, box.max)) &&
			   glm::all(glm::lessThan(box.min, bounds.max + Depth));
	}
	// Looks along the normal for the print from four staggered points within the texel, each worth
	// a quarter, which softens the print's outline.
	float Covers(const Chart& chart, const Place& place) const {
		constexpr Vec2 Samples[] = {{-0.38f, -0.12f}, {0.12f, -0.38f}, {0.38f, 0.12f}, {-0.12f, 0.38f}};
		if (!Touches({place.point, place.point})) return 0;
		float covered = 0;
		for (const Vec2 sample : Samples) {
			const Vec3 from = place.point + (chart.along * sample.x + chart.across * sample.y) * chart.texelMm;
			float distance = Depth;
			Vec3 struck;
			if (shape.Hit({from, place.normal}, distance, struck)) covered += 0.25f;
		}
		return covered;
	}
};

std::vector<Transfer> LiftPrints(Item& item) {
	std::vector<Transfer> prints;
	for (const Item::Coat& coat : item.coats) {
		if (coat.material != int(Print) || coat.skin.corners.empty()) continue;
		Box bounds;
		for (const Point3 p : coat.skin.points) bounds.Add(Vec3(p));
		prints.push_back(
			{Together(Items(), [&](const Item&, const Item::Coat& one) { return &one == &coat; }), bounds, coat.tint});
	}
	// Waits for the end of the loop, because the filter above knows a coat by its address. From
	// here on the indices of the coats have to stay as they are until the charts are used up.
	std::erase_if(item.coats, [](const Item::Coat& coat) { return coat.material == int(Print); });
	return prints;
}

/// A fitting, made ready to be painted.
struct Survey {
	// The members are filled in this order, so the prints are already lifted off when `SolidOf`
	// looks at the item.
	const Item& item;
	const Ageing& ageing;
	std::vector<Transfer> prints;
	TriangleTree solid;
	std::vector<Trace> traces;
	std::vector<std::vector<Line3>> crests; // by coat

	/// Whether most of it lies behind a door or under a sheet.
	bool IsCovered(const Chart& chart) const {
		constexpr float Gap = 16; // mm
		constexpr Vec3 Tried[] = {{0.6f, 0.2f, 0.2f}, {0.2f, 0.6f, 0.2f}, {0.2f, 0.2f, 0.6f}, {0.34f, 0.33f, 0.33f}};
		const Skin& skin = item.coats[chart.coat].skin;
		float balance = 0;
		for (const uint32_t triangle : chart.triangles)
			for (const Vec3 shares : Tried) {
				const auto [a, b, c] = CornersOf(skin, triangle);
				float distance = Gap;
				Vec3 struck;
				const bool hidden =
					solid.Hit({glm::mat3(a, b, c) * shares + chart.normal * 0.2f, chart.normal}, distance, struck);
				// Weighted by area, an open sample counts three times a hidden one, so more than
				// three quarters must be hidden: 80% gives 0.8 - 0.6 > 0, but 70% gives 0.7 - 0.9
				// < 0.
				balance += glm::length(FaceNormal(skin, triangle)) * (hidden ? 1 : -3);
			}
		return balance > 0;
	}

	float TexelMm(const Chart& chart) const {
		constexpr float SmallFace = 60'000; // mm²
		const Vec2 size = chart.most - chart.least;
		// Larger means coarser, and the first rule that fits decides. One point above `closeAbove`
		// makes the whole chart finer.
		const float texelMm = ageing.texelMm / (chart.bounds.max.y > ageing.closeAbove ? 3 : 1);
		if (chart.normal.y < -0.7f || item.coats[chart.coat].tint == Coal) return texelMm * 3;
		if (IsCovered(chart)) return texelMm * 1.8f;
		// Counts for the chart that comes within 2 mm of the print's middle, so that neighbours it
		// merely touches stay coarse.
		const bool lettered = std::ranges::any_of(prints, [&](const Transfer& print) {
			return print.Touches(chart.bounds) && chart.bounds.SquaredDistance(print.bounds.Centre()) < 4;
		});
		return texelMm * (lettered && size.x * size.y < SmallFace ? 0.6f : 1);
	}

	Spot SpotAt(const Chart& chart, const Place& place, Vec2 surroundings) const {
		const Item::Coat& coat = item.coats[chart.coat];
		// The shift by coat gives places with equal coordinates on two coats different values of
		// `flat`: coat 2 lies 142 mm further on than coat 0.
		Spot spot{.surface = Surface(coat.material),
				  .colour = coat.tint,
				  .point = place.point - Engine::Up * ageing.floorY,
				  .normal = place.normal,
				  .flat = chart.Flat(place.point) + float(chart.coat) * 71,
				  .edgeMm = EdgeReach,
				  .open = surroundings.x,
				  .below = surroundings.y,
				  .printed = 0,
				  .wear = ageing.wear,
				  .traces = {}};
		for (const Line3& crest : crests[chart.coat]) spot.edgeMm = std::min(spot.edgeMm, crest.Distance(place.point));
		for (const Trace& trace : traces) {
			const float near = 1 - glm::smoothstep(0.f, trace.reachMm, trace.line.Distance(place.point));
			// The strongest trace of a kind wins instead of adding up, so overlapping ones stay
			// within 0..1. At half its reach a trace of strength 0.8 gives 0.4.
			spot.traces[trace.kind] = std::max(spot.traces[trace.kind], near * trace.strength);
		}
		return spot;
	}

	/// Row by row; where there is nothing, the last thing before it.
	std::vector<Look> Paint(const Chart& chart) const {
		const Item::Coat& coat = item.coats[chart.coat];
		const Shelter shelter(chart, coat.skin, solid);
		std::vector<const Transfer*> near;
		for (const Transfer& print : prints)
			if (print.Touches(chart.bounds)) near.push_back(&print);
		std::vector<Look> looks;
		for (const std::optional<Place>& place : PlacesOn(chart, coat.skin, 1)) {
			if (!place) {
				// Even an empty texel needs its look, since the position in the list is the
				// texel's number. Repeating a neighbour's colour keeps foreign colours from
				// bleeding in when the texture is filtered.
				looks.push_back(looks.empty() ? Look{coat.tint * 0.7f} : looks.back());
				continue;
			}
			// Taken before the look is added: in a chart 12 wide, 29 is texel (5, 2).
			const int i = int(looks.size());
			Spot spot = SpotAt(chart, *place, shelter.At({i % chart.size.x, i / chart.size.x}));
			for (const Transfer* print : near) {
				const float covered = print->Covers(chart, *place);
				spot.colour = Lerp(spot.colour, print->colour, covered);
				spot.printed = std::max(spot.printed, covered);
			}
			looks.push_back(LookOf(spot));
			if (ageing.finish) ageing.finish(looks.back(), spot);
		}
		return looks;
	}
};

/// Only colour needs every texel. What is painted coarsely is seen from too far for relief to show.
Engine::MaterialPtr Bake(const Survey& survey, const std::vector<Chart>& charts, glm::ivec2 atlas) {
	const Grid grid{atlas.x, atlas.y, survey.ageing.texelMm};
	Picture colour(grid, Graphite);
	Field metal(grid), gloss(grid), height(grid);
	// Charts cover separate rectangles of the atlas, so the parallel writes never meet.
	InParallel(charts.size(), [&](size_t c) {
		const Chart& chart = charts[c];
		const std::vector<Look> looks = survey.Paint(chart);
		for (int i = 0; i < int(looks.size()); ++i) {
			const size_t at = size_t((chart.corner.y + i / chart.size.x) * atlas.x + chart.corner.x + i % chart.size.x);
			const Look& look = looks[size_t(i)];
			colour.pixels[at] = look.colour.WithAlpha(1);
			metal.values[at] = look.metal;
			gloss.values[at] = look.gloss;
			// Keeps slopes true where a chart's texels differ from the grid's: at 4.5 mm instead
			// of 1.5, a height of 0.3 is stored as 0.1.
			height.values[at] = look.heightMm * grid.pixelMm / chart.texelMm;
		}
	});
	const std::string name = "usura_" + std::string(survey.ageing.host);
	const Engine::MaterialPtr material = Engine::Material::Create(name, {1, 1, 1}, 1, 1);
	material->Set("_BaseMap", colour.ToTexture(name));
	constexpr float CoarseMm = 2;
	metal = metal.Halved(), gloss = gloss.Halved();
	if (grid.pixelMm < CoarseMm)
		material->Set("_BumpMap", ToNormals(name + "_rilievo", height.Halved()));
	else
		metal = metal.Halved(), gloss = gloss.Halved();
	material->Set("_MetallicGlossMap", Engine::Texture::Create(name + "_lucido", metal.grid.width, metal.grid.height,
															   MetalAndGloss(metal, gloss), {.srgb = false}));
	return material;
}

} // namespace

Engine::MaterialPtr Age(Item& item, const Ageing& ageing, bool turns, int material) {
	Survey survey{item, ageing, LiftPrints(item), SolidOf(item), TracesOn(item), {}};
	// Before `DropUnseen`, as an edge whose neighbour is gone would no longer count as a crest.
	// Every coat gets an entry, solid or not, to keep the indices matching.
	for (const Item::Coat& coat : item.coats) survey.crests.push_back(CrestsOf(coat.skin));
	DropUnseen(item, survey.solid, turns);

	std::vector<Chart> charts;
	for (size_t i = 0; i < item.coats.size(); ++i)
		if (IsSolid(item.coats[i])) std::ranges::move(ChartsOf(item.coats[i].skin, i), std::back_inserter(charts));
	// `Pack` divides by this, so it has to be set first.
	for (Chart& chart : charts) chart.texelMm = survey.TexelMm(chart);
	const glm::ivec2 atlas = Pack(charts);
	const Engine::MaterialPtr baked = Bake(survey, charts, atlas);

	// Comes after baking, because it replaces the skins whose corners the charts point to.
	Unwrap(item, charts, atlas);
	std::erase_if(item.coats, [](const Item::Coat& coat) { return IsSolid(coat) && coat.uv.empty(); });
	// The tint is already in the texture; white keeps it from being applied twice.
	for (Item::Coat& coat : item.coats)
		if (IsSolid(coat)) coat.material = material, coat.tint = {1, 1, 1};
	return baked;
}

} // namespace Torvella::Models::Stations
