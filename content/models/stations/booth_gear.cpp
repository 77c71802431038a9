#include "booth.h"
#include "woven.h"

/// What the painter mixes and masks with.
namespace Torvella::Models::Stations::Booth {

namespace {

struct Tin {
	Vec2 at; // (x, z) from the middle of what it stands on
	double radius;
	Colour paint;
	std::string_view name = ""; // the small ones have only a dab of their colour
	bool open = false;
};

constexpr Colour Label{0.72f, 0.69f, 0.61f};
constexpr int TinSides = 14;
constexpr double TinHeight = 2.2; // radii

/// Drawn from its front round the side of a tin that the station's camera sees, at a share of its height.
Skin OnTin(Skin skin, Point3 base, double radius, double share) {
	constexpr float Facing = 41; // degrees from +x towards +z
	for (size_t i = 0; i < skin.points.size(); ++i) {
		const Point3 p = skin.points[i];
		const Vec2 out = Polar(1, Facing + float(glm::degrees(p.x / radius)));
		skin.normals[i] = {out.x, 0, out.y};
		skin.points[i] = base + Point3(skin.normals[i]) * (radius + 0.35) + Y * (p.y + share * TinHeight * radius);
	}
	return skin;
}

/// `tinplate`: what its lid and seams are made of.
void AddTin(Item& item, Point3 ground, const Tin& tin, Surface tinplate) {
	const Point3 base = ground + Point3{tin.at.x, 0, tin.at.y};
	const double r = tin.radius, high = TinHeight * r;
	const auto turn = [&](Surface surface, const std::vector<Point2>& profile, Colour colour) {
		item.Add(surface, Turned(profile, base, Y, TinSides), colour);
	};
	turn(Plastic, {{r, 0}, {r, 0.3 * high}}, tin.paint);
	turn(Plastic, {{r, 0.3 * high}, {r, high - 9}}, Label);
	if (tin.name.empty())
		item.Add(Stations::Print, OnTin(Cutout(Circle(float(r * 0.7), Vec2(0), 8)), base, r + 1.5, 0.58), tin.paint);
	else
		item.Add(Stations::Print, OnTin(Typeset(tin.name, Script::Poster, r * 0.36, r * 1.25), base, r, 0.6),
				 Coal * 0.6f);
	turn(tinplate, {{r, high - 9}, {r + 1, high}, {r - 9, high - 4}}, Dull * 1.2f);
	if (!tin.open) return turn(tinplate, {{r - 9, high - 4}, {0, high - 4}}, Dull);
	turn(Plastic, {{r - 9, high - 4}, {0, high - 14}}, tin.paint);
	item.Add(Wood, Placed(Bar(Y * 80.0, {5, 220, 22}, 0), base + Y * (high - 70), {-20, 0, 8}), Kraft * 1.3f);
	AddStain(base + Y * high, base + Y * high, 45, tin.paint);
}

/// It was poured from, over the side away from the name.
void StainTin(Point3 ground, const Tin& tin) {
	for (const Vec2 run : {Vec2(-14, 0.75f), Vec2(-3, 0.3f), Vec2(104, 0.45f)}) { // degrees, share of its height
		const Vec2 at = tin.at + Polar(float(tin.radius), run.x);
		const Point3 lip = ground + Point3{at.x, TinHeight * tin.radius, at.y};
		AddStain(lip, lip, 20, tin.paint, 3);
		AddStain(lip, lip - Y * (run.y * TinHeight * tin.radius), 5, tin.paint);
	}
}

} // namespace

void AddMixingTable(Item& props) {
	constexpr Point3 Top{TableAt.x, 800, TableAt.y}, Shelf{TableAt.x, 290, TableAt.y};
	props.Add(Enamel, Bar(Top - Y * 18.0, {TableSize.x, 36, TableSize.y}, 4), Posts);
	props.Add(Enamel, Bar(Shelf - Y * 12.0, {TableSize.x - 30, 24, TableSize.y - 30}, 0), Posts);
	for (const double x : {-185.0, 185.0})
		for (const double z : {-420.0, 420.0})
			props.Add(Enamel, Bar(Top + Point3{x, -395, z}, {36, 750, 36}, 0), Posts);
	const auto stand = [&](Point3 ground, const Tin& tin) {
		AddTin(props, ground, tin, Metal);
		StainTin(ground, tin);
	};
	stand(Top, {{-60, -330}, 88, Oxide, "FONDO"});
	stand(Top, {{-20, 80}, 92, Fresh, "VERDE", true});
	stand(Top, {{-100, 340}, 56, Mustard});
	stand(Shelf, {{70, 130}, 105, Oxide, "FONDO"});
	stand(Shelf, {{70, -190}, 90, Sky, "BLU"});

	const Side top{props, Top, {90, 0, 0}};
	top.Paint(Washer(120, 104, {110, 330}) - Circle(70, {150, 360}), Mint);
	top.Paint(Washer(110, 98, {-110, -110}), Mustard);
	const Point3 spill = Top + Point3{TableSize.x / 2, 0, 190};
	AddStain(spill - Point3{90, 0, 30}, spill, 26, Fresh, 5);
	AddStain(spill, spill - Y * 40.0, 9, Fresh);
	AddTrace(props, Trace::Knocks, spill - Z * 600.0, spill + Z * 250.0, 110, 0.7f);
}

void AddPaintShelf(const Side& wall) {
	const Point3 middle = wall.At(ShelfAt, ShelfSize.y / 2);
	wall.item.Add(Enamel, Bar(middle - Y * 11.0, {ShelfSize.y, 22, ShelfSize.x}, 0), Kraft * 0.95f);
	for (const float x : {-250.f, 250.f}) { // brackets
		const Vec2 under = ShelfAt + Vec2(x, -22);
		wall.item.Add(Enamel, Rod(wall.At(under, ShelfSize.y - 20), wall.At(under - Vec2(0, 110)), 14, 4), Graphite);
	}
	constexpr Tin Tins[] = {
		{{0, -270}, 56, Sky}, {{0, -135}, 56, Mustard}, {{8, 50}, 44, Oxide}, {{0, 240}, 60, Fresh}};
	for (const Tin& tin : Tins) AddTin(wall.item, middle, tin, Enamel);
}

/// A half mask with two cartridges, hung by its straps.
void AddMask(const Side& wall) {
	const auto add = [&](Skin skin, Colour colour) {
		wall.item.Add(Enamel, wall.Put(std::move(skin), MaskAt), colour);
	};
	const Outline face({{0, 85}, {-30, 62}, {-66, -20}, {-44, -72}, {44, -72}, {66, -20}, {30, 62}});
	add(Cutout(face, 75, 24), Graphite * 0.8f);
	add(Turned({{22, 0}, {20, 16}, {0, 16}}, {0, -30, -72}, -Z, 8), Graphite * 1.5f);
	for (const double way : {-1.0, 1.0}) {
		const Point3 seat{way * 50, -36, -48}, axis{way * 0.8, -0.25, -0.7};
		add(Turned({{0, 0}, {46, 2}, {46, 40}}, seat, axis, 10), Mustard * 0.75f);
		add(Turned({{46, 40}, {0, 46}}, seat, axis, 10), Ivory * 0.7f);
		add(Hose({{way * 52, 10, -16}, {way * 50, 110, -8}, {0, 230, -16}}, 14, 4), Coal);
	}
	add(Rod({0, 222, 0}, {0, 232, -50}, 14, 5), Dull);
}

/// Masking paper on its holder, a length of it pulled down.
void AddPaperRoll(const Side& wall) {
	constexpr double Radius = 55, Out = 72, OnRoll = 0.7; // the last of the tile's height: the rest lies round the roll
	for (const float way : {-1.f, 1.f}) {
		const Vec2 end = RollAt + Vec2(way * RollLength / 2, 0), beyond{way * 12, 0};
		wall.item.Add(Enamel, Rod(wall.At(end - beyond, Out), wall.At(end, Out), 2 * Radius - 3, 14), Kraft);
		wall.item.Add(Enamel,
					  Hose({wall.At(end, Out), wall.At(end + beyond * 2.f, Out), wall.At(end + beyond * 3.f)}, 18, 5),
					  Bright);
	}
	PrintOver(wall.item, Tile::MaskingPaper, 5, 20, [&](double u, double v) {
		const double loose = std::max(0.0, 1 - v / OnRoll), turn = std::max(0.0, v - OnRoll) * 11;
		const Vec2 at = RollAt + Vec2((u - 0.5) * RollLength, Radius * std::sin(turn) - loose * (480 + 90 * u));
		return wall.At(at, Out + Radius * std::cos(turn) - loose * loose * (60 - 16 * std::sin(u * 9)));
	});
}

} // namespace Torvella::Models::Stations::Booth
