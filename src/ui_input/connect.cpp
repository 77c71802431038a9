#include "ui_input/connect.h"

#include "data/workshop_store.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

void ConnectUiInput() { WorkshopSaveSystem::LoadScene.Set(SceneTransitionManager::Load); }

} // namespace Torvella::AllodolaSim
