/*
 * Runs a session of dismantling by hand: choose a part, then one of its screws, then turn it.
 * `selPart` and `selFast` hold that state; with both empty the whole vehicle is in view, and Back
 * climbs one level at a time. OnFrame turns taps, pad and pointers into selections and rotations.
 * Those go to the view's logic, whose answer decides the message; after a change the view is
 * refreshed and, for most outcomes, Changed is called. The camera only gets goals here, towards
 * which `orbit` moves each frame.
 */
#include "workshop_scene/lift/direct_interaction.h"

#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/guide.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_scene/lift/screen/dismantling_overlay.h"

namespace Torvella {

using namespace Engine;

static constexpr float WholeScooter = 2.6f; // m from the eye
static constexpr float MessageS = 4;
static const std::string HowToTurn = "Gira attorno alla vite: antiorario svita, orario avvita";

static std::string Torque(const DFastener& fastener) { return Number(fastener.torque_nm, "0") + " Nm"; }

DirectInteraction::DirectInteraction() = default;
DirectInteraction::~DirectInteraction() = default;

// Begin and end

void DirectInteraction::Begin(DetailedVehicleView& newView, Camera& camera) {
	view = newView;
	cam = camera;
	active = true;
	overlay = std::make_unique<DismantlingOverlay>(*this);
	LookAtAll();
	// Starts at the goal, so that the camera doesn't glide in from an earlier session.
	orbit.target = orbit.targetGoal;
	orbit.dist = orbit.distGoal;
	Say("Tocca i punti gialli per iniziare lo smontaggio");
}

void DirectInteraction::End() {
	active = false;
	cross.Press(false);
	Deselect();
}

// Exit comes last, when the session is already inactive and the selection cleared.
void DirectInteraction::Finish() {
	Guide::Done("fine");
	End();
	Exit();
}

void DirectInteraction::OnDestroy() { tool.Remove(); }

void DirectInteraction::OnFrame() {
	const auto working = [this] { return active && view && cam; };
	if (!working()) return;
	// Taken before this frame's input is read, so a tap waits until the next frame, and the
	// interface can claim it first through `guiConsumed`. Both are reset every frame, used or not.
	const std::optional<Vec2> tap = std::exchange(pendingTap, std::nullopt);
	if (!std::exchange(guiConsumed, false) && tap) Tap(*tap);
	ReadPad();
	// B on the pad with nothing selected ends the session inside ReadPad.
	if (!working()) return; // he has finished
	ReadPointers();
	orbit.Move(*cam, Clock::FrameTime());
	ShowTool();
}

void DirectInteraction::OnGui() {
	if (active && view && cam) overlay->Draw();
}

// Selection

void DirectInteraction::SelectPart(const std::string& name) {
	const Node* part = view->Find(name);
	if (!part) return;
	selPart = name;
	selFast.clear();
	view->SetFocus(name);
	LookAtPart(*part);
	std::string reason;
	if (view->logic.IsRemoved(name))
		Say(Label(name) + ": smontato. Tocca RIMONTA per rimetterlo");
	else if (view->logic.CanRemovePart(name, reason))
		Say(Label(name) + ": libero, tocca TOGLI");
	else
		Say(Label(name) + ": " + reason);
}

void DirectInteraction::SelectFastener(const std::string& name) {
	const FastenerRuntime* fastener = view->logic.Fastener(name);
	const Node* node = view->Find(name);
	if (!fastener || !node) return;
	selPart = fastener->def.holds;
	std::string reason;
	// A stripped screw is selected without asking whether it can be worked, because it must be
	// selected to be replaced.
	if (fastener->state == FastenerState::Stripped) {
		selFast = name;
		Say("Filetto spanato: tocca SOSTITUISCI");
	} else if (view->logic.CanWorkFastener(name, reason)) {
		selFast = name;
		orbit.targetGoal = node->Position();
		orbit.distGoal = 0.55f;
		// Puts the eye on the side towards which the screw backs out, facing its head.
		orbit.LookFrom(view->AxisWorld(name));
		Say(Label(name) + "  " + fastener->def.thread + "  " + Torque(fastener->def) + "  -  " + fastener->def.tool +
			".  " + HowToTurn);
	} else {
		// `selFast` is left as it was, so a blocked screw doesn't replace the one in work.
		Say(reason);
	}
}

const FastenerRuntime* DirectInteraction::Selected() const {
	return selFast.empty() ? nullptr : view->logic.Fastener(selFast);
}

void DirectInteraction::DropFastener() {
	selFast.clear();
	tool.Hide();
}

void DirectInteraction::Back() {
	if (!selFast.empty()) {
		// With a screw selected, the part stays chosen and is framed again; the next call lets go
		// of the part as well.
		DropFastener();
		SelectPart(selPart);
	} else if (!selPart.empty()) {
		Deselect();
		LookAtAll();
		Say("Tocca un punto giallo per scegliere il pezzo");
	}
}

void DirectInteraction::Deselect() {
	selPart.clear();
	DropFastener();
	// The view can be gone by the time End is called.
	if (view) view->SetFocus("");
}

void DirectInteraction::LookAtAll() {
	orbit.targetGoal = view->WorldBounds().Centre();
	orbit.distGoal = WholeScooter;
}

void DirectInteraction::LookAtPart(const Node& part) {
	const Box box = DetailedVehicleView::PartBounds(part);
	orbit.targetGoal = box.Centre();
	// A box of 0.6 by 0.8 m has half a diagonal of 0.5 m and is seen from 1.6 m. Small parts stop
	// at 0.6 m, large ones at 3.5 m.
	orbit.distGoal = std::clamp(glm::length(box.Size() / 2.f) * 3.2f, 0.6f, 3.5f);
}

// Work

void DirectInteraction::NoteChange(const std::string& text) {
	view->Refresh();
	Say(text);
	Changed();
}

// Positive degrees loosen. Called for each bit of movement, so most calls only refresh the model;
// a message appears when Rotate reports that a threshold was crossed. Coming loose and seating
// don't call Changed, while tightened, removed and stripped do.
void DirectInteraction::ApplyRotation(float degrees) {
	const FastenerRuntime* fastener = Selected();
	if (!fastener) return;
	const std::string_view result = view->logic.Rotate(selFast, degrees);
	view->Refresh();
	if (result == "sbloccato") {
		Say("Sbloccato: continua a girare per svitare");
	} else if (result == "in battuta") {
		Say("In battuta: ora serra alla coppia (" + Torque(fastener->def) + ")");
	} else if (result == "serrato") {
		Say("Serrato a " + Torque(fastener->def));
		Changed();
	} else if (result == "tolto") {
		// The label must be made before DropFastener empties `selFast`.
		Say(Label(selFast) + " tolto");
		DropFastener();
		Changed();
	} else if (result == "spanato") {
		AllodolaSim::MaestroAdviceCenter::Post("Filetto spanato! Troppa coppia: la vite va sostituita", "", nullptr);
		Changed();
	}
}

void DirectInteraction::RemovePart() {
	std::string reason;
	if (view->logic.RemovePart(selPart, reason)) NoteChange(Label(selPart) + " smontato");
}

bool DirectInteraction::InstallPart(const std::string& name) {
	std::string reason;
	if (!view->logic.InstallPart(name, reason)) return false;
	NoteChange(Label(name) + " rimontato: serra le viti");
	if (name == selPart) LookAtPart(*view->Find(name)); // it has left the floor
	return true;
}

bool DirectInteraction::InsertFasteners(const std::string& thenSay) {
	const DPart* part = view->logic.Part(selPart);
	std::string reason;
	// Counts instead of stopping at the first success, because each call puts in a screw. One that
	// goes in is enough for success; an unknown part has no screws and yields false.
	const auto in = std::ranges::count_if(part ? part->fasteners : std::vector<std::string>(),
										  [&](const auto& name) { return view->logic.InsertFastener(name, reason); });
	if (in > 0) NoteChange(thenSay);
	return in > 0;
}

void DirectInteraction::ReplaceStripped() {
	view->logic.ReplaceStripped(selFast);
	view->Refresh();
	Changed();
}

// One button for the next sensible step. A selected screw takes it whole, even when there is
// nothing to replace. Otherwise the part is removed if it is free, else refitted; if it is mounted
// and neither works, its screws are put back in. A removed part that can't be refitted yet stays
// as it is.
void DirectInteraction::ContextAction() {
	std::string reason;
	if (const FastenerRuntime* fastener = Selected()) {
		if (fastener->state == FastenerState::Stripped) ReplaceStripped();
	} else if (view->logic.CanRemovePart(selPart, reason)) {
		RemovePart();
	} else if (!InstallPart(selPart) && !view->logic.IsRemoved(selPart)) {
		InsertFasteners(PadHasShapes() ? "Viti inserite: serrale (△)" : "Viti inserite: serrale (Y)");
	}
}

void DirectInteraction::ShowTool() {
	const FastenerRuntime* fastener = Selected();
	if (!fastener) return tool.Hide();
	const auto kind = fastener->def.kind == "vite" ? FastenerTool::Kind::Screwdriver : FastenerTool::Kind::Ratchet;
	// Placed anew every frame, so the tool follows the screw as it backs out.
	tool.Show(kind, view->Find(selFast)->Position(), view->AxisWorld(selFast));
}

// Messages

void DirectInteraction::Say(const std::string& text) {
	message = text;
	msgUntil = Clock::UnscaledTime() + MessageS;
}

// After its four seconds a message gives way to the turning hint, as long as a screw that isn't
// stripped is selected; otherwise to nothing.
std::string DirectInteraction::Message() const {
	if (Clock::UnscaledTime() < msgUntil) return message;
	const FastenerRuntime* fastener = Selected();
	return fastener && fastener->state != FastenerState::Stripped ? HowToTurn : "";
}

// A nut of thread M8 that holds the part labelled "Sella" becomes "Dado M8 di sella". Without such
// a part the raw name in `holds` is used, and a name unknown to the logic comes back unchanged.
std::string DirectInteraction::Label(std::string_view name) const {
	if (const DPart* part = view->logic.Part(name)) return part->label;
	const FastenerRuntime* fastener = view->logic.Fastener(name);
	if (!fastener) return std::string(name);
	const DFastener& def = fastener->def;
	const DPart* held = view->logic.Part(def.holds);
	const std::string kind = def.kind == "dado" ? "Dado " : def.kind == "vite" ? "Vite " : "Bullone ";
	return kind + def.thread + " di " + Lower(held ? held->label : def.holds);
}

} // namespace Torvella
