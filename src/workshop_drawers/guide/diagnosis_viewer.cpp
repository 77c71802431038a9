/*
 * Shows the session's fault reports one at a time and leads from a report to its repair.
 * OpenReports marks the reports as read, shows the panel and hands the last index to ShowReport,
 * which fills title and sheet. The arrows call ShowReport with a neighbouring index.
 * ResolveCurrent either opens the setting that cures the fault or lets the session plan the work
 * on the parts, then closes the panel and tells the player what comes next. The reports are
 * fetched anew for each action, so the index is clamped before it is used.
 */
#include "workshop_drawers/guide/diagnosis_viewer.h"

#include "advisor/repair_routes.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/input/layer.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using AllodolaUI::Label;
using AllodolaUI::Num;

static constexpr Colour Ground{0.04f, 0.04f, 0.05f, 0.97f};

/// Of the present session; empty without one.
static std::vector<DiagnosisPtr> Reports() {
	// Gives a copy of the list, so the caller's list stays the same even if the session's changes
	// meanwhile.
	const SessionPtr session = WorkshopSession::Current();
	return session ? session->state->reports : std::vector<DiagnosisPtr>{};
}

DiagnosisViewer& DiagnosisViewer::Build(Node& parent) {
	Node& panel = AllodolaUI::Card(parent, "ReportDiagnosi", {0.18f, 0.12f, 0.82f, 0.86f}, Ground).node();
	DiagnosisViewer& viewer = panel.Add<DiagnosisViewer>();
	viewer.title =
		&Label(panel, "Titolo", "", 30, {0.04f, 0.86f, 0.96f, 0.97f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	viewer.sheet = &Label(panel, "Scheda", "", 24, {0.04f, 0.14f, 0.96f, 0.85f}, TextAnchor::UpperLeft);

	// The buttons hold a reference to the viewer, which sits on the panel that they belong to.
	const auto button = [&](const char* name, const char* caption, float x0, float x1, auto action) {
		AllodolaUI::Button(panel, name, caption, {x0, 0.03f, x1, 0.11f}, AllodolaUI::BigButton)
			.clicked.Add([&viewer, action] { action(viewer); });
	};
	// No test for the ends is needed: ShowReport clamps the index, so at the first report this
	// shows the first again.
	button("Prec", "<", 0.04f, 0.14f, [](DiagnosisViewer& it) { it.ShowReport(it.reportIndex - 1); });
	button("Succ", ">", 0.15f, 0.25f, [](DiagnosisViewer& it) { it.ShowReport(it.reportIndex + 1); });
	button("RisolviMaestro", "Risolvi con il Maestro", 0.27f, 0.70f, [](DiagnosisViewer& it) { it.ResolveCurrent(); });
	button("Chiudi", "Chiudi", 0.72f, 0.96f, [](DiagnosisViewer& it) { it.Hide(); });
	panel.Add<Layer>();
	viewer.Hide();
	return viewer;
}

/// What the player has read, of whichever scooter. It outlives the screen: after a race nothing old is news.
static std::set<DiagnosisPtr>& Read() {
	// Allocated once and deliberately not destroyed, so it can still be used while other statics
	// are torn down at exit. A report is known by its pointer, not by its text: two reports with
	// the same words are two news.
	static auto& read = *new std::set<DiagnosisPtr>;
	return read;
}

int DiagnosisViewer::Unseen() const {
	const std::vector<DiagnosisPtr> reports = Reports();
	return int(std::ranges::count_if(reports, [](const DiagnosisPtr& report) { return !Read().contains(report); }));
}

void DiagnosisViewer::OpenReports() {
	const std::vector<DiagnosisPtr> reports = Reports();
	if (reports.empty()) {
		if (const SessionPtr session = WorkshopSession::Current())
			session->Message("Nessun report: il motore non ha segnalato guasti");
		return;
	}
	// Opening counts as reading for all reports in the list, not just the one that is shown, so
	// Unseen() falls to 0.
	Read().insert(reports.begin(), reports.end());
	node().SetActive(true);
	ShowReport(int(reports.size()) - 1);
}

static std::string Sheet(const DiagnosisReport& report) {
	std::string text = "<b>Sintomo:</b> " + report.symptom + "\n\n<b>Causa:</b> " + report.cause +
					   "\n\n<b>Soluzione:</b> " + report.solution + "\n\n<b>Perché:</b> " + report.mechanicalWhy;
	// Without an rpm there was no measurement to quote, and the last paragraph is left out.
	if (report.rpm > 0)
		text += "\n\nRilevato a " + Num(report.rpm, "#,0") + " giri · testata " + Num(report.chtC, "0") + " °C · AFR " +
				Num(report.afr, "0.0");
	return text;
}

void DiagnosisViewer::ShowReport(int index) {
	const std::vector<DiagnosisPtr> reports = Reports();
	// The list may have become empty since the panel was opened.
	if (reports.empty()) return Hide();
	const int count = int(reports.size());
	reportIndex = std::clamp(index, 0, count - 1);
	const DiagnosisReport& report = *reports[size_t(reportIndex)];
	// The index counts from 0, the title from 1: the last of three reads "(3/3)".
	title->SetText((report.fatal ? "GUASTO – " : "") + report.title + "   (" + std::to_string(reportIndex + 1) + "/" +
				   std::to_string(count) + ")");
	title->SetColour(report.severity == DiagnosisSeverity::Critical  ? AllodolaUI::Red
					 : report.severity == DiagnosisSeverity::Warning ? AllodolaUI::Yellow
																	 : AllodolaUI::TextCol);
	sheet->SetText(Sheet(report));
}

/// To where the reported fault is set, if that helps: nothing comes off or goes on for it.
static std::optional<RepairGuide::Route> ToSetting(const DiagnosisReport& report, const WorkshopSession& session) {
	// No route means that the repair goes through the parts. That holds for a fatal report as long
	// as the engine is still broken.
	if (report.fatal && session.vehicle->Failure() != EngineFailure::None) return std::nullopt; // that comes first
	// If the mixture is lean although the jet is large enough, a larger jet is no cure, so the
	// player isn't sent to that setting.
	const bool leaks = report.fault == FaultType::LeanMixture && FaultDescriptions::JetIsLargeEnough(*session.build);
	return leaks ? std::nullopt : RepairGuide::ForSetting(report.fault);
}

void DiagnosisViewer::ResolveCurrent() {
	const SessionPtr session = WorkshopSession::Current();
	const std::vector<DiagnosisPtr> reports = Reports();
	// Reports is empty without a session, so this also guards the uses of `session` below.
	if (reports.empty()) return;
	const int index = std::clamp(reportIndex, 0, int(reports.size()) - 1);
	const DiagnosisReport& report = *reports[size_t(index)];
	// Stays as it is when the fault is already gone; then there is neither a route nor any work.
	std::string hint = "Maestro: questo è già sistemato, non c'è niente da smontare.";
	std::optional<RepairGuide::Route> route;
	if (session->diag->StillHas(report.fault)) {
		route = ToSetting(report, *session);
		// Work on the parts needs an engine at rest. If it isn't, the panel stays open on the same
		// report and nothing has been changed.
		if (!route) {
			if (!SessionAtRest()) return;
			EngineBenchDirect::TurnToMounting();
		}
		// Called for both ways of repair, with `hint` passed along. Whatever the hint holds
		// afterwards is what the player is told.
		session->ResolveWithMaestro(report, hint);
	}
	Hide();
	session->Message(hint);
	CloudUI::Toast(hint); // the log may be closed
	// Comes last, when the panel is out of the way and the hint has been given.
	if (route) RepairGuide::Begin(*route);
}

} // namespace Torvella::AllodolaSim
