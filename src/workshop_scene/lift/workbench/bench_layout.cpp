// Where things lie on the workbench, and how they get there.

#include "engine/core/clock.h"
#include "workshop_scene/lift/workbench/workbench.h"

namespace Torvella {

using namespace Engine;

/// With its middle above that point and its underside on the bench.
Vec3 WorkbenchAssemblySystem::RestPos(const Node& part, Vec3 above) const {
	constexpr float Gap = 0.002f; // m
	const Box box = DetailedVehicleView::PartBounds(part);
	return part.Position() + Vec3(above.x, surfaceY + Gap, above.z) - Vec3(box.Centre().x, box.min.y, box.Centre().z);
}

/// To the row behind the one that comes into the hand.
void WorkbenchAssemblySystem::PutAside(WorkbenchPart& part) {
	Node& node = part.node();
	node.SetParent(root.Get());
	const auto place = std::ranges::find(items, &part, &Handle<WorkbenchPart>::Get) - items.begin();
	const Vec3 spot = benchCenter + camRight * (float(place % 5) * 0.12f - 0.45f) - camFlat * 0.25f;
	Tween(node, RestPos(node, spot), node.Rotation(), 0.5f);
}

void WorkbenchAssemblySystem::TakeInHand(WorkbenchPart& part) {
	Node& node = part.node();
	pivot->SetRotation(Quat(1, 0, 0, 0)); // what it holds already turns back with it
	node.SetParent(root.Get());           // so that the hand can move without it
	const Box box = DetailedVehicleView::PartBounds(node);
	const float radius = glm::length(box.Size() / 2.f);
	pivot->SetPosition({benchCenter.x, surfaceY + 0.9f * radius + 0.01f, benchCenter.z});
	node.SetParent(pivot.Get());
	Tween(node, node.Position() + pivot->Position() - box.Centre(), node.Rotation(), 0.6f);
	dist = std::clamp(5.5f * radius + 0.2f, 0.35f, 0.9f);
	LayoutTray(part, radius);
}

/// The small parts of its kit, in rows before it.
void WorkbenchAssemblySystem::LayoutTray(const WorkbenchPart& base, float radius) {
	constexpr int InARow = 9;
	const std::vector<WorkbenchPart*> kit = LooseKit(base);
	for (size_t i = 0; i < kit.size(); ++i) {
		const size_t row = i / InARow, column = i % InARow,
					 inThisRow = std::min<size_t>(InARow, kit.size() - row * InARow);
		const float ahead = radius + 0.12f + 0.06f * float(row);
		const float aside = (float(column) - float(inThisRow - 1) / 2) * 0.065f;
		Node& node = kit[i]->node();
		Tween(node, RestPos(node, benchCenter + camFlat * ahead + camRight * aside), node.Rotation(), 0.5f);
	}
}

void WorkbenchAssemblySystem::Tween(Node& node, Vec3 position, const Quat& rotation, float seconds) {
	RoutineRef& glide = glides[node.id];
	glide.Stop(); // it goes elsewhere now
	const Node* parent = node.Parent();
	const Vec3 place = parent ? parent->ToLocal(position) : position;
	const Quat turn = parent ? glm::inverse(parent->Rotation()) * rotation : rotation;
	glide = Run(Glide(node, place, turn, seconds));
}

/// In the parent's space, so that it goes along with the hand.
Routine WorkbenchAssemblySystem::Glide(Handle<Node> node, Vec3 position, Quat rotation, float seconds) {
	const Vec3 from = node->LocalPosition();
	const Quat turned = node->LocalRotation();
	for (float passed = 0; node && passed < seconds;) {
		passed += Clock::UnscaledFrameTime();
		const float share = SmoothStep(0, 1, passed / seconds);
		node->SetLocalPose(Lerp(from, position, share), Slerp(turned, rotation, share));
		co_await NextFrame();
	}
}

} // namespace Torvella
