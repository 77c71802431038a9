#pragma once

#include <string>
#include <vector>

#include "data/career/career.h"

/// What the workshop's rules ask of the screens above them: to show the master's notices, to lead the player to a
/// repair, to open the porting bench. The screens set these calls at start-up; until then nothing happens.
namespace Torvella::AllodolaSim {

/// Leads the player to where something is done, one tap at a time.
namespace RepairGuide {

struct Step {
	std::string target; // object name of the button to tap; empty for a step on the engine bench
	std::string label;  // Italian
	std::string nodeId; // assembly node to take off; empty for a button

	static Step Btn(std::string target, std::string label) { return {std::move(target), std::move(label), ""}; }
	static Step Part(std::string nodeId, std::string label) { return {"", std::move(label), std::move(nodeId)}; }
};

struct Route {
	std::string title; // Italian, in lower case: what the player sets out to do
	std::vector<Step> steps;
	EngineFailure repairs = EngineFailure::None; // what its last tap repairs
};

inline Hook<void(const Route& route)> Begin{"RepairGuide::Begin"};

} // namespace RepairGuide

/// The log of the master's notices.
namespace MaestroAdviceCenter {

/// `source` says who speaks ("Inventario"), or is empty. `route` is offered with the notice; null = none.
inline Hook<void(const std::string& text, const std::string& source, const RepairGuide::Route* route)> Post{
	"MaestroAdviceCenter::Post"};

} // namespace MaestroAdviceCenter

/// Leaves the workshop for the porting bench.
inline Hook<void()> OpenDremel{"OpenDremel"};

} // namespace Torvella::AllodolaSim
