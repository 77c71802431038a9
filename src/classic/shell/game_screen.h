#pragma once

#include "classic/shell/game_app.h"

namespace Torvella {

/// One screen of the classic garage. All are made when the scene starts and last as long as it, so their fields keep
/// what the player has set while he is elsewhere.
class GameScreen {
public:
	explicit GameScreen(GameApp& app) : app(app) {}
	virtual ~GameScreen() = default;
	GameScreen(const GameScreen&) = delete;
	using Rect = Engine::Rect;
	using Colour = Engine::Colour;

	virtual void Draw() = 0; // in every pass of the GUI while it is shown
	virtual void Update() {} // every frame while it is shown
	virtual void Left() {}   // the player has gone to another screen
	/// He wants to go back. False keeps him here; he has read why.
	virtual bool MayLeave() { return true; }
	/// Does the pad's left stick work here, instead of walking the buttons?
	virtual bool NeedsStick() const { return false; }

protected:
	GameApp& app;
};

/// What the shell does for a screen.
struct ScreenRow {
	GameApp::Scr scr;
	bool room; // the 3D room is seen behind it
	enum Top {
		Title,
		Own
	} // the usual bar at the top, or the screen draws all by itself
	top;
	bool menu;              // the pad walks its buttons
	std::string_view leave; // the pad's button that leads back to the garage; empty = none
	std::unique_ptr<GameScreen> (*make)(GameApp& app);
};
std::span<const ScreenRow, GameApp::ScrCount> ScreenTable(); // in the order of `Scr`

} // namespace Torvella
