#include "letters.h"
#include "scooter.h"

/// Our own signs: the lark on the column, the name on the shield, tax disc and stickers.
namespace Torvella::Models {

using Engine::Colour;
using Engine::Vec3;

/// How far a point is from a shape with sharp corners, negative inside.
static double Off(const Stroke& shape, Point2 p) {
	double nearest = INFINITY;
	bool inside = false;
	for (size_t i = 0, j = shape.size() - 1; i < shape.size(); j = i++) {
		const Point2 a = shape[j], way = shape[i] - a;
		const double along = std::clamp(glm::dot(p - a, way) / std::max(glm::dot(way, way), 1e-9), 0.0, 1.0);
		nearest = std::min(nearest, glm::distance(p, a + way * along));
		if ((shape[i].y > p.y) != (a.y > p.y) && p.x < a.x + way.x * (p.y - a.y) / way.y) inside = !inside;
	}
	return inside ? -nearest : nearest;
}

/// A transfer lies on the body's skin, however that is bent.
static Skin LaidOnBody(Skin skin, double above) {
	for (size_t i = 0; i < skin.points.size(); ++i) {
		const Point3 on = BodySkin().OnSurface(skin.points[i]), up = BodySkin().Normal(on);
		skin.points[i] = on + up * above;
		skin.normals[i] = Vec3(up);
	}
	return skin;
}

/// A crested lark that climbs as it sings, cut out of one plate. Each row is a soft curve; where two meet there is a
/// corner. Seen from the front, mm.
static void AddLark() {
	const std::vector<Stroke> body{
		{{21.5, 5}, {18.6, 7.4}, {16.4, 8.9}, {12, 12.4}},
		{{12, 12.4}, {12.2, 9.6}, {9.5, 7.2}, {4, 4.6}, {-3, 2.8}, {-11, 0.6}, {-22, -1.2}},
		{{-22, -1.2}, {-17, -3.2}},
		{{-17, -3.2}, {-21, -6.8}},
		{{-21, -6.8}, {-11, -4.6}, {-3, -5.4}, {6, -4.8}, {13.5, -1.4}, {17.4, 2.8}, {21.5, 5}}},
		wing{{{6.8, 7.4}, {7, 13}, {3, 19.6}, {-3.5, 24}, {-11, 26.4}},
			 {{-11, 26.4}, {-7.2, 22.6}, {-5.8, 19}},
			 {{-5.8, 19}, {-10.5, 19.2}},
			 {{-10.5, 19.2}, {-6.6, 16}, {-5, 12.8}},
			 {{-5, 12.8}, {-8.8, 12.2}},
			 {{-8.8, 12.2}, {-5.4, 8.6}, {-3.2, 4.6}},
			 {{-3.2, 4.6}, {2, 5.6}, {6.8, 7.4}}},
		farWing{{{9.4, 9}, {9.6, 14}, {11, 20}, {14.6, 25.6}},
				{{14.6, 25.6}, {15.2, 19.6}, {13.8, 14.4}, {11, 11.8}},
				{{11, 11.8}, {9.4, 9}}};
	const auto shape = [](const std::vector<Stroke>& rows) {
		Stroke all;
		for (const Stroke& row : rows)
			for (const Point2 p : Smooth(row, 0.7))
				if (all.empty() || glm::distance(all.back(), p) > 0.01) all.push_back(p);
		return all;
	};
	const Stroke parts[] = {shape(body), shape(wing), shape(farWing)};
	const Point3 middle = BodySkin().Hit({0, 790, 1250}, {0, 0, -1}).value_or(Point3{0, 790, 1040});
	const Form outline{[=](Point3 p) {
						   const Point2 at{-p.x, p.y - middle.y};
						   // A fine line is left open between body and wing.
						   const double lark = Off(parts[0], at), near = Off(parts[1], at), far = Off(parts[2], at);
						   return std::min({std::max(lark, 0.9 - near), near, far});
					   },
					   {Vec3(middle + Point3{-24, -9, -22}), Vec3(middle + Point3{24, 29, 12})}};
	// It rises to a ridge, so that one side mirrors the sky and the other the road.
	const Form relief{[&](Point3 p) { return 0.8 * (BodySkin().distance(p) - 1.6 + 0.35 * outline.distance(p)); },
					  outline.bounds};
	const Form plate = Cut(Common(outline, relief, 0.5), BodySkin().Grown(-0.5), 0);
	const auto hidden = [](Point3 p, Vec3) { return BodySkin().distance(p) < -0.1; };
	Stain(NewItem("ALD_stemma_esagono").Add(Look::Trim, Steel(plate, 0.8, 640, hidden)), Horizon);
}

/// Beside the column, far enough from it that it is never read in part from where it is seen.
static void AddName() {
	const Form& skin = BodySkin();
	Item& script = NewItem("ALD_scritta_scudo");
	constexpr double Scale = 10;
	for (const Stroke& stroke : Script("Allodola")) {
		std::vector<Point3> path;
		for (const Point2 p : Smooth(stroke, 0.28)) {
			const double x = 192 - p.x * Scale, y = 690 + p.y * Scale + p.x * 1.6;
			if (const auto on = skin.Hit({x, y, 1200}, {0, 0, -1})) path.push_back(*on);
		}
		Stain(script.Add(Look::Trim, BeadOn(skin.Grown(0.7), path, 3.5, 1.8, 2)), Horizon);
		// A black backing holds it against whatever the shield mirrors.
		for (Point3& p : path) p.y -= 0.5;
		script.Add(Look::Trim, LaidOnBody(BeadOn(skin, path, 5.4, 1, 1), 0.5), Gap);
	}
}

/// A block letter's bows without their corners; those that are meant stay.
static Stroke Flowing(const Stroke& stroke) {
	Stroke flowing{stroke.front()};
	for (size_t i = 1; i + 1 < stroke.size(); ++i) {
		const Point2 here = stroke[i], in = here - stroke[i - 1], out = stroke[i + 1] - here;
		if (glm::dot(glm::normalize(in), glm::normalize(out)) < 0.3)
			flowing.push_back(here);
		else
			flowing.insert(flowing.end(), {here - in * 0.3, here + (out - in) * 0.075, here + out * 0.3});
	}
	flowing.push_back(stroke.back());
	return flowing;
}

/// One line in the middle of a board, its feet at `low`.
static Skin Text(const Board& board, const char* text, double high, double low, double out = 0) {
	constexpr double Small = 12; // mm: no corners show
	const std::vector<Stroke> strokes = Capitals(text);
	double width = 0;
	for (const Stroke& stroke : strokes)
		for (const Point2 p : stroke) width = std::max(width, p.x);
	Skin skin;
	for (const Stroke& stroke : strokes) {
		std::vector<Point3> path;
		for (const Point2 p : high > Small ? Flowing(stroke) : stroke)
			path.push_back(board.At({(p.x - width / 2) * high * 0.92, low + p.y * high}, out));
		skin.Add(Written(path, board.Out(), high * 0.14));
	}
	return skin;
}

/// Where a ray meets the body, upright.
static Board BoardOnBody(Point3 from, Point3 way) {
	const Point3 at = BodySkin().Hit(from, way).value(), out = BodySkin().Normal(at),
				 right = glm::normalize(glm::cross(out, Point3{0, 1, 0}));
	return {at, right, glm::cross(right, out)};
}

/// The year's tax disc in its holder, behind the shield.
static void AddTaxDisc() {
	Board board = BoardOnBody({TaxDisc, 700}, {0, 0, 1});
	board.middle += board.Out() * 1.5; // the shield is hollow
	constexpr Colour Band{0.2f, 0.33f, 0.55f}, Paper{1, 0.93f, 0.74f};
	const Skin band = Patch(1, 1, [&](double u, double v) { return board.At({31 - 62 * u, 20 * v - 10}, 4.2); });
	NewItem("ALD_portabollo")
		.Add(Look::Chrome, Turned({{39.5, -4}, {36.8, 2.2}}, board.middle, board.Out(), 40), Gap)
		.Add(Look::Chrome, Turned({{37, 2}, {36.2, 4.6}, {34.6, 6}, {32.4, 6.3}, {30.8, 5.4}, {30, 4}}, board.middle,
								  board.Out(), 40))
		.Add(Look::White, Turned({{31, 4}, {0, 4}}, board.middle, board.Out(), 28), Paper)
		.Add(Look::White, band, Band)
		.Add(Look::White, Text(board, "1979", 13, -6.5, 4.4))
		.Add(Look::White, Text(board, "BOLLO", 8, 14, 4.3), Band)
		.Add(Look::White, Text(board, "4618", 7, -21, 4.3), Gap);
}

/// The owners' club, and the rally that it rode to: small transfers, faded, with a border that holds on any paint.
static void AddStickers() {
	constexpr Colour Red{0.6f, 0.2f, 0.16f}, Ivory{0.88f, 0.83f, 0.7f}, Blue{0.17f, 0.25f, 0.4f},
		Green{0.2f, 0.42f, 0.28f};
	Item& item = NewItem("ALD_adesivi");
	const auto stick = [&](const Skin& skin, int layer, Colour colour) {
		item.Add(Look::White, LaidOnBody(skin, 0.45 + 0.2 * layer), colour);
	};
	const auto tricolour = [&](const Board& board, double half, double low, double high) {
		double from = -half;
		for (const Colour colour : {Green, Ivory, Red}) {
			const auto field = [&](double u, double v) {
				return board.At({from + (1 - u) * half / 1.5, glm::mix(low, high, v)}, 0);
			};
			stick(Patch(1, 1, field), 2, colour);
			from += half / 1.5;
		}
	};
	const Board club = BoardOnBody({-130, 720, 700}, {0, 0, 1});
	stick(Turned({{30, 0}, {26, 0}}, club.middle, club.Out(), 24), 0, Blue);
	stick(Turned({{26, 0}, {13, 0}, {0, 0}}, club.middle, club.Out(), 24), 0, Ivory);
	stick(Text(club, "CLUB", 10, 7), 2, Blue);
	tricolour(club, 21, -3, 2.5);
	stick(Text(club, "ALLODOLA", 5.6, -13), 2, Blue);

	const Board rally = BoardOnBody({250, 636, 322}, {-1, 0, 0});
	const auto arms = [&](double grown) {
		return Patch(4, 8, [&](double u, double v) {
			const double half = (22 + grown) * std::pow(std::max(1 - std::pow(std::abs(1 - v), 5), 1e-3), 0.8);
			return rally.At({(1 - 2 * u) * half, glm::mix(-27 - 1.3 * grown, 22 + grown, v * (0.5 + 0.5 * v))}, 0);
		});
	};
	stick(arms(2), 0, Red);
	stick(arms(0), 1, {1, 0.96f, 0.84f});
	stick(Text(rally, "RADUNO", 7, 10.5), 2, Blue);
	tricolour(rally, 21, 1, 6);
	stick(Text(rally, "1978", 10, -14), 2, Blue);
}

void AddLettering() {
	AddLark();
	AddName();
	AddTaxDisc();
	AddStickers();
}

} // namespace Torvella::Models
