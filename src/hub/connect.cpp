#include "hub/connect.h"

#include "engine/audio/audio.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "hub/menu/hub_manager.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// The showroom takes the camera over.
static void FillHub() {
	Node::Create("MainCamera").Add<Camera>().node().Add<AudioListener>();
	Node::Create("MenuPrincipale").Add<MainMenuAndGarageHubManager>();
}

void ConnectHub() { Scenes::Register(SceneTransitionManager::HubScene, FillHub); }

} // namespace Torvella::AllodolaSim
