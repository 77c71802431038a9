/*
 * Starts the advisor by connecting the notice log, then the repair routes.
 */
#include "advisor/connect.h"

#include "advisor/notice_log.h"
#include "advisor/repair_routes.h"

namespace Torvella::AllodolaSim {

void ConnectAdvisor() {
	ConnectNoticeLog();
	ConnectRepairRoutes();
}

} // namespace Torvella::AllodolaSim
