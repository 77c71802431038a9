/*
 * Runs the HTTP client against real servers on the loopback address and checks outcome, status,
 * text and saved files. The fixture starts two servers on different ports: `main` offers a path
 * for each kind of reply, and `other` shows what arrives after a redirect to another host. Most
 * tests build a `Request`, pass it through `Await` and read the finished call. The last test
 * stands apart, with an HTTPS server and a self-signed certificate.
 */
#include "engine/core/http.h"

#include <atomic>
#include <chrono>

#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine_core/full_disk.h"
#include "engine_core/loopback_server.h"
#include "engine_core/temporary_folder.h"

using namespace Torvella::Engine;
using Http::Outcome;
using Http::Request;

namespace {

// Sends the request and waits for it, with a limit of 20. The call is returned whatever its
// outcome, so the caller has to check that.
std::shared_ptr<Http::Call> Await(Request request) {
	auto call = Http::Send(std::move(request));
	Http::WaitFor(*call, 20);
	return call;
}

/// A server with an answer for every mishap, and a second one for redirects to elsewhere.
class HttpTest : public testing::Test {
protected:
	// All paths are registered before the servers start, because from then on the server threads
	// read them.
	HttpTest() {
		// Puts the method, the body and three headers into the reply, so one string comparison
		// shows what really arrived. A header that was not sent appears as nothing after its
		// equals sign.
		const auto echo = [](const httplib::Request& request, httplib::Response& reply) {
			reply.set_content(
				request.method + " " + request.body + " type=" + request.get_header_value("Content-Type") +
					" key=" + request.get_header_value("apikey") + " auth=" + request.get_header_value("Authorization"),
				"text/plain");
		};
		for (auto* site : {&main.server, &other.server}) {
			site->Get("/echo", echo);
			site->Post("/echo", echo);
		}
		main.server.Get("/refused", [](const auto&, auto& reply) {
			reply.status = 400;
			reply.set_content("{\"message\":\"no\"}", "application/json");
		});
		main.server.Get("/cut", [](const auto&, auto& reply) {
			// Promises 1000 bytes, delivers 4 and gives up, so the client sees a reply that ends
			// too early.
			reply.set_content_provider(1000, "text/plain", [](size_t, size_t, httplib::DataSink& sink) {
				sink.write("half", 4);
				return false;
			});
		});
		// Occupies a server thread until the fixture ends, so no answer comes within a test.
		main.server.Get("/stalled", [this](const auto&, auto&) {
			while (!ending) std::this_thread::sleep_for(std::chrono::milliseconds(5));
		});
		main.server.Get("/huge", [](const auto&, auto& reply) {
			// 65 MiB, that is 68,157,440 bytes, produced in pieces of at most 1 MiB so the server
			// never holds the whole reply.
			reply.set_content_provider(size_t(65) << 20, "text/plain",
									   [](size_t, size_t length, httplib::DataSink& sink) {
										   const std::string piece(std::min(length, size_t(1) << 20), 'x');
										   return sink.write(piece.data(), piece.size());
									   });
		});
		// The query chooses the status and the target, so each test can shape its own redirect.
		// The word "other" stands for the echo of the second server, whose port is known only once
		// it has started; anything else goes into the header as it is.
		const auto redirect = [this](const httplib::Request& request, httplib::Response& reply) {
			reply.status = std::stoi(request.get_param_value("status"));
			const std::string to = request.get_param_value("to");
			reply.set_header("Location", to == "other" ? other.Url("/echo") : to);
			reply.set_content("Moved", "text/plain");
		};
		main.server.Get("/redirect", redirect);
		main.server.Post("/redirect", redirect);
		main.Start();
		other.Start();
	}
	// Must come before the servers are destroyed: their destructors join the threads, and a
	// handler still inside /stalled would keep them waiting for ever.
	~HttpTest() override { ending = true; }

	Request WithKeys(std::string_view path) const {
		return {.url = main.Url(path), .headers = {{"apikey", "K"}, {"Authorization", "Bearer T"}}};
	}

	// Atomic because the test thread sets it while server threads read it; declared before the
	// servers so that it outlives their handlers.
	std::atomic<bool> ending = false;
	Loopback<httplib::Server> main, other;
	const TemporaryFolder folder;
};

} // namespace

TEST_F(HttpTest, SendsWhatItIsToldAndNothingElse) {
	const auto get = Await(WithKeys("/echo"));
	EXPECT_EQ(get->outcome, Outcome::Success) << get->error;
	EXPECT_EQ(get->status, 200);
	EXPECT_EQ(get->text, "GET  type= key=K auth=Bearer T");

	Request post = {
		.method = "POST", .url = main.Url("/echo"), .headers = {{"Content-Type", "application/json"}}, .body = "{}"};
	EXPECT_EQ(Await(post)->text, "POST {} type=application/json key= auth=");
	// Without a body the content type must still be sent.
	post.body.clear();
	EXPECT_EQ(Await(post)->text, "POST  type=application/json key= auth=");
}

TEST_F(HttpTest, ARefusalKeepsItsText) {
	// Although a file was asked for, the text of a refusal goes into `text`, and no file may
	// appear.
	const auto call = Await({.url = main.Url("/refused"), .saveTo = folder / "file"});
	EXPECT_EQ(call->outcome, Outcome::Protocol);
	EXPECT_EQ(call->status, 400);
	EXPECT_EQ(call->text, "{\"message\":\"no\"}");
	EXPECT_EQ(folder.FileCount(), 0u);
}

TEST_F(HttpTest, EveryMishapEndsInAnError) {
	int closedPort = 0;
	{
		// Takes a free port and gives it up at the end of the block, which leaves a port where
		// nothing listens.
		Loopback<httplib::Server> gone;
		gone.Start();
		closedPort = gone.port;
	}
	// `Connection` covers more than network trouble: an address that is not a web address, an
	// empty one, a header value with a line break and a redirect to a file all end there too. Only
	// the text that is too large gives `Data`.
	const struct {
		const char* what;
		Request request;
		Outcome outcome;
	} cases[] = {
		{"refuses the connection", {.url = "http://127.0.0.1:" + std::to_string(closedPort)}, Outcome::Connection},
		{"cuts the reply", {.url = main.Url("/cut")}, Outcome::Connection},
		{"stalls", {.url = main.Url("/stalled"), .timeoutSeconds = 0.2f}, Outcome::Connection},
		{"too large", {.url = main.Url("/huge")}, Outcome::Data},
		{"no web address", {.url = "file:///etc/passwd"}, Outcome::Connection},
		{"nothing", {.url = ""}, Outcome::Connection},
		{"forged header", {.url = main.Url("/echo"), .headers = {{"a", "b\r\napikey: K"}}}, Outcome::Connection},
		{"redirects to a file", {.url = main.Url("/redirect?status=302&to=file:///etc/passwd")}, Outcome::Connection},
		{"redirects for ever",
		 {.url = main.Url("/redirect?status=302&to=/redirect%3Fstatus=302%26to=/cut%3F")},
		 Outcome::Connection},
	};
	for (const auto& [what, request, outcome] : cases) {
		const auto call = Await(request);
		EXPECT_EQ(call->outcome, outcome) << what;
		EXPECT_NE(call->error, "") << what;
	}
}

TEST_F(HttpTest, KeysAndBodiesStayWithTheirHost) {
	EXPECT_EQ(Await(WithKeys("/redirect?status=302&to=/echo"))->text, "GET  type= key=K auth=Bearer T");
	// The same machine on another port already counts as another host, so both keys are dropped.
	EXPECT_EQ(Await(WithKeys("/redirect?status=307&to=other"))->text, "GET  type= key= auth=") << "another port";

	// 307 keeps the method and the body, and on the same host the keys go along as well.
	Request post = WithKeys("/redirect?status=307&to=/echo");
	post.method = "POST";
	post.body = "password";
	EXPECT_EQ(Await(post)->text, "POST password type= key=K auth=Bearer T");
	// 303 turns the POST into a GET without a body, so nothing private is left to send and the
	// redirect may be followed.
	post.url = main.Url("/redirect?status=303&to=other");
	EXPECT_EQ(Await(post)->text, "GET  type= key= auth=");
	// Here the body would have to go to another host, so the call fails instead.
	post.url = main.Url("/redirect?status=307&to=other");
	EXPECT_EQ(Await(post)->outcome, Outcome::Connection);
}

TEST_F(HttpTest, AFileIsReplacedWholeOrNotAtAll) {
	const auto file = folder / "download";
	Files::WriteWhole(file, std::string_view("old"));
	EXPECT_EQ(Await({.url = main.Url("/cut"), .saveTo = file})->outcome, Outcome::Connection);
	EXPECT_EQ(Await({.url = main.Url("/refused"), .saveTo = file})->outcome, Outcome::Protocol);
	{
		// Writing fails after 1 MiB, long before the 65 MiB are there. The block restores the
		// limit before the download that has to succeed.
		const FullDisk full(1 << 20);
		EXPECT_EQ(Await({.url = main.Url("/huge"), .saveTo = file})->outcome, Outcome::Data);
	}
	EXPECT_EQ(Files::ReadText(file), "old");

	// The size that was refused as text above is accepted when it goes into a file.
	const auto call = Await({.url = main.Url("/huge"), .saveTo = file});
	EXPECT_EQ(call->outcome, Outcome::Success) << call->error;
	EXPECT_EQ(call->received, int64_t(65) << 20);
	EXPECT_EQ(call->progress, 1);
	EXPECT_EQ(std::filesystem::file_size(file), size_t(65) << 20);
	EXPECT_EQ(folder.FileCount(), 1u) << "nothing stays beside the file";
}

TEST_F(HttpTest, ManyAtOnceAndOneCancelled) {
	// Sent first and never answered, so the five calls after it show that one stalled call does
	// not hold up the others.
	const auto stalled = Http::Send({.url = main.Url("/stalled")});
	std::vector<std::shared_ptr<Http::Call>> calls;
	for (int i = 0; i < 5; ++i) calls.push_back(Http::Send(WithKeys("/echo")));
	for (const auto& call : calls) {
		Http::WaitFor(*call, 20);
		EXPECT_EQ(call->outcome, Outcome::Success) << call->error;
	}
	EXPECT_FALSE(stalled->Done());
	stalled->Cancel();
	// One `Pump` after `Cancel` has to be enough; nothing waits for the server here.
	Http::Pump();
	EXPECT_EQ(stalled->outcome, Outcome::Connection);
}

TEST(HttpSecurity, OnlyTrustedCertificatesAreAccepted) {
	const TestCertificate certificate;
	Loopback<httplib::SSLServer> site(certificate.certificate, certificate.key);
	site.server.Get("/", [](const auto&, auto& reply) { reply.set_content("hello", "text/plain"); });
	site.Start();
	EXPECT_EQ(Await({.url = site.Url("/")})->outcome, Outcome::Connection);

	const TemporaryFolder folder;
	certificate.SaveTo(folder / "trusted.pem");
	// Set for `Http` as a whole and not for one request, so it would also reach later tests if it
	// stayed.
	Http::SetCertificates(folder / "trusted.pem");
	EXPECT_EQ(Await({.url = site.Url("/")})->text, "hello");
	Http::SetCertificates("");
}
