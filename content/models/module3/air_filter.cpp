#include "places.h"

/// Air filter: a cone of pleated paper in a wire guard, between a rubber foot and a spun lid. Drawn on the manifold's
/// end, as the carburettor is.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float CollarY = FilterY - 7, FootY = FilterY + 5, LidY = FootY + 52;
constexpr float FootR = 41, LidR = 34; // of the paper's crests
constexpr float InletR = FilterInlet / 2 + 0.1f, CollarR = InletR + 3;
constexpr int Round = 48;

/// A place on the cone: `share` of the way from foot to lid, `out` mm off the paper's crests.
Vec3 OnCone(float share, float degrees, float out) {
	const Vec2 at = Polar(Engine::Lerp(FootR, LidR, share) + out, degrees);
	return {at.x, Engine::Lerp(FootY + 2, LidY - 2, share), at.y};
}

Solid Paper() {
	constexpr int Pleats = 40;
	constexpr Vec2 Fold[] = {{-0.16f, -0.7f}, {0, 0}, {0.16f, -0.7f}, {0.5f, -5.5f}};   // of a pleat; mm outwards
	constexpr Vec2 Rows[] = {{0, 0}, {0.25f, 0}, {0.75f, 0}, {1, 0}, {1, -6}, {0, -6}}; // share, mm outwards
	Rings rings;
	for (const Vec2 row : Rows) {
		rings.emplace_back();
		for (int pleat = 0; pleat < Pleats; ++pleat)
			for (const Vec2 at : Fold)
				rings.back().push_back(OnCone(row.x, 360 * (float(pleat) + at.x) / Pleats, row.y + at.y));
	}
	return Skinned(rings, Ends::Joined);
}

/// Wires that cross in diamonds.
Solid Guard() {
	constexpr int Wires = 14, Pieces = 6;
	constexpr float TwistDeg = 2.5f * 360 / Wires;
	std::vector<Vec3> path;
	for (int i = 0; i <= Pieces; ++i) path.push_back(OnCone(float(i) / Pieces, TwistDeg * float(i) / Pieces, 0.6f));
	const Solid wires = ThinWire(0.9f, path, 4).Around(Wires, Along::Y);
	return wires.With(wires.Mirrored(Along::X));
}

/// Pressed in steps, and held by a wing nut.
Solid Lid() {
	constexpr float R = LidR + 2.6f;
	const Solid lid = Spun({{R - 3, -4},
							{R - 0.6f, -6},
							{R, -5.4f},
							{R, -2},
							{R - 0.7f, -0.5f},
							{R - 2.4f, 0},
							{R - 7, 0},
							{R - 8.2f, -0.4f},
							{R - 10, -1.6f},
							{R - 11.5f, -1.8f},
							{14, -0.4f},
							{11, 1.2f},
							{9, 1.5f}},
						   Round);
	const Outline wing = Hull({3, 4}, 4, {10.5f, 9.5f}, 8).Coarse(0.1f);
	const Solid nut = Spun({{6, 1}, {5.8f, 2.5f}, {4.4f, 7.4f}, {3.8f, 8}, {2.5f, 8}, {2.4f, 10.5f}, {1.8f, 11}}, 16)
						  .With(Extrude(wing + wing.MirroredX(), -1.1f, 1.1f, Along::Z));
	return lid.With(nut.Turned(Along::Y, 35)).Moved({0, LidY, 0});
}

/// One piece of rubber with the collar that grips the carburettor's flange.
Solid Foot() {
	constexpr float R = FootR + 2.6f;
	return Spun({{InletR, CollarY + 0.6f},
				 {InletR + 0.6f, CollarY},
				 {CollarR - 0.6f, CollarY},
				 {CollarR, CollarY + 0.6f},
				 {CollarR, FootY - 4},
				 {CollarR + 2, FootY - 2},
				 {R - 2.5f, FootY - 0.5f},
				 {R - 0.7f, FootY + 0.2f},
				 {R, FootY + 2},
				 {R, FootY + 6.4f},
				 {R - 0.8f, FootY + 7},
				 {R - 3, FootY + 4},
				 {InletR + 1, FootY + 4},
				 {InletR, FootY + 3}},
				Round, Ends::Joined);
}

/// A band with its worm screw.
Solid HoseClip() {
	constexpr float Y = CollarY + 4.4f, Z = CollarR + 3.8f;
	const Solid housing = Extrude(Hull({Z, Y}, 7, {Z - 2.4f, Y}, 6.4f).Coarse(0.08f), -6, 6, Along::X);
	const Solid head = Extrude(Hexagon(6.5f), 0, 4) - Block({-5, 2.8f, -0.5f}, {5, 5, 0.5f});
	return Band(CollarR - 0.2f, Y - 3.4f, Y + 3.4f, 1.1f, Round)
		.With(housing.With(head.Turned(Along::Z, 90).Moved({-6.4f, Y, Z})));
}

} // namespace

static const Part AirFilter("M3_Filtro_Aria", {PbrKind::SteelZinc, 0.3f, 0.04f}, [] {
	return OnManifold(
		Lid().With(Guard()).With(HoseClip()).With(Paper().Of(PbrKind::Cork)).With(Foot().Of(PbrKind::RubberNBR)));
});

} // namespace Torvella::Models
