#pragma once

#include <unordered_map>
#include <unordered_set>

#include "engine/ui/controls.h"

namespace Torvella::AllodolaSim {

/// Fits every canvas to the real screen, unasked: scaling by the screen's shape, texts large enough to read, touch
/// areas large enough to hit, one feel for all lists. It looks twice a second, and at once when something new is on a
/// canvas, so that nobody sees a screen open at the wrong size.
class ResponsiveMobileUIScaler final : public Engine::Component {
public:
	static constexpr int LateOrder = 1000; // when everything else has built its screens

	static void Boot(); // once, after the first scene

	/// Match between width (0) and height (1) for `Canvas::SetMatch`.
	static float AdaptiveMatch(float width, float height);
	static int DragThresholdPx();
	/// Canvas units in a point; a point is 1/720 of the reference height.
	static float UnitsPerPt(const Engine::Canvas& canvas);

	void ApplyAll();
	void OnLateFrame() override;

private:
	/// What has been fitted, by object. `pass`: when it was last there.
	struct FittedText {
		float width; // of its rectangle at that time
		int pass;
	};
	void FixText(Engine::Text& text);
	void FixHitboxes();

	std::unordered_map<uint64_t, FittedText> textWidth;
	std::unordered_set<uint64_t> doneSel, doneScroll;
	Engine::Vec2 screenSeen{0}; // pixels
	int pass = 0;
	double next = 0;            // unscaled s
	uint64_t structureSeen = 0; // of all canvases, after the last pass
};

/// Marks a text that is part of a picture, like the letter on a key: its size stays as it was drawn.
class KeepsTextSize final : public Engine::Component {
public:
	/// For a text in a tight place: that size, larger by the room which a long screen (a phone) has to spare, also
	/// after a resize. Rather than being cut it shrinks down to `least`; 0 = it never shrinks. All in canvas units.
	static void Give(Engine::Text& text, int size, int least);
	void Fit() const;

private:
	int size = 0, least = 0;
};

} // namespace Torvella::AllodolaSim
