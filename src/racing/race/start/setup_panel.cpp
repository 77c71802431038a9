/*
 * Shows the panel on which the player sets tyre pressures and steering damper before the start.
 * OpenSetupPanel copies the present values into setF, setR and setClicks, Build makes the rows and
 * buttons, and RefreshSetup writes the values and their estimated effects. The buttons change
 * these working copies and refresh the texts. CloseSetupPanel alone carries them over to the
 * vehicle state and saves, so until then the scooter keeps its old setup.
 */
#include "racing/race/start/setup_panel.h"

#include "data/career/workshop_file.h"
#include "racing/race/start/race_entry.h"
#include "simulation/riding/tyres.h"
#include "ui_input/adaptation/gamepad_focus.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr Colour PanelBg{0.04f, 0.04f, 0.05f, 0.96f}, GoCol{0.16f, 0.45f, 0.18f};
static constexpr int MostClicks = 16, UsualClicks = 8;
static constexpr float MasterBar = 1.9f, MasterRearDragBar = 1.35f;

SetupPanel& SetupPanel::OpenSetupPanel(Node& dashboard, AllodolaRoadController& player, const RaceEventDef& race) {
	auto& panel =
		AllodolaUI::Panel(dashboard, "Assetto_pregara", {0.45f, 0.13f, 0.995f, 0.9f}, PanelBg).node().Add<SetupPanel>();
	// Has to be set before Build and RefreshSetup, which both read through this handle.
	panel.player = player;
	panel.dragRace = IsDragRace(race.mode);
	panel.setF = TireSystem::Bar(player.state->tirePressFront);
	panel.setR = TireSystem::Bar(player.state->tirePressRear);
	// Without chassis state the display starts from 8 clicks.
	panel.setClicks = player.state->chassis ? player.state->chassis->damperClicks : UsualClicks;
	// Build comes before RefreshSetup because it fills the text pointers, which are null until
	// then.
	panel.Build(race);
	panel.RefreshSetup();
	return panel;
}

void SetupPanel::Build(const RaceEventDef& race) {
	AllodolaUI::Label(node(), "Titolo", "ASSETTO & PRESSIONE GOMME", 26, {0.04f, 0.9f, 0.96f, 0.99f},
					  TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(AllodolaUI::Accent);
	const PartPtr tyre = TireSystem::Installed(*player->save, player->owned.get());
	const std::string mounted(TireSystem::Compound(tyre.get()).label);
	AllodolaUI::Label(node(), "Gomma", "Gomme montate: " + mounted + "   ·   " + race.name, 17,
					  {0.04f, 0.83f, 0.96f, 0.9f})
		.SetColour(AllodolaUI::DimText);

	const bool damper = player->chassisSetup.damper;
	const auto changeF = [this](int by) { setF = StepBar(setF, by); };
	const auto changeR = [this](int by) { setR = StepBar(setR, by); };
	// Stays within 0 to 16, so a tap at either end changes nothing.
	const auto changeClicks = [this](int by) { setClicks = std::clamp(setClicks + by, 0, MostClicks); };
	setFText = &SetupRow("Ant", "Gomma ANTERIORE", 0.69f, changeF, true);
	setRText = &SetupRow("Post", "Gomma POSTERIORE", 0.56f, changeR, true);
	// Without a damper the row is still shown, but its buttons can't be pressed and RefreshSetup
	// writes "non montato".
	setCText = &SetupRow("Sterzo", "Ammortizzatore di STERZO", 0.43f, changeClicks, damper);
	setFxText = &AllodolaUI::Label(node(), "Effetto", "", 17, {0.04f, 0.17f, 0.96f, 0.41f}, TextAnchor::UpperLeft);

	AllodolaUI::Button(node(), "Consigliato", "Valori del Maestro", {0.04f, 0.03f, 0.4f, 0.15f}, 20)
		.clicked.Add([this] {
			setF = MasterBar;
			// In a drag race the rear gets 1.35 bar and the front 1.9; elsewhere both get 1.9. The
			// damper clicks stay as the player set them.
			setR = dragRace ? MasterRearDragBar : MasterBar;
			RefreshSetup();
		});
	go = AllodolaUI::Button(node(), "PartiSubito", "PARTI SUBITO", {0.44f, 0.03f, 0.96f, 0.15f}, 26);
	go->node().Get<Image>()->SetColour(GoCol);
	go->clicked.Add([this] { CloseSetupPanel(); });
	PadUI::MainButton = go;
}

/// Who takes up a pad only now finds something selected too, and so does Enter without one.
void SetupPanel::OnFrame() {
	PadUI::Tick(go.Get());
	// While a layer is open the selection is left alone, so the panel doesn't pull it away from
	// there.
	if (!UiEvents::Selected() && !Layer::Top()) UiEvents::Select(&go->node());
}

Text& SetupPanel::SetupRow(std::string_view id, std::string_view label, float y, std::function<void(int)> change,
						   bool enabled) {
	const std::string name(id);
	AllodolaUI::Label(node(), name + "_nome", label, 19, {0.04f, y, 0.46f, y + 0.11f}, TextAnchor::MiddleLeft,
					  FontStyle::Bold);
	const auto button = [&](const char* end, const char* sign, float x, int by) {
		Button& made = AllodolaUI::Button(node(), name + end, sign, {x, y, x + 0.12f, y + 0.11f}, 30);
		made.SetInteractable(enabled);
		// The change function and the step are captured by copy, because the handler is called
		// long after SetupRow has returned. Refreshing here means that the change functions need
		// only alter their number.
		made.clicked.Add([this, change, by] {
			change(by);
			RefreshSetup();
		});
	};
	button("_meno", "−", 0.47f, -1);
	Text& value = AllodolaUI::Label(node(), name + "_valore", "", 22, {0.6f, y, 0.83f, y + 0.11f},
									TextAnchor::MiddleCentre, FontStyle::Bold);
	button("_piu", "+", 0.84f, +1);
	return value;
}

float SetupPanel::StepBar(float bar, int direction) {
	constexpr float StepsPerBar = 20;
	// Counting in whole twentieths of a bar puts the result on a 0.05 grid and keeps rounding
	// errors from adding up over many taps. A sum of 1.93 becomes 38.6, then 39 steps, which is
	// 1.95 bar. The limits are applied last.
	const int steps = RoundToInt((bar + TireSystem::StepBar * float(direction)) * StepsPerBar);
	return std::clamp(float(steps) / StepsPerBar, TireSystem::MinBar, TireSystem::MaxBar);
}

std::string SetupPanel::Pct(float factor) {
	// 1.08 gives "+8%" and 0.95 gives "-5%", whose sign comes from to_string. A change that rounds
	// to nothing gives "0%" without a sign.
	const int percent = RoundToInt((factor - 1) * 100);
	return (percent > 0 ? "+" : "") + std::to_string(percent) + "%";
}

void SetupPanel::RefreshSetup() {
	const bool damper = player->chassisSetup.damper;
	setFText->SetText(AllodolaUI::Num(setF, "0.00") + " bar");
	setRText->SetText(AllodolaUI::Num(setR, "0.00") + " bar");
	setCText->SetText(damper ? std::to_string(setClicks) + " click" : "non montato");

	const PartPtr tyre = TireSystem::Installed(*player->save, player->owned.get());
	const TireSystem::CompoundGrip compound = TireSystem::Compound(tyre.get());
	const float start = compound.longitudinal * TireSystem::PressureLong(setR);
	// Traction at the start depends on the rear pressure alone, but cornering takes the mean of
	// both tyres. With a compound factor of 1 and pressure factors of 1 and 0.96 the result is
	// 0.98, shown as "-2%".
	const float corner = compound.lateral * 0.5f * (TireSystem::PressureLat(setF) + TireSystem::PressureLat(setR));
	setFxText->SetText("<color=#FFC23D>Maestro:</color> " + std::string(TireSystem::Advice(dragRace)) +
					   "\nCon questi valori:  trazione al via " + Pct(start) + "  ·  tenuta in piega " + Pct(corner) +
					   "  ·  rotolamento " + Pct(TireSystem::PressureRoll(setF, setR)) +
					   (damper ? "\nSterzo: più click = più fermo in velocità, più pesante in curva." : ""));
}

void SetupPanel::CloseSetupPanel() {
	AllodolaVehicleState& state = *player->state;
	state.tirePressFront = setF;
	state.tirePressRear = setR;
	// The clicks go to the stored state and to the setup the player is riding with, so that the
	// two agree. Without chassis state or damper neither is touched.
	if (state.chassis && player->chassisSetup.damper)
		state.chassis->damperClicks = player->chassisSetup.clicks = setClicks;
	// Comes after the new pressures are in the state; saving follows, so that the file holds them
	// as well.
	player->RefreshTires();
	WorkshopSaveSystem::SaveAll();
	PadUI::ClearSelection();
	node().Destroy();
}

} // namespace Torvella::AllodolaSim
