/*
 * Runs the porting bench: it lets the player choose a cylinder, turns touch and pad input into a
 * burr position in millimetres, grinds there and draws the wall with its controls. PutOn hands a
 * cylinder to the bench; from then on Update moves the burr and cuts, while Draw shows the result.
 * A null dremel.item sends Draw to the picking list instead. The burr position is shared by input,
 * grinding, guides and lens, and counts from the port in view, so a change of port is followed by
 * CenterBurr.
 */
#include "classic/porting/dremel_screen.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/touch_scroll.h"

namespace Torvella {

using namespace Engine;

// A part id that the catalogue doesn't know counts as no cylinder. Ruined ones are left out, so
// they appear neither in the picking list nor among those that open by themselves.
static bool IsCylinder(const ItemPtr& item) {
	const PartPtr part = DatabaseManager::GetPart(item->partId);
	return part && part->Category() == PartCategory::Cylinder && !item->ruined;
}

// Layout. On a narrow screen the picture gives way, so that panel and controls keep their size.

Rect DremelScreen::BoreRect() const {
	// Width is given up only below a canvas of 1280: at 1200 the picture gets 680, from 1280 on it
	// stays at 760. The height uses the same units per mm, so that a round burr stays round.
	constexpr float Widest = 760, Beside = 520;
	const float width = std::min(app.vw - Beside, Widest);
	return {140, 118, width, width * (BoreGrid::V1 - BoreGrid::V0) / (2 * DremelBench::ViewHalf)};
}
Rect DremelScreen::SideRect() const {
	// While the picture is the part that shrinks, the panel keeps a width of 356: 520 less 140, 14
	// and 10.
	const float left = BoreRect().Max().x + 14;
	return {left, 62, app.vw - left - 10, app.vh - 106};
}
Rect DremelScreen::JoyRect() const { return {SideRect().x + 12, app.vh - 230, 170, 170}; }
// The three controls under each other are as tall as the stick beside them: 84 + 6 + 38 + 4 + 38 =
// 170.
Rect DremelScreen::GrindRect() const {
	const float left = JoyRect().Max().x + 12;
	return {left, app.vh - 230, app.vw - left - 22, 84};
}
Rect DremelScreen::LockRect() const { return {GrindRect().x, GrindRect().Max().y + 6, GrindRect().width, 38}; }
Rect DremelScreen::SpeedRect() const { return {GrindRect().x, LockRect().Max().y + 4, GrindRect().width, 38}; }

// A cylinder

bool DremelScreen::PutOn(const ItemPtr& cylinder, std::string& reason) {
	// A jig laid aside for the cylinder before comes back first, even if Begin then refuses the
	// new one. MindTheCertificate decides afresh at the end whether it may stay on.
	dremel.assisted |= std::exchange(jigAside, false);
	if (!dremel.Begin(app.save, cylinder, reason)) return false;
	warnedAt = 0;
	CenterBurr();
	PadNav::Reset(); // begins at the port
	MindTheCertificate(*cylinder);
	return true;
}

/// One cut with the jig costs a cylinder its certificate for good: the jig stays off ports that were cut by hand.
void DremelScreen::MindTheCertificate(const InventoryItem& cylinder) {
	if (!dremel.assisted || cylinder.assistedJig) return;
	const bool byHand = cylinder.IsWorked() && cylinder.workedBy == "dremel";
	// The two flags are opposites: a cylinder cut by hand loses the jig and leaves PutOn a note to
	// give it back, any other keeps the jig and only brings the message.
	jigAside = byHand;
	dremel.assisted = !byHand;
	constexpr float Seconds = 8;
	AllodolaSim::CloudUI::Toast(
		byHand ? "Luci lavorate a mano libera: la dima resta staccata, altrimenti il motore perderebbe per sempre il "
				 "Certificato di omologazione."
			   : "Con la dima assistita il motore non avrà il Certificato per le gare ufficiali. Per averlo passa a "
				 "mano libera: «MODO DI LAVORO», nel pannello.",
		Seconds);
}

/// Off the wall: at its new place it cuts only when the player wants it to.
void DremelScreen::CenterBurr() {
	// Offset 0 is the port's centre line, and depth counts from the deck down: with the roof at 30
	// the burr starts at 30.5. It needs the port's present measures, so it comes after Begin,
	// SetView or RepairTig.
	burrMm = {0, dremel.View().roof + 0.5f};
	contactLock = false;
}

void DremelScreen::DremelOpenMounted() {
	// Only cylinders with a sheet count. The one mounted on the active vehicle goes first; failing
	// that, a lone candidate is opened even when it isn't mounted, and with two or more the list
	// comes up. A refusal lands in dremelBlock, which DremelPick shows.
	std::vector<ItemPtr> candidates;
	std::ranges::copy_if(app.save->inventory, std::back_inserter(candidates),
						 [](const ItemPtr& item) { return IsCylinder(item) && CylinderPorting::Load(item->partId); });
	const auto mounted = std::ranges::find_if(candidates, [&](const ItemPtr& item) {
		return item->IsInstalled() && item->installedOnVehicleUid == app.save->activeVehicleUid;
	});
	if (mounted != candidates.end())
		PutOn(*mounted, dremelBlock);
	else if (candidates.size() == 1)
		PutOn(candidates.front(), dremelBlock);
}

/// Cuts that could still be saved, if need be after a weld, are thrown away only by a second press.
bool DremelScreen::MayLeave() {
	const bool savable = dremel.item && !dremel.ruined;
	// The number of cuts serves as a stamp: a first press at 12 stores 12 and the second goes
	// through, but if another cut has made it 13 in between, the question comes again.
	if (savable && dremel.cuts != warnedAt) {
		warnedAt = dremel.cuts;
		contactLock = false; // else the burr would go on cutting, and the next press ask again
		constexpr float Seconds = 6;
		const std::string way = dremel.holed ? "salda la luce e poi premi" : "premi";
		AllodolaSim::CloudUI::Toast("Lavorazione non salvata: per tenerla " + way +
										" «Termina e salva», in fondo al pannello. Premi ancora Indietro per buttarla "
										"via.",
									Seconds);
		return false;
	}
	dremel.item = nullptr;
	return true;
}

void DremelScreen::DremelPick() {
	constexpr Colour Orange{1, 0.6f, 0.3f};
	const float height = app.vh - 110;
	const auto area = Gui::Area({140, 64, app.vw - 160, height});
	auto list = TouchScroll::Begin(13, app.scroll);
	// A shared flag, taken back before the list ends; otherwise it would still be set for whatever
	// is drawn afterwards.
	PadNav::InScroll = true;
	Gui::Label("Scegli il cilindro da lavorare", app.sTitle());
	const bool hasKit = app.save->HasPart(DremelBench::ToolPartId);
	// One line serves two messages, and the missing kit goes before the reason why a cylinder was
	// refused.
	if (!hasKit || !dremelBlock.empty()) {
		Gui::SetTint(hasKit ? Colour(1, 1, 1) : Orange);
		Gui::Label(hasKit ? dremelBlock
						  : "Per fresare serve il kit Dremel: si compra in officina, Negozio > Attrezzi & Dremel. "
							"Senza il kit il banco non si apre.",
				   app.sSmall());
		Gui::SetTint({1, 1, 1});
	}
	bool none = true;
	for (const ItemPtr& item : app.save->inventory) {
		if (!IsCylinder(item)) continue;
		none = false;
		// Without a sheet the button is only subdued: a press still goes to PutOn, and if that
		// refuses, its reason is what the player reads.
		const bool hasSheet = CylinderPorting::Load(item->partId) != nullptr;
		const std::string text = DatabaseManager::GetPart(item->partId)->name + "\n<size=15>lavorazione " +
								 DremelBench::Pct(item->workFraction) +
								 (hasSheet ? "" : "  -  misure luci non ancora disponibili") + "</size>";
		if (!PadNav::Btn(text, UiKit::Btn(hasSheet ? UiKit::Tone::Normal : UiKit::Tone::Subtle), {.height = 70}))
			continue;
		std::string reason;
		if (!PutOn(item, reason)) app.Say(reason);
		break;
	}
	if (none) Gui::Label("Nessun cilindro in magazzino.", app.sSmall());
	PadNav::InScroll = false;
	list.End();
	PadNav::KeepVisible(app.scroll, height);
}

// The burr moves

void DremelScreen::Update() {
	// Built anew in each frame from pointers, trigger and lock. The old value only serves to tell
	// the first frame of a press, so that the toast about a missing burr comes once and not in
	// each frame.
	const bool wasActive = std::exchange(burrActive, false);
	// A ruined cylinder stays on the screen with its stick, which is put back in the middle here
	// rather than left where the finger had it.
	if (!NeedsStick()) {
		joyId.reset();
		joyDefl = Vec2(0);
		return;
	}
	constexpr float FastestTurn = 900; // degrees a second: beyond it the eye sees it turn backwards
	const float seconds = Clock::FrameTime();
	// From 150 rpm on the picture turns at the full 900 degrees a second, which is 15 degrees in a
	// frame of 1/60 s.
	burrAngle = std::fmod(burrAngle + seconds * std::min(dremel.burrRpm / 60 * 360, FastestTurn), 360.0f);

	ReadPointers();
	// PadSpeed does more than read: it may change the port, recentre the burr and set pressure and
	// burrActive, so it has to run before the tests below. Its speed is added to the position
	// after such a recentring.
	burrMm += (StickSpeed() + PadSpeed()) * seconds;
	burrMm = glm::clamp(burrMm, Vec2(-DremelBench::ViewHalf, BoreGrid::V0), Vec2(DremelBench::ViewHalf, BoreGrid::V1));
	burrActive = burrActive || contactLock;
	if (burrActive && !wasActive && !dremel.BurrOwned()) AllodolaSim::CloudUI::Toast(NoBurr);
	if (burrActive) Grind(seconds);
}

/// The panel says at its far end why the burr no longer cuts.
void DremelScreen::Grind(float seconds) {
	// A hole stays set until it is welded, so only the step that broke through may raise the
	// toast. A ruin needs no such check: NeedsStick is false from then on, and Update turns back
	// before it gets here.
	const bool wasWhole = !dremel.holed;
	dremel.Grind(burrMm.x, burrMm.y, seconds);
	constexpr float Seconds = 8;
	if (dremel.ruined)
		AllodolaSim::CloudUI::Toast(dremel.ruinReason, Seconds);
	else if (dremel.holed && wasWhole)
		AllodolaSim::CloudUI::Toast(dremel.holeReason + ": «Saldatura TIG & Spianatura», in fondo al pannello.",
									Seconds);
}

/// One pointer holds the stick until it is lifted, wherever it goes; any other may press the burr on.
void DremelScreen::ReadPointers() {
	std::vector<PointerState> pointers;
	PointerSource::Read(pointers);
	const Vec2 centre = JoyRect().Centre();
	const float radius = JoyRect().width / 2;
	bool held = false;
	for (const PointerState& pointer : pointers) {
		const Vec2 at = app.FromPixel(pointer.pos), way = (at - centre) / radius;
		constexpr float Catches = 1.25f; // radii
		// Once the stick is held only the pointer's id counts, so a second finger near it falls
		// through to the test for LAVORA. A free stick is caught up to 106 units from its centre,
		// its radius being 85.
		if (joyId ? *joyId == pointer.id : glm::length(way) <= Catches) {
			joyId = pointer.id;
			// Beyond the rim only the direction counts: (2, 0) becomes (1, 0), while (0.5, 0)
			// stays as it is.
			joyDefl = way / std::max(1.0f, glm::length(way));
			held = true;
		} else if (GrindRect().Contains(at)) {
			burrActive = true;
		}
	}
	if (held) return;
	joyId.reset();
	joyDefl = Vec2(0);
}

/// Fine near the middle: the speed grows with the square of the way.
Vec2 DremelScreen::StickSpeed() const {
	const float way = glm::length(joyDefl);
	if (way <= JoyDead) return Vec2(0);
	// Runs from 0 at the edge of the dead zone to 1 at the rim. At a way of 0.54 it is 0.46 / 0.92
	// = 0.5, which gives a quarter of the mode's speed: 1.5 of 6 mm/s. The dead zone also keeps a
	// way of 0 out of the division below.
	const float share = (way - JoyDead) / (1 - JoyDead);
	return joyDefl / way * share * share * JoySpeed[speedMode];
}

Vec2 DremelScreen::PadSpeed() {
	if (!Pad::Connected()) return Vec2(0);
	if (Pad::Pressed("RB")) {
		// Must be asked before SetView, while View still names the port whose tab may have the
		// focus.
		if (PadNav::FocusText == dremel.View().name) PadNav::Reset(); // focus goes along
		dremel.SetView((dremel.view + 1) % int(dremel.ports.size()));
		CenterBurr();
	}
	constexpr float Rests = 0.05f;
	// The trigger writes the same pressure as the slider in the panel; when it is at rest, the
	// slider's value stays.
	if (const float trigger = Pad::RT(); trigger > Rests) {
		dremel.pressure = std::min(trigger, 1.0f);
		burrActive = true;
	}
	const Vec2 stick = Pad::LeftStick();
	// Up is positive on the pad but depth grows downwards, hence the minus. These speeds follow
	// the stick in a straight line and take no notice of speedMode.
	return Vec2(stick.x, -stick.y) * (Pad::Held("LB") ? 1.5f : 6.0f);
}

// The screen

void DremelScreen::Draw() {
	if (app.Back()) return;
	// Below this line an item is on the bench, and what is drawn reads its ports and sheet without
	// asking again.
	if (!dremel.item) return DremelPick();

	DrawPortTabs();
	if (Gui::Repainting()) dremel.RefreshTexture();
	const Rect view = BoreRect();
	const float unitsPerMm = view.width / (2 * DremelBench::ViewHalf);
	Gui::Picture(view, dremel.tex);
	DrawBurr(DremelBench::ToScreen(view, burrMm.x, burrMm.y), unitsPerMm * dremel.burrDiaMm / 2, unitsPerMm);
	DremelGuides(view);
	DrawLens(view);

	DrawSide();
	DrawPad();
	Gui::Label({view.x, view.Max().y + 4, view.width, 54},
			   Pad::Connected() ? "Levetta sinistra: muovi la fresa (LB tenuto = fine)  -  RT: appoggia (piu' premi, "
								  "piu' pressione)  -  RB: luce successiva"
								: "Joystick a destra: muove la fresa senza coprire la canna. Tieni premuto LAVORA per "
								  "fresare. Rosso: limiti da non superare. Verde: misure obiettivo. Fuori dalla luce "
								  "righi la canna.",
			   app.sSmall());
}

Gui::Style DremelScreen::SmallButton(UiKit::Tone tone) {
	Gui::Style style = UiKit::Btn(tone);
	style.text.anchor = TextAnchor::MiddleCentre;
	style.text.bold = true;
	style.text.bestFitMax = 15;
	style.padding = {8, 4, 8, 4};
	return style;
}

void DremelScreen::DrawPortTabs() {
	const Rect view = BoreRect();
	const auto area = Gui::Area({view.x, 60, view.width, 56});
	const auto row = Gui::Row();
	const float width = (view.width - 34) / float(dremel.ports.size()); // without the buttons' margins
	for (int port = 0; port < int(dremel.ports.size()); ++port) {
		const UiKit::Tone tone = port == dremel.view ? UiKit::Tone::Primary : UiKit::Tone::Subtle;
		// Has to stand right before the button of the port in view, as it marks the place where
		// the focus begins after a reset.
		if (port == dremel.view) PadNav::BeginHere();
		if (!PadNav::Btn(dremel.ports[size_t(port)].name, SmallButton(tone), {width, 46})) continue;
		dremel.SetView(port);
		CenterBurr();
	}
}

} // namespace Torvella
