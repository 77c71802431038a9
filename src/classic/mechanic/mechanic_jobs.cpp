/*
 * Runs the mechanic's jobs from order to hand-over. Commission checks, takes the money, draws the
 * job's luck and stores its end times in the career. Nothing counts down after that: Status and
 * Remaining work out the state from the clock whenever they are asked. Collect then applies the
 * result to the vehicle or cylinder and closes the job. The time scale is shared by all jobs.
 */
#include "classic/mechanic/mechanic_jobs.h"

#include "data/catalogue/car_engine.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/format.h"
#include "engine/core/random.h"
#include "simulation/engine/engine_build.h"

namespace Torvella {

using namespace Engine;
using NPCMechanicSystem::TimeSpan;

static constexpr int LastStage = 3;
static constexpr const char* Spending = "acquisto officina"; // what the wallet reads

// The minutes turn into 100 ns ticks on return: 10 minutes are 6,000,000,000. Stages other than 1
// and 2 take the longest time.
TimeSpan NPCMechanicSystem::BaseDuration(JobType kind, int stage) {
	using std::chrono::minutes;
	switch (kind) {
	case JobType::Boring:
		return minutes(10);
	case JobType::PortWork:
		return minutes(20);
	default:
		return minutes(stage == 1 ? 30 : stage == 2 ? 60 : 120);
	}
}

int NPCMechanicSystem::QuoteCost(const VehicleData& vehicle, JobType kind, int stage) {
	int labourMinutes = 0;
	switch (kind) {
	case JobType::Boring:
		return 180;
	case JobType::PortWork:
		return 220;
	default:
		// The labour minutes are required by the call but not used; a job's length comes from
		// BaseDuration.
		return DatabaseManager::StageCost(&vehicle, stage, labourMinutes);
	}
}

// A job begins

/// Why the vehicle can't have it; empty when it can.
static std::string Refusal(const VehicleData& vehicle, const OwnedVehicle& owned, JobType kind,
						   const InventoryItem* target, int stage) {
	switch (kind) {
	case JobType::Boring:
		if (!vehicle.IsTwoWheeler()) return "Solo per i carter dei motori 2T";
		return owned.crankcaseBored ? "Carter gia' barenato" : "";
	case JobType::PortWork:
		// Only a null or ruined target is turned down here. That it is a cylinder fitting the
		// vehicle is for the caller to see to.
		return !target || target->ruined ? "Pezzo non valido" : "";
	default:
		if (!vehicle.HasStages()) return "Gli stage sono solo per le auto";
		// Stages go up one at a time: a car at stage 1 can have 2, but neither 1 again nor 3.
		if (stage > LastStage || stage != owned.stage + 1) return "Puoi montare solo lo stage successivo";
		return DatabaseManager::GetStage(&vehicle, stage) ? "" : "Stage non disponibile per questo veicolo";
	}
}

std::shared_ptr<MechanicJob> NPCMechanicSystem::Commission(SaveData& career, const OwnedVehicle& owned, JobType kind,
														   const InventoryItem* target, int stage,
														   std::string& reason) {
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned.vehicleId);
	reason = vehicle ? Refusal(*vehicle, owned, kind, target, stage) : "Veicolo non trovato";
	// A finished job still holds its vehicle until it is collected.
	const auto isHere = [&](const auto& job) { return !job->collected && job->vehicleUid == owned.uid; };
	if (reason.empty() && std::ranges::any_of(career.jobs, isHere)) reason = "Il veicolo e' gia' in officina";
	if (!reason.empty()) return nullptr;
	const int cost = QuoteCost(*vehicle, kind, stage);
	// Payment is the last thing that can fail, so a refused job costs nothing.
	if (!career.TrySpend(cost, Spending)) {
		reason = "Fondi insufficienti (" + std::to_string(cost) + ")";
		return nullptr;
	}

	auto job = std::make_shared<MechanicJob>();
	job->uid = Crypto::Guid();
	job->vehicleUid = owned.uid;
	if (kind == JobType::PortWork) job->targetItemUid = target->uid;
	job->jobType = EnumUtil::Name(kind);
	job->stageLevel = stage;
	job->cost = cost;

	job->seed = Random::Shared().Range(1, std::numeric_limits<int>::max());
	// The job's whole luck comes from its stored seed. The order of the draws matters: the yield
	// takes the first, between 0.6 and 0.8, and the mishap the second, so swapping them would
	// change what a seed gives.
	Random luck(uint64_t(job->seed));
	job->yieldCap = 0.6f + 0.2f * luck.NextFloat();
	job->hasError = luck.NextFloat() < ErrorChance;
	// A quarter of the price: 45 on a boring of 180. It is only noted here and paid at collection.
	if (job->hasError) job->extraRepairCost = RoundToInt(cost * 0.25);

	const int64_t duration = BaseDuration(kind, stage).count();
	job->startUtcTicks = Clock::UtcTicks();
	job->normalEndUtcTicks = job->startUtcTicks + duration;
	// A boring that goes wrong ends after 15 minutes instead of 10. Both ends are kept, so that
	// the delay can stay hidden until the first has passed.
	job->actualEndUtcTicks = job->normalEndUtcTicks + (job->hasError ? duration / 2 : 0);
	career.jobs.push_back(job);
	career.Touch();
	return job;
}

// It runs

int64_t NPCMechanicSystem::NowTicksScaled(const MechanicJob& job) {
	// At a scale of 60, ten real seconds count as ten minutes. The factor applies to all the time
	// since the start, so changing it also moves jobs already running, forwards or back.
	return job.startUtcTicks + int64_t(double(Clock::UtcTicks() - job.startUtcTicks) * timeScale);
}

JobStatus NPCMechanicSystem::Status(const MechanicJob& job) {
	const int64_t now = NowTicksScaled(job);
	// Collected wins over the clock, which would go on saying Ready.
	if (job.collected) return JobStatus::Collected;
	if (now >= job.actualEndUtcTicks) return JobStatus::Ready;
	return job.hasError && now >= job.normalEndUtcTicks ? JobStatus::Delayed : JobStatus::InProgress;
}

TimeSpan NPCMechanicSystem::Remaining(const MechanicJob& job) {
	// Until the normal end the countdown keeps quiet about the mishap. A boring gone wrong counts
	// down to 0 at minute 10, then shows 5 more minutes as Delayed.
	const bool secret = job.hasError && Status(job) == JobStatus::InProgress;
	const int64_t end = secret ? job.normalEndUtcTicks : job.actualEndUtcTicks;
	return TimeSpan(std::max<int64_t>(0, end - NowTicksScaled(job)));
}

// It is collected

static std::string HandOverPorts(SaveData& career, const MechanicJob& job) {
	// The cylinder is looked up again, as it may have gone or been ruined since the order. Collect
	// closes the job in that case too.
	const ItemPtr cylinder = career.FindItem(job.targetItemUid);
	if (!cylinder || cylinder->ruined) return "Pezzo non piu' disponibile.";
	cylinder->workedBy = "npc";
	// Work already done is never lowered: a cylinder at 0.75 stays there when the job yields 0.68.
	cylinder->workFraction = std::max(cylinder->workFraction, job.yieldCap);
	return "Luci lavorate al " + std::to_string(RoundToInt(100 * job.yieldCap)) + "%.";
}

/// The mechanic leaves the ignition a little late, to be on the safe side.
static std::string HandOverStage(SaveData& career, const MechanicJob& job, const OwnedVehiclePtr& car) {
	constexpr float LatestTrimDeg = -4, WorthTelling = -2;
	// The shifted seed gives draws apart from those in Commission, yet the same ones for the same
	// job.
	Random luck(uint64_t(job.seed) + 7);
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(car->vehicleId);
	car->stage = job.stageLevel;
	car->installedCarPartIds.clear();
	if (const auto parts = DatabaseManager::GetCarCatalog(vehicle.get()))
		for (const CarPartPtr& part : EngineAssembler::StageParts(*parts, car->vehicleId, job.stageLevel))
			car->installedCarPartIds.push_back(part->id);
	// Lies between -2.4 and 0 degrees. A draw of 0.5 gives -4 * (1 - 0.7) = -1.2, which goes
	// unmentioned; 0.1 gives -2.16, which is told.
	car->ecuTimingTrimDeg = LatestTrimDeg * (1 - (0.4f + 0.6f * luck.NextFloat()));

	// Resolved only after stage, parts and timing are set, so that the power told is that of the
	// changed car.
	const BuildPtr build = EngineBuild::Resolve(car, career);
	const std::string trim = car->ecuTimingTrimDeg < WorthTelling
								 ? " (mappatura prudente: " + Number(car->ecuTimingTrimDeg, "0.0") + " gradi)"
								 : "";
	return "Stage " + std::to_string(job.stageLevel) + " montato (" + std::to_string(car->installedCarPartIds.size()) +
		   " pezzi): " + Number(build ? build->nominalCV : 0, "0") + " CV al banco" + trim + ".";
}

std::string NPCMechanicSystem::Collect(SaveData& career, MechanicJob& job) {
	if (Status(job) != JobStatus::Ready) return "Lavoro non ancora pronto";
	const OwnedVehiclePtr vehicle = career.FindVehicle(job.vehicleUid);
	if (!vehicle) {
		job.collected = true;
		return "Veicolo non trovato";
	}
	std::string suffix;
	if (job.hasError) {
		const std::string amount = std::to_string(job.extraRepairCost);
		// The extra is paid before anything is handed over. Without the money the job stays
		// uncollected and can be tried again later.
		if (!career.TrySpend(job.extraRepairCost, Spending)) return "Servono " + amount + " per la riparazione extra";
		suffix = " (errore del meccanico, riparazione extra " + amount + ")";
	}
	std::string text = "Carter barenato.";
	if (job.Type() == JobType::PortWork) text = HandOverPorts(career, job);
	if (job.Type() == JobType::StageInstall) text = HandOverStage(career, job, vehicle);
	if (job.Type() == JobType::Boring) vehicle->crankcaseBored = true;
	job.collected = true;
	career.Touch();
	return text + suffix;
}

} // namespace Torvella
