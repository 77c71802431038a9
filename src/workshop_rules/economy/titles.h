#pragma once

#include "data/career/career.h"
#include "data/rules/rule_database.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/gears.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// Names things after what is really mounted: "Allodolina 132,4 cc …" for the scooter, "Pistone Ø57 …" for a node of
/// the assembly. Parts and vehicles may be null everywhere. Texts are Italian.
namespace DynamicVehicleAndPartTitleSystem {

// The scooter.
std::string VehicleTitle(const SaveData& career, const OwnedVehicle* owned, float cv = 0); // 0 CV = no power in it
std::string Title(const WorkshopSession* session);
float DisplacementCc(const SaveData& career, const OwnedVehicle* owned);
float DisplacementCc(float boreMm, float strokeMm);                                       // of one cylinder
float Stroke(const OwnedVehicle* owned, const PartData* cylinder, const PartData* crank); // mm, as titles give it
std::string Components(const SaveData& career, const OwnedVehicle* owned);                // the tuned ones, in a line

// Parts.
std::string PartSpecs(const PartData* part); // "Ø57 x 51 = 130,1 cc · …"
std::string Full(const PartData* part);      // with its brand
std::string KitName(const PartData* cylinder);
bool Tuned(const PartData* part);
bool Series(const PartData* part); // as the scooter left the factory, or no part

// Gears.
using AllodolaBuildFactory::GearPair;
std::vector<GearPair> GearTeeth(const PartData* gearbox); // first gear first
std::string GearName(const PartData* gearbox, int gear);  // gears count from 1; empty = no such gear

// Nodes of the assembly.
/// The parts that give nodes their names. Null = not mounted.
struct NamingParts {
	PartPtr cylinder, crank, gearbox, primary, carter, clutch, carburettor, exhaust, ignition, gasket, bar, damper,
		filter, seat;
	float bore = 0, stroke = 0; // mm
	int jet = 0;                // main jet; 0 = unknown
};
/// Empty = the node keeps its stock name.
std::string NodeName(const std::string& nodeId, const std::string& stockName, const NamingParts& parts);
/// The part in that function, or the one that is about to be fitted there.
PartPtr Slot(const WorkshopSession& session, std::string_view function);
/// Renames all nodes of the session's blueprint. `stockNames` remembers their own names, by id.
void Apply(const WorkshopSession& session, std::map<std::string, std::string>& stockNames);

} // namespace DynamicVehicleAndPartTitleSystem

} // namespace Torvella::AllodolaSim
