#pragma once

#include "engine/render/card/picture_buffer.h"

/// Drivers make a shader when something is first drawn with it, which takes longer than a frame. So the first frames of
/// a scene, behind its loading screen, draw every surface once that there is, hidden or not, in every kind of view: too
/// small to be seen. Play then begins with all shaders there.
namespace Torvella::Engine::Rehearsal {

/// A picture was drawn into such a buffer, with these `Look::Feature`s of its view.
void Note(uint32_t features, const PictureBuffer::Kind& buffer);

/// After each frame: goes on with what is missing, for a tenth of a second at most.
void Continue();
bool UnderWay(); // and frames are being drawn

} // namespace Torvella::Engine::Rehearsal
