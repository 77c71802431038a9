// Files as Windows reads and writes them.

#include <atomic>

#include <fcntl.h>
#include <io.h>
#include <windows.h>

#include "engine/core/file_moves.h"
#include "engine/core/file_trouble.h"
#include "engine/core/text.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

std::string Reason(DWORD error) {
	char16_t text[300];
	const DWORD length = FormatMessageW(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0,
										reinterpret_cast<wchar_t*>(text), std::size(text), nullptr);
	return length ? std::string(Trim(FromUtf16({text, length}))) : "error " + std::to_string(error);
}

FileTrouble::Cause CauseOf(DWORD error) {
	switch (error) {
	case ERROR_FILE_NOT_FOUND:
	case ERROR_PATH_NOT_FOUND:
		return FileTrouble::Cause::Gone;
	case ERROR_SHARING_VIOLATION:
	case ERROR_LOCK_VIOLATION:
		return FileTrouble::Cause::Held;
	case ERROR_DISK_FULL:
	case ERROR_HANDLE_DISK_FULL:
		return FileTrouble::Cause::DiskFull;
	case ERROR_ACCESS_DENIED:
	case ERROR_WRITE_PROTECT:
		return FileTrouble::Cause::Forbidden;
	default:
		return FileTrouble::Cause::Other;
	}
}

[[noreturn]] void Fail(const char* what, const fs::path& path, DWORD error = GetLastError()) {
	throw FileTrouble(std::string(what) + " " + path.string() + ": " + Reason(error), CauseOf(error));
}

/// Virus scanners and backups hold files for a moment: what is refused meanwhile is tried again. False when it stays
/// refused; Windows then knows why.
template <class Attempt>
bool Insist(const Attempt& attempt) {
	constexpr int TryForMs = 200, EveryMs = 10;
	for (int tried = 0; !attempt(); tried += EveryMs) {
		const DWORD error = GetLastError();
		const bool mayPass =
			error == ERROR_ACCESS_DENIED || error == ERROR_SHARING_VIOLATION || error == ERROR_LOCK_VIOLATION;
		if (!mayPass || tried >= TryForMs) return false;
		Sleep(EveryMs);
	}
	return true;
}

/// Others may read, write, rename and delete the file meanwhile, as on other systems.
HANDLE Open(const fs::path& path, DWORD access, DWORD creation) {
	HANDLE handle = INVALID_HANDLE_VALUE;
	Insist([&] {
		handle = CreateFileW(path.c_str(), access, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
							 creation, FILE_ATTRIBUTE_NORMAL, nullptr);
		return handle != INVALID_HANDLE_VALUE;
	});
	return handle;
}

/// An open file that closes itself.
struct OpenFile {
	HANDLE handle;
	explicit OpenFile(HANDLE handle) : handle(handle) {}
	OpenFile(const OpenFile&) = delete;
	~OpenFile() {
		if (handle != INVALID_HANDLE_VALUE) CloseHandle(handle);
	}
};

HANDLE HandleOf(int file) { return HANDLE(_get_osfhandle(file)); }

void Rename(const fs::path& from, const fs::path& to, DWORD flags) {
	if (Insist([&] { return MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | flags); })) return;
	const DWORD error = GetLastError(); // a file in use is no matter of rights, though Windows says so here
	Fail("Can't replace", to, error == ERROR_ACCESS_DENIED ? ERROR_SHARING_VIOLATION : error);
}

} // namespace

void Files::ReadPieces(const fs::path& path, const std::function<void(ByteView piece)>& take) {
	const OpenFile file(Open(path, GENERIC_READ, OPEN_EXISTING));
	if (file.handle == INVALID_HANDLE_VALUE) Fail("Can't open", path);
	Bytes buffer(64 * 1024);
	while (true) {
		DWORD count = 0;
		if (!ReadFile(file.handle, buffer.data(), DWORD(buffer.size()), &count, nullptr)) Fail("Can't read", path);
		if (count == 0) return;
		take(ByteView(buffer).first(count));
	}
}

void Files::Move(const fs::path& from, const fs::path& to) { Rename(from, to, 0); }

/// `Access::Private` needs nothing: the player's folders are closed to other users.
FileWriter::FileWriter(fs::path target, Files::Access) : path(std::move(target)) {
	std::error_code error;
	if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
	if (error) Fail("Can't make the folder of", path); // `error` has the C library's number

	// Process and count in the name: two writers of the same file never mix their pieces.
	static std::atomic<int> count = 0;
	beside = path;
	beside += "." + std::to_string(GetCurrentProcessId()) + "_" + std::to_string(++count) + ".tmp";
	const HANDLE handle = Open(beside, GENERIC_WRITE, CREATE_ALWAYS);
	if (handle == INVALID_HANDLE_VALUE) Fail("Can't write", path);
	file = _open_osfhandle(intptr_t(handle), _O_BINARY);
}

FileWriter::~FileWriter() {
	if (file >= 0) _close(file);
	if (!beside.empty()) DeleteFileW(beside.c_str());
}

void FileWriter::Write(ByteView piece) {
	while (!piece.empty()) {
		DWORD count = 0;
		const DWORD length = DWORD(std::min(piece.size(), size_t(1) << 30));
		if (!WriteFile(HandleOf(file), piece.data(), length, &count, nullptr)) Fail("Can't write", path);
		piece = piece.subspan(count);
	}
}

void FileWriter::Finish(Files::Durable durable) {
	if (durable == Files::Durable::Yes && !FlushFileBuffers(HandleOf(file))) Fail("Can't write", path);
	if (_close(std::exchange(file, -1)) != 0) Fail("Can't write", path);
	Rename(beside, path, durable == Files::Durable::Yes ? MOVEFILE_WRITE_THROUGH : 0);
	beside.clear();
}

} // namespace Torvella::Engine
