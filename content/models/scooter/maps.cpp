/*
 * Paints the textures of the materials and gives the skins the coordinates to wear them. Colours
 * and heights are drawn on grids measured in millimetres, then set on a material as textures.
 * AddMaps does this look by look, while Mapped works on the items and projects the coats whose
 * looks repeat a sheet. The two sides meet in RepeatMm: the sheets painted here are that wide, and
 * Project divides by it.
 */
#include "maps.h"

#include "letters.h"

/// What is too fine for triangles. Bare metal and plastic wear the maps of the engine's parts, through
/// content/Materials/Garage/.
namespace Torvella::Models {

void SetMaps(Engine::Material& material, const Picture& picture, const Field& heightMm) {
	material.Set("_BaseMap", picture.ToTexture(material.name));
	material.Set("_BumpMap", ToNormals(material.name + "_rilievo", heightMm));
}

// The texture's size comes from `gloss` alone, so `metal` must lie on the same grid.
void SetGloss(Engine::Material& material, const Field& metal, const Field& gloss) {
	material.Set("_Metallic", 1.f);
	material.Set("_Smoothness", 1.f);
	material.Set("_MetallicGlossMap", Engine::Texture::Create(material.name + "_lucido", gloss.grid.width,
															  gloss.grid.height, MetalAndGloss(metal, gloss)));
}

// Takes the larger value, so crossing strokes do not add up and nothing already drawn grows
// fainter: 0.8 under a cover of 0.5 stays 0.8. The edge is at least 1.2 pixels soft, lest it show
// steps.
void Mark(Field& field, const std::vector<Vec2>& path, float widthMm, float softMm) {
	field.Draw(path, widthMm, std::max(softMm, 1.2f * field.grid.pixelMm),
			   [](float& value, float cover) { value = std::max(value, cover); });
}

void Print(Field& field, std::string_view text, Vec2 fromMm, Vec2 sizeMm, float penMm) {
	for (const Stroke& stroke : Capitals(text)) {
		std::vector<Vec2> path;
		for (const Point2 p : stroke) path.push_back(fromMm + Vec2(p) * sizeMm);
		Mark(field, path, penMm);
	}
}

// Asks for the value at each pixel's middle, in mm: with pixels of 0.4 mm the first is at (0.2,
// 0.2).
Field Plotted(Grid grid, const std::function<double(Point2)>& at) {
	Field field(grid);
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x)
			field.values[size_t(y * grid.width + x)] = float(at((Point2(x, y) + 0.5) * double(grid.pixelMm)));
	return field;
}

// Draws lines where the noise passes through zero: with a width of 0.1, a value of 0.05 gives 0.5,
// and 0.1 or more gives nothing.
Field Veins(const Field& noise, float width) {
	return noise.With([=](float value) { return std::max(0.f, 1 - std::abs(value) / width); });
}

// `place` answers in mm on the map, which become fractions of its size: 64 mm on a map of 128 is
// 0.5. Coordinates are appended, one per point, so a coat can be laid only once.
void Lay(Item::Coat& coat, Grid map, const std::function<Point2(Point3)>& place) {
	for (const Point3 p : coat.skin.points) coat.uv.push_back(Vec2(place(p)) / map.SizeMm());
}

namespace {

/// Stove enamel that has been on the road: a film of dirt, specks of tar, chips.
void MapSilver(Engine::Material& material) {
	constexpr Grid Sheet{512, 512, float(RepeatMm) / 512};
	const Field film = Step(Noise(Sheet, 30, 5, 41, 0.7f), -0.4f, 1.8f), wobble = Noise(Sheet, 2, 1, 42),
				specks = Spots(Scatter(Sheet, 8, 43), 0.22f, 0.25f, 1, wobble * 0.3f);
	Picture picture(Sheet, {1, 1, 1});
	picture.Cover({0.72f, 0.67f, 0.58f}, film * 0.4f).Cover({0.42f, 0.35f, 0.28f}, specks * 0.6f);
	SetMaps(material, picture, wobble * 0.012f - specks * 0.06f);
}

/// Dust rubbed in, and the marks of soles.
void MapRubber(Engine::Material& material) {
	constexpr Grid Sheet{256, 256, float(RepeatMm) / 256};
	const Field grain = Noise(Sheet, 2.4f, 1, 11), dust = Step(Noise(Sheet, 36, 5, 12, 0.75f), -0.2f, 1.6f);
	Picture picture(Sheet, {0.8f, 0.8f, 0.82f});
	picture.Shade(grain * 0.04f).Cover({1, 1, 1}, dust);
	SetMaps(material, picture, grain * 0.04f);
}

/// Every triangle takes the map from the side that it faces most; points between two sides stand twice.
void Project(Item::Coat& coat) {
	const Skin& skin = coat.skin;
	Item::Coat mapped{coat.material, {}, coat.tint, {}, {}, {}};
	// Three slots per point, one for each axis: point 4 seen along y has slot 13. ~0u marks a copy
	// not made yet.
	std::vector<uint32_t> known(skin.points.size() * 3, ~0u);
	for (size_t i = 0; i < skin.corners.size(); ++i) {
		// i - i % 3 is the triangle's first corner: for i = 7 it is 6.
		const uint32_t *abc = &skin.corners[i - i % 3], point = skin.corners[i];
		const Point3 faces =
			glm::abs(glm::cross(skin.points[abc[1]] - skin.points[abc[0]], skin.points[abc[2]] - skin.points[abc[0]]));
		// The largest part of the cross product tells the side. On a tie x goes before y and y
		// before z, so all three corners of a triangle get the same axis.
		const uint32_t axis = faces.x >= std::max(faces.y, faces.z) ? 0 : faces.y >= faces.z ? 1 : 2;
		uint32_t& place = known[point * 3 + axis];
		if (place == ~0u) {
			place = uint32_t(mapped.uv.size());
			const Point3 p = skin.points[point] / RepeatMm;
			// Seen along x the map takes (z, y), along y (z, x), along z (x, y). Earlier
			// coordinates of the coat are dropped.
			mapped.uv.emplace_back(axis == 2 ? p.x : p.z, axis == 1 ? p.x : p.y);
			mapped.skin.points.push_back(skin.points[point]);
			mapped.skin.normals.push_back(skin.normals[point]);
			// Optional values per point; they must be doubled along with the points, or they would
			// no longer match them.
			if (!coat.open.empty()) mapped.open.push_back(coat.open[point]);
			if (!coat.light.empty()) mapped.light.push_back(coat.light[point]);
		}
		mapped.skin.corners.push_back(place);
	}
	coat = std::move(mapped);
}

} // namespace

// Needs the materials in the order of Look, and changes them in place through their pointers. A
// look that is not named here gets no map from this call.
void AddMaps(const std::vector<Engine::MaterialPtr>& materials, const Skin& fineCovers) {
	const auto of = [&](Look look) -> Engine::Material& { return *materials[size_t(look)]; };
	MapCastings(of(Look::Casting), fineCovers);
	MapDial(of(Look::Dial), of(Look::DialGlass));
	MapGrips(of(Look::Grip));
	MapHeadlamp(of(Look::Glass), of(Look::Reflector));
	MapLeather(of(Look::Vinyl), of(Look::Pleats));
	MapLevers(of(Look::Lever));
	MapSilver(of(Look::Silver));
	MapSkirt(of(Look::Skirt));
	MapRubber(of(Look::Rubber));
	MapTyre(of(Look::Tyre), of(Look::WhiteWall));
	MapFilm(of(Look::Film));
}

// Only these looks are projected, which can up to triple a coat's points. Other coats pass through
// with the coordinates that they have.
std::vector<Item> Mapped(std::vector<Item> items) {
	constexpr Look Tiled[] = {Look::Aluminium, Look::CastAlu, Look::Steel,   Look::Iron,
							  Look::Rubber,    Look::Vinyl,   Look::Plastic, Look::Silver};
	for (Item& item : items)
		for (Item::Coat& coat : item.coats)
			if (std::ranges::count(Tiled, Look(coat.material))) Project(coat);
	return items;
}

} // namespace Torvella::Models
