#include "simulation/engine/intake_rules.h"

#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"

namespace Torvella::IntakeAndAirFilterSystem {

const Spec& ForPart(const PartData* filter) {
	struct Word {
		std::string_view word;
		const Spec& spec;
	};
	static constexpr Word words[] = {
		// the first that the id holds counts
		{"tromboncino", Horn},
		{"airbox_originale", AirboxMod},
		{"air_box", AirboxFoam},
		{"cono", Cone},
	};
	const std::string id = filter ? Engine::Lower(filter->id) : "";
	for (const Word& w : words)
		if (Engine::Contains(id, w.word)) return w.spec;
	return Stock;
}

const Spec& Installed(const SaveData& career, const OwnedVehicle* owned) {
	return ForPart(AllodolaBuildFactory::Installed(career, owned, Fn).get());
}

std::string Advice(const Spec& from, const Spec& to, int jet) {
	const float points = to.jetPoints - from.jetPoints;
	const auto whole = [](float value) { return std::to_string(Engine::RoundToInt(value)); };
	if (std::abs(points) < 0.5f)
		return "Stessa portata d'aria" +
			   (jet > 0 ? ": il getto resta " + std::to_string(jet) + "." : std::string(": il getto resta quello."));

	const std::string hint = jet > 0 ? " (circa " + whole(points + float(jet)) + ")" : "";
	if (points > 0)
		return "Più aria (" + std::string(to.name) + "): alza il getto massimo di " + whole(points) + " punti" + hint +
			   ", altrimenti smagrisce e grippa.";
	return "Meno aria (" + std::string(to.name) + "): scendi di " + whole(-points) + " punti di getto" + hint +
		   ", altrimenti è grassa.";
}

} // namespace Torvella::IntakeAndAirFilterSystem
