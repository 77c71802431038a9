#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/core/files.h"

/// Thin, safe words for the cryptography that the game uses, and for the encodings around it.
namespace Torvella::Engine::Crypto {

using Digest = std::array<uint8_t, 32>;

Bytes RandomBytes(size_t count); // cryptographically strong
std::string Guid();              // 32 lower-case hexadecimal digits

Digest Sha256(ByteView data);
/// SHA-256 of a file, read piece by piece; usable from any thread. Raises FileError.
Digest Sha256OfFile(const std::filesystem::path& path);
Digest HmacSha256(ByteView key, ByteView data);
Bytes Pbkdf2HmacSha256(ByteView password, ByteView salt, int iterations, size_t length);

/// AES-256-CBC with PKCS7 padding: key of 32 bytes, start vector of 16. Decryption gives nothing when the padding is
/// wrong: check an HMAC first.
Bytes EncryptAes(ByteView key, ByteView iv, ByteView plain);
std::optional<Bytes> DecryptAes(ByteView key, ByteView iv, ByteView sealed);

/// Takes the same time whatever the bytes are.
bool SameBytes(ByteView a, ByteView b);

std::string Hex(ByteView data); // lower case
std::string Base64(ByteView data);
std::optional<Bytes> FromBase64(std::string_view text); // with padding; nothing when malformed
/// Everything but letters, digits and "-_.~" as %XX.
std::string PercentEncode(std::string_view text);

/// Deflate without header, best level; and back, giving nothing when broken or larger than `limit`.
Bytes Deflate(ByteView data);
std::optional<Bytes> Inflate(ByteView data, size_t limit);
uint32_t Crc32(ByteView data, uint32_t soFar = 0);
uint32_t Adler32(ByteView data, uint32_t soFar = 1);

} // namespace Torvella::Engine::Crypto
