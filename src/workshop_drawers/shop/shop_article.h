#pragma once

#include "data/catalogue/catalogue_records.h"
#include "engine/core/event.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

class ShopPreview3D;

/// The shop's page of one part: what it looks like, what the master says of it on this scooter, its figures, and the
/// buttons to buy it and to take it to the bench. Cranks come in several strokes: all of it is about the chosen one.
class ShopArticle final : public Engine::Component {
public:
	static ShopArticle& Build(Node& parent, Area area);

	PartPtr selected;        // null = an empty page
	float chosenStroke = 0;  // mm; 0 = none
	float strokeFilter = 0;  // to which the list is narrowed; 0 = all
	std::string department;  // where the part lies, for the player
	Engine::Event<> changed; // something was bought or mounted

	void ShowDetail();
	void Leave();      // the model is put away
	void FocusFirst(); // gives a pad its first button
	Engine::Button& BackButton() const { return *backBtn; }

	void Buy();
	void Mount();

private:
	void ChooseStroke();
	void ShowVerdict(const PartPtr& judged);
	void ShowButtons();
	void PlaceTexts();

	Engine::Text *detailName = nullptr, *detailPrice = nullptr, *detailPower = nullptr;
	Engine::Text *detailStatus = nullptr, *detailSpecs = nullptr;
	Engine::Image* detailLight = nullptr;
	Engine::Button *backBtn = nullptr, *buyBtn = nullptr, *mountBtn = nullptr;
	Node* strokeRow = nullptr;
	std::vector<Engine::Button*> strokeBtns;
	ShopPreview3D* preview = nullptr;
};

} // namespace Torvella::AllodolaSim
