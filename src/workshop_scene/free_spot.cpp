/*
 * Searches the floor on a 20 cm grid for the point with most room around it, close to a wished
 * place. LookAround sorts the bounds of what is drawn into floor, rooms and obstacles once;
 * Clearance then measures each grid point against them, and FindFreeSpot keeps the best score.
 * Distances are taken from above, in x and z, between points and axis-aligned boxes.
 */
#include "workshop_scene/free_spot.h"

#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/scenes.h"
#include "engine/render/renderer.h"
#include "workshop_scene/station_fittings.h"

namespace Torvella::AllodolaSim::FreeSpot {

using namespace Engine;

namespace {

// All in metres.
constexpr float FloorThickness = 0.4f, FloorTop = 0.15f;
constexpr float Overhead = 2;  // what hangs higher is in nobody's way
constexpr float RoomSize = 5;  // what is larger both ways is a room, not a thing
constexpr float Border = 0.6f; // between the stand's middle and the floor's edge
constexpr float GridStep = 0.2f;
constexpr float Cramped = 0.3f; // less room than this is not worth measuring
constexpr float Plenty = 1.4f;  // more room than this is no better
constexpr float LiftLength = 2.4f, LiftWidth = 1.2f, LiftHeight = 1.2f;

struct Surroundings {
	std::vector<Box> obstacles, rooms;
	Box floor;
	bool floorSeen = false;
};

// The space kept for the lift, standing on the floor. With the axis along z it is 1.2 m wide in x
// and 2.4 m long in z.
Box LiftBox(const Wish& wish) {
	const Vec3 side = Normalise(glm::cross(Up, wish.liftAxis));
	const Vec3 size = glm::abs(wish.liftAxis) * LiftLength + glm::abs(side) * LiftWidth;
	return Box::FromCentre({wish.liftTop.x, LiftHeight / 2, wish.liftTop.z}, {size.x, LiftHeight, size.z});
}

Surroundings LookAround(const Wish& wish) {
	Surroundings seen;
	float largest = 0; // footprint, m²
	for (const Renderer* renderer : Scenes::All<Renderer>()) {
		if (StationFittings::IsFitting(*renderer)) continue;
		const Box box = renderer->Bounds();
		if (box.Empty() || (wish.ignore && renderer->node().IsBelow(*wish.ignore))) continue;
		const Vec3 size = box.Size();
		// Thin and low is floor, and only the largest such footprint counts; a smaller slab is no
		// obstacle either.
		if (size.y < FloorThickness && box.max.y < FloorTop) {
			if (size.x * size.z > largest) {
				largest = size.x * size.z;
				seen.floor = box;
				seen.floorSeen = true;
			}
		} else if (box.min.y <= Overhead) {
			(size.x > RoomSize && size.z > RoomSize ? seen.rooms : seen.obstacles).push_back(box);
		}
	}
	seen.obstacles.push_back(LiftBox(wish));
	// Without a floor the first room's box serves, or else a 12 m square around the wished place.
	if (!seen.floorSeen)
		seen.floor = seen.rooms.empty() ? Box::FromCentre(wish.near, {12, 0.1f, 12}) : seen.rooms.front();
	return seen;
}

float Clearance(const Surroundings& seen, Vec2 p) {
	float free = std::numeric_limits<float>::max();
	for (const Box& box : seen.obstacles) {
		// Distance in plan, where p.y is the world's z; 0 inside the box.
		const Vec2 apart{std::max({box.min.x - p.x, 0.f, p.x - box.max.x}),
						 std::max({box.min.z - p.y, 0.f, p.y - box.max.z})};
		free = std::min(free, glm::length(apart));
		if (free < Cramped) break;
	}
	for (const Box& room : seen.rooms) {
		const float toWall = std::min({p.x - room.min.x, room.max.x - p.x, p.y - room.min.z, room.max.z - p.y});
		// Negative means that the point lies outside this room, whose walls then don't count.
		if (toWall >= 0) free = std::min(free, toWall);
	}
	return free;
}

std::string Text(Vec3 v, std::string_view pattern) {
	const auto number = [&](float f) { return Number(f, pattern, Culture::Invariant); };
	return "(" + number(v.x) + ", " + number(v.y) + ", " + number(v.z) + ")";
}

} // namespace

Found FindFreeSpot(const Wish& wish) {
	const Surroundings seen = LookAround(wish);
	Found best{wish.fallback, 0, ""};
	float bestScore = -INFINITY;
	// A floor narrower than 1.2 m has no grid point, and the fallback stays with a clearance of 0.
	for (float x = seen.floor.min.x + Border; x <= seen.floor.max.x - Border; x += GridStep)
		for (float z = seen.floor.min.z + Border; z <= seen.floor.max.z - Border; z += GridStep) {
			const float free = Clearance(seen, {x, z});
			// Up to 1.4 m of room, one centimetre of it weighs as much as one metre of distance:
			// 1.5 m free at 3 m away scores 137, 1 m free at 1 m away scores 99.
			const float score =
				std::min(free, Plenty) * 100 - glm::distance(Vec2(x, z), Vec2(wish.near.x, wish.near.z));
			if (score <= bestScore) continue;
			bestScore = score;
			best.at = {x, 0, z};
			best.StandClearance = free;
		}
	best.StandDiag = std::to_string(seen.obstacles.size()) + " ostacoli, " + std::to_string(seen.rooms.size()) +
					 " stanze, pavimento " + Text(seen.floor.Size(), "0.0") +
					 (seen.floorSeen ? "" : " (dalla stanza)") + ", punto " + Text(best.at, "0.00");
	Log::Info("[Officina] cavalletto motore in postazione isolata: spazio libero " +
			  Number(best.StandClearance, "0.00", Culture::Invariant) + " m");
	return best;
}

} // namespace Torvella::AllodolaSim::FreeSpot
