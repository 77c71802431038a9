#pragma once

#include "engine/core/component.h"
#include "engine/ui/graphic.h"

/// The ways to earn coins and trophies. Can be read offline, too.
namespace Torvella::Cloud {

class EarnGuideUI final : public Engine::Component {
public:
	static void Open();

private:
	void Build();
	void Close();
	Engine::Routine Refresh();

	static inline Engine::Handle<EarnGuideUI> open;
	Engine::Handle<Engine::Text> mine; // the player's balance
};

} // namespace Torvella::Cloud
