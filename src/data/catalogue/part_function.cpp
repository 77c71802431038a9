/*
 * Derives two things from a part's record: the key of the job it does, and the model that stands
 * for an exhaust. Both functions accept null and answer with a default.
 */
#include "data/catalogue/part_function.h"

#include "engine/core/text.h"

namespace Torvella {

std::string PartFunction(const PartData* part) {
	if (!part) return "";
	if (part->Category() != PartCategory::Other) return std::string(EnumUtil::Name(part->Category()));
	// A system of "albero" gives "other:albero", the Crankshaft key. With no system the part's own
	// id takes its place.
	return "other:" + (part->system.empty() ? part->id : part->system);
}

ExhaustModel ExhaustModelFor(const PartData* exhaust) {
	if (!exhaust) return ExhaustModel::SiluroTouring;

	struct Known {
		std::string_view id;
		ExhaustModel model;
	};
	// These ids are settled before the text is searched, whatever their kind and note say.
	static constexpr Known known[] = {
		{"scarico_simonini_simonini_d_f_diritta_e_flessibile", ExhaustModel::DownForward},
		{"scarico_quattrini_quattrini_m3xc", ExhaustModel::RacingHighEnd},
		{"scarico_quattrini_quattrini_la_sua", ExhaustModel::RacingHighEnd},
		{"scarico_egig_egig_unico", ExhaustModel::RacingHighEnd},
	};
	for (const Known& k : known)
		if (k.id == exhaust->id) return k.model;

	const std::string words = Engine::Lower(exhaust->kind + " " + exhaust->note);
	const auto has = [&](std::string_view word) { return Engine::Contains(words, word); };
	if (has("padell")) return ExhaustModel::PadellaBox;
	if (has("down") && has("forward")) return ExhaustModel::DownForward;
	if (has("high-end") || has("dedicata")) return ExhaustModel::RacingHighEnd;
	// Has to come before the next test: "semiespansione" also contains "espansione".
	if (has("semiespansione") || has("banana a coni") || has("siluro a coni")) return ExhaustModel::BananaSemi;
	if (has("espansione")) return ExhaustModel::ConiSaldati;
	return ExhaustModel::SiluroTouring;
}

} // namespace Torvella
