/*
 * Checks the Italian names built from what is mounted: the scooter's title, the gears' names and
 * the names of nodes on the stand. Titles are computed from a tiny catalogue written for the
 * purpose, gear names from hand-made gearboxes without any session, and node names from an open
 * workshop whose presets and replacements rename the nodes. The final test walks the real
 * catalogue looking for repeated words.
 */
#include "workshop_rules/economy/titles.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/build_test.h"
#include "workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
namespace Titles = DynamicVehicleAndPartTitleSystem;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Replaces the catalogue with eight parts of round dimensions, so that each displacement in a
// title can be worked out by hand.
class ScooterTitle : public BuildTest {
protected:
	ScooterTitle() {
		UseCatalogue(R"({"id":"cil_384","category":"Cylinder","name":"Cilindro originale","bore":38.4,"stroke":43},
			{"id":"cil_47","category":"Cylinder","name":"Cilindro originale","bore":47,"stroke":43},
			{"id":"cil_55","category":"Cylinder","name":"Cilindro originale","bore":55,"stroke":51},
			{"id":"cil_575","category":"Cylinder","name":"Cilindro originale","bore":57.5,"stroke":51},
			{"id":"cil_kit","category":"Cylinder","brand":"Rossi","name":"Kit Corsa 130 cc","bore":57,"stroke":51},
			{"id":"cil_proto","category":"Cylinder","name":"Doppio","frame":"proto","bore":50,"stroke":50,"cylinders":2},
			{"id":"carter_corsa","category":"Other","system":"carter","name":"Carter Corsa"},
			{"id":"albero_54","category":"Other","system":"albero","name":"Albero originale lungo","stroke":54})");
	}
	// The list is cleared first because one scooter serves all the rows; otherwise the crank or
	// crankcase of an earlier row would still be on it. An empty second name mounts the cylinder
	// alone.
	std::string Title(const char* cylinder, const char* other, float cv) {
		scooter->installedItemUids.clear();
		MountEngine(cylinder);
		if (*other) Mount(other);
		return Titles::VehicleTitle(*career, scooter.get(), cv);
	}
};

TEST_F(ScooterTitle, TellsWhatIsMounted) {
	struct Case {
		const char *cylinder, *other;
		float cv;
		const char* title;
	};
	// Displacement is bore² x π/4 x stroke: 57 x 51 gives 130,1 cc, and the 54 mm crank raises it
	// to 137,8. The prototype keeps its own 50 mm stroke despite that crank. Power of 0.05 CV is
	// left out, while 0.06 is shown as 0,1. A Corsa crankcase is enough to lose the "Originale"
	// title.
	for (const Case& c : {
			 Case{"cil_384", "", 3.1f, "Allodolina 50 Originale (49,8 cc • Ø38,4 x 43) • 3,1 CV"},
			 Case{"cil_47", "", 0.05f, "Allodolina 75 Originale (74,6 cc • Ø47 x 43)"},
			 Case{"cil_55", "", 0.06f, "Allodolina 125 Originale (121,2 cc • Ø55 x 51) • 0,1 CV"},
			 Case{"cil_575", "carter_corsa", 0, "Allodolina 132,4 cc cilindro di serie (Ø57,5 x 51)"},
			 Case{"cil_kit", "", 0, "Allodolina 130,1 cc Rossi Kit Corsa (Ø57 x 51)"},
			 Case{"cil_kit", "albero_54", 0, "Allodolina 137,8 cc Rossi Kit Corsa (Ø57 x 54)"},
			 Case{"cil_proto", "albero_54", 0, "Allodolina 196,3 cc Doppio (Ø50 x 50)"},
		 })
		EXPECT_EQ(Title(c.cylinder, c.other, c.cv), c.title);
	EXPECT_EQ(Titles::VehicleTitle(*career, nullptr), "Allodolina");
	EXPECT_EQ(Titles::PartSpecs(DatabaseManager::GetPart("cil_proto").get()), "Ø50 x 50 x 2 = 196,3 cc");
}

PartData Gearbox(const char* name, const char* gearSet) {
	PartData box;
	box.name = name;
	box.gearSet = gearSet;
	box.brand = "Rossi";
	return box;
}

TEST(GearNames, ComeFromTheGearSetOrTheSingleGear) {
	const PartData single = Gearbox("Ingranaggio 1ª marcia (57 denti) corta", "");
	const PartData two = Gearbox("Cambio", "10/50 12/48"),
				   five = Gearbox("Cambio ravvicinato", "10/58 14/54 18/50 21/47 23/45");
	struct Case {
		const PartData* box;
		int gear;
		const char* name;
	};
	// Without a box the stock ratios apply, and gears 0 and 5 have no name. The single gear
	// changes the first gear alone, to the 57 teeth in its name, and leaves the second stock. A
	// set of two pairs is not taken over: its first gear stays 10/58, though the brand appears.
	for (const Case& c : {
			 Case{nullptr, 1, "1ª marcia 58 denti (10/58)"},
			 Case{nullptr, 5, ""},
			 Case{nullptr, 0, ""},
			 Case{&single, 1, "1ª marcia ravvicinata 57 denti (11/57)"},
			 Case{&single, 2, "2ª marcia 54 denti (14/54)"},
			 Case{&two, 1, "1ª marcia 58 denti (10/58) Rossi"},
			 Case{&five, 4, "4ª marcia ravvicinata 47 denti (21/47) Rossi"},
			 Case{&five, 5, "5ª marcia ravvicinata 45 denti (23/45) Rossi"},
			 Case{&five, 6, ""},
		 })
		EXPECT_EQ(Titles::GearName(c.box, c.gear), c.name);
}

class NodeNames : public WorkshopTest {
protected:
	// The reference leads into the live node, whose name changes when parts do. To compare before
	// and after, copy it into a string.
	const std::string& Name(std::string_view id) { return Node(id).displayName; }
};

TEST_F(NodeNames, FollowTheMountedPartsAndComeBack) {
	// These are copies for that reason; references would follow the change and make the later
	// comparisons meaningless.
	const std::string stockPiston = Name("pistone"), nut = Name("dado_testata_1"), shaft = Name("biella");
	EXPECT_EQ(stockPiston, "Pistone Ø55 originale");

	s->ApplyLevelPreset(*s->db->Level(4));
	EXPECT_EQ(Name("getto_massimo"), "Getto del massimo " + std::to_string(s->CurrentJet()));
	EXPECT_THAT(Name("pistone"), StartsWith("Pistone Ø" + Engine::Number(s->Cylinder()->bore, "0.#") + " "));
	EXPECT_THAT(Name("albero_motore"), HasSubstr(" corsa 5"));
	EXPECT_NE(Name("biella"), shaft);
	EXPECT_EQ(Name("dado_testata_1"), nut);

	// Going back to a lower level has to restore the first connecting rod name exactly, with
	// nothing left over from level 4.
	s->ApplyLevelPreset(*s->db->Level(2));
	EXPECT_EQ(Name("biella"), shaft);
}

TEST_F(NodeNames, ShowAPartThatWaitsToBeFitted) {
	const PartPtr exhaust = DatabaseManager::GetPart("scarico_calcolata_m200_racing");
	s->StartReplacement("marmitta", {"marmitta"}, exhaust->id);
	ASSERT_TRUE(s->ReplacementActive());
	// The replacement is open but the exhaust is not yet fitted; the name must already announce
	// the waiting part.
	s->ApplyInstalledNames();
	EXPECT_THAT(Name("marmitta"), HasSubstr(exhaust->name));
}

TEST_F(NodeNames, SayNothingTwice) {
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		// Starts empty for each part, so a name is built from that part alone and not from
		// leftovers of the previous one.
		Titles::NamingParts mounted;
		const std::pair<PartPtr*, const char*> places[] = {{&mounted.crank, "albero_motore"},
														   {&mounted.clutch, "molla_frizione"},
														   {&mounted.ignition, "volano_magnete"},
														   {&mounted.carter, "semicarter_volano"}};
		// Runs parallel to places: the same index must mean the same kind of part in both.
		const std::string_view functions[] = {PartFunctions::Crankshaft, PartFunctions::Clutch, PartFunctions::Ignition,
											  PartFunctions::Crankcase};
		for (size_t i = 0; i < std::size(places); ++i) {
			if (PartFunction(part.get()) != functions[i]) continue;
			*places[i].first = part;
			const std::string name = Titles::NodeName(places[i].second, "Semicarter", mounted);
			std::set<std::string> words;
			// Words shorter than four bytes, such as articles and units, may recur. The length is
			// in bytes, so an accented letter counts as two. Lower case first, so that "Corsa
			// corsa" is caught as well.
			for (const std::string& word : Engine::Split(Engine::Lower(name), " "))
				EXPECT_TRUE(word.size() < 4 || words.insert(word).second) << name;
		}
	}
}

} // namespace
