#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "online/cloud/deliveries.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

/// The saved slots and their copy in the cloud: whole files, up after a save, down when this device lacks them.
namespace Torvella::Cloud {

using namespace Engine;
namespace fs = std::filesystem;

using SaveGameSystem::CareerFile, SaveGameSystem::SummaryFile, SaveGameSystem::WorkshopFile;
static constexpr std::string_view SlotFiles[] = {CareerFile, WorkshopFile, SummaryFile};
static constexpr double PushEvery = 90, LastPushS = 5; // s
/// The account that was told, before anything was played here, that this will replace its career in the cloud.
static constexpr std::string_view ToldKey = "TV.Cloud.Told";

namespace {
struct State {
	Handle<Component> host;
	bool pending = false; // saved since the last upload began
	bool pushing = false;
	double nextPush = 0;   // s, real time
	bool restored = false; // in this run, before the hand-over
	double quitsAt = 0;    // s, real time; 0 = the game goes on
	std::string elsewhere; // the account that was told so: its career opens only on another device
	std::string left;      // the account whose copy the player leaves as it is, until the next start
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
	return !user.empty() && CloudSession::MetAccount() == user && !EncryptedLocalSaveManager::IsUnread();
}

// Up

/// The body of an upload, with the slot's files as they are now; empty when there is no career that can be read.
static std::string PackSlot(int slot) {
	std::string files;
	for (const std::string_view name : SlotFiles) {
		const auto content = Files::TryReadBytes(SaveGameSystem::SlotFolder(slot) / name);
		if (!content && name == CareerFile) return "";
		if (!content) continue;
		if (!files.empty()) files += ',';
		files += MiniJson::Q(name) + ":\"" + Crypto::Base64(*content) + '"';
	}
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
	const auto isDue = [&state] { return state.quitsAt > 0 || Clock::RealTime() >= state.nextPush; };
	while (state.pending) {
		co_await Until(isDue);
		state.pending = false;
		state.nextPush = Clock::RealTime() + PushEvery;
		if (!GarageCloudSync::MayUpload()) co_await MeetLate();
		co_await PushActiveSlot();
		if (state.quitsAt <= 0) co_await GarageCloudSync::SyncParts();
	}
	state.pushing = false;
}

void GarageCloudSync::NotifySaved() {
	State& state = TheState();
	if (!state.host || CloudSession::Offline || CloudSession::RefreshToken().empty()) return;
	state.pending = true;
	if (!state.pushing) state.host->Run(PushLoop());
}

void GarageCloudSync::BeginLastUpload() {
	State& state = TheState();
	if (!state.host || !CloudSession::Connected() || !MayUpload()) return;
	Loop::Pause(true); // nobody plays on; who holds unsaved work saves it
	state.quitsAt = Clock::RealTime() + LastPushS;
	SaveGameSystem::Save(false, "uscita");
}

bool GarageCloudSync::LastUploadGoesOn() {
	const State& state = TheState();
	return state.pushing && Clock::RealTime() < state.quitsAt;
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
		fs::remove(folder, ignored); // when nothing else lies there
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

static bool NothingPlayed() {
	const SavePtr career = EncryptedLocalSaveManager::Current();
	return career && Untouched(*career);
}

/// A sealed career, or null when it doesn't open on this device.
static SavePtr Open(ByteView sealed) {
	const auto json = EncryptedLocalSaveManager::TryDecrypt(sealed);
	try {
		return json ? ReadJson<SaveData>(*json) : nullptr;
	} catch (const JsonError&) {
		return nullptr;
	}
}

/// The career that was saved in a slot of this device; null when there is none that opens.
static SavePtr SavedHere(int slot) {
	const auto sealed = Files::TryReadBytes(SaveGameSystem::SlotFolder(slot) / CareerFile);
	return sealed ? Open(*sealed) : nullptr;
}

/// Not in the other slots either.
static bool NothingEverPlayed() {
	for (int slot = 1; slot <= SaveGameSystem::SlotCount; ++slot)
		if (const SavePtr career = SavedHere(slot); career && !Untouched(*career)) return false;
	return NothingPlayed();
}

static const Bytes* Find(const SlotContent& files, std::string_view name) {
	const auto found = std::ranges::find(files, name, &SlotContent::value_type::first);
	return found == files.end() ? nullptr : &found->second;
}

namespace {
/// A slot as it is in the cloud.
struct CloudSlot {
	int number = 0;
	SlotContent files;
	SavePtr career; // null when there is none, or when it doesn't open
};
} // namespace

/// The open career has its slot, even before it was ever saved.
static bool IsTaken(int slot) { return slot == SaveGameSystem::ActiveSlot() || SaveGameSystem::SlotExists(slot); }

/// Of slots that are taken here only a first meeting wants to know.
static std::vector<CloudSlot> ReadSlots(const JsonValue& rows, bool firstMeeting) {
	std::vector<CloudSlot> slots;
	for (const JsonValue& row : rows.Items()) {
		const int number = MiniJson::Int(row, "slot");
		if (number < 1 || number > SaveGameSystem::SlotCount || (IsTaken(number) && !firstMeeting)) continue;
		auto files = Unpack(row["files"]);
		if (!files) continue;
		const Bytes* sealed = Find(*files, CareerFile);
		const SavePtr career = sealed ? Open(*sealed) : nullptr;
		slots.push_back({number, std::move(*files), career});
	}
	return slots;
}

static bool OpensElsewhere(const CloudSlot& slot) { return !slot.career && Find(slot.files, CareerFile); }

/// This device lacks the slot, or has another career in it.
static bool IsNew(const CloudSlot& slot) {
	if (OpensElsewhere(slot)) return false;
	if (!IsTaken(slot.number)) return true;
	const SavePtr ours = SavedHere(slot.number);
	return slot.career && !(ours && ours->playerId == slot.career->playerId);
}

/// A file of the slot; an empty record when it is missing or can't be read.
template <class T>
static T Read(const CloudSlot& slot, std::string_view name) {
	const Bytes* file = Find(slot.files, name);
	try {
		T record;
		if (file) ReadJson(AsText(*file), record);
		return record;
	} catch (const JsonError&) {
		return {};
	}
}

/// "2025-06-15 15:06:40Z" by the player's clock, and what it says.
static std::string LastPlayed(const std::string& utc) {
	const auto time = LocalTime(utc);
	if (!time) return "";
	return ", ultima partita il " + std::to_string(time->tm_mday) + "/" + std::to_string(time->tm_mon + 1) + "/" +
		   std::to_string(time->tm_year + 1900) + " alle " + ClockText(*time);
}

/// What tells two careers apart. Their money does not: both have the account's balance.
static std::string InShort(const SaveData& career, const AllodolaSimSave& workshop, const SlotMeta& meta) {
	const auto count = [](auto number, const char* one, const char* more) {
		return std::to_string(number) + (number == 1 ? one : more);
	};
	const auto isPart = [](const ItemPtr& item) { return !item->partId.starts_with("stock_"); };
	int races = 0;
	for (const StatePtr& state : workshop.vehicles) races += state->racesRun;
	const std::string played =
		meta.lastPlayedUtc.empty() ? Clock::UtcSortable(career.lastModifiedUtcTicks) : meta.lastPlayedUtc;
	return std::to_string(std::ranges::count(career.vehicles, DatabaseManager::ScooterId, &OwnedVehicle::vehicleId)) +
		   " scooter, " + count(career.engineRack.size(), " motore", " motori") + " sulla rastrelliera, " +
		   count(std::ranges::count_if(career.inventory, isPart), " pezzo", " pezzi") + ", " +
		   count(races, " gara", " gare") + LastPlayed(played);
}

/// Both answers act; nothing when he left without one.
static Routine Ask(std::string text, std::string_view yes, std::string_view no, std::optional<bool>& answer) {
	const auto said = std::make_shared<std::optional<bool>>();
	const Handle<Node> dialog = AllodolaSim::CloudUI::Confirm(
		"Nel cloud c'è un'altra carriera", text, yes, [said] { *said = true; }, no, [said] { *said = false; });
	const auto isOver = [said, dialog] { return said->has_value() || !dialog; };
	co_await Until(isOver);
	answer = *said;
}

/// Whether the open career gives way to the cloud's: when nothing was played in it, else as the player says. Nothing
/// when he left without an answer.
static Routine Choose(const CloudSlot& slot, std::optional<bool>& givesWay) {
	const SavePtr career = EncryptedLocalSaveManager::Current();
	givesWay = NothingPlayed();
	if (!career || *givesWay) co_return;

	givesWay.reset();
	const SlotMeta meta = SaveGameSystem::ReadMeta(slot.number).value_or(SlotMeta());
	const std::string ours = InShort(*career, *WorkshopSaveSystem::Sim(), meta);
	const std::string theirs =
		InShort(*slot.career, Read<AllodolaSimSave>(slot, WorkshopFile), Read<SlotMeta>(slot, SummaryFile));
	if (!SaveGameSystem::Save(false, "")) co_return; // the backup that may be left of it is of now
	const std::string both = "<b>Quella nel cloud</b>\n" + theirs + "\n\n<b>Questa</b>\n" + ours;
	co_await Ask(both, "Riprendi quella", "Tieni questa", givesWay);
}

/// Keeps the cloud's career among the slot's backups: once, however often two accounts take turns here.
static fs::path KeepBeside(const CloudSlot& slot) {
	const auto isIt = [&](const fs::path& backup) {
		return backup.string().ends_with(SaveGameSystem::FromCloud) &&
			   Files::TryReadBytes(backup / CareerFile) == *Find(slot.files, CareerFile);
	};
	const std::vector<fs::path> backups = SaveGameSystem::Backups(slot.number);
	if (const auto kept = std::ranges::find_if(backups, isIt); kept != backups.end()) return *kept;
	const std::string name = Clock::UtcStamp().append(SaveGameSystem::FromCloud);
	const fs::path folder = Files::FreeName(SaveGameSystem::SlotFolder(slot.number) / "backup" / name);
	WriteFiles(folder, slot.files);
	return folder;
}

/// Somebody works on the open career, or rides with it: nothing may take its place.
static bool CareerInHands() {
	const std::string scene = Scenes::ActiveName();
	return scene == WorkshopSaveSystem::WorkshopScene || scene == WorkshopSaveSystem::RaceScene ||
		   scene == WorkshopSaveSystem::ClassicScene;
}

/// True when the slot holds the cloud's career now. Raises an error when the disk refuses it.
static bool TakeOver(const CloudSlot& slot, bool givesWay) {
	if (!IsTaken(slot.number)) {
		WriteFiles(SaveGameSystem::SlotFolder(slot.number), slot.files);
		return true;
	}
	const fs::path backup = KeepBeside(slot);
	if (!givesWay || slot.number != SaveGameSystem::ActiveSlot()) return false;
	if (!SaveGameSystem::RestoreBackup(slot.number, backup)) throw std::runtime_error("la carriera di prima resta");
	return true;
}

/// Whether a reply tells what the account has in the cloud; a list of anything else says nothing about it.
static bool TellsOfSlots(const JsonValue& reply) {
	const auto isSlot = [](const JsonValue& row) { return MiniJson::Has(row, "slot"); };
	return reply.IsList() && (reply.Items().empty() || std::ranges::any_of(reply.Items(), isSlot));
}

/// The account's career opens only on another device, and here is none yet that could take its place.
static bool WaitsForPlay(const std::string& user) { return TheState().elsewhere == user && NothingPlayed(); }

/// Whether what is played here may take the place of a career in the cloud that opens only on another device: when the
/// player was told so before he played, or says so now.
static Routine MayReplace(std::string user, std::vector<SlotMeta> theirs, bool& may) {
	may = false;
	if (NothingPlayed()) {
		TheState().elsewhere = user;
		if (NothingEverPlayed()) Preferences::SetText(ToldKey, user);
		Preferences::Flush();
		AllodolaSim::CloudUI::Toast("La tua carriera si apre solo sul dispositivo che l'ha salvata. Se giochi qui ne "
									"cominci un'altra, che ne prende il posto nel cloud.",
									12);
		co_return;
	}
	may = Preferences::Text(ToldKey) == user;
	if (may || CareerInHands()) co_return;
	std::string text;
	for (const SlotMeta& career : theirs) // each loses its copy once one is played here in its slot
		text += WithoutTags(career.vehicleSummary) + LastPlayed(career.lastPlayedUtc) + ".\n";
	text += theirs.size() == 1 ? "Si apre solo sul dispositivo che l'ha salvata. Se la lasci,"
							   : "Si aprono solo sul dispositivo che le ha salvate. Se le lasci,";
	text += " fino al prossimo avvio quella di qui resta senza copia, e non compri né vendi.";
	std::optional<bool> answer;
	co_await Ask(text, "Sostituisci la copia", "Lasciala", answer);
	may = answer.value_or(false);
	if (answer == false) TheState().left = user;
}

std::string GarageCloudSync::WhyNoTrade() {
	if (MayUpload()) return "";
	if (EncryptedLocalSaveManager::IsUnread())
		return "la tua carriera non è ancora stata letta: chiudi il gioco e riaprilo";
	if (const std::string& left = TheState().left; !left.empty() && left == CloudSession::UserId)
		return "nel cloud hai lasciato l'altra carriera: per comprare e vendere qui sostituiscila al prossimo avvio";
	return WaitsForPlay(CloudSession::UserId)
			   ? "la tua carriera è su un altro dispositivo: qui compri e vendi dopo aver cominciato a giocare"
			   : "la copia nel cloud non è ancora stata letta: riprova fra poco";
}

Routine GarageCloudSync::RestoreMissingSlots() {
	co_await CloudSession::EnsureFresh();
	const std::string user = CloudSession::UserId;
	if (user.empty() || user == TheState().left || WaitsForPlay(user)) co_return;
	std::optional<JsonValue> rows;
	const CloudApi::Replied take = [&rows](const std::string& body, const std::string& error) {
		if (error.empty()) rows = MiniJson::Parse(body);
	};
	co_await CloudApi::Send("GET", "/rest/v1/garage_saves?select=slot,files,updated_at", "", true, take);
	if (!rows || !TellsOfSlots(*rows) || user != CloudSession::UserId) co_return;
	if (EncryptedLocalSaveManager::IsUnread()) co_return; // it may be newer, or another than the cloud's

	const bool firstMeeting = !MayUpload();
	std::vector<CloudSlot> slots = ReadSlots(*rows, firstMeeting);
	std::vector<SlotMeta> elsewhere;
	for (const CloudSlot& slot : slots)
		if (OpensElsewhere(slot)) elsewhere.push_back(Read<SlotMeta>(slot, SummaryFile));
	std::erase_if(slots, std::not_fn(IsNew));
	std::optional<bool> givesWay = false;
	const auto rival = std::ranges::find(slots, SaveGameSystem::ActiveSlot(), &CloudSlot::number);
	if (rival != slots.end()) {
		if (CareerInHands()) co_return;
		co_await Choose(*rival, givesWay);
	}
	if (user != CloudSession::UserId || !givesWay || (*givesWay && CareerInHands())) co_return; // he is asked again

	int restored = 0;
	bool complete = true;
	for (const CloudSlot& slot : slots) {
		try {
			restored += TakeOver(slot, *givesWay);
		} catch (const std::exception& error) {
			Log::Warning("[Cloud] slot " + std::to_string(slot.number) + " non riscaricato: " + error.what());
			complete = false;
		}
	}
	if (restored == 1) AllodolaSim::CloudUI::Toast("Carriera riscaricata dal cloud.");
	if (restored > 1) AllodolaSim::CloudUI::Toast(std::to_string(restored) + " carriere riscaricate dal cloud.");
	if (complete && firstMeeting && !elsewhere.empty()) co_await MayReplace(user, elsewhere, complete);
	if (!complete || user != CloudSession::UserId) co_return; // the only copy is the one in the cloud
	Preferences::Delete(ToldKey);
	CloudSession::SetMetAccount(user);
	TheState().restored = firstMeeting;
}

} // namespace Torvella::Cloud
