/*
 * Finds out by simulation which primary drive suits the coming race, and writes the result as
 * advice in Italian. Compute lists the candidate ratios, rides the same stretch once with each in
 * a TestRide, and stores the time and top speed in its Option. The rides are cut into slices
 * between frames and work on clones of career and state, so the player's own data stays as it was.
 * After the last ride the options are compared, and Format joins the lines for primary, gears,
 * jet, oil mix and chassis.
 */
#include "racing/race/start/setup_advisor.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/json.h"
#include "racing/race/start/race_entry.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/gears.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;
using Option = RaceSetupAdvisor::Option;
using Question = RaceSetupAdvisor::Question;

namespace {

constexpr float StepS = 1.0f / 120, LongestRideS = 240;
// At 1/120 s a step, one slice is 2400 / 120 = 20 simulated seconds, so a ride that lasts the full
// 240 s takes about twelve frames.
constexpr int StepsPerFrame = 2400;

/// The stretch of road that is timed, m of arc length.
struct Stretch {
	TrackPtr track;
	float start, clockFrom, end;

	static Stretch For(const Question& question) {
		const RaceMode mode = question.race->mode;
		// The ride begins 100 m before the clock does, so the scooter comes to the timed part
		// already moving. That part is 7400 - 6500 = 900 m, the length PrimaryLine prints.
		if (IsCoastRace(mode)) return {question.coastTrack, 6400, 6500, 7400}; // the hairpins of Praiano
		const float distance = DragMetres(mode);
		constexpr float Shutdown = 150;
		// Start and clock are both at 0, so a drag time includes getting away from standstill.
		return {TrackPath::Drag(distance, Shutdown, {0, -500, 0}, Forward), 0, 0, distance};
	}
};

/// A run with one primary drive, on copies of all that it wears out.
class TestRide {
public:
	// The members are initialised in the order of their declaration: brain needs the finished
	// rider. The stretch is kept by reference and must outlive the ride.
	TestRide(Node& host, const Question& question, const Stretch& stretch, float primaryRatio)
		: stretch(stretch), rider(MakeRider(host, question, stretch, primaryRatio)),
		  brain(*rider, Profile(), stretch.track) {}
	~TestRide() {
		if (rider) rider->node().DestroyNow();
	}
	// A copy would destroy the same rider node a second time.
	TestRide(const TestRide&) = delete;

	/// Rides on for so many steps; false once it is over.
	bool Go(int steps) {
		VehicleDynamicsController& dynamics = *rider->dyn;
		while (dynamics.positionM < stretch.end && seconds < LongestRideS && !rider->ride.crashed &&
			   dynamics.thermo->failure == EngineFailure::None) {
			// Tested before the step, so Go(2400) makes exactly 2400 steps and returns true if the
			// ride is still on. When the last of them ends the ride, the loop condition fails
			// first and the result is false.
			if (steps-- == 0) return true;
			brain.Step(StepS, true, seconds);
			// Grade and curvature are those of the position before this step; the rider's Step
			// needs them in place.
			dynamics.gradeRad = stretch.track->GradeRad(dynamics.positionM);
			rider->road.trackCurvature = stretch.track->CurvatureAt(dynamics.positionM);
			rider->Step(StepS);
			seconds += StepS;
			// A negative clockStart means that the clock has not started. It takes the time at the
			// end of the step that crossed the line, so it is exact to one step.
			if (clockStart < 0 && dynamics.positionM >= stretch.clockFrom) clockStart = seconds;
			topKmh = std::max(topKmh, rider->SpeedKmh());
		}
		return false;
	}
	void Report(Option& option) const {
		option.top = topKmh;
		// Without arrival the option keeps its largest float as time, which makes Valid() false.
		// This covers a crash, an engine failure and the time limit alike.
		if (rider->dyn->positionM >= stretch.end && clockStart >= 0) option.time = seconds - clockStart;
	}

	const EngineBuild& Build() const { return *rider->build; }
	std::vector<float> UpshiftRpm() const {
		std::vector<float> rpm;
		for (int gear = 1; gear < rider->GearCount(); ++gear) rpm.push_back(brain.UpshiftRpm(gear));
		return rpm;
	}

private:
	static AllodolaRoadController& MakeRider(Node& host, const Question& question, const Stretch& stretch,
											 float ratio) {
		Node& node = Node::Create("prova", &host);
		node.Add<VehicleDynamicsController>();
		auto& rider = node.Add<AllodolaRoadController>();
		const SavePtr career = Clone(*question.career);
		// The vehicle is looked up by its uid inside the cloned career, so that wear lands on the
		// clone and not on question.vehicle.
		rider.Setup(career, career->FindVehicle(question.vehicle->uid), Clone(*question.state), question.database,
					true);
		// Both the controller and its dynamics hold the ratio, and they must agree; it is set
		// before ResetAt puts the scooter at the start.
		rider.primaryRatio = rider.dyn->primaryRatioOverride = ratio;
		rider.ResetAt(stretch.start);
		return rider;
	}
	static RiderPtr Profile() {
		const auto profile = std::make_shared<AIRiderProfile>();
		profile->reactionS = 0;
		profile->shiftDelayS = 0.12f;
		profile->brakingMargin = 1.04f;
		return profile;
	}

	const Stretch& stretch;
	Handle<AllodolaRoadController> rider;
	AIRiderBrain brain;
	float seconds = 0, clockStart = stretch.start < stretch.clockFrom ? -1.0f : 0.0f;
	float topKmh = 0;
};

// For example 8730 / 50 = 174.6, rounded to 175, gives "8750".
std::string Rounded50(float rpm) { return std::to_string(50 * RoundToInt(rpm / 50)); }

std::string PrimaryLine(bool coast, const Option& best, const Option& mounted) {
	if (!best.Valid()) return "";
	std::string line = "Primaria: <b>" + best.label + "</b>  (" +
					   (coast ? "tratto dei tornanti di Praiano (900 m)" : "tempo da fermo sulla distanza") + ": " +
					   Num(best.time, "0.000") + " s";
	// Compares addresses, not values: both references point into the same options vector, so
	// equality means that the mounted drive itself is the best one.
	if (&best != &mounted && mounted.Valid()) line += ", con la montata " + Num(mounted.time, "0.000") + " s";
	return line + ")\n";
}

std::string ShiftLine(const std::vector<float>& upshiftRpm) {
	std::string line = "Cambio: ";
	for (size_t i = 0; i < upshiftRpm.size(); ++i)
		line +=
			(i ? ", " : "") + std::to_string(i + 1) + "ª→" + std::to_string(i + 2) + "ª a " + Rounded50(upshiftRpm[i]);
	return line + " giri\n";
}

std::string JetLine(RaceMode mode, const AllodolaSimDatabase& database, const EngineBuild& build) {
	const float needed = AllodolaBuildFactory::JetNeeded(&database, build);
	if (needed <= 0) return "";
	// A needed jet of 101.6 becomes 102; the 800 m race adds 2 and makes it 104, the coast adds 1
	// and makes it 103, and the shorter drag races leave it at 102.
	const int exact = RoundToInt(needed), extra = mode == RaceMode::Drag800 ? 2 : IsCoastRace(mode) ? 1 : 0;
	int jet = exact + extra;
	const LevelPtr level = AllodolaBuildFactory::JetReferenceLevel(&database, build.carb.get());
	if (level) jet = std::max(jet, level->jetMin); // never less than needed: it would seize
	return "Getto: " + std::to_string(jet) +
		   (extra == 0 ? " (necessario col filtro montato)"
					   : " (necessario " + std::to_string(exact) + " +" + std::to_string(extra) +
							 ": grasso e sicuro per la testata)") +
		   "\n";
}

std::string MixLine(RaceMode mode, const EngineBuild& build) {
	const bool tuned = FuelMixSystem::Tuned(&build), hot = IsCoastRace(mode) || mode == RaceMode::Drag800;
	// Without tuning it stays at 2% whatever the race; a tuned engine gets 3%, or 3.5% on the
	// coast and over 800 m.
	const float oilPct = !tuned ? 2 : hot ? 3.5f : 3;
	return "Miscela: " + Num(oilPct, "0.0") + "%" + (tuned ? " (motore elaborato: 3-3,5%)" : " (motore stradale)") +
		   "\n";
}

std::string ChassisLine(bool coast, const ChassisSetup& chassis, float topKmh) {
	constexpr float BarFromKmh = 125, WobbleFromKmh = 115.2f;
	std::string line = "Telaio: velocità massima prevista " + Num(topKmh, "0") + " km/h. ";
	if (topKmh > BarFromKmh)
		line += chassis.bar ? "Barra montata (obbligatoria oltre 125 km/h). "
							: "<color=#F2332A>Serve la Barra di Rinforzo Centrale: oltre 125 km/h senza barra è "
							  "squalifica.</color> ";
	// The hairpin hint hangs on this condition: it appears on the coast at 115.2 km/h or less. At
	// 120 km/h the text speaks of the damper but not yet of the bar.
	if (topKmh > WobbleFromKmh)
		line += chassis.damper ? "Ammortizzatore di sterzo: chiudi i click per lo sbacchettamento oltre 115 km/h."
							   : "Monta l'ammortizzatore di sterzo: oltre 115 km/h l'avantreno sbacchetta.";
	else if (coast && chassis.damper)
		line += "Tornanti: pochi click di ammortizzatore, sterzo leggero.";
	return line;
}

} // namespace

std::vector<Option> RaceSetupAdvisor::Options(const SaveData& career, const OwnedVehicle& vehicle) {
	std::string mounted;
	const float ratio = AllodolaBuildFactory::PrimaryRatio(career, &vehicle, &mounted);
	std::vector<Option> options;
	options.push_back({"montata (" + mounted + ")", ratio});
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		int drive = 0, driven = 0;
		if (AllodolaBuildFactory::Function(part.get()) != PartFunctions::PrimaryDrive ||
			!AllodolaBuildFactory::TryTeeth(part->name, drive, driven))
			continue;
		const std::string teeth = std::to_string(drive) + "/" + std::to_string(driven);
		// The first label is "montata (27/69)" and not the bare teeth, so the mounted drive needs
		// its own comparison. The count drops catalogue parts that share the same teeth.
		if (teeth == mounted || std::ranges::count(options, teeth, &Option::label)) continue;
		// 27/69 gives 69 / 27 = 2.56 turns of the driving gear for one of the driven gear.
		options.push_back({teeth, float(driven) / float(drive)});
	}
	return options;
}

// The question is taken by value because the routine is suspended between frames, and its pointers
// must stay alive until it resumes.
Routine RaceSetupAdvisor::Compute(Question question) {
	std::vector<Option> options = Options(*question.career, *question.vehicle);
	const Stretch stretch = Stretch::For(question);
	const Handle<Node> host = Node::Create("Maestro_simulazione");
	// The test scooters hang below this inactive node and are moved by the steps in Go.
	host->SetActive(false);

	std::string advice;
	for (Option& option : options) {
		TestRide ride(*host, question, stretch, option.ratio);
		while (ride.Go(StepsPerFrame)) co_await NextFrame();
		ride.Report(option);
		// The summary has to be made inside the loop: by now the last option has its time, and
		// Build and UpshiftRpm still need the living ride.
		if (&option == &options.back()) { // the engine is the same in all
			// With equal times the first option wins. If no ride arrived, all times are the
			// largest float, so the mounted drive is chosen and PrimaryLine stays empty.
			const size_t best = size_t(std::ranges::min_element(options, {}, &Option::time) - options.begin());
			bestPrimary = options[best].label;
			bestTime = options[best].time;
			topKmh = options[best].top;
			currentTime = options.front().time;
			advice = Format(question, options, best, ride.Build(), ride.UpshiftRpm());
		}
		co_await NextFrame();
	}
	host->Destroy();
	text = advice;
	// Set after the text, so whoever sees done finds the advice complete.
	done = true;
}

std::string RaceSetupAdvisor::Format(const Question& question, const std::vector<Option>& options, size_t best,
									 const EngineBuild& build, const std::vector<float>& upshiftRpm) {
	const RaceMode mode = question.race->mode;
	const bool coast = IsCoastRace(mode);
	std::string advice = "<b>Assetto del Maestro – " + question.race->name + "</b>\n" +
						 PrimaryLine(coast, options[best], options.front()) + ShiftLine(upshiftRpm);
	// On the coast the ride is not judged from standstill, so the launch advice is left out there.
	if (!coast)
		advice += "Partenza: frizione a " + Rounded50(ClutchBand::For(build).launchRpm) + " giri" +
				  (mode == RaceMode::Drag200 ? ", gas dosato in 1ª contro l'impennata\n" : "\n");
	const ChassisSetup chassis =
		ChassisCatalog::Current(*question.career, question.vehicle.get(), question.state.get());
	const float topKmh = std::max(options[best].top, options.front().top); // he may ride with the one that is mounted
	return advice + JetLine(mode, *question.database, build) + MixLine(mode, build) +
		   ChassisLine(coast, chassis, topKmh);
}

} // namespace Torvella::AllodolaSim
