/*
 * Makes workbench parts from their definitions and gives a base the sockets its recipe lists.
 * Sockets are placed by fractions of the part's own size along the recipe's axes, so the mesh must
 * be there before BuildSockets measures it.
 */
#include "workshop_scene/lift/workbench/bench_part.h"

#include "engine/rays/collider.h"
#include "visuals/material_library.h"
#include "visuals/tuning/wheel_meshes.h"

namespace Torvella {

using namespace Engine;

int WorkbenchPart::Filled() const {
	return int(std::ranges::count_if(sockets, [](const auto& socket) { return socket && !socket->Free(); }));
}

/// In its own space, without what sits in it.
static Box OwnBounds(const WorkbenchPart& part) {
	Box box;
	for (const MeshRenderer* renderer : part.node().AllBelow<MeshRenderer>())
		if (renderer->GetMesh() && renderer->node().GetInParents<WorkbenchPart>() == &part)
			box.Add(renderer->GetMesh()->bounds.Transformed(part.node().WorldInverse() * renderer->node().World()));
	// Without a mesh of its own the part counts as a cube of 0.06, so the sockets don't all fall
	// on one point.
	return box.Empty() ? Box::FromCentre(Vec3(0), Vec3(0.06f)) : box;
}

/// The recipe's axes in the part's space, one a column.
static glm::mat3 Axes(const RecipeDef& recipe, Vec3 size) {
	if (recipe.baseAxis != Vec3(0)) {
		const Vec3 first = Normalise(recipe.baseAxis);
		// An axis close to vertical is crossed with Right, since the product with Up would be
		// almost zero.
		const Vec3 second = Normalise(glm::cross(first, std::abs(first.y) < 0.9f ? Up : Right));
		return {first, second, glm::cross(first, second)};
	}
	std::array<int, 3> bySize{0, 1, 2};
	// Longest side first; equal sides keep the order x, y, z. A size of (0.1, 0.3, 0.1) gives y,
	// x, z.
	std::ranges::stable_sort(bySize, [&](int a, int b) { return size[a] > size[b]; });
	const auto axis = [&](int i) {
		Vec3 along(0);
		along[bySize[size_t(i)]] = 1;
		return along;
	};
	return {axis(0), axis(1), axis(2)};
}

void WorkbenchPart::BuildSockets() {
	if (!recipe) return;
	const Box box = OwnBounds(*this);
	const glm::mat3 axes = Axes(*recipe, box.Size());
	// Adds to `sockets` without clearing, so a second call would double them.
	for (const SocketDef& definition : recipe->sockets) {
		Vec3 place = box.Centre();
		// Fractions count from the centre: 0.5 along a side of 0.2 moves the socket 0.1, onto the
		// face.
		for (int i = 0; i < 3; ++i) place += axes[i] * definition.fr[i] * glm::dot(glm::abs(axes[i]), box.Size());
		Node& node = Node::Create("Socket_" + definition.id, &this->node());
		node.SetLocalPose(place, FromTo(Up, Normalise(axes * definition.up)));
		AssemblySocket& socket = node.Add<AssemblySocket>();
		socket.socketId = definition.id;
		socket.acceptsPart = definition.partId;
		// Stored in the socket's space, so the way in turns along with the base.
		socket.approachDirLocal = glm::inverse(node.LocalRotation()) * Normalise(axes * definition.appr);
		sockets.push_back(socket);
	}
}

/// A hollow cylinder about the y axis.
static MeshPtr Tube(const PartDef& part, int segments) {
	const float half = part.h / 2;
	// Ends at its first point, which closes the ring with an inner wall.
	const Vec2 profile[] = {
		{-half, part.rIn}, {-half, part.rOut}, {half, part.rOut}, {half, part.rIn}, {-half, part.rIn}};
	const std::string name = "BancoTubo_" + std::string(part.id);
	const MeshPtr aboutX = WheelSystem::Lathe(profile, segments, name);
	// The lathe turns about x, so the mesh is rotated to stand along y.
	return Mesh::Combine(name, {{aboutX, Compose(Vec3(0), Euler(0, 0, 90), Vec3(1))}}, true);
}

WorkbenchPart& WorkbenchPart::BuildComponent(const PartDef& definition, Node& root) {
	constexpr float LeastTouch = 0.016f; // m; thin rings can be touched too
	const MeshPtr mesh = Tube(definition, 28);
	Node& node = MeshRenderer::Create(definition.label, &root, mesh, {MaterialLibrary::Get(definition.mat)}).node();
	node.Add<Collider>().SetBox(mesh->bounds.Centre(), glm::max(mesh->bounds.Size(), Vec3(LeastTouch)));
	WorkbenchPart& part = node.Add<WorkbenchPart>();
	part.partId = definition.id;
	part.label = definition.label;
	return part;
}

} // namespace Torvella
