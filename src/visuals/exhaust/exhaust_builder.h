#pragma once

#include <array>

#include "engine/core/node.h"
#include "visuals/exhaust/exhaust_shape.h"
#include "visuals/scooter/vehicle_visual.h"

/// Every exhaust of the catalogue is drawn in code as one of six models, from a box silencer to welded cones. Which one
/// a part is, `ExhaustModelFor` tells.
namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

/// What the shop calls the models, and the groups that it puts them in.
inline constexpr std::array<std::string_view, 7> Names{"",
													   "Padella Box",
													   "Siluro Touring",
													   "Banana Semiespansione",
													   "Espansione a Coni Saldati",
													   "Espansione Down & Forward",
													   "Espansione Racing High-End"};
inline constexpr std::array<std::string_view, 5> GroupNames{"", "Originale & Touring", "Sport / Semiespansione",
															"Racing coni saldati", "Racing High-End & Trofeo"};
constexpr int Group(ExhaustModel model) { return model < ExhaustModel::BananaSemi ? 1 : std::min(int(model) - 1, 4); }

// Each makes a node below `parent`, in the engine's axes, m. A plain model stands as on the engine's stand.
Engine::Node& BuildBody(const Layout& exhaust, Engine::Node& parent);
Engine::Node* BuildSilencer(const Layout& exhaust, Engine::Node& parent); // null = it has none of its own
Engine::Node& BuildFull(const Layout& exhaust, Engine::Node& parent);     // both
} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
