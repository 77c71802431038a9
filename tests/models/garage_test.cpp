/*
 * Holds the garage model to what the game expects of it: the measures and places of floor, lift,
 * bench and bulb, free room for the things that are added later, and a limit on triangles and draw
 * calls. The model is turned into a list of named boxes in metres, and the tests find things in it
 * by how their names start. Renaming or moving a node in the model therefore shows up here.
 */
#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "engine/render/model.h"

using namespace Torvella;
using namespace Torvella::Engine;

namespace {

ModelPtr LoadGarage() {
	const auto path = Resources::Find("Models/Garage", {".glb"});
	if (!path) throw std::runtime_error("there is no garage");
	return Model::FromGlb("Models/Garage", Files::ReadBytes(*path));
}

/// Where everything stands, in metres. No node of the garage is turned or nested.
std::vector<std::pair<std::string, Box>> Things() {
	// Loaded at the first call and shared by the tests; the boxes are built anew each time.
	static const ModelPtr garage = LoadGarage();
	std::vector<std::pair<std::string, Box>> things;
	for (const Model::Part& part : garage->parts)
		if (part.mesh) {
			Box box;
			// Adding the position is enough only as long as no node is turned, scaled or nested.
			for (const Vec3 vertex : part.mesh->vertices) box.Add(part.position + vertex);
			things.emplace_back(part.name, box);
		}
	return things;
}
// One box round all the things whose names start so: a lift top made of several nodes is measured
// as one.
Box Of(std::string_view start) {
	Box box;
	for (const auto& [name, thing] : Things())
		if (name.rfind(start, 0) == 0) box.Add(thing.min), box.Add(thing.max);
	// Without this a renamed node would give an empty box, and the checks would compare
	// meaningless numbers.
	if (box.Empty()) throw std::runtime_error("there is no " + std::string(start));
	return box;
}

} // namespace

TEST(GarageModel, HasWhatTheGameBuildsUpon) {
	const Box floor = Of("G_pavimento"), wall = Of("G_muro_fondo"), lift = Of("G_ponte_piano"),
			  bench = Of("G_banco_piano");
	EXPECT_NEAR(floor.max.y, 0, 0.001f);
	EXPECT_LT(floor.Size().y, 0.1f);
	EXPECT_NEAR(floor.Size().x, 13.5f, 0.1f);
	EXPECT_NEAR(floor.Size().z, 10, 0.1f);
	// The wall's front must meet the floor's back edge, so that no slit opens between them.
	EXPECT_NEAR(wall.max.z, floor.min.z, 0.05f);

	EXPECT_NEAR(lift.max.y, 0.12f, 0.002f);
	EXPECT_NEAR(lift.Centre().x, 0, 0.005f);
	EXPECT_NEAR(lift.Centre().z, 0, 0.005f);
	EXPECT_GT(lift.Size().z, 1.5f * lift.Size().x); // a scooter stands along z

	EXPECT_NEAR(bench.max.y, 0.91f, 0.005f);
	EXPECT_GT(bench.Size().x, 1.7f);

	// The bulb's spot falls 0.9 m to its right, on the lift.
	const Vec3 spot = Of("G_lampadina_0").Centre() + Right * 0.9f;
	// Only x and z are compared; how high the bulb hangs is left open.
	EXPECT_NEAR(spot.x, lift.Centre().x, 0.05f);
	EXPECT_NEAR(spot.z, lift.Centre().z, 0.05f);
	// Room for a sign on the back wall, below the lowest beam.
	EXPECT_LE(Of("G_soffitto").min.y, 3.85f);
}

TEST(GarageModel, LeavesRoomForWhatTheGameAdds) {
	// The places below hang on these centres, so they move along when lift or bench is moved in
	// the model.
	const Vec3 lift = Of("G_ponte_piano").Centre(), bench = Of("G_banco_piano").Centre();
	const float top = Of("G_banco_piano").max.y;
	const auto place = [](Vec3 middle, Vec3 size) { return Box::FromCentre(middle, size); };
	// Each box keeps a little off what it stands on: the vice begins 0.11 - 0.1 = 0.01 above the
	// bench, the porting table 0.449 - 0.445 = 0.004 above the floor. Resting exactly on it would
	// count as a clash.
	const std::pair<const char*, Box> places[] = {
		{"vice", place({bench.x + 0.6f, top + 0.11f, bench.z - 0.03f}, {0.16f, 0.2f, 0.3f})},
		{"fuel can", place({bench.x - 0.7f, top + 0.12f, bench.z - 0.2f}, {0.24f, 0.22f, 0.2f})},
		{"feeler gauge", place({bench.x - 0.37f, top + 0.02f, bench.z + 0.1f}, {0.1f, 0.02f, 0.12f})},
		{"porting table", place({bench.x, 0.449f, bench.z + 1.4f}, {0.9f, 0.89f, 0.6f})},
		{"dyno unit", place({lift.x + 0.9f, 0.7f, lift.z - 0.45f}, {0.35f, 1.1f, 0.25f})},
		{"frame jig", place({lift.x - 2.6f, 0.5f, lift.z}, {1, 0.9f, 2.2f})},
		{"paint booth", place({lift.x - 2.6f, 1.1f, lift.z + 3.4f}, {2.2f, 2, 2.6f})},
	};
	for (const auto& [what, free] : places)
		for (const auto& [name, thing] : Things()) {
			// A room's walls and pipes lie round everything.
			if (name.rfind("G_muro_", 0) == 0 && thing.Size().x > 5 && thing.Size().z > 5) continue;
			// Two boxes are apart as soon as one ends before the other begins on any single axis.
			const bool apart =
				glm::any(glm::lessThan(thing.max, free.min)) || glm::any(glm::lessThan(free.max, thing.min));
			EXPECT_TRUE(apart) << name << " stands where the " << what << " goes";
		}
}

/// The light on floor and walls is baked for the stand at this place, and for just so many lamps.
TEST(GarageModel, LeavesTheEngineItsCornerAndHasNoTubeThatStaysDark) {
	// This is x and z; height plays no part in the distance.
	const Vec2 stand{1.45f, -3};
	int tubes = 0;
	for (const auto& [name, thing] : Things()) {
		// Counted before the filter below, which would drop tubes that hang above 2 m.
		tubes += name.starts_with("G_neon_tubo_");
		const bool isRoom = thing.Size().x > 5 && thing.Size().z > 5;
		// Floor and lift are too low to matter (the lift's top is at 0.12), and what begins above
		// 2 m hangs over the stand.
		if (isRoom || thing.max.y < 0.15f || thing.min.y > 2) continue;
		// The point of the thing's outline nearest to the stand. For a thing from x 2 to 3 and z
		// -4 to -2 it is (2, -3), only 0.55 away. A stand within the outline gives 0.
		const Vec2 nearest = glm::clamp(stand, Vec2(thing.min.x, thing.min.z), Vec2(thing.max.x, thing.max.z));
		EXPECT_GE(glm::distance(stand, nearest), 1.4f) << name;
	}
	EXPECT_LE(tubes, 8);
}

TEST(GarageModel, StaysWithinItsBudget) {
	const ModelPtr garage = LoadGarage();
	size_t triangles = 0, drawCalls = 0;
	// Each material of a part with a mesh counts as one draw call.
	for (const Model::Part& part : garage->parts)
		if (part.mesh) triangles += part.mesh->TriangleCount(), drawCalls += part.materials.size();
	EXPECT_LE(triangles, 80'000u);
	EXPECT_LE(drawCalls, 115u);
}
