/*
 * Describes the road's cross-section at one arc length. MakeSec sets position and zones first,
 * then asks how much room the neighbouring stretches leave, and from that gets the cut's height
 * and the reaches on both sides. Sections calls it at even steps and smooths the reaches along the
 * road. KindOf, LipOf and CliffRun derive more from a finished section, while NearestS keeps its
 * last answer in the field, as a start for the next search.
 */
#include "coast/world/shape/height_field.h"
#include "engine/core/random.h"

namespace Torvella::AllodolaSim {

using Engine::Noise;

namespace {

constexpr float PromenadeM = 250;    // before the finish
constexpr float TunnelCover = 10.4f; // m of rock above the road at a tunnel's portal
constexpr float InBend = 0.85f;      // of the radius that scenery on the inner side may fill

/// What lies between this road and the next stretch on that side.
struct Neighbour {
	float reach;          // m, for this road's scenery
	// NAN means no limit, so test it with isnan before use.
	float cap = NAN;      // m above this road, as high as its ground may rise
	bool seesSea = false; // this road lies on the other's sea side
};

Neighbour LandNeighbour(const CoastLayout& layout, const RoadSection& c) {
	float top;
	Neighbour next{175};
	const float space = layout.Space(c.s, -c.sea, top, next.seesSea);
	// A fresh value goes back here, because Space may already have written to `next.seesSea`.
	if (space >= 1000) return {175};
	next.reach = space / 2;
	next.seesSea &= top - c.e > 2; // between two legs at one height stands the spur's rock
	// With 60 m of space and the other road 10 m higher, the cap is 5 m if this road lies on its
	// sea side, otherwise 0.35 * 60 + 10 = 31 m.
	next.cap = next.seesSea ? (top - c.e) / 2 : 0.35f * space + std::max(0.f, top - c.e);
	return next;
}

Neighbour SeaNeighbour(const CoastLayout& layout, const RoadSection& c) {
	float top;
	Neighbour next{130};
	const float space = layout.Space(c.s, c.sea, top, next.seesSea);
	if (space >= 1000) return {130};
	next.reach = space / 2;
	// Half the way to the other road's height; negative where that road is lower.
	if (!next.seesSea) next.cap = (top - c.e) / 2;
	return next;
}

/// The rock cut on the land's side, m. `landInside`: the road bends around it.
float CutHeight(const RoadSection& c, const Neighbour& land, bool landInside, float toTunnel) {
	constexpr float Lowest = 1.5f;
	if (c.hairpin && landInside) return Lowest; // there is no mountain in the loop, only the slope to the other leg
	float height = 10.5f * Noise(0.011f * c.s, 3.3f) + 5.5f + 2.5f * Noise(0.063f * c.s, 7.7f);
	if (c.hairpin) height = std::min(height, 5.f);
	// A cap of 5 m allows a cut of 4.4 m, or 3.4 m below a road that has this one on its sea side.
	// Lowest wins over a smaller cap.
	if (!std::isnan(land.cap)) height = std::min(height, std::max(Lowest, land.cap * (land.seesSea ? 0.8f : 1) - 0.6f));
	// Comes after the cap, so that rock still covers the portal. A cut of 4 m becomes 7.2 m at 15
	// m from the tunnel and 10.4 m at its mouth; a higher one stays as it is.
	if (toTunnel < 30) height = std::max(height, TunnelCover + toTunnel / 30 * (height - TunnelCover));
	return height;
}

} // namespace

// Members are initialised in the order the class declares them: `layout` has to come before
// `field`, whose constructor is given this half-built shape.
CoastShape::CoastShape(CoastLayoutPtr roadLayout)
	: layout(std::move(roadLayout)), field(std::make_unique<Field>(*this)) {}
// Defined here, where Field is a complete type, as its unique_ptr needs for deletion.
CoastShape::~CoastShape() = default;

// Sections

RoadSection CoastShape::MakeSec(float s) const {
	const TrackPath& track = *layout->track;
	const auto in = [&](std::string_view kind) { return layout->In(kind, s); };
	const auto town = layout->ZoneAt(ZoneKind::Village, s);
	const bool amalfi = in(ZoneKind::Amalfi), village = town || amalfi;

	RoadSection c;
	c.s = s;
	c.p = track.Position(s);
	c.e = c.p.y;
	c.f = track.Forward(s);
	c.r = layout->Right(s);
	c.sea = layout->SeaAt(s);
	c.conca = town && town->name.starts_with("Conca");
	c.bigTown = amalfi || (town && town->name == "Positano");
	c.hairpin = in(ZoneKind::Hairpin);

	// The first match wins, so a tunnel or bridge inside a village keeps its own mode.
	if (in(ZoneKind::Tunnel))
		c.mode = CoastMode::Tunnel;
	else if (in(ZoneKind::Bridge))
		c.mode = CoastMode::Bridge;
	else if (s > layout->finishM - PromenadeM)
		c.mode = CoastMode::Promenade;
	else if (village)
		c.mode = CoastMode::Village;
	else if (in(ZoneKind::Lemons))
		c.mode = CoastMode::Lemon;
	const bool built = c.mode == CoastMode::Tunnel || c.mode == CoastMode::Bridge || c.mode == CoastMode::Promenade;
	c.guard = !built && (!village || c.conca);
	c.white = village || in(ZoneKind::Bridge) || in(ZoneKind::Parapet);

	// Both read `c.s`, `c.e` and `c.sea`, which must be set by now.
	const Neighbour land = LandNeighbour(*layout, c), sea = SeaNeighbour(*layout, c);
	c.capLand = land.cap;
	c.capSea = sea.cap;
	const float radius = track.RadiusAt(s);
	// Positive curvature bends towards side +1, the right. A radius of 0 or less counts as
	// straight.
	const bool bends = radius > 0, seaInside = bends && (track.CurvatureAt(s) >= 0 ? 1 : -1) == c.sea;
	c.hw = CutHeight(c, land, bends && !seaInside, TunnelDistance(s));
	c.net = c.mode == CoastMode::Normal && c.hw > 8 && Noise(0.004f * s, 1.1f) > 0.45f;
	// Built walls replace the rock cut altogether, its caps and tunnel cover included.
	if (c.mode == CoastMode::Village || c.mode == CoastMode::Promenade) c.hw = 1.15f;
	if (c.mode == CoastMode::Lemon) c.hw = 2.6f;

	c.maxLand = land.reach;
	c.maxSea = sea.reach;
	if (bends) {
		float& reach = seaInside ? c.maxSea : c.maxLand;
		// In a bend of 40 m radius, scenery ends at 34 m and the profile at 39.2 m, both short of
		// the centre where the cross-sections meet.
		reach = std::min(reach, InBend * radius);
		(seaInside ? c.limSea : c.limLand) = 0.98f * radius;
	}
	return c;
}

std::vector<RoadSection> CoastShape::Sections(float s0, float s1, float step) const {
	// The step is fitted to the stretch: 100 to 110 m at a step of 3 gives n = 3, four sections
	// 3.33 m apart. The padding holds the 10 m and 6 m windows below, so that sections at the ends
	// see their surroundings too.
	const int n = std::max(1, Engine::RoundToInt((s1 - s0) / step)), pad = Engine::CeilToInt(18 / step);
	const int narrow = std::max(1, Engine::RoundToInt(10 / step)), smooth = std::max(1, Engine::RoundToInt(6 / step));
	std::vector<RoadSection> raw;
	for (int i = -pad; i <= n + pad; ++i)
		raw.push_back(MakeSec(std::clamp(s0 + (s1 - s0) * float(i) / float(n), 0.f, layout->length)));
	const int last = int(raw.size()) - 1;

	// The narrowest place within 10 m counts, and the way there is smooth.
	std::vector<Vec2> narrowest; // land, sea
	for (int i = 0; i <= last; ++i) {
		Vec2 reach{INFINITY};
		for (int j = std::max(i - narrow, 0); j <= std::min(i + narrow, last); ++j)
			reach = glm::min(reach, Vec2(raw[size_t(j)].maxLand, raw[size_t(j)].maxSea));
		narrowest.push_back(reach);
	}
	std::vector<RoadSection> sections(raw.begin() + pad, raw.end() - pad);
	for (int k = 0; k <= n; ++k) {
		Vec2 sum{0};
		// The mean spans less road than the minimum did, so each value in it already counts this
		// section's own reach. The result therefore can't exceed that reach; a wider mean could.
		for (int j = k + pad - smooth; j <= k + pad + smooth; ++j) sum += narrowest[size_t(std::clamp(j, 0, last))];
		sections[size_t(k)].maxLand = sum.x / float(2 * smooth + 1);
		sections[size_t(k)].maxSea = sum.y / float(2 * smooth + 1);
	}
	return sections;
}

float CoastShape::NearestS(Vec3 p) const {
	constexpr int Window = 400; // m
	constexpr float LostM = 250;
	const std::vector<Vec3>& road = layout->track->pts;
	const int last = int(road.size()) - 1;
	int best = 0;
	float bestSquared = INFINITY;
	const auto search = [&](int from, int to, int step) {
		for (int i = from; i <= to; i += step) {
			const Vec3 away = road[size_t(i)] - p;
			const float squared = glm::dot(away, away);
			if (squared >= bestSquared) continue;
			bestSquared = squared;
			best = i;
		}
	};
	// A reference, so that the result is left for the next call; negative before the first one.
	int& before = field->lastNearest;
	if (before < 0)
		search(0, last, 2);
	else
		search(std::max(0, before - Window), std::min(last, before + Window), 2);
	// Catches jumps along the road. As long as the window holds a point within 250 m, nearer
	// stretches outside it aren't looked for.
	if (bestSquared > LostM * LostM) search(0, last, 4);
	before = best;
	// The index serves as arc length, which relies on points 1 m apart.
	return float(best);
}

// 0 inside a tunnel, 1e9 without any. For one from 500 to 700 m, 480 gives 20 and 715 gives 15.
float CoastShape::TunnelDistance(float s) const {
	float nearest = 1e9f;
	for (const CoastLayout::Zone& zone : layout->zones)
		if (zone.kind == ZoneKind::Tunnel) nearest = std::min(nearest, std::max({zone.from - s, s - zone.to, 0.f}));
	return nearest;
}

// What follows from one

GroundKind KindOf(const RoadSection& c) {
	if (c.bigTown) return GroundKind::BigTown;
	if (c.mode == CoastMode::Village || c.mode == CoastMode::Promenade) return GroundKind::Village;
	return c.mode == CoastMode::Lemon ? GroundKind::Lemon : GroundKind::Normal;
}

float VillageFlat(float s) {
	constexpr float Usual = 3.2f, Square = 66; // m; before the cathedral the town leaves a square
	// 66 m wide up to 32 m from DuomoS, 34.6 m at 43 m, and 3.2 m from 54 m on.
	return Engine::SmoothStep(Square, Usual, (std::abs(s - CoastShape::DuomoS) - 32) / 22);
}

float LipOf(const RoadSection& c) {
	const bool houses = c.mode == CoastMode::Village || c.mode == CoastMode::Promenade;
	return 5.62f + 0.06f * c.hw + (houses ? VillageFlat(c.s) : 0.9f);
}

float CliffRun(const RoadSection& c) {
	const float high = c.e + 9, bay = Noise(0.003f * c.s, 4.2f), ledge = Noise(0.035f * c.s, 2.9f);
	const float run = 4 * Noise(0.02f * c.s, 1.7f) + high * (0.78f * bay * bay + 0.22f + 0.36f * (ledge - 0.5f));
	// The ledge term can take away from the run; the lower bound keeps the cliff from standing
	// upright or overhanging. At 51 m above the sea it is 9 m.
	return std::max(0.15f * high, run);
}

// A road at 63.5 m gets 62 / 0.62 = 100 m; below about 8.9 m the minimum of 12 m holds.
float TownRun(float e) { return std::max(12.f, (e - 1.5f) / 0.62f); }

// The gorge

static std::optional<CoastLayout::Zone> Bridge(const CoastLayout& layout) {
	// Searched from the back: with several bridges the last one listed counts.
	const auto found = std::find_if(layout.zones.rbegin(), layout.zones.rend(),
									[](auto& zone) { return zone.kind == ZoneKind::Bridge; });
	return found != layout.zones.rend() ? std::optional(*found) : std::nullopt;
}

float CoastShape::BridgeFrom() const {
	const auto bridge = Bridge(*layout);
	// Rounded inwards to even metres, the spacing of the field's samples: 101 becomes 102. Without
	// a bridge it is 0.
	return bridge ? std::ceil(bridge->from / 2) * 2 : 0;
}

float CoastShape::BridgeTo() const {
	const auto bridge = Bridge(*layout);
	// The next even metre past the end: 149.5 becomes 150, and 150 becomes 152.
	return bridge ? std::floor(bridge->to / 2) * 2 + 2 : 0;
}

float CoastShape::GorgeFloor(float x) {
	// Inland is negative x. The pieces meet at 1.2 m for x = 0 and at 0 m for x = 24, so a change
	// to one must keep its neighbour's value there.
	if (x < 0) return 1.2f - 0.2f * x + 0.0006f * x * x;  // the stream's bed
	return x < 24 ? 1.2f - 0.05f * x : -0.07f * (x - 24); // the beach, then the sea's bed
}

} // namespace Torvella::AllodolaSim
