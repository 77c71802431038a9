/*
 * Turns keys, pad and mouse into a camera pose around a focus point. A frame first reads input
 * into station, yaw, pitch and distance, then moves the focus to `Target`, gliding or at one jump
 * when `snap` is set, and `Place` sets the camera behind it. The distance asked for and the room
 * behind the focus are kept apart: `Place` uses the smaller, and `SetDistance` needs the room
 * found by the last `Place`.
 */
#include "workshop_scene/camera_rig.h"

#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "engine/ui/controls.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/pad.h"
#include "visuals/room/department/racing_department.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/station_view.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float DegreesPerPixel = 0.2f;
static constexpr float PadYawSpeed = 110, PadPitchSpeed = -70; // degrees/s
static constexpr float WheelNotch = 120;                       // units of the wheel in one notch
static constexpr float GlideTime = 0.35f;                      // s

void WorkshopCameraRig::OnCreate() {
	// The list then holds the engine's middle instead of the stand, so `Target` moves. The snap
	// makes the camera jump there, where it would otherwise glide.
	engineBuilt = Subscription(EngineBlockView::OnBuilt, [this](Node& stand, Node& middle) {
		for (Handle<Node>& anchor : stations)
			if (anchor == &stand) anchor = middle;
		snap = true;
	});
}

void WorkshopCameraRig::OnStart() {
	// Without this the first glide would begin at the world's origin.
	if (stations.size() > EngineStand && stations[EngineStand]) focus = stations[EngineStand]->Position();
}

std::string WorkshopCameraRig::StationName() const {
	if (station >= 0 && station < StationCount) return std::string(StationNames[size_t(station)]);
	return "Postazione " + std::to_string(station + 1);
}

// An index out of range or an empty place changes nothing, not even `focusOverride`.
void WorkshopCameraRig::Select(int index) {
	if (index < 0 || index >= int(stations.size()) || !stations[size_t(index)]) return;
	station = index;
	focusOverride = nullptr;
}

void WorkshopCameraRig::FocusStation(const Node* anchor) {
	if (!anchor) return;
	for (size_t i = 0; i < stations.size(); ++i)
		if (stations[i] == anchor) return Select(int(i));
}

void WorkshopCameraRig::CycleStation(int direction) {
	focusOverride = nullptr;
	const int count = int(stations.size());
	for (int i = 1; i <= count; ++i) {
		// The remainder of a negative number is negative, hence the second one: from station 0
		// with direction -1 and 7 stations, -1 % 7 is -1, and (-1 + 7) % 7 gives 6. Empty places
		// are passed over.
		const int next = ((station + direction * i) % count + count) % count;
		if (stations[size_t(next)]) return Select(next);
	}
}

void WorkshopCameraRig::ClampPitch() { pitch = std::clamp(pitch, minPitch, maxPitch); }
void WorkshopCameraRig::SetDistance(float metres) {
	// With distance 6 and room 3 the camera already stands at 3. A step to 5.4 would show nothing,
	// so it becomes 5.4 * 0.5 = 2.7 and the zoom is seen at once.
	if (metres < distance) metres *= std::min(room / distance, 1.f); // nearer than what is seen
	distance = std::clamp(metres, MinDistance, MaxDistance);
}

void WorkshopCameraRig::Orbit(Vec2 pixels) {
	yaw += pixels.x * DegreesPerPixel;
	pitch -= pixels.y * DegreesPerPixel;
	ClampPitch();
}

// The exponent makes equal movements equal ratios: 100 pixels apart take 2.6 m to about 1.74 m.
void WorkshopCameraRig::Zoom(float pixels) { SetDistance(distance * std::exp(-0.004f * pixels)); }

void WorkshopCameraRig::ReadKeys() {
	if (!stationKeys || Layer::Top()) return;
	// Counts down, so of two keys pressed in the same frame the higher number wins.
	for (int key = StationCount; key >= 1; --key)
		if (Input::KeyPressed(std::to_string(key))) return Select(key - 1);
}

void WorkshopCameraRig::ReadPad() {
	if (!Pad::Connected()) return;
	const float dt = Clock::FrameTime();
	if (padOrbitEnabled) {
		const Vec2 stick = Pad::RightStick();
		yaw += stick.x * PadYawSpeed * dt;
		pitch += stick.y * PadPitchSpeed * dt;
		ClampPitch();
	}
	// Scaled by the frame time, so the speed doesn't depend on the frame rate: one trigger held
	// fully for a second changes the distance by a factor of about 3.7, LT outwards and RT
	// inwards.
	SetDistance(distance * std::exp(dt * (Pad::LT() - Pad::RT()) * 1.3f));
	if (!stationKeys || SmartGamepadFocusManager::TopBarShoulders()) return;
	if (Pad::Pressed("LB")) CycleStation(-1);
	if (Pad::Pressed("RB")) CycleStation(1);
}

/// There the wheel scrolls.
static bool OverList() {
	const Node* under = Input::MouseScroll() == Vec2(0) ? nullptr : UiEvents::Hit(Input::MousePosition());
	return under && under->GetInParents<ScrollView>();
}

void WorkshopCameraRig::ReadMouse() {
	if (Input::Mouse().Find("rightButton")->Held()) Orbit(Input::MouseDelta());
	// Also without the button held, since others may have set `pitch` or its limits.
	ClampPitch();
	// One notch gives exp(-0.144), about 0.87 of the distance. Without scrolling the factor is 1
	// and only the limits apply.
	if (!OverList()) SetDistance(distance * std::exp(-0.0012f * WheelNotch * Input::MouseScroll().y));
}

void WorkshopCameraRig::OnFrame() {
	ReadKeys();
	ReadPad();
	ReadMouse();
	if (snap) return ApplyNow();
	focus = SmoothDamp(focus, Target(), focusVel, GlideTime, Clock::FrameTime());
	Place();
}

// The walls would otherwise stay open towards a camera that no longer moves.
void WorkshopCameraRig::OnDisable() { OpenWalls(false); }

void WorkshopCameraRig::ApplyNow() {
	focus = Target();
	focusVel = Vec3(0);
	snap = false;
	ClampPitch();
	// Asking for the present distance never counts as coming nearer, so this only applies the
	// limits.
	SetDistance(distance);
	Place();
}

// The glide only approaches its target, hence the tolerance. A snap still to come counts as
// movement.
bool WorkshopCameraRig::AtRest() const {
	constexpr float Near = 0.001f; // m
	return !snap && glm::distance(focus, Target()) < Near;
}

Vec3 WorkshopCameraRig::Target() const {
	if (focusOverride) return focusOverride->Position();
	if (station < 0 || station >= int(stations.size()) || !stations[size_t(station)]) return Vec3(0);
	const Node& anchor = *stations[size_t(station)];
	const StationView* view = anchor.Get<StationView>();
	return anchor.Position() + Up * (view ? view->workHeight : 0);
}

void WorkshopCameraRig::Place() {
	const Quat look = Euler(pitch, yaw, 0);
	const Vec3 away = -(look * Forward);
	room = RacingDepartmentDressing::RoomFrom(focus, away);
	// `distance` itself stays as it was, so the camera draws back again where there is more room.
	node().SetPose(focus + away * std::min(distance, room), look);
	// Comes after the pose, because `OpenWalls` passes on the camera's new position.
	OpenWalls(true);
}

// Tells all stations, not just the current one, so that the one just left closes. While
// `focusOverride` is set, none is open.
void WorkshopCameraRig::OpenWalls(bool on) {
	for (size_t i = 0; i < stations.size(); ++i)
		if (StationView* view = stations[i] ? stations[i]->Get<StationView>() : nullptr)
			view->OpenTowards(on && int(i) == station && !focusOverride ? std::optional(node().Position())
																		: std::nullopt);
}

} // namespace Torvella::AllodolaSim
