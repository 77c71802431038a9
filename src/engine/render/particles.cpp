/*
 * Makes, moves and draws short-lived particles that fly freely in world space once born.
 * OnLateFrame ages the living, drops the expired and then has Birth add those that fell due during
 * the frame. While the emitter is enabled, the render world calls Show, which turns the particles
 * into quads facing the viewer. OnDisable ends that and empties the list.
 */
#include "engine/core/clock.h"
#include "engine/core/random.h"
#include "engine/render/effects.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

struct ParticleEmitter::Live {
	struct Particle {
		Vec3 position, velocity;
		float age, lifetime; // s
		float startSize, endSize, gravity;
		Colour colour;
	};
	std::vector<Particle> particles;
	float due = 0; // of the next particle, 0..1
	Random random{1};
};

ParticleEmitter::ParticleEmitter() : live(std::make_unique<Live>()) { castShadows = ShadowMode::Off; }
ParticleEmitter::~ParticleEmitter() = default;

void ParticleEmitter::OnEnable() {
	RenderWorld::Get().AddEffect(*this, [this](EffectView& view) { Show(view); });
}
void ParticleEmitter::OnDisable() {
	RenderWorld::Get().RemoveEffect(*this);
	Clear();
}

int ParticleEmitter::LiveCount() const { return int(live->particles.size()); }
void ParticleEmitter::Clear() { live->particles.clear(); }

void ParticleEmitter::Birth(float age) {
	Random& random = live->random;
	const float turn = random.Range(0.f, 2 * Pi);
	Vec3 place, direction;
	if (shape == Shape::Sphere) {
		place = random.InSphere();
		direction = Normalise(place);
		if (direction == Vec3(0)) direction = Up;
	} else {
		const Vec3 out{std::cos(turn), std::sin(turn), 0};
		// The square root spreads births evenly over the disc, whose outer rings have more area. A
		// draw of 0.25 gives away 0.5: half the radius out, tilted by half of coneAngle.
		const float away = std::sqrt(random.NextFloat()), angle = coneAngle * DegToRad * away;
		place = out * away;
		direction = Forward * std::cos(angle) + out * std::sin(angle);
	}
	const Vec3 velocity = node().DirectionToWorld(direction) * startSpeed;
	// The place is the one reached after flying for `age` seconds, so that births within one long
	// frame do not clump. The floor of 0.01 s keeps Show from dividing by zero.
	live->particles.push_back({node().Position() + node().DirectionToWorld(place) * radius + velocity * age, velocity,
							   age, std::max(lifetime, 0.01f), startSize, endSize, gravity, startColour});
}

void ParticleEmitter::OnLateFrame() {
	const float seconds = Clock::FrameTime();
	for (auto& particle : live->particles) {
		particle.age += seconds;
		particle.velocity.y -= 9.81f * particle.gravity * seconds;
		particle.position += particle.velocity * seconds;
	}
	std::erase_if(live->particles, [](const auto& particle) { return particle.age >= particle.lifetime; });

	if (!(rate > 0)) return;
	live->due += rate * seconds;
	// With rate 10 and a frame of 0.25 s, due rises from 0 to 2.5: two births, aged 0.15 s and
	// 0.05 s, and 0.5 is left over. Births beyond maxCount are dropped, not saved up.
	for (; live->due >= 1; live->due -= 1)
		if (LiveCount() < maxCount) Birth((live->due - 1) / rate);
}

Box ParticleEmitter::MeshBounds() const {
	Box box;
	for (const auto& particle : live->particles)
		box.Add(Box::FromCentre(particle.position, Vec3(std::max(particle.startSize, particle.endSize))));
	return box;
}

/// White, soft towards its edge.
static const MaterialPtr& SoftDisc() {
	static const MaterialPtr disc = [] {
		constexpr int Size = 64;
		Bytes pixels;
		for (int y = 0; y < Size; ++y)
			for (int x = 0; x < Size; ++x) {
				const Vec2 at = (Vec2(x, y) + 0.5f) / (Size / 2.f) - 1.f;
				// 1 in the middle, 0 from the rim outwards; squared, half way out keeps 0.75 *
				// 0.75 = 0.56 of the alpha.
				const float inside = Clamp01(1 - glm::dot(at, at));
				pixels.insert(pixels.end(), {255, 255, 255, uint8_t(255 * inside * inside)});
			}
		auto material = std::make_shared<Material>(Shader::Unlit(), "Soft disc");
		material->Set("_BaseMap", Texture::Create("Soft disc", Size, Size, pixels));
		material->Set("_Surface", 1.f);
		return material;
	}();
	return disc;
}

void ParticleEmitter::Show(EffectView& view) const {
	const Material& look = material ? *material : *SoftDisc();
	for (const auto& particle : live->particles) {
		const float part = particle.age / particle.lifetime, size = Lerp(particle.startSize, particle.endSize, part);
		const Mat4 matrix(Vec4(view.right * size, 0), Vec4(view.up * size, 0), Vec4(view.forward * size, 0),
						  Vec4(particle.position, 1));
		view.Add(*Mesh::Quad(), 0, look, matrix, particle.colour.WithAlpha(particle.colour.a * (1 - part)));
	}
}

} // namespace Torvella::Engine
