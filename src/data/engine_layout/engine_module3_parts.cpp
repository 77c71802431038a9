/*
 * Turns two hand-written tables into the module's list of parts. One table holds parts modelled in
 * place, the other the racing clutch pack, whose plates share meshes and so need a position and a
 * rotation of their own. Parts() first works out the intake and manifold directions that some rows
 * use, then converts each row with the ToPart overload for its type and appends the pack after the
 * rest. The lookup, mesh names and new nodes in engine_module3.cpp all follow from this list, so a
 * part added here reaches them without further changes.
 */
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"

namespace Torvella::EngineModule3Spec {

namespace {

/// Most models are built in engine coordinates and sit at the origin.
struct Row {
	// The tables fill these fields by position, so their order must match the columns; two swapped
	// text fields would still compile. The id has to be unique, since Part() stops at the first
	// match. A node may recur for versions of one part, as "marmitta" does for three exhausts.
	// Node names can mislead: "volano" holds the flywheel's nut, while the flywheel itself is on
	// "volano_magnete".
	std::string_view id, node, mesh;
	// In engine axes, not the part's own. Rows for the exhaust flange use -x, away from the
	// cylinder, and those on the intake face follow its normal.
	Vec3 approachMm;
	// Whole turns for most screws and nuts, such as 4 for the flywheel nut; 0 for parts that are
	// pushed on without turning, and for the stator's screws too.
	float spinTurns;
	// The tag is one of the Var constants of the header, and rows that share a node need different
	// tags so that they do not show together. The label is Italian, like the captions of the shop.
	std::string_view variant, label;
};

// Sets neither position nor rotation, which keep the defaults of M1Part: the mesh already contains
// the place in the engine. A part that must be moved or turned needs a PackRow or fields added
// here.
M1Part ToPart(const Row& row) {
	M1Part part;
	part.id = row.id;
	part.node = row.node;
	part.mesh = row.mesh;
	part.label = row.label;
	part.approachMm = row.approachMm;
	part.spinTurns = row.spinTurns;
	// The same kind for the whole table, unlike the clutch pack, where each row names its own.
	part.kind = "modulo3";
	part.variant = row.variant;
	return part;
}

/// The racing clutch's pack sits on the layshaft, where the stock one does.
struct PackRow {
	// As in Row, the fields are filled by position. Several rows may name the same mesh, because z
	// tells them apart: four cork plates use one model and three steel plates another. The
	// pressure plate borrows its mesh from module 2.
	std::string_view id, node, mesh, kind;
	// Height along the layshaft in engine coordinates. The stack grows towards smaller z, away
	// from the flywheel.
	float z;
	float ownYDeg; // 90 = towards the flywheel, -90 = away from it
	// Only the z part of the approach is stored, as the plates slide along the shaft; negative
	// values lie on the side away from the flywheel.
	float approachZ;
	std::string_view label;
};

// Unlike the overload for Row, this one places the part: the row gives the height, the layshaft
// gives x and y.
M1Part ToPart(const PackRow& row) {
	M1Part part;
	part.id = row.id;
	part.node = row.node;
	part.mesh = row.mesh;
	part.label = row.label;
	part.posMm = {EngineModule2Spec::Lay.x, EngineModule2Spec::Lay.y, row.z};
	// The first angle alone is used. With 90 the model's own y axis points along +z, with -90
	// along -z, which is how the spring is turned against the plates.
	part.euler = {row.ownYDeg, 0, 0};
	part.approachMm = {0, 0, row.approachZ};
	part.kind = row.kind;
	// Fixed here instead of a table column, so the whole pack appears and disappears together with
	// the racing clutch. A row for any other version does not belong in the PackRow table.
	part.variant = VarClutchRacing;
	return part;
}

} // namespace

// Builds the list afresh at each call and returns it by value. Callers that keep a pointer to an
// entry must hold the vector as well, as Part() does with its static copy.
std::vector<M1Part> Parts() {
	// A unit vector, so the factors in the table are millimetres. At heading 180 - 38 = 142
	// degrees, intake * 30 is about (18.5, -23.6, 0).
	const Vec3 intake = IntakeNormal();
	Vec3 manifold;
	// Called for the direction alone; the end point it returns is dropped. This has to come before
	// the table, whose rows copy the value when they are initialised. The two bends turn the
	// heading from 142 to 97 and then to 122 degrees, so the carburettor's rows approach along the
	// manifold's last straight and not along the intake's normal.
	ManifoldEnd(manifold);

	// clang-format off
	const Row rows[] = {
		// id                             node                        mesh                            approach      spin variant       label
		{"m3_statore",                  "statore",                  "M3_Statore",                  {0, 0, 60},      0, "",           "Statore Ducati 6 poli (5 bobine + bobina AT, pick-up)"},
		{"m3_vite_statore_1",           "vite_statore_1",           "M3_Vite_Statore_1",           {0, 0, 25},      0, "",           "Vite M4 statore n.1"},
		{"m3_vite_statore_2",           "vite_statore_2",           "M3_Vite_Statore_2",           {0, 0, 25},      0, "",           "Vite M4 statore n.2"},
		{"m3_vite_statore_3",           "vite_statore_3",           "M3_Vite_Statore_3",           {0, 0, 25},      0, "",           "Vite M4 statore n.3"},
		{"m3_cavi_statore",             "cavi_statore",             "M3_Cavi_Statore",             {0, 0, 60},      0, "",           "Fascio cavi statore con passacavo"},
		{"m3_volano",                   "volano_magnete",           "M3_Volano",                   {0, 0, 90},      0, VarFlyStd,    "Volano magnete alettato Ø156 (6 magneti, 22 alette)"},
		{"m3_tappo_volano",             "tappo_volano",             "M3_Tappo_Volano",             {0, 0, 30},      0, "",           "Tappo in gomma finestra d'ispezione"},
		{"m3_grower_volano",            "grower_volano",            "M3_Grower_M10",               {0, 0, 30},      0, "",           "Rondella grower M10 volano"},
		{"m3_dado_volano",              "volano",                   "M3_Dado_Volano",              {0, 0, 40},      4, "",           "Dado volano M10x1,25"},
		{"m3_coprivolano",              "coprivolano",              "M3_Coprivolano",              {0, 0, 90},      0, "",           "Coprivolano in lamiera con griglia e chiocciola"},
		{"m3_vite_coprivolano_1",       "vite_coprivolano_1",       "M3_Vite_Coprivolano_1",       {0, 0, 30},      5, "",           "Vite M5 coprivolano n.1"},
		{"m3_vite_coprivolano_2",       "vite_coprivolano_2",       "M3_Vite_Coprivolano_2",       {0, 0, 30},      5, "",           "Vite M5 coprivolano n.2"},
		{"m3_vite_coprivolano_3",       "vite_coprivolano_3",       "M3_Vite_Coprivolano_3",       {0, 0, 30},      5, "",           "Vite M5 coprivolano n.3"},
		{"m3_vite_coprivolano_4",       "vite_coprivolano_4",       "M3_Vite_Coprivolano_4",       {0, 0, 30},      5, "",           "Vite M5 coprivolano n.4"},
		{"m3_prigioniero_collettore_1", "prigioniero_collettore_1", "M3_Prigioniero_Collettore_1", intake * 30.f,   0, "",           "Prigioniero M6 collettore n.1"},
		{"m3_prigioniero_collettore_2", "prigioniero_collettore_2", "M3_Prigioniero_Collettore_2", intake * 30.f,   0, "",           "Prigioniero M6 collettore n.2"},
		{"m3_guarnizione_collettore",   "guarnizione_collettore",   "M3_Guarnizione_Collettore",   intake * 30.f,   0, "",           "Guarnizione collettore 0,5"},
		{"m3_collettore",               "collettore",               "M3_Collettore",               intake * 60.f,   0, "",           "Collettore di aspirazione Ø19 a S"},
		{"m3_rondella_collettore_1",    "rondella_collettore_1",    "M3_Rondella_Collettore_1",    intake * 24.f,   0, "",           "Rondella M6 collettore n.1"},
		{"m3_dado_collettore_1",        "dado_collettore_1",        "M3_Dado_Collettore_1",        intake * 30.f,   4, "",           "Dado M6 collettore n.1"},
		{"m3_rondella_collettore_2",    "rondella_collettore_2",    "M3_Rondella_Collettore_2",    intake * 24.f,   0, "",           "Rondella M6 collettore n.2"},
		{"m3_dado_collettore_2",        "dado_collettore_2",        "M3_Dado_Collettore_2",        intake * 30.f,   4, "",           "Dado M6 collettore n.2"},
		{"m3_bocchettone",              "bocchettone",              "M3_Bocchettone",              manifold * 60.f, 0, "",           "Bocchettone Ø25 in alluminio"},
		{"m3_feltro",                   "feltro_carburatore",       "M3_Feltro",                   manifold * 60.f, 0, "",           "Anello di feltro di tenuta"},
		{"m3_carburatore",              "carburatore",              "M3_Carburatore",              manifold * 60.f, 0, "",           "Corpo carburatore Dell'Orta SHBC 19/19"},
		{"m3_fascetta",                 "fascetta_carburatore",     "M3_Fascetta",                 manifold * 60.f, 0, "",           "Fascetta Ø37 del carburatore"},
		{"m3_getto_minimo",             "getto_minimo",             "M3_Getto_Minimo",             {0, 0, -40},     0, "",           "Getto del minimo 45"},
		{"m3_getto_massimo",            "getto_massimo",            "M3_Getto_Massimo",            {0, 0, -40},     0, "",           "Getto del massimo 76"},
		{"m3_galleggiante",             "galleggiante",             "M3_Galleggiante",             {0, 0, -50},     0, "",           "Galleggiante doppio"},
		{"m3_vaschetta",                "vaschetta",                "M3_Vaschetta",                {0, 0, -60},     0, "",           "Vaschetta Ø54"},
		{"m3_vite_vaschetta_1",         "vite_vaschetta_1",         "M3_Vite_Vaschetta_1",         {0, 0, -30},     4, "",           "Vite M4 vaschetta n.1"},
		{"m3_vite_vaschetta_2",         "vite_vaschetta_2",         "M3_Vite_Vaschetta_2",         {0, 0, -30},     4, "",           "Vite M4 vaschetta n.2"},
		{"m3_spillo",                   "spillo",                   "M3_Spillo",                   {0, 0, 50},      0, "",           "Spillo conico"},
		{"m3_ghigliottina",             "ghigliottina",             "M3_Ghigliottina",             {0, 0, 60},      0, "",           "Valvola gas a ghigliottina"},
		{"m3_molla_ghigliottina",       "molla_ghigliottina",       "M3_Molla_Ghigliottina",       {0, 0, 60},      0, "",           "Molla della ghigliottina"},
		{"m3_coperchio_carburatore",    "coperchio_carburatore",    "M3_Coperchio_Carburatore",    {0, 0, 60},      0, "",           "Coperchio superiore del carburatore"},
		{"m3_filtro_aria",              "filtro_aria",              "M3_Filtro_Aria",              manifold * 60.f, 0, "",           "Filtro aria / airbox"},
		{"m3_scatola_bt",               "scatola_bt",               "M3_Scatola_BT",               {0, 0, 50},      0, "",           "Scatola derivazione bassa tensione"},
		{"m3_vite_bt",                  "vite_bt",                  "M3_Vite_BT",                  {0, 0, 30},      4, "",           "Vite M4x16 scatola BT"},
		{"m3_staffa_bobina",            "staffa_bobina",            "M3_Staffa_Bobina",            {0, 0, -50},     0, "",           "Staffa a L della bobina AT"},
		{"m3_bullone_staffa_1",         "bullone_staffa_1",         "M3_Bullone_Staffa_1",         {0, 0, -30},     4, "",           "Bullone M6x16 staffa bobina n.1"},
		{"m3_bullone_staffa_2",         "bullone_staffa_2",         "M3_Bullone_Staffa_2",         {0, 0, -30},     4, "",           "Bullone M6x16 staffa bobina n.2"},
		{"m3_bobina_at",                "bobina_at",                "M3_Bobina_AT",                {0, 0, -60},     0, "",           "Centralina/bobina alta tensione"},
		{"m3_pipetta",                  "impianto_elettrico",       "M3_Pipetta",                  {0, 60, 0},      0, "",           "Pipetta candela schermata a 90°"},
		{"m3_prigioniero_scarico_1",    "prigioniero_scarico_1",    "M3_Prigioniero_Scarico_1",    {-30, 0, 0},     5, "",           "Prigioniero M8x30 scarico n.1"},
		{"m3_prigioniero_scarico_2",    "prigioniero_scarico_2",    "M3_Prigioniero_Scarico_2",    {-30, 0, 0},     5, "",           "Prigioniero M8x30 scarico n.2"},
		{"m3_guarnizione_scarico",      "guarnizione_scarico",      "M3_Guarnizione_Scarico",      {-30, 0, 0},     0, "",           "Guarnizione flangia di scarico (foro 26,3, interasse 53,40)"},
		{"m3_marmitta_siluro",          "marmitta",                 "M3_Marmitta_Siluro",          {-60, 0, 0},     0, VarSiluro,    "Marmitta Siluro RU3 con collettore Ø32 e staffa saldata"},
		{"m3_marmitta_proma",           "marmitta",                 "M3_Marmitta_Proma",           {-60, 0, 0},     0, VarProma,     "Espansione Proma con collettore 28→32 e staffa saldata"},
		{"m3_marmitta_quattrini",       "marmitta",                 "M3_Marmitta_Quattrini",       {-60, 0, 0},     0, VarQuattrini, "Espansione Quattroni M1L / Falk con collettore 34→38 e staffa saldata"},
		{"m3_silenziatore_proma",       "silenziatore",             "M3_Silenziatore_Proma",       {0, -80, 0},     0, VarProma,     "Silenziatore Proma Ø50 x 160"},
		{"m3_silenziatore_quattrini",   "silenziatore",             "M3_Silenziatore_Quattrini",   {0, -80, 0},     0, VarQuattrini, "Silenziatore Quattroni Ø60 x 240"},
		{"m3_rondella_scarico_1",       "rondella_scarico_1",       "M3_Rondella_Scarico_1",       {-24, 0, 0},     0, "",           "Rondella M8 scarico n.1"},
		{"m3_dado_scarico_1",           "dado_scarico_1",           "M3_Dado_Scarico_1",           {-30, 0, 0},     5, "",           "Dado M8 scarico n.1"},
		{"m3_rondella_scarico_2",       "rondella_scarico_2",       "M3_Rondella_Scarico_2",       {-24, 0, 0},     0, "",           "Rondella M8 scarico n.2"},
		{"m3_dado_scarico_2",           "dado_scarico_2",           "M3_Dado_Scarico_2",           {-30, 0, 0},     5, "",           "Dado M8 scarico n.2"},
		{"m3_rondella_perno",           "rondella_perno",           "M3_Rondella_Perno",           {0, 0, -60},     0, "",           "Rondella M10 sotto la testa del bullone passante"},
		{"m3_bullone_perno",            "motore_punto1",            "M3_Bullone_Perno",            {0, 0, -220},    2, "",           "Bullone passante M10 del braccio oscillante"},
		{"m3_rondella_staffa_marmitta", "rondella_staffa_marmitta", "M3_Rondella_Staffa_Marmitta", {0, 0, 40},      0, "",           "Rondella M10 sulla staffa della marmitta"},
		{"m3_dado_staffa_marmitta",     "dado_staffa_marmitta",     "M3_Dado_Staffa_Marmitta",     {0, 0, 40},      4, "",           "Dado M10 della staffa marmitta (lato destro del perno)"},
		{"m3_cavo_at",                  "cavo_at",                  "M3_Cavo_AT",                  {0, 60, 0},      0, "",           "Cavo AT schermato Ø7 x 430"},
		{"m3_volano_racing",            "volano_magnete",           "M3_Volano_Racing",            {0, 0, 90},      0, VarFlyRacing, "Volano alleggerito racing 1,60 kg"},
	};
	// Plates go from the flywheel side outwards, cork first. Relative to PackZ0 they lie at 0,
	// -2.5, -3.5, -6, -7, -9.5 and -10.5 mm, and the last one, 2.5 thick, ends at -13, where
	// RacingPackZ1() puts the pressure plate. The approach grows by 5 mm a plate, from -60 to -90,
	// which keeps them apart and in order. The rows are written out, so a change to
	// RacingCorkPlates or RacingSteelPlates moves the pressure plate and spring but adds no plate;
	// the table must be changed with them.
	const PackRow racingPack[] = {
		// id                            node                 mesh                         kind     z                  own y approach label
		{"m3_disco_sughero_racing_1",    "pacco_frizione",    "M3_Disco_Sughero_Racing",   "disco", RacingPlateZ(0),    90, -60, "Disco sughero racing 2,5 n.1"},
		{"m3_disco_acciaio_racing_1",    "disco_acciaio_1",   "M3_Disco_Acciaio_Racing",   "disco", RacingPlateZ(1),    90, -65, "Disco acciaio racing 1,0 n.1"},
		{"m3_disco_sughero_racing_2",    "disco_sughero_2",   "M3_Disco_Sughero_Racing",   "disco", RacingPlateZ(2),    90, -70, "Disco sughero racing 2,5 n.2"},
		{"m3_disco_acciaio_racing_2",    "disco_acciaio_2",   "M3_Disco_Acciaio_Racing",   "disco", RacingPlateZ(3),    90, -75, "Disco acciaio racing 1,0 n.2"},
		{"m3_disco_sughero_racing_3",    "disco_sughero_3",   "M3_Disco_Sughero_Racing",   "disco", RacingPlateZ(4),    90, -80, "Disco sughero racing 2,5 n.3"},
		{"m3_disco_acciaio_racing_3",    "disco_acciaio_3",   "M3_Disco_Acciaio_Racing",   "disco", RacingPlateZ(5),    90, -85, "Disco acciaio racing 1,0 n.3"},
		{"m3_disco_sughero_racing_4",    "disco_sughero_4",   "M3_Disco_Sughero_Racing",   "disco", RacingPlateZ(6),    90, -90, "Disco sughero racing 2,5 n.4"},
		{"m3_disco_spingidisco_racing",  "disco_spingidisco", "M2_Disco_Pressione",        "disco", RacingPackZ1(),     90, -60, "Disco di pressione (kit 4 dischi)"},
		{"m3_molla_frizione_racing",     "molla_frizione",    "M3_Molla_Frizione_Racing",  "molla", RacingSpringZ0(),  -90, -70, "Molla frizione (kit 4 dischi)"},
	};
	// clang-format on

	std::vector<M1Part> parts;
	// Sized from the tables themselves, so new rows are counted without a number to update, and
	// the vector does not grow while it is filled.
	parts.reserve(std::size(rows) + std::size(racingPack));
	// Table order is kept because it is also the order in which parts are built and listed. That
	// is why a row's place matters even where its data does not depend on its neighbours.
	for (const Row& row : rows) parts.push_back(ToPart(row));
	// The pack comes last, so its plates follow one another in the list just as they do on the
	// shaft.
	for (const PackRow& row : racingPack) parts.push_back(ToPart(row));
	return parts;
}

} // namespace Torvella::EngineModule3Spec
