/*
 * Frames a control with two closed lines, dark inside and gold outside. `Create` hangs the ring
 * below the control's graphic, so it moves and disappears with it, and `Draw` builds both lines
 * from the same rounded outline.
 */
#include "ui_input/adaptation/focus_ring.h"

#include "engine/ui/layout.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr Colour Gold{1, 0.8f, 0.15f}, Dark{0.04f, 0.04f, 0.05f};
static constexpr float GoldWidth = 3.5f, DarkWidth = 2; // canvas units
static constexpr float Radius = 5;                      // of the controls' corners

FocusRing& FocusRing::Create(Graphic& around) {
	UiTransform& rect = UiTransform::Create("AnelloFuoco", &around.node());
	rect.Fill();
	// Otherwise a layout group would give the ring a place of its own.
	rect.node().Add<LayoutElement>().SetIgnored(true);
	FocusRing& ring = rect.node().Add<FocusRing>();
	ring.catchesPointer = false;
	return ring;
}

/// A closed line at that distance outside the rectangle.
static std::vector<Vec2> Outline(const Rect& rect, float outside) {
	constexpr int Steps = 6; // in a corner
	const float radius = Radius + outside;
	// Offset of the corner arcs' centres from the middle; zero keeps controls narrower than two
	// radii from turning inside out.
	const Vec2 inner = glm::max(Vec2(rect.width, rect.height) / 2.f - Radius, Vec2(0));
	std::vector<Vec2> points;
	for (int corner = 0; corner < 4; ++corner) {
		const Vec2 side(corner == 0 || corner == 3 ? 1 : -1, corner < 2 ? 1 : -1);
		for (int step = 0; step <= Steps; ++step) {
			const float angle = (float(corner) + float(step) / Steps) * Pi / 2;
			points.push_back(rect.Centre() + inner * side + radius * Vec2(std::cos(angle), std::sin(angle)));
		}
	}
	return points;
}

void FocusRing::Draw(Shape& shape) {
	// Lines are centred on their outline: dark covers 0 to 2 units outside the control, gold 2 to
	// 5.5.
	shape.Line(Outline(shape.rect, DarkWidth / 2), DarkWidth, Dark, true);
	shape.Line(Outline(shape.rect, DarkWidth + GoldWidth / 2), GoldWidth, Gold, true);
}

} // namespace Torvella::AllodolaSim
