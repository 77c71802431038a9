/*
 * Tests the advice of the master mechanic. Evaluate rates a catalogue part against the mounted
 * build with a light and a list of reasons, MountCheck says whether a node may go on, and RaceRisk
 * picks one warning before a race. They read the current save, vehicle and state, so the tests
 * change a field, a part or the tuning level and ask again. Specs, StepAdvice and LevelSummary are
 * checked for their wording, with Italian decimal commas.
 */
#include "workshop_rules/master/master_mechanic.h"

#include "data/career/save_slots.h"
#include "engine/core/preferences.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/riding/chassis.h"
#include "workshop_rules/connect.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

class MasterMechanic : public WorkshopTest {
protected:
	ShopVerdict Judge(std::string_view partId) {
		return MasterMechanicAdvisor::Evaluate(DatabaseManager::GetPart(partId).get(), *s->save, s->vehicle.get(),
											   s->state.get());
	}
	std::string Refusal(std::string_view nodeId) {
		std::string reason;
		const bool ok =
			MasterMechanicAdvisor::MountCheck(Node(nodeId), *s->save, s->vehicle.get(), s->state.get(), reason);
		// A refusal without a reason, or a reason without a refusal, fails in whichever test asks.
		EXPECT_EQ(ok, reason.empty());
		return reason;
	}
	void UseLevel(int level) { s->ApplyLevelPreset(*s->db->Level(level)); }
};

TEST_F(MasterMechanic, SaysHowAPartOfTheShopSuitsTheStockScooter) {
	struct Case {
		const char* partId;
		CompatLight light;
		const char* reason; // one of them begins like this; empty = there is none
	};
	// The stock crank and cylinder have a stroke of 51. A part can collect several reasons, so one
	// part may have two rows, and a row passes if one of its reasons begins as given. A crank of
	// 54 lifts the piston by half the difference: (54 - 51) / 2 = 1.5 mm.
	for (const Case& c : {
			 Case{"carburatore_dell_orto_dell_orto_shbc_19_19", CompatLight::Green, ""},
			 Case{"sella_dieffe_sella_lunga_biposto_con_serratura", CompatLight::Green, ""},
			 Case{"cil_polinighisa102", CompatLight::Yellow, "Serve l'albero corsa 43 (ora 51)"},
			 Case{"cil_quattrinim200", CompatLight::Yellow, "ATTENZIONE SICUREZZA TELAIO"},
			 Case{"cil_quattrinim200", CompatLight::Yellow, "La frizione montata tiene "},
			 Case{"albero_hyperbore_c60_b120", CompatLight::Yellow, "Serve un cilindro corsa 60 (ora 51)"},
			 Case{"albero_malossi_anticipato_c54", CompatLight::Yellow, "Corsa 54 su cilindro da 51: pistone +1,5 mm"},
			 Case{"albero_parmakit_spalle_piene_c51", CompatLight::Yellow, "Richiede barenatura camera di manovella"},
			 Case{"filtro_vari_tromboncino_d_aspirazione_aperto", CompatLight::Yellow, "Senza rete"},
			 Case{"gasket_02", CompatLight::Yellow, "Troppo sottile: lascia 1,30 mm di squish (minimo 1,4)"},
			 Case{"gasket_10", CompatLight::Yellow, "Da solo toglie potenza: da "},
			 Case{"scarico_proma_proma_classica", CompatLight::Yellow, "Da solo toglie potenza: da "},
			 Case{"albero_proto_twin_c552", CompatLight::Red, "Egik Twin spalle piene: entra solo"},
			 Case{"non_esiste", CompatLight::Red, "Pezzo sconosciuto"},
		 }) {
		const ShopVerdict verdict = Judge(c.partId);
		EXPECT_EQ(verdict.light, c.light) << c.partId << ": " << verdict.Headline();
		// A row without a reason expects the headline that stands for full compatibility.
		if (*c.reason)
			EXPECT_THAT(verdict.reasons, Contains(StartsWith(c.reason))) << c.partId;
		else
			EXPECT_EQ(verdict.Headline(), "Compatibile Plug & Play con i pezzi montati") << c.partId;
	}
}

TEST_F(MasterMechanic, AskedForBoringIsWhatTheCrankNeeds) {
	const std::string_view shortCrank = "albero_parmakit_spalle_piene_c51", longCrank = "albero_falc_spalle_piene_c54";
	const auto wantsBoring = Contains("Richiede barenatura camera di manovella");
	// Boring is done to the size the mounted crank needs. The crank of 51 is then content, but one
	// of 54 needs a wider chamber although the work is on the list.
	s->DoMachining(std::string(MachiningIds::ChamberBoring)); // for a stroke of 51
	EXPECT_THAT(Judge(shortCrank).reasons, Not(wantsBoring));
	EXPECT_THAT(Judge(longCrank).reasons, wantsBoring);
	// The boring belongs to the crankcase: with this one mounted, the long crank asks for none.
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "carter_sip_sip_evo");
	EXPECT_THAT(Judge(longCrank).reasons, Not(wantsBoring));
}

TEST_F(MasterMechanic, NamesAllThatAPrototypesEngineNeeds) {
	s->vehicle->prototypeChassis = true;
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "carter_proto_bfax_h2o");
	const auto needs = AllOf(StartsWith("Per girare serve anche: Frizione da almeno "), HasSubstr("Radiatore"),
							 HasSubstr("Pompa acqua"), HasSubstr("Tubi"));
	// Exactly two reasons, in this order: the crank that doesn't fit, then one sentence that
	// gathers the other missing parts.
	EXPECT_THAT(Judge("cil_proto_bfax288_h2o").reasons,
				ElementsAre(StartsWith("Serve l'albero corsa 62 (ora 51)"), needs));
}

TEST_F(MasterMechanic, AVerdictNeverGetsBetterAgain) {
	ShopVerdict verdict;
	// The worst light wins and the first reason stays the headline, so the later green changes
	// neither.
	verdict.Raise(CompatLight::Yellow, "prima");
	verdict.Raise(CompatLight::Green, "poi");
	EXPECT_EQ(verdict.light, CompatLight::Yellow);
	EXPECT_EQ(verdict.Headline(), "prima");
}

TEST_F(MasterMechanic, PartsOfAnotherFrameAreRed) {
	PartData part;
	part.category = "Exhaust";
	part.frame = "large";
	// The part is made up here and the state is null; Evaluate has to cope with both. The wrong
	// frame is then the sole reason.
	const ShopVerdict verdict = MasterMechanicAdvisor::Evaluate(&part, *s->save, s->vehicle.get(), nullptr);
	EXPECT_EQ(verdict.light, CompatLight::Red);
	EXPECT_THAT(verdict.reasons, ElementsAre("Pezzo per telaio large: la tua Allodolina è smallframe"));
}

TEST_F(MasterMechanic, SaysWhichWayACrankDiffersFromTheCylinder) {
	PartData cylinder;
	cylinder.category = "Cylinder";
	// The word describes the mounted crank of 51, not the cylinder being judged: it is too long
	// for 50 and too short for 52.
	for (const auto& [stroke, word] : {std::pair(50.0f, "lungo"), std::pair(52.0f, "corto")}) {
		cylinder.stroke = stroke;
		const ShopVerdict verdict = MasterMechanicAdvisor::Evaluate(&cylinder, *s->save, s->vehicle.get(), nullptr);
		EXPECT_THAT(verdict.Headline(), StartsWith("Albero corsa 51 più " + std::string(word) + " del cilindro ("));
	}
}

TEST_F(MasterMechanic, ListsAPartsFiguresAsAPlayerReadsThem) {
	PartData part;
	part.category = "Cylinder";
	part.bore = 57.5f;
	part.stroke = 51;
	part.baseCV = 12;
	// Printed with one decimal, so 14.25 reads 14,3, while whole numbers such as 12 have none.
	part.maxCV = 14.25f;
	part.peakRpm = 7500;
	part.redlineRpm = 9000;
	part.maxCvSupported = 20; // says nothing of a cylinder
	EXPECT_THAT(MasterMechanicAdvisor::Specs(&part),
				ElementsAre("Alesaggio 57,5 mm", "Corsa 51 mm", "Potenza 12–14,3 CV", "Picco 7500 giri, limite 9000"));
	PartData primary;
	primary.system = "primaria";
	// The teeth are given nowhere but in the name. The ratio is 69 / 27 = 2.556, shown as 2,56.
	primary.name = "Primaria 27/69 elicoidale";
	EXPECT_THAT(MasterMechanicAdvisor::Specs(&primary), ElementsAre("Denti primaria 27/69 (rapporto 2,56)"));
}

TEST_F(MasterMechanic, ACylinderGoesOnOnlyAfterItsMachining) {
	EXPECT_EQ(Refusal("cilindro"), "");
	UseLevel(3);
	// The preset counts its machining as done; clearing the list makes the cylinder wait for it
	// again.
	s->state->machiningDone.clear();
	EXPECT_THAT(Refusal("cilindro"), HasSubstr("Lavorazioni obbligatorie: "));
	// Doing just what RequiredMachining lists must be enough for MountCheck, so the two have to
	// agree.
	for (const std::string& id :
		 AllodolaBuildFactory::RequiredMachining(*s->save, s->vehicle.get(), s->Cylinder().get()))
		s->DoMachining(id);
	EXPECT_EQ(Refusal("cilindro"), "");
	EXPECT_EQ(Refusal("volano"), "");
}

TEST_F(MasterMechanic, AFullCircleCrankWantsARealChamber) {
	UseLevel(4);
	EXPECT_EQ(Refusal("albero_motore"), "");
	// The measured chamber decides, and without it both the crank and the cylinder are refused.
	s->vehicle->crankChamberMm = 0; // whatever the list of work done says
	EXPECT_THAT(Refusal("albero_motore"), StartsWith("Albero a spalle piene"));
	EXPECT_THAT(Refusal("cilindro"), HasSubstr("camera di manovella"));
}

TEST_F(MasterMechanic, WarnsOfTheGravestDangerBeforeARace) {
	const auto risk = [this] { return MasterMechanicAdvisor::RaceRisk(s.get()); };
	EXPECT_EQ(risk(), "");
	// Without a session there is nothing to warn of, and the call must not fail.
	EXPECT_EQ(MasterMechanicAdvisor::RaceRisk(nullptr), "");
	s->state->fuelOilPct = 5;
	EXPECT_EQ(risk(), "miscela al 5,0%: fumerà, imbratterà la candela e perderà potenza");
	UseLevel(4);
	EXPECT_EQ(risk(), ChassisCatalog::PowerWarning);
	// Too little oil outranks the chassis warning, which level 4 gave a moment ago.
	s->state->fuelOilPct = 1;
	EXPECT_EQ(risk(), "miscela al 1,0%: con questo motore grippa sul rettilineo, portala al 3-3,5%");
	// The oil is still at 1%, so this shows that a lean jet outranks it.
	s->SetJet(s->CurrentJet() - 20);
	EXPECT_THAT(risk(), StartsWith("carburazione magra con il scatola filtro originale: porta il getto massimo a "));

	UseLevel(6);
	s->state->fuelOilPct = 3;
	// Mounts a part as the shop does. MatchToGates compares the assembly with the blueprint, so it
	// has to come after Rebuild.
	const auto fit = [this](const char* partId) {
		PartReplacement::Apply(*s, partId);
		s->Rebuild();
		AssemblyRules::MatchToGates(*s->blueprint, *s->state->assembly);
	};
	// The brace and the steering damper settle the chassis warning, so that the lesser one about
	// the gearbox can show.
	fit("telaio_vari_barra_duomi_centrale");
	fit("telaio_vari_ammortizzatore_di_sterzo_idraulico_16_click");
	EXPECT_EQ(risk(), "con 30 Nm il cambio può rompersi in gara: monta una crociera rinforzata (Negozio, Cambi)");
	fit("cambio_fabbri_fabbri_crociera_cambio_rinforzata");
	EXPECT_EQ(risk(), "");
}

TEST_F(MasterMechanic, ExplainsTheNextStepAndTheTuningLevels) {
	const std::string advice = MasterMechanicAdvisor::StepAdvice(&Node("volano"), s->garage.get());
	EXPECT_THAT(advice, StartsWith("Fase " + Node("volano").step + " – "));
	EXPECT_THAT(advice, HasSubstr("\nCoppia: " + Node("volano").TorqueText() + " ("));
	// No next node means that the assembly is complete.
	EXPECT_EQ(MasterMechanicAdvisor::StepAdvice(nullptr, nullptr), "Montaggio completo.");

	// A wish below or above what the levels offer gets the lowest or the highest one, not null.
	EXPECT_EQ(MasterMechanicAdvisor::RecommendForCv(*s->db, 1)->level, 1);
	EXPECT_EQ(MasterMechanicAdvisor::RecommendForCv(*s->db, 500)->level, 7);
	ElaborationLevel level;
	level.level = 9;
	level.name = "Prova";
	level.cvMin = 10;
	level.cvMax = 12.5f;
	// The upper speed stays unset, which is why the summary says "100+" and gives no range.
	level.kmhMin = 100;
	level.jetMin = 90;
	level.jetMax = 95;
	level.jetRef = 92;
	const std::string summary = MasterMechanicAdvisor::LevelSummary(level);
	EXPECT_THAT(summary, StartsWith("9) Prova: 10–12,5 CV, 100+ km/h\n"));
	EXPECT_THAT(summary, HasSubstr("(getto 90–95)"));
}

TEST_F(MasterMechanic, ANewCareerSwitchesItsGuidanceAndSummaryOn) {
	Engine::Preferences::Reload();
	ConnectWorkshopRules();
	EXPECT_TRUE(MasterMechanicAdvisor::Enabled());
	SaveGameSystem::SetGuide(false);
	EXPECT_FALSE(MasterMechanicAdvisor::Enabled());
	EXPECT_THAT(SaveGameSystem::ScooterTitle(*s->save, *s->vehicle), StartsWith("Allodolina 125 Originale ("));
	// Reads the stored preferences again: a setting held just in memory would be lost here and the
	// guide would be on.
	Engine::Preferences::Reload();
	EXPECT_FALSE(MasterMechanicAdvisor::Enabled()); // kept at once
}

} // namespace
