#pragma once

#include "workshop_scene/lift/direct_interaction.h"
#include "workshop_scene/lift/screen/colour_guide.h"
#include "workshop_scene/lift/screen/lift_canvas.h"

namespace Torvella {

/// What `DirectInteraction` draws over the scooter and asks there: marks on what can be worked on, buttons beside the
/// selected part, a gauge for the selected screw, the list of removed parts, ways out and to the other stations.
class DismantlingOverlay {
public:
	explicit DismantlingOverlay(DirectInteraction& hands);
	void Draw(); // a pass of the immediate GUI
	/// Selects what the mark at this pixel stands for; false = there is none. For the pad's cursor.
	bool PressMark(Engine::Vec2 pixel);
	bool HasButton(Engine::Vec2 pixel) const; // or a panel; marks are none

	/// Where the list of removed parts lies, pixels from the bottom left: presses that begin there don't turn the
	/// camera. Empty = there is none.
	Engine::Rect listScreen;

private:
	struct Mark { // a wrench over something to press
		std::string name;
		Engine::Vec2 at; // its middle
		float size;
		Engine::Colour colour;
		Engine::Rect Square() const { return {at.x - size / 2, at.y - size / 2, size, size}; }
	};
	void AddMark(const std::string& name, Engine::Vec3 place, float size, Engine::Colour colour);
	void MarkWork();    // on the scooter
	void MarkRemoved(); // on the floor
	const Mark* MarkAt(Engine::Vec2 point) const;
	void DrawMarks();
	void DrawGuideTarget();
	void DrawPartButtons();
	void DrawFastenerGauge();
	void DrawStations();
	void DrawRemovedParts();
	void DrawList();
	void RefitAll();
	void DrawColourGuide();
	void DrawMessages();
	void DrawWaysOut();
	void DrawPadCursor();

	std::optional<Engine::Vec2> Place(Engine::Vec3 point) const { return canvas->Place(*hands.Cam(), point); }
	Engine::Vec2 MiddleOf(const std::string& part) const; // on the canvas
	void Choose(const std::string& name);                 // a part or screw
	bool Button(Engine::Rect at, std::string_view text, const Engine::Gui::Style& style = LiftCanvas::Big());

	DirectInteraction& hands;
	ColourGuide guide;
	std::optional<LiftCanvas> canvas; // of this pass
	std::vector<Engine::Rect> taken;  // by buttons and panels, which lie over the marks
	std::vector<Mark> marks;
	std::string pressedMark;
	Engine::TexturePtr icon; // null = no marks
	bool listOpen = false;
	Engine::Vec2 listScroll{0};
};

} // namespace Torvella
