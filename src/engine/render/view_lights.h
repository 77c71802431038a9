#pragma once

#include "engine/render/render_world.h"
#include "engine/render/sight.h"
#include "engine/render/view_block.h"

namespace Torvella::Engine {

/// The lights of one view, and the shadow maps that they need.
class ViewLights {
public:
	/// Chooses the lights that matter and writes them into the block.
	void Choose(const Sight& sight, ViewBlock& block);
	/// Bits of the lights that reach a box on a layer.
	uint32_t LampsOn(const Box& box, int layer) const;

	struct ShadowMap {
		Pass pass;
		Mat4 toLamp;       // from positions relative to the eye to the map's clip space
		int layer = 0;     // of its texture array
		uint64_t lamp = 0; // changes when the lamp moves or the map covers another part of the scene
	};
	std::vector<ShadowMap> sun, spots;

private:
	struct Chosen {
		const Light* light;
		Vec3 position, direction;
		float score;
		int slot; // in the block
	};
	static void Write(const Chosen& chosen, const Sight& sight, ViewBlock::Light& to);
	void AddCascades(const Chosen& chosen, const Sight& sight, ViewBlock& block);
	void AddSpotMap(const Chosen& chosen, const Sight& sight, ViewBlock& block);

	std::vector<Chosen> chosen;
};

} // namespace Torvella::Engine
