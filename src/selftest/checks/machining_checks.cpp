/*
 * Checks that cylinders and cranks which need crankcase work are refused until the work is done,
 * and that the shop shows a yellow light for them. One level 3 session goes from raw to machined,
 * so its refusal is tested before CheckMachined changes it; a second session, at level 4, lacks a
 * single operation.
 */
#include "data/catalogue/database_manager.h"
#include "selftest/checks/checks.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/engine/machining_requirements.h"
#include "workshop_rules/master/master_mechanic.h"

/// Big cylinders and cranks want a machined crankcase.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

// Looks the node up without a null check, so the name must exist in the session's blueprint. The
// explanation for a refusal comes back in reason.
static bool Fits(const WorkshopSession& w, const char* node, std::string& reason) {
	return MasterMechanicAdvisor::MountCheck(*w.blueprint->Find(node), *w.save, w.vehicle.get(), w.state.get(), reason);
}

static void CheckYellow(Suite& suite, const char* name, const WorkshopSession& w, const std::string& partId) {
	const ShopVerdict verdict = MasterMechanicAdvisor::Evaluate(DatabaseManager::GetPart(partId).get(), *w.save,
																w.vehicle.get(), w.state.get());
	suite.Check(name, verdict.light == CompatLight::Yellow, verdict.Headline());
}

// Does the work the cylinder asks for plus what the level lists, then asks twice whether it fits.
static void CheckMachined(Suite& suite, WorkshopSession& w, const ElaborationLevel& level) {
	w.save->money += 100000;
	std::vector<std::string> operations = AllodolaBuildFactory::RequiredMachining(
		*w.save, w.vehicle.get(), DatabaseManager::GetPart(level.cylinderPartId).get());
	// Adds what the level wants beyond the cylinder's own needs, skipping ids already in the list
	// so that no operation is done twice.
	for (const std::string& id : level.requiredMachining)
		if (!std::ranges::count(operations, id)) operations.push_back(id);
	for (const std::string& id : operations) w.DoMachining(id);

	const bool allDone = std::ranges::all_of(
		operations, [&](const std::string& id) { return std::ranges::count(w.state->machiningDone, id) > 0; });
	std::string first, second;
	// Fits stands before allDone so that it runs, and can fill first, even when an operation is
	// missing.
	const bool fits = Fits(w, "cilindro", first) && allDone, stillFits = Fits(w, "cilindro", second);
	suite.Check("130 cc dopo le lavorazioni: montaggio consentito", fits && stillFits,
				!fits       ? first
				: stillFits ? "ok"
							: "al secondo controllo: " + second);
}

void CheckMachining(Suite& suite) {
	const LevelPtr sport = suite.db->Level(3), racing = suite.db->Level(4);
	const SessionPtr w = TempSession(suite.db, sport);
	w->state->machiningDone.clear();
	std::string reason;
	const bool fitsRaw = Fits(*w, "cilindro", reason);
	suite.Check("130 cc su carter non lavorato (senza barenatura/raccordatura): montaggio bloccato", !fitsRaw, reason);
	CheckYellow(suite, "Negozio: 130 cc su carter non lavorato = GIALLO (lavorazione)", *w, sport->cylinderPartId);
	CheckMachined(suite, *w, *sport);

	const SessionPtr unbored = TempSession(suite.db, racing);
	// Just this operation is taken away, so a refusal of the crank points to the boring and not to
	// the rest of the work.
	std::erase(unbored->state->machiningDone, MachiningIds::ChamberBoring);
	const bool crankFits = Fits(*unbored, "albero_motore", reason);
	suite.Check("Albero spalle piene senza barenatura camera di manovella: bloccato", !crankFits, reason);
	CheckYellow(suite, "Negozio: cilindro corsa 43 su albero corsa 51 = GIALLO (Piano di Adattamento, mai bloccato)",
				*w, "cil_polinighisa102");
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
