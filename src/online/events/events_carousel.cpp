/*
 * Shows the community's events as cards in a strip that scrolls sideways. Open lays out the screen
 * with Build and then starts Load, which asks the back end, writes the result into the status line
 * and has RowByRow call Card for the events. The cards go into `content`, which BuildStrip sets
 * up, so the layout must stand before loading starts. Values that are missing or unknown get a
 * fallback text, so a card appears even for an incomplete event.
 */
#include "online/events/events_carousel.h"

#include <span>

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"
#include "online/reply.h"
#include "online/row_by_row.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using namespace MiniJson;
using AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::DimText;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr size_t MostShown = 60, LongestDescription = 600;

using Name = std::pair<std::string_view, std::string_view>; // as the back end writes it, as the player reads it
// clang-format off
static constexpr Name KindName[] = {
	{"drag_clandestina", "DRAG CLANDESTINA"}, {"gara", "GARA"}, {"torneo", "TORNEO"}, {"evento", "EVENTO"},
};
static constexpr Name TrackName[] = {
	{"drag200", "Drag 200 m"}, {"drag400", "Drag 400 m"}, {"drag800", "Drag 800 m"}, {"ss163", "Costiera SS163"},
};
// clang-format on

static std::string Map(std::span<const Name> names, const std::string& key, const std::string& otherwise) {
	// "gara" gives "GARA"; a key that is not in the table gives `otherwise`, so new kinds from the
	// back end still show something.
	for (const auto& [name, shown] : names)
		if (name == key) return std::string(shown);
	return otherwise;
}

// Texts of an event

std::string EventsCarouselUI::StartText(std::string_view startsAt) {
	// The order follows std::tm, where tm_wday 0 is Sunday and tm_mon 0 is January: weekday 3, day
	// 5 and month 10 give "mercoledì 5 novembre", followed by the time.
	constexpr const char* Days[] = {"domenica", "lunedì", "martedì", "mercoledì", "giovedì", "venerdì", "sabato"};
	constexpr const char* Months[] = {"gennaio", "febbraio", "marzo",     "aprile",  "maggio",   "giugno",
									  "luglio",  "agosto",   "settembre", "ottobre", "novembre", "dicembre"};
	const auto local = LocalTime(std::string(startsAt));
	// A missing or unreadable time leaves the line blank.
	if (!local) return "";
	return std::string(Days[local->tm_wday]) + " " + std::to_string(local->tm_mday) + " " + Months[local->tm_mon] +
		   " · " + ClockText(*local);
}

std::string EventsCarouselUI::ExtraText(const JsonValue& event) {
	const int64_t fee = Long(event, "entry_fee"), prize = Long(event, "prize_credits");
	// A fee of 50 and a prize of 200 give "Iscrizione 50 crediti   Premio 200 crediti". Amounts of
	// zero or less are left out; with neither the text is empty, and Card then makes no line for
	// it.
	return (fee > 0 ? "Iscrizione " + std::to_string(fee) + " crediti   " : "") +
		   (prize > 0 ? "Premio " + std::to_string(prize) + " crediti" : "");
}

// The screen

void EventsCarouselUI::Open() {
	constexpr int Order = 560;
	auto& screen = CloudUI::Overlay("Eventi", Order).Add<EventsCarouselUI>();
	screen.Build();
	screen.Run(screen.Load());
}

void EventsCarouselUI::Build() {
	Node& screen = node();
	CloudUI::Txt(screen, "Titolo", "EVENTI & SFIDE DELLA COMMUNITY", 34, {.04f, .86f, .80f, .96f},
				 TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(screen, "Chiudi", "CHIUDI", {.82f, .87f, .97f, .95f}, CloudUI::Grey, 22, [this] { node().Destroy(); });
	status = CloudUI::Txt(screen, "Stato", "Carico gli eventi…", 22, {.04f, .79f, .96f, .85f});
	status->SetColour(DimText);
	BuildStrip();
	CloudUI::Txt(screen, "Nota", "Scorri a destra per vedere tutti gli eventi. Annunci anche nel gruppo Telegram.", 18,
				 {.04f, .03f, .96f, .09f})
		.SetColour(DimText);
}

void EventsCarouselUI::BuildStrip() {
	Node& strip = AllodolaSim::AllodolaUI::Panel(node(), "Carosello", {.03f, .10f, .97f, .78f}, {0, 0, 0, 0}).node();
	strip.Add<ClipRect>();
	UiTransform& cards = UiTransform::Create("Schede", &strip);
	// Pivot and anchors hold the row at the left edge over the full height, so that it grows to
	// the right as cards are added.
	cards.SetPivot({0, .5f});
	cards.SetPlace({0, 0}, {0, 1}, Vec2(0), Vec2(0));
	// Without expandWidth the cards keep the width they ask for; FitContent then makes the row as
	// wide as its cards, which gives the ScrollView its range.
	cards.node().Add<HorizontalGroup>().Set({.padding = Vec4(6), .spacing = 18, .expandWidth = false});
	cards.node().Add<FitContent>().Set(true, false);
	ScrollView& scroll = strip.Add<ScrollView>();
	scroll.content = cards;
	scroll.horizontal = true;
	scroll.vertical = false;
	content = cards.node();
}

Routine EventsCarouselUI::Load() {
	co_await CloudSession::EnsureFresh();
	// Declared outside the callback, because the cards are built from it only after the request
	// has ended. After an error it stays empty and no card appears.
	JsonValue reply;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		if (error == CloudApi::NetError) return status->SetText("Nessuna rete: riprova quando sei connesso.");
		if (!error.empty()) return status->SetText("Eventi non disponibili: " + error);
		// An unreadable body counts as an empty list and gets the same text as no events.
		reply = Parse(body).value_or(JsonValue{});
		const auto events = reply.Items();
		if (events.empty()) return status->SetText("Nessun evento in programma. Tieni d'occhio il gruppo Telegram!");
		// Counts the whole reply and not just MostShown, which goes to RowByRow: with 75 events
		// the line says 75.
		status->SetText(std::to_string(events.size()) +
						(events.size() == 1 ? " evento in programma" : " eventi in programma"));
	};
	const std::string nothing = "{}";
	co_await CloudApi::Rpc("events_carousel", nothing, take);
	const auto show = [this](const JsonValue& event) { Card(event); };
	co_await RowByRow(reply, MostShown, show);
}

void EventsCarouselUI::Card(const JsonValue& event) {
	constexpr float Width = 560; // canvas units
	constexpr Colour PapersColour{1, .45f, .40f};
	// A missing key reads as an empty text, and what is there goes through Guest, since it comes
	// from outside.
	const auto read = [&](std::string_view key) { return Guest(Str(event, key).value_or("")); };
	Node& card = AllodolaSim::AllodolaUI::Panel(*content, "Evento", {}, {.12f, .12f, .15f, .98f}).node();
	LayoutElement& wish = card.Add<LayoutElement>();
	// Minimum and preferred width are equal, so the cards keep 560 units however many stand in the
	// row.
	wish.SetMinimum({Width, -1});
	wish.SetPreferred({Width, -1});
	// y0 and y1 are fractions of the card's height counted from the bottom: the title at .68 to
	// .84 stands above the subtitle at .60 to .68.
	const auto line = [&](std::string_view name, const std::string& text, int size, float y0, float y1,
						  FontStyle style = FontStyle::Normal) -> Text& {
		return CloudUI::Txt(card, name, text, size, {.05f, y0, .95f, y1}, TextAnchor::MiddleLeft, style);
	};
	AllodolaSim::AllodolaUI::Panel(card, "Striscia", {0, .965f, 1, 1}, CloudUI::Orange).catchesPointer = false;
	// An unknown kind is shown as "EVENTO", an unknown track under the name that the back end
	// sent.
	line("Tipo", Map(KindName, read("kind"), "EVENTO") + "  ·  " + Map(TrackName, read("track"), read("track")), 18,
		 .84f, .93f, FontStyle::Bold)
		.SetColour(CloudUI::Orange);
	line("Titolo", read("title"), 32, .68f, .84f, FontStyle::Bold);
	line("Sotto", read("subtitle"), 20, .60f, .68f).SetColour(DimText);
	line("Quando", StartText(Str(event, "starts_at").value_or("")), 22, .51f, .59f, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	line("Classe", "Classe: " + read("displacement_class"), 20, .44f, .51f);

	// "libretto" puts the vehicle at stake and "gloria" nothing. Any other value, a missing one
	// too, is shown as credits: with stake_credits 300 it reads "Posta: 300 crediti".
	const std::string stake = read("stake_kind");
	const bool papers = stake == "libretto";
	line("Posta",
		 papers              ? "SI GIOCA IL LIBRETTO: chi perde lascia il veicolo"
		 : stake == "gloria" ? "Solo gloria"
							 : "Posta: " + std::to_string(Long(event, "stake_credits")) + " crediti",
		 20, .36f, .44f, FontStyle::Bold)
		.SetColour(papers ? PapersColour : Colour(1, 1, 1));
	if (const std::string extra = ExtraText(event); !extra.empty()) line("Extra", extra, 19, .29f, .36f);
	// Cut comes before the tags are removed, so they count towards the 600 and the text shown can
	// be shorter.
	const std::string description = WithoutTags(Cut(Str(event, "description").value_or(""), LongestDescription));
	CloudUI::Txt(card, "Descr", description, 18, {.05f, .04f, .95f, .28f}, TextAnchor::UpperLeft)
		.SetColour({.85f, .86f, .88f});
}

} // namespace Torvella::Cloud
