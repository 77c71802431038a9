#include "engine/core/files.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <system_error>

#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

#include "engine/core/clock.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const char* what, const fs::path& path, int error = errno) {
	throw FileError(std::string(what) + " " + path.string() + ": " + std::generic_category().message(error));
}

/// An open file that closes itself.
struct OpenFile {
	int number;
	explicit OpenFile(int number) : number(number) {}
	OpenFile(const OpenFile&) = delete;
	~OpenFile() {
		if (number >= 0) close(number);
	}
};

/// A folder's list of names reaches the disk only when the folder itself is flushed.
void FlushFolder(const fs::path& folder) {
	const OpenFile file(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
	if (file.number >= 0) fsync(file.number);
}

fs::path HomeFolder() {
	if (const char* home = std::getenv("HOME"); home && home[0] == '/') return home;
	if (const passwd* user = getpwuid(getuid()); user && user->pw_dir) return user->pw_dir;
	return fs::temp_directory_path();
}

fs::path UsualDataFolder() {
	const char* shared = std::getenv("XDG_DATA_HOME");
	return (shared && shared[0] == '/' ? fs::path(shared) : HomeFolder() / ".local/share") / "allodola";
}

fs::path& CurrentDataFolder() {
	static fs::path folder;
	return folder;
}

} // namespace

void Files::ReadPieces(const fs::path& path, const std::function<void(ByteView piece)>& take) {
	const OpenFile file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
	if (file.number < 0) Fail("Can't open", path);
	Bytes buffer(64 * 1024);
	while (true) {
		const ssize_t count = read(file.number, buffer.data(), buffer.size());
		if (count < 0 && errno == EINTR) continue;
		if (count < 0) Fail("Can't read", path);
		if (count == 0) return;
		take(ByteView(buffer).first(size_t(count)));
	}
}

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
	if (folder.empty()) SetDataFolder(UsualDataFolder());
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

FileWriter::FileWriter(fs::path target, Files::Access access) : path(std::move(target)) {
	std::error_code error;
	if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
	if (error) Fail("Can't make the folder of", path, error.value());

	// Process and count in the name: two writers of the same file never mix their pieces.
	static std::atomic<int> count = 0;
	beside = path;
	beside += "." + std::to_string(getpid()) + "_" + std::to_string(++count) + ".tmp";
	const mode_t mode = access == Files::Access::Private ? 0600 : 0666;
	file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, mode);
	if (file < 0) Fail("Can't write", path);
}

FileWriter::~FileWriter() {
	if (file >= 0) close(file);
	if (!beside.empty()) unlink(beside.c_str());
}

void FileWriter::Write(ByteView piece) {
	while (!piece.empty()) {
		const ssize_t count = write(file, piece.data(), piece.size());
		if (count < 0 && errno == EINTR) continue;
		if (count < 0) Fail("Can't write", path);
		piece = piece.subspan(size_t(count));
	}
}

void FileWriter::Finish(Files::Durable durable) {
	if (durable == Files::Durable::Yes && fsync(file) != 0) Fail("Can't write", path);
	if (close(std::exchange(file, -1)) != 0) Fail("Can't write", path); // some disks report being full only here
	if (rename(beside.c_str(), path.c_str()) != 0) Fail("Can't replace", path);
	beside.clear();
	if (durable == Files::Durable::Yes) FlushFolder(path.has_parent_path() ? path.parent_path() : ".");
}

} // namespace Torvella::Engine
