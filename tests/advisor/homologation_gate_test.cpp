/*
 * Asks HomologationGate::Check about races for the player's scooter, in a game driven without
 * pictures. Each test spoils something in the scooter, its state or the purse, asks through
 * MayStart, and compares the answer and the notices on screen. Missing parts, a missing engine or
 * a broken one stop even the free ride, while a modified engine is stopped at the official race
 * and offered the free ride instead.
 */
#include "advisor/homologation_gate.h"

#include <gtest/gtest.h>

#include "data/career/workshop_file.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class HomologationGateTest : public testing::Test {
protected:
	// The ids handed back are strung together in `started`, so a second or wrong start would show.
	// The frame gives the notices time to appear before a test looks for them.
	bool MayStart(const std::string& raceId) {
		const bool may = HomologationGate::Check(raceId, [this](const std::string& id) { started += id; });
		game.Frames(1);
		return may;
	}

	// Members are set up in the order written: the driver has to stand before the scooter is taken
	// from the save.
	Tests::Driver game{"", {.pictures = false}};
	OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*WorkshopSaveSystem::Main());
	std::string started;
};

} // namespace

TEST_F(HomologationGateTest, LetsAStockEngineAndFreeRidesPass) {
	EXPECT_TRUE(MayStart("race_drag400"));
	scooter->crankcaseBored = true;
	EXPECT_TRUE(MayStart("race_testtune"));
	// An id that no race has is let through, even with the bored crankcase.
	EXPECT_TRUE(MayStart("gara sconosciuta"));
	EXPECT_FALSE(game.Sees("GARA UFFICIALE NON AMMESSA"));
}

TEST_F(HomologationGateTest, LetsNothingInPiecesStart) {
	scooter->disassembly.removedParts = {"ALD_sella"};
	EXPECT_FALSE(MayStart("race_testtune"));
	EXPECT_TRUE(game.Sees("Veicolo non pronto: 1 pezzo smontato"));
	// The first fault is undone and the start checked, so the next refusal can come only from the
	// missing spark plug.
	scooter->disassembly = {};
	EXPECT_TRUE(MayStart("race_testtune"));
	WorkshopSaveSystem::FindState(scooter->uid)->assembly->Remove("candela");
	EXPECT_FALSE(MayStart("race_testtune"));
	EXPECT_TRUE(game.Sees("La Allodolina non è completa"));
}

TEST_F(HomologationGateTest, LetsNothingStartWithoutAnEngine) {
	scooter->engineItemUid.clear();
	EXPECT_FALSE(MayStart("race_testtune"));
	EXPECT_TRUE(game.Sees("La Allodolina è senza motore"));
}

TEST_F(HomologationGateTest, LetsNoBrokenEngineStart) {
	scooter->SetFailure(EngineFailure::ConRod);
	EXPECT_FALSE(MayStart("race_testtune"));
	EXPECT_TRUE(game.Sees("Motore da riparare prima di andare in strada"));
}

TEST_F(HomologationGateTest, LetsABentFrameStartOnlyForTheMoneyThatMendsIt) {
	WorkshopSaveSystem::StateFor(*scooter, *AllodolaSimDatabase::Load())->chassis->bent = true;
	WorkshopSaveSystem::Main()->money = 300;
	// The limit lies between 299 and 300: with 300 the bent frame is refused, with 299 the player
	// may start all the same.
	EXPECT_FALSE(MayStart("race_drag200"));
	EXPECT_TRUE(game.Sees("Telaio piegato"));
	WorkshopSaveSystem::Main()->money = 299;
	EXPECT_TRUE(MayStart("race_drag200"));
}

TEST_F(HomologationGateTest, OffersTheFreeRideInstead) {
	scooter->crankcaseBored = true;
	EXPECT_FALSE(MayStart("race_drag400"));
	EXPECT_TRUE(game.Sees("GARA UFFICIALE NON AMMESSA: Drag 400 m – 1 contro 1"));
	EXPECT_TRUE(game.Sees("Motore modificato senza Certificato di omologazione del Maestro"));
	game.Click("Annulla");
	EXPECT_FALSE(game.Sees("GARA UFFICIALE"));
	EXPECT_EQ(started, "");

	MayStart("race_drag200");
	MayStart("race_circuito"); // takes the other's place
	EXPECT_FALSE(game.Sees("Drag 200"));
	game.Click("ENTRA IN PISTA / GUIDA LIBERA");
	// Just the free ride's id arrives: neither of the two official races was started, nor was the
	// offer that had been replaced.
	EXPECT_EQ(started, "race_testtune");
	EXPECT_FALSE(game.Sees("GARA UFFICIALE"));
}
