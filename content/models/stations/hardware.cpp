/*
 * Builds machine parts in two ways: free functions make shapes or whole pieces in the item's own
 * space, while a Side takes flat coordinates on one face and turns them into that space. Drawing
 * on a Side goes through Put for shapes and At for single points, which share one origin and
 * rotation, and ends in its Item, held by reference; so even const methods add to the item. Things
 * drawn over each other are kept apart by their distance from the face, and a new layer needs a
 * greater one than what it covers.
 */
#include "hardware.h"

#include "engine/core/random.h"
#include "engine/render/light_colour.h"

namespace Torvella::Models::Stations {

// Shapes

Skin Bar(Point3 middle, Point3 size, double edge) { return SoftBox(middle - size / 2.0, middle + size / 2.0, edge); }

// The growth counts for the whole size, half of it on each side. The jig relies on it: 120 with an
// edge of 8 becomes 132.2, so its beam's skin lies 66.1 from the axis.
Skin Sleeve(Point3 middle, Point3 size, double edge) { return Bar(middle, size + 1.4 * edge + 1.0, edge); }

Skin Rod(Point3 from, Point3 to, double diameter, int sides) {
	constexpr double Thin = 45; // mm; on less no one sees an edge
	// A quarter of the length at most, so that the two broken edges of a short rod never meet. A
	// diameter of 46 and a length of 88 give min(3.83, 22, 4) = 3.83.
	const double length = glm::distance(from, to), r = diameter / 2, edge = std::min({r / 6, length / 4, 4.0});
	if (diameter < Thin) return Turned({{0, 0}, {r, 0}, {r, length}, {0, length}}, from, to - from, sides);
	return Turned({{0, 0}, {r - edge, 0}, {r, edge}, {r, length - edge}, {r - edge, length}, {0, length}}, from,
				  to - from, sides);
}

// Needs at least one point, as an empty range has no minimum.
Skin Cable(const std::vector<Point3>& through, double diameter) {
	double length = 0;
	for (size_t i = 1; i < through.size(); ++i) length += glm::distance(through[i - 1], through[i]);
	std::vector<Point3> path = Course(through, length / double(3 * through.size()));
	const double lowest = std::ranges::min(through, {}, [](Point3 p) { return p.y; }).y; // it may lie on something
	// The smoothed course can swing below the points it was made from, so this has to come after
	// Course.
	for (Point3& p : path) p.y = std::max(p.y, lowest);
	return Hose(path, diameter, 5);
}

// Two halves, back to back. Turning the second by 180 degrees about y also swaps left and right,
// so its outline is mirrored beforehand and both halves coincide.
Skin Plate(const Outline& outline, double thickness, double edge) {
	const Outline coarse = outline.Coarse(1.3f);
	return Cutout(coarse, thickness / 2, edge)
		.Add(Placed(Cutout(coarse.MirroredX(), thickness / 2, edge), Point3(0), {0, 180, 0}));
}

Skin SidePlate(const Outline& outline, double x, double thickness, double edge) {
	return Placed(Plate(outline, thickness, edge), X * x, {0, -90, 0});
}

// Pieces

void AddWheel(Item& item, Point3 middle, double diameter, double width) {
	const double r = diameter / 2, w = width / 2, hub = r * 0.62;
	item.Add(Plastic, Turned({{0, -w}, {r - 2, -w}, {r, 0}, {r - 2, w}, {0, w}}, middle, X, 16), Coal);
	for (const double way : {-1.0, 1.0}) item.Add(Metal, Turned({{hub, w}, {0, w + 2}}, middle, X * way, 12), Dull);
}

void AddCastor(Item& item, Point3 floor) {
	AddWheel(item, floor + Y * 50.0, 100, 32);
	const Outline cheek({{-11, 40}, {11, 40}, {24, 108}, {-24, 108}});
	// Each cheek is 4 thick, hence x - 2 to centre it. The inner faces come to 18 from the middle,
	// just where the wheel's hub caps end (16 + 2).
	for (const double x : {-20.0, 20.0})
		item.Add(Metal, Placed(Cutout(cheek, 4, 1, Models::Back::Seen), floor + Point3{x - 2, 0, 0}, Side::PlusX),
				 Bright);
	// Starts 4 below the top of the cheeks, so that no gap shows between them.
	item.Add(Metal, Rod(floor + Y * 104.0, floor + Y * 125.0, 44), Bright);
	AddShadow(item, floor, {24, 40}, 55, 0.7f);
}

// On a side

Skin Side::Put(Skin skin, Vec2 at, double off) const { return Placed(std::move(skin), At(at, off), degrees); }

// A side that is not turned is looked at from -z, so `off` counts against z. On Front, {10, 5}
// with off 2 lands at origin + {-10, 5, 2}.
Point3 Side::At(Vec2 at, double off) const { return origin + Point3(Engine::Euler(degrees) * Vec3(at, -off)); }

void Side::Paint(const Outline& outline, Colour colour, double off, Surface surface) const {
	item.Add(surface, Put(Cutout(outline), Vec2(0), off), colour);
}

void Side::Write(std::string_view text, Vec2 at, double height, Colour colour, double off) const {
	item.Add(Print, Put(Typeset(text, Script::Poster, height), at, off), colour);
}

Side Side::Panel(Vec2 at, Vec2 size, double thickness, Colour colour) const {
	constexpr float Gap = 3.5f;
	Paint(Rectangle(size.x + 2 * Gap, size.y + 2 * Gap, at), Coal);
	item.Add(Enamel, Put(Cutout(Rectangle(size.x, size.y), thickness, std::min(thickness * 0.6, 4.0)), at), colour);
	// Further drawing on the panel starts from the middle of its front, not from this side's
	// origin.
	return Moved(at, thickness);
}

void Side::Label(std::string_view text, Vec2 at, Vec2 size, Colour ground, Colour ink) const {
	Paint(Rectangle(size.x, size.y, at), ground, 0.7);
	// The smaller limit wins: 6 characters on 60 x 30 get min(16.5, 9.5) = 9.5. An empty text
	// makes the second one infinite, which leaves the first.
	Write(text, at, std::min(size.y * 0.55f, size.x * 0.95f / float(text.size())), ink, 1.2);
}

void Side::Sign(std::string_view text, Vec2 at, Vec2 size, double letters) const {
	constexpr double Thickness = 5;
	item.Add(Plastic, Put(Cutout(Rectangle(size.x, size.y), Thickness, 1.5), at), Parchment * 1.08f);
	item.Add(Print, Put(Typeset(text, Script::Printed, letters, size.x - letters), at, Thickness + 1), Coal * 0.7f);
}

void Side::Screws(Vec2 apart, double diameter, Surface surface) const {
	const Skin head = Turned({{diameter / 2, 0}, {0, diameter / 3}}, Point3(0), -Z, 6);
	for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
		item.Add(surface, Put(head, corner * apart / 2.f), Bright);
}

void Side::Louvres(Vec2 first, double width, int count, Colour colour) const {
	constexpr float Pitch = 24;
	// Tilted by 35 degrees, its edges swing 4.3 in and out; the shift of 4.5 keeps the inner one
	// just clear of the side.
	const Skin hood = Placed(Cutout(Rectangle(float(width), 15)), Z * -4.5, {35, 0, 0});
	for (int i = 0; i < count; ++i) {
		const Vec2 at = first - Vec2(0, Pitch * float(i));
		item.Add(Enamel, Put(hood, at), colour);
		Paint(Rectangle(float(width) - 6, 14, at - Vec2(0, 9)), Coal);
	}
}

void Side::Handle(Vec2 from, Vec2 to) const {
	// The ends must differ, or there is no direction to normalise, and lie more than 18 apart, or
	// the two bends cross.
	const Vec2 bend = glm::normalize(to - from) * 9.f;
	Mark(Trace::Hands, from, to, 85);
	item.Add(Metal, Hose({At(from), At(from + bend, 28), At(to - bend, 28), At(to)}, 12, 5), Bright);
}

void Side::Dial(Vec2 at, float diameter, std::string_view unit, float needleDegrees) const {
	constexpr Colour Backlit{0.55f, 0.50f, 0.39f};
	const float r = diameter / 2;
	item.Add(Metal, Put(Turned({{r + 7, 0}, {r + 4, 11}, {r - 1, 4}}, Point3(0), -Z, 20), at), Bright);
	// Level with the inner lip of the bezel, which ends at 4 too.
	const Side face = Moved(at, 4);
	face.Paint(Circle(diameter, Vec2(0), 20), Backlit, 0, Glow);
	const auto draw = [&](const Outline& outline, Colour colour, double off) {
		face.Paint(outline, colour * Backlit, off, Glow);
	};
	// 21 marks over 270 degrees, from 225 down to -45, the even ones long and 16 to 20 red. The
	// needle is turned by the same angles, so needleDegrees is an angle and not a reading.
	for (int mark = 0; mark <= 20; ++mark) {
		const float length = r * (mark % 2 ? 0.1f : 0.2f);
		draw(Rectangle(length, r * 0.04f, {r * 0.9f - length / 2, 0}).Turned(225 - 13.5f * float(mark)),
			 mark > 15 ? ToolRed : Coal, 0.5);
	}
	item.Add(Glow, face.Put(Lettering(unit, r * 0.22), {0, -r * 0.61f}, 1), Coal * Backlit);
	const Outline needle({{-r * 0.2f, -r * 0.06f}, {r * 0.8f, 0}, {-r * 0.2f, r * 0.06f}});
	draw(needle.Turned(needleDegrees), ToolRed, 2);
	draw(Circle(r * 0.24f, Vec2(0), 8), Coal, 3);
}

void Side::Knob(Vec2 at, double diameter, Colour colour) const {
	const double r = diameter / 2;
	item.Add(Metal, Put(Cutout(Circle(float(diameter * 1.4), Vec2(0), 14)), at, 1), Bright);
	Mark(Trace::Hands, at, at, float(diameter) + 20, 0.7f);
	item.Add(Plastic, Put(Turned({{r, 0}, {r * 0.85, r * 1.1}, {0, r * 1.25}}, Point3(0), -Z, 10), at), colour);
}

void Side::Switch(Vec2 at) const {
	item.Add(Metal, Rod(At(at), At(at, 5), 15, 6), Bright);
	item.Add(Metal, Hose({At(at, 4), At(at + Vec2(0, 9), 22)}, 6, 5), Bright);
}

void Side::Pilot(Vec2 at, Colour light) const {
	Paint(Circle(20, at, 10), Bright, 0.8, Metal);
	item.Add(Glow, Put(Turned({{7, 0}, {5, 6}, {0, 8}}, Point3(0), -Z, 8), at), light);
}

void Side::Mark(Trace::Kind kind, Vec2 from, Vec2 to, float reachMm, float strength) const {
	AddTrace(item, kind, At(from), At(to), reachMm, strength);
}

void Side::Chips(Vec2 from, Vec2 to, int count) const {
	// Seeded from the place alone, so the same line on the same side gets the same seed at each
	// build. Another draw in the loop would change the chips after it.
	Engine::Random random(int(std::abs(origin.x + origin.y + from.x * 3 + to.y * 7)));
	const Vec2 way = glm::normalize(to - from), across = RightOf(way);
	for (int i = 0; i < count; ++i) {
		const Vec2 at = glm::mix(from, to, random.Range(0.04f, 0.96f));
		const float size = random.Range(0.3f, 1.f);
		Outline::Ring corners;
		for (const Vec2 corner : OnCircle(5, size))
			corners.push_back(at + (way * corner.x * 16.f + across * corner.y * 4.f) * random.Range(0.5f, 1.f));
		// Each chip lies a little further out than the last, so overlapping ones do not share a
		// plane.
		Paint(Outline(corners), i % 3 ? Dull : Graphite, 0.3 + 0.02 * i);
	}
}

void Side::Shade(Vec2 at, Vec2 size, double soft, float dark, double off) const {
	// Rings of points, each further out and paler; the first one is the rectangle itself.
	constexpr Vec2 Rings[] = {{0, 1}, {0.45f, 0.3f}, {1, 0}}; // share of `soft`, of `dark`
	// Three points round a corner in steps of 45 degrees: 0, 45 and 90. Another count needs
	// another step below.
	constexpr uint32_t PerCorner = 3, PerRing = 4 * PerCorner;
	Skin skin;
	std::vector<float> cover;
	for (const Vec2 ring : Rings)
		for (uint32_t i = 0; i < PerRing; ++i) {
			const float quarter = 90 * float(i / PerCorner);
			const Vec2 corner = glm::sign(Polar(1, quarter + 45)) * size / 2.f;
			// On the first ring the distance is 0, so the three points of a corner coincide there.
			skin.points.emplace_back(corner + Polar(float(soft) * ring.x, quarter + 45 * float(i % PerCorner)), 0);
			skin.normals.emplace_back(0, 0, -1);
			cover.push_back(1 - Engine::ToLight(1 - dark * ring.y)); // `dark` is as the eye sees it
		}
	// The rectangle itself, from the first point of each corner: 0, 3, 6 and 9.
	skin.corners = {0, 2 * PerCorner, PerCorner, 0, 3 * PerCorner, 2 * PerCorner};
	for (uint32_t a = 0; a + PerRing < skin.points.size(); ++a) {
		// The next point on the same ring, going round to its start: 11 leads to 0, and 23 to 12.
		const uint32_t b = a - a % PerRing + (a + 1) % PerRing;
		skin.corners.insert(skin.corners.end(), {a, b, a + PerRing, b, b + PerRing, a + PerRing});
	}
	// `cover` holds one value per point in the order of skin.points, so both must be filled
	// together.
	item.Add(Film, Put(std::move(skin), at, off)).coats.back().open = std::move(cover);
}

void AddContact(Item& item, Point3 floor, Vec2 size) { AddShadow(item, floor, size, 32, 0.6f); }

// Top turns the side's x and y into -x and -z. The shade is centred and symmetrical, so the flip
// does not show and `size` can be given as (x, z).
void AddShadow(Item& item, Point3 floor, Vec2 size, double soft, float dark) {
	Side{item, floor, Side::Top}.Shade(Vec2(0), size, soft, dark, 2.5);
}

} // namespace Torvella::Models::Stations
