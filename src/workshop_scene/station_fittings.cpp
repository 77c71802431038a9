#include "workshop_scene/station_fittings.h"

#include "engine/core/resources.h"
#include "engine/render/light.h"
#include "engine/render/reflection_probe.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr std::string_view Prefix = "F_", PaintBooth = "STATION_cabina_verniciatura";

/// Marks a fitting, and keeps the model loaded for those that are hung later.
struct Source final : Component {
	ModelPtr model;
};

/// The light of a lamp that a fitting has. It casts no shadows, so it reaches no further than it must.
struct Lamp {
	std::string_view fitting;
	Vec3 position, target; // m, in the fitting's frame
	Colour colour;
	float intensity, range, angle; // range in m; degrees across the cone
};
// clang-format off
constexpr Lamp Lamps[] = {
	{PaintBooth,                  {0.85f, 2.2f, 1.3f},    {-0.3f, 0.8f, 0.2f}, {1, 0.97f, 0.9f},  5.5f,  3.8f,  126},
	{PaintBooth,                  {-1.05f, 1.93f, 0.8f},  {-0.5f, 0.6f, 0.3f}, {1, 0.97f, 0.9f},  2.8f,  3.2f,  140},
	{"STATION_postazione_dremel", {0.22f, 1.09f, -0.03f}, {0.35f, 0.9f, 0.03f}, {1, 0.86f, 0.64f}, 0.04f, 0.62f, 115},
};
// clang-format on

void SwitchOn(const Lamp& lamp, Node& fitting) {
	Light& light = Node::Create("Luce_postazione", &fitting).Add<Light>();
	light.node().SetLocalPose(lamp.position, LookRotation(lamp.target - lamp.position));
	light.type = Light::Type::Spot;
	light.colour = lamp.colour;
	light.intensity = lamp.intensity;
	light.range = lamp.range;
	light.outerAngle = lamp.angle;
	light.innerAngle = lamp.angle / 2;
}

/// Wet paint and bare metal in the booth mirror its own lamps and walls, not the room's.
void MirrorBooth(Node& fitting) {
	ReflectionProbe& probe = Node::Create("Riflessi_cabina", &fitting).Add<ReflectionProbe>();
	probe.node().SetLocalPosition({0, 1.45f, 0}); // clear of the work
	probe.boxSize = Vec3(3);
	probe.intensity = 2; // lamps are drawn dimmer than they are
	probe.importance = 2;
	probe.Render();
}

} // namespace

StationFittings::StationFittings() : model(Resources::Load<Model>("Models/Postazioni")) {}

bool StationFittings::IsFitting(const Renderer& renderer) { return renderer.node().Get<Source>() != nullptr; }

MeshRenderer* StationFittings::Hang(std::string_view name, Node& parent, Vec3 position, Vec3 scale) const {
	if (!model) return nullptr;
	const auto part = std::ranges::find(model->parts, std::string(Prefix).append(name), &Model::Part::name);
	if (part == model->parts.end()) return nullptr;
	MeshRenderer& fitting = MeshRenderer::Create(part->name, &parent, part->mesh, part->materials);
	fitting.node().Add<Source>().model = model;
	fitting.node().SetLocalPosition(position);
	fitting.node().SetLocalScale(scale);
	for (const Lamp& lamp : Lamps)
		if (lamp.fitting == name) SwitchOn(lamp, fitting.node());
	if (name == PaintBooth) MirrorBooth(fitting.node());
	return &fitting;
}

void StationFittings::Dress(Node& root) const {
	for (Node* child : root.Children()) Dress(*child);
	Hang(root.name, root, Vec3(0), 1.f / root.LocalScale()); // a primitive's scale is its size, not the fitting's
}

void StationFittings::DressTrolley(Node& trolley, float width, std::span<const float> legs,
								   std::span<const Box> trays) const {
	constexpr float TrayMargin = 0.016f; // m, around what lies on a tray
	constexpr float Below = 0.00005f;    // m, from the parts' seat down to the tray's liner
	const auto stretch = [&](std::string_view name, Vec3 position, Vec2 size) { // drawn 1 m long
		MeshRenderer* piece = Hang(name, trolley, position, {size.x, 1, size.y});
		if (!piece) return;
		Overrides grain;
		grain.SetTiling(size * piece->Materials().front()->TilingScale());
		piece->SetOverrides(grain);
	};
	stretch("Carrello_piani", Vec3(0), {width, 1});
	for (const Box& tray : trays)
		stretch("Carrello_vassoio", tray.Centre() - Up * Below, Vec2(tray.Size().x, tray.Size().z) + TrayMargin);
	for (const float x : legs) Hang("Carrello_gambe", trolley, Right * x);
	for (const float way : {1.f, -1.f})
		if (MeshRenderer* end = Hang("Carrello_testata", trolley, Right * (way * width / 2)))
			end->node().SetLocalRotation(LookRotation(Forward * way));
}

} // namespace Torvella::AllodolaSim
