/*
 * Makes the colliders by which engine parts are grabbed, and answers what a ray hits. Create gives
 * each copy of a part one close collider a mesh and one grab sphere, all tagged with assembly node
 * and side. SetMountedOn and SetGrab switch them; SetGrab also sizes the spheres for the camera,
 * so it has to be called again when the camera moves. Hits tests a single part, Pick the whole
 * layer. ToolFor needs no colliders and only words the tools.
 */
#include "workshop_scene/engine_stand/part_anchors.h"

#include "engine/core/text.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim::InteractivePartAnchorSystem {

using namespace Engine;

static constexpr float Reach = 50;              // of a grabbing ray, m
static constexpr float ThinnestBox = 0.0015f;   // m
static constexpr float SmallestSphere = 0.003f; // m
static constexpr float RoomAroundPart = 1.05f;  // a sphere's radius over the part's own
static constexpr float ReferenceHeight = 1080;  // pixels

Box LocalBounds(const Node& node) {
	Box bounds;
	for (const MeshRenderer* renderer : node.AllBelow<MeshRenderer>())
		if (const MeshPtr& mesh = renderer->GetMesh())
			bounds.Add(mesh->bounds.Transformed(node.WorldInverse() * renderer->node().World()));
	// Without meshes a zero box at the node's origin, so that callers can use centre and size
	// unasked.
	return bounds.Empty() ? Box{Vec3(0), Vec3(0)} : bounds;
}

// ------------------------------------------------------------------------------------------------------- making

static Collider& AddCollider(std::string_view name, Node& parent, const std::string& assemblyNode, bool loose) {
	// A node of its own, because the layer set here must not reach the visible mesh, and the
	// sphere needs its own position.
	Node& node = Node::Create(name, &parent);
	node.layer = Layer;
	PartAnchorTag& tag = node.Add<PartAnchorTag>();
	tag.node = assemblyNode;
	tag.loose = loose;
	return node.Add<Collider>();
}

static std::vector<Handle<Collider>> AddColliders(const Node& copy, const std::string& assemblyNode, bool loose) {
	std::vector<Handle<Collider>> colliders;
	for (const MeshRenderer* renderer : copy.AllBelow<MeshRenderer>()) {
		const MeshPtr& mesh = renderer->GetMesh();
		if (!mesh) continue;
		Collider& collider = AddCollider("Presa", renderer->node(), assemblyNode, loose);
		// Only a mounted part gets its exact shape, and only up to the limit: 8000 vertices still
		// pass, 8001 get a box. A flat mesh would make a box without thickness, hence the minimum
		// on each side.
		if (!loose && mesh->vertices.size() <= MaxMeshVerts)
			collider.SetMesh(mesh);
		else
			collider.SetBox(mesh->bounds.Centre(), glm::max(mesh->bounds.Size(), Vec3(ThinnestBox)));
		colliders.push_back(collider);
	}
	return colliders;
}

static Collider& AddGrab(Node& copy, const std::string& assemblyNode, bool loose) {
	const Box bounds = LocalBounds(copy);
	Collider& sphere = AddCollider("PresaErgonomica", copy, assemblyNode, loose);
	sphere.node().SetLocalPosition(bounds.Centre());
	// Half the diagonal: a box of 0.03 by 0.04 by 0 gives 0.025. It is provisional, as SetGrab
	// sizes the sphere anew for the camera.
	sphere.SetSphere(Vec3(0), std::max(glm::length(bounds.Size()) / 2, SmallestSphere));
	sphere.SetEnabled(false);
	return sphere;
}

InteractivePartAnchor Create(const M1Part& part, Node& mounted, Node* loose, float radius) {
	InteractivePartAnchor anchor;
	anchor.node = part.node;
	anchor.partId = part.id;
	anchor.label = part.label;
	// Kept as a pointer, so the part must outlive the anchor and stay where it is in memory.
	anchor.part = &part;
	anchor.mounted = mounted;
	anchor.loose = loose;
	anchor.radius = std::max(radius, 0.002f);
	anchor.mountedCols = AddColliders(mounted, part.node, false);
	anchor.grabMounted = AddGrab(mounted, part.node, false);
	if (loose) {
		anchor.looseCols = AddColliders(*loose, part.node, true);
		anchor.grabLoose = AddGrab(*loose, part.node, true);
	}
	return anchor;
}

// ---------------------------------------------------------------------------------------------------- switching

void SetMountedOn(const InteractivePartAnchor* anchor, bool on) {
	if (!anchor) return;
	for (const Handle<Collider>& collider : anchor->mountedCols)
		if (collider && collider->Enabled() != on) collider->SetEnabled(on);
}

/// So large that it measures at least half of `MinGrabPx` on a screen of the reference height.
static float GrabRadius(const Camera& camera, Vec3 centre, float partRadius) {
	const float distance = glm::distance(camera.node().Position(), centre);
	const float visibleHeight = 2 * distance * std::tan(camera.fieldOfView * DegToRad / 2); // m at that distance
	// With a 60 degree view at 1 m, 1.155 m are visible and 23 of 1080 pixels are 0.025 m, more
	// than the 0.0105 m of a part with radius 0.01. At 0.2 m the pixels come to only 0.005 m and
	// the part's own size decides.
	return std::max(RoomAroundPart * partRadius, MinGrabPx / 2 / ReferenceHeight * visibleHeight);
}

static void SetGrab(Collider* sphere, bool on, float partRadius, const Camera* camera) {
	if (!sphere) return;
	// A sphere on a hidden copy stays off, whatever the caller asks for.
	on = on && sphere->node().Active();
	if (sphere->Enabled() != on) sphere->SetEnabled(on);
	if (!on || !camera) return;
	const float radius = GrabRadius(*camera, sphere->node().Position(), partRadius);
	// The collider takes its radius in the node's own units: 0.02 m at scale 0.5 becomes 0.04. The
	// lower limit prevents a division by zero, and using x alone presumes even scaling.
	sphere->SetSphere(Vec3(0), radius / std::max(sphere->node().Scale().x, 0.0001f));
}

void SetGrab(const InteractivePartAnchor* anchor, bool mountedSide, bool looseSide, const Camera* camera) {
	if (!anchor) return;
	SetGrab(anchor->grabMounted.Get(), mountedSide, anchor->radius, camera);
	SetGrab(anchor->grabLoose.Get(), looseSide, anchor->radius, camera);
}

// ------------------------------------------------------------------------------------------------------ picking

bool Hits(const InteractivePartAnchor* anchor, const Ray& ray, bool looseSide, float& distance) {
	// The largest float stands for a miss, so that callers can compare distances without a special
	// case.
	distance = std::numeric_limits<float>::max();
	if (!anchor) return false;
	bool any = false;
	const auto test = [&](const Handle<Collider>& collider) {
		Collider::RayHit hit;
		if (!collider || !collider->Raycast(ray, Reach, hit)) return;
		distance = std::min(distance, hit.distance);
		any = true;
	};
	for (const Handle<Collider>& collider : looseSide ? anchor->looseCols : anchor->mountedCols) test(collider);
	test(looseSide ? anchor->grabLoose : anchor->grabMounted);
	return any;
}

PartAnchorTag* Pick(const Ray& ray, float& distance) {
	// The first tagged hit wins, so "nearest" rests on CastAll returning its hits by distance.
	// Colliders without a tag are passed over.
	for (const Collider::RayHit& hit : Rays::CastAll(ray, Reach, Mask))
		if (PartAnchorTag* tag = hit.collider->node().Get<PartAnchorTag>()) {
			distance = hit.distance;
			return tag;
		}
	distance = std::numeric_limits<float>::max();
	return nullptr;
}

// -------------------------------------------------------------------------------------------------------- tools

std::string ToolFor(const PartNode* node, const M1Part* part, const GarageEnvironment* garage) {
	std::vector<std::string> tools;
	if (node)
		for (const std::string& listed : node->requiredTools)
			if (const std::string_view id = Trim(listed); !id.empty())
				tools.push_back(garage ? garage->ToolName(id) : std::string(id));
	if (garage && node && node->HasTorque()) {
		const WorkshopTool* wrench = garage->TorqueWrenchFor(node->TorqueSpecNm());
		// Left out if the node's own list has already named it.
		if (wrench && std::find(tools.begin(), tools.end(), wrench->name) == tools.end()) tools.push_back(wrench->name);
	}
	if (!tools.empty()) return Join(tools, " + ");
	// Reached only when no tool was found. A clip without thread or torque gives "Mano"; a screw
	// gives an empty text, since it needs a tool but none is known.
	const bool byHand = !(part && part->Threaded()) && !(node && node->HasTorque());
	return byHand ? "Mano" : "";
}

} // namespace Torvella::AllodolaSim::InteractivePartAnchorSystem
