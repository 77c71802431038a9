#include "film.h"

#include "engine/render/texture.h"

/// Draws all pieces of film into one map, and lays them on their panels.
namespace Torvella::Models {

using Engine::Vec3;

namespace {

constexpr int MapWidth = 1024, MapHeight = 672, Margin = 3; // pixels; the margin round each piece is clear
constexpr double Gamma = 2.2, AboveMm = 0.3;
constexpr double Faint = 0.05;     // less cover is not worth a triangle
constexpr float Sheltered = 0.25f; // what is less open to the light is not seen well enough

struct Frame {
	glm::ivec2 corner, size; // pixels
};

/// Each piece takes the lowest place that is left on the map.
std::vector<Frame> Frames() {
	std::vector<Frame> frames;
	std::vector<int> filled(MapWidth, 0);
	for (const Film& film : Films()) {
		Frame frame{{0, MapHeight}, glm::ivec2((film.to - film.from) / film.pixelMm) + 2 * Margin};
		for (int x = 0; x + frame.size.x <= MapWidth; ++x) {
			const int y = *std::max_element(filled.begin() + x, filled.begin() + x + frame.size.x);
			if (y < frame.corner.y) frame.corner = {x, y};
		}
		if (frame.corner.y + frame.size.y > MapHeight)
			throw std::runtime_error("no room on the map for film " + std::to_string(frames.size()));
		std::fill_n(filled.begin() + frame.corner.x, frame.size.x, frame.corner.y + frame.size.y);
		frames.push_back(frame);
	}
	return frames;
}

bool Shows(const Film& film, const Item::Coat& paint, const uint32_t* abc) {
	const Skin& skin = paint.skin;
	const Point3 middle = (skin.points[abc[0]] + skin.points[abc[1]] + skin.points[abc[2]]) / 3.0;
	if (std::max({paint.open[abc[0]], paint.open[abc[1]], paint.open[abc[2]]}) < Sheltered ||
		!film.reaches(middle, (skin.normals[abc[0]] + skin.normals[abc[1]] + skin.normals[abc[2]]) / 3.f))
		return false;
	const Point2 a = film.flattened(skin.points[abc[0]]), toB = film.flattened(skin.points[abc[1]]) - a,
				 toC = film.flattened(skin.points[abc[2]]) - a;
	// Closely enough to find a hairline.
	const int steps = std::clamp(int(std::max(glm::length(toB), glm::length(toC)) / film.pixelMm), 1, 100);
	for (int i = 0; i <= steps; ++i)
		for (int k = 0; i + k <= steps; ++k) {
			const Point2 p = a + (toB * double(i) + toC * double(k)) / double(steps);
			if (p == glm::clamp(p, film.from, film.to) && film.drawn(p).cover > Faint) return true;
		}
	return false;
}

/// The paint's own triangles, lifted: any others would dip under it.
Item::Coat Laid(const Film& film, const Frame& frame, const Item::Coat& paint) {
	Item::Coat coat{int(Look::Film), {paint.skin.points, paint.skin.normals, {}}, {1, 1, 1}, {}, paint.open, {}};
	for (size_t i = 0; i < paint.skin.corners.size(); i += 3)
		if (const uint32_t* abc = &paint.skin.corners[i]; Shows(film, paint, abc))
			coat.skin.corners.insert(coat.skin.corners.end(), abc, abc + 3);
	coat.uv.resize(coat.skin.points.size());
	for (const uint32_t i : coat.skin.corners) {
		const Point2 pixel = (film.flattened(paint.skin.points[i]) - film.from) / film.pixelMm + double(Margin);
		coat.uv[i] =
			(Point2(frame.corner) + glm::clamp(pixel, Point2(1), Point2(frame.size - 1))) / Point2{MapWidth, MapHeight};
		coat.skin.points[i] = paint.skin.points[i] + Point3(paint.skin.normals[i]) * AboveMm;
	}
	return coat;
}

} // namespace

Deposit& Deposit::Add(Engine::Colour colour, double share) {
	share = std::clamp(share, 0.0, 1.0);
	light = glm::mix(light, glm::pow(glm::dvec3{colour.r, colour.g, colour.b}, glm::dvec3(Gamma)), share);
	cover = glm::mix(cover, 1.0, share);
	return *this;
}

/// Even a clear film would shine, as a grey fog. Black metal does not: so the film is a wholly rough metal, and as dark
/// as it is thin.
void MapFilm(Engine::Material& material) {
	constexpr double Gain = 2; // rough metal gives back half the light that dust does
	Engine::Bytes map(MapWidth * MapHeight * 4);
	const std::vector<Frame> frames = Frames();
	for (size_t i = 0; i < frames.size(); ++i) {
		const Film& film = Films()[i];
		const glm::ivec2 first = frames[i].corner + Margin, size = frames[i].size - 2 * Margin;
		for (int y = 0; y < size.y; ++y)
			for (int x = 0; x < size.x; ++x) {
				const Deposit here = film.drawn(film.from + (Point2(x, y) + 0.5) * film.pixelMm);
				const glm::dvec4 texel{glm::pow(glm::min(here.light * Gain, 1.0), glm::dvec3(1 / Gamma)), here.cover};
				for (int k = 0; k < 4 && here.cover > Faint / 4; ++k)
					map[size_t(((first.y + y) * MapWidth + first.x + x) * 4 + k)] = uint8_t(3 * int(85 * texel[k]));
			}
	}
	material.Set("_BaseMap", Engine::Texture::Create("polvere", MapWidth, MapHeight, map));
}

void AddFilm() {
	const std::vector<Frame> frames = Frames();
	std::map<std::string, Item*> nodes;
	for (size_t i = 0; i < frames.size(); ++i) {
		const std::string panel = Films()[i].panel;
		if (!nodes.contains(panel)) nodes[panel] = &NewItem("ALD_polvere_" + panel, "ALD_" + panel);
		for (const Item::Coat& paint : Find("ALD_" + panel).coats) {
			if (paint.tint != Engine::Colour{1, 1, 1} || paint.open.empty()) continue; // linings and chrome
			if (Item::Coat coat = Laid(Films()[i], frames[i], paint); !coat.skin.corners.empty())
				nodes[panel]->coats.push_back(std::move(coat));
		}
	}
}

} // namespace Torvella::Models
