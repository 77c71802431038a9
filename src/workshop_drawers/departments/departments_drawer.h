#pragma once

#include <array>

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// The drawer "REPARTI OFFICINA": three departments, each with a pane of its own (the files beside this one) and a
/// station that the camera looks at. A pane works while it is shown.
class WorkshopDepartmentsUI final : public Engine::Component {
public:
	enum Department { Intake, FrameJig, PaintBooth, Count };

	/// Below a canvas, at the place of a drawer.
	static WorkshopDepartmentsUI& Build(Node& parent);

	void Sub(int department); // shows it; kept while the drawer is away
	int Selected() const { return sub; }
	Node& Pane(int department) const { return *panes[size_t(department)]; }

	void OnEnable() override;

private:
	void ShowPane();
	void AimCamera() const;

	std::array<Engine::Button*, Count> tabs{};
	std::array<Node*, Count> panes{};
	int sub = Intake;
};

} // namespace Torvella::AllodolaSim
