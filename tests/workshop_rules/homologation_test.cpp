/*
 * Tests the certificate that a modified engine needs before it may race officially. The fixture
 * builds a career by hand, with one scooter and two mounted items. TryIssue judges the parts and
 * the assembly records and either certifies or refuses, and BlockReason then returns the text that
 * bars the scooter, empty when nothing does. A test that expects a certificate or a refusal
 * therefore has to call Ask before Block. The wheel test uses a full workshop session instead,
 * because it takes parts off and mounts them again.
 */
#include "workshop_rules/master/homologation.h"

#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class Certificate : public DataTest {
protected:
	Certificate() {
		scooter.uid = "scooter";
		cylinder = Mount("cil_polini130alluminio");
		seat = Mount("sella_dieffe_sella_lunga_biposto_con_serratura");
	}
	ItemPtr Mount(const std::string& partId) {
		const ItemPtr item = career.AddItem(partId);
		// This uid is what makes the item mounted: clearing it takes the part off, and the item
		// stays in the inventory.
		item->installedOnVehicleUid = scooter.uid;
		return item;
	}
	void Port(const char* who) {
		cylinder->workFraction = 0.5f;
		cylinder->workedBy = who;
	}
	std::string Ask() { return Homologation::TryIssue(career, &scooter, &state); }
	std::string Block() { return Homologation::BlockReason(career, &scooter); }
	void AddRecord(TorqueVerdict torque, bool orientationOk, const char* node = "") {
		state.assembly->installed.push_back(std::make_shared<InstalledNodeRecord>());
		state.assembly->installed.back()->nodeId = node;
		state.assembly->installed.back()->torque = torque;
		state.assembly->installed.back()->orientationOk = orientationOk;
	}

	SaveData career;
	OwnedVehicle scooter;
	AllodolaVehicleState state;
	ItemPtr cylinder, seat;
};

TEST_F(Certificate, IsNeededOnlyForWorkedEngines) {
	EXPECT_EQ(Ask(), "");
	EXPECT_EQ(Block(), "");
	EXPECT_EQ(scooter.homologationNote, "");
	Port("dremel");
	EXPECT_EQ(Block(), "Motore modificato senza Certificato di omologazione del Maestro (fai una prova al banco)");
}

TEST_F(Certificate, HoldsForThePartsThatWereTested) {
	Port("dremel");
	AddRecord(TorqueVerdict::Ok, true);
	EXPECT_THAT(Ask(), StartsWith("Maestro: Certificato di omologazione rilasciato."));
	EXPECT_EQ(Block(), "");
	EXPECT_EQ(Ask(), ""); // still valid
	// The certificate must not depend on the order of the inventory, which says nothing about what
	// is mounted.
	std::reverse(career.inventory.begin(), career.inventory.end());
	EXPECT_EQ(Block(), "");

	// Even the seat, which is no engine part, voids the certificate when it comes off.
	seat->installedOnVehicleUid.clear();
	EXPECT_THAT(Block(), StartsWith("Il certificato non vale più"));
	seat->installedOnVehicleUid = scooter.uid;
	// The seat is back, so the cylinder worked from 0.5 to 0.6 is the one difference from what was
	// tested.
	cylinder->workFraction = 0.6f;
	EXPECT_THAT(Block(), StartsWith("Il certificato non vale più"));
}

TEST_F(Certificate, IsRefusedWithAllReasons) {
	Port("npc");
	cylinder->ruined = cylinder->assistedJig = true;
	// Four nuts are too tight but the text names three and then "…", while the count stays 4.
	for (const char* nut : {"dado_testata_1", "dado_testata_2", "dado_testata_3", "dado_testata_4"})
		AddRecord(TorqueVerdict::Over, true, nut);
	// Needs no torque, so it counts under orientation alone. The spark plug below is right in both
	// and adds no reason.
	AddRecord(TorqueVerdict::NotRequired, false, "seeger_spinotto_1");
	AddRecord(TorqueVerdict::NotRequired, true, "candela");
	// After a refusal the text must say "Negato", not that an earlier certificate ran out.
	scooter.homologationSig = "old";
	const std::string name = DatabaseManager::GetPart(cylinder->partId)->name;
	const std::string reasons =
		name + " è rovinato; " + name + ": luci fatte con la dima assistita; " + name +
		": lavorato dal meccanico, non da te; 4 serraggi fuori coppia (Dado M7 testata n.1, Dado M7 testata n.2, "
		"Dado M7 testata n.3, …); 1 pezzo montato al contrario (Anello Seeger spinotto lato volano)";
	EXPECT_EQ(Ask(), "Maestro: niente Certificato di omologazione (" + reasons + "). Puoi girare solo in Test & Tune.");
	EXPECT_EQ(Block(), "Motore modificato senza Certificato di omologazione del Maestro (Negato: " + reasons + ")");
}

TEST_F(WorkshopTest, ARefusalNamesOnlyWhatIsStillWrong) {
	const auto mountWheels = [this](float rearNm, float frontNm) {
		std::string reason;
		// The front wheel comes off first and goes on last. A failed ASSERT leaves just this
		// lambda, and the test goes on.
		for (const char* wheel : {"ruota_ant", "ruota_post"}) ASSERT_TRUE(s->Remove(Node(wheel), reason)) << reason;
		s->Install(Node("ruota_post"), rearNm, true);
		s->Install(Node("ruota_ant"), frontNm, true);
	};
	const auto block = [this] { return Homologation::BlockReason(*s->save, s->vehicle.get()); };
	s->vehicle->crankcaseBored = true;
	mountWheels(10, 10);
	Homologation::TryIssue(*s->save, s->vehicle.get(), s->state.get());
	EXPECT_THAT(block(), HasSubstr("2 serraggi fuori coppia"));
	// TryIssue is not asked again from here on: BlockReason itself must drop the rear wheel, now
	// at 22 Nm, from the refusal.
	mountWheels(22, 10);
	EXPECT_THAT(block(), HasSubstr("1 serraggio fuori coppia (Ruota anteriore"));
	// With nothing left to name, the scooter is still barred until a new bench run.
	mountWheels(22, 22);
	EXPECT_THAT(block(), HasSubstr("(fai una prova al banco)"));
}

TEST(Races, AreOfficialButForTheFreeOne) {
	EXPECT_TRUE(Homologation::IsOfficial(RaceMode::Drag400));
	EXPECT_TRUE(Homologation::IsOfficial(RaceMode::CoastAmalfi));
	EXPECT_FALSE(Homologation::IsOfficial(RaceMode::TestAndTune));
}

} // namespace
