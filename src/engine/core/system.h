#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

/// What only the operating system can say or do: in posix_system.cpp, and for Windows in win32_system.cpp.
namespace Torvella::Engine::System {

std::filesystem::path HomeFolder();    // of the player who started the game
std::filesystem::path DataFolder();    // where the system keeps a player's files of this game
std::filesystem::path ProgramFolder(); // of the running program

/// The system's number of this machine: 32 hexadecimal digits, or empty. It is to stay on the machine, so only a hash
/// of it with the game's name is ever used.
std::string MachineNumber();
std::string MachineName(); // as its maker calls it; may be empty
int MemoryMB();

/// Upper and lower case by the Unicode table, whatever language the system speaks.
uint32_t UpperLetter(uint32_t codePoint);
uint32_t LowerLetter(uint32_t codePoint);

bool OpenAddress(std::string url); // in the browser; false = there is none

/// A terminal that is closed ends the game as a request to end does, not at once.
void OutliveTerminal();

/// Where the system gives a program no place for its messages, all of them go into this file.
void KeepMessages(const std::filesystem::path& file);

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
