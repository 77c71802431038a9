/*
 * Checks the workshop materials drawn in code and the studio lights that show them. Noise
 * functions feed the maps made for each kind, the maps are packed into textures, and Get keeps one
 * material for each kind. Where a ready-made texture ships it is used, and the rest is drawn.
 */
#include "visuals/engine/engine_materials.h"

#include <gtest/gtest.h>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/engine.h"
#include "engine/render/post_volume.h"

using namespace Torvella;
using namespace Torvella::Engine;
using AllodolaSim::PbrKind;
using Materials = AllodolaSim::PBRWorkshopMaterials;

TEST(EngineMaterials, PatternsTileWithoutASeam) {
	EXPECT_EQ(Materials::Hash(0, 0, 0), 0);
	for (const float other : {0.f, 0.13f, 0.5f, 0.97f}) {
		// Coordinates run from 0 to 1 over one tile, so both edges must give the same value
		// wherever the other coordinate lies.
		EXPECT_NEAR(Materials::Fbm2(0, other, 4, 256, 3, 11), Materials::Fbm2(1, other, 4, 256, 3, 11), 1e-4f);
		EXPECT_NEAR(Materials::Fbm2(other, 0, 4, 256, 3, 11), Materials::Fbm2(other, 1, 4, 256, 3, 11), 1e-4f);
		const Materials::Cell left = Materials::Voronoi(0, other, 18, 5), right = Materials::Voronoi(1, other, 18, 5);
		EXPECT_NEAR(left.f1, right.f1, 1e-4f);
		// The cell's random number must match exactly: both edges have to belong to the same cell,
		// not just lie equally far from one.
		EXPECT_EQ(left.cellRnd, right.cellRnd);
	}
	// The step from the last row or column to the first is no larger than the steps inside.
	for (const PbrKind kind : Materials::All()) {
		const int n = 64;
		const Materials::Maps maps = Materials::Generate(kind, n);
		float inside = 0, across = 0;
		for (int y = 0; y < n; ++y)
			for (int x = 0; x < n; ++x) {
				// For the last column the remainder wraps x + 1 to 0, so column 63 is compared
				// with column 0. That step goes into across, the others into inside.
				const float step = std::abs(maps.height[size_t(y * n + x)] - maps.height[size_t(y * n + (x + 1) % n)]);
				(x + 1 < n ? inside : across) = std::max(x + 1 < n ? inside : across, step);
			}
		// The small constant is for nearly flat maps, where 5 percent of almost nothing would
		// leave no room for rounding.
		EXPECT_LE(across, inside * 1.05f + 1e-4f) << AllodolaSim::PbrKindNames[size_t(kind)];
	}
}

TEST(EngineMaterials, MetalShinesAndRubberDoesNot) {
	const Materials::Maps steel = Materials::Generate(PbrKind::SteelPolished, 8),
						  rubber = Materials::Generate(PbrKind::RubberNBR, 8);
	EXPECT_EQ(steel.metal[0], 1);
	EXPECT_GT(steel.smooth[0], 0.9f);
	EXPECT_EQ(rubber.metal[0], 0);
	EXPECT_LT(rubber.smooth[0], 0.4f);
	const Bytes packed = steel.MetalSmoothPixels(); // metal in red, smoothness in alpha
	EXPECT_EQ(packed[0], 255);
	// The fourth byte is the first pixel's alpha; one step is allowed for rounding.
	EXPECT_NEAR(packed[3], 255 * steel.smooth[0], 1);
}

TEST(EngineMaterials, AreMadeOnceAndNamedAfterTheirKind) {
	const MaterialPtr zinc = Materials::Get(PbrKind::SteelZinc);
	// The same object comes back, so a change made to it reaches everything that wears this kind.
	EXPECT_EQ(zinc, Materials::Get(PbrKind::SteelZinc));
	EXPECT_EQ(zinc->name, "M1_SteelZinc");
	EXPECT_NE(zinc->GetTexture("_MetallicGlossMap"), nullptr);
}

TEST(EngineMaterials, ReadyMadeOnesComeFirstAndTheRestIsDrawn) {
	ASSERT_TRUE(StartEngine(Graphics::Mode::None, 640, 400)); // for its loaders
	for (const PbrKind kind : Materials::All()) {
		const MaterialPtr material = Materials::Get(kind);
		for (const char* map : {"_BaseMap", "_MetallicGlossMap", "_BumpMap"})
			EXPECT_NE(material->GetTexture(map), nullptr) << material->name << map;
	}
	// AluCast brings a normal map of its own, while Cork has none and gets one drawn, which the
	// generated name tells apart.
	EXPECT_EQ(Materials::Get(PbrKind::AluCast)->GetTexture("_BumpMap")->Name(), "pressofuso_normal");
	EXPECT_EQ(Materials::Get(PbrKind::Cork)->GetTexture("_BumpMap")->Name(), "M1_Cork_Normali");
	StopEngine();
}

TEST(EngineMaterials, OneStudioAScene) {
	Node& studio = Materials::SetupStudio(nullptr, {1, 2, 3});
	// A second call gives back the first studio and doesn't move it: the lamp is still expected
	// around 1, 2, 3 below.
	EXPECT_EQ(&studio, &Materials::SetupStudio(nullptr, {0, 0, 0}));
	const Node* key = studio.Find("Luce_Chiave");
	ASSERT_NE(key, nullptr);
	const Vec3 expected = Vec3{1, 2, 3} + Vec3{0.7f, 1.35f, -0.9f};
	EXPECT_NEAR(glm::distance(key->Position(), expected), 0, 1e-4f);
	// The light must point back at the stand, to within about 2.5 degrees.
	EXPECT_GT(glm::dot(key->Rotation() * Forward, glm::normalize(Vec3{1, 2, 3} - expected)), 0.999f);
	// Its look holds near the stand, not in the rest of the workshop.
	EXPECT_EQ(PostEffects::At({1, 2, 3}).contrast, 8);
	EXPECT_EQ(PostEffects::At({9, 2, 3}).contrast, 0);
	// No driver tidies up in this test, so it shuts the loop down itself.
	Loop::Shutdown();
}
