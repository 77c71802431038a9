/*
 * Picks the copies of props worth drawing and hands them to the graphics in batches of at most
 * `Most`. `Begin` has to come first in each frame, as it sets the eye and the view that every
 * `DrawRegion` tests against. Culling narrows down from region to batch to block to single copy
 * and sorts the survivors into three buffers: with shadows, without, and as the far version.
 * `Flush` turns each buffer into one draw call.
 */
#include "coast/world/scene/prop_drawer.h"

#include "engine/render/graphics.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// Props with a longer range are landmarks and large trees: they are seen from as far on every machine.
static constexpr float SmallPropM = 900;

static float Squared(float length) { return length * length; }

PropDrawer::PropDrawer(QualityPreset quality) {
	struct Ranges {
		float props, shadows, share; // m, m, of the ranges of small props
	};
	const Ranges ranges = quality == QualityPreset::MobilePerformance ? Ranges{900, 15, 0.45f}
						  : quality == QualityPreset::Balanced        ? Ranges{1300, 35, 0.6f}
																	  : Ranges{1700, 50, 0.8f};
	propRange = ranges.props, propShadowDist = ranges.shadows, propDistScale = ranges.share;
}

void PropDrawer::Begin(const Camera& camera) {
	eye = camera.node().Position();
	frustum = camera.GetFrustum();
	DrawnInstances = 0;
	frameShares.clear();
}

float PropDrawer::RangeOf(const RBatch& batch) const {
	// With a share of 0.8 and a range of 1700 m, a prop of 500 m is seen to 400 m, while a
	// landmark of 3000 m is cut to 1700 m.
	return std::min(batch.maxDist <= SmallPropM ? batch.maxDist * propDistScale : batch.maxDist, propRange);
}

float PropDrawer::ShadowRangeOf(const RBatch& batch) const {
	if (!batch.shadows) return 0;
	// No shadow reaches farther than the prop itself is drawn. Large things get 2.2 times the
	// distance, 110 m instead of 50.
	return std::min(batch.maxDist <= SmallPropM ? propShadowDist : propShadowDist * 2.2f, RangeOf(batch));
}

/// Is it another submesh of the same things?
static bool SameThings(const PropRegion::RBatch& a, const PropRegion::RBatch& b) {
	const auto same = [](const Mat4& x, const Mat4& y) {
		for (int i = 0; i < 4; ++i)
			if (const Vec4 away = x[i] - y[i]; glm::dot(away, away) >= 1e-10f) return false;
		return true;
	};
	// Compares only the first and last place instead of the whole list, to stay cheap. Neither
	// list may be empty, which `DrawRegion` sees to by skipping empty batches.
	return a.mesh == b.mesh && a.list.size() == b.list.size() && a.blocks.size() == b.blocks.size() &&
		   a.maxDist == b.maxDist && a.shadows == b.shadows && a.lodDist == b.lodDist &&
		   same(a.list.front(), b.list.front()) && same(a.list.back(), b.list.back());
}

void PropDrawer::DrawRegion(const PropRegion& region) {
	const float squared = region.bounds.SquaredDistance(eye);
	if (region.bounds.Empty() || squared > Squared(propRange) || !frustum.Sees(region.bounds)) return;
	const RBatch* culled = nullptr; // what the buffers hold
	for (const RBatch& batch : region.order) {
		if (batch.list.empty()) continue;
		// Submeshes of the same things that follow each other reuse the buffers and are culled
		// once. After an overflow the buffers hold only a rest, so the next batch has to be culled
		// anew.
		if (!culled || !SameThings(*culled, batch)) {
			culled = nullptr;
			if (squared > Squared(RangeOf(batch))) continue;
			Cull(batch);
			if (!overflow) culled = &batch;
		}
		for (const Buffer* buffer : {&nearBuf, &farBuf, &lodBuf}) Flush(batch, *buffer);
	}
}

void PropDrawer::Cull(const RBatch& batch) {
	nearBuf.count = farBuf.count = lodBuf.count = 0;
	overflow = false;
	for (const PropRegion::Block& block : batch.blocks) CullBlock(batch, block);
}

void PropDrawer::CullBlock(const RBatch& batch, const PropRegion::Block& block) {
	const float range = Squared(RangeOf(batch)), shadows = Squared(ShadowRangeOf(batch));
	// Without a far mesh no distance is greater than this, so nothing lands in `lodBuf`.
	const float far = batch.farMesh ? Squared(batch.lodDist) : INFINITY;
	const float toBlock = block.b.SquaredDistance(eye);
	if (toBlock > range) return;
	const bool visible = frustum.Sees(block.b);
	// A block out of view is still gone through while it is near enough to cast shadows.
	if (!visible && toBlock >= shadows) return;

	const auto inView = [&](Vec3 place, float radius) {
		return std::ranges::all_of(
			frustum.planes, [&](const Vec4& plane) { return glm::dot(Vec3(plane), place) + plane.w >= -radius; });
	};
	for (int i = block.start; i < block.start + block.count; ++i) {
		const Mat4& matrix = batch.list[size_t(i)];
		const Vec3 place(matrix[3]), away = place - eye;
		const float distance = glm::dot(away, away);
		if (distance > range) continue;
		if (distance < shadows) // seen or not: its shadow may fall into the view
			Put(batch, nearBuf, matrix);
		else if (visible && inView(place, batch.rad[size_t(i)]))
			Put(batch, distance > far ? lodBuf : farBuf, matrix);
	}
}

void PropDrawer::Put(const RBatch& batch, Buffer& buffer, const Mat4& place) {
	buffer.places[size_t(buffer.count++)] = place;
	// The buffer has room for exactly `Most`, so it must be emptied before the next copy. Of 2500
	// copies in one buffer, two lots of 1023 are drawn here and 454 are left to `DrawRegion`.
	if (buffer.count < Most) return;
	Flush(batch, buffer);
	buffer.count = 0;
	overflow = true;
}

void PropDrawer::Flush(const RBatch& batch, const Buffer& buffer) {
	// Which buffer it is, told by its address, decides mesh and shadows; a copy of a buffer would
	// be drawn as one without shadows.
	if (!buffer.count || (&buffer == &lodBuf && !batch.HasFarMesh())) return;
	const MeshPtr& mesh = &buffer == &lodBuf ? batch.farMesh : batch.mesh;
	Graphics::DrawInstanced(mesh, batch.sub, batch.mat, std::span(buffer.places).first(size_t(buffer.count)),
							&buffer == &nearBuf ? ShadowMode::On : ShadowMode::Off);
	DrawnInstances += buffer.count;
	if (CollectFrameStats) CountFlush(*mesh, batch.sub, buffer.count);
}

void PropDrawer::CountFlush(const Mesh& mesh, int sub, int count) {
	auto share = std::ranges::find(frameShares, mesh.name, &Share::name);
	if (share == frameShares.end()) share = frameShares.insert(share, {mesh.name});
	const size_t corners = size_t(sub) < mesh.submeshes.size() ? mesh.submeshes[size_t(sub)].size() : 0;
	// Called for each submesh, so a thing with two submeshes adds 2 to `count`, but its triangles
	// only once each.
	share->triangles += int64_t(corners / 3) * count;
	share->count += count;
}

} // namespace Torvella::AllodolaSim
