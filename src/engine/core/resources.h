#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>

#include "engine/core/files.h"

/// What ships with the game, by path without extension ("Database/parts_database"), from the `content` folder beside
/// the program. What is missing is "none", never an error; so is a path that would leave the folder.
namespace Torvella::Engine::Resources {

std::optional<std::string> Text(std::string_view path); // .json, .txt
std::optional<Bytes> Binary(std::string_view path);     // .bytes

/// The file behind a path with one of the extensions (".png"), tried in order; nothing when there is none.
std::optional<std::filesystem::path> Find(std::string_view path, std::initializer_list<std::string_view> extensions);

/// Textures, models, materials and shaders: the drawing half of the engine registers how each is loaded. What is loaded
/// is shared as long as somebody holds it.
template <class T>
std::shared_ptr<T> Load(std::string_view path);
template <class T>
void SetLoader(std::function<std::shared_ptr<T>(std::string_view path)> loader);

/// Another folder than the one beside the program.
void SetFolder(const std::filesystem::path& folder);
const std::filesystem::path& Folder();

namespace Detail {
using AnyLoader = std::function<std::shared_ptr<void>(std::string_view path)>;
std::shared_ptr<void> Load(std::type_index type, std::string_view path);
void SetLoader(std::type_index type, AnyLoader loader);
} // namespace Detail

template <class T>
std::shared_ptr<T> Load(std::string_view path) {
	return std::static_pointer_cast<T>(Detail::Load(typeid(T), path));
}
template <class T>
void SetLoader(std::function<std::shared_ptr<T>(std::string_view path)> loader) {
	Detail::SetLoader(typeid(T), std::move(loader));
}

} // namespace Torvella::Engine::Resources
