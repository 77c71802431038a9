#include "joints.h"

#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "data/engine_module3.h"

namespace Torvella::Models {

namespace M1 = EngineModule1Spec;
namespace M2 = EngineModule2Spec;
namespace M3 = EngineModule3Spec;

Outline CrankRoom() {
	return Circle(2 * M1::CrankChamberR) + Rectangle(61, 60, {0, 40});
}

Outline GearRoom() {
	return (Circle(M1::GearChamberDia, M2::Wheel) + Circle(62, M2::Lay) + Hull(M2::Lay, 62, M2::Wheel, 100)).Rounded(0, 6);
}

Outline CaseJoint() {
	Outline body = CrankRoom().Grown(7) + GearRoom().Grown(7);
	for (const M1CaseBolt& bolt : M1::CaseBolts) {
		// Every bolt has its lug, tied to the nearest wall.
		const Vec2 at{bolt.x, bolt.y};
		const Vec2 centre = at.y > -60 ? M2::Crank : M2::Wheel;
		body = body + Hull(at, 17, at + Engine::Normalise(centre - at) * 14.f, 24);
	}
	const Outline deck = Rectangle(82, 2 * M1::DeckHeight, {0, 0}) & Rectangle(200, 40, {0, M1::DeckHeight - 20});
	return ((body + deck).Rounded(3, 8) & Rectangle(400, 400, {0, M1::DeckHeight - 200})) - CrankRoom() - GearRoom();
}

std::vector<Vec2> CoverScrews() {
	std::vector<Vec2> places;
	for (int i = 0; i < M2::CoverScrews; ++i) places.push_back(M2::CoverScrewXY(i));
	return places;
}

/// A circle about the layshaft that is smaller towards the rear axle.
static Outline Flattened(float radius, float radiusToAxle) {
	const float axle = M2::WheelDirDeg(), half = M2::SectorHalfDeg;
	const Outline large = Arc(2 * radius, 0, axle + half, axle + 360 - half), small = Circle(2 * radiusToAxle);
	return (large + small).Moved(M2::Lay);
}

Outline CoverRoom() { return Flattened(M2::CoverInnerDia / 2, M2::CaseSectorInnerR).Rounded(3, 2); }

Outline CoverJoint() {
	const Outline outer = Flattened(68, M2::SectorOuterR) + Circle(13).Copies(CoverScrews());
	return outer.Rounded(2, 4) - CoverRoom();
}

Outline CylinderJoint() {
	std::vector<Vec2> studs(M1::Studs.begin(), M1::Studs.end());
	const Outline foot = Rectangle(82, 76).Rounded(13);
	const Outline feeds = Rectangle(30, 11, {3, 0}).Rounded(4).Copies({{0, 29}, {0, -29}}) + Rectangle(10, 24, {30, 0}).Rounded(4);
	return foot - (Circle(61) + feeds).Rounded(1, 1) - Circle(7.8f).Copies(studs);
}

Outline ExhaustFlange() {
	const float half = M1::ExhaustStudSpacing / 2;
	return Hull({-half, 0}, 17, {0, 0}, 42) + Hull({half, 0}, 17, {0, 0}, 42);
}

Outline IntakeFlange() {
	const float half = M3::IntakeStudSpacing / 2;
	return Hull({-half, 0}, 14, {0, 0}, 32) + Hull({half, 0}, 14, {0, 0}, 32);
}

} // namespace Torvella::Models
