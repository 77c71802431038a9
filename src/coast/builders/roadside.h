#pragma once

#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

/// One side of the road at one section: its profile, and where the profile's points lie in the world.
struct SideLine {
	RoadSection section;
	SideProfile profile;
	std::array<Vec3, SideProfile::Points> ground;
};

/// What stands beside the road from one section to the next, 2 m on: rails, posts, plants, rocks.
class Roadside {
public:
	Roadside(const SideLine& from, const SideLine& to, int side, CoastPiece& piece, Engine::Random& rnd);
	void Extras();

private:
	// The mountain's side.
	void LandExtras();
	void Delineator();
	void RockfallNet();
	void Scrub();
	void HillsideTree();
	void Pergolas();
	void WallFlowers();

	// The sea's.
	void SeaExtras();
	void GuardRail();
	void SlopePlant();
	void SlopeBushes();
	void Boulder();
	void Balustrade();

	// Asking the line at the beginning.
	struct Spot {
		Vec3 place;
		float width, slope; // m across the road, and metres up for each of them, of the piece of ground around it
	};
	std::optional<Spot> GroundAt(float x, int from) const; // from that point of the profile on; none = no ground there
	bool Every(float metres) const;                        // does something that is repeated along the road stand here?
	Vec3 W(float x, float y) const { return CoastShape::W(a, side, {x, y}); }

	/// Adds a plant, unless it would reach into the traffic.
	void Plant(const Engine::MeshPtr& mesh, std::span<const Engine::MaterialPtr> materials, const Engine::Mat4& place,
			   float maxDist);
	void Shrub(const Engine::MaterialPtr& leaves, Vec3 place, const Engine::Quat& turned, Vec3 size, float maxDist);
	/// A strip between the two sections, seen from the road, through the same number of places at each.
	void Strip(MeshBuilder& mb, int sub, std::span<const Vec3> from, std::span<const Vec3> to, float tile);
	void Strip(MeshBuilder& mb, int sub, std::span<const Vec2> outline); // (distance, height), m
	Engine::MaterialPtr AnyShrub();
	Engine::Quat Turned(); // anyhow about the vertical

	const SideLine &lineA, &lineB;
	const RoadSection &a, &b;
	const std::array<Vec2, SideProfile::Points>& profile; // of a
	const int side;                                       // +1 right, -1 left
	const Engine::Quat along;                             // looks the way the road goes
	CoastPiece& piece;
	Engine::Random& rnd;
};

} // namespace Torvella::AllodolaSim
