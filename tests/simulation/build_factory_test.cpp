/*
 * Checks how a scooter is put together from catalogue parts and how a build derives its gears,
 * jets, squish, power and mass from them. Tests either use a tiny catalogue of their own, where
 * each figure can be worked out by hand, or the game's catalogue at a tuning level. Mounting
 * changes the career and the owned scooter, and Build then computes a new result from these and
 * the workshop state. A changed setting therefore shows only after another Build.
 */
#include "simulation/engine/build_factory.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "simulation/build_test.h"
#include "simulation/connect.h"
#include "simulation/engine/engine_curve.h"

using namespace Torvella;
using namespace Torvella::AllodolaBuildFactory;
using testing::ElementsAre;
using testing::FloatEq;
using testing::IsEmpty;

using BuildFactoryTest = BuildTest;

static std::shared_ptr<PartData> Part(const std::string& json) { return Engine::ReadJson<PartData>(json); }

TEST_F(BuildFactoryTest, OnePartForEachFunction) {
	UseCatalogue(R"({"id":"carb_a","category":"Carburetor"},{"id":"carb_b","category":"Carburetor"},
		{"id":"albero","category":"Other","system":"albero","stroke":51})");
	// Both carburettors have the same function, so the second takes the place of the first, which
	// stays in the inventory. The crank has another function and displaces neither.
	const ItemPtr first = Mount("carb_a"), second = Mount("carb_b"), crank = Mount("albero");
	EXPECT_FALSE(first->IsInstalled());
	EXPECT_EQ(second->installedOnVehicleUid, scooter->uid);
	EXPECT_EQ(Installed(*career, scooter.get(), "Carburetor")->id, "carb_b");
	EXPECT_EQ(career->inventory.size(), 4u); // with the stock engine: nothing is thrown away

	// The stroke of the owned item goes before the catalogue's: CrankStroke gives 54, while the
	// shared catalogue entry keeps its 51.
	crank->strokeMm = 54; // as it was bought
	EXPECT_EQ(CrankStroke(*career, scooter.get()), 54);
	EXPECT_EQ(DatabaseManager::GetPart("albero")->stroke, 51);
	EXPECT_EQ(Installed(*career, nullptr, "Carburetor"), nullptr);
}

TEST_F(BuildFactoryTest, UnknownPartsChangeNothing) {
	UseCatalogue("");
	const std::string engine = scooter->engineItemUid;
	log.clear();
	// An empty id is logged for an engine but passed over in silence for a part, hence two log
	// lines from three calls.
	InstallEngine(*career, *scooter, "");
	InstallPart(*career, *scooter, "");
	InstallPart(*career, *scooter, "x");
	EXPECT_EQ(scooter->engineItemUid, engine);
	EXPECT_THAT(scooter->installedItemUids, IsEmpty());
	EXPECT_THAT(log, ElementsAre("[AllodolaSim] cilindro non in catalogo: ", "[AllodolaSim] pezzo non in catalogo: x"));

	// A save may name a part that the catalogue lacks; the stock cylinder then stands in instead
	// of a null.
	career->FindItem(engine)->partId = "di_un_aggiornamento"; // that is missing now
	EXPECT_EQ(Cylinder(*career, scooter.get())->id, "stock_allodola_ru3");
}

TEST_F(BuildFactoryTest, GearsAndPrimaryComeFromTheirTeeth) {
	const auto ratios = [](const char* teeth) {
		PartData gearbox;
		gearbox.gearSet = teeth;
		return GearRatios(&gearbox);
	};
	// A ratio is driven over driving teeth: 57/12 = 4.75, 42/15 = 2.8 and 36/18 = 2. Commas and
	// blanks around the numbers don't matter. Two pairs, or a single one as for a lone fourth
	// gear, are no full gearbox and give an empty list.
	EXPECT_THAT(ratios("12/57 15/42, 18 / 36"), ElementsAre(FloatEq(4.75f), FloatEq(2.8f), FloatEq(2)));
	EXPECT_THAT(ratios("12/57 15/42"), IsEmpty());
	EXPECT_THAT(ratios("4a 23/45"), IsEmpty());

	int drive = 0, driven = 0;
	EXPECT_TRUE(TryTeeth("Primaria denti dritti 24/72 DRT", drive, driven));
	EXPECT_EQ(driven, 72);
	// Here and in the next call the driven wheel would have fewer teeth than the driving one, so
	// the pair is refused.
	EXPECT_FALSE(TryTeeth("72/24", drive, driven));
	EXPECT_FALSE(TryTeeth("corta 9/7", drive, driven));

	UseCatalogue(R"({"id":"cambio","category":"Other","system":"cambio","gearSet":"12/57 15/42 18/36"},
		{"id":"primaria","category":"Other","system":"primaria","name":"Primaria 24/72"})",
				 R"(,"crossShaftMaxNm":24,"gearboxMaxNm":40)");
	std::string label;
	// Without a mounted primary the vehicle's own 2.5 counts; afterwards the teeth in the part's
	// name give 72/24 = 3.
	EXPECT_FLOAT_EQ(PrimaryRatio(*career, scooter.get(), &label), 2.5f);
	EXPECT_EQ(label, "di serie");
	Mount("cambio");
	Mount("primaria");
	EXPECT_FLOAT_EQ(PrimaryRatio(*career, scooter.get(), &label), 3);
	EXPECT_EQ(label, "24/72");
	// Build must change a copy of the vehicle. Were the catalogue's entry altered, each later
	// scooter of this model would inherit the gears and the reinforced limits.
	const VehiclePtr changed = Build()->vehicle, stock = DatabaseManager::GetVehicle("allodola_ru3");
	EXPECT_FLOAT_EQ(changed->gearRatios[0], 4.75f);
	EXPECT_EQ(changed->crossShaftMaxNm, ReinforcedCrossNm);
	EXPECT_EQ(changed->gearboxMaxNm, ReinforcedGearboxNm);
	EXPECT_EQ(stock->gearRatios[0], 5);
	EXPECT_EQ(stock->crossShaftMaxNm, 24);
}

TEST_F(BuildFactoryTest, CarburettorsStateTheirThroatAndJets) {
	const auto carb = Part(R"({"id":"carburatore_polini_stage6_voca_pwk_28_34_polini_stage6_voca","venturiMm":28,
		"note":"Il venturi conta: Venturi 28,5 mm"})");
	// A diameter written in the note goes before the venturiMm field, so 28.5 wins over 28 until
	// the note is replaced by one without a figure.
	EXPECT_FLOAT_EQ(ChokeMm(carb.get()), 28.5f);
	carb->note = "nessun diametro";
	EXPECT_FLOAT_EQ(ChokeMm(carb.get()), 28);

	ASSERT_EQ(CarbJetData().size(), 28u);
	const CarbJets* jets = CarbJetTable(carb.get());
	ASSERT_TRUE(jets);
	EXPECT_EQ(jets->MaxFor(31), 138); // 30 and 32 are equally near
	EXPECT_EQ(jets->MaxFor(50), 152);
	EXPECT_EQ(jets->Min(), "45–48");
	EXPECT_EQ(CarbJetData()[0].Range(), "52–60");
	// Each id in the jet table must exist in the catalogue, or its row could not match a part that
	// can be mounted.
	for (const CarbJets& row : CarbJetData())
		for (const std::string& id : row.partIds) EXPECT_TRUE(DatabaseManager::GetPart(id)) << id;
}

TEST_F(BuildFactoryTest, JetSetsTheMixture) {
	UseLevel(2);
	const BuildPtr build = Build();
	ASSERT_EQ(JetNeeded(database.get(), *build), 76);
	struct Case {
		int jet;
		float ratio;
	};
	// The ratio is the square of fitted over needed jet, held between 0.3 and 3. Jet 38 gives
	// (38/76)² = 0.25, raised to 0.3; jet 152 gives 4, cut to 3; jet 68 gives about 0.8. The order
	// of the cases matters: jet 0 expects the 0.3 that the case before it stored.
	for (const Case& c : {Case{76, 1}, Case{38, 0.3f}, Case{0, 0.3f}, Case{152, 3}, Case{68, 68 * 68 / (76.f * 76)}}) {
		state->faults->jetSize = c.jet; // 0 leaves what is stored
		Build();
		EXPECT_FLOAT_EQ(scooter->jetRatio, c.ratio) << c.jet;
	}

	state->faults->jetSize = 0;
	Mount("filtro_vari_tromboncino_d_aspirazione_aperto"); // left on the stock filter's jet it runs lean
	EXPECT_NEAR(JetNeeded(database.get(), *Build()), 88, 0.01f);
	// 76²/88² is about 0.746. The 68 jet of the last case above no longer plays a part.
	EXPECT_NEAR(scooter->jetRatio, 76 * 76 / (88.f * 88), 1e-4f);
}

TEST_F(BuildFactoryTest, SquishIsMeasuredAndCorrectedByTheGasket) {
	EXPECT_FLOAT_EQ(RoundCaliper(1.125f), 1.1f);
	EXPECT_FLOAT_EQ(RoundCaliper(1.375f), 1.4f);
	bool collision = false;
	EXPECT_FLOAT_EQ(SquishPowerFactor(0.85f, 0.9f, 1.1f, 0.8f, collision), 1.005f);
	EXPECT_FALSE(collision);
	EXPECT_FLOAT_EQ(SquishPowerFactor(0.7f, 0.9f, 1.1f, 0.8f, collision), 0.8f);
	EXPECT_TRUE(collision);

	const auto cylinder = Part(R"({"id":"cil","stroke":51})");
	EXPECT_FLOAT_EQ(MeasureSquish(nullptr, nullptr, cylinder.get(), nullptr, nullptr, 51), 1);
	// A crank with 1 mm more stroke lifts the piston by half of that, so the squish falls from 1
	// to 0.5 mm.
	EXPECT_FLOAT_EQ(MeasureSquish(nullptr, nullptr, cylinder.get(), nullptr, nullptr, 52), 0.5f);

	UseCatalogue(
		R"({"id":"g02","category":"Gasket","thicknessMm":0.2,"price":5},{"id":"g09","category":"Gasket","thicknessMm":0.9,"price":5},
		{"id":"g08","category":"Gasket","thicknessMm":0.8,"price":5},{"id":"g10","category":"Gasket","thicknessMm":1,"price":0})");
	float squish = 0;
	// Without a gasket given the squish is 0.5 mm, and g08 makes it 0.9, so a gasket counts by
	// what it has above 0.4 mm. g09 would give 1.0 and g02 only 0.3.
	const PartPtr gasket = GasketForSquish(nullptr, nullptr, cylinder.get(), nullptr, 52, squish);
	ASSERT_TRUE(gasket);
	EXPECT_EQ(gasket->id, "g08"); // both put it inside the window: the thinner
	EXPECT_FLOAT_EQ(squish, 0.9f);
}

TEST_F(BuildFactoryTest, WhatTheWorkshopKnowsCounts) {
	UseLevel(3);
	const BuildPtr fresh = Build();
	state->ringWear = 50;
	state->fuelOilPct = 5;
	state->faults->measuredSquishMm = 1.3f;
	state->faults->ignitionAdvanceDeg = 21;
	const BuildPtr worn = Build();
	// Dividing by the fresh build cancels all that both share. What remains is 0.9 · 0.9 · 0.95,
	// about 77 % of the power.
	EXPECT_NEAR(worn->staticFactor / fresh->staticFactor, 0.9f * 0.9f * 0.95f, 1e-4f);
	EXPECT_FLOAT_EQ(worn->squishMm, 1.3f);
	EXPECT_FLOAT_EQ(worn->Advance(5000), 21);
	const ItemPtr cylinder = career->FindItem(scooter->engineItemUid);
	const std::string partId = std::exchange(cylinder->partId, "di_un_aggiornamento"); // that is missing now
	EXPECT_GE(Build()->squishMm, 1.4f) << "of the stock cylinder that stands in";
	cylinder->partId = partId;

	// Without a workshop state there is no wear or measurement, so the factor is that of the fresh
	// build again.
	state = nullptr;
	EXPECT_FLOAT_EQ(Build()->staticFactor, fresh->staticFactor);
	Mount("sella_vari_sella_racing_vetroresina_carbonio_alcantara");
	EXPECT_NEAR(Build()->totalMassKg - fresh->totalMassKg, -3.3f, 0.05f);
}

TEST_F(BuildFactoryTest, RidersBringTheirOwnParts) {
	AIRiderProfile rider;
	rider.cylinderPartIdOverride = "cil_falcracing144";
	const TempScooter temp = CreateTemp(*database->Level(4), &rider);
	// The rider's cylinder replaces that of the level, while the exhaust still comes from the
	// level.
	EXPECT_EQ(Cylinder(*temp.career, temp.vehicle.get())->id, "cil_falcracing144");
	EXPECT_EQ(Installed(*temp.career, temp.vehicle.get(), "Exhaust")->id, database->Level(4)->exhaustPartId);
	EXPECT_FLOAT_EQ(temp.vehicle->ignition.Evaluate(5000), 17.5f);
}

TEST_F(BuildFactoryTest, ThePlayersScooterIsFoundOrMade) {
	career = SaveData::CreateNew();
	scooter = career->CreateVehicle("allodola_ru3", 100, 0);
	const OwnedVehiclePtr first = PlayerAllodola(*career);
	// Owning the scooter is not enough: another one is returned until this one is the active
	// vehicle.
	EXPECT_NE(first, scooter);
	career->activeVehicleUid = scooter->uid;
	EXPECT_EQ(PlayerAllodola(*career), scooter);

	// A save without vehicles gets one made and added, so the call also changes the career.
	SaveData empty;
	ASSERT_TRUE(PlayerAllodola(empty));
	EXPECT_EQ(empty.vehicles.size(), 1u);
}

TEST_F(BuildFactoryTest, ANewCareerStartsWithItsModel) {
	ConnectSimulation();
	for (const auto& [model, cylinder] : {std::pair{"50", "cil_allodola50_originale"}, {"ru3", "stock_allodola_ru3"}}) {
		SaveGameSystem::NewCareer(2, 6000, model, true, RealismLevel::Facile, database);
		const SavePtr started = EncryptedLocalSaveManager::Current();
		EXPECT_EQ(Cylinder(*started, PlayerAllodola(*started).get())->id, cylinder);
	}
	// The current career is held statically and would otherwise reach into the next test.
	SaveGameSystem::ResetForTests();
}
