/*
 * Runs a one-line text field that stores no text between passes: the caller's text comes in and
 * the edited copy goes back. What lasts is one shared record of the field being typed into, with
 * its caret as a byte offset. A press starts typing, a typing event edits, and a repaint draws the
 * line shifted so that the caret stays in view. Typing ends by key, after a press that no field
 * took, or after a repaint without the field.
 */
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/text.h"
#include "engine/gui/pass.h"
#include "engine/gui/text_cache.h"
#include "engine/input/devices.h"
#include "engine/ui/events.h"

namespace Torvella::Engine::Gui {

namespace {

constexpr float CaretWidth = 1.5f; // units

struct Field {
	ControlId id;
	size_t caret = 0; // byte in the text
	double blinkFrom = 0;
	bool touched = false; // by the press under way
	bool drawn = false;   // in this repaint
};
Field typing;

// Skips UTF-8 continuation bytes, so the caret lands on the start of a character: from behind a
// two-byte letter at the start it goes from 2 to 0. At 0 it stays.
size_t Before(const std::string& text, size_t at) {
	while (at > 0 && (uint8_t(text[--at]) & 0xC0) == 0x80) {
	}
	return at;
}
size_t After(const std::string& text, size_t at) {
	if (at < text.size()) NextCodePoint(text, at);
	return at;
}

// Backspace arrives as a character. The limit counts code points, not bytes, and control
// characters such as line breaks are dropped, also from pasted text.
void Insert(std::string& text, std::string_view typed, int limit) {
	for (size_t i = 0; i < typed.size();) {
		const uint32_t character = NextCodePoint(typed, i);
		if (character == '\b') {
			const size_t from = Before(text, typing.caret);
			text.erase(from, typing.caret - from);
			typing.caret = from;
		} else if (character >= 32 && character != 127 && CodePointCount(text) < size_t(std::max(limit, 0))) {
			std::string one;
			AppendCodePoint(one, character);
			text.insert(typing.caret, one);
			typing.caret += one.size();
		}
	}
}

void Press(std::string& text, const Input::TypedKey& key, int limit) {
	size_t& caret = typing.caret;
	if (key.name == "enter" || key.name == "numpadEnter" || key.name == "escape") return Typing::End();
	if (key.name == "leftArrow") caret = Before(text, caret);
	if (key.name == "rightArrow") caret = After(text, caret);
	if (key.name == "home") caret = 0;
	if (key.name == "end") caret = text.size();
	if (key.name == "delete") text.erase(caret, After(text, caret) - caret);
	if (key.name == "v" && key.control) Insert(text, Device::Clipboard(), limit);
}

void Begin(const ControlId& id, size_t caret) {
	if (!Typing::On()) Input::TakeTyping(true);
	// `touched` lets the new field outlast `AfterPress`, and `drawn` the next `AfterRepaint`.
	typing = {id, caret, Clock::RealTime(), true, true};
}

/// The caller may have changed the text since the last pass.
void KeepCaretIn(const std::string& text) {
	typing.caret = std::min(typing.caret, text.size());
	while (typing.caret < text.size() && (uint8_t(text[typing.caret]) & 0xC0) == 0x80) --typing.caret;
}

void Type(std::string& text, int limit) {
	typing.blinkFrom = Clock::RealTime();
	Input::ReadTyping(
		[&](std::string_view typed) {
			// An earlier key of the same reading may have ended typing; what follows it is then
			// ignored.
			if (Typing::On()) Insert(text, typed, limit);
		},
		[&](const Input::TypedKey& key) {
			if (Typing::On()) Press(text, key, limit);
		});
}

float CaretAt(const std::string& text, const TextLayout& layout) {
	return text.empty() ? 0 : layout.CaretAt(uint32_t(typing.caret));
}

void DrawLine(Rect inside, const std::string& text, Style style, float shift, const float* caret) {
	Pass& pass = Now();
	// The narrower clip hides what the shift pushes out of the field. It has to be put back, or
	// later drawing would be cut to this field too.
	const Rect clip = std::exchange(pass.clip, Common(pass.clip, pass.Here().BoxAround(inside)));
	style.padding = Vec4(0);
	DrawText({inside.x - shift, inside.y, inside.width, inside.height}, text, style);
	const float height = style.text.size * 1.25f, middle = inside.y + inside.height / 2;
	if (caret) Fill({inside.x - shift + *caret, middle - height / 2, CaretWidth, height}, style.text.colour);
	pass.clip = clip;
}

} // namespace

std::string TextField(Rect at, std::string_view given, int limit, const Style& wanted) {
	Style style = wanted;
	style.text.wrap = style.text.tags = style.clip = false;
	const Rect inside = Inside(at, style.padding);
	std::string text(given);
	Contact contact = Touch(at);
	const bool typed = typing.id == contact.id;
	if (typed) KeepCaretIn(text);
	if (typed && Current().type == EventType::Typing) {
		Current().Use();
		Type(text, limit);
	}
	if (!contact.pressed && !Repainting()) return text;

	const TextLayout& layout = TextCache::Layout(text, {inside.width, inside.height}, style.text, Now().Here().Scale());
	const float caret = CaretAt(text, layout);
	// With 100 units of room and the caret at 130, the line moves 31.5 to the left.
	const float shift = typed ? std::max(caret + CaretWidth - inside.width, 0.f) : 0; // so that the caret shows
	if (contact.pressed) {
		// Uses the shift from before `Begin` moves the caret, so the press is matched against the
		// line as it was scrolled.
		const float x = Current().position.x - inside.x + shift;
		Begin(contact.id, text.empty() ? 0 : layout.ByteAt(x, uint32_t(text.size())));
		return text;
	}
	typing.drawn |= typed;
	contact.held = contact.over = contact.over || typed;
	DrawBackground(at, style, contact);
	// The caret shows for the first half of each second, counted from the last press or typing
	// event, so it is visible right after either.
	const bool blink = std::fmod(Clock::RealTime() - typing.blinkFrom, 1) < 0.5;
	DrawLine(inside, text, style, shift, typed && blink ? &caret : nullptr);
	return text;
}

namespace Typing {

bool On() { return bool(typing.id); }

void End() {
	if (!On()) return;
	typing = {};
	if (!UiEvents::Typing()) Input::TakeTyping(false); // unless a field of a canvas has them now
}

// Brackets a press: `Begin` sets the mark in between if a field takes it.
void BeforePress() { typing.touched = false; }
void AfterPress() {
	if (!typing.touched) End();
}
void AfterRepaint() {
	if (!std::exchange(typing.drawn, false)) End();
}

} // namespace Typing

} // namespace Torvella::Engine::Gui
