// The test strip as it stands there, and what moves on it.

#include "classic/track/offline_test_track.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/render/environment.h"

namespace Torvella {

using namespace Engine;

void OfflineTestTrackManager::BuildTrack() {
	const auto box = [&](const char* material, Vec3 centre, Vec3 size) {
		VehicleVisual::Prim(Mesh::Cube(), node(), material, centre, size);
	};
	constexpr float Slab = 16; // m, so that the asphalt's grain is not drawn out
	// The slabs run from -120 to 1400 m, 95 of them. At 0.1 m thick and centred at -0.05, their
	// top lies at height 0, where the vehicle stands.
	for (float z = -120; z < TrackLength; z += Slab) box("TV_Asphalt", {0, -0.05f, z + Slab / 2}, {12, 0.1f, Slab});
	// Each strip spans 6 to 114 m from the middle and so meets the edge of the 12 m wide asphalt.
	// Its top is 3 cm lower.
	for (const float side : {-1.f, 1.f}) box("TV_Grass", {side * 60, -0.08f, 700}, {108, 0.1f, 1600});
	// The paint's top stands 7 mm above the asphalt, so the two surfaces do not flicker through
	// each other.
	box("TV_Line", {0, 0.002f, 0}, {12, 0.01f, 0.5f});
	box("TV_Line", {0, 0.002f, DragLength}, {12, 0.01f, 1});
	for (float z = 10; z < TrackLength; z += 20) box("TV_Line", {0, 0.002f, z}, {0.18f, 0.01f, 6});
	for (const float side : {-1.f, 1.f}) {
		box("TV_Line", {side * 5.8f, 0.003f, 700}, {0.2f, 0.01f, TrackLength});
		for (float z = 0; z < TrackLength; z += 100) {
			VehicleVisual::Prim(Mesh::Cylinder(), node(), "TV_Metal", {side * 7.5f, 2.5f, z}, {0.18f, 2.5f, 0.18f});
			box("TV_Orange", {side * 7.5f, 5.1f, z}, {0.9f, 0.18f, 0.35f});
			box("TV_Concrete", {side * 8.5f, 1.2f, z + 50}, {0.4f, 2.4f, 1.6f});
		}
	}
	for (float z = 0; z < TrackLength; z += 100) box("TV_Tool", {6.6f, 0.5f, z}, {0.1f, 1, 0.6f});

	rider.cam->clear = Camera::Clear::Colour;
	rider.cam->clearColour = {0.55f, 0.72f, 0.9f};
	Environment& air = Environment::Current();
	air.fog = Environment::Fog::Linear;
	air.fogColour = {0.65f, 0.78f, 0.92f};
	air.fogStart = 250;
	air.fogEnd = 900;
}

void OfflineTestTrackManager::SpawnVehicle() {
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(rider.ov->vehicleId);
	visual = VehicleVisual::CreateForRace(*vehicle, &node(), &rider.ov->disassembly, rider.save.get(), rider.ov.get());
	dyn = node().Add<VehicleDynamicsController>();
	dyn->Initialize(EngineBuild::Resolve(rider.ov, *rider.save));
	record = rider.save->GetRecord(Key());
	// A ghost needs a drag record with at least two samples, as UpdateGhost interpolates between
	// neighbours.
	if (rider.mode != TrackMode::Drag || !record || record->ghost.size() < 2) return;
	ghost = VehicleVisual::Prim(Mesh::Cube(), node(), "TV_Ghost", Vec3(0),
								vehicle->IsTwoWheeler() ? Vec3(0.3f, 0.9f, 1.5f) : Vec3(1.7f, 1.1f, 4.2f));
}

void OfflineTestTrackManager::MoveVehicle() {
	// The wheels turn in radians per second, and Spin gets this frame's share in degrees: 100
	// rad/s over 0.02 s is 2 rad, about 115 degrees.
	const float turned = Clock::FrameTime() * RadToDeg;
	visual->node().SetLocalPosition({0, 0, dyn->positionM});
	visual->SetPitchRad(dyn->PitchRad());
	visual->Spin(dyn->omegaW * turned, dyn->omegaF * turned);
}

void OfflineTestTrackManager::UpdateGhost() {
	if (!ghost || !record) return;
	ghost->SetActive(state == RunState::Running);
	const std::vector<GhostSample>& run = record->ghost;
	// Used when the run has outlasted the recorded samples: the ghost then waits at its last
	// place.
	float x = run.back().x;
	// The search starts at the second sample so that there is one before it. With samples of 40 m
	// at 3.0 s and 42 m at 3.1 s, an elapsed time of 3.05 s gives 41 m.
	const auto next = std::ranges::find_if(run.begin() + 1, run.end(),
										   [&](const GhostSample& sample) { return elapsed <= sample.t; });
	if (next != run.end()) {
		const GhostSample& before = *std::prev(next);
		x = Lerp(before.x, next->x, InverseLerp(before.t, next->t, elapsed));
	}
	ghost->SetLocalPosition({2.2f, 0.5f, x + 0.8f});
}

void OfflineTestTrackManager::UpdateCamera() {
	const bool aside = rider.mode == TrackMode::Wheelie; // to see the angle
	const Vec3 eye = aside                                 ? Vec3(4.2f, 1.4f, 0.7f)
					 : dyn->build->vehicle->IsTwoWheeler() ? Vec3(0.7f, 1.5f, -4.2f)
														   : Vec3(0, 2.3f, -7.5f);
	const Vec3 look = aside ? Vec3(0, 0.9f, 0.7f) : Vec3(0, 0.7f, 3);
	const Vec3 vehicle{0, 0, dyn->positionM};
	// The part of the remaining way covered in this frame. The exponential makes the camera follow
	// equally fast at any frame rate: a haste of 6 gives about 0.095 at 60 frames a second and
	// 0.18 at 30.
	const auto share = [](float haste) { return 1 - std::exp(-haste * Clock::FrameTime()); };
	Node& camera = rider.cam->node();
	camera.SetPosition(Lerp(camera.Position(), vehicle + eye, share(6)));
	// Aims from the position just set, so the line above has to come first.
	camera.SetRotation(Slerp(camera.Rotation(), LookRotation(vehicle + look - camera.Position()), share(10)));
}

} // namespace Torvella
