#include "simulation/engine/gears.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "simulation/engine/build_factory.h"

namespace Torvella::AllodolaBuildFactory {

namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// The next "15/69" in the text from `position` on, which moves behind it. The driving gear has at least `driveDigits`
/// digits, and both have two at most.
std::optional<GearPair> NextPair(std::string_view text, size_t& position, size_t driveDigits) {
	for (size_t slash = text.find('/', position); slash != text.npos; slash = text.find('/', slash + 1)) {
		size_t end = slash, right = slash + 1;
		while (end > position && text[end - 1] == ' ') --end;
		size_t start = end;
		while (start > position && end - start < 2 && IsDigit(text[start - 1])) --start;
		while (right < text.size() && text[right] == ' ') ++right;
		if (end - start < driveDigits || right + 2 > text.size() || !IsDigit(text[right]) || !IsDigit(text[right + 1]))
			continue;

		position = right + 2;
		const int drive = std::stoi(std::string(text.substr(start, end - start)));
		return GearPair{drive, std::stoi(std::string(text.substr(right, 2)))};
	}
	return std::nullopt;
}

} // namespace

std::vector<GearPair> GearPairs(const PartData* gearbox) {
	std::vector<GearPair> pairs;
	if (!gearbox) return pairs;
	size_t position = 0;
	while (const auto pair = NextPair(gearbox->gearSet, position, 1))
		if (pair->drive > 0) pairs.push_back(*pair);
	return pairs.size() > 2 ? pairs : std::vector<GearPair>{}; // a single gear is no gearbox
}

std::vector<float> GearRatios(const PartData* gearbox) {
	std::vector<float> ratios;
	for (const GearPair& pair : GearPairs(gearbox)) ratios.push_back(float(pair.driven) / float(pair.drive));
	return ratios;
}

bool TryTeeth(std::string_view text, int& drive, int& driven) {
	size_t position = 0;
	const auto pair = NextPair(text, position, 2);
	drive = pair ? pair->drive : 0;
	driven = pair ? pair->driven : 0;
	return 0 < drive && drive < driven;
}

float PrimaryRatio(const SaveData& career, const OwnedVehicle* owned, std::string* label) {
	const PartPtr primary = Installed(career, owned, PartFunctions::PrimaryDrive);
	int drive = 0, driven = 0;
	if (primary && TryTeeth(primary->name, drive, driven)) {
		if (label) *label = std::to_string(drive) + "/" + std::to_string(driven);
		return float(driven) / float(drive);
	}
	if (label) *label = "di serie";
	const VehiclePtr vehicle = owned ? DatabaseManager::GetVehicle(owned->vehicleId) : nullptr;
	return vehicle ? vehicle->primaryRatio : 1;
}

void ApplyGearSet(EngineBuild& build, const PartData* gearbox) {
	std::vector<float> ratios = GearRatios(gearbox);
	if (ratios.empty()) return;
	const auto changed = Engine::Clone(*build.vehicle);
	changed->gearRatios = std::move(ratios);
	build.vehicle = changed;
}

void ApplyGearStrength(EngineBuild& build, const PartData* gearbox) {
	static constexpr std::string_view stockStrength[] = {"cambio_allodola_cambio_4_marce_originale",
														 "cambio_vari_4a_corta_48_denti"};
	if (!gearbox || std::ranges::count(stockStrength, gearbox->id)) return;
	const auto changed = Engine::Clone(*build.vehicle);
	changed->crossShaftMaxNm = std::max(changed->crossShaftMaxNm, ReinforcedCrossNm);
	const bool crossOnly = gearbox->id.find("crociera_cambio_rinforzata") != std::string::npos;
	if (!crossOnly) changed->gearboxMaxNm = std::max(changed->gearboxMaxNm, ReinforcedGearboxNm);
	build.vehicle = changed;
}

} // namespace Torvella::AllodolaBuildFactory
