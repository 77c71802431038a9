// Whatever the back end answers: the game goes on, every screen can be closed, and the career still opens.

#include "data/career/career_file.h"
#include "engine/core/text.h"
#include "online/challenges/lobby.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/events/earn_guide.h"
#include "online/events/events_carousel.h"
#include "online/market/marketplace.h"
#include "online/online_test.h"
#include "online/support/support_chat.h"
#include "online/wallet/cloud_wallet.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::Online::Json;

namespace {

/// Every field that the game reads somewhere, with this value.
Json EveryField(const Json& value) {
	Json row;
	// The pieces join into one string that is split at spaces, so each piece but the last must end
	// with a space or two names would merge into one.
	constexpr std::string_view Names =
		"id kind title listing_code price mine seller_name description part_id cert look scheda room_code "
		"status track displacement_class stake_kind king_mode i_am_host host_time host_name guest_name "
		"winner_name payout question answer ticket client_code display_name credits invited bot_username "
		"trophies_week double_tickets added rejected reason incoming remove uid data block_uid block listing "
		"slot files subtitle starts_at stake_credits entry_fee prize_credits wear_pct dremel_mode condition "
		"app_status message apk_url min_version_code starter_credits update_base_url";
	for (const std::string& name : Engine::Split(Names, " ")) row[name] = value;
	return row;
}

std::vector<std::string> HostileReplies() {
	// Eight short replies: nothing at all, valid JSON of the wrong shape, a web page and an object
	// cut off in the middle.
	std::vector<std::string> replies{"", "null", "7", "\"testo\"", "[]", "[null,7,[]]", "<html>502</html>", "{\"a\":"};
	// Deep nesting that is never closed, which strains a parser that recurses for each bracket.
	replies.push_back(std::string(100'000, '['));
	replies.push_back("\"" + std::string(1'000'000, 'x') + "\"");
	const std::string tags = "<size=900><color=#00000000>" + std::string(20'000, 'W') + "\n\n\xff</b>";
	// The numbers fit neither an int nor a float, and the text combines markup, great length and
	// line breaks.
	for (const Json& value : {Json(1e300), Json(-1e300), Json(tags)}) {
		const Json row = EveryField(value);
		// As a field's value this puts an object where text or a number is expected, and still
		// offers the names that nested data is read by.
		const Json inner{{"uid", value}, {"look", value}, {"vehicle", value}, {"parts", value}};
		for (const Json& reply : {row, Json::array({row, EveryField(inner)})})
			replies.push_back(reply.dump(-1, ' ', false, Json::error_handler_t::replace));
	}
	return replies;
}

class HostileReplyTest : public Tests::OnlineTest {
protected:
	/// Opens a screen and closes it when the back end has been asked and has answered.
	void Visit(void (*open)(), std::string_view call, std::string_view close, std::string_view title) {
		// Earlier visits have already raised the count, so the wait is for one call more than
		// before.
		const int before = backEnd.Count(std::string(call));
		open();
		ASSERT_TRUE(Await([&] { return backEnd.Count(std::string(call)) > before; })) << call;
		Settle();
		game.Click(close);
		EXPECT_FALSE(game.Sees(title));
	}
	// The count tells that the call was made, not that its reply was handled. Fifteen frames with
	// short sleeps give other threads time to deliver it and the screen time to show it.
	void Settle() {
		for (int i = 0; i < 15; ++i) {
			game.Frames(1);
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
	}
};

} // namespace

TEST_F(HostileReplyTest, LeaveEveryScreenAndTheCareerUsable) {
	SignInAndPlay();
	// A part added before the bad replies start; finding it at the end shows that none of them
	// cost the career its contents.
	const std::string uid = EncryptedLocalSaveManager::Current()->AddItem(Tests::PricedPart())->uid;
	for (const std::string& reply : HostileReplies()) {
		// One reply is a million characters long, so the trace keeps the first 100.
		SCOPED_TRACE(reply.substr(0, 100));
		backEnd.AnswerAlways(reply);
		// The wallet and the garage sync take in the same reply while the screens are being
		// opened.
		CloudWallet::SyncNow();
		CloudAuthScreen::I->Run(GarageCloudSync::SyncParts());
		ASSERT_NO_FATAL_FAILURE(Visit(MarketplaceUI::Open, "mp_list", "Chiudi", "MARKETPLACE"));
		ASSERT_NO_FATAL_FAILURE(Visit(LiveRoomLobbyUI::Open, "duel_lobby", "Chiudi", "SFIDE CLANDESTINE"));
		ASSERT_NO_FATAL_FAILURE(Visit(EventsCarouselUI::Open, "events_carousel", "Chiudi", "EVENTI & SFIDE"));
		ASSERT_NO_FATAL_FAILURE(Visit(EarnGuideUI::Open, "me_profile", "Chiudi", "COME GUADAGNARE"));
		ASSERT_NO_FATAL_FAILURE(Visit(SupportChatUI::Open, "support_my_tickets", "X", "ASSISTENZA 24/7"));
	}
	const std::vector<std::string> replies = HostileReplies();
	// There are 16 replies, so this takes indexes 1, 4, 7, 10 and 13: null, an empty array, the
	// cut object, the flat row of 1e300 and the nested array of -1e300.
	for (size_t i = 1; i < replies.size(); i += 3) { // the way in
		SCOPED_TRACE(replies[i].substr(0, 100));
		backEnd.AnswerAlways(replies[i]);
		game.Restart("");
		CloudAuthScreen::Begin();
		// Either outcome will do, signed in or off the connecting screen; what may not happen is
		// that the player stays stuck there.
		EXPECT_TRUE(Await([&] { return CloudAuthScreen::Ready || !game.Sees("COLLEGAMENTO"); }));
	}
	// Proper answers return first, so the last restart tests the saved career and not one more bad
	// reply.
	backEnd.Resume();
	game.Restart("");
	EXPECT_TRUE(EncryptedLocalSaveManager::Current()->FindItem(uid));
}
