/*
 * Carries out the guide's tools: starting the replacement of a component, swapping the base gasket
 * and machining the cylinder. Each looks up the session and gives up quietly without one; gasket
 * and machining also need it at rest. StartReplace turns a component's index into node ids through
 * ReplaceTargets and leaves the plan to the session. Machining is a coroutine that picks one
 * operation, waits, and looks at the session again before it is done.
 */
#include "workshop_drawers/guide/guide_tools.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/squish.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim::GuideTools {

using namespace Engine;

static constexpr float MachiningTime = 2.5f; // s

// The index is the component number that ReplaceTargets and StartReplace take, so the order must
// match the cases there.
const char* const ReplaceNames[ReplaceCount] = {"Dischi frizione", "Pistone e fasce", "Getto del massimo",
												"Candela",         "Volano",          "Marmitta"};

// Collected from the blueprint and not from a fixed list, because rings and circlips are found by
// the start of their id, however many there are. The ids keep the blueprint's order.
static std::vector<std::string> PistonNodes(const VehicleBlueprint& blueprint) {
	std::vector<std::string> ids;
	for (const NodePtr& node : blueprint.Ordered()) {
		const std::string& id = node->id;
		if (id == "pistone" || id == "spinotto" || id == "gabbia_spinotto" || id.starts_with("fascia_") ||
			id.starts_with("seeger_spinotto_"))
			ids.push_back(id);
	}
	return ids;
}

std::vector<std::string> ReplaceTargets(int component) {
	const SessionPtr session = WorkshopSession::Current();
	// Only the piston's nodes depend on the session's blueprint. Numbers without a case of their
	// own, 5 among them, mean the exhaust.
	switch (component) {
	case 0:
		return PartReplacement::ClutchPackNodes();
	case 1:
		return session ? PistonNodes(*session->blueprint) : std::vector<std::string>{};
	case 2:
		return {"getto_massimo"};
	case 3:
		return {"candela"};
	case 4:
		return {"volano_magnete"};
	default:
		return {"marmitta"};
	}
}

int StartReplace(int component) {
	const SessionPtr session = WorkshopSession::Current();
	// -1 tells the caller that nothing was started. `component` must be a valid index, as it is
	// used on ReplaceNames unchecked.
	if (!session) return -1;
	const int steps = session->StartReplacement(Lower(ReplaceNames[component]), ReplaceTargets(component), "");
	// The wear is in per cent, and below 1 nothing is said. The warning follows the start of the
	// plan and doesn't stop it.
	const auto warn = [&](float wear, const char* same, const char* part) { // before the work is done for nothing
		if (wear >= 1)
			session->Message(same + (" (usura " + Number(wear, "0")) + "%): per averli nuovi monta " + part +
							 " dal Negozio.");
	};
	if (component == 0) warn(session->state->clutchDiscWear, "Rimonti i dischi di prima", "una frizione");
	if (component == 1) warn(session->state->ringWear, "Rimonti pistone e fasce di prima", "un gruppo termico");
	return steps;
}

void Gasket(int direction) {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	const std::vector<PartPtr> gaskets = AllodolaBuildFactory::BaseGaskets();
	if (gaskets.empty()) return;
	const PartPtr mounted = session->build->gasket;
	// With no gasket mounted, or one that isn't in the list, the search starts from the first that
	// is at least as thick as the stock one. That needs a list sorted by thickness.
	auto at = std::ranges::find(gaskets, mounted ? mounted->id : "", &PartData::id);
	if (at == gaskets.end())
		at = std::ranges::lower_bound(gaskets, AllodolaBuildFactory::StockGasketMm, {}, &PartData::thicknessMm);
	// Clamped at both ends, so a step past the thickest sets the thickest again. The clamp also
	// covers a search that ended behind the last gasket.
	const int last = int(gaskets.size()) - 1;
	const PartPtr next = gaskets[size_t(std::clamp(int(at - gaskets.begin()) + direction, 0, last))];
	session->SetGasket(next->id);
	session->Message("Guarnizione di base " + Number(next->thicknessMm, "0.0") +
					 " mm: rimisura lo squish col filo di stagno");
}

/// What the mounted cylinder asks for, then what it would gain from.
static std::vector<std::string> MissingMachining(const WorkshopSession& session) {
	const PartPtr cylinder = session.Cylinder();
	std::vector<std::string> missing;
	// Skips what is done and what is already listed, so an operation that is both required and
	// recommended appears once, in its place among the required ones.
	const auto add = [&](const std::vector<std::string>& operations) {
		for (const std::string& id : operations)
			if (!Holds(session.state->machiningDone, id) && !Holds(missing, id)) missing.push_back(id);
	};
	add(AllodolaBuildFactory::RequiredMachining(*session.save, session.vehicle.get(), cylinder.get()));
	add(AllodolaBuildFactory::RecommendedMachining(cylinder.get()));
	return missing;
}

Routine Machining() {
	const SessionPtr session = SessionAtRest();
	if (!session) co_return;
	// A replacement that has begun has to be finished first.
	if (session->ReplacementActive()) {
		session->Message(session->FinishFirst());
		co_return;
	}
	// PendingRettifica fills these two, but here it only matters whether its list is empty. Work
	// that is waiting for the grinding shop goes before any machining.
	std::vector<std::string> quotes;
	int total = 0;
	if (!session->PendingRettifica(quotes, total).empty()) {
		session->SendToRettifica();
		co_return;
	}
	// One run does only the first of these. As the required ones are in front, the recommended
	// ones wait until those are done.
	const std::vector<std::string> missing = MissingMachining(*session);
	if (missing.empty()) {
		session->Message("Nessuna lavorazione richiesta per il cilindro montato");
		co_return;
	}
	session->Sfx(SoundCues::DremelOn);
	session->Message("Lavorazione in corso: " + MasterMechanicAdvisor::MachiningName(missing.front()));
	co_await Seconds(MachiningTime);
	session->Sfx(SoundCues::DremelOff); // also when it can't be paid
	// Asked again, because during the wait the session may have ended or a pull begun. Then the
	// operation is dropped.
	if (SessionAtRest()) session->DoMachining(missing.front());
}

} // namespace Torvella::AllodolaSim::GuideTools
