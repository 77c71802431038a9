/*
 * Makes the materials and nodes from which the showroom is built: a maker returns a material, then
 * `Obj` or `Prim` hangs a mesh wearing it under a parent. `Prim` and `Emissive` are thin layers
 * over `Obj` and `Lit`. A texture that could not be loaded is skipped by `Lit` and `Unlit`,
 * whereas the null of `Additive` has to be checked by the caller before it builds a node.
 */
#include "hub/showroom/room/kit.h"

#include "engine/core/resources.h"
#include "engine/render/environment.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

bool Hdr() { return Quality::Current().hdr; }

static std::string Named(std::string_view name) { return "Showroom_" + std::string(name); }

MaterialPtr Lit(std::string_view name, Colour c, float metallic, float smooth, const Maps& maps) {
	MaterialPtr material = Material::Create(Named(name), c, metallic, smooth);
	if (maps.albedo) material->Set("_BaseMap", maps.albedo);
	// `maps.bump` counts only together with a normal map.
	if (maps.normal) {
		material->Set("_BumpMap", maps.normal);
		material->Set("_BumpScale", maps.bump);
	}
	return material;
}

MaterialPtr Emissive(std::string_view name, Colour baseCol, Colour emission) {
	MaterialPtr material = Lit(name, baseCol, 0, 0.5f);
	material->Set("_EmissionColor", emission);
	return material;
}

MaterialPtr Unlit(std::string_view name, const TexturePtr& tex, Colour c) {
	auto material = std::make_shared<Material>(Shader::Unlit(), Named(name));
	if (tex) material->Set("_BaseMap", tex);
	material->Set("_BaseColor", c);
	return material;
}

MaterialPtr Additive(std::string_view name, const TexturePtr& tex, Colour c, float intensity) {
	const ShaderPtr shader = Resources::Load<Shader>("Shaders/TV_AdditiveSoft");
	if (!shader) return nullptr;
	auto material = std::make_shared<Material>(shader, Named(name));
	material->Set("_MainTex", tex);
	material->Set("_Color", c);
	material->Set("_Intensity", intensity);
	return material;
}

TexturePtr Tex(std::string_view n) { return Resources::Load<Texture>("Textures/Garage/" + std::string(n)); }

Node& Obj(std::string_view name, Node& parent, const MeshPtr& mesh, const MaterialPtr& mat, Vec3 pos, const Quat& rot,
		  Vec3 scale, int layer, bool shadows) {
	MeshRenderer& renderer = MeshRenderer::Create(name, &parent, mesh, {mat});
	renderer.castShadows = shadows ? ShadowMode::On : ShadowMode::Off;
	Node& node = renderer.node();
	node.layer = layer;
	node.SetLocalPose(pos, rot);
	node.SetLocalScale(scale);
	return node;
}

Node& Prim(const MeshPtr& type, std::string_view name, Node& parent, const MaterialPtr& mat, Vec3 pos, Vec3 size,
		   Vec3 euler, Vec2 tile, int layer) {
	const Vec3 own = type->bounds.Size();
	// Scales by wanted size over the mesh's own size, so a cylinder 2 high asked for 0.06 gets
	// 0.03. An axis on which the mesh is flat keeps scale 1, whatever `size` says there; the `max`
	// keeps that axis from dividing by zero before `mix` discards its result.
	const Vec3 scale = glm::mix(size / glm::max(own, Vec3(1e-6f)), Vec3(1), glm::lessThan(own, Vec3(1e-6f)));
	Node& node = Obj(name, parent, type, mat, pos, Euler(euler), scale, layer, true);
	// The tiling goes to this renderer and not into the material, because several nodes share one
	// material with different tilings, as the walls do.
	if (tile != Vec2(0)) {
		Overrides overrides;
		overrides.SetTiling(tile);
		node.Get<MeshRenderer>()->SetOverrides(std::move(overrides));
	}
	return node;
}

} // namespace Torvella::AllodolaSim::ShowroomKit
