/*
 * Holds one mode flag and one registered service, both behind TheGate, and lets the mode change
 * only through SetOnlineMode. That checks the request and leaves the change itself to Switch.
 */
#include "data/online/online_mode_gate.h"

#include "engine/core/log.h"

namespace Torvella {

using Engine::Log::Info;

namespace {
struct Gate {
	bool online = false;
	std::shared_ptr<IOnlineService> service;
};
Gate& TheGate() {
	static Gate gate;
	return gate;
}

// Does nothing when the mode stays the same. The flag is set before the service and the listeners
// are called, so they already see the new mode in IsOnline.
void Switch(bool online) {
	Gate& gate = TheGate();
	if (gate.online == online) return;
	gate.online = online;
	if (!online && gate.service) gate.service->Disconnect();
	OfflineOnlineModeGate::ModeChanged(online);
}
} // namespace

bool OfflineOnlineModeGate::IsOnline() { return TheGate().online; }
const std::shared_ptr<IOnlineService>& OfflineOnlineModeGate::Service() { return TheGate().service; }
void OfflineOnlineModeGate::RegisterService(std::shared_ptr<IOnlineService> service) {
	TheGate().service = std::move(service);
}

bool OfflineOnlineModeGate::SetOnlineMode(bool online) {
	if (online && !isOnlineUnlocked) {
		Info("[Gate] Online non disponibile in Fase 1 (offline-first).");
		return false;
	}
	// Both checks concern going online alone; going offline is never refused.
	if (online && (!Service() || !Service()->IsAvailable())) {
		Info("[Gate] Nessun servizio online registrato.");
		return false;
	}
	Switch(online);
	return true;
}

bool OfflineOnlineModeGate::CanUseOnlineFeature(const std::string& feature) {
	if (!IsOnline()) Info("[Gate] '" + feature + "' richiede modalita' Online (Fase 2).");
	return IsOnline();
}

} // namespace Torvella
