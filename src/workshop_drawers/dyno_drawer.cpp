#include "workshop_drawers/dyno_drawer.h"

#include "simulation/engine_diagnostics.h"
#include "ui_input/kits/allodola_ui.h"
#include "ui_input/kits/graph.h"
#include "workshop_drawers/repair_routes.h"
#include "workshop_rules/dyno_run.h"
#include "workshop_rules/titles.h"
#include "workshop_rules/workshop_session.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;

namespace {

constexpr float MinRpm = 1000, MaxRpm = 14000; // of the graph
constexpr Area GraphArea{0.13f, 0.65f, 0.87f, 0.893f};
constexpr int ScaleMarks = 5;
constexpr int TextSize = 23, CaptionSize = 27; // the least that every screen shows: lines and buttons are made for it
constexpr float Headroom = 1.15f;              // above the highest curve
constexpr float GhostAlpha = 0.35f, GhostWidth = 3, CurveWidth = 4;
constexpr float FullBarC = 250; // °C
constexpr float SlipWarningPct = 5;
constexpr int JetStep = 2;

/// The next round number: 1, 2, 2.5 or 5 times a power of ten.
float Nice(float value) {
	const float magnitude = std::pow(10.f, std::floor(std::log10(std::max(value, 0.1f))));
	for (const float step : {1.f, 2.f, 2.5f, 5.f})
		if (value <= step * magnitude) return step * magnitude;
	return 10 * magnitude;
}

// What the buttons do. All but start and stop wait until a pull is over.

/// The session, when its engine may be changed now.
SessionPtr AtRest() {
	const SessionPtr session = WorkshopSession::Current();
	return session && session->dyno->phase != RunPhase::Running ? session : nullptr;
}

void ChangeGear(int step) {
	if (const SessionPtr session = AtRest())
		session->dyno->gear =
			std::clamp(session->dyno->gear + step, 1, int(session->build->vehicle->gearRatios.size()));
}

void ChangeJet(int step) {
	const SessionPtr session = AtRest();
	if (!session) return;
	const int jet = session->CurrentJet();
	if (jet <= 0)
		return session->Message(
			"Getto di riferimento non disponibile per questo carburatore (manca il dato nella bibbia)");
	const int gear = session->dyno->gear;
	session->SetJet(jet + step);
	session->dyno->gear = gear; // pulls are compared in the same gear
}

void ChangeAdvance(int step) {
	const SessionPtr session = AtRest();
	if (!session) return;
	const int gear = session->dyno->gear;
	session->SetAdvance(session->build->Advance(session->build->peakRpm) + float(step));
	session->dyno->gear = gear;
	session->Sfx("click");
}

template <auto Action>
void OnDyno() {
	const SessionPtr session = WorkshopSession::Current();
	if (const auto dyno = session ? session->dyno : nullptr) (*dyno.*Action)(); // it may be replaced meanwhile
}

struct Control {
	const char *name, *caption;
	Area at;
	void (*action)();
};
// clang-format off
constexpr Control Controls[] = {
	{"Lancio",       "LANCIO",          {0.015f, 0.224f, 0.275f, 0.283f}, OnDyno<&DynoRunSimulator::Start>},
	{"Stop",         "Stop",            {0.285f, 0.224f, 0.450f, 0.283f}, OnDyno<&DynoRunSimulator::Abort>},
	{"MarciaGiu",    "Marcia −",        {0.460f, 0.224f, 0.718f, 0.283f}, [] { ChangeGear(-1); }},
	{"MarciaSu",     "Marcia +",        {0.728f, 0.224f, 0.985f, 0.283f}, [] { ChangeGear(+1); }},
	{"GettoGiu",     "Getto −",         {0.015f, 0.171f, 0.275f, 0.218f}, [] { ChangeJet(-JetStep); }},
	{"GettoSu",      "Getto +",         {0.728f, 0.171f, 0.985f, 0.218f}, [] { ChangeJet(+JetStep); }},
	{"AnticipoGiu",  "Antic. −",        {0.015f, 0.118f, 0.275f, 0.165f}, [] { ChangeAdvance(-1); }},
	{"AnticipoSu",   "Antic. +",        {0.728f, 0.118f, 0.985f, 0.165f}, [] { ChangeAdvance(+1); }},
	{"SalvaGhost",   "Salva fantasma",  {0.015f, 0.065f, 0.585f, 0.112f}, OnDyno<&DynoRunSimulator::SaveGhost>},
	{"CancellaGhost","Cancella",        {0.595f, 0.065f, 0.985f, 0.112f}, OnDyno<&DynoRunSimulator::ClearGhost>},
};
// clang-format on

} // namespace

struct DynoTelemetryUI::Widgets {
	UIGraph* graph;
	Text *cvScale[ScaleMarks], *nmScale[ScaleMarks]; // bottom to top
	Text *title, *power, *torque, *rpm, *gear, *heat, *afr, *compression, *slip, *jet, *advance, *status;
	Image* heatBar;

	explicit Widgets(Node& drawer);
	void BuildGraph(Node& drawer);
	void ShowCurves(const WorkshopSession& session);
	void ShowReadings(const WorkshopSession& session);
	void ShowStatus(const WorkshopSession& session);
};

DynoTelemetryUI::DynoTelemetryUI() = default;
DynoTelemetryUI::~DynoTelemetryUI() = default;

DynoTelemetryUI& DynoTelemetryUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Panel(parent, "DynoTelemetryUI", AllodolaUI::Drawer, AllodolaUI::PanelBg).node();
	DynoTelemetryUI& dyno = drawer.Add<DynoTelemetryUI>();
	dyno.widgets = std::make_unique<Widgets>(drawer);
	return dyno;
}

DynoTelemetryUI::Widgets::Widgets(Node& drawer) {
	using enum TextAnchor;
	const auto label = [&](const char* name, float y0, float y1, FontStyle style = FontStyle::Normal) {
		return &AllodolaUI::Label(drawer, name, "", TextSize, {0.03f, y0, 0.97f, y1}, MiddleLeft, style);
	};
	title = label("Titolo", 0.938f, 0.997f, FontStyle::Bold);
	BuildGraph(drawer);
	power = label("PotenzaMax", 0.557f, 0.615f, FontStyle::Bold);
	torque = label("CoppiaMax", 0.527f, 0.557f);
	rpm = label("Giri", 0.497f, 0.527f);
	gear = label("Marcia", 0.439f, 0.497f);
	heat = label("CHT", 0.409f, 0.439f, FontStyle::Bold);
	heatBar = &AllodolaUI::Bar(drawer, "BarraCHT", {0.63f, 0.415f, 0.97f, 0.433f}, AllodolaUI::Green);
	afr = label("AFR", 0.379f, 0.409f);
	compression = label("Compressione", 0.321f, 0.379f);
	slip = label("Slittamento", 0.291f, 0.321f);
	status = label("Stato", 0.003f, 0.061f, FontStyle::Italic);
	for (Text* lesser : {rpm, gear, afr, compression}) lesser->SetColour(AllodolaUI::DimText);

	const auto setting = [&](const char* name, float y0, float y1) { // between the buttons that change it
		return &AllodolaUI::Label(drawer, name, "", TextSize, {0.285f, y0, 0.718f, y1}, MiddleCentre, FontStyle::Bold);
	};
	jet = setting("Getto", 0.171f, 0.218f);
	advance = setting("Anticipo", 0.118f, 0.165f);

	for (const Control& control : Controls) {
		Button& button = AllodolaUI::Button(drawer, control.name, control.caption, control.at, CaptionSize);
		button.clicked.Add(control.action);
		if (&control == Controls) button.node().Get<Image>()->SetColour({0.15f, 0.55f, 0.25f});
	}
}

void DynoTelemetryUI::Widgets::BuildGraph(Node& drawer) {
	using enum TextAnchor;
	const auto label = [&](const std::string& name, std::string_view text, Area at, TextAnchor align, Colour colour,
						   FontStyle style = FontStyle::Normal) {
		Text& made = AllodolaUI::Label(drawer, name, text, TextSize, at, align, style);
		made.SetColour(colour);
		return &made;
	};
	Image& ground = AllodolaUI::Panel(drawer, "GraficoSfondo", GraphArea, {0, 0, 0, 0.35f});
	graph = &AllodolaUI::Rect(ground.node(), "Grafico", {}).node().Add<UIGraph>();
	graph->catchesPointer = false;
	graph->xMin = MinRpm;
	graph->xMax = MaxRpm;

	const float left = GraphArea.x0 - 0.005f, right = GraphArea.x1 + 0.005f;
	for (int i = 0; i < ScaleMarks; ++i) {
		const float y = Lerp(GraphArea.y0, GraphArea.y1, float(i) / (ScaleMarks - 1));
		const std::string number = std::to_string(i);
		cvScale[i] =
			label("AsseCV" + number, "", {0.005f, y - 0.015f, left, y + 0.015f}, MiddleRight, AllodolaUI::PowerRed);
		nmScale[i] =
			label("AsseNm" + number, "", {right, y - 0.015f, 0.995f, y + 0.015f}, MiddleLeft, AllodolaUI::TorqueBlue);
	}
	for (const int thousands : {2, 6, 10, 14}) {
		const float x = Lerp(GraphArea.x0, GraphArea.x1, InverseLerp(MinRpm, MaxRpm, 1000.f * float(thousands)));
		const std::string number = std::to_string(thousands);
		label("Giri" + number, number + "k", {x - 0.06f, 0.617f, x + 0.06f, 0.647f}, MiddleCentre, AllodolaUI::DimText);
	}
	label("TitoloCV", "CV", {0.005f, 0.908f, left, 0.938f}, MiddleRight, AllodolaUI::PowerRed, FontStyle::Bold);
	label("TitoloNm", "Nm", {right, 0.908f, 0.995f, 0.938f}, MiddleLeft, AllodolaUI::TorqueBlue, FontStyle::Bold);
	label("TitoloGiri", "giri/min", {0.62f, GraphArea.y0, GraphArea.x1 - 0.01f, GraphArea.y0 + 0.03f}, MiddleRight,
		  AllodolaUI::DimText);
	label("Legenda", "<color=#F2302A>■ CV</color>  <color=#338CFF>■ Nm</color>  <color=#999999>■ fantasma</color>",
		  {GraphArea.x0, 0.908f, GraphArea.x1, 0.938f}, MiddleCentre, AllodolaUI::TextCol);
}

void DynoTelemetryUI::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	widgets->ShowCurves(*session);
	widgets->ShowReadings(*session);
	widgets->ShowStatus(*session);

	const bool failed = session->dyno->phase == RunPhase::Failed;
	if (failed && !failureTold) {
		const auto route = RepairGuide::ForFailure(session->vehicle->Failure());
		MaestroAdviceCenter::Post("GUASTO al banco: " + session->vehicle->failureCause, "Banco Prova",
								  route ? &*route : nullptr);
	}
	failureTold = failed;
}

void DynoTelemetryUI::Widgets::ShowCurves(const WorkshopSession& session) {
	const DynoRunSimulator& dyno = *session.dyno;
	const GhostRun &ghost = session.state->ghost, &last = session.state->lastRun;
	graph->yMaxLeft = Nice(Headroom * std::max({1.f, dyno.peakCv, ghost.peakCv, session.curve->peakCv}));
	graph->yMaxRight = Nice(Headroom * std::max({1.f, dyno.peakNm, ghost.peakNm, session.curve->peakNm}));
	for (int i = 0; i < ScaleMarks; ++i) {
		const float share = float(i) / (ScaleMarks - 1);
		cvScale[i]->SetText(Num(graph->yMaxLeft * share, "0.#"));
		nmScale[i]->SetText(Num(graph->yMaxRight * share, "0.#"));
	}

	// The graph keeps hold of the dyno or the state as long as it draws their points.
	const auto add = [&](const auto& owner, const std::vector<Vec2>& points, bool torque, float alpha, float width) {
		const Colour colour = torque ? AllodolaUI::TorqueBlue : AllodolaUI::PowerRed;
		graph->Add(UIGraph::Points(owner, &points), colour.WithAlpha(alpha), torque, width);
	};
	graph->Clear();
	if (ghost.HasData()) {
		add(session.state, ghost.cv, false, GhostAlpha, GhostWidth);
		add(session.state, ghost.nm, true, GhostAlpha, GhostWidth);
	}
	const bool pulled = dyno.cvPts.size() >= 2;
	if (pulled) {
		add(session.dyno, dyno.cvPts, false, 1, CurveWidth);
		add(session.dyno, dyno.nmPts, true, 1, CurveWidth);
	} else {
		add(session.state, last.cv, false, 1, CurveWidth);
		add(session.state, last.nm, true, 1, CurveWidth);
	}
	graph->cursorX = dyno.phase == RunPhase::Running ? dyno.rpm : -1;
	graph->Redraw();
}

void DynoTelemetryUI::Widgets::ShowReadings(const WorkshopSession& session) {
	const DynoRunSimulator& dyno = *session.dyno;
	const GhostRun &ghost = session.state->ghost, &last = session.state->lastRun;
	const EngineBuild& build = *session.build;
	const EngineDiagnosticsAndFailureSystem& diag = *session.diag;
	title->SetText("BANCO PROVA  ·  " + DynamicVehicleAndPartTitleSystem::Title(&session));

	const auto peak = [](float value, float ofLast, float atRpm, float atRpmOfLast, const char* unit) {
		const bool now = value > 0;
		return Num(now ? value : ofLast, "0.0") + unit + Num(now ? atRpm : atRpmOfLast, "#,0") + " giri";
	};
	power->SetText("Potenza max: " + peak(dyno.peakCv, last.peakCv, dyno.peakCvRpm, last.peakCvRpm, " CV a ") +
				   (ghost.HasData() ? "   (fantasma " + Num(ghost.peakCv, "0.0") + ")" : ""));
	torque->SetText("Coppia max: " + peak(dyno.peakNm, last.peakNm, dyno.peakNmRpm, last.peakNmRpm, " Nm a "));
	rpm->SetText("Giri: " + Num(dyno.rpm, "#,0") + "   ·   curva teorica " + Num(session.curve->peakCv, "0.0") + " CV");

	std::string primary;
	const float primaryRatio = session.PrimaryRatio(&primary);
	gear->SetText("Marcia: " + std::to_string(dyno.gear) + "ª   rapporto totale " +
				  Num(session.GearOverallRatio(dyno.gear), "0.00") + ":1 (primaria " + primary + " = " +
				  Num(primaryRatio, "0.00") + ")");

	const float headC = diag.thermal.chtC;
	heat->SetText("Testata (CHT): " + Num(headC, "0") + " °C");
	heat->SetColour(CylinderHeadThermal::BandColor(headC));
	heatBar->SetColour(CylinderHeadThermal::BandColor(headC));
	heatBar->SetFillAmount(Clamp01(headC / FullBarC));

	const float mixture = diag.live.afr > 0 ? diag.live.afr : diag.EffectiveAfr(build.Afr());
	afr->SetText("AFR: " + Num(mixture, "0.0") + "   (corretto 12,4–13,2)");

	const float bar = diag.CompressionBar();
	const std::string meanPressure = "   ·   PME " + Num(diag.live.bmepBar, "0.0") + " bar";
	compression->SetText(std::isnan(bar)
							 ? "Compressione: n.d. (manca il rapporto di compressione del cilindro)" + meanPressure
							 : "Compressione teorica: " + Num(bar, "0.0") + " bar (RC " +
								   Num(session.CompressionRatio(), "0.0") + ":1)" + meanPressure);

	slip->SetText("Slittamento frizione: " + Num(dyno.clutchSlipPct, "0") + " %   (tenuta " +
				  Num(build.clutchCapacityNm * diag.ClutchFactor(), "0.0") + " Nm)");
	slip->SetColour(dyno.clutchSlipPct > SlipWarningPct ? AllodolaUI::Yellow : AllodolaUI::TextCol);

	const int size = session.CurrentJet();
	jet->SetText(size >= 1 ? "Getto max " + std::to_string(size) : "Getto n.d.");
	advance->SetText("Anticipo " + Num(build.Advance(build.peakRpm), "0") + "°");
}

void DynoTelemetryUI::Widgets::ShowStatus(const WorkshopSession& session) {
	const RunPhase phase = session.dyno->phase;
	std::string text = "Pronto: premi LANCIO", reason;
	if (phase == RunPhase::Failed)
		text = "GUASTO: " + session.vehicle->failureCause;
	else if (phase == RunPhase::Done)
		text = "Lancio completato: svita la candela per leggere la carburazione";
	else if (phase == RunPhase::Running)
		text = "LANCIO IN CORSO – gas spalancato";
	else if (!session.dyno->CanStart(reason))
		text = reason;
	status->SetText(text);
	status->SetColour(phase == RunPhase::Failed ? AllodolaUI::Red : AllodolaUI::TextCol);
}

} // namespace Torvella::AllodolaSim
