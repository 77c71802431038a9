/*
 * Checks the way from content files to the parts a player may buy and mount. ContentStore prefers
 * a downloaded text to the built-in one, and DatabaseManager turns such texts into part and
 * vehicle records and answers from them. On those records rest the shop order, the compatibility
 * lists, the stage costs and the mounting check. The first tests take single records and the
 * cleaning of brand names by themselves. DatabaseManager keeps its records between calls until a
 * reload, so the catalogue tests provide their texts before asking.
 */
#include "data/catalogue/catalogue_records.h"

#include "data/career/career.h"
#include "data/catalogue/trade_names.h"
#include "data/data_test.h"

using namespace Torvella;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Keeps the order of the parts, so the tests can compare sorting as well as content.
std::vector<std::string> Ids(const std::vector<PartPtr>& parts) {
	std::vector<std::string> ids;
	for (const PartPtr& part : parts) ids.push_back(part->id);
	return ids;
}

} // namespace

TEST(CatalogueRecords, WordsAreReadWhateverTheirCase) {
	PartData part;
	part.category = "exhaust";
	EXPECT_EQ(part.Category(), PartCategory::Exhaust);
	// The category is stored as text and matched against the English names, so an Italian word
	// falls to Other.
	part.category = "Scarico";
	EXPECT_EQ(part.Category(), PartCategory::Other);
	part.vehicleTypes = {"allodola"};
	EXPECT_TRUE(part.FitsVehicleType(VehicleType::Allodola));
	EXPECT_FALSE(part.FitsVehicleType(VehicleType::Moto));

	VehicleData vehicle;
	// A record without a type counts as Allodola, but one without a category list supports no
	// cylinder.
	EXPECT_EQ(vehicle.Type(), VehicleType::Allodola);
	EXPECT_FALSE(vehicle.SupportsCategory(PartCategory::Cylinder));
	vehicle.type = "AUTO";
	vehicle.cycle = "4t"; // this one counts
	vehicle.compatibleCategories = {"cylinder"};
	EXPECT_TRUE(vehicle.HasStages());
	// Unlike the type and the categories, the cycle text is compared exactly: lower-case 4t is not
	// recognised and the vehicle counts as a two-stroke.
	EXPECT_EQ(vehicle.Cycle(), EngineCycle::TwoStroke);
	EXPECT_TRUE(vehicle.SupportsCategory(PartCategory::Cylinder));
}

TEST(CatalogueRecords, StrokesOnOfferStandInTheNote) {
	// The numbers are read after "Corse disponibili:", split at slashes and with a decimal comma
	// allowed. A zero is dropped, and a phrase without numbers does not stop the search, so the
	// second one in the third note still gives 51.
	const std::pair<const char*, std::vector<float>> cases[] = {
		{"Spalle piene. Corse disponibili: 43 / 48/57,5 mm, a scelta", {43, 48, 57.5f}},
		{"Corse disponibili: 0 mm", {}},
		{"Corse disponibili: a richiesta. Corse disponibili: 51mm", {51}},
		{"Corsa 51 mm", {}},
		{"", {}},
	};
	for (const auto& [note, strokes] : cases) {
		PartData part;
		part.note = note;
		EXPECT_EQ(PartData::StrokeOptions(&part), strokes) << note;
	}
	EXPECT_THAT(PartData::StrokeOptions(nullptr), IsEmpty());
}

TEST(TradeNames, AreAlteredAsWholeWords) {
	// A replacement follows the case of the word it replaces, and a typographic apostrophe matches
	// like a plain one. A digit may follow directly, so HARTZ5 becomes HARTZ-X5, but letters
	// around the name make it another word. Hartz-X stays as it is, or cleaning a text twice would
	// lengthen it again.
	const std::pair<const char*, const char*> cases[] = {
		{"Cilindro Polini 130", "Cilindro Polari 130"},
		{"POLINI, Polinificio", "POLARI, Polinificio"},
		{"Dell’Orto e Dell'Orto", "Dell'Orta e Dell'Orta"},
		{"SIP/Sip", "SIPR/Sipr"},
		{"Hartz 5, Hartz-X, HARTZ5, Reinhartz", "Hartz-X 5, Hartz-X, HARTZ-X5, Reinhartz"},
		{"Allodola", "Allodolina"},
		{"", ""},
	};
	for (const auto& [before, after] : cases) EXPECT_EQ(StoreLegalBrandSanitizer::Clean(before), after);
	EXPECT_TRUE(StoreLegalBrandSanitizer::HasBrand("VMC"));
	EXPECT_FALSE(StoreLegalBrandSanitizer::HasBrand("VMCX"));

	PartData part;
	// One word in three fields shows which of them CleanObject touches: the brand changes, while
	// id and system stay, since parts are looked up by id and a changed one would not be found.
	part.id = part.system = part.brand = "Polini";
	StoreLegalBrandSanitizer::CleanObject(part);
	EXPECT_EQ(part.id + part.system + part.brand, "PoliniPoliniPolari");
}

using ContentStoreTest = DataTest;

TEST_F(ContentStoreTest, DownloadedTextsComeFirst) {
	// Read before anything is provided, so this is the built-in text that the fallback below must
	// return.
	const auto builtIn = ContentStore::Text("Database/parts_database");
	ASSERT_TRUE(builtIn);
	Provide("Database/parts_database", "nuovo");
	EXPECT_EQ(ContentStore::Text("Database/parts_database"), "nuovo");

	// A folder in place of the file makes an update that exists but fails on reading. That must
	// lead back to the built-in text with one log line, not to an empty result.
	std::filesystem::remove(ContentStore::ActiveDir() / "Database/parts_database.json");
	std::filesystem::create_directory(ContentStore::ActiveDir() / "Database/parts_database.json"); // can't be read
	EXPECT_EQ(ContentStore::Text("Database/parts_database"), builtIn);
	EXPECT_THAT(log, ElementsAre(StartsWith("[Contenuti] lettura aggiornamento fallita, uso i dati di serie: ")));
}

TEST_F(ContentStoreTest, PathsStayInTheirFolder) {
	// The file lies outside the active folder, so a path that climbs out would find a real text.
	// Text adds the extension itself, which is why the paths leave it off. They cover climbing
	// openly and behind a folder name, an absolute path, a drive letter, a backslash and an empty
	// path.
	Engine::Files::WriteWhole(folder / "segreto.json", std::string_view("privato"));
	const std::string absolute = (folder / "segreto").string();
	for (const std::string& path : {std::string("../../segreto"), std::string("a/../../../segreto"), absolute,
									std::string("C:segreto"), std::string("..\\segreto"), std::string()})
		EXPECT_FALSE(ContentStore::Text(path)) << path;
}

TEST_F(ContentStoreTest, TellsTheInstalledVersion) {
	EXPECT_EQ(ContentStore::LocalVersion(), 0);
	Provide("content_version", R"({"files":[{"path":"x"}],"contentVersion":12})");
	EXPECT_EQ(ContentStore::LocalVersion(), 12);
	// The missing brace makes the file unreadable, which gives version 0, as if there were none.
	Provide("content_version", R"({"contentVersion":12)");
	EXPECT_EQ(ContentStore::LocalVersion(), 0);
}

TEST_F(ContentStoreTest, BundlesAreLookedForOnce) {
	std::vector<std::string> opened;
	// Stands in for the real loader and notes which files are opened, so the test can count the
	// loads.
	ContentStore::LoadBundle.Set([&](const std::filesystem::path& file) {
		opened.push_back(file.filename());
		return std::make_shared<int>(1);
	});
	Engine::Files::WriteWhole(ContentStore::ActiveDir() / "bundles/windows/suoni", std::string_view("x"));
	EXPECT_TRUE(ContentStore::Bundle("suoni"));
	EXPECT_EQ(ContentStore::Bundle("suoni"), ContentStore::Bundle("suoni"));
	EXPECT_FALSE(ContentStore::Bundle("mancante"));
	// This path would lead back to the existing bundle, yet it is refused and adds nothing to
	// opened.
	EXPECT_FALSE(ContentStore::Bundle("../windows/suoni"));
	EXPECT_THAT(opened, ElementsAre("suoni"));
	// The hook outlives the test, and its function refers to the local list, so it is cleared
	// before that list goes.
	ContentStore::LoadBundle.Set({});
}

using CatalogueTest = DataTest;

TEST_F(CatalogueTest, EveryVehicleHasAStockEngine) {
	ProvideCatalogue("", R"({"id":"ape","name":"Ape","stockCV":3,"stockBore":38,"stockStroke":43})");
	// No part was provided: the engine is made from the vehicle's own stock figures under the id
	// stock_ plus the vehicle id.
	const PartPtr engine = DatabaseManager::GetPart("stock_ape");
	ASSERT_TRUE(engine);
	EXPECT_EQ(engine->name, "Motore originale Ape");
	EXPECT_EQ(engine->maxCV, 3);
	EXPECT_EQ(engine, DatabaseManager::GetPart("stock_ape"));
	EXPECT_FALSE(DatabaseManager::GetPart("stock_vespa"));
	EXPECT_FALSE(DatabaseManager::GetPart(""));
	DatabaseManager::Reload();
	// The test still holds the old engine, so its address cannot be reused and a different pointer
	// does prove a new record.
	EXPECT_NE(engine, DatabaseManager::GetPart("stock_ape"));
}

TEST_F(CatalogueTest, TheLaterOfTwoPartsCounts) {
	ProvideCatalogue(R"({"id":"a","price":1},{"id":"b"},{"id":"a","price":2},{"name":"senza id"})", "");
	// The doubled part keeps its first place in the list but takes the later values, and a part
	// without an id is dropped.
	EXPECT_THAT(Ids(DatabaseManager::AllParts()), ElementsAre("a", "b"));
	EXPECT_EQ(DatabaseManager::GetPart("a")->price, 2);
}

TEST_F(CatalogueTest, ABrokenUpdateGivesWayToWhatShipsWithTheGame) {
	// The trailing comma spoils the parts list, so the shipped parts step in while the provided
	// vehicles still serve.
	ProvideCatalogue(R"({"id":"a"},)", R"({"id":"allodola_ru3"})");
	EXPECT_GT(DatabaseManager::AllParts().size(), 100u);
	EXPECT_THAT(log, Contains(StartsWith("[DB] parts_database non valido: ")));
	EXPECT_TRUE(DatabaseManager::Usable());
	for (const char* parts : {"", R"({"id":"a"})"}) { // it parses, but without the player's scooter
		ProvideCatalogue(parts, R"({"id":"ape"})");
		EXPECT_FALSE(DatabaseManager::Usable());
		// Cleared so that the check below sees just the line written by MakeUsable.
		log.clear();
		EXPECT_TRUE(DatabaseManager::MakeUsable());
		EXPECT_TRUE(DatabaseManager::GetVehicle("allodola_ru3"));
		EXPECT_THAT(log, ElementsAre(StartsWith("[DB] Contenuti scaricati inutilizzabili, messi da parte: ")));
	}
}

TEST_F(CatalogueTest, TheShopHasAnOrder) {
	ProvideCatalogue(R"({"id":"lima","category":"Tool","frame":"large"},
		{"id":"guarnizione","category":"Gasket","system":"cilindro"},
		{"id":"scarico","system":"scarico"},
		{"id":"carter_b","system":"carter","name":"beta"},
		{"id":"carter_a","system":"carter","name":"Alfa"},
		{"id":"adesivo"},
		{"id":"telaio_grande","frame":"large"},
		{"id":"paraurti","vehicleTypes":["Auto"]})",
					 R"({"id":"ape","frame":"small"})");
	// Parts without a system come first, then carter and scarico, with names in one system
	// compared regardless of case. Gaskets and tools go to the end whatever their system. The
	// large frame and the car bumper do not fit and are left out, but the file stays although it
	// is marked large.
	EXPECT_THAT(Ids(DatabaseManager::GetShopParts(*DatabaseManager::GetVehicle("ape"))),
				ElementsAre("adesivo", "carter_a", "carter_b", "scarico", "guarnizione", "lima"));
}

TEST_F(CatalogueTest, CompatiblePartsBeginWithTheCheapest) {
	ProvideCatalogue(R"({"id":"dear","category":"Exhaust","price":9},{"id":"cheap","category":"Exhaust","price":2},
		{"id":"file","category":"Tool"},{"id":"clutch","category":"Clutch"})",
					 R"({"id":"ape","compatibleCategories":["Exhaust"]})");
	const VehicleData& ape = *DatabaseManager::GetVehicle("ape");
	EXPECT_THAT(Ids(DatabaseManager::GetCompatibleParts(ape, PartCategory::Exhaust)), ElementsAre("cheap", "dear"));
	// Tools are offered although the vehicle does not list them; a clutch, not listed either, is
	// not.
	EXPECT_THAT(Ids(DatabaseManager::GetCompatibleParts(ape, PartCategory::Tool)), ElementsAre("file"));
	EXPECT_THAT(DatabaseManager::GetCompatibleParts(ape, PartCategory::Clutch), IsEmpty());
}

TEST_F(CatalogueTest, AStageCostsItsPartsAndTheLabour) {
	Provide("Database/pezzi",
			R"({"parts":[{"id":"a","price":400,"laborMinutes":90},{"id":"b","price":250,"laborMinutes":30},
		{"id":"c","laborMinutes":30}],"stages":[{"vehicleId":"auto","level":1,"partIds":["a","perso","b"]},
		{"vehicleId":"auto","level":2,"partIds":["c"]}]})");
	ProvideCatalogue("", R"({"id":"auto","partsCatalog":"pezzi","enginePreset":"mancante"})");
	EXPECT_THAT(log, Contains("[DB] Preset motore mancante: mancante"));
	const VehiclePtr car = DatabaseManager::GetVehicle("auto");
	struct Case {
		int level, euros, minutes;
	};
	// Labour costs 45 euros an hour. Level 1 is 400 + 250 for the parts plus 90 for 120 minutes,
	// 740 in all, and the unknown perso adds nothing. Level 2 counts its own part alone: 30
	// minutes make 22.5, which becomes 22.
	for (const Case& expected : {Case{1, 740, 120}, Case{2, 22, 30}, Case{3, 0, 0}}) {
		// Starts at -1 to show that minutes is written even for a level that does not exist.
		int minutes = -1;
		EXPECT_EQ(DatabaseManager::StageCost(car.get(), expected.level, minutes), expected.euros);
		EXPECT_EQ(minutes, expected.minutes);
	}
	EXPECT_FALSE(DatabaseManager::GetEngineConfig(car.get()));
	EXPECT_FALSE(DatabaseManager::GetCarCatalog(nullptr));
}

TEST(MountCheck, GivesTheFirstReasonAgainst) {
	VehicleData scooter;
	scooter.frame = "small";
	scooter.crankcaseMouthMm = 60;
	scooter.compatibleCategories = {"Cylinder", "Carburetor", "Tool"};
	const OwnedVehicle owned;
	// Several parts fail more than one check, so the cases fix the order: tool, vehicle type,
	// frame, category, then the cylinder's own rules. The collar is compared for cylinders only,
	// which lets the 99 mm carburettor pass, and a collar as wide as the 60 mm mouth still fits.
	const std::pair<const char*, const char*> cases[] = {
		{R"({"category":"Tool"})", "Gli attrezzi non si montano"},
		{R"({"category":"Clutch","vehicleTypes":["Auto"]})", "Non adatto a un veicolo di tipo Allodola"},
		{R"({"category":"Clutch","frame":"proto"})", "Serve il Telaio Allodolina Prototipo"},
		{R"({"category":"Clutch","frame":"large"})", "Telaio incompatibile (Vudazaruzo/Largeframe)"},
		{R"({"category":"Clutch"})", "Questo veicolo non accetta pezzi di categoria Clutch"},
		{R"({"category":"Carburetor","spigotMm":99})", ""},
		{R"({"category":"Cylinder","requiresBoring":true,"stroke":51})",
		 "Corsa 51 mm: richiede barenatura carter (meccanico)"},
		{R"({"category":"Cylinder","spigotMm":61.5})",
		 "Il cilindro (colletto 61,5 mm) non entra nell'imbocco carter da 60,0 mm: serve la barenatura"},
		{R"({"category":"Cylinder","spigotMm":60})", ""},
	};
	for (const auto& [json, expected] : cases) {
		const auto part = Engine::ReadJson<PartData>(json);
		std::string reason = "?";
		// An empty expected text means the part may be mounted. The reason starts as "?", so
		// success has to clear it.
		EXPECT_EQ(DatabaseManager::CanInstall(&scooter, &owned, part.get(), reason), *expected == 0) << json;
		EXPECT_EQ(reason, expected);
	}
	std::string reason;
	EXPECT_FALSE(DatabaseManager::CanInstall(&scooter, nullptr, nullptr, reason));
	EXPECT_EQ(reason, "Dati mancanti");
}
