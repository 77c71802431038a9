/*
 * Keeps one repair guide at a time: the list of steps lives here, the progress in the header's
 * Active, Step, Title and Explanation. Starting a guide replaces the list, and Done moves on when
 * the reported id fits the current step, ending the guide after the last one. Texts, targets and
 * the choice of which button gets an arrow all come from Now, so they change together when Step
 * does.
 */
#include "ui_input/kits/guide.h"

#include "engine/core/clock.h"
#include "engine/gui/gui.h"

namespace Torvella::Guide {

using namespace Engine;

namespace {

// A step with both targets empty is completed by no id: it stays up until Stop or the start of
// another guide.
struct GuideStep {
	std::string text;
	std::string menuTarget; // the button that completes it
	std::string partTarget; // the node to look for; then "fine" completes it
};
std::vector<GuideStep> steps;

std::vector<GuideStep> StepsFor(EngineFailure failure) {
	switch (failure) {
	case EngineFailure::Seizure:
		return {
			{"Premi SMONTA / MONTA: ti mostro dove si trova il pezzo danneggiato.", "smonta", ""},
			{"Il pezzo e' il CILINDRO con il pistone (freccia rossa). Per arrivarci si toglie: cofano destro, cuffia "
			 "del cilindro, testata. Poi premi FINE.",
			 "", "ALD_cilindro"},
			{"Premi RIPARA: cilindro e pistone vengono ripristinati. Prima di riprovare, sistema la causa (vedi "
			 "sopra).",
			 "ripara", ""}};
	case EngineFailure::ConRod:
		return {{"Premi SMONTA / MONTA: ti mostro dove si trova l'albero motore.", "smonta", ""},
				{"L'albero motore con la biella e' dentro i carter (freccia rossa). Poi premi FINE.", "",
				 "ALD_albero_motore"},
				{"Premi RIPARA per sostituire albero e biella. Non tenere il motore al limitatore.", "ripara", ""}};
	default:
		return {
			{"Il pezzo rotto e' interno al blocco motore e non e' ancora smontabile in 3D: premi RIPARA nel pannello "
			 "officina.",
			 "ripara", ""},
			{"Fatto. Prima di riprovare correggi la causa indicata sopra.", "", ""}};
	}
}

const GuideStep& Now() {
	// Returned when no guide runs, so callers get empty texts and targets without asking for
	// Active first.
	static const GuideStep none;
	return Active && Step < StepCount() ? steps[size_t(Step)] : none;
}

void Start(const std::string& title, const std::string& explanation, std::vector<GuideStep> newSteps) {
	Active = true;
	Step = 0;
	Title = title;
	Explanation = explanation;
	steps = std::move(newSteps);
}

} // namespace

std::string Describe(EngineFailure failure) {
	switch (failure) {
	case EngineFailure::Seizure:
		return "Motore grippato: il pistone si e' incollato al cilindro";
	case EngineFailure::ConRod:
		return "Biella rotta (albero motore danneggiato)";
	case EngineFailure::ClutchMelt:
		return "Frizione bruciata: i dischi non trasmettono piu' la coppia";
	case EngineFailure::CrossShaft:
		return "Crociera del cambio rotta: le marce scappano";
	case EngineFailure::GearboxStrip:
		return "Cambio spogliato: denti degli ingranaggi rovinati";
	default:
		return "";
	}
}

// A failure that Describe has no words for changes nothing, and a guide already running goes on.
// Clutch, cross shaft and gearbox have titles of their own but share the default steps.
void StartFor(EngineFailure failure, const std::string& cause) {
	const std::string title = Describe(failure);
	if (!title.empty()) Start(title, "Causa: " + (cause.empty() ? "non registrata" : cause), StepsFor(failure));
}

void StartAdvice(const std::string& title, const std::string& explanation, const std::string& menuTarget,
				 const std::string& step) {
	Start(title, explanation, {{step, menuTarget, ""}});
}

void Stop() {
	Active = false;
	steps.clear();
}

// A seizure guide waits for "smonta", "fine" and "ripara" in turn: Step goes from 0 to 3, which
// equals the count, and Stop runs. An id that does not fit leaves the step as it is.
void Done(std::string_view id) {
	if (!Active) return;
	const GuideStep& step = Now();
	if ((!step.menuTarget.empty() && id == step.menuTarget) || (id == "fine" && !step.partTarget.empty())) ++Step;
	// `step` refers into the list that Stop clears, so it must not be read after this.
	if (Step >= StepCount()) Stop();
}

int StepCount() { return int(steps.size()); }
std::string CurrentText() { return Now().text; }
std::string MenuTarget() { return Now().menuTarget; }
std::string PartTarget() { return Now().partTarget; }

// Arrows

static constexpr Colour Red{1, 0.15f, 0.1f};
// Folding the sine gives two beats per wave, each from 0 to 1 and back, one every pi / 6 or about
// 0.52 of the clock's units.
static float Pulse() { return float(std::abs(std::sin(6 * Clock::UnscaledTime()))); }

static void Mark(Rect at, std::string_view text, float size, Colour colour) {
	// A copy, so the changes below do not reach the skin's own label style.
	Gui::Style style = Gui::GetSkin().label;
	style.text.size = size;
	style.text.bold = true;
	style.text.anchor = TextAnchor::MiddleCentre;
	style.text.colour = colour;
	Gui::Label(at, text, style);
}

void ArrowAt(Rect at, bool fromLeft) {
	constexpr float Room = 60; // for the arrow and its way; a row of a list has none beside it
	const float away = 10 * Pulse(), middle = at.y + at.height / 2;
	// Pulled inwards so that the arrow fits at full swing: right + 6 + 10 + its width of 44 is
	// right + 60, just the room kept. The frame below still follows the true rect.
	const float left = std::max(at.x, Gui::Visible().x + Room);
	const float right = std::min(at.x + at.width, Gui::Visible().x + Gui::Visible().width - Room);
	const float x = fromLeft ? left - 50 - away : right + 6 + away;
	Mark({x, middle - 18, 44, 36}, fromLeft ? "▶" : "◀", 34, Red);

	constexpr float Width = 3;
	const Colour frame = Red.WithAlpha(0.9f);
	// The upper and lower strips take the corners and the side strips only the height between, so
	// the translucent red does not overlap itself.
	Gui::Fill({at.x - Width, at.y - Width, at.width + 2 * Width, Width}, frame);
	Gui::Fill({at.x - Width, at.y + at.height, at.width + 2 * Width, Width}, frame);
	Gui::Fill({at.x - Width, at.y, Width, at.height}, frame);
	Gui::Fill({at.x + at.width, at.y, Width, at.height}, frame);
}

void ArrowDownTo(Vec2 point, std::string_view label) {
	const float above = 14 * Pulse();
	Mark({point.x - 30, point.y - 80 - above, 60, 60}, "▼", 46, Red);
	Mark({point.x - 150, point.y - 112 - above, 300, 30}, label, 18, {1, 1, 1});
}

void Mark(std::string_view id) { MarkRect(id, Gui::LastRect()); }
void MarkRect(std::string_view id, Rect at) {
	// Immediate GUI code also runs for events other than painting. The check for an empty id
	// matters because the target is empty too when no button is awaited, and the two would match.
	if (Gui::Repainting() && !id.empty() && id == Now().menuTarget) ArrowAt(at, false);
}

} // namespace Torvella::Guide
