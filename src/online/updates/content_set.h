#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "online/updates/content_updater.h"

/// The files of a content set while it is put together, and the exchange for the one in use. Errors are Italian texts
/// for the player, empty on success.
namespace Torvella::Cloud::ContentSet {

/// A fresh folder with a copy of the set in use: a new set lists only what changes.
std::string Prepare(const std::filesystem::path& staging);
/// Where a file belongs; nothing for a path that would leave the folder.
std::optional<std::filesystem::path> Destination(const std::filesystem::path& staging,
												 const InAppContentUpdater::FileEntry& file);
std::string Verify(const std::filesystem::path& downloaded, const InAppContentUpdater::FileEntry& file);
/// The staged set becomes the one in use; when that breaks off, the old one stays.
std::string Install(const std::filesystem::path& staging, const InAppContentUpdater::Manifest& set);

} // namespace Torvella::Cloud::ContentSet
