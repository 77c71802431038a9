/*
 * Takes a damaged frame through its repair: mounted on the jig for a fee, straightened for a
 * price, welded by holding a button, then released. The session's chassis state carries the damage
 * and is changed in place, while the jig object kept by the component knows whether the frame is
 * mounted and how far the welds are. OnFrame welds first and then redraws the report, the bar and
 * the buttons from both, and by switching buttons on and off it decides which steps are open.
 */
#include "workshop_drawers/departments/jig_department.h"

#include "engine/core/clock.h"
#include "simulation/engine/build_factory.h"
#include "simulation/riding/chassis.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/input/touch_controls.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;
using Jig = FrameAlignmentJigSystem;

// A frame 5 mm off fills a quarter of the bar; from 20 mm on it is full.
static constexpr float FullBarMm = 20; // off line
static constexpr double DoubleClickS = 0.6;
static constexpr int RemindEvery = 90; // frames, while a weld is asked for that can't be done

// The chassis itself and not a copy, so the jig's work lands in the session's state.
static ChassisState& Frame(const WorkshopSession& session) { return *session.state->chassis; }

// Building

JigDepartment& JigDepartment::Build(Node& pane) {
	JigDepartment& department = pane.Add<JigDepartment>();
	const auto button = [&](const char* name, const std::string& caption, Area at) {
		return &AllodolaUI::Button(pane, name, caption, at);
	};
	department.jigText = &AllodolaUI::Label(pane, "Stato", "", 19, {0.03f, 0.54f, 0.97f, 0.99f}, TextAnchor::UpperLeft);
	Node& track = AllodolaUI::Panel(pane, "FuoriAsse", {0.03f, 0.48f, 0.97f, 0.52f}, {1, 1, 1, 0.08f}).node();
	department.misalignFill = &AllodolaUI::Panel(track, "Livello", {}, AllodolaUI::Red);
	department.misalignFill->SetSprite(AllodolaUI::WhiteSprite());
	department.misalignFill->SetFill(Image::Fill::Horizontal, 0);

	constexpr Area OnAndOff{0.015f, 0.38f, 0.985f, 0.455f}; // only one of the two is shown
	department.jigMount =
		button("MontaDima", "Monta la scocca sulla dima (" + std::to_string(Jig::StrippingCost) + " €)", OnAndOff);
	department.jigRelease = button("TogliDima", "Togli dalla dima", OnAndOff);
	department.pumpBtn = button(
		"Raddrizzatura", "Raddrizzatura Telaio in Dima – " + std::to_string(Jig::StraighteningPrice) + " € (4 ore)",
		{0.015f, 0.285f, 0.985f, 0.36f});
	department.weldBtn = button("SaldaCrepe", "Saldatura TIG crepe (tieni premuto)", {0.015f, 0.19f, 0.985f, 0.265f});
	department.weldBarBtn =
		button("SaldaBarra", "Salda la barra di rinforzo (tieni premuto)", {0.015f, 0.095f, 0.985f, 0.17f});
	// Held reads this component without a null check, so a button that it polls must get one here.
	for (const Button* weld : {department.weldBtn, department.weldBarBtn}) weld->node().Add<HoldButton>();

	department.jigMount->clicked.Add([&department] { department.MountOnJig(); });
	department.jigRelease->clicked.Add([&department] { department.ReleaseJig(); });
	department.pumpBtn->clicked.Add([&department] { department.Straighten(); });
	return department;
}

// What the buttons do

void JigDepartment::MountOnJig() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || jig.onJig) return;
	// Asks for the price of the whole job before the stripping fee is taken, so that a bent frame
	// does not end up on the jig with no money left to straighten it.
	if (Jig::NeedsStraightening(&Frame(*session)) && session->save->money < Jig::BentFramePrice)
		return session->Message("Per raddrizzare il telaio servono " + std::to_string(Jig::BentFramePrice) +
								" € (dima e raddrizzatura)");
	if (!session->save->TrySpend(Jig::StrippingCost, "acquisto officina"))
		return session->Message("Servono " + std::to_string(Jig::StrippingCost) +
								" € per spogliare la scocca e montarla sulla dima");
	jig.onJig = true;
	session->Message("Scocca spogliata e bloccata sui perni della dima: i laser misurano il fuori-asse");
	session->Sfx(SoundCues::Clunk);
}

void JigDepartment::Straighten() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	std::string message;
	// The message is shown for a success and a refusal alike; sound, save and refresh follow a
	// success alone.
	const bool done = jig.PaidStraighten(&Frame(*session), session->save.get(), message);
	session->Message(message);
	if (!done) return;
	session->Sfx(SoundCues::Ratchet);
	session->Save();
	session->Changed();
}

void JigDepartment::ReleaseJig() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || !jig.onJig) return;
	std::string refusal;
	// The jig decides whether the frame may come off and, if not, supplies the reason to show.
	if (!jig.Release(Frame(*session), refusal)) return session->Message(refusal);
	session->Message(Frame(*session).needsPaint
						 ? "Telaio in asse e saldato: ora carteggiatura, fondo antiruggine e verniciatura"
						 : "Telaio in asse: rimontato sulla Allodolina");
	session->Save();
	session->Changed();
}

/// By mouse or finger, or selected while the pad's action is held.
static bool Held(const Button& button) {
	// A greyed-out button counts as let go, even with the finger still on it. So a weld ends once
	// OnFrame finds it done and switches its button off.
	if (!button.Interactable()) return false;
	if (button.node().Get<HoldButton>()->held) return true;
	return UiEvents::Selected() == &button.node() && CrossPlatformInputAndUIAdapter::I().Bench().actionHeld;
}

// OnFrame has already checked the session and that the frame is on the jig, so neither is checked
// again here. The jig gets the time of the frame, and a true return is taken as the seam being
// finished: then come the message and the save.
void JigDepartment::WeldWhileHeld() {
	const SessionPtr session = WorkshopSession::Current();
	const float dt = Clock::FrameTime();
	if (Held(*weldBtn) && jig.Weld(&Frame(*session), dt)) {
		session->Message("Crepe del tunnel saldate a TIG");
		session->Save();
	}
	if (!Held(*weldBarBtn)) return;
	if (!AllodolaBuildFactory::Installed(*session->save, session->vehicle.get(), PartFunctions::FrameBar)) {
		// Held stays true frame after frame, and so would the message; at 60 frames a second this
		// lets it through once in 1.5 s.
		if (Clock::FrameCount() % RemindEvery == 0)
			session->Message("Compra la Barra di Rinforzo Centrale nel Negozio (Telaio) per saldarla");
		return;
	}
	if (jig.WeldBar(&Frame(*session), dt)) {
		session->Message("Barra di rinforzo saldata tra cannotto e sottosella");
		session->Save();
	}
}

// Every frame

std::string JigDepartment::Report() const {
	// Relies on OnFrame having found a session.
	const WorkshopSession& session = *WorkshopSession::Current();
	const ChassisState& frame = Frame(session);
	std::string text = jig.onJig               ? "<color=#7CFF8A>SCOCCA SULLA DIMA</color>"
					   : Jig::NeedsJig(&frame) ? "<color=#FF5A4A>Il telaio va riparato sulla dima</color>"
											   : "Telaio in asse";
	text += "\nFuori-asse cannotto ↔ attacco motore: " + Num(frame.misalignMm, "0.00") + " mm (tolleranza ±" +
			Num(Jig::Tolerance, "0.00") + ")\nFatica della scocca: " + Num(frame.stress * 100, "0") + "%" +
			(frame.bent ? "  ·  PIEGATA" : "");
	text += std::string("\nCrepe sul tunnel: ") + (!frame.cracked ? "nessuna"
												   : frame.welded ? "saldate"
																  : "da saldare");
	const bool bolted = ChassisCatalog::Current(*session.save, session.vehicle.get(), session.state.get()).bar;
	text += std::string("\nBarra di rinforzo: ") + (frame.barWelded ? "saldata" : bolted ? "imbullonata" : "assente");

	const auto progress = [&](const char* weld, float share, bool done) {
		// Shown from the first bit of weld until the seam is done; a share of 0.42 reads 42%.
		if (jig.onJig && share > 0 && !done)
			text += std::string("\nSaldatura ") + weld + ": " + std::to_string(RoundToInt(share * 100)) + "%";
	};
	progress("crepe", jig.weldProgress, frame.welded);
	progress("barra", jig.barWeldProgress, frame.barWelded);
	return text;
}

void JigDepartment::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	// Comes before the report, so that the text and buttons below already show this frame's
	// progress.
	if (jig.onJig) WeldWhileHeld();

	const ChassisState& frame = Frame(*session);
	jigText->SetText(Report());
	const float offLine = std::abs(frame.misalignMm);
	misalignFill->SetFillAmount(std::min(offLine / FullBarMm, 1.f));
	misalignFill->SetColour(offLine <= Jig::Tolerance ? AllodolaUI::Green : AllodolaUI::Red);
	jigMount->node().SetActive(!jig.onJig);
	jigRelease->node().SetActive(jig.onJig);
	// They share a place: a double click on one must not undo it with the other, for money.
	if (std::exchange(wasOnJig, jig.onJig) != jig.onJig) changedAt = Clock::UnscaledTime();
	// A frame that needs the jig skips the wait. Otherwise a change at 10.0 s blocks both buttons
	// until 10.6 s. The starting value of -1 puts the end of the wait at -0.4 s, so nothing is
	// blocked at first.
	const bool ready = Jig::NeedsJig(&frame) || Clock::UnscaledTime() >= changedAt + DoubleClickS;
	for (Button* button : {jigMount, jigRelease}) button->SetInteractable(ready);
	pumpBtn->SetInteractable(jig.onJig && Jig::NeedsStraightening(&frame));
	weldBtn->SetInteractable(jig.onJig && frame.cracked && !frame.welded);
	// Stays open even when no reinforcement bar is installed, so that holding it can bring up the
	// reminder to buy one.
	weldBarBtn->SetInteractable(jig.onJig && !frame.barWelded);
}

} // namespace Torvella::AllodolaSim
