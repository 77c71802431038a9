/*
 * Opens the session on the player's scooter, works the engine out again after changes and answers
 * questions about the result. `Open` loads career, vehicle and state, puts leftovers right, and
 * calls `Rebuild` before it makes the session current. `Rebuild` is the centre: from the saved
 * parts and the workshop state it derives build, curve, diagnostics and rollers, in that order,
 * and tells the listeners last. `Retuned` clears the plug first. The questions read the save, the
 * state and the last build, so those that use `build` need a `Rebuild` before them.
 */
#include "workshop_rules/session/workshop_session.h"

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/gears.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/gates.h"
#include "workshop_rules/session/part_replacement.h"

namespace Torvella::AllodolaSim {

static constexpr float CurveStepRpm = 100;

WorkshopSession::WorkshopSession() = default;
WorkshopSession::~WorkshopSession() = default;

namespace {
struct CurrentSession {
	SessionPtr session;
	SavePtr career; // the live one at that time
};
CurrentSession& TheCurrent() {
	static CurrentSession current;
	return current;
}
} // namespace

SessionPtr WorkshopSession::Current() {
	// The session is kept together with the career it was opened under. When the live career is a
	// different one, merely asking drops the old session, and the caller gets null until `Open` is
	// called again.
	if (TheCurrent().career != EncryptedLocalSaveManager::Current()) SetCurrent(nullptr); // another career began
	return TheCurrent().session;
}
void WorkshopSession::SetCurrent(SessionPtr session) {
	TheCurrent() = {std::move(session), EncryptedLocalSaveManager::Current()};
}

std::map<std::string, std::string>& WorkshopSession::StockNames() {
	static std::map<std::string, std::string> names;
	return names;
}

SessionPtr WorkshopSession::Open() {
	const auto session = std::make_shared<WorkshopSession>();
	session->db = AllodolaSimDatabase::Load();
	session->save = WorkshopSaveSystem::Main();
	session->vehicle = AllodolaBuildFactory::PlayerAllodola(*session->save);
	session->blueprint = session->db->Vudazaruzo();
	session->garage = session->db->Garage(session->blueprint->garageEnvironmentId);
	session->state = WorkshopSaveSystem::StateFor(*session->vehicle, *session->db);
	if (!session->ReplacementActive()) {
		const std::vector<std::string> freed = InventoryGuard::Repair(*session->save);
		if (!freed.empty())
			MaestroAdviceCenter::Post("Ho rimesso nell'Inventario: " + Engine::Join(freed, ", ") +
										  ". Non erano montati, ora puoi rimontarli o venderli.",
									  "Inventario", nullptr);
		if (session->state->assembly->IsInstalled("cilindro")) // one from a challenge may have gone on without
			EngineRack::MachineForParts(*session->save, *session->vehicle, *session->state);
	}
	if (!AllodolaBuildFactory::Installed(*session->save, session->vehicle.get(), "Carburetor")) {
		session->vehicle->jetRatio = 1; // the stock one has no jet to put it right with
		// 0 stands for no chosen jet, so `CurrentJet` falls back on the size worked out for the
		// engine.
		session->state->faults->jetSize = 0;
	}
	session->Rebuild();
	SetCurrent(session);
	return session;
}

void WorkshopSession::Rebuild() {
	// The old diagnostics must hand over their heat before line by line everything is replaced;
	// the new ones are made from the same state further down.
	if (diag) diag->PersistResidual(); // the head is as hot as it was
	PartReplacement::ForgetGoneEngine(*this);
	if (vehicle->Failure() == EngineFailure::None) { // whoever mended it
		state->needsRepair = false;
		state->repairReason.clear();
	}
	state->assembly->gates = GatesOf(*save, vehicle.get());
	DamageEconomy::ForgetSoundThreads(*this);
	build = AllodolaBuildFactory::Build(*save, vehicle, state.get(), *db);
	curve = UnifiedEngineCurve::Build(*build, CurveStepRpm);
	diag = std::make_shared<EngineDiagnosticsAndFailureSystem>(build, state, CompressionRatio());
	// Each rebuild makes new diagnostics, so the session has to subscribe anew or it would hear no
	// more reports.
	reports = Engine::Subscription(diag->OnReport, [this](const DiagnosisPtr& report) { OnReport(report); });
	const auto onRollers = std::make_shared<DynoRunSimulator>(*this);
	// The gear is kept only if the gearbox now fitted has it: fifth is dropped when there are four
	// ratios, and the new rollers keep their own default.
	if (dyno && dyno->gear <= int(build->vehicle->gearRatios.size())) onRollers->gear = dyno->gear;
	dyno = onRollers; // pulls are compared in the same gear
	ApplyInstalledNames();
	Homologation::ReviewRefusal(*save, *vehicle, *state);
	// Comes last, since listeners run inside this call and may read whatever was worked out above.
	OnChanged();
}

void WorkshopSession::Retuned() {
	state->plug->Clear(); // it told of the engine as it was
	Rebuild();
}

void WorkshopSession::Save() {
	// Needs `diag`, so at least one `Rebuild` must have run.
	diag->PersistResidual();
	Persist();
}

void WorkshopSession::Persist() {
	if (persist) WorkshopSaveSystem::SaveAll();
}

void WorkshopSession::ApplyInstalledNames() { DynamicVehicleAndPartTitleSystem::Apply(*this, StockNames()); }

// Questions

PartPtr WorkshopSession::Cylinder() const { return AllodolaBuildFactory::Cylinder(*save, vehicle.get()); }

LevelPtr WorkshopSession::CurrentLevel() const {
	const PartPtr cylinder = Cylinder();
	if (!cylinder) return nullptr;
	// The database's levels are searched first. A cylinder that belongs to none of them may still
	// be a rider's special one, and then that rider's level counts.
	for (const LevelPtr& level : db->levels)
		if (level->cylinderPartId == cylinder->id) return level;
	for (const RiderPtr& rider : db->aiRiders)
		if (rider->cylinderPartIdOverride == cylinder->id) return db->Level(std::string_view(rider->levelId));
	return nullptr;
}

float WorkshopSession::CompressionRatio() const {
	const LevelPtr level = CurrentLevel();
	// 0 means that the mounted cylinder belongs to no known level.
	return level ? level->compressionRatio : 0;
}

int WorkshopSession::CurrentJet() const {
	// The player's choice wins, then the need stored in the build, then one worked out now; 0
	// means that none is known.
	if (state->faults->jetSize > 0) return state->faults->jetSize;
	const float need = build->jetBaseNeed > 0 ? build->jetBaseNeed : AllodolaBuildFactory::JetNeeded(db.get(), *build);
	return need > 0 ? Engine::RoundToInt(need) : 0;
}

float WorkshopSession::PrimaryRatio(std::string* label) const {
	return AllodolaBuildFactory::PrimaryRatio(*save, vehicle.get(), label);
}

float WorkshopSession::GearOverallRatio(int gear) const {
	const std::vector<float>& ratios = build->vehicle->gearRatios;
	if (gear <= 0 || ratios.empty()) return 0;
	// Gears count from 1, and a number past the last means top gear: 6 with four ratios gives
	// index 3.
	const size_t index = std::min(size_t(gear), ratios.size()) - 1;
	return ratios[index] * PrimaryRatio() * build->vehicle->finalDrive;
}

std::optional<std::string> WorkshopSession::InstalledName(PartCategory category) const {
	const PartPtr part = category == PartCategory::Cylinder
							 ? Cylinder()
							 : AllodolaBuildFactory::Installed(*save, vehicle.get(), EnumUtil::Name(category));
	if (!part) return std::nullopt;
	// The brand is put in front only when the name doesn't already begin with it, so it isn't
	// shown twice.
	const bool named = part->brand.empty() || part->name.starts_with(part->brand);
	return named ? part->name : part->brand + " " + part->name;
}

} // namespace Torvella::AllodolaSim
