/*
 * Works out which mounted parts must come off before a wanted one can, and in what order. What
 * blocks what is read from a text resource on first use and kept until Reload; which small parts
 * ride on a carrier is fixed in the code. Blockers finds the direct obstacles of one node, and
 * CanRemove turns them into a yes or a reason for the player. Plan follows them from node to node
 * until no new ones turn up, then sorts the last assembled to the front.
 */
#include "workshop_rules/session/removal_planner.h"

#include <deque>
#include <unordered_set>

#include "engine/core/resources.h"
#include "engine/core/text.h"

namespace Torvella::AllodolaSim::RemovalPlanner {

namespace {

/// A part in the way of another one.
struct Relation {
	std::string blocker;
	std::string variants[2]; // both must be mounted; empty = no condition
};
struct Knowledge {
	std::unordered_map<std::string, std::vector<Relation>> blockers; // by the node that they block
	std::unordered_set<std::string> geometry;
};

std::optional<Knowledge>& Cache() {
	static std::optional<Knowledge> cache;
	return cache;
}

Knowledge Read() {
	Knowledge known;
	// A missing resource reads as empty text and leaves nothing known, so Available says false.
	for (const std::string& line : Engine::Split(Engine::Resources::Text(Resource).value_or(""), "\n")) {
		const std::string_view text = Engine::Trim(line);
		if (text.empty() || text.front() == '#') continue;
		const std::vector<std::string> fields = Engine::Split(text, ";");
		// A G line names one node. A B line names the blocked node, then its blocker, then two
		// variants; lines with too few fields are skipped.
		if (fields[0] == "G" && fields.size() >= 2) known.geometry.insert(fields[1]);
		if (fields[0] == "B" && fields.size() >= 5)
			known.blockers[fields[1]].push_back({fields[2], {fields[3], fields[4]}});
	}
	return known;
}

const Knowledge& Known() {
	// An empty result is kept too and not read again until Reload. References handed out before
	// Reload end with it.
	if (!Cache()) Cache() = Read();
	return *Cache();
}

struct Ride {
	std::string node, carrier;
};
const std::vector<Ride>& Rides() {
	static const std::vector<Ride> rides = [] {
		std::vector<Ride> list;
		// The counter is a character, so it is appended as the digit itself, as in
		// "vite_carterino_1".
		for (char n = '1'; n <= '6'; ++n)
			list.push_back({std::string("grower_carterino_") + n, std::string("vite_carterino_") + n});
		for (const char* lever : {"leva_frizione", "molla_leva", "alberino_leva", "oring_leva", "astuccio_leva"})
			list.push_back({lever, "carterino_frizione"});
		for (const char* stud : {"prigioniero_scarico_1", "prigioniero_scarico_2"}) list.push_back({stud, "cilindro"});
		return list;
	}();
	return rides;
}

bool Active(const std::string& variant, const Variants* active) {
	// Without a set of variants each condition counts as met.
	return !active || variant.empty() || active->contains(variant);
}

void AddOnce(std::vector<NodePtr>& list, const NodePtr& node) {
	if (!Holds(list, node)) list.push_back(node);
}

/// The last one assembled comes first.
void SortForRemoval(std::vector<NodePtr>& nodes) {
	// Stable, so nodes with the same phase and index keep their order.
	std::stable_sort(nodes.begin(), nodes.end(), [](const NodePtr& a, const NodePtr& b) { return Later(*a, *b); });
}

} // namespace

void Reload() { Cache().reset(); }
bool Available() { return !Known().geometry.empty(); }
bool HasGeometry(std::string_view nodeId) { return Known().geometry.contains(std::string(nodeId)); }

std::optional<std::string> CarrierOf(std::string_view nodeId) {
	for (const Ride& ride : Rides())
		if (ride.node == nodeId) return ride.carrier;
	return std::nullopt;
}

std::vector<std::string> CarriedBy(std::string_view carrierId) {
	std::vector<std::string> nodes;
	for (const Ride& ride : Rides())
		if (ride.carrier == carrierId) nodes.push_back(ride.node);
	return nodes;
}

bool Later(const PartNode& node, const PartNode& than) {
	// The phase decides, the index only within one phase: index 1 of a later phase beats index 9
	// of an earlier one. Equal nodes are not later, as sorting requires.
	return std::pair(node.phase, node.installationOrderIndex) > std::pair(than.phase, than.installationOrderIndex);
}

std::vector<NodePtr> Blockers(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
							  const Variants* active) {
	const auto mounted = [&](std::string_view id) { return progress.IsInstalled(id) ? blueprint.Find(id) : nullptr; };
	std::vector<NodePtr> blockers;
	// The node's own list holds without regard to variants or assembly order.
	for (const std::string& id : node.blockingParts)
		if (const NodePtr blocker = mounted(id)) AddOnce(blockers, blocker);

	const auto relations = Known().blockers.find(node.id);
	if (relations == Known().blockers.end()) return blockers;
	for (const Relation& relation : relations->second) {
		if (!Active(relation.variants[0], active) || !Active(relation.variants[1], active)) continue;
		const NodePtr blocker = mounted(relation.blocker);
		// A part that went on before the node is not in its way. Where two parts name each other,
		// only the later one blocks.
		if (!blocker || !Later(*blocker, node)) continue;
		const std::optional<std::string> carrierId = CarrierOf(blocker->id);
		if (carrierId == node.id) continue; // it comes off together with the node
		const NodePtr carrier = carrierId ? mounted(*carrierId) : nullptr;
		// The carrier is named in place of the part riding on it, provided it is mounted and went
		// on after the node; otherwise the part itself.
		AddOnce(blockers, carrier && Later(*carrier, node) ? carrier : blocker);
	}
	return blockers;
}

bool CanRemove(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
			   const Variants* active, std::string& reason) {
	reason.clear();
	if (!progress.IsInstalled(node.id)) {
		reason = "Non è montato";
		return false;
	}
	std::vector<NodePtr> blockers = Blockers(blueprint, progress, node, active);
	if (blockers.empty()) return true;
	// Puts the part that can be tackled first into the message. With three blockers it is named,
	// followed by "e altri 2".
	SortForRemoval(blockers);
	const size_t others = blockers.size() - 1;
	reason = "Prima smonta: " + blockers.front()->displayName +
			 (others == 0 ? " (blocca l'uscita del pezzo)"
						  : " (e altri " + std::to_string(others) + " pezzi che lo bloccano)");
	return false;
}

std::vector<NodePtr> Plan(const VehicleBlueprint& blueprint, const AssemblyProgress& progress,
						  const std::vector<std::string>& targets, const Variants* active,
						  std::vector<NodePtr>& automatic) {
	std::vector<NodePtr> plan;
	automatic.clear();
	// Targets that are not mounted drop out. Those without geometry go to the automatic list, and
	// their blockers are not looked for.
	for (const std::string& id : targets)
		if (const NodePtr node = blueprint.Find(id); node && progress.IsInstalled(id))
			AddOnce(HasGeometry(id) ? plan : automatic, node);

	std::unordered_set<std::string_view> needed; // whatever blocks something that comes off
	// The plan grows while it is walked, hence the index and the copied pointer. It ends because
	// AddOnce lets each node in once.
	for (size_t next = 0; next < plan.size(); ++next) {
		const NodePtr node = plan[next];
		for (const NodePtr& blocker : Blockers(blueprint, progress, *node, active)) {
			needed.insert(blocker->id);
			AddOnce(plan, blocker);
		}
	}

	// Looks at a copy, since the plan shrinks while this runs. A lever part leaves the plan if its
	// cover is in it, unless the lever itself blocks something.
	const auto ridesAlong = [&, full = plan](const NodePtr& node) {
		const std::optional<std::string> carrier = CarrierOf(node->id);
		return carrier && !needed.contains(node->id) && Holds(full, blueprint.Find(*carrier));
	};
	std::erase_if(plan, ridesAlong);
	SortForRemoval(plan);
	return plan;
}

} // namespace Torvella::AllodolaSim::RemovalPlanner
