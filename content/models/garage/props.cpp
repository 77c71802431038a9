#include "props.h"

#include "brushes.h"

namespace Torvella::Models {

using namespace Brushes;

static constexpr Point3 Upright{0, 1, 0}, Ahead{0, 0, 1};

static Skin Stretched(Skin skin, Point3 factors) {
	for (Point3& p : skin.points) p *= factors;
	for (Vec3& normal : skin.normals) normal = glm::normalize(normal / Vec3(factors));
	return skin;
}

/// Half an egg of these half sizes, open below; `taper` draws in its +x end.
static Skin Dome(Point3 half, double taper = 0) {
	Skin dome = Turned({{1, 0}, {0.96, 0.3}, {0.82, 0.6}, {0.58, 0.83}, {0.3, 0.96}, {0, 1}}, Point3(0), Upright, 22);
	for (Point3& p : dome.points) p *= Point3{1, 1 - taper * p.x, 1 - taper * p.x};
	return Stretched(std::move(dome), half);
}

void AddPull(const Group& on, Point3 from, Point3 to) {
	constexpr Point3 Out{0, 0, 26};
	const Point3 in = (to - from) * 0.08;
	on.Paint(Polished(0.2f), Hose({from, from + in + Out, to - in + Out, to}, 13, 4), Chrome);
}

// Stores

void AddTin(const Group& tin, double radius, double height, Colour colour) {
	tin.Paint(Print(Rectangle(Endless, float(height * 0.55)), Pale, Lying::Around) |
				  Print(Circle(float(height * 0.36)), colour, Lying::Around) |
				  Runs(colour * 0.8f, float(height), 0.5f) | Enamel(0.5f),
			  Turned({{radius, 0}, {radius, height}}, Point3(0), Upright, 16), colour);
	tin.Paint(Polished(0.6f),
			  Turned({{radius, height}, {radius - 6, height + 2}, {radius - 8, height - 3}, {0, height - 3}}, Point3(0),
					 Upright, 16),
			  Chrome);
}

void AddOilTin(const Group& tin, Colour colour, double size) {
	const auto paint = [&](const Brush& brush, Skin skin, Colour tint) {
		tin.Paint(brush, Stretched(std::move(skin), Point3(size)), tint);
	};
	const float mm = float(size);
	paint(Print(Circle(150 * mm), Pale) | Words("2T", 72 * mm, {0, 0}, colour * 0.6f) |
			  Print(Rectangle(Endless, 22 * mm, {0, -108 * mm}), Pale) | Runs(Black * 3, 120 * mm, 0.4f) | Enamel(0.6f),
		  SoftBox({-95, 0, -55}, {95, 270, 55}, 12), colour);
	paint(Polished(0.4f), Turned({{20, 0}, {20, 24}, {0, 25}}, {58, 270, 0}, Upright, 6), Chrome);
	paint(Polished(0.4f), Hose({{-68, 268, 0}, {-58, 300, 0}, {4, 300, 0}, {14, 268, 0}}, 11, 4), Chrome);
}

void AddSprayCan(const Group& can, Colour colour) {
	can.Paint(Print(Rectangle(Endless, 60, {0, -6}), Pale, Lying::Around) |
				  Print(Rectangle(34, 22, {0, -6}), Slate, Lying::Around) | Enamel(0.8f),
			  Turned({{30, 0}, {30, 140}}, Point3(0), Upright, 12), colour);
	can.Paint(Polished(0.4f), Turned({{31, 138}, {31, 143}, {24, 152}, {12, 157}, {0, 157}}, Point3(0), Upright, 12),
			  Chrome);
	can.Paint(Enamel(0), Turned({{7, 156}, {7, 172}, {0, 172}}, Point3(0), Upright, 6), Soot);
}

void AddCarton(const Group& carton, Point3 size, const char* word, Colour colour) {
	const double height = std::min(size.y * 0.36, size.x / (0.4 + double(std::string_view(word).size())));
	const Brush print = *word ? Words(word, height, {0, -size.y * 0.1}, Ink)
							  : Print(Rectangle(float(size.x * 0.36), float(size.y * 0.3), Vec2(size * -0.18)), Pale);
	carton.Paint(print | Cardboard(), SoftBox(size * Point3{-0.5, 0, -0.5}, size * Point3{0.5, 1, 0.5}, 4), colour);
}

void AddToolbox(const Group& box, Colour colour) {
	// Three trays on links, one above the other.
	const Outline links = Slot({-30, -50}, {30, 50}, 16).Copies({{-170, -10}, {170, -10}});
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
	constexpr Book Books[] = {
		{0, 52, 290, 0, Oxide}, {-48, 38, 270, 0, Pale}, {-96, 50, 300, 0, Petrol}, {-205, 30, 260, -17, Mustard}};
	for (const Book& book : Books) {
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
	const Skin own = Tyre({0, 0, -38}, Ahead);
	AddPainted(tyre.item, Tread(wall), own, tyre.Put(Placed(own, Point3(0), degrees)), Soot);
}

void AddWheel(const Group& wheel, Colour rim, Colour wall) {
	AddTyre(wheel, Vec3(0), wall);
	wheel.Paint(Print(Washer(262, 240) + Circle(56) + Circle(20, {0, 66}).Around(5), Soot) | Enamel(0.7f),
				Turned({{0, -22}, {130, -30}, {130, 30}, {104, 12}, {50, 26}, {0, 26}}, Point3(0), Ahead, 24), rim);
}

void AddMudguard(const Group& guard, Colour colour) {
	// A channel bent round the wheel: wide at its tail, drawn to a beak at +x.
	const auto arch = [](double across, double along) {
		const double turn = glm::mix(2.95, 0.2, along), round = (across - 0.5) * 3.4, full = 1 - 0.6 * along * along;
		const double radius = 265 - 150 * full * (1 - std::cos(round));
		return Point3{radius * 1.12 * std::cos(turn), radius * std::sin(turn) - 22, -105 * full * std::sin(round)};
	};
	const Skin shell = Cloth(8, 16, arch);
	guard.Paint(Enamel(0.6f), shell, colour);
	guard.Add(Surface::Sheet, Skin(shell).Reverse(), colour * 0.5f);
	std::vector<Point3> crest;
	for (double along = 0.45; along < 0.9; along += 0.1) crest.push_back(arch(0.5, along));
	guard.Paint(Polished(0.1f), Hose(crest, 22, 5), Chrome);
}

void AddCowl(const Group& cowl, Colour colour) {
	const Outline louvres = Rectangle(150, 13).Copies({{90, -50}, {90, -22}, {90, 6}, {90, 34}});
	cowl.Paint(Print(louvres, Black) | Print(Rectangle(Endless, 14, {0, -105}), Chrome) | Enamel(0.7f),
			   Dome({340, 280, 130}, 0.3), colour);
}

void AddExhaust(const Group& exhaust) {
	exhaust.Paint(Smudge({-300, 70, 0}, {220, 200, 200}, 0.7f, {0.6f, 0.42f, 0.25f}) | Polished(0.3f),
				  Turned({{22, -300}, {72, -70}, {72, 40}, {20, 220}, {20, 250}, {40, 255}, {40, 420}, {0, 425}},
						 {0, 74, 0}, {1, 0.05, 0}, 10),
				  Chrome);
	exhaust.Paint(
		Polished(0.8f),
		Hose(Course({{-290, 60, 0}, {-370, 70, 0}, {-410, 140, 0}, {-370, 215, 0}, {-300, 235, 0}}, 55), 44, 6),
		{0.8f, 0.66f, 0.52f});
}

void AddHandlebar(const Group& bar, Colour colour) {
	constexpr Point3 Middle{0, 116, 0};
	for (const double side : {-1., 1.}) {
		const Point3 from{0, 116, -70}, way{side, 0.06, -0.12};
		bar.Paint(Enamel(0.5f), Turned({{62, 60}, {36, 140}, {26, 240}}, from, way, 10), colour);
		bar.Paint(Enamel(0), Turned({{27, 240}, {22, 250}, {24, 360}, {0, 364}}, from, way, 8), Soot);
		bar.Paint(Polished(0), Hose({{side * 215, 128, -70}, {side * 260, 120, -30}, {side * 370, 104, -30}}, 14, 4),
				  Chrome);
	}
	bar.Paint(Enamel(0.5f),
			  Turned({{0, -170}, {56, -145}, {98, -80}, {114, 0}, {116, 24}, {96, 34}}, Middle, Ahead, 18), colour);
	const Brush fluted{
		[](const Texel& texel) { return texel.colour * (0.86f + 0.14f * std::sin(texel.own.x / 4.5f)); }};
	bar.Paint(fluted | Print(Washer(196, 178), Soot) | Enamel(0),
			  Turned({{97, 32}, {60, 52}, {0, 60}}, Middle, Ahead, 18), {1, 0.97f, 0.84f});
}

void AddSaddle(const Group& saddle) {
	// A single seat: wide behind, with a narrow nose, on two springs.
	const Brush ribbed{[](const Texel& texel) { return texel.colour * (0.88f + 0.12f * std::sin(texel.own.x / 8)); }};
	saddle.Paint(ribbed | Print(Rectangle(Endless, 12, {0, -46}), Pale) | Enamel(0.2f),
				 Placed(Dome({220, 85, 135}, 0.45), {0, 105, 0}), {0.74f, 0.52f, 0.33f});
	for (const double z : {-70., 70.})
		saddle.Paint(Polished(0) | Print(Rectangle(Endless, 9).Copies({{0, -33}, {0, -11}, {0, 11}, {0, 33}}), Black,
										 Lying::Around),
					 Turned({{30, 0}, {30, 108}}, {-120, 0, z}, Upright, 8), Chrome);
	saddle.Paint(Enamel(0.5f), Hose({{-150, 10, 60}, {110, 10, 20}, {150, 108, 0}}, 24, 5), Soot);
}

void AddHelmet(const Group& helmet, Colour colour) {
	const Skin shell =
		Turned({{98, 0}, {120, 50}, {126, 105}, {114, 160}, {84, 203}, {44, 226}, {0, 232}}, Point3(0), Upright, 18);
	const Outline face = Rectangle(220, 250, {0, -100}).Rounded(50);
	helmet.Paint(Print(Rectangle(40, Endless), Signal, Lying::OnTop) |
					 Print(Rectangle(40, Endless), Signal, Lying::Around) | Enamel(0.4f) |
					 Print(face.Grown(10) + Rectangle(Endless, 14, {0, -110}), Soot * 1.5f, Lying::Around) |
					 Print(face, Black, Lying::Around),
				 shell, colour);
}

} // namespace Torvella::Models
