/*
 * Supplies part lookup, node bookkeeping and the geometry of exhaust, racing clutch and intake.
 * Lookup and name sets draw on the table in Parts(). The intake geometry rests on headings: Dir
 * turns an angle into a unit vector, the intake functions place a face with it, and ManifoldPath
 * walks from that face to the manifold's end, with Arc for the bends, each step starting where the
 * one before stopped.
 */
#include "data/engine_layout/engine_module3.h"

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"

namespace Torvella::EngineModule3Spec {

using Engine::DegToRad;

namespace {

/// Nodes that existed before this module; its parts go on through them.
constexpr std::string_view GroupNodes[] = {"statore",         "volano",
										   "coprivolano",     "collettore",
										   "carburatore",     "impianto_elettrico",
										   "marmitta",        "motore_punto1",
										   "pacco_frizione",  "disco_acciaio_1",
										   "disco_sughero_2", "disco_acciaio_2",
										   "disco_sughero_3", "disco_spingidisco",
										   "molla_frizione"};

} // namespace

const M1Part* Part(std::string_view id) {
	// Kept for the program's life: Parts() builds a new vector at each call, and the returned
	// pointers must outlive this one.
	static const std::vector<M1Part> parts = Parts();
	for (const M1Part& part : parts)
		if (part.id == id) return &part;
	return nullptr;
}

std::vector<std::string> MeshNames() { return MeshNamesOf(Parts()); }

std::set<std::string> NewNodes() {
	std::set<std::string> nodes;
	for (const M1Part& part : Parts()) nodes.insert(part.node);
	// Some parts hang on nodes of earlier modules, so those are taken out again; disco_acciaio_3
	// and disco_sughero_4 stay.
	for (std::string_view node : GroupNodes) nodes.erase(std::string(node));
	return nodes;
}

float ExPortY() { return (EngineModule1Spec::PortBottomY() + EngineModule1Spec::ExhaustTopY()) / 2 - 4; }

float BodyFrontY(std::string_view variant) {
	if (variant == VarProma) return 20;
	if (variant == VarQuattrini) return -40;
	return -80;
}

Vec2 CollTangents(std::string_view variant) {
	if (variant == VarProma) return {45, 50};
	if (variant == VarQuattrini) return {90, QuaCollB};
	return {105, 50};
}

float RacingPlateZ(int plate) {
	float z = EngineModule2Spec::PackZ0();
	// Even plates are cork, odd ones steel: plate 3 lies 2.5 + 1 + 2.5 = 6 mm below PackZ0.
	for (int earlier = 0; earlier < plate; ++earlier) z -= earlier % 2 ? RacingSteelT : RacingCorkT;
	return z;
}

Vec3 Dir(float headingDeg) { return {std::sin(headingDeg * DegToRad), std::cos(headingDeg * DegToRad), 0}; }
Vec3 OnR(float radius, float headingDeg, float z) { return radius * Dir(headingDeg) + Vec3{0, 0, z}; }

Vec3 IntakeCenter() { return OnR(IntakeR, IntakeDeg, IntakeZ); }
Vec3 IntakeNormal() { return Dir(180 - IntakeTiltDeg); }
Vec3 IntakeFace() { return IntakeCenter() + IntakeNormal() * IntakeRaise; }
Vec3 IntakeTangent() { return Dir(90 - IntakeTiltDeg); }

float Arc(std::vector<Vec3>& path, Vec3& point, float headingDeg, float sweepDeg) {
	const float toCentre = sweepDeg >= 0 ? 90 : -90;
	const Vec3 centre = point + ManBendR * Dir(headingDeg + toCentre);
	const int steps = Engine::CeilToInt(std::abs(sweepDeg) / 3); // one point every 3 degrees
	// Starts at 1 because the caller's path already ends at the bend's start.
	for (int i = 1; i <= steps; ++i)
		path.push_back(centre + ManBendR * Dir(headingDeg - toCentre + float(i) * sweepDeg / float(steps)));
	point = path.back();
	return headingDeg + sweepDeg;
}

std::vector<Vec3> ManifoldPath(Vec3& endDirection) {
	std::vector<Vec3> path;
	Vec3 point = IntakeFace();
	const auto straight = [&](Vec3 direction, float mm) { path.push_back(point += direction * mm); };

	straight(IntakeNormal(), GasketT + ManFlangeT);
	straight(IntakeNormal(), ManStraight1);
	float heading = Arc(path, point, 180 - IntakeTiltDeg, ManBend1);
	straight(Dir(heading), ManStraight2);
	heading = Arc(path, point, heading, ManBend2);
	const float bends = (std::abs(ManBend1) + std::abs(ManBend2)) * DegToRad * ManBendR;
	// ManLength counts from behind the flange and includes the arcs: 165 - 15 - 70 - 36.7 leaves
	// about 43.3 mm.
	straight(Dir(heading), ManLength - ManStraight1 - ManStraight2 - bends);

	endDirection = Dir(heading);
	return path;
}

Vec3 ManifoldEnd(Vec3& endDirection) { return ManifoldPath(endDirection).back(); }

} // namespace Torvella::EngineModule3Spec
