/*
 * Turns an exhaust model into its measures and its lines: the collector's path and, for a side
 * exhaust, the body's path and radii. `Collector` and `BodyPath` both take `SideEntry` as their
 * joint, so the two lines meet in one point. The pose fields of `Layout` are read at each call, so
 * a change to them shows only in lines asked for afterwards. The free functions work on plain
 * polylines and tell places by the way from the start.
 */
#include "visuals/exhaust/exhaust_shape.h"

#include <algorithm>

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module3.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

using namespace Engine;

// The row is the model's value less one, so the enumeration must start at 1 and keep this order.
// No row gives `bodyX`, which keeps its default of -135.
Spec Get(ExhaustModel model) {
	// clang-format off
	static constexpr Spec Specs[] = {
		// collector       its ways  front  belly cone len counter  tail pipe cones   silencer
		{  26, 26,         100, 50,   -70,    0,    0,  0,  0,      22, 80,    0, 0,    0,   0  }, // PadellaBox
		{  32, 32,         105, 80,  -175,    0,    0,  0,  0,      22, 80,    0, 0,    0,   0  }, // SiluroTouring
		{  28, 32,          45, 40,   -40,   92,  185, 35, 50,      18, 20,    0, 0,   48, 165  }, // BananaSemi
		{  34, 34,          90, 40,   -40,   96,  185, 35, 50,      22, 20,    8, 5,   48, 165  }, // ConiSaldati
		{  34, 36,          90, 40,   -40,   98,  185, 35, 50,      22, 20,   10, 6,   48, 165  }, // DownForward
		{  36, 38,          90, 40,   -40,  102,  185, 38, 52,      22, 20,   12, 7,   48, 165  }, // RacingHighEnd
	};
	// clang-format on
	return Specs[int(model) - 1];
}

// ------------------------------------------------------------------------------------------------ lines

Polyline Resample(const Polyline& line, float step) {
	Polyline result{line.front()};
	float way = 0;
	for (size_t i = 1; i < line.size(); ++i) {
		way += glm::distance(line[i - 1], line[i]);
		// The way adds up over skipped points until it reaches `step`. The last point is kept
		// however near it lies, so the line's end never moves.
		if (way < step && i + 1 < line.size()) continue;
		result.push_back(line[i]);
		way = 0;
	}
	return result;
}

Polyline Bezier(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float step) {
	constexpr int Pieces = 300;
	Polyline line;
	for (int i = 0; i <= Pieces; ++i) {
		const float t = float(i) / Pieces, u = 1 - t;
		line.push_back(u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3);
	}
	// Equal steps of `t` are not equal lengths, so the curve is first cut finely, then thinned by
	// length.
	return Resample(line, step);
}

float Length(const Polyline& line) {
	float length = 0;
	for (size_t i = 1; i < line.size(); ++i) length += glm::distance(line[i - 1], line[i]);
	return length;
}

// Needs at least two points. A way past the end is answered from the last segment, which also
// catches rounding when `way` is the whole length.
OnLine PointAt(const Polyline& line, float way) {
	float start = 0;
	for (size_t i = 1;; ++i) {
		const Vec3 from = line[i - 1], to = line[i];
		const float length = glm::distance(from, to);
		if (start + length >= way || i + 1 == line.size())
			return {length <= 1e-5f ? from : Lerp(from, to, (way - start) / length), Normalise(to - from)};
		start += length;
	}
}

Polyline SubPath(const Polyline& line, float from, float to) {
	constexpr float Apart = 0.5f; // no two points nearly coincide
	Polyline part{PointAt(line, from).point};
	float way = 0;
	for (size_t i = 0; i < line.size(); ++i) {
		if (i > 0) way += glm::distance(line[i - 1], line[i]);
		// Both ends are computed exactly; from 10 to 20, only corners between 10.5 and 19.5 are
		// kept.
		if (way > from + Apart && way < to - Apart) part.push_back(line[i]);
	}
	part.push_back(PointAt(line, to).point);
	return part;
}

Polyline Tail(const Polyline& line, float length) {
	const float whole = Length(line);
	// A `length` greater than the line's gives the whole line.
	return SubPath(line, std::max(whole - length, 0.f), whole);
}

// ------------------------------------------------------------------------------------------------ places

static constexpr Vec2 Wheel = EngineModule1Spec::WheelAxle;
static constexpr float TyreRadius = 203.2f;
static constexpr float PortX = -69.5f; // height of the exhaust port's face
static constexpr float CrossZ = -62;   // there collectors pass under the engine
static constexpr float CollectorStep = 2, BodyStep = 4;
// Its length is 1, so `way * Rising` is `way` mm long.
static constexpr Vec3 Rising{0.40673664f, -0.9135454f, 0}; // backwards, 24° up

float Layout::GroundX() { return Wheel.x - TyreRadius; }
float Layout::StrapMidZ() { return EngineModule3Spec::StrapZ0() + 2; }
Vec3 Layout::CollStart() const { return {PortX + posePortLift, EngineModule3Spec::ExPortY(), 0}; }

/// Height at which a side exhaust's collector passes under the engine.
static float CrossX0(const Layout& layout) { return std::min(layout.CollStart().x - 38, Wheel.x - 60); }

Vec3 Layout::SideEntry() const {
	constexpr float Clearance = 130; // above the ground
	const float ahead = model == ExhaustModel::DownForward ? 42 : 6;
	// The two limits keep the entry between 60 and 73.2 mm below the wheel's axle, however the
	// port is lifted.
	return {std::max(CrossX0(*this), GroundX() + Clearance), EngineModule3Spec::ExPortY() + ahead, SideBodyZ() + 55};
}

/// Out of the port downwards, across under the engine, where it passes `turn` and goes on for so many mm, and then to
/// the body.
static Polyline Across(Vec3 port, Vec3 turn, float goesOn, Vec3 towardsBody, Vec3 body) {
	const Vec3 before{turn.x, (turn.y + port.y) / 2, -16};
	Polyline line = Bezier(port, {port.x - 0.62f * (port.x - turn.x), port.y, port.z}, before, turn, CollectorStep);
	// Starts in the direction in which the first curve arrives, so the pipe has no kink at `turn`.
	const Polyline rest = Bezier(turn, turn + goesOn * Normalise(turn - before), towardsBody, body, CollectorStep);
	// Skips the first point, which is `turn` again.
	line.insert(line.end(), rest.begin() + 1, rest.end());
	return line;
}

/// Into the right side of a body that lies beside the wheel.
static Polyline FromTheSide(Vec3 port, float low, Vec3 body) {
	return Across(port, {low, body.y, CrossZ}, 50, body + Vec3{0, 0, 50}, body);
}

Polyline Layout::Collector() const {
	const Vec3 port = CollStart();
	const float low = CrossX0(*this);
	// Side exhausts are decided first, so `posePad` and `poseEntry` do not affect them.
	if (IsSide(model)) return FromTheSide(port, low, SideEntry());
	// A body that lies higher than the port is reached from below, too: the cylinder is in between.
	if (posePad) {
		const Vec3 side = *posePad + Vec3{10, -20, 73.5f};
		if (side.x > low) return FromTheSide(port, low, side);
		// The pipe leaves the port downwards by at least 22.5 mm (0.75 * 30), even if the box lies
		// level with the port or higher.
		return Bezier(port, {port.x - 0.75f * std::max(port.x - side.x, 30.f), port.y, port.z}, side + Vec3{0, 0, 80},
					  side, CollectorStep);
	}
	if (poseEntry) {
		// The point 55 mm ahead makes the pipe run straight backwards into the torpedo.
		const Vec3 entry = *poseEntry, before = entry + Vec3{0, 55, 0};
		return Across(port, {std::min(entry.x, low), (port.y + before.y) / 2, CrossZ}, 70, before, entry);
	}

	const Vec3 down{port.x - spec.collTanA, port.y, port.z};
	if (model == ExhaustModel::PadellaBox) return Bezier(port, down, {-139, -123, 25}, {-99, -193, 25}, CollectorStep);
	// For SiluroTouring the body begins at (-123, -175, 25), and the control point 80 mm ahead of
	// it is at y = -95.
	const float x = spec.bodyX + 12;
	return Bezier(port, down, {x, spec.frontY + spec.collTanB, 25}, {x, spec.frontY, 25}, CollectorStep);
}

Polyline Layout::BodyPath() const {
	const Vec3 entry = SideEntry();
	const float z = SideBodyZ();
	const Vec3 last{std::max(entry.x + 18, GroundX() + 174), entry.y - 180, z};
	// The first control point only sets the direction at the entry: mostly to the left, as the
	// collector arrives.
	const Vec3 controls[] = {entry + Vec3{0, 0, 40},
							 entry,
							 {entry.x + 8, entry.y - 38, z + 12},
							 {entry.x + 18, entry.y - 82, z},
							 last,
							 last + 60.f * Rising,
							 last + 120.f * Rising};

	Polyline line; // a smooth curve through all but the first and last
	for (size_t k = 1; k + 2 < std::size(controls); ++k) {
		const Vec3 a = controls[k - 1], b = controls[k], c = controls[k + 1], d = controls[k + 2];
		for (int i = 0; i < 40; ++i) {
			const float u = float(i) / 40;
			line.push_back(0.5f * (2.f * b + (c - a) * u + (2.f * a - 5.f * b + 4.f * c - d) * u * u +
								   (3.f * b - a - 3.f * c + d) * u * u * u));
		}
	}
	line = Resample(line, BodyStep);
	const Vec3 end = line.back();
	// The extra `BodyStep` makes the line reach at least the body's length: with 290 needed and
	// 263 there, `missing` is 31, seven points are added and the line ends at 291.
	const float missing = spec.BodyLength() + BodyStep - Length(line);
	for (float way = BodyStep; way <= missing; way += BodyStep) line.push_back(end + way * Rising);
	return line;
}

// BananaSemi gives (0, 17), (185, 46), (220, 46), (270, 9), (290, 9). A count of 0 welded cones
// still makes one cone, which also avoids dividing by zero.
std::vector<Knot> Layout::Knots() const {
	const int in = std::max(spec.conesIn, 1), out = std::max(spec.conesOut, 1);
	const float first = spec.collOut / 2 + 1, belly = spec.belly / 2, stinger = spec.stingerD / 2;
	std::vector<Knot> knots;
	for (int i = 0; i <= in; ++i) {
		const float f = float(i) / float(in);
		// The radius grows by ratio, slowly at first: halfway along ConiSaldati's cone it is about
		// 27.2, where a straight cone from 18 to 48 would have 33.
		knots.push_back({spec.cone * f, first * std::pow(belly / first, std::pow(f, 1.25f))});
	}
	const float bellyEnd = spec.cone + spec.bellyLen;
	knots.push_back({bellyEnd, belly});
	// Starts at 1 because the knot at the belly's end is already there.
	for (int i = 1; i <= out; ++i) {
		const float f = float(i) / float(out);
		knots.push_back({bellyEnd + spec.counter * f, belly + (stinger - belly) * f});
	}
	knots.push_back({spec.BodyLength(), stinger});
	return knots;
}

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
