/*
 * Holds the texts of the master's manual and finds them by key. The table is built at compile
 * time, and its entries are both looked up here by key and leafed through by position in the
 * notice log. Their order is therefore the order in which the player meets them, and the number of
 * entries is the page count shown there. A lookup goes through `Find`, and a key that is not in
 * the table ends in an empty text, not in an error.
 */
#include "advisor/notice_log.h"

namespace Torvella::AllodolaSim {

// clang-format off
constexpr std::array<MaestroKnowledgeBase::Topic, 8> MaestroKnowledgeBase::Topics{{
	{"gomme_drag", "Pressione gomme: Drag Race",
	 "Per 200/400/800 m monta la Semi-Slick Drag e scendi con la posteriore a 1,30–1,40 bar: l'impronta a "
	 "terra si allarga e i cavalli si scaricano senza pattinare al semaforo. Sotto 1,30 la carcassa si muove "
	 "e perdi di nuovo trazione. Davanti puoi restare a 1,85–2,00: in rettilineo conta solo la scorrevolezza. "
	 "Gomma sgonfia = più resistenza al rotolamento: non usarla per la velocità massima."},
	{"gomme_costiera", "Pressione gomme: Costiera SS163",
	 "Fra le curve monta la Sport Soft e tieni 1,85–2,00 bar davanti e dietro: la carcassa resta sostenuta e "
	 "la gomma tiene in piega. Più sgonfia la Allodolina galleggia e allarga la traiettoria; oltre 2,00 "
	 "l'impronta si stringe e scivoli prima. La pressione si regola nel pannello \"Assetto & Pressione "
	 "Gomme\" prima del via."},
	{"gomme_libretto", "Pressioni di libretto",
	 "Libretto della 125 Virederad RU3: anteriore 1,25 bar (1,30 a pieno carico), posteriore 1,75 bar (2,20 a "
	 "pieno carico). Assetto stradale sportivo consigliato: 1,50 davanti, 1,90 dietro. Sono i valori per "
	 "l'uso su strada; per Drag e Costiera vedi le voci dedicate."},
	{"gomme_mescole", "Le tre mescole",
	 "Touring: dura a lungo, aderenza di riferimento. Sport Soft: la migliore in piega, un po' di trazione in "
	 "più. Semi-Slick Drag: la più forte in accelerazione, ma in curva tiene meno della Touring. Si comprano "
	 "in Negozio, reparto Gomme."},
	{"carena", "Posizione in carena (Aero Tuck)",
	 "Busto eretto la Allodolina col pilota ha CdA 0,52 m²; abbassato sul manubrio scende a 0,36 m². Oltre i "
	 "90 km/h l'aria è il freno più grande: abbassati in carena (pulsante CARENA, levetta sinistra in avanti "
	 "o Ctrl) e il motore distende la 4ª fino alla velocità massima. In staccata rialzati: il busto fa da "
	 "aerofreno e aiuta a rallentare prima della curva. Frenando ti rialzi da solo."},
	{"equilibratura", "Equilibratura dinamica albero e volano",
	 "Un albero motore e un volano non equilibrati vibrano sempre di più salendo di giri: oltre i 10.000 giri "
	 "le vibrazioni stancano cuscinetti di banco, accensione e telaio. L'equilibratura dinamica si fa in "
	 "rettifica, con albero e volano montati insieme. (Spiegazione tecnica: nel gioco la lavorazione in "
	 "Rettifica non è ancora disponibile.)"},
	{"anticipo", "Curva di anticipo variabile",
	 "Un 2 tempi vuole più anticipo ai bassi e meno agli alti: circa 24° ai bassi giri per la ripresa, "
	 "16°–17° agli alti regimi per non scaldare e non detonare. Con un'accensione ad anticipo fisso devi "
	 "scegliere un compromesso; con una centralina a curva variabile hai entrambe le cose. Troppo anticipo in "
	 "alto = testata rovente e pistone a rischio."},
	{"spillo", "Tacca dello spillo conico (1–5)",
	 "Lo spillo conico regola la carburazione ai medi regimi (da un quarto a tre quarti di gas). Tacche "
	 "numerate dall'alto: fermaglio verso l'alto (1) = spillo più basso = più magro; fermaglio verso il basso "
	 "(5) = spillo più alto = più grasso. Se ai medi il motore è vuoto e scalda, scendi di una tacca col "
	 "fermaglio; se borbotta e imbratta, sali. Il massimo resta compito del getto del massimo. (Spiegazione "
	 "tecnica: nel gioco la tacca non è ancora regolabile.)"},
}};
// clang-format on

static const MaestroKnowledgeBase::Topic* Find(std::string_view key) {
	// A plain search from the front: with so few entries an index would gain nothing. Keys must
	// match exactly, capitals included, and of two equal keys the first would win.
	for (const MaestroKnowledgeBase::Topic& topic : MaestroKnowledgeBase::Topics)
		if (topic.key == key) return &topic;
	// Null is the sign for an unknown key, and both callers test for it. A pointer that is found
	// leads into the constant table, so it stays valid as long as the program runs.
	return nullptr;
}

// The view returned points at constant text, so the caller may keep it without a copy. For an
// unknown key it is empty.
std::string_view MaestroKnowledgeBase::Title(std::string_view key) {
	const Topic* topic = Find(key);
	return topic ? topic->title : "";
}

// Works as `Title` does: `gomme_drag` gives the text on drag race pressures, while `Gomme_drag`
// gives an empty view. A caller that must tell a missing topic from a present one can test for
// emptiness.
std::string_view MaestroKnowledgeBase::Text(std::string_view key) {
	const Topic* topic = Find(key);
	return topic ? topic->text : "";
}

} // namespace Torvella::AllodolaSim
