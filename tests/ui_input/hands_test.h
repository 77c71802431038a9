#pragma once

#include <gmock/gmock.h>

#include "engine/core/device.h"
#include "engine/core/preferences.h"
#include "engine/input/devices.h"
#include "support/driver.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"

/// A game without scenes, played by hand: keys, pads and fingers go through the driver.
class HandsTest : public testing::Test {
protected:
	HandsTest() { Torvella::AllodolaSim::SmartGamepadFocusManager::Boot(); }
	~HandsTest() override {
		Torvella::Engine::Device::SetPlatform(Torvella::Engine::Device::Platform::Desktop);
		Torvella::Engine::Device::SetPhone(nullptr);
	}

	static Torvella::AllodolaSim::CrossPlatformInputAndUIAdapter& Hands() {
		return Torvella::AllodolaSim::CrossPlatformInputAndUIAdapter::I();
	}
	/// The pad that the driver presses.
	Torvella::Engine::Input::Device& PlugIn() {
		game.Stick("leftStick", {0, 0});
		return *Torvella::Engine::Input::Gamepad();
	}

	Torvella::Tests::Driver game{"", {.pictures = false}};
};
