// Threads, hexagons and nuts. An engine has a hundred of them, so they are drawn with few points: their normals and
// their shade tell what the points can't.
#include "fittings.h"

namespace Torvella::Models {

using Engine::DegToRad;

namespace {

/// Of the pitch: how deep a thread's grooves are, and how far its crests stay away from the nominal diameter. Bolt and
/// nut turn against each other in any way, so their crests may hardly meet.
constexpr float OuterDepth = 0.46f, InnerDepth = 0.46f, OuterCrest = 0.14f, InnerCrest = 0.31f;
constexpr int InnerSteps = 18; // a turn

/// These are drawn along y and laid along other axes.
Solid Laid(const Solid& solid, Along axis) {
	if (axis == Along::Y) return solid;
	return axis == Along::Z ? solid.Turned(Along::X, 90) : solid.Turned(Along::Z, -90);
}

/// A surface put together corner by corner.
struct Patchwork {
	struct Corner {
		uint32_t point;
		Vec3 normal;
		float shade = 1;
	};
	Solid solid;

	uint32_t Point(Vec3 at) {
		solid.points.emplace_back(at);
		return uint32_t(solid.points.size() - 1);
	}
	void Add(const Corner& a, const Corner& b, const Corner& c) {
		const Vec3 pa(solid.points[a.point]), pb(solid.points[b.point]), pc(solid.points[c.point]);
		if (glm::length(glm::cross(pb - pa, pc - pa)) < 1e-5f) return;
		Solid::Face face{{a.point, b.point, c.point}, {a.normal, b.normal, c.normal}, {}};
		face.keep = true;
		face.shade = {a.shade, b.shade, c.shade};
		solid.faces.push_back(face);
	}
	/// Between a lower and an upper line, from one column to the next.
	void AddBand(const Corner& low, const Corner& nextLow, const Corner& high, const Corner& nextHigh) {
		Add(low, high, nextHigh), Add(low, nextHigh, nextLow);
	}
};

Vec3 Outwards(int column, int steps) {
	const Vec2 way = Polar(1, 360 * float(column % steps) / float(steps));
	return {way.x, 0, way.y};
}
/// Half a step on: seen along the axes, a thread shows the middle of a face and not an edge.
Vec3 ThreadColumn(int column, int steps) { return Outwards(2 * column + 1, 2 * steps); }

struct Helix {
	float crest, root; // radii; a nut's root is the larger
	float from, to, turns;
	int steps; // a turn
};

/// Two lines wind round the axis: the bright crest, and the dark root half a pitch above it. The normals of one lean
/// up, those of the other down, so that each flank has its own light without a sharp edge, which would double the
/// vertices. At both ends the crest sinks to the root.
Solid Flanks(const Helix& helix) {
	constexpr float Lean = 0.8f, RootShade = 0.62f;
	const bool inside = helix.root > helix.crest;
	const float runOut = inside ? 0.2f : 0.6f; // pitches
	const float pitch = (helix.to - helix.from) / helix.turns;
	Patchwork flanks;
	const auto corner = [&](int column, bool crest) {
		const float turn = float(column) / float(helix.steps) - (crest ? 1 : 0.5f);
		const float height = helix.from + pitch * std::clamp(turn, 0.f, helix.turns);
		const float full = Engine::Clamp01(std::min(turn, helix.turns - turn) / runOut);
		const Vec3 out = ThreadColumn(column, helix.steps);
		const float radius = crest ? Engine::Lerp(helix.root, helix.crest, full) : helix.root;
		const Vec3 normal = Engine::Normalise((inside ? -out : out) + Engine::Up * (crest ? Lean : -Lean) * full);
		return Patchwork::Corner{flanks.Point(out * radius + Engine::Up * height), normal,
								 crest ? 1 : Engine::Lerp(1.f, RootShade, full)};
	};
	const size_t steps = size_t(helix.steps), count = size_t(std::ceil((helix.turns + 1.5f) * float(steps)));
	std::vector<Patchwork::Corner> crests, roots;
	for (size_t i = 0; i <= count; ++i) crests.push_back(corner(int(i), true)), roots.push_back(corner(int(i), false));
	// Beyond the ends both lines run on the same circle, and share its points.
	for (size_t i = steps / 2 + 1; i-- > 0;) roots[i] = crests[i];
	for (size_t i = size_t(std::ceil((helix.turns + 1) * float(steps))); i <= count; ++i) crests[i] = roots[i];
	for (size_t i = 0; i < count; ++i) {
		const size_t a = inside ? i + 1 : i, b = inside ? i : i + 1;
		flanks.AddBand(crests[a], crests[b], roots[a], roots[b]);
		if (i + steps < count) flanks.AddBand(roots[a], roots[b], crests[a + steps], crests[b + steps]);
	}
	// In a hole, what is level with the root would only cover the wall.
	const auto onWall = [&](uint32_t point) {
		const glm::dvec3 at = flanks.solid.points[point];
		return std::hypot(at.x, at.z) > helix.root - 1e-3;
	};
	if (inside)
		std::erase_if(flanks.solid.faces,
					  [&](const Solid::Face& face) { return std::ranges::all_of(face.points, onWall); });
	return Seamless(flanks.solid);
}

/// A rod's upper end at height 0: a flat with a round edge, of more corners than the thread below it.
Solid RodEnd(float radius, float edge, int steps) {
	Patchwork end;
	std::vector<Patchwork::Corner> flat, rim;
	for (int i = 0; i < steps; ++i) {
		const Vec3 out = ThreadColumn(i, steps);
		flat.push_back({end.Point(out * (radius - edge)), Engine::Up});
		rim.push_back({end.Point(out * radius - Engine::Up * edge), out});
	}
	for (size_t i = 0; i < flat.size(); ++i) {
		const size_t next = (i + 1) % flat.size();
		end.AddBand(rim[i], rim[next], flat[i], flat[next]);
		if (i > 0 && next > 0) end.Add(flat[0], flat[next], flat[i]);
	}
	return Seamless(end.solid);
}

/// Of the hole that an inner thread lies in.
float BoreRadius(float diameter, float pitch) { return diameter / 2 + (InnerDepth - InnerCrest) * pitch; }

Solid InnerFlanks(float diameter, float pitch, float from, float to, int steps, float mostTurns) {
	constexpr float Proud = 0.01f; // mm: the root stays before the wall
	return Flanks({diameter / 2 - InnerCrest * pitch, BoreRadius(diameter, pitch) - Proud, from, to,
				   std::min((to - from) / pitch, mostTurns), steps});
}

} // namespace

Solid Thread(float diameter, float pitch, float from, float to, Along axis, int vertices) {
	constexpr int FewestSteps = 8, RoundSteps = 12;
	constexpr float Coarsest = 1.5f;    // times its pitch
	constexpr float VerticesPerMm = 42; // of the diameter
	if (!vertices) vertices = diameter < 6 ? 245 : diameter <= 8 ? 300 : int(VerticesPerMm * diameter);
	const float edge = std::min(0.3f * pitch, (to - from) / 4), crest = diameter / 2 - OuterCrest * pitch;
	// A step round the axis costs two vertices in every turn, and six at the ends.
	const float turns = (to - from - 2 * edge) / pitch;
	// Where that leaves it angular, it is drawn with fewer turns.
	const auto stepsFor = [&](float drawnTurns) { return int(float(vertices) / (2 * drawnTurns + 6)); };
	const int fewest = std::clamp(stepsFor(turns / Coarsest), FewestSteps, RoundSteps);
	const int steps = std::clamp(stepsFor(turns), fewest, std::max(fewest, 10 + int(diameter)));
	const int endSteps = std::max(steps, RoundSteps);
	const float mostTurns = std::max(float(vertices - 4 * endSteps) / float(2 * steps) - 1, 1.f);
	const float root = crest - OuterDepth * pitch;
	const Solid end = RodEnd(root, edge, endSteps);
	return Laid(Flanks({crest, root, from + edge, to - edge, std::min(turns, mostTurns), steps})
					.With(end.Mirrored(Along::Y).Moved({0, from, 0}))
					.With(end.Moved({0, to, 0})),
				axis);
}

Solid InnerThread(float diameter, float pitch, float from, float to, Along axis) {
	constexpr float MostTurns = 8;
	return Laid(InnerFlanks(diameter, pitch, from, to, diameter > 20 ? 2 * InnerSteps : InnerSteps, MostTurns), axis);
}

Solid HexBody(float acrossFlats, float from, float to, bool chamferFrom, bool chamferTo, Along axis) {
	// The chamfer is a cone of 30° that leaves a disc a little smaller than the flats.
	constexpr int OnFlat = 4, Steps = 6 * OnFlat;
	const float disc = 0.475f * acrossFlats, slope = std::tan(30 * DegToRad);
	const auto flatOf = [](int column) { return Outwards(column / OnFlat * 2 + 1, 12); };
	Patchwork hex;
	const auto end = [&](float height, float way, bool chamfered) {
		std::vector<uint32_t> rim, flat;
		for (int i = 0; i < Steps; ++i) {
			const Vec3 out = Outwards(i, Steps);
			const float radius = acrossFlats / 2 / glm::dot(out, flatOf(i)), drop = (radius - disc) * slope;
			rim.push_back(hex.Point(out * radius + Engine::Up * (height - (chamfered ? way * drop : 0))));
			flat.push_back(chamfered ? hex.Point(out * disc + Engine::Up * height) : rim.back());
		}
		const Vec3 up = Engine::Up * way;
		const uint32_t middle = hex.Point(Engine::Up * height);
		const auto onCone = [&](const std::vector<uint32_t>& ring, int column) {
			return Patchwork::Corner{ring[size_t(column)], Engine::Normalise(up + Outwards(column, Steps) * slope)};
		};
		for (int i = 0; i < Steps; ++i) {
			const int next = (i + 1) % Steps, a = way > 0 ? i : next, b = way > 0 ? next : i;
			hex.AddBand(onCone(rim, a), onCone(rim, b), onCone(flat, a), onCone(flat, b));
			hex.Add({flat[size_t(a)], up}, {middle, up}, {flat[size_t(b)], up});
		}
		return rim;
	};
	const std::vector<uint32_t> low = end(from, -1, chamferFrom), high = end(to, 1, chamferTo);
	for (size_t i = 0; i < Steps; ++i) {
		const size_t next = (i + 1) % Steps;
		const Vec3 out = flatOf(int(i));
		hex.AddBand({low[i], out}, {low[next], out}, {high[i], out}, {high[next], out});
	}
	for (Solid::Face& face : hex.solid.faces) face.keep = false;
	return Laid(Seamless(hex.solid), axis);
}

Solid Nut(float acrossFlats, float height, float threadDiameter, float pitch) {
	constexpr float MostTurns = 4.3f; // nobody counts them in a hole
	const float clear = 0.3f * pitch; // of the bevels
	const Outline hole(OnCircle(InnerSteps, BoreRadius(threadDiameter, pitch), 180.f / InnerSteps));
	const Solid thread = InnerFlanks(threadDiameter, pitch, clear, height - clear, InnerSteps, MostTurns);
	return (HexBody(acrossFlats, 0, height) - Extrude(hole, -1, height + 1)).With(thread);
}

} // namespace Torvella::Models
