#pragma once

#include <atomic>
#include <memory>

#include "engine/render/mesh.h"

namespace Torvella::Engine {

/// Coarser forms of a mesh: further lists of corners on the same vertices, from fine to coarse. They are made beside
/// the frames from the mesh's first drawing on, and drawn wherever nobody sees the difference.
struct MeshLevels {
	struct Level {
		float error; // m in the mesh's own measure, by which its surface may lie beside the true one
		std::vector<std::vector<uint32_t>> submeshes;
	};
	std::vector<Level> levels; // to be read once `ready`
	std::atomic<bool> ready = false;

	static constexpr size_t FewestTriangles = 210; // of a mesh that has levels
	/// Null for a mesh that has none.
	static std::shared_ptr<MeshLevels> Order(const Mesh& mesh);
	/// Starts on what has been ordered. With a window it returns at once; without one it returns when all is done, so
	/// that a picture does not depend on the machine's speed.
	static void Work();
	static void Stop(); // forgets all orders
};

} // namespace Torvella::Engine
