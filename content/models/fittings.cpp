#include "fittings.h"

namespace Torvella::Models {

using Engine::DegToRad;
using Engine::Pi;

/// For what is round and has no more points than it needs.
static Solid Whole(Solid solid) {
	for (Solid::Face& face : solid.faces) face.whole = true;
	return solid;
}

Solid SpringWasher(float innerDiameter, float width, float thickness, float lift) {
	constexpr int Steps = 36;
	constexpr float Gap = 8, Slant = 20; // degrees; the ends are cut a little aslant
	const float radius = (innerDiameter + width) / 2;
	std::vector<Vec3> path;
	for (int i = 0; i <= Steps; ++i) {
		const float turn = float(i) / Steps;
		const Vec2 across = Polar(radius, Gap / 2 + (360 - Gap) * turn);
		path.push_back({across.x, thickness / 2 + lift * turn, across.y});
	}
	SweepOptions upright;
	upright.side = Engine::Up;
	Solid washer = Sweep(Rectangle(thickness, width), path, upright);
	for (size_t i = 0; i < washer.points.size(); ++i) {
		glm::dvec3& point = washer.points[i];
		const float above = float(point.y) - path[i / 4].y;
		point = glm::dvec3(Engine::AngleAxis(above * std::tan(Slant * DegToRad) / radius / DegToRad, Engine::Up) *
						   Vec3(point));
	}
	return Whole(washer);
}

/// Where the wire's middle runs, over the share of the spring's turns: the last turns lie on one another, then it
/// climbs evenly.
static std::vector<float> Heights(const Coil& coil, int steps) {
	std::vector<float> heights;
	if (!coil.flatEnds) {
		for (int i = 0; i <= steps; ++i)
			heights.push_back(Engine::Lerp(coil.wire / 2, coil.length - coil.wire / 2, float(i) / float(steps)));
		return heights;
	}
	// Ground away over a whole turn, so that the tips run out to nothing on the turn they lie on.
	const float low = -0.495f * coil.wire, high = coil.length - low;
	const float lying = std::min(1.f, 0.24f * coil.turns); // turns at either end that lie on the next
	std::vector<float> open{0};
	for (int i = 1; i <= steps; ++i) {
		const float turn = coil.turns * (float(i) - 0.5f) / float(steps), end = std::min(turn, coil.turns - turn);
		open.push_back(open.back() + Engine::SmoothStep(0, 1, (end - lying) / 0.5f));
	}
	const float closed = coil.wire * coil.turns, rise = high - low - closed;
	for (int i = 0; i <= steps; ++i)
		heights.push_back(low + closed * float(i) / float(steps) + rise * open[size_t(i)] / open.back());
	return heights;
}

/// Round wire, ground flat where it would reach below 0 or above the spring's length. Round every point of its path lie
/// two arcs, outside and inside; the flats between them have no width where the wire is whole.
Solid CoilSpring(const Coil& coil) {
	constexpr int Arc = 7; // points of either
	const int steps = int(std::ceil(coil.turns * float(std::clamp(CircleSteps(coil.diameter / 2), 28, 36))));
	const float end = coil.endDiameter > 0 ? coil.endDiameter : coil.diameter, radius = coil.wire / 2;
	const std::vector<float> heights = Heights(coil, steps);
	struct Corner {
		uint32_t point;
		Vec3 normal;
		Vec2 uv;
	};
	Solid spring;
	std::vector<std::array<Corner, 2 * Arc>> rings;
	std::vector<Vec3> ways;
	const auto middle = [&](int i) {
		const float turn = coil.turns * float(i) / float(steps);
		// The first and last turn keep their width, so that the tips don't stand out beside the next turn.
		const float narrowing = std::clamp((turn - 1) / std::max(0.5f, coil.turns - 2), 0.f, 1.f);
		const Vec2 across = Polar(Engine::Lerp(coil.diameter, end, narrowing) / 2, 360 * turn);
		return Vec3{across.x, heights[size_t(i)], across.y};
	};
	for (int i = 0; i <= steps; ++i) {
		const Vec3 at = middle(i), way = Engine::Normalise(middle(std::min(i + 1, steps)) - middle(std::max(i - 1, 0)));
		const Vec3 out = Engine::Normalise(Vec3{at.x, 0, at.z}), up = glm::cross(way, out);
		const float lowest = std::asin(std::clamp(-at.y / radius, -1.f, 1.f)),
					highest = std::asin(std::clamp((coil.length - at.y) / radius, -1.f, 1.f));
		auto& ring = rings.emplace_back();
		ways.push_back(way);
		for (int k = 0; k < 2 * Arc; ++k) {
			const float share = float(k % Arc) / (Arc - 1);
			const float angle =
				k < Arc ? Engine::Lerp(lowest, highest, share) : Pi - Engine::Lerp(highest, lowest, share);
			const Vec3 normal = out * std::cos(angle) + up * std::sin(angle);
			const bool same = (k == Arc && highest > 1.57f) || (k == 2 * Arc - 1 && lowest < -1.57f);
			const uint32_t point = same ? ring[k == Arc ? Arc - 1 : 0].point : uint32_t(spring.points.size());
			if (!same) spring.points.emplace_back(at + normal * radius);
			ring[size_t(k)] = {
				point, normal,
				Vec2{360 * DegToRad * coil.turns * float(i) / float(steps) * coil.diameter / 2, angle * radius} /
					TileMm};
		}
	}
	const auto add = [&](const Corner& a, const Corner& b, const Corner& c, Vec3 flat) {
		if (a.point == b.point || b.point == c.point || c.point == a.point) return;
		Solid::Face face{{a.point, b.point, c.point}, {flat, flat, flat}, {a.uv, b.uv, c.uv}, false, -1, false, true};
		if (flat == Vec3(0)) {
			face.mapped = true;
			face.normals[0] = a.normal, face.normals[1] = b.normal, face.normals[2] = c.normal;
		}
		spring.faces.push_back(face);
	};
	for (size_t i = 0; i + 1 < rings.size(); ++i)
		for (size_t k = 0; k < 2 * Arc; ++k) {
			const size_t l = (k + 1) % (2 * Arc);
			const Vec3 flat = k == Arc - 1 ? Engine::Up : k == 2 * Arc - 1 ? -Engine::Up : Vec3(0);
			add(rings[i][k], rings[i][l], rings[i + 1][l], flat);
			add(rings[i][k], rings[i + 1][l], rings[i + 1][k], flat);
		}
	for (size_t k = 1; k + 1 < 2 * Arc; ++k) {
		add(rings.front()[0], rings.front()[k + 1], rings.front()[k], -ways.front());
		add(rings.back()[0], rings.back()[k], rings.back()[k + 1], ways.back());
	}
	return spring;
}

Outline Teeth(const Gear& gear) {
	const float pressure = gear.pressureDeg * DegToRad, pitch = gear.PitchDiameter() / 2,
				base = pitch * std::cos(pressure);
	const float tip = gear.TipDiameter() / 2, root = gear.RootDiameter() / 2, start = std::max(base, root);
	const auto involute = [](float angle) { return std::tan(angle) - angle; };
	const float half = (Pi / 2 + 2 * gear.shift * std::tan(pressure)) / float(gear.teeth) - gear.thinning / (2 * pitch);
	/// Half the tooth's thickness at a radius, in radians.
	const auto thickness = [&](float radius) {
		return half + involute(pressure) - involute(std::acos(std::min(1.f, base / radius)));
	};
	constexpr int Pieces = 3;
	Outline::Ring ring;
	for (int tooth = 0; tooth < gear.teeth; ++tooth) {
		const float middle = 2 * Pi * float(tooth) / float(gear.teeth);
		const auto add = [&](float radius, float angle) { ring.push_back(Polar(radius, (middle + angle) / DegToRad)); };
		const float foot = std::min(thickness(start) + 0.1f * gear.module / root, 0.96f * Pi / float(gear.teeth));
		add(root, -foot);
		for (int i = 0; i <= Pieces; ++i) {
			const float radius = start + (tip - start) * float(i) / Pieces;
			add(radius, -std::max(thickness(radius), 0.1f / tip));
		}
		for (int i = Pieces; i >= 0; --i) {
			const float radius = start + (tip - start) * float(i) / Pieces;
			add(radius, std::max(thickness(radius), 0.1f / tip));
		}
		add(root, foot);
	}
	return Outline(ring);
}

Outline Serrated(float outerDiameter, float rootDiameter, int count) {
	Outline::Ring ring;
	const float step = 360.f / float(count);
	for (int i = 0; i < count; ++i)
		for (const auto& [radius, share] :
			 {std::pair{rootDiameter, -0.5f}, {outerDiameter, -0.12f}, {outerDiameter, 0.12f}})
			ring.push_back(Polar(radius / 2, step * (float(i) + share)));
	return Outline(ring);
}

/// Opens a ring towards the first axis; it ends in eyes that flow into it.
static Outline WithEyes(const Outline& ring, float eyeRadius, float a, float holeDiameter, float gapDegrees) {
	const float angle = gapDegrees / 2 + std::atan2(a / 2, eyeRadius) / DegToRad;
	const std::vector<Vec2> eyes{Polar(eyeRadius, angle), Polar(eyeRadius, -angle)};
	const Outline open = ring - Arc(eyeRadius * 4, 0, -angle, angle);
	return (open + Circle(a).Copies(eyes)).Rounded(0.1f, 0.35f * a) - Circle(holeDiameter).Copies(eyes);
}

Outline ShaftCirclip(float innerDiameter, float b, float a, float holeDiameter) {
	// Widest opposite the gap: two circles whose centres lie apart.
	const Outline ring = Circle(innerDiameter + 1.6f * b, {-0.2f * b, 0}) - Circle(innerDiameter);
	return WithEyes(ring, innerDiameter / 2 + a / 2, a, holeDiameter, 24);
}

Outline BoreCirclip(float outerDiameter, float b, float a, float holeDiameter) {
	const Outline ring = Circle(outerDiameter) - Circle(outerDiameter - 1.6f * b, {0.2f * b, 0});
	return WithEyes(ring, outerDiameter / 2 - a / 2, a, holeDiameter, 30);
}

Solid ORing(float innerDiameter, float cord) {
	const Outline section = Outline(OnCircle(14, cord / 2)).Moved({(innerDiameter + cord) / 2, 0});
	return Whole(Lathe(section, Along::Y, 0, 360, 44)).Of(PbrKind::RubberNBR);
}

/// One half of a pressed cage, from height 0 upwards: a ribbon round the axis that arches over every ball.
static Solid CageRibbon(float radius, int balls, float ballDiameter) {
	constexpr float Sheet = 0.5f;
	const int steps = balls * 12;
	const float arch = ballDiameter / 2 + 0.3f * Sheet;
	std::vector<Vec3> path;
	for (int i = 0; i < steps; ++i) {
		const float angle = 360 * float(i) / float(steps), pitch = 360 / float(balls);
		const float away = radius * std::remainder(angle, pitch) * DegToRad; // from the nearest ball
		const float over = std::sqrt(std::max(arch * arch - away * away, 0.f));
		const Vec2 across = Polar(radius, angle);
		path.push_back({across.x, std::max(over, Sheet / 2), across.y});
	}
	SweepOptions options;
	options.closed = true;
	options.side = Engine::Up;
	return Sweep(Rectangle(Sheet, 0.42f * ballDiameter), path, options);
}

Solid BallBearing(float innerDiameter, float outerDiameter, float width, int balls, float ballDiameter) {
	const float pitch = (innerDiameter + outerDiameter) / 4, middle = width / 2, wall = 0.51f * ballDiameter;
	const float land = 0.3f * ballDiameter; // how far the rings stay from the middle of the balls
	const float chamfer = std::min(0.8f, 0.05f * width + 0.25f);
	// A ring's section between its bearing seat and its land, with the track for the balls.
	const auto ring = [&](float seat, float shoulder) {
		const Outline block = Rectangle(std::abs(shoulder - seat), width, {(shoulder + seat) / 2, middle});
		const float way = shoulder > seat ? -1.f : 1.f;
		Outline corners = Outline({{seat, -1}, {seat, chamfer}, {seat - way * chamfer, 0}, {seat - way * chamfer, -1}});
		corners = corners + Outline({{seat, width + 1},
									 {seat, width - chamfer},
									 {seat - way * chamfer, width},
									 {seat - way * chamfer, width + 1}});
		return Lathe(block - corners - Circle(2 * wall, {pitch, middle}, 20), Along::Y, 0, 360, 52);
	};
	const Solid rings = ring(innerDiameter / 2, pitch - land).With(ring(outerDiameter / 2, pitch + land));
	Pen half(0, -ballDiameter / 2); // most of a ball is hidden
	for (int i = 1; i <= 9; ++i) half.To(Polar(ballDiameter / 2, 20 * float(i) - 90));
	const Solid ball = Whole(Lathe(half.Close(), Along::Y, 0, 360, 18).Moved({pitch, middle, 0}));
	const Solid ribbon = Whole(CageRibbon(pitch, balls, ballDiameter));
	// Rivets hold its halves together.
	const float rivetSize = 0.26f * ballDiameter;
	const Solid rivet = Cone(rivetSize, 0.6f * rivetSize, 0.4f, 0.5f + 0.3f * rivetSize, Along::Y, {pitch, 0}, 10)
							.Turned(Along::Y, 180 / float(balls));
	const Solid side = ribbon.With(rivet.Around(balls, Along::Y));
	const Solid cage = side.With(side.Mirrored(Along::Y)).Moved({0, middle, 0}).Of(PbrKind::IronMachined);
	return rings.With(ball.Around(balls, Along::Y)).Of(PbrKind::SteelPolished).With(cage);
}

Solid RollerCage(float innerDiameter, float outerDiameter, float width, int rollers, float rollerDiameter,
				 float rollerLength) {
	const float pitch = (innerDiameter + outerDiameter) / 4, middle = width / 2, radius = rollerDiameter / 2;
	// The rollers stand out of it by a little, inside and outside, and fill their pockets.
	const float half = std::min({0.42f * radius, 1.f, (outerDiameter - innerDiameter) / 4 - 0.05f});
	const float mouth = std::sqrt(radius * radius - half * half) + 0.04f;
	const float end = rollerLength / 2 + 0.04f;
	const Solid pocket =
		Block({pitch - rollerDiameter, middle - end, -mouth}, {pitch + rollerDiameter, middle + end, mouth});
	const int steps = rollers * ((47 + rollers) / rollers);
	const Solid cage =
		Lathe(Rectangle(2 * half, width, {pitch, middle}), Along::Y, 0, 360, steps) - pocket.Around(rollers, Along::Y);
	const Solid roller = Lathe(Rectangle(radius, rollerLength, {radius / 2, middle}), Along::Y, 0, 360, 16);
	return cage.Of(PbrKind::IronMachined)
		.With(Whole(roller).Moved({pitch, 0, 0}).Around(rollers, Along::Y).Of(PbrKind::SteelPolished));
}

/// A spring closed to a ring, so fine that only its light shows the coils: from column to column it leans to and fro.
static Solid GarterSpring(float radius, float wire, float height) {
	constexpr int Round = 6;
	const int coils = std::clamp(int(2 * Pi * radius / 0.85f), 30, 120), columns = 2 * coils;
	Solid spring = Lathe(Outline(OnCircle(Round, wire / 2)).Moved({radius, height}), Along::Y, 0, 360, columns);
	for (Solid::Face& face : spring.faces)
		for (int k = 0; k < 3; ++k) {
			const Vec3 at(spring.points[face.points[k]]);
			const Vec3 along = Engine::Normalise(glm::cross(Engine::Up, at));
			const float column = std::atan2(at.z, at.x) / (2 * Pi) * float(columns);
			const float lean = std::lround(column) % 2 == 0 ? 0.7f : -0.7f;
			face.normals[k] = Engine::Normalise(face.normals[k] + lean * along);
			face.keep = true;
		}
	return spring;
}

Solid ShaftSeal(float innerDiameter, float outerDiameter, float width) {
	const float in = innerDiameter / 2, out = outerDiameter / 2;
	const float wall = std::clamp(0.16f * (out - in), 0.8f, 1.6f), floor = std::min(1.8f, 0.3f * width);
	const float wire = std::min(1.3f, 0.2f * width), lip = 0.58f * width; // where it touches the shaft
	const float back = in + std::min(2.6f, 0.45f * (out - in));           // behind the lip, where the spring lies
	const float spring = width - 0.5f - wire;
	// Rubber all round; the lip hangs on a thin neck and carries its spring in a groove.
	const Outline body = (Pen(back - 1, 0)
							  .To(out - 0.5f, 0)
							  .To(out, 0.6f)
							  .To(out, width - 0.5f)
							  .To(out - 0.4f, width)
							  .To(out - wall, width)
							  .To(out - wall - 0.3f, floor)
							  .To(back + 0.3f, floor)
							  .To(back, 0.45f * width)
							  .To(back, width - 0.3f)
							  .To(back - 0.6f, width - 0.2f)
							  .To(in + 0.5f, 0.8f * width)
							  .To(in, lip)
							  .To(in + 0.9f, 0.42f * width)
							  .To(back - 1, floor)
							  .Close()) -
						 Circle(wire + 0.1f, {back, spring}, 10);
	return Lathe(body, Along::Y, 0, 360, 48)
		.Of(PbrKind::RubberNBR)
		.With(GarterSpring(back + 0.08f, wire, spring).Of(PbrKind::SteelPolished));
}

} // namespace Torvella::Models
