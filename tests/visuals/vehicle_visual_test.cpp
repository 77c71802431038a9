/*
 * Checks how a vehicle is built from its model file: the scooter has to stand on its wheels and
 * face forwards whatever pose the model was saved in, and boxes take its place when the model will
 * not do. The fixture puts together a small model in memory, which a test may alter and must then
 * write out with Ship before it creates a vehicle. Painting, shared materials and the size of
 * hidden parts are checked as well.
 */
#include "visuals/scooter/vehicle_visual.h"

#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "engine/render/effects.h"
#include "engine/render/model.h"
#include "support/driver.h"
#include "visuals/material_library.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/scooter/paint_booth.h"

using namespace Torvella;
using namespace Torvella::Engine;
namespace Booth = Torvella::AllodolaSim::PaintBoothSystem;

namespace {

/// A scooter of few boxes in place of the real model. Its author left it upside down and facing backwards.
class AScooter : public testing::Test {
protected:
	// Both differ from the catalogue's values below, so a check can tell which of the two sources
	// was used.
	static constexpr float TyreRadius = 0.21f, Wheelbase = 1.2f;

	AScooter() {
		vehicle.id = "allodola_ru3";
		vehicle.type = "Allodola";
		vehicle.wheelRadiusM = 0.3f; // the catalogue's; the model knows better
		vehicle.wheelbaseM = 1.18f;

		// The root has no mesh of its own. Its offset, like its rotation, has to be undone when
		// the scooter is placed.
		const int root = Add("Scooter", -1, {5, 1, 2}, Vec3(0));
		model.parts[size_t(root)].rotation = Euler(0, 0, 180) * Euler(0, 180, 0);
		for (const std::string side : {"post", "ant"}) {
			const std::string wheel = "ALD_ruota_" + side + "_";
			// The cap hangs on the hub, but the tyre beside it on the root, so turning a wheel has
			// to reach parts in different branches.
			const int hub = Add(wheel + "mozzo", root, {0, 0, side == "ant" ? Wheelbase : 0}, Vec3(0.05f));
			Add(wheel + "cappellotto", hub, Vec3(0), Vec3(0.03f));
			Add(wheel + "pneumatico", root, {0, 0, side == "ant" ? Wheelbase : 0},
				{0.08f, 2 * TyreRadius, 2 * TyreRadius});
		}
		const int body = Add("ALD_scocca", root, {0, 0.4f, 0.6f}, {0.3f, 0.4f, 0.8f});
		Add("ALD_serbatoio", body, Vec3(0), Vec3(0.1f));
		Add("ALD_cofano_dx", root, {0.18f, 0.25f, 0.2f}, {0.04f, 0.2f, 0.3f});
		Add("ALD_sella", root, {0, 0.6f, 0.3f}, {0.2f, 0.1f, 0.5f});
		Add("ALD_cuffia_manubrio", root, {0, 0.8f, 1}, Vec3(0.1f));
		Add("ALD_cavalletto", root, {0, -0.1f, 0.5f}, {0.3f, 0.2f, 0.02f});
	}
	~AScooter() override { Resources::SetFolder(""); }

	// Returns the place of the new part in the list, by which later parts name it as their parent.
	// A size of zero gives a part without a mesh.
	int Add(std::string name, int parent, Vec3 position, Vec3 size) {
		MeshPtr mesh;
		if (size != Vec3(0)) {
			// Scales a copy, so that the cube the mesh came from keeps its size.
			mesh = Mesh::Cube()->Copy(name);
			for (Vec3& vertex : mesh->vertices) vertex *= size;
			mesh->Changed();
		}
		model.parts.push_back({.name = std::move(name),
							   .parent = parent,
							   .position = position,
							   .mesh = mesh,
							   .materials = {MaterialLibrary::Get("TV_Wall")}});
		return int(model.parts.size()) - 1;
	}
	// Writes the model as it is at this moment; later edits do not reach the file. The destructor
	// sets the resource folder back.
	void Ship() {
		Files::WriteWhole(game.DataFolder() / "content/Models/Allodolina_Vuvoderad_RU3.glb", model.ToGlb());
		Resources::SetFolder(game.DataFolder() / "content");
	}

	Tests::Driver game;
	Model model;
	VehicleData vehicle;
};

TEST_F(AScooter, StandsOnItsWheelsHoweverTheModelLies) {
	Ship();
	Node& lift = Node::Create("Lift");
	lift.SetPose({3, 0.5f, -2}, Euler(0, 90, 0)); // its front along x
	DisassemblyState state;
	// A name that the model does not have must be passed over without harm.
	state.removedParts = {"ALD_serbatoio", "no such part"};
	VehicleVisual& scooter = VehicleVisual::CreateForRoad(vehicle, &lift, &state);
	Node& pivot = *scooter.pitchPivot;

	EXPECT_NEAR(scooter.wheelRadius, TyreRadius, 1e-4f);
	ASSERT_EQ(scooter.rearWheels.size() + scooter.frontWheels.size(), 2u);
	const Vec3 rear = scooter.rearWheels[0]->Position(), front = scooter.frontWheels[0]->Position();
	// The axle is one radius above the lift, so the tyre just touches its origin. After the turn
	// by 90 degrees the front wheel lies along the world's x, hence Right.
	EXPECT_LT(glm::distance(rear, lift.Position() + Up * TyreRadius), 1e-3f);
	EXPECT_LT(glm::distance(front, rear + Right * Wheelbase), 1e-3f);
	EXPECT_GT(pivot.Find("ALD_sella")->Position().y, rear.y + 0.5f);
	EXPECT_EQ(scooter.handlebar.Get(), pivot.Find("ALD_cuffia_manubrio"));
	EXPECT_FALSE(pivot.Find("ALD_serbatoio")->Active());

	// Its top goes forwards, and the cap on the hub turns with it.
	const Node& cap = *pivot.Find("ALD_ruota_post_cappellotto");
	EXPECT_EQ(cap.Parent()->name, "ALD_ruota_post_mozzo");
	// Notes the point 1 m above the axle in the cap's own space. After a quarter turn forwards the
	// same point has to be 1 m ahead of the axle.
	const Vec3 top = cap.ToLocal(rear + Up);
	scooter.Spin(90, 0);
	EXPECT_LT(glm::distance(cap.ToWorld(top), rear + Right), 1e-3f);
	scooter.SetPitchRad(0.1f);
	EXPECT_GT(scooter.frontWheels[0]->Position().y, front.y);
}

TEST_F(AScooter, FoldsItsStandForTheRaceAlone) {
	Ship();
	// With two opposite headings, a fold worked out along the world's axes would go the wrong way
	// in one of them.
	for (const float heading : {0.f, 180.f}) {
		Node& start = Node::Create("Start");
		start.SetRotation(Euler(0, heading, 0));
		const auto stand = [&](VehicleVisual& scooter) {
			return start.ToLocal(VehicleVisual::RendBounds(*scooter.pitchPivot->Find("ALD_cavalletto")).Centre());
		};
		const Vec3 folded = stand(VehicleVisual::CreateForRace(vehicle, &start, nullptr));
		const Vec3 down = stand(VehicleVisual::CreateForRoad(vehicle, &start, nullptr));
		// Folding moves the middle of the stand up and back, by more than 5 cm each, as seen from
		// the start.
		EXPECT_GT(folded.y, down.y + 0.05f);
		EXPECT_LT(folded.z, down.z - 0.05f);
	}
}

TEST_F(AScooter, IsBuiltOfBoxesWhereTheModelWillNotDo) {
	std::erase_if(model.parts, [](const Model::Part& part) { return part.name == "ALD_ruota_ant_pneumatico"; });
	// Parents are places in the list, and the removal above has shifted them. Hanging everything
	// on the root at 0 makes the model valid again, if still without its front tyre.
	for (Model::Part& part : model.parts) part.parent = part.name == "Scooter" ? -1 : 0;
	Ship();
	VehicleVisual& scooter = VehicleVisual::CreateForRoad(vehicle, nullptr, nullptr);
	EXPECT_FALSE(scooter.node().Find("Modello_Allodolina_Vuvoderad_RU3"));
	// With no tyre to measure, the catalogue's radius applies.
	EXPECT_EQ(scooter.wheelRadius, vehicle.wheelRadiusM);
	EXPECT_TRUE(scooter.handlebar);

	vehicle.type = "Auto";
	VehicleVisual& car = VehicleVisual::CreateForRace(vehicle, nullptr, nullptr);
	EXPECT_EQ(car.rearWheels.size(), 2u);
	EXPECT_EQ(car.frontWheels.size(), 2u);
	EXPECT_FALSE(car.handlebar);
}

TEST_F(AScooter, IsPaintedAndGetsItsFactoryLookBack) {
	Ship();
	Node& root = *VehicleVisual::CreateForRoad(vehicle, nullptr, nullptr).pitchPivot;
	const auto colour = [&](const char* part) {
		const auto* entry = root.Find(part)->Get<MeshRenderer>()->GetOverrides().Find("_BaseColor");
		// All zeros stands for a part without an override, which shows the colour of its material.
		return entry ? Colour{entry->value.r, entry->value.g, entry->value.b} : Colour{0, 0, 0, 0};
	};
	const Colour black{0.04f, 0.04f, 0.05f}, yellow{0.96f, 0.78f, 0.1f}, factory{0, 0, 0, 0};
	PaintState paint;
	paint.colorName = "Nero";
	paint.main = black;
	paint.second = yellow;
	paint.bicolor = true;
	paint.raceNumber = 12;
	// The second pass has to find the same three parts and replace the number; otherwise there
	// would be more than two texts below.
	for (int i = 0; i < 2; ++i) EXPECT_EQ(Booth::Apply(&root, &paint), 3);
	EXPECT_EQ(colour("ALD_scocca"), black);
	EXPECT_EQ(colour("ALD_cofano_dx"), yellow);
	EXPECT_EQ(colour("ALD_serbatoio"), factory); // nested in the body, but no part of it

	const auto digits = root.AllBelow<TextMesh>();
	ASSERT_EQ(digits.size(), 2u);
	EXPECT_EQ(digits[0]->text, "12");
	EXPECT_EQ(digits[0]->colour, black);
	// The cowl's middle is at 0.18 and half its width is 0.02, so its face is at 0.2; the digits
	// stand 8 mm off it.
	EXPECT_NEAR(root.ToLocal(digits[0]->node().Position()).x, 0.2f + 0.008f, 1e-3f); // just off the cowl
	EXPECT_GT(glm::dot(digits[0]->node().ForwardAxis(), -root.RightAxis()), 0.99f);  // read from outside

	// With this name Apply clears instead of painting. The number goes too, although it is still
	// set to 12.
	paint.colorName = "Originale";
	EXPECT_EQ(Booth::Apply(&root, &paint), 0);
	EXPECT_EQ(colour("ALD_scocca"), factory);
	EXPECT_FALSE(root.Child("NumeroGara"));
}

TEST(MaterialLibrary, KeepsOneMaterialForEachNameEvenUnknownOnes) {
	Tests::Driver game;
	const MaterialPtr unknown = MaterialLibrary::Get("no such material");
	EXPECT_EQ(unknown, MaterialLibrary::Get("no such material"));
	// An unknown name falls back to this material, so the name on the result is not the one that
	// was asked for.
	EXPECT_EQ(unknown->name, "TV_Asphalt");
	EXPECT_NE(unknown, MaterialLibrary::Get("TV_Chrome"));
}

TEST(ModelParts, HiddenPartsStillHaveTheirSize) {
	namespace Parts = AllodolaSim::AllodolaModelParts;
	Tests::Driver game;
	Node& root = Node::Create("Scooter");
	// Moved and turned, so that bounds measured in world space could not pass for those in the
	// root's own space.
	root.SetPose({4, 0, 0}, Euler(0, 90, 0));
	AllodolaSim::AllodolaVisualPrim::Box(root, "ALD_sella", {0, 1, 2}, {0.2f, 0.1f, 0.6f}, nullptr);
	Parts::SetVisible(&root, "ALD_sella", false);
	Box seat;
	ASSERT_TRUE(Parts::LocalBounds(&root, "ALD_sella", seat));
	EXPECT_LT(glm::distance(seat.Centre(), Vec3(0, 1, 2)), 1e-4f);
	EXPECT_LT(glm::distance(seat.Size(), Vec3(0.2f, 0.1f, 0.6f)), 1e-4f);
	// A part that does not exist is reported by the result and has no size.
	EXPECT_FALSE(Parts::LocalBounds(&root, "ALD_faro", seat));
}

} // namespace
