/*
 * Collects the indices of each piece in a batch of its kind between Begin and End, which then
 * joins the batches into the draw list.
 */
#include "engine/ui/draw_batches.h"

namespace Torvella::Engine {

void DrawBatches::Begin(DrawList& list) {
	list.Clear();
	count = 0;
}

std::vector<uint32_t>& DrawBatches::For(const Kind& kind, const Rect& box) {
	constexpr size_t LookBack = 16;
	const Vec2 min = box.Min(), max = box.Max();
	// Looks through the 16 newest batches at most, and stops at one of another kind that overlaps
	// the box, since joining anything earlier would put the piece beneath it.
	for (size_t i = count; i > 0 && count - i < LookBack; --i) {
		Batch& batch = batches[i - 1];
		if (batch.kind == kind) {
			batch.min = glm::min(batch.min, min);
			batch.max = glm::max(batch.max, max);
			return batch.indices;
		}
		const bool apart = batch.max.x <= min.x || batch.max.y <= min.y || batch.min.x >= max.x || batch.min.y >= max.y;
		if (!apart) break;
	}
	if (count == batches.size()) batches.emplace_back();
	Batch& batch = batches[count++];
	batch.kind = kind;
	batch.min = min;
	batch.max = max;
	batch.indices.clear();
	return batch.indices;
}

void DrawBatches::End(DrawList& list) {
	static uint64_t lastVersion = 0;
	for (size_t i = 0; i < count; ++i) {
		const Batch& batch = batches[i];
		if (batch.indices.empty()) continue;
		list.batches.push_back({batch.kind.texture, batch.kind.clip, batch.kind.tint, uint32_t(list.indices.size()),
								uint32_t(batch.indices.size())});
		list.indices.insert(list.indices.end(), batch.indices.begin(), batch.indices.end());
	}
	// The counter is shared by all lists, so no two get the same version here.
	list.version = ++lastVersion;
}

} // namespace Torvella::Engine
