/*
 * Checks the events carousel and the earning guide, with the back end's answers and without them,
 * and the conversion of server timestamps to local time. Events are put into the world before the
 * screen is opened, since opening is what fetches them.
 */
#include "online/events/earn_guide.h"
#include "online/events/events_carousel.h"
#include "online/online_test.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;

namespace {
class EventsTest : public Tests::OnlineTest {};
} // namespace

TEST_F(EventsTest, TheCarouselShowsWhatIsPlanned) {
	backEnd.Change([](Tests::Online::World& world) {
		// The second event has an unknown kind and track: it falls back to EVENTO and to the raw
		// track name. Neither has an entry fee, so no Iscrizione line may appear.
		world.events = {{{"kind", "torneo"},
						 {"track", "drag800"},
						 {"title", "Notte <size=90>lunga"},
						 {"stake_kind", "libretto"},
						 {"prize_credits", 500}},
						{{"kind", "?"}, {"track", "molo"}, {"stake_credits", 20}}};
	});
	SignInAndPlay();
	EventsCarouselUI::Open();
	ASSERT_TRUE(AwaitText("2 eventi in programma"));
	for (const char* text : {"TORNEO  ·  Drag 800 m", "SI GIOCA IL LIBRETTO", "Premio 500 crediti", "EVENTO  ·  molo",
							 "Posta: 20 crediti"})
		EXPECT_TRUE(game.Sees(text)) << text;
	EXPECT_FALSE(game.Sees("Iscrizione"));
	game.Click("Chiudi");

	backEnd.Fail("events_carousel", BackEnd::Fault::Cut);
	EventsCarouselUI::Open();
	EXPECT_TRUE(AwaitText("Nessuna rete: riprova quando sei connesso."));
}

TEST_F(EventsTest, TheGuideShowsTheBalanceOnlyOnline) {
	EarnGuideUI::Open();
	EXPECT_TRUE(game.Sees("Collegati con il tuo account per vedere saldo e trofei."));
	EXPECT_TRUE(game.Sees("Ticket Doppia Vittoria"));
	game.Click("Chiudi");
	SignInAndPlay();
	EarnGuideUI::Open();
	EXPECT_TRUE(AwaitText("Trofei della settimana: 0"));
}

TEST(EventTimeTest, TimesAreTheDevicesOwn) {
	// The zone is fixed so that the expected hours hold on any machine; tzset makes the C library
	// read it.
	setenv("TZ", "Europe/Rome", 1);
	tzset();
	// In May Rome is two hours ahead of UTC, so 18:30Z shows as 20:30, and a time without a zone
	// counts as UTC. An explicit +02:00 stays 18:30. In winter the gap is one hour, which carries
	// 23:30 into the next year. Month 13 and plain words give an empty text.
	for (const auto& [text, shown] : {std::pair("2026-05-10T18:30:00Z", "domenica 10 maggio · 20:30"),
									  {"2026-05-10 18:30:00", "domenica 10 maggio · 20:30"},
									  {"2026-05-10T18:30:00.250+02:00", "domenica 10 maggio · 18:30"},
									  {"2026-12-31T23:30:00+00:00", "venerdì 1 gennaio · 00:30"},
									  {"2026-13-10T18:30:00Z", ""},
									  {"domani", ""}})
		EXPECT_EQ(EventsCarouselUI::StartText(text), shown) << text;
	// Without this, later tests in the same process would stay on Rome's time.
	unsetenv("TZ");
	tzset();
}
