/*
 * Hides on the scooter's model whatever belongs to assembly nodes that are not installed, and
 * shows it again later. A table ties node ids to name prefixes of model parts; `Strip` gathers the
 * prefixes of the missing nodes, then walks the model once and switches off what matches. Each
 * part it switches off goes into `takenOff`, which `Restore` works through and empties.
 */
#include "workshop_scene/bench/stripped_scooter.h"

#include <algorithm>

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// What leaves the scooter with a node of the assembly: all whose names begin so. The model's own parts, and those that
/// stand in for them once they are tuned.
struct Look {
	std::string_view node;
	// Prefixes may overlap: "ALD_ruota_ant" of the front hub also matches
	// "ALD_ruota_ant_pneumatico", so a missing hub takes the tyre along, while a missing
	// "ruota_ant" alone leaves the drum on.
	std::vector<std::string_view> parts;
};
const Look Looks[] = {
	// clang-format off
	{"bordoscudo",          {"ALD_bordo_scudo"}},
	{"listelli_pedana",     {"ALD_listello_pedana", "ALD_profilo_pedana", "ALD_canaline_pedana", "Listello_alluminio"}},
	{"cavalletto_centrale", {"ALD_cavalletto", "ALD_gommino_cavalletto", "ALD_staffe_cavalletto"}},
	{"forcella",            {"ALD_forcella", "ALD_tubo_sterzo", "ALD_canotto_inferiore", "ALD_traversa_forcella",
							 "ALD_braccio_oscillante", "ALD_parafango_ant", "Avantreno_Procedurale"}},
	{"mozzo_anteriore",     {"ALD_ruota_ant"}},
	{"tamburo_ant",         {"ALD_ruota_ant_tamburo", "ALD_ruota_ant_cappellotto", "Avantreno_Tamburo"}},
	{"biscotto_cnc",        {"Avantreno_Biscotto"}},
	{"mozzo_portadisco",    {"Avantreno_Mozzo_Portadisco"}},
	{"disco_freno_ant",     {"Avantreno_Disco_Margherita"}},
	{"pinza_freno_ant",     {"Avantreno_Pinza_Radiale"}},
	{"tubo_freno_treccia",  {"Avantreno_Tubo_Treccia"}},
	{"ammortizzatore_ant",  {"ALD_ammortizzatore_ant", "ALD_molla_ant", "Avantreno_Ammortizzatore"}},
	{"manubrio",            {"ALD_cuffia_manubrio"}},
	{"pompa_freno_radiale", {"Avantreno_Pompa_Radiale"}},
	{"comandi_manubrio",    {"ALD_manopola", "ALD_leva", "ALD_devioluci", "ALD_numeri_marce", "ALD_cavi_manubrio",
							 "ALD_fregi_manubrio", "ALD_specchietto"}},
	{"contachilometri",     {"ALD_tachimetro"}},
	{"faro_ant",            {"ALD_faro"}},
	{"serbatoio",           {"ALD_serbatoio", "ALD_rubinetto"}},
	{"sella",               {"ALD_sella", "ALD_cinghia_sella", "Sella_Elaborata"}},
	{"motore_punto1",       {"ALD_carter_sx", "ALD_ruota_post"}},
	{"carburatore",         {"ALD_carburatore"}},
	{"filtro_aria",         {"ALD_filtro_aria", "Filtro_aria_elaborato"}},
	{"marmitta",            {"ALD_marmitta", "ALD_terminale_scarico", "ALD_collettore_scarico",
							 "Scarico_Artigianale_Telaio"}},
	{"ruota_post",          {"ALD_ruota_post_pneumatico", "ALD_ruota_post_cerchio"}},
	{"ruota_ant",           {"ALD_ruota_ant_pneumatico", "ALD_ruota_ant_cerchio"}},
	// clang-format on
};

} // namespace

void StrippedScooter::Strip(Node& scooter, const VehicleBlueprint& blueprint, const AssemblyProgress& assembly) {
	std::vector<std::string_view> gone;
	for (const Look& look : Looks) {
		const NodePtr node = blueprint.Find(look.node);
		// An id that the blueprint lacks hides nothing, nor does an optional node unless `Gated`
		// holds for it.
		const bool belongs = node && (!node->optional || assembly.Gated(*node));
		if (belongs && !assembly.IsInstalled(look.node)) gone.insert(gone.end(), look.parts.begin(), look.parts.end());
	}
	const auto strip = [&](const auto& self, Node& part) -> void {
		// Parts that are already off stay out of `takenOff`, so `Restore` won't show what was
		// hidden before, and a second `Strip` records nothing twice.
		if (!part.ActiveSelf()) return;
		const auto isPart = [&](std::string_view name) { return part.name.starts_with(name); };
		// The descent ends at a match: switching off a parent hides its children too, and their
		// own flags stay as they were.
		if (std::ranges::none_of(gone, isPart)) {
			for (Node* child : part.Children()) self(self, *child);
			return;
		}
		part.SetActive(false);
		takenOff.push_back(part);
	};
	if (!gone.empty()) strip(strip, scooter);
}

void StrippedScooter::Restore() {
	for (const Handle<Node>& part : takenOff)
		if (part) part->SetActive(true);
	// Without this, a later `Restore` would switch on parts that have since been hidden for
	// another reason.
	takenOff.clear();
}

} // namespace Torvella::AllodolaSim
