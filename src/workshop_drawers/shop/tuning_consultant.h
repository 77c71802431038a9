#pragma once

#include <array>

#include "data/career/career.h"
#include "data/rules/rule_database.h"
#include "engine/ui/controls.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_rules/master/adaptation_plan.h"

namespace Torvella::AllodolaSim {

/// The shop's consultant: the player says how much power he wants and hears which tuning level gives it. The level's
/// parts are a checklist. Confirming it buys what is missing and opens the engine once for all parts that are ready.
/// One that must be prepared first can be, before the engine is opened.
class TuningConsultant final : public Engine::Component {
public:
	static TuningConsultant& Build(Node& parent, Area area);

	Engine::Event<> changed; // parts were bought or mounted
	Engine::Button& BackButton() const { return *backBtn; }
	void FocusFirst();

	void UpdateRecommendation(); // for the power on the slider
	void RefreshProject();
	void ConfirmProject(int spent = 0); // euros, on its parts before

private:
	static constexpr std::array<std::string_view, 7> ProjNames{
		"Cilindro", "Albero motore", "Carburatore", "Marmitta", "Frizione", "Primaria", "Guarnizione/basetta"};

	/// One line of the checklist.
	struct Choice {
		PartPtr part;         // null = the level has none
		bool mounted = false; // already on the scooter
		ItemPtr owned;        // a loose one; null = it must be bought
		bool chosen = false;
		bool toAdapt = false; // would stay out: it must be prepared first
	};
	using Choices = std::array<Choice, 7>;
	Choice ChoiceOf(size_t k) const;
	Choices Checklist() const;
	float ProjStroke(const PartData& part, size_t k) const;
	std::string ShowChoice(size_t k, const Choice& choice);
	void TryLevel();
	std::vector<ItemPtr> BuyMissing(int& spent);
	void AdaptFirst(const ItemPtr& item, int spent);
	void OpenEngine(const AdaptationPlan::Project& project, int spent);
	void Announce(const AdaptationPlan::Project& project, int steps, int spent);

	LevelPtr recommended;
	std::string projLevel;      // for which the checklist was last ticked
	std::array<bool, 7> projOn; // ticks
	Engine::Slider* cvSlider = nullptr;
	Engine::Text *cvTargetText = nullptr, *recommendationText = nullptr, *projTotalText = nullptr;
	std::array<Engine::Button*, 7> projBtns{};
	Engine::Button *backBtn = nullptr, *applyLevelBtn = nullptr, *projConfirmBtn = nullptr;
};

} // namespace Torvella::AllodolaSim
