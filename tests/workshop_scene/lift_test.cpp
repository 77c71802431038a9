/*
 * Writes a small scooter model and its manifest to files, has DetailedVehicleView load them, and
 * checks the bench layout, the screws, the highlighting, and the guide and hands that work on the
 * view. The fixture's constructor fills model and manifest in memory, and a test may alter them
 * until it calls Show, which writes both files and creates the view. After that a test changes
 * view.logic or heldElsewhere and calls Refresh before it reads positions. The last test needs no
 * view and builds workbench parts alone.
 */
#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/render/model.h"
#include "support/driver.h"
#include "workshop_scene/lift/screen/colour_guide.h"
#include "workshop_scene/lift/workbench/workbench.h"

using namespace Torvella;
using namespace Torvella::Engine;
using testing::ElementsAre;

namespace {

/// A lift with a scooter of seven boxes on it, "A" to "G". A screw holds each; "B" lies under "A".
class Lift : public testing::Test {
protected:
	// The lettered boxes stand 0.2 apart along z, so D is at 0.6 and G at 1.2. Each brings three
	// model parts: the box, its screw 0.06 above the centre, and an axis node 0.14 above the
	// screw, which makes the axis point straight up.
	Lift() {
		vehicle.id = "allodola_ru3";
		AddPart("ALD_ruota_post_mozzo", Vec3(0));
		AddPart("ALD_ruota_ant_mozzo", {0, 0, 1.2f});
		for (char name = 'A'; name <= 'G'; ++name) {
			const Vec3 place{0, 0.3f, 0.2f * float(name - 'A')};
			AddPart(std::string(1, name), place);
			AddPart(std::string("vite_") + name, place + Vec3(0, 0.06f, 0), Vec3(0.01f));
			AddPart(std::string("vite_") + name + "__asse", place + Vec3(0, 0.2f, 0), Vec3(0));
			const std::string part(1, name);
			DPart& definition = manifest.parts.emplace_back();
			definition.name = part;
			definition.label = "Pezzo " + part;
			definition.fasteners = {"vite_" + part};
			DFastener& screw = manifest.fasteners.emplace_back();
			screw.name = "vite_" + part;
			screw.holds = part;
			screw.thread = "M8";
			screw.length_mm = 10;
		}
		// The manifest holds just the lettered parts, so index 1 is "B". The model's list also has
		// the root, hubs, screws and axis nodes, and its indices differ.
		manifest.parts[1].depends_on = {"A"};
	}
	// Show points Resources at this test's folder, and that setting would outlive the fixture and
	// reach the tests after it.
	~Lift() override { Resources::SetFolder(""); }

	// Takes a place in the scooter's space and stores it relative to the parent. An "__asse" node
	// hangs on the part added last, so it must follow its screw directly: with vite_A at height
	// 0.36 and its axis node at 0.5, the stored offset is 0.14. Other parts hang on the root,
	// which the first call creates. A size of zero gives a node without a mesh that only marks a
	// place.
	void AddPart(const std::string& name, Vec3 place, Vec3 size = Vec3(0.1f)) {
		MeshPtr mesh;
		if (size != Vec3(0)) {
			// The cube mesh is shared, so the scaling is done on a copy.
			mesh = Mesh::Cube()->Copy(name);
			for (Vec3& vertex : mesh->vertices) vertex *= size;
			mesh->Changed();
		}
		const int parent = name.ends_with("__asse") ? int(model.parts.size()) - 1 : 0;
		if (model.parts.empty()) model.parts.emplace_back().name = "Scooter";
		const Vec3 from = parent ? model.parts[size_t(parent)].position : Vec3(0);
		// Taken only after the root has been added, since a growing vector would leave the
		// reference dangling.
		Model::Part& part = model.parts.emplace_back();
		part.name = name;
		part.parent = parent;
		part.position = place - from;
		part.mesh = mesh;
		part.materials = {Material::Create("Vernice", Colour(0.8f, 0.4f, 0.2f), 0, 0.5f)};
	}
	// Returns null when the files or the vehicle cannot be used. The tests pass temporaries as the
	// state, so its address holds only for the duration of the call.
	DetailedVehicleView* Show(const DisassemblyState& state = {}) {
		const std::string path = game.DataFolder() / "content/Models/Allodolina_Vuvoderad_RU3";
		Files::WriteWhole(path + ".glb", model.ToGlb());
		Files::WriteWhole(path + "_manifest.json", manifestText.empty() ? WriteJson(manifest) : manifestText);
		Resources::SetFolder(game.DataFolder() / "content");
		return DetailedVehicleView::Create(&vehicle, anchor, {1, 0.4f, 2}, Forward, &state);
	}
	// The middle of the part's underside, which is the point that rests on the floor or bench
	// whatever the part's height.
	static Vec3 Foot(const DetailedVehicleView& view, std::string_view part) {
		const Box box = DetailedVehicleView::PartBounds(*view.Find(part));
		return {box.Centre().x, box.min.y, box.Centre().z};
	}

	// Members are built in the order they are declared, so the driver is there before the anchor
	// node is created.
	Tests::Driver game{"", {.pictures = false}};
	Node& anchor = Node::Create("Lift");
	VehicleData vehicle;
	Model model;
	DManifest manifest;
	std::string manifestText; // instead of `manifest`
};

// Compares by straight-line distance, since sums of floats seldom come out exact.
MATCHER_P(Near, place, "") { return glm::distance(Vec3(arg), Vec3(place)) < 1e-3f; }

} // namespace

TEST_F(Lift, RemovedPartsLieInRowsAndCloseTheirGaps) {
	DetailedVehicleView& view = *Show({{"E", "D", "C", "B", "A"}, {}, {}, {}});
	const Vec3 first{1 - 1.25f, 0.02f, 2 - 1};
	// The parts were listed from E to A, yet they lie from A to E: the order of a loaded state
	// does not count.
	EXPECT_THAT(view.BenchOrder(), ElementsAre("A", "B", "C", "D", "E"));
	EXPECT_THAT(Foot(view, "A"), Near(first));
	EXPECT_THAT(Foot(view, "D"), Near(first + Vec3(0, 0, 3 * 0.55f)));
	// A row holds four. D, the fourth, lies 3 * 0.55 = 1.65 along from A, and E begins the next
	// row 0.5 to the side.
	EXPECT_THAT(Foot(view, "E"), Near(first - Vec3(0.5f, 0, 0)));

	std::string reason;
	view.heldElsewhere.insert("B");
	ASSERT_TRUE(view.logic.InstallPart("C", reason)) << reason;
	view.Refresh();
	EXPECT_THAT(view.Find("C")->Position(), Near(view.HomeWorld("C")));
	// With B held elsewhere and C mounted, only A, D and E remain, so E moves up to the third
	// place of the first row, 2 * 0.55 = 1.1 from A.
	EXPECT_THAT(Foot(view, "E"), Near(first + Vec3(0, 0, 2 * 0.55f)));
	view.heldElsewhere.clear();
	view.Refresh();
	// B comes back at the end and does not push the others out of the places they have taken.
	EXPECT_THAT(view.BenchOrder(), ElementsAre("A", "D", "E", "B"));

	view.node().Destroy();
	EXPECT_FALSE(Node::FindActive("PezziSmontati"));
}

TEST_F(Lift, ScrewsBackOutAlongTheirAxis) {
	DetailedVehicleView& view = *Show();
	const Vec3 seat = view.Find("vite_A")->Position();
	view.logic.Rotate("vite_A", 30);
	view.logic.Rotate("vite_A", 120); // one turn of the thread
	view.Refresh();
	// The two turns together raise the screw by 1.25 mm, the pitch of an M8 coarse thread, towards
	// its axis node.
	EXPECT_THAT(view.Find("vite_A")->Position(), Near(seat + Vec3(0, 0.00125f, 0)));
	// Far more than the 10 mm of thread, which is 8 turns of 1.25 mm: the screw is out and no
	// longer shown.
	view.logic.Rotate("vite_A", 1e5);
	view.Refresh();
	EXPECT_FALSE(view.Find("vite_A")->Active());
}

TEST_F(Lift, TheSelectedPartStandsOutAndThePaintComesBack) {
	DetailedVehicleView& view = *Show();
	MeshRenderer& painted = *view.Find("B")->Get<MeshRenderer>();
	Overrides paint;
	paint.Set("_BaseColor", Colour(0, 0, 1));
	painted.SetOverrides(paint);
	const auto blue = [&] { return painted.GetOverrides().Find("_BaseColor")->value.z; };
	view.SetFocus("A");
	EXPECT_NEAR(blue(), 0.28f, 1e-3f);
	// The screw of the selected part keeps its own look and is not dimmed with the rest.
	EXPECT_TRUE(view.Find("vite_A")->Get<MeshRenderer>()->GetOverrides().Empty());
	view.SetFocus("C");
	// Dimming starts from the saved paint each time. Applied on top of itself it would give 0.28 *
	// 0.28, about 0.08.
	EXPECT_NEAR(blue(), 0.28f, 1e-3f);
	view.SetFocus("");
	EXPECT_EQ(blue(), 1);
	EXPECT_TRUE(view.Find("A")->Get<MeshRenderer>()->GetOverrides().Empty());
}

TEST_F(Lift, BadFilesDoNoHarm) {
	const size_t before = Scenes::Roots().size();
	manifestText = R"({"parts": [{"name": )";
	EXPECT_FALSE(Show());
	manifestText = "";
	vehicle.id = "another";
	EXPECT_FALSE(Show());
	// A failed Show must leave no half-built nodes at the top of the scene.
	EXPECT_EQ(Scenes::Roots().size(), before);

	// Parts that the model lacks, and two that carry and cover each other.
	vehicle.id = "allodola_ru3";
	manifest.parts.emplace_back().name = "fantasma";
	// Indices 2 and 3 are C and D. Each is now the other's parent and also lies under it, a circle
	// in which a plain walk up the parents would never end.
	manifest.parts[2].parent = "D", manifest.parts[3].parent = "C";
	manifest.parts[2].depends_on = {"D"}, manifest.parts[3].depends_on = {"C"};
	DetailedVehicleView& view = *Show({{"A", "of another scooter"}, {"vite_A"}, {}, {}});
	// Names the manifest does not know are dropped from the loaded state.
	EXPECT_THAT(view.logic.Snapshot().removedParts, ElementsAre("A"));
	view.SetFocus("C");
	std::string reason;
	EXPECT_TRUE(view.logic.InstallPart("A", reason)) << reason;
	EXPECT_FALSE(view.logic.CanRemovePart("C", reason));
}

TEST_F(Lift, TheGuideNamesWhatIsLeftInItsOrder) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	DirectInteraction& hands = Node::Create("Hands").Add<DirectInteraction>();
	const Vec3 aside{0, 0, 0.5f}; // from its node to the part
	const auto part = std::ranges::find(model.parts, "B", &Model::Part::name);
	// B's shape now lies 0.5 away from its node, to tell whether the guide points at what the
	// player sees or at the node.
	for (Vec3& vertex : part->mesh->vertices) vertex += aside;
	DetailedVehicleView& view = *Show({{"A", "B"}, {}, {"vite_C"}, {"vite_D"}});
	hands.Begin(view, camera);
	const std::vector<ColourGuide::GTask> tasks = ColourGuide::Tasks(hands);
	EXPECT_THAT(tasks.front().to, Near(view.HomeWorld("B") + aside));
	std::vector<std::string> texts;
	for (const ColourGuide::GTask& task : tasks) texts.push_back(task.text);
	// B comes before A because A goes on over it. The third list leaves C's screw in but not
	// tight, and the fourth gives D's a stripped thread, which is named last.
	EXPECT_THAT(texts, ElementsAre("Prendi Pezzo B (verde) e montalo nel punto blu", "Pezzo A: prima rimonta: Pezzo B",
								   "Serra il bullone M8 di pezzo c (0 Nm)",
								   "Filetto spanato: Bullone M8 di pezzo d va sostituita"));

	view.heldElsewhere.insert("B");
	EXPECT_EQ(ColourGuide::Tasks(hands).front().text, "Pezzo B: premi BANCO DA LAVORO");
	view.heldElsewhere.clear();

	// Screws that others will cover come first, also when it is too late.
	std::string reason;
	ASSERT_TRUE(view.logic.InstallPart("B", reason));
	EXPECT_EQ(ColourGuide::Tasks(hands).front().text, "Serra il bullone M8 di pezzo b (0 Nm)");
	// The logic lets A go on although B's screw is still loose, which is how this late case can
	// come about.
	ASSERT_TRUE(view.logic.InstallPart("A", reason));
	EXPECT_EQ(ColourGuide::Tasks(hands).front().text, "Serra il bullone M8 di pezzo b (0 Nm): prima togli: Pezzo A");
}

TEST_F(Lift, WhoTakesAPartOffIsNotToldToPutItsScrewsBack) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	DirectInteraction& hands = Node::Create("Hands").Add<DirectInteraction>();
	// Both sides of the link change together: the part's list of fasteners and the fastener's
	// holds.
	manifest.parts[2].fasteners = {"vite_C", "vite_D"}; // of "C"
	manifest.parts[3].fasteners = {};
	manifest.fasteners[3].holds = "C";
	DetailedVehicleView& view = *Show();
	hands.Begin(view, camera);
	hands.SelectPart("C");
	const auto first = [&] { return ColourGuide::Tasks(hands).front().text; };
	// Nothing has been loosened yet, so selecting a part alone gives no task.
	EXPECT_TRUE(ColourGuide::Tasks(hands).empty());
	view.logic.Rotate("vite_C", 30);
	view.logic.Rotate("vite_C", 1e5);
	// One screw is out and the other still tight. Since the part is on its way off, the guide asks
	// for the second screw and not for the first to go back.
	EXPECT_EQ(first(), "Svita il bullone M8 di pezzo c");
	view.logic.Rotate("vite_D", 30);
	view.logic.Rotate("vite_D", 1e5);
	EXPECT_EQ(first(), "Pezzo C: premi TOGLI");
	hands.RemovePart();
	// Mounting the part again turns the guide round, and the same screws are now to be tightened.
	hands.InstallPart("C");
	EXPECT_EQ(first(), "Serra il bullone M8 di pezzo c (0 Nm)");
}

TEST_F(Lift, AHeldPadButtonStopsAtTheRightTorque) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	DirectInteraction& hands = Node::Create("Hands").Add<DirectInteraction>();
	DetailedVehicleView& view = *Show({{}, {}, {"vite_A"}, {}});
	hands.Begin(view, camera);
	hands.SelectFastener("vite_A");
	// The screw starts inserted but not tight. One long hold takes it to full torque and no
	// further, however long the button stays down.
	game.HoldPad("buttonNorth", 10);
	const FastenerRuntime& screw = *view.logic.Fastener("vite_A");
	EXPECT_EQ(screw.state, FastenerState::Tight);
	EXPECT_NEAR(screw.torquePct, 100, 2);
	game.Seconds(4);
	EXPECT_EQ(hands.Message(), "Gira attorno alla vite: antiorario svita, orario avvita");
	// A second press goes past the right torque and strips the thread, after which start gives a
	// screw that is inserted again.
	game.HoldPad("buttonNorth", 10); // he asks for it
	EXPECT_EQ(screw.state, FastenerState::Stripped);
	game.Pad("start");
	EXPECT_EQ(screw.state, FastenerState::Inserted);
}

TEST_F(Lift, ATapPassesOverWhatAnotherStationHolds) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	DirectInteraction& hands = Node::Create("Hands").Add<DirectInteraction>();
	DetailedVehicleView& view = *Show({{"G"}, {}, {}, {}});
	hands.Begin(view, camera);
	game.Seconds(1);
	const auto tap = [&] {
		const Vec3 eye = camera.node().Position();
		// Put one unit before the camera so that nothing else is nearer, then clicked in the
		// middle of the picture. The selection is cleared afterwards so that a second tap cannot
		// read the first one's result.
		view.Find("G")->SetPosition(eye + camera.node().ForwardAxis()); // right before him
		game.Click(camera.PixelSize() / 2.f);
		game.Frames(2);
		const std::string part = hands.SelPart();
		hands.Deselect();
		return part;
	};
	EXPECT_EQ(tap(), "G");
	view.heldElsewhere.insert("G");
	// The ray may still meet something behind G, so any other answer will do.
	EXPECT_NE(tap(), "G");
}

TEST_F(Lift, RecipesFindTheirPlacesInAPartOfAnyShape) {
	Node& root = Node::Create("Bench");
	const auto places = [&](const RecipeDef& recipe, Vec3 size) {
		WorkbenchPart& base = Node::Create("Base", &root).Add<WorkbenchPart>();
		// The size goes on a child, which leaves the base unscaled, and the form must be there
		// before BuildSockets looks for the places.
		MeshRenderer::Create("Form", &base.node(), Mesh::Cube(), {}).node().SetLocalScale(size);
		base.recipe = &recipe;
		base.BuildSockets();
		std::vector<Vec3> places;
		for (const auto& socket : base.sockets) places.push_back(socket->node().Position());
		return places;
	};
	// The clutch is taken by its index, so a change in the order of the recipes changes what is
	// tested.
	const RecipeDef &piston = *WorkbenchRecipes::ForVehiclePart("ALD_pistone"), &clutch = WorkbenchRecipes::All()[1];
	EXPECT_THAT(places(piston, {0.05f, 0.1f, 0.04f}),
				ElementsAre(Near(Vec3(0, 0.03f, 0)), Near(Vec3(0, 0.02f, 0)), Near(Vec3(0, -0.005f, 0)),
							Near(Vec3(0.021f, -0.005f, 0)), Near(Vec3(-0.021f, -0.005f, 0))));
	std::vector<float> heights; // mm
	// Rounded to a tenth of a millimetre, as ElementsAre compares exactly: 0.0245 becomes 245 and
	// then 24.5, just under the top of the form at 25.
	for (const Vec3 place : places(clutch, {0.12f, 0.05f, 0.12f})) heights.push_back(std::round(10000 * place.y) / 10);
	EXPECT_THAT(heights, ElementsAre(-15, -8, -1, 6, 13, 20, 22, 22, 22, 22, 22, 22, 24.5f));
}
