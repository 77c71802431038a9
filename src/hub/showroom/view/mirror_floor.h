#pragma once

#include "engine/render/material.h"
#include "hub/showroom/view/lens.h"
#include "ui_input/adaptation/quality_manager.h"

namespace Torvella::AllodolaSim {

/// What the polished floor shows: a second camera looks at the room from below it, head down.
class MirrorFloor {
public:
	/// Does nothing on the lowest quality and without its shader.
	void SetupReflection(Engine::Node& showroom, Engine::Node& pivot, const Engine::Camera& main,
						 QualityPreset quality);
	void UpdateReflection(const Engine::Camera& main, const ShowroomLens& lens); // once the main camera is in place
	bool Exists() const { return bool(reflCam); }

	const Engine::TexturePtr& Picture() const { return reflRT; }

private:
	void ResizeReflection(Engine::Vec2 screen);

	int divisor = 2; // of the screen's size
	Engine::Handle<Engine::Camera> reflCam;
	Engine::TexturePtr reflRT;
	Engine::MaterialPtr reflMat;
};

} // namespace Torvella::AllodolaSim
