/*
 * Builds the room in a shared list of items, lights it, and writes out the model and the stations'
 * paints. The steps work on what earlier ones left in that list, so their order counts.
 */
#include <chrono>
#include <cstdio>

#include "light.h"
#include "surfaces.h"

/// make_garage MODELS [list]: writes the workshop's room into the folder, and into Textures beside it the paints of the
/// stations.
int main(int argc, char** argv) {
	using namespace Torvella::Models;
	if (argc < 2) return 1;
	const auto start = std::chrono::steady_clock::now();
	try {
		AddShell();
		AddLamps();
		AddLift();
		AddBench();
		AddFurnishing();
		AddCabinets();
		const Torvella::Engine::TexturePtr painted = BakePainted();
		// Comes before the light because `Illuminate` colours points, and those must exist by
		// then.
		for (Item& item : Items()) Divide(item), Wrap(item);
		const RoomLight light(Items());
		Illuminate(Items(), light);

		const std::vector<Torvella::Engine::MaterialPtr> materials = GarageMaterials();
		materials[size_t(Surface::Painted)]->Set("_BaseMap", painted);
		materials[size_t(Surface::Veil)]->Set("_BaseMap", LayVeil(light));
		materials[size_t(Surface::Dust)]->Set("_BaseColor", Colour{0, 0, 0, 0});
		// Added after `Illuminate`, so these points keep the colours they are made with.
		AddSunbeams();
		AddBenchBack();

		const Torvella::Engine::Model model = Assemble("Garage", Items(), materials);
		if (argc > 2) PrintItems(model);
		const size_t triangles = Write(argv[1], model);
		WritePaints(std::filesystem::path(argv[1]) / "../Textures/Officina");
		std::printf("%.1f s\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
		// Checked after writing: with 80,001 triangles the files are there, but the exit code is
		// 1.
		if (triangles <= 80'000) return 0;
		throw std::runtime_error("too many triangles");
	} catch (const std::exception& error) {
		std::fprintf(stderr, "%s\n", error.what());
		return 1;
	}
}
