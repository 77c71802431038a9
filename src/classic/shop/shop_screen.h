#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// The parts catalogue for two-wheelers: shelves, cards, and one part in detail with the button that buys it. What is
/// bought lies in the store; `MountScreen` fits it.
class ShopScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

	struct Tab {
		std::string_view key, name;
	};
	static const std::array<Tab, 19> Tabs;
	static std::string_view TabOf(const PartData& part); // key; empty = on no shelf
	static std::string_view TabName(std::string_view key);

private:
	/// What the shop shows, until something in `key` changes.
	struct Listing {
		std::string key;
		std::vector<PartPtr> shown;
		std::array<int, 19> counts{}; // by tab
	};
	void List();
	bool Found(const PartData& part, const std::string& sought) const;
	PartPtr Selected(); // null when nothing is listed

	void DrawSearch();
	void DrawRail(Rect at);
	void DrawGrid(Rect at);
	void DrawCard(Rect at, const PartData& part, bool selected) const;
	void DrawBand(Rect at, const PartData& part) const;
	void DrawDetail(Rect at, const PartData& part);
	void DrawData(const PartData& part) const;
	void DrawBuyButton(Rect at, const PartData& part);
	static void RenderSlot(Rect at);
	bool Owned(const PartData& part) const; // a tool that needs no second one

	Listing listing;
	Engine::Vec2 railScroll{0}, gridScroll{0}, detailScroll{0};
};

} // namespace Torvella
