#pragma once

#include "data/blueprint.h"
#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// The master mechanic looking over the player's shoulder: he follows one phase of the assembly, and asks which way
/// round a part goes before it is mounted. A wrong answer mounts it the wrong way round.
///
///     std::string right, wrong;
///     MasterMechanicHUD::Options(node, right, wrong);
///     const bool swap = MasterMechanicHUD::Swap(node); // then `wrong` stands on the first button
///     ...
///     const bool orientationOk = MasterMechanicHUD::Right(node, choice); // 0 = first button, 1 = second
class MasterMechanicHUD final : public Engine::Component {
public:
	// The question, for nodes with an orientation rule. Texts are Italian.
	static std::string Question(const PartNode& node);
	static void Options(const PartNode& node, std::string& right, std::string& wrong);
	static bool Swap(const PartNode& node);
	static bool Right(const PartNode& node, int choice);
	static std::string WhyWrong(const PartNode& node);
	static std::string Key(const PartNode& node); // of the question: several nodes may share one

	static MasterMechanicHUD& Build(Engine::Node& parent);

	// The step at hand.
	int activePhase = 3; // 1..4
	void SetPhase(int phase);
	NodePtr CurrentNode() const; // null = the phase is complete
	int Choice() const;          // the answer for the current step; -1 = none yet
	void ChooseOption(int option);
	void InstallWithTorque(float nm); // the current step; the player is told how it went
	void RemoveLastInstalled();       // of the phase, or the next one of an open replacement

	// The window with his advice.
	bool DetailOpen() const { return false; }
	void SetDetail(bool) {}
	void ToggleGuide() {}

private:
	int choice = -1;
	std::string choiceFor; // the node that was answered for
};

} // namespace Torvella::AllodolaSim
