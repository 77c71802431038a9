#pragma once

#include "engine/core/device.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

/// In the browser. When none opens, the address is on the clipboard and the player reads so.
inline void OpenWebPage(const std::string& url) {
	if (Engine::Device::OpenUrl(url)) return;
	Engine::Device::SetClipboard(url);
	AllodolaSim::CloudUI::Toast("Il browser non si apre: indirizzo copiato, incollalo lì.", 5);
}

} // namespace Torvella::Cloud
