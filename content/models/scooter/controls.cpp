#include "letters.h"
#include "maps.h"

/// What the hands work: grips, levers on their sleeves, the gears' numbers, the switch for light and horn.
namespace Torvella::Models {

namespace {

constexpr const char* Cover = "ALD_cuffia_manubrio";
constexpr double SleeveRadius = 22.5, SleeveEnd = 229;

/// Round the bar: `turn` degrees from its top towards the rider.
Point3 OnBar(double x, double turn = 0, double radius = 0) {
	return {x, 990 + radius * std::cos(glm::radians(turn)), 880 - radius * std::sin(glm::radians(turn))};
}

constexpr Grid GripGrid{384, 320, 0.3f}; // along it, and round it

/// A barrel between a flange and a bright cap. Its pattern is in its map.
void AddGrip(double side) {
	constexpr int Sides = 16, Rows = 6;
	const Point3 way{side, 0, 0};
	Item& grip = NewItem(side > 0 ? "ALD_manopola_dx" : "ALD_manopola_sx", Cover, OnBar(side * 300));
	grip.Add(Look::Grip, Patch(Sides, Rows, [&](double u, double v) {
				 return OnBar(side * (239 + 114 * v), -side * 360 * u, 15 + 2.2 * std::sin(0.2 + 2.6 * v));
			 }));
	for (int row = 0; row <= Rows; ++row)
		for (int i = 0; i <= Sides; ++i) grip.coats.back().uv.emplace_back(double(row) / Rows, double(i) / Sides);
	grip.Add(Look::Grip, Turned({{14, 0}, {20.5, 0}, {20.5, 3}, {17, 5}, {15.2, 8}}, OnBar(side * 232), way, 20));
	grip.coats.back().uv.assign(grip.coats.back().skin.points.size(), {0.02f, 0.5f}); // the map's plain end
	Find("ALD_fregi_manubrio")
		.Add(Look::Chrome, Turned({{21.8, 0}, {21.3, 1.8}, {19.8, 3.2}}, OnBar(side * SleeveEnd), way, 28))
		.Add(Look::Chrome, Turned({{16.4, 0}, {17, 3.5}, {15.6, 7}, {11, 9.8}, {0, 11}}, OnBar(side * 352), way, 24));
}

/// A forged blade, broad at its pivot, with a ball at its end.
void AddLever(double side) {
	const Point3 pivot{side * 209, 991, 913}, up{0, 1, 0};
	const Form round = Pipe({{side * 207, 991, 905},
							 {side * 218, 991, 921},
							 {side * 248, 991, 928},
							 {side * 296, 991, 930},
							 {side * 348, 991, 936}},
							[](double t) { return 13 - 6 * Ease(0, 0.45, t) - 3 * Ease(0.55, 1, t); });
	// Flat between the holder's cheeks, fuller where the fingers lie.
	const Form blade{[=](Point3 p) {
						 const double squeezed = 2.6 - 1.7 * Ease(205, 265, std::abs(p.x));
						 return round.distance({p.x, 991 + (p.y - 991) * squeezed, p.z}) * 0.7;
					 },
					 round.bounds};
	Item& lever = NewItem(side > 0 ? "ALD_leva_dx" : "ALD_leva_sx", Cover, pivot);
	lever.Add(Look::Lever, Steel(Join(blade, Egg({side * 350, 991, 936.5}, Point3(7.6)), 2), 1.6, 600));
	LayOnLever(lever.coats.back(), Engine::Vec3{0, 0, 1});
	AddScrewHead(lever, Look::Steel, pivot + up * 10.5, up, 11);
	lever.Add(Look::Steel, Hexagon(pivot - up * 10.5, -up, 9, 5));
}

/// The sleeve and the two cheeks between which the lever turns.
Skin Holder(double side) {
	Skin skin = Turned({{17, 0},
						{SleeveRadius - 1.2, 0},
						{SleeveRadius, 1.4},
						{SleeveRadius, 44},
						{SleeveRadius - 1.5, 45.5},
						{14, 45.5}},
					   OnBar(side * (SleeveEnd - 45.5)), {side, 0, 0}, 28);
	const Line cheek =
		Rounded({{side * 204 - 19, 884}, {side * 204 + 19, 884}, {side * 209 + 11, 925}, {side * 209 - 11, 925}}, 9);
	for (const double y : {981.0, 996.5}) {
		const Form slab = Common(Through(cheek, 1, y - 4, y + 9), Half({0, y, 0}, {0, -1, 0}), 1.5);
		skin.Add(Steel(Common(slab, Half({0, y + 5, 0}, {0, 1, 0}), 1.5), 1.8, 130));
	}
	return skin;
}

/// From each lever a cable hangs in a bow under the bar and goes into the neck through a grommet.
void AddLeverCables() {
	Item& cables = NewItem("ALD_cavi_manubrio", Cover);
	for (const double side : {1.0, -1.0}) {
		const Point3 start{side * 197, 989, 910}, way = glm::normalize(Point3{-side, -0.3, 0.4});
		const std::vector<Point3> bow{
			start, start + way * 30.0, {side * 125, 948, 938}, {side * 80, 924, 946}, {side * 36, 926, 948}};
		cables.Add(Look::Cable, Hose(Course(bow, 14), 6, 6));
		cables.Add(Look::Cable,
				   Turned({{8, -6}, {7.6, 2}, {5.6, 4.4}, {3, 6}}, {side * 44, 925.4, 947.7}, {side, -0.1, 0}, 12),
				   Gap * 3.f);
		cables.Add(Look::Steel, Turned({{5, -4}, {5, 12}, {4, 13}, {4, 22}, {0, 22}}, start, way, 8));
	}
}

/// The gears on a black band round the left sleeve, which is turned to change them; neutral is a red dot.
void AddGearNumbers() {
	constexpr double X = -196, Band = SleeveRadius + 0.5, Above = Band + 0.3;
	Item& numbers = NewItem("ALD_numeri_marce", Cover, OnBar(X));
	numbers.Add(Look::Silver,
				Turned({{Band - 1, -8.5}, {Band, -7.5}, {Band, 7.5}, {Band - 1, 8.5}}, OnBar(X), {1, 0, 0}, 28),
				{0.2f, 0.2f, 0.21f});
	const auto up = [](double turn) { return OnBar(0, turn, 1) - OnBar(0); };
	for (const auto& [gear, turn] : {std::pair{"1", 104.0}, {"2", 60.0}, {"3", 32.0}, {"4", 4.0}})
		for (const Stroke& stroke : Capitals(gear)) {
			std::vector<Point3> path;
			for (const Point2 p : stroke) path.push_back(OnBar(X + (p.x - 0.32) * 6.5, turn + (0.5 - p.y) * 14, Above));
			numbers.Add(Look::Silver, Written(path, up(turn), 1.1));
		}
	constexpr double Neutral = 82;
	numbers.Add(Look::Silver, Written({OnBar(X, Neutral, Above)}, up(Neutral), 3.6), {1, 0.2f, 0.12f});
}

/// A bright shell on the right sleeve: a slider for the light, a button for the horn.
void AddSwitch() {
	constexpr double X = 205, Turn = 58;
	const Point3 middle = OnBar(X, Turn, 23), out = OnBar(0, Turn, 1) - OnBar(0), right{1, 0, 0},
				 up = glm::cross(out, right);
	const Form shell = Pad(middle, right, up, {19, 15, 9}, 6);
	const Point3 face = middle + out * 9.0, slider = face - right * 6.0;
	NewItem("ALD_devioluci", Cover)
		.Add(Look::Chrome, Steel(shell, 2, 260))
		.Add(Look::Plastic,
			 Bead(RoundEnded({slider - up * 9.0, slider, slider + up * 9.0}, 8), std::vector<Point3>(7, out), 8, 5, 4))
		.Add(Look::Plastic, Turned({{4.6, 0}, {4.4, 3}, {3, 4.2}, {0, 4.5}}, face + right * 7.0, out, 12));
}

} // namespace

/// Matt rubber, moulded in blocks between plain rings.
void MapGrips(Engine::Material& material) {
	constexpr double Pitch = 6, From = 14, To = 102, Block = (To - From) / 11;
	const Field grooves = Plotted(GripGrid, [](Point2 p) {
		const auto line = [](double away) { return Ease(1.3, 0.2, std::abs(away)); };
		const double rings = std::max({line(p.x - From), line(p.x - To), line(p.x - From + 5), line(p.x - To - 5)}),
					 flutes = std::max(line(std::remainder(p.y, Pitch)), line(std::remainder(p.x - From, Block)));
		return std::max(rings, p.x > From && p.x < To ? flutes : 0);
	});
	// Palm and fingers have rubbed the blocks flatter and left a soft sheen; the ends are dull with dust.
	const Field palm = Plotted(GripGrid, [](Point2 p) {
		return Ease(58, 0, std::abs(p.x - 52)) *
			   (0.8 + 0.2 * std::cos(p.y / GripGrid.SizeMm().y * glm::two_pi<double>() - 0.6));
	});
	const Field held = Step(palm + Noise(GripGrid, {16, 20}, 4, 51, 0.6f) * 0.12f, 0.25f, 1),
				left = grooves - grooves * held * 0.5f;
	Picture picture(GripGrid, {0.86f, 0.85f, 0.83f});
	picture.Cover({0.74f, 0.74f, 0.75f}, held).Cover({0.42f, 0.42f, 0.42f}, left * 0.8f);
	SetMaps(material, picture, left * -0.45f);
	const Field gloss = (Field(GripGrid, 0.22f) + held * 0.27f).Halved().Halved();
	SetGloss(material, gloss * 0, gloss);
}

void LayOnLever(Item::Coat& coat, Engine::Vec3 across) {
	for (const Engine::Vec3 normal : coat.skin.normals)
		coat.uv.push_back(Vec2{glm::dot(normal, across), normal.y} * 0.48f + 0.5f);
}

/// A reflection probe knows the room, but not the grip and the body beside a lever: their dark images are drawn on.
void MapLevers(Engine::Material& material) {
	constexpr Grid Facing{128, 128, 2.f / 128};
	const Field dark = Plotted(Facing, [](Point2 p) {
		const double degrees = glm::degrees(std::atan2(p.y - 1, p.x - 1)); // from ahead over the top
		const auto band = [&](double from, double to) {
			return Ease(from - 4, from + 4, degrees) * Ease(to + 14, to - 14, degrees);
		};
		return std::max({band(-14, 20), 0.8 * band(62, 80), band(122, 156), 0.6 * band(-130, -60)});
	});
	material.Set("_BaseMap", Picture(Facing, {1, 1, 1}).Cover({0.24f, 0.24f, 0.26f}, dark).ToTexture(material.name));
}

void AddControls() {
	Find(Cover).Add(Look::Paint, Holder(1).Add(Holder(-1))); // as one, they are large enough for the far version
	for (const double side : {1.0, -1.0}) {
		AddGrip(side);
		AddLever(side);
	}
	AddLeverCables();
	AddGearNumbers();
	AddSwitch();
}

} // namespace Torvella::Models
