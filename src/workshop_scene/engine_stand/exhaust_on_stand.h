#pragma once

#include "data/catalogue/part_function.h"
#include "engine/core/event.h"
#include "engine/core/node.h"

/// Draws the exhausts of the engine on its stand. Until somebody sets these calls, the exhaust's part models are shown.
namespace Torvella::AllodolaSim::ExhaustOnStand {

/// Both make a node below `parent`, called "Marmitta_…" or "Silenziatore_…". Null = this exhaust has no silencer of its
/// own.
inline Engine::Hook<Engine::Node*(ExhaustModel model, Engine::Node&parent)> BuildBody{"BuildBody"},
	BuildSilencer{"BuildSilencer"};

} // namespace Torvella::AllodolaSim::ExhaustOnStand
