#include <gtest/gtest.h>

#include <set>

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "models/fits.h"

using namespace Torvella;
using namespace Torvella::Tests;

/// An engine has a hundred of them on show at once.
TEST(FastenerModels, HaveAFewHundredVertices) {
	struct Sort {
		std::string_view word; // in the model's name
		size_t mostVertices;
	};
	// clang-format off
	constexpr Sort Sorts[] = { // the first that fits counts
		{"_Dado_Ruota_",    1500}, // a castle nut
		{"_Bullone_Perno",  1500}, // its grade is stamped on its head
		{"_Bullone_Staffa",  800}, // with two washers that stay on it
		{"_Dado_",           500},
		{"_Rondella_",       500},
		{"_Grower_",         500},
		{"_Vite_",           650}, // most with a washer
		{"_Bullone_",        700},
		{"_Prigioniero_",    700},
	};
	// clang-format on
	std::set<std::string> meshes;
	for (const auto& parts : {EngineModule1Spec::Parts(), EngineModule2Spec::Parts(), EngineModule3Spec::Parts()})
		for (const M1Part& part : parts) meshes.insert(part.mesh);
	for (const Sort& sort : Sorts) {
		const size_t found = std::erase_if(meshes, [&](const std::string& mesh) {
			if (mesh.find(sort.word) == mesh.npos) return false;
			EXPECT_LE(VertexCount(mesh), sort.mostVertices) << mesh;
			return true;
		});
		EXPECT_GT(found, 0u) << sort.word;
	}
}
