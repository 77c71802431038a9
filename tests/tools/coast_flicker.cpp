#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "support/driver.h"
#include "support/gallery_coast_road.h"

using namespace Torvella;

static constexpr int Width = 640, Height = 360, Block = 20; // pixels

static Engine::Bytes Look(Tests::Driver& game) {
	game.Frames(1);
	Engine::Graphics::DrawFrame();
	return Engine::Graphics::ReadScreen();
}

/// The greatest difference of a colour, 0..255.
static int Difference(const Engine::Bytes& a, const Engine::Bytes& b, size_t pixel) {
	int most = 0;
	for (size_t i = 4 * pixel; i < 4 * pixel + 3; ++i) most = std::max(most, std::abs(int(a[i]) - int(b[i])));
	return most;
}

/// Pixels of the lower half that change although the eye has moved by a millimetre only.
static int Flickering(Tests::Driver& game, Engine::Node& eye) {
	constexpr int Seen = 40;
	const Engine::Vec3 place = eye.Position();
	const Engine::Bytes before = Look(game);
	int count = 0;
	for (const Engine::Vec3 way : {Engine::Up, Engine::Right, Engine::Forward}) {
		eye.SetPosition(place + way * 0.001f);
		const Engine::Bytes after = Look(game);
		for (size_t pixel = 0; pixel < Width * Height / 2; ++pixel) count += Difference(before, after, pixel) > Seen;
	}
	eye.SetPosition(place);
	return count;
}

/// coast_flicker [EVERY] [FROM] [TO] [PRESET]: where paint or surfaces of the coastal road flicker, and, along 10 m
/// from each of these places, where something appears at once.
int main(int argc, char** argv) {
	const auto number = [&](int i, int otherwise) { return argc > i ? std::atoi(argv[i]) : otherwise; };
	const int every = std::max(number(1, 400), 1), from = number(2, 0), to = number(3, 16600);
	Engine::Scenes::Register("Coast", [&] { Tests::ShowCoast(float(from)); });
	Tests::Driver game("Coast", {.width = Width, .height = Height, .preset = number(4, 3)});
	game.Wait([] { return AllodolaSim::CoastWorld::ReadyAt > 0; }, 60);

	const auto layout = AllodolaSim::CoastLayout::Build();
	Engine::Camera& camera = *Engine::Camera::Main();
	for (int s = from; s < std::min(to, int(layout->length) - 100); s += every) {
		Tests::LookAsRider(camera, *layout->track, float(s));
		game.Seconds(1);
		std::printf("%5d m: %d pixels flicker\n", s, Flickering(game, camera.node()));

		// A block that changes far more than in the frames before and after it.
		constexpr float StepM = 0.1f;
		constexpr int Frames = 100, Blocks = Width / Block * (Height / Block);
		std::vector<std::array<float, Blocks>> changes;
		Engine::Bytes before;
		for (int frame = 0; frame < Frames; ++frame) {
			Tests::LookAsRider(camera, *layout->track, float(s) + StepM * float(frame));
			const Engine::Bytes now = Look(game);
			if (frame > 0) {
				auto& change = changes.emplace_back();
				change.fill(0);
				for (int y = 0; y < Height; ++y)
					for (int x = 0; x < Width; ++x)
						change[size_t(y / Block * (Width / Block) + x / Block)] +=
							float(Difference(before, now, size_t(y * Width + x))) / (Block * Block);
			}
			before = now;
		}
		for (size_t i = 1; i + 1 < changes.size(); ++i)
			for (size_t k = 0; k < Blocks; ++k)
				if (changes[i][k] > 6 + 2.5f * std::max(changes[i - 1][k], changes[i + 1][k]))
					std::printf("%7.1f m: something appears around %d, %d\n", float(s) + StepM * float(i + 1),
								int(k) % (Width / Block) * Block + Block / 2,
								Height - int(k) / (Width / Block) * Block - Block / 2);
	}
}
