#pragma once

#include "data/career/workshop_records.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Leafs through what went wrong with the engine, and starts the repair of what it shows.
class DiagnosisViewer final : public Engine::Component {
public:
	static DiagnosisViewer& Build(Node& parent); // hidden

	void OpenReports(); // with the newest
	int Unseen() const; // reports that the player hasn't read

private:
	void ShowReport(int index); // the nearest one there is
	void ResolveCurrent();
	void Hide() { node().SetActive(false); }

	int reportIndex = -1;
	Engine::Text *title, *sheet;
};

} // namespace Torvella::AllodolaSim
