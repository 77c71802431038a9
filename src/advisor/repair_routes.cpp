#include "advisor/repair_routes.h"

#include "simulation/running/fault_descriptions.h"

namespace Torvella::AllodolaSim::RepairGuide {

static Route ToBench(std::string title) {
	return {std::move(title),
			{Step::Btn("Continua", "ENTRA IN OFFICINA"), Step::Btn("Banco", "BANCO MOTORE"),
			 Step::Btn("Tab_MOTORE", "MOTORE")}};
}

Route ToPart(std::string title, std::string nodeId, std::string partLabel) {
	Route route = ToBench(std::move(title));
	if (Step area = StepToArea(nodeId); !area.target.empty()) route.steps.push_back(std::move(area));
	route.steps.push_back(Step::Btn("MontaSmonta", "SMONTA"));
	route.steps.push_back(Step::Part(std::move(nodeId), std::move(partLabel)));
	return route;
}

Route ToJet(int direction) {
	const bool larger = direction > 0;
	return {larger ? "aumentare il getto del massimo" : "ridurre il getto del massimo",
			{Step::Btn("Continua", "ENTRA IN OFFICINA"), Step::Btn("BancoProva", "BANCO PROVA"),
			 Step::Btn("Tab_BANCO PROVA", "BANCO PROVA"),
			 larger ? Step::Btn("GettoSu", "Getto +") : Step::Btn("GettoGiu", "Getto −")}};
}

std::optional<Route> ForPlug(const SparkPlugReading& reading) {
	if (reading.verdict == "GRASSA") return ToJet(-1);
	if (reading.verdict == "MAGRA" && !reading.leaks) return ToJet(+1);

	static constexpr struct {
		const char *verdict, *title, *nodeId, *label;
	} Parts[] = {
		{"MOLTO MAGRA – PERICOLO GRIPRIDAZU", "controllare la vaschetta del carburatore (entrata d'aria)",
		 "vite_vaschetta_1", "VASCHETTA CARBURATORE"},
		{"PARAOLIO LATO FRIZIONE", "sostituire il paraolio lato frizione", "paraolio_frizione",
		 "PARAOLIO LATO FRIZIONE"},
		{"DETONAZIONE", "aumentare lo spessore della guarnizione di base", "guarnizione_base", "GUARNIZIONE DI BASE"},
	};
	for (const auto& part : Parts)
		if (reading.verdict == part.verdict) return ToPart(part.title, part.nodeId, part.label);
	return std::nullopt;
}

std::optional<Route> ForFailure(EngineFailure failure) {
	if (failure == EngineFailure::None) return std::nullopt;
	Route route = failure == EngineFailure::Seizure ? ToPart("riparare il gruppo termico", "cilindro", "CILINDRO")
													: ToBench("riparare il motore");
	// Mounted again as it is, the engine would still be broken.
	route.steps.push_back(Step::Btn("MostraDettaglio", "Mostra dettaglio"));
	route.steps.push_back(Step::Btn("Ripara", RepairCaption(failure)));
	return route;
}

const char* RepairCaption(EngineFailure failure) {
	return failure == EngineFailure::Seizure ? "Ripara gripridazu" : "Ripara il motore";
}

} // namespace Torvella::AllodolaSim::RepairGuide
