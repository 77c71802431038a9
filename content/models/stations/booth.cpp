#include "booth.h"

#include "woven.h"

/// The booth's shell. Each wall and the roof is a fitting of its own, to give way to the camera with it.
namespace Torvella::Models::Stations::Booth {

namespace {

/// A sealed fitting: a tube behind glass that stands out from the wall, between two caps.
void AddLamp(const Side& wall, Vec2 at) {
	constexpr double Out = 78;
	wall.item.Add(Enamel, wall.Put(Cutout(Rectangle(LampSize.x + 70, LampSize.y + 36), 16, 4), at), Bright);
	AddWoven(wall.item, Glare, 3, 6, [&](double u, double v) {
		const double turn = v * glm::pi<double>(), along = glm::smoothstep(0.0, 1.0, glm::smoothstep(0.0, 1.0, u));
		const float tube = float(std::sin(turn)) * (u > 0 && u < 1 ? 1 : 0.6f);
		return Knot{wall.At(at + LampSize * Vec2(along - 0.5, -0.5 * std::cos(turn)), 16 + (Out - 16) * std::sin(turn)),
					Lerp(Colour{0.36f, 0.34f, 0.27f}, Colour{1, 0.98f, 0.9f}, tube * tube)};
	});
	const Outline cap = Rectangle(30, LampSize.y + 16);
	for (const float x : {-0.5f, 0.5f})
		wall.item.Add(Enamel, wall.Put(Cutout(cap, Out + 6, 10), at + Vec2(x * LampSize.x, 0)), Dull);
	wall.item.Add(Enamel, Rod(wall.At(at, 10), wall.At({at.x, Height}, 10), 18, 5), Dull);
}

void AddLining(const Side& inside, Tile tile, float width) {
	Print(inside, tile);
	inside.item.Add(Enamel, inside.Put(Bar({0, 75, 0}, {width, 150, 24}, 5), Vec2(0)), Posts * 0.8f);
}

void AddCladding(const Side& outside, float width) {
	Print(outside, Tile::Outside, Rectangle(width, Height, {0, Height / 2}));
	for (const float x : {-700.f, 0.f, 700.f}) // battens over the joints, which from afar would break into dashes
		outside.item.Add(Enamel, outside.Put(Bar(Point3(0), {50, Height - 100, 20}, 0), {x, Height / 2}), Posts);
	for (const float y : {55.f, Height - 10})
		outside.item.Add(Enamel, outside.Put(Bar({0, y, 0}, {width, 110, 40}, 6), Vec2(0)), Posts);
	AddShadow(outside.item, outside.At({0, 0}), outside.degrees == Side::Front ? Vec2(width, 60) : Vec2(60, width), 320,
			  0.6f);
}

/// What is on a side wall from without; `way` is 1 where the opening is to the left.
void AddControls(const Side& face, float way) {
	const Side window = face.Panel({way * 350, 1560}, {500, 560}, 12, Graphite);
	AddWoven(face.item, Glare, 1, 4, [&](double u, double v) { // frosted glass, with the lamps above it
		return Knot{window.At(Vec2(u - 0.5, v - 0.5) * Vec2(440, 500), 0.5),
					Lerp(Colour{0.19f, 0.2f, 0.17f}, Colour{0.4f, 0.38f, 0.31f}, float(v * (v + u * 0.3) / 1.3))};
	});
	const Side box = face.Panel({way * -1020, 1400}, {300, 400}, 110, Dull * 0.85f);
	Print(box, Tile::Gauge, Circle(90, Vec2(0), 10), {0, 90}, 1);
	box.Paint(Circle(50, {-70, -90}, 8), Mint * 0.4f, 1, Glare);
	box.Paint(Circle(50, {70, -90}, 8), ToolRed);
	face.item.Add(Enamel, Rod(box.At({0, 200}, -85), box.At({0, 960}, -85), 26, 5), Dull);
	Print(face, Tile::NoSmoking, {way * -350, 1690}, 2);
}

/// Returns its inner face.
Side AddSideWall(std::string_view host, float way, Tile lining) {
	constexpr double PostWidth = 110;
	Item& wall = NewPiece(host, {way * HalfWidth, Height / 2, 0});
	const Side inside{wall, {way * (HalfWidth - ToFace), 0, 0}, way > 0 ? Side::MinusX : Side::PlusX};
	const Side outside{wall, {way * (HalfWidth + ToFace), 0, 0}, way > 0 ? Side::PlusX : Side::MinusX};
	AddLining(inside, lining, 2 * HalfDepth);
	for (const Vec2 at : LampsAt) AddLamp(inside, at);
	AddCladding(outside, 2 * HalfDepth);
	AddControls(outside, way);
	for (const double z : {-HalfDepth, HalfDepth})
		wall.Add(Enamel, Bar({way * HalfWidth, Height / 2 + 25, z}, {PostWidth, Height + 50, PostWidth}, 9), Posts);
	// The station's camera looks past the rear post, which the lamps hardly reach.
	const Point3 post{way * HalfWidth, 0, HalfDepth};
	for (const Vec3 facing : {inside.degrees, Side::Front})
		Print({wall, post, facing}, Tile::Post, Vec2(0), PostWidth / 2 + 0.5);
	return inside;
}

void AddFilterWall() {
	Item& wall = NewPiece("Parete_fondo", {0, Height / 2, HalfDepth});
	AddLining({wall, Z * double(HalfDepth - ToFace), Side::Back}, Tile::FilterWall, 2 * HalfWidth);
	AddCladding({wall, Z * double(HalfDepth + ToFace), Side::Front}, 2 * HalfWidth);
}

void AddRoof() {
	constexpr Point3 Beam{0, Height - 75, -HalfDepth};
	Item& roof = NewPiece("Filtri_soffitto", Y * (Height + 20.0));
	Print({roof, Y * (Height - 1.0), {-90, 0, 0}}, Tile::Ceiling);
	roof.Add(Enamel, Bar(Beam, {2 * HalfWidth - 100, 256, 90}, 2), Posts);
	Print({roof, Beam - Z * 46.0, Side::Back}, Tile::Fascia);
	Print({roof, Beam + Z * 46.0, Side::Front}, Tile::Lintel);
	roof.Add(Metal, Bar({0, Height + 170, 500}, {1500, 260, 1100}, 14), Dull * 0.85f);
	std::vector<Point2> duct;
	for (const double y : {0.0, 555.0})
		duct.insert(duct.end(), {{222, y}, {222, y + 30}, {205, y + 32}, {205, y + 553}});
	roof.Add(Metal, Turned(duct, {0, Height + 300, 600}, Y, 14), Dull);
}

/// Painted plates, and under the work a pit that draws the mist down through its grate.
void AddFloor(Item& booth) {
	constexpr float PitFloor = 26, Pitch = 50;
	const Outline plates = Rectangle(2 * HalfWidth, 2 * HalfDepth),
				  pit = Rectangle(PitSize.x, PitSize.y, {0, TrestleAt.y});
	const Side floor{booth, Y * double(FloorLevel), {90, 0, 0}};
	Print(floor, Tile::Floor, plates - pit);
	booth.Add(Enamel, floor.Put(Cutout(plates - pit, FloorLevel - 1, 0.5), Vec2(0), -FloorLevel), Graphite);
	Print(floor, Tile::Floor, pit, Vec2(0), PitFloor - FloorLevel);
	for (float x = Pitch - PitSize.x / 2; x < PitSize.x / 2; x += Pitch) {
		const float sprayed = std::exp(-std::pow((x - TrestleAt.x) / 650, 2.f));
		Skin bar = Bar({x, FloorLevel - 9, TrestleAt.y}, {24, 14, PitSize.y + 10}, 0);
		booth.Add(Enamel, std::move(bar), Lerp(Dull * 0.32f, Mint * 0.55f, sprayed));
		booth.coats.back().open.assign(booth.coats.back().skin.points.size(), 1); // its ends are in the dark
	}
}

} // namespace

} // namespace Torvella::Models::Stations::Booth

namespace Torvella::Models::Stations {

void AddBooth() {
	using namespace Booth;
	Item& booth = NewPiece("STATION_cabina_verniciatura");
	AddFloor(booth);
	AddCowl(booth);
	AddSprayGun(booth);
	Item& props = NewPiece("Griglia_pavimento", Y * 10.0);
	AddTrestle(props);
	AddRim(props);
	AddMixingTable(props);
	const Side mixing = AddSideWall("Parete_sx", -1, Tile::MixingWall);
	AddPaintShelf(mixing);
	AddMask(mixing);
	AddPaperRoll(AddSideWall("Parete_dx", 1, Tile::PaperWall));
	AddFilterWall();
	AddRoof();
}

} // namespace Torvella::Models::Stations
