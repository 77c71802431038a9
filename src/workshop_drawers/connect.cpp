#include "workshop_drawers/connect.h"

#include "workshop_drawers/assembly_guide.h"
#include "workshop_drawers/dyno_drawer.h"

namespace Torvella::AllodolaSim {

void ConnectWorkshopDrawers() {
	WorkshopUIBuilder::BuildDynoDrawer.Set([](Node& screen) { return &DynoTelemetryUI::Build(screen); });
	WorkshopUIBuilder::BuildGuide.Set([](Node& screen) { return &MasterMechanicHUD::Build(screen); });
}

} // namespace Torvella::AllodolaSim
