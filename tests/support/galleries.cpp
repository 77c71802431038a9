/*
 * Makes the galleries known to the engine's scene list, so that they can be loaded by name like
 * the game's own scenes. Nothing is built here: a name is paired with the function that fills the
 * scene. This has to run before a gallery is asked for, for example as a Driver's first scene.
 */
#include "support/galleries.h"

#include "engine/core/scenes.h"
#include "support/gallery/coast.h"
#include "support/gallery/coast_road.h"
#include "support/gallery/garage.h"
#include "support/gallery/gui.h"
#include "support/gallery/kits.h"
#include "support/gallery/materials.h"
#include "support/gallery/showroom.h"
#include "support/gallery/tuning.h"
#include "support/gallery/ui.h"

namespace Torvella::Tests {

void RegisterGalleries() {
	// These four register themselves in their own sources, so their scene names are not found
	// here.
	RegisterGarageGallery();
	RegisterCoastRoadGallery();
	RegisterTuningGallery();
	RegisterShowroomGallery();
	// The function is handed over, not called. The name is what a test must pass to load the
	// scene, so renaming one means changing its users too.
	Engine::Scenes::Register("Gallery_Materials", FillMaterialsGallery);
	Engine::Scenes::Register("Gallery_CoastProps", FillCoastPropsGallery);
	Engine::Scenes::Register("Gallery_CoastHouses", FillCoastHousesGallery);
	Engine::Scenes::Register("Gallery_CoastTextures", FillCoastTexturesGallery);
	Engine::Scenes::Register("Gallery_CoastEvening", FillCoastEveningGallery);
	Engine::Scenes::Register("Gallery_DragStrip", FillDragStripGallery);
	Engine::Scenes::Register("Gallery_DragStripSide", FillDragStripSideGallery);
	Engine::Scenes::Register("Gallery_Ui", FillUiGallery);
	Engine::Scenes::Register("Gallery_Gui", FillGuiGallery);
	Engine::Scenes::Register("Gallery_GameKit", FillGameKitGallery);
	Engine::Scenes::Register("Gallery_WorkshopKit", FillWorkshopKitGallery);
	Engine::Scenes::Register("Gallery_HubKit", FillHubKitGallery);
	Engine::Scenes::Register("Gallery_OnlineKit", FillOnlineKitGallery);
	Engine::Scenes::Register("Gallery_Dialog", FillDialogGallery);
	Engine::Scenes::Register("Gallery_KeyboardPrompts", FillKeyboardPromptGallery);
	Engine::Scenes::Register("Gallery_PadPrompts", FillPadPromptGallery);
	Engine::Scenes::Register("Gallery_TouchPrompts", FillTouchPromptGallery);
}

} // namespace Torvella::Tests
