#pragma once

#include "coast/world/coast_layout.h"

namespace Torvella::AllodolaSim {

using Engine::Vec2;

/// What the coast looks like across the road at one place.
enum class CoastMode { Normal, Village, Lemon, Tunnel, Bridge, Promenade };

/// Material slots of every mesh of the coast.
namespace CoastSub {
enum : int { Asphalt, Paint, Terrain, Stone, White, Steel, Net, Patch, Bitumen, Iron, Concrete, Pebbles, Count };
}

/// The road's cross section at an arc length. Lengths in metres; "land" is the mountain's side, "sea" the other.
struct RoadSection {
	float s = 0, e = 0;    // arc length, height above the sea
	Vec3 p{0}, f{0}, r{0}; // centre point, direction of travel, horizontal right
	int sea = 1;           // +1 = the sea is on the right, -1 = on the left
	CoastMode mode = CoastMode::Normal;
	bool hairpin = false, white = false, guard = false, net = false, conca = false, bigTown = false;
	float hw = 0;                      // height of the wall or cut on the land side
	float maxLand = 0, maxSea = 0;     // reach of what stands beside the road, from the centre line
	float capLand = NAN, capSea = NAN; // height that another stretch of road leaves; NaN = none
	float limLand = 330, limSea = 330; // no geometry beyond these
};

/// The ground from the road's centre line outwards: 26 points (distance, height above the section's centre point), and
/// the material from each to the next.
struct SideProfile {
	static constexpr int Points = 26;
	std::array<Vec2, Points> p;
	std::array<int, Points> t; // `CoastSub`
};

/// The shape of the whole coast, worked out from the road alone: cross sections, and the height of the ground anywhere.
/// Everything that is built along the road asks it, so that pieces meet without a gap. It remembers answers: only one
/// thread at a time may ask.
class CoastShape {
public:
	static constexpr float DuomoS = 16300; // arc length of the cathedral's square, m

	explicit CoastShape(CoastLayoutPtr layout);
	~CoastShape();
	const CoastLayout& Layout() const { return *layout; }

	// Sections.
	RoadSection MakeSec(float s) const;
	std::vector<RoadSection> Sections(float s0, float s1, float step) const; // both ends included; reaches smoothed
	float NearestS(Vec3 p) const;                                            // arc length, whole metres
	static float CrownY(float x);                                            // of the deck, at a lateral offset
	/// side: +1 right, -1 left. False, with nothing written, in a tunnel.
	bool Side(const RoadSection& c, int side, SideProfile& profile) const;
	void LandProfile(const RoadSection& c, SideProfile& profile) const;
	void SeaProfile(const RoadSection& c, SideProfile& profile) const;
	static Vec3 W(const RoadSection& c, int side, Vec2 q);             // a profile's point in the world
	Vec3 Natural(const RoadSection& c, int side, Vec2 q, int k) const; // the same with the rock's irregularity
	static float ProfileY(const SideProfile& profile, float x);        // height at a distance
	float GroundY(const RoadSection& c, int side, float x, float ahead = 0) const; // the same of the natural ground
	/// The first point, from `from` on, between which and the next lies the distance x; -1 = none.
	static int SegAt(const SideProfile& profile, float x, int from);
	float TunnelDistance(float s) const;

	// The gorge under the bridge.
	float BridgeFrom() const, BridgeTo() const; // arc lengths, both on a section every 2 m; 0 = no bridge
	static float GorgeFloor(float x);           // height above the sea, at a distance from the road towards the sea

	// The ground anywhere, world x and z.
	struct Ground {
		float height = 0;
		int nearest = 0;    // field sample of the road, one every 2 m
		float distance = 0; // to it
	};
	Ground FieldH2(float x, float z) const;
	int NearestSample(float x, float z, float maxDistance) const; // 0 when none is in reach
	bool SeaSideOf(int sample, Vec2 point) const;
	float Relief(Vec3 point, float distance) const; // roughness to add at that distance from the road
	Vec3 TerrainWarp(Vec3 point, float amplitude) const;
	int LobeScan(Vec2 point, float radius, bool coarse) const; // separate stretches of road within it
	float SmoothExtent(float s, int side) const, CurveLimit(float s, int side) const;
	static float Fbm3(Vec3 p), VNoise3(Vec3 p), Hash3(int x, int y, int z); // 0..1

	/// Samples of the road every 2 m, by index.
	struct Field;
	const Field& Samples() const { return *field; }

private:
	CoastLayoutPtr layout;
	std::unique_ptr<Field> field;
};

} // namespace Torvella::AllodolaSim
