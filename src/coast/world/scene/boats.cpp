/*
 * Scatters boats over the sea once, adds the moored ones, then rocks and draws them each frame.
 * `boatNow` is worked out afresh from `boatBase` and the game clock, so no error builds up.
 */
#include "coast/world/scene/boats.h"

#include "coast/kit/coast_kit.h"
#include "coast/world/scenery.h"
#include "engine/core/clock.h"
#include "engine/render/graphics.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

Boats::Boats(const CoastLayout& layout)
	: boatBase(AtAnchor(layout)), boatNow(boatBase), mats{CoastKit::Mat("scafo", {0.96f, 0.96f, 0.94f}, 0.55f),
														  CoastKit::Mat("fascia_gozzo", {0.1f, 0.32f, 0.62f}, 0.5f),
														  CoastKit::Mat("bordo_gozzo", {0.45f, 0.3f, 0.17f}, 0.35f)} {}

static std::vector<Mat4> AtSea(const CoastLayout& layout) {
	constexpr size_t Most = 22;
	constexpr int Attempts = 600, Every = 25; // m of road between the points that are looked at
	constexpr float ClearM = 140;             // of the road
	const auto nearRoad = [&](Vec3 place) {
		for (size_t i = 0; i < layout.track->pts.size(); i += Every) {
			const Vec3 away = layout.track->pts[i] - place;
			if (away.x * away.x + away.z * away.z < ClearM * ClearM) return true;
		}
		return false;
	};
	std::vector<Mat4> boats;
	// The fixed seed gives the same boats for the same road. Places too near the road are dropped,
	// so 600 attempts may yield fewer than 22.
	Random rnd(77);
	for (int i = 0; i < Attempts && boats.size() < Most; ++i) {
		const float s = layout.length * rnd.NextFloat(), off = 160 + 1300 * rnd.NextFloat();
		Vec3 place = layout.track->Position(s) + layout.Right(s) * (float(layout.SeaAt(s)) * off);
		if (nearRoad(place)) continue;
		// Replaces the height taken over from the road; the hull sits slightly below the water at
		// 0.
		place.y = -0.3f;
		const float size = rnd.NextFloat() < 0.2f ? 1.7f : 1;
		boats.push_back(Compose(place, AngleAxis(360 * rnd.NextFloat(), Up), Vec3(size)));
	}
	return boats;
}

std::vector<Mat4> Boats::AtAnchor(const CoastLayout& layout) {
	std::vector<Mat4> boats = AtSea(layout);
	const std::vector<Mat4> moored = CoastBuilders::MooredBoats(layout);
	boats.insert(boats.end(), moored.begin(), moored.end());
	return boats;
}

void Boats::AnimateBoats(std::span<const Mat4> beachBoats) {
	const float t = float(Clock::GameTime());
	for (size_t i = 0; i < boatBase.size(); ++i) {
		const float n = float(i);
		// The index shifts the phase, so that neighbours do not move in step: at t = 0 boat 0 is
		// at its rest height and boat 1 almost 0.14 m above.
		const Vec3 heave = Up * 0.14f * std::sin(0.9f * t + 1.7f * n);
		const float pitch = 2.2f * std::sin(0.7f * t + 1.3f * n), roll = 3.4f * std::sin(0.55f * t + 0.7f * n);
		// Multiplied on the right, this turns a boat about its own axes; the heave on the left
		// acts along the world's vertical.
		const Mat4 rocking = glm::mat4_cast(AngleAxis(pitch, Engine::Right) * AngleAxis(roll, Forward));
		boatNow[i] = glm::translate(Mat4(1), heave) * boatBase[i] * rocking;
	}
	for (size_t sub = 0; sub < mats.size(); ++sub)
		for (const std::span<const Mat4> boats : {std::span<const Mat4>(boatNow), beachBoats})
			Graphics::DrawInstanced(CoastKit::Gozzo(), int(sub), mats[sub], boats, ShadowMode::Off);
}

} // namespace Torvella::AllodolaSim
