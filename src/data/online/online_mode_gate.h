#pragma once

#include <memory>
#include <string>

#include "data/career/career.h"

namespace Torvella {

/// A service that could keep the career, for that switch. There is none.
struct IOnlineService {
	virtual ~IOnlineService() = default;
	virtual bool IsAvailable() const = 0;
	virtual void Connect(const SavePtr& career, std::function<void(bool)> done) = 0;
	virtual void Disconnect() = 0;
	virtual void PushSave(const SavePtr& career, std::function<void(bool)> done) = 0;
	virtual void PullSave(std::function<void(const SavePtr&)> done) = 0;
};

/// A switch between offline and online mode that nothing uses. The online game goes through `CloudSession` and
/// `CloudApi`.
namespace OfflineOnlineModeGate {
inline bool isOnlineUnlocked = false;
inline Event<bool> ModeChanged; // with the new mode

bool IsOnline();
const std::shared_ptr<IOnlineService>& Service();
void RegisterService(std::shared_ptr<IOnlineService> service);
bool SetOnlineMode(bool online); // false when it was refused
bool CanUseOnlineFeature(const std::string& feature);
} // namespace OfflineOnlineModeGate

} // namespace Torvella
