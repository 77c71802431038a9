#include "field.h"
#include "hardware.h"

/// The paint booth, open towards −z. Each wall and the roof is a fitting of its own, to give way to the camera with it.
namespace Torvella::Models::Stations {

namespace {

constexpr float HalfWidth = 1500, HalfDepth = 1400, Height = 2400;
constexpr float ToFace = 27; // from a wall's middle to its face
constexpr Colour Panels{0.80f, 0.80f, 0.76f}, Posts = MachineBlue * 0.9f, Daylight{0.95f, 0.98f, 1};
constexpr Colour Mint{0.40f, 0.66f, 0.55f}, Primer{0.66f, 0.36f, 0.28f}, Sky{0.36f, 0.52f, 0.72f};

// From within, the walls are one picture: that at −x, the back, that at +x, each as wide as this.
constexpr float LiningWidth = 3000;
constexpr float LampsX[] = {-700, 700}, LampY = 1550, LampHeight = 1100;

void AddLining(const Side& inside, int wall, float width) {
	const Skin sheet = Cutout(Rectangle(width, Height, {0, Height / 2}));
	Item::Coat& coat = inside.item.Add(Lining, inside.Put(sheet, Vec2(0))).coats.back();
	for (const Point3 p : sheet.points) coat.uv.emplace_back((wall + 0.5 + p.x / LiningWidth) / 3, p.y / Height);
	inside.item.Add(Enamel, inside.Put(Bar({0, 50, 0}, {width, 100, 24}, 5), Vec2(0)), Posts);
}

void AddLamp(const Side& side, Vec2 at, Vec2 size) {
	const Side frame = side.Panel(at, size + 56.f, 22, Bright);
	frame.Paint(Rectangle(size.x, size.y), Daylight * 0.68f, 0.5, Glow);
	for (const float x : {-0.22f, 0.22f}) frame.Paint(Rectangle(38, size.y - 50, {x * size.x, 0}), Daylight, 1, Glow);
}

/// Sheet panels between posts, with a band around the whole booth.
void AddCladding(const Side& outside, float width) {
	constexpr int Count = 4;
	const float pitch = (width - 80) / Count;
	for (int i = 0; i < Count; ++i) {
		const float x = pitch * (float(i) - (Count - 1) / 2.f);
		const Colour tone = Panels * (i % 2 ? 0.97f : 1);
		outside.Panel({x, 1650}, {pitch - 10, 1390}, 6, tone).Screws({pitch - 60, 1330}, 14);
		outside.Panel({x, 525}, {pitch - 10, 830}, 6, MachineBlue * 1.15f).Chips({-300, -400}, {300, -400}, 5);
	}
	for (int i = 1; i < Count; ++i) // battens over the joints, which from afar would break into dashes
		outside.item.Add(
			Enamel, outside.Put(Cutout(Rectangle(50, Height - 100)), {pitch * float(i - Count / 2), Height / 2}, 6.5),
			Posts);
	for (const float y : {55.f, Height - 10})
		outside.item.Add(Enamel, outside.Put(Bar({0, y, 0}, {width, 110, 40}, 6), Vec2(0)), Posts);
	outside.Shade({0, 110}, {width - 500, 10}, 240, 0.2f, 8);
	AddShadow(outside.item, outside.At({0, 0}), outside.degrees == Side::Front ? Vec2(width, 60) : Vec2(60, width), 320,
			  0.6f);
}

void AddSideWall(std::string_view host, double way) {
	Item& wall = NewFitting(host, {way * HalfWidth, Height / 2, 0});
	const Side inside{wall, X * (way * (HalfWidth - ToFace)), way > 0 ? Side::MinusX : Side::PlusX};
	const Side outside{wall, X * (way * (HalfWidth + ToFace)), way > 0 ? Side::PlusX : Side::MinusX};
	AddLining(inside, way > 0 ? 2 : 0, 2 * HalfDepth);
	for (const float x : LampsX) AddLamp(inside, {x, LampY}, {220, LampHeight});
	AddCladding(outside, 2 * HalfDepth);
	for (const double z : {-HalfDepth, HalfDepth})
		wall.Add(Enamel, Bar({way * HalfWidth, Height / 2 + 25, z}, {110, Height + 50, 110}, 9), Posts);

	const Side face = outside.Moved({0, 0}, 6);
	face.Label("VERNICIATURA", {0, 2090}, {1900, 230}, Posts, Ivory);
	const Side window = face.Panel({way * 340, 1520}, {500, 560}, 12, Graphite);
	window.Paint(Rectangle(440, 500), Ivory * 0.4f, 0.5, Glow);
	window.Paint(Rectangle(90, 390, {-70, 55}), Daylight * 0.85f, 1, Glow); // a lamp on the far wall
	window.Shade({0, -240}, {200, 10}, 115, 0.3f, 2);
	const Side box = face.Panel({way * -1020, 1400}, {300, 400}, 110, Dull);
	box.Dial({0, 90}, 110, "BAR", 130);
	box.Knob({-70, -90}, 40, {0.2f, 0.5f, 0.25f});
	box.Knob({70, -90}, 40, ToolRed);
	wall.Add(Metal, Rod(box.At({0, 200}, -85), box.At({0, 960}, -85), 26, 8), Dull);
	face.Shade({way * -1020, 1360}, {280, 400}, 90, 0.45f);
	face.Label("VIETATO FUMARE", {way * -340, 1560}, {520, 120}, ToolRed, Ivory);
	for (Item::Coat& coat : wall.coats) // a few screws are not worth a draw of their own
		if (coat.material == int(Metal)) coat.material = int(Enamel);
}

/// The air leaves through pleated paper.
void AddFilterWall() {
	Item& wall = NewFitting("Parete_fondo", {0, Height / 2, HalfDepth});
	const Side inside{wall, Z * double(HalfDepth - ToFace), Side::Back};
	AddLining(inside, 1, 2 * HalfWidth);
	const Side bank = inside.Panel({0, 960}, {2060, 1560}, 40, Dull);
	Skin pleat;
	for (const float way : {-1.f, 1.f})
		pleat.Add(Placed(Cutout(Rectangle(40, 710)), {way * 15.4, 0, -13}, {0, way * -40, 0}));
	for (int i = 0; i < 60; ++i) {
		const int column = i % 30;
		const Vec2 at{float(column * 62 + column / 10 * 50) - 949, i < 30 ? -375 : 375};
		const float caught = std::exp(-std::pow(at.x / 520, 2.f)) * (i < 30 ? 0.75f : 0.45f);
		wall.Add(Enamel, bank.Put(pleat, at), Lerp({0.9f, 0.86f, 0.76f}, Mint, caught));
	}
	AddCladding({wall, Z * double(HalfDepth + ToFace), Side::Front}, 2 * HalfWidth);
}

void AddRoof() {
	Item& roof = NewFitting("Filtri_soffitto", Y * (Height + 20.0));
	const Side below{roof, Y * (Height - 1.0), {-90, 0, 0}};
	below.Paint(Rectangle(2 * HalfWidth, 2 * HalfDepth), Daylight * 0.27f, 1, Glow); // the filters' frames
	for (const float x : {-940.f, 0.f, 940.f})
		for (const float z : {-660.f, 660.f}) below.Paint(Rectangle(850, 1240, {x, z}), Daylight * 0.56f, 3, Glow);
	roof.Add(Enamel, Bar({0, Height - 75, -HalfDepth}, {2 * HalfWidth - 100, 250, 90}, 8), Posts);
	Side{roof, {0, Height - 75, -HalfDepth - 45}, Side::Back}.Write("VERNICIATURA", {0, 0}, 120, Ivory);
	roof.Add(Metal, Bar({0, Height + 170, 500}, {1500, 260, 1100}, 14), Dull);
	std::vector<Point2> duct;
	for (const double y : {0.0, 370.0, 740.0})
		duct.insert(duct.end(), {{222, y}, {222, y + 30}, {205, y + 32}, {205, y + 368}});
	roof.Add(Metal, Turned(duct, {0, Height + 300, 600}, Y, 20), Bright);
}

void AddGrating(Item& booth) {
	constexpr float Long = 2600, Deep = 2400, Level = 21;
	booth.Add(Enamel, Bar({0, 9, 0}, {Long + 90, 24, Deep + 90}, 9), Yellow * 0.85f);
	const Side floor{booth, Y * double(Level), Side::Top};
	floor.Paint(Rectangle(Long, Deep), Graphite, 0.3);
	const auto bar = [&](Vec2 size, Vec2 at, double off) {
		const float sprayed = std::exp(-glm::dot(at, at) / (700.f * 700.f));
		floor.Paint(Rectangle(size.x, size.y, at), Lerp(Dull * 0.72f, Mint * 0.8f, sprayed * 0.7f), off);
	};
	for (float x = -975; x < Long / 2; x += 650)
		for (float y = -900; y < Deep / 2; y += 600) {
			for (float across = -300; across <= 300; across += 50) bar({26, 590}, {x + across, y}, 2);
			for (const float along : {-285.f, 0.f, 285.f}) bar({630, 16}, {x, y + along}, 2.5);
		}
}

/// A side cowl in fresh paint, on a trestle that turns.
void AddPaintStand(Item& booth) {
	constexpr double Floor = 24, Rest = 860;
	for (const Vec2 foot : OnCircle(4, 380, 25)) {
		booth.Add(Enamel, Hose({{0, 220, 0}, {foot.x * 0.85, 70, foot.y * 0.85}, {foot.x, Floor + 12, foot.y}}, 32),
				  Posts);
		for (const double along : {0.35, 0.68, 1.0})
			AddShadow(booth, {foot.x * along, Floor, foot.y * along}, {30, 30}, 130 - 60 * along,
					  float(0.3 + 0.4 * along));
	}
	booth.Add(Enamel, Rod(Y * 170.0, Y * 560.0, 56), Posts);
	booth.Add(Metal, Rod(Y * 550.0, Y * Rest, 38), Lerp(Dull, Mint, 0.5f));
	booth.Add(Enamel, Bar(Y * Rest, {620, 30, 30}, 4), Lerp(Dull, Mint, 0.7f) * 0.6f);
	for (const double x : {-290.0, 290.0})
		booth.Add(Enamel, Hose({{x, Rest + 60, 190}, {x, Rest + 6, 170}, {x, Rest, 0}, {x, Rest + 220, -130}}, 18),
				  Lerp(Dull, Mint, 0.7f) * 0.6f);

	const Form shell = Join(Egg({90, 0, 0}, {270, 190, 150}), Egg({-110, -35, 0}, {320, 130, 105}), 90);
	const Form cowl = Common(Common(shell, Half(Point3(0), -Z), 8), Half(Y * -115.0, -Y), 12);
	const Point3 at{0, Rest + 120, 20};
	constexpr Vec3 Lean{-38, 0, 0};
	Item::Coat& paint = booth.Add(Gloss, Placed(Press(cowl, 9, 0.8, 6), at, Lean), Mint * 0.68f).coats.back();
	paint.open.assign(paint.skin.points.size(), 1); // baked shade would look like blotches on it
	for (double y = -40; y < 70; y += 26)           // its vents
		booth.Add(Enamel,
				  Placed(BeadOn(cowl, Course({{110, y, 150}, {180, y, 135}, {250, y, 110}}, 24), 11, 2, 2), at, Lean),
				  Mint * 0.3f);
	AddShadow(booth, Y * Floor, {560, 260}, 260, 0.5f);
}

/// Around the game's gun and its cup, on a post; its hose goes to the floor and out of the booth.
void AddSprayGun(Item& booth) {
	constexpr Point3 Gun{1100, 1100, 900};
	booth.Add(Enamel, Sleeve(Gun, {50, 180, 120}, 6), Posts); // the holster
	booth.Add(Metal, Rod(Gun + Point3{0, 112, 90}, Gun + Point3{0, 112, -90}, 40), Bright);
	booth.Add(Metal, Rod(Gun + Point3{0, 112, -86}, Gun + Point3{0, 112, -116}, 50), Brass);
	booth.Add(Metal, Hose({Gun + Point3{0, 100, -70}, Gun + Point3{0, 50, -84}, Gun + Point3{0, 0, -76}}, 10, 6),
			  Bright);
	booth.Add(Enamel, Turned({{41, 0}, {45, 2}, {45, 14}, {10, 22}, {8, 32}, {0, 32}}, Gun + Point3{0, 210, 50}, Y, 16),
			  Coal);
	booth.Add(Metal, Rod({Gun.x, 30, Gun.z}, Gun, 30), Dull);
	booth.Add(Enamel, Turned({{150, 20}, {146, 36}, {30, 56}, {18, 110}}, {Gun.x, 0, Gun.z}, Y, 18), Posts);
	booth.Add(Enamel,
			  Cable({Gun + Point3{0, -90, 40},
					 {1090, 600, 1010},
					 {1000, 70, 960},
					 {760, 34, 700},
					 {720, 34, 250},
					 {1000, 34, -100},
					 {820, 34, -520},
					 {1080, 34, -950},
					 {1380, 12, -1150},
					 {1460, 140, -1200}},
					18),
			  {0.85f, 0.42f, 0.12f});
}

void AddMixingTable(Item& booth) {
	constexpr Point3 Top{-1170, 780, -500};
	booth.Add(Metal, Bar(Top - Y * 15.0, {400, 30, 760}, 4), Bright);
	booth.Add(Enamel, Bar(Top - Y * 520.0, {370, 24, 730}, 4), Posts);
	for (const double x : {-170.0, 170.0})
		for (const double z : {-350.0, 350.0})
			booth.Add(Enamel, Bar(Top + Point3{x, -395, z}, {30, 750, 30}, 4), Posts);
	struct Tin {
		Point3 at;
		double radius;
		Colour paint;
	};
	constexpr Tin Tins[] = {{{30, 0, 240}, 62, Mint},  {{-80, 0, 70}, 56, Primer},   {{70, 0, -60}, 42, Ivory},
							{{-50, 0, -240}, 62, Sky}, {{20, -508, 170}, 95, Ivory}, {{0, -508, -110}, 95, Primer}};
	for (const auto& [at, r, paint] : Tins) {
		const double high = 2.2 * r;
		booth.Add(Metal, Turned({{r, 0}, {r, high}, {r - 6, high - 8}}, Top + at, Y, 12), Bright);
		booth.Add(Enamel, Turned({{r + 1, high * 0.15}, {r + 1, high * 0.75}}, Top + at, Y, 12), paint);
		booth.Add(Enamel, Turned({{r - 6, high - 8}, {0, high - 8}}, Top + at, Y, 12), paint);
	}
	AddShadow(booth, {Top.x, 24, Top.z}, {300, 660}, 160, 0.55f);
}

/// 1 around a line, fading over `soft` mm.
Field Cloud(Grid grid, Vec2 from, Vec2 to, float width, float soft) {
	Field cloud(grid);
	const Vec2 path[] = {from, to};
	cloud.Draw(path, width, soft, [](float& value, float cover) { value = cover * cover; });
	return cloud;
}

} // namespace

Engine::TexturePtr BoothLining() {
	constexpr Grid Walls{900, 240, 10};
	const Field mist = Noise(Walls, 30, 2, 11) * 0.12f + Noise(Walls, 400, 3, 12) * 0.25f + Field(Walls, 0.7f);
	const Field drops = Step(Noise(Walls, 16, 1, 13), -0.9f, 0.6f) * mist;
	Picture picture(Walls, {0.66f, 0.66f, 0.64f});
	for (const float wall : {0.5f, 2.5f}) {
		const float middle = wall * LiningWidth;
		for (const float x : LampsX)
			picture.Shade(Cloud(Walls, {middle + x, LampY - 430}, {middle + x, LampY + 430}, 260, 520) * 0.52f);
		picture.Cover(Mint, Cloud(Walls, {middle - 500, 650}, {middle + 300, 800}, 60, 520) * drops * 0.4f);
		picture.Cover(Primer, Cloud(Walls, {middle + 750, 480}, {middle + 1000, 520}, 20, 330) * drops * 0.35f);
	}
	Vec2 patch{LiningWidth / 2 - 210, 1250}; // where the gun is tried out
	for (const Colour paint : {Primer, Sky, Mint * 0.8f, Mint}) {
		const Field fan = Cloud(Walls, patch, patch + Vec2(8, 190), 10, 85);
		picture.Cover(paint, Step(fan + fan * drops, 0.1f, 0.9f) * 0.9f);
		for (const Vec2 run : {Vec2(-12, 150), Vec2(16, 90)}) // too much paint runs down
			picture.Cover(paint,
						  Cloud(Walls, patch + Vec2(run.x, 0), patch + Vec2(run.x, -run.y * (0.6f + paint.r)), 8, 9));
		patch += Vec2(135, mist.At(int(patch.x), 9) * 160 - 120);
	}
	for (const float wall : {0.5f, 1.5f, 2.5f})
		for (const float seam : {-1050.f, -350.f, 350.f, 1050.f}) {
			const float x = wall * LiningWidth + seam;
			picture.Shade(Cloud(Walls, {x, 10}, {x, Height - 10}, 6, 14) * -0.35f);
		}
	Field corners(Walls);
	for (size_t i = 0; i < corners.values.size(); ++i) {
		const Vec2 at = Vec2(i % Walls.width, i / Walls.width) * Walls.pixelMm;
		const float aside = LiningWidth / 2 - std::abs(std::fmod(at.x, LiningWidth) - LiningWidth / 2);
		corners.values[i] =
			-0.36f * std::exp(-at.y / 420) - 0.25f * std::exp(-aside / 300) - 0.2f * std::exp((at.y - Height) / 220);
	}
	return picture.Shade(corners).ToTexture("cabina");
}

void AddBooth() {
	Item& booth = NewFitting("STATION_cabina_verniciatura");
	AddGrating(booth);
	AddPaintStand(booth);
	AddSprayGun(booth);
	AddMixingTable(booth);
	AddSideWall("Parete_sx", -1);
	AddSideWall("Parete_dx", 1);
	AddFilterWall();
	AddRoof();
}

} // namespace Torvella::Models::Stations
