#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Torvella::Engine {

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

inline ByteView AsBytes(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }
inline std::string_view AsText(ByteView bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

/// What went wrong with which file, in words for the log.
struct FileError : std::runtime_error {
	using std::runtime_error::runtime_error;
};

/// Files and folders. For anything that is not here, std::filesystem.
namespace Files {

Bytes ReadBytes(const std::filesystem::path& path);      // raises FileError
std::string ReadText(const std::filesystem::path& path); // raises FileError; a byte order mark is dropped
/// Hands a file of any size to `take`, piece by piece; usable from any thread. Raises FileError.
void ReadPieces(const std::filesystem::path& path, const std::function<void(ByteView piece)>& take);
std::optional<Bytes> TryReadBytes(const std::filesystem::path& path);      // nothing when there is no readable file
std::optional<std::string> TryReadText(const std::filesystem::path& path); // nothing when there is no readable file

enum class Durable {
	No, // survives the end of the process, not a power cut; quick
	Yes // waits for the disk
};
enum class Access {
	Usual,
	Private // only this user can read it
};
/// Writes beside the file and renames into place: the file holds either its old content or the new, never half. Makes
/// missing folders. Raises FileError with the old file untouched.
void WriteWhole(const std::filesystem::path& path, ByteView content, Durable durable = Durable::No,
				Access access = Access::Usual);
void WriteWhole(const std::filesystem::path& path, std::string_view content, Durable durable = Durable::No);

/// A name beside `path` that is free: `path` itself, else with a time and, if need be, a number before the extension.
std::filesystem::path FreeName(const std::filesystem::path& path);
/// Moves a file that can't be used to "NAME.broken", or a free name like it, so that nothing is lost when a new one is
/// written. Its new name; empty when it could not be moved.
std::filesystem::path SetAside(const std::filesystem::path& path);

/// The player's data folder: the platform's usual one until the embedding program sets another. Made on first use.
const std::filesystem::path& DataFolder();
void SetDataFolder(const std::filesystem::path& folder);

/// True for a relative path that stays in its folder: no "..", no leading '/', no backslash, no colon, not empty.
bool IsSafeRelative(std::string_view path);

} // namespace Files

/// `Files::WriteWhole` piece by piece, for what is too large for memory: grows beside the file and takes its place in
/// `Finish`. When it is destroyed without that, nothing of it remains. Everything raises FileError.
class FileWriter {
public:
	explicit FileWriter(std::filesystem::path path, Files::Access access = Files::Access::Usual);
	FileWriter(const FileWriter&) = delete;
	FileWriter& operator=(const FileWriter&) = delete;
	~FileWriter();

	void Write(ByteView piece);
	void Finish(Files::Durable durable = Files::Durable::No);

private:
	std::filesystem::path path, beside;
	int file = -1;
};

} // namespace Torvella::Engine
