// A process that does nothing but save is killed again and again, nearly always inside a save: a career must open every
// time, the old or the new.

#include <atomic>
#include <random>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/data_test.h"

using namespace Torvella;

namespace {

/// Seen by both processes. Money counts the saves.
struct Progress {
	std::atomic<int> begun, ended;
};

[[noreturn]] void SaveForEver(SaveData& career, Progress& progress) {
	for (;;) {
		progress.begun = ++career.money;
		if (!SaveGameSystem::Save(false, "", false)) _exit(1);
		progress.ended = career.money;
	}
}

} // namespace

class KillTest : public DataTest {};

TEST_F(KillTest, ACareerIsNeverLost) {
	constexpr int WantedKills = 100; // inside a save
	auto& progress = *static_cast<Progress*>(
		mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
	std::mt19937 random(1);
	std::uniform_int_distribution<useconds_t> delay(0, 15'000); // microseconds

	SaveGameSystem::NewCareer(1, 0, "ru3", true, RealismLevel::Facile, AllodolaSimDatabase::Load());
	SaveData& first = *EncryptedLocalSaveManager::Current();
	WorkshopSaveSystem::StateFor(*first.vehicles.at(0), *AllodolaSimDatabase::Load());
	ASSERT_TRUE(WorkshopSaveSystem::SaveAll());
	for (int kills = 0; kills < WantedKills;) {
		SaveData& career = *EncryptedLocalSaveManager::Current();
		progress.begun = progress.ended = career.money;
		const pid_t child = fork();
		ASSERT_GE(child, 0);
		if (child == 0) SaveForEver(career, progress);
		usleep(delay(random));
		kill(child, SIGKILL);
		int status = 0;
		ASSERT_EQ(waitpid(child, &status, 0), child);
		ASSERT_TRUE(WIFSIGNALED(status)) << "a save failed";
		if (progress.begun != progress.ended) ++kills;

		SaveGameSystem::Activate(1);
		const auto oldOrNew = testing::AllOf(testing::Ge(progress.ended.load()), testing::Le(progress.begun.load()));
		ASSERT_THAT(EncryptedLocalSaveManager::Current()->money, oldOrNew);
		ASSERT_EQ(WorkshopSaveSystem::Sim()->vehicles.size(), 1u);
	}
	EXPECT_THAT(log, testing::IsEmpty()) << "nothing was unreadable";
	munmap(&progress, sizeof(Progress));
	SaveGameSystem::ResetForTests();
}
