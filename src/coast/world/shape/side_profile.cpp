#include "coast/world/shape/height_field.h"
#include "engine/core/random.h"

namespace Torvella::AllodolaSim {

using Engine::Clamp01;
using Engine::Noise;
using namespace CoastSub;

namespace {

constexpr int Last = SideProfile::Points - 1;

/// Writes a profile from the road outwards.
struct Pen {
	SideProfile& profile;
	int i = 0; // the next point

	/// `sub`: the material from this point to the next.
	void To(float x, float y, int sub) {
		profile.p[size_t(i)] = {x, y};
		profile.t[size_t(i++)] = sub;
	}
	Vec2 At() const { return profile.p[size_t(i) - 1]; }
};

/// No point reaches beyond the limit or back towards the road.
void Clamp(SideProfile& profile, int from, float limit) {
	float least = 0;
	for (int i = from; i <= Last; ++i) {
		float& x = profile.p[size_t(i)].x;
		least = x = std::max(std::min(x, limit), least);
	}
}

/// How far out the section's own sea cliff is 6 m under water.
float SeaCutX(const RoadSection& c) {
	if (c.bigTown) return TownRun(c.e) + SeaLip + 3.6f + 17.5f;
	const GroundKind kind = KindOf(c);
	const float run = CliffRun(c);
	float above = SeaLip, below = 1.05f * run + SeaLip + 60;
	for (int halving = 0; halving < 24; ++halving) {
		const float middle = (above + below) / 2;
		(PredSeaV(kind, c.e, run, middle) > -(c.e + 6) ? above : below) = middle;
	}
	return below;
}

struct Reach {
	float x;
	bool openCliff = false; // nothing follows but the sea
};

Reach ReachOf(const CoastShape::Field& field, const CoastShape& shape, const RoadSection& c, int side) {
	const float curve = field.CurveLimit(c.s, side);
	if (side == c.sea && std::abs(field.FlipDist(c.s)) > 14 && shape.TunnelDistance(c.s) > 40) {
		const float cut = SeaCutX(c) + 10;
		if (field.OpenCliff(field.IndexAt(c.s), side, cut)) return {std::min({cut, 140.f, curve}), true};
	}
	return {std::min(curve, field.SmoothExtent(c.s, side))};
}

/// How far a profile's end dips, m, to lie under the tiles of terrain that go on from there. On steep ground these lie
/// as low as what is around. On a gentler slope, between two legs of the road, a deeper end would leave a ditch.
float EndDip(const CoastShape& shape, const RoadSection& c, int side, float x) {
	const float y = shape.GroundY(c, side, x);
	const auto drop = [&](float away) {
		return y - std::min({y, shape.GroundY(c, side, x - away), shape.GroundY(c, side, x + away),
							 shape.GroundY(c, side, x, -away), shape.GroundY(c, side, x, away)});
	};
	constexpr float Gentle = 2, Steep = 4; // m lower, 4 m away
	return 0.7f + Engine::SmoothStep(0, drop(8), Engine::InverseLerp(Gentle, Steep, drop(4)));
}

/// From the pen's point on, the profile runs out over the natural ground, its points closest near the road.
void FarPoints(const CoastShape& shape, const RoadSection& c, int side, Pen pen) {
	const bool seaSide = side == c.sea;
	const float power = seaSide ? 1.3f : 1.45f, seaFloor = -(c.e + 6);
	const Vec2 start = pen.At();
	const Reach reach = ReachOf(shape.Samples(), shape, c, side);
	const float end = std::max(reach.x, start.x + 0.5f);
	const auto ground = [&](float x) { return shape.GroundY(c, side, x); };
	const float step = start.y - ground(start.x); // fades out within some metres
	const float points = float(SideProfile::Points - pen.i);
	for (float i = 1; i <= points; ++i) {
		const float x = start.x + (end - start.x) * std::pow(i / points, power);
		float y = step * std::exp((start.x - x) / 7) + ground(x);
		if (seaSide && y < seaFloor) {
			while (pen.i <= Last) pen.To(x, seaFloor, Terrain);
			return;
		}
		if (i == points && !reach.openCliff) y -= EndDip(shape, c, side, x);
		pen.To(x, y, Terrain);
	}
}

void Promenade(const RoadSection& c, SideProfile& profile) {
	Pen pen{profile};
	pen.To(5.05f, -0.005f, Concrete);
	pen.To(5.2000003f, 0.15f, Stone);
	pen.To(9.1f, 0.15f, White);
	pen.To(9.1f, 0.45f, White);
	pen.To(9.45f, 0.45f, White);
	pen.To(9.45f, -0.2f, Stone);
	for (int i = 1; i <= 20; ++i) { // the sea wall
		const float down = float(i) / 20;
		pen.To(9.5f + 1.2f * down, -0.2f - down * (c.e + 1.5f), Stone);
	}
}

void BridgeDeck(SideProfile& profile) {
	Pen pen{profile};
	pen.To(5.05f, -0.005f, Concrete);
	pen.To(5.13f, 0, White);
	pen.To(5.13f, 1, White);
	pen.To(5.6000004f, 1, White);
	pen.To(5.6000004f, -1.45f, Concrete);
	for (int i = 1; i <= 21; ++i) pen.To(5.6000004f - 5.58f * float(i) / 21, -1.45f, Concrete); // back, underneath
}

/// Steps down to the water, and a beach of pebbles.
void TownFront(const RoadSection& c, Pen pen) {
	constexpr int Steps = 9;
	const float run = TownRun(c.e) / Steps, drop = (c.e - 1.5f) / Steps;
	for (int k = 0; k < Steps; ++k) {
		const Vec2 from = pen.At();
		pen.To(from.x + run, from.y, Stone);
		pen.To(from.x + run + 0.4f, from.y - drop, k + 1 < Steps ? Terrain : Pebbles);
	}
	for (int k = 0; k < 2; ++k) pen.To(pen.At().x + 7, std::max(pen.At().y - 2.2f, -(c.e + 2.5f)), Pebbles);
}

} // namespace

bool CoastShape::Side(const RoadSection& c, int side, SideProfile& profile) const {
	if (c.mode == CoastMode::Tunnel) return false;
	if (c.mode == CoastMode::Bridge)
		BridgeDeck(profile);
	else if (side != c.sea)
		LandProfile(c, profile);
	else if (c.mode == CoastMode::Promenade)
		Promenade(c, profile);
	else
		SeaProfile(c, profile);
	return true;
}

void CoastShape::LandProfile(const RoadSection& c, SideProfile& profile) const {
	const bool rock = c.mode == CoastMode::Normal;
	const int wall = rock ? Terrain : Stone;
	Pen pen{profile};
	pen.To(5.05f, -0.005f, Asphalt); // a shallow gutter
	pen.To(5.32f, -0.13f, Concrete);
	pen.To(5.58f, 0.02f, wall);
	for (int i = 0; i < 4; ++i) {
		const float up = float(i + 1) / 4;
		const float jag =
			1.1f * (Noise(0.31f * c.s, 3.7f * float(i)) - 0.5f) + 0.35f * (Noise(1.3f * c.s, 5.1f * float(i)) - 0.5f);
		pen.To(5.62f + 0.06f * c.hw * up + (rock ? jag * up : 0), c.hw * up, wall);
	}

	if (const float top = 5.62f + 0.06f * c.hw; c.mode == CoastMode::Village || c.mode == CoastMode::Promenade) {
		pen.To(top + 0.05f, c.hw + 0.02f, Concrete);
		pen.To(top + VillageFlat(c.s), c.hw + 0.02f, Terrain);
	} else if (c.mode == CoastMode::Lemon) {
		pen.To(pen.At().x + 0.3f, c.hw + 0.05f, Terrain);
		for (int terrace = 0; terrace < 5; ++terrace) {
			const Vec2 from = pen.At();
			pen.To(from.x + 6.2f, from.y, Stone);
			pen.To(from.x + 6.55f, from.y + 2.4f, Terrain);
		}
	} else {
		pen.To(pen.At().x + 0.9f, c.hw + 0.4f, Terrain);
	}
	FarPoints(*this, c, -c.sea, pen);
	Clamp(profile, 3, c.limLand);
}

void CoastShape::SeaProfile(const RoadSection& c, SideProfile& profile) const {
	const int wall = c.white ? White : Stone;
	const float high = c.white ? 0.92f : 0.98f;
	Pen pen{profile};
	pen.To(5.05f, -0.005f, Asphalt);
	pen.To(5.13f, 0, wall);
	pen.To(5.13f, high, wall);
	pen.To(5.58f, high, wall);
	pen.To(5.58f, -0.3f, Terrain);
	pen.To(SeaLip, -1, Terrain);
	if (c.bigTown)
		TownFront(c, pen);
	else
		FarPoints(*this, c, c.sea, pen);
	Clamp(profile, 4, c.limSea);
}

// Asking a profile

float CoastShape::CrownY(float x) {
	constexpr float Crown = 0.098f, Half = CoastLayout::HalfRoad;
	return std::abs(x) <= Half ? Crown * (1 - x * x / (Half * Half)) : -0.005f;
}

float CoastShape::ProfileY(const SideProfile& profile, float x) {
	for (int i = 0; i < Last; ++i) {
		const Vec2 a = profile.p[size_t(i)], b = profile.p[size_t(i) + 1];
		if (a.x <= x && x <= b.x) return Engine::Lerp(a.y, b.y, a.x < b.x ? (x - a.x) / (b.x - a.x) : 0);
	}
	return profile.p[Last].y;
}

float CoastShape::GroundY(const RoadSection& c, int side, float x, float ahead) const {
	const Vec3 place = c.p + c.r * (float(side) * x) + c.f * ahead;
	return FieldH2(place.x, place.z).height - c.e + Relief(place, x);
}

int CoastShape::SegAt(const SideProfile& profile, float x, int from) {
	for (int i = from; i < Last; ++i) {
		const float a = profile.p[size_t(i)].x, b = profile.p[size_t(i) + 1].x;
		if (a <= x && x <= b && b > a + 0.001f) return i;
	}
	return -1;
}

Vec3 CoastShape::W(const RoadSection& c, int side, Vec2 q) {
	return c.p + c.r * (float(side) * q.x) + Engine::Up * q.y;
}

/// Where the natural ground begins to wander, m from the centre line.
static float FarStart(const RoadSection& c, int side) {
	constexpr float Never = 1e9f;
	const bool sea = side == c.sea;
	if (c.mode == CoastMode::Bridge || (c.mode == CoastMode::Promenade && sea)) return Never;
	if (c.bigTown) return sea ? TownRun(c.e) + SeaLip + 3.6f + 16 : LipOf(c) + 4;
	if (sea) return 8;
	switch (KindOf(c)) {
	case GroundKind::Lemon:
		return 42;
	case GroundKind::Normal:
		return 9;
	default:
		return LipOf(c) + 4;
	}
}

Vec3 CoastShape::Natural(const RoadSection& c, int side, Vec2 q, int k) const {
	Vec3 w = W(c, side, q);
	const float wander = Clamp01((q.x - FarStart(c, side)) / 12) * 3.2f;
	if (wander > 0.01f) w += TerrainWarp(w, wander);
	if (side == c.sea || k < 3 || k > 6 || c.mode != CoastMode::Normal) return w;
	// Rock that was blasted away bulges outwards; a low wall less so, or it would fold over its own top.
	constexpr float HighWall = 5; // m
	const float out = 1.3f * Fbm3(w / 21.f) + std::abs(0.455f * (VNoise3(0.45f * w + Vec3(3.1f, 8.2f, 1.7f)) - 0.5f));
	const float up = 0.9f * (Fbm3(w / 16.f + Vec3(41.3f, 7.7f, 19.1f)) - 0.5f);
	return w + (c.r * (float(side) * out) + Engine::Up * up) * Clamp01(c.hw / HighWall);
}

// The ground anywhere

CoastShape::Ground CoastShape::FieldH2(float x, float z) const { return field->GroundAt({x, z}); }
int CoastShape::NearestSample(float x, float z, float maxDistance) const {
	return field->NearestSample({x, z}, maxDistance);
}
bool CoastShape::SeaSideOf(int sample, Vec2 point) const { return field->SeaSideOf(sample, point); }
int CoastShape::LobeScan(Vec2 point, float radius, bool coarse) const {
	return field->LobeScan(point, radius, coarse).count;
}
float CoastShape::SmoothExtent(float s, int side) const { return field->SmoothExtent(s, side); }
float CoastShape::CurveLimit(float s, int side) const { return field->CurveLimit(s, side); }

} // namespace Torvella::AllodolaSim
