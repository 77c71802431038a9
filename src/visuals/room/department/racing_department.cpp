/*
 * Replaces most of the garage with a larger room, once a scene. Build measures the floor and
 * stations, finds the back side, hides the garage's meshes and hands the resulting plan to the
 * builders of shell, furniture and lamps, which work below one root. The plan stays in a record
 * shared by the whole file, and the two camera functions read it later. They give no limit and no
 * pose once the root is gone, since the record itself outlives it.
 */
#include "visuals/room/department/racing_department.h"

#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/scenes.h"
#include "visuals/room/department/furniture.h"
#include "visuals/room/department/lamps.h"
#include "visuals/room/department/props.h"
#include "visuals/room/department/shell.h"
#include "visuals/scooter/merging.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

namespace {

/// What of the garage is hidden, by the beginnings of its names.
constexpr std::string_view HiddenPrefixes[] = {
	"G_pavimento",  "G_muro_",    "G_soffitto", "G_trave", "G_banner", "G_neon",    "G_pannello_forato", "G_chiave",
	"G_cacciavite", "G_martello", "G_scaffale", "G_gomma", "G_tanica", "G_lampada", "G_cavo_lampada",    "G_lampadina"};

constexpr std::string_view RootName = "Reparto_Corse";

Department last;
Handle<Node> standing; // its root

// Takes the first renderer whose node has exactly this name. Callers must cope with null, as Build
// does for floor and back wall.
Renderer* FindR(const Node& parent, std::string_view name) {
	for (Renderer* renderer : parent.AllBelow<Renderer>())
		if (renderer->node().name == name) return renderer;
	return nullptr;
}

/// So much room on all sides of a point.
void Grow(Engine::Box& floor, Vec3 point, float radius) {
	// Taking the box's own height keeps it flat. Along x, a floor from -2 to 2 grown by 3.5 around
	// a point at 1 reaches from -2.5 to 4.5.
	const Vec3 level{point.x, floor.max.y, point.z}, reach{radius, 0, radius};
	floor.Add(level - reach);
	floor.Add(level + reach);
}

/// Room enough for the garage's floor, for people around lift and engine stand, and for every other station.
Engine::Box Measure(const Renderer* floor, const Node& lift, const Node* stand) {
	constexpr float WallClearance = 3.5f, StationClearance = 1.6f; // m
	Engine::Box room;
	if (floor) room = floor->MeshBounds();
	// Flattened to the top of the floor's mesh, or to 0 without one: RoomFrom counts the lamps'
	// height from here.
	room.min.y = room.max.y = floor ? room.max.y : 0;
	Grow(room, lift.Position(), WallClearance);
	if (stand) Grow(room, stand->Position(), WallClearance);
	// An inactive node ends the walk for its whole branch. Lift and stand may come up again here,
	// but the smaller clearance adds nothing to theirs.
	const auto addStations = [&](const auto& self, const Node& node) -> void {
		if (!node.Active()) return;
		if (node.name.starts_with("STATION_")) Grow(room, node.Position(), StationClearance);
		for (const Node* child : node.Children()) self(self, *child);
	};
	for (const Node* root : Scenes::Roots()) addStations(addStations, *root);
	return room;
}

/// On which side of the room the garage has its back wall.
Vec3 BackOf(const Engine::Box& room, const Renderer* backWall) {
	if (!backWall) return Forward;
	// The longer of the two level parts decides, so a wall that is off centre still gives a clean
	// axis: (0.5, 0, -3) gives -Forward.
	const Vec3 away = backWall->MeshBounds().Centre() - room.Centre();
	if (std::abs(away.x) > std::abs(away.z)) return away.x >= 0 ? Right : -Right;
	return away.z >= 0 ? Forward : -Forward;
}

// Switches off renderers, not nodes, so the back wall can still be measured and moved by Align
// afterwards.
void HideStock(const Node& garage) {
	for (Renderer* renderer : garage.AllBelow<Renderer>())
		if (std::ranges::any_of(HiddenPrefixes,
								[&](std::string_view prefix) { return renderer->node().name.starts_with(prefix); }))
			renderer->SetEnabled(false);
}

/// The garage's wall, though hidden, tells where the product's sign hangs: its face comes to the new room's edge.
void Align(Renderer& backWall, const Plan& plan) {
	const Engine::Box bounds = backWall.MeshBounds();
	// The face towards the room, as a distance along `back`: centre less half the thickness. The
	// absolute value keeps the thickness positive when `back` is negative. A wall centred at 4 and
	// 0.2 thick has its face at 3.9; with the room's edge at 5 it moves by 1.1.
	const float face = glm::dot(plan.back, bounds.Centre()) - glm::dot(glm::abs(plan.back), bounds.Size()) / 2;
	Node& wall = backWall.node();
	wall.SetPosition(wall.Position() + plan.back * (glm::dot(plan.back, plan.WallFace(plan.back)) - face));
}

} // namespace

const Department& Last() { return last; }

void Build() {
	const Node *garage = Node::FindActive("Garage3D"), *lift = Node::FindActive("STATION_ponte_alzamoto"),
			   *stand = Node::FindActive("STATION_cavalletto_motore");
	// A second call in the same scene stops at the root it finds, and the record of the first
	// build stays as it was.
	if (!garage || !lift || Node::FindActive(RootName)) return;

	last = {};
	Plan& plan = last.Room;
	Renderer* backWall = FindR(*garage, "G_muro_fondo");
	// Measured before the back side is chosen, because BackOf compares the wall with the centre of
	// the new room, not of the garage.
	plan.floor = Measure(FindR(*garage, "G_pavimento"), *lift, stand);
	plan.back = BackOf(plan.floor, backWall);
	HideStock(*garage);
	if (backWall) Align(*backWall, plan);

	Node& root = Node::Create(RootName);
	standing = root;
	const Node* const work[] = {lift, stand};
	last.Props = BuildShell(root, plan) + Furnish(root, plan, Obstacles(root, plan, work)) +
				 Lamps(root, plan, *garage, *lift, stand);
	MergeParts(root, ShadowMode::Off, 500);

	last.MinWallDistance = plan.WallDist(lift->Position());
	if (stand) last.MinWallDistance = std::min(last.MinWallDistance, plan.WallDist(stand->Position()));
	const Vec3 size = plan.floor.Size();
	last.Diag = "Reparto Corse: stanza " + Number(size.x, "0.0") + " x " + Number(size.z, "0.0") + " m, pareti a " +
				Number(last.MinWallDistance, "0.00") + " m minimo da ponte e cavalletto, " +
				std::to_string(last.Props) + " elementi d'arredo";
	Log::Info("[Officina] " + last.Diag);
}

float RoomFrom(Vec3 point, Vec3 direction) {
	constexpr float ToSurface = 0.15f, BelowLamps = 0.25f;
	constexpr float BehindFront = 1.5f; // it can be looked through from outside
	float room = INFINITY;
	if (!standing) return room;
	Engine::Box air = last.Room.floor;
	// The flat floor becomes the space a camera may use: 0.15 m off floor and walls, and 0.25 m
	// below the lamps.
	air.min += ToSurface;
	air.max += Vec3(-ToSurface, LampHeight - BelowLamps, -ToSurface);
	// Adding one point beyond the front stretches the box on that side alone.
	air.Add(air.Centre() - last.Room.back * (last.Room.HalfLength(SideOf(last.Room.back)) + BehindFront));
	for (int axis = 0; axis < 3; ++axis) {
		if (direction[axis] == 0) continue;
		const float wall = direction[axis] > 0 ? air.max[axis] : air.min[axis];
		// The nearest of the planes ahead wins. With 3 m left along x at 0.6 and 2 m along y at
		// 0.8, the ways are 5 and 2.5, so 2.5. A point already past a plane gives 0. The result is
		// in metres only for a direction of length 1.
		room = std::min(room, std::max((wall - point[axis]) / direction[axis], 0.f));
	}
	return room;
}

std::optional<Pose> PanoramaPose() {
	if (!Node::FindActive(RootName)) return std::nullopt;
	const Plan& plan = last.Room;
	const float length = 2 * plan.HalfLength(SideOf(plan.back)), width = 2 * plan.HalfLength(plan.back);
	const Vec3 middle = plan.floor.Centre() + Up;
	// The front lies at 0.5 of the length, so 0.62 puts the camera outside it: 1.2 m in a room 10
	// m deep. It stands 3.6 m above the floor and looks at a point 1 m high, a little behind the
	// middle.
	const Vec3 from = middle - plan.back * 0.62f * length + SideOf(plan.back) * 0.28f * width + Up * 2.6f;
	return Pose{from, LookRotation(middle + plan.back * 0.1f * length - from)};
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
