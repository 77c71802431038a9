/*
 * Runs the suite or one of two reports from the command line, in a data folder made for this run.
 * The folder is set before the modules are connected and removed after the scene tree is
 * destroyed, because its owner is the first local of main.
 */
#include <cstdio>
#include <exception>

#include "engine/core/crypto.h"
#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine/core/scene_tree.h"
#include "racing/connect.h"
#include "selftest/selftest.h"
#include "simulation/connect.h"
#include "workshop_rules/connect.h"

/// selftest           runs the development suite; ends with 1 when a check fails
/// selftest wheelie   which engine lifts the front wheel
/// selftest audit     what the reference builds give
namespace {

/// Saves, settings and secrets of this run alone.
struct ThrowAwayData {
	const std::filesystem::path folder =
		std::filesystem::temp_directory_path() / ("allodola-selftest-" + Torvella::Engine::Crypto::Guid());
	ThrowAwayData() { Torvella::Engine::Files::SetDataFolder(folder); }
	~ThrowAwayData() {
		// With an error code remove_all reports failure there instead of throwing out of a
		// destructor.
		std::error_code ignored;
		std::filesystem::remove_all(folder, ignored);
	}
};

int RunSuite() {
	int checks = 0, failed = 0;
	for (const auto& result : Torvella::AllodolaSim::AllodolaSimSelfTest::RunAll()) {
		std::puts(result.ToString().c_str());
		// Information lines are printed but not counted as checks.
		checks += !result.info;
		failed += !result.pass;
	}
	std::printf("%d controlli, %d errori\n", checks, failed);
	return failed > 0;
}

int Run(std::string_view command) {
	using namespace Torvella::AllodolaSim;
	if (command.empty()) return RunSuite();
	const std::string report =
		command == "wheelie" ? AllodolaSimSelfTest::WheelieReport() : AllodolaSimSelfTest::PowertrainAudit();
	std::fputs(report.c_str(), stdout);
	return 0;
}

} // namespace

int main(int argc, char** argv) {
	using namespace Torvella;
	const std::string_view command = argc > 1 ? argv[1] : "";
	// Wrong arguments end with 2, before any folder or module is touched.
	if (argc > 2 || (argc == 2 && command != "wheelie" && command != "audit"))
		return std::puts("selftest [wheelie | audit]"), 2;

	const ThrowAwayData data;
	Engine::Log::SetPrinted(Engine::Log::Level::Warning);
	ConnectSimulation();
	AllodolaSim::ConnectWorkshopRules();
	AllodolaSim::ConnectRacing();
	// Stays 1 when an exception ends the run, so that a crash also counts as failure.
	int outcome = 1;
	try {
		outcome = Run(command);
	} catch (const std::exception& e) {
		std::fprintf(stderr, "selftest: %s\n", e.what());
	}
	Engine::SceneTree::DestroyAll();
	return outcome;
}
