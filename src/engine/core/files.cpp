/*
 * Builds whole-file reading and writing, free names and the data folder on ReadPieces, FileWriter
 * and Move. The raising calls do the work; the Try versions turn a FileError into an empty answer,
 * and Read sorts it by cause. The data folder is one shared path, filled on first use unless
 * SetDataFolder came earlier.
 */
#include "engine/core/files.h"

#include <algorithm>

#include "engine/core/clock.h"
#include "engine/core/file_moves.h"
#include "engine/core/file_trouble.h"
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
	// The size only saves reallocations: if it can't be had, or the file changes meanwhile, the
	// pieces still decide the content.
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

Files::Reading Files::Read(const fs::path& path) {
	try {
		return {.content = ReadBytes(path), .problem = {}};
	} catch (const FileTrouble& error) {
		if (error.cause == FileTrouble::Cause::Gone) return {Reading::Gone, {}, {}};
		// Held may pass, so the caller can try again later; every cause besides Gone and Held
		// counts as refused.
		return {error.cause == FileTrouble::Cause::Held ? Reading::Held : Reading::Refused, {}, error.what()};
	}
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
	// If Write or Finish raises, the writer's destructor removes the unfinished file.
	FileWriter writer(path, access);
	writer.Write(content);
	writer.Finish(durable);
}

void Files::WriteWhole(const fs::path& path, std::string_view content, Durable durable) {
	WriteWhole(path, AsBytes(content), durable);
}

bool Files::TryMove(const fs::path& from, const fs::path& to) {
	try {
		Move(from, to);
		return true;
	} catch (const FileError&) {
		return false;
	}
}

fs::path Files::FreeName(const fs::path& path) {
	std::error_code ignored;
	// Looks at a link itself, so a link whose target is gone still counts as taken.
	const auto taken = [&](const fs::path& name) { return fs::exists(fs::symlink_status(name, ignored)); };
	if (!taken(path)) return path;

	const auto with = [&](const std::string& addition) {
		fs::path name = path.parent_path() / path.stem();
		name += addition;
		return name += path.extension();
	};
	const std::string stamp = "_" + Clock::UtcStamp();
	fs::path name = with(stamp);
	// For "a.txt" the tries are "a_STAMP.txt", then "a_STAMP_2.txt", "a_STAMP_3.txt" and so on.
	// The name is not reserved: another program could take it before the caller does.
	for (int number = 2; taken(name); ++number) name = with(stamp + "_" + std::to_string(number));
	return name;
}

fs::path Files::SetAside(const fs::path& path) {
	fs::path name = path;
	// ".broken" is appended, not swapped in: "a.json" becomes "a.json.broken", or
	// "a.json_STAMP.broken" if that is taken.
	name = FreeName(name += ".broken");
	return TryMove(path, name) ? name : fs::path();
}

const fs::path& Files::DataFolder() {
	fs::path& folder = CurrentDataFolder();
	// SetDataFolder assigns the very path that `folder` refers to, so it is filled when the call
	// returns.
	if (folder.empty()) SetDataFolder(System::DataFolder());
	return folder;
}

void Files::SetDataFolder(const fs::path& folder) {
	std::error_code ignored; // whoever writes into it hears why it can't be made
	CurrentDataFolder() = fs::absolute(folder, ignored);
	fs::create_directories(folder, ignored);
}

bool Files::IsSafeRelative(std::string_view path) {
	// The explicit length keeps the null character in the set; without it the text would end
	// before it.
	constexpr std::string_view Refused("\\:\0", 3);
	if (path.empty() || path.front() == '/' || path.find_first_of(Refused) != path.npos) return false;
	for (size_t start = 0; start <= path.size();) {
		const size_t end = std::min(path.find('/', start), path.size());
		// Compares whole parts between slashes: "a/../b" is refused, "a..b/c" passes.
		if (path.substr(start, end - start) == "..") return false;
		start = end + 1;
	}
	return true;
}

} // namespace Torvella::Engine
