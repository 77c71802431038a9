/*
 * Holds the reference dimensions of the three modules as compile-time tables and hands them out as
 * lists of M1Quota. Each accessor keeps its own Row table, has Quotes copy it into owning strings
 * on the first call, and returns a reference to that same list from then on. Module 3 is split in
 * two: Quote puts its own rows first and appends those of QuoteFinal, so a caller of Quote gets
 * both. Some measures appear in more than one row or module, so a changed one has to be followed
 * through the tables by hand.
 */
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"

// The dimensions that the three engine modules were drawn from, each with its source.
namespace Torvella {

namespace {

// A static constexpr table can't keep heap-allocated strings, so a row holds views. They may only
// point to text that lives as long as the program, as string literals do. Rows are filled by
// position, so the order of the fields is part of every table below.
struct Row {
	std::string_view key;
	// Signed, because some rows give a coordinate and not a length: m3_scarico_percorso is −135 on
	// x and m3_freno is −142 on z. A reader of the list can't take a negative value for an error.
	float value; // 0 = only a note
	// Tells where the number comes from. DaConfermare marks what is still to be measured, with a
	// value such as 54.95 for pistone_d, or 0 where there is no number, as in forma_carter.
	M1Fonte tipo;
	// Three views side by side: a swapped pair compiles and shows up only as wrong text. The unit
	// also carries secondary figures, as in "mm (x46)" for a pin 15 mm across and 46 mm long, so
	// it can't be parsed as a bare unit. Figures in unit and label are plain text with decimal
	// commas and don't follow the value when it changes.
	std::string_view fonte, unit, label;
};

// Copies the rows into strings that the list owns, in table order. Keys aren't checked for
// duplicates: they are unique within each module, but "seeger" stands in both module 1 and module
// 2, so a lookup across modules needs the module as well as the key.
std::vector<M1Quota> Quotes(std::span<const Row> rows) {
	std::vector<M1Quota> quotes;
	// M1Quota is also filled by position, in another order than Row: the label moves up to second
	// place, and the unit comes before tipo and fonte. A field added to either type has to be
	// placed here by hand.
	for (const Row& row : rows)
		quotes.push_back({std::string(row.key), std::string(row.label), row.value, std::string(row.unit), row.tipo,
						  std::string(row.fonte)});
	return quotes;
}

} // namespace

using enum M1Fonte;

// Some figures depend on each other and have to change together. The 55 mm bore less the 54.95 mm
// piston leaves the clearance of 0.05 in the label of pistone_d, and the 56 mm stud square gives
// the diagonal of 79.2, as 56 x √2 = 79.196. At top dead centre the compression height ends 51 / 2
// + 97 + 31.5 = 154 mm above the crankshaft axis. The value of altezza_cilindro comes from
// CylHeight(), so it follows that function by itself; the function has to stay constexpr because
// the table is.
const std::vector<M1Quota>& EngineModule1Spec::Quote() {
	// clang-format off
	static constexpr Row rows[] = {
		{"alesaggio",             55,          Verificato,   "scheda tecnica del motore",       "mm",                                 "Alesaggio cilindro"},
		{"corsa",                 51,          Verificato,   "scheda tecnica del motore",       "mm",                                 "Corsa"},
		{"biella",                97,          Verificato,   "scheda tecnica del motore",       "mm",                                 "Interasse biella"},
		{"spinotto",              15,          Utente,       "misurata sul motore RU3",         "mm (x46)",                           "Spinotto Ø x lunghezza"},
		{"spinotto_foro",         10,          Utente,       "misurata sul motore RU3",         "mm",                                 "Foro interno spinotto"},
		{"gabbia",                15,          Utente,       "misurata sul motore RU3",         "mm (15x19x20)",                      "Gabbia a rulli piede di biella"},
		{"rullini",               14,          Utente,       "misurata sul motore RU3",         "pz (2,0 x 13,8)",                    "Rullini gabbia (numero, Ø x lunghezza)"},
		{"altezza_compressione",  31.5f,       Utente,       "misurata sul motore RU3",         "mm",                                 "Altezza di compressione pistone"},
		{"piano_carter",          63.84f,      Forum,        "misure pubblicate sui forum",     "mm",                                 "Piano cilindro carter → asse albero"},
		{"guarnizione_base",      0.3f,        Forum,        "misure pubblicate sui forum",     "mm",                                 "Guarnizione di base (carta)"},
		{"guarnizione_carter",    0.4f,        Utente,       "misurata sul motore RU3",         "mm",                                 "Guarnizione centrale carter"},
		{"squish",                1.5f,        Bibbia,       "bibbia dell'officina",            "mm",                                 "Squish di montaggio"},
		{"altezza_cilindro",      CylHeight(), Derivato,     "calcolata dalle altre quote",     "mm",                                 "Altezza cilindro (base → piano testata)"},
		{"scarico",               160,         Forum,        "misure pubblicate sui forum",     "°",                                  "Fasatura scarico"},
		{"travasi",               117,         Forum,        "misure pubblicate sui forum",     "°",                                  "Fasatura travasi"},
		{"larghezza_scarico",     32,          Forum,        "misure pubblicate sui forum",     "mm",                                 "Larghezza luce di scarico"},
		{"uscita_scarico",        26.3f,       Verificato,   "scheda tecnica del motore",       "mm (53,4)",                          "Uscita scarico Ø / interasse prigionieri M8"},
		{"pistone_d",             54.95f,      DaConfermare, "da misurare sul motore smontato", "mm",                                 "Diametro pistone (gioco 0,05)"},
		{"pistone_h",             62,          Utente,       "misurata sul motore RU3",         "mm",                                 "Altezza totale pistone"},
		{"cielo",                 2.8f,        Utente,       "misurata sul motore RU3",         "mm",                                 "Bombatura cielo pistone"},
		{"grani",                 18,          Utente,       "misurata sul motore RU3",         "° (lato aspirazione)",               "Grani di fermo fasce: angolo dall'asse spinotto"},
		{"finestra",              18,          Utente,       "misurata sul motore RU3",         "mm (x14, centro a 12 dal fondo)",    "Finestra mantello lato aspirazione"},
		{"fasce",                 1.5f,        Utente,       "misurata sul motore RU3",         "mm",                                 "Fasce elastiche (2): altezza assiale"},
		{"fasce_radiale",         2.2f,        Utente,       "misurata sul motore RU3",         "mm",                                 "Spessore radiale fasce"},
		{"gole",                  3,           DaConfermare, "da misurare sul motore smontato", "mm (2,5)",                           "Gole fasce: fascia superiore / interasse"},
		{"prigionieri",           138,         Utente,       "misurata sul motore RU3",         "mm",                                 "Prigionieri cilindro M7 (4)"},
		{"prigionieri_interasse", 56,          Utente,       "misurata sul motore RU3",         "mm (diagonale 79,2)",                "Quadrato prigionieri"},
		{"prigionieri_filetti",   18,          Utente,       "misurata sul motore RU3",         "mm (22)",                            "Filetti prigionieri (carter / testata)"},
		{"dado",                  11,          Verificato,   "scheda tecnica del motore",       "mm (h 7)",                           "Dado M7: chiave / altezza"},
		{"rondella",              14,          Norma,        "DIN 125-A",                       "mm (7,4 / 1,6)",                     "Rondella piana DIN 125-A M7"},
		{"grower",                7.1f,        Norma,        "DIN 127-B",                       "mm (12,8 max / 1,6)",                "Rondella grower DIN 127-B M7"},
		{"seeger",                15,          Norma,        "DIN 472",                         "mm",                                 "Seeger spinotto DIN 472 Ø15"},
		{"bulloni_carter",        10,          Utente,       "misurata sul motore RU3",         "pz",                                 "Bulloni chiusura carter M7x1 (10)"},
		{"bulloni_posizioni",     0,           DaConfermare, "da misurare sul motore smontato", "",                                   "Posizione di ogni bullone"},
		{"candela",               21,          Utente,       "misurata sul motore RU3",         "mm (h 10,5)",                        "Candela M14x1,25 corta: esagono"},
		{"cuscinetti",            47,          Verificato,   "scheda tecnica del motore",       "mm",                                 "Cuscinetto lato volano / paraolio lato frizione"},
		{"camera_manovella",      84.5f,       Utente,       "misurata sul motore RU3",         "mm (x38,5)",                         "Camera di manovella interna"},
		{"braccio",               335,         Utente,       "misurata sul motore RU3",         "mm",                                 "Perno braccio oscillante → asse ruota"},
		{"interassi_cambio",      74.5f,       Utente,       "misurata sul motore RU3",         "mm (68,0)",                          "Asse albero → multiplo → asse ruota"},
		{"camera_cambio",         124,         Utente,       "misurata sul motore RU3",         "mm",                                 "Camera cambio interna"},
		{"forma_carter",          0,           DaConfermare, "da misurare sul motore smontato", "",                                   "Forma esterna carter, nervature, travasi"},
		{"forma_cilindro",        9,           Bibbia,       "bibbia dell'officina",            "alette",                             "Alette (9), larghezze travasi"},
		{"camera_scoppio",        55.2f,       Utente,       "misurata sul motore RU3",         "mm (fascia 7,5 a 14°, cupola 11,5)", "Camera di scoppio: Ø / fascia di squish / cupola"},
		{"alette_testata",        6,           Utente,       "misurata sul motore RU3",         "(2,5 / 6,5)",                        "Alette testata: numero, spessore, passo"},
		{"cuffia",                12,          Utente,       "misurata sul motore RU3",         "mm",                                 "Cuffia: sezione a D, 12 mm sulle alette"},
	};
	// clang-format on
	static const std::vector<M1Quota> quote = Quotes(rows);
	// The static list is built on the first call, and later calls return the same object.
	// Initialisation of a local static is thread-safe, and the reference stays valid until the
	// program's statics are destroyed.
	return quote;
}

// The gear rows agree with interassi_cambio in module 1. Each gearbox pair has 68 teeth in all (10
// + 58, 14 + 54, 18 + 50, 22 + 46), which at module 2 gives 2 x 68 / 2 = 68 mm between the shafts.
// The primary's 85 teeth give 1.65 x 85 / (2 x cos 19.5°) = 74.39 mm, and the shift of 0.068 x
// 1.65 = 0.11 brings that to about 74.5. The ratios are 61 / 24 = 2.54 and, for primaria_50, 67 /
// 18 = 3.72.
const std::vector<M1Quota>& EngineModule2Spec::Quote() {
	// clang-format off
	static constexpr Row rows[] = {
		{"spalle",           83,     Utente,     "misurata sul motore RU3",     "mm (12 / 13,8)",                        "Spalle albero: Ø / spessore / luce"},
		{"intaglio",         115,    Utente,     "misurata sul motore RU3",     "° a Ø68",                               "Intaglio anticipo spalla volano"},
		{"perno",            20,     Utente,     "misurata sul motore RU3",     "mm (37,8)",                             "Perno di manovella Ø x L"},
		{"gabbia_testa",     3,      Utente,     "misurata sul motore RU3",     "mm (x11,8)",                            "Gabbia testa 20x26x12, 13 rulli"},
		{"biella_occhi",     12,     Utente,     "misurata sul motore RU3",     "mm",                                    "Biella: testa 12 (Ø34) / piede 14 (Ø22/19)"},
		{"codoli_frizione",  17,     Utente,     "misurata sul motore RU3",     "mm",                                    "Codolo frizione Ø17x18 / Ø15x14 / M12x1,25x12"},
		{"codoli_volano",    20,     Utente,     "misurata sul motore RU3",     "mm",                                    "Codolo volano Ø20x16 / cono 19→15 su 20 / M10x1,25x14"},
		{"pos_assiali",      0,      Utente,     "misurata sul motore RU3",     "dalla parete camera",                   "Posizioni assiali di cuscinetti e paraoli"},
		{"nu204",            7.5f,   Verificato, "catalogo cuscinetti",         "mm",                                    "NU204: piste E 41,5 / F 26,5, 11 rulli Ø7,5 x 8"},
		{"sfere",            8.731f, Verificato, "catalogo cuscinetti",         "mm (7 / 8x4,762 / 12x5,556 / 8x7,938)", "Sfere 6303 / 6200 / 16005 / 6204"},
		{"paraoli",          20,     Utente,     "misurata sul motore RU3",     "mm",                                    "Paraoli 20x32x7, 22,7x47x7, 27x37x7"},
		{"primaria",         1.65f,  Utente,     "misurata sul motore RU3",     "mn (β 19°30', fascia 14, x1 +0,068)",   "Primaria 24/61 elicoidale (2,54)"},
		{"primaria_50",      3.72f,  Utente,     "misurata sul motore RU3",     "(18/67)",                               "Primaria 50cc per il negozio"},
		{"cambio",           2,      Utente,     "misurata sul motore RU3",     "mm",                                    "Cambio m 2, interasse 68, 10/58 14/54 18/50 22/46"},
		{"asse_ruota",       34,     Utente,     "misurata sul motore RU3",     "mm",                                    "Asse ruota: sede Ø34 (4 cave 6), foro Ø12, 6204, paraolio 27x37x7, 24 millerighe, M16x1,25"},
		{"crociera",         51,     Utente,     "misurata sul motore RU3",     "mm",                                    "Crociera: braccio 5,8, dente 5,2, h 51 / 50,2"},
		{"rasamenti",        1.15f,  Utente,     "misurata sul motore RU3",     "mm (scelto)",                           "Rasamenti: fisso 1,0 + calibrato 1,0–1,3"},
		{"settore",          46,     Utente,     "misurata sul motore RU3",     "mm",                                    "Settore 13 denti su 110°, r 46, m 2; asse a 58 dal multiplo"},
		{"molle_avviamento", 3.2f,   Utente,     "misurata sul motore RU3",     "mm",                                    "Molla richiamo 3,2 / Dm 36 / 4,5 sp.; conica 1,5 / 22→15 / 24"},
		{"frizione",         3,      Utente,     "misurata sul motore RU3",     "mm",                                    "Frizione: 3 sughero (116/108/76 x 3) + 2 acciaio (108/68 x 1,5)"},
		{"campana",          110,    Utente,     "misurata sul motore RU3",     "mm",                                    "Campana Ø118 x 28, 6 molle parastrappi 2,2/11/22"},
		{"molla_frizione",   36,     Utente,     "misurata sul motore RU3",     "mm",                                    "Molla centrale 3,8 / Ø48 / 4,5 sp. / 36"},
		{"carterino",        31,     Utente,     "misurata sul motore RU3",     "mm",                                    "Carterino Ø124 int., profondità 31, 6 viti M6x20, guarnizione 0,40"},
		{"comando",          14.5f,  Utente,     "misurata sul motore RU3",     "mm",                                    "Alberino leva Ø12, fungo ottone Ø14,5 x 16"},
		{"seeger",           47,     Norma,      "DIN 471, DIN 472",            "mm",                                    "Seeger DIN 471 Ø25 / Ø34, DIN 472 Ø47"},
		{"freno",            125,    Utente,     "misurata sul motore RU3",     "mm",                                    "Tamburo Ø125, ganasce 25, ferodo 4"},
		{"disposizione",     0,      Utente,     "misurata sul motore RU3",     "",                                      "Quote assiali di campana, mozzetto, pacco, multiplo, settore, freno"},
		{"gioco_denti",      0.04f,  Derivato,   "calcolata dalle altre quote", "mm d'arco",                             "Assottigliamento denti per il gioco"},
	};
	// clang-format on
	static const std::vector<M1Quota> quote = Quotes(rows);
	return quote;
}

// Lengths in the labels add up: the m3_siluro body is 80 + 310 + 70 = 460 mm, and m3_quattrini
// runs 190 + 280 + 110 + 160 + 80 = 820 mm without its silencer. The x of −183 in
// m3_scarico_percorso is the axis at −135 less half the 96 mm body. The racing clutch pack is 4 x
// 2.5 + 3 x 1.0 = 13 mm, against 3 x 3 + 2 x 1.5 = 12 mm for frizione in module 2. The 1.6 kg of
// m3_volano_racing lies below the 2 kg limit in FlywheelVariant.
const std::vector<M1Quota>& EngineModule3Spec::QuoteFinal() {
	// clang-format off
	static constexpr Row rows[] = {
		{"m3_scarico_flangia",  53.4f, Utente,   "misurata sul motore RU3",     "mm",     "Flangia di scarico: 2 prigionieri M8 a interasse 53,40, uscita Ø26,3; guarnizione 1,5, flangia del collettore 6, prigionieri M8x30 (12 nel cilindro), rondelle 8,4/16/1,6, dadi M8 (13 x 6,8)"},
		{"m3_scarico_percorso", -135,  Utente,   "misurata sul motore RU3",     "mm (x)", "Corpo orizzontale (asse parallelo all'asse della Allodolina, uscita indietro) a x −135 e z +25, dietro la messa in moto; fondo del Siluro a x −183"},
		{"m3_siluro",           96,    Utente,   "misurata sul motore RU3",     "mm",     "Siluro RU3: collettore Ø32/29, curva R58, corpo Ø96 x 460 (cono 80 + cilindro 310 + fondo 70), tubetto Ø18/20"},
		{"m3_proma",            88,    Utente,   "misurata sul motore RU3",     "mm",     "Proma: collettore 28→32, cono 240 fino a Ø88, pancia 95, controcono 140, tubetto Ø18 x 65, silenziatore Ø50 x 160"},
		{"m3_quattrini",        118,   Utente,   "misurata sul motore RU3",     "mm",     "Quattroni M1L / Falk: collettore 34→38 x 190, cono 280, pancia Ø118 x 110, controcono 160, tubetto Ø22 x 80, silenziatore Ø60 x 240 (sviluppo 820)"},
		{"m3_staffa",           25,    Derivato, "calcolata dalle altre quote", "mm",     "Staffa saldata piatta 25 x 4: occhio sul lato destro del bullone passante M10 (faccia del tubo a z 84,2), piano davanti al coprivolano, tratto in discesa fino al corpo"},
		{"m3_perno",            10,    Norma,    "viteria metrica M10",         "mm",     "Bullone passante M10 (testa 16 x 6,4 a sinistra), rondelle 10,5/20/2, dado M10 a destra sopra la staffa"},
		{"m3_cavo_at",          430,   Utente,   "misurata sul motore RU3",     "mm",     "Cavo AT schermato Ø7 x 430 su spline morbida: dalla pipetta verso l'alto, sotto il tubo del perno, lungo il braccio, dentro la torretta della bobina"},
		{"m3_volano_racing",    1.6f,  Utente,   "misurata sul motore RU3",     "kg",     "Volano alleggerito racing 1,60 kg: stesso mozzo, cono e magneti; bicchiere tornito a Ø140,5, 11 alette fino a z 106 (massa del modello 1,60 kg; il volano originale nel modello pesa 2,99 contro 2,85)"},
		{"m3_frizione_racing",  2.5f,  Utente,   "misurata sul motore RU3",     "mm",     "Kit Frizione Racing: 4 dischi sughero 2,5 + 3 acciaio 1,0 (pacco 13,0); disco di pressione 1 mm più in fondo, molla montata a 22"},
	};
	// clang-format on
	static const std::vector<M1Quota> quote = Quotes(rows);
	// Quote builds its list from this one, so QuoteFinal must not call Quote: entering the
	// initialisation of a local static again while it runs is undefined behaviour. Rows added
	// above reach the callers of Quote with no further change.
	return quote;
}

// The shaft row has to match codoli_volano in module 2: the taper from z 72 to 92 is the 20 mm one
// there, and the thread from 92 to 106 is its 14 mm. The flywheel's 6 magnets of 46° cover 276°
// and leave 84° for the gaps. In m3_freno the plate ends at z −145 and the drum starts at −146, 1
// mm apart. The Ø7 x 430 cable is named in m3_at and again in m3_cavo_at of QuoteFinal, so a new
// length goes into both.
const std::vector<M1Quota>& EngineModule3Spec::Quote() {
	// clang-format off
	static constexpr Row rows[] = {
		{"m3_cono",        72,   Utente,   "misurata sul motore RU3",     "mm (z)", "Albero lato volano: portata Ø20 fino a 72, cono 19 da 72 a 92, M10x1,25 da 92 a 106"},
		{"m3_statore",     128,  Utente,   "misurata sul motore RU3",     "mm",     "Statore: piatto Ø128 x 4,5 (foro Ø42) sul piano a z 56,5; asole M4 da 14 a r 47,5; bobine Ø113 x 24; pick-up a −45° fino a r 56,5"},
		{"m3_volano",      156,  Utente,   "misurata sul motore RU3",     "mm",     "Volano: h 54 (bordo a z 59,5), mozzo 34 con M28x1, magneti 6 x 46° x 6,5 x 26 in bicchiere Ø116, 22 alette 13,5 x 2,2, Ø156, finestra 24 x 14 a r 38, 2,85 kg"},
		{"m3_dado",        10,   Norma,    "ISO 8673, DIN 127-B",         "mm",     "Dado volano M10x1,25 (ISO 8673 AF16 x 8,4) con grower DIN 127 B M10 (10,2 / 18,1 / 2,2)"},
		{"m3_coprivolano", 174,  Utente,   "misurata sul motore RU3",     "mm",     "Coprivolano Ø174, profondità 36 (bordo a z 80), griglia Ø92, 4 viti M5 a r 83"},
		{"m3_aspirazione", 64,   Utente,   "misurata sul motore RU3",     "mm",     "Flangia aspirazione: r 64 a 145°, z 12, piano a 38°, Ø19, 2 prigionieri M6 a interasse 42"},
		{"m3_collettore",  165,  Utente,   "misurata sul motore RU3",     "mm",     "Collettore Ø19/23, sviluppo 165, curve 45° e 25°"},
		{"m3_carburatore", 118,  Utente,   "misurata sul motore RU3",     "mm",     "SHBC 19/19: h 118, l 74, vaschetta Ø54 x 28, filtro Ø52, getti 76 / 45 / starter 60, fascetta Ø37, bocchettone Ø25"},
		{"m3_bt",          48,   Utente,   "misurata sul motore RU3",     "mm",     "Scatola BT 48 x 32 x 22 a r 95 / 165°, vite M4x16"},
		{"m3_at",          62,   Utente,   "misurata sul motore RU3",     "mm",     "Bobina AT 62 x 44 x 34 su staffa a L (2 x M6x16) sulla costola dell'ammortizzatore; cavo AT schermato Ø7 x 430 ad arco; pipetta Ø22 x 48 a 90°"},
		{"m3_freno",       -142, Derivato, "calcolata dalle altre quote", "mm (z)", "Freno posteriore sul lato sinistro oltre il carterino: piatto a z −142…−145 su un braccio del semicarter sinistro, tamburo −146…−178, millerighe −160…−178, filetto fino a −194"},
	};
	// clang-format on
	static const std::vector<M1Quota> quote = [] {
		// The table is static, so the lambda can use it without a capture. Its 11 rows and the 10
		// of QuoteFinal make a list of 21.
		std::vector<M1Quota> all = Quotes(rows);
		// Both iterators belong to the same list because QuoteFinal returns a reference to its one
		// static object. If it returned by value, the two calls would give iterators into
		// different vectors. The entries are copied, so QuoteFinal's own list stays complete for
		// those who call it directly.
		all.insert(all.end(), QuoteFinal().begin(), QuoteFinal().end());
		return all;
	}();
	return quote;
}

} // namespace Torvella
