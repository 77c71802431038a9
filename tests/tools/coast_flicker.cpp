#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "support/driver.h"
#include "support/gallery/coast_road.h"

using namespace Torvella;
using Engine::Bytes;

namespace {

constexpr int Width = 640, Height = 360;

/// Of each pixel the greatest difference of a colour, 0..255.
std::vector<int> Differences(const Bytes& a, const Bytes& b) {
	std::vector<int> most(Width * Height);
	for (size_t i = 0; i < a.size(); ++i)
		if (i % 4 < 3) most[i / 4] = std::max(most[i / 4], std::abs(int(a[i]) - int(b[i])));
	return most;
}

/// Rides with the eye, and keeps pictures of what it finds.
class Watcher {
public:
	Watcher(Tests::Driver& game, std::filesystem::path folder) : game(game), folder(std::move(folder)) {}

	void Flicker(float s);
	void PopIn(float s);

private:
	Bytes Look() {
		game.Frames(1);
		Engine::Graphics::DrawFrame();
		return Engine::Graphics::ReadScreen();
	}
	void Save(float s, const char* what, const Bytes& picture) const {
		char name[40];
		std::snprintf(name, sizeof name, "%07.1f_%s.png", s, what);
		Engine::Files::WriteWhole(folder / name, Engine::EncodePng(Width, Height, 4, picture));
	}

	Tests::Driver& game;
	const std::filesystem::path folder;
	const Engine::Handle<Engine::Camera> eye = *Engine::Camera::Main();
	const AllodolaSim::CoastLayoutPtr layout = AllodolaSim::CoastLayout::Build();
};

/// Pixels of the lower half that change although the eye has moved by a millimetre only.
void Watcher::Flicker(float s) {
	constexpr int Seen = 40;
	Tests::LookAsRider(*eye, *layout->track, s);
	game.Seconds(1); // his eyes get used to a tunnel
	const Engine::Vec3 place = eye->node().Position();
	const Bytes still = Look();
	Bytes found = still;
	int count = 0;
	for (const Engine::Vec3 way : {Engine::Up, Engine::Right, Engine::Forward}) {
		eye->node().SetPosition(place + way * 0.001f);
		const std::vector<int> changes = Differences(still, Look());
		for (size_t i = 0; i < changes.size() / 2; ++i) {
			if (changes[i] <= Seen) continue;
			++count;
			found[4 * i] = 255, found[4 * i + 1] = 0, found[4 * i + 2] = 255;
		}
	}
	std::printf("%5.0f m: %d pixels flicker\n", s, count);
	if (count) Save(s, "flicker", found);
}

/// A block of pixels that changes far more than in the frames before and after.
void Watcher::PopIn(float s) {
	constexpr int Frames = 30, Block = 20, Columns = Width / Block, Blocks = Columns * (Height / Block);
	constexpr float StepM = 0.1f;
	std::array<std::array<float, Blocks>, 3> changes{}; // the last ones
	std::array<Bytes, 3> pictures;
	int count = 0;
	for (int frame = 0; frame < Frames; ++frame) {
		Tests::LookAsRider(*eye, *layout->track, s + StepM * float(frame));
		std::rotate(changes.begin(), changes.begin() + 1, changes.end());
		std::rotate(pictures.begin(), pictures.begin() + 1, pictures.end());
		pictures[2] = Look();
		changes[2].fill(0);
		if (frame == 0) continue;
		const std::vector<int> now = Differences(pictures[1], pictures[2]);
		for (int i = 0; i < Width * Height; ++i)
			changes[2][size_t(i / Width / Block * Columns + i % Width / Block)] +=
				float(now[size_t(i)]) / (Block * Block);
		for (size_t k = 0; frame > 2 && k < Blocks; ++k) {
			if (changes[1][k] <= 6 + 2.5f * std::max(changes[0][k], changes[2][k])) continue;
			const float at = s + StepM * float(frame - 1);
			std::printf("%7.1f m: something appears around %d, %d\n", at, int(k) % Columns * Block + Block / 2,
						Height - int(k) / Columns * Block - Block / 2);
			if (count++) continue;
			Save(at, "before", pictures[0]);
			Save(at, "then", pictures[1]);
		}
	}
}

} // namespace

/// coast_flicker FOLDER [EVERY] [FROM] [TO] [PRESET]: where paint or surfaces of the coastal road flicker, and, over 3
/// m from each of these places, where something appears at once; with pictures in the folder.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("coast_flicker FOLDER [EVERY] [FROM] [TO] [PRESET]"), 1;
	const auto number = [&](int i, int otherwise) { return argc > i ? std::atoi(argv[i]) : otherwise; };
	const int from = number(3, 0);
	std::setvbuf(stdout, nullptr, _IOLBF, 0);
	Engine::Scenes::Register("Coast", [&] { Tests::ShowCoast(float(from)); });
	Tests::Driver game("Coast", {.width = Width, .height = Height, .preset = number(5, 3)});
	game.Wait([] { return AllodolaSim::CoastWorld::ReadyAt > 0; }, 60);
	Watcher watcher(game, argv[1]);
	for (int s = from; s < number(4, 16400); s += std::max(number(2, 800), 1)) {
		watcher.Flicker(float(s));
		watcher.PopIn(float(s));
	}
}
