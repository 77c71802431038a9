#include <cstdio>
#include <cstdlib>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/engine.h"
#include "support/gallery/engine.h"
#include "support/gallery/scooter.h"

/// look SCENE OUT.png [WIDTH HEIGHT]: a picture of part models without the rest of the game, so that it builds in
/// seconds. "SCENE@YAW,PITCH" looks from another side: degrees round the part, and upwards.
int main(int argc, char** argv) {
	using namespace Torvella;
	using namespace Torvella::Engine;
	Tests::RegisterEngineGallery();
	Tests::RegisterScooterGallery();
	if (argc < 3) {
		for (const std::string& name : Scenes::Names()) std::printf("%s\n", name.c_str());
		return argc > 1;
	}
	std::string scene = argv[1];
	if (const size_t at = scene.find('@'); at != scene.npos) {
		float yaw = 0, pitch = 0;
		std::sscanf(scene.c_str() + at, "@%f,%f", &yaw, &pitch);
		Tests::LookFrom(yaw, pitch);
		Tests::LookAtScooter(yaw, pitch);
		scene.resize(at);
	}
	const int width = argc > 4 ? std::atoi(argv[3]) : 1100, height = argc > 4 ? std::atoi(argv[4]) : 800;
	Log::SetPrinted(Log::Level::Warning);
	if (!Scenes::IsInBuild(scene) || !StartEngine(Graphics::Mode::Headless, width, height)) return 1;
	Scenes::LoadNow(scene);
	Loop::Frame(1.0 / 60, false);
	const bool saved = Graphics::SavePicture(argv[2]);
	Loop::Shutdown();
	StopEngine();
	return saved ? 0 : 1;
}
