/*
 * Loads the garage workshop and checks that camera, stations and fittings stay out of each other's
 * way: the camera sees the work, the booth opens for it, and fittings take no clicks or floor
 * space and hide no part. Most of this rests on Hides, which looks for a drawn triangle between
 * two points. LookAt turns the rig to a station and applies it at once, so a test can measure
 * without letting time pass.
 */
#include <gtest/gtest.h>

#include "engine/core/scenes.h"
#include "engine/rays/collider.h"
#include "engine/rays/triangle_tree.h"
#include "support/driver.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/bench_camera.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/free_spot.h"
#include "workshop_scene/station_fittings.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

namespace {

/// Whether the renderer is drawn with a triangle between the two points.
bool Hides(const MeshRenderer& renderer, Vec3 from, Vec3 to) {
	// A renderer set to ShadowsOnly still casts its shadow but is not drawn, so it hides nothing.
	if (!renderer.Shown() || renderer.castShadows == ShadowMode::ShadowsOnly) return false;
	// The box is the cheap test that spares most meshes the search of their triangles. A negative
	// distance is a miss, and a box beyond the far point cannot hide it.
	const float toBox = Hit({from, Normalise(to - from)}, renderer.Bounds());
	if (toBox < 0 || toBox > glm::distance(from, to)) return false;
	const Node& node = renderer.node();
	float share = 1;
	Vec3 normal;
	// The direction is the whole way between the points and is not normalised, so a share of 1 is
	// the far point and 0.5 is halfway, whatever the node's scale.
	return TriangleTree::Of(*renderer.GetMesh())
		->Hit({node.ToLocal(from), node.VectorToLocal(to - from)}, share, normal);
}

class StationsTest : public testing::Test {
protected:
	StationsTest() { game.Seconds(0.5); }

	static std::vector<MeshRenderer*> Fittings() {
		std::vector<MeshRenderer*> fittings;
		for (MeshRenderer* renderer : Scenes::All<MeshRenderer>())
			if (StationFittings::IsFitting(*renderer)) fittings.push_back(renderer);
		return fittings;
	}
	// Distance and angles are set after FocusStation so that these are the values ApplyNow uses.
	void LookAt(std::string_view anchor) {
		rig.FocusStation(Node::FindActive(anchor));
		rig.distance = 2.6f, rig.pitch = 22, rig.yaw = 200;
		rig.ApplyNow();
	}

	// Must stay before rig, which is looked up in the scene that the driver loads.
	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	WorkshopCameraRig& rig = *Scenes::First<WorkshopCameraRig>();
};

} // namespace

TEST_F(StationsTest, TheCameraAimsAtTheWorkOnBenchAndPortingTable) {
	for (const auto& [anchor, tool] :
		 {std::pair{"STATION_banco_morsa", "Morsa"}, {"STATION_postazione_dremel", "Corpo_Dremel"}}) {
		LookAt(anchor);
		const Vec3 toTool = Node::FindActive(tool)->Position() - rig.node().Position();
		EXPECT_LT(Angle(rig.node().ForwardAxis(), toTool), 15) << anchor;
	}
}

TEST_F(StationsTest, TheBoothOpensTowardsTheCameraWhileItIsLookedAt) {
	const Node &booth = *Node::FindActive("STATION_cabina_verniciatura"),
			   &focus = *Node::FindActive("FUOCO_cabina_verniciatura");
	const auto hidden = [&] {
		// The line stops 0.6 short of the focus, so that things close around the work itself do
		// not count as being in the way.
		const Vec3 eye = rig.node().Position(), near = focus.Position() + Normalise(eye - focus.Position()) * 0.6f;
		return std::ranges::any_of(booth.AllBelow<MeshRenderer>(), [&](auto* one) { return Hides(*one, eye, near); });
	};
	// Counts the booth's direct children that are taken out of sight but still throw their shadow.
	const auto open = [&] {
		return std::ranges::count_if(booth.Children(), [](const Node* child) {
			const auto* renderer = child->Get<MeshRenderer>();
			return renderer && renderer->castShadows == ShadowMode::ShadowsOnly;
		});
	};
	LookAt(focus.name);
	// Each pair is yaw and pitch. The last looks down steeply, and even then exactly one side may
	// be open.
	for (const Vec2 turn : {Vec2(200, 22), Vec2(90, 10), Vec2(270, 10), Vec2(180, 75)}) {
		rig.yaw = turn.x, rig.pitch = turn.y;
		rig.ApplyNow();
		EXPECT_FALSE(hidden()) << turn.x;
		EXPECT_EQ(open(), 1) << "the others stay";
	}
	LookAt("FUOCO_banco_dima");
	EXPECT_EQ(open(), 0);
}

TEST_F(StationsTest, EveryFittingIsHungAndNoneCanBePicked) {
	const ModelPtr model = Model::Load("Models/Postazioni");
	ASSERT_TRUE(model);
	for (const Model::Part& part : model->parts) {
		if (!part.mesh) continue;
		const Node* fitting = nullptr; // it may be hidden
		// Searched from the roots, since FindActive would pass over a hidden fitting.
		for (Node* root : Scenes::Roots())
			if (!fitting) fitting = root->Find(part.name);
		ASSERT_TRUE(fitting) << part.name;
		EXPECT_FALSE(fitting->GetBelow<Collider>()) << part.name;
	}
}

TEST_F(StationsTest, FittingsTakeNobodysPlace) {
	const Node& stand = *Node::FindActive("STATION_cavalletto_motore");
	const auto search = [&] {
		// The whole diagnosis is compared and not just the spot, so a difference along the way
		// shows even if the result is the same.
		return FreeSpot::FindFreeSpot({stand.Position(), Vec3(0), Forward, Vec3(0), &stand}).StandDiag;
	};
	const std::string withFittings = search();
	// Fittings returns a list of its own, so nodes can be destroyed while it is walked.
	for (MeshRenderer* fitting : Fittings()) fitting->node().Destroy();
	EXPECT_EQ(search(), withFittings);
}

TEST_F(StationsTest, PartsLieOnTheLinersWhichCoverSheetsAndTrays) {
	const Node& trolley = *Node::FindActive("Carrello_pezzi_motore");
	int plates = 0;
	for (const MeshRenderer* plate : trolley.AllBelow<MeshRenderer>()) {
		if (plate->node().name != "Ripiano" && plate->node().name != "Vassoio_magnetico") continue;
		const Box box = plate->Bounds();
		const Vec3 top{box.Centre().x, box.max.y, box.Centre().z};
		// Shelf 0 is the upper one: a plate whose top is above that height belongs to it, any
		// other to shelf 1. Parts rest 0.006 above the shelf.
		const Vec3 seat{top.x, TrolleyShelves[top.y > TrolleyShelves[0] ? 0 : 1] + 0.006f, top.z};
		const auto linerBetween = [](Vec3 from, Vec3 to) {
			return std::ranges::any_of(Fittings(), [&](const MeshRenderer* one) { return Hides(*one, from, to); });
		};
		// The liner must lie between the plate and the seat of the parts, and must not stick up
		// into the 0.05 above that seat.
		EXPECT_TRUE(linerBetween(seat, top)) << plate->node().name;
		EXPECT_FALSE(linerBetween(seat + Up * 0.05f, seat)) << plate->node().name;
		++plates;
	}
	// Without a count, renamed plates would leave the loop with nothing to check.
	EXPECT_GT(plates, 2);
}

TEST_F(StationsTest, NoFittingHidesAPartFromTheBenchCamera) {
	const SessionPtr session = WorkshopSession::Current();
	const BenchPlaces places;
	BenchCamera camera(places);
	camera.Start();
	camera.Take();
	// With nothing mounted, the parts are on the trolley once ForceSync has brought the view into
	// line.
	session->state->assembly->installed.clear();
	places.View()->ForceSync();

	// What a fitting only covers with its skin was in the way before it.
	std::vector<MeshRenderer*> plain = places.View()->Trolley()->AllBelow<MeshRenderer>();
	std::erase_if(plain, [](const MeshRenderer* one) { return one->GetMesh() != Mesh::Cube(); });
	for (const char* name : {"Colonna", "Flangia", "Braccio", "Montante"})
		plain.push_back(Node::FindActive(name)->Get<MeshRenderer>());
	const std::vector<MeshRenderer*> fittings = Fittings();
	std::vector<std::shared_ptr<const TriangleTree>> trees; // kept, or every ray would make them anew
	for (const MeshRenderer* fitting : fittings) trees.push_back(TriangleTree::Of(*fitting->GetMesh()));

	int shots = 0;
	for (const NodePtr& part : session->blueprint->nodes)
		for (const auto shot : {BenchCamera::Shot::Seat, BenchCamera::Shot::Wrench, BenchCamera::Shot::Trolley}) {
			if (!places.OnStand(part->id)) continue;
			camera.FocusPart(*part, shot, *session->blueprint, true);
			const auto hides = [&](const MeshRenderer* one) {
				return Hides(*one, rig.node().Position(), rig.focusOverride->Position());
			};
			// Where the plain trolley or stand already blocks the view, the fitting is not to
			// blame and the shot is left out.
			if (std::ranges::any_of(plain, hides)) continue;
			++shots;
			for (const MeshRenderer* fitting : fittings)
				EXPECT_FALSE(hides(fitting)) << fitting->node().name << " hides " << part->id << ", shot " << int(shot);
		}
	// Guards against leaving out too much. At three shots a part, more than 500 takes at least 167
	// parts.
	EXPECT_GT(shots, 500);
}
