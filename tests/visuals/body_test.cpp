/*
 * Checks the reading of the body's measurements and the changes made to the scooter's model with
 * trim, mirror, engine parts and mudguard. One fixture ships its own measurements as JSON, the
 * other builds a real road scooter from the catalogue. Many changes are applied twice on purpose:
 * a second pass must neither move a part again nor add a second copy, and what can be taken off
 * must leave the model as it was.
 */
#include <gmock/gmock.h>

#include "data/catalogue/database_manager.h"
#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "support/driver.h"
#include "visuals/scooter/body/body_engine.h"
#include "visuals/scooter/body/body_fixes.h"
#include "visuals/scooter/body/body_mudguard.h"
#include "visuals/scooter/body/body_probe.h"
#include "visuals/scooter/body/body_trim.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

namespace {

/// With a body probe of its own in place of the one that ships.
class ABodyProbe : public testing::Test {
protected:
	ABodyProbe() : game("", {.pictures = false}) {}
	// The resource folder and the loaded probe are shared and outlive the test, so both are put
	// back.
	~ABodyProbe() override {
		Resources::SetFolder("");
		AllodolaBodyProbe::Reset();
	}
	// Writes the file under the name the loader looks for, then points the resources at it. The
	// reset comes last because a probe is kept once loaded; without it a second call in one test
	// would still give the first one's data.
	void Ship(const std::string& json) {
		Files::WriteWhole(game.DataFolder() / ("content/" + std::string(AllodolaBodyProbe::Resource) + ".json"), json);
		Resources::SetFolder(game.DataFolder() / "content");
		AllodolaBodyProbe::Reset();
	}
	Tests::Driver game;
};

TEST_F(ABodyProbe, TellsWhereTheBodyIs) {
	// The seat's heights pair with its z values. The shield has heights but nothing to go with
	// them, so it doesn't count as present. The front is a grid, one row of depths for each y: 1
	// and 0.9 at 0.4, then 1.2 and 1.1 at 0.6.
	Ship(R"({"seatZ": [0, 0.2, 0.4], "seatTopY": [0.6, 0.7, 0.7], "shieldY": [0.5],
			 "frontY": [0.4, 0.6], "frontX": [0, 0.1], "frontZ": [1, 0.9, 1.2, 1.1], "tubeMax": {"x": 0, "y": 1, "z": 0}})");
	const auto probe = AllodolaBodyProbe::Load();
	ASSERT_TRUE(probe);
	EXPECT_TRUE(probe->HasSeat());
	EXPECT_FALSE(probe->HasShield());
	// 0.1 lies halfway between z 0 and 0.2, so the height is halfway between 0.6 and 0.7. Outside
	// the table the end values hold.
	EXPECT_NEAR(probe->SeatTop(0.1f), 0.65f, 1e-5f);
	EXPECT_EQ(probe->SeatTop(-1), 0.6f);
	EXPECT_EQ(probe->SeatTop(1), 0.7f);
	ASSERT_TRUE(probe->HasNose());
	// The sides are mirrored, so x -0.05 counts as 0.05. That is the middle of the grid both ways,
	// and the mean of 1, 0.9, 1.2 and 1.1 is 1.05.
	EXPECT_NEAR(probe->ShieldFront(0.5f, -0.05f), 1.05f, 1e-3f);
	EXPECT_NEAR(probe->ShieldFront(0.9f, 0.3f), 1.1f, 1e-3f) << "beyond its edges it goes on as it ended";

	Ship("{ broken");
	EXPECT_FALSE(AllodolaBodyProbe::Load());
}

TEST_F(ABodyProbe, LiftsPartsThatSitTooLow) {
	// Names and figures pair by position. The second name matches no node and is passed over
	// without shifting the others, and the third has no figure left.
	Ship(R"({"fixName": ["ALD_sella", "no such part", "ALD_faro"], "fixDy": [0.01, 0.02]})");
	Node& scooter = Node::Create("Scooter");
	const Node& seat = Node::Create("ALD_sella", &scooter);
	const Node& lamp = Node::Create("ALD_faro", &scooter);
	AllodolaBodyFixes::Apply(&scooter, NodesByName(scooter));
	EXPECT_NEAR(seat.Position().y, 0.01f, 1e-6f);
	EXPECT_EQ(lamp.Position().y, 0) << "it has no figure";
}

/// The scooter that ships with the game, with what the game does to a new one.
class BodyOfTheScooter : public testing::Test {
protected:
	BodyOfTheScooter() : game("", {.pictures = false}) {
		DatabaseManager::EnsureLoaded();
		root = VehicleVisual::CreateForRoad(*DatabaseManager::GetVehicle("allodola_ru3"), nullptr, nullptr).pitchPivot;
	}
	// The part must exist and carry a mesh renderer with a mesh; a wrong name ends in a null
	// pointer, not in a failed check.
	const Mesh& MeshOf(const char* part) { return *root->Find(part)->Get<MeshRenderer>()->GetMesh(); }
	size_t Nodes() const { return NodesByName(*root).size(); }

	Tests::Driver game;
	Handle<Node> root;
};

TEST_F(BodyOfTheScooter, IsTrimmedOnceHoweverOftenItIsDone) {
	// The new scooter already wears its trim, so these readings show a second pass at once: an
	// edge pushed out again, a strip raised again or nodes added.
	const Vec3 edge = MeshOf("ALD_bordo_scudo").vertices[0];
	const float strip = root->Find("ALD_listello_pedana_1")->Position().y;
	const size_t nodes = Nodes(), renderers = root->AllBelow<Renderer>().size();
	AllodolaDetailFixes::Apply(root.Get());
	AllodolaDetailFixes::ApplyTrimOnly(root.Get());
	EXPECT_EQ(MeshOf("ALD_bordo_scudo").vertices[0], edge);
	EXPECT_EQ(MeshOf("ALD_leva_dx").submeshes.size(), 1u);
	EXPECT_EQ(root->Find("ALD_listello_pedana_1")->Position().y, strip);
	EXPECT_EQ(Nodes(), nodes);
	EXPECT_EQ(root->AllBelow<Renderer>().size(), renderers);
	EXPECT_TRUE(root->Find("ALD_blocchetto_chiave"));
	EXPECT_TRUE(root->Find("Listello_alluminio_6"));
}

TEST_F(BodyOfTheScooter, WearsItsMirrorOnTheHandlebar) {
	const size_t nodes = Nodes();
	// Putting it on twice and taking it off once must bring back the first node count, so the
	// second call can't add another mirror.
	for (int i = 0; i < 2; ++i) AllodolaDetailFixes::ApplyMirror(root.Get(), true);
	const Node* mirror = root->Find("ALD_specchietto_sx");
	ASSERT_TRUE(mirror);
	EXPECT_EQ(mirror->Parent()->name, "ALD_cuffia_manubrio") << "it turns with it";
	// Measured in the scooter's own space, where the mirror belongs on the negative x side.
	EXPECT_LT(root->ToLocal(mirror->GetBelow<Renderer>()->MeshBounds().Centre()).x, -0.15f);
	AllodolaDetailFixes::ApplyMirror(root.Get(), false);
	EXPECT_EQ(Nodes(), nodes);
}

TEST_F(BodyOfTheScooter, CanWearTheStandsEngineParts) {
	const NodeMap parts = NodesByName(*root);
	EXPECT_FALSE(AllodolaRealEngine::Apply(*root, parts)) << "switched off";
	AllodolaRealEngine::Enabled = true;
	// The map was made before the first pass and knows none of the nodes that pass added, yet the
	// second must still succeed.
	for (int i = 0; i < 2; ++i) EXPECT_TRUE(AllodolaRealEngine::Apply(*root, parts));
	// Switched off before the ASSERT below, which would leave the test early and keep the shared
	// switch on for others.
	AllodolaRealEngine::Enabled = false;
	const Node* cowl = root->Find("MV_m1_cuffia");
	ASSERT_TRUE(cowl);
	// The simple part stays in the tree and is only hidden, so it can still be found and measured
	// against.
	EXPECT_FALSE(root->Find("ALD_cilindro")->Get<Renderer>()->Shown());
	const Vec3 simple = VehicleVisual::RendBounds(*root->Find("ALD_cuffia_cilindro")).Centre();
	EXPECT_LT(glm::distance(VehicleVisual::RendBounds(*cowl).Centre(), simple), 0.05f);
	AllodolaRealEngine::Remove(*root);
	EXPECT_FALSE(root->Find("MV_m1_cuffia"));
}

TEST_F(BodyOfTheScooter, CanWearASheetMetalMudguard) {
	const Box tyre = VehicleVisual::RendBounds(*root->Find("ALD_ruota_ant_pneumatico"));
	// The names are gathered afresh for each pass, so the second sees what the first has changed.
	for (int i = 0; i < 2; ++i) AllodolaFrontFender::Apply(*root, NodesByName(*root));
	const Box mudguard = VehicleVisual::RendBounds(*root->Find("ALD_parafango_ant"));
	EXPECT_EQ(MeshOf("ALD_parafango_ant").name, "Parafango_Anteriore_Procedurale");
	// The height follows the tyre measured above and not a fixed figure, leaving 0.026 above the
	// tyre's top.
	EXPECT_NEAR(mudguard.max.y, tyre.max.y + 0.026f, 0.002f);
	EXPECT_NEAR(mudguard.Size().x, 0.199f, 0.001f);
	EXPECT_TRUE(root->Find("ALD_collare_forcella"));
}

} // namespace
