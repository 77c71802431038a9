#pragma once

#include "coast/world/scene/prop_drawer.h"

namespace Torvella::AllodolaSim {

struct BuiltCoast;

/// For development: what the coast consists of, and what a frame costs. Nothing in the game asks.
namespace CoastReport {

// In Italian, the `top` greatest first.
std::string FrameInstanceStats(const PropDrawer& props, int top); // `CollectFrameStats` has to be on
std::string VisibleRendererStats(const BuiltCoast& coast, const Engine::Camera& camera, int top);
std::string MemoryStats(const BuiltCoast& coast);
/// "Pezzo/Collider" for a node in the coast's tree: its names without their numbers.
std::string Category(const BuiltCoast& coast, const Engine::Node& node);

// To see what something costs, leave it out.
void DebugSea(const BuiltCoast& coast, bool on);
void DebugTerrainShadows(const BuiltCoast& coast, bool on);
/// Everything farther than `distance` m is switched off; 0 = nothing. How much that is.
int DebugCullBeyond(const BuiltCoast& coast, Engine::Vec3 eye, float distance);

} // namespace CoastReport
} // namespace Torvella::AllodolaSim
