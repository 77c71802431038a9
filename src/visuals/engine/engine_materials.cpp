/*
 * Computes the surfaces of engine parts from repeating noise and turns them into lit materials.
 * Get is the usual way in: it takes a material from its cache, else from the resources, else has
 * Generate fill the maps, which are packed into textures and set on a new material. A kind selects
 * its recipe, and the recipe selects the function that computes each pixel. Those functions depend
 * only on the recipe and the pixel's place, so pixels can be computed in any order and on several
 * cores.
 */
#include "visuals/engine/engine_materials.h"

#include "engine/core/parallel.h"
#include "engine/core/resources.h"

/// Surfaces of engine parts, drawn pixel by pixel.
namespace Torvella::AllodolaSim {

using namespace Engine;
using Materials = PBRWorkshopMaterials;
using Maps = Materials::Maps;

// Noise

static int Wrapped(int value, int period) { return ((value % period) + period) % period; }
// Flat at both ends, so neighbouring noise cells meet without a crease.
static float Eased(float t) { return SmoothStep(0, 1, t); }

// The same three numbers give the same value, from 0 to 1. The products wrap around, which
// unsigned arithmetic allows. The shifts go through int32_t to draw in copies of the sign bit; a
// plain unsigned shift would change the patterns.
float Materials::Hash(int x, int y, int seed) {
	uint32_t a = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(seed) * 1442695041u;
	a ^= uint32_t(int32_t(a) >> 13);
	a *= 1274126177u;
	a ^= uint32_t(int32_t(a) >> 16);
	return float(double(a & 0x7fffffffu) / 2147483648.0);
}

// Blends the hashed values at the four corners of a lattice cell. The lattice repeats after px by
// py cells, which must be at least 1: with px 4, x = 3.5 lies between corners 3 and 0, so the
// right edge runs on into the left.
float Materials::VNoise(float x, float y, int px, int py, int seed) {
	const int x0 = FloorToInt(x), y0 = FloorToInt(y);
	const int ix = Wrapped(x0, px), ix1 = (ix + 1) % px, iy = Wrapped(y0, py), iy1 = (iy + 1) % py;
	const float sx = Eased(x - float(x0)), sy = Eased(y - float(y0));
	return Lerp(Lerp(Hash(ix, iy, seed), Hash(ix1, iy, seed), sx), Lerp(Hash(ix, iy1, seed), Hash(ix1, iy1, seed), sx),
				sy);
}

// Each octave has twice the cells and half the weight of the one before, and a seed of its own.
// Dividing by the sum of weights keeps the result within 0 to 1: three octaves weigh 0.5, 0.25 and
// 0.125, together 0.875. Needs at least one octave, or it divides zero by zero.
float Materials::Fbm2(float u, float v, int pu, int pv, int octaves, int seed) {
	float sum = 0, total = 0, amplitude = 0.5f;
	for (int i = 0; i < octaves; ++i, amplitude *= 0.5f) {
		const int px = std::max(1, pu << i), py = std::max(1, pv << i);
		sum += amplitude * VNoise(float(px) * u, float(py) * v, px, py, seed + 31 * i);
		total += amplitude;
	}
	return sum / total;
}

// Finds the nearest and second nearest of the points scattered one to a cell, among the nine cells
// around. Distances are in cells, and cellRnd belongs to the nearest point's cell. The 9s lie
// beyond any distance that can occur here.
Materials::Cell Materials::Voronoi(float u, float v, int cells, int seed) {
	Cell result{9, 9, 0};
	const float x = u * float(cells), y = v * float(cells);
	const int cx = FloorToInt(x), cy = FloorToInt(y);
	for (int i = -1; i <= 1; ++i)
		for (int j = -1; j <= 1; ++j) {
			// The hash takes the wrapped cell but the position the unwrapped one. With 18 cells,
			// the right neighbour of cell 17 has the point of cell 0, placed at 18.15 to 18.85, so
			// distances hold across the edge.
			const int gx = Wrapped(cx + j, cells), gy = Wrapped(cy + i, cells);
			const Vec2 point{float(cx + j) + 0.15f + 0.7f * Hash(gx, gy, seed),
							 float(cy + i) + 0.15f + 0.7f * Hash(gx, gy, seed + 7)};
			const float distance = glm::distance(point, Vec2{x, y});
			if (distance < result.f1)
				result = {distance, result.f1, Hash(gx, gy, seed + 13)};
			else if (distance < result.f2)
				result.f2 = distance;
		}
	return result;
}

// Recipes

namespace {

float Fbm(float u, float v, int period, int octaves, int seed) { return Materials::Fbm(u, v, period, octaves, seed); }
float Fbm2(float u, float v, int pu, int pv, int octaves, int seed) {
	return Materials::Fbm2(u, v, pu, pv, octaves, seed);
}
Colour Times(Colour base, float factor) { return base * factor; }
/// Up and down once for each whole number.
float Zigzag(float t) { return 2 * std::abs(t - std::floor(t) - 0.5f); }

// Makers fill this in order and may leave out the last value, which then stays 1: no occlusion.
struct Pixel {
	Colour albedo;
	float height, metal, smooth, ao = 1;
};

// The values index Makers, so both must keep the same order.
enum class Make { SandCast, Turned, Honed, Plated, Ground, Paper, Rubber, Ceramic };
// Rows are found by PbrKind as an index, so they must stand in the enum's order; the assertion
// below compares only their number.
struct Recipe {
	PbrKind kind;
	Make make;
	Colour base;
	float metal, smooth;
	float detail; // sand cast: bump; turned: grooves; plated: spangle
	float normalStrength;
	// 0 in the rows whose maker uses fixed seeds of its own.
	int seed;
	float bumpScale;
};
// clang-format off
constexpr Recipe Recipes[] = {
	// kind                  made           colour                    metal  smooth detail normals seed bump scale
	{PbrKind::AluCast,       Make::SandCast, {0.775f, 0.785f, 0.795f}, 1,     0.27f, 0.1f,  1.7f,  11, 1.0f},
	{PbrKind::AluMachined,   Make::Turned,   {0.905f, 0.915f, 0.925f}, 1,     0.8f,  96,    0.55f, 31, 0.7f},
	{PbrKind::CastIron,      Make::SandCast, {0.215f, 0.22f,  0.228f}, 0.72f, 0.22f, 0.16f, 2.1f,  23, 1.1f},
	{PbrKind::IronMachined,  Make::Turned,   {0.54f,  0.55f,  0.57f},  1,     0.7f,  96,    0.6f,  37, 0.7f},
	{PbrKind::BoreHoned,     Make::Honed,    {0.63f,  0.64f,  0.66f},  1,     0.9f,  0,     0.35f, 0,  0.7f},
	{PbrKind::SteelZinc,     Make::Plated,   {0.8f,   0.825f, 0.86f},  1,     0.66f, 0.06f, 0.6f,  53, 0.7f},
	{PbrKind::SteelBlack,    Make::Plated,   {0.095f, 0.1f,   0.115f}, 0.92f, 0.56f, 0.05f, 0.6f,  59, 0.7f},
	{PbrKind::SteelPolished, Make::Ground,   {0.64f,  0.645f, 0.655f}, 1,     0.95f, 0,     0.2f,  0,  0.7f},
	{PbrKind::Gasket,        Make::Paper,    {},                       0,     0.16f, 0,     1.4f,  0,  0.8f},
	{PbrKind::RubberNBR,     Make::Rubber,   {0.028f, 0.028f, 0.03f},  0,     0.36f, 0,     0.9f,  71, 0.7f},
	{PbrKind::PlasticBlack,  Make::Rubber,   {0.034f, 0.034f, 0.036f}, 0,     0.44f, 0,     0.9f,  73, 0.7f},
	{PbrKind::Ceramic,       Make::Ceramic,  {0.9f,   0.895f, 0.88f},  0,     0.86f, 0,     0.15f, 0,  0.3f},
	{PbrKind::Nickel,        Make::Plated,   {0.66f,  0.65f,  0.62f},  1,     0.62f, 0.04f, 0.6f,  67, 0.7f},
	{PbrKind::PistonCrown,   Make::Turned,   {0.84f,  0.845f, 0.85f},  1,     0.66f, 64,    0.45f, 41, 0.7f},
	{PbrKind::Brass,         Make::Turned,   {0.86f,  0.7f,   0.38f},  1,     0.72f, 64,    0.4f,  79, 0.7f},
	{PbrKind::Copper,        Make::Plated,   {0.86f,  0.52f,  0.36f},  1,     0.62f, 0.04f, 0.6f,  83, 0.7f},
	{PbrKind::Cork,          Make::SandCast, {0.52f,  0.36f,  0.22f},  0,     0.12f, 0.35f, 2.6f,  89, 0.7f},
	{PbrKind::BrakeLining,   Make::SandCast, {0.23f,  0.21f,  0.19f},  0,     0.18f, 0.25f, 2,     97, 0.7f},
};
// clang-format on
static_assert(std::size(Recipes) == PbrKindNames.size());

/// Grains of the mould, and pores in some places.
Pixel SandCast(const Recipe& r, float u, float v) {
	const Materials::Cell sand = Materials::Voronoi(u, v, 192, r.seed),
						  coarse = Materials::Voronoi(u, v, 22, r.seed + 5);
	// The two distances are equal on the border between cells, so grains are high inside and fall
	// to 0 at their edges.
	const float grain = std::min(sand.f2 - sand.f1, 1.f) * 0.9f;
	const float a = Fbm(u, v, 128, 3, r.seed + 3), b = Fbm(u, v, 4, 4, r.seed + 9), c = Fbm(u, v, 24, 2, r.seed + 11);
	// Only about one coarse cell in seventeen gets a pore, of radius 0.12 cells. At 0.03 from its
	// point the pit is 0.75, which takes 0.26 off the height and also darkens, roughens and
	// occludes the spot.
	const float pit = coarse.cellRnd > 0.94f ? Clamp01(1 - coarse.f1 / 0.12f) : 0;
	return {Times(r.base, 0.94f + 0.1f * b - 0.05f * c - 0.3f * pit), (0.6f * a + grain) * r.detail - 0.35f * pit,
			r.metal, Clamp01(r.smooth + 0.07f * (b - 0.5f) - 0.15f * pit),
			1 - 0.45f * pit - 0.05f * (1 - (0.6f * a + grain))};
}

/// The lathe's grooves run along x.
Pixel Turned(const Recipe& r, float u, float v) {
	// `detail` is the number of grooves over the texture: whole, so that they meet at the edge,
	// and not zero. Dividing the waver by it limits the shift to 0.3 of a groove, however many
	// there are.
	const float waver = Fbm(u, v, 3, 2, r.seed), groove = Zigzag((v + 0.6f * (waver - 0.5f) / r.detail) * r.detail);
	const float fine = Fbm(u, v, 128, 2, r.seed + 4);
	return {Times(r.base, 0.97f + 0.04f * Fbm2(u, v, 4, 8, 3, r.seed + 7)), 0.08f * fine + 0.35f * groove, r.metal,
			Clamp01(r.smooth - 0.06f * groove + 0.04f * (fine - 0.5f))};
}

/// Two sets of scratches that cross, as the hone leaves them.
Pixel Honed(const Recipe& r, float u, float v) {
	// The opposite signs of 92 make the two sets cross; whole factors let the lines join at the
	// texture's edges.
	const float s1 = Eased(Zigzag(160 * v + 92 * u + 3 * Fbm(u, v, 16, 2, 81)));
	const float s2 = Eased(Zigzag(160 * v - 92 * u + 3 * Fbm(u, v, 16, 2, 83)));
	return {Times(r.base, 0.97f + 0.03f * Fbm(u, v, 6, 2, 87)), 0.12f * (s1 + s2), r.metal,
			Clamp01(r.smooth - 0.05f * std::min(s1, s2))};
}

/// Crystals of the plating, each a shade of its own.
Pixel Plated(const Recipe& r, float u, float v) {
	// One random number per crystal shifts colour and smoothness together, blue the most. For
	// zinc, 0.9 gives a shade of 0.024: with the other noise at its middle, red and green grow by
	// 2.4 %, blue by 3.8 %, and smoothness goes from 0.66 to 0.69.
	const float shade = (Materials::Voronoi(u, v, 18, r.seed).cellRnd - 0.5f) * r.detail;
	const float fine = Fbm(u, v, 96, 2, r.seed + 2), k = 1 + shade + 0.03f * (Fbm(u, v, 5, 3, r.seed + 4) - 0.5f);
	return {{r.base.r * k, r.base.g * k, r.base.b * (k + 0.6f * shade)},
			0.15f * fine,
			r.metal,
			Clamp01(r.smooth + 1.2f * shade + 0.05f * (fine - 0.5f))};
}

Pixel Ground(const Recipe& r, float u, float v) {
	// Few cells along u and many along v draw the noise out into long, thin streaks.
	const float streaks = Fbm2(u, v, 4, 256, 2, 91);
	return {r.base, 0.1f * streaks, r.metal, Clamp01(r.smooth - 0.03f * streaks)};
}

Pixel Paper(const Recipe& r, float u, float v) {
	const float c = Fbm(u, v, 128, 1, 107);
	// Two noises stretched in opposite directions look like crossing fibres. They also mix the two
	// greens, so the recipe's own colour is not used.
	const float fibre = 0.6f * Fbm2(u, v, 192, 48, 3, 101) + 0.4f * Fbm2(u, v, 48, 192, 3, 103);
	const Colour green = Lerp(Colour{0.13f, 0.38f, 0.36f}, Colour{0.17f, 0.45f, 0.47f}, fibre);
	return {Times(green, 0.95f + 0.1f * c), 0.05f * c + 0.25f * fibre, r.metal, r.smooth + 0.06f * fibre};
}

Pixel Rubber(const Recipe& r, float u, float v) {
	// Lowest at each cell's point, and level from 0.45 cells away, where the clamp sets in.
	const float dimple = Clamp01(2.2f * Materials::Voronoi(u, v, 64, r.seed).f1);
	return {Times(r.base, 1 + 0.25f * (Fbm(u, v, 8, 2, r.seed + 2) - 0.5f)),
			0.06f * Fbm(u, v, 32, 2, r.seed + 1) + 0.18f * dimple, r.metal, Clamp01(r.smooth - 0.12f * dimple)};
}

/// A spark plug's insulator with its two printed bands.
Pixel Ceramic(const Recipe& r, float u, float v) {
	// On a texture of 256 rows the bands cover rows 159 to 168 and 180 to 189.
	const bool band = (v > 0.62f && v < 0.66f) || (v > 0.7f && v < 0.74f);
	return {band ? Colour{0.05f, 0.2f, 0.62f} : r.base, 0.03f * Fbm(u, v, 32, 2, 111), r.metal,
			band ? 0.78f : r.smooth};
}

constexpr Pixel (*Makers[])(const Recipe&, float, float) = {SandCast, Turned, Honed,  Plated,
															Ground,   Paper,  Rubber, Ceramic};

// Rounds to the nearest step, so 0.5, a normal map's zero, becomes 128.
uint8_t Packed(float value) { return uint8_t(std::lround(Clamp01(value) * 255)); }

} // namespace

// `n` is the side in pixels and must be above zero, since the work is divided into bands of 16
// rows.
Maps Materials::Generate(PbrKind kind, int n) {
	const Recipe& recipe = Recipes[size_t(kind)];
	const size_t count = size_t(n) * size_t(n);
	Maps maps;
	maps.n = n;
	maps.normalStrength = recipe.normalStrength;
	maps.albedo.resize(count);
	for (std::vector<float>* map : {&maps.height, &maps.metal, &maps.smooth, &maps.ao}) map->resize(count);
	const size_t side = size_t(n), band = 16 * side; // what one core takes at a time
	// The maps have their full size by now and each part writes only its own range, so no lock is
	// needed. The count is rounded up: 40 rows make three parts, the last with 8 rows.
	InParallel((count + band - 1) / band, [&](size_t part) {
		for (size_t i = part * band; i < std::min((part + 1) * band, count); ++i) {
			// The last column is (n - 1) / n, not 1, which would repeat the first column where the
			// texture tiles.
			const Pixel pixel =
				Makers[size_t(recipe.make)](recipe, float(i % side) / float(n), float(i / side) / float(n));
			maps.albedo[i] = pixel.albedo;
			maps.height[i] = pixel.height;
			maps.metal[i] = pixel.metal;
			maps.smooth[i] = pixel.smooth;
			maps.ao[i] = pixel.ao;
		}
	});
	return maps;
}

// Textures

Bytes Maps::NormalPixels() const {
	Bytes pixels;
	pixels.reserve(height.size() * 4);
	// At twice the resolution neighbouring heights differ by half as much; this factor makes up
	// for it, so the relief looks equally steep at any size.
	const float slope = normalStrength * float(n) / 256;
	// Wraps around, so normals at the border take their slope from the opposite edge and no seam
	// shows.
	const auto at = [&](int x, int y) { return height[size_t(Wrapped(y, n) * n + Wrapped(x, n))]; };
	for (int y = 0; y < n; ++y)
		for (int x = 0; x < n; ++x) {
			// Left minus right, so a surface that rises to the right leans its normal to the left.
			const Vec3 normal =
				glm::normalize(Vec3{(at(x - 1, y) - at(x + 1, y)) * slope, (at(x, y - 1) - at(x, y + 1)) * slope, 1});
			for (int axis = 0; axis < 3; ++axis) pixels.push_back(Packed(normal[axis] * 0.5f + 0.5f));
			pixels.push_back(255);
		}
	return pixels;
}

Bytes Maps::MetalSmoothPixels() const {
	Bytes pixels;
	pixels.reserve(metal.size() * 4);
	// Metalness goes into red and smoothness into alpha.
	for (size_t i = 0; i < metal.size(); ++i) pixels.insert(pixels.end(), {Packed(metal[i]), 0, 0, Packed(smooth[i])});
	return pixels;
}

Bytes Maps::OcclusionPixels() const {
	Bytes pixels;
	pixels.reserve(ao.size() * 4);
	for (const float value : ao) pixels.insert(pixels.end(), {Packed(value), Packed(value), Packed(value), 255});
	return pixels;
}

// Repeating works because the noise closes at the texture's edges.
static constexpr Texture::Options Colours{true, true, Texture::Wrap::Repeat, Texture::Filter::Trilinear, 8};
static constexpr Texture::Options Normals{false, true, Texture::Wrap::Repeat, Texture::Filter::Trilinear, 8};
static constexpr Texture::Options Masks{false, true, Texture::Wrap::Repeat, Texture::Filter::Trilinear, 1};

TexturePtr Maps::ToAlbedo(std::string name) const {
	Bytes pixels;
	pixels.reserve(albedo.size() * 4);
	for (const Colour& c : albedo) pixels.insert(pixels.end(), {Packed(c.r), Packed(c.g), Packed(c.b), 255});
	return Texture::Create(std::move(name), n, n, pixels, Colours);
}
TexturePtr Maps::ToNormal(std::string name) const {
	return Texture::Create(std::move(name), n, n, NormalPixels(), Normals);
}
TexturePtr Maps::ToMetalSmooth(std::string name) const {
	return Texture::Create(std::move(name), n, n, MetalSmoothPixels(), Masks);
}
TexturePtr Maps::ToOcclusion(std::string name) const {
	return Texture::Create(std::move(name), n, n, OcclusionPixels(), Masks);
}

// Materials

const std::vector<PbrKind>& Materials::All() {
	static const std::vector<PbrKind> all = [] {
		std::vector<PbrKind> kinds;
		for (const Recipe& recipe : Recipes) kinds.push_back(recipe.kind);
		return kinds;
	}();
	return all;
}

static std::string NameOf(PbrKind kind) { return "M1_" + std::string(PbrKindNames[size_t(kind)]); }

// Matches by name alone, so a material called like one of the kinds is replaced by the shared one.
// Others come back as they were; `named` must not be null.
MaterialPtr Materials::InPlaceOf(const MaterialPtr& named) {
	for (const PbrKind kind : All())
		if (named->name == NameOf(kind)) return Get(kind);
	return named;
}

// Callers share one material per kind, so changing it changes every part that wears it.
MaterialPtr Materials::Get(PbrKind kind) {
	static std::map<PbrKind, MaterialPtr> cache;
	// A reference into the cache: both assignments below also store the result for the next call.
	MaterialPtr& material = cache[kind];
	const std::string name = NameOf(kind);
	if (!material) material = Resources::Load<Material>(std::string(MatFolder).append("/").append(name));
	if (!material) {
		const Maps maps = Generate(kind, 256);
		material =
			CreateMaterial(kind, {maps.ToAlbedo(name), maps.ToNormal(name + "_Normali"),
								  maps.ToMetalSmooth(name + "_Metallo"), maps.ToOcclusion(name + "_Occlusione")});
	}
	return material;
}

MaterialPtr Materials::CreateMaterial(PbrKind kind, const Textures& textures) {
	auto material = std::make_shared<Material>(Shader::Lit(), NameOf(kind));
	Configure(*material, kind, textures);
	return material;
}

void Materials::Configure(Material& material, PbrKind kind, const Textures& textures) {
	const bool cast = kind == PbrKind::AluCast || kind == PbrKind::CastIron;
	// White, so that the albedo map's colours come through unchanged.
	material.Set("_BaseColor", Colour{1, 1, 1});
	material.Set("_BaseMap", textures.albedo);
	material.Set("_Metallic", 1.f); // the map says how much
	material.Set("_Smoothness", 1.f);
	material.Set("_MetallicGlossMap", textures.metalSmooth);
	material.Set("_BumpMap", textures.normal);
	// Comes on top of the recipe's normalStrength, which is already worked into the map's pixels.
	material.Set("_BumpScale", Recipes[size_t(kind)].bumpScale);
	material.Set("_OcclusionMap", textures.occlusion);
	material.Set("_OcclusionStrength", cast ? 0.9f : 1.f);
}

} // namespace Torvella::AllodolaSim
