#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/core/node.h"

namespace Torvella::Engine {
class Mesh;
class MeshRenderer;
class TriangleTree;
} // namespace Torvella::Engine

namespace Torvella::AllodolaSim {

/// Finds a side from which a part can be seen past the things around it: a leg of the trolley, the engine stand's
/// column, a larger part.
class LineOfSight {
public:
	struct Wish {
		Engine::Vec3 point{0};     // the part's middle
		float radius = 0;          // m around it that should be in sight
		Engine::Vec3 direction{0}; // from there to the camera, as it would be best
		float distance = 1;        // m
		Engine::Vec3 open{0};      // the part faces this way: no other direction turns away from it
		float steepest = 1;        // most height of a direction, 0..1
	};
	/// The direction nearest to the wished one from which the least is hidden by the things `around`.
	Engine::Vec3 Clearest(const Wish& wish, const std::vector<const Engine::MeshRenderer*>& around);

private:
	struct Obstacle {
		const Engine::MeshRenderer* renderer;
		Engine::Box bounds;
		bool solid; // counts as filling its bounds
	};
	static std::vector<Obstacle> Near(const Wish& wish, const std::vector<const Engine::MeshRenderer*>& around);
	float HiddenShare(const Wish& wish, Engine::Vec3 direction, const std::vector<Obstacle>& obstacles);
	bool Blocks(const Obstacle& obstacle, const Engine::Ray& ray, float length);

	std::map<const Engine::Mesh*, std::shared_ptr<const Engine::TriangleTree>> trees; // kept, as they take long to make
};

} // namespace Torvella::AllodolaSim
