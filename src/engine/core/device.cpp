/*
 * Answers questions about the machine and passes phone services and the clipboard to replaceable
 * back ends. The id, the services and the clipboard each live in a function-local static: the
 * first call builds the default, and the setters change that same object, so later calls see the
 * replacement. Nothing here locks, so the setters must not run while another thread uses the same
 * state.
 */
#include "engine/core/device.h"

#include <algorithm>
#include <thread>

#include "engine/core/crypto.h"
#include "engine/core/log.h"
#include "engine/core/system.h"
#include "engine/core/text.h"

namespace Torvella::Engine {

namespace {

constexpr std::string_view ApplicationId = "com.torvella.allodola";
constexpr std::string_view GameVersion = GAME_VERSION; // of CMakeLists.txt

#ifdef __ANDROID__
Device::Platform platform = Device::Platform::Android;
#else
Device::Platform platform = Device::Platform::Desktop;
#endif

std::string& MachineId() {
	static std::string id = [] {
		const std::string machine = System::MachineNumber();
		// Keyed hashing keeps the raw machine number out of the id, and another ApplicationId
		// would give the same machine another id. The 32 bytes become 64 digits. An unknown
		// machine stays empty, so that such machines don't all share one hash.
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

} // namespace

// Goes through IsAndroid, so one SetPlatform call switches both answers.
bool Device::IsMobile() { return IsAndroid(); }
bool Device::IsAndroid() { return platform == Platform::Android; }
void Device::SetPlatform(Platform newPlatform) { platform = newPlatform; }

std::string Device::Id() { return MachineId(); }
void Device::SetId(std::string_view id) { MachineId() = id; }

std::string Device::Model() {
	const std::string model = System::MachineName();
	return model.empty() ? "PC" : model;
}

std::string Device::AppId() { return std::string(ApplicationId); }
std::string Device::Version() { return std::string(GameVersion); }
int Device::MemoryMB() { return System::MemoryMB(); }
// hardware_concurrency may return 0 when it can't tell.
int Device::CoreCount() { return std::max(1, int(std::thread::hardware_concurrency())); }

bool Device::OpenUrl(std::string_view url) {
	const std::string start = Lower(url.substr(0, 8));
	if (!start.starts_with("http://") && start != "https://") return false;
	if (System::OpenAddress(std::string(url))) return true;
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
	// Never leaves a null pointer, because Phone dereferences without asking. The former services
	// are destroyed here, so a reference kept from Phone must not outlive this call.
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
	// Set both or neither: with a reader alone, Clipboard would not return what SetClipboard keeps
	// in memory.
	TheClipboard().read = std::move(read);
	TheClipboard().write = std::move(write);
}

} // namespace Torvella::Engine
