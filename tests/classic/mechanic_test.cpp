/*
 * Checks the jobs that a mechanic takes on and the gauge that judges an engine's squish.
 * Commission opens a job on a vehicle or refuses with a reason; the job then ripens with the
 * virtual clock, and Collect either applies its result to the cylinder or vehicle or says why it
 * cannot yet. The fixture moves the time by hand and draws jobs until the random outcome it needs
 * turns up.
 */
#include <gmock/gmock.h>

#include "classic/mechanic/mechanic_jobs.h"
#include "classic/mechanic/squish_gauge.h"
#include "data/career/career_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/random.h"
#include "support/driver.h"

using namespace Torvella;
using namespace std::chrono_literals;
using NPCMechanicSystem::Collect;
using NPCMechanicSystem::Status;
using NPCMechanicSystem::TimeSpan;
using testing::StartsWith;

namespace {

class Mechanic : public testing::Test {
protected:
	Mechanic() {
		career->money = 100'000;
		// Sorts the career's vehicles by kind. Where there are several of a kind, the last one is
		// kept.
		for (const OwnedVehiclePtr& owned : career->vehicles)
			(DatabaseManager::GetVehicle(owned->vehicleId)->IsTwoWheeler() ? scooter : car) = owned;
	}
	// timeScale outlives the fixture, and FitsACarsNextStage sets it to 60; without this the tests
	// after it would run on fast time.
	~Mechanic() override { NPCMechanicSystem::timeScale = 1; }

	std::shared_ptr<MechanicJob> Give(const OwnedVehiclePtr& to, JobType kind, const InventoryItem* item = nullptr,
									  int stage = 0) {
		return NPCMechanicSystem::Commission(*career, *to, kind, item, stage, reason);
	}
	/// Jobs are drawn until one goes well or wrong, as asked for.
	std::shared_ptr<MechanicJob> GivePorting(const ItemPtr& cylinder, bool withError) {
		// A refusal is returned at once, or the loop would never end. A job with the wrong outcome
		// is cleared before the next draw, because a vehicle with an open job is turned away.
		for (;;) {
			auto job = Give(scooter, JobType::PortWork, cylinder.get());
			if (!job || job->hasError == withError) return job;
			career->jobs.clear();
		}
	}
	// Moves the clock from where it stands now; a negative span sets it back.
	static void Pass(TimeSpan time) { Engine::Clock::SetVirtualUtc(Engine::Clock::UtcTicks() + time.count()); }

	const Tests::Driver game{"", {.pictures = false}};
	const SavePtr career = EncryptedLocalSaveManager::LoadOrCreate();
	OwnedVehiclePtr scooter, car;
	std::string reason;
};

} // namespace

TEST_F(Mechanic, PortsACylinderForMoney) {
	const ItemPtr cylinder = career->FindItem(scooter->engineItemUid);
	const auto job = GivePorting(cylinder, false);
	ASSERT_TRUE(job) << reason;
	// Read after the draws, so that whatever the discarded jobs cost does not count.
	const int money = career->money;
	EXPECT_FALSE(Give(scooter, JobType::Boring));
	EXPECT_EQ(reason, "Il veicolo e' gia' in officina");
	EXPECT_EQ(career->money, money);

	// The job takes 20 minutes: after 19 one is left and Collect refuses, after one more it hands
	// over the work.
	Pass(19min);
	EXPECT_EQ(NPCMechanicSystem::Remaining(*job), 1min);
	EXPECT_EQ(Collect(*career, *job), "Lavoro non ancora pronto");
	Pass(1min);
	EXPECT_THAT(Collect(*career, *job), StartsWith("Luci lavorate al "));
	EXPECT_GE(cylinder->workFraction, 0.6f);
	EXPECT_LE(cylinder->workFraction, 0.8f);
	EXPECT_EQ(cylinder->workedBy, "npc");

	cylinder->workFraction = 0.9f; // better work is not undone
	const auto again = GivePorting(cylinder, false);
	Pass(20min);
	Collect(*career, *again);
	EXPECT_EQ(cylinder->workFraction, 0.9f);
}

TEST_F(Mechanic, ConcealsHisErrorsUntilTheyShow) {
	const ItemPtr cylinder = career->FindItem(scooter->engineItemUid);
	const auto job = GivePorting(cylinder, true);
	ASSERT_TRUE(job);
	// A botched job first claims the same 20 minutes as a good one. When they are over it turns
	// Delayed and asks for 10 more.
	EXPECT_EQ(NPCMechanicSystem::Remaining(*job), 20min);
	Pass(20min);
	EXPECT_EQ(Status(*job), JobStatus::Delayed);
	EXPECT_EQ(NPCMechanicSystem::Remaining(*job), 10min);
	Pass(10min);
	// One short of the extra cost: nothing is taken or handed over, and the job stays Ready to be
	// collected later.
	career->money = 54;
	EXPECT_EQ(Collect(*career, *job), "Servono 55 per la riparazione extra");
	EXPECT_EQ(Status(*job), JobStatus::Ready);
	career->money = 55;
	EXPECT_THAT(Collect(*career, *job), testing::EndsWith("(errore del meccanico, riparazione extra 55)"));
	EXPECT_EQ(career->money, 0);
}

TEST_F(Mechanic, FitsACarsNextStage) {
	const struct {
		OwnedVehiclePtr vehicle;
		JobType kind;
		int stage;
		const char* refusal;
	} refused[] = {
		{car, JobType::StageInstall, 2, "Puoi montare solo lo stage successivo"},
		{car, JobType::StageInstall, 4, "Puoi montare solo lo stage successivo"},
		{scooter, JobType::StageInstall, 1, "Gli stage sono solo per le auto"},
		{car, JobType::Boring, 0, "Solo per i carter dei motori 2T"},
		{scooter, JobType::PortWork, 0, "Pezzo non valido"},
	};
	// The car's next stage is 1, as the job below shows, so 2 and 4 both leave out a step.
	for (const auto& [vehicle, kind, stage, refusal] : refused) {
		EXPECT_FALSE(Give(vehicle, kind, nullptr, stage));
		EXPECT_EQ(reason, refusal);
	}
	EXPECT_EQ(career->money, 100'000);

	const auto job = Give(car, JobType::StageInstall, nullptr, 1);
	ASSERT_TRUE(job) << reason;
	// Sixty times as fast, also for a job already under way: 45 seconds count as 45 minutes.
	NPCMechanicSystem::timeScale = 60;
	Pass(45s);
	EXPECT_THAT(Collect(*career, *job), StartsWith("Stage 1 montato ("));
	EXPECT_EQ(car->stage, 1);
	EXPECT_FALSE(car->installedCarPartIds.empty());
	// The trim may take timing away, down to -2.4 degrees, but must not add any.
	EXPECT_LE(car->ecuTimingTrimDeg, 0);
	EXPECT_GE(car->ecuTimingTrimDeg, -2.4f);
}

TEST_F(Mechanic, LosesNothingWhenTheClockIsSetBack) {
	const auto job = Give(scooter, JobType::Boring);
	ASSERT_TRUE(job);
	// With the clock a day back the job must not count as finished. The next move of 24 h + 15 min
	// ends 15 minutes after the start, which is enough for the boring.
	Pass(-24h);
	EXPECT_EQ(Status(*job), JobStatus::InProgress);
	EXPECT_EQ(Collect(*career, *job), "Lavoro non ancora pronto");
	Pass(24h + 15min);
	EXPECT_THAT(Collect(*career, *job), StartsWith("Carter barenato."));
	EXPECT_TRUE(scooter->crankcaseBored);
}

// The gauge

TEST_F(Mechanic, JudgesTheSquish) {
	auto engine = std::make_shared<PartData>();
	engine->squishMin = 0.8f;
	engine->squishMax = 1.2f;
	EngineBuild build;
	build.engine = engine;
	// With a band from 0.8 to 1.2, a reading of 0.79 is a warning and 1.21 is beyond, while 1.20
	// itself still counts as wide.
	for (const auto& [reading, verdict] : {std::pair(0.79f, "ATTENZIONE"),
										   {0.85f, "Squish stretto"},
										   {0.95f, "Squish nella banda"},
										   {1.10f, "Squish largo"},
										   {1.20f, "Squish largo"},
										   {1.21f, "Squish oltre"}})
		EXPECT_THAT(SquishMeasurementTool::Verdict(build, reading), StartsWith(verdict)) << reading;

	build.squishMm = 1.005f;
	// A reading strays by 0.025 mm at most, so it lies between 0.98 and 1.03; the bound is a hair
	// wider to allow for float rounding.
	for (int seed = 0; seed < 100; ++seed) EXPECT_NEAR(SquishMeasurementTool::Measure(build, seed), 1.005f, 0.0251f);

	// (0.90 + 1.06) / 2 - 0.35 mm
	const PartPtr gasket =
		SquishMeasurementTool::SuggestGasket(*DatabaseManager::GetVehicle(scooter->vehicleId), *engine);
	ASSERT_TRUE(gasket);
	// The middle, 0.98, less 0.35 gives 0.63. The tolerance leaves room for the thicknesses that
	// the catalogue holds.
	EXPECT_NEAR(gasket->thicknessMm, 0.63f, 0.1f);
}
