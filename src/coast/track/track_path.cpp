/*
 * Makes centre lines and answers questions about them by arc length. A track is five parallel
 * lists, with one entry a metre, so the sample number doubles as the arc length. Drag and
 * CityHillclimb describe segments that Build turns into samples, while FromPoints takes samples
 * that are already made. Position and Forward work on the stretch between two samples; grade,
 * radius and curvature come from the nearest one. The speed functions walk ahead over the radii
 * and turn them into limits.
 */
#include "coast/track/track_path.h"

namespace Torvella::AllodolaSim {

using Engine::Normalise;

namespace {

constexpr float G = 9.81f;       // m/s²
constexpr float Unlimited = 999; // m/s: no bend ahead
constexpr int LookM = 2;         // between the places at which a rider looks for bends
constexpr float ReactionM = 3;   // of the look-ahead that bring no braking

// The second segment lies beyond the finish and is only there for braking.
std::vector<TrackPath::Seg> Straight(float distanceM, float shutdownM) {
	const std::string metres = std::to_string(Engine::RoundToInt(distanceM));
	return {{distanceM, 0, 0, 0, "Rettilineo " + metres + " m"}, {shutdownM, 0, 0, 0, "Spazio di frenata"}};
}

} // namespace

// Making one

TrackPath::Ptr TrackPath::Drag(float distanceM, float shutdownM, Vec3 origin, Vec3 direction) {
	const auto track = std::make_shared<TrackPath>();
	track->id = "drag" + std::to_string(Engine::RoundToInt(distanceM));
	track->segs = Straight(distanceM, shutdownM);
	track->finishM = distanceM;
	track->width = 12;
	track->Build(origin, direction);
	return track;
}

TrackPath::Ptr TrackPath::Drag400(Vec3 origin) {
	// The width may change after Build, which does not use it.
	Ptr track = Drag(400, 160, origin, Engine::Forward);
	track->width = 9;
	return track;
}

TrackPath::Ptr TrackPath::CityHillclimb(Vec3 origin) {
	const auto track = std::make_shared<TrackPath>();
	track->id = "circuito";
	track->width = 7;
	// clang-format off
	track->segs = {
		// length radius grade turn
		{    140,     0,    0,   0, "Partenza"},
		{     39,    25,    0,  +1, "Curva destra"},
		{     90,     0,    6,   0, "Salita"},
		{     38,    12,    8,  -1, "Tornante 1"},
		{    110,     0,    5,   0, "Rampa"},
		{     38,    12,    8,  +1, "Tornante 2"},
		{    120,     0,    3,   0, "Allungo"},
		{     47,    30,    0,  -1, "Curva sinistra"},
		{    160,     0,    0,   0, "Rettilineo d'arrivo"},
		{     60,     0,    0,   0, "Frenata"},
	};
	// clang-format on
	for (const Seg& seg : track->segs) track->finishM += seg.length;
	// The last segment is for braking, so the finish lies before it: 842 m of segments less 60 m
	// gives 782 m.
	track->finishM -= track->segs.back().length;
	track->Build(origin, Engine::Forward);
	return track;
}

TrackPath::Ptr TrackPath::FromPoints(std::string id, float widthM, float finishM, std::vector<Vec3> points,
									 std::vector<float> radii, std::vector<float> turns) {
	const auto track = std::make_shared<TrackPath>();
	track->id = std::move(id);
	track->width = widthM;
	track->finishM = finishM;
	const size_t count = points.size();
	for (size_t i = 0; i < count; ++i) {
		// The direction at a sample runs from its predecessor to its successor; at the two ends
		// the sample itself stands in for the neighbour it lacks.
		const Vec3 along = points[std::min(i + 1, count - 1)] - points[i > 0 ? i - 1 : 0];
		const Vec3 level{along.x, 0, along.z};
		track->fwd.push_back(Normalise(level));
		// The lower bound on the run keeps the angle defined where neighbours lie straight above
		// each other.
		track->gradeAt.push_back(std::atan2(along.y, std::max(glm::length(level), 0.001f)));
	}
	// Lists that are too short are filled up with 0, which means straight; longer ones are cut to
	// the number of points.
	radii.resize(count);
	turns.resize(count);
	track->pts = std::move(points);
	track->radiusAt = std::move(radii);
	track->turnAt = std::move(turns);
	return track;
}

// Walks the segments and replaces earlier samples, so it can be called again. `direction` has to
// be horizontal, because the grade is added to the heading separately.
void TrackPath::Build(Vec3 origin, Vec3 direction) {
	for (auto* list : {&pts, &fwd}) list->clear();
	for (auto* list : {&radiusAt, &gradeAt, &turnAt}) list->clear();
	Vec3 at = origin, heading = Normalise(direction);
	const auto sample = [&](float radius, float gradeRad, float turn) {
		pts.push_back(at);
		fwd.push_back(heading);
		radiusAt.push_back(radius);
		gradeAt.push_back(gradeRad);
		turnAt.push_back(turn);
	};
	sample(0, 0, 0);
	for (const Seg& seg : segs) {
		// At least one step, each stretched to end exactly at the segment's end. Lookups take a
		// sample's number for metres, which holds exactly when lengths are whole metres.
		const int steps = std::max(1, Engine::RoundToInt(seg.length / StepM));
		const float step = seg.length / float(steps), grade = std::atan(seg.gradePct / 100);
		// The turn of one step, in degrees. For 39 m at a radius of 25 m it is 1/25 rad or 2.29°,
		// about 89° over 39 steps. A straight has radius 0 and must not reach the division.
		const Engine::Quat bend =
			Engine::AngleAxis(seg.radius > 0 ? seg.turn * step / seg.radius * Engine::RadToDeg : 0, Engine::Up);
		for (int i = 0; i < steps; ++i) {
			if (seg.radius > 0) heading = bend * heading;
			at += step * (std::cos(grade) * heading + std::sin(grade) * Engine::Up);
			sample(seg.radius, grade, seg.turn);
		}
	}
}

// Along it

int TrackPath::Index(float s) const { return std::clamp(Engine::RoundToInt(s), 0, int(pts.size()) - 1); }

// Needs at least two samples, as the clamp always leaves a successor. `right` is horizontal, so a
// lateral offset does not change the height.
Vec3 TrackPath::Position(float s, float lateral) const {
	const int i = std::clamp(Engine::FloorToInt(s), 0, int(pts.size()) - 2);
	const Vec3 right = Normalise(glm::cross(Engine::Up, Forward(s)));
	return Engine::Lerp(pts[size_t(i)], pts[size_t(i) + 1], s - float(i)) + right * lateral;
}

Vec3 TrackPath::Forward(float s) const {
	const int i = std::clamp(Engine::FloorToInt(s), 0, int(pts.size()) - 2);
	const Vec3 along = pts[size_t(i) + 1] - pts[size_t(i)];
	// Two samples less than 1 mm apart give no usable direction.
	return glm::dot(along, along) > 1e-6f ? Normalise(along) : Engine::Forward;
}

float TrackPath::GradeRad(float s) const { return gradeAt[size_t(Index(s))]; }
float TrackPath::RadiusAt(float s) const { return radiusAt[size_t(Index(s))]; }

float TrackPath::CurvatureAt(float s) const {
	const size_t i = size_t(Index(s));
	return radiusAt[i] > 0 ? turnAt[i] / radiusAt[i] : 0;
}

// How fast. These run for every rider in every physics step: the square root comes last.

float TrackPath::CornerLimit(float radiusM, float mu) {
	// From v² / r = share * mu * G: with mu = 1 and a radius of 12 m, v² is about 100 and the
	// limit 10 m/s.
	return radiusM > 0 ? std::sqrt(LateralMuFactor * mu * G * radiusM) : Unlimited;
}

/// Calls `bend` with distance and radius of every place in a bend, the nearest first.
template <class Call>
static void ForBendsAhead(const std::vector<float>& radiusAt, float s, float lookAheadM, const Call& bend) {
	const int here = Engine::RoundToInt(s), last = int(radiusAt.size()) - 1;
	for (int ahead = 0; float(ahead) <= lookAheadM; ahead += LookM) {
		const float radius = radiusAt[size_t(std::clamp(here + ahead, 0, last))];
		if (radius > 0) bend(float(ahead), radius);
	}
}

// The speed from which braking still reaches each bend's limit: v² = limit² + 2 * deceleration *
// distance. With mu and margin 1, a 12 m bend 24 m ahead and 8 m/s², that is 100 + 2 * 8 * 21 =
// 436, or 20.9 m/s. The lowest result counts, since a wide bend nearby can matter more than a
// tight one far off. `margin` divides the speed, hence its square here, and must not be 0.
float TrackPath::AllowedSpeed(float s, float lookAheadM, float mu, float margin, float decelerationMs2) const {
	float squared = Unlimited * Unlimited;
	const float perRadius = LateralMuFactor * mu * G / (margin * margin);
	ForBendsAhead(radiusAt, s, lookAheadM, [&](float ahead, float radius) {
		const float braking = 2 * decelerationMs2 * std::max(ahead - ReactionM, 0.0f);
		squared = std::min(squared, perRadius * radius + braking);
	});
	return std::sqrt(squared);
}

float TrackPath::NextLimit(float s, float lookAheadM, float mu, float& distanceM) const {
	distanceM = 0;
	float tightest = INFINITY;
	ForBendsAhead(radiusAt, s, lookAheadM, [&](float ahead, float radius) {
		// Of equally tight bends the nearest one stays.
		if (radius >= tightest) return;
		tightest = radius;
		distanceM = ahead;
	});
	// With no bend ahead the radius is still infinite; the minimum turns that into Unlimited, and
	// the distance stays 0.
	return std::min(Unlimited, CornerLimit(tightest, mu));
}

} // namespace Torvella::AllodolaSim
