/*
 * Picks the lamps that matter most to a view and turns the rest into ambient light. Choose sets
 * the sun apart, scores the others by the light they bring to points ahead of the camera, has
 * Change update `kept`, then splits the light of these lamps between themselves and the block's
 * ambient colours. `kept` lasts from call to call and a call fades by one frame's time, so calling
 * twice a frame fades twice as fast.
 */
#include "engine/render/view/few_lamps.h"

#include "engine/core/clock.h"
#include "engine/render/light_colour.h"

namespace Torvella::Engine {

/// Before another lamp takes a place, it must light so much more.
static constexpr float ClearlyMore = 1.4f;
static constexpr float FadeS = 0.5f;
/// How far from the camera lies what it looks at; all of them count.
static constexpr float LooksAtM[] = {1.2f, 2.5f, 5};

bool LampInView::IsSun(const Sight& sight) const {
	return light->type == Light::Type::Directional && sight.shadows && light->shadows && light->shadowStrength > 0;
}

/// How much of the lamp's light arrives; see lighting.glsl.
static float Arriving(const LampInView& lamp, Vec3 toLamp) {
	const Light& light = *lamp.light;
	if (light.type == Light::Type::Directional) return 1;
	// The floor of 0.05 keeps a lamp close by finite. At 5 m with a range of 10, `part` is 0.25,
	// `fade` 0.9375, and a point light gives 0.88 / 25 = 0.035; from the range on it gives 0.
	const float squared = std::max(glm::dot(toLamp, toLamp), 0.05f), part = squared / (light.range * light.range);
	const float fade = Clamp01(1 - part * part);
	if (light.type == Light::Type::Point) return fade * fade / squared;
	const float outer = std::cos(std::clamp(light.outerAngle, 0.1f, 179.f) * DegToRad / 2);
	const float inner = std::cos(std::clamp(light.innerAngle, 0.f, 178.f) * DegToRad / 2);
	const float along = glm::dot(-toLamp, lamp.direction) / std::sqrt(squared);
	const float cone = Clamp01((along - outer) / std::max(inner - outer, 1e-3f));
	return fade * fade * cone * cone / squared;
}

/// What reaches surfaces there that look up, aside and down.
static Vec3 AirOf(const LampInView& lamp, const Sight& sight) {
	Vec3 air(0);
	for (const float distance : LooksAtM) {
		const bool directional = lamp.light->type == Light::Type::Directional;
		const Vec3 toLamp = directional ? -lamp.direction : lamp.position - sight.eye - sight.forward * distance;
		const Vec3 from = Normalise(toLamp);
		// A level lamp gives 1 / Pi = 0.32 here, one straight above 0.
		const float aside = std::sqrt(std::max(1 - from.y * from.y, 0.f)) / Pi; // the mean all around
		air += Arriving(lamp, toLamp) * Vec3(std::max(from.y, 0.f), aside, std::max(-from.y, 0.f));
	}
	return air * lamp.light->intensity / float(std::size(LooksAtM));
}

float FewLamps::ShareOf(const LampInView& lamp) const {
	const auto known = std::ranges::find(kept, lamp.light->id, &Kept::id);
	return known == kept.end() ? 0 : known->share;
}

void FewLamps::Change(const std::vector<LampInView>& byScore) {
	const auto rank = [&](const Kept& one) {
		return std::ranges::find(byScore, one.id, [](const LampInView& lamp) { return lamp.light->id; }) -
			   byScore.begin();
	};
	std::erase_if(kept, [&](const Kept& one) { return size_t(rank(one)) == byScore.size(); });
	const float step = kept.empty() ? 1 : Clock::FrameTime() / FadeS; // at once in a new scene
	// Lamps that fade out keep their place until they reach 0, so a newcomer may have to wait for
	// one. Frames of 0.1 s change a share by 0.2.
	for (Kept& one : kept) one.share += size_t(rank(one)) < Most ? step : -step;
	std::erase_if(kept, [](const Kept& one) { return one.share <= 0; });
	for (size_t i = 0; i < std::min(Most, byScore.size()) && kept.size() < Most; ++i)
		if (ShareOf(byScore[i]) == 0) kept.push_back({byScore[i].light->id, step});
	for (Kept& one : kept) one.share = std::min(one.share, 1.f);
}

void FewLamps::Choose(const Sight& sight, std::vector<LampInView>& lamps, ViewBlock& block) {
	const auto sun = std::ranges::find_if(lamps, [&](const LampInView& lamp) { return lamp.IsSun(sight); });
	std::optional<LampInView> apart;
	if (sun != lamps.end()) {
		apart = *sun;
		lamps.erase(sun);
	}
	for (LampInView& lamp : lamps) {
		const Vec3 air = AirOf(lamp, sight);
		// A kept lamp of 1.0 counts as 1.4: a rival of 1.3 doesn't outrank it, one of 1.5 does.
		lamp.score = (air.x + air.y + air.z) * (ShareOf(lamp) > 0 ? ClearlyMore : 1);
	}
	std::ranges::stable_sort(lamps, std::greater(), &LampInView::score);
	Change(lamps);

	for (LampInView& lamp : lamps) {
		lamp.share = ShareOf(lamp);
		const Vec3 colour = Vec3(ToLight(lamp.light->colour)) * (1 - lamp.share), air = AirOf(lamp, sight);
		// With a share of 0.25, three quarters go to the air. This adds, so the block's ambient
		// colours must be set beforehand.
		block.ambientSky += Vec4(colour * air.x, 0);
		block.ambientSide += Vec4(colour * air.y, 0);
		block.ambientGround += Vec4(colour * air.z, 0);
	}
	std::erase_if(lamps, [](const LampInView& lamp) { return lamp.share == 0; });
	// The sun skipped the scoring and keeps its share; it now stands last.
	if (apart) lamps.push_back(*apart);
}

} // namespace Torvella::Engine
