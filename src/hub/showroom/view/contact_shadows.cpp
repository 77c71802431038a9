/*
 * Lays flat, soft shadow quads just above the turntable, one under each tyre and one under the
 * body. Build removes the former set, finds the tyres among the scooter's renderers and places the
 * new quads under one node, which Clear destroys. The two materials are made once and kept for
 * later scooters.
 */
#include "hub/showroom/view/contact_shadows.h"

#include "engine/core/resources.h"
#include "hub/showroom/room/room.h"
#include "hub/showroom/view/footprint.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace ShowroomKit;

static constexpr float WheelY = 0.07f, BodyY = 0.0695f; // just above the turntable
static constexpr float BodyWidth = 0.8f;
static constexpr Vec2 WheelSize{0.3f, 0.46f}; // across and along

static MaterialPtr ShadowMaterial(std::string name, const TexturePtr& texture, float strength, int queue) {
	const ShaderPtr shader = Resources::Load<Shader>("Shaders/TV_ContactShadow");
	if (!shader) return nullptr;
	auto material = std::make_shared<Material>(shader, std::move(name));
	material->Set("_MainTex", texture);
	material->Set("_Strength", strength);
	material->SetQueue(queue); // over the turntable's mirror, one over the other
	return material;
}

void ContactShadows::Clear() {
	if (shadows) shadows->Destroy();
}

float ContactShadows::Build(Node& pivot, const Node& scooter, Vec3 ext) {
	Clear();
	if (!shadowWheel) {
		const TexturePtr soft = RadialTex();
		shadowBody = ShadowMaterial("Showroom_Ombra_pedana", soft, 0.55f, 3001);
		shadowWheel = ShadowMaterial("Showroom_Ombra_gomma", soft, 0.85f, 3002);
		// Without the shader both materials stay empty, no shadow is laid, and the next Build
		// tries again.
		if (!shadowWheel) return 0;
	}
	Node& all = Node::Create("Ombre_contatto", &pivot);
	shadows = all;

	std::vector<Vec3> tyres;
	float lowest = INFINITY;
	for (const Renderer* renderer : scooter.AllBelow<Renderer>(Node::Which::ActiveOnly)) {
		const Box box = renderer->Bounds();
		if (box.Empty() || !IsTyre(*renderer)) continue;
		tyres.push_back(pivot.ToLocal(box.Centre()));
		lowest = std::min(lowest, pivot.ToLocal(box.min).y);
	}
	const auto lay = [&](const char* name, const MaterialPtr& material, Vec3 at, float heading, Vec2 size) {
		Obj(name, all, Mesh::Quad(), material, at, Euler(90, heading, 0), {size, 1}, FxLayer, false);
	};
	// The first two tyres give the direction: a wheelbase along z is heading 0, along x 90. Their
	// order does not matter, as the round spot looks the same turned by 180. With fewer tyres one
	// shadow lies at the pivot along the longer side, 2.2 * 0.88 = 1.94 m long for a half length
	// of 0.88 m.
	if (tyres.size() >= 2) {
		const Vec3 wheelbase = tyres[1] - tyres[0], middle = (tyres[0] + tyres[1]) / 2.f;
		const float heading = std::atan2(wheelbase.x, wheelbase.z) * RadToDeg;
		for (const Vec3& tyre : tyres) lay("Ombra_gomma", shadowWheel, {tyre.x, WheelY, tyre.z}, heading, WheelSize);
		lay("Ombra_pedana", shadowBody, {middle.x, BodyY, middle.z}, heading,
			{BodyWidth, glm::length(Vec2(wheelbase.x, wheelbase.z)) + 0.75f});
	} else
		lay("Ombra_pedana", shadowBody, {0, WheelY, 0}, ext.z >= ext.x ? 0.f : 90.f,
			{BodyWidth, 2.2f * std::max(ext.x, ext.z)});
	// Without tyres lowest is still infinite, so 0 is returned.
	return tyres.empty() ? 0 : lowest - TopY;
}

} // namespace Torvella::AllodolaSim
