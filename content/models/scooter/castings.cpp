#include "maps.h"

/// One map for the engine as it is seen from the right. It is drawn from the shapes themselves: it gives the thinned
/// covers back the light of their fine originals, puts grime into joints and rubs edges bright.
namespace Torvella::Models {

namespace {

using Engine::Vec3;

constexpr Grid SideGrid{1008, 480, 0.42f};
constexpr Point2 SideCorner{-80, 104}; // (z, y) of the map's corner
constexpr Point2 PlainCowl{338, 298};  // a place beside the engine, for the cowl's other sides
constexpr double CowlFrom = 224;       // z
constexpr float Behind = 120;          // x of what lies behind the covers
constexpr float SameSurfaceMm = 2.5f;  // thinning strays no further

Point2 OnMap(Point2 zy) { return zy - SideCorner; }

/// A number for each pixel, from its (z, y).
Field Sideways(const std::function<double(Point2)>& at) {
	return Plotted(SideGrid, [&](Point2 p) { return at(p + SideCorner); });
}

/// What is furthest to the right at each pixel.
struct SideView {
	Field x{SideGrid, Behind};
	std::vector<Vec3> normals = std::vector<Vec3>(x.values.size(), Engine::Right);

	void Draw(const Skin& skin) {
		for (size_t i = 0; i < skin.corners.size(); i += 3) Draw(skin, &skin.corners[i]);
	}

	void Draw(const Skin& skin, const uint32_t* abc) {
		glm::dmat3 pixels, lights;
		Point3 depths;
		for (int k = 0; k < 3; ++k) {
			const Point3 p = skin.points[abc[k]];
			pixels[k] = {OnMap({p.z, p.y}) / double(SideGrid.pixelMm) - 0.5, 1};
			lights[k] = skin.normals[abc[k]];
			depths[k] = p.x;
		}
		if (std::abs(glm::determinant(pixels)) < 1e-6) return;
		const glm::dmat3 toShares = glm::inverse(pixels);
		const glm::ivec3 low(glm::min(pixels[0], glm::min(pixels[1], pixels[2]))),
			high(glm::max(pixels[0], glm::max(pixels[1], pixels[2])));
		for (int row = std::max(low.y, 0); row <= std::min(high.y, SideGrid.height - 1); ++row)
			for (int column = std::max(low.x, 0); column <= std::min(high.x, SideGrid.width - 1); ++column) {
				const Point3 shares = toShares * Point3{column, row, 1};
				const size_t at = size_t(row * SideGrid.width + column);
				const float depth = float(glm::dot(shares, depths));
				if (std::min({shares.x, shares.y, shares.z}) < 0 || depth <= x.values[at]) continue;
				x.values[at] = depth;
				normals[at] = Engine::Normalise(Vec3(lights * shares));
			}
	}
};

/// The covers as they are built, with their screws. The kick-start moves, so it leaves no mark.
SideView BuiltCovers() {
	SideView view;
	for (const Item& item : Items())
		for (const char* name : {"ALD_coperchio_", "ALD_cuffia_cilindro", "ALD_feritoie_volano"})
			if (item.name.starts_with(name))
				for (const Item::Coat& coat : item.coats) view.Draw(coat.skin);
	return view;
}

/// Normals that bend the light of what is built to that of the originals, with a relief on top.
Engine::TexturePtr Relit(const SideView& built, const SideView& fine, const Field& heightMm) {
	Field along(SideGrid), up(SideGrid);
	for (size_t i = 0; i < along.values.size(); ++i) {
		const Vec3 n = built.normals[i];
		if (n.x < 0.3f || std::abs(built.x.values[i] - fine.x.values[i]) > SameSurfaceMm) continue;
		const glm::mat3 frame(glm::normalize(Vec3{-n.z, 0, n.x}), glm::normalize(Vec3{-n.y, n.x, 0}), n);
		const Vec3 bent = glm::inverse(frame) * fine.normals[i];
		const float share = float(Ease(0.3, 0.55, n.x)) / std::max(bent.z, 0.6f);
		along.values[i] = bent.x * share, up.values[i] = bent.y * share;
	}
	return ToNormals("fusione_rilievo", heightMm, along, up);
}

/// The map's layers, painted together.
struct Coating {
	Picture colour{SideGrid, {0.8f, 0.785f, 0.76f}};
	Field metal{SideGrid, 0.72f}, gloss{SideGrid, 0.58f}, heightMm{SideGrid};

	void Cover(const Field& mask, Engine::Colour tint, float metallic, float smoothness) {
		const auto towards = [&](const Field& field, float value) {
			return field.With([=](float old, float share) { return glm::mix(old, value, Engine::Clamp01(share)); },
							  mask);
		};
		colour.Cover(tint, mask);
		metal = towards(metal, metallic);
		gloss = towards(gloss, smoothness);
	}
};

/// Rough cast skin and a smooth black cowl. By how far each place stands out (`x`), dirt lies in their joints and their
/// edges are rubbed bright.
void PaintWear(Coating& coating, const Field& x) {
	const Field there = Step(x, Behind, Behind + 1), cowl = Sideways([](Point2 p) { return p.x > CowlFrom; }),
				cast = Step(cowl, 1, 0);
	const Field grain = Noise(SideGrid, 1.3f, 2, 32), tarnish = Noise(SideGrid, 22, 5, 33, 0.75f);
	const Field joints = Step(x.Blurred(3) - x + tarnish * 0.25f + grain * 0.1f, 0.15f, 1.3f) * there,
				edges = Step(x - x.Blurred(0.8f) + grain * 0.03f, 0.1f, 0.3f) * Step(tarnish, -1.6f, 0.2f),
				dust = joints * 0.6f + Step(tarnish + grain * 0.3f, -0.3f, 2) * 0.3f;
	coating.colour.Shade(grain * 0.04f + tarnish * 0.06f);
	coating.Cover(cowl, {0.23f, 0.235f, 0.25f}, 0.1f, 0.84f);
	coating.Cover(cowl * there * dust, {0.5f, 0.46f, 0.4f}, 0, 0.3f);
	coating.Cover(cowl * there * Scratches(SideGrid, 260, 22, 35) * 0.5f, {0.55f, 0.55f, 0.55f}, 0, 0.5f);
	coating.Cover(cast * joints * 0.88f, {0.22f, 0.19f, 0.15f}, 0.1f, 0.3f);
	coating.Cover(edges * (cast + cowl * 0.6f), {1, 1, 1}, 0.5f, 0.75f);
	coating.heightMm = grain * cast * 0.045f;
}

/// It weeps from the hub's nut, a screw and the gaskets, and thins out as it runs down. 1 where it is thickest.
Field Oil() {
	struct Weep {
		std::vector<Vec2> way; // (z, y)
		float wide, left;      // mm; how much of it gets to the end
	};
	const Weep weeps[] = {{{{-12, 188}, {0, 184}, {11, 187}}, 5, 1},
						  {{{6, 186}, {6.5f, 170}, {6, 150}}, 1.8f, 0},
						  {{{-34, 156}, {-18, 145}, {6, 142}, {24, 146}}, 5, 0.7f},
						  {{{91, 276}, {88, 270}}, 7, 0.6f},
						  {{{88, 272}, {85, 260}, {81, 246}, {80, 229}}, 2.2f, 0},
						  {{{78, 158}, {96, 142}, {122, 134}, {150, 135}}, 6, 0.7f},
						  {{{122, 162}, {138, 159}, {150, 161}}, 2, 0.8f},
						  {{{146, 160}, {147, 152}, {146.5f, 144}}, 2, 0}};
	Field oil(SideGrid);
	for (Weep weep : weeps) {
		for (Vec2& p : weep.way) p -= Vec2(SideCorner);
		Field run(SideGrid);
		Mark(run, weep.way, weep.wide, weep.wide);
		const Field thick = Plotted(SideGrid, [&](Point2 p) {
			return glm::mix(1.0, double(weep.left), Ease(weep.way.front().y, weep.way.back().y - 8, p.y));
		});
		oil = oil.With([](float a, float b) { return std::max(a, b); }, run * thick);
	}
	return oil.Warped(Noise(SideGrid, 12, 2, 31), 0.5f);
}

/// Nearly black and wet, in a border of the dust that it has caught.
void PaintOil(Coating& coating) {
	const Field oil = Oil(), caked = Step(oil.Blurred(6) * 4 + Noise(SideGrid, 9, 4, 36, 0.9f) * 0.1f, 0.1f, 0.9f);
	coating.Cover(caked * 0.55f, {0.27f, 0.255f, 0.23f}, 0.2f, 0.4f);
	coating.Cover(oil * 0.9f, {0.12f, 0.11f, 0.095f}, 0.45f, 0.85f);
	coating.heightMm = coating.heightMm - coating.heightMm * oil;
}

/// Behind the fan's blades: the stator's copper coils on their plate.
void PaintStator(Coating& coating) {
	constexpr double Radius = 45, Pole = 60, WireMm = 2.1; // mm, degrees from one coil to the next, mm
	const auto onPole = [](Point2 p) {                     // out from the crank, and across
		const Point2 off = p - Point2{FanCentre.z, FanCentre.y};
		const double turn = std::remainder(std::atan2(off.y, off.x) + 0.3, glm::radians(Pole));
		return Point2{std::cos(turn), std::sin(turn)} * glm::length(off);
	};
	const Field plate = Sideways([&](Point2 p) { return glm::length(onPole(p)) < Radius; }),
				coils = Sideways([&](Point2 p) {
					const Point2 q = onPole(p);
					return Ease(10, 8, std::abs(q.x - 29)) * std::sqrt(std::max(0.0, 1 - q.y * q.y / 110));
				}),
				wire = Sideways([&](Point2 p) { return std::abs(std::sin(onPole(p).x * glm::pi<double>() / WireMm)); });
	coating.Cover(plate, {0.4f, 0.39f, 0.38f}, 0.5f, 0.6f);
	coating.Cover(Step(coils.Blurred(2), 0, 0.4f), {0.1f, 0.1f, 0.1f}, 0, 0.3f);
	coating.Cover(coils * Step(wire, -0.6f, 0.9f), {0.72f, 0.46f, 0.3f}, 0.55f, 0.75f);
	coating.heightMm = coating.heightMm + coils * 3 + coils * wire * 0.3f;
}

} // namespace

void LayOnCastings(Item::Coat& coat) {
	constexpr double FootMm = 1.6; // walls, which the map sees edge-on, take the grime at their foot
	for (size_t i = 0; i < coat.skin.points.size(); ++i) {
		const Point3 normal = coat.skin.normals[i],
					 p = coat.skin.points[i] + normal * (FootMm * Ease(0.4, 0.15, normal.x));
		coat.uv.push_back(Vec2(OnMap({p.z, p.y})) / SideGrid.SizeMm());
	}
}

void LayOnPlainCowl(Item::Coat& coat) {
	Lay(coat, SideGrid, [](Point3) { return OnMap(PlainCowl); });
}

void MapCastings(Engine::Material& material, const Skin& fineCovers) {
	const SideView built = BuiltCovers();
	SideView fine;
	fine.Draw(fineCovers);
	const auto finer = [](float coarse, float exact) {
		return std::abs(coarse - exact) < SameSurfaceMm ? exact : coarse;
	};
	Coating coating;
	PaintWear(coating, built.x.With(finer, fine.x));
	PaintOil(coating);
	PaintStator(coating);

	material.Set("_BaseMap", coating.colour.ToTexture(material.name));
	material.Set("_BumpMap", Relit(built, fine, coating.heightMm));
	SetGloss(material, coating.metal, coating.gloss);
}

} // namespace Torvella::Models
