/*
 * Lets the player try paint on the scooter, pay for it, and prepare welded spots beforehand.
 * Clicks on colours, finish and number go through Change, which edits a draft copied from the
 * session's paint and shows it on the scooter and in the booth. Paint charges for the draft and
 * makes it the session's paint; Cancel and closing the pane drop it. After welding, sanding and
 * then primer must come first. The rim colour skips the draft and is saved at once. OnFrame
 * rewrites texts and button states from this shared state.
 */
#include "workshop_drawers/departments/paint_department.h"

#include "engine/core/json.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "simulation/riding/tyres.h"
#include "visuals/scooter/paint_booth.h"
#include "visuals/tuning/wheels.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/stations.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace PaintBoothSystem;

static constexpr Colour PaintBg{0.55f, 0.25f, 0.05f};
// At 0.6 per channel the sum is 1.8 and the caption turns black; at 0.5 it is 1.5 and the caption
// is white.
static constexpr float DarkCaptionFrom = 1.6f; // red + green + blue of what it stands on
static constexpr int MostNumber = 99;
static constexpr const char* SpendReason = "acquisto officina";

/// The scooter on the lift; null = there is none.
static Node* AllodolaRoot() {
	const auto* workshop = Scenes::First<WorkshopSceneBootstrap>();
	return workshop ? workshop->AllodolaRoot() : nullptr;
}

/// What follows a name in a table; the first after the last one and after an unknown one.
template <class Table>
static const auto& Next(const Table& table, const auto& isCurrent) {
	// The end is tested before stepping on, since moving past it is undefined. In a table A, B, C,
	// the name A gives B, while C and an unknown name give A. The table must not be empty.
	const auto current = std::ranges::find_if(table, isCurrent);
	return current == table.end() || current + 1 == table.end() ? table.front() : *(current + 1);
}

// Building

PaintDepartment& PaintDepartment::Build(Node& pane) {
	PaintDepartment& booth = pane.Add<PaintDepartment>();
	booth.BuildSwatches();
	booth.BuildControls();
	AllodolaUI::Label(pane, "NumeroTitolo", "Numero", 19, {0.51f, 0.55f, 0.68f, 0.623f});
	booth.paintText = &AllodolaUI::Label(pane, "Stato", "", 17, {0.03f, 0.085f, 0.97f, 0.324f}, TextAnchor::UpperLeft);
	booth.seatText = &AllodolaUI::Label(pane, "Sella", "", 18, {0.03f, 0.008f, 0.97f, 0.08f});
	return booth;
}

void PaintDepartment::BuildSwatches() {
	for (int k = 0; k < int(Colors.size()); ++k) {
		const Colour colour = Colors[size_t(k)].colour;
		// Two columns filled row by row: k = 5 lands in the right column (x = 0.505) of the third
		// row (top = 0.846). The division is on whole numbers, so both swatches of a row share a
		// height.
		const float x = 0.015f + 0.49f * float(k % 2), top = 0.99f - 0.072f * float(k / 2);
		Button& swatch = AllodolaUI::Button(node(), "Tinta_" + std::to_string(k), Colors[size_t(k)].name,
											{x, top - 0.066f, x + 0.48f, top});
		swatch.node().Get<Image>()->SetColour(colour);
		const bool pale = colour.r + colour.g + colour.b > DarkCaptionFrom;
		swatch.node().GetBelow<Text>()->SetColour(pale ? Colour{0, 0, 0} : Colour{1, 1, 1});
		swatch.clicked.Add([this, k] { PickColor(k); });
	}
}

void PaintDepartment::BuildControls() {
	using It = PaintDepartment;
	// One row makes one button: its place, what a click calls and the member that keeps it. Rows
	// with an empty caption get their text from OnFrame.
	struct Control {
		const char *name, *caption;
		int euros; // behind the caption; 0 = none
		Area at;
		void (It::*action)();
		Button* It::*button;
	};
	// clang-format off
	static constexpr Control Controls[] = {
		{"Finitura",      "",          0,          {0.015f, 0.629f, 0.495f, 0.702f}, &It::NextFinish,      &It::finishBtn},
		{"Bicolore",      "",          0,          {0.505f, 0.629f, 0.985f, 0.702f}, &It::ToggleBicolor,   &It::bicolorBtn},
		{"SecondoColore", "",          0,          {0.015f, 0.55f,  0.495f, 0.623f}, &It::NextSecondColor, &It::secondBtn},
		{"NumeroMeno",    "−",         0,          {0.69f,  0.55f,  0.83f,  0.623f}, &It::LowerNumber,     &It::numMinus},
		{"NumeroPiu",     "+",         0,          {0.845f, 0.55f,  0.985f, 0.623f}, &It::RaiseNumber,     &It::numPlus},
		{"Carteggia",     "Carteggia", SandCost,   {0.015f, 0.486f, 0.495f, 0.544f}, &It::Sand,            &It::sandBtn},
		{"Fondo",         "Fondo",     PrimerCost, {0.505f, 0.486f, 0.985f, 0.544f}, &It::Primer,          &It::primerBtn},
		{"Vernicia",      "VERNICIA",  PaintCost,  {0.015f, 0.411f, 0.655f, 0.48f},  &It::Paint,           &It::paintBtn},
		{"Annulla",       "Annulla",   0,          {0.665f, 0.411f, 0.985f, 0.48f},  &It::Cancel,          &It::cancelPaintBtn},
		{"ColoreCerchi",  "",          0,          {0.015f, 0.332f, 0.985f, 0.405f}, &It::NextRimColor,    &It::rimColorBtn},
	};
	// clang-format on
	for (const Control& control : Controls) {
		const std::string price = control.euros > 0 ? " (" + std::to_string(control.euros) + " €)" : "";
		Button& button = AllodolaUI::Button(node(), control.name, control.caption + price, control.at);
		// The row is captured by reference, which still holds after this function returns because
		// the table is static.
		button.clicked.Add([this, &control] { (this->*control.action)(); });
		this->*control.button = &button;
	}
	paintBtn->node().Get<Image>()->SetColour(PaintBg);
}

// The preview

/// The booth's camera sees the cowl that stands there, not the scooter: it wears the same paint.
static void ShowInBooth(const PaintState& paint) {
	const bool painted = paint.colorName != "Originale";
	const Node* booth = Node::FindActive("STATION_cabina_verniciatura");
	for (const std::string_view name : Stations::TrialCoats) {
		Node* coat = booth ? booth->Child(name) : nullptr;
		if (!coat) continue;
		// Hidden while the paint is "Originale", so dropping a preview also clears the booth.
		coat->SetActive(painted);
		// The second coat takes the second colour for a two-colour paint; otherwise the coats wear
		// the main one.
		const bool second = paint.bicolor && name == Stations::TrialCoats[1];
		for (MeshRenderer* panel : coat->AllBelow<MeshRenderer>())
			PaintPanel(*panel, second ? paint.second : paint.main, paint.finish);
	}
}

/// By the preview one decides on the price of a painting: the scooter is drawn with all its triangles.
static void DrawFinely(bool finely) {
	if (Camera* camera = Camera::Main()) camera->detailLevels = !finely;
}

// Undoes what opening the pane and previewing changed: the detail levels come back, and
// RestorePaint drops an unpaid draft so that the scooter wears its saved paint again.
void PaintDepartment::OnDisable() {
	DrawFinely(false);
	RestorePaint();
}

void PaintDepartment::OnEnable() {
	DrawFinely(true);
	if (const SessionPtr session = WorkshopSession::Current()) ShowInBooth(*session->state->paint);
}

/// Changes the preview, which begins as the scooter's own paint, and shows it.
void PaintDepartment::Change(const std::function<void(PaintState&)>& edit) {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	// Copied at the first edit, so the session's own paint stays untouched until Paint; later
	// edits build on the same draft.
	if (!draft) draft = Clone(*session->state->paint);
	edit(*draft);
	Apply(AllodolaRoot(), draft.get());
	ShowInBooth(*draft);
}

void PaintDepartment::RestorePaint() {
	const SessionPtr session = WorkshopSession::Current();
	if (!draft || !session) return;
	draft = nullptr;
	Apply(AllodolaRoot(), session->state->paint.get());
	ShowInBooth(*session->state->paint);
}

void PaintDepartment::Cancel() {
	RestorePaint();
	if (const SessionPtr session = WorkshopSession::Current())
		session->Message("Anteprima annullata: torna la vernice di prima");
}

void PaintDepartment::PickColor(int swatch) {
	Change([&](PaintState& paint) {
		// The name must go along with the colour, because the messages and the tests for
		// "Originale" read the name.
		paint.colorName = Colors[size_t(swatch)].name;
		paint.main = Colors[size_t(swatch)].colour;
	});
}

void PaintDepartment::NextFinish() {
	Change([](PaintState& paint) {
		paint.finish = Next(Finishes, [&](std::string_view finish) { return finish == paint.finish; });
	});
}

void PaintDepartment::ToggleBicolor() {
	Change([](PaintState& paint) { paint.bicolor = !paint.bicolor; });
}

void PaintDepartment::NextSecondColor() {
	// Wraps to the first colour after the last. The component keeps the index, and the button's
	// caption is read from it.
	secondIdx = (secondIdx + 1) % int(Colors.size());
	Change([this](PaintState& paint) { paint.second = Colors[size_t(secondIdx)].colour; });
}

void PaintDepartment::ChangeNumber(int step) {
	// Stops at the ends instead of wrapping: 99 + 1 stays 99 and 0 - 1 stays 0, where 0 means no
	// number.
	Change([=](PaintState& paint) { paint.raceNumber = std::clamp(paint.raceNumber + step, 0, MostNumber); });
}

// Work

void PaintDepartment::Sand() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	ChassisState& frame = *session->state->chassis;
	if (!frame.needsPaint) return session->Message("La vernice è sana: nessuna carteggiatura necessaria");
	if (frame.sanded) return;
	if (!session->save->TrySpend(SandCost, SpendReason)) return session->Message("Fondi insufficienti");
	frame.sanded = true;
	session->Save();
	session->Message("Saldature carteggiate a metallo vivo");
	session->Sfx(SoundCues::Ratchet);
}

void PaintDepartment::Primer() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	ChassisState& frame = *session->state->chassis;
	if (!frame.needsPaint || frame.primed) return;
	if (!frame.sanded) return session->Message("Prima carteggia le saldature");
	if (!session->save->TrySpend(PrimerCost, SpendReason)) return session->Message("Fondi insufficienti");
	frame.primed = true;
	session->Save();
	session->Message("Fondo antiruggine dato sulle zone saldate");
	session->Sfx(SoundCues::Click);
}

void PaintDepartment::Paint() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	ChassisState& frame = *session->state->chassis;
	// Compared by content: a draft clicked back to the saved look is no new paint, and is refused
	// unless welded spots need covering.
	const bool another = draft && WriteJson(*draft) != WriteJson(*session->state->paint);
	if (!another && !frame.needsPaint) return session->Message("Scegli una tinta"); // it wears that paint already
	// A frame with welded spots may be repainted in the paint it already has; the copy then serves
	// as the draft.
	if (!draft) draft = Clone(*session->state->paint);
	if (frame.needsPaint && !(frame.sanded && frame.primed))
		return session->Message("Dopo le saldature: carteggia e dai il fondo antiruggine prima di verniciare");
	if (draft->colorName == "Originale") return session->Message("Scegli una tinta");
	// Money comes last, so that the refusals above cost nothing, and after a refusal the draft is
	// still there for another try.
	if (!session->save->TrySpend(PaintCost, SpendReason))
		return session->Message("Servono " + std::to_string(PaintCost) + " € per la verniciatura");

	// Hands the draft over and empties it in one step, so that closing the pane later finds
	// nothing to restore and the new paint stays.
	const PaintState& paint = *(session->state->paint = std::exchange(draft, nullptr));
	// Sanding and primer are cleared as well, so they are due again the next time a weld needs
	// paint.
	frame.needsPaint = frame.sanded = frame.primed = false;
	session->Save();
	session->Changed();
	session->Message("Verniciatura " + paint.colorName + " " + Lower(paint.finish) +
					 (paint.bicolor ? " bicolore" : "") +
					 (paint.raceNumber > 0 ? " · numero " + std::to_string(paint.raceNumber) : ""));
}

// Free and without a preview: the colour goes straight into the session's paint. Rims that are not
// alloy are refused.
void PaintDepartment::NextRimColor() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	const PartPtr rim = WheelSystem::InstalledRim(*session->save, session->vehicle.get());
	if (!WheelSystem::IsAlloy(rim.get()))
		return session->Message(
			"Monta prima dei cerchi in lega (Negozio → Ruote & Gomme): quelli in lamiera restano di "
			"serie");
	std::string& colour = session->state->paint->rimColor;
	// An empty name stands for the rim's own finish. Next does not find it, as long as no row has
	// an empty name, and gives the first colour. With colours A, B, C the clicks run empty, A, B,
	// C, empty.
	colour = colour == WheelSystem::RimColors.back().name // after the last one the rim's own finish
				 ? ""
				 : Next(WheelSystem::RimColors, [&](const auto& paint) { return paint.name == colour; }).name;
	// Paint replaces the session's paint with the whole draft; without this line it would bring
	// back the rim colour from before.
	if (draft) draft->rimColor = colour;
	WheelSystem::Apply(AllodolaRoot(), TireSystem::Installed(*session->save, session->vehicle.get()).get(), rim.get(),
					   colour);
	session->Save();
}

// Every frame

std::string PaintDepartment::Status() const {
	const AllodolaVehicleState& state = *WorkshopSession::Current()->state;
	const PaintState& paint = draft ? *draft : *state.paint;
	std::string text = "Tinta: " + paint.colorName + " · " + paint.finish + (paint.bicolor ? " · bicolore" : "") +
					   " · numero di gara: " + (paint.raceNumber > 0 ? std::to_string(paint.raceNumber) : "nessuno");
	if (draft)
		text += "\n<color=#FFD24A>ANTEPRIMA DAL VIVO sulla Allodolina: conferma con VERNICIA (" +
				std::to_string(PaintCost) + " €) o annulla</color>";
	const ChassisState& frame = *state.chassis;
	// Names the step that is due next, in the order that Paint insists on.
	if (frame.needsPaint)
		text += std::string("\n<color=#FFD24A>Zone saldate: ") +
				(!frame.sanded   ? "carteggia"
				 : !frame.primed ? "dai il fondo antiruggine"
								 : "pronte per la vernice") +
				"</color>";
	return text + "\nTinte storiche: tonalità a schermo indicative, non codici colore ufficiali.";
}

static std::string SeatLine(const WorkshopSession& session) {
	const PartPtr seat = SeatSystem::Installed(*session.save, session.vehicle.get());
	const float heavier = SeatSystem::MassDelta(*session.save, session.vehicle.get()); // kg
	std::string text = "Sella: " + (seat ? seat->name : "sella lunga biposto originale");
	// Differences up to 0.05 kg are left out, as they hardly show with one decimal. The sign is
	// written by hand before the absolute value: -1.24 gives "(-1.2 kg)".
	if (std::abs(heavier) > 0.05f)
		text += std::string(heavier > 0 ? " (+" : " (-") + AllodolaUI::Num(std::abs(heavier), "0.0") + " kg)";
	return text + "  ·  cambiala in Negozio → Selle";
}

void PaintDepartment::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	const PaintState &saved = *session->state->paint, &paint = draft ? *draft : saved;
	const ChassisState& frame = *session->state->chassis;
	AllodolaUI::SetText(finishBtn, "Finitura: " + paint.finish);
	AllodolaUI::SetText(bicolorBtn, std::string("Bicolore racing: ") + (paint.bicolor ? "sì" : "no"));
	// Taken from the saved paint, as the rim colour has no preview.
	AllodolaUI::SetText(rimColorBtn, "Colore cerchi in lega: " +
										 (saved.rimColor.empty() ? "quello del cerchio" : saved.rimColor) + "  ▸");
	AllodolaUI::SetText(secondBtn, "Secondo colore: " + std::string(Colors[size_t(secondIdx)].name));
	secondBtn->SetInteractable(paint.bicolor);
	// The two buttons open in turn: sanding while the welds are raw, primer once they are sanded,
	// and neither when nothing needs paint.
	sandBtn->SetInteractable(frame.needsPaint && !frame.sanded);
	primerBtn->SetInteractable(frame.needsPaint && frame.sanded && !frame.primed);
	// The button for painting is not switched here; Paint answers a click that comes too early
	// with the reason.
	cancelPaintBtn->SetInteractable(HasDraft());
	paintText->SetText(Status());
	seatText->SetText(SeatLine(*session));
}

} // namespace Torvella::AllodolaSim
