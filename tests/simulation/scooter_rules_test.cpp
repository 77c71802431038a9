// Rules about single parts: machining, intake, oil, prototype.

#include "simulation/build_test.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/intake_rules.h"
#include "simulation/engine/prototype_rules.h"

using namespace Torvella;
using namespace Torvella::AllodolaBuildFactory;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;

using MachiningTest = BuildTest;
using PrototypeTest = BuildTest;

// Feeds made-up parts to RequiredMachining and compares the whole list, so missing work, surplus
// work and a wrong order all fail.
TEST(Machining, FollowsFromCylinderCrankAndCrankcase) {
	PartData stock, racing, plain, full;
	stock.id = "carter_allodola_carter_originale_allodola";
	racing.id = "carter_x";
	plain.stroke = full.stroke = 51;
	// Plain and full cranks differ in this name alone, which is what marks full shoulders.
	full.name = "Albero Spalle Piene";
	struct Case {
		const char* what;
		float bore, stroke, cc, spigot;
		const char* intake;
		const PartData *crank, *carter;
		float mouth, chamber;
		std::vector<std::string> needed;
	};
	const std::string mouth = "barenatura_imbocco_cilindro", studs = "prigionieri_lunghi_m7",
					  transfers = "raccordatura_travasi", valve = "asportazione_valvola_rotante",
					  chamber = "barenatura_camera_manovella";
	// Neighbouring cases differ in few values, to show what triggers each job. In a stock
	// crankcase a spigot fits a mouth of its own width: 63 in 63 needs nothing, 63.02 asks for
	// boring again. A chamber bored once takes full shoulders at stroke 51 but not a stroke of 54.
	const Case cases[] = {
		{"130 cc without dimensions", 56, 51, 130, 0, "", &plain, &stock, 60, 0, {mouth}},
		{"the same on a racing crankcase", 56, 51, 130, 0, "", &plain, &racing, 60, 0, {}},
		{"a spigot as wide as the mouth", 56, 51, 130, 63, "", &plain, &stock, 63, 0, {}},
		{"a spigot too wide", 56, 51, 130, 63.02f, "", &plain, &stock, 63, 0, {mouth}},
		{"a full bore", 57, 51, 120, 0, "", &plain, &stock, 0, 0, {studs, transfers}},
		{"a reed valve on the cylinder", 50, 43, 90, 0, "Lamellare al cilindro", &plain, &stock, 0, 0, {valve}},
		{"full shoulders", 50, 51, 90, 0, "", &full, &stock, 0, 0, {chamber}},
		{"full shoulders in a bored chamber", 50, 51, 90, 0, "", &full, &stock, 0, ChamberStep1Mm, {}},
		{"a long stroke in a chamber bored once", 50, 54, 90, 0, "", &plain, &stock, 0, ChamberStep1Mm, {chamber}},
	};
	for (const Case& c : cases) {
		PartData cylinder;
		cylinder.id = "cil";
		cylinder.bore = c.bore;
		cylinder.stroke = c.stroke;
		cylinder.displacement = c.cc;
		cylinder.spigotMm = c.spigot;
		cylinder.intake = c.intake;
		EXPECT_EQ(RequiredMachining(&cylinder, c.crank, c.carter, c.mouth, c.chamber), c.needed) << c.what;
	}
	// The step from stock to bored lies between 88.48 and 88.49 mm, so a hundredth decides which
	// shoulder width fits.
	EXPECT_EQ(ShoulderMaxMm(88.49f), ShoulderStep1Mm);
	EXPECT_EQ(ShoulderMaxMm(88.48f), ShoulderStockMm);
}

TEST_F(MachiningTest, WhatALevelHasHadDoneIsWhatItsPartsNeed) {
	for (int number = 1; number <= 4; ++number) {
		UseLevel(number);
		const PartPtr cylinder = Cylinder(*career, scooter.get());
		// Superset: the parts may need more than the level lists, but nothing listed may be
		// missing. The recommended work below has to match exactly.
		EXPECT_THAT(RequiredMachining(*career, scooter.get(), cylinder.get()),
					IsSupersetOf(database->Level(number)->requiredMachining))
			<< number;
		EXPECT_EQ(RecommendedMachining(cylinder.get()), database->Level(number)->recommendedMachining) << number;
	}
}

TEST(Intake, FilterIsKnownByItsName) {
	using namespace IntakeAndAirFilterSystem;
	struct Case {
		const char *id, *kind;
	};
	// Several ids match more than one word, so the order of the checks counts:
	// cono_con_Tromboncino holds cono too but must come out as tromboncino, whatever the case of
	// its letters, and an id without a known word falls back to airbox.
	for (const Case& c : {Case{"cono_con_Tromboncino", "tromboncino"},
						  {"cono_airbox_originale", "airbox_mod"},
						  {"x_air_box", "airbox_spugna"},
						  {"filtro_a_cono", "cono"},
						  {"altro", "airbox"}}) {
		PartData part;
		part.id = c.id;
		EXPECT_EQ(ForPart(&part).kind, c.kind);
	}
	// The jet in use, 72, plus 8 points gives the 80 in the text; with 0 below, the text names no
	// resulting jet.
	EXPECT_EQ(Advice(Stock, Cone, 72),
			  "Più aria (filtro a cono in spugna): alza il getto massimo di 8 punti (circa 80), "
			  "altrimenti smagrisce e grippa.");
	EXPECT_EQ(Advice(Cone, Stock, 0),
			  "Meno aria (scatola filtro originale): scendi di 8 punti di getto, altrimenti è grassa.");
	EXPECT_EQ(Advice(AirboxMod, AirboxMod, 0), "Stessa portata d'aria: il getto resta quello.");
}

TEST(FuelMix, TooLittleOilSeizesATunedEngine) {
	using namespace FuelMixSystem;
	EngineBuild stock, tuned;
	stock.displacement = 50;
	stock.nominalCV = 3;
	tuned.displacement = 130.1f;
	// Both conditions have to meet: at 0.6 instead of 0.8 the tuned engine is spared, and the
	// stock one is spared at 0.8 too.
	EXPECT_FLOAT_EQ(SeizeRate(&tuned, 1, 0.8f, 1), 0.15f);
	EXPECT_EQ(SeizeRate(&tuned, 1, 0.6f, 1), 0);
	EXPECT_EQ(SeizeRate(&stock, 1, 0.8f, 1), 0);
	EXPECT_FLOAT_EQ(HeatFactor(&tuned, 1), 1.1f);
	EXPECT_EQ(HeatFactor(nullptr, 1), 1);
	EXPECT_FLOAT_EQ(PowerFactor(5), 0.9f);
	EXPECT_FLOAT_EQ(PowerFactor(4.5f), 0.97f);
	EXPECT_FALSE(Smoky(4.5f));
	EXPECT_THAT(Advice(&tuned), HasSubstr("(130 cc)"));
}

TEST_F(PrototypeTest, TwinNeedsItsWholeKit) {
	UseLevel(1);
	const PartPtr twin = DatabaseManager::GetPart("cil_proto_egik406_twin"),
				  crank = DatabaseManager::GetPart(PrototypeRules::TwinCrankId);
	ASSERT_TRUE(twin && crank);
	// The obstacles are cleared one by one, frame first and crankcase second, and the message
	// moves on to the next; an empty text means the part may be mounted.
	EXPECT_THAT(PrototypeRules::MountBlock(*career, scooter.get(), twin.get()), HasSubstr("entra solo nel Telaio"));
	EXPECT_THAT(PrototypeRules::MountBlock(*career, scooter.get(), DatabaseManager::GetPart("gasket_04").get()),
				IsEmpty());

	scooter->prototypeChassis = true;
	EXPECT_THAT(PrototypeRules::MountBlock(*career, scooter.get(), twin.get()), HasSubstr("prima monta il Carter"));
	EXPECT_THAT(PrototypeRules::MountBlock(*career, scooter.get(), crank.get()),
				HasSubstr("va solo sull'Egik 406 Twin"));
	Mount("carter_proto_bfax_h2o");
	EXPECT_THAT(PrototypeRules::MountBlock(*career, scooter.get(), twin.get()), IsEmpty());

	MountEngine(twin->id)->workFraction = 2;
	Mount(crank->id);
	// Cylinder, crank and crankcase are already in, so these seven are what remains, in this
	// order.
	EXPECT_THAT(PrototypeRules::Missing(*career, scooter.get()),
				ElementsAre("Doppio radiatore H2O", "Pompa acqua elettrica + vaschetta",
							"Tubi silicone con raccordi Ergal",
							"Pompa benzina + serbatoio anti-vuoto (carburatore da 42)", "Frizione Prototipo CNC 105 Nm",
							"Wheelie Bar", "Piombatura anteriore 8 kg"));
	EXPECT_FALSE(Build()->vehicle->liquidCooled);

	// Mounts the rest of the kit from the catalogue; cylinder, crankcase and crank are skipped
	// because they were mounted above.
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->frame == "proto" && part->Category() != PartCategory::Cylinder &&
			Function(part.get()) != "other:carter" && Function(part.get()) != "other:albero")
			Mount(part->id);
	EXPECT_THAT(PrototypeRules::StartBlock(*career, scooter.get()), IsEmpty());

	const BuildPtr build = Build();
	const VehiclePtr stock = DatabaseManager::GetVehicle("allodola_ru3");
	EXPECT_TRUE(build->vehicle->liquidCooled);
	EXPECT_FLOAT_EQ(build->displacement, 449.5f);
	EXPECT_FLOAT_EQ(build->nominalCV, 85 + 11 * 1.22f);
	EXPECT_FLOAT_EQ(build->vehicle->wheelbaseM, 1.18f + 0.05f);
	EXPECT_FLOAT_EQ(build->vehicle->cgHeightM, stock->cgHeightM - 0.025f);
	// The build works on its own vehicle data: the changes above mustn't reach the catalogue's
	// entry.
	EXPECT_FALSE(stock->liquidCooled);
	EXPECT_THAT(PrototypeRules::BalanceAdvice(*career, scooter.get()), HasSubstr("Metti 8 kg di zavorra"));
}

TEST_F(PrototypeTest, FrameWithoutEngineAsksForOne) {
	UseLevel(1);
	EXPECT_THAT(PrototypeRules::Missing(*career, scooter.get()), IsEmpty());
	scooter->prototypeChassis = true;
	// With no engine the message names that alone, not the other parts of the kit.
	scooter->engineItemUid.clear();
	EXPECT_EQ(PrototypeRules::StartBlock(*career, scooter.get()),
			  "Prototipo non pronto, manca: Motore Prototipo H2O (prima il Carter BFA-X H2O)");
}
