#pragma once

#include "engine/core/event.h"
#include "engine/render/camera.h"
#include "workshop_scene/lift/detailed_vehicle_view.h"
#include "workshop_scene/lift/fastener_tool.h"
#include "workshop_scene/lift/lift_camera.h"
#include "workshop_scene/lift/pad_cross.h"

namespace Torvella {

class DismantlingOverlay;

/// The player's hands on a scooter that stands on a lift. He walks around it, picks a part, then one of its screws, and
/// turns that by circling it with a finger or the mouse, or by holding a pad's button. What can be done and what came
/// of it stands on the screen.
///
///     auto& hands = node.Add<DirectInteraction>();
///     hands.Changed.Add([&] { owned.disassembly = view.logic.Snapshot(); });
///     hands.Begin(view, camera);
class DirectInteraction final : public Engine::Component {
public:
	void Begin(DetailedVehicleView& view, Engine::Camera& camera);
	void End();
	void Finish();                 // as the button "FINE"
	bool active = false;           // it reads input, moves the camera and draws only then
	Engine::Event<> Changed, Exit; // parts or screws are not as they were; the player has finished, `active` is false
	std::string elsewhere;         // what is left to do on another page, Italian; empty = nothing

	// What is selected: nothing, a part, or a part and one of its screws. Empty = none.
	const std::string& SelPart() const { return selPart; }
	const std::string& SelFast() const { return selFast; }
	void SelectPart(const std::string& name);
	void SelectFastener(const std::string& name); // one that can't be worked on says why instead
	void Back();                                  // by one step
	void Deselect();

	// Work on what is selected.
	void ApplyRotation(float degrees); // of the screw; positive loosens
	void ContextAction();              // what comes next: take the part off, put it back, insert its screws
	void RemovePart();
	bool InstallPart(const std::string& name);        // any that is off
	bool InsertFasteners(const std::string& thenSay); // all of the part's that are out
	void ReplaceStripped();

	// For those who work on the same scooter.
	void Say(const std::string& text); // for 4 s
	std::string Message() const;       // after that, how the selected screw is turned; empty = there is nothing to say
	void Notify() { Changed(); }
	std::string Label(std::string_view name) const; // of a part or screw, Italian
	DetailedVehicleView* View() const { return view.Get(); }
	Engine::Camera* Cam() const { return cam.Get(); }
	PadCross cross;
	void ClaimPress() { guiConsumed = true; }                     // the press belongs to the screen, not to the scooter
	bool PressMoved() const { return gesture.reach > TapPixels; } // the last one: it was no tap
	static bool PadHasShapes(); // a PlayStation's says ✕ where others say A, and □ where they say X

	DirectInteraction();
	~DirectInteraction() override;
	void OnFrame() override;
	void OnGui() override;
	void OnDestroy() override;

private:
	static constexpr float TapPixels = 12;
	enum class Mode { None, Orbit, Rotate, Pinch, Blocked };
	struct Gesture {
		Mode mode = Mode::None;
		Engine::Vec2 downPos{0}, lastPos{0}; // pixels
		float reach = 0;                     // pixels; farthest from where it began
		double downTime = 0;                 // unscaled s
		Engine::Vec2 rotPrev{0};             // last point of a turn around the screw
		float lastPinch = 0;                 // pixels between two fingers
		Engine::Vec2 lastMid{0};
	};
	const FastenerRuntime* Selected() const; // the screw; null = none
	void DropFastener();
	void LookAtAll();
	void LookAtPart(const Engine::Node& part);
	void NoteChange(const std::string& text);
	void ShowTool();

	// Hands (direct_input.cpp).
	void ReadPointers();
	void Press(Engine::Vec2 at);
	void Drag(Engine::Vec2 at);
	void Pinch(Engine::Vec2 first, Engine::Vec2 second);
	void Lift();
	void TurnAround(Engine::Vec2 at);
	void Turn(float degrees); // the tool and the screw; positive loosens
	void Tap(Engine::Vec2 at);
	bool HeldElsewhere(const Engine::Node& hit) const;
	void ReadPad();
	void TurnWithPad(float seconds);

	Engine::Handle<DetailedVehicleView> view;
	Engine::Handle<Engine::Camera> cam;
	LiftCamera orbit;
	std::string selPart, selFast;
	std::string message;
	double msgUntil = 0; // unscaled s
	FastenerTool tool;
	std::unique_ptr<DismantlingOverlay> overlay;

	Gesture gesture;
	std::optional<Engine::Vec2> pendingTap; // waits a frame for the overlay to claim it
	bool guiConsumed = false;
	bool padSpent = false; // the held button has done its work
};

} // namespace Torvella
