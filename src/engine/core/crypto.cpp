/*
 * Wraps OpenSSL and zlib in calls that take byte views and return owned bytes, text or digests.
 * Failures go two ways: what the libraries should manage passes through `Require` and throws,
 * while input that doesn't decode, in `DecryptAes`, `FromBase64` and `Inflate`, gives an empty
 * optional. Output buffers are made for the largest possible result and cut to the real length,
 * except in `Inflate`, which has to grow its own. No state is kept between calls.
 */
#include "engine/core/crypto.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <zlib.h>

namespace Torvella::Engine {

namespace {

/// The library fails only when it is broken or out of memory, or when the caller passes a key of a wrong length.
void Require(bool done, const char* what) {
	if (!done) throw std::runtime_error(std::string("Cryptography failed: ") + what);
}

struct FreeContext {
	void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
	void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, FreeContext>;

constexpr size_t BlockSize = 16; // bytes of an AES block

CipherContext StartAes(ByteView key, ByteView iv, bool encrypt) {
	// Checked here because OpenSSL gets bare pointers and reads the full 32 and 16 bytes, however
	// short the views are.
	Require(key.size() == 32 && iv.size() == BlockSize, "an AES key has 32 bytes, a start vector 16");
	CipherContext context(EVP_CIPHER_CTX_new());
	Require(context && EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data(), encrypt),
			"AES");
	return context;
}

/// Sums in zlib take unsigned lengths; this one takes any.
template <class Sum>
uint32_t SumOf(Sum sum, ByteView data, uint32_t soFar) {
	// An empty view may hold a null pointer, for which zlib returns the start value of the sum and
	// would lose `soFar`.
	return data.empty() ? soFar : uint32_t(sum(soFar, data.data(), data.size()));
}

struct DeflateStream : z_stream {
	// The zeroed base makes zlib use its own allocators. If the constructor throws, the destructor
	// doesn't run, so only a stream that was set up is ended.
	DeflateStream() : z_stream{} {
		// -15: largest window, no header
		Require(deflateInit2(this, Z_BEST_COMPRESSION, Z_DEFLATED, -15, 9, Z_DEFAULT_STRATEGY) == Z_OK, "Deflate");
	}
	~DeflateStream() { deflateEnd(this); }
};
struct InflateStream : z_stream {
	InflateStream() : z_stream{} { Require(inflateInit2(this, -15) == Z_OK, "Inflate"); }
	~InflateStream() { inflateEnd(this); }
};

} // namespace

Bytes Crypto::RandomBytes(size_t count) {
	Bytes bytes(count);
	Require(RAND_bytes(bytes.data(), int(count)) == 1, "no random numbers");
	return bytes;
}

// 32 lowercase hex digits, without dashes.
std::string Crypto::Guid() { return Hex(RandomBytes(16)); }

Crypto::Digest Crypto::Sha256(ByteView data) {
	Digest digest;
	Require(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_sha256(), nullptr), "SHA-256");
	return digest;
}

Crypto::Digest Crypto::Sha256OfFile(const std::filesystem::path& path) {
	const std::unique_ptr<EVP_MD_CTX, FreeContext> context(EVP_MD_CTX_new());
	Require(context && EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr), "SHA-256");
	// The digest depends on the bytes and their order, not on where one piece ends, so the file
	// need not be in memory as a whole.
	Files::ReadPieces(
		path, [&](ByteView piece) { Require(EVP_DigestUpdate(context.get(), piece.data(), piece.size()), "SHA-256"); });
	Digest digest;
	Require(EVP_DigestFinal_ex(context.get(), digest.data(), nullptr), "SHA-256");
	return digest;
}

Crypto::Digest Crypto::HmacSha256(ByteView key, ByteView data) {
	Digest digest;
	const uint8_t none = 0; // a null key would mean "the key of the last call"
	Require(HMAC(EVP_sha256(), key.empty() ? &none : key.data(), int(key.size()), data.data(), data.size(),
				 digest.data(), nullptr),
			"HMAC");
	return digest;
}

Bytes Crypto::Pbkdf2HmacSha256(ByteView password, ByteView salt, int iterations, size_t length) {
	// The caller chooses the length; the same password, salt, iterations and length give the same
	// key again.
	Bytes key(length);
	Require(PKCS5_PBKDF2_HMAC(reinterpret_cast<const char*>(password.data()), int(password.size()), salt.data(),
							  int(salt.size()), iterations, EVP_sha256(), int(length), key.data()),
			"PBKDF2");
	return key;
}

Bytes Crypto::EncryptAes(ByteView key, ByteView iv, ByteView plain) {
	const CipherContext context = StartAes(key, iv, true);
	// Padding adds 1 to 16 bytes, a whole block when the text already fills its blocks. For 20
	// bytes, the update writes 16 and the final call 16 more, so 36 are reserved and 32 kept.
	Bytes sealed(plain.size() + BlockSize);
	int length = 0, last = 0;
	Require(EVP_EncryptUpdate(context.get(), sealed.data(), &length, plain.data(), int(plain.size())), "AES");
	Require(EVP_EncryptFinal_ex(context.get(), sealed.data() + length, &last), "AES");
	sealed.resize(size_t(length + last));
	return sealed;
}

std::optional<Bytes> Crypto::DecryptAes(ByteView key, ByteView iv, ByteView sealed) {
	const CipherContext context = StartAes(key, iv, false);
	Bytes plain(sealed.size() + BlockSize);
	int length = 0, last = 0;
	// Fails when the input isn't whole blocks or the padding at its end doesn't fit. The last
	// block is held back until the final call: 32 sealed bytes may give 16 and then 4.
	if (!EVP_DecryptUpdate(context.get(), plain.data(), &length, sealed.data(), int(sealed.size())) ||
		!EVP_DecryptFinal_ex(context.get(), plain.data() + length, &last))
		return std::nullopt;
	plain.resize(size_t(length + last));
	return plain;
}

bool Crypto::SameBytes(ByteView a, ByteView b) {
	// The comparison takes the same time wherever the bytes differ; only a difference in length
	// returns early.
	return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string Crypto::Hex(ByteView data) {
	constexpr char Digits[] = "0123456789abcdef";
	std::string text;
	text.reserve(data.size() * 2);
	for (uint8_t byte : data) {
		text += Digits[byte >> 4];
		text += Digits[byte & 15];
	}
	return text;
}

std::string Crypto::Base64(ByteView data) {
	// Every 3 bytes begun take 4 characters: 4 bytes reserve 6 / 3 * 4 + 1 = 9, and the call
	// returns 8, which cuts off the zero.
	std::string text((data.size() + 2) / 3 * 4 + 1, '\0'); // the library adds a closing zero
	text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), data.data(), int(data.size()))));
	return text;
}

std::optional<Bytes> Crypto::FromBase64(std::string_view text) {
	constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
	// With no foreign character the search gives `npos`, which the minimum turns into the full
	// length, so the padding is 0.
	const size_t digits = std::min(text.find_first_not_of(Alphabet), text.size());
	const size_t padding = text.size() - digits;
	if (text.size() % 4 != 0 || padding > 2 || text.substr(digits) != std::string_view("==").substr(0, padding))
		return std::nullopt;

	Bytes data(text.size() / 4 * 3);
	EVP_DecodeBlock(data.data(), reinterpret_cast<const uint8_t*>(text.data()), int(text.size()));
	// The library decodes each `=` as zero bits and counts the byte. "TQ==" has 2 digits and 2 of
	// padding: 3 bytes are written and 1 is kept.
	data.resize(data.size() - padding);
	return data;
}

std::string Crypto::PercentEncode(std::string_view text) {
	constexpr std::string_view Kept = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~";
	constexpr char Digits[] = "0123456789ABCDEF";
	std::string encoded;
	for (char c : text) {
		if (Kept.find(c) != Kept.npos)
			encoded += c;
		else
			(((encoded += '%') += Digits[uint8_t(c) >> 4]) += Digits[uint8_t(c) & 15]);
	}
	return encoded;
}

Bytes Crypto::Deflate(ByteView data) {
	DeflateStream stream;
	// An upper bound for this stream's settings, so a single call with `Z_FINISH` can complete the
	// work.
	Bytes packed(deflateBound(&stream, data.size()));
	// zlib's field isn't const, but the input is only read.
	stream.next_in = const_cast<uint8_t*>(data.data());
	stream.avail_in = uInt(data.size());
	stream.next_out = packed.data();
	stream.avail_out = uInt(packed.size());
	Require(deflate(&stream, Z_FINISH) == Z_STREAM_END, "Deflate");
	packed.resize(stream.total_out);
	return packed;
}

std::optional<Bytes> Crypto::Inflate(ByteView data, size_t limit) {
	InflateStream stream;
	stream.next_in = const_cast<uint8_t*>(data.data());
	stream.avail_in = uInt(data.size());
	Bytes plain(std::min(limit, data.size() * 4) + 1); // one byte more than allowed tells "too large" from "just full"
	while (true) {
		// Set anew each round, since `resize` may have moved the buffer.
		stream.next_out = plain.data() + stream.total_out;
		stream.avail_out = uInt(plain.size() - stream.total_out);
		const int result = inflate(&stream, Z_NO_FLUSH);
		if (stream.total_out > limit) return std::nullopt;
		if (result == Z_STREAM_END) break;
		// Room left over without the end of the stream means that the input ran out.
		if (result != Z_OK || stream.avail_out != 0) return std::nullopt; // broken, or the end is missing
		// Grows only when full. For 100 bytes and a limit of 1000 the sizes are 401, 803 and 1001;
		// filling the last one exceeds the limit, which ends the loop.
		plain.resize(std::min(limit, plain.size() * 2) + 1);
	}
	plain.resize(stream.total_out);
	return plain;
}

// The result of one piece, passed as `soFar` with the next, gives the sum over both.
uint32_t Crypto::Crc32(ByteView data, uint32_t soFar) { return SumOf(crc32_z, data, soFar); }
uint32_t Crypto::Adler32(ByteView data, uint32_t soFar) { return SumOf(adler32_z, data, soFar); }

} // namespace Torvella::Engine
