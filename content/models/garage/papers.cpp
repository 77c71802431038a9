/*
 * Prints the sheets and plates that hang in the garage. Each is a Bill that gathers its layers
 * into one brush, later prints over earlier ones; Hang then lays yellowing and wear over them all
 * and passes the cut sheet to AddPainted. Nothing is coloured before the bake, so AddPapers has to
 * run ahead of BakePainted.
 */
#include "papers.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

/// A sheet on the wall, printed in flat colours; it is hung up when all are on it.
class Bill {
public:
	Bill(Outline sheet, Colour colour) : sheet(std::move(sheet)), colour(colour) {}
	void Add(const Outline& shape, Colour ink) { brush = brush | Print(shape, ink); }
	void Add(const Skin& flat, Colour ink) { brush = brush | Print(flat, ink); }
	void Write(const char* text, Script script, double height, Vec2 where, Colour ink) {
		brush = brush | Words(text, script, height, where, ink);
	}
	void Hang(Point3 middle, double leanDegrees, float wear = 0.25f) const {
		// Prints are measured on this flat sheet, so neither the place on the wall nor the lean
		// shifts them.
		const Skin own = Cutout(sheet);
		AddPainted(Shared("G_banner_carte"), brush | Print(sheet, Cream.WithAlpha(Yellowed)) | Enamel(wear), own,
				   Hung(own, middle, leanDegrees), colour);
	}

private:
	static constexpr float Yellowed = 0.2f;
	Outline sheet;
	Colour colour;
	// Hands on the sheet's tint, so that the first print has something to lie on; an empty
	// function would throw when called.
	Brush brush{[](const Texel& texel) { return texel.colour; }};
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
	Bill poster(Rectangle(680, 960), Pale);
	poster.Add(Rectangle(620, 580, {0, -160}), Sky * 1.1f);
	poster.Add(Circle(330, {90, -70}), {0.9f, 0.76f, 0.45f});
	poster.Add(Rectangle(620, 90, {0, -405}), Kraft);
	// Scales the drawing from 1100 to 605 wide and sets its ground line at y -405, the middle of
	// the strip printed before. A wheel's middle at x 181 comes to -200.45.
	const auto sized = [&](Outline outline) {
		for (Outline::Ring& ring : outline.rings)
			for (Vec2& p : ring) p = p * 0.55f + Vec2{-300, -405};
		return outline;
	};
	poster.Add(sized(Circle(240, {181, 122}) + Circle(240, {898, 122})), Ink);
	poster.Add(sized(Circle(120, {181, 122}) + Circle(120, {898, 122})), Pale);
	poster.Add(sized(Scooter()), Signal);
	// Shares four points with the body, so the two outlines meet along them.
	poster.Add(sized(Outline({{585, 428}, {585, 455}, {610, 470}, {880, 475}, {925, 460}, {930, 425}})), Ink);
	poster.Write("RADUNO", Script::Poster, 108, {0, 366}, Signal);
	poster.Write("1979", Script::Hand, 100, {0, 215}, Blue);
	poster.Hang({-4420, 1920, RoomBack + 6}, 0.7);
}

/// The calendar's picture: a beach with a parasol, and a sail off the headland.
void AddSeaside(Bill& calendar) {
	// Printed from the back to the front, all within y 45 to 235; each layer hides what should not
	// show of those before it.
	calendar.Add(Rectangle(306, 190, {0, 140}), {0.56f, 0.72f, 0.82f});
	calendar.Add(Circle(44, {104, 203}), {0.98f, 0.84f, 0.42f});
	calendar.Add(Outline({{-153, 150}, {-153, 196}, {-112, 188}, {-70, 166}, {-20, 150}}), Green * 1.3f);
	calendar.Add(Rectangle(306, 105, {0, 97.5f}), {0.2f, 0.47f, 0.6f});
	const Outline sand({{-153, 45}, {-153, 104}, {-60, 98}, {40, 80}, {153, 68}, {153, 45}});
	// The same shape follows 5 mm lower in its own colour, which leaves a white strip along the
	// water.
	calendar.Add(sand.Moved({0, 5}), White);
	calendar.Add(sand, {0.88f, 0.75f, 0.5f});
	calendar.Add(Outline({{42, 128}, {84, 128}, {62, 186}}) + Rectangle(44, 7, {63, 121}), White * 1.1f);
	calendar.Add(Rectangle(5, 62, {-72, 92}), Ink);
	calendar.Add(Circle(104, {-72, 100}) & Rectangle(104, 40, {-72, 138}), Signal * 1.2f);
	calendar.Add(Outline({{-86, 118}, {-58, 118}, {-72, 152}}), White * 1.1f);
}

void AddCalendar() {
	Bill calendar(Rectangle(330, 500), Pale);
	AddSeaside(calendar);
	calendar.Write("GIUGNO 1979", Script::Printed, 30, {0, 12}, Signal);

	// Gathered by ink first, so that 37 pieces of text need two prints and not one each.
	Skin black, red;
	constexpr double Column = 44, Line = 36;
	constexpr int Week = 7, FirstCell = Week + 4; // below the days' initials; the month began on a Friday
	const auto write = [&](const std::string& text, int cell) {
		// The whole-number division gives the row before it is multiplied. Date 1 is cell 11,
		// column 4 of row 1, so x 44 and y -77; date 30 is cell 40, at x 88 and y -221, still on
		// the sheet.
		const Point3 at{(cell % Week - 3) * Column, -41 - cell / Week * Line, 0};
		(cell % Week == Week - 1 ? red : black).Add(Placed(Typeset(text, Script::Printed, 19), at));
	};
	for (int day = 0; day < Week; ++day) write({"LMMGVSD"[day]}, day);
	for (int date = 1; date <= 30; ++date) write(std::to_string(date), FirstCell + date - 1);
	calendar.Add(black, Ink);
	calendar.Add(red, Signal);
	// Column 4 of row 3 is cell 25, the 15th. The place is written out, so it does not follow a
	// change of FirstCell.
	calendar.Add(Washer(46, 39, {Column, -41 - 3 * Line}), Blue); // a scooter is promised for that day
	calendar.Hang({1700, 1640, RoomBack + 132}, -0.5);
}

/// Enamel plates, as the oil merchant hands them out.
void AddPlates() {
	Bill oil(Rectangle(1000, 560).Rounded(40).Coarse(2), Ivory);
	// 30 mm narrower on each side than the plate, whose own colour remains as a border.
	oil.Add(Rectangle(940, 500).Rounded(24), Oxide);
	oil.Write("MISCELA", Script::Hand, 140, {0, 80}, Ivory);
	oil.Write("OLIO PER DUE TEMPI", Script::Printed, 54, {0, -125}, Ivory);
	oil.Hang({6000, 3020, RoomBack + 6}, 0, 0.4f);

	Bill smoking(Rectangle(1500, 300).Rounded(24).Coarse(2), Blue);
	smoking.Add(Rectangle(1450, 250).Rounded(12), Pale);
	smoking.Write("VIETATO FUMARE", Script::Poster, 124, {0, 0}, Blue);
	smoking.Hang({-3000, 2950, RoomBack + 6}, 0, 0.3f);
}

} // namespace

void AddPapers() {
	AddPlates();
	AddPoster();
	AddCalendar();
}

} // namespace Torvella::Models
