#pragma once

#include <functional>
#include <memory>

#include "engine/ui/controls.h"
#include "ui_input/kits/hub_style.h"

namespace Torvella::AllodolaSim {

class MainMenuAndGarageHubManager;

/// A page of the hub's menu: a column on the left of the screen, which slides in when it is shown. Its controls stand
/// on `node` and live as long as that.
class HubPanel {
public:
	virtual ~HubPanel() = default;
	HubPanel(const HubPanel&) = delete;

	virtual void Open() { Refresh(); }               // it is shown now
	virtual void Refresh() {}                        // what it tells may have changed
	virtual void Step() {}                           // every frame while it is shown
	virtual void Close() {}                          // something else is shown now, or the scene ends
	virtual bool KeepsBack() const { return false; } // B and Escape mean something to the page itself

	Engine::Handle<Node> node;
	Engine::Handle<Engine::Selectable> panelFirst; // where a pad begins
	Engine::Handle<Engine::Selectable> panelMain;  // where Enter begins; empty = with the first button

protected:
	/// `over`: the small line above the title.
	HubPanel(MainMenuAndGarageHubManager& hub, std::string_view name, std::string_view over, std::string_view title);
	Engine::Button& BackButton(std::string_view caption = "Indietro", float y1 = 0.05f);

	MainMenuAndGarageHubManager& hub;
};

/// The pages, one to a file.
namespace HubPanels {

using Made = std::unique_ptr<HubPanel>;
Made Main(MainMenuAndGarageHubManager& hub);
Made NewCareer(MainMenuAndGarageHubManager& hub);
Made SavedGames(MainMenuAndGarageHubManager& hub);
Made Garage(MainMenuAndGarageHubManager& hub);
Made Races(MainMenuAndGarageHubManager& hub);
Made Settings(MainMenuAndGarageHubManager& hub);
Made Diagnostics(MainMenuAndGarageHubManager& hub);
Made Remapping(MainMenuAndGarageHubManager& hub);

} // namespace HubPanels

// What the pages are made of.
namespace HubKit {

/// One of several buttons below each other: a pad walks them up and down.
Engine::Button& Row(Node& parent, std::string_view name, std::string_view caption, Area area, std::string_view icon,
					bool primary = false);
/// The place of a row in a column that begins at `top`, all in shares of the page's height.
constexpr Area RowArea(float top, int row, float height, float step) {
	return {0, top - float(row) * step - height, 1, top - float(row) * step};
}

/// The widget's text is as large as said, or as much smaller as it needs to stand whole. Lines are broken only with
/// `wrap`.
void Fit(Node& widget, int size, bool wrap = false);

/// A row with a value that arrows, a click, and a pad's left and right change.
struct Selector {
	Engine::Handle<Engine::Button> row;
	Engine::Handle<Engine::Text> value;
};
Selector MakeSelector(Node& parent, std::string_view name, std::string_view icon, std::string_view label, float y0,
					  float y1, const std::function<void(int step)>& change); // step: -1 or +1

} // namespace HubKit

} // namespace Torvella::AllodolaSim
