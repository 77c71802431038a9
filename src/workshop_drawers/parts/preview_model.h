#pragma once

#include <map>

#include "data/catalogue/catalogue_records.h"
#include "engine/render/model.h"

namespace Torvella::AllodolaSim {

/// What is shown of a catalogue part.
struct PreviewModel {
	std::string caption; // Italian; empty for no part
	Engine::Box bounds;  // in the world; empty = there is no model
	int pieces = 0;      // models, and one for each renderer of what is built by code
};

/// Puts catalogue parts together from the models of engine parts, each of which is loaded once.
class PreviewModels {
public:
	/// Below `pivot`, around its place. `part` may be null.
	PreviewModel Build(const PartData* part, Engine::Node& pivot);

	/// Has the crankcase a reed valve, by its name and note?
	static bool Reed(const PartData& part);

private:
	Engine::ModelPtr Load(const std::string& mesh);

	std::map<std::string, Engine::ModelPtr> models; // null = there is none
};

} // namespace Torvella::AllodolaSim
