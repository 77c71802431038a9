/*
 * Builds the reinforcement bar, the steering damper and the cracks from tubes and boxes, in one
 * group under the scooter. Apply decides which of them show, and only when TuningPart hands it a
 * group does it call Anchors, which takes the places from the model's parts and the body probe,
 * with defaults for what is absent. Bar, Damper and Cracks then draw between those places. The
 * front end gets the same setup afterwards, whether or not a group was built.
 */
#include "visuals/tuning/chassis_meshes.h"

#include <algorithm>

#include "visuals/scooter/body/body_probe.h"
#include "visuals/tuning/front_end/front_end.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim::ChassisMeshes {

using namespace Engine;
using namespace AllodolaMaterials;

namespace {

// clang-format off
constexpr Finish
	BoltSteel   {"bulloneria",      {0.35f, 0.36f, 0.38f}, 0.9f,  0.5f},
	GoldAnodic  {"anodizzato_oro",  {0.85f, 0.65f, 0.20f}, 0.8f,  0.7f},
	CrackDark   {"crepa",           {0.05f, 0.04f, 0.03f}, 0,     0.1f};

/// Height and z of the body's wall under the seat, m.
constexpr Vec2 SeatWall[] = {{0.435f, 0.411f}, {0.465f, 0.406f}, {0.495f, 0.407f}, {0.525f, 0.411f},
							 {0.555f, 0.421f}, {0.585f, 0.432f}, {0.615f, 0.448f}, {0.645f, 0.464f}};
// clang-format on

constexpr float BarPlateThick = 0.006f, BarPlateH = 0.05f; // m
// Half of the bar plates' 6 mm and 0.5 mm of clearance, so that plate and wall do not share a
// surface.
constexpr float HalfPlate = 0.0035f;                       // from a plate's middle to what it lies on, m

enum class Bolts { None, Through, FromBehind };

void Plate(Node& parent, const std::string& name, Vec3 centre, Vec3 size, const Finish& material, Bolts bolts) {
	AllodolaVisualPrim::Box(parent, name, centre, size, material);
	if (bolts == Bolts::None) return;
	for (const int k : {-1, 1}) {
		const Vec3 at = centre + Right * (float(k) * 0.32f * size.x);
		// Counted from the plate's middle. FromBehind ends at 0.5, flush with the front face, so
		// nothing pokes through the shield; on a 6 mm plate that is 3 mm. Through sticks out to
		// 13.2 mm on both sides.
		const float ahead = bolts == Bolts::FromBehind ? 0.5f : 2.2f; // in thicknesses
		Tube(parent, name + "_bullone" + std::to_string(k), at - Forward * (2.2f * size.z),
			 at + Forward * (ahead * size.z), 0.0055f, 6, BoltSteel);
	}
}

void Bar(Node& parent, const AnchorPoints& at) {
	Node& bar = Node::Create("Barra_rinforzo_centrale", &parent);
	// Starts 3 mm back, at the rear face of the 6 mm plate.
	Tube(bar, "Tubo", at.ShieldMount - Forward * 0.003f, at.UnderSeat, 0.019f, 20, MilledSteel);
	Plate(bar, "Piastra_retroscudo", at.ShieldMount, {0.07f, BarPlateH, BarPlateThick}, MilledSteel, Bolts::FromBehind);
	Plate(bar, "Piastra_sottosella", at.UnderSeat, {0.08f, BarPlateH, BarPlateThick}, MilledSteel, Bolts::Through);
}

void Damper(Node& parent, const AnchorPoints& at) {
	Node& damper = Node::Create("Ammortizzatore_sterzo", &parent);
	// The rod takes 55% of the way from the fork, the cylinder the rest. The default anchors put
	// the joint at 0.137, 0.627, 1.023.
	const Vec3 joint = glm::mix(at.ForkPlate, at.ShieldEdge, 0.55f);
	constexpr Vec3 Bracket{0.03f, 0.025f, 0.006f};
	Tube(damper, "Cilindro_idraulico", at.ShieldEdge, joint, 0.016f, 18, BlackAnodic);
	Tube(damper, "Stelo_cromato", joint, at.ForkPlate, 0.006f, 12, Chrome);
	Tube(damper, "Pomello_click", joint + Up * 0.016f, joint + Up * 0.032f, 0.01f, 16, GoldAnodic);
	Plate(damper, "Staffa_forcella", at.ForkPlate, Bracket, GoldAnodic, Bolts::None);
	Plate(damper, "Staffa_scudo", at.ShieldEdge, Bracket, GoldAnodic, Bolts::None);
}

/// A zigzag along the tunnel's side.
void Cracks(Node& parent, Vec3 from) {
	Node& cracks = Node::Create("Crepe_tunnel", &parent);
	for (int i = 0; i < 6; ++i) {
		// Each piece runs 22 mm forward, by turns 12 mm up and 10 mm down, so the six end 132 mm
		// ahead but only 6 mm higher.
		const Vec3 to = from + Vec3(0.002f, i % 2 == 0 ? 0.012f : -0.01f, 0.022f);
		Tube(cracks, "Crepa_" + std::to_string(i), from, to, 0.0018f, 5, CrackDark);
		from = to;
	}
}

} // namespace

// Finds the first table point at or above `y` and interpolates from the one before it, so the
// table has to stay sorted by height. Beyond its ends the end values hold. A height of 0.51 is
// halfway between 0.495 and 0.525, which gives 0.409.
float SeatWallZ(float y) {
	const auto above = std::ranges::find_if(SeatWall, [&](Vec2 point) { return y <= point.x; });
	if (above == std::begin(SeatWall)) return above->y;
	const Vec2 below = above[-1];
	return above == std::end(SeatWall) ? below.y : glm::mix(below.y, above->y, (y - below.x) / (above->x - below.x));
}

void Spring(Node& parent, const std::string& name, Vec3 a, Vec3 b, float radius, int turns, float wireRadius,
			const MaterialPtr& material) {
	constexpr int Segments = 10, Sides = 6; // of a turn, of the wire
	// `u` and `v` span the plane across the spring. When the spring stands upright, its cross
	// product with Up is zero and Right takes over.
	const Vec3 way = Normalise(b - a), level = Normalise(glm::cross(Up, way)), u = level == Vec3(0) ? Right : level,
			   v = glm::cross(way, u);
	Vec3 last = a + u * radius;
	for (int i = 1; i <= Segments * turns; ++i) {
		// Steps of 36 degrees. After whole turns the wire ends beside `b`, on the same side as it
		// began beside `a`.
		const float angle = 2 * Pi * float(i) / Segments;
		const Vec3 next =
			glm::mix(a, b, float(i) / float(Segments * turns)) + (u * std::cos(angle) + v * std::sin(angle)) * radius;
		Tube(parent, name + "_" + std::to_string(i), last, next, wireRadius, Sides, material);
		last = next;
	}
}

AnchorPoints Anchors(Node& root) {
	// The order matters: ShieldEdge builds on ForkPlate, and Tunnel on UnderSeat and SteeringHead.
	// A part that is not found leaves its default standing.
	AnchorPoints at;
	Box box;
	const auto found = [&](std::string_view part) { return AllodolaModelParts::LocalBounds(&root, part, box); };
	if (found("ALD_canotto_sterzo")) at.SteeringHead = box.Centre();
	if (found("ALD_sella")) at.UnderSeat = {box.Centre().x, box.min.y - 0.08f, box.Centre().z + box.Size().z / 4};
	if (found("ALD_traversa_forcella")) at.ForkPlate = box.Centre();
	if (found("ALD_bordo_scudo"))
		at.ShieldEdge = {at.ForkPlate.x + 0.16f, at.ForkPlate.y - 0.02f,
						 std::min(at.ForkPlate.z - 0.06f, box.Centre().z)};
	if (found("ALD_scocca"))
		at.Tunnel = {box.Centre().x + 0.09f, glm::mix(box.min.y, box.max.y, 0.3f),
					 (at.UnderSeat.z + at.SteeringHead.z) / 2};

	const auto probe = AllodolaBodyProbe::Load();
	at.ShieldMount = at.SteeringHead - Vec3(0, 0.1f, 0.22f);
	if (probe && probe->HasShield()) {
		// Infinity, so that the estimate above cannot win. The heights tried reach 25 mm up and
		// down, half of BarPlateH, and the rearmost wall among them decides, which keeps the plate
		// out of a curved shield.
		at.ShieldMount.z = INFINITY;
		for (int i = -5; i <= 5; ++i) // all that the plate covers
			at.ShieldMount.z = std::min(at.ShieldMount.z, probe->ShieldRear(at.ShieldMount.y + 0.005f * float(i)));
		at.ShieldMount.z -= HalfPlate;
	}
	if (probe && probe->HasSeat()) at.UnderSeat.y = std::min(at.UnderSeat.y, probe->SeatTop(at.UnderSeat.z) - 0.04f);
	// Within these limits the whole plate, 25 mm up and down, stays on the heights that SeatWall
	// covers, up to 0.645. The earlier x and z have served Tunnel and SeatTop and are now
	// replaced.
	const float height = std::clamp(at.UnderSeat.y, 0.5f, 0.62f);
	at.UnderSeat = {0, height, SeatWallZ(height) + HalfPlate};
	return at;
}

void Apply(Node* root, const ChassisSetup& setup, const ChassisState* chassis) {
	if (!root) return;
	// A bar welded to the chassis shows whatever the setup says; cracks go away once welded.
	const bool bar = setup.bar || (chassis && chassis->barWelded),
			   cracks = chassis && chassis->cracked && !chassis->welded;
	if (Node* group = TuningPart::Renew(*root, "Ciclistica_Elaborata", TuningPart::Plan(bar, setup.damper, cracks))) {
		const AnchorPoints at = Anchors(*root);
		if (bar) Bar(*group, at);
		if (setup.damper) Damper(*group, at);
		if (cracks) Cracks(*group, at.Tunnel);
	}
	AllodolaFrontEnd::Apply(root, setup);
}

} // namespace Torvella::AllodolaSim::ChassisMeshes
