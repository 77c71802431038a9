#include "racing/connect.h"

#include "data/career/save_slots.h"
#include "racing/ride/rider_assists.h"

namespace Torvella::AllodolaSim {

void ConnectRacing() {
	// A new career brings its own help.
	SaveGameSystem::SetClutchMode.Set(ClutchSettings::SetMode);
	SaveGameSystem::SetSteerAssist.Set(SteerSettings::SetAssist);
}

} // namespace Torvella::AllodolaSim
