/*
 * Tests what a scooter for sale tells its buyer. Scheda writes a sheet as JSON from career,
 * vehicle and state, and SheetText turns it into marked-up text. The fixture's Text runs both, so
 * a field that one writes and the other doesn't read shows up as missing text. Look and FromLook
 * are a second round trip, which ends in a new career, vehicle and state. Other tests hand broken
 * or hostile JSON straight to the two readers.
 */
#include "workshop_rules/economy/listing_sheet.h"

#include "simulation/build_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
namespace Listing = FullVehicleListingBuilder;
namespace MiniJson = Cloud::MiniJson;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

class ListingSheet : public BuildTest {
protected:
	ListingSheet() { UseLevel(4); }
	std::string Text(const std::string& appraisal, int estimate) {
		const std::string sheet = Listing::Scheda(*career, scooter, *state, database.get(), appraisal, estimate);
		// SheetText looks for the sheet under the key "scheda" of a listing, so the bare sheet is
		// wrapped first.
		return Listing::SheetText(*MiniJson::Parse("{\"scheda\":" + sheet + "}"));
	}
};

TEST_F(ListingSheet, TellsTheBuyerWhatHeGets) {
	const ItemPtr cylinder = career->FindItem(scooter->engineItemUid);
	cylinder->workFraction = 0.5f;
	cylinder->wear = 12;
	// An id without a known name is still listed, as the id itself.
	state->machiningDone = {"raccordatura_travasi", "non_esiste"};
	// Fewer races run than won: 3 - 5 would be -2 lost, and the text must say 0.
	state->racesRun = 3;
	state->racesWon = 5;
	const std::string name = DatabaseManager::GetPart(cylinder->partId)->name;
	const std::string text = Text("Un bel motore.", 4250);
	EXPECT_THAT(text, StartsWith("<b>Allodolina "));
	EXPECT_THAT(text, HasSubstr(" CV calcolati (banco non provato) · "));
	EXPECT_THAT(text, HasSubstr("Verniciatura: Originale Lucido · usura media "));
	EXPECT_THAT(text, HasSubstr("gare 5 vinte / 0 perse"));
	EXPECT_THAT(text, HasSubstr("montati</b>\n• Cilindro: " + name + " (usura 12%, lavorato)\n• Albero motore: "));
	EXPECT_THAT(text, HasSubstr("\n• non_esiste\n• Luci lavorate al Dremel: " + name + " (a mano)\n"));
	EXPECT_THAT(text, HasSubstr("Perizia del Maestro</b>\nUn bel motore.\nStima: 4.250 monete"));
	// Without an appraisal text the estimate is left out too, though a number was given.
	EXPECT_THAT(Text("", 4250), Not(HasSubstr("Stima")));
}

TEST_F(ListingSheet, AnEngineThatStaysBehindIsNotAdvertised) {
	// A bench result from the time before the engine left must not be shown: the text falls back
	// to 0,0 CV, calculated.
	state->bestDynoCv = 20;
	scooter->engineItemUid.clear();
	EXPECT_THAT(Text("", 1),
				StartsWith("<b>Allodolina senza motore</b>\n0,0 cc · 0,0 CV calcolati (banco non provato) · "
						   "0,0 Nm\n"));
}

TEST_F(ListingSheet, ASellerBringsNoTagsOfHisOwn) {
	// The number 7 and the null are entries of the wrong type and must do no harm. The tags stand
	// in the title, a part name, a machining entry and the appraisal, since each reaches the text
	// by its own way.
	const auto certificate = MiniJson::Parse(
		R"({"scheda":{"titolo":"<size=900>X","componenti":[{"nome":"<color=red>Y"},7],"lavorazioni":["<b>Z",null],"perizia":"<i>"}})");
	const std::string text = Listing::SheetText(*certificate);
	// A bare "<b>" can't be searched for, because the sheet uses that tag itself.
	for (const char* tag : {"<size", "<color", "<b>Z", "<i>"}) EXPECT_THAT(text, Not(HasSubstr(tag)));
	for (const char* old : {"{}", "[]", "{\"scheda\":null}"})
		EXPECT_THAT(Listing::SheetText(*MiniJson::Parse(old)),
					StartsWith("Annuncio pubblicato con una versione precedente"));
}

TEST_F(ListingSheet, AVehicleCanBeBuiltAgainFromItsLook) {
	// The quotes check that the name is escaped on its way into the JSON.
	state->paint->colorName = "Rosso \"corsa\"";
	state->paint->raceNumber = 7;
	const auto look = MiniJson::Parse(Listing::Look(*career, *scooter, *state));
	const auto show = Listing::FromLook(*look);
	ASSERT_TRUE(show);
	EXPECT_EQ(show->vehicle->engineItemUid, scooter->engineItemUid);
	// The order of the items may change, but none may be lost or added, and they keep their uids.
	EXPECT_THAT(show->vehicle->installedItemUids, testing::UnorderedElementsAreArray(scooter->installedItemUids));
	EXPECT_EQ(AllodolaBuildFactory::Crank(*show->career, show->vehicle.get())->id,
			  AllodolaBuildFactory::Crank(*career, scooter.get())->id);
	// Comparing the written JSON covers the written paint fields at once, not just the two set
	// above.
	EXPECT_EQ(Engine::WriteJson(*show->state->paint), Engine::WriteJson(*state->paint));
}

TEST_F(ListingSheet, ABrokenLookStillShowsAScooter) {
	EXPECT_FALSE(Listing::FromLook(*MiniJson::Parse("[1]")));
	// Each field is wrong in its own way. The unknown vehicle becomes a default one, the 3 and the
	// unknown part are dropped, and the paint falls back to its default, so one item of three is
	// left.
	const auto show = Listing::FromLook(*MiniJson::Parse(
		R"({"vehicleId":"?","proto":"yes","items":[3,{"p":"non_esiste"},{"p":"cil_vmc152"}],"paint":"red"})"));
	ASSERT_TRUE(show);
	EXPECT_EQ(show->vehicle->vehicleId, "allodola_ru3");
	EXPECT_EQ(show->vehicle->engineItemUid, "");
	ASSERT_EQ(show->career->inventory.size(), 1u);
	// The look gave this item no uid, so it got a new one of 32 characters.
	EXPECT_EQ(show->career->inventory[0]->uid.size(), 32u);
	EXPECT_EQ(show->state->paint->colorName, "Originale");
}

} // namespace
