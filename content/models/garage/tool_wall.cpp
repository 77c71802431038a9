/*
 * Builds the pegboard above the bench, with its tools, papers and the things on its ledge. A Panel
 * puts each tool into the room at once, but also gathers copies of those that hang and outlines of
 * those that are gone; Finish turns both into paint on the board. So Finish must come after the
 * last Hang and Missing, or their shadows and lines are lost. Places are given in mm from the
 * panel's lower middle, x to the right of whoever faces it.
 */
#include "brushes.h"
#include "props.h"
#include "tools.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr double PanelWidth = 1960, PanelHeight = 880, PanelLow = 1250, PanelFace = RoomBack + 32;
constexpr Colour Board{0.33f, 0.39f, 0.38f}; // dark, so that steel shines before it

/// A point of the panel as seen by whoever stands at the bench, from its lower middle.
Point3 OnPanel(double x, double y, double off = 0) { return {BenchTop.x - x, PanelLow + y, PanelFace + off}; }

/// Takes the tools one by one, and last of all is painted with the marks that they leave.
class Panel {
public:
	void Hang(const Tool& tool, Vec2 at, double lean = 0) {
		Peg(at);
		tool.AddTo(item, [&](Skin skin) { return Hung(std::move(skin), OnPanel(at.x, at.y, 2), lean); });
		// Kept for the shadows, measured from the panel's middle instead of its lower edge: a tool
		// at y 820 goes in at 380, since half the height is 440.
		for (const Tool::Piece& piece : tool.pieces)
			hanging.Add(Placed(piece.skin, {at - Vec2(0, PanelHeight / 2), 0}, {0, 0, float(lean)}));
	}
	/// Somebody has taken it; a painted line shows where it belongs.
	void Missing(const Tool& tool, Vec2 at) {
		Peg(at);
		// Growing the shape by 6 mm and cutting the shape itself out leaves just a line round it.
		// A tool whose shape is empty, such as the Hacksaw, would leave nothing.
		outlines = outlines + (tool.shape.Grown(6) - tool.shape).Moved(at - Vec2(0, PanelHeight / 2));
	}
	void Pin(const Brush& print, Vec2 size, Vec2 at, double lean) {
		const Skin sheet = Cutout(Rectangle(size.x, size.y));
		AddPainted(item, print | Print(Circle(11, {0, size.y / 2 - 10}), Signal) | Fabric(0.25f), sheet,
				   Hung(sheet, OnPanel(at.x, at.y, 4), lean), Pale);
	}

	void Finish() const {
		constexpr double Half = PanelWidth / 2;
		Brush brush = Brush{Perforated} | Print(outlines, Cream.WithAlpha(0.8f));
		for (const Vec2 hand : {Vec2{-640, 560}, {-720, 250}, {-330, 230}, {-60, 540}, {620, 560}})
			brush = brush | Smudge(OnPanel(hand.x, hand.y), {260, 130, 50}, 0.28f);
		// Three shadows of different reach lie over each other: where all meet, 0.41 of the light
		// is left, where only one falls, 0.74, and this makes a soft edge.
		for (const double reach : {0.7, 1.1, 1.5}) brush = brush | Print(Shadows(reach), Black.WithAlpha(0.26f));
		const Group wall{item, Point3(0)};
		// OnPanel turns x round, so +Half gives the lower corner.
		wall.Paint(brush | Enamel(0.15f), SoftBox(OnPanel(Half, 0, -8), OnPanel(-Half, PanelHeight), 0), Board);
		const auto batten = [&](double x1, double y1, double x2, double y2, double out = 14) {
			wall.Paint(Timber(0.8f), SoftBox(OnPanel(x2, y1, -30), OnPanel(x1, y2, out), 7), {0.47f, 0.38f, 0.29f});
		};
		batten(-Half - 45, -26, Half + 45, 0, 84); // a ledge, where things get left
		batten(-Half - 45, PanelHeight, Half + 45, PanelHeight + 45);
		batten(-Half - 45, 0, -Half, PanelHeight);
		batten(Half, 0, Half + 45, PanelHeight);
	}

	Group Ledge(double x, double turned = 0) const { return {item, OnPanel(x, 0, 46), turned}; }

private:
	static Colour Perforated(const Texel& texel) {
		constexpr float PitchMm = 40;
		// Distance in mm from the middle of a 40 mm square, where the hole is: 0 there, 28 at the
		// corners.
		const float off = glm::length(glm::fract(Vec2(texel.own) / PitchMm) - 0.5f) * PitchMm;
		return texel.colour * (1 - 0.55f * Ramp(off, 4.6f, 2.4f));
	}
	/// Of the tools, from the lamps above: they fall so many mm for every mm that a tool stands off the panel.
	Skin Shadows(double reach) const {
		Skin flat = hanging;
		// A tool's z is negative towards the room: at -15 and reach 1.1 a point moves 18.7 mm down
		// and 10.3 aside. The 8 gives an offset even to what lies at z 0.
		for (Point3& p : flat.points) p += Point3{0.55, -1, 0} * reach * (8 - 0.6 * p.z);
		return flat;
	}
	void Peg(Vec2 at) {
		item.Add(Surface::Steel, Turned({{3, 0}, {3, 28}, {0, 29}}, OnPanel(at.x, at.y - 2), {0, 0, 1}, 4));
	}

	Item& item = NewItem("G_pannello_forato");
	Outline outlines;
	Skin hanging;
};

void HangSpanners(Panel& panel) {
	float x = -945;
	for (const float size : {30.f, 27.f, 24.f, 22.f, 19.f, 17.f, 14.f, 13.f, 11.f, 10.f, 8.f}) {
		// A head is 2.3 sizes wide, which leaves 14 mm between neighbours; the eleven take about
		// 600 mm, from -945 to -342.
		const float width = size * 2.3f + 14;
		const Vec2 at(x + width / 2, 820);
		if (size == 17 || size == 13) // they lie on the bench
			panel.Missing(Spanner(size), at);
		else
			panel.Hang(Spanner(size), at, size == 10 ? 9 : 2 * std::sin(size * 2));
		x += width;
	}
	panel.Hang(TeeSpanner(13), {540, 825}, 2);
	panel.Hang(TeeSpanner(11), {615, 770}, -3);
	panel.Hang(TeeSpanner(8), {685, 715}, 1);
}

void HangHandTools(Panel& panel) {
	panel.Hang(Hammer(1), {-190, 800}, -1.5);
	panel.Missing(Mallet(), {-10, 800});
	panel.Hang(Hammer(0.3f), {140, 790}, 11);

	panel.Hang(Screwdriver(200, Mustard), {-900, 350}, 1);
	panel.Hang(Screwdriver(170, Ash), {-846, 356}, -2);
	panel.Hang(Screwdriver(150, Mustard), {-790, 350}, 0);
	panel.Missing(Screwdriver(110, Mustard), {-734, 350});
	panel.Hang(Screwdriver(90, Signal), {-680, 346}, 3);
	panel.Hang(Pliers(240, Signal), {-545, 410}, -3);
	panel.Hang(Pliers(190, Forged), {-455, 440}, 5);
	panel.Hang(Pliers(220, Sky), {-372, 400}, -1);

	panel.Hang(Hacksaw(), {-90, 350}, -14);
	panel.Hang(File(230), {265, 400}, 1);
	panel.Hang(File(180), {312, 396}, -3);
}

void HangOdds(Panel& panel) {
	constexpr Colour Copper{0.95f, 0.56f, 0.36f};
	panel.Hang(Gasket(84, Copper), {370, 800}, 3);
	panel.Hang(Gasket(66, Chrome), {385, 610}, -6);
	panel.Hang(Loops(280, 3, 9, Chrome * 0.7f), {868, 830}, -2);
	Skin notes;
	// Shorter lines move left by half of what they lack, so all start at x -55: 37 less gives a
	// width of 73 about -18.5.
	for (int line = 0; line < 5; ++line)
		notes.Add(Cutout(Rectangle(110 - float(line * 37 % 50), 4, {-float(line * 37 % 50) / 2, 10 - line * 20})));
	panel.Pin(Words("2T", Script::Hand, 44, {0, 50}, Signal) | Print(notes, Blue), {150, 200}, {560, 360}, 4);
	panel.Pin(Print(Rectangle(150, 96), Sky) | Print(Rectangle(150, 38, {0, -29}), Blue * 1.8f) |
				  Print(Outline({{-10, -14}, {34, -14}, {8, 40}}), Pale),
			  {166, 112}, {700, 300}, -9);

	AddSprayCan(panel.Ledge(880), Signal);
	AddSprayCan(panel.Ledge(812, 40), Sky);
	AddTin(panel.Ledge(-210, -10), 36, 70, Mustard);
	AddCarton(panel.Ledge(-110, 4), {100, 48, 56}, "", Signal);
	// Raised by 48, the height of the carton below.
	AddCarton(panel.Ledge(-100, -7).Within({0, 48, 0}), {90, 36, 52}, "", Sky);
}

} // namespace

void AddToolWall() {
	Panel panel;
	HangSpanners(panel);
	HangHandTools(panel);
	HangOdds(panel);
	panel.Finish();
}

} // namespace Torvella::Models
