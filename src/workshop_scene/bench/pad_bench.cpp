#include "workshop_scene/bench/pad_bench.h"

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
	if (prompts) prompts->node().SetActive(false);
}

void WorkshopBenchController::SetBenchMode(bool on) {
	if (benchMode == on) return;
	benchMode = on;
	own->CancelTightening();
	if (on) PadUI::ClearSelection();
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

	if (input.modeToggle) pad ? SetBenchMode(!benchMode) : ui->ShowMenus(!ui->MenusShown());
	const auto select = [&](Selectable* first) { // else A would press what is selected in the drawer below
		if (pad && !benchMode && !SmartGamepadFocusManager::DialogActive()) PadUI::Select(first);
	};
	if (input.guide && ui->ActiveTab() != WorkshopTab::Shop) hud->ToggleGuide(); // there it stays closed
	const bool menus = ui->DrawerOpen() || ui->RaceMenuOpen();
	if (!std::exchange(hadPad, pad) && pad && menus) SetBenchMode(false); // opened with the mouse
	if (const bool open = pad && hud->DetailOpen(); std::exchange(guideOpen, open) != open && pad) {
		if (!menus) SetBenchMode(!open); // it lies over the engine
		if (open) select(PadUI::FirstIn(hud->node().Find("DettaglioMaestro")));
	}
	if (input.races) {
		ui->ToggleRaceMenu();
		if (pad && ui->RaceMenuOpen()) SetBenchMode(false);
		if (ui->RaceMenuOpen()) select(ui->FirstMenuButton());
	}
	if (!pad) SetBenchMode(true); // only a pad needs its sticks for the buttons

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

void WorkshopBenchController::WalkMenus(const BenchInput& input) {
	const bool shopTakesIt = ui->ActiveTab() == WorkshopTab::Shop && ShopTakesBack();
	if (input.back && ui->RaceMenuOpen())
		ui->ToggleRaceMenu();
	else if (input.back && ui->DrawerOpen() && !shopTakesIt)
		ui->ShowTab(WorkshopTab::Bench);
	else if (input.back)
		ui->canvas.hud->SetDetail(false);
	PadUI::Tick(ui->FirstMenuButton());
	if (ui->RaceMenuOpen()) SmartGamepadFocusManager::StayIn(*ui->canvas.raceMenu);
	const Node* selected = UiEvents::Selected();
	if (ui->canvas.topSlide && selected && selected->IsBelow(ui->canvas.topSlide->node()))
		ui->ShowMenus(true); // the bar gives way at the bench, but what A would press must be seen
	own->Rest();
}

void WorkshopBenchController::TapAt(Vec2 pixel) { own->TapAt(pixel); }

} // namespace Torvella::AllodolaSim
