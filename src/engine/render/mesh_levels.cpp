#include "engine/render/mesh_levels.h"

#include <future>

#include <meshoptimizer.h>

#include "engine/core/parallel.h"
#include "engine/render/graphics.h"

namespace Torvella::Engine {

namespace {

constexpr int MostLevels = 4;
/// Of the first level, as a share of the mesh's size; each next one may err so many times as much.
constexpr float FirstError = 0.001f, ErrorStep = 4;
/// By which vertex colours, which hold the baked shade of corners, may change at the first level; then twice as much.
constexpr float FirstShadeError = 0.03f, ShadeErrorStep = 2;
/// A level is worth its memory when it has at most this share of the triangles of the one before.
constexpr float WorthKeeping = 0.75f;

/// What the work needs of a mesh, which may change or go meanwhile.
struct Task {
	std::weak_ptr<MeshLevels> result;
	std::vector<Vec3> vertices, normals;
	std::vector<Colour> colours;
	std::vector<std::vector<uint32_t>> submeshes;

	void Fill(MeshLevels& to);

	/// The simplifier knows places alone: shade is given to it as height above the surface, in units of `perShade`.
	std::vector<Vec3> Raised(float perShade) const;
	std::vector<uint32_t> Simplified(const std::vector<uint32_t>& corners, const std::vector<Vec3>& places,
									 float error) const;
	void FindShade();

	std::vector<Vec3> raise{}; // by vertex, for a `perShade` of 1; empty without colours
};

/// Vertices in the same place are raised together, or the surface would tear.
void Task::FindShade() {
	const size_t count = vertices.size();
	if (colours.size() != count || normals.size() != count) return;
	std::vector<uint32_t> first(count);
	const size_t places =
		meshopt_generateVertexRemap(first.data(), nullptr, count, vertices.data(), count, sizeof(Vec3));
	std::vector<Vec4> sums(places, Vec4(0)); // normal, shade
	std::vector<float> numbers(places, 0);
	for (size_t i = 0; i < count; ++i) {
		const Colour& colour = colours[i];
		sums[first[i]] += Vec4(normals[i], colour.a * (colour.r + colour.g + colour.b) / 3);
		++numbers[first[i]];
	}
	raise.resize(count);
	for (size_t i = 0; i < count; ++i) {
		const Vec4& sum = sums[first[i]];
		const float length = glm::length(Vec3(sum));
		raise[i] = length > 0 ? Vec3(sum) * (sum.w / numbers[first[i]] / length) : Vec3(0);
	}
}

std::vector<Vec3> Task::Raised(float perShade) const {
	std::vector<Vec3> places = vertices;
	for (size_t i = 0; i < raise.size(); ++i) places[i] += raise[i] * perShade;
	return places;
}

std::vector<uint32_t> Task::Simplified(const std::vector<uint32_t>& corners, const std::vector<Vec3>& places,
									   float error) const {
	// Of the vertices only the submesh's own.
	std::vector<uint32_t> own(corners.size()), known(places.size(), ~0u), originals;
	std::vector<Vec3> ownPlaces;
	for (size_t i = 0; i < corners.size(); ++i) {
		uint32_t& vertex = known[corners[i]];
		if (vertex == ~0u) {
			vertex = uint32_t(originals.size());
			originals.push_back(corners[i]);
			ownPlaces.push_back(places[corners[i]]);
		}
		own[i] = vertex;
	}
	std::vector<uint32_t> fewer(corners.size());
	const float scale = meshopt_simplifyScale(&ownPlaces[0].x, ownPlaces.size(), sizeof(Vec3));
	if (!(scale > 0)) return corners;
	// Where materials meet, both sides must keep the same edge.
	const unsigned options = submeshes.size() > 1 ? meshopt_SimplifyLockBorder : 0;
	fewer.resize(meshopt_simplify(fewer.data(), own.data(), own.size(), &ownPlaces[0].x, ownPlaces.size(), sizeof(Vec3),
								  0, error / scale, options, nullptr));
	meshopt_optimizeVertexCache(fewer.data(), fewer.data(), fewer.size(), ownPlaces.size());
	for (uint32_t& corner : fewer) corner = originals[corner];
	return fewer;
}

size_t CornerCount(const std::vector<std::vector<uint32_t>>& submeshes) {
	size_t count = 0;
	for (const auto& submesh : submeshes) count += submesh.size();
	return count;
}

void Task::Fill(MeshLevels& to) {
	Box box;
	for (const Vec3& vertex : vertices) box.Add(vertex);
	const float size = glm::length(box.Size());
	FindShade();
	float error = 0, next = FirstError * size, shadeError = FirstShadeError;
	const auto* from = &submeshes;
	for (int i = 0; i < MostLevels; ++i, next *= ErrorStep, shadeError *= ShadeErrorStep) {
		const std::vector<Vec3> places = Raised(next / shadeError);
		std::vector<std::vector<uint32_t>> fewer;
		for (const auto& corners : *from)
			fewer.push_back(corners.empty() ? corners : Simplified(corners, places, next - error));
		if (float(CornerCount(fewer)) > WorthKeeping * float(CornerCount(*from))) continue;
		error = next;
		to.levels.reserve(MostLevels); // `from` stays where it is
		to.levels.push_back({error, std::move(fewer)});
		from = &to.levels.back().submeshes;
	}
	to.ready = true;
}

std::vector<Task> ordered;
std::future<void> work;
std::atomic<bool> stopping = false;

} // namespace

std::shared_ptr<MeshLevels> MeshLevels::Order(const Mesh& mesh) {
	if (mesh.TriangleCount() < FewestTriangles) return nullptr;
	for (const auto& submesh : mesh.submeshes)
		for (const uint32_t corner : submesh)
			if (corner >= mesh.vertices.size() || submesh.size() % 3) return nullptr;
	const auto levels = std::make_shared<MeshLevels>();
	ordered.push_back({levels, mesh.vertices, mesh.normals, mesh.colours, mesh.submeshes, {}});
	return levels;
}

void MeshLevels::Work() {
	if (ordered.empty()) return;
	const auto fill = [](Task& task) {
		if (const auto result = task.result.lock(); result && !stopping) task.Fill(*result);
		task = {};
	};
	if (Graphics::CurrentMode() == Graphics::Mode::Headless) {
		InParallel(ordered.size(), [&](size_t i) { fill(ordered[i]); });
		ordered.clear();
		return;
	}
	if (work.valid() && work.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
	work = std::async(std::launch::async, [fill, tasks = std::exchange(ordered, {})]() mutable {
		for (Task& task : tasks) fill(task);
	});
}

void MeshLevels::Stop() {
	stopping = true;
	if (work.valid()) work.get();
	stopping = false;
	ordered.clear();
}

} // namespace Torvella::Engine
