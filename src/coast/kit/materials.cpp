/*
 * Makes the materials of the coast and hands out the same one whenever its key is asked for again.
 * The named functions go through `Mat`, directly or by way of `Foliage`; it looks the key up and
 * otherwise creates the material and registers it. `MakeAllMaterials` calls them all in advance,
 * so that builders on other threads merely look up what is there. The noise for the terrain is
 * computed here as well, as a texture that repeats without a seam.
 */
#include <mutex>

#include "coast/kit/coast_kit.h"
#include "engine/core/resources.h"

namespace Torvella::AllodolaSim::CoastKit {

using Engine::Material;
using Engine::Texture;

namespace {

// Guards the map, not the making of a material. `Cached` and `Register` each take it themselves,
// so neither may be called while it is held.
std::mutex lookingUp; // builders work on several threads
std::map<std::string, MaterialPtr, std::less<>>& Materials() {
	// Made at the first use, so it is there even for a caller that runs before `main`.
	// `std::less<>` lets a `string_view` be looked up without copying it into a string.
	static std::map<std::string, MaterialPtr, std::less<>> materials;
	return materials;
}

std::string NameOf(std::string_view key) { return "Costa_" + std::string(key); }

constexpr int ClippedQueue = 2450;

} // namespace

MaterialPtr Mat(std::string_view key, Colour colour, float smooth, float metal, std::string_view albedo,
				std::string_view normal, float bump, Colour emission) {
	if (const MaterialPtr known = Cached(key)) return known;
	// `Create` takes metal before smooth, the other way round from `Mat`.
	const MaterialPtr material = Material::Create(NameOf(key), colour, metal, smooth);
	if (const TexturePtr map = Tex(albedo)) material->Set("_BaseMap", map);
	// Without a normal map `bump` has no effect.
	if (const TexturePtr map = Tex(normal)) {
		material->Set("_BumpMap", map);
		material->Set("_BumpScale", bump);
	}
	// One channel above 0 is enough; alpha doesn't count.
	if (std::max({emission.r, emission.g, emission.b}) > 0) material->Set("_EmissionColor", emission);
	Register(key, material);
	return material;
}

MaterialPtr Foliage(std::string_view key, std::string_view texture, Colour colour) {
	const MaterialPtr material = Mat(key, colour, 0.1f, 0, texture);
	// The queue doubles as the mark that a material has been set up. A second call leaves here and
	// doesn't write to a material that others may be using.
	if (material->Queue() == ClippedQueue) return material;
	// Drops what is less than half opaque and turns culling off, so that the cards show from both
	// sides.
	material->Set("_AlphaClip", 1.f);
	material->Set("_Cutoff", 0.5f);
	material->Set("_Cull", 0.f);
	// Last, since the check above takes this to mean that the rest is done.
	material->SetQueue(ClippedQueue);
	return material;
}

MaterialPtr Terrain(std::string_view key, float rockScale, float scrubScale) {
	if (const MaterialPtr known = Cached(key)) return known;
	// If the shader can't be loaded, the common rock is registered under this key instead. It is
	// shared, so nothing is set on it.
	MaterialPtr material = Rock();
	if (auto shader = Engine::Resources::Load<Engine::Shader>("Shaders/TV_CoastTerrain")) {
		material = std::make_shared<Material>(std::move(shader), NameOf(key));
		material->Set("_RockMap", Tex("roccia_calcarea_albedo"));
		material->Set("_RockNormal", Tex("roccia_calcarea_normal"));
		material->Set("_ScrubMap", Tex("macchia_albedo"));
		material->Set("_ScrubNormal", Tex("macchia_normal"));
		material->Set("_RockScale", rockScale);
		material->Set("_RockScaleFar", rockScale * 0.35f);
		material->Set("_ScrubScale", scrubScale);
		material->Set("_NoiseTex", NoiseTex());
	}
	Register(key, material);
	return material;
}

TexturePtr Tex(std::string_view name) {
	// Without a name there is nothing to load, and the folder's bare path is not asked for.
	return name.empty() ? nullptr : Engine::Resources::Load<Texture>("Textures/Coast/" + std::string(name));
}

MaterialPtr Cached(std::string_view key) {
	const std::lock_guard lock(lookingUp);
	const auto known = Materials().find(key);
	// The caller gets a share of its own, so the material outlives a `ClearCache`.
	return known == Materials().end() ? nullptr : known->second;
}

void Register(std::string_view key, MaterialPtr material) {
	const std::lock_guard lock(lookingUp);
	// Replaces what the key had before; whoever holds the old material keeps it. Null is passed
	// over and leaves the entry as it was.
	if (material) Materials().insert_or_assign(std::string(key), std::move(material));
}

void ClearCache() {
	const std::lock_guard lock(lookingUp);
	// The noise texture isn't in the map and stays.
	Materials().clear();
}

// Noise

namespace {

/// A random number for a point of a grid that repeats every `per` cells, 0..1. `o` tells grids apart.
float H(int x, int y, int per, int o) {
	// % keeps the sign in C++, so `per` is added and the remainder taken again: with 128 cells, -1
	// becomes 127.
	x = (x % per + per) % per;
	y = (y % per + per) % per;
	// Unsigned, because these products overflow and have to wrap round.
	uint32_t h = uint32_t(o) * 1274126177u + uint32_t(x) * 374761393u + uint32_t(y) * 668265263u;
	// Shifted as a signed number, which copies the top bit down. An unsigned shift would give a
	// different pattern.
	h ^= uint32_t(int32_t(h) >> 13);
	h *= 1103515245u;
	h ^= uint32_t(int32_t(h) >> 16);
	// Keeps 31 bits and divides by 2^31. The largest values round up to exactly 1.
	return float(h & 0x7FFFFFFF) / 2147483648.f;
}

float Octave(int x, int y, int octave) {
	// The octaves have 4, 2 and 1 pixels to a cell and 128, 256 and 512 cells to a period, each
	// 512 pixels wide.
	const float scale = 0.25f * float(1 << octave), fx = float(x) * scale, fy = float(y) * scale;
	const int ix = Engine::FloorToInt(fx), iy = Engine::FloorToInt(fy), period = 128 << octave;
	const auto at = [&](int dx, int dy) { return H(ix + dx, iy + dy, period, octave); };
	// Smoothed weights are level at the grid's points, so no creases show from cell to cell.
	const float sx = Engine::SmoothStep(0, 1, fx - float(ix)), sy = Engine::SmoothStep(0, 1, fy - float(iy));
	return Engine::Lerp(Engine::Lerp(at(0, 0), at(1, 0), sx), Engine::Lerp(at(0, 1), at(1, 1), sx), sy);
}

} // namespace

TexturePtr NoiseTex() {
	static TexturePtr texture;
	if (texture) return texture;
	// Has to match the periods in `Octave`, or the texture's edges would not meet.
	constexpr int Side = 512;
	// They add up to 1, which keeps the sum within 0..1; the coarsest octave counts most.
	constexpr float Weights[] = {0.55f, 0.30f, 0.15f};
	Engine::Bytes pixels(Side * Side);
	for (int y = 0; y < Side; ++y)
		for (int x = 0; x < Side; ++x) {
			float sum = 0;
			for (int octave = 0; octave < 3; ++octave) sum += Weights[octave] * Octave(x, y, octave);
			pixels[size_t(y * Side + x)] = uint8_t(std::clamp(Engine::RoundToInt(sum * 255), 0, 255));
		}
	// Not sRGB: the bytes are plain numbers for the shader, not a colour.
	texture = Texture::Create("Rumore_terreno", Side, Side, std::move(pixels), {.srgb = false, .anisotropy = 2});
	return texture;
}

// The materials

// clang-format off
MaterialPtr Rock()         { return Mat("roccia",           {1, 1, 1},             0.12f, 0, "roccia_calcarea_albedo", "roccia_calcarea_normal", 1.1f); }
// Each function needs a key of its own. Two with the same key would share whichever material was
// made first.
MaterialPtr Asphalt()      { return Mat("asfalto",          {0.62f, 0.62f, 0.64f}, 0.28f, 0, "asfalto_albedo",         "asfalto_normal",         0.6f); }
MaterialPtr Paint()        { return Mat("segnaletica",      {0.93f, 0.93f, 0.90f}, 0.35f); }
MaterialPtr Scrub()        { return Mat("macchia",          {0.85f, 0.88f, 0.80f}, 0.08f, 0, "macchia_albedo",         "macchia_normal",         0.8f); }
MaterialPtr StoneWall()    { return Mat("muro_pietra",      {0.95f, 0.93f, 0.88f}, 0.10f, 0, "muro_pietra_albedo",     "muro_pietra_normal"); }
MaterialPtr WhiteParapet() { return Mat("parapetto_bianco", {0.97f, 0.96f, 0.93f}, 0.18f, 0, "intonaco_albedo",        "intonaco_normal",        0.6f); }
MaterialPtr Steel()        { return Mat("acciaio_zincato",  {0.74f, 0.75f, 0.76f}, 0.55f, 0.85f); }
MaterialPtr Pebbles()      { return Mat("ciottoli",         {1, 1, 1},             0.25f, 0, "ciottoli_albedo"); }
MaterialPtr Canopy()       { return Mat("pergolato",        {1, 1, 1},             0.15f, 0, "pergolato_albedo"); }
MaterialPtr Wood()         { return Mat("legno",            {0.36f, 0.25f, 0.16f}, 0.20f); }
MaterialPtr Dark()         { return Mat("finestre",         {0.05f, 0.06f, 0.07f}, 0.60f); }
MaterialPtr Shutter()      { return Mat("persiane",         {0.13f, 0.32f, 0.20f}, 0.30f); }
MaterialPtr Terracotta()   { return Mat("cotto",            {0.70f, 0.36f, 0.22f}, 0.20f); }
MaterialPtr Majolica()     { return Mat("maiolica",         {1, 1, 1},             0.82f, 0, "maiolica_albedo"); }
MaterialPtr Leaves()       { return Mat("foglie",           {1, 1, 0.92f},         0.20f, 0, "macchia_albedo",         "macchia_normal"); }
MaterialPtr Bark()         { return Mat("corteccia",        {0.30f, 0.22f, 0.16f}, 0.12f); }
MaterialPtr AgaveMat()     { return Mat("agave",            {0.32f, 0.46f, 0.40f}, 0.35f); }
// The maps of `Rock` under a key of its own, so that its tint and bump can differ.
MaterialPtr Boulder()      { return Mat("massi",            {0.92f, 0.88f, 0.82f}, 0.14f, 0, "roccia_calcarea_albedo", "roccia_calcarea_normal", 1.2f); }
// Emission may exceed 1: the red of 4.2 makes the lamp far brighter than a lit white surface.
MaterialPtr Lamp()         { return Mat("lampada_galleria", {1, 0.70f, 0.38f},     0.50f, 0, "", "", 1, {4.2f, 2, 0.6f}); }
MaterialPtr TunnelRock()   { return Mat("roccia_galleria",  {0.55f, 0.52f, 0.48f}, 0.15f, 0, "roccia_calcarea_albedo", "roccia_calcarea_normal", 1.3f); }
MaterialPtr Sand()         { return Mat("sabbia",           {0.78f, 0.72f, 0.62f}, 0.15f, 0, "ciottoli_albedo"); }
MaterialPtr Reflector()    { return Mat("catarifrangente",  {1, 0.82f, 0.25f},     0.90f, 0, "", "", 1, {0.6f, 0.45f, 0.1f}); }
MaterialPtr FacadeDetails(){ return Mat("facciata_dettagli",{1, 1, 1},             0.22f, 0, "facciata_atlas_albedo"); }
MaterialPtr RoofTiles()    { return Mat("coppi",            {1, 1, 1},             0.18f, 0, "coppi_albedo",           "coppi_normal",           1.3f); }

MaterialPtr Bougainvillea(){ return Foliage("fronde_buganvillea", "buganvillea_albedo", {1, 1, 1}); }
// This and the next two share one texture and differ in tint alone.
MaterialPtr Macchia()      { return Foliage("fronde_macchia",     "fronde_albedo",      {0.74f, 0.84f, 0.70f}); }
MaterialPtr MacchiaDry()   { return Foliage("fronde_secche",      "fronde_albedo",      {1, 0.90f, 0.60f}); }
MaterialPtr FoliageLight() { return Foliage("fronde_chiare",      "fronde_albedo",      {1, 1, 0.90f}); }
MaterialPtr Needles()      { return Foliage("fronde_pino",        "aghi_albedo",        {0.86f, 0.92f, 0.82f}); }
MaterialPtr CypressGreen() { return Foliage("fronde_cipresso",    "cipresso_albedo",    {0.95f, 1, 0.95f}); }
MaterialPtr OliveLeaves()  { return Foliage("fronde_olivo",       "olivo_albedo",       {0.90f, 0.94f, 0.88f}); }
// clang-format on

MaterialPtr Plaster(int index) {
	static constexpr Colour Colours[PlasterCount] = {
		{0.97f, 0.93f, 0.80f}, {0.96f, 0.84f, 0.62f}, {0.95f, 0.72f, 0.62f}, {0.98f, 0.97f, 0.94f},
		{0.90f, 0.62f, 0.42f}, {0.98f, 0.88f, 0.50f}, {0.88f, 0.78f, 0.86f}, {0.80f, 0.86f, 0.90f}};
	// The remainder lies between -7 and 7, so `abs` can't overflow: 11 and -3 both give 3.
	const int i = std::abs(index % PlasterCount);
	return Mat("intonaco_" + std::to_string(i), Colours[i], 0.12f, 0, "intonaco_albedo", "intonaco_normal", 0.5f);
}

std::vector<MaterialPtr> HouseMaterials(int plaster) {
	// In the order of a house mesh's slots: walls, glass, trim, details, tiles. A change here
	// needs the same change there.
	return {Plaster(plaster), Dark(), WhiteParapet(), FacadeDetails(), RoofTiles()};
}

void MakeAllMaterials() {
	// A new function without an index belongs in this list; otherwise its material is first made
	// on whichever thread asks for it.
	for (const auto make :
		 {Rock,          Asphalt, Paint,      Scrub,        StoneWall,  WhiteParapet, Steel,         Pebbles,
		  Canopy,        Wood,    Dark,       Shutter,      Terracotta, Majolica,     Leaves,        Bark,
		  AgaveMat,      Boulder, Lamp,       TunnelRock,   Sand,       Reflector,    FacadeDetails, RoofTiles,
		  Bougainvillea, Macchia, MacchiaDry, FoliageLight, Needles,    CypressGreen, OliveLeaves})
		make()->Queue(); // which it works out when first asked
	// Apart from the others because `Plaster` takes an index; each colour is a material with its
	// own key.
	for (int i = 0; i < PlasterCount; ++i) Plaster(i);
}

} // namespace Torvella::AllodolaSim::CoastKit
