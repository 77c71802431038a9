/*
 * Builds the light around the stand: a root at the given centre and, below it, a reflection probe,
 * three spot lamps aimed at that centre and a volume with the camera's look. SetupStudio
 * recognises an earlier set by the root's name and returns it untouched, so a later call with
 * another centre moves nothing. SetSsao is apart from this and changes the current quality
 * settings.
 */
#include "engine/core/scenes.h"
#include "engine/render/environment.h"
#include "engine/render/post_volume.h"
#include "engine/render/reflection_probe.h"
#include "visuals/engine/engine_materials.h"

/// The lamps around the engine stand.
namespace Torvella::AllodolaSim {

using namespace Engine;

Light& PBRWorkshopMaterials::StudioLight(Node& parent, std::string_view name, Vec3 position, Vec3 target, Colour colour,
										 float intensity, float angle, bool shadows) {
	Node& node = Node::Create(name, &parent);
	node.SetPosition(position);
	// Position and target must differ, or there is no direction to look along.
	node.SetRotation(LookRotation(target - position));
	Light& light = node.Add<Light>();
	light.type = Light::Type::Spot;
	light.colour = colour;
	light.intensity = intensity;
	light.range = 4;
	light.outerAngle = angle;
	// An angle of 48 leaves 21.6 for the bright core; from there the light fades to the outer
	// edge.
	light.innerAngle = 0.45f * angle;
	light.shadows = shadows;
	return light;
}

Node& PBRWorkshopMaterials::SetupStudio(const Node* focus, Vec3 centreWorld) {
	// Only active nodes are searched: if the root is switched off, the next call builds a second
	// set.
	if (Node* there = Node::FindActive("Studio_Cavalletto")) return *there;
	Node& root = Node::Create("Studio_Cavalletto");
	root.SetPosition(centreWorld);
	// `forward` must not point straight up or down, as the cross product would then be zero.
	// Normalising keeps `aside` in metres when the focus is tilted.
	const Vec3 forward = focus ? focus->Rotation() * Forward : Forward, right = Normalise(glm::cross(Up, forward));

	Node& place = Node::Create("Riflessi_Motore", &root);
	place.SetLocalPosition({0, 0.15f, 0});
	ReflectionProbe& reflections = place.Add<ReflectionProbe>();
	reflections.boxSize = {4, 3, 4};
	reflections.importance = 5;
	reflections.resolution = 256;
	reflections.nearPlane = 0.05f;
	reflections.Render();

	struct Lamp {
		std::string_view name;
		float up, ahead, aside; // m from the centre
		Colour colour;
		float intensity, angle;
		bool shadows;
	};
	// clang-format off
	constexpr Lamp Lamps[] = {
		{"Luce_Chiave",      1.35f, -0.9f,  0.7f, {1,     0.93f, 0.84f}, 5.2f, 48, true},
		{"Luce_Riempimento", 0.7f,  -1.1f, -1.2f, {0.82f, 0.9f,  1},     1.7f, 70, false},
		{"Luce_Controluce",  1.2f,   1.1f, -0.4f, {1,     0.98f, 0.95f}, 3.4f, 42, false},
	};
	// clang-format on
	for (const Lamp& lamp : Lamps) {
		// A negative `ahead` puts a lamp behind the centre, seen along `forward`. With a level
		// `forward` the first lamp is √(1.35² + 0.9² + 0.7²) = 1.77 m away, well within the range
		// of 4 that StudioLight sets.
		const Vec3 position = centreWorld + Up * lamp.up + forward * lamp.ahead + right * lamp.aside;
		StudioLight(root, lamp.name, position, centreWorld, lamp.colour, lamp.intensity, lamp.angle, lamp.shadows)
			.shadowStrength = 0.85f;
	}

	// The look belongs to a box around the root, not to the whole scene, and fades in over the
	// blend distance.
	PostVolume& look = Node::Create("PostProcessing_Studio", &root).Add<PostVolume>();
	look.priority = 10;
	look.boxSize = Vec3(2.4f);
	look.blendDistance = 1.4f;
	look.effects.toneMapping = PostEffects::ToneMapping::Aces;
	look.effects.bloomThreshold = 1.15f;
	look.effects.bloomIntensity = 0.22f;
	look.effects.bloomScatter = 0.55f;
	look.effects.exposure = 0.15f;
	look.effects.contrast = 8;
	look.effects.saturation = 2;
	return root;
}

void PBRWorkshopMaterials::SetSsao(bool on) { Quality::Current().ambientOcclusion = on; }

} // namespace Torvella::AllodolaSim
