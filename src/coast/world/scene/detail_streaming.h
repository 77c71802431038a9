#pragma once

#include "coast/world/scene/built_coast.h"
#include "ui_input/adaptation/quality_manager.h"

namespace Torvella::AllodolaSim {

/// Shows each piece of the coast in as much detail as its distance deserves, by switching renderers on and off.
class DetailStreaming {
public:
	DetailStreaming(BuiltCoast& coast, QualityPreset quality);

	/// A few times a second, or at once when forced. `eye`: from where the coast is seen.
	void StreamUpdate(Engine::Vec3 eye, bool force = false);
	/// A new chunk shows itself; with the last of its band, the whole band does.
	void StreamChunkBuilt(BuiltCoast::Chunk& chunk, Engine::Vec3 eye);
	static void SetOn(Engine::MeshRenderer* renderer, bool on); // null = nothing to do

private:
	void MergeBand(BuiltCoast::Band& band, int number);

	BuiltCoast& coast;
	float hdRadius;        // m
	double nextStream = 0; // unscaled s
};

} // namespace Torvella::AllodolaSim
