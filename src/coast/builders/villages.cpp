/*
 * Sets houses along a stretch of road wherever its mode says that people live. `BuildHouses` walks
 * along the road and makes a `HouseSite` at each stop, which puts a row up the hillside and, in a
 * large town, another down to the sea. A house is first drawn as a `House`, then placed, turned
 * and scaled, and at last handed to `Build`, which drops it if it stands too near the road. The
 * random numbers all come from the stretch's one generator, so a draw added, removed or moved
 * changes what is built after it.
 */
#include "coast/builders/landmarks/town_buildings.h"
#include "coast/kit/coast_kit.h"
#include "coast/world/scenery.h"
#include "coast/world/shape/height_field.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr float HouseReach = 5.5f; // m that a house takes up from its middle

/// Builds the houses of one place on the road. The order of the random numbers decides what stands where.
class HouseSite {
public:
	HouseSite(const CoastShape& shape, float s, CoastPiece& piece, Random& rnd)
		: shape(shape), c(shape.MakeSec(s)), site(c), piece(piece), rnd(rnd) {}

	void LandSide();
	void SeaSide();

	bool Inhabited() const { return c.mode == CoastMode::Village || c.mode == CoastMode::Promenade; }

private:
	struct House {
		int variant, plaster;
		Vec3 place{0}, scale{1};
		Quat rotation{1, 0, 0, 0};
	};
	House AnyHouse();
	// Turns by at most half of `within` to either side: 18 gives -9 to +9.
	Quat Looking(Vec3 way, float within) {
		return LookRotation(way) * AngleAxis(within * (rnd.NextFloat() - 0.5f), Up);
	}
	Vec2 HalfSize(const House& house) const;
	float ClearArcade(House& house) const;
	bool InTheWay(const House& house) const;
	bool Build(const House& house);
	void Stairway();

	const CoastShape& shape;
	// Has to stay declared before `site`, which is made from it.
	const RoadSection c;
	const Site site;
	CoastPiece& piece;
	Random& rnd;
};

HouseSite::House HouseSite::AnyHouse() {
	const int variant = rnd.Next(6);
	return {variant, rnd.Next(CoastKit::PlasterCount)};
}

// Takes the scale into account, so that has to be set before this is asked.
Vec2 HouseSite::HalfSize(const House& house) const {
	return CoastKit::HouseSize(house.variant) * Vec2(house.scale.x, house.scale.z) * 0.5f;
}

/// Moves it inwards until no corner stands in the arcade any more. Returns by how many metres.
float HouseSite::ClearArcade(House& house) const {
	constexpr float Back = 10.1f; // m from the centre line
	const Vec2 half = HalfSize(house);
	// Half the width of the turned house as measured towards the sea: each side counts by how far
	// it points that way.
	const float towardsSea = std::abs(glm::dot(house.rotation * Right, site.sea)) * half.x +
							 std::abs(glm::dot(house.rotation * Forward, site.sea)) * half.y,
				nearest = glm::dot(site.place - house.place, site.sea) - towardsSea;
	// A nearest corner at 9 m moves the house by 1.1 m; one at 12 m leaves it where it is.
	const float inwards = std::max(Back - nearest, 0.f);
	house.place -= site.sea * inwards;
	return inwards;
}

/// Do its walls come too near to any part of the road?
bool HouseSite::InTheWay(const House& house) const {
	constexpr float Clear = 5.5f; // m from the centre line
	constexpr int Near = 300;     // m of road on both sides
	const std::vector<Vec3>& road = shape.Layout().track->pts;
	const Vec2 half = HalfSize(house);
	const Vec3 x = house.rotation * Right, z = house.rotation * Forward;
	// The road's points count as one per metre, so `c.s` also serves as an index. The limits keep
	// it inside the list near both ends of the road.
	const int from = std::max(0, int(c.s) - Near), to = std::min(int(road.size()), int(c.s) + Near);
	return std::any_of(road.begin() + from, road.begin() + to, [&](Vec3 point) {
		const Vec3 away = point - house.place;
		const Vec2 inHouse{std::abs(glm::dot(away, x)), std::abs(glm::dot(away, z))};
		// The distance from the walls, 0 inside them. With half sizes {4, 3} a point at {7, 7} is
		// {3, 4} away, thus 5 m, and the house is in the way. Height plays no part.
		return glm::length(glm::max(inHouse - half, Vec2(0))) < Clear;
	});
}

bool HouseSite::Build(const House& house) {
	if (InTheWay(house)) return false;
	piece.props.AddAll(CoastKit::House(house.variant), CoastKit::HouseMaterials(house.plaster),
					   Compose(house.place, house.rotation, house.scale), true, 1600);
	return true;
}

/// A row up the hillside.
void HouseSite::LandSide() {
	constexpr float Square = 56; // m of road before and after the cathedral's
	// Drawn before the cathedral is checked, so a site there uses up a number too.
	const float ground = rnd.NextFloat();
	if (std::abs(c.s - CoastShape::DuomoS) < Square) return;

	SideProfile hillside;
	shape.LandProfile(c, hillside);
	Vec2& end = hillside.p.back(); // it dips under the terrain, but houses beyond it don't
	end.y = shape.GroundY(c, -c.sea, end.x) - 0.7f;
	const bool arcade = c.s >= ArcadeFrom && c.s <= ArcadeTo;
	const int slots = c.bigTown ? 5 : 3;
	float moved = 0; // m inwards: the houses behind make room
	for (int i = 0; i < slots; ++i) {
		if (i == 0 && !arcade && ground < 0.22f) {
			Stairway();
			continue;
		}
		const float x = (arcade ? 15.5f : 10.7f) + 10.5f * float(i) + 5 * (rnd.NextFloat() - 0.5f);
		// The next slot lies at least 10.5 - 5 = 5.5 m further in, so none of the rest would fit
		// either.
		if (x + HouseReach > c.maxLand) return;
		if (rnd.NextFloat() < (c.bigTown ? 0.14f : 0.24f)) continue;

		House house = AnyHouse();
		const float along = 4 * (rnd.NextFloat() - 0.5f);
		house.place = site.At(along, -x - moved, CoastShape::ProfileY(hillside, x + moved) + 0.02f);
		house.rotation = Looking(-site.sea, 18);
		house.scale.x = 0.8f + 0.45f * rnd.NextFloat();
		const float tall = rnd.NextFloat();
		// The product of two random numbers makes tall houses rare: up to 1.7 is possible, but the
		// average is about 1.03.
		house.scale.y = c.bigTown ? 0.8f + 0.9f * tall * rnd.NextFloat() : 0.92f + 0.16f * tall;
		house.scale.z = 0.8f + 0.4f * rnd.NextFloat();
		// A house just outside the arcade can still reach into it, hence the margin. Rotation and
		// scale must be final here, as they decide where the corners are.
		if (c.s > ArcadeFrom - HouseReach && c.s < ArcadeTo + HouseReach) moved += ClearArcade(house);
		Build(house);
	}
}

/// Down the steps of a large town to the water.
void HouseSite::SeaSide() {
	constexpr int Steps = 9;
	constexpr float ChurchS = 210, ChurchX = 62; // Positano's church stands there
	if (!c.bigTown || c.mode == CoastMode::Promenade) return;
	SideProfile quay;
	shape.SeaProfile(c, quay);
	const float run = TownRun(c.e) / Steps;
	for (int i = 0; i < Steps; ++i) {
		// The places vary only where there is room: a run of 9.5 m allows 1 m either way, one of
		// 7.5 m or less nothing.
		const float x =
			SeaLip + run / 2 + (run + 0.4f) * float(i) + std::max(0.f, run - 7.5f) * (rnd.NextFloat() - 0.5f);
		if (x + HouseReach > c.maxSea || (std::abs(c.s - ChurchS) < 18 && x > ChurchX)) return;
		const float y = CoastShape::ProfileY(quay, x);
		if (c.e + y < 2) return;

		// Drawn before the gap is decided, unlike on the land side, so a gap uses up these two
		// numbers as well.
		House house = AnyHouse();
		if (rnd.NextFloat() < 0.16f) continue;
		const float along = 5 * (rnd.NextFloat() - 0.5f);
		house.place = site.At(along, x, y + 0.02f);
		house.rotation = Looking(-site.sea, 22);
		house.scale.x = 0.8f + 0.45f * rnd.NextFloat();
		const float tall = rnd.NextFloat();
		house.scale.y = 0.8f + 0.9f * tall * rnd.NextFloat();
		house.scale.z = 0.8f + 0.4f * rnd.NextFloat();
		const bool built = Build(house);

		// The bush's numbers are drawn even if the house was dropped, so the houses after it stay
		// the same either way.
		if (rnd.NextFloat() >= 0.3f) continue;
		const float size = 0.8f + 0.8f * rnd.NextFloat();
		const Vec3 place = house.place + site.sea * 5.5f + Up * 0.4f;
		if (built)
			piece.props.Add(CoastKit::Bush(), 0, CoastKit::Bougainvillea(),
							Compose(place, Quat(1, 0, 0, 0), Vec3{1, 0.8f, 1} * size), true, 500);
	}
}

/// From the terrace behind the road's wall up into the village.
void HouseSite::Stairway() {
	constexpr int Steps = 14;
	constexpr float HalfWide = 0.9f;
	const Vec3 in = site.ahead * HalfWide, up = -site.sea, rise = Up * 0.18f, tread = up * 0.32f;
	const Vec3 foot = site.At(0, -8.8f, c.hw + 0.02f);
	for (int i = 0; i < Steps; ++i) {
		const Vec3 step = foot + (tread + rise) * float(i);
		Masonry::Panel(piece.mb, CoastSub::Stone, step - in + rise, step + in + rise, tread, Up, 0.5f);
		Masonry::Panel(piece.mb, CoastSub::Stone, step - in, step + in, rise, -up, 0.5f);
	}
	// The parapets follow the whole flight: 14 steps of 0.18 m are 2.52 m up, and 14 of 0.32 m
	// about 4.5 m in. They have to change along with the steps.
	const Vec3 flight = up * 4.5f + Up * 2.52f, parapet = Up * 0.9f;
	for (const float side : {-1.f, 1.f}) {
		// Points towards the middle of the stairs, so the two walls leave 1.8 - 0.5 = 1.3 m free.
		const Vec3 start = foot + in * side, thick = site.ahead * (-0.25f * side);
		Masonry::Panel(piece.mb, CoastSub::White, start, start + flight, parapet, in * side);
		Masonry::Panel(piece.mb, CoastSub::White, start + thick, start + thick + flight, parapet, thick);
		Masonry::Panel(piece.mb, CoastSub::White, start, start + thick, parapet, -up);
		Masonry::Panel(piece.mb, CoastSub::White, start + parapet, start + flight + parapet, thick, Up);
	}
}

} // namespace

void CoastBuilders::BuildHouses(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece) {
	float s = stretch.s0 + 6 * stretch.rnd.NextFloat();
	while (s < stretch.s1 - 2) {
		HouseSite site(shape, s, piece, stretch.rnd);
		// Drawn before the houses, and also where nobody lives and the step is a fixed 6 m.
		const float apart = 9 + 5 * stretch.rnd.NextFloat();
		if (site.Inhabited()) {
			site.LandSide();
			site.SeaSide();
		}
		s += site.Inhabited() ? apart : 6;
	}
}

} // namespace Torvella::AllodolaSim
