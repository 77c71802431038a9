#pragma once

#include <functional>

#include "data/career/workshop_records.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// "Verniciatura": the player puts a paint together and sees it on his scooter and on the booth's trestle before he
/// pays. Welded zones are sanded and primed first. The preview lasts while the pane is shown.
class PaintDepartment final : public Engine::Component {
public:
	static PaintDepartment& Build(Node& pane);

	// The preview: nothing is paid or stored.
	bool HasDraft() const { return draft != nullptr; }
	void PickColor(int swatch);
	void NextFinish();
	void ToggleBicolor();
	void NextSecondColor();
	void LowerNumber() { ChangeNumber(-1); }
	void RaiseNumber() { ChangeNumber(+1); }
	void Cancel();

	// Work that is paid; a refusal is told and costs nothing.
	void Sand();
	void Primer();
	void Paint();
	void NextRimColor(); // free, at once

	void OnEnable() override;
	void OnFrame() override;
	void OnDisable() override;

private:
	void BuildSwatches();
	void BuildControls();
	void Change(const std::function<void(PaintState&)>& edit);
	void ChangeNumber(int step);
	void RestorePaint(); // ends the preview
	std::string Status() const;

	std::shared_ptr<PaintState> draft; // null = no preview
	int secondIdx = 0;                 // the second colour among the swatches
	Engine::Button *finishBtn, *bicolorBtn, *secondBtn, *numMinus, *numPlus, *sandBtn, *primerBtn, *paintBtn,
		*cancelPaintBtn, *rimColorBtn;
	Engine::Text *paintText, *seatText;
};

} // namespace Torvella::AllodolaSim
