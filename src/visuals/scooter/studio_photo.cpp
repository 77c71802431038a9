/*
 * Takes pictures of vehicles and sends them to the cloud storage. Photo answers from the kept
 * pictures or starts Shoot, which waits for its turn, builds the vehicle on a stage, lets a frame
 * pass, has Render draw it and hands the result to the callback. The Photographer component runs
 * these routines and holds what they share, the busy flag and the kept photos. PhotoFromLook and
 * Into are ways into Photo for a stored look and for an image on the screen; Upload works apart
 * from all this, on a finished photo.
 */
#include "visuals/scooter/studio_photo.h"

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/crypto.h"
#include "engine/core/http.h"
#include "engine/core/log.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim::FullVehicleListingBuilder {

using namespace Engine;

static constexpr Vec3 Stage{400, -1200, 0};
static constexpr float FieldOfView = 28;      // degrees
static constexpr float LandscapeZoom = 0.64f; // how much nearer the camera stands for a picture that is wider than high
static constexpr int CardWidth = 640, CardHeight = 400;
static constexpr size_t PhotosKept = 100; // the oldest make room
static constexpr float UploadTimeoutSeconds = 25;

// Taking a picture

static Box ShownBelow(const Node& stage) {
	Box bounds;
	for (const Renderer* renderer : stage.AllBelow<Renderer>()) bounds.Add(renderer->Bounds());
	return bounds;
}

static void AddLight(Node& studio, std::string_view name, float intensity, Colour colour, const Quat& rotation) {
	Node& node = Node::Create(name, &studio);
	node.SetRotation(rotation);
	Light& light = node.Add<Light>();
	light.type = Light::Type::Directional;
	light.intensity = intensity;
	light.colour = colour;
}

static void AddFloor(Node& studio, const Box& subject, float radius) {
	const MaterialPtr material = Material::Create("FotoPavimento", {0.16f, 0.17f, 0.19f}, 0, 0.55f);
	Node& floor = MeshRenderer::Create("FotoPavimento", &studio, Mesh::Quad(), {material}).node();
	const Vec3 centre = subject.Centre();
	// A quad laid flat, 2 mm under the lowest point of the subject so that the two never share a
	// plane.
	floor.SetPose({centre.x, subject.min.y - 0.002f, centre.z}, Euler(90, 0, 0));
	floor.SetLocalScale(8 * radius);
}

static Camera& AddCamera(Node& studio, const Box& subject, float radius, const Quat& rotation, TexturePtr target) {
	const float zoom = target->Width() < target->Height() ? 1 : LandscapeZoom;
	// From here a sphere around the subject just fills the field of view: a radius of 1 gives 1 /
	// sin(14°) = 4.13. A landscape or square picture moves in to 2.65, where the sphere no longer
	// fits whole, though a vehicle lower than it is long still can.
	const float distance = zoom * radius / std::sin(FieldOfView / 2 * DegToRad);
	Node& node = Node::Create("FotoCam", &studio);
	node.SetPose(subject.Centre() - rotation * Forward * distance, rotation);
	Camera& camera = node.Add<Camera>();
	camera.automatic = false;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = {0.1f, 0.11f, 0.13f};
	camera.fieldOfView = FieldOfView;
	camera.nearPlane = 0.05f;
	camera.farPlane = 60;
	camera.hdr = false;
	camera.postEffects = false; // in the showroom's film look the paint was another
	camera.target = std::move(target);
	return camera;
}

static Bytes WithoutAlpha(const Bytes& rgba) {
	Bytes rgb;
	rgb.reserve(rgba.size() / 4 * 3);
	// The end pointer is exclusive, so bytes i to i + 2 are copied and the fourth is skipped. An
	// incomplete pixel at the end is dropped.
	for (size_t i = 0; i + 3 < rgba.size(); i += 4) rgb.insert(rgb.end(), &rgba[i], &rgba[i + 3]);
	return rgb;
}

TexturePtr Render(const Node& stage, int width, int height) {
	const Box subject = ShownBelow(stage);
	if (subject.Empty()) return nullptr;
	const float radius = glm::length(subject.Size()) / 2;
	const Quat view = Euler(9, 140, 0);

	// All of it is gone when this function ends: the lights never reach the game's own picture.
	Node& studio = Node::Create("FotoStudio");
	const TexturePtr target = Texture::CreateTarget("FotoMezzo", width, height, {.samples = 4});
	Camera& camera = AddCamera(studio, subject, radius, view, target);
	// Both lights are turned relative to the view, so they keep their place in the picture when
	// the camera's angle is changed.
	AddLight(studio, "FotoLuce1", 1.25f, {1, 0.97f, 0.92f}, view * Euler(28, -35, 0));
	AddLight(studio, "FotoLuce2", 0.55f, {0.8f, 0.88f, 1}, view * Euler(15, 140, 0));
	AddFloor(studio, subject, radius);
	camera.Render();
	studio.DestroyNow();
	return Texture::Create("FotoMezzo", width, height, WithoutAlpha(target->Read()), Texture::ForScreen);
}

Bytes Png(const Texture& photo) { return EncodePng(photo.Width(), photo.Height(), 3, WithoutAlpha(photo.Read())); }

// Requests

namespace {

/// Runs the requests and keeps the photos, across all scenes.
class Photographer final : public Component {
public:
	static Photographer& Get() {
		static Handle<Photographer> only;
		// Made on first use, and anew should the handle have lost its component.
		if (!only) {
			Node& node = Node::Create("FotoMezzi");
			node.KeepAcrossScenes();
			only = node.Add<Photographer>();
		}
		return *only;
	}

	TexturePtr Find(const std::string& key) const {
		for (const auto& [name, photo] : photos)
			if (name == key) return photo;
		return nullptr;
	}
	void Keep(const std::string& key, const TexturePtr& photo) {
		if (key.empty() || !photo) return;
		photos.emplace_back(key, photo);
		// Each call adds one photo at most, so dropping one is enough to hold the limit. Age
		// counts from when a photo was kept, not from its last use.
		if (photos.size() > PhotosKept) photos.erase(photos.begin());
	}

	bool busy = false;

private:
	std::vector<std::pair<std::string, TexturePtr>> photos; // oldest first
};

} // namespace

// Keeps an exception inside the step that raised it. If one left Shoot before the busy flag is
// cleared, the shoots after it would wait forever.
static void Try(std::string_view task, const std::function<void()>& action) {
	try {
		action();
	} catch (const std::exception& error) {
		Log::Warning("[FotoMezzo] " + std::string(task) + ": " + error.what());
	}
}

// Key, subject and callback are taken by value: the routine goes on over several frames, when the
// caller's own may be gone.
static Routine Shoot(Photographer& photographer, std::string key, ShowVehicle subject, int width, int height,
					 Photographed done) {
	while (photographer.busy) co_await NextFrame();
	// No co_await stands between the check and this line, so two waiting shoots cannot both pass.
	photographer.busy = true;
	Node& stage = Node::Create("PalcoFoto", &photographer.node());
	stage.SetPosition(Stage);
	Try("costruzione", [&] { MakeVehicleVisual(stage, subject); });
	co_await NextFrame(); // the model and its look are in place

	TexturePtr photo;
	Try("scatto", [&] { photo = Render(stage, width, height); });
	stage.DestroyNow();
	// A failed shot leaves the photo null. Keep ignores that, so the next call with this key tries
	// again, while the callback still gets its null.
	photographer.Keep(key, photo);
	photographer.busy = false;
	Try("consegna", [&] { done(photo); });
}

void Photo(const std::string& key, const ShowVehicle& subject, int width, int height, Photographed done) {
	Photographer& photographer = Photographer::Get();
	// A kept photo reaches the callback before Photo returns, a new one only frames later. Callers
	// must cope with both.
	if (const TexturePtr photo = photographer.Find(key)) return done(photo);
	photographer.Run(Shoot(photographer, key, subject, width, height, std::move(done)));
}

void PhotoFromLook(const std::string& key, const Cloud::JsonValue& look, int width, int height, Photographed done) {
	// Asked before the look is read, so a kept photo needs no parsing.
	if (const TexturePtr photo = Photographer::Get().Find(key)) return done(photo);
	const auto subject = FromLook(look);
	if (!subject) return done(nullptr);
	Photo(key, *subject, width, height, std::move(done));
}

void Into(Handle<Image> image, const std::string& key, const Cloud::JsonValue& look) {
	if (!image) return;
	// The image may be destroyed while the photo is being taken, so the handle is tested again on
	// arrival. Without a photo the image stays as it was.
	PhotoFromLook(key, look, CardWidth, CardHeight, [image](const TexturePtr& photo) {
		if (!photo || !image) return;
		image->SetTexture(photo);
		image->SetColour({1, 1, 1});
	});
}

// Upload

Routine Upload(TexturePtr photo, std::string name, std::function<void(const std::string& url)> done) {
	const Cloud::CloudConfig* config = Cloud::CloudConfig::Load();
	if (photo && config && !Cloud::CloudSession::UserId.empty()) co_await Cloud::CloudSession::EnsureFresh();
	// The user is checked a second time because the refresh above may have changed the session.
	if (!photo || !config || Cloud::CloudSession::UserId.empty()) {
		done("");
		co_return;
	}
	// Cuts slashes off the end, so that "host//" and "host" give the same address. When nothing
	// else is in it, npos + 1 wraps to 0 and the base is empty.
	const std::string storage = config->url.substr(0, config->url.find_last_not_of('/') + 1) + "/storage/v1/object/";
	const std::string path = "listing-photos/" + Crypto::PercentEncode(Cloud::CloudSession::UserId) + "/" +
							 Crypto::PercentEncode(name) + ".png";
	const Bytes png = Png(*photo);
	// The same user and name lead to the same path; x-upsert asks the storage to replace the
	// picture that is there.
	const auto call = Http::Send({.method = "POST",
								  .url = storage + path,
								  .headers = {{"Content-Type", "image/png"},
											  {"x-upsert", "true"},
											  {"apikey", config->publishableKey},
											  {"Authorization", "Bearer " + Cloud::CloudSession::AccessToken}},
								  .body = std::string(png.begin(), png.end()),
								  .timeoutSeconds = UploadTimeoutSeconds});
	co_await Http::Finished(call);
	// Uploading and viewing differ in one step of the path: "object/listing-photos/" takes the
	// file, "object/public/listing-photos/" shows it.
	done(call->outcome == Http::Outcome::Success ? storage + "public/" + path : "");
}

} // namespace Torvella::AllodolaSim::FullVehicleListingBuilder
