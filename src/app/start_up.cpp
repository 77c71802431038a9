/*
 * Starts the game, runs its frame loop and takes it down again. `Main` connects the modules, takes
 * a lock on the data folder and checks what could hinder a game before any graphics start. Then
 * the engine starts, the first scene loads between the two halves of the preparation, and `Play`
 * repeats frames until quitting is requested. A problem found on the way there ends in one message
 * and exit code 1; a normal end gives 0.
 */
#include "app/start_up.h"

#include <chrono>
#include <thread>

#include "advisor/connect.h"
#include "classic/connect.h"
#include "data/build_settings.h"
#include "data/career/save_slots.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/core/system.h"
#include "engine/engine.h"
#include "engine/platform/window.h"
#include "hub/connect.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/connect.h"
#include "racing/connect.h"
#include "simulation/connect.h"
#include "ui_input/adaptation/display_settings.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/connect.h"
#include "ui_input/input/joystick_bridge.h"
#include "ui_input/transitions/scene_transition.h"
#include "visuals/connect.h"
#include "workshop_drawers/connect.h"
#include "workshop_rules/connect.h"
#include "workshop_scene/connect.h"

namespace Torvella::App {

using namespace Engine;

void Connect() {
	ConnectSimulation();
	AllodolaSim::ConnectWorkshopRules();
	AllodolaSim::ConnectUiInput();
	AllodolaSim::ConnectVisuals();
	AllodolaSim::ConnectAdvisor();
	AllodolaSim::ConnectWorkshopScene();
	AllodolaSim::ConnectWorkshopDrawers();
	AllodolaSim::ConnectRacing();
	Cloud::ConnectOnline();
	ConnectClassic();
	AllodolaSim::ConnectHub();
}

void BeforeFirstScene() {
	SaveGameSystem::AutoActivate();
	JoystickBridge::Install();
	AllodolaSim::SmartGamepadFocusManager::Boot();
}

void AfterFirstScene() {
	AllodolaSim::ResponsiveMobileUIScaler::Boot();
	AllodolaSim::PcDisplaySettings::Boot();
	Cloud::BootOnline();
}

/// Frames as fast as the screen takes them. `picture`: a file that always shows the latest screen, for where nobody
/// sees the window.
static void Play(const std::filesystem::path& picture) {
	using Time = std::chrono::steady_clock;
	constexpr auto PictureEvery = std::chrono::seconds(2);
	constexpr int RateUnseen = 20; // frames a second, when no picture holds the loop back
	Time::time_point last = Time::now(), nextPicture = last + PictureEvery;
	const auto frame = [&] {
		const Time::time_point now = Time::now();
		const bool unseen = Window::IsMinimised();
		// A minimised window still gets its frames, so the game goes on; the second argument only
		// passes on that nobody sees them.
		Loop::Frame(std::chrono::duration<double>(now - last).count(), !unseen);
		last = now;
		if (!picture.empty() && now > nextPicture) {
			Graphics::SavePicture(picture);
			nextPicture = now + PictureEvery;
		}
		// The wait counts from the start of the frame, so the frame's own work is taken out of it:
		// at 60 a second, 10 ms of work leave about 6.7 ms of sleep. A target rate of 0 means no
		// sleep here.
		if (const int rate = unseen ? RateUnseen : Quality::Current().targetFrameRate)
			std::this_thread::sleep_until(now + std::chrono::duration<double>(1.0 / rate));
	};
	while (!Loop::QuitRequested()) frame();
	// The upload is waited for with whole frames instead of a blocking call, and quitting plays no
	// part in this second loop.
	Cloud::GarageCloudSync::BeginLastUpload();
	while (Cloud::GarageCloudSync::LastUploadGoesOn()) frame();
}

/// Why there can be no game, for the player; null = nothing.
static const char* WhatHinders(const System::Lock& folder) {
	// The lock is asked first, so that a second game gives up before it comes to the catalogue.
	if (folder.Taken()) return "Il gioco è già aperto.";
	std::error_code ignored;
	// With an error code the query doesn't throw; a folder that can't be read counts as missing.
	if (!std::filesystem::is_directory(Resources::Folder(), ignored))
		return "Mancano i file del gioco: estrai tutto il file zip, poi avvia il gioco dalla cartella estratta.";
	if (!DatabaseManager::MakeUsable())
		return "Il catalogo di pezzi e veicoli manca o è rovinato. Reinstalla il gioco.";
	return nullptr;
}

int Main(int argc, char** argv) {
	System::KeepFreedMemory({.keptMB = 64, .stepMB = 4, .largestMB = 64});
	const std::filesystem::path picture = argc == 3 && std::string_view(argv[1]) == "--picture" ? argv[2] : "";
	Connect();
	// A local of `Main`, so the lock outlasts the last upload and the engine's stop.
	const System::Lock folder(Files::DataFolder() / "in_uso"); // two games would write over each other's careers
	if (folder.Held()) System::KeepMessages(Files::DataFolder() / "log.txt"); // not over those of a running game
	const auto giveUp = [&picture](const char* problem) {
		Log::Error(problem);
		if (picture.empty()) Window::Tell("Allodola", problem); // else nobody sees it
		return 1;
	};
	if (const char* problem = WhatHinders(folder)) return giveUp(problem);
	System::OutliveTerminal();
	if (!StartEngine(Graphics::Mode::Window, 1280, 800))
		return giveUp("La grafica non parte: serve una scheda con OpenGL 4.5. Prova ad aggiornarne il driver.");
	BeforeFirstScene();
	Scenes::LoadNow(FIRST_SCENE);
	AfterFirstScene();
	AllodolaSim::SceneTransitionManager::CoverFirst();
	Play(picture);
	Loop::Shutdown();
	StopEngine();
	return 0;
}

} // namespace Torvella::App
