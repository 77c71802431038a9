/*
 * Draws the classic garage's main screen: the vehicle with its figures and state at the left, the
 * menu at the right, and the guide between them while it is active. Everything is drawn anew each
 * frame, and a press acts at once within the drawing. `Judge` sums up the vehicle's state for the
 * box and its advice, while the menu offers the paid repair and the ways to the other screens.
 * Dyno and test track open only when the vehicle is roadworthy.
 */
#include "classic/garage/garage_screen.h"

#include "classic/dyno/dyno_screen.h"
#include "classic/garage/garage_3d_workspace.h"
#include "classic/porting/dremel_screen.h"
#include "classic/shell/widgets.h"
#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/car_engine.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/scenes.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/guide.h"

namespace Torvella {

using namespace Engine;
using UiKit::Tone;
using Scr = GameApp::Scr;

// Repairs

int GarageScreen::RepairCost(const VehicleData& vehicle) {
	// A base price of 1000 would give 60, so the least price of 80 holds; 5000 gives 300.
	constexpr float Least = 80, Share = 0.06f;
	return RoundToInt(std::max(Least, Share * float(vehicle.basePrice)));
}

// One worn part is enough, as the highest of the three counts. A missing engine item counts as 0%
// wear.
bool GarageScreen::NeedsService(const EngineBuild& build) {
	constexpr float Worn = 70; // %
	const float engine = build.engineItem ? build.engineItem->wear : 0;
	return std::max({engine, build.owned->clutchWear, build.owned->gearboxWear}) >= Worn;
}

void GarageScreen::Repair() {
	constexpr float EngineLeft = 60, GearsLeft = 40; // %: a repair makes nothing new
	// The money comes first: when it can't be spent, neither failure nor wear changes.
	if (!app.save->TrySpend(RepairCost(*app.B()->vehicle), "acquisto officina")) return app.Say("Fondi insufficienti");
	OwnedVehicle& vehicle = *app.ov;
	vehicle.SetFailure(EngineFailure::None);
	Guide::Done("ripara");
	if (const ItemPtr engine = app.save->FindItem(vehicle.engineItemUid)) {
		// The lower value stays, so a repair never adds wear: 85% drops to 60%, while 30% remains
		// 30%.
		engine->wear = std::min(engine->wear, EngineLeft);
		engine->ruined = false;
	}
	for (float* wear : {&vehicle.clutchWear, &vehicle.gearboxWear, &vehicle.crossShaftWear})
		*wear = std::min(*wear, GearsLeft);
	// Called after the last change, so that failure, engine and gears are saved together.
	app.Dirty();
	app.Say("Riparazione completata");
}

// The menu calls this behind a button's result, so the message appears only on a press and not in
// each frame.
bool GarageScreen::ReadyOrSay() {
	std::string reason;
	if (app.garage->Roadworthy(reason)) return true;
	app.Say("Veicolo non pronto: " + reason);
	return false;
}

// The vehicle, at the left

Rect GarageScreen::LeftRect() const { return {10, 64, std::clamp(0.27f * app.vw, 320.f, 380.f), app.vh - 110}; }
Rect GarageScreen::MenuRect() const {
	const float width = std::clamp(0.33f * app.vw, 380.f, 470.f);
	return {app.vw - width - 10, 64, width, app.vh - 110};
}

void GarageScreen::Draw() {
	DrawVehicle();
	DrawMenu();
	if (Guide::Active) GuidePanel();
}

void GarageScreen::DrawVehicle() {
	static const Gui::Style& name = *new Gui::Style([] {
		Gui::Style style = GameApp::sTitle();
		style.text.wrap = true;
		return style;
	}());
	const Rect panel = LeftRect();
	UiKit::Panel(panel);
	const PadList list(1, {panel.x + 12, panel.y + 8, panel.width - 22, panel.height - 16}, leftScroll);
	DrawVehicleButtons();
	// Without a current build only the vehicle buttons are drawn, since everything below reads it.
	if (!app.B()) return;
	Gui::Label(app.B()->vehicle->name, name);
	DrawFigures();
	Gui::Space(8);
	StatusBox();
}

/// One for each vehicle that the catalogue knows.
void GarageScreen::DrawVehicleButtons() {
	constexpr size_t PerRow = 4;
	// A copy, so that dropping the vehicles unknown to the catalogue only hides their buttons and
	// leaves them in the career. It also keeps the loops steady while a press selects another
	// vehicle.
	std::vector<OwnedVehiclePtr> vehicles = app.save->vehicles;
	std::erase_if(vehicles,
				  [](const OwnedVehiclePtr& owned) { return !DatabaseManager::GetVehicle(owned->vehicleId); });
	// Six vehicles make a row of four and one of two.
	for (size_t first = 0; first < vehicles.size(); first += PerRow) {
		const auto row = Gui::Row();
		for (size_t i = first; i < std::min(first + PerRow, vehicles.size()); ++i) {
			const OwnedVehiclePtr& owned = vehicles[i];
			const char* kind = DatabaseManager::GetVehicle(owned->vehicleId)->IsTwoWheeler() ? "ALLODOLINA" : "AUTO";
			if (PadNav::Btn(kind, Centred(owned == app.ov ? Tone::Primary : Tone::Normal), {.height = 36}))
				app.SelectVehicle(owned);
		}
	}
}

void GarageScreen::DrawFigures() {
	const EngineBuild& b = *app.B();
	const OwnedVehicle& owned = *app.ov;
	const auto line = [](const std::string& text) { Gui::Label(text, GameApp::sSmall()); };
	line("Motore: " + b.engine->name);
	line("Potenza: " + Number(b.nominalCV, "0.0") + " CV  |  picco " + Number(b.peakRpm, "0") +
		 " giri  |  limitatore " + Number(b.redlineRpm, "0"));
	line("Usura motore " + Number(b.engineItem ? b.engineItem->wear : 0, "0") + "%   frizione " +
		 Number(owned.clutchWear, "0") + "%   cambio " + Number(owned.gearboxWear, "0") + "%");

	// Vehicles without stages end here with their own line; stage and turbo figures are for the
	// others.
	if (!b.vehicle->HasStages())
		return line(std::string("Carter barenato: ") + (owned.crankcaseBored ? "si'" : "no") + "   squish " +
					Number(b.squishMm, "0.00") + " mm   zavorra " + Number(b.ballastKg, "0") + " kg");
	// Null when the catalogue has no such stage, which is then shown as standard.
	const auto stage = DatabaseManager::GetStage(b.vehicle.get(), owned.stage);
	line("Stage " + std::to_string(owned.stage) +
		 (stage ? " (" + stage->name + ", " + std::to_string(owned.installedCarPartIds.size()) + " pezzi)"
				: " (di serie)"));
	// Knock below 1 shows as OK, and from 1 upward as a risk.
	if (b.HasPhysicsCurve())
		line("Turbo max " + Number(b.maxBoostBar, "0.00") + " bar   detonazione " +
			 (b.maxKnock < 1 ? "OK" : "RISCHIO") + (b.fuelLimited ? "   BENZINA INSUFFICIENTE" : ""));
}

// The first state that fits wins, by urgency: a failure hides wear, and wear hides missing parts.
// The player sees the next one once the first is dealt with.
GarageScreen::Status GarageScreen::Judge() const {
	// Must equal the limit in `NeedsService`. If it were higher here, a vehicle could be called
	// worn with no part named. Several parts can be listed: engine at 75% and clutch at 80% give
	// two sentences.
	constexpr float Worn = 70;
	const EngineBuild& b = *app.B();
	const OwnedVehicle& owned = *app.ov;
	if (owned.Failure() != EngineFailure::None)
		return {Status::Failed, "GUASTO: " + Guide::Describe(owned.Failure()),
				"Causa: " + (owned.failureCause.empty() ? "non registrata" : owned.failureCause)};
	if (NeedsService(b)) {
		std::string text;
		const auto tell = [&](const char* what, float wear, const char* effect) {
			if (wear >= Worn) text += what + Number(wear, "0") + "% (" + effect + "). ";
		};
		tell("motore usurato al ", b.engineItem ? b.engineItem->wear : 0, "compressione in calo");
		tell("frizione al ", owned.clutchWear, "slitta");
		tell("cambio al ", owned.gearboxWear, "marce che scappano");
		return {Status::Worn, "AVVISO: revisione consigliata", text};
	}
	std::string reason;
	if (!app.garage->Roadworthy(reason)) return {Status::Incomplete, "AVVISO: veicolo da completare", reason};
	return {Status::Ready, "Nessun guasto. Veicolo pronto.", ""};
}

void GarageScreen::StatusBox() {
	static const Gui::Style& bold = *new Gui::Style([] {
		Gui::Style style = GameApp::sSmall();
		style.text.bold = true;
		return style;
	}());
	const Status status = Judge();
	// A ready vehicle needs neither an explanation nor the help button, so the box ends with its
	// title.
	if (status.kind == Status::Ready) return TintedLabel(status.title, {0.5f, 1, 0.5f});
	TintedLabel(status.title, status.kind == Status::Failed ? Colour{1, 0.45f, 0.35f} : Colour{1, 0.8f, 0.35f}, bold);
	Gui::Label(status.text, GameApp::sSmall());
	if (!Guide::Active && PadNav::Btn("AIUTO: guidami alla riparazione", Centred(Tone::Normal), {.height = 40}))
		Advise(status);
}

// A failure gets the guide for its kind, the other two states a single piece of advice. The ids
// "ripara" and "smonta" are those of the menu's buttons, and `Repair` reports the first as done,
// so they must be changed together.
void GarageScreen::Advise(const Status& status) {
	if (status.kind == Status::Failed)
		Guide::StartFor(app.ov->Failure(), app.ov->failureCause);
	else if (status.kind == Status::Worn)
		Guide::StartAdvice(status.title, status.text, "ripara",
						   "Premi REVISIONE nel pannello a destra: ripristina motore, frizione e cambio.");
	else
		Guide::StartAdvice(status.title, status.text, "smonta",
						   "Premi SMONTA / MONTA: rimonta i pezzi mancanti e serra tutte le viti (barra verde).");
}

// The menu, at the right

void GarageScreen::DrawMenu() {
	const Rect panel = MenuRect();
	UiKit::Panel(panel);
	const PadList list(2, {panel.x + 12, panel.y + 8, panel.width - 18, panel.height - 16}, menuScroll);
	if (!app.B()) return;
	DrawWorkMenu();
	DrawOtherMenu();
	Gui::Space(8);
}

// Returns the press as well, so that the caller can reset what the opened screen will show.
bool GarageScreen::Menu(std::string_view id, std::string_view title, std::string_view description, Scr to) {
	const bool pressed = GameApp::GBtn(id, title, description);
	if (pressed) app.SetScr(to);
	return pressed;
}

void GarageScreen::DrawWorkMenu() {
	const std::string price = std::to_string(RepairCost(*app.B()->vehicle)) + " €  -  ";
	const EngineFailure failure = app.ov->Failure();
	// At most one repair button appears. A failure goes before wear, and loses nothing by it:
	// `Repair` treats both for the same price.
	if (failure != EngineFailure::None) {
		if (GameApp::GBtn("ripara", "RIPARA GUASTO", price + Guide::Describe(failure), Tone::Danger)) Repair();
	} else if (NeedsService(*app.B())) {
		if (GameApp::GBtn("ripara", "REVISIONE", price + "usura alta", Tone::Primary)) Repair();
	}
	if (Scenes::IsInBuild(WorkshopSaveSystem::WorkshopScene)) {
		GameApp::Header("SIMULATORE ALLODOLINA");
		if (GameApp::GBtn("allodolasim", "Officina Allodolina Vudazaruzo",
						  "montaggio guidato, banco a rulli, gare su strada", Tone::Primary)) {
			// Saved before the scene change is asked for, while this scene still holds the career.
			EncryptedLocalSaveManager::Save(app.save);
			Scenes::Load(WorkshopSaveSystem::WorkshopScene);
		}
	}
	GameApp::Header("OFFICINA");
	// The order of the conditions matters: without a detailed view there is no button, and
	// `BeginDirect` runs only on a press. The screen changes only if the work could begin.
	if (app.garage->detailed &&
		GameApp::GBtn("smonta", "Smonta / Monta", "intervento diretto sul ponte", Tone::Primary) &&
		app.garage->BeginDirect())
		app.scr = Scr::Direct; // the room stays in view
	Menu("montaggio", "Montaggio pezzi", "installa i ricambi dal magazzino", Scr::Mount);
	// The menu's work part ends here for cars; porting and squish are for two-wheelers.
	if (!app.B()->vehicle->IsTwoWheeler()) return;
	// The item from an earlier visit is dropped on the press, so the porting screen doesn't open
	// with it.
	if (Menu("dremel", "Dremel", "lavora le luci del cilindro", Scr::Dremel))
		app.Screen<DremelScreen>().dremel.item = nullptr;
	if (Menu("squish", "Misura squish", "spessimetro e filo di stagno", Scr::Squish)) app.squishReading = -1;
}

void GarageScreen::DrawOtherMenu() {
	GameApp::Header("PROVE");
	// `EnterDyno` changes the screen itself and makes a fresh rig from the current build, so no
	// `SetScr` is needed.
	if (GameApp::GBtn("banco", "Banco prova a rulli", "accelera e cambia tu: CV e coppia") && ReadyOrSay())
		app.Screen<DynoScreen>().EnterDyno();
	if (GameApp::GBtn("pista", "Pista di test", "prova su strada", Tone::Go) && ReadyOrSay())
		app.SetScr(Scr::TrackMenu);
	GameApp::Header("ACQUISTI E SERVIZI");
	Menu("negozio", "Negozio", "ricambi e attrezzi", Scr::Shop);
	Menu("meccanico", "Meccanico", "lavori su commissione", Scr::Mechanic);
	Gui::Space(10);
	if (GameApp::GBtn("impostazioni", "Impostazioni", "", Tone::Subtle)) app.SetScr(Scr::Settings);
}

/// Below the vehicle, between the two panels.
void GarageScreen::GuidePanel() const {
	static const Gui::Style& bold = *new Gui::Style([] {
		Gui::Style style = GameApp::sSmall();
		style.text.bold = true;
		return style;
	}());
	constexpr float Height = 150, Gap = 8;
	const float left = LeftRect().Max().x + Gap;
	// Fills the space between the panels with a gap of 8 on each side. On a canvas 1280 wide the
	// left panel ends at 355.6 and the menu starts at 847.6, which leaves 476.
	const Rect panel{left, app.vh - 46 - Height, MenuRect().x - Gap - left, Height};
	Gui::Fill(panel, {0, 0, 0, 0.82f});
	{
		// The text ends 110 below the panel's top and the button starts at 112, so a long step
		// can't run into it.
		const auto area = Gui::Area({panel.x + 10, panel.y + 6, panel.width - 20, panel.height - 46});
		// `Step` counts from 0, so the first of three steps reads 1/3.
		TintedLabel("GUIDA (" + std::to_string(Guide::Step + 1) + "/" + std::to_string(Guide::StepCount()) +
						"): " + Guide::Title,
					{1, 0.8f, 0.4f}, bold);
		Gui::Label(Guide::CurrentText(), GameApp::sSmall());
	}
	if (Gui::Button({panel.Max().x - 150, panel.Max().y - 38, 140, 32}, "Chiudi guida", Centred(Tone::Normal)))
		Guide::Stop();
}

} // namespace Torvella
