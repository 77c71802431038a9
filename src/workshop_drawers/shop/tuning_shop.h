#pragma once

#include "data/catalogue/catalogue_records.h"
#include "engine/ui/controls.h"
#include "workshop_drawers/shop/shop_article.h"
#include "workshop_drawers/shop/tuning_consultant.h"

namespace Torvella::AllodolaSim {

/// The drawer "NEGOZIO": the parts of a department as a list with the master's verdict on each. Two other pages lie
/// over the list: that of one part (`ShopArticle`) and the consultant's (`TuningConsultant`).
class TuningShopUI final : public Engine::Component {
public:
	/// Its place on the workshop's canvas.
	static constexpr float ShopX0 = 0.03f, ShopY0 = 0.048f, ShopX1 = 0.97f, ShopY1 = 0.935f;

	static TuningShopUI& Build(Node& parent);
	/// The list is in front, and not only since this very press of the pad's back button.
	bool InList() const;

	// Straight to a page, for tests and benchmarks.
	void OpenCategoryForTest(int category);
	void SelectForTest(int category, std::string_view partId);
	void ChooseStrokeForTest(float stroke);

	void OnEnable() override { dirty = true; }
	void OnStart() override;
	void OnFrame() override;

private:
	enum View { List, Detail, Consultant };
	void BuildList();
	void SetView(View shown);
	void OpenCategory(int category);
	void Rebuild();
	void CollectParts();
	void AddRow(size_t index);
	void BuildFilterRow();
	void TintCategories();
	bool AmongCranks() const;

	std::vector<PartPtr> Shown; // of the list, in its order
	int cat = 0;                // department
	float strokeFilter = 0;     // mm, of the cranks; 0 = all
	bool dirty = true;          // the list must be made anew
	bool planOpen = false;      // an adaptation's, above the shop
	View view = List;
	int focusList = 0;      // frames until the pad gets a row
	int64_t backFrame = -1; // in which the pad's back button last left a page

	Engine::Text *moneyText = nullptr, *sortNote = nullptr;
	std::vector<Engine::Button*> categoryBtns;
	Node *listView = nullptr, *listContent = nullptr, *filterRow = nullptr;
	Engine::UiTransform* listScroll = nullptr;
	Engine::Button* consultBtn = nullptr;
	ShopArticle* article = nullptr;
	TuningConsultant* consultant = nullptr;
};

} // namespace Torvella::AllodolaSim
