#include "engine/render/light_colour.h"
#include "field.h"
#include "stations.h"
#include "surfaces.h"

/// Small, quiet textures: form and wear are in the meshes.
namespace Torvella::Models::Stations {

using Engine::Material, Engine::MaterialPtr, Engine::Shader;

static Grid TileOf(Surface surface, int pixels) { return {pixels, pixels, TileSizeMm(surface) / float(pixels)}; }

/// Brushed on long ago and wiped with oily rags since.
static MaterialPtr OldEnamel() {
	const Grid grid = TileOf(Enamel, 256);
	const Field clouds = Noise(grid, 330, 5, 1, 0.6f), grain = Noise(grid, 12, 2, 2);
	Picture colour(grid, {0.95f, 0.95f, 0.94f});
	colour.Shade(clouds * 0.035f + grain * 0.008f);
	colour.Cover({0.66f, 0.62f, 0.55f}, Step(Noise(grid, {110, 330}, 5, 3, 0.7f), -0.2f, 1.5f) * 0.3f);
	const MaterialPtr material = Material::Create("smalto", {1, 1, 1}, 0, 0.46f);
	material->Set("_BaseMap", colour.ToTexture("smalto"));
	material->Set("_BumpMap", ToNormals("smalto_rilievo", clouds * 0.7f + grain * 0.04f));
	return material;
}

/// Not wholly metal: in a dim room that would have too little to mirror.
static MaterialPtr UsedSteel() {
	const Grid grid = TileOf(Metal, 256);
	Picture colour(grid, {0.8f, 0.8f, 0.81f});
	colour.Shade(Noise(grid, {200, 3}, 2, 4) * 0.05f + Noise(grid, 130, 4, 5) * 0.04f);
	colour.Cover({0.55f, 0.51f, 0.46f}, Step(Noise(grid, 100, 5, 6, 0.7f), -0.3f, 1.7f) * 0.3f);
	const MaterialPtr material = Material::Create("acciaio_usato", {1, 1, 1}, 0.65f, 0.58f);
	material->Set("_BaseMap", colour.ToTexture("acciaio_usato"));
	return material;
}

/// The mats that parts lie on, which are seen from a hand's breadth.
static MaterialPtr FineGrain() {
	const Grid grid = TileOf(Matt, 256);
	const Field grain = Noise(grid, 2, 2, 7);
	Picture colour(grid, {0.93f, 0.93f, 0.93f});
	colour.Shade(grain * 0.035f + Noise(grid, 50, 4, 8, 0.7f) * 0.012f);
	const MaterialPtr material = Material::Create("opaco", {1, 1, 1}, 0, 0.15f);
	material->Set("_BaseMap", colour.ToTexture("opaco"));
	return material;
}

static MaterialPtr LitWalls() {
	constexpr float OwnLight = 0.3f; // from the lamps on them, which only glow
	const Engine::TexturePtr picture = BoothLining();
	const MaterialPtr material = Material::Create("cabina", {0.7f, 0.7f, 0.7f}, 0, 0.3f);
	material->Set("_BaseMap", picture);
	material->Set("_EmissionMap", picture);
	material->Set("_EmissionColor", Colour{OwnLight, OwnLight, OwnLight});
	return material;
}

static MaterialPtr Unlit(std::string name, float light) {
	const auto material = std::make_shared<Material>(Shader::Unlit(), std::move(name));
	const float shown = Engine::ToDisplay(light);
	material->Set("_BaseColor", Colour{shown, shown, shown});
	return material;
}

std::vector<MaterialPtr> Materials() {
	std::vector<MaterialPtr> materials(size_t(Surface::Count));
	materials[size_t(Enamel)] = OldEnamel();
	materials[size_t(Metal)] = UsedSteel();
	materials[size_t(Matt)] = FineGrain();
	materials[size_t(Gloss)] = Material::Create("lucido", {1, 1, 1}, 0, 0.7f);
	materials[size_t(Gloss)]->Set("_ClearCoatMask", 1.f);
	materials[size_t(Lining)] = LitWalls();
	materials[size_t(Glow)] = Unlit("luce", 2.2f);
	materials[size_t(Film)] = Unlit("ombra", 0.002f);
	materials[size_t(Film)]->Set("_Surface", 1.f);
	return materials;
}

} // namespace Torvella::Models::Stations
