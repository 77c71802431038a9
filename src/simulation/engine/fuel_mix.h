#pragma once

#include "simulation/engine/engine_build.h"

/// The oil in a two-stroke's fuel, in percent: too little seizes a tuned engine, too much smokes and costs power.
/// `build` may be null: an engine that is not tuned.
namespace Torvella::FuelMixSystem {

inline constexpr float Min = 1, Max = 5, Step = 0.5f, Default = 2; // what the player can choose

bool Tuned(const EngineBuild* build);
float LowThreshold(const EngineBuild* build); // the least oil that is safe
std::string Advice(const EngineBuild* build); // Italian

float HeatFactor(const EngineBuild* build, float oil); // on the cylinder head's rise above the air's temperature
/// Damage a second by too little oil; the engine seizes at 1. `revs` is the share of the red line.
float SeizeRate(const EngineBuild* build, float oil, float revs, float throttle);
float PowerFactor(float oil);
bool Smoky(float oil);

} // namespace Torvella::FuelMixSystem
