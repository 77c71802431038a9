#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "support/backend/back_end.h"

/// backend [PORT [CONTENT_FOLDER]]: the small back end of our own, until it is stopped. It forgets everything then.
/// With a content folder it points the game there: it writes the game's "cloud_config".
int main(int argc, char** argv) {
	using namespace Torvella;
	Tests::BackEnd backEnd(argc > 1 ? std::atoi(argv[1]) : 8790);
	backEnd.Change([&](Tests::Online::World& world) { world.config["update_base_url"] = backEnd.UpdateBase(); });
	if (argc > 2) backEnd.Configure(argv[2]);
	std::printf("%s\n", backEnd.Url().c_str());
	std::fflush(stdout);
	for (;;) std::this_thread::sleep_for(std::chrono::hours(1));
}
