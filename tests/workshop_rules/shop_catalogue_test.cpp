/*
 * Pins down how the parts shop sorts, orders, labels and mounts what it sells. The early tests
 * feed small JSON parts straight to the static ShopCatalog functions and compare the result with a
 * table, then sweep the real catalogue so that a newly added part is checked too. The last two go
 * through MountOnAllodola on an open session, where both the returned bool and the latest entry in
 * messages count.
 */
#include "workshop_rules/economy/shop_catalogue.h"

#include "data/catalogue/database_manager.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr;

using ShopTest = WorkshopTest;

// The part lives as long as the returned pointer. Callers that write Part(...).get() inside one
// expression are covered, because the temporary lasts to the end of that full expression; storing
// the raw pointer would leave it dangling.
static std::shared_ptr<PartData> Part(const std::string& json) { return Engine::ReadJson<PartData>(json); }
// CatOf answers with an index into Departments, negative when the part belongs nowhere. The empty
// string stands for that case, so it must not be used to index the table.
static std::string Department(const PartData* part) {
	const int index = ShopCatalog::CatOf(part);
	return index < 0 ? "" : std::string(ShopCatalog::Departments[index].name);
}

TEST_F(ShopTest, SortsPartsIntoDepartments) {
	// Pairs of rows differ in one field to show which one decides: an exhaust goes to Scarichi,
	// but the same exhaust with a large frame, or for a Moto, goes nowhere. A tool keeps its
	// department even with a large frame.
	const std::pair<const char*, const char*> cases[] = {
		{R"({"id":"a","category":"Exhaust"})", "Scarichi"},
		{R"({"id":"a","category":"Exhaust","frame":"large"})", ""},
		{R"({"id":"a","category":"Exhaust","vehicleTypes":["Moto"]})", ""},
		{R"({"id":"a","category":"Other","system":"telaio_barra","frame":"any"})", "Telaio"},
		{R"({"id":"a","category":"Other","system":"freni_disco"})", "Freni & Sospensioni"},
		{R"({"id":"a","category":"Other","system":"cerchi"})", "Ruote & Gomme"},
		{R"({"id":"a","category":"Tool","frame":"large"})", "Attrezzi & Dremel"},
		{R"({"id":"a","category":"Other","system":"telaio","frame":"proto"})", "PROTOTIPO"},
		{R"({"id":"a","category":"Ballast","system":"telaio","frame":"any"})", "PROTOTIPO"},
	};
	for (const auto& [part, department] : cases) EXPECT_EQ(Department(Part(part).get()), department) << part;

	// Whatever can be bought for the scooter is somewhere in the shop, the prototype's chassis too.
	EXPECT_EQ(Department(DatabaseManager::GetPart("telaio_allodolina_prototipo").get()), "PROTOTIPO");
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		// A part that fails this test may be without a department; the sweep complains just about
		// sellable ones with a small frame that fit the Allodola.
		const bool forScooter = part->frame == "small" && part->FitsVehicleType(VehicleType::Allodola);
		EXPECT_FALSE(forScooter && part->Sellable() && Department(part.get()).empty()) << part->id;
	}
}

TEST_F(ShopTest, SortsNodesIntoDepartments) {
	// The numbers are positions in ShopCatalog::Departments, so inserting or moving a department
	// there shifts them.
	const std::pair<const char*, int> cases[] = {
		{"guarnizione_base", 6}, {"pistone", 0},    {"cilindro", 0},   {"marmitta", 2}, {"carburatore", 1},
		{"filtro_aria", 7},      {"collettore", 7}, {"volano", 11},    {"sella", 10},   {"manubrio", 8},
		{"corona", 4},           {"mozzetto", 3},   {"pedivella", 18}, {"turbina", 18}};
	for (auto [node, department] : cases) EXPECT_EQ(ShopCatalog::CatOfNode(*s->blueprint, node), department) << node;
}

TEST_F(ShopTest, CheapAndWeakStandsFirst) {
	// Expected order: the original part leads despite its 150 cc and missing price, then 102 cc
	// before 130 cc although it costs 90 against 10. Parts of unknown displacement close the row
	// by price, 10 before 20, even though the names B and A would say the opposite.
	std::vector<PartPtr> parts{
		Part(R"({"id":"unknown","name":"B","category":"Cylinder","price":10})"),
		Part(R"({"id":"big","category":"Cylinder","displacement":130,"price":10})"),
		Part(R"({"id":"dear","name":"A","category":"Cylinder","price":20})"),
		Part(R"({"id":"small","category":"Cylinder","displacement":102,"price":90})"),
		Part(R"({"id":"stock","name":"Cilindro Originale","category":"Cylinder","displacement":150})"),
	};
	ShopCatalog::SortByPower(parts);
	std::string order;
	for (const PartPtr& part : parts) order += part->id + " ";
	EXPECT_EQ(order, "stock small big unknown dear ");

	// Exhausts stand by kind first, stock ones first within their kind.
	const auto box = Part(R"({"category":"Exhaust","kind":"Padellino","name":"x"})");
	// An ordinary Padellino still precedes this original Siluro, so the kind outweighs being
	// stock.
	const auto stockTorpedo = Part(R"({"category":"Exhaust","kind":"Siluro","name":"Siluro originale"})");
	const auto torpedo = Part(R"({"category":"Exhaust","kind":"Siluro","name":"x"})");
	EXPECT_LT(ShopCatalog::Compare(box.get(), stockTorpedo.get()), 0);
	EXPECT_LT(ShopCatalog::Compare(stockTorpedo.get(), torpedo.get()), 0);
}

TEST_F(ShopTest, LabelsReadInItalian) {
	// Decimals take a comma and thousands of revs a dot. Missing figures give either an empty
	// label or a "da confermare" text, depending on the category. The primary ratio is read from
	// the name, 61 / 24 = 2.54, and a pair written the other way round gives no label.
	const std::pair<const char*, const char*> cases[] = {
		{R"({"category":"Cylinder","displacement":130,"baseCV":8.5,"maxCV":12})", "130 cc  ·  8,5–12 CV"},
		{R"({"category":"Cylinder"})", ""},
		{R"({"category":"Exhaust","deltaCvPctMin":5,"deltaCvPctMax":9,"resonanceRpm":8500})",
		 "+5–9% CV  ·  picco 8.500 giri"},
		{R"({"category":"Exhaust"})", "Prestazioni da confermare"},
		{R"({"category":"Ignition","flywheelMassMaxKg":1.6,"programmable":true})", "Volano 1,60 kg  ·  programmabile"},
		{R"({"category":"Clutch"})", "Tenuta da confermare"},
		{R"({"category":"Other","system":"primaria","name":"Primaria 24/61"})", "24/61 = 2,54:1"},
		{R"({"category":"Other","system":"primaria","name":"Primaria 61/24"})", ""},
	};
	for (const auto& [part, label] : cases) EXPECT_EQ(ShopCatalog::PowerLabel(Part(part).get()), label);
	EXPECT_EQ(ShopCatalog::PriceText(Part(R"({"price":1500})").get()), "1500 €");
	EXPECT_EQ(ShopCatalog::PriceText(Part(R"({"priceSrc":"pezzo di serie"})").get()), "di serie");
	EXPECT_EQ(ShopCatalog::PriceText(Part("{}").get()), "n.d.");
	// The name contains "Originale" as the start of a longer word, which is not enough to count as
	// stock.
	EXPECT_FALSE(ShopCatalog::IsStock(Part(R"({"name":"Originalerrimo"})").get()));
}

TEST_F(ShopTest, NamesTheCrankThatACylinderWants) {
	s->vehicle->prototypeChassis = true;
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "carter_proto_bfax_h2o");
	const PartPtr big = DatabaseManager::GetPart("cil_proto_bfax288_h2o");
	EXPECT_FALSE(ShopCatalog::MountOnAllodola(s.get(), big.get()));
	EXPECT_THAT(messages.back(), HasSubstr("serve un albero corsa 62 mm (ora 51). Compralo in Negozio (Alberi)"));

	// A complete prototype engine replaces the one from the first half, so its own cylinder can be
	// mounted again without asking for another crank.
	AllodolaBuildFactory::InstallEngine(*s->save, *s->vehicle, "cil_proto_egik406_twin");
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "albero_proto_twin_c552");
	EXPECT_TRUE(ShopCatalog::MountOnAllodola(s.get(), s->Cylinder().get())); // that crank is its own
}

TEST_F(ShopTest, FitsTyresAtOnceAndRefusesTools) {
	// Neither a tyre nor a tool may change the list of installed nodes, so one count taken before
	// the loop serves for the whole catalogue.
	const size_t mounted = s->state->assembly->installed.size();
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		if (part->system != "gomme" && part->Category() != PartCategory::Tool) continue;
		const bool tyre = part->system == "gomme";
		EXPECT_EQ(ShopCatalog::MountOnAllodola(s.get(), part.get()), tyre) << part->id;
		EXPECT_THAT(messages.back(), HasSubstr(tyre ? "montate sulle due ruote" : "è un attrezzo"));
	}
	EXPECT_EQ(s->state->assembly->installed.size(), mounted);
	EXPECT_FALSE(ShopCatalog::MountOnAllodola(s.get(), nullptr));
}
