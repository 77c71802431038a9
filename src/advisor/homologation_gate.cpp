/*
 * Decides whether a race may start, and shows the refusal when it may not. `Check` first looks for
 * faults and missing parts, which block every race with a toast, and only then for the
 * certificate, which blocks official races with a dialog. That dialog can lead on to the free ride
 * through the caller's own `start`. One dialog at most is open, held in a handle that `Show` and
 * `Close` share.
 */
#include "advisor/homologation_gate.h"

#include "data/career/workshop_file.h"
#include "simulation/dismantling.h"
#include "simulation/engine/build_factory.h"
#include "simulation/riding/frame_jig.h"
#include "ui_input/input/layer.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/assembly_rules.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr int CanvasOrder = 60; // above every screen's own
static constexpr Colour Shade{0, 0, 0, 0.6f}, WindowBg{0.05f, 0.05f, 0.06f, 0.98f}, TitleCol{1, 0.55f, 0.15f};

static Handle<Node> open; // the dialog that is showing

std::string HomologationGate::ToRepair(const SaveData& career, const OwnedVehicle& scooter,
									   const AllodolaVehicleState& state) {
	// The engine comes before the frame: only the first obstacle is told, so the player gets one
	// thing to do at a time.
	if (scooter.Failure() != EngineFailure::None) return "Motore da riparare prima di andare in strada";
	if (FrameAlignmentJigSystem::MustStraighten(*state.chassis, career))
		return "Telaio piegato: raddrizzalo sul Banco Dima prima di andare in strada";
	return "";
}

/// What is missing on the scooter, whatever it is to start in; empty = nothing.
static std::string Incomplete(const SaveData& career, const OwnedVehicle& scooter,
							  const AllodolaSimDatabase& database) {
	if (!EngineRack::HasEngine(career, &scooter)) // its assembly still tells of the one that left
		return "La Allodolina è senza motore: montane uno dalla RASTRELLIERA MOTORI";
	const StatePtr state = WorkshopSaveSystem::StateFor(scooter, database);
	// The order of these checks sets which message wins: repairs, then what is dismantled, then
	// phases of assembly not yet finished.
	if (const std::string why = HomologationGate::ToRepair(career, scooter, *state); !why.empty()) return why;
	if (const std::string why = WhyNotReady(scooter.disassembly); !why.empty()) return why;
	const AssemblyProgress& assembly = *state->assembly;
	for (const int phase : {AssemblyPhase::Engine, AssemblyPhase::Frame})
		if (!AssemblyRules::PhaseComplete(*database.Vudazaruzo(), assembly, phase))
			return "La Allodolina non è completa: finisci il montaggio (Fasi 3 e 4)";
	return "";
}

bool HomologationGate::Check(const std::string& raceId, const std::function<void(const std::string& raceId)>& start) {
	const DatabasePtr database = AllodolaSimDatabase::Load();
	const RacePtr race = database ? database->Race(raceId) : nullptr;
	// Without a database or with an unknown id there is no race to judge, and the caller goes
	// ahead.
	if (!race) return true;
	const SavePtr career = WorkshopSaveSystem::Main();
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	// Comes before the question of official or not, so a broken scooter is kept out of unofficial
	// races too, and no free ride is offered.
	if (const std::string missing = Incomplete(*career, *scooter, *database); !missing.empty()) {
		CloudUI::Toast(missing);
		return false;
	}
	if (!Homologation::IsOfficial(race->mode)) return true;
	const std::string why = Homologation::BlockReason(*career, scooter.get());
	if (why.empty()) return true;
	// `start` is captured by value, since the dialog outlives this call. It gets the id of the
	// free ride, not the `raceId` that was refused.
	Show(race->name, why, [start] { start(std::string(FreeDriveRace)); });
	return false;
}

void HomologationGate::Show(const std::string& raceName, const std::string& why, std::function<void()> freeDrive) {
	// Removes an earlier refusal first, as `open` can hold only one.
	Close();
	Node& dialog = Node::Create("Omologazione_Avviso");
	open = dialog;
	AllodolaUI::EnsureCanvas(dialog, CanvasOrder);
	AllodolaUI::Panel(dialog, "Sfondo", {}, Shade);
	Node& window = AllodolaUI::Panel(dialog, "Finestra", {0.2f, 0.22f, 0.8f, 0.78f}, WindowBg).node();

	const std::string title = "GARA UFFICIALE NON AMMESSA" + (raceName.empty() ? "" : ": " + raceName);
	AllodolaUI::Label(window, "Titolo", title, 30, {0.05f, 0.80f, 0.95f, 0.95f}, TextAnchor::MiddleLeft,
					  FontStyle::Bold)
		.SetColour(TitleCol);
	// The full stop is added here, so reasons are passed without one.
	AllodolaUI::Label(window, "Motivo", why + ".\n\n" + std::string(Rule), 22, {0.05f, 0.28f, 0.95f, 0.78f},
					  TextAnchor::UpperLeft);
	Button& ride =
		AllodolaUI::Button(window, "GuidaLibera", "ENTRA IN PISTA / GUIDA LIBERA", {0.05f, 0.06f, 0.62f, 0.22f}, 24);
	ride.clicked.Add([freeDrive = std::move(freeDrive)] {
		const std::function<void()> go = freeDrive; // the button goes with the dialog
		// Closed before the ride starts, so that whatever `go` shows does not find this dialog
		// still open.
		Close();
		if (go) go();
	});
	AllodolaUI::Button(window, "Annulla", "Annulla", {0.66f, 0.06f, 0.95f, 0.22f}, 22).clicked.Add(Close);
	dialog.Add<Layer>().ways = {"Annulla"};
}

void HomologationGate::Close() {
	// Without an open dialog this does nothing, so `Show` may call it at any time.
	if (open) open->Destroy();
	open = nullptr;
}

} // namespace Torvella::AllodolaSim
