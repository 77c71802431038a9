/*
 * Shows the duel lobby: the choices for a new room, the box for live streams, the entry by code
 * and the list of rooms. Open allows one lobby at a time and only with a connection; it builds the
 * screen first and then loads. The choices live in a few members that the buttons change and
 * ShowChoices puts back on the labels. Load refreshes profile and money, fetches the rooms, has
 * TellOfRooms draw its conclusions from the whole reply and then adds the rows.
 */
#include "online/challenges/lobby.h"

#include "data/build_settings.h"
#include "data/career/career_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "online/account/cloud_auth_screen.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/events/earn_guide.h"
#include "online/row_by_row.h"
#include "online/wallet/cloud_wallet.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr int CanvasOrder = 520;
static constexpr size_t MostShown = 200; // rooms

// clang-format off
const Stake Stakes[3] = {
	{"standard", "Standard", "Standard",
	 "STANDARD (gratis): il vincitore prende +50 monete e +10 trofei settimanali, chi perde +10 monete di "
	 "partecipazione."},
	{"all_in_100", "All-In 100", "All-In 100",
	 "ALL-IN: 100 monete a testa. Il vincitore prende +180 monete e +25 trofei settimanali (20 bruciate contro "
	 "l'inflazione). Pareggio = rimborso."},
	{"libretto", "Palio del Libretto", "PALIO DEL LIBRETTO",
	 "PALIO DEL LIBRETTO: ognuno mette in palio un motore completo della Rastrelliera. Chi vince si prende il motore "
	 "dell'avversario (arriva sulla sua Rastrelliera) e +50 trofei."},
};
// clang-format on

const Stake& StakeOf(const std::string& kind) {
	// A kind that is not in the table counts as the standard stake, the first entry, so the caller
	// gets a valid reference in any case.
	for (const Stake& stake : Stakes)
		if (kind == stake.kind) return stake;
	return Stakes[0];
}

// Classes and names

std::string LiveRoomLobbyUI::ClassFor(float cc) {
	// The limits are inclusive and rise, so the first one that fits decides: 55 cc is class "50",
	// 56 cc already "130", and whatever lies above 215 is "250". Without a known displacement the
	// class is "?".
	if (cc <= 0) return "?";
	constexpr std::pair<float, const char*> Classes[] = {
		{55, "50"}, {135, "130"}, {160, "150"}, {190, "180"}, {215, "210"}};
	for (const auto& [limit, name] : Classes)
		if (cc <= limit) return name;
	return "250";
}
// A prototype races in its own league, whatever its displacement.
std::string LiveRoomLobbyUI::MyClass() { return CurrentProto() ? "PROTO" : ClassFor(CurrentCc()); }
std::string LiveRoomLobbyUI::ClassLabel(const std::string& displacementClass) {
	return displacementClass == "PROTO" ? "LEGA PROTOTIPI H2O" : "classe " + displacementClass + " cc";
}
// Follows the same rule as DuelContext::RaceFor: what is not "ss163" is the drag strip. A new
// track must be added in both places.
std::string LiveRoomLobbyUI::TrackName(const std::string& track) {
	return track == "ss163" ? "SS163 Costiera" : "Drag 400 m";
}
std::string LiveRoomLobbyUI::PrizeFor(const std::string& stakeKind) { return StakeOf(stakeKind).prize; }
std::string LiveRoomLobbyUI::GroupLink() { return MESSAGING_LINK_PREFIX + CloudSession::BotUsername; }

// The engines that can be staked

const std::vector<EngineBlockPtr>& LiveRoomLobbyUI::Blocks() {
	// Static, because the function returns a reference and it must stay valid after the call when
	// no career is loaded.
	static const std::vector<EngineBlockPtr> none;
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	return career ? career->engineRack : none;
}
// The rack can shrink after the choice was made. With blockIdx at 4 and three engines left, the
// last one, index 2, is taken; an empty rack gives null.
EngineBlockPtr LiveRoomLobbyUI::SelectedBlock() const {
	return Blocks().empty() ? nullptr : Blocks()[std::min(size_t(blockIdx), Blocks().size() - 1)];
}

// The screen

void LiveRoomLobbyUI::Open() {
	// A second call leaves the open lobby as it is.
	if (open) return;
	if (!CloudSession::Connected())
		return CloudUI::Toast("Le sfide funzionano online: collegati ed entra col tuo account.");
	Node& node = Node::Create("Sfide");
	node.KeepAcrossScenes();
	open = node.Add<LiveRoomLobbyUI>();
	// The order matters: Load writes into the list and the texts that Build creates.
	open->Build();
	open->Reload();
}

void LiveRoomLobbyUI::Close() {
	// Cleared before the node goes, so that Open can make a new lobby afterwards.
	open = nullptr;
	node().Destroy();
}

void LiveRoomLobbyUI::Build() {
	Node& screen = CloudUI::Overlay("Sfide_UI", CanvasOrder);
	// Hangs the overlay under the lobby's own node, so Close takes the whole screen down with it.
	screen.SetParent(&node());
	CloudUI::Txt(screen, "Titolo", "SFIDE CLANDESTINE 1v1", 30, {.03f, .92f, .45f, .985f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	credits =
		CloudUI::Txt(screen, "Crediti", "", 20, {.45f, .92f, .74f, .985f}, TextAnchor::MiddleRight, FontStyle::Bold);
	CloudUI::Btn(screen, "ComeGuadagnare", "Come guadagnare", {.75f, .925f, .89f, .98f}, CloudUI::Green, 16,
				 EarnGuideUI::Open);
	CloudUI::Btn(screen, "Chiudi", "✕", {.90f, .925f, .98f, .98f}, CloudUI::Grey, 30, [this] { Close(); });
	myClass = CloudUI::Txt(screen, "Classe", "", 18, {.03f, .875f, .97f, .92f});
	BuildNewRoom(screen);
	BuildLiveBox(screen);
	codeField = CloudUI::Field(screen, "Codice", "Codice stanza (es. MOTO-49)", {.03f, .445f, .40f, .515f}, false, 20);
	CloudUI::Btn(screen, "Entra", "ENTRA CON CODICE", {.41f, .445f, .62f, .515f}, CloudUI::Green, 18, [this] {
		constexpr size_t TooShort = 2;
		// Typed codes are brought into one form: " moto-49 " becomes "MOTO-49". With two
		// characters or fewer nothing is sent and no message appears.
		const std::string code = Upper(Trim(codeField->Value()));
		if (code.size() > TooShort) Run(JoinByCode(code));
	});
	CloudUI::Btn(screen, "Aggiorna", "Aggiorna", {.82f, .445f, .97f, .515f}, CloudUI::Grey, 18, [this] { Reload(); });
	list = CloudUI::List(screen, "Stanze", {.03f, .075f, .97f, .435f});
	status = CloudUI::Txt(screen, "Stato", "", 18, {.03f, .01f, .97f, .07f});
}

void LiveRoomLobbyUI::BuildNewRoom(Node& screen) {
	// Makes a button that changes one choice and then refreshes all the labels. The change is a
	// plain function pointer, so the lambdas below can't capture anything and get the lobby as
	// their argument.
	const auto choice = [&](std::string_view name, AllodolaSim::Area area, Colour colour, int size,
							void (*next)(LiveRoomLobbyUI&)) {
		return Handle(&CloudUI::Btn(screen, name, "", area, colour, size, [this, next] {
			next(*this);
			ShowChoices();
		}));
	};
	trackBtn = choice("Pista", {.03f, .795f, .20f, .87f}, CloudUI::Blue, 18,
					  [](LiveRoomLobbyUI& lobby) { lobby.track = lobby.track == "ss163" ? "drag400" : "ss163"; });
	// Goes round the table: with three stakes, 2 is followed by 0. The index therefore stays valid
	// for ShowChoices.
	kindBtn = choice("Tipo", {.21f, .795f, .42f, .87f}, CloudUI::Blue, 18,
					 [](LiveRoomLobbyUI& lobby) { lobby.kind = (lobby.kind + 1) % int(std::size(Stakes)); });
	blockBtn = choice("Motore", {.43f, .795f, .63f, .87f}, {.45f, .20f, .55f}, 16, [](LiveRoomLobbyUI& lobby) {
		// The check for an empty rack also prevents a remainder by zero.
		if (!Blocks().empty()) lobby.blockIdx = (lobby.blockIdx + 1) % int(Blocks().size());
	});
	kingBtn = choice("Re", {.64f, .795f, .78f, .87f}, CloudUI::Grey, 17,
					 [](LiveRoomLobbyUI& lobby) { lobby.king = !lobby.king; });
	CloudUI::Btn(screen, "Crea", "CREA STANZA", {.79f, .795f, .97f, .87f}, CloudUI::Orange, 19,
				 [this] { AskToCreate(); });
	prizeText = CloudUI::Txt(screen, "Premi", "", 18, {.03f, .725f, .97f, .79f}, TextAnchor::UpperLeft);
	prizeText->SetColour(CloudUI::Gold);
	// The choice buttons are created without a label; this first call fills them in.
	ShowChoices();
}

// Reads the members and writes the labels, never the other way round, so it may be called after
// any change.
void LiveRoomLobbyUI::ShowChoices() {
	using AllodolaSim::AllodolaUI::SetText;
	const Stake& stake = Stakes[kind];
	const EngineBlockPtr block = SelectedBlock();
	SetText(trackBtn.Get(), TrackName(track));
	SetText(kindBtn.Get(), stake.name);
	// Tags are taken out of the name, because the interface would read them as formatting.
	SetText(blockBtn.Get(), block ? "In palio: " + WithoutTags(block->name) : "Nessun motore sulla Rastrelliera");
	// The engine button appears only for the stake that puts one up. The chosen index survives
	// while it is hidden.
	blockBtn->node().SetActive(stake.kind == Palio);
	SetText(kingBtn.Get(), king ? "Re della Pista ✔" : "Re della Pista");
	prizeText->SetText(stake.prize);
}

void LiveRoomLobbyUI::BuildLiveBox(Node& screen) {
	Node& box =
		AllodolaSim::AllodolaUI::Panel(screen, "LiveTikTok", {.03f, .525f, .97f, .715f}, {.30f, .04f, .08f, .92f})
			.node();
	CloudUI::Txt(box, "Titolo", "TRASMETTI QUESTA STANZA IN LIVE SU TIKTOK  (+3.000 monete extra al giorno)", 19,
				 {.02f, .74f, .98f, .98f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour({1, .45f, .45f});
	// The account's bot name is put into the text when the box is built and doesn't follow later
	// changes.
	CloudUI::Txt(
		box, "Spiega",
		"Avvia la live mostrando la stanza, metti nella descrizione il link del gruppo Telegram, #Torvella, @" +
			CloudSession::BotUsername +
			" e il tuo codice invito, poi incolla qui il link della live e tocca PUBBLICA: la stanza viene "
			"annunciata subito nel gruppo e l'amministratore ti accredita +3.000. Ogni spettatore che entra "
			"col tuo codice ti fa guadagnare altre +300 monete e un Ticket Doppia Vittoria.",
		15, {.02f, .36f, .98f, .75f}, TextAnchor::UpperLeft)
		.SetColour({.95f, .85f, .85f});
	liveLink = CloudUI::Field(box, "LinkLive", "Link della tua live TikTok (https://" LIVE_STREAM_DOMAIN "/...)",
							  {.02f, .05f, .44f, .33f}, false, 17);
	CloudUI::Btn(box, "Pubblica", "PUBBLICA LIVE SU TELEGRAM", {.45f, .05f, .70f, .33f}, {.8f, .1f, .2f}, 16,
				 [this] { AskToPublishLive(); });
	CloudUI::Btn(box, "Copia", "COPIA LINK GRUPPO + HASHTAG + CODICE STANZA", {.71f, .05f, .98f, .33f}, CloudUI::Blue,
				 13, [this] { CopyForTikTok(); });
}

// The list

void LiveRoomLobbyUI::Reload() {
	// Ends a load that is still under way; otherwise both would add their rows to the same list.
	loading.Stop();
	loading = Run(Load());
}

// Empties the list before the first wait, so old rooms can't be pressed while new ones are on
// their way.
Routine LiveRoomLobbyUI::Load() {
	CloudUI::Clear(list->node());
	status->SetText("Carico…");
	// Awaited first, because the money, the trophies and the wallet below are taken from the
	// profile.
	co_await CloudSession::RefreshProfile();
	CloudWallet::SyncNow(); // the career has the same money
	credits->SetText(std::to_string(CloudSession::Credits) + " monete · " + std::to_string(CloudSession::TrophiesWeek) +
					 " trofei");
	myClass->SetText("Il tuo mezzo: " + ClassLabel(MyClass()) +
					 " · si sfida solo nella stessa classe · pareggio = rimborso");
	// Lives in the coroutine's frame, so it is still there while the rows are added over time.
	// After an error it stays without items and no rows follow.
	JsonValue reply;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		if (!error.empty()) return status->SetText("Errore: " + error);
		reply = MiniJson::Parse(body).value_or(JsonValue{});
		// Done on the complete reply, so the status line and the player's own room are known
		// before the first row appears.
		TellOfRooms(reply);
	};
	const std::string nothing = "{}";
	co_await CloudApi::Rpc("duel_lobby", nothing, take);
	const auto show = [this](const JsonValue& room) { RoomRow(room); };
	co_await RowByRow(reply, MostShown, show);
}

// Works out from the whole list which room is the player's own, whether an engine may have changed
// hands and what the status line says.
void LiveRoomLobbyUI::TellOfRooms(const JsonValue& reply) {
	const auto rooms = reply.Items();
	// Only a room that he hosts and that is open or in progress counts; a closed one no longer
	// does. If there were several, the first in the reply is taken.
	const auto mine = std::ranges::find_if(rooms, [](const JsonValue& room) {
		const auto state = MiniJson::Str(room, "status");
		return MiniJson::Bool(room, "i_am_host") && (state == "aperta" || state == "in_corso");
	});
	const bool hasOne = mine != rooms.end();
	// Both are emptied when he has no room, so nothing of an earlier load remains.
	myRoomId = hasOne ? MiniJson::Str(*mine, "id").value_or("") : "";
	myRoomCode = hasOne ? MiniJson::Str(*mine, "room_code").value_or("") : "";
	// A closed duel for an engine in which the player took part, as host or as guest. Winner and
	// loser aren't told apart, since the rack changes for both. The sync runs on CloudAuthScreen,
	// so closing the lobby doesn't cut it short.
	const auto handsEngineOver = [](const JsonValue& room) {
		return MiniJson::Str(room, "status") == "chiusa" && MiniJson::Str(room, "stake_kind") == Palio &&
			   (MiniJson::Bool(room, "i_am_host") || MiniJson::Bool(room, "i_am_guest"));
	};
	// Who reads that he has won looks for it on his rack.
	if (std::ranges::any_of(rooms, handsEngineOver)) CloudAuthScreen::I->Run(GarageCloudSync::SyncParts());
	// Comes after the steps above, because an empty reply must clear the player's own room too.
	if (rooms.empty()) return status->SetText("Nessuna stanza aperta: creane una tu.");
	// One room reads "1 stanza", three read "3 stanze"; the code of the player's own room follows
	// if he has one.
	status->SetText(std::to_string(rooms.size()) + (rooms.size() == 1 ? " stanza" : " stanze") +
					(hasOne ? " · la tua stanza: " + WithoutTags(myRoomCode) : ""));
}

} // namespace Torvella::Cloud
