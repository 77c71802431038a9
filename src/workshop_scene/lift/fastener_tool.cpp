/*
 * Builds a screwdriver or a ratchet from simple meshes and sets it on a screw. There are two
 * nodes: the outer one carries the pose along the screw's axis, the inner one carries the shapes
 * and turns by `angle`. `Show` applies both on each call, so `angle` must be set before it. `Hide`
 * keeps the nodes for the next `Show`, while `Remove` destroys them.
 */
#include "workshop_scene/lift/fastener_tool.h"

#include <span>

#include "engine/core/resources.h"
#include "visuals/scooter/model_parts.h"

namespace Torvella {

using namespace Engine;

namespace {

/// One that ships with the garage goes first.
MaterialPtr MaterialOf(const AllodolaSim::AllodolaMaterials::Finish& finish) {
	const MaterialPtr shipped = Resources::Load<Material>("Materials/Garage/" + std::string(finish.key));
	return shipped ? shipped : MaterialPtr(finish);
}

struct Shape {
	MeshPtr (*mesh)();
	AllodolaSim::AllodolaMaterials::Finish finish;
	Vec3 position, scale, euler; // m, degrees; z points out of the screw
};
using AllodolaSim::AllodolaMaterials::Chrome;
// clang-format off
constexpr AllodolaSim::AllodolaMaterials::Finish
	Rubber    {"gomma",        {0.03f, 0.03f, 0.03f}, 0, 0.25f},
	RedHandle {"manico_rosso", {0.72f, 0.07f, 0.05f}, 0, 0.7f};
// A turn of 90 degrees about x lays a shape's y along the screw's axis; the grip's turn about z
// lays it along the lever instead.
const Shape Ratchet[] = {
	{&Mesh::Cylinder, Chrome, {0,    0, 0.018f}, {0.026f, 0.018f, 0.026f}, {90, 0, 0}},  // socket
	{&Mesh::Cylinder, Chrome, {0,    0, 0.045f}, {0.04f,  0.01f,  0.04f},  {90, 0, 0}},  // head
	{&Mesh::Cube,     Chrome, {0.1f, 0, 0.045f}, {0.19f,  0.018f, 0.012f}, {0,  0, 0}},  // lever
	{&Mesh::Cylinder, Rubber, {0.2f, 0, 0.045f}, {0.024f, 0.05f,  0.024f}, {0,  0, 90}}, // grip
};
const Shape Screwdriver[] = {
	{&Mesh::Cylinder, Chrome,    {0, 0, 0.05f}, {0.006f, 0.05f, 0.006f}, {90, 0, 0}}, // blade
	{&Mesh::Cylinder, RedHandle, {0, 0, 0.15f}, {0.028f, 0.05f, 0.028f}, {90, 0, 0}},
};
// clang-format on

} // namespace

void FastenerTool::Show(Kind kind, Vec3 head, Vec3 axis) {
	constexpr float Gap = 0.004f; // m, so that tool and head don't share a surface
	// The nodes are reused from call to call; only a missing tool or a change of kind costs a
	// rebuild.
	if (!tool || built != kind) Build(kind);
	tool->SetActive(true);
	// The second vector must not be parallel to the axis. Above 0.9, which is within about 26
	// degrees of the vertical for a unit axis, `Up` would come too close to it.
	tool->SetPose(head + axis * Gap, LookRotation(axis, std::abs(axis.y) > 0.9f ? Forward : Up));
	spin->SetLocalEuler({0, 0, -angle});
}

void FastenerTool::Hide() {
	if (tool) tool->SetActive(false);
}

void FastenerTool::Remove() {
	if (tool) tool->Destroy();
}

void FastenerTool::Build(Kind kind) {
	// The old tool has to go before its handle is overwritten, or it would stay in the scene with
	// nothing pointing at it.
	Remove();
	built = kind;
	tool = Node::Create(kind == Kind::Screwdriver ? "Utensile_cacciavite" : "Utensile_cricchetto");
	spin = Node::Create("Rotazione", tool.Get());
	// The two arrays differ in length and so in type; making one arm a span gives the conditional
	// a common type.
	const std::span<const Shape> shapes = kind == Kind::Screwdriver ? std::span<const Shape>(Screwdriver) : Ratchet;
	for (const Shape& shape : shapes) {
		const MeshPtr mesh = shape.mesh();
		Node& node = MeshRenderer::Create(mesh->name, spin.Get(), mesh, {MaterialOf(shape.finish)}).node();
		node.SetLocalPose(shape.position, Euler(shape.euler));
		node.SetLocalScale(shape.scale);
	}
}

} // namespace Torvella
