/*
 * Sets up the garage: loads the room model, swaps in better materials, adds lamps where the model
 * has tubes and a bulb, and sets ambient light and post effects. Build runs the steps in order and
 * reports where the lift platform lies; LightPlainRoom gives a room without the model the same
 * kind of light from fixed places, plus fog. Ambient light and fog go to the shared
 * Environment::Current(), not to the room's nodes. ApplyMaterials and Find also serve callers that
 * bring their own root.
 */
#include "visuals/room/garage_visuals.h"

#include "engine/core/resources.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "engine/render/model.h"
#include "engine/render/post_volume.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella {

using namespace Engine;

// Tubes beyond this number stay in the model but get no light of their own.
static constexpr int MostNeonLights = 8;

// The scooter stands along the platform's longer horizontal side: 0.7 m in x by 2 m in z gives
// Forward, and a square one gives Right. A platform node without a renderer has no bounds to
// measure and counts as missing.
GarageVisuals::Lift GarageVisuals::LiftOf(Node& garage, const Lift& otherwise) {
	const Node* platform = Find(garage, "G_ponte_piano");
	if (!platform || !platform->GetBelow<Renderer>()) return otherwise;
	const Box box = VehicleVisual::RendBounds(*platform);
	return {{box.Centre().x, box.max.y, box.Centre().z}, box.Size().x >= box.Size().z ? Right : Forward};
}

static void AddNeon(Node& garage, std::string_view name, Vec3 place) {
	Light& neon = Node::Create(name, &garage).Add<Light>();
	// A world position, as the bounds it comes from are, although the lamp is a child of the
	// garage.
	neon.node().SetPosition(place);
	neon.range = 10;
	neon.intensity = 3.2f;
	neon.colour = {0.92f, 0.95f, 1};
}

static void AddSpot(Node& garage, Vec3 place) {
	Light& spot = Node::Create("Faretto_ponte", &garage).Add<Light>();
	spot.node().SetPose(place, Euler(90, 0, 0));
	spot.type = Light::Type::Spot;
	spot.outerAngle = 75;
	spot.innerAngle = 50;
	spot.range = 6;
	spot.intensity = 4;
	spot.colour = {1, 0.88f, 0.7f};
	spot.shadows = true;
}

static void AddLamps(Node& garage) {
	int neons = 0;
	// Walks the tree depth first, so the first eight tubes in tree order are lit. The lambda gets
	// itself as an argument because it can't name itself while it is being defined.
	const auto visit = [&](const auto& self, Node& node) -> void {
		if (node.name.starts_with("G_neon_tubo_") && neons < MostNeonLights) {
			++neons;
			AddNeon(garage, "Luce_" + node.name, VehicleVisual::RendBounds(node).Centre() - Up * 0.2f);
		} else if (node.name == "G_lampadina_0") {
			AddSpot(garage, VehicleVisual::RendBounds(node).Centre() + Right * 0.9f);
		}
		// Looping over the live list would break, since AddNeon and AddSpot append to the garage's
		// children during the walk.
		const std::vector<Node*> children(node.Children().begin(), node.Children().end()); // lamps join them
		for (Node* child : children) self(self, *child);
	};
	visit(visit, garage);
}

/// Walls and floor are dull, however shiny their author made them: lamps would draw hard spots on them.
static void Dull(Node& garage) {
	for (MeshRenderer* renderer : garage.AllBelow<MeshRenderer>())
		for (const MaterialPtr& material : renderer->Materials()) {
			if (!material) continue;
			// Caps but never raises: 0.6 becomes 0.18, 0.1 stays. The material object itself is
			// changed, so whatever shares it turns dull too; meeting it twice does no harm.
			material->Set("_Smoothness", std::min(material->GetFloat("_Smoothness"), 0.18f));
			material->Set("_Metallic", std::min(material->GetFloat("_Metallic"), 0.5f));
		}
}

static void SetAir() {
	Environment& air = Environment::Current();
	air.ambientSky = {0.5f, 0.52f, 0.56f};
	air.ambientEquator = {0.42f, 0.41f, 0.4f};
	air.ambientGround = {0.26f, 0.26f, 0.26f};
	air.reflectionColour = {0.42f, 0.43f, 0.45f};
	air.reflectionIntensity = 0.9f;
}

static void SetFinish(Node& garage, Camera* camera) {
	PostVolume& post = Node::Create("PostProcessing", &garage).Add<PostVolume>();
	post.priority = 1;
	post.effects.toneMapping = PostEffects::ToneMapping::Aces;
	post.effects.bloomThreshold = 1.4f;
	post.effects.bloomIntensity = 0.12f;
	post.effects.bloomScatter = 0.6f;
	post.effects.vignette = 0.12f;
	if (camera) {
		camera->postEffects = true;
		camera->clear = Camera::Clear::Colour;
		camera->clearColour = {0, 0, 0};
	}
}

void GarageVisuals::LightPlainRoom(Node& room, Camera* camera) {
	for (const float x : {-3.5f, 3.5f})
		for (const float z : {-2.5f, 3.5f}) AddNeon(room, "Luce_neon", {x, 3.6f, z});
	AddSpot(room, {0.9f, 3.4f, 0});
	SetAir();
	SetFinish(room, camera);

	// It has one wall: the floor fades into haze instead of ending in the dark.
	constexpr Colour Haze{0.17f, 0.175f, 0.185f};
	Environment& air = Environment::Current();
	air.fog = Environment::Fog::Linear;
	air.fogColour = Haze;
	air.fogStart = 4;
	air.fogEnd = 13;
	// Must follow SetFinish, which sets black. With the fog's own colour behind it, the floor's
	// far edge melts into the background.
	if (camera) camera->clearColour = Haze;
}

Node* GarageVisuals::Build(Node* parent, Camera* camera, Lift& lift) {
	// Reset first, so the caller gets the default lift even when there is no model; the same
	// default then serves LiftOf as its fallback.
	lift = {};
	const ModelPtr model = Resources::Load<Model>("Models/Garage");
	if (!model) return nullptr;
	Node& garage = model->Instantiate(parent);
	garage.name = "Garage3D";
	// Has to come before Dull, or the materials swapped in here would keep their shine.
	ApplyMaterials(garage);
	lift = LiftOf(garage, lift);
	AddLamps(garage);
	SetAir();
	Dull(garage);

	SetFinish(garage, camera);
	return &garage;
}

void GarageVisuals::ApplyMaterials(Node& root) {
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>()) {
		std::vector<MaterialPtr> materials = renderer->Materials();
		bool changed = false;
		for (MaterialPtr& material : materials) {
			if (!material) continue;
			const size_t dot = material->name.find('.');
			// "Muro.001" and "Muro.002" both look for "Muro". A name without a dot is used whole,
			// and so is one that begins with a dot, as nothing would be left of it.
			const std::string name = dot == 0 ? material->name : material->name.substr(0, dot);
			if (MaterialPtr better = Resources::Load<Material>("Materials/Garage/" + name)) {
				material = std::move(better);
				changed = true;
			}
		}
		if (changed) renderer->SetMaterials(std::move(materials));
	}
}

Node* GarageVisuals::Find(Node& root, std::string_view name) { return root.Find(name); }

} // namespace Torvella
