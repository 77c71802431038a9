/*
 * Darkens the surroundings as the road position moves into a tunnel and lets a few lamps follow
 * along. `Shine` derives one blend from the depth inside, moves it gradually, and passes it on to
 * ambient light, reflections, sun and exposure. The lamps are a small fixed set, moved to the
 * nearest places under the vault instead of one light for each place.
 */
#include "coast/world/scene/tunnel_light.h"

#include "engine/render/light_colour.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

TunnelLight::TunnelLight(const CoastLayout& layout, Light& sun, Node& parent, QualityPreset quality)
	: layout(layout), sun(sun), evening(Environment::Current()) {
	for (const CoastLayout::Zone& zone : layout.zones)
		if (zone.kind == ZoneKind::Tunnel) tunnelRanges.push_back({zone.from, zone.to});

	const int count = quality == QualityPreset::MobilePerformance ? 4 : 8;
	for (int i = 0; i < count; ++i) {
		Light& lamp = Node::Create("Luce_galleria_" + std::to_string(i), &parent).Add<Light>();
		lamp.type = Light::Type::Point;
		lamp.range = 17.5f;
		lamp.intensity = 2.6f;
		lamp.colour = {1, 0.64f, 0.3f};
		lamp.SetEnabled(false);
		tunnelLights.push_back(lamp);
	}

	constexpr float EyesOpen = 1.7f; // stops; of the light outside a tenth is left
	PostVolume& sight = Node::Create("Occhi_galleria", &parent).Add<PostVolume>();
	sight.priority = 21; // above the evening's
	// Builds on the exposure that already holds at the parent's position, or on 0 where there is
	// none.
	sight.effects.exposure = PostEffects::At(parent.Position()).exposure.value_or(0) + EyesOpen;
	sight.weight = 0;
	eyes = sight;
}

void TunnelLight::Shine(float s, float frameTime) {
	constexpr float Mouth = 4, DarkAfter = 30, SeenFrom = 60; // m
	constexpr float PerS = 1.5f;
	float target = 0;
	const Tunnel* near = nullptr;
	for (const Tunnel& tunnel : tunnelRanges) {
		// Distance to the nearer mouth, negative outside. In a tunnel from 100 to 300, s = 115
		// gives 15 and so half the darkness; from 30 m inside it is complete.
		const float inside = std::min(s - tunnel.from, tunnel.to - s);
		if (inside > Mouth) target = std::max(target, Clamp01(inside / DarkAfter));
		if (inside > -SeenFrom) near = &tunnel;
	}
	// At 1.5 a second, a full change takes two thirds of a second, which also smooths the step at
	// `Mouth`.
	tunnelBlend = MoveTowards(tunnelBlend, target, PerS * frameTime);
	Dim();
	PlaceLamps(near, s);
}

/// A share of the light, which the screen shows as more than that share of the colour.
static Colour Dimmed(const Colour& colour, float share) {
	const auto dim = [share](float display) { return ToDisplay(ToLight(display) * share); };
	return {dim(colour.r), dim(colour.g), dim(colour.b), colour.a};
}

void TunnelLight::Dim() const {
	constexpr Colour LampLight{0.3f, 0.22f, 0.14f};
	// At full blend 0.16 of the ambient light is left, and the sun falls from 1.55 to 0.35.
	const float share = 1 - 0.84f * tunnelBlend;
	Environment& air = Environment::Current();
	air.ambientSky = Dimmed(evening.ambientSky, share);
	air.ambientEquator = Lerp(Dimmed(evening.ambientEquator, share), LampLight, tunnelBlend / 2);
	air.ambientGround = Dimmed(evening.ambientGround, share);
	air.reflectionIntensity = evening.reflectionIntensity * share; // metal mirrors the sky
	if (sun) sun->intensity = 1.55f - 1.2f * tunnelBlend;
	if (eyes) eyes->weight = tunnelBlend;
}

void TunnelLight::PlaceLamps(const Tunnel* near, float s) const {
	constexpr float ApartM = 12, Margin = 2, Aside = 5.2f, Above = 4.1f; // as the lamps under the vault hang
	for (size_t i = 0; i < tunnelLights.size(); ++i) {
		Light* lamp = tunnelLights[i].Get();
		if (!lamp) continue;
		float at = -1;
		if (near) {
			const float first = std::ceil((near->from + Margin) / ApartM);
			// Places are multiples of 12 m along the road. From 100 to 300, `first` is 9; at s =
			// 200 `nearest` is 17, and eight lamps stand in pairs at 192, 204, 216 and 228.
			const float nearest = first + float(RoundToInt(s / ApartM - first));
			at = ApartM * (nearest + float(i / 2) - float(tunnelLights.size() / 4 - 1));
		}
		// Places too close to a mouth or beyond it stay dark, so near the ends fewer lamps are
		// lit.
		const bool on = near && at >= near->from + Margin && at <= near->to - Margin;
		if (on) lamp->node().SetPosition(layout.track->Position(at, i % 2 ? -Aside : Aside) + Up * Above);
		if (lamp->Enabled() != on) lamp->SetEnabled(on);
	}
}

} // namespace Torvella::AllodolaSim
