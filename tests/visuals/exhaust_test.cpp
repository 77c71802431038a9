#include <gmock/gmock.h>

#include <set>

#include "data/catalogue/database_manager.h"
#include "support/driver.h"
#include "visuals/exhaust/exhaust_builder.h"
#include "visuals/exhaust/exhaust_materials.h"
#include "visuals/exhaust/exhaust_on_scooter.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::Engine;
namespace Exhausts = Torvella::AllodolaSim::ArtisanalExhaust3DBuilder;

namespace {

constexpr ExhaustModel AllModels[] = {ExhaustModel::PadellaBox,  ExhaustModel::SiluroTouring,
									  ExhaustModel::BananaSemi,  ExhaustModel::ConiSaldati,
									  ExhaustModel::DownForward, ExhaustModel::RacingHighEnd};

/// A catalogue part that is drawn as this model.
PartData PartOf(ExhaustModel model) {
	static constexpr const char* Kinds[] = {"Padella",    "Siluro",         "Semiespansione",
											"Espansione", "Down & Forward", "High-End"};
	PartData part;
	part.kind = Kinds[int(model) - 1];
	EXPECT_EQ(ExhaustModelFor(&part), model);
	return part;
}

TEST(Exhausts, LeadFromThePortToTheirBodies) {
	const auto end = [](const Exhausts::Layout& exhaust) { return exhaust.Collector().back(); };
	EXPECT_LT(glm::distance(end(ExhaustModel::PadellaBox), Vec3(-99, -193, 25)), 0.01f);
	EXPECT_LT(glm::distance(end(ExhaustModel::SiluroTouring), Vec3(-123, -175, 25)), 0.01f);
	for (const ExhaustModel model : AllModels) {
		const Exhausts::Layout exhaust(model);
		if (!Exhausts::IsSide(model)) continue;
		EXPECT_LT(glm::distance(end(exhaust), exhaust.SideEntry()), 0.01f);
		EXPECT_NEAR(exhaust.SideEntry().z, -265.1f, 0.01f);
		EXPECT_NEAR(Exhausts::Length(exhaust.BodyPath()), exhaust.spec.BodyLength() + 2, 2.1f);
		EXPECT_NEAR(exhaust.Knots().back().s, exhaust.spec.BodyLength(), 0.01f);
	}
	const std::vector<Exhausts::Knot> welded = Exhausts::Layout(ExhaustModel::ConiSaldati).Knots();
	ASSERT_EQ(welded.size(), 16u);
	EXPECT_NEAR(welded[4].s, 92.5f, 0.01f);
	EXPECT_NEAR(welded[4].r, 27.19f, 0.01f);
}

/// Triangles that are seen from the side away from which their corners are lit. Sheets, which have two sides, are left
/// out.
int InsideOut(const Mesh& mesh) {
	int wrong = 0;
	for (const std::vector<uint32_t>& corners : mesh.submeshes) {
		std::set<std::array<uint32_t, 3>> sides;
		const auto side = [&](size_t i, bool back) {
			std::array<uint32_t, 3> t{corners[i], corners[i + (back ? 2 : 1)], corners[i + (back ? 1 : 2)]};
			std::rotate(t.begin(), std::min_element(t.begin(), t.end()), t.end());
			return t;
		};
		for (size_t i = 0; i < corners.size(); i += 3) sides.insert(side(i, false));
		for (size_t i = 0; i < corners.size(); i += 3) {
			if (sides.contains(side(i, true))) continue;
			const Vec3 a = mesh.vertices[corners[i]], b = mesh.vertices[corners[i + 1]],
					   c = mesh.vertices[corners[i + 2]];
			const Vec3 lit = mesh.normals[corners[i]] + mesh.normals[corners[i + 1]] + mesh.normals[corners[i + 2]];
			const Vec3 seen = glm::cross((b - a) * 1000.f, (c - a) * 1000.f); // mm²
			wrong += glm::dot(seen, lit) < -1e-3f;
		}
	}
	return wrong;
}

TEST(Exhausts, AreSeenFromOutside) {
	Tests::Driver game("", {.pictures = false});
	for (const ExhaustModel model : AllModels) {
		const Node& exhaust = Exhausts::BuildFull(model, Node::Create("Muro"));
		EXPECT_EQ(exhaust.Children().size(), Exhausts::HasSilencer(model) ? 2u : 1u);
		for (const MeshRenderer* renderer : exhaust.AllBelow<MeshRenderer>()) {
			const Mesh& mesh = *renderer->GetMesh();
			EXPECT_EQ(InsideOut(mesh), 0) << mesh.name;
			ASSERT_EQ(renderer->Materials().size(), mesh.submeshes.size());
			for (const Vec3 normal : mesh.normals) ASSERT_NEAR(glm::length(normal), 1, 1e-3f) << mesh.name;
		}
	}
	EXPECT_EQ(AllodolaSim::ExhaustMaterials::Get("cromo"), AllodolaSim::ExhaustMaterials::Get("cromo"));
}

/// On the scooter that ships with the game.
class ExhaustOnScooter : public testing::Test {
protected:
	ExhaustOnScooter() : game("", {.pictures = false}) { DatabaseManager::EnsureLoaded(); }
	static VehicleVisual& Scooter(const DisassemblyState* state = nullptr) {
		return VehicleVisual::CreateForRoad(*DatabaseManager::GetVehicle("allodola_ru3"), nullptr, state);
	}
	Tests::Driver game;
};

TEST_F(ExhaustOnScooter, MeetsTheCylinderAndClearsGroundAndTyre) {
	VehicleVisual& scooter = Scooter();
	Node& root = *scooter.pitchPivot;
	const Box tyre = VehicleVisual::RendBounds(*root.Find("ALD_ruota_post_pneumatico"));
	const Box cylinder = VehicleVisual::RendBounds(*root.Find("ALD_cilindro"));
	const size_t nodes = root.AllBelow<Renderer>().size();
	for (const ExhaustModel model : AllModels) {
		const PartData part = PartOf(model);
		scooter.WearExhaust(&part);
		EXPECT_FALSE(root.Find("ALD_marmitta")->GetBelow<Renderer>()->Shown());
		const Node* exhaust = root.Child(Exhausts::OnScooter);
		ASSERT_TRUE(exhaust);
		Box all;
		int inTyre = 0;
		for (const MeshRenderer* renderer : exhaust->AllBelow<MeshRenderer>())
			for (const Vec3 vertex : renderer->GetMesh()->vertices) {
				const Vec3 at = renderer->node().ToWorld(vertex);
				all.Add(at);
				const float fromAxle = glm::distance(Vec2{at.y, at.z}, Vec2{tyre.Centre().y, tyre.Centre().z});
				inTyre += at.x > tyre.min.x && at.x < tyre.max.x && fromAxle < scooter.wheelRadius;
			}
		EXPECT_EQ(inTyre, 0) << int(model);
		EXPECT_GT(all.min.y, 0.03f) << int(model);
		EXPECT_NEAR(all.max.y, std::max(cylinder.min.y + 0.006f, all.max.y), 1e-3f) << int(model);
		EXPECT_LE(root.AllBelow<Renderer>().size(), nodes + 1) << "the earlier one is gone";
	}
}

TEST_F(ExhaustOnScooter, GoesWithTheSilencerThatWasTakenOff) {
	for (const char* removed : {"ALD_marmitta", "ALD_carter_sx"}) {
		DisassemblyState state;
		state.removedParts = {removed};
		EXPECT_FALSE(Scooter(&state).pitchPivot->Child(Exhausts::OnScooter)->Active()) << removed;
	}
	EXPECT_TRUE(Scooter().pitchPivot->Child(Exhausts::OnScooter)->Active());
}

} // namespace
