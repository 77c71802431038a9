/*
 * Works through the workshop's drawers and dialogues by the labels on screen, and leaves work on
 * parts to the mechanic. The session and the repair guide tell when a job is over. Loops over
 * parts are capped and throw when the cap is reached, so a job that gets stuck ends the test
 * instead of hanging it.
 */
#include "support/tuner.h"

#include <stdexcept>

#include "advisor/repair_routes.h"
#include "engine/ui/ui_transform.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

static constexpr int MostPresses = 2000; // for a whole engine

static const WorkshopSession& Session() { return *WorkshopSession::Current(); }

void Tuner::Open(std::string_view drawer) {
	game.Click(drawer);
	game.Seconds(0.5);
}

RunPhase Tuner::Pull() {
	if (!Node::FindActive("Lancio")) Open("BANCO PROVA");
	game.Click("LANCIO");
	game.Wait([] { return Session().dyno->phase != RunPhase::Running; }, 120);
	game.Frames(2);
	return Session().dyno->phase;
}

void Tuner::ConfirmProject(int horsepower) {
	constexpr float Least = 5, Most = 55;
	Open("NEGOZIO");
	if (!Node::FindActive("CvSlider")) game.Click("Consulente"); // he is still there from the last time
	const Rect slider = Node::FindActive("CvSlider")->Get<UiTransform>()->OnScreen();
	// Clicks at the share of the slider's width that matches the wish: 30 lies halfway between 5
	// and 55.
	game.Click({slider.x + slider.width * (float(horsepower) - Least) / (Most - Least), slider.Centre().y});
	game.Click("Conferma progetto");
	if (game.Sees("Adatta prima")) game.Click("Adatta prima");
	while (game.Sees("Completa i passi arancioni")) game.Click("Azione");
	if (game.Sees("Tutto pronto")) game.Click("SELEZIONA / MONTA SUL BANCO");
	game.Seconds(1);
}

void Tuner::FinishReplacement() {
	// Here a step with nothing to do is an error too, since the session still reports the
	// replacement as active.
	for (int presses = 0; Session().ReplacementActive(); ++presses)
		if (presses == MostPresses || !mechanic.Step()) throw std::runtime_error("the replacement leads nowhere");
	BuildUp();
}

void Tuner::BuildUp() {
	mechanic.TakeApart(false);
	for (int presses = 0; mechanic.Step(); ++presses)
		if (presses == MostPresses) throw std::runtime_error("the engine is never complete");
}

// Goes down until the lean warning shows, then the given number of steps further: 2 means two more
// presses after the warning.
void Tuner::JetDown(int steps) {
	Open("REPARTI");
	while (!game.Sees("MAGRA: sul rettilineo scalda e grippa")) game.Click("Getto −1");
	while (steps-- > 0) game.Click("Getto −1");
}

void Tuner::MendSeizure() {
	game.Click("IconaConsiglioMaestro");
	game.Click("Guidami alla riparazione");
	FollowRepairGuide();
	if (Node::FindActive("MandaInRettifica")) game.Click("MandaInRettifica");
	game.Click("RettificaCilindro");
	BuildUp();
}

void Tuner::FollowRepairGuide() {
	for (int presses = 0; RepairGuide::Active(); ++presses) {
		if (presses == MostPresses) throw std::runtime_error("the repair guide leads nowhere");
		game.Seconds(0.5);
		const RepairGuide::Step* step = RepairGuide::CurrentStep();
		// A step without a part is a control to click; one with a part goes to the mechanic. With
		// no current step, the loop just waits another half second.
		if (step && step->nodeId.empty())
			game.Click(step->target);
		else if (step)
			mechanic.Step();
	}
}

} // namespace Torvella::Tests
