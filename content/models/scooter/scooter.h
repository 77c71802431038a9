#pragma once

#include "item.h"
#include "simulation/dismantling.h"

/// The scooter is drawn in mm in its own frame: x to the right, y up, z forward, the origin on the ground under the
/// rear axle. Every file adds a group of its nodes; make_scooter.cpp puts them together and writes the model.
namespace Torvella::Models {

/// What a surface is made of; colours and names stand in make_scooter.cpp, in the same order.
enum class Look {
	Paint,
	Chrome,
	Trim,
	Aluminium,
	CastAlu,
	Steel,
	Iron,
	Polished,
	Lever,
	Silver,
	Casting,
	Rubber,
	Tyre,
	WhiteWall,
	Vinyl,
	Pleats,
	Skirt,
	Grip,
	Plastic,
	Cable,
	Glass,
	Reflector,
	RedGlass,
	Dial,
	White,
	Brass,
	Gasket,
	Enamel,
	DialGlass,
	Film,
	Count
};

// The groups, in the order in which they are made.
void AddBody();
void AddFlanks(); // doors and louvres
void AddTrim();
void AddLettering();
void AddTail(); // lamp and number plate
void AddHandlebar();
void AddHeadlamp();
void AddSpeedometer();
void AddControls(); // grips, levers, switch
void AddSeat();
void AddFront();
/// From the folder of the engine's part models. Returns its covers as they were before thinning, for their map.
Skin AddEngine(const std::filesystem::path& parts);
void AddEngineCovers();
void AddWheels();
void AddDetails();
DManifest AddFastenings();

void Darken(std::vector<Item>& items);  // corners and what lies under something
void Weather(std::vector<Item>& items); // dust, oil, heat and what hands have polished
void AddFilm();                         // after the shadows, which it takes from the paint
void MapFilm(Engine::Material& material);
void AddMaps(const std::vector<Engine::MaterialPtr>& materials, const Skin& fineCovers); // in the order of `Look`
std::vector<Item> Mapped(std::vector<Item> items);   // with their places on the maps that repeat
std::vector<Item> FromAfar(std::vector<Item> items); // the same for a distance
std::string BodyProbe();                             // where the body is, for parts that the game adds

// Measures and shapes that several groups share, mm.

inline constexpr double WheelRadius = 203.2, Wheelbase = 1180;
inline constexpr double ArmEnd = 182;   // x at which the handlebar's cover ends and the levers' sleeves begin
inline constexpr double ColumnTop = 44; // radius of the steering column's cover where the handlebar's begins
inline constexpr Point3 ColumnAxis{0, 0.946, -0.326};
// The lamp looks a little down, the dial up at the rider.
inline constexpr Point3 LampCentre{0, 950, 1048}, LampWay{0, -0.05989229, 0.99820485};
inline constexpr Point3 DialCentre{0, 1045.5, 912}, DialUp{0, 0.92718387, -0.37460658};
inline constexpr double FobMiddle = 23, FobTop = 1005;                // x and y of the key's tag
inline constexpr Point2 BagHook{0, 742}, TaxDisc{130, 690};           // (x, y) on the shield's inside
inline constexpr Point3 FanCentre{120, 212.4, 137.6};                 // on the crankshaft, in the cylinder's plane
inline constexpr double GearHousingRadius = 67, GearHousingBack = 84; // round the rear axle, from that x outwards
inline constexpr Point2 DoorScrews[] = {{46, 384}, {58, 446}};        // (z, y) on either side door
/// A point on the steering axis at a height, moved forwards from it.
inline Point3 OnColumn(double y, double forward = 0) { return {0, y, 1020 + (720 - y) * 0.3446 + forward}; }
/// Turns any material black: slots and gaps need none of their own, which would be one more thing to draw.
inline constexpr Engine::Colour Gap{0.1f, 0.1f, 0.1f};
/// 0 before, 1 after, without a kink in its curvature.
double Ease(double from, double to, double x);

/// 0..1, in patches about `size` mm across.
double Patches(Point3 p, double size);
/// Colours the points of an item's latest coat.
void Stain(Item& item, const std::function<Engine::Colour(Point3 at, Engine::Vec3 normal)>& colour);
/// A colour for that: small chrome is dark where it faces the road.
Engine::Colour Horizon(Point3 at, Engine::Vec3 normal);

/// A node that was made before.
Item& Find(std::string_view name);
/// Where something as wide as `size` that comes from outside, from 60 mm away, meets the item: holes are bridged.
Point3 Touch(const Item& item, Point3 at, Point3 towards, double size);
/// A spring's wire round the line between two points.
std::vector<Point3> Coil(Point3 from, Point3 to, double radius, double turns);

/// A flat place to write on: mm to the right and up as it is read, and out of it.
struct Board {
	Point3 middle, right, up;
	Point3 Out() const { return glm::cross(up, right); }
	Point3 At(Point2 p, double out) const { return middle + right * p.x + up * p.y + Out() * out; }
};

/// A box with rounded edges, set at any angle: half its sizes along `right`, `up` and across both.
Form Pad(Point3 centre, Point3 right, Point3 up, Point3 half, double round);
/// A domed, slotted head, `size` mm across.
void AddScrewHead(Item& item, Look look, Point3 at, Point3 up, double size);

/// A section drawn along a path, with flat ends: strips, straps, edge trims. It is (across, up), drawn anticlockwise,
/// and closed if it ends where it starts. `ups` as for `Bead`.
Skin Moulding(const std::vector<Point3>& path, const std::vector<Point3>& ups, const std::vector<Point2>& section);
/// The line where two panels meet. It is lit as they are, or it would glitter.
Skin SeamOn(const Form& form, const std::vector<Point3>& path, double width);
/// A line drawn with a round pen of that width: figures, marks.
Skin Written(const std::vector<Point3>& path, Point3 up, double width);
/// The path with points where a `Bead` of that width needs them for round ends.
std::vector<Point3> RoundEnded(std::vector<Point3> path, double width);
/// A line through corners (x, y, radius); those with a radius are right angles, and become quarters of circles.
std::vector<Point2> WithBows(const std::vector<Point3>& corners);
/// A bent sheet, u and v from 0 to 1, seen from the side to which u × v points.
Skin Patch(int columns, int rows, const std::function<Point3(double u, double v)>& at);

/// The same surface with at most so many triangles, most of them where the light on it changes. Points keep their
/// numbers, also those that no triangle needs any more.
Skin Fewer(Skin skin, size_t triangles);
/// A form in triangles as small as `cell` mm, with its true normals.
Skin Fine(const Form& form, double cell);
/// Cuts a hole with a clean edge into the skin of a form.
void Pierce(Skin& skin, const Form& form, const Form& hole);
/// Painted steel: a fine skin thinned like that; nothing where it is hidden.
Skin Steel(const Form& form, double cell, size_t triangles,
		   const std::function<bool(Point3 middle, Engine::Vec3 normal)>& hidden = {});

/// The frame's outer skin without its openings: doors, strips and letters lie on it.
const Form& BodySkin();
/// The turned rim in which the column's cover ends, and the handlebar's.
Skin ColumnRim(Point3 face, Point3 away);
/// Its front half alone: floor, tunnel, shield and the column's cover.
Form FrontBody();
/// The edge of a side door, read as (z, y).
const Line& DoorOutline();
/// What is cut out of it under the side doors.
Form DoorOpenings();
/// Height of the lower edges of the rear body and of the front mudguard.
double BodyHem(double z);
double MudguardHem(double z);
/// The floor and the leg shield, one sheet.
const Sheet& FloorAndShield();

} // namespace Torvella::Models
