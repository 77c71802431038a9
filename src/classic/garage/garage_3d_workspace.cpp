/*
 * Sets up the garage room, its light, the vehicle on show and the camera around it. `Build` tries
 * the modelled room first and falls back to one of boxes; only the modelled one changes sun and
 * ambient light. `ShowVehicle` replaces what stands there, with a detailed view where there is
 * one. After each frame's updates the camera follows the player's drag, except while the direct
 * work is active.
 */
#include "classic/garage/garage_3d_workspace.h"

#include "engine/core/scenes.h"
#include "visuals/room/garage_visuals.h"

namespace Torvella {

using namespace Engine;

// The room

Garage3DWorkspace& Garage3DWorkspace::Build(Node& parent) {
	Garage3DWorkspace& room = Node::Create("Garage", &parent).Add<Garage3DWorkspace>();
	room.direct = room.node().Add<DirectInteraction>();
	// Taken before the room is built, because `GarageVisuals::Build` may set its own ambient
	// light, which is read further down as `indoor`.
	room.outdoor = AmbientNow();
	Node& anchor = Node::Create("VehicleAnchor", &room.node());
	room.vehicleAnchor = anchor;

	Camera* camera = Camera::Main();
	const Colour background = camera ? camera->clearColour : Colour();
	GarageVisuals::Lift lift;
	if (GarageVisuals::Build(&room.node(), camera, lift)) {
		if (camera) camera->clearColour = background; // seen behind the screens without the room
		room.modelGarage = true;
		room.liftTop = lift.top;
		room.liftAxis = lift.axis;
		room.indoor = AmbientNow();
		// Needed here because an `OnEnable` before this point found `modelGarage` still false and
		// left the light alone.
		room.SetIndoor(true);
		anchor.SetPosition(room.liftTop);
	} else {
		room.BuildPlainRoom();
		anchor.SetLocalPosition({0, 0.12f, -0.8f});
	}
	return room;
}

void Garage3DWorkspace::BuildPlainRoom() {
	struct Piece {
		const char* material;
		Vec3 centre, size; // m
	};
	// clang-format off
	static constexpr Piece Pieces[] = {
		{"TV_Concrete", { 0,   -0.1f,  0},    {14,    0.2f, 14}},   // floor
		{"TV_Wall",     { 0,    2.5f,  7},    {14,    5,     0.2f}},
		{"TV_Wall",     {-7,    2.5f,  0},    { 0.2f, 5,    14}},
		{"TV_Wall",     { 7,    2.5f,  0},    { 0.2f, 5,    14}},
		{"TV_Metal",    { 0,    0.06f, 0.6f}, { 2.6f, 0.12f, 5.2f}}, // lift
		{"TV_Wood",     {-5.5f, 0.5f,  5.6f}, { 3,    1,     1}},    // workbench, and a tool box on it
		{"TV_Tool",     {-5.5f, 1.15f, 5.6f}, { 0.8f, 0.3f,  0.5f}},
		{"TV_Metal",    { 5.5f, 1,     6.4f}, { 3,    2,     0.6f}}, // cabinet
	};
	// clang-format on
	for (const Piece& piece : Pieces)
		VehicleVisual::Prim(Mesh::Cube(), node(), piece.material, piece.centre, piece.size);

	// The lamps hang in a row at x = -3, 0 and 3.
	for (int i = 0; i < 3; ++i) {
		Light& lamp = Node::Create("Lamp" + std::to_string(i), &node()).Add<Light>();
		lamp.node().SetLocalPosition({3.f * float(i) - 3, 4.4f, 1});
		lamp.range = 9;
		lamp.intensity = 1.6f;
		lamp.colour = {1, 0.95f, 0.85f};
		VehicleVisual::Prim(Mesh::Cube(), lamp.node(), "TV_Line", Vec3(0), {1.4f, 0.06f, 0.25f});
	}
}

// Its light

Garage3DWorkspace::Ambient Garage3DWorkspace::AmbientNow() {
	const Environment& air = Environment::Current();
	return {air.ambientSky, air.ambientEquator, air.ambientGround};
}

void Garage3DWorkspace::SetIndoor(bool on) {
	constexpr float ThroughTheWindow = 0.12f;
	// Looked up only while no sun is known. With several directional lights the last one listed is
	// taken; with none the ambient light stays as it is too.
	if (!sun)
		for (Light* light : Scenes::All<Light>())
			if (light->type == Light::Type::Directional) sun = light;
	if (!sun) return;
	// Remembered once, before the first dimming. Read later, the dimmed 0.12 would pass for the
	// outdoor value and the sun would never get bright again.
	if (sunIntensity < 0) sunIntensity = sun->intensity;
	sun->intensity = on ? ThroughTheWindow : sunIntensity;
	const Ambient& ambient = on ? indoor : outdoor;
	Environment& air = Environment::Current();
	air.ambientSky = ambient.sky;
	air.ambientEquator = ambient.equator;
	air.ambientGround = ambient.ground;
}

void Garage3DWorkspace::OnEnable() {
	if (modelGarage) SetIndoor(true);
}
void Garage3DWorkspace::OnDisable() {
	if (modelGarage) SetIndoor(false);
}

// The vehicle

void Garage3DWorkspace::ShowVehicle(const VehiclePtr& vehicle, const OwnedVehiclePtr& owned) {
	// The direct work has to end first, as it holds on to the detailed view that is destroyed
	// next.
	direct->End();
	if (detailed) detailed->node().Destroy();
	if (visual) visual->node().Destroy();
	if (!vehicle) return;

	if (modelGarage)
		detailed = DetailedVehicleView::Create(vehicle.get(), *vehicleAnchor, liftTop, liftAxis, &owned->disassembly);
	// The detailed view is tried only in the modelled room and can come out null. The simple model
	// then takes its place, so just one of the two shows the vehicle.
	if (!detailed) {
		visual = VehicleVisual::Create(*vehicle, vehicleAnchor.Get());
		if (modelGarage) visual->node().SetRotation(LookRotation(liftAxis));
		if (modelGarage && !vehicle->IsTwoWheeler()) // too wide for the lift: it stands over it
			visual->node().SetPosition({liftTop.x, 0, liftTop.z});
	}
	dist = vehicle->IsTwoWheeler() ? 3 : 6.2f;
}

bool Garage3DWorkspace::BeginDirect() {
	if (!detailed || !direct || !cam) return false;
	direct->Begin(*detailed, *cam);
	return true;
}

// A vehicle without a detailed view has no parts to check and counts as roadworthy, with an empty
// reason.
bool Garage3DWorkspace::Roadworthy(std::string& reason) const {
	reason.clear();
	return !detailed || detailed->logic.IsRoadworthy(reason);
}

// The camera

void Garage3DWorkspace::OnLateFrame() {
	// During the direct work the camera was handed to `direct`, so it isn't moved from here.
	if (!cam || direct->active) return;
	Turn();
	const Quat rotation = Euler(pitch, yaw, 0);
	cam->node().SetPose(Target() - rotation * Forward * dist, rotation);
}

void Garage3DWorkspace::Turn() {
	constexpr float YawPerPixel = 0.25f, PitchPerPixel = -0.15f; // degrees
	PointerSource::Read(pointers);
	const float x = pointers.empty() ? 0 : pointers[0].pos.x / cam->PixelSize().x;
	const bool counts = x > 0.34f && x < 0.66f; // beside it are the menus
	// Dragging needs a frame before it inside the middle strip; the first one only notes the
	// position, so the view doesn't jump. Then 40 pixels to the right turn by 10 degrees. The
	// pitch stays between 3 and 70 degrees, which keeps the camera from going under the target or
	// over its top.
	if (counts && dragging) {
		const Vec2 moved = pointers[0].pos - lastPtr;
		yaw += moved.x * YawPerPixel;
		pitch = std::clamp(pitch + moved.y * PitchPerPixel, 3.f, 70.f);
	}
	if (counts) lastPtr = pointers[0].pos;
	dragging = counts;
}

Vec3 Garage3DWorkspace::Target() const {
	if (detailed) return detailed->WorldBounds().Centre();
	return vehicleAnchor->Position() + Vec3(0, 0.55f, modelGarage ? 0 : 1.1f);
}

} // namespace Torvella
