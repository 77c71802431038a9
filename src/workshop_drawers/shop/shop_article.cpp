/*
 * Shows one shop part with its price, figures and the master's verdict, and lets the player buy it
 * or take it to the bench. A caller sets `selected` and calls ShowDetail, which settles the stroke
 * first, because the power line, verdict and buttons all depend on it. A click on a stroke runs
 * the same path again. Buy and Mount work on `selected` and `chosenStroke` as they stand at the
 * click and then raise `changed`; they do not redraw the page themselves.
 */
#include "workshop_drawers/shop/shop_article.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/part_function.h"
#include "engine/core/text.h"
#include "simulation/engine/prototype_rules.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/parts/part_preview.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/crank_strokes.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using CaptionFit::Fit;

static constexpr Colour BuyBg{0.55f, 0.3f, 0.06f}, AdaptBg{0.85f, 0.52f, 0.08f};

/// A loose one of the player's. `strokeMm`: 0 = of any stroke.
static ItemPtr Owned(const PartPtr& part, float strokeMm) {
	const SessionPtr session = WorkshopSession::Current();
	return session && part ? ShopCatalog::FreeItem(*session->save, part.get(), strokeMm) : nullptr;
}

// Builds the widgets once; ShowDetail fills them. Anchors are fractions of the page, with y
// rising: the model takes the left half, and the right column runs from the price at the top down
// to the two buttons.
ShopArticle& ShopArticle::Build(Node& parent, Area area) {
	using enum TextAnchor;
	using AllodolaUI::Label, AllodolaUI::Button;
	constexpr float Left = 0.51f, Right = 0.992f;
	Node& page = AllodolaUI::Rect(parent, "Articolo", area).node();
	ShopArticle& article = page.Add<ShopArticle>();
	article.backBtn = &Button(page, "Indietro", "◄  Elenco", {0.008f, 0.935f, 0.16f, 0.995f}, 24);
	article.detailLight = &AllodolaUI::Panel(page, "Semaforo", {Left, 0.945f, 0.53f, 0.985f}, AllodolaUI::Green);
	article.detailPrice = &Label(page, "Prezzo", "", 30, {0.54f, 0.925f, Right, 0.995f}, MiddleRight, FontStyle::Bold);
	article.detailName = &Label(page, "Nome", "", 29, {Left, 0.85f, Right, 0.925f}, MiddleLeft, FontStyle::Bold);
	Fit(article.detailName->node(), 23, 29);
	article.detailPower = &Label(page, "Potenza", "", 27, {Left, 0.79f, Right, 0.85f}, MiddleLeft, FontStyle::Bold);
	article.detailPower->SetColour(AllodolaUI::Accent);
	article.preview = &ShopPreview3D::Build(page, {0.008f, 0.02f, 0.495f, 0.925f});
	article.detailStatus = &Label(page, "Stato", "", 24, {Left, 0.56f, Right, 0.785f}, UpperLeft, FontStyle::Bold);
	article.detailSpecs = &Label(page, "Quote", "", 23, {Left, 0.255f, Right, 0.555f}, UpperLeft);
	article.strokeRow = &AllodolaUI::Rect(page, "CorsaAlbero", {0.505f, 0.175f, 1, 0.245f}).node();
	article.strokeRow->SetActive(false);
	article.buyBtn = &Button(page, "Compra", "ACQUISTA", {Left, 0.02f, 0.745f, 0.16f}, 28);
	article.buyBtn->node().Get<Image>()->SetColour(BuyBg);
	Fit(article.buyBtn->node(), 18, 28);
	article.mountBtn = &Button(page, "Monta", "Monta sul banco", {0.755f, 0.02f, Right, 0.16f}, 22);
	Fit(article.mountBtn->node(), 16, 22);
	article.buyBtn->clicked.Add([&article] { article.Buy(); });
	article.mountBtn->clicked.Add([&article] { article.Mount(); });
	return article;
}

void ShopArticle::Leave() { preview->Show(nullptr); }

void ShopArticle::FocusFirst() {
	// A crank's page starts on its strokes. Otherwise the focus goes to buy or else mount, if they
	// can be pressed, and to back as the last resort.
	Button* first = buyBtn->Interactable() ? buyBtn : mountBtn->Interactable() ? mountBtn : backBtn;
	if (!strokeBtns.empty()) {
		// The name is the one that BuildButtons gave, so the prefix must stay the same here and in
		// ChooseStroke.
		const Node* chosen = strokeRow->Child("Corsa_" + CrankStrokes::StrokeTxt(chosenStroke));
		first = chosen ? chosen->Get<Button>() : strokeBtns.front();
	}
	PadUI::Select(first);
}

void ShopArticle::ShowDetail() {
	const SessionPtr session = WorkshopSession::Current();
	preview->Show(session ? selected : nullptr);
	if (!session || !selected) {
		for (Text* text : {detailName, detailSpecs, detailStatus, detailPower}) text->SetText("");
		return;
	}
	ChooseStroke();
	const PartData& part = *selected;
	const bool branded = !part.brand.empty() && !part.name.starts_with(part.brand); // no brand stands there twice
	detailName->SetText(branded ? part.name + "  ·  " + part.brand : part.name);
	detailPower->SetText(chosenStroke > 0 ? CrankStrokes::StrokeSummary(chosenStroke) : ShopCatalog::PowerLabel(&part));
	detailPrice->SetText(part.price < 1 ? "Pezzo di serie / prezzo n.d."
										: ShopCatalog::PriceText(&part) +
											  (part.Sellable() ? "" : "  (non in vendita: dati da confermare)"));
	// The master judges a crank as it would be with the chosen stroke; a part without a choice is
	// judged as it is.
	ShowVerdict(chosenStroke > 0 ? part.WithStroke(chosenStroke) : selected);
	ShowButtons();
}

/// Keeps the stroke of the last crank when this one has it, too.
void ShopArticle::ChooseStroke() {
	const std::vector<float> options = PartData::StrokeOptions(selected.get());
	strokeRow->SetActive(!options.empty());
	// Clearing matters even when no new buttons come: FocusFirst takes a non-empty list as the
	// sign that the row is in use.
	strokeBtns.clear();
	if (options.empty()) {
		chosenStroke = 0;
		return;
	}
	// An exact match is enough, because DefaultStroke and the buttons give back values from such a
	// list. With 53 chosen before, a crank offering 51 and 53 stays at 53, and one offering only
	// 51 gets 51.
	if (std::find(options.begin(), options.end(), chosenStroke) == options.end())
		chosenStroke = CrankStrokes::DefaultStroke(options, strokeFilter);
	// ShowDetail comes back here and replaces the whole row, the pressed button included, so the
	// focus must be set again on the new one.
	strokeBtns = CrankStrokes::BuildButtons(*strokeRow, "Corsa_", options, chosenStroke, [this](float stroke) {
		chosenStroke = stroke;
		ShowDetail();
		FocusFirst();
	});
}

void ShopArticle::ShowVerdict(const PartPtr& judged) {
	const SessionPtr session = WorkshopSession::Current();
	const ShopVerdict verdict =
		MasterMechanicAdvisor::Evaluate(judged.get(), *session->save, session->vehicle.get(), session->state.get());
	std::vector<std::string> specs;
	if (chosenStroke > 0) specs.push_back(CrankStrokes::StrokeMaestro(chosenStroke));
	for (const std::string& line : verdict.specs) specs.push_back("• " + line);
	if (!judged->note.empty()) specs.push_back(judged->note);
	detailSpecs->SetText(Join(specs, "\n"));

	std::string status = (verdict.light == CompatLight::Green    ? "VERDE – "
						  : verdict.light == CompatLight::Yellow ? "GIALLO – "
																 : "ROSSO – ") +
						 verdict.Headline();
	constexpr size_t ReasonsShown = 3; // the headline is the first
	// With five reasons, the second and third become bullets and the last two are left out.
	for (size_t i = 1; i < std::min(verdict.reasons.size(), ReasonsShown); ++i) status += "\n• " + verdict.reasons[i];
	detailStatus->SetText(status);
	for (Graphic* coloured : {static_cast<Graphic*>(detailStatus), static_cast<Graphic*>(detailLight)})
		coloured->SetColour(AllodolaUI::LightColor(verdict.light));
	// Last, as the height is measured from the text just set, and the stroke row must already be
	// shown or hidden.
	PlaceTexts();
}

/// The figures follow the verdict, down to the buttons: a cylinder has a dozen lines of them.
void ShopArticle::PlaceTexts() {
	constexpr float Top = 0.785f, Gap = 0.015f, AboveButtons = 0.165f, AboveStrokes = 0.255f;
	// From the text's height to a fraction of the page's: 216 on a page 1080 high is 0.2. The
	// verdict then spans 0.585 to 0.785, and the figures start at 0.57 and end at 0.255 above a
	// row of strokes, or at 0.165 without one.
	const float verdict = detailStatus->PreferredHeight() / node().Get<UiTransform>()->Size().y;
	UiTransform &status = detailStatus->Transform(), &specs = detailSpecs->Transform();
	status.SetAnchors({status.AnchorMin().x, Top - verdict}, {status.AnchorMax().x, Top});
	specs.SetAnchors({specs.AnchorMin().x, strokeRow->ActiveSelf() ? AboveStrokes : AboveButtons},
					 {specs.AnchorMax().x, Top - verdict - Gap});
}

void ShopArticle::ShowButtons() {
	const SessionPtr session = WorkshopSession::Current();
	const PartData& part = *selected;
	// `other` is a loose one of another stroke, sought only when the chosen one is lacking. It
	// serves the caption alone and can't be mounted from here. With stroke 0 both searches are the
	// same, so it stays null.
	const ItemPtr owned = Owned(selected, chosenStroke), other = owned ? nullptr : Owned(selected, 0);
	const bool mounted = ShopCatalog::IsMounted(*session, part, chosenStroke), replacing = session->ReplacementActive();
	const bool tool = part.Category() == PartCategory::Tool;
	// A loose part doesn't stop a further purchase unless it is a tool; a mounted one does.
	const bool enough = mounted || (tool && owned); // nobody sells a second tool of a kind
	buyBtn->SetInteractable(part.Sellable() && session->save->money >= part.price && !enough);
	AllodolaUI::SetText(buyBtn, owned ? "ACQUISTA UN ALTRO" : "ACQUISTA");

	const bool neverMounted = tool || PartFunction(&part) == PartFunctions::SmallParts;
	// Stays true when nothing is owned or the part is never mounted, which keeps the button's
	// plain colour.
	bool ready = true;
	if (owned && !neverMounted) {
		const auto plan = AdaptationPlan::For(session.get(), ShopCatalog::PartOf(owned.get()), owned);
		ready = plan.Ready();
	}
	mountBtn->SetInteractable(owned && !mounted && !replacing && !neverMounted);
	mountBtn->node().Get<Image>()->SetColour(ready ? AllodolaUI::BtnCol : AdaptBg);
	std::string text = ready ? "Seleziona / monta sul banco" : "Adatta e monta";
	// The first reason that applies wins: a part that is never mounted says so even during a
	// replacement. Only a loose one that can go on now keeps the text from above.
	if (neverMounted)
		text = owned ? "In magazzino: si usa al banco" : tool ? "Attrezzo: compralo" : "Ricambio di minuteria";
	else if (mounted)
		text = "Montato";
	else if (replacing)
		text = "Sostituzione in corso";
	else if (!owned)
		text = other ? "Hai quello di corsa " + CrankStrokes::StrokeTxt(ShopCatalog::PartOf(other.get())->stroke)
					 : "Compra per montarlo";
	AllodolaUI::SetText(mountBtn, text);
}

void ShopArticle::Buy() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !selected) return;
	// The stroke is 0 for a part without a choice. A null item means that the purchase failed.
	const ItemPtr item = ShopCatalog::Buy(*session->save, selected.get(), chosenStroke);
	const bool stock = ShopCatalog::IsUsed(item.get(), selected.get());
	const std::string shelf = stock ? std::string(ShopCatalog::UsedName) : department;
	const std::string place = selected->Category() == PartCategory::Tool // those lie on no shelf
								  ? "in magazzino: si usa al banco"
								  : "nell'Inventario (reparto " + shelf + ")";
	if (!item)
		session->Message("Acquisto non riuscito (soldi o pezzo non in vendita)");
	else if (selected->id == PrototypeRules::ChassisId)
		session->Message("Telaio Allodolina Prototipo comprato: è nella COLLEZIONE PRIVATA, nudo e senza motore. "
						 "Portalo sul Ponte e monta prima il Carter BFA-X H2O, poi il motore Prototipo.");
	else
		session->Message("Comprato: " + selected->name +
						 (item->strokeMm > 0 ? " corsa " + CrankStrokes::StrokeTxt(item->strokeMm) + " mm" : "") +
						 " · è " + place);
	// Saved before the listeners hear of it; both steps also follow a failed purchase.
	WorkshopSaveSystem::SaveAll();
	changed();
}

void ShopArticle::Mount() {
	// Sought afresh at the click, with the same stroke that the caption was made for.
	const ItemPtr owned = Owned(selected, chosenStroke);
	if (!owned) return;
	AdaptationPlanUI::MountOrPlan(ShopCatalog::PartOf(owned.get()), owned);
	changed();
}

} // namespace Torvella::AllodolaSim
