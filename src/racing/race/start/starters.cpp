/*
 * Builds the riders of a race as scooters on the road, with physics, looks and sound. A Starter
 * carries what a rider needs: the player's comes from outside, a rival's from Rival, which makes a
 * temporary scooter from his profile. CreateRider turns it into a node, and its Setup must run
 * first because the visual and the sound read the build from the controller.
 * ApplyPrototypeRaceSetup then adjusts the player's dynamics to the prototype parts he has
 * mounted.
 */
#include "racing/race/start/starters.h"

#include "engine/render/renderer.h"
#include "racing/race/rider_detail.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/prototype_rules.h"
#include "visuals/engine/engine_effects.h"
#include "visuals/engine/engine_sound.h"
#include "visuals/scooter/paint_booth.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float PlayerVolume = 0.55f, RivalVolume = 0.18f;
static constexpr float StarvingVenturiMm = 41.5f; // a carburettor this large empties its bowl
static constexpr float TyreWarmerC = 80;

std::optional<Starter> Starter::Rival(const AllodolaSimDatabase& database, const AIRiderProfile& profile, float lane) {
	const LevelPtr level = database.Level(profile.levelId);
	if (!level) return std::nullopt;
	const AllodolaBuildFactory::TempScooter scooter = AllodolaBuildFactory::CreateTemp(*level, &profile);
	const auto state = std::make_shared<AllodolaVehicleState>();
	// The state refers to its scooter by uid, so it must carry the one of the temporary vehicle.
	state->vehicleUid = scooter.vehicle->uid;
	state->machiningDone = level->requiredMachining;
	// The machining done is filled in first, since the assembly is derived from it.
	state->assembly = AssemblyProgress::FactoryAssembled(*database.Vudazaruzo(), state->machiningDone);
	return Starter{profile.name, scooter.career, scooter.vehicle, state, true, lane, profile.color};
}

/// Before the scooter is turned to the road: its builders measure it along the world's axes.
static void Dress(const VehicleVisual& visual, const Starter& starter) {
	Node* body = visual.pitchPivot.Get();
	if (!starter.ai)
		return VehicleAppearanceSync::Apply(body, *starter.career, starter.vehicle.get(), starter.state.get());
	// A rival gets a fresh paint in the colour of his profile, while the player's scooter above
	// takes its looks from his own career and state.
	PaintState paint;
	paint.colorName = starter.name;
	paint.finish = "Metallizzato";
	paint.main = starter.colour;
	PaintBoothSystem::Apply(body, &paint);
}

/// A small ball over his head, in his colour.
static void AddMarker(Node& rider, Colour colour) {
	const auto material = std::make_shared<Material>(Shader::Unlit(), "Segnaposto");
	material->Set("_BaseColor", colour);
	auto& marker = MeshRenderer::Create("Segnaposto", &rider, Mesh::Sphere(), {material});
	marker.node().SetLocalPosition({0, 1.55f, 0.3f});
	marker.node().SetLocalScale(0.18f);
}

static void AddSound(const AllodolaRoadController& rider) {
	rider.node().Add<AudioSource>();
	auto& sound = rider.node().Add<TwoStrokeProceduralAudio>();
	// Rivals are about a third as loud as the player (0.18 against 0.55), so that his own engine
	// stands out from the field.
	sound.volume = rider.isAI ? RivalVolume : PlayerVolume;
	sound.exhaustKind = TwoStrokeProceduralAudio::KindFromPart(rider.build->exhaust.get());
	sound.resonanceRpm = rider.build->peakRpm;
	if (PrototypeRules::IsTwin(rider.build->engine.get())) sound.SetTwinTwoStroke();
	sound.liquidCooled = rider.build->vehicle->liquidCooled;
}

static void AddEffects(Node& rider) {
	// The places are child nodes of the rider, so exhaust tip and cylinder head move along with
	// the scooter.
	const auto place = [&](std::string_view name, Vec3 position) {
		Node& node = Node::Create(name, &rider);
		node.SetLocalPosition(position);
		return Handle(node);
	};
	auto& effects = rider.Add<EngineVFXController>();
	effects.exhaustTip = place("PuntaScarico", {0.18f, 0.28f, -0.3f});
	effects.cylinderHead = place("TestaCilindro", {0.12f, 0.38f, 0.05f});
}

AllodolaRoadController& CreateRider(const Starter& starter, const DatabasePtr& database) {
	Node& node = Node::Create("Pilota_" + starter.name);
	// The dynamics are added before the road controller, in the same order as for the advisor's
	// test rides; Setup needs both to be there.
	node.Add<VehicleDynamicsController>();
	auto& rider = node.Add<AllodolaRoadController>();
	rider.riderName = starter.name;
	rider.road.lane = starter.lane;
	rider.Setup(starter.career, starter.vehicle, starter.state, database, starter.ai);
	// Puts the rider at position 0, the start line from which DragTree measures the distance for
	// the stage lights.
	rider.ResetAt(0);

	VehicleVisual& visual = VehicleVisual::CreateForRace(*rider.build->vehicle, &node, &starter.vehicle->disassembly,
														 starter.career.get(), starter.vehicle.get());
	rider.visual = visual;
	// Comes after Setup and before anything turns the node, as Dress requires.
	Dress(visual, starter);
	AddMarker(node, starter.colour);
	RiderLod::Attach(node, !starter.ai);
	AddSound(rider);
	// Rivals go without exhaust and engine effects; these belong to the player's scooter alone.
	if (!starter.ai) AddEffects(node);
	return rider;
}

void ApplyPrototypeRaceSetup(AllodolaRoadController& player, bool dragRace, const RaceNotice& say) {
	const auto has = [&](std::string_view system) {
		return PrototypeRules::Has(*player.save, player.owned.get(), system);
	};
	VehicleDynamicsController& dynamics = *player.dyn;
	const bool wheelieBar = has("wheelie_bar");
	// The bar limit exists in this wheelie model alone; with another one the cast gives null and
	// the step is skipped. A limit of 0 is written when no bar is mounted, which also clears an
	// earlier value.
	if (auto* wheelie = dynamic_cast<ScientificWheelieDynamics*>(dynamics.wheelie.get()))
		wheelie->barLimitDeg = wheelieBar ? ScientificWheelieDynamics::WheelieBarDeg : 0;
	// A twin counts as thirsty whatever its carburettor, a single from 41.5 mm venturi. So a 42 mm
	// single without the pump runs the risk, and with the pump it does not.
	const bool thirsty =
		PrototypeRules::IsTwin(player.build->engine.get()) || player.build->venturiMm >= StarvingVenturiMm;
	dynamics.fuelStarveRisk = thirsty && !has("pompa_benzina");

	if (dragRace && has("slick_proto")) {
		// Both tyres start at 80 °C, but just in a drag race: on other courses the slicks begin at
		// the temperature they have.
		dynamics.tireTempR = dynamics.tireTempF = TyreWarmerC;
		say("Termocoperte: slick a 80 °C. Burnout al semaforo per tenerle in temperatura.", 5);
	}
	if (wheelieBar && dragRace)
		say("Wheelie Bar tarata a 34°: scarica tutta la potenza, non si ribalta.", 5);
	else if (wheelieBar)
		say("Wheelie Bar montata: sulla Costiera tocca nelle curve e nei tornanti, smontala in officina.", 7);
	if (dynamics.fuelStarveRisk) say("Senza pompa benzina: sopra 0,8 g la vaschetta si svuota e il motore buca.", 6);
}

} // namespace Torvella::AllodolaSim
