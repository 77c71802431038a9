#pragma once

#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

/// Leaves small parts and shadows of distant riders undrawn, and draws the rest of a rival with fewer triangles.
class RiderLod final : public Engine::Component {
public:
	static constexpr int LateOrder = 400; // after the scenery
	static RiderLod& Attach(Engine::Node& rider, bool player);
	void Collect(); // again after the rider's look has changed
	void Apply(int level);

	void OnLateFrame() override;

private:
	struct Look {
		Engine::MeshPtr mesh;
		std::vector<Engine::MaterialPtr> materials;
	};
	struct Part {
		Engine::Handle<Engine::Renderer> r;
		int size; // 0 = small, 1 = medium, 2 = large
		Engine::ShadowMode shadow;
		Look near, far; // empty = it looks the same from everywhere
	};
	void AddFarLooks();
	static void Wear(Engine::Renderer& renderer, const Look& look);

	std::vector<Part> parts;
	bool player = false;
	double next = 0; // unscaled s
	int level = -1;
};

} // namespace Torvella::AllodolaSim
