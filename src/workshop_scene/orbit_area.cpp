/*
 * Sorts the pointers on the free part of the screen between the engine bench and the camera. A
 * press that the bench accepts is kept in `captured` until its release and never reaches the
 * camera; the others are tracked in `pts`, where one orbits and two zoom. A released capture moves
 * on to `spent`, which swallows the click that follows, until the same id is pressed again.
 */
#include "workshop_scene/orbit_area.h"

#include "engine/core/scenes.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/pad_bench.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float FasterAtTheBench = 1.4f, PinchGain = 1.6f;

/// Null while another page covers it.
static EngineBenchDirect* ActiveBench() {
	EngineBenchDirect* bench = EngineBenchDirect::Instance();
	return bench && bench->Active() ? bench : nullptr;
}

float OrbitTouchArea::Pinch() const {
	return pts.size() < 2 ? 0 : glm::distance(pts.begin()->second, std::next(pts.begin())->second);
}

void OrbitTouchArea::OnPress(const PointerEvent& event) {
	spent.erase(event.id);
	EngineBenchDirect* bench = ActiveBench();
	// The bench is asked only for the first finger, so a second one joins the camera's gesture.
	if (bench && pts.empty() && event.button == PointerEvent::Button::Left && bench->PointerDown(event.position)) {
		captured.insert(event.id);
		return;
	}
	pts[event.id] = event.position;
	// Measured anew whenever a finger comes or goes, so the next drag does not zoom by the jump.
	lastPinch = Pinch();
}

void OrbitTouchArea::OnRelease(const PointerEvent& event) {
	if (captured.erase(event.id)) {
		spent.insert(event.id);
		if (EngineBenchDirect* bench = EngineBenchDirect::Instance()) bench->PointerUp(event.position);
		return;
	}
	pts.erase(event.id);
	lastPinch = Pinch();
}

void OrbitTouchArea::OnDrag(const PointerEvent& event) {
	if (captured.contains(event.id) || event.button != PointerEvent::Button::Left) return;
	if (!rig) rig = Scenes::First<WorkshopCameraRig>();
	if (!rig) return;
	pts[event.id] = event.position;
	if (pts.size() == 1) return rig->Orbit(event.delta * (ActiveBench() ? FasterAtTheBench : 1));
	const float pinch = Pinch();
	// Fingers that move from 200 to 210 pixels apart zoom by 10 * 1.6 = 16.
	if (lastPinch > 0 && pinch > 0) rig->Zoom((pinch - lastPinch) * PinchGain);
	lastPinch = pinch;
}

void OrbitTouchArea::OnClick(const PointerEvent& event) {
	if (event.dragging || spent.contains(event.id)) return;
	// A bench that exists but is covered takes no tap, and the tap is not passed on either.
	if (EngineBenchDirect* bench = EngineBenchDirect::Instance()) {
		if (bench->Active()) bench->TapEmpty(event.position);
	} else if (auto* layer = Scenes::First<WorkshopBenchController>()) {
		layer->TapAt(event.position);
	}
}

void OrbitTouchArea::OnDisable() {
	pts.clear();
	lastPinch = 0;
	if (captured.empty()) return;
	captured.clear();
	// No release will be matched to a capture after this, so the bench is told now to let go.
	if (EngineBenchDirect* bench = EngineBenchDirect::Instance()) bench->PointerUp(Vec2(0));
}

} // namespace Torvella::AllodolaSim
