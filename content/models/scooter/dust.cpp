#include "engine/core/random.h"
#include "engine/render/texture.h"
#include "scooter.h"

/// Dried road dust on the paint. It is paler than any paint, and the colours of points can only darken, so it is a film
/// of its own. Its map has the way along a panel from left to right, and from its lower edge to its middle ever more
/// dust; the upper half mirrors that, so that the map meets itself.
namespace Torvella::Models {

using Engine::Vec3;

constexpr int MapWidth = 512, MapHeight = 256;
constexpr double MapLengthMm = 520, FilmHeightMm = 0.5;
constexpr double FirstGrains = 0.25; // thinner than that, dust only dulls the paint
constexpr float Sheltered = 0.5f;    // what is less open to the light is not seen well enough

/// How thick the dust of a row is, 0..1.
static double Thickness(int row) { return 1.2 * (1 - std::abs(2.0 * row / MapHeight - 1)) - 0.2; }

/// Noise that meets itself after the map's width; sizes in pixels.
static double Streaks(int x, int y, double wide, double high) {
	const auto at = [&](int from) { return double(Engine::Noise(float(from / wide), float(y / high))); };
	return glm::mix(at(x + MapWidth), at(x), double(x) / MapWidth);
}

void MapDust(Engine::Material& material) {
	Engine::Bytes film, finish;
	for (int y = 0; y < MapHeight; ++y) {
		const double thick = Thickness(y);
		for (int x = 0; x < MapWidth; ++x) {
			const double veil = Ease(FirstGrains - 0.1, 1.1, thick + 0.7 * (Streaks(x, y, 34, 40) - 0.5)) *
								(0.6 + 0.8 * Streaks(x, y, 5, 22)),
						 splash = Ease(0.74 - 0.1 * thick, 0.82 - 0.1 * thick, Streaks(x, y, 3.1, 3.7)),
						 cover =
							 std::min(0.52 * veil + 0.32 * splash, 1.0) * Ease(FirstGrains, FirstGrains + 0.15, thick);
			const auto pale = uint8_t(255 * Ease(FirstGrains - 0.05, FirstGrains + 0.05, thick));
			film.insert(film.end(), {pale, pale, pale, uint8_t(255 * cover)});
		}
		// Even a clear film shines a little, and its border would show. Black metal does not, so that is how it begins.
		finish.insert(finish.end(), {uint8_t(255 * Ease(FirstGrains, 0, thick)), 0, 0, 0});
	}
	material.Set("_BaseMap", Engine::Texture::Create("polvere", MapWidth, MapHeight, film));
	material.Set("_MetallicGlossMap", Engine::Texture::Create("polvere_opaca", 1, MapHeight, finish));
}

/// A film over a panel's paint. `dust` gives the way along the panel in mm and the thickness, 0..1.
static void Cover(const std::string& panel, const std::function<Point2(Point3, Vec3)>& dust) {
	Item& item = NewItem("ALD_polvere_" + panel, "ALD_" + panel);
	for (const Item::Coat& paint : Find(item.parent).coats) {
		if (paint.tint != Engine::Colour{1, 1, 1}) continue; // the inside
		Item::Coat film{int(Look::Dust), paint.skin, {1, 1, 1}, {}, paint.open, {}};
		std::vector<bool> dusty;
		for (size_t i = 0; i < film.skin.points.size(); ++i) {
			const Point2 here = dust(film.skin.points[i], film.skin.normals[i]);
			film.uv.emplace_back(here.x / MapLengthMm, (std::clamp(here.y, -0.1, 1.0) + 0.2) / 2.4);
			dusty.push_back(here.y > 0.04 && film.skin.normals[i].y > -0.85f && paint.open[i] > Sheltered);
			film.skin.points[i] += Point3(film.skin.normals[i]) * FilmHeightMm;
		}
		film.skin.corners.clear();
		for (auto abc = paint.skin.corners.begin(); abc != paint.skin.corners.end(); abc += 3)
			if (dusty[abc[0]] || dusty[abc[1]] || dusty[abc[2]])
				film.skin.corners.insert(film.skin.corners.end(), abc, abc + 3);
		item.coats.push_back(std::move(film));
	}
}

/// The way round an upright axis at z, the same on both sides, mm.
static double Around(Point3 p, double z, double radius) { return radius * std::atan2(std::abs(p.x), p.z - z); }

void AddDust() {
	Cover("scocca", [](Point3 p, Vec3 normal) {
		// The front wheel throws it at the shield; the rear one whirls it up round the tail.
		const double shield = (690 - p.y - 0.5 * std::abs(p.x)) / 320 * Ease(0, 0.3, normal.z) * Ease(860, 930, p.z),
					 tail = 1 - (p.y - 285) / (66 + 190 * Ease(70, -240, p.z));
		const bool outside = BodySkin().distance(p) > -0.5;
		return p.z > 600 ? Point2{p.x, shield} : Point2{Around(p, 60, 300), outside * tail * Ease(390, 280, p.z)};
	});
	Cover("parafango_ant", [](Point3 p, Vec3 normal) {
		const bool outside = glm::dot(Point3(normal), p - Point3{0, WheelRadius, Wheelbase}) > 0;
		const double thick = 0.9 - (p.y - MudguardHem(p.z)) / (60 + 130 * Ease(1250, 960, p.z));
		return Point2{Around(p, Wheelbase, 170), outside ? thick : 0};
	});
}

} // namespace Torvella::Models
