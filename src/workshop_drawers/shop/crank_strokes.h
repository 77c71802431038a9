#pragma once

#include <functional>

#include "data/catalogue/catalogue_records.h"
#include "ui_input/kits/allodola_ui.h"

/// Crankshafts of one kind come in several strokes. Which are on offer, what the master says of one, and the buttons to
/// choose it. Lengths are mm; texts are Italian.
namespace Torvella::AllodolaSim::CrankStrokes {

std::string StrokeTxt(float stroke); // "51,0"
bool OffersStroke(const PartData& crank, float stroke);
std::vector<float> AllStrokes(); // of all cranks in the shop, rising
/// The stroke with which a crank's page opens: the one that the list is narrowed to (0 = none), else the mounted
/// cylinder's, else the first.
float DefaultStroke(const std::vector<float>& options, float filter);

std::string StrokeSummary(float stroke); // with the mounted cylinder
std::string StrokeMaestro(float stroke); // what becomes of the squish

/// Fills a row with a button for each stroke, called `prefix` and the stroke; 0 stands for all. The chosen one is lit.
std::vector<Engine::Button*> BuildButtons(Node& row, std::string_view prefix, const std::vector<float>& strokes,
										  float chosen, const std::function<void(float stroke)>& choose);

} // namespace Torvella::AllodolaSim::CrankStrokes
