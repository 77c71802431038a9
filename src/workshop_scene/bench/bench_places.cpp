/*
 * Turns node ids into points in the world, for the engine on its stand and for the scooter on the
 * lift. WorldOf is where both ways meet: a scooter node goes through the AllodolaPart table to the
 * bounds of a model part, and an engine node goes through GeoNode to the engine view. Machining
 * steps borrow the place of the part named in OpHost. The engine view and the engine's centre are
 * looked up on demand and kept in mutable members, so that the const methods can fill them.
 */
#include "workshop_scene/bench/bench_places.h"

#include "engine/core/scenes.h"
#include "visuals/scooter/model_parts.h"
#include "workshop_scene/bench/bench_areas.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

// Both views point at string literals in the tables below, so what Look returns stays valid for
// the whole run.
struct Place {
	std::string_view node, at;
};
// clang-format off
/// Machining, and the node at whose part it is done.
constexpr Place OpHost[] = {
	{"raccordatura_travasi", "chiusura_carter"},
	{"barenatura_camera",    "chiusura_carter"},
	{"asportazione_valvola", "chiusura_carter"},
	{"prigionieri_lunghi",   "prigioniero_1"},
	{"misura_squish",        "testata"},
};
/// Nodes worked on the lift, and the part of the scooter's model that shows where.
constexpr Place AllodolaPart[] = {
	{"bordoscudo",                      "ALD_bordo_scudo"},
	{"listelli_pedana",                 "ALD_listello_pedana_3"},
	{"cavalletto_centrale",             "ALD_cavalletto"},
	{"calotte_sterzo",                  "ALD_canotto_sterzo"},
	{"forcella",                        "Avantreno_Stelo_Forcella"},
	{"mozzo_anteriore",                 "ALD_ruota_ant_mozzo"},
	{"ganasce_ant",                     "Avantreno_Tamburo"},
	{"tamburo_ant",                     "Avantreno_Tamburo"},
	{"ammortizzatore_ant",              "Avantreno_Ammortizzatore_corpo"},
	{"biscotto_cnc",                    "Avantreno_Biscotto"},
	{"mozzo_portadisco",                "Avantreno_Mozzo_Portadisco"},
	{"disco_freno_ant",                 "Avantreno_Disco_Margherita"},
	{"pinza_freno_ant",                 "Avantreno_Pinza_Radiale_esterna"},
	{"tubo_freno_treccia",              "Avantreno_Tubo_Treccia"},
	{"pompa_freno_radiale",             "Avantreno_Pompa_Radiale"},
	{"spurgo_freno_ant",                "Avantreno_Pinza_Radiale_spurgo"},
	{"manubrio",                        "ALD_cuffia_manubrio"},
	{"ammortizzatore_sterzo_regolabile", "ALD_cuffia_manubrio"},
	{"comandi_manubrio",                "ALD_manopola_dx"},
	{"contachilometri",                 "ALD_tachimetro"},
	{"faro_ant",                        "ALD_faro_vetro"},
	{"serbatoio",                       "ALD_serbatoio"},
	{"sella",                           "ALD_sella"},
	{"rondella_perno",                  "ALD_braccio_motore"},
	{"motore_punto1",                   "ALD_braccio_motore"},
	{"motore_punto2",                   "ALD_ammortizzatore_post"},
	{"cavo_frizione",                   "ALD_carter_sx"},
	{"cavi_cambio",                     "ALD_carter_sx"},
	{"cavo_gas",                        "ALD_carburatore"},
	{"cavo_freno_post",                 "ALD_pedale_freno"},
	{"ruota_post",                      "ALD_ruota_post_pneumatico"},
	{"ruota_ant",                       "ALD_ruota_ant_pneumatico"},
	{"barra_rinforzo_centrale",         "ALD_canotto_sterzo"},
};
/// Parts of the tuned front end, and what the scooter has while they are not fitted.
constexpr Place StockPart[] = {
	{"Avantreno_Stelo_Forcella",       "ALD_forcella"},
	{"Avantreno_Tamburo",              "ALD_ruota_ant_tamburo"},
	{"Avantreno_Ammortizzatore_corpo", "ALD_ammortizzatore_ant"},
};
// clang-format on

std::string_view Look(std::span<const Place> table, std::string_view node) {
	// The first match wins, so a node belongs in a table once.
	for (const Place& place : table)
		if (place.node == node) return place.at;
	// An empty view means that the node is not listed; callers hand it on as a name without
	// testing it first.
	return {};
}

} // namespace

EngineBlockView* BenchPlaces::View() const {
	// A failed search is not remembered, so each call looks again until the engine view exists.
	if (!view) view = Scenes::First<EngineBlockView>();
	return view.Get();
}

bool BenchPlaces::OnStand(std::string_view nodeId) const { return View() && View()->HasNode(nodeId); }

std::string_view BenchPlaces::HostNode(std::string_view nodeId) { return Look(OpHost, nodeId); }

std::string_view BenchPlaces::GeoNode(std::string_view nodeId) const {
	// A part of its own comes before the host: misura_squish has a host, testata, but that is used
	// just when the stand has no misura_squish. The result may be the caller's own view, so it
	// must not outlive the text behind nodeId.
	if (OnStand(nodeId)) return nodeId;
	const std::string_view host = HostNode(nodeId);
	return OnStand(host) ? host : std::string_view();
}

bool BenchPlaces::HasLoose(const PartNode& node, int area) const {
	Vec3 mounted, loose;
	float size;
	bool hasLoose = false;
	// NodeInfo fills hasLoose before the last operand reads it. It is asked for the node's own id
	// and not for GeoNode, so a machining step does not pass for something to pick up because its
	// host has a loose copy.
	return area != BenchAreas::Scooter && View() && View()->NodeInfo(node.id, mounted, loose, hasLoose, size) &&
		   hasLoose;
}

bool BenchPlaces::OnScooter(std::string_view part, Vec3& point) {
	const WorkshopSceneBootstrap* workshop = WorkshopSceneBootstrap::Instance.Get();
	Node* scooter = workshop ? workshop->AllodolaRoot() : nullptr;
	Box bounds;
	const auto found = [&](std::string_view name) { return AllodolaModelParts::LocalBounds(scooter, name, bounds); };
	// The tries stop at the first success, so bounds belong to the part that was found:
	// Avantreno_Tamburo, else ALD_ruota_ant_tamburo, else the body. On failure point is left as it
	// was.
	if (!found(part) && !found(Look(StockPart, part)) && !found(Body)) return false;
	point = scooter->ToWorld(bounds.Centre());
	return true;
}

bool BenchPlaces::WorldOf(const PartNode& node, int area, bool looseSide, Vec3& point) const {
	if (area == BenchAreas::Scooter) return OnScooter(Look(AllodolaPart, node.id), point);
	const EngineBlockView* engine = View();
	if (!engine) return false;
	Vec3 mounted, loose;
	float size;
	bool hasLoose;
	// A node without a place on the engine gets the engine's own position and still counts as
	// found; in this area false means that there is no engine view.
	if (!engine->NodeInfo(GeoNode(node.id), mounted, loose, hasLoose, size)) {
		point = engine->node().Position();
		return true;
	}
	// A borrowed place has no loose side: raccordatura_travasi stands at chiusura_carter, and even
	// with looseSide set it gets the mounted point, not the loose copy of the host.
	const bool ownPart = GeoNode(node.id) == node.id;
	point = looseSide && hasLoose && ownPart ? loose : mounted;
	return true;
}

Vec3 BenchPlaces::EngineCenterLocal(const VehicleBlueprint& blueprint) const {
	// Once found, the average is kept as long as this object lives, whichever blueprint is passed
	// later.
	if (engCenterLocal) return *engCenterLocal;
	Vec3 sum(0), local;
	float size;
	int count = 0;
	// Nodes without a mounting place are left out of both the sum and the count, so they don't
	// pull the centre towards zero.
	for (const NodePtr& node : blueprint.nodes)
		if (View() && View()->MountLocal(node->id, local, size)) sum += local, ++count;
	// This zero is not stored, so a call made before the engine is there does not spoil later
	// ones.
	if (count == 0) return Vec3(0);
	return *(engCenterLocal = sum / float(count));
}

} // namespace Torvella::AllodolaSim
