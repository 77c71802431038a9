#pragma once

#include "ageing.h"
#include "lettering.h"

/// What machines are put together from.
namespace Torvella::Models::Stations {

using Engine::Vec3;
inline constexpr Point3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

Skin Bar(Point3 middle, Point3 size, double edge = 2);
/// Just large enough that, for all its round edges, nothing shows of the game's box of this size.
Skin Sleeve(Point3 middle, Point3 size, double edge);
/// Round, with flat ends whose edges are broken.
Skin Rod(Point3 from, Point3 to, double diameter, int sides = 10);
/// In soft bends through its points.
Skin Cable(const std::vector<Point3>& through, double diameter);
/// Cut from a plate that lies on z 0, as thick to both sides.
Skin Plate(const Outline& outline, double thickness, double edge);
/// The same with the outline seen from the side, as (z, y).
Skin SidePlate(const Outline& outline, double x, double thickness, double edge);

/// Its axle along x.
void AddWheel(Item& item, Point3 middle, double diameter, double width);
/// Standing on the floor, 125 mm high.
void AddCastor(Item& item, Point3 floor);

/// One side of a thing, to draw on as it is seen: x to the right, y up, `off` towards whoever looks.
struct Side {
	static constexpr Vec3 Front{0, 180, 0}, Back{0, 0, 0}, PlusX{0, -90, 0}, MinusX{0, 90, 0}, Top{90, 180, 0};
	Item& item;
	Point3 origin;
	Vec3 degrees;

	Skin Put(Skin skin, Vec2 at, double off = 0) const;
	Point3 At(Vec2 at, double off = 0) const;
	Side Moved(Vec2 at, double off) const { return {item, At(at, off), degrees}; }

	void Paint(const Outline& outline, Colour colour, double off = 0.5, Surface surface = Print) const;
	/// For a fitting that is aged, as are `Label` and `Sign`: letters have too many triangles for any other.
	void Write(std::string_view text, Vec2 at, double height, Colour colour, double off = 1) const;
	/// A door, a drawer, a plate, with a dark gap around it. Returns its front.
	Side Panel(Vec2 at, Vec2 size, double thickness, Colour colour) const;
	void Label(std::string_view text, Vec2 at, Vec2 size, Colour ground = Ivory, Colour ink = Coal) const;
	/// An enamelled plate, which keeps cleaner than what it is screwed to.
	void Sign(std::string_view text, Vec2 at, Vec2 size, double letters) const;
	void Screws(Vec2 apart, double diameter = 9, Surface surface = Metal) const; // four, around the origin
	void Louvres(Vec2 first, double width, int count, Colour colour) const;
	void Handle(Vec2 from, Vec2 to) const;
	void Dial(Vec2 at, float diameter, std::string_view unit, float needleDegrees) const;
	void Knob(Vec2 at, double diameter, Colour colour) const;
	void Switch(Vec2 at) const;
	void Pilot(Vec2 at, Colour light) const;

	/// Where hands, oil or sparks have been, for a fitting that is aged.
	void Mark(Trace::Kind kind, Vec2 from, Vec2 to, float reachMm, float strength = 1) const;
	/// Paint knocked off along a line, down to the steel, for one that is not.
	void Chips(Vec2 from, Vec2 to, int count) const;
	/// A shadow or a stain: so dark (0..1) on a rectangle, and fading away over `soft` mm around it.
	void Shade(Vec2 at, Vec2 size, double soft, float dark, double off = 1.5) const;
};

/// The dark line where something stands; `size` is (x, z).
void AddContact(Item& item, Point3 floor, Vec2 size);
/// The room's lamps cast no shadows; this keeps a thing from floating. `size` is (x, z).
void AddShadow(Item& item, Point3 floor, Vec2 size, double soft, float dark);

} // namespace Torvella::Models::Stations
