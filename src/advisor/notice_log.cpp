/*
 * Keeps the master's notices and shows them through a light bulb and a panel that survive changes
 * of scene. A notice enters by `Post`, joins a bounded history and makes the bulb pulse until the
 * panel is opened. `Open` is the one way to show a notice: it sets the index, lays out the parts
 * for the current scene, then writes and scrolls the text, in that order. `OnFrame` follows scene
 * changes, hides everything under overlays and releases urgent messages as toasts. Failed saves
 * are fed in from the save manager's events. `ConnectNoticeLog` must run before a posted notice
 * can reach this log.
 */
#include "advisor/notice_log.h"

#include <deque>
#include <optional>
#include <set>

#include "advisor/repair_routes.h"
#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/ui/layout.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/hub_style.h"
#include "ui_input/kits/sprite_shapes.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr int CanvasOrder = 950; // above all screens, below the repair routes

// The gold in which a notice says who speaks, and the grey of earlier notices.
constexpr std::string_view SourceTag = "<color=#FFC23D>", EarlierTag = "<color=#BDB8AC>", EndTag = "</color>";

constexpr Colour BulbOff{0.45f, 0.42f, 0.36f}, BulbBright{1, 0.95f, 0.7f}, Halo{1, 0.78f, 0.25f};

/// Where the bulb hangs and the panel opens, by scene.
struct Place {
	std::string_view scene;
	Vec2 bulb; // upper left corner
	Area panel;
	bool column; // the panel is high and narrow, and also shows the notices before
};
// clang-format off
constexpr Place Places[] = {
	{WorkshopSaveSystem::RaceScene,     {0.006f, 0.985f}, {0.27f,  0.66f,  0.73f,  0.86f},  false},
	{SceneTransitionManager::HubScene,  {0.2f,   0.985f}, {0.50f,  0.58f,  0.985f, 0.82f},  false},
	{WorkshopSaveSystem::WorkshopScene, {0.006f, 0.925f}, {0.004f, 0.215f, 0.24f,  0.81f}, true},
};
// Used for every scene not in the table. Its bulb height also serves as the raised position in
// `RaiseBulb`.
constexpr Place Elsewhere =
	{"",                                {0.2f,   0.985f}, {0.004f, 0.215f, 0.24f,  0.81f}, true};

/// What stands on the panel, and where on a wide one and in a column.
enum Part { Title, CloseButton, Previous, Next, Manual, Counter, RouteButton, Body, PartCount };
// Indexed by `Part`, so the rows must keep the order of the enum. Areas are fractions of the
// panel: left, bottom, right, top.
constexpr struct { Area wide, column; } PartPlaces[PartCount] = {
	{{0.03f, 0.74f, 0.70f, 0.97f}, {0.06f, 0.922f, 0.81f,  0.979f}},
	{{0.89f, 0.62f, 0.99f, 0.97f}, {0.82f, 0.922f, 0.95f,  0.979f}},
	{{0.89f, 0.33f, 0.99f, 0.60f}, {0.06f, 0.018f, 0.185f,  0.075f}},
	{{0.89f, 0.04f, 0.99f, 0.31f}, {0.205f, 0.018f, 0.33f, 0.075f}},
	{{0.57f, 0.04f, 0.86f, 0.27f}, {0.35f, 0.018f, 0.73f,  0.075f}},
	{{0.70f, 0.76f, 0.88f, 0.97f}, {0.74f, 0.018f, 0.95f,  0.075f}},
	{{0.03f, 0.04f, 0.55f, 0.27f}, {0.06f, 0.085f, 0.95f,  0.15f}},
	{{0.03f, 0.30f, 0.86f, 0.74f}, {0.047f, 0.17f, 0.95f,  0.91f}},
};
// clang-format on
constexpr float ColumnFloor = 0.1f; // of the body when there is no route button below it
constexpr int TitleSize = 26;
constexpr float WideText = 25, ColumnText = 23, LineSpacing = 1.12f;
constexpr int EarlierShown = 5; // notices above the open one, in a column

/// A light bulb on its screw base.
float Bulb(Vec2 p) {
	// Gives the opacity at a point measured in pixels from the centre. Glass, neck, thread and tip
	// are joined by taking the greatest value, so overlaps leave no seam.
	constexpr float Size = 96;
	const float v = p.y / Size + 0.5f, x = std::abs(p.x); // v: height, 0..1
	const auto within = [&](float halfWidth) { return x <= halfWidth * Size ? 1.f : 0.f; };
	float shape = Clamp01(0.3f * Size - glm::length(p - Vec2(0, 0.12f * Size)));
	if (v > 0.3f && v < 0.45f) shape = std::max(shape, within(Lerp(0.115f, 0.2f, InverseLerp(0.3f, 0.42f, v)))); // neck
	if (v > 0.12f && v <= 0.3f) // the thread, in stripes
		shape = std::max(shape, within(0.115f) * (std::fmod(v, 0.06f) < 0.72f * 0.06f ? 1 : 0.35f));
	if (v > 0.07f && v <= 0.12f) shape = std::max(shape, within(0.06f));
	return shape;
}
float Glow(Vec2 p) {
	// Squared to fall off quickly: halfway out, 16 of 32 pixels, the glow is 0.25 and not 0.5.
	const float near = Clamp01(1 - glm::length(p) / 32);
	return near * near;
}
// The last pixel fades, which smooths the edge: at 31.5 from the centre the opacity is 0.5.
float Disc(Vec2 p) { return Clamp01(32 - glm::length(p)); }

struct Notice {
	std::string text; // with its source
	std::optional<RepairGuide::Route> route;
	// Filled in when the notice is made, so it names the scooter that was on the lift at the time
	// of posting.
	std::string scooter = RepairGuide::ScooterOnLift(); // that the route is for

	// Asked anew each time the notice is opened: a route stops leading once its repair is done or
	// another scooter is on the lift.
	bool Leads() const {
		return route && scooter == RepairGuide::ScooterOnLift() && !RepairGuide::NothingToRepair(*route);
	}
};

// The single bulb and panel, with the history behind them. `index` is valid only after `Open` has
// run with a notice in the history, and `PlaceParts`, `ScrollToNotice` and `FollowRoute` rely on
// that.
class AdviceCenter final : public Component {
public:
	static AdviceCenter* Existing() { return one.Get(); }
	static AdviceCenter& Ensure();

	std::vector<Notice> history; // oldest first
	int unread = 0;              // since the panel was last opened

	void Post(const std::string& notice, const std::string& source, const RepairGuide::Route* route);
	bool IsOpen() const { return panel->node().ActiveSelf(); }
	void Open(int which);
	void Close() { panel->node().SetActive(false); }
	void NextManual();
	// Messages that arrive before one can be shown are gathered, a line each, and go out in a
	// single toast.
	void ShowAtOnce(const std::string& notice) { urgent += (urgent.empty() ? "" : "\n") + notice; }
	// Moves only the height. Where the scene's bulb already hangs at 0.985 nothing changes; in the
	// workshop it rises from 0.925. The next change of scene puts it back.
	void RaiseBulb(bool on) { PlaceBulb({place->bulb.x, on ? Elsewhere.bulb.y : place->bulb.y}); }

	void OnCreate() override;
	void OnFrame() override;

private:
	void BuildBulb();
	void BuildPanel();
	Button& AddButton(Part part, std::string_view name, std::string_view caption, int size,
					  std::function<void()> action);
	void PlaceAll();
	void PlaceBulb(Vec2 upperLeft);
	void PlaceParts();
	void ScrollToNotice();
	std::string EarlierNotices(int before) const;
	void FollowRoute();
	void LightBulb();

	static inline Handle<AdviceCenter> one;
	int index = -1;       // of the notice shown
	int manualIndex = -1; // of the last topic shown
	// Starts at a number meant to match no scene; `PlaceAll` overwrites it at creation.
	int scene = -1;       // for which bulb and panel were placed
	std::string urgent;   // to be shown on screen as soon as one is seen
	// Points into the constant tables, never at something to be freed.
	const Place* place = &Elsewhere;
	Image *icon = nullptr, *bulb = nullptr, *halo = nullptr, *panel = nullptr;
	UiTransform* parts[PartCount] = {};
	Text *text = nullptr, *counter = nullptr;
	UiTransform* page = nullptr; // with the text; scrolls in the body
};

AdviceCenter& AdviceCenter::Ensure() {
	if (one) return *one;
	Node& node = Canvas::Create("MaestroAdviceCenter", CanvasOrder).node();
	// Keeps the history through scene changes. The pieces are then placed anew by `PlaceAll`.
	node.KeepAcrossScenes();
	return node.Add<AdviceCenter>();
}

void AdviceCenter::OnCreate() {
	one = this;
	BuildBulb();
	BuildPanel();
	// Comes last, since it sets places and text sizes on the pieces that the two builders create.
	PlaceAll();
}

void AdviceCenter::BuildBulb() {
	// The sprites are static, so they are drawn once.
	static const SpritePtr disc = SpriteShapes::Make("Avvisi_Disco", 64, Disc);
	static const SpritePtr glow = SpriteShapes::Make("Avvisi_Alone", 64, Glow);
	static const SpritePtr lamp = SpriteShapes::Make("Avvisi_Lampadina", 96, Bulb);

	icon = &AllodolaUI::Panel(node(), "IconaConsiglioMaestro", {}, {0.05f, 0.05f, 0.06f, 0.72f});
	icon->SetSprite(disc);
	icon->node().Add<Button>().clicked.Add([this] {
		// The bulb is a switch: a second press closes the panel. Otherwise it opens the newest
		// notice.
		if (IsOpen()) return Close();
		Open(int(history.size()) - 1);
		PadUI::SelectFirstIn(&panel->node());
	});
	halo = &AllodolaUI::Panel(icon->node(), "Alone", {-0.18f, -0.18f, 1.18f, 1.18f}, Halo);
	halo->SetSprite(glow);
	bulb = &AllodolaUI::Panel(icon->node(), "Lampadina", {0.18f, 0.12f, 0.82f, 0.88f}, BulbOff);
	bulb->SetSprite(lamp);
	bulb->SetKeepAspect(true);
	// Both lie over the icon and would otherwise take the presses meant for its button.
	halo->catchesPointer = bulb->catchesPointer = false;
}

Button& AdviceCenter::AddButton(Part part, std::string_view name, std::string_view caption, int size,
								std::function<void()> action) {
	Button& button = AllodolaUI::Button(panel->node(), name, caption, {}, size);
	button.clicked.Add(std::move(action));
	// Registers the button for `PlaceParts`, which gives it its area; until then it has none.
	parts[part] = button.node().Get<UiTransform>();
	return button;
}

void AdviceCenter::BuildPanel() {
	panel = &AllodolaUI::Card(node(), "RiquadroConsiglio", {}, {0.06f, 0.055f, 0.045f, 0.95f});
	Node& root = panel->node();
	root.Add<Layer>().takes = Layer::Back;
	AllodolaUI::Panel(root, "BordoOro", {0, 0.015f, 0.008f, 0.985f}, HubStyle::Gold).catchesPointer = false;
	parts[Title] = &AllodolaUI::Label(root, "Titolo", "IL MAESTRO MECCANICO", TitleSize, {}, TextAnchor::MiddleLeft,
									  FontStyle::Bold)
						.Transform();

	page = &AllodolaUI::ScrollList(root, "Corpo", {});
	ScrollView& body = *page->node().GetInParents<ScrollView>();
	body.node().Get<Image>()->SetColour(AllodolaUI::Clear);
	body.viewport->node().Get<Image>()->SetColour(AllodolaUI::Clear);
	parts[Body] = body.node().Get<UiTransform>();
	text = &AllodolaUI::Label(page->node(), "Testo", "", int(ColumnText), {}, TextAnchor::UpperLeft);
	TextStyle style = text->Style();
	style.lineSpacing = LineSpacing;
	text->SetStyle(style);

	AddButton(CloseButton, "Chiudi", "✕", 34, [this] { Close(); });
	AddButton(Previous, "Precedente", "◀", 28, [this] { Open(index - 1); });
	AddButton(Next, "Successivo", "▶", 28, [this] { Open(index + 1); });
	const auto colour = [](Button& button, Colour face) { button.node().Get<Image>()->SetColour(face); };
	colour(AddButton(RouteButton, "GuidamiAllaRiparazione", "Guidami alla riparazione", 26, [this] { FollowRoute(); }),
		   {0.16f, 0.45f, 0.18f});
	colour(AddButton(Manual, "Manuale", "Manuale ▸", 22, [this] { NextManual(); }), {0.30f, 0.22f, 0.05f});
	counter = &AllodolaUI::Label(root, "Contatore", "", 22, {}, TextAnchor::MiddleRight);
	counter->SetColour(AllodolaUI::DimText);
	parts[Counter] = &counter->Transform();
	// The panel starts hidden. It also keeps `PlaceAll` from opening a notice during creation,
	// when `index` is still -1.
	Close();
}

/// For the scene that is on now.
void AdviceCenter::PlaceAll() {
	scene = Scenes::ActiveNumber();
	const auto* found = std::ranges::find(Places, Scenes::ActiveName(), &Place::scene);
	place = found == std::end(Places) ? &Elsewhere : found;

	PlaceBulb(place->bulb);
	AllodolaUI::Place(panel->Transform(), place->panel);
	text->SetSize(place->column ? ColumnText : WideText);
	// An open panel is filled again, because wide and column layouts differ in numbering, earlier
	// notices and scrolling.
	if (IsOpen()) Open(index);
}

void AdviceCenter::PlaceBulb(Vec2 upperLeft) {
	constexpr float IconSize = 66;
	// With the pivot in the upper left corner and both anchors on one point, the icon keeps its
	// size and hangs from that point.
	icon->Transform().SetPivot({0, 1});
	icon->Transform().SetPlace(upperLeft, upperLeft, Vec2(0), Vec2(IconSize));
}

void AdviceCenter::PlaceParts() {
	for (int part = 0; part < PartCount; ++part)
		AllodolaUI::Place(*parts[part], place->column ? PartPlaces[part].column : PartPlaces[part].wide);
	// Without a route its button leaves a gap, so the body reaches down from 0.17 to 0.1 of the
	// panel.
	if (place->column && !history[size_t(index)].Leads())
		parts[Body]->SetAnchors({parts[Body]->AnchorMin().x, ColumnFloor}, parts[Body]->AnchorMax());
}

void AdviceCenter::Post(const std::string& notice, const std::string& source, const RepairGuide::Route* route) {
	std::string line = notice;
	if (!source.empty()) line = std::string(SourceTag) + source + std::string(EndTag) + "  ·  " + notice;
	// Only the newest notice is compared, source included. The same words may come back once
	// another notice has stood between. A repeat does not count as unread and its route is
	// dropped.
	if (!history.empty() && history.back().text == line) return;
	history.push_back({line, route ? std::optional(*route) : std::nullopt});
	// The oldest goes first. This shifts every position by one, which the call of `Open` below
	// sets right for an open panel.
	if (history.size() > MaestroAdviceCenter::MaxHistory) history.erase(history.begin());
	++unread;
	if (IsOpen()) Open(int(history.size()) - 1);
}

void AdviceCenter::Open(int which) {
	// With no notices the manual speaks instead. That posts a topic, so the history is no longer
	// empty when it comes back here.
	if (history.empty()) return NextManual();
	const int count = int(history.size());
	// Any number is accepted: below the first gives the first, beyond the last gives the last.
	// `Previous`, `Next` and `Reopen` need no checks of their own.
	index = std::clamp(which, 0, count - 1);
	unread = 0;
	const Notice& notice = history[size_t(index)];
	counter->SetText(count < 2 ? "" : std::to_string(index + 1) + " / " + std::to_string(count));
	parts[Previous]->node().Get<Button>()->SetInteractable(index > 0);
	parts[Next]->node().Get<Button>()->SetInteractable(index < count - 1);
	parts[RouteButton]->node().SetActive(notice.Leads());
	panel->node().SetActive(true);
	// Needs the new `index`, and must come before the scrolling, which measures the body that is
	// placed here.
	PlaceParts();
	const std::string number = place->column ? "<b>" + std::to_string(index + 1) + ".</b> " : "";
	text->SetText(EarlierNotices(index) + number + notice.text);
	ScrollToNotice();
}

/// In a column the notices before the open one stand above it, in grey.
std::string AdviceCenter::EarlierNotices(int before) const {
	std::string all;
	if (!place->column) return all;
	// With the eighth notice open, `index` is 7 and the loop runs from 2, so notices 3 to 7 stand
	// above it. A smaller `before` gives just the first of these, which `ScrollToNotice` uses for
	// measuring.
	for (int i = std::max(0, index - EarlierShown); i < before; ++i) {
		// The gold tags are taken out so that the whole earlier notice turns grey, its source too.
		const std::string plain = Replace(Replace(history[size_t(i)].text, SourceTag, ""), EndTag, "");
		all += std::string(EarlierTag) + std::to_string(i + 1) + ". " + plain + std::string(EndTag) + "\n\n";
	}
	return all;
}

/// Brings the open notice into view, with as many earlier ones as fit whole: no line is cut at the top.
void AdviceCenter::ScrollToNotice() {
	LayoutElement& sheet = text->node().GetOrAdd<LayoutElement>();
	// Drops the minimum left by the notice before; it would otherwise be measured as part of this
	// one's height.
	sheet.SetMinimum(Vec2(-1));
	Canvas& canvas = *panel->Transform().GetCanvas();
	canvas.LayOutNow();
	// What does not fit in the body. It is negative when the page is shorter than the body.
	const float hidden = page->Size().y - parts[Body]->Size().y;
	float above = 0;
	const int oldest = place->column ? std::max(0, index - EarlierShown) : index;
	// Scrolls past one more whole notice at a time until the rest fits. With 400 hidden and
	// earlier notices ending at 150, 300 and 450, it stops at 450. It goes no further than the
	// start of the open notice, however long that is. On a wide panel the loop does not run.
	for (int first = oldest + 1; first <= index && above < hidden; ++first) {
		std::string earlier = EarlierNotices(first);
		earlier.pop_back(); // its last line break begins the next notice's own line
		above = PreferredHeight(earlier, text->Transform().Size().x, text->Style());
	}
	// In that example the text grows by 450 - 400 = 50, just enough to let the page move by 450.
	sheet.SetMinimum({-1, text->Transform().Size().y + above - hidden}); // long enough to scroll that far
	canvas.LayOutNow();
	page->SetPosition({0, above});
}

void AdviceCenter::NextManual() {
	constexpr int Count = int(MaestroKnowledgeBase::Topics.size());
	// From -1 the first call gives topic 0, and after the last topic it begins again at 0.
	manualIndex = (manualIndex + 1) % Count;
	const MaestroKnowledgeBase::Topic& topic = MaestroKnowledgeBase::Topics[size_t(manualIndex)];
	const std::string page = std::to_string(manualIndex + 1) + "/" + std::to_string(Count);
	Post(std::string(topic.text), "Manuale " + page + " · " + std::string(topic.title), nullptr);
	// Opens it even if the panel was closed, when `Post` alone would only light the bulb.
	Open(int(history.size()) - 1);
}

void AdviceCenter::FollowRoute() {
	// A copy, so that the route does not depend on the history once the panel is closed and the
	// guide begins.
	const std::optional<RepairGuide::Route> route = history[size_t(index)].route;
	Close();
	if (route) RepairGuide::Begin(*route);
}

void AdviceCenter::OnFrame() {
	if (scene != Scenes::ActiveNumber()) PlaceAll();
	const bool covers = CloudUI::AnyOverlay(); // the bulb its titles, the panel its buttons
	// The bulb stays away until there is a first notice to read.
	icon->node().SetActive(!history.empty() && !covers);
	if (covers) Close();
	LightBulb();
	constexpr float UrgentS = 12;
	// Held back during a change of scene or while toasts fill the screen. The exchange empties the
	// text, so each message is shown once.
	if (!urgent.empty() && !SceneTransitionManager::Busy() && CloudUI::HasRoomForToast())
		CloudUI::Toast(std::exchange(urgent, ""), UrgentS);
}

void AdviceCenter::LightBulb() {
	if (IsOpen() || unread == 0) {
		bulb->SetColour(IsOpen() ? HubStyle::Gold : BulbOff);
		halo->SetColour(Halo.WithAlpha(0));
		return;
	}
	// Swings between 0.7 and 1, about once a second, so the halo's alpha runs from 0.385 to 0.55.
	// Real time is used, not a count of frames.
	const float pulse = 0.7f + 0.3f * float(std::abs(std::sin(3.2 * Clock::RealTime())));
	bulb->SetColour(Lerp(HubStyle::Gold, BulbBright, 0.5f * pulse));
	halo->SetColour(Halo.WithAlpha(0.55f * pulse));
}

} // namespace

void MaestroAdviceCenter::EnsureVisible() { AdviceCenter::Ensure(); }
// Questions such as this one go through `Existing` and do not create the log; before the first
// notice they answer false, zero or empty.
bool MaestroAdviceCenter::PanelOpen() { return AdviceCenter::Existing() && AdviceCenter::Existing()->IsOpen(); }
void MaestroAdviceCenter::RaiseBulb(bool on) {
	if (AdviceCenter* log = AdviceCenter::Existing()) log->RaiseBulb(on);
}
int MaestroAdviceCenter::Count() {
	return AdviceCenter::Existing() ? int(AdviceCenter::Existing()->history.size()) : 0;
}
int MaestroAdviceCenter::Unread() { return AdviceCenter::Existing() ? AdviceCenter::Existing()->unread : 0; }
std::string MaestroAdviceCenter::Latest() { return Count() ? AdviceCenter::Existing()->history.back().text : ""; }
void MaestroAdviceCenter::Open(int index) { AdviceCenter::Ensure().Open(index); }
// With no notices this asks for -1, which `Open` answers with a page of the manual.
void MaestroAdviceCenter::Reopen() { Open(Count() - 1); }
void MaestroAdviceCenter::Close() {
	if (AdviceCenter* log = AdviceCenter::Existing()) log->Close();
}
void MaestroAdviceCenter::NextManual() { AdviceCenter::Ensure().NextManual(); }

/// With the hour: the log would take the next failure for the same notice.
static void TellOfFailedSave() {
	// The stamp must hold the hour at characters 9 and 10 and the minute at 11 and 12, counted
	// from zero.
	const std::string now = Clock::LocalStamp();
	const std::string notice = "Salvataggio non riuscito, ore " + now.substr(9, 2) + ":" + now.substr(11, 2) + ": " +
							   EncryptedLocalSaveManager::WhyNotSaved();
	MaestroAdviceCenter::Post(notice, "", nullptr);
	AdviceCenter::Ensure().ShowAtOnce(notice);
}

/// Tells of the first save that fails, and again only when all has been written since.
static void ListenToSaves() {
	// Allocated and not freed, so it still exists if a save reports while the program is ending.
	static auto& unwritten = *new std::set<std::filesystem::path>; // names of files
	EncryptedLocalSaveManager::OnWritten.Add([](const std::filesystem::path& file, bool written) {
		if (written) {
			unwritten.erase(file.filename());
		} else {
			// Tested before the insertion, so only the first failure speaks. If A fails and then
			// B, only A is told; once both are written, the next failure is told again.
			if (unwritten.empty()) TellOfFailedSave();
			unwritten.insert(file.filename());
		}
	});
	EncryptedLocalSaveManager::OnTrouble.Add([](const std::string& notice) {
		MaestroAdviceCenter::Post(notice, "Salvataggi", nullptr);
		AdviceCenter::Ensure().ShowAtOnce(notice);
	});
}

// To be called once: a second call would add the save listeners again and handle each event twice.
void ConnectNoticeLog() {
	ListenToSaves();
	MaestroAdviceCenter::Post.Set(
		[](const std::string& text, const std::string& source, const RepairGuide::Route* route) {
			// Empty notices are dropped here, before they could create the log or light the bulb.
			if (!text.empty()) AdviceCenter::Ensure().Post(text, source, route);
		});
}

} // namespace Torvella::AllodolaSim
