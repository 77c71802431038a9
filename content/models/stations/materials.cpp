#include "engine/render/light_colour.h"
#include "field.h"
#include "stations.h"
#include "surfaces.h"

/// Small, quiet textures: form and wear are in the meshes.
namespace Torvella::Models::Stations {

using Engine::Material, Engine::MaterialPtr, Engine::Shader;

/// The engine's stand and trolley are seen from a hand's breadth: their tiles are smaller than the garage's.
static MaterialPtr CloseUp(std::string name, Surface surface, const Picture& colour, float metallic, float smoothness) {
	const MaterialPtr material = Material::Create(name, {1, 1, 1}, metallic, smoothness);
	material->Set("_BaseMap", colour.ToTexture(std::move(name)));
	material->SetTiling(TileSizeMm(surface) / colour.grid.SizeMm());
	return material;
}

/// Hammer finish, knocked about and wiped with oily rags since.
static MaterialPtr OldEnamel() {
	constexpr Grid grid{512, 512, 0.7f};
	const Field clouds = Noise(grid, 120, 5, 1, 0.6f), dimples = Noise(grid, 3.5f, 2, 2),
				scratches = Scratches(grid, 60, 45, 9);
	const Field chips = Spots(Scatter(grid, 16, 10), 0.12f, 0.3f, 1.8f, Noise(grid, 2, 2, 11) * 0.7f);
	Picture colour(grid, {0.95f, 0.95f, 0.94f});
	colour.Shade(clouds * 0.02f + dimples * 0.014f + scratches * 0.1f);
	colour.Cover({0.66f, 0.62f, 0.55f}, Step(Noise(grid, {70, 170}, 6, 3, 0.7f), -0.2f, 1.7f) * 0.28f);
	colour.Cover({0.55f, 0.42f, 0.34f}, chips * 0.8f);
	const MaterialPtr material = CloseUp("smalto", Enamel, colour, 0, 0.58f);
	material->Set("_BumpMap", ToNormals("smalto_rilievo", dimples * 0.045f - chips * 0.15f - scratches * 0.05f));
	return material;
}

/// Not wholly metal: in a dim corner that would have too little to mirror.
static MaterialPtr UsedSteel() {
	constexpr Grid grid{256, 256, 0.7f};
	Picture colour(grid, {0.8f, 0.8f, 0.81f});
	colour.Shade(Noise(grid, {90, 1.6f}, 2, 4) * 0.04f + Noise(grid, 60, 4, 5) * 0.025f +
				 Scratches(grid, 50, 30, 12) * 0.14f);
	colour.Cover({0.55f, 0.51f, 0.46f}, Step(Noise(grid, 45, 5, 6, 0.7f), -0.3f, 1.7f) * 0.3f);
	return CloseUp("acciaio_usato", Metal, colour, 0.85f, 0.62f);
}

/// The mats that parts lie on: rubber with low round studs, rubbed on top and dusty between.
static MaterialPtr StuddedRubber() {
	constexpr Grid grid{512, 512, 0.375f};
	constexpr float Pitch = 24, Radius = 8, Flank = 0.7f, StudHeight = 0.6f; // mm
	Field fromMiddle(grid);
	for (size_t i = 0; i < fromMiddle.values.size(); ++i) {
		const Vec2 at = (Vec2(i % grid.width, i / grid.width) + 0.5f) * grid.pixelMm;
		fromMiddle.values[i] = glm::length(glm::mod(at, Pitch) - Pitch / 2);
	}
	const Field studs = Step(fromMiddle, Radius + Flank, Radius - Flank), grain = Noise(grid, 1.1f, 1, 7);
	const Field feet = Step(fromMiddle, Radius + 3 * Flank, Radius) - studs;
	Picture colour(grid, {0.87f, 0.87f, 0.87f});
	colour.Shade(studs * 0.11f - feet * 0.1f + grain * 0.025f + Noise(grid, 30, 3, 8, 0.7f) * 0.015f +
				 Scratches(grid, 30, 30, 14) * studs * 0.06f);
	const MaterialPtr material = CloseUp("gomma_a_bolli", Matt, colour, 0, 0.3f);
	material->Set("_BumpMap", ToNormals("gomma_a_bolli_rilievo", studs * StudHeight + grain * 0.015f));
	return material;
}

static MaterialPtr LitWalls() {
	constexpr float OwnLight = 1; // the light of the booth's lamps is in the picture
	const Engine::TexturePtr picture = BoothLining();
	const MaterialPtr material = Material::Create("cabina", {0.95f, 0.95f, 0.95f}, 0, 0.15f);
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
	materials[size_t(Matt)] = StuddedRubber();
	materials[size_t(Gloss)] = Material::Create("lucido", {1, 1, 1}, 0.45f, 0.86f);
	materials[size_t(Gloss)]->Set("_ClearCoatMask", 1.f);
	materials[size_t(Lining)] = LitWalls();
	materials[size_t(Glow)] = Unlit("luce", 2.2f);
	materials[size_t(Film)] = Unlit("ombra", 0.002f);
	materials[size_t(Film)]->Set("_Surface", 1.f);
	return materials;
}

} // namespace Torvella::Models::Stations
