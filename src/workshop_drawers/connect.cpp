#include "workshop_drawers/connect.h"

#include "workshop_drawers/notice_log.h"
#include "workshop_drawers/repair_routes.h"

namespace Torvella::AllodolaSim {

void ConnectWorkshopDrawers() {
	ConnectNoticeLog();
	ConnectRepairRoutes();
}

} // namespace Torvella::AllodolaSim
