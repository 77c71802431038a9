#pragma once

#include "engine/render/light.h"
#include "engine/render/view/sight.h"
#include "engine/render/view/view_block.h"

namespace Torvella::Engine {

/// A lamp as a view lists it.
struct LampInView {
	const Light* light;
	Vec3 position, direction;
	float score;                          // the more, the more it matters
	int slot = -1;                        // in the view's block
	float share = 1;                      // 0..1 of its light comes from the lamp itself, the rest from all around
	bool IsSun(const Sight& sight) const; // with shadows of its own
};

/// For a machine that can't afford many lamps: keeps those that light most of what the camera looks at and makes the
/// others' light a part of the air's. A lamp comes and goes by fading.
class FewLamps {
public:
	static constexpr size_t Most = 4; // besides the sun
	void Choose(const Sight& sight, std::vector<LampInView>& lamps, ViewBlock& block);

private:
	struct Kept {
		uint64_t id; // of the light
		float share;
	};
	void Change(const std::vector<LampInView>& byScore);
	float ShareOf(const LampInView& lamp) const;
	std::vector<Kept> kept;
};

} // namespace Torvella::Engine
