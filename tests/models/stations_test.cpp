#include <chrono>

#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "engine/render/model.h"

using namespace Torvella::Engine;

TEST(StationsModel, IsLightToLoadAndToDraw) {
	const auto path = Resources::Find("Models/Postazioni", {".glb"});
	ASSERT_TRUE(path);
	const auto start = std::chrono::steady_clock::now();
	const ModelPtr model = Model::FromGlb("Models/Postazioni", Files::ReadBytes(*path));
	const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
	EXPECT_LT(taken.count(), 1) << "should take 0.1 s on a machine that does nothing else";

	for (const Model::Part& part : model->parts) EXPECT_LE(part.materials.size(), 4u) << "draws of " << part.name;
}
