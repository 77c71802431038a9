#include "field.h"
#include "letters.h"
#include "scooter.h"

/// What is too fine for triangles: the grain of the seat, scuffs on rubber, tread and lettering of the tyres. Bare
/// metal and plastic wear the maps of the engine's parts, through content/Materials/Garage/.
namespace Torvella::Models {

namespace {

constexpr double TileMm = 256; // of every map that is laid on without regard to the shape

void SetMaps(Engine::Material& material, const Picture& picture, const Field& heightMm) {
	material.Set("_BaseMap", picture.ToTexture(material.name));
	material.Set("_BumpMap", ToNormals(material.name + "_rilievo", heightMm));
}

/// Thin wandering lines where a noise passes through zero.
Field Veins(const Field& noise, float width) {
	return noise.With([=](float value) { return std::max(0.f, 1 - std::abs(value) / width); });
}

/// A pebbled grain, and creases in which the dye has worn off.
void MapLeather(Engine::Material& material) {
	constexpr Grid Hide{384, 384, float(TileMm) / 384};
	const Field grain = Noise(Hide, 2.1f, 2, 1), folds = Noise(Hide, {20, 64}, 2, 2),
				worn = Noise(Hide, 50, 4, 3, 0.7f);
	const Field creases = Veins(Noise(Hide, {13, 42}, 3, 4), 0.13f) * Step(worn, -0.5f, 1.1f);
	Picture picture(Hide, {0.88f, 0.86f, 0.84f});
	picture.Shade(grain * 0.025f + worn * 0.045f).Cover({1, 1, 1}, creases * 0.55f);
	SetMaps(material, picture, grain * 0.05f + folds * 0.36f - creases * 0.16f);
}

/// Dust rubbed in, and the marks of soles.
void MapRubber(Engine::Material& material) {
	constexpr Grid Sheet{256, 256, float(TileMm) / 256};
	const Field grain = Noise(Sheet, 2.4f, 1, 11), dust = Step(Noise(Sheet, 36, 5, 12, 0.75f), -0.2f, 1.6f);
	Picture picture(Sheet, {0.8f, 0.8f, 0.82f});
	picture.Shade(grain * 0.04f).Cover({1, 1, 1}, dust);
	SetMaps(material, picture, grain * 0.04f);
}

constexpr Grid TyreGrid{1024, 176, float(TyreMapMm) / 176}; // half way round, from the bead to the crown

void Mark(Field& field, const std::vector<Vec2>& path, float widthMm) {
	field.Draw(path, widthMm, 0.7f, [](float& value, float cover) { value = std::max(value, cover); });
}

/// A road pattern: two zigzag grooves round the tyre, fine cuts in the shoulder.
Field TreadGrooves() {
	constexpr int Pitches = 44;
	const float pitch = TyreGrid.SizeMm().x / Pitches;
	Field grooves(TyreGrid);
	for (int i = 0; i < Pitches; ++i) {
		const float u = pitch * float(i);
		for (const float v : {83.f, 96.f})
			Mark(grooves, {{u, v - 1.6f}, {u + pitch / 2, v + 1.6f}, {u + pitch, v - 1.6f}}, 2.2f);
		Mark(grooves, {{u + 2, 62}, {u + 2, 71}, {u, 81}}, 1.3f);
	}
	return grooves;
}

/// What stands out of the side wall: name, size and two rings.
Field WallRelief() {
	constexpr float High = 10, Foot = 40.5f;
	Field raised(TyreGrid);
	for (const auto& [text, from] : {std::pair{"ALLODOLA", 90.f}, {"3.00-10", 400.f}})
		for (const Stroke& stroke : Capitals(text)) {
			std::vector<Vec2> path;
			for (const Point2 p : stroke) path.push_back(Vec2(p) * Vec2{1.9f * High, High} + Vec2{from, Foot});
			Mark(raised, path, 1.5f);
		}
	for (const float v : {35.5f, 56.f}) Mark(raised, {{0, v}, {TyreGrid.SizeMm().x, v}}, 0.6f);
	return raised;
}

void MapTyre(Engine::Material& tyre, Engine::Material& whiteWall) {
	const Field grooves = TreadGrooves(), raised = WallRelief();
	Field white(TyreGrid);
	Mark(white, {{0, 16}, {TyreGrid.SizeMm().x, 16}}, 35);
	// Kerbs leave their marks along the wall, age fine cracks across it.
	const Field scuffs = Step(Noise(TyreGrid, {60, 1.6f}, 3, 21, 0.7f) + Noise(TyreGrid, {90, 20}, 1, 22), 1.2f, 2.6f),
				cracks = Step(Noise(TyreGrid, {1.3f, 8}, 1, 23), 1.1f, 2.4f);
	Picture picture(TyreGrid, {0.7f, 0.7f, 0.7f});
	picture.Cover({1, 1, 1}, white + raised).Cover({0.55f, 0.51f, 0.45f}, (scuffs * 0.6f + cracks * 0.2f) * white);
	picture.Cover({0.2f, 0.2f, 0.2f}, grooves);
	SetMaps(tyre, picture, raised * 0.6f - grooves * 1.4f);
	for (const char* map : {"_BaseMap", "_BumpMap"}) whiteWall.Set(map, tyre.GetTexture(map));
}

/// Every triangle takes the map from the side that it faces most; points between two sides stand twice.
void Project(Item::Coat& coat) {
	const Skin& skin = coat.skin;
	Item::Coat mapped{coat.material, {}, coat.tint, {}, {}, {}};
	std::vector<uint32_t> known(skin.points.size() * 3, ~0u);
	for (size_t i = 0; i < skin.corners.size(); ++i) {
		const uint32_t *abc = &skin.corners[i - i % 3], point = skin.corners[i];
		const Point3 faces =
			glm::abs(glm::cross(skin.points[abc[1]] - skin.points[abc[0]], skin.points[abc[2]] - skin.points[abc[0]]));
		const uint32_t axis = faces.x >= std::max(faces.y, faces.z) ? 0 : faces.y >= faces.z ? 1 : 2;
		uint32_t& place = known[point * 3 + axis];
		if (place == ~0u) {
			place = uint32_t(mapped.uv.size());
			const Point3 p = skin.points[point] / TileMm;
			mapped.uv.emplace_back(axis == 2 ? p.x : p.z, axis == 1 ? p.x : p.y);
			mapped.skin.points.push_back(skin.points[point]);
			mapped.skin.normals.push_back(skin.normals[point]);
			if (!coat.open.empty()) mapped.open.push_back(coat.open[point]);
			if (!coat.light.empty()) mapped.light.push_back(coat.light[point]);
		}
		mapped.skin.corners.push_back(place);
	}
	coat = std::move(mapped);
}

} // namespace

void AddMaps(const std::vector<Engine::MaterialPtr>& materials) {
	const auto of = [&](Look look) -> Engine::Material& { return *materials[size_t(look)]; };
	MapLeather(of(Look::Vinyl));
	MapRubber(of(Look::Rubber));
	MapTyre(of(Look::Tyre), of(Look::WhiteWall));
	MapDust(of(Look::Dust));
}

std::vector<Item> Mapped(std::vector<Item> items) {
	constexpr Look Tiled[] = {Look::Aluminium, Look::CastAlu, Look::Steel,  Look::Iron,
							  Look::Rubber,    Look::Vinyl,   Look::Plastic};
	for (Item& item : items)
		for (Item::Coat& coat : item.coats)
			if (std::ranges::count(Tiled, Look(coat.material))) Project(coat);
	return items;
}

} // namespace Torvella::Models
