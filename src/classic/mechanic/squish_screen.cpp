/*
 * Shows the optimal squish band, lets the player take a reading and then offers a suitable gasket.
 * Draw runs the panel, and a positive app.squishReading leads it on to DrawReading, then
 * OfferGasket and, on a click, Mount. The reading is kept in app, where zero or less means that
 * there is none.
 */
#include "classic/mechanic/squish_screen.h"

#include "classic/garage/garage_3d_workspace.h"
#include "classic/mechanic/squish_gauge.h"
#include "classic/shell/widgets.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

void SquishScreen::Draw() {
	if (app.Back()) return;
	const BuildPtr b = app.B();
	const Rect at{0.45f * app.vw, 80, 0.5f * app.vw, app.vh - 130};
	GameApp::Panel({at.x - 12, at.y - 8, at.width + 24, at.height + 16});
	const auto area = Gui::Area(at);
	float lower = 0, upper = 0; // mm
	SquishMeasurementTool::Optimal(*b->engine, lower, upper);
	Gui::Label("Misura dello squish", GameApp::sTitle());
	Gui::Label("Banda ottimale per questo cilindro: " + Number(lower, "0.00") + " - " + Number(upper, "0.00") +
				   " mm (minimo assoluto " + Number(b->engine->squishMin, "0.00") + ")",
			   GameApp::sSmall());
	Gui::Label("Guarnizione montata: " + (b->gasket ? b->gasket->name : "nessuna (0.4 mm di default)"),
			   GameApp::sSmall());

	const bool hasTool = SquishMeasurementTool::HasTool(*app.save);
	if (!hasTool) Gui::Label("Serve il filo di piombo + calibro (Negozio > Attrezzi).", GameApp::sSmall());
	{
		const EnabledIf enabled(hasTool);
		// The seed rises before it is used, so the first measurement takes 2 and no two in a row
		// share one.
		if (PadNav::Btn("Misura (filo di piombo)", Centred(UiKit::Tone::Normal), {.height = 42}))
			app.squishReading = SquishMeasurementTool::Measure(*b, ++squishSeed);
	}
	if (app.squishReading > 0) DrawReading();
}

void SquishScreen::DrawReading() {
	const BuildPtr b = app.B();
	Gui::Label("Misurato: " + Number(app.squishReading, "0.00") + " mm", GameApp::sTitle());
	Gui::Label(SquishMeasurementTool::Verdict(*b, app.squishReading), GameApp::sSmall());
	// The suggestion rests on the engine's data, not on the reading, so measuring again doesn't
	// change it.
	const PartPtr gasket = SquishMeasurementTool::SuggestGasket(*b->vehicle, *b->engine);
	if (!gasket) return;
	Gui::Label("Guarnizione consigliata: " + gasket->name, GameApp::sSmall());
	OfferGasket(*gasket);
}

void SquishScreen::OfferGasket(const PartData& gasket) {
	// A spare that is already owned goes before a purchase; installed ones are passed over because
	// they are in use.
	const auto owned = std::ranges::find_if(
		app.save->inventory, [&](const ItemPtr& item) { return item->partId == gasket.id && !item->IsInstalled(); });
	if (owned != app.save->inventory.end()) {
		if (PadNav::Btn("Monta la guarnizione consigliata", Centred(UiKit::Tone::Normal), {.height = 40}))
			Mount(**owned);
		return;
	}
	if (!PadNav::Btn("Compra e monta (" + std::to_string(gasket.price) + " €)", Centred(UiKit::Tone::Normal),
					 {.height = 40}))
		return;
	if (const ItemPtr bought = app.save->BuyPart(gasket.id))
		Mount(*bought);
	else
		app.Say("Fondi insufficienti");
}

void SquishScreen::Mount(InventoryItem& gasket) {
	std::string reason;
	const bool mounted = Garage3DWorkspace::Install(*app.save, *app.ov, gasket, reason);
	app.Dirty(); // one that was just bought is kept either way
	// The reading belonged to the gap with the former gasket. At -1 it fails the test in Draw,
	// which hides the verdict until the next measurement; a failed mount keeps it.
	if (mounted) app.squishReading = -1;
	app.Say(mounted ? "Guarnizione montata" : reason);
}

} // namespace Torvella
