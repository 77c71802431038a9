/*
 * Registers scenes that load a scooter model, give it the garage's materials, repaint it where
 * asked and pass it to PhotographScooter, which adds camera, shadows and studio light. Registering
 * builds nothing: the work happens in Show, when a scene's callback runs. LookAtScooter stores its
 * angles in a variable shared by the scenes that go through Show. A direct call of
 * PhotographScooter keeps the view it was given.
 */
#include "support/gallery/scooter.h"

#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/model.h"
#include "support/photo_studio.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

// Empty until LookAtScooter is called. It is not cleared after use, so one call holds for every
// later Show.
std::optional<std::pair<float, float>> chosenSide;

struct Shot {
	std::string_view name;
	ScooterView view;
};

/// Under tyres and stand.
void AddContactShadows(Node& scooter, float ground) {
	// A part counts as touching when its bounds reach down to the ground. The blot is wider than
	// the part but shorter, as a round tyre rests on little of its length: 0.1 m by 0.45 m gives
	// 0.16 m by about 0.31 m.
	for (MeshRenderer* renderer : scooter.AllBelow<MeshRenderer>())
		if (const Box box = renderer->Bounds(); box.min.y <= ground)
			AddBlot({box.Centre().x, ground, box.Centre().z}, {box.Size().x + 0.06f, 0.55f * box.Size().z + 0.06f});
}

/// As the game does when it builds a vehicle.
void WearGarageMaterials(MeshRenderer& renderer) {
	std::vector<MaterialPtr> materials = renderer.Materials();
	// A material with no namesake in the garage stays as it is.
	for (MaterialPtr& material : materials)
		if (MaterialPtr better = Resources::Load<Material>("Materials/Garage/" + material->name)) material = better;
	renderer.SetMaterials(std::move(materials));
}

void Show(std::string_view file, const Shot& shot, std::optional<Colour> paint, bool mirror = false) {
	const ModelPtr model = Model::Load(file);
	if (!model) return;
	Node& scooter = model->Instantiate();
	// The swap comes before the painting: colour set earlier would go to materials that may then
	// be replaced.
	for (MeshRenderer* renderer : scooter.AllBelow<MeshRenderer>()) WearGarageMaterials(*renderer);
	for (MeshRenderer* renderer : scooter.AllBelow<MeshRenderer>())
		for (const MaterialPtr& material : renderer->Materials()) {
			if (paint && material->name == "vernice") material->Set("_BaseColor", *paint);
			// Runs after the paint and on every material, so its grey wins over any colour.
			if (mirror)
				material->Set("_Metallic", 1.f), material->Set("_Smoothness", 1.f),
					material->Set("_BaseColor", Colour{0.9f, 0.9f, 0.9f});
		}

	ScooterView view = shot.view;
	// Only the angles give way; the shot's target and height stay.
	if (chosenSide) std::tie(view.yaw, view.pitch) = *chosenSide;
	PhotographScooter(scooter, view);
}

} // namespace

void PhotographScooter(Node& scooter, const ScooterView& view) {
	const Quat look = Euler(view.pitch, view.yaw, 0);
	constexpr float LongLens = 16;
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = LongLens;
	// Steps back from the target until `high` fills the picture. For 1.38 m and a lens of 16
	// degrees that is 0.69 / tan 8°, about 4.9 m.
	camera.node().SetPosition(view.target - look * Forward * (view.high / 2 / std::tan(LongLens / 2 * DegToRad)));
	camera.node().SetRotation(look);
	constexpr float Ground = 0.005f; // m: loaded tyres give way by so much
	AddSkyShadow(scooter, Ground);
	AddContactShadows(scooter, Ground);
	LightAsInStudio(camera, {{-0.35f, Ground, -0.3f}, {0.35f, 1.05f, 1.45f}}, {0.64f, 0.63f, 0.61f});
}

void LookAtScooter(float yaw, float pitch) { chosenSide = {yaw, pitch}; }

void RegisterScooterGallery() {
	constexpr std::string_view Near = "Models/Allodolina_Vuvoderad_RU3", Far = "Models/Allodolina_Vuvoderad_RU3_far";
	static constexpr Shot Whole{"", {{0, 0.5f, 0.55f}, 1.38f, -135, 8}};
	// clang-format off
	static constexpr Shot Details[] = {
		{"Handlebar", {{0, 0.97f, 0.93f},    0.42f, 25,   35}},
		{"Headlamp",  {{0, 0.9f, 0.98f},     0.5f,  -155, 5}},
		{"Shield",    {{0, 0.6f, 1.0f},      0.7f,  -160, 5}},
		{"Floor",     {{0, 0.35f, 0.75f},    0.6f,  35,   30}},
		{"Engine",    {{0.1f, 0.25f, 0.1f},  0.55f, -80,  5}},
		{"Left",      {{-0.1f, 0.25f, 0.1f}, 0.55f, 80,   5}},
		{"Seat",      {{0, 0.72f, 0.25f},    0.6f,  -50,  25}},
		{"Tail",      {{0, 0.45f, -0.15f},   0.7f,  -20,  8}},
		{"Wheel",     {{0, 0.25f, 1.15f},    0.6f,  -110, 5}},
		{"Nose",      {{0, 0.45f, 1.08f},    0.25f, -150, 10}},
	};
	// clang-format on
	Scenes::Register("Scooter", [=] { Show(Near, Whole, {}); });
	Scenes::Register("Scooter_Red", [=] { Show(Near, Whole, Colour{0.78f, 0.05f, 0.05f}); });
	Scenes::Register("Scooter_White", [=] { Show(Near, Whole, Colour{0.93f, 0.92f, 0.86f}); });
	Scenes::Register("Scooter_Mirror", [=] { Show(Near, Whole, {}, true); });
	Scenes::Register("Scooter_Far", [=] { Show(Far, Whole, {}); });
	// Each callback copies its shot, because the loop variable is gone by the time the scene runs.
	for (const Shot& shot : Details)
		Scenes::Register("Scooter_" + std::string(shot.name), [=] { Show(Near, shot, {}); });
}

} // namespace Torvella::Tests
