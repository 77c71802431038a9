#pragma once

#include "simulation/riding/frame_jig.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// "Banco dima": a damaged frame is clamped to the jig, straightened for money, welded by the player's own hand and
/// taken off again. Leaving the workshop takes it off the jig, too.
class JigDepartment final : public Engine::Component {
public:
	static JigDepartment& Build(Node& pane);
	void OnFrame() override;

	void MountOnJig();
	void Straighten();
	void ReleaseJig();

private:
	void WeldWhileHeld();
	std::string Report() const;

	FrameAlignmentJigSystem jig;
	bool wasOnJig = false;
	double changedAt = -1; // when it went on or off, unscaled s
	Engine::Text* jigText;
	Engine::Image* misalignFill;
	Engine::Button *jigMount, *jigRelease, *pumpBtn, *weldBtn, *weldBarBtn;
};

} // namespace Torvella::AllodolaSim
