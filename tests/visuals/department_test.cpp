/*
 * Checks the racing department that is built around the lift, and the sign on the garage's back
 * wall. Simple boxes and empty station nodes stand for the garage, so that room size, wall
 * positions and free places can be worked out by hand. Build needs a lift station, and its result
 * is read through Last. The final test loads the whole workshop and checks the real furniture,
 * tables and lights.
 */
#include "visuals/room/department/racing_department.h"

#include <gmock/gmock.h>

#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/render/effects.h"
#include "engine/render/light.h"
#include "support/driver.h"
#include "visuals/room/department/props.h"
#include "visuals/room/department/shapes.h"
#include "visuals/room/marketing_sign.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;
namespace Dressing = Torvella::AllodolaSim::RacingDepartmentDressing;

namespace {

/// An empty garage, to be filled with boxes.
class BareGarage : public testing::Test {
protected:
	// The cube is scaled to the size given, so its faces lie half a size from the centre.
	MeshRenderer& Add(std::string_view name, Vec3 centre, Vec3 size) {
		MeshRenderer& thing = MeshRenderer::Create(name, &garage, Mesh::Cube(), {});
		thing.node().SetLocalPosition(centre);
		thing.node().SetLocalScale(size);
		return thing;
	}
	static void AddStation(std::string_view name, Vec3 position) { Node::Create(name).SetPosition(position); }

	// Declared before the garage node because members are made in this order, and the driver must
	// be there before any node.
	Tests::Driver game{"", {.pictures = false}};
	Node& garage = Node::Create("Garage3D");
};
using Department = BareGarage;
using ProductSign = BareGarage;

} // namespace

TEST_F(Department, GivesLiftAndStationsRoomWhereTheGarageHasNone) {
	Dressing::Build();
	EXPECT_FALSE(Node::FindActive("Reparto_Corse")) << "there is no lift";

	AddStation("STATION_ponte_alzamoto", {1, 0.1f, 2});
	Dressing::Build();
	// A reference, so after the second Build the same name gives the new room's figures.
	const Dressing::Department& built = Dressing::Last();
	// The room is centred on the lift in x and z, but its floor stays at 0 though the station
	// stands at 0.1. Half of 7 gives the 3.5 to the walls.
	EXPECT_EQ(built.Room.floor.Size(), Vec3(7, 0, 7));
	EXPECT_EQ(built.Room.floor.Centre(), Vec3(1, 0, 2));
	EXPECT_EQ(built.Room.back, Forward);
	EXPECT_FLOAT_EQ(built.MinWallDistance, 3.5f);
	EXPECT_THAT(built.Diag, testing::StartsWith("Reparto Corse: stanza 7,0 x 7,0 m, pareti a 3,50 m minimo"));

	Node::FindActive("Reparto_Corse")->Destroy();
	// A station at x 11 pushes the edge out to 12.6, which leaves it 1.6 of room.
	AddStation("STATION_lontana", {11, 0, 2});
	Dressing::Build();
	EXPECT_FLOAT_EQ(built.Room.floor.max.x, 12.6f);
}

TEST_F(Department, HidesTheGaragesDecorationAndTakesItsBackWallAlong) {
	AddStation("STATION_ponte_alzamoto", Vec3(0));
	Add("G_pavimento", {0, 0, 0}, {10, 0.1f, 6});
	const MeshRenderer &wall = Add("G_muro_fondo", {0, 2, -3}, {10, 4, 0.2f}),
					   &lamp = Add("G_lampada_12", {0, 3, 0}, Vec3(0.2f)),
					   &bench = Add("G_banco_piano", {3, 0.9f, -2}, {2, 0.05f, 0.7f});
	Dressing::Build();
	EXPECT_EQ(Dressing::Last().Room.back, -Forward);
	// The floor box is 0.1 thick around 0, so its top is at 0.05.
	EXPECT_FLOAT_EQ(Dressing::Last().Room.FloorY(), 0.05f);
	EXPECT_FALSE(wall.Shown());
	EXPECT_FALSE(lamp.Shown());
	EXPECT_TRUE(bench.Shown());
	// The garage is 6 deep but the room takes 7. The wall's face moves from -3 + 0.1 = -2.9 to
	// -3.5, even though its renderer is hidden, so what goes by its position still finds it at the
	// edge.
	EXPECT_FLOAT_EQ(wall.MeshBounds().max.z, -3.5f) << "its face on the new room's edge";
}

TEST_F(Department, TellsACameraHowFarItCanMoveAway) {
	EXPECT_EQ(Dressing::RoomFrom(Vec3(0), Up), INFINITY) << "it isn't built";
	AddStation("STATION_ponte_alzamoto", Vec3(0));
	Dressing::Build();
	const Vec3 eye{1, 1, 0};
	EXPECT_NEAR(Dressing::RoomFrom(eye, Up), 2.25f, 1e-4f) << "to the lamps";
	EXPECT_NEAR(Dressing::RoomFrom(eye, -Up), 0.85f, 1e-4f) << "to the floor";
	// The wall is 3.5 - 1 = 2.5 away and 0.15 is kept clear of it, as with the floor.
	EXPECT_NEAR(Dressing::RoomFrom(eye, Right), 2.35f, 1e-4f) << "to the wall";
	// The lamps stop the view 2.25 above the eye; climbing 0.8 for each unit gives 2.25 / 0.8 =
	// 2.8125. The side wall lies further along this line, and the nearest limit counts.
	EXPECT_NEAR(Dressing::RoomFrom(eye, Vec3(-0.6f, 0.8f, 0)), 2.8125f, 1e-4f) << "to the lamps again";
	EXPECT_NEAR(Dressing::RoomFrom(eye, -Forward), 5, 1e-4f) << "through the glazed front";
}

TEST_F(Department, TyresAreSeenFromOutside) {
	const Node& tyre = Dressing::Tyre(garage, Vec3(0), 0.17f, 0.04f, nullptr);
	const Mesh& mesh = *tyre.Get<MeshRenderer>()->GetMesh();
	const std::vector<uint32_t>& corners = mesh.submeshes[0];
	for (size_t i = 0; i < corners.size(); i += 3) {
		const Vec3 a = mesh.vertices[corners[i]], b = mesh.vertices[corners[i + 1]], c = mesh.vertices[corners[i + 2]];
		// The corners must run so that each triangle faces the way its normal points, or it would
		// be seen only from inside.
		ASSERT_GT(glm::dot(glm::cross(b - a, c - a), mesh.normals[corners[i]]), 0);
	}
	EXPECT_NEAR(tyre.Get<MeshRenderer>()->MeshBounds().Size().x, 0.08f, 1e-4f) << "it stands across x";
}

TEST_F(ProductSign, FitsTheWallAndMovesAsideForWhatHangsThere) {
	EXPECT_FALSE(GarageMarketingSign::Ensure()) << "there is no wall";
	Add("G_soffitto", {0, 4.1f, 0}, {6, 0.2f, 8});
	// The wall's renderer is off, as the department leaves it, and the sign must still find the
	// wall.
	Add("G_muro_fondo", {0, 2, -4}, {6, 4, 0.2f}).SetEnabled(false);
	// This one stands close to the wall from x 1.1 to 1.3. The sign reaches 1.26 to each side: at
	// 0 it would overlap, at -0.25 the gap of 0.09 is too small, at 0.25 it is worse, and -0.5 is
	// free.
	Add("G_scaffale_vicino", {1.2f, 3, -3.7f}, {0.2f, 2, 0.3f});
	// It would be in the way at -0.5, but it stands more than a unit in front of the wall and
	// doesn't count.
	Add("G_scaffale_lontano", {-1.2f, 3, -2.5f}, {0.2f, 2, 0.3f});
	const Node* sign = GarageMarketingSign::Ensure();
	ASSERT_TRUE(sign);
	const Vec3 size = sign->Child("Cassonetto")->LocalScale();
	EXPECT_NEAR(size.x, 2.52f, 1e-4f);
	EXPECT_NEAR(sign->Position().x, -0.5f, 1e-4f) << "the first free place of 0, -0.25, 0.25, -0.5";
	EXPECT_NEAR(sign->Position().y + size.y / 2, 4 - 0.22f, 1e-4f);
	EXPECT_NEAR(sign->Position().z, -3.9f + 0.035f, 1e-4f);
	EXPECT_GT(sign->ForwardAxis().z, 0.99f) << "it looks into the room";
	EXPECT_EQ(GarageMarketingSign::Ensure(), sign);
}

TEST(DressedWorkshop, HoldsItsFurnitureClearOfTheWorkAndIsTheSameEveryTime) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	game.Frames(2);
	const int props = Dressing::Last().Props;
	const Dressing::Plan& plan = Dressing::Last().Room;
	const Node& root = *Node::FindActive("Reparto_Corse");
	for (const Dressing::Item& item : Dressing::Items) {
		const Node* prop = root.Child(item.name);
		ASSERT_TRUE(prop) << item.name;
		Box box;
		for (const MeshRenderer* piece : prop->AllBelow<MeshRenderer>()) box.Add(piece->MeshBounds());
		// Positive only where the item sticks out of the floor's rectangle; height is left out,
		// and 0.1 is allowed.
		const Vec3 beyond = glm::max(plan.floor.min - box.min, box.max - plan.floor.max);
		EXPECT_LT(std::max(beyond.x, beyond.z), 0.1f) << item.name << " is in the wall";
		for (const char* work : {"STATION_ponte_alzamoto", "STATION_cavalletto_motore"}) {
			const Vec3 apart = glm::abs(Node::FindActive(work)->Position() - prop->Position());
			// The larger of the two distances decides, so the clear zone is a square around the
			// station, measured between node positions.
			EXPECT_GT(std::max(apart.x, apart.z), 2.6f) << item.name << " at " << work;
		}
	}

	std::string tables;
	// The texts are joined with nothing between them, so the lines counted below depend on the
	// tables' own breaks.
	for (const TextMesh* words : root.Child("Tabelle_tecniche")->AllBelow<TextMesh>()) tables += words->text;
	EXPECT_THAT(tables, testing::HasSubstr("11/57 15/53 19/49 22/46"));
	EXPECT_EQ(Split(tables, "\n").size(), 1u + 4 + 1 + 7 + 1) << tables;
	EXPECT_THAT(tables, testing::HasSubstr("\nDado M7 carter  13-15\nDado M12x1,25 pignone  45-50\n"));

	constexpr int ShadowPlaces = 8; // of the renderer
	EXPECT_LE(std::ranges::count_if(Scenes::All<Light>(), &Light::shadows), ShadowPlaces);

	Scenes::Load("Garage_Allodola_Workshop");
	game.Frames(2);
	EXPECT_TRUE(Node::FindActive("Reparto_Corse"));
	// The same count after a reload shows that the dressing is neither added to nor left to
	// chance.
	EXPECT_EQ(Dressing::Last().Props, props);
}
