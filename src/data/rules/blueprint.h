#pragma once

#include <string>
#include <vector>

#include "data/engine_words.h"

/// The assembly of a scooter as a list of nodes: parts and steps in the order in which they go on, with tools, torque
/// and the way round. The blueprint is shared and read-only; `AssemblyProgress` says what is mounted on one vehicle.
namespace Torvella {

enum class TorqueVerdict { NotRequired, Under, Ok, Over, Stripped };
constexpr bool IsRight(TorqueVerdict verdict) {
	return verdict == TorqueVerdict::NotRequired || verdict == TorqueVerdict::Ok;
}
enum class VehicleArchetype { Scooter2T, Motorcycle4T, Car_FrontEngine, Car_RearEngine };

/// The four phases of an assembly, in their order.
namespace AssemblyPhase {
enum : int { Body = 1, Steering, Engine, Frame };
}

struct PartNode : SharedRecord {
	/// Beyond this multiple of the window's maximum the thread strips.
	static constexpr float StripFactor = 1.25f;

	std::string id;          // lower-case snake case, unique in the blueprint
	std::string displayName; // Italian
	int phase = 0;           // 1 chassis, 2 front end and controls, 3 engine on the stand, 4 engine into the frame
	std::string step;        // "3.4"
	int installationOrderIndex = 0;
	std::vector<std::string> blockingParts; // while one of them is on, this node stays on
	std::vector<std::string> requiredTools;
	float torqueSpecNmMin = 0, torqueSpecNmMax = 0; // maximum 0 = no torque asked
	Vec3 physicalDimensionsMm{0};
	float toleranceMm = 0.001f;
	std::string fastener; // "M7", "dado", …
	int fastenerCount = 0;
	std::string orientationRule; // Italian; empty = can't be mounted the wrong way round
	std::string mechanicalWhy;   // Italian
	std::string station;         // of the garage
	std::string catalogPartId;
	bool optional = false;       // opens through its gate, or belongs to a machining operation
	std::string gatedByFunction; // "x" opens while gate x is there, "!x" while it is not
	std::string machiningId;
	std::string anchor; // scene marker: "ANC_" and the id
	RECORD_FIELDS(id, displayName, phase, step, installationOrderIndex, blockingParts, requiredTools, torqueSpecNmMin,
				  torqueSpecNmMax, physicalDimensionsMm, toleranceMm, fastener, fastenerCount, orientationRule,
				  mechanicalWhy, station, catalogPartId, optional, gatedByFunction, machiningId, anchor)

	float TorqueSpecNm() const { return (torqueSpecNmMin + torqueSpecNmMax) * 0.5f; }
	bool HasTorque() const { return torqueSpecNmMax > 0; }
	bool HasOrientation() const { return !orientationRule.empty(); }
	TorqueVerdict CheckTorque(float nm) const;
	std::string TorqueText() const; // the window as the player reads it
};
using NodePtr = std::shared_ptr<PartNode>;

struct AssemblyProgress;

struct VehicleBlueprint : SharedRecord {
	std::string id, displayName;
	VehicleArchetype vehicleType = VehicleArchetype::Scooter2T;
	std::string garageEnvironmentId, baseVehicleId;
	std::vector<NodePtr> nodes;
	RECORD_FIELDS(id, displayName, vehicleType, garageEnvironmentId, baseVehicleId, nodes)

	NodePtr Find(std::string_view nodeId) const;
	std::vector<NodePtr> Ordered() const; // by installation order
	std::vector<NodePtr> Phase(int phase) const;
	NodePtr NextToInstall(const AssemblyProgress& progress, int phase) const; // null = the phase is complete
};
using BlueprintPtr = std::shared_ptr<VehicleBlueprint>;

struct InstalledNodeRecord : SharedRecord {
	std::string nodeId;
	float appliedTorqueNm = 0;
	std::string toolId; // the wrench used, or "fabbrica"
	bool orientationOk = true;
	TorqueVerdict torque = TorqueVerdict::NotRequired;
	std::string note;
	RECORD_FIELDS(nodeId, appliedTorqueNm, toolId, orientationOk, torque, note)

	static std::shared_ptr<InstalledNodeRecord> FromFactory(const PartNode& node); // mounted as it should be
};
using InstalledPtr = std::shared_ptr<InstalledNodeRecord>;

/// What is mounted on one vehicle, and what an open replacement has planned.
struct AssemblyProgress : SharedRecord {
	std::vector<std::string> gates; // open ones, as the installed parts decide
	std::string blueprintId;
	std::vector<InstalledPtr> installed; // in the order of mounting
	std::vector<std::string> replacePlan, replaceAuto;
	std::string replaceLabel; // not empty = a replacement is under way
	std::string replacePartId, replaceItemUid;
	bool projectNeedsBoring = false;
	std::vector<InstalledPtr> carriedOff; // came off together with another node…
	std::vector<std::string> carriedBy;   // …named here, entry by entry
	int layout = 0;                       // 10 = in the present blueprint's terms; older ones are converted once
	RECORD_FIELDS(gates, blueprintId, installed, replacePlan, replaceAuto, replaceLabel, replacePartId, replaceItemUid,
				  projectNeedsBoring, carriedOff, carriedBy, layout)

	InstalledPtr Get(std::string_view nodeId) const;
	bool IsInstalled(std::string_view nodeId) const { return Get(nodeId) != nullptr; }
	void Remove(std::string_view nodeId);
	bool Gated(const PartNode& node) const; // is the node's gate open?
	static std::shared_ptr<AssemblyProgress> FactoryAssembled(const VehicleBlueprint& blueprint,
															  const std::vector<std::string>& machiningDone = {});
};
using ProgressPtr = std::shared_ptr<AssemblyProgress>;

} // namespace Torvella
