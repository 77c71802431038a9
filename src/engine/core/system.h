#pragma once

#include <filesystem>
#include <string>

/// What only the operating system can say or do. A port to another system writes anew: posix_system.cpp,
/// posix_files.cpp, and what SDL does not cover in platform/.
namespace Torvella::Engine::System {

std::filesystem::path DataFolder();    // where the system keeps a player's files of this game
std::filesystem::path ProgramFolder(); // of the running program

/// The system's number of this machine: 32 hexadecimal digits, or empty. It is to stay on the machine, so only a hash
/// of it with the game's name is ever used.
std::string MachineNumber();
std::string MachineName(); // as its maker calls it; may be empty
int MemoryMB();

bool OpenAddress(std::string url); // in the browser; false = there is none

/// A terminal that is closed ends the game as a request to end does, not at once.
void OutliveTerminal();

/// Saves, screens and pictures take and free the same megabytes again and again: giving them back to the system each
/// time would cost more than the work itself.
struct Freed {
	int keptMB;    // that may lie unused
	int stepMB;    // taken from the system at a time
	int largestMB; // pieces above this are given back at once
};
void KeepFreedMemory(Freed freed);
void ReturnFreedMemory(); // all of it, once; takes some milliseconds

/// A file that one process at a time can hold. The hold ends with the object or with the process, however that ends.
class Lock {
public:
	explicit Lock(const std::filesystem::path& file);
	Lock(const Lock&) = delete;
	~Lock();
	bool Held() const { return held; }
	bool Taken() const { return taken; } // another process holds it

private:
	int file = -1;
	bool held = false, taken = false;
};

} // namespace Torvella::Engine::System
