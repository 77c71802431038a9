/*
 * Builds drag strips and looks at the result through the scene: the measured track, lamps and
 * boards by lane, and the props beside the road. The helpers find active nodes by name and read
 * materials, colours and text, so the tests compare what is displayed with what was asked for. A
 * new driver without pictures serves each test.
 */
#include "racing/drag/drag_strip.h"

#include <gmock/gmock.h>

#include "engine/render/effects.h"
#include "engine/ui/graphic.h"
#include "racing/drag/promenade.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Colour;
using Engine::Node;

namespace {

class DragStripTest : public testing::Test {
protected:
	/// Glowing lamps of a lane, by the number of their light.
	static std::vector<int> Lit(int lane) {
		std::vector<int> lit;
		for (auto* lamp : Node::FindActive("Albero_di_Natale")->AllBelow<Engine::MeshRenderer>()) {
			// The first material tells whether a lamp glows, and its last character is the light's
			// number, so '3' - '0' gives 3 and one digit is all there is room for. Lane 1 has
			// local x above zero; an x of exactly 0 would count as lane 0.
			const std::string& material = lamp->Materials().front()->name;
			if (material.starts_with("Luce_accesa_") && (lamp->node().LocalPosition().x > 0) == (lane == 1))
				lit.push_back(material.back() - '0');
		}
		return lit;
	}
	static std::vector<Colour> OnScreen(int lane) {
		std::vector<Colour> colours;
		for (auto* light : Node::FindActive("Albero_HUD")->Find("Corpo")->AllBelow<Engine::Image>())
			if (light->node().name == "Luce" && (light->Transform().Position().x > 0) == (lane == 1))
				colours.push_back(light->GetColour());
		return colours;
	}
	static std::string Board(int lane) {
		return Node::FindActive("Tabellone_" + std::to_string(lane))->GetBelow<Engine::TextMesh>()->text;
	}

	Tests::Driver game{"", {.pictures = false}};
};

TEST_F(DragStripTest, LongerRacesHaveMoreRoomToBrake) {
	const struct {
		float race, whole; // m
	} cases[] = {{200, 460}, {400, 720}, {800, 1180}};
	for (const auto& c : cases) {
		DragStrip& strip = DragStrip::Create(c.race, nullptr);
		EXPECT_EQ(strip.track->Length(), c.whole);
		EXPECT_EQ(strip.track->finishM, c.race);
		EXPECT_EQ(strip.track->Position(0).y, DragStrip::RoadY);
		strip.node().Destroy();
	}
}

TEST_F(DragStripTest, ShowsTheLightsOfALane) {
	using testing::ElementsAre;
	DragStrip& strip = DragStrip::Create(200, nullptr);
	EXPECT_TRUE(Lit(0).empty());

	strip.SetLights(1, true, true, 2, false, false);
	// Amber 2 is light 3, because lights 0 and 1 are the staging pairs and the ambers follow from
	// 2.
	EXPECT_THAT(Lit(1), ElementsAre(0, 0, 1, 1, 3)); // pairs for staging, and one amber
	EXPECT_TRUE(Lit(0).empty());
	EXPECT_EQ(strip.LastAmber(), 2);
	EXPECT_EQ(OnScreen(1)[3], Colour(1, 0.62f, 0.05f));
	EXPECT_EQ(OnScreen(1)[2].a, 1); // a dark one is still there
	EXPECT_LT(OnScreen(1)[2].r, 0.2f);

	strip.SetLights(1, false, false, 0, true, false);
	EXPECT_THAT(Lit(1), ElementsAre(5));
	EXPECT_TRUE(strip.LastGreen());

	strip.ShowHud(false);
	EXPECT_EQ(Node::FindActive("Albero_HUD"), nullptr);
	strip.ShowHud(true);
	strip.node().Destroy();
	EXPECT_EQ(Node::FindActive("Albero_HUD"), nullptr);
}

TEST_F(DragStripTest, WritesResultsOnTheBoards) {
	DragStrip& strip = DragStrip::Create(400, nullptr);
	EXPECT_EQ(Board(0), "--.---\n--- km/h");
	strip.ShowResult(0, 9.87f, 98.76f, false);
	strip.ShowResult(1, 9.5f, 126.4f, true);
	strip.ShowResult(2, 1, 1, false); // nobody's lane
	// Times get three decimals and a comma. 98.76 is rounded to one decimal, while 126.4 loses its
	// decimals.
	EXPECT_EQ(Board(0), "9,870\n98,8 km/h");
	EXPECT_EQ(Board(1), "SQUAL.\n126 km/h");
}

/// Whole houses, and none on the road.
TEST_F(DragStripTest, NothingStandsInTheWay) {
	const Promenade::Extent along{.start = -400, .finish = 400, .z0 = -460, .z1 = 820};
	std::map<std::string, size_t> places, houseSlots;
	for (const Promenade::Prop& prop : Promenade::Props(along, 1000)) {
		EXPECT_LE(prop.places.size(), 1023u);
		const bool house = prop.mesh->name.starts_with("Casa_");
		// A house may be spread over several props, each covering a run of slots from firstSlot.
		// Two materials from slot 2 set bits 2 and 3; together the props must fill slots 0 to 4.
		for (size_t i = 0; i < prop.materials.size() && house; ++i)
			houseSlots[prop.mesh->name] |= 1u << (prop.firstSlot + i);
		for (const Engine::Mat4& place : prop.places) {
			const Engine::Box box = prop.mesh->bounds.Transformed(place);
			const float hangsOver = prop.mesh == CoastKit::Palm() ? 3 : 0; // high above the pavement
			EXPECT_TRUE(box.min.x + hangsOver > DragStrip::HalfWidth || box.max.x < -DragStrip::HalfWidth);
		}
	}
	EXPECT_EQ(houseSlots.size(), 6u);
	for (const auto& [house, slots] : houseSlots) EXPECT_EQ(slots, 0b11111u) << house;
}

} // namespace
