#pragma once

#include <string>
#include <string_view>

#include "engine/core/component.h"
#include "engine/ui/controls.h"

namespace Torvella::Cloud {

/// The player's questions to the support, and its answers.
class SupportChatUI final : public Engine::Component {
public:
	/// Does nothing while one is open; without a session it says what is missing.
	static void Open();

private:
	void Build();
	void Close();
	void Ask();
	void Bubble(std::string_view sender, std::string_view text, Engine::Colour colour);
	Engine::Routine ShowNewest();
	Engine::Routine LoadHistory();
	Engine::Routine Send(std::string question);

	static inline Engine::Handle<SupportChatUI> open;
	Engine::Handle<Engine::UiTransform> list;
	Engine::Handle<Engine::TextField> field;
	Engine::Handle<Engine::Text> status;
	bool busy = false; // a question is on its way
};

} // namespace Torvella::Cloud
