#pragma once

#include <string>
#include <string_view>

namespace Torvella::Engine {

/// The player's settings by key, kept in the data folder. A value of another kind reads as the default. `Flush` writes
/// at once; otherwise changes are written at pause and quit. A broken file is set aside and the settings start anew.
namespace Preferences {

int Int(std::string_view key, int otherwise = 0);
float Float(std::string_view key, float otherwise = 0);
std::string Text(std::string_view key, std::string_view otherwise = "");
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetText(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);
bool Flush(); // false, with a line in the log, when they can't be written: they stay in memory for the next try
/// Forgets what is in memory and reads the file again on next use; for a changed data folder.
void Reload();

} // namespace Preferences

/// Small secrets (a login token): encrypted with a key of this device, readable by this user alone, written at once,
/// never logged.
namespace Secrets {

std::string Get(std::string_view key);                   // empty when there is none or it can't be opened
bool Set(std::string_view key, std::string_view secret); // false, with a line in the log, when it can't be stored
void Delete(std::string_view key);

} // namespace Secrets

} // namespace Torvella::Engine
