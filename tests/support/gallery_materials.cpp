/*
 * Builds a workshop bench with samples of many materials, all from code and without loading a
 * model or picture. Outlines of radius and height are softened by Rounded and spun into meshes by
 * Turned, while Grain and BrushedLines compute the normal maps. FillMaterialsGallery makes the
 * maps first because the room needs one, then the room, then the light with its reflection probe,
 * and last the pieces on the mat. Lengths are metres, with the bench top at height 0.
 */
#include "support/gallery_materials.h"

#include "engine/core/random.h"
#include "engine/render/camera.h"
#include "engine/render/effects.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "engine/render/reflection_probe.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

/// Radius and height, m, from the middle of the top down to the middle of the bottom.
using Outline = std::vector<Vec2>;

/// Every corner cut round: real edges catch the light.
Outline Rounded(const Outline& outline, float radius) {
	// Two steps give three points per corner, at t = 0, 0.5 and 1.
	constexpr int Steps = 2;
	// The first and last points stay as they are; they normally lie on the axis, where there is no
	// edge to soften.
	Outline round{outline.front()};
	for (size_t i = 1; i + 1 < outline.size(); ++i) {
		// The curve starts and ends one radius from the corner, so a side between two corners must
		// be longer than two radii, or the curves cross. The jar's rim is the tightest here: 4 mm
		// less twice 1.8 leaves 0.4 mm. Neighbouring points must also differ, or the direction has
		// no length.
		const Vec2 from = outline[i] + glm::normalize(outline[i - 1] - outline[i]) * radius;
		const Vec2 to = outline[i] + glm::normalize(outline[i + 1] - outline[i]) * radius;
		const Vec2 last = round.back(); // long walls in several rings: a polished one would show its triangles
		// One ring for each full 16 mm of straight wall. The piston's long wall is 74 mm after
		// rounding, which gives 4 rings and five parts of 14.8 mm.
		const int rings = int(glm::length(from - last) / 0.016f);
		for (int ring = 1; ring <= rings; ++ring)
			round.push_back(last + (from - last) * (float(ring) / float(rings + 1)));
		for (int step = 0; step <= Steps; ++step) {
			// A quadratic curve with the corner as its control point: halfway it takes a quarter
			// of `from`, half of the corner and a quarter of `to`.
			const float t = float(step) / Steps;
			round.push_back(from * (1 - t) * (1 - t) + outline[i] * 2.f * t * (1 - t) + to * t * t);
		}
	}
	round.push_back(outline.back());
	return round;
}

// Spins the outline round the y axis. It must run from the top down on the outside, since the
// winding of the triangles follows from that order; reversed, the faces would point inwards.
MeshPtr Turned(const char* name, const Outline& outline) {
	// A ring has one vertex more than segments: the last lies where the first does but carries u =
	// 3 instead of 0, so the texture doesn't run backwards across the closing segment.
	constexpr uint32_t Segments = 64, Ring = Segments + 1;
	auto mesh = std::make_shared<Mesh>(name);
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	// Length walked down the outline. It drives v, so the texture is spaced evenly over slopes and
	// ledges alike, one repeat per 0.1 m.
	float along = 0;
	for (size_t row = 0; row < outline.size(); ++row) {
		if (row > 0) along += glm::length(outline[row] - outline[row - 1]);
		for (uint32_t i = 0; i < Ring; ++i) {
			const float angle = 2 * Pi * float(i) / Segments;
			mesh->vertices.push_back(
				{outline[row].x * std::sin(angle), outline[row].y, outline[row].x * std::cos(angle)});
			mesh->uv.push_back({float(i) / Segments * 3, along * 10});
			// The first row has none above it to join, and the last vertex of a ring has no
			// neighbour to its right.
			if (row == 0 || i == Segments) continue;
			// `b` is this vertex and `a` the one above it. Row 1, i = 0 gives b = 65 and a = 0,
			// hence the triangles 0, 65, 1 and 1, 65, 66.
			const uint32_t b = uint32_t(row) * Ring + i, a = b - Ring;
			corners.insert(corners.end(), {a, b, a + 1, a + 1, b, b + 1});
		}
	}
	// Normals first, then the seam, then tangents, which should rest on the mended normals.
	// Changed comes last, when all arrays are filled.
	mesh->RecalculateNormals();
	// The two vertices at the seam share a place but not their triangles, so each has a normal
	// from one side only; both get the average.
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
		// Fins are 24 mm apart and the corners below use 22 of them, so the outline keeps going
		// down. The last fin starts at 0.035 and its root ends at 0.013, just above the foot at
		// 0.012.
		const float top = 0.155f - float(fin) * 0.024f;
		for (const Vec2 corner : {Vec2(0.075f, 0), Vec2(0.075f, 0.006f), Vec2(0.045f, 0.009f), Vec2(0.045f, 0.022f)})
			outline.push_back({corner.x, top - corner.y});
	}
	for (const Vec2 corner : {Vec2(0.055f, 0.012f), Vec2(0.055f, 0), Vec2(0, 0)}) outline.push_back(corner);
	return Turned("Cylinder", Rounded(outline, 0.001f));
}

// A full circle of 41 points, the last on the first, 65 mm from the axis and 24 mm in radius. It
// starts at the outermost point and goes down, as Turned needs, and its lowest point lies at
// height 0.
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
	// Three layers of noise, each finer one weaker by 1 / scale. The factor 24 at the end brings
	// their strengths to 1, 0.5 and 0.25.
	const auto height = [](int x, int y) {
		float sum = 0;
		for (const float scale : {24.f, 48.f, 96.f})
			for (const int shift : {0, Size}) { // two copies faded into each other, so that it repeats without a seam
				// At x = 0 the first copy counts fully, at x = 256 the second, and both then read
				// the noise at the same point. That column is really asked for, by the slope of
				// the last pixel.
				const float part = float(x) / Size, weight = shift ? part : 1 - part;
				sum += weight / scale * Noise((float(x) + Size - float(shift)) / Size * scale, float(y) / Size * scale);
			}
		return sum * 24;
	};
	Bytes pixels;
	for (int y = 0; y < Size; ++y)
		for (int x = 0; x < Size; ++x) {
			const float here = height(x, y);
			// The slope towards the next pixel becomes the tilt. Level ground gives (0, 0, 1),
			// stored as 127, 127, 255; a smaller third number would make the grain look deeper.
			const Vec3 normal = glm::normalize(Vec3(here - height(x + 1, y), here - height(x, y + 1), 0.45f));
			for (int axis = 0; axis < 3; ++axis) pixels.push_back(uint8_t(127.5f + 127.5f * normal[axis]));
			pixels.push_back(255);
		}
	Texture::Options options;
	// The bytes are directions, not colours; decoding them as sRGB would bend the normals.
	options.srgb = false;
	options.anisotropy = 8;
	return Texture::Create("Grain", Size, Size, pixels, options);
}

/// Fine scratches along u, as a normal map.
TexturePtr BrushedLines() {
	constexpr int Size = 256;
	// A fixed seed, so the scratches are the same in each run.
	Random random(3);
	std::vector<float> height(Size);
	for (float& one : height) one = random.NextFloat();
	Bytes pixels;
	for (int y = 0; y < Size; ++y)
		for (int x = 0; x < Size; ++x) {
			// Height depends on the row alone, so there is no tilt along x and the lines run
			// unbroken. The remainder compares the last row with the first, which lets the map
			// repeat along v.
			const Vec3 normal = glm::normalize(Vec3(0, height[size_t(y)] - height[size_t(y + 1) % Size], 2));
			for (int axis = 0; axis < 3; ++axis) pixels.push_back(uint8_t(127.5f + 127.5f * normal[axis]));
			pixels.push_back(255);
		}
	Texture::Options options;
	options.srgb = false;
	options.anisotropy = 8;
	return Texture::Create("Brushed", Size, Size, pixels, options);
}

// Aims at the middle of the bench, which matters for spots; their cone and shadows are set by the
// caller on the returned lamp.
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

// Turned shapes have their foot at height 0, so position.y is the height they stand on.
void Place(const MeshPtr& mesh, const MaterialPtr& material, Vec3 position, float scale = 1) {
	Node& node = MeshRenderer::Create(mesh->name, nullptr, mesh, {material}).node();
	node.SetPosition(position);
	node.SetLocalScale(scale);
}

// Changes and returns the given material. The tiling is set on the material as a whole, not on the
// normal map alone.
MaterialPtr WithMap(MaterialPtr material, const TexturePtr& normals, float strength, Vec2 repeats) {
	material->Set("_BumpMap", normals);
	material->Set("_BumpScale", strength);
	material->SetTiling(repeats);
	return material;
}

// Keeps the base colour dark so that the look comes from the emission, whose values may exceed 1.
MaterialPtr Glowing(const char* name, Colour light) {
	MaterialPtr material = Material::Create(name, {0.1f, 0.1f, 0.1f});
	material->Set("_EmissionColor", light);
	return material;
}

// Takes the middle and full size of a block, so a surface lies half a size from the centre: the
// floor at -0.95 and 0.1 thick has its top at -0.9.
void Build(const char* name, const MaterialPtr& material, Vec3 centre, Vec3 size) {
	MeshRenderer& box = MeshRenderer::Create(name, nullptr, Mesh::Cube(), {material});
	box.node().SetPosition(centre);
	box.node().SetLocalScale(size);
}

/// 5 x 3 x 5 m around the bench, whose top lies at height 0: a window to the left, two long lamps above, a board
/// behind.
void AddRoom(const TexturePtr& grain) {
	const MaterialPtr plaster =
		WithMap(Material::Create("Plaster", {0.72f, 0.69f, 0.62f}, 0, 0.2f), grain, 0.2f, {12, 8});
	const MaterialPtr dado = Material::Create("Oil paint", {0.3f, 0.42f, 0.4f}, 0, 0.6f);
	const MaterialPtr ceiling = Material::Create("Ceiling", {0.5f, 0.49f, 0.47f}, 0, 0.1f);
	const MaterialPtr floor = WithMap(Material::Create("Floor", {0.3f, 0.29f, 0.28f}, 0, 0.55f), grain, 0.3f, {12, 12});
	const MaterialPtr wood = Material::Create("Wood", {0.45f, 0.34f, 0.24f}, 0, 0.4f);
	const MaterialPtr frame = Material::Create("Window frame", {0.16f, 0.17f, 0.17f}, 0, 0.5f);
	Build("Floor", floor, {0, -0.95f, 0}, {5, 0.1f, 5});
	Build("Ceiling", ceiling, {0, 2.15f, 0}, {5, 0.1f, 5});
	// The walls' inner faces lie at 2.5 m. The dado is centred at 2.495 and 2 cm thick, so it
	// stands out by 15 mm and sinks 5 mm into the wall, which keeps the two surfaces from
	// flickering in one plane.
	for (const float side : {-1.f, 1.f}) {
		Build("Wall", plaster, {0, 0.6f, 2.55f * side}, {5.2f, 3, 0.1f});
		Build("Wall", plaster, {2.55f * side, 0.6f, 0}, {0.1f, 3, 5.2f});
		Build("Dado", dado, {0, -0.35f, 2.495f * side}, {5, 1.1f, 0.02f});
		Build("Dado", dado, {2.495f * side, -0.35f, 0}, {0.02f, 1.1f, 5});
		Build("Neon lamp", Glowing("Neon", {7.5f, 8, 8.5f}), {0.9f * side, 1.98f, 0.2f}, {0.09f, 0.05f, 1.8f});
	}
	Build("Window", Glowing("Evening", {2.6f, 3.3f, 4.4f}), {-2.49f, 0.85f, 0.5f}, {0.02f, 1.2f, 1.7f});
	for (const float bar : {-0.85f, -0.28f, 0.28f, 0.85f})
		Build("Window bar", frame, {-2.47f, 0.85f, 0.5f + bar}, {0.05f, 1.24f, 0.05f});
	for (const float bar : {-0.6f, 0.f, 0.6f})
		Build("Window bar", frame, {-2.47f, 0.85f + bar, 0.5f}, {0.05f, 0.05f, 1.7f});
	Build("Shelf", wood, {0, 0.2f, 2.36f}, {2.2f, 0.03f, 0.26f});
	const Colour tins[] = {{0.36f, 0.16f, 0.13f}, {0.52f, 0.45f, 0.28f}, {0.22f, 0.28f, 0.34f}, {0.42f, 0.42f, 0.4f}};
	for (int i = 0; i < 7; ++i) {
		// The remainder runs 0, 1, 2, 3, 0, 1, 2, giving 0.1 to 0.19. This is half the tin's
		// height: its middle is placed that far above 0.215, the top of the shelf.
		const float height = 0.1f + 0.03f * float(i * 5 % 4);
		MeshRenderer& tin =
			MeshRenderer::Create("Tin", nullptr, Mesh::Cylinder(), {Material::Create("Tin", tins[i % 4], 0.1f, 0.6f)});
		tin.node().SetPosition({-0.85f + 0.27f * float(i) + 0.03f * float(i % 3), 0.215f + height, 2.36f});
		tin.node().SetLocalScale({0.14f, height, 0.14f});
	}
	Build("Bench", wood, {0, -0.03f, 0.15f}, {1.7f, 0.06f, 0.9f});
	// Legs reach from the floor at -0.9 to the underside of the bench at -0.06.
	for (const float side : {-0.75f, 0.75f}) Build("Leg", frame, {side, -0.48f, 0.15f}, {0.07f, 0.84f, 0.7f});
}

void AddLight() {
	Environment& air = Environment::Current();
	air.ambientSky = {0.36f, 0.38f, 0.42f};
	air.ambientEquator = {0.27f, 0.27f, 0.28f};
	air.ambientGround = {0.18f, 0.16f, 0.14f};
	// The key lamp is the one that casts shadows; the others just fill.
	Light& key = AddLamp(Light::Type::Spot, {0.9f, 1.5f, -0.7f}, {1, 0.84f, 0.64f}, 5.5f);
	key.outerAngle = 62;
	key.innerAngle = 20;
	key.shadows = true;
	// This lamp stands by the window and the next two below the neon tubes, so their light seems
	// to come from the glowing blocks.
	AddLamp(Light::Type::Point, {-2.1f, 0.9f, 0.4f}, {0.62f, 0.77f, 1}, 2.6f);
	for (const float side : {-0.9f, 0.9f}) AddLamp(Light::Type::Point, {side, 1.5f, 1.1f}, {0.95f, 0.97f, 1}, 1.5f);
	ReflectionProbe& probe = Node::Create("Reflections").Add<ReflectionProbe>();
	probe.node().SetPosition({0, 0.6f, 0});
	// The same inner size as the room, and centred at 0.6 like its walls, so it spans -0.9 to 2.1.
	// Change it together with AddRoom.
	probe.boxSize = {5, 3, 5};
	probe.resolution = 256;
	// Must follow the room and the lamps, or the reflections would lack them.
	probe.Render();
}

} // namespace

void FillMaterialsGallery() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = 18.5f;
	camera.node().SetPosition({0.14f, 0.27f, -1.6f});
	camera.node().LookAt({0.02f, 0.09f, 0.05f});
	const TexturePtr grain = Grain(), lines = BrushedLines();
	AddRoom(grain);
	AddLight();

	const MaterialPtr mat =
		WithMap(Material::Create("Rubber mat", {0.16f, 0.17f, 0.18f}, 0, 0.3f), grain, 0.5f, {16, 8});
	const MaterialPtr cast =
		WithMap(Material::Create("Cast aluminium", {0.74f, 0.74f, 0.75f}, 1, 0.5f), grain, 0.5f, {1, 1});
	// The scratches run along u, which Turned leads round the axis, so they circle the piston like
	// the marks of a lathe.
	const MaterialPtr brushed =
		WithMap(Material::Create("Brushed aluminium", {0.8f, 0.8f, 0.81f}, 1, 0.62f), lines, 0.35f, {1, 6});
	const MaterialPtr chrome = Material::Create("Chrome", {0.86f, 0.87f, 0.88f}, 1, 0.97f);
	const MaterialPtr plated =
		WithMap(Material::Create("Plated steel", {0.78f, 0.74f, 0.6f}, 1, 0.7f), grain, 0.08f, {2, 2});
	const MaterialPtr brass = Material::Create("Brass", {0.86f, 0.68f, 0.35f}, 1, 0.75f);
	const MaterialPtr rubber = Material::Create("Rubber", {0.09f, 0.09f, 0.095f}, 0, 0.28f);
	const MaterialPtr lacquer = Material::Create("Lacquer", {0.62f, 0.04f, 0.03f}, 0, 0.5f);
	lacquer->Set("_ClearCoatMask", 1.f);
	const MaterialPtr glass = Material::Create("Glass", {0.75f, 0.9f, 0.85f, 0.04f}, 0, 0.97f);
	// Makes the surface transparent; without it the alpha of 0.04 above would not let the mat show
	// through.
	glass->Set("_Surface", 1.f);
	const MaterialPtr lamp = Glowing("Pilot lamp", {4, 0.9f, 0.1f});

	// Its top is at 0.004, the height at which most pieces below are placed.
	Build("Mat", mat, {0, 0.002f, 0.02f}, {1.1f, 0.004f, 0.56f});
	Place(FinnedCylinder(), cast, {-0.3f, 0.004f, 0.02f});
	// Begins and ends on the axis so that top and bottom are closed. The step from 0.045 to 0.042
	// and back is a groove 3 mm deep and 4 mm high.
	const Outline piston{{0, 0.09f},       {0.045f, 0.09f},  {0.045f, 0.08f}, {0.042f, 0.08f},
						 {0.042f, 0.076f}, {0.045f, 0.076f}, {0.045f, 0},     {0, 0}};
	Place(Turned("Piston", Rounded(piston, 0.001f)), brushed, {-0.12f, 0.004f, -0.08f});
	const Outline tank{{0, 0.11f},       {0.05f, 0.105f}, {0.085f, 0.08f}, {0.092f, 0.045f},
					   {0.085f, 0.012f}, {0.05f, 0},      {0, 0}};
	Place(Turned("Tank", Rounded(tank, 0.012f)), lacquer, {0.12f, 0.004f, 0.08f});
	Place(Tyre(), rubber, {0.34f, 0.004f, 0.02f});
	const Outline horn{{0, 0.2f}, {0.02f, 0.2f}, {0.022f, 0.17f}, {0.05f, 0.09f}, {0.05f, 0.05f}, {0.03f, 0}, {0, 0}};
	Place(Turned("Exhaust cone", Rounded(horn, 0.004f)), chrome, {-0.04f, 0.004f, 0.16f});
	// Starts on the inner floor, climbs the inside at 0.031, crosses the rim and comes down
	// outside at 0.035. This makes an open vessel with a 4 mm wall.
	const Outline jar{{0, 0.006f}, {0.031f, 0.006f}, {0.031f, 0.1f}, {0.035f, 0.1f}, {0.035f, 0}, {0, 0}};
	Place(Turned("Jar", Rounded(jar, 0.0018f)), glass, {0.02f, 0.005f, -0.05f});
	const MaterialPtr balls[] = {cast, brushed, chrome, plated, brass, lacquer, rubber, lamp};
	// The count must match the list above. Centres run from -0.26 to 0.265, and each lies 0.02,
	// half the scale, above the mat.
	for (int i = 0; i < 8; ++i) Place(Mesh::Sphere(), balls[i], {-0.26f + 0.075f * float(i), 0.024f, -0.2f}, 0.04f);
}

} // namespace Torvella::Tests
