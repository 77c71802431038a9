#include "workshop_scene/engine_stand/engine_block_view.h"

#include <unordered_set>

#include "engine/core/clock.h"
#include "workshop_rules/economy/engine_rack.h"

/// How the engine on its stand follows the session: what is on shows there, what is off lies on the trolley, and what
/// changes flies from one to the other.
namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float AnimS = 0.75f, NutAnimS = 1.1f; // duration of a flight, s; longer for what is screwed in
static constexpr float CarryShare = 0.55f;             // of the way: the arc through the air, then the straight fitting
static constexpr float CarryHeight = 0.12f;            // m, also of a part in the player's hand
static constexpr float HandPlacedOut = 0.18f;          // of the approach, by which a part not yet tightened stands off

using NodeIds = std::unordered_set<std::string_view>;

/// The nodes that are on. Without a session all parts are; parts that no node mounts always are.
static std::optional<NodeIds> InstalledNodes(const WorkshopSession* session) {
	if (!session || !session->state || !session->state->assembly) return std::nullopt;
	NodeIds ids;
	for (const InstalledPtr& record : session->state->assembly->installed)
		if (record) ids.insert(record->nodeId);
	return ids;
}

void EngineBlockView::Sync(bool snap) {
	const SessionPtr session = WorkshopSession::Current();
	ApplySeizedLook(session.get());
	const EngineModule3Spec::VariantSet* variants = ActiveVariants(session.get());
	const std::optional<NodeIds> on = InstalledNodes(session.get());
	const bool isGone = session && EngineRack::IsStandEmpty(*session->save, *session->vehicle);

	for (Inst& inst : parts) {
		if (isGone || !EngineModule3Spec::VariantVisible(&inst.p, variants)) {
			if (inst.variantOn || snap) Hide(inst);
			continue;
		}
		const bool installed = !on || inst.p.node.empty() || on->contains(inst.p.node);
		const bool cameIntoView = !inst.variantOn;
		const bool justTightened = installed && !inst.installed && inst.handPlaced;
		inst.variantOn = true;
		if (cameIntoView || snap || justTightened) {
			if (justTightened) inst.held = inst.handPlaced = false;
			inst.installed = installed;
			inst.t = 1;
			inst.dir = 0;
			Apply(inst);
			continue;
		}
		if (inst.installed != installed) {
			inst.installed = installed;
			inst.held = inst.handPlaced = false;
			inst.t = 0;
			inst.dir = installed ? 1 : -1;
			if (inst.pivot) inst.pivot->SetActive(true);
		}
		if (inst.dir == 0) continue;
		inst.t = std::min(1.f, inst.t + Clock::FrameTime() / (inst.p.Threaded() ? NutAnimS : AnimS));
		Animate(inst);
		if (inst.t < 1) continue;
		inst.dir = 0;
		Apply(inst);
	}
}

void EngineBlockView::ForceSync() {
	if (built) Sync(true);
}

// ----------------------------------------------------------------------------------------------- one part's state

void EngineBlockView::ShowMounted(const Inst& inst, bool on) {
	for (const Handle<MeshRenderer>& renderer : inst.mountedR)
		if (renderer && renderer->Enabled() != on) renderer->SetEnabled(on);
	InteractivePartAnchorSystem::SetMountedOn(inst.anchorPt ? &*inst.anchorPt : nullptr, on);
}

/// The scooter has another version of the part, or no engine.
void EngineBlockView::Hide(Inst& inst) {
	inst.variantOn = false;
	inst.dir = 0;
	ShowMounted(inst, false);
	if (inst.pivot) inst.pivot->SetActive(false);
}

/// Shows a part that is not on its way.
void EngineBlockView::Apply(Inst& inst) {
	const bool onEngine = inst.installed || !inst.pivot;
	ShowMounted(inst, onEngine);
	if (!inst.pivot || !inst.loose) return;
	inst.loose->SetLocalPose(inst.looseLocalPos, inst.looseLocalRot);
	inst.pivot->SetActive(!onEngine);
	if (onEngine) return;
	if (inst.handPlaced)
		Pose(inst, HandPlacedOut, 1);
	else if (inst.held)
		inst.loose->SetPosition(inst.loose->Position() + Up * CarryHeight);
}

/// Where the loose copy is on its last straight move: `out` of the approach away from its place, and with a share of
/// its screw turns left. It turns about its own middle, clockwise as seen from where it comes: many models have their
/// origin in the engine's middle.
EngineBlockView::Seat EngineBlockView::SeatPose(const Inst& inst, float out, float spinLeft) const {
	const Vec3 approach = node().DirectionToWorld(inst.p.approachMm * 0.001f);
	const Vec3 place = inst.anchor->Position(), middle = node().ToWorld(inst.mountCenterLocal);
	const Quat spin = AngleAxis(-360 * inst.p.spinTurns * spinLeft, approach);
	return {middle + spin * (place - middle) + approach * out, spin * inst.anchor->Rotation()};
}

void EngineBlockView::Pose(Inst& inst, float out, float spinLeft) {
	const Seat seat = SeatPose(inst, out, spinLeft);
	inst.loose->SetPose(seat.position, seat.rotation);
}

/// Through the air to where the part is in line with its place, then straight in. A removal is the same backwards.
void EngineBlockView::Animate(Inst& inst) {
	if (!inst.pivot || !inst.loose) return;
	ShowMounted(inst, false);
	const float way = SmoothStep(0, 1, inst.dir > 0 ? inst.t : 1 - inst.t);
	if (way >= CarryShare) {
		const float fitted = (way - CarryShare) / (1 - CarryShare);
		return Pose(inst, 1 - fitted, 1 - fitted);
	}
	const float carried = way / CarryShare;
	const Vec3 rest = inst.pivot->ToWorld(inst.looseLocalPos);
	const Seat before = SeatPose(inst, 1, 1);
	const Quat restRotation = inst.pivot->Rotation() * inst.looseLocalRot;
	inst.loose->SetPose(Lerp(rest, before.position, carried) + Up * (CarryHeight * std::sin(Pi * carried)),
						Slerp(restRotation, before.rotation, carried));
}

// ----------------------------------------------------------------------------------------------- the player's hand

void EngineBlockView::SetHeld(std::string_view node, bool on) {
	for (Inst& inst : parts) {
		if (inst.p.node != node || inst.installed || inst.held == on) continue;
		inst.held = on;
		if (on) inst.handPlaced = false;
		if (inst.dir == 0 && inst.variantOn) Apply(inst);
	}
}

void EngineBlockView::SetHandPlaced(std::string_view node, bool on) {
	for (Inst& inst : parts) {
		if (inst.p.node != node || inst.installed || inst.handPlaced == on) continue;
		inst.handPlaced = on;
		inst.held = false;
		if (inst.dir == 0 && inst.variantOn) Apply(inst);
	}
}

void EngineBlockView::TightenPreview(std::string_view node, float progress) {
	const float left = 1 - Clamp01(progress);
	for (Inst& inst : parts)
		if (inst.p.node == node && inst.handPlaced && inst.pivot && inst.dir == 0)
			Pose(inst, HandPlacedOut * left, left);
}

} // namespace Torvella::AllodolaSim
