#include "places.h"

/// Carburettor with a flat slide. All of it is drawn on the manifold's end: y = the way of the air,
/// backwards; z = from the float bowl to the cable; the origin is the middle of the bore where the manifold ends.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float SlideY = 25;                               // middle of slide and bowl
constexpr float BowlTopZ = -19, BowlZ0 = BowlTopZ - BowlH; // the bowl's joint and its bottom
constexpr float TowerZ = 38, TopZ = BowlZ0 + CarbH;        // the cover's joint, and the end of its elbow
constexpr float SocketDia = ClampDia - 1.6f;               // under the clamp
constexpr float SlideWidth = 24, SlideDepth = 11, SlideZ0 = -9.4f, SlideZ1 = 25;
constexpr float PocketZ = 10; // bottom of the pocket in the slide, where its spring stands
constexpr float MainJetZ = -31, IdleJetZ = -25, IdleJetY = 38; // where the jets' heads bear
constexpr float RoofZ = BowlTopZ + 2.8f;                       // the float chamber's ceiling
constexpr float BowlScrewX = 30.5f, EarT = 4;
constexpr Vec2 Centre{0, SlideY};

/// With a groove at either end, in which a rib of the body guides it.
Outline SlideShape() {
	const Outline groove = Rectangle(3.4f, 2.6f);
	return Rectangle(SlideWidth, SlideDepth, Centre).Rounded(2) -
		   groove.Copies({Centre + Vec2{SlideWidth / 2, 0}, Centre - Vec2{SlideWidth / 2, 0}});
}
/// The joint of body and bowl, seen along z.
Outline BowlJoint() {
	return (Circle(BowlDia + 2, Centre) + Hull({-BowlScrewX, SlideY}, 9, {BowlScrewX, SlideY}, 9))
		.Rounded(0, 5)
		.Coarse(0.1f);
}
Outline LidJoint() { return Rectangle(37, 31, Centre).Rounded(6).Coarse(0.08f); }
std::vector<Vec2> BowlScrews() { return {{BowlScrewX, SlideY}, {-BowlScrewX, SlideY}}; }
std::vector<Vec2> LidScrews() { return {{13.5f, SlideY + 11}, {-13.5f, SlideY - 11}}; }

/// A screw that is turned by hand or with a driver, on its spring: along its own y, the head outside.
Solid AdjustingScrew(float length) {
	constexpr int Steps = 9, Turns = 4;
	std::vector<Vec3> coil;
	for (int i = 0; i <= Steps * Turns; ++i) {
		const Vec2 at = Polar(2.5f, 360.f * float(i) / Steps);
		coil.push_back({at.x, -0.4f - (length - 1) * float(i) / (Steps * Turns), at.y});
	}
	const Solid screw = SlottedHead(7.4f, 3.8f, 16).With(Cylinder(3.4f, -length - 2, 0.5f, Along::Y, Vec2(0), 10));
	return Plain(screw).Of(PbrKind::Brass).With(ThinWire(1, coil, 4).Of(PbrKind::AluMachined));
}

/// Die-cast: smooth faces, straight edges, thin ribs.
Solid RawBody() {
	constexpr float Seat = SocketDia / 2 - 0.12f, Barrel = 14.5f;
	const Outline turned = Pen(0, MouthY)
							   .To(Seat, MouthY)
							   .To(Seat, -4)
							   .To(Seat + 1.6f, -4)
							   .To(Seat + 1.6f, 0.5f)
							   .ArcTo({Barrel, 4}, -1.2f)
							   .To(Barrel, 40)
							   .ArcTo({FilterInlet / 2 - 3, FilterY - 5.5f}, -2.6f)
							   .To(FilterInlet / 2, FilterY - 5)
							   .To(FilterInlet / 2, FilterY)
							   .To(0, FilterY)
							   .Close();
	Solid body = Lathe(turned, Along::Y, 0, 360, 40);
	// The slide's tower with its flange and ribs.
	body += Extrude(Rectangle(29.5f, 17.5f, Centre).Rounded(3.5f).Coarse(0.08f), -4, TowerZ - 2, Along::Z);
	body += Extrude(LidJoint(), TowerZ - 4.5f, TowerZ, Along::Z);
	const Outline rib(
		{{10, SlideY}, {TowerZ - 4, SlideY}, {TowerZ - 4, SlideY + 14.5f}, {17, SlideY + 9.5f}, {10, SlideY + 9.5f}});
	for (const float x : {-9.f, 9.f}) body += Extrude(rib, x - 1.2f, x + 1.2f, Along::X);
	// The float chamber's roof.
	body += Extrude(BowlJoint(), BowlTopZ, BowlTopZ + 4, Along::Z);
	body += Cone(46, 33, BowlTopZ + 3.5f, -3, Along::Z, Centre, 40);
	body -= Block({-60, -6, -60}, {60, FilterY - 5.1f, BowlTopZ}); // room for the bowl
	// Choke, fuel inlet, idle stop, mixture screw.
	body += Extrude(Hull({10, 36}, 10, {21, 36}, 12).Coarse(0.08f), BowlTopZ + 2, 6, Along::Z) +
			Cylinder(12, 5, 12.5f, Along::Z, {21, 36}, 20);
	body += Cylinder(9.5f, -32, 0, Along::X, {-11.5f, SlideY + 12}, 18);
	body += Cylinder(8.4f, 12, 19.8f, Along::X, {14, SlideY}, 18);
	body += Cylinder(8, -21, -6, Along::X, {8, 3}, 18);
	return body;
}

} // namespace

/// Bore, socket, trumpet and the slide's way; four slots let the clamp close the socket.
static Solid Bored(Solid body) {
	const float bore = ManId / 2, socket = BocchOd / 2 + 0.05f;
	const Outline way = Pen(0, MouthY - 2)
							.To(socket + 1.5f, MouthY - 2)
							.To(socket, MouthY + 1)
							.To(socket, 3.1f)
							.To(bore, 3.1f)
							.To(bore, 42)
							.ArcTo({FilterInlet / 2 - 5, FilterY - 1}, -2.8f)
							.To(FilterInlet / 2 - 5, FilterY + 1)
							.To(0, FilterY + 1)
							.Close();
	body -= (Lathe(way, Along::Y, 0, 360, 40) + Extrude(SlideShape().Grown(0.15f, true), SlideZ0, TowerZ + 5, Along::Z))
				.Of(PbrKind::AluMachined);
	body -= Block({-0.8f, MouthY - 1, 8}, {0.8f, -5, 30}).Turned(Along::Y, 45).Around(4, Along::Y);
	// Faces of the joints, the chamber's ceiling, ways of the fuel up from the jets, threads of bowl and lid.
	body = body.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) {
		return (normal.z < -0.9f && at.z < BowlTopZ + 0.1f) || (normal.z > 0.9f && at.z > TowerZ - 0.1f) ||
			   (normal.y > 0.9f && at.y > FilterY - 0.1f);
	});
	body -= Cylinder(BowlDia - 7, BowlTopZ - 1, RoofZ, Along::Z, Centre, 32);
	Solid holes = Cylinder(3.2f, RoofZ - 2, 0, Along::Z, Centre, 12)
					  .With(Cylinder(3.4f, RoofZ - 2, -10.5f, Along::Z, {0, IdleJetY}, 12));
	for (const Vec2 at : BowlScrews()) holes = holes.With(Cylinder(3.9f, BowlTopZ - 2, BowlTopZ + 6, Along::Z, at, 14));
	for (const Vec2 at : LidScrews()) holes = holes.With(Cylinder(3.9f, TowerZ - 7, TowerZ + 2, Along::Z, at, 14));
	return body - holes.Of(PbrKind::AluMachined);
}

/// Posts that carry the jets into the bowl, the float's hinge and the seat of its needle.
static Solid ChamberFittings() {
	const auto post = [](Vec2 at, float diameter, float from, float thread) {
		const float r = diameter / 2, bore = thread / 2 + 0.05f, top = RoofZ + 0.5f - from;
		const Solid upright =
			Spun({{bore, 0.3f}, {bore + 0.3f, 0}, {r - 0.3f, 0}, {r, 0.3f}, {r + 0.75f, top}, {bore, top}}, 18,
				 Ends::Joined);
		return FacingFlywheel(upright, at, from);
	};
	const Solid lug = Block({-1.3f, 2.3f, BowlTopZ - 5}, {1.3f, 7.35f, RoofZ + 0.5f});
	const Solid seat = FacingClutch(Extrude(Hexagon(7) - Circle(2.4f, Vec2(0), 12), 0, 2.6f), {0, 11.5f}, RoofZ + 0.2f);
	return post(Centre, 10.5f, MainJetZ, 5)
		.With(post({0, IdleJetY}, 7.5f, IdleJetZ, 4))
		.With(lug.Copies({{5.5f, 0, 0}, {-5.5f, 0, 0}}))
		.With(Cylinder(1.6f, -8, 8, Along::X, {BowlTopZ - 3, 3.5f}, 12).Of(PbrKind::AluMachined))
		.With(seat.Of(PbrKind::Brass));
}

/// Idle stop, mixture screw, the choke's lever, the fuel's inlet, and the bore's size cast on the tower.
static Solid OuterFittings() {
	const Outline arm = Hull({21, 36}, 9, {33, 47}, 6).Coarse(0.08f) - Circle(2.6f, {33, 47}, 12);
	const Solid choke = Extrude(arm, 12.5f, 14, Along::Z).With(FacingFlywheel(SlottedHead(6.5f, 2, 14), {21, 36}, 14));
	const Solid barb = Spun(
		{{2.6f, 3}, {2.6f, 8.7f}, {3.4f, 9}, {2.6f, 12.2f}, {3.4f, 12.6f}, {2.4f, 16}, {1.6f, 16}, {1.5f, 10}}, 14);
	const Solid inlet = Extrude(Hexagon(9), 0, 3.5f).With(barb).Turned(Along::Z, 90).Moved({-32, SlideY + 12, -11.5f});
	const Solid size = Extrude(Stamped("19", 9).MirroredX().Grown(0.25f, true).Coarse(0.15f).Moved({0, 24}),
							   SlideY - 9.9f, SlideY - 8);
	return AdjustingScrew(9)
		.Turned(Along::Z, -90)
		.Moved({28, SlideY, 14})
		.With(AdjustingScrew(8).Turned(Along::Z, 90).Moved({-29, 3, 8}))
		.With(Plain(choke).Of(PbrKind::AluMachined))
		.With(inlet.Of(PbrKind::Brass))
		.With(size);
}

static const Part Body("M3_Carburatore", {PbrKind::AluCast, 0.45f, 0.03f}, [] {
	return OnManifold(Bored(Plain(RawBody())).With(ChamberFittings()).With(OuterFittings()));
});

/// A steel band, bent outwards into two ears that its screw pulls together.
static const Part Clamp("M3_Fascetta", {PbrKind::SteelZinc, 0.2f, 0.006f}, [] {
	constexpr float From = MouthY + 2, To = From + 8, Middle = (From + To) / 2, T = 1.2f;
	constexpr float Inner = SocketDia / 2, Outer = Inner + T, Gap = 2.2f, Bend = 2.5f, Top = Inner + 13;
	// Half of it, the ears upwards; the band runs round from below.
	const auto half = [&] {
		const float x = Gap + Bend, outside = std::sqrt((Outer + Bend) * (Outer + Bend) - (x + T) * (x + T));
		const float degrees = std::atan2(outside, x + T) * Engine::RadToDeg;
		const Vec2 centre{x + T, outside};
		Outline::Ring ring;
		constexpr int Round = 24, Corner = 4;
		for (int i = 0; i <= Round; ++i) ring.push_back(Polar(Inner, -90 + (90 + degrees) * float(i) / Round));
		for (int i = 0; i <= Corner; ++i)
			ring.push_back(centre + Polar(Bend + T, 180 + degrees - degrees * float(i) / Corner));
		ring.push_back({Gap, Top});
		ring.push_back({Gap + T, Top});
		for (int i = Corner; i >= 0; --i)
			ring.push_back(centre + Polar(Bend, 180 + degrees - degrees * float(i) / Corner));
		for (int i = Round; i >= 0; --i) ring.push_back(Polar(Outer, -90 + (90 + degrees) * float(i) / Round));
		return Outline(ring);
	}();
	const float screwZ = Inner + 8.5f;
	Solid clamp = Extrude(half + half.MirroredX(), From, To);
	clamp -= Cylinder(5.2f, -10, 10, Along::X, {screwZ, Middle}, 16);
	const Solid screw = HexScrew(5, 0.8f, 13, 8, 3.5f).Turned(Along::Z, -90).Moved({Gap + T, Middle, screwZ});
	const Solid nut = HexBody(8, 0, 4).Turned(Along::Z, 90).Moved({-Gap - T, Middle, screwZ});
	return OnManifold(clamp.With(screw).With(nut));
});

// Jets: the number of their bore stands on the head, the thread holds them in their post.

static Solid JetNose(float thread, float threadLength) {
	const Outline tip = Pen(0.7f, 0).To(thread / 2 - 0.6f, 0).To(thread / 2 - 0.9f, 0.8f).To(0.7f, 0.8f).Close();
	return Thread(thread, 0.5f, 0, threadLength)
		.With(Lathe(tip, Along::Y, 0, 360, 24).Moved({0, threadLength - 0.05f, 0}));
}
static const Part MainJet("M3_Getto_Massimo", {PbrKind::Brass, 0.1f, 0.004f}, [] {
	constexpr float Head = 3.6f;
	const Outline drilling = Pen(0, -Head - 1)
								 .To(1.3f, -Head - 1)
								 .To(1.05f, -Head)
								 .To(JetMain / 200.f, 0.9f - Head)
								 .To(JetMain / 200.f, -0.6f)
								 .To(0, -0.6f)
								 .Close();
	// The slot runs from flat to flat.
	Solid head = HexBody(6, -Head, 0).Turned(Along::Y, 30) - Lathe(drilling, Along::Y, 0, 360, 28);
	const Solid slot = Block({-4, -Head - 1, -0.4f}, {4, 0.7f - Head, 0.4f});
	// Seen from below.
	const Outline number = Stamped(std::to_string(JetMain), 0.95f).MirroredX().Moved({0, 1.95f});
	head -= slot.With(Extrude(number, -Head - 1, 0.2f - Head));
	return OnManifold(FacingFlywheel(Plain(head.With(JetNose(5, 5.8f))), Centre, MainJetZ));
});
/// Longer, with cross holes where the air joins the fuel.
static const Part IdleJet("M3_Getto_Minimo", {PbrKind::Brass, 0.1f, 0.004f}, [] {
	constexpr float Head = 3, Radius = 2.75f, Bore = JetIdle / 200.f;
	const Outline section = Pen(Bore, 0.7f - Head)
								.To(0.7f, -Head)
								.To(Radius - 0.3f, -Head)
								.To(Radius, 0.3f - Head)
								.To(Radius, 0)
								.To(Bore, 0)
								.Close();
	Solid head = Lathe(section, Along::Y, 0, 360, 40) - Block({-4, -Head - 1, -0.3f}, {4, 0.7f - Head, 0.3f});
	const Outline number = Stamped(std::to_string(JetIdle), 0.85f).MirroredX().Moved({0, 1.5f});
	head -= Extrude(number, -Head - 1, 0.18f - Head);
	const Outline tube =
		Pen(0.5f, 3).To(1.3f, 3).To(1.3f, 4.6f).To(1.05f, 5).To(1.05f, 13).To(0.85f, 13.4f).To(0.5f, 13.4f).Close();
	Solid stem = Lathe(tube, Along::Y, 0, 360, 24);
	for (const float y : {6.5f, 8.5f, 10.5f})
		stem -= Cylinder(0.7f, -3, 3, Along::Z, {0, y}, 12) + Cylinder(0.7f, -3, 3, Along::X, {0, y}, 12);
	return OnManifold(
		FacingFlywheel(Plain(head.With(Thread(4, 0.5f, -0.2f, 3.9f)).With(stem)), {0, IdleJetY}, IdleJetZ));
});

/// Two cans, each soldered from two pressed halves of thin brass, on an arm that swings on the body's pin.
static const Part Float("M3_Galleggiante", {PbrKind::Brass, 0.25f, 0.01f}, [] {
	constexpr float Top = BowlTopZ - 5.5f, Bottom = BowlZ0 + 7, Seam = (Top + Bottom) / 2, ArmT = 0.8f;
	const Outline half = (Circle(BowlDia - 10.5f, Centre) & Rectangle(30, 60, {15 + 7.5f, SlideY})).Rounded(4);
	constexpr float Edge = 2.6f, Overlap = 0.3f; // the upper half grips round the lower one
	const Solid upper = Pressed(half, Seam - 1.2f, Top, Edge, 4);
	const Solid lower = Pressed(half.Grown(-Overlap), 0, Seam - Bottom, Edge, 4).Mirrored(Along::Z).Moved({0, 0, Seam});
	const Solid solder = Extrude(half.Grown(0.12f), Seam - 1.5f, Seam - 0.9f, Along::Z).Of(PbrKind::Nickel);
	const Solid can = upper.With(lower).With(solder);
	// The arm: one piece of sheet, its ends on the cans, its tongue under the inlet's needle, two ears bent up round
	// the pin.
	const Outline leg = Hull({4, 6}, 5, {12, 11}, 6) + Hull({12, 11}, 6, {12.5f, 22}, 6);
	const Outline sheet =
		(leg + leg.MirroredX() + Rectangle(9, 8, {0, 6.5f}) + Slot({0, 8}, {0, 13}, 5)).Rounded(0.8f, 1.2f);
	Solid arm = Extrude(sheet, Top - 0.6f, Top - 0.6f + ArmT, Along::Z);
	const Outline ear = Hull({BowlTopZ - 3, 3.5f}, 4.2f, {Top, 5}, 4) - Circle(1.8f, {BowlTopZ - 3, 3.5f});
	for (const float x : {-3.8f, 3.0f}) arm = arm.With(Extrude(ear, x, x + ArmT, Along::X));
	// Solder where the arm meets the cans.
	for (const float x : {-12.5f, 12.5f})
		arm = arm.With(Cone(4, 2, Top + 0.1f, Top + 0.6f, Along::Z, {x, 20}, 20).Of(PbrKind::Nickel));
	return OnManifold(can.With(can.Mirrored(Along::X)).With(arm));
});

/// Die-cast cup with the drain plug in its bottom.
static const Part Bowl("M3_Vaschetta", {PbrKind::AluCast, 0.4f, 0.02f}, [] {
	constexpr float R = BowlDia / 2, Floor = BowlZ0 + 3.4f;
	const Outline outside = Pen(0, Floor)
								.To(R - 6, Floor)
								.ArcTo({R - 1.6f, Floor + 4.4f}, 1.3f)
								.To(R - 1.4f, BowlTopZ - 5.4f)
								.ArcTo({R, BowlTopZ - 3.4f}, -0.5f)
								.To(R, BowlTopZ)
								.To(0, BowlTopZ)
								.Close();
	Solid bowl = Lathe(outside, Along::Z, 0, 360, 48).Moved({Centre, 0});
	Solid ears;
	for (const Vec2 at : BowlScrews())
		ears = ears.With(Extrude(Hull(at, 9, Centre + 0.6f * (at - Centre), 17), BowlTopZ - EarT, BowlTopZ, Along::Z) -
						 Extrude(Circle(BowlDia - 8, Centre), BowlTopZ - 9, BowlTopZ + 1, Along::Z));
	bowl += ears;
	// On the bottom a boss for the plug, held by ribs.
	Solid bottom = Cone(13, 14.5f, BowlZ0 + 2, Floor + 1, Along::Z, Vec2(0), 24);
	const Outline rib(
		{{Floor + 0.5f, 4}, {Floor + 0.5f, R - 7}, {Floor - 0.9f, R - 8}, {BowlZ0 + 2.3f, 6.5f}, {BowlZ0 + 2.3f, 4}});
	for (int i = 0; i < 4; ++i) bottom += Extrude(rib, -1.1f, 1.1f, Along::X).Turned(Along::Z, 45 + 90.f * float(i));
	bowl += bottom.Moved({Centre, 0});
	const Outline room = Pen(0, Floor + 2.2f)
							 .To(R - 7, Floor + 2.2f)
							 .ArcTo({R - 3.4f, Floor + 6}, 1.2f)
							 .To(R - 2.8f, BowlTopZ + 1)
							 .To(0, BowlTopZ + 1)
							 .Close();
	bowl -= Lathe(room, Along::Z, 0, 360, 48).Moved({Centre, 0});
	// A groove holds the joint's ring; the main jet dips into a well that stays full in every bend.
	bowl -= Lathe(Rectangle(1.1f, 2, {R - 1.4f, BowlTopZ}), Along::Z, 0, 360, 48).Moved({Centre, 0});
	const Outline well = Pen(4.4f, Floor + 1.5f)
							 .To(7, Floor + 1.5f)
							 .To(6.2f, Floor + 3.4f)
							 .To(5.9f, Floor + 8)
							 .To(4.4f, Floor + 8)
							 .Close();
	bowl += Lathe(well, Along::Z, 0, 360, 20).Moved({Centre, 0});
	const Outline web(
		{{Floor + 1.5f, 6}, {Floor + 1.5f, R - 5}, {Floor + 4, R - 4}, {Floor + 4.6f, R - 7}, {Floor + 4.6f, 5.5f}});
	Solid webs;
	for (const float degrees : {90.f, 270.f})
		webs = webs.With(Extrude(web, -0.9f, 0.9f, Along::X).Turned(Along::Z, degrees - 90));
	bowl += webs.Moved({Centre, 0});
	for (const Vec2 at : BowlScrews()) bowl -= Cylinder(4.4f, BowlTopZ - 20, 0, Along::Z, at, 24);
	bowl =
		bowl.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) { return normal.z > 0.9f && at.z > BowlTopZ - 0.1f; });
	const Solid washer = CaptiveWasher(11.5f, 0.8f);
	const Solid plug = HexBody(9, 0, 2, true, false).With(washer.Moved({0, 1.3f, 0}));
	return OnManifold(bowl.With(FacingFlywheel(plug, Centre, BowlZ0).Of(PbrKind::Brass)));
});

template <int Number>
static Solid BowlScrew() {
	return OnManifold(FacingClutch(SlottedScrew(4, 0.7f, 9, 7, 2.6f), BowlScrews()[Number - 1], BowlTopZ - EarT));
}
static const Part BowlScrew1("M3_Vite_Vaschetta_1", {PbrKind::SteelZinc, 0.15f}, BowlScrew<1>);
static const Part BowlScrew2("M3_Vite_Vaschetta_2", {PbrKind::SteelZinc, 0.15f}, BowlScrew<2>);

/// Hangs in the slide by its clip, in the middle one of its grooves, and tapers into the main jet's post.
static const Part Needle("M3_Spillo", {PbrKind::SteelPolished, 0.05f, 0.003f}, [] {
	constexpr float Tip = MainJetZ + 7, Top = PocketZ + 11, ClipZ = PocketZ + 0.3f, R = 0.95f;
	Pen section(0, Tip);
	section.To(0.35f, Tip).To(0.42f, Tip + 0.2f).To(R, -1);
	for (int i = 0; i < 5; ++i) {
		const float z = ClipZ - 2.6f + 1.3f * float(i);
		section.To(R, z - 0.05f).To(0.6f, z).To(0.6f, z + 0.5f).To(R, z + 0.55f);
	}
	const Solid needle =
		Lathe(section.To(R, Top - 0.3f).To(R - 0.3f, Top).To(0, Top).Close(), Along::Z, 0, 360, 14).Moved({Centre, 0});
	// An open ring that grips the groove on three sides.
	const Outline clip = ((Circle(4.8f, Vec2(0), 40) - Circle(1.3f, Vec2(0), 24) - Rectangle(1.05f, 4, {0, 2.2f}) -
						   Circle(1.1f, Vec2(0), 16).Copies({{-1.35f, -0.9f}, {1.35f, -0.9f}})))
							 .Rounded(0.15f)
							 .Moved(Centre);
	return OnManifold(needle.With(Extrude(clip, ClipZ, ClipZ + 0.45f, Along::Z)));
});

/// Flat slide: cut away below on the side where the air comes in, with a pocket for spring and needle and a way for the
/// cable and its nipple.
static const Part Slide("M3_Ghigliottina", {PbrKind::AluMachined, 0.3f, 0.01f}, [] {
	Solid slide = Extrude(SlideShape(), SlideZ0, SlideZ1, Along::Z);
	slide -= Cylinder(9, PocketZ, 60, Along::Z, Centre, 36) + Cylinder(2.2f, -20, 60, Along::Z, Centre, 20);
	slide -= Extrude(Slot({7, SlideY}, {7, SlideY + 12}, 1.8f), -20, 60, Along::Z) +
			 Cylinder(4.4f, SlideZ0 - 1, 3, Along::Z, {7, SlideY}, 28);
	// The lip over which the air is drawn in.
	constexpr float Cutaway = 6, R = 16;
	slide -= Cylinder(2 * R, -30, 30, Along::X, {SlideZ0 + Cutaway - R + 0.6f, SlideY + 9.5f}, 96);
	// Its faces are relieved, so that they slide on their rims alone.
	const Outline relief = Rectangle(14, 22, {-1.5f, 11}).Rounded(2.5f) - Rectangle(3.4f, 30, {0, 11});
	for (const float side : {-1.f, 1.f})
		slide -=
			Extrude(relief.Coarse(0.05f), SlideY + side * SlideDepth / 2 - 0.7f, SlideY + side * SlideDepth / 2 + 0.7f);
	// The idle stop bears on a ramp beside the groove.
	slide -= Extrude(Outline({{2, SlideY - 6}, {12, SlideY - 6}, {12, SlideY - 2}, {2, SlideY - 2}}),
					 SlideWidth / 2 - 1.2f, 20, Along::X);
	return OnManifold(Plain(slide));
});

static const Part SlideSpring("M3_Molla_Ghigliottina", {PbrKind::SteelPolished, 0.1f}, [] {
	return OnManifold(FacingFlywheel(CoilSpring({0.9f, 7.6f, TowerZ - PocketZ - 0.9f, 10}), Centre, PocketZ + 0.9f));
});

/// Lid with the elbow that leads the throttle cable away, its adjuster and rubber boot.
static const Part Cover("M3_Coperchio_Carburatore", {PbrKind::AluCast, 0.4f, 0.015f}, [] {
	constexpr float Plate = TowerZ + 4;
	const Outline dome = Pen(0, TowerZ)
							 .To(10.5f, TowerZ)
							 .To(10.5f, Plate)
							 .ArcTo({5.4f, TowerZ + 9.5f}, -1.6f)
							 .To(5.2f, TowerZ + 11.5f)
							 .To(0, TowerZ + 11.5f)
							 .Close();
	Solid cover = Extrude(LidJoint(), TowerZ, Plate, Along::Z) + Lathe(dome, Along::Z, 0, 360, 28).Moved({Centre, 0});
	// A raised edge, and ribs from the dome to the corners without a screw.
	const Outline rim = LidJoint();
	cover += Extrude(rim - rim.Grown(-2.2f), TowerZ + 1, Plate + 1.3f, Along::Z, 8);
	const Outline rib({{Plate - 1, 4}, {Plate - 1, 19}, {Plate + 1.2f, 19}, {Plate + 5, 6}, {Plate + 5, 4}});
	for (const float degrees : {45.f, 225.f})
		cover += Extrude(rib, -1.1f, 1.1f, Along::X).Turned(Along::Z, degrees).Moved({Centre, 0});
	for (const Vec2 at : LidScrews()) cover += Cylinder(10, TowerZ, Plate + 0.8f, Along::Z, at, 20);
	const Outline passage =
		Pen(0, TowerZ - 1).To(3.8f, TowerZ - 1).To(2.3f, TowerZ + 1).To(2.3f, TowerZ + 9).To(0, TowerZ + 9).Close();
	cover -= Lathe(passage, Along::Z, 0, 360, 16).Moved({Centre, 0});
	const Solid shank = Cylinder(3.7f, -10, 0.3f, Along::Y, Vec2(0), 14);
	const Solid screw =
		FacingFlywheel(SlottedHead(7, 2.6f, 20).With(shank), {0, 0}, Plate + 0.8f).Of(PbrKind::SteelZinc);
	for (const Vec2 at : LidScrews()) cover = cover.With(screw.Moved({at, 0}));
	// Elbow, towards the handlebar.
	constexpr float R = 12;
	std::vector<Vec3> elbow{{0, SlideY, TowerZ + 9.2f}, {0, SlideY, TopZ - R - 3}};
	for (int i = 1; i <= 10; ++i) {
		const float turn = 90.f * float(i) / 10;
		const Vec2 at = Polar(R, 180 - turn);
		elbow.push_back({0, SlideY - R - at.x, TopZ - R - 3 + at.y});
	}
	cover = cover.With(ThinWire(6, elbow, 16).Of(PbrKind::SteelZinc));
	const Vec3 end = elbow.back();
	const Solid adjuster = Extrude(Hexagon(8), 0, 3)
							   .With(Cylinder(5.4f, 2, 11, Along::Y, Vec2(0), 16))
							   .With(Extrude(Hexagon(8).Turned(20), 6, 9));
	const Solid cable = Spun(
		{{3.6f, 10}, {4.4f, 10.6f}, {4.5f, 15}, {3.3f, 19}, {3.1f, 23.6f}, {2.3f, 24}, {2.3f, 33.6f}, {1.8f, 34}}, 16);
	const Solid wire = Spun({{0.7f, 33}, {0.7f, 40}}, 8);
	const Solid outlet = adjuster.With(wire).Of(PbrKind::SteelZinc).With(cable.Of(PbrKind::RubberNBR));
	return OnManifold(cover.With(outlet.Turned(Along::Z, 180).Moved(end)));
});

} // namespace Torvella::Models
