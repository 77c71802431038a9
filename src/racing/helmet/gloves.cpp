#include "racing/helmet/gloves.h"

#include "coast/kit/coast_kit.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

enum Slot { Leather, Shell }; // the second protects knuckles, back and wrist

// Shapes of a right hand in metres; the left one is its mirror image. Heights count from the grip's surface.
struct Pad {
	Slot slot;
	Vec3 centre, radii;
	int seed, segments, rings;
};
struct Tube {
	Slot slot;
	Vec3 from, to;
	float r0, r1;
	int segments;
	bool closed;
};
// clang-format off
constexpr Pad Pads[] = {
	{Leather, {-0.004f, 0.015f, -0.046f}, {0.047f, 0.02f,  0.058f}, 11, 16, 8}, // back of the hand
	{Shell,   {-0.004f, 0.031f, -0.006f}, {0.041f, 0.011f, 0.017f}, 12, 14, 6}, // over the knuckles
	{Shell,   {-0.004f, 0.03f,  -0.052f}, {0.03f,  0.008f, 0.028f}, 13, 12, 6},
};
constexpr Tube Wrist[] = {
	{Leather, {-0.004f, 0.006f,  -0.092f}, {-0.006f, -0.018f,  -0.19f},  0.043f,  0.051f,  18, true},
	{Shell,   {-0.004f, 0.0035f, -0.112f}, {-0.004f,  0.0005f, -0.128f}, 0.0465f, 0.0475f, 18, false},
};
// clang-format on

constexpr float Phalanges[3] = {0.0098f, 0.009f, 0.0082f}; // radii
constexpr float GrippingDeg[4] = {102, 58, 14, -32}, OnLeverDeg[4] = {102, 78, 50, 24};
constexpr int Sides = 12;

void Ball(MeshBuilder& mb, Vec3 centre, float radius, int seed) {
	CoastKit::Blob(mb, Leather, centre, Vec3(radius), seed, 10, 6, 0);
}

/// Three phalanges round the grip at distance `x` along it. The four joints stand at angles from forward towards up, on
/// a circle of radius `R`.
void Finger(MeshBuilder& mb, float x, float R, const float (&ang)[4], Vec3 offset) {
	const auto joint = [&](int i) {
		const float a = ang[i] * DegToRad;
		return offset + Vec3(x, R * std::sin(a), R * std::cos(a));
	};
	Ball(mb, joint(0), 1.05f * Phalanges[0], 29); // the knuckle
	for (int i = 0; i < 3; ++i) {
		const float next = Phalanges[std::min(i + 1, 2)];
		mb.Cylinder(Leather, joint(i), joint(i + 1), Phalanges[i], 0.96f * next, Sides);
		Ball(mb, joint(i + 1), 1.02f * next, 30 + i);
	}
}

void Thumb(MeshBuilder& mb, float side, float grip) {
	const Vec3 root(-0.047f * side, 0.2f * grip, -0.04f), bend(-0.043f * side, -0.006f - grip, -0.006f),
		tip(-0.028f * side, -0.004f - grip, 0.016f);
	mb.Cylinder(Leather, root, bend, 0.0115f, 0.0105f, Sides);
	mb.Cylinder(Leather, bend, tip, 0.0105f, 0.0092f, Sides);
	Ball(mb, bend, 0.0108f, 14);
	Ball(mb, tip, 0.0095f, 15);
}

void Show(Node& node, const MeshBuilder& mb, const std::string& name) {
	static constexpr Colour Black{0.045f, 0.04f, 0.038f}, Grey{0.12f, 0.12f, 0.13f};
	MeshRenderer& renderer = node.Add<MeshRenderer>();
	renderer.SetMesh(mb.ToMesh(name));
	renderer.SetMaterials(
		{CoastKit::Mat("guanto_pelle", Black, 0.42f), CoastKit::Mat("guanto_protezione", Grey, 0.78f, 0.2f)});
	renderer.castShadows = ShadowMode::Off;
}

} // namespace

Glove Glove::MakeHand(Node& bar, const std::string& name, const Place& at) {
	const float s = at.sign, grip = at.gripRadius;
	const auto placed = [&](Vec3 p) { return Vec3(p.x * s, p.y + grip, p.z); };

	MeshBuilder mb(2);
	for (const Pad& pad : Pads)
		CoastKit::Blob(mb, pad.slot, placed(pad.centre), pad.radii, pad.seed, pad.segments, pad.rings, 0);
	for (const float x : {0.011f, 0.92f * 0.031f}) Finger(mb, x * s, grip + 0.01f, GrippingDeg, Vec3(0));
	Thumb(mb, s, grip);
	for (const Tube& tube : Wrist)
		mb.Cylinder(tube.slot, placed(tube.from), placed(tube.to), tube.r0, tube.r1, tube.segments, tube.closed);
	Node& hand = Node::Create(name, &bar);
	hand.SetPose(at.center, LookRotation(at.fwd, at.up));
	Show(hand, mb, name);

	// Their hinge lies at the knuckles, so that bending them closes the hand.
	const float reach = grip + 0.01f, hingeRad = 12 * DegToRad;
	Node& fingers = Node::Create("Dita_leva", &hand);
	fingers.SetLocalPosition({0, reach * std::cos(hingeRad), -reach * std::sin(hingeRad)});
	MeshBuilder onLever(2);
	for (const float x : {-0.031f, -0.01f})
		Finger(onLever, x * s, reach + 0.012f, OnLeverDeg, -fingers.LocalPosition());
	Show(fingers, onLever, name + "_dita");
	return {hand, fingers};
}

} // namespace Torvella::AllodolaSim
