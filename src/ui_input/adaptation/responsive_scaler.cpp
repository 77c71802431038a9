/*
 * Runs repeated passes that fit every canvas to the current screen. A late frame starts a pass
 * when half a second has gone by or the canvases' structure has changed. The pass sets the match
 * first and lays each canvas out, because the text and touch-area steps work on measured
 * rectangles. Objects already treated are remembered by id, so a pass over an unchanged screen has
 * little to do. Texts with `KeepsTextSize` follow their own rule instead of the general limits.
 */
#include "ui_input/adaptation/responsive_scaler.h"

#include "engine/core/clock.h"
#include "engine/platform/window.h"
#include "engine/render/graphics.h"
#include "engine/ui/layout.h"
#include "engine/ui/ui_links.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr double PassEvery = 0.5; // s

// Sizes of text on the 1080 reference, canvas units: raised to the minimum, and in raising not beyond the maximum.
constexpr int TitleMin = 36, TitleMax = 42;   // texts from `TitleFrom` on
constexpr int ButtonMin = 27, ButtonMax = 30; // in a control
constexpr int DescMin = 23, DescMax = 25;     // all others
constexpr float TitleFrom = 30;
constexpr int LeastCaption = 21; // to which a control's caption goes down before it loses a line or tears a word

constexpr float Pt = 1.5f; // canvas units in a point

constexpr float HitMinPt = 52, GapPt = 2; // height of a touch area, and what stays free between two

constexpr float Elasticity = 0.08f, Deceleration = 0.12f, ScrollSensitivity = 28;

void GiveFeel(ScrollView& list) {
	list.elastic = true;
	list.elasticity = Elasticity;
	list.inertia = true;
	list.deceleration = Deceleration;
	constexpr float LinesPerNotch = 3;
	list.wheelStep = LinesPerNotch * ScrollSensitivity;
}

} // namespace

void ResponsiveMobileUIScaler::Boot() {
	static Handle<ResponsiveMobileUIScaler> one;
	if (one) return;
	Node& node = Node::Create("ResponsiveMobileUIScaler");
	node.KeepAcrossScenes();
	one = node.Add<ResponsiveMobileUIScaler>();
}

// A tenth of an inch, but at least 16 pixels: 96 dpi gives 16, 420 dpi gives 42.
int ResponsiveMobileUIScaler::DragThresholdPx() { return std::max(16, RoundToInt(Window::Dpi() / 10)); }

// 16:9 gives 0.5; longer screens go towards 1 (height) and squarer ones towards 0 (width). At 18:9
// the aspect of 2 lies halfway to 20:9, which gives 0.75.
float ResponsiveMobileUIScaler::AdaptiveMatch(float width, float height) {
	constexpr float Reference = 16 / 9.f, Longest = 20 / 9.f, Squarest = 4 / 3.f;
	const float aspect = width / std::max(height, 1.f);
	if (aspect >= Reference) return 0.5f + 0.5f * InverseLerp(Reference, Longest, aspect);
	return 0.5f - 0.5f * InverseLerp(Reference, Squarest, aspect);
}

// A reference height of 1080 gives 1.5 and one of 720 gives 1; a canvas that does not scale with
// the screen takes the fixed `Pt`.
float ResponsiveMobileUIScaler::UnitsPerPt(const Canvas& canvas) {
	return canvas.GetScaling().withScreen ? canvas.GetScaling().reference.y / 720 : Pt;
}

void ResponsiveMobileUIScaler::OnLateFrame() {
	if (Clock::UnscaledTime() < next && structureVersion == structureSeen) return;
	next = Clock::UnscaledTime() + PassEvery;
	ApplyAll();
	// Read after the pass, so that changes the pass makes itself do not set off another one.
	structureSeen = structureVersion;
}

void ResponsiveMobileUIScaler::ApplyAll() {
	++pass;
	UiEvents::SetDragThreshold(float(DragThresholdPx()));
	const Vec2 screen = Graphics::ScreenSize();
	if (std::exchange(screenSeen, screen) != screen) textWidth.clear(); // every text is looked at anew
	const float match = AdaptiveMatch(screen.x, screen.y);
	size_t texts = 0;
	// A copy, so that a change to the list of canvases during layout cannot invalidate the loop.
	for (Canvas* canvas : std::vector(Canvas::All().begin(), Canvas::All().end())) {
		if (canvas->GetScaling().withScreen) canvas->SetMatch(match);
		canvas->LayOutNow(); // what follows looks at widths and heights
		for (ScrollView* list : canvas->node().AllBelow<ScrollView>(Node::Which::ActiveOnly))
			if (doneScroll.insert(list->id).second) GiveFeel(*list);
		// Canvases in the world get the list feel above, but their texts and controls keep the
		// size they were built with.
		if (canvas->GetSpace() == Canvas::Space::World) continue;
		for (Text* text : canvas->node().AllBelow<Text>(Node::Which::ActiveOnly)) {
			FixText(*text);
			++texts;
		}
	}
	// Only after the loop, when every canvas has been laid out and neighbours can be measured
	// against each other.
	FixHitboxes();
	if (textWidth.size() > 2 * texts + 1000) // mostly of texts that are gone
		std::erase_if(textWidth, [&](const auto& entry) { return entry.second.pass != pass; });
}

// Texts

void ResponsiveMobileUIScaler::FixText(Text& text) {
	const float width = text.Transform().Size().x;
	// Not laid out yet: nothing is remembered, so the next pass tries again.
	if (width < 1) return;
	const auto [known, isNew] = textWidth.try_emplace(text.id, FittedText{width, pass});
	known->second.pass = pass;
	if (!isNew && std::abs(known->second.width - width) < 1) return;
	known->second.width = width;
	Node& node = text.node();
	if (const KeepsTextSize* own = node.Get<KeepsTextSize>()) return own->Fit();

	const Selectable* control = node.GetInParents<Selectable>();
	const bool isTyped = dynamic_cast<const TextField*>(control);
	if (!isTyped && !UiEvents::Handles(node, ~0u)) text.catchesPointer = false; // a caption never swallows a tap

	TextStyle style = text.Style();
	const float scale = UnitsPerPt(*text.Transform().GetCanvas()) / Pt;
	const bool isTitle = style.size >= TitleFrom * scale;
	const int cap = RoundToInt(scale * float(control ? ButtonMax : isTitle ? TitleMax : DescMax));
	const int least = RoundToInt(scale * float(control ? ButtonMin : isTitle ? TitleMin : DescMin));

	// Text that shrinks to fit must not shrink below the readable minimum either.
	if (style.bestFitMin > 0 && style.bestFitMin < least) {
		style.bestFitMin = least;
		style.bestFitMax = std::max(style.bestFitMax, least);
	}
	// At scale 1 a button text of 20 becomes 25, is lifted to 27 and stays under the cap of 30; a
	// title of 32 becomes 40. The result is never below `least`, so fitting the same text again
	// does not make it grow further.
	if (style.size < float(least)) {
		style.size = float(std::min(cap, std::max(least, RoundToInt(1.25f * style.size))));
		style.bestFitMin = least;
		style.bestFitMax = int(style.size);
		if (!control) style.lineSpacing = std::max(style.lineSpacing, 1.1f);
	}
	// Must follow the raising, since it lowers the minimum set there: a caption of 27 may then
	// shrink to 21.
	if (control && !isTyped && style.wrap) {
		style.bestFitMin = RoundToInt(scale * LeastCaption);
		style.bestFitMax = std::max(style.bestFitMax, int(style.size));
	}
	text.SetStyle(style);
}

void KeepsTextSize::Give(Text& text, int size, int least) {
	KeepsTextSize& own = text.node().GetOrAdd<KeepsTextSize>();
	own.size = size;
	own.least = least;
	own.Fit();
}

void KeepsTextSize::Fit() const {
	// Size 0 is the bare mark: the text keeps its style, and the scaler leaves it alone as well.
	if (size == 0) return;
	Text& text = *node().Get<Text>();
	TextStyle style = text.Style();
	style.size = float(AllodolaUI::SizeForScreen(size));
	style.bestFitMin = least;
	// With `least` 0 both limits become 0, which turns the shrinking off.
	style.bestFitMax = least > 0 ? int(style.size) : 0;
	text.SetStyle(style);
}

// Touch areas

void ResponsiveMobileUIScaler::FixHitboxes() {
	/// A control's rectangle in units of its canvas.
	struct Placed {
		Selectable* control;
		Canvas* canvas;
		Rect at;
	};
	std::vector<Placed> all;
	// Indices rather than pointers, because `all` may move its contents while it grows.
	std::vector<size_t> fresh; // numbers in `all`
	bool anyNew = false;
	for (const Selectable* control : Selectable::All()) anyNew |= !doneSel.contains(control->id);
	if (!anyNew) return;
	for (Selectable* control : Selectable::All()) {
		const UiTransform* rect = control->node().Get<UiTransform>();
		Canvas* canvas = rect ? rect->GetCanvas() : nullptr;
		if (!canvas || canvas->GetSpace() == Canvas::Space::World) continue;
		Rect at = rect->OnScreen();
		for (float* length : {&at.x, &at.y, &at.width, &at.height}) *length /= canvas->Scale();
		if (at.width < 1 || at.height < 1) continue; // not laid out yet
		// Only new controls get an area, but the old ones stay in `all` as neighbours that limit
		// the growth.
		if (doneSel.insert(control->id).second) fresh.push_back(all.size());
		all.push_back({control, canvas, at});
	}

	for (const size_t number : fresh) {
		const auto& [control, canvas, at] = all[number];
		// With 1.5 units to a point the goal is 78 units: a control 50 high lacks 28, so 14 on
		// each side.
		const float point = UnitsPerPt(*canvas), missing = HitMinPt * point - at.height;
		if (missing <= 0.5f) continue;
		// Two neighbours grow towards each other at most to the middle of their gap, less a little.
		float up = missing / 2, down = missing / 2;
		for (const Placed& other : all) {
			const bool besides = other.at.x >= at.x + at.width || other.at.x + other.at.width <= at.x;
			if (other.canvas != canvas || other.control == control || besides) continue;
			const Node &own = control->node(), &its = other.control->node();
			// A control inside another overlaps it by design and must not limit it.
			if (own.IsBelow(its) || its.IsBelow(own)) continue;
			const float above = other.at.y - (at.y + at.height), below = at.y - (other.at.y + other.at.height);
			// A gap of 20 units allows 20 / 2 - 3 = 7 to each side, which leaves 6 free. A
			// neighbour that overlaps in height limits neither direction.
			if (above >= 0)
				up = std::min(up, std::max(0.f, above / 2 - GapPt * point));
			else if (below >= 0)
				down = std::min(down, std::max(0.f, below / 2 - GapPt * point));
		}
		if (up + down < 0.5f) continue;

		Image& area = Image::Create("AreaTocco", &control->node(), {0, 0, 0, 0});
		area.node().SetSiblingIndex(0); // behind the control's own graphics
		// Otherwise a layout on the control would reserve room for the area and shift its
		// contents.
		area.node().Add<LayoutElement>().SetIgnored(true);
		area.Transform().Fill();
		// Offsets count in the control's own units, so its scale is divided out; the lower limit
		// avoids dividing by zero while a control is scaled to nothing.
		const float unit =
			std::max(control->node().Scale().y / canvas->Scale(), 0.0001f); // the control's own, in canvas units
		area.Transform().SetOffsets({0, -down / unit}, {0, up / unit});
	}
}

} // namespace Torvella::AllodolaSim
