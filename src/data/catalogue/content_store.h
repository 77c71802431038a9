#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/engine_words.h"

/// Data texts by path ("Database/parts_database"): downloaded content first, what ships with the game otherwise.
namespace Torvella::ContentStore {

std::filesystem::path Root();
std::filesystem::path ActiveDir();
std::string PlatformFolder();
/// Nothing when neither source has it; also for a path that would leave the content folder.
std::optional<std::string> Text(std::string_view resourcePath);
/// Both, as far as they are there: what does not parse gives way to the next.
std::vector<std::string> Texts(std::string_view resourcePath);
int LocalVersion(); // of the downloaded content; 0 = none

/// A downloaded asset bundle, loaded once a run; null when there is none. Empty until the engine can open bundles.
std::shared_ptr<void> Bundle(std::string_view name);
inline Hook<std::shared_ptr<void>(const std::filesystem::path& file)> LoadBundle{"LoadBundle"};

} // namespace Torvella::ContentStore
