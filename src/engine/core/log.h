#pragma once

#include <functional>
#include <string>
#include <string_view>

/// The game's log: one line an event, beginning with the component's tag in brackets ("[Salvataggi] …").
/// Lines go to standard error at once, from any thread. Listeners hear them on the main thread only: lines of other
/// threads wait for the next frame.
namespace Torvella::Engine::Log {

enum class Level { Info, Warning, Error };

void Info(std::string_view line);
void Warning(std::string_view line);
void Error(std::string_view line);

/// `listener` hears every line until it is removed with the returned number.
int AddListener(std::function<void(Level, const std::string& line)> listener);
void RemoveListener(int number);

/// Hands the lines of other threads to the listeners. The frame loop calls it.
void DeliverQueued();

/// Lines below this level are not written to standard error; listeners still hear them. Tests keep quiet with it.
void SetPrinted(Level lowest);

} // namespace Torvella::Engine::Log
