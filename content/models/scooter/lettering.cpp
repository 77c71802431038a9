#include "letters.h"
#include "scooter.h"

/// Our own signs: the lark on the column, the name on the shield, the number plate.
namespace Torvella::Models {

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
	const Point3 middle = BodySkin().Hit({0, 824, 1250}, {0, 0, -1}).value_or(Point3{0, 824, 1040});
	const Form outline{[=](Point3 p) {
						   const Point2 at{-p.x, p.y - middle.y};
						   // A fine line is left open between body and wing.
						   const double lark = Off(parts[0], at), near = Off(parts[1], at), far = Off(parts[2], at);
						   return std::min({std::max(lark, 0.9 - near), near, far});
					   },
					   {Vec3(middle + Point3{-24, -9, -22}), Vec3(middle + Point3{24, 29, 12})}};
	const Form plate = Cut(Common(outline, BodySkin().Grown(2.4), 0.7), BodySkin().Grown(-0.5), 0);
	NewItem("ALD_stemma_esagono").Add(Look::Chrome, Steel(plate, 0.8, 1000, [](Point3 p, Vec3) {
										  return BodySkin().distance(p) < -0.1;
									  }));
}

/// Beside the column, far enough from it that it is never read in part from where it is seen.
static void AddName() {
	const Form& skin = BodySkin();
	Item& script = NewItem("ALD_scritta_scudo");
	constexpr double Scale = 7.5;
	for (const Stroke& stroke : Script("Allodola")) {
		std::vector<Point3> path;
		for (const Point2 p : Smooth(stroke, 0.36)) {
			const double x = 172 - p.x * Scale, y = 700 + p.y * Scale + p.x * 1.1;
			if (const auto on = skin.Hit({x, y, 1200}, {0, 0, -1})) path.push_back(*on);
		}
		script.Add(Look::Chrome, BeadOn(skin, path, 2.9, 2.2, 4));
	}
}

/// White with a blue edge, of no country. Somebody has leant the scooter against a wall.
static void AddPlate() {
	constexpr double Wide = 150, High = 118, Round = 10;
	const Point3 middle{0, 381, -291};
	// Places on it: mm from its middle to the right and up, as read from behind; and out of it.
	const auto at = [=](double x, double y, double out) {
		const double bent = std::max(0.0, x / (Wide / 2) - y / (High / 2) - 1.35);
		return middle + Point3{x, y, 22 * bent * bent - out};
	};
	const auto sheet = [&](double rim, double out) {
		return Patch(12, 14, [=](double u, double v) {
			const double half = High / 2 - rim, y = -half * std::cos(v * glm::pi<double>()),
						 corner = std::max(0.0, std::abs(y) - half + Round),
						 in = Round - std::sqrt(std::max(0.0, Round * Round - corner * corner));
			return at((1 - 2 * u) * (Wide / 2 - rim - in), y, out);
		});
	};
	Item& plate = NewItem("ALD_targa");
	plate.Add(Look::Enamel, sheet(0, 1.2)).Add(Look::White, sheet(4, 1.7)).Add(Look::Aluminium, sheet(0, 0).Reverse());
	const auto write = [&](const char* text, double high, double low) {
		const std::vector<Stroke> strokes = Capitals(text);
		double width = 0;
		for (const Stroke& stroke : strokes)
			for (const Point2 p : stroke) width = std::max(width, p.x);
		for (const Stroke& stroke : strokes) {
			std::vector<Point3> path;
			for (const Point2 p : Drawn(stroke, 1))
				path.push_back(at((p.x - width / 2) * high * 0.9, low + p.y * high, 2.0));
			plate.Add(Look::Enamel, Written(path, {0, 0, -1}, high * 0.15));
		}
	};
	write("AL 30", 30, 10);
	write("4618", 40, -44);
	// A bracket from under the lamp.
	Item& bracket = NewItem("ALD_portatarga");
	for (const double x : {-42.0, 42.0}) {
		const Point3 bolt = at(x, 49, 0);
		bracket.Add(Look::Iron,
					Moulding({{x, bolt.y, -252}, {x, bolt.y, -270}, {x, bolt.y, bolt.z + 1}},
							 std::vector<Point3>(3, Point3{0, 1, 0}), {{9, -2}, {9, 2}, {-9, 2}, {-9, -2}, {9, -2}}));
		bracket.Add(Look::Steel,
					Turned({{5.5, 0}, {5.5, 1.6}, {4, 3.2}, {0, 3.8}}, bolt - Point3{0, 0, 2.2}, {0, 0, -1}, 14));
	}
}

void AddLettering() {
	AddLark();
	AddName();
	AddPlate();
}

} // namespace Torvella::Models
