/*
 * Checks the photos taken of a vehicle on a stage of its own: what they show, when they are
 * reused, how requests queue and how a photo is uploaded. The fixture puts a red, stretched sphere
 * in place of the vehicle and counts how often it is built, which tells a new photo from a
 * remembered one. Photos arrive through a callback, so tests run the game until it has been
 * called. The upload goes to a local server, and that test resets the session, settings and
 * resource folder at its end.
 */
#include "visuals/scooter/studio_photo.h"

#include <gmock/gmock.h>

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/device.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/post_volume.h"
#include "engine/render/renderer.h"
#include "engine_core/loopback_server.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::Engine;
namespace Listing = Torvella::AllodolaSim::FullVehicleListingBuilder;
using Cloud::CloudSession::UserId;

namespace {

class StudioPhoto : public testing::Test {
protected:
	StudioPhoto() {
		// The replacement holds a pointer to this fixture, so the destructor has to take it out
		// again.
		Listing::MakeVehicleVisual.Set([this](Node& stage, const Listing::ShowVehicle&) {
			++built;
			const MaterialPtr red = Material::Create("Red", {0.9f, 0.1f, 0.05f});
			MeshRenderer::Create("Body", &stage, Mesh::Sphere(), {red}).node().SetLocalScale({0.6f, 1, 1.8f});
		});
	}
	~StudioPhoto() override { Listing::MakeVehicleVisual.Set({}); }

	/// Takes the photo of a look and waits for it.
	TexturePtr Take(const char* key, int width, int height, const char* look = "{}") {
		TexturePtr photo;
		bool done = false;
		// The callback writes to locals by reference, so this function has to wait until it has
		// run.
		Listing::PhotoFromLook(key, *Cloud::MiniJson::Parse(look), width, height, [&](const TexturePtr& taken) {
			photo = taken;
			done = true;
		});
		EXPECT_TRUE(game.Wait([&] { return done; }));
		return photo;
	}
	static bool IsRed(const Texture& photo, float x, float y) {
		const Bytes pixels = photo.Read();
		// Four bytes a pixel: the middle of a 320 by 200 photo is row 100, column 160, at byte
		// (100 * 320 + 160) * 4 = 128640. Both x and y must stay below 1.
		const size_t at = (size_t(y * float(photo.Height())) * photo.Width() + size_t(x * float(photo.Width()))) * 4;
		// The second condition keeps nearly black pixels from passing as red.
		return pixels[at] > 2 * pixels[at + 1] && pixels[at] > 60;
	}

	Tests::Driver game;
	int built = 0;
};

TEST_F(StudioPhoto, ShowsTheWholeVehicleAndLeavesNothingBehind) {
	Node::Create("Showroom").Add<PostVolume>().effects.exposure = -2;
	// Counted after the showroom is made, so that any difference at the end comes from the photo.
	const size_t roots = Scenes::Roots().size();
	const TexturePtr photo = Take("A", 320, 200);
	ASSERT_TRUE(photo);
	EXPECT_EQ(photo->Width(), 320);
	EXPECT_TRUE(IsRed(*photo, 0.5f, 0.5f));
	// The last pixel takes the places -4 to -1, which puts its green at -3.
	EXPECT_EQ(photo->Read().end()[-3], 28) << "the backdrop's green is not the showroom's";
	// Samples all four borders at 1% and 99%; red there would mean that the vehicle is cut off.
	for (float at = 0; at < 1; at += 0.05f)
		for (const float edge : {0.01f, 0.99f}) EXPECT_FALSE(IsRed(*photo, edge, at) || IsRed(*photo, at, edge));
	EXPECT_EQ(Scenes::Roots().size(), roots);
	EXPECT_FALSE(Node::FindActive("PalcoFoto"));
	if (const char* folder = std::getenv("PICTURES")) // to look at it
		Files::WriteWhole(std::filesystem::path(folder) / "studio_photo.png", Listing::Png(*photo));
}

TEST_F(StudioPhoto, IsTakenOnceForEachKey) {
	const TexturePtr photo = Take("A", 32, 20);
	EXPECT_EQ(Take("A", 32, 20), photo);
	EXPECT_EQ(built, 1);
	// Both of these are built afresh, which takes the count from 1 to 3.
	EXPECT_NE(Take("", 32, 20), Take("", 32, 20));
	EXPECT_EQ(built, 3);
	// A look that is a list and not an object gives no photo.
	EXPECT_FALSE(Take("B", 32, 20, "[]"));
}

TEST_F(StudioPhoto, RequestsWaitForEachOther) {
	std::vector<int> finished;
	for (int i : {1, 2})
		Listing::PhotoFromLook("", *Cloud::MiniJson::Parse("{}"), 32, 20, [&finished, i](const TexturePtr& photo) {
			EXPECT_TRUE(photo);
			finished.push_back(i);
			// An exception from one caller must not hold up the queue: the second request still
			// has to finish.
			throw std::runtime_error("the caller's own trouble");
		});
	// The first request starts building within the call, while the second waits for it to end.
	EXPECT_EQ(built, 1);
	EXPECT_TRUE(game.Wait([&] { return finished.size() == 2; }));
	EXPECT_THAT(finished, testing::ElementsAre(1, 2));
}

TEST_F(StudioPhoto, AModelThatFailsGivesNoPhoto) {
	Listing::MakeVehicleVisual.Set([](Node&, const Listing::ShowVehicle&) { throw std::runtime_error("no model"); });
	EXPECT_FALSE(Take("A", 32, 20));
	Image& image = Image::Create("Picture", nullptr, {0, 0, 0, 0});
	Listing::Into(image, "A", *Cloud::MiniJson::Parse("{}"));
	// The picture is left as it was on failure, so there is no event to wait for, just a few
	// frames.
	game.Frames(5);
	EXPECT_FALSE(image.GetTexture());
}

TEST_F(StudioPhoto, IsUploadedForTheListing) {
	Loopback<httplib::Server> backEnd;
	int status = 200;
	std::string request, body;
	backEnd.server.Post(".*", [&](const httplib::Request& got, httplib::Response& reply) {
		request = got.path + " " + got.get_header_value("Content-Type") + " " + got.get_header_value("x-upsert") + " " +
				  got.get_header_value("apikey") + " " + got.get_header_value("Authorization");
		body = got.body;
		reply.status = status;
	});
	backEnd.Start();
	// Written after the start, because the address of the server goes into the settings.
	Files::WriteWhole(game.DataFolder() / "content/cloud_config.json",
					  R"({"url":")" + backEnd.Url("/") + R"(","publishableKey":"KEY"})");
	const TexturePtr photo = Take("A", 32, 20);
	Resources::SetFolder(game.DataFolder() / "content");
	// Drops settings that were read earlier, so that the file just written is used.
	Cloud::CloudConfig::Forget();

	Component& runner = Node::Create("Runner").Add<Camera>();
	const auto upload = [&] {
		// Stays without a value until the callback comes, which tells silence from an answer with
		// an empty address.
		std::optional<std::string> url;
		runner.Run(Listing::Upload(photo, "v1_5", [&](const std::string& address) { url = address; }));
		for (int i = 0; i < 1000 && !url; ++i) {
			std::this_thread::sleep_for(std::chrono::milliseconds(2));
			game.Frames();
		}
		return url.value_or("no answer");
	};
	EXPECT_EQ(upload(), ""); // signed out
	// Nothing may reach the server while nobody is signed in.
	EXPECT_EQ(request, "");
	UserId = "u1";
	Cloud::CloudSession::AccessToken = "TOKEN";
	EXPECT_EQ(upload(), backEnd.Url("/storage/v1/object/public/listing-photos/u1/v1_5.png"));
	EXPECT_EQ(request, "/storage/v1/object/listing-photos/u1/v1_5.png image/png true KEY Bearer TOKEN");
	EXPECT_EQ(body.substr(0, 4), "\x89PNG");
	const TexturePtr sent = Texture::FromPicture("Sent", AsBytes(body), Texture::ForScreen);
	ASSERT_TRUE(sent);
	// PNG loses nothing, so the pixels must match byte for byte.
	EXPECT_EQ(sent->Read(), photo->Read());
	// The handler reads this by reference, so later requests are refused.
	status = 409;
	EXPECT_EQ(upload(), "");

	// These settings are shared by the whole program and would otherwise reach the tests that
	// follow.
	Cloud::CloudSession::Forget();
	Cloud::CloudConfig::Forget();
	Resources::SetFolder("");
}

} // namespace
