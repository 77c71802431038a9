#pragma once

#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "ui_input/adaptation/quality_manager.h"

/// The evening over every race: low sun, sky, haze and the sea. `parent` carries what is made and may be null.
namespace Torvella::AllodolaSim::CoastEvening {

/// The way to the sun: 24° above the horizon, at a bearing of 245°.
inline constexpr Engine::Vec3 SunTo{-0.827953f, 0.406737f, -0.386081f};

/// Sun, sky, ambient light, fog, the camera's far plane and the post effects. Returns the sun.
Engine::Light& SetupSky(Engine::Camera* camera, QualityPreset quality, Engine::Node* parent);
void PostFx(Engine::Node* parent, QualityPreset quality);
/// Null without the sea's shader.
Engine::Node* CreateSea(Engine::Node* parent, QualityPreset quality, Engine::MaterialPtr& sea);

} // namespace Torvella::AllodolaSim::CoastEvening
