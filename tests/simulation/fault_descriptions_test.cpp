/*
 * Checks the Italian texts that explain a fault and the reading of the spark plug, which turns a
 * running history into colour, verdict and likely fault. Both draw on the current build, so advice
 * changes with jet, throat, squish and ignition. The tests alter the build or history between
 * calls and expect the next answer to follow. In the plug test the later checks build on the state
 * left by the earlier ones.
 */
#include "simulation/running/fault_descriptions.h"

#include "simulation/build_test.h"

using namespace Torvella;
using namespace Torvella::FaultDescriptions;
using testing::HasSubstr;
using testing::Not;

using FaultDescriptionsTest = BuildTest;

TEST_F(FaultDescriptionsTest, EveryFaultIsExplained) {
	UseLevel(2);
	const BuildPtr build = Build();
	// Starts at 1 to pass over None. A fault added after DirtyIntakeWear is covered only once this
	// limit is moved.
	for (int i = 1; i <= int(FaultType::DirtyIntakeWear); ++i) {
		const DiagnosisPtr report = Describe(FaultType(i), *build);
		EXPECT_EQ(int(report->fault), i);
		EXPECT_FALSE(report->title.empty()) << i;
		// Seizure is the one fault without a solution text, and its title below is just the name
		// of the value.
		EXPECT_EQ(report->solution.empty(), FaultType(i) == FaultType::Seizure) << i;
		// A brace left in a text means that a placeholder was not filled in.
		for (const std::string& text : {report->cause, report->solution}) EXPECT_THAT(text, Not(HasSubstr("{")));
	}
	EXPECT_EQ(Describe(FaultType::Seizure, *build)->title, "Seizure");
	EXPECT_EQ(Describe(FaultType::KeySheared, *build)->title, "Volano schiavettato");
	EXPECT_EQ(Describe(FaultType::RichMixture, *build)->solution,
			  "Riduci il getto massimo (getto corretto per questo motore: circa 76).");
	build->squishMm = 0.7f;
	// Figures appear in Italian style, with a comma and two decimals.
	EXPECT_EQ(Describe(FaultType::SquishTooLow, *build)->cause, "Squish 0,70 mm, sotto il target.");
}

TEST_F(FaultDescriptionsTest, UnderALargeThroatTheRightJetIsLarger) {
	UseLevel(2);
	const BuildPtr build = Build();
	// The wide throat makes the mixture leaner, so the advice must go beyond the table's jet of 76
	// and name 78.
	build->venturiMm = 2 * build->optimalVenturiMm;
	ASSERT_GT(build->Afr(), 13.2f); // lean, on the table's 76
	EXPECT_THAT(Describe(FaultType::LeanMixture, *build)->solution, HasSubstr("circa 78"));
}

TEST_F(FaultDescriptionsTest, PlugTellsWhatItHasBeenThrough) {
	UseLevel(2);
	const BuildPtr build = Build();
	struct Case {
		SparkPlugHistory plug; // AFR × s, s loaded, detonation, oil leak, running, rich in oil
		PlugColor color;
		const char* verdict;
		FaultType fault = FaultType::None;
	};
	using enum FaultType;
	// The mean mixture is the first figure over the second: 132 / 10 = 13.2 is perfect, 110 / 10 =
	// 11 rich, 150 / 10 = 15 very lean. Under 2 s of running there is no reading. The rows also
	// fix which finding wins: a lean mixture goes before an oil leak, and a very lean one before
	// detonation.
	const Case cases[] = {
		{{0, 0, 0, 0, 1.9f, 0}, PlugColor::NotRead, "Nessun dato"},
		{{0, 0, 0, 0, 2, 0}, PlugColor::BlackWet, "GRASSA"}, // idled only
		{{130, 10, 1.6f, 0, 10, 0}, PlugColor::Fused, "DETONAZIONE", KeySheared},
		{{130, 10, 0, 4, 10, 4}, PlugColor::BlackWet, "MISCELA TROPPO RICCA D'OLIO", OilMixTooRich},
		{{130, 10, 0, 4, 10, 0}, PlugColor::BlackWet, "PARAOLIO LATO FRIZIONE", ClutchSealReversed},
		{{140, 10, 0, 4, 10, 0}, PlugColor::LightGrey, "MAGRA"},
		{{110, 10, 0, 0, 10, 0}, PlugColor::BlackWet, "GRASSA", RichMixture},
		{{120, 10, 0, 0, 10, 0}, PlugColor::DarkBrown, "LEGGERMENTE GRASSA"},
		{{132, 10, 0, 0, 10, 0}, PlugColor::Hazelnut, "PERFETTA"},
		{{150, 10, 0, 0, 10, 0}, PlugColor::White, "MOLTO MAGRA – PERICOLO GRIPPAGGIO"},
		{{150, 10, 1.6f, 0, 10, 0}, PlugColor::White, "MOLTO MAGRA – PERICOLO GRIPPAGGIO"}, // for that it detonated
	};
	for (const Case& c : cases) {
		*state->plug = c.plug;
		const SparkPlugReading reading = ReadPlug(state.get(), *build);
		EXPECT_EQ(reading.color, c.color) << c.verdict;
		EXPECT_EQ(reading.verdict, c.verdict);
		EXPECT_EQ(reading.fault, c.fault) << c.verdict; // lean, it has a leak: its jet is right
	}
	EXPECT_EQ(ReadPlug(nullptr, *build).color, PlugColor::NotRead);
	const std::string rightJet = "Controlla paraolio e collettore.";
	// The plug still holds the last row, very lean. With the right jet fitted, the cause must be
	// air leaking in, so seal and manifold are named.
	EXPECT_EQ(ReadPlug(state.get(), *build).advice, rightJet);
	EXPECT_EQ(Describe(FaultType::LeanMixture, *build)->solution, rightJet);
	// With a jet at 0.9 of the right size the same plug now points to the jet, and the fault
	// changes from None to LeanMixture.
	build->owned->jetRatio = 0.9f;
	EXPECT_THAT(ReadPlug(state.get(), *build).advice, HasSubstr("Aumenta subito il getto massimo"));
	EXPECT_EQ(ReadPlug(state.get(), *build).fault, LeanMixture);
	// A mean of 13 is no longer lean, so the detonation of 1.6 s that was recorded earlier comes
	// to the fore and its cause is sought in the build.
	state->plug->afrWeighted = 130;
	build->squishMm = 0.5f;
	EXPECT_EQ(ReadPlug(state.get(), *build).fault, SquishTooLow);
	// The squish is still too low, so this shows that excessive advance is named first.
	build->owned->ignition.SetPoint(3, 25);
	EXPECT_EQ(ReadPlug(state.get(), *build).fault, AdvanceTooHigh);
	EXPECT_THAT(Describe(FaultType::LeanMixture, *build)->solution, HasSubstr("Aumenta il getto massimo"));
}
