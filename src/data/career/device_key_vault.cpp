/*
 * Makes the two secrets that the keys of careers come from: a passphrase of machine, app and
 * build, and a 32-byte master key from a replaceable provider. The desktop's provider derives the
 * master key from the passphrase, so the same machine and build arrive at the same key again.
 */
#include "data/build_settings.h"
#include "data/career/career_file.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/log.h"

namespace Torvella {

using namespace Engine;

namespace {

constexpr size_t KeyLength = 32;
constexpr std::string_view SealText = CAREER_SEAL_TEXT;
static_assert(SealText.size() == 24, "CAREER_SEAL_TEXT has 24 characters");
constexpr std::string_view UnknownDevice = "senza-numero"; // where the system has no number for the machine

using Provider = std::function<Bytes(const std::filesystem::path& wrappedKey)>;

/// The desktop has no key store.
Bytes DesktopKey(const std::filesystem::path&) {
	return Crypto::Pbkdf2HmacSha256(AsBytes(DeviceKeyVault::Passphrase()), AsBytes("chiave del dispositivo"),
									EncryptedLocalSaveManager::Iterations, KeyLength);
}

struct Vault {
	Provider provider = DesktopKey;
	std::optional<Bytes> key; // once obtained, for the rest of the run
};
Vault& TheVault() {
	static Vault vault;
	return vault;
}

} // namespace

// A provider that raises, or gives a key of another length, leaves `key` empty: the caller gets
// nothing and the next call asks again.
std::optional<Bytes> DeviceKeyVault::GetMasterKey() {
	Vault& vault = TheVault();
	if (vault.key) return vault.key;
	try {
		Bytes key = vault.provider(Files::DataFolder() / "tv_key.bin");
		if (key.size() == KeyLength) vault.key = std::move(key);
	} catch (const std::exception& error) {
		Log::Error(std::string("[KeyVault] Android Keystore non disponibile: ") + error.what());
	}
	return vault.key;
}

std::string DeviceKeyVault::Backend() { return GetMasterKey() ? "Android Keystore" : "legacy"; }

// A change to any part, or to their order, gives other keys, and careers sealed before no longer
// open.
std::string DeviceKeyVault::Passphrase() {
	std::string device = Device::Id();
	if (device.empty() || device == "n/a") device = UnknownDevice;
	return device + "|" + Device::AppId() + "|" + std::string(SealText);
}

// The key held goes with the old provider, else the new one would not be asked.
void DeviceKeyVault::SetProvider(Provider provider) { TheVault() = {std::move(provider), std::nullopt}; }

void DeviceKeyVault::ResetForTests() { TheVault() = {}; }

} // namespace Torvella
