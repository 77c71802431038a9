/*
 * Runs the session's dyno in small time steps and compares the pull with the computed engine
 * curve, then checks the starting speed and the reasons for a refusal. A pull needs a successful
 * Start and then Step until the phase is no longer Running; Step without Start lets the engine
 * idle. Rebuild puts a new dyno into the session, so it is fetched again after each one.
 */
#include "workshop_rules/session/dyno_run.h"

#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::Contains;
using testing::Each;
using testing::HasSubstr;

using DynoRunTest = WorkshopTest;

TEST_F(DynoRunTest, PullGivesTheEnginesCurve) {
	const float peak = PeakOnDyno();
	const auto& dyno = *s->dyno;
	EXPECT_NEAR(peak, s->curve->peakCv, 0.05f * peak);
	EXPECT_NEAR(dyno.peakCvRpm, s->curve->peakCvRpm, 300);
	EXPECT_GT(dyno.cvPts.size(), 20u);
	EXPECT_EQ(s->state->bestDynoCv, peak);
	EXPECT_EQ(s->state->lastRun.cv.size(), dyno.cvPts.size());

	s->dyno->SaveGhost();
	EXPECT_EQ(s->state->ghost.peakCv, peak);
	s->dyno->ClearGhost();
	EXPECT_FALSE(s->state->ghost.HasData());
}

TEST_F(DynoRunTest, FrameRateDoesNotMatter) {
	float peaks[2] = {};
	for (int i : {0, 1}) {
		// Both pulls start from a fresh build and dyno, so only the step length differs.
		s->Rebuild();
		ASSERT_TRUE(s->dyno->Start());
		while (s->dyno->phase == RunPhase::Running) s->dyno->Step(i == 0 ? 1 / 30.0f : 1 / 144.0f);
		peaks[i] = s->dyno->peakCv;
	}
	EXPECT_NEAR(peaks[0], peaks[1], 0.02f * peaks[0]);
}

TEST_F(DynoRunTest, StartsWhereTheEnginePulls) {
	// The pull begins at 60 % of the peak speed: 4200 for 7000. For a peak of 3000 that would be
	// 1800, too close to idle, so it begins at 2500, 1000 above it. With the redline at 3200 it is
	// held 1000 below that, at 2200.
	const struct { float peak, redline, start; } cases[] = {{7000, 8000, 4200}, {3000, 8000, 2500}, {3000, 3200, 2200}};
	for (const auto& c : cases) {
		s->Rebuild();
		s->build->idleRpm = 1500;
		s->build->peakRpm = c.peak;
		s->build->redlineRpm = c.redline;
		ASSERT_TRUE(s->dyno->Start());
		EXPECT_FLOAT_EQ(s->dyno->rpm, c.start);
	}
}

TEST_F(DynoRunTest, RefusesWhatCannotRun) {
	// The player must be told the same reason that the dyno keeps.
	const auto refusal = [this] {
		EXPECT_FALSE(s->dyno->Start());
		EXPECT_EQ(messages.back(), s->dyno->blockReason);
		return s->dyno->blockReason;
	};
	const auto idles = [this] {
		for (int i = 0; i < 60; ++i) s->dyno->Step(1 / 60.0f);
		return s->dyno->rpm > 0;
	};
	EXPECT_TRUE(idles());
	s->vehicle->disassembly.removedParts = {"ALD_motore_blocco", "ALD_ruota_post_mozzo"};
	EXPECT_EQ(refusal(), "Veicolo non pronto: 2 pezzi smontati");
	EXPECT_FALSE(idles());
	s->vehicle->disassembly = {};
	EXPECT_TRUE(idles());
	s->state->faults->strippedThread = true;
	EXPECT_THAT(refusal(), HasSubstr("Filetto spanato"));
	// The thread is still stripped, so a missing part is reported ahead of it.
	s->state->assembly->Remove("candela");
	EXPECT_THAT(refusal(), testing::MatchesRegex("Motore incompleto: manca .* \\(3\\.4\\)"));
	EXPECT_FALSE(idles()) << "an engine in pieces stands";
	s->state->assembly = AssemblyProgress::FactoryAssembled(*s->blueprint);
	// The parts are not put back, so each one must be reported ahead of those removed before it.
	for (const char* id : {"bobina_at", "marmitta", "carburatore"}) {
		s->state->assembly->Remove(id);
		EXPECT_EQ(refusal(), "Motore incompleto: manca " + Node(id).displayName + " (" + Node(id).step + ")");
	}
	// Three parts are still missing here, and the breakdown outranks them; an absent engine in
	// turn outranks the breakdown.
	s->vehicle->SetFailure(EngineFailure::Seizure);
	s->vehicle->failureCause = "grippato";
	EXPECT_EQ(refusal(), "Motore da riparare: grippato");
	const std::string engine = std::exchange(s->vehicle->engineItemUid, ""); // goes to the rack
	s->Rebuild();
	EXPECT_EQ(refusal(), "Motore incompleto: manca il gruppo termico (INVENTARIO o RASTRELLIERA MOTORI)");
	s->vehicle->engineItemUid = engine;
	s->dyno->SaveGhost();
	EXPECT_EQ(messages.back(), "Fai prima un lancio");
}

/// A listener may change the engine, and with it the dyno, in the middle of a pull.
TEST_F(DynoRunTest, SurvivesARebuildFromWithin) {
	s->state->faults->pistonArrowToExhaust = false;
	s->Rebuild();
	int reports = 0;
	s->OnReport.Add([&](const DiagnosisPtr&) {
		if (++reports == 1) s->Rebuild();
	});
	// Only watches the dyno without owning it. Once the session holds another one, this pointer
	// may dangle, so the loop compares before each step.
	DynoRunSimulator* first = s->dyno.get();
	first->Start();
	for (int i = 0; i < 2000 && s->dyno.get() == first; ++i) first->Step(1 / 60.0f);
	EXPECT_GT(reports, 0);
	EXPECT_EQ(s->dyno->phase, RunPhase::Idle);
}
