#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/files.h"

/// The machine that the game runs on, and what only a phone has. Each phone service is a small interface with a desktop
/// answer; a port or a test sets its own.
namespace Torvella::Engine::Device {

bool IsMobile();  // a phone or tablet
bool IsAndroid(); // replaceable, see `SetPlatform`
enum class Platform { Desktop, Android };
void SetPlatform(Platform platform);

std::string Id(); // stays the same for this machine; from the system, not from the data folder; may be empty
void SetId(std::string_view id); // for a port, and for tests that play another machine
std::string Model();             // "PC" where nothing better is known
std::string AppId();             // the application's identifier
std::string Version();           // of this game, dotted
int MemoryMB();
int CoreCount();

/// Opens http and https addresses in the browser, passed as one argument, never through a shell. False for any other.
bool OpenUrl(std::string_view url);

/// What a phone does for the game. The desktop's answers do nothing and say so.
struct PhoneServices {
	virtual ~PhoneServices() = default;
	virtual void Vibrate(int milliseconds, int amplitude) { (void)milliseconds, (void)amplitude; } // amplitude 1..255
	/// Saves a PNG into the gallery; an error text, empty on success.
	virtual std::string SaveToGallery(ByteView png, std::string_view fileName);
	virtual bool SharePicture(ByteView png, std::string_view text) { return (void)png, (void)text, false; }
	/// Starts installing an application file; an error text, empty on success.
	virtual std::string InstallPackage(const std::filesystem::path& file);
	virtual std::string InstallStatus() { return ""; } // "copia" and a percentage, "conferma", or an error text
};
PhoneServices& Phone();
void SetPhone(std::unique_ptr<PhoneServices> services); // null = the desktop's answers

std::string Clipboard();
void SetClipboard(std::string_view text);
/// The window layer connects the real clipboard; without a window the text is kept in memory.
void SetClipboardSource(std::function<std::string()> read, std::function<void(std::string_view)> write);

} // namespace Torvella::Engine::Device
