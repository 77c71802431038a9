/*
 * Cuts the cost of drawing riders according to their distance from the main camera. Collect()
 * sorts a rider's renderers by size and remembers their own shadows and meshes; Apply() then hides
 * parts, drops shadows and swaps meshes for a level from 0, near, to 3, far. OnLateFrame() picks
 * the level anew every 0.2 s, while the player's own scooter stays at 0. After a change of look
 * Collect() has to run again, or the remembered meshes are out of date.
 */
#include "racing/race/rider_detail.h"

#include "engine/core/clock.h"
#include "engine/core/resources.h"
#include "engine/render/camera.h"
#include "engine/render/effects.h"
#include "engine/render/graphics.h"
#include "engine/render/model.h"
#include "racing/ride/road_controller.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

enum Size { Small, Medium, Large };
constexpr float SmallBelowM = 0.09f, MediumBelowM = 0.28f; // length of the bounding box's diagonal
// The level is the number of limits reached: at 30 m, 8 and 25 are passed, which gives level 2.
// The limits must rise for that count to be right.
constexpr float LevelFromM[] = {8, 25, 60};                // distance from the camera at which level 1, 2, 3 begins
constexpr int FarFromLevel = 2;                            // with fewer triangles
constexpr double CheckEvery = 0.2;                         // s
constexpr const char* Marker = "Segnaposto";

bool IsEffect(const Renderer& renderer) {
	return dynamic_cast<const ParticleEmitter*>(&renderer) || dynamic_cast<const LineRenderer*>(&renderer);
}

// Small parts are drawn at level 0 only, medium ones up to level 1, large ones at every level.
bool Drawn(int size, int level) { return level == 0 || size == Large || (size == Medium && level == 1); }

// Large parts cast shadows up to level 2, medium ones only at level 0 and only on rivals.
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
	// Must come before the list is cleared. Otherwise a second call would store a shadow that
	// Apply() switched off, or the far mesh, as the part's own look, and it could never be
	// restored.
	for (const Part& part : parts) { // what was changed here isn't the renderer's own look
		if (!part.r) continue;
		part.r->castShadows = part.shadow;
		Wear(*part.r, part.near);
	}
	parts.clear();
	for (Renderer* renderer : node().AllBelow<Renderer>()) {
		if (IsEffect(*renderer)) continue;
		// The marker never enters the list, so no level hides it; it just loses its shadow.
		if (renderer->node().name == Marker) {
			renderer->castShadows = ShadowMode::Off;
			continue;
		}
		const float diagonal = glm::length(renderer->MeshBounds().Size());
		const int size = diagonal < SmallBelowM ? Small : diagonal < MediumBelowM ? Medium : Large;
		parts.push_back({*renderer, size, renderer->castShadows, {}, {}});
	}
	if (!player) AddFarLooks();
	// No level equals -1, so Apply() can't return early and the new parts are really set. A rival
	// starts with the least detail until a check measures his distance.
	level = -1;
	Apply(player ? 0 : 3);
}

/// The scooter's model has a second version for the distance, with the same nodes. Some of them are empty there.
void RiderLod::AddFarLooks() {
	const auto* rider = node().Get<AllodolaRoadController>();
	const std::string name(DetailedModelFor(rider && rider->build ? rider->build->vehicle.get() : nullptr));
	const ModelPtr model = name.empty() ? nullptr : Resources::Load<Model>("Models/" + name + "_far");
	if (!model) return;
	for (Part& part : parts) {
		const auto* renderer = dynamic_cast<const MeshRenderer*>(part.r.Get());
		const auto far = std::ranges::find(model->parts, part.r->node().name, &Model::Part::name);
		if (!renderer || far == model->parts.end()) continue;
		// A node that is empty in the far model would have nothing to replace it, so a large part
		// is lowered to medium and disappears from level 2 on, where the far meshes are worn.
		if (!far->mesh) {
			part.size = std::min<int>(part.size, Medium);
		} else {
			part.near = {renderer->GetMesh(), renderer->Materials()};
			part.far = {far->mesh, far->materials};
			Graphics::Prepare(*far->mesh);
		}
	}
}

void RiderLod::Wear(Renderer& renderer, const Look& look) {
	// An empty look changes nothing, so parts without a far version keep their mesh at every
	// level.
	auto* worn = look.mesh ? dynamic_cast<MeshRenderer*>(&renderer) : nullptr;
	if (!worn || worn->GetMesh() == look.mesh) return;
	worn->SetMesh(look.mesh);
	worn->SetMaterials(look.materials);
}

void RiderLod::Apply(int newLevel) {
	if (newLevel == level) return;
	level = newLevel;
	for (const Part& part : parts) {
		// A renderer may be gone since Collect(); its handle is then empty.
		if (!part.r) continue;
		part.r->forcedOff = !Drawn(part.size, level);
		part.r->castShadows = Casts(part.size, level, player) ? part.shadow : ShadowMode::Off;
		Wear(*part.r, level >= FarFromLevel ? part.far : part.near);
	}
}

void RiderLod::OnLateFrame() {
	// Unscaled time keeps the checks going at the same pace when the game's time is slowed or
	// stopped.
	if (Clock::UnscaledTime() < next) return;
	next = Clock::UnscaledTime() + CheckEvery;
	const Camera* camera = Camera::Main();
	if (!camera) return;
	const float distance = glm::distance(camera->node().Position(), node().Position());
	Apply(player ? 0 : int(std::ranges::count_if(LevelFromM, [&](float from) { return distance >= from; })));
}

} // namespace Torvella::AllodolaSim
