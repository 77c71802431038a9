/*
 * Edits one line of text in a label, for at most one field at a time, which current holds. OnFrame
 * reads the typing and hands it to Type and Key; these change value through Replace or move the
 * caret through MoveCaret, and both of those call Show. caret and mark are byte offsets into value
 * with the selection between them, equal when nothing is selected. Show also sets firstShown,
 * where the visible part starts, which ByteAt needs to turn a pointer's place into an offset.
 */
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "engine/ui/controls.h"

namespace Torvella::Engine {

static Handle<TextField> current;

/// Which field got the typing from another one last: that one has read the keys of the frame for both.
static struct {
	Handle<TextField> to;
	int64_t frame = -1;
} passedOn;

TextField* TextField::Current() { return current.Get(); }
bool TextField::Typing() const { return current == this; }

TextField::TextField() : Selectable(Press | Click | Drag | Submit) { dragsAtOnce = true; }

// Places in the text: byte offsets that never lie within a character

static size_t Before(const std::string& text, size_t at) {
	// Bytes of the form 10xxxxxx continue a UTF-8 character and are stepped over: from behind a
	// two-byte é it goes back by 2.
	while (at > 0 && (uint8_t(text[--at]) & 0xC0) == 0x80) {
	}
	return at;
}
static size_t After(const std::string& text, size_t at) {
	if (at < text.size()) NextCodePoint(text, at);
	return at;
}

constexpr std::string_view Bullet = "•";
static std::string Bullets(size_t count) {
	std::string text;
	while (count-- > 0) text += Bullet;
	return text;
}

// Content

void TextField::Set(std::string_view text, bool tell) {
	if (value == text) return;
	// Neither the limit nor Allowed applies to what is set here.
	value = text;
	caret = mark = value.size();
	Show();
	if (tell) changed(value);
}

std::string TextField::Allowed(std::string_view typed, size_t room) const {
	std::string allowed;
	for (size_t i = 0; i < typed.size() && room > 0;) {
		const uint32_t character = NextCodePoint(typed, i);
		if (character < 32 || character == 127) continue;
		const bool isDigit = character >= '0' && character <= '9';
		// A minus passes only as the first character let through, and only at the very start of
		// the text: "-1-2" typed into an empty number field gives "-12".
		const bool isSign = character == '-' && allowed.empty() && std::min(caret, mark) == 0;
		if (content == Content::WholeNumber && !isDigit && !isSign) continue;
		AppendCodePoint(allowed, character);
		--room;
	}
	return allowed;
}

void TextField::Replace(std::string_view typed) {
	const size_t from = std::min(caret, mark), to = std::max(caret, mark);
	const size_t kept = CodePointCount(value) - CodePointCount(std::string_view(value).substr(from, to - from));
	// Counted in characters, not bytes: with a limit of 10 and nine characters, three of them
	// selected, six are kept and four may go in. The inner min keeps the unsigned difference from
	// wrapping when the text is already longer than the limit.
	const size_t room = limit > 0 ? size_t(limit) - std::min(size_t(limit), kept) : size_t(-1);
	const std::string inserted = Allowed(typed, room);
	// With a selection it goes on even if nothing is inserted, which is how Replace("") deletes.
	if (from == to && inserted.empty()) return;
	value.replace(from, to - from, inserted);
	caret = mark = from + inserted.size();
	Show();
	changed(value);
}

// Typing

void TextField::BeginTyping() {
	if (Typing() || !Interactable()) return;
	// The other field has to end first, because its EndTyping clears current and gives up the
	// typing taken below.
	if (current) current->EndTyping();
	current = this;
	Input::TakeTyping(true);
	MoveCaret(value.size(), false);
}

void TextField::EndTyping() {
	if (!Typing()) return;
	// Cleared before Show, which then hides the caret and shows the text from its start.
	current = nullptr;
	Input::TakeTyping(false);
	mark = caret;
	Show();
	ended(value);
}

void TextField::OnDisable() {
	Selectable::OnDisable();
	if (!Typing()) return;
	// Unlike EndTyping, this neither calls ended nor shows the text anew.
	current = nullptr;
	Input::TakeTyping(false);
}

/// When they change, another part of the text fits.
static Vec2 MeasuresOf(const Text& label) { return {label.Transform().Size().x, label.Style().size}; }

void TextField::OnStart() {
	Selectable::OnStart();
	Show();
}

void TextField::OnFrame() {
	Selectable::OnFrame();
	if (label && shownFor != MeasuresOf(*label)) Show();
	if (!Typing()) return;
	// A key may end the typing or pass it on in the middle of the frame's input, so each piece
	// asks for current anew. The field that it was passed to must not read the same frame again.
	if (passedOn.to != this || passedOn.frame != Clock::FrameCount())
		Input::ReadTyping(
			[](std::string_view text) {
				if (current) current->Type(text);
			},
			[](const Input::TypedKey& key) {
				if (current) current->Key(key.name, key.shift, key.control);
			});
	if (caretLine) caretLine->SetEnabled(std::fmod(Clock::RealTime() - blinkFrom, 1) < 0.5);
}

void TextField::Type(std::string_view text) {
	for (size_t from = 0; from < text.size() && Typing();) {
		const size_t end = std::min(text.find('\b', from), text.size());
		if (end > from) Replace(text.substr(from, end - from));
		if (end < text.size()) {
			// Without a selection, a backspace first selects the character before the caret: a, b,
			// backspace, c leaves "ac".
			if (caret == mark) mark = Before(value, caret);
			Replace("");
		}
		from = end + 1;
	}
}

/// Typing goes to the next field, or to the one before: round and round, in the order in which they were made.
static void PassOn(TextField& from, bool back) {
	std::vector<TextField*> fields;
	for (Selectable* control : Selectable::All()) {
		TextField* field = dynamic_cast<TextField*>(control);
		// The field itself is listed whatever its state, so the list is not empty and the search
		// below finds it.
		if (field == &from || (field && field->Interactable() && !field->Covered())) fields.push_back(field);
	}
	const size_t at = size_t(std::ranges::find(fields, &from) - fields.begin());
	// Adding the size less 1 steps back without going below 0: from field 0 of 3 to (0 + 2) % 3 =
	// 2.
	TextField& next = *fields[(at + (back ? fields.size() - 1 : 1)) % fields.size()];
	if (&next == &from) return;
	passedOn = {next, Clock::FrameCount()};
	UiEvents::Select(&next.node());
	next.BeginTyping();
}

void TextField::Key(std::string_view key, bool shift, bool control) {
	// Escape ends typing just as enter does: what was typed stays.
	if (key == "enter" || key == "numpadEnter" || key == "escape") return EndTyping();
	if (key == "tab") return PassOn(*this, shift);
	if (key == "leftArrow") return MoveCaret(Before(value, caret), shift);
	if (key == "rightArrow") return MoveCaret(After(value, caret), shift);
	if (key == "home" || key == "upArrow") return MoveCaret(0, shift);
	if (key == "end" || key == "downArrow") return MoveCaret(value.size(), shift);
	if (key == "delete") {
		if (caret == mark) mark = After(value, caret);
		return Replace("");
	}
	if (!control) return;
	if (key == "a") {
		mark = 0;
		MoveCaret(value.size(), true);
	}
	const std::string chosen = value.substr(std::min(caret, mark), std::max(caret, mark) - std::min(caret, mark));
	if ((key == "c" || key == "x") && !chosen.empty() && content != Content::Password) {
		Device::SetClipboard(chosen);
		if (key == "x") Replace("");
	}
	if (key == "v") Replace(Device::Clipboard());
}

void TextField::MoveCaret(size_t to, bool select) {
	caret = to;
	if (!select) mark = to;
	Show();
}

// Pointer

size_t TextField::ByteAt(Vec2 pixel) const {
	if (!label || value.empty()) return 0;
	const UiTransform& rect = label->Transform();
	const std::string& shown = label->GetText();
	const size_t inShown = label->Layout().ByteAt(rect.PixelToLocal(pixel).x - rect.Local().x, uint32_t(shown.size()));
	if (content != Content::Password) return std::min(firstShown + inShown, value.size());
	size_t at = firstShown;
	// A bullet takes 3 bytes in the label but stands for a character of 1 to 4 bytes in value, so
	// the bullets are counted and that many characters walked in value.
	for (size_t i = 0; i < inShown / Bullet.size(); ++i) at = After(value, at);
	return at;
}

void TextField::OnPress(const PointerEvent& event) {
	Selectable::OnPress(event);
	if (event.button != PointerEvent::Button::Left || !Interactable()) return;
	UiEvents::Select(&node());
	BeginTyping();
	// This sets mark too, while OnDrag moves only the caret, so a drag selects from the place of
	// the press.
	if (Typing()) MoveCaret(ByteAt(event.position), false);
}
void TextField::OnDrag(const PointerEvent& event) {
	if (Typing()) MoveCaret(ByteAt(event.position), true);
}
void TextField::OnSubmit() { Typing() ? EndTyping() : BeginTyping(); }

// Looks

static Image& AddMark(const char* name, Text& label, Colour colour) {
	Image& image = Image::Create(name, &label.node(), colour);
	image.catchesPointer = false;
	return image;
}

/// Shows the part of the text that fits and holds the caret, with caret and selection over it.
void TextField::Show() {
	blinkFrom = Clock::RealTime();
	if (placeholder) placeholder->node().SetActive(value.empty());
	if (!label) return;
	shownFor = MeasuresOf(*label);
	TextStyle style = label->Style();
	// Tags or wrapping would break the match between offsets in the label and in value.
	style.wrap = style.tags = false;
	label->SetStyle(style);

	const auto shownOf = [&](size_t from, size_t to) {
		const std::string_view part = std::string_view(value).substr(from, to - from);
		return content == Content::Password ? Bullets(CodePointCount(part)) : std::string(part);
	};
	const float room = label->Transform().Size().x;
	// This moves the visible part back when the caret has gone before it; the first loop below
	// moves it forward.
	firstShown = Typing() ? std::min(firstShown, caret) : 0;
	size_t end = value.size();
	label->SetText(shownOf(firstShown, end));
	if (room > 0 && label->Layout().width > room) {
		const float size = label->FittedSize();
		style.size = size;
		// With best fit off, each part is measured at the one size found above.
		style.bestFitMin = style.bestFitMax = 0;
		const auto width = [&](size_t from, size_t to) { return PreferredWidth(shownOf(from, to), style); };
		while (Typing() && firstShown < caret && width(firstShown, caret) > room) firstShown = After(value, firstShown);
		// With ten letters of width 10, room for 50 and the caret at 8, firstShown has gone from 0
		// to 3 and end now grows to 8.
		end = firstShown;
		while (end < value.size() && width(firstShown, After(value, end)) <= room) end = After(value, end);
		label->SetText(shownOf(firstShown, end));
	}

	if (!Typing()) {
		if (caretLine) caretLine->node().SetActive(false);
		if (selection) selection->node().SetActive(false);
		return;
	}
	if (!selection) selection = AddMark("Selezione", *label, Colour(0.35f, 0.6f, 1, 0.4f));
	if (!caretLine) caretLine = AddMark("Cursore", *label, label->GetColour().WithAlpha(1));
	const TextLayout& layout = label->Layout();
	const auto placeOf = [&](size_t byte) {
		// An end of the selection outside the visible part is drawn at that part's edge.
		const size_t inside = std::clamp(byte, firstShown, end);
		return layout.CaretAt(uint32_t(shownOf(firstShown, inside).size()));
	};
	const float line = layout.fittedSize,
				middle = (layout.lines.empty() ? 0 : layout.lines[0].baseline) + 0.364f * line;
	const float from = placeOf(std::min(caret, mark)), to = placeOf(std::max(caret, mark));
	selection->node().SetActive(to > from);
	selection->Transform().SetPlace(Vec2(0), Vec2(0), {(from + to) / 2, middle}, {to - from, line * 1.2f});
	caretLine->node().SetActive(true);
	caretLine->Transform().SetPlace(Vec2(0), Vec2(0), {placeOf(caret), middle}, {2, line * 1.2f});
}

} // namespace Torvella::Engine
