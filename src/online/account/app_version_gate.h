#pragma once

#include <functional>
#include <string>

#include "engine/core/routine.h"

/// What the back end says about this build before anyone signs in: go on, wait for the end of maintenance, or update.
namespace Torvella::Cloud::AppVersionGate {

inline constexpr int VersionCode = 41; // of this build

enum class Verdict { Ok, Offline, Blocked };
struct Result {
	Verdict verdict = Verdict::Offline;
	std::string title, text, button, url; // of the card that blocks the game; without a url the button checks again
};

inline std::string LastApkUrl;    // where the game can be downloaded, as last heard in this run
inline int StarterCredits = 1000; // coins promised to an invited player

std::string UpdateBase(); // address of the update service, kept from run to run; empty = none
void SetUpdateBase(const std::string& url);

Engine::Routine Check(std::function<void(const Result&)> done);

} // namespace Torvella::Cloud::AppVersionGate
