#pragma once

#include "coast/world/coast_layout.h"
#include "engine/render/material.h"

namespace Torvella::AllodolaSim {

/// Fishing boats at anchor, which rock on the waves, and those that lie on the beaches.
class Boats {
public:
	explicit Boats(const CoastLayout& layout);

	/// Each frame. `beachBoats` lie still.
	void AnimateBoats(std::span<const Engine::Mat4> beachBoats);

	/// At rest: off the coast, and the last nine along Amalfi's pier.
	static std::vector<Engine::Mat4> AtAnchor(const CoastLayout& layout);

private:
	std::vector<Engine::Mat4> boatBase, boatNow;   // at rest; in this frame
	const std::array<Engine::MaterialPtr, 3> mats; // hull, band, deck
};

} // namespace Torvella::AllodolaSim
