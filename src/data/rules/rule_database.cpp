/*
 * Supplies the set of game rules that callers share, from an optional data file or else from the
 * built-in tables. Load takes the cached database first, then the file, then the defaults, and
 * keeps the result until the cache is cleared. Lookups by id, number or mode walk the lists from
 * the front and give null when nothing matches.
 */
#include "data/rules/rule_database.h"

#include "data/online/cloud_session.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"

namespace Torvella {

namespace {

DatabasePtr Cached;

// Ids are expected to be unique, as the first match wins. Records are dereferenced unchecked, so
// the lists must hold no null pointers.
template <class T>
std::shared_ptr<T> WithId(const std::vector<std::shared_ptr<T>>& list, std::string_view id) {
	for (const auto& record : list)
		if (record->id == id) return record;
	return nullptr;
}

/// The optional data file, when it is there and recent enough.
DatabasePtr FromResource() {
	const std::optional<std::string> text = Engine::Resources::Text(AllodolaSimDatabase::ResourcePath);
	if (!text) return nullptr;
	try {
		DatabasePtr database = Engine::ReadJson<AllodolaSimDatabase>(*text);
		// A file older than the built-in Version counts as missing, so outdated rules don't
		// displace newer defaults.
		return database && database->version >= AllodolaVudazaruzoData::Version ? database : nullptr;
	} catch (const Engine::JsonError& error) {
		// A malformed file is logged and then treated like a missing one, so Load goes on to the
		// defaults.
		Engine::Log::Error("[Database] " + std::string(AllodolaSimDatabase::ResourcePath) + ": " + error.what());
		return nullptr;
	}
}

} // namespace

GaragePtr AllodolaSimDatabase::Garage(std::string_view id) const { return WithId(garages, id); }
BlueprintPtr AllodolaSimDatabase::Blueprint(std::string_view id) const { return WithId(blueprints, id); }
LevelPtr AllodolaSimDatabase::Level(std::string_view id) const { return WithId(levels, id); }
MachiningPtr AllodolaSimDatabase::Machining(std::string_view id) const { return WithId(machining, id); }
RiderPtr AllodolaSimDatabase::Rider(std::string_view id) const { return WithId(aiRiders, id); }
RacePtr AllodolaSimDatabase::Race(std::string_view id) const { return WithId(races, id); }

// Free while a refresh token is held, the full entryFee otherwise.
int RaceEventDef::FeeNow() const { return Cloud::CloudSession::RefreshToken().empty() ? entryFee : 0; }

LevelPtr AllodolaSimDatabase::Level(int number) const {
	for (const LevelPtr& level : levels)
		if (level->level == number) return level;
	return nullptr;
}

RacePtr AllodolaSimDatabase::Race(RaceMode mode) const {
	for (const RacePtr& race : races)
		if (race->mode == mode) return race;
	return nullptr;
}

DatabasePtr AllodolaSimDatabase::Load() {
	if (!Cached) Cached = FromResource();
	if (!Cached) Cached = CreateDefault();
	return Cached;
}

// Databases already handed out live on through their shared pointers; the next Load reads the file
// or builds the defaults again.
void AllodolaSimDatabase::ClearCache() { Cached = nullptr; }

DatabasePtr AllodolaSimDatabase::CreateDefault() {
	auto database = std::make_shared<AllodolaSimDatabase>();
	AllodolaVudazaruzoData::Fill(*database);
	return database;
}

void AllodolaVudazaruzoData::Fill(AllodolaSimDatabase& database) {
	database.version = Version;
	database.garages = {GarageEnvironment::CreateMotoAllodola(), GarageEnvironment::CreateAuto()};
	database.machining = Machining();
	database.blueprints = {Vudazaruzo()};
	database.levels = Levels();
	database.aiRiders = Riders();
	database.races = Races();
}

} // namespace Torvella
