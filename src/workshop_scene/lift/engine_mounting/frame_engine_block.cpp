/*
 * Finds where the block belongs in the frame and poses it by an angle about the swing arm's pivot.
 * `Measure` has to succeed first, as posing and the gaps work with the node and the points it
 * stores.
 */
#include "workshop_scene/lift/engine_mounting/frame_engine_block.h"

namespace Torvella {

using namespace Engine;

std::string FrameEngineBlock::Measure(const DetailedVehicleView& view) {
	engineT = view.Find(enginePart);
	if (!engineT || !view.logic.IsRemoved(enginePart)) return "Il blocco motore non e' smontato";
	const Node* pivotBolt = view.Find(swingarmPivotBolt);
	if (!pivotBolt) return "Perno braccio oscillante non trovato nel modello";
	const std::optional<DetailedVehicleView::Pose> home = view.AssembledPose(enginePart);
	if (!home) return "Posa montata del blocco non disponibile";
	std::string reason;
	if (!view.logic.CanInstallPart(enginePart, reason)) return reason;

	assembled = *home;
	const Mat4 inFrame = Compose(assembled.position, assembled.rotation, engineT->Scale());
	// The bolt is read in the block's space, then placed by the assembled pose, so it must sit in
	// the block as it does when mounted.
	pivotLocal = engineT->ToLocal(pivotBolt->Position());
	pivotWorldF = TransformPoint(inFrame, pivotLocal);
	axisWorldF = Normalise(assembled.rotation * engineT->DirectionToLocal(view.AxisWorld(swingarmPivotBolt)));

	// The lower end of the shock absorber is the block's.
	bool found = false;
	for (const std::string& name : shockBolts) {
		const Node* bolt = view.Find(name);
		if (!bolt) continue;
		const Vec3 hole = engineT->ToLocal(bolt->Position()), place = TransformPoint(inFrame, hole);
		// The lower place wins: after one at 0.5 m, another at 0.3 m replaces it.
		if (found && place.y >= shockWorldF.y) continue;
		found = true;
		shockLocal = hole;
		shockWorldF = place;
	}
	return found ? "" : "Bulloni ammortizzatore non trovati nel modello";
}

void FrameEngineBlock::ApplyPose(float theta, Vec3 offset) {
	const Quat turn = AngleAxis(theta, axisWorldF);
	// The pivot stays put at any angle; 0 without an offset gives the assembled pose.
	engineT->SetPose(pivotWorldF + turn * (assembled.position - pivotWorldF) + offset, turn * assembled.rotation);
}

} // namespace Torvella
