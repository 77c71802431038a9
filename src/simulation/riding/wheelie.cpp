#include "simulation/riding/wheelie.h"

namespace Torvella {

static constexpr float HardLanding = 1.2f; // rad/s

void WheeliePhysicsSolver::Configure(const VehicleData& v, float ballastKg, float riderKg) {
	// The ballast sits ahead of the front axle.
	const float ridden = v.weightKg + riderKg;
	mass = ridden + ballastKg;
	a = (ridden * v.cgRearDistM + ballastKg * (v.wheelbaseM + 0.15f)) / mass;
	h = (ridden * v.cgHeightM + ballastKg * (v.cgHeightM + 0.05f)) / mass;
	// I = m · r² about the contact, and a tenth for the masses' own spread, kg·m².
	ip = 1.1f * mass * (a * a + h * h);
	pullMaxNm = v.riderPullNm;
	Reset();
}

void WheeliePhysicsSolver::Reset() {
	active = crashed = landedHard = false;
	thetaRad = thetaDot = wheelieDistanceM = maxAngleDeg = balanceTimeS = wheelieTimeS = 0;
}

void WheeliePhysicsSolver::Begin() {
	if (active || crashed) return;
	active = true;
	thetaRad = 0.01f;
	thetaDot = 0.05f;
}

bool WheeliePhysicsSolver::ShouldLift(float netAccel, float pull01) const {
	if (active || crashed || pullMaxNm <= 0) return false;
	// It lifts once pull + m · a · h beats m · g · a_cg, Nm.
	return std::clamp(pull01, 0.0f, 1.0f) * pullMaxNm + mass * netAccel * h - mass * G * a > 0;
}

void WheeliePhysicsSolver::Step(float dt, float netAccel, float pull01, float speedMs) {
	if (!active) return;
	const float s = std::sin(thetaRad), c = std::cos(thetaRad);
	Turn(dt,
		 std::clamp(pull01, 0.0f, 1.0f) * pullMaxNm + mass * netAccel * (a * s + h * c) - mass * G * (a * c - h * s),
		 speedMs);
	EndStep(FlipDeg);
}

void WheeliePhysicsSolver::Turn(float dt, float torqueNm, float speedMs) {
	// I · θ̈ = torque − damping · I · θ̇, Nm.
	thetaDot += (torqueNm - dampingRate * ip * thetaDot) / ip * dt;
	thetaRad += thetaDot * dt;
	wheelieTimeS += dt;
	wheelieDistanceM += std::max(speedMs, 0.0f) * dt;
	if (InBalanceWindow()) balanceTimeS += dt;
	maxAngleDeg = std::max(maxAngleDeg, ThetaDeg());
}

void WheeliePhysicsSolver::EndStep(float flipDeg) {
	if (ThetaDeg() >= flipDeg) {
		active = false;
		crashed = true;
	} else if (thetaRad <= 0) {
		landedHard = thetaDot < -HardLanding;
		thetaRad = thetaDot = 0;
		active = false;
	}
}

bool WheeliePhysicsSolver::InBalanceWindow() const {
	return active && ThetaDeg() >= BalanceMinDeg && ThetaDeg() <= BalanceMaxDeg;
}

float WheeliePhysicsSolver::Score() const {
	if (crashed) return 0;
	return 100 * balanceTimeS + 0.5f * wheelieDistanceM + 2 * std::max(0.0f, maxAngleDeg - 30);
}

// Torque balance

float ScientificWheelieDynamics::BEff(float lean, float pull01) const {
	const float forward = std::clamp(lean - std::clamp(pull01, 0.0f, 1.0f), -1.0f, 1.0f);
	return std::max(0.05f, a + forward * (forward >= 0 ? RiderShiftM : RiderShiftBackM));
}

float ScientificWheelieDynamics::BalanceDeg() const {
	// In balance the centre of gravity stands above the contact: tan θ = ahead / above.
	return (std::atan2(bEff > 0 ? bEff : a, Hr()) - slopeRad) * Engine::RadToDeg;
}

Vec3 ScientificWheelieDynamics::BalanceRangeDeg() const {
	const auto angle = [this](float ahead) { return std::atan2(ahead, Hr()) * Engine::RadToDeg; };
	return {angle(a - RiderShiftBackM), angle(a), angle(a + RiderShiftM)};
}

bool ScientificWheelieDynamics::InBalanceWindow() const {
	return active && std::abs(ThetaDeg() - BalanceDeg()) <= BalanceHalfWindowDeg;
}

bool ScientificWheelieDynamics::ShouldLiftSci(const Forces& f) const {
	if (active || crashed) return false;
	const float weightNm = mass * G * (BEff(f.lean, f.pull) * std::cos(f.gradeRad) - h * std::sin(f.gradeRad));
	return h * f.rearTyreN - weightNm - h * f.dragN - f.rearBrakeNm > 0;
}

void ScientificWheelieDynamics::StepSci(float dt, const Forces& f, float speedMs) {
	if (!active) return;
	bEff = BEff(f.lean, f.pull);
	slopeRad = f.gradeRad;
	// Torques about the contact, Nm: traction lifts; weight, air, rear brake and the spinning-up flywheel (I · α) hold
	// down.
	const float lever = wheelR + bEff * std::sin(thetaRad) + Hr() * std::cos(thetaRad); // of forces along the road
	const float tilt = thetaRad + f.gradeRad;
	mTrazione = lever * f.rearTyreN;
	mPeso = mass * G * (bEff * std::cos(tilt) - Hr() * std::sin(tilt) - wheelR * std::sin(f.gradeRad));
	mAero = lever * f.dragN;
	mFreno = std::max(f.rearBrakeNm, 0.0f);
	mVolano = std::max(f.engineAccel, 0.0f) * f.engineInertia;
	Turn(dt, mTrazione - mPeso - mAero - mFreno - mVolano, speedMs);

	onBar = barLimitDeg > 0 && ThetaDeg() >= barLimitDeg;
	if (onBar) {
		thetaRad = barLimitDeg * Engine::DegToRad;
		thetaDot = std::min(thetaDot, 0.0f);
	}
	EndStep(FlipDegSci);
}

} // namespace Torvella
