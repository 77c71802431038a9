// The shape of the coast, which 166 stretches of road and 93 tiles of terrain ask while a race counts down.

#include <benchmark/benchmark.h>

#include "coast/world/scenery.h"

using namespace Torvella::AllodolaSim;

static const CoastLayoutPtr& Layout() {
	static const CoastLayoutPtr layout = CoastLayout::Build();
	return layout;
}

static void Shape(benchmark::State& state) {
	Layout();
	for (auto _ : state) benchmark::DoNotOptimize(CoastShape(Layout()));
}
BENCHMARK(Shape)->Unit(benchmark::kMillisecond);

/// Both sides of 100 m of road, along all of it.
static void Sides(benchmark::State& state) {
	auto shape = std::make_unique<CoastShape>(Layout());
	float s = 0;
	for (auto _ : state) {
		if (s + 100 > Layout()->length) {
			state.PauseTiming();
			shape = std::make_unique<CoastShape>(Layout());
			s = 0;
			state.ResumeTiming();
		}
		SideProfile profile;
		for (const RoadSection& c : shape->Sections(s, s + 100, 2))
			for (const int side : {-1, 1}) benchmark::DoNotOptimize(shape->Side(c, side, profile));
		s += 100;
	}
}
BENCHMARK(Sides)->Unit(benchmark::kMillisecond);

/// All that stands along 100 m of road, as the game builds it, one a frame.
static void Stretch(benchmark::State& state) {
	const CoastShape shape(Layout());
	RoadMarks marks;
	float s = 0;
	for (auto _ : state) {
		const std::vector<RoadSection> sections = shape.Sections(s, s + 100, 2);
		Torvella::Engine::Random rnd{uint64_t(s)};
		const RoadStretch stretch{s, s + 100, sections, rnd};
		CoastPiece piece;
		CoastBuilders::BuildRoad(shape, stretch, piece);
		CoastBuilders::BuildSides(shape, stretch, piece);
		CoastBuilders::BuildDetails(shape, stretch, piece, marks);
		CoastBuilders::BuildTunnel(shape, stretch, piece);
		CoastBuilders::BuildHouses(shape, stretch, piece);
		benchmark::DoNotOptimize(piece.mb.ToMesh("Costa"));
		s = s + 200 > Layout()->length ? 0 : s + 100;
	}
}
BENCHMARK(Stretch)->Unit(benchmark::kMillisecond);

static void Tile(benchmark::State& state) {
	const CoastShape shape(Layout());
	const std::vector<TerrainTile> tiles = CoastTerrain::Tiles(shape);
	size_t i = 0;
	for (auto _ : state) benchmark::DoNotOptimize(CoastTerrain::BuildGridTile(shape, tiles[i++ % tiles.size()]));
}
BENCHMARK(Tile)->Unit(benchmark::kMillisecond);

static void Backdrop(benchmark::State& state) {
	const CoastShape shape(Layout());
	for (auto _ : state) benchmark::DoNotOptimize(CoastTerrain::Backdrop(shape));
}
BENCHMARK(Backdrop)->Unit(benchmark::kMillisecond);
