#include "racing/connect.h"

#include "data/career/workshop_file.h"
#include "engine/audio/audio.h"
#include "engine/core/scenes.h"
#include "racing/race/race_manager.h"
#include "racing/ride/rider_assists.h"
#include "racing/town/town_circuit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// The race starts first: when it goes elsewhere it hides the town, which then is never built.
static void FillRace() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.node().Add<AudioListener>();
	camera.node().SetPosition(TownCircuit::Origin + Vec3(-2.4f, 1.9f, -4.8f)); // behind the player on the grid
	Node::Create("Gara").Add<StreetRaceManager>();
	Node::Create(TownCircuit::ObjectName).Add<TownCircuit>();
}

void ConnectRacing() {
	Scenes::Register(WorkshopSaveSystem::RaceScene, FillRace);
	// A new career brings its own help.
	SaveGameSystem::SetClutchMode.Set(ClutchSettings::SetMode);
	SaveGameSystem::SetSteerAssist.Set(SteerSettings::SetAssist);
}

} // namespace Torvella::AllodolaSim
