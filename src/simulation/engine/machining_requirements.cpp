#include "simulation/engine/machining_requirements.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"

namespace Torvella {

static constexpr float MeasureMm = 0.01f; // dimensions closer than this are the same
static constexpr float StockStrokeMm = 51;

bool AllodolaBuildFactory::IsFullCircleCrank(const PartData* crank) {
	return crank && Engine::Contains(Engine::Lower(crank->name), "spalle piene");
}

float AllodolaBuildFactory::CrankBalanceFactor(const PartData* crank) { return IsFullCircleCrank(crank) ? 0.6f : 1; }

bool AllodolaBuildFactory::IsRacingCarter(const PartData* carter) {
	return carter && carter->id != "carter_allodola_carter_originale_allodola";
}

float AllodolaBuildFactory::ChamberMm(const OwnedVehicle* owned, const PartData* carter) {
	const float cast = IsRacingCarter(carter) ? ChamberStep2Mm : ChamberStockMm;
	return owned ? std::max(cast, owned->crankChamberMm) : cast;
}

float AllodolaBuildFactory::ChamberNeededMm(const PartData* cylinder, const PartData* crank) {
	const bool longStroke = (crank && crank->stroke > StockStrokeMm + MeasureMm) ||
							(cylinder && cylinder->stroke > StockStrokeMm + MeasureMm);
	return longStroke || (cylinder && cylinder->displacement >= 169.5f) ? ChamberStep2Mm : ChamberStep1Mm;
}

bool AllodolaBuildFactory::NeedsChamberStep2(const PartData* cylinder, const PartData* crank) {
	return ChamberNeededMm(cylinder, crank) == ChamberStep2Mm;
}

float AllodolaBuildFactory::ShoulderMaxMm(float chamberMm) {
	if (chamberMm >= 96.49f) return ShoulderStep2Mm;
	return chamberMm >= 88.49f ? ShoulderStep1Mm : ShoulderStockMm;
}

std::vector<std::string> AllodolaBuildFactory::RequiredMachining(const PartData* cylinder, const PartData* crank,
																 const PartData* carter, float mouthMm,
																 float chamberMm) {
	std::vector<std::string> needed;
	if (!cylinder) return needed;
	const bool racingCarter = IsRacingCarter(carter);

	const bool measured = mouthMm > 0 && cylinder->spigotMm > 0;
	const bool tooWide = measured ? cylinder->spigotMm > mouthMm + MeasureMm : cylinder->displacement >= 129.5f;
	if (tooWide && !IsOriginalCylinder(cylinder) && !racingCarter) needed.emplace_back(MachiningIds::MouthBoring);

	if (cylinder->bore >= 57 && cylinder->stroke >= StockStrokeMm) {
		needed.emplace_back(MachiningIds::LongStuds);
		needed.emplace_back(MachiningIds::PortMatching);
	}
	if (IsReedCylinder(cylinder)) needed.emplace_back(MachiningIds::RotaryValveRemoval);

	const float chamber = chamberMm > 0 ? chamberMm : ChamberMm(nullptr, carter);
	const bool fillsChamber = IsFullCircleCrank(crank) || cylinder->stroke > StockStrokeMm;
	if (fillsChamber && ChamberNeededMm(cylinder, crank) > chamber + MeasureMm)
		needed.emplace_back(MachiningIds::ChamberBoring);
	return needed;
}

std::vector<std::string> AllodolaBuildFactory::RequiredMachining(const SaveData& career, const OwnedVehicle* owned,
																 const PartData* cylinder) {
	const PartPtr crank = Crank(career, owned), carter = Carter(career, owned);
	float mouth = owned ? owned->crankcaseMouthMm : 0;
	if (owned && mouth <= 0)
		if (const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned->vehicleId)) mouth = vehicle->crankcaseMouthMm;
	return RequiredMachining(cylinder, crank.get(), carter.get(), mouth, ChamberMm(owned, carter.get()));
}

std::vector<std::string> AllodolaBuildFactory::RecommendedMachining(const PartData* cylinder) {
	const bool shortStroke = cylinder && !IsOriginalCylinder(cylinder) && cylinder->bore >= 55 && cylinder->stroke < 51;
	return shortStroke ? std::vector{std::string(MachiningIds::PortMatching)} : std::vector<std::string>{};
}

} // namespace Torvella
