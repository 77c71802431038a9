#include "workshop_scene/bench/pad_bench.h"

#include "engine/input/devices.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "workshop_scene/bench/anchor_bench.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

WorkshopBenchController::WorkshopBenchController() = default;
WorkshopBenchController::~WorkshopBenchController() = default;

WorkshopBenchController& WorkshopBenchController::Build(WorkshopUIManager& screen) {
	WorkshopBenchController& layer = screen.node().Add<WorkshopBenchController>();
	layer.ui = screen;
	screen.canvas.tabMotore->clicked.Add([&layer] { layer.GivePad(true); }); // also when its page was open already
	layer.prompts = ButtonPromptBar::Build(screen.node(), "BarraComandi",
										   {BenchScreen::ColumnLeft, 0, BenchScreen::ColumnRight, 0.045f});
	layer.prompts->node().Get<Image>()->SetColour(BenchScreen::PlateBg);
	layer.prompts->node().Get<UiTransform>()->SetOffsets({0, 5}, Vec2(0)); // clear of the screen's edge
	return layer;
}

void WorkshopBenchController::OnStart() {
	prompts->Set({{"Prendi / Monta / Avvita", "Tieni: prendi · svita · serra"},
				  {"Smonta / Posa", "Indietro"},
				  {"Attrezzo precedente", "Monta/Smonta"},
				  {"Fase successiva", "Area"},
				  {"Menu / Banco", "Menu"},
				  {"Guida Senior", "Dettaglio"},
				  {"Gare", "Gare"}});
	own = std::make_unique<AnchorBench>(*ui);
}

void WorkshopBenchController::OnEnable() {
	if (prompts) prompts->node().SetActive(true);
}

void WorkshopBenchController::OnDisable() {
	seen = {}; // back from the lift it decides anew
	if (prompts) prompts->node().SetActive(false);
}

void WorkshopBenchController::GivePad(bool toBench) {
	if (benchMode == toBench) return;
	benchMode = toBench;
	own->CancelTightening();
	if (!toBench) return;
	PadUI::ClearSelection();
	if (Input::Device* pad = Input::Gamepad()) pad->Find("buttonSouth")->Ignore(); // it has pressed what led here
}

void WorkshopBenchController::SetBenchMode(bool on) {
	if (benchMode == on) return;
	GivePad(on);
	if (const SessionPtr session = WorkshopSession::Current())
		session->Message(on ? "Banco: stick sinistro per agganciare i pezzi"
							: "Menu: croce o stick per spostarti, A per confermare");
}

void WorkshopBenchController::OnFrame() {
	AssemblyGuide* hud = ui->canvas.hud.Get();
	if (!WorkshopSession::Current() || !hud) return;
	CrossPlatformInputAndUIAdapter& adapter = CrossPlatformInputAndUIAdapter::I();
	const BenchInput input = adapter.Bench();
	const bool pad = adapter.Scheme == InputScheme::Gamepad;

	const bool hidden = ui->ActiveTab() == WorkshopTab::Shop || (pad && ui->RaceMenuOpen()); // below them
	if (input.guide && !hidden) hud->ToggleGuide();
	if (input.races) ui->ToggleRaceMenu();
	FollowPages(pad);
	if (input.modeToggle && !pad) ui->ShowMenus(!ui->MenusShown());
	if (input.modeToggle && pad && ui->BenchVisible()) SetBenchMode(!benchMode);

	const bool dialog = SmartGamepadFocusManager::DialogActive();
	UiEvents::SetNavigation(!(pad && benchMode) || dialog);
	if (!benchMode) return WalkMenus(input);
	if (dialog) return own->Rest();
	if (pad) PadUI::ClearSelection();
	if (EngineBenchDirect::Instance())
		own->Rest();
	else
		own->Work(input, adapter.Scheme);
}

/// The pad goes to what has been opened, else to the engine. Only a pad needs its sticks for the buttons.
void WorkshopBenchController::FollowPages(bool pad) {
	const Layer* panel = Layer::Top() ? seen.panel : Layer::Top(Layer::Pad); // a window gives it back by itself
	const Seen now{pad, ui->ActiveTab(), panel};
	if (std::exchange(seen, now) != now) GivePad(!pad || !(ui->DrawerOpen() || panel));
}

void WorkshopBenchController::WalkMenus(const BenchInput& input) {
	const bool shopTakesIt = ui->ActiveTab() == WorkshopTab::Shop && ShopTakesBack();
	if (input.back && ui->DrawerOpen() && !shopTakesIt && !Layer::Top(Layer::Pad)) {
		ui->ShowTab(WorkshopTab::Bench);
		seen.tab = WorkshopTab::Bench; // he stays in the bar above
	}
	PadUI::Tick(ui->FirstMenuButton());
	const Node* selected = UiEvents::Selected();
	if (ui->canvas.topSlide && selected && selected->IsBelow(ui->canvas.topSlide->node()))
		ui->ShowMenus(true); // the bar gives way at the bench, but what A would press must be seen
	own->Rest();
}

void WorkshopBenchController::TapAt(Vec2 pixel) { own->TapAt(pixel); }

} // namespace Torvella::AllodolaSim
