/*
 * Checks a player's career from its first day: money, vehicles, purchases and the clearing out of
 * withdrawn parts, then the ignition curve on its own. CareerTest gives each test a new save and
 * records money announcements, so a test can compare the balance with what listeners heard.
 * Purchases look parts up in the catalogue, which some tests replace through ProvideCatalogue
 * before they buy or purge.
 */
#include "data/career/career.h"

#include <limits>

#include "data/data_test.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class CareerTest : public DataTest {
protected:
	SavePtr career = SaveData::CreateNew();
	std::vector<std::pair<int, std::string>> announced;
	// Declared after announced, so the subscription ends before the list it writes to is
	// destroyed. It also begins after the save is created, so only later changes are recorded.
	Engine::Subscription money{SaveData::OnMoneyChanged, [this](int amount, const std::string& reason) {
								   announced.emplace_back(amount, reason);
							   }};
};

} // namespace

TEST_F(CareerTest, BeginsWithAScooterAndACar) {
	EXPECT_EQ(career->money, 6000);
	ASSERT_EQ(career->vehicles.size(), 2u);
	EXPECT_EQ(career->activeVehicleUid, career->vehicles[0]->uid);
	const std::pair<std::string, float> engines[] = {{"stock_allodola_ru3", 5}, {"stock_supra_mk4", 3}};
	for (int i = 0; i < 2; ++i) {
		const OwnedVehicle& vehicle = *career->vehicles[size_t(i)];
		const ItemPtr engine = career->FindItem(vehicle.engineItemUid);
		ASSERT_TRUE(engine);
		EXPECT_EQ(engine->partId, engines[i].first);
		EXPECT_EQ(engine->wear, engines[i].second);
		EXPECT_EQ(engine->installedOnVehicleUid, vehicle.uid);
	}
}

TEST_F(CareerTest, MoneyIsAnnouncedAfterItChanged) {
	// Spending nothing succeeds but is not announced. Negative amounts are refused, or spending -1
	// would add money and earning -50 would take it.
	EXPECT_TRUE(career->TrySpend(0, "niente"));
	EXPECT_FALSE(career->TrySpend(-1, "furto"));
	EXPECT_FALSE(career->TrySpend(6001, "troppo"));
	career->Earn(-50, "furto");
	EXPECT_EQ(career->money, 6000);
	EXPECT_THAT(announced, IsEmpty());

	EXPECT_TRUE(career->TrySpend(6000, "tutto"));
	career->Earn(40, "mancia");
	EXPECT_EQ(career->money, 40);
	EXPECT_THAT(announced, ElementsAre(Pair(-6000, "tutto"), Pair(40, "mancia")));
}

TEST_F(CareerTest, AFortuneDoesNotTurnIntoDebt) {
	constexpr int Most = std::numeric_limits<int>::max();
	career->Earn(Most, "lotteria");
	EXPECT_EQ(career->money, Most);
	// The balance stops at the largest int instead of overflowing, yet the announcement carries
	// the full amount earned, not the smaller sum that was added.
	EXPECT_THAT(announced, ElementsAre(Pair(Most, "lotteria")));
}

TEST_F(CareerTest, OneToolOfAKindIsEnough) {
	const ItemPtr tool = career->BuyPart("tool_dremel_kit");
	ASSERT_TRUE(tool);
	const int money = career->money;
	EXPECT_FALSE(career->BuyPart("tool_dremel_kit"));
	EXPECT_EQ(career->money, money);
	// A ruined tool no longer counts as owned, so a replacement can be bought.
	tool->ruined = true;
	EXPECT_TRUE(career->BuyPart("tool_dremel_kit"));
}

TEST_F(CareerTest, ThePrototypeFrameIsBoughtAsAVehicle) {
	const size_t items = career->inventory.size();
	for (const char* name : {"Allodolina Prototipo 1", "Allodolina Prototipo 2"}) {
		const ItemPtr receipt = career->BuyPart("telaio_allodolina_prototipo");
		ASSERT_TRUE(receipt);
		const OwnedVehicle& prototype = *career->vehicles.back();
		// The receipt points to the new vehicle by its uid but does not enter the inventory, whose
		// size is compared after both purchases.
		EXPECT_EQ(receipt->uid, "telaio:" + prototype.uid);
		EXPECT_EQ(prototype.nickname, name);
		EXPECT_TRUE(prototype.prototypeChassis);
		EXPECT_EQ(prototype.engineItemUid, "");
	}
	EXPECT_EQ(career->inventory.size(), items);
	EXPECT_EQ(career->money, 6000 - 2 * 2800);
}

TEST_F(CareerTest, WhatCantBeDeliveredIsNotCharged) {
	// Money would suffice for the frame, but the vehicle list is empty. The others have no price,
	// carry a missing note, or are not in the catalogue.
	ProvideCatalogue(R"({"id":"telaio_allodolina_prototipo","price":2800},{"id":"omaggio"},
		{"id":"ignoto","price":10,"missing":"dati prestazionali"})",
					 "");
	for (const char* id : {"telaio_allodolina_prototipo", "omaggio", "ignoto", "mai_visto"})
		EXPECT_FALSE(career->BuyPart(id)) << id;
	EXPECT_EQ(career->money, 6000);
}

TEST_F(CareerTest, WithdrawnPartsAreRefundedAndUnknownOnesStay) {
	OwnedVehicle& scooter = *career->vehicles[0];
	for (const char* id : {"carb_keihiko_pwk34", "di_un_aggiornamento", "gasket_04"})
		scooter.installedItemUids.push_back(career->AddItem(id)->uid);
	EXPECT_EQ(career->PurgeRemovedParts(), 1);
	// The carburettor is the withdrawn part: its refund of 190 makes 6190, and its uid leaves the
	// scooter's list while the other two keep their order.
	EXPECT_EQ(career->money, 6190);
	ASSERT_EQ(scooter.installedItemUids.size(), 2u);
	EXPECT_EQ(career->FindItem(scooter.installedItemUids[0])->partId, "di_un_aggiornamento");
	EXPECT_TRUE(career->FindItem(scooter.engineItemUid)) << "stock engines stay";
}

TEST_F(CareerTest, AMissingCatalogueTakesNothingAway) {
	career->AddItem("gasket_04");
	ProvideCatalogue("", "");
	EXPECT_EQ(career->PurgeRemovedParts(), 0);
}

TEST(IgnitionCurve, ReadsBetweenItsPoints) {
	const IgnitionCurveData curve;
	// Speeds outside the curve take the value of the nearest end: 14 at 1000 rpm, 19 at 9000 rpm.
	const std::pair<float, float> cases[] = {{1000, 14}, {1500, 14}, {2062.5f, 15}, {7500, 19}, {9000, 19}};
	for (auto [rpm, degrees] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(rpm), degrees) << rpm;

	IgnitionCurveData broken = curve;
	// With one advance fewer than speeds the points no longer pair up, and Evaluate answers a
	// fixed 15.
	broken.advanceDeg.pop_back();
	EXPECT_EQ(broken.Evaluate(3000), 15);
	broken.SetPoint(5, 20); // has no advance to set
	EXPECT_EQ(broken.advanceDeg.size(), 5u);

	// Two points at one speed leave a span of no width, which must not be divided by. Just above
	// it the later value counts.
	const IgnitionCurveData step{{3000, 3000}, {10, 20}};
	EXPECT_FLOAT_EQ(step.Evaluate(3000.5f), 20);
}

TEST(IgnitionCurve, KeepsItsShapeOverAnotherSpeedRange) {
	IgnitionCurveData curve;
	curve.SetPoint(0, 99);
	curve.Regrid(10000);
	EXPECT_THAT(curve.rpm, ElementsAre(2000, 3500, 5000, 6500, 8000, 10000));
	// New points read the old curve at their own speed. The last three give 19, since the old
	// curve is level there and its end value is held beyond it.
	EXPECT_THAT(curve.advanceDeg,
				testing::Pointwise(testing::FloatNear(0.01f), {23.78f, 16.78f, 18.11f, 19.f, 19.f, 19.f}));
}

TEST(IgnitionCurve, ANewOneStaysBelowTheBestAdvance) {
	const auto twoStroke = IgnitionCurveData::CreateDefault(EngineCycle::TwoStroke, false, 10000);
	EXPECT_FLOAT_EQ(twoStroke.advanceDeg.back(), 15);
	const auto turbo = IgnitionCurveData::CreateDefault(EngineCycle::FourStroke, true, 7000);
	// At top speed the curve for a turbo engine ends 8 degrees lower than the one for the same
	// engine without it.
	EXPECT_FLOAT_EQ(turbo.advanceDeg.back(), 20);
	const auto aspirated = IgnitionCurveData::CreateDefault(EngineCycle::FourStroke, false, 7000);
	EXPECT_FLOAT_EQ(aspirated.advanceDeg.back(), 28);
}
