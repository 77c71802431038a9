/*
 * Works out what is left to do on the dismantled scooter and draws it as rings, lines and a line
 * of instruction. `Draw` asks `Tasks` for a fresh list each time, so nothing has to be kept in
 * step with the disassembly logic. `Tasks` turns screws and removed parts into entries and orders
 * them; the first is the next step, and it alone pulses and carries labels. The hands passed in
 * must have a view and, for drawing, a camera. `assist` is only stored here: `Draw` doesn't look
 * at it.
 */
#include "workshop_scene/lift/screen/colour_guide.h"

#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/preferences.h"
#include "engine/core/text.h"
#include "ui_input/kits/guide.h"
#include "workshop_scene/lift/direct_interaction.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_block.h"

namespace Torvella {

using namespace Engine;
using GTask = ColourGuide::GTask;

static constexpr const char* Preference = "tv_guide360"; // 1 = on

// With no stored preference the guide is on.
ColourGuide::ColourGuide() : assist(Preferences::Int(Preference, 1) == 1) {}

void ColourGuide::Toggle() {
	assist = !assist;
	Preferences::SetInt(Preference, assist);
}

// What is to be done

/// A little above the middle of what shows of a part.
static Vec3 Above(const Node& part) {
	const Box box = DetailedVehicleView::PartBounds(part);
	return {box.Centre().x, box.max.y + 0.06f, box.Centre().z};
}

/// The middle of a part where it is mounted. Its node may lie elsewhere: most of the model's lie at the scooter's
/// origin.
static Vec3 MountedMiddle(const DetailedVehicleView& view, const std::string& name, const Node& part) {
	// A part without a known assembled pose is taken to belong at the default one.
	const auto home = view.AssembledPose(name).value_or(DetailedVehicleView::Pose());
	const Vec3 offset = DetailedVehicleView::PartBounds(part).Centre() - part.Position();
	// The offset from node to middle is turned back into the part's own axes, then into the
	// mounted pose. If the part lies turned by 180 degrees about y with its middle at +0.3 along
	// x, the offset is -0.3 in its own axes, and an unturned home puts the middle 0.3 to the other
	// side.
	return home.position + home.rotation * (glm::inverse(part.Rotation()) * offset);
}

// Gives one of three tasks for a removed part: fetch it from another station, carry it to its
// place, or wait until something else is mounted. Only the last two have a `from`, and so a second
// ring.
static GTask PartTask(const DirectInteraction& hands, const std::string& name, const Node& node) {
	const DetailedVehicleView& view = *hands.View();
	const std::string label = hands.Label(name);
	const Vec3 from = Above(node), to = MountedMiddle(view, name, node);
	std::string reason; // "Prima rimonta: Cilindro"
	const bool fits = view.logic.CanInstallPart(name, reason);
	// The part could be mounted but is held by another station, so the ring sits on the part and
	// the text names the button to press.
	if (fits && view.heldElsewhere.contains(name)) {
		const bool isBlock = name == FrameEngineBlock().enginePart;
		const std::string_view station = isBlock ? "MONTA BLOCCO MOTORE" : "BANCO DA LAVORO"; // a button's text
		return {label + ": premi " + std::string(station), std::nullopt, from, ColourGuide::CTake, station};
	}
	if (fits) return {"Prendi " + label + " (verde) e montalo nel punto blu", from, to, ColourGuide::CTake, "PRENDI"};
	// The reason's capital P is cut off and a small one put in its place, as in "Sella: prima
	// rimonta: Cilindro". It must not be empty, since `substr(1)` would throw.
	return {label + ": p" + reason.substr(1), from, to, ColourGuide::CWait, "ATTENDI"};
}

/// "la vite M6 di sella" of "Vite M6 di sella"; nuts and bolts are masculine.
static std::string WithArticle(const std::string& screw) {
	// Only a name that begins with "Vite" gets the feminine article: "Dado M8" becomes "il dado
	// M8".
	return (screw.starts_with("Vite") ? "la " : "il ") + Engine::Lower(screw.substr(0, 1)) + screw.substr(1);
}

/// None for a screw that is fine, or that the player is turning.
static std::optional<GTask> ScrewTask(const DirectInteraction& hands, const FastenerRuntime& fastener) {
	const std::string &name = fastener.def.name, label = hands.Label(name);
	const Node* node = hands.View()->Find(name);
	// A screw without a node is shown at its home.
	const Vec3 home = hands.View()->HomeWorld(name), now = node ? node->Position() : home;
	const DPart* part = hands.View()->logic.Part(fastener.def.holds);
	std::string cover; // "Prima togli: Sella"
	// When other parts still lie over the one this screw holds, what to take off first is added to
	// the text of whichever task results.
	if (part && !hands.View()->logic.DependenciesRemoved(*part, cover)) cover = ": p" + cover.substr(1);
	const auto task = [&](const std::string& text, Vec3 to, Colour colour, std::string_view tag) {
		return GTask{text + cover, std::nullopt, to, colour, tag};
	};
	switch (fastener.state) {
	case FastenerState::Removed:
		// A removed screw lies somewhere else, so the ring marks its hole and not its node.
		return task("Inserisci " + WithArticle(label), home, ColourGuide::CTight, "INSERISCI");
	case FastenerState::Loosening:
		// The selected screw is being turned right now and needs no prompt. Any other half-loose
		// one is treated like an inserted one and asked to be tightened.
		if (name == hands.SelFast()) return std::nullopt;
		[[fallthrough]];
	case FastenerState::Inserted:
		return task("Serra " + WithArticle(label) + " (" + Number(fastener.def.torque_nm, "0") + " Nm)", now,
					ColourGuide::CTight, "SERRA");
	case FastenerState::Stripped:
		return task("Filetto spanato: " + label + " va sostituita", now, ColourGuide::CBad, "SOSTITUISCI");
	case FastenerState::Tight:
		break;
	}
	return std::nullopt;
}

/// The selected part, once he has begun to take it off; else null.
static const DPart* ComesOff(const DirectInteraction& hands) {
	const DisassemblyLogic& logic = hands.View()->logic;
	const DPart* part = logic.Part(hands.SelPart());
	std::string cover;
	// A part that is already off, or still covered by others, can't be the one coming off.
	if (!part || !logic.IsOnVehicle(part->name) || !logic.DependenciesRemoved(*part, cover)) return nullptr;
	const auto isOut = [&](const std::string& screw) {
		return logic.Fastener(screw) && logic.Fastener(screw)->state == FastenerState::Removed;
	};
	// One removed screw is enough to tell taking off from mere selecting. A part without fasteners
	// therefore never qualifies.
	return std::ranges::any_of(part->fasteners, isOut) ? part : nullptr;
}

/// Its other screws, the one in hand first, then the part itself.
static std::vector<GTask> TakingOff(const DirectInteraction& hands, const DPart& part) {
	// Returns either the screws still to be undone or, once none is left, a single task for the
	// part itself.
	const DetailedVehicleView& view = *hands.View();
	std::vector<GTask> tasks;
	for (const std::string& name : part.fasteners) {
		const FastenerRuntime* fastener = view.logic.Fastener(name);
		const Node* node = view.Find(name);
		if (!fastener || !node || fastener->state == FastenerState::Removed) continue;
		GTask task{"Svita " + WithArticle(hands.Label(name)), std::nullopt, node->Position(), ColourGuide::CTight,
				   "SVITA"};
		// A stripped screw can't simply be undone, so its own task replaces this one. The result
		// may be dereferenced because `ScrewTask` has a task for each stripped screw.
		if (fastener->state == FastenerState::Stripped) task = *ScrewTask(hands, *fastener);
		// Only the selected screw goes to the front; the others keep the part's order.
		tasks.insert(name == hands.SelFast() ? tasks.begin() : tasks.end(), std::move(task));
	}
	const Node* node = view.Find(part.name);
	if (tasks.empty() && node)
		tasks.push_back({part.label + ": premi TOGLI", std::nullopt, DetailedVehicleView::PartBounds(*node).Centre(),
						 ColourGuide::CTake, "TOGLI"});
	return tasks;
}

// The order is the rule of the guide: first the part being taken off, then loose screws that will
// be covered, then parts to mount, then the remaining screws.
std::vector<GTask> ColourGuide::Tasks(const DirectInteraction& hands) {
	const DetailedVehicleView& view = *hands.View();
	const DPart* comesOff = ComesOff(hands);
	std::vector<GTask> covered, parts, others;
	for (const FastenerRuntime& fastener : view.logic.Fasteners()) {
		const DPart* part = view.logic.Part(fastener.def.holds);
		// Screws of a removed part wait until it is back. Those of the part coming off are left to
		// `TakingOff`, or the guide would ask to refit what the player is just undoing.
		if (!part || part == comesOff || view.logic.IsRemoved(part->name)) continue;
		// Nothing may go over a loose screw.
		const bool getsCovered = !part->depends_on.empty() && view.logic.IsOnVehicle(part->name);
		// A part with dependencies has others that go over it, so its screws must be seen to
		// before those parts return. The rest can wait until the end.
		if (auto task = ScrewTask(hands, fastener)) (getsCovered ? covered : others).push_back(std::move(*task));
	}
	std::vector<std::string> removed(view.heldElsewhere.begin(), view.heldElsewhere.end());
	// The bench is read backwards, after the parts held elsewhere.
	removed.insert(removed.end(), view.BenchOrder().rbegin(), view.BenchOrder().rend());
	for (const std::string& name : removed)
		if (const Node* node = view.Find(name)) parts.push_back(PartTask(hands, name, *node));
	// Parts that can't be mounted yet move to the back and both groups keep their order: waiting
	// A, then B and C that fit, become B, C, A.
	std::ranges::stable_partition(parts, [](const GTask& task) { return task.col != CWait; });

	std::vector<GTask> tasks = comesOff ? TakingOff(hands, *comesOff) : std::vector<GTask>();
	std::ranges::move(covered, std::back_inserter(tasks));
	std::ranges::move(parts, std::back_inserter(tasks));
	std::ranges::move(others, std::back_inserter(tasks));
	return tasks;
}

// Drawing

static void Label(Vec2 at, std::string_view text, Colour colour) {
	static const Gui::Style& bold = *new Gui::Style([] {
		Gui::Style style = Gui::GetSkin().label;
		style.text.size = 16;
		style.text.bold = true;
		style.text.anchor = TextAnchor::MiddleCentre;
		return style;
	}());
	Gui::Style style = bold;
	style.text.colour = colour;
	LiftCanvas::Shadowed({at.x - 120, at.y, 240, 24}, text, style);
}

/// `label` may be empty. The ring of the first task pulses.
static void Ring(const TexturePtr& icon, Vec2 at, Colour colour, bool strong, const std::string& label) {
	// The strong ring swings by 15%, between about 49 and 67 units, roughly once a second.
	const float size = strong ? 58 * (1 + 0.15f * float(std::sin(6 * Clock::UnscaledTime()))) : 40;
	Gui::SetTint(colour.WithAlpha(strong ? 1 : 0.65f));
	Gui::Picture({at.x - size / 2, at.y - size / 2, size, size}, icon);
	// The tint holds for whatever is drawn next, so it is set back to white.
	Gui::SetTint({1, 1, 1});
	if (!label.empty()) Label({at.x, at.y + size / 2}, label, colour);
}

static void Line(Vec2 from, Vec2 to, Colour colour) {
	constexpr float Width = 4;
	// The line is a level bar turned about its start, which changes the matrix for all later
	// drawing; hence the copy and its return. From (0, 0) to (0, 100) it is 100 long and turned by
	// 90 degrees.
	const Mat4 matrix = Gui::Matrix();
	const Vec2 way = to - from;
	Gui::RotateAbout(std::atan2(way.y, way.x) * RadToDeg, from);
	Gui::Fill({from.x, from.y - Width / 2, glm::length(way), Width}, colour.WithAlpha(0.85f));
	Gui::SetMatrix(matrix);
}

static void Draw(const GTask& task, bool first, const Camera& camera, const LiftCanvas& canvas,
				 const TexturePtr& icon) {
	const auto named = [&](std::string label) { return first ? std::move(label) : std::string(); };
	const std::string tag(task.tag);
	const std::optional<Vec2> to = canvas.Place(camera, task.to);
	// Without a `from` there is one ring in the task's colour. Otherwise two rings are drawn, each
	// only if its place can be shown on the canvas.
	if (!task.from) {
		if (to) Ring(icon, *to, task.col, first, named(tag));
		return;
	}
	const std::optional<Vec2> from = canvas.Place(camera, *task.from);
	// Waiting parts get no line unless they come first, which keeps the picture readable when many
	// parts are off.
	if (from && to && (first || task.col == ColourGuide::CTake)) Line(*from, *to, task.col);
	if (from) Ring(icon, *from, task.col, first, named(tag + ": PEZZO"));
	if (to) Ring(icon, *to, ColourGuide::CMount, first, named("MONTA QUI"));
}

static void DrawInstruction(const std::vector<GTask>& tasks, const DirectInteraction& hands, const LiftCanvas& canvas) {
	std::string text, reason;
	// Open tasks go before the roadworthiness check, and work left on another page is mentioned
	// only when both have nothing to say. The step stays 1 because finished tasks drop out and the
	// total shrinks.
	if (!tasks.empty())
		text = "<b>Passo 1 di " + std::to_string(tasks.size()) + ":</b> " + tasks.front().text;
	else if (!hands.View()->logic.IsRoadworthy(reason))
		text = "<b>Da completare:</b> " + reason;
	else
		text = hands.elsewhere.empty() ? "<b>Tutto a posto.</b> Premi FINE per uscire." : hands.elsewhere;

	const float y = Guide::PartTarget().empty() ? 70 : 138; // below the repair guide's box
	LiftCanvas::Shade({220, y, canvas.width - 560, 64}, 0.75f);
	Gui::Style style = LiftCanvas::Text();
	style.text.size = 17;
	Gui::Label({230, y + 2, canvas.width - 580, 38}, text, style);
	style.text.size = 14;
	Gui::Label({230, y + 38, canvas.width - 580, 24},
			   "<color=#40ff59>● verde</color> prendi il pezzo   <color=#4da6ff>● blu</color> dove montarlo   "
			   "<color=#ff991a>● arancione</color> vite   <color=#ff3333>● rosso</color> guasto",
			   style);
}

void ColourGuide::Draw(const DirectInteraction& hands, const LiftCanvas& canvas, const TexturePtr& icon) const {
	const std::vector<GTask> tasks = Tasks(hands);
	// Runs backwards so that the first task is drawn last and lies on top. The test comes before
	// the decrement, so an empty list ends the loop before the unsigned index is used.
	for (size_t i = tasks.size(); i-- > 0;) Torvella::Draw(tasks[i], i == 0, *hands.Cam(), canvas, icon);
	DrawInstruction(tasks, hands, canvas);
}

} // namespace Torvella
