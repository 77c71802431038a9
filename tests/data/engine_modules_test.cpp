/*
 * Pins the engine's geometry and its choice of parts to known values. First come dimensions, port
 * timing, thread and gear angles as the three modules compute them, then the agreement of their
 * part lists with the assembly blueprint, and last the versions of exhaust, flywheel and clutch
 * that follow from the installed parts. Small helpers compare whole tables of figures and make
 * bare parts with just the fields that a choice looks at.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "data/rules/rule_database.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::IsEmpty;

namespace M1 = EngineModule1Spec;
namespace M2 = EngineModule2Spec;
namespace M3 = EngineModule3Spec;

namespace {

// One row of a table: a computed value and what it must be. Rows that need a looser or tighter
// tolerance than the default bring their own.
struct Figure {
	const char* name;
	float value, expected, tolerance = 0.0005f;
};
// Goes on after a failure, so a changed base measure shows all the rows it upsets in one run, each
// by name.
void ExpectAll(std::initializer_list<Figure> figures) {
	for (const Figure& f : figures) EXPECT_NEAR(f.value, f.expected, f.tolerance) << f.name;
}

// Compares by distance, so the limit holds for the point as a whole and not for each axis by
// itself.
void ExpectNear(Vec3 value, Vec3 expected, const char* what) {
	EXPECT_LT(glm::distance(value, expected), 0.001f) << what << ": " << value.x << ", " << value.y << ", " << value.z;
}

// The other fields keep their defaults, so a test shows which few of them decide the outcome.
std::shared_ptr<PartData> MakePart(std::string id, std::string category, std::string kind = "") {
	auto part = std::make_shared<PartData>();
	part->id = std::move(id);
	part->category = std::move(category);
	part->kind = std::move(kind);
	return part;
}
// Sets both the id and the number of cork plates, so the tests that use it don't tell which of the
// two picks the racing pack.
std::shared_ptr<PartData> FourPlateClutch() {
	auto clutch = MakePart("frizione_vari_frizione_4_dischi", "Clutch");
	clutch->corkPlates = 4;
	return clutch;
}

} // namespace

// PistonTravel(90) shows how the figures hang together: with a crank radius of 25.5 and a rod of
// 97 it is 122.5 - sqrt(97² - 25.5²) = 28.91, where 122.5 = 25.5 + 97 is PinY. The ends of the
// clutch packs are held to plate positions 5 and 7, which match 3 + 2 and 4 + 3 plates, so pack
// and plates have to change together.
TEST(EngineModules, DimensionsFollowFromTheMeasuredOnes) {
	ExpectAll({
		// clang-format off
		{"PinY",             M1::PinY(),             122.5f},
		{"CrownEdgeY",       M1::CrownEdgeY(),       154},
		{"CylHeight",        M1::CylHeight(),        91.36f},
		{"DomeRadius",       M1::DomeRadius(),       136.44466f},
		{"ChamberDomeR",     M1::ChamberDomeR(),     23.315653f},
		{"PlugSeatY",        M1::PlugSeatY(),        181.56996f},
		{"ExhaustTopY",      M1::ExhaustTopY(),      121.06487f},
		{"TransferTopY",     M1::TransferTopY(),     113.00814f},
		{"PistonTravel",     M1::PistonTravel(90),   28.911804f},
		{"crank to layshaft", glm::length(M1::Layshaft), 74.5f},
		{"layshaft to wheel", glm::distance(M1::Layshaft, M1::WheelAxle), 68},
		{"swing arm",        glm::distance(M1::WheelAxle, M1::SilentBlock), 335, 0.01f},
		{"J17End",           M2::J17End(),           -36.9f},
		{"CrankClutchEnd",   M2::CrankClutchEnd(),   -62.9f},
		{"CrankFlyEnd",      M2::CrankFlyEnd(),      106},
		{"B6303Z1",          M2::B6303Z1(),          -34.75f},
		{"ShimCalZ0",        M2::ShimCalZ0(),        24.05f},
		{"AxialPlay",        M2::AxialPlay(),        0.25f, 0.00001f},
		{"PackZ1",           M2::PackZ1(),           M2::PlateZ(5)},
		{"ClutchNutZ0",      M2::ClutchNutZ0(),      -101.2f},
		{"CoverInnerBottom", M2::CoverInnerBottomZ(), -112.3f},
		{"WheelDirDeg",      M2::WheelDirDeg(),      -78.465378f},
		{"BellOpenZ",        M2::BellOpenZ(),        -78.9f},
		{"ExPortY",          M3::ExPortY(),          107.53243f},
		{"RacingPackZ1",     M3::RacingPackZ1(),     M3::RacingPlateZ(7)},
		{"RacingSpring",     M3::RacingSpringInstalled(), 22},
		{"FlyNutZ0",         M3::FlyNutZ0(),         94.2f},
		// clang-format on
	});
	ExpectNear(M3::IntakeCenter(), {36.708893f, -52.425732f, 12}, "intake");
	const Vec2 screw = M2::CoverScrewXY(0);
	ExpectNear({screw, 0}, {40.545f, -105.258f, 0}, "first cover screw");
}

// The port heights include the base gasket, so it is taken off to reach 160 and 117 degrees; with
// it the exhaust stays open for 161.43. The crown edge moves between 154 and 154 - 51 = 103: a
// port edge at 160 is never covered (360), one at 90 never uncovered (0).
TEST(EngineModule1, PortDurationsAreThoseWithoutGasket) {
	ExpectAll({
		{"exhaust", M1::DurationFromTop(M1::ExhaustTopY() - M1::BaseGasket), 160, 0.01f},
		{"transfer", M1::DurationFromTop(M1::TransferTopY() - M1::BaseGasket), 117, 0.01f},
		{"exhaust with gasket", M1::DurationFromTop(M1::ExhaustTopY()), 161.43f, 0.01f},
		{"above the piston", M1::DurationFromTop(160), 360},
		{"below the piston", M1::DurationFromTop(90), 0},
	});
}

TEST(EngineModule1, CaseNutsAreTightenedCrosswise) {
	// Holds each index from 0 to 9 once; a repeated one would leave another nut out. The node
	// names count from 1, hence dado_carter_10.
	EXPECT_THAT(M1::CaseCrossOrder(), ElementsAre(6, 0, 4, 8, 2, 7, 5, 9, 3, 1));
	EXPECT_EQ(M1::CaseFastenerNodes().size(), 40u);
	EXPECT_EQ(M1::CaseFastenerNodes()[39], "dado_carter_10");
	EXPECT_EQ(M1::HeadStackNodes().size(), 9u);
}

TEST(EngineModule1, NutsKeepTheirThreadPhase) {
	// Whole turns drop out, and the angle runs backwards: a quarter of a pitch gives 360 - 90 =
	// 270.
	EXPECT_FLOAT_EQ(M1::ThreadPhaseDeg(2, 1), 0);
	EXPECT_FLOAT_EQ(M1::ThreadPhaseDeg(0.25f, 1), 270);
	for (const M1Part& part : M1::Parts()) {
		if (part.kind != "dado") continue;
		// Measured the same way, 180 is half a pitch and 86.4 is 0.76 of one: 360 - 273.6.
		const bool onCrankcase = part.id.starts_with("m1_dado_carter_");
		EXPECT_NEAR(part.axialDeg, onCrankcase ? 180 : 86.4f, 0.01f) << part.id;
	}
}

TEST(EngineModule2, GearsMesh) {
	const struct {
		const char* part;
		float axialDeg;
	} cases[] = {
		{"m2_pignone", -107.781029f},      {"m2_corona", 75.169792f},         {"m2_multiplo", -78.465378f},
		{"m2_ingranaggio_1", 104.638069f}, {"m2_ingranaggio_4", 105.447662f}, {"m2_ingranaggio_avviamento", 180},
		{"m2_settore", 363.913055f},
	};
	// Angles are compared as they come, without taking off whole turns: the sector stands at
	// 363.9, and 3.9 would fail here although it looks the same.
	for (const auto& c : cases) EXPECT_NEAR(M2::Part(c.part)->axialDeg, c.axialDeg, 0.001f) << c.part;
}

TEST(EngineModule2, KnowsWhatTheSectorSweeps) {
	// Gives a point 40 away from `Lay`, turned by `degreesOff` from the direction WheelDirDeg.
	const auto at = [](float degreesOff) {
		const float angle = (M2::WheelDirDeg() + degreesOff) * Engine::DegToRad;
		return M2::Lay + 40.f * Vec2{std::cos(angle), std::sin(angle)};
	};
	// The centre itself doesn't count as swept. The sector has to reach beyond 49 degrees on one
	// side and end before 51 on the other; the probes keep clear of the edge, where rounding could
	// decide.
	EXPECT_FALSE(M2::InSector(M2::Lay));
	EXPECT_TRUE(M2::InSector(at(0)));
	EXPECT_TRUE(M2::InSector(at(-49)));
	EXPECT_FALSE(M2::InSector(at(51)));
	EXPECT_FALSE(M2::InSector(at(180)));
}

TEST(EngineModule2, ListsTheClutchForAChange) {
	// The longer list has 55 - 34 = 21 nodes more and starts at another part. Front and back are
	// checked because the order belongs to the result.
	const std::vector<std::string> clutch = M2::ClutchNodes(false), all = M2::ClutchNodes(true);
	EXPECT_EQ(clutch.size(), 34u);
	EXPECT_EQ(clutch.front(), "mozzetto");
	EXPECT_EQ(clutch.back(), "disco_sughero_4");
	EXPECT_EQ(all.size(), 55u);
	EXPECT_EQ(all.front(), "chiavetta_pignone");
}

TEST(EngineModule3, ManifoldHasItsLength) {
	Vec3 direction;
	const std::vector<Vec3> path = M3::ManifoldPath(direction);
	// Stops here on a wrong count, since `back()` below needs at least one point.
	ASSERT_EQ(path.size(), 28u);
	float length = 0;
	// 28 points make 27 straight pieces. Their sum has to reach ManLength, so the points must lie
	// close enough for the bends to lose less than 0.01.
	for (size_t i = 1; i < path.size(); ++i) length += glm::distance(path[i - 1], path[i]);
	EXPECT_NEAR(length, M3::ManLength, 0.01f);
	ExpectNear(path.back(), {189.64217f, -118.0873f, 12}, "end");
	ExpectNear(direction, M3::Dir(122), "direction at the end");
}

TEST(EngineModules, EveryPartHasItsAssemblyStep) {
	const BlueprintPtr blueprint = AllodolaVudazaruzoData::Vudazaruzo();
	// Both sets live through all three modules, so a double is found across modules too and not
	// just within one.
	std::set<std::string> ids, nodes;
	size_t counts[3] = {};
	int module = 0;
	for (const auto& parts : {M1::Parts(), M2::Parts(), M3::Parts()}) {
		for (const M1Part& part : parts) {
			EXPECT_TRUE(ids.insert(part.id).second) << part.id << " stands twice";
			if (part.node.empty()) continue;
			EXPECT_TRUE(blueprint->Find(part.node)) << part.id << " " << part.node;
			// Only versions of a part may share a step.
			EXPECT_TRUE(!M3::IsDefault(&part) || nodes.insert(part.node).second) << part.id << " " << part.node;
		}
		counts[module++] = parts.size();
	}
	// Exact counts, so whoever adds or drops a part has to change them here as well.
	EXPECT_THAT(counts, ElementsAre(67, 102, 71));
	EXPECT_EQ(M2::NewNodes().size(), 76u);
	EXPECT_EQ(M3::NewNodes().size(), 52u);
	EXPECT_EQ(M1::MeshNames().size() + M2::MeshNames().size() + M3::MeshNames().size(), 163u)
		<< "one is in two modules";
}

TEST(M1Part, TurnsAboutItsOwnAxisFirst) {
	M1Part part;
	ExpectNear(part.Rot() * Vec3{1, 2, 3}, {1, 2, 3}, "unturned");
	part.euler = M2::AlongZ;
	ExpectNear(part.Rot() * Vec3{0, 1, 0}, {0, 0, 1}, "own y along the shaft");
	part.axialDeg = 30;
	// The turn about the part's own y comes first and takes x to (0.866, 0, -0.5). AlongZ then
	// takes z to -y, which gives (0.866, 0.5, 0). In the other order the result would keep z =
	// -0.5.
	ExpectNear(part.Rot() * Vec3{1, 0, 0}, {std::cos(30 * Engine::DegToRad), 0.5f, 0}, "own x at 30 degrees");
}

TEST(M1Quota, NamesItsSource) {
	EXPECT_EQ(M1Quota::Tipo(int(M1Fonte::Norma)), "norma");
	// A number without a source of its own, a negative one included, falls back to this text.
	EXPECT_EQ(M1Quota::Tipo(7), "DA CONFERMARE");
	EXPECT_EQ(M1Quota::Tipo(-1), "DA CONFERMARE");
}

// -------------------------------------------------------------------------------------------------- versions

TEST(Variants, FollowTheInstalledParts) {
	// The kind decides where it is one of the known ones; an exhaust without a kind can still be
	// told by its id. No exhaust at all and an unknown kind both end at the Siluro.
	const struct {
		std::shared_ptr<PartData> exhaust;
		std::string_view variant;
	} exhausts[] = {
		{nullptr, M3::VarSiluro},
		{MakePart("x", "Exhaust", "Padella"), M3::VarSiluro},
		{MakePart("x", "Exhaust", "Semiespansione"), M3::VarProma},
		{MakePart("x", "Exhaust", "Espansione"), M3::VarQuattrini},
		{MakePart("scarico_quattrini_quattrini_m3xc", "Exhaust"), M3::VarQuattrini},
		{MakePart("x", "Exhaust", "down pipe"), M3::VarSiluro},
	};
	for (const auto& c : exhausts)
		EXPECT_EQ(M3::ExhaustVariant(c.exhaust.get()), c.variant) << (c.exhaust ? c.exhaust->kind : "none");

	const struct {
		float kg;
		// A mass of 0 or less counts as not given and must not pass for a very light flywheel. The
		// limit lies somewhere between 1.15 and 2.
		std::string_view variant;
	} flywheels[] = {{0, M3::VarFlyStd}, {1.15f, M3::VarFlyRacing}, {2, M3::VarFlyStd}, {-1, M3::VarFlyStd}};
	for (const auto& c : flywheels) {
		PartData ignition;
		ignition.flywheelMassKg = c.kg;
		EXPECT_EQ(M3::FlywheelVariant(&ignition), c.variant) << c.kg;
	}
	EXPECT_EQ(M3::ClutchVariant(FourPlateClutch().get()), M3::VarClutchRacing);
	EXPECT_EQ(M3::ActiveVariants(nullptr), M3::DefaultVariants());
}

TEST(Variants, OpenGatesAndShowParts) {
	// Plays the part of the installed set: a racing clutch, an expansion exhaust and null for
	// whatever else is asked, so the flywheel stays the standard one.
	const M3::InstalledLookup racing = [](std::string_view function) -> PartPtr {
		if (function == "Clutch") return FourPlateClutch();
		return function == "Exhaust" ? MakePart("x", "Exhaust", "Espansione") : nullptr;
	};
	EXPECT_THAT(M3::Gates(racing), ElementsAre("frizione_4_dischi", "scarico_espansione"));
	EXPECT_THAT(M3::Gates([](std::string_view) { return nullptr; }), IsEmpty());

	const M3::VariantSet active = M3::ActiveVariants(racing);
	EXPECT_TRUE(M3::VariantVisible(M3::Part("m3_marmitta_quattrini"), &active));
	EXPECT_FALSE(M3::VariantVisible(M2::Part("m2_disco_sughero_1"), &active)) << "the racing pack is in its place";
	EXPECT_TRUE(M3::VariantVisible(M3::Part("m3_statore"), &active));
	// A null set stands for the default versions, which don't include the racing flywheel.
	EXPECT_FALSE(M3::VariantVisible(M3::Part("m3_volano_racing"), nullptr));
}

TEST(Variants, ShopShowsWhatComesNearest) {
	// These parts share the category Other, so `system` alone tells one shelf from another.
	auto shelf = [](const char* system) {
		auto part = MakePart("x", "Other");
		part->system = system;
		return part;
	};
	const struct {
		std::shared_ptr<PartData> part;
		size_t count;
		bool dedicated;
		const char* note;
	} cases[] = {
		{FourPlateClutch(), 11, true, "pacco 4 + 3 dischi"},
		{MakePart("x", "Clutch"), 9, false, "pacco originale 3 + 2 dischi"},
		{MakePart("x", "Cylinder"), 6, false, "gruppo termico 125 RU3 (Ø55 x 51)"},
		{MakePart("x", "Ignition"), 2, false, "volano originale con statore"},
		{MakePart("scarico_proma_proma_classica", "Exhaust", "Semiespansione"), 2, true, "espansione Proma"},
		{MakePart("x", "Carburetor"), 6, false, "Dell'Orta SHBC 19/19"},
		{MakePart("x", "Gasket"), 1, false, "guarnizione di base del 125 RU3"},
		{shelf("primaria"), 2, false, "primaria 24/61"},
		{shelf("filtro"), 2, false, "collettore Ø19 originale"},
		{shelf("albero"), 5, false, "albero motore RU3"},
		{shelf("sella"), 0, false, ""},
		{nullptr, 0, false, ""},
	};
	// `dedicated` is true where the preview shows the part's own model. Otherwise the nearest one
	// stands in, and the note says which. Without anything near, or without a part, list and note
	// are empty.
	for (const auto& c : cases) {
		const M3::PartPreview preview = M3::PreviewParts(c.part.get());
		EXPECT_EQ(preview.parts.size(), c.count) << c.note;
		EXPECT_EQ(preview.dedicated, c.dedicated) << c.note;
		EXPECT_EQ(preview.note, c.note);
	}
}

TEST(PartFunction, NamesTheJob) {
	EXPECT_EQ(PartFunction(nullptr), "");
	// The category is read regardless of case and given back in the enum's spelling.
	EXPECT_EQ(PartFunction(MakePart("x", "carburetor").get()), "Carburetor");
	EXPECT_EQ(PartFunction(MakePart("specchietto", "Other").get()), "other:specchietto") << "no shelf: its own id";
}
