/*
 * Leads the player through hanging the engine, one phase after another: pivot, rotation, bolts,
 * done. `Begin` takes the block off the scooter and sets up camera, markers and cables; `OnFrame`
 * then reads the hands and starts the glides, which end by moving the phase on. While `gliding` is
 * set, a routine owns the block's pose and input must leave it alone.
 */
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"

#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "visuals/material_library.h"
#include "workshop_scene/lift/workbench/workbench.h"

namespace Torvella {

using namespace Engine;

static constexpr float StartMisalignDeg = 16;
static constexpr float PivotMagnetMm = 100; // within it the pivot snaps

// Begin and end

bool FrameEngineMounter::CanOffer(const DetailedVehicleView* view) {
	// The temporary block only lends its default part name; nothing is measured.
	return view && view->logic.IsRemoved(FrameEngineBlock().enginePart);
}

std::string FrameEngineMounter::Open(DetailedVehicleView& view, Camera& camera, DirectInteraction* di) {
	return view.node().GetOrAdd<FrameEngineMounter>().Begin(view, camera, di);
}

std::string FrameEngineMounter::Begin(DetailedVehicleView& newView, Camera& camera, DirectInteraction* hands) {
	// Measured first, so that a refusal leaves the block where it lies and the camera as it was.
	if (const std::string refusal = block.Measure(newView); !refusal.empty()) return refusal;
	newView.heldElsewhere.insert(block.enginePart);
	if (auto* workbench = newView.node().Get<WorkbenchAssemblySystem>()) workbench->Forget(block.enginePart);
	// Without a parent the block stands free in the world; `OnDestroy` takes a missing parent as
	// the sign that it has to destroy it.
	block.node()->SetParent(nullptr);
	theta = StartMisalignDeg;
	const Node& eye = camera.node();
	// The offset follows the camera's axes, so the block appears above and to the right of its
	// place from wherever the player looks.
	block.ApplyPose(theta, eye.UpAxis() * 0.3f + eye.RightAxis() * 0.25f);

	// The orbit starts on the side where the camera already stands. The limit of 0.9 keeps the
	// first pitch within about 64 degrees.
	const Vec3 away = eye.Position() - block.pivotWorldF, from = Normalise(away);
	dist = std::clamp(glm::length(away), 0.8f, 2.f);
	yaw = std::atan2(from.x, from.z) * RadToDeg;
	pitch = std::asin(std::clamp(from.y, -0.9f, 0.9f)) * RadToDeg;
	TakeOver(newView, camera, hands, 0.03f);

	ClearMarkers();
	AddMarker(block.pivotWorldF, 0.018f, "TV_AllodolaGreen", "MarkerMontaggio");
	AddMarker(block.shockWorldF, 0.014f, "TV_Ghost", "MarkerMontaggio");
	AddMarker(block.EngineShockWorld(), 0.012f, "TV_Orange", "shock");
	shockMarker = markers.back();
	// The old lines must go before the list is replaced, or their nodes would stay behind with no
	// cable to remove them.
	ClearCables();
	cables = ControlCables();

	phase = Phase::Pivot;
	drag = Drag::Blocked; // until the press that opened it ends
	installed = gliding = false;
	Say("1) Porta il perno del braccio oscillante sul perno del telaio (sfera verde). Tasto destro: orbita");
	return "";
}

void FrameEngineMounter::Close() {
	// A stopped glide never gets to its last lines, so `gliding` is cleared here. In the same way
	// a cable may be half revealed, and is drawn whole.
	StopRoutines();
	gliding = false;
	for (CableLink& cable : cables) cable.Draw(1);
	ClearMarkers();
	GiveBack();
	view->Refresh();
}

void FrameEngineMounter::OnDestroy() {
	LiftStation::OnDestroy();
	ClearMarkers();
	ClearCables();
	if (block.node() && !block.node()->Parent()) block.node()->Destroy(); // nobody else would
}

void FrameEngineMounter::AddMarker(Vec3 place, float diameter, std::string_view material, std::string_view name) {
	const MaterialPtr look = MaterialLibrary::Get(material);
	Node& marker = MeshRenderer::Create(name, nullptr, Mesh::Sphere(), {look}).node();
	marker.SetPosition(place);
	marker.SetLocalScale(diameter);
	markers.push_back(marker);
}

void FrameEngineMounter::ClearMarkers() {
	for (const Handle<Node>& marker : markers)
		if (marker) marker->Destroy();
	markers.clear();
}

void FrameEngineMounter::ClearCables() {
	for (CableLink& cable : cables) cable.Remove();
}

void FrameEngineMounter::OnFrame() {
	if (!view || !block.node()) return;
	// This runs while the mounter is closed too: when the block is taken off again later, its
	// cables go with it, once.
	if (installed && view->logic.IsRemoved(block.enginePart)) {
		ClearCables();
		installed = false;
	}
	if (!IsOpen()) return;
	if (LedBack()) return Close();
	for (CableLink& cable : cables) cable.Draw(1);
	if (shockMarker) shockMarker->SetPosition(block.EngineShockWorld());
	UpdateCamera();
	ReadInput();
	// Without the check of `gliding`, each frame within the tolerance would start another glide.
	if (phase == Phase::Rotate && !gliding && block.ShockGapMm() <= ToleranceMm) Run(GlideToLock());
	if (phase == Phase::Bolts && AllDone()) {
		// The phase changes before the routine starts, so the closing is set off only once.
		phase = Phase::Done;
		Say("Blocco motore montato: perno, ammortizzatore, bulloni, cavi e scarico a posto");
		Run(CloseLater());
	}
}

Routine FrameEngineMounter::CloseLater() {
	co_await RealSeconds(2.5);
	// The player may have closed it himself during the wait.
	if (IsOpen()) Close();
}

// The way of the block

/// The pivot follows the pointer, in a plane that faces the camera.
void FrameEngineMounter::MoveEngine(Vec2 pixel, Vec2 by) {
	Node& node = *block.node();
	// Both pixels are taken at the pivot's depth, so their difference is the shift that keeps the
	// pivot under the pointer. A drag can't change the depth; for that the player has to orbit and
	// pull from another side.
	const float depth = cam->WorldToScreen(block.EnginePivotWorld()).z;
	node.SetPosition(node.Position() + cam->ScreenToWorld({pixel, depth}) - cam->ScreenToWorld({pixel - by, depth}));
	if (block.PivotGapMm() < PivotMagnetMm && !gliding) Run(GlideToPivot());
}

void FrameEngineMounter::TurnEngine(float degrees) {
	theta += degrees;
	block.ApplyPose(theta);
}

Routine FrameEngineMounter::GlideToPivot() {
	constexpr float Duration = 0.55f; // s
	gliding = true;
	// The whole block is shifted by the gap at its pivot and keeps its angle.
	const Vec3 from = block.node()->Position(), to = from + block.pivotWorldF - block.EnginePivotWorld();
	for (float passed = 0; passed < Duration;) {
		passed += Clock::UnscaledFrameTime();
		block.node()->SetPosition(Lerp(from, to, SmoothStep(0, 1, passed / Duration)));
		co_await NextFrame();
	}
	// Sets the exact pose for this angle, whatever rounding the steps left. From here on the pivot
	// stays in place and only `theta` changes.
	block.ApplyPose(theta);
	gliding = false;
	phase = Phase::Rotate;
	Say("2) Ruota il motore attorno al perno finche' il foro ammortizzatore combacia (tolleranza " +
		Number(ToleranceMm, "0.0") + " mm)");
}

Routine FrameEngineMounter::GlideToLock() {
	constexpr float Duration = 0.4f; // s
	gliding = true;
	const float from = theta;
	for (float passed = 0; passed < Duration;) {
		passed += Clock::UnscaledFrameTime();
		// Eases the remaining angle to nothing: from 0.2 degrees, half way through the time, 0.1
		// is left.
		theta = from * (1 - SmoothStep(0, 1, passed / Duration));
		block.ApplyPose(theta);
		co_await NextFrame();
	}
	theta = 0;
	block.ApplyPose(0);
	gliding = false;
	EnterBolts();
}

/// A refusal leaves it aligned, so that it is tried again at once.
void FrameEngineMounter::EnterBolts() {
	std::string reason;
	// The hold is lifted for the attempt and put back on a refusal, since the block is then still
	// in this mounter's hands.
	view->heldElsewhere.erase(block.enginePart);
	if (!view->logic.InstallPart(block.enginePart, reason)) {
		view->heldElsewhere.insert(block.enginePart);
		return Say(reason);
	}
	view->Refresh();
	installed = true;
	phase = Phase::Bolts;
	Say("Allineato. 3) Serra i bulloni alla coppia prescritta, poi collega i cavi e monta lo scarico");
}

// Bolts

std::vector<std::string> FrameEngineMounter::Bolts() const {
	std::vector<std::string> bolts{block.swingarmPivotBolt};
	bolts.insert(bolts.end(), block.shockBolts.begin(), block.shockBolts.end());
	return bolts;
}

bool FrameEngineMounter::BoltOk(const std::string& name) const {
	const FastenerRuntime* fastener = view->logic.Fastener(name);
	// A bolt the model doesn't have counts as done, or such a model could never be finished. One
	// that is tight but below the least torque does not.
	return !fastener || (fastener->state == FastenerState::Tight && fastener->torquePct >= DisassemblyLogic::MinOkPct);
}

void FrameEngineMounter::Tighten(const std::string& name) {
	DisassemblyLogic& logic = view->logic;
	const FastenerRuntime* fastener = logic.Fastener(name);
	std::string reason;
	if (!fastener) return;
	// A bolt that is out is put in first, and the same press goes on to tighten it.
	if (fastener->state == FastenerState::Removed && !logic.InsertFastener(name, reason)) return Say(reason);
	if (fastener->state == FastenerState::Stripped) return Say("Filetto spanato: va sostituito");
	if (!logic.CanWorkFastener(name, reason)) return Say(reason);

	constexpr double Wide = -30, Fine = -6; // degrees of the hand
	// Wide strokes bring the bolt home, fine ones then build up the torque so that it overshoots
	// little. `fastener` is read anew after each stroke. The limits, 600 * 30 degrees = 50 turns
	// and 60 * 6 = one turn, end the loops if a bolt makes no progress.
	for (int i = 0; i < 600 && fastener->turnsOut > 0; ++i) logic.Rotate(name, Wide);
	for (int i = 0; i < 60 && fastener->torquePct < 100 && fastener->state != FastenerState::Stripped; ++i)
		logic.Rotate(name, Fine);
	view->Refresh();
	Say(fastener->state == FastenerState::Stripped
			? "Filetto spanato"
			: Replace(name, "ALD_", "") + " serrato a " + Number(fastener->def.torque_nm, "0") + " Nm");
}

// Cables

void FrameEngineMounter::ConnectCable(CableLink& cable) {
	Say(cable.Connect(*view, *block.node()));
	// The routine outlives this call, so it gets an index instead of the reference. That index
	// comes from the address, so `cable` must be an element of `cables`.
	if (cable.connected) Run(RevealCable(size_t(&cable - cables.data())));
}

Routine FrameEngineMounter::RevealCable(size_t cable) {
	constexpr float Duration = 0.8f; // s
	for (float passed = 0; passed < Duration;) {
		passed += Clock::UnscaledFrameTime();
		cables[cable].Draw(Clamp01(passed / Duration));
		co_await NextFrame();
	}
}

bool FrameEngineMounter::CablesAllOk() const {
	// `all_of` is true for an empty list, which must not pass as connected.
	return !cables.empty() && std::ranges::all_of(cables, &CableLink::connected);
}

// The exhaust

std::vector<std::string> FrameEngineMounter::ExhaustBolts() const {
	std::vector<std::string> bolts;
	for (const std::string& name : exhaustParts)
		if (const DPart* part = view->logic.Part(name))
			bolts.insert(bolts.end(), part->fasteners.begin(), part->fasteners.end());
	return bolts;
}

bool FrameEngineMounter::ExhaustMounted() const {
	return std::ranges::all_of(exhaustParts, [this](const std::string& name) {
		// A part the model lacks counts as mounted, just as it adds no bolts above.
		return !view->logic.Part(name) || view->logic.IsOnVehicle(name);
	});
}

void FrameEngineMounter::MountExhaust() {
	std::string reason;
	for (const std::string& name : exhaustParts) {
		if (!view->logic.Part(name) || !view->logic.IsRemoved(name)) continue;
		// The parts go on in the order of the list, and the first refusal ends it. Those before it
		// stay on, and the next try skips them because they are no longer removed.
		if (!view->logic.InstallPart(name, reason)) break;
		view->heldElsewhere.erase(name);
		if (auto* workbench = node().Get<WorkbenchAssemblySystem>()) workbench->Forget(name);
	}
	view->Refresh();
	if (ExhaustMounted())
		Say("Scarico montato: serra i dadi/bulloni");
	else
		Say(reason.empty() ? "Scarico non completo" : reason);
}

bool FrameEngineMounter::BoltsAllOk() const {
	return std::ranges::all_of(Bolts(), [this](const std::string& bolt) { return BoltOk(bolt); });
}
bool FrameEngineMounter::AllExhaustBoltsOk() const {
	return std::ranges::all_of(ExhaustBolts(), [this](const std::string& bolt) { return BoltOk(bolt); });
}
bool FrameEngineMounter::AllDone() const {
	return BoltsAllOk() && CablesAllOk() && ExhaustMounted() && AllExhaustBoltsOk();
}

} // namespace Torvella
