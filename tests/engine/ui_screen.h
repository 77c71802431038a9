#pragma once

#include <gmock/gmock.h>

#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/core/scene_tree.h"
#include "engine/input/devices.h"
#include "engine/render/graphics.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

/// An empty screen of 1920 × 1080 pixels with one canvas, on which a unit is a pixel, and whole frames without
/// pictures.
class UiTest : public testing::Test {
protected:
	UiTest() {
		using namespace Torvella::Engine;
		Clock::Reset();
		Clock::UseVirtualTime(true);
		Input::Reset();
		Graphics::SetHeadlessSize(1920, 1080);
		static const int joined = Loop::Input.Add(Input::Update); // as the game does at its start
		(void)joined;
		canvas = Canvas::Create("Schermo", 10);
	}
	~UiTest() override {
		using namespace Torvella::Engine;
		SceneTree::DestroyAll();
		Frame();
		Input::Reset();
		Clock::UseVirtualTime(false);
	}

	static void Frame(int count = 1) {
		for (int i = 0; i < count; ++i) Torvella::Engine::Loop::Frame(1 / 60.f, false);
	}

	/// A flat image; pixels from the parent's lower left corner.
	Torvella::Engine::Image& Box(std::string_view name, Torvella::Engine::Rect at,
								 Torvella::Engine::Node* parent = nullptr) {
		using namespace Torvella::Engine;
		Image& image = Image::Create(name, parent ? parent : &canvas->node(), Colour(0.5f, 0.5f, 0.5f));
		image.Transform().SetPlace(Vec2(0), Vec2(0), at.Centre(), {at.width, at.height});
		return image;
	}

	Torvella::Engine::Handle<Torvella::Engine::Canvas> canvas;
};
