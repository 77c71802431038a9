/*
 * Builds one parked scooter under a common root: the model in its own state and paint, a lamp, and
 * a plate with name, displacement and power. `Park` puts the parts together and leaves the root
 * far back in the room; the showroom moves it to its spot later. The names of the nodes matter,
 * since the showroom looks up the root, the plate and its backing by them.
 */
#include "hub/showroom/parked_scooter.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/render/effects.h"
#include "engine/render/light.h"
#include "hub/showroom/room/kit.h"
#include "hub/showroom/view/footprint.h"
#include "visuals/scooter/merging.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "visuals/scooter/vehicle_visual.h"
#include "workshop_rules/economy/listing_sheet.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella::AllodolaSim::ParkedScooter {

using namespace Engine;

/// As long as a name that can be typed.
std::string DisplayName(const OwnedVehicle* vehicle) {
	constexpr int Longest = 32;
	if (!vehicle || vehicle->nickname.empty()) return "Allodolina";
	size_t end = 0;
	// Counts characters, not bytes, so that the cut does not split one such as "è", which takes
	// two bytes in UTF-8.
	for (int i = 0; i < Longest && end < vehicle->nickname.size(); ++i) NextCodePoint(vehicle->nickname, end);
	return WithoutTags(vehicle->nickname.substr(0, end));
}

bool OnSale(const SaveData& career, const OwnedVehicle& vehicle) {
	return std::ranges::find(career.vehiclesOnSale, vehicle.uid) != career.vehiclesOnSale.end();
}

namespace {

void AddPlate(Node& root, SaveData& career, const OwnedVehiclePtr& vehicle, const AllodolaVehicleState& state,
			  const AllodolaSimDatabase& database) {
	Node& node = Node::Create("Targhetta", &root);
	node.SetRotation(Euler(0, 180, 0));
	TextMesh& plate = node.Add<TextMesh>();
	plate.anchor = TextAnchor::LowerCentre;
	plate.align = TextMesh::Align::Centre;
	plate.fontSize = 64;
	plate.characterSize = 0.015f;
	plate.colour = {1, 0.86f, 0.45f};
	plate.text = DisplayName(vehicle.get()) + "\n";
	if (EngineRack::HasEngine(career, vehicle.get())) {
		// The best measured power comes first. It is computed only if there is none; `nm` is there
		// for the call and is not shown.
		float cv = state.bestDynoCv, nm;
		if (cv <= 0) FullVehicleListingBuilder::ComputedPeaks(career, vehicle, state, &database, cv, nm);
		plate.text += Number(DynamicVehicleAndPartTitleSystem::DisplacementCc(career, vehicle.get()), "0.0") +
					  " cc · " + Number(cv, "0.0") + " CV";
	} else
		plate.text += "senza motore";
	if (OnSale(career, *vehicle)) plate.text += "\nIN VENDITA";

	// Readable before the bright windows too, and not a second time in the floor.
	const MaterialPtr dark = ShowroomKit::Unlit("Targhetta", nullptr, {0.15f, 0.12f, 0.1f});
	// Read once the text is complete, since the backing takes its size from it: 0.12 wider and
	// 0.07 higher. `Place` later reads the width of the plate from the scale of this backing.
	const Vec2 size(plate.MeshBounds().Size());
	ShowroomKit::Obj("Fondo", node, Mesh::Quad(), dark, {0, size.y / 2, 0.01f}, Euler(Vec3(0)),
					 {size + Vec2(0.12f, 0.07f), 1}, 0, false);
	// Comes after the backing has been added, so that it takes in both.
	node.SetLayerBelow(ShowroomKit::FxLayer);
}

void AddLamp(Node& root) {
	Node& node = Node::Create("Faretto", &root);
	node.SetLocalPose({0, 3.1f, 0.9f}, Euler(72, 180, 0));
	Light& lamp = node.Add<Light>();
	lamp.type = Light::Type::Spot;
	lamp.outerAngle = 78;
	lamp.innerAngle = 46;
	lamp.range = 5.5f;
	lamp.intensity = 9;
	lamp.colour = {1, 0.93f, 0.82f};
}

} // namespace

Node& Park(Node& showroom, int index, SaveData& career, const OwnedVehiclePtr& vehicle,
		   const AllodolaSimDatabase& database) {
	// `Refresh` finds a half-built scooter by this name, with the same index, when something below
	// throws.
	Node& root = Node::Create("Parcheggiata_" + std::to_string(index), &showroom);
	// The entry must exist; `Parkable` lets through only vehicles that have one.
	const VehiclePtr data = DatabaseManager::GetVehicle(vehicle->vehicleId);
	const StatePtr state = WorkshopSaveSystem::StateFor(*vehicle, database);
	VehicleVisual& visual = VehicleVisual::CreateForRoad(*data, &root, &vehicle->disassembly, &career, vehicle.get());
	VehicleAppearanceSync::Apply(visual.pitchPivot.Get(), career, vehicle.get(), state.get());
	StandOnParent(visual.node(), 0);
	MergeParts(visual.node());
	// Out of sight until `Place` gives it a pose. Lamp and plate are children and move along.
	root.SetLocalPosition({0, 0, -30});
	AddLamp(root);
	AddPlate(root, career, vehicle, *state, database);
	return root;
}

} // namespace Torvella::AllodolaSim::ParkedScooter
