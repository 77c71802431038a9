#pragma once

#include <string_view>
#include <vector>

/// Turns a short text, such as a link, into the modules of a QR code (ISO/IEC 18004, error correction level M).
namespace Torvella::Cloud::QrEncoder {

inline constexpr size_t LongestText = 213; // bytes

/// By row from the top, then column from the left; true = dark.
using Matrix = std::vector<std::vector<bool>>;
/// Raises std::invalid_argument for a text longer than that. Whoever draws the code leaves four light modules around
/// it.
Matrix Encode(std::string_view text);

} // namespace Torvella::Cloud::QrEncoder
