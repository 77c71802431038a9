#include <algorithm>
#include <cerrno>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <cwctype>
#include <vector>

#include <fcntl.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/core/files.h"
#include "engine/core/system.h"
#include "engine/core/text.h"

extern char** environ;

namespace Torvella::Engine {

namespace fs = std::filesystem;

namespace {

/// Has the Unicode table of upper and lower case.
locale_t UnicodeLetters() {
	static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
	return letters;
}

/// A short text of the system's, without the line's end; empty when there is none.
std::string SystemText(const char* path) { return std::string(Trim(Files::TryReadText(path).value_or(""))); }

/// Starts a program with one argument and lets it run on by itself.
bool Start(const char* program, std::string argument) {
	// Ended ones of earlier calls are collected here; the last one costs nothing but its number.
	static std::vector<pid_t> started;
	std::erase_if(started, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });

	posix_spawnattr_t attributes;
	posix_spawnattr_init(&attributes);
	posix_spawnattr_setflags(&attributes,
							 POSIX_SPAWN_SETPGROUP); // Ctrl+C in the terminal ends the game, not the browser
	std::string name = program;
	char* const arguments[] = {name.data(), argument.data(), nullptr};
	pid_t process = 0;
	const int error = posix_spawnp(&process, program, nullptr, &attributes, arguments, environ);
	posix_spawnattr_destroy(&attributes);
	if (error == 0) started.push_back(process);
	return error == 0;
}

} // namespace

fs::path System::HomeFolder() {
	if (const char* home = std::getenv("HOME"); home && home[0] == '/') return home;
	if (const passwd* user = getpwuid(getuid()); user && user->pw_dir) return user->pw_dir;
	return fs::temp_directory_path();
}

fs::path System::DataFolder() {
	const char* shared = std::getenv("XDG_DATA_HOME");
	return (shared && shared[0] == '/' ? fs::path(shared) : HomeFolder() / ".local/share") / "allodola";
}

fs::path System::ProgramFolder() {
	std::error_code error;
	return fs::read_symlink("/proc/self/exe", error).parent_path();
}

std::string System::MachineNumber() {
	for (const char* path : {"/etc/machine-id", "/var/lib/dbus/machine-id"}) {
		const std::string number = SystemText(path);
		if (number.size() == 32 && number.find_first_not_of("0123456789abcdef") == number.npos) return number;
	}
	return "";
}

std::string System::MachineName() { return SystemText("/sys/class/dmi/id/product_name"); }

int System::MemoryMB() { return int(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) / (1024 * 1024)); }

uint32_t System::UpperLetter(uint32_t c) {
	return UnicodeLetters() ? uint32_t(towupper_l(wint_t(c), UnicodeLetters())) : c;
}
uint32_t System::LowerLetter(uint32_t c) {
	return UnicodeLetters() ? uint32_t(towlower_l(wint_t(c), UnicodeLetters())) : c;
}

bool System::OpenAddress(std::string url) { return Start("xdg-open", std::move(url)); }

void System::KeepMessages(const fs::path&) {} // the terminal or the session's journal has them

void System::KeepFreedMemory([[maybe_unused]] Freed freed) {
#ifdef __GLIBC__
	mallopt(M_TRIM_THRESHOLD, freed.keptMB << 20);
	mallopt(M_TOP_PAD, freed.stepMB << 20);
	mallopt(M_MMAP_THRESHOLD, freed.largestMB << 20);
	mallopt(M_ARENA_MAX, 1); // with a heap for each thread, every one would keep as much
#endif
}

void System::ReturnFreedMemory() {
#ifdef __GLIBC__
	malloc_trim(0);
#endif
}

void System::OutliveTerminal() {
	const auto previous = std::signal(SIGHUP, [](int) { raise(SIGTERM); }); // which the window takes as a request
	if (previous == SIG_IGN) std::signal(SIGHUP, SIG_IGN);                  // started to run on without one
}

System::Lock::Lock(const fs::path& path) : file(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
	held = file >= 0 && flock(file, LOCK_EX | LOCK_NB) == 0;
	taken = file >= 0 && !held && errno == EWOULDBLOCK;
}

System::Lock::~Lock() {
	if (file >= 0) close(file);
}

} // namespace Torvella::Engine
