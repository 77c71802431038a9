#include "engine/core/random.h"
#include "engine/render/texture.h"
#include "scooter.h"

/// Dried road dust on the paint. It is paler than any paint, and the colours of points can only darken, so it is a film
/// of its own. Its map has the way along a panel from left to right, and from its lower edge to its middle ever more
/// dust; the upper half mirrors that, so that the map meets itself.
namespace Torvella::Models {

using Engine::Vec3;

constexpr int MapWidth = 768, MapHeight = 256;
constexpr double MapLengthMm = 400, FilmHeightMm = 0.3;
constexpr float Sheltered = 0.5f; // what is less open to the light is not seen well enough

/// How thick the dust of a row is, 0..1.
static double Thickness(int row) { return 1.2 * (1 - std::abs(2.0 * row / MapHeight - 1)) - 0.2; }

/// Noise that meets itself after the map's width; sizes in pixels.
static double Streaks(int x, int y, double wide, double high) {
	const auto at = [&](int from) { return double(Engine::Noise(float(from / wide), float(y / high))); };
	return glm::mix(at(x + MapWidth), at(x), double(x) / MapWidth);
}

/// Even a clear film would shine, as a grey fog. Black metal does not: so the film is a wholly rough metal, and as dark
/// as it is thin.
void MapDust(Engine::Material& material) {
	constexpr double Gamma = 2.2, Gain = 2; // rough metal gives back half the light that dust does
	Engine::Bytes film;
	for (int y = 0; y < MapHeight; ++y) {
		const double thick = Thickness(y), fine = 0.72 - 0.2 * thick, coarse = 0.8 - 0.1 * thick;
		for (int x = 0; x < MapWidth; ++x) {
			// Drops are drawn out by the wind, along the panel.
			const double veil = Ease(0, 1.15, thick + 0.4 * (Streaks(x, y, 70, 30) - 0.5)),
						 spray = Ease(fine, fine + 0.14, Streaks(x, y, 2.9, 2.3)),
						 drops = Ease(coarse, coarse + 0.05, Streaks(x, y + MapHeight, 9.3, 4.7));
			const double cover = (0.24 * veil + 0.17 * std::max(spray, drops)) * Ease(0, 0.4, thick);
			const auto pale = uint8_t(255 * std::pow(std::min(Gain * cover, 1.0), 1 / Gamma));
			film.insert(film.end(), {pale, pale, pale, uint8_t(255 * cover)});
		}
	}
	material.Set("_BaseMap", Engine::Texture::Create("polvere", MapWidth, MapHeight, film));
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
	Cover("scocca", [](Point3 p, Vec3) {
		// The rear wheel whirls it up round the tail. It stays below doors and louvres, which can't carry a film.
		const double thick = 1 - (p.y - 285) / (42 + 28 * Ease(60, -80, p.z) + 26 * Ease(-160, -300, p.z));
		const bool outside = BodySkin().distance(p) > -0.5;
		return Point2{Around(p, 60, 300), outside * thick * Ease(390, 280, p.z)};
	});
	Cover("parafango_ant", [](Point3 p, Vec3 normal) {
		const bool outside = glm::dot(Point3(normal), p - Point3{0, WheelRadius, Wheelbase}) > 0;
		const double thick = 0.85 - (p.y - MudguardHem(p.z)) / (26 + 50 * Ease(1200, 960, p.z));
		return Point2{Around(p, Wheelbase, 170), outside ? thick : 0};
	});
}

} // namespace Torvella::Models
