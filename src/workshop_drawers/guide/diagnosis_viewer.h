#pragma once

#include "data/career/workshop_records.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Leafs through what went wrong with the engine, and starts the repair of what it shows.
class DiagnosisViewer final : public Engine::Component {
public:
	static DiagnosisViewer& Build(Node& parent); // hidden

	void OpenReports(); // with the newest
	int Unseen() const; // reports since it was last opened

private:
	void ShowReport(int index); // the nearest one there is
	void ResolveCurrent();
	void Hide() { node().SetActive(false); }

	int reportIndex = -1;
	DiagnosisPtr newestSeen; // old reports leave the list, so a count would not do
	Engine::Text *title, *sheet;
};

} // namespace Torvella::AllodolaSim
