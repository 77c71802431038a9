/*
 * Tests work at the bench, from a single nut to a seized engine. Loosen takes parts off the
 * scooter, and Tighten or Turn put them back through the session's Install, which may refuse and
 * otherwise records how the part went on. Mistakes end up in the faults of the state, which later
 * steps read: a stripped thread blocks its node until DamageEconomy has sold the spares, and a
 * seizure blocks the cylinder group until a rebore. Money, messages and sound cues are checked
 * along the way.
 */
#include "data/career/career_file.h"
#include "data/catalogue/database_manager.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class MountingTest : public WorkshopTest {
protected:
	/// As if the player had taken it off.
	void Loosen(std::initializer_list<const char*> ids) {
		// Goes straight to the assembly, past the checks of the session's Remove, so a part can
		// come off while others still cover it.
		for (const char* id : ids) s->state->assembly->Remove(id);
	}
	InstallResult Tighten(std::string_view id, float nm) { return s->Install(Node(id), nm, true); }
	// For nodes without a torque. The flag also stands for other care taken, such as oiling the
	// clutch discs.
	InstallResult Turn(std::string_view id, bool rightWayRound) { return s->Install(Node(id), 0, rightWayRound); }
	AssemblyFaults& Faults() { return *s->state->faults; }
};

TEST_F(MountingTest, RemembersHowThingsWentOn) {
	Loosen({"dado_testata_2", "dado_testata_3"});
	// Too little torque is no refusal: the nut goes on and the verdict is kept.
	EXPECT_EQ(Tighten("dado_testata_3", 10).torque, TorqueVerdict::Under); // crosswise: 3 before 2
	EXPECT_THAT(cues, ElementsAre("ratchet", "mount"));
	EXPECT_TRUE(Tighten("dado_testata_2", 15).ok);
	EXPECT_FLOAT_EQ(Faults().headNutsNm, 10); // the weakest; those from the factory don't count

	Loosen({"seeger_spinotto_1", "seeger_spinotto_2"});
	// The second clip goes on right, but it must not wipe out the mistake made with the first.
	Turn("seeger_spinotto_1", false);
	Turn("seeger_spinotto_2", true);
	EXPECT_FALSE(Faults().seegerOpeningVertical);

	Loosen({"pacco_frizione", "disco_sughero_2"});
	Turn("pacco_frizione", false);
	Turn("disco_sughero_2", true);
	EXPECT_FALSE(Faults().clutchDiscsOiled); // one dry disc is enough
	// Mounting the dry pack again with oil clears the fault, so it follows what is on now.
	Loosen({"pacco_frizione"});
	Turn("pacco_frizione", true);
	EXPECT_TRUE(Faults().clutchDiscsOiled);

	Loosen({"misura_squish"});
	Turn("misura_squish", true);
	EXPECT_GT(Faults().measuredSquishMm, 0);

	Loosen({"volano"});
	int saves = 0;
	// Adds 1 for a write that succeeded and 0 for one that failed. The subscription has to stay
	// alive until the count is read.
	const Engine::Subscription heard(EncryptedLocalSaveManager::OnWritten, [&](auto&, bool done) { saves += done; });
	s->persist = true;
	EXPECT_TRUE(Tighten("volano", 46).ok);
	EXPECT_EQ(Faults().flywheelNutNm, 46);
	EXPECT_GT(saves, 0);
}

TEST_F(MountingTest, RefusalsChangeNothing) {
	EXPECT_EQ(Tighten("volano", 40).message, "Già montato");
	Loosen({"volano"});
	const size_t before = s->state->assembly->installed.size();
	// NaN is here because comparisons with it are false, so a plain check for too low or too high
	// would let it through. None of these values may strip the thread either.
	for (float nm : {-5.0f, 0.0f, 1e9f, INFINITY, NAN}) {
		EXPECT_THAT(Tighten("volano", nm).message, HasSubstr("Nessuna chiave dinamometrica copre")) << nm;
		EXPECT_FALSE(Faults().strippedThread) << nm;
	}
	EXPECT_EQ(s->state->assembly->installed.size(), before);

	std::string reason;
	EXPECT_FALSE(s->Remove(Node("volano"), reason));
	EXPECT_EQ(reason, "Non è montato");
	EXPECT_FALSE(s->Remove(Node("pistone"), reason));

	// A node that is not in the blueprint is refused and leaves no record.
	PartNode stranger;
	stranger.id = "turbina";
	EXPECT_FALSE(s->Install(stranger, 0, true).ok);
	EXPECT_FALSE(IsOn("turbina"));
}

TEST_F(MountingTest, NothingGoesOnAnEngineThatHasLeft) {
	Loosen({"candela", "manubrio"});
	// Keeps the engine's uid while the field is empty, to put it back below. Without an engine the
	// spark plug is refused, but the handlebar still goes on.
	const std::string engine = std::exchange(s->vehicle->engineItemUid, "");
	EXPECT_THAT(MountWell(Node("candela")), HasSubstr("senza motore"));
	EXPECT_EQ(MountWell(Node("manubrio")), "");
	s->vehicle->engineItemUid = engine;
	EXPECT_EQ(MountWell(Node("candela")), "");
}

TEST_F(MountingTest, MachiningThatComesLaterHidesNoRefusal) {
	PartReplacement::Apply(*s, "cil_egig210"); // whose crank is not there
	// With just this work done, the refusal must still name the crank that doesn't fit.
	s->state->machiningDone = {std::string(MachiningIds::PortMatching)};
	Loosen({"albero_motore"});
	const NodePtr next = s->CurrentStep(AssemblyPhase::Engine);
	ASSERT_EQ(next->id, "albero_motore");
	std::string reason;
	EXPECT_FALSE(s->CanInstall(*next, reason));
	EXPECT_THAT(reason, HasSubstr("non compatibile con cilindro corsa 58"));
}

TEST_F(MountingTest, StrippedThreadCostsItsSpares) {
	const PartNode& nut = Node("dado_testata_1");
	Loosen({"dado_testata_1"});
	// 40 Nm is far over the nut's limit of 16, so the nut doesn't go on and the thread is lost.
	const InstallResult result = Tighten(nut.id, 40);
	EXPECT_FALSE(result.ok);
	EXPECT_THAT(result.message, HasSubstr("Hai spanato il dado M7 serrando troppo (40,0 Nm, massimo 16 Nm)!"));
	EXPECT_EQ(messages.back(), result.message);
	EXPECT_TRUE(Faults().strippedThread);

	std::string reason;
	EXPECT_FALSE(s->CanInstall(nut, reason));
	EXPECT_THAT(reason, HasSubstr("spanato: prima compra"));

	int total = 0;
	EXPECT_EQ(DamageEconomy::ShoppingList(*s, total).size(), 3u); // nut, stud, insert kit
	// One coin short: the purchase fails as a whole and takes no money.
	s->save->money = total - 1;
	EXPECT_FALSE(DamageEconomy::BuySpares(*s));
	EXPECT_EQ(s->save->money, total - 1);
	// The exact price is enough and leaves 0.
	s->save->money = total;
	EXPECT_TRUE(DamageEconomy::BuySpares(*s));
	EXPECT_EQ(s->save->money, 0);

	// A proper mount clears the fault and uses up the nut and the stud.
	EXPECT_TRUE(Tighten(nut.id, 15).ok);
	EXPECT_FALSE(Faults().strippedThread);
	EXPECT_EQ(DamageEconomy::FreeCount(*s->save, "minuteria_dado_m7"), 0);
	EXPECT_EQ(DamageEconomy::FreeCount(*s->save, "minuteria_prigioniero_m7_cilindro"), 0);
	EXPECT_EQ(DamageEconomy::FreeCount(*s->save, "minuteria_helicoil_m7"), 1); // serves for ever
}

/// A fastener whose spare the shop doesn't have could never go on again.
TEST_F(MountingTest, EverySpareIsForSale) {
	for (const NodePtr& node : s->blueprint->nodes) {
		// Without a torque there is no thread to strip, so no spare is needed.
		if (!node->HasTorque()) continue;
		std::vector<std::string> ids = DamageEconomy::Spares(*node);
		// The insert kit is wanted just where the thread sits in aluminium.
		if (DamageEconomy::ThreadInAluminium(*node)) ids.push_back(DamageEconomy::HelicoilId(*node));
		for (const std::string& id : ids) {
			const PartPtr part = DatabaseManager::GetPart(id);
			EXPECT_TRUE(part && part->Sellable()) << node->id << " wants " << id;
		}
	}
}

TEST_F(MountingTest, SeizedCylinderIsReboredTwice) {
	s->state->needsRepair = true;
	s->vehicle->SetFailure(EngineFailure::Seizure);
	s->RepairThermalGroup();
	// The repair takes the piston off and leaves the crank on. The cylinder stays, but as ruined,
	// which is what Regrind then works on.
	EXPECT_FALSE(IsOn("pistone"));
	EXPECT_TRUE(IsOn("albero_motore"));
	EXPECT_TRUE(s->save->FindItem(s->vehicle->engineItemUid)->ruined);

	std::string reason;
	// The seizure holds back the piston ring, but not the head nut or the carburettor clamp.
	EXPECT_TRUE(DamageEconomy::BlockedBySeizure(*s, Node("fascia_superiore"), reason));
	EXPECT_FALSE(DamageEconomy::BlockedBySeizure(*s, Node("dado_testata_1"), reason));
	EXPECT_FALSE(DamageEconomy::BlockedBySeizure(*s, Node("fascetta_carburatore"), reason));

	// One euro less than the price of 95.
	s->save->money = 94;
	EXPECT_FALSE(DamageEconomy::Regrind(*s));
	EXPECT_EQ(messages.back(), "Rettifica cilindro: servono 95 € (hai 94 €)");
	s->save->money = 300;
	s->save->FindItem(s->vehicle->engineItemUid)->wear = 80;
	// Two rebores at 95 leave 300 - 190 = 110. The third is refused and costs nothing, so the sum
	// below stays 110.
	for (const char* oversize : {"+0,4 mm", "+0,8 mm"}) {
		EXPECT_TRUE(DamageEconomy::Regrind(*s));
		EXPECT_THAT(messages.back(), HasSubstr(oversize));
		// Treats the cylinder as seized again, so that the next round has something to rebore.
		s->RepairThermalGroup();
	}
	EXPECT_FALSE(DamageEconomy::Regrind(*s));
	EXPECT_THAT(messages.back(), HasSubstr("+0,8 mm (ultima maggiorazione)"));
	EXPECT_FALSE(ShopCatalog::IsMounted(*s, *s->Cylinder())); // the shop sells the new one
	EXPECT_EQ(s->save->money, 110);
	// A rebored cylinder counts as new: the wear of 80 is gone.
	EXPECT_EQ(s->save->FindItem(s->vehicle->engineItemUid)->wear, 0);
}

TEST_F(MountingTest, BenchMachiningWantsItsTools) {
	const PartNode& studs = Node("prigionieri_lunghi");
	Loosen({"prigioniero_1"});
	std::string reason;
	EXPECT_FALSE(s->CanInstall(studs, reason)); // what the guide shows
	EXPECT_THAT(reason, HasSubstr("Servono i 4 prigionieri M7 lunghi"));
	// Install must refuse with the very text that CanInstall gave, and note no work as done.
	EXPECT_EQ(s->Install(studs, 0, true).message, reason);
	EXPECT_THAT(s->state->machiningDone, IsEmpty());
	s->save->AddItem("minuteria_kit_prigionieri_m7_lunghi");
	s->Install(studs, 0, true);
	// What is noted is the id of the machining, which differs from the id of the node.
	EXPECT_THAT(s->state->machiningDone, ElementsAre("prigionieri_lunghi_m7"));

	// Two kinds of refusal: this work lacks a tool the player can own, while the boring below is
	// sent out to the grinding shop.
	EXPECT_THAT(s->Install(Node("raccordatura_travasi"), 0, true).message, HasSubstr("serve la fresa sferica"));
	EXPECT_THAT(s->Install(Node("barenatura_camera"), 0, true).message, HasSubstr("usa \"Manda in Rettifica\""));
}
