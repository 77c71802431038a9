#pragma once

#include "ui_input/kits/allodola_ui.h"
#include "workshop_rules/master/adaptation_plan.h"

namespace Torvella::AllodolaSim {

/// The dialog "PIANO DI ADATTAMENTO": what must happen before a part of the player's can go on, step by step, each with
/// its button. Steps that are done elsewhere tick themselves off; with the last one the part can be mounted.
class AdaptationPlanUI final : public Engine::Component {
public:
	/// `item` may be null. `goOn` takes the place of mounting the part, once it is ready.
	static void Show(const PartPtr& part, const ItemPtr& item, std::function<void()> goOn = nullptr);
	static void Hide();
	static bool Open();

	/// What the player gets who wants to mount a part of his: this dialog when the part needs preparation, else the
	/// engine bench, if the rules allow it.
	static void MountOrPlan(const PartPtr& part, const ItemPtr& item);
	/// Is the item still loose and whole, in the player's inventory?
	static bool Available(const InventoryItem& item);

	void OnCreate() override;
	void OnFrame() override;

private:
	void Refresh(bool force);
	void AddStep(size_t index);
	void PlaceSteps();
	void GoOnFrom(size_t row) const;
	void Do(const AdaptationPlan::Step& step);
	void MountPart();

	PartPtr part;
	ItemPtr item;
	std::function<void()> goOn;
	AdaptationPlan::Plan plan;
	Engine::Text *title = nullptr, *foot = nullptr;
	Node* list = nullptr; // with a row for each step
	Engine::Button* mount = nullptr;
	double next = 0;     // of the periodic looks, unscaled s
	std::string lastKey; // of what the rows show
};

} // namespace Torvella::AllodolaSim
