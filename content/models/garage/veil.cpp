#include "engine/render/light_colour.h"
#include "light.h"
#include "surfaces.h"

/// A thin dark layer on the large faces, in one picture: light and shadow, soot and oil, too fine for their points.
namespace Torvella::Models {

using Engine::Clamp01;
using Engine::Vec2;

namespace {

/// The end of a picture's part repeats, so that its neighbours don't shine through from far away.
constexpr int Border = 6;

struct Face {
	const char* item; // that it lies on
	Point3 corner;
	Vec3 right, up; // of it, as seen from the room
	Vec2 size;      // mm
	float pixelMm;
	bool whole = true; // else the face's points carry its light, and the layer only what touches it

	int Width() const { return int(std::lround(size.x / pixelMm)); }
	int Height() const { return int(std::lround(size.y / pixelMm)); }
	Vec3 Normal() const { return glm::cross(right, up); }
	Vec3 At(Vec2 share) const { return Vec3(corner) + right * share.x * size.x + up * share.y * size.y; }
};
constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
constexpr float Long = 2 * RoomX, Deep = RoomFront - RoomBack, High = RoomHeight;
// clang-format off
constexpr Face Faces[] = {
	{"G_pavimento",       {-RoomX, 0.8, RoomBack},       Z, X, {Deep, Long}, 30},
	{"G_muro_fondo",      {-RoomX, 0, RoomBack + 0.8},   X, Y, {Long, High}, 30},
	{"G_muro_fronte",     {RoomX, 0, RoomFront - 0.8},  -X, Y, {Long, High}, 40},
	{"G_muro_sinistro",   {-RoomX + 0.8, 0, RoomFront}, -Z, Y, {Deep, High}, 40},
	{"G_muro_destro",     {RoomX - 0.8, 0, RoomBack},    Z, Y, {Deep, High}, 40},
	{"G_pannello_forato", {BenchTop.x - 980, 1250, RoomBack + 33.4},               X, Y, {1960, 880}, 5, false},
	{"G_banco_piano",     {BenchTop.x - 994, BenchTop.y + 0.5, BenchTop.z - 373}, Z, X, {746, 1988}, 8, false},
};
// clang-format on

// What the layer is made of

struct Film {
	float left = 1;  // of the light that comes from below it, as the eye sees it
	float added = 0; // of the sky's light
};

class Veil {
public:
	explicit Veil(const std::vector<Item>& items)
		: lamplight(items), all(Together(items, [](const Item&, const Item::Coat& coat) { return !Glows(coat); })) {}

	Film At(const Face& face, Vec3 place, uint32_t seed) const {
		const Vec3 normal = face.Normal();
		if (!face.whole) return {0.35f + 0.65f * Open(place, normal, Vec2(45), seed).x * Below(place, normal)};
		if (IsHole(place, normal)) return {};
		const bool floor = normal.y > 0.5f;
		const Vec2 open = Open(place, normal, {420, 90}, seed); // a wide soft shadow and a dark edge within it
		const float shade = lamplight.At(place, normal, 4).g * (0.35f + 0.65f * open.x) * (0.55f + 0.45f * open.y);
		const Surface surface = floor ? Surface::Concrete : Surface::Plaster;
		const float day = floor ? Daylight(place) : 0;
		return {std::max(shade, 0.9f * day) * Weathering(surface, Point3(place)).g, day};
	}

private:
	/// How much of the light from all around reaches a place, 0..1, if what is further away than this hides none.
	Vec2 Open(Vec3 place, Vec3 normal, Vec2 reach, uint32_t seed) const {
		constexpr int Rays = 12;
		const Vec3 side = std::abs(normal.y) > 0.5f ? X : Y, other = glm::cross(normal, side);
		Vec2 seen(0);
		for (int i = 0; i < Rays; ++i) {
			const float height = (float(i) + 0.5f) / Rays, turn = float(i) * 2.399963f + float(seed % 5) * 1.3f,
						flat = std::sqrt(height);
			const Vec3 way =
				side * (flat * std::cos(turn)) + other * (flat * std::sin(turn)) + normal * std::sqrt(1 - height);
			float distance = reach.x;
			Vec3 struck;
			all.Hit({place + normal * 0.8f, way}, distance, struck);
			seen += glm::min(distance / reach, Vec2(1));
		}
		return seen / float(Rays);
	}
	/// The shadow that a tool throws on the board it hangs on: the lamp is above it, a little to the left.
	float Below(Vec3 place, Vec3 normal) const {
		if (normal.y > 0.5f) return 1;
		constexpr int Rays = 5;
		int free = 0;
		for (int i = 0; i < Rays; ++i) {
			float distance = 60;
			Vec3 struck;
			const Vec3 way =
				glm::normalize(normal * 0.8f + Y * (0.75f + 0.12f * float(i)) - X * (0.2f + 0.05f * float(i)));
			free += !all.Hit({place + normal * 1.5f, way}, distance, struck);
		}
		return 0.4f + 0.6f * float(free) / Rays;
	}
	/// Doors and windows are open in the face below.
	bool IsHole(Vec3 place, Vec3 normal) const {
		float distance = 6;
		Vec3 struck;
		return !all.Hit({place + normal * 3.f, -normal}, distance, struck);
	}
	/// The panes' image on the floor, 0..1.
	static float Daylight(Vec3 place) {
		constexpr float Slope = 0.85f, Aside = 0.3f; // per mm of height
		float light = 0;
		const float height = (place.x + float(RoomX)) / Slope, z = place.z - height * Aside;
		for (const float middle : WindowMiddles) {
			const Vec2 pane = Vec2(z - middle, height - (WindowLow + WindowHigh) / 2) /
							  Vec2(WindowWidth / WindowColumns, (WindowHigh - WindowLow) / WindowRows);
			const Vec2 half(WindowColumns / 2.f, WindowRows / 2.f), inside = half - glm::abs(pane);
			const Vec2 cell = glm::abs(glm::fract(pane + half) - 0.5f);
			const float edge = glm::smoothstep(-0.1f, 0.25f, std::min(inside.x, inside.y)),
						bar = glm::smoothstep(0.5f, 0.36f, std::max(cell.x, cell.y));
			light += edge * (0.35f + 0.65f * bar);
		}
		return light;
	}

	Lamplight lamplight;
	Engine::TriangleTree all;
};

/// One face's part of the picture.
struct Part {
	int width, height;
	std::vector<Film> films;
	const Film& At(int x, int y) const {
		return films[size_t(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1))];
	}
};

/// Evens out the grain of the few rays.
Part Softened(const Part& part) {
	Part soft = part;
	for (int y = 0; y < part.height; ++y)
		for (int x = 0; x < part.width; ++x) {
			float sum = 0;
			for (int i = -1; i <= 1; ++i)
				for (int j = -1; j <= 1; ++j)
					sum += part.At(x + i, y + j).left * float((2 - std::abs(i)) * (2 - std::abs(j)));
			soft.films[size_t(y * part.width + x)].left = sum / 16;
		}
	return soft;
}

Part Bake(const Veil& veil, const Face& face) {
	Part part{face.Width(), face.Height(), {}};
	part.films.resize(size_t(part.width) * size_t(part.height));
	InParallel(part.films.size(), [&](size_t i) {
		const int x = int(i) % part.width, y = int(i) / part.width;
		const Vec2 share = (Vec2(x, y) + 0.5f) / Vec2(part.width, part.height);
		part.films[i] = veil.At(face, face.At(share), uint32_t(x * 3 + y * 7));
	});
	return Softened(part);
}

/// A colour laid over what is below does both: it hides a part of its light and adds some.
std::array<uint8_t, 4> Packed(const Film& film) {
	constexpr Vec3 Sky{0.07f, 0.094f, 0.118f}, Soot{0.004f, 0.003f, 0.002f};
	const Vec3 added = Sky * film.added;
	const float cover = std::max(1 - Engine::ToLight(Clamp01(film.left)), added.z);
	const Vec3 colour = cover > 0 ? added / cover + Soot : Soot;
	const auto pack = [](float value) { return uint8_t(std::lround(Clamp01(value) * 255)); };
	return {pack(Engine::ToDisplay(colour.x)), pack(Engine::ToDisplay(colour.y)), pack(Engine::ToDisplay(colour.z)),
			pack(cover)};
}

} // namespace

bool IsVeiled(const Item& item) {
	return std::any_of(std::begin(Faces), std::end(Faces),
					   [&](const Face& face) { return face.whole && item.name == face.item; });
}

Engine::TexturePtr LayVeil(std::vector<Item>& items) {
	const Veil veil(items);
	Vec2 whole(0); // the parts lie one above the other
	for (const Face& face : Faces)
		whole = {std::max(whole.x, float(face.Width() + 2 * Border)), whole.y + float(face.Height() + 2 * Border)};
	const int width = int(whole.x);
	Engine::Bytes pixels;
	for (const Face& face : Faces) {
		const float low = float(pixels.size() / 4 / size_t(width));
		const Part part = Bake(veil, face);
		for (int y = -Border; y < part.height + Border; ++y)
			for (int x = -Border; x < width - Border; ++x) {
				const std::array<uint8_t, 4> pixel = Packed(part.At(x, y));
				pixels.insert(pixels.end(), pixel.begin(), pixel.end());
			}

		Skin skin;
		std::vector<Vec2> uv;
		for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
			skin.points.emplace_back(face.At(corner));
			skin.normals.push_back(face.Normal());
			uv.push_back((Vec2(Border, low + Border) + corner * Vec2(part.width, part.height)) / whole);
		}
		skin.corners = {0, 1, 2, 0, 2, 3};
		Item& item = *std::find_if(items.begin(), items.end(), [&](const Item& one) { return one.name == face.item; });
		item.Add(Surface::Veil, std::move(skin)).coats.back().uv = std::move(uv);
	}
	return Engine::Texture::Create("velo", width, int(whole.y), pixels);
}

} // namespace Torvella::Models
