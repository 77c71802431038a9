#pragma once

#include <gmock/gmock.h>

#include "data/catalogue/content_store.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/exhaust_database.h"
#include "data/catalogue/technical_databases.h"
#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine_core/temporary_folder.h"

/// A test with a data folder of its own. It plays with the game's catalogue until it provides other data; `log` holds
/// what was logged.
class DataTest : public testing::Test {
protected:
	DataTest() {
		Torvella::Engine::Log::SetPrinted(Torvella::Engine::Log::Level(99));
		Torvella::Engine::Files::SetDataFolder(folder.path);
	}
	~DataTest() override {
		if (std::filesystem::remove_all(Torvella::ContentStore::Root()) > 0) ReloadData();
		Torvella::Engine::Log::RemoveListener(listener);
		Torvella::Engine::Log::SetPrinted(Torvella::Engine::Log::Level::Info);
	}

	/// As if an update had brought this text. Takes effect with `ReloadData`.
	void Provide(const std::string& path, std::string_view text) {
		Torvella::Engine::Files::WriteWhole(Torvella::ContentStore::ActiveDir() / (path + ".json"), text);
	}
	void ProvideCatalogue(const std::string& parts, const std::string& vehicles) {
		Provide("Database/parts_database", R"({"parts":[)" + parts + "]}");
		Provide("Database/vehicles_database", R"({"vehicles":[)" + vehicles + "]}");
		ReloadData();
	}
	static void ReloadData() {
		Torvella::ExhaustDatabase::Reload();
		Torvella::TechnicalDatabases::Reload();
		Torvella::DatabaseManager::Reload();
	}

	const TemporaryFolder folder;
	std::vector<std::string> log;

private:
	int listener = Torvella::Engine::Log::AddListener(
		[this](Torvella::Engine::Log::Level, const std::string& line) { log.push_back(line); });
};
