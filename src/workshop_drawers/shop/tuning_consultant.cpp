/*
 * Turns a wished power into a tuning level, and the level's parts into a checklist that can be
 * bought and mounted in one go. The slider sets `recommended`; each change of slider or ticks
 * works out the whole list again from the session, so of a line only its tick is stored.
 * Confirming buys first, then parts what can go on from what must be adapted, and either opens the
 * engine or has a part prepared and confirms again. The sum spent travels through these calls as
 * an argument, so that the final notice can give the total.
 */
#include "workshop_drawers/shop/tuning_consultant.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/crank_strokes.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using CaptionFit::Fit;

static constexpr float LeastCv = 5, MostCv = 55, FirstCv = 9;
static constexpr Colour ConfirmBg{0.15f, 0.45f, 0.22f}, TooDear{1, 0.45f, 0.3f};
// Must stay the crank's place in ProjId, or the level's stroke would be applied to another part.
static constexpr size_t Crank = 1; // in the checklist

/// In the order of `ProjNames`.
static const std::string& ProjId(const ElaborationLevel& level, size_t k) {
	const std::string* const ids[] = {&level.cylinderPartId, &level.crankPartId,  &level.carbPartId,
									  &level.exhaustPartId,  &level.clutchPartId, &level.primaryPartId,
									  &level.gasketPartId};
	return *ids[k];
}

TuningConsultant& TuningConsultant::Build(Node& parent, Area area) {
	using AllodolaUI::Label, AllodolaUI::Button;
	constexpr float Left = 0.015f, Middle = 0.49f, Right = 0.992f;
	Node& page = AllodolaUI::Rect(parent, "ConsulenteElaborazioni", area).node();
	TuningConsultant& consultant = page.Add<TuningConsultant>();
	TuningConsultant& c = consultant;
	// The ticks have no initial value of their own, so they are set before anything can read them.
	c.projOn.fill(true);
	c.backBtn = &Button(page, "Indietro", "◄  Elenco", {0.008f, 0.935f, 0.16f, 0.995f}, 24);
	Label(page, "Titolo", "CONSULENTE ELABORAZIONI", 28, {0.17f, 0.935f, Middle, 0.995f}, TextAnchor::MiddleLeft,
		  FontStyle::Bold)
		.SetColour(AllodolaUI::Accent);
	c.cvTargetText =
		&Label(page, "CvTarget", "", 32, {Left, 0.86f, Middle, 0.925f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	c.cvSlider = &AllodolaUI::Slider(page, "CvSlider", {Left, 0.79f, Middle, 0.855f}, LeastCv, MostCv, FirstCv, true);
	c.recommendationText = &Label(page, "Consiglio", "", 27, {Left, 0.02f, Middle, 0.77f}, TextAnchor::UpperLeft);
	Fit(c.recommendationText->node(), 17, 27);

	for (size_t k = 0; k < c.projBtns.size(); ++k) {
		// Each has a row to itself: two that light up side by side would draw the pad away from the slider.
		const std::string number = std::to_string(k);
		// Row 0 has its top at 0.995 and row 6 at 0.473, with its foot at 0.395, just above the
		// total at 0.375.
		const float top = 0.995f - 0.087f * float(k);
		Node& row = AllodolaUI::Rect(page, "Riga_" + number, {0.51f, top - 0.078f, Right, top}).node();
		Engine::Button& line = Button(row, "Progetto_" + number, "", {}, 25);
		TextStyle style = line.node().GetBelow<Text>()->Style();
		style.anchor = TextAnchor::MiddleLeft;
		style.lineSpacing = 0.87f; // two lines fit
		line.node().GetBelow<Text>()->SetStyle(style);
		Fit(line.node(), 17, 25);
		line.clicked.Add([&c, k] {
			c.projOn[k] = !c.projOn[k];
			c.RefreshProject();
		});
		c.projBtns[k] = &line;
	}
	c.projTotalText = &Label(page, "ProgettoTotale", "", 24, {0.515f, 0.27f, 0.99f, 0.375f});
	c.projConfirmBtn = &Button(page, "ProgettoConferma", "Conferma progetto", {0.51f, 0.14f, Right, 0.26f}, 27);
	c.projConfirmBtn->node().Get<Image>()->SetColour(ConfirmBg);
	Fit(c.projConfirmBtn->node(), 18, 27);
	c.applyLevelBtn = &Button(page, "ProvaLivello", "Prova livello", {0.51f, 0.02f, Right, 0.125f}, 23);
	Fit(c.applyLevelBtn->node(), 16, 23);

	// `recommended` is null until UpdateRecommendation first runs, so the page gives no advice
	// before that call or a move of the slider.
	c.cvSlider->changed.Add([&c](float) { c.UpdateRecommendation(); });
	c.projConfirmBtn->clicked.Add([&c] { c.ConfirmProject(); });
	c.applyLevelBtn->clicked.Add([&c] { c.TryLevel(); });
	return consultant;
}

void TuningConsultant::FocusFirst() { PadUI::Select(cvSlider); }

void TuningConsultant::UpdateRecommendation() {
	const float wished = cvSlider->Value();
	recommended = MasterMechanicAdvisor::RecommendForCv(*AllodolaSimDatabase::Load(), wished);
	cvTargetText->SetText("CV desiderati: " + AllodolaUI::Num(wished, "0"));
	recommendationText->SetText(recommended ? MasterMechanicAdvisor::LevelSummary(*recommended) : "");
	AllodolaUI::SetText(applyLevelBtn, recommended ? "Prova il livello " + std::to_string(recommended->level) +
														 " (officina a regola d'arte)"
												   : "—");
	// A new level starts fully ticked, while moving the slider within the same level keeps what
	// the player has unticked.
	if (recommended && recommended->id != projLevel) {
		projLevel = recommended->id;
		projOn.fill(true);
	}
	RefreshProject();
}

void TuningConsultant::TryLevel() {
	const SessionPtr session = SessionAtRest();
	if (!session || !recommended) return;
	session->ApplyLevelPreset(*recommended);
	changed();
}

// The project

TuningConsultant::Choice TuningConsultant::ChoiceOf(size_t k) const {
	// Works out line `k` without buying anything. The checklist and BuyMissing both rely on it, so
	// what is shown as chosen is also what gets bought.
	Choice choice;
	choice.part = recommended ? DatabaseManager::GetPart(ProjId(*recommended, k)) : nullptr;
	if (!choice.part) return choice;
	const SessionPtr session = WorkshopSession::Current();
	const PartPtr builtIn = PartReplacement::BuiltIn(*session, PartFunction(choice.part.get()));
	choice.mounted = builtIn && builtIn->id == choice.part->id; // the shop sells that one, too: it may be worn out
	const float stroke = ProjStroke(*choice.part, k);
	std::vector<float> strokes{stroke}; // that do for the level's cylinder, the best one first
	// Other strokes that go with the level's count as well. Without a stroke the list holds just
	// 0, which finds a loose part of any stroke.
	for (float option : PartData::StrokeOptions(choice.part.get()))
		if (stroke > 0 && AdaptationPlan::StrokeCompatible(option, stroke)) strokes.push_back(option);
	// One match is enough to count as mounted. The first loose part found is kept, so the level's
	// own stroke goes before the substitutes.
	for (float each : strokes) {
		choice.mounted |= ShopCatalog::IsMounted(*session, *choice.part, each);
		if (!choice.owned) choice.owned = ShopCatalog::FreeItem(*session->save, choice.part.get(), each);
	}
	// A tick alone isn't enough: a mounted part, or one neither owned nor for sale, stays out of
	// the project though its tick is kept.
	choice.chosen = projOn[k] && !choice.mounted && (choice.owned || choice.part->Sellable());
	return choice;
}

/// A crank or cylinder that suits no mounted one goes on with its partner, also where that isn't ticked.
static void AddPartners(const WorkshopSession& session, std::vector<ItemPtr>& items) {
	// A copy, as `items` may grow in the loop. A partner is left out when a part of its function
	// is already chosen: with a cylinder ticked, the crank's plan adds no second one.
	const std::vector<ItemPtr> chosen = items;
	for (const ItemPtr& item : chosen) {
		const AdaptationPlan::Plan plan = AdaptationPlan::For(&session, ShopCatalog::PartOf(item.get()), item);
		const auto isPartners = [&](const ItemPtr& other) {
			return PartFunction(ShopCatalog::PartOf(other.get()).get()) == PartFunction(plan.partner.get());
		};
		if (plan.partnerItem && std::ranges::none_of(chosen, isPartners)) items.push_back(plan.partnerItem);
	}
}

/// Judged as if all that is chosen had been bought.
TuningConsultant::Choices TuningConsultant::Checklist() const {
	const SessionPtr session = WorkshopSession::Current();
	// A session of its own with a separate save: parts still to be bought are added to that one,
	// without a purchase. Vehicle and state are the real ones, so nothing here may change them.
	WorkshopSession trial;
	trial.db = session->db;
	trial.vehicle = session->vehicle;
	trial.state = session->state;
	trial.save = std::make_shared<SaveData>();
	trial.save->inventory = session->save->inventory;

	Choices choices;
	std::vector<ItemPtr> items;
	for (size_t k = 0; k < choices.size(); ++k) {
		choices[k] = ChoiceOf(k);
		if (!choices[k].chosen) continue;
		// The owned part may be null; its place is then taken by a trial item with the stroke that
		// would be ordered.
		items.push_back(choices[k].owned);
		if (items.back()) continue;
		items.back() = trial.save->AddItem(choices[k].part->id);
		items.back()->strokeMm = ProjStroke(*choices[k].part, k);
	}
	AddPartners(trial, items);
	// Judged together, since a part may fit only with another of the project. Marks go by part id,
	// so the line of an unticked partner is marked, too, when it names the same part.
	for (const ItemPtr& item : AdaptationPlan::Together(trial, items, 0).toAdapt)
		for (Choice& choice : choices) choice.toAdapt |= choice.part && choice.part->id == item->partId;
	return choices;
}

/// With which a crank is ordered, mm; 0 = there is no choice.
float TuningConsultant::ProjStroke(const PartData& part, size_t k) const {
	// Needs `recommended`. The result is 0 for the lines other than the crank's, for a level that
	// names no stroke, and for a crank that doesn't offer the level's stroke.
	const float stroke = recommended->crankStrokeMm;
	const bool choice = k == Crank && stroke > 0 && !PartData::StrokeOptions(&part).empty();
	return choice && CrankStrokes::OffersStroke(part, stroke) ? stroke : 0;
}

std::string TuningConsultant::ShowChoice(size_t k, const Choice& choice) {
	const PartData& part = *choice.part;
	const std::string status = choice.mounted    ? "già montato"
							   : choice.owned    ? "in inventario"
							   : part.Sellable() ? ShopCatalog::PriceText(&part)
												 : "non in vendita";
	// Goes by `chosen`, not by the tick, so a part that can't be had shows an empty box.
	const char* tick = choice.mounted ? "✓ " : choice.chosen ? "☑ " : "☐ ";
	return tick + std::string(ProjNames[k]) + ": " + part.name + "  —  " + status +
		   (choice.toAdapt ? " · da adattare" : "");
}

void TuningConsultant::RefreshProject() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	const Choices choices = Checklist();
	int picked = 0, toBuy = 0, cost = 0;
	for (size_t k = 0; k < projBtns.size(); ++k) {
		const Choice& choice = choices[k];
		projBtns[k]->node().SetActive(choice.part != nullptr);
		if (!choice.part) continue;
		AllodolaUI::SetText(projBtns[k], ShowChoice(k, choice));
		// The same test as for `chosen`, less the tick, so that an unticked line can be ticked
		// again.
		projBtns[k]->SetInteractable(!choice.mounted && (choice.owned || choice.part->Sellable()));
		if (!choice.chosen) continue;
		++picked;
		// Three chosen with one in the inventory read as 3 picked and 2 to buy, and only those two
		// add to the cost.
		if (choice.owned) continue;
		++toBuy;
		cost += choice.part->price;
	}

	const int money = session->save->money;
	const bool enough = money >= cost, replacing = session->ReplacementActive();
	projTotalText->SetText(picked < 1
							   ? "Niente da montare: i pezzi del livello sono già sulla Allodolina o deselezionati."
							   : std::to_string(picked) + " pezzi scelti · da comprare " + std::to_string(toBuy) +
									 " (" + std::to_string(cost) + " €) · in cassa " + std::to_string(money) + " €" +
									 (enough ? "" : "  — FONDI INSUFFICIENTI"));
	projTotalText->SetColour(enough ? AllodolaUI::DimText : TooDear);
	projConfirmBtn->SetInteractable(picked > 0 && enough && !replacing);
	AllodolaUI::SetText(projConfirmBtn, replacing ? "Sostituzione in corso: finiscila prima"
												  : "Conferma progetto: compra i mancanti e apri il motore UNA volta");
}

/// All that is chosen, now the player's own, with what must go on together with it.
std::vector<ItemPtr> TuningConsultant::BuyMissing(int& spent) {
	const SessionPtr session = WorkshopSession::Current();
	std::vector<ItemPtr> items;
	for (size_t k = 0; k < projBtns.size(); ++k) {
		const Choice choice = ChoiceOf(k);
		if (!choice.chosen) continue;
		ItemPtr item = choice.owned;
		if (!item) {
			item = ShopCatalog::Buy(*session->save, choice.part.get(), ProjStroke(*choice.part, k));
			if (!item) {
				session->Message("Acquisto non riuscito: " + choice.part->name);
				continue;
			}
			// Raised, not set: a second pass adds to what the project has cost so far.
			spent += choice.part->price;
		}
		items.push_back(item);
	}
	AddPartners(*session, items);
	return items;
}

// Can run more than once for a project: the button starts it with 0, and AdaptFirst returns here
// with the sum so far. Parts bought in the first pass are then found in the inventory and not paid
// again.
void TuningConsultant::ConfirmProject(int spent) {
	const SessionPtr session = SessionAtRest();
	if (!session || !recommended || session->ReplacementActive()) return;
	const std::vector<ItemPtr> items = BuyMissing(spent); // all, before any is judged: they may need each other
	const AdaptationPlan::Project project = AdaptationPlan::Together(*session, items, 0);
	// Saved before any dialog opens, because the parts are already paid.
	WorkshopSaveSystem::SaveAll();
	changed();
	if (project.items.empty())
		session->Message(project.toAdapt.empty()
							 ? "Nessun pezzo da montare."
							 : "Pezzi comprati. Prima del montaggio serve l'adattamento di: " + project.NamesToAdapt() +
								   " (apri la scheda del pezzo e premi ADATTA E MONTA).");

	// The first part whose own plan is not ready; one that is ready by itself is passed over.
	const auto waits = std::ranges::find_if(project.toAdapt, [&](const ItemPtr& item) {
		return !AdaptationPlan::For(session.get(), ShopCatalog::PartOf(item.get()), item).Ready();
	});
	if (waits == project.toAdapt.end()) {
		if (!project.items.empty()) OpenEngine(project, spent);
		return;
	}
	// With nothing else to mount there is no choice to offer, so the adaptation opens at once.
	if (project.items.empty()) return AdaptFirst(*waits, spent);
	// The answer comes later, when this page may be gone: the handle is tested before use, and
	// item, project and sum are held by value.
	const Handle self(this);
	CloudUI::Confirm(
		"PRIMA DI APRIRE IL MOTORE",
		ShopCatalog::PartOf(waits->get())->name +
			": così com'è resta fuori, perché va prima adattato. Se lo prepari adesso, a motore chiuso, il motore si "
			"apre una volta sola.",
		"Adatta prima",
		[self, item = *waits, spent] {
			if (self) self->AdaptFirst(item, spent);
		},
		"Apri il motore",
		[self, project, spent] {
			if (self) self->OpenEngine(project, spent);
		});
}

/// Once the part is ready, the whole project goes on with it.
void TuningConsultant::AdaptFirst(const ItemPtr& item, int spent) {
	// Runs the confirmation anew rather than keeping the old project, so the prepared part is
	// judged again with the rest.
	AdaptationPlanUI::Show(ShopCatalog::PartOf(item.get()), item, [self = Handle(this), spent] {
		if (self) self->ConfirmProject(spent);
	});
}

void TuningConsultant::OpenEngine(const AdaptationPlan::Project& project, int spent) {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	// Started before it is announced, because the notice gives the number of steps.
	const int steps = session->StartProject("progetto " + recommended->Label(), project.parts, project.ItemUids());
	EngineBenchDirect::TurnToMounting();
	Announce(project, std::max(steps, 0), spent);
	WorkshopSaveSystem::SaveAll();
	changed();
	// Without such a parent the player just stays on this tab.
	if (auto* screen = node().GetInParents<WorkshopUIManager>()) screen->ShowTab(WorkshopTab::Bench);
}

void TuningConsultant::Announce(const AdaptationPlan::Project& project, int steps, int spent) {
	// The clauses on money and on parts left to adapt appear only when they apply: if no pass
	// bought anything, the sum is left out.
	const std::string notice =
		"Progetto " + recommended->Label() + ": " + std::to_string(project.parts.size()) + " pezzi" +
		(spent > 0 ? ", spesi " + std::to_string(spent) + " €" : "") +
		". Il motore si apre una volta sola: " + std::to_string(steps) +
		" pezzi da smontare, poi rimonti tutto con la guida e chiudi al BANCO PROVA." +
		(project.toAdapt.empty() ? "" : " Restano da adattare a parte: " + project.NamesToAdapt() + ".");
	const RepairGuide::Route route{"progetto " + recommended->Label(),
								   {RepairGuide::Step::Btn("Tab_MOTORE", "MOTORE")}};
	WorkshopSession::Current()->Message(notice); // first: the newest notice is the one with the route
	MaestroAdviceCenter::Post(notice, "Progetto Elaborazione", &route);
}

} // namespace Torvella::AllodolaSim
