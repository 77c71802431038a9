/*
 * Builds the tuning levels of the scooter from three constant tables: sizes of the mechanical
 * parts, figures of performance and setting, and texts with part ids. Row i of each table
 * describes the same level; Levels walks them with one index and MakeLevel copies the three rows
 * into a new ElaborationLevel. Where a table holds 0 or an empty list, the value passes through
 * unchanged, so whoever reads a level has to test for it before using the figure.
 */
#include "data/rules/rule_database.h"
#include "engine/core/text.h"

namespace Torvella::AllodolaVudazaruzoData {

namespace {

/// What is built in. 0 = stock rod, or no jet stated.
struct BuildRow {
	// This number ends up in the finished level. Rows are nevertheless matched by position, so all
	// three tables have to keep the order 1 to 7.
	int level;
	// cc is written out, rounded to a tenth, and has to be changed along with bore and stroke: pi
	// / 4 * bore * bore * stroke / 1000 gives 102.2 for 55 and 43 mm. crankStroke equals stroke in
	// every row, because the crank sets the travel of the piston; the two belong together as well.
	float bore, stroke, cc, crankStroke, conRod, choke; // mm, cc
	// jetRef lies between the other two but is not their middle: level 2 has 76 to 82 with 78,
	// level 3 has 98 to 105 with 100. From level 4 up all three are 0, which must not be taken for
	// a jet size.
	int jetMin, jetMax, jetRef;
	// ElaborationLevel::PrimaryRatio divides driven by drive, from 69 / 15 = 4.60 at level 1 down
	// to 68 / 30 = 2.27 at levels 6 and 7. The primaryName texts repeat the tooth counts and have
	// to be edited along with them.
	int driveTeeth, drivenTeeth; // primary
};
// clang-format off
constexpr BuildRow Builds[] = {
	{1, 38.4f,    43,  49.8f,    43,   0, 10, 52,  52,  52, 15, 69},
	{2,    55,    43, 102.2f,    43,   0, 19, 76,  82,  78, 24, 72},
	{3,    57,    51, 130.1f,    51,   0, 24, 98, 105, 100, 24, 72},
	{4,    60,    51, 144.2f,    51, 105, 34,  0,   0,   0, 27, 69},
	{5,    68,    58, 210.6f,    58, 116, 38,  0,   0,   0, 29, 68},
	{6,    67, 56.5f, 199.2f, 56.5f, 116, 38,  0,   0,   0, 30, 68},
	{7,    72,    60, 244.3f,    60, 120, 42,  0,   0,   0, 30, 68},
};
// clang-format on

/// What it gives and how it is set up. 0 = not stated.
struct FigureRow {
	int level;
	// A 0 can fill half of a pair: level 4 states 130 km/h as kmhMin and leaves kmhMax at 0, so
	// the two form no range there. Levels 5 and 7 state no speed at all. dynoCv is given for level
	// 1 alone, while cvMin and cvMax are filled in every row.
	float cvMin, cvMax, dynoCv, kmhMin, kmhMax;
	// Filled in every row. SquishTarget aims at the middle, 0.95 mm at level 4 from 0.9 and 1. The
	// big-bore levels 5 to 7 have larger gaps, from 1.05 mm up.
	float squishMin, squishMax;   // mm
	// Equal ends mean a single setting: 19 and 19 give an AdvanceTarget of 19, while 17 and 18
	// give 17.5.
	float advanceMin, advanceMax; // degrees before top dead centre
	// Level 1 has 9, meaning 9:1; the other rows hold 0 and cannot be used as a ratio.
	float compression;
};
// clang-format off
constexpr FigureRow Figures[] = {
	{1, 1.5f, 2.2f, 1.8f,  45,  50,  1.4f,  1.6f, 19, 19, 9},
	{2, 7.5f, 9.5f,    0,  80,  90,  0.9f,  1.1f, 17, 18, 0},
	{3,   14,   17,    0, 105, 115,  0.9f,  1.1f, 17, 17, 0},
	{4,   24,   30,    0, 130,   0,  0.9f,     1, 17, 18, 0},
	{5,   31,   40,    0,   0,   0,  1.1f,  1.2f, 16, 17, 0},
	{6,   41,   48,    0, 178, 179, 1.05f, 1.15f, 16, 17, 0},
	{7,   49,   55,    0,   0,   0, 1.15f, 1.25f, 16, 17, 0},
};
// clang-format on

struct Texts {
	// The members are views into string literals, which live as long as the program. MakeLevel
	// copies each text into the level's own string.
	std::string_view id, name;
	std::string_view cylinderName, crankName, carbName, primaryName, clutchName, exhaustName;
	// A part id does not identify a level: levels 1 and 2 share a crank, 2 and 3 a primary drive,
	// 4 and 6 a clutch.
	std::string_view cylinderPartId, crankPartId, carbPartId, primaryPartId, clutchPartId, exhaustPartId;
	// Written without spaces around the commas, since each piece has to equal an id from
	// MachiningIds.
	std::string_view requiredMachining, recommendedMachining; // ids, separated by commas
	std::string_view notes;
};
// The named initialisers have to follow the order in which Texts declares its members, or the row
// does not compile. Leaving one out is no error, though: the member becomes an empty text, so a
// forgotten part id goes unnoticed here.
constexpr Texts LevelTexts[] = {
	{
		.id = "lv1_originale",
		.name = "Originale Restauro",
		.cylinderName = "Ridazu 50 originale (Ø 38,4 mm)",
		.crankName = "Originale corsa 43 mm",
		.carbName = "Dell'Orta SHB 16/10",
		.primaryName = "15/69 denti elicoidali (4,60)",
		.clutchName = "3 dischi sughero",
		.exhaustName = "Padellino originale",
		.cylinderPartId = "cil_allodola50_originale",
		.crankPartId = "albero_allodola_originale_c43",
		.carbPartId = "carburatore_dell_orto_dell_orto_shbc_16_10",
		.primaryPartId = "primaria_allodola_15_69_originale",
		.clutchPartId = "frizione_allodola_3_dischi_originale",
		.exhaustPartId = "scarico_allodola_padellino_originale",
		.requiredMachining = "",
		.recommendedMachining = "",
		.notes = "Montaggio plug & play. Rapporto di compressione 9:1 (V5B3T).",
	},
	{
		.id = "lv2_turismo",
		.name = "Turismo Corsa Corta",
		.cylinderName = "Polari / DR 102 cc (Ø 55 mm)",
		.crankName = "Originale o anticipato corsa 43",
		.carbName = "Dell'Orta SHBC 19/19",
		.primaryName = "24/72 denti dritti (3,00)",
		.clutchName = "3 dischi + molla Polari",
		.exhaustName = "Siluro RU3",
		.cylinderPartId = "cil_polinighisa102",
		.crankPartId = "albero_allodola_originale_c43",
		.carbPartId = "carburatore_dell_orto_dell_orto_shbc_19_19",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_24_72",
		.clutchPartId = "frizione_polini_frizione_3_dischi_sughero_molla_rinforzata_polini",
		.exhaustPartId = "scarico_allodola_siluro_ru3",
		.requiredMachining = "",
		.recommendedMachining = "raccordatura_travasi",
		.notes = "Raccordatura travasi consigliata; controllo squish 1,1 mm.",
	},
	{
		.id = "lv3_sportivo",
		.name = "Sportivo Corsa Lunga",
		.cylinderName = "Parmak / Polari 130 cc (Ø 57 mm)",
		.crankName = "Mazzucchelli anticipato corsa 51",
		.carbName = "Dell'Orta PHBL 24",
		.primaryName = "24/72 denti dritti (3,00)",
		.clutchName = "4 dischi rinforzati",
		.exhaustName = "Espansione (Proma / Giannelli)",
		.cylinderPartId = "cil_polini130ghisaaspcarter",
		.crankPartId = "albero_mazzucchelli_mazzucchelli_albero_anticipato",
		.carbPartId = "carburatore_dell_orto_dell_orto_phbl_24",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_24_72",
		.clutchPartId = "frizione_vari_frizione_4_dischi",
		.exhaustPartId = "scarico_proma_proma_classica",
		.requiredMachining = "prigionieri_lunghi_m7,raccordatura_travasi",
		.recommendedMachining = "",
		.notes = "Prigionieri lunghi M7, raccordatura travasi carter, anticipo 17°.",
	},
	{
		.id = "lv4_racing",
		.name = "Racing Gara Strada",
		.cylinderName = "Quattroni M1L / Falk 135–144 cc (lamellare al cilindro)",
		.crankName = "Spalle piene corsa 51 o 54 (biella 105)",
		.carbName = "Dell'Orta VHSB 34 / Kei-Jin PWK 35",
		.primaryName = "27/69 + parastrappi rinforzato + cambio ravvicinato",
		.clutchName = "Frizione CNC 6/8 molle",
		.exhaustName = "Espansione calcolata",
		.cylinderPartId = "cil_quattrinim1l60",
		.crankPartId = "albero_quattrini_quattrini_albero_spalle_piene",
		.carbPartId = "carburatore_dell_orto_dell_orto_vhsb_34",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_27_69",
		.clutchPartId = "frizione_quattrini_frizione_racing_multidisco_quattrini_m2",
		.exhaustPartId = "scarico_quattrini_quattrini_m3xc",
		.requiredMachining = "barenatura_camera_manovella,asportazione_valvola_rotante",
		.recommendedMachining = "",
		.notes = "Barenatura camera di manovella, asportazione valvola rotante, squish 0,95 mm. Getto VHSB non "
				 "indicato nella bibbia.",
	},
	{
		.id = "lv5_bigbore_210",
		.name = "Big Bore 210 Strada/Pista",
		.cylinderName = "Egik 210 Nikasil (Ø68 x 58)",
		.crankName = "Corsa 58,0 dedicato Egik 210 (biella 116)",
		.carbName = "Dell'Orta VHSB 38",
		.primaryName = "29/68 denti dritti",
		.clutchName = "Fabri FB36 multidisco (48 Nm)",
		.exhaustName = "Espansione calcolata Egik 210/220 Trofeo",
		.cylinderPartId = "cil_egig210",
		.crankPartId = "albero_c58_b116_egik210",
		.carbPartId = "carburatore_dell_orto_dell_orto_vhsb_38",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_29_68",
		.clutchPartId = "frizione_fabbri_racing_frizione_racing_multidisco_fabbri_racing_fb36",
		.exhaustPartId = "scarico_calcolata_210_220_trofeo",
		.requiredMachining = "barenatura_camera_manovella,barenatura_imbocco_cilindro",
		.recommendedMachining = "",
		.notes = "Big bore Nikasil: CHT sicura fino a 225 °C. Camera di manovella e imbocco carter da barenare "
				 "(rettifica esterna). Squish 1,15 mm.",
	},
	{
		.id = "lv6_m200s",
		.name = "Big Bore 200 Racing Velocità",
		.cylinderName = "Quattroni M200S lavorato (Ø67 x 56,5)",
		.crankName = "Quattroni Competizione corsa 56,5 (biella 116)",
		.carbName = "Kei-Jin PWK 38 Air Striker",
		.primaryName = "30/68 denti dritti (178 km/h; con 4ª 23/45: 179)",
		.clutchName = "Quattroni M2 multidisco (50 Nm)",
		.exhaustName = "Espansione calcolata M200 / M200S Racing",
		.cylinderPartId = "cil_quattrinim200s",
		.crankPartId = "albero_quattrini_m200",
		.carbPartId = "carburatore_keihin_pwk_keihin_pwk_38_air_striker",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_30_68",
		.clutchPartId = "frizione_quattrini_frizione_racing_multidisco_quattrini_m2",
		.exhaustPartId = "scarico_calcolata_m200_racing",
		.requiredMachining = "barenatura_camera_manovella,barenatura_imbocco_cilindro",
		.recommendedMachining = "",
		.notes = "M200S lavorato: picco 11.200 giri, fuorigiri 12.500, 46,5 CV. Carter Fabri Racing M200 consigliato. "
				 "Barra di rinforzo e ammortizzatore di sterzo per stare stabili oltre 175 km/h.",
	},
	{
		.id = "lv7_hyperbore250",
		.name = "Big Bore 250 Drag & Pista",
		.cylinderName = "BFA-X 250 Racing Nikasil (Ø72 x 60)",
		.crankName = "BFA-X 250 CNC corsa 60,0 (biella 120)",
		.carbName = "Kei-Jin 42 valvola piatta Racing",
		.primaryName = "30/68 denti dritti",
		.clutchName = "Hartz-X 5 dischi 10 molle (55 Nm)",
		.exhaustName = "Espansione calcolata BFA-X 250 Racing Drag & Pista",
		.cylinderPartId = "cil_hyperbore250",
		.crankPartId = "albero_hyperbore_c60_b120",
		.carbPartId = "carburatore_keihin_racing_42",
		.primaryPartId = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_30_68",
		.clutchPartId = "frizione_hartz_frizione_racing_multidisco_hartz5",
		.exhaustPartId = "scarico_calcolata_hyperbore_250",
		.requiredMachining = "barenatura_camera_manovella,barenatura_imbocco_cilindro",
		.recommendedMachining = "",
		.notes = "49 CV di serie, fino a 55 CV con le luci lavorate al Dremel. Picco 10.800 giri, fuorigiri 12.200. "
				 "Carter Egik One o rettifica della camera di manovella; CHT sicura fino a 225 °C.",
	},
};
// The loop in Levels is bounded by LevelTexts, so a shorter table beside it would be read past its
// end. Only lengths are compared; rows in a different order would compile and mix the figures of
// two levels.
static_assert(std::size(Builds) == std::size(LevelTexts) && std::size(Figures) == std::size(LevelTexts));

// Turns "prigionieri_lunghi_m7,raccordatura_travasi" into two ids. The empty text is answered
// before Split is asked, so a level without machining gets a list without entries, not one with an
// empty id.
std::vector<std::string> Ids(std::string_view list) {
	return list.empty() ? std::vector<std::string>() : Engine::Split(list, ",");
}

// The caller has to pass three rows of the same level, as nothing is compared here. Spark plug and
// gasket have no column in the tables and are decided in this function.
LevelPtr MakeLevel(const BuildRow& build, const FigureRow& figures, const Texts& texts) {
	auto level = std::make_shared<ElaborationLevel>();
	level->level = build.level;
	level->id = texts.id;
	level->name = texts.name;
	level->cylinderName = texts.cylinderName;
	level->boreMm = build.bore;
	level->strokeMm = build.stroke;
	level->displacementCc = build.cc;
	level->crankName = texts.crankName;
	level->crankStrokeMm = build.crankStroke;
	level->conRodMm = build.conRod;
	level->carbName = texts.carbName;
	level->carbChokeMm = build.choke;
	level->jetMin = build.jetMin;
	level->jetMax = build.jetMax;
	level->jetRef = build.jetRef;
	level->primaryName = texts.primaryName;
	level->primaryDriveTeeth = build.driveTeeth;
	level->primaryDrivenTeeth = build.drivenTeeth;
	level->clutchName = texts.clutchName;
	level->exhaustName = texts.exhaustName;
	level->cvMin = figures.cvMin;
	level->cvMax = figures.cvMax;
	level->kmhMin = figures.kmhMin;
	level->kmhMax = figures.kmhMax;
	level->squishTargetMinMm = figures.squishMin;
	level->squishTargetMaxMm = figures.squishMax;
	level->advanceMinDeg = figures.advanceMin;
	level->advanceMaxDeg = figures.advanceMax;
	// The stock level takes B7HS and each tuned one B9HS; the node candela names the same pair in
	// its text.
	level->sparkPlug = build.level == 1 ? "NGK B7HS" : "NGK B9HS";
	level->compressionRatio = figures.compression;
	level->expectedDynoCv = figures.dynoCv;
	level->requiredMachining = Ids(texts.requiredMachining);
	level->recommendedMachining = Ids(texts.recommendedMachining);
	level->cylinderPartId = texts.cylinderPartId;
	level->carbPartId = texts.carbPartId;
	level->exhaustPartId = texts.exhaustPartId;
	level->clutchPartId = texts.clutchPartId;
	level->primaryPartId = texts.primaryPartId;
	level->crankPartId = texts.crankPartId;
	// The same id for every level, whatever its squish window; a level with another gasket would
	// need a column of its own.
	level->gasketPartId = "gasket_04";
	level->notes = texts.notes;
	return level;
}

} // namespace

// Level n lies at index n - 1. The records are allocated anew at each call, so pointers from two
// calls never match.
std::vector<LevelPtr> Levels() {
	std::vector<LevelPtr> levels;
	for (size_t i = 0; i < std::size(LevelTexts); ++i)
		levels.push_back(MakeLevel(Builds[i], Figures[i], LevelTexts[i]));
	return levels;
}

} // namespace Torvella::AllodolaVudazaruzoData
