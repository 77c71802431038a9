#include "racing/road_test.h"

using namespace Torvella;

class AiRiderTest : public RoadTest {};

TEST_F(AiRiderTest, EveryRivalReachesTheFinish) {
	for (const TrackPtr& track : {Track::Drag(400, 320, Vec3(0), Engine::Forward), Track::CityHillclimb(Vec3(0))})
		for (const int level : {1, 2, 3, 4, 5, 6, 7}) {
			SCOPED_TRACE(track->id + ", level " + std::to_string(level));
			events.clear();
			Rider& rider = Mount(level, true);
			Brain brain(rider, nullptr, track);
			const float time = Race(rider, brain, *track);
			std::printf("%s %d: %.2f s, %.1f km/h, max %.1f gear %d events %zu %s grip %.0f C\n", track->id.c_str(),
						level, time, rider.SpeedKmh(), rider.dyn->topSpeedKmh, rider.dyn->gear, events.size(),
						events.empty() ? "" : events[0].c_str(), rider.dyn->tireTempR);
		}
}
