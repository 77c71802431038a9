/*
 * Draws the race screen and keeps it up to date: instruments, messages, buttons, results and touch
 * controls. Build makes the whole tree once, then Bind points it at a rider, hands the touch
 * controls to the input adapter and scales the rev counter. OnFrame runs out the message timer,
 * lays the controls out anew when the input scheme changes and, once a rider with dynamics is
 * bound, shows his engine, heat, tuck and stress. The clutch mode and the scheme together decide
 * which clutch control is seen.
 */
#include "racing/race/race_dashboard.h"

#include "engine/core/clock.h"
#include "racing/ride/rider_assists.h"
#include "ui_input/input/layer.h"
#include "ui_input/input/touch_controls.h"
#include "ui_input/kits/gauge.h"
#include "ui_input/kits/prompt_bars.h"
#include "ui_input/kits/prompt_glyphs.h"
#include "workshop_rules/master/advisor_hooks.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Input = CrossPlatformInputAndUIAdapter;

namespace {

constexpr int LedCount = 10;
constexpr Colour LedOff{0.12f, 0.12f, 0.12f}, LampOff{0.2f, 0.05f, 0.05f}, LampDark{0.3f, 0, 0};
constexpr Colour TuckIdle{1, 1, 1, 0.12f}, TuckWanted{1, 0.85f, 0.2f, 0.6f};
constexpr Colour BrakeTone{1, 0.66f, 0.62f}, ThrottleTone{0.6f, 0.92f, 0.74f}, ClutchTone{0.62f, 0.82f, 1};

// Message compares with >=: 4 s goes to the log, 3 s to the screen.
constexpr float LogFromSeconds = 4;       // a message that would stay that long goes to the master's log
constexpr float AlarmC = 185;             // of the cylinder head
constexpr float StressLimit = 0.8f;       // 0..1, from which a warning shows
constexpr float LedsFrom = 0.7f;          // share of the red line at which the first one lights up…
constexpr float AllLedsFlashFrom = 0.98f; // …and at which it is high time to shift

// With thumbs in both lower corners the instruments stand between them.
constexpr Area Instruments{0.855f, 0.015f, 0.995f, 0.265f}, InstrumentsForTouch{0.44f, 0.012f, 0.56f, 0.225f};

/// Off during that share of each of its periods.
bool Blink(double perSecond, double offShare) {
	// Only the fraction of the period counts: Blink(3, 0.4) at 0.5 s gives 1.5 periods, and 0.5 >
	// 0.4 means on. Calls with equal rates blink in step.
	const double periods = Clock::GameTime() * perSecond;
	return periods - std::floor(periods) > offShare;
}

// Widgets that only this screen has

Text& Shade(Text& text) {
	text.catchesPointer = false;
	text.SetEdges({{.colour = {0, 0, 0, 0.85f}, .distance = {1.5f, -1.5f}, .shadowOnly = true}});
	return text;
}

/// Dark all round: for what lies on the sky.
void Outline(Text& text) { text.SetEdges({{.colour = {0, 0, 0, 0.85f}, .distance = {1.5f, -1.5f}}}); }

Button& Small(Button& button) {
	Image& face = *button.node().Get<Image>();
	// Scales the alpha that the button came with instead of replacing it, so a face of 0.8 ends at
	// 0.44.
	face.SetColour(face.GetColour().WithAlpha(0.55f * face.GetColour().a));
	return button;
}

Image& Disc(Node& parent, std::string_view name, Area area, Colour colour) {
	Image& disc = AllodolaUI::Panel(parent, name, area, colour);
	disc.SetSprite(PromptGlyphs::Circle());
	disc.SetKeepAspect(true);
	return disc;
}

/// Shows a touch control. The control catches fingers in its whole rectangle.
Image& Ring(Node& control, float inset) {
	return Disc(control, "Cerchio", {inset, inset, 1 - inset, 1 - inset}, {1, 1, 1, 0.16f});
}

void Caption(Node& control, std::string_view label, Area area) {
	Shade(AllodolaUI::Label(control, "Testo", label, 14, area, TextAnchor::MiddleCentre, FontStyle::Bold))
		.SetColour({1, 1, 1, 0.85f});
}

HoldButton& Hold(Node& parent, std::string_view name, std::string_view label, Area area) {
	Node& control = AllodolaUI::Panel(parent, name, area, {1, 1, 1, 0}).node();
	HoldButton& button = control.Add<HoldButton>();
	button.tint = Ring(control, 0.05f);
	Caption(control, label, {});
	return button;
}

PressureHoldTouchButton& Pressure(Node& parent, std::string_view name, std::string_view label, Area area,
								  Colour colour) {
	Node& control = AllodolaUI::Panel(parent, name, area, {1, 1, 1, 0}).node();
	PressureHoldTouchButton& button = control.Add<PressureHoldTouchButton>();
	button.ring = Ring(control, 0.06f);
	Image& glow = Image::Create("Alone", &control, colour, PromptGlyphs::Circle());
	glow.node().SetActive(false);
	button.glow = glow.Transform();
	button.glowImage = glow;
	button.color = colour;
	Caption(control, label, {0, 0.32f, 1, 0.68f});
	button.percent = Shade(AllodolaUI::Label(control, "Percento", "", 15, {0, 0.66f, 1, 0.92f},
											 TextAnchor::MiddleCentre, FontStyle::Bold));
	return button;
}

} // namespace

/// All of it stands below the dashboard's node and goes with it.
struct RaceDashboardUI::Widgets {
	// Empty until Bind; OnFrame leaves the instruments alone as long as it is.
	Handle<AllodolaRoadController> target;

	UiTransform* dashRt = nullptr;
	UIGauge* tach = nullptr;
	Image* leds[LedCount] = {};
	// These plain pointers own nothing and are set while Build runs, so no method that shows
	// something may be called before it is through.
	Text *gearText, *gearBadge, *speedText, *rpmText, *chtText;
	Image *chtAlarm, *chtFill;
	Text *messageText, *warnText, *hintText, *tuckBadge;
	ButtonPromptBar* prompts;

	Node* touchRoot;
	VirtualJoystick* steerStick;
	PressureHoldTouchButton *throttleSlider, *brakeSlider, *rearBrake, *clutchLever;
	HoldButton *clutch, *gearUp, *gearDown, *pull, *kick, *tuck;
	Image* tuckImg;

	float msgTimer = 0, hintT = 0; // s that message and hint still stay
	// Kept here because RefreshControls needs it again whenever the input scheme changes.
	ClutchMode mode = ClutchMode::Manual;
	// Empty until the first RefreshControls, which is how OnFrame tells the start from a real
	// change of scheme.
	std::optional<InputScheme> shownScheme; // for which the controls were laid out

	void BuildInstruments(Node& root);
	void BuildMessages(Node& root);
	void BuildTouchControls(Node& root);
	void ShowEngine(const AllodolaRoadController& rider);
	void ShowHeat(float headC);
	void ShowTuck(bool tucked);
	void ShowStress(const AllodolaRoadController::Ride& ride);
};

RaceDashboardUI::RaceDashboardUI() : widgets(std::make_unique<Widgets>()) {}
RaceDashboardUI::~RaceDashboardUI() = default;

// Building

RaceDashboardUI& RaceDashboardUI::Build(Node& canvas) {
	Node& root = AllodolaUI::Rect(canvas, "RaceDashboardUI", {}).node();
	RaceDashboardUI& made = root.Add<RaceDashboardUI>();
	made.widgets->BuildInstruments(root);
	made.BuildRaceBox(root);
	made.widgets->BuildMessages(root);
	made.BuildButtons(root);
	made.BuildResults(root);
	made.widgets->BuildTouchControls(root);
	made.widgets->prompts = &ButtonPromptBar::Build(root, "BarraComandi", {0.01f, 0.27f, 0.99f, 0.31f});
	return made;
}

void RaceDashboardUI::Widgets::BuildInstruments(Node& root) {
	constexpr auto Centre = TextAnchor::MiddleCentre;
	Node& cluster = AllodolaUI::Rect(root, "Cruscotto", Instruments).node();
	dashRt = cluster.Get<UiTransform>();
	constexpr Area Dial{0, 0, 1, 0.92f};
	Disc(cluster, "Fondo", Dial, {0, 0, 0, 0.6f}).catchesPointer = false; // sets it off from the scooter's own dial
	tach = &AllodolaUI::Rect(cluster, "Contagiri", Dial).node().Add<UIGauge>();
	tach->catchesPointer = false;
	for (int i = 0; i < LedCount; ++i) {
		// Steps of 0.086 with lamps 0.06 wide: the first starts at 0.08, the tenth ends at 0.914,
		// in the strip above the dial.
		const float x = 0.086f * float(i);
		leds[i] = &AllodolaUI::Panel(cluster, "LED" + std::to_string(i), {0.08f + x, 0.94f, 0.14f + x, 0.99f}, LedOff);
		leds[i]->catchesPointer = false;
	}
	const auto label = [&](std::string_view name, std::string_view text, int size, Area area, TextAnchor align,
						   FontStyle style) {
		return &Shade(AllodolaUI::Label(cluster, name, text, size, area, align, style));
	};
	gearText = label("Marcia", "N", 54, {0.25f, 0.36f, 0.75f, 0.74f}, Centre, FontStyle::Bold);
	gearText->SetColour(AllodolaUI::Accent);
	gearBadge = label("AutoMan", "MAN", 15, {0.3f, 0.28f, 0.7f, 0.38f}, Centre, FontStyle::Bold);
	speedText = label("Velocita", "0", 22, {0.1f, 0.12f, 0.47f, 0.28f}, TextAnchor::MiddleRight, FontStyle::Bold);
	label("Kmh", "km/h", 12, {0.49f, 0.12f, 0.73f, 0.28f}, TextAnchor::MiddleLeft, FontStyle::Normal);
	rpmText = label("Giri", "", 11, {0.2f, 0.66f, 0.8f, 0.77f}, Centre, FontStyle::Normal);
	chtAlarm = &AllodolaUI::Panel(cluster, "SpiaTesta", {0.3f, 0.025f, 0.36f, 0.09f}, LampOff);
	chtAlarm->catchesPointer = false;
	chtText = label("Testata", "", 13, {0.38f, 0, 0.8f, 0.11f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	chtFill = &AllodolaUI::Bar(cluster, "BarraTesta", {0.3f, 0, 0.7f, 0.012f}, AllodolaUI::Green);
}

void RaceDashboardUI::BuildRaceBox(Node& root) {
	Image& box = AllodolaUI::Panel(root, "InfoGara", {0.045f, 0.877f, 0.3f, 0.99f}, {0, 0, 0, 0.35f});
	box.catchesPointer = false;
	AllodolaUI::Back(box);
	trackText = AllodolaUI::Label(box.node(), "Gara", "", 13, {0.03f, 0.32f, 0.97f, 0.98f});
	Shade(*trackText).SetColour(AllodolaUI::DimText);
	timerText = AllodolaUI::Label(box.node(), "Tempo", "0,00 s", 22, {0.03f, 0.02f, 0.5f, 0.32f},
								  TextAnchor::MiddleLeft, FontStyle::Bold);
	positionText = AllodolaUI::Label(box.node(), "Posizione", "", 20, {0.5f, 0.02f, 0.97f, 0.32f},
									 TextAnchor::MiddleRight, FontStyle::Bold);
	countdownText = AllodolaUI::Label(root, "Semaforo", "", 110, {0.3f, 0.55f, 0.7f, 0.8f}, TextAnchor::MiddleCentre,
									  FontStyle::Bold);
	countdownText->SetColour(AllodolaUI::Accent);
}

void RaceDashboardUI::Widgets::BuildMessages(Node& root) {
	const auto line = [&](std::string_view name, int size, Area area, Colour colour) {
		Text& text = AllodolaUI::Label(root, name, "", size, area, TextAnchor::MiddleCentre, FontStyle::Bold);
		text.SetColour(colour);
		return &Shade(text);
	};
	warnText = line("Avviso", 20, {0.3f, 0.36f, 0.7f, 0.42f}, AllodolaUI::TextCol);
	messageText = line("Messaggio", 22, {0.305f, 0.93f, 0.695f, 0.99f}, AllodolaUI::Yellow);
	tuckBadge = line("CarenaAttiva", 15, {0.42f, 0.805f, 0.58f, 0.845f}, AllodolaUI::Accent);
	hintText = line("Suggerimento", 16, {0.2f, 0.745f, 0.8f, 0.8f}, AllodolaUI::Yellow);
	Outline(*hintText);
}

void RaceDashboardUI::BuildButtons(Node& root) {
	const auto button = [&](std::string_view name, std::string_view caption, float y0, float y1) -> ButtonHandle {
		// One column: each button is 0.043 high and the next starts 0.048 lower, which leaves a
		// gap of 0.005.
		return Small(AllodolaUI::Button(root, name, caption, {0.81f, y0, 0.995f, y1}, 13));
	};
	plugBtn = button("Candela", "Controlla candela", 0.95f, 0.993f);
	workshopBtn = button("Officina", "Torna in officina", 0.902f, 0.945f);
	clutchModeBtn = button("ModoFrizione", "Frizione: MANUALE", 0.854f, 0.897f);
	steerModeBtn = button("ModoSterzo", "Sterzo: ASSISTITO", 0.806f, 0.849f);
	gearModeBtn = button("ModoCambio", "Cambio: AUTO", 0.758f, 0.801f);
	// Hidden until ApplyGearMode is told that it is a free drive.
	gearModeBtn->node().SetActive(false);
	plugText = AllodolaUI::Label(root, "LetturaCandela", "", 18, {0.6f, 0.54f, 0.99f, 0.74f}, TextAnchor::UpperRight);
	Outline(*plugText);
}

void RaceDashboardUI::BuildResults(Node& root) {
	Node& panel =
		AllodolaUI::Panel(root, "Risultati", {0.25f, 0.38f, 0.75f, 0.85f}, {0.03f, 0.03f, 0.04f, 0.95f}).node();
	resultsText = AllodolaUI::Label(panel, "Classifica", "", 24, {0.05f, 0.22f, 0.95f, 0.95f}, TextAnchor::UpperLeft);
	retryBtn = AllodolaUI::Button(panel, "Riprova", "Riprova", {0.05f, 0.04f, 0.45f, 0.17f}, AllodolaUI::BigButton);
	resultsWorkshopBtn = AllodolaUI::Button(panel, "OfficinaRisultati", "Torna in officina",
											{0.55f, 0.04f, 0.95f, 0.17f}, AllodolaUI::BigButton);
	resultsPanel = panel;
	panel.Add<Layer>().takes = Layer::Pad;
	// Closed only after it has been filled; RaceCockpit looks at this state to ignore the event
	// `plug` while results are shown.
	panel.SetActive(false);
}

void RaceDashboardUI::Widgets::BuildTouchControls(Node& root) {
	// Button and lever share this place, so one of them must be off at any time; RefreshControls
	// sees to that.
	constexpr Area Clutch{0.195f, 0.035f, 0.265f, 0.185f};
	Node& all = AllodolaUI::Rect(root, "ComandiTouch", {}).node();
	touchRoot = &all;
	steerStick = &VirtualJoystick::Build(all, "Sterzo", {0.005f, 0.02f, 0.185f, 0.4f}, "STERZO");
	// clang-format off
	clutch         = &Hold(all, "Frizione", "FRIZ.", Clutch);
	clutchLever    = &Pressure(all, "LevaFrizione", "FRIZ.", Clutch, ClutchTone);
	kick           = &Hold(all, "Avviamento", "AVVIA", {0.008f, 0.56f,  0.058f, 0.665f});
	gearDown       = &Hold(all, "MarciaGiu",  "GIÙ",   {0.865f, 0.215f, 0.925f, 0.345f});
	gearUp         = &Hold(all, "MarciaSu",   "SU",    {0.932f, 0.245f, 0.992f, 0.375f});
	pull           = &Hold(all, "Impennata",  "TIRA",  {0.008f, 0.43f,  0.058f, 0.535f});
	tuck           = &Hold(all, "Carena",     "CAR.",  {0.066f, 0.43f,  0.116f, 0.535f});
	brakeSlider    = &Pressure(all, "Freno",     "FRENO", {0.815f, 0.035f, 0.89f,  0.195f}, BrakeTone);
	rearBrake      = &Pressure(all, "FrenoPost", "POST.", {0.752f, 0.035f, 0.81f,  0.16f},  BrakeTone);
	throttleSlider = &Pressure(all, "Gas",       "GAS",   {0.9f,   0.03f,  0.992f, 0.225f}, ThrottleTone);
	// clang-format on
	clutchLever->node().SetActive(false);
	// This is the transparent panel that catches the finger, not the ring drawn on it; given a
	// circle, it can carry the colour that ShowTuck sets each frame.
	tuckImg = tuck->node().Get<Image>();
	tuckImg->SetSprite(PromptGlyphs::Circle()); // its tint tells whether he is tucked in
	tuckImg->SetKeepAspect(true);
}

void RaceDashboardUI::Bind(AllodolaRoadController& controller) {
	Widgets& w = *widgets;
	w.target = controller;

	Input& input = Input::I();
	// Each assignment replaces the control of an earlier dashboard, so the one bound last steers.
	input.touchStick = *w.steerStick;
	input.touchThrottle = *w.throttleSlider;
	input.touchBrake = *w.brakeSlider;
	input.touchRearBrake = *w.rearBrake;
	input.touchClutch = *w.clutch;
	input.touchClutchLever = *w.clutchLever;
	input.touchGearUp = *w.gearUp;
	input.touchGearDown = *w.gearDown;
	input.touchWheelie = *w.pull;
	input.touchKick = *w.kick;
	input.touchTuck = *w.tuck;

	w.prompts->Set({{"Sterzo", "Piega"},
					{"Gas", "Gas"},
					{"Freno", "Freno"},
					{"Frizione", "Frizione"},
					{"Impennata", "Impenna"},
					{"Carena", "Carena"},
					{"Marcia su", "Marcia +"},
					{"Marcia giù", "Marcia -"},
					{"Avviamento", "Avvia"},
					{"Modalità frizione", "Frizione"},
					{"Telecamera", "Visuale"}});

	const float redline = controller.build->redlineRpm;
	// Rounds up to full thousands with at least 1000 rpm to spare: a red line of 8200 gives 9.2,
	// then 10, so the scale ends at 10000 and the red begins at 7790. `build` must be set by now.
	w.tach->maxValue = std::ceil((redline + 1000) / 1000) * 1000;
	w.tach->redFrom = 0.95f * redline;
	w.tach->MarkChanged();
}

// What the race tells

void RaceDashboardUI::Message(const std::string& text, float seconds) {
	// The text on the screen and its timer stay as they are when a message goes to the log.
	// Otherwise the new text takes the place of the old at once; there is no queue.
	if (seconds >= LogFromSeconds) return MaestroAdviceCenter::Post(text, "Gara", nullptr);
	widgets->messageText->SetText(text);
	widgets->msgTimer = seconds;
}

void RaceDashboardUI::TuckHint(const std::string& text, float seconds) {
	// Lasts until the time is up or the rider tucks in, whichever comes first. ShowTuck counts it
	// down, so it waits until a rider is bound.
	widgets->hintText->SetText(text);
	widgets->hintT = seconds;
}

void RaceDashboardUI::ApplyClutchMode(ClutchMode mode) {
	// Set first, because RefreshControls chooses between button and lever by it.
	widgets->mode = mode;
	AllodolaUI::SetText(clutchModeBtn.Get(), "Frizione: " + ClutchSettings::Label(mode));
	RefreshControls();
}

void RaceDashboardUI::ApplySteerMode(bool assist) {
	AllodolaUI::SetText(steerModeBtn.Get(), assist ? "Sterzo: ASSISTITO" : "Sterzo: LIBERO");
}

void RaceDashboardUI::ApplyGearMode(bool automatic, bool freeDrive) {
	widgets->gearBadge->SetText(automatic ? "AUTO" : "MAN");
	widgets->gearBadge->SetColour(automatic ? AllodolaUI::Accent : Colour(1, 1, 1, 0.75f));
	// The badge shows the mode outside a free drive too, the button only where he may change it.
	gearModeBtn->node().SetActive(freeDrive);
	AllodolaUI::SetText(gearModeBtn.Get(), automatic ? "Cambio: AUTO" : "Cambio: MANUALE");
}

void RaceDashboardUI::RefreshControls() {
	Widgets& w = *widgets;
	const InputScheme scheme = Input::I().Scheme;
	const bool touch = scheme == InputScheme::Touch, lever = w.mode == ClutchMode::AnalogLever;
	w.touchRoot->SetActive(touch);
	AllodolaUI::Place(*w.dashRt, touch ? InstrumentsForTouch : Instruments);
	// Both are set even when the touch root is off, so the right one is there when touch comes
	// back.
	w.clutch->node().SetActive(!lever);
	w.clutchLever->node().SetActive(lever);
	w.shownScheme = scheme;
}

void RaceDashboardUI::SetPovMode(bool, bool hidePrompts) { widgets->prompts->node().SetActive(!hidePrompts); }

static std::string GearName(int gear) { return gear == 0 ? "N" : std::to_string(gear); }

void RaceDashboardUI::SetCompact(int gear, float headC, bool hot) {
	// The small readout is optional: without it, or while it is hidden, there is nothing to write.
	if (!compact || !compact->node().Active()) return;
	// Third gear at 142.6 °C reads "3ª testata 143 °C"; neutral is a plain N without the ordinal
	// sign.
	compact->SetText(GearName(gear) + (gear == 0 ? "" : "ª") + "   <size=18>testata</size> " +
					 std::to_string(RoundToInt(headC)) + " °C");
	compact->SetColour(hot ? AllodolaUI::Red : Colour(1, 1, 1, 0.92f));
}

// Every frame

void RaceDashboardUI::OnFrame() {
	Widgets& w = *widgets;
	// Counts only while a message is up, so the text is cleared once, in the frame in which the
	// time reaches zero or passes it.
	if (w.msgTimer > 0 && (w.msgTimer -= Clock::FrameTime()) <= 0) w.messageText->SetText("");
	// An empty shownScheme differs from every scheme, so the first frame lays the controls out
	// unless ApplyClutchMode already did.
	if (const InputScheme scheme = Input::I().Scheme; w.shownScheme != scheme) {
		// A pad in use when the controls are first laid out is no news; the 3 s keep this on the
		// screen.
		if (w.shownScheme && scheme == InputScheme::Gamepad) Message("Joystick collegato: comandi adattati", 3);
		RefreshControls();
	}
	// Messages and controls above work without a rider; the instruments below need him and his
	// dynamics.
	if (!w.target || !w.target->dyn) return;
	w.ShowEngine(*w.target);
	w.ShowHeat(w.target->diag->thermal.chtC);
	w.ShowTuck(w.target->dyn->tuck01 > 0.5f);
	w.ShowStress(w.target->ride);
}

void RaceDashboardUI::Widgets::ShowEngine(const AllodolaRoadController& rider) {
	// With the engine off the needle and the lamps go to zero, whatever speed `dyn` still gives
	// the crank.
	const float rpm = rider.dyn->engineOn ? rider.dyn->rpm : 0, redline = rider.build->redlineRpm;
	tach->Set(rpm);
	// From 98% of the red line on, the lamps that are lit go out together, ten times a second for
	// half of each period.
	const bool dark = rpm >= AllLedsFlashFrom * redline && Blink(10, 0.5);
	for (int i = 0; i < LedCount; ++i) {
		// With a red line of 9000 the first lamp comes on at 6300, each next one 300 later and the
		// tenth at 9000. Flashing starts at 8820, when nine are lit.
		const float from = redline * Lerp(LedsFrom, 1, float(i) / (LedCount - 1));
		const Colour lit = i < 5 ? AllodolaUI::Green : i < 8 ? AllodolaUI::Yellow : AllodolaUI::Red;
		leds[i]->SetColour(rpm >= from && !dark ? lit : LedOff);
	}
	speedText->SetText(AllodolaUI::Num(rider.SpeedKmh(), "0"));
	gearText->SetText(GearName(rider.dyn->gear));
	rpmText->SetText(AllodolaUI::Num(rpm, "#,0") + " giri");
}

void RaceDashboardUI::Widgets::ShowHeat(float headC) {
	chtText->SetText(AllodolaUI::Num(headC, "0") + " °C");
	// Empty at 20 °C and full at 250 °C: 135 °C gives 115 / 230, half a bar. Clamping keeps colder
	// and hotter heads within it.
	chtFill->SetFillAmount(Clamp01((headC - 20) / 230));
	chtFill->SetColour(CylinderHeadThermal::BandColor(headC));
	chtAlarm->SetColour(headC <= AlarmC ? LampOff : Blink(4, 0.5) ? AllodolaUI::Red : LampDark);
}

void RaceDashboardUI::Widgets::ShowTuck(bool tucked) {
	if (hintT > 0) {
		// Counted before the colour is chosen below, so the blinking ends in the same frame as the
		// text.
		hintT -= Clock::FrameTime();
		if (tucked || hintT <= 0) {
			hintT = 0;
			hintText->SetText("");
		}
	}
	tuckBadge->SetText(tucked ? "IN CARENA" : "");
	// Being tucked in outranks the hint; the blinking colour asks for the tuck only while the hint
	// stays.
	tuckImg->SetColour(tucked                       ? AllodolaUI::Accent.WithAlpha(0.55f)
					   : hintT > 0 && Blink(3, 0.5) ? TuckWanted
													: TuckIdle);
}

void RaceDashboardUI::Widgets::ShowStress(const AllodolaRoadController::Ride& ride) {
	// One line for three strains, the clutch first: at clutch 0.9 and thermal 0.95 only the clutch
	// is named. A value of exactly 0.8 does not warn yet.
	warnText->SetText(ride.stressClutch > StressLimit    ? "FRIZIONE CALDA"
					  : ride.stressGearbox > StressLimit ? "CAMBIO SOTTO SFORZO"
					  : ride.stressThermal > StressLimit ? "TERMICO AL LIMITE"
														 : "");
	// Red for 60% of each third of a second, yellow for the rest; without a warning the text is
	// empty and the colour does not show.
	warnText->SetColour(Blink(3, 0.4) ? AllodolaUI::Red : AllodolaUI::Yellow);
}

} // namespace Torvella::AllodolaSim
