/*
 * Lists the actions that can be remapped, each with its control on the device in use, and waits
 * for a new control when one is clicked. Refresh throws the list away and builds it again from the
 * input adapter; Step does so when the player changes device. Rebind starts a wait that ends in
 * the adapter's callback, and `rebinding` marks that time for Step and KeepsBack.
 */
#include "hub/menu/hub_manager.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Adapter = CrossPlatformInputAndUIAdapter;

static std::string SchemeName() {
	// The scheme's number is used as index without a check, so a new scheme needs its name at the
	// same position.
	static constexpr const char* Names[] = {"KeyboardMouse", "Gamepad", "Touch"}; // by `InputScheme`
	return Names[int(Adapter::I().Scheme)];
}

namespace {

/// Every action with the control that does it on the device in the player's hands.
class RemappingPage final : public HubPanel {
public:
	explicit RemappingPage(MainMenuAndGarageHubManager& hub);
	void Refresh() override;
	void Step() override {
		// A rebuild during a wait would destroy the button whose caption the callback is to write.
		// A change of device is therefore taken up by the first Step after the wait.
		if (shown != Adapter::I().Scheme && !rebinding) Refresh();
	}
	void Close() override { Adapter::CancelRebind(); }
	bool KeepsBack() const override { return rebinding; }

private:
	void AddAction(const std::string& action);
	void Rebind(const std::string& action, const Handle<Button>& button);

	Handle<Text> remapStatus;
	Handle<Node> remapList;
	InputScheme shown = InputScheme::KeyboardMouse; // whose controls are listed
	bool rebinding = false;                         // the next control that is pressed becomes the action's
};

RemappingPage::RemappingPage(MainMenuAndGarageHubManager& hub)
	: HubPanel(hub, "Rimappatura", "COMANDI", "RIMAPPATURA") {
	remapStatus = HubStyle::Label(*node, "Stato", "", 18, HubStyle::Dim, {0, 0.80f, 1, 0.865f}, TextAnchor::UpperLeft);
	remapList = AllodolaUI::ScrollList(*node, "Azioni", {0, 0.13f, 1, 0.79f}).node();
	HubStyle::Button(*node, "Ripristina", "Ripristina predefiniti", {0.46f, 0, 1, 0.06f}, false, 18)
		.clicked.Add([this] {
			Adapter::I().ResetBindings();
			Refresh();
		});
	BackButton("Indietro", 0.06f);
}

void RemappingPage::Refresh() {
	const Adapter& input = Adapter::I();
	shown = input.Scheme;
	remapList->DestroyChildren();
	// Emptied so that AddAction takes the first new button and doesn't keep one from the old list.
	panelFirst = nullptr;
	for (const std::string& action : input.RebindableActions()) AddAction(action);
	// A pad of another family is also called Xbox here; the name is shown only while a gamepad is
	// in use.
	const char* family = input.Family == PadFamily::PlayStation ? " (PlayStation)" : " (Xbox)";
	remapStatus->SetText("Dispositivo in uso: " + SchemeName() + (input.Scheme == InputScheme::Gamepad ? family : "") +
						 "  ·  i tasti si salvano subito");
	// The button that was selected may have gone with the old list, so the selection is set anew.
	PadUI::Select(panelFirst.Get());
}

void RemappingPage::AddAction(const std::string& action) {
	Node& row = AllodolaUI::Row(*remapList, "Azione_" + action, 46, {1, 1, 1, 0.04f}).node();
	HubStyle::Label(row, "Nome", action, 18, HubStyle::Text, {0.03f, 0, 0.55f, 1});
	Button& button =
		HubStyle::Button(row, "Tasto", Adapter::I().BindingText(action), {0.57f, 0.08f, 0.98f, 0.92f}, false, 18);
	HubKit::Fit(button.node(), 22, true);
	// The handler keeps a handle and not a reference, because the row is destroyed at the next
	// Refresh.
	button.clicked.Add([this, action, at = Handle(&button)] { Rebind(action, at); });
	if (!panelFirst) panelFirst = button;
}

void RemappingPage::Rebind(const std::string& action, const Handle<Button>& button) {
	Adapter::CancelRebind(); // whoever waited hears of it first
	// Set only after the cancel above: the callback of the earlier wait puts it back to false, and
	// in the other order would wipe out the mark of this new wait.
	rebinding = true;
	HubStyle::SetText(button.Get(), "premi un tasto… (Esc annulla)");
	remapStatus->SetText("In attesa del nuovo tasto per «" + action + "» sul dispositivo in uso (" + SchemeName() +
						 ")");
	Adapter::I().Rebind(action, [this, alive = remapStatus, action, button](const std::optional<std::string>& result) {
		// The answer can come after the page is gone. The copied handle lives in the lambda
		// itself, so it can be tested without touching `this`; members may be used only below this
		// line.
		if (!alive) return;
		rebinding = false;
		// Read back from the adapter in both cases, so after a cancel the old control's name takes
		// the place of the prompt.
		HubStyle::SetText(button.Get(), Adapter::I().BindingText(action));
		remapStatus->SetText(result ? "«" + action + "» → " + *result : "Rimappatura annullata");
	});
}

} // namespace

HubPanels::Made HubPanels::Remapping(MainMenuAndGarageHubManager& hub) { return std::make_unique<RemappingPage>(hub); }

} // namespace Torvella::AllodolaSim
