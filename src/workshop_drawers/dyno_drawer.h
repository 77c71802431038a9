#pragma once

#include <memory>

#include "engine/core/node.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

/// The drawer "BANCO PROVA": the curves of the present pull over those of a stored one, the engine's readings, and the
/// controls for pull, gear, main jet and ignition. It only shows and asks; the dyno run and the session do the work.
class DynoTelemetryUI final : public Engine::Component {
public:
	/// The ghost's curves are grey, as in the legend, with a trace of their own colour.
	static constexpr Engine::Colour GhostPower{0.68f, 0.58f, 0.58f, 0.7f}, GhostTorque{0.56f, 0.61f, 0.68f, 0.7f};

	/// Below a canvas, at the place of a drawer.
	static DynoTelemetryUI& Build(Engine::Node& parent);

	void OnFrame() override;
	DynoTelemetryUI();
	~DynoTelemetryUI() override;

private:
	struct Widgets;
	std::unique_ptr<Widgets> widgets;
	RunPhase lastPhase = RunPhase::Idle; // a failure is told once
};

} // namespace Torvella::AllodolaSim
