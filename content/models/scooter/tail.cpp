#include "letters.h"
#include "scooter.h"

/// What the tail carries: its lamp and the number plate.
namespace Torvella::Models {

namespace {

constexpr Board Lamp{{0, 512, -283}, {1, 0, 0}, {0, 0.98, 0.199}}; // the plane of the lens's foot
constexpr Point2 LensHalf{44, 27};                                 // mm
constexpr double Boxy = 3.6;                                       // of its outline: 2 = an ellipse

/// A point of the lens's outline, `grown` mm further out; u runs once round it.
Point2 RoundLens(double u, double grown) {
	const Point2 way{std::cos(u * glm::two_pi<double>()), -std::sin(u * glm::two_pi<double>())};
	return way * (LensHalf + grown) /
		   std::pow(std::pow(std::abs(way.x), Boxy) + std::pow(std::abs(way.y), Boxy), 1 / Boxy);
}

/// Domed glass in upright flutes. Each gathers the light along its back and is deep red in its grooves.
void AddLens(Item& lamp) {
	constexpr int Flutes = 11, Steps = 3, Rows = 8;
	constexpr double Dome = 23, Flute = 1.3; // mm
	const auto flute = [](double u) { return std::abs(std::sin(u * Flutes * glm::pi<double>())); };
	const auto within = [](double share) { return std::max(1 - std::pow(std::abs(share), Boxy), 1e-4); };
	const auto at = [&](double u, double v) {
		const double across = (1 - 2 * u) * 0.995, up = -std::cos(v * glm::pi<double>());
		const double full = std::sqrt(within(across)) * std::sin(v * glm::pi<double>());
		const Point2 place = Point2{across, up * std::pow(within(across), 1 / Boxy)} * LensHalf;
		return Lamp.At(place, Dome * std::pow(std::abs(full), 0.55) + Flute * flute(u) * full);
	};
	Item::Coat& glass = lamp.Add(Look::RedGlass, Patch(Flutes * Steps, Rows, at)).coats.back();
	for (const Point3 p : glass.skin.points) {
		const Point2 off = Point2(p - Lamp.middle) / LensHalf;
		const double glow = Ease(1.25, 0.1, glm::length(off)), back = flute(0.5 - 0.5 * off.x / 0.995);
		const float light = float((0.8 + 0.2 * glow) * (0.66 + 0.39 * back));
		glass.light.push_back({light, light, light});
	}
}

/// A bezel holds the lens, on a housing that flares out to a seal on the tail.
void AddLamp() {
	constexpr int Corners = 36;
	const auto foot = [](double u, double grown) {
		return BodySkin().Hit(Lamp.At(RoundLens(u, grown), 40), -Lamp.Out()).value();
	};
	const auto housing = [&](double u, double v) {
		const double grown = 3.5 + 5 * (1 - v * v);
		return glm::mix(foot(u, grown), Lamp.At(RoundLens(u, grown), -2), v);
	};
	const auto bezel = [](double u, double v) {
		const double turn = glm::radians(-30 + 200 * v);
		return Lamp.At(RoundLens(u, 1.8 + 3.6 * std::cos(turn)), -1 + 5 * std::sin(turn));
	};
	std::vector<Point3> seal;
	for (int i = 0; i < Corners; ++i) seal.push_back(foot(double(i) / Corners, 9));
	Item& lamp = NewItem("ALD_fanale_post");
	lamp.Add(Look::Chrome, Patch(Corners, 3, housing)).Add(Look::Chrome, Patch(Corners, 4, bezel));
	lamp.Add(Look::Rubber, BeadOn(BodySkin(), seal, 5, 2.4, 2, true));
	AddLens(lamp);
}

/// The plate's own figures: strokes as `WithBows` reads them. One unit is their height.
struct Figure {
	char sign;
	std::vector<std::vector<Point3>> strokes;
};
constexpr double FigureWidth = 0.46, FigurePitch = 0.76, Pen = 0.15;
const std::vector<Figure>& Figures() {
	constexpr double W = FigureWidth, M = W / 2, R = 0.2, Over = Pen / 2;
	// clang-format off
	static const std::vector<Figure> figures{
		{'A', {{{-0.06, -Over, 0}, {M - 0.03, 1, 0}, {M + 0.03, 1, 0}, {W + 0.06, -Over, 0}}, {{0.04, 0.27, 0}, {W - 0.04, 0.27, 0}}}},
		{'L', {{{0.03, 1 + Over, 0}, {0.03, 0, 0}, {W + Over, 0, 0}}}},
		{'0', {{{0, 0.5, 0}, {0, 1, R}, {W, 1, R}, {W, 0, R}, {0, 0, R}, {0, 0.5, 0}}}},
		{'1', {{{0.02, 0.78, 0}, {0.26, 1, 0}, {0.32, 1, 0}, {0.32, -Over, 0}}}},
		{'3', {{{0, 0.76, 0}, {0, 1, R}, {W, 1, R}, {W, 0.53, R}, {0.14, 0.53, 0}}, {{0.14, 0.53, 0}, {W, 0.53, R}, {W, 0, R}, {0, 0, R}, {0, 0.26, 0}}}},
		{'4', {{{0.3, 1 + Over, 0}, {-0.02, 0.29, 0}, {-0.02, 0.24, 0}, {W + 0.1, 0.24, 0}}, {{0.38, 0.56, 0}, {0.38, -Over, 0}}}},
		{'6', {{{W, 0.79, 0}, {W, 1, R}, {0, 1, R}, {0, 0, R}, {W, 0, R}, {W, 0.57, R}, {0, 0.57, 0}}}},
		{'8', {{{M, 0.54, 0}, {0.02, 0.54, R}, {0.02, 1, R}, {W - 0.02, 1, R}, {W - 0.02, 0.54, R}, {M, 0.54, 0}},
			   {{M, 0.54, 0}, {0, 0.54, R}, {0, 0, R}, {W, 0, R}, {W, 0.54, R}, {M, 0.54, 0}}}}};
	// clang-format on
	return figures;
}

/// A stroke of even width with square ends, in mm on a board.
Skin Stamped(const Board& board, const Stroke& stroke, double width, double out) {
	Skin skin = Patch(1, int(stroke.size()) - 1, [&](double u, double v) { return board.At({1 - u, v}, 0); });
	const auto right = [&](size_t i) {
		const Point2 way = glm::normalize(stroke[i + 1] - stroke[i]);
		return Point2{way.y, -way.x};
	};
	for (size_t i = 0; i < stroke.size(); ++i) {
		const Point2 before = right(i ? i - 1 : 0), after = right(std::min(i, stroke.size() - 2));
		const Point2 mitre = (before + after) / (1 + glm::dot(before, after)) * (width / 2);
		skin.points[2 * i] = board.At(stroke[i] + mitre, out);
		skin.points[2 * i + 1] = board.At(stroke[i] - mitre, out);
	}
	return skin;
}

/// One line in the middle of the plate, its feet at `low`.
Skin Number(const Board& board, std::string_view text, double high, double low) {
	Skin skin;
	double x = -(double(text.size() - 1) * FigurePitch + FigureWidth) / 2;
	for (const char sign : text) {
		if (const auto figure = std::ranges::find(Figures(), sign, &Figure::sign); figure != Figures().end())
			for (const auto& corners : figure->strokes) {
				Stroke stroke = WithBows(corners);
				for (Point2& p : stroke) p = Point2{x + p.x, p.y} * high + Point2{0, low};
				skin.Add(Stamped(board, stroke, Pen * high, 1.5));
			}
		x += FigurePitch;
	}
	return skin;
}

/// White with blue figures, of no country, in a polished frame on the tail's slope.
void AddPlate() {
	constexpr double Half = 70, High = 56, Round = 10;
	const Board board{{0, 392, -320}, {1, 0, 0}, glm::normalize(Point3{0, 1, 0.27})};
	const auto sheet = [&](double out) {
		return Patch(1, 14, [=](double u, double v) {
			const double y = -High * std::cos(v * 3.1 + 0.02), corner = std::max(0.0, std::abs(y) - High + Round),
						 in = Round - std::sqrt(std::max(0.0, Round * Round - corner * corner));
			return board.At({(1 - 2 * u) * (Half - in), y}, out);
		});
	};
	std::vector<Point3> frame;
	const std::vector<Point3> corners{{0, High, 0},          {Half, High, Round},  {Half, -High, Round},
									  {-Half, -High, Round}, {-Half, High, Round}, {0, High, 0}};
	for (const Point2 p : WithBows(corners)) frame.push_back(board.At(p, 0));
	frame.pop_back();
	Item& plate = NewItem("ALD_targa");
	plate.Add(Look::White, sheet(1)).Add(Look::Trim, sheet(-1).Reverse());
	plate.Add(Look::Trim, Hose(frame, 5.5, 6, true));
	plate.Add(Look::Enamel, Number(board, "AL 30", 23, 12)).Add(Look::Enamel, Number(board, "4618", 34, -36));
	for (const double x : {-56.0, 56.0}) // on two studs
		plate.Add(Look::Trim, Turned({{3.6, -34}, {3.6, 2.2}, {0, 3.6}}, board.At({x, 43}, 0), board.Out(), 8));
}

} // namespace

void AddTail() {
	AddLamp();
	AddPlate();
}

} // namespace Torvella::Models
