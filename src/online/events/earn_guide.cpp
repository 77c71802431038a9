/*
 * Shows the list of rewards with the player's balance above it. Open makes one node that outlives
 * scene changes, builds all fixed texts at once and then starts Refresh, which fills in the
 * balance line when the profile has come. The list can therefore be read without a connection. The
 * static handle `open` keeps the guide single, and Close gives it free again.
 */
#include "online/events/earn_guide.h"

#include "data/online/cloud_session.h"
#include "engine/core/format.h"
#include "engine/core/node.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::DimText;
namespace CloudUI = AllodolaSim::CloudUI;

// One row of the guide. The amounts are plain text and not read from the back end, so they must be
// changed by hand when the rewards change.
struct Reward {
	const char *what, *reward, *note;
};
// clang-format off
static constexpr Reward Rows[] = {
	{"Accesso giornaliero", "+100 monete", "ogni 24 ore al primo ingresso in Officina"},
	{"Gare contro l'IA e in pista", "+50 monete a vittoria", "fino a 10 vittorie premiate ogni 24 ore (anti-farm)"},
	{"Sfida 1v1 Standard", "+50 monete +10 trofei al vincitore",
	 "+10 monete di partecipazione a chi perde (10 sfide premiate al giorno)"},
	{"Sfida 1v1 All-In (100 a testa)", "+180 monete +25 trofei", "20 monete bruciate contro l'inflazione"},
	{"Palio del Libretto (Pink Slip)", "il motore dell'avversario +50 trofei",
	 "chi vince si prende il motore completo messo in palio, che arriva sulla Rastrelliera"},
	{"Inviti amici (QR / link)", "+500 al nuovo iscritto · +300 e 1 Ticket Doppia Vittoria a te",
	 "il tuo premio arriva quando l'amico finisce la prima gara; traguardi a 3, 10, 15 e 25 amici: "
	 "+1.000 / +3.000 / +5.000 / +10.000"},
	{"Diretta Live su TikTok", "+3.000 monete (1 volta ogni 24 ore)",
	 "trasmetti il gioco, tocca \"Pubblica Live su Telegram\" nelle Sfide 1v1: l'accredito arriva dopo il controllo "
	 "dell'amministratore"},
	{"Ticket Doppia Vittoria", "raddoppia il premio",
	 "si usa da solo sulla prossima vittoria contro l'IA o in Sfida Standard"},
};
// clang-format on

void EarnGuideUI::Open() {
	// A second call while the guide is showing does nothing.
	if (open) return;
	Node& node = Node::Create("ComeGuadagnare");
	node.KeepAcrossScenes();
	open = node.Add<EarnGuideUI>();
	// Build has to come before Refresh, which writes into the text `mine` that is created there.
	open->Build();
	open->Run(open->Refresh());
}

void EarnGuideUI::Close() {
	// Cleared first, so that the next Open makes a new guide.
	open = nullptr;
	node().Destroy();
}

void EarnGuideUI::Build() {
	constexpr int Order = 560;
	Node& screen = CloudUI::Overlay("ComeGuadagnare_UI", Order);
	// Hung below this component's node, so that the overlay goes with it when Close destroys it.
	screen.SetParent(&node());
	CloudUI::Txt(screen, "Titolo", "COME GUADAGNARE MONETE E TROFEI", 30, {.03f, .91f, .86f, .98f},
				 TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(screen, "Chiudi", "✕", {.90f, .91f, .98f, .98f}, CloudUI::Grey, 30, [this] { Close(); });
	mine = CloudUI::Txt(screen, "IlMioSaldo", "", 20, {.03f, .84f, .97f, .905f});
	mine->SetColour({.75f, .85f, 1});
	// The list takes the height from .10 to .83, between the rule at the bottom, which ends at
	// .09, and the balance, which starts at .84.
	Node& list = CloudUI::List(screen, "Guadagni", {.03f, .10f, .97f, .83f}).node();
	for (size_t i = 0; i < std::size(Rows); ++i) {
		Node& row = CloudUI::Row(list, "Voce" + std::to_string(i), 92, {.12f, .13f, .16f, .96f}).node();
		CloudUI::Txt(row, "Voce", Rows[i].what, 21, {.02f, .50f, .46f, .98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
		CloudUI::Txt(row, "Premio", Rows[i].reward, 21, {.47f, .50f, .99f, .98f}, TextAnchor::MiddleRight,
					 FontStyle::Bold)
			.SetColour(CloudUI::Gold);
		CloudUI::Txt(row, "Nota", Rows[i].note, 16, {.02f, .03f, .99f, .50f}).SetColour(DimText);
	}
	CloudUI::Txt(screen, "Regola",
				 "Il saldo è unico e lo tiene il server: ogni premio viene accreditato in automatico, nessuno può "
				 "modificarlo dal telefono.",
				 17, {.03f, .01f, .97f, .09f})
		.SetColour(DimText);
}

Routine EarnGuideUI::Refresh() {
	using namespace CloudSession;
	mine->SetText("Carico il tuo saldo…");
	// Without an account the routine ends here, before any request; the rows stay readable.
	if (!Connected()) {
		mine->SetText("Collegati con il tuo account per vedere saldo e trofei.");
		co_return;
	}
	co_await RefreshProfile();
	// RefreshProfile hands nothing back here: the line shows what CloudSession holds after the
	// wait.
	mine->SetText("Saldo: " + Number((long long)Credits, "N0") + " monete  ·  Trofei della settimana: " +
				  std::to_string(TrophiesWeek) + "  ·  Ticket Doppia Vittoria: " + std::to_string(DoubleTickets) +
				  "  ·  Amici attivi: " + std::to_string(InvitedActive) +
				  (DailyReady ? "  ·  Bonus giornaliero pronto: entra in Officina!" : ""));
}

} // namespace Torvella::Cloud
