#include "visuals/exhaust/exhaust_on_scooter.h"

#include <algorithm>

#include "data/career/workshop_file.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module3.h"
#include "simulation/engine/installed_parts.h"
#include "visuals/exhaust/exhaust_builder.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

using namespace Engine;

static constexpr Vec2 Wheel = EngineModule1Spec::WheelAxle;

PartPtr InstalledOnActiveVehicle() {
	if (const auto session = WorkshopSession::Current(); session && session->save && session->vehicle)
		return AllodolaBuildFactory::Installed(*session->save, session->vehicle.get(), PartFunctions::Exhaust);
	const SavePtr career = WorkshopSaveSystem::Main();
	const OwnedVehiclePtr vehicle = career ? career->FindVehicle(career->activeVehicleUid) : nullptr;
	return vehicle ? AllodolaBuildFactory::Installed(*career, vehicle.get(), PartFunctions::Exhaust) : nullptr;
}

namespace {

/// Around everything below a node, hidden or not.
Box BoundsBelow(const Node* node) {
	Box bounds;
	if (node)
		for (const Renderer* renderer : node->AllBelow<Renderer>()) bounds.Add(renderer->MeshBounds());
	return bounds;
}

/// What the model tells about the place of its exhaust. Points are in mm from the root: up, forwards, to the right.
struct Measures {
	Vec3 hub;
	std::optional<Vec3> silencer; // the factory's own
	std::optional<Vec3> tyre;
	std::optional<Vec3> cylinderFoot; // the middle of its lower face
};

Measures Measure(const Node& root, const NodeMap& parts) {
	const auto inMm = [&](Vec3 world) {
		const Vec3 from = 1000.f * (world - root.Position());
		return Vec3{glm::dot(from, root.UpAxis()), glm::dot(from, root.ForwardAxis()),
					glm::dot(from, root.RightAxis())};
	};
	Measures found;
	const Node& hub = *FindIn(parts, "ALD_ruota_post_mozzo");
	const Box hubBounds = BoundsBelow(&hub);
	found.hub = inMm(hubBounds.Empty() ? hub.Position() : hubBounds.Centre());
	if (const Box silencer = BoundsBelow(FindIn(parts, "ALD_marmitta")); !silencer.Empty())
		found.silencer = inMm(silencer.Centre());
	const Node* tyre = FindIn(parts, "ALD_ruota_post_pneumatico");
	if (const Renderer* renderer = tyre ? tyre->GetBelow<Renderer>() : nullptr)
		found.tyre = inMm(renderer->MeshBounds().Centre());
	const Node* cylinder = FindIn(parts, "ALD_cilindro");
	if (const Renderer* renderer = cylinder ? cylinder->Get<Renderer>() : nullptr) {
		const Box bounds = renderer->MeshBounds();
		const float halfHeight = 500 * glm::dot(bounds.Size(), glm::abs(root.UpAxis()));
		found.cylinderFoot = inMm(bounds.Centre()) - Vec3{halfHeight, 0, 0};
	}
	return found;
}

constexpr float TyreHalfWidth = 41, TyreRadius = 203, Gap = 10; // mm

/// The torpedo lies beside the wheel, high enough not to touch the ground before the scooter leans by 42°.
Vec3 TorpedoEntry(float wheelZ) {
	constexpr float Radius = 48, SinLean = 0.6691306f, CosLean = 0.7431448f, HubCapHalfWidth = 60;
	const float inner = wheelZ - std::max(TyreHalfWidth + Gap, HubCapHalfWidth + 6);
	const float height = ((wheelZ - inner + Radius) * SinLean + Radius) / CosLean;
	return {Layout::GroundX() + 6 + height, EngineModule3Spec::ExPortY() + 90, inner - Radius};
}

/// The box takes the place of the factory's silencer, clear of the tyre. `place`: from the middle of the tyre.
Vec3 BoxCentre(float wheelZ, Vec3 place) {
	constexpr float HalfLength = 105, HalfWidth = 72.5f;
	return {Wheel.x + place.x, Wheel.y + std::max(place.y, TyreRadius + Gap + HalfLength),
			wheelZ + std::min(place.z, -TyreHalfWidth - Gap - HalfWidth)};
}

/// Sets the exhaust to the model's measures; returns the place of the rear axle's middle on the exhaust's z.
float Fit(Layout& exhaust, const Measures& model) {
	constexpr float PortBelowAxle = -69.5f - Wheel.x; // as the engine is drawn
	const Vec3 foot = *model.cylinderFoot - *model.tyre;
	exhaust.posePortLift = foot.x - PortBelowAxle;
	exhaust.poseZW = -foot.z;
	exhaust.poseStrap = false;
	if (exhaust.model == ExhaustModel::SiluroTouring) exhaust.poseEntry = TorpedoEntry(exhaust.poseZW);
	if (exhaust.model == ExhaustModel::PadellaBox)
		exhaust.posePad =
			BoxCentre(exhaust.poseZW, model.silencer ? *model.silencer - *model.tyre : Vec3{-21, 330, -110});
	return exhaust.poseZW;
}

/// The factory's exhaust with its screws; the nuts on the cylinder's studs hold any.
void HideStockExhaust(const NodeMap& parts) {
	const auto hide = [](const Node& part) {
		for (Renderer* renderer : part.AllBelow<Renderer>()) renderer->SetEnabled(false);
	};
	if (const Node* collector = FindIn(parts, "ALD_collettore_scarico")) hide(*collector);
	for (const std::string name : {"ALD_marmitta", "ALD_terminale_scarico"})
		for (auto part = parts.lower_bound(name); part != parts.end() && part->first.starts_with(name); ++part)
			if (part->first == name || part->first.starts_with(name + "__")) hide(*part->second);
}

} // namespace

Node* ApplyToAllodola(Node* root, const NodeMap& parts, const PartData* part) {
	if (!root || !FindIn(parts, "ALD_ruota_post_mozzo")) return nullptr;
	if (Node* earlier = root->Child(OnScooter)) earlier->Destroy();
	HideStockExhaust(parts);

	const Measures model = Measure(*root, parts);
	Layout exhaust(ExhaustModelFor(part));
	Vec3 anchor = model.hub;
	float anchorZ = model.silencer ? 25 - (model.silencer->z - model.hub.z) : -200;
	if (model.cylinderFoot && model.tyre) {
		anchor = *model.tyre;
		anchorZ = Fit(exhaust, model);
	}

	// The rear axle comes to lie where the model has it.
	Node& carrier = Node::Create(OnScooter, root);
	const Vec3 origin = (anchor - Vec3{Wheel, anchorZ}) / 1000.f;
	carrier.SetPose(root->Position() + root->Rotation() * Vec3{origin.z, origin.x, origin.y},
					root->Rotation() * LookRotation(Right, Forward));
	return &BuildFull(exhaust, carrier);
}

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
