#pragma once

#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

/// Props that stand near each other, ready to be drawn.
struct PropRegion {
	/// Those that came with one piece of the coast. They are seen or not seen together.
	struct Block {
		int start = 0, count = 0; // in `list`
		Engine::Box b;
	};
	struct RBatch : PropBatch {
		Engine::MeshPtr farMesh; // drawn instead from `lodDist` on; null = there is none
		float lodDist = 0;       // m
		float radius = 0;        // of the mesh about its origin, m
		std::vector<float> rad;  // the same for each of `list`, in its size
		std::vector<Block> blocks;

		bool HasFarMesh() const; // with something to draw in this submesh
	};
	Engine::Box bounds; // empty = nothing stands here yet
	std::vector<RBatch> order;

	/// Adds what was gathered for a piece with these bounds.
	void Take(const CoastProps& props, const Engine::Box& piece);
};

} // namespace Torvella::AllodolaSim
