#pragma once

#include "engine/core/event.h"
#include "engine/ui/events.h"
#include "engine/ui/graphic.h"

namespace Torvella::Engine {

/// A control that can be pressed, and selected by pad or keys.
class Selectable : public Component, public PointerHandler {
public:
	struct Colours {
		Colour normal{1, 1, 1}, highlighted{0.96f, 0.96f, 0.96f}, pressed{0.78f, 0.78f, 0.78f};
		Colour selected{0.96f, 0.96f, 0.96f}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
		float fadeSeconds = 0.1f;
	};
	struct Navigation {
		enum class Mode { None, Automatic, Vertical, Explicit };
		Mode mode = Mode::Automatic;
		Handle<Selectable> up, down, left, right; // explicit; empty = stay
	};

	bool tints = true; // colours follow the state
	Colours colours;
	Navigation navigation;
	Handle<Graphic> target; // takes the tint; the graphic on the same node unless set

	void SetInteractable(bool on) { interactable = on; }
	bool Interactable() const; // with the canvas groups above
	enum class State { Normal, Highlighted, Pressed, Selected, Disabled };
	State GetState() const;
	/// Where a move leads; null = it stays.
	Selectable* Neighbour(MoveDirection direction) const;
	/// The nearest one on the screen that way that can be used, whatever this one's `navigation` says; null = none.
	Selectable* Nearest(MoveDirection direction, const std::function<bool(const Selectable&)>& leaveOut = {}) const;
	Canvas* CoveredBy() const; // the higher canvas that catches pointers over its middle; null = none
	bool Covered() const { return CoveredBy(); }

	/// All running ones, in the order in which they became active.
	static std::span<Selectable* const> All();

	void OnEnable() override;
	void OnStart() override;
	void OnDisable() override;
	void OnFrame() override; // fades the tint
	void OnPointerEnter(const PointerEvent&) override;
	void OnPointerExit(const PointerEvent&) override;
	void OnPress(const PointerEvent&) override;
	void OnRelease(const PointerEvent&) override;
	void OnSelect() override;
	void OnDeselect() override;

protected:
	explicit Selectable(uint32_t handles = 0) : PointerHandler(handles | Enter | Press | Select | Move) {}

private:
	void Tint(bool atOnce);

	bool interactable = true, hovered = false, held = false, selected = false;
	Colour shown{1, 1, 1}, wanted{1, 1, 1};
	float fadeLeft = 0; // s
};

class Button final : public Selectable {
public:
	Button() : Selectable(Click | Submit) {}
	Event<> clicked; // by pointer, or by submit while selected
	void OnClick(const PointerEvent&) override;
	void OnSubmit() override;
};

class Toggle final : public Selectable {
public:
	Toggle() : Selectable(Click | Submit) {}
	Event<bool> changed;
	Handle<Graphic> mark; // its node is active while on
	bool On() const { return on; }
	void Set(bool value, bool tell = true);
	void OnClick(const PointerEvent&) override;
	void OnSubmit() override;
	void OnStart() override;
	void OnFrame() override;

private:
	void ShowMark();
	bool on = false;
};

class Slider final : public Selectable {
public:
	Slider();
	Event<float> changed;
	/// Moved by their anchors: the fill grows to the value, the handle stands at it. Their parent is the way it has.
	Handle<UiTransform> fill, handle;
	float Value() const { return value; }
	void SetRange(float from, float to, bool wholeNumbers = false); // keeps the value within, without telling
	void Set(float newValue, bool tell = true);
	void OnPress(const PointerEvent&) override;
	void OnDrag(const PointerEvent&) override;
	bool OnMove(MoveDirection direction) override; // left and right change the value
	void OnStart() override;
	void OnFrame() override;

private:
	void Follow(const PointerEvent& event);
	void ShowParts();
	float minimum = 0, maximum = 1, value = 0;
	bool whole = false;
};

/// One line of typed text.
class TextField final : public Selectable {
public:
	TextField();
	enum class Content { Any, WholeNumber, Password };
	Content content = Content::Any;
	int limit = 0;                     // characters; 0 = none
	Handle<Text> label, placeholder;   // both below this node; the placeholder shows while the field is empty
	Event<const std::string&> changed; // at every keystroke
	Event<const std::string&> ended;   // Enter, Escape or a press elsewhere

	const std::string& Value() const { return value; }
	void Set(std::string_view text, bool tell = true);
	void BeginTyping();
	void EndTyping();
	bool Typing() const;
	static TextField* Current(); // the one being typed into, or null

	void OnPress(const PointerEvent&) override;
	void OnDrag(const PointerEvent&) override;
	void OnSubmit() override;
	void OnStart() override;
	void OnDisable() override;
	void OnFrame() override;
	bool OnMove(MoveDirection) override { return Typing(); }

private:
	std::string Allowed(std::string_view typed, size_t room) const; // what the field takes of it
	void Replace(std::string_view typed);                           // what is selected, by this
	void Type(std::string_view text);                               // with its backspaces
	void Key(std::string_view key, bool shift, bool control);
	void MoveCaret(size_t to, bool select);
	size_t ByteAt(Vec2 pixel) const;
	void Show();

	std::string value;
	size_t caret = 0, mark = 0; // byte offsets; what lies between is selected
	size_t firstShown = 0;      // of a text longer than the field
	Vec2 shownFor{0};           // the label's width and text size at that time
	double blinkFrom = 0;       // s, real time
	Handle<Image> caretLine, selection;
};

/// A window onto a larger content that can be dragged, wheeled and flung.
class ScrollView final : public Component, public PointerHandler {
public:
	ScrollView() : PointerHandler(Drag | Scroll) {}
	Handle<UiTransform> viewport; // this node unless set
	Handle<UiTransform> content;  // its child
	bool horizontal = false, vertical = true;
	bool elastic = true;     // else stops at the ends
	float elasticity = 0.1f; // s to come back
	bool inertia = true;
	float deceleration = 0.135f; // share of the speed left after a second
	float wheelStep = 30;        // canvas units a notch
	Vec2 velocity{0};            // canvas units a second
	bool byHand = false;         // wheel or drag moved it last; whoever moves it from code clears it

	/// 1 = top or right end, 0 = bottom or left; with nothing to scroll, 1.
	float VerticalPosition() const { return PositionAlong(1); }
	float HorizontalPosition() const { return PositionAlong(0); }
	void SetVerticalPosition(float position) { SetPositionAlong(1, position); }
	void SetHorizontalPosition(float position) { SetPositionAlong(0, position); }
	Event<> moved;

	void OnBeginDrag(const PointerEvent&) override;
	void OnDrag(const PointerEvent&) override;
	void OnEndDrag(const PointerEvent&) override;
	void OnScroll(const PointerEvent&) override;
	void OnPressWithin() override { velocity = Vec2(0); }
	void OnDisable() override;
	void OnLateFrame() override;

private:
	const UiTransform* Window() const;
	float PositionAlong(int axis) const;
	void SetPositionAlong(int axis, float position);
	bool Scrolls(int axis) const { return axis == 0 ? horizontal : vertical; }
	float Hidden(int axis) const;  // how much longer the content is than the window
	float Overrun(int axis) const; // how far it has been pulled beyond an end; positive = towards the top or right
	void Shift(Vec2 by);

	Vec2 dragFrom{0}, contentFrom{0};
	Vec2 placeBefore{0}; // of the content, a frame ago
	bool dragging = false;
};

} // namespace Torvella::Engine
