/*
 * Checks how a cylinder is judged on a vehicle: squish and port timing come from the measures,
 * then a severity with its issues, or the list of measures that are missing. The fixture starts
 * from a set that fits; a test changes some measures and calls `Evaluate`, which hands over the
 * fixture's objects as they are at that moment. The last test asks for port angles directly, with
 * plain numbers.
 */
#include "data/catalogue/compatibility.h"

#include <gmock/gmock.h>

using namespace Torvella;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A cylinder, its gasket and a crankcase that fit: squish 63.84 + 0.4 + 60 - (25.5 + 97 + 0.74) = 1 mm.
class CompatibilityTest : public testing::Test {
protected:
	CompatibilityTest() {
		vehicle.conRodMm = 97;
		vehicle.stockStroke = 51;
		vehicle.crankToBaseMm = 63.84f;
		vehicle.crankcaseMouthMm = 63;
		cylinder.bore = 55;
		cylinder.displacement = 121;
		cylinder.spigotMm = 63;
		cylinder.pinToCrownMm = 0.74f;
		cylinder.cylinderHeightMm = 60;
		cylinder.exhaustPortTopMm = 27;
		cylinder.transferPortTopMm = 39;
		gasket.thicknessMm = 0.4f;
	}
	// Without a gasket the pointer is null, which means an unknown thickness and not one of 0.
	CompatReport Evaluate() const {
		return CompatibilityValidator::Evaluate(&vehicle, &owned, &cylinder, &item, withGasket ? &gasket : nullptr);
	}

	VehicleData vehicle;
	OwnedVehicle owned;
	PartData cylinder, gasket;
	InventoryItem item;
	bool withGasket = true;
};

} // namespace

TEST_F(CompatibilityTest, WhatFitsIsMeasured) {
	const CompatReport report = Evaluate();
	EXPECT_EQ(report.severity, CompatSeverity::Ok) << testing::PrintToString(report.issues);
	EXPECT_THAT(report.missing, IsEmpty());
	// pi / 4 * 55² * 51 = 121167 mm³, close enough to the declared 121 cc to raise no issue.
	EXPECT_NEAR(report.displacementCc, 121.17f, 0.01f);
	EXPECT_NEAR(report.squishMm, 1, 0.001f);
	EXPECT_NEAR(report.exhaustDurationDeg, 360 - 2 * report.exhaustOpenDegBtdc, 0.001f);
	// The angles count from top dead centre, so the smaller one opens sooner and stays open
	// longer.
	EXPECT_LT(report.exhaustOpenDegBtdc, report.transferOpenDegBtdc);

	// The crown stands at the port's edge when the port opens.
	const float crown = CompatibilityValidator::CrownDistanceMm(report.exhaustOpenDegBtdc, 51, 97, 0.74f);
	EXPECT_NEAR(crown, 63.84f + 0.4f + 60 - 27, 0.01f);
}

TEST_F(CompatibilityTest, MachiningCountsAsMuchAsTheParts) {
	const CompatReport before = Evaluate();
	item.cutBaseMm = 0.2f;
	item.cutHeadMm = 0.3f;
	item.raiseExhaustMm = 1;
	const CompatReport after = Evaluate();
	// 1 - 0.2 - 0.3 = 0.5. The exhaust goes up by 1 and down by 0.2 with the cylinder, so it
	// gains; the transfers only go down.
	EXPECT_NEAR(after.squishMm, 0.5f, 0.001f);
	EXPECT_GT(after.exhaustDurationDeg, before.exhaustDurationDeg);
	EXPECT_LT(after.transferDurationDeg, before.transferDurationDeg) << "a lower cylinder opens later";
}

TEST_F(CompatibilityTest, OnlyWhatCantWorkBlocks) {
	// The spigot is 0.02 mm wider than the mouth, and the deck cut leaves 1 - 1.1 = -0.1 mm of
	// squish. Both are reported, and the first becomes the block reason.
	cylinder.spigotMm = 63.02f;
	item.cutDeckMm = 1.1f;
	const CompatReport report = Evaluate();
	EXPECT_EQ(report.severity, CompatSeverity::Block);
	EXPECT_THAT(report.issues, ElementsAre(HasSubstr("serve la barenatura"), HasSubstr("il pistone urta la testa")));
	EXPECT_EQ(report.blockReason, report.issues[0]);

	// The owned vehicle's mouth takes precedence over the model's 63. Squish is now 1 - 0.7 = 0.3
	// mm: too little, but above 0, so it warns and doesn't block.
	owned.crankcaseMouthMm = 64; // bored
	item.cutDeckMm = 0.7f;
	cylinder.displacement = 130;
	const CompatReport warned = Evaluate();
	EXPECT_EQ(warned.severity, CompatSeverity::Warning);
	EXPECT_THAT(warned.issues, ElementsAre("Cilindrata calcolata 121,2 cc diversa dalla dichiarata 130,0 cc",
										   "Squish 0,30 mm sotto il minimo 0,45 mm"));
}

TEST_F(CompatibilityTest, WhatIsMissingIsNamed) {
	withGasket = false;
	const CompatReport report = Evaluate();
	EXPECT_EQ(report.severity, CompatSeverity::Unknown);
	EXPECT_FALSE(report.HasSquish());
	EXPECT_THAT(report.missing, ElementsAre("spessore guarnizione base", "quota luce scarico", "quota luci travaso"));

	// Filled beforehand, as is `squish` below, to show that the call overwrites what was there.
	std::string reason = "?";
	EXPECT_TRUE(CompatibilityValidator::CanMountCylinder(nullptr, nullptr, nullptr, nullptr, nullptr, reason));
	EXPECT_EQ(reason, "");
	float squish = 9;
	EXPECT_FALSE(CompatibilityValidator::TrySquish(&vehicle, nullptr, &cylinder, nullptr, nullptr, squish));
	EXPECT_EQ(squish, 0);
}

TEST(PortTiming, StaysWithinATurn) {
	// The crown edge runs from 97 - 25.5 + 30 = 101.5 up to 152.5. A port edge at 200 is never
	// covered, so its angle is 0; edges at 90 and 20 are never uncovered, which gives 180. So does
	// a stroke of 0.
	EXPECT_EQ(CompatibilityValidator::PortOpenAngleDeg(200, 51, 97, 30), 0);
	EXPECT_EQ(CompatibilityValidator::PortOpenAngleDeg(90, 51, 97, 30), 180);
	EXPECT_EQ(CompatibilityValidator::PortOpenAngleDeg(20, 51, 97, 30), 180);
	EXPECT_EQ(CompatibilityValidator::PortOpenAngleDeg(100, 0, 97, 30), 180);
}
