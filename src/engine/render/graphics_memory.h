#pragma once

namespace Torvella::Engine::Graphics {

/// Of the graphics card; 0 when there is none or its driver does not tell. Ask while graphics run.
int MemoryMB();

} // namespace Torvella::Engine::Graphics
