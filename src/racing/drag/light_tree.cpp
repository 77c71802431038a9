/*
 * Builds the start lights twice, as lamps on a pole and as dots on a canvas, and switches both
 * with one call. One table gives each bulb its colour and its height in both places, in the order
 * of the Bulb enum. The pole has to be built first: it fills the materials and lamp handles that
 * the canvas part already uses when it sets both lanes dark.
 */
#include "racing/drag/light_tree.h"

#include "coast/kit/coast_kit.h"
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

struct BulbLook {
	Colour colour;
	float height;   // on the pole, m
	float onScreen; // below the upper edge of the screen's tree, canvas units
};
constexpr Colour White{1, 0.92f, 0.75f}, Amber{1, 0.62f, 0.05f};
// clang-format off
constexpr BulbLook Looks[LightTree::Bulbs] = {
	{White,               3.18f,  20}, // pre-stage
	{White,               2.98f,  46}, // stage
	{Amber,               2.66f,  82},
	{Amber,               2.34f, 116},
	{Amber,               2.02f, 150},
	{{0.15f, 1, 0.25f},   1.70f, 186},
	{{1, 0.08f, 0.05f},   1.38f, 222},
};
// clang-format on

MaterialPtr Body() { return CoastKit::Mat("albero_corpo", {0.03f, 0.03f, 0.035f}, 0.5f); }

/// A lens under a small hood.
struct Lamp {
	// The lens looks towards -z and the hood juts out 7 cm over it. All lamps of one size share
	// these two meshes.
	explicit Lamp(float r) {
		MeshBuilder disc(1);
		disc.Cylinder(0, {0, 0, 0.02f}, {0, 0, -0.01f}, r, 0.96f * r, 16, true);
		lens = disc.ToMesh("Lente");
		MeshBuilder roof(1);
		roof.Box(0, {-1.15f * r, 0.95f * r, -0.07f}, {1.15f * r, 1.12f * r, 0});
		hood = roof.ToMesh("Visiera");
	}
	MeshRenderer& Bulb3D(Node& parent, Vec3 pos, const MaterialPtr& m) const {
		MeshRenderer& lamp = MeshRenderer::Create("Lampada", &parent, lens, {m});
		lamp.castShadows = ShadowMode::Off;
		lamp.node().SetLocalPosition(pos);
		MeshRenderer::Create("Visiera", &lamp.node(), hood, {Body()});
		return lamp;
	}
	MeshPtr lens, hood;
};

SpritePtr Dot() {
	// Opaque up to 29.3 of the radius of 32, then fading out: at 30 the value is 12 * (1 - 30/32)
	// = 0.75.
	static const SpritePtr sprite =
		SpriteShapes::Make("Luce", 64, [](Vec2 p) { return Clamp01(12 * (1 - glm::length(p) / 32)); });
	return sprite;
}

} // namespace

void LightTree::Build(Node& strip, Vec3 foot) {
	position = foot;
	Tree(strip);
	HudTree();
}

void LightTree::Remove() {
	if (hudRoot) hudRoot->Destroy();
}

void LightTree::Tree(Node& strip) {
	MeshBuilder b(2);
	b.Cylinder(1, {0, 0, 0}, {0, 1.2f, 0}, 0.09f, 0.08f, 10);
	b.Box(0, {-0.34f, 1.2f, -0.12f}, {0.34f, 3.35f, 0.12f});
	b.Box(1, {-0.5f, 0, -0.5f}, {0.5f, 0.12f, 0.5f});
	Node& tree =
		MeshRenderer::Create("Albero_di_Natale", &strip, b.ToMesh("Albero"), {Body(), CoastKit::Steel()}).node();
	tree.SetPosition(position);

	const Lamp small(0.042f), large(0.085f);
	for (int i = 0; i < Bulbs; ++i) {
		const Colour c = Looks[i].colour;
		const std::string number = std::to_string(i);
		on[i] = CoastKit::Mat("lampada_" + number, c * 0.6f, 0.9f, 0, "", "", 1, c * 7)->Copy("Luce_accesa_" + number);
		off[i] = CoastKit::Mat("lampada_spenta_" + number, c * 0.1f, 0.9f);
		for (int lane = 0; lane < 2; ++lane) {
			// The box ends at z = -0.12 and a lens reaches from -0.105 to -0.135, so its back is
			// sunk in the box and its front stands 15 mm out.
			const Vec3 place{lane ? 0.17f : -0.17f, Looks[i].height, -0.125f};
			auto& lamps = lights[lane][i].lamps;
			// From the first amber on a bulb has one lamp; its second handle stays empty and
			// SetLights passes over it.
			if (i > Stage) {
				lamps[0] = large.Bulb3D(tree, place, off[i]);
				continue;
			}
			lamps[0] = small.Bulb3D(tree, place - Right * 0.05f, off[i]);
			lamps[1] = small.Bulb3D(tree, place + Right * 0.05f, off[i]);
		}
	}
}

void LightTree::HudTree() {
	constexpr Vec2 Top{0.5f, 1}; // middle of the upper edge
	Canvas& canvas = Canvas::Create("Albero_HUD", 30);
	canvas.SetScaling({.match = 1});
	hudRoot = canvas.node();
	UiTransform& body = Image::Create("Corpo", &canvas.node(), {0.02f, 0.02f, 0.025f, 0.86f}).Transform();
	body.SetPivot(Top);
	// The lowest light sits 222 below the upper edge and has a radius of 15, so it ends at 237 of
	// the 250 units.
	body.SetPlace(Top, Top, {0, -86}, {104, 250});
	for (int lane = 0; lane < 2; ++lane) {
		for (int i = 0; i < Bulbs; ++i) {
			Image& light = Image::Create("Luce", &body.node(), {1, 1, 1}, Dot());
			light.catchesPointer = false;
			light.Transform().SetPlace(Top, Top, {lane ? 24 : -24, -Looks[i].onScreen}, Vec2(i > Stage ? 30 : 18));
			lights[lane][i].onScreen = light;
		}
		SetLights(lane, false, false, 0, false, false);
	}
}

void LightTree::SetLights(int lane, bool pre, bool stage, int ambers, bool green, bool red) {
	// Both lanes share these two fields: they hold what the latest call said, whichever lane it
	// was for.
	lastAmber = ambers;
	lastGreen = green;
	// Must keep the order of the Bulb enum. With ambers = 2 just the middle one burns; 0 or a
	// number above 3 lights none.
	const bool lit[Bulbs] = {pre, stage, ambers == 1, ambers == 2, ambers == 3, green, red};
	for (int i = 0; i < Bulbs; ++i) {
		Light& light = lights[lane][i];
		for (const auto& lamp : light.lamps)
			if (lamp) lamp->SetMaterial(lit[i] ? on[i] : off[i]);
		if (light.onScreen) light.onScreen->SetColour(Looks[i].colour * (lit[i] ? 1 : 0.18f));
	}
}

void LightTree::ShowHud(bool show) {
	if (hudRoot) hudRoot->SetActive(show);
}

} // namespace Torvella::AllodolaSim
