#pragma once

#include "data/career/career.h"
#include "data/career/workshop_state.h"

/// Whole engines apart from the vehicles. An engine on the rack keeps its parts, its machining and wear, and all that
/// the workshop knows of it, and hands them to the vehicle that it is mounted on next.
namespace Torvella::EngineRack {

/// What the workshop knows of a stored engine, as `EngineBlock::simJson` holds it. The fields mean what they mean in
/// `AllodolaVehicleState`.
struct EngineSim : EngineMemory, Breakdown {
	int racesRun = 0, racesWon = 0;
	std::vector<std::string> strippedNodes, threadRepairNodes;
	std::vector<DiagnosisPtr> reports;
	RECORD_FIELDS(levelId, assembly, faults, machiningDone, chtResidualC, clutchDiscWear, ringWear, bestDynoCv,
				  bestDynoRpm, needsRepair, repairReason, racesRun, racesWon, plug, strippedNodes, threadRepairNodes,
				  failure, failureCause, reports, lastRun)
	EngineSim() { failure.clear(); } // as one stored before engines kept their failure; `ReadSim` finds it out
};
std::shared_ptr<EngineSim> ReadSim(const EngineBlock& block); // null = nothing stored, or unreadable

// Moving engines. `reason` says in Italian why not; empty on success.
EngineBlockPtr Unmount(SaveData& career, const OwnedVehiclePtr& owned, const std::string& name, std::string& reason);
/// The vehicle's present engine goes to the rack. Saves the game.
bool Mount(SaveData& career, const OwnedVehiclePtr& owned, EngineBlockPtr block, std::string& reason);
void Dissolve(SaveData& career, const EngineBlockPtr& block); // into loose used parts
void Tidy(SaveData& career);                                  // after items vanished

/// What the player is told who works on a scooter without one.
inline constexpr const char* NoEngine = "La Allodolina è senza motore: montane uno dalla RASTRELLIERA MOTORI, o un "
										"cilindro dall'INVENTARIO.";

// Looking at them.
bool IsEnginePart(const InventoryItem* item);
bool IsFrameNode(const std::string& id); // of the assembly: it stays on the vehicle when its engine leaves
/// Is there nothing on the engine's stand? The assembly still tells of one that has gone to the rack. A prototype's is
/// built up piece by piece, its cylinder last.
bool IsStandEmpty(const SaveData& career, const OwnedVehicle& owned);
std::vector<ItemPtr> Items(const SaveData& career, const EngineBlock& block);
float Displacement(const SaveData& career, const EngineBlock& block); // cc, of one cylinder
std::string CylinderName(const SaveData& career, const EngineBlock& block);
std::string DefaultName(const SaveData& career, const EngineBlock& block);
float BestDyno(const EngineBlock& block); // CV; 0 = never measured

// How an engine begins.
/// It is new: nothing was set, worn, measured or broken. Only the assembly and the crankcase's machining stay, which
/// may be done before the cylinder is on.
void BeginEngine(OwnedVehicle& owned, AllodolaVehicleState& state);
/// Its crankcase is as the mounted parts want it.
void MachineForParts(const SaveData& career, OwnedVehicle& owned, AllodolaVehicleState& state);
/// It is whole: every node is on, and machined as the mounted parts want. That includes the chassis.
void Assemble(const SaveData& career, OwnedVehicle& owned, AllodolaVehicleState& state);

// The engine's state: machining, wear, ignition, and the workshop's memory of it.
void TakeState(OwnedVehicle& owned, EngineBlock& block); // with its broken threads
void GiveState(OwnedVehicle& owned, const EngineBlock& block);

// What broke and must be mended before it runs again, in Italian; empty = nothing.
std::string Breakage(const EngineBlock& block);
std::string Breakage(const OwnedVehicle& owned);
void Seize(EngineBlock& block, const std::string& cause);

} // namespace Torvella::EngineRack
