#pragma once

#include "data/catalogue/database_manager.h"
#include "simulation/engine/engine_build.h"

/// The prototype class: a frame of its own with a water-cooled engine, single or twin, that needs a whole set of parts
/// around it. Catalogue parts of the class have the frame "proto". `owned` and parts may be null; texts are Italian.
namespace Torvella {

namespace PrototypeRules {

inline constexpr std::string_view ChassisId = DatabaseManager::PrototypeFrameId;
inline constexpr std::string_view TwinCrankId = "albero_proto_twin_c552";
inline constexpr float TwinCrankCc = 449.5f; // with the longer stroke
inline constexpr float TwinCrankBaseCV = 85, TwinCrankMaxCV = 96;
inline constexpr float WheelbaseAddM = 0.05f, FrontLowerM = 0.025f;
inline constexpr float CdATuckProto = 0.34f; // m²

bool IsProto(const PartData* part);
bool IsProtoEngine(const PartData* part);
bool IsTwin(const PartData* part);
bool Has(const SaveData& career, const OwnedVehicle* owned, std::string_view system);
PartPtr Engine(const SaveData& career, const OwnedVehicle* owned);
bool IsPrototype(const SaveData& career, const OwnedVehicle* owned);
bool CarterIsH2O(const SaveData& career, const OwnedVehicle* owned);
/// The twin's own crank is longer than its cylinder's stroke: they are made for each other.
bool MadeForEachOther(const PartData* crank, const PartData* cylinder);
bool TwinCrank(const SaveData& career, const OwnedVehicle* owned); // on an engine that it fits
float BallastKg(const SaveData& career, const OwnedVehicle* owned);

/// Why the part can't be mounted; empty when it can.
std::string MountBlock(const SaveData& career, const OwnedVehicle* owned, const PartData* part);
/// What a prototype needs to run; with another engine than its own when one is given.
std::vector<std::string> Missing(const SaveData& career, const OwnedVehicle* owned, const PartData* engine = nullptr);
std::string StartBlock(const SaveData& career, const OwnedVehicle* owned); // empty when it can start
std::string BalanceAdvice(const SaveData& career, const OwnedVehicle* owned);

/// Frame, cooling and twin crank in a scooter's build.
void Apply(EngineBuild* build, const SaveData& career, const OwnedVehicle* owned);

} // namespace PrototypeRules

} // namespace Torvella
