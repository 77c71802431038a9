/*
 * Checks ray casts against colliders, both on one collider and through the whole scene. Ahead
 * sends a ray along z and gives back the name of the nearest hit, so most tests move or switch
 * nodes and ask again without a frame in between. The fixture destroys the scene's nodes after
 * each test, so that no collider is left for the next one.
 */
#include <gtest/gtest.h>

#include "engine/core/scene_tree.h"
#include "engine/rays/collider.h"

using namespace Torvella::Engine;

namespace {

class RaysTest : public testing::Test {
protected:
	~RaysTest() override { SceneTree::DestroyAll(); }

	static Collider& Add(const char* name, Vec3 position) {
		Node& node = Node::Create(name);
		node.SetLocalPosition(position);
		return node.Add<Collider>();
	}
	/// The name of the first thing hit from z = -10 forward, or "".
	static std::string Ahead(Vec2 from = Vec2(0), uint32_t layers = ~0u) {
		Collider::RayHit hit;
		return Rays::Cast({{from, -10}, Forward}, 50, hit, layers) ? hit.collider->node().name : "";
	}
};

} // namespace

TEST_F(RaysTest, EveryShapeIsHitAtItsSurface) {
	const float size = 2; // of the node
	struct Case {
		const char* name;
		void (*shape)(Collider&);
	};
	const Case cases[] = {
		{"mesh", [](Collider& c) { c.SetMesh(Mesh::Cube()); }},
		{"box", [](Collider& c) { c.SetBox(Vec3(0), Vec3(1)); }},
		{"sphere", [](Collider& c) { c.SetSphere(Vec3(0), 0.5f); }},
	};
	// The negative x mirrors the shape. Distance and normal must stay the same, though mirroring
	// turns the winding of a mesh around.
	for (const Vec3 scale : {Vec3(size), Vec3(-size, size, size)})
		for (const Case& shape : cases) {
			Collider& collider = Add(shape.name, {3, 0, 5});
			collider.node().SetLocalScale(scale);
			shape.shape(collider);
			Collider::RayHit hit;
			ASSERT_TRUE(collider.Raycast({{3, 0, -10}, Forward}, 50, hit)) << shape.name;
			// The shapes are 1 wide and scaled by 2, so the near surface lies at 5 - 1 = 4, which
			// is 14 from -10. A ray of 13.9 falls just short, and one 1.1 above the centre passes
			// over.
			EXPECT_NEAR(hit.distance, 14, 1e-4f) << shape.name;
			EXPECT_NEAR(glm::distance(hit.point, Vec3(3, 0, 4)), 0, 1e-4f) << shape.name;
			EXPECT_NEAR(glm::distance(hit.normal, -Forward), 0, 1e-4f) << shape.name;
			EXPECT_FALSE(collider.Raycast({{3, 0, -10}, Forward}, 13.9f, hit)) << shape.name;
			EXPECT_FALSE(collider.Raycast({{3, 1.1f, -10}, Forward}, 50, hit)) << shape.name;
			collider.node().DestroyNow();
		}
}

TEST_F(RaysTest, AMeshHasNoGapsAlongItsSeams) {
	Collider& ball = Add("ball", {0, 0, 0});
	ball.SetMesh(Mesh::Sphere());
	ball.node().SetLocalEuler({10, 20, 30});
	Collider::RayHit hit;
	for (int x = -40; x <= 40; ++x)
		for (int y = -40; y <= 40; ++y) {
			const Vec3 from(float(x) / 100, float(y) / 100, -2);
			// The mesh is a ball of radius 0.5 made of flat faces. Rays close to its outline are
			// left out, since they may pass outside the faces.
			if (glm::length(Vec2(from)) > 0.45f) continue;
			ASSERT_TRUE(ball.Raycast({from, Forward}, 5, hit)) << x << ' ' << y;
			EXPECT_NEAR(glm::length(hit.point), 0.5f, 0.02f);
			EXPECT_LT(hit.point.z, 0) << "the near side";
		}
}

TEST_F(RaysTest, OnlyWhatIsActiveAndOnTheLayersIsHit) {
	Collider& near = Add("near", {0, 0, 0});
	near.SetBox(Vec3(0), Vec3(1));
	Collider& far = Add("far", {0, 0, 5});
	far.SetSphere(Vec3(0), 1);
	far.node().layer = 29;
	EXPECT_EQ(Ahead(), "near");
	EXPECT_EQ(Ahead({}, 1u << 29), "far");

	near.SetEnabled(false);
	EXPECT_EQ(Ahead(), "far");
	near.SetEnabled(true);
	near.node().SetActive(false);
	EXPECT_EQ(Ahead(), "far");
	near.node().SetActive(true);
	near.node().SetLocalPosition({4, 0, 0});
	EXPECT_EQ(Ahead(), "far");
	EXPECT_EQ(Ahead({4, 0}), "near") << "moved ones count at once";
	// The ray now starts in the middle of the box, whose surface must not be hit from within.
	near.node().SetLocalPosition({0, 0, -10});
	EXPECT_EQ(Ahead(), "far") << "not from inside";

	near.node().SetLocalPosition({0, 0, 20});
	const auto all = Rays::CastAll({{0, 0, -10}, Forward}, 50);
	ASSERT_EQ(all.size(), 2u);
	// Hits are ordered by distance and not by creation: far is at z = 5 and near has moved to 20.
	EXPECT_EQ(all[0].collider, &far);
	near.node().Destroy();
	// Destroy has to take effect for rays at once, without waiting for a frame.
	EXPECT_EQ(Rays::CastAll({{0, 0, -10}, Forward}, 50).size(), 1u);
}

TEST_F(RaysTest, AChangedMeshIsHitAsItIsNow) {
	const auto mesh = std::make_shared<Mesh>("triangle");
	mesh->vertices = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
	// Index 99 points past the three vertices. The triangle with it has to be ignored while the
	// sound one can still be hit.
	mesh->submeshes = {{0, 1, 2, 0, 1, 99}}; // the second one is broken
	mesh->Changed();
	Add("first", {0, 0, 0}).SetMesh(mesh);
	Add("second", {10, 0, 0}).SetMesh(mesh);
	EXPECT_EQ(Ahead(), "first");
	for (Vec3& vertex : mesh->vertices) vertex.y += 5;
	// Tells both colliders that share the mesh about the moved vertices. The triangle now spans y
	// = 4 to 6, so a ray at 0 misses and one at 5 hits.
	mesh->Changed();
	EXPECT_EQ(Ahead(), "");
	EXPECT_EQ(Ahead({0, 5}), "first");
	EXPECT_EQ(Ahead({10, 5}), "second");
}
