/*
 * Works out the colour, metalness, gloss and relief of one spot on an aged surface. LookOf samples
 * the shared noise once into a Grain, picks a base by surface in Underneath, then lets AddDirt and
 * AddTraces lay coats over it with Look::Cover. A coat hides part of what came before, so the
 * order of calls is the order of layers. Nothing is kept between spots: the noise is hashed from
 * position, so neighbouring spots agree.
 */
#include "ageing.h"

/// What each kind of surface looks like after years of work. The marks are large enough to be seen from across the
/// room, and each has a cause: between them the surface is left in peace.
namespace Torvella::Models::Stations {

// Clamping lets callers pass sums and products that stray outside 0..1. Height is mixed as well,
// so a coat of height 0 flattens the relief beneath: at a share of 0.6 only 40% of it is left.
void Look::Cover(const Look& other, float share) {
	share = Engine::Clamp01(share);
	colour = Lerp(colour, other.colour, share);
	metal = glm::mix(metal, other.metal, share);
	gloss = glm::mix(gloss, other.gloss, share);
	heightMm = glm::mix(heightMm, other.heightMm, share);
}

namespace {

// clang-format off
constexpr Look //   colour                  metal  gloss  height
	OldSteel   {{0.25f, 0.23f, 0.215f}, 0.4f,  0.5f,  -0.25f},
	RubbedSteel{{0.56f, 0.55f, 0.54f},  0.5f,  0.62f, -0.25f},
	Undercoat  {{0.36f, 0.24f, 0.18f},  0,     0.25f, -0.12f},
	Filler     {{0.50f, 0.45f, 0.39f},  0,     0.25f, -0.12f},
	Tarnish    {{0.20f, 0.19f, 0.185f}, 0.7f,  0.55f, 0},
	Grime      {{0.12f, 0.10f, 0.075f}, 0,     0.2f,  0},
	Grease     {{0.10f, 0.085f, 0.07f}, 0,     0.6f,  0},
	OilFilm    {{0.09f, 0.065f, 0.035f},0,     0.75f, 0},
	Dust       {{0.52f, 0.48f, 0.42f},  0,     0.12f, 0},
	RustBloom  {{0.38f, 0.22f, 0.12f},  0,     0.15f, 0.1f},
	WeldBead   {{0.50f, 0.47f, 0.44f},  0.7f,  0.55f, 0.9f},
	Swarf      {{0.66f, 0.65f, 0.63f},  0.3f,  0.35f, 0.1f};
// clang-format on

/// 0 up to `from`, 1 from `to` on; either may be the greater.
float Ramp(float value, float from, float to) {
	// With `from` above `to` both differences change sign, so the ramp falls: Ramp(8, 14, 2) is −6
	// / −12, giving 0.5. Equal bounds would divide by zero.
	const float t = Engine::Clamp01((value - from) / (to - from));
	return t * t * (3 - 2 * t);
}

/// −1..1, for a corner of a lattice.
float Chance(glm::ivec3 cell) {
	// Unsigned arithmetic wraps, so negative cells are fine. The third coordinate often serves as
	// a salt: {cell, 2} and {cell, 3} are separate draws for one flat cell.
	uint32_t bits = uint32_t(cell.x) * 0x8da6b343u + uint32_t(cell.y) * 0xd8163841u + uint32_t(cell.z) * 0xcb1ab31fu;
	bits = (bits ^ bits >> 15) * 0x2c1b3c6du;
	bits = (bits ^ bits >> 13) * 0x297a2d39u;
	return float(bits >> 8) / float(1 << 23) - 1;
}

/// Clouds of size 1 in space, so that they run on round every edge; mostly within ±0.6.
float Clouds(Vec3 p, int octaves = 1) {
	const glm::ivec3 cell(glm::floor(p));
	const Vec3 t = glm::smoothstep(0.f, 1.f, glm::fract(p));
	const auto row = [&](int y, int z) {
		return glm::mix(Chance(cell + glm::ivec3(0, y, z)), Chance(cell + glm::ivec3(1, y, z)), t.x);
	};
	const float value = glm::mix(glm::mix(row(0, 0), row(1, 0), t.y), glm::mix(row(0, 1), row(1, 1), t.y), t.z);
	if (octaves == 1) return value;
	constexpr glm::mat3 Askew(0, 0.8f, 0.6f, -0.8f, 0.36f, -0.48f, -0.6f, -0.48f, 0.64f); // hides the lattice
	// Three octaves weigh 0.8, 0.44 and 0.3025, so a sum can pass ±1. The recursion ends only at
	// exactly 1: `octaves` must not start lower.
	return 0.8f * value + 0.55f * Clouds(Askew * p * 2.1f + 7.3f, octaves - 1);
}

/// Round spots of up to this radius, on a share of the cells of a lattice.
float Specks(Vec2 flat, float cellMm, float radiusMm, float share) {
	const glm::ivec2 cell(glm::floor(flat / cellMm));
	if (Chance({cell, 1}) > 2 * share - 1) return 0;
	// The shift stops a full radius short of the cell's border, so looking at the spot's own cell
	// is enough. It needs radiusMm below half of cellMm.
	const Vec2 middle =
		(Vec2(cell) + 0.5f) * cellMm + Vec2(Chance({cell, 2}), Chance({cell, 3})) * (cellMm / 2 - radiusMm);
	const float radius = radiusMm * (0.65f + 0.35f * Chance({cell, 4}));
	return Ramp(glm::distance(flat, middle), radius + 0.6f, radius - 0.6f);
}

/// A few thin strokes in several directions; 0..1.
float Scores(Vec2 flat) {
	constexpr Vec2 Cell{150, 46}; // mm, with one stroke at most
	float mark = 0;
	for (const int layer : {0, 1, 2}) {
		const Vec2 way = Polar(1, 8 + 61 * float(layer)), at = Vec2(glm::dot(flat, way), glm::dot(flat, RightOf(way)));
		const glm::ivec2 cell(glm::floor(at / Cell));
		const Vec2 p = at - (Vec2(cell) + 0.5f) * Cell;
		// Strokes stay within their cell: half is at most 70 of the 75 mm there are, and the
		// steepest slant, 21 mm plus 1.3 of fade, keeps within 23. Half can also be as low as −20;
		// those up to 8 are dropped, so about 69% of the cells get a stroke.
		const float off = p.y - 0.3f * p.x * Chance({cell, layer + 5}), half = 25 + 45 * Chance({cell, layer + 8});
		if (half > 8) mark = std::max(mark, Ramp(std::abs(off), 1.3f, 0.2f) * Ramp(std::abs(p.x), half, half * 0.3f));
	}
	return mark;
}

/// The unevenness that all layers share.
struct Grain {
	// Sampled once for each spot so that the layers agree: where `wide` is high, paint turns
	// chalky and also wears back farther from its edges.
	explicit Grain(const Spot& spot)
		: wide(Clouds(spot.point / 170.f + 3.7f, 3)), patchy(Clouds(spot.point / 48.f + 11.3f, 3)),
		  ragged(Clouds(spot.point / 9.f + 5.1f, 3)), runs(Clouds(spot.point / Vec3(17, 240, 17) + 2.4f, 2)),
		  scores(Scores(spot.flat)) {}
	float wide, patchy, ragged;
	float runs; // drawn out downwards
	float scores;
};

Look Painted(const Spot& spot, const Grain& grain) {
	const bool cast = spot.surface == Casting;
	const float sand = cast ? Clouds(spot.point / 3.2f) : 0;
	Look look{spot.colour * (1 + 0.08f * grain.wide + 0.03f * grain.patchy + 0.06f * sand), 0,
			  (cast ? 0.42f : 0.52f) + 0.16f * grain.wide + 0.06f * grain.patchy, 0.3f * sand + 0.35f * grain.patchy};
	const float grey = (look.colour.r + look.colour.g + look.colour.b) / 3 + 0.1f;
	look.Cover({{grey, grey, grey * 0.94f}, 0, 0.3f, look.heightMm}, 0.15f * Ramp(grain.wide, 0, 0.7f)); // gone chalky
	look.colour = look.colour * (1 + 0.16f * Ramp(spot.edgeMm, 14, 2));                                  // rubbed clean

	// Paint goes first at the edges, in stretches, and from there in flakes.
	const float abuse = std::max(spot.traces[Trace::Knocks], 0.4f * spot.traces[Trace::Hands]);
	const float exposed = Ramp(spot.open, 0.55f, 0.85f) * spot.wear;
	const float stretch = Ramp(grain.patchy * 0.7f + grain.wide * 0.6f + abuse * 0.6f, -0.3f, 0.75f);
	// How far the loss reaches in, less the distance to the edge. With exposed and stretch at 1
	// and ragged at 0, steel shows for about 8.6 − 0.8 = 7.8 mm; with stretch at 0 the edge itself
	// gets −0.2, and mainly undercoat shows.
	const float goneMm = exposed * (0.6f + 8 * stretch) * (1 + 1.1f * grain.ragged) - 0.8f - spot.edgeMm;
	const float flakes = grain.ragged * 0.75f + grain.patchy * 0.45f + 0.16f * Ramp(spot.edgeMm, 38, 4) + 0.5f * abuse +
						 0.25f * exposed - 1.12f;
	// Undercoat comes in from −1.8 to −0.6, steel from −0.3 to 0.7, rubbed steel from 1 to 3.
	// Since steel is laid later but starts higher, a rim of undercoat stays visible around a bare
	// patch.
	const float bare = std::max(goneMm, flakes * 14);
	look.Cover(OldSteel, 0.5f * grain.scores * Ramp(grain.wide + abuse, 0.05f, 0.5f));
	look.Cover(spot.colour.g < 0.3f ? Filler : Undercoat, 0.75f * Ramp(bare, -1.8f, -0.6f));
	look.Cover(OldSteel, Ramp(bare, -0.3f, 0.7f));
	look.Cover(RubbedSteel, 0.85f * Ramp(bare, 1, 3) * Ramp(spot.edgeMm, 2.6f, 0.8f));
	return look;
}

Look Machined(const Spot& spot, const Grain& grain) {
	const float tooled = Clouds({spot.flat / Vec2(140, 2.6f), 0}, 2), rim = Ramp(spot.edgeMm, 3.5f, 1);
	Look look{spot.colour * (0.74f + 0.07f * tooled), 1, 0.79f + 0.06f * tooled + 0.08f * grain.patchy,
			  0.03f * tooled + 0.12f * grain.patchy};
	const float smears = Clouds({spot.flat / Vec2(190, 60), 4}, 3);
	look.Cover(Tarnish, 0.62f * Ramp(0.6f * smears + 0.6f * grain.wide + 0.12f * grain.ragged, -0.25f, 0.55f));
	look.Cover(RustBloom, 0.4f * spot.wear * Ramp(grain.wide + 0.5f * grain.patchy + 0.3f * grain.ragged, 0.5f, 1));
	// After tarnish and rust, so that rims and scores come out bright through both.
	look.Cover({Lerp(spot.colour, Bright, 0.2f), 0.85f, 0.64f, 0},
			   std::max(0.8f * rim, 0.3f * grain.scores * Ramp(grain.wide, 0.3f, -0.3f)));
	look.Cover({spot.colour, 0.7f, 0.45f, 0}, spot.printed);
	return look;
}

Look Wooden(const Spot& spot, const Grain& grain) {
	const float rings = Clouds({spot.flat / Vec2(160, 5), 2}, 2);
	Look look{spot.colour * (0.88f + 0.16f * rings + 0.14f * Ramp(spot.edgeMm, 5, 1)), 0, 0.35f, 0.15f * rings};
	look.Cover(Grease, 0.55f * Ramp(grain.patchy + grain.wide, -0.3f, 0.9f));
	return look;
}

Look Moulded(const Spot& spot, const Grain& grain) {
	Look look{spot.colour, 0, (spot.surface == Matt ? 0.3f : 0.6f) + 0.15f * grain.patchy, 0};
	look.Cover(Dust, 0.1f * Ramp(grain.patchy, 0, 0.7f));
	return look;
}

void AddDirt(Look& look, const Spot& spot, const Grain& grain) {
	const float upright = Ramp(std::abs(spot.normal.y), 0.7f, 0.3f), top = Ramp(spot.normal.y, 0.5f, 0.95f);
	const float corner = Ramp(spot.open + 0.1f * grain.patchy + 0.04f * grain.ragged, 0.92f, 0.35f);
	const float low = Ramp(spot.point.y + 130 * grain.wide + 70 * grain.runs * upright, 330, -40);
	const float run =
		upright * Ramp(grain.runs + 0.35f * spot.below, 0, 0.9f) * Ramp(grain.wide + 0.3f * spot.below, 0, 0.6f);
	const float wiped = std::max(spot.traces[Trace::Hands], Ramp(spot.edgeMm, 22, 4));
	// Goes by the look so far, not by the surface: steel bared under paint has 0.4 and still
	// gathers dust, while machined metal starts from 1.
	if (look.metal < 0.5f)
		look.Cover(Dust,
				   0.2f * top * (1 - wiped) * (1 - spot.printed) * Ramp(grain.wide + 0.3f * grain.patchy, 0.5f, -0.5f));
	const float clings = spot.surface == Plastic ? 0.4f : 1;
	// Laid one after another, the three can't add up to solid grime: at full strength 1 − 0.64 ×
	// 0.6 × 0.4 covers about 85%.
	for (const float dirt : {0.36f * run, 0.4f * low, 0.6f * corner}) look.Cover(Grime, clings * dirt);
}

void AddTraces(Look& look, const Spot& spot, const Grain& grain) {
	const auto& traces = spot.traces;
	const float blotchy = 0.5f * grain.patchy + 0.2f * grain.ragged;
	const auto patch = [&](Trace::Kind kind, float from, float to) {
		// Multiplying by the blotches, not adding them, leaves a trace of 0 at 0, so nothing
		// appears where nothing was marked.
		return Ramp(traces[kind] * (1 + 1.3f * blotchy), from, to);
	};
	if (spot.surface != Metal && spot.surface != Plastic) // those they only polish
		look.Cover(Grease, 0.45f * patch(Trace::Hands, 0.05f, 1.1f));
	look.Cover(RustBloom, 0.85f * patch(Trace::Rust, 0.25f, 1));
	look.Cover(OilFilm, 0.3f * patch(Trace::Oil, 0.1f, 0.6f) + 0.5f * patch(Trace::Oil, 0.6f, 0.68f));
	look.Cover(OilFilm, 0.7f * Specks(spot.flat, 34, 6, 0.7f * traces[Trace::Oil]));
	look.Cover(Grime, 0.65f * patch(Trace::Spatter, 0.3f, 1.1f)); // soot
	look.Cover(Grime, 0.8f * Specks(spot.flat, 19, 5, 0.7f * traces[Trace::Spatter]));
	// Same cell size and share as the soot above, hence the same cells: a bead lies in or beside a
	// dark spot.
	look.Cover(WeldBead, Specks(spot.flat, 19, 2.4f, 0.7f * traces[Trace::Spatter]));
	const float settled = Ramp(spot.normal.y, 0.3f, 0.9f);
	// Single chips need a trace above 0.4: at 0.7 they fall on about 30% of the cells.
	look.Cover(Swarf, settled * (0.45f * patch(Trace::Filings, 0, 0.9f) +
								 0.5f * Specks(spot.flat, 7, 1.3f, traces[Trace::Filings] - 0.4f)));
}

Look Underneath(const Spot& spot, const Grain& grain) {
	switch (spot.surface) {
	case Metal:
		return Machined(spot, grain);
	case Wood:
		return Wooden(spot, grain);
	case Matt:
	case Plastic:
		return Moulded(spot, grain);
	default:
		return Painted(spot, grain);
	}
}

} // namespace

Look LookOf(const Spot& spot) {
	const Grain grain(spot);
	Look look = Underneath(spot, grain);
	AddDirt(look, spot, grain);
	AddTraces(look, spot, grain);
	return look;
}

} // namespace Torvella::Models::Stations
