/*
 * Sets out the workshop's stations as named nodes under one root, placed by the lift's top and
 * axis and by the garage's bench where it has one. Constant tables describe the plain furniture;
 * Furnish turns a table into mesh nodes, and Place makes the bare nodes that group them. Build
 * needs the room before anything else, because the other places are reckoned from it. Some nodes
 * are later found by name, so a name cannot be changed here alone.
 */
#include "workshop_scene/stations.h"

#include "engine/render/renderer.h"
#include "visuals/material_library.h"
#include "visuals/room/completion_meshes.h"
#include "visuals/room/garage_visuals.h"
#include "workshop_scene/free_spot.h"
#include "workshop_scene/station_fittings.h"
#include "workshop_scene/station_view.h"

namespace Torvella::AllodolaSim::Stations {

using namespace Engine;

namespace {

enum class Shape { Cube, Cylinder, Sphere };
struct Prop {
	std::string_view name;
	Shape shape;
	std::string_view material;
	Vec3 position, scale, euler{0}; // m, degrees; the parent's
};

// clang-format off
constexpr Shape Cube = Shape::Cube, Cylinder = Shape::Cylinder, Sphere = Shape::Sphere;
// The floor's top lies at -0.1 + 0.2 / 2 = 0 and the lift's at 0.06 + 0.12 / 2 = 0.12, the height
// that Room starts with.
constexpr Prop PlainRoom[] = {
	{"Pavimento",           Cube,     "TV_Concrete", {0, -0.1f, 0},          {14, 0.2f, 14}},
	{"Muro",                Cube,     "TV_Wall",     {0, 2.5f, 7},           {14, 5, 0.2f}},
	{"Ponte",               Cube,     "TV_Metal",    {0, 0.06f, 0},          {1.2f, 0.12f, 2.6f}},
};
// Build fetches the roller by this name, and TurnRoller repeats its 90 degrees about z: change
// them together.
constexpr Prop Dyno[] = {
	{"Rullo_banco_prova",   Cylinder, "TV_Chrome",   {0, -0.06f, 0},         {0.2f, 0.3f, 0.2f},      {0, 0, 90}},
	{"Telaio_rullo",        Cube,     "TV_Metal",    {0, -0.1f, 0},          {0.7f, 0.08f, 0.4f}},
	{"Centralina_banco",    Cube,     "TV_Tool",     {0.9f, 0.55f, -0.4f},   {0.35f, 1.1f, 0.25f}},
};
// Heights count from the floor. The board ends at 0.88 + 0.06 / 2 = 0.91, which OwnBenchTop must
// match, or the vice floats or sinks in.
constexpr Prop Bench[] = {
	{"Piano_banco",         Cube,     "TV_Wood",     {0, 0.88f, 0},          {1.8f, 0.06f, 0.75f}},
	{"Gamba",               Cube,     "TV_Metal",    {-0.82f, 0.43f, -0.32f},{0.06f, 0.86f, 0.06f}},
	{"Gamba",               Cube,     "TV_Metal",    {-0.82f, 0.43f, 0.32f}, {0.06f, 0.86f, 0.06f}},
	{"Gamba",               Cube,     "TV_Metal",    {0.82f, 0.43f, -0.32f}, {0.06f, 0.86f, 0.06f}},
	{"Gamba",               Cube,     "TV_Metal",    {0.82f, 0.43f, 0.32f},  {0.06f, 0.86f, 0.06f}},
};
constexpr Prop Vice[] = {
	{"Corpo_morsa",         Cube,     "TV_Tool",     {0, 0.06f, 0},          {0.12f, 0.12f, 0.22f}},
	{"Ganascia_fissa",      Cube,     "TV_Metal",    {0, 0.15f, 0.08f},      {0.16f, 0.08f, 0.03f}},
	{"Ganascia_mobile",     Cube,     "TV_Metal",    {0, 0.15f, -0.02f},     {0.16f, 0.08f, 0.03f}},
	{"Vite_morsa",          Cylinder, "TV_Chrome",   {0, 0.08f, -0.16f},     {0.025f, 0.1f, 0.025f},  {90, 0, 0}},
};
constexpr Prop Porting[] = {
	{"Tavolo",              Cube,     "TV_Metal",    {0, 0.45f, 0},          {0.9f, 0.9f, 0.6f}},
	{"Corpo_Dremel",        Cylinder, "TV_Tool",     {0, 0.95f, 0},          {0.05f, 0.09f, 0.05f},   {0, 0, 90}},
	{"Mandrino",            Cylinder, "TV_Chrome",   {0.11f, 0.95f, 0},      {0.015f, 0.02f, 0.015f}, {0, 0, 90}},
	{"Fresa",               Sphere,   "TV_Chrome",   {0.14f, 0.95f, 0},      {0.012f, 0.012f, 0.012f}},
};
constexpr Prop EngineStand[] = {
	{"Colonna",             Cylinder, "TV_Metal",    {0, 0.45f, 0},          {0.08f, 0.45f, 0.08f}},
	{"Base",                Cube,     "TV_Metal",    {0, 0.03f, 0},          {0.7f, 0.06f, 0.5f}},
};
constexpr Prop Rotor[] = {
	{"Flangia",             Cylinder, "TV_Chrome",   {0, 0, 0},              {0.18f, 0.02f, 0.18f},   {90, 0, 0}},
};
// clang-format on

constexpr float OwnBenchTop = 0.91f, PortingTop = 0.9f; // m

Node& Add(const Prop& prop, Node& parent) {
	const MeshPtr mesh = prop.shape == Cube ? Mesh::Cube() : prop.shape == Cylinder ? Mesh::Cylinder() : Mesh::Sphere();
	Node& node = MeshRenderer::Create(prop.name, &parent, mesh, {MaterialLibrary::Get(prop.material)}).node();
	node.SetLocalPose(prop.position, Euler(prop.euler));
	node.SetLocalScale(prop.scale);
	return node;
}

void Furnish(Node& parent, std::span<const Prop> props) {
	for (const Prop& prop : props) Add(prop, parent);
}

// Sets no scale, so what hangs below keeps its size in metres; below a node made by Add it would
// be stretched by the prop's scale.
Node& Place(std::string_view name, Node& parent, Vec3 position, const Quat& rotation = Quat(1, 0, 0, 0)) {
	Node& node = Node::Create(name, &parent);
	node.SetLocalPose(position, rotation);
	return node;
}

struct Room {
	GarageVisuals::Lift lift{{0, 0.12f, 0}, Forward};
	std::optional<Vec3> bench; // middle of the garage's own, at its top
};

// The bench stays empty if the garage has no such node or no renderer is found for it; FurnishVice
// then builds one. The plain room takes the garage's name, under which later searches look.
Room FindOrBuildRoom() {
	Room room;
	if (Node* garage = Node::FindActive("Garage3D")) {
		room.lift = GarageVisuals::LiftOf(*garage, room.lift);
		const Node* top = GarageVisuals::Find(*garage, "G_banco_piano");
		if (const Renderer* renderer = top ? top->GetBelow<Renderer>() : nullptr) {
			const Box box = renderer->MeshBounds();
			room.bench = Vec3{box.Centre().x, box.max.y, box.Centre().z};
		}
	} else {
		Node& plain = Node::Create("Garage3D");
		Furnish(plain, PlainRoom);
		GarageVisuals::LightPlainRoom(plain, Camera::Main());
	}
	return room;
}

void FurnishVice(Node& vice, const Room& room) {
	const float top = room.bench ? room.bench->y : OwnBenchTop;
	vice.Add<StationView>().workHeight = top;
	if (!room.bench) Furnish(vice, Bench);
	Furnish(Place("Morsa", vice, {0.6f, top, 0}), Vice);
	Node& gauge = Place("Spessimetro", vice, {-0.4f, top + 0.01f, 0.1f});
	for (int i = 0; i < 6; ++i) {
		const float n = float(i);
		// The blades fan out: number 3 lies 0.036 m along, 0.006 m up and turned by 18 degrees.
		// The rise per blade equals its thickness, so they do not cut into one another. Prop
		// merely views its name, so the composed string goes straight to the node.
		const Prop blade{"", Cube, "TV_Chrome", {0.012f * n, 0.002f * n, 0}, {0.012f, 0.002f, 0.1f}, {0, 6 * n, 0}};
		Add(blade, gauge).name = "Lamella_" + std::to_string(i);
	}
	WorkshopCompletionMeshes::FuelCanAndCup(vice, {-0.7f, top, -0.2f});
}

/// Returns its rotor.
Node& FurnishEngineStand(Node& stand) {
	Furnish(stand, EngineStand);
	// Flange and engine both hang on this node, so turning it turns them together.
	Node& rotor = Place("Rotore_cavalletto", stand, {0, 0.95f, 0});
	Furnish(rotor, Rotor);
	Place("Motore_sul_cavalletto", rotor, {0, 0.05f, 0.12f});
	return rotor;
}

/// The point in the booth that the camera looks at, through whichever wall is in its way.
Node& BoothFocus(Node& booth) {
	Node& focus = Place("FUOCO_cabina_verniciatura", booth, {0, 1, 0});
	// This node's position tells StandsBetween which side of a wall is the inner one, so it must
	// stay within the booth. OpenTowards skips walls that are missing.
	StationView& view = focus.Add<StationView>();
	for (const std::string_view wall : {"Parete_fondo", "Parete_sx", "Parete_dx", "Filtri_soffitto"})
		view.walls.emplace_back(booth.Child(wall));
	return focus;
}

Vec3 OnFloor(Vec3 v) { return {v.x, 0, v.z}; }

} // namespace

Built Build() {
	const Room room = FindOrBuildRoom();
	// The axis must not be vertical: its cross product with Up would be zero and leave no side to
	// normalise.
	const Vec3 top = room.lift.top, axis = room.lift.axis, side = Normalise(glm::cross(Up, axis));
	const Quat along = LookRotation(axis);
	Node& root = Node::Create("AllodolaSim_Postazioni");

	Node& lift = Place("STATION_ponte_alzamoto", root, top, along);
	Node& dyno = Place("STATION_banco_prova", lift, {0, 0, -0.05f});
	Furnish(dyno, Dyno);

	// In the plain room, with the axis along +z, the vice comes to (2.6, 0, 0.5), the porting
	// table to (2.6, 0, 1.9) and the jig to (-2.6, 0, 0).
	const Vec3 vicePlace = OnFloor(room.bench ? *room.bench : top + side * 2.6f + axis * 0.5f);
	Node& vice = Place("STATION_banco_morsa", root, vicePlace, along);
	FurnishVice(vice, room);

	Node& porting = Place("STATION_postazione_dremel", root, vicePlace + axis * 1.4f);
	Furnish(porting, Porting);
	porting.Add<StationView>().workHeight = PortingTop;

	const Vec3 jigPlace = OnFloor(top - side * 2.6f);
	Node& jig = WorkshopCompletionMeshes::Jig(root, jigPlace, along);
	Node& booth = WorkshopCompletionMeshes::PaintBooth(root, jigPlace + axis * 3.4f, along);

	for (const std::string_view coat : TrialCoats) Place(coat, booth, Vec3(0)).SetActive(false);

	const FreeSpot::Found spot = FreeSpot::FindFreeSpot({vicePlace, top, axis, vicePlace - axis * 1.6f, nullptr});
	Node& stand = Place("STATION_cavalletto_motore", root, spot.at);
	Node& rotor = FurnishEngineStand(stand);
	// Goes by names from the root down, so it has to follow the furnishing: nodes added later get
	// no fittings.
	StationFittings().Dress(root);

	// Callers pick anchors by index, so a station added here needs the same position in the camera
	// rig's enumeration.
	return {{lift, vice, stand, porting, dyno, Place("FUOCO_banco_dima", jig, {0, 0.7f, 0}), BoothFocus(booth)},
			dyno.Child("Rullo_banco_prova"),
			rotor};
}

} // namespace Torvella::AllodolaSim::Stations
