/*
 * Shows the steps that prepare one part for mounting and lets the player carry them out. A single
 * dialog node is made when there is none, then hidden and shown again. Refresh asks AdaptationPlan
 * for the present plan twice a second and rebuilds the rows when their key has changed; a row's
 * button leads to Do, which carries out the step and forces a new look. Once the plan is ready,
 * MountPart either runs the caller's goOn or mounts the part and turns to the bench.
 */
#include "workshop_drawers/shop/adaptation_dialog.h"

#include <numeric>

#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/layer.h"
#include "ui_input/kits/hub_style.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AdaptationPlan::Act;
using AllodolaUI::Label;

static constexpr int CanvasOrder = 955;
static constexpr double LookEvery = 0.5; // s
static constexpr Colour BoxBg{0.06f, 0.055f, 0.045f, 0.97f}, DoneBg{0.08f, 0.20f, 0.10f, 0.95f},
	OpenBg{0.16f, 0.12f, 0.05f, 0.95f};
static constexpr Colour ActionBg{0.85f, 0.52f, 0.08f}, ReadyBg{0.15f, 0.55f, 0.22f}, WaitingBg{0.25f, 0.25f, 0.27f};

static Handle<AdaptationPlanUI> instance;

static void ShowBench() {
	EngineBenchDirect::TurnToMounting();
	if (auto* screen = Scenes::First<WorkshopUIManager>()) screen->ShowTab(WorkshopTab::Bench);
}

// From outside

void AdaptationPlanUI::Show(const PartPtr& part, const ItemPtr& item, std::function<void()> goOn) {
	// Adding the component has to run OnCreate, which sets the instance that the next line uses.
	if (!instance) Node::Create("PianoAdattamento").Add<AdaptationPlanUI>();
	AdaptationPlanUI& dialog = *instance;
	dialog.part = part;
	dialog.item = item;
	dialog.goOn = std::move(goOn);
	dialog.next = 0;
	dialog.node().SetActive(true);
	// Forced, because the key does not say which part it belongs to: another part could match the
	// old one.
	dialog.Refresh(true);
}

void AdaptationPlanUI::Hide() {
	if (instance) instance->node().SetActive(false);
}

bool AdaptationPlanUI::Open() { return instance && instance->node().Active(); }

void AdaptationPlanUI::MountOrPlan(const PartPtr& part, const ItemPtr& item) {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !part || !item || !Available(*item)) return;
	if (AdaptationPlan::For(session.get(), part, item).NeedsAdaptation()) return Show(part, item);
	if (SessionAtRest() && ShopCatalog::MountOnAllodola(session.get(), part.get(), item)) ShowBench();
}

bool AdaptationPlanUI::Available(const InventoryItem& item) {
	const SessionPtr session = WorkshopSession::Current();
	return session && session->save->FindItem(item.uid) && !item.IsInstalled() && !item.ruined;
}

// The dialog

void AdaptationPlanUI::OnCreate() {
	instance = this;
	AllodolaUI::EnsureCanvas(node(), CanvasOrder);
	AllodolaUI::Panel(node(), "Velo", {}, {0, 0, 0, 0.55f});
	Image& ground = AllodolaUI::Panel(node(), "Riquadro", {0.18f, 0.10f, 0.82f, 0.90f}, BoxBg);
	AllodolaUI::Back(ground);
	Node& box = ground.node();
	AllodolaUI::Panel(box, "BordoOro", {0, 0, 0.006f, 1}, HubStyle::Gold).catchesPointer = false;
	Label(box, "Sopratitolo", "PIANO DI ADATTAMENTO DEL MAESTRO MECCANICO", 24, {0.03f, 0.92f, 0.86f, 0.985f})
		.SetColour(HubStyle::Gold);
	title = &Label(box, "Pezzo", "", 30, {0.03f, 0.85f, 0.86f, 0.925f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	AllodolaUI::Button(box, "Chiudi", "✕", {0.90f, 0.90f, 0.985f, 0.985f}, 34).clicked.Add(Hide);
	list = &AllodolaUI::Rect(box, "Passi", {0.03f, 0.17f, 0.97f, 0.84f}).node();
	foot = &Label(box, "Nota", "", 23, {0.03f, 0.105f, 0.97f, 0.165f});
	foot->SetColour(AllodolaUI::DimText);
	mount = &AllodolaUI::Button(box, "SelezionaMonta", "SELEZIONA / MONTA SUL BANCO", {0.03f, 0.02f, 0.97f, 0.10f}, 30);
	mount->clicked.Add([this] { MountPart(); });
	node().Add<Layer>();
}

void AdaptationPlanUI::OnFrame() {
	if (Clock::UnscaledTime() < next) return;
	// Unscaled time, so that the looks go on while the game's time stands still.
	next = Clock::UnscaledTime() + LookEvery;
	Refresh(false);
}

void AdaptationPlanUI::MountPart() {
	const SessionPtr session = SessionAtRest();
	// The plan may be half a second old, so the item is looked up again; a null item skips this.
	if (item && !Available(*item)) return Hide(); // sold meanwhile
	if (!session || !plan.part) return;
	if (goOn && plan.Ready()) {
		Hide();
		// The dialog is hidden and the member emptied before the call, so goOn may itself open the
		// dialog with a new continuation.
		return std::exchange(goOn, nullptr)();
	}
	// A refusal leaves the dialog open.
	if (!AdaptationPlan::Mount(session.get(), plan)) return;
	Hide();
	ShowBench();
}

/// A refusal is told here: the log lies below.
void AdaptationPlanUI::Do(const AdaptationPlan::Step& step) {
	const SessionPtr session = step.act == Act::Rettifica ? SessionAtRest() : WorkshopSession::Current();
	if (!session) return;
	const InUse alive(this); // the way to the porting bench ends the scene
	std::string answer;
	// Listens for the length of this call; of several messages the last one is shown.
	const Subscription listening(session->OnMessage, [&answer](const std::string& text) { answer = text; });
	if (AdaptationPlan::Do(session.get(), plan, step)) return Refresh(true);
	// Stays until the key changes or a look is forced, since a periodic look with the same key
	// leaves the note alone.
	foot->SetText("<color=#FFB0A4>" + answer + "</color>");
}

/// What the rows depend on.
static std::string KeyOf(const WorkshopSession& session, const AdaptationPlan::Plan& plan) {
	// Example: three steps of which the first two are done end the key with 110. Whatever else is
	// to redraw the rows must be added here or come with a forced look.
	std::string key = std::to_string(session.save->money) + "|" + std::to_string(session.save->inventory.size()) + "|" +
					  std::to_string(session.state->machiningDone.size()) + "|" +
					  Number(session.vehicle->crankChamberMm);
	for (const AdaptationPlan::Step& step : plan.steps) key += step.done ? '1' : '0';
	return key;
}

static std::string NoteOn(const AdaptationPlan::Plan& plan) {
	if (!plan.NeedsAdaptation()) return "Nessun adattamento richiesto: si monta subito.";
	if (!plan.Ready()) return "Completa i passi arancioni: il pulsante diventa verde da solo.";
	if (!plan.partner) return "Tutto pronto: montalo sul banco con le tue mani.";
	return "Tutto pronto: " + plan.partner->name + " si monta insieme, sul banco con le tue mani.";
}

void AdaptationPlanUI::Refresh(bool force) {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !part) return;
	plan = AdaptationPlan::For(session.get(), part, item);
	// Done before the keys are compared: a replacement under way is not part of the key, yet it
	// must lock the button at the next look.
	mount->SetInteractable(plan.Ready() && !session->ReplacementActive());
	const std::string key = KeyOf(*session, plan);
	if (!force && key == lastKey) return;
	lastKey = key;

	title->SetText(part->name);
	foot->SetText(NoteOn(plan));
	mount->node().Get<Image>()->SetColour(plan.Ready() ? ReadyBg : WaitingBg);
	const Node* selected = UiEvents::Selected();
	// Noted before the rows are destroyed, since the selected button goes with them. A row of -1
	// means that the pad was elsewhere.
	const bool toPay = selected && selected->IsBelow(*list) && selected->name == "Azione";
	const int row = toPay ? selected->Parent()->SiblingIndex() : -1;
	list->DestroyChildren();
	for (size_t i = 0; i < plan.steps.size(); ++i) AddStep(i);
	PlaceSteps();
	if (row >= 0) GoOnFrom(size_t(row));
}

/// The pad was at that row's price: it goes to the next one that is still to be paid, at last to the mount button.
void AdaptationPlanUI::GoOnFrom(size_t row) const {
	const std::span<Node* const> rows = list->Children();
	// Starts at the same row and wraps round: from row 2 of 4 it tries 2, 3, 0, 1. Finished rows
	// have no child "Azione"; the button that reopens the Dremel has another name and is passed
	// over.
	for (size_t i = 0; i < rows.size(); ++i)
		if (const Node* action = rows[(row + i) % rows.size()]->Child("Azione"))
			return PadUI::Select(action->Get<Button>());
	PadUI::Select(mount);
}

/// All equally high, unless one has so much to say that the others must make room for it.
void AdaptationPlanUI::PlaceSteps() {
	constexpr size_t LeastRows = 3;                             // one or two steps don't fill the dialog
	constexpr float Gap = 0.012f, TitleLine = 38, Margins = 14; // gap of the list's height, else canvas units
	const std::span<Node* const> rows = list->Children();
	const float room = list->Get<UiTransform>()->Size().y, equal = 1 / float(std::max(LeastRows, rows.size()));
	// With a list 600 units high and a detail text of 28, a row needs 0.012 + (38 + 28 + 14) / 600
	// = 0.145.
	std::vector<float> needs; // of the list's height
	for (const Node* row : rows)
		needs.push_back(Gap + (TitleLine + row->Child("Dettaglio")->Get<Text>()->PreferredHeight() + Margins) / room);
	const bool allFit = std::all_of(needs.begin(), needs.end(), [equal](float need) { return need <= equal; });
	// Needs of 0.3 and four times 0.15 make 0.9; the 0.1 left is shared out, so the rows get 0.32
	// and 0.17. When the needs exceed 1, the spare is negative and the rows shrink by the same
	// amount.
	const float spare = (1 - std::accumulate(needs.begin(), needs.end(), 0.f)) / float(rows.size());

	float top = 1;
	for (size_t i = 0; i < rows.size(); ++i) {
		const float height = allFit ? equal : needs[i] + spare;
		AllodolaUI::Place(*rows[i]->Get<UiTransform>(), {0, top - height + Gap, 1, top});
		top -= height;
		if (allFit) continue;
		// Where title and detail meet, as a fraction of the row: in a list of 600 units a row of
		// height 0.32 has 184.8 without its gap, the title takes 45 of them, and the result is
		// 0.756. Equal rows keep the split that AddStep gave them.
		const float below = 1 - (TitleLine + Margins / 2) / (height - Gap) / room; // the title
		UiTransform &title = *rows[i]->Child("Titolo")->Get<UiTransform>(),
					&detail = *rows[i]->Child("Dettaglio")->Get<UiTransform>();
		title.SetAnchors({title.AnchorMin().x, below}, title.AnchorMax());
		detail.SetAnchors({detail.AnchorMin().x, 0}, {detail.AnchorMax().x, below});
	}
}

void AdaptationPlanUI::AddStep(size_t index) {
	constexpr Area ButtonAt{0.66f, 0.14f, 0.99f, 0.86f};
	const AdaptationPlan::Step& step = plan.steps[index];
	// A finished Dremel step keeps a button that leads back to it; other finished steps have none.
	const bool reopens = step.done && step.act == Act::Dremel;
	const bool acts = !step.done && step.act != Act::Info && !step.button.empty();
	const std::string number = std::to_string(index + 1);
	const float right = reopens || acts ? 0.64f : 0.98f;
	Node& row = AllodolaUI::Panel(*list, "Passo" + number, {}, step.done ? DoneBg : OpenBg).node();
	Label(row, "Stato", step.done ? "✓" : number, 34, {0.01f, 0, 0.07f, 1}, TextAnchor::MiddleCentre, FontStyle::Bold)
		.SetColour(step.done ? AllodolaUI::Green : HubStyle::Gold);
	Label(row, "Titolo", step.title, 27, {0.08f, 0.52f, right, 0.97f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	Label(row, "Dettaglio", step.detail, 23, {0.08f, 0.03f, right, 0.52f}, TextAnchor::UpperLeft)
		.SetColour(AllodolaUI::DimText);
	if (!reopens && !acts) return;

	// Refresh and GoOnFrom look for the name "Azione", so it must stay the same in all three
	// places.
	Button& button =
		AllodolaUI::Button(row, reopens ? "Dremel" : "Azione", reopens ? "Apri il DREMEL" : step.button, ButtonAt, 26);
	if (acts) button.node().Get<Image>()->SetColour(ActionBg);
	// The step is copied, because Refresh replaces the plan even when the rows and their buttons
	// stay.
	button.clicked.Add([this, step] { Do(step); });
}

} // namespace Torvella::AllodolaSim
