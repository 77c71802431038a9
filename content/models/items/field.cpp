/*
 * Builds tiling textures from grids of numbers. Noise, Scatter and Scratches make fields from a
 * seed, the blur, warp, step and arithmetic functions reshape them, and Picture::ToTexture,
 * ToNormals and MetalAndGloss turn the results into bytes, four to a pixel. Coordinates outside
 * the tile are folded back by Wrapped, and lattices have a whole number of cells, which is what
 * keeps the borders free of seams. Functions that combine fields pair their pixels by index
 * without a check, so these must come from grids of the same size.
 */
#include "field.h"

namespace Torvella::Models {

using namespace Engine;

// The remainder in C++ takes the sign of the dividend, so a negative one is lifted by one count:
// −1 in 8 becomes 7, −9 also 7. The count must be above 0.
static int Wrapped(int value, int count) {
	value %= count;
	return value < 0 ? value + count : value;
}

float Field::At(int x, int y) const {
	return values[size_t(Wrapped(y, grid.height)) * size_t(grid.width) + size_t(Wrapped(x, grid.width))];
}

/// Means over a window that slides along a line; three times over they come near to a soft blur.
static void SlideMean(float* first, size_t count, size_t stride, int reach, std::vector<float>& line) {
	// The line is copied first, because the window still needs old values where new ones have
	// already been written. The caller lends the buffer so that it is not allocated anew for each
	// row and column.
	line.resize(count);
	for (int pass = 0; pass < 3; ++pass) {
		for (size_t i = 0; i < count; ++i) line[i] = first[i * stride];
		double sum = 0;
		for (int i = -reach; i <= reach; ++i) sum += line[size_t(Wrapped(i, int(count)))];
		for (int i = 0; i < int(count); ++i) {
			first[size_t(i) * stride] = float(sum / (2 * reach + 1));
			// Moves the window on by one instead of summing it afresh, so the cost does not grow
			// with the reach. With reach 1 at i = 0 the window is −1, 0, 1: value 2 comes in and
			// value −1 goes out.
			sum += line[size_t(Wrapped(i + reach + 1, int(count)))] - line[size_t(Wrapped(i - reach, int(count)))];
		}
	}
}

Field Field::Blurred(float mm) const {
	Field result = *this;
	// Half the window, in pixels: 10 mm at 0.5 mm a pixel gives reach 10, a window of 21 pixels.
	// The least reach is 1, so even 0 mm blurs a little.
	const int reach = std::max(1, int(std::lround(mm / grid.pixelMm / 2)));
	const size_t width = size_t(grid.width), height = size_t(grid.height);
	std::vector<float> line;
	// Rows first, then columns over that result; together they blur in both directions at far less
	// cost than a square window.
	for (size_t y = 0; y < height; ++y) SlideMean(&result.values[y * width], width, 1, reach, line);
	for (size_t x = 0; x < width; ++x) SlideMean(&result.values[x], height, width, reach, line);
	return result;
}

Field Field::Halved() const {
	// The pixel size doubles, so the tile measures the same in mm. Width and height must be even:
	// the loops write one value for every two pixels begun, and an odd side would give more values
	// than the result holds.
	Field result({grid.width / 2, grid.height / 2, grid.pixelMm * 2});
	size_t i = 0;
	for (int y = 0; y < grid.height; y += 2)
		for (int x = 0; x < grid.width; x += 2)
			result.values[i++] = (At(x, y) + At(x + 1, y) + At(x, y + 1) + At(x + 1, y + 1)) / 4;
	return result;
}

Field Field::Warped(const Field& by, float mm) const {
	Field result(grid);
	// The shifts are given in mm but the sampling below counts in pixels.
	const float pixels = mm / grid.pixelMm;
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			// The second way is the same field seen elsewhere.
			const float u = float(x) + by.values[i] * pixels,
						v = float(y) + by.At(x + grid.width / 2, y + grid.height / 3) * pixels;
			// Rounds down, not towards zero, so the shares s and t stay within 0..1 left of the
			// border too: u = −0.25 gives left = −1 and s = 0.75. At then wraps the −1.
			const int left = FloorToInt(u), low = FloorToInt(v);
			const float s = u - float(left), t = v - float(low);
			result.values[i] = (At(left, low) * (1 - s) + At(left + 1, low) * s) * (1 - t) +
							   (At(left, low + 1) * (1 - s) + At(left + 1, low + 1) * s) * t;
		}
	return result;
}

static float ToSegment(Vec2 p, Vec2 a, Vec2 b) {
	const Vec2 along = b - a;
	// Clamping holds the foot of the perpendicular between the two ends. The small floor keeps a
	// segment without length from dividing by zero; the distance is then that to a.
	const float t = std::clamp(glm::dot(p - a, along) / std::max(glm::dot(along, along), 1e-6f), 0.f, 1.f);
	return glm::distance(p, a + along * t);
}

// Visits the box around the path, widened by the reach. The path needs at least one point. If the
// box is larger than the tile, a pixel is visited more than once, so a mark should bear being
// repeated.
void Field::ForEachNear(std::span<const Vec2> pathMm, float reachMm, const std::function<void(float&, float)>& call) {
	Vec2 min = pathMm[0], max = pathMm[0];
	for (const Vec2 p : pathMm) min = glm::min(min, p), max = glm::max(max, p);
	const auto pixel = [&](float mm) { return FloorToInt(mm / grid.pixelMm); };
	for (int y = pixel(min.y - reachMm); y <= pixel(max.y + reachMm); ++y)
		for (int x = pixel(min.x - reachMm); x <= pixel(max.x + reachMm); ++x) {
			const Vec2 here = (Vec2(x, y) + 0.5f) * grid.pixelMm;
			// Starts from the first point, so that a path of a single point draws a dot.
			float distance = glm::distance(here, pathMm[0]);
			for (size_t i = 1; i < pathMm.size(); ++i)
				distance = std::min(distance, ToSegment(here, pathMm[i - 1], pathMm[i]));
			if (distance >= reachMm) continue;
			// Distances are measured in the path's own unwrapped coordinates and the place is
			// wrapped only here; a stroke that leaves the tile on one side thus comes in on the
			// other.
			call(values[size_t(Wrapped(y, grid.height)) * size_t(grid.width) + size_t(Wrapped(x, grid.width))],
				 distance);
		}
}

// The left field is taken by value and becomes the result; its grid is kept.
Field operator+(Field a, const Field& b) {
	for (size_t i = 0; i < a.values.size(); ++i) a.values[i] += b.values[i];
	return a;
}
Field operator-(Field a, const Field& b) {
	for (size_t i = 0; i < a.values.size(); ++i) a.values[i] -= b.values[i];
	return a;
}
Field operator*(Field a, const Field& b) {
	for (size_t i = 0; i < a.values.size(); ++i) a.values[i] *= b.values[i];
	return a;
}
Field operator*(Field a, float factor) {
	for (float& value : a.values) value *= factor;
	return a;
}
Field Step(const Field& field, float from, float to) {
	return field.With([=](float value) {
		// With `from` above `to` both differences change sign, which turns the ramp round: from 1
		// to 0, the value 0.25 gives t = 0.75 and a result of about 0.84. Equal limits would
		// divide by zero.
		const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
		return t * t * (3 - 2 * t);
	});
}

/// Every corner of a lattice has a slope of its own; between them it is blended.
static void AddClouds(Field& to, int cellsX, int cellsY, float strength, uint32_t seed) {
	Random random(seed);
	std::vector<Vec2> slopes(size_t(cellsX) * size_t(cellsY));
	for (Vec2& slope : slopes) {
		const float angle = random.Range(0.f, 2 * Pi);
		slope = Vec2(std::cos(angle), std::sin(angle)) * strength;
	}
	// Its first and second derivatives are 0 at both ends, so neighbouring cells join without a
	// visible crease.
	const auto eased = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
	struct Column {
		int left, right;
		float part, eased;
	};
	std::vector<Column> columns;
	for (int x = 0; x < to.grid.width; ++x) {
		const float at = (float(x) + 0.5f) * float(cellsX) / float(to.grid.width);
		const int left = int(at);
		// The columns are worked out once, as all rows share them. The last cell's right corner is
		// corner 0, which closes the tile: with 256 pixels and 4 cells, x = 255 lies at 3.99,
		// between corners 3 and 0.
		columns.push_back({left, (left + 1) % cellsX, at - float(left), eased(at - float(left))});
	}
	float* value = to.values.data();
	for (int y = 0; y < to.grid.height; ++y) {
		const float at = (float(y) + 0.5f) * float(cellsY) / float(to.grid.height);
		const int row = int(at);
		const float v = at - float(row), ease = eased(v);
		const Vec2 *below = &slopes[size_t(row) * size_t(cellsX)],
				   *above = &slopes[size_t((row + 1) % cellsY) * size_t(cellsX)];
		for (const Column& c : columns) {
			const Vec2 a = below[c.left], b = below[c.right], d = above[c.left], e = above[c.right];
			// Each corner adds its slope times the way from that corner, so the noise is 0 on the
			// corners themselves and swells between them.
			const float u = c.part, low = a.x * u + a.y * v, lowRight = b.x * (u - 1) + b.y * v,
						high = d.x * u + d.y * (v - 1), highRight = e.x * (u - 1) + e.y * (v - 1);
			const float from = low + (lowRight - low) * c.eased, up = high + (highRight - high) * c.eased;
			*value++ += from + (up - from) * ease;
		}
	}
}

Field Noise(Grid grid, Vec2 sizeMm, int octaves, uint32_t seed, float rough) {
	Field sum(grid);
	// How many clouds fit into the tile. Rounded to whole cells below, and at least one, or the
	// pattern would not close. A 400 mm tile with 100 mm clouds and three octaves gets 4, 8 and 16
	// cells, at strengths 1.6, 0.8 and 0.4 when rough is 0.5.
	const Vec2 cells = grid.SizeMm() / sizeMm;
	float strength = 1.6f; // so that single clouds reach about ±1
	for (int i = 0; i < octaves; ++i, strength *= rough)
		AddClouds(sum, std::max(1, RoundToInt(cells.x * float(1 << i))),
				  std::max(1, RoundToInt(cells.y * float(1 << i))), strength, seed * 16 + uint32_t(i));
	return sum;
}

Grains Scatter(Grid grid, float sizeMm, uint32_t seed) {
	// At least three cells each way, so that the nine cells searched around a pixel are nine
	// different ones after wrapping.
	const int cellsX = std::max(3, RoundToInt(grid.SizeMm().x / sizeMm)),
			  cellsY = std::max(3, RoundToInt(grid.SizeMm().y / sizeMm));
	struct Grain {
		Vec2 place;
		float chance;
	};
	Random random(seed);
	std::vector<Grain> grains(size_t(cellsX) * size_t(cellsY));
	for (Grain& grain : grains) {
		const float x = random.NextFloat(), y = random.NextFloat();
		grain = {{x, y}, random.NextFloat()};
	}
	Grains result{Field(grid), Field(grid)};
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			const Vec2 at{(float(x) + 0.5f) * float(cellsX) / float(grid.width),
						  (float(y) + 0.5f) * float(cellsY) / float(grid.height)};
			const int column = int(at.x), row = int(at.y);
			float nearest = 99, chance = 0;
			for (int r = row - 1; r <= row + 1; ++r)
				for (int c = column - 1; c <= column + 1; ++c) {
					const Grain& grain = grains[size_t(Wrapped(r, cellsY) * cellsX + Wrapped(c, cellsX))];
					// Uses the unwrapped cell numbers, so a grain from across the border counts at
					// its place beside the tile, not at the far side.
					const Vec2 way = Vec2(c, r) + grain.place - at;
					const float squared = glm::dot(way, way);
					if (squared < nearest) nearest = squared, chance = grain.chance;
				}
			// Measured in cells and scaled by the size asked for. As cells are rounded to a whole
			// number, the mm are approximate: a 100 mm tile with 30 mm grains has 3 cells of 33.3
			// mm, counted as 30.
			result.middle.values[i] = std::sqrt(nearest) * sizeMm;
			result.chance.values[i] = chance;
		}
	return result;
}

Field Spots(const Grains& grains, float share, float smallMm, float largeMm, const Field& wobble) {
	const float soft = grains.middle.grid.pixelMm * 1.2f;
	return grains.middle.With(
		[=](float middle, float chance, float bend) {
			// The chance belongs to the nearest grain, so a grain is in or out as a whole, and a
			// spot ends where another grain is nearer. A share of 0 leaves here before it could
			// divide.
			if (chance >= share) return 0.f;
			// Spreads the chosen chances over 0..1 again and cubes them to favour small spots:
			// share 0.2 and chance 0.1 give 0.5, cubed 0.125, so between 1 and 5 mm the radius is
			// 1.5.
			const float large = chance / share, radius = smallMm + (largeMm - smallMm) * large * large * large;
			return std::clamp((radius + bend - middle) / soft + 0.5f, 0.f, 1.f);
		},
		grains.chance, wobble);
}

Picture& Picture::Shade(const Field& factor) {
	// Colours may leave 0..1 here; PackedColour clamps them when the texture is made.
	for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = pixels[i] * (1 + factor.values[i]);
	return *this;
}
Picture& Picture::Cover(Colour colour, const Field& mask) {
	for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = Lerp(pixels[i], colour, mask.values[i]);
	return *this;
}

Picture& Picture::CutOut(const Field& mask) {
	// Replaces the alpha instead of multiplying it, so a second mask overrides the first.
	for (size_t i = 0; i < pixels.size(); ++i) pixels[i].a = mask.values[i];
	return *this;
}

/// In steps that nobody sees: the picture's file gets a third smaller.
static uint8_t PackedColour(float value) { return uint8_t(3 * std::lround(Clamp01(value) * 85)); }

TexturePtr Picture::ToTexture(std::string name) const {
	Bytes bytes;
	bytes.reserve(pixels.size() * 4);
	for (const Colour& c : pixels)
		bytes.insert(bytes.end(), {PackedColour(c.r), PackedColour(c.g), PackedColour(c.b), PackedColour(c.a)});
	return Texture::Create(std::move(name), grid.width, grid.height, bytes);
}

TexturePtr ToNormals(std::string name, const Field& heightMm) {
	const Field upright(heightMm.grid);
	return ToNormals(std::move(name), heightMm, upright, upright);
}

TexturePtr ToNormals(std::string name, const Field& heightMm, const Field& along, const Field& up) {
	const Grid grid = heightMm.grid;
	Bytes bytes;
	bytes.reserve(heightMm.values.size() * 4);
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x) {
			// The rise between the neighbours on both sides, two pixels apart. At wraps, so the
			// normals tile as the heights do.
			const Vec2 slope =
				Vec2(heightMm.At(x + 1, y) - heightMm.At(x - 1, y), heightMm.At(x, y + 1) - heightMm.At(x, y - 1)) /
				(2 * grid.pixelMm);
			// As long as the normal's way out is 1, it needs no room in the file.
			const auto packed = [](float value) {
				// Zero lands exactly on 128 and the ends on 2 and 254, so both directions have
				// equal room: 0.5 becomes 32 steps, thus 192.
				return uint8_t(128 + 2 * std::clamp(std::lround(value * 63.5f), -63l, 63l));
			};
			bytes.insert(bytes.end(), {packed(along.At(x, y) - slope.x), packed(up.At(x, y) - slope.y), 255, 255});
		}
	Texture::Options options;
	// The bytes are directions, not colours; decoding them as sRGB would bend them and move the
	// middle away from 128.
	options.srgb = false;
	return Texture::Create(std::move(name), grid.width, grid.height, bytes, options);
}

Field Scratches(Grid grid, int count, float longestMm, uint32_t seed) {
	Field marks(grid);
	Engine::Random random(seed);
	for (int i = 0; i < count; ++i) {
		// The cube makes most strokes short: 0.5 becomes 0.125. The four pieces together measure
		// 0.04 to 1.04 times the longest length.
		const float size = std::pow(random.NextFloat(), 3.f), strength = 0.2f + 0.6f * random.NextFloat();
		const float bend = 0.25f * (random.NextFloat() - 0.5f), step = longestMm * (0.04f + size) / 4;
		float heading = 2 * Engine::Pi * random.NextFloat();
		std::vector<Vec2> path{grid.SizeMm() * Vec2{random.NextFloat(), random.NextFloat()}};
		for (int piece = 0; piece < 4; ++piece, heading += bend)
			path.push_back(path.back() + step * Vec2{std::cos(heading), std::sin(heading)});
		// Takes the stronger mark instead of adding, so crossings grow no brighter and a pixel
		// visited twice does no harm.
		marks.Draw(path, 0, grid.pixelMm, [&](float& mark, float cover) { mark = std::max(mark, cover * strength); });
	}
	return marks;
}

Engine::Bytes MetalAndGloss(const Field& metal, const Field& gloss) {
	Engine::Bytes bytes;
	const auto packed = [](float value) { return uint8_t(std::lround(Engine::Clamp01(value) * 255)); };
	for (size_t i = 0; i < metal.values.size(); ++i)
		bytes.insert(bytes.end(), {packed(metal.values[i]), 0, 0, packed(gloss.values[i])});
	return bytes;
}

} // namespace Torvella::Models
