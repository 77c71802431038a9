/*
 * Gives tests a fixture that resets clock and devices and advances virtual time only when a test
 * asks for a frame.
 */
#pragma once

#include <functional>

#include <gtest/gtest.h>

#include "engine/core/clock.h"
#include "engine/input/devices.h"

/// Devices at rest, and frames made by hand.
class InputTest : public testing::Test {
protected:
	InputTest() {
		Torvella::Engine::Clock::Reset();
		Torvella::Engine::Clock::UseVirtualTime(true);
		Torvella::Engine::Input::Reset();
	}
	~InputTest() override {
		Torvella::Engine::Input::Reset();
		Torvella::Engine::Clock::UseVirtualTime(false);
	}

	static void Frame(
		float seconds = 1 / 60.f, const std::function<void()>& fixedStep = [] {}) {
		using namespace Torvella::Engine;
		Clock::BeginFrame(seconds);
		// Comes before the fixed steps, because they already ask for the presses of this frame.
		Input::Update();
		while (Clock::BeginFixedStep()) fixedStep();
		Clock::EndFixedSteps();
	}
};
