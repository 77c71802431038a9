#include "support/photo_studio.h"

#include "engine/core/parallel.h"
#include "engine/rays/triangle_tree.h"
#include "engine/render/environment.h"
#include "engine/render/post_volume.h"
#include "engine/render/reflection_probe.h"
#include "engine/render/renderer.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::PBRWorkshopMaterials;

namespace {

constexpr int ReflectedLayer = 9;
constexpr float UsualSize = 0.36f; // m across: what the stand's lamps are made for

/// What shines on its own, flat and seen from one side only, and only in reflections.
MeshRenderer& Panel(Node& room, Vec3 place, Vec3 facing, Vec2 size, float light, Colour tint = {1, 1, 1}) {
	const MaterialPtr material = Material::Create("Pannello", {0, 0, 0}, 0, 0);
	material->Set("_EmissionColor", tint * light);
	MeshRenderer& panel = MeshRenderer::Create("Pannello", &room, Mesh::Quad(), {material});
	panel.castShadows = ShadowMode::Off;
	panel.node().layer = ReflectedLayer;
	panel.node().SetLocalPose(place, LookRotation(-facing, std::abs(facing.y) > 0.9f ? Forward : Up));
	panel.node().SetLocalScale(Vec3(size, 1));
	return panel;
}

/// Brightest in the middle, nothing at the edges.
TexturePtr Softness() {
	static const TexturePtr texture = Painted("Sfumatura", 64, 64, [](float u, float v) {
		const float bright = std::pow(std::sin(Pi * u) * std::sin(Pi * v), 1.5f);
		return Colour{bright, bright, bright};
	});
	return texture;
}

/// Light that a wall gets on top of its own.
void Glow(Node& room, Vec3 place, Vec3 facing, Vec2 size, float light, Colour tint) {
	Material& material = *Panel(room, place, facing, size, light, tint).Materials().at(0);
	material.Set("_BaseColor", Colour{0, 0, 0, 0});
	material.Set("_EmissionMap", Softness());
	material.Set("_Surface", 1.f);
	material.Set("_ZWrite", 0.f);
}

/// A workshop for metal to mirror. Soft lights give ground steel its gradients, a window with bars tells polished from
/// ground; one side is bright, the other dark, or rough castings would have no shape. Its -z is where the camera
/// stands.
void AddRoom(Node& room) {
	constexpr float Half = 1.9f, Top = 1.3f, Floor = -0.7f;
	constexpr Colour Warm{1, 0.96f, 0.9f}, Cool{0.84f, 0.92f, 1};
	constexpr float Near = Half - 0.03f;
	Panel(room, {0, Floor, 0}, Up, {2 * Half, 2 * Half}, 0.13f, Cool);
	Panel(room, {0, Top, 0}, -Up, {2 * Half, 2 * Half}, 0.36f);
	for (const Vec3 way : {Right, -Right, Forward, -Forward})
		Panel(room, way * Half + Up * (Top + Floor) / 2.f, -way, {2 * Half, Top - Floor}, 0.11f);
	// Upright sides, seen from above, mirror the bench: light falls on it in two places.
	Glow(room, {0.85f, Floor + 0.02f, -0.8f}, Up, {1.9f, 2.2f}, 0.9f, Warm);
	Glow(room, {-0.8f, Floor + 0.03f, -0.7f}, Up, {1.1f, 2.2f}, 0.45f, Cool);
	Glow(room, Right * Near + Up * 0.4f, -Right, {3, 1.7f}, 2.2f, Warm);
	Glow(room, Forward * Near + Vec3{0.45f, 0.75f, 0}, -Forward, {3, 1.9f}, 1.7f, {1, 1, 1});
	Glow(room, -Forward * Near + Vec3{0.6f, 0.3f, 0}, Forward, {2.5f, 1.9f}, 1.1f, Warm);
	for (const float z : {-1.1f, -0.6f, -0.1f})
		for (const float y : {0.25f, 0.8f}) Panel(room, {-Near, y, z}, Right, {0.44f, 0.5f}, 2.2f, Cool);
	// Varnish shows its depth by a lamp with a sharp edge.
	Panel(room, {0.2f, 1.1f, -Near + 0.02f}, Forward, {3, 0.16f}, 3.2f);
	// Flat faces, seen from above, mirror the far end of the ceiling: a lamp there gives them a sheen.
	Glow(room, {0.35f, Top - 0.04f, 1.35f}, -Up, {1.3f, 1.1f}, 1.6f, Warm);
	for (const float x : {-0.7f, 0.8f}) Glow(room, {x, Top - 0.03f, 0}, -Up, {0.7f, 3.6f}, 3.2f, {1, 1, 1});
}

/// Painted concrete that has soaked up some oil.
MaterialPtr Concrete(Colour paint) {
	static const TexturePtr texture = Painted("Cemento", 512, 512, [](float u, float v) {
		const auto noise = [&](int period, int octaves, int seed) {
			return PBRWorkshopMaterials::Fbm(u, v, period, octaves, seed) - 0.5f;
		};
		const float oil = glm::smoothstep(0.12f, 0.3f, noise(6, 6, 1)),
					pores = glm::smoothstep(0.3f, 0.38f, noise(200, 1, 4));
		const float grey = 0.9f + 0.06f * noise(4, 5, 2) + 0.1f * noise(128, 3, 3) - 0.05f * oil - 0.08f * pores;
		return Colour{grey, grey, grey - 0.015f * oil};
	});
	const MaterialPtr material = Material::Create("Cemento", paint, 0, 0.2f);
	material->Set("_BaseMap", texture);
	material->SetTiling({40, 40});
	return material;
}

/// The stand's studio, so many times as large.
void AddLamps(const Node& focus, float scale) {
	Node& studio = PBRWorkshopMaterials::SetupStudio(&focus, focus.Position());
	studio.SetLocalScale(scale);
	for (Light* lamp : studio.AllBelow<Light>()) {
		lamp->intensity *= (lamp->shadows ? 0.55f : 0.36f) * scale * scale; // the room gives its share
		lamp->range *= scale;
		lamp->innerAngle *= 0.4f;
		lamp->shadowSoftness = 0.8f * scale;
	}
	ReflectionProbe& probe = *studio.GetBelow<ReflectionProbe>();
	probe.layers = 1u << ReflectedLayer;
	probe.boxSize *= scale;
	PostVolume& look = *studio.GetBelow<PostVolume>();
	look.boxSize.reset();
	look.effects.vignette = 0.22f;
}

} // namespace

TexturePtr Painted(const char* name, int width, int height, const std::function<Colour(float u, float v)>& colourAt) {
	Bytes pixels(size_t(width * height) * 4);
	InParallel(size_t(height), [&](size_t y) {
		uint8_t* to = &pixels[y * size_t(width) * 4];
		for (int x = 0; x < width; ++x) {
			const Colour colour = colourAt(float(x) / float(width), float(y) / float(height));
			for (const float value : {colour.r, colour.g, colour.b, colour.a}) *to++ = uint8_t(255 * Clamp01(value));
		}
	});
	return Texture::Create(name, width, height, pixels,
						   {true, true, Texture::Wrap::Repeat, Texture::Filter::Trilinear, 8});
}

TexturePtr Blot(float from) {
	return Painted("Blot", 64, 64, [=](float u, float v) {
		const float inside = glm::smoothstep(0.97f, from, 2 * glm::distance(Vec2{u, v}, Vec2(0.5f)));
		return Colour{1, 1, 1, inside * inside};
	});
}

/// Black, as far as the picture is opaque, on level ground.
static void AddShade(Vec3 ground, Vec2 size, const TexturePtr& picture) {
	const auto shade = std::make_shared<Material>(Shader::Unlit(), "Ombra");
	shade->Set("_BaseColor", Colour{0, 0, 0, 0.88f});
	shade->Set("_BaseMap", picture);
	shade->Set("_Surface", 1.f);
	shade->SetQueue(2900); // before glass
	Node& blot = MeshRenderer::Create("Ombra", nullptr, Mesh::Quad(), {shade}).node();
	blot.SetLocalPose(ground + Up * 0.0004f, Euler(90, 0, 0));
	blot.SetLocalScale(Vec3(size, 1));
}

void AddBlot(Vec3 ground, Vec2 size) { AddShade(ground, size, Blot(0.45f)); }

void AddSkyShadow(Node& subject, float ground) {
	constexpr int Rays = 96;
	constexpr float Pixel = 0.02f; // m
	std::vector<Mesh::Piece> pieces;
	for (MeshRenderer* renderer : subject.AllBelow<MeshRenderer>())
		pieces.push_back({renderer->GetMesh(), renderer->node().World()});
	const TriangleTree solid(*Mesh::Combine("Tutto", pieces, true));
	const Box box = ExactBounds(subject);
	const Vec3 middle{box.Centre().x, ground, box.Centre().z};
	const Vec2 size = Vec2(box.Size().x, box.Size().z) + box.Size().y;
	const auto hidden = [&](float u, float v) {
		const Vec3 from = middle + Vec3((u - 0.5f) * size.x + Pixel / 2, 0.001f, (v - 0.5f) * size.y + Pixel / 2);
		int hits = 0;
		for (int i = 0; i < Rays; ++i) {
			const float flat = 0.8f * std::sqrt((float(i) + 0.5f) / Rays), turn = 2.399963f * float(i);
			float distance = box.Size().y;
			Vec3 normal;
			hits += solid.Hit({from, {flat * std::cos(turn), std::sqrt(1 - flat * flat), flat * std::sin(turn)}},
							  distance, normal);
		}
		const float inside = glm::smoothstep(0.02f, 0.25f, std::min({u, v, 1 - u, 1 - v}));
		return Colour{1, 1, 1, inside * (1 - std::pow(1 - float(hits) / Rays, 1.15f))};
	};
	AddShade(middle, size, Painted("Ombra", int(size.x / Pixel), int(size.y / Pixel), hidden));
}

Box ExactBounds(Node& root) {
	Box box;
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>()) {
		const Mat4 toWorld = renderer->node().World();
		for (const Vec3 vertex : renderer->GetMesh()->vertices) box.Add(Vec3(toWorld * Vec4(vertex, 1)));
	}
	return box;
}

void LightAsInStudio(Camera& camera, const Box& subject, Colour ground) {
	const float size = glm::length(subject.Size()), scale = size / UsualSize;
	const Vec3 centre = subject.Centre(), sight = camera.node().ForwardAxis();
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = ground * 0.8f;
	camera.layers = ~(1u << ReflectedLayer);
	camera.nearPlane = 0.05f * size;
	PBRWorkshopMaterials::SetSsao(true);

	Environment& air = Environment::Current();
	air.ambientSky = {0.74f, 0.75f, 0.78f};
	air.ambientEquator = {0.56f, 0.54f, 0.51f};
	air.ambientGround = {0.42f, 0.39f, 0.35f};
	const float distance = glm::distance(camera.node().Position(), centre);
	air.fog = Environment::Fog::Linear; // the ground has no end
	air.fogColour = camera.clearColour;
	air.fogStart = distance + 0.5f * size;
	air.fogEnd = distance + 2.5f * size;

	Node& floor = MeshRenderer::Create("Piano", nullptr, Mesh::Plane(), {Concrete(ground)}).node();
	floor.SetPosition({centre.x, subject.min.y, centre.z});
	floor.SetLocalScale(scale);

	Node& focus = Node::Create("Sguardo");
	focus.SetPose(centre, LookRotation({sight.x, 0, sight.z}));
	focus.SetLocalScale(scale);
	AddRoom(focus);
	Node& aside = Node::Create("Luci", &focus); // so that the key light's shadow is not hidden behind the subject
	aside.SetLocalEuler({0, -45, 0});
	AddLamps(aside, scale);
}

} // namespace Torvella::Tests
