#pragma once

#include "data/catalogue/catalogue_records.h"
#include "simulation/units.h"

namespace Torvella {

/// The scooter while its front wheel is in the air: it pitches about the rear tyre's contact, is balanced, lands or
/// flips over. This one knows only the acceleration. Angles in radians, pitch up is positive.
class WheeliePhysicsSolver {
public:
	static constexpr float BalanceMinDeg = 70, BalanceMaxDeg = 78, FlipDeg = 82;
	static constexpr float G = Gravity;

	virtual ~WheeliePhysicsSolver() = default;
	void Configure(const VehicleData& vehicle, float ballastKg, float riderKg); // and resets
	void Reset();
	void Begin(); // not after a crash
	bool ShouldLift(float netAccel, float pull01) const;
	void Step(float dt, float netAccel, float pull01, float speedMs);

	virtual bool InBalanceWindow() const;
	float ThetaDeg() const { return thetaRad * Engine::RadToDeg; }
	float LiftoffAccel() const { return a * G / h; } // m/s² that lifts the wheel by itself
	float Score() const;

	float thetaRad = 0, thetaDot = 0; // pitch and its rate
	bool active = false;
	bool crashed = false;    // flipped over; until reset no wheelie begins
	bool landedHard = false; // the last time
	float mass = 0;          // with rider and ballast, kg
	float a = 0, h = 0;      // centre of gravity: ahead of the rear axle, above the road, m
	float ip = 0;            // pitch inertia about the rear contact, kg·m²
	float pullMaxNm = 0;     // by the rider on the bars
	float dampingRate = 1.5f;
	// Since the last reset.
	float balanceTimeS = 0, wheelieTimeS = 0, wheelieDistanceM = 0, maxAngleDeg = 0;

protected:
	void Turn(float dt, float torqueNm, float speedMs); // integrates, and keeps the counters
	void EndStep(float flipDeg);                        // landed, or flipped over?
};

/// Balances all torques about the rear contact: traction, weight with the rider's body, grade, air, rear brake and the
/// engine's own reaction. A wheelie bar can hold it.
class ScientificWheelieDynamics final : public WheeliePhysicsSolver {
public:
	static constexpr float WheelieBarDeg = 34; // where a fitted bar holds
	static constexpr float FlipDegSci = 72;
	static constexpr float RiderShiftM = 0.07f, RiderShiftBackM = 0.05f;
	static constexpr float BalanceHalfWindowDeg = 2;

	/// What acts on the scooter in one step.
	struct Forces {
		float rearTyreN = 0;
		float pull = 0, lean = 0; // rider: 0..1 pulling the bars, -1..1 body forward
		float gradeRad = 0, dragN = 0, rearBrakeNm = 0;
		float engineAccel = 0, engineInertia = 0; // rad/s², kg·m²
	};
	bool ShouldLiftSci(const Forces& forces) const;
	void StepSci(float dt, const Forces& forces, float speedMs);

	bool InBalanceWindow() const override;
	float BalanceDeg() const;
	Vec3 BalanceRangeDeg() const;                            // rider back, upright, forward
	float Hr() const { return std::max(h - wheelR, 0.05f); } // centre of gravity above the rear axle, m
	float BEff(float lean, float pull01) const;              // centre of gravity ahead of the rear axle, m

	float barLimitDeg = 0; // 0 = no bar
	bool onBar = false;
	float mTrazione = 0, mPeso = 0, mAero = 0, mFreno = 0, mVolano = 0; // torques of the last step, Nm
	float bEff = 0, slopeRad = 0;                                       // of the last step
	float wheelR = 0.2f;
};

} // namespace Torvella
