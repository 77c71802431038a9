/*
 * Shows a chat window in which the player's questions and the support's answers appear as bubbles
 * in one scrolling list. Open makes the component, Build lays out its controls, and LoadHistory
 * then fills the list with earlier tickets. A new question goes from Ask, which checks it, to
 * Send, which shows it at once and adds the answer when the reply comes. Build has to run first,
 * since the other steps write into the list, the field and the status line it creates.
 */
#include "online/support/support_chat.h"

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "engine/ui/layout.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr Colour Question{1, 1, 1}, Answer{0.75f, 0.90f, 1};
static constexpr int LongestQuestion = 900, AnswerTimeoutS = 40;
static constexpr size_t ShortestQuestion = 3;                 // characters
static constexpr size_t LongestShown = 4000, MostShown = 100; // characters of a message, tickets of the history

void SupportChatUI::Open() {
	if (open) return;
	if (CloudSession::Offline || CloudSession::RefreshToken().empty())
		return CloudUI::Toast("Per scrivere all'assistenza entra col tuo account e collegati a internet.");
	open = Node::Create("Assistenza").Add<SupportChatUI>();
	open->Build();
	open->Run(open->LoadHistory());
}

void SupportChatUI::Close() {
	// Emptied before the node goes, so that Open can make a new window whenever the destruction
	// takes effect.
	open = nullptr;
	node().Destroy();
}

void SupportChatUI::Build() {
	constexpr int Order = 560;
	Node& overlay = CloudUI::Overlay("Assistenza_UI", Order);
	overlay.SetParent(&node()); // a scene change takes it away
	Node& card = CloudUI::CardAt(overlay, {.14f, .06f, .86f, .94f}).node();
	CloudUI::Txt(card, "T", "ASSISTENZA 24/7", 30, {.04f, .90f, .70f, .98f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(card, "X", "✕", {.89f, .91f, .97f, .98f}, CloudUI::Grey, 28, [this] { Close(); });
	CloudUI::Txt(
		card, "S",
		"Scrivi una domanda, un bug o una richiesta. Risponde l'assistente del Maestro; ogni messaggio diventa "
		"un ticket che l'amministratore vede nel suo pannello. Non scrivere mai password.",
		17, {.04f, .82f, .96f, .895f}, TextAnchor::UpperLeft)
		.SetColour({0.75f, 0.80f, 0.90f});
	list = CloudUI::List(card, "Messaggi", {.04f, .22f, .96f, .81f});
	field = CloudUI::Field(card, "Domanda", "Scrivi qui…", {.04f, .10f, .74f, .20f}, false, 20);
	field->limit = LongestQuestion;
	CloudUI::Btn(card, "Invia", "INVIA", {.76f, .10f, .96f, .20f}, CloudUI::Orange, 22, [this] { Ask(); });
	status = CloudUI::Txt(card, "Stato", "", 16, {.04f, .02f, .96f, .09f});
}

void SupportChatUI::Bubble(std::string_view sender, std::string_view text, Colour colour) {
	// Our bold tags are added after the cut and the cleaning: the length limit can't separate the
	// pair, and the cleaning can't remove it.
	const std::string shown =
		"<b>" + WithoutTags(sender) + "</b>\n" + WithoutTags(Cut(text, LongestShown)); // others' texts hold no tags
	Text& bubble = CloudUI::Txt(list->node(), "M", shown, 18, {}, TextAnchor::UpperLeft);
	TextStyle style = bubble.Style();
	style.cutBelow = false;
	bubble.SetStyle(style);
	bubble.SetColour(colour);
	Run(ShowNewest());
}

Routine SupportChatUI::ShowNewest() {
	co_await Frames(2); // until the list has its new length
	list->node().Parent()->Get<ScrollView>()->SetVerticalPosition(0);
}

// History

Routine SupportChatUI::LoadHistory() {
	const CloudApi::Replied show = [this](const std::string& body, const std::string& error) {
		if (!error.empty()) return status->SetText("Storico non disponibile: " + error);
		const JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
		// The count is limited first, as a view's first() must not ask for more than there is. Of
		// 130 tickets the 100 newest stay.
		const auto tickets = reply.Items().first(std::min(reply.Items().size(), MostShown)); // newest first
		if (tickets.empty()) return status->SetText("Nessun ticket: scrivi la tua prima domanda.");
		// Runs backwards, so the oldest ticket is added first and the newest ends up last, where
		// ShowNewest scrolls to. With three tickets i is 2, 1, 0; an unsigned index tested with >=
		// 0 would never stop.
		for (size_t i = tickets.size(); i-- > 0;) {
			const JsonValue& ticket = tickets[i];
			const std::string answer = MiniJson::Str(ticket, "answer").value_or("");
			Bubble("Tu · ticket #" + std::to_string(MiniJson::Long(ticket, "id")) + " (" +
					   MiniJson::Str(ticket, "status").value_or("") + ")",
				   MiniJson::Str(ticket, "question").value_or(""), Question);
			if (!answer.empty()) Bubble("Assistenza", answer, Answer);
		}
	};
	co_await CloudApi::Rpc("support_my_tickets", "", show);
}

// Asking

void SupportChatUI::Ask() {
	if (busy) return;
	const std::string question(Trim(field->Value()));
	// Counted after trimming and in characters, not bytes: " ok " has 2 and is refused, "più" has
	// 3 and passes.
	if (CodePointCount(question) < ShortestQuestion) return status->SetText("Scrivi la domanda.");
	Run(Send(question));
}

// The question is taken by value because the routine goes on after Ask has returned and its own
// string is gone.
Routine SupportChatUI::Send(std::string question) {
	// Set before the first wait, so a second press of the button can't send another question while
	// the session is renewed.
	busy = true;
	status->SetText("Invio…");
	field->Set("");
	Bubble("Tu", question, Question);
	co_await CloudSession::EnsureFresh();
	const CloudApi::Replied show = [this](const std::string& body, const std::string& error) {
		// Cleared ahead of both outcomes; after an error the player could otherwise not ask again.
		busy = false;
		if (!error.empty())
			return status->SetText("L'assistenza non è raggiungibile ora (" + error + "). Riprova tra poco.");
		const JsonValue reply = FirstOf(body);
		Bubble("Assistenza", MiniJson::Str(reply, "answer").value_or("Richiesta registrata."), Answer);
		const int64_t ticket = MiniJson::Long(reply, "ticket");
		// Ticket 42 gives "Ticket #42 registrato."; without a positive number the empty text still
		// takes "Invio…" away.
		status->SetText(ticket > 0 ? "Ticket #" + std::to_string(ticket) + " registrato." : "");
	};
	const std::string body = "{\"action\":\"ask\",\"text\":" + MiniJson::Q(question) + "}";
	co_await CloudApi::Send("POST", "/functions/v1/agents-squad", body, true, show, AnswerTimeoutS);
}

} // namespace Torvella::Cloud
