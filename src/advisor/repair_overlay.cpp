/*
 * Holds the running repair route on a canvas that outlives scene changes and works out, frame by
 * frame, what the player has to touch next. `OnFrame` first ends a route that has lost its
 * purpose, then skips a step that is already done, and otherwise passes the step to
 * `ShowButtonStep` or `ShowPartStep`, which set the bar's text and the frame. A button step ends
 * with a tap on the hooked button, a part step once the assembly no longer has the part. The
 * `RepairGuide` functions at the end reach the single overlay, which `ConnectRepairRoutes` has
 * created when the first route begins.
 */
#include "advisor/repair_routes.h"
#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "ui_input/kits/hub_style.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using RepairGuide::Route, RepairGuide::Step;

namespace {

constexpr int CanvasOrder = 960; // above the notices
constexpr float Border = 6;      // canvas units
// The bar. In the workshop it stands at the bottom, clear of the tabs and of what the bench explains; beside the shop's
// offers below the picture of the article.
constexpr Area AtTop{0.30f, 0.905f, 0.70f, 0.955f}, InWorkshop{0.16f, 0.147f, 0.705f, 0.197f},
	InShop{0.04f, 0.147f, 0.5f, 0.197f};
constexpr Colour FrameBright{0.3f, 1, 0.35f}, StepGreen{0.55f, 1, 0.55f};

std::string Golden(const std::string& text) { return "<color=#FFC23D>" + text + "</color>"; }

/// The running route, and what shows it: the bar with the next step, and the frame around what to touch.
class Overlay final : public Component {
public:
	static Overlay* Existing() { return one.Get(); }
	static Overlay& Ensure();

	Route route; // without steps while none runs
	int index = 0;

	int StepCount() const { return int(route.steps.size()); }
	// An index behind the last step means that no route runs, as does an empty route. `Active`
	// rests on this.
	const Step* CurrentStep() const { return index < StepCount() ? &route.steps[size_t(index)] : nullptr; }
	void Begin(Route newRoute);
	// An empty route has no current step, so `Begin` hides the bar and the frame.
	void Stop() { Begin({}); }
	void GoTo(int newIndex);
	void Advance();

	void OnCreate() override;
	void OnFrame() override;

private:
	void BuildFrame();
	bool DoneByItself(const Step& step) const;
	bool JumpToVisibleStep();
	bool LeadBackToPage();
	void ShowButtonStep(const Step& step);
	void ShowPartStep(const Step& step);
	void LeadBackToBench();
	void ShowFrame(const std::optional<Rect>& pixels);
	void Say(const std::string& text);
	std::string Progress() const { return std::to_string(index + 1) + "/" + std::to_string(StepCount()) + "  "; }
	void Hook(Button& button);

	static inline Handle<Overlay> one;
	UiTransform* frame = nullptr;
	Image* edges[4] = {};
	Image* bar = nullptr;
	Text* line = nullptr;
	Handle<Button> hooked; // its tap ends the current step
	Subscription tap;
	std::string scooter;      // that the route is for
	std::string focusedNode;  // that the bench's camera was sent to
	bool dismantling = false; // a replacement was started for this step
};

/// What can be tapped now: where it stands in pixels.
Button* FindButton(std::string_view name) {
	for (Selectable* control : Selectable::All()) {
		// Names need not be unique among controls: one of another type with this name is passed
		// over and the search goes on.
		if (control->node().name != name) continue;
		if (auto* button = dynamic_cast<Button*>(control)) return button;
	}
	return nullptr;
}

std::optional<Rect> OnScreen(const Button* button) {
	// Accepts null, so the result of `FindButton` can be handed in unchecked.
	const UiTransform* place = button ? button->node().Get<UiTransform>() : nullptr;
	if (!place) return std::nullopt;
	const Rect at = place->OnScreen();
	const Vec2 screen = Graphics::ScreenSize();
	const bool outside = at.Max().x < 0 || at.Max().y < 0 || at.x > screen.x || at.y > screen.y;
	// A button that is partly on the screen still counts; one wholly outside, or collapsed to a
	// pixel or less in width, does not.
	return at.width <= 1 || outside ? std::nullopt : std::optional(at);
}

Overlay& Overlay::Ensure() {
	if (one) return *one;
	Node& node = Canvas::Create("RepairGuideOverlay", CanvasOrder).node();
	node.KeepAcrossScenes();
	return node.Add<Overlay>();
}

void Overlay::OnCreate() {
	one = this;
	BuildFrame();
	bar = &AllodolaUI::Card(node(), "BarraGPS", AtTop, {0.04f, 0.10f, 0.05f, 0.94f});
	line =
		&AllodolaUI::Label(bar->node(), "Passo", "", 24, {0.02f, 0, 0.86f, 1}, TextAnchor::MiddleLeft, FontStyle::Bold);
	line->SetColour(StepGreen);
	AllodolaUI::Button(bar->node(), "ChiudiGPS", "✕", {0.88f, 0.05f, 0.995f, 0.95f}, 28).clicked.Add([this] {
		Stop();
	});
	// Starts hidden. `Begin` touches both the bar and the frame, so this has to follow their
	// creation.
	Stop();
}

void Overlay::BuildFrame() {
	frame = &AllodolaUI::Rect(node(), "CorniceGPS", {});
	// With the pivot in the lower left corner, `ShowFrame` can use the rectangle's minimum as the
	// position.
	frame->SetPivot(Vec2(0));
	// Bottom, top, left, right: an edge of the frame, and the border inside it.
	constexpr struct {
		Vec2 anchorMin, anchorMax, min, max;
	} Sides[] = {
		{{0, 0}, {1, 0}, {0, 0}, {0, Border}},
		{{0, 1}, {1, 1}, {0, -Border}, {0, 0}},
		{{0, 0}, {0, 1}, {0, 0}, {Border, 0}},
		{{1, 0}, {1, 1}, {-Border, 0}, {0, 0}},
	};
	for (int i = 0; i < 4; ++i) {
		edges[i] = &AllodolaUI::Panel(frame->node(), "Bordo" + std::to_string(i), {}, HubStyle::Gold);
		// The frame lies over the button that it marks, and must not swallow the tap meant for it.
		edges[i]->catchesPointer = false;
		edges[i]->Transform().SetAnchors(Sides[i].anchorMin, Sides[i].anchorMax);
		edges[i]->Transform().SetOffsets(Sides[i].min, Sides[i].max);
	}
}

void Overlay::Begin(Route newRoute) {
	route = std::move(newRoute);
	scooter = RepairGuide::ScooterOnLift();
	// Resets the index before `CurrentStep` is asked: one left over from a longer route could lie
	// behind the end of the new one.
	GoTo(0);
	bar->node().SetActive(CurrentStep());
	frame->node().SetActive(false);
}

void Overlay::GoTo(int newIndex) {
	index = newIndex;
	// Ends what belonged to the step just left: its button must not advance the route again, and a
	// later part step may focus the camera and start a replacement of its own.
	tap.End();
	hooked = nullptr;
	focusedNode.clear();
	dismantling = false;
}

void Overlay::Advance() {
	if (!CurrentStep()) return;
	GoTo(index + 1);
	if (CurrentStep()) return;
	// Copied first, because `Stop` replaces the route with an empty one.
	const std::string title = route.title;
	const bool repaired = route.repairs != EngineFailure::None;
	Stop();
	// A route with `repairs` ends on the repair button itself, so asking the player to carry out
	// the work would come too late.
	if (repaired) return; // with that very tap
	MaestroAdviceCenter::Post("Sei arrivato: " + title + ". Esegui l'intervento indicato.", "GPS riparazione", nullptr);
}

void Overlay::OnFrame() {
	const Step* step = CurrentStep();
	if (!step) return;
	// The order matters: a route for another scooter or a finished repair must end before any step
	// is advanced, or the player could be told that he has arrived.
	if (scooter != RepairGuide::ScooterOnLift()) return Stop();
	if (RepairGuide::NothingToRepair(route)) return Stop();
	// One step goes per frame. A route begun at the bench drops "Continua", "Banco" and
	// "Tab_MOTORE" in three frames.
	if (DoneByItself(*step)) return Advance();
	if (step->nodeId.empty())
		ShowButtonStep(*step);
	else
		ShowPartStep(*step);
}

/// On the engine bench some taps are no longer needed.
bool Overlay::DoneByItself(const Step& step) const {
	const RepairGuide::Bench* bench = RepairGuide::ActiveBench();
	if (!bench) return false;
	const std::string& target = step.target;
	// These taps lead to the bench, where the player already stands.
	if (target == "Tab_MOTORE" || target == "Banco" || target == "Continua") return true;
	if (target == "MontaSmonta") return bench->RemoveMode();
	if (target == "MostraDettaglio") return OnScreen(FindButton("GuarnizioneSu")).has_value(); // it is open
	// With area 2 showing, a step for "Area2" is done, while one for "Area3" still needs its tap.
	return target == "Area" + std::to_string(bench->Area());
}

void Overlay::ShowButtonStep(const Step& step) {
	// The target itself comes first. If it can't be seen, what follows tries the closed area
	// strip, then a later step, then the way back to the page, and at last only words.
	if (Button* button = FindButton(step.target); const std::optional<Rect> at = OnScreen(button)) {
		Hook(*button);
		Say(Progress() + "tocca " + Golden(step.label));
		return ShowFrame(at);
	}
	const bool inAreaStrip = step.target == "MontaSmonta" || step.target.starts_with("Area");
	if (const auto at =
			RepairGuide::ActiveBench() && inAreaStrip ? OnScreen(FindButton("LinguettaAree")) : std::nullopt) {
		Say(Progress() + "tocca " + Golden("▲ AREE (apri la fascia)"));
		// This tap is not hooked, so it leaves the index alone; once the strip is open, the next
		// frame finds the real target.
		return ShowFrame(at);
	}
	if (JumpToVisibleStep() || LeadBackToPage()) return;
	Say(route.title + ": torna in officina e apri " + Golden(step.label));
	ShowFrame(std::nullopt);
}

/// The player may be further along than the route.
bool Overlay::JumpToVisibleStep() {
	for (int i = index + 1; i < StepCount(); ++i) {
		const Step& later = route.steps[size_t(i)];
		// A button step counts as reached when its button is visible, a part step when the bench
		// is active. The search runs forward, so the nearest such step wins.
		if (later.nodeId.empty() ? !OnScreen(FindButton(later.target)) : !RepairGuide::ActiveBench()) continue;
		GoTo(i);
		return true;
	}
	return false;
}

/// In the workshop the player may have left the page that he was led to, and its tabs may be out of sight.
bool Overlay::LeadBackToPage() {
	const auto isTab = [](const Step& step) { return step.target.starts_with("Tab_"); };
	const auto tab = std::ranges::find_if(route.steps, isTab);
	if (tab == route.steps.end()) return false;
	const auto frameTap = [this](std::string_view target, const std::string& label) {
		const auto at = OnScreen(FindButton(target));
		if (!at) return false;
		Say(Progress() + "tocca " + Golden(label));
		ShowFrame(at);
		return true;
	};
	// Goes back from the step before the current one to the tab, and frames the first button still
	// in sight. In a gasket route at index 4 it tries "MostraDettaglio" (3), then "Tab_MOTORE"
	// (2). The index stays, so the route resumes where it was.
	for (int i = index - 1; i >= tab - route.steps.begin(); --i)
		if (const Step& earlier = route.steps[size_t(i)]; frameTap(earlier.target, earlier.label)) return true;
	// Not even the tab is in sight: the menu that holds it has to be opened first.
	return frameTap("LinguettaMenu", "▼ MENU");
}

void Overlay::Hook(Button& button) {
	// Called in each frame in which the target is visible; without this check it would subscribe
	// anew each time. A button created again, for instance after a scene change, is a different
	// object and gets hooked.
	if (hooked == &button) return;
	hooked = &button;
	tap = Subscription(button.clicked, [this] { Advance(); });
}

/// Leads through everything that must come off before the part, and then the part itself.
void Overlay::ShowPartStep(const Step& step) {
	RepairGuide::Bench* bench = RepairGuide::ActiveBench();
	const SessionPtr session = WorkshopSession::Current();
	if (!bench || !session) return LeadBackToBench();
	// The assembly decides, not a tap: the step also ends if the part was off from the start.
	if (!session->state->assembly->IsInstalled(step.nodeId)) return Advance();
	const NodePtr node = session->blueprint->Find(step.nodeId);
	if (!node) return ShowFrame(std::nullopt);

	Vec3 point{0};
	// Starts the replacement at most once per step, and not over one that is already running. If
	// the player ends it, `dismantling` keeps it from coming straight back.
	if (!dismantling && !session->ReplacementActive() && bench->NodeWorld(node->id, point)) {
		dismantling = true;
		session->StartReplacement(Lower(node->displayName), {node->id}, "");
	}
	// Set in every frame of this step, so a switch to mounting does not last.
	bench->SetRemoveMode(true);
	NodePtr work = bench->WorkTarget();
	if (!work) work = node;
	// Sends the camera only when the part to work on changes; otherwise the player could not turn
	// the view himself.
	if (focusedNode != work->id) bench->GuideFocus(focusedNode = work->id);

	const std::string how = work->HasTorque() ? "tieni premuto sulla vite arancione: " : "togli il pezzo verde: ";
	const std::string towards = work == node ? "" : "  (verso " + step.label + ")";
	Say(Progress() + Golden(how + work->displayName + towards));

	const Camera* camera = Camera::Main();
	// Asks again, since `point` may hold the place of the final part, while the frame belongs
	// around the one to remove now.
	const bool placed = camera && bench->NodeWorld(work->id, point);
	const Vec3 pixel = placed ? camera->WorldToScreen(point) : Vec3(0); // z = 0: behind the camera
	// Scales with the screen's height: 70 pixels at 1080, which gives a frame of 140 by 140, and
	// twice that at 2160.
	const float half = Graphics::ScreenSize().y * 70 / 1080;
	ShowFrame(pixel.z > 0 ? std::optional(Rect{pixel.x - half, pixel.y - half, 2 * half, 2 * half}) : std::nullopt);
}

/// The player has left before the part was off.
void Overlay::LeadBackToBench() {
	// No hook is needed here: as soon as the bench is active again, `ShowPartStep` carries on with
	// the same step.
	const std::optional<Rect> tab = OnScreen(FindButton("Tab_MOTORE"));
	Say((tab ? Progress() + "tocca " : route.title + ": torna in officina e apri ") + Golden("MOTORE"));
	ShowFrame(tab);
}

void Overlay::Say(const std::string& text) {
	const bool diagnosis = OnScreen(FindButton("RisolviMaestro")).has_value(); // its buttons stand at the bottom
	const bool atBottom = Scenes::ActiveName() == WorkshopSaveSystem::WorkshopScene && !diagnosis;
	const bool offer = OnScreen(FindButton("Compra")).has_value();
	// Placed anew with each text, since scene, diagnosis and shop offer can change while a step
	// stays the same. Outside the workshop, or during a diagnosis, the bar goes to the top whether
	// or not there is an offer.
	AllodolaUI::Place(bar->Transform(), !atBottom ? AtTop : offer ? InShop : InWorkshop);
	line->SetText("GPS · " + text);
}

void Overlay::ShowFrame(const std::optional<Rect>& pixels) {
	frame->node().SetActive(pixels.has_value());
	if (!pixels) return;
	// Swings between 0 and 1, which moves the colour from gold to green and the margin from 8 to
	// 14 pixels.
	const float pulse = 0.5f + 0.5f * float(std::sin(5 * Clock::RealTime()));
	for (Image* edge : edges) edge->SetColour(Lerp(HubStyle::Gold, FrameBright, pulse));
	const float unit = 1 / frame->GetCanvas()->Scale(); // canvas units in a pixel
	const float margin = 8 + 6 * pulse;                 // pixels
	// Clamped to the screen, so the border stays visible around a button at the edge: with its
	// left side at 5 and a margin of 8, the frame starts at 0, not at -3.
	const Vec2 from = glm::max(pixels->Min() - margin, Vec2(0));
	const Vec2 to = glm::min(pixels->Max() + margin, Graphics::ScreenSize());
	frame->SetPlace(Vec2(0), Vec2(0), from * unit, (to - from) * unit);
}

} // namespace

namespace RepairGuide {

// Points into the overlay, so the next `Begin` or `Stop` changes what it shows.
const Route* Current() { return Active() ? &Overlay::Existing()->route : nullptr; }
// 0 also stands for no route; `Active` tells the two apart.
int Index() { return Active() ? Overlay::Existing()->index : 0; }
const Step* CurrentStep() { return Overlay::Existing() ? Overlay::Existing()->CurrentStep() : nullptr; }
bool Active() { return CurrentStep(); }

void Stop() {
	if (Active()) Overlay::Existing()->Stop();
}
void JumpTo(int index) {
	// In a route of six steps at index 2, this accepts 3 to 5. Being past the end is left to
	// `Advance`, which also closes the route.
	if (Active() && index > Index() && index < Overlay::Existing()->StepCount()) Overlay::Existing()->GoTo(index);
}
void Advance() {
	if (Active()) Overlay::Existing()->Advance();
}

} // namespace RepairGuide

void ConnectRepairRoutes() {
	RepairGuide::Begin.Set([](const Route& route) {
		// An empty route is ignored and does not stop a running one. Any other replaces the
		// running one; the overlay keeps its own copy.
		if (!route.steps.empty()) Overlay::Ensure().Begin(route);
	});
}

} // namespace Torvella::AllodolaSim
