/*
 * Ties the classic garage to the scene list, and answers the workshop's request for the porting
 * bench by setting a flag in `GameApp`.
 */
#include "classic/connect.h"

#include "classic/shell/game_app.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella {

using namespace Engine;

void ConnectClassic() {
	Scenes::Register(WorkshopSaveSystem::ClassicScene, [] { Node::Create("GameApp").Add<GameApp>(); });
	AllodolaSim::WorkshopHooks::AskForPortingBench.Set([] { GameApp::OpenDremelFromWorkshop = true; });
}

} // namespace Torvella
