#pragma once

#include "advisor/orientation_quiz.h"
#include "workshop_scene/workshop_canvas.h"

namespace Torvella::AllodolaSim {

class HolographicGhost;

/// The master mechanic looking over the player's shoulder: he follows one phase of the assembly, says what comes next,
/// and asks which way round a part goes before it is mounted. While the engine bench is not in front, a hologram shows
/// the next part at its place.
class MasterMechanicHUD final : public AssemblyGuide, public OrientationQuiz {
public:
	static MasterMechanicHUD& Build(Engine::Node& parent);

	// The step at hand.
	void SetPhase(int phase) override;
	NodePtr CurrentNode() const override;
	int Choice() const override;
	void ChooseOption(int option) override;
	void InstallWithTorque(float nm) override;
	void RemoveLastInstalled() override;

	// The window with his advice (guide_window.h).
	bool DetailOpen() const override { return window->IsOpen(); }
	void SetDetail(bool on) override { window->Set(on); }
	void ToggleGuide() override { SetDetail(!DetailOpen()); }

	void OnStart() override;
	void OnFrame() override;

private:
	int choice = -1;
	std::string choiceFor; // the node that was answered for
	bool wasAtBench = false;
	Engine::Handle<SlideDrawer> window;
	Engine::Handle<HolographicGhost> hologram;
	std::string hologramFor; // the node that it was last asked to show; empty = none
};

} // namespace Torvella::AllodolaSim
