/*
 * Shows a card for each save slot, with a summary, a button to load it and one to restore its
 * latest backup. The constructor builds the cards, and Refresh reads each slot's data and backups
 * anew, also after a restore. SaveGameSystem counts slots from 1 but the array here from 0, hence
 * the `slot - 1`.
 */
#include "data/career/save_slots.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "hub/menu/hub_manager.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

class SavedGamesPage final : public HubPanel {
public:
	explicit SavedGamesPage(MainMenuAndGarageHubManager& hub);
	void Refresh() override;

private:
	struct Slot {
		Handle<Text> loadText;
		Handle<Button> loadBtn, restoreBtn;
	};
	void BuildSlot(int slot);
	void LoadSlot(int slot);

	Slot slots[SaveGameSystem::SlotCount];
};

SavedGamesPage::SavedGamesPage(MainMenuAndGarageHubManager& hub)
	: HubPanel(hub, "Carica", "SALVATAGGI", "CARICA PARTITA") {
	for (int slot = 1; slot <= SaveGameSystem::SlotCount; ++slot) BuildSlot(slot);
	BackButton();
	panelFirst = slots[0].loadBtn;
}

void SavedGamesPage::BuildSlot(int slot) {
	// Cards go down in steps of 0.25 and are 0.235 high, which leaves a gap of 0.015. Slot 1
	// reaches from 0.615 to 0.85, slot 2 from 0.365 to 0.60.
	const float top = 0.85f - 0.25f * float(slot - 1);
	const std::string number = std::to_string(slot);
	Node& card = HubStyle::Img(*node, "Slot" + number, HubStyle::Round(), {0.1f, 0.105f, 0.125f, 0.82f},
							   {0, top - 0.235f, 1, top})
					 .node();
	Text& text =
		HubStyle::Label(card, "Testo", "", 18, HubStyle::Text, {0.04f, 0.40f, 0.97f, 0.96f}, TextAnchor::UpperLeft);
	TextStyle style = text.Style();
	style.cutBelow = false;
	text.SetStyle(style);
	Button& load = HubStyle::Button(card, "Carica" + number, "Carica", {0.03f, 0.06f, 0.46f, 0.36f}, true);
	load.clicked.Add([this, slot] { LoadSlot(slot); });
	Button& restore =
		HubStyle::Button(card, "Ripristina" + number, "Ripristina backup", {0.49f, 0.06f, 0.97f, 0.36f}, false, 18);
	restore.clicked.Add([this, slot] {
		// A restore that fails changes nothing on the cards.
		if (SaveGameSystem::RestoreLatestBackup(slot)) Refresh();
	});
	slots[slot - 1] = {text, load, restore};
}

static std::string Summary(const SlotMeta& meta) {
	std::string text = "<b>Slot " + std::to_string(meta.slot) + "  ·  " + WithoutTags(meta.name) + "</b>\n" +
					   SaveGameSystem::InShort(meta);
	if (meta.bestDynoCv > 0) text += "  ·  banco " + Number(meta.bestDynoCv, "0.0") + " CV";
	// The "Z" that marks UTC is taken out because the word is written after it. A slot without a
	// time gets no such line.
	if (!meta.lastPlayedUtc.empty())
		text += "\nultima partita " + Replace(WithoutTags(meta.lastPlayedUtc), "Z", "") + " UTC";
	return text;
}

void SavedGamesPage::Refresh() {
	for (int slot = 1; slot <= SaveGameSystem::SlotCount; ++slot) {
		const Slot& card = slots[slot - 1];
		const auto meta = SaveGameSystem::ReadMeta(slot);
		const size_t backups = SaveGameSystem::Backups(slot).size();
		card.loadText->SetText(meta ? Summary(*meta) : "<b>Slot " + std::to_string(slot) + "</b>  ·  vuoto");
		card.loadBtn->SetInteractable(bool(meta));
		// Apart from the load button's condition: a slot whose data can't be read may still have
		// backups to bring it back.
		card.restoreBtn->SetInteractable(backups > 0);
		HubStyle::SetText(card.restoreBtn.Get(), "Ripristina backup (" + std::to_string(backups) + ")");
	}
}

void SavedGamesPage::LoadSlot(int slot) {
	// The slot is switched first, because the garage page reads the active slot and the live
	// career for its own texts.
	SaveGameSystem::Activate(slot);
	hub.showroom.RefreshShowroomLook();
	hub.Show(pHub);
}

} // namespace

HubPanels::Made HubPanels::SavedGames(MainMenuAndGarageHubManager& hub) {
	return std::make_unique<SavedGamesPage>(hub);
}

} // namespace Torvella::AllodolaSim
