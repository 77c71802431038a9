// The hands and the screen of `FrameEngineMounter`.

#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "visuals/room/department/racing_department.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"

namespace Torvella {

using namespace Engine;

// The camera

void FrameEngineMounter::Orbit(Vec2 pixels) {
	// 100 pixels make 30 degrees. The pitch stops short of 90, where the eye would be straight
	// above and the yaw would no longer move it.
	yaw -= 0.3f * pixels.x;
	pitch = std::clamp(pitch + 0.3f * pixels.y, -20.f, 85.f);
}

void FrameEngineMounter::SetDistance(float metres) { dist = std::clamp(metres, 0.25f, 3.f); }

void FrameEngineMounter::UpdateCamera() {
	// A unit vector from the block to the eye, the reverse of how `Begin` gets its angles: yaw 0
	// and pitch 0 look from +Z.
	const float across = std::cos(pitch * DegToRad);
	const Vec3 from{std::sin(yaw * DegToRad) * across, std::sin(pitch * DegToRad), std::cos(yaw * DegToRad) * across};
	const float room = AllodolaSim::RacingDepartmentDressing::RoomFrom(block.pivotWorldF, from);
	// `dist` itself isn't shortened, so the eye moves out again as soon as there is room.
	GlideTo(block.pivotWorldF + std::min(dist, room) * from, block.pivotWorldF, 8);
}

// Hands

void FrameEngineMounter::ReadInput() {
	Orbit(Turns());
	// The step is a share of the distance: a wheel value of 100 brings the eye 6 % nearer.
	if (Wheel() != 0) SetDistance(dist * (1 - 0.0006f * Wheel()));

	constexpr float KeySpeed = 6; // degrees/s
	const auto held = [](const char* letter, const char* arrow) {
		return Input::KeyHeld(letter) || Input::KeyHeld(arrow);
	};
	// Keys for opposite directions cancel each other out.
	const int key = int(held("d", "rightArrow")) - int(held("a", "leftArrow"));
	if (phase == Phase::Rotate && key != 0 && !gliding) TurnEngine(KeySpeed * float(key) * Clock::UnscaledFrameTime());

	ReadPointers();
	// `before` is 0 in the first frame with two fingers, so a pinch begins without a jump. The
	// least spread of 1 keeps the division below from failing.
	const float before = std::exchange(lastPinch, ptrs.size() > 1 ? std::max(Spread(), 1.f) : 0);
	if (ptrs.empty()) {
		drag = Drag::None;
	} else if (ptrs.size() == 1) {
		ReadFinger(ptrs[0].pos);
	} else {
		// Fingers that go from 100 to 200 pixels apart halve the distance.
		if (before > 0) SetDistance(dist * before / lastPinch);
		// The finger left over after a pinch does nothing until all are lifted.
		drag = Drag::Blocked;
	}
}

/// What a press does is settled when it begins.
void FrameEngineMounter::ReadFinger(Vec2 at) {
	// At the start of a press `by` still refers to the previous one, so the first case returns
	// without using it.
	const Vec2 by = at - std::exchange(lastPos, at);
	switch (drag) {
	case Drag::None:
		drag = OverHud(at) || gliding   ? Drag::Blocked
			   : phase == Phase::Pivot  ? Drag::Move
			   : phase == Phase::Rotate ? Drag::Rotate
										: Drag::Orbit;
		return;
	case Drag::Orbit:
		return Orbit(by);
	case Drag::Rotate:
		// 100 pixels make 5 degrees. The phase is checked again because it can change under a held
		// finger: a press that began by moving the block does not go on to turn it.
		if (phase == Phase::Rotate && !gliding) TurnEngine(0.05f * by.x);
		return;
	case Drag::Move:
		if (phase == Phase::Pivot && !gliding) MoveEngine(at, by);
		return;
	case Drag::Blocked:
		return;
	}
}

// The screen

void FrameEngineMounter::OnGui() {
	if (!IsOpen() || !view) return;
	BeginPass();
	DrawTargets();
	Hint("");
	if (Btn({14, 70, 260, 52}, "< ANNULLA")) return Close();
	DrawChecklist();
	if (phase == Phase::Bolts) DrawSteps();
	if (phase == Phase::Rotate) DrawGauge();
	if (Speaks()) {
		LiftCanvas::Shade({14, 640, 0.55f * canvas->width, 66}, 0.65f);
		Gui::Label({22, 644, 0.55f * canvas->width - 16, 60}, message, Lbl());
	}
	if (di) di->cross.Draw();
}

/// What has to come together, wherever the body hides it.
void FrameEngineMounter::DrawTargets() const {
	constexpr Colour Pivot{0.4f, 0.95f, 0.55f}, FrameHole{0.3f, 0.85f, 1}, EngineHole{1, 0.5f, 0.08f};
	if (phase == Phase::Pivot) {
		Ring(block.pivotWorldF, Pivot);
		Ring(block.EnginePivotWorld(), Pivot);
	} else if (phase == Phase::Rotate) {
		Ring(block.shockWorldF, FrameHole);
		Ring(block.EngineShockWorld(), EngineHole);
	}
}

void FrameEngineMounter::DrawChecklist() {
	const float x = canvas->width - 392;
	LiftCanvas::Shade({x - 8, 70, 386, 250}, 0.6f);
	Gui::Label({x, 74, 372, 30}, "MONTAGGIO BLOCCO MOTORE", Lbl());
	// Relies on the order in which the phases are declared.
	const bool hung = phase >= Phase::Bolts;
	const std::string pivotGap = phase == Phase::Pivot ? "  " + Number(block.PivotGapMm(), "0") + " mm" : "";
	const std::string shockGap = phase == Phase::Rotate ? "  " + Number(block.ShockGapMm(), "0.0") + " mm" : "";
	// Bolts and exhaust may count as done before the block hangs, so their rows wait for `hung`.
	// The cables need no such check, as they start unconnected and their buttons come only with
	// the bolts.
	const std::pair<bool, std::string> rows[] = {
		{phase >= Phase::Rotate, "1 Perno braccio oscillante" + pivotGap},
		{hung, "2 Foro ammortizzatore" + shockGap},
		{hung && BoltsAllOk(), "3 Bulloni"},
		{CablesAllOk(), "4 Cavi frizione / cambio / gas"},
		{hung && ExhaustMounted() && AllExhaustBoltsOk(), "5 Marmitta"},
	};
	float y = 106;
	for (const auto& [done, step] : rows) {
		Gui::Label({x, y, 372, 30}, (done ? "[x] " : "[ ] ") + step, Lbl());
		y += 30;
	}
}

/// One button for each thing left to do.
void FrameEngineMounter::DrawSteps() {
	struct Step {
		std::string text;
		std::function<void()> act; // none = a gap
	};
	std::vector<Step> steps;
	const auto addBolt = [&](const std::string& name) {
		const FastenerRuntime* fastener = view->logic.Fastener(name);
		const std::string title = Replace(Replace(name, "ALD_", ""), "__", " ");
		if (fastener)
			steps.push_back(
				{(BoltOk(name) ? "OK  " : "SERRA  ") + title + "  " + Number(fastener->def.torque_nm, "0") + " Nm",
				 [this, name] { Tighten(name); }});
	};
	for (const std::string& name : Bolts()) addBolt(name);
	// The reference to the cable holds because the steps live for this pass only and `cables`
	// keeps its size meanwhile.
	for (CableLink& cable : cables)
		if (!cable.connected) steps.push_back({"COLLEGA " + cable.label, [this, &cable] { ConnectCable(cable); }});
	// The exhaust's bolts are offered once all its parts are on, and each leaves the list when it
	// is done. The engine's own bolts stay, marked OK.
	if (ExhaustMounted()) {
		steps.emplace_back();
		for (const std::string& name : ExhaustBolts())
			if (!BoltOk(name)) addBolt(name);
	} else {
		steps.push_back({"MONTA COLLETTORE E MARMITTA", [this] { MountExhaust(); }});
	}

	constexpr float Top = 330, Bottom = LiftCanvas::Height - 6;
	// There is at least one step, since both branches above add one, so this never divides by 0.
	const float height = std::min(44.f, (Bottom - Top) / float(steps.size())); // the last one is on the screen too
	for (size_t i = 0; i < steps.size(); ++i) {
		const Rect at{canvas->width - 400, Top + height * float(i), 386, height - 4};
		// Leaves at once, as the action may have changed what the list was built from.
		if (steps[i].act && Btn(at, steps[i].text)) return steps[i].act();
	}
}

void FrameEngineMounter::DrawGauge() {
	const float middle = canvas->width / 2, gap = block.ShockGapMm();
	const Colour colour = gap <= 3 * ToleranceMm ? Colour(0, 1, 0) : Colour(1, 0.8f, 0.2f);
	LiftCanvas::Shade({middle - 240, 540, 480, 40}, 0.65f);
	// Full at 1 mm, half at 16 mm, empty from 31 mm on. The green begins at 3 mm, before the block
	// locks.
	Gui::Fill({middle - 236, 544, 472 * Clamp01(1 - (gap - ToleranceMm) / 30), 32}, colour);
	LiftCanvas::Shadowed({middle - 230, 545, 470, 32},
						 "Scarto foro ammortizzatore: " + Number(gap, "0.0") + " mm (tolleranza " +
							 Number(ToleranceMm, "0.0") + ")",
						 OneLine());
	struct Nudge {
		float x, degrees;
		const char* text;
	};
	static constexpr Nudge Nudges[] = {
		{-240, -1, "< 1°"}, {-120, -0.1f, "< 0.1°"}, {10, 0.1f, "0.1° >"}, {130, 1, "1° >"}};
	// The buttons stay on the screen during a glide but do nothing then.
	for (const Nudge& nudge : Nudges)
		if (Btn({middle + nudge.x, 590, 110, 52}, nudge.text) && !gliding) TurnEngine(nudge.degrees);
}

} // namespace Torvella
