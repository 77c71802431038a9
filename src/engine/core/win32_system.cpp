/*
 * Asks the Windows API and hands the answers on as UTF-8 and plain numbers. A registry text that
 * can't be read comes back empty and an unknown memory size as 0, so callers need no Windows error
 * codes. Lock keeps its handle as a C file number, which then owns it.
 */
#include <algorithm>
#include <cstdio>

#include <windows.h> // before those below

#include <io.h>
#include <shellapi.h>
#include <shlobj.h>

#include "engine/core/system.h"
#include "engine/core/text.h"

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

// wchar_t has 16 bits on Windows, so UTF-16 units carry over one to one.
std::wstring Wide(std::string_view text) {
	const std::u16string units = ToUtf16(text);
	return {units.begin(), units.end()};
}
std::string Narrow(std::wstring_view text) { return FromUtf16(std::u16string(text.begin(), text.end())); }

/// One of the folders that Windows keeps for each user.
fs::path Known(const KNOWNFOLDERID& folder) {
	wchar_t* name = nullptr;
	const bool known = SUCCEEDED(SHGetKnownFolderPath(folder, KF_FLAG_CREATE, nullptr, &name));
	const fs::path path = known ? fs::path(name) : fs::temp_directory_path();
	// Due also when the call failed, and only after `path` has copied the name; null is allowed.
	CoTaskMemFree(name);
	return path;
}

/// A text of the machine's registry; empty when there is none.
std::string MachineText(const wchar_t* key, const wchar_t* value) {
	wchar_t text[256];
	DWORD size = sizeof text;
	// Anything but 0 is an error, also a value that is no string or does not fit into 256 units.
	// On success the text ends with a zero, which Narrow relies on.
	return RegGetValueW(HKEY_LOCAL_MACHINE, key, value, RRF_RT_REG_SZ, nullptr, text, &size) ? "" : Narrow(text);
}

/// Letters of two units have no case that matters here.
uint32_t MapLetter(uint32_t c, DWORD how) {
	// `mapped` starts as the letter itself, so a failed mapping changes nothing.
	wchar_t letter = wchar_t(c), mapped = letter;
	if (c > 0xFFFF) return c;
	LCMapStringEx(LOCALE_NAME_INVARIANT, how, &letter, 1, &mapped, 1, nullptr, nullptr, 0);
	return mapped;
}

} // namespace

fs::path System::HomeFolder() { return Known(FOLDERID_Profile); }
fs::path System::DataFolder() { return Known(FOLDERID_LocalAppData) / "allodola"; }

fs::path System::ProgramFolder() {
	std::wstring name(32768, 0); // as long as a path can be
	// Cuts the buffer to the length written; a failure gives 0 and so an empty path.
	name.resize(GetModuleFileNameW(nullptr, name.data(), DWORD(name.size())));
	return fs::path(name).parent_path();
}

std::string System::MachineNumber() {
	std::string number = Lower(MachineText(L"SOFTWARE\\Microsoft\\Cryptography", L"MachineGuid"));
	// A GUID has 36 characters, four of them dashes; 32 digits remain. Anything of another form
	// counts as no number.
	std::erase(number, '-');
	return number.size() == 32 && number.find_first_not_of("0123456789abcdef") == number.npos ? number : "";
}

std::string System::MachineName() {
	return std::string(Trim(MachineText(L"HARDWARE\\DESCRIPTION\\System\\BIOS", L"SystemProductName")));
}

int System::MemoryMB() {
	MEMORYSTATUSEX memory{};
	// Windows refuses the call unless the size is set first.
	memory.dwLength = sizeof memory;
	return GlobalMemoryStatusEx(&memory) ? int(memory.ullTotalPhys / (1024 * 1024)) : 0;
}

uint32_t System::UpperLetter(uint32_t c) { return MapLetter(c, LCMAP_UPPERCASE); }
uint32_t System::LowerLetter(uint32_t c) { return MapLetter(c, LCMAP_LOWERCASE); }

bool System::OpenAddress(std::string url) {
	// ShellExecuteW reports success by a number above 32, not by a true handle.
	return INT_PTR(ShellExecuteW(nullptr, L"open", Wide(url).c_str(), nullptr, nullptr, SW_SHOWNORMAL)) > 32;
}

void System::OutliveTerminal() {} // the program has none

void System::KeepMessages(const fs::path& file) {
	// A console, pipe or file that already takes the messages is left alone.
	const bool isNowhere = GetFileType(GetStdHandle(STD_ERROR_HANDLE)) == FILE_TYPE_UNKNOWN;
	if (FILE* log = isNowhere ? _wfopen(file.c_str(), L"w") : nullptr) {
		*stderr = *log; // freopen refuses a stream that was never open
		// Code that writes to the Windows handle instead of `stderr` reaches the same file.
		SetStdHandle(STD_ERROR_HANDLE, HANDLE(_get_osfhandle(_fileno(log))));
	}
	setvbuf(stderr, nullptr, _IONBF, 0); // a crash's last line counts most
}

void System::KeepFreedMemory(Freed) {} // Windows' own rules serve
void System::ReturnFreedMemory() {}

System::Lock::Lock(const fs::path& path) {
	// Opening is shared with everyone, so a second process gets this far too, and the lock alone
	// decides who holds the file.
	const HANDLE handle =
		CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE,
					nullptr, OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
	if (handle == INVALID_HANDLE_VALUE) return;
	file = _open_osfhandle(intptr_t(handle), 0);
	OVERLAPPED start{};
	// Locks the first byte, which need not exist, and doesn't wait for it.
	held = LockFileEx(handle, LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, 1, 0, &start);
	// Neither held nor taken means that the file could not be opened or locked for another reason.
	taken = !held && GetLastError() == ERROR_LOCK_VIOLATION;
}

System::Lock::~Lock() {
	// Closes the handle as well, and the lock goes with it.
	if (file >= 0) _close(file);
}

} // namespace Torvella::Engine
