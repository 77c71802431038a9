#pragma once

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// "Aspirazione": the main jet that suits the air filter, and the oil in the fuel.
class IntakeDepartment final : public Engine::Component {
public:
	static IntakeDepartment& Build(Node& pane);
	void OnFrame() override;

private:
	Engine::Text *intakeText, *mixText, *mixAdvice;
	Engine::Button *jetMinus, *jetPlus, *jetRight;
	Engine::Image* mixFill; // the level in the measuring cup
};

} // namespace Torvella::AllodolaSim
