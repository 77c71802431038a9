#pragma once

#include <filesystem>

namespace Torvella::Engine::Files {

/// Gives a file or folder another name; a file takes the place of the one that has it. Use these instead of
/// std::filesystem::rename: where virus scanners hold new files for a moment, they try again.
void Move(const std::filesystem::path& from, const std::filesystem::path& to); // raises FileError
bool TryMove(const std::filesystem::path& from, const std::filesystem::path& to);

} // namespace Torvella::Engine::Files
