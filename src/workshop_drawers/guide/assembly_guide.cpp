/*
 * Follows the player through one assembly phase and passes his work on to the session. CurrentNode
 * asks the session for the step at hand, and ChooseOption, InstallWithTorque and the hologram all
 * build on that answer. A choice is stored with the id of its node and counts only while that node
 * is still the current one. OnFrame drops choices that no longer hold and keeps the hologram in
 * step with the current node.
 */
#include "workshop_drawers/guide/assembly_guide.h"

#include "engine/core/scenes.h"
#include "workshop_drawers/guide/guide_window.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

// The guide is added to its node first, because GuideWindow needs it to build the window.
MasterMechanicHUD& MasterMechanicHUD::Build(Engine::Node& parent) {
	MasterMechanicHUD& guide = AllodolaUI::Rect(parent, "MasterMechanicHUD", {}).node().Add<MasterMechanicHUD>();
	guide.window = GuideWindow::Build(guide);
	return guide;
}

void MasterMechanicHUD::OnStart() { hologram = Engine::Scenes::First<HolographicGhost>(); }

void MasterMechanicHUD::OnFrame() {
	if (!WorkshopSession::Current()) return;
	const EngineBenchDirect* bench = EngineBenchDirect::Instance();
	const bool atBench = bench && bench->Active();
	// An answer holds for one step at one place. A part that comes off again is asked about anew.
	if (std::exchange(wasAtBench, atBench) != atBench || Choice() < 0) choice = -1;

	// Comes after the upkeep of the answer, which has to work without a hologram too.
	if (!hologram) return;
	const bool wanted = MasterMechanicAdvisor::Enabled() && !atBench;
	const NodePtr node = wanted ? CurrentNode() : nullptr;
	const std::string id = node ? node->id : "";
	// The hologram is asked only when the part changes. An empty id stands for none, and then Show
	// gets null.
	if (id == hologramFor) return;
	hologramFor = id;
	hologram->Show(node.get());
}

void MasterMechanicHUD::SetPhase(int phase) {
	// Phases run from 1 to 4, and a number outside is moved to the nearest. The answer is dropped
	// even if the phase stays the same.
	activePhase = std::clamp(phase, 1, 4);
	choice = -1;
}

NodePtr MasterMechanicHUD::CurrentNode() const {
	const SessionPtr session = WorkshopSession::Current();
	return session ? session->CurrentStep(activePhase) : nullptr;
}

int MasterMechanicHUD::Choice() const {
	const NodePtr node = choice < 0 ? nullptr : CurrentNode();
	// An answer for another node counts as none. OnFrame then clears it for good, so it can't come
	// back to life when the old node is current again.
	return node && node->id == choiceFor ? choice : -1;
}

void MasterMechanicHUD::ChooseOption(int option) {
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr node = CurrentNode();
	// A node implies a session, as CurrentNode gives null without one, so `session` can be used
	// below.
	if (!node) return;
	choice = option;
	choiceFor = node->id;
	session->Sfx(SoundCues::Clink);
}

void MasterMechanicHUD::InstallWithTorque(float nm) {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	const NodePtr node = CurrentNode();
	if (!node) return session->Message("Fase " + std::to_string(activePhase) + " completata");

	// A part with an orientation waits until the question is answered. A wrong answer doesn't stop
	// the mounting here: it goes on to Install and Tell as orientationOk = false.
	const int answer = Choice();
	if (node->HasOrientation() && answer < 0) return session->Message("Rispondi prima al Maestro: " + Question(*node));
	const bool orientationOk = !node->HasOrientation() || Right(*node, answer);
	const std::string name = node->displayName; // mounting may rename the node
	const InstallResult result = session->Install(*node, node->HasTorque() ? nm : 0, orientationOk);
	Tell(*session, *node, name, result, orientationOk);
}

void MasterMechanicHUD::RemoveLastInstalled() {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	NodePtr node;
	std::string progress;
	if (session->ReplacementActive()) {
		// The replacement plan decides what comes off, and the guide moves to that part's phase.
		node = session->NextReplacementRemoval();
		if (!node) return session->Message("Nessun pezzo libero da togliere nel piano di sostituzione");
		SetPhase(node->phase);
		const int total = session->ReplacementTotal();
		// Counted before the removal, hence the + 1: with 5 in all and 5 left, the first part is
		// "(1/5)".
		progress = " (" + std::to_string(total - session->ReplacementLeft() + 1) + "/" + std::to_string(total) + ")";
	} else {
		// The last installed node in the blueprint's order wins, whatever order the parts were
		// mounted in.
		for (const NodePtr& each : session->blueprint->Phase(activePhase))
			if (session->state->assembly->IsInstalled(each->id)) node = each;
		if (!node) return session->Message("Niente da smontare nella Fase " + std::to_string(activePhase));
	}
	std::string refusal;
	// Copied before Remove, as the message needs the name afterwards.
	const std::string name = node->displayName;
	session->Message(session->Remove(*node, refusal) ? "Smontato: " + name + progress : refusal);
}

} // namespace Torvella::AllodolaSim
