#pragma once

#include <string>
#include <vector>

#include "data/engine_words.h"

/// Technical sheets of cylinders and ignitions, each tied to a part of the catalogue. -1 in a number means "not given".
namespace Torvella {

struct CylinderStatus {
	std::string displacement, bore_stroke, performance; // state of the data, in words
	RECORD_FIELDS(displacement, bore_stroke, performance)
};

struct CylinderRecord {
	std::string id, part_id, brand, model, cooling, price_origin, price_note;
	std::string frame_group, frame_note;
	std::string source, verification_date;
	float variant_cc = -1, displacement_declared_cc = -1;
	float bore_mm = -1, stroke_mm = -1;
	float displacement_calculated_cc = -1;
	float reference_price_eur = -1;
	CylinderStatus data_status;
	std::vector<std::string> missing;
	RECORD_FIELDS(id, part_id, brand, model, cooling, price_origin, price_note, frame_group, frame_note, source,
				  verification_date, variant_cc, displacement_declared_cc, bore_mm, stroke_mm,
				  displacement_calculated_cc, reference_price_eur, data_status, missing)

	static bool Has(float value) { return value >= 0; }
	bool IsVudazaruzo() const { return frame_group == "Vudazaruzo"; }
};

struct IgnitionRecord {
	std::string id, part_id, brand, model, product_code, type, frame_group;
	std::string advance_type, advance_reference, flywheel_weight, reference_note;
	std::string data_status, source, note, verification_date;
	RECORD_FIELDS(id, part_id, brand, model, product_code, type, frame_group, advance_type, advance_reference,
				  flywheel_weight, reference_note, data_status, source, note, verification_date)
};

struct CylinderFile {
	std::vector<CylinderRecord> cylinders;
	RECORD_FIELDS(cylinders)
};
struct IgnitionFile {
	std::vector<IgnitionRecord> ignitions;
	RECORD_FIELDS(ignitions)
};

/// Loaded on first use. Pointers stay valid until `Reload`.
namespace TechnicalDatabases {

const std::vector<CylinderRecord>& Cylinders();
const std::vector<IgnitionRecord>& Ignitions();
void Reload(); // the next access reads the files again
const CylinderRecord* Cylinder(std::string_view sheetId);
std::vector<const CylinderRecord*> CylinderVariants(std::string_view partId);
const IgnitionRecord* IgnitionForPart(std::string_view partId);

/// What is wrong with the sheets, by themselves and against the catalogue: Italian lines for whoever keeps the data.
std::vector<std::string> Validate();

} // namespace TechnicalDatabases

} // namespace Torvella
