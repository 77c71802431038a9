#pragma once

#include "coast/world/scene/prop_region.h"
#include "engine/render/camera.h"
#include "ui_input/adaptation/quality_manager.h"

namespace Torvella::AllodolaSim {

/// Draws those props that the camera sees, region by region, in every frame anew.
class PropDrawer {
public:
	explicit PropDrawer(QualityPreset quality);

	void Begin(const Engine::Camera& camera);
	void DrawRegion(const PropRegion& region);

	int DrawnInstances = 0; // in this frame

	/// For development.
	struct Share {
		std::string name; // of the mesh
		int64_t triangles = 0, count = 0;
	};
	bool CollectFrameStats = false;
	std::vector<Share> frameShares; // of this frame

private:
	using RBatch = PropRegion::RBatch;
	static constexpr int Most = 1023; // in one call
	struct Buffer {
		std::vector<Engine::Mat4> places = std::vector<Engine::Mat4>(Most);
		int count = 0;
	};

	float RangeOf(const RBatch& batch) const;
	float ShadowRangeOf(const RBatch& batch) const;
	void Cull(const RBatch& batch);
	void CullBlock(const RBatch& batch, const PropRegion::Block& block);
	void Put(const RBatch& batch, Buffer& buffer, const Engine::Mat4& place);
	void Flush(const RBatch& batch, const Buffer& buffer);
	void CountFlush(const Engine::Mesh& mesh, int sub, int count);

	float propRange, propShadowDist, propDistScale;
	Engine::Vec3 eye{0};
	Engine::Camera::Frustum frustum;
	Buffer nearBuf, farBuf, lodBuf; // with shadows; without; as the far version
	bool overflow = false;          // the buffers hold only the rest of the batch
};

} // namespace Torvella::AllodolaSim
