/*
 * Checks how tuning parts turn an engine preset into a tuned configuration and which parts belong
 * to a stage. Parts() reads small JSON catalogues in memory, and their part lists go to
 * EngineAssembler, where list order decides which value wins.
 */
#include "data/catalogue/car_engine.h"

#include <gmock/gmock.h>

using namespace Torvella;
using testing::ElementsAre;

namespace {

std::shared_ptr<CarPartsFile> Parts(const std::string& parts, const std::string& stages = "") {
	return Engine::ReadJson<CarPartsFile>(R"({"parts":[)" + parts + R"(],"stages":[)" + stages + "]}");
}

} // namespace

TEST(CarEngine, PartsChangeACopyInTheirOrder) {
	EngineConfig preset;
	preset.engine.maxTorqueNm = 500;
	preset.forced.turbo = TurboSpec{.id = "serie"};
	preset.ecu.advanceOffsetDeg = -3;
	const auto file = Parts(R"({"category":"turbo","turboLayout":2},
		{"category":"FuelCutDefender","boostCutBar":-1},
		{"category":"ECU","setsTiming":true,"boostTargetBar":1.3},
		{"category":"Camshafts","vePeakRpmDelta":300},{"category":"Camshafts","vePeakRpmDelta":200},
		{"category":"Pistons","compressionRatio":9,"redlineRpm":9000},{"category":"10","compressionRatio":8.5},
		{"category":"ConRods","redlineRpm":7500,"maxTorqueNm":900},
		{"category":"Injectors","injectorCc":650},
		{"category":"99","redlineRpm":1}, {"category":"mai vista","redlineRpm":7600})");
	MechanicalLimits limits;
	// Apply works through the list in order and also writes to limits: the rods' 900 Nm ends up
	// there.
	const EngineConfig tuned = EngineAssembler::Apply(preset, file->parts, limits);

	EXPECT_EQ(tuned.forced.turbo->id, "serie");
	EXPECT_TRUE(tuned.forced.sequentialTwin);
	// A negative boost cut from the part comes out as 0.
	EXPECT_EQ(tuned.ecu.boostCutBar, 0);
	EXPECT_EQ(tuned.ecu.boostTargetBar, 1.3);
	// The part sets the timing without giving an offset, so the preset's -3 is cleared.
	EXPECT_EQ(tuned.ecu.advanceOffsetDeg, 0);
	// Camshaft deltas add up: 300 + 200 raise the default 4500 to 5000. Compression and redline
	// are replaced instead, so 8.5 wins over the earlier 9.
	EXPECT_EQ(tuned.engine.vePeakRpm, 5000);
	EXPECT_EQ(tuned.engine.compressionRatio, 8.5);
	EXPECT_EQ(tuned.engine.redlineRpm, 7600) << "an unknown category counts as control unit";
	EXPECT_EQ(limits.engineMaxTorqueNm, 900);
	EXPECT_FALSE(tuned.fuel) << "an engine whose fuel isn't limited stays so";
	EXPECT_EQ(preset.ecu.advanceOffsetDeg, -3);
}

TEST(CarEngine, ALaterStageReplacesPartsOfItsKind) {
	const auto file = Parts(R"({"id":"turbo1","category":"Turbo"},{"id":"scarico","category":"Exhaust"},
		{"id":"turbo2","category":"Turbo"})",
							R"({"vehicleId":"auto","level":1,"partIds":["turbo1","scarico"]},
		{"vehicleId":"auto","level":2,"partIds":["turbo2","perso"]})");
	const auto ids = [&](int level) {
		std::vector<std::string> list;
		for (const CarPartPtr& part : EngineAssembler::StageParts(*file, "auto", level)) list.push_back(part->id);
		return list;
	};
	EXPECT_THAT(ids(1), ElementsAre("turbo1", "scarico"));
	// Level 3 has no stage of its own and gets what the lower ones add up to. turbo2 takes the
	// place of turbo1 in the list, and perso, which no part matches, is skipped.
	EXPECT_THAT(ids(3), ElementsAre("turbo2", "scarico"));
}
