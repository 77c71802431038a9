#pragma once

#include <filesystem>

#include "engine/render/model.h"

namespace Torvella::AllodolaSim {

/// The model of an engine part by its mesh name ("M1_Cilindro"), wearing the workshop's materials. Null = there is
/// none.
Engine::ModelPtr LoadPartModel(std::string_view mesh);
bool HasPartModel(std::string_view mesh); // without loading it
std::filesystem::path PartModelFolder();

} // namespace Torvella::AllodolaSim
