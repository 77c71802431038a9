#include "cast.h"
#include "places.h"

/// Carburettor with a flat slide, and its air filter. All of it is drawn on the manifold's end: y = the way of the air,
/// backwards; z = from the float bowl to the cable; the origin is the middle of the bore where the manifold ends.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float MouthY = -15, FilterY = MouthY + CarbL;    // ends of the body
constexpr float SlideY = 25;                               // middle of slide and bowl
constexpr float BowlTopZ = -19, BowlZ0 = BowlTopZ - BowlH; // the bowl's joint and its bottom
constexpr float TowerZ = 38, TopZ = BowlZ0 + CarbH;        // the cover's joint, and the end of its elbow
constexpr float SocketDia = ClampDia - 1.6f;               // under the clamp
constexpr float SlideWidth = 24, SlideDepth = 11, SlideZ0 = -9.4f, SlideZ1 = 25;
constexpr float PocketZ = 10; // bottom of the pocket in the slide, where its spring stands
constexpr float MainJetZ = -31, IdleJetZ = -25, IdleJetY = 38; // where the jets' heads bear
constexpr float BowlScrewX = 30.5f, EarT = 4;
constexpr Vec2 Centre{0, SlideY};

Outline SlideShape() { return Rectangle(SlideWidth, SlideDepth, Centre).Rounded(2); }
/// The joint of body and bowl, seen along z.
Outline BowlJoint() {
	return (Circle(BowlDia + 2, Centre) + Hull({-BowlScrewX, SlideY}, 9, {BowlScrewX, SlideY}, 9)).Rounded(0, 5);
}
std::vector<Vec2> BowlScrews() { return {{BowlScrewX, SlideY}, {-BowlScrewX, SlideY}}; }
std::vector<Vec2> LidScrews() { return {{13.5f, SlideY + 11}, {-13.5f, SlideY - 11}}; }

/// A screw that is turned by hand or with a driver, on its spring: along its own y, the head outside.
Solid AdjustingScrew(float length) {
	const Solid head =
		Lathe(Pen(0, 0).To(3.4f, 0).To(3.4f, 3.2f).To(2.8f, 3.8f).To(0, 3.8f).Close(), Along::Y, 0, 360, 16) -
		Block({-5, 2.6f, -0.5f}, {5, 5, 0.5f});
	const Solid spring = CoilSpring({0.8f, 5, length - 1, 4.5f}).Moved({0, 1 - length, 0}).Of(PbrKind::SteelPolished);
	return head.With(Cylinder(3.4f, -length - 2, 0.5f)).Of(PbrKind::Brass).With(spring);
}

Solid RawBody() {
	const auto round = [](float diameter, float from, float to, float radius) {
		return Prism(Circle(diameter - 2 * radius), from + radius, to - radius).Rounded(radius);
	};
	const Lump tower = Prism(Rectangle(28, 19, Centre).Rounded(2), -8, TowerZ - 3, Along::Z).Rounded(3);
	const Lump rim =
		Prism(Rectangle(37, 31, Centre).Rounded(6).Grown(-1.2f), TowerZ - 5, TowerZ - 1.2f, Along::Z).Rounded(1.2f);
	const Lump lid = Prism(BowlJoint().Grown(-1.2f), BowlTopZ + 1.2f, BowlTopZ + 6, Along::Z).Rounded(1.2f);
	const Lump trumpet = Turning(Pen(0, 36).To(14, 36).To(20, FilterY - 5).To(0, FilterY - 5).Close()).Rounded(1);
	const Lump starter = Prism(Circle(11, {21, 36}), -12, 10, Along::Z).Rounded(2);
	const Lump fuel = Prism(Circle(8, {-13, SlideY + 12}), -34, -18, Along::X);
	const Lump mixture = Prism(Circle(7, {8, 3}), -21, -8, Along::X).Rounded(1);
	return Cast(Melt({round(SocketDia + 0.8f, MouthY, 5, 1), round(30, -2, 50, 1), trumpet,
					  round(FilterInlet, FilterY - 5, FilterY, 1), tower, rim, lid, starter, fuel, mixture},
					 3),
				1.4f, 0.2f);
}

} // namespace

static const Part Body("M3_Carburatore", {PbrKind::AluCast, 0.3f, 0.04f}, [] {
	Solid body = RawBody();
	// Faces of the joints, then bore, socket, trumpet and the slide's way.
	body -= Block({-60, -6, -60}, {60, FilterY - 5.1f, BowlTopZ + 0.3f}).Of(PbrKind::AluMachined);
	body -= Block({-60, 0, TowerZ - 0.3f}, {60, 60, 80}).Of(PbrKind::AluMachined);
	const float bore = ManId / 2, socket = BocchOd / 2 + 0.05f;
	const Outline way = Pen(0, MouthY - 2)
							.To(socket + 1.5f, MouthY - 2)
							.To(socket, MouthY + 1)
							.To(socket, 3.1f)
							.To(bore, 3.1f)
							.To(bore, 42)
							.To(11.5f, 49)
							.To(15.5f, 55)
							.To(FilterInlet / 2 - 5, FilterY + 1)
							.To(0, FilterY + 1)
							.Close();
	body -= (Lathe(way) + Extrude(SlideShape().Grown(0.15f), SlideZ0, TowerZ + 5, Along::Z)).Of(PbrKind::AluMachined);
	const float seat = SocketDia / 2 - 0.12f;
	body -= Lathe(Rectangle(6, 12, {seat + 3, MouthY + 5})).Of(PbrKind::AluMachined); // where the clamp lies
	body -= Block({-30, MouthY - 1, -0.9f}, {30, -4, 0.9f});                          // lets the clamp close the socket
	// Ways of the fuel up from the jets, and the threads of bowl and lid.
	Solid holes = Cylinder(3.2f, BowlTopZ - 2, 0, Along::Z, Centre)
					  .With(Cylinder(3.4f, BowlTopZ - 2, -10.5f, Along::Z, {0, IdleJetY}));
	for (const Vec2 at : BowlScrews()) holes = holes.With(Cylinder(3.8f, BowlTopZ - 2, BowlTopZ + 6, Along::Z, at));
	for (const Vec2 at : LidScrews()) holes = holes.With(Cylinder(3.8f, TowerZ - 7, TowerZ + 2, Along::Z, at));
	body -= holes.Of(PbrKind::AluMachined);
	// Posts that carry the jets into the bowl, and the float's hinge.
	const auto post = [](Vec2 at, float diameter, float from, float thread) {
		const Outline bore = Pen(0, from - 1)
								 .To(thread / 2, from - 1)
								 .To(thread / 2, from + 8)
								 .To(1.6f, from + 8)
								 .To(1.6f, 0)
								 .To(0, 0)
								 .Close();
		return (Cylinder(diameter, from, BowlTopZ + 1, Along::Z) - Lathe(bore, Along::Z, 0, 360, 16))
			.Moved({at, 0})
			.Of(PbrKind::AluMachined);
	};
	body = body.With(post(Centre, 11, MainJetZ, 5)).With(post({0, IdleJetY}, 8, IdleJetZ, 4));
	const Solid lug = Extrude(Rectangle(3, 5, {0, 4.4f}).Rounded(1), BowlTopZ - 5, BowlTopZ + 1, Along::Z);
	body = body.With(lug.Copies({{5.5f, 0, 0}, {-5.5f, 0, 0}}))
			   .With(Cylinder(1.6f, -8, 8, Along::X, {BowlTopZ - 3, 3.5f}).Of(PbrKind::SteelPolished));
	// Outside: idle stop, mixture screw, choke with its lever, fuel inlet.
	body = body.With(AdjustingScrew(9).Turned(Along::Z, -90).Moved({28, SlideY, 14}));
	body = body.With(AdjustingScrew(8).Turned(Along::Z, 90).Moved({-29, 3, 8}));
	const Outline arm = Hull({21, 36}, 9, {33, 47}, 6);
	body = body.With(Extrude(arm, 12.5f, 14, Along::Z).Of(PbrKind::SteelZinc))
			   .With(FacingFlywheel(SlottedScrew(4, 0.7f, 3, 6.5f, 2), {21, 36}, 14).Of(PbrKind::SteelZinc));
	const Outline barb = Pen(0, 0)
							 .To(4.6f, 0)
							 .To(4.6f, 3)
							 .To(2.6f, 3.4f)
							 .To(2.6f, 9)
							 .To(3.2f, 9)
							 .To(2.6f, 11.5f)
							 .To(2.6f, 12)
							 .To(3.2f, 12)
							 .To(2.4f, 15)
							 .To(1.5f, 15)
							 .To(1.5f, 8)
							 .To(0, 8)
							 .Close();
	return OnManifold(body.With(
		Lathe(barb, Along::Y, 0, 360, 20).Turned(Along::Z, 90).Moved({-33.5f, SlideY + 12, -13}).Of(PbrKind::Brass)));
});

/// A steel band with its ears and screw.
static const Part Clamp("M3_Fascetta", {PbrKind::SteelZinc, 0.15f}, [] {
	constexpr float From = MouthY + 2, To = From + 8, Middle = (From + To) / 2, Radius = ClampDia / 2;
	const Outline ears = Rectangle(7.6f, 11, {0, Radius + 4}) + Washer(ClampDia, SocketDia);
	const Outline band = (ears - Rectangle(4.4f, 30, {0, Radius + 5}) - Circle(SocketDia)).Rounded(0.3f);
	Solid clamp = Extrude(band, From, To) - Cylinder(5, -10, 10, Along::X, {Radius + 5, Middle});
	const Solid screw = HexScrew(5, 0.8f, 14, 8, 3.5f).Turned(Along::Z, -90).Moved({3.8f, Middle, Radius + 5});
	const Solid nut = Nut(8, 4, 5, 0.8f).Turned(Along::Z, 90).Moved({-3.8f, Middle, Radius + 5});
	return OnManifold(clamp.With(screw).With(nut));
});

// Jets: a slotted head with the number's bore, and the thread by which they hang in their post.

static Solid Jet(float headDiameter, float headHeight, float thread, float threadLength, float boreDiameter) {
	constexpr float Pitch = 0.8f;
	const float r = headDiameter / 2, bore = boreDiameter / 2, crest = thread / 2;
	Pen section(bore, 0.8f - headHeight);
	section.To(bore + 0.9f, -headHeight)
		.To(r - 0.4f, -headHeight)
		.To(r, 0.5f - headHeight)
		.To(r, 0)
		.To(crest - 0.5f, 0);
	for (float y = 0.6f; y < threadLength - 0.5f; y += Pitch) section.To(crest - 0.5f, y).To(crest, y + Pitch / 2);
	section.To(crest - 0.6f, threadLength).To(1.3f, threadLength).To(1.3f, 2).To(bore, 1.2f);
	const Solid slot = Block({-r - 1, -headHeight - 1, -0.45f}, {r + 1, 1.2f - headHeight, 0.45f});
	return Lathe(section.Close(), Along::Y, 0, 360, 20) - slot;
}
static const Part MainJet("M3_Getto_Massimo", {PbrKind::Brass, 0.12f}, [] {
	return OnManifold(FacingFlywheel(Jet(7, 4.5f, 5, 6, JetMain / 100.f), Centre, MainJetZ));
});
/// Longer, with cross holes where the air joins the fuel.
static const Part IdleJet("M3_Getto_Minimo", {PbrKind::Brass, 0.12f}, [] {
	const Outline tube = Pen(0.6f, 3).To(1.3f, 3).To(1.3f, 14).To(0.6f, 14).Close();
	const Solid stem = Lathe(tube, Along::Y, 0, 360, 16) - Cylinder(0.7f, -3, 3, Along::Z, {0, 8}) -
					   Cylinder(0.7f, -3, 3, Along::Z, {0, 11});
	return OnManifold(FacingFlywheel(Jet(5.5f, 4, 4, 4, JetIdle / 100.f).With(stem), {0, IdleJetY}, IdleJetZ));
});

/// Two hollow halves soldered from brass sheet, on a yoke that swings on the body's pin.
static const Part Float("M3_Galleggiante", {PbrKind::Brass, 0.3f}, [] {
	constexpr float Top = BowlTopZ - 5.5f, Bottom = BowlZ0 + 7, Seam = (Top + Bottom) / 2;
	const Outline round = Circle(BowlDia - 10.5f, Centre);
	const Outline half = (round & Rectangle(30, 60, {15 + 7.5f, SlideY})).Rounded(3);
	const Solid can = Cast(Prism(half.Grown(-2.5f), Bottom + 2.5f, Top - 2.5f, Along::Z).Rounded(2.5f), 1.2f)
						  .With(Extrude(half.Grown(0.5f), Seam - 0.4f, Seam + 0.4f, Along::Z));
	const Solid yoke = Extrude((Rectangle(25, 3, {0, 6}) + Rectangle(3, 14, {11, 11}) + Rectangle(3, 14, {-11, 11}) +
								Rectangle(7, 7, {0, 4.5f}))
								   .Rounded(0.8f),
							   Top - 0.4f, Top + 0.5f, Along::Z);
	const Solid hinge = Extrude(Washer(3.6f, 1.7f, {BowlTopZ - 3, 3.5f}), -3.4f, 3.4f, Along::X) +
						Block({-3.4f, 3.2f, Top}, {3.4f, 5, BowlTopZ - 3.8f});
	return OnManifold(can.With(can.Mirrored(Along::X)).With(yoke).With(hinge));
});

static const Part Bowl("M3_Vaschetta", {PbrKind::AluCast, 0.35f}, [] {
	const Lump cup = Prism(Circle(BowlDia - 8, Centre), BowlZ0 + 7, BowlTopZ - 1, Along::Z).Rounded(4);
	const Lump rim = Prism(BowlJoint().Grown(-1), BowlTopZ - EarT + 1, BowlTopZ + 3, Along::Z).Rounded(1);
	const Lump drain = Prism(Circle(12, Centre), BowlZ0 + 2, BowlZ0 + 8, Along::Z).Rounded(1);
	Solid bowl = Cast(Melt({cup, rim, drain}, 2), 1.3f, 0.08f);
	const Outline room = Pen(0, BowlZ0 + 5.5f)
							 .To(BowlDia / 2 - 7, BowlZ0 + 5.5f)
							 .ArcTo({BowlDia / 2 - 2, BowlZ0 + 10.5f}, 1.4f)
							 .To(BowlDia / 2 - 2, BowlTopZ + 1)
							 .To(0, BowlTopZ + 1)
							 .Close();
	bowl -= Lathe(room, Along::Z).Moved({Centre, 0});
	bowl -= Block({-60, -60, BowlTopZ}, {60, 80, 0}).Of(PbrKind::AluMachined);
	for (const Vec2 at : BowlScrews())
		bowl -=
			Cylinder(4.4f, BowlTopZ - 20, 0, Along::Z, at) + Cylinder(7.6f, BowlZ0 - 1, BowlTopZ - EarT, Along::Z, at);
	const Solid plug = HexBody(9, 0, 2.8f, true, false).With(Cylinder(5, 2, 5));
	return OnManifold(bowl.With(FacingFlywheel(plug, Centre, BowlZ0).Of(PbrKind::Brass)));
});

template <int Number>
static Solid BowlScrew() {
	return OnManifold(FacingClutch(SlottedScrew(4, 0.7f, 9, 7, 2.6f), BowlScrews()[Number - 1], BowlTopZ - EarT));
}
static const Part BowlScrew1("M3_Vite_Vaschetta_1", {PbrKind::SteelZinc, 0.15f}, BowlScrew<1>);
static const Part BowlScrew2("M3_Vite_Vaschetta_2", {PbrKind::SteelZinc, 0.15f}, BowlScrew<2>);

/// Hangs in the slide by its clip, in the middle one of its grooves, and tapers into the main jet's post.
static const Part Needle("M3_Spillo", {PbrKind::SteelPolished, 0.08f}, [] {
	constexpr float Top = PocketZ + 6, ClipZ = PocketZ + 0.3f;
	Pen section(0, -27);
	section.To(0.45f, -26).To(1.2f, -4).To(1.2f, ClipZ - 3);
	for (int i = 0; i < 5; ++i) {
		const float z = ClipZ - 2.6f + 1.3f * float(i);
		section.To(1.2f, z).To(0.8f, z + 0.1f).To(0.8f, z + 0.6f).To(1.2f, z + 0.7f);
	}
	const Solid needle =
		Lathe(section.To(1.2f, Top - 0.4f).To(0.8f, Top).To(0, Top).Close(), Along::Z, 0, 360, 16).Moved({Centre, 0});
	const Outline clip = (Washer(6, 1.7f, Centre) - Rectangle(1.5f, 5, Centre + Vec2{0, 2.5f})).Rounded(0.3f);
	return OnManifold(needle.With(Extrude(clip, ClipZ, ClipZ + 0.5f, Along::Z).Of(PbrKind::SteelZinc)));
});

/// Flat slide: cut away below on the side where the air comes in, with a pocket for spring and needle and a slot for
/// the cable.
static const Part Slide("M3_Ghigliottina", {PbrKind::Nickel, 0.3f}, [] {
	Solid slide = Extrude(SlideShape(), SlideZ0, SlideZ1, Along::Z);
	slide -= Cylinder(9, PocketZ, 60, Along::Z, Centre) + Cylinder(2.7f, -20, 60, Along::Z, Centre);
	slide -= Extrude(Slot({7, SlideY}, {7, SlideY + 12}, 2.4f), -20, 60, Along::Z) +
			 Cylinder(5, SlideZ0 - 1, 3, Along::Z, {7, SlideY});
	const Outline cutaway({{SlideZ0 - 1, SlideY}, {SlideZ0 - 1, SlideY + 8}, {SlideZ0 + 4, SlideY + 8}});
	slide -= Extrude(cutaway, -30, 30, Along::X);
	// The idle stop bears on this ramp.
	return OnManifold(slide - Extrude(Outline({{-2, SlideY - 2}, {18, SlideY - 2}, {18, SlideY + 2}, {-2, SlideY + 2}}),
									  SlideWidth / 2 - 1.6f, 20, Along::X));
});

static const Part SlideSpring("M3_Molla_Ghigliottina", {PbrKind::SteelPolished, 0.1f}, [] {
	return OnManifold(FacingFlywheel(CoilSpring({0.9f, 7.6f, TowerZ - PocketZ - 0.9f, 11}), Centre, PocketZ + 0.9f));
});

/// Lid with the elbow that leads the throttle cable away, its adjuster and rubber boot.
static const Part Cover("M3_Coperchio_Carburatore", {PbrKind::AluCast, 0.35f}, [] {
	const Lump plate =
		Prism(Rectangle(37, 31, Centre).Rounded(6).Grown(-1.2f), TowerZ - 2, TowerZ + 3, Along::Z).Rounded(1.2f);
	const Lump dome = Turning(Pen(0, TowerZ).To(10, TowerZ).To(5, TowerZ + 11).To(0, TowerZ + 11).Close(), Along::Z)
						  .Rounded(1.5f)
						  .Moved({Centre, 0});
	Solid cover =
		Cast(Melt({plate, dome}, 3), 1.3f, 0.07f) - Block({-60, -60, 0}, {60, 80, TowerZ}).Of(PbrKind::AluMachined);
	const Solid screw =
		FacingFlywheel(SlottedScrew(4, 0.7f, 10, 7, 2.6f), {0, 0}, TowerZ + 4.2f).Of(PbrKind::SteelZinc);
	for (const Vec2 at : LidScrews()) cover = cover.With(screw.Moved({at, 0}));
	// Elbow, towards the handlebar.
	constexpr float R = 12;
	std::vector<Vec3> elbow{{0, SlideY, TowerZ + 9}, {0, SlideY, TopZ - R - 3}};
	for (int i = 1; i <= 8; ++i) {
		const float turn = 90.f * float(i) / 8;
		const Vec2 at = Polar(R, 180 - turn);
		elbow.push_back({0, SlideY - R - at.x, TopZ - R - 3 + at.y});
	}
	cover = cover.With(Wire(6, elbow).Of(PbrKind::SteelZinc));
	const Vec3 end = elbow.back();
	const Solid adjuster = HexBody(8, 0, 4).With(Thread(6, 1, 3, 12)).With(HexBody(8, 6.5f, 9)).Of(PbrKind::Brass);
	const Outline boot = Pen(0, 10).To(4.2f, 10).To(4.4f, 16).To(3.2f, 20).To(2.6f, 24).To(0, 24).Close();
	const Solid cable = Cylinder(4.6f, 20, 34).Of(PbrKind::PlasticBlack);
	return OnManifold(cover.With(adjuster.With(Lathe(boot, Along::Y, 0, 360, 24).Of(PbrKind::RubberNBR))
									 .With(cable)
									 .Turned(Along::Z, 180)
									 .Moved(end)));
});

/// Pleated paper between two lids, on a rubber collar with its clamp.
static const Part AirFilter("M3_Filtro_Aria", {PbrKind::PlasticBlack, 0.4f}, [] {
	constexpr float Collar = FilterY - 7, Foot = FilterY + 4, Depth = 50, Dia = 84;
	constexpr int Pleats = 44;
	Outline::Ring star;
	for (int i = 0; i < 2 * Pleats; ++i)
		star.push_back(Polar(i % 2 ? Dia / 2 - 9 : Dia / 2 - 2.5f, 180.f * float(i) / Pleats));
	Solid filter = Extrude(Outline(star) - Circle(FilterInlet + 2), Foot + 4, Foot + Depth - 4).Of(PbrKind::Cork);
	const auto lid = [&](float from, float to, float hole) {
		const float r = Dia / 2;
		return Lathe(Pen(hole, from)
						 .To(r - 1.5f, from)
						 .ArcTo({r, from + 1.5f}, 0.4f)
						 .To(r, to - 1.5f)
						 .ArcTo({r - 1.5f, to}, 0.4f)
						 .To(hole, to)
						 .Close());
	};
	const Solid end =
		lid(Foot + Depth - 6, Foot + Depth, 0) - Lathe(Rectangle(16, 2, {23, Foot + Depth}).Rounded(0.9f));
	filter = filter.With(lid(Foot, Foot + 6, FilterInlet / 2 + 0.5f)).With(end);
	// Rubber collar over the carburettor's flange, drawn tight by a band.
	const float r = FilterInlet / 2;
	const Outline collar = Pen(r + 0.05f, Collar)
							   .To(r + 3, Collar)
							   .To(r + 3, Foot - 2)
							   .ArcTo({r + 7, Foot + 1}, -0.8f)
							   .To(r + 0.05f, Foot + 1)
							   .Close();
	const Outline band = Rectangle(0.9f, 7, {r + 3.4f, Collar + 5});
	filter = filter.With(Lathe(collar).Of(PbrKind::RubberNBR)).With(Lathe(band).Of(PbrKind::SteelZinc));
	const Solid screw = HexBody(7, 0, 4)
							.With(Cylinder(6, 3, 15))
							.Turned(Along::Z, 90)
							.Moved({7, Collar + 5, r + 5.6f})
							.Of(PbrKind::SteelZinc);
	return OnManifold(filter.With(screw));
});

} // namespace Torvella::Models
