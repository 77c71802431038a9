/*
 * Looks up the parts that Parts() lists and works out where clutch plates, cover screws and
 * meshing gear teeth go. A part's id leads to its assembly node through NodeOf, which asks
 * GroupNodes first and otherwise shortens the id. Parts() calls NodeOf while it builds the list,
 * and NewNodes and ClutchNodes then filter that list by id and pass on the nodes. The angle
 * functions share one convention, degrees from +x towards +y, and Parts() uses them to seat screws
 * and turn gears.
 */
#include "data/engine_layout/engine_module2.h"

#include "engine/core/text.h"

namespace Torvella::EngineModule2Spec {

using Engine::Contains;
using Engine::DegToRad;
using Engine::RadToDeg;

namespace {

/// Parts that go on through a node that existed before this module listed them one by one.
struct GroupedPart {
	std::string_view part, node;
};
// clang-format off
constexpr GroupedPart GroupNodes[] = {
	{"m2_cuscinetto_6303",        "cuscinetto_banco_frizione"},
	{"m2_paraolio_campana",       "paraolio_frizione"},
	{"m2_cuscinetto_nu204",       "cuscinetto_banco_volano"},
	{"m2_paraolio_volano",        "paraolio_volano"},
	{"m2_cuscinetto_6204",        "cuscinetto_asse_ruota"},
	{"m2_astuccio_ruota",         "astuccio_rulli"},
	{"m2_crociera",               "crociera_cambio"},
	{"m2_ingranaggio_1",          "ingranaggi_marce"},
	{"m2_rasamento_calibrato",    "rasamenti"},
	{"m2_seeger_34",              "seeger_asse_ruota"},
	{"m2_asse_ruota",             "asse_ruota_carter"},
	{"m2_multiplo",               "alberino_cambio"},
	{"m2_molla_richiamo",         "molla_avviamento"},
	{"m2_settore",                "settore_avviamento"},
	{"m2_ingranaggio_avviamento", "ingranaggio_avviamento"},
	{"m2_semialbero_frizione",    "albero_motore"},
	{"m2_campana",                "campana_primaria"},
	{"m2_pignone",                "pignone_primaria"},
	{"m2_disco_sughero_1",        "pacco_frizione"},
	{"m2_piattello_spingidisco",  "nottolino_spingidisco"},
	{"m2_carterino",              "carterino_frizione"},
	{"m2_chiavetta_cono",         "chiavetta_volano"},
	{"m2_piatto_portaganasce",    "piatto_portaganasce"},
	{"m2_ganascia_1",             "ganasce_post"},
	{"m2_tamburo",                "tamburo_post"},
	{"m2_dado_ruota",             "dado_asse_ruota"},
};
// clang-format on

const GroupedPart* Grouped(std::string_view partId) {
	for (const GroupedPart& grouped : GroupNodes)
		if (grouped.part == partId) return &grouped;
	return nullptr;
}

// The trailing underscore in "_carterino_" catches the numbered screws and spring washers; the
// cover and its gasket lack it and are therefore named in full.
bool BelongsToClutch(std::string_view id) {
	return IsOneOf(id, {"m2_mozzetto", "m2_chiavetta_frizione", "m2_molla_frizione", "m2_piattello_spingidisco",
						"m2_rondella_frizione", "m2_dado_frizione", "m2_carterino", "m2_guarnizione_carterino",
						"m2_fungo"}) ||
		   id.starts_with("m2_disco_") || Contains(id, "leva") || Contains(id, "_carterino_");
}

bool BelongsToPrimary(std::string_view id) {
	return IsOneOf(id, {"m2_campana", "m2_corona", "m2_seeger_25", "m2_pignone", "m2_chiavetta_pignone",
						"m2_rasamento_pignone", "m2_rondella_pignone", "m2_dado_pignone"}) ||
		   Contains(id, "parastrappi") || id.starts_with("m2_ribattino");
}

} // namespace

const M1Part* Part(std::string_view id) {
	// Built on the first call and kept until the program ends, so the returned pointers stay
	// valid; the other functions here build a fresh list.
	static const std::vector<M1Part> parts = Parts();
	for (const M1Part& part : parts)
		if (part.id == id) return &part;
	return nullptr;
}

std::vector<std::string> MeshNames() { return MeshNamesOf(Parts()); }

std::string NodeOf(std::string_view partId) {
	const GroupedPart* grouped = Grouped(partId);
	if (grouped) return std::string(grouped->node);
	// "m2_biella" becomes "biella". The prefix is cut by length without being compared, and
	// std::min keeps substr from throwing on an id shorter than three characters.
	return std::string(partId.substr(std::min(partId.size(), std::string_view("m2_").size())));
}

std::set<std::string> NewNodes() {
	std::set<std::string> nodes;
	for (const M1Part& part : Parts())
		if (!Grouped(part.id)) nodes.insert(part.node);
	return nodes;
}

std::vector<std::string> ClutchNodes(bool withPrimary) {
	std::vector<std::string> nodes;
	for (const M1Part& part : Parts())
		if (BelongsToClutch(part.id) || (withPrimary && BelongsToPrimary(part.id))) nodes.push_back(part.node);
	nodes.insert(nodes.end(), {"disco_acciaio_3", "disco_sughero_4"}); // the racing clutch's extra plates
	return nodes;
}

float PlateZ(int plate) {
	float z = PackZ0();
	// Even plates are cork and odd ones steel: plate 2 starts at −60.2 − 3 − 1.5 = −64.7. Plate 5
	// would start at −72.2, which equals PackZ1().
	for (int earlier = 0; earlier < plate; ++earlier) z -= earlier % 2 ? SteelT : CorkT;
	return z;
}

Vec2 CoverScrewXY(int screw) {
	// Six screws 52° apart span 260°, which leaves a gap of 100° centred on the direction of the
	// wheel axle.
	const float angle = (WheelDirDeg() + 50 + 52 * float(screw)) * DegToRad;
	return Lay + CoverScrewR * Vec2{std::cos(angle), std::sin(angle)};
}

float AngleDeg(Vec2 from, Vec2 to) { return std::atan2(to.y - from.y, to.x - from.x) * RadToDeg; }
float WheelDirDeg() { return AngleDeg(Lay, Wheel); }

bool InSector(Vec2 enginePoint) {
	const Vec2 fromShaft = enginePoint - Lay;
	// On the shaft's axis there is no direction to compare.
	if (glm::dot(fromShaft, fromShaft) <= 1e-6f) return false;
	return std::abs(Engine::DeltaAngle(AngleDeg(Lay, enginePoint), WheelDirDeg())) <= SectorHalfDeg;
}

float MeshPhaseDriver(Vec2 driver, Vec2 driven) { return AngleDeg(driver, driven); }
float MeshPhaseDriven(Vec2 driver, Vec2 driven, int drivenTeeth) {
	// Half a tooth pitch puts a gap where the driver's tooth points; for 61 teeth it is 2.95°.
	return AngleDeg(driver, driven) + 180 + 180 / float(drivenTeeth);
}

} // namespace Torvella::EngineModule2Spec
