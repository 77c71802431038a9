#pragma once

#include "advisor/orientation_quiz.h"
#include "workshop_scene/workshop_canvas.h"

namespace Torvella::AllodolaSim {

/// The master mechanic looking over the player's shoulder: he follows one phase of the assembly, says what comes next,
/// and asks which way round a part goes before it is mounted.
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

	// The window with his advice.
	bool DetailOpen() const override { return false; }
	void SetDetail(bool) override {}
	void ToggleGuide() override {}

private:
	int choice = -1;
	std::string choiceFor; // the node that was answered for
};

} // namespace Torvella::AllodolaSim
