/*
 * Builds the part list of the crankshaft, primary drive, gearbox, clutch, kick start and rear
 * brake from one table with a row per part. Parts() first works out what several rows share: seats
 * on the four shafts, places of the cover screws and the turns that bring gear teeth into mesh.
 * ToPart then makes an M1Part of each row, asks NodeOf for its assembly node and marks the plate
 * pack as the original clutch's. Nothing is kept between calls, and the order of the rows is the
 * order of the result.
 */
#include "data/engine_layout/engine_module2.h"

namespace Torvella::EngineModule2Spec {

namespace {

// Counterpart of AlongZ: −90° about x takes own +y to −z. The central clutch spring needs it
// because it runs outwards from −74.7 to −97.7, and so do the brake parts.
constexpr Vec3 AgainstZ{-90, 0, 0}; // own y towards the clutch side

/// Where a part sits and which way its own y points.
struct Seat {
	// Many seats have z = 0 although their parts lie elsewhere on the shaft: both main bearings
	// use onCrank, while B6303Z0() is −20.75 and NU204Z0() is 21.25. For those the mesh has to
	// hold the distance along the shaft, so a changed dimension does not reach them through this
	// table.
	Vec3 posMm, euler;
};
constexpr Seat At(Vec2 axis, float z = 0, Vec3 euler = AlongZ) { return {{axis.x, axis.y, z}, euler}; }
// Without a turn, own y stays parallel to the cylinder, as the connecting rod needs. The cover
// gasket uses it too, at x = y = 0 although the cover sits around the layshaft, so its mesh must
// hold the outline in engine coordinates. Its z of −81.1 is halfway between the case's face at
// −80.9 and the cover's at −81.3.
constexpr Seat Upright(float z) { return {{0, 0, z}, {0, 0, 0}}; }

// Filled by position, so the order of the fields is that of the table's columns. The two floats
// stand side by side, as do the three string views, and swapping neighbours of one type in a row
// still compiles.
struct Row {
	// Must be unique, since Part() returns the first match. GroupNodes and the clutch and primary
	// filters compare this text, so a rename has to be repeated there; an id that GroupNodes does
	// not know silently gets a node of its own.
	std::string_view id;
	Seat seat;
	// Given in the engine's axes, not the part's: the drum's own y points to the clutch side, yet
	// its approach is {0, 0, −110}. Parts of the flywheel side mostly have +z, those of the clutch
	// side −z, and the shaft keys +y, across the shaft.
	Vec3 approachMm;
	// Turn about the part's own axis. It carries the mesh phase of the gears and spreads copies
	// that share seat and mesh: the six cushioning springs stand at 30, 90, … 330°, the rivets
	// between them at 60, 120, … 360°. A seventh spring would therefore need new angles in all
	// these rows.
	float axialDeg;
	// Whole turns for threaded parts: 4 for the three nuts, 6 for the cover screws. The other rows
	// have 0, the kick lever's clamping bolt included.
	float spinTurns;
	// Several rows may name one mesh; the two brake shoes share theirs and differ by a turn of
	// 180°, from −90 to 90.
	std::string_view kind, mesh, label;
};

/// The plate pack, which the racing clutch replaces.
bool InStockPack(std::string_view id) { return id.starts_with("m2_disco_") || id == "m2_molla_frizione"; }

// node and variant have no column because both follow from the id, so a row cannot contradict
// NodeOf. A column added to Row needs a line here as well, or its value is dropped without a
// warning.
M1Part ToPart(const Row& row) {
	M1Part part;
	part.id = row.id;
	part.node = NodeOf(row.id);
	part.mesh = row.mesh;
	part.label = row.label;
	part.posMm = row.seat.posMm;
	part.euler = row.seat.euler;
	part.approachMm = row.approachMm;
	part.spinTurns = row.spinTurns;
	part.kind = row.kind;
	part.axialDeg = row.axialDeg;
	// Seven rows pass: three cork and two steel plates, the pressure plate, whose id also starts
	// with "m2_disco_", and the central spring. Hub, push plate and clutch nut do not, and like
	// all other parts they keep the variant that a new M1Part starts with.
	if (InStockPack(row.id)) part.variant = "frizione:originale";
	return part;
}

} // namespace

// The table is set up and its angles are computed anew on each call, and the caller owns the
// result, so a pointer into it lasts no longer than that vector. Moving a row also changes the
// order in which ClutchNodes returns its nodes.
std::vector<M1Part> Parts() {
	// In x and y: crankshaft {0, 0}, layshaft {−22.75, −70.94}, wheel axle {−9.15, −137.57},
	// kick-start shaft {−80.75, −70.94}. Moving a shaft in the dimensions moves its parts and,
	// through the phases below, also turns its gears.
	constexpr Seat onCrank = At(Crank), onLay = At(Lay), onWheel = At(Wheel), onKick = At(KickAxis);
	// Brake dimensions run outwards from an origin of their own. With that origin at −24 and own y
	// turned to −z, a point at brake z 150 lands at −24 − 150 = −174, just as BrakeEngineZ(150)
	// says. Turn and function have to agree, or the brake parts no longer sit where that function
	// places them.
	constexpr Seat onBrake = At(Wheel, BrakeZShift, AgainstZ);
	// Same mesh as the first ball, 10.4 mm further towards −x: −19.55 instead of −9.15.
	constexpr Seat secondBall = At(Wheel - Vec2{SelDetentStep, 0});
	// The same figure as CoverFaceZ() less the flange and the spring washer: −81.3 − 5 − 1.6 =
	// −87.9. It is written out, so a change to one of those dimensions has to be carried over by
	// hand.
	constexpr float screwZ = -87.9f;
	// The rows name screw[0] to screw[5] one by one. With a smaller CoverScrews they would read
	// past the array; with a larger one the added seats stay unused until they get rows.
	Seat screw[CoverScrews];
	// Screw 0 lies 72 mm from the layshaft at −28.5°, which is x = 40.5 and y = −105.3. Its spring
	// washer shares the seat, z included; the two rows differ in mesh, approach and spin.
	for (int i = 0; i < CoverScrews; ++i) screw[i] = At(CoverScrewXY(i), screwZ);

	// Turns that make the gears mesh.
	const float pinion = MeshPhaseDriver(Crank, Lay), crown = MeshPhaseDriven(Crank, Lay, CrownZ);
	// One turn of −78.5° serves all four gears of the cluster, because they are one part with one
	// mate axis. The crown turns about the same shaft but meets the pinion, so it has a phase of
	// its own, −107.8 + 180 + 2.95 = 75.2°. The clutch nut takes the cluster's turn as well.
	const float cluster = MeshPhaseDriver(Lay, Wheel);
	float gear[4];
	// Each gear needs its own phase because half a tooth pitch depends on its teeth: 3.1° for the
	// 58 of first gear but 3.9° for the 46 of fourth, which gives 104.6° and 105.4°.
	for (int i = 0; i < 4; ++i) gear[i] = MeshPhaseDriven(Lay, Wheel, WheelGearZ[i]);
	// MeshPhaseDriven needs the pitch of a full circle. The sector's pitch radius is 46 mm and the
	// 12-tooth gear's 58 − 46 = 12 mm, so a tooth takes 2 mm of diameter and 92 mm make 46 teeth.
	// Passing the sector's 13 teeth would turn it by 13.8° instead of 3.9°.
	constexpr int sectorFullTeeth = 46; // of the whole wheel that the sector is cut from
	// The kick shaft lies straight towards −x, so the gear gets 180° and the sector 180 + 180 +
	// 3.9 = 363.9°; the phases are not brought back below 360. Return spring, kick lever, its
	// rubber and its bolt take the sector's turn too, so that they keep their place relative to
	// it.
	const float kickGear = MeshPhaseDriver(Lay, KickAxis), sector = MeshPhaseDriven(Lay, KickAxis, sectorFullTeeth);

	// clang-format off
	const Row rows[] = {
		// id                         seat                           approach        turn      spin kind        mesh                          label
		{"m2_semialbero_volano",      onCrank,                       {0, 0, 90},   0,        0, "albero",      "M2_Semialbero_Volano",       "Semialbero lato volano (spalla, cono 19, M10)"},
		{"m2_semialbero_frizione",    onCrank,                       {0, 0, -90},  0,        0, "albero",      "M2_Semialbero_Frizione",     "Semialbero lato frizione (spalla, Ø17, Ø15, M12)"},
		{"m2_perno_manovella",        onCrank,                       {0, 0, 40},   0,        0, "albero",      "M2_Perno_Manovella",         "Perno di manovella Ø20 x 37,8"},
		{"m2_biella",                 Upright(0),                    {0, 60, 0},   0,        0, "albero",      "M2_Biella",                  "Biella interasse 97 a doppio T"},
		{"m2_gabbia_testa",           onCrank,                       {0, 0, 40},   0,        0, "piccolo",     "M2_Gabbia_Testa_Biella",     "Gabbia a rulli testa di biella 20x26x12"},
		{"m2_rasamento_biella_v",     At(Crank, 6),                  {0, 0, 30},   0,        0, "piccolo",     "M2_Rasamento_Biella",        "Rasamento in rame 0,8 lato volano"},
		{"m2_rasamento_biella_f",     At(Crank, -6.8f),              {0, 0, -30},  0,        0, "piccolo",     "M2_Rasamento_Biella",        "Rasamento in rame 0,8 lato frizione"},
		{"m2_cuscinetto_nu204",       onCrank,                       {0, 0, 60},   0,        0, "cuscinetto",  "M2_Cuscinetto_NU204",        "Cuscinetto a rulli NU204 20x47x14 lato volano"},
		{"m2_cuscinetto_6303",        onCrank,                       {0, 0, -60},  0,        0, "cuscinetto",  "M2_Cuscinetto_6303",         "Cuscinetto a sfere 6303 17x47x14 lato frizione"},
		{"m2_paraolio_volano",        onCrank,                       {0, 0, 60},   0,        0, "paraolio",    "M2_Paraolio_20x32x7",        "Paraolio di banco lato volano 20x32x7"},
		{"m2_seeger_6303",            onCrank,                       {0, 0, -50},  0,        0, "seeger",      "M2_Seeger_47",               "Seeger DIN 472 Ø47 del 6303"},
		{"m2_chiavetta_cono",         onCrank,                       {0, 30, 0},   0,        0, "piccolo",     "M2_Chiavetta_3x5",           "Chiavetta a disco 3x5 del cono volano"},
		{"m2_chiavetta_pignone",      onCrank,                       {0, 30, 0},   0,        0, "piccolo",     "M2_Chiavetta_3x3",           "Chiavetta a disco 3x3 del pignone"},
		{"m2_rasamento_pignone",      onCrank,                       {0, 0, -50},  0,        0, "piccolo",     "M2_Rasamento_Pignone",       "Rasamento 1,0 tra 6303 e pignone"},
		{"m2_pignone",                onCrank,                       {0, 0, -60},  pinion,   0, "ingranaggio", "M2_Pignone_24",              "Pignone primario 24 denti elicoidale sinistro"},
		{"m2_rondella_pignone",       onCrank,                       {0, 0, -40},  0,        0, "rondella",    "M2_Rondella_Pieghevole_M12", "Rondella pieghevole M12 pignone"},
		{"m2_dado_pignone",           onCrank,                       {0, 0, -40},  0,        4, "dado",        "M2_Dado_M12x125",            "Dado M12x1,25 pignone"},
		{"m2_multiplo",               onLay,                         {0, 0, 80},   cluster,  0, "albero",      "M2_Multiplo",                "Albero di Natale (multiplo) 10-14-18-22"},
		{"m2_cuscinetto_6200",        onLay,                         {0, 0, 60},   0,        0, "cuscinetto",  "M2_Cuscinetto_6200",         "Cuscinetto 6200 10x30x9 multiplo"},
		{"m2_cuscinetto_16005",       onLay,                         {0, 0, -60},  0,        0, "cuscinetto",  "M2_Cuscinetto_16005",        "Cuscinetto 16005 25x47x8 campana"},
		{"m2_paraolio_campana",       onLay,                         {0, 0, -60},  0,        0, "paraolio",    "M2_Paraolio_22_7x47x7",      "Paraolio 22,7x47x7 sul mozzo campana"},
		{"m2_campana",                onLay,                         {0, 0, -90},  0,        0, "grande",      "M2_Campana",                 "Campana frizione Ø110 con mozzo"},
		{"m2_corona",                 onLay,                         {0, 0, -80},  crown,    0, "ingranaggio", "M2_Corona_61",               "Corona primaria 61 denti elicoidale destra"},
		{"m2_piattello_parastrappi",  onLay,                         {0, 0, -70},  0,        0, "piccolo",     "M2_Piattello_Parastrappi",   "Piattello parastrappi interno"},
		{"m2_molla_parastrappi_1",    onLay,                         {0, 0, -70},  30,       0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.1"},
		{"m2_ribattino_1",            onLay,                         {0, 0, -70},  60,       0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.1"},
		{"m2_molla_parastrappi_2",    onLay,                         {0, 0, -70},  90,       0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.2"},
		{"m2_ribattino_2",            onLay,                         {0, 0, -70},  120,      0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.2"},
		{"m2_molla_parastrappi_3",    onLay,                         {0, 0, -70},  150,      0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.3"},
		{"m2_ribattino_3",            onLay,                         {0, 0, -70},  180,      0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.3"},
		{"m2_molla_parastrappi_4",    onLay,                         {0, 0, -70},  210,      0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.4"},
		{"m2_ribattino_4",            onLay,                         {0, 0, -70},  240,      0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.4"},
		{"m2_molla_parastrappi_5",    onLay,                         {0, 0, -70},  270,      0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.5"},
		{"m2_ribattino_5",            onLay,                         {0, 0, -70},  300,      0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.5"},
		{"m2_molla_parastrappi_6",    onLay,                         {0, 0, -70},  330,      0, "molla",       "M2_Molla_Parastrappi",       "Molla parastrappi n.6"},
		{"m2_ribattino_6",            onLay,                         {0, 0, -70},  360,      0, "piccolo",     "M2_Ribattino",               "Ribattino parastrappi n.6"},
		{"m2_seeger_25",              onLay,                         {0, 0, -40},  0,        0, "seeger",      "M2_Seeger_25",               "Seeger DIN 471 Ø25 mozzo campana"},
		{"m2_mozzetto",               onLay,                         {0, 0, -90},  0,        0, "grande",      "M2_Mozzetto_Frizione",       "Mozzetto frizione scanalato"},
		{"m2_chiavetta_frizione",     onLay,                         {0, 30, 0},   0,        0, "piccolo",     "M2_Chiavetta_3x3_Frizione",  "Chiavetta a disco 3x3 del mozzetto"},
		{"m2_disco_sughero_1",        At(Lay, PlateZ(0)),            {0, 0, -60},  0,        0, "disco",       "M2_Disco_Sughero",           "Disco in sughero n.1"},
		{"m2_disco_acciaio_1",        At(Lay, PlateZ(1)),            {0, 0, -65},  0,        0, "disco",       "M2_Disco_Acciaio",           "Disco condotto in acciaio n.1"},
		{"m2_disco_sughero_2",        At(Lay, PlateZ(2)),            {0, 0, -70},  0,        0, "disco",       "M2_Disco_Sughero",           "Disco in sughero n.2"},
		{"m2_disco_acciaio_2",        At(Lay, PlateZ(3)),            {0, 0, -75},  0,        0, "disco",       "M2_Disco_Acciaio",           "Disco condotto in acciaio n.2"},
		{"m2_disco_sughero_3",        At(Lay, PlateZ(4)),            {0, 0, -80},  0,        0, "disco",       "M2_Disco_Sughero",           "Disco in sughero n.3"},
		{"m2_disco_spingidisco",      At(Lay, PackZ1()),             {0, 0, -60},  0,        0, "disco",       "M2_Disco_Pressione",         "Disco di pressione"},
		{"m2_molla_frizione",         At(Lay, SpringZ0(), AgainstZ), {0, 0, -70},  0,        0, "molla",       "M2_Molla_Frizione",          "Molla centrale frizione"},
		{"m2_piattello_spingidisco",  onLay,                         {0, 0, -60},  0,        0, "piccolo",     "M2_Piattello_Spingidisco",   "Piattello spingidisco Ø72 con nottolino"},
		{"m2_rondella_frizione",      onLay,                         {0, 0, -40},  0,        0, "rondella",    "M2_Rondella_Pieghevole_M10", "Rondella pieghevole M10 frizione"},
		{"m2_dado_frizione",          onLay,                         {0, 0, -40},  cluster,  4, "dado",        "M2_Dado_M10x125",            "Dado frizione M10x1,25"},
		{"m2_ingranaggio_avviamento", onLay,                         {0, 0, 50},   kickGear, 0, "ingranaggio", "M2_Ingranaggio_Avviamento",  "Ingranaggio messa in moto 12 denti con innesto frontale"},
		{"m2_molla_conica",           At(Lay, KickTeethZ1),          {0, 0, 40},   0,        0, "molla",       "M2_Molla_Conica",            "Molla conica ingranaggio avviamento"},
		{"m2_asse_ruota",             onWheel,                       {0, 0, 90},   0,        0, "albero",      "M2_Asse_Ruota",              "Asse ruota scanalato con sedi marce"},
		{"m2_astuccio_ruota",         onWheel,                       {0, 0, 50},   0,        0, "cuscinetto",  "M2_Astuccio_16x22x12",       "Astuccio a rullini 16x22x12 asse ruota (lato destro)"},
		{"m2_rasamento_fisso",        At(Wheel, WheelFlangeZ1),      {0, 0, -30},  0,        0, "rasamento",   "M2_Rasamento_Fisso",         "Rasamento fisso 1,0"},
		{"m2_ingranaggio_1",          onWheel,                       {0, 0, 40},   gear[0],  0, "ingranaggio", "M2_Ingranaggio_1",           "1ª marcia 58 denti"},
		{"m2_ingranaggio_2",          onWheel,                       {0, 0, 50},   gear[1],  0, "ingranaggio", "M2_Ingranaggio_2",           "2ª marcia 54 denti"},
		{"m2_ingranaggio_3",          onWheel,                       {0, 0, 60},   gear[2],  0, "ingranaggio", "M2_Ingranaggio_3",           "3ª marcia 50 denti"},
		{"m2_ingranaggio_4",          onWheel,                       {0, 0, 70},   gear[3],  0, "ingranaggio", "M2_Ingranaggio_4",           "4ª marcia 46 denti"},
		{"m2_rasamento_calibrato",    At(Wheel, ShimCalZ0()),        {0, 0, 40},   0,        0, "rasamento",   "M2_Rasamento_Calibrato",     "Rasamento calibrato 1,15"},
		{"m2_seeger_34",              onWheel,                       {0, 0, 40},   0,        0, "seeger",      "M2_Seeger_34",               "Seeger DIN 471 Ø34 chiusura pacco marce"},
		{"m2_crociera",               onWheel,                       {0, 0, -60},  0,        0, "piccolo",     "M2_Crociera",                "Crociera cambio a 4 bracci"},
		{"m2_asta_selettore",         onWheel,                       {0, 0, 90},   0,        0, "albero",      "M2_Asta_Selettore",          "Asta selettore Ø11,8 (M7 sinistro)"},
		{"m2_scatola_selettore",      onWheel,                       {-60, 0, 0},  0,        0, "grande",      "M2_Scatola_Selettore",       "Scatola selettore sotto la camera cambio (lato destro)"},
		{"m2_bilanciere",             onWheel,                       {0, 0, 60},   0,        0, "piccolo",     "M2_Bilanciere",              "Bilanciere selettore con forcella sull'asta"},
		{"m2_molla_scatto",           onWheel,                       {-40, 0, 0},  0,        0, "molla",       "M2_Molla_Scatto",            "Molla di scatto selettore"},
		{"m2_sfera_scatto_1",         onWheel,                       {-40, 0, 0},  0,        0, "piccolo",     "M2_Sfera_Scatto",            "Sfera di scatto n.1"},
		{"m2_sfera_scatto_2",         secondBall,                    {-40, 0, 0},  0,        0, "piccolo",     "M2_Sfera_Scatto",            "Sfera di scatto n.2 (sede della molla)"},
		{"m2_cuscinetto_6204",        onWheel,                       {0, 0, -60},  0,        0, "cuscinetto",  "M2_Cuscinetto_6204",         "Cuscinetto ruota 6204-2RS 20x47x14 schermato (semicarter sinistro)"},
		{"m2_piatto_portaganasce",    onBrake,                       {0, 0, -80},  -90,      0, "grande",      "M2_Piatto_Portaganasce",     "Piatto portaganasce (fissato al braccio del semicarter sinistro)"},
		{"m2_ganascia_1",             onBrake,                       {0, 0, -80},  -90,      0, "freno",       "M2_Ganascia",                "Ganascia freno n.1"},
		{"m2_ganascia_2",             onBrake,                       {0, 0, -80},  90,       0, "freno",       "M2_Ganascia",                "Ganascia freno n.2"},
		{"m2_molla_ganasce_1",        onBrake,                       {0, 0, -80},  -90,      0, "molla",       "M2_Molla_Ganasce",           "Molla ganasce lato perno"},
		{"m2_molla_ganasce_2",        onBrake,                       {0, 0, -80},  90,       0, "molla",       "M2_Molla_Ganasce",           "Molla ganasce lato camma"},
		{"m2_tamburo",                onBrake,                       {0, 0, -110}, 0,        0, "grande",      "M2_Tamburo",                 "Tamburo freno posteriore alettato"},
		{"m2_dado_ruota",             onBrake,                       {0, 0, -50},  0,        4, "dado",        "M2_Dado_Ruota_M16",          "Dado centrale a corona M16x1,25"},
		{"m2_coppiglia",              onBrake,                       {0, 30, 0},   0,        0, "piccolo",     "M2_Coppiglia",               "Coppiglia dado ruota"},
		{"m2_settore",                onKick,                        {0, 0, 80},   sector,   0, "grande",      "M2_Settore_Avviamento",      "Settore avviamento 13 denti con alberino Ø16"},
		{"m2_oring_settore",          onKick,                        {0, 0, 60},   0,        0, "piccolo",     "M2_ORing_15x2_5",            "O-ring alberino settore 15x2,5"},
		{"m2_molla_richiamo",         onKick,                        {0, 0, 70},   sector,   0, "molla",       "M2_Molla_Richiamo",          "Molla di richiamo settore"},
		{"m2_pedivella",              onKick,                        {0, 0, 90},   sector,   0, "grande",      "M2_Pedivella",               "Pedivella messa in moto"},
		{"m2_gommino_pedivella",      onKick,                        {0, 0, 90},   sector,   0, "piccolo",     "M2_Gommino_Pedivella",       "Gommino pedivella"},
		{"m2_bullone_pedivella",      onKick,                        {0, 0, 90},   sector,   0, "bullone",     "M2_Bullone_Pedivella",       "Bullone di serraggio pedivella M6"},
		{"m2_guarnizione_carterino",  Upright(-81.1f),               {0, 0, -60},  0,        0, "guarnizione", "M2_Guarnizione_Carterino",   "Guarnizione carterino 0,40"},
		{"m2_carterino",              onLay,                         {0, 0, -100}, 0,        0, "grande",      "M2_Carterino_Frizione",      "Carterino frizione bombato"},
		{"m2_fungo",                  onLay,                         {0, 0, -50},  0,        0, "piccolo",     "M2_Fungo",                   "Fungo spingidisco in ottone Ø14,5 x 16"},
		{"m2_astuccio_leva",          onLay,                         {0, 40, 0},   0,        0, "cuscinetto",  "M2_Astuccio_14x12x7",        "Astuccio a rullini alberino leva 14x12x7"},
		{"m2_alberino_leva",          onLay,                         {0, 60, 0},   0,        0, "albero",      "M2_Alberino_Leva",           "Alberino leva frizione Ø12"},
		{"m2_oring_leva",             onLay,                         {0, 40, 0},   0,        0, "piccolo",     "M2_ORing_Leva",              "O-ring alberino leva"},
		{"m2_leva_frizione",          onLay,                         {0, 60, 0},   0,        0, "piccolo",     "M2_Leva_Frizione",           "Leva comando frizione esterna"},
		{"m2_molla_leva",             onLay,                         {0, 60, 0},   0,        0, "molla",       "M2_Molla_Leva",              "Molla di richiamo leva frizione"},
		{"m2_grower_carterino_1",     screw[0],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.1"},
		{"m2_vite_carterino_1",       screw[0],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.1"},
		{"m2_grower_carterino_2",     screw[1],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.2"},
		{"m2_vite_carterino_2",       screw[1],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.2"},
		{"m2_grower_carterino_3",     screw[2],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.3"},
		{"m2_vite_carterino_3",       screw[2],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.3"},
		{"m2_grower_carterino_4",     screw[3],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.4"},
		{"m2_vite_carterino_4",       screw[3],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.4"},
		{"m2_grower_carterino_5",     screw[4],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.5"},
		{"m2_vite_carterino_5",       screw[4],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.5"},
		{"m2_grower_carterino_6",     screw[5],                      {0, 0, -25},  0,        0, "grower",      "M2_Grower_M6",               "Grower M6 carterino n.6"},
		{"m2_vite_carterino_6",       screw[5],                      {0, 0, -35},  0,        6, "vite",        "M2_Vite_M6x20",              "Vite M6x20 carterino n.6"},
	};
	// clang-format on

	std::vector<M1Part> parts;
	parts.reserve(std::size(rows));
	// The rows hold views of string literals, which outlive the table, so no text dangles once it
	// goes out of scope.
	for (const Row& row : rows) parts.push_back(ToPart(row));
	return parts;
}

} // namespace Torvella::EngineModule2Spec
