/*
 * Builds the furniture, each piece by a function that fills an empty node. Fixed parts come from
 * constant tables of Block and Rod, which the Add functions turn into boxes and cylinders; what
 * repeats by a rule is made in loops. In all pieces y 0 is the floor and +z looks into the room,
 * with the wall behind -z. Heights in the tables are written out to fit one another, so a part
 * can't be moved without checking its neighbours.
 */
#include "visuals/room/department/props.h"

#include "engine/core/random.h"
#include "visuals/room/department/looks.h"
#include "visuals/room/department/shapes.h"

/// Furniture of boxes and cylinders, in metres.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

namespace {

/// A box, or a row of them: each stands a step further and is so much larger than the one before.
struct Block {
	std::string_view name;
	Vec3 centre, size;
	// A reference: the look has to outlive the block, as the constants in Mats do.
	const Mats::Look& look;
	int count = 1;
	// Both count from the first box, and growth spreads about the centre. The eighth wrench of the
	// tool chest is 0.16 + 7 * 0.02 = 0.3 long and its centre has dropped by 7 * 0.015, so the
	// tops sink by 5 mm from one to the next.
	Vec3 step{0}, growth{0};
};
// A cylinder about its centre, `length` along `axis`. It has no count, so repeated ones, such as
// the welding cart's wheels, are listed singly.
struct Rod {
	std::string_view name;
	Vec3 centre, axis;
	float length, radius;
	const Mats::Look& look;
};
constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// With the default count of 1 neither step nor growth has an effect; a count of 0 would draw
// nothing.
void Add(Node& prop, std::span<const Block> blocks) {
	for (const Block& block : blocks)
		for (int i = 0; i < block.count; ++i)
			Box(prop, block.name, block.centre + block.step * float(i), block.size + block.growth * float(i),
				block.look);
}
void Add(Node& prop, std::span<const Rod> rods) {
	for (const Rod& rod : rods) Cyl(prop, rod.name, rod.centre, rod.axis, rod.length, rod.radius, rod.look);
}
/// One at each corner.
void AddFeet(Node& prop, std::string_view name, Vec3 corner, Vec3 size, const Mats::Look& look) {
	for (const float x : {-corner.x, corner.x})
		for (const float z : {-corner.z, corner.z}) Box(prop, name, {x, corner.y, z}, size, look);
}

// clang-format off
constexpr Block ToolChestBlocks[] = {
	{"Corpo",             {0, 0.55f, 0},            {0.76f, 0.9f, 0.47f},      Mats::ToolRed},
	{"Piano",             {0, 1.015f, 0},           {0.78f, 0.03f, 0.49f},     Mats::Rubber},
	{"Cassetto",          {0, 0.16f, 0.236f},       {0.7f, 0.1f, 0.01f},       Mats::ToolRedDark,  7, {0, 0.115f, 0}},
	{"Maniglia",          {0, 0.19f, 0.25f},        {0.6f, 0.02f, 0.02f},      Mats::Alu,          7, {0, 0.115f, 0}},
	{"Chiave",            {-0.45f, 1.82f, -0.2f},   {0.018f, 0.16f, 0.006f},   Mats::Chrome,       8, {0.055f, -0.015f, 0}, {0, 0.02f, 0}},
	{"Cacciavite_manico", {0.02f, 1.92f, -0.195f},  {0.025f, 0.09f, 0.025f},   Mats::ToolRed,      3, {0.1f, 0, 0}},
	{"Cacciavite_manico", {0.07f, 1.92f, -0.195f},  {0.025f, 0.09f, 0.025f},   Mats::HandleYellow, 3, {0.1f, 0, 0}},
	{"Cacciavite_asta",   {0.02f, 1.8f, -0.2f},     {0.006f, 0.15f, 0.006f},   Mats::Chrome,       6, {0.05f, 0, 0}},
	{"Pinza_seeger",      {0.36f, 1.7f, -0.2f},     {0.022f, 0.17f, 0.01f},    Mats::ToolRedDark,  3, {0.06f, 0, 0}},
	{"Pinza_punte",       {0.36f, 1.6f, -0.2f},     {0.014f, 0.05f, 0.008f},   Mats::SteelGrey,    3, {0.06f, 0, 0}},
	{"Calibro_asta",      {-0.2f, 1.47f, -0.2f},    {0.3f, 0.02f, 0.006f},     Mats::Chrome},
	{"Calibro_becchi",    {-0.33f, 1.43f, -0.2f},   {0.02f, 0.07f, 0.006f},    Mats::Chrome},
};

// The two cylinders stand at x -0.12 and 0.02. Between their feet, which end at 0.64, and their
// heads, which begin at 0.79, Compressor puts the cooling fins at the same x, so both places must
// change together.
constexpr Block CompressorBlocks[] = {
	{"Piastra",           {0, 0.505f, 0},           {0.75f, 0.02f, 0.32f},     Mats::CompressorBlue},
	{"Basamento",         {-0.12f, 0.58f, -0.02f},  {0.12f, 0.12f, 0.12f},     Mats::CastGrey,     2, {0.14f, 0, 0}},
	{"Testata",           {-0.12f, 0.81f, -0.02f},  {0.11f, 0.04f, 0.11f},     Mats::Alu,          2, {0.14f, 0, 0}},
	{"Carter_cinghia",    {-0.27f, 0.66f, 0.05f},   {0.03f, 0.3f, 0.18f},      Mats::ToolRed},
};
// The tank's underside, 0.3 - 0.19 = 0.11, lies just above the tops of the feet at 0.1.
constexpr Rod CompressorRods[] = {
	{"Serbatoio",         {0, 0.3f, 0},             X, 1,     0.19f,  Mats::CompressorBlue},
	{"Motore",            {0.27f, 0.62f, 0.02f},    X, 0.22f, 0.08f,  Mats::CompressorBlue},
	{"Volano",            {-0.3f, 0.66f, -0.02f},   X, 0.04f, 0.13f,  Mats::CastGrey},
	{"Manometro",         {0.12f, 0.6f, 0.17f},     Z, 0.02f, 0.035f, Mats::Chrome},
	{"Manometro_2",       {0.2f, 0.6f, 0.17f},      Z, 0.02f, 0.035f, Mats::Chrome},
};

// The control panel is centred on the generator's front at 0.04 + 0.25 = 0.29, so it stands out by
// half its thickness. Flush with the front, the two faces would flicker.
constexpr Block TigBlocks[] = {
	{"Pianale",           {0, 0.14f, 0},            {0.6f, 0.03f, 0.5f},       Mats::SteelGrey},
	{"Montante",          {0, 0.55f, -0.24f},       {0.6f, 0.8f, 0.03f},       Mats::SteelGrey},
	{"Generatore",        {0, 0.6f, 0.04f},         {0.24f, 0.36f, 0.5f},      Mats::WelderBlue},
	{"Pannello_comandi",  {0, 0.64f, 0.29f},        {0.2f, 0.26f, 0.01f},      Mats::PlasticGrey},
	{"Riduttore",         {0.2f, 1.6f, -0.08f},     {0.06f, 0.06f, 0.1f},      Mats::Brass},
};
// The wheels' centres are as high as their radius, so they touch the floor. The gas bottle ends at
// 0.85 + 0.65 = 1.5, and its cap starts 1 cm lower, which leaves no gap.
constexpr Rod TigRods[] = {
	{"Ruota",             {-0.26f, 0.06f, -0.2f},   X, 0.04f, 0.06f,  Mats::Rubber},
	{"Ruota",             {-0.26f, 0.06f, 0.2f},    X, 0.04f, 0.06f,  Mats::Rubber},
	{"Ruota",             {0.26f, 0.06f, -0.2f},    X, 0.04f, 0.06f,  Mats::Rubber},
	{"Ruota",             {0.26f, 0.06f, 0.2f},     X, 0.04f, 0.06f,  Mats::Rubber},
	{"Bombola_argon",     {0.2f, 0.85f, -0.12f},    Y, 1.3f,  0.1f,   Mats::ArgonGrey},
	{"Ogiva",             {0.2f, 1.52f, -0.12f},    Y, 0.06f, 0.08f,  Mats::ArgonGrey},
	{"Torcia",            {-0.1f, 0.85f, 0.3f},     {0.3f, -1, 0.4f}, 0.25f, 0.015f, Mats::Rubber},
};

// Red and blue cans alternate: both rows step by 0.68 and start 0.34 apart. The caps step by 0.34,
// so one row of five serves them all. The cans' undersides at 1.13 match the third shelf's surface
// and must follow if Shelves changes.
constexpr Block TyreShelfBlocks[] = {
	{"Tanica",            {-0.7f, 1.29f, 0},        {0.22f, 0.32f, 0.3f},      Mats::CanRed,       3, {0.68f, 0, 0}},
	{"Tanica",            {-0.36f, 1.29f, 0},       {0.22f, 0.32f, 0.3f},      Mats::CanBlue,      2, {0.68f, 0, 0}},
	{"Tappo",             {-0.64f, 1.47f, 0.1f},    {0.05f, 0.04f, 0.05f},     Mats::HandleYellow, 5, {0.34f, 0, 0}},
};

// The vice is stacked without gaps: base 0.93 to 0.97, body to 1.09, jaws to 1.15. It starts just
// above the bench top that BenchVise adds, which ends at 0.925.
constexpr Block ViceBlocks[] = {
	{"Ripiano",           {0, 0.18f, 0},            {1.5f, 0.03f, 0.64f},      Mats::SteelGrey},
	{"Morsa_base",        {0.55f, 0.95f, 0.24f},    {0.16f, 0.04f, 0.2f},      Mats::CastBlue},
	{"Morsa_corpo",       {0.55f, 1.03f, 0.24f},    {0.12f, 0.12f, 0.22f},     Mats::CastBlue},
	{"Morsa_ganasce",     {0.55f, 1.12f, 0.31f},    {0.16f, 0.06f, 0.05f},     Mats::SteelGrey},
};
// The screw runs from z 0.33, inside the body, to 0.51, and the lever crosses it near its outer
// end.
constexpr Rod ViceRods[] = {
	{"Morsa_vite",        {0.55f, 1.03f, 0.42f},    Z, 0.18f, 0.012f, Mats::Chrome},
	{"Morsa_leva",        {0.55f, 1.03f, 0.5f},     X, 0.22f, 0.008f, Mats::Chrome},
};

// The head spans 1.35 to 1.65, so the column's top, 0.85 + 0.8, ends level with it.
constexpr Block DrillBlocks[] = {
	{"Base",              {0, 0.04f, 0},            {0.4f, 0.08f, 0.55f},      Mats::CastGrey},
	{"Tavola",            {0, 0.75f, 0.02f},        {0.3f, 0.03f, 0.3f},       Mats::CastGrey},
	{"Testa",             {0, 1.5f, -0.06f},        {0.25f, 0.3f, 0.42f},      Mats::MachineGreen},
};
// The column starts at 0.05, within the 0.08 of the base. The chuck ends 1 cm below the head and
// leaves over 0.4 m of room above the table.
constexpr Rod DrillRods[] = {
	{"Colonna",           {0, 0.85f, -0.18f},       Y, 1.6f,  0.04f,  Mats::Chrome},
	{"Motore",            {0, 1.62f, -0.32f},       Z, 0.22f, 0.09f,  Mats::MachineGreen},
	{"Mandrino",          {0, 1.27f, 0.06f},        Y, 0.14f, 0.025f, Mats::Chrome},
};

// Drum, basin and lid follow one another at 0.7 and 0.9. The lid stands upright on the basin's
// back edge, open, and leaves the grid uncovered.
constexpr Block WasherBlocks[] = {
	{"Fusto",             {0, 0.35f, 0},            {0.6f, 0.7f, 0.45f},       Mats::ToolRed},
	{"Vasca",             {0, 0.8f, 0.02f},         {0.9f, 0.2f, 0.6f},        Mats::ToolRed},
	{"Griglia",           {0, 0.9f, 0.02f},         {0.82f, 0.01f, 0.52f},     Mats::Galvanized},
	{"Coperchio",         {0, 1.15f, -0.27f},       {0.9f, 0.5f, 0.02f},       Mats::ToolRed},
};

// The air gun's top, at 1.07, takes in the last 2 cm of the hose, which ends at 1.05.
constexpr Block ReelBlocks[] = {
	{"Staffa",            {0, 2.2f, -0.1f},         {0.3f, 0.3f, 0.02f},       Mats::SteelGrey},
	{"Pistola_aria",      {0.1f, 1.02f, 0.08f},     {0.04f, 0.1f, 0.12f},      Mats::Chrome},
};
constexpr Rod ReelRods[] = {
	{"Tamburo",           {0, 2.2f, 0},             Z, 0.16f, 0.2f,   Mats::AirBlue},
	{"Tubo",              {0.1f, 1.6f, 0.08f},      Y, 1.1f,  0.012f, Mats::HoseYellow},
};
// clang-format on

constexpr float Shelves[] = {0.12f, 0.62f, 1.12f, 1.62f}; // heights of their middles
// Half a board's thickness. The surface of the lowest shelf is thus at 0.12 + 0.0125 = 0.1325, and
// things set on a shelf add half their own height to that.
constexpr float ShelfTop = 0.0125f;                       // above that

// Used by both shelves. The posts are 2 m high, and the boards, 1.84 wide, end level with their
// outer sides at 0.92.
void ShelfFrame(Node& prop) {
	AddFeet(prop, "Montante", {0.9f, 1, 0.25f}, {0.04f, 2, 0.04f}, Mats::Galvanized);
	for (const float height : Shelves)
		Box(prop, "Ripiano", {0, height, 0}, {1.84f, 2 * ShelfTop, 0.52f}, Mats::Galvanized);
}

} // namespace

void ToolChest(Node& prop) {
	AddFeet(prop, "Ruota", {0.33f, 0.05f, 0.19f}, {0.05f, 0.1f, 0.1f}, Mats::Rubber);
	// The last argument is 4 times the board's width and height, which keeps the pattern's
	// proportions. The board's front lies at -0.21, and the hanging tools in the table are set
	// just before it at about -0.2.
	Box(prop, "Pannello_forato", {0, 1.75f, -0.22f}, {1.1f, 0.9f, 0.02f}, Mats::Pegboard, {4.4f, 3.6f});
	Add(prop, ToolChestBlocks);
}

void Compressor(Node& prop) {
	AddFeet(prop, "Piede", {0.35f, 0.05f, 0.12f}, {0.06f, 0.1f, 0.06f}, Mats::Rubber);
	Add(prop, CompressorBlocks);
	Add(prop, CompressorRods);
	// Six fins, 8 mm thick and 22 mm apart, from 0.66 to 0.77. Alternate widths make the edge
	// uneven.
	for (const float x : {-0.12f, 0.02f})
		for (int fin = 0; fin < 6; ++fin)
			Box(prop, "Aletta", {x, 0.66f + 0.022f * float(fin), -0.02f}, {fin % 2 ? 0.14f : 0.13f, 0.008f, 0.13f},
				Mats::CastGrey);
}

void TigCart(Node& prop) {
	Add(prop, TigBlocks);
	Add(prop, TigRods);
}

void ShelfTyres(Node& prop) {
	// Ring is the radius to the middle of the tyre's section: half of a 10 inch rim, 0.127, plus
	// the section's radius, 0.0381 for 3 inches.
	constexpr float Ring = 0.1651f, Section = 0.0381f; // of a scooter's 3.00-10
	ShelfFrame(prop);
	// Ring + Section is the outer radius, so the tyres rest on the board. Standing 0.41 high, they
	// fit below the next one, which leaves 0.475.
	for (const float shelf : {Shelves[0], Shelves[1]})
		for (int i = 0; i < 4; ++i)
			Tyre(prop, {-0.6f + 0.4f * float(i), shelf + ShelfTop + Ring + Section, 0}, Ring, Section, Mats::Rubber);
	Add(prop, TyreShelfBlocks);
	for (int i = 0; i < 6; ++i)
		Cyl(prop, "Olio_2T", {-0.75f + 0.3f * float(i), Shelves[3] + 0.12f, 0}, Up, 0.22f, 0.06f,
			i % 2 ? Mats::HandleYellow : Mats::CanBlue);
}

void BenchVise(Node& prop) {
	// The legs reach 0.88 and so run 5 mm into the wooden top, whose underside is at 0.875.
	AddFeet(prop, "Gamba", {0.74f, 0.44f, 0.3f}, {0.06f, 0.88f, 0.06f}, Mats::SteelGrey);
	Box(prop, "Piano_legno", {0, 0.9f, 0}, {1.6f, 0.05f, 0.72f}, Mats::Wood, {2, 1});
	Add(prop, ViceBlocks);
	Add(prop, ViceRods);
}

void DrillPress(Node& prop) {
	Add(prop, DrillBlocks);
	Add(prop, DrillRods);
	// Three grips on a circle of 9 cm about the x axis, just outside the head's side at x 0.125.
	// The first is at z 0.02 + 0.09 = 0.11.
	for (const float turn : {0.f, 120.f, 240.f})
		Cyl(prop, "Leva", Vec3(0.16f, 1.45f, 0.02f) + Euler(turn, 0, 0) * Vec3(0, 0, 0.09f), Right, 0.02f, 0.008f,
			Mats::Chrome);
}

void PartsWasher(Node& prop) {
	Add(prop, WasherBlocks);
	// The tap leans forward and up, from before the lid out over the basin.
	Cyl(prop, "Rubinetto", {-0.25f, 1.05f, -0.15f}, {0, 0.6f, 1}, 0.3f, 0.01f, Mats::Galvanized);
}

void ShelfParts(Node& prop) {
	ShelfFrame(prop);
	Random random(5); // the same boxes at every start
	for (int shelf = 0; shelf < 4; ++shelf)
		for (int slot = 0; slot < 4; ++slot) {
			// At most 0.42 wide in slots of 0.44, so neighbours never meet, and at most 0.36 high
			// where 0.475 is free. Drawing the numbers in another order would change all the
			// boxes.
			const float width = 0.3f + 0.12f * random.NextFloat(), height = 0.18f + 0.18f * random.NextFloat();
			// White where shelf + slot is 0, 3 or 6, which is 6 of the 16 boxes; these run
			// slanting across the shelves.
			Box(prop, "Scatola_ricambi", {-0.66f + 0.44f * float(slot), Shelves[shelf] + ShelfTop + height / 2, 0},
				{width, height, 0.4f}, (shelf + slot) % 3 ? Mats::Cardboard : Mats::BoxWhite);
		}
}

void HoseReel(Node& prop) {
	Add(prop, ReelBlocks);
	Add(prop, ReelRods);
	// The turns are 26 mm apart and the hose is 24 mm thick, so they don't cut into one another.
	for (int i = 0; i < 6; ++i)
		Tyre(prop, {0, 2.2f, -0.05f + 0.026f * float(i)}, 0.13f, 0.012f, Mats::HoseYellow, Forward);
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
