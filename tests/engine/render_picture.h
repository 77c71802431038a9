/*
 * Gives tests a small scene with a camera, draws it without a display and keeps the pixels for
 * comparison. Draw fills the picture that At and Middle read, so it has to run before them and
 * after each change that should be seen.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"

/// Draws small pictures without a display and looks at their pixels.
namespace Torvella::Engine {

class Pictures : public testing::Test {
protected:
	static constexpr int Width = 160, Height = 120;

	void SetUp() override {
		Log::SetPrinted(Log::Level::Error);
		// Quality is shared by the whole process, so what an earlier test changed is reset here.
		Quality::Current() = {};
		ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, Width, Height));
		camera = &Node::Create("MainCamera").Add<Camera>();
		camera->clear = Camera::Clear::Colour;
		camera->clearColour = {0, 0, 0};
		camera->postEffects = false; // colours as they are
		camera->node().SetPosition({0, 0, -3});
	}
	void TearDown() override {
		// The scene is ended first and the graphics last, so that what is released in between
		// still finds them running.
		Loop::Shutdown();
		Loop::Frame(0, false); // the GUI records that nothing is left
		Graphics::Stop();
	}

	struct Pixel {
		int r, g, b;
		bool operator==(const Pixel&) const = default;
		// GoogleTest finds this by argument lookup and prints the three numbers when a comparison
		// fails.
		friend void PrintTo(const Pixel& pixel, std::ostream* out) {
			*out << pixel.r << ' ' << pixel.g << ' ' << pixel.b;
		}
	};
	void Draw() {
		Graphics::DrawFrame();
		picture = Graphics::ReadScreen();
	}
	/// Of the last picture; 0..1 from its lower left corner.
	Pixel At(float x, float y) const {
		// Cut down to whole pixels: 0.5, 0.5 gives column 79 and row 59, so byte (59 × 160 + 79) ×
		// 4 = 38076. There is no range check, and the picture must be Width × Height.
		const size_t at = (size_t(y * (Height - 1)) * Width + size_t(x * (Width - 1))) * 4;
		return {picture[at], picture[at + 1], picture[at + 2]};
	}
	Pixel Middle() const { return At(0.5f, 0.5f); }

	static MaterialPtr Flat(Colour colour) {
		// A new material for each call, so a test can change one without touching others.
		auto material = std::make_shared<Material>(Shader::Unlit());
		material->Set("_BaseColor", colour);
		return material;
	}
	static MeshRenderer& Place(const MeshPtr& mesh, const MaterialPtr& material, Vec3 position = Vec3(0)) {
		MeshRenderer& renderer = MeshRenderer::Create("Thing", nullptr, mesh, {material});
		renderer.node().SetPosition(position);
		return renderer;
	}

	Camera* camera = nullptr;
	Bytes picture;
};

} // namespace Torvella::Engine
