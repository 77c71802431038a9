#pragma once

#include <array>

#include "engine/core/event.h"
#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// The workshop's camera: it circles one of seven stations, by mouse, keys, pad or fingers, and glides from one to the
/// next. Others steer it through its fields; what they set shows in the next frame, or at once with `ApplyNow`.
class WorkshopCameraRig final : public Engine::Component {
public:
	static constexpr int FrameOrder = -10; // before those who mark points of the world on the screen
	static constexpr float MinDistance = 0.15f, MaxDistance = 8; // m
	enum Station { Lift, Vice, EngineStand, Porting, Dyno, FrameJig, PaintBooth, StationCount };
	static constexpr std::array<std::string_view, StationCount> StationNames{
		"Ponte alzamoto", "Banco con morsa", "Cavalletto motore",  "Postazione Dremel",
		"Banco prova",    "Banco dima",      "Cabina verniciatura"};

	// What it looks at.
	std::vector<Engine::Handle<Engine::Node>> stations; // by `Station`; may have empty ones
	int station = EngineStand;
	Engine::Handle<Engine::Node> focusOverride; // instead of the station
	std::string StationName() const;
	void FocusStation(const Engine::Node* anchor); // does nothing for a node that is no station
	void CycleStation(int direction);              // ±1

	// From where.
	float distance = 2.6f;             // m
	float yaw = 200, pitch = 22;       // degrees; positive pitch looks down
	float minPitch = 5, maxPitch = 75; // degrees
	void Orbit(Engine::Vec2 pixels);
	void Zoom(float pixels); // by which two fingers moved apart

	bool padOrbitEnabled = true; // the right stick turns it
	bool stationKeys = true;     // number keys and shoulder buttons choose stations

	void SnapFocus() { snap = true; } // no gliding in the next frame
	void ApplyNow();
	bool AtRest() const; // glides nowhere; the player may still turn it

	void OnCreate() override;
	void OnStart() override;
	void OnFrame() override;
	void OnDisable() override;

private:
	Engine::Vec3 Target() const;
	void Select(int index);
	void ReadKeys();
	void ReadPad();
	void ReadMouse();
	void SetDistance(float metres);
	void ClampPitch();
	void Place();
	void OpenWalls(bool on); // of the station in front

	Engine::Vec3 focus{0}, focusVel{0};
	float room = MaxDistance; // m behind the focus: the camera stays nearer, whatever its distance
	bool snap = false;
	Engine::Subscription engineBuilt;
};

} // namespace Torvella::AllodolaSim
