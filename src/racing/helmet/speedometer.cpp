/*
 * Puts a speed needle and, where the model has none, an ignition key before the rider. Speedometer
 * takes the size of the housing, or of a box above the bar, and lets FollowModelNeedle look for
 * the model's own needle. Only when none was found does FanDial draw a dial and a hand. What is
 * drawn hangs on `bar`, so that must exist before Speedometer runs.
 */
#include "coast/kit/coast_kit.h"
#include "engine/render/renderer.h"
#include "racing/helmet/helmet_rig.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr float DialTiltSin = 0.37460658f, DialTiltCos = 0.92718387f; // the model's dial leans 22° towards the rider

/// A box along any axes: x and z as given, y = z × x.
void OBox(MeshBuilder& mb, int sub, Vec3 c, Vec3 x, Vec3 z, Vec3 half) {
	x = Normalise(x);
	z = Normalise(z);
	const Vec3 sides[] = {x * half.x, Normalise(glm::cross(z, x)) * half.y, z * half.z};
	for (int i = 0; i < 3; ++i)
		for (const float way : {1.f, -1.f}) {
			const Vec3 out = sides[i] * way, a = sides[(i + 1) % 3], b = sides[(i + 2) % 3], middle = c + out;
			mb.Quad(sub, middle - a - b, middle + a - b, middle + a + b, middle - a + b, out, 0.1f);
		}
}

Node& Show(std::string_view name, Node& parent, const MeshBuilder& mb, std::vector<MaterialPtr> materials) {
	MeshRenderer& renderer = MeshRenderer::Create(name, &parent, mb.ToMesh(std::string(name)), std::move(materials));
	renderer.castShadows = ShadowMode::Off;
	return renderer.node();
}

} // namespace

void RiderPOV::Rig::Speedometer(const Node* housing, const Axes& axes) {
	const auto& [right, up, fwd] = axes;
	const Box box =
		housing ? RB(*housing) : Box::FromCentre(bar->Position() + up * 0.06f - fwd * 0.02f, {0.14f, 0.04f, 0.08f});
	const Vec3 half = box.Size() * 0.5f, normal = Normalise(up * 0.94f - fwd * 0.34f);
	// Projecting the half extents on `right` gives half the housing's width: with the scooter
	// straight, one of 0.14 m gets a dial of 0.84 × 0.14 ≈ 0.118 m.
	const float width = std::clamp(0.84f * 2 * glm::dot(glm::abs(right), half), 0.07f, 0.16f);

	FollowModelNeedle(axes);
	if (!modelNeedle.t) {
		const float lift = std::max(0.35f * glm::dot(glm::abs(normal), half), 0.002f);
		// The cross product may point either way along the dial; its top has to point away from
		// the rider.
		const Vec3 across = Normalise(glm::cross(right, normal));
		FanDial(box.Centre() + normal * lift, normal, glm::dot(across, fwd) > 0 ? across : -across, width);
	}
	if (!Find("ALD_chiave")) Key(box.Centre() + right * (width / 2 / 0.84f + 0.018f) - up * 0.012f, axes);
}

void RiderPOV::Rig::FollowModelNeedle(const Axes& axes) {
	Node* needleNode = Find("ALD_tachimetro_lancetta");
	if (!needleNode || !needleNode->Parent()) return;
	const Vec3 axis = Normalise(axes.up * DialTiltCos - axes.fwd * DialTiltSin);
	const Vec3 sweep = Normalise(axes.up * DialTiltSin + axes.fwd * DialTiltCos);
	const Vec3 hand = RB(*needleNode).Centre() - needleNode->Position();
	// A trial turn of 10° shows which way the model's needle moves; the axis is flipped if need
	// be, so that positive degrees first carry it up the face.
	const bool against = glm::dot(AngleAxis(10, axis) * hand - hand, sweep) < 0;
	modelNeedle = Twist(*needleNode, needleNode->Position(), against ? -axis : axis);
}

/// A dial in the shape of a fan, for a model without a needle. Seen along -z.
void RiderPOV::Rig::FanDial(Vec3 at, Vec3 normal, Vec3 up, float width) {
	const float high = width / 2, length = 0.43f * width;
	MeshBuilder face(1);
	face.Quad(0, face.V({-width / 2, -high / 2, 0}, {0, 0}), face.V({width / 2, -high / 2, 0}, {1, 0}),
			  face.V({width / 2, high / 2, 0}, {1, 1}), face.V({-width / 2, high / 2, 0}, {0, 1}), -Forward);
	const MaterialPtr print = CoastKit::Mat("quadrante", {1, 1, 1}, 0.92f, 0, "tachimetro_ventaglio_albedo");
	print->Set("_AlphaClip", 1.f);
	print->Set("_Cutoff", 0.5f);
	Node& dial = Show("Quadrante", *bar, face, {print});
	dial.name = "Quadrante_ventaglio";
	// The dial faces its own -z, hence the minus: that side then looks along `normal`.
	dial.SetPose(at, LookRotation(-normal, up));

	MeshBuilder hand(1);
	hand.Quad(0, {-0.012f * width, -0.08f * length, 0}, {0.012f * width, -0.08f * length, 0},
			  {0.004f * width, length, 0}, {-0.004f * width, length, 0}, -Forward);
	needle = Show("Ago", dial, hand,
				  {CoastKit::Mat("ago_tachimetro", {1, 0.35f, 0.05f}, 0.5f, 0, "", "", 1, {0.9f, 0.25f, 0.03f})});
	// The hub sits 0.078 of the height above the lower edge and the hand reaches 0.86 of it
	// farther, so the tip ends at 0.94. The small step towards the eye keeps hand and face from
	// flickering.
	needle->SetLocalPosition({0, (0.078125f - 0.5f) * high, -0.0015f});
}

void RiderPOV::Rig::Key(Vec3 at, const Axes& axes) {
	MeshBuilder mb(2);
	// Local z becomes the rider's up and y his forward, so the lock stands upright and the fob
	// hangs on his side.
	mb.Cylinder(0, {0, 0, -0.006f}, {0, 0, 0.004f}, 0.0125f, 0.0125f, 14, true);
	OBox(mb, 0, {0, 0, 0.018f}, Engine::Right, Forward, {0.011f, 0.0025f, 0.012f});
	OBox(mb, 1, {0, -0.024f, 0.022f}, Engine::Right, {0, -0.6f, 0.4f}, {0.012f, 0.003f, 0.02f}); // the fob hangs
	Show("Chiave", *bar, mb,
		 {CoastKit::Mat("chiave_ottone", {0.85f, 0.7f, 0.35f}, 0.8f, 1),
		  CoastKit::Mat("portachiavi", {0.35f, 0.18f, 0.08f}, 0.3f)})
		.SetPose(at, LookRotation(axes.up, axes.fwd));
}

} // namespace Torvella::AllodolaSim
