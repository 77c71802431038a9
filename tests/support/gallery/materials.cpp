/*
 * Composes a still life on a workshop bench that shows metals, lacquer, glass, cloth and wood
 * under several kinds of light. Round objects start as an outline in metres, may have their
 * corners cut by Rounded(), become a mesh in Turned() and are put down with Stand() or Place();
 * loaded models go through Lay(), which finds their resting height. Textures are computed from
 * noise with fixed seeds. The bench's top is height 0 throughout. FillMaterialsGallery() needs its
 * order: room, then lights with the reflection probe, then the objects.
 */
#include "support/gallery/materials.h"

#include "engine/core/random.h"
#include "engine/render/camera.h"
#include "engine/render/effects.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "engine/render/reflection_probe.h"
#include "support/photo_studio.h"
#include "visuals/engine/engine_materials.h"
#include "workshop_scene/engine_stand/part_models.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

/// Radius and height, m, from the middle of the top down to the middle of the bottom.
using Outline = std::vector<Vec2>;

/// Every corner cut round: real edges catch the light.
Outline Rounded(const Outline& outline, float radius) {
	// Each corner becomes Steps + 1 = 3 points. The first and last points of the outline are kept
	// as they are, so it still begins and ends where it did.
	constexpr int Steps = 2;
	Outline round{outline.front()};
	for (size_t i = 1; i + 1 < outline.size(); ++i) {
		// The arc starts and ends `radius` away from the corner, along its two sides. A side
		// between two corners must be longer than twice the radius, or the arcs overlap; two equal
		// neighbouring points have no direction and would give NaN.
		const Vec2 from = outline[i] + glm::normalize(outline[i - 1] - outline[i]) * radius;
		const Vec2 to = outline[i] + glm::normalize(outline[i + 1] - outline[i]) * radius;
		const Vec2 last = round.back(); // long walls in several rings: a polished one would show its triangles
		// The bottle's wall of 0.135 is 0.1306 long between its arcs and gets 8 extra rings.
		// Stretches under 0.016 get none, nor does the last side, which is closed after the loop.
		const int rings = int(glm::length(from - last) / 0.016f);
		for (int ring = 1; ring <= rings; ++ring)
			round.push_back(last + (from - last) * (float(ring) / float(rings + 1)));
		for (int step = 0; step <= Steps; ++step) {
			const float t = float(step) / Steps;
			// A quadratic curve pulled towards the corner: the middle point is a quarter `from`,
			// half the corner and a quarter `to`.
			round.push_back(from * (1 - t) * (1 - t) + outline[i] * 2.f * t * (1 - t) + to * t * t);
		}
	}
	round.push_back(outline.back());
	return round;
}

// Turns the outline about the vertical axis. The outline has to run from the top down the outside:
// the winding of the triangles follows from it, and a reversed one would face inwards.
MeshPtr Turned(const char* name, const Outline& outline) {
	// One vertex more than segments: the first and last of a ring share a place but have u 0 and
	// 3, so the texture runs on to the end and does not jump back in the last segment.
	constexpr uint32_t Segments = 64, Ring = Segments + 1;
	auto mesh = std::make_shared<Mesh>(name);
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	float along = 0;
	for (size_t row = 0; row < outline.size(); ++row) {
		if (row > 0) along += glm::length(outline[row] - outline[row - 1]);
		for (uint32_t i = 0; i < Ring; ++i) {
			const float angle = 2 * Pi * float(i) / Segments;
			mesh->vertices.push_back(
				{outline[row].x * std::sin(angle), outline[row].y, outline[row].x * std::cos(angle)});
			// `along` is the length walked down the outline, so v repeats every 0.1 m however the
			// points are spaced.
			mesh->uv.push_back({float(i) / Segments * 3, along * 10});
			// The top row and the closing vertex of a ring only supply corners. Elsewhere a quad
			// joins this row to the one above: for row 2 and i = 3, b is 133 and a is 68.
			if (row == 0 || i == Segments) continue;
			const uint32_t b = uint32_t(row) * Ring + i, a = b - Ring;
			corners.insert(corners.end(), {a, b, a + 1, a + 1, b, b + 1});
		}
	}
	mesh->RecalculateNormals();
	// The doubled vertices each know the triangles on one side of the closing line only, so their
	// normals are averaged. Tangents follow, since they depend on the final normals.
	for (size_t first = 0; first < mesh->normals.size(); first += Ring) // no seam where the ring closes
		mesh->normals[first] = mesh->normals[first + Segments] =
			glm::normalize(mesh->normals[first] + mesh->normals[first + Segments]);
	mesh->RecalculateTangents();
	mesh->Changed();
	return mesh;
}

// Taking off 0.5 makes the noise a swing that can be added to a shade in either direction. The
// thresholds in the painters below count on this shift.
float Clouds(float u, float v, int across, int along, int octaves, int seed) {
	return AllodolaSim::PBRWorkshopMaterials::Fbm2(u, v, across, along, octaves, seed) - 0.5f;
}

// Used twice: to scale the bench's top and to turn texture coordinates into metres for the oil
// stains. The stains stay round only while both agree.
constexpr Vec2 BenchSize{1.3f, 0.78f}; // m

/// How much oil has soaked in at a place on the bench, 0..1: rings where tins have stood, and drops.
float Oil(Vec2 place, float ragged) {
	constexpr Vec3 Rings[] = {
		{0.56f, 0.2f, 0.056f}, {0.585f, 0.185f, 0.054f}, {0.95f, 0.3f, 0.04f}, {0.32f, 0.42f, 0.04f}};
	constexpr Vec3 Drops[] = {
		{0.76f, 0.3f, 0.02f}, {0.79f, 0.265f, 0.007f}, {0.73f, 0.11f, 0.011f}, {0.42f, 0.27f, 0.06f}};
	float oil = 0;
	// x and y are the centre and z the radius, in metres. The edges are given from high to low, so
	// the result falls as the distance from the ring's line grows. With `ragged` 0 the line itself
	// gets about 0.52 after the factor 0.7, and beyond 4 mm there is nothing.
	for (const Vec3 ring : Rings)
		oil += glm::smoothstep(0.004f + 0.012f * ragged, -0.002f, std::abs(glm::distance(place, Vec2(ring)) - ring.z)) *
			   0.7f;
	// Full inside 0.7 of the radius and gone at the radius; `ragged` frays that edge. Overlapping
	// stains add up, hence the clamp.
	for (const Vec3 drop : Drops) oil += glm::smoothstep(1.f, 0.7f, glm::distance(place, Vec2(drop)) / drop.z + ragged);
	return Clamp01(oil);
}

/// Old boards that run along u, cut, dented and oily.
TexturePtr Boards() {
	return Painted("Boards", 1024, 512, [](float u, float v) {
		constexpr float Count = 5;
		const int board = int(v * Count);
		// The seed changes with the board, so the grain breaks off at the joints. `joint` is 0 in
		// the middle of a board and 0.5 at its edges.
		const float rings = 11 * Clouds(u, v, 3, 12, 3, 10 + board), joint = std::abs(v * Count - float(board) - 0.5f);
		// The fractional part climbs slowly and drops at once, which gives the year rings one
		// sharp side.
		const float grain = 0.14f * (rings - std::floor(rings)) + 0.3f * Clouds(u, v, 70, 256, 2, 3);
		const float ragged = Clouds(u, v, 40, 24, 4, 7),
					grime = glm::smoothstep(-0.05f, 0.3f, Clouds(u, v, 7, 5, 6, 4));
		const float dents = glm::smoothstep(0.36f, 0.44f, Clouds(u, v, 190, 110, 1, 8)) * grime;
		// The skewed coordinates make the cuts run across the boards at a slant.
		const float cuts =
			glm::smoothstep(0.36f, 0.42f, Clouds(u + 0.5f * v, v - u, 330, 14, 1, 9) + 0.3f * ragged - 0.06f);
		// Light and dark marks are summed first, then oil takes away up to 42 % and the joints up
		// to 70 %. A board is 0.156 m wide, so a joint darkens about 3.4 mm on either side.
		const float shade = (0.97f + grain + 0.05f * float(board % 3) - 0.22f * grime - 0.3f * dents + 0.2f * cuts) *
							(1 - 0.42f * Oil(Vec2{u, v} * BenchSize, ragged)) *
							(1 - 0.7f * glm::smoothstep(0.478f, 0.5f, joint + 0.02f * ragged));
		return Colour{0.35f * shade, 0.275f * shade, 0.21f * shade};
	});
}

TexturePtr Limewash() {
	return Painted("Limewash", 256, 256, [](float u, float v) {
		return Colour{1, 1, 1} * (0.92f + 0.16f * Clouds(u, v, 5, 5, 6, 5) + 0.06f * Clouds(u, v, 90, 90, 2, 6));
	});
}

/// Fine scratches along u, as a normal map.
TexturePtr BrushedLines() {
	constexpr int Size = 256;
	Random random(3);
	std::vector<float> height(Size);
	for (float& one : height) one = random.NextFloat();
	Bytes pixels;
	for (int y = 0; y < Size; ++y)
		for (int x = 0; x < Size; ++x) {
			// One height per row of pixels, so the normal leans along v and never along u. The
			// modulo joins the last row to the first, which lets the texture repeat without a
			// step.
			const Vec3 normal = glm::normalize(Vec3(0, height[size_t(y)] - height[size_t(y + 1) % Size], 2));
			for (int axis = 0; axis < 3; ++axis) pixels.push_back(uint8_t(127.5f + 127.5f * normal[axis]));
			pixels.push_back(255);
		}
	Texture::Options options;
	// The pixels hold directions, not colours; decoding them as sRGB would bend the normals.
	options.srgb = false;
	options.anisotropy = 8;
	return Texture::Create("Brushed", Size, Size, pixels, options);
}

// The position has to be set before LookAt(), which aims from there at a point just above the
// bench. The range of 8 m exceeds the room's diagonal of about 5.6 m.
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

Node& Place(const MeshPtr& mesh, const MaterialPtr& material, Vec3 position) {
	Node& node = MeshRenderer::Create(mesh->name, nullptr, mesh, {material}).node();
	node.SetPosition(position);
	return node;
}

void Build(const MaterialPtr& material, Vec3 centre, Vec3 size) {
	Place(Mesh::Cube(), material, centre).SetLocalScale(size);
}

// Changes the material it was given and hands the same one back; it makes no copy.
MaterialPtr Covered(MaterialPtr material, Property map, const TexturePtr& texture, Vec2 repeats) {
	material->Set(map, texture);
	material->SetTiling(repeats);
	return material;
}

MaterialPtr Glowing(const char* name, Colour light) {
	MaterialPtr material = Material::Create(name, {0.1f, 0.1f, 0.1f});
	material->Set("_EmissionColor", light);
	return material;
}

/// Panes that glow, with their bars. `across`: the wall's direction.
void AddWindow(Vec3 centre, Vec3 across, Vec2 size, int columns, int rows) {
	const MaterialPtr frame = Material::Create("Window frame", {0.2f, 0.24f, 0.23f}, 0, 0.5f);
	// Gives the horizontal axis at right angles to `across`: Forward yields Right and the other
	// way round. It holds for these two directions only.
	const Vec3 through = Vec3(1, 0, 1) - across;
	const auto slab = [&](float wide, float high, float deep) { return across * wide + Up * high + through * deep; };
	Build(Glowing("Daylight", {1.7f, 2, 2.4f}), centre, slab(size.x, size.y, 0.01f));
	for (int i = 0; i <= columns; ++i)
		Build(frame, centre + across * size.x * (float(i) / float(columns) - 0.5f),
			  slab(0.025f, size.y + 0.025f, 0.04f));
	// Slightly less deep than the upright bars, so their front faces do not share a plane and
	// flicker where they cross.
	for (int i = 0; i <= rows; ++i)
		Build(frame, centre + Up * size.y * (float(i) / float(rows) - 0.5f), slab(size.x, 0.025f, 0.038f));
}

// The room, m: the bench's top lies at height 0, against the back wall.
constexpr float Wide = 4, Back = 0.42f, Front = -2.4f, Floor = -0.9f, Ceiling = 1.9f, Middle = (Back + Front) / 2;

void AddRoom() {
	const TexturePtr limewash = Limewash();
	const MaterialPtr plaster = Material::Create("Plaster", {0.72f, 0.69f, 0.62f}, 0, 0.2f);
	const MaterialPtr paint =
		Covered(Material::Create("Oil paint", {0.24f, 0.3f, 0.33f}, 0, 0.4f), "_BaseMap", limewash, {5, 3});
	const MaterialPtr wood = Covered(Material::Create("Wood", {1, 1, 1}, 0, 0.2f), "_BaseMap", Boards(), {1, 1});
	const MaterialPtr dark = Material::Create("Cupboard", {0.16f, 0.18f, 0.2f}, 0, 0.4f);
	// Walls, floor and ceiling are 0.1 thick with centres moved out by 0.05, so their inner faces
	// lie exactly on the room's measures.
	constexpr float Deep = Back - Front, High = Ceiling - Floor, Level = (Ceiling + Floor) / 2;
	Build(Material::Create("Floor", {0.66f, 0.65f, 0.63f}, 0, 0.4f), {0, Floor - 0.05f, Middle}, {Wide, 0.1f, Deep});
	Build(plaster, {0, Ceiling + 0.05f, Middle}, {Wide, 0.1f, Deep});
	Build(paint, {0, Level, Back + 0.05f}, {Wide, High, 0.1f});
	Build(plaster, {0, Level, Front - 0.05f}, {Wide, High, 0.1f});
	for (const float side : {-1.f, 1.f}) {
		Build(plaster, {(Wide / 2 + 0.05f) * side, Level, Middle}, {0.1f, High, Deep});
		Build(Glowing("Neon", {9, 9.5f, 10}), {0.8f * side, Ceiling - 0.1f, Middle}, {0.09f, 0.05f, 1.8f});
	}
	Build(dark, {1.1f, 0.1f, Front + 0.2f}, {1, 2, 0.4f});
	AddWindow({-Wide / 2, 0.65f, -0.9f}, Forward, {2, 1.3f}, 3, 2);
	AddWindow({-0.7f, 0.8f, Front}, Right, {1.1f, 1.2f}, 2, 2);
	AddWindow({-0.3f, 1.05f, Back}, Right, {1.5f, 1.1f}, 4, 2);
	// The quad is turned flat, so its own y becomes the depth. With its centre half a depth before
	// the wall, its rear edge touches the wall.
	Node& top = Place(Mesh::Quad(), wood, {0, 0, Back - BenchSize.y / 2});
	top.SetLocalEuler({90, 0, 0});
	top.SetLocalScale(Vec3(BenchSize, 1));
	Build(dark, {0, 0.012f, Back - 0.01f}, {BenchSize.x, 0.024f, 0.02f}); // keeps screws from rolling off
}

void AddLight() {
	Environment& air = Environment::Current();
	air.ambientSky = {0.44f, 0.46f, 0.5f};
	air.ambientEquator = {0.34f, 0.34f, 0.35f};
	air.ambientGround = {0.26f, 0.22f, 0.18f};
	Light& key = AddLamp(Light::Type::Spot, {-0.85f, 0.95f, -0.2f}, {1, 0.9f, 0.76f}, 3.2f);
	key.outerAngle = 50;
	key.innerAngle = 10;
	key.shadows = true;
	AddLamp(Light::Type::Point, {-1.3f, 0.3f, -1}, {0.85f, 0.91f, 1}, 0.7f);
	AddLamp(Light::Type::Point, {1, 0.3f, -1.2f}, {0.72f, 0.84f, 1}, 1.2f);
	// Its box ends at the bench's top, so that the bench is mirrored where it is.
	ReflectionProbe& probe = Node::Create("Reflections").Add<ReflectionProbe>();
	probe.node().SetPosition({0, Ceiling / 2, Middle});
	probe.boxSize = {Wide, Ceiling, Back - Front};
	probe.resolution = 256;
	// Needs place, box and resolution set, and comes after the room and the lamps. The objects are
	// added later.
	probe.Render();
}

/// The lowest preset does not work out the darkness under things by itself.
void AddContactShadow(const Box& box) {
	// The blot lies at height 0 and is larger than the footprint: a bottle 0.08 m wide gets about
	// 0.114 m.
	AddBlot({box.Centre().x, 0, box.Centre().z}, Vec2{box.Size().x, box.Size().z} * 1.42f);
}

void Stand(const MeshPtr& mesh, const MaterialPtr& material, Vec3 place) {
	AddContactShadow(ExactBounds(Place(mesh, material, place)));
}

/// Turns it, and lets it down until it touches what is so high at that place.
Node& Lay(Node& thing, Vec3 place, Vec3 degrees) {
	thing.SetPose(Vec3(0), Euler(degrees));
	// Measured while the thing stands turned at the origin, so the box gives the offsets directly.
	// If its lowest point is at -0.03, the thing is raised by 0.03. Any position it had before is
	// lost.
	const Box box = ExactBounds(thing);
	thing.SetPosition(place - Vec3{box.Centre().x, box.min.y, box.Centre().z});
	return thing;
}

Node& LayPart(std::string_view mesh, Vec3 place, Vec3 degrees) {
	const ModelPtr model = AllodolaSim::LoadPartModel(mesh);
	// A missing part stops the gallery with its name, whereas a missing mudguard is simply left
	// out.
	if (!model) throw std::runtime_error("no model " + std::string(mesh));
	return Lay(model->Instantiate(), place, degrees);
}

/// A cloth thrown down, with its folds.
void AddRag(Vec3 place) {
	constexpr uint32_t Side = 49;
	auto mesh = std::make_shared<Mesh>("Rag");
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	for (uint32_t i = 0; i < Side * Side; ++i) {
		const Vec2 at = Vec2(i % Side, i / Side) / float(Side - 1);
		const Vec2 gathered{Clouds(at.x, at.y, 3, 3, 2, 21), Clouds(at.x, at.y, 3, 3, 2, 22)};
		const float fold = std::sin(15 * (at.x + 0.5f * at.y + 0.5f * gathered.y)),
					heap = std::sin(Pi * at.x) * std::sin(Pi * at.y);
		const Vec2 flat = (at - 0.5f + 0.3f * gathered) * Vec2{0.19f, 0.15f};
		// `heap` is 0 at the hem and 1 in the middle. The height goes from 1 to 5 mm at the hem
		// and from 13 to 35 mm in the middle, so the cloth never dips into the bench.
		mesh->vertices.push_back({flat.x, 0.001f + (0.002f + 0.009f * heap) * (1 + fold) + 0.012f * heap, flat.y});
		mesh->uv.push_back(at);
		// The first row and column have no neighbour before them and add no triangles. Vertex 50
		// closes the first quad, with corners 0, 49, 50 and 1.
		if (i % Side && i / Side) corners.insert(corners.end(), {i - Side - 1, i - 1, i, i - Side - 1, i, i - Side});
	}
	mesh->RecalculateNormals();
	mesh->Changed();
	const TexturePtr cloth = Painted("Cloth", 256, 256, [](float u, float v) {
		const float stripes =
			std::abs(std::abs(u - 0.5f) - 0.34f) < 0.02f || std::abs(std::abs(v - 0.5f) - 0.34f) < 0.02f;
		const float clean =
			1 - 0.55f * glm::smoothstep(0.02f, 0.25f, Clouds(u, v, 5, 5, 5, 23)) + 0.2f * Clouds(u, v, 128, 128, 1, 24);
		return Lerp(Colour{0.3f, 0.35f, 0.44f}, Colour{0.5f, 0.5f, 0.5f}, stripes) * clean;
	});
	Place(mesh, Covered(Material::Create("Cloth", {1, 1, 1}, 0, 0), "_BaseMap", cloth, {1, 1}), place)
		.SetLocalEuler({0, 25, 0});
}

/// Cast and turned aluminium, plated and ground steel.
void AddEngineParts() {
	struct Lying {
		std::string_view mesh;
		Vec3 place, degrees;
	};
	// clang-format off
	constexpr Lying Parts[] = {
		{"M2_Carterino_Frizione", {-0.225f, 0, -0.07f},  {180, 200, 0}},
		{"M1_Pistone",            {-0.085f, 0, -0.13f},  {0, 40, 0}},
		{"M2_Cuscinetto_6303",    {0.2f, 0, -0.2f},      {0, 0, 0}},
		{"M2_Dado_Ruota_M16",     {-0.02f, 0, -0.21f},   {0, 10, 0}},
		{"M1_Bullone_M7x75",      {0.07f, 0, -0.21f},    {0, 8, 91}},
		{"M1_Bullone_M7x45",      {0.11f, 0, -0.165f},   {0, -12, 92}},
	};
	// clang-format on
	for (const Lying& part : Parts) AddContactShadow(ExactBounds(LayPart(part.mesh, part.place, part.degrees)));
}

/// How far a long thing tips until both its ends are down, degrees.
float PitchAtRest(Node& thing) {
	// Tries 81 angles and keeps the one with the lowest bounding box. Pairs compare by height
	// first, so at equal height the smaller angle wins. The thing is left at the last angle tried;
	// Lay() sets its pose anew.
	std::pair<float, float> lowest{INFINITY, 0};
	for (float pitch = -40; pitch <= 40; ++pitch) {
		thing.SetLocalEuler({pitch, 0, 0});
		lowest = std::min(lowest, {ExactBounds(thing).Size().y, pitch});
	}
	return lowest.second;
}

/// Lacquer under clear coat: the scooter's mudguard, just painted.
void AddMudguard() {
	const ModelPtr model = Model::Load("Models/Allodolina_Vuvoderad_RU3");
	if (!model) return;
	const MaterialPtr lacquer = Material::Create("Lacquer", {0.5f, 0.03f, 0.03f}, 0.15f, 0.55f);
	lacquer->Set("_ClearCoatMask", 1.f);
	for (const Model::Part& part : model->parts)
		if (part.name == "ALD_parafango_ant") {
			// The braces build a vector with one entry of the same lacquer for each material slot
			// of the part.
			Node& guard = MeshRenderer::Create(part.name, nullptr, part.mesh, {part.materials.size(), lacquer}).node();
			Lay(guard, {0.17f, 0, 0.22f}, {PitchAtRest(guard), -104, 0});
		}
}

/// Chrome, brushed aluminium, glass.
void AddVessels() {
	const MaterialPtr chrome = Material::Create("Chrome", {0.88f, 0.89f, 0.9f}, 1, 0.98f);
	const Outline oiler{{0, 0.235f},      {0.002f, 0.235f}, {0.007f, 0.095f},
						{0.014f, 0.093f}, {0.014f, 0.078f}, {0.009f, 0.076f}};
	Outline can = Rounded(oiler, 0.0008f);
	// Starts at step 2, at a radius of about 0.011, because the spout already covers the middle up
	// to 0.009. Step 16 ends at a radius of 0.058. The dome is smooth by itself and is added after
	// the rounding.
	for (int step = 2; step <= 16; ++step) // its dome
		can.push_back({0.058f * std::sin(Pi * float(step) / 32), 0.008f + 0.068f * std::cos(Pi * float(step) / 32)});
	can.insert(can.end(), {{0.06f, 0.006f}, {0.061f, 0.003f}, {0.059f, 0}, {0, 0}});
	Stand(Turned("Oil can", can), chrome, {0.04f, 0, -0.04f});

	const MaterialPtr brushed = Covered(Material::Create("Brushed aluminium", {0.84f, 0.84f, 0.85f}, 1, 0.66f),
										"_BumpMap", BrushedLines(), {1, 1});
	brushed->Set("_BumpScale", 0.3f);
	const Outline bottle{{0, 0.2f},        {0.018f, 0.2f},  {0.018f, 0.183f}, {0.014f, 0.18f},
						 {0.015f, 0.165f}, {0.04f, 0.135f}, {0.04f, 0},       {0, 0}};
	Stand(Turned("Bottle", Rounded(bottle, 0.0022f)), brushed, {-0.13f, 0, 0.15f});

	// Half a millimetre up, so the jar's underside does not share a plane with the bench.
	constexpr Vec3 JarPlace{0.2f, 0.0005f, -0.08f};
	// Runs from the middle of the inner floor up the inside, over the rim and down the outside, so
	// the glass has real thickness: 4 mm at the wall and 7 mm at the floor.
	const Outline jar{{0, 0.007f},
					  {0.036f, 0.007f},
					  {0.036f, 0.085f},
					  {0.029f, 0.097f},
					  {0.029f, 0.114f},
					  {0.035f, 0.114f},
					  {0.035f, 0.107f},
					  {0.033f, 0.1f},
					  {0.04f, 0.087f},
					  {0.04f, 0},
					  {0, 0}};
	const MaterialPtr glass = Material::Create("Glass", {0.16f, 0.22f, 0.21f, 0.035f}, 0, 0.98f);
	glass->Set("_Surface", 1.f);
	glass->Set("_Cull", 0.f);
	Stand(Turned("Jar", Rounded(jar, 0.0025f)), glass, JarPlace);
	// The height 0.007 is the jar's inner floor, on which Lay() rests the lowest point of each
	// bolt.
	for (const float turn : {10.f, 85.f, 150.f, 215.f, 290.f}) // each from the bottom's rim to the other side
		LayPart("M1_Bullone_M7x75", JarPlace + Euler(0, turn, 0) * Vec3{0, 0.007f, 0.009f}, {0, turn, 140});
}

/// A hand lamp that hangs into the picture, for the glow.
void AddBulb() {
	constexpr Vec3 Bulb{-0.29f, 0.215f, 0.04f};
	const MaterialPtr black = Material::Create("Bakelite", {0.1f, 0.09f, 0.08f}, 0, 0.7f);
	const Outline socket{{0, 1.6f}, {0.003f, 1.6f}, {0.003f, 0.095f}, {0.016f, 0.08f}, {0.017f, 0.026f}, {0, 0.026f}};
	// Only the neck is listed; the loop adds a ball of 24 mm radius from 45 degrees down to its
	// lowest point.
	Outline pear{{0, 0.04f}, {0.012f, 0.04f}, {0.013f, 0.028f}};
	for (int step = 4; step <= 16; ++step)
		pear.push_back(0.024f * Vec2{std::sin(Pi * float(step) / 16), std::cos(Pi * float(step) / 16)});
	// The lamp sits in the middle of the bulb, so these two meshes must not cast shadows, or they
	// could shut its light in.
	for (Node* node : {&Place(Turned("Socket", Rounded(socket, 0.002f)), black, Bulb),
					   &Place(Turned("Bulb", pear), Glowing("Bulb", {14, 12, 8}), Bulb)})
		node->Get<MeshRenderer>()->castShadows = ShadowMode::Off;
	const auto halo = std::make_shared<Material>(Shader::Additive(), "Halo"); // for the preset without bloom
	halo->Set("_BaseColor", Colour{0.7f, 0.55f, 0.33f});
	halo->Set("_BaseMap", Blot(0));
	Place(Mesh::Quad(), halo, Bulb).SetLocalScale(0.16f);
	AddLamp(Light::Type::Point, Bulb, {1, 0.88f, 0.7f}, 0.06f).shadowSoftness = 0.5f;
}

} // namespace

void FillMaterialsGallery() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = 24;
	camera.node().SetPosition({0.02f, 0.3f, -1.0f});
	camera.node().LookAt({0.02f, 0.085f, 0});
	// A shared setting, not one of this camera: it remains on after the page is filled.
	Quality::Current().ambientOcclusion = true; // as in the workshop
	AddRoom();
	AddLight();
	AddEngineParts();
	AddMudguard();
	AddVessels();
	AddRag({-0.3f, 0, 0.19f});
	AddBulb();
}

} // namespace Torvella::Tests
