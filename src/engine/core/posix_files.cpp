// Files as a POSIX system reads and writes them.

#include <atomic>
#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <unistd.h>

#include "engine/core/file_moves.h"
#include "engine/core/file_trouble.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

FileTrouble::Cause CauseOf(int error) {
	switch (error) {
	case ENOENT:
	case ENOTDIR:
		return FileTrouble::Cause::Gone;
	case EBUSY:
	case EMFILE:
	case ENFILE:
		return FileTrouble::Cause::Held;
	case ENOSPC:
	case EDQUOT:
	case EFBIG:
		return FileTrouble::Cause::DiskFull;
	case EACCES:
	case EPERM:
	case EROFS:
		return FileTrouble::Cause::Forbidden;
	default:
		return FileTrouble::Cause::Other;
	}
}

// The default argument reads errno at the call, before building the message can change it.
[[noreturn]] void Fail(const char* what, const fs::path& path, int error = errno) {
	throw FileTrouble(std::string(what) + " " + path.string() + ": " + std::generic_category().message(error),
					  CauseOf(error));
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
	// Failure is ignored here: the rename has already taken place when `Finish` calls this.
	const OpenFile file(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
	if (file.number >= 0) fsync(file.number);
}

} // namespace

// Hands over pieces of at most 64 KiB: full reads split 150000 bytes into 65536, 65536 and 18928.
// All share one buffer, so a piece holds its content only until `take` returns.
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

void Files::Move(const fs::path& from, const fs::path& to) {
	// An existing target is replaced in one step, but only within one file system; across two,
	// rename fails.
	if (rename(from.c_str(), to.c_str()) != 0) Fail("Can't replace", to);
}

FileWriter::FileWriter(fs::path target, Files::Access access) : path(std::move(target)) {
	std::error_code error;
	if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
	// The error code is passed on because this call reports through it, not through errno.
	if (error) Fail("Can't make the folder of", path, error.value());

	// Process and count in the name: two writers of the same file never mix their pieces.
	static std::atomic<int> count = 0;
	// Standing in the target's folder keeps the later rename within one file system. In process
	// 812 the first writer of "a.json" gets "a.json.812_1.tmp".
	beside = path;
	beside += "." + std::to_string(getpid()) + "_" + std::to_string(++count) + ".tmp";
	const mode_t mode = access == Files::Access::Private ? 0600 : 0666;
	file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, mode);
	if (file < 0) Fail("Can't write", path);
}

FileWriter::~FileWriter() {
	if (file >= 0) close(file);
	// A name still set means `Finish` did not complete: the partial file goes, and the target
	// keeps its old content.
	if (!beside.empty()) unlink(beside.c_str());
}

void FileWriter::Write(ByteView piece) {
	while (!piece.empty()) {
		const ssize_t count = write(file, piece.data(), piece.size());
		if (count < 0 && errno == EINTR) continue;
		if (count < 0) Fail("Can't write", path);
		// A write may accept less than asked: after 60 of 100 bytes, the loop goes on with the
		// other 40.
		piece = piece.subspan(size_t(count));
	}
}

void FileWriter::Finish(Files::Durable durable) {
	// The content must reach the disk before the rename, or a crash could leave the target's name
	// on incomplete data.
	if (durable == Files::Durable::Yes && fsync(file) != 0) Fail("Can't write", path);
	// `file` becomes -1 before the result is checked, so the destructor doesn't close the number
	// again when this throws.
	if (close(std::exchange(file, -1)) != 0) Fail("Can't write", path); // some disks report being full only here
	Files::Move(beside, path);
	beside.clear();
	if (durable == Files::Durable::Yes) FlushFolder(path.has_parent_path() ? path.parent_path() : ".");
}

} // namespace Torvella::Engine
