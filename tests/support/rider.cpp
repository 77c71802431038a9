/*
 * Rides a race by a loop of deciding and pressing: each frame the rider reads the race's state,
 * derives the controls he wants and queues them, and the oldest entry is pressed once it is older
 * than his reaction time. Gear changes run over several frames and overrule clutch and throttle
 * while they last. The same wishes are then fed as keys, pad controls or fingers, depending on the
 * hand chosen at construction.
 */
#include "support/rider.h"

#include "engine/core/scenes.h"
#include "engine/input/devices.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;
using State = StreetRaceManager::State;

const StreetRaceManager& Rider::Race() { return *Scenes::First<StreetRaceManager>(); }

bool Rider::RideTo(float metres, double atMostSeconds) {
	const auto there = [&] { return Race().Player()->dyn->positionM >= metres; };
	// Time is counted in game frames, not by the clock, so the limit doesn't depend on how fast
	// the machine is.
	for (double passed = 0; passed < atMostSeconds && !there(); passed += game.FrameSeconds()) Frame();
	LetGo();
	return there();
}

bool Rider::RideToTheEnd(double atMostSeconds) {
	const auto over = [] { return Race().state == State::Finished; };
	for (double passed = 0; passed < atMostSeconds && !over(); passed += game.FrameSeconds()) Frame();
	LetGo();
	return over();
}

void Rider::Frame() {
	decided.push_back(Decide());
	// The queue's length is the delay. With 0.1 s frames and a reaction of 0.25 s, pressing starts
	// at the third entry, two frames after it was decided; with no reaction time it happens in the
	// same frame.
	if (float(decided.size()) * game.FrameSeconds() > reactionS) {
		Press(decided.front());
		decided.pop_front();
	}
	game.Frames(1);
}

void Rider::LetGo() {
	// Decisions still waiting would otherwise be pressed by a later call to Frame, long after they
	// applied.
	decided.clear();
	Press({});
	game.Frames(1);
}

// What he wants

/// At which the engine would turn in this gear without slip.
static float RoadRpm(const AllodolaRoadController& rider) {
	// Wheel speed in radians per second, times the gearing, turned into revolutions per minute: 10
	// m/s on a 0.25 m wheel is 40 rad/s, and at a ratio of 10 about 3820 rpm.
	const VehicleDynamicsController& dynamics = *rider.dyn;
	return dynamics.speedMs / dynamics.v->wheelRadiusM * rider.OverallRatio(dynamics.gear) * 60 / (2 * Pi);
}

Rider::Hands Rider::Decide() {
	const StreetRaceManager& race = Race();
	const AllodolaRoadController& rider = *race.Player();
	const VehicleDynamicsController& dynamics = *rider.dyn;
	const TrackPath& track = *race.course.track;
	Hands hands;
	if (race.state == State::Countdown) { // clutch pulled, first gear in
		hands.clutch = true;
		hands.gearUp = dynamics.gear == 0 && race.elapsed == 0;
		return hands;
	}
	if (rider.ride.crashed) return hands;
	if (rider.finished) {
		hands.brake = true;
		return hands;
	}

	if (!dynamics.engineOn) { // it has stalled
		// Alternates from frame to frame, so that the starter gets repeated presses and not one
		// long hold.
		kicks = !kicks;
		hands.clutch = true;
		hands.kick = kicks;
		return hands;
	}

	// He brakes before a bend as he has learnt to, and lets go of the throttle a little earlier.
	constexpr float SeesM = 120, Margin = 1.2f, BrakesMs2 = 5;
	const float allowed = track.AllowedSpeed(dynamics.positionM, SeesM, dynamics.v->tractionMu, Margin, BrakesMs2);
	// Between the two limits he coasts, which keeps him from flickering between throttle and
	// brake: with 20 m/s allowed he brakes above 20.6 and opens the throttle below 19.4.
	hands.brake = dynamics.speedMs > 1.03f * allowed;
	hands.throttle = dynamics.speedMs < 0.97f * allowed;

	// With the clutch engaged, an engine well above road speed means slip. At 4000 rpm by the
	// road, the throttle closes above 5800.
	const bool wheelSpins = dynamics.input.clutch < 0.1f && dynamics.rpm > 1.25f * RoadRpm(rider) + 800;
	if (wheelSpins) hands.throttle = false;

	// Where he would be in a moment, from the middle of his lane.
	const float drift = rider.ride.lateralM + rider.ride.headingRad * dynamics.speedMs * 0.6f;
	constexpr float Notices = 0.35f; // m
	hands.steer = drift > Notices ? -1.0f : drift < -Notices ? 1.0f : 0.0f;
	// After the throttle has been decided, because a gear change must be able to close it again.
	Shift(hands);
	// Pulls the clutch at a crawl, so that low revs don't stall the engine.
	if (dynamics.speedMs < 2 && dynamics.rpm < 0.5f * rider.build->peakRpm) hands.clutch = true;
	return hands;
}

/// Clutch, gear, clutch, by the rev counter.
void Rider::Shift(Hands& hands) {
	const AllodolaRoadController& rider = *Race().Player();
	const VehicleDynamicsController& dynamics = *rider.dyn;
	if (shifting == 0) {
		const float peak = rider.build->peakRpm, red = rider.build->redlineRpm;
		const float atThisSpeed = RoadRpm(rider);
		// The lower of both figures counts, so a spinning wheel or slipping clutch doesn't cause
		// an upshift. With the peak at 6000 and the red line at 8000 he shifts above 6800, and
		// down below 3300.
		if (dynamics.gear < rider.GearCount() && std::min(dynamics.rpm, atThisSpeed) > peak + 0.4f * (red - peak))
			shifting = 1;
		else if (dynamics.gear > 1 && atThisSpeed < 0.55f * peak)
			shifting = -1;
		shiftS = 0;
		if (shifting == 0) return;
	}
	constexpr float PullsLeverS = 0.1f, LetsGoS = 0.3f, FeelsItS = 0.2f;
	// True in just the one frame in which the time crosses the limit, so one change gives one
	// press of the lever.
	const bool pressesNow = shiftS < PullsLeverS && shiftS + game.FrameSeconds() >= PullsLeverS;
	if (shiftS < LetsGoS) {
		hands.clutch = true;
		hands.throttle = false;
	}
	hands.gearUp = pressesNow && shifting > 0;
	hands.gearDown = pressesNow && shifting < 0;
	shiftS += game.FrameSeconds();
	// His reaction is part of the wait: until the delayed presses have worked, the gauges still
	// show the old gear and would set off a second change. With 0.2 s of reaction it lasts 0.7 s.
	if (shiftS > LetsGoS + reactionS + FeelsItS) shifting = 0; // only now he hears the new gear
}

// What he presses

void Rider::Press(const Hands& now) {
	switch (hand) {
	case Hand::Mouse:
		return PressKeys(now);
	case Hand::Pad:
		return PressPad(now);
	case Hand::Touch:
		return PressScreen(now);
	}
}

void Rider::PressKeys(const Hands& now) {
	const std::pair<const char*, bool> keys[] = {{"a", now.steer < 0}, {"d", now.steer > 0}, {"w", now.throttle},
												 {"s", now.brake},     {"space", now.brake}, {"leftShift", now.clutch},
												 {"e", now.gearUp},    {"q", now.gearDown},  {"k", now.kick}};
	for (const auto& [key, down] : keys)
		if (Input::Keyboard().Find(key)->Held() != down) Input::Feed::Key(key, down);
}

void Rider::PressPad(const Hands& now) {
	const std::pair<const char*, float> controls[] = {
		{"leftStick/x", now.steer},   {"rightTrigger", now.throttle}, {"leftTrigger", now.brake},
		{"leftShoulder", now.clutch}, {"rightShoulder", now.gearUp},  {"buttonEast", now.gearDown},
		{"start", now.kick}};
	for (const auto& [control, value] : controls) Input::Feed::Set(Driver::ThePad(), control, value);
}

void Rider::PressScreen(const Hands& now) {
	// The stick stands where the finger came down; pushed fully it is past its ring.
	Finger(1, "Sterzo", now.steer != 0, Vec2(200 * now.steer, 0));
	Finger(2, "Gas", now.throttle);
	Finger(3, "Freno", now.brake);
	Finger(4, "Frizione", now.clutch);
	Finger(5, "MarciaSu", now.gearUp);
	Finger(6, "MarciaGiu", now.gearDown);
	Finger(7, "Avviamento", now.kick);
}

void Rider::Finger(int id, std::string_view control, bool down, Vec2 offset) {
	const auto touches = Input::Touches();
	const bool wasDown = std::ranges::count(touches, id, &Input::Touch::id);
	if (!down && !wasDown) return;
	const Node* node = Node::FindActive(control);
	if (!node) return;
	const Vec2 place = node->Get<UiTransform>()->OnScreen().Centre();
	// A finger lands in the middle of the control and is moved by the offset only from the next
	// frame on, so a stick that centres on the landing point sees a real push.
	Input::Feed::Touch(id, wasDown ? place + offset : place, down);
}

} // namespace Torvella::Tests
