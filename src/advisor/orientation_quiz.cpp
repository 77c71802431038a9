/*
 * Matches a node to a question with two answers, places the answers on two buttons and reports how
 * the mounting went. `Question`, `Options` and `WhyWrong` look the node up through `Find`, which
 * compares `Key` with the table, and fall back on the node's own name and rule when it has no
 * entry. `Swap` and `Right` work from the node's id alone, so nothing has to be remembered between
 * showing the buttons and judging the tap. `Tell` writes the outcome to the session and, if
 * something went wrong, pins a notice that watches the assembly.
 */
#include "advisor/orientation_quiz.h"

#include "engine/core/text.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

// `key` must equal what `Key` returns: a shared key such as "fasce", or the plain node id, as with
// "pistone".
struct Quiz {
	std::string_view key, question, right, wrong, whyWrong;
};

// clang-format off
constexpr Quiz Quizzes[] = {
	{"paraolio_frizione",
	 "Come monti il paraolio: da che parte va il labbro di tenuta?",
	 "Labbro verso la camera di manovella",
	 "Labbro verso l'esterno",
	 "Col labbro verso l'esterno il paraolio non tiene la pressione del carter: il motore aspira aria, smagrisce e "
	 "rischia il grippaggio."},
	{"pacco_frizione",
	 "Prima di montare i dischi in sughero, come li prepari?",
	 "Sughero immerso in olio SAE 30 (Consigliato)",
	 "Sughero asciutto",
	 "Montati asciutti i dischi in sughero si bruciano subito: vanno lasciati immersi nell'olio SAE 30 prima del "
	 "montaggio."},
	{"pistone",
	 "Come orienti il pistone? Guarda la freccia stampata sul cielo.",
	 "Freccia verso lo SCARICO",
	 "Freccia verso l'ASPIRAZIONE",
	 "Con la freccia verso l'aspirazione le punte delle fasce finiscono davanti alle luci: si possono agganciare e "
	 "spezzare, e il pistone grippa."},
	{"seeger_spinotto",
	 "Come posizioni l'apertura del seeger che blocca lo spinotto?",
	 "Apertura in alto / in basso",
	 "Apertura laterale",
	 "Con l'apertura di lato le spinte dello spinotto lo possono far uscire dalla sede: lo spinotto righerebbe il "
	 "cilindro."},
	{"forcella",
	 "Da che parte inserisci la forcella?",
	 "Inserita dal basso",
	 "Inserita dall'alto",
	 "Inserita dal verso sbagliato la forcella non lavora come deve."},
	{"fasce",
	 "Dove metti le estremità (le punte) delle fasce elastiche?",
	 "Estremità sui grani di fermo",
	 "Estremità dove capita",
	 "Se le punte non sono sui grani di fermo la fascia gira, le punte entrano nelle luci e la fascia si spezza."},
	{"ingranaggi_marce",
	 "Come infili gli ingranaggi delle marce sull'albero?",
	 "Battute nel verso corretto",
	 "Ingranaggi girati",
	 "Con gli ingranaggi girati le battute non lavorano contro la crociera: la marcia non entra o salta sotto carico."},
};

/// Nodes that share a question, by the beginning of their id.
constexpr std::pair<std::string_view, std::string_view> SharedKeys[] = {
	{"seeger_spinotto", "seeger_spinotto"},
	{"fascia_",         "fasce"},
	{"disco_sughero_",  "pacco_frizione"},
	{"ingranaggio_",    "ingranaggi_marce"},
};
// clang-format on

const Quiz* Find(const PartNode& node) {
	const std::string key = OrientationQuiz::Key(node);
	for (const Quiz& quiz : Quizzes)
		if (quiz.key == key) return &quiz;
	// Null is a normal result: callers then build their text from the node itself.
	return nullptr;
}

/// Ends the notice of a part that went on wrongly once it is off again, and that of a stripped one once it is on.
class UntilRedone final : public Engine::Component {
public:
	std::string part;
	bool isOn = false;
	void OnFrame() override {
		const SessionPtr session = WorkshopSession::Current();
		// `isOn` is the state in which the notice still holds. A part that went on wrongly starts
		// with true, so the notice goes when the part comes off; a failed mounting starts with
		// false, so it goes when the part is on. Without a session there is nothing left to watch.
		if (!session || session->state->assembly->IsInstalled(part) != isOn) node().Destroy();
	}
};

} // namespace

std::string OrientationQuiz::Key(const PartNode& node) {
	if (node.id == "paraolio_volano") return "paraolio_frizione";
	// Has to come before the prefixes, as "ingranaggio_" would match this id too.
	if (node.id == "ingranaggio_avviamento") return node.id; // the kick starter's is no gear to change into
	for (const auto& [beginning, key] : SharedKeys)
		if (node.id.starts_with(beginning)) return std::string(key);
	return node.id;
}

std::string OrientationQuiz::Question(const PartNode& node) {
	const Quiz* quiz = Find(node);
	return quiz ? std::string(quiz->question) : "Come monti " + node.displayName + "?";
}

void OrientationQuiz::Options(const PartNode& node, std::string& right, std::string& wrong) {
	const Quiz* quiz = Find(node);
	right = quiz ? quiz->right : node.orientationRule;
	wrong = quiz ? quiz->wrong : "Verso opposto";
}

std::string OrientationQuiz::WhyWrong(const PartNode& node) {
	if (const Quiz* quiz = Find(node)) return std::string(quiz->whyWrong);
	return node.HasOrientation() ? "La regola è: " + node.orientationRule + "." : "Verso sbagliato.";
}

void OrientationQuiz::Tell(WorkshopSession& session, const PartNode& node, const std::string& name,
						   const InstallResult& result, bool orientationOk) {
	std::string text = name + ": " + result.message;
	// All went well: a line in the session's messages is enough, without a toast.
	if (orientationOk && IsRight(result.torque)) return session.Message(text);
	constexpr float ReadingS = 12;
	constexpr float AboveAreas = 0.2f; // with them stands the button that it speaks of, and above them a route's bar
	if (!orientationOk) text += "  " + WhyWrong(node);
	// The message may or may not end with a full stop, so the joint adds one only where it is
	// missing. The hint needs `result.ok`: a part that did not go on can't be taken off.
	if (result.ok) text += std::string(text.ends_with('.') ? " " : ". ") + "Per rifarlo passa a SMONTA";
	UntilRedone& notice = CloudUI::ToastAt(AboveAreas, text, ReadingS).Add<UntilRedone>();
	notice.part = node.id;
	notice.isOn = result.ok;
	session.Message(text);
}

bool OrientationQuiz::Swap(const PartNode& node) {
	// The parity of the summed UTF-16 units looks random to the player but is the same each time
	// for a node. "pistone" sums to 770, even, so the right answer is on the first button;
	// "paraolio_volano" sums to 1605, odd, so it is on the second.
	int sum = 0;
	for (const char16_t unit : Engine::ToUtf16(node.id)) sum += unit;
	return sum % 2 == 1;
}

// Without a swap, choice 0 is right; with one, choice 1 is. `Options` does not swap by itself, so
// the caller must order the buttons by `Swap` for this to agree with what was shown.
bool OrientationQuiz::Right(const PartNode& node, int choice) { return (choice == 0) != Swap(node); }

} // namespace Torvella::AllodolaSim
