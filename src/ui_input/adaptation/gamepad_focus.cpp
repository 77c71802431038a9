/*
 * Keeps the selection where a pad or the keys can use it. Once a frame, before the canvases handle
 * input, `Update` notes scene changes, lets dialogs and layers claim the focus, then looks for new
 * choices or walks the top bar, and last follows the selection with ring, list neighbours and
 * scrolling. Dialog and top bar state is static, so screens can ask for it without the component;
 * `seen` carries the usable controls from one look to the next. `PadUI` holds the searches that
 * both this manager and the screens use.
 */
#include "ui_input/adaptation/gamepad_focus.h"

#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "ui_input/adaptation/focus_ring.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

using Manager = SmartGamepadFocusManager;
using Graphic = Engine::Graphic;

static constexpr double QuietAfterSceneS = 0.6; // a scene that is just opening offers no new choices

static constexpr std::string_view Bulb = "IconaConsiglioMaestro"; // the master's

static Vec2 CentreOf(const Selectable& control) {
	const UiTransform* rect = control.node().Get<UiTransform>();
	return rect ? rect->OnScreen().Centre() : Vec2(0);
}

/// Also while B belongs to a dialog.
static bool BackPressed() {
	const Input::Control* east = Input::Gamepad()->Find("buttonEast");
	return east && east->Pressed();
}

// Life

void Manager::Boot() {
	// The handle empties if the node is destroyed, so a later call can create a new one, while a
	// repeated call does nothing.
	static Handle<Manager> one;
	if (one) return;
	Node& node = Node::Create("SmartGamepadFocus");
	node.KeepAcrossScenes();
	one = node.Add<Manager>();
}

void Manager::OnEnable() {
	update = Subscription(Loop::BeforeCanvasEvents, [this] { Update(); });
}
void Manager::OnDisable() {
	// These flags are static and would outlive the component, leaving screens to believe that a
	// dialog still holds the pad.
	update.End();
	dialogActive = topBarShoulders = false;
	dialogRoot = nullptr;
}

/// Where a player gets on by keys alone.
static bool KeysWalk() {
	return !SceneTransitionManager::Busy() && !UiEvents::Typing() &&
		   (Scenes::ActiveName() == SceneTransitionManager::HubScene || CloudUI::AnyOverlay());
}

void Manager::Update() {
	NoteScene();
	if (!Pad::Connected()) {
		dialogActive = topBarShoulders = false;
		ShowRing(nullptr);
		if (std::exchange(hadPad, false)) // the arrow keys have no shoulder buttons to leave the bar with
			for (const Handle<Selectable>& button : topBar)
				if (button) button->navigation = {};
		if (!KeysWalk()) return KeepFromEnter(); // it may have fallen asleep
		SelectByKeys();
		return TrackSelection();
	}
	// A pad that has just appeared finds a selection that may be unchanged; forgetting it makes
	// `TrackSelection` see a change and draw the ring.
	if (!std::exchange(hadPad, true)) lastSel = nullptr; // for its ring
	LeaveField();
	// Has to precede `DialogActive` below, which would otherwise answer with the last frame's
	// state.
	UpdateDialog();
	const bool walks = UiEvents::NavigationOn() && !DialogActive();
	const bool inHand = CrossPlatformInputAndUIAdapter::I().Scheme == InputScheme::Gamepad;
	const Layer* panel = walks && inHand ? Layer::Top(Layer::Pad) : nullptr;
	// A layer also takes the shoulder buttons; without one, `UpdateTopBar` may still claim them
	// further down.
	topBarShoulders = panel || Layer::Top();
	if (panel) {
		const Node* before = UiEvents::Selected();
		StayIn(panel->node());
		if (UiEvents::Selected() != before) Input::Gamepad()->Find("buttonSouth")->Ignore(); // he hasn't seen it yet
		// Keeps `seen` current while a panel is open, so that its closing doesn't make long-known
		// buttons look new to `DetectChoices`.
		Snapshot();
	} else if (walks) {
		if (Clock::UnscaledTime() - sceneT > QuietAfterSceneS)
			DetectChoices();
		else
			Snapshot();
		UpdateTopBar();
	}
	TrackSelection();
	KeepFromEnter();
}

/// Where keys don't walk, a selection is the pad's: beside one that lies idle or has gone Enter would buy an article or
/// start a race. The press itself stays, for whatever the key is bound to.
void Manager::KeepFromEnter() {
	if (KeysWalk() || !(Input::KeyPressed("enter") || Input::KeyPressed("numpadEnter"))) return;
	const auto page = [](const Node* of) { return of ? of->GetInParents<Canvas>() : nullptr; };
	const Selectable* main = PadUI::MainButton.Get();
	// A selection on the main button's own canvas may stay; one on another canvas, or no main
	// button at all, clears it.
	if (!main || page(&main->node()) != page(UiEvents::Selected())) PadUI::ClearSelection();
}

/// The first Enter or arrow picks up a control and does nothing else; the next ones walk and press.
void Manager::SelectByKeys() {
	const Node* selected = UiEvents::Selected();
	if (selected && selected->Active()) return;
	for (const char* key : {"enter", "numpadEnter", "upArrow", "downArrow", "leftArrow", "rightArrow"}) {
		if (!Input::KeyPressed(key)) continue;
		// Without this the same press would go on to activate the control that it has only just
		// selected.
		Input::Keyboard().Find(key)->Ignore();
		const Selectable* first = PadUI::FirstVisible();
		// Matches both Enter keys. Arrows begin with the first visible control and Enter with the
		// main button, if that is usable and uncovered.
		const Selectable* main = std::string_view(key).ends_with("nter") ? PadUI::MainButton.Get() : nullptr;
		if (main && PadUI::Usable(*main) && !main->Covered()) first = main;
		if (first) UiEvents::Select(&first->node());
	}
}

/// A field keeps the selection while it is typed into; the pad has no Enter to end that.
void Manager::LeaveField() {
	const Handle<TextField> field = TextField::Current();
	if (!field) return;
	const bool back = BackPressed();
	// The B that ends typing also counts as taken in `BackTaken`, so it doesn't close the screen
	// behind the field as well.
	if (back) dismissedFrame = Clock::FrameCount();
	if (back || Pad::Pressed("Up") || Pad::Pressed("Down") || Pad::Pressed("Left") || Pad::Pressed("Right"))
		field->EndTyping();
}

void Manager::NoteScene() {
	// `exchange` returns the former number, so this leaves early while the scene is the same.
	if (std::exchange(lastScene, Scenes::ActiveNumber()) == Scenes::ActiveNumber()) return;
	sceneT = Clock::UnscaledTime();
	// With nothing seen, every button would count as new; `Update` therefore only takes snapshots
	// during the quiet time after `sceneT`.
	seen.clear();
	// The bulb outlives the scene, and is no bar by itself.
	std::erase_if(topBar, [](const Handle<Selectable>& button) {
		if (button && button->node().name == Bulb) button->navigation = {}; // its neighbours are gone
		return !button || button->node().name == Bulb;
	});
	dialogRoot = nullptr;
	dialogActive = false;
}

// Dialogs

void Manager::FocusChoice(Node* box, bool sticky) {
	if (!box || !Pad::Connected()) return;
	dialogRoot = box;
	dialogSticky = sticky;
	dialogDismissed = releaseNext = false;
	dialogActive = true;
	// Selects at once instead of waiting for the next `Update`, so a press in between can't reach
	// the control behind the box.
	StayIn(*box);
}

void Manager::ReleaseChoice() {
	if (!dialogActive) return;
	// The box may stay on screen after its release. `dialogRoot` is kept and this flag stops
	// `UpdateDialog` from claiming the same box again; a new `FocusChoice` resets it.
	dialogDismissed = true;
	dialogActive = releaseNext = false;
	RequestCursorSnap();
}

bool Manager::BackTaken() {
	// The frame number covers a box or field that is already gone when another screen asks about
	// the same press of B.
	return dismissedFrame == Clock::FrameCount() || dialogActive || (dialogRoot && dialogRoot->Active());
}

void Manager::StayIn(Node& box) {
	const Node* selected = UiEvents::Selected();
	const bool inside = selected && selected->Active() && selected->IsBelow(box);
	Selectable* control = inside ? selected->Get<Selectable>() : PadUI::FirstIn(&box);
	// A selection already inside is kept even when covered; a new one isn't made under something
	// that covers it.
	if (!control || (!inside && control->Covered())) return;
	if (!inside) {
		UiEvents::SetNavigation(true);
		PadUI::Select(control);
	}
	if (box.GetBelow<ScrollView>()) return; // `WireListItem` knows the way
	// The predicate names what to leave out, so the links reach only controls within the box. They
	// are renewed on each call, as controls come and go.
	const auto next = [&](MoveDirection direction) {
		return control->Nearest(direction, [&](const Selectable& other) { return !other.node().IsBelow(box); });
	};
	control->navigation = {Selectable::Navigation::Mode::Explicit, next(MoveDirection::Up), next(MoveDirection::Down),
						   next(MoveDirection::Left), next(MoveDirection::Right)};
}

void Manager::UpdateDialog() {
	const Layer* layer = Layer::Top();
	// True just in the frame after the last layer has closed.
	if (std::exchange(hadLayer, layer) && !layer) RequestCursorSnap();
	if (layer) return StayIn(layer->node());

	// Also the ordinary case without a dialog: an empty handle yields no control, and the snap is
	// requested only if a dialog was active.
	if (!PadUI::FirstIn(dialogRoot.Get())) { // answered, or closed by its owner
		dialogRoot = nullptr;
		if (std::exchange(dialogActive, false)) RequestCursorSnap();
		return;
	}
	if (dialogDismissed) return;
	dialogActive = true;
	// Pressing A in one frame releases in the next, so the dialog still holds the pad while its
	// button handles the press.
	if (releaseNext) return ReleaseChoice();

	StayIn(*dialogRoot);
	if (dialogSticky) return;
	if (Pad::Pressed("A")) releaseNext = true; // the button has this frame to react
	if (BackPressed()) {
		ReleaseChoice();
		dismissedFrame = Clock::FrameCount();
	}
}

// New choices: two or three buttons side by side that have just appeared get the pad at once.

void Manager::Snapshot() {
	seen.clear();
	for (const Selectable* control : Selectable::All())
		if (control->Interactable()) seen.push_back(control->id);
	// `DetectChoices` searches this list by halves and relies on its order.
	std::sort(seen.begin(), seen.end());
}

void Manager::DetectChoices() {
	std::vector<Selectable*> fresh;
	now.clear();
	for (Selectable* control : Selectable::All()) {
		if (!control->Interactable()) continue;
		now.push_back(control->id);
		if (control->navigation.mode != Selectable::Navigation::Mode::None && dynamic_cast<Button*>(control) &&
			!std::binary_search(seen.begin(), seen.end(), control->id))
			fresh.push_back(control);
	}
	std::sort(now.begin(), now.end());
	// Swapped before the early returns below, so a group counts as new in one look only. With 3
	// and 8 seen and now 3, 8, 11 and 12, the buttons 11 and 12 are fresh; next time none is.
	seen.swap(now);

	if (fresh.size() < 2 || fresh.size() > 3) return;
	const Node* parent = fresh.front()->node().Parent();
	if (!parent || parent->GetInParents<ScrollView>()) return;
	// Buttons from different parents are no common choice, and a selection already among them is
	// left alone.
	for (const Selectable* control : fresh)
		if (control->node().Parent() != parent || &control->node() == UiEvents::Selected()) return;

	constexpr float SameHeight = 4; // pixels
	Selectable* best = fresh.front();
	for (Selectable* control : fresh) {
		const Vec2 from = CentreOf(*best), to = CentreOf(*control);
		// The highest button wins, and within 4 pixels of height the leftmost: (100, 202) beats
		// (300, 200), since two pixels count as the same row.
		if (to.y > from.y + SameHeight || (to.y > from.y - SameHeight && to.x < from.x)) best = control;
	}
	if (!best->Covered()) PadUI::Select(best);
}

// The top bar

void Manager::SetTopBar(std::span<Button* const> items) {
	topBar.clear();
	for (Button* item : items)
		if (item && std::find(topBar.begin(), topBar.end(), item) == topBar.end()) topBar.push_back(item);
}

std::vector<Selectable*> Manager::ActiveBar() const {
	std::vector<Selectable*> bar;
	for (const Handle<Selectable>& button : topBar)
		if (button && button->Running() && button->Interactable()) bar.push_back(button.Get());
	// Stable, so that buttons at the same x don't swap places between frames.
	std::stable_sort(bar.begin(), bar.end(),
					 [](const Selectable* a, const Selectable* b) { return CentreOf(*a).x < CentreOf(*b).x; });
	return bar;
}

/// Others put their buttons into the bar's place when they like; and neighbours change.
void Manager::RefreshTopBar() {
	std::erase_if(topBar, [](const Handle<Selectable>& button) { return !button; });
	const Node* bulb = Node::FindActive(Bulb);
	for (Button* extra : {bulb ? bulb->Get<Button>() : nullptr, InstalledPartsButton()})
		if (extra && std::find(topBar.begin(), topBar.end(), extra) == topBar.end()) topBar.push_back(extra);

	const std::vector<Selectable*> bar = ActiveBar();
	const auto inBar = [&](const Selectable& control) {
		return std::find(bar.begin(), bar.end(), &control) != bar.end();
	};
	for (size_t i = 0; i < bar.size(); ++i) {
		Selectable::Navigation& way = bar[i]->navigation;
		way.mode = Selectable::Navigation::Mode::Explicit;
		// Both ends join: of three buttons, the first has (0 + 3 - 1) % 3 = 2, the last, on its
		// left.
		way.left = bar[(i + bar.size() - 1) % bar.size()];
		way.right = bar[(i + 1) % bar.size()];
		way.up = nullptr;
		// Searching downwards is left to the selected button. `TrackSelection` zeroes `barT` when
		// the selection moves, so the next bar update does it for the new one.
		if (&bar[i]->node() == UiEvents::Selected()) way.down = bar[i]->Nearest(MoveDirection::Down, inBar);
	}
}

void Manager::UpdateTopBar() {
	if (topBar.empty()) return;
	// Searching for late buttons and rewiring happens once a second, or at once after a change of
	// selection; the shoulder buttons below are read each time.
	if (Clock::UnscaledTime() >= barT) {
		barT = Clock::UnscaledTime() + 1;
		RefreshTopBar();
	}
	const std::vector<Selectable*> bar = ActiveBar();
	if (bar.empty()) return;
	topBarShoulders = true;
	const bool next = Pad::Pressed("RB"), previous = Pad::Pressed("LB");
	if ((!next && !previous) || bar.front()->Covered()) return;
	const auto at = std::find_if(bar.begin(), bar.end(),
								 [](const Selectable* button) { return &button->node() == UiEvents::Selected(); });
	const size_t count = bar.size(), index = size_t(at - bar.begin());
	// From outside the bar, RB enters at its left end and LB at its right. Inside, adding `count -
	// 1` steps back without going below zero: of four, index 0 goes to 3. RB wins if both are
	// pressed.
	if (at == bar.end())
		PadUI::Select(next ? bar.front() : bar.back());
	else
		PadUI::Select(bar[(index + (next ? 1 : count - 1)) % count]);
}

// The selected control

void Manager::TrackSelection() {
	Node* selected = UiEvents::Selected();
	if (selected && !selected->Active()) selected = nullptr;
	if (lastSel != selected) {
		lastSel = selected;
		// Makes both the list's and the bar's rewiring due immediately.
		navT = barT = 0;
		Selectable* control = selected ? selected->Get<Selectable>() : nullptr;
		if (hadPad) ShowRing(control);
		// Begins at the parent, so that a control isn't taken for an item of a list on its own
		// node.
		ScrollView* list =
			control && control->node().Parent() ? control->node().Parent()->GetInParents<ScrollView>() : nullptr;
		// Scroll bars belong to the list but not to its content, and mustn't be followed as items.
		const bool inContent = list && list->content && selected->IsBelow(list->content->node());
		scroll = inContent ? list : nullptr;
		scrollItem = inContent ? control : nullptr;
		// Scrolling by hand suspends the following until another item is selected.
		if (scroll) scroll->byHand = false;
	}
	if (!scroll || !scroll->content || !scrollItem) return;
	if (Clock::UnscaledTime() >= navT) {
		navT = Clock::UnscaledTime() + 0.25;
		WireListItem();
	}
	if (!scroll->byHand) FollowInList();
}

void Manager::ShowRing(Selectable* on) {
	// The old ring goes first, so there is one at most, and none if the control has no graphic.
	if (ring) ring->node().Destroy();
	Graphic* target = !on ? nullptr : on->target ? on->target.Get() : on->node().Get<Graphic>();
	ring = target ? &FocusRing::Create(*target) : nullptr;
}

namespace {
/// The nearest control above or below: the row first, then what is least aside in it.
struct Nearer {
	Selectable* control = nullptr;
	float distance = INFINITY, aside = INFINITY;
	void Offer(Selectable* candidate, float away, float sideways, float rowTolerance) {
		// With a tolerance of 16 and the nearest so far at 40, one at 20 starts a nearer row (20 <
		// 24) however far aside. One at 30 then shares that row (30 <= 36) and wins only by being
		// less aside.
		const bool nearerRow = away < distance - rowTolerance;
		if (nearerRow || (away <= distance + rowTolerance && sideways < aside)) {
			control = candidate;
			aside = sideways;
		}
		// Counts losers too, so rows are measured from the nearest candidate, not from the chosen
		// one.
		distance = std::min(distance, away);
	}
};
} // namespace

/// Gives the selected item of a list its neighbours: the ones in its row and in the next rows, and at the list's edges
/// what lies outside.
void Manager::WireListItem() {
	const UiTransform& content = *scroll->content;
	const auto place = [&](const Selectable& control) { return content.PixelToLocal(CentreOf(control)); };
	const Vec2 from = place(*scrollItem);
	// An item 50 units high takes anything within 20 units of its own height as its row; the floor
	// of 6 serves very flat items.
	const float tolerance = std::max(0.4f * scrollItem->node().Get<UiTransform>()->Size().y, 6.f);
	Nearer left, right, up, down;
	for (Selectable* control : Selectable::All()) {
		if (control == scrollItem.Get() || !control->node().IsBelow(content.node()) || !PadUI::Usable(*control))
			continue;
		const Vec2 way = place(*control) - from;
		if (std::abs(way.y) <= tolerance) {
			if (way.x < -1) left.Offer(control, -way.x, 0, 0);
			if (way.x > 1) right.Offer(control, way.x, 0, 0);
		} else {
			(way.y > 0 ? up : down).Offer(control, std::abs(way.y), std::abs(way.x), tolerance);
		}
	}
	const auto orOutside = [&](const Nearer& found, MoveDirection direction) {
		if (found.control) return found.control;
		// Here the list's own content is left out, so the search finds only what lies beyond it.
		return scrollItem->Nearest(direction,
								   [&](const Selectable& other) { return other.node().IsBelow(content.node()); });
	};
	Selectable::Navigation& way = scrollItem->navigation;
	way.mode = Selectable::Navigation::Mode::Explicit;
	way.left = orOutside(left, MoveDirection::Left);
	way.right = orOutside(right, MoveDirection::Right);
	way.up = orOutside(up, MoveDirection::Up);
	way.down = orOutside(down, MoveDirection::Down);
}

/// Scrolls so that the selected item comes to the middle, softly.
void Manager::FollowInList() {
	constexpr float Tau = 0.09f, DeadBand = 0.5f; // s, canvas units
	const UiTransform& content = *scroll->content;
	const UiTransform* viewport = scroll->viewport ? scroll->viewport.Get() : scroll->node().Get<UiTransform>();
	if (!viewport) return;
	const int axis = scroll->vertical ? 1 : 0;
	// The length that can be scrolled; without one there is nothing to follow, and the divisions
	// by it below would fail.
	const float range = content.Size()[axis] - viewport->Size()[axis];
	if (range <= 1) return;

	// Offsets count from the top or the left end.
	const float way =
		(content.PixelToLocal(CentreOf(*scrollItem)) - content.PixelToLocal(viewport->OnScreen().Centre()))[axis];
	// Vertical position is 1 at the top. Content of 1000 in a view of 400 has a range of 600, so
	// position 0.75 is an offset of 150.
	const float now = range * (axis ? 1 - scroll->VerticalPosition() : scroll->HorizontalPosition());
	// Local y grows upwards, hence the sign: an item 100 below the middle has `way` -100 and wants
	// offset 250. Clamping leaves items near the ends off centre.
	const float wanted = std::clamp(now + (axis ? -way : way), 0.f, range);
	if (std::abs(wanted - now) <= DeadBand) return;
	// The exponential makes the speed independent of the frame rate; at 60 frames a second about
	// 17 % of the rest is covered each time, here 150 to 167.
	const float next = now + (1 - std::exp(-Clock::UnscaledFrameTime() / Tau)) * (wanted - now);
	// Leftover momentum would pull against the position set here.
	scroll->velocity = Vec2(0);
	if (axis)
		scroll->SetVerticalPosition(1 - next / range);
	else
		scroll->SetHorizontalPosition(next / range);
}

// What screens ask for themselves

bool PadUI::Usable(const Selectable& control) {
	return control.Running() && control.Interactable() && control.navigation.mode != Selectable::Navigation::Mode::None;
}

Selectable* PadUI::FirstIn(Node* root) {
	if (!root || !root->Active()) return nullptr;
	for (Selectable* control : root->AllBelow<Selectable>(Node::Which::ActiveOnly))
		if (Usable(*control)) return control;
	return nullptr;
}

/// Of the screen itself, before what hangs over all screens.
Selectable* PadUI::FirstVisible() {
	const auto order = [](const Selectable& control) {
		const UiTransform* rect = control.node().Get<UiTransform>();
		return rect && rect->GetCanvas() ? rect->GetCanvas()->order : 0;
	};
	Selectable* first = nullptr;
	// The cheap comparison of canvas order comes first, so `Covered` is asked only of controls
	// that could replace the best one.
	for (Selectable* control : Selectable::All())
		if ((!first || order(*control) < order(*first)) && Usable(*control) && !control->Covered()) first = control;
	return first;
}

void PadUI::Select(Selectable* control) {
	// Keys without a pad go through `UiEvents::Select` directly, as `SelectByKeys` does.
	if (control && Pad::Connected()) UiEvents::Select(&control->node());
}
void PadUI::SelectFirstIn(Node* root) { Select(FirstIn(root)); }
void PadUI::ClearSelection() { UiEvents::Select(nullptr); }

bool PadUI::Tick(Selectable* preferred) {
	static bool wasConnected = false;
	// `exchange` stores the new state before the right side reads it, so this is true only on the
	// change from no pad to a pad.
	const bool appeared = !std::exchange(wasConnected, Pad::Connected()) && wasConnected;
	if (!wasConnected) return false;
	if (const Node* selected = UiEvents::Selected(); selected && selected->Active()) return appeared;
	if (Layer::Top(Layer::Pad)) return appeared; // it has its own first one
	// The focus root comes before `preferred`, and that before the first visible control; a
	// covered candidate passes its turn on.
	Selectable* next = FirstIn(FocusRoot.Get());
	if (next && next->Covered()) next = nullptr;
	if (!next && preferred && preferred->Running() && preferred->Interactable() && !preferred->Covered())
		next = preferred;
	Select(next ? next : FirstVisible());
	return appeared;
}

} // namespace Torvella::AllodolaSim
