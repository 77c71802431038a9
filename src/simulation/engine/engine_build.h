#pragma once

#include "data/career/career.h"
#include "data/catalogue/car_engine.h"

/// An owned vehicle's engine, worked out from its installed parts. A build is a snapshot: after any change of the
/// vehicle a new one is made. It keeps the records it was made from alive.
namespace Torvella {

struct EngineBuild {
	VehiclePtr vehicle; // the catalogue's, or a changed copy of this build's own
	OwnedVehiclePtr owned;
	PartPtr engine; // the cylinder
	PartPtr carb, exhaust, ignitionPart, gasket, clutch;
	ItemPtr engineItem;
	float ballastKg = 0;
	bool twoStroke = true, turbo = false, popAndBang = false, programmable = false;
	float displacement = 0; // cc
	float peakRpm = 0, redlineRpm = 0, idleRpm = 0;
	float baseCV = 0, workedBonusCV = 0, nominalCV = 0; // nominal = base + bonus
	float venturiMm = 0, optimalVenturiMm = 0;
	float squishMm = 0;
	float squishFactor = 1, exhaustMatch = 1, carbFlow = 1, wearFactor = 1;
	float staticFactor = 1; // all of them together
	float exhaustGain = 1;
	bool squishCollision = false; // the piston touches the head
	float flywheelInertia = 0;    // kg·m², all that turns with the crank
	float clutchCapacityNm = 0;
	float totalMassKg = 0; // without the rider
	std::string intakeKind;
	float intakeJetPoints = 0;
	float jetBaseNeed = 0; // main jet without the intake's points
	float airDensityRatio = 1;

	// Cars only.
	std::shared_ptr<EngineConfig> physics;
	MechanicalLimits limits;
	static constexpr float CurveStep = 50; // rpm
	std::vector<float> curveRpm, curveCv, curveAfr;
	float maxBoostBar = 0, maxKnock = 0;
	bool fuelLimited = false;

	/// Red lines beyond this are mistakes in the data, and are cut to it.
	static constexpr float HighestRpm = 30000;

	/// Null when the catalogue doesn't know the vehicle.
	static std::shared_ptr<EngineBuild> Resolve(const OwnedVehiclePtr& owned, const SaveData& career);
	bool HasPhysicsCurve() const { return curveRpm.size() > 1; }
	float PhysicsCV(float rpm) const;
	float PhysicsAfr(float rpm) const;
	float Afr() const;
	float Advance(float rpm) const;    // degrees, as set
	float MbtAdvance(float rpm) const; // degrees, for best torque
	static float ExhaustGainFor(const PartData* exhaust, float displacementCc);
};
using BuildPtr = std::shared_ptr<EngineBuild>;

} // namespace Torvella
