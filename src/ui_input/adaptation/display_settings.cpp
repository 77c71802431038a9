/*
 * Picks and keeps a PC's resolution and window mode. The list of sizes is built once; the two
 * change functions derive the next state from the stored one, write it to preferences and let
 * `Apply` read it back into the window. So storing has to come before applying, and labels, list
 * position and window all follow the same stored values.
 */
#include "ui_input/adaptation/display_settings.h"

#include "engine/core/device.h"
#include "engine/core/preferences.h"
#include "engine/render/graphics.h"

namespace Torvella::AllodolaSim::PcDisplaySettings {

using namespace Engine;

static constexpr const char *KW = "AllodolaSim.Pc.W", *KH = "AllodolaSim.Pc.H", *KFull = "AllodolaSim.Pc.Full";

static bool Smaller(Size a, Size b) { return std::pair(a.width, a.height) < std::pair(b.width, b.height); }

static Size WindowSize() {
	const Vec2 pixels = Graphics::ScreenSize();
	return {int(pixels.x), int(pixels.y)};
}

std::vector<Size> Suitable(std::vector<Size> offered, Size screen, Size window) {
	// The minimum holds for offered sizes only. The screen's own size joins afterwards, however
	// small, and the window stands in when nothing is left, so the result is never empty and
	// `After` may take its front.
	std::erase_if(offered, [](Size size) { return size.width < 1024 || size.height < 576; });
	if (screen.width > 0) offered.push_back(screen);
	if (offered.empty()) offered.push_back({std::max(window.width, 640), std::max(window.height, 360)});
	std::sort(offered.begin(), offered.end(), Smaller);
	// `unique` drops only adjacent equals, hence the sort first; the screen's size is often
	// offered too.
	offered.erase(std::unique(offered.begin(), offered.end()), offered.end());
	return offered;
}

Size After(const std::vector<Size>& sizes, Size current) {
	auto at = std::find(sizes.begin(), sizes.end(), current);
	// With 1280, 1920 and 2560 wide on offer, a current width of 1600 steps back to 1280, and the
	// increment below then yields 1920.
	if (at == sizes.end()) { // the last one that is no wider
		at = std::upper_bound(sizes.begin(), sizes.end(), current.width,
							  [](int width, Size size) { return width < size.width; });
		if (at != sizes.begin()) --at;
	}
	return ++at == sizes.end() ? sizes.front() : *at;
}

bool Available() { return !Device::IsMobile(); }

const std::vector<Size>& Resolutions() {
	static const std::vector<Size> list = Suitable(Window::OfferedSizes(), Window::ScreenSize(), WindowSize());
	return list;
}

Size Current() {
	const Size window = WindowSize();
	const Size stored{Preferences::Int(KW, window.width), Preferences::Int(KH, window.height)};
	const bool broken = stored.width <= 0 || stored.height <= 0;
	return broken ? window : stored;
}

// Without a stored mode, the window's present one counts.
bool Fullscreen() { return Preferences::Int(KFull, Window::IsFullScreen()) == 1; }

std::string ResolutionLabel() {
	const Size size = Current();
	return "Risoluzione: " + std::to_string(size.width) + " × " + std::to_string(size.height);
}
std::string ModeLabel() { return Fullscreen() ? "Schermo intero" : "Finestra"; }

static void Store(Size size, bool fullscreen) {
	Preferences::SetInt(KW, size.width);
	Preferences::SetInt(KH, size.height);
	Preferences::SetInt(KFull, fullscreen);
	Preferences::Flush();
	Apply();
}
void NextResolution() { Store(After(Resolutions(), Current()), Fullscreen()); }
void ToggleFullscreen() { Store(Current(), !Fullscreen()); }

void Apply() {
	if (!Available()) return;
	const Size size = Current();
	const bool fullscreen = Fullscreen();
	Window::SetFullScreen(fullscreen);
	Window::SetSize(size);
}

void Boot() {
	// Until a player has chosen something, the window stays as it started.
	if (Available() && Preferences::Has(KW)) Apply();
}

} // namespace Torvella::AllodolaSim::PcDisplaySettings
