/*
 * Turns the surveyed tables into a CoastLayout. Build has Survey lay out the centre line on the
 * plane, adds Heights and SeaSides, moves the line to the middle of the world and makes a
 * TrackPath of it. SideSearch comes last, since it reads the finished track and the sea sides to
 * find neighbouring stretches of road. Points, heights and sea sides are indexed by whole metres,
 * the side data by sections of 2 m. The member functions at the end are lookups in these lists.
 */
#include "coast/world/coast_layout.h"

#include <numbers>
#include <unordered_map>

#include "coast/world/amalfi_coast_data.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace AmalfiCoastData;

namespace {

/// A place on the plane and the heading there, radians; in double precision, so that 16 km of bends end where surveyed.
struct Bearing {
	double x = 0, z = 0, heading = 0;

	// The place `metres` further on, as an exact arc instead of a sum of small steps. Heading 0
	// looks along +z and grows to the right. From the origin with heading 0, a right bend of
	// radius 10 m gives x = 10, z = 10 after a quarter circle (15.7 m).
	Bearing After(const Segment& segment, double metres) const {
		if (segment.radius <= 0) return {x + std::sin(heading) * metres, z + std::cos(heading) * metres, heading};
		const double bent = heading + metres * segment.turn / segment.radius;
		const double arm = segment.radius * segment.turn;
		return {x + arm * std::cos(heading) - arm * std::cos(bent), z - arm * std::sin(heading) + arm * std::sin(bent),
				bent};
	}
};

struct CentreLine {
	std::vector<Vec3> points; // one a metre
	std::vector<float> radii, turns;
};

// Point number k lies exactly k metres from the start, even though segments may end between whole
// metres. If one ends at 12.4 m, point 12 is its last, and point 13 lies 0.6 m into the next.
CentreLine Survey() {
	constexpr double Rounding = 1e-6; // a sample this little beyond a segment's end still belongs to it, m

	double length = 0;
	for (const Segment& segment : Segments) length += segment.length;
	const size_t count = size_t(length) + 1;

	// Point 0 is set here, so the loop begins with point 1.
	CentreLine line{{Vec3(0)}, {0}, {0}};
	Bearing at{0, 0, StartHeadingDeg * std::numbers::pi / 180};
	double start = 0;
	for (const Segment& segment : Segments) {
		while (line.points.size() < count && start + segment.length + Rounding >= double(line.points.size())) {
			const Bearing sample = at.After(segment, double(line.points.size()) - start);
			line.points.emplace_back(sample.x, 0, sample.z);
			line.radii.push_back(float(segment.radius));
			line.turns.push_back(float(segment.turn));
		}
		// Goes on from the segment's true end, not from its last sample; otherwise the fractions
		// of a metre would be lost at each joint.
		at = at.After(segment, segment.length);
		start += segment.length;
	}
	return line;
}

/// Heights between the surveyed ones, one a metre: cubic pieces that never swing beyond the heights at their ends.
std::vector<float> Heights(size_t count) {
	constexpr size_t Last = std::size(Elevation) - 1;
	const auto width = [](size_t j) { return Elevation[j + 1].s - Elevation[j].s; };
	const auto grade = [&](size_t j) {
		return (Elevation[j + 1].height - Elevation[j].height) / std::max(width(j), 0.001f);
	};

	float slope[Last + 1] = {grade(0)};
	slope[Last] = grade(Last - 1);
	for (size_t j = 1; j < Last; ++j) {
		const float before = grade(j - 1), after = grade(j);
		// The slope stays 0 here. Any other value would carry the curve past the surveyed height.
		if (before * after <= 0) continue; // a summit, a hollow or a level stretch
		const float w1 = 2 * width(j) + width(j - 1), w2 = width(j) + 2 * width(j - 1);
		// A weighted harmonic mean, which leans towards the flatter side: with equal widths,
		// grades of 0.02 and 0.06 give 0.03, not 0.04. This keeps the curve from overshooting next
		// to a steep piece.
		slope[j] = (w1 + w2) / (w1 / before + w2 / after);
	}

	std::vector<float> heights(count);
	size_t j = 0;
	for (size_t k = 0; k < count; ++k) {
		const float x = float(k);
		while (j < Last - 1 && Elevation[j + 1].s < x) ++j;
		const Knot &from = Elevation[j], &to = Elevation[j + 1];
		// Beyond the last surveyed place t stays at 1, which yields exactly the last height. There
		// is no lower bound, so the table must not begin after 0.
		const float h = width(j), t = std::min((x - from.s) / h, 1.f), t2 = t * t, t3 = t2 * t;
		heights[k] = (2 * t3 - 3 * t2 + 1) * from.height + h * (t3 - 2 * t2 + t) * slope[j] +
					 (3 * t2 - 2 * t3) * to.height + h * (t3 - t2) * slope[j + 1];
	}
	return heights;
}

/// Between two hairpins the road runs back, and the sea lies to the left.
std::vector<int8_t> SeaSides(size_t count) {
	std::vector<int8_t> sea(count, 1);
	double start = 0;
	for (const Segment& segment : Segments) {
		if (segment.tag.starts_with("tornanti")) {
			const size_t end = std::min(count - 1, size_t(std::ceil(start + segment.length)));
			for (size_t k = size_t(start); k <= end; ++k) {
				// A tag with "_ramo" has the sea on the left throughout. Other hairpins change
				// sides halfway: those ending in "_2" from left to right, the rest from right to
				// left. The lower bound on the length avoids a division by 0.
				const bool firstHalf = (double(k) - start) / std::max(1., segment.length) < 0.5;
				const bool away = segment.tag.ends_with("_ramo") || firstHalf == segment.tag.ends_with("_2");
				sea[k] = away ? -1 : 1;
			}
		}
		start += segment.length;
	}
	return sea;
}

Vec3 RightOf(Vec3 forward) { return Normalise(Vec3(forward.z, 0, -forward.x)); }

struct Section {
	Vec3 place, right;
};

/// Looks for the other stretches of road on both sides, each 2 m of the way.
class SideSearch {
public:
	// Takes a section every 2 m and files its index under its square, so that the search visits
	// nearby squares only. The layout needs its length and track by now, and its sea sides before
	// ComputeSideSpace.
	explicit SideSearch(CoastLayout& layout) : layout(layout) {
		const int count = int(layout.length / CoastLayout::SideStep) + 1;
		for (int i = 0; i < count; ++i) {
			const float s = float(i) * CoastLayout::SideStep;
			const Section& section =
				sections.emplace_back(layout.track->Position(s), RightOf(layout.track->Forward(s)));
			cells[CoastLayout::Key(Cell(section.place.x), Cell(section.place.z))].push_back(i);
		}
		// NoOther is larger than any distance that Compare accepts, so the first match always
		// replaces it.
		layout.sideSpace.assign(sections.size(), {CoastLayout::NoOther, CoastLayout::NoOther});
		layout.sideOtherElev.resize(sections.size());
		layout.sideOtherSea.resize(sections.size());
	}

	void ComputeSideSpace() {
		for (int i = 0; i < int(sections.size()); ++i) {
			const int cx = Cell(sections[i].place.x), cz = Cell(sections[i].place.z);
			for (int x = cx - Reach; x <= cx + Reach; ++x)
				for (int z = cz - Reach; z <= cz + Reach; ++z) {
					const auto cell = cells.find(CoastLayout::Key(x, z));
					if (cell == cells.end()) continue;
					for (const int other : cell->second) Compare(i, other);
				}
		}
	}

private:
	static constexpr float CellM = 24;
	// Enough for FarM: two places 150 m apart are at most 7 squares of 24 m apart on either axis.
	static constexpr int Reach = 7;       // cells
	static constexpr float FarM = 150;    // as the crow flies
	static constexpr float AlongM = 90;   // nearer along the road, it is the same stretch
	static constexpr float Abeam = 0.64f; // of the distance at least, measured across the road

	static int Cell(float metres) { return FloorToInt(metres / CellM); }

	// Enters `other` as neighbour of section i if it is the nearest so far on its side. Distance,
	// height and sea side are written together, so they always describe the same section.
	void Compare(int i, int other) {
		if (float(std::abs(other - i)) * CoastLayout::SideStep < AlongM) return;
		const Section &here = sections[i], &there = sections[other];
		const float dx = there.place.x - here.place.x, dz = there.place.z - here.place.z;
		const float distance = std::sqrt(dx * dx + dz * dz);
		if (distance > FarM || distance < 0.1f) return;
		const float across = dx * here.right.x + dz * here.right.z;
		// Lets through what lies within about 50° of straight right or left; the rest is ahead or
		// behind.
		if (std::abs(across) < Abeam * distance) return;
		const int side = across > 0 ? 0 : 1;
		if (distance >= layout.sideSpace[i][side]) return;

		layout.sideSpace[i][side] = distance;
		layout.sideOtherElev[i][side] = there.place.y;
		// Seen from the other stretch: on which side of it this section lies, to be compared with
		// the side of its sea.
		const int sideOfOther = glm::dot(here.place - there.place, there.right) > 0 ? 1 : -1;
		layout.sideOtherSea[i][side] = sideOfOther == layout.SeaAt(float(other) * CoastLayout::SideStep);
	}

	CoastLayout& layout;
	std::vector<Section> sections;
	std::unordered_map<int64_t, std::vector<int>> cells; // the sections in each square of 24 m
};

} // namespace

CoastLayoutPtr CoastLayout::Build() {
	const auto layout = std::make_shared<CoastLayout>();
	CentreLine line = Survey();
	layout->length = float(line.points.size()) - 1;
	layout->finishM = std::rbegin(Waypoints)->s;
	layout->elev = Heights(line.points.size());
	layout->sea = SeaSides(line.points.size());

	Box extent;
	for (const Vec3 point : line.points) extent.Add(point);
	// The points still have height 0 here, so the shift is purely horizontal and heights remain as
	// surveyed.
	layout->origin = (extent.max + extent.min) * -0.5f;
	for (size_t k = 0; k < line.points.size(); ++k) {
		line.points[k] += layout->origin;
		line.points[k].y = layout->elev[k];
	}
	// The lists are moved out of `line`, so whatever needs their size has to come before this
	// call.
	layout->track = TrackPath::FromPoints("amalfi", 2 * HalfRoad, layout->finishM, std::move(line.points),
										  std::move(line.radii), std::move(line.turns));

	for (const NamedStretch& zone : Zones)
		layout->zones.push_back({std::string(zone.kind), std::string(zone.name), zone.from, zone.to});
	SideSearch(*layout).ComputeSideSpace();
	return layout;
}

// Both ends count. Where zones of one kind touch or overlap, the one entered first wins.
static auto Find(const std::vector<CoastLayout::Zone>& zones, std::string_view kind, float s) {
	return std::ranges::find_if(zones,
								[&](const auto& zone) { return zone.kind == kind && zone.from <= s && s <= zone.to; });
}

bool CoastLayout::In(std::string_view kind, float s) const { return Find(zones, kind, s) != zones.end(); }

std::optional<CoastLayout::Zone> CoastLayout::ZoneAt(std::string_view kind, float s) const {
	const auto found = Find(zones, kind, s);
	return found != zones.end() ? std::optional(*found) : std::nullopt;
}

float CoastLayout::Elev(float s) const {
	const int i = std::clamp(FloorToInt(s), 0, int(elev.size()) - 2);
	return Lerp(elev[i], elev[i + 1], s - float(i));
}

int CoastLayout::SeaAt(float s) const { return sea[std::clamp(RoundToInt(s), 0, int(sea.size()) - 1)]; }

Vec3 CoastLayout::Right(float s) const { return RightOf(track->Forward(s)); }

// Reads the nearest section. A sign of 1 or more means right, anything else left. If the result is
// NoOther, the height is 0 and `otherSea` false, and neither has a meaning.
float CoastLayout::Space(float s, int sideSign, float& otherElev, bool& otherSea) const {
	const int i = std::clamp(RoundToInt(s / SideStep), 0, Sections() - 1);
	const int side = sideSign >= 1 ? 0 : 1;
	otherElev = sideOtherElev[i][side];
	otherSea = sideOtherSea[i][side];
	return sideSpace[i][side];
}

// x goes into the upper 32 bits, z into the lower. The unsigned cast matters for negative z:
// sign-extended, -1 would set all upper bits and give the same key for every x.
int64_t CoastLayout::Key(int x, int z) { return int64_t(x) * (int64_t(1) << 32) | int64_t(uint32_t(z)); }

} // namespace Torvella::AllodolaSim
