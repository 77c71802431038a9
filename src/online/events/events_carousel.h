#pragma once

#include <string>
#include <string_view>

#include "data/online/mini_json.h"
#include "engine/core/component.h"
#include "engine/ui/graphic.h"

/// What the community has planned: drags, races, tournaments, as a strip of cards to scroll through.
namespace Torvella::Cloud {

class EventsCarouselUI final : public Engine::Component {
public:
	static void Open();

	/// "domenica 10 maggio · 20:30" in the device's time zone; empty when it is no date.
	static std::string StartText(std::string_view startsAt);
	static std::string ExtraText(const JsonValue& event); // fee and prize

private:
	void Build();
	void BuildStrip();
	void Card(const JsonValue& event);
	Engine::Routine Load();

	Engine::Handle<Engine::Node> content;
	Engine::Handle<Engine::Text> status;
};

} // namespace Torvella::Cloud
