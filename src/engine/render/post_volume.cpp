/*
 * Works out which picture effects hold at a given place. Enabled volumes stand in a shared list;
 * At starts from a full set of default values and blends the volumes in by rising priority, each
 * with the share that ShareAt gives it for the place. Blend goes field by field, so a volume
 * changes just what it sets. A new effect field needs a line in Blend and a default in
 * WithoutVolumes.
 */
#include "engine/render/post_volume.h"

namespace Torvella::Engine {

static std::vector<PostVolume*>& Volumes() {
	static std::vector<PostVolume*> volumes;
	return volumes;
}

void PostVolume::OnEnable() { Volumes().push_back(this); }
void PostVolume::OnDisable() { std::erase(Volumes(), this); }

template <class T>
static void Mix(std::optional<T>& value, const std::optional<T>& other, float share) {
	// Unset fields of `other` leave the value alone, and an unset value takes the other whole
	// whatever the share. Otherwise 0 moving towards 2 with share 0.25 becomes 0.5.
	if (!other) return;
	if constexpr (std::is_same_v<T, bool> || std::is_enum_v<T>)
		value = other; // nothing lies between
	else if constexpr (std::is_same_v<T, Vec4>)
		value = value ? *value + (*other - *value) * share : *other;
	else
		value = value ? Lerp(*value, *other, share) : *other;
}

void PostEffects::Blend(const PostEffects& other, float share) {
	// Must stop here at share 0, since Mix would still switch flags and enums over completely.
	if (!(share > 0)) return;
	const auto mix = [&](auto PostEffects::*field) { Mix(this->*field, other.*field, share); };
	mix(&PostEffects::toneMapping);
	for (const auto field :
		 {&PostEffects::exposure, &PostEffects::contrast, &PostEffects::saturation, &PostEffects::temperature,
		  &PostEffects::tint, &PostEffects::bloomThreshold, &PostEffects::bloomIntensity, &PostEffects::bloomScatter,
		  &PostEffects::vignette, &PostEffects::vignetteSmoothness, &PostEffects::grain, &PostEffects::focusEnd,
		  &PostEffects::focusBlurry, &PostEffects::focusRadius, &PostEffects::motionBlur})
		mix(field);
	for (const auto field : {&PostEffects::filter, &PostEffects::bloomTint, &PostEffects::vignetteColour}) mix(field);
	for (const auto field : {&PostEffects::lift, &PostEffects::gamma, &PostEffects::gain}) mix(field);
	mix(&PostEffects::depthOfField);
}

static PostEffects WithoutVolumes() {
	PostEffects effects;
	effects.toneMapping = PostEffects::ToneMapping::Neutral;
	effects.exposure = effects.contrast = effects.saturation = effects.temperature = effects.tint = 0;
	effects.filter = effects.bloomTint = Colour{1, 1, 1};
	effects.lift = effects.gamma = effects.gain = Vec4(1, 1, 1, 0);
	effects.bloomThreshold = 1;
	effects.bloomIntensity = 0;
	effects.bloomScatter = 0.7f;
	effects.vignette = effects.grain = effects.motionBlur = 0;
	effects.vignetteSmoothness = 0.3f;
	effects.vignetteColour = Colour{0, 0, 0};
	effects.depthOfField = false;
	effects.focusEnd = 10;
	effects.focusBlurry = 30;
	effects.focusRadius = 1;
	return effects;
}

/// How much of a volume's effects reaches a place.
static float ShareAt(const PostVolume& volume, Vec3 eye) {
	float share = Clamp01(volume.weight);
	if (!volume.boxSize) return share;
	// The nearest point of the box is found along the node's axes, but the distance is measured in
	// the world, so the node's scale does not distort blendDistance. At 3 m outside with
	// blendDistance 6 and weight 0.8, the share is 0.8 * 0.5 = 0.4.
	const Vec3 own = volume.node().ToLocal(eye), half = *volume.boxSize * 0.5f;
	const float away = glm::length(volume.node().ToWorld(glm::clamp(own, -half, half)) - eye);
	return away <= 1e-4f ? share : share * Clamp01(1 - away / std::max(volume.blendDistance, 1e-4f));
}

PostEffects PostEffects::At(Vec3 eye) {
	static const PostEffects none = WithoutVolumes();
	std::vector<const PostVolume*> volumes(Volumes().begin(), Volumes().end());
	// Sorts a copy, leaving the list in order of enabling. Stable, so among equal priorities the
	// volume enabled last is blended last and wins.
	std::stable_sort(volumes.begin(), volumes.end(),
					 [](const PostVolume* a, const PostVolume* b) { return a->priority < b->priority; });
	PostEffects effects = none;
	for (const PostVolume* volume : volumes) effects.Blend(volume->effects, ShareAt(*volume, eye));
	return effects;
}

} // namespace Torvella::Engine
