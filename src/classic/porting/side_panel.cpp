// Beside the bore: what is measured, what it gives, and the tools.

#include "advisor/homologation_gate.h"
#include "classic/porting/dremel_screen.h"
#include "classic/shell/widgets.h"
#include "data/career/career_file.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/touch_scroll.h"

namespace Torvella {

using namespace Engine;
using UiKit::Tone;

static constexpr Colour White{1, 1, 1}, Above{1, 0.5f, 0.3f}, Within{0.5f, 1, 0.55f}, Warning{1, 0.6f, 0.15f};

static void Small(const std::string& text, Colour colour = White, const Gui::Style& style = GameApp::sSmall()) {
	TintedLabel(text, colour, style);
}
/// The same style, smaller where the panel is narrow: the measures have room for seven lines.
static Gui::Style Measure(Gui::Style style, float panelWidth) {
	constexpr float Narrow = 430;
	if (panelWidth < Narrow) style.text.size = 14;
	return style;
}
static bool Btn(const std::string& text, Tone tone, float height = 52) {
	return PadNav::Btn(text, UiKit::Btn(tone), {.height = height});
}
static std::string Whole(float value) { return std::to_string(RoundToInt(value)); }

void DremelScreen::DrawSide() {
	const Rect side = SideRect();
	UiKit::Panel(side);
	{
		// The braces close this area before the next one opens; otherwise the list would be laid
		// out inside it.
		const auto area = Gui::Area({side.x + 12, side.y + 8, side.width - 18, 150});
		DrawMeasures();
	}
	// Leaves room for the controls: the list ends at app.vh - 252, which is 22 units above the
	// stick and LAVORA at app.vh - 230. Whoever moves SideRect or JoyRect has to change this
	// figure too.
	const float height = side.height - 366;
	const auto area = Gui::Area({side.x + 12, side.y + 158, side.width - 18, height});
	auto list = TouchScroll::Begin(14, app.scroll2);
	PadNav::InScroll = true;
	DrawTimingAndGrade();
	DrawWayOfWorking();
	DrawTools();
	DrawEnd();
	PadNav::InScroll = false;
	list.End();
	PadNav::KeepVisible(app.scroll2, height);
}

void DremelScreen::DrawMeasures() {
	constexpr float Accuracy = BoreGrid::Px; // a port can't be cut finer
	const PortState& port = dremel.View();
	const Gui::Style style = Measure(app.sSmall(), SideRect().width);
	const auto line = [&](const std::string& text, Colour colour = White) { Small(text, colour, style); };
	Gui::Label("MISURE AL CALIBRO - " + Upper(port.name), Measure(UiKit::Header(), SideRect().width));
	line("Bordo alto dal piano: " + Number(port.roof, "0.000") + " mm (alzato " + Number(port.Raised(), "0.000") + ")");
	// The upper target may be passed by one cell before the colour warns, as the edge can't be
	// placed more finely. With a target of 30-32, a chord of 29 is white, 31 is green, and orange
	// begins above 32 plus a cell.
	line("Corda: " + Number(port.chord, "0.000") + " mm (orig. " + Number(port.origChord, "0.0") + ", obiettivo " +
			 Number(port.tgtChordMin, "0") + "-" + Number(port.tgtChordMax, "0") + ")",
		 port.chord > port.tgtChordMax + Accuracy ? Above
		 : port.chord >= port.tgtChordMin         ? Within
												  : White);
	// The same percentage that CheckRedLine compares with the limit, so the player can see the
	// hole coming.
	if (port.kind == PortKind::Exhaust)
		line("= " + Number(port.chord / dremel.d->boreMm * 100, "0.0") + "% dell'alesaggio (rottura oltre " +
			 Number(dremel.d->exhaustChordMaxPct, "0") + "%)");
	if (port.kind == PortKind::Transfer) {
		const float moved = port.ExhaustSideMoved();
		// Up to 0.05 mm the line stays white.
		line("Lato scarico spostato: " + Number(moved, "0.000") + " mm (va lasciato 0)", moved > 0.05f ? Above : White);
	}
	// Both angles are worked out from a roof's depth by the same sheet, so their difference is due
	// to the raising alone.
	line("Gradi: " + Number(dremel.d->Duration(port.roof), "0.0") + "° (di fabbrica " +
		 Number(dremel.d->Duration(port.origTop), "0.0") + "°)   Rosso = limite, Verde = obiettivo");
}

void DremelScreen::DrawTimingAndGrade() {
	app.Header("FASATURE");
	Small("Scarico " + Number(dremel.ExhaustDeg(), "0.0") + "° (orig. " + Number(dremel.OrigExhaustDeg(), "0.0") +
		  "°)   Travasi " + Number(dremel.TransferDeg(), "0.0") + "°");
	Small("Blowdown " + Number(dremel.BlowdownDeg(), "0.0") + "°");

	app.Header("RESA");
	const DremelBench::Grade grade = dremel.Quality();
	Small(grade.note);
	// The gain comes on top of the factory's 100: a maxGainPct of 20 reads 120%.
	Small("Resa sul potenziale: " + DremelBench::Pct(grade.workFraction) + " (max " +
		  Whole(100 + dremel.d->maxGainPct) + "%)");
	// Chatter is counted when the burr is pressed hard at low speed, skids when it is pressed
	// beyond SkidPressure without the jig. Until the first of them the line is left out.
	if (dremel.chatterEvents + dremel.slipEvents > 0)
		Small("Vibrazioni: " + std::to_string(dremel.chatterEvents) +
			  "   Scivolate: " + std::to_string(dremel.slipEvents));
}

/// The master's hint for the port in view.
static const char* Hint(PortKind kind) {
	switch (kind) {
	case PortKind::Exhaust:
		return "Maestro: sgrossa con la 9905 sferica, squadra gli angoli con la 9901, alza il cielo fino alla linea "
			   "verde, poi finisci col tamburo 407.";
	case PortKind::Transfer:
		return "Maestro: allarga solo verso l'esterno con la 9905, il lato scarico non si tocca. Raccorda e finisci "
			   "col tamburo 407.";
	// The boost port ends up here.
	default:
		return "Maestro: allarga il terzo travaso con la 9905 fino alla linea verde, angoli con la 9901, finitura col "
			   "407.";
	}
}

void DremelScreen::DrawWayOfWorking() {
	static const std::string Rule(AllodolaSim::HomologationGate::JigWarning);
	app.Header("MODO DI LAVORO");
	if (DremelBench::HasJig(app.save.get())) {
		if (Btn(dremel.assisted ? "Dima assistita (il Maestro ti guida)" : "Mano libera (certificabile)",
				dremel.assisted ? Tone::Normal : Tone::Primary)) {
			// May be switched in the middle of a cylinder. Switching alone leaves no mark: usedJig
			// is set in Remove, when a cell opens with the jig on.
			dremel.assisted = !dremel.assisted;
			if (dremel.assisted) app.Say(Rule);
		}
	} else {
		Small("Dima di Riscontro Cilindro/Carter mancante: senza dima si lavora solo a mano libera.");
		if (Btn("Acquista in Negozio: Dima di Riscontro", Tone::Go))
			app.BuyToolInShop(std::string(DremelBench::JigPartId));
	}
	// Free hand ends the section here, so the warning and the master's hint below belong to the
	// jig alone.
	if (!dremel.assisted)
		return Small(
			"Mano libera: nessun fermo, se superi la linea rossa dello scarico sfondi la luce e va riparata al "
			"TIG. Anche seguendo i consigli del Maestro il lavoro vale per il Certificato di omologazione.");

	// Made at the first draw and kept from then on, so the style isn't put together again in each
	// pass.
	static const Gui::Style& jigWarnStyle = *new Gui::Style([] {
		Gui::Style style = UiKit::Header();
		style.text.wrap = true;
		style.text.colour = Warning;
		return style;
	}());
	Gui::Label(Rule, jigWarnStyle);
	Small(Hint(dremel.View().kind));
}

void DremelScreen::DrawTools() {
	app.Header("UTENSILE DREMEL");
	// The kind is the index into all the Kind tables and into the pictures of BurrTex, so a new
	// burr needs its entry at the same place in each.
	for (int kind = 0; kind < DremelBench::Kinds; ++kind) {
		const std::string name = DremelBench::KindName[kind];
		if (DremelBench::HasBurr(app.save.get(), kind)) {
			if (Btn(name + "  d" + Number(DremelBench::KindDiaMm[kind], "0.0") + " mm",
					kind == dremel.burrKind ? Tone::Primary : Tone::Subtle))
				dremel.SetBurr(kind);
		} else if (Btn(name + " — manca: Acquista in Negozio", Tone::Go)) {
			app.BuyToolInShop(std::string(DremelBench::KindPartId[kind]));
		}
	}
	if (!dremel.BurrOwned()) Small(NoBurr, Warning);

	// Read after the buttons above, so that a burr chosen in this pass already brings its own
	// limit to the slider.
	const int maxRpm = DremelBench::KindMaxRpm[dremel.burrKind];
	Small(std::string("Uso: ") + DremelBench::KindUse[dremel.burrKind] + ". Gambo 3,2 mm, max " +
		  std::to_string(maxRpm) + " giri/min (scheda Dremel)");
	const std::string speed = "Giri: " + Whole(dremel.burrRpm) + " giri/min";
	constexpr float Slowest = 5000, Step = 5000;
	// Each press goes one step up, stops at the burr's limit and then starts again from the
	// slowest: with a limit of 12000 that is 5000, 10000, 12000, 5000.
	if (!Pad::Connected())
		Small(speed);
	else if (Btn(speed, Tone::Normal)) // a pad can't drag the slider
		dremel.burrRpm = dremel.burrRpm < float(maxRpm) ? std::min(dremel.burrRpm + Step, float(maxRpm)) : Slowest;
	// Runs with a pad as well and takes up the speed that the button has just set. Rounding to
	// whole thousands turns 12345 into 12000.
	dremel.burrRpm =
		1000 * float(RoundToInt(Gui::Slider(dremel.burrRpm, Slowest, float(maxRpm), {.height = 24}) / 1000));
	// GrindAt lets the burr skid from the same pressure on, though only in free hand.
	Small("Pressione: " + DremelBench::Pct(dremel.pressure) +
		  (dremel.pressure > DremelBench::SkidPressure ? "  (troppa: la fresa scappa)" : ""));
	// Doesn't go down to 0, because the pressure is a factor of the cutting speed: at 0 the burr
	// would take nothing away. The pad's trigger overwrites this value as long as it is pulled.
	dremel.pressure = Gui::Slider(dremel.pressure, 0.05f, 1, {.height = 24});
}

void DremelScreen::DrawEnd() {
	if (dremel.ruined) Small("PEZZO ROVINATO: " + dremel.ruinReason, {1, 0.25f, 0.2f});
	// A hole takes the place of the save button: GrindAt does nothing until RepairTig has cleared
	// it, so the weld is the way back to both cutting and saving.
	if (dremel.holed) {
		Small("LUCE SFONDATA: " + dremel.holeReason, {1, 0.45f, 0.2f});
		if (Btn("Saldatura TIG & Spianatura (" + std::to_string(DremelBench::TigRepairPrice) + " €)", Tone::Go))
			PayForTig();
	} else if (Btn(dremel.ruined ? "Scarta il cilindro" : "Termina e salva", dremel.ruined ? Tone::Danger : Tone::Go,
				   56)) {
		Finish();
	}
}

void DremelScreen::PayForTig() {
	// Paid first, so that without the money nothing changes and the hole stays. DrawEnd offers
	// this only while there is a hole, so RepairTig has something to fill.
	if (!app.save->TrySpend(DremelBench::TigRepairPrice, "acquisto officina"))
		return app.Say("Fondi insufficienti per la riparazione TIG");
	dremel.RepairTig();
	CenterBurr(); // where it was there may be wall now
	warnedAt = 0; // the weld isn't saved either
	app.Say("Saldatura TIG & Spianatura: " + std::to_string(DremelBench::TigRepairPrice) +
			" € scalati dal conto. Alluminio riportato e ripassato a misura: riprendi la lavorazione");
	// The money has been spent, so the save has changed even though the cylinder's new shape waits
	// for Finish.
	app.Dirty();
}

void DremelScreen::Finish() {
	// Commit and the share of work both need the item, so they come before it is let go; with the
	// item gone, Draw returns to the picking list.
	const bool written = dremel.Commit();
	const std::string worked = DremelBench::Pct(dremel.item->workFraction);
	dremel.item = nullptr;
	// Called for a ruined cylinder too. In the message below the ruin goes before a failed save,
	// so the player hears of the failure only when the work had been written to the cylinder.
	const bool saved = app.Dirty();
	app.Say(!written ? "Cilindro rovinato in modo irreversibile"
			: saved  ? "Lavorazione salvata: resa " + worked + " sul potenziale"
					 : "Salvataggio non riuscito: " + EncryptedLocalSaveManager::WhyNotSaved());
}

} // namespace Torvella
