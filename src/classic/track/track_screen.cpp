/*
 * Draws the menu that picks a kind of run, and the display over the run itself. The menu's start
 * button calls BeginTrack, which hides the garage, turns the riding controls on and creates the
 * track. From then on the track advances by itself in its own frame calls; the screen reads its
 * public fields, draws them and passes button presses and gear shifts back. ExitTrack undoes this
 * and returns to the garage.
 */
#include "classic/track/track_screen.h"

#include "classic/garage/garage_3d_workspace.h"
#include "classic/shell/widgets.h"
#include "data/career/career_file.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

static constexpr Colour Red{1, 0, 0}, Orange{1, 0.6f, 0.1f}, Green{0, 1, 0}, Yellow{1, 0.92156863f, 0.015686275f};

// The menu

void TrackMenuScreen::Offer(TrackMode mode, const char* name) {
	using UiKit::Tone;
	// The picked mode is drawn as the primary button. A press shows in the next drawing, as the
	// tone is chosen before the result is known.
	if (PadNav::Btn(name, Centred(mode == pickMode ? Tone::Primary : Tone::Normal), {.height = 46})) pickMode = mode;
}

void TrackMenuScreen::Draw() {
	if (app.Back()) return;
	const VehiclePtr vehicle = app.B()->vehicle;
	// Without a rider's pull the wheelie is neither offered nor kept as the choice.
	const bool canWheelie = vehicle->riderPullNm > 0;
	if (!canWheelie && pickMode == TrackMode::Wheelie) pickMode = TrackMode::Drag; // chosen for another vehicle
	const auto area = Gui::Area({0.3f * app.vw, 90, 0.4f * app.vw, app.vh - 140});
	Gui::Label("Pista di test - " + vehicle->name, GameApp::sTitle());
	Offer(TrackMode::Drag, "Drag 1/4 di miglio");
	if (canWheelie) Offer(TrackMode::Wheelie, "Impennata");
	Offer(TrackMode::TopSpeed, "Velocita' massima");
	DrawRecord();
	Gui::Label(
		"Comandi: GAS destra, FRIZIONE sinistra, MARCIA+/- , freni, IMPENNA. Tastiera: W/S gas/freno posteriore, "
		"F freno anteriore, Shift frizione, E/Q marce, Spazio impenna.",
		GameApp::sSmall());
	if (PadNav::Btn("VIA", Centred(UiKit::Tone::Go), {.height = 54})) app.Screen<TrackScreen>().BeginTrack(pickMode);
}

void TrackMenuScreen::DrawRecord() const {
	if (pickMode == TrackMode::Drag) {
		// The same key under which the track stores its record, so the menu shows the time whose
		// ghost will run.
		const auto record = app.save->GetRecord(OfflineTestTrackManager::Key(*app.ov, pickMode));
		Gui::Label(record ? "Record: " + Number(record->timeS, "0.00") + " s @ " + Number(record->trapKmh, "0") +
								" km/h (ghost attivo)"
						  : "Nessun record",
				   GameApp::sSmall());
	} else if (pickMode == TrackMode::Wheelie) {
		Gui::Label("Miglior punteggio: " + Number(app.save->bestWheelieScore, "0") +
					   "  |  finestra di equilibrio 70-78 gradi, oltre 82 ti ribalti. Freno posteriore per tenerla.",
				   GameApp::sSmall());
	}
}

// The run

TrackScreen::TrackScreen(GameApp& app) : GameScreen(app) {
	// Makes a handler for one direction. The two subscriptions last as long as this screen and not
	// just for a run, so a handler has to test for a track at each shift.
	const auto shift = [this](int direction) {
		return [this, direction] {
			if (track) track->RequestShift(direction);
		};
	};
	up = {app.input->ShiftUp, shift(+1)};
	down = {app.input->ShiftDown, shift(-1)};
}

void TrackScreen::BeginTrack(TrackMode mode) {
	EncryptedLocalSaveManager::Save(app.save);
	app.garage->node().SetActive(false);
	app.input->SetEnabled(true);
	app.input->visible = true;
	// The track gets shared handles to the app's career, vehicle, controls and camera, so what it
	// changes there outlives it.
	track = OfflineTestTrackManager::Begin(app.node(), {app.save, app.ov, mode, app.input, app.cam});
	app.scr = GameApp::Scr::Track;
}

void TrackScreen::ExitTrack() {
	// Destroys the track's node and the component with it; nothing below may use track.
	track->Dispose();
	app.input->visible = false;
	app.input->SetEnabled(false);
	// BuildTrack gave the camera a sky colour, and this puts a dark background in its place. The
	// fog is turned off by Dispose.
	app.cam->clear = Camera::Clear::Colour;
	app.cam->clearColour = {0.07f, 0.07f, 0.09f};
	app.Retuned();
	app.SetScr(GameApp::Scr::Garage);
}

void TrackScreen::Draw() {
	// The drawing methods below use track and dyn without testing them again. DrawButtons comes
	// last because its exit button destroys the track.
	if (!track || !track->dyn) return;
	DrawVehicle();
	DrawWheelie();
	DrawLights();
	DrawMessage();
	DrawButtons();
}

void TrackScreen::DrawVehicle() const {
	static constexpr const char* Bands[] = {"Cold", "Optimal", "Hot", "Critical"};
	constexpr float Near = 0.92f; // of the red line
	const VehicleDynamicsController& ride = *track->dyn;
	// Held between 0 and 1, so the bar stays within its 330 units when the engine passes the red
	// line. With a red line of 8000 rpm, 7600 gives 0.95: a bar of 313.5, drawn red because it is
	// above 0.92.
	const float revs = Clamp01(ride.rpm / ride.build->redlineRpm);
	const auto line = [](float y, const std::string& text) { Gui::Label({20, y, 340, 24}, text, GameApp::sSmall()); };
	Gui::Fill({10, 10, 360, 140}, {0, 0, 0, 0.55f});
	Gui::Label({20, 12, 340, 40}, Number(ride.SpeedKmh(), "0") + " km/h", GameApp::sTitle());
	Gui::Label({20, 50, 340, 30}, "Marcia " + (ride.gear > 0 ? std::to_string(ride.gear) : "N") + "   " +
									  Number(ride.rpm, "0") + " giri" + (ride.limiter ? "  LIMITER" : ""));
	Gui::Fill({20, 84, 330 * revs, 16}, revs > Near ? Red : Orange);
	// The band's value picks its name, so Bands has to keep the order of that enum and have a name
	// for each value.
	line(104, "Motore " + Number(ride.thermo->engineTempC, "0") + " C (" + Bands[size_t(ride.thermo->Band())] +
				  ")  AFR " + Number(ride.afr, "0.0"));
	line(126, "Dist " + Number(ride.positionM, "0") + " m   Tempo " + Number(track->elapsed, "0.00") + " s");
}

void TrackScreen::DrawWheelie() const {
	const WheeliePhysicsSolver& wheelie = *track->dyn->wheelie;
	if (!wheelie.active) return;
	const Tint tint(wheelie.InBalanceWindow() ? Green : Yellow);
	Gui::Label({app.vw / 2 - 160, 20, 320, 40}, "IMPENNATA " + Number(wheelie.ThetaDeg(), "0") + " gradi",
			   GameApp::sTitle());
}

void TrackScreen::DrawLights() const {
	constexpr float GreenS = 1.2f;
	// The run is already on when the light turns green, so the green lamps stay for its first 1.2
	// s and then make way.
	const bool green = track->state == RunState::Running && track->elapsed < GreenS;
	if (!green && track->state != RunState::Countdown) return;
	// With lights at 2, two lamps are amber and the third is dark. At 4 all three turn green, as
	// that test comes first.
	for (int i = 0; i < 3; ++i)
		Gui::Fill({app.vw / 2 - 70 + 50 * float(i), 80, 40, 40}, track->lights == 4  ? Green
																 : i < track->lights ? Colour(1, 0.7f, 0)
																					 : Colour(0.2f, 0.2f, 0.2f));
}

void TrackScreen::DrawMessage() const {
	if (track->message.empty()) return;
	// At a width of 1000 the band reaches from 260 to 740.
	const Rect band{0.26f * app.vw, app.vh - 120, 0.48f * app.vw, 60}; // between the riding controls
	Gui::Fill(band, {0, 0, 0, 0.6f});
	const Tint tint(Yellow);
	Gui::Label({band.x + 10, band.y + 6, band.width - 20, band.height - 12}, track->message);
}

void TrackScreen::DrawButtons() {
	const float left = app.vw - 250;
	// Taken once, so a press that changes the track's state does not alter which of the other
	// buttons are drawn in this pass.
	const RunState state = track->state;
	const Gui::Style& button = Centred(UiKit::Tone::Normal);
	// StartCountdown does nothing with a broken engine, so the button may be shown regardless.
	if (state == RunState::Staging && Gui::Button({left, 10, 120, 42}, "SEMAFORO", button)) track->StartCountdown();
	if ((state == RunState::Staging || state == RunState::Finished) &&
		Gui::Button({left, 56, 120, 42}, "Riprova", button))
		track->Restart();
	if (!track->dyn->engineOn && state != RunState::Finished &&
		Gui::Button({left, 102, 120, 42}, "Avvia motore", button))
		track->dyn->StartEngine();
	GameApp::Panel({left - 6, 148, 246, 34});
	// The choice lies in the track: it survives Restart, but a new track begins with the help on.
	track->launchAssist = Gui::Toggle({left, 150, 240, 30}, track->launchAssist, " Aiuto partenza");
	// Has to stay the last statement, as the track is gone after it.
	if (Gui::Button({app.vw - 124, 10, 114, 42}, "Esci", button)) ExitTrack();
}

} // namespace Torvella
