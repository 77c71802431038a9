#pragma once

#include <array>

#include "data/career/career.h"
#include "data/rules/rule_database.h"
#include "engine/ui/controls.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// The shop's consultant: the player says how much power he wants and hears which tuning level gives it. The level's
/// parts are a checklist. Confirming it buys what is missing and opens the engine once for all parts that are ready.
class TuningConsultant final : public Engine::Component {
public:
	static TuningConsultant& Build(Node& parent, Area area);

	Engine::Event<> changed; // parts were bought or mounted
	Engine::Button& BackButton() const { return *backBtn; }
	void FocusFirst();

	void UpdateRecommendation(); // for the power on the slider
	void RefreshProject();
	void ConfirmProject();

private:
	static constexpr std::array<std::string_view, 7> ProjNames{
		"Cilindro", "Albero motore", "Carburatore", "Marmitta", "Frizione", "Primaria", "Guarnizione/basetta"};

	/// One line of the checklist.
	struct Choice {
		PartPtr part;         // null = the level has none
		bool mounted = false; // already on the scooter
		ItemPtr owned;        // a loose one; null = it must be bought
		bool chosen = false;
	};
	Choice ChoiceOf(size_t k) const;
	float ProjStroke(const PartData& part, size_t k) const;
	std::string ShowChoice(size_t k, const Choice& choice);
	void TryLevel();
	void Announce(const std::vector<std::string>& toAdapt, size_t parts, int steps, int spent);

	LevelPtr recommended;
	std::string projLevel;      // for which the checklist was last ticked
	std::array<bool, 7> projOn; // ticks
	Engine::Slider* cvSlider = nullptr;
	Engine::Text *cvTargetText = nullptr, *recommendationText = nullptr, *projTotalText = nullptr;
	std::array<Engine::Button*, 7> projBtns{};
	Engine::Button *backBtn = nullptr, *applyLevelBtn = nullptr, *projConfirmBtn = nullptr;
};

} // namespace Torvella::AllodolaSim
