/*
 * Checks the panel's static helpers: pressure steps that stay between 1.2 and 2.4 bar, and factors
 * written as signed percentages.
 */
#include "racing/race/start/setup_panel.h"

#include <gtest/gtest.h>

using namespace Torvella::AllodolaSim;

TEST(SetupPanelTest, StepsByFiveHundredthsOfABar) {
	float bar = 1.9f;
	for (int press = 1; press <= 15; ++press) {
		bar = SetupPanel::StepBar(bar, -1);
		// Press 14 reaches 1.2 bar; press 15 must stay there.
		EXPECT_FLOAT_EQ(bar, std::max(1.9f - 0.05f * float(press), 1.2f)) << press;
	}
	EXPECT_FLOAT_EQ(SetupPanel::StepBar(2.4f, +1), 2.4f);
}

TEST(SetupPanelTest, WritesAFactorAsPercent) {
	const std::pair<float, const char*> Cases[] = {{1, "0%"}, {1.004f, "0%"}, {1.08f, "+8%"}, {0.95f, "-5%"}};
	for (const auto& [factor, text] : Cases) EXPECT_EQ(SetupPanel::Pct(factor), text);
}
