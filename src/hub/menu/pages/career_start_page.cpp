/*
 * Builds the page on which a new career is put together and started. Each selector changes an
 * index or a flag, makes itself the topic of the card and calls Refresh, which writes all captions
 * and the card from the state. StartCareer hands that state to the save system, after a second
 * press if the slot holds a begun career, and goes on to the garage page. Slot buttons and budget
 * row are built but hidden, so slot and budget keep their first values unless those are shown.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/format.h"
#include "engine/core/log.h"
#include "hub/menu/career_begun.h"
#include "hub/menu/hub_manager.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using HubStyle::Img;
using HubStyle::Label;

namespace {

// What can be chosen

constexpr int Budgets[] = {2000, 6000, 15000}; // euros

// Only `id` goes into the career; the other texts are for the screen.
struct Model {
	std::string_view id, name, shortName, engine;
};
// clang-format off
constexpr Model Models[] = {
	{"50",  "Vudazaruzo 50 (50 cc originale)", "Vudazaruzo 50 cc",  "Motore: 50 cc originale"},
	{"ru3", "Virederad RU3 125",               "Virederad RU3 125", "Motore: 125 cc Virederad RU3"},
};
struct Realism {
	std::string_view name, clutch, steering, lean;
};
// The index is cast to `RealismLevel` and also picks the icon livello1 to livello3, so the order
// must not change on its own.
constexpr Realism Realisms[] = { // by `RealismLevel`
	{"Facile",      "aiuto alla partenza", "assistito", "aiutate dallo sterzo"},
	{"Simulazione", "leva analogica",      "assistito", "aiutate dallo sterzo"},
	{"Maestro 1:1", "manuale",             "libero",    "tutte a mano"},
};
// clang-format on

/// The next one of a list, round and round.
template <class T, size_t Count>
void Turn(int& index, int step, const T (&)[Count]) {
	// Adding the count first keeps the sum from going negative: of three, 0 with step -1 gives (0
	// - 1 + 3) % 3 = 2, and 2 with step 1 gives 0. This holds for steps down to -Count.
	index = (index + step + int(Count)) % int(Count);
}

// The card that explains the choice

struct CardRow {
	// A view, so it must name something that lasts, such as a literal. The text is a string of its
	// own because it may be joined from two pieces.
	std::string_view icon;
	std::string text;
};
struct CardContent {
	std::string icon, title, sub;
	CardRow rows[3];
};

// Build has to come before the first Set, which writes through the handles without a check.
class ExplanationCard {
public:
	void Build(Node& page);
	void Set(const CardContent& content);

private:
	Image& Icon(Node& card, std::string_view name, float y0, float y1, float width);

	Handle<Image> cardIcon, cardRowIcon[3];
	Handle<Text> cardTitle, cardSub, cardRowText[3];
};

Image& ExplanationCard::Icon(Node& card, std::string_view name, float y0, float y1, float width) {
	constexpr float Centre = 46; // canvas units
	// The sprite only fills the place until Set chooses the real one. Both anchors are at the left
	// edge, so the offsets below decide the width.
	Image& icon = Img(card, name, HubStyle::Icon("livello1"), HubStyle::Gold, {0, y0, 0, y1});
	icon.SetKeepAspect(true);
	// Centred on the same line whatever the width: 60 units reach from 16 to 76, 28 units from 32
	// to 60. Large and small icons thus form one column.
	icon.Transform().SetOffsets({Centre - width / 2, 0}, {Centre + width / 2, 0});
	return icon;
}

void ExplanationCard::Build(Node& page) {
	Node& card = Img(page, "Scheda", HubStyle::Round(), {0.1f, 0.105f, 0.125f, 0.9f}, {0, 0.14f, 1, 0.388f}).node();
	Img(card, "FiloScheda", HubStyle::Round(), HubStyle::Gold, {0.04f, 0.955f, 0.96f, 0.975f}, 8);
	Img(card, "Separatore", HubStyle::White(), {1, 1, 1, 0.08f}, {0.04f, 0.585f, 0.96f, 0.59f});
	const auto text = [&card](std::string_view name, int size, Colour colour, float y0, float y1, FontStyle style) {
		Text& label = Label(card, name, "", size, colour, {0, y0, 1, y1}, TextAnchor::MiddleLeft, style);
		// Starts to the right of the icon column, whose widest icon ends at 76, and stops 14 units
		// before the card's edge.
		label.Transform().SetOffsets({92, 0}, {-14, 0});
		return Handle(&label);
	};
	cardIcon = Icon(card, "IconaGrande", 0.64f, 0.92f, 60);
	cardTitle = text("TitoloScheda", 22, HubStyle::Text, 0.77f, 0.93f, FontStyle::Bold);
	cardSub = text("SottotitoloScheda", 18, HubStyle::Dim, 0.62f, 0.77f, FontStyle::Normal);
	for (int i = 0; i < 3; ++i) {
		// Rows begin at 0.54, 0.36 and 0.18 of the card's height; the last icon ends at 0.03,
		// still inside the card.
		const float top = 0.54f - 0.18f * float(i);
		const std::string number = std::to_string(i);
		cardRowIcon[i] = Icon(card, "IconaRiga" + number, top - 0.15f, top, 28);
		cardRowText[i] = text("Riga" + number, 18, HubStyle::Text, top - 0.16f, top + 0.01f, FontStyle::Normal);
	}
}

void ExplanationCard::Set(const CardContent& content) {
	cardIcon->SetSprite(HubStyle::Icon(content.icon));
	cardTitle->SetText(content.title);
	cardSub->SetText(content.sub);
	for (int i = 0; i < 3; ++i) {
		cardRowIcon[i]->SetSprite(HubStyle::Icon(content.rows[i].icon));
		cardRowText[i]->SetText(content.rows[i].text);
	}
}

// The page

class CareerStartPage final : public HubPanel {
public:
	explicit CareerStartPage(MainMenuAndGarageHubManager& hub);
	void Open() override;
	void Refresh() override;

private:
	enum Topic { RealismTopic, ModelTopic, BudgetTopic, GuideTopic };

	void BuildSlots();
	void BuildSelectors();
	void Changed(Topic topic);
	CardContent Card() const;
	void StartCareer();

	std::string BudgetText() const { return Number(Budgets[budgetIdx], "#,0") + " €"; }

	int newSlot = 1; // 1..3
	// Indices into the lists above: 6000 euros, the RU3 125 and "Facile".
	int budgetIdx = 1, modelIdx = 1, realismIdx = 0;
	bool guideOn = true;           // the master's guide in the workshop
	bool confirmOverwrite = false; // the player has pressed once to start over another career
	Topic cardTopic = RealismTopic;

	Handle<Button> slotBtns[SaveGameSystem::SlotCount];
	Handle<Text> slotWarn;
	HubKit::Selector selModel, selRealism, selBudget, selGuide;
	Handle<Button> startBtn;
	ExplanationCard card;
};

CareerStartPage::CareerStartPage(MainMenuAndGarageHubManager& hub)
	: HubPanel(hub, "NuovaCarriera", "PROFILO", "IL TUO PROFILO") {
	// The slots, selectors and card must all be there before the page is first opened, since
	// Refresh writes to each of them.
	BuildSlots();
	BuildSelectors();
	card.Build(*node);
	startBtn = HubKit::Row(*node, "Inizia", "ENTRA IN OFFICINA", {0, 0.06f, 1, 0.128f}, "allodola", true);
	startBtn->clicked.Add([this] { StartCareer(); });
	BackButton();
	panelFirst = selModel.row;
	panelMain = startBtn;
}

/// Made, but not shown: a new career takes the first slot.
void CareerStartPage::BuildSlots() {
	Text& title = Label(*node, "SlotTitolo", "Slot di salvataggio", 18, HubStyle::Dim, {0, 0.83f, 1, 0.864f});
	title.node().SetActive(false);
	for (int slot = 1; slot <= SaveGameSystem::SlotCount; ++slot) {
		// Three buttons of 0.32 with gaps of 0.02 fill the width: they begin at 0, 0.34 and 0.68,
		// and the last ends at 1.
		const float x = 0.34f * float(slot - 1);
		const std::string number = std::to_string(slot);
		Button& button =
			HubStyle::Button(*node, "Slot" + number, "Slot " + number, {x, 0.768f, x + 0.32f, 0.826f}, false, 22);
		button.node().Child("Freccia")->SetActive(false);
		// The bar that marks the chosen slot; Refresh shows it on one button and hides it on the
		// others.
		Img(button.node(), "Scelto", HubStyle::Round(), HubStyle::Orange, {0.08f, 0.04f, 0.92f, 0.13f}, 6);
		button.clicked.Add([this, slot] {
			// A first press was meant for the slot chosen before, so it doesn't count for this
			// one.
			confirmOverwrite = false;
			newSlot = slot;
			Refresh();
		});
		// Hidden rather than left out, because Refresh goes through all slot buttons.
		button.node().SetActive(false);
		slotBtns[slot - 1] = button;
	}
	slotWarn = Label(*node, "AvvisoSlot", "", 18, {1, 0.82f, 0.29f}, {0, 0.73f, 1, 0.764f});
	slotWarn->node().SetActive(false);
}

void CareerStartPage::BuildSelectors() {
	using HubKit::MakeSelector;
	selModel = MakeSelector(*node, "SceltaAllodola", "allodola", "Allodolina", 0.648f, 0.722f, [this](int step) {
		Turn(modelIdx, step, Models);
		// After a change of model StartCareer asks for both presses again.
		confirmOverwrite = false;
		Changed(ModelTopic);
	});
	selRealism = MakeSelector(*node, "SceltaRealismo", "livello3", "Realismo", 0.566f, 0.64f, [this](int step) {
		Turn(realismIdx, step, Realisms);
		Changed(RealismTopic);
	});
	selBudget = MakeSelector(*node, "SceltaBudget", "moneta", "Budget iniziale", 0.484f, 0.558f, [this](int step) {
		Turn(budgetIdx, step, Budgets);
		Changed(BudgetTopic);
	});
	// Hidden like the slots, while Refresh still writes its value; budgetIdx stays at 1.
	selBudget.row->node().SetActive(false);
	// There are only two states, so the direction of the step makes no difference.
	const auto turnGuide = [this](int) {
		guideOn = !guideOn;
		Changed(GuideTopic);
	};
	selGuide = MakeSelector(*node, "SceltaGuida", "maestro", "Guida del Maestro Meccanico", 0.402f, 0.476f, turnGuide);
}

// Each visit asks for confirmation afresh and begins with the card on realism. The choices
// themselves are kept from the last visit.
void CareerStartPage::Open() {
	confirmOverwrite = false;
	cardTopic = RealismTopic;
	Refresh();
}

void CareerStartPage::Changed(Topic topic) {
	cardTopic = topic;
	Refresh();
}

// Writes from the state to the widgets and never back, so it can be called at any time and as
// often as needed.
void CareerStartPage::Refresh() {
	for (int slot = 1; slot <= SaveGameSystem::SlotCount; ++slot) {
		Button& button = *slotBtns[slot - 1];
		// The dot marks a slot whose metadata can be read.
		HubStyle::SetText(&button, "Slot " + std::to_string(slot) + (SaveGameSystem::ReadMeta(slot) ? "  ●" : ""));
		button.node().Child("Scelto")->SetActive(slot == newSlot);
	}
	slotWarn->SetText(SaveGameSystem::SlotExists(newSlot)
						  ? "Slot " + std::to_string(newSlot) + " occupato: prima di sovrascriverlo ne salvo un backup"
						  : "");
	selModel.value->SetText(Models[modelIdx].shortName);
	selRealism.value->SetText(Realisms[realismIdx].name);
	selBudget.value->SetText(BudgetText());
	selGuide.value->SetText(guideOn ? "Attiva" : "Disattivata");
	card.Set(Card());
}

// Composes the card for the topic touched last, from the current choices. Realism leaves the
// switch and is handled by the return at the end, so every path gives a card.
CardContent CareerStartPage::Card() const {
	const Model& model = Models[modelIdx];
	const Realism& realism = Realisms[realismIdx];
	// Joins a fixed label with a value from the lists, as in "Frizione: " and "manuale"; with one
	// text the second part is empty.
	const auto row = [](std::string_view icon, std::string_view text, std::string_view more = "") {
		return CardRow{icon, std::string(text) + std::string(more)};
	};
	switch (cardTopic) {
	case ModelTopic:
		return {"allodola",
				std::string(model.name),
				"Allodolina di partenza della carriera",
				{row("pistone", model.engine), row("slot", "Telaio: Vudazaruzo"),
				 row("leva", "Si elabora in officina, pezzo per pezzo")}};
	case BudgetTopic:
		return {"moneta",
				BudgetText(),
				"Budget iniziale",
				{row("slot", "Ricambi del negozio e lavorazioni"), row("allodola", "Iscrizioni alle gare su strada"),
				 row("maestro", "Più budget, più margine per gli errori")}};
	case GuideTopic:
		return {"maestro",
				std::string("Guida del Maestro: ") + (guideOn ? "attiva" : "disattivata"),
				"Aiuto passo passo in officina",
				{row("tocco", guideOn ? "Colori su pezzo e sede: verde, blu, arancio"
									  : "Niente colori: pezzi e sedi li trovi tu"),
				 row("leva", guideOn ? "Coppie di serraggio e versi suggeriti" : "Coppie e versi li devi sapere tu"),
				 row("slot", "Si cambia quando vuoi dal banco")}};
	case RealismTopic:
		break;
	}
	// The icons count from 1 and the index from 0, so "Facile" gets livello1.
	return {"livello" + std::to_string(realismIdx + 1),
			std::string(realism.name),
			"Livello di realismo della guida",
			{row("leva", "Frizione: ", realism.clutch), row("manubrio", "Sterzo: ", realism.steering),
			 row("piega", "Piega e traiettoria: ", realism.lean)}};
}

void CareerStartPage::StartCareer() {
	// On a begun career the first press only arms the flag: exchange returns the old false, and
	// the page is redrawn. The second press gets true back and goes on. For a slot not yet begun
	// the && ends early, and one press is enough.
	if (CareerBegun(newSlot) && !std::exchange(confirmOverwrite, true)) return Refresh();
	// Cleared before the attempt, so that a failed one doesn't leave the next press armed.
	confirmOverwrite = false;
	// The database is loaded inside the try as well, so its exceptions end in the same message.
	// After a failure the page stays open with its choices.
	try {
		SaveGameSystem::NewCareer(newSlot, Budgets[budgetIdx], std::string(Models[modelIdx].id), guideOn,
								  RealismLevel(realismIdx), AllodolaSimDatabase::Load());
	} catch (const std::exception& error) {
		Log::Error(std::string("[Menu] nuova carriera: ") + error.what());
		return CloudUI::Toast("Salvataggio non riuscito: " + EncryptedLocalSaveManager::WhyNotSaved());
	}
	// Reached only once the new career has been made, so the showroom and the garage page are
	// refreshed with it in place.
	hub.showroom.RefreshShowroomLook();
	hub.Show(pHub);
}

} // namespace

// The only way in from outside: the page's class is local, and the hub knows it just as a
// HubPanel.
HubPanels::Made HubPanels::NewCareer(MainMenuAndGarageHubManager& hub) {
	return std::make_unique<CareerStartPage>(hub);
}

} // namespace Torvella::AllodolaSim
