/*
 * Keeps the list of enabled controls, fades their tint with their state and finds the control that
 * a move leads to. Pointer and selection events only set flags; GetState ranks these, and OnFrame
 * carries the result to the graphic. Neighbour decides by navigation mode whether to search, and
 * Nearest scores the list, then passes over what is off the screen or covered by a higher canvas.
 */
#include "engine/core/clock.h"
#include "engine/render/graphics.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

static std::vector<Selectable*> active;

// The span points into the list itself, so it must not be held while controls are enabled or
// disabled.
std::span<Selectable* const> Selectable::All() { return active; }

void Selectable::OnEnable() {
	active.push_back(this);
	Tint(true);
}
void Selectable::OnStart() { Tint(true); } // its fields are set by now
void Selectable::OnDisable() {
	std::erase(active, this);
	// Otherwise a control enabled again could start out highlighted or pressed; selected is kept.
	hovered = held = false;
}

bool Selectable::Interactable() const {
	const UiTransform* rect = node().Get<UiTransform>();
	return interactable && (!rect || GroupsAllow(*rect, &CanvasGroup::interactable));
}

Selectable::State Selectable::GetState() const {
	if (!Interactable()) return State::Disabled;
	// Held alone is not enough: with the pointer moved off, the control looks selected or normal
	// until the pointer comes back.
	if (held && hovered) return State::Pressed;
	if (selected) return State::Selected;
	return hovered ? State::Highlighted : State::Normal;
}

void Selectable::OnFrame() { Tint(false); }
void Selectable::Tint(bool atOnce) {
	if (!tints) return;
	Graphic* graphic = target ? target.Get() : node().Get<Graphic>();
	if (!graphic) return;
	// Indexed by the number of the State, so the order here has to match that enum.
	const Colour* const ofState[] = {&colours.normal, &colours.highlighted, &colours.pressed, &colours.selected,
									 &colours.disabled};
	const Colour& now = *ofState[int(GetState())];
	if (now != wanted) {
		wanted = now;
		fadeLeft = colours.fadeSeconds;
	}
	const float step = Clock::UnscaledFrameTime();
	const bool arrives = atOnce || step >= fadeLeft;
	// The share grows as the time left shrinks, which makes the fade even: 0.1 s in steps of 0.025
	// takes 1/4, 1/3, 1/2, then arrives. A fade that is interrupted goes on from the colour shown.
	// Once fadeLeft is 0, arrives holds and nothing is divided by it.
	shown = arrives ? wanted : Lerp(shown, wanted, step / fadeLeft);
	fadeLeft = arrives ? 0 : fadeLeft - step;
	graphic->SetTint(shown);
}

void Selectable::OnPointerEnter(const PointerEvent&) { hovered = true; }
void Selectable::OnPointerExit(const PointerEvent&) { hovered = false; }
void Selectable::OnPress(const PointerEvent& event) { held |= event.button == PointerEvent::Button::Left; }
void Selectable::OnRelease(const PointerEvent& event) { held &= event.button != PointerEvent::Button::Left; }
void Selectable::OnSelect() { selected = true; }
void Selectable::OnDeselect() { selected = false; }

// Navigation

static Rect PlaceOf(const Selectable& control) {
	const UiTransform* rect = control.node().Get<UiTransform>();
	return rect ? rect->OnScreen() : Rect();
}
static Vec2 CentreOf(const Selectable& control) { return PlaceOf(control).Centre(); }

/// Of what is scrolled out of its list's window, the place in there that comes nearest.
static Vec2 InWindow(const Selectable& control, Vec2 centre) {
	for (const Node* above = control.node().Parent(); above; above = above->Parent()) {
		const UiTransform* rect = above->Get<UiTransform>();
		if (!rect || !rect->links.clip) continue;
		const Rect window = rect->OnScreen();
		// The far edge is drawn in by one pixel: between 100 and 300, a centre of 350 becomes 299.
		// The inner max keeps the bounds in order when a window is smaller than a pixel.
		centre = glm::clamp(centre, window.Min(), glm::max(window.Min(), window.Max() - 1.f));
	}
	return centre;
}

/// Does it lie beyond the screen's edge, as what a hidden drawer holds?
static bool IsAway(const Selectable& control, Vec2 centre) {
	const Vec2 at = InWindow(control, centre), screen = Graphics::ScreenSize();
	return at.x < 0 || at.y < 0 || at.x > screen.x || at.y > screen.y;
}

static Canvas* Cover(const Selectable& control, Vec2 centre) {
	const UiTransform* rect = control.node().Get<UiTransform>();
	const Canvas* canvas = rect ? rect->GetCanvas() : nullptr;
	int order = 0;
	const Node* hit = canvas ? UiEvents::Hit(InWindow(control, centre), &order) : nullptr;
	// Only a canvas of higher order covers; what lies on top within the same canvas does not
	// count.
	return hit && order > canvas->order ? hit->Get<UiTransform>()->GetCanvas() : nullptr;
}
Canvas* Selectable::CoveredBy() const { return Cover(*this, CentreOf(*this)); }

/// How little a move from one place to another seems to lead there. Buttons stand in rows: left and right stay in the
/// row, however wide its buttons are; up and down lead to the next row, to what stands there most nearly above or
/// below.
static float Detour(const Rect& from, const Rect& to, bool upright) {
	const Vec2 way = glm::abs(to.Centre() - from.Centre());
	// Sideways, a control 200 along in the same row scores 200, while one 50 along and 30 off the
	// row scores 290 and loses.
	if (!upright) return way.x + 8 * way.y;
	// The gap between the two spans, 0 where they overlap, so a wide button is not punished for a
	// distant centre.
	const float beside = std::max(0.f, way.x - (from.width + to.width) / 2);
	return way.y + 2 * beside + way.x / 4;
}

Selectable* Selectable::Nearest(MoveDirection towards, const std::function<bool(const Selectable&)>& leaveOut) const {
	constexpr float LeastAlong = 8; // pixels
	static constexpr Vec2 Ways[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};
	const Rect from = PlaceOf(*this);
	const Vec2 direction = Ways[int(towards)];
	struct Candidate {
		float score;
		Selectable* control;
		Vec2 centre;
	};
	std::vector<Candidate> candidates;
	for (Selectable* control : active) {
		if (control == this || control->navigation.mode == Navigation::Mode::None || !control->Interactable()) continue;
		const Rect to = PlaceOf(*control);
		const float along = glm::dot(direction, to.Centre() - from.Centre());
		if (along < LeastAlong || (leaveOut && leaveOut(*control))) continue;
		candidates.push_back({Detour(from, to, direction.x == 0), control, to.Centre()});
	}
	// Stable, so that equal scores keep the order of the list. Cover needs a hit test, so the last
	// two checks wait until here and end at the first control that passes.
	std::stable_sort(candidates.begin(), candidates.end(),
					 [](const Candidate& a, const Candidate& b) { return a.score < b.score; });
	for (const Candidate& candidate : candidates)
		if (!IsAway(*candidate.control, candidate.centre) && !Cover(*candidate.control, candidate.centre))
			return candidate.control;
	return nullptr;
}

Selectable* Selectable::Neighbour(MoveDirection direction) const {
	const bool sideways = direction == MoveDirection::Left || direction == MoveDirection::Right;
	switch (navigation.mode) {
	case Navigation::Mode::None:
		return nullptr;
	case Navigation::Mode::Vertical:
		if (sideways) return nullptr;
		break;
	case Navigation::Mode::Automatic:
		break;
	case Navigation::Mode::Explicit: {
		const Handle<Selectable>* const sides[] = {&navigation.left, &navigation.right, &navigation.up,
												   &navigation.down};
		// An explicit side that cannot be taken leads nowhere; Nearest is not asked in its place.
		Selectable* next = sides[int(direction)]->Get();
		return next && next->Running() && next->Interactable() && !next->Covered() ? next : nullptr;
	}
	}
	return Nearest(direction);
}

} // namespace Torvella::Engine
