/*
 * Turns two constant tables into a disassembly manifest and, on the way, adds a model for each
 * screw to the shared item list. One table gives the removable parts with the parts that cover
 * them, the other the fasteners with rough positions. Each position is moved onto the surface of
 * an item that already exists, so the models of the parts have to be in that list before this
 * runs. The new items and the manifest refer to each other by name only, so both sides must spell
 * names alike.
 */
#include "scooter.h"

/// How the scooter comes apart: its removable parts, what covers them, and every screw with its place.
namespace Torvella::Models {

using Engine::Vec3;

// A cover listed here becomes an entry in depends_on, so it has to be the name of another row. An
// empty parent stands for the root. The parent is where the part hangs in the tree and says
// nothing about order: the rear wheel hangs on carter_sx and yet has to come off before it.
struct PartRow {
	const char* name; // without "ALD_"
	const char *system, *parent, *label;
	std::initializer_list<const char*> under; // parts that cover it
	double kg;
	int euro;
	bool wears;
};
// clang-format off
static const PartRow Parts[] = {
	{"sella",              "carrozzeria",  "",          "Sella",                     {},                                3.2,  85, false},
	{"serbatoio",          "alimentazione","",          "Serbatoio",                 {"sella"},                         2.1,  70, false},
	{"cofano_dx",          "carrozzeria",  "",          "Cofano motore",             {},                                0.9,  45, false},
	{"sportello_bauletto", "carrozzeria",  "",          "Sportello bauletto",        {},                                0.8,  40, false},
	{"cuffia_manubrio",    "sterzo",       "",          "Manubrio",                  {},                                3.6, 120, false},
	{"ruota_ant_mozzo",    "ruote",        "",          "Ruota anteriore",           {},                                5.4,  95, true},
	{"parafango_ant",      "carrozzeria",  "",          "Parafango anteriore",       {"ruota_ant_mozzo"},               1.6,  65, false},
	{"cavalletto",         "telaio",       "",          "Cavalletto",                {},                                1.4,  28, false},
	{"carter_sx",          "motore",       "",          "Blocco motore",             {"cofano_dx", "ruota_post_mozzo"}, 18.5,420, false},
	{"ruota_post_mozzo",   "ruote",        "carter_sx", "Ruota posteriore",          {},                                5.6,  95, true},
	{"collettore_scarico", "scarico",      "carter_sx", "Collettore di scarico",     {},                                0.6,  22, false},
	{"marmitta",           "scarico",      "carter_sx", "Marmitta",                  {},                                2.3,  60, true},
	{"terminale_scarico",  "scarico",      "carter_sx", "Terminale di scarico",      {},                                0.4,  15, false},
	{"filtro_aria",        "alimentazione","carter_sx", "Filtro aria",               {},                                0.3,  18, true},
	{"carburatore",        "alimentazione","carter_sx", "Carburatore",               {"filtro_aria"},                   0.7,  75, false},
	{"cuffia_cilindro",    "motore",       "carter_sx", "Cuffia del cilindro",       {},                                0.3,  16, false},
	{"testa",              "motore",       "carter_sx", "Testata",                   {"cuffia_cilindro"},               0.6,  48, false},
	{"cilindro",           "motore",       "carter_sx", "Cilindro",                  {"testa", "collettore_scarico"},   2.2, 110, true},
	{"pistone",            "motore",       "carter_sx", "Pistone",                   {"cilindro"},                      0.2,  38, true},
	{"coperchio_volano",   "motore",       "carter_sx", "Coprivolano",               {},                                0.4,  20, false},
	{"volano",             "accensione",   "carter_sx", "Volano",                    {"coperchio_volano"},              2.4,  90, false},
};

// The values index the tool and sign tables in AddFastenings, so the order here and there must
// agree. Vite alone gets a slotted head, a "__vite_0" name and a tool without a size.
enum class Kind { Vite, Dado, Bullone };
struct FastenerRow {
	const char* holds; // without "ALD_"
	const char* on;    // node that it stands on; null = the part itself. It stands beside it in the tree
	Kind kind;
	int thread;        // M…
	double length, torque; // mm, Nm
	// Must have length 1, because it is multiplied by distances in mm for the head and for the
	// axis node.
	Point3 towards;    // from where a screwdriver or spanner comes
	std::initializer_list<Point3> places; // mm; along `towards` only roughly: they are put on the part's surface
	const char* surface = nullptr; // or on that of this node, also without "ALD_"
};
// A door screw's point lies in the side view: its x is the scooter's z, its y the height. The
// given x, 200 or -200, only picks the side to start from.
static constexpr Point3 OnDoor(double x, int screw) { return {x, DoorScrews[screw].y, DoorScrews[screw].x}; }
// Order matters within a carrier, since numbers are given out as rows are read: the mudguard's
// first row takes 01 and 02, its second 03. The cylinder and the piston have no row, so nothing
// but the parts over them holds them in the manifest.
static const FastenerRow Fasteners[] = {
	{"sella",              nullptr, Kind::Vite,    6,  20,  8, { 0, 0,-1}, {{-24, 714, -76}, {24, 714, -76}}},
	{"serbatoio",          nullptr, Kind::Vite,    6,  18,  8, { 0, 1, 0}, {{-50, 697, 92}, {50, 697, 92}, {-50, 697, 378}, {50, 697, 378}}, "serbatoio_telaio"},
	{"cofano_dx",          nullptr, Kind::Vite,    5,  14,  5, { 1, 0, 0}, {OnDoor(200, 0), OnDoor(200, 1)}},
	{"sportello_bauletto", nullptr, Kind::Vite,    5,  14,  5, {-1, 0, 0}, {OnDoor(-200, 0), OnDoor(-200, 1)}},
	{"cuffia_manubrio",    nullptr, Kind::Bullone, 10, 55, 42, { 1, 0, 0}, {{44, 910, 955}}},
	{"ruota_ant_mozzo",    nullptr, Kind::Dado,    12, 20, 60, { 1, 0, 0}, {{68, 203.2, 1180}}},
	{"parafango_ant",      nullptr, Kind::Vite,    6,  16,  8, { 1, 0, 0}, {{95, 352, 1120}, {95, 352, 1240}}},
	{"parafango_ant",      nullptr, Kind::Vite,    6,  16,  8, {-1, 0, 0}, {{-95, 352, 1180}}},
	{"cavalletto",         nullptr, Kind::Bullone, 8,  30, 23, { 0, 0, 1}, {{-40, 226, 472}, {40, 226, 472}}},
	{"ruota_post_mozzo",   nullptr, Kind::Dado,    14, 22, 90, {-1, 0, 0}, {{-24, 203.2, 0}}},
	{"collettore_scarico", nullptr, Kind::Dado,    8,  20, 18, { 0,-1, 0}, {{93.3, 143, 245}, {146.7, 143, 245}}},
	{"marmitta",           nullptr, Kind::Bullone, 8,  25, 22, { 0, 1, 0}, {{-118, 226, 290}, {-118, 226, 374}}},
	{"terminale_scarico",  nullptr, Kind::Vite,    6,  20,  8, { 0, 1, 0}, {{-142, 176, 205}}},
	{"filtro_aria",        nullptr, Kind::Vite,    5,  30,  4, { 1, 0, 0}, {{160, 492, -44}, {160, 458, -12}}},
	{"carburatore",        nullptr, Kind::Bullone, 6,  28,  9, { 1, 0, 0}, {{170, 396, 24}}},
	{"cuffia_cilindro",    nullptr, Kind::Vite,    6,  14,  8, { 1, 0, 0}, {{190, 245, 296}, {190, 180, 296}}},
	{"testa",              nullptr, Kind::Dado,    7,  14, 17, { 0, 0, 1}, {{92, 184.4, 340}, {143, 184.4, 340}, {92, 240.4, 340}, {143, 240.4, 340}}},
	{"coperchio_volano",   nullptr, Kind::Vite,    6,  16,  8, { 1, 0, 0}, {{190, 283, 178}, {190, 280, 90}, {190, 133, 116}, {190, 142, 178}}},
	{"volano",             nullptr, Kind::Dado,    10, 12, 62, { 1, 0, 0}, {{190, 212.4, 137.6}}},
	{"carter_sx",      "braccio_motore",     Kind::Bullone, 10, 190, 42, {1, 0, 0}, {{158, 311, 317}}},
	{"carter_sx",      "ammortizzatore_post", Kind::Bullone, 10, 45, 27, {1, 0, 0}, {{81, 520, -20}, {81, 250, -30}}},
};
// clang-format on

static std::string Ald(std::string_view name) { return "ALD_" + std::string(name); }

/// A slotted screw's head or a hexagon with its washer, standing on `at`.
static void Shape(Item& item, const FastenerRow& row, Point3 at) {
	const double d = row.thread;
	// Only the washer's rim and top are drawn, as its underside lies on the part. For M6 that is a
	// radius of 6.3 mm, with the top running in to 3 mm. The head then starts 1.2 mm up, on that
	// top.
	item.Add(Look::Steel, Turned({{d * 1.05, 0}, {d * 1.05, 1.2}, {d * 0.5, 1.2}}, at, row.towards, 10));
	if (row.kind != Kind::Vite) {
		item.Add(Look::Steel, Hexagon(at + row.towards * 1.2, row.towards, d <= 8 ? d + 4 : d * 1.6, d * 0.7));
		return;
	}
	AddScrewHead(item, Look::Steel, at + row.towards * 1.2, row.towards, 1.7 * d);
}

// Parts go into the manifest first, because each screw made afterwards writes its name back into
// the part it holds.
DManifest AddFastenings() {
	DManifest manifest;
	for (const PartRow& row : Parts) {
		// The parent is tested by its first character, so a row needs an empty string there and
		// not null.
		DPart part{Ald(row.name), row.system, *row.parent ? Ald(row.parent) : std::string(DisassemblyLogic::RootName),
				   row.label,     {},         row.kg,
				   row.euro,      row.wears,  {}};
		for (const char* cover : row.under) part.depends_on.push_back(Ald(cover));
		manifest.parts.push_back(std::move(part));
	}
	constexpr std::string_view Tools[] = {"Cacciavite", "Chiave a bussola", "Chiave a bussola"},
							   Signs[] = {"vite", "dado", "bullone"};
	for (const FastenerRow& row : Fasteners)
		for (const Point3 place : row.places) {
			const std::string carrier = Ald(row.on ? row.on : row.holds);
			int number = 1;
			const auto name = [&] {
				return carrier + (row.kind == Kind::Vite ? "__vite_0" : "__hex_0") + std::to_string(number);
			};
			// The lambda reads number afresh on each pass, so this stops at the first free name.
			// Looking through all items lets rows with the same carrier go on counting: both bolts
			// on ammortizzatore_post come out as 01 and 02.
			while (std::any_of(Items().begin(), Items().end(), [&](const Item& item) { return item.name == name(); }))
				++number;
			// A separate surface changes only where the screw lands; its name and parent still
			// come from the carrier. The tank's screws thus sit on serbatoio_telaio but are named
			// after the tank.
			const Point3 at =
				Touch(row.surface ? Find(Ald(row.surface)) : Find(carrier), place, row.towards, 0.9 * row.thread);
			// The reference is still used after the next NewItem, so the item list must not move
			// its elements when it grows.
			Item& screw = NewItem(name(), Find(carrier).parent, at);
			Shape(screw, row, at);
			// A node without a shape, 25 mm out on the side the tool comes from. Together with the
			// screw's own place it gives the line along which the screw turns out.
			NewItem(screw.name + "__asse", screw.name, at + row.towards * 25.0);

			// Spanner size in mm: M7 gives 11, M8 gives 12, M10 gives 17, M12 gives 19 and
			// anything larger 22.
			const double size = row.thread <= 8 ? row.thread + 4 : row.thread == 10 ? 17 : row.thread == 12 ? 19 : 22;
			std::string tool(Tools[size_t(row.kind)]);
			if (row.kind != Kind::Vite) tool += " da " + std::to_string(int(size));
			manifest.fasteners.push_back({screw.name, Ald(row.holds), std::string(Signs[size_t(row.kind)]),
										  "M" + std::to_string(row.thread), tool, row.length, row.torque});
			// Matched by the part held, not by the carrier: the bolt on braccio_motore is listed
			// under carter_sx. A name without a row in Parts would leave its screw in no part's
			// list.
			for (DPart& part : manifest.parts)
				if (part.name == Ald(row.holds)) part.fasteners.push_back(screw.name);
		}
	return manifest;
}

} // namespace Torvella::Models
