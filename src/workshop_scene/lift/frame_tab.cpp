/*
 * Puts a model that comes apart in place of the room's scooter while the page is open, and writes
 * its state back to the session's vehicle. `Enter` builds the view from the saved disassembly,
 * clears the surroundings and starts a `DirectInteraction`, whose `Changed` leads to `Save` and
 * whose `Exit` leads to the bench tab or to `Leave`. `Leave` must save before `CleanUp` destroys
 * the model, and only then asks for the room's scooter again.
 */
#include "workshop_scene/lift/frame_tab.h"

#include "advisor/notice_log.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "engine/ui/events.h"
#include "simulation/engine/prototype_rules.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// Only what this page shows is asked for on it; the engine bench has parts of its own off.
static std::string LeftAtBench(const WorkshopSession& session) {
	// An engine that is missing or unfinished is reported before the other phases. An empty result
	// means there is nothing to add, and the colour guide then shows its own closing text.
	const auto complete = [&](int phase) {
		return AssemblyRules::PhaseComplete(*session.blueprint, *session.state->assembly, phase);
	};
	if (!EngineRack::HasEngine(*session.save, session.vehicle.get()) || !complete(AssemblyPhase::Engine))
		return "Motore smontato: continua in MOTORE.";
	const bool whole =
		complete(AssemblyPhase::Body) && complete(AssemblyPhase::Steering) && complete(AssemblyPhase::Frame);
	return whole ? "" : "Montaggio da finire: continua in MOTORE.";
}

bool TelaioDirectMode::Enter() {
	// Entering twice counts as success and builds no second model.
	if (Active()) return true;
	const SessionPtr session = SessionAtRest();
	const Handle<WorkshopSceneBootstrap> room = WorkshopSceneBootstrap::Instance;
	Node* anchor = room ? room->LiftAnchor() : nullptr;
	Camera* camera = Camera::Main();
	if (!session || !anchor || !camera) return false;

	const VehiclePtr vehicle = DatabaseManager::GetVehicle(session->vehicle->vehicleId);
	view = DetailedVehicleView::Create(vehicle.get(), *anchor, anchor->Position(), anchor->ForwardAxis(),
									   &session->vehicle->disassembly);
	// Nothing in the room has been hidden up to here, so a failure has nothing to undo.
	if (!view) {
		session->Message("Modello smontabile del telaio non disponibile per questo veicolo");
		return false;
	}
	VehicleAppearanceSync::ApplyOnDisassemblyModel(&view->node(), *session->save, session->vehicle.get(),
												   session->state.get());
	room->SetAllodolaVisible(false);
	rig = camera->node().Get<WorkshopCameraRig>();
	// The camera goes to `di` below, so the workshop's own rig rests until `CleanUp`.
	if (rig) rig->SetEnabled(false);
	room->SetDynoVisible(false);
	// Only an active trolley is found. One that was hidden already leaves the handle null, and
	// `CleanUp` then doesn't show it.
	trolley = Node::FindActive("Carrello_pezzi_motore");
	if (trolley) trolley->SetActive(false);

	di = node().Add<DirectInteraction>();
	di->Changed.Add([this] { Save(); });
	di->Exit.Add([this] { ui ? ui->ShowTab(WorkshopTab::Bench) : Leave(); });
	// Worked out once on entering; work on this page doesn't refresh it.
	di->elsewhere = LeftAtBench(*session);
	di->Begin(*view, *camera);
	session->Message("TELAIO: tocca i punti gialli sulla Allodolina per smontarla vite per vite (FINE per tornare al "
					 "banco motore)");
	return true;
}

void TelaioDirectMode::Save() const {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !view) return;
	// The snapshot replaces the whole saved disassembly, so it has to come from a living view.
	session->vehicle->disassembly = view->logic.Snapshot();
	WorkshopSaveSystem::SaveAll();
}

void TelaioDirectMode::Leave() {
	// If just one of the two handles is alive, the page isn't active: nothing is saved, but what
	// remains is destroyed and the room restored.
	if (!Active()) return CleanUp();
	Save();
	di->End();
	CleanUp();
	// `CleanUp` doesn't bring back the scooter that `Enter` hid. This does, and it comes after the
	// save.
	if (WorkshopSceneBootstrap::Instance) WorkshopSceneBootstrap::Instance->RespawnAllodola();
}

void TelaioDirectMode::CleanUp() {
	if (di) di->Destroy();
	if (view) view->node().Destroy();
	if (rig) rig->SetEnabled(true);
	if (trolley) trolley->SetActive(true);
	if (WorkshopSceneBootstrap::Instance) WorkshopSceneBootstrap::Instance->SetDynoVisible(true);
	MaestroAdviceCenter::RaiseBulb(false);
}

void TelaioDirectMode::OnFrame() {
	if (!Active()) return;
	// The pad works on the scooter; its A must not press the hidden menu. Only a dialog gets it.
	UiEvents::SetNavigation(SmartGamepadFocusManager::DialogActive());
	MaestroAdviceCenter::RaiseBulb(!(ui && ui->MenusShown())); // clear of the buttons below it
}

void TelaioDirectMode::OnDestroy() {
	// Only the state is kept here; the room is not restored and no scooter respawned.
	if (Active()) Save();
}

} // namespace Torvella::AllodolaSim
