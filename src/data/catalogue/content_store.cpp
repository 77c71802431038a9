/*
 * Finds data texts, the downloaded content's version and asset bundles, with downloaded content
 * going before what ships with the game. Texts collects the candidates in order of preference, and
 * Text takes the first of them. Whatever was downloaded is looked up below ActiveDir; a failed
 * read of a text there is logged and leaves the shipped one to use.
 */
#include "data/catalogue/content_store.h"

#include <map>

#include "engine/core/device.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"

namespace Torvella {

using namespace Engine;
namespace fs = std::filesystem;

namespace {

/// What of the downloaded content's manifest is read here.
struct InstalledContent {
	int contentVersion = 0;
	RECORD_FIELDS(contentVersion)
};

} // namespace

fs::path ContentStore::Root() { return Files::DataFolder() / "content"; }
fs::path ContentStore::ActiveDir() { return Root() / "active"; }
std::string ContentStore::PlatformFolder() { return Device::IsAndroid() ? "android" : "windows"; }

std::vector<std::string> ContentStore::Texts(std::string_view resourcePath) {
	std::vector<std::string> texts;
	if (!Files::IsSafeRelative(resourcePath)) return texts;
	// Only the downloaded file is handled inside the try: exists and ReadText may throw, and that
	// must not keep the shipped text from being added below.
	try {
		const fs::path downloaded = ActiveDir() / (std::string(resourcePath) + ".json");
		if (fs::exists(downloaded)) texts.push_back(Files::ReadText(downloaded));
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Contenuti] lettura aggiornamento fallita, uso i dati di serie: ") + error.what());
	}
	if (auto own = Resources::Text(resourcePath)) texts.push_back(std::move(*own));
	return texts;
}

std::optional<std::string> ContentStore::Text(std::string_view resourcePath) {
	std::vector<std::string> texts = Texts(resourcePath);
	return texts.empty() ? std::nullopt : std::optional(std::move(texts.front()));
}

int ContentStore::LocalVersion() {
	try {
		InstalledContent content;
		ReadJson(Files::TryReadText(ActiveDir() / "content_version.json").value_or(""), content);
		return content.contentVersion;
	} catch (const JsonError&) {
		return 0;
	}
}

std::shared_ptr<void> ContentStore::Bundle(std::string_view name) {
	static std::map<std::string, std::shared_ptr<void>, std::less<>> bundles;
	if (const auto known = bundles.find(name); known != bundles.end()) return known->second;

	// The entry is made before any check, so a refused name or a missing file is remembered as
	// null and not looked for again in this run. The reference stays valid because std::map
	// doesn't move its entries.
	std::shared_ptr<void>& bundle = bundles[std::string(name)];
	if (!Files::IsSafeRelative(name)) return bundle;
	const fs::path file = ActiveDir() / "bundles" / PlatformFolder() / name;
	std::error_code ignored;
	if (fs::is_regular_file(file, ignored)) bundle = LoadBundle(file);
	return bundle;
}

} // namespace Torvella
