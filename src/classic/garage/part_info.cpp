/*
 * Builds the Italian description of a part, either from its own note with the missing measurements
 * added or, when it names no system, from the figures that count for its category.
 */
#include "classic/garage/part_info.h"

#include "engine/core/format.h"

namespace Torvella {

using Engine::Number;

/// A part that stands on one of the shop's shelves is described by its note.
static std::string Noted(const PartData& part) {
	// A note "Alluminio" with 70 cc, bore 47 and stroke 40 becomes "Alluminio  |  70 cc  Ø 47x40
	// mm". Measurements are left out when the note already speaks of mm.
	std::string text = part.note;
	if (part.displacement > 0) text += (text.empty() ? "" : "  |  ") + Number(part.displacement, "0") + " cc";
	if (text.find(" mm") == std::string::npos) {
		if (part.bore > 0 && part.stroke > 0)
			text += "  Ø " + Number(part.bore, "0") + "x" + Number(part.stroke, "0") + " mm";
		else if (part.stroke > 0)
			text += "  corsa " + Number(part.stroke, "0") + " mm";
	}
	// The brackets around the second half are needed: without them two plain character arrays
	// would be added, which does not compile.
	if (!part.missing.empty()) text += (text.empty() ? "" : "\n") + ("Da confermare: " + part.missing);
	return text;
}

std::string PartInfo(const PartData& part) {
	if (!part.system.empty()) return Noted(part);
	switch (part.Category()) {
	case PartCategory::Cylinder:
		return Number(part.displacement, "0") + "cc  " + Number(part.baseCV, "0.#") + "-" + Number(part.maxCV, "0.#") +
			   " CV  picco " + Number(part.peakRpm, "0") + "  limite " + Number(part.redlineRpm, "0") +
			   (part.requiresBoring ? "  [richiede barenatura]" : "");
	case PartCategory::Carburetor:
		return "venturi " + Number(part.venturiMm, "0") + " mm";
	case PartCategory::Exhaust:
		return "risonanza " + Number(part.resonanceRpm, "0") + " giri, cilindrata ideale " +
			   Number(part.idealDispMin, "0") + "-" + Number(part.idealDispMax, "0") + "cc" +
			   (part.popAndBang ? "  Pop&Bang" : "");
	case PartCategory::Ignition:
		// The radius is kept in metres and shown in centimetres: 0.045 reads 4.5.
		return "volano " + Number(part.flywheelMassKg, "0.00") + " kg r " + Number(part.flywheelRadiusM * 100, "0.0") +
			   " cm  curva programmabile";
	case PartCategory::Gasket:
		return "spessore " + Number(part.thicknessMm, "0.0") + " mm";
	case PartCategory::Clutch:
		return "capacita' " + Number(part.capacityNm, "0") + " Nm";
	case PartCategory::Ballast:
		return Number(part.weightKg, "0") + " kg sull'anteriore";
	default:
		return "attrezzo";
	}
}

} // namespace Torvella
