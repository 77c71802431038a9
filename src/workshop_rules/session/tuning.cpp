// Setting up the scooter, and machining: at the bench or sent out.

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/squish.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

constexpr std::string_view ChamberBoring = MachiningIds::ChamberBoring, MouthBoring = MachiningIds::MouthBoring;
constexpr const char* SpendReason = "acquisto officina";
constexpr float SameSizeMm = 0.01f; // sizes closer than this fit each other

void AddOnce(std::vector<std::string>& list, const std::string& id) {
	if (!Holds(list, id)) list.push_back(id);
}

/// The nodes that stand for a machining operation count as mounted once it is done.
void MountMachiningNodes(WorkshopSession& session, const std::string& machiningId, std::string_view tool) {
	// Nodes already mounted are skipped, so repeating an operation doesn't leave a second record
	// for the same node.
	for (const NodePtr& node : session.blueprint->nodes) {
		if (node->machiningId != machiningId || session.state->assembly->IsInstalled(node->id)) continue;
		auto record = std::make_shared<InstalledNodeRecord>();
		record->nodeId = node->id;
		record->toolId = tool;
		session.state->assembly->installed.push_back(record);
	}
}

// The recorded mouth only grows: with 60 mm on record, a 57 mm spigot leaves it at 60. Without a
// cylinder there is no size to bore to, and only the flag is set.
void BoreMouth(OwnedVehicle& vehicle, const PartData* cylinder) {
	vehicle.crankcaseBored = true;
	if (cylinder) vehicle.crankcaseMouthMm = std::max(vehicle.crankcaseMouthMm, cylinder->spigotMm);
}

std::string Mm(float size) { return Engine::Number(size, "0.00"); }

// Takes off the nodes of step 3.4 and those of the frame phase straight in the assembly record,
// without `WorkshopSession::Remove` and its refusals.
void StripThermalGroup(WorkshopSession& session) {
	for (const NodePtr& node : session.blueprint->nodes)
		if (node->step == "3.4" || node->phase == AssemblyPhase::Frame) session.state->assembly->Remove(node->id);
	// The faults noted for the old assembly must not pass to the next one: the three orientation
	// flags go back to true, and -1 marks torque and squish as not measured.
	AssemblyFaults& faults = *session.state->faults;
	faults.pistonArrowToExhaust = faults.seegerOpeningVertical = faults.ringsOnPins = true;
	faults.headNutsNm = faults.measuredSquishMm = -1;
	DamageEconomy::OnSeizureRepair(session);
	session.state->ringWear = 0;
}

} // namespace

// Setting up

void WorkshopSession::SetJet(int size) {
	// The lower limit matters beyond tuning: a `jetSize` of 0 means that no jet was chosen, and
	// `CurrentJet` then works one out. A size set here can't fall into that case.
	state->faults->jetSize = std::clamp(size, 20, 400);
	Retuned();
}

void WorkshopSession::SetAdvance(float degrees) {
	state->faults->ignitionAdvanceDeg = std::clamp(degrees, 8.0f, 30.0f);
	Retuned();
}

void WorkshopSession::SetOil(float percent) {
	// Rounded to the nearest half per cent first, then limited: 2.3 becomes 4.6, 5 and at last
	// 2.5, while 0.3 rounds to 0.5 and is raised to 1. Unlike `SetJet` and `SetAdvance`, this also
	// saves.
	state->fuelOilPct = std::clamp(float(Engine::RoundToInt(percent * 2)) / 2, 1.0f, 5.0f);
	Retuned();
	Persist();
}

void WorkshopSession::SetGasket(const std::string& partId) {
	AllodolaBuildFactory::InstallPart(*save, *vehicle, partId);
	// The measurement belonged to the former gasket. It is dropped before `Retuned`, because the
	// rebuild works from this state.
	state->faults->measuredSquishMm = -1;
	Retuned();
}

float WorkshopSession::MeasureSquishNow() {
	// Measures on `build` as the last `Rebuild` left it, so one must have run before. The result
	// is stored first and the engine rebuilt after, so that the new build sees it. `Rebuild` is
	// enough here: measuring doesn't change how the engine runs, and the plug keeps its reading.
	const float squish = AllodolaBuildFactory::MeasureSquish(
		build->vehicle.get(), vehicle.get(), build->engine.get(), build->engineItem.get(), build->gasket.get(),
		AllodolaBuildFactory::CrankStrokeForSquish(*save, vehicle.get()));
	state->faults->measuredSquishMm = squish;
	Rebuild();
	return squish;
}

void WorkshopSession::ApplyLevelPreset(const ElaborationLevel& level) {
	// `Rebuild` starts by having the existing `diag` store its remaining heat. With none left,
	// that step is skipped and the old engine's temperature isn't carried over.
	diag = nullptr; // the new engine is cold
	EngineRack::BeginEngine(*vehicle, *state);
	AllodolaBuildFactory::ApplyLevel(*save, *vehicle, level);
	state->levelId = level.id;
	// Replaces the list instead of adding to it: operations done for the engine before count as
	// not done, unless this level asks for them too.
	state->machiningDone = level.requiredMachining;
	EngineRack::Assemble(*save, *vehicle, *state);
	// Only what the level itself orders wants a certificate.
	vehicle->crankcaseBored =
		Holds(level.requiredMachining, ChamberBoring) || Holds(level.requiredMachining, MouthBoring);
	Retuned();
	Message("Montato il livello " + level.Label());
	Persist();
}

void WorkshopSession::RepairThermalGroup() {
	// An empty answer means that nothing was exchanged. Only then is the thermal group stripped
	// and the player sent to buy a new one.
	std::string done = PartReplacement::ExchangeBroken(*this);
	if (done.empty()) {
		StripThermalGroup(*this);
		done =
			"Gruppo termico smontato. Pistone e cilindro sono rigati: compra un gruppo termico nuovo in Negozio, poi "
			"rimonta pistone, fasce, cilindro e testata seguendo la guida.";
	}
	// Must come before `Retuned`: `Rebuild` clears the repair request and its reason only when it
	// finds no failure on the vehicle.
	vehicle->SetFailure(EngineFailure::None);
	Retuned();
	Message(done);
	if (ReplacementActive() && ReplacementLeft() == 0) FinishReplacement(); // its last nodes came off just now
	Persist();
}

// Machining

void WorkshopSession::DoMachining(const std::string& machiningId) {
	const MachiningPtr machining = db->Machining(machiningId);
	// Money is asked for only when the operation has a price and isn't on the done list, so a
	// repeat costs nothing. When the player can't pay, the method leaves before anything is
	// changed.
	if (machining && machining->price > 0 && !Holds(state->machiningDone, machiningId)) {
		const std::string price = std::to_string(machining->price) + " €";
		if (!save->TrySpend(machining->price, SpendReason)) {
			Message("Rettifica esterna: servono " + price + " per " + machining->name);
			return;
		}
		Message("Rettifica esterna: " + machining->name + " – pagati " + price);
	}
	AddOnce(state->machiningDone, machiningId);
	const PartPtr cylinder = Cylinder(), crank = AllodolaBuildFactory::Crank(*save, vehicle.get());
	// The chamber is widened to what this cylinder and crank need and never made smaller: 90 mm on
	// record stays 90 when 88 would do.
	if (machiningId == ChamberBoring) {
		vehicle->crankcaseBored = true;
		vehicle->crankChamberMm =
			std::max(vehicle->crankChamberMm, AllodolaBuildFactory::ChamberNeededMm(cylinder.get(), crank.get()));
	}
	if (machiningId == MouthBoring) BoreMouth(*vehicle, cylinder.get());
	MountMachiningNodes(*this, machiningId, "dremel");
	Sfx(SoundCues::DremelOff);
	Rebuild();
	Message("Lavorazione eseguita: " + MasterMechanicAdvisor::MachiningName(machiningId));
	Persist();
}

std::vector<std::string> WorkshopSession::PendingRettifica(std::vector<std::string>& quotes, int& total) const {
	// Emptied before the early return, so that a caller who reuses its variables doesn't see an
	// old quote during a replacement.
	quotes.clear();
	total = 0;
	if (ReplacementActive()) return {}; // the crankcase isn't bare yet, and may be another one then
	return PendingRettificaFor(Cylinder().get(), AllodolaBuildFactory::Crank(*save, vehicle.get()).get(), quotes,
							   total);
}

std::vector<std::string> WorkshopSession::PendingRettificaFor(const PartData* cylinder, const PartData* crank,
															  std::vector<std::string>& quotes, int& total) const {
	const PartPtr carter = AllodolaBuildFactory::Carter(*save, vehicle.get());
	return PendingRettificaFor(cylinder, crank, carter.get(), false, quotes, total);
}

// Works out what has to be paid for with these parts, and changes nothing on the vehicle. Each id
// returned has its sentence at the same place in `quotes`, and `total` is the sum of their prices,
// so the three can go to `DoRettifica` together.
std::vector<std::string> WorkshopSession::PendingRettificaFor(const PartData* cylinder, const PartData* crank,
															  const PartData* carter, bool newCarter,
															  std::vector<std::string>& quotes, int& total) const {
	using namespace AllodolaBuildFactory;
	quotes.clear();
	total = 0;
	const VehiclePtr catalogue = DatabaseManager::GetVehicle(vehicle->vehicleId);
	// The vehicle's own size comes first, then the catalogue's. 0 means that neither is known; the
	// comparison with the spigot is then left out and the quote names no sizes.
	const float mouth = vehicle->crankcaseMouthMm > 0 ? vehicle->crankcaseMouthMm
						: catalogue                   ? catalogue->crankcaseMouthMm
													  : 0;
	// For a new crankcase the vehicle is withheld, so that a chamber bored in the mounted one
	// isn't taken for the new one's.
	const float chamber = ChamberMm(newCarter ? nullptr : vehicle.get(), carter);
	const float chamberNeeded = ChamberNeededMm(cylinder, crank);
	const float spigot = cylinder ? cylinder->spigotMm : 0;

	std::vector<std::string> required = RequiredMachining(cylinder, crank, carter, mouth, chamber);
	// A spigot that doesn't go in is bored for, whatever crankcase it is and whatever was bored before.
	const bool tooWide = spigot > 0 && mouth > 0 && spigot > mouth + SameSizeMm;
	// With a mouth of 57 mm, a spigot of 57.005 still counts as fitting, while one of 57.5 is
	// beyond 57.01 and puts the boring at the head of the list, unless it is there already.
	if (tooWide && !Holds(required, MouthBoring)) required.emplace(required.begin(), MouthBoring);

	std::vector<std::string> pending;
	for (const std::string& id : required) {
		const MachiningPtr machining = db->Machining(id);
		// Operations that the database doesn't know or that have no price are left out of the
		// quote.
		if (!machining || machining->price <= 0) continue;
		// The done list tells that an operation took place, not to what size. A mouth once bored
		// to 57 mm must be bored again for a 60 mm spigot, and a chamber that is still required is
		// quoted again too.
		const bool again = id == ChamberBoring || (id == MouthBoring && tooWide);
		if (!again && Holds(state->machiningDone, id)) continue;
		pending.push_back(id);
		total += machining->price;
		if (id == ChamberBoring)
			quotes.push_back("Camera: Ø " + Mm(chamber) + " -> " + Mm(chamberNeeded) + " mm (spalle albero fino a Ø " +
							 Mm(ShoulderMaxMm(chamberNeeded)) + ")");
		else if (id != MouthBoring)
			quotes.push_back(machining->name);
		else if (spigot > 0 && mouth > 0)
			quotes.push_back("Imbocco: Ø " + Mm(mouth) + " -> " + Mm(spigot) + " mm");
		else
			quotes.emplace_back("Imbocco: barenatura al colletto del cilindro (quota non nei dati)");
	}
	return pending;
}

// Neither price nor list is worked out again here: `ids`, `quotes` and `total` must come from the
// same question, asked with the same cylinder and crank. True means that the work was paid for and
// done.
bool WorkshopSession::DoRettifica(const std::vector<std::string>& ids, const std::vector<std::string>& quotes,
								  int total, const PartData* cylinder, const PartData* crank) {
	const std::string price = std::to_string(total) + " €", work = Engine::Join(quotes, " | ");
	if (ids.empty()) {
		Message("Nessuna rettifica esterna richiesta");
		return false;
	}
	// Payment comes before the first change, so a refusal leaves vehicle and state as they were.
	if (!save->TrySpend(total, SpendReason)) {
		Message("Rettifica esterna: servono " + price + " (" + work + ")");
		return false;
	}
	for (const std::string& id : ids) {
		AddOnce(state->machiningDone, id);
		vehicle->crankcaseBored = true;
		if (id == ChamberBoring) vehicle->crankChamberMm = AllodolaBuildFactory::ChamberNeededMm(cylinder, crank);
		if (id == MouthBoring) BoreMouth(*vehicle, cylinder);
		// Nodes machined this way carry a tool id of their own, which tells them from those that
		// `DoMachining` marks with "dremel".
		MountMachiningNodes(*this, id, "rettifica_esterna");
	}
	// Read and cleared in one step, so the project's message, advice and guide follow one boring
	// and don't come back with the next.
	const bool project = std::exchange(state->assembly->projectNeedsBoring, false);
	Rebuild();
	Message("Rettifica esterna eseguita (" + price + "): " + work +
			(project ? ". Ora chiudi il blocco e monta il cilindro del progetto." : ""));
	if (project) {
		const PartPtr mounted = Cylinder();
		const RepairGuide::Route route{"chiudi il blocco col cilindro del progetto",
									   {RepairGuide::Step::Btn("Tab_MOTORE", "MOTORE")}};
		MaestroAdviceCenter::Post("Carter barenati: torna al BANCO MOTORE, chiudi i semicarter e monta il cilindro del "
								  "progetto (" +
									  (mounted ? mounted->name : "") + ").",
								  "Progetto Elaborazione", &route);
		RepairGuide::Begin(route);
	}
	Persist();
	return true;
}

bool WorkshopSession::SendToRettifica() {
	std::vector<std::string> quotes;
	int total = 0;
	// During a replacement this list is empty; `DoRettifica` then says that nothing is needed and
	// takes no money.
	const std::vector<std::string> ids = PendingRettifica(quotes, total);
	return DoRettifica(ids, quotes, total, Cylinder().get(), AllodolaBuildFactory::Crank(*save, vehicle.get()).get());
}

bool WorkshopSession::SendToRettificaFor(const PartData* cylinder, const PartData* crank) {
	std::vector<std::string> quotes;
	int total = 0;
	// The parts asked about need not be the mounted ones. The same pair goes into the quote and
	// into the work, so the sizes bored are those that were quoted.
	const std::vector<std::string> ids = PendingRettificaFor(cylinder, crank, quotes, total);
	return DoRettifica(ids, quotes, total, cylinder, crank);
}

} // namespace Torvella::AllodolaSim
