// What the player waits for after every turn of a spanner: the scooter worked out anew, and the plan of what must come
// off to reach a part. Wanted: a rebuild below 0.6 ms, the longest plan (118 steps) below 1 ms.

#include <benchmark/benchmark.h>

#include "simulation/engine/build_factory.h"
#include "workshop_rules/session/removal_planner.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

SessionPtr OpenWorkshop(int level) {
	const auto session = std::make_shared<WorkshopSession>();
	session->persist = false;
	session->db = AllodolaSimDatabase::Load();
	session->save = std::make_shared<SaveData>();
	session->vehicle = AllodolaBuildFactory::PlayerAllodola(*session->save);
	session->blueprint = session->db->Vudazaruzo();
	session->garage = session->db->MotoGarage();
	session->state = std::make_shared<AllodolaVehicleState>();
	session->state->assembly = AssemblyProgress::FactoryAssembled(*session->blueprint);
	for (int i = 0; i < 300; ++i) session->save->AddItem("gasket_04"); // as after a long career
	session->Rebuild();
	if (level > 0) session->ApplyLevelPreset(*session->db->Level(level));
	return session;
}

void Rebuild(benchmark::State& run) {
	const SessionPtr session = OpenWorkshop(int(run.range(0)));
	for (auto _ : run) session->Rebuild();
}
BENCHMARK(Rebuild)->ArgName("level")->Arg(0)->Arg(4)->Arg(7)->Unit(benchmark::kMicrosecond);

void LongestPlan(benchmark::State& run) {
	const SessionPtr session = OpenWorkshop(0);
	const std::set<std::string> variants = session->ActiveVariants();
	std::vector<NodePtr> automatic;
	for (auto _ : run) {
		const auto plan = RemovalPlanner::Plan(*session->blueprint, *session->state->assembly, {"chiusura_carter"},
											   &variants, automatic);
		run.counters["steps"] = double(plan.size());
	}
}
BENCHMARK(LongestPlan)->Unit(benchmark::kMicrosecond);

void MountNode(benchmark::State& run) { // with all its gates, and without saving
	const SessionPtr session = OpenWorkshop(0);
	const PartNode& node = *session->blueprint->Find("candela");
	for (auto _ : run) {
		session->state->assembly->Remove(node.id);
		session->Install(node, node.TorqueSpecNm(), true);
	}
}
BENCHMARK(MountNode)->Unit(benchmark::kMicrosecond);

} // namespace
