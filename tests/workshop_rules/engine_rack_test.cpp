/*
 * Takes engines out of a scooter, keeps them on the career's rack and mounts them again, checking
 * what travels with the engine and what stays with the scooter. The block carries item uids and a
 * JSON text with the engine's share of the workshop state, which Unmount writes and Mount reads
 * back. That state is reached through the workshop's cache, so the fixture's pointer shows the
 * effects. Later tests appraise engines and scooters from parts, work and wins.
 */
#include "workshop_rules/economy/engine_rack.h"

#include "data/career/workshop_file.h"
#include "simulation/build_test.h"
#include "workshop_rules/economy/valuation.h"
#include "workshop_rules/session/assembly_rules.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

constexpr const char* Seat = "sella_dieffe_sella_lunga_biposto_con_serratura";
constexpr const char* Carburettor = "carburatore_keihin_racing_42";

/// A career with one scooter, set up to a tuning level, and its place in the workshop.
class Rack : public BuildTest {
protected:
	Rack() {
		// The cache outlives a test, so it is emptied on both sides; otherwise StateFor could hand
		// out the state of an earlier scooter.
		WorkshopSaveSystem::ResetCache();
		UseLevel(3);
		seat = Mount(Seat);
		state = WorkshopSaveSystem::StateFor(*scooter, *database);
	}
	~Rack() override { WorkshopSaveSystem::ResetCache(); }

	// A refusal leaves its text in reason, which the tests read after a null block or a false.
	EngineBlockPtr Unmount(const char* name = "") { return EngineRack::Unmount(*career, scooter, name, reason); }
	bool MountBlock(const EngineBlockPtr& block) { return EngineRack::Mount(*career, scooter, block, reason); }
	void ForgetNode(const char* id) { state->assembly->Remove(id); }

	// A part that does not belong to the engine and so has to stay on the scooter.
	ItemPtr seat;
	std::string reason;
};

TEST_F(Rack, AnEngineKeepsItsPartsAndItsHistory) {
	const std::vector<std::string> mounted = scooter->installedItemUids;
	const std::string engine = scooter->engineItemUid;
	// Each value differs from the one set after unmounting, so finding it again proves that it
	// came back with the block and was not simply left behind.
	scooter->jetRatio = 1.2f;
	scooter->clutchWear = 30;
	scooter->cylinderSeized = true;
	scooter->strippedNodes = {"manubrio", "volano"};
	state->ringWear = 12;
	state->lastRun.peakCv = 15;
	state->racesRun = 3;
	state->chtResidualC = 230;
	ForgetNode("volano");
	const EngineBlockPtr block = Unmount(" Il mio ");
	ASSERT_TRUE(block);
	// The ticks are 100 ns long, so 36 thousand million of them make 3600 s. The engine counts as
	// having cooled for that time.
	block->createdUtcTicks -= 36'000'000'000; // an hour ago
	EXPECT_EQ(block->name, "Il mio");
	EXPECT_FALSE(EngineRack::HasEngine(*career, scooter.get()));
	// The engine's items have left the scooter's list and only the seat remains.
	EXPECT_THAT(scooter->installedItemUids, ElementsAre(seat->uid));

	scooter->jetRatio = 1;
	scooter->clutchWear = 0;
	scooter->cylinderSeized = false;
	EXPECT_THAT(scooter->strippedNodes, ElementsAre("manubrio"));
	scooter->homologationSig = "signature";
	*state->assembly = std::move(*AssemblyProgress::FactoryAssembled(*database->Vudazaruzo()));
	state->ringWear = 0;
	state->lastRun.peakCv = 9; // of another engine
	state->racesRun = 5;
	ForgetNode("sella"); // since then the player has taken the seat off
	ASSERT_TRUE(MountBlock(block)) << reason;
	EXPECT_EQ(scooter->engineItemUid, engine);
	EXPECT_THAT(scooter->installedItemUids, testing::UnorderedElementsAreArray(mounted));
	EXPECT_EQ(scooter->jetRatio, 1.2f);
	EXPECT_EQ(scooter->clutchWear, 30);
	EXPECT_TRUE(scooter->cylinderSeized);
	// The stripped thread on the flywheel travelled with the engine, while the one on the
	// handlebar never left the scooter.
	EXPECT_THAT(scooter->strippedNodes, ElementsAre("manubrio", "volano"));
	EXPECT_EQ(scooter->homologationSig, "");
	EXPECT_EQ(state->ringWear, 12);
	EXPECT_EQ(state->lastRun.peakCv, 15);
	EXPECT_LT(state->chtResidualC, 25) << "it would seize on the next ride";
	EXPECT_EQ(state->racesRun, 5); // races are the scooter's
	EXPECT_FALSE(state->assembly->IsInstalled("volano"));
	EXPECT_FALSE(state->assembly->IsInstalled("sella"));
	EXPECT_TRUE(career->engineRack.empty());
	// The block left the rack when it was mounted, so the same one cannot be used twice.
	EXPECT_FALSE(MountBlock(block));
	EXPECT_EQ(reason, "Motore non trovato sulla rastrelliera");
}

TEST_F(Rack, OpenWorkAndReportsAreOnlyWhereTheyBelong) {
	const auto report = [](FaultType fault) {
		const auto made = std::make_shared<DiagnosisReport>();
		made->fault = fault;
		return made;
	};
	const auto isAbout = [](FaultType fault) {
		return testing::Pointee(testing::Field(&DiagnosisReport::fault, fault));
	};
	// A second scooter with its own state shows which entries cross over with the engine.
	const OwnedVehiclePtr other = career->CreateVehicle("allodola_ru3", 100, 0);
	const StatePtr others = WorkshopSaveSystem::StateFor(*other, *database);
	others->reports = {report(FaultType::LeanMixture)}; // of its own engine
	state->reports = {report(FaultType::PistonHole), report(FaultType::ChassisCrack)};
	state->assembly->replaceLabel = "gruppo termico";
	state->assembly->replacePlan = {"cilindro"};
	state->assembly->projectNeedsBoring = true;
	// Frame work on the first scooter, which must not appear on the second.
	ForgetNode("ruota_ant");
	const EngineBlockPtr engine = Unmount();
	EXPECT_EQ(state->assembly->replaceLabel, "");
	EXPECT_FALSE(state->assembly->projectNeedsBoring);
	// The piston's report has gone with the engine and the frame's has stayed. On the other
	// scooter the arriving report takes the place of the one about its former engine.
	EXPECT_THAT(state->reports, ElementsAre(isAbout(FaultType::ChassisCrack)));
	ASSERT_TRUE(EngineRack::Mount(*career, other, engine, reason)) << reason;
	EXPECT_EQ(others->assembly->replaceLabel, "gruppo termico");
	EXPECT_TRUE(others->assembly->projectNeedsBoring);
	EXPECT_TRUE(others->assembly->IsInstalled("ruota_ant"));
	EXPECT_THAT(others->reports, ElementsAre(isAbout(FaultType::PistonHole)));
}

TEST_F(Rack, TwoEnginesChangePlaces) {
	const size_t items = career->inventory.size();
	const EngineBlockPtr first = Unmount();
	EXPECT_EQ(first->name, "Motore 130 cc " + EngineRack::CylinderName(*career, *first));
	AllodolaBuildFactory::InstallEngine(*career, *scooter, "cil_quattrinim200");
	Mount(Carburettor);
	// Mounting over a present engine puts that one on the rack, so there is still one block there,
	// now the other.
	ASSERT_TRUE(MountBlock(first)) << reason;
	ASSERT_EQ(career->engineRack.size(), 1u);
	const EngineBlockPtr second = career->engineRack[0];
	EXPECT_THAT(second->name, StartsWith("Motore 199 cc "));
	EngineRack::Dissolve(*career, second);
	// One item for the new cylinder and one for the carburettor. Dissolving a block frees its
	// items and destroys none; the last in the list is the carburettor, now used and loose.
	EXPECT_EQ(career->inventory.size(), items + 2);
	EXPECT_TRUE(career->inventory.back()->used);
	EXPECT_FALSE(career->inventory.back()->IsInstalled());
}

TEST_F(Rack, AnEngineBringsItsOwnCarburettor) {
	const EngineBlockPtr block = Unmount();
	// Both the loose carburettor and the block's want the same place. The block's wins, and the
	// other goes back to the inventory unmounted.
	const ItemPtr loose = Mount(Carburettor); // on a scooter without an engine
	ASSERT_TRUE(MountBlock(block)) << reason;
	EXPECT_FALSE(loose->IsInstalled());
	EXPECT_NE(AllodolaBuildFactory::Installed(*career, scooter.get(), "Carburetor")->id, Carburettor);
}

TEST_F(Rack, ASeizureGoesWithItsEngine) {
	scooter->SetFailure(EngineFailure::Seizure);
	state->needsRepair = true;
	state->repairReason = "Grippaggio";
	const EngineBlockPtr seized = Unmount();
	constexpr std::string_view Kept = R"("failure":"Seizure",)"; // not in those stored before
	// Without this entry the seizure has to be recognised from the repair flag, and its cause from
	// the repair reason. If the text were not found, erase would throw, so a change in the JSON's
	// layout shows here.
	seized->simJson.erase(seized->simJson.find(Kept), Kept.size());
	AllodolaBuildFactory::InstallEngine(*career, *scooter, "cil_quattrinim200");
	scooter->SetFailure(EngineFailure::None);
	state->needsRepair = false;
	ASSERT_TRUE(MountBlock(seized));
	EXPECT_EQ(scooter->Failure(), EngineFailure::Seizure);
	EXPECT_EQ(scooter->failureCause, "Grippaggio");
	// With no spare capacity, racking the outgoing engine is likely to move the list's storage
	// while the argument still refers to an entry in it.
	career->engineRack.shrink_to_fit();
	ASSERT_TRUE(MountBlock(career->engineRack[0])); // the healthy one; the argument is the rack's own entry
	EXPECT_EQ(scooter->Failure(), EngineFailure::None);
	EXPECT_EQ(career->engineRack.size(), 1u);
}

TEST_F(Rack, ABrokenCrossShaftGoesWithItsEngine) {
	scooter->SetFailure(EngineFailure::CrossShaft);
	scooter->failureCause = "crociera rotta";
	const EngineBlockPtr broken = Unmount();
	AllodolaBuildFactory::InstallEngine(*career, *scooter, "cil_quattrinim200");
	scooter->SetFailure(EngineFailure::None);
	// Both engines are on the rack now, so each mounting must bring back the condition of the one
	// chosen, whatever the scooter had before.
	const EngineBlockPtr sound = Unmount();
	ASSERT_TRUE(MountBlock(broken));
	EXPECT_EQ(scooter->Failure(), EngineFailure::CrossShaft);
	EXPECT_EQ(scooter->failureCause, "crociera rotta");
	ASSERT_TRUE(MountBlock(sound));
	EXPECT_EQ(scooter->Failure(), EngineFailure::None);
}

TEST_F(Rack, PartsOfADissolvedEngineAreAsWornAsItWas) {
	const ItemPtr engine = career->FindItem(scooter->engineItemUid);
	// An iterator into the inventory, used again after the engine is dissolved. That works because
	// unmounting and dissolving change items but add or remove none.
	const auto clutch = std::ranges::find_if(career->inventory, [](const ItemPtr& item) {
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		return part && part->Category() == PartCategory::Clutch;
	});
	ASSERT_NE(clutch, career->inventory.end());
	state->ringWear = 40;
	scooter->clutchWear = 70;
	scooter->SetFailure(EngineFailure::Seizure);
	EngineRack::Dissolve(*career, Unmount());
	// The cylinder takes the wear of the rings and the clutch its own. The seizure ruins only the
	// cylinder.
	EXPECT_EQ(engine->wear, 40);
	EXPECT_TRUE(engine->ruined);
	EXPECT_EQ((*clutch)->wear, 70);
	EXPECT_FALSE((*clutch)->ruined);
}

TEST_F(Rack, RefusesWhatCannotBeMounted) {
	const EngineBlockPtr block = Unmount();
	EXPECT_FALSE(Unmount());
	EXPECT_EQ(reason, "Sulla Allodola non c'è un motore montato");
	block->vehicleId = "non_esiste";
	EXPECT_FALSE(MountBlock(block));
	EXPECT_EQ(reason, "Questo motore non entra in questo telaio");
	// An empty vehicle id is no obstacle, so the next refusal is about the missing cylinder and
	// not the frame.
	block->vehicleId.clear();
	std::erase(career->inventory, career->FindItem(block->engineItemUid));
	EXPECT_FALSE(MountBlock(block));
	EXPECT_EQ(reason, "Al motore manca il gruppo termico: scomponilo e ricomponilo in officina");
}

TEST_F(Rack, APrototypesEngineGoesOnlyIntoItsFrame) {
	scooter->prototypeChassis = true;
	AllodolaBuildFactory::InstallEngine(*career, *scooter, "cil_proto_bfax288_h2o");
	const EngineBlockPtr block = Unmount();
	// The same scooter with an ordinary frame now stands for any that the prototype's engine must
	// not enter.
	scooter->prototypeChassis = false;
	EXPECT_FALSE(MountBlock(block));
	EXPECT_THAT(reason, HasSubstr("entra solo nel Telaio Allodolina Prototipo (2.800 monete"));

	// Exactly the price of the frame. Buying it adds a scooter at the end of the list, and the
	// refusal changes from what to buy to which scooter to fetch.
	career->money = 2800;
	career->BuyPart("telaio_allodolina_prototipo");
	EXPECT_FALSE(MountBlock(block));
	EXPECT_THAT(reason, HasSubstr("porta sul Ponte «Allodolina Prototipo 1»"));
	scooter = career->vehicles.back();
	EXPECT_TRUE(MountBlock(block)) << reason;
}

TEST_F(Rack, TidiesUpAfterItemsVanished) {
	const EngineBlockPtr block = Unmount();
	const ItemPtr stray = career->AddItem(Carburettor);
	// The tag of a rack entry that does not exist, so the item looks mounted but no block holds
	// it.
	stray->installedOnVehicleUid = "rack:gone";
	const ItemPtr kept = career->FindItem(block->itemUids.back());
	// Leaves the block with a single real item, while its list still names those that are gone.
	std::erase_if(career->inventory,
				  [&](const ItemPtr& item) { return item != kept && item->installedOnVehicleUid == block->RackTag(); });
	EngineRack::Tidy(*career);
	EXPECT_THAT(block->itemUids, ElementsAre(kept->uid));
	EXPECT_FALSE(stray->IsInstalled());
	// With its last item gone the block has nothing left to hold, so Tidy drops it from the rack.
	std::erase(career->inventory, kept);
	EngineRack::Tidy(*career);
	EXPECT_TRUE(career->engineRack.empty());
}

TEST_F(Rack, AnEngineWithoutHistoryIsSoundAndWhole) {
	const BlueprintPtr blueprint = database->Vudazaruzo();
	const EngineBlockPtr won = Unmount();
	// An empty history, unlike an unreadable one, makes Mount set the engine's share of the state
	// to that of a sound engine.
	won->simJson.clear();
	AllodolaBuildFactory::InstallEngine(*career, *scooter, "cil_quattrinim200");
	// Traces of the engine that is in place now. None of them may pass to the one that replaces
	// it.
	scooter->SetFailure(EngineFailure::Seizure);
	state->needsRepair = true;
	state->faults->jetSize = 60;
	state->ringWear = 50;
	ForgetNode("cilindro"); // taken off to be mended
	ForgetNode("ruota_ant");
	ASSERT_TRUE(MountBlock(won)) << reason;
	EXPECT_EQ(EngineRack::Breakage(*scooter), "");
	EXPECT_EQ(state->faults->jetSize, 0) << "that of the other engine would seize it";
	EXPECT_EQ(state->ringWear, 0);
	EXPECT_TRUE(AllodolaSim::AssemblyRules::PhaseComplete(*blueprint, *state->assembly, AssemblyPhase::Engine));
	EXPECT_FALSE(state->assembly->IsInstalled("ruota_ant")) << "the scooter's own work stays open";
	const PartPtr cylinder = AllodolaBuildFactory::Cylinder(*career, scooter.get());
	// The machining that this cylinder needs counts as done, since the engine is taken to be
	// whole.
	EXPECT_THAT(state->machiningDone,
				testing::IsSupersetOf(AllodolaBuildFactory::RequiredMachining(*career, scooter.get(), cylinder.get())));
}

TEST_F(Rack, AnEngineWithoutHistoryCanBeRuinedOnTheRack) {
	const EngineBlockPtr won = Unmount();
	won->simJson.clear();
	// Works without a stored history. The block and the scooter later both name the seized
	// cylinder group, not the cause given here.
	EngineRack::Seize(*won, "canna rigata");
	EXPECT_EQ(EngineRack::Breakage(*won), "gruppo termico grippato");
	ASSERT_TRUE(MountBlock(won)) << reason;
	EXPECT_EQ(scooter->Failure(), EngineFailure::Seizure) << "else no repair is offered";
	EXPECT_EQ(scooter->failureCause, "gruppo termico grippato");
}

TEST_F(Rack, AnUnreadableHistoryLeavesTheWorkshopAsItIs) {
	const EngineBlockPtr block = Unmount();
	// Cut off after the key, so it cannot be parsed. The engine still goes in, but the workshop
	// state keeps its values, and a jet ratio of zero becomes 1.
	block->simJson = "{\"assembly\":";
	block->jetRatio = 0;
	state->ringWear = 7;
	EXPECT_EQ(EngineRack::BestDyno(*block), 0);
	ASSERT_TRUE(MountBlock(block));
	EXPECT_EQ(state->ringWear, 7);
	EXPECT_EQ(scooter->jetRatio, 1);
}

// Worth

TEST_F(Rack, AnEngineIsWorthItsPartsWorkAndWins) {
	// Two parts with round prices keep the sums easy to follow: the cylinder at half wear gives
	// 500 of its 1000, the ruined exhaust nothing.
	UseCatalogue(
		R"({"id":"cil_a","category":"Cylinder","price":1000},{"id":"scarico_b","category":"Exhaust","price":300})");
	MountEngine("cil_a")->wear = 50;
	Mount("scarico_b")->ruined = true;
	const EngineBlockPtr block = Unmount();
	EXPECT_EQ(EngineRack::Appraise(*career, *block).total, 500);

	EngineRack::EngineSim sim;
	// The unknown id must add nothing to the value and not disturb the known ones.
	sim.machiningDone = {"barenatura_imbocco_cilindro", "raccordatura_travasi", "non_esiste"};
	sim.bestDynoCv = 20;
	sim.racesRun = 20;
	sim.racesWon = 3;
	block->simJson = Engine::WriteJson(sim);
	const EngineRack::Appraisal worth = EngineRack::Appraise(*career, *block);
	const int boring = database->Machining("barenatura_imbocco_cilindro")->price;
	EXPECT_EQ(worth.machining, boring);
	EXPECT_EQ(worth.labor, 450 + 650 + 250);
	// Three wins add 6 %, so 2 % each. Twelve would make 24 %, which is held at 20 %: 380 of 1900.
	EXPECT_EQ(worth.wins, 114); // 6 % of 1900
	EXPECT_EQ(worth.total, 500 + boring + 1350 + 114);
	EXPECT_THAT(worth.text, HasSubstr("\nTaratura al Banco Prova e messa a punto: +250\nVittorie in gara (3): +114\n"));
	sim.racesWon = 12;
	block->simJson = Engine::WriteJson(sim);
	EXPECT_EQ(EngineRack::Appraise(*career, *block).wins, 380); // 20 % at most
}

TEST_F(Rack, AScooterIsWorthWhatIsMountedOnIt) {
	UseCatalogue(
		R"({"id":"cil_a","category":"Cylinder","price":1000},{"id":"scarico_b","category":"Exhaust","price":300})");
	// Null stands for a scooter without a workshop history; then only the base value and the
	// mounted parts count.
	const auto appraise = [this](const AllodolaVehicleState* state) {
		return MaestroValuationEngine::Appraise(*career, *scooter, state);
	};
	scooter->condition = 100;
	EXPECT_EQ(appraise(nullptr).coins, 3800);
	MountEngine("cil_a")->wear = 50;
	Mount("scarico_b")->ruined = true;
	EXPECT_EQ(appraise(nullptr).coins, 3800 + 500);

	// Hides the fixture's member of the same name, so only the two values set here enter the sum.
	AllodolaVehicleState state;
	state.bestDynoCv = 20;
	state.racesWon = 3;
	const MaestroValuationEngine::Appraisal worth = appraise(&state);
	EXPECT_EQ(worth.coins, 4823); // 4300 and the dyno's 250, and 6 % of it
	EXPECT_EQ(worth.text, "Scocca e dotazione di serie: 3800\nRicambi montati (listino meno usura): 500\n"
						  "Taratura al Banco Prova e messa a punto: +250\nVittorie (3): +273");
	state.racesWon = 15;
	// 3800, 500 and 250 make 4550. Fifteen wins would add 30 %, but a fifth is the limit: 910.
	EXPECT_EQ(appraise(&state).coins, 5460); // 20 % at most
}

TEST(Worth, OfAScooterFollowsItsCondition) {
	struct Case {
		bool prototype;
		float condition;
		int value;
	};
	// The value is the full price times the condition, held between 0 and 100 %: half of 3800 is
	// 1900, 150 counts as 100, and -10 as 0. A prototype starts from 2800, so 75 % gives 2100.
	for (const Case& c : {Case{false, 50, 1900}, Case{false, 150, 3800}, Case{false, -10, 0}, Case{true, 75, 2100}}) {
		OwnedVehicle scooter;
		scooter.prototypeChassis = c.prototype;
		scooter.condition = c.condition;
		EXPECT_EQ(MaestroValuationEngine::BaseValue(&scooter), c.value);
	}
}

} // namespace
