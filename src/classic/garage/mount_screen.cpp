/*
 * Shows the parts fitted to the current vehicle and, below them in the same list, what lies loose
 * in the inventory, and swaps them at a press. Each pass draws the mounted rows first and then the
 * store, unless a press in the first half ended the pass. Presses go to Garage3DWorkspace, which
 * changes the career and the vehicle or gives a reason for refusing; the player is told either
 * way.
 */
#include "classic/garage/mount_screen.h"

#include "classic/garage/garage_3d_workspace.h"
#include "classic/garage/part_info.h"
#include "classic/shell/widgets.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

static std::string Percent(float fraction) { return std::to_string(RoundToInt(fraction * 100)) + "%"; }

void MountScreen::Draw() {
	if (app.Back()) return;
	const Rect note{14, 120, 0.45f * app.vw, 56};
	GameApp::Panel({0, note.y - 8, note.Max().x + 8, note.height + 8});
	Gui::Label(
		note,
		"Il pezzo della stessa categoria viene sostituito. I cilindri 'corsa lunga' richiedono la barenatura del "
		"carter (Meccanico).",
		GameApp::sSmall());
	const Rect at{app.vw / 2, 64, app.vw / 2 - 14, app.vh - 110};
	GameApp::Panel(at);
	const PadList list(3, {at.x + 12, at.y + 8, at.width - 20, at.height - 16}, app.scroll);
	if (!DrawMounted()) return;
	Gui::Space(10);
	DrawStore();
}

bool MountScreen::DrawMounted() {
	Gui::Label("MONTATI", GameApp::sTitle());
	const ItemPtr engine = app.save->FindItem(app.ov->engineItemUid);
	// Wear is kept in percent already, while the work done is a fraction: 0.65 reads "65%". The
	// engine gets no button, because Uninstall refuses it until another cylinder takes its place.
	if (const PartPtr part = engine ? DatabaseManager::GetPart(engine->partId) : nullptr)
		Gui::Label("Motore: " + part->name + "  usura " + Number(engine->wear, "0") + "%  lavorazione " +
					   Percent(engine->workFraction),
				   GameApp::sSmall());
	for (const std::string& uid : app.ov->installedItemUids) {
		const ItemPtr item = app.save->FindItem(uid);
		const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
		if (!part) continue;
		const auto row = Gui::Row(&Gui::GetSkin().box);
		Gui::Label(part->name);
		if (!PadNav::Btn("Smonta", Centred(UiKit::Tone::Normal), {.width = 110})) continue;
		std::string reason;
		const bool done = Garage3DWorkspace::Uninstall(*app.save, *app.ov, *item, reason);
		if (done) app.Dirty();
		app.Say(done ? "Smontato" : reason);
		// Uninstall may have erased an entry from the very list this loop walks, so going on would
		// use invalid iterators.
		return false;
	}
	return true;
}

void MountScreen::DrawStore() {
	Gui::Label("INVENTARIO", GameApp::sTitle());
	// Ruined parts are listed too, with a mark, though Install turns them down.
	for (const ItemPtr& item : app.save->inventory) {
		const PartPtr part = item->IsInstalled() ? nullptr : DatabaseManager::GetPart(item->partId);
		if (!part || part->Category() == PartCategory::Tool) continue;
		const auto row = Gui::Row(&Gui::GetSkin().box);
		{
			const auto column = Gui::Column();
			Gui::Label(part->name + (item->ruined ? "  [ROVINATO]" : ""));
			Gui::Label(PartInfo(*part) + (item->workFraction > 0 ? "  lavorato " + Percent(item->workFraction) : ""),
					   GameApp::sSmall());
		}
		if (!PadNav::Btn("Monta", Centred(UiKit::Tone::Normal), {.width = 110, .height = 48})) continue;
		std::string reason;
		const bool done = Garage3DWorkspace::Install(*app.save, *app.ov, *item, reason);
		if (done) app.Dirty();
		return app.Say(done ? "Montato: " + part->name : reason);
	}
}

} // namespace Torvella
