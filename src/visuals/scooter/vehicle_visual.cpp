/*
 * Builds the vehicle that is seen, from a detailed model where one fits and from primitives
 * otherwise. Begin makes the root and a pitch pivot below it; model or primitives hang below that
 * pivot, so SetPitchRad tilts them together while the root stays. FitModel first aligns the model,
 * then measures it and puts its wheels under pivots, and WearExhaust comes after it because it
 * asks which parts are off. Both ways of building fill the same lists of wheels, which Spin turns.
 */
#include "visuals/scooter/vehicle_visual.h"

#include <algorithm>

#include "data/catalogue/database_manager.h"
#include "engine/core/resources.h"
#include "simulation/engine/installed_parts.h"
#include "visuals/exhaust/exhaust_on_scooter.h"
#include "visuals/material_library.h"
#include "visuals/room/garage_visuals.h"
#include "visuals/scooter/body/body_engine.h"
#include "visuals/scooter/body/body_fixes.h"
#include "visuals/scooter/body/body_trim.h"
#include "visuals/scooter/model_parts.h"

namespace Torvella {

using namespace Engine;

// An empty name means that there is no detailed model; FitModel then returns false and the vehicle
// is built from primitives.
std::string_view DetailedModelFor(const VehicleData* vehicle) {
	return vehicle && vehicle->id == DatabaseManager::ScooterId ? "Allodolina_Vuvoderad_RU3" : "";
}

// Making one

VehicleVisual& VehicleVisual::Begin(const VehicleData& vehicle, Node* parent) {
	Node& root = Node::Create("Vehicle_" + vehicle.id, parent);
	VehicleVisual& visual = root.Add<VehicleVisual>();
	visual.pitchPivot = Node::Create("PitchPivot", &root);
	visual.wheelRadius = vehicle.wheelRadiusM;
	return visual;
}

VehicleVisual& VehicleVisual::Create(const VehicleData& vehicle, Node* parent) {
	VehicleVisual& visual = Begin(vehicle, parent);
	visual.BuildFromPrimitives(vehicle);
	return visual;
}

VehicleVisual& VehicleVisual::CreateWithModel(const VehicleData& vehicle, Node* parent, const DisassemblyState* state,
											  bool forRace, const PartData* exhaust) {
	VehicleVisual& visual = Begin(vehicle, parent);
	// FitModel gives up before it adds a wheel pivot, so the primitives that replace the model do
	// not double the lists of wheels.
	if (vehicle.IsTwoWheeler() && visual.FitModel(vehicle, state, forRace))
		visual.WearExhaust(exhaust);
	else
		visual.BuildFromPrimitives(vehicle);
	return visual;
}

// Without a career or an owned vehicle, the exhaust of the active vehicle stands in. The callers
// pass on a raw pointer from the result, which lives until their call of CreateWithModel ends.
static PartPtr ExhaustOf(const SaveData* career, const OwnedVehicle* owned) {
	return career && owned ? AllodolaBuildFactory::Installed(*career, owned, PartFunctions::Exhaust)
						   : AllodolaSim::ArtisanalExhaust3DBuilder::InstalledOnActiveVehicle();
}

VehicleVisual& VehicleVisual::CreateForRoad(const VehicleData& vehicle, Node* parent, const DisassemblyState* state,
											const SaveData* career, const OwnedVehicle* owned) {
	return CreateWithModel(vehicle, parent, state, false, ExhaustOf(career, owned).get());
}

VehicleVisual& VehicleVisual::CreateForRace(const VehicleData& vehicle, Node* parent, const DisassemblyState* state,
											const SaveData* career, const OwnedVehicle* owned) {
	return CreateWithModel(vehicle, parent, state, true, ExhaustOf(career, owned).get());
}

// Movement

void VehicleVisual::Spin(float rearDeg, float frontDeg) {
	const auto turn = [](const std::vector<Handle<Node>>& wheels, float degrees) {
		// The angle is a step added to the present rotation, not a position. Multiplied from the
		// right, it turns the wheel about its own X axis. Wheels that are gone are skipped.
		for (const Handle<Node>& wheel : wheels)
			if (wheel) wheel->SetLocalRotation(wheel->LocalRotation() * AngleAxis(degrees, Right));
	};
	turn(rearWheels, rearDeg);
	turn(frontWheels, frontDeg);
}

void VehicleVisual::SetPitchRad(float rad) {
	// Sets the pitch outright instead of adding to it, with the sign turned round: 0.1 rad becomes
	// -5.73 degrees about X.
	if (pitchPivot) pitchPivot->SetLocalEuler({-rad * RadToDeg, 0, 0});
}

// The detailed model

Box VehicleVisual::RendBounds(const Node& node) {
	const Renderer* renderer = node.GetBelow<Renderer>();
	// Without a renderer the box has no size and lies at the node's position, so its centre can
	// still be used.
	return renderer ? renderer->MeshBounds() : Box::FromCentre(node.Position(), Vec3(0));
}

/// Turns and moves a model, however its author left it: upright, facing the root's front, rear tyre on its origin.
static void Align(Node& model, const Node& root, const NodeMap& nodes) {
	// at() throws on a missing name; FitModel has checked the hubs and tyres before it calls this.
	const Vec3 rearHub = nodes.at("ALD_ruota_post_mozzo")->Position();
	Vec3 ahead = nodes.at("ALD_ruota_ant_mozzo")->Position() - rearHub;
	ahead.y = 0;
	// The heading runs from the rear hub to the front one. It was flattened first, so that hubs at
	// different heights add nothing to the turn.
	model.RotateAbout(model.Position(), Up, SignedAngle(Normalise(ahead), root.ForwardAxis(), Up));

	const Node& rearTyre = *nodes.at("ALD_ruota_post_pneumatico");
	const Node* seat = FindIn(nodes, "ALD_sella");
	// A seat lower than the middle of the rear tyre means that the model is upside down. The half
	// turn is about the forward axis, which keeps the heading just found. A seat without a
	// renderer has no box to judge by and is left out.
	if (seat && seat->GetBelow<Renderer>() &&
		VehicleVisual::RendBounds(*seat).Centre().y < VehicleVisual::RendBounds(rearTyre).Centre().y)
		model.RotateAbout(model.Position(), root.ForwardAxis(), 180);

	// Measured only now, since both turns move the tyre. With the root at the origin and the
	// contact point at (1, 0.2, 3), the model moves by (-1, -0.2, -3).
	const Box tyre = VehicleVisual::RendBounds(rearTyre);
	const Vec3 contact{tyre.Centre().x, tyre.min.y, tyre.Centre().z};
	model.SetPosition(model.Position() + root.Position() - contact);
}

/// Gathers the parts of one wheel ("ant", "post") under a pivot in the middle of its tyre.
static Node& AddWheelPivot(Node& pitchPivot, const NodeMap& nodes, const std::string& side) {
	static constexpr std::string_view WheelParts[] = {"mozzo",      "cerchio",     "pneumatico",      "tamburo",
													  "alettatura", "cappellotto", "cappellotto_int", "catino"};
	const std::string prefix = "ALD_ruota_" + side + "_";
	Node& pivot = Node::Create("WheelPivot_" + side, &pitchPivot);
	// The pivot must be in the tyre's middle before the parts come below it: Spin turns them about
	// this point, and elsewhere the wheel would wobble.
	pivot.SetPosition(VehicleVisual::RendBounds(*nodes.at(prefix + "pneumatico")).Centre());
	std::vector<Node*> parts;
	for (const std::string_view part : WheelParts)
		if (Node* node = FindIn(nodes, prefix + std::string(part))) parts.push_back(node);
	for (Node* part : parts) {
		// If the tyre hangs below the rim and the rim below the hub, only the hub is moved. Moving
		// each would pull the wheel's own tree apart. The test looks at the whole list, so the
		// order of the names does not matter.
		const bool nested =
			std::ranges::any_of(parts, [part](const Node* other) { return other != part && part->IsBelow(*other); });
		if (!nested) part->SetParent(&pivot); // the others come along
	}
	return pivot;
}

/// Swings the side stand up about its top, to whichever side leads to the rear.
static void FoldStand(const Node& root, const NodeMap& nodes) {
	const Node* stand = FindIn(nodes, "ALD_cavalletto");
	if (!stand || !stand->GetBelow<Renderer>()) return;
	const Box down = VehicleVisual::RendBounds(*stand);
	// Taken before the first turn and used for both, so the stand swings about one fixed point.
	const Vec3 top{down.Centre().x, down.max.y, down.Centre().z};
	const auto turn = [&](float degrees) {
		for (const char* name : {"ALD_cavalletto", "ALD_gommino_cavalletto_sx", "ALD_gommino_cavalletto_dx"})
			if (Node* part = FindIn(nodes, name)) part->RotateAbout(top, root.RightAxis(), degrees);
	};
	turn(85);
	const Vec3 moved = VehicleVisual::RendBounds(*stand).Centre() - down.Centre();
	// Which sign leads to the rear depends on the model, so one is tried and measured. If the
	// stand's centre went forwards, 85 - 170 = -85 degrees puts it as far to the other side.
	if (glm::dot(moved, root.ForwardAxis()) > 0) turn(-170);
}

bool VehicleVisual::FitModel(const VehicleData& vehicle, const DisassemblyState* state, bool forRace) {
	const std::string name(DetailedModelFor(&vehicle));
	shared = name.empty() ? nullptr : Resources::Load<Model>("Models/" + name);
	if (!shared) return false;
	Node& model = shared->Instantiate(pitchPivot.Get());
	model.name = "Modello_" + name;
	GarageVisuals::ApplyMaterials(model);

	const NodeMap nodes = NodesByName(model);
	// Align and AddWheelPivot cannot work without these four. A model that lacks one is thrown
	// away, and the caller builds from primitives.
	for (const char* needed :
		 {"ALD_ruota_ant_mozzo", "ALD_ruota_post_mozzo", "ALD_ruota_ant_pneumatico", "ALD_ruota_post_pneumatico"})
		if (!nodes.contains(needed)) {
			model.Destroy();
			return false;
		}

	// Comes before the measuring below: the wheel's radius is read from the height of its box, and
	// the pivots are placed where the tyres stand.
	Align(model, node(), nodes);
	// Replaces the figure Begin took from the vehicle's data: a tyre 0.42 m high gives a radius of
	// 0.21 m.
	wheelRadius = RendBounds(*nodes.at("ALD_ruota_post_pneumatico")).Size().y / 2;
	rearWheels.push_back(AddWheelPivot(*pitchPivot, nodes, "post"));
	frontWheels.push_back(AddWheelPivot(*pitchPivot, nodes, "ant"));
	if (Node* cover = FindIn(nodes, "ALD_cuffia_manubrio")) handlebar = *cover;
	if (forRace) FoldStand(node(), nodes);
	AllodolaSim::AllodolaBodyFixes::Apply(pitchPivot.Get(), nodes);
	AllodolaSim::AllodolaDetailFixes::Apply(pitchPivot.Get());
	if (!forRace) AllodolaSim::AllodolaRealEngine::Apply(*pitchPivot, nodes);
	// Removed parts are switched off, not destroyed. Mounted takes a part that does not exist for
	// one the model never had, so WearExhaust would no longer notice a missing silencer. Names the
	// model does not know are passed over.
	if (state)
		for (const std::string& removed : state->removedParts)
			if (Node* part = FindIn(nodes, removed)) part->SetActive(false);
	return true;
}

void VehicleVisual::WearExhaust(const PartData* exhaust) {
	namespace Exhausts = AllodolaSim::ArtisanalExhaust3DBuilder;
	// Nothing to do while the model stays the same. The new one is noted only after it was fitted,
	// so a failed attempt is made again on the next call.
	if (exhaustModel == ExhaustModelFor(exhaust)) return;
	// The names are gathered afresh from the pivot down, which takes in what was added below it
	// since FitModel made its own map.
	if (!Exhausts::ApplyToAllodola(pitchPivot.Get(), NodesByName(*pitchPivot), exhaust)) return;
	exhaustModel = ExhaustModelFor(exhaust);
	// A silencer that was taken off takes the exhaust along.
	if (!AllodolaSim::AllodolaModelParts::Mounted(pitchPivot.Get(), "ALD_marmitta"))
		pitchPivot->Child(Exhausts::OnScooter)->SetActive(false);
}

// Of boxes and cylinders

Node& VehicleVisual::Prim(const MeshPtr& shape, Node& parent, std::string_view material, Vec3 position, Vec3 scale,
						  Vec3 euler) {
	Node& node = MeshRenderer::Create(shape->name, &parent, shape, {MaterialLibrary::Get(material)}).node();
	node.SetLocalPose(position, Euler(euler));
	node.SetLocalScale(scale);
	return node;
}

static Node& AddWheel(Node& parent, Vec3 centre, float radius, float width, std::string_view rim) {
	// Lays the cylinders on their side, with their length along the axle.
	const Vec3 acrossX{0, 0, 90};
	Node& pivot = Node::Create("WheelPivot", &parent);
	pivot.SetLocalPosition(centre);
	VehicleVisual::Prim(Mesh::Cylinder(), pivot, "TV_Tire", Vec3(0), {2 * radius, 0.5f * width, 2 * radius}, acrossX);
	// At 0.55 to the tyre's 0.5 the rim is a tenth wider, so it shows on both sides of a tyre that
	// is a solid cylinder.
	VehicleVisual::Prim(Mesh::Cylinder(), pivot, rim, Vec3(0), {1.2f * radius, 0.55f * width, 1.2f * radius}, acrossX);
	// Plain cylinders look the same at any angle; this bar across the wheel lets its turning be
	// seen.
	VehicleVisual::Prim(Mesh::Cube(), pivot, "TV_Metal", Vec3(0), {1.1f * width, 1.7f * radius, 0.12f * radius});
	return pivot;
}

void VehicleVisual::BuildFromPrimitives(const VehicleData& vehicle) {
	vehicle.IsTwoWheeler() ? BuildScooter(vehicle) : BuildCar(vehicle);
}

void VehicleVisual::BuildScooter(const VehicleData& vehicle) {
	// Laid out as Align places a model: the rear tyre touches the ground at the origin, and the
	// front wheel stands one wheelbase ahead along Z. Wheel centres at height r put the tyres on y
	// = 0.
	const float r = vehicle.wheelRadiusM, length = vehicle.wheelbaseM;
	Node& body = *pitchPivot;
	rearWheels.push_back(AddWheel(body, {0, r, 0}, r, 0.12f, "TV_Metal"));
	frontWheels.push_back(AddWheel(body, {0, r, length}, r, 0.11f, "TV_Metal"));

	const MeshPtr cube = Mesh::Cube(), cylinder = Mesh::Cylinder();
	// clang-format off
	Prim(Mesh::Capsule(), body, "TV_AllodolaGreen", {0, r + 0.22f, 0.12f},           {0.38f, 0.34f, 0.5f},  {90, 0, 0});
	Prim(cube,            body, "TV_AllodolaGreen", {0, r + 0.02f, 0.52f * length},  {0.36f, 0.06f, 0.5f});
	Prim(cube,            body, "TV_AllodolaGreen", {0, r + 0.36f, 0.78f * length},  {0.3f, 0.62f, 0.07f},  {-12, 0, 0});
	Prim(cube,            body, "TV_Seat",          {0, r + 0.5f, 0},                {0.28f, 0.07f, 0.62f});
	Prim(cylinder,        body, "TV_Metal",         {0, r + 0.12f, length - 0.03f},  {0.05f, 0.2f, 0.05f},  {-10, 0, 0});

	// The bar and the sphere in front of it share a node, so whoever moves the handlebar moves
	// both.
	Node& bar = Node::Create("Handlebar", &body);
	bar.SetLocalPosition({0, r + 0.78f, 0.84f * length});
	handlebar = bar;
	Prim(cylinder,        bar,  "TV_Chrome",        {0, 0, 0},                       {0.025f, 0.3f, 0.025f}, {0, 0, 90});
	Prim(Mesh::Sphere(),  bar,  "TV_Chrome",        {0, 0.02f, 0.06f},               {0.16f, 0.16f, 0.12f});
	Prim(cylinder,        body, "TV_Chrome",        {0.17f, 0.7f * r, -0.28f},       {0.06f, 0.3f, 0.06f},  {90, 0, 0});
	// clang-format on
}

void VehicleVisual::BuildCar(const VehicleData& vehicle) {
	// Heights of the body count from h. With r = 0.3 it is 0.42, and the largest box, 0.5 high
	// around h + 0.28, reaches from 0.45 to 0.95.
	const float r = vehicle.wheelRadiusM, length = vehicle.wheelbaseM, h = r + 0.12f;
	// Each pass adds one side, so both lists hold two wheels and Spin turns them in pairs.
	for (const float x : {-0.76f, 0.76f}) {
		rearWheels.push_back(AddWheel(*pitchPivot, {x, r, 0}, r, 0.26f, "TV_Chrome"));
		frontWheels.push_back(AddWheel(*pitchPivot, {x, r, length}, r, 0.24f, "TV_Chrome"));
	}
	const struct {
		std::string_view material;
		Vec3 position, size;
		float tilt = 0; // degrees
	} boxes[] = {
		// clang-format off
		{"TV_SupraRed", {0, h + 0.28f, 0.5f * length},       {1.82f, 0.5f, 4.3f}},
		{"TV_SupraRed", {0, h + 0.62f, 0.62f * length},      {1.7f, 0.12f, 1.9f}, 6},
		{"TV_Glass",    {0, h + 0.78f, 0.42f * length},      {1.5f, 0.42f, 1.7f}},
		{"TV_SupraRed", {0, h + 0.98f, 0.42f * length},      {1.4f, 0.05f, 1.4f}},
		{"TV_Metal",    {0, h + 0.78f, -0.55f},              {1.55f, 0.06f, 0.35f}},
		{"TV_Metal",    {0.6f, h + 0.62f, -0.5f},            {0.05f, 0.35f, 0.1f}},
		{"TV_Metal",    {-0.6f, h + 0.62f, -0.5f},           {0.05f, 0.35f, 0.1f}},
		{"TV_Orange",   {0.6f, h + 0.3f, length + 1.02f},    {0.35f, 0.1f, 0.05f}},
		{"TV_Orange",   {-0.6f, h + 0.3f, length + 1.02f},   {0.35f, 0.1f, 0.05f}},
		// clang-format on
	};
	for (const auto& box : boxes)
		Prim(Mesh::Cube(), *pitchPivot, box.material, box.position, box.size, {box.tilt, 0, 0});
}

} // namespace Torvella
