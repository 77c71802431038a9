#include <cstdio>

#include "booth.h"

namespace Torvella::Models::Stations {

static constexpr std::string_view Prefix = "F_";

Item& NewFitting(std::string_view host, Point3 origin) { return NewItem(std::string(Prefix).append(host), "", origin); }

static constexpr std::string_view Turning[] = {"Rullo_banco_prova", "Rotore_cavalletto", "Distanziale_motore"};

static constexpr float FarBelow = -2000; // mm: no dirt rises from there

/// The booth's shell is too large for textures of its own, and the trolley is stretched.
// clang-format off
static constexpr Ageing Aged[] = {
	// host                       texel  floor     wear   close above
	{"STATION_banco_prova",       2.5f,  -120,     1.05f},
	{"Rullo_banco_prova",         4,     FarBelow, 0.5f},
	{"Morsa",                     1.8f,  -200,     0.75f},
	{"Tanica_miscela",            2,     -160,     0.8f},
	{"Spessimetro",               2,     FarBelow, 0.6f},
	{"STATION_postazione_dremel", 2.6f,  0,        0.7f},
	{"STATION_cavalletto_motore", 3,     -40,      1.1f,  800},
	{"Rotore_cavalletto",         1,     FarBelow, 0.4f},
	{"Distanziale_motore",        1,     FarBelow, 0.45f},
	{"STATION_banco_dima",        2.8f,  0,        1},
	{"Griglia_pavimento",         3.1f,  0,        1.1f,  INFINITY, Booth::Finish},
	{"Pistola_spruzzo",           1.6f,  0,        0.6f,  INFINITY, Booth::Finish},
};
// clang-format on

/// Darkness in the corners.
static void ShadeCorners(Item& item, const Engine::TriangleTree& solid) {
	constexpr float Reach = 120;    // mm
	constexpr float Darkest = 0.7f; // what a closed corner keeps of its colour
	for (Item::Coat& coat : item.coats) {
		if (!IsSolid(coat) || coat.material == int(Lining) || !coat.open.empty()) continue;
		Darken(coat, solid, Reach);
		for (float& open : coat.open) {
			coat.light.push_back(Colour{1, 1, 1} * glm::mix(Darkest, 1.f, open));
			open = glm::mix(0.4f, 1.f, open);
		}
	}
}

/// `Wrap` makes new points and takes only their light along: how open they are travels in its alpha.
static void WrapWithShade(Item& item) {
	for (Item::Coat& coat : item.coats) {
		coat.light.resize(coat.skin.points.size(), {1, 1, 1});
		for (size_t i = 0; i < coat.open.size(); ++i) coat.light[i].a = coat.open[i];
	}
	Wrap(item);
	for (Item::Coat& coat : item.coats) {
		coat.open.clear();
		for (const Colour light : coat.light) coat.open.push_back(light.a);
	}
}

/// For what is not aged: the materials that all share, with textures that repeat.
static void Tile(Item& item, const std::vector<Engine::MaterialPtr>& materials, bool turns) {
	for (Item::Coat& coat : item.coats)
		if (!materials[size_t(coat.material)]) coat.material = int(Enamel);
	const Engine::TriangleTree solid = SolidOf(item);
	DropUnseen(item, solid, turns);
	ShadeCorners(item, solid);
	WrapWithShade(item);
}

static Engine::Model Make() {
	AddDyno();
	AddBenchTools();
	AddPorting();
	AddEngineStand();
	AddTrolley();
	AddJig();
	AddBooth();
	std::vector<Engine::MaterialPtr> materials = Materials();
	for (Item& item : Items()) {
		const std::string_view host = std::string_view(item.name).substr(Prefix.size());
		const bool turns = std::ranges::find(Turning, host) != std::end(Turning);
		if (const Ageing* ageing = std::ranges::find(Aged, host, &Ageing::host); ageing != std::end(Aged))
			materials.push_back(Age(item, *ageing, turns, int(materials.size())));
		else
			Tile(item, materials, turns);
	}
	return Assemble("Postazioni", Items(), materials);
}

} // namespace Torvella::Models::Stations

/// make_stations MODELS [list]: writes the stations' fittings into a folder.
int main(int argc, char** argv) {
	using namespace Torvella::Models;
	constexpr size_t MostTriangles = 37'000;
	if (argc < 2) return 1;
	const Torvella::Engine::Model model = Stations::Make();
	if (argc > 2) PrintItems(model);
	if (Write(argv[1], model) <= MostTriangles) return 0;
	std::fprintf(stderr, "too many triangles\n");
	return 1;
}
