/*
 * Decides when the bench works, on which node and in which area. OnFrame follows the visibility of
 * the bench's page and then runs input, camera, wrench and display in turn. The work target comes
 * from the mode and the area: Next looks for a part to mount, RemovalCandidate for one to take
 * off. Switching the bench on or off, or changing the area or the mode, drops what is in the hand,
 * so that no half-done action carries over.
 */
#include "workshop_scene/bench/engine_bench.h"

#include <ranges>

#include "engine/core/clock.h"
#include "engine/core/text.h"
#include "engine/render/graphics.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/slide_drawer.h"
#include "workshop_scene/workshop_bootstrap.h"
#include "workshop_scene/workshop_screen.h"

/// When the bench works, on what, and in which area.
namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr Quat Upright{1, 0, 0, 0}; // of the stand's rotor

EngineBenchDirect& EngineBenchDirect::Build(WorkshopUIManager& workshop) {
	EngineBenchDirect& bench = workshop.node().Add<EngineBenchDirect>();
	bench.ui = workshop;
	bench.camera.rig = workshop.rig;
	// The widgets come before WireButtons and SetActive, which both use them. The hud is optional.
	bench.screen.BuildUI(workshop.node(), workshop.canvas.hud ? &workshop.canvas.hud->node() : nullptr);
	bench.camera.Start();
	bench.WireButtons();
	// Starts switched off; OnFrame turns it on once there is a session and its page is visible.
	bench.SetActive(false);
	return bench;
}

void EngineBenchDirect::OnStart() {
	instance = this;
	cursor = Graphics::ScreenSize() / 2.f;
}
void EngineBenchDirect::OnDestroy() {
	// Clears the pointer just if it is still this bench, so a newer one that has registered
	// meanwhile stays reachable.
	if (instance == this) instance = nullptr;
}

void EngineBenchDirect::WireButtons() {
	const auto press = [](const BenchScreen::ButtonHandle& button, auto action) { button->clicked.Add(action); };
	const auto withSession = [&](const BenchScreen::ButtonHandle& button, auto action) {
		press(button, [action] {
			// The session is looked up at the press and not when wiring, so the button works on
			// the current one and does nothing without one.
			if (const SessionPtr session = WorkshopSession::Current()) action(*session);
		});
	};
	press(screen.choiceA, [this] { Choose(0); });
	press(screen.choiceB, [this] { Choose(1); });
	press(screen.targetedBtn, [this] { StartTargeted(); });
	press(screen.modeBtn, [this] { SwitchMode(); });
	for (int i = 1; i < BenchAreas::Count; ++i)
		press(screen.areaBtns[size_t(i)], [this, i] { SetArea(i == area ? BenchAreas::WholeEngine : i); });
	press(screen.guideBtn, [] { MasterMechanicAdvisor::SetEnabled(!MasterMechanicAdvisor::Enabled()); });
	press(screen.detailBtn, [this] {
		if (ui && ui->canvas.hud) ui->canvas.hud->ToggleGuide();
	});
	withSession(screen.rettificaBtn, [](WorkshopSession& session) {
		if (SessionAtRest()) session.SendToRettifica();
	});
	withSession(screen.sparesBtn, [](WorkshopSession& session) { DamageEconomy::BuySpares(session); });
	withSession(screen.regrindBtn, [](WorkshopSession& session) { DamageEconomy::Regrind(session); });
}

void EngineBenchDirect::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	const bool visible = session && ui && ui->BenchVisible();
	// SetActive cancels the hand and reframes the camera, so it runs on a change and not on every
	// frame.
	if (visible != active) SetActive(visible);
	if (!active) return;
	blinkT += Clock::FrameTime();
	TurnUpright();
	HandleDevices();
	camera.TickCamera(Clock::FrameTime());
	TickTorque();
	// Last, so that the screen shows this frame's input and torque.
	Refresh();
}

void EngineBenchDirect::SetActive(bool on) {
	lastTargetKey.clear();
	active = on;
	// Reads active, so it must come after the assignment above.
	MakeRoom();
	camera.Stop();
	screen.guideBox->SetActive(on);
	screen.areaBar->SetActive(on);
	if (on) {
		camera.Take();
		return ShowArea();
	}
	// From here on the bench is being switched off: everything it has put on the engine and the
	// screen is taken back, since OnFrame returns early while it is inactive and would not tidy
	// up.
	if (EngineBlockView* view = places.View()) {
		view->SetActiveAnchor("", false, false, nullptr);
		view->HideGhost();
	}
	for (Marker* marker : {&screen.mTake, &screen.mMount, &screen.mTorque, &screen.mRemove, &screen.reticle})
		marker->Hide();
	screen.areaHandle->node().SetActive(false);
	screen.choiceBox->SetActive(false);
	for (const auto& button : {screen.targetedBtn, screen.rettificaBtn, screen.sparesBtn, screen.regrindBtn})
		button->node().SetActive(false);
	camera.Release();
	CancelHand(false);
}

// -------------------------------------------------------------------------------------------------- work target

NodePtr EngineBenchDirect::WorkTarget() const { return removeMode ? RemovalCandidate() : Next(); }

/// The engine on the stand is worked before the frame, unless the player has gone to the scooter. Where there is none,
/// no part of it is next.
NodePtr EngineBenchDirect::Next() const {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return nullptr;
	const bool hasEngine = EngineRack::HasEngine(*session->save, session->vehicle.get());
	// The order decides when several phases have a step open. With steps in phases 1 and 3, the
	// one of phase 3 comes first, but in the scooter area it is the one of phase 1.
	const std::vector<int> phases = area == BenchAreas::Scooter ? std::vector{1, 2, 3, 4} : std::vector{3, 1, 2, 4};
	// A phase whose step belongs to a missing engine is passed over, and the search goes on with
	// the next phase instead of ending there.
	for (const int phase : phases)
		if (NodePtr node = session->CurrentStep(phase); node && (hasEngine || EngineRack::IsFrameNode(node->id)))
			return node;
	return nullptr;
}

/// Of an engine that has gone to the rack the assembly still tells; it can't be taken apart here.
static NodePtr LastInstalled(const WorkshopSession& session, int phase) {
	const bool hasEngine = EngineRack::HasEngine(*session.save, session.vehicle.get());
	NodePtr last;
	// The walk keeps overwriting its result, so this is the last installed node in the blueprint's
	// order, not by the time it was fitted.
	for (const NodePtr& node : session.blueprint->Phase(phase))
		if (session.state->assembly->IsInstalled(node->id) && (hasEngine || EngineRack::IsFrameNode(node->id)))
			last = node;
	return last;
}

/// What went on last comes off first, and the engine comes out of the frame before it is taken apart.
NodePtr EngineBenchDirect::RemovalCandidate() const {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return nullptr;
	// A running replacement brings its own order of removal, whatever the area.
	if (session->ReplacementActive()) return session->NextReplacementRemoval();
	if (area != BenchAreas::Scooter && !EngineRack::HasEngine(*session->save, session->vehicle.get())) return nullptr;
	// Phase 4 comes off first in every area. Then the area decides: phase 3 away from the scooter,
	// and on it phase 2 before phase 1.
	if (NodePtr node = LastInstalled(*session, 4)) return node;
	if (area != BenchAreas::Scooter) return LastInstalled(*session, 3);
	const NodePtr node = LastInstalled(*session, 2);
	return node ? node : LastInstalled(*session, 1);
}

/// Where the engine would be opened, now that it is out and the body would be next. Null = the player has chosen
/// already.
NodePtr EngineBenchDirect::InsideInstead(const PartNode& target) const {
	const WorkshopSession& session = *WorkshopSession::Current();
	// The choice is open while the steering phase is still complete. As soon as one of its parts
	// is off, the phase is no longer complete and the question does not come back.
	const bool choice = target.phase == AssemblyPhase::Steering &&
						AssemblyRules::PhaseComplete(*session.blueprint, *session.state->assembly, target.phase);
	return choice ? LastInstalled(session, AssemblyPhase::Engine) : nullptr;
}

// --------------------------------------------------------------------------------------------------------- areas

const BenchAreas& EngineBenchDirect::Areas() const {
	// Brought up to date on each access, so callers need not prepare anything. Without a session
	// they get the areas as they were last.
	if (const SessionPtr session = WorkshopSession::Current()) areas.EnsureAreas(*session, places.View());
	return areas;
}

int EngineBenchDirect::AreaOf(std::string_view nodeId) const { return Areas().Of(nodeId); }

int EngineBenchDirect::AreaForNode(std::string_view nodeId) {
	// Area 0 counts as not known, as does a missing bench; the name then decides. A node called
	// vaschetta goes to the ignition area, and one that no rule matches to the whole engine.
	if (const int known = instance ? instance->AreaOf(nodeId) : 0; known > 0) return known;
	const auto begins = [&](std::string_view text) { return nodeId.starts_with(text); };
	const auto is = [&](std::string_view text) { return nodeId == text; };
	if (begins("vite_vaschetta") || begins("getto") || is("vaschetta") || is("carburatore") || is("candela"))
		return BenchAreas::Ignition;
	if (begins("paraolio_frizione") || begins("disco_") || begins("ingranaggio_")) return BenchAreas::Gearbox;
	if (is("guarnizione_base") || is("cilindro") || is("pistone") || is("testata")) return BenchAreas::Crankcase;
	return BenchAreas::WholeEngine;
}

void EngineBenchDirect::SetArea(int newArea) {
	// Numbers outside the range end at the nearest area: -1 becomes 0. It has to be set before
	// MakeRoom and ShowArea, which read it.
	area = std::clamp(newArea, 0, BenchAreas::Count - 1);
	MakeRoom();
	CancelHand(false);
	targetedFor.clear();
	// Forgetting the last target makes the new area start afresh instead of taking an unchanged
	// target for one already dealt with.
	lastTargetKey.clear();
	camera.Stop();
	ShowArea();
	// The bars are shown for the whole engine and slide away for a single area.
	Menus(area == BenchAreas::WholeEngine);
	if (const SessionPtr session = WorkshopSession::Current()) session->Sfx(SoundCues::Clink);
}

/// As the engine will stand once it is upright.
void EngineBenchDirect::ShowArea() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	Node* rotor = Rotor();
	const Quat turned = rotor ? rotor->LocalRotation() : Upright;
	// The rotor is set upright just while the camera measures and then put back, so no jump is
	// seen and TurnUpright can go on turning it smoothly.
	if (rotor) rotor->SetLocalRotation(Upright);
	camera.Frame(area, Areas(), *session->blueprint);
	if (rotor) rotor->SetLocalRotation(turned);
}

/// The dyno's console stands before the scooter. The frame tab sees to that itself.
void EngineBenchDirect::MakeRoom() const {
	const Handle<WorkshopSceneBootstrap>& room = WorkshopSceneBootstrap::Instance;
	// The dyno is hidden only while the bench is active in the scooter area.
	if (room && !ui->TelaioActive()) room->SetDynoVisible(!active || area != BenchAreas::Scooter);
}

Node* EngineBenchDirect::Rotor() const { return places.View() ? places.View()->node().Parent() : nullptr; }

/// The stand turns the engine while other pages are open; for work it comes back.
void EngineBenchDirect::TurnUpright() {
	constexpr float Speed = 240; // degrees/s
	Node* rotor = Rotor();
	const float left = rotor ? Angle(Upright, rotor->LocalRotation()) : 0;
	if (left <= 0) return;
	const float next = std::max(0.f, left - Speed * Clock::FrameTime());
	// The fraction counts from upright. With 60 degrees left and a frame of 1/60 s, 4 degrees are
	// turned and the fraction is 56/60. The last step gives 0 and lands exactly on upright.
	rotor->SetLocalRotation(Slerp(Upright, rotor->LocalRotation(), next / left));
}

/// The bars at the top and bottom give way while the player looks at a part.
void EngineBenchDirect::Menus(bool show) {
	if (ui) ui->ShowMenus(show);
	screen.areaSlide->Set(show);
}

/// Those of the last parts that went on wrongly.
static std::vector<std::string> JustSpoiled(const AssemblyProgress& assembly) {
	constexpr int JustNow = 5; // parts: as many go on while the notice of the first one stands
	std::vector<std::string> ids;
	// Newest first, so the front of the result is the part that went on last.
	for (const InstalledPtr& record : assembly.installed | std::views::reverse | std::views::take(JustNow))
		if (!record->orientationOk || !IsRight(record->torque)) ids.push_back(record->nodeId);
	return ids;
}

/// By the player's hand. What has just gone on wrongly comes off first; then he mounts again.
void EngineBenchDirect::SwitchMode() {
	const SessionPtr session = WorkshopSession::Current();
	std::vector<std::string> wrong;
	// Looked for just when leaving the mounting mode after something has been mounted; a plain
	// switch leaves older mistakes alone.
	if (!removeMode && hasMounted) wrong = JustSpoiled(*session->state->assembly);
	// Returns before hasMounted is cleared, so the same press works once the session is at rest.
	if (!wrong.empty() && !SessionAtRest()) return;
	hasMounted = false;
	if (!wrong.empty()) {
		CancelHand(false);
		const NodePtr last = session->blueprint->Find(wrong.front());
		const std::string label = wrong.size() == 1 && last ? Lower(last->displayName) : "pezzi da rifare";
		// With nothing to unscrew, the bench stays in mounting mode; otherwise the switch below
		// turns to removing.
		if (session->StartReplacement(label, wrong, "") == 0) return; // nothing to unscrew: it is off
	}
	SetRemoveMode(!removeMode);
}

void EngineBenchDirect::SetRemoveMode(bool on) {
	// A repeated call must not drop the part in the hand or send the message again.
	if (removeMode == on) return;
	removeMode = on;
	CancelHand(false);
	targetedFor.clear();
	if (const SessionPtr session = WorkshopSession::Current())
		session->Message(on ? "SMONTA: tocca i pezzi indicati (verde a mano, arancione: tieni premuto per svitare)"
							: "MONTA: prendi il pezzo verde e portalo sulla sede blu");
}

void EngineBenchDirect::TurnToMounting() {
	const SessionPtr session = WorkshopSession::Current();
	// During a replacement, parts still have to come off, so the mode is left alone.
	if (instance && session && !session->ReplacementActive()) instance->SetRemoveMode(false);
}

void EngineBenchDirect::FocusNode(std::string_view nodeId) {
	const SessionPtr session = WorkshopSession::Current();
	if (ui && ui->DrawerOpen()) ui->ShowTab(WorkshopTab::Bench);
	SetRemoveMode(false);
	SetArea(AreaOf(nodeId));
	const NodePtr node = session ? session->blueprint->Find(nodeId) : nullptr, next = Next();
	// If the wanted node is not the one to mount now, the player is told which part has to go on
	// first.
	if (node && next && next != node)
		session->Message(node->displayName + ": prima va montato " + next->displayName + " (ordine del Maestro)");
}

void EngineBenchDirect::GuideFocus(std::string_view nodeId) {
	const SessionPtr session = WorkshopSession::Current();
	const NodePtr node = session ? session->blueprint->Find(nodeId) : nullptr;
	if (!node) return;
	// SetArea drops what is in the hand, so it is skipped when the area is already open or the
	// node has none of its own.
	if (const int its = AreaOf(nodeId); its > 0 && its != area) SetArea(its);
	camera.FocusPart(*node, BenchCamera::Shot::Seat, *session->blueprint);
}

bool EngineBenchDirect::HasLoose(const PartNode& node) const { return places.HasLoose(node, AreaOf(node.id)); }

bool EngineBenchDirect::WorldOf(const PartNode& node, bool looseSide, Vec3& point) const {
	return places.WorldOf(node, AreaOf(node.id), looseSide, point);
}

bool EngineBenchDirect::NodeWorld(std::string_view nodeId, Vec3& point) const {
	// Gives a defined point, the origin, even when the session, the node or the engine view is
	// missing.
	point = Vec3(0);
	const SessionPtr session = WorkshopSession::Current();
	const EngineBlockView* view = places.View();
	Vec3 loose;
	bool hasLoose;
	float size;
	// Engine places only: GeoNode gives a machining step the place of its host, while scooter
	// parts are not looked up here as WorldOf does.
	return session && session->blueprint->Find(nodeId) && view &&
		   view->NodeInfo(places.GeoNode(nodeId), point, loose, hasLoose, size);
}

} // namespace Torvella::AllodolaSim
