/*
 * Runs an engine in small time steps with faults set on purpose and checks which diagnoses it
 * reports, when it seizes and what stays behind. A test sets up the scooter and its build, changes
 * the state, then calls Start and Run. Start makes a new engine object, while reports, damage and
 * residual heat live on in the workshop state and the scooter. This is how the tests tell a mere
 * rebuild from a repair.
 */
#include "simulation/running/engine_diagnostics.h"

#include "simulation/build_test.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DiagnosticsTest : public BuildTest {
protected:
	DiagnosticsTest() {
		UseLevel(2);
		build = Build();
	}
	// The list of heard faults is not cleared here, so a test that starts twice clears it itself
	// if it needs to.
	EngineDiagnosticsAndFailureSystem& Start() {
		engine = std::make_unique<EngineDiagnosticsAndFailureSystem>(build, state, 11.0f);
		engine->OnReport.Add([this](const DiagnosisPtr& report) { heard.push_back(report->fault); });
		return *engine;
	}
	/// Runs the engine at a share of its red line until it seizes; returns the seconds that it ran.
	float Run(float seconds, float revs, float throttle, float slipPct = 0) {
		constexpr float Dt = 0.02f;
		const float power = throttle * build->nominalCV * build->staticFactor;
		float t = 0;
		// The time is advanced after the step that seizes the engine, so the result includes that
		// step.
		for (; t < seconds && !engine->seized; t += Dt)
			engine->Step(Dt, revs * build->redlineRpm, throttle, power, 10, 10, slipPct, 5);
		return t;
	}

	BuildPtr build;
	std::unique_ptr<EngineDiagnosticsAndFailureSystem> engine;
	std::vector<FaultType> heard;
};

} // namespace

TEST_F(DiagnosticsTest, WrongAssemblySeizesTheEngineForGood) {
	struct Case {
		bool AssemblyFaults::*flag;
		FaultType cause;
		float afterS;
	};
	// The flags say that something was assembled rightly, so setting one to false makes the fault.
	// Each case takes a new scooter, because a seizure stays with the old one.
	for (const Case& c : {Case{&AssemblyFaults::pistonArrowToExhaust, FaultType::PistonReversed, 0.84f},
						  Case{&AssemblyFaults::ringsOnPins, FaultType::RingGapsMisaligned, 0.5f},
						  Case{&AssemblyFaults::seegerOpeningVertical, FaultType::SeegerLateral, 20}}) {
		UseLevel(2);
		build = Build();
		(*state->faults).*c.flag = false;
		Start();
		// The limit of 30 s lies above the slowest case, so the returned time is that of the
		// seizure.
		EXPECT_NEAR(Run(30, 0.8f, 0.5f), c.afterS, 0.05f);
		ASSERT_TRUE(engine->seized);
		EXPECT_EQ(engine->PowerFactor(), 0);
		ASSERT_FALSE(state->reports.empty());
		const DiagnosisReport& report = *state->reports.back();
		EXPECT_EQ(report.fault, c.cause);
		EXPECT_TRUE(report.fatal);
		EXPECT_GT(report.rpm, 0);
		EXPECT_EQ(scooter->Failure(), EngineFailure::Seizure);
		EXPECT_EQ(scooter->failureCause, report.cause);
		EXPECT_TRUE(state->needsRepair);
		EXPECT_EQ(state->repairReason, report.title);
		EXPECT_TRUE(Start().seized) << "a new build doesn't repair it";
	}
}

TEST_F(DiagnosticsTest, OverheatingNamesItsCause) {
	// Both heads are equally hot; only the mixture decides which cause is named.
	for (const float jetRatio : {1.0f, 0.85f}) {
		UseLevel(2);
		build = Build();
		scooter->jetRatio = jetRatio;
		Start().thermal.chtC = 300;
		Run(0.02f, 0.5f, 0.5f);
		EXPECT_TRUE(engine->seized);
		EXPECT_EQ(state->reports.back()->fault, jetRatio < 1 ? FaultType::LeanMixture : FaultType::Overheat);
	}
}

TEST_F(DiagnosticsTest, AHealthyEngineWarmsUpAndKeepsQuiet) {
	Start();
	// Read before the first step, when no revs have been given yet.
	EXPECT_TRUE(std::isfinite(engine->CompressionBar()));
	Run(90, 0.8f, 0.9f);
	EXPECT_THAT(heard, IsEmpty());
	EXPECT_GT(engine->thermal.chtC, 110);
	EXPECT_EQ(engine->ReadPlug().color, PlugColor::Hazelnut);
	engine->PersistResidual();
	EXPECT_EQ(Start().thermal.chtC, state->chtResidualC) << "it stays warm over a rebuild";
}

TEST_F(DiagnosticsTest, FaultsAreAnnouncedOnceUnlessFatal) {
	*state->faults = {.clutchDiscsOiled = false, .headNutsNm = 10, .caseBoltsNm = 10, .strippedThread = true};
	Start();
	// Called twice on purpose: the four faults are heard once, then only the stripped thread
	// again, as it is fatal.
	engine->StartupChecks();
	engine->StartupChecks();
	using enum FaultType;
	EXPECT_THAT(heard,
				ElementsAre(StrippedThread, HeadNutsUnderTorque, CaseBoltsUnderTorque, DryClutchDiscs, StrippedThread));
	// This fault was announced already and is not fatal, so there is no new report.
	EXPECT_EQ(engine->ReportFault(DryClutchDiscs, DiagnosisSeverity::Info, false), nullptr);
	const size_t listed = state->reports.size();
	Start().StartupChecks();
	EXPECT_EQ(state->reports.size(), listed + 1) << "after a rebuild only what is fatal is listed again";
	// Forty fatal reports overfill the list of 30. The oldest entries go, so the first one left is
	// a wobble too.
	for (int i = 0; i < 40; ++i) engine->ReportFault(SpeedWobble, DiagnosisSeverity::Critical, true);
	EXPECT_EQ(state->reports.size(), 30u);
	EXPECT_EQ(state->reports.front()->fault, SpeedWobble);

	*state->faults = {.headNutsNm = 0, .flywheelNutNm = -1, .caseBoltsNm = 0}; // not measured
	Start();
	EXPECT_FALSE(engine->HeadLeak() || engine->AirLeak());
}

TEST_F(DiagnosticsTest, ALooseFlywheelShearsItsKeyAndBackfires) {
	state->faults->flywheelNutNm = 40;
	Start();
	// The time under load adds up over runs of the same engine: no shearing at 4.9 s, but it comes
	// by 5.1 s.
	Run(4.9f, 0.75f, 0.55f);
	EXPECT_FALSE(engine->keySheared);
	Run(0.2f, 0.75f, 0.55f);
	ASSERT_TRUE(engine->keySheared);
	// The key may shear to either side, so only the size of the 6° shift is checked.
	EXPECT_NEAR(std::abs(engine->EffectiveAdvance(0)), 6, 0.001f);
	EXPECT_FLOAT_EQ(engine->PowerFactor(), 0.85f);
	int bangs = 0;
	for (int i = 0; i < 20; ++i) { // the throttle opens and closes ten times in 0.4 s
		Run(0.02f, 0.75f, i % 2 == 0 ? 0.55f : 0);
		bangs += engine->live.backfire;
	}
	// Ten closings of the throttle give two bangs, so a pause must pass between one backfire and
	// the next.
	EXPECT_EQ(bangs, 2);
	EXPECT_THAT(heard, ElementsAre(FaultType::KeySheared));
}

TEST_F(DiagnosticsTest, ARunningFaultShowsAfterItsTime) {
	struct Case {
		const char* what;
		std::function<void()> fault;
		float seconds, throttle, slipPct;
		FaultType warned;
		bool seizes;
	};
	// The faults capture by reference and some write to the build or the jet ratio. They must
	// therefore run after UseLevel and Build, which replace these objects, and before Start.
	const Case cases[] = {
		{"1 % of oil", [&] { state->fuelOilPct = 1; }, 30, 1, 0, FaultType::OilMixTooLean, true},
		{"6 % of oil", [&] { state->fuelOilPct = 6; }, 1, 1, 0, FaultType::OilMixTooRich, false},
		{"squish too low", [&] { build->squishMm = 0.3f; }, 30, 1, 0, FaultType::SquishTooLow, true},
		{"rich jet", [&] { scooter->jetRatio = 1.3f; }, 1, 0.5f, 0, FaultType::RichMixture, false},
		{"weak clutch", [] {}, 1.1f, 1, 20, FaultType::WeakClutch, false},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.what);
		UseLevel(2);
		build = Build();
		heard.clear();
		c.fault();
		Start();
		Run(c.seconds, 0.9f, c.throttle, c.slipPct);
		EXPECT_THAT(heard, testing::Contains(c.warned));
		EXPECT_EQ(engine->seized, c.seizes);
	}
	EXPECT_FALSE(engine->pistonHoled);

	heard.clear();
	// Dry discs slip however strong the clutch is, so the same slip as in the last case brings no
	// advice for a stronger one.
	state->faults->clutchDiscsOiled = false;
	Start();
	Run(1.1f, 0.9f, 1, 20);
	EXPECT_THAT(heard, IsEmpty()) << "a stronger clutch would not help";
}

TEST_F(DiagnosticsTest, OnlyAWrongSettingIsReportedAsAdvance) {
	state->faults->flywheelNutNm = 40;
	Start().thermal.chtC = 205;                      // detonates
	for (int i = 0; i < 10; ++i) Run(1, 0.9f, 0.7f); // and the flywheel slips
	EXPECT_GT(state->plug->detonationTime, 0);
	EXPECT_THAT(heard, testing::Not(testing::Contains(FaultType::AdvanceTooHigh)));
	// The advance is taken over by Build, so this setting needs a new build before the engine
	// starts. With the nut no longer loose, only the setting is left as the cause.
	state->faults->ignitionAdvanceDeg = 21;
	state->faults->flywheelNutNm = -1;
	build = Build();
	Start();
	Run(1, 0.9f, 0.7f);
	EXPECT_THAT(heard, testing::Contains(FaultType::AdvanceTooHigh));
}

TEST_F(DiagnosticsTest, WorksWithoutAWorkshopState) {
	state = nullptr;
	Start();
	engine->StartupChecks();
	Run(5, 0.9f, 1);
	engine->PersistResidual();
	// The plug's history belongs to the workshop state; without one there is nothing to read,
	// though faults are still reported.
	EXPECT_EQ(engine->ReadPlug().color, PlugColor::NotRead);
	EXPECT_NE(engine->ReportFault(FaultType::ChassisFlex, DiagnosisSeverity::Warning, false), nullptr);
}

TEST(CylinderHead, SettlesByTheRunningConditions) {
	CylinderHeadThermal head;
	EXPECT_NEAR(head.Steady(0, 0.4f, 13, 0, 0, 0, false), 57, 0.01f);    // idling
	// Full power adds 143° to the ambient 22°. A leaner 14 multiplies the rise by 1.12, and speed
	// lowers it.
	EXPECT_NEAR(head.Steady(1, 1, 13, 0, 0, 0, false), 165, 0.01f);      // full power, standing
	EXPECT_NEAR(head.Steady(1, 1, 13, 0, 0, 40, false), 158.19f, 0.01f); // riding
	EXPECT_NEAR(head.Steady(1, 1, 14, 0, 0, 0, false), 22 + 143 * 1.12f, 0.01f);
	EXPECT_NEAR(head.Steady(1, 1, 12, 0, 0, 0, true), 22 + 143 * 0.95f * 1.06f, 0.01f);
	// 1500 steps are 30 s. Towards 122° the head covers 63.2 of the 100 degrees, so 30 s is one
	// time constant.
	for (int i = 0; i < 1500; ++i) head.Step(0.02f, 122);
	EXPECT_NEAR(head.chtC, 22 + 63.2f, 0.1f); // after 30 s
	head.chtC = 190;
	head.yellowMaxC = 200;
	EXPECT_EQ(head.Band(), 1);
	// BandColor is asked of the class and doesn't know this head's raised limit of 200, so 190
	// already has the colour of 300.
	EXPECT_EQ(CylinderHeadThermal::BandColor(190), CylinderHeadThermal::BandColor(300));
	EXPECT_EQ(CylinderHeadThermal::BandColor(185), CylinderHeadThermal::BandColor(155));
}
