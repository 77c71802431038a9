#include "coast/builders/masonry.h"
#include "coast/builders/site.h"
#include "coast/kit/coast_kit.h"
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

// The gorge

constexpr int Points = 2 * SideProfile::Points, Levels = 8, FloorSteps = 12;

/// One of its two walls: it hangs from the ground where the bridge ends, and leans inwards.
struct GorgeWall {
	RoadSection c;
	Vec3 inwards; // horizontal unit vector, along the road
	int number;
	std::array<Vec2, Points> top; // distance towards the sea, height above the road
	std::array<std::array<Vec3, Levels>, Points> places{};

	GorgeWall(const CoastShape& shape, const RoadSection& end, Vec3 inwards, int number);
	float Floor(float x) const { return CoastShape::GorgeFloor(x) - c.e; }
	float FootNear(float x, float within) const;
	void Build(MeshBuilder& mb) const;

private:
	void GorgeTop(const CoastShape& shape);
};

/// The outline of the ground across the road, from the mountain to the sea.
void GorgeWall::GorgeTop(const CoastShape& shape) {
	SideProfile land, sea;
	shape.Side(c, -c.sea, land);
	shape.Side(c, c.sea, sea);
	for (size_t k = 0; k < SideProfile::Points; ++k) {
		const size_t landwards = SideProfile::Points - 1 - k, seawards = SideProfile::Points + k;
		top[landwards] = {-land.p[k].x, land.p[k].y};
		top[seawards] = sea.p[k];
		// Exactly where the road's sides end.
		places[landwards][0] = shape.Natural(c, -c.sea, land.p[k], int(k));
		places[seawards][0] = shape.Natural(c, c.sea, sea.p[k], int(k));
	}
}

GorgeWall::GorgeWall(const CoastShape& shape, const RoadSection& end, Vec3 inwards, int number)
	: c(end), inwards(inwards), number(number) {
	constexpr float Lean = 0.42f, Rough = 2.4f; // m for each metre of depth; m
	constexpr float ParapetTo = 6;              // m from the road's middle, on the sea's side
	GorgeTop(shape);
	for (size_t k = 0; k < Points; ++k) {
		const float x = top[k].x, high = top[k].y;
		const float parapet = x > 0 && x < ParapetTo ? high : 0; // it stands on the rock, which leans
		for (int i = 1; i < Levels; ++i) {
			const float down = (high - Floor(x)) * float(i) / (Levels - 1);
			float push = std::max(0.f, Lean * (down - parapet));
			if (i < Levels - 1) push += Rough * (Noise(9 * float(number) + 0.21f * x, 0.19f * (high - down)) - 0.5f);
			places[k][size_t(i)] = places[k][0] - Up * down + inwards * push;
		}
	}
}

/// How far into the gap its foot comes, within some metres of a distance towards the sea, m.
float GorgeWall::FootNear(float x, float within) const {
	float foot = 0;
	for (size_t k = 0; k < Points; ++k)
		if (std::abs(top[k].x - x) <= within) foot = std::max(foot, glm::dot(places[k].back() - c.p, inwards));
	return foot;
}

/// Below the parapet's upright sides the outline's points lie under each other: nothing is to be seen between them, but
/// it would bend the normals of what is.
void AddUnlessNarrow(MeshBuilder& mb, int sub, int a, int b, int c, int d, Vec3 facing) {
	const auto at = [&](int i) { return mb.v[size_t(i)]; };
	const Vec3 across = at(c) - at(a), along = at(d) - at(b);
	const float longest = std::max(glm::length(across), glm::length(along));
	if (glm::length(glm::cross(across, along)) > 0.01f * longest) mb.Quad(sub, a, b, c, d, facing);
}

/// It is seen from both sides, because it folds where the road's sides bulge and where it stands in the sea.
void GorgeWall::Build(MeshBuilder& mb) const {
	constexpr float Tile = 3, UnderTheRoad = 5.1f; // m
	for (const Vec3 facing : {inwards, -inwards}) {
		const int first = mb.Count();
		for (size_t k = 0; k < Points; ++k)
			for (const Vec3 place : places[k]) mb.V(place, Vec2(top[k].x, place.y - c.e) / Tile);
		for (int k = 0; k + 1 < Points; ++k) {
			const float from = std::abs(top[size_t(k)].x), to = std::abs(top[size_t(k) + 1].x);
			const int sub = from < UnderTheRoad && to < UnderTheRoad ? CoastSub::Stone : CoastSub::Terrain;
			for (int i = first + k * Levels; i + 1 < first + (k + 1) * Levels; ++i)
				AddUnlessNarrow(mb, sub, i, i + 1, i + Levels + 1, i + Levels, facing);
		}
	}
}

void GorgeFloor(const GorgeWall& a, const GorgeWall& b, MeshBuilder& mb) {
	constexpr float BeachFrom = -8; // m towards the sea
	const int first = mb.Count();
	for (size_t k = 0; k < Points; ++k)
		for (int j = 0; j <= FloorSteps; ++j) {
			const Vec3 place = Lerp(a.places[k].back(), b.places[k].back(), float(j) / FloorSteps);
			mb.V(place, {0.25f * place.x, 0.25f * place.z});
		}
	for (int k = 0; k + 1 < Points; ++k)
		for (int j = 0; j < FloorSteps; ++j) {
			const int corner = first + k * (FloorSteps + 1) + j, next = corner + FloorSteps + 1;
			AddUnlessNarrow(mb, a.top[size_t(k)].x > BeachFrom ? CoastSub::Pebbles : CoastSub::Terrain, corner,
							corner + 1, next + 1, next, Up);
		}
}

void GorgeEnd(const GorgeWall& a, const GorgeWall& b, Vec3 sea, MeshBuilder& mb) {
	const auto &from = a.places[0], &to = b.places[0];
	for (size_t i = 0; i + 1 < Levels; ++i) mb.Quad(CoastSub::Terrain, from[i], to[i], to[i + 1], from[i + 1], sea, 3);
}

// The bridge

/// The arch that carries the deck, by the share of its length.
struct Arch {
	static constexpr float FromTheEnd = 8.778f, HalfWidth = 4.9f; // m
	const CoastLayout& layout;
	float from, to; // arc lengths

	Arch(const CoastShape& shape)
		: layout(shape.Layout()), from(shape.BridgeFrom() + FromTheEnd), to(shape.BridgeTo() - FromTheEnd) {}
	static float Top(float t) { // m above the road: 2.25 m under it at the crown, 22 m at the springings
		const float u = 2 * t - 1;
		return 19.75f * (1 - u * u) - 22;
	}
	static float Thickness(float t) { return 2.2f - Clamp01(1 - std::abs(2 * t - 1)); }
	float S(float t) const { return from + (to - from) * t; }

	void Build(MeshBuilder& mb) const;
	void Columns(MeshBuilder& mb) const;
};

void Arch::Build(MeshBuilder& mb) const {
	constexpr int Steps = 24;
	constexpr float Tile = 3;
	// Its four faces, as the corners between which they run: side (-1, +1) and whether it is the lower one.
	struct Corner {
		float side, low;
	};
	static constexpr struct {
		Corner a, b;
		float sideways, up; // where the face looks
	} Faces[] = {{{-1, 0}, {1, 0}, 0, 1}, {{-1, 1}, {1, 1}, 0, -1}, {{-1, 0}, {-1, 1}, -1, 0}, {{1, 0}, {1, 1}, 1, 0}};
	for (const auto& face : Faces)
		for (int i = 0; i <= Steps; ++i) {
			const float t = float(i) / Steps, s = S(t);
			const Site site(layout, s);
			const auto add = [&](Corner corner) {
				const float y = Top(t) - corner.low * Thickness(t);
				const float across = face.up != 0 ? (corner.side > 0 ? 2.3f * Tile : 0) : y;
				return mb.V(site.At(0, corner.side * HalfWidth, y), Vec2(s, across) / Tile);
			};
			const int k = add(face.a);
			add(face.b);
			const Vec3 facing = Up * face.up + site.sea * face.sideways;
			if (i > 0) mb.Quad(CoastSub::Concrete, k - 2, k - 1, k + 1, k, facing);
		}
}

/// Between arch and deck, but not at the crown, where they nearly touch.
void Arch::Columns(MeshBuilder& mb) const {
	for (int m = 1; m < 24; m += 2) {
		const float t = float(m) / 24;
		if (Top(t) > -2.6f) continue;
		const Site site(layout, S(t));
		Masonry::PierBox(mb, site.At(0, 0, Top(t)), site.At(0, 0, -1.45f), site.sea, site.ahead, 4.7f, 0.32f);
	}
}

} // namespace

bool CoastBuilders::BuildBridge(const CoastShape& shape, CoastPiece& piece, std::vector<Mat4>& beachBoats) {
	if (shape.BridgeTo() == 0) return false;
	const RoadSection c0 = SecAt(shape, shape.BridgeFrom(), -1), c1 = SecAt(shape, shape.BridgeTo(), 1);
	const Site begin(c0), end(c1);
	const GorgeWall a(shape, c0, begin.ahead, 0), b(shape, c1, -end.ahead, 1);
	a.Build(piece.mb);
	b.Build(piece.mb);
	GorgeFloor(a, b, piece.mb);
	GorgeEnd(a, b, begin.sea, piece.mb);
	const Arch arch(shape);
	arch.Build(piece.mb);
	arch.Columns(piece.mb);

	const float width = glm::distance(Vec2(c0.p.x, c0.p.z), Vec2(c1.p.x, c1.p.z));
	/// On the gorge's floor: a share of the way across, and metres towards the sea.
	const auto onFloor = [&](float across, float x, float above) {
		Vec3 place = Lerp(c0.p, c1.p, across) + begin.sea * x;
		place.y = CoastShape::GorgeFloor(x) + above;
		return place;
	};
	Random rnd(9);
	for (int i = 0; i < 3; ++i) {
		constexpr float Size = 0.7f, Apart = 1; // m between a house and the rock
		const MeshPtr house = CoastKit::House(i + 2);
		const float x = -10 - 9 * float(i), room = Size * house->bounds.Size().x / 2 + Apart;
		const float first = a.FootNear(x, room) + room, last = width - b.FootNear(x, room) - room;
		const float along = std::clamp((0.25f + 0.25f * float(i)) * width, std::min(first, last), last);
		piece.props.AddAll(house, CoastKit::HouseMaterials(rnd.Next(CoastKit::PlasterCount)),
						   Compose(onFloor(along / width, x, 0.02f), LookRotation(-begin.sea), Vec3(Size)), true, 1600);
	}
	const Quat ashore = LookRotation(begin.sea) * AngleAxis(90, Up) * AngleAxis(3, Forward);
	for (int i = 0; i < 3; ++i)
		beachBoats.push_back(Compose(onFloor(0.3f + 0.2f * float(i), 10 + 2 * float(i), 0.05f), ashore, Vec3(1)));
	return true;
}

} // namespace Torvella::AllodolaSim
