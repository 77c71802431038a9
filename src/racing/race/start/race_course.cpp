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
	if (mode != RaceMode::CircuitHillclimb) TownCircuit::Hide();
	if (IsDragRace(mode)) {
		course.strip = DragStrip::Create(DragMetres(mode), camera);
		course.track = course.strip->track;
	} else if (IsCoastRace(mode)) {
		course.coast = CoastLayout::Build();
		course.track = course.coast->track;
		course.coastWorld = CoastWorld::Create(course.coast, camera);
	} else {
		course.track = TrackPath::CityHillclimb(TownCircuit::Origin);
		ShowBareRoad(*course.track);
	}
	return course;
}

float RaceCourse::CrownY(float lateral) const { return coast ? CoastWorld::CrownY(lateral) : 0; }

TrackSurface RaceCourse::CoastSurface(float s, float lateral, std::string& wallName) const {
	wallName.clear();
	if (coastWorld && coastWorld->OnPaint(s, lateral)) return TrackSurface::Paint;
	const float aside = std::abs(lateral);
	if (aside <= CoastLayout::HalfRoad) return TrackSurface::Asphalt;

	const auto verge = [&](TrackSurface surface, float wallM, std::string_view wall) {
		if (aside <= wallM) return surface;
		wallName = wall;
		return TrackSurface::Wall;
	};
	if (coast->In("Galleria", s))
		return verge(TrackSurface::Asphalt, 5.05f, "Ruota contro il marciapiede della galleria");
	if (coast->In("Ponte", s)) return verge(TrackSurface::Asphalt, 4.83f, "Contro il parapetto del ponte di Furore");
	if (coast->SeaAt(s) == (lateral >= 0 ? 1 : -1))
		return verge(TrackSurface::Gravel, 4.67f, "Contro il guardrail sul mare");
	const bool inTown = coast->In("Paese", s) || coast->In("Amalfi", s);
	return verge(TrackSurface::Gravel, 5.28f, inTown ? "Contro il muro del paese" : "Contro la parete di roccia");
}

} // namespace Torvella::AllodolaSim
