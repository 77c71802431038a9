#pragma once

#include <string_view>

#include "engine/render/material.h"

namespace Torvella {

/// The plain materials of everything that is put together from boxes and cylinders, by name ("TV_Chrome"). Shared by
/// all: never change one.
namespace MaterialLibrary {

struct MatDef {
	std::string_view name;
	Engine::Colour color;
	float metallic, smooth; // 0..1
};

/// A material that ships under "Materials/" goes first. An unknown name gives asphalt.
Engine::MaterialPtr Get(std::string_view name);
Engine::MaterialPtr Create(const MatDef& definition);

} // namespace MaterialLibrary

} // namespace Torvella
