#pragma once

#include "engine/render/view/few_lamps.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

/// The lights of one view, and the shadow maps that they need.
class ViewLights {
public:
	/// Chooses the lights that matter and writes them into the block. With `few` only the sun casts shadows.
	void Choose(const Sight& sight, ViewBlock& block, FewLamps* few = nullptr);
	/// Bits of the lights that reach a box on a layer.
	uint32_t LampsOn(const Box& box, int layer) const;

	struct ShadowMap {
		Pass pass;
		Mat4 toLamp;       // from positions relative to the eye to the map's clip space
		int layer = 0;     // of its texture array
		uint64_t lamp = 0; // changes when the lamp moves or the map covers another part of the scene
	};
	std::vector<ShadowMap> sun, spots;
	int sunMapSize = 0; // texels along a side

private:
	static void Write(const LampInView& chosen, const Sight& sight, ViewBlock::Light& to);
	void AddCascades(const LampInView& chosen, const Sight& sight, ViewBlock& block, bool few);
	void AddSpotMap(const LampInView& chosen, const Sight& sight, ViewBlock& block);

	std::vector<LampInView> chosen;
};

} // namespace Torvella::Engine
