/*
 * Looks up the scooter's parts by name and hangs gloves, sleeves, speedometer and wind noise on
 * them. Build does it all once: the handlebar comes first, since the gloves become its children,
 * and the grip is measured before the gloves are shaped round it. What is to move later is kept as
 * a node with its pivot and axis. Missing grips or levers are left out, but without a handlebar
 * nothing is attached.
 */
#include "racing/helmet/helmet_rig.h"

#include "coast/kit/coast_kit.h"
#include "engine/core/random.h"
#include "racing/helmet/gloves.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

Box RB(const Node& node) {
	Box box;
	for (const Renderer* renderer : node.AllBelow<Renderer>()) box.Add(renderer->MeshBounds());
	// Without any mesh the box shrinks to a point at the node, so its centre can still be used.
	return box.Empty() ? Box::FromCentre(node.Position(), Vec3(0)) : box;
}

namespace {

/// From a box's centre to its side in that direction.
float Reach(const Box& box, Vec3 direction) { return glm::dot(glm::abs(direction), box.Size() * 0.5f); }

/// A lever turns about its bolt near its inner end. Positive angles pull its tip towards the rider.
Twist LeverTwist(Node& lever, Vec3 outward, Vec3 up, Vec3 fwd) {
	const Box box = RB(lever);
	// For a lever 20 cm long the bolt lies 9.2 cm inwards of the centre, 8 mm from the inner end,
	// and 1 cm forward.
	const Vec3 bolt = box.Centre() - outward * 0.92f * Reach(box, outward) + fwd * 0.01f, arm = box.Centre() - bolt;
	// A trial turn of 10 degrees shows which way the tip goes. Left and right levers point
	// opposite ways, so they need opposite axes.
	const bool movesForward = glm::dot(AngleAxis(10, up) * arm - arm, fwd) > 0;
	return {lever, bolt, movesForward ? -up : up};
}

MeshPtr UnitCylinder() {
	static const MeshPtr mesh = [] {
		MeshBuilder mb(1);
		// From the origin to 1 along z with radius 1: Place scales it by radius, radius and length
		// and relies on this.
		mb.Cylinder(0, Vec3(0), Forward, 1, 1, 12, true);
		return mb.ToMesh("Cilindro_unitario");
	}();
	return mesh;
}

/// Air that rushes past a helmet: noise of three depths, smoothed. It fades in and out, so that the loop has no click.
AudioClipPtr WindClip() {
	constexpr int Rate = 44100, Length = 3 * Rate, Fade = 2000;
	static const AudioClipPtr clip = [] {
		// A fixed seed, so the wind sounds the same in each run.
		Random random(4);
		std::vector<float> samples(Length);
		float a1 = 0, a2 = 0, s = 0, y = 0;
		for (float& sample : samples) {
			const float b = 2 * random.NextFloat() - 1;
			// Three running sums of the same noise that forget at different speeds, over about 20,
			// 333 and 67 samples. The slower it forgets, the deeper the rumble.
			a1 = 0.95f * a1 + 0.048056f * b;
			a2 = 0.997f * a2 + 0.029591f * b;
			s = 0.985f * s + 0.032534f * b;
			// The output moves 18 % of the way to the sum with each sample, which takes off the
			// hiss.
			y += (0.1848f * b + a1 + a2 + s - y) * 0.18f;
			sample = 0.9f * y;
		}
		// 2000 samples are about 45 ms. The first and the last sample both become 0, so the loop
		// joins without a jump.
		for (int i = 0; i < Fade; ++i) {
			samples[size_t(i)] *= float(i) / Fade;
			samples[size_t(Length - 1 - i)] *= float(i) / Fade;
		}
		return AudioClip::Create("Vento_casco", std::move(samples), Rate);
	}();
	return clip;
}

} // namespace

Node* RiderPOV::Rig::Find(std::string_view name) const { return rider->visual->node().Find(name); }

std::string RiderPOV::Rig::Build() {
	if (!rider || !rider->visual) return "";
	bar = rider->visual->handlebar ? rider->visual->handlebar.Get() : Find("ALD_cuffia_manubrio");
	Node *left = Find("ALD_manopola_sx"), *right = Find("ALD_manopola_dx");
	Node *clutch = Find("ALD_leva_sx"), *brake = Find("ALD_leva_dx");
	const Node* housing = Find("ALD_tachimetro");
	const std::string report = "manubrio " + (bar ? bar->name : "-") + ", manopole " +
							   (left && right ? "ok" : "mancanti") + ", leve " + (clutch && brake ? "ok" : "mancanti") +
							   ", tachimetro " + (housing ? "ok" : "mancante");
	// The report is put together before this, so that a missing handlebar is told as well.
	if (!bar) return report;

	const Node& seat = rider->node();
	const Axes axes{seat.RightAxis(), seat.UpAxis(), seat.ForwardAxis()};
	BuildHands(axes, left, right);
	if (clutch) leverL = LeverTwist(*clutch, -axes.right, axes.up, axes.fwd);
	if (brake) leverR = LeverTwist(*brake, axes.right, axes.up, axes.fwd);
	BuildSleeves();
	Speedometer(housing, axes);

	wind = cam->node().Add<AudioSource>();
	wind->clip = WindClip();
	wind->loop = true;
	// It runs from the start but silent, so that only the volume has to change later.
	wind->volume = 0;
	wind->playOnStart = false;
	wind->Play();
	return report;
}

void RiderPOV::Rig::BuildHands(const Axes& axes, Node* left, Node* right) {
	constexpr float HalfBar = 0.3f; // m, to where a missing grip would be
	const Vec3 cL = left ? RB(*left).Centre() : bar->Position() - axes.right * HalfBar;
	const Vec3 cR = right ? RB(*right).Centre() : bar->Position() + axes.right * HalfBar;
	if (right) {
		const Vec3 half = RB(*right).Size() * 0.5f;
		// The smaller of half the height and 30 % of half the length, kept within 12 to 20 mm:
		// half sizes of 65, 18 and 20 mm give 18. With no right grip the radius keeps its earlier
		// value.
		gripRadius = std::clamp(std::min(half.y, 0.3f * std::max(half.x, half.z)), 0.012f, 0.02f);
	}
	if (left) gripL = Twist(*left, cL, -axes.right);
	if (right) gripR = Twist(*right, cR, axes.right);

	const Glove onRight = Glove::MakeHand(*bar, "Guanto_dx", {cR, axes.up, axes.fwd, +1, gripRadius});
	const Glove onLeft = Glove::MakeHand(*bar, "Guanto_sx", {cL, axes.up, axes.fwd, -1, gripRadius});
	// Hand and grip share centre and axis, so equal angles keep the palm in place. The axes point
	// outwards, so the same angle turns left and right in opposite senses.
	handR = Twist(onRight.hand, cR, axes.right);
	handL = Twist(onLeft.hand, cL, -axes.right);
	fingersR = onRight.fingers;
	fingersL = onLeft.fingers;
}

void RiderPOV::Rig::BuildSleeves() {
	const MaterialPtr jacket = CoastKit::Mat("giacca_pelle", {0.24f, 0.14f, 0.08f}, 0.32f);
	// Arms expects the order left forearm, left upper arm, right forearm, right upper arm, and
	// gives them place and size.
	for (size_t i = 0; i < arm.size(); ++i) {
		MeshRenderer& sleeve =
			MeshRenderer::Create("Manica_" + std::to_string(i), &rider->node(), UnitCylinder(), {jacket});
		sleeve.castShadows = ShadowMode::Off;
		arm[i] = sleeve.node();
	}
}

void RiderPOV::Rig::Destroy() {
	// The source was added to the camera's node, not below the scooter, so it is removed by
	// itself.
	if (wind) wind->Destroy();
}

} // namespace Torvella::AllodolaSim
