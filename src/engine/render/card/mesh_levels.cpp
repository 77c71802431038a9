#include "engine/render/card/mesh_levels.h"

#include <deque>
#include <future>

#include <meshoptimizer.h>

#include "engine/core/parallel.h"
#include "engine/platform/window.h"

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
	Task(const std::shared_ptr<MeshLevels>& result, const Mesh& mesh)
		: result(result), vertices(mesh.vertices), normals(mesh.normals), colours(mesh.colours), uv(mesh.uv),
		  submeshes(mesh.submeshes), edgesAreShared(mesh.edgesAreShared) {}

	std::weak_ptr<MeshLevels> result;
	std::vector<Vec3> vertices, normals;
	std::vector<Colour> colours;
	std::vector<Vec2> uv;
	std::vector<std::vector<uint32_t>> submeshes;
	bool edgesAreShared;

	void Fill(MeshLevels& to);

	/// The simplifier knows places alone: shade is given to it as height above the surface, in units of `perShade`.
	std::vector<Vec3> Raised(float perShade) const;
	std::vector<uint32_t> Simplified(const std::vector<uint32_t>& corners, const std::vector<Vec3>& places, float error,
									 bool joined, bool keepsEdges) const;
	void FindPlaces();

	std::vector<uint32_t> placeOf; // by vertex; equal where several stand in one place
	std::vector<Vec3> raise;       // by vertex, for a `perShade` of 1; empty without colours
};

/// Vertices in the same place are raised together, or the surface would tear.
void Task::FindPlaces() {
	const size_t count = vertices.size();
	placeOf.resize(count);
	const size_t places =
		meshopt_generateVertexRemap(placeOf.data(), nullptr, count, vertices.data(), count, sizeof(Vec3));
	if (colours.size() != count || normals.size() != count) return;
	std::vector<Vec4> sums(places, Vec4(0)); // normal, shade
	std::vector<float> numbers(places, 0);
	for (size_t i = 0; i < count; ++i) {
		const Colour& colour = colours[i];
		sums[placeOf[i]] += Vec4(normals[i], colour.a * (colour.r + colour.g + colour.b) / 3);
		++numbers[placeOf[i]];
	}
	raise.resize(count);
	for (size_t i = 0; i < count; ++i) {
		const Vec4& sum = sums[placeOf[i]];
		const float length = glm::length(Vec3(sum));
		raise[i] = length > 0 ? Vec3(sum) * (sum.w / numbers[placeOf[i]] / length) : Vec3(0);
	}
}

std::vector<Vec3> Task::Raised(float perShade) const {
	std::vector<Vec3> places = vertices;
	for (size_t i = 0; i < raise.size(); ++i) places[i] += raise[i] * perShade;
	return places;
}

/// The vertices of a submesh by their places, of which each may have several: at hard edges, and where a map begins
/// anew.
class Corners {
public:
	static constexpr uint32_t None = ~0u;
	explicit Corners(size_t vertices) : next(vertices, None), isIn(vertices), first(vertices, None) {}

	/// Returns the number of its place.
	uint32_t Add(uint32_t vertex, uint32_t place) {
		if (first[place] == None) {
			first[place] = uint32_t(last.size());
			last.push_back(None);
		}
		uint32_t& lastThere = last[first[place]];
		if (!std::exchange(isIn[vertex], uint8_t(1))) next[vertex] = std::exchange(lastThere, vertex);
		return first[place];
	}
	template <class Score>
	uint32_t Best(uint32_t place, Score score) const {
		uint32_t best = last[place];
		if (next[best] == None) return best;
		for (uint32_t vertex = next[best]; vertex != None; vertex = next[vertex])
			if (score(vertex) > score(best)) best = vertex;
		return best;
	}

private:
	std::vector<uint32_t> next; // in the same place, by vertex
	std::vector<uint8_t> isIn;
	std::vector<uint32_t> first, last; // the place's number; by that number one of its vertices
};

/// `joined`: hard edges and seams hold nothing back; afterwards each triangle takes the vertices that suit it.
/// `keepsEdges`: those where the surface ends, which neighbours share, be they other materials or other meshes.
std::vector<uint32_t> Task::Simplified(const std::vector<uint32_t>& corners, const std::vector<Vec3>& places,
									   float error, bool joined, bool keepsEdges) const {
	std::vector<uint32_t> own;
	std::vector<Vec3> ownPlaces;
	Corners known(places.size());
	for (const uint32_t corner : corners) {
		own.push_back(known.Add(corner, joined ? placeOf[corner] : corner));
		if (own.back() == ownPlaces.size()) ownPlaces.push_back(places[corner]);
	}
	const float scale = meshopt_simplifyScale(&ownPlaces[0].x, ownPlaces.size(), sizeof(Vec3));
	if (!(scale > 0)) return corners;
	std::vector<uint32_t> fewer(corners.size());
	const unsigned options = keepsEdges ? meshopt_SimplifyLockBorder : 0;
	fewer.resize(meshopt_simplify(fewer.data(), own.data(), own.size(), &ownPlaces[0].x, ownPlaces.size(), sizeof(Vec3),
								  0, error / scale, options, nullptr));
	meshopt_optimizeVertexCache(fewer.data(), fewer.data(), fewer.size(), ownPlaces.size());

	const bool hasNormals = normals.size() == vertices.size(), hasUv = uv.size() == vertices.size();
	for (size_t i = 0; i < fewer.size(); i += 3) {
		const auto at = [&](size_t corner) { return vertices[known.Best(fewer[corner], [](uint32_t) { return 0; })]; };
		const Vec3 facing = glm::normalize(glm::cross(at(i + 1) - at(i), at(i + 2) - at(i)));
		uint32_t first = Corners::None;
		for (size_t corner = i; corner < i + 3; ++corner) {
			fewer[corner] = known.Best(fewer[corner], [&](uint32_t vertex) {
				const float apart = hasUv && first != Corners::None ? glm::distance(uv[vertex], uv[first]) : 0;
				// Where a map is tiled, far places in it look alike; another wall's normal never does.
				return (hasNormals ? 20 * glm::dot(normals[vertex], facing) : 0) - std::min(apart, 1.f);
			});
			if (first == Corners::None) first = fewer[corner];
		}
	}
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
	FindPlaces();
	float error = 0, next = FirstError * size, shadeError = FirstShadeError;
	const auto* from = &submeshes;
	for (int i = 0; i < MostLevels; ++i, next *= ErrorStep, shadeError *= ShadeErrorStep) {
		const std::vector<Vec3> places = Raised(next / shadeError);
		std::vector<std::vector<uint32_t>> fewer;
		const auto isWorthKeeping = [&](bool keepsEdges) {
			fewer.clear();
			for (const auto& corners : *from)
				fewer.push_back(corners.empty() ? corners
												: Simplified(corners, places, next - error, i > 0, keepsEdges));
			return float(CornerCount(fewer)) <= WorthKeeping * float(CornerCount(*from));
		};
		// Edges are given up when all of it is a few pixels, or when it consists of little else.
		const bool small = i + 1 == MostLevels, mayGiveUp = i > 0 && !edgesAreShared;
		if (!isWorthKeeping(!small || !mayGiveUp) && (small || !mayGiveUp || !isWorthKeeping(false))) continue;
		error = next;
		to.levels.reserve(MostLevels); // `from` stays where it is
		to.levels.push_back({error, std::move(fewer)});
		from = &to.levels.back().submeshes;
	}
	to.ready = true;
}

struct Order {
	std::weak_ptr<MeshLevels> result; // held by the mesh, as long as it is there
	const Mesh* mesh;
	uint32_t version;

	std::shared_ptr<MeshLevels> Result() const {
		const auto held = result.lock();
		return held && mesh->Version() == version ? held : nullptr;
	}
};
std::deque<Order> ordered;
std::future<void> work;
std::atomic<bool> stopping = false;

} // namespace

std::shared_ptr<MeshLevels> MeshLevels::Order(const Mesh& mesh) {
	if (mesh.TriangleCount() < FewestTriangles) return nullptr;
	for (const auto& submesh : mesh.submeshes)
		for (const uint32_t corner : submesh)
			if (corner >= mesh.vertices.size() || submesh.size() % 3) return nullptr;
	const auto levels = std::make_shared<MeshLevels>();
	ordered.push_back({levels, &mesh, mesh.Version()});
	return levels;
}

void MeshLevels::Work() {
	if (ordered.empty()) return;
	if (!Window::IsOpen()) {
		InParallel(ordered.size(), [&](size_t i) {
			if (const auto result = ordered[i].Result()) Task(result, *ordered[i].mesh).Fill(*result);
		});
		ordered.clear();
		return;
	}
	if (work.valid() && work.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
	// A few at a time: they are copied.
	constexpr size_t MostVertices = 50000;
	std::vector<Task> tasks;
	for (size_t vertices = 0; vertices < MostVertices && !ordered.empty(); ordered.pop_front())
		if (const auto result = ordered.front().Result())
			vertices += tasks.emplace_back(result, *ordered.front().mesh).vertices.size();
	work = std::async(std::launch::async, [tasks = std::move(tasks)]() mutable {
		for (Task& task : tasks)
			if (const auto result = task.result.lock(); result && !stopping) task.Fill(*result);
	});
}

void MeshLevels::Stop() {
	stopping = true;
	if (work.valid()) work.get();
	stopping = false;
	ordered.clear();
}

} // namespace Torvella::Engine
