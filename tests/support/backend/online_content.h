/*
 * Gives a test its own temporary content folder of links to the usual content, configured by the
 * back end, and points the game at it until destruction.
 */
#pragma once

#include <filesystem>

#include <stdlib.h>

#include "data/online/cloud_api.h"
#include "engine/core/resources.h"
#include "support/backend/back_end.h"

namespace Torvella::Tests {

/// The game's content with a "cloud_config" that points to a back end of one's own.
class OnlineContent {
public:
	explicit OnlineContent(const BackEnd& backEnd) {
		std::string name = (std::filesystem::temp_directory_path() / "allodola-content-XXXXXX").string();
		folder = mkdtemp(name.data());
		for (const auto& entry : std::filesystem::directory_iterator(usual))
			std::filesystem::create_symlink(entry.path(), folder / entry.path().filename());
		backEnd.Configure(folder);
		Engine::Resources::SetFolder(folder);
	}
	~OnlineContent() {
		Engine::Resources::SetFolder(usual);
		// Removes the links themselves, not what they point to, so the usual content survives.
		std::filesystem::remove_all(folder);
		Cloud::CloudConfig::Forget();
	}
	OnlineContent(const OnlineContent&) = delete;

private:
	// Absolute, because a relative link target would be resolved from the temporary folder.
	const std::filesystem::path usual = std::filesystem::absolute(Engine::Resources::Folder());
	std::filesystem::path folder;
};

} // namespace Torvella::Tests
