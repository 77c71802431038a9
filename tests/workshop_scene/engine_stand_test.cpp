/*
 * These tests change the session's assembly or vehicle and check what EngineBlockView then shows
 * on the engine, on the trolley, in the player's hand and as a ghost. The view follows the session
 * from frame to frame, so a change is followed by at least one frame, or by ForceSync, before
 * anything is read. Removed parts take time to fly, and several checks depend on looking before or
 * after they land. The last tests cover trolley placement, the separate HolographicGhost and the
 * naming of tools.
 */
#include <gtest/gtest.h>

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "simulation/engine/gears.h"
#include "support/driver.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"
#include "workshop_scene/engine_stand_scene.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Vec3;
namespace Anchors = InteractivePartAnchorSystem;

namespace {

class EngineStandTest : public testing::Test {
protected:
	EngineStandTest() { game.Frames(2); }

	// Edits the assembly directly, without going through the workshop's rules. The single frame
	// lets the view notice the change and start the flight, but not finish it.
	void Remove(std::string_view id) {
		s.state->assembly->Remove(id);
		game.Frames(1);
	}
	// Counterpart of Remove: a record with nothing but its node id is enough for the view to treat
	// the part as fitted.
	void Mount(std::string_view id) {
		const auto record = std::make_shared<InstalledNodeRecord>();
		record->nodeId = id;
		s.state->assembly->installed.push_back(record);
		game.Frames(1);
	}
	// The first mounted renderer stands for the whole part. The result of Visible is used
	// unchecked, so the id must be one the view knows.
	bool ShownOnEngine(std::string_view id) const { return view.Visible(id)->mountedR[0]->Shown(); }
	bool OnTrolley(std::string_view id) const { return view.Visible(id)->pivot->Active(); }
	Vec3 LoosePosition(std::string_view id) const { return view.Visible(id)->loose->Position(); }
	// Changes which part the vehicle carries, while Remove and Mount change whether a node is
	// assembled.
	void Install(std::string_view partId) {
		AllodolaBuildFactory::InstallPart(*s.save, *s.vehicle, std::string(partId));
		game.Frames(1);
	}

	// The order of these members matters: the scene needs the driver, and s and view refer into
	// the scene. The constructor's two frames then let the view build itself.
	Tests::Driver game{"", {.pictures = false}};
	EngineStandScene scene{{2, 0, 1}};
	WorkshopSession& s = *scene.session;
	EngineBlockView& view = *scene.view;
};

/// A ray at the middle of something, from a little away on the engine's flywheel side.
Engine::Ray At(Vec3 point, Vec3 from) { return {from, glm::normalize(point - from)}; }

} // namespace

TEST_F(EngineStandTest, EveryPartHasAModelAndAPlaceOnTheTrolley) {
	const size_t placed =
		EngineModule1Spec::Parts().size() + EngineModule2Spec::Parts().size() + EngineModule3Spec::Parts().size();
	EXPECT_EQ(size_t(view.PartCount()), placed);
	EXPECT_EQ(view.TrayOverflow(), 0);

	// No two parts lie in one another, and all stand on their shelf.
	std::vector<std::pair<std::string, Engine::Box>> lying;
	// With nothing installed every part belongs on the trolley. ForceSync lays them out without
	// any frame or flight in between.
	s.state->assembly->installed.clear();
	view.ForceSync();
	for (const auto& [anchor, shown] : view.AllAnchors()) {
		if (!shown) continue;
		// The bounds are brought into the trolley's own space, so they compare directly with the
		// shelf heights wherever the trolley stands.
		Engine::Box box =
			Anchors::LocalBounds(*anchor->loose).Transformed(view.Trolley()->WorldInverse() * anchor->loose->World());
		// Parts rest 6 mm above the nominal shelf height.
		EXPECT_NEAR(box.min.y, TrolleyShelves[view.TrayShelf(anchor->node)] + 0.006f, 0.001f) << anchor->partId;
		// Shrinking each box by 1 mm on every side lets neighbours touch without counting as
		// overlapping.
		box.min += 0.001f, box.max -= 0.001f;
		for (const auto& [other, otherBox] : lying)
			EXPECT_FALSE(box.Overlaps(otherBox)) << anchor->partId << " in " << other;
		lying.push_back({anchor->partId, box});
	}
	// Hidden anchors were skipped above, so this makes sure the loop really compared a full
	// trolley.
	EXPECT_GT(lying.size(), 220u);

	// Nor are they sunk into sheet or tray.
	for (const Engine::MeshRenderer* sheet : view.Trolley()->AllBelow<Engine::MeshRenderer>()) {
		const Node& plate = sheet->node();
		if (plate.name != "Ripiano" && plate.name != "Vassoio_magnetico") continue;
		// Position and scale give centre and size because the plates are unit cubes. The result is
		// in trolley space only for plates that hang directly from the trolley and aren't rotated.
		const Engine::Box box = Engine::Box::FromCentre(plate.LocalPosition(), plate.LocalScale());
		for (const auto& [part, partBox] : lying) EXPECT_FALSE(box.Overlaps(partBox)) << part;
	}
}

TEST_F(EngineStandTest, PartsFlyBetweenEngineAndTrolley) {
	EXPECT_TRUE(ShownOnEngine("candela"));
	EXPECT_FALSE(OnTrolley("candela"));
	Vec3 seat, loose;
	bool hasLoose;
	float size;
	// For a part on the engine the loose position is filled in too, with the seat itself.
	ASSERT_TRUE(view.NodeInfo("candela", seat, loose, hasLoose, size));
	EXPECT_FALSE(hasLoose);
	EXPECT_EQ(seat, loose);

	// A spark plug is screwed in: it takes 1.1 s.
	Remove("candela");
	EXPECT_FALSE(ShownOnEngine("candela"));
	// The loose model takes over at the seat, so no jump is seen. After one frame it has moved
	// less than 1 cm.
	EXPECT_LT(glm::distance(LoosePosition("candela"), view.Visible("candela")->anchor->Position()), 0.01f);
	game.Seconds(0.9);
	// dir is -1 on the way off, 1 on the way on and 0 at rest. After 0.9 s the part still flies,
	// and 0.25 s more makes 1.15 s, just past the 1.1 s.
	EXPECT_EQ(view.Visible("candela")->dir, -1);
	game.Seconds(0.25);
	EXPECT_EQ(view.Visible("candela")->dir, 0);
	ASSERT_TRUE(view.NodeInfo("candela", seat, loose, hasLoose, size));
	EXPECT_TRUE(hasLoose);
	EXPECT_LT(glm::distance(loose, view.Visible("candela")->pivot->Position()), 0.001f);

	Mount("candela");
	EXPECT_EQ(view.Visible("candela")->dir, 1);
	game.Seconds(1.2);
	EXPECT_TRUE(ShownOnEngine("candela"));
	EXPECT_FALSE(OnTrolley("candela"));
}

TEST_F(EngineStandTest, ShowsWhatThePlayerHasInHand) {
	view.SetHeld("candela", true);
	EXPECT_FALSE(view.Visible("candela")->held) << "it is on the engine";
	Remove("candela");
	// Asked again now that the part is off the engine, the same call takes effect.
	view.SetHeld("candela", true);
	game.Seconds(1.2);
	const Vec3 rest = view.Visible("candela")->pivot->ToWorld(view.Visible("candela")->looseLocalPos);
	// looseLocalPos is relative to the pivot and gives the place of rest. A held part floats 0.12
	// above it.
	EXPECT_NEAR(LoosePosition("candela").y, rest.y + 0.12f, 1e-4f);

	// Threaded in by hand it stands off, and comes home as it is tightened.
	const EngineBlockView::Inst& plug = *view.Visible("candela");
	const Vec3 home = plug.anchor->Position();
	// approachMm is in millimetres and the scene in metres. A part placed by hand stands off by
	// 18% of it, so an approach of 50 mm would leave 9 mm.
	const float approach = glm::length(plug.p.approachMm) * 0.001f;
	view.SetHandPlaced("candela", true);
	EXPECT_NEAR(glm::distance(LoosePosition("candela"), home), 0.18f * approach, 1e-4f);
	// A value above 1 must end at the seat and not drive the part beyond it.
	view.TightenPreview("candela", 1.3f);
	EXPECT_LT(glm::distance(LoosePosition("candela"), home), 1e-4f);
	Mount("candela");
	EXPECT_TRUE(ShownOnEngine("candela")) << "at once: it is already there";
	// Mounting also ends both hand states. The reference taken earlier still reaches the same
	// instance.
	EXPECT_FALSE(plug.held || plug.handPlaced);
}

TEST_F(EngineStandTest, PartsAreGrabbedWhereTheyAre) {
	Engine::Camera& camera = Node::Create("MainCamera").Add<Engine::Camera>();
	Vec3 seat, loose;
	bool hasLoose;
	float size, distance;
	view.NodeInfo("candela", seat, loose, hasLoose, size);
	// The camera's place matters beyond the ray, because the sphere of an offered part is sized in
	// pixels as seen from it.
	camera.node().SetPosition(seat + Vec3{0, 2, 0});
	const Engine::Ray above = At(seat, camera.node().Position());

	// Shapes are there by themselves, the sphere only for the part that is offered.
	PartAnchorTag* tag = Anchors::Pick(above, distance);
	ASSERT_TRUE(tag);
	EXPECT_EQ(tag->node, "impianto_elettrico") << "the lead's cap sits on the plug";
	EXPECT_FALSE(tag->loose);
	// A ray straight down, 1 cm outside half the part's size, misses the shape itself, so only the
	// enlarged sphere can catch it.
	const Engine::Ray beside{above.origin + Vec3{size / 2 + 0.01f, 0, 0}, Vec3{0, -1, 0}};
	EXPECT_FALSE(view.HitAnchor("candela", beside, false, distance));
	view.SetActiveAnchor("candela", true, true, &camera);
	EXPECT_TRUE(view.HitAnchor("candela", beside, false, distance)) << "23 pixels are more than the plug from here";
	EXPECT_FALSE(view.HitAnchor("candela", beside, true, distance)) << "nothing lies on the trolley";
	// An empty id withdraws the offer, and the sphere goes with it.
	view.SetActiveAnchor("", true, true, &camera);
	EXPECT_FALSE(view.HitAnchor("candela", beside, false, distance));

	Remove("candela");
	game.Seconds(1.2);
	// Read again after the flight, since the loose position is now on the trolley.
	view.NodeInfo("candela", seat, loose, hasLoose, size);
	// The flag chooses which of the two places is tested: the empty seat no longer answers, while
	// the part on the trolley does.
	EXPECT_FALSE(view.HitAnchor("candela", above, false, distance));
	EXPECT_TRUE(view.HitAnchor("candela", At(loose, loose + Vec3{0, 0.1f, 0}), true, distance));
	tag = Anchors::Pick(At(loose, loose + Vec3{0, 0.1f, 0}), distance);
	ASSERT_TRUE(tag);
	EXPECT_TRUE(tag->loose);
	EXPECT_EQ(tag->node, "candela");
}

TEST_F(EngineStandTest, TheHologramStandsForThePlace) {
	Remove("candela");
	view.ShowGhost("candela");
	EXPECT_EQ(view.GhostNode(), "candela");
	// The handle turns empty once its node is destroyed, which is how the test tells a ghost that
	// was kept from one that was rebuilt.
	const Engine::Handle<Node> first = Node::FindActive("Ghost_candela");
	ASSERT_TRUE(first);
	view.ShowGhost("candela");
	EXPECT_TRUE(first) << "not made anew";
	const Vec3 seat = first->Child("PresaGhost")->Position();
	EXPECT_TRUE(view.HitGhost(At(seat, seat + Vec3{0, 1, 0})));
	view.ShowGhost("testata");
	EXPECT_FALSE(first);
	// A part the view doesn't know clears the ghost altogether, so the ray that hit before now
	// finds nothing.
	view.ShowGhost("forcella");
	EXPECT_EQ(view.GhostNode(), "") << "the fork isn't on the stand";
	EXPECT_FALSE(view.HitGhost(At(seat, seat + Vec3{0, 1, 0})));
}

TEST_F(EngineStandTest, ShowsTheScootersOwnVersions) {
	// The node id names a place on the engine and the part id what fills it. The same node yields
	// another part when the vehicle's equipment changes.
	EXPECT_EQ(view.PartOf("disco_sughero_2")->id, "m2_disco_sughero_2");
	EXPECT_EQ(view.PartOf("marmitta")->id, "m3_marmitta_siluro");
	EXPECT_FALSE(view.HasNode("silenziatore"));
	EXPECT_EQ(EngineBlockView::ShownGears, 4);
	EXPECT_EQ(view.FifthGearRenderers(), 0);

	// Returns the id of the first catalogue part that fits, or an empty one, so the test chooses
	// parts by what they do and not by name.
	const auto firstPart = [&](auto fits) {
		for (const PartPtr& part : DatabaseManager::AllParts())
			if (fits(*part)) return part->id;
		return std::string();
	};
	Install(firstPart([](const PartData& part) {
		return EngineModule3Spec::ClutchVariant(&part) == EngineModule3Spec::VarClutchRacing;
	}));
	EXPECT_EQ(view.PartOf("disco_sughero_2")->id, "m3_disco_sughero_racing_2");
	EXPECT_TRUE(ShownOnEngine("disco_sughero_2")) << "at once, without a flight";
	Install(firstPart([](const PartData& part) { return AllodolaBuildFactory::GearRatios(&part).size() == 5; }));
	EXPECT_EQ(EngineBlockView::ShownGears, 5);
	EXPECT_GT(view.FifthGearRenderers(), 0);
	// Going back to four ratios must also take away what the fifth gear had added.
	Install(firstPart([](const PartData& part) { return AllodolaBuildFactory::GearRatios(&part).size() == 4; }));
	EXPECT_EQ(view.FifthGearRenderers(), 0);

	const auto& piston = view.Visible("pistone")->mountedR[0];
	// A sound piston carries no overrides. Seizing the cylinder adds a texture, and undoing it
	// must leave none behind.
	EXPECT_TRUE(piston->GetOverrides().Empty());
	s.vehicle->cylinderSeized = true;
	game.Frames(1);
	EXPECT_TRUE(piston->GetOverrides().Find("_BaseMap"));
	s.vehicle->cylinderSeized = false;
	game.Frames(1);
	EXPECT_TRUE(piston->GetOverrides().Empty());

	std::string reason;
	ASSERT_TRUE(EngineRack::Unmount(*s.save, s.vehicle, "", reason)) << reason;
	game.Frames(1);
	// Both conditions have to be false: the node is unknown to the view, and the renderer held
	// since before is no longer shown.
	EXPECT_FALSE(view.HasNode("pistone") || piston->Shown()) << "on the rack";
}

TEST_F(EngineStandTest, WearsTheExhaustThatIsInstalled) {
	Install("scarico_simonini_simonini_d_f_diritta_e_flessibile");
	EXPECT_EQ(EngineBlockView::ShownExhaustModel, int(ExhaustModel::DownForward));
	// This reference is used again after the second exhaust is fitted, so the instance must stay
	// and only its models be exchanged.
	const EngineBlockView::Inst& exhaust = *view.Visible("marmitta");
	EXPECT_EQ(exhaust.p.id, "m3_marmitta_quattrini");
	ASSERT_EQ(exhaust.mountedR.size(), 2u) << "its body and its strap";
	EXPECT_TRUE(exhaust.mountedR[0]->Shown());
	EXPECT_EQ(exhaust.mounted->Children()[0]->name, "Marmitta_Espansione Down & Forward");
	ASSERT_TRUE(OnTrolley("silenziatore")) << "the exhaust before had none";
	const Engine::Box loose = view.Visible("silenziatore")->looseR[0]->MeshBounds();
	const float shelf = TrolleyShelves[view.TrayShelf("silenziatore")] + 0.006f;
	// Subtracting the trolley's own height turns the world bounds into a height above its base,
	// comparable with the shelf.
	EXPECT_NEAR(loose.min.y - view.Trolley()->Position().y, shelf, 0.001f);
	EXPECT_EQ(view.TrayOverflow(), 0);

	Install("scarico_egig_egig_unico");
	// Counting every renderer below the node shows that the first exhaust's models were removed
	// and not merely hidden.
	EXPECT_EQ(exhaust.mounted->AllBelow<Engine::MeshRenderer>().size(), 2u) << "the earlier one is gone";
	EXPECT_EQ(exhaust.mounted->Children()[0]->name, "Marmitta_Espansione Racing High-End");
	EXPECT_TRUE(exhaust.mountedR[0]->Shown());
}

TEST(EngineStand, TellsTheCameraAndPutsTheTrolleyWhereThereIsRoom) {
	Tests::Driver game("", {.pictures = false});
	Engine::MeshRenderer& shelf = Engine::MeshRenderer::Create("Scaffale", nullptr, Engine::Mesh::Cube(), {});
	// The unit cube fills x from 0.7 to 1.7, which blocks the right side of the engine.
	shelf.node().SetPosition({1.2f, 0.6f, 0});
	EngineStandScene scene;
	Engine::Handle<Node> focus;
	// Subscribed before the frames run, because the view builds itself in the first one and the
	// event would otherwise be missed.
	const Engine::Subscription built(EngineBlockView::OnBuilt, [&](Node&, Node& middle) { focus = middle; });
	game.Frames(2);
	ASSERT_TRUE(focus) << "for the camera to look at";
	EXPECT_LT(glm::distance(focus->Position(), scene.view->node().Position()), 0.03f);
	const Node& trolley = *scene.view->Trolley();
	EXPECT_LT(glm::distance(trolley.Position(), Vec3(-1.1f, 0, 0)), 0.001f) << "the shelf stands on the right";
	// The engine is at x = 0 and the trolley at -1.1, so its forward axis points away from the
	// engine.
	EXPECT_LT(glm::distance(trolley.ForwardAxis(), Vec3(-1, 0, 0)), 0.001f) << "its near side faces the engine";
}

TEST(Hologram, StandsAtTheNextPartsPlace) {
	Tests::Driver game("", {.pictures = false});
	HolographicGhost& hologram = Node::Create("GhostOlografico").Add<HolographicGhost>();
	Node& station = Node::Create("STATION_banco_morsa");
	station.SetPosition({0, 0, 3});
	PartNode next;
	next.id = "forcella";
	next.anchor = "ANC_forcella";
	hologram.Show(&next);
	EXPECT_FALSE(Node::FindActive("Ghost_forcella")) << "neither the part nor its station is there";

	next.station = "banco_morsa";
	hologram.Show(&next);
	Node* ghost = Node::FindActive("Ghost_forcella");
	ASSERT_TRUE(ghost && ghost->Parent() == &station);
	// With no model of the part in the scene, the station at (0, 0, 3) serves as parent and the
	// ball floats 0.15 above it.
	EXPECT_LT(glm::distance(ghost->Children()[0]->Position(), Vec3(0, 0.15f, 3)), 1e-4f) << "a ball above the station";
	EXPECT_FALSE(ghost->Get<Engine::LineRenderer>());

	// The station is still set, but a node with the anchor's name takes precedence over it.
	Node& fork = Engine::MeshRenderer::Create("ANC_forcella", nullptr, Engine::Mesh::Cube(), {}).node();
	next.orientationRule = "Con il perno in avanti";
	hologram.Show(&next);
	// Looked up again, because the ghost now hangs from another parent and the old pointer may no
	// longer be valid.
	ghost = Node::FindActive("Ghost_forcella");
	ASSERT_TRUE(ghost && ghost->Parent() == &fork);
	// The ghost is 1% larger than the part it covers.
	EXPECT_NEAR(ghost->Children()[0]->Scale().x, 1.01f, 1e-4f);
	EXPECT_TRUE(ghost->Get<Engine::LineRenderer>());
	hologram.Show(nullptr);
	EXPECT_FALSE(Node::FindActive("Ghost_forcella"));
}

TEST_F(EngineStandTest, NamesTheToolsForAPart) {
	PartNode node;
	M1Part part;
	const GarageEnvironment& garage = *s.garage;
	EXPECT_EQ(Anchors::ToolFor(&node, &part, &garage), "Mano");
	part.spinTurns = 3;
	// A part that has to be turned is no longer done by hand, and with no tool listed the answer
	// is empty.
	EXPECT_EQ(Anchors::ToolFor(&node, &part, &garage), "");
	// Names are trimmed, empty ones dropped and unknown ones passed through as written. The torque
	// range of 16 to 20 Nm lies within 5 to 50, so the small torque wrench is added at the end.
	node.requiredTools = {" martello_gomma ", "", "sconosciuto"};
	node.torqueSpecNmMin = 16, node.torqueSpecNmMax = 20;
	EXPECT_EQ(Anchors::ToolFor(&node, &part, &garage),
			  "Martello in gomma + sconosciuto + Chiave dinamometrica piccola 5–50 Nm");
}
