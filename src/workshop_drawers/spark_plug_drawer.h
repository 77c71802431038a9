#pragma once

#include <memory>

#include "engine/core/node.h"
#include "simulation/running/fault_descriptions.h"

namespace Torvella::AllodolaSim {

/// The drawer "ISPEZIONE CANDELA": the player unscrews the spark plug and reads from its colour whether the engine runs
/// lean or rich. While the plug is in the engine, there is nothing to read.
class SparkPlugReaderUI final : public Engine::Component {
public:
	/// Below a canvas, at the place of a drawer.
	static SparkPlugReaderUI& Build(Engine::Node& parent);

	void Inspect(); // unscrews the plug; what needs a repair is also posted to the master's log
	void Renew();   // a new plug, which has seen nothing yet
	void Show(const SparkPlugReading& reading);

	void OnEnable() override;
	SparkPlugReaderUI();
	~SparkPlugReaderUI() override;

private:
	struct Widgets;
	std::unique_ptr<Widgets> widgets;
	bool shown = false; // the plug in use has been unscrewed and read
};

} // namespace Torvella::AllodolaSim
