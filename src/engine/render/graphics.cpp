/*
 * Starts and stops the renderer, registers the resource loaders and runs one frame from clearing
 * the statistics to presenting. Start hooks DrawFrame to the loop's draw event and Stop unhooks
 * it, with one state record holding the mode, size and listener between them. Drawing and reading
 * are skipped while Gl::Generation is 0, which lets the rest of the program run without graphics.
 */
#include "engine/render/graphics.h"

#include <chrono>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/resources.h"
#include "engine/platform/window.h"
#include "engine/render/card/gl_context.h"
#include "engine/render/card/mesh_card.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/draw_list.h"
#include "engine/render/model.h"
#include "engine/render/view/rehearsal.h"
#include "engine/render/view/render_world.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine::Graphics {

namespace {
struct State {
	Mode mode = Mode::None;
	bool running = false;
	Vec2 size{1280, 800}; // without a window
	int drawListener = 0;
	Statistics last;
};
State state;

TexturePtr LoadTexture(std::string_view path) {
	const auto file = Resources::Find(path, {".png", ".jpg"});
	if (!file) return nullptr;
	const auto bytes = Files::TryReadBytes(*file);
	// Such maps hold numbers, not colours, so they must not be converted from sRGB when read. The
	// ending of the requested path decides: "wall_normal" is numbers, "wall" is colour.
	const bool isNumbers = path.ends_with("_normal") || path.ends_with("_mask") || path.ends_with("_occlusion");
	Texture::Options options;
	options.srgb = !isNumbers;
	options.anisotropy = 16; // as much as the quality of the moment allows
	// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path becomes the
	// name.
	const std::string name(path.substr(path.rfind('/') + 1));
	return bytes ? Texture::FromPicture(name, *bytes, options) : nullptr;
}

void SetLoaders() {
	Resources::SetLoader<Texture>(LoadTexture);
	Resources::SetLoader<Shader>([](std::string_view path) { return Shader::Load(path); });
	Resources::SetLoader<Material>(Material::Load);
	Resources::SetLoader<Model>([](std::string_view path) {
		const auto file = Resources::Find(path, {".glb"});
		const auto bytes = file ? Files::TryReadBytes(*file) : std::nullopt;
		return bytes ? Model::FromGlb(path.substr(path.rfind('/') + 1), *bytes) : nullptr;
	});
}
} // namespace

bool Start(Mode mode, int width, int height) {
	// Ends a running session first, so that DrawFrame is never hooked to the loop twice.
	Stop();
	state.mode = mode;
	state.size = Vec2(std::max(width, 0), std::max(height, 0));
	SetLoaders();
	// A window that is already open is used as it is, without regard to the width and height
	// given. Without graphics the start succeeds at once.
	const bool started = mode == Mode::Window
							 ? (Window::IsOpen() || Window::Open("Allodola", width, height)) && Gl::StartInWindow()
						 : mode == Mode::Headless ? Gl::StartHeadless()
												  : true;
	if (!started) {
		state.mode = Mode::None;
		return false;
	}
	state.running = true;
	state.drawListener = Loop::Draw.Add(DrawFrame);
	return true;
}

void Stop() {
	if (!state.running) return;
	state.running = false;
	Loop::Draw.Remove(state.drawListener);
	Screen::Forget();
	Overlays::Clear();
	RenderWorld::Get().ForgetRequests();
	// Comes after the screen, overlays and requests are let go, so that the context is still there
	// while that happens.
	Gl::Stop();
	state.mode = Mode::None;
}

Vec2 ScreenSize() { return state.mode == Mode::Window ? Window::PixelSize() : state.size; }
void SetHeadlessSize(int width, int height) { state.size = Vec2(std::max(width, 0), std::max(height, 0)); }

void DrawFrame() {
	const auto start = std::chrono::steady_clock::now();
	StatisticsNow() = {};
	// Checked before the generation is read below, so that a context made again here already draws
	// this frame.
	if (Gl::IsLost()) {
		Log::Warning("[Grafica] The graphics context was lost; it is made again");
		Gl::Restart();
	}
	if (Gl::Generation()) {
		Screen::SetSize(ScreenSize());
		Screen::Draw();
	}
	// Done even when nothing could be drawn: the overlays are plain pointers promised for this
	// frame alone, and requests would pile up.
	Overlays::Clear();
	RenderWorld::Get().ForgetRequests();
	state.last = StatisticsNow();
	// Taken before the picture is presented, so waiting for the display does not count.
	state.last.processorMs =
		std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
	if (state.mode == Mode::Window && Gl::Generation()) Screen::ShowInWindow();
}

Bytes ReadScreen() { return Gl::Generation() ? Screen::Read() : Bytes(); }

bool SavePicture(const std::filesystem::path& path) {
	if (!Gl::Generation()) return false;
	// The loop's layout is run here because DrawFrame does not do it. What follows is a full
	// frame: it uses up the instanced draws requested so far and replaces the last statistics.
	Loop::Layout();
	DrawFrame();
	const Bytes rgba = ReadScreen();
	if (rgba.empty()) return false;
	Bytes rgb;
	rgb.reserve(rgba.size() / 4 * 3);
	// Keeps three bytes of every four and drops alpha: the second pixel is read from bytes 4 to 6.
	for (size_t i = 0; i < rgba.size(); i += 4) rgb.insert(rgb.end(), &rgba[i], &rgba[i] + 3);
	const Vec2 size = ScreenSize();
	try {
		Files::WriteWhole(path, EncodePng(int(size.x), int(size.y), 3, rgb));
		return true;
	} catch (const FileError& error) {
		Log::Error(std::string("[Grafica] The picture could not be saved: ") + error.what());
		return false;
	}
}

void Prepare(const Mesh& mesh) {
	// The result is not needed; asking for the card is what makes it.
	if (Gl::Generation()) Mesh::Card::Of(mesh);
}

void DrawInstanced(const MeshPtr& mesh, int submesh, const MaterialPtr& material, std::span<const Mat4> matrices,
				   ShadowMode cast, bool receiveShadows, int layer) {
	// A negative submesh must stop here, as the cast to unsigned below would make it a huge index.
	if (!Gl::Generation() || !mesh || !material || submesh < 0 || matrices.empty()) return;
	if (matrices.size() > 1023) {
		Log::Warning("[Grafica] '" + mesh->name + "' is drawn 1023 times at most in one call");
		matrices = matrices.first(1023);
	}
	RenderWorld::Get().Add({mesh, uint32_t(submesh), material, 0, 0, cast, receiveShadows, layer}, matrices);
}

const Statistics& LastFrame() { return state.last; }
int ShadersMade() { return GlProgram::made; }
bool MakesShaders() { return Rehearsal::UnderWay(); }

} // namespace Torvella::Engine::Graphics
