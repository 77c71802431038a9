/*
 * Builds full-screen overlays, their widgets, passing notices and a yes-or-no question on top of
 * the AllodolaUI widgets. Overlay makes a root that outlives the scene and carries a Layer;
 * screens fill it with the card, text, button, field and list functions. Notices and overlays are
 * remembered by handles that turn empty once their node is gone, so each reader tests them, and
 * stale ones are swept out when the next is made. Confirm is an overlay whose buttons close it
 * before they act, with a component that answers for the keyboard.
 */
#include "ui_input/kits/cloud_ui.h"

#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/input/devices.h"
#include "engine/render/graphics.h"
#include "engine/ui/layout.h"
#include "ui_input/input/layer.h"

namespace Torvella::AllodolaSim::CloudUI {

using Engine::Handle;
using Engine::Image;
using Engine::UiTransform;
using Engine::Vec2;
using Engine::Vec4;

static std::vector<Handle<Node>> overlays;
bool AnyOverlay() {
	return std::any_of(overlays.begin(), overlays.end(),
					   [](const auto& overlay) { return overlay && overlay->Active(); });
}

Node& Overlay(std::string_view name, int sortOrder) {
	Node& root = UiTransform::Create(name, nullptr).node();
	std::erase_if(overlays, [](const auto& overlay) { return !overlay; });
	overlays.push_back(root);
	AllodolaUI::EnsureCanvas(root, sortOrder);
	// The root has no parent and outlives a change of scene, so whoever opened it must destroy it.
	root.KeepAcrossScenes();
	AllodolaUI::Panel(root, "Sfondo", {}, Bg); // and no press reaches what lies below
	// While a Layer is on top, Adapter::Bench gives no input, so the bench does not move behind
	// the overlay.
	root.Add<Layer>();
	return root;
}

Image& CardAt(Node& parent, Area area) {
	Image& card = AllodolaUI::Panel(parent, "Riquadro", area, Card);
	AllodolaUI::RoundCorners(card, 12);
	return card;
}

Engine::Text& Txt(Node& parent, std::string_view name, std::string_view text, int size, Area area, TextAnchor align,
				  FontStyle style) {
	return AllodolaUI::Label(parent, name, text, size, area, align, style);
}

/// White or black, whichever is read better on that ground.
static Colour InkOn(Colour ground) {
	constexpr float Light = 0.55f;
	// Green weighs most, as it does for the eye. AllodolaUI's Accent comes to 0.64 and gets dark
	// ink, its BtnCol to 0.22 and gets white.
	const bool isLight = 0.3f * ground.r + 0.6f * ground.g + 0.1f * ground.b > Light;
	return isLight ? Colour(0.06f, 0.05f, 0.04f) : Colour(1, 1, 1);
}

Engine::Button& Btn(Node& parent, std::string_view name, std::string_view caption, Area area, Colour colour, int size,
					std::function<void()> click) {
	Engine::Button& button = AllodolaUI::Button(parent, name, caption, area, size);
	button.node().Get<Image>()->SetColour(colour);
	button.colours.highlighted = {1.15f, 1.15f, 1.15f};
	// The ink is chosen once: whoever recolours the face later must see to the caption too.
	button.node().Child("Text")->Get<Engine::Text>()->SetColour(InkOn(colour));
	// Calling an empty std::function throws, so none is added.
	if (click) button.clicked.Add(std::move(click));
	return button;
}

Engine::TextField& Field(Node& parent, std::string_view name, std::string_view placeholder, Area area, bool password,
						 int size) {
	constexpr Colour Paper{0.95f, 0.95f, 0.93f}, Hint{0.41f, 0.41f, 0.44f}, Typed{0.08f, 0.08f, 0.10f};
	constexpr float Margin = 16; // at both ends of the text
	Image& paper = AllodolaUI::Panel(parent, name, area, Paper);
	AllodolaUI::RoundCorners(paper);
	Engine::TextField& field = paper.node().Add<Engine::TextField>();
	Engine::Text& hint =
		Txt(paper.node(), "Suggerimento", placeholder, size, {}, TextAnchor::MiddleLeft, FontStyle::Italic);
	hint.SetColour(Hint);
	Engine::Text& typed = Txt(paper.node(), "Testo", "", size, {});
	typed.SetColour(Typed);
	for (Engine::Text* text : {&hint, &typed}) text->Transform().SetOffsets({Margin, 0}, {-Margin, 0});
	field.placeholder = hint;
	field.label = typed;
	if (password) field.content = Engine::TextField::Content::Password;
	return field;
}

UiTransform& List(Node& parent, std::string_view name, Area area) {
	Image& list = AllodolaUI::Panel(parent, name, area, {0, 0, 0, 0.25f});
	list.node().Add<Engine::ClipRect>();
	UiTransform& content = UiTransform::Create("Contenuto", &list.node());
	content.SetPivot({0.5f, 1});
	content.SetPlace({0, 1}, {1, 1}, Vec2(0), Vec2(0));
	content.node().Add<Engine::VerticalGroup>().Set({.padding = Vec4(6), .spacing = 6, .expandHeight = false});
	content.node().Add<Engine::FitContent>();
	list.node().Add<Engine::ScrollView>().content = content;
	return content;
}

UiTransform& Row(Node& content, std::string_view name, float height, Colour colour) {
	return AllodolaUI::Row(content, name, height, colour);
}

void Clear(Node& content) { content.DestroyChildren(); }

// Notices

/// Ends its node after a time, also while the game is paused. Until then its band is high enough for the text, whose
/// size follows the screen.
class Passing final : public Engine::Component {
public:
	double until = 0; // unscaled s
	float bottom = 0; // as a share of the screen's height
	Handle<Image> band;
	Handle<Engine::Text> line;
	void OnFrame() override {
		constexpr float Margin = 18; // above and below a long text
		if (Engine::Clock::UnscaledTime() >= until) return node().Destroy();
		// What was added last time is taken off first, or the band would measure its own growth
		// and jump between two heights. On 1080 units the band has 97.2; a text 100 high needs
		// 136, so 38.8 are added at the top, and the bottom stays.
		const float own = band->Transform().Size().y - added;
		added = std::max(0.f, line->PreferredHeight() + 2 * Margin - own);
		band->Transform().SetOffsets(Vec2(0), {0, added});
	}

private:
	float added = 0; // to the height of a short one's band
};

static std::vector<Handle<Passing>> notices;

static constexpr float UsualBottom = 0.04f;

void Toast(std::string_view text, float seconds) { ToastAt(UsualBottom, text, seconds); }

bool HasRoomForToast() {
	// Exact equality works because bottom is a copy of the same constant; notices at other heights
	// do not matter.
	return std::ranges::none_of(notices, [](const auto& notice) { return notice && notice->bottom == UsualBottom; });
}

Node& ToastAt(float bottom, std::string_view text, float seconds) {
	constexpr int Order = 700;
	constexpr float Height = 0.09f; // as a share of the screen's
	const double until = Engine::Clock::UnscaledTime() + seconds;
	// A notice gives way only to one at the same height that lasts at least as long: one due at 10
	// s goes for a new one due at 12, but stays when the new one ends at 8.
	for (const Handle<Passing>& earlier : notices)
		if (earlier && earlier->bottom == bottom && earlier->until <= until) earlier->node().Destroy();
	std::erase_if(notices, [](const auto& earlier) { return !earlier; });
	Node& notice = UiTransform::Create("Avviso", nullptr).node();
	AllodolaUI::EnsureCanvas(notice, Order);
	Image& band =
		AllodolaUI::Panel(notice, "Fondo", {0.2f, bottom, 0.8f, bottom + Height}, {0.17f, 0.18f, 0.21f, 0.98f});
	band.catchesPointer = false;
	AllodolaUI::RoundCorners(band, 12);
	Passing& passing = notice.Add<Passing>();
	passing.until = until;
	passing.bottom = bottom;
	passing.band = band;
	passing.line = Txt(band.node(), "Testo", text, 22, {0.03f, 0, 0.97f, 1}, TextAnchor::MiddleCentre);
	notices.emplace_back(passing);
	return notice;
}

float ToastTop() {
	// Measured on the screen, so a band that has grown for a long text counts in full. A usual
	// notice gives 0.04 + 0.09 = 0.13, and none gives 0.
	float top = 0;
	for (const Handle<Passing>& notice : notices)
		if (notice) top = std::max(top, notice->band->Transform().OnScreen().Max().y);
	return top / Engine::Graphics::ScreenSize().y;
}

// A question

/// The keyboard's answer. Its press does nothing else.
class AnswersToKeys final : public Engine::Component {
public:
	Handle<Engine::Button> yes, no;
	bool mustChoose = false; // both answers do something: only a chosen button counts
	void OnEnable() override {
		update = Engine::Subscription(Engine::Loop::Input, [this] { Update(); }); // before all others
	}
	// The subscription calls into this object, so it must not outlast it.
	void OnDisable() override { update.End(); }

private:
	void Update() {
		if (!node().Get<Layer>()->IsTop()) return;
		if (mustChoose) IgnoreHaste();
		// With No selected the answer is no. With nothing selected Enter means yes, unless
		// mustChoose is set: then the key is still swallowed but nothing is answered.
		const bool refuses = Engine::UiEvents::Selected() == &no->node();
		const bool accepts = Engine::UiEvents::Selected() == &yes->node() || !mustChoose;
		for (const char* key : {"enter", "numpadEnter"}) {
			if (!Engine::Input::KeyPressed(key)) continue;
			// Ignored before the click, so that the screen which the answer opens does not get the
			// same press.
			Engine::Input::Keyboard().Find(key)->Ignore();
			if (refuses || accepts) return Engine::UiEvents::Click(refuses ? no->node() : yes->node());
		}
	}
	/// A second press that was meant for the screen before must not answer what nobody has read yet.
	void IgnoreHaste() {
		constexpr double UnreadS = 1;
		const double now = Engine::Clock::UnscaledTime();
		// The clock starts at the first Update on top, not when the dialog is made. Seen at 5 s, a
		// key at 5.6 is dropped and one at 6 counts; mouse and touch are not held back.
		if (!seenAt) seenAt = now;
		if (now - *seenAt >= UnreadS) return;
		for (const char* key : {"enter", "numpadEnter"}) Engine::Input::Keyboard().Find(key)->Ignore();
		if (Engine::Input::Device* pad = Engine::Input::Gamepad()) pad->Find("buttonSouth")->Ignore();
	}
	std::optional<double> seenAt; // unscaled s
	Engine::Subscription update;
};

Node& Confirm(std::string_view title, std::string_view text, std::string_view yesCaption, std::function<void()> yes,
			  std::string_view noCaption, std::function<void()> no) {
	constexpr int Order = 620;
	Node& dialog = Overlay("Conferma_" + std::string(title), Order);
	dialog.Child("Sfondo")->Get<Image>()->SetColour({0, 0, 0, 0.75f}); // what the question is about stays in sight
	Node& card = CardAt(dialog, {0.22f, 0.30f, 0.78f, 0.70f}).node();
	Txt(card, "Titolo", title, 30, {0.05f, 0.76f, 0.95f, 0.94f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(Gold);
	Txt(card, "Testo", text, 22, {0.05f, 0.30f, 0.95f, 0.74f}, TextAnchor::UpperLeft);
	const auto answer = [dialog = Handle<Node>(dialog)](std::function<void()> action) {
		return [dialog, action = std::move(action)] {
			if (dialog) dialog->Destroy(); // first: the action may open the next screen
			if (action) action();
		};
	};
	AnswersToKeys& keys = dialog.Add<AnswersToKeys>();
	// Both tests of no must come before it is moved into its button below; after that it may be
	// empty.
	keys.mustChoose = bool(no);
	if (no) dialog.Get<Layer>()->ways.clear();
	keys.yes = Btn(card, "Si", yesCaption, {0.05f, 0.06f, 0.55f, 0.24f}, Green, 24, answer(std::move(yes)));
	keys.no = Btn(card, "No", noCaption, {0.60f, 0.06f, 0.95f, 0.24f}, Grey, 22, answer(std::move(no)));
	return dialog;
}

} // namespace Torvella::AllodolaSim::CloudUI
