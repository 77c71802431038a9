#pragma once

#include <optional>

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

class SlideDrawer;

/// What a press does to a part.
enum class BenchAction {
	None,
	Take,   // from the trolley
	Mount,  // at its place
	Torque, // with the wrench: tighten or loosen
	Remove,
	Blocked // nothing; the player has been told why
};

/// The bench's widgets on the workshop's canvas. Built once; from then on they are only shown, hidden, moved and given
/// new texts.
struct BenchScreen {
	using ButtonHandle = Engine::Handle<Engine::Button>;
	using TextHandle = Engine::Handle<Engine::Text>;
	using ImageHandle = Engine::Handle<Engine::Image>;

	// clang-format off
	static constexpr Colour CTake {0.25f, 1.00f, 0.35f}; // by hand
	static constexpr Colour CMount{0.30f, 0.65f, 1.00f}; // a place to mount
	static constexpr Colour CTight{1.00f, 0.60f, 0.10f}; // for the wrench
	static constexpr Colour CBad  {1.00f, 0.25f, 0.20f}; // too tight
	// clang-format on
	static constexpr Colour PlateBg{0.03f, 0.035f, 0.045f, 0.96f}; // behind texts
	/// The master's word, the areas and the hints share their edges: fractions of the screen's width.
	static constexpr float ColumnLeft = 0.16f, ColumnRight = 0.84f;
	static constexpr float GaugeSize = 132;  // of the torque ring, canvas units
	static constexpr float GaugeReach = 158; // of the figures below its middle, canvas units
	// What markers keep clear of, as shares of the screen's height.
	float AreasTop() const;    // of the bar or of its tab
	float GuideBottom() const; // of the master's word and the services on offer

	/// A line of text on a dark plate that is cut to it; without a text there is no plate.
	struct Tag {
		Engine::Handle<Engine::UiTransform> plate;
		TextHandle text;
		void Set(std::string_view line) const;
	};

	/// A ring over a part, with what can be done there.
	struct Marker {
		Engine::Handle<Engine::UiTransform> rt;
		ImageHandle ring;
		ImageHandle pointer; // in the ring's place while the part is somewhere else
		Tag label, sub;      // above and below; the reticle has none
		bool shown = false;
		Engine::Vec2 screen{0};               // pixels
		float reach = 0;                      // to what stands around it, canvas units
		std::string node;                     // on which it acts…
		BenchAction kind = BenchAction::None; // …and how

		void Show(Engine::Vec2 pixel);
		void Hide();
		/// An arrow that way instead of the ring; with no direction the ring is back.
		void PointTo(std::optional<Engine::Vec2> direction) const;
		void SetMarkerText(std::string_view caption, std::string_view partName) const;
		/// Moves its texts up and down, off a part of that radius in pixels.
		void KeepTextsOff(float radius);

	private:
		void KeepOnScreen(const Tag& tag) const;
	};
	Marker mTake, mMount, mTorque, mRemove, reticle;

	Engine::Handle<Node> markersLayer;
	ImageHandle torqueRingBg, torqueRing; // around the torque marker: how far the thread is tightened
	Tag torqueValue, torqueTarget;

	Engine::Handle<Node> choiceBox; // which way round?
	TextHandle choiceTitle;
	ButtonHandle choiceA, choiceB;
	ButtonHandle targetedBtn;

	Engine::Handle<Node> guideBox;
	TextHandle guideTitle, guideLine, legend;
	ButtonHandle detailBtn, guideBtn;
	ButtonHandle rettificaBtn, sparesBtn, regrindBtn; // what the workshop offers to buy

	Engine::Handle<Node> areaBar;
	std::array<ButtonHandle, 5> areaBtns; // by area; the first is empty
	ButtonHandle modeBtn, areaHandle;
	Engine::Handle<SlideDrawer> areaSlide;

	/// Under the root of the workshop's canvas. `hud` (may be null) stays above it.
	void BuildUI(Node& root, const Node* hud);
	/// The master's word. A long line takes the legend's place as well.
	void Explain(std::string_view title, std::string_view line);
	/// In the middle of the screen, or left of a panel. The services on offer follow the master's word without gaps.
	void Arrange(bool besidePanel) const;

private:
	void BuildMarkers(Node& root);
	void BuildQuestions();
	void BuildGuide(Node& root);
	void BuildServices(Node& root);
	void BuildAreaBar(Node& root);
};

} // namespace Torvella::AllodolaSim
