#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/log.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "online/cloud/deliveries.h"
#include "online/cloud/garage_cloud_sync.h"
#include "ui_input/kits/cloud_ui.h"

/// The saved slots and their copy in the cloud: whole files, up after a save, down when this device lacks them.
namespace Torvella::Cloud {

using namespace Engine;
namespace fs = std::filesystem;

static constexpr std::string_view MainFile = "torvella.tvs", SimFile = "allodolasim_state.json", MetaFile = "slot.json";
static constexpr std::string_view SlotFiles[] = {MainFile, SimFile, MetaFile};
static constexpr double PushEvery = 90; // s
/// With a user's id behind it: this device has taken over what that account had in the cloud.
static constexpr std::string_view RestoredKey = "TV.Cloud.Restored.";

namespace {
struct State {
	Handle<Component> host;
	bool pending = false; // saved since the last upload began
	bool pushing = false;
	double nextPush = 0;   // s, real time
	bool restored = false; // in this run, before the hand-over
};
State& TheState() {
	static State state;
	return state;
}
} // namespace

void GarageCloudSync::Forget() {
	TheState() = {};
	Deliveries::Unsaved = false;
}

bool GarageCloudSync::MayUpload() {
	const std::string& user = CloudSession::UserId;
	return !user.empty() && Preferences::Int(std::string(RestoredKey) + user) == 1;
}

// Up

/// The body of an upload, with the slot's files as they are now; empty when there are none.
static std::string PackSlot(int slot) {
	std::string files;
	for (const std::string_view name : SlotFiles) {
		const auto content = Files::TryReadBytes(SaveGameSystem::SlotFolder(slot) / name);
		if (!content) continue;
		if (!files.empty()) files += ',';
		files += MiniJson::Q(name) + ":\"" + Crypto::Base64(*content) + '"';
	}
	if (files.empty()) return "";
	const std::string number = std::to_string(slot);
	return "{\"p_slot\":" + number + ",\"p_files\":{" + files + "},\"p_meta\":{\"slot\":" + number +
		   ",\"app\":" + MiniJson::Q(Device::Version()) + ",\"device\":" + MiniJson::Q(Device::Model()) + "}}";
}

static Routine PushActiveSlot() {
	const int slot = SaveGameSystem::ActiveSlot();
	if (slot <= 0) co_return;
	const std::string body = PackSlot(slot);
	if (body.empty()) co_return;
	co_await CloudSession::EnsureFresh();
	if (!GarageCloudSync::MayUpload()) co_return;
	const CloudApi::Replied ignore = [](const std::string&, const std::string&) {}; // the next save uploads again
	co_await CloudApi::Rpc("garage_save_put", body, ignore);
}

/// The cloud could not be read at the hand-over: until it has been, nothing goes up, and each round asks again.
static Routine MeetLate() {
	State& state = TheState();
	const SavePtr before = EncryptedLocalSaveManager::Current();
	co_await GarageCloudSync::RestoreMissingSlots();
	state.restored = false;
	if (!GarageCloudSync::MayUpload()) state.pending = !CloudSession::RefreshToken().empty();
	if (EncryptedLocalSaveManager::Current() != before) Scenes::Load(Scenes::ActiveName()); // it shows the old career
}

static Routine PushLoop() {
	State& state = TheState();
	state.pushing = true;
	while (state.pending) {
		if (const double wait = state.nextPush - Clock::RealTime(); wait > 0) co_await RealSeconds(wait);
		state.pending = false;
		state.nextPush = Clock::RealTime() + PushEvery;
		if (!GarageCloudSync::MayUpload()) co_await MeetLate();
		co_await PushActiveSlot();
		co_await GarageCloudSync::SyncParts();
	}
	state.pushing = false;
}

void GarageCloudSync::NotifySaved() {
	State& state = TheState();
	if (!state.host || CloudSession::Offline || CloudSession::RefreshToken().empty()) return;
	state.pending = true;
	if (!state.pushing) state.host->Run(PushLoop());
}

void GarageCloudSync::StartAutoSync(Component& host) {
	TheState().host = host;
	if (CloudSession::Offline) return; // a save may find the back end there later
	// The first meeting with an account is over by now: it may replace the open career, which nothing may in a game.
	if (!std::exchange(TheState().restored, false) && MayUpload()) host.Run(RestoreMissingSlots());
	NotifySaved();
}

// Down

using SlotContent = std::vector<std::pair<std::string_view, Bytes>>; // by file name

/// Nothing when one of the slot's files is not what it should be. Other names are ignored, folders before a name too.
static std::optional<SlotContent> Unpack(const JsonValue& files) {
	if (!files.IsObject()) return {};
	SlotContent content;
	for (const JsonEntry& file : files.Entries()) {
		const std::string_view key = file.key, name = key.substr(key.find_last_of("/\\") + 1);
		const auto known = std::ranges::find(SlotFiles, name);
		if (known == std::end(SlotFiles)) continue;
		const auto* text = std::get_if<std::string>(&file.value.content);
		auto bytes = text ? Crypto::FromBase64(*text) : std::nullopt;
		if (!bytes) return {};
		content.emplace_back(*known, std::move(*bytes));
	}
	return content;
}

/// All files, or an error with none of them left.
static void WriteFiles(const fs::path& folder, const SlotContent& content) {
	try {
		fs::create_directories(folder);
		for (const auto& [name, bytes] : content) Files::WriteWhole(folder / name, bytes, Files::Durable::Yes);
	} catch (const std::exception&) {
		std::error_code ignored;
		for (const auto& [name, bytes] : content) fs::remove(folder / name, ignored);
		throw;
	}
}

/// As it was made at the first start: nothing bought, nothing ridden.
static bool Untouched(const SaveData& career) {
	const auto isStock = [](const ItemPtr& item) { return item->partId.starts_with("stock_"); };
	const auto isNew = [](const OwnedVehiclePtr& vehicle) { return vehicle->totalKm == 0; };
	return career.inventory.size() <= 2 && career.engineRack.empty() &&
		   std::ranges::all_of(career.inventory, isStock) && std::ranges::all_of(career.vehicles, isNew);
}

/// A slot that this device has made itself before it met the account: the cloud's career is kept beside it, and takes
/// its place when nothing was played here yet. True when it did.
static bool KeepBeside(int slot, const SlotContent& content) {
	const auto main = std::ranges::find(content, MainFile, &SlotContent::value_type::first);
	if (main == content.end() || !EncryptedLocalSaveManager::TryDecrypt(main->second)) return false;
	const fs::path backups = SaveGameSystem::SlotFolder(slot) / "backup";
	const fs::path folder = Files::FreeName(backups / (Clock::UtcStamp() + "_dal_cloud"));
	WriteFiles(folder, content);
	const SavePtr career = EncryptedLocalSaveManager::Current();
	return slot == SaveGameSystem::ActiveSlot() && career && Untouched(*career) &&
		   SaveGameSystem::Backups(slot).back() == folder && SaveGameSystem::RestoreLatestBackup(slot);
}

/// Somebody works on the open career, or rides with it: nothing may take its place.
static bool CareerInHands() {
	const std::string scene = Scenes::ActiveName();
	return scene == WorkshopSaveSystem::WorkshopScene || scene == WorkshopSaveSystem::RaceScene ||
		   scene == WorkshopSaveSystem::ClassicScene;
}

/// True when the slot holds the cloud's career now.
static bool RestoreSlot(const JsonValue& row, bool firstMeeting) {
	const int slot = MiniJson::Int(row, "slot");
	if (slot < 1 || slot > SaveGameSystem::SlotCount) return false;
	const bool exists = SaveGameSystem::SlotExists(slot);
	if (exists && !firstMeeting) return false;
	const auto content = Unpack(row["files"]);
	if (!content) return false;
	try {
		if (exists) return KeepBeside(slot, *content);
		WriteFiles(SaveGameSystem::SlotFolder(slot), *content);
		return true;
	} catch (const std::exception& error) {
		Log::Warning("[Cloud] slot " + std::to_string(slot) + " non riscaricato: " + error.what());
		return false;
	}
}

Routine GarageCloudSync::RestoreMissingSlots() {
	co_await CloudSession::EnsureFresh();
	const std::string user = CloudSession::UserId;
	std::optional<JsonValue> rows;
	const CloudApi::Replied take = [&rows](const std::string& body, const std::string& error) {
		if (error.empty()) rows = MiniJson::Parse(body);
	};
	co_await CloudApi::Send("GET", "/rest/v1/garage_saves?select=slot,files,updated_at", "", true, take);
	if (!rows || !rows->IsList() || user.empty() || user != CloudSession::UserId) co_return;

	const bool firstMeeting = !MayUpload();
	if (firstMeeting && CareerInHands()) co_return;
	int restored = 0;
	for (const JsonValue& row : rows->Items()) restored += RestoreSlot(row, firstMeeting);
	Preferences::SetInt(std::string(RestoredKey) + user, 1);
	Preferences::Flush();
	TheState().restored = firstMeeting;
	if (restored == 1) AllodolaSim::CloudUI::Toast("Carriera riscaricata dal cloud.");
	if (restored > 1) AllodolaSim::CloudUI::Toast(std::to_string(restored) + " carriere riscaricate dal cloud.");
}

} // namespace Torvella::Cloud
