/*
 * Lights the room and sets how the camera and the reflection probe see it. Lights reshapes a sun
 * found in the scene or makes one, then adds two spots at the turntable and a glow for the neon
 * sign. PostFx and SetupProbe choose by quality preset, PostFx also by whether the picture is HDR.
 * The showroom calls these once while it is built and has the probe's picture taken later.
 */
#include "hub/showroom/view/lighting.h"

#include "engine/core/scenes.h"
#include "engine/render/light.h"
#include "hub/showroom/room/room.h"

namespace Torvella::AllodolaSim::ShowroomLight {

using namespace Engine;
using namespace ShowroomKit;

// Lamps

namespace {

constexpr Vec3 LampsAimAt{0, 0.5f, 0};

// The first directional light becomes the sun. Lights named Luce_vetrina are switched off, except
// one that is itself taken as the sun; others stay as they are.
Light& SceneSun() {
	Light* sun = nullptr;
	for (Light* light : Scenes::All<Light>()) {
		if (!sun && light->type == Light::Type::Directional)
			sun = light;
		else if (light->node().name == "Luce_vetrina")
			light->SetEnabled(false);
	}
	return sun ? *sun : Node::Create("Sole").Add<Light>();
}

struct Lamp {
	const char* name;
	Vec3 pos;
	Colour colour;
	float intensity, angle, range; // angle: degrees, the whole cone
	bool cone;                     // its beam is seen in the air
};

void Spot(Node& showroom, const Lamp& lamp) {
	Node& node = Node::Create(lamp.name, &showroom);
	node.SetLocalPose(lamp.pos, LookRotation(LampsAimAt - lamp.pos));
	Light& light = node.Add<Light>();
	light.type = Light::Type::Spot;
	light.colour = lamp.colour;
	light.intensity = lamp.intensity;
	light.outerAngle = lamp.angle;
	// For a cone of 40 degrees the inner one is 22, and the light falls off between the two.
	light.innerAngle = 0.55f * lamp.angle;
	light.range = lamp.range;
	if (!lamp.cone) return;
	const Colour tint = lamp.colour * Colour(1, 0.95f, 0.9f);
	const MaterialPtr beam = Additive("Cono_faretto", ShaftTex(), tint, Hdr() ? 0.035f : 0.045f);
	// Without the material the lamp still lights; only its beam is missing.
	if (!beam) return;
	// The beam ends short of the point aimed at. For the main lamp it is 0.92 * 4.39 = 4.04 m
	// long, and 4.04 * tan(20 degrees) = 1.47 m in radius at its end, so it keeps to the light's
	// own cone.
	const float length = 0.92f * glm::distance(lamp.pos, LampsAimAt);
	Obj("Cono_luce", node, ConeMesh(length, 0.12f, length * std::tan(lamp.angle / 2 * DegToRad), 32), beam, Vec3(0),
		Euler(Vec3(0)), Vec3(1), FxLayer, false);
}

} // namespace

void Lights(Node& showroom) {
	Light& sun = SceneSun();
	// Set for the case that SceneSun has just made the light.
	sun.type = Light::Type::Directional;
	sun.colour = {1, 0.64f, 0.36f};
	sun.intensity = 2.3f;
	sun.shadows = true;
	sun.shadowStrength = 0.92f;
	sun.shadowSoftness = 0.15f; // the window bars are seen on the floor
	sun.node().SetRotation(LookRotation(SunTravel));

	Spot(showroom, {"Faretto_principale", {1.4f, 3.9f, 2.4f}, {1, 0.93f, 0.84f}, 22, 40, 10, true});
	Spot(showroom, {"Faretto_controluce", {-2.2f, 3.7f, -3.2f}, {1, 0.72f, 0.42f}, 16, 38, 9, false});

	Node& neon = Node::Create("Luce_neon", &showroom);
	neon.SetLocalPosition({-2, 2.3f, -5.9f});
	Light& glow = neon.Add<Light>();
	glow.colour = {1, 0.55f, 0.16f};
	glow.intensity = 2.2f;
	glow.range = 4.5f;
}

// The camera's picture

void PostFx(Node& showroom, QualityPreset quality) {
	const bool low = quality == QualityPreset::MobilePerformance, top = quality == QualityPreset::MaxPC, hdr = Hdr();
	PostVolume& volume = Node::Create("PostFX_Showroom", &showroom).Add<PostVolume>();
	volume.priority = 10; // above the one of the quality settings
	PostEffects& effects = volume.effects;
	effects.toneMapping = low ? PostEffects::ToneMapping::Neutral : PostEffects::ToneMapping::Aces;
	// Without HDR nothing is brighter than 1, so a threshold of 1 would leave nothing to glow.
	effects.bloomThreshold = hdr ? 1 : 0.8f;
	effects.bloomIntensity = hdr ? 0.45f : 0.3f;
	effects.bloomScatter = 0.72f;
	effects.bloomTint = {1, 0.88f, 0.74f};
	effects.vignette = 0.3f;
	effects.vignetteSmoothness = 0.42f;
	effects.vignetteColour = {0.03f, 0.02f, 0.015f};
	effects.exposure = 0.15f;
	effects.contrast = 14;
	effects.saturation = 6;
	effects.filter = {1, 0.95f, 0.88f};
	effects.temperature = 10;
	effects.tint = 2;
	effects.lift = {0.98f, 1, 1.03f, 0};
	effects.gain = {1.03f, 1, 0.96f, 0};
	effects.motionBlur = 0;
	// Grain and depth of field are for the top preset alone.
	if (!top) return;
	effects.grain = 0.1f;
	effects.depthOfField = true;
	effects.focusEnd = 7;
	effects.focusBlurry = 16;
	effects.focusRadius = 0.8f;
}

void SetupCamera(Camera& camera) {
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = {0.015f, 0.013f, 0.012f};
	camera.nearPlane = 0.05f;
	camera.farPlane = 60;
	camera.hdr = camera.postEffects = camera.shadows = true;
}

ReflectionProbe& SetupProbe(Node& showroom, QualityPreset quality) {
	Node& node = Node::Create("Reflection_Probe_showroom", &showroom);
	node.SetLocalPosition({0, 2.4f, RoomCentre.z});
	ReflectionProbe& probe = node.Add<ReflectionProbe>();
	probe.boxSize = RoomSize;
	probe.intensity = 2.5f; // paint and chrome turn their brighter side to the camera only so
	probe.resolution = quality == QualityPreset::MaxPC ? 256 : 128;
	probe.layers = ReflectedLayers;
	probe.clearColour = Colour(0.05f, 0.04f, 0.035f);
	return probe;
}

} // namespace Torvella::AllodolaSim::ShowroomLight
