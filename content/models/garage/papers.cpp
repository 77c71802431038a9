#include "papers.h"

#include "room.h"

namespace Torvella::Models {

namespace {

/// A sheet on the wall, printed in flat colours. They lie beside one another, not one over another: what is below would
/// be in their shadow.
class Print {
public:
	Print(Point3 middle, double leanDegrees) : item(Shared("G_banner_carte")), at(middle), lean(leanDegrees) {}
	~Print() {
		for (const Layer& layer : layers) Put(Cutout(layer.shape), layer.colour, 0);
	}
	void Add(const Outline& shape, Colour colour) {
		for (Layer& below : layers) below.shape = below.shape - shape;
		layers.push_back({shape, colour});
	}
	void Put(Skin skin, Colour colour, double off = 0.5) {
		item.Add(Surface::Plaster, Hung(std::move(skin), at + Point3{0, 0, off}, lean), colour);
	}
	void Write(const char* text, double height, Vec2 where, Colour colour, double pen = 0.17) {
		Put(Placed(Lettering(text, height, pen), {where, 0}), colour);
	}
	void Pin(Vec2 where) {
		item.Add(Surface::Plaster, Hung(Turned({{5, 0}, {4, 3}, {0, 4}}, {where, 0}, {0, 0, -1}, 8), at, lean), Brass);
	}

private:
	struct Layer {
		Outline shape;
		Colour colour;
	};
	Item& item;
	Point3 at;
	double lean;
	std::vector<Layer> layers;
};

/// Our scooter from its left, 1100 wide, standing on y 0.
Outline Scooter() {
	const Outline body({{35, 172},   {60, 210},   {110, 245}, {165, 257}, {200, 259}, {196, 275},  {262, 510},
						{275, 535},  {250, 550},  {247, 605}, {258, 618}, {300, 628}, {322, 645},  {365, 638},
						{392, 605},  {385, 580},  {345, 540}, {365, 510}, {368, 460}, {330, 230},  {345, 212},
						{600, 210},  {640, 218},  {648, 280}, {645, 330}, {612, 400}, {586, 422},  {585, 455},
						{610, 470},  {880, 475},  {925, 460}, {930, 415}, {990, 380}, {1035, 320}, {1055, 260},
						{1050, 210}, {1000, 180}, {900, 145}, {800, 138}, {660, 155}, {450, 140},  {340, 170},
						{315, 145},  {290, 170},  {180, 184}});
	return body;
}

void AddPoster() {
	Print poster({-4420, 1850, RoomBack + 6}, 0.7);
	const Colour sky{0.60f, 0.50f, 0.33f}, sea{0.10f, 0.22f, 0.24f}, land{0.20f, 0.22f, 0.12f},
		road{0.45f, 0.38f, 0.27f};
	poster.Add(Rectangle(680, 960), White);
	poster.Add(Rectangle(620, 900), sky);
	poster.Add(Circle(250, {110, 170}, 28), {0.62f, 0.25f, 0.05f});
	poster.Add(Rectangle(620, 170, {0, -55}), sea);
	poster.Add(Outline({{-310, -140},
						{-310, 70},
						{-250, 96},
						{-170, 60},
						{-80, 20},
						{30, -50},
						{150, -90},
						{310, -100},
						{310, -310},
						{-310, -310}}),
			   land);
	poster.Add(Outline({{-310, -310}, {-310, -210}, {-120, -196}, {120, -214}, {310, -250}, {310, -310}}), road);
	const float scale = 0.44f;
	const auto sized = [&](Outline outline) {
		for (Outline::Ring& ring : outline.rings)
			for (Vec2& p : ring) p = p * scale + Vec2{-242, -262};
		return outline;
	};
	poster.Add(sized(Circle(240, {181, 122}, 20) + Circle(240, {898, 122}, 20)), Ink);
	poster.Add(sized(Circle(120, {181, 122}, 14) + Circle(120, {898, 122}, 14)), White);
	poster.Add(sized(Scooter()), {0.42f, 0.62f, 0.48f});
	poster.Add(sized(Outline({{585, 428}, {585, 455}, {610, 470}, {880, 475}, {925, 460}, {930, 425}})), Ink);
	poster.Write("SCOOTER CLUB", 48, {0, 362}, Ink, 0.2);
	poster.Write("ALLODOLA", 66, {0, 274}, Red, 0.22);
	poster.Write("RADUNO DI PRIMAVERA", 30, {0, -372}, Ink);
	poster.Write("15 APRILE 1979", 30, {0, -424}, Red);
	for (const Vec2 corner : {Vec2{-325, 465}, {325, 465}, {325, -465}}) poster.Pin(corner); // one has fallen out
}

void AddCalendar() {
	Print calendar({1700, 1640, RoomBack + 132}, -0.5);
	calendar.Add(Rectangle(330, 500), White);
	// A lake in winter.
	calendar.Add(Rectangle(310, 200, {0, 140}), {0.36f, 0.43f, 0.47f});
	calendar.Add(Outline({{-155, 120},
						  {-155, 170},
						  {-110, 205},
						  {-70, 172},
						  {-20, 222},
						  {40, 160},
						  {85, 190},
						  {155, 135},
						  {155, 120}}),
				 {0.20f, 0.25f, 0.30f});
	calendar.Add(Outline({{-46, 196}, {-20, 222}, {8, 193}, {-8, 198}, {-22, 188}}), White);
	calendar.Add(Outline({{-155, 40}, {-155, 126}, {-60, 116}, {60, 122}, {155, 112}, {155, 40}}),
				 {0.14f, 0.22f, 0.26f});
	calendar.Add(Outline({{-155, 40}, {-155, 84}, {-90, 70}, {-30, 40}}), {0.10f, 0.11f, 0.07f});
	calendar.Add(Rectangle(310, 34, {0, 16}), Red);
	calendar.Write("DICEMBRE 1979", 18, {0, 7}, White);

	Skin black, red, strokes;
	constexpr double Column = 42, Line = 35;
	const char* const days[] = {"L", "M", "M", "G", "V", "S", "D"};
	for (int day = 0; day < 7; ++day) black.Add(Placed(Lettering(days[day], 9), {(day - 3) * Column, -18, 0}));
	for (int date = 1; date <= 31; ++date) {
		const int cell = date + 4; // the month began on a Saturday
		const Point3 at{(cell % 7 - 3) * Column, -50 - cell / 7 * Line, 0};
		const bool holiday = cell % 7 == 6 || date == 8 || date == 25 || date == 26;
		(holiday ? red : black).Add(Placed(Lettering(std::to_string(date), 17), at));
		if (date < 14) strokes.Add(Placed(Cutout(Rectangle(30, 2).Turned(38)), at + Point3{0, 8, 0}));
	}
	calendar.Put(black, Ink);
	calendar.Put(red, Red);
	calendar.Put(strokes, Blue, 0.6);
	calendar.Pin({0, 242});
}

/// Enamel plates, as the oil merchant hands them out.
void AddPlates() {
	Print oil({6000, 3020, RoomBack + 6}, 0);
	oil.Add(Rectangle(1000, 560).Rounded(40).Coarse(2), Ivory);
	oil.Add(Rectangle(940, 500).Rounded(24).Coarse(2), Oxide);
	oil.Write("MISCELA", 150, {0, 20}, Ivory, 0.2);
	oil.Write("OLIO PER DUE TEMPI", 56, {0, -150}, Ivory);

	Print smoking({-3000, 2950, RoomBack + 6}, 0);
	smoking.Add(Rectangle(1500, 300).Rounded(24).Coarse(2), Blue);
	smoking.Add(Rectangle(1450, 250).Rounded(12).Coarse(2), Ivory);
	smoking.Write("VIETATO FUMARE", 110, {0, -55}, Blue, 0.2);
}

} // namespace

void AddPapers() {
	AddPlates();
	AddPoster();
	AddCalendar();
}

} // namespace Torvella::Models
