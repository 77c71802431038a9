/*
 * Builds the motorcycle lift from simple solids: the platform, its front half, edges, folded arms,
 * ramp, wheel clamp, foot pump and the footing beside it. X runs across the lift, Y up and Z along
 * it towards the front, and the constants below tie the parts together. AddLift calls the
 * builders, which share no state but the items they add to. The rear platform and the footing are
 * items of their own; the other parts go into "G_ponte_telaio".
 */
#include "brushes.h"
#include "props.h"

/// The lift, let down: a platform on folded scissors that thirty years of boots have worn bright. The rear wheel stands
/// at 0, where the floor opens for the dyno's roller; the front wheel in the clamp.
namespace Torvella::Models {

using namespace Brushes;

namespace {

// Along the lift, mm: the platform that everything is measured from, its longer front half, the ramp behind.
constexpr double HalfWidth = 360, Rear = -650, Joint = 650, Front = 1640, RampFoot = -1230;
constexpr double Deck = LiftTop.y - 2; // the sheet's surface; studs and edges stand out of it
// The rear wheel stands at 0, so this is also the distance between the axles. The clamp and the
// gap in the studs beneath it are both placed by it.
constexpr double FrontWheel = 1180;

constexpr Colour Frame{0.36f, 0.42f, 0.49f}, Rubbed{0.78f, 0.82f, 0.88f};

/// Where the roller comes up.
constexpr Point2 SlotMin{-318, -165}, SlotMax{318, 65};

/// The studs of a tread plate lie across one another, and are worn bare. `free`: places without them.
Skin Studs(Point2 min, Point2 max, const std::function<bool(Point2)>& free) {
	// Length and Width are measured from the middle, so a stud is 28 long and 8.8 wide. Its tip
	// rises 1.2 above LiftTop, as Deck lies 2 below it.
	constexpr double Pitch = 38, Length = 14, Width = 4.4, Height = 3.2;
	Skin skin;
	// Rounded down, so that the grid never outgrows the field. The platform's 720 by 1300 gives 18
	// by 34 studs.
	const int across = int((max.x - min.x) / Pitch), along = int((max.y - min.y) / Pitch);
	for (int i = 0; i < across; ++i)
		for (int k = 0; k < along; ++k) {
			// Centres the grid and shares the remainder between both edges: with 18 across, the
			// outermost studs sit 8.5 * 38 = 323 from the middle.
			const Point2 at = (min + max) * 0.5 + Point2{i - (across - 1) * 0.5, k - (along - 1) * 0.5} * Pitch;
			// Only the middle of a stud is tested, so a caller must widen its gap by the reach of
			// a stud, about 10 along either axis.
			if (free(at)) continue;
			const Point2 way = glm::normalize((i + k) % 2 ? Point2{1, 1} : Point2{-1, 1}), side{way.y, -way.x};
			const uint32_t first = uint32_t(skin.points.size());
			const Point2 rim[] = {way * Length, side * Width, -way * Length, -side * Width};
			for (const Point2 p : rim) {
				skin.points.push_back({at.x + p.x, Deck, at.y + p.y});
				// Leans the normal outwards across the stud but not along it: at the two tips the
				// product is 0 and the normal points straight up, at the sides 4.4 against 5 tilts
				// it by about 41 degrees.
				skin.normals.push_back(
					Engine::Normalise(Vec3(side.x * glm::dot(p, side), 5, side.y * glm::dot(p, side))));
			}
			skin.points.push_back({at.x, Deck + Height, at.y});
			skin.normals.push_back({0, 1, 0});
			// Chooses the order of corners that faces upwards. With `side` as {way.y, -way.x} the
			// difference of the products is 1, so the order is tip, a, b; turning `side` round
			// would swap the last two.
			const bool right = side.x * way.y > side.y * way.x;
			for (uint32_t a = 0; a < 4; ++a) {
				const uint32_t b = (a + 1) % 4;
				// Every stud adds five points, four on the rim and then the tip, hence first + 4.
				skin.corners.insert(skin.corners.end(), {first + 4, first + (right ? a : b), first + (right ? b : a)});
			}
		}
	return skin;
}

/// A sheet with folded sides.
void AddDeck(Item& item, double from, double to, const Outline& openings) {
	// Laying the sheet flat turns the outline's y into -z, so the middle is negated, and
	// `openings` must come negated too. The front half, from 658 to 1640, has its middle at -1149.
	const Outline sheet = Rectangle(float(2 * HalfWidth), float(to - from), {0, float(-(from + to) / 2)}) -
						  openings; // as seen from behind
	item.Add(Surface::Sheet, Laid(Cutout(sheet, 8, 3), {0, Deck - 8, 0}), Frame);
	for (const double side : {-1.0, 1.0}) {
		const double x = side * (HalfWidth - 3);
		// The sides reach 2 into the sheet, whose underside is at Deck - 8, so that no slit opens
		// along the fold.
		item.Add(Surface::Sheet, SoftBox({x - 3, 88, from}, {x + 3, Deck - 6, to}, 0), Frame);
	}
}

void AddPlatform() {
	Item& platform = NewItem("G_ponte_piano");
	const Point2 size = SlotMax - SlotMin, middle = (SlotMin + SlotMax) * 0.5;
	// The slot runs from z -165 to 65; its middle of -50 is passed as 50 because AddDeck expects
	// openings with z negated.
	AddDeck(platform, Rear, Joint, Rectangle(float(size.x), float(size.y), {0, float(-middle.y)}));
	platform.Add(
		Surface::Steel,
		Studs({-HalfWidth, Rear}, {HalfWidth, Joint},
			  [](Point2 p) { return std::abs(p.x) < SlotMax.x + 20 && p.y > SlotMin.y - 36 && p.y < SlotMax.y + 36; }),
		Rubbed);
	// Bare bars round the opening, rubbed by tyres.
	for (const double z : {SlotMin.y, SlotMax.y + 22})
		platform.Add(Surface::Steel, SoftBox({SlotMin.x - 16, 78, z - 22}, {SlotMax.x + 16, LiftTop.y, z}, 3));
	// Bars extend back from the loop's value: the first covers -334 to -318, the second 318 to
	// 334. The extra 16 keeps the second out of the opening.
	for (const double x : {SlotMin.x, SlotMax.x + 16})
		platform.Add(Surface::Steel, SoftBox({x - 16, 78, SlotMin.y}, {x, LiftTop.y, SlotMax.y}, 3));

	Item& front = Shared("G_ponte_telaio");
	// Starts 8 beyond the joint, leaving a gap for the hinge, whose axis lies in its middle at
	// Joint + 4.
	AddDeck(front, Joint + 8, Front, {});
	front.Add(Surface::Steel,
			  Studs({-HalfWidth, Joint + 20}, {HalfWidth, Front},
					[](Point2 p) { return std::abs(p.x) < 250 && std::abs(p.y - FrontWheel) < 130; }),
			  Rubbed);
	// Knuckles of 114 at steps of 119 leave gaps of 5. Six fit, the last from 239 to 353, within
	// the half width of 360.
	for (double x = -HalfWidth + 4; x < HalfWidth - 60; x += 119) // the hinge between them
		front.Add(Surface::Steel, Turned({{0, 0}, {7, 0}, {7, 114}, {0, 114}}, {x, Deck - 6, Joint + 4}, {1, 0, 0}, 6));
}

/// Angle iron along the sides, rubbed bright, and a warning where shins meet the front.
void AddEdges() {
	const Group lift{Shared("G_ponte_telaio"), Point3(0)};
	for (const double x : {-HalfWidth + 9, HalfWidth - 9})
		for (const auto& [from, to] : {std::pair{Rear, Joint}, {Joint + 8, Front - 44}})
			lift.Paint(Enamel(0.7f), SoftBox({x - 13, Deck - 22, from}, {x + 13, Deck + 4, to}, 4), Forged * 1.05f);
	// Adding the three coordinates makes diagonal stripes that continue round the corners of the
	// bar. They repeat every 2 * pi * 17, about 107 mm along an axis, and the narrow ramp keeps
	// their edges crisp.
	const Brush stripes{[](const Texel& texel) {
		return Engine::Lerp(texel.colour, Soot * 0.7f,
							Ramp(std::sin((texel.own.x + texel.own.y + texel.own.z) / 17), -0.1f, 0.1f));
	}};
	lift.Paint(stripes | Enamel(0.6f),
			   SoftBox({-HalfWidth - 4, 34, Front - 44}, {HalfWidth + 4, Deck + 4, Front + 4}, 4), Mustard);
	// The striped bar's face is at Front + 4, so the plate is sunk by 1 and stands out by 3; level
	// faces would flicker.
	lift.Paint(Enamel(0.15f) | Words("MAX 300 kg", Script::Printed, 31, {0, 2}, Ink) |
				   Print(Circle(8).Copies({{-158, 0}, {158, 0}}), Forged),
			   SoftBox({-172, 43, Front + 3}, {172, 113, Front + 7}, 1), {1, 0.98f, 0.92f});
}

/// The base frame, and the arms folded between it and the platform's sides.
void AddScissors() {
	const Group base{Shared("G_ponte_telaio"), Point3(0)};
	constexpr double From = 260, To = 1520, Low = 34, High = 72;
	for (const double side : {-1.0, 1.0}) {
		// `inner` and `outer` are distances from the middle, mirrored by `side`. On the left 320
		// and 412 become -320 and -412, which min and max put back in order. In `low` and `high`,
		// x is the place along the lift and y the height.
		const auto span = [&](double inner, double outer, Point2 low, Point2 high) {
			return SoftBox({std::min(side * inner, side * outer), low.y, low.x},
						   {std::max(side * inner, side * outer), high.y, high.x}, 2);
		};
		base.Paint(Enamel(1), span(320, 412, {Rear, 0}, {Front - 6, 12}), Frame);
		base.Add(Surface::Sheet, span(322, 330, {From, 12}, {To, 90}), Black);
		for (const auto& [from, to] : {std::pair{Rear, From + 40}, {To - 40, Front - 44}}) // they cover the arms' ends
			base.Paint(Enamel(0.8f), span(352, 364, {from, 12}, {to, Deck - 20}), Frame);
		for (const double way : {-1.0, 1.0}) {
			// The arms rise 38 over 1260, about 1.7 degrees. They tilt in opposite directions and
			// sit 6 to either side of 347, which leaves 2 between their faces where they cross.
			const double slope = std::atan2(High - Low, To - From) / Engine::DegToRad;
			const Skin arm = SoftBox({-5, -17, (From - To) / 2}, {5, 17, (To - From) / 2}, 1);
			AddPainted(
				base.item, Enamel(0.5f), arm,
				Placed(arm, {side * (347 + 6 * way), (Low + High) / 2, (From + To) / 2}, {float(slope * way), 0, 0}),
				Frame * (1.2f + 0.2f * float(way)));
		}
		// The x of a pin is its place along the lift. Two hold the ends of the outer arm, the
		// third the crossing at 890, halfway in height.
		for (const Point2 pin : {Point2{From, High}, {To, Low}, {(From + To) / 2, (Low + High) / 2}})
			base.Paint(Enamel(0.6f), Hexagon({side * 358, pin.y, pin.x}, {side, 0, 0}, 30, 16), Forged * 1.2f);
		for (double z = Rear + 70; z < Front; z += 430)
			base.Paint(Enamel(1), Turned({{13, 0}, {13, 10}, {0, 11}}, {side * 392, 12, z}, {0, 1, 0}, 6), Forged);
	}
	base.Paint(Enamel(1), SoftBox({-360, 0, Front - 50}, {360, 34, Front - 6}, 3), Frame * 0.7f);
}

void AddRamp() {
	Item& ramp = Shared("G_ponte_telaio");
	// The foot is 6 above the floor, the thickness of the sheet, so its underside starts on the
	// ground; a rise of Deck - 8 aims the top at Deck - 2. The sheet itself stops 6 short of that
	// to clear the platform.
	const double length = std::hypot(Rear - RampFoot, Deck - 8), slope = std::atan2(Deck - 8, Rear - RampFoot);
	const Vec3 lean(float(-slope / Engine::DegToRad), 0, 0);
	const Point3 foot{0, 6, RampFoot};
	ramp.Add(Surface::Sheet, Placed(SoftBox({-300, -6, 0}, {300, 0, length - 6}, 1.5), foot, lean), Frame);
	for (const double x : {-306.0, 300.0})
		ramp.Add(Surface::Sheet, Placed(SoftBox({x, -6, 0}, {x + 6, 14, length - 6}, 1.5), foot, lean), Frame);
	for (double z = 40; z < length - 30; z += 62) // welded on against slipping
		ramp.Add(Surface::Steel, Placed(SoftBox({-260, -1, z}, {260, 6, z + 8}, 2), foot, lean));
}

/// Two jaws low at the front tyre, drawn together by a screw; a hoop keeps the wheel from rolling on.
void AddClamp() {
	const Group clamp{Shared("G_ponte_telaio"), Point3(0)};
	const Outline cheek =
		Outline({{-125, 0}, {125, 0}, {96, 88}, {-96, 88}}).Rounded(14, 4) - Slot({-40, 40}, {40, 40}, 30).Coarse(1.2f);
	for (const double z : {-78.0, 78.0})
		clamp.Paint(Enamel(1), SoftBox({-235, Deck, FrontWheel + z - 22}, {235, Deck + 9, FrontWheel + z + 22}, 1.5),
					Slate * 1.3f);
	for (const double side : {-1.0, 1.0}) {
		// The cheek is drawn upright and turned a quarter, in opposite directions for the two
		// sides, so that the jaws mirror each other.
		const Skin jaw =
			Placed(Cutout(cheek, 9, 1.5, Back::Seen), {side * 52, Deck + 9, FrontWheel}, {0, float(-90 * side), 0});
		clamp.Paint(Enamel(1) | Runs(Forged, 26, 1) | Smudge({side * 56, Deck, FrontWheel}, {40, 70, 170}, 0.8f), jaw,
					Signal);
		// A box takes its lower corner first, so the left pad needs its own numbers rather than a
		// factor of `side`. The pads leave 82 between them for the tyre.
		clamp.Add(Surface::Rubber, SoftBox({side > 0 ? 41.0 : -52.0, Deck + 50, FrontWheel - 88},
										   {side > 0 ? 52.0 : -41.0, Deck + 92, FrontWheel + 88}, 4));
		for (const double z : {-78.0, 78.0}) // gussets
			clamp.Paint(Enamel(1),
						SoftBox({side > 0 ? 60.0 : -92.0, Deck + 9, FrontWheel + z - 4},
								{side > 0 ? 92.0 : -60.0, Deck + 44, FrontWheel + z + 4}, 1.5),
						Slate * 1.3f);
	}
	// The base point for the screw's parts: the thread leaves the right jaw, passes through the
	// block at 190 to 206 and ends in a head, where the crossbar sits at x 258.
	const Point3 screw{62, Deck + 62, FrontWheel}, out{1, 0, 0};
	clamp.Paint(Polished(0.9f), Turned({{9, 0}, {9, 178}, {14, 180}, {14, 206}, {0, 208}}, screw, out, 12), Forged);
	clamp.Paint(Enamel(1), SoftBox({190, Deck + 9, FrontWheel - 26}, {206, Deck + 84, FrontWheel + 26}, 3),
				Slate * 1.3f);
	clamp.Paint(Polished(0.9f), Hose({screw + Point3{196, -58, 24}, screw + Point3{196, 58, -24}}, 11, 8), Forged);
	// The grips begin just inside the bar's ends, 56 against 58, and follow its slant.
	for (const double end : {-1.0, 1.0})
		clamp.Paint(Enamel(1),
					Hose({screw + Point3{196, 56 * end, -23 * end}, screw + Point3{196, 70 * end, -29 * end}}, 22, 10),
					Black);

	// Tyres have rubbed its middle black, and boots its shoulders bare.
	clamp.Paint(Enamel(1) | Smudge({0, 290, 1480}, {75, 40, 40}, 0.9f) |
					Smudge({105, 285, 1480}, {40, 22, 40}, 0.9f, Chrome * 0.7f) |
					Smudge({-110, 280, 1480}, {30, 26, 40}, 0.8f, Chrome * 0.7f),
				Hose(Course({{-130, Deck, 1468},
							 {-130, 200, 1472},
							 {-118, 262, 1478},
							 {-74, 292, 1481},
							 {0, 295, 1482},
							 {74, 292, 1481},
							 {118, 262, 1478},
							 {130, 200, 1472},
							 {130, Deck, 1468}},
							34),
					 28, 10),
				Mustard * 0.85f);
	for (const double x : {-130.0, 130.0}) {
		clamp.Paint(Polished(0.9f), SoftBox({x - 34, Deck, 1432}, {x + 34, Deck + 7, 1500}, 1.5), Forged);
		// Bolts sit 22 outwards from the hoop's foot, as its tube already takes up 14 to each
		// side.
		for (const double z : {1444.0, 1488.0})
			clamp.Paint(Polished(0.9f), Hexagon({x + (x > 0 ? 22 : -22), Deck + 7, z}, {0, 1, 0}, 13, 7), Forged);
	}
}

/// A foot pump beside the lift, with its hose, and the footing of the dyno's control unit.
void AddFeet() {
	const Group pump{Shared("G_ponte_telaio"), Point3(0)};
	constexpr double X = 610, Z = 560;
	pump.Paint(Enamel(1), SoftBox({X - 70, 0, Z - 170}, {X + 70, 10, Z + 140}, 3), Frame);
	pump.Paint(Enamel(0.8f), Turned({{0, 0}, {44, 0}, {44, 170}, {36, 182}, {0, 184}}, {X, 52, Z - 60}, {0, 0, 1}, 20),
			   Petrol * 0.85f);
	pump.Paint(Polished(0.2f), Turned({{16, 0}, {16, 70}, {0, 70}}, {X, 52, Z - 60}, {0, 0, -1}, 10), Chrome);
	// The pedal's two levers straddle the cylinder.
	const auto tipped = [](Skin skin) { return Placed(std::move(skin), {X, 26, Z + 60}, {22, 0, 0}); };
	// Levers start 48 from the middle, 4 clear of the cylinder's radius of 44.
	for (const double x : {-58., 48.})
		pump.Paint(Enamel(0.9f), tipped(SoftBox({x, -14, -220}, {x + 10, 14, 20}, 3)), Forged);
	const Brush ribs{[](const Texel& texel) { return texel.colour * (1 + 0.4f * std::sin(texel.own.z / 2.6f)); }};
	const Skin pedal = SoftBox({-66, 8, -270}, {66, 22, -170}, 5);
	// The pedal is passed both as made and as placed, so the ribs follow its own z and not the
	// tilted one; they repeat about every 16 mm.
	AddPainted(pump.item, ribs | Enamel(0.3f), pedal, tipped(pedal), Soot);
	// The hose ends at x 320, just behind the black sheet under the lift, which hides its open
	// end.
	pump.Add(Surface::Rubber, Hose(Course({{X, 34, Z + 120},
										   {X - 6, 22, Z + 190},
										   {X - 70, 9, Z + 262},
										   {X - 135, 12, Z + 226},
										   {X - 190, 34, Z + 150},
										   {X - 290, 24, Z + 120}},
										  20),
								   15, 8));

	const Group footing{NewItem("G_ponte_zoccolo"), Point3(0)};
	footing.Paint(Enamel(1), SoftBox({705, 12, -595}, {1095, LiftTop.y, -305}, 4), Frame);
	// Set back by 10 all round, and 1 higher than the frame's underside so that they join.
	footing.Add(Surface::Rubber, SoftBox({715, 0, -585}, {1085, 13, -315}, 2));
	footing.Add(
		Surface::Rubber,
		Hose(
			Course({{705, 60, -450}, {640, 30, -452}, {560, 9, -430}, {450, 9, -380}, {380, 20, -330}, {330, 40, -320}},
				   36),
			17, 8));
}

} // namespace

void AddLift() {
	AddPlatform();
	AddEdges();
	AddScissors();
	AddRamp();
	AddClamp();
	AddFeet();
}

} // namespace Torvella::Models
