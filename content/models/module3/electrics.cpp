#include "places.h"

/// Low-tension box, ignition coil on its bracket, high-tension lead and plug cap.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float BoxEarL = 13, BoxEarH = 7; // the end that its screw goes through
constexpr float SheetT = 2.5f, BendX = 79,
				BracketEnd = 46; // bracket: its upright leg's outside, and how far that reaches
constexpr float CoilMiddleY = -62, CoilZ0 = CoilSeatZ - SheetT - 3 - HtCoilW; // coil beside the upright leg
constexpr Vec3 Tower{BendX + HtCoilH / 2, CoilMiddleY + HtCoilL / 2,
					 CoilZ0 + HtCoilW / 2};                                    // foot of the lead's socket, towards +y
constexpr float TowerL = 16, CoilStuds[] = {-19, 19}, CoilStudZ = CoilZ0 + 14; // two M5 through the bracket
constexpr float StudBoss = 10.4f;                                              // round each, as thick as the bracket
constexpr float CapY0 = 198, ElbowY = CapY0 + CapH - 10,
				ElbowX = 27; // plug cap: its lower end, and where the lead enters

/// Drawn lying along x with its foot on 0, its screw's end first; y points to the crank.
Solid OnBoxSeat(const Solid& solid) {
	return solid.Turned(Along::Z, 180 - BtBoxDeg).Moved(OnR(BtBoxR, BtBoxDeg, BtBoxZ0));
}

/// A strip of brass with a blade at one end and a screw in its middle, lying along y.
Solid Terminal() {
	const Outline strip = Outline({{-2.8f, 9},
								   {-2.8f, -4},
								   {-2.2f, -5},
								   {-2.2f, -10.3f},
								   {-1.4f, -11.3f},
								   {1.4f, -11.3f},
								   {2.2f, -10.3f},
								   {2.2f, -5},
								   {2.8f, -4},
								   {2.8f, 9}}) -
						  Circle(1.6f, {0, -8.4f}, 12);
	return Extrude(strip, -0.1f, 0.9f, Along::Z)
		.Of(PbrKind::Brass)
		.With(FacingFlywheel(SlottedHead(6, 2.6f, 16), {0, 3}, 0.9f).Of(PbrKind::SteelZinc));
}

// The coil is drawn about its own axis, y, from the foot of the lead's socket; −x is towards the bracket.

constexpr float SocketR = 6;
constexpr float CanR = 16, CanTop = -10, CanBottom = 2 - HtCoilL, SeatX = -HtCoilH / 2;

/// The winding's can, rolled over its cap.
Solid CoilCan() {
	constexpr int Round = 36;
	return Spun({{CanR - 5, CanBottom + 1},
				 {CanR - 3, CanBottom},
				 {CanR - 0.8f, CanBottom + 0.5f},
				 {CanR, CanBottom + 2.5f},
				 {CanR, CanTop - 6.5f},
				 {CanR - 0.9f, CanTop - 5},
				 {CanR, CanTop - 3.5f},
				 {CanR + 0.8f, CanTop - 2.8f},
				 {CanR + 0.8f, CanTop - 0.6f},
				 {CanR, CanTop},
				 {CanR - 2, CanTop}},
				Round);
}

/// Bakelite, with the lead's socket.
Solid CoilCap() {
	return Spun({{CanR - 1, CanTop - 1},
				 {CanR - 1.2f, CanTop + 2.4f},
				 {CanR - 2.2f, CanTop + 3.4f},
				 {8.6f, CanTop + 4},
				 {7, CanTop + 6},
				 {SocketR, TowerL - 8},
				 {SocketR, TowerL - 0.8f},
				 {SocketR - 0.8f, TowerL},
				 {4.4f, TowerL},
				 {3.9f, TowerL - 0.5f},
				 {3.9f, 2}},
				24);
}

/// Two posts with their nuts, for the low tension.
Solid CoilPosts() {
	const Solid post = Extrude(Hexagon(6), 0, 2.4f)
						   .With(Extrude(Hexagon(6).Turned(25), 3.2f, 5.6f))
						   .With(Spun({{1.7f, 0}, {1.7f, 8.6f}, {1.2f, 9}}, 10));
	const Outline blade = Hull({0, 0}, 6.4f, {7, 0}, 5).Coarse(0.1f) - Circle(1.6f, {7, 0}, 10);
	return post.With(Extrude(blade, 2.4f, 3.2f)).Copies({{0, CanTop + 3.5f, 11.3f}, {0, CanTop + 3.5f, -11.3f}});
}

/// The moulded cradle that holds the electronics, ribbed on both sides, and the band that holds the can in it.
Solid CoilCradle() {
	constexpr float Half = HtCoilW / 2, From = -HtCoilL, To = CanTop - 7, Top = SeatX + 13;
	const Outline section = Rectangle(HtCoilW - 3, Top - SeatX, {0, (Top + SeatX) / 2}).Rounded(2).Coarse(0.08f);
	const auto across = [](const Outline& outline, float from, float to) {
		return Extrude(outline.Turned(-90), from, to);
	};
	const Solid foot = Extrude(Rectangle(HtCoilW - 3.4f, HtCoilL - 4, {0, -HtCoilL / 2 - 1}).Rounded(5).Coarse(0.1f),
							   SeatX, SeatX + 1.6f, Along::X);
	Solid cradle = across(section, From, To).With(foot);
	const Outline rib(
		{{-Half, SeatX}, {Half, SeatX}, {Half, Top - 1}, {CanR - 1, Top + 7}, {1 - CanR, Top + 7}, {-Half, Top - 1}});
	for (const float y : {From + 4, From + 10, To - 12, To - 6}) cradle = cradle.With(across(rib, y, y + 2));
	constexpr float Middle = (From + To) / 2;
	return Plain(cradle).With(Band(CanR - 0.3f, Middle - 6, Middle + 6, 1.2f, 36));
}

} // namespace

static const Part LowTensionBox("M3_Scatola_BT", {PbrKind::PlasticBlack, 0.5f}, [] {
	constexpr float Left = -BtBoxL / 2, Top = BtBoxH - 4.6f, Half = BtBoxW / 2;
	const Outline foot = Rectangle(BtBoxL, BtBoxW).Rounded(4),
				  room = Rectangle(BtBoxL - BoxEarL, Half + BoxInnerWall, {BoxEarL / 2, (BoxInnerWall - Half) / 2})
							 .Rounded(4);
	Solid box = Extrude(foot, 0, BoxEarH, Along::Z) + Extrude(room.Grown(-1), 2, Top - 1, Along::Z) +
				Extrude(room, Top - 2, Top, Along::Z);
	const Vec2 hole{Left + 6.5f, 0};
	box -= Cylinder(4.6f, -2, 20, Along::Z, hole, 20);
	// The stator's cable comes in through the wall; its terminals have a chamber behind it.
	constexpr float CableZ = StatorCableZ - BtBoxZ0;
	box -= Cylinder(6.8f, BoxInnerWall - 3.5f, Half + 2, Along::Y, {0, CableZ}, 20) +
		   Cylinder(7.8f, BoxInnerWall - 5, BoxInnerWall - 1.6f, Along::Y, {0, CableZ}, 20);
	box -= Block({-8.5f, -12.5f, CableZ - 2.8f}, {8.5f, BoxInnerWall - 3.4f, CableZ + 2.8f});
	// On top the loom to the frame is screwed on, each wire between two walls.
	Solid terminals;
	constexpr float First = -6.4f, Pitch = 8.6f, Middle = (BoxInnerWall - Half) / 2;
	for (int i = 0; i < 4; ++i) {
		const float x = First + Pitch * float(i);
		terminals = terminals.With(Terminal().Moved({x, Middle, Top}));
		if (i > 0)
			box = box.With(
				Block({x - Pitch / 2 - 0.6f, Middle - 10, Top - 1}, {x - Pitch / 2 + 0.6f, Middle + 10, BtBoxH}));
	}
	const Solid bush = Extrude(Circle(8.5f, hole, 24) - Circle(4.4f, hole, 20), -0.01f, BoxEarH + 0.3f, Along::Z);
	return OnBoxSeat(box.With(terminals).With(bush.Of(PbrKind::Brass)));
});

static const Part BoxScrewPart("M3_Vite_BT", {PbrKind::SteelZinc, 0.15f}, [] {
	return FacingFlywheel(SlottedScrew(4, 0.7f, 16, 7, 2.6f), BoxScrew(), BtBoxZ0 + BoxEarH + 0.3f);
});

/// Bent from sheet.
static const Part Bracket("M3_Staffa_Bobina", {PbrKind::SteelZinc, 0.25f}, [] {
	const float back = CoilSeatZ - SheetT, y0 = CoilMiddleY - 31, y1 = CoilMiddleY + 31, r = 4;
	// Seen along y: a flat leg on the crankcase, the bend, a leg towards the clutch.
	const Outline angle = Pen(52, back)
							  .To(BendX - SheetT - r, back)
							  .ArcAbout({BendX - SheetT - r, back - r}, -90)
							  .To(BendX - SheetT, CoilSeatZ - BracketEnd)
							  .To(BendX, CoilSeatZ - BracketEnd)
							  .To(BendX, back - r)
							  .ArcAbout({BendX - SheetT - r, back - r}, 90)
							  .To(52, CoilSeatZ)
							  .Close();
	Solid bracket = Extrude(angle, y0, y1, Along::Y);
	const Outline flat =
		Rectangle(40, y1 - y0, {70, CoilMiddleY}).Rounded(7) + Rectangle(20, y1 - y0, {82, CoilMiddleY});
	bracket = bracket & Extrude(flat, -200, 0, Along::Z);
	for (const Vec2 at : CoilScrews())
		bracket -= Extrude(Slot(at - Vec2{1, 0}, at + Vec2{1, 0}, 6.6f), -50, 0, Along::Z);
	const Outline leg = Rectangle(2 * BracketEnd, y1 - y0, {CoilSeatZ, CoilMiddleY}).Rounded(7);
	for (const float y : CoilStuds)
		bracket -= Cylinder(StudBoss + 0.4f, 70, 90, Along::X, {CoilStudZ, CoilMiddleY + y}, 28);
	return bracket & Extrude(leg, 0, 200, Along::X);
});

template <int Number>
static Solid BracketBolt() {
	const Solid washer = CaptiveWasher(12, 1.6f).With(SpringWasher(6.2f, 2.2f, 1.5f, 0.1f).Moved({0, 1.6f, 0}));
	return FacingClutch(washer.With(HexScrew(6, 1, 16, 10, 4).Moved({0, 3.1f, 0})), CoilScrews()[Number - 1],
						CoilSeatZ - SheetT);
}
static const Part Bolt1("M3_Bullone_Staffa_1", {PbrKind::SteelZinc, 0.2f}, BracketBolt<1>);
static const Part Bolt2("M3_Bullone_Staffa_2", {PbrKind::SteelZinc, 0.2f}, BracketBolt<2>);

/// A can on a cradle, which has two studs through the bracket.
static const Part IgnitionUnit("M3_Bobina_AT", {PbrKind::PlasticBlack, 0.4f}, [] {
	Solid unit = CoilCradle()
					 .With(CoilCap())
					 .With(CoilCan().Of(PbrKind::SteelZinc))
					 .With(CoilPosts().Of(PbrKind::Brass))
					 .Moved(Tower);
	// The nuts press their washers on the bracket, and on the bosses that reach through it.
	const Solid stud = Extrude(Hexagon(8), 1, 5)
						   .With(Spun({{2.4f, 4}, {2.4f, 7}, {1.9f, 7.5f}}, 14))
						   .With(CaptiveWasher(12.5f, 1))
						   .Of(PbrKind::SteelZinc)
						   .With(Cylinder(StudBoss, -SheetT, 0, Along::Y, Vec2(0), 20))
						   .Turned(Along::Z, 90);
	for (const float y : CoilStuds) unit = unit.With(stud.Moved({BendX - SheetT, CoilMiddleY + y, CoilStudZ}));
	return unit;
});

/// Shielded: a beaded sleeve of sheet between two rubber ends, with the lead coming in from the side through a boot.
static const Part PlugCap("M3_Pipetta", {PbrKind::RubberNBR, 0.4f}, [] {
	constexpr int Round = 32;
	constexpr float R = CapDia / 2, Waist = R - 2.2f, Bore = HtCableDia / 2 + 0.35f, Elbow = ElbowY - CapY0;
	// One piece of rubber, hollow for the plug's insulator and its terminal.
	const Solid rubber = Spun({{3.3f, 28},
							   {3.3f, 24.4f},
							   {6.4f, 24},
							   {6.5f, 0.8f},
							   {7.2f, 0},
							   {R - 1, 0},
							   {R, 1},
							   {R, 3.6f},
							   {R - 1, 4.6f},
							   {Waist - 0.5f, 6.5f},
							   {Waist - 0.5f, 28},
							   {Waist + 0.6f, 29},
							   {Waist + 0.6f, CapH - 4},
							   {Waist - 0.3f, CapH - 1.4f},
							   {Waist - 3, CapH}},
							  Round);
	const Solid sleeve = Spun({{Waist - 1, 6},
							   {Waist + 0.7f, 6.2f},
							   {Waist + 0.9f, 8},
							   {Waist, 9},
							   {Waist, 11},
							   {Waist, 20},
							   {Waist, 21.5f},
							   {Waist + 0.8f, 22.7f},
							   {Waist, 24},
							   {Waist, 26},
							   {Waist + 1.1f, 27},
							   {Waist + 1.1f, 30.5f},
							   {Waist - 1, 31}},
							  Round, Ends::Joined);
	std::vector<Vec2> boot{{7.6f, 2}, {7.4f, 12}, {6.8f, 16}};
	for (int ring = 0; ring < 4; ++ring) {
		const float y = 17 + 3.4f * float(ring), r = 7.2f - 0.5f * float(ring);
		boot.insert(boot.end(), {{r, y + 0.5f}, {r, y + 1.7f}, {r - 1.2f, y + 2.7f}});
	}
	boot.insert(boot.end(), {{Bore + 0.4f, ElbowX + 4}, {Bore, ElbowX + 3.6f}, {Bore, 12}});
	return rubber.With(sleeve.Of(PbrKind::Nickel))
		.With(Spun(boot, 24).Turned(Along::Z, -90).Moved({0, Elbow, 0}))
		.Moved({0, CapY0, 0});
});

/// From the cap in a free loop that reaches so far beyond it, under the swing arm's pivot and along the arm down into
/// the coil.
static std::vector<Vec3> Lead(float loop) {
	constexpr float X = 73, Near = -12, Far = -66;
	const float top = ElbowY + loop, middle = (Near + Far) / 2;
	return Curve({{13, ElbowY, 0},
				  {ElbowX, ElbowY, 0},
				  {ElbowX + 14, ElbowY + 0.06f * loop, 0},
				  {X - 10, ElbowY + 0.4f * loop, -4},
				  {X, top - 8, Near - 6},
				  {X + 1, top, middle},
				  {X, top - 14, Far + 5},
				  {X - 1, ElbowY - 20, Far},
				  {X - 2, 160, Far + 5},
				  {X - 4, 95, -59},
				  {X + 3, 45, -58},
				  {Tower.x - 4, Tower.y + TowerL + 30, Tower.z},
				  {Tower.x, Tower.y + TowerL + 12, Tower.z},
				  {Tower.x, Tower.y + TowerL, Tower.z},
				  {Tower.x, Tower.y + 3, Tower.z}},
				 4);
}

/// Keeps the rain out of the coil's socket.
static Solid LeadBoot() {
	constexpr float Grip = SocketR + 0.1f, Cable = HtCableDia / 2;
	return Spun({{Grip, -6},
				 {Grip + 0.5f, -6.6f},
				 {Grip + 2, -6.4f},
				 {Grip + 2.4f, -5},
				 {Grip + 1.7f, -3.6f},
				 {Grip + 1.8f, 1},
				 {Cable + 2.4f, 6},
				 {Cable + 1.1f, 12},
				 {Cable - 0.2f, 12.6f},
				 {Cable - 0.2f, 0.6f},
				 {Grip, 0.4f}},
				20, Ends::Joined)
		.Moved(Tower + Vec3{0, TowerL, 0});
}

/// A ribbed sleeve where the lead runs along the swing arm and would chafe.
static Solid ChafingSleeve(std::vector<Vec3> path) {
	constexpr float FromY = 75, ToY = 165, RibPitch = 5;
	std::erase_if(path, [](Vec3 at) { return at.y < FromY || at.y > ToY; });
	path = Curve({path.front(), path[path.size() / 3], path[2 * path.size() / 3], path.back()}, RibPitch / 3);
	Rings rings;
	for (size_t i = 0; i < path.size(); ++i) {
		rings.emplace_back();
		for (const Vec2 at : OnCircle(12, HtCableDia / 2 + (i % 3 ? 1.6f : 0.6f)))
			rings.back().push_back(path[i] + Vec3{at.x, 0, at.y});
	}
	return Skinned(rings);
}

/// A brass ferrule is crimped on either end.
static const Part LeadPart("M3_Cavo_AT", {PbrKind::RubberNBR, 0.25f, 0.01f}, [] {
	const auto length = [](const std::vector<Vec3>& path) {
		float sum = 0;
		for (size_t i = 1; i < path.size(); ++i) sum += glm::distance(path[i], path[i - 1]);
		return sum;
	};
	float least = 0, most = 200; // the lead has its length
	for (int i = 0; i < 20; ++i) {
		const float middle = (least + most) / 2;
		(length(Lead(middle)) < HtCableLen ? least : most) = middle;
	}
	std::vector<Vec3> path = Lead(least);
	const auto end = [](Vec3 tip, Vec3 way) {
		return ThinWire(3.4f, {tip, tip + way * 3.f}, 12)
			.With(ThinWire(HtCableDia + 0.2f, {tip + way * 2.5f, tip + way * 10.f}, 16))
			.Of(PbrKind::Brass);
	};
	const Vec3 in = glm::normalize(path[1] - path[0]), out = glm::normalize(path[path.size() - 2] - path.back());
	const Solid ends = end(path.front(), in).With(end(path.back(), out));
	path.front() += in * 7.f, path.back() += out * 7.f;
	std::erase_if(path, [&, first = path.front(), last = path.back()](Vec3 at) {
		return (glm::dot(at - first, in) < -0.01f && glm::distance(at, first) < 8) ||
			   (glm::dot(at - last, out) < -0.01f && glm::distance(at, last) < 8);
	});
	return Plain(ThinWire(HtCableDia, path, 14)).With(ends).With(LeadBoot()).With(ChafingSleeve(path));
});

} // namespace Torvella::Models
