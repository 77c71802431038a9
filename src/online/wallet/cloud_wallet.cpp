#include "online/wallet/cloud_wallet.h"

#include <numeric>

#include "data/career/career_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/ui/controls.h"
#include "online/account/app_version_gate.h"
#include "online/account/cloud_auth_screen.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::CloudUI::Toast;

static constexpr std::string_view KQueue = "TV.Wallet.Queue", KOwner = "TV.Wallet.Owner";
static constexpr double SyncEvery = 10, LookForAccountEvery = 1, ReconnectEvery = 30; // s
static constexpr size_t BatchSize = 100, LongestReason = 70;                          // operations, characters
static constexpr int DailyBonus = 100;                                                // coins
static constexpr int64_t MostMoney = std::numeric_limits<int>::max();

namespace {

struct State {
	Handle<CloudWallet> inst;
	std::optional<CloudWallet::OpList> queue; // read on first use
	bool busy = false;                        // a sync is running
	bool kick = false;                        // sync at the next frame
	bool announce = false;                    // tell the player how the next one went
	std::string barred;                       // why the back end leaves him offline, as he was told; empty = it doesn't
};
State& TheState() {
	static State state;
	return state;
}

// The queue

CloudWallet::OpList ReadQueue(std::string_view key) {
	CloudWallet::OpList queue;
	try {
		if (ReadJson(Preferences::Text(key), queue)) return queue;
	} catch (const JsonError&) { // what can't be read is no queue
	}
	return {};
}

CloudWallet::OpList& Queue() {
	State& state = TheState();
	if (!state.queue) state.queue = ReadQueue(KQueue);
	return *state.queue;
}

void Persist() {
	Preferences::SetText(KQueue, WriteJson(Queue()));
	Preferences::Flush();
}

std::string QueueOf(const std::string& userId) { return std::string(KQueue).append(".").append(userId); }

/// Coins queued under one account are never charged or paid to the next: each has a queue of its own.
void FollowAccount() {
	const std::string& user = CloudSession::UserId;
	const std::string owner = Preferences::Text(KOwner);
	if (user.empty() || user == owner) return;
	if (!owner.empty()) {
		Preferences::SetText(QueueOf(owner), WriteJson(Queue()));
		TheState().queue = ReadQueue(QueueOf(user));
		Preferences::Delete(QueueOf(user));
	}
	Preferences::SetText(KOwner, user);
	Persist();
}

void Add(int delta, std::string reason) {
	FollowAccount();
	Queue().ops.push_back({Crypto::Guid(), delta, std::move(reason)});
	Persist();
	TheState().kick = true;
}

int64_t PendingSum() {
	int64_t sum = 0;
	for (const CloudWallet::Op& op : Queue().ops) sum += op.delta;
	return sum;
}

void Announce() {
	if (!std::exchange(TheState().announce, false)) return;
	const int waiting = CloudWallet::Pending();
	Toast("Saldo sincronizzato: " + Number((long long)(CloudSession::Credits), "N0") + " monete sul server" +
		  (waiting ? " · " + std::to_string(waiting) + " operazioni ancora in coda" : "") + ".");
}

/// Once, however often the back end says so.
void TellBarred(std::string_view reason) {
	std::string& told = TheState().barred;
	if (told == reason) return;
	told = reason;
	if (!told.empty()) Toast(told);
}

} // namespace

// What the game calls

void CloudWallet::Boot() {
	if (TheState().inst) return;
	Node& node = Node::Create("CloudWallet");
	node.KeepAcrossScenes();
	TheState().inst = node.Add<CloudWallet>();
}

void CloudWallet::Forget() {
	TheState() = {};
	LastError.clear();
	OnBalance = nullptr;
}

bool CloudWallet::Active() { return !CloudSession::RefreshToken().empty(); }
int CloudWallet::Pending() { return int(Queue().ops.size()); }
void CloudWallet::SyncNow() { TheState().kick = true; }

void CloudWallet::Record(int delta, const std::string& reason) {
	if (delta != 0 && Active()) Add(delta, reason.empty() ? "gioco" : Cut(reason, LongestReason));
}

void CloudWallet::Report(const std::string& reason) {
	if (Active()) Add(0, reason);
}

void CloudWallet::ClaimDaily() {
	if (!CloudSession::DailyReady || !Active()) return;
	CloudSession::DailyReady = false;
	Add(DailyBonus, "bonus giornaliero");
	Toast("Bonus accesso giornaliero: +100 monete!");
}

void CloudWallet::ForceSync() {
	if (!Active()) return Toast("Entra col tuo account per sincronizzare il portafoglio.");
	if (CloudSession::Ended) return Toast(CloudApi::SessionOver);
	if (CloudSession::Offline) {
		const std::string& barred = TheState().barred;
		return Toast(barred.empty() ? "Sei offline: il saldo si aggiorna appena torna la connessione." : barred);
	}
	TheState().announce = TheState().kick = true;
}

void CloudWallet::MakeSyncTap(Text* label) {
	if (!label || label->node().Get<Button>()) return;
	label->catchesPointer = true;
	Button& button = label->node().Add<Button>();
	button.tints = false;
	button.navigation.mode = Selectable::Navigation::Mode::None;
	button.clicked.Add(ForceSync);
}

void CloudWallet::ApplyToSave(int64_t credits) {
	CloudSession::Credits = credits;
	const SavePtr career = EncryptedLocalSaveManager::Current();
	if (!career) return;
	const int64_t known = std::clamp(credits, -MostMoney, MostMoney); // whatever the back end sends, the sum fits
	const int money = int(std::clamp(known + PendingSum(), int64_t(0), MostMoney));
	if (money == career->money) return;
	career->money = money; // without its event, which would record the change as one of the player's
	career->Touch();
	if (OnBalance) OnBalance();
}

// When to sync

void CloudWallet::OnEnable() {
	moneyChanged = Subscription(SaveData::OnMoneyChanged, Record);
	sceneLoaded = Subscription(Scenes::Loaded, [](const std::string&) { SyncNow(); });
}
void CloudWallet::OnDisable() {
	moneyChanged.End();
	sceneLoaded.End();
}
void CloudWallet::OnPause(bool paused) {
	if (!paused) SyncNow();
}

void CloudWallet::OnFrame() {
	State& state = TheState();
	const double now = Clock::UnscaledTime();
	if (!CloudAuthScreen::Ready) { // the way in decides first
		nextReconnect = now + ReconnectEvery;
		return;
	}
	if (state.busy) return;
	if (CloudSession::Ended) return TellBarred(CloudApi::SessionOver);
	if (CloudSession::Offline) {
		if (now < nextReconnect) return;
		nextReconnect = now + ReconnectEvery;
		if (Active()) Run(Reconnect());
		return;
	}
	nextReconnect = now + ReconnectEvery;
	if (!state.kick && now < nextSync) return;
	state.kick = false;
	nextSync = now + SyncEvery;
	if (Active())
		Run(Sync());
	else
		nextSync = now + LookForAccountEvery; // the stored account is read from a file: not every frame
}

/// A session that is renewed ends the offline game: sync, market and challenges go on, and so does the career's copy.
/// Until then the next one tries again.
Routine CloudWallet::Reconnect() {
	using AppVersionGate::Verdict;
	TheState().busy = true;
	AppVersionGate::Result gate;
	const auto take = [&gate](const AppVersionGate::Result& result) { gate = result; };
	co_await AppVersionGate::Check(take);
	TellBarred(gate.verdict == Verdict::Blocked ? gate.title + ": per ora giochi offline." : "");
	const CloudApi::SignedIn ignore = [](const std::string&) {};
	if (gate.verdict == Verdict::Ok) co_await CloudApi::Refresh(ignore);
	TheState().busy = false;
	if (!CloudSession::Offline) GarageCloudSync::NotifySaved();
}

// One sync

Routine CloudWallet::Sync() {
	TheState().busy = true;
	co_await CloudSession::EnsureFresh();
	if (!CloudSession::AccessToken.empty()) {
		FollowAccount();
		if (!CloudSession::WalletMigrated) {
			co_await Migrate();
		} else {
			bool sent = false;
			if (Pending() > 0) co_await SendQueue(sent);
			if (!sent) co_await RefreshBalance();
		}
	}
	TheState().busy = false;
}

/// Once for each account: the career's money becomes coins. What waits in the queue is not part of it and follows with
/// the next sync.
Routine CloudWallet::Migrate() {
	std::string refusal;
	const auto read = [&refusal](const std::string& error) { refusal = error; };
	co_await CloudSession::RefreshProfile(read);
	if (!refusal.empty()) co_return;
	if (CloudSession::WalletMigrated) { // long ago: its balance may have changed since the last run
		SyncNow();
		co_return;
	}

	const SavePtr career = EncryptedLocalSaveManager::Current();
	const int64_t local = career ? std::max<int64_t>(0, career->money - PendingSum()) : 0;
	const CloudApi::Replied take = [](const std::string& body, const std::string& error) {
		if (!error.empty()) return;
		const JsonValue reply = FirstOf(body);
		if (!MiniJson::Has(reply, "credits")) return; // no answer of the wallet: the next sync asks again
		CloudSession::WalletMigrated = true;
		ApplyToSave(MiniJson::Long(reply, "credits"));
		if (const int64_t added = MiniJson::Long(reply, "added"); added > 0)
			Toast("Portafoglio unico attivo: convertiti " + std::to_string(added) + " crediti dalla carriera.");
	};
	const std::string body = "{\"p_local\":" + std::to_string(local) + "}";
	co_await CloudApi::Rpc("wallet_migrate", body, take);
}

static std::string Body(std::span<const CloudWallet::Op> batch) {
	std::string json = "{\"p_ops\":[";
	for (const CloudWallet::Op& op : batch) {
		if (&op != batch.data()) json += ',';
		json += "{\"id\":" + MiniJson::Q(op.id) + ",\"delta\":" + std::to_string(op.delta) +
				",\"reason\":" + MiniJson::Q(op.reason) + "}";
	}
	return json + "]}";
}

Routine CloudWallet::SendQueue(bool& sent) {
	const std::vector<Op>& ops = Queue().ops;
	const std::vector<Op> batch(ops.begin(), ops.begin() + ptrdiff_t(std::min(ops.size(), BatchSize)));
	const std::string user = CloudSession::UserId;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		const JsonValue reply = FirstOf(body);
		const bool judged = error.empty() && MiniJson::Has(reply, "credits");
		LastError = judged || !error.empty() ? error : std::string(CloudApi::Unreadable);
		if (!judged || user != CloudSession::UserId) return;
		sent = true;
		const auto wasSent = [&](const Op& op) { return std::ranges::find(batch, op.id, &Op::id) != batch.end(); };
		std::erase_if(Queue().ops, wasSent); // new ones may have come
		Persist();
		ApplyToSave(MiniJson::Long(reply, "credits"));
		if (const int64_t rejected = MiniJson::Long(reply, "rejected"); rejected > 0)
			Toast("Saldo aggiornato dal server: " + std::to_string(rejected) +
				  " operazione/i non accettata/e (crediti insufficienti o limite giornaliero dei premi).");
		Announce();
	};
	co_await CloudApi::Rpc("wallet_apply", Body(batch), take);
}

Routine CloudWallet::RefreshBalance() {
	const int64_t before = CloudSession::Credits;
	std::string refusal;
	const auto read = [&refusal](const std::string& error) { refusal = error; };
	co_await CloudSession::RefreshProfile(read);
	if (!refusal.empty()) {
		if (std::exchange(TheState().announce, false)) Toast("Sync non riuscito: " + refusal);
		co_return;
	}
	if (CloudSession::ClientCode().empty()) co_return; // an empty profile is no balance of 0 coins
	ApplyToSave(CloudSession::Credits);
	if (before > 0 && CloudSession::Credits > before)
		Toast("+" + std::to_string(CloudSession::Credits - before) + " crediti accreditati sul tuo portafoglio.");
	Announce();
}

} // namespace Torvella::Cloud
