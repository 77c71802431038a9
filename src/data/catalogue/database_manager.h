#pragma once

#include "data/catalogue/catalogue_records.h"

namespace Torvella {

struct EngineConfig;
struct CarPartsFile;
struct OwnedVehicle;
struct StagePackage;

/// The catalogue: loaded on first use, read-only, loaded anew after an update. Old records stay valid for whoever holds
/// them.
namespace DatabaseManager {

inline constexpr int LaborEurPerHour = 45;
inline constexpr std::string_view ScooterId = "allodola_ru3";                       // the player's
inline constexpr std::string_view PrototypeFrameId = "telaio_allodolina_prototipo"; // a part; bought, it is a scooter

void EnsureLoaded();
void Reload();
bool Usable(); // there are parts and the player's scooter: without them no career can be kept
/// Puts downloaded content aside that leaves no usable catalogue, and loads the game's own. False when that can't be
/// used either.
bool MakeUsable();
const std::vector<PartPtr>& AllParts(); // in file order
const std::vector<VehiclePtr>& AllVehicles();
PartPtr GetPart(std::string_view id); // also "stock_" and a vehicle's id; null when unknown
VehiclePtr GetVehicle(std::string_view id);
PartPtr GetStockEnginePart(const VehicleData& vehicle);

std::shared_ptr<EngineConfig> GetEngineConfig(const VehicleData* vehicle); // a fresh one at every call
std::shared_ptr<CarPartsFile> GetCarCatalog(const VehicleData* vehicle);
std::shared_ptr<StagePackage> GetStage(const VehicleData* vehicle, int level);
int StageCost(const VehicleData* vehicle, int level, int& laborMinutes); // euros

std::vector<PartPtr> GetCompatibleParts(const VehicleData& vehicle, PartCategory category);
std::vector<PartPtr> GetShopParts(const VehicleData& vehicle); // in the shop's order
bool FrameOk(const VehicleData& vehicle, const PartData& part);

/// May the classic garage mount the part on this vehicle? If not, `reason` says why in Italian, else it is empty.
bool CanInstall(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* part, std::string& reason);

} // namespace DatabaseManager

} // namespace Torvella
