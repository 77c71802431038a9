#pragma once

#include "data/catalogue/car_engine.h"

/// A car engine at full throttle: one operating point from its configuration and a speed. A mean-value model: air
/// first, then fuel, spark and friction. Nothing is kept between calls.
namespace Torvella {

struct EngineState {
	double rpm = 0;
	double boostBar = 0; // manifold above ambient; 0 without a turbocharger
	double manifoldPressurePa = 0, manifoldTempK = 0;
	double volumetricEff = 0;
	double airFlowKgS = 0, fuelFlowKgS = 0, fuelAvailableKgS = 0;
	double afr = 0, lambda = 0;
	double injectorDuty = 0, compressorEff = 0; // 0..1
	bool fuelLimited = false, compressorChoked = false, boostCut = false;
	double imepPa = 0, fmepPa = 0, pmepPa = 0, bmepPa = 0; // mean pressures: indicated, friction, pumping, brake
	double torqueNm = 0, powerW = 0;                       // negative when the engine would have to be driven
	double advanceDeg = 0, mbtDeg = 0;                     // ignition: as it is, and for best torque
	double knockIndex = 0, knockRetardDeg = 0;             // from 1 on it knocks
	double exhaustPressurePa = 0;

	double PowerCV() const { return powerW / 735.49875; }
};

namespace EnginePhysics {

/// An engine without displacement, or at a standstill, gives nothing.
EngineState EvaluateWot(const EngineConfig& c, double rpm);

// The formulas behind it.
double BaseVolumetric(const EngineSpec& e, double rpm);
double MbtAdvance(const EngineSpec& e, double rpm, double boostBar); // degrees
double MixtureFactor(double phi);                                    // of the equivalence ratio, 1 / lambda
double SparkFactor(double advance, double mbt);
double OttoEfficiency(double cr);
double Fmep(const EngineSpec& e, double rpm); // Pa
/// How long the charge takes to cross the hot part of the stroke, over how long it takes to ignite by itself.
double KnockIndex(const EngineSpec& e, double pManPa, double tManK, double rpm, double advance, double mbt,
				  double lambda);
bool HasTurbo(const ForcedInductionSpec& fi);

} // namespace EnginePhysics

namespace Phys {
double RpmToRad(double rpm); // rad/s
/// The smaller of two flows with a rounded corner where they are alike; a larger `n` makes it sharper.
double SoftMin(double a, double b, double n);
} // namespace Phys

} // namespace Torvella
