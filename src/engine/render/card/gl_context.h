#pragma once

#include <cstdint>

#include <epoxy/gl.h>

struct SDL_Window;

/// The OpenGL context that everything is drawn with: desktop GL 4.5 core or GL ES 3.2. What lives on the card remembers
/// the `Generation` in which it was made; in another one it is made again from what is kept in memory.
namespace Torvella::Engine::Gl {

enum class Api { Desktop, Es };
inline Api wantedApi = Api::Desktop; // phones have ES; tests draw with both
inline bool wantExtensions = true;   // some phones have none; tests draw without

bool StartHeadless();
bool StartInWindow();
void* MakeContext(SDL_Window* window); // SDL's, of the wanted version; null when there is none to be had
void Stop();
/// Drivers take a context away when they are renewed or have hung, phones when the game sleeps.
bool IsLost();
/// Another context in place of this one, for the same window or none; everything on the card is made again on its next
/// use. False when there is none to be had.
bool Restart();
void Present(); // the window's picture; nothing without a window

/// 0 while there is no context.
uint32_t Generation();

/// Says in the log when the bound framebuffer, just made, can't be drawn into.
void CheckFramebuffer(const char* what);

/// What differs between the machines.
struct Abilities {
	bool es = false;
	bool onProcessor = false;  // there is no graphics card: the processor draws
	bool clipControl = false;  // depth 0..1, which the reversed depth buffer needs for its precision
	bool srgbControl = false;  // ES only: can switch off the conversion when writing into colour textures
	bool srgbAsStored = false; // a texture's colours can also be read without the conversion to light
	float anisotropy = 1;      // upper limit
	int samples = 1;           // upper limit
};
const Abilities& Can();

} // namespace Torvella::Engine::Gl
