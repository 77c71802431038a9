/*
 * Shows what the controllers report and lets the player start or stop a button calibration or
 * reset the button map. The page holds no calibration state of its own: KeepsBack reads it from
 * JoystickBridge, and both the main button's action and its caption follow from that answer, so
 * they agree.
 */
#include "hub/menu/hub_manager.h"
#include "ui_input/input/joystick_bridge.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// What the game hears from the controllers, live.
class DiagnosticsPage final : public HubPanel {
public:
	explicit DiagnosticsPage(MainMenuAndGarageHubManager& hub)
		: HubPanel(hub, "DiagnosticaController", "COMANDI", "DIAGNOSTICA CONTROLLER") {
		diagText =
			HubStyle::Label(*node, "Rilevamento", "", 18, HubStyle::Text, {0, 0.14f, 1, 0.865f}, TextAnchor::UpperLeft);
		diagCalib = HubStyle::Button(*node, "Calibra", "", {0, 0.07f, 0.49f, 0.125f}, true, 18);
		HubKit::Fit(diagCalib->node(), 22, true);
		diagCalib->clicked.Add([this] {
			if (KeepsBack())
				JoystickBridge::CancelCalibration();
			else
				JoystickBridge::StartCalibration();
		});
		HubStyle::Button(*node, "RipristinaTasti", "Tasti predefiniti", {0.51f, 0.07f, 1, 0.125f}, false, 18)
			.clicked.Add(JoystickBridge::ResetMap);
		BackButton("Indietro", 0.06f);
		panelFirst = diagCalib;
	}

	void Refresh() override {
		diagText->SetText(JoystickBridge::Report());
		HubStyle::SetText(diagCalib.Get(), KeepsBack()              ? "Annulla calibrazione"
										   : JoystickBridge::Active ? "Calibra tasti"
																	: "Calibra tasti (solo joystick generico)");
	}
	// The report and the calibration step change without telling the page, so both are read again
	// here.
	void Step() override { Refresh(); }
	void Close() override { JoystickBridge::CancelCalibration(); }
	// Step 0 already counts as calibrating; a negative step, such as -1, means that none is under
	// way.
	bool KeepsBack() const override { return JoystickBridge::calibStep >= 0; }

private:
	Handle<Text> diagText;
	Handle<Button> diagCalib;
};

} // namespace

HubPanels::Made HubPanels::Diagnostics(MainMenuAndGarageHubManager& hub) {
	return std::make_unique<DiagnosticsPage>(hub);
}

} // namespace Torvella::AllodolaSim
