#pragma once

#include <memory>
#include <vector>

#include "engine/core/maths.h"
#include "engine/render/mesh.h"

namespace Torvella::Engine {

/// A mesh's triangles in nested boxes, so that a ray looks at few of them.
class TriangleTree {
public:
	/// The mesh's tree, shared by all who ask and made anew once the mesh has changed.
	static std::shared_ptr<const TriangleTree> Of(const Mesh& mesh);

	explicit TriangleTree(const Mesh& mesh);

	/// The nearest hit from either side within `distance`, which it shortens. The ray's direction may have any length:
	/// distances count in it. `normal` is that of the triangle, not normalised.
	bool Hit(const Ray& ray, float& distance, Vec3& normal) const;

private:
	struct Triangle {
		Vec3 corner, edge1, edge2;
		Vec3 Centre() const { return corner + (edge1 + edge2) / 3.f; }
		Box Bounds() const;
	};
	struct Branch {
		Box box;
		uint32_t first; // triangle, or the second of the two inner branches; the first one follows at once
		uint32_t count; // triangles; 0 = inner branches
	};
	void Grow(size_t first, size_t count);

	std::vector<Triangle> triangles;
	std::vector<Branch> branches; // the root first
};

} // namespace Torvella::Engine
