#pragma once

#include "workshop_scene/lift/detailed_vehicle_view.h"

namespace Torvella {

/// The engine block on its way into the frame: it hangs from the swing arm's pivot and turns about it until the hole of
/// the shock absorber lines up.
class FrameEngineBlock {
public:
	// By their names in the scooter's model.
	std::string enginePart = "ALD_carter_sx";
	std::string swingarmPivotBolt = "ALD_braccio_motore__hex_01";
	std::vector<std::string> shockBolts{"ALD_ammortizzatore_post__hex_01", "ALD_ammortizzatore_post__hex_02"};

	/// Takes the measures of the block where it lies, and of its place in the frame. Returns why it can't go there, in
	/// Italian; empty = it can.
	[[nodiscard]] std::string Measure(const DetailedVehicleView& view);

	/// `theta`: degrees about the pivot away from its place; `offset`: m.
	void ApplyPose(float theta, Engine::Vec3 offset = Engine::Vec3(0));
	Engine::Node* node() const { return engineT.Get(); }

	// In the world: on the block, and where that belongs.
	Engine::Vec3 EnginePivotWorld() const { return engineT->ToWorld(pivotLocal); }
	Engine::Vec3 EngineShockWorld() const { return engineT->ToWorld(shockLocal); }
	Engine::Vec3 pivotWorldF{0}, shockWorldF{0};
	float PivotGapMm() const { return 1000 * glm::distance(EnginePivotWorld(), pivotWorldF); }
	float ShockGapMm() const { return 1000 * glm::distance(EngineShockWorld(), shockWorldF); }

private:
	Engine::Handle<Engine::Node> engineT;
	DetailedVehicleView::Pose assembled;
	Engine::Vec3 pivotLocal{0}, shockLocal{0}; // in the block's space
	Engine::Vec3 axisWorldF{0};                // of the pivot
};

} // namespace Torvella
