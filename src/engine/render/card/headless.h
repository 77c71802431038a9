#pragma once

/// An OpenGL context where there is no window to draw into, in the system's own way.
namespace Torvella::Engine::Gl::Headless {

const char* Start(bool es); // draws with it from now on; null, or what hinders
void Stop();

} // namespace Torvella::Engine::Gl::Headless
