#pragma once

#include "engine/core/files.h"

namespace Torvella::Engine {

/// The smaller sizes of a picture that is cut out where its opacity is below `cutoff`: leaves, nets, signs. Plain means
/// would thin it out from afar; here every size keeps the same share of itself. RGBA, each half as large as the one
/// before, down to a single pixel.
std::vector<Bytes> CutOutMipmaps(ByteView rgba, int width, int height, float cutoff);

} // namespace Torvella::Engine
