#pragma once

#include "engine/core/event.h"
#include "engine/ui/ui_transform.h"

namespace Torvella::Engine {

struct PointerEvent {
	enum class Button { Left, Right, Middle };
	int id = -1;                  // a finger's number, or -1 for the mouse
	Button button = Button::Left; // fingers press the left one
	Vec2 position{0};             // pixels, from the bottom left
	Vec2 delta{0};                // since the last frame, pixels
	Vec2 pressPosition{0};
	Vec2 scroll{0};          // notches of the wheel
	Node* pressed = nullptr; // the graphic on which the press began
	bool dragging = false;
};
enum class MoveDirection { Left, Right, Up, Down };

/// What a component of a canvas may react to. The event goes to the topmost graphic that catches pointers, or to the
/// nearest node above it that handles this kind. Name the kinds you handle: others pass on to your parents.
class PointerHandler {
public:
	enum : uint32_t {
		Enter = 1, // and exit, also while pressed
		Press = 2, // and release
		Click = 4, // the left button or a finger, released where it was pressed, without a drag between
		Drag = 8,  // with its beginning and end; ends the press and click of another control
		Scroll = 16,
		Select = 32, // and deselect
		Submit = 64,
		Move = 128
	};
	explicit PointerHandler(uint32_t handles) : handles(handles) {}
	virtual ~PointerHandler() = default;
	const uint32_t handles;
	bool dragsAtOnce = false; // without waiting for the drag threshold

	virtual void OnPointerEnter(const PointerEvent&) {}
	virtual void OnPointerExit(const PointerEvent&) {}
	virtual void OnPress(const PointerEvent&) {}
	virtual void OnRelease(const PointerEvent&) {} // to whoever got the press, wherever the pointer is
	virtual void OnClick(const PointerEvent&) {}
	virtual void OnBeginDrag(const PointerEvent&) {}
	virtual void OnDrag(const PointerEvent&) {}
	virtual void OnEndDrag(const PointerEvent&) {}
	virtual void OnScroll(const PointerEvent&) {}
	virtual void OnPressWithin() {} // to whoever scrolls: there, or on something inside
	virtual void OnSelect() {}
	virtual void OnDeselect() {} // also when it has gone inactive meanwhile
	virtual void OnSubmit() {}
	/// True when the move is used up here and the selection stays.
	virtual bool OnMove(MoveDirection) { return false; }
};

/// The one selection and the traffic of pointers and pad moves. Reset at every scene change.
namespace UiEvents {

Node* Selected();
void Select(Node* node); // null = nothing; the old one hears of it first
bool NavigationOn();     // moves and submit by pad and keys
void SetNavigation(bool on);
float DragThreshold();
void SetDragThreshold(float pixels);

/// The topmost node under a pixel that catches pointers, or null. `order`: of its canvas. What the immediate GUI covers
/// is not hit.
Node* Hit(Vec2 pixel, int* order = nullptr);
/// Does the immediate GUI take presses at this pixel? It sets this.
inline Hook<bool(Vec2)> CoveredByGui{"CoveredByGui"};
/// Is a text being typed into a field? Then its keys reach nothing else.
bool Typing();
/// Does a component of that node react to this kind itself?
bool Handles(const Node& node, uint32_t kind);

/// Raises a click on a control from code, as a pointer would.
void Click(Node& node);
void SubmitSelected();
void MoveSelection(MoveDirection direction);

/// For the frame loop; the first canvas adds it.
void Update();

} // namespace UiEvents

} // namespace Torvella::Engine
