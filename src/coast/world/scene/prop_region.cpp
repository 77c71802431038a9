/*
 * Gathers the props of several pieces of the coast into batches of equal mesh, submesh and
 * material. Each piece adds one block to every batch it has props for, with a box by which the
 * drawer can pass over the whole block.
 */
#include "coast/world/scene/prop_region.h"

#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

bool PropRegion::RBatch::HasFarMesh() const {
	return farMesh && size_t(sub) < farMesh->submeshes.size() && !farMesh->submeshes[size_t(sub)].empty();
}

static PropRegion::RBatch NewBatch(const PropBatch& props) {
	PropRegion::RBatch batch{{props.mesh, props.sub, props.mat, props.shadows, props.maxDist, {}}, {}, 0, 0, {}, {}};
	batch.farMesh = CoastKit::FarVersion(*props.mesh, batch.lodDist);
	// Distance to the middle of the bounds plus half their diagonal: 3 m and 4 m give 7 m.
	// Measured from the origin, it holds however a copy is turned.
	batch.radius = glm::length(props.mesh->bounds.Centre()) + glm::length(props.mesh->bounds.Size() / 2.f);
	return batch;
}

void PropRegion::Take(const CoastProps& props, const Box& piece) {
	bounds.Add(piece);
	for (const PropBatch& gathered : props.batches) {
		const auto same = [&](const RBatch& known) {
			return known.sub == gathered.sub && known.mesh->name == gathered.mesh->name &&
				   known.mat->name == gathered.mat->name;
		};
		auto batch = std::ranges::find_if(order, same);
		if (batch == order.end()) batch = order.insert(batch, NewBatch(gathered));

		// `start` is taken before the places go in. `list` and `rad` must grow together, since one
		// index serves both.
		Block block{int(batch->list.size()), int(gathered.list.size()), {}};
		for (const Mat4& place : gathered.list) {
			// The longest axis counts, so an unevenly stretched copy still fits: scale 2 makes 7 m
			// into 14 m.
			const float size =
				std::max({glm::length(Vec3(place[0])), glm::length(Vec3(place[1])), glm::length(Vec3(place[2]))});
			batch->list.push_back(place);
			batch->rad.push_back(size * batch->radius);
			block.b.Add(Box::FromCentre(Vec3(place[3]), Vec3(2 * batch->rad.back())));
		}
		batch->blocks.push_back(block);
		bounds.Add(block.b); // a landmark's boats may lie far from its walls
	}
}

} // namespace Torvella::AllodolaSim
