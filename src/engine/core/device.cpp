#include "engine/core/device.h"

#include <algorithm>
#include <thread>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/crypto.h"
#include "engine/core/log.h"
#include "engine/core/text.h"

extern char** environ;

namespace Torvella::Engine {

namespace {

constexpr std::string_view ApplicationId = "com.torvella.allodola";
constexpr std::string_view GameVersion = "1.0.0";

#ifdef __ANDROID__
Device::Platform platform = Device::Platform::Android;
#else
Device::Platform platform = Device::Platform::Desktop;
#endif

/// A short text of the system's, without the line's end; empty when there is none.
std::string SystemText(const char* path) { return std::string(Trim(Files::TryReadText(path).value_or(""))); }

/// The system's number of this machine: 32 hexadecimal digits. It is to stay on the machine, so only a hash of it with
/// the game's name is ever used.
std::string MachineNumber() {
	for (const char* path : {"/etc/machine-id", "/var/lib/dbus/machine-id"}) {
		const std::string number = SystemText(path);
		if (number.size() == 32 && number.find_first_not_of("0123456789abcdef") == number.npos) return number;
	}
	return "";
}

std::string& MachineId() {
	static std::string id = [] {
		const std::string machine = MachineNumber();
		return machine.empty() ? "" : Crypto::Hex(Crypto::HmacSha256(AsBytes(machine), AsBytes(ApplicationId)));
	}();
	return id;
}

std::unique_ptr<Device::PhoneServices>& Services() {
	static auto services = std::make_unique<Device::PhoneServices>();
	return services;
}

struct ClipboardState {
	std::string text; // without a window
	std::function<std::string()> read;
	std::function<void(std::string_view)> write;
};
ClipboardState& TheClipboard() {
	static ClipboardState clipboard;
	return clipboard;
}

/// Starts a program with one argument and lets it run on by itself.
bool Start(const char* program, std::string argument) {
	// Ended ones of earlier calls are collected here; the last one costs nothing but its number.
	static std::vector<pid_t> started;
	std::erase_if(started, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });

	posix_spawnattr_t attributes;
	posix_spawnattr_init(&attributes);
	posix_spawnattr_setflags(&attributes,
							 POSIX_SPAWN_SETPGROUP); // Ctrl+C in the terminal ends the game, not the browser
	std::string name = program;
	char* const arguments[] = {name.data(), argument.data(), nullptr};
	pid_t process = 0;
	const int error = posix_spawnp(&process, program, nullptr, &attributes, arguments, environ);
	posix_spawnattr_destroy(&attributes);
	if (error == 0) started.push_back(process);
	return error == 0;
}

} // namespace

bool Device::IsMobile() { return IsAndroid(); }
bool Device::IsAndroid() { return platform == Platform::Android; }
void Device::SetPlatform(Platform newPlatform) { platform = newPlatform; }

std::string Device::Id() { return MachineId(); }
void Device::SetId(std::string_view id) { MachineId() = id; }

std::string Device::Model() {
	const std::string model = SystemText("/sys/class/dmi/id/product_name");
	return model.empty() ? "PC" : model;
}

std::string Device::AppId() { return std::string(ApplicationId); }
std::string Device::Version() { return std::string(GameVersion); }
int Device::MemoryMB() { return int(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) / (1024 * 1024)); }
int Device::CoreCount() { return std::max(1, int(std::thread::hardware_concurrency())); }

bool Device::OpenUrl(std::string_view url) {
	const std::string start = Lower(url.substr(0, 8));
	if (!start.starts_with("http://") && start != "https://") return false;
	if (Start("xdg-open", std::string(url))) return true;
	Log::Warning("[Sistema] No browser could be opened");
	return false;
}

std::string Device::PhoneServices::SaveToGallery(ByteView, std::string_view) {
	return "nessuna galleria su questo sistema";
}

std::string Device::PhoneServices::InstallPackage(const std::filesystem::path&) {
	return "nessun programma di installazione su questo sistema";
}

Device::PhoneServices& Device::Phone() { return *Services(); }

void Device::SetPhone(std::unique_ptr<PhoneServices> services) {
	Services() = services ? std::move(services) : std::make_unique<PhoneServices>();
}

std::string Device::Clipboard() {
	const ClipboardState& clipboard = TheClipboard();
	return clipboard.read ? clipboard.read() : clipboard.text;
}

void Device::SetClipboard(std::string_view text) {
	ClipboardState& clipboard = TheClipboard();
	if (clipboard.write)
		clipboard.write(text);
	else
		clipboard.text = text;
}

void Device::SetClipboardSource(std::function<std::string()> read, std::function<void(std::string_view)> write) {
	TheClipboard().read = std::move(read);
	TheClipboard().write = std::move(write);
}

} // namespace Torvella::Engine
