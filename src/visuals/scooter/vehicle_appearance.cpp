/*
 * Reads from the career, the vehicle and its state what is installed, and passes it to the system
 * that shows each kind of part. Nothing is remembered between calls. Apply covers the whole
 * scooter, ApplyOnDisassemblyModel a smaller set, and both go through ApplyWheels, so tyres, rims
 * and rim colour are chosen alike.
 */
#include "visuals/scooter/vehicle_appearance.h"

#include "simulation/engine/intake_rules.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/tyres.h"
#include "visuals/room/completion_meshes.h"
#include "visuals/scooter/body/body_trim.h"
#include "visuals/scooter/paint_booth.h"
#include "visuals/tuning/chassis_meshes.h"
#include "visuals/tuning/seat.h"
#include "visuals/tuning/wheels.h"

namespace Torvella::AllodolaSim {

static void ApplyWheels(Engine::Node* root, const SaveData& career, const OwnedVehicle* vehicle,
						const PaintState* paint) {
	// What Installed returns is held by temporaries that last until this call ends; the raw
	// pointers are sure to be good just that long.
	WheelSystem::Apply(root, TireSystem::Installed(career, vehicle).get(),
					   WheelSystem::InstalledRim(career, vehicle).get(), paint ? paint->rimColor : "");
}

void VehicleAppearanceSync::Apply(Engine::Node* root, const SaveData& career, const OwnedVehicle* vehicle,
								  const AllodolaVehicleState* state) {
	if (!root || !state) return;
	ChassisMeshes::Apply(root, ChassisCatalog::Current(career, vehicle, state), state->chassis.get());
	PaintBoothSystem::Apply(root, state->paint.get());
	SeatSystem::Apply(root, SeatSystem::Installed(career, vehicle).get());
	WorkshopCompletionMeshes::Filter(root, IntakeAndAirFilterSystem::Installed(career, vehicle).kind);
	ApplyWheels(root, career, vehicle, state->paint.get());
	AllodolaDetailFixes::ApplyMirror(root, AllodolaDetailFixes::MirrorInstalled(&career, vehicle));
}

void VehicleAppearanceSync::ApplyOnDisassemblyModel(Engine::Node* root, const SaveData& career,
													const OwnedVehicle* vehicle, const AllodolaVehicleState* state) {
	if (!root || !state) return;
	AllodolaDetailFixes::ApplyTrimOnly(root);
	PaintBoothSystem::Apply(root, state->paint.get());
	ApplyWheels(root, career, vehicle, state->paint.get());
}

} // namespace Torvella::AllodolaSim
