#pragma once

#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// The one way from scene to scene: saves the career, covers the screen with a tip of the master mechanic, loads.
class SceneTransitionManager final : public Engine::Component {
public:
	static constexpr const char* HubScene = "MainMenu_And_GarageHub";

	static bool SceneAvailable(std::string_view scene);
	/// Refuses a scene that is not in the build. `reason` stands in the log of saves: "verso l'officina".
	static void Load(const std::string& scene, const std::string& reason);
	/// The same cover for the first scene, which nothing led to: until its shaders are made.
	static void CoverFirst();
	static bool Busy(); // a change is under way: pad and bench rest

	static SceneTransitionManager& I();
	void OnCreate() override;

private:
	Engine::Routine Change(std::string scene);
	Engine::Routine UncoverWhenDrawn();
	void Cover(const std::string& scene);

	Engine::Handle<Engine::Node> cover; // shown during a change
	Engine::Handle<Engine::Text> tipText, titleText;
	Engine::Handle<Engine::Image> bar;
};

} // namespace Torvella::AllodolaSim
