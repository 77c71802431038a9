/*
 * Works out the colour of a surface point by point, from noise and from how the point lies, not
 * from pictures. Each brush is a function that takes the colour already in the texel and returns a
 * changed one, so a brush can work on what another has left. The material brushes lay dirt, wear
 * and shine over one another and finish by darkening corners; the marks tint only part of a
 * surface. Flat shapes and words are first turned into a bitmap, which is then looked up for each
 * texel.
 */
#include "brushes.h"

namespace Torvella::Models::Brushes {

using Engine::Lerp;
using Engine::Vec3;

namespace {

constexpr Colour Grime{0.15f, 0.125f, 0.10f}, Rust{0.40f, 0.22f, 0.12f}, Dust{0.68f, 0.65f, 0.59f},
	Glare{1, 0.98f, 0.94f};

// Noise from 0 to just below 1: each corner of the unit cell round the point gets a hashed value,
// and the eight are blended by nearness. The same place gives the same value, so patterns stay
// put.
float Lattice(Vec3 at) {
	const Vec3 low = glm::floor(at), part = glm::smoothstep(Vec3(0), Vec3(1), at - low);
	// Through int first, since a negative float has no defined conversion to unsigned. Cell -1
	// wraps round and its neighbour is 0 again, so the noise has no seam there.
	const glm::uvec3 cell{glm::ivec3(low)};
	float sum = 0;
	for (uint32_t corner = 0; corner < 8; ++corner) {
		const glm::uvec3 step{corner & 1, corner >> 1 & 1, corner >> 2}, p = cell + step;
		uint32_t hash = p.x * 0x8da6b343u ^ p.y * 0xd8163841u ^ p.z * 0xcb1ab31fu;
		hash = (hash ^ hash >> 15) * 0x2c1b3c6du;
		const Vec3 weight = glm::mix(1.f - part, part, Vec3(step));
		sum += float(hash >> 8) / float(1 << 24) * weight.x * weight.y * weight.z;
	}
	return sum;
}

/// To the nearest edge of the shape's box, mm.
float ToEdge(const Texel& texel) {
	const Vec3 to = glm::min(texel.own - texel.box.min, texel.box.max - texel.own);
	// The middle one of the three distances. On a face one of them is 0, so the next is the way to
	// the edge: 0, 5 and 20 give 5.
	return std::max(std::min(to.x, to.y), std::min(std::max(to.x, to.y), to.z));
}

/// How far the surface is turned aside and up, as the eye sees it; no surface is quite even.
Vec2 Slant(const Texel& texel, float uneven) {
	const Vec3 side = glm::normalize(glm::cross(Engine::Up, texel.toEye)), up = glm::cross(texel.toEye, side);
	const Vec2 waves(Lattice(texel.place / 42.f), Lattice(texel.place / 55.f + 9.f));
	return Vec2(glm::dot(texel.normal, side), glm::dot(texel.normal, up)) + (waves - 0.5f) * uneven;
}

/// The lamps as a round surface mirrors them, 0..1. A flat face would show them all over or not at all.
float Glint(const Texel& texel) {
	const Vec3 own = glm::abs(texel.ownNormal);
	const Vec2 slant = Slant(texel, 0.12f);
	// The last factor is 0 on faces square to the shape's axes and full once the normal leans
	// about 10 degrees from them.
	return std::max(Peak(slant.x, 0.36f, 0.13f) * Ramp(slant.y, -0.75f, -0.4f), Peak(slant.y, 0.5f, 0.14f)) *
		   Ramp(std::max({own.x, own.y, own.z}), 1, 0.985f);
}

Colour InCorners(Colour colour, const Texel& texel, float strength) {
	return Lerp(colour, colour * Colour{0.36f, 0.32f, 0.28f}, strength * Ramp(texel.open, 0.98f, 0.3f));
}

/// Flat triangles as black and white pixels.
class Stencil {
public:
	explicit Stencil(const Skin& flat) {
		Vec2 max(-INFINITY);
		for (const Point3 p : flat.points) min = glm::min(min, Vec2(p)), max = glm::max(max, Vec2(p));
		// Half a millimetre, or coarser for shapes more than 800 mm across the diagonal, which
		// keeps either side of the bitmap to about 1600 pixels.
		pixelMm = std::max(0.5f, glm::distance(min, max) / 1600);
		size = glm::ivec2((max - min) / pixelMm) + 1;
		covered.resize(size_t(size.x * size.y));
		const auto corner = [&](size_t i) { return (Vec2(flat.points[flat.corners[i]]) - min) / pixelMm; };
		for (size_t i = 0; i < flat.corners.size(); i += 3) Fill(corner(i), corner(i + 1), corner(i + 2));
	}
	/// How much of a square is covered, 0..1.
	float Cover(Vec2 middle, float sizeMm) const {
		float sum = 0;
		for (int k = 0; k < 9; ++k) {
			// Nine samples, a third of the square apart, soften the print's edge. Rounding down
			// matters: plain truncation would take a place just outside the low edge for pixel 0.
			const glm::ivec2 p(glm::floor((middle + Vec2(k % 3 - 1, k / 3 - 1) * sizeMm / 3.f - min) / pixelMm));
			sum += p.x >= 0 && p.y >= 0 && p.x < size.x && p.y < size.y && covered[size_t(p.y * size.x + p.x)];
		}
		return sum / 9;
	}

private:
	void Fill(Vec2 a, Vec2 b, Vec2 c) {
		const glm::ivec2 low(glm::min(a, glm::min(b, c))), high(glm::max(a, glm::max(b, c)));
		for (int y = low.y; y <= high.y; ++y)
			for (int x = low.x; x <= high.x; ++x) {
				const Vec2 p = Vec2(x, y) + 0.5f;
				const auto left = [&](Vec2 from, Vec2 to) {
					return (to - from).x * (p - from).y > (to - from).y * (p - from).x;
				};
				// A pixel counts when its centre is on the same side of all three edges, whichever
				// way round the triangle runs.
				if (left(a, b) == left(b, c) && left(b, c) == left(c, a)) covered[size_t(y * size.x + x)] = true;
			}
	}
	Vec2 min{INFINITY};
	float pixelMm;
	glm::ivec2 size;
	std::vector<bool> covered;
};

/// The place of a print that a texel shows, if any.
std::optional<Vec2> OnPrint(const Texel& texel, Lying lying) {
	const Vec3 p = texel.own - texel.box.Centre(), normal = texel.ownNormal;
	if (lying == Lying::OnTop && normal.y > 0.6f) return Vec2(-p.x, -p.z);
	if (lying == Lying::OnFront && std::abs(normal.z) > 0.6f) return Vec2(normal.z > 0 ? -p.x : p.x, p.y);
	if (lying == Lying::Around && std::abs(normal.y) < 0.8f)
		return Vec2(-std::atan2(p.x, p.z) * texel.box.Size().x / 2, p.y);
	return std::nullopt;
}

} // namespace

float Clouds(Vec3 at, Vec3 sizeMm) {
	const Vec3 p = at / sizeMm;
	// The weights add up to 1, so the sum keeps the range of the noise; the thresholds in the
	// brushes count on that.
	return 0.52f * Lattice(p) + 0.3f * Lattice(p * 2.3f + 7.f) + 0.18f * Lattice(p * 5.1f + 3.f);
}
// `from` may be the larger, and then the ramp falls as the value grows: from 380 to 0, a value of
// 95 gives 0.84. The two must differ, as their difference divides.
float Ramp(float value, float from, float to) { return glm::smoothstep(0.f, 1.f, (value - from) / (to - from)); }
// 1 at the middle, 0.37 one width away, 0.02 at two.
float Peak(float value, float middle, float width) {
	return std::exp(-(value - middle) * (value - middle) / (width * width));
}

// Materials

Brush Enamel(float wear) {
	return {[=](const Texel& texel) {
		const Vec3 p = texel.place, size = texel.box.Size();
		const float large = Clouds(p, 210), ragged = Clouds(p, 15), knocked = Ramp(Clouds(p + 500.f, 95), 0.4f, 0.7f);
		Colour colour = texel.colour * (0.9f + 0.2f * large);
		colour = Lerp(colour, Dust, 0.2f * wear * Ramp(texel.normal.y, 0.5f, 1) * large);
		colour = Lerp(colour, Grime, wear * 0.3f * Ramp(Clouds(p, {45, 330, 45}) + 0.5f * large, 0.75f, 1.15f));
		colour = Lerp(colour, Grime, wear * 0.45f * Ramp(p.y, 380, 0) * (0.3f + large));
		colour = Lerp(colour, Glare, 0.36f * Glint(texel) * (1.3f - ragged));
		// Paint goes first at the edges: down to rust, and to bright steel where it is rubbed.
		const float margin = std::min(14.f, 0.02f * (size.x + size.y + size.z) + 2),
					chip = ragged + wear * knocked * (0.04f + 0.42f * Ramp(ToEdge(texel), margin, 1));
		// With full wear in a knocked place, noise of 0.5 makes 0.96 at an edge, which is all rust
		// and partly steel, but only 0.54 beyond the margin, which is sound paint. Steel needs
		// more than rust does, so a rim of rust stays round it.
		colour = Lerp(colour, Rust * 0.75f, 0.85f * Ramp(chip, 0.78f, 0.83f) * Ramp(wear, 0, 0.4f));
		colour = Lerp(colour, {0.48f, 0.48f, 0.48f}, Ramp(chip, 0.93f, 1));
		return InCorners(colour, texel, 0.75f);
	}};
}

Brush Polished(float wear) {
	return {[=](const Texel& texel) {
		// Metal shows the room: a dark floor, the black of the horizon, and lamps and windows above and beside.
		const Vec2 slant = Slant(texel, 0.75f);
		// A face turned straight to the eye gets about 0.57 of its colour.
		const float mirrored = 0.5f + 0.3f * Ramp(slant.y, -0.15f, 0.3f) + 0.55f * Peak(slant.y, 0.5f, 0.25f) +
							   0.55f * Peak(slant.x, 0.38f, 0.2f) - 0.3f * Peak(slant.x, -0.3f, 0.2f) -
							   0.3f * Ramp(slant.y, -0.3f, -0.7f);
		// The sum can fall below 0 for faces turned well down, hence the floor of 0.14; above 0.95
		// the metal's own colour gives way to the lamps.
		Colour colour = Lerp(texel.colour * std::max(mirrored, 0.14f), Glare, Ramp(mirrored, 0.95f, 1.5f));
		colour = Lerp(colour, Rust * 0.7f,
					  wear * 0.7f * Ramp(Clouds(texel.place, 9) + Clouds(texel.place, 70), 0.95f, 1.5f));
		return InCorners(colour, texel, 0.35f);
	}};
}

Brush Casting() {
	return {[](const Texel& texel) {
		const Colour colour = texel.colour * (0.78f + 0.4f * Clouds(texel.place, 18));
		return InCorners(Lerp(colour, Glare, 0.5f * Ramp(ToEdge(texel), 2.5f, 0.8f)), texel, 0.4f);
	}};
}

Brush Timber(float wear) {
	return {[=](const Texel& texel) {
		const Vec3 size = texel.box.Size();
		Vec3 fibre(8);
		// The grain runs along the longest side; of equal sides x comes before y, and y before z.
		fibre[size.x >= std::max(size.y, size.z) ? 0 : size.y >= size.z ? 1 : 2] = 260;
		const Vec3 p = texel.own + glm::floor(texel.box.Centre()) * 7.f; // no two are cut from the same place
		const float grain = Clouds(p, fibre), large = Clouds(texel.place, 190);
		Colour colour = texel.colour * (0.62f + 0.45f * grain + 0.3f * Clouds(p, fibre * 4.f));
		colour = Lerp(colour, Grime, wear * 0.62f * Ramp(large + 0.35f * grain, 0.6f, 1));
		colour = Lerp(colour, Grime, wear * 0.5f * Ramp(Clouds(p, fibre * 0.3f + 45.f), 0.66f, 0.8f));
		colour = Lerp(colour, Dust, wear * 0.5f * Ramp(ToEdge(texel), 5, 0.5f) * Ramp(Clouds(p, 60), 0.35f, 0.65f));
		return InCorners(Lerp(colour, Glare, 0.14f * Glint(texel)), texel, 0.9f);
	}};
}

Brush Cardboard() {
	return {[](const Texel& texel) {
		const Vec3 p = texel.own - texel.box.Centre();
		const bool taped = std::abs(p.x) < 26 && texel.own.y > texel.box.max.y - 0.22f * texel.box.Size().y;
		Colour colour = texel.colour * (0.88f + 0.24f * Clouds(texel.place, 130)) * (taped ? 0.84f : 1);
		if (texel.ownNormal.y > 0.9f) colour = colour * (1 - 0.45f * Peak(p.x, 0, 3)); // where the flaps meet
		colour =
			Lerp(colour, Grime, 0.3f * Ramp(Clouds(texel.place, 170) - p.y / texel.box.Size().y * 0.3f, 0.55f, 0.8f));
		colour = Lerp(colour, Dust, 0.6f * Ramp(ToEdge(texel), 9, 1) * Clouds(texel.place, 40));
		return InCorners(colour, texel, 0.6f);
	}};
}

Brush Fabric(float wear) {
	return {[=](const Texel& texel) {
		// The red of the tint shifts the pattern, so that cloths of different colours don't crease
		// alike: 0.01 more moves it by 9 mm. This needs an even colour underneath; one that varied
		// from place to place would tear the pattern up.
		const Vec3 p = texel.own + texel.colour.r * 900;
		// Near 0 only where the noise crosses its middle value, which draws thin winding lines.
		const float crease = std::abs(Clouds(p, {45, 45, 110}) - 0.5f);
		Colour colour = texel.colour * (1 - 0.2f * wear * Ramp(crease, 0.07f, 0)) * (0.96f + 0.08f * Lattice(p / 3.f));
		colour = Lerp(colour, Grime * 1.4f, wear * 0.45f * Ramp(Clouds(p, 120), 0.42f, 0.7f));
		colour = Lerp(colour, Grime, wear * 0.75f * Ramp(Clouds(p + 300.f, 50), 0.58f, 0.7f));
		return InCorners(colour, texel, 0.9f);
	}};
}

Brush Tread(Colour wall) {
	return {[=](const Texel& texel) {
		const Vec3 p = texel.own - texel.box.Centre();
		const float radius = glm::length(Vec2(p)), turn = std::atan2(p.y, p.x);
		// A whole number of grooves to the turn, so that they meet where the angle jumps from pi
		// to -pi. The distance from the middle plane slants them to a V.
		const float groove = Ramp(std::sin(turn * 36 + std::abs(p.z) * 0.12f), 0.3f, 0.7f) * Ramp(radius, 178, 186);
		Colour colour = Lerp(texel.colour, wall, Ramp(radius, 170, 165));
		colour = Lerp(colour, Dust, 0.3f * Clouds(texel.place, 70) * Ramp(radius, 170, 195) + 0.16f * Glint(texel));
		return InCorners(colour * (1 - 0.6f * groove), texel, 0.6f);
	}};
}

// Marks

Brush Smudge(Point3 at, Point3 reach, float strength, Colour dirt) {
	return {[=](const Texel& texel) {
		const float off = glm::length((texel.own - Vec3(at)) / Vec3(reach));
		// The noise takes at most 0.35 off, and 1.4 - 0.35 = 1.05 would leave less than a
		// hundredth of the dirt, so nothing visible is cut off here.
		if (off > 1.4f) return texel.colour;
		return Lerp(texel.colour, dirt,
					strength * Ramp(off + 0.7f * (Clouds(texel.place, {24, 50, 24}) - 0.5f), 1.1f, 0));
	}};
}

Brush Runs(Colour colour, float lengthMm, float share) {
	return {[=](const Texel& texel) {
		if (texel.normal.y > 0.9f) return texel.colour;
		// Height hardly counts, so a streak keeps nearly the same noise, and so its length, all
		// the way down.
		const Vec3 above = texel.place * Vec3(1, 0.03f, 1);
		const float length = lengthMm * Ramp(Lattice(above / 13.f), 0.45f, 1.05f) *
							 Ramp(Lattice(above / 110.f), 0.85f - share, 1.15f - share);
		// Full for the upper half of the streak, then fading out. The 1 keeps the division sound
		// where the length is 0.
		return Lerp(texel.colour, colour, 0.85f * Ramp((texel.box.max.y - texel.own.y) / (length + 1), 1, 0.5f));
	}};
}

Brush Dent(Point3 at, float radiusMm) {
	return {[=](const Texel& texel) {
		// Its upper half is turned from the light, its lower half towards it.
		const Vec3 off = (texel.own - Vec3(at)) / radiusMm;
		// Positive above the middle, negative below it, and fading to nothing outwards; the sign
		// picks shade or light in the next line.
		const float turned = 2.6f * (off.y + 0.3f * off.x) * Peak(glm::length(off * Vec3(0.8f, 1.3f, 0.8f)), 0, 0.7f);
		return turned > 0 ? texel.colour * (1 - 0.45f * turned) : Lerp(texel.colour, Glare, -0.2f * turned);
	}};
}

Brush Print(const Skin& flat, Colour ink, Lying lying) {
	// The bitmap is drawn once, when the brush is made, and copies of the brush share it.
	return {[stencil = std::make_shared<const Stencil>(flat), ink, lying](const Texel& texel) {
		const std::optional<Vec2> at = OnPrint(texel, lying);
		return at ? Lerp(texel.colour, ink, ink.a * stencil->Cover(*at, texel.sizeMm)) : texel.colour;
	}};
}

Brush Print(const Outline& shape, Colour ink, Lying lying) { return Print(Cutout(shape), ink, lying); }

Brush Words(std::string_view text, Script script, double height, Vec2 at, Colour ink, Lying lying) {
	return Print(Placed(Typeset(text, script, height), {at, 0}), ink, lying);
}

} // namespace Torvella::Models::Brushes
