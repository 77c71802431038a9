/*
 * Builds a test bench from simple shapes: a cabinet with instruments and a desk in front, a switch
 * box and a chart behind, a lead at its side, a fan, and guards for a roller. AddDyno makes one
 * fitting and hands it to each part in turn, while the roller gets a fitting of its own, modelled
 * about its own axis. The parts line up through the cabinet's constants and the floor's height,
 * and a Side gives a face its own flat coordinates.
 */
#include "hardware.h"

/// The dyno, in the frame of its station: the origin is on the lift's deck above the roller.
namespace Torvella::Models::Stations {

namespace {

constexpr double Floor = -120;
constexpr Point3 Cabinet{900, 550, -400}, CabinetSize{350, 1100, 250};
// The skin stands 9 mm outside the 350 by 250 body, which puts the front at z -266 and the sides
// at x 716 and 1084. AddBack writes the same 134 out again, so both have to change together.
constexpr double CabinetFront = Cabinet.z + 134, CabinetHalf = 184; // of its skin
constexpr Colour Oxblood{0.39f, 0.175f, 0.145f};
constexpr Colour GreenLight{0.25f, 0.8f, 0.3f}, AmberLight{0.95f, 0.55f, 0.1f};

/// Leans back a little, under a visor.
void AddInstruments(Item& dyno) {
	constexpr float Front = CabinetFront;
	const Outline head({{Front - 20, 830}, {Front + 62, 830}, {Front + 14, 1102}, {Front - 20, 1102}});
	dyno.Add(Enamel, SidePlate(head, Cabinet.x, 356, 5), Parchment);
	dyno.Add(Enamel, Bar({Cabinet.x, 1108, Cabinet.z + 34}, {392, 26, 356}, 10), Oxblood);
	// Set on the middle of the outline's slanting edge: 966 is halfway from 830 to 1102, and 38
	// from 62 to 14. The lean is atan(48 / 272), about 10 degrees. If the outline changes, these
	// must follow.
	const Side slope{dyno, {Cabinet.x, 966, CabinetFront + 38}, {10, 180, 0}};
	const Side panel = slope.Panel({0, 0}, {322, 226}, 3, Graphite);
	panel.Screws({302, 206});
	panel.Dial({-78, 22}, 128, "GIRI", 205);
	panel.Dial({78, 22}, 128, "CV", 160);
	panel.Paint(Rectangle(104, 36, {0, -80}), Coal);
	dyno.Add(Glow, panel.Put(Lettering("00.0", 22), {0, -91}, 1.2), AmberLight);
	panel.Pilot({-100, -80}, GreenLight);
	panel.Pilot({100, -80}, AmberLight * 0.5f);
}

void AddDesk(Item& dyno) {
	constexpr float Front = CabinetFront;
	const Outline desk({{Front - 20, 690},
						{Front + 30, 690},
						{Front + 170, 742},
						{Front + 170, 772},
						{Front + 60, 827},
						{Front - 20, 827}});
	dyno.Add(Enamel, SidePlate(desk, Cabinet.x, 384, 7), Oxblood);
	// Found in the same way as the instruments' slope, here between (170, 772) and (60, 827): 110
	// back for 55 up is 63.43 degrees from upright.
	const Side slope{dyno, {Cabinet.x, 799.5, CabinetFront + 115}, {63.43f, 180, 0}};
	const Side keys = slope.Panel({0, 0}, {340, 98}, 2, Parchment);
	for (const float x : {-135.f, -100.f, -65.f}) keys.Switch({x, 0});
	keys.Knob({-5, 0}, 36, Coal);
	keys.Knob({52, 0}, 24, {0.2f, 0.5f, 0.25f});
	keys.Paint(Circle(72, {122, 0}, 16), Mustard);
	keys.Knob({122, 0}, 40, ToolRed);
	const Side lip{dyno, {Cabinet.x, 757, CabinetFront + 170}, Side::Front};
	lip.Mark(Trace::Hands, {-130, 11}, {130, 11}, 70);
}

void AddCabinet(Item& dyno) {
	dyno.Add(Enamel, Sleeve(Cabinet, CabinetSize, 12), Oxblood);
	// The cabinet's lower edge is at y 0, so this plinth fills the 120 mm down to the floor.
	dyno.Add(Enamel, Bar({Cabinet.x, Floor / 2, Cabinet.z}, {350, -Floor, 250}), Graphite);
	const Side front{dyno, {Cabinet.x, 0, CabinetFront}, Side::Front};
	front.Sign("BANCO PROVA", {0, 618}, {324, 60}, 28);
	const Side door = front.Panel({0, 310}, {300, 520}, 7, Oxblood);
	door.Louvres({0, -70}, 210, 7, Oxblood);
	door.Handle({116, 60}, {116, 190});
	door.Paint(Outline({{-72, 90}, {22, 90}, {-25, 174}}), Mustard * 1.15f);
	door.Paint(Outline({{-18, 150}, {-36, 120}, {-26, 120}, {-31, 98}, {-13, 127}, {-23, 127}}), Coal, 1);
	door.Mark(Trace::Knocks, {-140, -252}, {140, -252}, 170, 0.7f);
	door.Mark(Trace::Rust, {-150, -310}, {60, -310}, 90, 0.8f);
	for (const float y : {130.f, 490.f})
		dyno.Add(Metal, Rod(front.At({-154, y - 25}, 5), front.At({-154, y + 25}, 5), 13, 8), Dull);

	const Side sides[] = {{dyno, Cabinet + X * CabinetHalf, Side::PlusX},
						  {dyno, Cabinet - X * CabinetHalf, Side::MinusX}};
	for (const Side& side : sides) {
		const Side lid = side.Panel({0, 0}, {206, 980}, 3, Oxblood);
		lid.Screws({180, 950});
		lid.Louvres({0, 410}, 140, 5, Oxblood);
	}
	AddContact(dyno, {Cabinet.x, Floor, Cabinet.z}, {350, 250});
}

/// The mains come in through a switch box; above it hang the sheets of the last runs.
void AddBack(Item& dyno) {
	const Side back{dyno, {Cabinet.x, 0, Cabinet.z - 134}, Side::Back};
	const Side hatch = back.Panel({0, 220}, {290, 340}, 4, Graphite * 1.3f);
	hatch.Screws({260, 310}, 12);
	hatch.Louvres({0, 100}, 210, 9, Graphite * 1.3f);
	const Side box = back.Panel({-60, 540}, {150, 180}, 60, Dull * 0.75f);
	box.Paint(Rectangle(96, 96), Mustard);
	box.Knob({0, 0}, 50, Coal);
	dyno.Add(
		Matt,
		Cable({box.At({0, -85}, -30), box.At({-60, -170}, -30), box.At({-104, -330}, -44), box.At({-100, -640}, -50)},
			  16),
		Coal);

	const Side board = back.Panel({10, 870}, {230, 320}, 6, Carton);
	board.Paint(Rectangle(200, 270, {0, -10}).Turned(2), Ivory * 0.9f);
	// Taking away the same rectangle shifted by (5, 5) leaves a 5 mm strip at the left and at the
	// bottom: the two axes of a chart.
	board.Paint(Rectangle(160, 200, {0, -20}) - Rectangle(160, 200, {5, -15}), Coal, 1);
	const Outline power({{-70, -100}, {-20, -60}, {20, 40}, {45, 56}, {75, 0}, {75, -120}, {-70, -120}});
	// The same trick with a shift straight down leaves a band 12 mm high along the top, which
	// makes the curve.
	board.Paint(power - power.Moved({0, -12}), ToolRed, 1);
	dyno.Add(Metal, board.Put(Bar(Point3(0), {90, 30, 20}, 4), {0, 138}), Dull);
}

/// The lead of the rev counter, coiled on a hook, with its clip.
void AddLead(Item& dyno) {
	constexpr double HookX = Cabinet.x - CabinetHalf, HookY = 660;
	dyno.Add(Metal, Hose({{HookX, HookY, -370}, {HookX - 60, HookY, -370}, {HookX - 72, HookY + 26, -370}}, 9, 6),
			 Bright);
	std::vector<Point3> lead{{HookX, 790, -320}, {HookX - 34, 760, -330}};
	for (const double loop : {0.0, 1.0}) {
		// The second loop hangs 22 mm further out and 50 mm lower, so that the two don't run
		// through each other.
		const double x = HookX - 20 - 22 * loop, low = 300 - 50 * loop;
		lead.insert(lead.end(), {{x, HookY + 10, -370}, {x - 6, 480, -450}, {x - 24, low, -370}, {x - 22, 480, -280}});
	}
	lead.insert(lead.end(), {{HookX - 56, HookY + 10, -370}, {HookX - 66, 560, -420}, {HookX - 70, 430, -420}});
	dyno.Add(Matt, Cable(lead, 11), Coal);
	// Spans y 355 to 435, and so hides the end of the lead at 430.
	dyno.Add(Enamel, Bar({HookX - 70, 395, -420}, {22, 80, 30}, 6), Mustard);
}

/// In place of the wind on the road: a drum on a cradle, blowing at the engine.
void AddFan(Item& dyno) {
	constexpr Point3 Foot{1370, Floor, -230};
	constexpr double R = 190, Height = 260;
	// Both share the foot and the turn, but the 8 degree tilt is the drum's alone and is taken
	// about the axle, so the legs stay level.
	const Side stand{dyno, Foot, {0, 140, 0}}, drum{dyno, Foot + Y * Height, {8, 140, 0}};
	const auto add = [&](Surface surface, Skin skin, Colour colour) {
		dyno.Add(surface, drum.Put(std::move(skin), Vec2(0)), colour);
	};
	add(Enamel,
		Turned({{R - 6, -90}, {R + 10, -90}, {R, -76}, {R, 76}, {R + 10, 90}, {R - 6, 90}, {R - 6, -90}}, Point3(0), -Z,
			   24),
		Oxblood);
	add(Enamel, Rod(Z * 110.0, Z * -40.0, 110, 14), Graphite);
	// Pitched about its own length first and turned about the hub afterwards, so that the five
	// blades keep the same pitch. The tip reaches 128 + 50 = 178, inside the drum's 184.
	const Skin blade = Placed(Cutout(Hull({60, 0}, 44, {128, 0}, 100).Coarse(2)), Point3(0), {24, 0, 0});
	for (int i = 0; i < 5; ++i) add(Enamel, Placed(blade, Z * -20.0, {0, 0, 72 * i}), Dull * 0.85f);
	for (const double r : {60.0, 102.0, 144.0})
		add(Metal, Turned({{r + 2.5, 90}, {r - 2.5, 92}}, Point3(0), -Z, 20), Bright);
	// Three points 120 degrees apart, each joined to its opposite, give six spokes.
	for (const Vec2 end : OnCircle(3, R, 30)) add(Metal, Hose({{end, -92}, {-end, -92}}, 5, 4), Bright);
	for (const float x : {-215.f, 215.f}) {
		const Point3 axle = stand.At({x, Height});
		dyno.Add(Enamel, Hose({stand.At({x, 11}, 150), axle, stand.At({x, 11}, -150)}, 22, 8), Graphite);
		dyno.Add(Enamel, Rod(stand.At({x * 0.85f, Height}), stand.At({x * 1.13f, Height}), 44), Coal);
	}
	for (const double off : {-150.0, 150.0})
		dyno.Add(Enamel, Hose({stand.At({-215, 11}, off), stand.At({215, 11}, off)}, 22, 8), Graphite);
	// Starts at the rear end of the hub. The last four points are in the station's frame, and the
	// final one lies 4 mm inside the cabinet's skin at x 1084.
	dyno.Add(Matt,
			 Cable({drum.At({0, 0}, -110),
					stand.At({0, 120}, -210),
					{1440, Floor + 6, -440},
					{1250, Floor + 6, -520},
					{1140, Floor + 20, -440},
					{1080, 90, -420}},
				   10),
			 Coal);
	for (const double off : {-150.0, 150.0})
		for (const float x : {-215.f, 215.f}) AddContact(dyno, stand.At({x, 0}, off), {16, 16});
	drum.Mark(Trace::Knocks, {-150, 120}, {150, 120}, 190, 0.85f);
}

/// Its axis is y. Grooves give the tyre its grip, and show that it turns.
void AddRoller() {
	constexpr int Grooves = 40;
	Item& roller = NewFitting("Rullo_banco_prova");
	roller.Add(Metal, Turned({{0, -302}, {101, -302}, {101, 302}, {0, 302}}, Point3(0), Y, Grooves), Dull);
	// Lies 0.3 mm over the metal, and the grooves another 0.3 over this, so that no two surfaces
	// coincide and flicker.
	roller.Add(Metal, Turned({{101.3, -48}, {101.3, 48}}, Point3(0), Y, Grooves), Graphite); // rubber from the tyre
	for (int i = 0; i < Grooves; ++i)
		Side{roller, Point3(0), {0, 360.f * float(i) / Grooves, 0}}.Paint(Rectangle(4, 540), Graphite, 101.6);
}

void AddRollerGuards(Item& dyno) {
	for (const double way : {-1.0, 1.0}) {
		const Outline cap = Circle(230, {0, -60}, 40) & Rectangle(300, 100, {0, 48});
		// A width of 36 about 322 runs from 304 to 340: 2 mm clear of a centred roller's end at
		// 302, and flush with the ends of the 680 mm bar.
		dyno.Add(Enamel, SidePlate(cap, way * 322, 36, 5), Oxblood);
		dyno.Add(Enamel, Bar({0, 2, way * 122}, {680, 8, 40}), Mustard);
		const Side strip{dyno, {0, 6, way * 122}, Side::Top};
		// The last stripe starts at 256 and ends at 316, short of the bar's end at 340.
		for (float x = -320; x < 300; x += 72)
			strip.Paint(Outline({{x, -18}, {x + 32, -18}, {x + 60, 18}, {x + 28, 18}}), Coal);
	}
}

} // namespace

void AddDyno() {
	Item& dyno = NewFitting("STATION_banco_prova");
	AddCabinet(dyno);
	AddBack(dyno);
	AddInstruments(dyno);
	AddDesk(dyno);
	AddLead(dyno);
	AddFan(dyno);
	AddRollerGuards(dyno);
	AddRoller();
}

} // namespace Torvella::Models::Stations
