#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "racing/race/frame_probe.h"
#include "racing/race/rider_detail.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

namespace {

/// A rider of three cubes, seen from a distance.
struct Rider {
	Rider() {
		cam = &Node::Create("MainCamera").Add<Camera>();
		for (const auto& [name, size] : {std::pair{"vite", 0.04f}, {"leva", 0.1f}, {"scocca", 0.5f}}) {
			MeshRenderer& part = MeshRenderer::Create(name, &node, Mesh::Cube(), {});
			part.node().SetLocalScale(size);
			parts.push_back(&part);
		}
	}
	/// For each part from small to large: "-" hidden, "d" drawn, "s" with its shadow.
	std::string Look() const {
		std::string look;
		for (const MeshRenderer* part : parts)
			look += !part->Shown() ? '-' : part->castShadows == ShadowMode::Off ? 'd' : 's';
		return look;
	}
	std::string LookFrom(float metres) {
		cam->node().SetPosition({0, 0, -metres});
		game.Seconds(0.3);
		return Look();
	}

	Tests::Driver game{"", {.pictures = false}};
	Node& node = Node::Create("Pilota");
	Camera* cam;
	std::vector<MeshRenderer*> parts;
};

} // namespace

TEST(RiderDetail, DistanceTakesSmallPartsAndShadows) {
	Rider rider;
	RiderLod::Attach(rider.node, false);
	EXPECT_EQ(rider.Look(), "--d"); // until the first look
	EXPECT_EQ(rider.LookFrom(5), "dss");
	EXPECT_EQ(rider.LookFrom(10), "-ds");
	EXPECT_EQ(rider.LookFrom(40), "--s");
	EXPECT_EQ(rider.LookFrom(70), "--d");

	RiderLod::Attach(rider.node, false); // his look has changed: shadows are not forgotten
	rider.parts[1]->DestroyNow();
	rider.parts.erase(rider.parts.begin() + 1);
	EXPECT_EQ(rider.LookFrom(5), "ds");

	RiderLod::Attach(rider.node, true);
	EXPECT_EQ(rider.LookFrom(100), "ds"); // the player's own scooter is always whole
}

TEST(RiderDetail, ProbeMeasuresFromTheSecondFrame) {
	Tests::Driver game("", {.pictures = false});
	PerfProbe& probe = PerfProbe::Ensure();
	probe.Begin();
	game.Frames(1);
	EXPECT_TRUE(probe.End().starts_with("0.0 FPS (1 fotogrammi, medio 0.0 ms, peggiore 0.0 ms) · CPU principale "));
	probe.Begin();
	game.Frames(61);
	EXPECT_TRUE(probe.End().starts_with("60.0 FPS (60 fotogrammi, medio 16.7 ms, peggiore 16.7 ms)"));
}
