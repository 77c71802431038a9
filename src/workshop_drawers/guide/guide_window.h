#pragma once

#include "workshop_scene/workshop_canvas.h"

namespace Torvella::AllodolaSim {

class DiagnosisViewer;
class MasterMechanicHUD;
class WorkshopSession;

/// "MAESTRO MECCANICO", the window of the assembly guide: the next step and what stands against it, and the tools that
/// an assembly needs now and then (guide_tools.h). It slides in from the right.
class GuideWindow final : public Engine::Component {
public:
	static SlideDrawer& Build(MasterMechanicHUD& guide);
	void OnFrame() override;

private:
	using Button = Engine::Button;
	using Text = Engine::Text;

	void BuildTexts();
	void BuildButtons();

	void Close();
	void OfferNext(); // another component for replacement
	void StartOrCancel();
	void Machine();
	void Repair();
	void ThinnerGasket();
	void ThickerGasket();
	void SwitchGuide();
	void OpenReports();

	void ShowPhases(const WorkshopSession& session);
	void ShowTools(const WorkshopSession& session);

	MasterMechanicHUD* guide; // lives longer
	DiagnosisViewer* reports;
	int replaceIdx = 0; // of the component offered for replacement
	Engine::RoutineRef machining;

	Text *stateText, *stepTitle, *advice, *squish, *blockLine, *stepLine;
	Button *phases[4], *replaceChoice, *replaceStart, *repair, *guideSwitch, *reportsBtn;
};

} // namespace Torvella::AllodolaSim
