#include "engine/render/light_colour.h"
#include "light.h"
#include "surfaces.h"

/// A thin layer on the large faces, in one picture: light and shadow, soot and oil, too fine for their points.
namespace Torvella::Models {

using Engine::Clamp01;

namespace {

/// The end of a picture's part repeats, so that its neighbours don't shine through from far away.
constexpr int Border = 6;

struct Face {
	const char* item; // that it lies on
	Point3 corner;
	Vec3 right, up; // of it, as seen from the room
	Vec2 size;      // mm
	float pixelMm;
	float softMm;      // how fine its soft light is worked out
	bool whole = true; // else the face's points carry its light, and the layer only the shadows of what touches it

	Vec3 Normal() const { return glm::cross(right, up); }
	Vec3 At(Vec2 share) const { return Vec3(corner) + right * share.x * size.x + up * share.y * size.y; }
};
constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
constexpr float Long = 2 * RoomX, Deep = RoomFront - RoomBack, High = RoomHeight;
constexpr const char* Lift = "G_ponte_telaio";
// clang-format off
constexpr Face Faces[] = {
	{"G_pavimento",       {-RoomX, 0.8, RoomBack},       Z, X, {Deep, Long}, 10, 45},
	{"G_soffitto",        {-RoomX, High - 1, RoomBack},  X, Z, {Long, Deep}, 70, 70},
	{"G_muro_fondo",      {-RoomX, 0, RoomBack + 0.8},   X, Y, {Long, High}, 20, 40},
	{"G_muro_fronte",     {RoomX, 0, RoomFront - 0.8},  -X, Y, {Long, High}, 40, 80},
	{"G_muro_sinistro",   {-RoomX + 0.8, 0, RoomFront}, -Z, Y, {Deep, High}, 30, 60},
	{"G_muro_destro",     {RoomX - 0.8, 0, RoomBack},    Z, Y, {Deep, High}, 30, 60},
	{"G_pannello_forato", {BenchTop.x - 980, 1250, RoomBack + 33.4},               X, Y, {1960, 880}, 6, 6, false},
	{"G_banco_piano",     {BenchTop.x - 994, BenchTop.y + 0.5, BenchTop.z - 373}, Z, X, {746, 1988}, 8, 8, false},
	{Lift,                {-356, LiftTop.y - 1.5, 90},                            Z, X, {1546, 712}, 4, 4, false},
};
// clang-format on

constexpr Vec3 Any(0.5f); // stands for what is below where only a share of it matters

/// Light, or a share of it, all over a face.
struct Map {
	int width, height;
	std::vector<Vec3> values;

	/// `call` gets a place in the room and a seed that its neighbours don't have.
	template <class Call>
	Map(const Face& face, float pixelMm, const Call& call)
		: width(int(std::lround(face.size.x / pixelMm))), height(int(std::lround(face.size.y / pixelMm))),
		  values(size_t(width * height)) {
		InParallel(size_t(height), [&](size_t y) {
			for (size_t x = 0; x < size_t(width); ++x) {
				const Vec2 share = (Vec2(x, y) + 0.5f) / Vec2(width, height);
				values[y * size_t(width) + x] = call(face.At(share), uint32_t(x % 3 + y % 3 * 3));
			}
		});
	}
	Vec3 At(int x, int y) const {
		return values[size_t(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1))];
	}
	Vec3 Between(Vec2 share) const {
		const Vec2 at = share * Vec2(width, height) - 0.5f, part = glm::fract(at);
		const int x = int(std::floor(at.x)), y = int(std::floor(at.y));
		return glm::mix(glm::mix(At(x, y), At(x + 1, y), part.x), glm::mix(At(x, y + 1), At(x + 1, y + 1), part.x),
						part.y);
	}
	/// The mean of nine pixels, which between them have used all seeds: the grain of the few rays is gone.
	Map Softened() const {
		Map soft = *this;
		for (int i = 0; i < width * height; ++i) {
			Vec3 sum(0);
			for (int k = 0; k < 9; ++k) sum += At(i % width + k % 3 - 1, i / width + k / 3 - 1);
			soft.values[size_t(i)] = sum / 9.f;
		}
		return soft;
	}
};

/// How much of the light from all around reaches a place, 0..1, if what is further away than this hides none.
Vec2 Open(const RoomLight& light, Vec3 place, Vec3 normal, Vec2 reach, uint32_t seed) {
	constexpr int Rays = 7;
	const Vec3 side = std::abs(normal.y) > 0.5f ? X : Y, other = glm::cross(normal, side);
	Vec2 seen(0);
	for (uint32_t i = 0; i < Rays; ++i) {
		const float ray = float(i * 9 + seed), height = (ray + 0.5f) / (9 * Rays), turn = ray * 2.399963f;
		const Vec3 way =
			(side * std::cos(turn) + other * std::sin(turn)) * std::sqrt(height) + normal * std::sqrt(1 - height);
		float distance = reach.x;
		Vec3 struck;
		light.solid.Hit({place + normal * 0.8f, way}, distance, struck);
		seen += glm::min(distance / reach, Vec2(1));
	}
	return seen / float(Rays);
}

/// The shadow that a tool throws on the board it hangs on: the lamp is above it, a little to the left.
float Below(const RoomLight& light, Vec3 place, Vec3 normal, uint32_t seed) {
	if (normal.y > 0.5f) return 1;
	float distance = 60;
	Vec3 struck;
	const Vec3 way = glm::normalize(normal * 0.8f + Y * (0.75f + 0.06f * float(seed)) - X * 0.3f);
	return light.solid.Hit({place + normal * 1.5f, way}, distance, struck) ? 0.3f : 1;
}

/// Windows are open in the face below.
bool IsHole(Vec3 place) {
	return std::ranges::any_of(Windows, [&](const Window& window) {
		const Point3 a = window.wall->At({window.hole.left, window.hole.bottom, -5}),
					 b = window.wall->At({window.hole.right, window.hole.top, 5});
		return glm::clamp(Point3(place), glm::min(a, b), glm::max(a, b)) == Point3(place);
	});
}

/// The veil cannot show more than white: what is brighter nears it softly, or its border would be seen.
Vec3 Eased(Vec3 light) {
	constexpr float Knee = 0.5f;
	const float most = std::max({light.x, light.y, light.z});
	return most < Knee ? light : light * (Knee + (1 - Knee) * std::tanh((most - Knee) / (1 - Knee))) / most;
}

/// A colour laid over what is below hides a part of its light and adds some of its own. It hides no more than it must,
/// so that the texture below stays to be seen.
std::array<uint8_t, 4> Film(Vec3 below, Vec3 wanted) {
	const Vec3 share = wanted / below, room = (1.f - glm::min(wanted, Vec3(1))) / glm::max(1.f - below, Vec3(0.01f));
	const float left = std::floor(255 * std::min({1.f, share.x, share.y, share.z, room.x, room.y, room.z})) / 255;
	const Vec3 colour = left < 1 ? (wanted - below * left) / (1 - left) : Vec3(0);
	const auto pack = [](float value) { return uint8_t(std::lround(Clamp01(value) * 255)); };
	return {pack(Engine::ToDisplay(colour.x)), pack(Engine::ToDisplay(colour.y)), pack(Engine::ToDisplay(colour.z)),
			pack(1 - left)};
}

/// One face's part of the picture: how it would look without the veil, and how it shall.
struct Part {
	Map below, wanted;
};

Part BakeTouches(const RoomLight& light, const Face& face) {
	const Vec3 normal = face.Normal();
	const Map shade(face, face.softMm, [&](Vec3 place, uint32_t seed) {
		const Vec3 worn = face.item == std::string_view(Lift) ? WornDeck(place) : Vec3(1);
		return Any * worn *
			   (0.15f + 0.85f * Open(light, place, normal, Vec2(45), seed).x * Below(light, place, normal, seed));
	});
	return {Map(face, face.pixelMm, [&](Vec3, uint32_t) { return Any; }), shade.Softened()};
}

Part Bake(const RoomLight& light, const Face& face) {
	if (!face.whole) return BakeTouches(light, face);
	const Vec3 normal = face.Normal();
	const Surface surface = normal.y > 0.5f ? Surface::Concrete : Surface::Plaster;
	const Map soft = Map(face, face.softMm, [&](Vec3 place, uint32_t seed) {
						 // A wide soft shadow, and a dark edge within it.
						 const Vec2 open = Open(light, place, normal, {800, 140}, seed);
						 return (light.Wide(place + normal * 3.f, normal, seed) * (0.7f + 0.3f * open.x) +
								 light.Bounced(place, normal) * (0.25f + 0.75f * open.x)) *
								(0.25f + 0.75f * open.y * open.y);
					 }).Softened();
	const Map sharp =
		Map(face, face.pixelMm, [&](Vec3 place, uint32_t seed) {
			return light.Sun(place + normal * 3.f, normal) + light.Bulbs(place + normal * 3.f, normal, seed);
		}).Softened();

	// Legs and hoses are too thin for the soft light: the floor has a finer shadow where they touch it.
	const Map touch =
		Map(face, face.pixelMm, [&](Vec3 place, uint32_t seed) {
			return Vec3(normal.y > 0.5f ? std::pow(Open(light, place, normal, Vec2(70), seed).x, 4.f) : 1);
		}).Softened();

	Map below(face, face.pixelMm, [&](Vec3 place, uint32_t) {
		return IsHole(place) ? Any : DrawnAt(place, normal) * GameLight(surface, place, normal);
	});
	Map wanted(face, face.pixelMm, [&](Vec3 place, uint32_t) {
		if (IsHole(place)) return Any;
		const Vec3 way = place - Vec3(face.corner);
		const Vec2 share = Vec2(glm::dot(way, face.right), glm::dot(way, face.up)) / face.size;
		return Eased(WornAt(place, normal) * (soft.Between(share) + sharp.Between(share))) *
			   (0.15f + 0.85f * touch.Between(share));
	});
	return {std::move(below), std::move(wanted)};
}

/// A sheet over the face that shows this part of the picture.
void AddSheet(const Face& face, Vec2 from, Vec2 size) {
	Skin skin;
	std::vector<Vec2> uv;
	for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
		skin.points.emplace_back(face.At(corner));
		skin.normals.push_back(face.Normal());
		uv.push_back(from + corner * size);
	}
	skin.corners = {0, 1, 2, 0, 2, 3};
	Shared(face.item).Add(Surface::Veil, std::move(skin)).coats.back().uv = std::move(uv);
}

} // namespace

bool IsVeiled(const Item& item) {
	return std::ranges::any_of(Faces, [&](const Face& face) { return face.whole && item.name == face.item; });
}

Engine::TexturePtr LayVeil(const RoomLight& light) {
	std::vector<Part> parts;
	int width = 0, height = 0; // the parts lie one above the other
	for (const Face& face : Faces) {
		const Map& map = parts.emplace_back(Bake(light, face)).below;
		width = std::max(width, map.width + 2 * Border), height += map.height + 2 * Border;
	}
	const Vec2 whole(width, height);
	Engine::Bytes pixels;
	for (size_t i = 0; i < parts.size(); ++i) {
		const auto& [below, wanted] = parts[i];
		const size_t low = pixels.size() / 4 / size_t(width);
		AddSheet(Faces[i], Vec2(Border, low + Border) / whole, Vec2(below.width, below.height) / whole);
		for (int y = -Border; y < below.height + Border; ++y)
			for (int x = -Border; x < width - Border; ++x) {
				const std::array<uint8_t, 4> pixel = Film(below.At(x, y), wanted.At(x, y));
				pixels.insert(pixels.end(), pixel.begin(), pixel.end());
			}
	}
	return Engine::Texture::Create("velo", width, height, pixels);
}

} // namespace Torvella::Models
