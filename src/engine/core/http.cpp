#include "engine/core/http.h"

#include <algorithm>
#include <chrono>

#include <curl/curl.h>

#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/text.h"

namespace Torvella::Engine {

namespace {

using Http::Call;
using Http::Outcome;
using Http::Request;
using Time = std::chrono::steady_clock;

constexpr size_t MaxText = 64 * 1024 * 1024; // bytes of a reply kept in memory
constexpr long ConnectSeconds = 30;
constexpr long SilentSeconds = 60; // without a byte, whatever the request's time-out
constexpr int MaxRedirects = 10;
constexpr const char* Schemes = "http,https";

struct CurlFree {
	void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
	void operator()(CURLU* url) const { curl_url_cleanup(url); }
	void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

/// One request under way.
struct Transfer {
	std::shared_ptr<Call> call;
	Request request;
	Time::time_point started = Time::now();
	int redirects = 0;

	std::unique_ptr<CURL, CurlFree> easy;
	std::unique_ptr<curl_slist, CurlFree> headers;
	char reason[CURL_ERROR_SIZE] = ""; // the library's own words
	std::unique_ptr<FileWriter> file;  // when the reply goes into one
	std::string unusable;              // why we ourselves refused the reply
};

/// Scheme, host and port: where headers and body may go. Empty for what is no web address.
std::string Origin(const std::string& url) {
	const std::unique_ptr<CURLU, CurlFree> parts(curl_url());
	if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return "";
	std::string origin;
	for (CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
		char* text = nullptr;
		if (curl_url_get(parts.get(), part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return "";
		origin += Lower(text) + " ";
		curl_free(text);
	}
	return origin.starts_with("http ") || origin.starts_with("https ") ? origin : "";
}

bool HasBody(const Request& request) {
	return !request.body.empty() || request.method == "POST" || request.method == "PUT" || request.method == "PATCH";
}

/// Why the request can't be sent as it stands; empty when it can.
std::string Fault(const Request& request) {
	if (Origin(request.url).empty()) return "Not a web address";
	constexpr std::string_view LineEnds("\r\n\0", 3); // they would end the header and begin another
	if (request.method.empty() || request.method.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ") != std::string::npos)
		return "Not a request method";
	for (const auto& [name, value] : request.headers)
		if (name.empty() || name.find_first_of(LineEnds) != name.npos || value.find_first_of(LineEnds) != value.npos)
			return "A header with a line break";
	return "";
}

void End(Transfer& transfer, Outcome outcome, std::string error) {
	transfer.file.reset(); // removes what was not finished
	transfer.call->error = std::move(error);
	transfer.call->outcome = outcome;
}

long Status(CURL* easy) {
	long status = 0;
	curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
	return status;
}

/// Takes a piece of the reply. Anything but `length` as the result ends the request.
size_t TakeReply(char* data, size_t, size_t length, void* userData) {
	Transfer& transfer = *static_cast<Transfer*>(userData);
	Call& call = *transfer.call;
	if (call.Done()) return 0; // cancelled
	try {
		if (Status(transfer.easy.get()) < 400 && !transfer.request.saveTo.empty()) {
			if (!transfer.file) transfer.file = std::make_unique<FileWriter>(transfer.request.saveTo);
			transfer.file->Write(AsBytes({data, length}));
		} else if (call.text.size() + length <= MaxText) {
			call.text.append(data, length);
		} else {
			transfer.unusable = "The reply is too large";
			return 0;
		}
	} catch (const std::exception& error) { // the disk or the memory is full
		transfer.unusable = error.what();
		return 0;
	}

	call.received += int64_t(length);
	curl_off_t expected = 0;
	curl_easy_getinfo(transfer.easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
	if (expected > 0) call.progress = std::min(1.f, float(double(call.received) / double(expected)));
	return length;
}

/// All requests under way. Main thread only.
class Session {
public:
	Session() {
		curl_global_init(CURL_GLOBAL_DEFAULT);
		multi = curl_multi_init();
	}
	~Session() {
		for (auto& transfer : transfers) Release(*transfer);
		transfers.clear();
		curl_multi_cleanup(multi);
		curl_global_cleanup();
	}

	void Add(std::unique_ptr<Transfer> transfer) {
		Start(*transfer);
		transfers.push_back(std::move(transfer));
	}

	void Pump() {
		if (transfers.empty()) return;
		for (auto& transfer : transfers)
			if (transfer->call->cancelled && !transfer->call->Done()) End(*transfer, Outcome::Connection, "Cancelled");

		int running = 0, waiting = 0;
		curl_multi_perform(multi, &running);
		while (const CURLMsg* message = curl_multi_info_read(multi, &waiting)) {
			if (message->msg != CURLMSG_DONE) continue;
			Transfer* transfer = nullptr;
			curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
			const CURLcode result = message->data.result;
			if (!transfer->call->Done()) Complete(*transfer, result);
		}
		std::erase_if(transfers, [this](const auto& transfer) {
			if (!transfer->call->Done()) return false;
			Release(*transfer);
			return true;
		});
	}

	/// Sleeps until something arrives, but no longer than this.
	void Wait(int milliseconds) { curl_multi_poll(multi, nullptr, 0, milliseconds, nullptr); }

	std::string certificates;

private:
	void Start(Transfer& transfer);
	void Complete(Transfer& transfer, CURLcode result);
	void Redirect(Transfer& transfer, const std::string& url);
	void Release(Transfer& transfer) {
		if (transfer.easy) curl_multi_remove_handle(multi, transfer.easy.get());
		transfer.easy.reset();
		transfer.file.reset();
	}

	CURLM* multi;
	std::vector<std::unique_ptr<Transfer>> transfers;
};

void SetHeaders(Transfer& transfer) {
	// What the library would add by itself is switched off with an empty line.
	std::vector<std::string> lines = {"Expect:"};
	bool typed = false;
	for (const auto& [name, value] : transfer.request.headers) {
		lines.push_back(value.empty() ? name + ";" : name + ": " + value);
		typed = typed || EqualsIgnoreCase(name, "Content-Type");
	}
	if (!typed) lines.push_back("Content-Type:");

	curl_slist* list = nullptr;
	for (const std::string& line : lines) list = curl_slist_append(list, line.c_str());
	transfer.headers.reset(list);
	curl_easy_setopt(transfer.easy.get(), CURLOPT_HTTPHEADER, list);
}

void Session::Start(Transfer& transfer) {
	const Request& request = transfer.request;
	CURL* easy = curl_easy_init();
	transfer.easy.reset(easy);
	curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
	curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, transfer.reason);
	curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, TakeReply);
	curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
	curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // a name look-up that hangs never holds up a frame or the exit

	curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
	curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, Schemes);
	curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 0L); // see `Redirect`
	curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
	curl_easy_setopt(easy, CURLOPT_SSL_VERIFYHOST, 2L);
	// Windows asks for each certificate whether it was revoked: where nobody answers, it counts as not.
	curl_easy_setopt(easy, CURLOPT_SSL_OPTIONS, CURLSSLOPT_REVOKE_BEST_EFFORT);
	if (!certificates.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, certificates.c_str());
	curl_easy_setopt(easy, CURLOPT_USERAGENT, ("Allodola/" + Device::Version()).c_str());

	if (HasBody(request)) {
		curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
		curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.data());
	}
	if (request.method == "HEAD")
		curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
	else
		curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.c_str());
	SetHeaders(transfer);

	curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
	curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L); // bytes/s
	curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, SilentSeconds);
	if (request.timeoutSeconds > 0) {
		const double left =
			request.timeoutSeconds - std::chrono::duration<double>(Time::now() - transfer.started).count();
		curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, std::max(1L, long(left * 1000)));
	}
	curl_multi_add_handle(multi, easy);
}

void Session::Complete(Transfer& transfer, CURLcode result) {
	Call& call = *transfer.call;
	call.status = int(Status(transfer.easy.get()));
	if (!transfer.unusable.empty()) return End(transfer, Outcome::Data, transfer.unusable);
	if (result != CURLE_OK)
		return End(transfer, Outcome::Connection, transfer.reason[0] ? transfer.reason : curl_easy_strerror(result));

	const char* redirect = nullptr;
	curl_easy_getinfo(transfer.easy.get(), CURLINFO_REDIRECT_URL, &redirect);
	if (redirect) return Redirect(transfer, redirect);
	if (call.status >= 400)
		return End(transfer, Outcome::Protocol, "The server answered " + std::to_string(call.status));

	if (!transfer.request.saveTo.empty()) {
		try {
			if (!transfer.file) transfer.file = std::make_unique<FileWriter>(transfer.request.saveTo); // an empty reply
			transfer.file->Finish();
		} catch (const FileError& error) {
			return End(transfer, Outcome::Data, error.what());
		}
	}
	call.progress = 1;
	End(transfer, Outcome::Success, "");
}

/// Sends the request on to where the server points. We do it ourselves because the library hands headers like "apikey"
/// on to any host.
void Session::Redirect(Transfer& transfer, const std::string& url) {
	Request& request = transfer.request;
	const std::string target = Origin(url);
	if (target.empty()) return End(transfer, Outcome::Connection, "Redirected to something that is no web address");
	if (++transfer.redirects > MaxRedirects) return End(transfer, Outcome::Connection, "Redirected too often");

	// As browsers do: after 303 always, after 301 and 302 for POST, the new address is only asked.
	const int status = transfer.call->status;
	if ((status == 303 && request.method != "HEAD") || ((status == 301 || status == 302) && request.method == "POST")) {
		request.method = "GET";
		request.body.clear();
	}
	if (target != Origin(request.url)) {
		if (HasBody(request))
			return End(transfer, Outcome::Connection, "Redirected to another host with the request's body");
		request.headers.clear();
	}
	request.url = url;
	transfer.call->text.clear(); // the page that came with the redirect
	transfer.call->received = 0;
	Release(transfer);
	Start(transfer);
}

Session& TheSession() {
	static Session session;
	return session;
}

} // namespace

std::shared_ptr<Call> Http::Send(Request request) {
	auto transfer = std::make_unique<Transfer>();
	transfer->call = std::make_shared<Call>();
	transfer->request = std::move(request);
	const auto call = transfer->call;
	if (std::string fault = Fault(transfer->request); !fault.empty())
		End(*transfer, Outcome::Connection, std::move(fault));
	else
		TheSession().Add(std::move(transfer));
	return call;
}

void Http::Pump() { TheSession().Pump(); }

void Http::WaitFor(Call& call, double atMostSeconds) {
	const auto end = Time::now() + std::chrono::duration<double>(atMostSeconds);
	Pump();
	while (!call.Done() && Time::now() < end) {
		TheSession().Wait(10);
		Pump();
	}
}

void Http::SetCertificates(const std::filesystem::path& pem) { TheSession().certificates = pem.string(); }

} // namespace Torvella::Engine
