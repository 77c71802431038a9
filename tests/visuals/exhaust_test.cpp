/*
 * Checks the exhausts at three depths: the layout as bare geometry, the meshes built from it, and
 * the result worn by the catalogue scooter among its other parts. The layout needs no running
 * game, while tests that build nodes start a driver without pictures first. Tests on the scooter
 * share a fixture that loads the catalogue before a vehicle is looked up, and they find the
 * exhaust by its node name under the pitch pivot. That node has to be looked up again after each
 * change of exhaust.
 */
#include <gmock/gmock.h>

#include <set>

#include "data/catalogue/database_manager.h"
#include "engine/rays/collider.h"
#include "engine/render/card/mesh_levels.h"
#include "simulation/engine/build_factory.h"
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
	// Indexed by the model's value less one, so the order of these names must follow the numbering
	// of the enum; a value of 0 would index before the start.
	static constexpr const char* Kinds[] = {"Padella",    "Siluro",         "Semiespansione",
											"Espansione", "Down & Forward", "High-End"};
	PartData part;
	part.kind = Kinds[int(model) - 1];
	// Checks that the kind leads back to the model that was asked for, so a wrong row in the table
	// fails here and not later as a puzzling shape.
	EXPECT_EQ(ExhaustModelFor(&part), model);
	return part;
}

TEST(Exhausts, LeadFromThePortToTheirBodies) {
	// Takes a layout, but may be called with a bare model, which converts to one. The collector's
	// last point is where the body has to take over.
	const auto end = [](const Exhausts::Layout& exhaust) { return exhaust.Collector().back(); };
	EXPECT_LT(glm::distance(end(ExhaustModel::PadellaBox), Vec3(-99, -193, 25)), 0.01f);
	EXPECT_LT(glm::distance(end(ExhaustModel::SiluroTouring), Vec3(-123, -175, 25)), 0.01f);
	for (const ExhaustModel model : AllModels) {
		const Exhausts::Layout exhaust(model);
		if (!Exhausts::IsSide(model)) continue;
		EXPECT_LT(glm::distance(end(exhaust), exhaust.SideEntry()), 0.01f);
		EXPECT_NEAR(exhaust.SideEntry().z, -265.1f, 0.01f);
		// The tolerance around the added 2 lets the path be from 0.1 shorter to 4.1 longer than
		// the body.
		EXPECT_NEAR(Exhausts::Length(exhaust.BodyPath()), exhaust.spec.BodyLength() + 2, 2.1f);
		EXPECT_NEAR(exhaust.Knots().back().s, exhaust.spec.BodyLength(), 0.01f);
	}
	const std::vector<Exhausts::Knot> welded = Exhausts::Layout(ExhaustModel::ConiSaldati).Knots();
	// Ends the test when the count is off, since the fifth knot is read next.
	ASSERT_EQ(welded.size(), 16u);
	EXPECT_NEAR(welded[4].s, 92.5f, 0.01f);
	EXPECT_NEAR(welded[4].r, 27.19f, 0.01f);
}

/// Triangles that are seen from the side away from which their corners are lit. Sheets, which have two sides, are left
/// out.
int InsideOut(const Mesh& mesh) {
	int wrong = 0;
	for (const std::vector<uint32_t>& corners : mesh.submeshes) {
		// Each triangle is turned until its smallest index leads, which keeps its winding: (7, 2,
		// 5) and (5, 7, 2) both become (2, 5, 7), while the reverse of either becomes (2, 7, 5).
		std::set<std::array<uint32_t, 3>> sides;
		const auto side = [&](size_t i, bool back) {
			std::array<uint32_t, 3> t{corners[i], corners[i + (back ? 2 : 1)], corners[i + (back ? 1 : 2)]};
			std::rotate(t.begin(), std::min_element(t.begin(), t.end()), t.end());
			return t;
		};
		for (size_t i = 0; i < corners.size(); i += 3) sides.insert(side(i, false));
		for (size_t i = 0; i < corners.size(); i += 3) {
			// A sheet is recognised by a reverse triangle on the same three vertices in the same
			// submesh. Two faces with vertices of their own are judged one by one.
			if (sides.contains(side(i, true))) continue;
			const Vec3 a = mesh.vertices[corners[i]], b = mesh.vertices[corners[i + 1]],
					   c = mesh.vertices[corners[i + 2]];
			const Vec3 lit = mesh.normals[corners[i]] + mesh.normals[corners[i + 1]] + mesh.normals[corners[i + 2]];
			// In millimetres a right angle with sides of 1 mm gives 1 and not 1e-6, so the
			// threshold below can tell it from rounding. A triangle without area gives 0 and is
			// not counted.
			const Vec3 seen = glm::cross((b - a) * 1000.f, (c - a) * 1000.f); // mm²
			wrong += glm::dot(seen, lit) < -1e-3f;
		}
	}
	return wrong;
}

TEST(Exhausts, AreSeenFromOutside) {
	Tests::Driver game("", {.pictures = false});
	for (const ExhaustModel model : AllModels) {
		Node& exhaust = Exhausts::BuildFull(model, Node::Create("Muro"));
		// A silencer is a child of its own beside the rest, hence the second one.
		EXPECT_EQ(exhaust.Children().size(), Exhausts::HasSilencer(model) ? 2u : 1u);
		EXPECT_LT(exhaust.Find("Staffa")->Get<MeshRenderer>()->GetMesh()->TriangleCount(), MeshLevels::FewestTriangles)
			<< "flat bars don't survive being drawn with fewer";
		for (const MeshRenderer* renderer : exhaust.AllBelow<MeshRenderer>()) {
			const Mesh& mesh = *renderer->GetMesh();
			// The division drops fractions: a mesh of fewer than 200 triangles may have none
			// wrong, one of 1000 at most five.
			EXPECT_LE(InsideOut(mesh), int(mesh.TriangleCount() / 200)) << mesh.name << ": only folds of tight bends";
			ASSERT_EQ(renderer->Materials().size(), mesh.submeshes.size());
			for (const Vec3 normal : mesh.normals) ASSERT_NEAR(glm::length(normal), 1, 1e-3f) << mesh.name;
		}
	}
	EXPECT_EQ(AllodolaSim::ExhaustMaterials::Get("cromo"), AllodolaSim::ExhaustMaterials::Get("cromo"));
}

/// On the scooter that ships with the game.
class ExhaustOnScooter : public testing::Test {
protected:
	// The driver is a member and so is built before this body runs; the catalogue is loaded with
	// the game already up.
	ExhaustOnScooter() : game("", {.pictures = false}) { DatabaseManager::EnsureLoaded(); }
	static VehicleVisual& Scooter(const DisassemblyState* state = nullptr) {
		return VehicleVisual::CreateForRoad(*DatabaseManager::GetVehicle("allodola_ru3"), nullptr, state);
	}
	Tests::Driver game;
};

/// Names of what the exhaust's edges run through.
std::set<std::string> CutThrough(const Node& exhaust) {
	std::set<std::string> cut;
	for (const MeshRenderer* renderer : exhaust.AllBelow<MeshRenderer>()) {
		const Mesh& mesh = *renderer->GetMesh();
		for (const std::vector<uint32_t>& corners : mesh.submeshes)
			for (size_t i = 0; i < corners.size(); i += 3) {
				// One edge of each triangle is followed, from its first corner to its second, in
				// world space, where the rays are cast.
				const Vec3 from = renderer->node().ToWorld(mesh.vertices[corners[i]]);
				const Vec3 edge = renderer->node().ToWorld(mesh.vertices[corners[i + 1]]) - from;
				// An edge without length has no direction, and normalising it would give NaN.
				if (glm::length(edge) < 1e-5f) continue;
				// The ray ends where the edge ends, so parts further along the same line are not
				// reported.
				for (const auto& hit : Rays::CastAll({from, glm::normalize(edge)}, glm::length(edge)))
					cut.insert(hit.collider->node().name);
			}
	}
	return cut;
}

TEST_F(ExhaustOnScooter, MeetsTheCylinderAndNothingElse) {
	VehicleVisual& scooter = Scooter();
	Node& root = *scooter.pitchPivot;
	const size_t renderers = root.AllBelow<Renderer>().size();
	// Only parts that are shown and do not belong to the exhaust get a collider, so an exhaust
	// cannot hit itself. Once is enough, as the rest of the scooter stays while exhausts are
	// swapped.
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>())
		if (renderer->Shown() && !renderer->node().IsBelow(*root.Child(Exhausts::OnScooter)))
			renderer->node().Add<Collider>().SetMesh(renderer->GetMesh());
	for (const ExhaustModel model : AllModels) {
		const PartData part = PartOf(model);
		scooter.WearExhaust(&part);
		const Node* exhaust = root.Child(Exhausts::OnScooter);
		ASSERT_TRUE(exhaust);
		EXPECT_LE(root.AllBelow<Renderer>().size(), renderers + 1) << "the earlier one is gone";
		std::set<std::string> cut = CutThrough(*exhaust);
		// The number of erased names shows that the cylinder was met, and the same call takes it
		// off the list that must be empty below.
		EXPECT_EQ(cut.erase("ALD_cilindro"), 1u) << int(model) << ": its studs pass through the flange";
		// These two may be cut or not; they are dropped without asking.
		for (const char* nut : {"ALD_collettore_scarico__hex_01", "ALD_collettore_scarico__hex_02"}) cut.erase(nut);
		EXPECT_THAT(cut, testing::IsEmpty()) << int(model);
		for (const MeshRenderer* renderer : exhaust->AllBelow<MeshRenderer>())
			EXPECT_GT(renderer->MeshBounds().min.y, 0.06f) << int(model) << " touches the ground";
	}
	// The scooter's own pieces stay in the tree and are merely not shown, so they must still be
	// found by name.
	for (const char* stock : {"ALD_marmitta", "ALD_marmitta__hex_01", "ALD_terminale_scarico__vite_01"})
		EXPECT_FALSE(root.Find(stock)->GetBelow<Renderer>()->Shown()) << stock;
}

TEST_F(ExhaustOnScooter, GoesWithTheSilencerThatWasTakenOff) {
	// Each name is tried on a new scooter, so either removal has to be enough by itself. The
	// exhaust's node remains and is just inactive.
	for (const char* removed : {"ALD_marmitta", "ALD_carter_sx"}) {
		DisassemblyState state;
		state.removedParts = {removed};
		EXPECT_FALSE(Scooter(&state).pitchPivot->Child(Exhausts::OnScooter)->Active()) << removed;
	}
	EXPECT_TRUE(Scooter().pitchPivot->Child(Exhausts::OnScooter)->Active());
}

TEST_F(ExhaustOnScooter, IsThatOfItsOwnVehicle) {
	SaveData career;
	// Shared because the career's list holds the same vehicle; the part installed below is thus
	// seen through both.
	const auto parked = std::make_shared<OwnedVehicle>();
	parked->uid = "parked";
	parked->vehicleId = "allodola_ru3";
	career.vehicles.push_back(parked);
	AllodolaBuildFactory::InstallPart(career, *parked, "scarico_egig_egig_unico");
	const Node& root = *VehicleVisual::CreateForRace(*DatabaseManager::GetVehicle("allodola_ru3"), nullptr, nullptr,
													 &career, parked.get())
							.pitchPivot;
	EXPECT_EQ(root.Child(Exhausts::OnScooter)->Children()[0]->name, "Scarico_6_Espansione Racing High-End");
}

} // namespace
