/*
 * Turns the text fields of catalogue records into answers for the rest of the program. Most words
 * are matched through SameWord, whatever their letter case, and an unknown one falls back to a
 * default. Stroke choices are read out of the part's Italian note.
 */
#include "data/catalogue/catalogue_records.h"

#include "engine/core/format.h"
#include "engine/core/text.h"

namespace Torvella {

using namespace Engine;

static bool Holds(const std::vector<std::string>& names, std::string_view name) {
	return std::ranges::any_of(names, [&](const std::string& entry) { return SameWord(entry, name); });
}

bool SameWord(std::string_view a, std::string_view b) { return EqualsIgnoreCase(a, b); }

PartCategory PartData::Category() const { return EnumUtil::Parse(category, PartCategory::Other); }

// The stem matches both "prestazione" and "prestazioni", so a part with performance data still to
// confirm is withheld even when priced.
bool PartData::Sellable() const { return price > 0 && !Contains(missing, "prestazion"); }

bool PartData::FitsVehicleType(VehicleType type) const {
	return vehicleTypes.empty() || Holds(vehicleTypes, EnumUtil::Name(type));
}

PartPtr PartData::WithStroke(float strokeMm) const {
	// Changes a copy, because the original record may be shared; the id stays the same.
	const auto copy = Clone(*this);
	copy->stroke = strokeMm;
	return copy;
}

/// The list in "Corse disponibili: 43 / 51 / 57,5 mm"; empty when the note holds none.
static std::string_view StrokeList(std::string_view note) {
	constexpr std::string_view Heading = "Corse disponibili:";
	// A heading whose figures aren't followed by "mm" is passed over and the next one tried.
	for (size_t at = note.find(Heading); at != note.npos; at = note.find(Heading, at + 1)) {
		const std::string_view rest = note.substr(at + Heading.size());
		const size_t end = std::min(rest.find_first_not_of("0123456789/,. \t\r\n"), rest.size());
		if (rest.substr(end).starts_with("mm")) return rest.substr(0, end);
	}
	return {};
}

std::vector<float> PartData::StrokeOptions(const PartData* part) {
	std::vector<float> strokes;
	if (!part) return strokes;
	for (const std::string& piece : Split(StrokeList(part->note), "/")) {
		// "57,5" becomes 57.5; a piece that doesn't parse counts as 0 and is dropped.
		const float stroke = ParseFloat(Replace(piece, ",", ".")).value_or(0);
		if (stroke > 0) strokes.push_back(stroke);
	}
	return strokes;
}

VehicleType VehicleData::Type() const { return EnumUtil::Parse(type, VehicleType::Allodola); }

// Unlike the other words, this one must match exactly: "4t" gives a two-stroke.
EngineCycle VehicleData::Cycle() const { return cycle == "4T" ? EngineCycle::FourStroke : EngineCycle::TwoStroke; }

DrivetrainType VehicleData::Drivetrain() const {
	return SameWord(drivetrain, "CVT") ? DrivetrainType::CVT : DrivetrainType::Manual;
}

bool VehicleData::Turbo() const { return SameWord(aspiration, "Turbo"); }

bool VehicleData::SupportsCategory(PartCategory category) const {
	return Holds(compatibleCategories, EnumUtil::Name(category));
}

} // namespace Torvella
