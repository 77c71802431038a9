#pragma once

#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// The golden frame round the control that the pad would press. A dark line sets it off from golden buttons.
class FocusRing final : public Engine::Graphic {
public:
	static FocusRing& Create(Engine::Graphic& around);
	void Draw(Engine::Shape& shape) override;
};

} // namespace Torvella::AllodolaSim
