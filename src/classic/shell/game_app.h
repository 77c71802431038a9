#pragma once

#include "data/career/career.h"
#include "engine/core/event.h"
#include "engine/render/camera.h"
#include "simulation/engine/engine_build.h"
#include "ui_input/input/mobile_input.h"
#include "ui_input/kits/ui_kit.h"

namespace Torvella {

class Garage3DWorkspace;
class GameScreen;

/// The classic garage: a small game of its own in scene "Main", on screens of the immediate GUI over a 3D room. The
/// workshop uses one of them, the porting bench. `GameApp` holds the career, changes the screens and draws what they
/// have in common; each screen is a `GameScreen` (game_screen.h), and screen_table.cpp lists them all.
///
/// Screens are drawn on a canvas 720 units high and `vw` wide, y down.
class GameApp final : public Engine::Component {
public:
	enum class Scr { Garage, Shop, Mount, Dyno, Mechanic, Dremel, Squish, TrackMenu, Track, Direct, Settings };
	static constexpr size_t ScrCount = size_t(Scr::Settings) + 1;

	/// Set before the scene is loaded, it opens on the porting bench; the next way to `Garage` then leads back to the
	/// workshop.
	static inline bool OpenDremelFromWorkshop = false;

	// The career, and the vehicle in hand. Screens change them in place and then call `Dirty`.
	SavePtr save;
	OwnedVehiclePtr ov;
	const BuildPtr& B();                // its engine as it is now
	void Retuned() { build = nullptr; } // that engine has changed
	bool Dirty();                       // it or anything else has: saves; false when that failed
	void SelectVehicle(const OwnedVehiclePtr& vehicle);
	void Say(const std::string& message); // in the master's log

	// Screens.
	Scr scr = Scr::Garage; // written directly, it leaves room and pad focus as they are
	void SetScr(Scr to);
	void SetScrInner(Scr to); // never to the workshop
	bool GoBack();            // from where he is; false when he has to stay
	void BuyToolInShop(const std::string& partId);
	/// Another screen, to call what it offers: `app.Screen<DynoScreen>().EnterDyno()`.
	template <class T>
	T& Screen() const;

	// What screens share.
	Engine::Handle<Engine::Camera> cam;
	Engine::Handle<Garage3DWorkspace> garage;
	Engine::Handle<MobileInputController> input; // hidden and off until a run needs it
	Engine::Vec2 scroll{0}, scroll2{0};          // back to zero with every change of screen
	std::string shopTab, shopSel, shopSearch;    // key of the tab, id of the chosen part, text sought
	float squishReading = -1;                    // mm; -1 = not measured on this vehicle

	// The canvas of this pass.
	static constexpr float vh = 720;
	float scale = 1; // pixels in a unit
	float vw = 1280;
	Engine::Vec2 FromPixel(Engine::Vec2 pixel) const; // counted from the bottom left, as pointers are

	// Drawing. Rectangles are left, top, width, height.
	using Rect = Engine::Rect;
	using Colour = Engine::Colour;
	bool Back(); // "< Indietro"; when it leads away, nothing more is drawn in this pass
	/// A large button of a menu, which the repair guide can point at by its id.
	static bool GBtn(std::string_view id, std::string_view title, std::string_view desc,
					 UiKit::Tone tone = UiKit::Tone::Normal);
	static void Header(std::string_view text);
	static void Panel(Rect at); // dark
	static void Frame(Rect at, Colour colour, float thickness);
	static void Dot(float x, float y, Colour colour);
	static const Engine::Gui::Style& sTitle();
	static const Engine::Gui::Style& sSmall();
	void TopBar(std::string_view title); // with the money

	GameApp();
	~GameApp() override;
	void OnStart() override;
	void OnFrame() override;
	void OnGui() override;
	void OnPause(bool paused) override;
	void OnQuit() override;
	void OnDestroy() override;

private:
	void LoadCareer();
	OwnedVehiclePtr FirstVehicle() const;
	void SetUpScene();
	void Step();
	GameScreen* Current() const { return screens[size_t(scr)].get(); }

	std::array<std::unique_ptr<GameScreen>, ScrCount> screens; // null = there is none
	BuildPtr build;                                            // null = to be made anew
	Engine::Subscription updateNews;                           // of newer builds of the game
};

template <class T>
T& GameApp::Screen() const {
	for (const std::unique_ptr<GameScreen>& screen : screens)
		if (T* found = dynamic_cast<T*>(screen.get())) return *found;
	throw std::logic_error("The classic garage has no such screen");
}

/// Render settings of this scene alone.
namespace GraphicsQuality {
inline constexpr std::string_view Key = "tv_fps30"; // of the preference: 1 = sharp
void Apply(bool quality30);                         // sharp at 30 frames a second, or fluid at 60
} // namespace GraphicsQuality

} // namespace Torvella
