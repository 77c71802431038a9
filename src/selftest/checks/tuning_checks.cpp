/*
 * Compares tuned engines and seats with a stock session of the same level and states how far each
 * change must move jet, power, seizure or mass. Road soaks tell whether the engine seizes, dyno
 * runs tell its power. Where one engine goes through both, each run gets its own session, so that
 * heat or damage from one cannot colour the other. The seats are the exception: they are fitted
 * one after another to a single session.
 */
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/running/engine_diagnostics.h"

/// Air filter, oil in the fuel and seat, on the 130 cc scooter.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static void CheckTrumpet(Suite& suite) {
	const LevelPtr level = suite.db->Level(3);
	const auto needed = [&](const SessionPtr& w) { return AllodolaBuildFactory::JetNeeded(suite.db.get(), *w->build); };
	// Builds a new session at each call. Without rejetting the carburettor keeps the jet it came
	// with; otherwise it gets the needed size rounded to a whole number, as SetJet is given an
	// int.
	const auto withTrumpet = [&](bool rejetted) {
		const SessionPtr w = TempSessionPart(suite.db, level, "filtro_vari_tromboncino_d_aspirazione_aperto");
		if (rejetted) w->SetJet(Engine::RoundToInt(needed(w)));
		return w;
	};
	const SessionPtr stock = TempSession(suite.db, level);
	const float stockCv = DynoRun(*stock, 3, 90), stockJet = needed(stock);
	const SessionPtr lean = withTrumpet(false);
	const float jet = needed(lean);
	const int jetLeft = lean->CurrentJet();
	const bool leanSeizes = RoadSoak(*lean, 180);
	const float cv = DynoRun(*withTrumpet(true), 3, 90);
	const bool seizes = RoadSoak(*withTrumpet(true), 180);

	const int oldSize = Engine::RoundToInt(stockJet);
	suite.Check("Aspirazione: tromboncino aperto senza alzare il getto → magra e gripridazu; getto +12 punti → regge e "
				"più CV",
				std::abs(jet - stockJet - 12) <= 0.01f && jetLeft == oldSize && leanSeizes && !seizes && stockCv > 0 &&
					cv > 1.02f * stockCv,
				Line("getto giusto {} → {}, nel carburatore {} · senza ritoccare {}, ritoccato {}", oldSize,
					 Engine::RoundToInt(jet), jetLeft, leanSeizes ? "grippa" : "non grippa",
					 seizes ? "grippa" : "regge") +
					Line(" · banco {it 0.0} → {it 0.0} CV", stockCv, cv));
}

static void CheckOil(Suite& suite) {
	const LevelPtr level = suite.db->Level(3);
	// Hands the session out through w, so that the plug and the smoke can be read after the ride.
	const auto soak = [&](float oil, float seconds, SessionPtr& w) {
		w = TempSessionOil(suite.db, level, oil);
		return RoadSoak(*w, seconds);
	};
	SessionPtr w;
	const bool littleSeizes = soak(1, 60, w), rightSeizes = soak(3, 60, w);
	// Only the state left in w matters here, not whether the engine seized. It replaces the 3%
	// session, so the plug and smoke below belong to the 5% mix.
	soak(5, 20, w);
	const SparkPlugReading plug = w->diag->ReadPlug();
	const bool smokes = w->diag->live.oilSmoke;
	const float rightCv = DynoRun(*TempSessionOil(suite.db, level, 3), 3, 90);
	const float muchCv = DynoRun(*TempSessionOil(suite.db, level, 5), 3, 90);

	const auto word = [](bool seized) { return seized ? "grippato" : "regge"; };
	suite.Check("Miscela sul 130 elaborato: 1% grippa sul rettilineo, 3% regge, 5% fuma, imbratta la candela e perde "
				"potenza",
				littleSeizes && !rightSeizes && smokes && Engine::Contains(plug.verdict, "OLIO") && rightCv > 0 &&
					muchCv < 0.95f * rightCv,
				Line("1%: {} · 3%: {} · 5%: candela «{}», fumo {}, {it 0.0} → {it 0.0} CV", word(littleSeizes),
					 word(rightSeizes), plug.verdict, smokes ? "sì" : "no", rightCv, muchCv));
}

void CheckIntakeAndOil(Suite& suite) {
	CheckTrumpet(suite);
	CheckOil(suite);
}

void CheckSeats(Suite& suite) {
	const SessionPtr w = TempSession(suite.db, suite.db->Level(3));
	const auto massWith = [&](const char* seat) {
		// The mass is read from the build, so the session is rebuilt after each change of part.
		AllodolaBuildFactory::InstallPart(*w->save, *w->vehicle, seat);
		w->Rebuild();
		return w->build->totalMassKg;
	};
	// Must be read before the first call of massWith, which changes this same session. Both seats
	// are measured against this value, not against each other.
	const float stock = w->build->totalMassKg;
	const float racing = massWith("sella_vari_sella_racing_vetroresina_carbonio_alcantara");
	const float single = massWith("sella_dieffe_sella_monoposto_con_gobba_gobbino");
	suite.Check("Selle: la racing alleggerisce di ~3,3 kg, il Gobbino di ~1,5 kg rispetto al sellone (pesi stimati)",
				std::abs(stock - racing - 3.3f) <= 0.05f && std::abs(stock - single - 1.5f) <= 0.05f,
				Line("massa {it 0.0} → racing {it 0.0}, Gobbino {it 0.0} kg", stock, racing, single));
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
