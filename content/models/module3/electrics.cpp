#include "cast.h"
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

} // namespace

static const Part LowTensionBox("M3_Scatola_BT", {PbrKind::PlasticBlack, 0.5f}, [] {
	constexpr float Left = -BtBoxL / 2, Top = BtBoxH - 5, Half = BtBoxW / 2;
	const Outline foot = Rectangle(BtBoxL, BtBoxW).Rounded(4),
				  room = Rectangle(BtBoxL - BoxEarL, Half + BoxInnerWall, {BoxEarL / 2, (BoxInnerWall - Half) / 2})
							 .Rounded(4);
	Solid box = Extrude(foot, 0, BoxEarH, Along::Z) + Extrude(room.Grown(-1), 2, Top + 1, Along::Z, 0.5f);
	const Vec2 hole{Left + 6.5f, 0};
	box -= Cylinder(4.6f, -2, 20, Along::Z, hole);
	// The stator's cable comes in through the wall; its terminals have a chamber behind it.
	constexpr float CableZ = StatorCableZ - BtBoxZ0;
	box -= Cylinder(6.8f, BoxInnerWall - 3.5f, Half + 2, Along::Y, {0, CableZ}, 32) +
		   Cylinder(7.8f, BoxInnerWall - 5, BoxInnerWall - 1.6f, Along::Y, {0, CableZ}, 32);
	box -= Block({-8.5f, -12.5f, CableZ - 2.8f}, {8.5f, BoxInnerWall - 3.4f, CableZ + 2.8f});
	// Hollow below, with the ribs of its moulding.
	const Outline hollow = Rectangle(12, 12).Rounded(1.2f);
	box -= Extrude(hollow.Copies({{-4, -6.9f}, {-4, 6.9f}, {9, -6.9f}, {9, 6.9f}}) +
					   Rectangle(5, 25.8f, {18.7f, 0}).Rounded(1.2f),
				   -1, 3, Along::Z);
	// Lid with its rim, ribs and clip.
	Solid lid =
		Extrude(room, Top, Top + 2.5f, Along::Z) + Extrude(room.Grown(-2.2f), Top + 1, BtBoxH - 0.8f, Along::Z, 8);
	for (const float x : {-4.f, 3.f, 10.f, 17.f})
		lid = lid.With(Extrude(Slot({x, -11}, {x, 2}, 2), BtBoxH - 2, BtBoxH, Along::Z));
	lid = lid.With(Block({2, -Half, Top - 6}, {11, 1.5f - Half, Top + 2}));
	// The loom to the frame plugs in at the end: four tongues in their shroud.
	Solid plug;
	for (int i = 0; i < 4; ++i) {
		const float end = BtBoxL / 2 - 0.2f, y = 4.6f * float(i) - 11.2f;
		const Outline tongue({{end - 4, y - 1.8f},
							  {end - 0.9f, y - 1.8f},
							  {end, y - 1},
							  {end, y + 1},
							  {end - 0.9f, y + 1.8f},
							  {end - 4, y + 1.8f}});
		plug = plug.With(Extrude(tongue - Circle(1.4f, {end - 2, y}, 14), 10, 10.8f, Along::Z).Of(PbrKind::Brass));
	}
	box -= Extrude(Rectangle(6, 19, {10.4f, -4.3f}).Rounded(1.5f), BtBoxL / 2 - 4, BtBoxL / 2 + 5, Along::X);
	const Solid bush = Extrude(Washer(8.5f, 4.4f, hole), -0.01f, BoxEarH + 0.3f, Along::Z).Of(PbrKind::SteelZinc);
	return OnBoxSeat(box.With(lid).With(plug).With(bush));
});

static const Part BoxScrewPart("M3_Vite_BT", {PbrKind::SteelZinc, 0.15f}, [] {
	return FacingFlywheel(SlottedScrew(4, 0.7f, 16, 7, 2.6f), BoxScrew(), BtBoxZ0 + BoxEarH + 0.3f);
});

/// Bent from sheet, with a gusset pressed into the bend.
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
		bracket -= Extrude(Slot(at - Vec2{1, 0}, at + Vec2{1, 0}, 6.6f).Fine(), -50, 0, Along::Z);
	const Outline leg = Rectangle(2 * BracketEnd, y1 - y0, {CoilSeatZ, CoilMiddleY}).Rounded(7);
	for (const float y : CoilStuds)
		bracket -= Cylinder(StudBoss + 0.4f, 70, 90, Along::X, {CoilStudZ, CoilMiddleY + y}, 40);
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

/// Moulded block: the lead's socket on top, its terminals and earth in front, two studs through the bracket.
static const Part IgnitionUnit("M3_Bobina_AT", {PbrKind::PlasticBlack, 0.5f}, [] {
	const float x0 = BendX, x1 = x0 + HtCoilH, y0 = CoilMiddleY - HtCoilL / 2, y1 = y0 + HtCoilL, z0 = CoilZ0,
				z1 = CoilZ0 + HtCoilW;
	const Outline face = Rectangle(HtCoilW, HtCoilL, {-(z0 + z1) / 2, CoilMiddleY}).Rounded(5);
	Solid unit = Pressed(face, x0, x1, 2.5f).Turned(Along::Y, 90);
	const Outline neck = Pen(0, Tower.y - 4)
							 .To(11.5f, Tower.y - 4)
							 .To(11.5f, Tower.y + 0.5f)
							 .ArcTo({8.5f, Tower.y + 3.5f}, -0.9f)
							 .To(8.2f, Tower.y + TowerL)
							 .To(0, Tower.y + TowerL)
							 .Close();
	unit += Lathe(neck, Along::Y, 0, 360, 40).Moved({Tower.x, 0, Tower.z});
	unit -= Cylinder(HtCableDia + 0.3f, Tower.y + 2, Tower.y + 50, Along::Y, {Tower.x, Tower.z});
	for (const float y : {10.f, 14.f, 18.f, 22.f}) // ribs that cool it
		unit -= Extrude(Slot({z0 + 9, y0 + y}, {z1 - 9, y0 + y}, 1.8f), x1 - 1.2f, x1 + 5, Along::X);
	// Its plate: maker, voltage, number.
	const Vec2 middle{(z0 + z1) / 2, y1 - 19};
	const auto print = [&](std::string_view text, float height, float above) {
		return Extrude(Stamped(text, height).Moved(middle + Vec2{0, above}), x1 + 0.3f, x1 + 0.48f, Along::X);
	};
	Solid ink = print("TORVELLA", 3.6f, 4.6f)
					.With(print("12 V", 2.6f, -1.2f))
					.With(print("50.1974", 2.6f, -6))
					.With(Extrude(Rectangle(26, 0.5f, middle + Vec2{0, 1.6f}), x1 + 0.3f, x1 + 0.48f, Along::X))
					.Of(PbrKind::PlasticBlack);
	for (Solid::Face& face : ink.faces) std::fill_n(face.normals, 3, Engine::Right); // ink has no edges
	const Solid plate = Extrude(Rectangle(31, 19, middle).Rounded(1.5f), x1 - 1, x1 + 0.4f, Along::X);
	unit = unit.With(Plain(plate).Of(PbrKind::AluMachined)).With(ink);
	const Solid cap = Lathe(Pen(HtCableDia / 2 + 0.05f, -3)
								.To(8.8f, -3)
								.To(8.8f, 1)
								.To(5.6f, 7)
								.To(4.6f, 7)
								.To(HtCableDia / 2 + 0.05f, 7)
								.Close(),
							Along::Y, 0, 360, 24);
	unit = unit.With(cap.Moved({Tower.x, Tower.y + TowerL, Tower.z}).Of(PbrKind::RubberNBR));
	// Four blades, 6.3 mm, each in its own socket.
	const Outline blade = Outline({{-3.15f, -8}, {-2.2f, -9.2f}, {2.2f, -9.2f}, {3.15f, -8}, {3.15f, 3}, {-3.15f, 3}}) -
						  Circle(1.7f, {0, -5.6f}, 16);
	const Solid socket =
		Extrude(Rectangle(10, 6.4f).Rounded(1), -3.4f, 1) - Block({-3.9f, -5, -1.4f}, {3.9f, -0.6f, 1.4f});
	const Solid terminal = socket.With(Extrude(blade, -0.4f, 0.4f, Along::Z).Of(PbrKind::Brass));
	for (const float z : {10.f, 18.f, 26.f, 34.f}) unit = unit.With(terminal.Moved({x0 + 15, y0, z0 + z}));
	// The nuts press their washers on the bracket, and on the bosses that reach through it.
	const Solid stud = HexBody(8, 1, 5)
						   .With(Thread(5, 0.8f, 4.2f, 7.5f))
						   .With(FlatWasher(12.5f, 5.3f, 1))
						   .Of(PbrKind::SteelZinc)
						   .With(Cylinder(StudBoss, -SheetT, 0, Along::Y, Vec2(0), 40))
						   .Turned(Along::Z, 90);
	for (const float y : CoilStuds) unit = unit.With(stud.Moved({x0 - SheetT, CoilMiddleY + y, CoilStudZ}));
	return unit;
});

/// Shielded: a metal sleeve between two rubber ends, with the lead coming in from the side.
static const Part PlugCap("M3_Pipetta", {PbrKind::RubberNBR, 0.4f}, [] {
	constexpr float R = CapDia / 2, Top = CapY0 + CapH;
	const Lump post = SoftPrism(Circle(CapDia), CapY0 + 18, Top, 2);
	const Lump arm = SoftPrism(Circle(15, {0, ElbowY}), 0, ElbowX, 1, Along::X);
	Solid cap = Cast(Melt({post, arm}, 4), 1.3f, 0.06f);
	cap -= Cylinder(HtCableDia + 0.7f, 12, 60, Along::X, {0, ElbowY}) + Cylinder(12.6f, 190, 222, Along::Y, Vec2(0)) +
		   Cylinder(6.6f, 190, 226, Along::Y, Vec2(0));
	const Outline sleeve =
		Pen(R - 3, CapY0 + 7).To(R - 0.6f, CapY0 + 7).To(R - 0.6f, CapY0 + 20).To(R - 3, CapY0 + 20).Close();
	const Outline skirt = Pen(6.5f, CapY0)
							  .To(R - 1, CapY0)
							  .ArcTo({R, CapY0 + 1.5f}, 0.3f)
							  .To(R, CapY0 + 7)
							  .To(R - 0.8f, CapY0 + 8.5f)
							  .To(7.5f, CapY0 + 8.5f)
							  .To(7.5f, CapY0 + 22)
							  .To(6.5f, CapY0 + 22)
							  .Close();
	// Where the lead comes in a boot with rings, round which it can bend.
	const Outline boot = Pen(HtCableDia / 2 + 0.35f, -7)
							 .To(8.2f, -7)
							 .To(8.2f, -3)
							 .To(6.6f, -2.2f)
							 .To(7.2f, -1)
							 .To(6.1f, 0)
							 .To(6.6f, 1.2f)
							 .To(5.5f, 2.2f)
							 .To(5.8f, 3.6f)
							 .To(HtCableDia / 2 + 0.35f, 4)
							 .Close();
	const Solid resistance = Extrude(Stamped("5", 6), 0, 0.35f, Along::Z); // kiloohms
	return cap.With(Plain(Lathe(sleeve, Along::Y, 0, 360, 48)).Of(PbrKind::Nickel))
		.With(Lathe(skirt, Along::Y, 0, 360, 48))
		.With(resistance.Moved({0, CapY0 + 38, -R}))
		.With(Lathe(boot, Along::Y, 0, 360, 36).Turned(Along::Z, -90).Moved({ElbowX, ElbowY, 0}));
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
				  {Tower.x, Tower.y + TowerL + 6, Tower.z},
				  {Tower.x, Tower.y + 3, Tower.z}},
				 4);
}
/// Both ends are stripped: copper, its insulation, the sheath.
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
		const Solid core = Plain(Wire(1.8f, {tip, tip + way * 8.f})).Of(PbrKind::Copper);
		return core.With(Plain(Wire(4.4f, {tip + way * 3.5f, tip + way * 10.f})).Of(PbrKind::Ceramic));
	};
	const Vec3 in = glm::normalize(path[1] - path[0]), out = glm::normalize(path[path.size() - 2] - path.back());
	const Solid ends = end(path.front(), in).With(end(path.back(), out));
	path.front() += in * 7.f, path.back() += out * 7.f;
	std::erase_if(path, [&, first = path.front(), last = path.back()](Vec3 at) {
		return (glm::dot(at - first, in) < -0.01f && glm::distance(at, first) < 8) ||
			   (glm::dot(at - last, out) < -0.01f && glm::distance(at, last) < 8);
	});
	SweepOptions options;
	options.round = true;
	return Sweep(Circle(HtCableDia, Vec2(0), 18), path, options).With(ends);
});

} // namespace Torvella::Models
