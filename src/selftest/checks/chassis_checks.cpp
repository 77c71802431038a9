/*
 * Checks that the frame parts are in the catalogue, that a bare frame wobbles, cracks and bends
 * where a reinforced one holds, and that the master mechanic warns until the parts are mounted.
 * The riding checks compare fixed setups, so that one part at a time makes the difference. The jig
 * check is called on its own and takes a ruined frame through straightening and welding, trying to
 * release it at several stages on the way.
 */
#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/chassis_runs.h"
#include "selftest/runs/road_rig.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/riding/frame_jig.h"
#include "workshop_rules/master/master_mechanic.h"

/// Strong engines shake and bend a bare frame; bar and damper hold it.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

ChassisSetup With(bool bar, bool damper) {
	ChassisSetup setup;
	setup.bar = bar;
	setup.damper = damper;
	// The bar makes the frame four times as stiff as the bare one; the warning check expects the
	// same 4 from the real parts.
	setup.stiffness = bar ? 4 : 1;
	setup.clicks = damper ? 8 : 0;
	return setup;
}
// Bare keeps the defaults of ChassisSetup, while the other two add a single part each. They live
// as long as the program, which matters to SnappedFrame, as it keeps a reference.
const ChassisSetup Bare, Damped = With(false, true), Braced = With(true, false);

void CheckCatalogue(Suite& suite) {
	std::vector<std::string> wrong;
	for (std::string_view id : {ChassisCatalog::BarId, ChassisCatalog::DamperId, ChassisCatalog::DiscConversionId,
								std::string_view("sospensione_bitubo_ammortizzatore_bitubo_a_gas_regolabile")}) {
		const PartPtr part = DatabaseManager::GetPart(id);
		const ChassisPartSpec* spec = ChassisCatalog::Spec(id);
		// A part is wrong when it is missing from the catalogue, has no chassis data, or the slot
		// found for it differs from the one in that data. The order of the tests keeps a null spec
		// from being read.
		if (!part || !spec || AllodolaBuildFactory::Function(part.get()) != spec->function) wrong.emplace_back(id);
	}
	suite.Check("Telaio: barra, ammortizzatore di sterzo, forcella con disco e ammortizzatori a gas nel catalogo "
				"negozio",
				wrong.empty(),
				wrong.empty() ? "4 pezzi con il loro slot" : "mancano/slot errato: " + Engine::Join(wrong, ", "));
}

void CheckWobble(Suite& suite) {
	constexpr float Fast = 34.7f, Slower = 27.8f; // m/s: 125 and 100 km/h
	// WobbleRun reports a fall through its last argument. Where only the amplitude matters, the
	// answer goes to ignored.
	bool falls, dampedFalls, ignored;
	const float bare = WobbleRun(Bare, 22, Fast, 4, 0.5f, 6, falls);
	const float damped = WobbleRun(Damped, 22, Fast, 4, 0.5f, 6, dampedFalls);
	const float slower = WobbleRun(Bare, 22, Slower, 4, 0.5f, 6, ignored);
	const float weaker = WobbleRun(Bare, 12, Fast, 4, 0.5f, 6, ignored);
	// The bare frame may either throw its rider or swing by more than 12 degrees; both count as
	// growing. The damped one must stay below 3 degrees without a fall, and the slower and the
	// weaker run below half a degree.
	suite.Check("Sbacchettamento a 125 km/h con 22 CV: senza ammortizzatore di sterzo cresce fino alla caduta, con 8 "
				"click resta smorzato; sotto i 115 km/h o con 12 CV niente",
				(falls || bare > 12) && !dampedFalls && slower < 0.5f && weaker < 0.5f && damped < 3,
				Line("ampiezza max: senza {0.0}° ({}), con ammortizzatore {0.0}°, a 100 km/h {0.0}°, 12 CV {0.0}°",
					 bare, falls ? "caduta" : "in piedi", damped, slower, weaker));

	// 16.7 m/s is 60 km/h, far below the 115 km/h from which wobble is expected, so even 24 CV
	// must leave the bars still in second gear.
	const float second = WobbleRun(Bare, 24, 16.7f, 2, 3.5f, 3, ignored);
	const float secondDamped = WobbleRun(Damped, 24, 16.7f, 2, 3.5f, 3, ignored);
	suite.Check("Sbacchettamento in 2ª a 60 km/h con 24 CV: nessuno sotto i 115 km/h (utente 28/11), con o senza "
				"ammortizzatore",
				second < 0.01f && secondDamped < 0.01f,
				Line("dopo 3 s: senza {0.00}°, con {0.00}°", second, secondDamped));
}

/// A frame under a rider who throws the throttle open again and again.
struct SnappedFrame {
	// Only a reference: the setup must outlive the frame.
	const ChassisSetup& setup;
	ChassisState state;
	std::vector<std::string> events;
	ChassisDynamics dynamics;

	explicit SnappedFrame(const ChassisSetup& setup) : setup(setup) {
		// The handler holds this, so the struct must stay where it was built: a copy would go on
		// writing its events into the original.
		dynamics.OnEvent.Add([this](std::string_view event) { events.emplace_back(event); });
	}
	void Snap(float speedMs) { ThrottleSnap(dynamics, setup, state, 24, speedMs); }
};

void CheckFlex(Suite& suite) {
	SnappedFrame bare(Bare), braced(Braced);
	// Both frames get the same 30 snaps at 20 m/s, which is 72 km/h and thus below the speed at
	// which a cracked frame bends.
	for (int i = 0; i < 30; ++i) {
		bare.Snap(20);
		braced.Snap(20);
	}
	// Must be read before the faster snap, which bends the frame and would hide that it had only
	// cracked until then.
	const bool crackedOnly = bare.state.cracked && !bare.state.bent;
	// 30 m/s is 108 km/h, above the 100 km/h that bending needs.
	bare.Snap(30);
	braced.Snap(30);
	suite.Check("Scocca senza barra, 24 CV: 30 aperture di colpo → flessione, crepe sul tunnel, poi piegatura sopra i "
				"100 km/h; con la barra resta sana",
				crackedOnly && std::ranges::count(bare.events, "flex") > 0 && bare.state.bent &&
					bare.state.misalignMm > 0 && bare.dynamics.precision < 0.7f && !braced.state.cracked &&
					braced.state.stress < 0.2f && braced.events.empty(),
				Line("senza barra: stress {0.00}, eventi {}, fuori asse {0.0} mm, precisione {0.00} · con barra: "
					 "stress {0.000}",
					 bare.state.stress, Engine::Join(bare.events, ">"), bare.state.misalignMm, bare.dynamics.precision,
					 braced.state.stress));
}

void CheckWarning(Suite& suite) {
	const LevelPtr level = suite.db->Level(4);
	const PartPtr cylinder = DatabaseManager::GetPart(level->cylinderPartId);
	const SessionPtr w = TempSession(suite.db, level);
	// Evaluates afresh at each call, so the same question can be put before buying, after buying
	// and after mounting.
	const auto warns = [&] {
		const ShopVerdict verdict =
			MasterMechanicAdvisor::Evaluate(cylinder.get(), *w->save, w->vehicle.get(), w->state.get());
		return std::ranges::count(verdict.reasons, ChassisCatalog::PowerWarning) > 0;
	};
	const bool bare = warns();
	AllodolaVehicleState elsewhere; // the parts are on the scooter, but the workshop hasn't mounted them
	// The session's own save gets the parts, but the records of mounting go into the separate
	// state. That gives the case of parts bought and not mounted, in which the warning must stay.
	Reinforce({w->save, w->vehicle}, elsewhere);
	const bool bought = warns();
	// Adding those records to the workshop's state is the only change between the last two
	// questions, so it alone must silence the warning.
	std::ranges::copy(elsewhere.assembly->installed, std::back_inserter(w->state->assembly->installed));
	const bool mounted = warns();

	const ChassisSetup setup = ChassisCatalog::Current(*w->save, w->vehicle.get(), w->state.get());
	const auto word = [](bool warned) { return warned ? "avviso" : "nessun avviso"; };
	suite.Check("Maestro Meccanico: avviso sicurezza telaio sul " + (cylinder ? cylinder->name : "cilindro") +
					" finché barra e ammortizzatore di sterzo non sono montati sul telaio",
				bare && bought && !mounted && setup.bar && setup.damper && Same(setup.stiffness, 4),
				Line("senza pezzi {}, comprati ma non montati {}, montati {} · rigidità {0}x", word(bare), word(bought),
					 word(mounted), setup.stiffness));
}

} // namespace

void CheckChassis(Suite& suite) {
	CheckCatalogue(suite);
	CheckWobble(suite);
	CheckFlex(suite);
	CheckWarning(suite);
}

void CheckFrameJig(Suite& suite) {
	constexpr float JigStepS = 0.05f;
	ChassisState frame{.stress = 1, .cracked = true, .bent = true, .misalignMm = 12.4f};
	FrameAlignmentJigSystem jig;
	std::string reason;
	// The attempts to release take away one obstacle at a time: not on the jig, on it but bent,
	// then straight but still cracked. The last one, after the welding, must succeed.
	const bool releasedOff = jig.Release(frame, reason);
	jig.onJig = true;
	const bool releasedBent = jig.Release(frame, reason);
	float pumpedS = 0;
	// The absolute value covers a frame pushed past the middle. The limit of 120 s ends the loop
	// if the jack never gets there; the time pumped goes into the report.
	for (; std::abs(frame.misalignMm) > 0.025f && pumpedS < 120; pumpedS += JigStepS) jig.Pump(&frame, JigStepS);
	const bool releasedCracked = jig.Release(frame, reason);
	// Welding takes many short steps until the flag is set. After 10 s the loop gives up and the
	// check fails on the missing weld.
	for (float t = 0; !frame.welded && t < 10; t += JigStepS) jig.Weld(&frame, JigStepS);
	for (float t = 0; !frame.barWelded && t < 10; t += JigStepS) jig.WeldBar(&frame, JigStepS);
	// Taken before the last release, so the report shows what the jack left.
	const float leftMm = frame.misalignMm;
	const bool released = jig.Release(frame, reason);
	suite.Check(
		"Banco dima: martinetto fino a 0,00 mm, saldature TIG, barra saldata; si toglie solo in asse e saldato, "
		"poi serve la vernice",
		!releasedOff && !releasedBent && !releasedCracked && released && !frame.bent && frame.welded &&
			frame.barWelded && frame.needsPaint && frame.stress <= 0.15f,
		Line("fuori asse 12,4 → {it 0.00} mm in {it 0.0} s di martinetto · crepe {} · barra {} · da "
			 "verniciare {}",
			 leftMm, pumpedS, frame.welded ? "saldate" : "aperte", frame.barWelded ? "saldata" : "no",
			 frame.needsPaint ? "sì" : "no"));
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
