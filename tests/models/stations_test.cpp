/*
 * Loads the stations' model and allows each of its parts four materials at most, as each material
 * of a part counts as a draw.
 */
#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/resources.h"
#include "engine/render/model.h"

using namespace Torvella::Engine;

TEST(StationsModel, TakesFewDraws) {
	const auto path = Resources::Find("Models/Postazioni", {".glb"});
	ASSERT_TRUE(path);
	const ModelPtr model = Model::FromGlb("Models/Postazioni", Files::ReadBytes(*path));
	for (const Model::Part& part : model->parts) EXPECT_LE(part.materials.size(), 4u) << "draws of " << part.name;
}
