#pragma once

#include <span>
#include <string>

#include "engine/render/environment.h"
#include "engine/render/renderer.h"

/// The renderer as a whole: start, one frame, pictures of the screen.
namespace Torvella::Engine::Graphics {

enum class Mode {
	Window,   // an SDL window
	Headless, // no display: pictures go to memory, the same ones
	None      // no graphics at all; everything else works, nothing is drawn
};
/// False, with a line in the log, when the machine can't.
bool Start(Mode mode, int width, int height);
void Stop();

Vec2 ScreenSize(); // pixels
void SetHeadlessSize(int width, int height);

/// Draws cameras, then canvases; in a window it presents. The frame loop calls it.
void DrawFrame();
/// The screen as drawn last, RGBA rows from the bottom up.
Bytes ReadScreen();
/// Draws the present state and writes a PNG. False when that fails.
bool SavePicture(const std::filesystem::path& path);

/// Brings a mesh to the card now: the frame in which it is first seen then needs no more time than others.
void Prepare(const Mesh& mesh);

/// Draws the same mesh many times, in this frame only. Matrices are copied; at most 1023 of them.
void DrawInstanced(const MeshPtr& mesh, int submesh, const MaterialPtr& material, std::span<const Mat4> matrices,
				   ShadowMode cast = ShadowMode::On, bool receiveShadows = true, int layer = 0);

/// What the last frame took.
struct Statistics {
	int colourDraws = 0, shadowDraws = 0;
	int64_t triangles = 0;
	double processorMs = 0; // of drawing alone
};
const Statistics& LastFrame();

/// Shaders made since the start. Each takes longer than a frame, so none should be made in the middle of play.
int ShadersMade();
/// The first frames of a scene still make shaders: its loading screen stays up until they are there.
bool MakesShaders();

} // namespace Torvella::Engine::Graphics
