/*
 * Sorts the blueprint's assembly nodes into the bench's regions and keeps the result for lookup by
 * node id or by region. EnsureAreas has to run first: until then Of answers WholeEngine for any id
 * and the lists are empty. Phase decides before step, and installation order splits the steps that
 * span two regions.
 */
#include "workshop_scene/bench/bench_areas.h"

#include "workshop_scene/engine_stand/engine_block_view.h"

namespace Torvella::AllodolaSim {

namespace {

/// Nodes at which one region of the engine ends and another begins; each may be missing.
struct Landmarks {
	NodePtr firstGear, lastGear, firstBrake;
	explicit Landmarks(const VehicleBlueprint& blueprint)
		: firstGear(blueprint.Find("crociera_cambio")), lastGear(blueprint.Find("ingranaggio_avviamento")),
		  firstBrake(blueprint.Find("piatto_portaganasce")) {}
};

/// Into the frame: what has a part on the stand is worked there.
int ClassifyPhase4(const PartNode& node, const EngineBlockView* view) {
	const bool besideTheEngine = node.step == "4.2" || node.step == "4.3" || node.step == "4.4";
	return besideTheEngine && view && view->HasNode(node.id) ? BenchAreas::Ignition : BenchAreas::Scooter;
}

// Never gives WholeEngine, so that list stays empty; BenchCamera::Frame takes the blueprint's own
// nodes instead.
int Classify(const PartNode& node, const Landmarks& at, const EngineBlockView* view) {
	if (node.phase == AssemblyPhase::Body || node.phase == AssemblyPhase::Steering) return BenchAreas::Scooter;
	if (node.phase == AssemblyPhase::Frame) return ClassifyPhase4(node, view);
	const int order = node.installationOrderIndex;
	if (node.step == "3.2") {
		// Both ends count: with gears from 40 to 48, order 48 is Gearbox and 49 Crankcase. If
		// either landmark is missing, the whole step goes to Crankcase.
		const bool gears = at.firstGear && at.lastGear && order >= at.firstGear->installationOrderIndex &&
						   order <= at.lastGear->installationOrderIndex;
		return gears ? BenchAreas::Gearbox : BenchAreas::Crankcase;
	}
	if (node.step == "3.3") return BenchAreas::Gearbox;
	if (node.step == "3.5") {
		const bool brake = at.firstBrake && order >= at.firstBrake->installationOrderIndex;
		return brake ? BenchAreas::Gearbox : BenchAreas::Ignition;
	}
	return BenchAreas::Crankcase;
}

} // namespace

void BenchAreas::EnsureAreas(const WorkshopSession& session, const EngineBlockView* view) {
	const int count = view ? view->PartCount() : 0;
	const std::vector<std::string>& installed = session.vehicle->installedItemUids;
	if (areasReady && partCount == count && items == installed) return;
	// Without a view this stays false, so each call sorts again until there is one.
	areasReady = view;
	partCount = count;
	items = installed;

	areaOf.clear();
	// Emptied first, or a new sorting would list nodes twice.
	for (std::vector<NodePtr>& list : areaNodes) list.clear();
	const Landmarks landmarks(*session.blueprint);
	for (const NodePtr& node : session.blueprint->nodes) {
		const int area = Classify(*node, landmarks, view);
		areaOf[node->id] = area;
		areaNodes[size_t(area)].push_back(node);
	}
}

int BenchAreas::Of(std::string_view nodeId) const {
	const auto found = areaOf.find(nodeId);
	return found == areaOf.end() ? WholeEngine : found->second;
}

} // namespace Torvella::AllodolaSim
