// Repairs, mounting and the shop's shelves, with the game's own catalogue.

#include "classic/garage/garage_3d_workspace.h"
#include "classic/garage/garage_screen.h"
#include "classic/garage/part_info.h"
#include "classic/shop/shop_screen.h"
#include "data/data_test.h"

using namespace Torvella;

namespace {

class Garage : public DataTest {
protected:
	// Passes the fixture's reason along, so the text of a refusal can be read there after the
	// call.
	bool Install(const ItemPtr& item) { return Garage3DWorkspace::Install(*career, *scooter, *item, reason); }
	ItemPtr Add(const char* partId) { return career->AddItem(partId); }
	// Adds a new item at each call, so one part id used twice gives two items. A refusal is
	// recorded as a failure, but the item is still returned.
	ItemPtr Mounted(const char* partId) {
		const ItemPtr item = Add(partId);
		EXPECT_TRUE(Install(item)) << reason;
		return item;
	}

	SavePtr career = SaveData::CreateNew();
	OwnedVehiclePtr scooter = career->vehicles.front();
	std::string reason;
};

} // namespace

TEST_F(Garage, APartTakesThePlaceOfItsLike) {
	const ItemPtr first = Mounted("scarico_polini_padella_sport_75");
	const ItemPtr second = Mounted("scarico_malossi_padella_maggiorata");
	EXPECT_FALSE(first->IsInstalled());
	// Exactly one uid remains: the second exhaust has pushed the first one out and not joined it.
	EXPECT_EQ(scooter->installedItemUids, std::vector{second->uid});
	EXPECT_FALSE(Install(second));
	EXPECT_EQ(reason, "Pezzo gia' montato");
	first->ruined = true;
	EXPECT_FALSE(Install(first));
	EXPECT_EQ(reason, "Pezzo rovinato");

	ASSERT_TRUE(Garage3DWorkspace::Uninstall(*career, *scooter, *second, reason));
	EXPECT_TRUE(scooter->installedItemUids.empty());
	EXPECT_FALSE(second->IsInstalled());
}

// Ballast does not follow the rule above: equal pieces add up instead of replacing one another,
// and the third is refused while the first two stay.
TEST_F(Garage, TwoBallastsAreTheMost) {
	for (int i = 0; i < 2; ++i) Mounted("zavorra_vari_piombo_4kg");
	EXPECT_FALSE(Install(Add("zavorra_vari_piombo_4kg")));
	EXPECT_EQ(reason, "Massimo 2 zavorre");
	EXPECT_EQ(scooter->installedItemUids.size(), 2u);
}

TEST_F(Garage, ANewCylinderSpreadsTheIgnitionOverItsOwnSpeeds) {
	const ItemPtr stock = career->FindItem(scooter->engineItemUid);
	const ItemPtr tuned = Mounted("cil_polinighisa102");
	EXPECT_EQ(scooter->engineItemUid, tuned->uid);
	EXPECT_FALSE(stock->IsInstalled());
	EXPECT_FLOAT_EQ(scooter->ignition.rpm.back(), DatabaseManager::GetPart(tuned->partId)->redlineRpm);
	// The cylinder in use cannot simply be taken off; it gives way when another one is mounted,
	// here the stock one.
	EXPECT_FALSE(Garage3DWorkspace::Uninstall(*career, *scooter, *tuned, reason));
	ASSERT_TRUE(Install(stock));
	EXPECT_FLOAT_EQ(scooter->ignition.rpm.back(), DatabaseManager::GetVehicle(scooter->vehicleId)->stockRedlineRpm);
}

TEST_F(Garage, AnotherIntakeGetsAFreshJet) {
	for (const char* part : {"carburatore_dell_orto_dell_orto_shbc_19_19", "filtro_vari_airbox_originale_modificato"}) {
		// Set anew before each call, since mounting and removing must both bring the ratio back to
		// 1.
		scooter->jetRatio = 0.6f;
		const ItemPtr item = Mounted(part);
		EXPECT_EQ(scooter->jetRatio, 1) << part;
		scooter->jetRatio = 0.6f;
		ASSERT_TRUE(Garage3DWorkspace::Uninstall(*career, *scooter, *item, reason));
		EXPECT_EQ(scooter->jetRatio, 1) << part;
	}
	scooter->jetRatio = 0.9f;
	Mounted("scarico_polini_padella_sport_75");
	// An exhaust does not belong to the intake, so the jet setting stays as it was.
	EXPECT_EQ(scooter->jetRatio, 0.9f);

	Mounted("filtro_vari_airbox_originale_modificato");
	scooter->jetRatio = 0.6f;
	Mounted("sella_vari_sella_corta_monoposto"); // of the same category: the filter comes off
	EXPECT_EQ(scooter->jetRatio, 1);
}

TEST_F(Garage, RepairsCostAShareOfTheVehicle) {
	// At 2500 and 3750 the repair is 6 percent: 150 and 225. At 1000 that would be 60, but 80 is
	// expected, so a lower bound applies there.
	for (const auto& [price, repair] : {std::pair(1000, 80), {2500, 150}, {3750, 225}}) {
		VehicleData vehicle;
		vehicle.basePrice = price;
		EXPECT_EQ(GarageScreen::RepairCost(vehicle), repair);
	}
	// Resolved once, before the wear is changed, so NeedsService must see the vehicle's present
	// wear and not a copy taken here. The limit itself counts as worn: 69.9 passes, 70 needs
	// service.
	const BuildPtr build = EngineBuild::Resolve(scooter, *career);
	scooter->gearboxWear = 69.9f;
	EXPECT_FALSE(GarageScreen::NeedsService(*build));
	scooter->gearboxWear = 70;
	EXPECT_TRUE(GarageScreen::NeedsService(*build));
}

TEST_F(Garage, EveryPartHasItsShelfAndItsLine) {
	const auto part = [](const char* id, const char* category, const char* system) {
		PartData made;
		made.id = id;
		made.category = category;
		made.system = system;
		return made;
	};
	EXPECT_EQ(ShopScreen::TabOf(part("gasket_02", "Gasket", "guarnizione")), "@gasket");
	EXPECT_EQ(ShopScreen::TabOf(part("minuteria_helicoil_m6", "Other", "minuteria")), "@tool");
	EXPECT_EQ(ShopScreen::TabOf(part("x", "Other", "ammortizzatore_sterzo")), "telaio");
	EXPECT_EQ(ShopScreen::TabName("telaio"), "Telaio");
	// A key without a display name of its own comes back unchanged.
	EXPECT_EQ(ShopScreen::TabName("minuteria"), "minuteria");

	PartData crank = part("x", "Other", "albero");
	crank.note = "Spalle piene";
	crank.stroke = 51;
	crank.missing = "peso";
	// The note and the figures share the first line, two spaces apart; what is still to be
	// confirmed follows on a line of its own.
	EXPECT_EQ(PartInfo(crank), "Spalle piene  corsa 51 mm\nDa confermare: peso");
	PartData ignition = part("x", "Ignition", "");
	ignition.flywheelMassKg = 1.6f;
	ignition.flywheelRadiusM = 0.085f;
	// Figures are written with a decimal comma, and the radius in centimetres: 0.085 m becomes
	// 8,5.
	EXPECT_EQ(PartInfo(ignition), "volano 1,60 kg r 8,5 cm  curva programmabile");
}
