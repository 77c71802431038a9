#pragma once

#include "engine/render/camera.h"
#include "engine/render/reflection_probe.h"
#include "ui_input/adaptation/quality_manager.h"

/// Evening sun through the windows, two lamps on the turntable, the sign's glow, and how the camera sees it all.
namespace Torvella::AllodolaSim::ShowroomLight {

void Lights(Engine::Node& showroom);
void PostFx(Engine::Node& showroom, QualityPreset quality);
void SetupCamera(Engine::Camera& camera);
Engine::ReflectionProbe& SetupProbe(Engine::Node& showroom, QualityPreset quality); // takes no picture yet

} // namespace Torvella::AllodolaSim::ShowroomLight
