#pragma once

#include "data/catalogue_records.h"

/// What job a catalogue part does on a vehicle. `part` may be null everywhere.
namespace Torvella {

/// One part can be installed for each function: the category's name ("Carburetor") or "other:" and the shelf
/// ("other:albero"). Empty for no part.
std::string PartFunction(const PartData* part);

/// How an exhaust is built; chooses its 3D model. The numbers are the models'.
enum class ExhaustModel {
	PadellaBox = 1,
	SiluroTouring,
	BananaSemi,
	ConiSaldati,
	DownForward,
	RacingHighEnd,
};
ExhaustModel ExhaustModelFor(const PartData* exhaust); // SiluroTouring for no part

} // namespace Torvella
