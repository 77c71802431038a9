/*
 * Builds a seafront arcade bay by bay, and a domed cathedral above a flight of stairs, from
 * panels, boxes, cylinders and a few props. An arcade bay is laid between two road sections, so
 * that neighbouring bays meet in bends. The cathedral is measured from one section only: a builder
 * object holds that section's axes, and its steps each add their parts to the same piece without
 * using one another's results, so their order is free.
 */
#include "coast/builders/landmarks/town_buildings.h"

#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Masonry::Panel;

constexpr float Pavement = 1.17f; // m above the road, as the terrace behind the village's wall

void Arcade(const CoastShape& shape, MeshBuilder& mb, float s, float span, bool first) {
	constexpr float Front = 9.1f, Pier = 0.9f;                        // m from the centre line; m wide
	constexpr float Spring = 3.6f, WallTop = 7.2f, CorniceTop = 7.5f; // m above the pavement
	constexpr float Inside = Spring * 1.3f;                           // m, how high the dark is
	constexpr int Steps = 8;
	const Site site(shape.MakeSec(s)), next(shape.MakeSec(s + span));
	const Vec3 in = -site.sea, out = site.sea, a = site.At(-span / 2, -Front, Pavement);
	Vec3 b = next.At(-span / 2, -Front, 0); // in bends the bays are shorter or longer than the road
	// The bay stays level at the height of its own start even where the road climbs; the step
	// comes between two bays.
	b.y = a.y;
	const Vec3 ahead = Normalise(b - a), q = a + ahead * Pier, inAtB = -next.sea;
	// Half of the opening: a straight bay of 4.8 m leaves 3.9 m beside its pier, so the radius is
	// 1.95 m and the crown lies at 3.6 + 1.95 = 5.55 m, below the wall's top. A longer span raises
	// it.
	const float radius = glm::distance(q, b) / 2;

	Panel(mb, CoastSub::White, a, q, Up * Spring, out);
	Panel(mb, CoastSub::White, q, q + in, Up * Spring, ahead);
	if (first) Panel(mb, CoastSub::White, a, a + in, Up * Inside, -ahead);
	Panel(mb, CoastSub::White, b, b + inAtB, Up * Inside, -ahead); // of the next pier
	const Vec3 centre = q + ahead * radius + Up * Spring;
	Vec3 last = q + Up * Spring;
	for (int i = 1; i <= Steps; ++i) {
		// From Pi down to 0, so that the arch starts at `q`, where `last` lies, and ends at `b`.
		const float angle = (1 - float(i) / Steps) * Pi;
		const Vec3 point = centre + (ahead * std::cos(angle) + Up * std::sin(angle)) * radius;
		const auto raised = [&](Vec3 below) { return Vec3(below.x, a.y + WallTop, below.z); };
		mb.Quad(CoastSub::White, last, point, raised(point), raised(last), out);
		Panel(mb, CoastSub::Stone, last, point, in, centre - (last + point) * 0.5f);
		last = point;
	}
	Panel(mb, CoastSub::White, a + Up * Spring, q + Up * Spring, Up * (WallTop - Spring), out);

	const Vec3 proud = out * 0.25f;
	Panel(mb, CoastSub::White, a + Up * WallTop + proud, b + Up * WallTop + proud, Up * (CorniceTop - WallTop), out);
	Panel(mb, CoastSub::White, a + Up * CorniceTop + proud, b + Up * CorniceTop + proud, in * 1.3f, Up);
	Panel(mb, CoastSub::Bitumen, a + in, b + inAtB, Up * Inside, out);
}

namespace {

/// The cathedral's parts are measured from the foot of its front: along the road, inwards, up.
class DuomoBuilder {
public:
	DuomoBuilder(const Site& site, CoastPiece& piece)
		: site(site), in(-site.sea), out(site.sea), ahead(site.ahead), piece(piece) {}

	void Stairs();
	void Nave();
	void Portals();
	void Pediment();
	void Dome();
	void BellTower();

private:
	static constexpr float StairsFrom = 22; // m from the centre line
	static constexpr float FrontFrom = StairsFrom + 10.5f, FrontFoot = Pavement + 8;

	// Positive `inwards` leads away from the sea, so the small negative values in the parts below
	// put a surface just before the front, where it doesn't flicker against it.
	Vec3 At(float along, float inwards, float up) const { return site.At(along, -FrontFrom - inwards, FrontFoot + up); }
	void Cupola(Vec3 foot, float radius) {
		piece.props.Add(CoastKit::MajolicaDome(), 0, CoastKit::Majolica(),
						Compose(foot, Quat(1, 0, 0, 0), Vec3(radius)), true, 3000);
	}

	// Kept by reference: the site must outlive the builder.
	const Site& site;
	const Vec3 in, out, ahead;
	CoastPiece& piece;
};

void DuomoBuilder::Stairs() {
	constexpr int Steps = 24;
	constexpr float HalfWide = 7.5f;
	// The 24 steps climb 7.92 m and run 10.08 m, just within the 8 m and 10.5 m that place the
	// front; a change here needs one there too.
	const Vec3 rise = Up * 0.33f, tread = in * 0.42f, foot = site.At(-HalfWide, -StairsFrom, Pavement);
	for (int i = 0; i < Steps; ++i) {
		const Vec3 a = foot + (rise + tread) * float(i), b = a + ahead * (2 * HalfWide);
		Panel(piece.mb, CoastSub::Stone, a, b, rise, out);
		Panel(piece.mb, CoastSub::Stone, a + rise, b + rise, tread, Up);
	}
}

// The box is 34 m deep about a middle 17 m in, so its face lies at 0, and it reaches from -8 m,
// the pavement, up to 17 m, where the pediment begins.
void DuomoBuilder::Nave() { Masonry::BoxOriented(piece.mb, CoastSub::White, At(0, 17, 4.5f), ahead, in, {20, 25, 34}); }

/// Three dark doors under round arches.
void DuomoBuilder::Portals() {
	constexpr int Steps = 10;
	constexpr float Half = 2.4f, High = 5, Proud = -0.05f;
	for (const float middle : {-6.2f, 0.f, 6.2f}) {
		const Vec3 foot = At(middle, Proud, 0), spring = foot + Up * High;
		Panel(piece.mb, CoastSub::Bitumen, foot - ahead * Half, foot + ahead * Half, Up * High, out);
		const auto rim = [&](int i) {
			const float angle = float(i) * Pi / Steps;
			return spring + (ahead * std::cos(angle) + Up * std::sin(angle)) * Half;
		};
		const auto below = [&](Vec3 point) { return Vec3(point.x, spring.y, point.z); };
		for (int i = 0; i < Steps; ++i)
			piece.mb.Quad(CoastSub::Bitumen, rim(i), rim(i + 1), below(rim(i + 1)), below(rim(i)), out);
	}
}

void DuomoBuilder::Pediment() {
	constexpr float Proud = -0.06f;
	const int first = piece.mb.V(At(-10, Proud, 17), {0, 0});
	piece.mb.V(At(10, Proud, 17), {4, 0});
	piece.mb.V(At(0, Proud, 23), {2, 1.2f});
	piece.mb.Tri(CoastSub::White, first, first + 1, first + 2, out);
	const Mat4 mosaic = Compose(At(0, -0.08f, 13.4f), LookRotation(in), {16, 30, 0.4f});
	piece.props.Add(CoastKit::TunnelLamp(), 0, CoastKit::Majolica(), mosaic, false, 2000);
}

void DuomoBuilder::Dome() {
	constexpr float Radius = 5.2f, Back = 24.48f;
	piece.mb.Cylinder(CoastSub::White, At(0, Back, 20), At(0, Back, 24), Radius, Radius, 16);
	Cupola(At(0, Back, 24), Radius);
}

void DuomoBuilder::BellTower() {
	// The shaft ends at 13 + 17 = 30 m, the white storey fills 30 to 34 m and stands out 0.3 m on
	// each side, and the cupola sits on top. Changing one height means moving those above.
	const Vec3 foot = At(14.5f, 4, 0);
	Masonry::BoxOriented(piece.mb, CoastSub::Stone, foot + Up * 13.f, ahead, in, {5, 34, 5});
	Masonry::BoxOriented(piece.mb, CoastSub::White, foot + Up * 32.f, ahead, in, {5.6f, 4, 5.6f});
	Cupola(foot + Up * 34.f, 2.6f);
}

} // namespace

void Duomo(const CoastShape& shape, CoastPiece& piece) {
	const Site site(shape.MakeSec(CoastShape::DuomoS));
	DuomoBuilder duomo(site, piece);
	duomo.Stairs();
	duomo.Nave();
	duomo.Portals();
	duomo.Pediment();
	duomo.Dome();
	duomo.BellTower();
}

} // namespace Torvella::AllodolaSim
