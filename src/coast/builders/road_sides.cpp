#include "coast/builders/roadside.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

namespace {

constexpr int Last = SideProfile::Points - 1;

/// A line of vertices from the road's edge outwards, along one section's profile.
struct Row : SideLine {
	// At a crease two vertices share a place, so that both faces keep their own shade.
	std::array<int, SideProfile::Points> begins; // where the segment to the next point begins
	std::array<int, SideProfile::Points> ends;   // where the segment from the point before ends
	int hit;                                     // first vertex of what is hit
};

constexpr float Tile = 3;             // m
constexpr int HitFrom = 1, HitTo = 6; // profile points that a rider could touch

bool Degenerate(Vec2 segment) { return glm::dot(segment, segment) < 1e-6f; }

/// Do the two point into rather different directions?
bool Turned(Vec2 a, Vec2 b) { return glm::dot(a, b) < 0.3f * glm::length(a) * glm::length(b); }

/// Is the rock so irregular that the ground after this point goes quite another way than the profile?
bool Bent(const Row& row, size_t i) {
	const Vec3 extent = row.ground[i + 1] - row.ground[i];
	const float outwards = glm::dot(extent, Engine::Normalise(row.ground[Last] - row.ground[0]) * Vec3(1, 0, 1));
	return Turned({outwards, extent.y}, row.profile.p[i + 1] - row.profile.p[i]);
}

/// Does the profile turn by more than 38° at this point?
bool Creased(const SideProfile& profile, size_t i) {
	constexpr float Cos38 = 0.78801075f;
	const Vec2 in = profile.p[i] - profile.p[i - 1], out = profile.p[i + 1] - profile.p[i];
	return !Degenerate(in) && !Degenerate(out) && glm::dot(in, out) < Cos38 * glm::length(in) * glm::length(out);
}

/// Builds one side of a stretch, row by row.
class SideRibbon {
public:
	SideRibbon(const CoastShape& shape, int side, CoastPiece& piece, Engine::Random& rnd)
		: shape(shape), side(side), piece(piece), rnd(rnd) {}

	void Build(std::span<const RoadSection> sections);

private:
	Row MakeRow(const RoadSection& c);
	void Join(const Row& a, const Row& b);
	void Continue(const RoadSection& c);
	void Close(const RoadSection& c);
	void ParapetCap(const Row& row, Vec3 facing);

	const CoastShape& shape;
	const int side;
	CoastPiece& piece;
	Engine::Random& rnd;
	std::optional<Row> before; // none: the next row begins a new ribbon
};

Row SideRibbon::MakeRow(const RoadSection& c) {
	Row row;
	row.section = c;
	shape.Side(c, side, row.profile);
	float length = 0;
	for (int i = 0; i <= Last; ++i) {
		const Vec2 point = row.profile.p[size_t(i)];
		if (i > 0) length += glm::distance(row.profile.p[size_t(i) - 1], point);
		const Vec3 place = row.ground[size_t(i)] = shape.Natural(c, side, point, i);
		const Vec2 uv{c.s / Tile, length / Tile};
		row.begins[size_t(i)] = row.ends[size_t(i)] = piece.mb.V(place, uv);
		if (i > 0 && i < Last && Creased(row.profile, size_t(i))) row.ends[size_t(i)] = piece.mb.V(place, uv);
		if (i == HitFrom) row.hit = piece.col.Count();
		if (i >= HitFrom && i <= HitTo) piece.col.V(place, {0, 0});
	}
	return row;
}

void SideRibbon::Join(const Row& a, const Row& b) {
	constexpr float OutOfReach = 4; // m above the road
	for (int i = 0; i < Last; ++i) {
		const size_t k = size_t(i);
		const Vec2 extentA = a.profile.p[k + 1] - a.profile.p[k], extentB = b.profile.p[k + 1] - b.profile.p[k];
		if (Degenerate(extentA) && Degenerate(extentB)) continue;
		const Vec2 along = extentA + extentB;
		const Vec3 facing = Up * along.x - b.section.r * (float(side) * along.y);
		const int sub = a.profile.t[k];
		piece.mb.Quad(sub, a.begins[k], a.ends[k + 1], b.ends[k + 1], b.begins[k], facing);
		if (Turned(extentA, extentB) || Bent(a, k) || Bent(b, k)) // it may show its back
			piece.mb.Quad(sub, a.ground[k], a.ground[k + 1], b.ground[k + 1], b.ground[k], -facing, Tile);

		const bool solid =
			sub == CoastSub::Terrain || sub == CoastSub::Stone || sub == CoastSub::White || sub == CoastSub::Concrete;
		if (i < HitFrom || i >= HitTo || !solid || b.profile.p[k].y >= OutOfReach) continue;
		const int hitA = a.hit + i - HitFrom, hitB = b.hit + i - HitFrom;
		piece.col.Quad(0, hitA, hitA + 1, hitB + 1, hitB, facing);
	}
	if (a.section.mode != CoastMode::Bridge) // which hangs over nothing
		piece.mb.Skirt(CoastSub::Terrain, a.ground[Last], b.ground[Last], b.section.r * float(side));
}

void SideRibbon::Continue(const RoadSection& c) {
	Row row = MakeRow(c);
	if (before) {
		Join(*before, row);
		Roadside(*before, row, side, piece, rnd).Extras();
	}
	before = std::move(row);
}

/// The ribbon goes on as it was up to the section where a tunnel or a bridge begins or ends.
void SideRibbon::Close(const RoadSection& c) {
	const RoadSection last = before->section;
	RoadSection closing = c;
	closing.mode = last.mode;
	closing.white = last.white;
	closing.guard = last.guard;
	Continue(closing);
	if (c.mode == CoastMode::Tunnel && side == last.sea) ParapetCap(*before, {c.f.x, 0, c.f.z});
	before.reset();
}

void SideRibbon::ParapetCap(const Row& row, Vec3 facing) {
	const RoadSection& c = row.section;
	const auto& p = row.profile.p;
	const auto at = [&](Vec2 point) { return CoastShape::W(c, side, point); };
	piece.mb.Quad(c.white ? CoastSub::White : CoastSub::Stone, at(p[1]), at(p[2]), at(p[3]), at({p[3].x, p[1].y}),
				  facing, 0.5f);
}

void SideRibbon::Build(std::span<const RoadSection> sections) {
	const auto apart = [](CoastMode mode) { return mode == CoastMode::Tunnel || mode == CoastMode::Bridge; };
	for (size_t i = 0; i < sections.size(); ++i) {
		const RoadSection& c = sections[i];
		const CoastMode last = i > 0 ? sections[i - 1].mode : c.mode;
		if (before && c.mode != last && (apart(c.mode) || apart(last))) Close(c);
		if (c.mode == CoastMode::Tunnel) continue;
		Continue(c);
		if (last == CoastMode::Tunnel && side == c.sea) ParapetCap(*before, {-c.f.x, 0, -c.f.z});
	}
}

} // namespace

void CoastBuilders::BuildSides(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece) {
	for (const int side : {-1, 1}) SideRibbon(shape, side, piece, stretch.rnd).Build(stretch.sections);
}

} // namespace Torvella::AllodolaSim
