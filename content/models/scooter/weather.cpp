#include "engine/core/random.h"
#include "scooter.h"

/// The marks of a machine that is ridden and looked after. They are colours of its points, multiplied into the
/// material's, so they stay when the game paints it anew.
namespace Torvella::Models {

using Engine::Colour;
using Engine::Vec3;

namespace {

constexpr Colour Clean{1, 1, 1}, RoadDirt{0.76f, 0.69f, 0.59f}, Oil{0.36f, 0.3f, 0.22f}, Rust{0.74f, 0.5f, 0.34f};
constexpr Colour BlackRubber{0.42f, 0.45f, 0.51f}; // of the material, which has the colour of dust

struct Spot {
	Point3 at;
	Vec3 normal;
	float open; // to the light, 0..1: no rag gets into corners
};

Colour Mix(Colour from, Colour to, double share) { return Lerp(from, to, float(share)); }

/// 1 at a place, 0 beyond `reach` mm from it.
double Near(Point3 p, Point3 place, double reach) { return Ease(reach, 0, glm::distance(p, place)); }

/// 0..1: low down, on what faces the road, and where the wheels throw it.
double Dust(const Spot& spot) {
	const Point3 p = spot.at;
	const double low = Ease(430, 230, p.y) * (0.5 - 0.4 * spot.normal.y),
				 thrown = Near(p, {0, 300, 980}, 330) * Ease(-0.3, 0.5, spot.normal.z) + Near(p, {0, 270, -300}, 260);
	return std::min((low + 0.6 * thrown) * (0.45 + 1.1 * Patches(p, 55)), 1.0);
}

double Corner(const Spot& spot) { return Ease(0.95, 0.4, spot.open); }

/// Oil creeps from the cylinder's foot and the kick-start's shaft and gathers underneath.
Colour OnEngine(const Spot& spot) {
	const double leak = Near(spot.at, {150, 150, 200}, 110) + Near(spot.at, {165, 125, 60}, 90),
				 under = Ease(205, 115, spot.at.y);
	const double wet = (0.4 * leak + 0.3 * under) * Ease(0.1, 0.8, Patches(spot.at, 22));
	return Mix(Clean, Oil, std::min(wet + 0.6 * Ease(0.85, 0.35, spot.open), 1.0));
}

/// Blue at the port, then bronze and straw, then rust; soot at the end.
Colour OnExhaust(const Spot& spot) {
	const double way = glm::distance(spot.at, Point3{118, 143, 246});
	constexpr Colour Blued{0.78f, 0.83f, 0.96f}, Bronze{0.95f, 0.8f, 0.68f}, Straw{0.97f, 0.88f, 0.73f};
	const Colour hot = Mix(Mix(Blued, Bronze, Ease(8, 42, way)), Straw, Ease(40, 100, way)),
				 cool = Mix(Clean, Rust,
							Ease(0.3, 0.9, Patches(spot.at, 40)) * (0.6 - 0.35 * spot.normal.y + Corner(spot) / 2));
	return Mix(Mix(hot, cool, Ease(120, 220, way)), Gap, 0.5 * Ease(0, -45, spot.at.z));
}

/// Rust creeps up from its feet.
Colour OnStand(const Spot& spot) { return Mix(Clean, Rust, Ease(130, 30, spot.at.y) * 0.8 * Patches(spot.at, 16)); }

/// Pale where two riders have sat, dark towards the skirt.
Colour OnSeat(const Spot& spot) {
	const double sat = Near(spot.at, {0, 775, 350}, 220) + 0.6 * Near(spot.at, {0, 790, 70}, 200);
	const Colour hide = Mix({0.62f, 0.56f, 0.55f}, {0.8f, 0.73f, 0.7f}, Ease(660, 790, spot.at.y));
	return Mix(hide, Clean, 0.8 * sat + 0.5 * (Patches(spot.at, 45) - 0.4));
}

/// A wheel turns, so its dirt lies in rings: in the rim's well, and in corners.
Colour OnWheel(Look look, const Spot& spot) {
	const double radius = std::hypot(spot.at.y - WheelRadius, spot.at.z - (spot.at.z > Wheelbase / 2 ? Wheelbase : 0)),
				 patches = Patches(spot.at, 40);
	if (look == Look::Tyre || look == Look::WhiteWall) return Clean; // theirs is in their maps
	const double well = Ease(14, 2, std::abs(radius - 119));
	return Mix(Clean, {0.62f, 0.59f, 0.54f}, 0.45 * well + Corner(spot) * (0.15 + 0.6 * patches));
}

/// Soles leave the floor's rubber grey with dust: on the runners and in the mat's middle.
Colour OnRubber(const Spot& spot) {
	const Point3 p{std::abs(spot.at.x), spot.at.y, spot.at.z};
	const double trodden = Near(p, {140, 300, 720}, 230) + 0.8 * Near(p, {30, 352, 640}, 170);
	const double rubbed = trodden * Ease(0, 0.8, spot.normal.y) * (0.6 + 0.8 * Patches(spot.at, 35));
	return Mix(BlackRubber, Clean, std::min(0.5 * Dust(spot) + rubbed, 1.0));
}

/// A sole leaves its dust on the ribs.
Colour OnPedal(const Spot& spot) { return Mix(BlackRubber, Clean, 0.6 * Ease(0.1, 0.9, Patches(spot.at, 19))); }

Colour ColourAt(const Item& item, Look look, const Spot& spot) {
	const std::string& name = item.name;
	if (name.starts_with("ALD_ruota")) return OnWheel(look, spot);
	if (look == Look::Rubber && name.starts_with("ALD_pedale_")) return OnPedal(spot);
	if (look == Look::Rubber) return OnRubber(spot);
	if (look == Look::Vinyl || look == Look::Pleats || look == Look::Skirt) return OnSeat(spot);
	if (name.ends_with("_scarico") || name == "ALD_marmitta") return OnExhaust(spot);
	if (name == "ALD_pedale_avviamento") return Clean; // a boot keeps it bright
	if (name == "ALD_cavalletto") return OnStand(spot);
	if (look == Look::Casting) return Clean;  // its dirt is in its map
	if (look == Look::Polished) return Clean; // a rag reaches cut faces
	if (name.starts_with("ALD_carter")) return OnEngine(spot) * 0.8f;
	if (item.parent == "ALD_carter_sx") return OnEngine(spot);
	if (look == Look::Trim) return Clean;
	if (look == Look::Paint) return Mix(Clean, RoadDirt, 0.3 * Corner(spot)); // its dust is a film: film.h
	return Mix(Clean, RoadDirt, 0.85 * Dust(spot) + 0.3 * Corner(spot));
}

} // namespace

double Patches(Point3 p, double size) {
	return Engine::Noise(float((p.z + 0.7 * p.x) / size + 40), float((p.y + 0.4 * p.x) / size + 40));
}

void Stain(Item& item, const std::function<Colour(Point3, Vec3)>& colour) {
	Item::Coat& coat = item.coats.back();
	for (size_t i = 0; i < coat.skin.points.size(); ++i)
		coat.light.push_back(colour(coat.skin.points[i], coat.skin.normals[i]));
}

Colour Horizon(Point3, Vec3 normal) { return Mix({0.42f, 0.42f, 0.45f}, Clean, Ease(-0.3, 0.15, normal.y)); }

void Weather(std::vector<Item>& items) {
	for (Item& item : items)
		for (Item::Coat& coat : item.coats) {
			coat.light.resize(coat.skin.points.size(), Clean);
			for (size_t i = 0; i < coat.light.size(); ++i) {
				const Spot spot{coat.skin.points[i], coat.skin.normals[i], coat.open.empty() ? 1 : coat.open[i]};
				coat.light[i] = coat.light[i] * ColourAt(item, Look(coat.material), spot);
			}
		}
}

} // namespace Torvella::Models
