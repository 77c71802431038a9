#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Web requests that run beside the game: many at once, finished on the main thread, asked for once a frame. Only http
/// and https; certificates are checked; headers and bodies never follow a redirect to another host.
///
///     auto call = Http::Send(request);
///     co_await Http::Finished(call);
///     if (call->outcome == Http::Outcome::Success) …
namespace Torvella::Engine::Http {

struct Request {
	std::string method = "GET";
	std::string url{};
	std::vector<std::pair<std::string, std::string>> headers{};
	std::string body{};       // sent when not empty, or with POST, PUT and PATCH
	float timeoutSeconds = 0; // for the whole request; 0 = none, yet a server silent for a minute ends it
	std::filesystem::path
		saveTo{}; // the reply goes straight into this file, which changes only when the request succeeds
};

enum class Outcome {
	Pending,
	Success,    // status below 400
	Connection, // no connection, time-out, refused, cut off
	Protocol,   // the server answered with 400 or more
	Data        // a reply that can't be used: too large, or the file can't be written
};

struct Call {
	Outcome outcome = Outcome::Pending;
	int status = 0;       // 0 when no status arrived
	std::string text;     // the reply, when not saved to a file; at most 64 MB. A refusal's is here in any case
	std::string error;    // in English, for the log
	int64_t received = 0; // bytes so far
	float progress = 0;   // 0..1, 0 while the length is unknown
	bool cancelled = false;

	bool Done() const { return outcome != Outcome::Pending; }
	/// Ends it as `Connection` at the next frame.
	void Cancel() { cancelled = true; }
};

std::shared_ptr<Call> Send(Request request);
/// Moves all requests on; the frame loop calls it.
void Pump();
/// Calls `Pump` until the call is done, without frames: for tests and for saving at quit.
void WaitFor(Call& call, double atMostSeconds);
/// Trusts the certificates in this PEM file instead of the system's; for tests. Empty = the system's again.
void SetCertificates(const std::filesystem::path& pem);

} // namespace Torvella::Engine::Http

#include "engine/core/routine.h"
namespace Torvella::Engine::Http {
inline Wait Finished(std::shared_ptr<Call> call) {
	const auto done = [call] { return call->Done(); };
	return Until(done);
}
} // namespace Torvella::Engine::Http
