#pragma once

#include <string>

#include "engine/platform/window.h"

namespace Torvella::AllodolaSim {

/// Resolution and window mode on a PC, stored and applied again at the next start.
namespace PcDisplaySettings {

using Engine::Window::Size;

bool Available(); // not on phones
void Boot();      // once, after the first scene

const std::vector<Size>& Resolutions(); // smallest first
Size Current();
bool Fullscreen();
std::string ResolutionLabel(); // "Risoluzione: 1920 × 1080"
std::string ModeLabel();
void NextResolution();
void ToggleFullscreen();
void Apply();

/// Of what a display offers, what suits the game.
std::vector<Size> Suitable(std::vector<Size> offered, Size screen, Size window);
Size After(const std::vector<Size>& sizes, Size current);

} // namespace PcDisplaySettings

} // namespace Torvella::AllodolaSim
