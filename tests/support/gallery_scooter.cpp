/*
 * Registers scenes that show the scooter whole, repainted, mirrored, as its far model and in
 * close-ups. They all go through Show, which loads the model, adjusts its materials, and sets up a
 * floor, a camera fitted to the Shot and three lamps that turn with the view. A direction given to
 * LookAtScooter replaces the Shot's own in scenes filled later.
 */
#include "support/gallery_scooter.h"

#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "engine/render/model.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

// Yaw and pitch in degrees, read when a scene is filled. The shot's target and height still apply.
std::optional<std::pair<float, float>> chosenSide;

// The cone fades from half the angle outwards. `from` and `to` must differ, since their difference
// gives the direction.
void Lamp(std::string_view name, Vec3 from, Vec3 to, Colour colour, float intensity, float angle, bool shadows) {
	Light& light = Node::Create(name).Add<Light>();
	light.node().SetPosition(from);
	light.node().SetRotation(LookRotation(to - from));
	light.type = Light::Type::Spot;
	light.colour = colour;
	light.intensity = intensity;
	light.outerAngle = angle;
	light.innerAngle = angle * 0.5f;
	light.range = 12;
	light.shadows = shadows;
	light.shadowSoftness = 3;
}

struct Shot {
	std::string_view name;
	Vec3 target; // m
	float high;  // what fits into the picture from top to bottom, m
	// Degrees. The camera looks along Forward turned by these, so yaw 0 looks along Forward itself
	// and a positive pitch looks down.
	float yaw, pitch;
};

void Show(std::string_view file, const Shot& shot, std::optional<Colour> paint, bool mirror = false) {
	// If the model can't be loaded, the scene stays empty, without camera or lamps.
	const ModelPtr model = Model::Load(file);
	if (!model) return;
	Node& scooter = model->Instantiate();
	for (MeshRenderer* renderer : scooter.AllBelow<MeshRenderer>())
		for (const MaterialPtr& material : renderer->Materials()) {
			// Paint reaches just the material of this name. It comes before the mirror step, which
			// overwrites the colour of all materials, painted or not.
			if (paint && material->name == "vernice") material->Set("_BaseColor", *paint);
			if (mirror)
				material->Set("_Metallic", 1.f), material->Set("_Smoothness", 1.f),
					material->Set("_BaseColor", Colour{0.9f, 0.9f, 0.9f});
		}

	constexpr Colour Ground{0.46f, 0.46f, 0.45f};
	Environment& air = Environment::Current();
	air.ambientSky = {0.74f, 0.76f, 0.8f};
	air.ambientEquator = {0.5f, 0.5f, 0.5f};
	air.ambientGround = {0.3f, 0.29f, 0.27f};
	MeshRenderer::Create("Piano", nullptr, Mesh::Plane(), {Material::Create("Piano", Ground, 0, 0.3f)});

	const auto [yaw, pitch] = chosenSide.value_or(std::pair{shot.yaw, shot.pitch});
	const Quat look = Euler(pitch, yaw, 0);
	constexpr float LongLens = 16;
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = LongLens;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = Ground;
	// Steps back until `high` fills the picture from top to bottom at the target: 1.32 m gives
	// 0.66 / tan 8° = 4.7 m. The angle must be the camera's own.
	camera.node().SetPosition(shot.target - look * Forward * (shot.high / 2 / std::tan(LongLens / 2 * DegToRad)));
	camera.node().SetRotation(look);

	// The lamps keep their places relative to the camera.
	const Quat turn = Euler(0, yaw, 0);
	// A fixed point on the scooter instead of the shot's target, so that close-ups are lit like
	// the whole. Only the yaw turns the lamps; a steep view leaves them at their height.
	const Vec3 middle{0, 0.5f, 0.55f};
	Lamp("Chiave", middle + turn * Vec3(-1.6f, 2.3f, -2.0f), middle, {1, 0.94f, 0.86f}, 13, 55, true);
	Lamp("Riempimento", middle + turn * Vec3(2.4f, 1.0f, -2.2f), middle, {0.82f, 0.9f, 1}, 4, 60, false);
	Lamp("Controluce", middle + turn * Vec3(0.8f, 2.2f, 2.4f), middle, {1, 0.98f, 0.95f}, 8, 50, false);
}

} // namespace

// Takes effect in scenes filled after the call; those already standing keep their camera.
void LookAtScooter(float yaw, float pitch) { chosenSide = {yaw, pitch}; }

void RegisterScooterGallery() {
	constexpr std::string_view Near = "Models/Allodolina_Vuvoderad_RU3", Far = "Models/Allodolina_Vuvoderad_RU3_far";
	// The name is empty because the scenes that use this shot are named one by one below.
	static constexpr Shot Whole{"", {0, 0.5f, 0.57f}, 1.32f, -135, 8};
	// clang-format off
	static constexpr Shot Details[] = {
		{"Handlebar", {0, 0.97f, 0.93f},    0.42f, 25,   35},
		{"Headlamp",  {0, 0.9f, 0.98f},     0.5f,  -155, 5},
		{"Shield",    {0, 0.6f, 1.0f},      0.7f,  -160, 5},
		{"Floor",     {0, 0.35f, 0.75f},    0.6f,  35,   30},
		{"Engine",    {0.1f, 0.25f, 0.1f},  0.55f, -80,  5},
		{"Left",      {-0.1f, 0.25f, 0.1f}, 0.55f, 80,   5},
		{"Seat",      {0, 0.72f, 0.25f},    0.6f,  -50,  25},
		{"Tail",      {0, 0.45f, -0.15f},   0.7f,  -20,  8},
		{"Wheel",     {0, 0.25f, 1.15f},    0.6f,  -110, 5},
		{"Nose",      {0, 0.45f, 1.08f},    0.25f, -150, 10},
	};
	// clang-format on
	Scenes::Register("Scooter", [=] { Show(Near, Whole, {}); });
	Scenes::Register("Scooter_Red", [=] { Show(Near, Whole, Colour{0.78f, 0.05f, 0.05f}); });
	Scenes::Register("Scooter_White", [=] { Show(Near, Whole, Colour{0.93f, 0.92f, 0.86f}); });
	Scenes::Register("Scooter_Mirror", [=] { Show(Near, Whole, {}, true); });
	Scenes::Register("Scooter_Far", [=] { Show(Far, Whole, {}); });
	// The lambda copies its shot, so each scene keeps its own when the loop moves on.
	for (const Shot& shot : Details)
		Scenes::Register("Scooter_" + std::string(shot.name), [=] { Show(Near, shot, {}); });
}

} // namespace Torvella::Tests
