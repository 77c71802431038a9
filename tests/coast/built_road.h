#pragma once

#include "coast/world/scenery.h"
#include "engine/rays/triangle_tree.h"

namespace Torvella::Tests {

inline const AllodolaSim::CoastShape& Coast() {
	static const AllodolaSim::CoastShape shape(AllodolaSim::CoastLayout::Build());
	return shape;
}

/// Some hundred metres of road with all that stands along them, in one piece.
struct BuiltRoad {
	AllodolaSim::CoastPiece piece;
	AllodolaSim::RoadMarks marks;

	BuiltRoad(float from, float to) {
		using namespace AllodolaSim;
		for (float s0 = from; s0 < to; s0 += 100) {
			const std::vector<RoadSection> sections = Coast().Sections(s0, s0 + 100, 2);
			Engine::Random rnd(uint64_t(s0) + 1);
			const RoadStretch stretch{s0, s0 + 100, sections, rnd};
			CoastBuilders::BuildRoad(Coast(), stretch, piece);
			CoastBuilders::BuildSides(Coast(), stretch, piece);
			CoastBuilders::BuildDetails(Coast(), stretch, piece, marks);
			CoastBuilders::BuildTunnel(Coast(), stretch, piece);
			CoastBuilders::BuildHouses(Coast(), stretch, piece);
		}
	}
};

/// What an eye sees of a mesh: surfaces are seen from the front only.
class Eye {
public:
	explicit Eye(const AllodolaSim::MeshBuilder& mb) : tree(*mb.ToMesh("", false)) {}

	/// How far off the first surface is, in lengths of `way`; infinite when there is none.
	float See(Engine::Vec3 from, Engine::Vec3 way) const {
		constexpr float Beyond = 0.001f;
		float passed = 0; // through surfaces seen from behind
		while (true) {
			float distance = INFINITY;
			Engine::Vec3 normal;
			if (!tree.Hit({from + way * passed, way}, distance, normal)) return INFINITY;
			if (glm::dot(normal, way) < 0) return passed + distance;
			passed += distance + Beyond;
		}
	}

	/// The same for surfaces that are seen from both sides.
	float Touch(Engine::Vec3 from, Engine::Vec3 way) const {
		float distance = INFINITY;
		Engine::Vec3 normal;
		tree.Hit({from, way}, distance, normal);
		return distance;
	}

private:
	Engine::TriangleTree tree;
};

} // namespace Torvella::Tests
