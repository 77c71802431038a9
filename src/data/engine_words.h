#pragma once

// The words of the engine layer that records and rules use all the time.

#include "engine/core/event.h"
#include "engine/core/json.h"
#include "engine/core/lists.h"
#include "engine/core/maths.h"

namespace Torvella {
using Engine::Colour;
using Engine::Event;
using Engine::Holds;
using Engine::Hook;
using Engine::IsOneOf;
using Engine::SharedRecord;
using Engine::Vec2;
using Engine::Vec3;
} // namespace Torvella
