/*
 * Links the player's road controller to his dashboard, sound, effects and camera. BindDashboard
 * fills the dashboard, hands clutch mode and shift points to the controller's orders and wires the
 * buttons. From then on OnPlayerEvent turns event names into messages, sounds or a change of mode,
 * while RunEngine passes the engine's state on each frame. The switches for clutch, gears and
 * steering change the stored setting first, then bring the dashboard into line.
 */
#include "racing/race/race_cockpit.h"

#include "advisor/repair_routes.h"
#include "racing/race/start/race_notice.h"
#include "racing/ride/ai_rider.h"
#include "racing/ride/rider_assists.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/prompt_glyphs.h"
#include "visuals/engine/engine_effects.h"
#include "visuals/engine/engine_sound.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// What the dashboard says when something happens to the player.
struct EventLine {
	std::string_view event, text;
	// From 4 s on RaceDashboardUI::Message sends the text to the master's log instead of the
	// screen, so this number also picks the place.
	float seconds;
};
// clang-format off
static constexpr EventLine EventLines[] = {
	{"seize",         "GRIPPAGGIO! Tira subito la frizione!",                                      4},
	{"chassis_flex",  "La scocca flette: traiettoria imprecisa, serve la Barra di Rinforzo",       4},
	{"clunk",         "CLONK! Cambiata senza frizione: la crociera si consuma",                    2.5f},
	{"cross_broken",  "Crociera rotta: cambia solo con la frizione tirata",                        RaceNoticeOnRoadS},
	{"kick_gear",     "In marcia: tira la frizione o metti in folle per avviare",                  3},
	{"kick_fail",     "Il motore non parte: guasto meccanico, torna in officina",                  4},
	{"kick",          "Avviato a pedale",                                                          1.5f},
	{"chassis_crack", "CREPE SUL TELAIO: a fine gara portala al Banco Dima",                       5},
	{"recover",       "Di nuovo in sella: 1ª inserita, riparti!",                                  2.5f},
};
// clang-format on

RaceCockpit::RaceCockpit(RaceDashboardUI& hud, AllodolaRoadController& player, RaceCamera& camera,
						 std::function<bool()> atRest)
	: hud(hud), player(player), camera(camera), atRest(std::move(atRest)),
	  playerAudio(player.node().Get<TwoStrokeProceduralAudio>()), playerVfx(player.node().Get<EngineVFXController>()) {
	// Read once: a crank changed later would not reach the effects. `save` must be set by now, as
	// it is dereferenced.
	const PartPtr crank = AllodolaBuildFactory::Crank(*player.save, player.owned.get());
	crankBalance = AllodolaBuildFactory::CrankBalanceFactor(crank.get());
}

// Switches

void RaceCockpit::BindDashboard(const RaceEventDef& race) {
	const bool freeDrive = race.mode == RaceMode::TestAndTune;
	hud->Bind(*player);
	hud->trackText->SetText(race.name + "\n" +
							DynamicVehicleAndPartTitleSystem::VehicleTitle(*player->save, player->owned.get()));

	player->orders.clutchMode = ClutchSettings::Mode();
	hud->ApplyClutchMode(player->orders.clutchMode);
	// The handlers keep `this`, so the cockpit has to outlive the buttons' clicks. Binding twice
	// would add them twice, and one click would then step two clutch modes on.
	if (hud->clutchModeBtn) hud->clutchModeBtn->clicked.Add([this] { CycleClutchMode(); });

	GiveShiftPoints();
	// Outside TestAndTune the gears stay manual, even if the stored setting says automatic.
	player->orders.autoGearbox = freeDrive && GearboxSettings::Auto();
	hud->ApplyGearMode(player->orders.autoGearbox, freeDrive);
	if (freeDrive && hud->gearModeBtn) WireGearSwitch();

	hud->ApplySteerMode(SteerSettings::Assist());
	if (hud->steerModeBtn) WireSteerSwitch();
	hud->plugBtn->clicked.Add([this] { ReadPlug(); });
}

/// The automatic gearbox shifts like an AI rider.
void RaceCockpit::GiveShiftPoints() {
	const auto profile = std::make_shared<AIRiderProfile>();
	profile->name = "Cambio automatico";
	const auto rider = std::make_shared<AIRiderBrain>(*player, profile, nullptr); // never steps
	// The lambda shares ownership of the brain, which thus lives as long as the order. It is given
	// even for manual gears, so that the switch only has to flip autoGearbox.
	player->orders.upshiftRpm = [rider](int gear) { return rider->UpshiftRpm(gear); };
}

void RaceCockpit::WireGearSwitch() {
	hud->gearModeBtn->clicked.Add([this] {
		const bool automatic = !GearboxSettings::Auto();
		GearboxSettings::SetAuto(automatic);
		player->orders.autoGearbox = automatic;
		hud->ApplyGearMode(automatic, true);
		hud->Message(automatic ? "Cambio AUTOMATICO: stessi rapporti, cambiate ai giri ottimali"
							   : "Cambio MANUALE: frizione e marce a te",
					 2.5f);
	});
}

void RaceCockpit::WireSteerSwitch() {
	hud->steerModeBtn->clicked.Add([this] {
		const bool assist = !SteerSettings::Assist();
		SteerSettings::SetAssist(assist);
		hud->ApplySteerMode(assist);
		hud->Message(assist ? "Sterzo ASSISTITO: la Allodolina segue la curva, tu correggi la traiettoria"
							: "Sterzo LIBERO: piega e traiettoria tutte a mano",
					 3);
		ReleasePad();
	});
}

void RaceCockpit::CycleClutchMode() {
	// Counts on from the mode in force, not from the stored one. Both the button and the event
	// `clutch_mode` come here.
	const ClutchMode mode = ClutchSettings::Next(player->orders.clutchMode);
	ClutchSettings::SetMode(mode);
	player->orders.clutchMode = mode;
	hud->ApplyClutchMode(mode);
	hud->Message("Frizione " + ClutchSettings::Label(mode) + ": " + ClutchSettings::Help(mode), 4);
	ReleasePad();
}

/// The button that confirms a selection is also the throttle.
void RaceCockpit::ReleasePad() {
	// On the road a selected switch would be pressed again by the next throttle; on an open panel
	// the selection must stay, or the pad has nothing to confirm.
	if (!atRest()) PadUI::ClearSelection();
}

void RaceCockpit::ReadPlug() {
	const SparkPlugReading reading = player->diag->ReadPlug();
	hud->plugText->SetText("Candela: " + reading.electrode + "\n" + reading.verdict + "\n" + reading.advice);
	// A plug not yet read or of hazelnut colour calls for no advice, so only other colours reach
	// the master's log, with a route if there is one.
	if (reading.color != PlugColor::NotRead && reading.color != PlugColor::Hazelnut) {
		const std::optional<RepairGuide::Route> route = RepairGuide::ForPlug(reading);
		MaestroAdviceCenter::Post(reading.verdict + ": " + reading.advice, "Candela dopo la gara",
								  route ? &*route : nullptr);
	}
	playerAudio->PlayRatchet();
}

// Events

void RaceCockpit::OnPlayerEvent(const std::string& event) {
	if (const auto* line = std::ranges::find(EventLines, event, &EventLine::event); line != std::end(EventLines)) {
		hud->Message(std::string(line->text), line->seconds);
		// Both lines last 4 s in the table and so went to the log; this second message carries the
		// on-road duration.
		if (event == "seize" || event == "kick_fail") hud->Message(std::string(line->text), RaceNoticeOnRoadS);
	}
	// These come on top of the table: `clunk` gives both a text and a sound. `stall` is not in it
	// because its text names the player's own controls.
	if (event == "stall")
		TellStall();
	else if (event == "crash")
		hud->Message("CADUTA: " + player->ride.crashReason + (player->WillRecover() ? " · si riparte fra 1,5 s" : ""),
					 3);
	else if (event == "backfire")
		playerAudio->PlayBang();
	else if (event == "clunk")
		playerAudio->PlayClunk();
	else if (event == "kick")
		playerVfx->KickstartStroke();
	else if (event == "clutch_mode")
		CycleClutchMode();
	else if (event == "camera")
		SwitchCamera();
	else if (event == "plug" && !hud->resultsPanel->ActiveSelf())
		ReadPlug();
}

/// What the player presses for an action: its key, the pad's button, or what stands on the touch control.
static std::string ControlInHand(std::string_view action, std::string_view onScreen) {
	const auto& input = CrossPlatformInputAndUIAdapter::I();
	if (input.Scheme == InputScheme::Touch) return std::string(onScreen);
	const std::string text = input.BindingText(action);
	return input.Scheme == InputScheme::Gamepad ? text : PromptGlyphs::KeyLabel(text);
}

void RaceCockpit::TellStall() {
	if (player->ride.crashed || player->orders.onlyBrakes > 0) return; // it is restarted for him, or he is done
	// The second words must match the captions that BuildTouchControls puts on the touch controls.
	const std::string clutch = ControlInHand("Frizione", "FRIZ."), kick = ControlInHand("Avviamento", "AVVIA");
	hud->Message("MOTORE SPENTO: frizione lasciata al minimo. Tira la frizione (" + clutch + ") e premi " + kick +
					 " per riavviare",
				 5);
	// The message of 5 s went to the log; this is the short form.
	hud->Message("Motore spento: tira la frizione (" + clutch + ") e premi " + kick, RaceNoticeOnRoadS);
}

void RaceCockpit::SwitchCamera() {
	// From any other mode the first press leads to the helmet.
	camera.camMode = camera.camMode == RaceCamera::Helmet ? RaceCamera::Chase : RaceCamera::Helmet;
	hud->Message(camera.camMode == RaceCamera::Helmet ? "Telecamera: visuale dal casco" : "Telecamera: inseguimento",
				 1.5f);
}

// Engine

void SoundEngine(const AllodolaRoadController& rider) {
	// Takes `dyn`, `diag` and the audio component for granted: a rider without one of them must
	// not come here.
	const VehicleDynamicsController& dynamics = *rider.dyn;
	rider.node().Get<TwoStrokeProceduralAudio>()->SetEngine(dynamics.engineOn, dynamics.rpm, dynamics.input.throttle,
															rider.diag->live);
}

void RaceCockpit::RunEngine() {
	SoundEngine(*player);
	const VehicleDynamicsController& dynamics = *player->dyn;
	playerVfx->Apply(dynamics.engineOn, dynamics.rpm, player->build->redlineRpm, dynamics.input.throttle,
					 player->diag->live, crankBalance);
}

} // namespace Torvella::AllodolaSim
