/*
 * Finds room for the workshop's furniture on a floor plan of rectangles. Obstacles collects what
 * is already taken; Furnish then hangs two signs and tries the pieces one after another along the
 * closed walls, adding each placed one to the list so that later ones keep clear of it. It works
 * on its own copy of that list.
 */
#include "visuals/room/department/furniture.h"

#include "engine/core/scenes.h"
#include "engine/render/renderer.h"
#include "visuals/room/department/props.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

Footprint Footprint::Of(Vec3 centre, Vec2 size) {
	const Vec2 at{centre.x, centre.z};
	return {at - size / 2.f, at + size / 2.f};
}

bool Footprint::Overlaps(const Footprint& other) const {
	// Neighbours must share more than this along both axes, so that rounding doesn't turn a common
	// edge into an overlap.
	constexpr float Touching = 1e-4f; // m
	return glm::all(glm::greaterThan(glm::min(max, other.max) - glm::max(min, other.min), Vec2(Touching)));
}

std::vector<Footprint> Obstacles(const Node& root, const Plan& plan, std::span<const Node* const> work) {
	constexpr float RoomSize = 6;              // what is larger is no furniture
	constexpr float Flat = 0.02f, High = 2.4f; // above the floor: what lies below or hangs above is in nobody's way
	constexpr float Margin = 0.15f;
	constexpr float WorkArea = 5.2f; // the side of its square

	std::vector<Footprint> taken;
	for (const Renderer* renderer : Scenes::All<Renderer>()) {
		const Engine::Box box = renderer->Bounds();
		// What stands below `root` is the dressing itself and mustn't block its own places.
		if (box.Empty() || renderer->node().IsBelow(root)) continue;
		const Vec3 size = box.Size();
		if (size.x > RoomSize || size.z > RoomSize) continue;
		if (box.max.y < plan.FloorY() + Flat || box.min.y > plan.FloorY() + High) continue;
		// Twice the margin, as it goes on both sides: a thing of 1 by 0.5 m takes 1.3 by 0.8.
		taken.push_back(Footprint::Of(box.Centre(), Vec2(size.x, size.z) + 2 * Margin));
	}
	for (const Node* place : work)
		if (place) taken.push_back(Footprint::Of(place->Position(), Vec2(WorkArea)));
	return taken;
}

static void HangSigns(Node& root, const Plan& plan) {
	const Node* dyno = Node::FindActive("STATION_banco_prova");
	const Vec3 wall = plan.WallFace(plan.back), side = SideOf(plan.back);
	// How far the test bench stands from the wall's middle, measured along the wall. The safety
	// sign hangs at that point, or in the middle if there is no bench.
	const float beforeDyno = dyno ? glm::dot(side, dyno->Position() - wall) : 0;
	const Quat intoRoom = LookRotation(-plan.back);
	NeonSign(root).SetLocalPose(wall - plan.back * 0.16f + Up * 4.35f, intoRoom); // before the trunking
	SafetySign(root).SetLocalPose(wall - plan.back * 0.03f + side * beforeDyno + Up * 2.2f, intoRoom);
}

/// The first free place along a wall, from its start.
static std::optional<Vec3> PlaceAlong(const Plan& plan, Vec3 wall, const Item& item, std::vector<Footprint>& taken) {
	constexpr float Corner = 0.5f, Step = 0.25f; // free at the wall's ends; between two tries
	// How far the item's centre may go from the wall's middle. On a wall of half-length 5 an item
	// 1.6 wide gets 5 - 0.5 - 0.8 = 3.7. If the item is too wide this is negative, and the loop
	// below doesn't run.
	const float reach = plan.HalfLength(wall) - Corner - item.width / 2;
	// Footprints are in x and z. The width runs along x at a wall that faces along z, and along z
	// at the other walls.
	const Vec2 size = wall.x == 0 ? Vec2(item.width, item.depth) : Vec2(item.depth, item.width);
	const Vec3 middle = plan.WallFace(wall) - wall * (item.depth / 2 + ToWall);
	for (float along = -reach; along <= reach; along += Step) {
		const Vec3 centre = middle + SideOf(wall) * along;
		const Footprint print = Footprint::Of(centre, size);
		if (std::ranges::any_of(taken, [&](const Footprint& other) { return other.Overlaps(print); })) continue;
		taken.push_back(print);
		return centre;
	}
	return std::nullopt;
}

int Furnish(Node& root, const Plan& plan, std::vector<Footprint> taken) {
	HangSigns(root, plan);
	int placed = 2;
	const std::array<Vec3, 3> walls = plan.ClosedWalls();
	// Item 4, for instance, tries walls 1, 2 and 0. One that fits nowhere is left out and not
	// counted.
	for (size_t number = 0; number < std::size(Items); ++number)
		for (size_t turn = 0; turn < walls.size(); ++turn) { // each begins at another wall, so that they spread
			const Vec3 wall = walls[(number + turn) % walls.size()];
			const std::optional<Vec3> place = PlaceAlong(plan, wall, Items[number], taken);
			if (!place) continue;
			Node& prop = Node::Create(Items[number].name, &root);
			// Places are computed in the plan's coordinates but set as local poses, so `root` has
			// to share the plan's origin and axes.
			prop.SetLocalPose(*place, LookRotation(-wall));
			Items[number].build(prop);
			++placed;
			break;
		}
	return placed;
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
