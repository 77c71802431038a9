/*
 * Checks the adaptation plan, which lists what a part needs before it can go on the engine, and
 * the two things built on it: fitting several parts as one project and analysing that project. A
 * plan is worked out from the session as it is at that moment, its steps are carried out one by
 * one, and mounting is refused while one is open. Since a step changes the session, a plan has to
 * be made again after it. The later tests judge whole sets of parts, which may be sound together
 * although the single parts are not.
 */
#include "workshop_rules/master/adaptation_plan.h"

#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/master/project_analysis.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class Adaptation : public WorkshopTest {
protected:
	// Enough money for every plan, so that a step fails for lack of it only where a test takes the
	// money away.
	Adaptation() { s->save->money = 1'000'000; }

	static PartPtr Part(std::string_view id) { return DatabaseManager::GetPart(id); }
	static AdaptationPlan::Plan PlanFor(const WorkshopSession& session, std::string_view id) {
		return AdaptationPlan::For(&session, Part(id));
	}
	AdaptationPlan::Plan PlanFor(std::string_view id) const { return PlanFor(*s, id); }

	/// Presses the first open step's button until none is left, as a player would; false when that leads nowhere.
	bool Follow(const PartPtr& part) {
		// The plan is made anew for every press, because the last step has changed the session.
		// Twelve presses are the limit: a plan that keeps asking for more counts as leading
		// nowhere.
		for (int press = 0; press < 12; ++press) {
			const AdaptationPlan::Plan plan = AdaptationPlan::For(s.get(), part);
			// Finds the first step whose done flag is false; with none left the part is ready.
			const auto open = std::ranges::find(plan.steps, false, &AdaptationPlan::Step::done);
			if (open == plan.steps.end()) return true;
			if (!AdaptationPlan::Do(s.get(), plan, *open)) return false;
		}
		return false;
	}
	int ItemCount() const { return int(s->save->inventory.size()); }
};

TEST(Strokes, ABaseGasketMakesUpForSomeDifference) {
	struct Case {
		float crank, cylinder;
		bool suits;
	};
	// The limits are not the same on both sides: a crank may be 4 mm longer than the cylinder's
	// stroke but not 9, and 1 mm shorter but not 1.1. A stroke of 0 means unknown and suits
	// anything.
	for (const Case& c : {Case{51, 51, true}, Case{55, 51, true}, Case{60, 51, false}, Case{50, 51, true},
						  Case{49.9f, 51, false}, Case{0, 51, true}, Case{51, 0, true}})
		EXPECT_EQ(AdaptationPlan::StrokeCompatible(c.crank, c.cylinder), c.suits) << c.crank << " " << c.cylinder;

	PartData crank;
	// The options are read out of the note's text, with slashes between them and a decimal comma.
	crank.note = "Corse disponibili: 51/54/56,5 mm";
	EXPECT_EQ(AdaptationPlan::BestStrokeOption(&crank, 56.5f), 56.5f);
	// For 53 the 51 is 2 mm too short, while 54 is only 1 mm longer, so 54 wins. For 60 even the
	// 56.5 is 3.5 mm too short, and 0 says that no option suits.
	EXPECT_EQ(AdaptationPlan::BestStrokeOption(&crank, 53), 54);
	EXPECT_EQ(AdaptationPlan::BestStrokeOption(&crank, 60), 0);
}

TEST_F(Adaptation, EveryCylinderAndCrankOfTheShopCanBePreparedForWithoutEnd) {
	// One session serves for all the parts, so the later ones are planned with everything that the
	// earlier ones have bought.
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		const bool fits = part->FitsVehicleType(VehicleType::Allodola) && part->Sellable();
		const bool concerns = part->Category() == PartCategory::Cylinder || AdaptationPlan::IsCrank(part.get());
		if (!fits || !concerns) continue;
		EXPECT_TRUE(Follow(part)) << part->id;
	}
}

TEST_F(Adaptation, ACylinderOfAnotherStrokeBringsItsCrankAlong) {
	const PartPtr cylinder = Part("cil_hyperbore250");
	AdaptationPlan::Plan plan = AdaptationPlan::For(s.get(), cylinder);
	ASSERT_TRUE(plan.NeedsAdaptation());
	EXPECT_EQ(plan.steps[0].title, "Albero motore corsa 60 mm");
	// One open step is enough to refuse the mounting, and the player is told why.
	EXPECT_FALSE(AdaptationPlan::Mount(s.get(), plan));
	EXPECT_EQ(messages.back(), "Completa prima i passi del Piano di Adattamento");

	ASSERT_TRUE(Follow(cylinder));
	const ItemPtr bought = ShopCatalog::Buy(*s->save, cylinder.get());
	plan = AdaptationPlan::For(s.get(), cylinder, bought);
	// The plan finds the crank bought while following the steps and takes it along as the
	// cylinder's partner.
	ASSERT_TRUE(plan.partner);
	const int items = ItemCount();
	// Remembered to prove that cancelling puts back both the engine's item and the list of mounted
	// parts, after which the same plan can be mounted again.
	const std::string engine = s->vehicle->engineItemUid;
	const std::vector<std::string> mounted = s->vehicle->installedItemUids;
	ASSERT_TRUE(AdaptationPlan::Mount(s.get(), plan));
	s->CancelReplacement();
	EXPECT_EQ(s->vehicle->engineItemUid, engine);
	EXPECT_EQ(s->vehicle->installedItemUids, mounted);
	ASSERT_TRUE(AdaptationPlan::Mount(s.get(), plan));
	EXPECT_EQ(s->ReplacementLabel(), cylinder->name + " + " + plan.partner->name);
	EXPECT_FALSE(AdaptationPlan::Mount(s.get(), plan)); // one at a time
	TakeOffPlanned();
	BuildUp();

	EXPECT_EQ(s->Cylinder()->id, cylinder->id);
	EXPECT_EQ(s->save->FindItem(s->vehicle->engineItemUid), bought);
	// The crank's stroke now equals that of the cylinder, so both parts of the pair went on and
	// not just the cylinder.
	EXPECT_EQ(AllodolaBuildFactory::CrankStroke(*s->save, s->vehicle.get()), 60);
	// What came off must still be in the inventory; a replacement loses no items.
	EXPECT_GE(ItemCount(), items);
	EXPECT_FALSE(PlanFor("frizione_polini_6_molle").NeedsAdaptation());
	EXPECT_GT(PeakOnDyno(), 10);
}

TEST_F(Adaptation, ASpacerGoesWhenTheStrokesMatchAgain) {
	// Counts the steps that deal with squish, which are recognised by their title.
	const auto openSteps = [this] {
		const AdaptationPlan::Plan plan = PlanFor("cil_polini130alluminio");
		return std::ranges::count_if(plan.steps,
									 [](const auto& step) { return step.title.find("mm (squish") != step.title.npos; });
	};
	PartReplacement::Apply(*s, "albero_allodola_originale_c51");
	PartReplacement::Apply(*s, "gasket_04");
	EXPECT_EQ(openSteps(), 0);
	// Crank and cylinder both have 51 mm, so the thick spacer is no longer needed and the plan
	// asks for one step to correct it.
	PartReplacement::Apply(*s, "basetta_21");
	EXPECT_EQ(openSteps(), 1);
}

TEST_F(Adaptation, ANewCrankcaseNamesThePriceOfItsBoring) {
	for (const char* id : {"carter_sip_sip_evo", "albero_quattrini_quattrini_albero_spalle_piene"})
		PartReplacement::Apply(*s, id);
	const AdaptationPlan::Plan plan = PlanFor("carter_allodola_carter_originale_allodola");
	// The boring is listed with its price but doesn't hold up the mounting, since it can only be
	// done once the engine is apart. The 100 € are therefore taken when the parts are sent away,
	// not before.
	EXPECT_TRUE(plan.Ready());
	ASSERT_EQ(plan.steps.size(), 1u);
	EXPECT_EQ(plan.steps[0].title, "Barenatura del carter nuovo – 100 €");

	ASSERT_TRUE(AdaptationPlan::Mount(s.get(), plan));
	TakeOffPlanned();
	const int money = s->save->money;
	EXPECT_TRUE(s->SendToRettifica());
	EXPECT_EQ(s->save->money, money - 100);
	EXPECT_FALSE(PlanFor("scarico_proma_proma_classica").NeedsRettifica());
}

TEST_F(Adaptation, TheTwinTakesItsLongCrank) {
	s->vehicle->prototypeChassis = true;
	// Crankcase first, as the cylinder and crank that follow are made for it.
	for (const char* id : {"carter_proto_bfax_h2o", "cil_proto_egik406_twin", "albero_proto_twin_c552"})
		PartReplacement::Apply(*s, id);
	for (const char* id : {"albero_motore", "cilindro"}) {
		std::string reason;
		EXPECT_TRUE(MasterMechanicAdvisor::MountCheck(Node(id), *s->save, s->vehicle.get(), s->state.get(), reason))
			<< reason;
	}
	EXPECT_FALSE(PlanFor("scarico_proma_proma_classica").NeedsAdaptation());
	s->Rebuild();
	EXPECT_FLOAT_EQ(s->build->displacement, 449.5f);
}

TEST_F(Adaptation, APrototypesCylinderNeedsNoSpacer) {
	s->vehicle->prototypeChassis = true;
	for (const char* id : {"carter_proto_bfax_h2o", "albero_extreme_c64_b125", "cil_proto_bfax288_h2o"})
		PartReplacement::Apply(*s, id);
	ASSERT_EQ(s->Cylinder()->id, "cil_proto_bfax288_h2o");
	for (const auto& step : PlanFor("scarico_proma_proma_classica").steps)
		EXPECT_THAT(step.title, testing::Not(HasSubstr("squish")));
}

TEST_F(Adaptation, ACrankWithItsSpacerAsksForNoOtherPart) {
	const PartPtr crank = Part("albero_malossi_anticipato_c54");
	ASSERT_TRUE(Follow(crank));
	ASSERT_TRUE(AdaptationPlan::Mount(s.get(), PlanFor(crank->id)));
	// The message counts the parts to take off and names no second part, because the spacer has
	// already made up for the longer stroke.
	EXPECT_THAT(messages.back(), HasSubstr(" pezzi sul banco, poi rimonta con le tue mani."));
}

TEST_F(Adaptation, APairIsFittedOnceWhenNothingStandsInTheWay) {
	const PartPtr cylinder = Part("cil_hyperbore250");
	ASSERT_TRUE(Follow(cylinder));
	const ItemPtr bought = ShopCatalog::Buy(*s->save, cylinder.get());
	const AdaptationPlan::Plan plan = AdaptationPlan::For(s.get(), cylinder, bought);
	// With nothing left to take off, the pair is fitted within the call and no replacement on the
	// bench is needed. The count below shows that the cylinder was neither lost nor doubled.
	s->state->assembly->installed.clear(); // the engine lies in pieces
	ASSERT_TRUE(AdaptationPlan::Mount(s.get(), plan));
	EXPECT_THAT(messages.back(), HasSubstr(" pronti: montali sul banco"));
	EXPECT_EQ(s->save->FindItem(s->vehicle->engineItemUid), bought);
	EXPECT_EQ(std::ranges::count(s->save->inventory, cylinder->id, &InventoryItem::partId), 1);
}

TEST_F(Adaptation, NothingIsBoughtWithoutMoneyOrTwice) {
	s->save->money = 3;
	const AdaptationPlan::Plan plan = PlanFor("cil_hyperbore250");
	EXPECT_FALSE(AdaptationPlan::Do(s.get(), plan, plan.steps[0]));
	EXPECT_EQ(messages.back(), "Fondi insufficienti: servono " + std::to_string(plan.steps[0].price) + " € (hai 3 €)");
	// A copy marked as done stands for a second press on a finished step: it must be refused and
	// cost nothing, even with money at hand.
	AdaptationPlan::Step done = plan.steps[0];
	done.done = true;
	s->save->money = 10'000;
	EXPECT_FALSE(AdaptationPlan::Do(s.get(), plan, done));
	EXPECT_EQ(s->save->money, 10'000);
}

TEST_F(Adaptation, OthersCranksAreNoPartners) {
	const ItemPtr crank = s->save->AddItem("albero_hyperbore_c60_b120");
	// A crank that is held elsewhere, here on the rack, isn't free to be a partner. Once the
	// holder is cleared it is offered, and as soon as it is ruined it is not.
	crank->installedOnVehicleUid = "rack:motore";
	EXPECT_FALSE(PlanFor("cil_hyperbore250").partner);
	crank->installedOnVehicleUid.clear();
	EXPECT_EQ(PlanFor("cil_hyperbore250").partnerItem, crank);
	crank->ruined = true;
	EXPECT_FALSE(PlanFor("cil_hyperbore250").partner);
}

TEST_F(Adaptation, ACrankIsHeldAgainstNoCylinderThatIsNotThere) {
	std::string reason;
	ASSERT_TRUE(EngineRack::Unmount(*s->save, s->vehicle, "", reason)) << reason;
	// Without an engine there is no cylinder to compare strokes with, so boring is the only work
	// that may still be listed.
	for (const char* id : {"albero_hyperbore_c60_b120", "albero_malossi_anticipato_c54"})
		for (const auto& step : PlanFor(id).steps) EXPECT_THAT(step.title, StartsWith("Barenatura")) << id;
	const auto verdict = MasterMechanicAdvisor::Evaluate(Part("albero_allodola_originale_c43").get(), *s->save,
														 s->vehicle.get(), s->state.get());
	EXPECT_THAT(verdict.reasons, testing::Not(testing::Contains(HasSubstr("cilindro"))));
	// Partners are found in both directions: a loose cylinder in the inventory is offered to the
	// crank that suits it.
	const ItemPtr cylinder = s->save->AddItem("cil_hyperbore250");
	EXPECT_EQ(PlanFor("albero_hyperbore_c60_b120").partnerItem, cylinder);
}

TEST_F(Adaptation, PrototypeAndSimplePartsNeedNoPlan) {
	EXPECT_FALSE(PlanFor("cil_proto_bfax288_h2o").NeedsAdaptation());
	EXPECT_FALSE(PlanFor("sella_dieffe_sella_lunga_biposto_con_serratura").NeedsAdaptation());
	// Without a session or a part the plan has no open step, so it counts as ready.
	EXPECT_TRUE(AdaptationPlan::For(nullptr, nullptr).Ready());
}

TEST_F(Adaptation, NothingIsBoughtForWorkThatIsDone) {
	s->ApplyLevelPreset(*s->db->Level(3)); // comes without the tools that it took
	EXPECT_TRUE(PlanFor("scarico_quattrini_quattrini_m3xc").Ready());
}

TEST_F(Adaptation, ThePortingStepOpensItsBench) {
	int opened = 0;
	// The hook is global and the callback refers to a local counter, so it must be cleared before
	// this test ends.
	OpenDremel.Set([&opened] { ++opened; });
	ASSERT_TRUE(Follow(Part("cil_polini130alluminio")));
	const AdaptationPlan::Plan plan = PlanFor("cil_polini130alluminio");
	const auto porting = std::ranges::find(plan.steps, AdaptationPlan::Act::Dremel, &AdaptationPlan::Step::act);
	ASSERT_NE(porting, plan.steps.end());
	EXPECT_TRUE(porting->done);
	// Unlike a finished purchase, a finished porting step can still be pressed, and it opens the
	// bench again.
	EXPECT_TRUE(AdaptationPlan::Do(s.get(), plan, *porting));
	EXPECT_EQ(opened, 1);
	OpenDremel.Set({});
}

// Project

TEST_F(Adaptation, AProjectIsJudgedAsTheEngineThatItMakes) {
	constexpr const char *Crank43 = "albero_allodola_originale_c43", *Crank54 = "albero_malossi_anticipato_c54",
						 *Cylinder43 = "cil_polinighisa102", *Cylinder51 = "cil_quattrinim1l56",
						 *Cylinder54 = "cil_vmc152", *Exhaust = "scarico_proma_proma_classica", *Thin = "gasket_04",
						 *Spacer = "basetta_19";
	using Ids = std::vector<std::string>;
	// In each case the first list is on the engine, the second lies in the inventory, the third is
	// the project and the last is what should go on, in that order. The exhaust suits every engine
	// here, so it shows that one unfit part doesn't hold back the rest. The two boring cases set
	// the limit: 149 € leaves crank and cylinder out, 150 € lets them on.
	const struct {
		const char* what;
		Ids mounted, loose, project, on;
		int forBoring = 0; // euros
	} cases[] = {
		{"crank and cylinder need each other", {}, {}, {Crank43, Cylinder43, Exhaust}, {Crank43, Cylinder43, Exhaust}},
		{"they don't suit each other", {}, {}, {Crank43, Cylinder51, Exhaust}, {Exhaust}},
		{"the mounted crank needs its spacer", {Crank54, Spacer}, {}, {Thin, Exhaust}, {Exhaust}},
		{"the new one needs a spacer that isn't there", {}, {}, {Crank54, Exhaust}, {Exhaust}},
		{"it lies in the inventory", {}, {Spacer}, {Crank54, Thin, Exhaust}, {Crank54, Spacer, Exhaust}},
		{"on a sound pair the gasket is the player's choice", {}, {}, {Spacer}, {Spacer}},
		{"the boring can't be paid", {}, {}, {Crank54, Cylinder54, Exhaust}, {Exhaust}, 149},
		{"it can", {}, {}, {Crank54, Cylinder54, Exhaust}, {Crank54, Cylinder54, Exhaust}, 150},
		{"a prototype's engine", {}, {}, {"carter_proto_bfax_h2o", "cil_proto_bfax288_h2o", Exhaust}, {Exhaust}},
	};
	// These two lie in the inventory in every case, so that the lack of them is not what leaves a
	// cylinder out.
	for (const char* id : {"minuteria_kit_prigionieri_m7_lunghi", "attrezzi_frese_sferiche"}) s->save->AddItem(id);
	const auto inventory = s->save->inventory;
	for (const auto& c : cases) {
		SCOPED_TRACE(c.what);
		// Puts back the list saved above, so that parts added for one case don't help the next.
		s->save->inventory = inventory;
		s->vehicle->installedItemUids.clear(); // the stock parts are no items
		for (const std::string& id : c.mounted) PartReplacement::Apply(*s, id);
		for (const std::string& id : c.loose) s->save->AddItem(id);
		std::vector<ItemPtr> items;
		for (const std::string& id : c.project) items.push_back(s->save->AddItem(id));
		Ids on;
		for (const PartPtr& part : AdaptationPlan::Together(*s, items, c.forBoring).parts) on.push_back(part->id);
		EXPECT_EQ(on, c.on);
	}

	s->vehicle->prototypeChassis = true;
	std::vector<ItemPtr> twin; // each makes room for the next
	for (const char* id : {"carter_proto_bfax_h2o", "albero_proto_twin_c552", "cil_proto_egik406_twin"})
		twin.push_back(s->save->AddItem(id));
	// The order matters: the crankcase takes the crank, and that pair takes the cylinder. All
	// three must come back as the same items, with no money for boring.
	EXPECT_EQ(AdaptationPlan::Together(*s, twin, 0).items, twin);
}

TEST_F(Adaptation, AProjectIsAnalysedWithoutTouchingTheScooter) {
	const ItemPtr cylinder = s->save->AddItem("cil_quattrinim200"), crank = s->save->AddItem("albero_quattrini_m200");
	// The whole vehicle as text, so that a change in any field that is written out would show.
	const std::string before = Engine::WriteJson(*s->vehicle);
	const auto result = MaestroProjectAnalyst::Analyze(s.get(), {cylinder, crank});
	EXPECT_EQ(Engine::WriteJson(*s->vehicle), before);

	// The stock engine: 55 mm bore and 51 mm stroke give 0.7854 * 55² * 51 = 121,168 mm³, about
	// 121.2 cc.
	EXPECT_NEAR(result.ccNow, 121.2, 1);
	EXPECT_NEAR(result.ccNew, 199.2, 1);
	EXPECT_GT(result.cvNew, 2 * result.cvNow);
	EXPECT_THAT(result.titleNew, StartsWith("Allodolina 199,2 cc "));
	EXPECT_THAT(result.advice,
				testing::IsSupersetOf({StartsWith("Frizione: tiene "), StartsWith("Carburatore: diffusore 19 mm"),
									   StartsWith("Marmitta: "), StartsWith("Telaio: ATTENZIONE")}));
	EXPECT_THAT(result.advice[0], HasSubstr(" (in Negozio: "));
	EXPECT_THAT(MaestroProjectAnalyst::Text(result, 1), StartsWith("Analisi del Maestro su 1 pezzo: 121,"));

	// With an empty project both sides describe the same engine, so a difference could only come
	// from the analysis itself.
	const auto same = MaestroProjectAnalyst::Analyze(s.get(), {});
	EXPECT_FLOAT_EQ(same.ccNew, same.ccNow);
	EXPECT_FLOAT_EQ(same.cvNew, same.cvNow);
}

TEST(Project, NamesHowFarAnEngineIsTuned) {
	// With the first figure unchanged, the second alone moves the name: 60 still counts as
	// original, 61 no longer does.
	EXPECT_EQ(MaestroProjectAnalyst::Level(5.9f, 60), "originale");
	EXPECT_EQ(MaestroProjectAnalyst::Level(5.9f, 61), "leggera (turismo)");
	EXPECT_EQ(MaestroProjectAnalyst::Level(40, 200), "big bore estremo");
}

} // namespace
