/*
 * Checks two shapes built in code: a profile turned around an axis, and the tuned air filter that
 * stands in for the model's own. Filter swaps the tuned part in or out and hides or shows the
 * stock one to match.
 */
#include "visuals/room/completion_meshes.h"

#include <gtest/gtest.h>

#include "support/driver.h"
#include "visuals/scooter/model_parts.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Vec2;
using Engine::Vec3;

TEST(CompletionMeshes, ATurnedShapeHasTwoSidesAndWholeNormals) {
	Tests::Driver game("", {.pictures = false});
	Node& root = Node::Create("Radice");
	const Vec2 cup[] = {{0.02f, 0}, {0.03f, 0.1f}, {0.03f, 0.2f}};
	const auto mesh =
		WorkshopCompletionMeshes::Lathe(root, "Tazza", cup, 16, nullptr).Get<Engine::MeshRenderer>()->GetMesh();
	// Each of the 3 profile points has 17 vertices for 16 segments, as the ring's last one repeats
	// the first.
	EXPECT_EQ(mesh->vertices.size(), 3u * 17);
	// Two bands of 16 quads, each with two triangles for either side: 12 indices a quad.
	EXPECT_EQ(mesh->submeshes[0].size(), 12u * 2 * 16);
	for (const Vec3 normal : mesh->normals) EXPECT_NEAR(glm::length(normal), 1, 1e-3f);
}

TEST(CompletionMeshes, ATunedFilterReplacesTheModels) {
	Tests::Driver game("", {.pictures = false});
	Node& scooter = Node::Create("Scooter");
	Node& engine = Node::Create("ALD_carter_sx", &scooter);
	const Node& stock =
		AllodolaVisualPrim::Box(engine, "ALD_filtro_aria", {0.2f, 0.4f, 0}, Vec3(0.1f), Engine::MaterialPtr());
	// Counts direct children of the scooter only, which is where the tuned filter hangs, beside
	// the engine rather than under it.
	const auto tuned = [&] {
		int count = 0;
		for (const Node* child : scooter.Children()) count += child->name == "Filtro_aria_elaborato";
		return count;
	};
	WorkshopCompletionMeshes::Filter(&scooter, "cono");
	WorkshopCompletionMeshes::Filter(&scooter, "tromboncino");
	EXPECT_EQ(tuned(), 1);
	EXPECT_EQ(scooter.Child("Filtro_aria_elaborato")->Position(), stock.Position());
	EXPECT_FALSE(stock.Get<Engine::MeshRenderer>()->Shown());
	WorkshopCompletionMeshes::Filter(&scooter, "airbox_mod");
	EXPECT_EQ(tuned(), 0);
	EXPECT_TRUE(stock.Get<Engine::MeshRenderer>()->Shown());

	// Hanging on the scooter, a tuned filter wouldn't vanish with the engine, so none may be made
	// while the stock one's parent is inactive.
	engine.SetActive(false); // taken out of the frame, and the filter with it
	WorkshopCompletionMeshes::Filter(&scooter, "cono");
	EXPECT_EQ(tuned(), 0);
}
