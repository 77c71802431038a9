#pragma once

#include "engine/core/event.h"
#include "engine/core/node.h"
#include "engine/render/post_volume.h"

namespace Torvella::AllodolaSim {

enum class QualityPreset { Auto, MobilePerformance, Balanced, MaxPC, UltraPC };

/// Turns the player's one choice into render settings and a look for the whole picture, in every scene. Others read
/// `Effective` to decide how much detail they build.
class AdaptiveQualityManager final : public Engine::Component {
public:
	/// Made when first asked for; stays over scene changes.
	static AdaptiveQualityManager& I();

	QualityPreset Effective = QualityPreset::Balanced; // MobilePerformance, Balanced or MaxPC
	bool Ultra = false;                                // MaxPC with longer shadows and more detail

	static QualityPreset Preset(); // as chosen; phones have no UltraPC
	static void SetPreset(QualityPreset preset);
	static std::string Label(QualityPreset preset);
	void Apply();
	void SetRaceSharp(bool on); // no blur of any kind in the race

	/// What `Auto` means on a machine.
	struct Machine {
		bool mobile;
		int memoryMB, graphicsMB, cores;
		bool processorDraws = false; // there is no graphics card
	};
	static QualityPreset AutomaticFor(const Machine& machine);

	void OnCreate() override;

private:
	void SetUpScene();

	Engine::Handle<Engine::PostVolume> volume;
	Engine::Subscription sceneLoaded;
};

} // namespace Torvella::AllodolaSim
