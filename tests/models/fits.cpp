/*
 * Puts the part models where they stand in the engine and measures them with rays. A part is
 * looked up by id, its mesh is loaded and moved into engine millimetres, and the result is kept
 * with its triangle tree for the rest of the run, so that a test over many pairs pays for each
 * part once. Inside, depth, reach and touch all ask that tree. The caches are plain statics
 * without a lock, so the functions belong on one thread.
 */
#include "models/fits.h"

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/resources.h"
#include "engine/rays/triangle_tree.h"
#include "engine/render/model.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

const Mesh& MeshOf(std::string_view name) {
	static std::map<std::string, ModelPtr, std::less<>> models;
	// This makes an empty entry for a new name. When loading throws, the entry stays null and the
	// next call tries again.
	ModelPtr& model = models[std::string(name)];
	if (!model) {
		const auto file = Resources::Find("AllodolaSim/EngineM1/Prefabs/" + std::string(name), {".glb"});
		if (!file) throw std::runtime_error("there is no model " + std::string(name));
		model = Model::FromGlb(name, Files::ReadBytes(*file));
	}
	// The first part that has a mesh stands for the whole model; further ones are not looked at.
	for (const Model::Part& part : model->parts)
		if (part.mesh) return *part.mesh;
	throw std::runtime_error("an empty model: " + std::string(name));
}

struct Placed {
	Mesh mesh; // mm, in the engine
	std::unique_ptr<TriangleTree> tree;
	std::vector<Vec3> samples; // points on its surface
};

const M1Part& PartOf(std::string_view id) {
	// Kept static because the function hands out references into it.
	static std::vector<M1Part> first = EngineModule1Spec::Parts();
	for (const M1Part& part : first)
		if (part.id == id) return part;
	const M1Part* part = EngineModule2Spec::Part(id);
	if (!part) part = EngineModule3Spec::Part(id);
	if (!part) throw std::runtime_error("there is no part " + std::string(id));
	return *part;
}

// The parts are held by pointer, so a returned reference stays good while later calls add to the
// map.
const Placed& In(std::string_view id) {
	static std::map<std::string, std::unique_ptr<Placed>, std::less<>> parts;
	std::unique_ptr<Placed>& placed = parts[std::string(id)];
	if (placed) return *placed;
	const M1Part& part = PartOf(id);
	const Mesh& mesh = MeshOf(part.mesh);
	placed = std::make_unique<Placed>();
	// Models are in metres: a vertex at 0.02 becomes 20 mm, is turned, and is then moved to the
	// part's place. Moving before turning would swing the part round the engine's origin.
	for (const Vec3 vertex : mesh.vertices)
		placed->mesh.vertices.push_back(part.posMm + part.Rot() * (vertex * 1000.f));
	for (const Vec3 normal : mesh.normals) placed->mesh.normals.push_back(part.Rot() * normal);
	placed->mesh.submeshes = mesh.submeshes;
	placed->mesh.RecalculateBounds();
	placed->tree = std::make_unique<TriangleTree>(placed->mesh);
	// The middles of the triangles join the corners below, since a large face can be cut in its
	// middle while its corners stay clear.
	placed->samples = placed->mesh.vertices;
	for (const auto& corners : mesh.submeshes)
		for (size_t i = 0; i < corners.size(); i += 3) {
			const auto& points = placed->mesh.vertices;
			placed->samples.push_back((points[corners[i]] + points[corners[i + 1]] + points[corners[i + 2]]) / 3.f);
		}
	return *placed;
}

/// Bodies may stand in one another (a thread on its bolt): a ray counts how many it leaves more often than it enters.
bool Inside(const Placed& part, Vec3 point, Vec3 way) {
	// From inside a bolt and its thread a ray leaves two bodies and ends at 2; from outside it
	// enters and leaves, which comes to 0.
	int left = 0;
	for (int hits = 0; hits < 200; ++hits) {
		float distance = 1000;
		Vec3 normal;
		if (!part.tree->Hit({point, way}, distance, normal)) break;
		left += glm::dot(normal, way) > 0 ? 1 : -1;
		// A step of a thousandth past the hit keeps the next ray from finding the same triangle
		// again.
		point += way * (distance + 1e-3f);
	}
	return left > 0;
}
/// How many of five rays say so: one may run along an edge.
int InsideVotes(const Placed& part, Vec3 point) {
	if (!part.mesh.bounds.Contains(point)) return 0;
	constexpr Vec3 Ways[] = {{0.31f, 0.87f, 0.42f},
							 {-0.73f, 0.2f, -0.58f},
							 {0.57f, -0.63f, 0.49f},
							 {-0.2f, -0.7f, -0.6f},
							 {0.1f, 0.5f, -0.8f}};
	int votes = 0;
	// The ways must have length 1, as the point is moved on by the distance that was hit.
	for (const Vec3 way : Ways) votes += Inside(part, point, glm::normalize(way));
	return votes;
}
/// Not just on the surface, where another part may lie.
bool WellInside(const Placed& part, Vec3 point) {
	// In mm. The point and its six neighbours at this distance must each win all five votes, so
	// faces that merely lie on one another do not count as a cut.
	constexpr float Skin = 0.06f;
	if (InsideVotes(part, point) < 5) return false;
	for (int axis = 0; axis < 3; ++axis)
		for (const float side : {Skin, -Skin}) {
			Vec3 beside = point;
			beside[axis] += side;
			if (InsideVotes(part, beside) < 5) return false;
		}
	return true;
}

/// From a point inside to the nearest surface, roughly.
float Depth(const Placed& part, Vec3 point) {
	float nearest = 1000;
	constexpr int Ways = 48;
	for (int i = 0; i < Ways; ++i) {
		// The 48 ways spread evenly over a sphere: y falls from 0.979 to -0.979 in equal steps
		// while each way turns about 137.5° on from the last.
		const float y = 1 - 2 * (float(i) + 0.5f) / Ways, flat = std::sqrt(1 - y * y), turn = 2.399963f * float(i);
		Vec3 normal;
		// The nearest hit so far is also the limit for the next ray. As the ways are few, the
		// result can be more than the true distance but not less.
		part.tree->Hit({point, {flat * std::cos(turn), y, flat * std::sin(turn)}}, nearest, normal);
	}
	return nearest;
}

} // namespace

Box OwnBounds(std::string_view mesh) {
	Box box;
	for (const Vec3 vertex : MeshOf(mesh).vertices) box.Add(vertex * 1000.f);
	return box;
}
size_t VertexCount(std::string_view mesh) { return MeshOf(mesh).vertices.size(); }
Box Bounds(std::string_view id) { return In(id).mesh.bounds; }
bool Inside(std::string_view id, Vec3 point) { return InsideVotes(In(id), point) > 2; }

float Reach(std::string_view id, Vec3 from, Vec3 way) {
	float distance = 1000;
	Vec3 normal;
	return In(id).tree->Hit({from, glm::normalize(way)}, distance, normal) ? distance : INFINITY;
}

Cut DeepestCut(std::string_view a, std::string_view b) {
	Cut cut;
	// Both ways round, because a thin part may have corners inside a thick one that has none
	// inside it.
	for (const auto& [one, other] : {std::pair{&In(a), &In(b)}, {&In(b), &In(a)}})
		for (const Vec3 point : one->samples)
			if (WellInside(*other, point))
				if (const float depth = Depth(*other, point); depth > cut.depth) cut = {depth, point};
	return cut;
}

bool Touch(std::string_view a, std::string_view b, float gap) {
	constexpr float Behind = 0.15f; // parts may press on one another
	for (const auto& [one, other] : {std::pair{&In(a), &In(b)}, {&In(b), &In(a)}})
		for (size_t i = 0; i < one->mesh.vertices.size(); ++i) {
			const Vec3 normal = one->mesh.normals[i];
			// The ray starts 0.15 behind the corner, so a gap of 0.4 makes it 0.55 long: it finds
			// a face pressed in by 0.15 as well as one 0.4 away.
			float distance = Behind + gap;
			Vec3 hit;
			if (other->tree->Hit({one->mesh.vertices[i] - normal * Behind, normal}, distance, hit)) return true;
		}
	return false;
}

int CountAround(std::string_view id, Vec2 centre, float radius, float z) {
	constexpr int Steps = 1440;
	const auto inside = [&](int step) {
		const float turn = 2 * Pi * (float(step) + 0.37f) / Steps; // not along a symmetrical part's edges
		return Inside(id, {centre.x + radius * std::cos(turn), centre.y + radius * std::sin(turn), z});
	};
	int count = 0;
	// Counts the places where material ends. The step after the last is the first angle again, so
	// a piece that lies across the start counts once; an unbroken ring gives 0. Steps are a
	// quarter of a degree, and anything narrower can be missed.
	for (int step = 0; step < Steps; ++step) count += inside(step) && !inside(step + 1);
	return count;
}

} // namespace Torvella::Tests
