#include "places.h"

/// What holds the exhaust: studs, gasket, washers and nuts on the cylinder; the swing arm's through bolt, which also
/// carries the exhaust's strap.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float Stud = 8, StudPitch = 1.25f;             // M8
constexpr float PlateX = ExFaceX - ExGasketT - ExPlateT; // outside of the exhaust's flange
constexpr float BoltPitch = 1.5f;                        // M10
constexpr Vec2 Pivot = EngineModule1Spec::SilentBlock;
constexpr float TubeEnd = EngineModule1Spec::PivotTubeLength / 2;

/// The two fasteners, numbered from 1, at a distance from the crank; their own y points out of the cylinder.
Solid OnStud(int number, const Solid& upright, float x) {
	const float side = number == 1 ? -1.f : 1.f;
	return FacingExhaust(upright, x, {side * EngineModule1Spec::ExhaustStudSpacing / 2, ExPortY()});
}

} // namespace

template <int Number>
static Solid ExhaustStud() {
	const float plain = ExStudLen - 13;
	return OnStud(
		Number,
		Thread(Stud, StudPitch, 0, ExStudHoleDepth - 1)
			.With(Cylinder(Stud + 0.03f, ExStudHoleDepth - 1 - StudPitch, plain + StudPitch, Along::Y, Vec2(0), 32))
			.With(Thread(Stud, StudPitch, plain, ExStudLen)),
		ExFaceX + ExStudHoleDepth);
}
static const Part Stud1("M3_Prigioniero_Scarico_1", {PbrKind::SteelBlack, 0.2f}, ExhaustStud<1>);
static const Part Stud2("M3_Prigioniero_Scarico_2", {PbrKind::SteelBlack, 0.2f}, ExhaustStud<2>);

template <int Number>
static Solid ExhaustWasher() {
	return OnStud(Number, FlatWasher(ExWasherOd, ExWasherId, ExWasherT), PlateX);
}
static const Part Washer1("M3_Rondella_Scarico_1", {PbrKind::SteelZinc, 0.2f}, ExhaustWasher<1>);
static const Part Washer2("M3_Rondella_Scarico_2", {PbrKind::SteelZinc, 0.2f}, ExhaustWasher<2>);

/// Of copper, as it must come off again after years of heat.
template <int Number>
static Solid ExhaustNut() {
	return OnStud(Number, Nut(ExNutAF, ExNutH, Stud, StudPitch), PlateX - ExWasherT);
}
static const Part Nut1("M3_Dado_Scarico_1", {PbrKind::Copper, 0.25f}, ExhaustNut<1>);
static const Part Nut2("M3_Dado_Scarico_2", {PbrKind::Copper, 0.25f}, ExhaustNut<2>);

/// Graphite, which bears the heat, in a metal skin that is folded round the port.
static const Part GasketPart("M3_Guarnizione_Scarico", {PbrKind::BrakeLining, 0.15f}, [] {
	using namespace EngineModule1Spec;
	const float half = ExhaustStudSpacing / 2;
	const Outline shape = ExhaustFlange() - Circle(ExhaustOutletDia + 2) - Circle(8.6f).Copies({{half, 0}, {-half, 0}});
	const Solid sheet = Extrude(shape, ExFaceX - ExGasketT + 0.15f, ExFaceX - 0.15f, Along::X);
	const Solid ring = Extrude(Washer(ExhaustOutletDia + 8, ExhaustOutletDia), ExFaceX - ExGasketT, ExFaceX, Along::X)
						   .Of(PbrKind::Nickel);
	return sheet.With(ring).Moved({0, ExPortY(), 0});
});

static const Part PivotWasher("M3_Rondella_Perno", {PbrKind::SteelZinc, 0.3f}, [] {
	return FacingClutch(FlatWasher(PivotWasherOd, PivotWasherId, PivotWasherT), Pivot, -TubeEnd);
});

/// Its head on the clutch side.
static const Part PivotBolt("M3_Bullone_Perno", {PbrKind::SteelZinc, 0.3f}, [] {
	constexpr float Head = TubeEnd + PivotWasherT, End = StrapZ0() + StrapT + PivotWasherT + PivotNutH + 3,
					Threaded = 26;
	const Solid mark = Extrude(Stamped("8.8", 3.6f), PivotHeadK - 0.2f, PivotHeadK + 0.15f);
	const Solid head = HexBody(PivotHeadAF, 0, PivotHeadK, false, true) + mark;
	const Solid shank = Cylinder(PivotBoltD + 0.03f, BoltPitch - (Head + End - Threaded), 0.5f, Along::Y, Vec2(0), 40);
	return FacingClutch(
		head.With(shank).With(Thread(PivotBoltD, BoltPitch, -(Head + End), Threaded - Head - End + BoltPitch)), Pivot,
		-Head);
});

static const Part StrapWasher("M3_Rondella_Staffa_Marmitta", {PbrKind::SteelZinc, 0.3f}, [] {
	return FacingFlywheel(FlatWasher(PivotWasherOd + 2, PivotWasherId, PivotWasherT), Pivot, StrapZ0() + StrapT);
});
static const Part StrapNut("M3_Dado_Staffa_Marmitta", {PbrKind::SteelZinc, 0.3f}, [] {
	return FacingFlywheel(Nut(PivotHeadAF, PivotNutH, PivotBoltD, BoltPitch), Pivot, StrapZ0() + StrapT + PivotWasherT);
});

} // namespace Torvella::Models
