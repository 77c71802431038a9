#include <cstdio>

#include "stations.h"

namespace Torvella::Models::Stations {

Item& NewFitting(std::string_view host, Point3 origin) { return NewItem("F_" + std::string(host), "", origin); }

static constexpr std::string_view Turning[] = {"F_Rullo_banco_prova", "F_Rotore_cavalletto", "F_Distanziale_motore"};

static bool IsSolid(const Item::Coat& coat) { return coat.material != int(Film) && coat.material != int(Glow); }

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

static Engine::Model Make() {
	AddDyno();
	AddBenchTools();
	AddPorting();
	AddEngineStand();
	AddTrolley();
	AddJig();
	AddBooth();
	const std::vector<Engine::MaterialPtr> materials = Materials();
	for (Item& item : Items()) {
		for (Item::Coat& coat : item.coats) // the garage's tools know more surfaces
			if (!materials[size_t(coat.material)]) coat.material = int(Enamel);
		// Each has a frame of its own, so only its own pieces hide anything of it.
		const Engine::TriangleTree solid = Together(
			Items(), [&](const Item& other, const Item::Coat& coat) { return &other == &item && IsSolid(coat); });
		const bool turns = std::ranges::find(Turning, item.name) != std::end(Turning);
		InParallel(item.coats.size(), [&](size_t i) {
			if (IsSolid(item.coats[i])) DropUnseen(item.coats[i], solid, turns);
		});
		ShadeCorners(item, solid);
		WrapWithShade(item);
	}
	return Assemble("Postazioni", Items(), materials);
}

} // namespace Torvella::Models::Stations

/// make_stations MODELS [list]: writes the stations' fittings into a folder.
int main(int argc, char** argv) {
	using namespace Torvella::Models;
	constexpr size_t MostTriangles = 35'000;
	if (argc < 2) return 1;
	const Torvella::Engine::Model model = Stations::Make();
	if (argc > 2) PrintItems(model);
	if (Write(argv[1], model) <= MostTriangles) return 0;
	std::fprintf(stderr, "too many triangles\n");
	return 1;
}
