#include "cloth.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

using Shape = std::function<Point3(double across, double along)>;

/// Painted as it lies flat, and put where it hangs.
void AddCloth(const Group& group, glm::ivec2 cells, const Shape& flat, const Shape& hanging, const Brush& brush,
			  Colour colour) {
	AddPainted(group.item, brush, Cloth(cells.x, cells.y, flat), group.Put(Cloth(cells.x, cells.y, hanging)), colour);
}

// The tarpaulin

struct Limb {
	Point3 from, to;
	double radius;
};
// clang-format off
constexpr Limb Scooter[] = {
	{{-140, 400, -640}, {-140, 400, -340}, 150}, {{140, 400, -640}, {140, 400, -340}, 150}, // cowls
	{{0, 690, -600},    {0, 690, -160},    115}, {{-70, 640, -790}, {70, 640, -790},   50}, // seat, carrier
	{{-190, 280, 330},  {-170, 780, 390},  50},  {{190, 280, 330},  {170, 780, 390},   50}, // leg shield
	{{0, 300, 430},     {0, 900, 400},     90},  {{0, 1030, 390},   {0, 1030, 470},    90}, // column, headlamp
	{{-320, 1000, 340}, {320, 1000, 340},  48},  {{0, 390, 560},    {0, 370, 770},    110}, // handlebar, mudguard
	{{-170, 230, -150}, {-170, 230, 300},  55},  {{170, 230, -150}, {170, 230, 300},   55}, // floor
};
// clang-format on

/// A sheet of knots and threads, let fall over the scooter and then tied round its waist.
class Tarpaulin {
public:
	static constexpr int Across = 40, Along = 52, Waist = 28;
	static constexpr double HalfWidth = 790, Flare = 110, HalfLength = 1270, Middle = 20; // mm

	/// As it is cut: wider at the handlebar, its corners round.
	static Point3 Flat(double across, double along) {
		const double x = 2 * across - 1, z = 2 * along - 1;
		return {x * std::sqrt(1 - 0.3 * z * z) * (HalfWidth + Flare * z), 0,
				Middle + HalfLength * z * std::sqrt(1 - 0.3 * x * x)};
	}

	Tarpaulin() {
		for (int j = 0; j <= Along; ++j)
			for (int i = 0; i <= Across; ++i) knots.push_back(Flat(double(i) / Across, double(j) / Along));
		for (int j = 0; j <= Along; ++j)
			for (int i = 0; i <= Across; ++i) {
				Join(i, j, 1, 0, 1), Join(i, j, 0, 1, 1);
				Join(i, j, 1, 1, 0.5), Join(i, j, -1, 1, 0.5);
				Join(i, j, 2, 0, 0.03), Join(i, j, 0, 2, 0.03);
			}
		for (Point3& knot : knots) knot = {knot.x * 0.9, 1140 + 30 * Clouds(Vec3(knot), 200), 40 + knot.z * 0.8};
		before = knots;
		for (int step = 0; step < Steps; ++step) Fall(Ramp(float(step), Steps * 0.55f, Steps * 0.85f));
	}

	Point3 At(double across, double along) const {
		const Point2 at = glm::clamp(Point2(across * Across, along * Along), Point2(0), Point2(Across, Along) - 1e-6);
		const int i = int(at.x), j = int(at.y);
		const auto row = [&](int k) { return glm::mix(knots[Knot(i, k)], knots[Knot(i + 1, k)], at.x - i); };
		return glm::mix(row(j), row(j + 1), at.y - j);
	}

private:
	static constexpr int Steps = 420, Rounds = 8;
	static size_t Knot(int i, int j) { return size_t(j * (Across + 1) + i); }

	void Join(int i, int j, int right, int up, double stiffness) {
		if (i + right < 0 || i + right > Across || j + up > Along) return;
		const size_t a = Knot(i, j), b = Knot(i + right, j + up);
		threads.push_back({a, b, glm::distance(knots[a], knots[b]), stiffness});
	}

	/// `tied`: how far the cord has been pulled, 0..1.
	void Fall(double tied) {
		constexpr double Damping = 0.96, Gravity = 0.4; // mm a step, each step
		for (size_t i = 0; i < knots.size(); ++i) {
			const Point3 speed = (knots[i] - before[i]) * Damping - Point3{0, Gravity, 0};
			before[i] = knots[i], knots[i] += speed;
		}
		for (int round = 0; round < Rounds; ++round) {
			for (const Thread& thread : threads) {
				const Point3 way = knots[thread.b] - knots[thread.a],
							 pull = way * (0.5 * thread.stiffness * (1 - thread.length / glm::length(way)));
				knots[thread.a] += pull, knots[thread.b] -= pull;
			}
			for (const int side : {-1, 1}) {
				Point3& eyelet = knots[Knot(side < 0 ? 0 : Across, Waist)];
				eyelet = glm::mix(eyelet, Point3{side * 120, 90, 60}, 0.1 * tied);
			}
			Point3& dip = knots[Knot(Across / 2, Waist)];
			dip = glm::mix(dip, Point3{0, 690, 90}, 0.2 * tied);
			if (round % 4 == 3) Rest();
		}
	}

	void Rest() {
		constexpr double Friction = 0.5;
		for (size_t i = 0; i < knots.size(); ++i)
			for (const Limb& limb : Scooter) {
				const Point3 along = limb.to - limb.from,
							 core = limb.from +
									along * std::clamp(glm::dot(knots[i] - limb.from, along) / glm::dot(along, along),
													   0., 1.);
				if (glm::distance(knots[i], core) > limb.radius) continue;
				knots[i] = core + glm::normalize(glm::mix(knots[i], before[i], Friction) - core) * limb.radius;
			}
	}

	struct Thread {
		size_t a, b;
		double length, stiffness;
	};
	std::vector<Point3> knots, before;
	std::vector<Thread> threads;
};

/// Seams, a hem, dust, and the folds that are too fine for its triangles.
Colour Canvas(const Texel& texel) {
	const Vec3 p = texel.own;
	const double along = (p.z - Tarpaulin::Middle) / Tarpaulin::HalfLength;
	const Vec2 cut(p.x / (Tarpaulin::HalfWidth + Tarpaulin::Flare * along), along);
	const float out = std::pow(std::pow(std::abs(cut.x), 4.f) + std::pow(std::abs(cut.y), 4.f), 0.25f);
	Colour colour = texel.colour * (0.93f + 0.14f * Clouds(p, 240));
	for (const Vec2 peak : {Vec2(340, 400), Vec2(60, -720)}) { // they fan out from the grips and the seat's end
		const Vec2 way = Vec2(std::abs(p.x), p.z) - peak;
		const float turn = std::atan2(way.y, way.x) * 150 + (p.x < 0 ? 900 : 0), far = glm::length(way);
		const auto ridge = [&](float aside) { return Clouds({turn + aside, far, 0}, {90, 2500, 1}); };
		colour = colour * (1 + 0.8f * (ridge(5) - ridge(-5)) * Ramp(far, 30, 160) * Ramp(far, 900, 350));
	}
	colour = colour * (1 - 0.3f * Peak(std::abs(p.x), 150, 7)) * (1 - 0.4f * Peak(out, 0.925f, 0.008f));
	colour = Engine::Lerp(colour, {0.86f, 0.84f, 0.8f}, 0.45f * Ramp(texel.normal.y, 0.45f, 0.95f));
	colour = Engine::Lerp(colour, Slate, 0.55f * Ramp(out, 0.925f, 0.935f));
	return colour * (0.72f + 0.28f * Ramp(texel.normal.y, -0.25f, 0.3f));
}

} // namespace

void AddRag(const Group& edge, double size, double degrees, Colour colour, Colour stripes) {
	const auto flat = [=](double u, double v) { return Point3{u - 0.5, 0, v - 0.5} * size; };
	const auto hanging = [=](double u, double v) {
		const Point3 p = glm::dquat(Engine::Euler(0, float(degrees), 0)) * flat(u, v);
		// It is bunched on top, and gathers into pleats on its way down.
		const double down = std::max(p.z - 20, 0.), bend = std::clamp((p.z + 5) / 16, 0., Engine::Pi / 2.);
		const double pleat = std::sin(p.x / 14 + 7 * Clouds(Vec3(p) + float(degrees), 190) + p.z / 70),
					 off = 5 + (1 + pleat) * (7 + 0.03 * down) +
						   36 * Ramp(Clouds(Vec3(p), 110), 0.4f, 0.8f) * std::cos(bend);
		return Point3{p.x * (0.66 - 0.0011 * down) + 5 * pleat, off * std::cos(bend) - down,
					  std::min(p.z, 0.) * 0.75 + off * std::sin(bend)};
	};
	const Outline woven = Rectangle(14, Endless).Copies({{size * -0.36, 0}, {size * 0.36, 0}}) +
						  Rectangle(5, Endless).Copies({{size * -0.3, 0}, {size * 0.3, 0}});
	AddCloth(edge, {24, 24}, flat, hanging, Print(woven + woven.Turned(90), stripes, Lying::OnTop) | Fabric(0.65f),
			 colour);
}

void AddWorkCoat(const Group& hook, Colour colour) {
	const auto hang = [&](int across, double width, double length, Point3 from, double drift) {
		const auto flat = [=](double u, double v) { return Point3{(u - 0.5) * width * 1.5, 0, v * length}; };
		const auto hanging = [=](double u, double v) {
			const double spread = 0.12 + 0.88 * std::pow(std::max(v, 0.) + 0.001, 0.33),
						 round = std::sin(u * Engine::Pi);
			return from + Point3{(u - 0.5) * width * spread + drift * v, -v * length * (0.9 + 0.1 * std::sin(u * 5)),
								 round * (40 + 18 * spread * std::sin(u * across * 1.3 + v * 2))};
		};
		AddCloth(hook, {across, 7}, flat, hanging, Fabric(0.5f), colour);
	};
	hang(16, 340, 950, {0, 0, 0}, 0);
	for (const double side : {-1., 1.}) hang(5, 120, 600, {side * 55, -70, 34}, side * 85);
}

void AddCoveredScooter(const Group& scooter, Colour colour, int coarse) {
	static const Tarpaulin sheet;
	AddCloth(
		scooter, glm::ivec2(Tarpaulin::Across, Tarpaulin::Along) / coarse, Tarpaulin::Flat,
		[](double u, double v) { return sheet.At(u, v); }, Brush{Canvas} | Fabric(0.12f), colour);
	std::vector<Point3> cord;
	for (int i = 0; i <= Tarpaulin::Across; i += 2) {
		const Point3 p = sheet.At(double(i) / Tarpaulin::Across, double(Tarpaulin::Waist) / Tarpaulin::Along);
		cord.push_back(p + glm::normalize(p - Point3{0, 350, p.z}) * 20.);
	}
	scooter.Add(Surface::Sheet, Hose(cord, 17, 4), Slate);
	for (const double z : {-560., 660.}) AddWheel(scooter.Within({0, 201, z}, 90), White, White);
	for (const double side : {-1., 1.})
		scooter.Add(Surface::Sheet, Hose({{side * 110, 260, 160}, {side * 190, 8, 230}}, 20, 5), Slate);
}

} // namespace Torvella::Models
