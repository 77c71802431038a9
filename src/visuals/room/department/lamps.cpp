/*
 * Lights the department. Lamps hangs pairs of lamps over the work places, dims the lights the
 * garage already has, adds a directional light for the windows and finishes with the reflection
 * probe. That order matters, since the probe is rendered at once and should see the final light.
 * The new nodes go below `root`; the garage's lights are changed in place.
 */
#include "visuals/room/department/lamps.h"

#include "engine/core/device.h"
#include "engine/render/light.h"
#include "engine/render/reflection_probe.h"
#include "visuals/room/completion_meshes.h"
#include "visuals/room/department/looks.h"
#include "visuals/room/department/shapes.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

/// Their tubes are gone with the garage's ceiling: what is left is a faint light from everywhere, in which the work
/// stands out, and which the floor doesn't mirror as lamps.
static void DimNeons(const Node& garage) {
	constexpr float Left = 0.4f, Spread = 40;
	for (Light* light : garage.AllBelow<Light>()) {
		if (light->type != Light::Type::Point) continue;
		// Scales what is there, so a second call on the same garage would dim again, to 0.16 of
		// the start.
		light->intensity *= Left;
		light->shadowSoftness = Spread;
	}
}

static void HangLamp(Node& root, Vec3 place) {
	constexpr Vec2 Shade[] = {{0.24f, -0.11f}, {0.05f, 0.11f}}; // radius, height; m
	Node& lamp = Node::Create("Lampada_sospesa", &root);
	lamp.SetLocalPosition(place);
	// A length of 1.5 centred at 0.75 starts at the lamp and ends 1.5 above it: from LampHeight,
	// 3.5, that is just RoomHeight, 5.
	Cyl(lamp, "Cavo", {0, 0.75f, 0}, Up, 1.5f, 0.004f, Mats::Rubber);
	WorkshopCompletionMeshes::Lathe(lamp, "Campana", Shade, 24, Mats::LampGreen).Get<MeshRenderer>()->castShadows =
		ShadowMode::Off;
	Cyl(lamp, "Lampadina", {0, -0.1f, 0}, Up, 0.08f, 0.04f, Mats::Bulb);

	Light& light = Node::Create("Luce_lampada", &lamp).Add<Light>();
	// A centimetre below the shade's rim, which is at -0.11.
	light.node().SetLocalPose({0, -0.12f, 0}, Euler(90, 0, 0));
	light.type = Light::Type::Spot;
	light.colour = {1, 0.93f, 0.82f};
	light.intensity = 4;
	light.range = 6;
	light.outerAngle = 95;
	light.innerAngle = 55;
	light.shadows = !Device::IsMobile();
}

static void AddWindowLight(Node& root) {
	Light& sun = Node::Create("Luce_vetrate", &root).Add<Light>();
	sun.node().SetLocalEuler({28, 60, 0});
	sun.type = Light::Type::Directional;
	sun.colour = {1, 0.78f, 0.55f};
	sun.intensity = 0.45f;
	// All layers but the floor's: the mask has every bit set except bit 6.
	sun.layers = ~(1u << FloorLayer);
}

static void AddReflections(Node& root, const Plan& plan) {
	ReflectionProbe& probe = Node::Create("Sonda_riflessi", &root).Add<ReflectionProbe>();
	const Vec3 size = plan.floor.Size();
	// The floor box is flat, so its centre is at floor level; the probe looks from 1.6 m above it.
	probe.node().SetLocalPosition(plan.floor.Centre() + Up * 1.6f);
	probe.boxSize = {size.x, RoomHeight, size.z};
	probe.resolution = Device::IsMobile() ? 64 : 128;
	probe.intensity = 0.8f;
	probe.spread = true;
	probe.Render();
}

int Lamps(Node& root, const Plan& plan, const Node& garage, const Node& lift, const Node* stand) {
	constexpr float Apart = 0.7f; // m from the middle
	int lamps = 0;
	const auto hangPair = [&](Vec3 over, Vec3 along) {
		for (const float side : {-Apart, Apart}) {
			// Height comes from the plan and not from `over`, so it doesn't matter how high the
			// lift's or stand's own node sits. The two lamps of a pair are 1.4 m apart.
			const Vec3 place = over + along * side;
			HangLamp(root, {place.x, plan.FloorY() + LampHeight, place.z});
			++lamps;
		}
	};
	hangPair(lift.Position(), lift.ForwardAxis());
	// The stand's pair runs along the x axis whichever way the stand is turned, unlike the lift's,
	// which follows its forward axis.
	if (stand) hangPair(stand->Position(), Right);
	DimNeons(garage);
	AddWindowLight(root);
	AddReflections(root, plan);
	return lamps;
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
