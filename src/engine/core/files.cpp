#include "engine/core/files.h"

#include <algorithm>

#include "engine/core/clock.h"
#include "engine/core/system.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

fs::path& CurrentDataFolder() {
	static fs::path folder;
	return folder;
}

} // namespace

Bytes Files::ReadBytes(const fs::path& path) {
	Bytes content;
	std::error_code error;
	if (const uintmax_t size = fs::file_size(path, error); !error) content.reserve(size);
	ReadPieces(path, [&](ByteView piece) { content.insert(content.end(), piece.begin(), piece.end()); });
	return content;
}

std::string Files::ReadText(const fs::path& path) {
	std::string text;
	ReadPieces(path, [&](ByteView piece) { text += AsText(piece); });
	if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
	return text;
}

std::optional<Bytes> Files::TryReadBytes(const fs::path& path) {
	try {
		return ReadBytes(path);
	} catch (const FileError&) {
		return std::nullopt;
	}
}

std::optional<std::string> Files::TryReadText(const fs::path& path) {
	try {
		return ReadText(path);
	} catch (const FileError&) {
		return std::nullopt;
	}
}

void Files::WriteWhole(const fs::path& path, ByteView content, Durable durable, Access access) {
	FileWriter writer(path, access);
	writer.Write(content);
	writer.Finish(durable);
}

void Files::WriteWhole(const fs::path& path, std::string_view content, Durable durable) {
	WriteWhole(path, AsBytes(content), durable);
}

fs::path Files::FreeName(const fs::path& path) {
	std::error_code ignored;
	const auto taken = [&](const fs::path& name) { return fs::exists(fs::symlink_status(name, ignored)); };
	if (!taken(path)) return path;

	const std::string stem = path.stem().string() + "_" + Clock::UtcStamp();
	fs::path name = path.parent_path() / (stem + path.extension().string());
	for (int number = 2; taken(name); ++number)
		name = path.parent_path() / (stem + "_" + std::to_string(number) + path.extension().string());
	return name;
}

fs::path Files::SetAside(const fs::path& path) {
	const fs::path name = FreeName(path.string() + ".broken");
	std::error_code error;
	fs::rename(path, name, error);
	return error ? fs::path() : name;
}

const fs::path& Files::DataFolder() {
	fs::path& folder = CurrentDataFolder();
	if (folder.empty()) SetDataFolder(System::DataFolder());
	return folder;
}

void Files::SetDataFolder(const fs::path& folder) {
	std::error_code ignored; // whoever writes into it hears why it can't be made
	CurrentDataFolder() = fs::absolute(folder, ignored);
	fs::create_directories(folder, ignored);
}

bool Files::IsSafeRelative(std::string_view path) {
	constexpr std::string_view Refused("\\:\0", 3);
	if (path.empty() || path.front() == '/' || path.find_first_of(Refused) != path.npos) return false;
	for (size_t start = 0; start <= path.size();) {
		const size_t end = std::min(path.find('/', start), path.size());
		if (path.substr(start, end - start) == "..") return false;
		start = end + 1;
	}
	return true;
}

} // namespace Torvella::Engine
