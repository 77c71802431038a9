/*
 * Builds tunnels: the lining one drives through, the rock over it, lamps, and a portal at each
 * end. BuildTunnel walks the sections in pairs and, for each pair that begins in a tunnel, joins
 * two copies of a cross-section, one at either end. Inside gives the lining's outline, the same
 * for all tunnels, while TunnelHull works out the rock's from the land at each section. Both
 * outlines run from the sea's side over the top to the mountain's. The portals are found from the
 * layout's zones instead.
 */
#include "coast/builders/tunnel.h"

#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

// Built on the first call and shared from then on. It climbs the wall on the sea's side, crosses
// the vault and descends the other wall, its mirror image.
const Tunnel::Outline& Tunnel::Inside() {
	static const Outline points = [] {
		constexpr Vec2 Side[] = {{5.05f, -0.005f}, {5.12f, 0.16f}, {VaultHalf, 0.16f}, {VaultHalf, VaultSpring}};
		Outline outline;
		// Side has four points, so WallTop can't be more than 3.
		for (size_t i = 0; i <= WallTop; ++i) {
			outline[i] = Side[i];
			outline[Points - 1 - i] = {-Side[i].x, Side[i].y};
		}
		constexpr size_t Steps = Points - 1 - 2 * WallTop;
		// Half an ellipse from wall to wall. Its two ends are the walls' tops, already set, so i
		// runs from 1 to Steps - 1.
		for (size_t i = 1; i < Steps; ++i) {
			const float angle = float(i) * Engine::Pi / float(Steps);
			outline[WallTop + i] = {VaultHalf * std::cos(angle), VaultSpring + VaultRise * std::sin(angle)};
		}
		return outline;
	}();
	return points;
}

namespace {

/// The rock above a tunnel, from the sea over the crown to the hillside: the ground as it was before the road came.
struct TunnelHull {
	static constexpr size_t SeaPoints = 21, CrownPoints = 4, LandPoints = 19; // of the side profiles, the outer ones
	static constexpr size_t Points = SeaPoints + CrownPoints + LandPoints;
	std::array<Vec2, Points> p;
	std::array<int, Points> t; // `CoastSub`, to the next point
	std::array<Vec3, Points> ground;

	TunnelHull(const CoastShape& shape, const RoadSection& section) {
		constexpr Vec2 Crown[CrownPoints] = {{5.4f, 2.2f}, {5.9f, 7.2f}, {3, 9.8f}, {0, 10.4f}};
		constexpr size_t Top = 7; // the land profile's point above the cut
		RoadSection c = section;
		// A copy of the section is made to look like open road, so that the profiles are asked for
		// without the tunnel.
		c.mode = CoastMode::Normal;
		c.white = false;
		SideProfile sea, land;
		shape.SeaProfile(c, sea);
		shape.LandProfile(c, land);

		t.fill(CoastSub::Terrain);
		for (size_t i = 0; i < SeaPoints; ++i) {
			// The sea's profile counts outwards from the road, so it is read backwards, from its
			// farthest point in.
			const size_t k = SideProfile::Points - 1 - i;
			p[i] = sea.p[k];
			ground[i] = shape.Natural(c, c.sea, sea.p[k], int(k));
		}
		for (size_t i = 0; i < CrownPoints; ++i) {
			p[SeaPoints + i] = Crown[i];
			ground[SeaPoints + i] = CoastShape::W(c, c.sea, Crown[i]);
		}
		for (size_t k = Top, i = SeaPoints + CrownPoints; i < Points; ++i, ++k) {
			// Distances on the mountain's side are negated, which makes p one continuous line
			// across the road. Its pieces keep their own materials; the sea's and the crown's stay
			// Terrain.
			p[i] = {-land.p[k].x, land.p[k].y};
			t[i] = land.t[k];
			ground[i] = shape.Natural(c, -c.sea, land.p[k], int(k));
		}
	}
};

/// Kerbs, walls and vault between two sections.
void Lining(const RoadSection& a, const RoadSection& b, CoastPiece& piece) {
	constexpr float Tile = 3, OutOfReach = 3.2f; // m
	const Tunnel::Outline& p = Tunnel::Inside();
	const int first = piece.mb.Count(), hitFirst = piece.col.Count();
	float length = 0;
	for (size_t i = 0; i < p.size(); ++i) {
		if (i > 0) length += glm::distance(p[i - 1], p[i]);
		for (const RoadSection* c : {&a, &b}) {
			// Both ends use a.sea, so that point i lies on the same side at each and the lining
			// can't twist.
			const Vec3 place = CoastShape::W(*c, a.sea, p[i]);
			piece.mb.V(place, Vec2(c->s, length) / Tile);
			piece.col.V(place, {0, 0});
		}
	}
	const Vec3 axis = CoastShape::W(a, a.sea, Tunnel::Axis);
	for (int i = 0; i + 1 < Tunnel::Points; ++i) {
		const Vec2 from = p[size_t(i)], to = p[size_t(i) + 1];
		// From the middle of the piece to the tunnel's axis, so each piece faces the road.
		const Vec3 inwards = axis - CoastShape::W(a, a.sea, (from + to) * 0.5f);
		const bool vault = i >= Tunnel::WallTop && i < Tunnel::Points - 1 - Tunnel::WallTop;
		// Each outline point has two vertices, a's and then b's, so point i starts at 2 * i and
		// the next one two further.
		const int k = first + 2 * i, hit = hitFirst + 2 * i;
		piece.mb.Quad(vault ? CoastSub::Terrain : CoastSub::Concrete, k, k + 2, k + 3, k + 1, inwards);
		// Pieces that reach 3.2 m or higher get no collision. Their vertices were added all the
		// same, which keeps the numbering simple.
		if (from.y < OutOfReach && to.y < OutOfReach) piece.col.Quad(0, hit, hit + 2, hit + 3, hit + 1, inwards);
	}
}

void Rock(const RoadSection& a, const RoadSection& b, const TunnelHull& hullA, const TunnelHull& hullB,
		  MeshBuilder& mb) {
	constexpr float Tile = 3; // m
	const int first = mb.Count();
	float length = 0;
	for (size_t i = 0; i < TunnelHull::Points; ++i) {
		if (i > 0) length += glm::distance(hullA.p[i - 1], hullA.p[i]);
		mb.V(hullA.ground[i], Vec2(a.s, length) / Tile);
		mb.V(hullB.ground[i], Vec2(b.s, length) / Tile);
	}
	for (size_t i = 0; i + 1 < TunnelHull::Points; ++i) {
		const Vec2 extent = hullA.p[i + 1] - hullA.p[i];
		// Points less than a millimetre apart give no face. Their vertices stay, so that k still
		// fits.
		if (glm::dot(extent, extent) < 1e-6f) continue;
		const int k = first + 2 * int(i);
		// The outward side is the piece turned by a right angle. From (3, 9.8) to (0, 10.4) the
		// extent is (-3, 0.6), which gives 0.6 towards the sea and 3 up.
		mb.Quad(hullA.t[i], k, k + 2, k + 3, k + 1, a.r * (float(a.sea) * extent.y) - Up * extent.x);
	}
}

void Lamps(const RoadSection& c, CoastProps& props) {
	constexpr float Every = 12, Height = 4.72f, Aside = 3.9055555f; // m; 0.2 m inside the vault
	// The same test as Roadside::Every: one section in each 12 m gets a pair.
	if (Engine::Repeat(c.s, Every) >= CoastLayout::SideStep) return;
	const Engine::Quat along = Engine::LookRotation({c.f.x, 0, c.f.z}) * Engine::AngleAxis(90, Up);
	for (const float x : {Aside, -Aside})
		props.Add(CoastKit::TunnelLamp(), 0, CoastKit::Lamp(),
				  Engine::Compose(CoastShape::W(c, c.sea, {x, Height}), along, Vec3(1)), false, 400);
}

} // namespace

void CoastBuilders::BuildTunnel(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece) {
	const std::span<const RoadSection> sections = stretch.sections;
	std::optional<TunnelHull> before;
	for (size_t i = 0; i + 1 < sections.size(); ++i) {
		const RoadSection &a = sections[i], &b = sections[i + 1];
		if (a.mode != CoastMode::Tunnel) continue;
		Lining(a, b, piece);
		if (!before) before.emplace(shape, a);
		const TunnelHull next(shape, b);
		Rock(a, b, *before, next, piece.mb);
		// The end of this step is the start of the next, so along a tunnel each hull is worked out
		// once.
		before = next;
		Lamps(a, piece.props);
	}

	// The centimetre absorbs rounding: with a border at 200 m, a portal at 199.995 belongs to the
	// stretch that begins there and not to the one that ends.
	const auto here = [&](float s) { return sections.front().s - 0.01f <= s && s < sections.back().s - 0.01f; };
	for (const CoastLayout::Zone& zone : shape.Layout().zones) {
		if (zone.kind != ZoneKind::Tunnel) continue;
		// Portals stand at even metres: a zone from 101 to 149 gets them at 102 and 150.
		const float from = 2 * std::ceil(zone.from / 2), to = 2 * std::floor(zone.to / 2) + 2;
		if (here(from)) Tunnel::Portal(shape, from, -1, piece);
		if (here(to)) Tunnel::Portal(shape, to, 1, piece);
	}
}

} // namespace Torvella::AllodolaSim
