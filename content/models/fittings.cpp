#include "fittings.h"

namespace Torvella::Models {

using Engine::DegToRad;
using Engine::Pi;

// The kit draws along y and lays the result along other axes.
static Solid Laid(const Solid& solid, Along axis) {
	if (axis == Along::Y) return solid;
	return axis == Along::Z ? solid.Turned(Along::X, 90) : solid.Turned(Along::Z, -90);
}

/// The flanks of a thread: two rows of points a turn, on the middle of the flanks, whose normals lean up and down.
/// Between them the light runs over crest and root.
static Solid Flanks(float radius, float pitch, float from, float to, bool inside) {
	constexpr int Steps = 12;
	constexpr float Lean = 0.75f;
	const int rows = std::max(2, int(2 * (to - from) / pitch));
	const float side = inside ? -1.f : 1.f;
	Solid solid;
	std::vector<Vec3> normals;
	for (int i = 0; i <= rows * Steps; ++i) {
		const int row = i / Steps, column = i % Steps;
		const Vec2 across = Polar(1, 360.f * float(column) / Steps);
		for (int half = 0; half < 2; ++half) {
			// One turn climbs by two rows: a pitch.
			const float height = from + pitch * (float(row) + float(half) / 2 + float(column) / Steps);
			solid.points.emplace_back(across.x * radius, std::clamp(height, from, to), across.y * radius);
			normals.push_back(glm::normalize(Vec3{side * across.x, half ? -Lean : Lean, side * across.y}));
		}
		if (from + pitch * float(row) > to) break;
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		if (inside) std::swap(b, c);
		const Vec3 pa(solid.points[a]), pb(solid.points[b]), pc(solid.points[c]);
		if (glm::length(glm::cross(pb - pa, pc - pa)) < 1e-4f) return;
		Solid::Face face{{a, b, c}, {normals[a], normals[b], normals[c]}, {}, false, -1, true};
		solid.faces.push_back(face);
	};
	// Point 2i lies on the lower flank, 2i + 1 half a pitch above it; a whole turn later comes the next lower one.
	const uint32_t count = uint32_t(solid.points.size()) / 2;
	for (uint32_t i = 0; i + Steps + 1 < count; ++i) {
		const uint32_t low = 2 * i, lowNext = low + 2, high = low + 1, highNext = low + 3;
		const uint32_t above = low + 2 * Steps, aboveNext = above + 2;
		add(low, high, highNext), add(low, highNext, lowNext);
		add(high, above, aboveNext), add(high, aboveNext, highNext);
	}
	return solid;
}

Solid Thread(float diameter, float pitch, float from, float to, Along axis) {
	const float radius = diameter / 2 - 0.25f * pitch, chamfer = 0.7f * pitch;
	const Outline core({{0, from},
						{radius - chamfer, from},
						{radius - 0.04f, from + chamfer},
						{radius - 0.04f, to - chamfer},
						{radius - chamfer, to},
						{0, to}});
	return Laid(Lathe(core, Along::Y, 0, 360, 12).With(Flanks(radius, pitch, from + chamfer, to - chamfer, false)),
				axis);
}

Solid InnerThread(float diameter, float pitch, float from, float to, Along axis) {
	return Laid(Flanks(diameter / 2 - 0.25f * pitch, pitch, from + 0.3f * pitch, to - 0.3f * pitch, true), axis);
}

Solid HexBody(float acrossFlats, float from, float to, bool chamferFrom, bool chamferTo, Along axis) {
	// A cone of 30° that leaves a disc a little smaller than the flats.
	const float disc = 0.475f * acrossFlats, corner = acrossFlats / std::sqrt(3.f) + 0.5f;
	const float drop = (corner - disc) * std::tan(30 * DegToRad);
	Pen cone(0, from - 1);
	if (chamferFrom)
		cone.ring = {{0, from}, {disc, from}, {corner, from + drop}};
	else
		cone.To(corner, from - 1);
	if (chamferTo)
		cone.To(corner, to - drop).To(disc, to).To(0, to);
	else
		cone.To(corner, to + 1).To(0, to + 1);
	return Laid(Extrude(Hexagon(acrossFlats), from, to) & Lathe(cone.Close(), Along::Y, 0, 360, 36), axis);
}

Solid Nut(float acrossFlats, float height, float threadDiameter, float pitch) {
	const float hole = threadDiameter / 2 - 0.2f * pitch, sink = threadDiameter / 2 + 0.2f;
	const Outline bore({{0, -1},
						{sink + 1, -1},
						{hole, sink - hole},
						{hole, height - sink + hole},
						{sink + 1, height + 1},
						{0, height + 1}});
	return (HexBody(acrossFlats, 0, height) - Lathe(bore, Along::Y, 0, 360, 24))
		.With(InnerThread(threadDiameter, pitch, sink - hole, height - sink + hole));
}

Solid SpringWasher(float innerDiameter, float width, float thickness, float lift) {
	std::vector<Vec3> path;
	constexpr int Steps = 28;
	const float radius = (innerDiameter + width) / 2;
	for (int i = 0; i <= Steps; ++i) {
		const float turn = float(i) / Steps;
		const Vec2 across = Polar(radius, 3 + 354 * turn);
		path.push_back({across.x, thickness / 2 + lift * turn, across.y});
	}
	SweepOptions upright;
	upright.side = Engine::Up;
	return Sweep(Rectangle(thickness, width), path, upright);
}

/// Cuts a spring's ends flat by pressing what sticks out on to the plane.
static Solid Ground(Solid spring, float length) {
	for (auto& point : spring.points) point.y = std::clamp(point.y, 0.0, double(length));
	for (Solid::Face& face : spring.faces) {
		const double a = spring.points[face.points[0]].y, b = spring.points[face.points[1]].y,
					 c = spring.points[face.points[2]].y;
		if (a != b || b != c || (a > 0 && a < double(length))) continue;
		for (Vec3& normal : face.normals) normal = a > 0 ? Engine::Up : -Engine::Up;
		face.mapped = false;
	}
	return spring;
}

Solid CoilSpring(const Coil& coil) {
	const int steps = int(std::ceil(coil.turns * float(std::clamp(CircleSteps(coil.diameter / 2), 18, 40))));
	const float end = coil.endDiameter > 0 ? coil.endDiameter : coil.diameter;
	const float flat = coil.flatEnds ? 1.f : 0.f, open = coil.turns - 2 * flat;
	const float start = coil.flatEnds ? 0.1f * coil.wire : coil.wire / 2; // ground ends grow thin
	const float rise = coil.length - 2 * start - 2 * flat * coil.wire;    // of the open turns
	std::vector<Vec3> path;
	for (int i = 0; i <= steps; ++i) {
		const float turn = coil.turns * float(i) / float(steps);
		const float height = start + coil.wire * (std::min(turn, flat) + std::max(turn - coil.turns + flat, 0.f)) +
							 rise * Engine::Clamp01((turn - flat) / open);
		const float diameter = coil.diameter + (end - coil.diameter) * turn / coil.turns;
		const Vec2 across = Polar(diameter / 2, 360 * turn);
		path.push_back({across.x, height, across.y});
	}
	const Solid spring = Wire(coil.wire, path);
	return coil.flatEnds ? Ground(spring, coil.length) : spring;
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
	constexpr int Pieces = 4;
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

Solid ExtrudeTwisted(const Outline& outline, float from, float to, float degrees, Along axis) {
	Solid solid = Extrude(outline, from, to, axis);
	Vec3 about(0);
	about[int(axis)] = axis == Along::Z ? 1.f : -1.f; // the outline planes of x and y run against their turn
	const auto turned = [&](Vec3 what, Vec3 where) {
		return Engine::AngleAxis(degrees * (where[int(axis)] - from) / (to - from), about) * what;
	};
	for (Solid::Face& face : solid.faces)
		for (int i = 0; i < 3; ++i) face.normals[i] = turned(face.normals[i], Vec3(solid.points[face.points[i]]));
	for (auto& point : solid.points) point = turned(Vec3(point), Vec3(point));
	return solid;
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

/// Eyes at both sides of a gap that opens towards the first axis.
static Outline WithEyes(const Outline& ring, float eyeRadius, float a, float holeDiameter, float gapDegrees) {
	const float angle = gapDegrees / 2 + std::atan2(a / 2, eyeRadius) / DegToRad;
	const std::vector<Vec2> eyes{Polar(eyeRadius, angle), Polar(eyeRadius, -angle)};
	return ((ring + Circle(a).Copies(eyes)) - Circle(holeDiameter).Copies(eyes)).Rounded(0.2f, 0.3f);
}

Outline ShaftCirclip(float innerDiameter, float b, float a, float holeDiameter) {
	// Widest opposite the gap: two circles whose centres lie apart.
	const float gap = 24;
	const Outline ring = Circle(innerDiameter + 1.6f * b, {-0.2f * b, 0}) - Circle(innerDiameter);
	return WithEyes(ring - Arc(innerDiameter * 3, 0, -gap / 2, gap / 2), innerDiameter / 2 + a / 2, a, holeDiameter,
					gap);
}

Outline BoreCirclip(float outerDiameter, float b, float a, float holeDiameter) {
	const float gap = 30;
	const Outline ring = Circle(outerDiameter) - Circle(outerDiameter - 1.6f * b, {0.2f * b, 0});
	return WithEyes(ring - Arc(outerDiameter * 3, 0, -gap / 2, gap / 2), outerDiameter / 2 - a / 2, a, holeDiameter,
					gap);
}

Solid ORing(float innerDiameter, float cord) {
	return Lathe(Outline(OnCircle(12, cord / 2)).Moved({(innerDiameter + cord) / 2, 0})).Of(PbrKind::RubberNBR);
}

Solid BallBearing(float innerDiameter, float outerDiameter, float width, int balls, float ballDiameter) {
	const float pitch = (innerDiameter + outerDiameter) / 4, middle = width / 2, wall = 0.52f * ballDiameter;
	const float land = 0.3f * ballDiameter; // how far the rings stay from the middle of the balls
	const Outline track = Circle(2 * wall, {pitch, middle});
	const Outline inner =
		Rectangle(pitch - land - innerDiameter / 2, width, {(pitch - land + innerDiameter / 2) / 2, middle}) - track;
	const Outline outer =
		Rectangle(outerDiameter / 2 - pitch - land, width, {(pitch + land + outerDiameter / 2) / 2, middle}) - track;
	Solid bearing = Lathe(inner.Rounded(0.5f, 0)).With(Lathe(outer.Rounded(0.5f, 0))).Of(PbrKind::SteelPolished);
	// Most of a ball is hidden: few pieces will do.
	Pen half(0, -ballDiameter / 2);
	for (int i = 1; i <= 8; ++i) half.To(Polar(ballDiameter / 2, 22.5f * float(i) - 90));
	const Solid ball = Lathe(half.Close(), Along::Y, 0, 360, 16).Moved({pitch, middle, 0});
	// Two pressed bands, bulging over every ball.
	const Solid shell = Lathe(
		Pen(0, 0.2f).To(0.46f * ballDiameter, 0.2f).ArcTo({0, 0.54f * ballDiameter}, 0.12f * ballDiameter).Close(),
		Along::Y, 0, 360, 12);
	const Solid band = Lathe(Rectangle(0.36f * ballDiameter, 0.7f, {pitch, 0.35f}));
	const Solid side = band.With(shell.Moved({pitch, 0, 0}).Around(balls, Along::Y));
	const Solid cage =
		side.Moved({0, middle, 0}).With(side.Mirrored(Along::Y).Moved({0, middle, 0})).Of(PbrKind::SteelZinc);
	return bearing.With(ball.Around(balls, Along::Y).Of(PbrKind::SteelPolished)).With(cage);
}

Solid RollerCage(float innerDiameter, float outerDiameter, float width, int rollers, float rollerDiameter,
				 float rollerLength) {
	const float pitch = (innerDiameter + outerDiameter) / 4, middle = width / 2;
	const float thickness = std::min(0.55f * rollerDiameter, (outerDiameter - innerDiameter) / 2 * 0.7f);
	const Solid pocket = Block({pitch - rollerDiameter, middle - rollerLength / 2 - 0.15f, -0.42f * rollerDiameter},
							   {pitch + rollerDiameter, middle + rollerLength / 2 + 0.15f, 0.42f * rollerDiameter});
	const int steps = rollers * ((35 + rollers) / rollers);
	const Solid cage =
		Lathe(Rectangle(thickness, width, {pitch, middle}), Along::Y, 0, 360, steps) - pocket.Around(rollers, Along::Y);
	const Solid needle =
		Lathe(Rectangle(rollerDiameter / 2, rollerLength, {rollerDiameter / 4, middle}), Along::Y, 0, 360, 12);
	return cage.Of(PbrKind::SteelZinc)
		.With(needle.Moved({pitch, 0, 0}).Around(rollers, Along::Y).Of(PbrKind::SteelPolished));
}

Solid ShaftSeal(float innerDiameter, float outerDiameter, float width) {
	const float in = innerDiameter / 2, out = outerDiameter / 2;
	// Rubber all round, the case's sheet bare on the closed side, a lip that touches the shaft, behind it the groove of
	// its spring.
	const Outline body = Pen(in + 2.2f, 0)
							 .To(in + 3, 0)
							 .To(in + 3, 0.5f)
							 .To(out - 1.6f, 0.5f)
							 .To(out - 1.6f, 0)
							 .To(out - 0.6f, 0)
							 .To(out, 0.6f)
							 .To(out, width - 0.4f)
							 .To(out - 0.4f, width)
							 .To(out - 1.6f, width)
							 .To(out - 1.6f, 1.6f)
							 .To(in + 3.2f, 1.6f)
							 .To(in + 2.2f, 0.75f * width)
							 .To(in + 1.2f, 0.8f * width)
							 .To(in, 0.62f * width)
							 .To(in + 1.2f, 0.3f * width)
							 .Close();
	const Solid spring = Lathe(Outline(OnCircle(8, 0.6f)).Moved({in + 2.3f, 0.78f * width}));
	const Solid sheet = Lathe(Rectangle(out - in - 4.6f, 0.6f, {(in + out + 1.4f) / 2, 0.55f}));
	return Lathe(body.Rounded(0.15f))
		.Of(PbrKind::RubberNBR)
		.With(sheet.Of(PbrKind::SteelZinc))
		.With(spring.Of(PbrKind::SteelPolished));
}

} // namespace Torvella::Models
