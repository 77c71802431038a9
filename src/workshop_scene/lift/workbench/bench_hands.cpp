// The hands at the workbench.

#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "engine/rays/collider.h"
#include "visuals/material_library.h"
#include "workshop_scene/lift/workbench/workbench.h"

namespace Torvella {

using namespace Engine;

void WorkbenchAssemblySystem::SetDistance(float metres) { dist = std::clamp(metres, 0.2f, 1.4f); }

void WorkbenchAssemblySystem::ReadInput() {
	if (!held) Rotate(Turns());
	// A wheel value of 120 multiplies the distance by 0.928, so each step is in proportion to how
	// far away the camera is.
	if (Wheel() != 0) SetDistance(dist * (1 - 0.0006f * Wheel()));

	ReadPointers();
	if (ptrs.size() == 1) return ReadFinger(ptrs[0].pos);
	// Lifting the only finger and adding a second one both let go of the part.
	if (held) Drop();
	if (ptrs.empty()) {
		drag = Drag::None;
		return;
	}
	const float before = std::exchange(lastPinch, Spread());
	// The first frame of a pinch only records the spread. After that, going from 100 to 200 pixels
	// halves the distance; the lower limit of 1 avoids a division by zero.
	if (std::exchange(drag, Drag::Pinch) == Drag::Pinch) SetDistance(dist * before / std::max(lastPinch, 1.f));
}

void WorkbenchAssemblySystem::ReadFinger(Vec2 at) {
	switch (drag) {
	case Drag::None:
		return Press(at);
	case Drag::Rotate:
		return Rotate(at - std::exchange(lastPos, at));
	case Drag::Grab:
		return MoveGrab(at);
	case Drag::Pinch: // the other finger has gone
		// The finger that remains does nothing until all are lifted, because `lastPos` is out of
		// date and the view would jump.
		drag = Drag::Blocked;
		return;
	case Drag::Blocked:
		return;
	}
}

void WorkbenchAssemblySystem::Press(Vec2 at) {
	lastPos = at;
	// Holds for the returns below: a press on the HUD, or one that changes the active base, has no
	// further effect until it is lifted.
	drag = Drag::Blocked;
	if (OverHud(at)) return;
	WorkbenchPart* part = PickPart(at);
	if (part && part->isBase && active != part) return SetActive(*part);
	drag = part && !part->isBase && TryGrab(*part) ? Drag::Grab : Drag::Rotate;
}

void WorkbenchAssemblySystem::Rotate(Vec2 pixels) {
	constexpr float Turn = 0.45f; // degrees a pixel
	if (!active) return;
	// Multiplied from the left, so the turn is about the world's vertical and the camera's right
	// axis however the base already lies. 100 pixels give 45 degrees.
	pivot->SetRotation(AngleAxis(-Turn * pixels.x, Up) * AngleAxis(Turn * pixels.y, cam->node().RightAxis()) *
					   pivot->Rotation());
}

/// Nothing but what lies here; a part that sits in a whole stands for that.
WorkbenchPart* WorkbenchAssemblySystem::PickPart(Vec2 pixel) const {
	constexpr float Reach = 5; // m
	for (const Collider::RayHit& hit : Rays::CastAll(cam->ScreenToRay(pixel), Reach)) {
		const Node& node = hit.collider->node();
		WorkbenchPart* part = node.IsBelow(*root) ? node.GetInParents<WorkbenchPart>() : nullptr;
		if (part) return part->parentBase && part->parentBase->isSubAssembly ? part->parentBase.Get() : part;
	}
	return nullptr;
}

bool WorkbenchAssemblySystem::TryGrab(WorkbenchPart& component) {
	// It is on its way into a socket, and SeatRoutine still moves it.
	if (component.busy) return false;
	Node& node = component.node();
	// The socket must be freed before `parentBase` is cleared, as that is the way to it.
	if (component.seated && component.parentBase)
		for (const Handle<AssemblySocket>& socket : component.parentBase->sockets)
			if (socket && socket->occupant == &node) socket->occupant = nullptr;
	component.seated = false;
	component.parentBase = nullptr;
	held = component;
	// A glide still running would pull the part away from the pointer.
	glides[node.id].Stop();
	node.SetParent(root.Get());
	grabY = std::max(std::max(node.Position().y, surfaceY) + 0.03f, pivot->Position().y); // its place is up there
	ShowMarkers();
	return true;
}

/// It follows the pointer in a level plane.
void WorkbenchAssemblySystem::MoveGrab(Vec2 pixel) {
	if (!held) return;
	const Ray ray = cam->ScreenToRay(pixel);
	const float ahead = (grabY - ray.origin.y) / ray.direction.y;
	// Also catches a level ray, whose division gives infinity or no number, and a plane behind the
	// camera. The part then stays where it is.
	if (!(std::isfinite(ahead) && ahead > 0)) return;
	// Makes the pace independent of the frame rate: at 60 frames a second about 28% of the
	// remaining way is covered in each.
	const float step = Clamp01(1 - std::exp(-20 * Clock::UnscaledFrameTime()));
	held->node().SetPosition(Lerp(held->node().Position(), ray.At(ahead), step));
}

// Needs a held part. Those returned to the bench and those sent to a socket are both moved by
// routines that go on after this returns.
void WorkbenchAssemblySystem::Drop() {
	WorkbenchPart& part = *held;
	held = nullptr;
	ClearMarkers();
	Node& node = part.node();
	Handle<AssemblySocket> choice;
	bool wrong = false;
	float nearest = SnapDist;
	for (const Handle<AssemblySocket>& socket : active ? active->sockets : std::vector<Handle<AssemblySocket>>()) {
		// A missing or occupied socket gets the current limit as its distance, so the next line
		// skips it.
		const float away =
			socket && socket->Free() ? glm::distance(socket->node().Position(), node.Position()) : nearest;
		if (away >= nearest) continue;
		if (socket->acceptsPart != part.partId) {
			// Only remembered, because a fitting socket may still follow; the message is given
			// when none is found.
			wrong = true;
			continue;
		}
		choice = socket;
		nearest = away;
	}
	if (choice) {
		Run(SeatRoutine(part, choice));
		return;
	}
	if (wrong) Say(part.label + ": non va in questa sede");
	Tween(node, RestPos(node, node.Position()), node.Rotation(), 0.2f);
}

/// To the mouth of its place, then in.
Routine WorkbenchAssemblySystem::SeatRoutine(Handle<WorkbenchPart> component, Handle<AssemblySocket> socket) {
	constexpr float ApproachS = 0.28f, InsertionS = 0.32f;
	component->busy = true;
	// Claimed before the first wait, so that no other part can be dropped into it meanwhile.
	socket->occupant = component->node();
	const Vec3 from = component->node().Position();
	const Quat turned = component->node().Rotation();
	for (float passed = 0; passed < ApproachS + InsertionS;) {
		passed += Clock::UnscaledFrameTime();
		// Read again in each frame, since the base may be turned while the part goes in.
		const Node& seat = socket->node();
		const Vec3 mouth = seat.Position() + seat.DirectionToWorld(socket->approachDirLocal) * AssemblySocket::Approach;
		// At 0.28 s the part is at the mouth with its final rotation; at 0.44 s it is halfway from
		// there to the seat.
		const float near = SmoothStep(0, 1, passed / ApproachS),
					in = SmoothStep(0, 1, (passed - ApproachS) / InsertionS);
		component->node().SetPose(Lerp(Lerp(from, mouth, near), seat.Position(), in),
								  Slerp(turned, seat.Rotation(), near));
		co_await NextFrame();
		// Either may have been destroyed during the wait.
		if (!component || !socket) co_return;
	}

	WorkbenchPart& base = *socket->node().GetInParents<WorkbenchPart>();
	component->node().SetPose(socket->node().Position(), socket->node().Rotation());
	component->node().SetParent(&base.node());
	component->parentBase = base;
	component->seated = true;
	component->busy = false;
	Say(base.Complete() ? base.label + " completo: tocca RAGGRUPPA per ottenere un unico gruppo"
						: component->label + " incastrato (" + std::to_string(base.Filled()) + "/" +
							  std::to_string(base.sockets.size()) + ")");
}

// Marks on the places where the held part goes

void WorkbenchAssemblySystem::ShowMarkers() {
	ClearMarkers();
	if (!active || !held) return;
	for (const Handle<AssemblySocket>& socket : active->sockets) {
		// Balls appear only at free sockets that take this very part, though Drop looks at the
		// others too.
		if (!socket || !socket->Free() || socket->acceptsPart != held->partId) continue;
		const MaterialPtr ghost = MaterialLibrary::Get("TV_Ghost");
		markers.push_back({MeshRenderer::Create("MarkerSede", root.Get(), Mesh::Sphere(), {ghost}).node(), socket});
	}
	// Puts the new balls in place at once, as they are created without a position.
	PulseMarkers();
}

void WorkbenchAssemblySystem::PulseMarkers() {
	for (const Marker& marker : markers) {
		if (!marker.ball || !marker.socket || !held) continue;
		const Vec3 place = marker.socket->node().Position();
		const bool snaps = glm::distance(held->node().Position(), place) < SnapDist;
		marker.ball->SetPosition(place);
		// Pulses between about 0.008 and 0.016, and stays at 0.022 while letting go would be near
		// enough to snap.
		marker.ball->SetLocalScale(snaps ? 0.022f : 0.012f * (1 + 0.35f * float(std::sin(8 * Clock::UnscaledTime()))));
	}
}

void WorkbenchAssemblySystem::ClearMarkers() {
	for (const Marker& marker : markers)
		if (marker.ball) marker.ball->Destroy();
	markers.clear();
}

} // namespace Torvella
