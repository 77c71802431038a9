/*
 * Follows one hold of the wrench from press to release. BeginTorque checks whether the part may be
 * worked and sets the starting torque, TickTorque moves it on each frame, and ReleaseTorque mounts
 * the part or keeps it as partly tightened. Loosening ends by itself in Loosen when the torque
 * reaches zero. The hold lasts while torqueNode is not empty, so each way out has to clear it.
 */
#include "engine/core/clock.h"
#include "ui_input/input/input_adapter.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/wrench.h"
#include "workshop_scene/engine_stand/engine_block_view.h"

/// The torque wrench: the longer it is held, the tighter (or looser) the thread. In the right window it clicks; what
/// happens is decided when the player lets go.
namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float RatchetS = 14.0f / 60; // from one sound of the ratchet to the next

static void Rumble(float low, float high, float seconds) {
	CrossPlatformInputAndUIAdapter::I().Rumble(low, high, seconds);
}

void EngineBenchDirect::BeginTorque(const PartNode& node, bool loosen) {
	const SessionPtr session = WorkshopSession::Current();
	if (!loosen) {
		// A part that lies loose must first be put in its seat by hand. Scooter parts have no
		// loose copy and go straight to the rule check.
		if (AreaOf(node.id) != BenchAreas::Scooter && placed != node.id && HasLoose(node))
			return session->Message("Prima prendi il pezzo (verde) e imboccalo nella sede (blu)");
		if (std::string reason; !session->CanInstall(node, reason)) return session->Message(reason);
		// A part that was left partly tightened goes on from the torque it had reached.
		torqueStart = partialNode == node.id ? partialNm : 0;
	} else {
		const InstalledPtr record = session->state->assembly->Get(node.id);
		// Starts at the higher of the specified and the applied torque: with 10 specified and 14
		// applied it starts at 14. A part recorded with 0 Nm still takes some time to unscrew.
		torqueStart = std::max(node.HasTorque() ? node.TorqueSpecNm() : 6, record ? record->appliedTorqueNm : 0);
	}
	torqueNode = node.id;
	torqueLoosen = loosen;
	buzzed = false;
	torqueNm = torqueStart;
	session->Sfx(SoundCues::Ratchet);
}

void EngineBenchDirect::TickTorque() {
	if (torqueNode.empty()) return;
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr node = session->blueprint->Find(torqueNode);
	if (!node) return torqueNode.clear();
	if (torqueLoosen) return Loosen(*node);

	torqueNm += TorqueWrench::TighteningRate(*node, torqueNm) * Clock::FrameTime();
	// The flag limits the click to one for each hold, although the torque stays in the window for
	// several frames.
	if (!buzzed && TorqueWrench::InWindow(*node, torqueNm)) {
		buzzed = true;
		Rumble(0.9f, 1, 0.28f);
		session->Sfx(SoundCues::Click);
	}
	if (torqueNm > node->torqueSpecNmMax) Rumble(0.4f, 0.2f, 0.05f);
	if (EngineBlockView* view = places.View())
		view->TightenPreview(node->id, node->HasTorque() ? torqueNm / node->torqueSpecNmMax : 1);
}

void EngineBenchDirect::Loosen(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	const float rate = TorqueWrench::LooseningRate(torqueStart); // Nm/s
	// Torque lost divided by the rate is the time held, and this counts the whole ratchet
	// intervals in it. At 10 Nm/s, going from 30 to 27.5 takes 0.25 s, which is one interval of
	// about 0.233 s.
	const auto clicks = [&] { return int((torqueStart - torqueNm) / rate / RatchetS); };
	const int before = clicks();
	torqueNm = std::max(0.f, torqueNm - rate * Clock::FrameTime());
	if (torqueNm > 0) {
		if (clicks() > before) session->Sfx(SoundCues::Ratchet);
		return;
	}
	// Cleared before the removal, so that letting go afterwards is not taken for giving up too
	// early.
	torqueNode.clear();
	std::string reason;
	const std::string name = node.displayName; // removing may rename the node
	if (!session->Remove(node, reason)) return session->Message(reason);
	session->Message("Svitato e tolto: " + name);
	Rumble(0.5f, 0.6f, 0.12f);
}

void EngineBenchDirect::ReleaseTorque() {
	const SessionPtr session = WorkshopSession::Current();
	// The exchange ends the hold before anything is decided, so all the returns below leave no
	// node behind.
	const NodePtr node = session ? session->blueprint->Find(std::exchange(torqueNode, "")) : nullptr;
	if (!node) return torqueNode.clear();
	if (torqueLoosen) return session->Message(node->displayName + ": non ancora sbloccato, continua a tenere premuto");
	if (torqueNm < 0.5f) return session->Message("Tieni premuto sull'arancione per serrare");

	const bool below = node->HasTorque() && torqueNm < node->torqueSpecNmMin;
	// Too low a torque is kept for the next hold if the garage has no torque wrench for it.
	// Otherwise the part goes on with the torque reached, even when that is outside the window.
	if (below && session->garage && !session->garage->TorqueWrenchFor(torqueNm)) {
		partialNode = node->id;
		partialNm = torqueNm;
		return session->Message(node->displayName + ": solo accostato (" + AllodolaUI::Num(torqueNm, "0.0") +
								" Nm). Tieni di nuovo premuto sull'ARANCIONE per serrarlo");
	}
	InstallNode(*node, torqueNm);
}

} // namespace Torvella::AllodolaSim
