/*
 * Checks hashes, checksums, encryption, text encodings and compression against fixed results, and
 * that broken input is refused. Functions that can fail return an optional value, so a refusal is
 * an empty result and differs from a valid result of no bytes. Two small helpers turn text into
 * the bytes to compare with.
 */
#include "engine/core/crypto.h"

#include <gtest/gtest.h>

using namespace Torvella::Engine;

namespace {

// Takes two digits for each byte, without spaces or prefix; the number of digits must be even.
Bytes FromHex(std::string_view text) {
	Bytes bytes;
	for (size_t i = 0; i < text.size(); i += 2)
		bytes.push_back(uint8_t(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
	return bytes;
}

Bytes Copy(std::string_view text) { return Bytes(text.begin(), text.end()); }

} // namespace

// Published test vectors: whatever reads our files and checksums elsewhere follows the same standards.
TEST(Crypto, StandardVectors) {
	EXPECT_EQ(Crypto::Hex(Crypto::Sha256(AsBytes("abc"))),
			  "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
	EXPECT_EQ(Crypto::Hex(Crypto::HmacSha256(AsBytes("Jefe"), AsBytes("what do ya want for nothing?"))),
			  "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
	EXPECT_EQ(Crypto::Hex(Crypto::HmacSha256({}, {})),
			  "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
	EXPECT_EQ(Crypto::Hex(Crypto::Pbkdf2HmacSha256(AsBytes("password"), AsBytes("salt"), 4096, 32)),
			  "c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a");
	EXPECT_EQ(Crypto::Crc32(AsBytes("123456789")), 0xCBF43926u);
	EXPECT_EQ(Crypto::Adler32(AsBytes("Wikipedia")), 0x11E60398u);

	const Bytes key = FromHex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4");
	const Bytes iv = FromHex("000102030405060708090a0b0c0d0e0f");
	const Bytes plain = FromHex("6bc1bee22e409f96e93d7e117393172a");
	const Bytes sealed = Crypto::EncryptAes(key, iv, plain);
	EXPECT_EQ(sealed.size(), 32u) << "a whole block of padding follows a whole block";
	// Only the first block is compared with the known one; the second holds nothing but padding.
	EXPECT_EQ(Crypto::Hex(ByteView(sealed).first(16)), "f58c4c04d6e5f1ba779eabfb5f7bfbd6");
	EXPECT_EQ(Crypto::DecryptAes(key, iv, sealed), plain);
	EXPECT_FALSE(Crypto::DecryptAes(key, iv, ByteView(sealed).first(31)));
	// Even an empty text is sealed into one block of padding, so no bytes at all cannot be a
	// sealed text.
	EXPECT_FALSE(Crypto::DecryptAes(key, iv, {}));
}

TEST(Crypto, SumsGoOnPieceByPiece) {
	// The sum of the first piece is handed on as the start of the next.
	EXPECT_EQ(Crypto::Crc32(AsBytes("56789"), Crypto::Crc32(AsBytes("1234"))), Crypto::Crc32(AsBytes("123456789")));
	EXPECT_EQ(Crypto::Adler32({}), 1u);
}

TEST(Crypto, Base64) {
	// The last bytes split into the six-bit values 62, 63, 63, 62 and so reach both signs beyond
	// letters and digits.
	const std::pair<std::string_view, std::string_view> cases[] = {
		{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF\xFE", "+//+"}};
	for (const auto& [plain, encoded] : cases) {
		EXPECT_EQ(Crypto::Base64(AsBytes(plain)), encoded);
		EXPECT_EQ(Crypto::FromBase64(encoded), Copy(plain));
	}
	// Padding must be complete and stand only at the end, and not even white space is skipped.
	for (const char* bad : {"Zg", "Zg=", "Z===", "Zg==Zg==", "Zg=a", "Zm 9", "Zm9v\n", "===="})
		EXPECT_FALSE(Crypto::FromBase64(bad)) << bad;
}

TEST(Crypto, PercentEncodeKeepsOnlyUnreservedCharacters) {
	EXPECT_EQ(Crypto::PercentEncode("aZ09-_.~ /&\xC3\xA8"), "aZ09-_.~%20%2F%26%C3%A8");
}

TEST(Crypto, InflateRefusesBrokenAndOversizedData) {
	const Bytes plain(100000, 'a');
	const Bytes packed = Crypto::Deflate(plain);
	EXPECT_LT(packed.size(), 1000u);
	EXPECT_EQ(Crypto::Inflate(packed, plain.size()), plain);
	EXPECT_EQ(Crypto::Inflate(Crypto::Deflate({}), 0), Bytes());
	// The limit is the largest size allowed: exactly 100000 passes, one less is refused rather
	// than cut short.
	EXPECT_FALSE(Crypto::Inflate(packed, plain.size() - 1));
	EXPECT_FALSE(Crypto::Inflate(ByteView(packed).first(packed.size() - 1), plain.size()));
	EXPECT_FALSE(Crypto::Inflate(AsBytes("no such thing"), 1000));
	EXPECT_FALSE(Crypto::Inflate({}, 1000));
}

TEST(Crypto, GuidsDiffer) {
	const std::string guid = Crypto::Guid();
	EXPECT_EQ(guid.size(), 32u);
	EXPECT_EQ(guid.find_first_not_of("0123456789abcdef"), guid.npos);
	EXPECT_NE(guid, Crypto::Guid());
}
