#include "skins.h"

namespace Torvella::Models {

namespace {

constexpr Grid Casting{512, 512, 0.2f}, Fine{256, 256, 0.16f}, Sheet{256, 256, 0.24f};

/// Blotches with ragged borders on about a third of the surface.
Field Stains(Grid grid, float sizeMm, uint32_t seed) { return Step(Noise(grid, sizeMm, 6, seed, 0.72f), -0.5f, 1.7f); }

} // namespace

/// Nearly smooth, with the clouds in which the melt froze, a blasted grain, and a pore here and there.
PartSkin DieCast() {
	const Field grain = Noise(Casting, 0.7f, 2, 1, 0.6f), waves = Noise(Casting, 7, 3, 2),
				dirt = Stains(Casting, 26, 3);
	const Field flow = Noise(Casting, {22, 5}, 4, 4, 0.6f).Warped(Noise(Casting, 30, 2, 5), 9);
	const Field pores = Spots(Scatter(Casting, 3.2f, 6), 0.07f, 0.08f, 0.4f, grain * 0.12f);
	const Field scratches = Scratches(Casting, 110, 16, 7);
	return {grain * 0.015f + waves * 0.022f - pores * 0.08f - scratches * 0.02f,
			grain * 0.022f + flow * 0.022f - pores * 0.3f,
			Field(Casting, 0.9f) + flow * 0.045f + grain * 0.03f - dirt * 0.2f + scratches * 0.15f, dirt,
			scratches * 0.6f};
}

/// Every grain of the mould; the highest are rubbed bright, rust sits between them.
PartSkin SandCast() {
	const Field sand = Noise(Casting, 1.1f, 2, 11, 0.7f), lumps = Noise(Casting, 5, 3, 12);
	const Field rust = Stains(Casting, 22, 13) * Step(sand, 1.4f, -0.6f), rubbed = Step(sand + lumps * 0.4f, 0.7f, 2);
	return {sand * 0.055f + lumps * 0.05f, sand * 0.05f + lumps * 0.025f,
			Field(Casting, 0.88f) + sand * 0.05f - rust * 0.35f, rust, rubbed * 0.5f};
}

/// No two turns of the tool are alike: bands of sharper and duller cut.
PartSkin Turned() {
	const Field grooves = Noise(Fine, {40, 0.4f}, 1, 21), bands = Noise(Fine, {40, 3}, 3, 22, 0.8f);
	const Field dirt = Step(Noise(Fine, {40, 8}, 4, 23, 0.6f), -0.6f, 2.8f), scratches = Scratches(Fine, 26, 9, 24);
	return {grooves * 0.008f + bands * 0.003f - scratches * 0.008f, grooves * 0.018f + bands * 0.014f,
			Field(Fine, 0.93f) + bands * 0.03f - dirt * 0.12f - scratches * 0.15f, dirt, scratches * 0.5f};
}

/// Tumbled with a thousand others, then plated or blacked; dull where it has been handled.
PartSkin Plated() {
	const Field peel = Noise(Sheet, 0.9f, 2, 31), dents = Noise(Sheet, 6, 2, 32), dirt = Stains(Sheet, 18, 33);
	const Field scratches = Scratches(Sheet, 70, 9, 34);
	return {peel * 0.005f + dents * 0.008f - scratches * 0.01f, peel * 0.015f + dents * 0.012f,
			Field(Sheet, 0.94f) + peel * 0.02f - dirt * 0.2f - scratches * 0.1f, dirt, scratches * 0.55f};
}

PartSkin Moulded() {
	const Field grain = Noise(Sheet, 0.7f, 2, 41), dust = Stains(Sheet, 24, 42), scuffs = Scratches(Sheet, 45, 12, 43);
	return {grain * 0.011f - scuffs * 0.012f, grain * 0.03f,
			Field(Sheet, 0.94f) + grain * 0.02f - dust * 0.22f - scuffs * 0.2f, dust, scuffs * 0.5f};
}

} // namespace Torvella::Models
