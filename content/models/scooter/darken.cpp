#include "scooter.h"
#include "shade.h"

namespace Torvella::Models {

static bool IsGlass(const Item::Coat& coat) {
	return coat.material == int(Look::Glass) || coat.material == int(Look::DialGlass);
}

/// What shades a node begins with this name. What turns sees only what turns with it, and what lies under a cover only
/// itself: it is seen when the cover is off.
static std::string_view ShadedBy(std::string_view name) {
	for (const std::string_view start :
		 {"ALD_ruota_ant", "ALD_ruota_post", "ALD_volano", "ALD_cilindro", "ALD_testa", "ALD_pistone",
		  "ALD_carburatore", "ALD_filtro_aria", "ALD_serbatoio", "ALD_faro"})
		if (name.starts_with(start)) return start;
	return "";
}

/// Only what is large shades these: the shadow of a screw or a trim would spread over their wide triangles as a blotch.
static bool IsSheetMetal(const Item& item) {
	constexpr std::string_view Panels[] = {"ALD_scocca", "ALD_cofano_dx", "ALD_sportello_bauletto",
										   "ALD_griglia_cofano", "ALD_parafango_ant"};
	return std::ranges::count(Panels, item.name);
}

static bool IsLarge(const Item& item, const Item::Coat&) {
	return (IsSheetMetal(item) && item.name != "ALD_griglia_cofano") || item.name == "ALD_sella" ||
		   item.name.ends_with("_pneumatico");
}

/// The road throws light back at what hangs low over it.
static void LightFromBelow(Item::Coat& coat) {
	for (size_t i = 0; i < coat.open.size(); ++i)
		coat.open[i] += (1 - coat.open[i]) * float(0.28 * Ease(340, 270, coat.skin.points[i].y));
}

/// The rear wheel turns, so it can't keep the shadow of engine and body in one place: it has some all round,
/// most where it is deepest.
static void ShadeRearWheel(Item::Coat& coat) {
	for (size_t i = 0; i < coat.open.size(); ++i)
		coat.open[i] *= float(0.84 + 0.16 * Ease(4, 12, std::abs(coat.skin.points[i].x)));
}

/// The seat's shadow changes faster than the triangles below its edge can follow: it would hang in scallops.
static void EvenUnderSeat(Item::Coat& coat) {
	for (size_t i = 0; i < coat.open.size(); ++i) {
		const Point3 p = coat.skin.points[i];
		const double under = Ease(615, 650, p.y) * Ease(-130, -50, p.z) * Ease(640, 560, p.z);
		coat.open[i] = float(glm::mix(double(coat.open[i]), 0.9 - (p.y - 615) / 260, under));
	}
}

void Darken(std::vector<Item>& items) {
	constexpr float Reach = 160;
	std::map<std::string_view, Engine::TriangleTree> trees;
	const Engine::TriangleTree large = Together(items, IsLarge);
	for (Item& item : items) {
		// The handlebar's cover draws the shadows in its own corners.
		if (IsSheetMetal(item) || item.name == "ALD_cuffia_manubrio") {
			for (Item::Coat& coat : item.coats) {
				DarkenEvenly(coat, large, Reach);
				EvenUnderSeat(coat);
			}
			continue;
		}
		const std::string_view start = ShadedBy(item.name);
		const auto shades = [&](const Item& other, const Item::Coat& coat) {
			return other.name.starts_with(start) && !IsGlass(coat);
		};
		if (!trees.contains(start)) trees.emplace(start, Together(items, shades));
		for (Item::Coat& coat : item.coats) {
			if (!IsGlass(coat) && coat.material != int(Look::Trim)) Darken(coat, trees.at(start), Reach);
			LightFromBelow(coat);
			if (start == "ALD_ruota_post") ShadeRearWheel(coat);
		}
	}
}

} // namespace Torvella::Models
