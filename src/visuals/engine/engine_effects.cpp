#include "visuals/engine/engine_effects.h"

#include "engine/core/clock.h"
#include "engine/core/random.h"
#include "simulation/running/engine_diagnostics.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella {

using namespace Engine;

// Smoke and vapour

namespace {

struct Smoke {
	float rate; // puffs a second
	Colour colour;
};

} // namespace

static Smoke SmokeOf(bool running, float throttle, const LiveEngineState& live) {
	const bool oily = live.oilSmoke || (live.afr > 0 && live.afr < 11.5f);
	const bool hot = live.chtC > 180 || live.afr > 14.5f;
	if (!running) return {0, {0, 0, 0, 0}};
	if (oily) return {40 + 70 * throttle, {0.88f, 0.88f, 0.88f, 0.75f}};
	if (hot) return {2, {0.8f, 0.8f, 0.82f, 0.1f}};
	if (live.coldStart) {
		const float cold = Clamp01((70 - live.chtC) / 50);
		return {(10 + 25 * throttle) * (0.3f + 0.7f * cold), {0.7f, 0.8f, 1, 0.35f * (0.4f + 0.6f * cold)}};
	}
	return {3 + 8 * throttle, {0.75f, 0.8f, 0.9f, 0.14f}};
}

/// A torn, thin veil. Many of them over each other make a haze; round discs would stay a string of beads.
static MaterialPtr Wisp() {
	constexpr int Size = 64;
	constexpr float Density = 0.85f; // at its thickest
	Bytes pixels;
	for (int y = 0; y < Size; ++y)
		for (int x = 0; x < Size; ++x) {
			const Vec2 at = (Vec2(x, y) + 0.5f) / (Size / 2.f) - 1.f;
			const float inside = Clamp01(1 - glm::dot(at, at));
			const float torn =
				0.65f * Noise(2 * at.x + 7, 3.5f * at.y + 5) + 0.35f * Noise(5 * at.x + 20, 8 * at.y + 20);
			const float opacity = Density * inside * inside * SmoothStep(0, 1, InverseLerp(0.2f, 0.8f, torn));
			pixels.insert(pixels.end(), {255, 255, 255, uint8_t(255 * opacity)}); // white: its colour is the diagnosis
		}
	const auto material = std::make_shared<Material>(Shader::Unlit(), "Fumo");
	material->Set("_BaseMap", Texture::Create("Fumo", Size, Size, pixels));
	material->Set("_Surface", 1.f);
	return material;
}

/// The same amount of smoke in so many thinner puffs that none is seen by itself.
static Smoke AsHaze(Smoke smoke) {
	constexpr float HazeRate = 60; // puffs a second
	if (smoke.rate <= 0 || smoke.rate >= HazeRate) return smoke;
	return {HazeRate, smoke.colour.WithAlpha(smoke.colour.a * smoke.rate / HazeRate)};
}

static ParticleEmitter& AddEmitter(std::string_view name, Node& parent, float lifetime, float startSize,
								   float endSize) {
	ParticleEmitter& emitter = Node::Create(name, &parent).Add<ParticleEmitter>();
	emitter.lifetime = lifetime;
	emitter.startSize = startSize;
	emitter.endSize = endSize;
	emitter.startSpeed = 0.6f;
	emitter.gravity = -0.02f;
	emitter.material = Wisp();
	return emitter;
}

void EngineVFXController::AddEmitters() {
	if (!smoke) smoke = AddEmitter("FumoScarico", exhaustTip ? *exhaustTip : node(), 1.6f, 0.08f, 0.45f);
	if (!steam) {
		steam = AddEmitter("VaporeTesta", cylinderHead ? *cylinderHead : node(), 0.9f, 0.05f, 0.25f);
		steam->shape = ParticleEmitter::Shape::Sphere;
		steam->radius = 0.05f;
		steam->startColour = {0.95f, 0.95f, 0.95f, 0.25f};
	}
}

// The end of the exhaust pipe

/// How far a world box reaches from its middle along a direction.
static float Reach(const Box& box, Vec3 direction) { return glm::dot(box.Size() / 2.f, glm::abs(direction)); }

/// The renderer that ends furthest back; null when no exhaust is shown.
static const MeshRenderer* TailPipe(Node& scooter) {
	const MeshRenderer* last = nullptr;
	float lastZ = INFINITY;
	if (const Node* exhaust = scooter.Find("Scarico_Artigianale_Telaio", Node::Which::ActiveOnly))
		for (const MeshRenderer* renderer : exhaust->AllBelow<MeshRenderer>(Node::Which::ActiveOnly)) {
			if (!renderer->Shown()) continue;
			const Box box = renderer->Bounds();
			const float z = scooter.ToLocal(box.Centre()).z - Reach(box, scooter.ForwardAxis());
			if (z < lastZ) last = renderer, lastZ = z;
		}
	if (last) return last;
	const Node* stock = scooter.Find("ALD_terminale_scarico", Node::Which::ActiveOnly);
	const MeshRenderer* renderer = stock ? stock->Get<MeshRenderer>() : nullptr;
	return renderer && renderer->Shown() ? renderer : nullptr;
}

/// The middle of those points that lie in a slice along z, and near an axis.
static bool MiddleOf(const std::vector<Vec3>& points, float fromZ, float toZ, Vec2 axis, float radius, Vec3& middle) {
	Vec3 sum{0};
	int count = 0;
	for (const Vec3 point : points) {
		if (point.z <= fromZ || point.z >= toZ || glm::distance(Vec2(point), axis) >= radius) continue;
		sum += point;
		++count;
	}
	if (count) middle = sum / float(count);
	return count > 2;
}

/// Moves the tip into the mouth of the pipe, looking out along it.
static void PlaceTip(Node& tip) {
	Node* scooter = tip.Parent();
	const MeshRenderer* pipe = scooter ? TailPipe(*scooter) : nullptr;
	if (!pipe) return;
	const Vec3 ahead = scooter->ForwardAxis();
	Vec3 position = pipe->Bounds().Centre() - ahead * Reach(pipe->Bounds(), ahead);
	Vec3 direction = 0.12f * scooter->UpAxis() - ahead;

	if (pipe->GetMesh() && !pipe->GetMesh()->vertices.empty()) {
		const Mat4 toScooter = scooter->WorldInverse() * pipe->node().World();
		std::vector<Vec3> points;
		points.reserve(pipe->GetMesh()->vertices.size());
		float rear = INFINITY;
		for (const Vec3 vertex : pipe->GetMesh()->vertices) {
			points.push_back(TransformPoint(toScooter, vertex));
			rear = std::min(rear, points.back().z);
		}
		// The mouth, and a ring a little further in: the line through both is the pipe's axis.
		Vec3 mouth{0}, ring{0};
		MiddleOf(points, -INFINITY, rear + 0.004f, Vec2(0), INFINITY, mouth);
		position = scooter->ToWorld(mouth);
		const bool round = MiddleOf(points, rear + 0.025f, rear + 0.045f, Vec2(mouth), 0.035f, ring);
		const Vec3 outwards = mouth - ring;
		if (round && outwards.z < 0 && glm::dot(outwards, outwards) > 1e-6f)
			direction = scooter->DirectionToWorld(Normalise(outwards));
	}
	tip.SetPose(position, LookRotation(direction, scooter->UpAxis()));
}

// Vibration

void EngineVFXController::Shake(float amplitude) {
	if (!vibrateTarget) return;
	if (shaken.Get() != vibrateTarget.Get()) {
		shaken = vibrateTarget;
		shakenRest = vibrateTarget->LocalPosition();
	}
	vibrateTarget->SetLocalPosition(shakenRest + amplitude * Random::Shared().InSphere());
}

// The kick-start lever

void EngineVFXController::KickstartStroke() { Swing(85, 0.55f); }
void EngineVFXController::KickstartRecoil() { Swing(-18, 0.35f); }

void EngineVFXController::Swing(float degrees, float seconds) {
	if (!kickstarter) {
		swingLeft = 0;
		if (Node* lever = node().Root().Find("ALD_pedale_avviamento")) kickstarter = *lever;
	}
	if (!kickstarter) return;
	Node& lever = *kickstarter;
	if (swingLeft <= 0) leverRest = lever.LocalRotation();

	// Its shaft lies across the scooter. Which way is down shows by trying.
	const Vec3 across = (vibrateTarget ? *vibrateTarget : node().Root()).RightAxis();
	leverAxis = lever.Parent() ? lever.Parent()->DirectionToLocal(across) : across;
	const auto heightAt = [&](float angle) {
		lever.SetLocalRotation(AngleAxis(angle, leverAxis) * leverRest);
		return VehicleVisual::RendBounds(lever).Centre().y;
	};
	const float down = heightAt(10) > heightAt(-10) ? -1 : 1;
	lever.SetLocalRotation(leverRest);
	leverDegrees = down * degrees;
	swingSeconds = swingLeft = seconds;
}

void EngineVFXController::MoveLever() {
	if (!kickstarter || swingLeft <= 0) return;
	swingLeft -= Clock::FrameTime();
	const float out = std::sin(Pi * Clamp01(swingLeft / swingSeconds)); // and back again
	kickstarter->SetLocalRotation(swingLeft > 0 ? AngleAxis(out * leverDegrees, leverAxis) * leverRest : leverRest);
}

// Every frame

void EngineVFXController::Apply(bool running, float rpm, float redline, float throttle, const LiveEngineState& live,
								float crankBalance) {
	AddEmitters();
	const float speed = Clamp01(rpm / std::max(redline, 1.f));
	const Smoke now = AsHaze(SmokeOf(running, throttle, live));
	smoke->rate = now.rate;
	smoke->startColour = now.colour;
	smoke->startSpeed = 0.5f + 2.5f * throttle * speed;
	steam->rate = running && live.chtC > 180 ? 6 + 0.4f * (live.chtC - 180) : 0;

	// Forces of the crankshaft grow with the square of its speed.
	Shake(running ? (1 + 0.5f * throttle) * 0.0015f * speed * speed * crankBalance * vibrationScale : 0);
	if (exhaustTip && Clock::GameTime() >= nextTipCheck) {
		nextTipCheck = Clock::GameTime() + 1;
		PlaceTip(*exhaustTip);
	}
	MoveLever();
}

} // namespace Torvella
