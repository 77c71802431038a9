#pragma once

#include <array>

#include "data/rules/blueprint.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

class HolographicGhost;
class AssemblyGuide;
class WorkshopUIManager;

/// The workbench of a workshop without an engine bench: a reticle that snaps to the places of parts ("ANC_" nodes),
/// and five tools to mount the master's current step with. Driven by the pad's layer.
class AnchorBench {
public:
	enum Tool : int { Spanners, TorqueSpanner, CirclipPliers, Gauges, Dremel, ToolCount };
	static constexpr std::array<std::string_view, ToolCount> ToolNames{
		"Chiavi e bussole", "Chiave dinamometrica", "Pinza Seeger", "Spessimetro e filo di stagno", "Dremel"};
	static Tool NeededTool(const PartNode& node);

	explicit AnchorBench(WorkshopUIManager& screen);
	void Work(const BenchInput& input, InputScheme scheme); // one frame
	void Rest();                                            // others have the pad: nothing is shown or tightened
	void TapAt(Engine::Vec2 pixel);
	void CancelTightening();

private:
	void BuildReticle();
	void ScanAnchors();
	void MoveCursor(const BenchInput& input, InputScheme scheme);
	void Snap(bool magnet);
	void TurnRotor(Engine::Vec2 stick, bool pad);
	void CycleTool(int step);
	void Act(const PartNode* current);
	void Tighten(const PartNode* current, bool held);
	std::string Label(const PartNode* current) const;
	void ShowReticle(const PartNode* current, bool touch);
	AssemblyGuide& Hud() const;

	Engine::Handle<WorkshopUIManager> ui;
	Engine::Handle<Engine::UiTransform> reticle;
	Engine::Handle<Engine::Image> reticleImg;
	Engine::Handle<Engine::Text> reticleText;

	std::vector<Engine::Handle<Engine::Node>> anchors;
	float anchorScan = 0;                 // s until they are looked for again
	Engine::Handle<Engine::Node> snapped; // under the reticle
	std::string snappedId;                // its assembly node
	Engine::Vec2 cursor{0};               // pixels
	int tool = Spanners;
	bool tightening = false, inRangeBuzzed = false;
	float torque = 0; // Nm

	Engine::Handle<Engine::Node> engineRotor;
	Engine::Quat rotorBase{1, 0, 0, 0};
	float rotorYaw = 0, rotorTilt = 0; // degrees, added by the stick
	Engine::Handle<HolographicGhost> ghost;
};

} // namespace Torvella::AllodolaSim
