#pragma once

#include <vector>

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Shows which controls do what, for the scheme in the player's hands; changes with it at once. Hidden under touch.
///
///     ButtonPromptBar::Build(canvas.node(), "BarraComandi", {0.01, 0.27, 0.99, 0.31}).Set({{"Gas", "Gas"}, …});
class ButtonPromptBar final : public Engine::Component {
public:
	static ButtonPromptBar& Build(Node& parent, std::string_view name, Area area);

	struct Entry {
		std::string action; // of the input adapter; one without a binding for the device in hand is left out
		std::string label;
	};
	void Set(std::vector<Entry> newEntries);
	void Rebuild() { shownScheme = -1; } // on the next frame

	int fontSize = 17; // of the labels

	void OnFrame() override;

private:
	void Fill();

	std::vector<Entry> entries;
	int shownScheme = -1, shownFamily = -1;
};

/// The hub's bottom bar: confirm, back, turn the scooter, zoom, and the device in use.
class HubCommandBar final : public Engine::Component {
public:
	static HubCommandBar& Build(Node& canvas);
	void Rebuild();
	void OnFrame() override;

private:
	Engine::Handle<Engine::UiTransform> row;
	Engine::Handle<Engine::Text> device;
	int shown = -1, shownFam = -1;
};

} // namespace Torvella::AllodolaSim
