/*
 * Builds the lists of taps that lead to a repair or a setting, starting from a fault, a plug
 * reading or an engine failure. `ToBench` and `ToDyno` supply the common way in, and the other
 * builders append what is particular to them. The steps are in the order of tapping, and their
 * targets are the button names that the overlay searches for, so renaming a button means changing
 * it here too. `ScooterOnLift` and `NothingToRepair` let the overlay notice when a route has
 * become pointless.
 */
#include "advisor/repair_routes.h"

#include "data/career/career_file.h"
#include "simulation/running/fault_descriptions.h"

namespace Torvella::AllodolaSim::RepairGuide {

std::string ScooterOnLift() {
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	// Empty without a career, so callers can compare it without a check of their own.
	return career ? career->activeVehicleUid : "";
}

bool NothingToRepair(const Route& route) {
	if (route.repairs == EngineFailure::None) return false;
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr scooter = career ? career->FindVehicle(ScooterOnLift()) : nullptr;
	if (!scooter) return false;
	// Either the failure is gone or the engine that had it is no longer in the scooter.
	return scooter->Failure() == EngineFailure::None || !EngineRack::HasEngine(*career, scooter.get());
}

static Route ToBench(std::string title) {
	return {std::move(title),
			{Step::Btn("Continua", "ENTRA IN OFFICINA"), Step::Btn("Banco", "BANCO MOTORE"),
			 Step::Btn("Tab_MOTORE", "MOTORE")}};
}

Route ToPart(std::string title, std::string nodeId, std::string partLabel) {
	Route route = ToBench(std::move(title));
	// Runs while `nodeId` is still whole; it is moved from only when the part step is made. An
	// empty target means that no tap for the area is needed.
	if (Step area = StepToArea(nodeId); !area.target.empty()) route.steps.push_back(std::move(area));
	route.steps.push_back(Step::Btn("MontaSmonta", "SMONTA"));
	route.steps.push_back(Step::Part(std::move(nodeId), std::move(partLabel)));
	return route;
}

/// To one of the settings that are changed between two pulls.
static Route ToDyno(std::string title, Step button) {
	// The "Tab_" at the start of the third target matters: by it the overlay finds the page to
	// lead back to.
	return {std::move(title),
			{Step::Btn("Continua", "ENTRA IN OFFICINA"), Step::Btn("BancoProva", "BANCO PROVA"),
			 Step::Btn("Tab_BANCO PROVA", "BANCO PROVA"), std::move(button)}};
}

Route ToJet(int direction) {
	return direction > 0 ? ToDyno("aumentare il getto del massimo", Step::Btn("GettoSu", "Getto +"))
						 : ToDyno("ridurre il getto del massimo", Step::Btn("GettoGiu", "Getto −"));
}

Route ToAdvance(int direction) {
	return direction > 0 ? ToDyno("aumentare l'anticipo", Step::Btn("AnticipoSu", "Antic. +"))
						 : ToDyno("ridurre l'anticipo", Step::Btn("AnticipoGiu", "Antic. −"));
}

Route ToGasket(int direction) {
	const bool thicker = direction > 0;
	Route route = ToBench(thicker ? "aumentare lo spessore della guarnizione di base"
								  : "ridurre lo spessore della guarnizione di base");
	// The gasket buttons belong to the detail view, so it has to be opened before they can be
	// tapped.
	route.steps.push_back(Step::Btn("MostraDettaglio", "Mostra dettaglio"));
	route.steps.push_back(thicker ? Step::Btn("GuarnizioneSu", "Guarn. +") : Step::Btn("GuarnizioneGiu", "Guarn. −"));
	return route;
}

std::optional<Route> ForSetting(FaultType fault) {
	switch (fault) {
	case FaultType::LeanMixture:
	case FaultType::Overheat:
		// Overheating is treated like a lean mixture: both lead to a larger jet.
		return ToJet(+1);
	case FaultType::RichMixture:
		return ToJet(-1);
	case FaultType::AdvanceTooHigh:
		return ToAdvance(-1);
	case FaultType::AdvanceTooLow:
		return ToAdvance(+1);
	case FaultType::SquishTooLow:
		return ToGasket(+1);
	case FaultType::SquishTooHigh:
		return ToGasket(-1);
	default:
		return std::nullopt;
	}
}

std::optional<Route> ForPlug(const SparkPlugReading& reading) {
	// These two faults are cured by a new part, not by a setting; `ForSetting` would return
	// nothing for them.
	if (reading.fault == FaultType::KeySheared)
		return ToPart("sostituire la chiavetta del volano", "chiavetta_volano", "CHIAVETTA DEL VOLANO");
	if (reading.fault == FaultType::ClutchSealReversed)
		return ToPart("sostituire il paraolio lato frizione", "paraolio_frizione", "PARAOLIO LATO FRIZIONE");
	return ForSetting(reading.fault);
}

std::optional<Route> ForFailure(EngineFailure failure) {
	if (failure == EngineFailure::None) return std::nullopt;
	// A seizure needs the cylinder off first, so its route runs over "SMONTA" and the part before
	// the two steps below. Any other failure goes straight from the bench to them.
	Route route = failure == EngineFailure::Seizure ? ToPart("riparare il gruppo termico", "cilindro", "CILINDRO")
													: ToBench("riparare il motore");
	// Mounted again as it is, the engine would still be broken.
	route.steps.push_back(Step::Btn("MostraDettaglio", "Mostra dettaglio"));
	route.steps.push_back(Step::Btn("Ripara", RepairCaption(failure)));
	// Lets `NothingToRepair` end the route early, and keeps `Advance` from posting an arrival
	// after the repair tap.
	route.repairs = failure;
	return route;
}

const char* RepairCaption(EngineFailure failure) {
	return failure == EngineFailure::Seizure ? "Ripara grippaggio" : "Ripara il motore";
}

} // namespace Torvella::AllodolaSim::RepairGuide
