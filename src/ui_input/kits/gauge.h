#pragma once

#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// A round dial: scale, red zone and needle. It starts at the lower left and runs clockwise over the top.
class UIGauge final : public Engine::Graphic {
public:
	float maxValue = 12000;
	float redFrom = 9000;
	float value = 0;
	float majorStep = 1000; // from tick to tick
	Engine::Colour arcColor{0.85f, 0.85f, 0.85f, 0.9f}, redColor{0.95f, 0.15f, 0.12f}, needleColor{1, 0.5f, 0.1f};

	static constexpr float StartDeg = 225, SweepDeg = 270; // counter-clockwise from the right

	void Set(float newValue); // changes of up to 1 are not drawn
	float Deg(float ofValue) const;

	void Draw(Engine::Shape& shape) override;
	bool StaysInside() const override { return true; }
};

} // namespace Torvella::AllodolaSim
