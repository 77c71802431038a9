/*
 * Ties the online part to the rest of the game. ConnectOnline puts online functions into the hooks
 * of the save, race and workshop code, which can so call them without including them; BootOnline
 * starts the services, and ForgetOnline resets the online modules one after the other.
 */
#include "online/connect.h"

#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "online/account/cloud_auth_screen.h"
#include "online/challenges/duel_context.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/sell_dialog.h"
#include "online/support/agent_watchdog.h"
#include "online/updates/content_updater.h"
#include "online/updates/update_checker.h"
#include "online/wallet/cloud_wallet.h"
#include "racing/race/race_results.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::Cloud {

void ConnectOnline() {
	SaveGameSystem::NotifySaved.Set(GarageCloudSync::NotifySaved);
	WorkshopSaveSystem::ReportToWallet.Set(CloudWallet::Report);
	AllodolaSim::RaceHooks::WalletActive.Set(CloudWallet::Active);
	AllodolaSim::RaceHooks::IsDuel.Set(DuelContext::Holds);
	AllodolaSim::RaceHooks::FinishDuel.Set(DuelContext::Finish);
	AllodolaSim::InventoryUI::SellItemDialog.Set(SellItemDialog::Show);
	// The hook hands over a reference and MakeSyncTap takes a pointer, hence the lambda between
	// them.
	AllodolaSim::WorkshopHooks::MakeWalletTap.Set([](Engine::Text& money) { CloudWallet::MakeSyncTap(&money); });
}

void BootOnline() {
	CloudWallet::Boot();
	AgentWatchdogClient::Boot();
}

// Does not itself unset the hooks of ConnectOnline.
void ForgetOnline() {
	CloudConfig::Forget();
	CloudSession::Forget();
	CloudAuthScreen::Forget();
	CloudWallet::Forget();
	GarageCloudSync::Forget();
	InAppContentUpdater::Forget();
	UpdateChecker::Forget();
	DuelContext::Forget();
}

} // namespace Torvella::Cloud
