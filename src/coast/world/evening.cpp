/*
 * Sets the evening's light in one pass, from sun, sky and fog to camera and post effects; the sea
 * is built by a separate call. Light, sky shader and sea shader all take the same `SunTo`, so that
 * shadows, sky and glint agree. If a shader fails to load, the earlier sky stays, or there is no
 * sea.
 */
#include "coast/world/evening.h"

#include "coast/kit/mesh_builder.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/render/environment.h"
#include "engine/render/post_volume.h"
#include "engine/render/renderer.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::AllodolaSim::CoastEvening {

using namespace Engine;

// A directional light already in the scene is reused, so that no second sun appears; a fresh one
// gets its type only in `SetupSky`.
static Light& Sun() {
	for (Light* light : Scenes::All<Light>())
		if (light->type == Light::Type::Directional) return *light;
	return Node::Create("Sole").Add<Light>();
}

static MaterialPtr Sky() {
	ShaderPtr shader = Resources::Load<Shader>("Shaders/TV_SkyGradient");
	if (!shader) return nullptr;
	const auto sky = std::make_shared<Material>(std::move(shader), "Cielo_tramonto");
	sky->Set("_Zenith", Colour{0.17f, 0.36f, 0.68f});
	sky->Set("_Horizon", Colour{0.98f, 0.86f, 0.7f});
	sky->Set("_Ground", Colour{0.62f, 0.6f, 0.6f});
	sky->Set("_Mid", Colour{0.55f, 0.7f, 0.87f});
	sky->Set("_HorizonAway", Colour{0.8f, 0.8f, 0.84f});
	sky->Set("_SunDir", Vec4(SunTo, 0));
	sky->Set("_SunColor", Colour{1, 0.86f, 0.66f});
	return sky;
}

Light& SetupSky(Camera* camera, QualityPreset quality, Node* parent) {
	Light& sun = Sun();
	sun.type = Light::Type::Directional;
	// `SunTo` points towards the sun, but the light shines away from it, hence the minus.
	sun.node().SetRotation(LookRotation(-SunTo));
	sun.colour = {1, 0.9f, 0.77f};
	sun.intensity = 1.7f;
	sun.shadows = true;
	sun.shadowStrength = 0.85f;

	Environment& air = Environment::Current();
	if (const MaterialPtr sky = Sky()) air.sky = sky;
	air.ambientSky = {0.52f, 0.6f, 0.76f};
	air.ambientEquator = {0.6f, 0.57f, 0.53f};
	air.ambientGround = {0.24f, 0.22f, 0.2f};
	air.fog = Environment::Fog::ExponentialSquared;
	air.fogColour = {0.78f, 0.8f, 0.82f};
	// With the usual exp(-(density × distance)²), about 92% of a colour is left at 1 km and 4% at
	// the far plane of 6500 m, which softens the cut there.
	air.fogDensity = 0.00028f;

	if (camera) {
		camera->clear = Camera::Clear::Sky;
		camera->farPlane = 6500;
		camera->nearPlane = 0.05f;
		camera->postEffects = true;
	}
	PostFx(parent, quality);
	return sun;
}

void PostFx(Node* parent, QualityPreset quality) {
	const bool mobile = quality == QualityPreset::MobilePerformance;
	PostVolume& volume = Node::Create("PostFX_Costiera", parent).Add<PostVolume>();
	volume.priority = 20;
	PostEffects& effects = volume.effects;
	effects.toneMapping = mobile ? PostEffects::ToneMapping::Neutral : PostEffects::ToneMapping::Aces;
	effects.bloomThreshold = 1;
	effects.bloomIntensity = mobile ? 0.3f : 0.5f;
	effects.bloomScatter = 0.7f;
	effects.bloomTint = Colour{1, 0.93f, 0.84f};
	effects.exposure = 0.15f;
	effects.contrast = 14;
	effects.saturation = 8;
	effects.filter = Colour{1, 0.985f, 0.96f};
	effects.temperature = 2;
	effects.vignette = 0.22f;
	effects.vignetteSmoothness = 0.45f;
	effects.lift = Vec4(0.97f, 0.99f, 1.04f, 0);
	effects.gain = Vec4(1.04f, 1, 0.95f, 0);
	// This is set outside the volume, and for every preset, so that a lower one switches it off
	// again.
	PBRWorkshopMaterials::SetSsao(quality == QualityPreset::MaxPC);
}

/// A flat grid; its waves are the shader's.
static MeshPtr SeaMesh() {
	constexpr int Cells = 24;
	constexpr float HalfSize = 6500; // m, as far as a camera sees
	MeshBuilder grid(1);
	const auto at = [](int i) { return (float(i) / Cells - 0.5f) * 2 * HalfSize; };
	for (int i = 0; i <= Cells; ++i)
		for (int j = 0; j <= Cells; ++j) grid.V({at(j), 0, at(i)}, {0, 0});
	for (int i = 0; i < Cells; ++i)
		for (int j = 0; j < Cells; ++j) {
			// Vertices were added row by row, 25 to a row, so the next row's index is 25 higher:
			// cell i = 1, j = 2 has the corners 27, 28, 53 and 52.
			const int corner = i * (Cells + 1) + j, above = corner + Cells + 1;
			grid.Quad(0, corner, corner + 1, above + 1, above, Up);
		}
	MeshPtr mesh = grid.ToMesh("Mare", false);
	// The mesh itself has no height. The box reaches 20 m up and down, so that waves raised by the
	// shader still count as in view.
	mesh->SetBounds(Box::FromCentre(Vec3(0), {2 * HalfSize, 40, 2 * HalfSize}));
	return mesh;
}

Node* CreateSea(Node* parent, QualityPreset quality, MaterialPtr& sea) {
	// Cleared first, so that the caller keeps no old material when the shader is missing.
	sea = nullptr;
	ShaderPtr shader = Resources::Load<Shader>("Shaders/TV_Sea");
	if (!shader) return nullptr;
	sea = std::make_shared<Material>(std::move(shader), "Mar_Tirreno");
	sea->Set("_SunDir", Vec4(SunTo, 0));
	sea->Set("_SunColor", Colour{1, 0.7f, 0.42f});
	sea->Set("_SkyHorizon", Colour{0.92f, 0.8f, 0.68f});
	sea->Set("_SkyZenith", Colour{0.22f, 0.4f, 0.68f});
	sea->Set("_Glint", quality == QualityPreset::MobilePerformance ? 2.5f : 5.f);

	MeshRenderer& water = MeshRenderer::Create("Mare", parent, SeaMesh(), {sea});
	water.castShadows = ShadowMode::Off;
	return &water.node();
}

} // namespace Torvella::AllodolaSim::CoastEvening
