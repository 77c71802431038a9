/*
 * Puts `SceneTransitionManager::Load` into the save system's `LoadScene` hook, joining the two.
 */
#include "ui_input/connect.h"

#include "data/career/workshop_file.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

void ConnectUiInput() { WorkshopSaveSystem::LoadScene.Set(SceneTransitionManager::Load); }

} // namespace Torvella::AllodolaSim
