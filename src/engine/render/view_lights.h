#pragma once

#include "engine/render/render_world.h"
#include "engine/render/view_block.h"

namespace Torvella::Engine {

/// What a camera sees from, worked out once a picture.
struct Sight {
	Vec3 eye, right, up, forward;
	Mat4 toClip; // from positions relative to the eye; depth 0 near .. 1 far
	float nearPlane, farPlane;
	uint32_t layers;
};

/// The lights of one view, and the shadow maps that they need.
class ViewLights {
public:
	/// Chooses the lights that matter and writes them into the block.
	void Choose(const Sight& sight, bool shadows, ViewBlock& block);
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
	};
	void Write(const Chosen& chosen, int index, const Sight& sight, bool shadows, ViewBlock& block);
	void AddCascades(const Chosen& chosen, const Sight& sight, ViewBlock& block);
	bool AddSpotMap(const Chosen& chosen, const Sight& sight, ViewBlock& block);

	std::vector<Chosen> chosen;
};

} // namespace Torvella::Engine
