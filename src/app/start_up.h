#pragma once

#include <filesystem>

/// The order in which the game starts and ends. The test driver follows the same steps.
namespace Torvella::App {

/// Connects what lower folders call upward, and registers the scenes. Once a process, before everything else.
void Connect();

/// What must stand before the first scene: the last save slot, devices that feed the input.
void BeforeFirstScene();
/// What needs a scene to be there.
void AfterFirstScene();

int Main(int argc, char** argv);

} // namespace Torvella::App
