#include "room.h"

/// The large, calm things along the walls. Each is drawn with its back at z 0 and its front towards +z.
namespace Torvella::Models {

namespace {

constexpr Colour Beech{1, 0.95f, 0.86f}, Deal{1, 1, 0.95f}, Terracotta{0.74f, 0.42f, 0.28f};

// Small things

void AddPull(const Group& on, Point3 from, Point3 to) {
	constexpr Point3 Out{0, 0, 26};
	const Point3 in = (to - from) * 0.08;
	on.Add(Surface::Sheet, Hose({from, from + in + Out, to - in + Out, to}, 12, 5), Ivory);
}

void AddTin(const Group& on, Point3 at, double radius, double height, Colour colour) {
	on.Add(Surface::Sheet,
		   Turned({{radius, 0}, {radius, height}, {radius - 5, height - 4}, {0, height - 4}}, at, {0, 1, 0}, 12),
		   colour);
	on.Add(Surface::Sheet, Turned({{radius + 0.6, height * 0.3}, {radius + 0.6, height * 0.7}}, at, {0, 1, 0}, 12),
		   Ivory);
}

/// Of slats, its middle at the origin.
void AddCrate(const Group& crate, Point3 size) {
	const double x = size.x / 2, z = size.z / 2, slat = size.y / 3;
	crate.Add(Surface::Wood, SoftBox({-x + 12, 0, -z + 12}, {x - 12, size.y - 20, z - 12}, 0), Deal * 0.5f);
	for (int i = 0; i < 3; ++i)
		crate.Add(Surface::Wood, SoftBox({-x, i * slat + 8, -z}, {x, (i + 1) * slat - 6, z}, 4),
				  Deal * (1 - 0.06f * float(i % 2)));
	for (const double side : {-x - 8, x - 52})
		crate.Add(Surface::Wood, SoftBox({side, 0, -z - 14}, {side + 60, size.y + 8, z + 14}, 4), Deal * 0.9f);
}

/// With rolled hoops and a pale band between them.
void AddDrum(const Group& on, Point3 at, double radius, double height, Colour colour) {
	const auto turn = [&](const std::vector<Point2>& profile, Colour paint) {
		on.Add(Surface::Sheet, Turned(profile, at, {0, 1, 0}, 20), paint);
	};
	const double r = radius, low = height / 3, high = 2 * height / 3;
	constexpr Colour Rust{0.33f, 0.22f, 0.16f}, Oily{0.13f, 0.10f, 0.07f};
	turn({{r + 5, 0}, {r + 5, 16}, {r, 22}}, Rust);
	turn({{r, 22}, {r, low - 36}, {r + 10, low - 18}, {r, low}}, colour);
	turn({{r, low}, {r, high}}, Ivory);
	turn({{r, high}, {r + 10, high + 18}, {r, high + 36}, {r, height - 16}}, colour);
	turn({{r, height - 16}, {r + 5, height}, {r - 8, height}, {r - 10, height - 18}}, Rust * 1.3f);
	turn({{r - 10, height - 18}, {0, height - 18}}, colour * 0.8f);
	const Outline spilt =
		Circle(float(r), {float(r * 0.38), 0}, 12) + Circle(float(r * 0.6), Vec2(-r * 0.05, r * 0.4), 10);
	on.Add(Surface::Sheet, Laid(Cutout(spilt), at + Point3{0, height - 17, 0}, 180), Oily);
	on.Add(Surface::Sheet, Bent(Lettering("OLIO 2T", r * 0.3, 0.2), r + 2, at + Point3{0, height / 2 - r * 0.15, 0}),
		   Ink);
	on.Add(Surface::Sheet, Hexagon(at + Point3{r * 0.55, height - 18, 0}, {0, 1, 0}, 56, 16), Slate);
}

/// A geranium that somebody remembers to water.
void AddPlant(const Group& on, Point3 at) {
	on.Add(Surface::Sheet,
		   Turned({{52, 0}, {74, 112}, {82, 114}, {82, 136}, {70, 136}, {68, 120}, {0, 120}}, at, {0, 1, 0}, 12),
		   Terracotta);
	constexpr int Leaves = 34;
	for (int i = 0; i < Leaves; ++i) {
		const double up = (i + 0.5) / Leaves, turn = i * 2.4, out = std::sqrt(1 - up * up);
		const Point3 way{out * std::cos(turn), up, out * std::sin(turn)};
		const bool flower = i > 14 && i % 4 == 1;
		on.Add(Surface::Sheet,
			   Turned({{0, -6}, {flower ? 28 : 42, 0}, {0, flower ? 22 : 6}},
					  at + Point3{0, 140, 0} + way * (flower ? 175. : 105. + i % 3 * 18), way + Point3{0, 0.7, 0}, 6),
			   flower ? Colour{0.85f, 0.16f, 0.12f} : Colour{0.33f, 0.5f, 0.24f} * (0.8f + 0.1f * float(i % 4)));
	}
}

// Furniture

/// Steel cupboards under a beech top, a drawer above each door.
void AddSideboard(const Group& board, int doors, Colour paint) {
	constexpr double Door = 460, Deep = 430, Plinth = 90, Top = 850, Drawer = 150;
	const double half = doors * Door / 2;
	board.Add(Surface::Sheet, SoftBox({-half + 20, 0, 0}, {half - 20, Plinth, Deep - 50}, 0), Slate);
	board.Add(Surface::Sheet, SoftBox({-half - 10, Plinth, 0}, {half + 10, Top, Deep}, 6), paint * 0.8f);
	board.Add(Surface::Wood, SoftBox({-half - 30, Top, 0}, {half + 30, Top + 42, Deep + 36}, 7), Beech);
	for (int i = 0; i < doors; ++i) {
		const double left = -half + i * Door, right = left + Door, face = Deep + 18,
					 pull = i % 2 ? left + 50 : right - 50;
		board.Add(Surface::Sheet, SoftBox({left + 5, Plinth + 12, Deep - 10}, {right - 5, Top - Drawer - 16, face}, 8),
				  paint);
		board.Add(Surface::Sheet, SoftBox({left + 5, Top - Drawer - 6, Deep - 10}, {right - 5, Top - 12, face}, 8),
				  paint);
		AddPull(board, {pull, 500, face}, {pull, 620, face});
		AddPull(board, {left + 170, Top - 85, face}, {right - 170, Top - 85, face});
	}
}

/// The backdrop of the engine on its stand: plain below, and what there is to see well above it.
void AddEngineCorner() {
	Item& item = Shared("G_scaffale_credenza");
	const Group board{item, {0, 0, RoomBack + 20}};
	AddSideboard(board, 6, {0.56f, 0.66f, 0.72f});
	constexpr double Top = 892;
	double x = 1330;
	for (const Colour cover : {Oxide, Oxide, Ivory, Blue, Ochre}) { // manuals
		board.Add(Surface::Sheet, SoftBox({x - 44, Top, 50}, {x, Top + 240 + 40 * cover.r, 250}, 4), cover);
		x -= 47;
	}
	AddTin(board, {900, Top, 190}, 52, 150, Ochre);
	AddTin(board, {780, Top, 160}, 52, 150, Ochre);
	AddTin(board, {-260, Top, 170}, 85, 180, Oxide);
	AddTin(board, {-430, Top, 230}, 45, 110, Blue);
	AddCrate(board.Within({-980, Top, 220}, 4), {480, 210, 300});
	AddPlant(board, {850, 1402, -50});
}

void AddLockers() {
	const Group lockers{Shared("G_scaffale_armadi"), {6020, 0, RoomBack + 20}};
	constexpr double Door = 400, Deep = 480, High = 1880, Half = 1.5 * Door;
	lockers.Add(Surface::Sheet, SoftBox({-Half + 20, 0, 0}, {Half - 20, 100, Deep - 40}, 0), Slate);
	lockers.Add(Surface::Sheet, SoftBox({-Half - 14, 100, 0}, {Half + 14, High, Deep}, 10), Petrol * 0.85f);
	for (double left = -Half; left < Half; left += Door) {
		lockers.Add(Surface::Sheet, SoftBox({left + 8, 125, Deep - 10}, {left + Door - 8, High - 25, Deep + 16}, 8),
					Petrol);
		for (const double y : {260., 300., 340., 1620., 1660., 1700.}) // louvres
			lockers.Add(Surface::Sheet, SoftBox({left + 110, y, Deep}, {left + Door - 110, y + 12, Deep + 19}, 0),
						Slate * 0.6f);
		AddPull(lockers, {left + 55, 960, Deep + 16}, {left + 55, 1090, Deep + 16});
	}
	AddDrum(lockers, {-1385, 0, 330}, 190, 620, Oxide);
	AddDrum(lockers, {-860, 0, 480}, 190, 620, Ochre);
}

void AddPallet(const Group& pallet) {
	for (const double x : {-560., 0., 560.})
		pallet.Add(Surface::Wood, SoftBox({x - 45, 0, -400}, {x + 45, 100, 400}, 0), Deal * 0.8f);
	for (double z = -400; z < 400; z += 172)
		pallet.Add(Surface::Wood, SoftBox({-620, 100, z}, {620, 122, z + 112}, 0), Deal);
}

/// Two rails on brackets, with tyres standing in them.
void AddTyreRack(const Group& rack) {
	for (const double y : {620., 1250.}) {
		for (const double z : {110., 340.})
			rack.Add(Surface::Sheet, SoftBox({-560, y - 30, z - 20}, {560, y + 22, z + 20}, 4), Ivory);
		for (int i = 0; i < (y > 1000 ? 3 : 4); ++i)
			rack.Add(Surface::Rubber, Tyre({-480 + i * 125. + i / 3 * 260, y + 178, 225}, {1, 0.08 * (i % 3 - 1), 0}));
	}
	for (const double x : {-560., 560.})
		for (const double z : {110., 340.})
			rack.Add(Surface::Sheet, SoftBox({x - 18, 0, z - 18}, {x + 18, 1720, z + 18}, 4), Oxide);
}

/// A customer's scooter under a dust sheet, its front towards +z.
void AddCovered(const Group& scooter, Colour colour) {
	// Along it: z, how high the sheet lies, half its width there and at the hem.
	// clang-format off
	static constexpr glm::dvec4 Ribs[] = {
		{-860, 300, 10, 20},  {-800, 560, 90, 170},  {-660, 760, 120, 270}, {-400, 800, 140, 300}, {-100, 830, 130, 290},
		{130, 900, 170, 280}, {300, 975, 260, 300},  {430, 1030, 340, 320}, {550, 1010, 300, 300}, {650, 680, 130, 240},
		{830, 470, 80, 140},  {900, 300, 10, 20}};
	// clang-format on
	static constexpr int Last = int(std::size(Ribs)) - 1;
	const auto at = [](double u, double v) {
		const int i = std::clamp(int(v * Last), 0, Last - 1);
		const double t = v * Last - i;
		const glm::dvec4 a = Ribs[std::max(i - 1, 0)], b = Ribs[i], c = Ribs[i + 1], d = Ribs[std::min(i + 2, Last)];
		const glm::dvec4 rib = b + 0.5 * t * (c - a + t * (2. * a - 5. * b + 4. * c - d + t * (3. * (b - c) + d - a)));
		// Over the top in the first third of each side, then down in folds that deepen towards the hem.
		const double side = u < 0.5 ? -1 : 1, way = std::abs(2 * u - 1), over = std::min(way * 3, 1.) * Engine::Pi / 2,
					 down = std::max(way * 1.5 - 0.5, 0.), hem = 190 + 30 * std::sin(v * 11 + side);
		// Cloth hangs in round ridges with sharp valleys between them, which fan out from the handlebar.
		const double fan = v + 0.16 * down * (0.62 - v) * 2 + 0.02 * std::sin(v * 19 + side);
		const double fold = 2 * std::abs(std::sin(fan * 27 + side)) - 1 + 0.5 * std::sin(v * 23 - down * 3);
		const double half =
			glm::mix(rib.z * std::sin(over), rib.w, std::pow(down, 0.7)) + 0.15 * rib.w * std::sqrt(down) * fold;
		return Point3{side * half, glm::mix(rib.y - 60 * (1 - std::cos(over)), hem + 16 * fold, down), rib.x};
	};
	// A stripe runs along its back, and a dark binding round its hem.
	const auto strip = [&](double from, double to, int across, Colour tint) {
		scooter.Add(Surface::Paper, Cloth(across, 60, [&](double u, double v) { return at(glm::mix(from, to, u), v); }),
					tint);
	};
	constexpr double Hem = 0.035, Stripe = 0.04;
	strip(0, Hem, 1, Blue * 1.3f);
	strip(Hem, 0.5 - Stripe, 5, colour);
	strip(0.5 - Stripe, 0.5 + Stripe, 1, Blue * 1.3f);
	strip(0.5 + Stripe, 1 - Hem, 5, colour);
	strip(1 - Hem, 1, 1, Blue * 1.3f);
	for (const double z : {-560., 640.}) {
		scooter.Add(Surface::Rubber, Tyre({-38, 201, z}, {1, 0, 0}));
		scooter.Add(Surface::Paper, Turned({{0, 0}, {130, 12}, {130, 52}, {0, 64}}, {-32, 201, z}, {1, 0, 0}, 12),
					White);
	}
	for (const double side : {-1., 1.})
		scooter.Add(Surface::Rubber, Hose({{side * 110, 260, 60}, {side * 190, 8, 130}}, 20, 5));
}

void AddLeftSide() {
	Item& item = Shared("G_scaffale_sinistro");
	AddTyreRack({item, {-6020, 0, RoomBack + 20}});
	const Group board{item, {-RoomX + 20, 0, 0}, 90};
	AddSideboard(board, 5, Ivory);
	AddCrate(board.Within({620, 892, 220}, -5), {520, 260, 320});
	AddTin(board, {-500, 892, 200}, 90, 200, Petrol);
	AddTin(board, {-720, 892, 230}, 60, 140, Oxide);
	const Group pallet{item, {-6150, 0, 3300}, 86};
	AddPallet(pallet);
	AddCrate(pallet.Within({-250, 122, 0}), {640, 520, 700});
	AddCrate(pallet.Within({-220, 650, 0}, 8), {520, 380, 520});
	AddCovered({Shared("G_gomma_telo_sinistro"), {-5150, 0, -3150}, -38}, {0.74f, 0.70f, 0.60f});
}

void AddRightSide() {
	const Group pallet{Shared("G_scaffale_destro"), {6230, 0, 2250}, 92};
	AddPallet(pallet);
	AddDrum(pallet, {-305, 122, 0}, 285, 880, Oxide);
	AddDrum(pallet, {305, 122, 20}, 285, 880, Blue);
	AddCovered({Shared("G_gomma_telo_destro"), {5350, 0, -1150}, -62}, {0.72f, 0.70f, 0.64f});
}

/// Boards keep the cold of the floor from whoever stands at the bench.
void AddDuckboard() {
	const Group boards{Shared("G_pedana"), {BenchTop.x + 20, 0, -3860}, 1};
	for (const double x : {-780., 0., 780.})
		boards.Add(Surface::Wood, SoftBox({x - 30, 0, -280}, {x + 30, 24, 280}, 0), Deal * 0.6f);
	for (int i = 0; i < 6; ++i)
		boards.Add(Surface::Wood, SoftBox({-900, 24, -285. + i * 98}, {900, 44, -205. + i * 98}, 4),
				   Deal * (0.95f - 0.06f * float(i % 3)));
}

/// What the carrier left inside the gate this morning.
void AddDelivery() {
	const Group pallet{Shared("G_scaffale_consegna"), {2050, 0, 3750}, 14};
	AddPallet(pallet);
	const Group crate = pallet.Within({-250, 122, 20}, -4);
	AddCrate(crate, {620, 420, 560});
	crate.Add(Surface::Wood, Placed(Lettering("RICAMBI", 64), {0, 178, -281}), Ink);
	const Point3 tyres[] = {{350, 123, -130}, {362, 200, -140}, {342, 277, -122}};
	for (const Point3 at : tyres) pallet.Add(Surface::Rubber, Tyre(at, {0, 1, 0}));
}

/// Ribbed mats to kneel on beside the lift, and the air hose that nobody rolls up.
void AddMats() {
	Item& floor = Shared("G_tappeti");
	const Group mat{floor, {-780, 0, -250}, 2};
	mat.Add(Surface::Rubber, SoftBox({-300, 0, -520}, {300, 9, 520}, 3));
	for (double x = -260; x < 270; x += 40) mat.Add(Surface::Rubber, SoftBox({x - 10, 8, -490}, {x + 10, 13, 490}, 0));
	constexpr double Y = 7;
	floor.Add(Surface::Plastic,
			  Hose(Course({{6180, Y, -1900},
						   {5300, Y, -2050},
						   {4500, Y, -1500},
						   {3700, Y, -1250},
						   {3050, Y, -700},
						   {2850, Y, -50},
						   {2450, Y, 150},
						   {2150, Y, -150},
						   {2400, Y, -480},
						   {2700, 26, -250},
						   {2380, 26, 230},
						   {1700, Y, 150},
						   {1250, Y, 330}},
						  60),
				   17, 5),
			  {0.78f, 0.5f, 0.16f});
	floor.Add(Surface::Rubber, Hose({{1260, Y, 326}, {1170, Y, 378}}, 24, 6));
}

} // namespace

void AddCabinets() {
	AddEngineCorner();
	AddLockers();
	AddLeftSide();
	AddRightSide();
	AddDuckboard();
	AddDelivery();
	AddMats();
}

} // namespace Torvella::Models
