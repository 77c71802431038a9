#pragma once

#include "engine/ui/ui_transform.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "ui_input/input/pad.h"

namespace Torvella {

/// The riding zones of the classic game's test track: two sliders and five buttons on the screen, merged with pad and
/// keyboard and smoothed.
class MobileInputController final : public Engine::Component {
public:
	VehicleInput output; // throttle, clutch, brakes and pull
	Engine::Event<> ShiftUp, ShiftDown;
	bool visible = true; // the zones are drawn

	MobileInputController();
	void OnFrame() override;
	void OnGui() override;

private:
	struct Zone {
		const char* name;
		Engine::Rect r; // fractions of the screen from the lower left corner
		bool slider = false;
		std::optional<int> owner{}; // the finger that holds it
		float value = 0;            // 0..1
		bool pressed = false, prevPressed = false;
	};
	void ReadZones();
	void Shift(const Zone& zone, std::string_view key, bool& keyWasHeld, const Engine::Event<>& event);

	std::vector<Zone> zones;
	std::vector<PointerState> pointers;
	bool keyUpPrev = false, keyDownPrev = false;
};

} // namespace Torvella
