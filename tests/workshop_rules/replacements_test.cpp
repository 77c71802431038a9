/*
 * Follows a new part from the inventory onto the vehicle, and the old one back off it. Mounting
 * either fits the part at once or opens a replacement: the planned parts come off, the swap takes
 * place, and the bench is built up again. PartReplacement::Apply does the swap alone, which lets
 * many tests check wear, failures and item ownership without the bench. The tests also cover
 * repairs, projects of several parts, the Maestro's way to a fault, and the clearing up of items
 * whose owner is wrong. Changes to the vehicle's parts reach the derived build and assembly
 * through Rebuild, so tests that read those call it first.
 */
#include "data/catalogue/database_manager.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ReplacementsTest : public WorkshopTest {
protected:
	ReplacementsTest() {
		// The hook is global and holds this fixture's address, so the destructor has to clear it
		// before the notices are gone.
		MaestroAdviceCenter::Post.Set([this](const std::string& text, const std::string&, const RepairGuide::Route*) {
			notices.push_back(text);
		});
	}
	~ReplacementsTest() override { MaestroAdviceCenter::Post.Set(nullptr); }

	static PartPtr Part(const std::string& id) { return DatabaseManager::GetPart(id); }
	// Gives null when no part has been mounted for that function, which is also how a stock one
	// reads.
	PartPtr Mounted(std::string_view function) const {
		return AllodolaBuildFactory::Installed(*s->save, s->vehicle.get(), function);
	}
	std::vector<std::string> notices;
};

constexpr const char* Exhaust = "scarico_proma_proma_classica";
constexpr const char* StockExhaust = "scarico_allodola_siluro_ru3";
constexpr const char* BigCylinder = "cil_hyperbore250";

TEST_F(ReplacementsTest, ASeatIsFittedAtOnceAndSaysSo) {
	const ItemPtr seat = ShopCatalog::Buy(*s->save, Part("sella_vari_sella_corta_monoposto").get());
	ASSERT_TRUE(ShopCatalog::MountOnAllodola(s.get(), Part("sella_vari_sella_corta_monoposto").get(), seat));
	// No node on the bench depends on the seat, so no replacement is opened and the item is
	// installed as soon as it is mounted.
	EXPECT_TRUE(seat->IsInstalled());
	EXPECT_THAT(messages.back(), HasSubstr("nessun passo da rifare al banco"));
}

TEST_F(ReplacementsTest, BoughtPartGoesOnThroughTheBench) {
	const ItemPtr exhaust = ShopCatalog::Buy(*s->save, Part(Exhaust).get());
	ASSERT_TRUE(exhaust);
	EXPECT_TRUE(ShopCatalog::MountOnAllodola(s.get(), Part(Exhaust).get(), exhaust));
	EXPECT_GT(s->ReplacementLeft(), 0);
	EXPECT_FALSE(exhaust->IsInstalled()); // not before the old one is off
	// Only one replacement can be open: a second part is turned away and the first plan stays as
	// it was.
	EXPECT_FALSE(ShopCatalog::MountOnAllodola(s.get(), Part("gasket_06").get()));
	EXPECT_THAT(messages.back(), HasSubstr("Finisci prima la sostituzione in corso"));

	ASSERT_NO_FATAL_FAILURE(TakeOffPlanned());
	EXPECT_THAT(messages, Contains(HasSubstr("(di serie) smontato: è nell'Inventario tra gli USATI")));
	EXPECT_THAT(messages.back(), HasSubstr("pezzo nuovo pronto, ora rimonta"));
	// The swap happens when the last planned part comes off, before anything is built up again.
	EXPECT_EQ(exhaust->installedOnVehicleUid, s->vehicle->uid);
	ASSERT_NO_FATAL_FAILURE(BuildUp());
	EXPECT_TRUE(IsOn("silenziatore")); // which the stock exhaust doesn't have

	// And the stock one back from the used parts.
	const ItemPtr stock = ShopCatalog::FreeItem(*s->save, Part(StockExhaust).get());
	// Taking off the stock exhaust made an item of it, marked as used, which can now be mounted
	// like a bought one.
	ASSERT_TRUE(stock && stock->used);
	EXPECT_TRUE(ShopCatalog::MountOnAllodola(s.get(), Part(StockExhaust).get(), stock));
	ASSERT_NO_FATAL_FAILURE(TakeOffPlanned());
	EXPECT_TRUE(stock->IsInstalled());
	EXPECT_FALSE(exhaust->IsInstalled());
	ASSERT_NO_FATAL_FAILURE(BuildUp());
	EXPECT_FALSE(IsOn("silenziatore"));
	// The engine, the bought exhaust and the stock exhaust. Swapping back and forth must neither
	// lose an item nor make a second copy.
	EXPECT_EQ(s->save->inventory.size(), 3u); // with the engine's own
}

TEST_F(ReplacementsTest, NewCopyKeepsItsStrokeAndItsPorting) {
	const char* crank = "albero_hyperbore_c60_b120";
	const ItemPtr item = s->save->AddItem(crank);
	item->strokeMm = 60;
	item->workFraction = 0.5f;
	// With no uid given, Apply looks for a free copy in the inventory. The worked crank has to be
	// that copy: a fresh one would lose its 60 mm stroke and its porting.
	PartReplacement::Apply(*s, crank); // none chosen: the new one that lies there
	EXPECT_TRUE(item->IsInstalled());
	EXPECT_THAT(s->vehicle->installedItemUids, ElementsAre(item->uid));
}

TEST_F(ReplacementsTest, SoldPartIsNotGivenForNothing) {
	const ItemPtr exhaust = s->save->AddItem(Exhaust);
	ShopCatalog::MountOnAllodola(s.get(), Part(Exhaust).get(), exhaust);
	// The local pointer keeps the object alive, but the replacement looks for the item in the
	// inventory and no longer finds it there.
	std::erase(s->save->inventory, exhaust);
	ASSERT_NO_FATAL_FAILURE(TakeOffPlanned());
	EXPECT_EQ(Mounted("Exhaust"), nullptr);
	// Only the engine's own item is left: no new exhaust was made up, and no used stock one was
	// handed out for a swap that didn't happen.
	EXPECT_EQ(s->save->inventory.size(), 1u);
	EXPECT_THAT(messages, Contains(HasSubstr("non è più nell'Inventario")));
	EXPECT_THAT(messages.back(), Not(HasSubstr("pezzo nuovo pronto")));
	ASSERT_NO_FATAL_FAILURE(BuildUp());
}

TEST_F(ReplacementsTest, NothingComesFromNothing) {
	const ItemPtr exhaust = s->save->AddItem(Exhaust);
	// An item that sits on another vehicle is refused, even though its uid is still in the
	// inventory.
	exhaust->installedOnVehicleUid = "un'altra";
	const size_t items = s->save->inventory.size();
	EXPECT_THAT(PartReplacement::Apply(*s, Exhaust, exhaust->uid), HasSubstr("non è più nell'Inventario"));
	// On a normal frame the stock exhaust would now become a used item. Here there is none to hand
	// back, so the count stays the same while the new one goes on.
	s->vehicle->prototypeChassis = true; // has no parts of its own
	exhaust->installedOnVehicleUid.clear();
	PartReplacement::Apply(*s, Exhaust, exhaust->uid);
	EXPECT_TRUE(exhaust->IsInstalled());
	EXPECT_EQ(s->save->inventory.size(), items);
}

TEST_F(ReplacementsTest, APrototypesFrameComesBare) {
	s->vehicle->prototypeChassis = true;
	s->vehicle->engineItemUid.clear();
	s->Rebuild();
	const auto mount = [this](const char* id) {
		// Buys and mounts in one go, so there has to be money for whatever is passed in.
		return ShopCatalog::MountOnAllodola(s.get(), Part(id).get(), ShopCatalog::Buy(*s->save, Part(id).get()));
	};
	EXPECT_TRUE(mount("filtro_vari_tromboncino_d_aspirazione_aperto"));
	EXPECT_TRUE(mount("carter_proto_bfax_h2o"));
	// The crankcase goes on with no engine there. If its nodes were planned for removal, the
	// player would be asked to take off parts he doesn't have.
	EXPECT_FALSE(s->ReplacementActive()) << s->ReplacementTotal() << " parts of no engine to take off";
	EXPECT_TRUE(IsOn("forcella"));
	// The crankcase alone doesn't make an engine: the bench step says what is missing until the
	// cylinder is mounted too.
	EXPECT_THAT(MountWell(*s->CurrentStep(3)), HasSubstr("manca: Motore Prototipo H2O"));
	s->save->money = 5000;
	EXPECT_TRUE(mount("cil_proto_egik406_twin"));
	EXPECT_EQ(MountWell(*s->CurrentStep(3)), "");
}

TEST_F(ReplacementsTest, NothingIsTakenApartWhereNoEngineIs) {
	const ItemPtr cylinder = s->save->AddItem(s->Cylinder()->id);
	s->vehicle->engineItemUid.clear(); // it is on the rack
	// The cylinder goes on directly, with no parts to take off first. Its node still has to be
	// fitted at the bench, while the crankshaft's already counts as on.
	EXPECT_TRUE(ShopCatalog::MountOnAllodola(s.get(), Part(cylinder->partId).get(), cylinder));
	EXPECT_FALSE(s->ReplacementActive()) << s->ReplacementTotal() << " parts of no engine to take off";
	EXPECT_TRUE(IsOn("albero_motore"));
	EXPECT_FALSE(IsOn("cilindro"));
	BuildUp();
	EXPECT_GT(PeakOnDyno(), 0);
}

TEST_F(ReplacementsTest, TheStockFilterTakesTheHornsLeanJetAlong) {
	const auto afrWith = [this](const char* filter) {
		PartReplacement::Apply(*s, filter);
		s->Rebuild();
		return s->build->Afr();
	};
	// Fixed first, so that the readings differ only by the filter.
	PartReplacement::Apply(*s, "carburatore_dell_orto_dell_orto_shbc_19_19");
	const float sound = afrWith("filtro_allodola_scatola_filtro_originale");
	// A higher air-fuel ratio is leaner. The open horn leans the mixture by more than 0.5; going
	// back to the box must bring the first value back exactly, so the horn's effect may not stay
	// behind in the jetting.
	EXPECT_GT(afrWith("filtro_vari_tromboncino_d_aspirazione_aperto"), sound + 0.5f);
	EXPECT_FLOAT_EQ(afrWith("filtro_allodola_scatola_filtro_originale"), sound);
}

TEST_F(ReplacementsTest, ANewCylinderEndsASeizure) {
	// Taken before the swap, since engineItemUid may point elsewhere afterwards. The old item has
	// to stay ruined, or the seized cylinder could be mounted again as a good one.
	const ItemPtr seized = s->save->FindItem(s->vehicle->engineItemUid);
	s->vehicle->SetFailure(EngineFailure::Seizure);
	s->state->needsRepair = true;
	PartReplacement::Apply(*s, "cil_quattrinim200s");
	s->Rebuild();
	// The damage stays with the old item while the vehicle is cleared of its failure and of the
	// need for repair.
	EXPECT_TRUE(seized->ruined);
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::None);
	EXPECT_FALSE(s->state->needsRepair);
}

TEST_F(ReplacementsTest, WhatBrokeIsExchangedAndTheCylinderStaysSound) {
	// Mounted on top of the stock engine, so that the repairs are tried on a clutch that is an
	// item with wear of its own.
	constexpr const char* Clutch = "frizione_vari_frizione_4_dischi";
	PartReplacement::Apply(*s, Clutch);
	s->Rebuild();
	ASSERT_NO_FATAL_FAILURE(BuildUp()); // with its fourth disc
	const struct {
		EngineFailure failure;
		// The first has to be off after the repair, the second must still be on. A broken gearbox
		// leaves the cylinder where it is, and a broken rod leaves the cross shaft.
		const char *off, *on, *told; // two nodes, and what the player reads
	} cases[] = {
		{EngineFailure::CrossShaft, "crociera_cambio", "cilindro",
		 "Crociera rotta e sostituita: rimonta il cambio seguendo la guida."},
		{EngineFailure::GearboxStrip, "ingranaggi_marce", "cilindro",
		 "Ingranaggi rotti e sostituiti: rimonta il cambio seguendo la guida."},
		{EngineFailure::ClutchMelt, "pacco_frizione", "cilindro",
		 "Frizione bruciata e sostituita: rimontala seguendo la guida."},
		{EngineFailure::ConRod, "biella", "crociera_cambio",
		 "Biella spezzata e sostituita: rimonta il motore seguendo la guida."},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.told);
		// Set again for each case, because the repair before has already put some of them back to
		// 0.
		s->vehicle->crossShaftWear = s->vehicle->gearboxWear = s->vehicle->clutchWear = 100;
		s->vehicle->SetFailure(c.failure);
		messages.clear();
		s->RepairThermalGroup();
		// Exactly one message, so a repair may not add a second notice about the same break.
		EXPECT_THAT(messages, ElementsAre(c.told));
		EXPECT_FALSE(IsOn(c.off));
		EXPECT_TRUE(IsOn(c.on));
		ASSERT_NO_FATAL_FAILURE(BuildUp());
		EXPECT_TRUE(s->dyno->Start()) << s->dyno->blockReason;
		// The cross shaft and the gears are renewed together: either failure brings the sum from
		// 100 + 100 down to 0, while the other two failures leave it at 200.
		const bool gearbox = c.failure == EngineFailure::CrossShaft || c.failure == EngineFailure::GearboxStrip;
		EXPECT_EQ(s->vehicle->crossShaftWear + s->vehicle->gearboxWear, gearbox ? 0 : 200);
		EXPECT_EQ(s->vehicle->clutchWear, c.failure == EngineFailure::ClutchMelt ? 0 : 100);
	}
	// None of the four failures harms the cylinder, so the engine's item must not be marked
	// ruined; the exchange costs nothing either.
	EXPECT_FALSE(s->save->FindItem(s->vehicle->engineItemUid)->ruined);
	EXPECT_EQ(s->save->money, 5000);
	EXPECT_EQ(s->save->FindItem(s->vehicle->installedItemUids.front())->wear, 100); // the clutch won't sell as new
}

TEST_F(ReplacementsTest, APartThatWouldFailAgainIsNamed) {
	const auto repair = [this](EngineFailure failure = EngineFailure::CrossShaft) {
		// The last message is the one to read: a warning, where there is one, comes at its end.
		s->vehicle->SetFailure(failure);
		s->RepairThermalGroup();
		return messages.back();
	};
	const auto warns = testing::EndsWith("finché non monti una crociera rinforzata (Negozio, Cambi).");
	s->ApplyLevelPreset(*s->db->Level(4));
	EXPECT_THAT(repair(), Not(warns));
	// The same break gets no warning at level 4. Level 7 asks more of the cross shaft, and only
	// the reinforced one from the shop ends the warning.
	s->ApplyLevelPreset(*s->db->Level(7));
	EXPECT_THAT(repair(), warns);
	PartReplacement::Apply(*s, "cambio_fabbri_fabbri_crociera_cambio_rinforzata");
	s->Rebuild();
	EXPECT_THAT(repair(), Not(warns));

	const auto slips = testing::EndsWith("finché non ne monti una più forte (Negozio, Frizioni).");
	EXPECT_THAT(repair(EngineFailure::ClutchMelt), Not(slips));
	// The clutch of the level preset holds, so the weaker stock one is put on to bring out the
	// warning.
	PartReplacement::Apply(*s, "frizione_allodola_3_dischi_originale");
	s->Rebuild();
	EXPECT_THAT(repair(EngineFailure::ClutchMelt), slips);
}

TEST_F(ReplacementsTest, AFailureLeavesWithThePartThatBroke) {
	const struct {
		EngineFailure failure;
		const char* partId;
	} cases[] = {{EngineFailure::CrossShaft, "cambio_vmc_vmc_5_marce"},
				 {EngineFailure::ClutchMelt, "frizione_vari_frizione_4_dischi"},
				 {EngineFailure::ConRod, "albero_hyperbore_c60_b120"}};
	s->vehicle->crossShaftWear = 100;
	for (const auto& c : cases) {
		s->vehicle->SetFailure(c.failure);
		// An unrelated part comes first in each round: the failure has to survive the exhaust and
		// end only with the part that broke.
		PartReplacement::Apply(*s, Exhaust);
		EXPECT_EQ(s->vehicle->Failure(), c.failure);
		PartReplacement::Apply(*s, c.partId);
		EXPECT_EQ(s->vehicle->Failure(), EngineFailure::None) << c.partId;
	}
	EXPECT_EQ(s->vehicle->crossShaftWear, 0);
	const char* stock = "cambio_allodola_cambio_4_marce_originale";
	// The wear went to the stock gearbox's item when it was taken off, so mounting that very item
	// brings the 100 back. The uid matters, as it points at the used copy.
	PartReplacement::Apply(*s, stock, ShopCatalog::FreeItem(*s->save, Part(stock).get())->uid);
	EXPECT_EQ(s->vehicle->crossShaftWear, 100); // it is as worn as it was

	const char* cylinder = "cil_polini130ghisaaspcarter";
	s->vehicle->SetFailure(EngineFailure::CrossShaft);
	s->state->bestDynoCv = 40;
	// A cylinder doesn't mend the cross shaft. The best dyno figure stays as well, since the
	// engine is still the same one.
	PartReplacement::Apply(*s, cylinder);
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::CrossShaft);
	EXPECT_EQ(s->state->bestDynoCv, 40);
}

TEST_F(ReplacementsTest, NothingIsLeftOfAnEngineThatHasGone) {
	PartReplacement::Apply(*s, "frizione_vari_frizione_4_dischi");
	// The clutch was mounted last, so its uid is at the back of the list.
	const ItemPtr clutch = s->save->FindItem(s->vehicle->installedItemUids.back());
	clutch->wear = 20;
	// Read before SetAdvance changes it; this is the curve that has to come back once the engine
	// is gone.
	const float advance = s->vehicle->ignition.Evaluate(5000);
	s->SetAdvance(28);
	s->SetJet(60);
	s->vehicle->SetFailure(EngineFailure::CrossShaft);
	s->vehicle->jetRatio = 0.8f;
	s->vehicle->crossShaftWear = 100;
	// The handlebar belongs to the frame, so its stripped thread has to outlive the engine, unlike
	// the faults set below it.
	s->vehicle->strippedNodes = {"manubrio"};
	s->state->assembly->Remove("manubrio");
	s->state->faults->strippedThread = true;
	// The same seal fault is kept in two places, the fault record and the installed part, and both
	// have to be put right.
	s->state->faults->clutchSealLipOk = s->state->assembly->Get("paraolio_frizione")->orientationOk = false;
	s->state->bestDynoCv = 40;
	s->diag->thermal.chtC = 250;
	s->StartReplacement("volano", {"volano"}, "");
	s->vehicle->engineItemUid.clear();
	// Rebuild finds no engine any more and clears what belonged to it: the open replacement, the
	// jet, the advance, the failure, the wear and the heat.
	s->Rebuild();

	EXPECT_FALSE(s->ReplacementActive()) << "there is nothing to take apart";
	EXPECT_TRUE(s->state->assembly->Get("paraolio_frizione")->orientationOk);
	EXPECT_TRUE(s->state->faults->clutchSealLipOk);
	EXPECT_TRUE(s->state->faults->strippedThread) << "it is the frame's";
	EXPECT_EQ(s->state->faults->jetSize, 0);
	EXPECT_EQ(s->state->bestDynoCv, 0);
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::None);
	EXPECT_EQ(s->vehicle->jetRatio, 1);
	EXPECT_EQ(s->vehicle->ignition.Evaluate(5000), advance);
	EXPECT_EQ(s->vehicle->crossShaftWear, 0);
	// The wear is read from the mounted clutch's own item, which stays on the vehicle when the
	// engine leaves.
	EXPECT_EQ(s->vehicle->clutchWear, 20) << "that one was mounted since";
	EXPECT_LT(s->diag->thermal.chtC, 25);
}

TEST_F(ReplacementsTest, WearGoesWithTheOldPart) {
	s->state->ringWear = 30;
	s->vehicle->clutchWear = 12.5f;
	PartReplacement::Apply(*s, "cil_quattrinim200s");
	PartReplacement::Apply(*s, "frizione_vari_frizione_4_dischi");
	EXPECT_EQ(s->state->ringWear, 0);
	EXPECT_EQ(s->vehicle->clutchWear, 0);
	const auto wearOf = [this](const std::string& partId) {
		return ShopCatalog::FreeItem(*s->save, Part(partId).get())->wear;
	};
	// The ring wear moved from the workshop state to the engine's item, and the clutch wear from
	// the vehicle to the stock clutch's.
	EXPECT_EQ(wearOf("stock_allodola_ru3"), 30);
	EXPECT_EQ(wearOf("frizione_allodola_3_dischi_originale"), 12.5f);
	const ItemPtr clutch = ShopCatalog::FreeItem(*s->save, Part("frizione_allodola_3_dischi_originale").get());
	// The label drops the fraction, so 12.5 is shown as 12, while the item keeps the exact value
	// for when it is mounted again.
	EXPECT_EQ(ShopCatalog::WearText(clutch.get(), Part(clutch->partId).get()), "usura 12%");
	PartReplacement::Apply(*s, clutch->partId, clutch->uid);
	EXPECT_EQ(s->vehicle->clutchWear, 12.5f);
}

TEST_F(ReplacementsTest, ProjectWaitsForTheBoring) {
	std::vector<PartPtr> parts{Part(BigCylinder), Part(Exhaust)};
	const ItemPtr cylinder = s->save->AddItem(BigCylinder), exhaust = s->save->AddItem(Exhaust);
	// A project without parts is refused with -1. So is a second one while the first is still
	// being taken apart.
	EXPECT_EQ(s->StartProject("progetto", {}, {}), -1);
	EXPECT_GT(s->StartProject("progetto", parts, {cylinder->uid, exhaust->uid}), 0);
	EXPECT_EQ(s->StartProject("altro", parts, {}), -1);

	ASSERT_NO_FATAL_FAILURE(TakeOffPlanned());
	EXPECT_TRUE(cylinder->IsInstalled() && exhaust->IsInstalled());
	EXPECT_THAT(messages.back(), HasSubstr("pezzi nuovi pronti, "));
	// The big cylinder doesn't go into the crankcase as it is, so building up is locked until the
	// boring is paid for.
	EXPECT_THAT(notices, Contains(HasSubstr("Non si rimonta niente finché non tocchi MANDA IN RETTIFICA")));
	std::string reason;
	EXPECT_FALSE(s->CanInstall(*s->blueprint->NextToInstall(*s->state->assembly, 3), reason));
	EXPECT_THAT(reason, HasSubstr("Prima la barenatura dei carter"));

	// Without the money nothing may change: the lock stays on and the player can try again later.
	s->save->money = 0;
	EXPECT_FALSE(s->SendToRettifica());
	EXPECT_TRUE(s->state->assembly->projectNeedsBoring);
	s->save->money = 1000;
	s->StartReplacement("volano", {"volano"}, ""); // another part may come now
	// With a replacement open the crankcase can't be sent away, even with enough money.
	EXPECT_FALSE(s->SendToRettifica());
	// Asking whether a part may go on mustn't lift the lock; only the boring itself does.
	s->CanInstall(*s->blueprint->NextToInstall(*s->state->assembly, 3), reason);
	EXPECT_TRUE(s->state->assembly->projectNeedsBoring);
	s->CancelReplacement();
	EXPECT_EQ(s->save->money, 1000);
	EXPECT_TRUE(s->SendToRettifica());
	EXPECT_FALSE(s->state->assembly->projectNeedsBoring);
}

TEST_F(ReplacementsTest, AProjectDoesWithoutWhatWasUsedElsewhere) {
	const char *crankId = "albero_allodola_originale_c43", *cylinderId = "cil_allodola50_originale";
	const ItemPtr crank = s->save->AddItem(crankId), cylinder = s->save->AddItem(cylinderId);
	const ItemPtr exhaust = s->save->AddItem(Exhaust);
	s->StartProject("progetto", {Part(crankId), Part(cylinderId), Part(Exhaust)},
					{crank->uid, cylinder->uid, exhaust->uid});
	// The crank is mounted on another vehicle after the project has begun, so it is gone by the
	// time of the swap.
	crank->installedOnVehicleUid = "un'altra";
	ASSERT_NO_FATAL_FAILURE(TakeOffPlanned());
	EXPECT_FALSE(cylinder->IsInstalled()) << "its stroke doesn't suit the crank that stays";
	EXPECT_TRUE(exhaust->IsInstalled());
	// What is left must still make an engine that can be put together: the old crank with its own
	// cylinder, and the new exhaust.
	ASSERT_NO_FATAL_FAILURE(BuildUp());
}

TEST_F(ReplacementsTest, CancelledOneSwapsNothing) {
	const ItemPtr exhaust = s->save->AddItem(Exhaust);
	ShopCatalog::MountOnAllodola(s.get(), Part(Exhaust).get(), exhaust);
	std::string reason;
	// One part is already off when the replacement is cancelled; it has to go back on without the
	// new exhaust being fitted.
	s->Remove(*s->NextReplacementRemoval(), reason);
	s->CancelReplacement();
	EXPECT_FALSE(s->ReplacementActive());
	EXPECT_FALSE(exhaust->IsInstalled());
	ASSERT_NO_FATAL_FAILURE(BuildUp());
}

TEST_F(ReplacementsTest, MaestroOpensTheWayToTheFault) {
	DiagnosisReport report;
	std::string hint;
	for (int fault = 1; fault <= int(FaultType::KeySheared); ++fault) {
		report.fault = FaultType(fault);
		// This relies on the order of the enum: the faults cured by a setting have to stay
		// together between LeanMixture and AdvanceTooLow, and KeySheared has to stay the last one,
		// or the loop leaves some out.
		const bool onlySet = report.fault >= FaultType::LeanMixture && report.fault <= FaultType::AdvanceTooLow;
		const bool outside =
			onlySet || report.fault == FaultType::Overheat || report.fault == FaultType::StrippedThread;
		EXPECT_EQ(s->ResolveWithMaestro(report, hint) > 0, !outside) << fault << " " << hint;
		// A replacement left open would make the next fault return 0.
		s->CancelReplacement();
	}
	for (const auto& [fault, other] : {std::pair(FaultType::RingGapsMisaligned, "fascia_inferiore"),
									   {FaultType::SeegerLateral, "seeger_spinotto_2"}}) {
		report.fault = fault;
		s->ResolveWithMaestro(report, hint);
		// These faults concern parts that come in pairs, so the second ring or circlip has to be
		// in the plan too, not only the first.
		EXPECT_THAT(s->state->assembly->replacePlan, Contains(other));
		EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
		EXPECT_EQ(hint, "Finisci prima la sostituzione in corso: " + s->ReplacementLabel());
		s->CancelReplacement();
	}
	// Only this nut is marked, so the plan is a single step rather than all the nuts of the
	// crankcase.
	s->state->assembly->Get("dado_carter_07")->torque = TorqueVerdict::Under;
	report.fault = FaultType::CaseBoltsUnderTorque;
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 1) << "the other nuts and the crankcase may stay";
	s->CancelReplacement();

	report.fault = FaultType::StrippedThread;
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
	EXPECT_EQ(hint, "Maestro: per questo guasto non serve smontare il motore.");

	report.fault = FaultType::LeanMixture;
	report.solution = "Controlla paraolio e collettore."; // the jet is right
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
	EXPECT_EQ(hint, "Maestro: Controlla paraolio e collettore.");
}

TEST_F(ReplacementsTest, MaestroRepairsABrokenEngineAtOnce) {
	DiagnosisReport report;
	report.fault = FaultType::PistonReversed;
	report.fatal = true;
	s->vehicle->SetFailure(EngineFailure::Seizure);
	s->StartReplacement("volano", {"volano"}, ""); // goes on as it was
	std::string hint;
	// The seizure is dealt with at once, with no replacement of its own: the cylinder is off, 0
	// steps are returned, and the one open for the flywheel goes on.
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
	EXPECT_EQ(hint, "Maestro: Rimonta il pistone con la freccia verso lo scarico.");
	EXPECT_TRUE(s->vehicle->cylinderSeized);
	EXPECT_FALSE(IsOn("cilindro"));
	EXPECT_EQ(s->ReplacementLabel(), "volano");

	s->vehicle->SetFailure(EngineFailure::ClutchMelt); // since then; the report doesn't tell of it
	s->vehicle->failureCause = "frizione bruciata";
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
	// The report still speaks of the piston, so the hint has to come from the vehicle's present
	// failure.
	EXPECT_EQ(hint, "Motore da riparare: frizione bruciata");
	report.fault = FaultType::ChassisBroken;
	report.solution = "Raddrizza la scocca.";
	EXPECT_EQ(s->ResolveWithMaestro(report, hint), 0);
	EXPECT_EQ(hint, "Maestro: Raddrizza la scocca.");
	// A broken frame has nothing to do with the engine's failure, so the clutch must not be
	// repaired along the way.
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::ClutchMelt);
	EXPECT_TRUE(IsOn("pacco_frizione"));
}

TEST_F(ReplacementsTest, ThermalGroupThatComesOffMeanwhileEndsIt) {
	s->StartReplacement("testata", {"testata"}, "");
	s->RepairThermalGroup();
	// The repair may already have taken off what the plan asked for, so this can run any number of
	// times, even none. The assertion stops it if a part won't come off, as it would be offered
	// again without end.
	while (const NodePtr next = s->NextReplacementRemoval()) {
		std::string reason;
		ASSERT_TRUE(s->Remove(*next, reason)) << reason;
	}
	EXPECT_FALSE(s->ReplacementActive());
}

TEST_F(ReplacementsTest, StrayItemsAreFreed) {
	const ItemPtr lost = s->save->AddItem("gasket_04"), ruined = s->save->AddItem("gasket_06");
	const ItemPtr onRack = s->save->AddItem("gasket_08"), offRack = s->save->AddItem("gasket_10");
	// Neither is in the vehicle's list of installed items. The first is therefore freed; the
	// ruined one is left as it is, or it would come back as a usable part.
	lost->installedOnVehicleUid = ruined->installedOnVehicleUid = s->vehicle->uid;
	ruined->ruined = true;
	const auto block = std::make_shared<EngineBlock>();
	block->uid = "b1";
	s->save->engineRack.push_back(block);
	onRack->installedOnVehicleUid = "rack:b1";
	// There is no block b2 on the rack, so this item claims a place that doesn't exist, while b1
	// is real and keeps its part.
	offRack->installedOnVehicleUid = "rack:b2";
	EXPECT_EQ(InventoryGuard::Repair(*s->save).size(), 2u);
	EXPECT_FALSE(lost->IsInstalled() || offRack->IsInstalled());
	EXPECT_TRUE(onRack->IsInstalled() && ruined->IsInstalled());
	// The engine is tied to the vehicle through engineItemUid, not through the list, and must not
	// be taken for a stray.
	EXPECT_EQ(s->save->FindItem(s->vehicle->engineItemUid)->installedOnVehicleUid, s->vehicle->uid);
	// A second run finds nothing, so repairing again does no harm.
	EXPECT_THAT(InventoryGuard::Repair(*s->save), IsEmpty());
}

TEST_F(ReplacementsTest, OfTwoMountedPartsOfOneKindTheLastStays) {
	const ItemPtr older = s->save->AddItem(StockExhaust), newer = s->save->AddItem(Exhaust);
	for (const ItemPtr& item : {older, newer}) {
		item->installedOnVehicleUid = s->vehicle->uid;
		// Both are exhausts and both are in the list; the later entry wins, and the older item is
		// freed and taken out of it.
		s->vehicle->installedItemUids.push_back(item->uid);
	}
	const size_t mounted = s->vehicle->installedItemUids.size();
	InventoryGuard::Repair(*s->save);
	EXPECT_TRUE(!older->IsInstalled() && newer->IsInstalled());
	EXPECT_LT(s->vehicle->installedItemUids.size(), mounted);
	EXPECT_EQ(s->vehicle->installedItemUids.back(), newer->uid);
}
