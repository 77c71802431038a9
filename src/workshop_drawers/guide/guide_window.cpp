/*
 * Fills the guide's window afresh every frame from the current session, so a button has no need to
 * redraw anything. A click changes the session, the guide, the advisor or the offered component,
 * and the next frame shows the result. During a replacement the texts come from OnReplacement,
 * otherwise from OnStep; both pack them into an Advice that OnFrame spreads over the labels.
 * BuildTexts and BuildButtons must have run before the first frame, because the label and button
 * pointers are used unchecked. Without a session the window keeps its last texts.
 */
#include "workshop_drawers/guide/guide_window.h"

#include "advisor/repair_routes.h"
#include "engine/core/clock.h"
#include "engine/core/text.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/input/layer.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/guide/assembly_guide.h"
#include "workshop_drawers/guide/diagnosis_viewer.h"
#include "workshop_drawers/guide/guide_tools.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;
using AllodolaUI::Num;

static constexpr Colour ReplaceBg{0.45f, 0.30f, 0.08f}, RepairBg{0.55f, 0.15f, 0.10f};
static constexpr Colour PhaseDone{0.15f, 0.45f, 0.22f}, ReportDark{0.6f, 0.1f, 0.05f};
static constexpr Vec2 Hides{900, 0};         // canvas units
static constexpr size_t PartsInSentence = 5; // of those that still must come off

// The button's node must carry an Image, since the pointer is used unchecked.
static void Colours(const Button& button, Colour colour) { button.node().Get<Image>()->SetColour(colour); }

// Building

SlideDrawer& GuideWindow::Build(MasterMechanicHUD& guide) {
	constexpr Area At{0.72f, 0.055f, 0.995f, 0.93f};
	Node& panel = AllodolaUI::Card(guide.node(), "DettaglioMaestro", At, AllodolaUI::PanelBg).node();
	panel.Add<Layer>().takes = Layer::Pad;
	GuideWindow& window = panel.Add<GuideWindow>();
	window.guide = &guide;
	window.reports = &DiagnosisViewer::Build(guide.node());
	window.BuildTexts();
	window.BuildButtons();
	// Comes after both builders, when the panel already holds its labels and buttons.
	CaptionFit::Tighten(panel);
	SlideDrawer& slide = SlideDrawer::Add(panel, Hides, true);
	slide.Set(false, true);
	return slide;
}

void GuideWindow::BuildTexts() {
	using enum TextAnchor;
	Label(node(), "Titolo", "MAESTRO MECCANICO", 28, {0.04f, 0.935f, 0.70f, 0.995f}, MiddleLeft, FontStyle::Bold)
		.SetColour(AllodolaUI::Accent);
	stateText = &Label(node(), "Stato", "", 18, {0.04f, 0.9f, 0.7f, 0.934f});
	stepTitle = &Label(node(), "Passo", "", 22, {0.04f, 0.744f, 0.97f, 0.832f}, MiddleLeft, FontStyle::Bold);
	advice = &Label(node(), "Consiglio", "", 20, {0.04f, 0.476f, 0.97f, 0.742f}, UpperLeft);
	squish = &Label(node(), "Squish", "", 18, {0.47f, 0.252f, 0.98f, 0.338f});
	blockLine = &Label(node(), "Blocco", "", 18, {0.04f, 0.095f, 0.97f, 0.181f});
	blockLine->SetColour(AllodolaUI::Red);
	stepLine = &Label(node(), "Pezzo", "", 18, {0.04f, 0.008f, 0.97f, 0.093f});
}

void GuideWindow::BuildButtons() {
	using It = GuideWindow;
	// A row of the table below. The two member pointers tie a button to the method it calls and to
	// the field that remembers it, so a new button needs one row and no further code.
	struct Control {
		const char *name, *caption;
		Area at;
		void (It::*action)();
		Button* It::*button; // null = it never changes
	};
	// clang-format off
	static constexpr Control Controls[] = {
		{"Chiudi",            "Chiudi",                  {0.72f,  0.94f,  0.97f,  0.99f},  &It::Close,           nullptr},
		{"SostituisciScelta", "",                        {0.03f,  0.408f, 0.66f,  0.47f},  &It::OfferNext,       &It::replaceChoice},
		{"SostituisciAvvia",  "Sostituisci",             {0.68f,  0.408f, 0.97f,  0.47f},  &It::StartOrCancel,   &It::replaceStart},
		{"Lavorazione",       "Lavorazione / Rettifica", {0.03f,  0.342f, 0.49f,  0.404f}, &It::Machine,         nullptr},
		{"Ripara",            "",                        {0.51f,  0.342f, 0.97f,  0.404f}, &It::Repair,          &It::repair},
		{"GuarnizioneGiu",    "Guarn. −",                {0.03f,  0.264f, 0.235f, 0.326f}, &It::ThinnerGasket,   nullptr},
		{"GuarnizioneSu",     "Guarn. +",                {0.245f, 0.264f, 0.45f,  0.326f}, &It::ThickerGasket,   nullptr},
		{"AttivaGuida",       "Disattiva guida",         {0.03f,  0.186f, 0.49f,  0.248f}, &It::SwitchGuide,     &It::guideSwitch},
		{"ReportDiagnosi",    "Report Diagnosi",         {0.51f,  0.186f, 0.97f,  0.248f}, &It::OpenReports,     &It::reportsBtn},
	};
	// clang-format on
	for (const Control& control : Controls) {
		Button& button = AllodolaUI::Button(node(), control.name, control.caption, control.at);
		// The closure keeps a reference into Controls, which works because the table is static.
		// With a plain local table it would dangle as soon as BuildButtons returns.
		button.clicked.Add([this, &control] { (this->*control.action)(); });
		if (control.button) this->*control.button = &button;
	}
	// These two fields are set by the loop above, so the colouring has to follow it.
	Colours(*replaceStart, ReplaceBg);
	Colours(*repair, RepairBg);

	constexpr const char* Phases[] = {"F1 Scocca", "F2 Sterzo", "F3 Motore", "F4 Telaio"};
	for (int i = 0; i < 4; ++i) {
		// Each button is 0.22 wide and the step is 0.2375, which leaves a gap of 0.0175. The
		// fourth runs from 0.7425 to 0.9625.
		const float x = 0.2375f * float(i);
		phases[i] = &AllodolaUI::Button(node(), "Fase" + std::to_string(i + 1), Phases[i],
										{0.03f + x, 0.836f, 0.25f + x, 0.898f});
		// Phases count from 1 and the array from 0. The index is captured by value, as the loop
		// variable is gone when the click comes.
		phases[i]->clicked.Add([this, i] { guide->SetPhase(i + 1); });
	}
}

// What the buttons do

void GuideWindow::Close() { guide->SetDetail(false); }
void GuideWindow::ThinnerGasket() { GuideTools::Gasket(-1); }
void GuideWindow::ThickerGasket() { GuideTools::Gasket(+1); }
void GuideWindow::OpenReports() { reports->OpenReports(); }

// The setting belongs to the advisor, not to this window. OnFrame reads it back for the state
// line, the button's caption and the hints.
void GuideWindow::SwitchGuide() {
	MasterMechanicAdvisor::SetEnabled(!MasterMechanicAdvisor::Enabled());
	guide->SetPhase(guide->activePhase); // the step begins anew
}

void GuideWindow::OfferNext() {
	const SessionPtr session = WorkshopSession::Current();
	// Goes round: after index 5 comes 0. While a replacement runs the choice stays put.
	if (session && !session->ReplacementActive()) replaceIdx = (replaceIdx + 1) % GuideTools::ReplaceCount;
}

// One button with two meanings, decided by whether a replacement is running; ShowTools changes its
// caption by the same test. Cancelling drops the plan but mounts nothing again, hence the message
// to the player.
void GuideWindow::StartOrCancel() {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	// The cast drops the number of nodes that StartReplace returns; the window takes its counts
	// from the session.
	if (!session->ReplacementActive()) return void(GuideTools::StartReplace(replaceIdx));
	session->CancelReplacement();
	session->Message("Sostituzione annullata: rimonta i pezzi tolti con la guida");
}

/// One thing at a time. It goes on when the window closes.
void GuideWindow::Machine() {
	// The guide runs the routine, not this window, so closing the window doesn't end it. A click
	// while it is still running is dropped, not queued.
	if (machining.Done()) machining = guide->Run(GuideTools::Machining());
}

void GuideWindow::Repair() {
	EngineBenchDirect::TurnToMounting(); // first: the newest message says what to do
	if (const SessionPtr session = WorkshopSession::Current()) session->RepairThermalGroup();
}

// What he says

namespace {

// The functions below fill this by position, so the order of the fields matters. An empty text
// clears its label.
struct Advice {
	std::string title, body, stepLine;
	std::string block; // why it can't be mounted now
};

// A null node means that the phase has nothing left to mount: phase 2 then gives "Fase 2
// completata". With the guide off, the title and the next part stay, but the advice on how to
// mount it is withheld.
Advice OnStep(const WorkshopSession& session, int phase, const PartNode* node, bool guided) {
	const std::string repair = session.state->needsRepair ? "Motore da riparare: " + session.state->repairReason : "";
	if (!node) {
		const std::string name = "Fase " + std::to_string(phase);
		return {name + " completata", guided ? "Passa a un'altra fase o vai al banco prova." : "", name + " completa",
				repair};
	}
	// CanInstall writes its reason here. A refusal takes the red line before the repair reason,
	// because it concerns the very part that is next; the repair reason shows when nothing is
	// refused.
	std::string refusal;
	const bool blocked = !session.CanInstall(*node, refusal);
	return {"Fase " + node->step + " – " + node->displayName,
			guided ? MasterMechanicAdvisor::StepAdvice(node, session.garage.get())
				   : "Guida disattivata: coppie e versi li devi sapere tu.",
			"Prossimo pezzo: " + node->displayName + " (" + node->step + ")", blocked ? refusal : repair};
}

/// What must still come off after this part.
std::string Remaining(const WorkshopSession& session, const PartNode& next) {
	// Walks the whole plan and leaves out the next part itself, the ids that the blueprint doesn't
	// know and the nodes that are already off.
	std::vector<std::string> names;
	for (const std::string& id : session.state->assembly->replacePlan) {
		const NodePtr node = session.blueprint->Find(id);
		if (node && id != next.id && session.state->assembly->IsInstalled(id)) names.push_back(node->displayName);
	}
	if (names.empty()) return "nessuno: è l'ultimo.";
	// Seven names become the first five and "…", while exactly five are shown in full.
	if (names.size() > PartsInSentence) {
		names.resize(PartsInSentence);
		names.push_back("…");
	}
	return Join(names, ", ");
}

// The step counts from 1: with 6 nodes in all and 6 left it reads 1/6, with 2 left 5/6. If no node
// can be taken off now, the title stays and the bottom line says so.
Advice OnReplacement(const WorkshopSession& session, bool guided) {
	const int total = session.ReplacementTotal();
	const std::string step = std::to_string(total - session.ReplacementLeft() + 1) + "/" + std::to_string(total);
	const std::string title = "Sostituzione " + session.ReplacementLabel() + " – smontaggio " + step;
	const NodePtr next = session.NextReplacementRemoval();
	if (!next) return {title, "", "Nessun pezzo libero nel piano", ""};
	// With the guide off, finding what blocks the part is left to the player, though the bottom
	// line still names the next one.
	std::string body = "Guida disattivata: trova tu cosa blocca il pezzo.";
	if (guided)
		body = "Togli: " + next->displayName + (next->HasTorque() ? " (serrato a " + next->TorqueText() + ")" : "") +
			   "\nSi smontano solo i pezzi che bloccano fisicamente quello da cambiare. Restano: " +
			   Remaining(session, *next);
	return {title, body, "Da smontare: " + next->displayName + " (" + step + ")", ""};
}

// A measured value of 0 or less means that the squish hasn't been measured yet. Without a gasket
// and a measurement the line reads "Guarnizione base 0,4 mm · squish da misurare"; the target
// range is added with the guide on.
std::string SquishLine(const WorkshopSession& session, bool guided) {
	const PartPtr gasket = session.build->gasket;
	const float measured = session.state->faults->measuredSquishMm;
	std::string line = "Guarnizione base " + (gasket ? Num(gasket->thicknessMm, "0.0") : "0,4") + " mm · squish " +
					   (measured > 0 ? Num(measured, "0.00") + " mm" : "da misurare");
	if (guided) line += " (target " + Num(session.diag->sqMin, "0.0") + "–" + Num(session.diag->sqMax, "0.0") + ")";
	return line;
}

} // namespace

// Every frame

void GuideWindow::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	const bool guided = MasterMechanicAdvisor::Enabled();
	// A running replacement goes before the assembly step. The raw node pointer is used within
	// this expression alone, as Advice holds its own strings.
	const Advice now = session->ReplacementActive()
						   ? OnReplacement(*session, guided)
						   : OnStep(*session, guide->activePhase, guide->CurrentNode().get(), guided);
	stateText->SetText(guided ? "Guida: ATTIVA" : "Guida: DISATTIVATA");
	AllodolaUI::SetText(guideSwitch, guided ? "Disattiva guida" : "Attiva guida");
	stepTitle->SetText(now.title);
	advice->SetText(now.body);
	stepLine->SetText(now.stepLine);
	blockLine->SetText(now.block);
	squish->SetText(SquishLine(*session, guided));
	ShowPhases(*session);
	ShowTools(*session);
}

// The active phase keeps the accent colour even when it is complete; green marks the other
// complete ones.
void GuideWindow::ShowPhases(const WorkshopSession& session) {
	for (int phase = 1; phase <= 4; ++phase) {
		const bool done = AssemblyRules::PhaseComplete(*session.blueprint, *session.state->assembly, phase);
		Colours(*phases[phase - 1], phase == guide->activePhase ? AllodolaUI::Accent
									: done                      ? PhaseDone
																: AllodolaUI::BtnCol);
	}
}

void GuideWindow::ShowTools(const WorkshopSession& session) {
	const bool replacing = session.ReplacementActive();
	AllodolaUI::SetText(replaceChoice,
						replacing ? "In corso: " + session.ReplacementLabel()
								  : std::string("Sostituisci: ") + GuideTools::ReplaceNames[replaceIdx] + "  ›");
	AllodolaUI::SetText(replaceStart, replacing ? "Annulla" : "Sostituisci");
	const EngineFailure failure = session.vehicle->Failure();
	// Without a failure the repair button is hidden altogether, not just greyed.
	repair->node().SetActive(failure != EngineFailure::None);
	AllodolaUI::SetText(repair, RepairGuide::RepairCaption(failure));

	const int unseen = reports->Unseen();
	// Brings the sine from -1..1 to 0..1, so the button swings between dark and full red about
	// every 0.79 s of game time while reports are unread.
	const float pulse = 0.5f + 0.5f * float(std::sin(8 * Clock::GameTime()));
	Colours(*reportsBtn, unseen > 0 ? Lerp(ReportDark, AllodolaUI::Red, pulse) : AllodolaUI::BtnCol);
	AllodolaUI::SetText(reportsBtn,
						unseen > 0 ? "REPORT DIAGNOSI (" + std::to_string(unseen) + ")" : "Report Diagnosi");
}

} // namespace Torvella::AllodolaSim
