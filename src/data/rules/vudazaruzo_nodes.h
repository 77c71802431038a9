/*
 * Holds the assembly of the scooter as constant data. Four node tables list what is mounted, and
 * vudazaruzo_blueprint.cpp turns each row into a node, putting its generated fasteners between the
 * tables. Four detail tables, Fasteners, Options, Orientations and Reasons, are then laid over the
 * finished nodes by id. In the node tables the position of a row is its place in the assembly; in
 * the detail tables it has no such meaning, but each id named there must belong to a node by then,
 * or building the blueprint fails.
 */
#pragma once

#include "data/rules/rule_database.h"

#include "data/catalogue/part_function.h"

/// The assembly nodes of the small-frame scooter as tables, in the order in which they go on. The fasteners of
/// crankcase, cylinder and head are missing here: vudazaruzo_blueprint.cpp makes them from the engine module's tables.
namespace Torvella::AllodolaVudazaruzoData {

// Where a node is worked on.
inline constexpr std::string_view Lift = "ponte_alzamoto", Vice = "banco_morsa";
inline constexpr std::string_view Stand = "cavalletto_motore", Mill = "postazione_dremel";

/// Bearings go cold into a heated seat.
inline constexpr std::string_view BearingTools = "scaldatore_cuscinetti,punzone_piantaggio";

// One line of a node table, or a row made on the spot for a generated fastener. It owns no text:
// that suits the literals of the tables, but a row built from joined strings is valid only within
// the statement that builds it. The tables fill it without naming the members, so the order of the
// members is the order of the columns. As all of them are texts, two swapped columns would compile
// and show only in the finished blueprint.
struct NodeRow {
	// The whole text becomes the node's step and its first digit the phase, so "3.4" belongs to
	// phase 3. Steps rise along the assembly and never go back. One step may be spread over
	// several sources: 3.4 begins with the generated cylinder studs, continues in
	// PistonAndCylinder, goes on with the generated head washers and nuts, and ends in
	// HeadToWheels with cuffia and candela. A new row therefore has to go into the right table as
	// well as under the right step, because the step is not used for sorting.
	std::string_view step; // "3.1": phase and step
	// Belongs to the single node, not to the step: the rows of 3.1 begin with three at Mill and
	// continue at Vice, and in 3.3 the row pacco_frizione at Vice stands among rows at Stand.
	// Nothing derives the station from the neighbouring rows, so a row that is moved or copied to
	// another step brings its old station along and has to be looked at again.
	std::string_view station;
	// A plain id such as "pistone" is kept as it stands. A prefixed one serves only to look up the
	// part, whose own node id then replaces it. The detail tables have to use that final id: they
	// speak of disco_acciaio_3, which no node row spells out, so it can come only from a module's
	// part. Final ids have to be distinct, because the lookup for the detail tables keeps one node
	// for each id, the last one; an earlier node of the same id would get no details.
	std::string_view id;        // of the node; or "m2_…", "m3_…": that module's part gives node and name
	// Split into the node's list of required tools: "grasso,chiave_ghiere_sterzo" gives two, and
	// an empty text leaves the list as it is. The ids are written without spaces. For a node that
	// is tightened to a torque, the wrench is named here while the window stands in Fasteners:
	// volano lists dinamometrica_5_50 and has 45 to 50 Nm there, dado_asse_ruota lists
	// dinamometrica_20_250 and has 90 to 100 Nm. Neither is derived from the other, so a new
	// window calls for a look at the wrench.
	std::string_view tools;     // separated by commas
	// May be left out because a module's part brings its own label; the rows without a name are
	// exactly those with the prefix m2_ or m3_. A plain id without a name would give a node with
	// nothing to display. Some names quote figures that are also kept as numbers: volano says
	// 45–50 Nm like its row in Fasteners, and rasamenti says 0,15–0,30 mm like the AxialPlay
	// constants. The text is not computed from them, so both places have to be changed together.
	std::string_view name = ""; // Italian
};

// clang-format off
inline constexpr NodeRow BodyToCrankcase[] = {
	{"1.1", Lift,  "bordoscudo",                       "rullatrice_bordoscudo",       "Bordoscudo in alluminio"},
	{"1.2", Lift,  "guaina_freno_ant",                 "sonda_passacavi",             "Guaina freno anteriore"},
	{"1.2", Lift,  "guaina_contachilometri",           "sonda_passacavi",             "Guaina contachilometri"},
	{"1.2", Lift,  "guaina_gas",                       "sonda_passacavi",             "Guaina acceleratore"},
	{"1.2", Lift,  "guaina_frizione",                  "sonda_passacavi",             "Guaina frizione"},
	{"1.2", Lift,  "guaina_cambio_su",                 "sonda_passacavi",             "Guaina cambio (marcia su)"},
	{"1.2", Lift,  "guaina_cambio_giu",                "sonda_passacavi",             "Guaina cambio (marcia giù)"},
	{"1.2", Lift,  "guaina_freno_post",                "sonda_passacavi",             "Guaina freno posteriore"},
	{"1.2", Lift,  "tubo_benzina",                     "sonda_passacavi",             "Tubo benzina"},
	{"1.2", Lift,  "fascio_cavi",                      "sonda_passacavi",             "Fascio cavi elettrico principale"},
	{"1.3", Lift,  "listelli_pedana",                  "rivettatrice",                "Listelli pedana (profili, gommini, puntali)"},
	{"1.4", Lift,  "cavalletto_centrale",              "bussole",                     "Cavalletto centrale (staffe, molle, perni)"},
	{"1.5", Lift,  "barra_rinforzo_centrale",          "dinamometrica_5_50",          "Barra di rinforzo centrale (cannotto di sterzo → attacco serbatoio)"},

	{"2.1", Lift,  "calotte_sterzo",                   "punzone_piantaggio,martello_gomma", "Calotte sterzo inferiore e superiore"},
	{"2.2", Lift,  "forcella",                         "grasso,chiave_ghiere_sterzo", "Forcella con gabbie a sfere, ghiera e controghiera"},
	{"2.3", Lift,  "mozzo_anteriore",                  "bussole,grasso",              "Mozzo anteriore (perno ruota, cuscinetti a rulli)"},
	{"2.3", Lift,  "ganasce_ant",                      "cacciavite",                  "Ganasce freno anteriore"},
	{"2.3", Lift,  "tamburo_ant",                      "bussole",                     "Tamburo anteriore"},
	{"2.3", Lift,  "biscotto_cnc",                     "bussole,grasso",              "Forcella tornita e biscotto oscillante CNC (staffa pinza radiale)"},
	{"2.3", Lift,  "mozzo_portadisco",                 "bussole,grasso",              "Mozzo portadisco CNC sul perno ruota"},
	{"2.3", Lift,  "disco_freno_ant",                  "bussole",                     "Disco freno a margherita inox forato Ø200 x 3,5 (6 viti)"},
	{"2.3", Lift,  "pinza_freno_ant",                  "bussole",                     "Pinza radiale 4 pistoncini sulla staffa del biscotto (2 perni radiali)"},
	{"2.3", Lift,  "tubo_freno_treccia",               "bussole",                     "Tubo freno in treccia (dal banjo della pinza su per la forcella)"},
	{"2.3", Lift,  "ammortizzatore_ant",               "bussole",                     "Ammortizzatore anteriore e molla"},
	{"2.4", Lift,  "manubrio",                         "bussole",                     "Manubrio (bullone passante)"},
	{"2.4", Lift,  "pompa_freno_radiale",              "bussole",                     "Pompa freno radiale sotto il manubrio destro con vaschetta"},
	{"2.4", Lift,  "spurgo_freno_ant",                 "bussole",                     "Spurgo dell'impianto freno anteriore"},
	{"2.4", Lift,  "ammortizzatore_sterzo_regolabile", "dinamometrica_5_50",          "Ammortizzatore di sterzo idraulico (piastra forcella → bordo scudo)"},
	{"2.4", Lift,  "comandi_manubrio",                 "cacciavite",                  "Tubo gas, tubo cambio, manopole, leve, devio-luci"},
	{"2.4", Lift,  "contachilometri",                  "cacciavite",                  "Contachilometri"},
	{"2.4", Lift,  "faro_ant",                         "cacciavite",                  "Faro anteriore"},
	{"2.5", Lift,  "serbatoio",                        "bussole",                     "Serbatoio con rubinetto e astina riserva"},
	{"2.5", Lift,  "sella",                            "bussole",                     "Sella"},

	{"3.1", Mill,  "raccordatura_travasi",             "dremel",                      "Raccordatura travasi carter (Dremel)"},
	{"3.1", Mill,  "barenatura_camera",                "dremel",                      "Barenatura camera di manovella"},
	{"3.1", Mill,  "asportazione_valvola",             "dremel",                      "Asportazione valvola rotante"},
	{"3.1", Vice,  "cuscinetto_banco_frizione",        BearingTools,                  "Cuscinetto di banco lato frizione 6303 17x47x14"},
	{"3.1", Vice,  "m2_seeger_6303",                   "pinza_seeger_interna"},
	{"3.1", Vice,  "paraolio_frizione",                "punzone_piantaggio",          "Paraolio lato frizione 22,7x47x7 (lavora sul mozzo della campana)"},
	{"3.1", Vice,  "cuscinetto_banco_volano",          BearingTools,                  "Cuscinetto di banco lato volano NU204 20x47x14"},
	{"3.1", Vice,  "paraolio_volano",                  "punzone_piantaggio",          "Paraolio lato volano 20x32x7"},
	{"3.1", Vice,  "m2_cuscinetto_16005",              BearingTools},
	{"3.1", Vice,  "m2_cuscinetto_6200",               BearingTools},
	{"3.1", Vice,  "cuscinetto_asse_ruota",            BearingTools,                  "Cuscinetto asse ruota 6204-2RS 20x47x14 nel semicarter sinistro"},
	{"3.1", Vice,  "astuccio_rulli",                   "punzone_piantaggio",          "Astuccio a rullini 16x22x12 asse ruota nel semicarter destro"},
	{"3.2", Vice,  "crociera_cambio",                  "grasso",                      "Crociera cambio a 4 bracci"},
	{"3.2", Vice,  "m2_asta_selettore",                "grasso"},
	{"3.2", Vice,  "m2_rasamento_fisso",               ""},
	{"3.2", Vice,  "ingranaggi_marce",                 "olio_sae30",                  "Ingranaggio 1ª marcia (58 denti)"},
	{"3.2", Vice,  "m2_ingranaggio_2",                 "olio_sae30"},
	{"3.2", Vice,  "m2_ingranaggio_3",                 "olio_sae30"},
	{"3.2", Vice,  "m2_ingranaggio_4",                 "olio_sae30"},
	{"3.2", Vice,  "rasamenti",                        "spessimetro",                 "Rasamento calibrato (gioco 0,15–0,30 mm)"},
	{"3.2", Vice,  "seeger_asse_ruota",                "pinza_seeger_esterna",        "Seeger DIN 471 Ø34 asse ruota"},
	{"3.2", Stand, "asse_ruota_carter",                "martello_gomma",              "Asse ruota nel semicarter lato frizione"},
	{"3.2", Stand, "m2_scatola_selettore",             ""},
	{"3.2", Stand, "m2_bilanciere",                    "grasso"},
	{"3.2", Stand, "m2_molla_scatto",                  ""},
	{"3.2", Stand, "m2_sfera_scatto_1",                "grasso"},
	{"3.2", Stand, "m2_sfera_scatto_2",                "grasso"},
	{"3.2", Stand, "alberino_cambio",                  "",                            "Albero di Natale (multiplo) 10-14-18-22"},
	{"3.2", Stand, "molla_avviamento",                 "",                            "Molla di richiamo messa in moto"},
	{"3.2", Stand, "m2_oring_settore",                 "grasso"},
	{"3.2", Stand, "settore_avviamento",               "",                            "Settore avviamento 13 denti con alberino"},
	{"3.2", Stand, "m2_molla_conica",                  ""},
	{"3.2", Stand, "ingranaggio_avviamento",           "",                            "Ingranaggio avviamento 12 denti con innesto frontale"},
	{"3.2", Stand, "m2_semialbero_volano",             ""},
	{"3.2", Stand, "m2_perno_manovella",               ""},
	{"3.2", Stand, "m2_rasamento_biella_v",            ""},
	{"3.2", Stand, "m2_gabbia_testa",                  "olio_sae30"},
	{"3.2", Stand, "m2_biella",                        ""},
	{"3.2", Stand, "m2_rasamento_biella_f",            ""},
	{"3.2", Stand, "albero_motore",                    "tirante_albero",              "Semialbero lato frizione e albero completo nel carter (con attrezzo tirante)"},
	{"3.2", Stand, "guarnizione_carter",               "pasta_sigillante",            "Guarnizione centrale carter + pasta sigillante"},
	{"3.2", Stand, "chiusura_carter",                  "martello_gomma",              "Semicarter lato volano"},
};
// Comes after the generated case fasteners, so the crankcase is closed and tightened before the
// first of these rows. The order is that of stacking: bell with ring gear, damper springs, plate
// and rivets, then the pinion with its key and nut, then the clutch. Its discs alternate, cork
// first and cork last. The two racing rows keep that pattern: without them the stack is 3 cork and
// 2 steel, with them 4 cork and 3 steel. In the cover, each screw directly follows its own spring
// washer.
inline constexpr NodeRow PrimaryAndClutch[] = {
	{"3.3", Stand, "campana_primaria",          "",                            "Campana frizione Ø118 con mozzo"},
	{"3.3", Stand, "m2_corona",                 ""},
	{"3.3", Stand, "m2_molla_parastrappi_1",    ""},
	{"3.3", Stand, "m2_molla_parastrappi_2",    ""},
	{"3.3", Stand, "m2_molla_parastrappi_3",    ""},
	{"3.3", Stand, "m2_molla_parastrappi_4",    ""},
	{"3.3", Stand, "m2_molla_parastrappi_5",    ""},
	{"3.3", Stand, "m2_molla_parastrappi_6",    ""},
	{"3.3", Stand, "m2_piattello_parastrappi",  ""},
	{"3.3", Stand, "m2_ribattino_1",            ""},
	{"3.3", Stand, "m2_ribattino_2",            ""},
	{"3.3", Stand, "m2_ribattino_3",            ""},
	{"3.3", Stand, "m2_ribattino_4",            ""},
	{"3.3", Stand, "m2_ribattino_5",            ""},
	{"3.3", Stand, "m2_ribattino_6",            ""},
	{"3.3", Stand, "m2_seeger_25",              "pinza_seeger_esterna"},
	{"3.3", Stand, "m2_chiavetta_pignone",      ""},
	{"3.3", Stand, "m2_rasamento_pignone",      ""},
	{"3.3", Stand, "pignone_primaria",          "",                            "Pignone primario 24 denti"},
	{"3.3", Stand, "m2_rondella_pignone",       ""},
	{"3.3", Stand, "m2_dado_pignone",           "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_chiavetta_frizione",     ""},
	{"3.3", Stand, "m2_mozzetto",               ""},
	{"3.3", Vice,  "pacco_frizione",            "tiramolle_frizione,olio_sae30", "Disco frizione in sughero n.1"},
	{"3.3", Stand, "m2_disco_acciaio_1",        "olio_sae30"},
	{"3.3", Stand, "m2_disco_sughero_2",        "olio_sae30"},
	{"3.3", Stand, "m2_disco_acciaio_2",        "olio_sae30"},
	{"3.3", Stand, "m2_disco_sughero_3",        "olio_sae30"},
	{"3.3", Stand, "m3_disco_acciaio_racing_3", "olio_sae30"},
	{"3.3", Stand, "m3_disco_sughero_racing_4", "olio_sae30"},
	{"3.3", Stand, "m2_disco_spingidisco",      ""},
	{"3.3", Stand, "m2_molla_frizione",         "tiramolle_frizione"},
	{"3.3", Stand, "nottolino_spingidisco",     "",                            "Piattello spingidisco Ø72 con nottolino"},
	{"3.3", Stand, "m2_rondella_frizione",      ""},
	{"3.3", Stand, "m2_dado_frizione",          "bussole"},
	{"3.3", Stand, "m2_fungo",                  "grasso"},
	{"3.3", Stand, "m2_guarnizione_carterino",  ""},
	{"3.3", Stand, "carterino_frizione",        "",                            "Carterino frizione bombato"},
	{"3.3", Stand, "m2_astuccio_leva",          "punzone_piantaggio"},
	{"3.3", Stand, "m2_oring_leva",             "grasso"},
	{"3.3", Stand, "m2_alberino_leva",          ""},
	{"3.3", Stand, "m2_molla_leva",             ""},
	{"3.3", Stand, "m2_leva_frizione",          "bussole"},
	{"3.3", Stand, "m2_grower_carterino_1",     ""},
	{"3.3", Stand, "m2_vite_carterino_1",       "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_grower_carterino_2",     ""},
	{"3.3", Stand, "m2_vite_carterino_2",       "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_grower_carterino_3",     ""},
	{"3.3", Stand, "m2_vite_carterino_3",       "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_grower_carterino_4",     ""},
	{"3.3", Stand, "m2_vite_carterino_4",       "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_grower_carterino_5",     ""},
	{"3.3", Stand, "m2_vite_carterino_5",       "bussole,dinamometrica_5_50"},
	{"3.3", Stand, "m2_grower_carterino_6",     ""},
	{"3.3", Stand, "m2_vite_carterino_6",       "bussole,dinamometrica_5_50"},
};
// Continues step 3.4 after the generated cylinder studs. The order is forced by the parts: the
// needle cage sits in the rod before the pin passes through it, the circlips hold the pin and so
// follow it, both rings are on the piston before the cylinder comes down over it, and the base
// gasket lies under the cylinder. The thickness of that gasket sets the squish, so a bad reading
// at misura_squish leads back to guarnizione_base. testata has to stay last, because the head
// washers and nuts are generated directly after this table.
inline constexpr NodeRow PistonAndCylinder[] = {
	{"3.4", Stand, "prigionieri_lunghi", "bussole",                     "Prigionieri lunghi M7 (kit corsa lunga)"},
	{"3.4", Stand, "gabbia_rulli",       "olio_sae30",                  "Gabbia a rulli nel piede di biella"},
	{"3.4", Stand, "pistone",            "",                            "Pistone"},
	{"3.4", Stand, "spinotto",           "",                            "Spinotto"},
	{"3.4", Stand, "seeger_spinotto_1",  "pinza_seeger_interna",        "Anello Seeger spinotto lato volano"},
	{"3.4", Stand, "seeger_spinotto_2",  "pinza_seeger_interna",        "Anello Seeger spinotto lato frizione"},
	{"3.4", Stand, "fascia_inferiore",   "",                            "Fascia elastica inferiore"},
	{"3.4", Stand, "fascia_superiore",   "",                            "Fascia elastica superiore (a L)"},
	{"3.4", Stand, "guarnizione_base",   "",                            "Guarnizione di base (spessore = squish)"},
	{"3.4", Stand, "cilindro",           "olio_sae30",                  "Cilindro"},
	{"3.4", Stand, "misura_squish",      "filo_stagno,calibro_ventesimale", "Misura squish (filo di stagno + calibro ventesimale)"},
	{"3.4", Stand, "testata",            "",                            "Testata"},
};
// Starts when the head nuts are on and runs to the wheels. On the flywheel side the stator and the
// key come first, as the flywheel goes over them, and the sheet cover comes after the nut. The
// node volano is that nut and not the flywheel, which matters for its torque and texts. In phase 4
// the engine is hung in the frame before carburettor, exhaust and cables are attached to it. At
// the exhaust the nut of the bracket follows those of the flange, so the header is not twisted.
inline constexpr NodeRow HeadToWheels[] = {
	{"3.4", Stand, "cuffia",                      "cacciavite",                  "Cuffia di raffreddamento"},
	{"3.4", Stand, "candela",                     "chiave_candela",              "Candela (NGK B7HS originale / B9HS elaborato)"},
	{"3.5", Stand, "statore",                     "pistola_stroboscopica,cacciavite", "Statore Ducati 6 poli e regolazione anticipo"},
	{"3.5", Stand, "m3_vite_statore_1",           "cacciavite"},
	{"3.5", Stand, "m3_vite_statore_2",           "cacciavite"},
	{"3.5", Stand, "m3_vite_statore_3",           "cacciavite"},
	{"3.5", Stand, "m3_cavi_statore",             ""},
	{"3.5", Stand, "chiavetta_volano",            "",                            "Chiavetta a disco 3x5 sul cono"},
	{"3.5", Stand, "m3_volano",                   ""},
	{"3.5", Stand, "m3_tappo_volano",             ""},
	{"3.5", Stand, "m3_grower_volano",            ""},
	{"3.5", Stand, "volano",                      "estrattore_volano,dinamometrica_5_50", "Dado volano M10x1,25 (45–50 Nm)"},
	{"3.5", Stand, "coprivolano",                 "cacciavite",                  "Coprivolano in lamiera con griglia"},
	{"3.5", Stand, "m3_vite_coprivolano_1",       "cacciavite"},
	{"3.5", Stand, "m3_vite_coprivolano_2",       "cacciavite"},
	{"3.5", Stand, "m3_vite_coprivolano_3",       "cacciavite"},
	{"3.5", Stand, "m3_vite_coprivolano_4",       "cacciavite"},
	{"3.5", Stand, "piatto_portaganasce",         "bussole",                     "Piatto portaganasce"},
	{"3.5", Stand, "ganasce_post",                "cacciavite",                  "Ganascia freno posteriore n.1"},
	{"3.5", Stand, "m2_ganascia_2",               "cacciavite"},
	{"3.5", Stand, "m2_molla_ganasce_1",          "cacciavite"},
	{"3.5", Stand, "m2_molla_ganasce_2",          "cacciavite"},
	{"3.5", Stand, "tamburo_post",                "",                            "Tamburo freno posteriore alettato"},
	{"3.5", Stand, "dado_asse_ruota",             "dinamometrica_20_250",        "Dado centrale a corona M16x1,25 asse ruota"},
	{"3.5", Stand, "m2_coppiglia",                ""},
	{"3.5", Stand, "m2_pedivella",                "bussole"},
	{"3.5", Stand, "m2_gommino_pedivella",        ""},
	{"3.5", Stand, "m2_bullone_pedivella",        "bussole"},

	{"4.1", Lift,  "m3_rondella_perno",           ""},
	{"4.1", Lift,  "motore_punto1",               "dinamometrica_20_250",        "Motore nel vano: bullone passante M10 del braccio oscillante"},
	{"4.1", Lift,  "motore_punto2",               "dinamometrica_5_50",          "Allineamento foro ammortizzatore posteriore"},
	{"4.2", Lift,  "m3_prigioniero_collettore_1", "bussole"},
	{"4.2", Lift,  "m3_prigioniero_collettore_2", "bussole"},
	{"4.2", Lift,  "m3_guarnizione_collettore",   ""},
	{"4.2", Lift,  "collettore",                  "bussole",                     "Collettore di aspirazione Ø19 a S (2 prigionieri M6)"},
	{"4.2", Lift,  "m3_rondella_collettore_1",    ""},
	{"4.2", Lift,  "m3_dado_collettore_1",        "bussole"},
	{"4.2", Lift,  "m3_rondella_collettore_2",    ""},
	{"4.2", Lift,  "m3_dado_collettore_2",        "bussole"},
	{"4.2", Lift,  "m3_bocchettone",              ""},
	{"4.2", Lift,  "m3_feltro",                   "olio_sae30"},
	{"4.2", Lift,  "carburatore",                 "cacciavite",                  "Corpo carburatore Dell'Orta SHBC 19/19"},
	{"4.2", Lift,  "m3_fascetta",                 "cacciavite"},
	{"4.2", Lift,  "m3_getto_minimo",             "cacciavite"},
	{"4.2", Lift,  "m3_getto_massimo",            "cacciavite"},
	{"4.2", Lift,  "m3_galleggiante",             ""},
	{"4.2", Lift,  "m3_vaschetta",                ""},
	{"4.2", Lift,  "m3_vite_vaschetta_1",         "cacciavite"},
	{"4.2", Lift,  "m3_vite_vaschetta_2",         "cacciavite"},
	{"4.2", Lift,  "m3_spillo",                   ""},
	{"4.2", Lift,  "m3_ghigliottina",             ""},
	{"4.2", Lift,  "m3_molla_ghigliottina",       ""},
	{"4.2", Lift,  "m3_coperchio_carburatore",    "cacciavite"},
	{"4.2", Lift,  "m3_filtro_aria",              "cacciavite"},
	{"4.3", Lift,  "m3_prigioniero_scarico_1",    "bussole"},
	{"4.3", Lift,  "m3_prigioniero_scarico_2",    "bussole"},
	{"4.3", Lift,  "m3_guarnizione_scarico",      ""},
	{"4.3", Lift,  "marmitta",                    "",                            "Marmitta con collettore e staffa saldata (sui prigionieri M8 e sul perno del braccio)"},
	{"4.3", Lift,  "silenziatore",                "",                            "Silenziatore dell'espansione sul manicotto"},
	{"4.3", Lift,  "m3_rondella_scarico_1",       ""},
	{"4.3", Lift,  "m3_dado_scarico_1",           "bussole"},
	{"4.3", Lift,  "m3_rondella_scarico_2",       ""},
	{"4.3", Lift,  "m3_dado_scarico_2",           "bussole"},
	{"4.3", Lift,  "m3_rondella_staffa_marmitta", ""},
	{"4.3", Lift,  "m3_dado_staffa_marmitta",     "bussole"},
	{"4.4", Lift,  "cavo_frizione",               "bussole",                     "Filo frizione (gioco leva 2 mm)"},
	{"4.4", Lift,  "cavi_cambio",                 "bussole",                     "2 fili cambio al selettore"},
	{"4.4", Lift,  "cavo_gas",                    "cacciavite",                  "Filo gas al carburatore"},
	{"4.4", Lift,  "cavo_freno_post",             "bussole",                     "Filo freno posteriore"},
	{"4.4", Lift,  "m3_scatola_bt",               ""},
	{"4.4", Lift,  "m3_vite_bt",                  "cacciavite"},
	{"4.4", Lift,  "m3_staffa_bobina",            ""},
	{"4.4", Lift,  "m3_bullone_staffa_1",         "bussole"},
	{"4.4", Lift,  "m3_bullone_staffa_2",         "bussole"},
	{"4.4", Lift,  "m3_bobina_at",                ""},
	{"4.4", Lift,  "m3_cavo_at",                  ""},
	{"4.4", Lift,  "impianto_elettrico",          "cacciavite",                  "Pipetta schermata a 90° sulla candela"},
	{"4.5", Lift,  "ruota_post",                  "dinamometrica_5_50",          "Ruota posteriore 3.00-10 (cerchio scomponibile + camera)"},
	{"4.5", Lift,  "ruota_ant",                   "dinamometrica_5_50",          "Ruota anteriore 3.00-10 (cerchio scomponibile + camera)"},
};
// clang-format on

/// Screws and nuts with a torque window, and what else has a size. `ids` are nodes, separated by commas.
struct FastenerRow {
	// One row can serve several nodes with equal values: the six cover screws fill two rows of
	// three, so a new torque for them goes into both. AddDetails writes all values of a row at
	// once, including the zeros of columns left out, so everything known about a node has to stand
	// in one row; a second row would wipe out the first. fastener is only a label, sometimes a
	// thread such as "M8" and sometimes a word such as "dado", and cannot be relied on for a size.
	std::string_view ids, fastener;
	// How many fasteners the single node stands for: 4 for barra_rinforzo_centrale, 2 for
	// ammortizzatore_sterzo_regolabile. Where each screw is a node of its own, as in the clutch
	// cover, the count is 1 for each, and the six nodes together make six screws. The row of the
	// wheels has 0 here although it has a torque window of 20 to 25 Nm, so a count of 0 does not
	// mean that nothing is tightened; look at maxNm for that.
	int count;
	// Every row here has a window above 0 with the minimum below the maximum. Nodes without a row
	// keep what they had: the case nuts their 13 to 15 Nm and the head nuts their 14 to 16 Nm,
	// both set when those nodes are generated. The windows of the frame bar, 20 to 25 Nm, and of
	// the steering damper, 8 to 10 Nm, are described in Reasons as typical values still to be
	// confirmed, so a change to either number may call for a change to that text.
	float minNm, maxNm;
	// They become the first two physical dimensions of the node, and the third is set to 0. Left
	// out, they are 0 and mean that no size is stated, as for the rows labelled "dado". For the
	// cover screws they are thread and length, 6 and 20 mm; motore_punto2 gives a diameter of 9
	// and no length. The row of the wheels uses the same columns for the tyre, 406.4 mm across and
	// 76.2 mm wide, so the first dimension is not a thread diameter for every node.
	float diameterMm = 0, lengthMm = 0;
};
// clang-format off
inline constexpr FastenerRow Fasteners[] = {
	{"barra_rinforzo_centrale",                                     "M8",               4, 20,  25},
	{"ammortizzatore_sterzo_regolabile",                            "M6",               2,  8,  10},
	{"dado_pignone",                                                "dado",             1, 45,  50},
	{"vite_carterino_1,vite_carterino_2,vite_carterino_3",          "M6",               1,  8,  10, 6, 20},
	{"vite_carterino_4,vite_carterino_5,vite_carterino_6",          "M6",               1,  8,  10, 6, 20},
	{"volano",                                                      "dado",             1, 45,  50},
	{"dado_asse_ruota",                                             "dado",             1, 90, 100},
	{"motore_punto1",                                               "bullone passante", 1, 60,  70},
	{"motore_punto2",                                               "M9",               1, 30,  35, 9},
	{"ruota_post,ruota_ant",                                        "dadi M8",          0, 20,  25, TyreDiameterMm, TyreWidthMm},
};
// clang-format on

/// Nodes that not every scooter has: machining, kits ("x" opens them) and what a kit replaces ("!x").
struct OptionRow {
	// A row makes its nodes optional and fills one of two keys. For machining, gate is empty and
	// machining holds the id from the levels' lists, which can differ from the node's own:
	// barenatura_camera carries barenatura_camera_manovella. For kits it is the reverse. Drum and
	// disc brake are alternatives: ganasce_ant and tamburo_ant have "!kit:freno_disco" and the
	// disc nodes "kit:freno_disco". All these rows have to spell the kit alike, or parts of both
	// brakes, or of neither, would be offered.
	std::string_view ids, gate, machining;
};
// clang-format off
inline constexpr OptionRow Options[] = {
	{"raccordatura_travasi",             "",                            "raccordatura_travasi"},
	{"barenatura_camera",                "",                            "barenatura_camera_manovella"},
	{"asportazione_valvola",             "",                            "asportazione_valvola_rotante"},
	{"prigionieri_lunghi",               "",                            "prigionieri_lunghi_m7"},
	{"barra_rinforzo_centrale",          PartFunctions::FrameBar,          ""},
	{"ammortizzatore_sterzo_regolabile", PartFunctions::SteeringDamper, ""},
	{"ganasce_ant,tamburo_ant",          "!kit:freno_disco",            ""},
	{"biscotto_cnc,mozzo_portadisco",    "kit:freno_disco",             ""},
	{"disco_freno_ant,pinza_freno_ant",  "kit:freno_disco",             ""},
	{"tubo_freno_treccia",               "kit:freno_disco",             ""},
	{"pompa_freno_radiale",              "kit:freno_disco",             ""},
	{"spurgo_freno_ant",                 "kit:freno_disco",             ""},
	{"disco_acciaio_3,disco_sughero_4",  "frizione_4_dischi",           ""},
	{"silenziatore",                     "scarico_espansione",          ""},
};
// clang-format on

/// Texts for the player.
struct NoteRow {
	// Serves two tables: Orientations fills the node's orientationRule and Reasons its
	// mechanicalWhy, so pistone, which stands in both, gets both. All ids of a row receive the
	// same text, such as the two oil seals. A row replaces what the node had, and of two rows for
	// one id in the same table the later would win. Generated bolts, studs and nuts get their
	// reason where they are made and need no row. Figures inside the texts, such as 19° or 0,9–1,1
	// mm, are typed by hand and do not follow the constants in rule_database.h.
	std::string_view ids, text;
};

/// Which way round a part goes on.
inline constexpr NoteRow Orientations[] = {
	{"forcella", "Inserita dal basso"},
	{"paraolio_frizione,paraolio_volano", "Labbro di tenuta (lato molla) verso la camera di manovella"},
	{"ingranaggi_marce,ingranaggio_2,ingranaggio_3,ingranaggio_4", "Battute degli ingranaggi nel verso corretto"},
	{"pacco_frizione,disco_sughero_2,disco_sughero_3",
	 "Dischi in sughero immersi in olio SAE 30 e alternati a quelli in acciaio"},
	{"pistone", "Freccia sul cielo rivolta verso la luce di scarico"},
	{"seeger_spinotto_1,seeger_spinotto_2", "Apertura in alto o in basso, mai laterale"},
	{"fascia_inferiore,fascia_superiore", "Estremità allineate al grano di fermo"},
};

/// Why the step matters.
inline constexpr NoteRow Reasons[] = {
	{"bordoscudo", "Si rulla sul profilo anteriore dello scudo: protegge il bordo e irrigidisce la lamiera."},
	{"guaina_freno_ant", "Passa dentro la forcella: va infilata prima di montare l'avantreno."},
	{"guaina_contachilometri", "Anche lei passa nella forcella."},
	{"guaina_gas", "Nel tunnel centrale fino al foro sotto il vano motore."},
	{"fascio_cavi", "Deve uscire dal foro sotto il vano motore: senza questo passaggio non colleghi la scatola BT."},
	{"listelli_pedana", "Profili in alluminio ribattuti con rivetti/ribattini."},
	{"cavalletto_centrale", "Da qui la scocca sta in piedi da sola."},
	{"barra_rinforzo_centrale",
	 "Le piastre imbullonate al cannotto e al sottosella chiudono la scocca: con i motori da 144 cc in su non flette "
	 "più sotto coppia. Coppia: valori tipici viteria M8 classe 8.8, da confermare."},
	{"calotte_sterzo", "Piantate a filo nel tubo sterzo: sono le piste delle sfere."},
	{"forcella", "Gabbie ingrassate; la ghiera regola il gioco, rondella dentata e controghiera lo bloccano."},
	{"biscotto_cnc", "Via il biscotto di serie col piatto portaganasce: il biscotto CNC porta la staffa della pinza. "
					 "Perni ingrassati, bloccati coi seeger nelle loro gole."},
	{"mozzo_portadisco",
	 "Prende il posto del tamburo: sul perno ruota coi suoi cuscinetti, la flangia con le 6 razze riceve il disco."},
	{"disco_freno_ant", "Viti a croce, in due passate: il disco deve girare senza sfarfallare. Mai toccare la fascia "
						"frenante con le dita unte."},
	{"pinza_freno_ant",
	 "Pastiglie a cavallo del disco, poi i due perni radiali: la pinza si centra da sola sul disco."},
	{"tubo_freno_treccia", "Raccordi banjo con le rondelle in rame nuove; il tubo sale lungo lo stelo senza toccare la "
						   "ruota a sterzo tutto girato."},
	{"manubrio", "Infilato in cima alla forcella e bloccato dal bullone passante."},
	{"pompa_freno_radiale", "Al posto del rinvio del cavo: la leva destra spinge la pompa, la vaschetta trasparente "
							"mostra il livello dell'olio."},
	{"spurgo_freno_ant", "Olio freni indicato dal costruttore della pompa: si pompa con la leva e si apre la valvola "
						 "sulla pinza finché non escono più bolle. Leva dura = impianto spurgato."},
	{"ammortizzatore_sterzo_regolabile",
	 "Smorza l'oscillazione rapida dell'avantreno (sbacchettamento). Si regola su 16 click: più click = più freno "
	 "idraulico e sterzo più pesante. Coppia: valori tipici viteria M6 classe 8.8, da confermare."},
	{"serbatoio", "Guarnizione sotto il serbatoio, poi fissaggio nel vano sottosella."},
	{"raccordatura_travasi",
	 "Allinea i travasi del carter a quelli del nuovo cilindro: niente gradini che frenano il flusso."},
	{"barenatura_camera", "Per albero a spalle piene e corse lunghe: le spalle non devono toccare il carter."},
	{"asportazione_valvola", "Con il lamellare al cilindro l'aspirazione dal carter si chiude."},
	{"cuscinetto_banco_frizione",
	 "Sede scaldata a 100 °C: il cuscinetto entra a filo senza forzare e si blocca raffreddandosi."},
	{"seeger_6303", "Il seeger Ø47 in gola tiene il 6303 nella sede: deve scattare tutto nella gola."},
	{"paraolio_frizione,paraolio_volano",
	 "Se il labbro è girato: lato frizione aspira l'olio del cambio (candela nera, fumo bianco); lato volano aspira "
	 "aria (motore magro che sale di giri da solo)."},
	{"cuscinetto_asse_ruota", "È schermato: tra corona primaria e asse ruota non c'è posto per un paraolio separato."},
	{"crociera_cambio", "È il selettore: scorre nelle cave dell'asse ruota e innesta le marce."},
	{"asta_selettore", "Si avvita nella crociera: filetto M7 SINISTRO, si avvita in senso antiorario."},
	{"ingranaggi_marce,ingranaggio_2,ingranaggio_3,ingranaggio_4",
	 "Ingranaggi girati: la crociera non innesta e le marce saltano."},
	{"rasamenti", "Gioco assiale fuori tolleranza: marce che saltano (troppo) o ingranaggi che si bloccano (poco)."},
	{"bilanciere",
	 "Il perno del bilanciere entra nel foro dell'asta: muovendolo la crociera passa da una marcia all'altra."},
	{"sfera_scatto_2",
	 "Le sfere spinte dalla molla entrano nelle tacche del bilanciere: danno lo scatto di ogni marcia."},
	{"semialbero_volano", "L'albero è pressato: spalle, perno, rasamenti, gabbia e biella si montano in pressa e si "
						  "allineano entro 0,02 mm al comparatore."},
	{"albero_motore", "Si tira dentro il cuscinetto: a colpi di martello si scentrano le spalle."},
	{"chiusura_carter",
	 "Si accosta parallelo sulle spine e sull'albero: mai forzare i piani a colpi, la guarnizione si strappa."},
	{"ribattino_1", "I ribattini chiudono campana, molle parastrappi e piattello: la corona resta libera di ruotare di "
					"pochi gradi sulle molle."},
	{"dado_pignone", "La chiavetta trascina il pignone; la rondella di sicurezza va ribattuta sul dado."},
	{"pacco_frizione,disco_sughero_2,disco_sughero_3", "Sughero asciutto: frizione che strappa, slitta e brucia."},
	{"disco_acciaio_3", "Solo con il Kit Frizione Racing 4 Dischi: pacco 4 sughero da 2,5 + 3 acciaio da 1,0 (13,0 "
						"contro 12,0 dell'originale)."},
	{"disco_sughero_4",
	 "Ultimo disco in sughero del kit racing: il disco di pressione e la molla lavorano 1 mm più in fondo."},
	{"dado_frizione", "Si serra tenendo la molla compressa con il tiramolle; poi si ribatte la rondella sul dado."},
	{"pistone", "Con la freccia verso l'aspirazione le estremità delle fasce finiscono sulle luci: la fascia aggancia "
				"la luce e il motore grippa subito."},
	{"seeger_spinotto_1,seeger_spinotto_2",
	 "Con l'apertura laterale l'inerzia lo fa uscire: lo spinotto riga il cilindro."},
	{"fascia_inferiore,fascia_superiore",
	 "Se non è sul grano la fascia ruota, l'estremità entra in una luce e si spezza."},
	{"cilindro", "Canna lubrificata, fasce compresse con le dita, discesa senza forzare."},
	{"misura_squish", "Target: originale 1,4–1,6 mm, elaborato 0,9–1,1 mm. Fuori tolleranza si cambia lo spessore "
					  "della guarnizione di base."},
	{"testata", "Si appoggia sui prigionieri con la torretta della candela al centro: va giù da sola, senza forzare."},
	{"cuffia",
	 "Convoglia l'aria del volano sulle alette di cilindro e testata: senza cuffia il motore scalda e grippa."},
	{"statore", "Anticipo: 19° prima del PMS originale, 17–18° elaborato. Le asole delle 3 viti danno ±7°. Troppo "
				"anticipo = detonazione e pistone forato."},
	{"cavi_statore",
	 "Il fascio esce dal passacavo e corre sotto il piatto fino alla scatola BT: mai sotto il bordo del volano."},
	{"volano_magnete",
	 "Si infila sul cono con la cava allineata alla chiavetta; i magneti girano a 1,5 mm dalle bobine."},
	{"volano", "Sotto coppia il volano scivola sulla chiavetta (schiavettamento): l'anticipo cambia e arrivano i "
			   "ritorni di fiamma."},
	{"molla_ganasce_2", "Le due molle tirano le ganasce contro perno e camma: senza, il freno resta attaccato."},
	{"coppiglia", "Si infila nella feritoia del dado allineata al foro dell'asse e si aprono le gambe: il dado non può "
				  "più svitarsi."},
	{"motore_punto1", "Primo punto: il blocco ruota attorno a questo perno."},
	{"motore_punto2", "Si solleva il retro del motore fino a centrare al millesimo il foro del carter con l'occhio "
					  "dell'ammortizzatore."},
	{"feltro_carburatore", "Il feltro oliato tiene il carburatore sul bocchettone senza prendere aria."},
	{"getto_minimo", "Originale RU3: minimo 45, massimo 76, starter 60."},
	{"ghigliottina", "Lo smusso della valvola va verso il lato aria (filtro)."},
	{"guarnizione_scarico",
	 "Guarnizione nuova a ogni smontaggio: una perdita allo scarico smagrisce la carburazione letta dalla candela."},
	{"marmitta", "Si infila la flangia sui due prigionieri e l'occhio della staffa sulla punta destra del bullone "
				 "passante del braccio."},
	{"dado_staffa_marmitta",
	 "Prima i dadi della flangia, poi il dado della staffa: così il collettore non lavora in torsione."},
	{"cavo_at", "Cavo da 430: dalla torretta della bobina in avanti lungo il braccio, sotto il tubo del perno, fino "
				"alla candela. Mai teso né a contatto con lo scarico."},
};

} // namespace Torvella::AllodolaVudazaruzoData
