/*
 * Lets the player work at the bench with a reticle, by pad, mouse or touch. In each frame `Work`
 * moves the cursor, snaps it to the nearest anchor or to the ghost of the next part, and then
 * reads the buttons against that place, so `snappedId` must be up to date before `Act` and
 * `Tighten` run. `Act` checks part, orientation and tool; parts without a torque are mounted at
 * once, the others are tightened over several frames until the button is let go. Mounting itself
 * goes through the assembly guide, and texts and sounds through the current session. Touch goes by
 * `TapAt` and shows no reticle.
 */
#include "workshop_scene/bench/anchor_bench.h"

#include "advisor/orientation_quiz.h"
#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "ui_input/kits/prompt_glyphs.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_scene/bench/wrench.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

// What follows the prefix is the node's id: "ANC_cilindro" stands for the node "cilindro".
static constexpr std::string_view AnchorPrefix = "ANC_";
static constexpr float ScanEvery = 3; // s

static void Rumble(float low, float high, float seconds) {
	CrossPlatformInputAndUIAdapter::I().Rumble(low, high, seconds);
}

AnchorBench::AnchorBench(WorkshopUIManager& screen) : ui(screen), cursor(Graphics::ScreenSize() / 2.f) {
	engineRotor = Node::FindActive("Rotore_cavalletto");
	// The pose at the start is kept, because `TurnRotor` sets its angles from there. Without a
	// rotor in the scene, turning does nothing.
	if (engineRotor) rotorBase = engineRotor->LocalRotation();
	ghost = Scenes::First<HolographicGhost>();
	BuildReticle();
}

AssemblyGuide& AnchorBench::Hud() const { return *ui->canvas.hud; }

void AnchorBench::BuildReticle() {
	Node& canvas = ui->node();
	Image& ring = Image::Create("MirinoBanco", &canvas, {1, 1, 1, 0.35f}, PromptGlyphs::Circle());
	ring.Transform().SetPlace(Vec2(0), Vec2(0), Vec2(0), Vec2(64));
	Image& dot = Image::Create("Centro", &ring.node(), {1, 1, 1}, PromptGlyphs::Circle());
	dot.Transform().SetPlace(Vec2(0.5f), Vec2(0.5f), Vec2(0), Vec2(10));
	Text& label = AllodolaUI::Label(ring.node(), "Etichetta", "", 20, {}, TextAnchor::MiddleLeft, FontStyle::Bold);
	label.Transform().SetPivot({0, 0.5f});
	label.Transform().SetPlace({1, 0.5f}, {1, 0.5f}, {12, 0}, {520, 80});
	TextStyle style = label.Style();
	style.wrap = false;
	label.SetStyle(style);
	label.SetEdges({{{0, 0, 0, 0.9f}}});
	// The reticle lies right at the cursor and would otherwise take the pointer from what is
	// beneath it.
	ring.catchesPointer = dot.catchesPointer = false;
	ring.node().SetActive(false);
	reticle = ring.Transform();
	reticleImg = ring;
	reticleText = label;
}

void AnchorBench::ScanAnchors() {
	anchors.clear();
	const auto gather = [&](const auto& self, Node& at) -> void {
		// An inactive node ends the search for its whole branch, so anchors beneath it aren't
		// listed.
		if (!at.Active()) return;
		if (at.name.starts_with(AnchorPrefix)) anchors.push_back(at);
		for (Node* child : at.Children()) self(self, *child);
	};
	for (Node* root : Scenes::Roots()) gather(gather, *root);
}

// Puts the bench aside: a tightening under way is dropped and the part isn't mounted.
void AnchorBench::Rest() {
	reticle->node().SetActive(false);
	CancelTightening();
}

void AnchorBench::CancelTightening() {
	tightening = false;
	torque = 0;
}

// ------------------------------------------------------------------------------------------------------- a frame

void AnchorBench::Work(const BenchInput& input, InputScheme scheme) {
	const bool pad = scheme == InputScheme::Gamepad;
	anchorScan -= Clock::FrameTime();
	// The search walks the whole scene, so it is repeated only every few seconds. Anchors may
	// vanish or be switched off in between, which is why `Snap` tests each one again.
	if (anchorScan <= 0) {
		anchorScan = ScanEvery;
		ScanAnchors();
	}
	MoveCursor(input, scheme);
	// The magnet works only while the pad's stick is nearly at rest; otherwise it would pull
	// against the player's own movement.
	Snap(pad && glm::length(input.cursor) < 0.2f);
	TurnRotor(input.rotate, pad);

	NodePtr current = Hud().CurrentNode();
	// While the reticle is on the current part and that part has an orientation, the two tool
	// buttons answer the Maestro's question instead of changing the tool.
	const bool asked = current && current->HasOrientation() && snappedId == current->id;
	if (input.toolPrev) asked ? Hud().ChooseOption(0) : CycleTool(-1);
	if (input.toolNext) asked ? Hud().ChooseOption(1) : CycleTool(1);
	if (input.stepPrev) Hud().SetPhase(Hud().activePhase - 1);
	if (input.stepNext) Hud().SetPhase(Hud().activePhase + 1);
	if (input.back) {
		// Stopped before the part comes off, so that the torque built up so far isn't carried on
		// to another one.
		CancelTightening();
		Hud().RemoveLastInstalled();
	}
	if (input.actionPressed) Act(current.get());
	if (tightening) Tighten(current.get(), input.actionHeld);
	// Asked again, because the actions above may have mounted or removed a part or changed the
	// phase, and the label must show the step that is due now.
	current = Hud().CurrentNode();
	ShowReticle(current.get(), scheme == InputScheme::Touch);
}

void AnchorBench::MoveCursor(const BenchInput& input, InputScheme scheme) {
	const Vec2 size = Graphics::ScreenSize();
	if (scheme == InputScheme::Gamepad) {
		// The speed grows with the stick and is then multiplied by it once more, which makes small
		// movements fine: on a screen 1080 high, half way gives 840 * 0.5 = 420 pixels a second,
		// full tilt 1300. Taller screens scale it up.
		const float speed = (380 + 920 * std::min(glm::length(input.cursor), 1.f)) * size.y / 1080; // pixels/s
		cursor += input.cursor * speed * Clock::FrameTime();
	} else if (scheme == InputScheme::KeyboardMouse) {
		// The mouse gives the place outright. With touch neither branch applies, and the cursor
		// stays where `TapAt` put it.
		cursor = Input::MousePosition();
	}
	cursor = glm::clamp(cursor, Vec2(0), size);
}

/// The nearest place under the reticle; a magnet draws the reticle onto it.
void AnchorBench::Snap(bool magnet) {
	const Camera* eye = Camera::Main();
	// Starts as the catching radius and shrinks with each nearer place, so the last one accepted
	// is the nearest. The radius follows the screen's height: 95 pixels at 1080, 190 at 2160.
	float best = 95 * Graphics::ScreenSize().y / 1080; // pixels
	Node* nearest = nullptr;
	Vec2 at{0};
	const auto consider = [&](Node* node) {
		const Vec3 pixel = eye->WorldToScreen(node->Position());
		const float distance = glm::distance(Vec2(pixel), cursor);
		if (pixel.z <= 0.05f || distance >= best) return false;
		best = distance;
		at = pixel;
		nearest = node;
		return true;
	};
	const Handle<Node> before = snapped;
	snappedId.clear();
	if (eye) {
		for (const Handle<Node>& anchor : anchors)
			if (anchor && anchor->Active() && consider(anchor.Get()))
				snappedId = anchor->name.substr(AnchorPrefix.size());
		// The ghost comes after the anchors and must be strictly nearer to win. It stands for the
		// part due next, so the id is taken from the current step and not from the node's name.
		const NodePtr current = Hud().CurrentNode();
		if (ghost && ghost->Shown() && current && consider(ghost->Shown())) snappedId = current->id;
	}
	snapped = nearest;
	if (!nearest) return;
	// Buzz and sound come only when the place changes, not in each frame spent on it.
	if (before != nearest) {
		Rumble(0.12f, 0.3f, 0.05f);
		WorkshopSession::Current()->Sfx(SoundCues::Mount);
	}
	// Covers a share of the remaining way that depends on the frame's length, so the pull feels
	// alike at any frame rate: about 63 % within 0.08 s.
	if (magnet) cursor += (at - cursor) * Clamp01(1 - std::exp(-Clock::FrameTime() / 0.08f));
}

/// With the engine in front, the pad's right stick turns the engine instead of the camera.
void AnchorBench::TurnRotor(Vec2 stick, bool pad) {
	if (!ui->rig) return;
	const bool turns = ui->rig->station == WorkshopCameraRig::EngineStand && engineRotor;
	// Set in each call, so the camera gets the stick back as soon as the player leaves the engine
	// stand or puts the pad down.
	ui->rig->padOrbitEnabled = !(turns && pad);
	// The squared length is compared, so stick movements up to 0.1 are ignored.
	if (!turns || glm::dot(stick, stick) <= 0.01f) return;
	const float dt = Clock::FrameTime();
	rotorYaw += 120 * stick.x * dt;
	rotorTilt = std::clamp(rotorTilt - 70 * stick.y * dt, -70.f, 70.f);
	// Built from the starting pose and the two summed angles, not added to the present rotation,
	// so the tilt limit of 70 degrees either way holds.
	engineRotor->SetLocalRotation(rotorBase * AngleAxis(rotorYaw, Up) * AngleAxis(rotorTilt, Right));
}

// --------------------------------------------------------------------------------------------------------- tools

AnchorBench::Tool AnchorBench::NeededTool(const PartNode& node) {
	const auto names = [&](std::string_view word) { return Contains(node.id, word); };
	// Torque is asked about first: a part that has one needs the torque spanner, whatever words
	// its id contains.
	if (node.HasTorque()) return TorqueSpanner;
	if (names("seeger")) return CirclipPliers;
	return names("squish") || names("misura") || names("gioco") ? Gauges : Spanners;
}

void AnchorBench::CycleTool(int step) {
	const SessionPtr session = WorkshopSession::Current();
	// Adding the count keeps the remainder from going negative: one step back from tool 0 gives
	// the last tool.
	tool = (tool + step + ToolCount) % ToolCount;
	session->Message("In mano: " + std::string(ToolNames[size_t(tool)]));
	if (tool == Dremel && ui->rig)
		session->Message("Dremel: per le lavorazioni usa il pulsante Lavorazione Dremel della guida");
}

void AnchorBench::Act(const PartNode* current) {
	const SessionPtr session = WorkshopSession::Current();
	// The refusals are ordered so that the player hears the first thing to put right: no place,
	// phase complete, wrong part, unanswered orientation, wrong tool.
	if (!snapped) return session->Message("Avvicina il mirino a un pezzo o al punto di montaggio luminoso");
	if (!current)
		return session->Message("Fase " + std::to_string(Hud().activePhase) +
								" completata: cambia fase con la croce ↑ ↓");
	if (snappedId != current->id) {
		Rumble(0.3f, 0.1f, 0.08f);
		return session->Message(session->state->assembly->IsInstalled(snappedId)
									? "Già montato: con B smonti l'ultimo pezzo della fase"
									: "Prima viene: " + current->displayName + " (ordine del Maestro Meccanico)");
	}
	if (current->HasOrientation() && Hud().Choice() < 0)
		return session->Message("Rispondi prima al Maestro (croce ← →): " + OrientationQuiz::Question(*current));

	// With the Maestro's help on, the right tool is handed over and the work goes on in the same
	// press; without it the press is refused.
	if (const Tool needed = NeededTool(*current); tool != needed) {
		const std::string name(ToolNames[size_t(needed)]);
		if (!MasterMechanicAdvisor::Enabled()) {
			Rumble(0.3f, 0.1f, 0.08f);
			return session->Message("Attrezzo sbagliato: serve " + name);
		}
		tool = needed;
		session->Message("Il Maestro Meccanico ti passa: " + name);
	}
	// Without a torque the part is mounted straight away. Otherwise this only starts the
	// tightening, and `Tighten` mounts the part when the button is released.
	if (!current->HasTorque()) return Hud().InstallWithTorque(0);
	tightening = true;
	inRangeBuzzed = false;
	torque = 0;
	session->Sfx(SoundCues::Ratchet);
}

void AnchorBench::Tighten(const PartNode* current, bool held) {
	// If the reticle slips off the part, the torque is lost and nothing is mounted.
	if (!current || snappedId != current->id) return CancelTightening();
	if (!held) {
		tightening = false;
		// Letting go hands over whatever torque was reached, too little or too much included. It
		// is set back to 0 before the guide gets it.
		return Hud().InstallWithTorque(std::exchange(torque, 0));
	}
	torque += TorqueWrench::TighteningRate(*current, torque) * Clock::FrameTime();
	// Signals once per tightening, on reaching the window; `Act` resets the flag.
	if (!inRangeBuzzed && TorqueWrench::InWindow(*current, torque)) {
		inRangeBuzzed = true;
		Rumble(0.9f, 1, 0.28f);
		WorkshopSession::Current()->Sfx(SoundCues::Click);
	}
	// Past the upper limit the rumble is renewed in each frame, as a warning for as long as the
	// button is held.
	if (torque > current->torqueSpecNmMax) Rumble(0.4f, 0.2f, 0.05f);
}

// ------------------------------------------------------------------------------------------------------- reticle

std::string AnchorBench::Label(const PartNode* current) const {
	const std::string inHand(ToolNames[size_t(tool)]);
	if (tightening && current)
		return "<color=#FFD24A>" + AllodolaUI::Num(torque, "0.0") + " Nm</color>  (" + current->TorqueText() + ")  " +
			   inHand;
	if (!snapped) return "";
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr node = session->blueprint->Find(snappedId);
	// An anchor whose id the blueprint doesn't know is shown by that id.
	const std::string name = node ? node->displayName : snappedId;
	if (!current || snappedId != current->id)
		return name + (session->state->assembly->IsInstalled(snappedId) ? "  · montato" : "  · più avanti nell'ordine");
	std::string hint;
	if (current->HasOrientation())
		hint = Hud().Choice() < 0 ? "  · scegli il verso ← →" : "  · verso scelto";
	else if (current->HasTorque())
		hint = "  · tieni premuto per avvitare (" + current->TorqueText() + ")";
	return name + "  <color=#7CFF8A>PROSSIMO PASSO</color>" + hint + "\nIn mano: " + inHand;
}

void AnchorBench::ShowReticle(const PartNode* current, bool touch) {
	reticle->node().SetActive(!touch);
	if (touch) return;
	// Put behind the screen's other children again in each frame, as elements may have been added
	// since.
	reticle->node().SetSiblingIndex(int(ui->node().Children().size()));
	reticle->SetPixel(cursor);
	reticle->node().SetLocalScale(snapped ? 1.25f : 1);
	reticleImg->SetColour(snapped ? Colour{0.35f, 1, 0.45f, 0.75f} : Colour{1, 1, 1, 0.35f});
	reticleText->SetText(Label(current));
}

void AnchorBench::TapAt(Vec2 pixel) {
	const SessionPtr session = WorkshopSession::Current();
	cursor = pixel;
	Snap(false);
	if (!snapped) return;
	Rumble(0.2f, 0.35f, 0.04f);
	// With touch the reticle is hidden, so its label reaches the player as a message instead.
	if (session) session->Message(Label(Hud().CurrentNode().get()));
}

} // namespace Torvella::AllodolaSim
