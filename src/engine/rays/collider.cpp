/*
 * Finds where a ray meets meshes, boxes and spheres that are attached to nodes. Enabled colliders
 * stand in one shared list; Rays::Cast and Rays::CastAll walk it, sift by layer and ask each
 * collider's Raycast. That tries a cached box in world space first and the exact shape only when
 * the ray meets the box within reach. Distances are compared across colliders, so the ray's
 * direction has to have length 1.
 */
#include "engine/rays/collider.h"

#include <algorithm>

#include "engine/rays/triangle_tree.h"

namespace Torvella::Engine {

struct Collider::Shape {
	enum class Kind { None, Mesh, Box, Sphere } kind = Kind::None;
	std::shared_ptr<const Mesh> mesh;
	mutable std::shared_ptr<const TriangleTree> tree; // keeps the shared one in memory
	Box box;                                          // of the node's space; for spheres of the centre alone
	float radius = 0;

	mutable Box worldBox;
	mutable uint64_t worldVersion = 0; // of the node's transform, for `worldBox`
	mutable uint32_t meshVersion = 0;

	// The columns' lengths are the node's scale on each axis, whatever its rotation. With scale
	// (1, 2, 3) a radius of 0.5 becomes 1.5.
	float WorldRadius(const Mat4& world) const {
		return radius *
			   std::max({glm::length(Vec3(world[0])), glm::length(Vec3(world[1])), glm::length(Vec3(world[2]))});
	}

	// Worked out anew only when the node's transform or the mesh has another version than last
	// time, so a node at rest costs two comparisons a ray.
	const Box& WorldBox(const Node& node) const {
		const uint64_t version = node.TransformVersion();
		const uint32_t newMeshVersion = mesh ? mesh->Version() : 0;
		if (version == worldVersion && newMeshVersion == meshVersion) return worldBox;
		worldVersion = version;
		meshVersion = newMeshVersion;
		worldBox = (mesh ? mesh->bounds : box).Transformed(node.World());
		// A sphere's own box is just its centre, so the radius is added after the transform; the
		// box then fits the round shape however the node is turned.
		if (kind == Kind::Sphere) {
			worldBox.min -= WorldRadius(node.World());
			worldBox.max += WorldRadius(node.World());
		}
		return worldBox;
	}
};

Collider::Collider() : shape(std::make_unique<Shape>()) {}
// Defined here because the unique_ptr needs the whole of Shape to delete it, and the header only
// declares the name.
Collider::~Collider() = default;

void Collider::SetMesh(std::shared_ptr<const Mesh> mesh) {
	*shape = {};
	if (!mesh) return;
	shape->kind = Shape::Kind::Mesh;
	shape->mesh = std::move(mesh);
}
const Mesh* Collider::GetMesh() const { return shape->mesh.get(); }
void Collider::SetBox(Vec3 centre, Vec3 size) {
	*shape = {};
	shape->kind = Shape::Kind::Box;
	// A negative size would swap the box's corners.
	shape->box = Box::FromCentre(centre, glm::abs(size));
}
void Collider::SetSphere(Vec3 centre, float radius) {
	*shape = {};
	shape->kind = Shape::Kind::Sphere;
	shape->box = Box::FromCentre(centre, Vec3(0));
	shape->radius = std::abs(radius);
}

// -------------------------------------------------------------------------------------------------------- hits

/// The distance to a sphere from outside, or a negative number.
static float HitSphere(const Ray& ray, Vec3 centre, float radius) {
	const Vec3 way = centre - ray.origin;
	const float along = glm::dot(way, ray.direction);
	const float outside = glm::dot(way, way) - radius * radius;
	const Vec3 beside = way - along * ray.direction;
	const float depth = radius * radius - glm::dot(beside, beside); // of the ray in the sphere, halved and squared
	// For a sphere of radius 5 centred 10 ahead and 3 aside, depth is 25 - 9 = 16, and the ray
	// enters at 10 - 4 = 6. From inside the result is -1; with the sphere behind, it is negative
	// as well.
	return outside > 0 && depth >= 0 ? along - std::sqrt(depth) : -1;
}

/// Of the box's face that the point lies on.
static Vec3 FaceNormal(const Box& box, Vec3 point) {
	// The lower bound keeps a flat box from dividing by zero.
	const Vec3 half = glm::max(box.Size() * 0.5f, Vec3(1e-6f));
	const Vec3 place = (point - box.Centre()) / half; // -1..1
	const Vec3 size = glm::abs(place);
	// The face is on the axis where the point lies furthest out in proportion. On a box of size
	// (2, 4, 2) about 0, the point (1, 1, 0) gives (1, 0.5, 0): the face is +x.
	const int side = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
	Vec3 normal{0};
	normal[side] = place[side] < 0 ? -1.f : 1.f;
	return normal;
}

bool Collider::Raycast(const Ray& ray, float maxDistance, RayHit& hit) const {
	if (!Running() || shape->kind == Shape::Kind::None) return false;
	const float near = Hit(ray, shape->WorldBox(node()));
	if (near < 0 || near > maxDistance) return false;

	float distance = maxDistance;
	Vec3 normal{0};
	if (shape->kind == Shape::Kind::Sphere) {
		const Vec3 centre = node().ToWorld(shape->box.Centre());
		distance = HitSphere(ray, centre, shape->WorldRadius(node().World()));
		normal = ray.At(distance) - centre;
	} else {
		// In the node's space the direction is as much shorter as the node is larger: distances stay those of the
		// world.
		const Mat4& inverse = node().WorldInverse();
		// The direction must not be normalised here. With a node of scale 2 it has length 0.5, and
		// a face 10 m away lies 5 local units off: 5 / 0.5 = 10 again.
		const Ray local{TransformPoint(inverse, ray.origin), TransformVector(inverse, ray.direction)};
		if (shape->kind == Shape::Kind::Mesh) {
			shape->tree = TriangleTree::Of(*shape->mesh);
			if (!shape->tree->Hit(local, distance, normal)) return false;
		} else {
			if (shape->box.Contains(local.origin)) return false;
			distance = Hit(local, shape->box);
			normal = FaceNormal(shape->box, local.At(distance));
		}
		// Normals need the inverse transposed to stay upright on a surface that is stretched
		// unevenly; their length is put right below.
		normal = glm::transpose(glm::mat3(inverse)) * normal;
	}
	// Misses arrive as negative distances and end here; written this way round, the test turns
	// away NaN too.
	if (!(distance >= 0 && distance <= maxDistance)) return false;
	normal = glm::length(normal) > 0 ? glm::normalize(normal) : -ray.direction;
	// A mesh may be hit from behind; the normal is turned to face the side that the ray came from.
	if (glm::dot(normal, ray.direction) > 0) normal = -normal;
	// Written only on a hit: Rays::Cast relies on `hit` keeping the nearest so far when a later
	// collider is missed.
	hit = {const_cast<Collider*>(this), distance, ray.At(distance), normal};
	return true;
}

// ---------------------------------------------------------------------------------------------- all colliders

static std::vector<Collider*>& ActiveColliders() {
	// Never destroyed, so colliders that go away while the program ends still find the list.
	static auto& colliders = *new std::vector<Collider*>;
	return colliders;
}
void Collider::OnEnable() { ActiveColliders().push_back(this); }
void Collider::OnDisable() { std::erase(ActiveColliders(), this); }

// Bit n of the mask stands for layer n: layer 3 is hit with mask 8. The & 31 keeps the shift
// within the mask's 32 bits.
static bool OnLayers(const Collider& collider, uint32_t layers) { return layers >> (collider.node().layer & 31) & 1; }

bool Rays::Cast(const Ray& ray, float maxDistance, Collider::RayHit& hit, uint32_t layers) {
	bool found = false;
	// Each hit shortens the reach for the colliders after it. One at exactly the same distance
	// still counts, so the later can replace the earlier.
	for (const Collider* collider : ActiveColliders())
		if (OnLayers(*collider, layers) && collider->Raycast(ray, found ? hit.distance : maxDistance, hit))
			found = true;
	return found;
}

std::vector<Collider::RayHit> Rays::CastAll(const Ray& ray, float maxDistance, uint32_t layers) {
	std::vector<Collider::RayHit> hits;
	Collider::RayHit hit;
	for (const Collider* collider : ActiveColliders())
		if (OnLayers(*collider, layers) && collider->Raycast(ray, maxDistance, hit)) hits.push_back(hit);
	// Stable, so hits at equal distance stay in the order of the list.
	std::stable_sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) { return a.distance < b.distance; });
	return hits;
}

} // namespace Torvella::Engine
