#include "coast/world/scenery.h"
#include "coast/world/shape/height_field.h"

namespace Torvella::AllodolaSim::CoastTerrain {

using Engine::Noise;

namespace {

constexpr float ColumnM = 150; // of road between two slices of the mountains
constexpr int Beyond = 20;     // slices past each end of the road
constexpr int Rings = 9;       // points of a slice, running inland

constexpr struct {
	float inland, height; // m from the foot, m above the sea
} Ridge[Rings] = {{-80, 0},    {0, 0},       {160, 0},     {400, 460}, {850, 740},
				  {1600, 980}, {2500, 1160}, {3400, 1080}, {4900, 800}};

Vec3 Level(Vec3 v) { return Engine::Normalise({v.x, 0, v.z}); }

/// Where a slice of the mountains starts, and the way inland from there.
struct Column {
	Vec3 base, inland;
};

std::vector<Column> Columns(const CoastShape& shape) {
	const CoastLayout& layout = shape.Layout();
	const TrackPath& track = *layout.track;
	const int last = Engine::CeilToInt(layout.length / ColumnM);
	const auto at = [&](int k) { return std::min(ColumnM * float(k), layout.length); };

	std::vector<Vec3> inland; // of each place on the road alone
	for (int k = 0; k <= last; ++k) inland.push_back(layout.Right(at(k)) * float(-layout.SeaAt(at(k))));
	const auto smoothed = [&](int k) { // the mountains don't turn with every bend
		constexpr int Width = 7;
		Vec3 sum{0};
		for (int m = 1 - Width; m < Width; ++m)
			sum += inland[size_t(std::clamp(k + m, 0, last))] * float(Width - std::abs(m));
		return glm::dot(sum, sum) > 1e-6f ? Engine::Normalise(sum) : inland[size_t(k)];
	};

	std::vector<Column> columns;
	for (int k = -Beyond; k <= last + Beyond; ++k) {
		const int onRoad = std::clamp(k, 0, last);
		const Vec3 ahead = Level(track.Forward(at(onRoad))) * (ColumnM * float(k - onRoad));
		columns.push_back({track.Position(at(onRoad)) + ahead, smoothed(onRoad)});
	}
	return columns;
}

/// How far inland the tiles of terrain end, m.
float Foot(const CoastShape& shape, const Column& column) {
	float foot = 120;
	for (int i = 0; i < 60; ++i, foot += 20) {
		const Vec3 place = column.base + column.inland * foot;
		const Vec2 road = shape.Samples().samples[size_t(shape.NearestSample(place.x, place.z, 600))].place;
		if (glm::distance(Vec2(place.x, place.z), road) >= 440) break;
	}
	return foot;
}

/// Behind a cape the slices run into each other, and the mountains would fold over, with sky in between. The farther
/// inland, the less they follow the road: each point becomes the mean of its neighbours along the coast.
void Unfold(std::vector<std::array<Vec3, Rings>>& slices, size_t ring) {
	const int last = int(slices.size()) - 1, width = 2 + Engine::RoundToInt(Ridge[ring].inland / 120);
	const auto folded = slices;
	for (int i = 0; i <= last; ++i) {
		const int reach = std::min({width, i, last - i}); // the ends stay where they are
		Vec3 sum{0};
		for (int k = i - reach; k <= i + reach; ++k) sum += folded[size_t(k)][ring];
		slices[size_t(i)][ring] = sum / float(2 * reach + 1);
	}
}

} // namespace

Engine::MeshPtr Backdrop(const CoastShape& shape) {
	const std::vector<Column> columns = Columns(shape);
	std::vector<std::array<Vec3, Rings>> slices(columns.size());
	std::vector<float> feet;
	for (size_t i = 0; i < columns.size(); ++i) {
		feet.push_back(Foot(shape, columns[i]));
		for (int j = 0; j < Rings; ++j) {
			const float stretch = j >= 3 ? 0.9f + 0.2f * Noise(0.15f * float(i), float(j - 1)) : 1;
			slices[i][size_t(j)] = columns[i].base + columns[i].inland * (feet[i] + Ridge[j].inland * stretch);
		}
	}
	for (size_t j = 2; j < Rings; ++j) Unfold(slices, j);

	MeshBuilder mb(1);
	for (size_t i = 0; i < columns.size(); ++i) {
		const float n = float(i);
		float before = 0;
		for (int j = 0; j < Rings; ++j) {
			const float ring = float(std::max(0, j - 1));
			Vec3 place = slices[i][size_t(j)];
			if (j < 3) { // among the hills beside the road
				const CoastShape::Ground ground = shape.FieldH2(place.x, place.z);
				place.y = ground.height + shape.Relief(place, FarExtent) - 2.5f;
				if (j == 0 && ground.distance > TerrainTile::ReachM) place.y = 0; // past the road's ends
			} else {
				place.y = (0.78f + 0.44f * Noise(0.105f * n + 1.7f * ring, 0.9f * ring)) * Ridge[j].height;
				if (j >= 5) place.y += (Noise(0.315f * n, 5.5f) - 0.5f) * 140;
			}
			place.y = j == 0 ? place.y - 30 : std::max(place.y, before + 15);
			before = place.y;
			mb.V(place, {2.5f * n, (feet[i] + Ridge[j].inland) / 60});
		}
	}
	for (int i = 0; i + 1 < int(columns.size()); ++i)
		for (int j = 0; j + 1 < Rings; ++j) {
			const int a = i * Rings + j;
			mb.Quad(0, a, a + Rings, a + Rings + 1, a + 1, Engine::Up - columns[size_t(i)].inland * 0.6f);
		}
	return mb.ToMesh("Monti_Lattari", false);
}

} // namespace Torvella::AllodolaSim::CoastTerrain
