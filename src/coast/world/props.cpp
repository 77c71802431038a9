/*
 * Gathers placed props into batches, so that equal ones can be drawn together: a place joins the
 * batch with the same submesh number, mesh name and material name, or opens one.
 */
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

void CoastProps::Add(const Engine::MeshPtr& mesh, int sub, const Engine::MaterialPtr& mat, const Engine::Mat4& place,
					 bool shadows, float maxDist) {
	const auto same = [&](const PropBatch& batch) {
		return batch.sub == sub && batch.mesh->name == mesh->name && batch.mat->name == mat->name;
	};
	auto batch = std::ranges::find_if(batches, same);
	// Shadows and `maxDist` are fixed by the first call for a batch; later values are ignored.
	if (batch == batches.end()) batch = batches.insert(batch, {mesh, sub, mat, shadows, maxDist, {}});
	batch->list.push_back(place);
}

void CoastProps::AddAll(const Engine::MeshPtr& mesh, std::span<const Engine::MaterialPtr> mats,
						const Engine::Mat4& place, bool shadows, float maxDist) {
	const size_t count = std::min(mats.size(), mesh->submeshes.size());
	for (size_t sub = 0; sub < count; ++sub) Add(mesh, int(sub), mats[sub], place, shadows, maxDist);
}

} // namespace Torvella::AllodolaSim
