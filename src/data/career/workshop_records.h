#pragma once

#include <string>
#include <vector>

#include "data/engine_words.h"

/// Small records that the career and the workshop state store: diagnoses, wear of the chassis, dismantling, assembly
/// faults, paint, the spark plug's history. They stand here because both files hold them; their rules live in the
/// folders above.
namespace Torvella {

enum class FaultType {
	None,
	PistonReversed,
	SeegerLateral,
	RingGapsMisaligned,
	FlywheelSealReversed,
	ClutchSealReversed,
	HeadNutsUnderTorque,
	FlywheelNutUnderTorque,
	CaseBoltsUnderTorque,
	StrippedThread,
	DryClutchDiscs,
	LeanMixture,
	RichMixture,
	SquishTooLow,
	SquishTooHigh,
	AdvanceTooHigh,
	AdvanceTooLow,
	WeakClutch,
	Overheat,
	Seizure,
	PistonHole,
	KeySheared,
	ShiftWithoutClutch,
	ChassisFlex,
	ChassisCrack,
	ChassisBroken,
	SpeedWobble,
	OilMixTooLean,
	OilMixTooRich,
	DirtyIntakeWear
};
enum class DiagnosisSeverity { Info, Warning, Critical };

struct DiagnosisReport : SharedRecord {
	FaultType fault = FaultType::None;
	DiagnosisSeverity severity = DiagnosisSeverity::Info;
	std::string title, symptom, cause, solution, mechanicalWhy; // Italian
	float rpm = 0, chtC = 0, afr = 0;                           // of the engine when it was raised
	bool fatal = false;                                         // the engine stops, or the ride ends
	std::string whenUtc;
	RECORD_FIELDS(fault, severity, title, symptom, cause, solution, mechanicalWhy, rpm, chtC, afr, fatal, whenUtc)
};
using DiagnosisPtr = std::shared_ptr<DiagnosisReport>;

struct ChassisState {
	float stress = 0; // fatigue of the frame, 0..1
	bool cracked = false, bent = false;
	float misalignMm = 0; // steering head to engine mount; may be negative on the jig
	bool welded = false, barWelded = false;
	bool needsPaint = false, sanded = false, primed = false; // refinishing after a weld
	int damperClicks = 8;                                    // 0..16
	bool powerWarned = false;
	RECORD_FIELDS(stress, cracked, bent, misalignMm, welded, barWelded, needsPaint, sanded, primed, damperClicks,
				  powerWarned)
};

/// What of a vehicle is taken apart, by the names of its model.
struct DisassemblyState {
	std::vector<std::string> removedParts, removedFasteners, looseFasteners, strippedFasteners;
	RECORD_FIELDS(removedParts, removedFasteners, looseFasteners, strippedFasteners)
};

/// What went wrong while mounting, and what was measured; -1 = not measured.
struct AssemblyFaults {
	bool pistonArrowToExhaust = true, seegerOpeningVertical = true, ringsOnPins = true;
	bool flywheelSealLipOk = true, clutchSealLipOk = true, clutchDiscsOiled = true;
	float headNutsNm = -1, flywheelNutNm = -1, caseBoltsNm = -1;
	bool strippedThread = false;
	float measuredSquishMm = -1;
	float ignitionAdvanceDeg = -1; // set by the player
	int jetSize = 0;               // set by the player; 0 = as the build needs
	float axialPlayMm = -1;
	RECORD_FIELDS(pistonArrowToExhaust, seegerOpeningVertical, ringsOnPins, flywheelSealLipOk, clutchSealLipOk,
				  clutchDiscsOiled, headNutsNm, flywheelNutNm, caseBoltsNm, strippedThread, measuredSquishMm,
				  ignitionAdvanceDeg, jetSize, axialPlayMm)
};

/// What the spark plug has been through.
struct SparkPlugHistory {
	float afrWeighted = 0;    // air-fuel ratio × s under load
	float loadTime = 0;       // s under load
	float detonationTime = 0; // s
	float oilTime = 0;        // s with oil leaking in
	float runTime = 0;        // s
	float oilRichTime = 0;    // s on more than 4.5 % oil
	RECORD_FIELDS(afrWeighted, loadTime, detonationTime, oilTime, runTime, oilRichTime)

	float AvgAfr() const { return loadTime > 0.01f ? afrWeighted / loadTime : 0; } // 0 = never under load
	void Clear() { *this = {}; }                                                   // a new plug
};

struct PaintState : SharedRecord {
	std::string colorName = "Originale"; // or empty: the model's own paint
	Colour main{0.62f, 0.68f, 0.78f};
	Colour second{1, 1, 1};
	std::string finish = "Lucido";
	bool bicolor = false;
	int raceNumber = 0; // 0 = none
	std::string rimColor;
	RECORD_FIELDS(colorName, main, second, finish, bicolor, raceNumber, rimColor)
};

} // namespace Torvella
