/*
 * Builds the garage's loose things out of turned, bent and boxed shapes, each function filling the
 * group it is given. Shapes are drawn in plain positions of their own, and the group puts them
 * into the room. Brush chains read from the lowest layer to the highest, so wear mostly comes
 * last. Tyres and books call AddPainted themselves, because they are turned within their group
 * while their brushes must see them unturned.
 */
#include "props.h"

#include "brushes.h"

namespace Torvella::Models {

using namespace Brushes;

static constexpr Point3 Upright{0, 1, 0}, Ahead{0, 0, 1};

static Skin Stretched(Skin skin, Point3 factors) {
	for (Point3& p : skin.points) p *= factors;
	// Normals are divided where points are multiplied, or they would no longer stand square on the
	// surface: stretched by 2 along x, a normal of (0.71, 0.71, 0) becomes (0.45, 0.89, 0). No
	// factor may be zero.
	for (Vec3& normal : skin.normals) normal = glm::normalize(normal / Vec3(factors));
	return skin;
}

/// Half an egg of these half sizes, open below; `taper` draws in its +x end.
static Skin Dome(Point3 half, double taper = 0) {
	Skin dome = Turned({{1, 0}, {0.96, 0.3}, {0.82, 0.6}, {0.58, 0.83}, {0.3, 0.96}, {0, 1}}, Point3(0), Upright, 22);
	// Has to come before the stretching, while x still runs from -1 to 1. A taper of 0.3 leaves
	// 0.7 of the height and depth at the +x end and gives 1.3 at the other.
	for (Point3& p : dome.points) p *= Point3{1, 1 - taper * p.x, 1 - taper * p.x};
	return Stretched(std::move(dome), half);
}

void AddPull(const Group& on, Point3 from, Point3 to) {
	constexpr Point3 Out{0, 0, 26};
	// The bends lie 8 % in from the ends and 26 mm out along z. Between x 0 and 100 they are at 8
	// and 92, so the pull suits faces that look along +z.
	const Point3 in = (to - from) * 0.08;
	on.Paint(Enamel(0.2f), Hose({from, from + in + Out, to - in + Out, to}, 13, 5), Chrome * 0.7f);
}

// Stores

void AddTin(const Group& tin, double radius, double height, Colour colour) {
	tin.Paint(Print(Rectangle(Endless, float(height * 0.55)), Pale, Lying::Around) |
				  Print(Typeset(radius < 60 ? "OLIO" : "GRASSO", Script::Poster, height * 0.22, radius * 1.45),
						colour * 0.55f, Lying::Around) |
				  Runs(colour * 0.8f, float(height), 0.5f) | Enamel(0.5f),
			  Turned({{radius, 0}, {radius, height}}, Point3(0), Upright, 20), colour);
	// The rim rises 2 mm and the lid then lies 3 mm below the top edge.
	tin.Paint(Polished(0.6f),
			  Turned({{radius, height}, {radius - 6, height + 2}, {radius - 8, height - 3}, {0, height - 3}}, Point3(0),
					 Upright, 20),
			  Chrome * 0.75f);
}

void AddOilTin(const Group& tin, Colour colour, double size) {
	// Only the shape is stretched here. Brushes measure the finished size, so their lengths are
	// multiplied by `mm`: at size 0.5 the 150 wide label has to be 75.
	const auto paint = [&](const Brush& brush, Skin skin, Colour tint) {
		tin.Paint(brush, Stretched(std::move(skin), Point3(size)), tint);
	};
	const float mm = float(size);
	paint(Print(Rectangle(150 * mm, 140 * mm, {0, 14 * mm}).Rounded(14), Pale) |
			  Words("2T", Script::Poster, 60 * mm, {0, 32 * mm}, colour * 0.6f) |
			  Words("MISCELA", Script::Printed, 15 * mm, {0, -24 * mm}, Ink) |
			  Print(Rectangle(Endless, 22 * mm, {0, -108 * mm}), Pale) | Runs(colour * 0.6f, 50 * mm, 0.3f) |
			  Enamel(0.6f),
		  SoftBox({-95, 0, -55}, {95, 270, 55}, 12), colour);
	paint(Polished(0.4f), Turned({{20, 0}, {20, 24}, {0, 25}}, {58, 270, 0}, Upright, 10), Chrome);
	// The ends are at 268, 2 mm inside the tin's top at 270, so no gap shows.
	paint(Polished(0.4f), Hose({{-68, 268, 0}, {-58, 300, 0}, {4, 300, 0}, {14, 268, 0}}, 11, 4), Chrome);
}

void AddSprayCan(const Group& can, Colour colour) {
	can.Paint(Print(Rectangle(Endless, 60, {0, -6}), Pale, Lying::Around) |
				  Print(Rectangle(34, 22, {0, -6}), Slate, Lying::Around) | Enamel(0.8f),
			  Turned({{30, 0}, {30, 140}}, Point3(0), Upright, 12), colour);
	// Begins 2 mm below the can's upper edge and 1 mm wider, and so covers the open end.
	can.Paint(Polished(0.4f), Turned({{31, 138}, {31, 143}, {24, 152}, {12, 157}, {0, 157}}, Point3(0), Upright, 12),
			  Chrome);
	can.Paint(Enamel(0), Turned({{7, 156}, {7, 172}, {0, 172}}, Point3(0), Upright, 6), Soot);
}

/// The carrier's label.
static Brush Address(Point3 carton) {
	const Vec2 size = Vec2(carton) * Vec2(0.3f, 0.32f), at = Vec2(carton) * Vec2(-0.24f, -0.14f);
	const Outline lines = Rectangle(size.x * 0.7f, size.y * 0.1f).Copies({at, at + Vec2(0, size.y * 0.24f)});
	return Print(Rectangle(size.x, size.y, at), Pale) | Print(lines, Forged);
}

void AddCarton(const Group& carton, Point3 size, const char* word, Colour colour) {
	// An empty word chooses the address label; the pointer is read at once, so it must not be
	// null.
	const Brush print =
		*word ? Print(Placed(Typeset(word, Script::Hand, size.y * 0.27, size.x * 0.76), {0, -size.y * 0.1, 0}),
					  Soot * 0.8f)
			  : Address(size);
	carton.Paint(print | Cardboard(), SoftBox(size * Point3{-0.5, 0, -0.5}, size * Point3{0.5, 1, 0.5}, 4), colour);
}

void AddBin(const Group& bin, Colour colour) {
	constexpr float Half = 98, Deep = 150, High = 170, Lip = 90;
	// Drawn from the side, with the bin's depth along x; the turn by -90 degrees below lays that
	// along z. The front is only 90 high, and the edge rises to 170 over 70 mm.
	const Outline side({{-Deep, 0}, {Deep, 0}, {Deep, Lip}, {Deep - 70, High}, {-Deep, High}});
	for (const double x : {-Half, Half - 8})
		bin.Paint(Enamel(0.3f), Placed(Cutout(side, 8, 1, Back::Seen), {x, 0, 0}, {0, -90, 0}), colour);
	bin.Add(Surface::Sheet, SoftBox({-Half, 0, -Deep}, {Half, High, 8 - Deep}, 0), colour * 0.7f);
	// A dark block in place of a hollow: it ends 20 mm below the front's edge and looks like the
	// inside.
	bin.Add(Surface::Sheet, SoftBox({8 - Half, 0, -Deep}, {Half - 8, Lip - 20, Deep - 8}, 0), Soot);
	bin.Paint(Print(Rectangle(100, 40), Pale) | Enamel(0.3f), SoftBox({-Half, 0, Deep - 6}, {Half, Lip, Deep + 2}, 0),
			  colour);
}

void AddToolbox(const Group& box, Colour colour) {
	// Three trays on links, one above the other.
	const Outline links = Slot({-30, -50}, {30, 50}, 16).Copies({{-170, -10}, {170, -10}});
	// Two black lines part the box into three trays. The links are printed after the enamel, so
	// its wear does not touch them.
	box.Paint(Print(Rectangle(Endless, 6).Copies({{0, -10}, {0, 48}}), Black) | Enamel(1) | Print(links, Chrome * 0.8f),
			  SoftBox({-260, 0, -105}, {260, 200, 105}, 9), colour);
	box.Paint(
		Polished(0.3f),
		Hose({{-264, 120, 0}, {-264, 250, 0}, {-240, 275, 0}, {240, 275, 0}, {264, 250, 0}, {264, 120, 0}}, 18, 5),
		Chrome);
}

void AddBooks(const Group& row) {
	struct Book {
		double x, thick, high;
		float lean;
		Colour cover;
	};
	constexpr Book Books[] = {{0, 52, 290, 0, {0.46f, 0.3f, 0.25f}},
							  {-48, 38, 270, 0, Kraft},
							  {-96, 50, 300, 0, Petrol},
							  {-182, 30, 260, -12, Green}};
	for (const Book& book : Books) {
		// Paints the top face except 5 mm at each cover: a book 52 thick has pages up to 21 mm
		// from its middle. It asks for the normal as drawn, so a leaning book keeps its pages.
		const Brush pages{[](const Texel& texel) {
			return texel.ownNormal.y > 0.9f && std::abs(texel.own.x) < texel.box.max.x - 5 ? Pale : texel.colour;
		}};
		const Skin own = SoftBox({-book.thick / 2, 0, -100}, {book.thick / 2, book.high, 100}, 4);
		AddPainted(row.item, Print(Rectangle(float(book.thick - 14), 60, {0, 60}), Cream) | pages | Fabric(0.3f), own,
				   row.Put(Placed(own, {book.x, 0, 0}, {0, 0, book.lean})), book.cover);
	}
}

// Spares

void AddTyre(const Group& tyre, Vec3 degrees, Colour wall) {
	// Only the placed copy is turned, so the tread is painted the same at whatever angle the tyre
	// lies.
	const Skin own = Tyre(Point3(0), Ahead);
	AddPainted(tyre.item, Tread(wall), own, tyre.Put(Placed(own, Point3(0), degrees)), Soot);
}

void AddWheel(const Group& wheel, Colour rim, Colour wall) {
	AddTyre(wheel, Vec3(0), wall);
	// The profile runs from the middle of the back over the edge at radius 130 to the middle of
	// the front, which closes the rim. The dark ring reaches from 120 to 131 and so takes in that
	// edge.
	wheel.Paint(Print(Washer(262, 240) + Circle(56) + Circle(20, {0, 66}).Around(5), Soot) | Enamel(0.7f),
				Turned({{0, -22}, {130, -30}, {130, 30}, {104, 12}, {50, 26}, {0, 26}}, Point3(0), Ahead, 28), rim);
}

void AddCowl(const Group& cowl, Colour colour) {
	// Four slots 13 high and 28 apart, which leaves 15 mm of paint between them; they sit towards
	// the tapered end.
	const Outline louvres = Rectangle(150, 13).Copies({{90, -50}, {90, -22}, {90, 6}, {90, 34}});
	cowl.Paint(Print(louvres, Black) | Print(Rectangle(Endless, 14, {0, -105}), Chrome) | Enamel(0.7f),
			   Dome({340, 280, 130}, 0.3), colour);
}

void AddHandlebar(const Group& bar, Colour colour) {
	constexpr Point3 Middle{0, 116, 0};
	for (const double side : {-1., 1.}) {
		// The side is the sign of x, so one description serves both halves; each points slightly
		// up and back.
		const Point3 from{0, 116, -70}, way{side, 0.06, -0.12};
		bar.Paint(Enamel(0.5f), Turned({{62, 60}, {36, 140}, {26, 240}}, from, way, 10), colour);
		// Starts where the arm ends, at 240, but 1 mm thicker, so the joint is hidden.
		bar.Paint(Enamel(0), Turned({{27, 240}, {22, 250}, {24, 360}, {0, 364}}, from, way, 8), Soot);
		bar.Paint(Polished(0), Hose({{side * 215, 128, -70}, {side * 260, 120, -30}, {side * 370, 104, -30}}, 14, 4),
				  Chrome);
	}
	bar.Paint(Enamel(0.5f),
			  Turned({{0, -170}, {56, -145}, {98, -80}, {114, 0}, {116, 24}, {96, 34}}, Middle, Ahead, 18), colour);
	// Brightness swings between 0.72 and 1 across the glass, one wave in about 28 mm.
	const Brush fluted{
		[](const Texel& texel) { return texel.colour * (0.86f + 0.14f * std::sin(texel.own.x / 4.5f)); }};
	// The dark ring follows the fluting and covers it from radius 89 outwards. The glass begins 1
	// mm wider than the lamp's opening and 2 mm behind it, so the edge leaves no gap.
	bar.Paint(fluted | Print(Washer(196, 178), Soot) | Enamel(0),
			  Turned({{97, 32}, {60, 52}, {0, 60}}, Middle, Ahead, 18), {1, 0.97f, 0.84f});
}

} // namespace Torvella::Models
