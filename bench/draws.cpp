// The processor's share of a picture. Run with GALLIUM_NOOP=1, a driver that draws nothing; otherwise the software
// renderer's own work is measured.

#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/light.h"

using namespace Torvella::Engine;

/// A patch of `rows` × `rows` vertices, bent so that no two are alike.
static MeshPtr MakePatch(int number, int rows) {
	// For rows = 23 this gives 529 shared vertices and 22 × 22 cells of two triangles, so 2,904
	// indices.
	auto mesh = std::make_shared<Mesh>("Patch " + std::to_string(number));
	mesh->submeshes.resize(1);
	// Dividing by rows keeps x and z below 1 whatever the resolution, so a finer patch has more
	// triangles but hardly more size. Number 0 is the flat one, as the sine of 0 is 0 everywhere.
	for (int z = 0; z < rows; ++z)
		for (int x = 0; x < rows; ++x) mesh->vertices.push_back(Vec3(x, std::sin(float(x * number)), z) / float(rows));
	// Comparing z + 1 with the unsigned count avoids rows - 1, which would wrap round for 0 rows.
	for (uint32_t z = 0; z + 1 < uint32_t(rows); ++z)
		for (uint32_t x = 0; x + 1 < uint32_t(rows); ++x) {
			// a and b are neighbours across two rows of vertices. With 10 rows, z = 1 and x = 2
			// give a = 12 and b = 22, hence the triangles 12, 22, 13 and 13, 22, 23.
			const uint32_t a = z * uint32_t(rows) + x, b = a + uint32_t(rows);
			for (const uint32_t corner : {a, b, a + 1, a + 1, b, b + 1}) mesh->submeshes[0].push_back(corner);
		}
	// Normals follow from positions and indices, so both must be complete here.
	mesh->RecalculateNormals();
	mesh->Changed();
	return mesh;
}

static MaterialPtr MakeMaterial(int number) {
	const MaterialPtr material = Material::Create("Material " + std::to_string(number), {0.5f, number / 20.f, 0.2f});
	// Every third material has a map of its own; of 18 materials that is six, numbers 0 to 15.
	if (number % 3 == 0) material->Set("_BaseMap", Texture::Create("Map", 1, 1, Bytes{255, uint8_t(number), 0, 255}));
	return material;
}

/// Camera, a sun with one cascade and two more lamps.
static bool StartScene() {
	// Nothing has been created when this fails, so callers skip without going through Report.
	if (!Graphics::Start(Graphics::Mode::Headless, 1280, 800)) return false;
	Quality::Current().shadowCascades = 1;
	Node::Create("MainCamera").Add<Camera>().node().SetPosition({0, 1, -12});
	Light& sun = Node::Create("Sun").Add<Light>();
	sun.type = Light::Type::Directional;
	sun.shadows = true;
	sun.node().SetLocalEuler({50, 30, 0});
	for (const float x : {-2.f, 2.f}) Node::Create("Lamp").Add<Light>().node().SetPosition({x, 2, 0});
	return true;
}

static void Report(benchmark::State& state) {
	// The counts describe one frame, the last, not an average. They are read through a reference,
	// so they must be copied into the counters before the shutdown below.
	const Graphics::Statistics& last = Graphics::LastFrame();
	state.counters["colour draws"] = last.colourDraws;
	state.counters["shadow draws"] = last.shadowDraws;
	Loop::Shutdown();
	Graphics::Stop();
}

/// 700 renderers of 160 meshes and 18 materials: at most 1.5 ms and 200 colour draws.
static void Workshop(benchmark::State& state) {
	if (!StartScene()) return state.SkipWithError("no OpenGL");
	std::vector<MeshPtr> meshes;
	std::vector<MaterialPtr> materials;
	// Patches have 23 to 89 vertices a side; number 66 has 89 and number 67 starts again at 23.
	for (int i = 0; i < 160; ++i) meshes.push_back(MakePatch(i, 23 + i % 67));
	for (int i = 0; i < 18; ++i) materials.push_back(MakeMaterial(i));
	// A fixed seed puts the parts in the same places on every run, which keeps draw counts
	// comparable.
	Random random(5);
	std::vector<Node*> moving;
	for (int i = 0; i < 700; ++i) {
		const size_t mesh = size_t(i) % meshes.size();
		// The material depends on the mesh, not on i, so 700 renderers make only 160 different
		// pairs of mesh and material.
		Node& node = MeshRenderer::Create("Part", nullptr, meshes[mesh], {materials[mesh % materials.size()]}).node();
		node.SetPosition(random.InSphere() * 4.f);
		if (i % 10 == 0) moving.push_back(&node);
	}
	for (auto _ : state) {
		// Only every tenth renderer, 70 in all, changes its place between frames.
		for (Node* node : moving) node->RotateAbout(Vec3(0), Up, 1);
		Loop::Frame(1 / 60.0);
	}
	Report(state);
}
BENCHMARK(Workshop)->Unit(benchmark::kMillisecond);

/// 1,000 instanced draws of 8: at most 1.5 ms.
static void Instanced(benchmark::State& state) {
	if (!StartScene()) return state.SkipWithError("no OpenGL");
	std::vector<MeshPtr> meshes;
	for (int i = 0; i < 200; ++i) meshes.push_back(MakePatch(i, 10));
	const MaterialPtr material = MakeMaterial(1);
	std::vector<Mat4> places(8, Mat4(1));
	for (auto _ : state) {
		// Each of the 200 meshes is asked for five times a frame, and all of it anew before every
		// Loop::Frame.
		for (int i = 0; i < 1000; ++i)
			Graphics::DrawInstanced(meshes[size_t(i) % meshes.size()], 0, material, places, ShadowMode::Off);
		Loop::Frame(1 / 60.0);
	}
	Report(state);
}
BENCHMARK(Instanced)->Unit(benchmark::kMillisecond);
