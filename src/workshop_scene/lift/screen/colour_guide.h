#pragma once

#include "workshop_scene/lift/screen/lift_canvas.h"

namespace Torvella {

class DirectInteraction;

/// "GUIDA COLORI": what is left to do until the scooter is whole, marked on it in colours.
class ColourGuide {
public:
	static constexpr Engine::Colour CTake{0.25f, 1, 0.35f};  // a part that can go back now
	static constexpr Engine::Colour CMount{0.3f, 0.65f, 1};  // where it goes
	static constexpr Engine::Colour CTight{1, 0.6f, 0.1f};   // a screw to insert or tighten
	static constexpr Engine::Colour CBad{1, 0.2f, 0.2f};     // a stripped thread
	static constexpr Engine::Colour CWait{0.6f, 0.6f, 0.6f}; // a part that can't go back yet

	struct GTask {
		std::string text;                 // Italian
		std::optional<Engine::Vec3> from; // where the part lies, in the world; none for a screw
		Engine::Vec3 to{0};               // where to act
		Engine::Colour col;
		std::string_view tag;
	};
	/// In the order in which they are best done.
	static std::vector<GTask> Tasks(const DirectInteraction& hands);

	ColourGuide();
	bool assist; // it is on; kept as a preference
	void Toggle();
	void Draw(const DirectInteraction& hands, const LiftCanvas& canvas, const Engine::TexturePtr& icon) const;
};

} // namespace Torvella
