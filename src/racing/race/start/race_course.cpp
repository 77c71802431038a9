/*
 * Builds the road for a race mode and answers what lies across it. Build() sets up a drag strip,
 * the coastal road or the town's hill climb, and the fields it leaves empty tell later code which
 * kind it is. On the coast, CoastSurface() and BeforeWall() share one table of verges, so the wall
 * a tyre hits and the wall that limits the drawing agree.
 */
#include "racing/race/start/race_course.h"

#include "racing/race/start/race_entry.h"
#include "racing/town/town_circuit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static void ShowBareRoad(const TrackPath& track) {
	track.BuildVisual("TRACK_" + track.id, nullptr, Material::Load("Materials/TV_Asphalt"),
					  Material::Load("Materials/TV_Line"), Material::Load("Materials/TV_Wall"));
}

RaceCourse RaceCourse::Build(RaceMode mode, Camera* camera) {
	RaceCourse course;
	// The hill climb alone keeps the town in sight, as its track is laid from the town's origin.
	if (mode != RaceMode::CircuitHillclimb) TownCircuit::Hide();
	if (IsDragRace(mode)) {
		course.strip = DragStrip::Create(DragMetres(mode), camera);
		course.track = course.strip->track;
	} else if (IsCoastRace(mode)) {
		course.coast = CoastLayout::Build();
		course.track = course.coast->track;
		// The scenery is made from the layout, so the layout has to exist first.
		course.coastWorld = CoastWorld::Create(course.coast, camera);
	} else {
		course.track = TrackPath::CityHillclimb(TownCircuit::Origin);
		ShowBareRoad(*course.track);
	}
	return course;
}

float RaceCourse::CrownY(float lateral) const { return coast ? CoastWorld::CrownY(lateral) : 0; }

namespace {

/// What lies beside the asphalt on one side.
struct Verge {
	TrackSurface surface;
	float wallM; // from the road's middle, for the middle of a scooter that rides along it
	std::string_view wall;
};

// The order counts: tunnel and bridge have walls of their own on both sides, so they are tested
// before the sea and rock sides. `side` is 1 or -1, with the same sign as `lateral`.
Verge VergeOf(const CoastLayout& coast, float s, int side) {
	if (coast.In(ZoneKind::Tunnel, s))
		return {TrackSurface::Asphalt, 5.05f, "Ruota contro il marciapiede della galleria"};
	if (coast.In(ZoneKind::Bridge, s)) return {TrackSurface::Asphalt, 4.83f, "Contro il parapetto del ponte di Furore"};
	if (coast.SeaAt(s) == side) return {TrackSurface::Gravel, 4.67f, "Contro il guardrail sul mare"};
	const bool inTown = coast.In(ZoneKind::Village, s) || coast.In(ZoneKind::Amalfi, s);
	return {TrackSurface::Gravel, 5.28f, inTown ? "Contro il muro del paese" : "Contro la parete di roccia"};
}

} // namespace

TrackSurface RaceCourse::CoastSurface(float s, float lateral, std::string& wallName) const {
	// Cleared first, so that a name from an earlier hit doesn't outlive it.
	wallName.clear();
	// Paint comes before the test of the road's width, so it counts wherever it lies.
	if (coastWorld && coastWorld->OnPaint(s, lateral)) return TrackSurface::Paint;
	const float aside = std::abs(lateral);
	if (aside <= CoastLayout::HalfRoad) return TrackSurface::Asphalt;
	const Verge verge = VergeOf(*coast, s, lateral >= 0 ? 1 : -1);
	// Beside rock, 5.2 m from the middle is still gravel and 5.3 m is the wall.
	if (aside <= verge.wallM) return verge.surface;
	wallName = verge.wall;
	return TrackSurface::Wall;
}

float RaceCourse::BeforeWall(const AllodolaRoadController::Pose& pose) const {
	constexpr float FrontWheelM = 1.18f, BarsM = 0.9f; // ahead, and up
	if (!coast) return pose.lateral;
	const int side = pose.lateral >= 0 ? 1 : -1;
	// Only an angle towards the near wall takes up room; one away from it gives 0.
	const auto towardsIt = [side](float angle) { return std::max(float(side) * std::sin(angle), 0.0f); };
	// A lean of 30° towards the rock reaches 0.9 * 0.5 = 0.45 m, so the scooter is drawn at most
	// 5.28 - 0.45 = 4.83 m from the middle. The pose itself isn't changed.
	const float reach = FrontWheelM * towardsIt(pose.heading) + BarsM * towardsIt(pose.lean);
	return float(side) * std::min(std::abs(pose.lateral), VergeOf(*coast, pose.s, side).wallM - reach);
}

} // namespace Torvella::AllodolaSim
