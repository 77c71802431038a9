// Writing and reading the records of a long career: 1,000 mounted nodes and 300 parts in the inventory.
// Wanted, on one core: writing below 2 ms, reading back below 5 ms.

#include <benchmark/benchmark.h>

#include "engine/core/json.h"

using namespace Torvella::Engine;

namespace {

// RECORD_FIELDS names every field of the record, here and in the two records below, so a new field
// belongs in the list too.
struct MountedNode : SharedRecord {
	std::string nodeId;
	float appliedTorqueNm = 0;
	std::string toolId;
	bool orientationOk = true;
	int torque = 0;
	std::string note;
	RECORD_FIELDS(nodeId, appliedTorqueNm, toolId, orientationOk, torque, note)
};

struct Item : SharedRecord {
	std::string uid, partId;
	float wear = 0;
	bool ruined = false;
	float workFraction = 0;
	std::string portMap, workedBy;
	bool assistedJig = false;
	int tigRepairs = 0;
	float cutBaseMm = 0, cutDeckMm = 0, cutHeadMm = 0, raiseExhaustMm = 0, raiseTransferMm = 0;
	std::string installedOnVehicleUid;
	float strokeMm = 0;
	bool used = false;
	RECORD_FIELDS(uid, partId, wear, ruined, workFraction, portMap, workedBy, assistedJig, tigRepairs, cutBaseMm,
				  cutDeckMm, cutHeadMm, raiseExhaustMm, raiseTransferMm, installedOnVehicleUid, strokeMm, used)
};

struct Career : SharedRecord {
	// Too large for a double to hold exactly: doubles of this size lie 128 apart, so the final 1
	// would be lost and the number would come back ending in 000. It has to be treated as a whole
	// number.
	long long lastModifiedUtcTicks = 638'000'000'000'000'001;
	std::vector<std::shared_ptr<Item>> inventory;
	std::vector<std::shared_ptr<MountedNode>> installed;
	RECORD_FIELDS(lastModifiedUtcTicks, inventory, installed)
};

// Built on the first call and kept until the program ends. The benchmarks share this one object,
// so it must stay unchanged.
const Career& LongCareer() {
	static const Career career = [] {
		Career c;
		for (int i = 0; i < 300; ++i) {
			auto item = std::make_shared<Item>();
			item->uid = "0f8fad5bd9cb469fa16570867728950e";
			item->partId = "carburatore_dell_orto_dell_orto_shbc_19_19";
			// Runs from 0 to about 94.8, mostly with a fraction, so that the numbers are not all
			// short ones.
			item->wear = float(i) * 0.317f;
			item->cutHeadMm = 0.15f;
			item->installedOnVehicleUid = item->uid;
			c.inventory.push_back(item);
		}
		for (int i = 0; i < 1000; ++i) {
			auto node = std::make_shared<MountedNode>();
			// Names end in 0 to 999, so no two nodes share an id, while the items above all carry
			// the same uid.
			node->nodeId = "prigioniero_cilindro_" + std::to_string(i);
			node->appliedTorqueNm = 12.3f + float(i) * 0.013f;
			node->toolId = "chiave_dinamometrica";
			node->torque = 2;
			c.installed.push_back(node);
		}
		return c;
	}();
	return career;
}

void WriteCareer(benchmark::State& state) {
	// DoNotOptimize counts as a use of the result; without it the compiler could drop work that
	// nobody reads.
	for (auto _ : state) benchmark::DoNotOptimize(WriteJson(LongCareer()));
}
void ReadCareer(benchmark::State& state) {
	// Written once before the loop, so that only the reading is timed.
	const std::string text = WriteJson(LongCareer());
	for (auto _ : state) benchmark::DoNotOptimize(ReadJson<Career>(text));
	// Iterations times the length of the text lets the benchmark report bytes a second as well.
	state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}
void CloneCareer(benchmark::State& state) {
	for (auto _ : state) benchmark::DoNotOptimize(Clone(LongCareer()));
}

BENCHMARK(WriteCareer)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadCareer)->Unit(benchmark::kMillisecond);
BENCHMARK(CloneCareer)->Unit(benchmark::kMillisecond);

} // namespace
