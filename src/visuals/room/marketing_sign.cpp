/*
 * Hangs a lit sign on the garage's back wall, once: Ensure returns the active sign if there is one
 * and otherwise builds it. For that it finds the wall among the garage's renderers, and Survey
 * turns their bounds into a Wall with directions, ceiling height and obstacles. FindPlace tries
 * spots against those obstacles, and Build adds body, frame, light strips, letters and a spotlight
 * in the sign's own coordinates. Obstacles are judged from bounding boxes, so a slanting thing
 * takes more room than it fills.
 */
#include "visuals/room/marketing_sign.h"

#include "engine/render/light.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "visuals/scooter/model_parts.h"

/// In metres.
namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr std::string_view Name = "Insegna_TorvellaAurelline", Title = "TORVELLA", Subtitle = "AURELLINE";

/// The back wall's face and what is near it; hidden things count too.
struct Wall {
	Vec3 middle;           // just before its face
	Vec3 along, inward;    // directions
	float length, ceiling; // ceiling: the height below which the sign hangs
	std::vector<Box> things;
};
/// What may be in the sign's way, by the beginnings of names. Beams only lower the ceiling.
constexpr std::string_view Beam = "G_trave", InTheWay[] = {"G_banner", "G_neon",         "G_pannello_forato",
														   "G_lampad", "G_cavo_lampada", "G_scaffale"};

// The wall's longer horizontal side gives its direction, and the room's centre tells which of its
// two faces looks inward: a wall 6 m in x and 0.2 m in z, with the room's centre at a smaller z,
// has inward = -Forward.
Wall Survey(const std::vector<Renderer*>& garage, const Renderer& backWall) {
	constexpr float Gap = 0.035f, Near = 0.6f; // before the wall's face; things further away are not in the way
	Box whole;
	for (const Renderer* renderer : garage) whole.Add(renderer->MeshBounds());
	const Box box = backWall.MeshBounds();
	const Vec3 size = box.Size(), toRoom = whole.Centre() - box.Centre();

	Wall wall;
	wall.along = size.x >= size.z ? Right : Forward;
	wall.length = std::max(size.x, size.z);
	wall.inward = size.x >= size.z ? Forward * (toRoom.z >= 0 ? 1.f : -1.f) : Right * (toRoom.x >= 0 ? 1.f : -1.f);
	wall.middle = box.Centre() + wall.inward * (std::min(size.x, size.z) / 2 + Gap);
	// Starts from the top of everything. The ceiling's underside then replaces it, so that loop
	// must run before the beams, which can only lower the value.
	wall.ceiling = whole.max.y;
	for (const Renderer* renderer : garage)
		if (renderer->node().name == "G_soffitto") wall.ceiling = renderer->MeshBounds().min.y;

	for (const Renderer* renderer : garage) {
		const std::string& name = renderer->node().name;
		const bool isBeam = name.starts_with(Beam);
		if (!isBeam && std::ranges::none_of(InTheWay, [&](std::string_view start) { return name.starts_with(start); }))
			continue;
		const Box thing = renderer->MeshBounds();
		// Clamping gives the point of the box nearest to the wall's middle, and the dot product
		// keeps just its depth from the wall. A shelf beginning 0.5 m away counts however far it
		// is to the side; one beginning 0.7 m away does not.
		const Vec3 nearest = glm::clamp(wall.middle, thing.min, thing.max);
		if (std::abs(glm::dot(wall.inward, nearest - wall.middle)) > Near) continue;
		if (isBeam)
			wall.ceiling = std::min(wall.ceiling, thing.min.y);
		else
			wall.things.push_back(thing);
	}
	return wall;
}

// Two rectangles on the wall overlap when their centres are closer than the sum of half sizes both
// in height and along the wall. A 2.7 m sign and a 1 m shelf collide along it below 1.35 + 0.5 =
// 1.85 m. Depth needs no test, as Survey has already dropped what is far from the wall.
bool IsFree(const Wall& wall, Vec3 centre, Vec2 size) {
	return std::ranges::none_of(wall.things, [&](const Box& thing) {
		const Vec3 apart = glm::abs(thing.Centre() - centre), half = thing.Size() / 2.f;
		return apart.y < size.y / 2 + half.y && glm::dot(wall.along, apart) < size.x / 2 + glm::dot(wall.along, half);
	});
}

/// The sign's middle: below the ceiling, as near to the wall's middle as it can be; where there is no room, lower.
Vec3 FindPlace(const Wall& wall, Vec2 size) {
	constexpr float BelowCeiling = 0.22f, Step = 0.25f, Corner = 0.2f, Drop = 0.3f, Lowest = 1.6f;
	constexpr Vec2 Margin{0.3f, 0.25f};
	const Vec3 wanted{wall.middle.x, wall.ceiling - BelowCeiling - size.y / 2, wall.middle.z};
	for (int i = 0; i <= 16; ++i) { // to the left and to the right in turn
		// Integer division gives 0, -0.25, 0.25, -0.5, 0.5 and so on, up to 2 m on either side.
		const float offset = Step * float((i + 1) / 2) * (i % 2 ? -1.f : 1.f);
		// Keeps the sign 0.2 m from the wall's ends. On a 6 m wall a 2.52 m sign may move by 3 -
		// 0.2 - 1.26 = 1.54 m, so 1.5 is the last offset tried.
		if (std::abs(offset) + size.x / 2 > wall.length / 2 - Corner) continue;
		const Vec3 place = wanted + wall.along * offset;
		if (IsFree(wall, place, size + Margin)) return place;
	}
	// Goes down in the middle of the wall only. From 2.44 m the tries are 2.14 and 1.84; 1.54 is
	// too low. If these fail as well, the sign hangs at the wanted place, over whatever is there.
	for (Vec3 place = wanted - Up * Drop; place.y > Lowest; place.y -= Drop)
		if (IsFree(wall, place, size + Margin)) return place;
	return wanted;
}

void AddLabel(Node& canvas, std::string_view name, std::string_view text, Colour colour, Vec4 area, int largest) {
	TextStyle style;
	style.bold = true;
	style.anchor = TextAnchor::MiddleCentre;
	style.size = float(largest);
	style.bestFitMin = 10;
	// Never less than 12, so the upper limit stays above the lower one on a very small canvas.
	style.bestFitMax = std::max(12, largest);
	Engine::Text& label = Engine::Text::Create(name, &canvas, text, style);
	label.node().Get<UiTransform>()->Place(area.x, area.y, area.z, area.w);
	label.SetColour(colour);
	label.catchesPointer = false;
}

void AddLetters(Node& sign, Vec2 size) {
	constexpr float Unit = 0.001f; // of the canvas: a millimetre
	// A 2.52 m sign gets a canvas 2520 units wide, and the scale of 0.001 below brings it back to
	// metres. Letter sizes can then be whole numbers.
	const Vec2 canvasSize = size / Unit;
	Node& canvas = Canvas::CreateInWorld("Scritta", canvasSize, &sign).node();
	canvas.SetLocalPose({0, 0, 0.02f}, Euler(0, 180, 0));
	canvas.SetLocalScale(Unit);
	AddLabel(canvas, "Titolo", Title, {0.87f, 0.86f, 0.81f}, {0.08f, 0.4f, 0.92f, 0.93f},
			 RoundToInt(0.4f * canvasSize.y));
	AddLabel(canvas, "Sottotitolo", Subtitle, {0.88f, 0.5f, 0.1f}, {0.18f, 0.1f, 0.82f, 0.4f},
			 RoundToInt(0.24f * canvasSize.y));
}

void AddSpot(Node& sign, float top, const MaterialPtr& metal) {
	Light& spot = Node::Create("Faretto_insegna", &sign).Add<Light>();
	// Turned back towards the sign and tilted down by 62 degrees. From 0.45 m in front, the beam's
	// middle meets the sign's plane about 0.85 m below the lamp, so about 0.57 m below the sign's
	// top edge.
	spot.node().SetLocalPose({0, top + 0.28f, 0.45f}, Euler(62, 180, 0));
	spot.type = Light::Type::Spot;
	spot.colour = {1, 0.86f, 0.68f};
	spot.intensity = 1.4f;
	spot.range = 2.6f;
	spot.outerAngle = 95;
	spot.innerAngle = 65;
	Node& body = MeshRenderer::Create("Corpo_faretto", &spot.node(), Mesh::Cylinder(), {metal}).node();
	body.SetLocalEuler({90, 0, 0});
	body.SetLocalScale({0.09f, 0.06f, 0.09f});
	AllodolaVisualPrim::Box(sign, "Braccio_faretto", {0, top + 0.22f, 0.22f}, {0.025f, 0.025f, 0.46f}, metal);
}

/// +z looks into the room.
void Build(Node& sign, Vec2 size) {
	using AllodolaVisualPrim::Box;
	// Layers along z: the body's face is at 0, the strips end at 0.017, the letters lie at 0.02
	// and the frame stands out to 0.035.
	const MaterialPtr body = Material::Create("Insegna_corpo", {0.055f, 0.06f, 0.07f}, 0.55f, 0.6f),
					  frame = Material::Create("Insegna_cornice", {0.2f, 0.2f, 0.22f}, 0.9f, 0.75f),
					  glow = Material::Create("Insegna_luce", {0.3f, 0.12f, 0.02f}, 0, 0.5f),
					  spot = Material::Create("Insegna_faretto", {0.12f, 0.12f, 0.13f}, 0.8f, 0.6f);
	glow->Enable("_EMISSION");
	glow->Set("_EmissionColor", Colour{0.8f, 0.34f, 0.05f});

	constexpr float Bar = 0.035f, Strip = 0.012f, Inset = 0.06f;
	const float x = size.x / 2, y = size.y / 2;
	Box(sign, "Cassonetto", {0, 0, -0.04f}, {size, 0.08f}, body);
	// The bars are centred on the body's edges; the extra Bar of length, half at either end,
	// closes the corners.
	Box(sign, "Cornice_alta", {0, y, 0.005f}, {size.x + Bar, Bar, 0.06f}, frame);
	Box(sign, "Cornice_bassa", {0, -y, 0.005f}, {size.x + Bar, Bar, 0.06f}, frame);
	Box(sign, "Cornice_sx", {-x, 0, 0.005f}, {Bar, size.y + Bar, 0.06f}, frame);
	Box(sign, "Cornice_dx", {x, 0, 0.005f}, {Bar, size.y + Bar, 0.06f}, frame);
	Box(sign, "Luce_alta", {0, y - Inset, Strip}, {size.x - 2 * Inset, Strip, 0.01f}, glow);
	Box(sign, "Luce_bassa", {0, Inset - y, Strip}, {size.x - 2 * Inset, Strip, 0.01f}, glow);
	Box(sign, "Luce_sx", {Inset - x, 0, Strip}, {Strip, size.y - 2 * Inset, 0.01f}, glow);
	Box(sign, "Luce_dx", {x - Inset, 0, Strip}, {Strip, size.y - 2 * Inset, 0.01f}, glow);
	AddLetters(sign, size);
	AddSpot(sign, y, spot);
}

} // namespace

Node* GarageMarketingSign::Ensure() {
	if (Node* sign = Node::FindActive(Name)) return sign;
	const Node* garage = Node::FindActive("Garage3D");
	if (!garage) return nullptr;
	const std::vector<Renderer*> renderers = garage->AllBelow<Renderer>();
	const auto backWall =
		std::ranges::find_if(renderers, [](const Renderer* one) { return one->node().name == "G_muro_fondo"; });
	if (backWall == renderers.end()) return nullptr;

	const Wall wall = Survey(renderers, **backWall);
	// A 6 m wall gives 2.52 m, a 5 m wall 2.1 and thus the least 2.4, a 10 m wall 4.2 and thus the
	// most 3.8. The height follows the width, which keeps the proportions.
	const float width = std::min(std::max(0.42f * wall.length, 2.4f), 3.8f);
	const Vec2 size{width, 0.27f * width};
	// Has no parent, so the sign is not part of the garage's tree and a later survey of the garage
	// does not meet it.
	Node& sign = Node::Create(Name);
	sign.SetPose(FindPlace(wall, size), LookRotation(wall.inward));
	Build(sign, size);
	return &sign;
}

} // namespace Torvella::AllodolaSim
