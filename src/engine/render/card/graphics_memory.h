#pragma once

namespace Torvella::Engine::Graphics {

// Ask while graphics run.
int MemoryMB();        // of the graphics card; 0 when there is none or its driver does not tell
bool ProcessorDraws(); // there is no graphics card

} // namespace Torvella::Engine::Graphics
