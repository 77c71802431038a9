/*
 * Takes a damaged frame through the jig by changing its `ChassisState` in place. Straightening,
 * paid or by pump strokes, and both welds work only while `onJig` is set, and they may come in
 * either order. `Release` then checks line and cracks, ends the visit and resets the weld
 * progress, which until then carries on from call to call.
 */
#include "simulation/riding/frame_jig.h"

#include "engine/core/format.h"

namespace Torvella {

using Engine::Number;

namespace {

constexpr float RepairedStress = 0.15f; // that a repair can't take out of the frame
constexpr float WeldS = 3, BarWeldS = 4;

bool OffLine(const ChassisState& frame) { return std::abs(frame.misalignMm) > FrameAlignmentJigSystem::Tolerance; }
bool OpenCracks(const ChassisState& frame) { return frame.cracked && !frame.welded; }

} // namespace

bool FrameAlignmentJigSystem::NeedsJig(const ChassisState* frame) {
	return frame && (frame->bent || OpenCracks(*frame) || frame->misalignMm > Tolerance);
}

bool FrameAlignmentJigSystem::NeedsStraightening(const ChassisState* frame) {
	return frame && (frame->bent || OffLine(*frame));
}

bool FrameAlignmentJigSystem::MustStraighten(const ChassisState& frame, const SaveData& career) {
	// Both fees must be in hand: a bent frame has to be straightened with 300 €, but not with 299
	// €.
	return frame.bent && career.money >= BentFramePrice;
}

bool FrameAlignmentJigSystem::PaidStraighten(ChassisState* frame, SaveData* career, std::string& message) {
	const std::string price = std::to_string(StraighteningPrice) + " €";
	if (!onJig) {
		message = "Prima monta la scocca sulla dima";
		return false;
	}
	// A null frame stops here too, so the code below can dereference it. Money is asked for last,
	// so no earlier refusal costs anything.
	if (!NeedsStraightening(frame)) {
		message = "Telaio già in asse (±" + Number(Tolerance, "0.00") + " mm)";
		return false;
	}
	if (!career || !career->TrySpend(StraighteningPrice, "acquisto officina")) {
		message = "Raddrizzatura Telaio in Dima: servono " + price;
		return false;
	}
	// Built before the reset below, because it quotes the old misalignment.
	message = "Raddrizzatura Telaio in Dima: " + Number(StraighteningHours) +
			  " ore sulla dima centratelaio, fuori-asse da " + Number(frame->misalignMm, "0.00") + " a 0,00 mm. " +
			  price + " scalati dal conto";
	if (OpenCracks(*frame)) message += ". Restano da saldare le crepe del tunnel";
	frame->misalignMm = 0;
	frame->bent = false;
	return true;
}

float FrameAlignmentJigSystem::Pump(ChassisState* frame, float dt) {
	if (!frame || !onJig) return 0;
	const float off = frame->misalignMm;
	// 2.5 mm/s from 8 mm upwards, falling to 0.4 on the line; 2 mm off gives 0.4 + 2.1 · 0.25 =
	// 0.925.
	const float rate = 0.4f + 2.1f * std::clamp(std::abs(off) * 0.125f, 0.0f, 1.0f); // mm/s, gentler near the end
	const float stroke = 1 + 0.4f * (rnd.NextFloat() - 0.5f);                        // no two strokes are alike
	// Pushes towards zero from either side, so further strokes work an overshoot back. `bent` is
	// left for `Release` to clear.
	frame->misalignMm = off - stroke * (off >= 0 ? 1 : -1) * rate * dt;
	return frame->misalignMm;
}

bool FrameAlignmentJigSystem::Weld(ChassisState* frame, float dt) {
	if (!frame || !onJig || !OpenCracks(*frame)) return false;
	weldProgress += dt / WeldS;
	if (weldProgress < 1) return false;
	frame->welded = frame->needsPaint = true;
	// Only ever lowers the stress: 0.6 becomes 0.15, 0.1 stays.
	frame->stress = std::min(frame->stress, RepairedStress);
	return true;
}

bool FrameAlignmentJigSystem::WeldBar(ChassisState* frame, float dt) {
	// Needs no cracks, and `Release` doesn't wait for this weld.
	if (!frame || !onJig || frame->barWelded) return false;
	barWeldProgress += dt / BarWeldS;
	if (barWeldProgress < 1) return false;
	frame->barWelded = frame->needsPaint = true;
	return true;
}

bool FrameAlignmentJigSystem::Release(ChassisState& frame, std::string& reason) {
	reason.clear();
	if (OffLine(frame)) {
		reason = "Fuori-asse " + Number(frame.misalignMm, "0.00") + " mm: riportalo a 0,00 mm (tolleranza ±0,05)";
		return false;
	}
	if (OpenCracks(frame)) {
		reason = "Prima salda le crepe a TIG";
		return false;
	}
	// Takes out what the tolerance let through, at most 0.05 mm.
	frame.misalignMm = 0;
	frame.bent = false;
	frame.stress = std::min(frame.stress, RepairedStress);
	onJig = false;
	weldProgress = barWeldProgress = 0;
	return true;
}

} // namespace Torvella
