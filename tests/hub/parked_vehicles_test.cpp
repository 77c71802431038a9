/*
 * Tests the scooters parked around the turntable: which of them get a place, how a chosen one
 * changes places, and what taps and fingers do. Park adds scooters to the career and ends in Show,
 * which hands the career to the showroom and connects its callbacks. OnSelect plays the hub's
 * part: it notes the uid and, if accepts is set, makes that scooter the active one and shows the
 * career again. Places are found by the beginning of their plates, so the names in a test must
 * differ there.
 */
#include "hub/showroom/parked_vehicles.h"

#include <gtest/gtest.h>

#include "data/career/career_file.h"
#include "engine/render/effects.h"
#include "hub/showroom/drag_area.h"
#include "support/driver.h"
#include "support/gallery/showroom.h"
#include "ui_input/kits/allodola_ui.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

/// A career with some scooters in the showroom, and a hub that puts the chosen one on the turntable.
class ParkedVehicles : public testing::Test {
protected:
	// Members are made in this order, so the driver stands before the career is asked for.
	Tests::Driver game{"", {.pictures = false}};
	SavePtr career = EncryptedLocalSaveManager::Current();
	// In the order of asking, refused ones included, since OnSelect notes the uid before it
	// answers.
	std::vector<std::string> chosen;
	bool accepts = true;

	// Adds to what the career already holds, so the active scooter and the car are there besides
	// these names.
	RealMultiVehicleShowroom& Park(const std::vector<std::string>& names) {
		for (const std::string& name : names) Tests::AddScooter(*career, name);
		return Show();
	}
	RealMultiVehicleShowroom& Show() {
		Tests::ShowCareer(career);
		RealMultiVehicleShowroom& parked = *RealMultiVehicleShowroom::Instance();
		parked.ActiveUid = [this] { return career->activeVehicleUid; };
		parked.OnSelect = [this](const std::string& uid) {
			chosen.push_back(uid);
			if (!accepts) return false;
			career->activeVehicleUid = uid;
			Show();
			return true;
		};
		return parked;
	}
	// The name must exist in the career; the result of the search is used unchecked.
	const std::string& Uid(const std::string& name) const {
		return (*std::ranges::find(career->vehicles, name, &OwnedVehicle::nickname))->uid;
	}
	/// The parking place whose plate begins with this name; null = none.
	static Node* Place(std::string_view name) {
		for (Node* root : HubShowroom::Instance()->node().Children())
			if (const TextMesh* plate = root->GetBelow<TextMesh>(); plate && plate->text.starts_with(name)) return root;
		return nullptr;
	}
	// Aims half a unit above the ground, at the scooter and not at the floor under it.
	static Vec2 OnScreen(const Node& place) {
		return Vec2(HubShowroom::Instance()->Cam->WorldToScreen(place.Position() + Vec3(0, 0.5f, 0)));
	}
};

TEST_F(ParkedVehicles, SixStandAroundTheTurntable) {
	RealMultiVehicleShowroom& parked = Park({"Uno", "Due", "Tre", "Quattro", "Cinque", "Sei", "Sette"});
	game.Frames(2);
	EXPECT_EQ(parked.Count(), 6); // neither the car nor the last one
	EXPECT_FALSE(Place("Sette"));
	// Measured as shares of the width, so the size of the screen does not matter: on 1000 pixels
	// Uno would stand between 395 and 415.
	const float width = HubShowroom::Instance()->Cam->PixelSize().x;
	EXPECT_NEAR(OnScreen(*Place("Uno")).x / width, 0.405f, 0.01f);
	EXPECT_NEAR(OnScreen(*Place("Sei")).x / width, 0.77f, 0.01f);

	// The handle turns null when its node is destroyed, which shows whether the place was kept.
	const Handle<Node> kept = Place("Uno");
	Show();
	EXPECT_TRUE(kept) << "built anew although nothing has changed";
	career->vehiclesOnSale.push_back(Uid("Due"));
	Show();
	EXPECT_NE(Place("Due")->GetBelow<TextMesh>()->text.find("IN VENDITA"), std::string::npos);
	// With the last argument set only three places are filled; without a career there are none.
	parked.Refresh(career, *AllodolaSimDatabase::Load(), true);
	EXPECT_EQ(parked.Count(), 3);
	parked.Refresh(nullptr, *AllodolaSimDatabase::Load(), false);
	EXPECT_EQ(parked.Count(), 0);
}

// The scooter on the turntable is not the active vehicle here. Going by the active uid alone would
// park it too and count 2.
TEST_F(ParkedVehicles, TheOneOnTheTurntableIsNotParkedWhileACarIsActive) {
	const auto car = std::ranges::find_if(
		career->vehicles, [](const OwnedVehiclePtr& vehicle) { return vehicle->vehicleId != "allodola_ru3"; });
	ASSERT_NE(car, career->vehicles.end());
	career->activeVehicleUid = (*car)->uid;
	EXPECT_EQ(Park({"Uno"}).Count(), 1);
	EXPECT_TRUE(Place("Uno"));
}

TEST_F(ParkedVehicles, TheChosenOneChangesPlacesWithTheOneOnTheTurntable) {
	RealMultiVehicleShowroom& parked = Park({"Uno", "Due"});
	const std::string before = career->FindVehicle(career->activeVehicleUid)->nickname;
	game.Frames(2);
	const Vec3 spot = Place("Due")->Position();
	ASSERT_TRUE(parked.Tap(OnScreen(*Place("Due"))));
	// The ride is under way at 0.4 seconds and over by 0.9. The choice of Uno in between is
	// accepted as a call but has no effect, so only Due is in chosen.
	game.Seconds(0.4);
	EXPECT_TRUE(parked.Gliding());
	EXPECT_TRUE(parked.Select(Uid("Uno"), false)) << "ignored while another one moves";
	game.Seconds(0.5);
	EXPECT_EQ(chosen, std::vector{Uid("Due")});
	EXPECT_FALSE(Place("Due"));
	ASSERT_TRUE(Place(before));
	// The old one now stands where Due stood, with some room for the places following the camera.
	EXPECT_LT(glm::distance(Place(before)->Position(), spot), 0.1f);

	std::string picked;
	parked.OnPick = [&](const std::string& uid, const std::string& action) { picked = uid + action; };
	ASSERT_TRUE(game.Sees("Due · MOTO ATTIVA"));
	game.Click("GARA");
	EXPECT_EQ(picked, Uid("Due") + std::string(RealMultiVehicleShowroom::Race));
	// Choosing an action also closes the menu, within a frame.
	game.Frames(1);
	EXPECT_FALSE(game.Sees("MOTO ATTIVA"));
}

TEST_F(ParkedVehicles, ARefusedOneGoesBack) {
	accepts = false;
	RealMultiVehicleShowroom& parked = Park({"Uno"});
	game.Frames(2);
	// The same node has to come back, not a new one built in its place.
	const Handle<Node> place = Place("Uno");
	const Vec3 spot = place->Position(), turntable = HubShowroom::Instance()->Allodola->node().Position();
	EXPECT_TRUE(parked.Select(Uid("Uno"), true));
	game.Seconds(1);
	ASSERT_TRUE(place);
	EXPECT_LT(glm::distance(place->Position(), spot), 0.1f); // it still follows the camera
	EXPECT_LT(glm::distance(HubShowroom::Instance()->Allodola->node().Position(), turntable), 1e-3f);
	// Plate and contact shadows must be showing again once everything stands still.
	EXPECT_TRUE(place->Child("Targhetta")->Active());
	EXPECT_TRUE(HubShowroom::Instance()->Pivot->Child("Ombre_contatto")->Active());
	EXPECT_FALSE(game.Sees("MOTO ATTIVA"));
}

TEST_F(ParkedVehicles, NamesFromElsewhereDoNoHarm) {
	Park({"<size=99>Grande", std::string(500, 'x'), ""});
	// The opening bracket is exchanged for a similar sign, so the text cannot work as markup.
	EXPECT_TRUE(Place("‹size=99>Grande"));
	ASSERT_TRUE(Place("xxx"));
	// The long name is broken after 32 letters, at index 0 to 31. The scooter without a name gets
	// that of its model.
	EXPECT_EQ(Place("xxx")->GetBelow<TextMesh>()->text.find('\n'), 32u);
	EXPECT_TRUE(Place("Allodolina\n"));
}

TEST_F(ParkedVehicles, HandsTurnZoomAndTap) {
	Park({"Uno"});
	const HubShowroom& showroom = *HubShowroom::Instance();
	Node& canvas = Node::Create("Menu");
	AllodolaUI::EnsureCanvas(canvas, 10);
	AllodolaUI::Panel(canvas, "Area", {}, AllodolaUI::Clear).node().Add<ShowroomDragArea>();
	game.Frames(2);

	// A drag of 100 pixels turns the view and must not count as a tap on a scooter.
	game.Drag({300, 300}, {400, 300});
	EXPECT_GT(showroom.UserYaw(), 20);
	EXPECT_TRUE(chosen.empty());

	const float yaw = showroom.UserYaw();
	// Distance on the ground from the origin; the height is left out.
	const auto distance = [&] {
		return glm::length(Vec2(showroom.Cam->node().Position().x, showroom.Cam->node().Position().z));
	};
	// Lets the turn run out, so that what is measured next comes from the two fingers alone.
	game.Seconds(1);
	const float far = distance(), before = showroom.UserYaw();
	EXPECT_GE(before, yaw);
	game.Touch(1, {300, 300});
	game.Touch(2, {400, 300});
	// The fingers go from 100 to 252 pixels apart. Their middle stays at 350, so the view comes
	// closer without turning.
	for (int i = 0; i < 20; ++i) {
		game.Touch(1, {300 - 4 * i, 300});
		game.Touch(2, {400 + 4 * i, 300});
		game.Frames(1);
	}
	game.Lift(1);
	game.Lift(2);
	game.Seconds(1);
	EXPECT_LT(distance(), 0.8f * far) << "spread fingers come closer";
	EXPECT_NEAR(showroom.UserYaw(), before, 0.5f);

	// A plain click still chooses a scooter after all the dragging.
	game.Click(OnScreen(*Place("Uno")));
	game.Seconds(1);
	EXPECT_EQ(chosen, std::vector{Uid("Uno")});
}
