#pragma once

#include "engine/ui/controls.h"
#include "ui_input/input/layer.h"

namespace Torvella::AllodolaSim {

using Engine::Node;
class FocusRing;

/// Makes every canvas screen usable with a pad, unasked: focus stays in the top `Layer`, jumps to new choices, walks
/// lists row by row, and is marked with a gold ring. The shoulder buttons walk the workshop's top bar. Without a pad,
/// Enter and the arrows walk the hub and the overlays of `CloudUI`; elsewhere it leaves the selection alone.
///
///     if (!SmartGamepadFocusManager::DialogActive()) … // before reacting to the pad in a screen of one's own
class SmartGamepadFocusManager final : public Engine::Component {
public:
	static void Boot(); // once, before the first scene

	/// Gives the pad to a part of the screen until it is gone, or (unless `sticky`) until A or B is pressed.
	static void FocusChoice(Node* box, bool sticky);
	static void ReleaseChoice();
	static bool DialogActive() { return dialogActive || Layer::Top(); }
	/// B belongs to such a part: it is shown, or B has let go of it in this frame. `Pad` and `Bench` heed it.
	static bool BackTaken();

	/// The buttons that LB and RB walk, in any order; those that are missing are skipped.
	static void SetTopBar(std::span<Engine::Button* const> items);
	static bool TopBarShoulders() { return topBarShoulders; } // the shoulder buttons are taken in this frame

	/// Set by the folders above: a dialog has closed, so the bench's cursor may return to its marks; and what joins the
	/// top bar while it is on screen.
	static inline Engine::Hook<void()> RequestCursorSnap{"RequestCursorSnap"};
	static inline Engine::Hook<Engine::Button*()> InstalledPartsButton{"InstalledPartsButton"};

	void OnEnable() override;
	void OnDisable() override;

private:
	using Selectable = Engine::Selectable;
	static void StayIn(Node& box);
	void Update(); // before the canvases react to the frame's input
	void NoteScene();
	void LeaveField();
	void SelectByKeys();
	static void KeepFromEnter();
	void UpdateDialog();
	void DetectChoices();
	void Snapshot();
	void UpdateTopBar();
	void RefreshTopBar();
	std::vector<Selectable*> ActiveBar() const; // from left to right
	void TrackSelection();
	void ShowRing(Selectable* on);
	void WireListItem();
	void FollowInList();

	static inline bool dialogActive = false, topBarShoulders = false;
	static inline Engine::Handle<Node> dialogRoot;
	static inline bool dialogSticky = false, dialogDismissed = false, releaseNext = false;
	static inline int64_t dismissedFrame = -1; // in which B let go of a dialog or field
	static inline std::vector<Engine::Handle<Selectable>> topBar;

	Engine::Subscription update;
	Engine::Handle<Node> lastSel;
	Engine::Handle<FocusRing> ring;
	Engine::Handle<Engine::ScrollView> scroll;
	Engine::Handle<Selectable> scrollItem;
	double navT = 0, barT = 0, sceneT = 0; // unscaled s
	int lastScene = -1;
	bool hadPad = false, hadLayer = false;
	std::vector<uint64_t> seen, now; // usable controls of the last and of this look, sorted
};

/// What screens ask for themselves.
namespace PadUI {

/// The container whose controls get focus first; the workshop's open drawer.
inline Engine::Handle<Node> FocusRoot;
/// Where Enter begins on a page without a pad; empty = with the first button of hub and overlays, elsewhere nowhere.
inline Engine::Handle<Engine::Selectable> MainButton;
/// Every frame: keeps something selected, `preferred` if possible. True in the frame after a pad has appeared.
bool Tick(Engine::Selectable* preferred);
void Select(Engine::Selectable* control); // only while there is a pad
void SelectFirstIn(Node* root);
void ClearSelection();

bool Usable(const Engine::Selectable& control); // can be reached and used
Engine::Selectable* FirstIn(Node* root);
Engine::Selectable* FirstVisible();

} // namespace PadUI

} // namespace Torvella::AllodolaSim
