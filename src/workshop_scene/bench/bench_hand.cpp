/*
 * Turns presses and taps into work on the engine. A press goes to the nearest shown marker in
 * reach, or else by a ray to the target part itself; both ways end in Act, which does nothing
 * unless the session is at rest. A loose part with a torque passes from held to placed and is
 * installed through InstallNode, which then empties the hand; without a torque it is installed
 * straight from held. A tap in removal mode only picks a part to offer, and StartTargeted turns
 * that offer into a replacement.
 */
#include "advisor/orientation_quiz.h"
#include "engine/core/text.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_screen.h"

/// The player's hand: what a press or a tap does, from the marker under it to the call of the workshop session.
namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float TapReach = 70; // pixels of a screen 1080 high

static void Rumble(float low, float high, float seconds) {
	CrossPlatformInputAndUIAdapter::I().Rumble(low, high, seconds);
}
// A reach is given for a height of 1080 and grows with the screen: 70 becomes 140 at 2160.
static float Pixels(float reach) { return reach * Graphics::ScreenSize().y / 1080; }

// ------------------------------------------------------------------------------------------------------- presses

bool EngineBenchDirect::PointerDown(Vec2 pixel) {
	if (!active) return false;
	// Stored and returned at once: the caller learns whether the press was used up, which is also
	// true if the action itself was refused.
	return pointerHeld = PressAt(pixel);
}

void EngineBenchDirect::PointerUp(Vec2) {
	pointerHeld = false;
	// Letting go anywhere ends the turn of the wrench, so the position of the pointer isn't
	// needed.
	if (Tightening()) ReleaseTorque();
}

/// Of equally near ones the first: the wrench before the place, the place before the loose part.
const BenchScreen::Marker* EngineBenchDirect::Nearest(Vec2 pixel, float reach) const {
	const Marker* nearest = nullptr;
	// Starting from the reach lets one comparison do both jobs: a marker exactly at the limit is
	// out, and an equal distance doesn't replace the one found earlier in the list.
	float best = Pixels(reach);
	for (const Marker* marker : {&screen.mTorque, &screen.mMount, &screen.mTake, &screen.mRemove}) {
		const float distance = glm::distance(marker->screen, pixel);
		if (!marker->shown || distance >= best) continue;
		best = distance;
		nearest = marker;
	}
	return nearest;
}

bool EngineBenchDirect::PressAt(Vec2 pixel) {
	const Marker* marker = Nearest(pixel, PressReach);
	if (!marker) return PressAnchor(pixel);
	const SessionPtr session = WorkshopSession::Current();
	// A press on a marker is used up even if its part can no longer be found, so that it doesn't
	// fall through to the part behind it.
	if (const NodePtr node = session ? session->blueprint->Find(marker->node) : nullptr) Act(marker->kind, *node);
	return true;
}

/// Touching the part itself counts as well.
bool EngineBenchDirect::PressAnchor(Vec2 pixel) {
	const Camera* eye = Camera::Main();
	const NodePtr target = WorkTarget();
	// Parts on the scooter's side, or not on the stand, can't be touched directly; they are
	// reached through their marker alone.
	if (!eye || !target || AreaOf(target->id) == BenchAreas::Scooter || !places.OnStand(target->id)) return false;
	const BenchAction kind = AnchorKind(*target, eye->ScreenToRay(pixel));
	if (kind == BenchAction::None) return false;
	// Blocked arrives here too. Act does nothing with it, but the press counts as used, since the
	// player has been told the reason.
	Act(kind, *target);
	return true;
}

BenchAction EngineBenchDirect::AnchorKind(const PartNode& target, const Ray& ray) const {
	const EngineBlockView& view = *places.View();
	float distance;
	if (removeMode) {
		if (!view.HitAnchor(target.id, ray, false, distance)) return BenchAction::None;
		return target.HasTorque() ? BenchAction::Torque : BenchAction::Remove;
	}
	const bool loose = HasLoose(target);
	const bool hitLoose = loose && view.HitAnchor(target.id, ray, true, distance);
	// The hologram counts as the seat, so a part in the hand can be mounted by touching either.
	const bool hitSeat = view.HitAnchor(target.id, ray, false, distance) || view.HitGhost(ray);
	if (!hitLoose && !hitSeat) return BenchAction::None;

	// Asked only after something was hit, so a press beside the part brings no message.
	if (const std::string reason = WhyNotNow(target); !reason.empty()) {
		WorkshopSession::Current()->Message(reason);
		return BenchAction::Blocked;
	}
	// The same order as in MountingLine: wrench, then taking, then mounting. They have to agree,
	// or a touch on the part would do something else than the text says. Touching the seat of a
	// part that still lies loose gives None.
	if (placed == target.id || (!loose && target.HasTorque())) return BenchAction::Torque;
	if (loose && held != target.id) return hitLoose ? BenchAction::Take : BenchAction::None;
	return hitSeat ? BenchAction::Mount : BenchAction::None;
}

void EngineBenchDirect::Act(BenchAction kind, const PartNode& node) {
	if (!SessionAtRest()) return;
	switch (kind) {
	case BenchAction::Take:
		return Take(node);
	case BenchAction::Mount:
		return Mount(node);
	case BenchAction::Torque:
		return BeginTorque(node, removeMode);
	case BenchAction::Remove:
		return Remove(node);
	case BenchAction::None:
	case BenchAction::Blocked:
		return;
	}
}

void EngineBenchDirect::Take(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	held = node.id;
	// There is one part at hand at a time, either held or placed, so taking one up ends the placed
	// state.
	placed.clear();
	if (EngineBlockView* view = places.View()) view->SetHeld(held, true);
	Menus(false);
	session->Sfx(SoundCues::Clink);
	Rumble(0.15f, 0.35f, 0.05f);
	session->Message("In mano: " + node.displayName +
					 (node.HasOrientation() ? " · scegli il verso" : " · ora tocca la sede BLU"));
	camera.FocusPart(node, BenchCamera::Shot::Seat, *session->blueprint);
}

void EngineBenchDirect::Mount(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	// Checked here again because a press on the marker comes straight through Act, without the
	// checks in AnchorKind.
	if (const std::string reason = WhyNotNow(node); !reason.empty()) {
		session->Message(reason);
		return Rumble(0.3f, 0.1f, 0.08f);
	}
	if (HasLoose(node) && held != node.id)
		return session->Message("Prima prendi " + node.displayName + " dal carrello (cerchio VERDE)");
	if (node.HasOrientation() && !Answered(node))
		return session->Message("Rispondi prima al Maestro: " + OrientationQuiz::Question(node));
	// Without a torque the part is finished at once, with 0 Nm. Otherwise it is only set in place
	// by hand below, and the installation waits for the wrench.
	if (!node.HasTorque()) return InstallNode(node, 0);

	placed = node.id;
	held.clear();
	if (EngineBlockView* view = places.View()) view->SetHandPlaced(placed, true);
	session->Sfx(SoundCues::Mount);
	session->Message(node.displayName + " imboccato a mano: tieni premuto sull'ARANCIONE per serrarlo");
	camera.FocusPart(node, BenchCamera::Shot::Wrench, *session->blueprint);
}

void EngineBenchDirect::Remove(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	std::string reason;
	const std::string name = node.displayName; // removing may rename the node
	if (!session->Remove(node, reason)) return session->Message(reason);
	session->Message("Smontato: " + name + " (torna sul carrello)");
	Rumble(0.15f, 0.3f, 0.05f);
}

// A part without orientation is right in any case; one whose question is still open counts as
// wrong.
bool EngineBenchDirect::OrientationOk(const PartNode& node) const {
	return !node.HasOrientation() || (Answered(node) && OrientationQuiz::Right(node, choice));
}

void EngineBenchDirect::InstallNode(const PartNode& node, float nm) {
	const SessionPtr session = WorkshopSession::Current();
	// Worked out before the installation and before the answer is forgotten at the end of this
	// method.
	const bool orientationOk = OrientationOk(node);
	const std::string name = node.displayName; // mounting may rename the node
	const InstallResult result = session->Install(node, nm, orientationOk);
	if (partialNode == node.id) partialNode.clear();
	OrientationQuiz::Tell(*session, node, name, result, orientationOk);
	if (result.ok) {
		hasMounted = true;
		// A successful installation can still be a mistake: the part is on, but the wrong way
		// round or with the wrong torque.
		if (!orientationOk || !IsRight(result.torque)) screen.areaSlide->Set(true); // he is told of SMONTA
		Rumble(0.2f, 0.4f, 0.06f);
	} else {
		PutBack(node.id);
		Rumble(0.4f, 0.1f, 0.1f);
	}
	// Done after success and failure alike. The next part starts with an empty hand and an open
	// question.
	held.clear();
	placed.clear();
	choice = -1;
	choiceFor.clear();
}

/// Onto the trolley.
void EngineBenchDirect::PutBack(const std::string& nodeId) const {
	EngineBlockView* view = places.View();
	if (!view || nodeId.empty()) return;
	// Changes the view alone. Clearing held and placed is left to the caller, which needs their
	// ids for this call first.
	view->SetHandPlaced(nodeId, false);
	view->SetHeld(nodeId, false);
}

void EngineBenchDirect::CancelHand(bool say) {
	// The ids are needed for the view and for the message, so they are cleared only after both.
	PutBack(held);
	PutBack(placed);
	const SessionPtr session = WorkshopSession::Current();
	if (say && session && !(held.empty() && placed.empty())) session->Message("Pezzo rimesso sul carrello");
	for (std::string* node : {&held, &placed, &torqueNode, &partialNode, &choiceFor}) node->clear();
	choice = -1;
}

/// Which way round the part goes that is in the hand, or that is fitted from the scooter's side.
void EngineBenchDirect::Choose(int button) {
	const SessionPtr session = WorkshopSession::Current();
	// The answer is kept together with the part it was given for, so it can't pass to the next
	// one. A step without a loose piece has nothing held or placed, and the current target stands
	// in.
	choiceFor = !held.empty() ? held : placed;
	if (const NodePtr target = choiceFor.empty() ? WorkTarget() : nullptr) choiceFor = target->id;
	choice = button;
	SmartGamepadFocusManager::ReleaseChoice();
	if (session) session->Sfx(SoundCues::Clink);
}

// ---------------------------------------------------------------------------------------------------------- taps

void EngineBenchDirect::TapEmpty(Vec2 pixel) {
	const SessionPtr session = WorkshopSession::Current();
	const Camera* eye = Camera::Main();
	if (!active || !session || !eye || !places.View()) return;
	float distance;
	const PartAnchorTag* tag = InteractivePartAnchorSystem::Pick(eye->ScreenToRay(pixel), distance);
	const NodePtr picked = tag ? session->blueprint->Find(tag->node) : nullptr;
	// Each tap drops the earlier offer first, so tapping where there is nothing makes the button
	// go away.
	targetedFor.clear();
	if (!removeMode) return TapMounting(picked.get(), tag && tag->loose);
	if (!WorkTarget()) return; // the engine is on the rack

	// A direct hit counts only for a mounted part of the engine, not for a loose piece or one on
	// the scooter. In other cases the nearest mounted part within reach is tried.
	const bool onEngine = picked && !tag->loose && session->state->assembly->IsInstalled(picked->id) &&
						  AreaOf(picked->id) != BenchAreas::Scooter;
	if (const NodePtr node = onEngine ? picked : NearestInstalled(pixel)) OfferTargeted(*node);
}

/// Small parts are hard to hit: the one whose middle is nearest on the screen.
NodePtr EngineBenchDirect::NearestInstalled(Vec2 pixel) const {
	const SessionPtr session = WorkshopSession::Current();
	const Camera& eye = *Camera::Main();
	NodePtr nearest;
	float best = Pixels(TapReach);
	for (const NodePtr& node : session->blueprint->nodes) {
		const int its = AreaOf(node->id);
		if (its == BenchAreas::Scooter || (area != BenchAreas::WholeEngine && its != area)) continue;
		Vec3 mounted, loose;
		bool hasLoose;
		float size;
		if (!session->state->assembly->IsInstalled(node->id) ||
			!places.View()->NodeInfo(node->id, mounted, loose, hasLoose, size))
			continue;
		const Vec3 at = eye.WorldToScreen(mounted);
		const float distance = glm::distance(Vec2(at), pixel);
		// What lies behind the eye is projected as well, mirrored, and could seem near the finger,
		// so it is left out.
		if (at.z <= 0 || distance >= best) continue;
		best = distance;
		nearest = node;
	}
	return nearest;
}

void EngineBenchDirect::OfferTargeted(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr candidate = RemovalCandidate();
	// The part that is next anyway already has its marker, so it needs no plan and no button.
	if (candidate && candidate->id == node.id)
		return session->Message(node.displayName + ": è il prossimo da togliere (cerchio indicato)");
	targetedFor = node.id;
	const std::vector<NodePtr> plan = session->RemovalPlan(node);
	const std::string first = plan.size() > 1 ? " (il primo: " + plan.front()->displayName + ")" : "";
	// A plan of one step reads "basta" and names no first part. A longer one reads "servono" and
	// adds the part at the front of the plan, where the work begins.
	session->Message(node.displayName + ": per toglierlo " + (plan.size() == 1 ? "basta " : "servono ") +
					 Steps(plan.size()) + first);
}

void EngineBenchDirect::TapMounting(const PartNode* picked, bool loose) const {
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr target = WorkTarget();
	// The target itself gets no message here, since the guidance is already speaking of it.
	if (!picked || picked == target.get()) return;
	if (loose)
		session->Message(picked->displayName + ": arriva più avanti. Adesso tocca a " +
						 (target ? target->displayName : "nessun pezzo") + " (segui il cerchio)");
	else if (session->state->assembly->IsInstalled(picked->id))
		session->Message(picked->displayName + ": montato. Per toglierlo passa a SMONTA (smontaggio mirato)");
}

void EngineBenchDirect::StartTargeted() {
	const SessionPtr session = SessionAtRest();
	// The offer is used up by the attempt, even if the replacement doesn't start. While the
	// session is busy the exchange isn't reached and the offer remains.
	const NodePtr node = session ? session->blueprint->Find(std::exchange(targetedFor, "")) : nullptr;
	if (node && session->StartReplacement(Lower(node->displayName), {node->id}, "") > 0) SetRemoveMode(true);
}

} // namespace Torvella::AllodolaSim
