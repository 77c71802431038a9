/*
 * Paints sprays of leaves, needles and flowers on sheets of four cells, and a closed canopy of
 * lemon leaves. `Branch` grows a stem with twigs as paths and sorts them from dark to light; each
 * twig then gets its wood and its leaves before the next one, so the lighter twigs cover the
 * darker. `Sprays` runs this once per cell with a generator of its own and pastes the cells
 * together. Pines and bougainvillea share the branches but add their own needles and bracts.
 * Angles of stems and twigs are counted from upright, positive to the right.
 */
#include "drawing.h"

namespace Torvella::Models::Coast {

namespace {

constexpr int Cell = 512; // pixels; a spray is as large

using Engine::Lerp;

struct Plant {
	int twigs;    // along the stem
	float reach;  // of the longest twig
	float angle;  // degrees between stem and twig
	float apart;  // from leaf to leaf along a twig
	Vec2 leaf;    // length, width
	float widest; // see `Leaf`
	float spread; // degrees between twig and leaf
	Colour young, old, underside;
	float undersides = 0; // so many show their underside
	Colour wood;
};

/// A leaf that would be cut off at the picture's border is left out.
void LayInside(Picture& picture, const Leaf& leaf) {
	// `from` and `tip` lie on the middle line, so half the width has to fit beside them. For a
	// leaf 23 wide the margin is 13.5 and both ends must lie between 13.5 and 498.5.
	const float margin = leaf.width / 2 + 2;
	const auto inside = [&](Vec2 p) {
		return std::min(p.x, p.y) > margin && std::max(p.x, p.y) < float(Cell) - margin;
	};
	if (inside(leaf.from) && inside(leaf.tip)) Lay(picture, leaf);
}

struct Twig {
	std::vector<Vec2> path; // a place about every `Step`
	float light;            // 0 = deep inside, 1 = outermost
};
constexpr float Step = 8;

// The path starts with `from`, so any length above 0 gives at least two places, which `Leaves`
// relies on for its last leaf. A length of 430 gives 54 steps. The first step still goes the given
// way; bend and chance act from the second on.
Twig Grow(Vec2 from, float way, float length, float bend, float light, Random& random) {
	Twig twig{{from}, light};
	for (float at = 0; at < length; at += Step, way += bend + random.Range(-0.05f, 0.05f))
		twig.path.push_back(twig.path.back() + Vec2(std::sin(way), std::cos(way)) * Step);
	return twig;
}

void DrawWood(Picture& picture, const Twig& twig, float thick, Colour colour) {
	for (size_t i = 1; i < twig.path.size(); ++i) {
		// Falls towards 0 along the twig, so that the wood tapers from nearly `2 + thick` to about
		// 2.
		const float left = 1 - float(i) / float(twig.path.size());
		// Each piece is drawn as a leaf with pointed ends; reaching 40% over at both ends closes
		// the gaps between them.
		const Vec2 a = twig.path[i - 1], b = twig.path[i], more = (b - a) * 0.4f;
		LayInside(picture, {a - more, b + more, 2 + thick * left, colour, 0.5f, 0.2f});
	}
}

/// The stem and its twigs, the inner ones first.
std::vector<Twig> Branch(const Plant& plant, Random& random) {
	// The stem starts to the side away from its lean and bends back by 0.02 of it per step. After
	// 54 steps that is 1.08 times the lean, so but for chance it ends about upright in the middle.
	const float lean = random.Range(-0.16f, 0.16f);
	std::vector<Twig> twigs{Grow({Cell / 2.f - lean * 150, 4}, lean, 430, -lean * 0.02f, 0.7f, random)};
	// A copy, since `twigs` grows below and may move its elements, which would leave a reference
	// dangling.
	const std::vector<Vec2> stem = twigs[0].path;
	for (int i = 0; i < plant.twigs; ++i) {
		// Each twig has its own slice of the stem and a chance place within it. Of 16 twigs,
		// number 8 starts between 0.49 and 0.54 of the way up.
		const float up = 0.06f + 0.86f * (float(i) + random.NextFloat()) / float(plant.twigs);
		// Sides alternate, and twigs get shorter upwards: the factor falls from about 1.08 at the
		// foot to 0.43 near the top.
		const float side = (i & 1) ? 1.f : -1.f,
					length = plant.reach * (1.12f - 0.75f * up) * random.Range(0.75f, 1.1f);
		const float way = lean + side * plant.angle * Engine::DegToRad * random.Range(0.7f, 1.3f);
		twigs.push_back(
			Grow(stem[size_t(up * float(stem.size() - 1))], way, length, -side * 0.018f, random.NextFloat(), random));
	}
	// Sets the order of painting. The stem, with its light of 0.7, ends up among the twigs, so
	// `twigs[0]` is no longer the stem after this.
	std::ranges::sort(twigs, {}, &Twig::light);
	return twigs;
}

Colour LeafColour(const Plant& plant, float light, Random& random) {
	const bool underside = random.NextFloat() < plant.undersides;
	const Colour colour =
		underside ? plant.underside : Lerp(plant.old, plant.young, 0.25f + 0.75f * random.NextFloat());
	return colour * ((0.62f + 0.42f * light) * random.Range(0.88f, 1.12f));
}

void Leaves(Picture& picture, const Plant& plant, const Twig& twig, Random& random) {
	// Steps from one pair of leaves to the next: 24 apart gives 3. At least 1, or a smaller
	// distance would give 0 and the loop would never end.
	const size_t each = std::max<size_t>(1, size_t(plant.apart / Step));
	for (size_t i = 1; i < twig.path.size(); i += each)
		for (const float side : {-1.f, 1.f}) {
			const Vec2 along = glm::normalize(twig.path[i] - twig.path[i - 1]);
			const float turn = side * plant.spread * Engine::DegToRad * random.Range(0.6f, 1.35f),
						length = plant.leaf.x * random.Range(0.7f, 1.1f);
			// Turns the twig's direction clockwise by `turn`, so side 1 puts the leaf on the
			// right.
			const Vec2 way{along.x * std::cos(turn) + along.y * std::sin(turn),
						   along.y * std::cos(turn) - along.x * std::sin(turn)};
			// Many are seen half from the side.
			LayInside(picture, {twig.path[i], twig.path[i] + way * length, plant.leaf.y * random.Range(0.6f, 1.05f),
								LeafColour(plant, twig.light, random), plant.widest});
		}
	// One more leaf points straight on, so that no twig ends bare.
	const Vec2 tip = twig.path.back(), way = glm::normalize(tip - twig.path[twig.path.size() - 2]);
	LayInside(picture,
			  {tip, tip + way * plant.leaf.x, plant.leaf.y, LeafColour(plant, twig.light, random), plant.widest});
}

/// Four different ones. What is transparent keeps the leaves' colour, so that they have no dark rims from afar.
template <class Draw>
Picture Sprays(Colour around, uint32_t seed, const Draw& draw) {
	Picture sheet({2 * Cell, 2 * Cell, 1}, around);
	for (int i = 0; i < 4; ++i) {
		// Starts with the surrounding colour at alpha 0, so only what is drawn becomes visible.
		Picture cell({Cell, Cell, 1}, around.WithAlpha(0));
		// Each cell has its own seed: sheet 201 uses 2010 to 2013. With seeds one apart, no two
		// sheets share any.
		Random random(seed * 10 + uint32_t(i));
		draw(cell, random);
		Paste(sheet, cell, (i & 1) * Cell, (i >> 1) * Cell);
	}
	return sheet;
}

Picture Sprays(const Plant& plant, uint32_t seed) {
	return Sprays(plant.old * 0.85f, seed, [&](Picture& cell, Random& random) {
		for (const Twig& twig : Branch(plant, random)) {
			DrawWood(cell, twig, 5, plant.wood * (0.6f + 0.4f * twig.light));
			Leaves(cell, plant, twig, random);
		}
	});
}

} // namespace

// clang-format off
Picture MaquisSprays() {
	// Named fields have to keep the order in which `Plant` declares them.
	return Sprays({.twigs = 17, .reach = 265, .angle = 58, .apart = 24, .leaf = {50, 23}, .widest = 0.55f, .spread = 52,
				   .young = {0.52f, 0.57f, 0.34f}, .old = {0.33f, 0.39f, 0.24f}, .underside = {0.60f, 0.66f, 0.44f},
				   .undersides = 0.12f, .wood = {0.42f, 0.32f, 0.24f}}, 201);
}
Picture OliveSprays() {
	return Sprays({.twigs = 16, .reach = 275, .angle = 52, .apart = 24, .leaf = {64, 13}, .widest = 0.5f, .spread = 38,
				   .young = {0.48f, 0.53f, 0.38f}, .old = {0.34f, 0.39f, 0.28f}, .underside = {0.62f, 0.66f, 0.56f},
				   .undersides = 0.28f, .wood = {0.48f, 0.43f, 0.36f}}, 202);
}
Picture CypressSprays() {
	// Leaves 8 apart stand at every step of the path; a smaller number would not make them denser.
	return Sprays({.twigs = 40, .reach = 285, .angle = 40, .apart = 8, .leaf = {22, 10}, .widest = 0.45f, .spread = 34,
				   .young = {0.34f, 0.42f, 0.25f}, .old = {0.20f, 0.28f, 0.17f}, .underside = {0.42f, 0.44f, 0.26f},
				   .undersides = 0.05f, .wood = {0.30f, 0.27f, 0.19f}}, 203);
}
// clang-format on

/// Tufts of needles all along the twigs, with air between them.
Picture PineSprays() {
	constexpr Colour Young{0.45f, 0.52f, 0.30f}, Old{0.22f, 0.30f, 0.17f}, Wood{0.44f, 0.33f, 0.25f};
	constexpr size_t Apart = 5; // steps from tuft to tuft
	// `Branch` reads only the twigs' number, reach and angle. The fields for leaves can be 0
	// because the needles are laid below without `Leaves`.
	const Plant plant{.twigs = 24,
					  .reach = 270,
					  .angle = 56,
					  .apart = 0,
					  .leaf = {0, 0},
					  .widest = 0,
					  .spread = 0,
					  .young = Young,
					  .old = Old,
					  .underside = Young,
					  .wood = Wood};
	return Sprays(Old, 204, [&](Picture& cell, Random& random) {
		for (const Twig& twig : Branch(plant, random)) {
			DrawWood(cell, twig, 5, Wood * (0.5f + 0.4f * twig.light));
			// The first tuft sits at a chance place from 5 on, so tufts of different twigs do not
			// line up and `at - 2` stays within the path.
			for (size_t at = Apart + size_t(random.Next(Apart)); at < twig.path.size(); at += Apart) {
				const Vec2 from = twig.path[at], along = from - twig.path[at - 2];
				const float light = random.Range(0.6f, 1.1f) * (0.7f + 0.3f * twig.light);
				for (int needle = 0; needle < 26; ++needle) {
					// x before y, as the angle is counted from upright; the sine and cosine below
					// match that.
					const float turn = std::atan2(along.x, along.y) + random.Range(-1.5f, 1.5f);
					const Colour green = Lerp(Old, Young, random.NextFloat()) * light;
					LayInside(cell, {from, from + Vec2(std::sin(turn), std::cos(turn)) * random.Range(24.f, 42.f), 3.6f,
									 green, 0.4f, 0.08f});
				}
			}
		}
	});
}

/// The colour comes from three bracts round each tiny flower.
Picture BougainvilleaSprays() {
	constexpr Colour Leaf_{0.33f, 0.47f, 0.20f}, Pale{0.93f, 0.36f, 0.62f}, Deep{0.72f, 0.12f, 0.42f};
	const Plant plant{.twigs = 14,
					  .reach = 235,
					  .angle = 50,
					  .apart = 32,
					  .leaf = {46, 26},
					  .widest = 0.4f,
					  .spread = 55,
					  .young = {0.50f, 0.62f, 0.27f},
					  .old = Leaf_,
					  .underside = Leaf_,
					  .wood = {0.42f, 0.33f, 0.24f}};
	return Sprays(Deep * 0.9f, 205, [&](Picture& cell, Random& random) {
		for (const Twig& twig : Branch(plant, random)) {
			DrawWood(cell, twig, 5, plant.wood);
			Leaves(cell, plant, twig, random);
			// Flowers leave the inner quarter of the twig free and then come at every third place,
			// 24 pixels apart.
			for (size_t i = twig.path.size() / 4; i < twig.path.size(); i += 3) {
				const Vec2 middle = twig.path[i] + Vec2(random.Range(-18.f, 18.f), random.Range(-18.f, 18.f));
				const Colour pink = Lerp(Deep, Pale, random.NextFloat()) * (0.75f + 0.3f * twig.light);
				const float turn = random.Range(0.f, 6.28f);
				for (int bract = 0; bract < 3; ++bract) {
					// 2.1 radians is about a third of a circle, so the three bracts spread evenly.
					const float way = turn + float(bract) * 2.1f;
					LayInside(cell, {middle, middle + Vec2(std::cos(way), std::sin(way)) * 30.f, 25,
									 pink * random.Range(0.88f, 1.1f), 0.45f});
				}
				LayInside(cell, {middle - Vec2(3, 0), middle + Vec2(3, 0), 6, {0.96f, 0.93f, 0.74f}, 0.5f});
			}
		}
	});
}

Picture LemonCanopy() {
	constexpr Grid grid{512, 512, 2000 / 512.f};
	Picture picture(grid, {0.10f, 0.14f, 0.07f});
	Random random(206);
	const auto anywhere = [&] { return grid.SizeMm() * Vec2{random.NextFloat(), random.NextFloat()}; };
	const auto lay = [&](Vec2 from, float length, float width, Colour colour, float widest) {
		const float way = random.Range(0.f, 6.28f);
		Lay(picture, {from, from + Vec2(std::cos(way), std::sin(way)) * length, width, colour, widest});
	};
	constexpr int Leaves = 2600;
	// Painted from the bottom up: the light rises from 0.42 to 1.07 with `high`. Lemons come at
	// every 52nd leaf once `high` passes 0.45, which makes 28 of them, and later leaves can still
	// cover parts of them.
	for (int i = 0; i < Leaves; ++i) {
		const float high = float(i) / Leaves;
		const Colour green = Lerp(Colour{0.22f, 0.32f, 0.14f}, Colour{0.47f, 0.56f, 0.26f}, random.NextFloat());
		lay(anywhere(), random.Range(95.f, 150.f), random.Range(38.f, 58.f), green * (0.42f + 0.65f * high), 0.45f);
		if (i % 52 == 40 && high > 0.45f)
			lay(anywhere(), 88, 66, Colour{0.95f, 0.80f, 0.18f} * (0.6f + 0.4f * high), 0.5f);
	}
	return picture;
}

} // namespace Torvella::Models::Coast
