/*
 * Turns the state of mouse, fingers, pad and keys into calls on the handlers of UI nodes. Update
 * follows the mouse, then the fingers, then navigation. For each pointer, Hit finds the topmost
 * graphic, and the nearest node at or above it with a fitting handler gets the enter, press, drag,
 * release or click. Selection, the navigation switch and the drag threshold are kept per scene and
 * reached through Now. Nodes are held by handles throughout, because any handler may destroy them.
 */
#include "engine/ui/events.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "engine/ui/canvas_drawing.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine::UiEvents {

namespace {

constexpr float DefaultDragThreshold = 10; // pixels
constexpr double FirstRepeat = 0.5;        // s until a held direction moves again
constexpr double NextRepeats = 0.1;        // s
constexpr float StickMoves = 0.5f;         // deflection

/// One button of the mouse, or a finger.
struct Pointer {
	PointerEvent event;
	Handle<Node> entered; // by its handlers, as are the next three
	Handle<Node> held, clickable, drags;
	Handle<Node> pressedOn; // the graphic itself
	bool down = false;
};

// Handlers

PointerHandler* AsHandler(Component* component, uint32_t kind) {
	auto* handler = dynamic_cast<PointerHandler*>(component);
	// The kind is a mask: one shared bit is enough.
	return handler && handler->handles & kind ? handler : nullptr;
}

/// The node itself or the nearest above that handles this kind.
Node* Handler(Node* from, uint32_t kind) {
	for (Node* node = from; node; node = node->Parent())
		if (Handles(*node, kind)) return node;
	return nullptr;
}

/// Calls all the node's handlers of that kind. Any of them may destroy or deactivate the others.
template <class Call>
void Tell(const Handle<Node>& node, uint32_t kind, Call call, bool alsoInactive = false) {
	if (!node) return;
	// Handles to the components are copied first, since a call may change the node's own list.
	const std::vector<Handle<Component>> components(node->Components().begin(), node->Components().end());
	for (const Handle<Component>& component : components) {
		PointerHandler* handler = component ? AsHandler(component.Get(), kind) : nullptr;
		if (!handler || !(component->Running() || alsoInactive)) continue;
		// Copied before the call, because the node may be gone by the time an error is logged. A
		// handler that throws does not keep the others from being called.
		const std::string name = component->node().name;
		const Component::InUse inUse(component.Get());
		try {
			call(*handler);
		} catch (const std::exception& error) {
			Log::Error("[UI] '" + name + "': " + error.what());
		}
	}
}

// Reaches handlers that no longer run as well, so a control switched off while selected still
// hears that it lost the selection.
void Deselect(const Handle<Node>& node) {
	Tell(
		node, PointerHandler::Select, [](PointerHandler& handler) { handler.OnDeselect(); }, true);
}

// State

std::vector<Pointer> pointers;

/// What every scene begins anew.
struct OfScene {
	int scene = 0;
	Handle<Node> selected;
	bool navigation = true;
	float dragThreshold = DefaultDragThreshold;
};
OfScene& Now() {
	static OfScene now;
	if (now.scene != Scenes::ActiveNumber()) {
		const Handle<Node> selected = now.selected; // it may have been kept
		// The new state is stored before Deselect, so a handler that asks for the selection finds
		// the new scene's and does not start this reset again.
		now = {Scenes::ActiveNumber(), {}, true, DefaultDragThreshold};
		Deselect(selected);
	}
	return now;
}

std::optional<MoveDirection> moving; // held at the pad or the keys
double nextMove = 0;                 // s, unscaled time

// Pointers

void Hover(Pointer& pointer, Node* over) {
	// Compares the handling nodes, not the graphics, so passing from a button's frame to its label
	// causes neither exit nor enter.
	const Handle<Node> next = Handler(over, PointerHandler::Enter);
	if (next == pointer.entered) return;
	const Handle<Node> left = std::exchange(pointer.entered, next);
	Tell(left, PointerHandler::Enter, [&](PointerHandler& handler) { handler.OnPointerExit(pointer.event); });
	Tell(next, PointerHandler::Enter, [&](PointerHandler& handler) { handler.OnPointerEnter(pointer.event); });
}

void EndTypingElsewhere(const Node* pressed) {
	const Handle<TextField> field = TextField::Current();
	if (!field || (pressed && pressed->IsBelow(field->node()))) return;
	if (Selected() == &field->node()) Select(nullptr);
	// Select calls handlers that may destroy the field, so the handle is asked again.
	if (field) field->EndTyping();
}

void Press(Pointer& pointer, Node* on) {
	EndTypingElsewhere(on);
	pointer.down = true;
	pointer.pressedOn = on;
	// Each role looks for its own node and keeps it for the whole gesture. On a button inside a
	// scroll view, the button is held and clickable while the view is what drags.
	pointer.held = Handler(on, PointerHandler::Press);
	pointer.clickable =
		pointer.event.button == PointerEvent::Button::Left ? Handler(on, PointerHandler::Click) : nullptr;
	pointer.drags = Handler(on, PointerHandler::Drag);
	pointer.event.pressPosition = pointer.event.position;
	pointer.event.pressed = on;
	// Goes to the scroll view around the pressed graphic even if a button takes the press, so that
	// a touch stops its fling.
	Tell(Handler(on, PointerHandler::Scroll), PointerHandler::Scroll,
		 [](PointerHandler& handler) { handler.OnPressWithin(); });
	Tell(pointer.held, PointerHandler::Press, [&](PointerHandler& handler) { handler.OnPress(pointer.event); });
}

void LetGo(Pointer& pointer) {
	// Emptied before the call, so the release is told once: after a drag has let go, the later
	// call from Release finds nothing.
	const Handle<Node> held = std::exchange(pointer.held, nullptr);
	Tell(held, PointerHandler::Press, [&](PointerHandler& handler) { handler.OnRelease(pointer.event); });
}

bool DragsAtOnce(const Node& node) {
	for (Component* component : node.Components())
		if (const PointerHandler* handler = AsHandler(component, PointerHandler::Drag)) return handler->dragsAtOnce;
	return false;
}

void Drag(Pointer& pointer) {
	PointerEvent& event = pointer.event;
	if (!pointer.drags || event.delta == Vec2(0)) return;
	if (!event.dragging) {
		const float way = glm::distance(event.position, event.pressPosition);
		// The way is measured from the press, not from the last frame. With a threshold of 10, a
		// press at (100, 100) becomes a drag at (106, 108), which is exactly 10 away.
		if (way < Now().dragThreshold && !DragsAtOnce(*pointer.drags)) return;
		event.dragging = true;
		pointer.clickable = nullptr;
		// From here on it is no click. A button in a scroll view is let go as the view begins to
		// move, while a slider, which is both held and dragged, stays pressed.
		if (pointer.held != pointer.drags) LetGo(pointer);
		Tell(pointer.drags, PointerHandler::Drag, [&](PointerHandler& handler) { handler.OnBeginDrag(event); });
	}
	Tell(pointer.drags, PointerHandler::Drag, [&](PointerHandler& handler) { handler.OnDrag(event); });
}

void Release(Pointer& pointer, Node* over) {
	pointer.down = false;
	// Only the click is dropped; the release and the end of a drag are still told.
	if (Input::PressesTaken()) pointer.clickable = nullptr;
	LetGo(pointer);
	const Handle<Node> clicked = std::exchange(pointer.clickable, nullptr);
	// Clicks only if the handler under the pointer is the one found at the press: pressing a
	// button's label and releasing on its frame counts, sliding off it does not.
	if (clicked && clicked == Handler(over, PointerHandler::Click))
		Tell(clicked, PointerHandler::Click, [&](PointerHandler& handler) { handler.OnClick(pointer.event); });
	const Handle<Node> dragged = std::exchange(pointer.drags, nullptr);
	if (pointer.event.dragging)
		Tell(dragged, PointerHandler::Drag, [&](PointerHandler& handler) { handler.OnEndDrag(pointer.event); });
	pointer.event.dragging = false;
	pointer.event.pressed = nullptr;
	pointer.pressedOn = nullptr;
}

/// Moves the pointer on by a frame.
void Follow(Pointer& pointer, Vec2 position, bool pressed, bool released, bool hovers) {
	pointer.event.delta = pointer.down || hovers ? position - pointer.event.position : Vec2(0);
	pointer.event.position = position;
	pointer.event.pressed = pointer.pressedOn.Get();
	// Kept as a handle, since the hover and drag calls below may destroy the node before it is
	// released or pressed on.
	Handle<Node> over = Hit(position);
	if (hovers) Hover(pointer, over.Get());
	if (pointer.down) Drag(pointer);
	// Release comes before press, so an old gesture ends before a new one overwrites its nodes.
	if (released && pointer.down) Release(pointer, over.Get());
	if (pressed) Press(pointer, over.Get());
}

Pointer& Find(int id, PointerEvent::Button button, Vec2 position) {
	for (Pointer& pointer : pointers)
		if (pointer.event.id == id && pointer.event.button == button) return pointer;
	// Growing the list may move the pointers, so a reference from an earlier call must not be used
	// after this one. The new pointer starts where it is found, which makes its first delta zero.
	Pointer& pointer = pointers.emplace_back();
	pointer.event.id = id;
	pointer.event.button = button;
	pointer.event.position = position;
	return pointer;
}

void FollowMouse() {
	static constexpr std::pair<PointerEvent::Button, const char*> Buttons[] = {
		{PointerEvent::Button::Left, "leftButton"},
		{PointerEvent::Button::Right, "rightButton"},
		{PointerEvent::Button::Middle, "middleButton"},
	};
	if (Input::Mouse().lastUsed <= 0) return; // there may be none
	const Vec2 position = Input::MousePosition();
	for (const auto& [button, name] : Buttons) {
		const Input::Control* control = Input::Mouse().Find(name);
		if (!control) continue;
		Pointer& pointer = Find(-1, button, position);
		// When press and release fall in one frame, Follow ignores the release because the pointer
		// is not yet down, then presses. The button no longer being held ends that press a frame
		// later.
		const bool released = control->Released() || (pointer.down && !control->Held());
		// Only the left button hovers, or each handler would be told of the same mouse three
		// times.
		Follow(pointer, position, control->Pressed(), released, button == PointerEvent::Button::Left);
	}
	const Vec2 notches = Input::MouseScroll();
	if (notches == Vec2(0)) return;
	PointerEvent event;
	event.position = position;
	event.scroll = notches;
	Tell(Handler(Hit(position), PointerHandler::Scroll), PointerHandler::Scroll,
		 [&](PointerHandler& handler) { handler.OnScroll(event); });
}

void FollowFingers() {
	const std::vector<Input::Touch> touches(Input::Touches().begin(), Input::Touches().end());
	for (const Input::Touch& touch : touches) {
		const bool began = touch.phase == Input::Touch::Phase::Began, ended = touch.phase == Input::Touch::Phase::Ended;
		Pointer& pointer = Find(touch.id, PointerEvent::Button::Left, touch.position);
		Follow(pointer, touch.position, began, ended, true);
		// A lifted finger is over nothing, so what it entered is told of the exit before the
		// pointer is removed.
		if (ended) Hover(pointer, nullptr);
	}
	// Those whose finger is gone.
	std::erase_if(pointers, [&](const Pointer& pointer) {
		if (pointer.event.id == -1) return false;
		return std::none_of(touches.begin(), touches.end(), [&](const Input::Touch& touch) {
			return touch.id == pointer.event.id && touch.phase != Input::Touch::Phase::Ended;
		});
	});
}

// Pad and keys

std::optional<MoveDirection> HeldDirection() {
	Vec2 way(0);
	if (Input::Device* pad = Input::Gamepad()) {
		way = pad->Stick("dpad");
		// The stick counts only while the dpad is at rest; arrow keys then override either, axis
		// by axis.
		if (way == Vec2(0)) way = pad->Stick("leftStick");
	}
	if (Input::KeyHeld("leftArrow")) way.x = -1;
	if (Input::KeyHeld("rightArrow")) way.x = 1;
	if (Input::KeyHeld("downArrow")) way.y = -1;
	if (Input::KeyHeld("upArrow")) way.y = 1;
	if (std::max(std::abs(way.x), std::abs(way.y)) < StickMoves) return {};
	// The longer axis wins and a tie goes up or down: (0.7, 0.6) moves right, (0.6, 0.6) up, and
	// (0.4, 0.3) is too weak to move at all.
	if (std::abs(way.x) > std::abs(way.y)) return way.x < 0 ? MoveDirection::Left : MoveDirection::Right;
	return way.y < 0 ? MoveDirection::Down : MoveDirection::Up;
}

/// What a higher canvas has covered is out of reach: that canvas's first control takes over. True when it has.
bool LeaveCovered() {
	const Selectable* selected = Now().selected ? Now().selected->Get<Selectable>() : nullptr;
	const Canvas* cover = selected && selected->Running() ? selected->CoveredBy() : nullptr;
	if (!cover) return false;
	for (Selectable* control : cover->node().AllBelow<Selectable>(Node::Which::ActiveOnly)) {
		const bool usable = control->Interactable() && control->navigation.mode != Selectable::Navigation::Mode::None;
		if (!usable || control->Covered()) continue;
		Select(&control->node());
		return true;
	}
	// With no usable control on the cover, nothing stays selected. It still counts as handled, so
	// Navigate neither moves nor submits in this frame.
	Select(nullptr);
	return true;
}

void Navigate() {
	const std::optional<MoveDirection> direction = HeldDirection();
	const bool isNew = std::exchange(moving, direction) != direction;
	if (!Now().navigation || LeaveCovered()) return;
	const double now = Clock::UnscaledTime();
	if (direction && (isNew || now >= nextMove)) {
		// A direction held from second 2.0 moves at 2.0, at about 2.5, and then about every 0.1 s.
		// Changing direction moves at once and starts the longer wait again.
		nextMove = now + (isNew ? FirstRepeat : NextRepeats);
		MoveSelection(*direction);
	}
	const Input::Device* pad = Input::Gamepad();
	const Input::Control* south = pad ? const_cast<Input::Device*>(pad)->Find("buttonSouth") : nullptr;
	// Comes after the move, so a submit in the same frame goes to the newly selected control.
	if ((south && south->Pressed()) || Input::KeyPressed("enter") || Input::KeyPressed("numpadEnter")) SubmitSelected();
}

} // namespace

Node* Hit(Vec2 pixel, int* order) {
	const auto canvases = Canvas::All();
	bool aboveGui = true;
	for (size_t i = canvases.size(); i > 0; --i) {
		Canvas& canvas = *canvases[i - 1];
		if (canvas.GetSpace() != Canvas::Space::Screen) continue;
		// Asked once, at the first canvas not above GuiOrder; a covered pixel hides that canvas
		// and the rest. This relies on Canvas::All listing lower orders first.
		if (aboveGui && canvas.order <= Canvas::GuiOrder) {
			aboveGui = false;
			if (CoveredByGui(pixel)) return nullptr;
		}
		if (Graphic* graphic = canvas.GetDrawing().Hit(canvas, pixel)) {
			if (order) *order = canvas.order;
			return &graphic->node();
		}
	}
	return nullptr;
}

bool Handles(const Node& node, uint32_t kind) {
	for (Component* component : node.Components())
		if (component->Running() && AsHandler(component, kind)) return true;
	return false;
}

bool Typing() { return TextField::Current(); }

// Selection

Node* Selected() { return Now().selected.Get(); }

void Select(Node* node) {
	const Handle<Node> next = node;
	if (Now().selected == next) return;
	// Stored before the old node is told, so its handler sees the new selection and may replace
	// it; the node passed in then gets no OnSelect.
	const Handle<Node> old = std::exchange(Now().selected, next);
	Deselect(old);
	if (Now().selected == next) // unless the old one chose another
		Tell(next, PointerHandler::Select, [](PointerHandler& handler) { handler.OnSelect(); });
}

// Clicks from code, at the centre of the node's rectangle if it has one, without press or release.
// Whether the control is interactable is left to its handler, as in Button::OnClick.
void Click(Node& node) {
	PointerEvent event;
	if (const UiTransform* rect = node.Get<UiTransform>())
		event.position = event.pressPosition = rect->OnScreen().Centre();
	Tell(Handler(&node, PointerHandler::Click), PointerHandler::Click,
		 [&](PointerHandler& handler) { handler.OnClick(event); });
}

void SubmitSelected() {
	// An inactive node may remain selected, but gets no submit.
	if (!Now().selected || !Now().selected->Active()) return;
	Tell(Handler(Now().selected.Get(), PointerHandler::Submit), PointerHandler::Submit,
		 [](PointerHandler& handler) { handler.OnSubmit(); });
}

void MoveSelection(MoveDirection direction) {
	const Handle<Node> from = Now().selected;
	if (!from || !from->Active()) return;
	bool used = false;
	// Only the node itself is asked, not those above, and each of its handlers gets the move even
	// after one has used it. A slider uses sideways moves, so the selection stays.
	Tell(from, PointerHandler::Move, [&](PointerHandler& handler) { used |= handler.OnMove(direction); });
	if (used || !from) return;
	const Selectable* control = from->Get<Selectable>();
	if (const Selectable* next = control ? control->Neighbour(direction) : nullptr) Select(&next->node());
}

bool NavigationOn() { return Now().navigation; }
void SetNavigation(bool on) { Now().navigation = on; }
float DragThreshold() { return Now().dragThreshold; }
// At zero, any movement after a press begins a drag. The setting lasts until the scene changes.
void SetDragThreshold(float pixels) { Now().dragThreshold = std::max(pixels, 0.f); }

void Update() {
	FollowMouse();
	FollowFingers();
	Navigate();
}

} // namespace Torvella::Engine::UiEvents
