/*
 * Ties each screen of the classic garage to its shell settings and to the function that creates
 * it. The makers come from one template, so screens of different types fit the same plain function
 * pointer. The table is read by position, with the number of a `Scr` value as the index, so the
 * order of the rows matters as much as what they hold.
 */
#include "classic/dyno/dyno_screen.h"
#include "classic/garage/direct_screen.h"
#include "classic/garage/garage_screen.h"
#include "classic/garage/mount_screen.h"
#include "classic/mechanic/mechanic_screen.h"
#include "classic/mechanic/squish_screen.h"
#include "classic/porting/dremel_screen.h"
#include "classic/shell/settings_screen.h"
#include "classic/shop/shop_screen.h"
#include "classic/track/track_screen.h"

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
	{GameApp::Scr::Garage,    true,  ScreenRow::Title, true,  "",      Make<GarageScreen>},
	{GameApp::Scr::Shop,      false, ScreenRow::Title, true,  "B",     Make<ShopScreen>},
	{GameApp::Scr::Mount,     true,  ScreenRow::Title, true,  "B",     Make<MountScreen>},
	{GameApp::Scr::Dyno,      false, ScreenRow::Title, false, "Start", Make<DynoScreen>},
	{GameApp::Scr::Mechanic,  false, ScreenRow::Title, true,  "B",     Make<MechanicScreen>},
	{GameApp::Scr::Dremel,    false, ScreenRow::Title, true,  "B",     Make<DremelScreen>},
	{GameApp::Scr::Squish,    true,  ScreenRow::Title, true,  "B",     Make<SquishScreen>},
	{GameApp::Scr::TrackMenu, false, ScreenRow::Title, true,  "B",     Make<TrackMenuScreen>},
	{GameApp::Scr::Track,     false, ScreenRow::Own,   false, "",      Make<TrackScreen>},
	{GameApp::Scr::Direct,    false, ScreenRow::Own,   true,  "",      Make<DirectScreen>},
	{GameApp::Scr::Settings,  false, ScreenRow::Title, true,  "B",     Make<SettingsScreen>},
};
// clang-format on

} // namespace

// The span has a fixed length, so a table with more or fewer rows than `ScrCount` does not
// compile. Two swapped rows would compile, and each screen would then get the other's bar and
// leave button.
std::span<const ScreenRow, GameApp::ScrCount> ScreenTable() { return Table; }

} // namespace Torvella
