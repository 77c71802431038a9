#include "support/gallery_materials.h"

#include "engine/core/random.h"
#include "engine/render/camera.h"
#include "engine/render/effects.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

/// Radius and height, m, from the middle of the top down to the middle of the bottom.
using Outline = std::vector<Vec2>;

/// Every corner cut round: real edges catch the light.
Outline Rounded(const Outline& outline, float radius) {
	constexpr int Steps = 3;
	Outline round{outline.front()};
	for (size_t i = 1; i + 1 < outline.size(); ++i) {
		const Vec2 from = outline[i] + glm::normalize(outline[i - 1] - outline[i]) * radius;
		const Vec2 to = outline[i] + glm::normalize(outline[i + 1] - outline[i]) * radius;
		for (int step = 0; step <= Steps; ++step) {
			const float t = float(step) / Steps;
			round.push_back(from * (1 - t) * (1 - t) + outline[i] * 2.f * t * (1 - t) + to * t * t);
		}
	}
	round.push_back(outline.back());
	return round;
}

MeshPtr Turned(const char* name, const Outline& outline) {
	constexpr uint32_t Segments = 96, Ring = Segments + 1;
	auto mesh = std::make_shared<Mesh>(name);
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	float along = 0;
	for (size_t row = 0; row < outline.size(); ++row) {
		if (row > 0) along += glm::length(outline[row] - outline[row - 1]);
		for (uint32_t i = 0; i < Ring; ++i) {
			const float angle = 2 * Pi * float(i) / Segments;
			mesh->vertices.push_back(
				{outline[row].x * std::sin(angle), outline[row].y, outline[row].x * std::cos(angle)});
			mesh->uv.push_back({float(i) / Segments * 3, along * 10});
			if (row == 0 || i == Segments) continue;
			const uint32_t b = uint32_t(row) * Ring + i, a = b - Ring;
			corners.insert(corners.end(), {a, b, a + 1, a + 1, b, b + 1});
		}
	}
	mesh->RecalculateNormals();
	for (size_t first = 0; first < mesh->normals.size(); first += Ring) // no seam where the ring closes
		mesh->normals[first] = mesh->normals[first + Segments] =
			glm::normalize(mesh->normals[first] + mesh->normals[first + Segments]);
	mesh->RecalculateTangents();
	mesh->Changed();
	return mesh;
}

MeshPtr FinnedCylinder() {
	Outline outline{{0, 0.16f}, {0.03f, 0.16f}};
	for (int fin = 0; fin < 6; ++fin) {
		const float top = 0.155f - float(fin) * 0.024f;
		for (const Vec2 corner : {Vec2(0.075f, 0), Vec2(0.075f, 0.006f), Vec2(0.045f, 0.009f), Vec2(0.045f, 0.022f)})
			outline.push_back({corner.x, top - corner.y});
	}
	for (const Vec2 corner : {Vec2(0.055f, 0.012f), Vec2(0.055f, 0), Vec2(0, 0)}) outline.push_back(corner);
	return Turned("Cylinder", Rounded(outline, 0.001f));
}

MeshPtr Tyre() {
	Outline outline;
	for (int i = 0; i <= 40; ++i) {
		const float angle = 2 * Pi * float(i) / 40;
		outline.push_back({0.065f + 0.024f * std::cos(angle), 0.024f - 0.024f * std::sin(angle)});
	}
	return Turned("Tyre", outline);
}

/// The skin that sand leaves on a casting, as a normal map.
TexturePtr Grain() {
	constexpr int Size = 256;
	const auto height = [](int x, int y) {
		float sum = 0;
		for (const float scale : {24.f, 48.f, 96.f})
			for (const int shift : {0, Size}) { // two copies faded into each other, so that it repeats without a seam
				const float part = float(x) / Size, weight = shift ? part : 1 - part;
				sum += weight / scale * Noise((float(x) + Size - float(shift)) / Size * scale, float(y) / Size * scale);
			}
		return sum * 24;
	};
	Bytes pixels;
	for (int y = 0; y < Size; ++y)
		for (int x = 0; x < Size; ++x) {
			const float here = height(x, y);
			const Vec3 normal = glm::normalize(Vec3(here - height(x + 1, y), here - height(x, y + 1), 0.45f));
			for (int axis = 0; axis < 3; ++axis) pixels.push_back(uint8_t(127.5f + 127.5f * normal[axis]));
			pixels.push_back(255);
		}
	Texture::Options options;
	options.srgb = false;
	options.anisotropy = 8;
	return Texture::Create("Grain", Size, Size, pixels, options);
}

Light& AddLamp(Light::Type type, Vec3 position, Colour colour, float intensity) {
	Light& lamp = Node::Create("Lamp").Add<Light>();
	lamp.type = type;
	lamp.node().SetPosition(position);
	lamp.node().LookAt({0, 0.05f, 0});
	lamp.colour = colour;
	lamp.intensity = intensity;
	lamp.range = 8;
	return lamp;
}

void AddLight() {
	Environment& air = Environment::Current();
	air.ambientSky = {0.34f, 0.38f, 0.46f};
	air.ambientEquator = {0.22f, 0.23f, 0.26f};
	air.ambientGround = {0.12f, 0.10f, 0.09f};
	air.reflectionColour = Colour{0.5f, 0.5f, 0.52f};
	Light& key = AddLamp(Light::Type::Spot, {-0.9f, 1.9f, -0.8f}, {1, 0.86f, 0.68f}, 9.5f);
	key.outerAngle = 46;
	key.innerAngle = 12;
	key.shadows = true;
	AddLamp(Light::Type::Point, {1.3f, 0.8f, -0.6f}, {0.6f, 0.75f, 1}, 0.5f);
	AddLamp(Light::Type::Point, {0.4f, 0.9f, 1.3f}, {0.75f, 0.85f, 1}, 0.8f);
}

void Place(const MeshPtr& mesh, const MaterialPtr& material, Vec3 position, float scale = 1) {
	Node& node = MeshRenderer::Create(mesh->name, nullptr, mesh, {material}).node();
	node.SetPosition(position);
	node.SetLocalScale(scale);
}

} // namespace

void FillMaterialsGallery() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = 20;
	camera.node().SetPosition({0.15f, 0.42f, -1.75f});
	camera.node().LookAt({0, 0.055f, 0});
	AddLight();

	const TexturePtr grain = Grain();
	const auto withGrain = [&](MaterialPtr material, float strength, float repeats) {
		material->Set("_BumpMap", grain);
		material->Set("_BumpScale", strength);
		material->SetTiling(Vec2(repeats));
		return material;
	};
	const MaterialPtr concrete = withGrain(Material::Create("Concrete", {0.42f, 0.41f, 0.4f}, 0, 0.35f), 0.4f, 24);
	const MaterialPtr cast = withGrain(Material::Create("Cast aluminium", {0.74f, 0.74f, 0.75f}, 1, 0.45f), 0.5f, 1);
	const MaterialPtr steel = Material::Create("Polished steel", {0.78f, 0.77f, 0.76f}, 1, 0.9f);
	const MaterialPtr brass = Material::Create("Brass", {0.86f, 0.68f, 0.35f}, 1, 0.72f);
	const MaterialPtr rubber = Material::Create("Rubber", {0.09f, 0.09f, 0.095f}, 0, 0.28f);
	const MaterialPtr lacquer = Material::Create("Lacquer", {0.62f, 0.04f, 0.03f}, 0, 0.5f);
	lacquer->Set("_ClearCoatMask", 1.f);
	const MaterialPtr glass = Material::Create("Glass", {0.75f, 0.9f, 0.85f, 0.1f}, 0, 0.95f);
	glass->Set("_Surface", 1.f);
	glass->Set("_Cull", 0.f);
	const MaterialPtr lamp = Material::Create("Pilot lamp", {0.1f, 0.02f, 0});
	lamp->Set("_EmissionColor", Colour{4, 0.9f, 0.1f});

	Place(Mesh::Plane(), concrete, Vec3(0));
	Place(FinnedCylinder(), cast, {-0.3f, 0, 0.02f});
	const Outline piston{{0, 0.09f},       {0.045f, 0.09f},  {0.045f, 0.08f}, {0.042f, 0.08f},
						 {0.042f, 0.076f}, {0.045f, 0.076f}, {0.045f, 0},     {0, 0}};
	Place(Turned("Piston", Rounded(piston, 0.001f)), steel, {-0.1f, 0, -0.09f});
	const Outline tank{{0, 0.11f},       {0.05f, 0.105f}, {0.085f, 0.08f}, {0.092f, 0.045f},
					   {0.085f, 0.012f}, {0.05f, 0},      {0, 0}};
	Place(Turned("Tank", Rounded(tank, 0.012f)), lacquer, {0.1f, 0, 0.06f});
	Place(Tyre(), rubber, {0.3f, 0, -0.03f});
	Place(Turned("Jar", Rounded({{0.035f, 0.1f}, {0.035f, 0}, {0, 0}}, 0.004f)), glass, {-0.02f, 0.001f, 0.17f});
	const MaterialPtr balls[] = {cast, steel, brass, lacquer, rubber, lamp};
	for (int i = 0; i < 6; ++i) Place(Mesh::Sphere(), balls[i], {-0.2f + 0.08f * float(i), 0.02f, -0.2f}, 0.04f);
}

} // namespace Torvella::Tests
