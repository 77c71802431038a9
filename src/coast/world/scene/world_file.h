#pragma once

#include "coast/world/scene/built_coast.h"

/// A whole coast that was built beforehand, in one file: for machines that are slow to build it. None is shipped with
/// the game. It holds for one version of the builders and one layout of the road; its header says which.
///
/// Numbers are little-endian, counts and indices int32, texts a length in groups of 7 bits and UTF-8. In this order:
/// header; materials, meshes, objects; chunks, terrain tiles, bands, landmarks, regions of props; crosswalks, manholes,
/// the bridge, boats ashore. The functions of world_file.cpp read one record each, field by field.
namespace Torvella::AllodolaSim::WorldFile {

inline constexpr std::string_view Magic = "SS163BK2", GenVersion = "2026-11-30-1",
								  BakeResource = "SS163/costiera_ss163";

/// Builds the file's coast below `root`. Null, with nothing left of it there, when there is no such file, or none that
/// can be used: a line in the log says why.
std::unique_ptr<BuiltCoast> TryLoadBake(Engine::Node& root, const CoastLayout& layout);
int32_t LayoutHash(const CoastLayout& layout);

} // namespace Torvella::AllodolaSim::WorldFile
