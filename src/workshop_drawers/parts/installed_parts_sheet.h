#pragma once

#include "engine/ui/controls.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// The sheet "SCHEDA MOTO & PEZZI MONTATI": every mounted part of the player's scooter and the figures that follow from
/// them. In the workshop its lines lead to the repair and to the shop; in other scenes it only tells.
namespace InstalledPartsSheet {

void Open(); // with the figures of now
void Close();
bool IsOpen();

} // namespace InstalledPartsSheet

/// Makes the button on its node open the sheet.
class InstalledPartsButton final : public Engine::Component {
public:
	static Engine::Button* Shown(); // one that can be pressed now; null = there is none
	void OnEnable() override;
	void OnStart() override;

private:
	static inline Engine::Handle<InstalledPartsButton> latest;
};

} // namespace Torvella::AllodolaSim
