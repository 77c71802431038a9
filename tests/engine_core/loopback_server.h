#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <thread>

#include <httplib.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

/// A web server of the test's own on 127.0.0.1, at a free port. Set its answers (`server.Get(…)`), then `Start`.
template <class Server>
class Loopback {
public:
	template <class... Args>
	explicit Loopback(Args&&... args) : server(std::forward<Args>(args)...) {}
	~Loopback() {
		server.stop();
		if (thread.joinable()) thread.join();
	}

	void Start() {
		server.set_keep_alive_max_count(1); // or `stop` would wait for the client to hang up
		port = server.bind_to_any_port("127.0.0.1");
		thread = std::thread([this] { server.listen_after_bind(); });
		while (!server.is_running()) std::this_thread::yield();
	}
	std::string Url(std::string_view path) const {
		constexpr bool Secure = std::is_same_v<Server, httplib::SSLServer>;
		return (Secure ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port) + std::string(path);
	}

	Server server;
	int port = 0;

private:
	std::thread thread;
};

/// A fresh certificate for 127.0.0.1 that nobody has signed but itself.
struct TestCertificate {
	EVP_PKEY* key = EVP_EC_gen("P-256");
	X509* certificate = X509_new();

	TestCertificate() {
		X509_set_version(certificate, 2);
		ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
		X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
		X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
		X509_set_pubkey(certificate, key);
		X509_NAME* name = X509_get_subject_name(certificate);
		X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("test"), -1, -1, 0);
		X509_set_issuer_name(certificate, name);
		X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
		X509_add_ext(certificate, address, -1);
		X509_EXTENSION_free(address);
		X509_sign(certificate, key, EVP_sha256());
	}
	TestCertificate(const TestCertificate&) = delete;
	~TestCertificate() {
		X509_free(certificate);
		EVP_PKEY_free(key);
	}

	/// For `Http::SetCertificates`.
	void SaveTo(const std::filesystem::path& pem) const {
		FILE* file = std::fopen(pem.c_str(), "w");
		PEM_write_X509(file, certificate);
		std::fclose(file);
	}
};
