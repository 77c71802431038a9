/*
 * Draws the dyno's drawer and refills it from the current session on every frame. Build makes the
 * card, and the Widgets constructor lays out the graph, readings and buttons once and keeps
 * pointers to what changes. OnFrame then passes the session to ShowCurves, ShowPeaks, ShowReadings
 * and ShowStatus, and posts an advice when a pull has just failed. Control flows the other way
 * through the Controls table, whose plain functions fetch the session anew at each press and
 * change the dyno, jet or advance. The buttons don't touch the labels, since the next frame shows
 * the new values anyway.
 */
#include "workshop_drawers/dyno_drawer.h"

#include "advisor/repair_routes.h"
#include "engine/core/text.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/allodola_ui.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/graph.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;

namespace {

constexpr float MinRpm = 1000, MaxRpm = 14000; // of the graph
// Areas are x0, y0, x1, y1 as shares of the drawer, with y counted from the bottom.
constexpr Area GraphArea{0.125f, 0.665f, 0.875f, 0.875f};
constexpr float Left = 0.04f, Right = 0.96f; // of all lines and buttons
constexpr float Figures = 0.45f;             // where the readings' second column begins
// Five marks bound four bands, so shares and grid rows are reckoned with ScaleMarks - 1.
constexpr int ScaleMarks = 5;
constexpr int TextSize = 23;
constexpr int SmallPrint = 22;
constexpr float Headroom = 1.15f; // above the highest curve
constexpr float GhostWidth = 3, CurveWidth = 4;
constexpr float FullBarC = 250; // °C
constexpr float SlipWarningPct = 5;
constexpr const char *PowerInk = "#FF5A4A", *TorqueInk = "#4DA6FF"; // the curves' colours, light enough for letters
constexpr Colour Grey{0.73f, 0.75f, 0.78f};                         // of the readings' words
constexpr int JetStep = 2;

/// The next round number: 1, 2, 2.5 or 5 times a power of ten.
float Nice(float value) {
	// The lower limit of 0.1 keeps zero and negative values out of the logarithm. For 23 the
	// magnitude is 10; 10 and 20 are too small, so the answer is 25.
	const float magnitude = std::pow(10.f, std::floor(std::log10(std::max(value, 0.1f))));
	for (const float step : {1.f, 2.f, 2.5f, 5.f})
		if (value <= step * magnitude) return step * magnitude;
	// Reached above five times the magnitude: 62 has magnitude 10, passes 50 and becomes 100.
	return 10 * magnitude;
}

// What the buttons do. All but start and stop wait until a pull is over.

void ChangeGear(int step) {
	// Gears count from 1 up to the number of ratios. At either end the press leaves the gear as it
	// is: with four ratios, 4 + 1 is clamped to 4.
	if (const SessionPtr session = SessionAtRest())
		session->dyno->gear =
			std::clamp(session->dyno->gear + step, 1, int(session->build->vehicle->gearRatios.size()));
}

// Moves the main jet by a step from its present size. Size 0 or less means that the size is
// unknown, so there is nothing to add the step to and the player is told why. ShowReadings writes
// "n.d." in the same case.
void ChangeJet(int step) {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	const int jet = session->CurrentJet();
	if (jet <= 0) {
		const std::string why =
			"Getto di riferimento non disponibile per questo carburatore (manca il dato nella bibbia)";
		CloudUI::Toast(why); // the log may be closed
		return session->Message(why);
	}
	session->SetJet(jet + step);
}

// Reads the advance at the build's peak rpm, which is the figure that ShowReadings puts between
// the two buttons, and asks for one degree more or less than that.
void ChangeAdv(int step) {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	session->SetAdvance(session->build->Advance(session->build->peakRpm) + float(step));
	session->Sfx(SoundCues::Click);
}

// The method is a template argument, not a capture, so each use is a plain function that fits
// Control::action and the constexpr table. It takes Current() where the setting buttons take
// SessionAtRest(), because Abort has to reach a pull that is still running.
template <auto Action>
void OnDyno() {
	// Without a session or a dyno the press does nothing.
	const SessionPtr session = WorkshopSession::Current();
	if (const auto dyno = session ? session->dyno : nullptr) (*dyno.*Action)(); // it may be replaced meanwhile
}

/// A place among the controls: four columns, four rows from the top.
constexpr Area Cell(int column, int row, int columns = 1) {
	// Width is the distance from one column to the next, gap included: (0.92 + 0.014) / 4 =
	// 0.2335. Column 3 therefore starts at 0.7405 and ends at 0.96, exactly on Right. Row 3
	// reaches down to 0.267 - 0.153 - 0.044 = 0.07, just above the status line, which ends at
	// 0.064.
	constexpr float GapX = 0.014f, Width = (Right - Left + GapX) / 4, Top = 0.267f, Height = 0.051f, GapY = 0.007f;
	const float x = Left + Width * float(column), y = Top - Height * float(row);
	return {x, y - Height + GapY, x + Width * float(columns) - GapX, y};
}

// One button of the drawer. The action is a bare function pointer, so it can hold no state and
// must look up the session itself.
struct Control {
	const char *name, *caption;
	Area at;
	void (*action)();
};
// clang-format off
constexpr Control Controls[] = {
	{"Lancio",        "LANCIO",         Cell(0, 0),    OnDyno<&DynoRunSimulator::Start>},
	{"Stop",          "Stop",           Cell(1, 0),    OnDyno<&DynoRunSimulator::Abort>},
	{"MarciaGiu",     "Marcia −",       Cell(2, 0),    [] { ChangeGear(-1); }},
	{"MarciaSu",      "Marcia +",       Cell(3, 0),    [] { ChangeGear(+1); }},
	{"GettoGiu",      "Getto −",        Cell(0, 1),    [] { ChangeJet(-JetStep); }},
	{"GettoSu",       "Getto +",        Cell(3, 1),    [] { ChangeJet(+JetStep); }},
	{"AnticipoGiu",   "Antic. −",       Cell(0, 2),    [] { ChangeAdv(-1); }},
	{"AnticipoSu",    "Antic. +",       Cell(3, 2),    [] { ChangeAdv(+1); }},
	{"SalvaGhost",    "Salva fantasma", Cell(0, 3, 2), OnDyno<&DynoRunSimulator::SaveGhost>},
	{"CancellaGhost", "Cancella",       Cell(2, 3, 2), OnDyno<&DynoRunSimulator::ClearGhost>},
};
// clang-format on

// A reading is a grey line in which only the figure stands out.

std::string Figure(const std::string& text) { return "<b><color=#F0F0E6>" + text + "</color></b>"; }
// The colour goes in as a markup string, which is why the inks for the peaks are text and not
// Colour values.
std::string Peak(const std::string& text, const char* colour) {
	return "<size=36><b><color=" + std::string(colour) + ">" + text + "</color></b></size>";
}

/// Shrinks a little rather than losing a line.
Text& Line(Node& drawer, std::string_view name, Area area, TextAnchor align = TextAnchor::MiddleLeft,
		   FontStyle look = FontStyle::Normal) {
	Text& label = AllodolaUI::Label(drawer, name, "", SmallPrint, area, align, look);
	label.SetColour(Grey);
	KeepsTextSize::Give(label, SmallPrint, SmallPrint - 4);
	return label;
}

/// A row of the table: what is measured, and in a column of its own the figure with its remarks.
struct Reading {
	// Two labels side by side that are set and tinted as one row. Markup inside the figure keeps
	// its own colour when SetColour tints the row.
	Text *name, *value;
	void Set(std::string_view what, std::string_view figure) const { name->SetText(what), value->SetText(figure); }
	void SetColour(Colour colour) const { name->SetColour(colour), value->SetColour(colour); }
};

/// Below `top`, which moves down past it.
Reading NextReading(Node& drawer, const std::string& name, float& top, int lines = 1) {
	constexpr float LineHeight = 0.0235f, Gap = 0.0052f;
	const float y1 = top, y0 = top - LineHeight * float(lines) - Gap;
	top = y0;
	Text& value = Line(drawer, name, {Figures, y0, Right + 0.01f, y1}, TextAnchor::UpperLeft);
	TextStyle style = value.Style();
	style.lineSpacing = 0.9f; // two lines keep clear of the next reading
	value.SetStyle(style);
	return {&Line(drawer, "Voce" + name, {Left, y0, Figures, y1}, TextAnchor::UpperLeft), &value};
}

} // namespace

// Pointers to the parts of the drawer that change after it is built. The constructor fills them
// once, and the Show methods rely on that without testing for null. The type is defined here so
// that the header needs no knowledge of graph, labels or readings.
struct DynoTelemetryUI::Widgets {
	UIGraph* graph;
	Text *leftAxis[ScaleMarks], *rightAxis[ScaleMarks]; // bottom to top
	Text *titleText, *peakCvText, *peakNmText;
	Reading rpm, gear, head, afr, compression, meanPressure, slip;
	Text *jetText, *advText, *statusText;
	Image* chtFill;

	explicit Widgets(Node& drawer);
	void BuildGraph(Node& drawer);
	void BuildReadings(Node& drawer);
	void BuildControls(Node& drawer);
	void ShowCurves(const WorkshopSession& session);
	void ShowPeaks(const WorkshopSession& session);
	void ShowReadings(const WorkshopSession& session);
	void ShowStatus(const WorkshopSession& session);
};

// Both are defined here, below Widgets, because unique_ptr can only destroy a complete type.
// Defaulted in the header they would not compile for its users.
DynoTelemetryUI::DynoTelemetryUI() = default;
DynoTelemetryUI::~DynoTelemetryUI() = default;

// The component goes onto the card's own node. Its widgets must be there before the first frame,
// as OnFrame uses them without a check.
DynoTelemetryUI& DynoTelemetryUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Card(parent, "DynoTelemetryUI", AllodolaUI::Drawer, AllodolaUI::PanelBg).node();
	DynoTelemetryUI& dyno = drawer.Add<DynoTelemetryUI>();
	dyno.widgets = std::make_unique<Widgets>(drawer);
	return dyno;
}

DynoTelemetryUI::Widgets::Widgets(Node& drawer) {
	titleText = &Line(drawer, "Titolo", {Left, 0.928f, Right, 0.988f});
	BuildGraph(drawer);
	peakCvText = &Line(drawer, "PotenzaMax", {Left, 0.585f, Right, 0.627f});
	peakNmText = &Line(drawer, "CoppiaMax", {Left, 0.545f, Right, 0.587f});
	BuildReadings(drawer);
	// One line parts the peaks from the readings, the other the readings from the buttons. The
	// area has no height, so the negative inset gives the line its thickness.
	for (const float y : {0.539f, 0.277f}) {
		Image& rule = AllodolaUI::Panel(drawer, "Filo", {Left, y, Right, y}, AllodolaUI::BtnCol);
		AllodolaUI::Inset(rule.node(), 0, -0.5f);
	}
	BuildControls(drawer);
	statusText = &Line(drawer, "Stato", {Left, 0.01f, Right, 0.064f}, TextAnchor::MiddleLeft, FontStyle::Italic);
}

void DynoTelemetryUI::Widgets::BuildReadings(Node& drawer) {
	// Seven rows with nine lines use 9 × 0.0235 + 7 × 0.0052 = 0.2479, which ends at 0.281, just
	// above the dividing line at 0.277. Another row would run into the buttons unless something
	// else moves.
	float top = 0.529f;
	rpm = NextReading(drawer, "Giri", top);
	gear = NextReading(drawer, "Marcia", top, 2);
	// Must come before the CHT row is made: here `top` is still that row's upper edge. One line
	// later the bar would lie beside the AFR.
	chtFill = &AllodolaUI::Bar(drawer, "BarraCHT", {0.62f, top - 0.017f, Right, top - 0.007f}, AllodolaUI::Green);
	head = NextReading(drawer, "CHT", top);
	afr = NextReading(drawer, "AFR", top);
	compression = NextReading(drawer, "Compressione", top, 2);
	meanPressure = NextReading(drawer, "PME", top);
	slip = NextReading(drawer, "Slittamento", top);
}

void DynoTelemetryUI::Widgets::BuildControls(Node& drawer) {
	const auto setting = [&](const char* name, int row) { // between the buttons that change it
		return &AllodolaUI::Label(drawer, name, "", TextSize, Cell(1, row, 2), TextAnchor::MiddleCentre,
								  FontStyle::Bold);
	};
	// Rows 1 and 2 have buttons in columns 0 and 3 only, which leaves the two middle cells for the
	// value.
	jetText = setting("Getto", 1);
	advText = setting("Anticipo", 2);
	for (const Control& control : Controls) {
		Button& button = AllodolaUI::Button(drawer, control.name, control.caption, control.at);
		button.clicked.Add(control.action);
		// The first entry of the table gets the green ground, so the start button has to stay
		// first.
		if (&control == Controls) button.node().Get<Image>()->SetColour({0.15f, 0.55f, 0.25f});
	}
}

void DynoTelemetryUI::Widgets::BuildGraph(Node& drawer) {
	using enum TextAnchor;
	const auto label = [&](const std::string& name, std::string_view text, Area at, TextAnchor align, Colour colour,
						   FontStyle style = FontStyle::Normal) {
		Text& made = AllodolaUI::Label(drawer, name, text, SmallPrint, at, align, style);
		KeepsTextSize::Give(made, SmallPrint, 0); // part of the diagram
		made.SetColour(colour);
		return &made;
	};
	Image& ground = AllodolaUI::Panel(drawer, "GraficoSfondo", GraphArea, {0, 0, 0, 0.35f});
	// The graph is a child of the dark ground with an empty area of its own, so GraphArea need
	// only be given to the ground.
	graph = &AllodolaUI::Rect(ground.node(), "Grafico", {}).node().Add<UIGraph>();
	graph->catchesPointer = false;
	// Four rows put the grid's lines at the same heights as the five marks.
	graph->rows = ScaleMarks - 1;
	graph->xMin = MinRpm;
	graph->xMax = MaxRpm;

	const float left = GraphArea.x0 - 0.018f, right = GraphArea.x1 + 0.018f;
	for (int i = 0; i < ScaleMarks; ++i) {
		// Mark 2 of 0..4 has share 0.5 and stands at 0.665 + 0.5 × 0.21 = 0.77. The texts stay
		// empty here, because ShowCurves sets the numbers whenever the scale is known.
		const float y = Lerp(GraphArea.y0, GraphArea.y1, float(i) / (ScaleMarks - 1));
		const std::string number = std::to_string(i);
		leftAxis[i] =
			label("AsseCV" + number, "", {0.005f, y - 0.015f, left, y + 0.015f}, MiddleRight, AllodolaUI::PowerRed);
		rightAxis[i] =
			label("AsseNm" + number, "", {right, y - 0.015f, 0.995f, y + 0.015f}, MiddleLeft, AllodolaUI::TorqueBlue);
	}
	for (const int thousands : {2, 6, 10, 14}) {
		// Goes through the same rpm range as the graph, so the marks agree with the curves: 6000
		// is (6000 - 1000) / 13000 = 0.385 of the width, which gives x = 0.413.
		const float x = Lerp(GraphArea.x0, GraphArea.x1, InverseLerp(MinRpm, MaxRpm, 1000.f * float(thousands)));
		const std::string number = std::to_string(thousands);
		label("Giri" + number, number + "k", {x - 0.06f, 0.632f, x + 0.06f, 0.658f}, MiddleCentre, AllodolaUI::DimText);
	}
	label("TitoloCV", "CV", {0.005f, 0.89f, left, 0.918f}, MiddleRight, AllodolaUI::PowerRed, FontStyle::Bold);
	label("TitoloNm", "Nm", {right, 0.89f, 0.995f, 0.918f}, MiddleLeft, AllodolaUI::TorqueBlue, FontStyle::Bold);
	label("TitoloGiri", "giri/min", {0.62f, GraphArea.y0, GraphArea.x1 - 0.01f, GraphArea.y0 + 0.03f}, MiddleRight,
		  AllodolaUI::DimText);
	label("Legenda", "<color=#F2302A>■ CV</color>  <color=#338CFF>■ Nm</color>  <color=#999999>■ fantasma</color>",
		  {GraphArea.x0, 0.89f, GraphArea.x1, 0.918f}, MiddleCentre, AllodolaUI::TextCol);
}

// Without a session the drawer keeps what it showed last. With one, everything is written anew, so
// no other code has to report a change.
void DynoTelemetryUI::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	widgets->ShowCurves(*session);
	widgets->ShowPeaks(*session);
	widgets->ShowReadings(*session);
	widgets->ShowStatus(*session);

	// Only the change into Failed posts the advice, otherwise it would come again on every frame
	// while the failure lasts. A new pull leaves Failed and so arms it again.
	if (session->dyno->phase == RunPhase::Failed && lastPhase != RunPhase::Failed) {
		const auto route = RepairGuide::ForFailure(session->vehicle->Failure());
		MaestroAdviceCenter::Post("GUASTO al banco: " + session->vehicle->failureCause, "Banco Prova",
								  route ? &*route : nullptr);
	}
	// Has to follow the test above, which needs the phase of the frame before.
	lastPhase = session->dyno->phase;
}

void DynoTelemetryUI::Widgets::ShowCurves(const WorkshopSession& session) {
	const DynoRunSimulator& dyno = *session.dyno;
	const GhostRun &ghost = session.state->ghost, &last = session.state->lastRun;
	// Each axis has its own scale, since CV and Nm differ in size. With 10 CV as the highest of
	// the three peaks, 11.5 is rounded up to 20 and the marks read 0, 5, 10, 15 and 20. The 1
	// keeps the axis from collapsing while the peaks are zero.
	graph->yMaxLeft = Nice(Headroom * std::max({1.f, dyno.peakCv, ghost.peakCv, session.curve->peakCv}));
	graph->yMaxRight = Nice(Headroom * std::max({1.f, dyno.peakNm, ghost.peakNm, session.curve->peakNm}));
	for (int i = 0; i < ScaleMarks; ++i) {
		const float share = float(i) / (ScaleMarks - 1);
		leftAxis[i]->SetText(Num(graph->yMaxLeft * share, "0.#"));
		rightAxis[i]->SetText(Num(graph->yMaxRight * share, "0.#"));
	}

	// The graph keeps hold of the dyno or the state as long as it draws their points.
	const auto add = [&](const auto& owner, const std::vector<Vec2>& points, bool torque, bool isGhost) {
		const Colour live = torque ? AllodolaUI::TorqueBlue : AllodolaUI::PowerRed;
		const Colour faded = torque ? GhostTorque : GhostPower;
		// The points are handed over by address, so the vector has to be a member of what `owner`
		// holds.
		graph->Add(UIGraph::Points(owner, &points), isGhost ? faded : live, torque, isGhost ? GhostWidth : CurveWidth);
	};
	// The list is built anew each frame. The ghost goes in first, so that the present curves come
	// after it.
	graph->Clear();
	if (ghost.HasData()) {
		add(session.state, ghost.cv, false, true);
		add(session.state, ghost.nm, true, true);
	}
	// A line needs two points. Until the dyno has them, the stored last run is drawn in its place,
	// in the same live colours.
	const bool pulled = dyno.cvPts.size() >= 2;
	if (pulled) {
		add(session.dyno, dyno.cvPts, false, false);
		add(session.dyno, dyno.nmPts, true, false);
	} else {
		add(session.state, last.cv, false, false);
		add(session.state, last.nm, true, false);
	}
	// -1 lies left of xMin, so no place on the graph is marked unless a pull is running.
	graph->cursorX = dyno.phase == RunPhase::Running ? dyno.rpm : -1;
	graph->Redraw();
}

void DynoTelemetryUI::Widgets::ShowPeaks(const WorkshopSession& session) {
	const DynoRunSimulator& dyno = *session.dyno;
	const GhostRun &ghost = session.state->ghost, &last = session.state->lastRun;
	const auto peak = [](float value, float atRpm, const char* unit, const char* colour) {
		return Peak(Num(value, "0.0") + unit, colour) + " a " + Num(atRpm, "#,0") + " giri";
	};
	// A peak of 0 means that the dyno has measured nothing yet, and the last run's figure stands
	// in. Power and torque are decided separately.
	const std::string power = dyno.peakCv > 0 ? peak(dyno.peakCv, dyno.peakCvRpm, " CV", PowerInk)
											  : peak(last.peakCv, last.peakCvRpm, " CV", PowerInk);
	const std::string torque = dyno.peakNm > 0 ? peak(dyno.peakNm, dyno.peakNmRpm, " Nm", TorqueInk)
											   : peak(last.peakNm, last.peakNmRpm, " Nm", TorqueInk);
	peakCvText->SetText("Potenza max: " + power +
						(ghost.HasData() ? "   (fantasma " + Num(ghost.peakCv, "0.0") + ")" : ""));
	peakNmText->SetText("Coppia max: " + torque);
}

void DynoTelemetryUI::Widgets::ShowReadings(const WorkshopSession& session) {
	const DynoRunSimulator& dyno = *session.dyno;
	const EngineBuild& build = *session.build;
	const EngineDiagnosticsAndFailureSystem& diag = *session.diag;
	// The break before the bracket moves the title's bracketed part to a second line.
	titleText->SetText("<size=26>" + Figure("BANCO PROVA") + "</size>  ·  " +
					   Replace(DynamicVehicleAndPartTitleSystem::Title(&session), " (", "\n("));
	rpm.Set("Giri:", Figure(Num(dyno.rpm, "#,0")) + " · curva teorica " + Num(session.curve->peakCv, "0.0") + " CV");

	// PrimaryRatio also writes the description into this string, so it is called before the text
	// is put together.
	std::string primary;
	const float primaryRatio = session.PrimaryRatio(&primary);
	gear.Set("Marcia:", Figure(std::to_string(dyno.gear) + "ª") + "   rapporto totale " +
							Num(session.GearOverallRatio(dyno.gear), "0.00") + ":1\n(primaria " + primary + " = " +
							Num(primaryRatio, "0.00") + ")");

	// The figure has no colour tag, unlike the other readings, so that the label can take the
	// colour of the temperature band. The bar gets the same colour and is full at 250 °C: 125 °C
	// fills half of it.
	const float headC = diag.thermal.chtC;
	head.Set("Testata (CHT):", "<b>" + Num(headC, "0") + " °C</b>");
	head.value->SetColour(CylinderHeadThermal::BandColor(headC));
	chtFill->SetColour(CylinderHeadThermal::BandColor(headC));
	chtFill->SetFillAmount(Clamp01(headC / FullBarC));

	// The live value counts as soon as there is one. Before that, the mixture is worked out from
	// the build, so that a change of jet can be judged without a pull.
	const float mixture = diag.live.afr > 0 ? diag.live.afr : diag.EffectiveAfr(build.Afr());
	afr.Set("AFR:", Figure(Num(mixture, "0.0")) + "   (corretto 12,4–13,2)");

	// NaN stands for an unknown compression ratio. It needs isnan, as comparisons such as < and ==
	// are false for NaN.
	const float bar = diag.CompressionBar();
	if (std::isnan(bar))
		compression.Set("Compressione:", Figure("n.d.") + " (manca il rapporto di compressione del cilindro)");
	else
		compression.Set("Compressione teorica:",
						Figure(Num(bar, "0.0") + " bar") + "\n(RC " + Num(session.CompressionRatio(), "0.0") + ":1)");
	meanPressure.Set("PME", Figure(Num(diag.live.bmepBar, "0.0") + " bar"));

	// Above the limit the share goes in without Figure's markup, whose colour tag would hide the
	// yellow of the row. Exactly 5 % is still no warning.
	const bool slips = dyno.clutchSlipPct > SlipWarningPct;
	const std::string share = Num(dyno.clutchSlipPct, "0") + " %";
	slip.Set("Slittamento frizione:", (slips ? share : Figure(share)) + "   (tenuta " +
										  Num(build.clutchCapacityNm * diag.ClutchFactor(), "0.0") + " Nm)");
	// Set on every frame, so the row turns grey again when the slip is over.
	slip.SetColour(slips ? AllodolaUI::Yellow : Grey);

	const int size = session.CurrentJet();
	jetText->SetText(size >= 1 ? "Getto max " + std::to_string(size) : "Getto n.d.");
	advText->SetText("Anticipo " + Num(build.Advance(build.peakRpm), "0") + "°");
}

void DynoTelemetryUI::Widgets::ShowStatus(const WorkshopSession& session) {
	const RunPhase phase = session.dyno->phase;
	std::string text, reason;
	// The order of the branches is their priority: a failure, a running pull, a reason why none
	// can start, a finished pull. CanStart writes that reason into `reason`. The last condition
	// stores the diagnosis's warning in `text` and lets "Pronto" replace it only if it is empty.
	if (phase == RunPhase::Failed)
		text = "GUASTO: " + session.vehicle->failureCause;
	else if (phase == RunPhase::Running)
		text = "LANCIO IN CORSO – gas spalancato";
	else if (!session.dyno->CanStart(reason)) // also when parts came off since the last pull
		text = reason;
	else if (phase == RunPhase::Done)
		text = "Lancio completato: svita la candela per leggere la carburazione";
	else if (text = session.diag->WhatHolesThePiston(); text.empty())
		text = "Pronto: premi LANCIO";
	statusText->SetText(text);
	statusText->SetColour(phase == RunPhase::Failed ? AllodolaUI::Red : AllodolaUI::TextCol);
}

} // namespace Torvella::AllodolaSim
