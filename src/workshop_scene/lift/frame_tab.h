#pragma once

#include "workshop_scene/lift/direct_interaction.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

/// The workshop's page "TELAIO": while it is open, the scooter on the lift comes apart screw by screw, and each change
/// is saved at once.
class TelaioDirectMode final : public Engine::Component, public FrameMode {
public:
	Engine::Handle<WorkshopUIManager> ui; // set by whoever adds it

	bool Active() const override { return di && view; }
	bool Enter() override;
	void Leave() override;
	void Save() const;
	DetailedVehicleView* View() const { return view.Get(); }

	void OnFrame() override;
	void OnDestroy() override;

private:
	void CleanUp();

	Engine::Handle<DetailedVehicleView> view;
	Engine::Handle<DirectInteraction> di;
	// Out of the way meanwhile.
	Engine::Handle<WorkshopCameraRig> rig;
	Engine::Handle<Engine::Node> trolley; // with the engine's parts
};

} // namespace Torvella::AllodolaSim
