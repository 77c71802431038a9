/*
 * Builds the road's deck twice, as a mesh to be drawn and a coarser one for collisions, then lays
 * paint, patches, sealed cracks, iron and steel over the drawn one as thin surfaces. BuildRoad
 * makes the deck and its lines; BuildDetails scatters the rest with the stretch's random
 * generator. Both work through a RoadPainter, which asks the layout where the road lies at a
 * distance s and appends to the piece's mesh. Manholes and crosswalks are also noted in RoadMarks.
 * OnPaint answers from those marks, the layout and the paint's measures, without looking at the
 * mesh, so the two must be changed together.
 */
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

using Engine::CeilToInt;
using Engine::RoundToInt;
using Engine::Up;

namespace {

// They ascend from left to right. The first and last gaps, 0.8 m wide, are the shoulders, which
// JoinRows gives a material of their own.
constexpr float Crown[] = {-5.05f, -4.25f, -2.8f, -1.4f, 0, 1.4f, 2.8f, 4.25f, 5.05f}; // the deck's vertices, m
constexpr int Last = int(std::size(Crown)) - 1;

// Paint. Lengths and lateral offsets in metres.
constexpr float EdgeLine = 4.12f, LineWidth = 0.12f;
// Dashes are counted from s = 0 and not from where a stretch begins, so neighbouring stretches and
// OnPaint agree on where they lie.
constexpr float DashEvery = 12, DashLength = 4.5f;
constexpr int OuterStripe = 4; // a crosswalk's stripes lie at whole metres, from -4 to 4
constexpr float StripeHalf = 0.25f;

// What lies on the deck is lifted a little, so that it never flickers, m.
constexpr float PatchLift = 0.004f, SealLift = 0.005f, EdgeLift = 0.006f, IronLift = 0.006f, PaintLift = 0.007f,
				JointLift = 0.008f;

/// Nobody may overtake there: the centre line has no gaps.
bool SolidLine(const CoastLayout& layout, float s) {
	return layout.In(ZoneKind::Hairpin, s) || layout.In(ZoneKind::Tunnel, s) || layout.In(ZoneKind::Bridge, s);
}

/// The road's surface across one place.
struct Across {
	Vec3 centre, right;

	Across(const CoastLayout& layout, float s) : centre(layout.track->Position(s)), right(layout.Right(s)) {}
	// Neither constructor is explicit, because Deck hands a section straight to RowAt and the pair
	// {layout, s} to MiddleRow.
	Across(const RoadSection& c) : centre(c.p), right(c.r) {}
	Vec3 At(float x, float lift = 0) const { return centre + right * x + Up * (CoastShape::CrownY(x) + lift); }
};

// The deck

using DeckRow = std::array<Vec3, Last + 1>;

DeckRow RowAt(const Across& road) {
	DeckRow row;
	for (size_t i = 0; i < row.size(); ++i) row[i] = road.At(Crown[i]);
	return row;
}

/// Halfway between two rows. The shoulders' edges stay straight there, because the sides that join them do.
DeckRow MiddleRow(const Across& road, const DeckRow& before, const DeckRow& after) {
	// The two outermost points are averaged; the seven between them come from the track itself and
	// so follow its curve.
	DeckRow row = RowAt(road);
	for (const size_t edge : {size_t(0), size_t(Last)}) row[edge] = (before[edge] + after[edge]) * 0.5f;
	return row;
}

int ShoulderOf(CoastMode mode) {
	switch (mode) {
	case CoastMode::Village:
	case CoastMode::Promenade:
		return CoastSub::Concrete;
	case CoastMode::Tunnel:
	case CoastMode::Bridge:
		return CoastSub::Asphalt;
	default:
		return CoastSub::Pebbles;
	}
}

// Returns the index of the row's first vertex, from which JoinRows counts. The texture follows s
// itself, so it runs on from one row to the next whatever the distance between them.
int AddRow(MeshBuilder& mb, const DeckRow& row, float s) {
	constexpr float Tile = 3.5f; // m
	const int first = mb.Count();
	for (size_t i = 0; i < row.size(); ++i) mb.V(row[i], {Crown[i] / Tile, s / Tile});
	return first;
}

// `before` and `after` are the first vertices of two rows in the same builder. Nine vertices a row
// make eight quads.
void JoinRows(MeshBuilder& mb, int before, int after, int shoulder, int lane) {
	for (int i = 0; i < Last; ++i)
		mb.Quad(i == 0 || i == Last - 1 ? shoulder : lane, before + i, before + i + 1, after + i + 1, after + i, Up);
}

void Deck(const CoastLayout& layout, std::span<const RoadSection> sections, CoastPiece& piece) {
	DeckRow before;
	// The last row's first vertex in the drawn mesh and in the collision mesh. They are kept apart
	// because the middle rows go into the drawn mesh alone, so the two counts drift.
	int seen = -1, hit = -1;
	for (size_t k = 0; k < sections.size(); ++k) {
		const RoadSection& c = sections[k];
		const DeckRow row = RowAt(c);
		const int shoulder = ShoulderOf(c.mode);
		// Sections at 100 and 102 m get a row at 101; sections 1 m apart get none. `before` must
		// still hold the previous section's row here, so it is replaced at the loop's end.
		if (k > 0 && c.s - sections[k - 1].s > 1.5f) {
			const float s = (sections[k - 1].s + c.s) / 2;
			const int middle = AddRow(piece.mb, MiddleRow({layout, s}, before, row), s);
			JoinRows(piece.mb, seen, middle, shoulder, CoastSub::Asphalt);
			seen = middle;
		}
		const int first = AddRow(piece.mb, row, c.s), hitFirst = piece.col.Count();
		for (const Vec3 point : row) piece.col.V(point, {0, 0});
		if (k > 0) {
			// `seen` is the middle row if one was just added, otherwise the previous section's.
			// The collision mesh goes straight from section to section.
			JoinRows(piece.mb, seen, first, shoulder, CoastSub::Asphalt);
			JoinRows(piece.col, hit, hitFirst, 0, 0);
		}
		before = row;
		seen = first;
		hit = hitFirst;
	}
}

// What lies on it

class RoadPainter {
public:
	RoadPainter(const CoastLayout& layout, MeshBuilder& mb) : layout(layout), mb(mb) {}

	// About one row for each metre, so that the line bends with the road.
	void Line(float s0, float s1, float x) { Strip(s0, s1, x, std::max(1, RoundToInt(s1 - s0)), EdgeLift); }
	void Dash(float s0, float s1, float x) { Strip(s0, s1, x, std::max(1, CeilToInt((s1 - s0) / 1.5f)), PaintLift); }
	/// `step`: m between its rows at most.
	void Surface(int sub, float s0, float s1, float x0, float x1, float lift, float step);
	void CrackSeal(float s0, float length, float x, float phase);
	void Manhole(float s, float x);

private:
	void Strip(float s0, float s1, float x, int steps, float lift);

	const CoastLayout& layout;
	MeshBuilder& mb;
};

// `steps` must be at least 1, since it divides the length; Line and Dash see to that. Each row
// adds two vertices, so the previous row's are left - 2 and left - 1.
void RoadPainter::Strip(float s0, float s1, float x, int steps, float lift) {
	for (int i = 0; i <= steps; ++i) {
		const float s = s0 + (s1 - s0) * float(i) / float(steps);
		const Across road(layout, s);
		const int left = mb.V(road.At(x - LineWidth / 2, lift), {0, s / 2.2f});
		mb.V(road.At(x + LineWidth / 2, lift), {1, s / 2.2f});
		if (i > 0) mb.Quad(CoastSub::Paint, left - 2, left - 1, left + 1, left, Up);
	}
}

// Three vertices across let the surface bend with the crown between x0 and x1. The number of steps
// is rounded up: 4 m with a step of 1.2 gives four steps of 1 m.
void RoadPainter::Surface(int sub, float s0, float s1, float x0, float x1, float lift, float step) {
	const int steps = std::max(1, CeilToInt((s1 - s0) / step));
	for (int i = 0; i <= steps; ++i) {
		const float s = s0 + (s1 - s0) * float(i) / float(steps);
		const Across road(layout, s);
		const int first = mb.Count();
		for (const float x : {x0, (x0 + x1) / 2, x1}) mb.V(road.At(x, lift), {x / 1.5f, s / 1.5f});
		if (i == 0) continue;
		// The previous row lies three vertices back, and two quads side by side join it to this
		// one.
		for (const int k : {first, first + 1}) mb.Quad(sub, k - 3, k - 2, k + 1, k, Up);
	}
}

/// Bitumen poured into a crack, which wanders along the road.
void RoadPainter::CrackSeal(float s0, float length, float x, float phase) {
	constexpr float Half = 0.02f, Widest = 4.1f; // m
	// Rows lie half a metre apart and stop at the last one within the length: 2.3 m gives five
	// rows and a seal of 2 m.
	for (float s = s0; s <= s0 + length; s += 0.5f) {
		const Across road(layout, s);
		const float wander = 0.12f * std::sin(phase + 1.7f * s) + 0.05f * std::sin(phase + 4.1f * s);
		// The two waves add up to 0.17 m at most to either side. The clamp keeps the seal off the
		// shoulders, which begin at 4.25 m; where it meets an edge line it lies 1 mm below the
		// paint.
		const float at = std::clamp(x + wander, -Widest, Widest);
		// Both edges take the height of the seal's middle, which is near enough for a width of 4
		// cm.
		const float lift = SealLift + CoastShape::CrownY(at);
		const int left = mb.V(road.centre + road.right * (at - Half) + Up * lift, {0, 0});
		mb.V(road.centre + road.right * (at + Half) + Up * lift, {0, 0});
		if (s > s0) mb.Quad(CoastSub::Bitumen, left - 2, left - 1, left + 1, left, Up);
	}
}

void RoadPainter::Manhole(float s, float x) {
	constexpr int Sides = 14;
	constexpr float Radius = 0.36f; // m
	const Across road(layout, s);
	const Vec3 along = layout.track->Forward(s), ahead = Engine::Normalise(Vec3(along.x, 0, along.z));
	const Vec3 centre = road.At(x, IronLift);
	const int middle = mb.V(centre, {0.5f, 0.5f});
	// Fifteen rim points for fourteen triangles: the last falls on the first and closes the
	// circle.
	for (int i = 0; i <= Sides; ++i) {
		const float angle = float(i) * 2 * Engine::Pi / Sides, c = std::cos(angle), d = std::sin(angle);
		const int rim = mb.V(centre + Radius * (road.right * c + ahead * d), {0.5f + 0.5f * c, 0.5f + 0.5f * d});
		if (i > 0) mb.Tri(CoastSub::Iron, middle, rim - 1, rim, Up);
	}
}

void CentreLine(const CoastLayout& layout, std::span<const RoadSection> sections, RoadPainter& painter) {
	const float from = sections.front().s, to = sections.back().s;
	// Starts a whole period early, so that a dash already begun before the stretch is not lost.
	// From 100 m the first is at 96; it ends at 100.5, so the piece from 100 to 100.5 is painted.
	// A dash that ended earlier fails the test end > start.
	for (float dash = std::ceil(from / DashEvery) * DashEvery - DashEvery; dash < to; dash += DashEvery) {
		const float start = std::max(from, dash), end = std::min(to, dash + DashLength);
		if (end > start && !SolidLine(layout, start)) painter.Dash(start, end, 0);
	}
	// Where the line is solid, a dash from each section to the next closes the gaps.
	for (size_t i = 0; i + 1 < sections.size(); ++i) {
		const RoadSection& c = sections[i];
		if (c.hairpin || c.mode == CoastMode::Tunnel || c.mode == CoastMode::Bridge)
			painter.Dash(c.s, sections[i + 1].s, 0);
	}
}

// Details. The order of the random numbers decides where they lie.

void Patches(const RoadStretch& stretch, RoadPainter& painter) {
	Engine::Random& rnd = stretch.rnd;
	const int count = rnd.Next(3) + 1;
	for (int i = 0; i < count; ++i) {
		const float length = 1.5f + 4.5f * rnd.NextFloat(), width = 1 + 1.8f * rnd.NextFloat();
		// The range for the start stays at least 1 m, even if the patch is longer than the
		// stretch.
		const float s = stretch.s0 + std::max(1.f, stretch.s1 - stretch.s0 - length) * rnd.NextFloat();
		// x is the patch's left edge. On the right, a patch 2 m wide with a draw of 0.5 lies from
		// 1.2 to 3.2 m, and none there reaches beyond 4 m.
		const float side = rnd.NextFloat() < 0.5f ? -1 : 1, x = side * (0.4f + (3.6f - width) * rnd.NextFloat());
		painter.Surface(CoastSub::Patch, s, s + length, x, x + width, PatchLift, 1.2f);
	}
}

void CrackSeals(const RoadStretch& stretch, RoadPainter& painter) {
	Engine::Random& rnd = stretch.rnd;
	const int count = rnd.Next(4) + 2;
	for (int i = 0; i < count; ++i) {
		// The longest seal is 2 + 7 = 9 m, so in a stretch longer than that it ends before s1.
		const float s = stretch.s0 + (stretch.s1 - stretch.s0 - 9) * rnd.NextFloat();
		const float length = 2 + 7 * rnd.NextFloat(), x = -4 + 8 * rnd.NextFloat(), phase = 10 * rnd.NextFloat();
		painter.CrackSeal(s, length, x, phase);
	}
}

/// A strip of steel across the bridge about every 20 m.
void ExpansionJoints(const CoastLayout& layout, const RoadStretch& stretch, RoadPainter& painter) {
	constexpr float Half = 0.09f, Edge = 5; // m
	for (const CoastLayout::Zone& zone : layout.zones) {
		if (zone.kind != ZoneKind::Bridge) continue;
		// The joints divide the bridge evenly and include both its ends: 66 m gives three spans of
		// 22 m and four joints.
		const int spans = std::max(1, RoundToInt((zone.to - zone.from) / 20));
		for (int i = 0; i <= spans; ++i) {
			const float s = zone.from + (zone.to - zone.from) * float(i) / float(spans);
			// A joint exactly at s1 is left to the stretch that begins there; otherwise both would
			// build it.
			if (s < stretch.s0 || s >= stretch.s1) continue;
			// Two halves give five points across the road instead of three, which follow the crown
			// more closely.
			painter.Surface(CoastSub::Steel, s - Half, s + Half, -Edge, 0, JointLift, 0.2f);
			painter.Surface(CoastSub::Steel, s - Half, s + Half, 0, Edge, JointLift, 0.2f);
		}
	}
}

void Manholes(const RoadStretch& stretch, int count, RoadPainter& painter, RoadMarks& marks) {
	Engine::Random& rnd = stretch.rnd;
	for (int i = 0; i < count; ++i) {
		const float s = stretch.s0 + 10 + (stretch.s1 - stretch.s0 - 20) * rnd.NextFloat();
		const float side = rnd.NextFloat() < 0.5f ? -1 : 1, x = side * (1.8f + 1.4f * rnd.NextFloat());
		marks.manholes.emplace_back(s, x);
		painter.Manhole(s, x);
	}
}

void Crosswalk(float s, RoadPainter& painter, RoadMarks& marks) {
	constexpr float Length = 3;
	// The outer stripes, from 3.75 to 4.25 m, cover the edge lines. PaintLift is above EdgeLift,
	// so the two don't flicker.
	for (int stripe = -OuterStripe; stripe <= OuterStripe; ++stripe)
		painter.Surface(CoastSub::Paint, s, s + Length, float(stripe) - StripeHalf, float(stripe) + StripeHalf,
						PaintLift, 0.6f);
	marks.crosswalks.emplace_back(s, s + Length);
}

} // namespace

void CoastBuilders::BuildRoad(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece) {
	const CoastLayout& layout = shape.Layout();
	Deck(layout, stretch.sections, piece);
	RoadPainter painter(layout, piece.mb);
	const float from = stretch.sections.front().s, to = stretch.sections.back().s;
	painter.Line(from, to, EdgeLine);
	painter.Line(from, to, -EdgeLine);
	CentreLine(layout, stretch.sections, painter);
}

void CoastBuilders::BuildDetails(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece,
								 RoadMarks& marks) {
	const CoastLayout& layout = shape.Layout();
	RoadPainter painter(layout, piece.mb);
	Patches(stretch, painter);
	CrackSeals(stretch, painter);
	ExpansionJoints(layout, stretch, painter);

	const auto inhabited = [](const RoadSection& c) {
		return c.mode == CoastMode::Village || c.mode == CoastMode::Promenade;
	};
	const bool town = std::ranges::any_of(stretch.sections, inhabited);
	// In a town the draw is skipped altogether, because && stops at !town. Taking it there too
	// would shift the numbers that place the manholes and the crosswalk.
	if (!town && stretch.rnd.NextFloat() >= 0.25f) return;
	Manholes(stretch, town ? 2 : 1, painter, marks);
	if (town && stretch.rnd.NextFloat() < 0.7f)
		Crosswalk(stretch.s0 + 30 + 30 * stretch.rnd.NextFloat(), painter, marks);
}

bool CoastBuilders::OnPaint(const CoastShape& shape, const RoadMarks& marks, float s, float lateral) {
	const float x = std::abs(lateral);
	// EdgeLine plus and minus half of LineWidth, written out; change them together.
	if (x > 4.06f && x < 4.18f) return true; // the edge lines
	// At s = 100 the remainder is 4, on a dash; at 101 it is 5, in a gap, unless the line is solid
	// there.
	if (x < LineWidth / 2 && (Engine::Repeat(s, DashEvery) < DashLength || SolidLine(shape.Layout(), s))) return true;
	// The nearest stripe, with both sides of the road folded into one. Without the limit, x = 4.8
	// would round to 5 and count as paint, though the last stripe ends at 4.25.
	const float stripe = std::min(std::round(x), float(OuterStripe));
	if (std::abs(x - stripe) >= StripeHalf) return false;
	return std::ranges::any_of(marks.crosswalks, [s](Vec2 range) { return range.x <= s && s <= range.y; });
}

} // namespace Torvella::AllodolaSim
