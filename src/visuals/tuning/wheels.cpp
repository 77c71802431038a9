#include "visuals/tuning/wheels.h"

#include <algorithm>

#include "data/catalogue/part_function.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/tuning_part.h"
#include "visuals/tuning/wheel_meshes.h"

namespace Torvella::WheelSystem {

using namespace Engine;
using AllodolaSim::TuningPart;
namespace Parts = AllodolaSim::AllodolaModelParts;

static std::string rimTint; // as applied last

/// Radius of a round part whichever way it lies; 0 while it is hidden.
static float RadialExtent(const Node& node) {
	const Renderer* renderer = node.GetBelow<Renderer>();
	if (!renderer) return 0;
	const Vec3 half = renderer->Bounds().Size() / 2.f;
	return std::max(std::min(half.x, half.y), std::min(std::max(half.x, half.y), half.z));
}

/// How much of the rim's radius the hub takes.
static float DrumRatio(Node& root, const std::string& wheel) {
	const Node* rim = Parts::Find(&root, wheel + "cerchio");
	const float whole = rim ? RadialExtent(*rim) : 0;
	if (!(whole > 1e-5f)) return 0.5f;
	float largest = 0;
	for (const char* part : {"tamburo", "alettatura", "mozzo", "catino", "cappellotto"})
		if (const Node* node = Parts::Find(&root, wheel + part)) largest = std::max(largest, RadialExtent(*node));
	return std::clamp(largest / whole * 1.03f, 0.3f, 0.8f);
}

/// The tyre's inner radius by its outer one, so that it ends on the rim.
static float BeadRatio(const Node* tyre, const Node* rim) {
	const float outer = tyre ? RadialExtent(*tyre) : 0, inner = rim ? RadialExtent(*rim) : 0;
	return outer > 1e-5f && inner > 1e-5f ? std::clamp(0.93f * inner / outer, 0.55f, 0.8f) : 0.626f;
}

/// The model's own rubber. One with a picture is none: walls and tread are drawn on it for the model's tyre.
static MaterialPtr SourceMaterial(const Node& node) {
	const MeshRenderer* renderer = node.Get<MeshRenderer>();
	if (!renderer || renderer->Materials().empty()) return nullptr;
	const MaterialPtr& material = renderer->Materials().front();
	return material && !material->GetTexture("_BaseMap") ? material : nullptr;
}

/// Shows a built part in place of the model's own, or the model's again. `build` gets the holder, whose x axis is the
/// axle, the radius and the width.
template <class Build>
static void Swap(Node& own, std::string_view child, bool on, const std::string& plan, const Build& build) {
	MeshRenderer* renderer = own.Get<MeshRenderer>();
	const bool shaped = renderer && renderer->GetMesh();
	if (!on || !shaped) TuningPart::Remove(own, child);
	if (shaped) renderer->SetEnabled(!on);
	Node* holder = on && shaped ? TuningPart::Renew(own, child, plan) : nullptr;
	if (!holder) return;

	const Box& box = renderer->GetMesh()->bounds;
	const Vec3 half = box.Size() / 2.f;
	const int axle = half.x <= half.y && half.x <= half.z ? 0 : half.y <= half.z ? 1 : 2;
	const float radius = std::min(half[(axle + 1) % 3], half[(axle + 2) % 3]);
	Vec3 along{0};
	along[axle] = 1;
	holder->SetLocalPose(box.Centre(), FromTo(Right, along));
	if (Mirrors(own.World())) holder->SetLocalScale({-1, 1, 1});
	build(*holder, radius, 2 * half[axle]);
	holder->SetLayerBelow(own.layer);
}

void Apply(Node* root, const PartData* tyre, const PartData* rim, std::string_view rimColour) {
	rimTint = rimColour;
	if (!root) return;
	const int kind = TireKind(tyre);
	const bool alloy = IsAlloy(rim);
	const std::string rimId = alloy ? rim->id : "";
	for (const char* side : {"ant", "post"}) {
		const std::string wheel = "ALD_ruota_" + std::string(side) + "_";
		Node *tyreNode = Parts::Find(root, wheel + "pneumatico"), *rimNode = Parts::Find(root, wheel + "cerchio");
		const float bead = BeadRatio(tyreNode, rimNode), drum = DrumRatio(*root, wheel); // while they are to be seen
		if (tyreNode)
			Swap(*tyreNode, TireChild, kind > 0, TuningPart::Plan(kind), [&](Node& holder, float radius, float width) {
				BuildTire(holder, kind, radius, width, SourceMaterial(*tyreNode), bead);
			});
		if (rimNode)
			Swap(*rimNode, RimChild, alloy, TuningPart::Plan(rimId, rimTint),
				 [&](Node& holder, float radius, float width) {
					 BuildRim(holder, rimId, radius, width, drum * radius, rimTint);
				 });
	}
}

Node& BuildPreview(Node& parent, const PartData& part) {
	Node& group = Node::Create("Anteprima_ruota", &parent);
	if (PartFunction(&part) == PartFunctions::Tyres)
		BuildTire(group, std::max(TireKind(&part), 1), TireOuterM, TireWidthM, nullptr, 0.6256158f);
	else
		BuildRim(group, part.id, RimRadiusM, 0.05412f, 0.06604f, rimTint);
	return group;
}

} // namespace Torvella::WheelSystem
