// The dyno's graph, gauges, levers and settings.

#include "classic/dyno/dyno_screen.h"
#include "classic/shell/widgets.h"
#include "data/career/career_file.h"
#include "engine/core/format.h"
#include "ui_input/kits/guide.h"

namespace Torvella {

using namespace Engine;
using UiKit::Tone;

static constexpr Colour Orange{1, 0.6f, 0.1f}, Red{1, 0, 0}, Green{0.3f, 0.9f, 0.35f}, White{1, 1, 1};
static constexpr Colour PowerInk{1, 0.55f, 0.1f}, TorqueInk{0.3f, 0.8f, 1};

// Each size gets its style once, as a copy of the skin's label at that moment. References stay
// valid while the map grows, since its nodes don't move. The map is never freed, so no style is
// destroyed while the program exits.
static const Gui::Style& Bold(float size) {
	static std::map<float, Gui::Style>& styles = *new std::map<float, Gui::Style>;
	const auto [place, isNew] = styles.try_emplace(size, Gui::GetSkin().label);
	if (isNew) {
		place->second.text.size = size;
		place->second.text.bold = true;
		place->second.text.anchor = TextAnchor::UpperCentre;
	}
	return place->second;
}

// Cached like `Bold`, by tone; it differs from `Centred` only in the upper limit for fitted text.
static const Gui::Style& Big(Tone tone) {
	static std::map<Tone, Gui::Style>& styles = *new std::map<Tone, Gui::Style>;
	const auto [place, isNew] = styles.try_emplace(tone, Centred(tone));
	if (isNew) place->second.text.bestFitMax = 24;
	return place->second;
}

static std::string Percent(float part) { return std::to_string(RoundToInt(part * 100)) + "%"; }

void DynoScreen::Draw() {
	if (app.Back()) return;
	if (!rig) return EnterDyno();
	// After a failure the measurements come back even if the panel was open, so jet and ignition
	// can't be moved on a broken engine.
	if (dynoAdjust && !Failed()) {
		DynoAdjustPanel(); // in the place of what is measured
	} else {
		DrawGraph();
		DrawPeak();
		DrawGauges();
	}
	DrawLevers();
	DrawControls();
	// Asked again because `DrawControls` can change to the garage screen, and `Left` drops the rig
	// that `DrawMessage` reads.
	if (rig) DrawMessage();
}

// What is measured

Rect DynoScreen::Graph() const { return {190, 120, 0.52f * app.vw, 250}; }

void DynoScreen::DrawGraph() const {
	constexpr float LeastCv = 6, LeastNm = 8; // so that a weak engine's curve stays low
	constexpr Colour Faint{1, 1, 1, 0.12f};
	const Rect graph = Graph();
	const float bottom = graph.Max().y;
	// Rounded up to a full thousand: a red line at 8500 gives an axis to 9000, one at 9000 stays
	// there without a margin.
	const float rpmRange = 1000 * std::ceil(rig->b->redlineRpm / 1000);
	// The nominal power counts too, so the axis has a sensible height before the first run. A peak
	// of 7 with a nominal 9 gives 1.2 * 9 = 10.8, so 11.
	const float cvRange = std::max(LeastCv, std::ceil(1.2f * std::max(rig->peakWheelCv, rig->b->nominalCV)));
	// Here the least value goes in before the margin, so the axis never ends below 1.25 * 8 = 10
	// Nm.
	const float nmRange = std::ceil(1.25f * std::max(rig->peakWheelNm, LeastNm));
	const auto across = [&](float rpm) { return graph.x + graph.width * rpm / rpmRange; };

	GameApp::Panel(graph);
	// The two edges get no line: an axis to 9000 has lines and numbers from 1 to 8.
	for (int k = 1; k < int(rpmRange / 1000); ++k) {
		const float x = across(1000 * float(k));
		Gui::Fill({x, graph.y, 1, graph.height}, Faint);
		Gui::Label({x - 12, bottom, 40, 20}, std::to_string(k), GameApp::sSmall());
	}
	// These heights cut the graph, from 120 to 370, into five bands of 50. They are fixed numbers
	// and have to move with `Graph`.
	for (const float y : {170.f, 220.f, 270.f, 320.f}) Gui::Fill({graph.x, y, graph.width, 1}, Faint);
	// Power and torque share the area but each has its own scale, so where the dots cross means
	// nothing. With 11 CV at the top, 5.5 CV lies 125 above the bottom.
	for (const auto& [rpm, cv] : rig->wheelCvByRpm)
		GameApp::Dot(across(float(rpm)), bottom - graph.height * cv / cvRange, PowerInk);
	for (const auto& [rpm, nm] : rig->wheelNmByRpm)
		GameApp::Dot(across(float(rpm)), bottom - graph.height * nm / nmRange, TorqueInk);
	// The revs are clamped to the axis, so that the marker stays inside the graph when the engine
	// overshoots.
	Gui::Fill({across(std::clamp(rig->rpm, 0.f, rpmRange)), graph.y, 2, graph.height}, {1, 1, 1, 0.5f});
	Gui::Label({graph.x + 8, graph.y + 4, graph.width - 16, 24},
			   "CV alla ruota (arancio, 0-" + Number(cvRange, "0") + ")   Nm motore (azzurro, 0-" +
				   Number(nmRange, "0") + ")   giri x1000",
			   GameApp::sSmall());
}

void DynoScreen::DrawPeak() const {
	std::string text =
		"Curva: si registra a gas spalancato, frizione rilasciata, in marcia. Di solito si tira in 4a da "
		"3000 giri al limitatore.";
	// Up to 0.1 CV counts as no run yet, and the instructions stay. The shaft figure is the
	// wheel's divided by the drivetrain's efficiency: 8.5 CV at 0.85 would show as 10.
	if (rig->peakWheelCv > 0.1f)
		text = "Max ruota: " + Number(rig->peakWheelCv, "0.00") + " CV @ " + Number(rig->peakWheelCvRpm, "0") +
			   "   coppia " + Number(rig->peakWheelNm, "0.0") + " Nm @ " + Number(rig->peakWheelNmRpm, "0") +
			   "   (albero ~" + Number(rig->peakWheelCv / rig->v->drivetrainEfficiency, "0.0") +
			   " CV)   marcia di prova: " + std::to_string(rig->runGear);
	Gui::Label({190, 388, Graph().width, 50}, text, GameApp::sSmall());
}

void DynoScreen::DrawGauges() const {
	constexpr float Near = 0.85f; // of the red line
	// The panel takes what the graph leaves, up to 20 from the right edge. On a canvas 1280 wide
	// the graph ends at 855.6, so the panel starts at 869.6 and is 390.4 wide.
	const float left = Graph().Max().x + 14;
	const Rect panel{left, 120, app.vw - 20 - left, 250};
	const Rect bar{panel.x + 12, 134, panel.width - 24, 26};
	const float redline = rig->b->redlineRpm;
	const float range = 1000 * std::ceil(redline / 1000);
	GameApp::Panel(panel);
	Gui::Fill(bar, {0.15f, 0.15f, 0.15f});
	// The limiter's red wins over the revs. Orange begins above 85% of the red line, so above 6800
	// for one at 8000.
	Gui::Fill({bar.x, bar.y, bar.width * Clamp01(rig->rpm / range), bar.height}, rig->limiter ? Red
																				 : rig->rpm > Near * redline
																					 ? Orange
																					 : Colour(0.2f, 0.85f, 0.3f));
	// The mark stands at the red line's own place on the rounded axis: 8500 of 9000 is about 94%
	// of the bar.
	Gui::Fill({bar.x + bar.width * redline / range, 130, 3, 34}, Red);
	DrawReadings(bar);
}

void DynoScreen::DrawReadings(Rect inside) const {
	// Indexed with the value of `TempBand`, so the order here must be that of the enum.
	static constexpr const char* Bands[] = {"Cold", "Optimal", "Hot", "Critical"};
	const float half = inside.width / 2;
	const auto line = [&](float y, const std::string& text) {
		Gui::Label({inside.x, y, inside.width, 24}, text, GameApp::sSmall());
	};
	Gui::Label({inside.x, 162, half, 56}, Number(rig->rpm, "0"), Bold(40));
	Gui::Label({inside.x + half, 162, half, 56}, rig->gear > 0 ? std::to_string(rig->gear) : "N", Bold(40));
	Gui::Label({inside.x, 216, half, 24}, "giri/min", Bold(16));
	Gui::Label({inside.x + half, 216, half, 24}, "marcia", Bold(16));
	Gui::Label({inside.x, 244, inside.width, 30},
			   Number(rig->SpeedKmh(), "0") + " km/h   " + Number(rig->wheelCvNow, "0.0") + " CV ruota", Bold(22));

	const TempBand band = rig->thermo.Band();
	{
		// The block ends the tint, so that only the temperature is coloured and not the lines
		// below it.
		const Tint tint(band == TempBand::Critical ? Red : band == TempBand::Hot ? Orange : White);
		line(278, "Testa cilindro " + Number(rig->thermo.engineTempC, "0") + " °C  (" + Bands[size_t(band)] + ")");
	}
	line(304, std::string(rig->engineOn ? "Motore acceso" : "Motore spento") +
				  (rig->clutchSlipping ? "  |  frizione slitta" : "") + (rig->limiter ? "  |  LIMITATORE" : ""));
	const float pulled = rig->clutchPulled;
	// The rig stores how far the clutch is pulled, but the text tells how far it is released: 0.3
	// pulled shows as 70%. Close to either end a word takes the place of the number.
	line(330, "AFR " + Number(rig->b->Afr(), "0.0") + "   gas " + Percent(rig->throttle) + "   frizione " +
				  (pulled > 0.95f   ? "tirata"
				   : pulled < 0.05f ? "rilasciata"
									: Percent(1 - pulled)));
}

// The controls

static void Lever(Rect at, float value, const char* title, const char* top, const char* bottom, Colour colour) {
	GameApp::Panel(at);
	// The bar grows from the bottom and keeps 10 free at both ends. In a zone from 380 to 700 a
	// value of 0.5 fills 150, with its edge at 540, the middle of the zone.
	const float height = (at.height - 20) * value, edge = at.Max().y - 10 - height;
	Gui::Fill({at.x + 10, edge, at.width - 20, height}, colour.WithAlpha(0.55f));
	Gui::Fill({at.x + 6, edge - 3, at.width - 12, 6}, colour);
	Gui::Label({at.x, at.y + 8, at.width, 28}, title, Bold(20));
	Gui::Label({at.x + 16, at.y + 34, at.width - 32, 22}, top, GameApp::sSmall());
	Gui::Label({at.x + 16, at.Max().y - 30, at.width - 32, 22}, bottom, GameApp::sSmall());
}

void DynoScreen::DrawLevers() const {
	Lever(ClutchZone, rig->clutchPulled, "FRIZIONE", "tirata", "rilasciata", {0.3f, 0.6f, 1});
	Lever(GasZone(), rig->throttle, "GAS", "tutto", "chiuso", Green);
}

void DynoScreen::DrawControls() {
	// Those that `ReadPointers` reads are only drawn here.
	Gui::Button(RShiftDn, "MARCIA\n-", Big(Tone::Normal));
	Gui::Button(RShiftUp, "MARCIA\n+", Big(Tone::Normal));
	if (rig->engineOn)
		Gui::Button(RStartStop, "SPEGNI MOTORE", Big(Tone::Normal));
	else
		Gui::Button(RStartStop, "AVVIA MOTORE", Big(Tone::Go));
	Gui::Button(RollerBrake, "FRENO RULLO", Centred(rig->rollerBrake ? Tone::Danger : Tone::Normal));

	// From here on the buttons act on their own result, unlike the ones above, whose presses come
	// from `PressAt`.
	if (Gui::Button({540, 470, 200, 50}, "Nuova prova", Centred(Tone::Normal))) rig->ResetCurve();
	if (Gui::Button({540, 528, 200, 50}, dynoAdjust ? "Chiudi regolazioni" : "Regolazioni", Centred(Tone::Normal)))
		dynoAdjust = !dynoAdjust;
	// `Dirty` is called for its result as well: it decides between the confirmation and the reason
	// for the failure.
	if (Gui::Button({540, 586, 200, 44}, "Salva", Centred(Tone::Normal)))
		app.Say(app.Dirty() ? "Regolazioni salvate"
							: "Salvataggio non riuscito: " + EncryptedLocalSaveManager::WhyNotSaved());
	// The help button is drawn only after a failure, because the first condition ends the method
	// otherwise. What follows runs only on its press.
	if (!Failed() || !Gui::Button({750, 470, 190, 108}, "AIUTO\nRIPARAZIONE", Big(Tone::Danger))) return;
	app.SetScr(GameApp::Scr::Garage);
	Guide::StartFor(app.ov->Failure(), app.ov->failureCause);
}

void DynoScreen::DrawMessage() const {
	std::string text = rig->message;
	if (Pad::Connected())
		text += "\nJoystick: RT gas, LB frizione, RB/B marce, X freno rullo, Select avvia, R3 nuova prova";
	const Colour ink = Failed() ? Colour{1, 0.4f, 0.3f} : Colour{1, 0.85f, 0.4f};
	const Tint tint(ink);
	Gui::Label({200, 640, app.vw - 410, 60}, text, GameApp::sSmall());
}

// The settings

void DynoScreen::DynoAdjustPanel() {
	const Rect panel{190, 120, app.vw - 210, 250};
	GameApp::Panel(panel);
	const auto area = Gui::Area({panel.x + 14, panel.y + 10, panel.width - 28, panel.height - 20});
	Gui::Label("Regolazioni carburazione e accensione (si applicano subito al banco)");
	AdjustJet();
	if (app.B()->programmable)
		AdjustIgnition();
	else
		Gui::Label("Accensione di serie ad anticipo fisso: per regolare la curva serve un'accensione programmabile.",
				   GameApp::sSmall());
}

void DynoScreen::AdjustJet() {
	const auto row = Gui::Row();
	float& jet = app.ov->jetRatio;
	Gui::Label("Getto/trim " + Number(jet, "0.00") + "  (AFR " + Number(app.B()->Afr(), "0.0") + ")",
			   Gui::GetSkin().label, {.width = 280});
	const float moved = Gui::Slider(jet, 0.8f, 1.25f, {.width = 300});
	// An untouched slider must not rebuild the rig in every frame, so tiny differences count as no
	// move.
	if (std::abs(moved - jet) <= 0.001f) return;
	// Stored in hundredths: a slider at 1.037 sets 1.04. `jet` refers to the vehicle's own value,
	// so this changes the owned scooter, and the rig must be rebuilt after it.
	jet = float(RoundToInt(moved * 100)) / 100;
	RebuildRig();
}

void DynoScreen::AdjustIgnition() {
	Gui::Label("Curva di anticipo (gradi; tra parentesi il valore ottimale MBT)", GameApp::sSmall());
	IgnitionCurveData& curve = app.ov->ignition;
	const auto row = Gui::Row();
	for (int i = 0; i < curve.PointCount(); ++i) {
		const float rpm = curve.rpm[size_t(i)], advance = curve.advanceDeg[size_t(i)];
		// The points share the width evenly: on a canvas 1280 wide, seven points would get 120
		// each.
		const auto column = Gui::Column({.width = (app.vw - 440) / float(curve.PointCount())});
		Gui::Label(Number(rpm, "0"), GameApp::sSmall());
		const float moved = Gui::Slider(advance, IgnitionCurveData::MinAdvance, IgnitionCurveData::MaxAdvance);
		Gui::Label(Number(advance, "0.0") + " (" + Number(app.B()->MbtAdvance(rpm), "0") + ")", GameApp::sSmall());
		if (std::abs(moved - advance) <= 0.05f) continue;
		// Stored in half degrees: 17.3 doubles to 34.6, rounds to 35 and becomes 17.5.
		curve.SetPoint(i, float(RoundToInt(moved * 2)) / 2);
		RebuildRig();
	}
}

} // namespace Torvella
