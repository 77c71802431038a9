#include "selftest/selftest.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"

namespace Torvella::AllodolaSim {

std::string SelfTestResult::ToString() const {
	return (info ? "[INFO] " : pass ? "[OK] " : "[ERRORE] ") + name + " – " + detail;
}

namespace AllodolaSimSelfTest {

SelfTestResult R(std::string n, bool ok, std::string d) {
	return {.name = std::move(n), .detail = std::move(d), .pass = ok, .info = false};
}

SelfTestResult I(std::string n, std::string d) {
	return {.name = std::move(n), .detail = std::move(d), .pass = true, .info = true};
}

bool Same(float a, float b) {
	constexpr float Smallest = std::numeric_limits<float>::denorm_min();
	return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * Smallest);
}

std::vector<SelfTestResult> RunAll() {
	DatabaseManager::EnsureLoaded();
	Suite suite;
	for (const auto check : {CheckDatabase, CheckTorqueWindows, CheckEngineModules, CheckAssemblyRules, CheckBench,
							 CheckMachining, CheckFailures, CheckAiRiders, CheckStartsAndClutch, CheckChassis,
							 CheckSteeringAndSurfaces, CheckIntakeAndOil, CheckFrameJig, CheckSeats, CheckPerformance,
							 CheckSaveSlots, CheckSoundFiring, CheckEngineRack, CheckPrototype})
		check(suite);
	// A member isn't moved on return by itself; without the move the whole list would be copied.
	return std::move(suite.results);
}

// Traces

std::filesystem::path LogFolder() { return Engine::Resources::Folder() / "../Logs"; }

void WriteTrace(const std::string& fileName, const std::vector<std::string>& lines) {
	try {
		Engine::Files::WriteWhole(LogFolder() / fileName, Engine::Join(lines, "\n") + "\n");
	} catch (const Engine::FileError& e) {
		Engine::Log::Warning(std::string("[SelfTest] ") + e.what());
	}
}

} // namespace AllodolaSimSelfTest

} // namespace Torvella::AllodolaSim
