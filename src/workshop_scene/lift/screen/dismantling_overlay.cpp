/*
 * Draws the controls over the scooter and passes what is pressed on to `hands`, which holds the
 * selection. Each pass makes a new canvas, builds the marks anew from the state of the vehicle and
 * then draws the controls that suit the selection. Marks are drawn before the buttons that lie
 * over them, so the layout pass records the rectangles of buttons and panels in `taken`, and the
 * passes after it leave out the marks covered there. The last canvas and marks are kept between
 * passes, for the questions that the pad's cursor asks about a pixel.
 */
#include "workshop_scene/lift/screen/dismantling_overlay.h"

#include "engine/core/format.h"
#include "engine/core/resources.h"
#include "engine/ui/events.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/guide.h"
#include "ui_input/kits/touch_scroll.h"
#include "ui_input/kits/ui_kit.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"
#include "workshop_scene/lift/workbench/workbench.h"

namespace Torvella {

using namespace Engine;

static constexpr Colour White{1, 1, 1}, Yellow{1, 0.82f, 0.2f}, OnFloor{0.45f, 1, 0.5f};

DismantlingOverlay::DismantlingOverlay(DirectInteraction& hands)
	: hands(hands), icon(Resources::Load<Texture>("Textures/Garage/icona_chiave")) {}

void DismantlingOverlay::Draw() {
	// Comes first, because making the canvas also sets the GUI matrix that the controls below are
	// laid out with.
	canvas.emplace();
	// Emptied in the layout pass alone: the other passes need what it recorded, as the buttons
	// come only after the marks.
	if (Gui::Current().type == Gui::EventType::Layout) taken.clear();
	DrawMarks();
	DrawGuideTarget();
	if (!hands.SelPart().empty()) DrawPartButtons();
	if (!hands.SelFast().empty()) DrawFastenerGauge();
	if (hands.SelPart().empty()) DrawStations();
	DrawRemovedParts();
	DrawColourGuide();
	DrawMessages();
	DrawWaysOut();
	DrawPadCursor();
}

// Controls

bool DismantlingOverlay::Button(Rect at, std::string_view text, const Gui::Style& style) {
	if (Gui::Current().type == Gui::EventType::Layout) taken.push_back(at);
	const bool clicked = Gui::Button(at, text, style);
	if (clicked) hands.ClaimPress();
	return clicked;
}

// The middle of the canvas stands in for a part that has no node or lies behind the camera, so the
// buttons beside it still have a place.
Vec2 DismantlingOverlay::MiddleOf(const std::string& part) const {
	const Node* node = hands.View()->Find(part);
	const auto at = node ? Place(DetailedVehicleView::PartBounds(*node).Centre()) : std::nullopt;
	return at.value_or(Vec2(canvas->width, LiftCanvas::Height) / 2.f);
}

// Screws are looked up first; any other name is taken for a part. A selected screw is left with
// Back() before a part is selected.
void DismantlingOverlay::Choose(const std::string& name) {
	if (hands.View()->logic.Fastener(name)) return hands.SelectFastener(name);
	if (!hands.SelFast().empty()) hands.Back();
	hands.SelectPart(name);
}

// Marks

static Vec3 Above(const Node& part) {
	const Box box = DetailedVehicleView::PartBounds(part);
	return {box.Centre().x, box.max.y + 0.06f, box.Centre().z};
}

void DismantlingOverlay::AddMark(const std::string& name, Vec3 place, float size, Colour colour) {
	const std::optional<Vec2> at = Place(place);
	// Reads `at` unchecked, so the condition below must test `at` before it calls this.
	const auto covers = [&](const Rect& control) { return control.Contains(*at); };
	// Only the middle of a mark counts: one that is merely overlapped at its edge by a button
	// stays.
	if (icon && at && std::ranges::none_of(taken, covers)) marks.push_back({name, *at, size, colour});
}

/// The parts whose screws can be turned, or those screws of the selected part.
void DismantlingOverlay::MarkWork() {
	const DetailedVehicleView& view = *hands.View();
	// Lets a part with several workable screws have one mark: four such screws give one mark of 46
	// units, and four of 34 once the part is selected.
	std::set<std::string> marked;
	std::string reason;
	for (const FastenerRuntime& fastener : view.logic.Fasteners()) {
		const DFastener& def = fastener.def;
		const Node *screw = view.Find(def.name), *part = view.Find(def.holds);
		if (!screw || !part || !view.logic.CanWorkFastener(def.name, reason)) continue;
		if (hands.SelPart().empty()) {
			if (marked.insert(def.holds).second)
				AddMark(def.holds, DetailedVehicleView::PartBounds(*part).Centre(), 46, Yellow);
		} else if (def.holds == hands.SelPart() && def.name != hands.SelFast()) { // on that one is the tool
			AddMark(def.name, screw->Position(), 34, Yellow);
		}
	}
}

void DismantlingOverlay::MarkRemoved() {
	// Each name here must have a node in the view, since the result of Find is used without a
	// test.
	const std::vector<std::string>& removed = hands.View()->BenchOrder();
	for (auto name = removed.rbegin(); name != removed.rend(); ++name)
		AddMark(*name, Above(*hands.View()->Find(*name)), 48, *name == hands.SelPart() ? White : OnFloor);
}

/// Where several overlap, the one whose middle is nearest.
const DismantlingOverlay::Mark* DismantlingOverlay::MarkAt(Vec2 point) const {
	const Mark* nearest = nullptr;
	for (const Mark& mark : marks) {
		const Vec2 off = glm::abs(point - mark.at);
		// Marks are pressed as squares: one of 46 units reaches 23 to each side and as far into
		// the corners.
		if (std::max(off.x, off.y) > mark.size / 2) continue;
		if (!nearest || glm::length(off) < glm::distance(point, nearest->at)) nearest = &mark;
	}
	// Points into `marks`, so it holds only until the next DrawMarks clears them.
	return nearest;
}

void DismantlingOverlay::DrawMarks() {
	marks.clear();
	MarkWork();
	MarkRemoved();
	for (const Mark& mark : marks) {
		Gui::SetTint(mark.colour);
		Gui::Picture(mark.Square(), icon);
	}
	// The tint would otherwise colour the controls drawn after the marks.
	Gui::SetTint(White);

	// One control stands for the mark under the pointer.
	const Mark* mark = MarkAt(Gui::Current().position);
	// Kept by name, because the marks are built anew before the release arrives and a pointer
	// would no longer hold.
	if (Gui::Current().type == Gui::EventType::Press) pressedMark = mark ? mark->name : "";
	// Called in each pass, with an empty rectangle when no mark is there, so the number of
	// controls doesn't change with the pointer.
	const bool clicked = Gui::Button(mark ? mark->Square() : Rect(), "", Gui::Style());
	if (!clicked || mark->name != pressedMark || hands.PressMoved()) return; // a turn of a screw may end on one
	hands.ClaimPress();
	// A copy of the name, so that it doesn't hang on `marks` while the selection changes.
	Choose(std::string(mark->name));
}

bool DismantlingOverlay::PressMark(Vec2 pixel) {
	// Before the first Draw there is no canvas, and so no mark either.
	const Mark* mark = canvas ? MarkAt(canvas->FromPixels(pixel)) : nullptr;
	if (mark) Choose(std::string(mark->name));
	return mark;
}

bool DismantlingOverlay::HasButton(Vec2 pixel) const {
	// Marks are asked first, since the GUI control that stands for one could make its pixel count
	// as covered.
	if (canvas && MarkAt(canvas->FromPixels(pixel))) return false;
	return UiEvents::CoveredByGui(pixel) || UiEvents::Hit(pixel);
}

// On the scooter

/// The part that the repair guide sends the player to.
void DismantlingOverlay::DrawGuideTarget() {
	const std::string target = Guide::PartTarget();
	const Node* node = target.empty() ? nullptr : hands.View()->Find(target);
	if (!node) return;
	// With the part behind the camera only the arrow is left out; the text below is still shown.
	if (const auto at = Place(DetailedVehicleView::PartBounds(*node).Centre()))
		Guide::ArrowDownTo(*at, "PEZZO DANNEGGIATO");
	LiftCanvas::Shade({220, 70, canvas->width - 560, 64}, 0.75f);
	Gui::Style style = LiftCanvas::Text();
	style.text.colour = {1, 0.8f, 0.4f};
	Gui::Label({232, 74, canvas->width - 584, 60}, Guide::Title + ". " + Guide::CurrentText(), style);
}

void DismantlingOverlay::DrawPartButtons() {
	const DisassemblyLogic& logic = hands.View()->logic;
	const std::string part = hands.SelPart();
	// Clear of the buttons above and below, and of the list.
	const Vec2 least(listOpen ? 404 : 10, 190), most(std::max(canvas->width - 200, least.x), 556);
	const Vec2 at = glm::clamp(MiddleOf(part) + Vec2(40, -22), least, most);
	std::string reason;
	// At most one of the two is offered. When neither is possible, no button appears here and the
	// reason isn't shown.
	if (logic.CanRemovePart(part, reason)) {
		if (Button({at.x, at.y, 180, 46}, "TOGLI")) hands.RemovePart();
	} else if (logic.CanInstallPart(part, reason)) {
		if (Button({at.x, at.y, 180, 46}, "RIMONTA")) hands.InstallPart(part);
	}
	const DPart* definition = logic.Part(part);
	if (!definition || logic.IsRemoved(part)) return;
	// Counts only screws that are wholly out; loose and stripped ones don't count, nor do names
	// the logic doesn't know.
	const auto out = std::ranges::count_if(definition->fasteners, [&](const std::string& name) {
		const FastenerRuntime* fastener = logic.Fastener(name);
		return fastener && fastener->state == FastenerState::Removed;
	});
	if (out > 0 &&
		Button({at.x, at.y + 52, 180, 40}, "RIMETTI VITI (" + std::to_string(out) + ")", Gui::GetSkin().button))
		hands.InsertFasteners("Viti inserite: serrale col gesto orario");
}

void DismantlingOverlay::DrawFastenerGauge() {
	const FastenerRuntime* fastener = hands.View()->logic.Fastener(hands.SelFast());
	if (!fastener) return;
	const float middle = canvas->width / 2;
	// A stripped screw has no gauge, only the button that replaces it.
	if (fastener->state == FastenerState::Stripped) {
		if (Button({middle - 110, 600, 220, 46}, "SOSTITUISCI")) hands.ReplaceStripped();
		return;
	}
	const bool seated = fastener->turnsOut <= 0.001;
	// With 2 of 8 turns out, 0.75 of the thread is engaged: the text says 75% and the bar is 294
	// of its 392 units long. The lower limit of 0.01 avoids a division by zero.
	const double inThread = 1 - fastener->turnsOut / std::max(0.01, fastener->turnsTotal), torque = fastener->torquePct;
	const std::string text =
		seated ? "Coppia: " + Number(torque, "0") + "% di " + Number(fastener->def.torque_nm, "0") + " Nm"
			   : "Filetto in presa: " + Number(100 * inThread, "0") + "%";
	// Once the screw is seated the bar shows torque instead, and is full at StripPct; the clamp
	// keeps it inside its ground.
	const float filled = Clamp01(float(seated ? torque / DisassemblyLogic::StripPct : inThread));
	const Colour colour = torque > 115                           ? Colour(1, 0, 0)
						  : torque >= DisassemblyLogic::MinOkPct ? Colour(0, 1, 0)
																 : Colour(1, 0.8f, 0.2f);
	LiftCanvas::Shade({middle - 200, 560, 400, 34}, 0.6f);
	Gui::Fill({middle - 196, 564, filled * 392, 26}, colour);
	LiftCanvas::Shadowed({middle - 190, 563, 380, 30}, text, LiftCanvas::Text());
}

/// Whoever takes over draws from the next pass on.
void DismantlingOverlay::DrawStations() {
	DetailedVehicleView& view = *hands.View();
	const float x = canvas->width - 330;
	if (FrameEngineMounter::CanOffer(&view) && Button({x, 190, 316, 44}, "MONTA BLOCCO MOTORE")) {
		const std::string refusal = FrameEngineMounter::Open(view, *hands.Cam(), &hands);
		if (!refusal.empty()) hands.Say(refusal);
		// Reached after a refusal as well as after an opening.
		Gui::EndPass();
	}
	if (Button({x, 142, 316, 44}, "BANCO DA LAVORO")) {
		WorkbenchAssemblySystem::Open(view, *hands.Cam(), &hands);
		Gui::EndPass();
	}
}

// The list of removed parts

void DismantlingOverlay::DrawRemovedParts() {
	// Emptied first, so that the return below leaves no area that holds back the camera.
	listScreen = {};
	const std::vector<std::string> removed = hands.View()->BenchOrder();
	if (removed.empty()) {
		// Otherwise the list would be open at once when the next part comes off.
		listOpen = false;
		return;
	}
	const Rect toggle{14, 130, 250, 46};
	const std::string title = "PEZZI SMONTATI (" + std::to_string(removed.size()) + ")";
	if (Button(toggle, listOpen ? "CHIUDI ELENCO" : title)) listOpen = !listOpen;
	// Read after the toggle, so a click counts in the same pass. The open area takes in both the
	// toggle and the panel, which ends at 180 + 430 = 610, as does 130 + 480.
	listScreen = canvas->ToPixels(listOpen ? Rect{0, 130, 394, 480} : toggle);
	if (listOpen) DrawList();
}

void DismantlingOverlay::DrawList() {
	const std::vector<std::string> removed = hands.View()->BenchOrder();
	const Rect panel{14, 180, 380, 430};
	// The panel is recorded whole, so the buttons in it needn't be and are drawn with Gui::Button
	// directly.
	if (Gui::Current().type == Gui::EventType::Layout) taken.push_back(panel);
	UiKit::Panel(panel);
	// Clicks are only noted while the list is drawn and carried out after it is closed, as they
	// change the removed parts and the selection.
	std::string chosen, refit;
	bool refitAll = false;
	{
		const auto area = Gui::Area({22, 188, 364, 414});
		Gui::Label("Pezzi tolti dal veicolo: " + std::to_string(removed.size()), UiKit::Header());
		auto list = TouchScroll::Begin(9, listScroll);
		for (auto name = removed.rbegin(); name != removed.rend(); ++name) {
			std::string reason;
			if (Gui::Button(hands.Label(*name), UiKit::Btn(UiKit::Tone::Subtle), {.height = 44})) chosen = *name;
			if (!hands.View()->logic.CanInstallPart(*name, reason))
				Gui::Label(reason, UiKit::Sub());
			else if (Gui::Button("RIMONTA", UiKit::Btn(UiKit::Tone::Go), {.height = 40}))
				refit = *name;
			Gui::Space(6);
		}
		list.End();
		if (removed.size() > 1)
			refitAll = Gui::Button("RIMONTA TUTTI", UiKit::Btn(UiKit::Tone::Primary), {.height = 44});
	}
	if (!chosen.empty() || !refit.empty() || refitAll) hands.ClaimPress();
	if (!chosen.empty()) Choose(chosen);
	// A refit that fails leaves the selection alone; after one that succeeds the selected part, if
	// there is one, is selected again.
	if (!refit.empty() && hands.InstallPart(refit) && !hands.SelPart().empty()) hands.SelectPart(hands.SelPart());
	if (refitAll) RefitAll();
}

/// Each pass puts back what the last one has made room for.
void DismantlingOverlay::RefitAll() {
	DetailedVehicleView& view = *hands.View();
	int refitted = 0;
	// Starts at -1 so that at least one pass is made, and stops after a pass that refits nothing.
	// If B needs A and is met first, pass one puts back A, pass two B, and pass three ends it.
	for (int before = -1; before != refitted;) {
		before = refitted;
		// A copy for each pass, since installing changes which parts are removed while the loop
		// runs.
		const std::vector<std::string> removed = view.BenchOrder();
		std::string reason;
		for (auto name = removed.rbegin(); name != removed.rend(); ++name)
			refitted += view.logic.InstallPart(*name, reason);
		// The logic is called directly here and not through `hands`, so the view is refreshed
		// after each pass and Notify follows at the end.
		view.Refresh();
	}
	hands.Notify();
	hands.Say(std::to_string(refitted) + (refitted == 1 ? " pezzo rimontato" : " pezzi rimontati") +
			  ". Le viti sono lente: serrale. Restano da sistemare: " + std::to_string(view.BenchOrder().size()));
}

// Around it

void DismantlingOverlay::DrawColourGuide() {
	const Rect toggle{canvas->width - 330, 96, 316, 40};
	// The click is handled before the drawing, so the colours appear in the pass that turns them
	// on.
	if (Button(toggle, guide.assist ? "GUIDA COLORI: ATTIVA" : "GUIDA COLORI: SPENTA")) guide.Toggle();
	if (guide.assist) guide.Draw(hands, *canvas, icon);
}

void DismantlingOverlay::DrawMessages() {
	const std::string message = hands.Message();
	if (!message.empty()) {
		LiftCanvas::Shade({14, 650, 0.62f * canvas->width, 56}, 0.65f);
		Gui::Label({24, 656, 0.62f * canvas->width - 20, 50}, message, LiftCanvas::Text());
	}
	std::string reason;
	const bool ready = hands.View()->logic.IsRoadworthy(reason);
	LiftCanvas::Shade({canvas->width - 330, 62, 316, 30}, 0.6f);
	Gui::Style oneLine = LiftCanvas::Text();
	// The style wraps by default; fitting lets a long reason shrink, down to size 8, to stay
	// within the 26 units of its row.
	oneLine.text.bestFitMax = int(oneLine.text.size);
	oneLine.text.bestFitMin = 8;
	const std::string whole = hands.elsewhere.empty() ? "Veicolo pronto" : hands.elsewhere;
	Gui::Label({canvas->width - 322, 64, 300, 26}, ready ? whole : "Da completare: " + reason, oneLine);
}

void DismantlingOverlay::DrawWaysOut() {
	if (!hands.SelPart().empty() && Button({14, 70, 190, 52}, "< INDIETRO")) hands.Back();
	const Rect done{canvas->width - 180, 650, 166, 56};
	if (Button(done, "FINE")) {
		hands.Finish();
		Gui::EndPass(); // nothing is left to draw on
	}
	std::string reason;
	// Stays false while the colour guide is off; the arrow then depends on the repair guide's
	// target alone.
	const bool ready = guide.assist && hands.View()->logic.IsRoadworthy(reason);
	if (ready || !Guide::PartTarget().empty()) Guide::ArrowAt(done, true);
}

void DismantlingOverlay::DrawPadCursor() {
	if (!Pad::Connected()) return;
	hands.cross.Draw();
	const FastenerRuntime* fastener = hands.View()->logic.Fastener(hands.SelFast());
	// That button covers 600 to 646 in height and the hints 612 to 644, so they would overlap. The
	// cross is drawn even then.
	if (fastener && fastener->state == FastenerState::Stripped) return; // its button stands there
	LiftCanvas::Shade({14, 612, 0.62f * canvas->width, 32}, 0.6f);
	Gui::Label({22, 614, 0.62f * canvas->width - 16, 30},
			   DirectInteraction::PadHasShapes()
				   ? "✕ scegli · □ tieni: svita · △ tieni: avvita · Options: togli/rimonta · ○ indietro"
				   : "A scegli · X tieni: svita · Y tieni: avvita · Menu: togli/rimonta · B indietro",
			   LiftCanvas::Text());
}

} // namespace Torvella
