#include <meshoptimizer.h>

#include "scooter.h"

/// The scooter for a distance: what is small or hidden is left out, the rest keeps about a tenth of its triangles.
namespace Torvella::Models {

using Engine::Vec3;

/// Whether hardly any light reaches a coat: it lies inside.
static bool IsHidden(const Item::Coat& coat) {
	float sum = 0;
	for (const uint32_t corner : coat.skin.corners) sum += coat.open.empty() ? 1 : coat.open[corner];
	return sum < 0.42f * float(coat.skin.corners.size());
}

/// Lies under a cover, or so close on another surface that the two would cut through each other once they are thinned.
static bool IsCovered(const Item& item, Look look) {
	constexpr std::string_view Inner[] = {"ALD_albero_motore", "ALD_pistone",     "ALD_cilindro",   "ALD_testa",
										  "ALD_volano",        "ALD_carburatore", "ALD_filtro_aria"};
	return std::ranges::count(Inner, item.name) || look == Look::Film || look == Look::Pleats || look == Look::Gasket ||
		   ((look == Look::White || look == Look::Chrome) && item.name.ends_with("_sella"));
}

static bool IsSmall(const Item& item, const Item::Coat& coat) {
	if (item.name.starts_with("ALD_gommino_cavalletto")) return false; // or the stand would float
	Engine::Box box;
	for (const uint32_t corner : coat.skin.corners) box.Add(Vec3(coat.skin.points[corner]));
	return glm::length(box.Size()) < 105 || item.name.find("__") != item.name.npos ||
		   item.name == "ALD_scritta_scudo" || item.name == "ALD_portabollo" ||
		   (item.name == "ALD_cavalletto" && coat.material == int(Look::Steel)); // its spring
}

static bool IsEngineCover(const Item& item) {
	return item.name.starts_with("ALD_coperchio_") || item.name == "ALD_cuffia_cilindro" ||
		   item.name == "ALD_feritoie_volano";
}

/// One of so many triangles is kept: more of them where the outline is the scooter's own.
static size_t Share(const Item& item, Look look) {
	if (item.name.ends_with("_pneumatico")) return 4;
	if (item.name.ends_with("_cerchio")) return look == Look::Polished ? 5 : 7;
	if (item.name == "ALD_cuffia_manubrio" || IsEngineCover(item)) return 10;
	if (item.name == "ALD_bordo_scudo" || look == Look::Paint || look == Look::Skirt) return 5;
	return look == Look::Vinyl ? 7 : 18;
}

/// With fewer triangles than these a panel would fold and a ring turn into a square.
static size_t Least(const Item& item, Look look) {
	if (look == Look::Paint) return 90;
	if (item.name == "ALD_feritoie_volano" || item.name.starts_with("ALD_faro")) return 72;
	return IsEngineCover(item) || item.name.starts_with("ALD_ruota") ? 40 : 16;
}

/// Points that stand in one place become one. Returns for each point that is left those for which it stands.
static std::vector<std::vector<uint32_t>> Weld(Skin& skin) {
	const std::vector<Vec3> points(skin.points.begin(), skin.points.end());
	std::vector<uint32_t> place(points.size()), first(points.size(), ~0u);
	meshopt_generateVertexRemap(place.data(), nullptr, points.size(), points.data(), points.size(), sizeof(Vec3));
	std::vector<std::vector<uint32_t>> twins(points.size());
	for (uint32_t i = 0; i < points.size(); ++i) {
		first[place[i]] = std::min(first[place[i]], i);
		twins[first[place[i]]].push_back(i);
	}
	for (uint32_t& corner : skin.corners) corner = first[place[corner]];
	return twins;
}

/// Sharp edges come back: each corner takes the twin that faces its triangle's way. Else flat faces look crumpled.
static void Unweld(Skin& skin, const std::vector<std::vector<uint32_t>>& twins) {
	for (auto abc = skin.corners.begin(); abc != skin.corners.end(); abc += 3) {
		const Vec3 face(
			glm::cross(skin.points[abc[1]] - skin.points[abc[0]], skin.points[abc[2]] - skin.points[abc[0]]));
		for (int k = 0; k < 3; ++k)
			abc[k] =
				std::ranges::max(twins[abc[k]], {}, [&](uint32_t twin) { return glm::dot(face, skin.normals[twin]); });
	}
}

/// Towards so many triangles: with care for the light first, then without.
static void Reduce(Skin& skin, size_t triangles) {
	skin = Fewer(std::move(skin), triangles);
	const size_t most = triangles * 3;
	const std::vector<uint32_t>& corners = skin.corners;
	if (corners.size() <= most) return;
	const std::vector<Vec3> points(skin.points.begin(), skin.points.end());
	const float scale = meshopt_simplifyScale(&points[0].x, points.size(), sizeof(Vec3));
	std::vector<uint32_t> left(corners.size());
	left.resize(meshopt_simplify(left.data(), corners.data(), corners.size(), &points[0].x, points.size(), sizeof(Vec3),
								 most, 9 / scale, 0, nullptr));
	if (left.size() > 2 * most) { // many pieces, which can't shrink by themselves
		left.resize(corners.size());
		left.resize(meshopt_simplifySloppy(left.data(), corners.data(), corners.size(), &points[0].x, points.size(),
										   sizeof(Vec3), most, 20 / scale, nullptr));
	}
	skin.corners = left;
}

std::vector<Item> FromAfar(std::vector<Item> items) {
	for (Item& item : items) {
		std::erase_if(item.coats, [&](const Item::Coat& coat) {
			return IsSmall(item, coat) || IsHidden(coat) || IsCovered(item, Look(coat.material));
		});
		for (Item::Coat& coat : item.coats) {
			const Look look = Look(coat.material);
			const auto twins = Weld(coat.skin);
			Reduce(coat.skin, std::max(Least(item, look), coat.skin.corners.size() / 3 / Share(item, look)));
			Unweld(coat.skin, twins);
			if (item.name == "ALD_cuffia_cilindro") coat.tint = coat.tint * 0.45f; // only its map made it black
		}
		std::erase_if(item.coats, [](const Item::Coat& coat) { return coat.skin.corners.empty(); });
	}
	return items;
}

} // namespace Torvella::Models
