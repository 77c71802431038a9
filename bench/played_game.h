/*
 * Brings up the whole game inside a benchmark and steps it frame by frame. The constructor
 * prepares an empty data folder, starts the engine, loads the scene and runs some frames to settle
 * it; the destructor shuts down the loop, then the engine, and deletes the folder last. Keep one
 * object alive at a time, since all share the same folder and the same global loop.
 */
#pragma once

#include <filesystem>

#include "app/start_up.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/system.h"
#include "engine/engine.h"
#include "ui_input/adaptation/quality_manager.h"

/// The whole game in one of its scenes, on a new career kept in a folder that goes with it.
class PlayedGame {
public:
	using Mode = Torvella::Engine::Graphics::Mode;
	explicit PlayedGame(std::string_view scene, Mode mode = Mode::None, int frames = 30) {
		using namespace Torvella;
		Engine::System::KeepFreedMemory({.keptMB = 64, .stepMB = 4, .largestMB = 64}); // as the game does first
		Engine::Log::SetPrinted(Engine::Log::Level::Error);
		std::filesystem::remove_all(folder);
		Engine::Files::SetDataFolder(folder);
		// Static, so that Connect runs once per process however many games are made; the comma
		// turns the call into true.
		static const bool connected = (App::Connect(), true);
		started = connected && Engine::StartEngine(mode, 1280, 800);
		if (mode != Mode::None) AllodolaSim::AdaptiveQualityManager::SetPreset(AllodolaSim::QualityPreset::Balanced);
		App::BeforeFirstScene();
		Engine::Scenes::LoadNow(scene);
		App::AfterFirstScene();
		Frames(frames);
	}
	~PlayedGame() {
		Torvella::Engine::Loop::Shutdown();
		Torvella::Engine::StopEngine();
		std::filesystem::remove_all(folder);
	}
	// A count of zero or less runs no frame.
	static void Frames(int count, double seconds = 1 / 60.0) {
		while (count-- > 0) Torvella::Engine::Loop::Frame(seconds);
	}
	bool started = false;

private:
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "allodola-bench";
};
