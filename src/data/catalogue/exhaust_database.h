#pragma once

#include <string>
#include <vector>

#include "data/catalogue/catalogue_records.h"

/// The exhausts' data sheets: fit, ideal displacement, power curve and where each figure comes from. While the
/// catalogue loads, its exhausts take resonance and displacement range from here. -1 in a number means "not given".
namespace Torvella {

struct ExhaustSourceInfo {
	std::string id, type;
	RECORD_FIELDS(id, type)
};

struct ExhaustMaterials {
	std::string body, silencer;
	RECORD_FIELDS(body, silencer)
};

struct ExhaustDims {
	float weight_kg = -1, flange_mm = -1;
	std::string stud_spacing_mm;
	RECORD_FIELDS(weight_kg, flange_mm, stud_spacing_mm)
};

/// How well an exhaust suits a cylinder: "PERFECT", "GOOD", "POSSIBLE", "UNKNOWN" or "INCOMPATIBLE".
struct ExhaustCylinderLink {
	std::string cylinder_id, level, confidence, source, physical_compatibility, application_compatibility;
	bool simulated_match = false;
	RECORD_FIELDS(cylinder_id, level, confidence, source, physical_compatibility, application_compatibility,
				  simulated_match)
};

struct ExhaustCurvePoint {
	float rpm = 0, power_cv = 0, torque_nm = 0;
	std::string data_origin, confidence, source_id;
	RECORD_FIELDS(rpm, power_cv, torque_nm, data_origin, confidence, source_id)
};

struct ExhaustPerformance {
	float rpm_power_peak = -1, rpm_torque_peak = -1, max_power_cv = -1, max_torque_nm = -1;
	float usable_rpm_start = -1, usable_rpm_end = -1;
	std::vector<float> power_band_rpm;
	std::string throttle_response, exhaust_character, origin, usable_start_origin, usable_end_origin;
	RECORD_FIELDS(rpm_power_peak, rpm_torque_peak, max_power_cv, max_torque_nm, usable_rpm_start, usable_rpm_end,
				  power_band_rpm, throttle_response, exhaust_character, origin, usable_start_origin, usable_end_origin)
};

struct ExhaustNoise {
	float noise_level_db = -1;
	std::string noise_origin, noise_level;
	RECORD_FIELDS(noise_level_db, noise_origin, noise_level)
};

struct ExhaustQuality {
	std::string manufacturer_source, technical_catalog_source, retailer_source, dyno_test_source;
	std::string source_date, confidence_level;
	std::vector<std::string> source_urls, verified_fields, declared_fields, estimated_fields, missing_fields;
	RECORD_FIELDS(manufacturer_source, technical_catalog_source, retailer_source, dyno_test_source, source_date,
				  confidence_level, source_urls, verified_fields, declared_fields, estimated_fields, missing_fields)
};

struct ExhaustSheet : SharedRecord {
	std::string id;
	std::string part_id; // of the catalogue; may be empty
	std::string brand, model, product_code, product_version;
	std::string category, exhaust_type, mounting_position, intended_use;
	std::string frame_group;
	bool in_shop = false;
	ExhaustMaterials materials;
	ExhaustDims dims;
	std::vector<std::string> frame_compat, frame_limits;
	std::string frame_compat_origin;
	bool luggage_compartment = false;
	int ideal_displacement_cc = 0, ideal_displacement_min_cc = 0, ideal_displacement_max_cc = 0;
	int compatible_displacement_min_cc = 0, compatible_displacement_max_cc = 0;
	std::string ideal_displacement_origin;
	std::string compatibility_level, compatibility_confidence, compatibility_source, compatibility_notes;
	std::vector<std::string> ideal_cylinder_ids;
	std::vector<ExhaustCylinderLink> compatible_cylinders;
	std::vector<ExhaustCurvePoint> curve; // rising rpm
	std::string curve_origin;             // see IsSimulated
	std::string curve_confidence, curve_source;
	std::string sim_label; // what a simulated curve must say of itself
	std::string simulation_note;
	ExhaustPerformance performance;
	ExhaustNoise noise;
	int price = 0; // euros
	ExhaustQuality data_quality;

	RECORD_FIELDS(id, part_id, brand, model, product_code, product_version, category, exhaust_type, mounting_position,
				  intended_use, frame_group, in_shop, materials, dims, frame_compat, frame_limits, frame_compat_origin,
				  luggage_compartment, ideal_displacement_cc, ideal_displacement_min_cc, ideal_displacement_max_cc,
				  compatible_displacement_min_cc, compatible_displacement_max_cc, ideal_displacement_origin,
				  compatibility_level, compatibility_confidence, compatibility_source, compatibility_notes,
				  ideal_cylinder_ids, compatible_cylinders, curve, curve_origin, curve_confidence, curve_source,
				  sim_label, simulation_note, performance, noise, price, data_quality)

	bool IsSimulated() const { return curve_origin == "SIMULATED_ESTIMATE"; }
	float PowerAt(float rpm) const;  // CV off the curve; -1 outside it
	float TorqueAt(float rpm) const; // Nm off the curve; -1 outside it
	const ExhaustCylinderLink* LinkFor(std::string_view cylinderId) const;
};
using ExhaustSheetPtr = std::shared_ptr<ExhaustSheet>;

struct ExhaustDynoTest {
	std::string id, exhaust_id, cylinder_id, engine_configuration, test_source, test_date, measurement_confidence,
		notes;
	float displacement_cc = -1, rpm = -1, power_cv = -1, torque_nm = -1;
	RECORD_FIELDS(id, exhaust_id, cylinder_id, engine_configuration, test_source, test_date, measurement_confidence,
				  notes, displacement_cc, rpm, power_cv, torque_nm)
};

struct ExhaustFile : SharedRecord {
	int version = 0;
	std::string note;
	std::vector<ExhaustSourceInfo> sources;
	std::vector<ExhaustSheetPtr> exhausts;
	std::vector<ExhaustDynoTest> dyno_tests;
	RECORD_FIELDS(version, note, sources, exhausts, dyno_tests)
};

namespace ExhaustDatabase {

/// Writes the sheets' figures into the exhausts among the parts.
void ApplyToParts(const std::vector<std::shared_ptr<PartData>>& parts);

void EnsureLoaded(); // once a run
void Reload();
const std::vector<ExhaustSheetPtr>& All();
const std::vector<ExhaustDynoTest>& DynoTests();
ExhaustSheetPtr Get(std::string_view sheetId);
ExhaustSheetPtr ForPart(std::string_view partId);

struct Match {
	ExhaustSheetPtr sheet;
	const ExhaustCylinderLink* link; // lives as long as the sheet
};
int Rank(std::string_view level);                                                 // 4 = "PERFECT" … 0
std::vector<Match> ForCylinder(std::string_view cylinderId, bool includeUnknown); // the best first

/// What is wrong with the sheets, by themselves and against the catalogue: Italian lines for whoever keeps the data.
std::vector<std::string> Validate();
bool IsKnownPart(std::string_view id);

} // namespace ExhaustDatabase

} // namespace Torvella
