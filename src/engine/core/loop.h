#pragma once

#include "engine/core/event.h"

namespace Torvella::Engine {
class Component;
}

/// The frame. Its order is fixed; what stands in brackets is filled in by whoever adds a listener to the event here.
///
///     requested scene change → [OsEvents] → [BeforeInput] → [Input] → due starts → 0..n fixed steps →
///     [BeforeCanvasEvents] → [CanvasEvents] → frame callbacks → routines → network replies → late callbacks →
///     [GuiPasses] → freeing the destroyed → [Layout] → [Draw]
///
/// Starts that become due later in a frame, by a press or a frame callback, run before the frame and late callbacks:
/// what is drawn has always started.
namespace Torvella::Engine::Loop {

inline Event<> OsEvents;           // the window's messages
inline Event<> BeforeInput;        // whoever feeds virtual devices
inline Event<> Input;              // device states, press edges, rebinding
inline Event<> BeforeCanvasEvents; // pad focus
inline Event<> CanvasEvents;       // pointer and selection events of the canvas UI
inline Event<> GuiPasses;          // immediate-mode GUI, the repaint only recorded
inline Event<> Layout;             // canvas layout and meshes
inline Event<> Draw;               // pictures and present; not raised where nothing is shown
inline Event<bool> Paused;         // by `Pause`, outside the frame's order: true = everything stands

/// One frame, `seconds` of real time after the last.
void Frame(double seconds, bool draw = true);

/// For the immediate GUI: hands it each component that draws with it. It calls `OnGui` in as many passes as it needs.
void CallGui(const std::function<void(Component&)>& runPasses);

/// The application went to the background or came back: game time and sound stand meanwhile; components hear it and
/// save. Once the game ends nothing goes on any more.
void Pause(bool paused);
void RequestQuit(); // the frame loop ends after this frame
bool QuitRequested();
/// Ends the game: quit callbacks, then every scene's and kept object's disable and destroy callbacks.
void Shutdown();

} // namespace Torvella::Engine::Loop
