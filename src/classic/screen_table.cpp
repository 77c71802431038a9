#include "classic/porting/dremel_screen.h"
#include "classic/shell/settings_screen.h"

namespace Torvella {

namespace {

template <class T>
std::unique_ptr<GameScreen> Make(GameApp& app) {
	return std::make_unique<T>(app);
}

// A new screen needs its header above and its name in the last column.
// clang-format off
constexpr ScreenRow Table[] = {
	//                       room   top bar           pad menu, button to leave
	{GameApp::Scr::Garage,    true,  ScreenRow::Title, true,  "",      nullptr},
	{GameApp::Scr::Shop,      false, ScreenRow::Title, true,  "B",     nullptr},
	{GameApp::Scr::Mount,     true,  ScreenRow::Title, true,  "B",     nullptr},
	{GameApp::Scr::Dyno,      false, ScreenRow::Title, false, "Start", nullptr},
	{GameApp::Scr::Mechanic,  false, ScreenRow::Title, true,  "B",     nullptr},
	{GameApp::Scr::Dremel,    false, ScreenRow::Title, true,  "B",     Make<DremelScreen>},
	{GameApp::Scr::Squish,    true,  ScreenRow::Title, true,  "B",     nullptr},
	{GameApp::Scr::TrackMenu, false, ScreenRow::Title, true,  "B",     nullptr},
	{GameApp::Scr::Track,     false, ScreenRow::Own,   false, "",      nullptr},
	{GameApp::Scr::Direct,    false, ScreenRow::Own,   true,  "",      nullptr},
	{GameApp::Scr::Settings,  false, ScreenRow::Title, true,  "B",     Make<SettingsScreen>},
};
// clang-format on

} // namespace

std::span<const ScreenRow, GameApp::ScrCount> ScreenTable() { return Table; }

} // namespace Torvella
