/*
 * Turns paths without extension into files below one content folder, and hands out loaded
 * resources that their users share. Text and binary reads go through `Find`; typed loads go to the
 * loader registered for the type, which has to be there first. Everything rests on one
 * process-wide state without a lock.
 */
#include "engine/core/resources.h"

#include <map>

#include "engine/core/system.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

struct State {
	fs::path folder;
	std::map<std::type_index, Resources::Detail::AnyLoader> loaders;
	// Weak, so the last holder frees the resource. The type is part of the key, as one path may be
	// loaded as several types.
	std::map<std::pair<std::type_index, std::string>, std::weak_ptr<void>, std::less<>> loaded;
};
State& Shared() {
	static State state;
	return state;
}

/// Tools stand one folder deeper than the game.
fs::path FolderBesideProgram() {
	std::error_code error;
	const fs::path beside = System::ProgramFolder() / "content";
	// From /game/tools/content to /game/content.
	const fs::path above = beside.parent_path().parent_path() / "content";
	// `beside` also wins when neither exists; lookups then find nothing.
	return !fs::is_directory(beside, error) && fs::is_directory(above, error) ? above : beside;
}

} // namespace

const fs::path& Resources::Folder() {
	fs::path& folder = Shared().folder;
	if (folder.empty()) folder = FolderBesideProgram();
	return folder;
}

void Resources::SetFolder(const fs::path& folder) {
	Shared().folder = folder;
	// Otherwise paths loaded before would go on giving resources of the old folder. The loaders
	// stay.
	Shared().loaded.clear();
}

std::optional<fs::path> Resources::Find(std::string_view path, std::initializer_list<std::string_view> extensions) {
	if (!Files::IsSafeRelative(path)) return std::nullopt;
	for (std::string_view extension : extensions) {
		const fs::path file = Folder() / (std::string(path) + std::string(extension));
		std::error_code ignored;
		if (fs::is_regular_file(file, ignored)) return file;
	}
	return std::nullopt;
}

std::optional<std::string> Resources::Text(std::string_view path) {
	// The first file found decides: a .json that can't be read does not fall back to .txt.
	const auto file = Find(path, {".json", ".txt"});
	return file ? Files::TryReadText(*file) : std::nullopt;
}

std::optional<Bytes> Resources::Binary(std::string_view path) {
	const auto file = Find(path, {".bytes"});
	return file ? Files::TryReadBytes(*file) : std::nullopt;
}

std::shared_ptr<void> Resources::Detail::Load(std::type_index type, std::string_view path) {
	State& state = Shared();
	const auto loader = state.loaders.find(type);
	if (loader == state.loaders.end() || !loader->second || !Files::IsSafeRelative(path)) return nullptr;

	const std::pair key(type, std::string(path));
	if (const auto known = state.loaded.find(key); known != state.loaded.end())
		if (auto resource = known->second.lock()) return resource;
	// A failed load isn't remembered, so the next call tries again.
	auto resource = loader->second(path); // may load others meanwhile
	if (resource) state.loaded[key] = resource;
	return resource;
}

void Resources::Detail::SetLoader(std::type_index type, AnyLoader loader) {
	Shared().loaders[type] = std::move(loader);
}

} // namespace Torvella::Engine
