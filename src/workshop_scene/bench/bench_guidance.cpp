/*
 * Turns the state of the bench and of the workshop session into what stands on the screen. Refresh
 * picks one part as the target and hands it to the buttons, the anchors, the text and the markers,
 * so that they all speak of the same part. The order of its calls matters: markers are hidden
 * first, the guidance shows the ones that apply, and later steps read what it left behind. Between
 * frames, lastTargetKey remembers the target, so that the camera and the open phase move when it
 * changes and not all the time.
 */
#include "advisor/orientation_quiz.h"
#include "advisor/repair_routes.h"
#include "data/catalogue/catalogue_records.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "simulation/dismantling.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/wrench.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_screen.h"

/// What the player sees of the bench, every frame: markers over the parts, the master's line, and the buttons.
namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;

namespace {

constexpr Colour OnColour{0.15f, 0.45f, 0.22f}, RemoveColour{0.55f, 0.2f, 0.1f}, BlinkColour{0.2f, 0.42f, 0.7f};
constexpr float PanelLimit = 0.71f; // of the screen's width, while a panel is open on the right

void Tint(const BenchScreen::ButtonHandle& button, Colour colour) { button->node().Get<Image>()->SetColour(colour); }

// A hidden button keeps its old text. Callers may therefore build title and details even when
// there is nothing to sell, such as a price of 0 €, because these strings are dropped unless shown
// is true.
void Offer(const BenchScreen::ButtonHandle& button, bool shown, const std::string& title = "",
		   const std::string& details = "") {
	button->node().SetActive(shown);
	if (shown) AllodolaUI::SetText(button.Get(), "<b>" + title + "</b>\n<size=23>" + details + "</size>");
}

std::string Window(const PartNode& node) {
	return Num(node.torqueSpecNmMin, "0") + "–" + Num(node.torqueSpecNmMax, "0") + " Nm";
}

} // namespace

void EngineBenchDirect::Refresh() {
	const bool guide = MasterMechanicAdvisor::Enabled();
	// This may switch between mounting and removal, so it has to come before the target is picked
	// and the buttons are labelled. Otherwise they would show the old mode for a frame.
	FollowReplacement();
	RefreshServices();
	// RightLimit gives back the 1 unless a panel is open, when it gives 0.71. The comparison is
	// thus the question whether a panel takes up the right side.
	screen.Arrange(RightLimit(1) < 1);
	const NodePtr target = WorkTarget();
	// Must run before UpdateAnchors, which stores the new lastTargetKey. The other way round, a
	// new target would already look like the old one here and the phase would not follow it.
	RefreshButtons(target.get());

	// Whatever applied in the last frame may be over, so each of these starts hidden. The torque
	// marker stays while the wrench is working, because RefreshTorqueRing keeps placing it then.
	for (Marker* marker : {&screen.mTake, &screen.mMount, &screen.mRemove}) marker->Hide();
	if (!Tightening()) screen.mTorque.Hide();
	const int its = target ? AreaOf(target->id) : 0;
	// In the view of the whole engine every target counts as visible except one on the scooter's
	// side. In a single area the target must belong to just that area.
	const bool visible = target && (area == BenchAreas::WholeEngine ? its != BenchAreas::Scooter : its == area);
	UpdateAnchors(target.get(), visible, guide);
	if (target && !visible) screen.areaSlide->Set(true); // the guide speaks of its buttons
	if (!target)
		GuideNothingLeft();
	else if (removeMode)
		GuideRemoval(*target, visible);
	else
		GuideMounting(*target, visible, guide);

	// Comes after the guidance, because the question box opens only beside a mount marker that is
	// already shown. Without a visible target it gets null and closes the box.
	RefreshChoice(visible ? target.get() : nullptr);
	RefreshTargeted();
	RefreshTorqueRing(guide);
	RefreshPulse(target.get());
}

/// A replacement begins with taking apart and ends with mounting.
void EngineBenchDirect::FollowReplacement() {
	// Removal mode is set again on each refresh while the replacement runs, so a switch to
	// mounting would not last. Mounting is set only once, in the frame in which the replacement
	// ends; after that the player's own choice of mode stands.
	const bool now = WorkshopSession::Current()->ReplacementActive();
	if (now)
		SetRemoveMode(true);
	else if (wasReplacement)
		SetRemoveMode(false);
	wasReplacement = now;
}

// ------------------------------------------------------------------------------------------------------- buttons

/// What can be had for money: only offered when there is need.
void EngineBenchDirect::RefreshServices() {
	const SessionPtr session = WorkshopSession::Current();
	std::vector<std::string> quotes;
	int total = 0;
	const bool machining = !session->PendingRettifica(quotes, total).empty();
	Offer(screen.rettificaBtn, machining, "MANDA IN RETTIFICA ESTERNA – " + std::to_string(total) + " €",
		  Join(quotes, " | "));

	std::string reason;
	// The offer names the oversize that the cylinder would have afterwards: the present one plus
	// one step.
	const float next = session->vehicle->cylinderOversizeMm + DamageEconomy::OversizeStepMm;
	Offer(screen.regrindBtn, DamageEconomy::CanRegrind(*session, reason),
		  "RETTIFICA CILINDRO + PISTONE MAGGIORATO – " + std::to_string(DamageEconomy::RegrindPrice) + " €",
		  "canna +" + Num(next, "0.0") + " mm, lappatura, pistone con fasce e spinotto");

	std::string list;
	const std::vector<DamageEconomy::Wanted> spares = DamageEconomy::ShoppingList(*session, total);
	// Two of A and one of B read "2× A + B". A part that the catalogue doesn't know appears under
	// its id, so the list never drops an item that is paid for.
	for (const auto& [partId, count] : spares) {
		const PartPtr part = DatabaseManager::GetPart(partId);
		if (!list.empty()) list += " + ";
		if (count >= 2) list += std::to_string(count) + "× ";
		list += part ? part->name : partId;
	}
	// A negative total marks a price that isn't settled, and is told in words instead of as a sum.
	const std::string price = total < 0 ? "prezzo da confermare" : std::to_string(total) + " €";
	Offer(screen.sparesBtn, !spares.empty(), "PEZZI SPANATI: COMPRA I RICAMBI – " + price, list);
}

void EngineBenchDirect::RefreshButtons(const PartNode* target) {
	const bool guide = MasterMechanicAdvisor::Enabled();
	AllodolaUI::SetText(screen.guideBtn.Get(), guide ? "Guida: ON" : "Guida: OFF");
	Tint(screen.guideBtn, guide ? OnColour : AllodolaUI::BtnCol);
	AssemblyGuide* hud = ui->canvas.hud.Get();
	AllodolaUI::SetText(screen.detailBtn.Get(), hud && hud->DetailOpen() ? "Chiudi dettaglio" : "Mostra dettaglio");

	const std::string mode = removeMode ? "SMONTA" : "MONTA";
	AllodolaUI::SetText(screen.modeBtn.Get(), mode);
	Tint(screen.modeBtn, removeMode ? RemoveColour : OnColour);
	AllodolaUI::SetText(screen.areaHandle.Get(), "▲  AREE · " + mode);

	const int next = target ? AreaOf(target->id) : 0;
	// Lit during the first half of each unit of blinkT: 3.2 is lit, 3.7 is not.
	const bool lit = blinkT - std::floor(blinkT) < 0.5f;
	// The open area wins over the blinking one. A target in the area that the player is already
	// looking at makes nothing blink.
	for (int i = 1; i < BenchAreas::Count; ++i)
		Tint(screen.areaBtns[size_t(i)], i == area          ? AllodolaUI::Accent
										 : i == next && lit ? BlinkColour
															: AllodolaUI::BtnCol);
	const bool isNew =
		target && lastTargetKey != "M:" + target->id; // until the next one the player may read on elsewhere
	if (!removeMode && isNew && hud && hud->activePhase != target->phase) hud->SetPhase(target->phase);
}

// ------------------------------------------------------------------------------------------------------- markers

float EngineBenchDirect::RightLimit(float otherwise) const {
	// The caller chooses what holds without a panel: 1 for the full width, 0.99 to keep a little
	// off the edge. An open drawer or detail view gives 0.71 in either case.
	const AssemblyGuide* hud = ui->canvas.hud.Get();
	return ui->DrawerOpen() || (hud && hud->DetailOpen()) ? PanelLimit : otherwise;
}

/// Over the point, but always in the free middle of the screen.
bool EngineBenchDirect::Place(Marker& marker, Vec3 point, const PartNode& node, BenchAction kind) {
	// Without a camera nothing can be projected. The false result also keeps callers from writing
	// texts on a marker that isn't there.
	const Camera* eye = Camera::Main();
	if (!eye) {
		marker.Hide();
		return false;
	}
	const Vec2 size = Graphics::ScreenSize();
	const Vec3 projected = eye->WorldToScreen(point);
	// A point behind the eye is projected to the opposite side. On a screen of 1920 by 1080, (300,
	// 200) becomes (1620, 880), so the clamp below pushes the marker towards the edge where the
	// part really is.
	const Vec2 at = projected.z > 0.02f ? Vec2(projected) : size - Vec2(projected); // behind the eye: mirrored
	// Two kinds of units meet here. The margin is in pixels, 70 at a height of 1080 and 140 at
	// 2160, while the scale turns lengths in canvas units into pixels.
	const float margin = 70 * size.y / 1080, scale = marker.rt->GetCanvas()->Scale();
	const float notice = CloudUI::ToastTop(); // it would cover ring and gauge
	// Heights count upwards from the lower edge. The gauge reaches further down than a ring, so
	// while the wrench works the floor is the higher of area buttons and notice plus that reach;
	// otherwise it is at least 0.15 of the height plus the margin.
	const float lowest = Tightening() ? std::max(screen.AreasTop(), notice) * size.y + BenchScreen::GaugeReach * scale
									  : std::max(0.15f, notice + 0.01f) * size.y + margin;
	const float ceiling = screen.GuideBottom() * size.y, highest = ceiling - 0.015f * size.y - margin;
	// Not only for show: PressAt later reads node and kind from the marker to decide what a press
	// on it does.
	marker.node = node.id;
	marker.kind = kind;
	marker.Show({std::clamp(at.x, margin, RightLimit(1) * size.x - margin), std::clamp(at.y, lowest, highest)});

	// Held back from its part, a ring would seem to mean whatever lies below it.
	const bool elsewhere = !Tightening() && glm::distance(at, marker.screen) > margin / 2;
	// Compares the wished place with the one after clamping. At a height of 1080, a marker moved
	// by more than 35 pixels gets a pointer towards its part; a smaller shift is left without one.
	marker.PointTo(elsewhere ? std::optional(at - marker.screen) : std::nullopt);

	// Its texts leave the part free, or the gauge. A marker that only points the way covers nothing.
	constexpr float RadiusShare = 0.3f; // of a part's diagonal: how far most parts reach up and down
	constexpr float Caption = 38;       // canvas units; from the part to the upper edge of the text above it
	const EngineBlockView::Inst* part = places.OnStand(node.id) ? places.View()->Visible(node.id) : nullptr;
	// Remains 0 for a marker held back from its point and for a part not visible on the stand.
	// Otherwise a second point is projected, higher by 0.3 of the part's size (0.06 m for 0.2 m),
	// and the difference in height is the radius. It is capped so that the caption still fits
	// under the guide's text.
	float radius = 0;
	if (Tightening())
		radius = BenchScreen::GaugeSize / 2 * scale;
	else if (part && marker.screen == Vec2(projected))
		radius = std::min(eye->WorldToScreen(point + eye->node().UpAxis() * RadiusShare * part->size).y - projected.y,
						  ceiling - projected.y - Caption * scale);
	marker.KeepTextsOff(radius);
	return true;
}

void EngineBenchDirect::PlaceAtSeat(Marker& marker, const PartNode& node, BenchAction kind, std::string_view caption,
									std::string_view partName) {
	// The seat has no value until WorldOf succeeds, so the order of the conditions matters. The
	// caption is written only once the marker has really been placed.
	if (Vec3 seat; WorldOf(node, false, seat) && Place(marker, seat, node, kind))
		marker.SetMarkerText(caption, partName);
}

/// What can be grabbed, the hologram, and the way of camera and pad to the next part.
void EngineBenchDirect::UpdateAnchors(const PartNode* target, bool visible, bool guide) {
	EngineBlockView* view = places.View();
	if (!view) return;
	const bool onEngine = target && visible && AreaOf(target->id) != BenchAreas::Scooter;
	const bool grab = onEngine && places.OnStand(target->id);
	// In removal only the seat can be grabbed. In mounting it depends on where the part is: set by
	// hand, both sides count; in the hand, the seat with its hologram; still lying loose, only the
	// loose piece, with the hologram as a hint if the guide is on.
	bool seatSide = grab, looseSide = false, ghost = false;
	if (grab && !removeMode) {
		if (placed == target->id) {
			looseSide = true;
		} else if (held == target->id) {
			ghost = true;
		} else if (HasLoose(*target)) {
			seatSide = false;
			looseSide = true;
			ghost = guide;
		}
	}
	// The sphere around a large part would cover half the engine: that one is grabbed by its shape alone.
	constexpr float NeedsHelp = 0.08f; // m
	const EngineBlockView::Inst* part = grab ? view->Visible(target->id) : nullptr;
	const bool isSmall = part && part->size < NeedsHelp;
	view->SetActiveAnchor(isSmall ? target->id : "", seatSide, looseSide, Camera::Main());
	if (ghost)
		view->ShowGhost(target->id);
	else
		view->HideGhost();

	// The prefix makes the same part a new target when the mode changes: "R:x" and "M:x" differ,
	// so the view is set afresh.
	const std::string key = target ? (removeMode ? "R:" : "M:") + target->id : "";
	if (key == lastTargetKey) return;
	// Leaving before lastTargetKey is stored is what makes the next frame try again.
	if (!removeMode && part && part->installed) return; // has just come off: the view follows in the next frame
	const bool first = lastTargetKey.empty();           // the area is still being looked at
	lastTargetKey = key;
	RequestCursorSnap();
	targetedFor.clear(); // the engine isn't as it was when that was offered
	// The key, the cursor and the old offer have to be dealt with at every change of target, so
	// this comes after them. Only the camera move is left out: at the first target, for one not
	// visible or on the scooter, or where no geometry is known.
	if (first || !onEngine || places.GeoNode(target->id).empty()) return;
	// A part still lying loose is shown where it has to be picked up. Once set by hand, or if
	// there is no loose piece, the camera goes to the seat.
	const bool onTrolley = looseSide && placed != target->id;
	camera.FocusPart(*target, onTrolley ? BenchCamera::Shot::Trolley : BenchCamera::Shot::Seat,
					 *WorkshopSession::Current()->blueprint);
}

// ------------------------------------------------------------------------------------------------------ guidance

/// What a broken engine needs before anything goes on again: put together as it is, it would still be broken. Empty
/// when it is sound.
static std::string RepairFirst(const WorkshopSession& session) {
	const OwnedVehicle& scooter = *session.vehicle;
	if (scooter.Failure() == EngineFailure::None) return "";
	// The full stop is added only if the cause doesn't bring its own, so that the sentence never
	// ends in two.
	return "Motore da riparare: " + scooter.failureCause + (scooter.failureCause.ends_with('.') ? "" : ".") +
		   " Premi «Mostra dettaglio», poi «" + RepairGuide::RepairCaption(scooter.Failure()) + "».";
}

// An empty answer means that the part may go on. A failure of the engine comes before the
// session's own objections. The guidance text, the touch on the part and Mount all ask here, so
// they refuse for the same reason.
std::string EngineBenchDirect::WhyNotNow(const PartNode& node) {
	const SessionPtr session = WorkshopSession::Current();
	std::string reason = RepairFirst(*session);
	if (reason.empty()) session->CanInstall(node, reason);
	return reason;
}

void EngineBenchDirect::GuideNothingLeft() {
	const SessionPtr session = WorkshopSession::Current();
	const OwnedVehicle& scooter = *session->vehicle;
	// Fetched early because it is used twice: it replaces the plain text when the engine is
	// missing, and it is one link of the chain below.
	const std::string prototype = PrototypeRules::StartBlock(*session->save, &scooter);
	if (!EngineRack::HasEngine(*session->save, &scooter)) // the assembly still tells of the one that left
		return screen.Explain("Manca il motore", prototype.empty() ? EngineRack::NoEngine : prototype + ".");
	if (removeMode) return screen.Explain("Niente da smontare", "Tutti i pezzi di questa zona sono già smontati.");
	std::string line = "Allodolina completa: prova il motore al Banco prova o vai in GARA.";
	// The first reason that applies wins and the rest stay unsaid until it is settled: open work
	// on the Ponte, then a repair, a danger to the piston, the prototype's block, a part waiting
	// for adaptation and last the homologation. Only if none applies does the line invite to test
	// or race.
	if (const std::string why = WhyNotReady(scooter.disassembly); !why.empty())
		line = why + " sul Ponte.";
	else if (const std::string repair = RepairFirst(*session); !repair.empty())
		line = repair;
	else if (const std::string danger = session->diag->WhatHolesThePiston(); !danger.empty())
		line = danger + ".";
	else if (!prototype.empty())
		line = prototype + ".";
	else if (const PartPtr part = AdaptationPlan::WaitsForAdapting(*session))
		line = "Allodolina completa, ma in INVENTARIO aspetta ancora " + part->name + ": premi ADATTA E MONTA.";
	else if (const std::string refusal = Homologation::BlockReason(*session->save, &scooter); !refusal.empty())
		line = "Allodolina completa. " + refusal + ".";
	screen.Explain("Montaggio completo", line);
}

/// "Marmitta" of "Marmitta (sui prigionieri M8)".
static std::string WithoutDetails(const std::string& name) { return name.substr(0, name.find(" (")); }

void EngineBenchDirect::GuideRemoval(const PartNode& target, bool visible) {
	const SessionPtr session = WorkshopSession::Current();
	const std::string& name = target.displayName;
	std::string title = "Smontaggio · " + name;
	if (session->ReplacementActive()) {
		// Counts the step in progress, not those done: with 5 in total, 5 left reads 1/5 and 2
		// left reads 4/5.
		const int total = session->ReplacementTotal(), step = total - session->ReplacementLeft() + 1;
		title = "Sostituzione " + WithoutDetails(session->ReplacementLabel()) + " · " + std::to_string(step) + "/" +
				std::to_string(total) + " · " + WithoutDetails(name); // two long names in one line
	}
	if (!visible) {
		const std::string where(AreaTitle[size_t(AreaOf(target.id))]);
		return screen.Explain(title, "Il prossimo pezzo da togliere è in <b>" + where + "</b>: tocca il pulsante " +
										 where + ".");
	}
	// Without a torque a single touch takes the part off. With one, it must be loosened by holding
	// the wrench on it, which is the branch at the end.
	if (!target.HasTorque()) {
		std::string line =
			"Tocca il cerchio <color=#40FF59>VERDE</color> per togliere " + name + " (torna sul carrello)";
		// The player gets two ways on: open the engine through the named area, or go on stripping
		// the scooter. The marker below still stands on the target itself, and the slide is opened
		// so that the named button can be seen.
		if (const NodePtr inside = InsideInstead(target)) {
			const std::string where(AreaTitle[size_t(AreaOf(inside->id))]);
			line = "Il motore è sul banco: per aprirlo tocca <b>" + where +
				   "</b>. Per spogliare anche la scocca tocca il cerchio <color=#40FF59>VERDE</color>: " + name;
			screen.areaSlide->Set(true);
		}
		screen.Explain(title, line);
		return PlaceAtSeat(screen.mRemove, target, BenchAction::Remove, "TOGLI", name);
	}
	screen.Explain(title, "Tieni premuto sul cerchio <color=#FF991A>ARANCIONE</color> per svitare " + name);
	// During loosening RefreshTorqueRing places this marker. Doing it here as well would write the
	// caption where the figures stand.
	if (!Tightening()) PlaceAtSeat(screen.mTorque, target, BenchAction::Torque, "SVITA", name);
}

void EngineBenchDirect::GuideMounting(const PartNode& target, bool visible, bool guide) {
	const std::string title = "Passo " + target.step + " · " + target.displayName;
	if (!visible) {
		const size_t its = size_t(AreaOf(target.id));
		const std::string subtitle = AreaSub[its].empty() ? "" : " (" + std::string(AreaSub[its]) + ")";
		return screen.Explain(title, "Il prossimo pezzo è in <b>" + std::string(AreaTitle[its]) + "</b>" + subtitle +
										 ": tocca il pulsante che lampeggia.");
	}
	// Called with the guide off too, since it also sets the markers without which nothing could be
	// pressed.
	std::string line = MountingLine(target, guide);
	if (!guide) line += "   <color=#9AA0A6>(guida spenta: coppie e versi li sai tu)</color>";
	screen.Explain(title, line);
}

/// Also sets the markers for what the line asks.
std::string EngineBenchDirect::MountingLine(const PartNode& target, bool guide) {
	const std::string& name = target.displayName;
	// Returns before any marker is placed. A blocked step therefore shows only its reason, and the
	// question box stays closed because it needs the mount marker.
	if (const std::string reason = WhyNotNow(target); !reason.empty())
		return "<color=#FFB0A4>" + reason + "</color>"; // a full red can't be read on the dark

	const bool loose = HasLoose(target);
	// The wrench is next for a part already set by hand, and for a step that has a torque but no
	// loose piece to fetch. This must be tested before taking and mounting, or a placed part would
	// be asked for again.
	if (placed == target.id || (!loose && target.HasTorque())) {
		if (!Tightening()) PlaceAtSeat(screen.mTorque, target, BenchAction::Torque, "SERRA", name);
		return "Tieni premuto sul cerchio <color=#FF991A>ARANCIONE</color>: chiave dinamometrica" +
			   (guide ? " a " + Window(target) : " (la coppia la devi sapere tu)");
	}
	if (loose && held != target.id) {
		if (Vec3 point; WorldOf(target, true, point) && Place(screen.mTake, point, target, BenchAction::Take))
			screen.mTake.SetMarkerText("PRENDI", name);
		// With the guide on, the destination shows beforehand, dimmed by RefreshPulse. Pressing it
		// too early does no harm to the order: Mount answers that the part has to be taken first.
		if (guide) PlaceAtSeat(screen.mMount, target, BenchAction::Mount, "MONTA QUI", "");
		return "Prendi <b>" + name + "</b> dal carrello: tocca il cerchio <color=#40FF59>VERDE</color>";
	}
	// Placed before the orientation is asked for, because RefreshChoice opens its box only beside
	// this marker.
	PlaceAtSeat(screen.mMount, target, BenchAction::Mount, "MONTA QUI", loose ? name : "");
	if (target.HasOrientation() && !Answered(target))
		return "Scegli il <b>verso</b> di montaggio, poi tocca la sede <color=#4DA6FF>BLU</color>";
	if (loose) return "Ora tocca la sede <color=#4DA6FF>BLU</color>: " + name + " va al suo posto";
	return "Tocca il punto <color=#4DA6FF>BLU</color> per eseguire: " + name;
}

// ----------------------------------------------------------------------------------------------------- questions

/// Which way round does it go? Asked once the part is at hand, beside its place.
void EngineBenchDirect::RefreshChoice(const PartNode* target) {
	const bool atHand = target && (held == target->id || !HasLoose(*target));
	const bool ask = !removeMode && atHand && target->HasOrientation() && screen.mMount.shown;
	// Has to be read before the box is switched on in the next line. It is true only in the frame
	// in which the box opens, so the gamepad's focus is moved there once and not pulled back each
	// frame.
	const bool appears = ask && !screen.choiceBox->ActiveSelf();
	screen.choiceBox->SetActive(ask);
	if (!ask) return;
	if (appears && !Answered(*target)) SmartGamepadFocusManager::FocusChoice(screen.choiceBox.Get(), false);

	std::string first, second;
	OrientationQuiz::Options(*target, first, second);
	// Asked anew every frame, so the answer has to stay the same for a part, or the two texts
	// would change places under the player's finger.
	if (OrientationQuiz::Swap(*target)) std::swap(first, second);
	screen.choiceTitle->SetText(OrientationQuiz::Question(*target));
	AllodolaUI::SetText(screen.choiceA.Get(), first);
	AllodolaUI::SetText(screen.choiceB.Get(), second);
	// With -1 neither button is highlighted, so an answer given for another part doesn't show up
	// here.
	const int chosen = Answered(*target) ? choice : -1;
	Tint(screen.choiceA, chosen == 0 ? AllodolaUI::Accent : AllodolaUI::BtnCol);
	Tint(screen.choiceB, chosen == 1 ? AllodolaUI::Accent : AllodolaUI::BtnCol);

	const Vec2 size = Graphics::ScreenSize(), mark = screen.mMount.screen;
	UiTransform& box = *screen.choiceBox->Get<UiTransform>();
	const float scale = box.GetCanvas()->Scale(), gap = screen.mMount.reach * scale, width = box.Size().x * scale;
	// The box goes to the right of the marker if it fits, otherwise to the left. At a width of
	// 1920, a marker at 1500 with gap 60 and box 400 would end at 1960, beyond 1900.8, so the left
	// edge of the box goes to 1040.
	const bool fits = mark.x + gap + width <= RightLimit(0.99f) * size.x;
	box.SetPixel({fits ? mark.x + gap : mark.x - gap - width, mark.y});
	const float halfHeight = box.Size().y / 2 * scale;
	// A tall box reaches up and down to the marker's own texts. With a half height of 100 and a
	// gap of 110, which is below 125, they are moved out by 100.
	if (gap < 1.25f * halfHeight) screen.mMount.KeepTextsOff(halfHeight); // above and below the box
}

void EngineBenchDirect::RefreshTargeted() {
	const SessionPtr session = WorkshopSession::Current();
	// The offer disappears by itself once the part is off, the mode changes or a replacement
	// begins, even though targetedFor may still hold its id.
	const bool offered =
		removeMode && session->state->assembly->IsInstalled(targetedFor) && !session->ReplacementActive();
	screen.targetedBtn->node().SetActive(offered);
	const NodePtr node = offered ? session->blueprint->Find(targetedFor) : nullptr;
	const Camera* eye = Camera::Main();
	Vec3 point;
	if (!node || !eye || !places.View() || !WorldOf(*node, false, point)) return;
	const Vec2 size = Graphics::ScreenSize();
	const Vec3 at = eye->WorldToScreen(point);
	// If the guide's text ends at 0.7 of the height, the button stays at or below 0.655. With more
	// room, 0.75 is the limit.
	const float highest = std::min(0.75f, screen.GuideBottom() - 0.045f); // of its middle, as a share of the height
	screen.targetedBtn->node().Get<UiTransform>()->SetPixel(
		{std::clamp(at.x + 40, 10.f, 0.6f * size.x), std::clamp(at.y, 0.2f * size.y, highest * size.y)});
	AllodolaUI::SetText(screen.targetedBtn.Get(), "SMONTAGGIO MIRATO: " + Steps(session->RemovalPlan(*node).size()));
}

// ---------------------------------------------------------------------------------------------------- the wrench

void EngineBenchDirect::RefreshTorqueRing(bool guide) {
	const NodePtr node = Tightening() ? WorkshopSession::Current()->blueprint->Find(torqueNode) : nullptr;
	if (!node) {
		screen.torqueRing->SetFillAmount(0);
		screen.torqueValue.Set("");
		return screen.torqueTarget.Set("");
	}
	// Placed again each frame while the wrench is held, so the gauge stays on its seat if the
	// camera is still moving.
	if (Vec3 seat; WorldOf(*node, false, seat)) Place(screen.mTorque, seat, *node, BenchAction::Torque);
	screen.mTorque.sub.Set(""); // the figures stand there now
	// The ring is full at 1.35 times the upper limit, which leaves room to show too much: for 20
	// Nm it is full at 27. Without a specified torque the starting value counts, but at least 10.
	// The outer minimum of 1 keeps the division below away from zero.
	const float full = std::max(1.f, node->HasTorque() ? 1.35f * node->torqueSpecNmMax : std::max(torqueStart, 10.f));
	screen.torqueRing->SetFillAmount(Clamp01(torqueNm / full));
	// The order decides: loosening and fastening by hand have no window to meet, so they come
	// first. Then a value under the lower limit is yellow, one that InWindow accepts gets CTake,
	// and what remains is CBad.
	screen.torqueRing->SetColour(torqueLoosen                              ? BenchScreen::CTight
								 : !node->HasTorque()                      ? BenchScreen::CMount
								 : torqueNm < node->torqueSpecNmMin        ? AllodolaUI::Yellow
								 : TorqueWrench::InWindow(*node, torqueNm) ? BenchScreen::CTake
																		   : BenchScreen::CBad);
	screen.torqueValue.text->SetColour(screen.torqueRing->GetColour());
	screen.torqueValue.Set(Num(torqueNm, "0.0") + " Nm");
	screen.torqueTarget.Set(torqueLoosen         ? "svitando…"
							: !node->HasTorque() ? "a mano"
							: guide              ? "coppia " + Window(*node)
												 : "coppia: la sai tu");
}

void EngineBenchDirect::RefreshPulse(const PartNode* target) {
	// Swings between 0.88 and 1.12 of the normal size.
	const float pulse = 1 + 0.12f * std::sin(6 * blinkT);
	for (Marker* marker : {&screen.mTake, &screen.mMount, &screen.mRemove}) marker->ring->node().SetLocalScale(pulse);
	screen.mTorque.ring->node().SetLocalScale(pulse);
	screen.mTorque.ring->node().SetActive(!Tightening()); // then the gauge is the ring
	screen.torqueRingBg->SetEnabled(Tightening());
	const bool waits = held.empty() && target && HasLoose(*target); // first the part has to be taken
	screen.mMount.ring->SetColour(BenchScreen::CMount.WithAlpha(waits ? 0.55f : 1));

	screen.reticle.rt->node().SetActive(cursorShown);
	if (!cursorShown) return;
	// The reticle turns green by the same search and reach that PressAt uses, so green means that
	// a press here would meet a marker. A part that could be touched directly doesn't colour it.
	screen.reticle.Show(cursor);
	screen.reticle.ring->SetColour(Nearest(cursor, PressReach) ? Colour{0.35f, 1, 0.45f, 0.85f}
															   : Colour{1, 1, 1, 0.35f});
}

} // namespace Torvella::AllodolaSim
