#pragma once

#include "coast/world/road_shape.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "engine/render/post_volume.h"
#include "ui_input/adaptation/quality_manager.h"

namespace Torvella::AllodolaSim {

/// In a tunnel the evening fades, the lamps around the camera shine (a few lights that move along with it), and the
/// eyes get used to so little light.
class TunnelLight {
public:
	/// Takes the light of the evening as it is now. `parent` carries the lamps.
	TunnelLight(const CoastLayout& layout, Engine::Light& sun, Engine::Node& parent, QualityPreset quality);

	/// Each frame; `s`: arc length of the road nearest to the camera.
	void Shine(float s, float frameTime);

private:
	struct Tunnel {
		float from, to; // m of arc length
	};
	void Dim() const;
	void PlaceLamps(const Tunnel* near, float s) const;

	const CoastLayout& layout;
	Engine::Handle<Engine::Light> sun;
	const Engine::Environment evening;
	std::vector<Tunnel> tunnelRanges;
	std::vector<Engine::Handle<Engine::Light>> tunnelLights; // in pairs: right, left
	Engine::Handle<Engine::PostVolume> eyes;
	float tunnelBlend = 0; // 0 = outside, 1 = deep inside
};

} // namespace Torvella::AllodolaSim
