#pragma once

#include <memory>
#include <vector>

#include "engine/core/node.h"
#include "engine/render/mesh.h"

namespace Torvella::Engine {

/// Something that rays hit; there is no other physics. Colliders of inactive nodes and disabled ones are not hit,
/// hidden renderers do not matter, moved ones count at once. They belong to their node's layer. Meshes are hit from
/// both sides, boxes and spheres only from outside.
class Collider final : public Component {
public:
	void SetMesh(std::shared_ptr<const Mesh> mesh); // exact; its tree of triangles is built at the first ray near it
	void SetBox(Vec3 centre, Vec3 size);
	void SetSphere(Vec3 centre, float radius); // stays round: grows with the node's largest scale
	const Mesh* GetMesh() const;               // null for the other shapes

	struct RayHit {
		Collider* collider = nullptr;
		float distance = 0; // m
		Vec3 point{0}, normal{0};
	};
	/// The nearest hit with this collider alone.
	bool Raycast(const Ray& ray, float maxDistance, RayHit& hit) const;

	void OnEnable() override;
	void OnDisable() override;
	Collider();
	~Collider() override;

private:
	struct Shape;
	std::unique_ptr<Shape> shape;
};

namespace Rays {
/// The nearest hit on the layers; false without one.
bool Cast(const Ray& ray, float maxDistance, Collider::RayHit& hit, uint32_t layers = ~0u);
/// All hits, nearest first, one a collider.
std::vector<Collider::RayHit> CastAll(const Ray& ray, float maxDistance, uint32_t layers = ~0u);
} // namespace Rays

} // namespace Torvella::Engine
