/*
 * Makes each texture in the table and writes it to the folder given on the command line. `main`
 * hands the table out in parallel; `Draw` calls the maker and the fitting `Write` stores a colour
 * image, plus normals if there is a height.
 */
#include <cstdio>

#include "engine/core/files.h"
#include "engine/core/parallel.h"
#include "textures.h"

/// make_coast FOLDER: writes the textures of the coastal road.
namespace Torvella::Models::Coast {

namespace {

void Write(const char* name, const Picture& picture) {
	const Grid grid = picture.grid;
	const Engine::Bytes pixels = picture.ToTexture(name)->Read();
	// JPEG has no alpha, so a single pixel that is not opaque makes the whole picture a PNG. The
	// ending of the file name changes with it.
	const bool holes = std::ranges::any_of(picture.pixels, [](const Colour& colour) { return colour.a < 1; });
	Engine::Files::WriteWhole(std::string(name) + "_albedo" + (holes ? ".png" : ".jpg"),
							  holes ? Engine::EncodePng(grid.width, grid.height, 4, pixels)
									: Engine::EncodeJpeg(grid.width, grid.height, pixels));
}

void Write(const char* name, const Look& look) {
	Write(name, look.colour);
	const Field height = look.heightMm.Halved();
	Engine::Files::WriteWhole(
		std::string(name) + "_normal.jpg",
		Engine::EncodeJpeg(height.grid.width, height.grid.height, ToNormals(name, height)->Read()));
}

// Gives every maker the same signature, so that one table can hold those that return a `Picture`
// and those that return a `Look`.
template <auto Make>
void Draw(const char* name) {
	Write(name, Make());
}

// Names must differ, as they become file names and entries are written at the same time.
constexpr struct {
	const char* name;
	void (*draw)(const char* name);
} Textures[] = {
	// clang-format off
	{"asfalto",              Draw<Asphalt>},
	{"roccia_calcarea",      Draw<Limestone>},
	{"macchia",              Draw<Scrub>},
	{"ciottoli",             Draw<Pebbles>},
	{"vernice_consumata",    Draw<WornPaint>},
	{"ghisa",                Draw<ManholeCover>},
	{"muro_pietra",          Draw<StoneWall>},
	{"intonaco",             Draw<Plaster>},
	{"coppi",                Draw<RoofTiles>},
	{"maiolica",             Draw<Majolica>},
	{"rete_paramassi",       Draw<RockfallNet>},
	{"facciata_atlas",       Draw<Facade>},
	{"fronde",               Draw<MaquisSprays>},
	{"aghi",                 Draw<PineSprays>},
	{"cipresso",             Draw<CypressSprays>},
	{"olivo",                Draw<OliveSprays>},
	{"buganvillea",          Draw<BougainvilleaSprays>},
	{"pergolato",            Draw<LemonCanopy>},
	{"segnali_atlas",        Draw<RoadSigns>},
	{"tachimetro_ventaglio", Draw<Speedometer>},
	// clang-format on
};

} // namespace

} // namespace Torvella::Models::Coast

int main(int argc, char** argv) {
	using namespace Torvella;
	if (argc < 2) return std::puts("make_coast FOLDER"), 1;
	// Files are written under relative names, so the folder is set first. It holds for the whole
	// process and throws if the folder does not exist.
	std::filesystem::current_path(argv[1]);
	Engine::InParallel(std::size(Models::Coast::Textures),
					   [](size_t i) { Models::Coast::Textures[i].draw(Models::Coast::Textures[i].name); });
}
