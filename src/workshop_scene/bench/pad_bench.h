#pragma once

#include "data/rules/blueprint.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/prompt_bars.h"
#include "workshop_scene/workshop_canvas.h"

namespace Torvella::AllodolaSim {

class AnchorBench;
class Layer;
class WorkshopUIManager;

/// The pad's layer of the workshop. It switches between the bench, where the sticks drive a cursor over the engine, and
/// the menus, where they walk the buttons. The engine bench does the work; where there is none, `AnchorBench` does.
class WorkshopBenchController final : public Engine::Component {
public:
	/// Adds it to the workshop's screen, with the bar "BarraComandi".
	static WorkshopBenchController& Build(WorkshopUIManager& screen);

	bool benchMode = true;          // false = the pad walks the menus
	void SetBenchMode(bool on);     // as its button does it: the player is told
	void TapAt(Engine::Vec2 pixel); // a tap on the workshop, where no engine bench exists

	/// Set by the shop: it shows something that the pad's back button leaves first.
	static inline Engine::Hook<bool()> ShopTakesBack{"ShopTakesBack"};

	void OnStart() override;
	void OnFrame() override;
	void OnEnable() override;
	void OnDisable() override;
	WorkshopBenchController();
	~WorkshopBenchController() override;

private:
	void FollowPages(bool pad);
	void GivePad(bool toBench);
	void WalkMenus(const BenchInput& input);

	Engine::Handle<WorkshopUIManager> ui;
	Engine::Handle<ButtonPromptBar> prompts;
	std::unique_ptr<AnchorBench> own;
	struct Seen {
		bool pad = false; // in hand
		int tab = WorkshopTab::None;
		const Layer* panel = nullptr; // open, such as the race menu
		bool operator==(const Seen&) const = default;
	} seen; // in the last frame
};

} // namespace Torvella::AllodolaSim
