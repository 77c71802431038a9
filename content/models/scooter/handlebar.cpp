#include "scooter.h"

/// The handlebar's cover: a wing from grip to grip, which carries the lamp's shell and the dial's pod on rubber seals.
/// Each is one formula, drawn along its own lines. Blended into one body they would look kneaded.
namespace Torvella::Models {

using Engine::Vec3;

namespace {

constexpr const char* Trim = "ALD_fregi_manubrio";
constexpr double KeyDepth = 848; // the game puts the ignition switch there, behind the dial
constexpr Engine::Colour Brass{0.98f, 0.86f, 0.55f};
constexpr double BellWidth = 140, ShellLength = 165, PodTop = 2.5; // mm; the last below the dial's centre
constexpr double FullTurn = glm::two_pi<double>();
constexpr int WingSteps = 32, WingSides = 40, RoundSides = 48;
const Engine::Box Bounds{{-186, 872, 812}, {186, 1070, 1060}};

/// A cut across the wing, read as (z, y). All its measures follow one bell.
struct Section {
	Point2 middle, half;
	double rise, boxy; // towards the front; how much fuller than an ellipse

	explicit Section(double x) {
		const auto swell = [](double at) { return std::pow(1 + std::pow(at / BellWidth, 2), -2); };
		const double bell = (swell(x) - swell(ArmEnd)) / (1 - swell(ArmEnd));
		middle = {880 + 30 * bell, 990 + bell}, half = {20.5 + 58 * bell, 20.5 + 19.5 * bell};
		rise = 0.13 * bell, boxy = 0.055 * bell;
	}
	double Radius(double turn) const { return 1 + boxy * std::pow(std::sin(2 * turn), 2); }
};

/// `turn` from the front edge over the top.
Point3 OnWing(double x, double turn) {
	const Section cut(x);
	const Point2 off = cut.half * Point2{std::cos(turn), std::sin(turn)} * cut.Radius(turn);
	return {x, cut.middle.y + off.y + cut.rise * off.x, cut.middle.x + off.x};
}

double OffWing(Point3 p) {
	const Section cut(p.x);
	const double ahead = p.z - cut.middle.x;
	const Point2 off = Point2{ahead, p.y - cut.middle.y - cut.rise * ahead} / cut.half;
	return (glm::length(off) / cut.Radius(std::atan2(off.y, off.x)) - 1) * cut.half.y;
}
const Form Wing{OffWing, Bounds};

/// The skirt, as wide as the column on which it turns.
double OffNeck(Point3 p) {
	const Point3 off = p - OnColumn(980);
	const double up = glm::dot(off, ColumnAxis);
	return std::max(glm::length(off - ColumnAxis * up) - ColumnTop, up);
}

/// The shell is half an egg that arches from the lamp's rim up into the wing; `back` from 0 to 1.
const Point3 LampUp = glm::cross(LampWay, Point3{1, 0, 0});
Point3 ShellMiddle(double back) {
	return LampCentre - LampWay * (ShellLength * back) + LampUp * (66 - 36 * back) * back;
}
double ShellRadius(double back) { return 71.5 * std::sqrt(std::max(1 - back * back, 0.0)); }

Point3 OnShell(double turn, double back) {
	return ShellMiddle(back) + (LampUp * std::cos(turn) + Point3{std::sin(turn), 0, 0}) * ShellRadius(back);
}

double OffShell(Point3 p) {
	const double back = std::min(glm::dot(LampCentre - p, LampWay) / ShellLength, 1.0);
	return glm::distance(p, ShellMiddle(back)) - ShellRadius(back);
}

/// The pod is a cone that swells from the dial's rim down into the wing.
double PodRadius(double deep) { return 44 + 0.5 * deep - 0.005 * deep * deep; }

Point3 OnPod(double turn, double down) {
	const Point3 ahead = glm::cross(Point3{1, 0, 0}, DialUp) * std::cos(turn);
	const double deep = 44 * down;
	return DialCentre - DialUp * (PodTop + deep) + (ahead + Point3{-std::sin(turn), 0, 0}) * PodRadius(deep);
}

double OffPod(Point3 p) {
	const double deep = glm::dot(DialCentre - p, DialUp);
	return std::max(glm::distance(p, DialCentre - DialUp * deep) - PodRadius(deep - PodTop), deep - 46);
}

/// The shadow in the corner between the latest piece and its neighbours. Traced, it would be blotchy.
void ShadeTowards(Item& cover, const std::function<double(Point3)>& off) {
	Stain(cover, [&](Point3 p, Vec3) {
		const float light = float(1 - 0.3 * std::exp(-std::max(off(p), -6.0) / 14));
		return Engine::Colour{light, light, light};
	});
}

/// Without what lies inside the other pieces.
void AddWing(Item& cover) {
	const auto off = [](Point3 p) { return std::min({OffPod(p), OffShell(p), OffNeck(p)}); };
	Skin wing =
		Patch(WingSides, WingSteps, [](double u, double v) { return OnWing(ArmEnd * (1 - 2 * v), u * FullTurn); });
	ShadeTowards(cover.Add(Look::Paint, wing.Drop([&](Point3 p, Vec3) { return off(p) < -10; })), off);
	for (const double side : {1.0, -1.0})
		Find(Trim).Add(Look::Plastic, Turned({{21.2, -1}, {21.2, 2}}, {side * ArmEnd, 990, 880}, {side, 0, 0}, 28));
}

using Surface = std::function<Point3(double turn, double along)>;

/// How far along its line at `turn` a surface enters a body.
double Entry(const Surface& on, double turn, const std::function<double(Point3)>& off) {
	double outside = 0, inside = 1;
	for (int i = 0; i < 40; ++i) {
		const double middle = (outside + inside) / 2;
		(off(on(turn, middle)) > 0 ? outside : inside) = middle;
	}
	return inside;
}

/// A piece that ends where it enters a body, with a seal round that edge.
void AddSealed(Item& cover, const Surface& on, int rows, const std::function<double(Point3)>& off) {
	constexpr double Overlap = 0.04, SealMm = 3;
	cover.Add(Look::Paint, Patch(RoundSides, rows, [&](double u, double v) {
				  return on(u * FullTurn, v * (Entry(on, u * FullTurn, off) + Overlap));
			  }));
	ShadeTowards(cover, off);
	std::vector<Point3> edge;
	for (int i = 0; i < RoundSides; ++i) {
		const double turn = i * FullTurn / RoundSides;
		edge.push_back(on(turn, Entry(on, turn, off)));
	}
	Find(Trim).Add(Look::Plastic, Hose(edge, SealMm, 4, true));
}

/// The line along which the wing's two halves meet, their screws, and a bright crest on the lamp's shell.
void AddCoverTrim(Item& cover) {
	Item& trim = Find(Trim);
	for (const double turn : {0.0, FullTurn / 2}) {
		std::vector<Point3> path;
		for (int i = 0; i <= WingSteps; ++i) path.push_back(OnWing(ArmEnd * (2.0 * i / WingSteps - 1), turn));
		cover.Add(Look::Paint, SeamOn(Wing, path, 1.3), {0.5f, 0.5f, 0.5f});
	}
	for (const double side : {1.0, -1.0}) {
		const Point3 screw = OnWing(side * 96, FullTurn / 4), up = Wing.Normal(screw);
		trim.Add(Look::Chrome, Turned({{6, 0.5}, {0, 0.5}}, screw, up, 12), Gap);
		AddScrewHead(trim, Look::Chrome, screw, up, 9.5);
	}
	std::vector<Point3> crest;
	for (int i = 0; i <= 6; ++i) crest.push_back(OnShell(0, 0.03 + 0.065 * i));
	trim.Add(Look::Chrome, Bead(crest, std::vector<Point3>(crest.size(), Point3{0, 1, 0}), 8, 3.4, 4));
}

/// A flat leather tag on a ring through the key's `hole`. It lies over the cover's back and hangs down from there.
void AddFob(Item& key, Point3 hole, Point3 through) {
	constexpr double X = FobMiddle, Top = FobTop, Widest = 982, Bottom = 956,
					 Thick = 2.6; // it leaves the paint at `Widest`
	const auto on = [=](double x, double y) {
		const Point3 paint = Wing.Hit({x, std::max(y, Widest), 780}, {0, 0, 1}).value();
		return Point3{x, y, paint.z} + (y > Widest ? Wing.Normal(paint) : Point3{0, 0, -1}) * 0.8;
	};
	const auto outAt = [&](double y) {
		return glm::normalize(glm::cross(on(X, y + 1) - on(X, y - 1), on(X + 1, y) - on(X - 1, y)));
	};
	std::vector<Point3> path, outs;
	for (const double y : {Top, Top - 3, Top - 7, Top - 12, Top - 18, Widest - 3, Bottom + 5, Bottom})
		path.push_back(on(X, y)), outs.push_back(outAt(y));
	Skin strap =
		Moulding(path, outs, {{9, 0}, {9, Thick - 0.6}, {8, Thick}, {-8, Thick}, {-9, Thick - 0.6}, {-9, 0}, {9, 0}});
	for (Point3& p : strap.points) // narrow at the ring, with its lower corners cut
		p.x = X + (p.x - X) * (1 - 0.4 * Ease(Widest, Top, p.y) - 0.4 * Ease(Bottom + 5, Bottom, p.y));
	key.Add(Look::Vinyl, strap, {0.95f, 0.95f, 0.95f});
	for (const auto& [y, radius] : {std::pair{Top - 5, 2.6}, {Bottom + 16, 5.4}}) // a rivet and a medal
		key.Add(Look::Chrome,
				Turned({{radius, Thick}, {radius - 0.6, Thick + 0.9}, {0, Thick + 1.1}}, on(X, y), outAt(y), 12),
				Brass);

	const Point3 eye = path[0] + outs[0] * (Thick / 2), half = (hole - eye) / 2.0,
				 side = glm::normalize(glm::cross(half, glm::cross(through, half))) * glm::length(half);
	std::vector<Point3> wire;
	for (double turn = 0; turn < 360; turn += 18)
		wire.push_back(eye + half * (1 + std::cos(glm::radians(turn))) + side * std::sin(glm::radians(turn)));
	key.Add(Look::Chrome, Hose(wire, 1.7, 4, true));
}

/// In the switch that the game adds: a brass blade with a black bow.
void AddKey() {
	const Point3 paint = Wing.Hit({0, 1100, KeyDepth}, {0, -1, 0}).value(),
				 up = glm::normalize(Wing.Normal(paint) + Point3{0, 0.8, 0}), seat = paint + up * 5.5,
				 bow = seat + up * 17.0, wide = glm::normalize(glm::cross(up, Point3{0.35, 0, 1}));
	Item& key = NewItem("ALD_chiave", "ALD_cuffia_manubrio", seat);
	key.Add(Look::Chrome, Turned({{13.8, -14}, {13.2, -3.2}, {11, -3}}, seat, up, 24), Gap * 2.5f)
		.Add(Look::Chrome, Turned({{12, -3.2}, {11.6, -1.4}, {10.4, -0.1}, {8, 0.4}}, seat, up, 24))
		.Add(Look::Chrome, Turned({{8, 0.4}, {0, -0.4}}, seat, up, 24), {0.7f, 0.7f, 0.7f})
		.Add(Look::Chrome, Steel(Pad(seat + up * 5.0, wide, up, {3.8, 8, 1.1}, 1), 0.7, 40), Brass)
		.Add(Look::Chrome,
			 Steel(Join(Pad(bow, wide, up, {9, 6, 2.2}, 2.1), Egg(bow - up * 2.0, {6, 6, 2.2}), 2), 1, 140),
			 {0.3f, 0.3f, 0.31f});
	AddFob(key, bow + wide * 4.5 + up, glm::cross(wide, up));
}

} // namespace

void AddHandlebar() {
	// It turns about its own upright axis, the steering column.
	Item& cover = NewItem("ALD_cuffia_manubrio", "", OnColumn(980));
	NewItem(Trim, cover.name);
	AddWing(cover);
	AddSealed(cover, OnShell, 8, [](Point3 p) { return std::min({OffWing(p), OffNeck(p), OffPod(p)}); });
	AddSealed(cover, OnPod, 2, OffWing);
	cover.Add(Look::Paint, Turned({{ColumnTop, 8}, {ColumnTop, 48}, {ColumnTop, 92}}, OnColumn(892), ColumnAxis, 32));
	ShadeTowards(cover, OffWing);
	cover.Add(Look::Paint, ColumnRim(OnColumn(892), ColumnAxis));
	cover.turn = Engine::FromTo(Engine::Up, Engine::Vec3(glm::normalize(OnColumn(980) - OnColumn(500))));
	AddCoverTrim(cover);
	AddKey();
	// The steel tube between column and cover.
	NewItem("ALD_tubo_sterzo").Add(Look::Iron, Turned({{39, 0}, {39, 14}}, OnColumn(884), ColumnAxis, 24));
}

} // namespace Torvella::Models
