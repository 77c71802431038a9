#include "racing/race/rider_detail.h"

#include "engine/core/clock.h"
#include "engine/render/camera.h"
#include "engine/render/effects.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

enum Size { Small, Medium, Large };
constexpr float SmallBelowM = 0.09f, MediumBelowM = 0.28f; // length of the bounding box's diagonal
constexpr float LevelFromM[] = {8, 25, 60};                // distance from the camera at which level 1, 2, 3 begins
constexpr double CheckEvery = 0.2;                         // s
constexpr const char* Marker = "Segnaposto";

bool IsEffect(const Renderer& renderer) {
	return dynamic_cast<const ParticleEmitter*>(&renderer) || dynamic_cast<const LineRenderer*>(&renderer);
}

bool Drawn(int size, int level) { return level == 0 || size == Large || (size == Medium && level == 1); }

bool Casts(int size, int level, bool player) {
	return (size == Large && level < 3) || (size == Medium && level == 0 && !player);
}

} // namespace

RiderLod& RiderLod::Attach(Node& rider, bool player) {
	RiderLod& lod = rider.GetOrAdd<RiderLod>();
	lod.player = player;
	lod.Collect();
	return lod;
}

void RiderLod::Collect() {
	for (const Part& part : parts) // what was switched off here isn't the renderer's own mode
		if (part.r) part.r->castShadows = part.shadow;
	parts.clear();
	for (Renderer* renderer : node().AllBelow<Renderer>()) {
		if (IsEffect(*renderer)) continue;
		if (renderer->node().name == Marker) {
			renderer->castShadows = ShadowMode::Off;
			continue;
		}
		const float diagonal = glm::length(renderer->MeshBounds().Size());
		const int size = diagonal < SmallBelowM ? Small : diagonal < MediumBelowM ? Medium : Large;
		parts.push_back({*renderer, size, renderer->castShadows});
	}
	level = -1;
	Apply(player ? 0 : 3);
}

void RiderLod::Apply(int newLevel) {
	if (newLevel == level) return;
	level = newLevel;
	for (const Part& part : parts) {
		if (!part.r) continue;
		part.r->forcedOff = !Drawn(part.size, level);
		part.r->castShadows = Casts(part.size, level, player) ? part.shadow : ShadowMode::Off;
	}
}

void RiderLod::OnLateFrame() {
	if (Clock::UnscaledTime() < next) return;
	next = Clock::UnscaledTime() + CheckEvery;
	const Camera* camera = Camera::Main();
	if (!camera) return;
	const float distance = glm::distance(camera->node().Position(), node().Position());
	Apply(player ? 0 : int(std::ranges::count_if(LevelFromM, [&](float from) { return distance >= from; })));
}

} // namespace Torvella::AllodolaSim
