#pragma once

#include "coast/world/road_shape.h"

namespace Torvella::AllodolaSim {

/// What rises and falls beside the road, and so how far it does.
enum class GroundKind : uint8_t { Normal, Village, Lemon, BigTown };

constexpr float SeaLip = 5.9000006f; // where the natural ground begins on the sea's side, m from the centre line
constexpr float FarExtent = 330;     // m; no bend limits what stands beside the road

GroundKind KindOf(const RoadSection& c);
float LipOf(const RoadSection& c);    // where the natural ground begins on the land's side, m from the centre line
float VillageFlat(float s);           // width of the terrace before the houses, m
float CliffRun(const RoadSection& c); // from the sea lip to the cliff's foot, m on the plane
float TownRun(float e);               // the same down the steps of a large town, from a road at that height

// Height above the road at a distance from its centre line, as one section alone foresees it, m.
float PredLandV(GroundKind kind, float wall, float lip, float distance);
float PredSeaV(GroundKind kind, float elev, float cliffRun, float distance);

/// There is no stored terrain: each place on the road foretells the ground on both its sides, and the ground anywhere
/// is the mean of what the nearest ones foretell. Remembers heights and reaches, so only one thread may ask at a time.
struct CoastShape::Field {
	static constexpr float FStep = 2;      // m of road between samples
	static constexpr float RibbonMax = 46; // m; the road's own sides reach no farther from its centre line

	struct Sample {
		Vec2 place, right, along;   // x and z; unit vectors
		float elev, wall, meanWall; // m: above the sea; of the land side's wall, also over 60 m of road
		float cliffRun, landLip;    // m
		float flipDistance = 0;     // m from the nearest change of the sea's side, negative before it
		float otherSide = 0;        // 0..0.5: there, how far land turns into sea and back
		int sea = 1;                // +1 = to the right
		GroundKind kind;
	};
	std::vector<Sample> samples;
	int lastNearest = -1; // of `NearestS`, which mostly asks nearby

	explicit Field(const CoastShape& shape);
	int Last() const { return int(samples.size()) - 1; }
	int IndexAt(float s) const; // the nearest sample

	Ground GroundAt(Vec2 p) const;
	int NearestSample(Vec2 p, float maxDistance) const;
	bool SeaSideOf(int sample, Vec2 p) const;
	float AlongG(int sample, Vec2 p) const; // m that p lies ahead of it, along the road
	float FlipDist(float s) const; // m from the nearest change of the sea's side, negative before it; 1e9 = none

	/// The foot of the perpendicular from a point to one stretch of road.
	struct Lobe {
		float distance; // m
		int from, to;   // samples around it
		float between;  // 0..1
	};
	struct Lobes {
		std::array<Lobe, 24> list; // the nearest first
		int count = 0;
	};
	Lobes LobeScan(Vec2 p, float radius, bool coarse) const;

	// How far from the centre line this stretch of road shapes the ground, before another one is nearer, m.
	float RawExtent(float s, int side) const;
	float SmoothExtent(float s, int side) const;
	bool OwnedAt(int sample, int side, float distance) const;
	bool OpenCliff(int sample, int side, float seaCut) const; // nothing but sea beyond that distance
	// Bends end on their inner side where the radii meet, m.
	float RawCurveLimit(float s, int side) const;
	float CurveLimit(float s, int side) const;

private:
	/// The samples by squares of the plane; every fourth or every sixteenth is enough from afar.
	struct Grid {
		int every = 4;
		float cell = 40; // m
		Vec2 min{0};
		int columns = 0, rows = 0;
		std::vector<int> first{}, listed{}; // column by column: where each square's samples begin, and all of them

		void Fill(const std::vector<Sample>& samples);
		template <class Visit>
		void Around(Vec2 p, float reach, const Visit& visit) const;
	};
	struct Remembered {
		int64_t square = 0;
		Ground ground{.nearest = -1};
	};

	void FindFlips();
	float PredAt(const Sample& sample, bool sea, float distance) const;
	float SidePred(const Sample& sample, Vec2 p) const;
	float KernelSum(Vec2 p, float nearest, int stride) const;
	float BetweenLegs(Vec2 p, float height) const;
	Ground FieldCore(Vec2 p) const;

	const CoastLayout& layout;
	Grid fine{.every = 4, .cell = 40}, coarse{.every = 16, .cell = 80};
	std::vector<float> seaFlips;                        // arc lengths
	mutable std::vector<Remembered> h2Cache;            // each square has one place, which others may take over
	mutable std::vector<std::array<float, 2>> extCache; // of each sample, left and right; 0 = not asked yet
};

} // namespace Torvella::AllodolaSim
