#include "engine/core/preferences.h"

#include <cfloat>
#include <charconv>
#include <climits>
#include <cmath>

#include <nlohmann/json.hpp>

#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/file_trouble.h"
#include "engine/core/log.h"

namespace Torvella::Engine {

namespace {

using Json = nlohmann::json;
namespace fs = std::filesystem;

/// The parser refuses the whole text for one number that no double can hold, like 1e999: null takes its place.
void DropEndlessNumbers(std::string& text) {
	bool quoted = false;
	for (size_t at = 0; at < text.size(); ++at) {
		if (text[at] == '"') quoted = !quoted;
		if (quoted) {
			at += text[at] == '\\';
		} else if (text[at] == '-' || (text[at] >= '0' && text[at] <= '9')) {
			double value = 0;
			const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), value);
			const size_t length = size_t(end - text.data()) - at;
			if (error == std::errc::result_out_of_range)
				text.replace(at, length, "null");
			else if (length > 0)
				at += length - 1;
		}
	}
}

/// An object of values by key; nothing for any other text. Lists, objects and null in it are none of ours and are left
/// out.
std::optional<Json> ParseValues(std::string text) {
	DropEndlessNumbers(text);
	const auto isOurs = [](int depth, Json::parse_event_t event, const Json&) {
		return depth == 0 || (event != Json::parse_event_t::object_start && event != Json::parse_event_t::array_start);
	};
	Json values = Json::parse(text, isOurs, false);
	if (!values.is_object()) return std::nullopt;
	std::erase_if(values.get_ref<Json::object_t&>(), // the parser leaves their keys
				  [](const auto& entry) { return entry.second.is_null() || entry.second.is_discarded(); });
	return values;
}

std::string AsJsonText(const Json& values) { return values.dump(1, '\t', false, Json::error_handler_t::replace); }

struct Settings {
	fs::path file;
	Json values = Json::object();
	bool loaded = false;
	bool changed = false; // since the last write
	bool unread = false;  // another program held the file; it is read before anything is written
};

/// Takes over what the file holds, except where something was set meanwhile.
void Read(Settings& settings) {
	const Files::Reading file = Files::Read(settings.file);
	settings.unread = file.result == file.Held;
	if (!file.problem.empty()) Log::Warning("[Preferenze] " + file.problem);
	if (file.result == file.Held || file.result == file.Gone) return;
	if (auto values = ParseValues(std::string(AsText(file.content)))) {
		values->update(settings.values);
		settings.values = std::move(*values);
	} else {
		Log::Warning("[Preferenze] " + settings.file.string() + " can't be read and is kept as \"" +
					 Files::SetAside(settings.file).string() + "\"");
	}
}

/// The settings, read on first use.
Settings& Loaded() {
	static Settings settings;
	if (settings.loaded) return settings;
	settings = {.file = Files::DataFolder() / "preferences.json", .loaded = true};
	Read(settings);
	return settings;
}

const Json* Find(std::string_view key) {
	const Json& values = Loaded().values;
	const auto found = values.find(key);
	return found == values.end() ? nullptr : &*found;
}

void Store(std::string_view key, Json value) {
	Settings& settings = Loaded();
	Json& stored = settings.values[std::string(key)];
	if (stored.type() == value.type() && stored == value) return;
	stored = std::move(value);
	settings.changed = true;
}

/// The double whose text is as short as the float's: 0.1f is stored as 0.1, not as 0.10000000149.
double ShortDouble(float value) {
	char text[32];
	const char* end = std::to_chars(text, text + sizeof text, value).ptr;
	double wide = 0;
	std::from_chars(text, end, wide);
	return wide;
}

} // namespace

int Preferences::Int(std::string_view key, int otherwise) {
	const Json* value = Find(key);
	if (!value || !value->is_number_integer()) return otherwise;
	const double number = value->get<double>(); // holds every int, and tells what is none
	return number >= INT_MIN && number <= INT_MAX ? int(number) : otherwise;
}

float Preferences::Float(std::string_view key, float otherwise) {
	const Json* value = Find(key);
	if (!value || !value->is_number_float()) return otherwise;
	const double number = value->get<double>();
	return std::abs(number) <= FLT_MAX ? float(number) : otherwise;
}

std::string Preferences::Text(std::string_view key, std::string_view otherwise) {
	const Json* value = Find(key);
	return value && value->is_string() ? value->get<std::string>() : std::string(otherwise);
}

void Preferences::SetInt(std::string_view key, int value) { Store(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Store(key, ShortDouble(value)); }
void Preferences::SetText(std::string_view key, std::string_view value) { Store(key, std::string(value)); }
bool Preferences::Has(std::string_view key) { return Find(key) != nullptr; }

void Preferences::Delete(std::string_view key) {
	Settings& settings = Loaded();
	if (settings.values.erase(std::string(key)) > 0) settings.changed = true;
}

bool Preferences::Flush() {
	Settings& settings = Loaded();
	if (!settings.changed) return true;
	if (settings.unread) Read(settings);
	if (settings.unread) return false;
	try {
		Files::WriteWhole(settings.file, AsJsonText(settings.values));
	} catch (const FileError& error) {
		Log::Error(std::string("[Preferenze] ") + error.what());
		return false;
	}
	settings.changed = false;
	return true;
}

void Preferences::Reload() { Loaded().loaded = false; }

// Secrets. The file is a start vector, the encrypted values, and an HMAC of both. Its keys come from random bytes in a
// file of their own and from the machine's identity, so that a copied data folder does not open elsewhere.

namespace {

constexpr size_t KeySize = 32, IvSize = 16, MacSize = 32; // bytes

fs::path SecretsFile() { return Files::DataFolder() / "secrets.bin"; }

struct SecretKeys {
	Crypto::Digest encryption, mac;
};

/// Raises FileError when there is a key that can't be read: a new one in its place would lose every secret.
SecretKeys Keys() {
	const fs::path file = Files::DataFolder() / "secrets.key";
	Bytes random;
	if (fs::exists(file)) random = Files::ReadBytes(file);
	if (random.size() != KeySize) {
		random = Crypto::RandomBytes(KeySize);
		Files::WriteWhole(file, random, Files::Durable::Yes, Files::Access::Private);
	}
	const std::string device = Device::AppId() + "/" + Device::Id();
	return {Crypto::HmacSha256(random, AsBytes("encryption/" + device)),
			Crypto::HmacSha256(random, AsBytes("mac/" + device))};
}

/// The stored secrets; none when the file is missing, damaged or from another machine.
Json OpenSecrets(const SecretKeys& keys) {
	const auto file = Files::TryReadBytes(SecretsFile());
	if (!file || file->size() < IvSize + MacSize) return Json::object();
	const ByteView sealed = ByteView(*file).first(file->size() - MacSize);
	if (!Crypto::SameBytes(Crypto::HmacSha256(keys.mac, sealed), ByteView(*file).last(MacSize))) return Json::object();
	const auto plain = Crypto::DecryptAes(keys.encryption, sealed.first(IvSize), sealed.subspan(IvSize));
	return (plain ? ParseValues(std::string(AsText(*plain))) : std::nullopt).value_or(Json::object());
}

void StoreSecrets(const SecretKeys& keys, const Json& secrets) {
	Bytes file = Crypto::RandomBytes(IvSize);
	const Bytes sealed = Crypto::EncryptAes(keys.encryption, file, AsBytes(AsJsonText(secrets)));
	file.insert(file.end(), sealed.begin(), sealed.end());
	const Crypto::Digest mac = Crypto::HmacSha256(keys.mac, file);
	file.insert(file.end(), mac.begin(), mac.end());
	Files::WriteWhole(SecretsFile(), file, Files::Durable::Yes, Files::Access::Private);
}

/// Runs `change(secrets)` on the stored secrets and stores them again.
template <class Change>
bool ChangeSecrets(const Change& change) {
	try {
		const SecretKeys keys = Keys();
		Json secrets = OpenSecrets(keys);
		change(secrets);
		StoreSecrets(keys, secrets);
		return true;
	} catch (const std::exception& error) {
		Log::Error(std::string("[Preferenze] The protected storage can't be written: ") + error.what());
		return false;
	}
}

} // namespace

std::string Secrets::Get(std::string_view key) {
	std::error_code ignored;
	if (!fs::exists(SecretsFile(), ignored)) return "";
	try {
		const Json secrets = OpenSecrets(Keys());
		return secrets.value(std::string(key), "");
	} catch (const std::exception& error) {
		Log::Error(std::string("[Preferenze] The protected storage can't be opened: ") + error.what());
		return "";
	}
}

bool Secrets::Set(std::string_view key, std::string_view secret) {
	return ChangeSecrets([&](Json& secrets) { secrets[std::string(key)] = std::string(secret); });
}

void Secrets::Delete(std::string_view key) {
	std::error_code ignored;
	if (!fs::exists(SecretsFile(), ignored)) return;
	ChangeSecrets([&](Json& secrets) { secrets.erase(std::string(key)); });
}

} // namespace Torvella::Engine
