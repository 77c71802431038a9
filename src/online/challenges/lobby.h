#pragma once

#include <string>
#include <vector>

#include "data/career/career.h"
#include "data/online/mini_json.h"
#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/ui/controls.h"

/// Challenges between two players: the better time on the same track wins, each on his own device within a day.
namespace Torvella::Cloud {

class LiveRoomLobbyUI final : public Engine::Component {
public:
	/// Does nothing while it is open; without a connected account the player reads what is missing.
	static void Open();

	// Set by the garage hub: what the player races with.
	static inline Engine::Hook<float()> CurrentCc{"CurrentCc"}; // 0 = nothing
	static inline Engine::Hook<bool()> CurrentProto{"CurrentProto"};

	static std::string ClassFor(float cc);
	static std::string MyClass(); // "?" = no vehicle
	static std::string ClassLabel(const std::string& displacementClass);
	static std::string TrackName(const std::string& track);
	static std::string PrizeFor(const std::string& stakeKind);
	static std::string GroupLink(); // of the official group

private:
	void Build();
	void BuildNewRoom(Engine::Node& screen);
	void BuildLiveBox(Engine::Node& screen);
	void ShowChoices();
	void Close();
	void Reload();
	Engine::Routine Load();
	void TellOfRooms(const JsonValue& reply);

	// The list (rooms.cpp).
	void RoomRow(const JsonValue& room);
	void RoomAction(Engine::Node& row, const JsonValue& room);
	void AskToJoin(const std::string& code, const std::string& track, const std::string& stakeKind);
	void AskToCancel(const std::string& id, const std::string& code);

	// What the player does (room_actions.cpp).
	void AskToCreate();
	Engine::Routine Create();
	Engine::Routine JoinByCode(std::string code);                  // asks when something is at stake there
	Engine::Routine Join(std::string code, std::string stakeKind); // no kind = not known
	Engine::Routine Cancel(std::string id);
	Engine::Routine SyncFirst(bool& synced); // the back end must know the engines
	void Tell(const std::string& error, const std::string& refused, const std::string& done);
	void AskToPublishLive();
	Engine::Routine PublishLive(std::string link);
	void CopyForTikTok();

	static const std::vector<EngineBlockPtr>& Blocks(); // that can be staked
	EngineBlockPtr SelectedBlock() const;               // null = there is none
	std::string SelectedBlockJson() const;

	static inline Engine::Handle<LiveRoomLobbyUI> open;
	Engine::Handle<Engine::UiTransform> list;
	Engine::Handle<Engine::Text> credits, status, myClass, prizeText;
	Engine::Handle<Engine::Button> trackBtn, kindBtn, blockBtn, kingBtn;
	Engine::Handle<Engine::TextField> codeField, liveLink;
	Engine::RoutineRef loading;

	// The room that "CREA STANZA" makes.
	std::string track = "drag400";
	int kind = 0; // of the stakes
	bool king = false;
	int blockIdx = 0; // engine on the rack

	std::string myRoomId, myRoomCode; // the player's own room that is not yet decided
};

/// What is at stake in a room.
struct Stake {
	const char *kind, *name, *inRow, *prize;
};
extern const Stake Stakes[3];
const Stake& StakeOf(const std::string& kind); // an unknown one is the first, which costs nothing
inline constexpr std::string_view AllIn = "all_in_100", Palio = "libretto";

} // namespace Torvella::Cloud
