/*
 * Builds wall pieces as child nodes of the node it is given: two exhausts on hooks, two text
 * posters and two signs. The exhausts are built first, then measured and shifted to their hooks,
 * so their models may have their origin anywhere. Poster texts are put together once, at building
 * time, from the parts database and the current session's blueprint; a heading without lines is
 * left when these give nothing. The signs are returned unplaced, for the caller to position.
 */
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/render/light.h"
#include "visuals/exhaust/exhaust_builder.h"
#include "visuals/room/department/looks.h"
#include "visuals/room/department/props.h"
#include "visuals/room/department/shapes.h"
#include "workshop_rules/session/workshop_session.h"

/// What hangs on the walls to be looked at: exhausts, tables, signs. In metres.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

// Exhausts

static Engine::Box BoundsOf(const std::vector<MeshRenderer*>& renderers) {
	Engine::Box bounds;
	for (const MeshRenderer* renderer : renderers) bounds.Add(renderer->MeshBounds());
	return bounds;
}

/// Moves the exhaust below a point of the wall, with its back just off it.
static void HangUp(Node& exhaust, Vec3 hook, Vec3 intoRoom) {
	constexpr float Gap = 0.03f;
	const std::vector<MeshRenderer*> pieces = exhaust.AllBelow<MeshRenderer>();
	// Without pieces the bounds would be empty and the shift below meaningless.
	if (pieces.empty()) return;
	for (MeshRenderer* piece : pieces) piece->castShadows = ShadowMode::Off; // as all that stands along the walls
	const Engine::Box bounds = BoundsOf(pieces);
	// The wall's normal may point along a negative axis, hence abs. An exhaust 0.2 m deep gets 0.2
	// / 2 + 0.03 = 0.13 m from the hook to its middle.
	const float depth = glm::dot(glm::abs(intoRoom), bounds.Size()) / 2 + Gap;
	const Vec3 middle = hook + intoRoom * depth;
	// Moves by wanted minus measured place: the middle in x and z, but the top edge in y, so
	// exhausts of different heights hang from one line.
	exhaust.SetPosition(exhaust.Position() + Vec3(middle.x, hook.y, middle.z) -
						Vec3(bounds.Centre().x, bounds.max.y, bounds.Centre().z));
}

void HungExhausts(Node& prop) {
	constexpr float Height = 2.45f, WallZ = -0.185f; // below the product's sign
	int number = 0;
	for (const ExhaustModel model : {ExhaustModel::ConiSaldati, ExhaustModel::RacingHighEnd}) {
		// Read before number++ below: the first hangs at -0.4, the second at 0.4.
		const float x = 0.8f * float(number) - 0.4f;
		Node& group = Node::Create("Espansione_appesa_" + std::to_string(number++), &prop);
		group.SetLocalEuler({0, -90, 0});
		HangUp(ArtisanalExhaust3DBuilder::BuildFull(model, group), prop.ToWorld({x, Height, WallZ}),
			   prop.ForwardAxis());
		// Reaches from the wall at -0.185 to 0, and its top is level with the top of the exhaust.
		Box(prop, "Gancio", {x, Height - 0.05f, WallZ / 2}, {0.03f, 0.1f, -WallZ}, Mats::Iron);
	}
}

// Tables

static std::string GearTable() {
	std::string table = "TABELLA RAPPORTI CAMBIO\n";
	for (const char* id : {"cambio_crimaz_crimaz_ravvicinato_4_marce", "cambio_vmc_vmc_5_marce"})
		if (const PartPtr gearbox = DatabaseManager::GetPart(id); gearbox && !gearbox->gearSet.empty())
			table += gearbox->name + "\n" + gearbox->gearSet + "\n";
	return table;
}

/// "Dado testata n.1 (M7)" is listed as "Dado testata", those with higher numbers not at all.
static std::string TorqueName(std::string_view name) {
	constexpr std::string_view Numbered = " n.", First = " n.1";
	std::string plain(name);
	// In the example " n.1" is cut out, which leaves "Dado testata (M7)"; the bracket and the
	// space before it go last.
	if (const size_t at = plain.find(Numbered); at != std::string::npos) {
		const size_t end = at + First.size();
		// The digit test keeps " n.10" from passing as " n.1" with a stray 0. Compare clips at the
		// end of the string, so a name ending in " n." is refused too.
		if (plain.compare(at, First.size(), First) != 0 || (end < plain.size() && std::isdigit(plain[end]))) return "";
		plain.erase(at, First.size());
	}
	return std::string(Trim(plain.substr(0, plain.find('('))));
}

static std::string TorqueTable() {
	constexpr int MostLines = 7;
	std::string table = "COPPIE DI SERRAGGIO (Nm)\n";
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !session->blueprint) return table;
	int lines = 0;
	for (const NodePtr& part : session->blueprint->nodes) {
		const std::string name = TorqueName(part->displayName);
		// An empty name marks a further piece of a numbered set, so such a set takes one of the
		// seven lines instead of several.
		if (!part->HasTorque() || name.empty()) continue;
		table += name + "  " + Number(part->torqueSpecNmMin, "0") + "-" + Number(part->torqueSpecNmMax, "0") + "\n";
		if (++lines == MostLines) break;
	}
	return table;
}

static void Poster(Node& prop, Vec3 centre, Vec2 size, std::string text, const Mats::Look& paper) {
	// Layers along z: the paper's face lies at -0.01, the frame's at -0.016, the text at -0.009.
	// The frame is 4 cm larger, so it shows as a 2 cm rim around the paper.
	Box(prop, "Tabella", centre - Forward * 0.015f, {size, 0.01f}, paper);
	Box(prop, "Cornice", centre - Forward * 0.02f, {size + 0.04f, 0.008f}, Mats::Iron);
	Text(prop, "Testo", centre - Forward * 0.009f, std::move(text), 0.04f, {0.08f, 0.08f, 0.1f});
}

void Posters(Node& prop) {
	Poster(prop, {-0.58f, 1.75f, 0}, {1, 0.75f}, GearTable(), Mats::PosterBlue);
	Poster(prop, {0.58f, 1.75f, 0}, {1, 0.75f}, TorqueTable(), Mats::PosterCream);
}

// Signs

Node& NeonSign(Node& root) {
	Node& sign = Node::Create(NeonSignName, &root);
	Box(sign, "Cassonetto", {0, 0, -0.05f}, {3.6f, 0.75f, 0.1f}, Mats::SignDark);
	Box(sign, "Bordo", {0, 0, -0.035f}, {3.66f, 0.81f, 0.06f}, Mats::NeonRed); // a rim, so a little behind
	Text(sign, "Scritta", {0, 0.08f, 0.01f}, "REPARTO CORSE", 0.36f, {1, 0.25f, 0.18f});
	Text(sign, "Scritta_2", {0, -0.2f, 0.01f}, "· O F F I C I N A ·", 0.16f, {1, 0.96f, 0.88f});

	Light& glow = Node::Create("Luce_insegna", &sign).Add<Light>();
	// Stands 0.6 m before the sign, so that its light falls back on the box and the wall around
	// it.
	glow.node().SetLocalPosition({0, 0, 0.6f});
	glow.colour = {1, 0.35f, 0.25f};
	glow.intensity = 1.2f;
	glow.range = 3.5f;
	return sign;
}

Node& SafetySign(Node& root) {
	constexpr Colour Black{0, 0, 0};
	Node& sign = Node::Create("Cartello_banco_prova", &root);
	Box(sign, "Fondo", {0, 0, -0.01f}, {0.9f, 0.62f, 0.01f}, Mats::SignYellow);
	Text(sign, "Triangolo", {0, 0.12f, 0.005f}, "/ ! \\", 0.2f, Black);
	Text(sign, "Testo", {0, -0.13f, 0.005f}, "ATTENZIONE\nBANCO PROVA - RULLO IN MOVIMENTO", 0.043f, Black);
	return sign;
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
