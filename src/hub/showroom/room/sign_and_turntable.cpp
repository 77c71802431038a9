/*
 * Builds the neon sign on the back wall and the turntable in the middle of the room. Both are
 * stacks of thin layers a few millimetres or centimetres apart, whose offsets decide what covers
 * what. Each function returns the one part its caller goes on working with: the renderer of the
 * sign's panel, and the node that turns the plate.
 */
#include "engine/ui/graphic.h"
#include "hub/showroom/room/room.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

/// `glow`: light of the tubes.
static void NeonText(Node& sign, std::string_view text, Colour glow, Vec2 from, Vec2 to, int size) {
	TextStyle style;
	style.size = float(size);
	style.bestFitMin = 20, style.bestFitMax = size;
	style.bold = true;
	style.anchor = TextAnchor::MiddleCentre;
	Text& letters = Text::Create("Neon_" + std::string(text), &sign, text, style);
	// The sign is only for looking at and must not take taps meant for what is round it.
	letters.catchesPointer = false;
	letters.SetTint(glow);
	letters.SetEdges({{.colour = {1, 0.55f, 0.15f, 0.45f}, .distance = {6, -6}}});
	letters.Transform().SetPlace(from, to, Vec2(0), Vec2(0));
}

Renderer& Sign(Node& showroom) {
	const bool hdr = Hdr();
	const MaterialPtr panel = Lit("Fondo_insegna", {0.04f, 0.04f, 0.045f}, 0.6f, 0.55f);
	Node& back = Prim(Mesh::Cube(), "Fondo_insegna", showroom, panel, {-2, 2.3f, ZBack + 0.02f}, {2.3f, 0.7f, 0.02f});
	// Larger than the panel, so the glow spills onto the wall. It lies between the panel's front
	// at 0.03 and the letters at 0.055; without the shader the sign simply has no halo.
	if (const MaterialPtr halo = Additive("Alone_neon", RadialTex(), {1, 0.48f, 0.12f}, hdr ? 0.4f : 0.34f))
		Obj("Alone_neon", showroom, Mesh::Quad(), halo, {-2, 2.3f, ZBack + 0.045f}, Euler(Vec3(0)), {3.1f, 1.25f, 1},
			FxLayer, false);

	Node& letters = Canvas::CreateInWorld("Insegna_neon", {2220, 660}, &showroom).node();
	letters.SetLocalPose({-2, 2.3f, ZBack + 0.055f}, Euler(0, 180, 0));
	// Turns canvas units into millimetres: 2220 × 660 become 2.22 × 0.66 m, just inside the panel
	// of 2.3 × 0.7.
	letters.SetLocalScale(0.001f);
	NeonText(letters, "TORVELLA", hdr ? Colour(2.6f, 1.25f, 0.32f) : Colour(1, 0.55f, 0.15f), {0.03f, 0.4f},
			 {0.97f, 0.95f}, 270);
	NeonText(letters, "AURELLINE", hdr ? Colour(2, 1.8f, 1.5f) : Colour(1, 0.93f, 0.82f), {0.2f, 0.07f}, {0.8f, 0.4f},
			 170);
	return *back.Get<MeshRenderer>();
}

Node& Turntable(Node& showroom) {
	const MaterialPtr base = Lit("Base_pedana", {0.13f, 0.13f, 0.14f}, 0.85f, 0.62f);
	const MaterialPtr plate = Lit("Piatto_pedana", {0.018f, 0.018f, 0.02f}, 0.25f, 0.94f);
	const MaterialPtr led =
		Emissive("Led_pedana", {0.5f, 0.2f, 0.03f}, Hdr() ? Colour(1.7f, 0.62f, 0.1f) : Colour(0.85f, 0.36f, 0.06f));
	const MeshPtr drum = Drum();
	constexpr float PlateT = 0.008f;
	Prim(drum, "Base_pedana", showroom, base, {0, 0.03f, 0}, {3.5f, 0.06f, 3.5f}, Vec3(0), Vec2(0), FloorLayer);
	// Lies 1.5 mm above the base, in the rim left free between the plate's radius of 1.63 and the
	// base's 1.75.
	Obj("Led_pedana", showroom, Ring(1.66f, 1.715f, 160), led, {0, 0.0615f, 0}, Euler(Vec3(0)), Vec3(1), 0, false);
	// Only the plate hangs on this node, so base and lights stand still while it turns. Its origin
	// is on the turntable's axis, which keeps the plate centred.
	Node& pivot = Node::Create("Piatto_rotante", &showroom);
	// Placed from its upper face: the plate reaches from 0.06, the top of the base, up to `TopY`.
	// A change to `TopY` or `PlateT` alone would open a gap or sink it into the base.
	Prim(drum, "Piatto", pivot, plate, {0, TopY - PlateT / 2, 0}, {3.26f, PlateT, 3.26f}, Vec3(0), Vec2(0), FloorLayer);
	return pivot;
}

} // namespace Torvella::AllodolaSim::ShowroomKit
