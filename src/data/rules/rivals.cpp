/*
 * Turns a constant table of computer opponents into profiles for the database, each based on a
 * level with some of its parts replaced.
 */
#include "data/rules/rule_database.h"

namespace Torvella::AllodolaVudazaruzoData {

namespace {

struct RiderRow {
	std::string_view id, name, levelId;
	// Lower times mean a quicker rider: from the first row to the last, reaction falls from 0.45
	// to 0.25 s and the shift delay from 0.22 to 0.12 s.
	float reactionS, shiftDelayS, brakingMargin;
	Colour color;
	// Clutch and exhaust default to empty text; only the third row sets them, while the first two
	// replace the cylinder alone.
	std::string_view cylinder, clutch = "", exhaust = ""; // part ids in place of the level's
};
// clang-format off
constexpr RiderRow RiderRows[] = {
	{"ai_marco", "Marco – 102 Polari",              "lv2_turismo",  0.45f, 0.22f, 1.15f, {0.2f,  0.45f, 0.95f}, "cil_polinighisa102"},
	{"ai_luca",  "Luca – 130 Parmak",               "lv3_sportivo", 0.35f, 0.18f, 1.08f, {0.98f, 0.8f,  0.1f},  "cil_parmakitecv"},
	{"ai_boss",  "Boss Officina – 144 Falk Racing", "lv4_racing",   0.25f, 0.12f, 1.03f, {0.9f,  0.12f, 0.1f},  "cil_falcracing144",
	 "frizione_falc_frizione_racing_multidisco_falc_racing", "scarico_falc_falc_racing_per_130_150_180"},
};
// clang-format on

} // namespace

std::vector<RiderPtr> Riders() {
	std::vector<RiderPtr> list;
	for (const RiderRow& row : RiderRows) {
		auto rider = std::make_shared<AIRiderProfile>();
		rider->id = row.id;
		rider->name = row.name;
		rider->levelId = row.levelId;
		rider->cylinderPartIdOverride = row.cylinder;
		rider->clutchPartIdOverride = row.clutch;
		rider->exhaustPartIdOverride = row.exhaust;
		rider->reactionS = row.reactionS;
		rider->shiftDelayS = row.shiftDelayS;
		rider->brakingMargin = row.brakingMargin;
		rider->color = row.color;
		list.push_back(rider);
	}
	return list;
}

} // namespace Torvella::AllodolaVudazaruzoData
