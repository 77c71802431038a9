/*
 * Describes solids by functions that give a signed distance, negative inside and positive outside,
 * each with a box around it. Bend supplies the cubic curves behind Spline, Line, Course and Pipe;
 * outlines and centre lines become forms, which Join, Common and Cut combine into new ones holding
 * their own copies of the old functions. Normal, OnSurface and Hit learn about a form solely by
 * asking its distance at points. Several of these distances are estimates that are good near the
 * surface, so the searches limit their steps.
 */
#include "form.h"

namespace Torvella::Models {

using Engine::Box;
using Engine::Vec3;

// Curves

/// Second derivatives of the natural cubic curve through values at rising knots.
template <class Value>
static std::vector<Value> Bend(const std::vector<double>& x, const std::vector<Value>& y) {
	// Solves the chain of equations in one sweep forwards, which leaves each bend depending on the
	// next, and one backwards. The ends stay 0, so two points give a straight line. Equal knots
	// would divide by zero. Knots 0, 1, 2 with values 0, 1, 0 have pivot 4 and a middle bend of
	// −12 / 4 = −3.
	const size_t n = x.size();
	std::vector<Value> bend(n, Value(0)), rest(n, Value(0));
	std::vector<double> share(n, 0);
	for (size_t i = 1; i + 1 < n; ++i) {
		const double before = x[i] - x[i - 1], after = x[i + 1] - x[i];
		const double pivot = 2 * (before + after) - before * share[i - 1];
		share[i] = after / pivot;
		rest[i] = (((y[i + 1] - y[i]) / after - (y[i] - y[i - 1]) / before) * 6.0 - rest[i - 1] * before) / pivot;
	}
	// Runs from the last but one down to 1, as each bend needs the one after it.
	for (size_t i = n - 1; i-- > 1;) bend[i] = rest[i] - bend[i + 1] * share[i];
	return bend;
}

// The points must come with rising x, and there must be at least two, since the end slopes read a
// neighbour.
Spline::Spline(std::vector<Point2> through) : points(std::move(through)) {
	std::vector<double> x, y;
	for (const Point2 p : points) x.push_back(p.x), y.push_back(p.y);
	bend = Bend(x, y);
}

double Spline::operator()(double x) const {
	const auto slope = [&](size_t i, double h, double atStart) {
		return (points[i + 1].y - points[i].y) / h -
			   h / 6 * (atStart ? 2 * bend[i] + bend[i + 1] : -bend[i] - 2 * bend[i + 1]);
	};
	const size_t last = points.size() - 1;
	// Beyond the ends the curve goes on straight with its slope there; the cubic itself would
	// swing away.
	if (x <= points[0].x) return points[0].y + (x - points[0].x) * slope(0, points[1].x - points[0].x, true);
	if (x >= points[last].x)
		return points[last].y + (x - points[last].x) * slope(last - 1, points[last].x - points[last - 1].x, false);
	size_t i = 0;
	while (x > points[i + 1].x) ++i;
	const double h = points[i + 1].x - points[i].x, b = (x - points[i].x) / h, a = 1 - b;
	// The cubic terms vanish at a = 0 and a = 1, so the curve passes exactly through its points.
	return a * points[i].y + b * points[i + 1].y +
		   ((a * a * a - a) * bend[i] + (b * b * b - b) * bend[i + 1]) * h * h / 6;
}

Line::Line(std::vector<Point2> through, bool closed) : closed(closed) {
	// Twice the signed area; just its sign matters. Closed outlines are turned anticlockwise so
	// that Nearest finds the inside negative, whichever way the caller listed the corners. Open
	// lines keep their direction, which decides their negative side.
	double area = 0;
	for (size_t i = 0, j = through.size() - 1; i < through.size(); j = i++)
		area += through[j].x * through[i].y - through[i].x * through[j].y;
	if (closed && area < 0) std::reverse(through.begin(), through.end());
	// A closed line goes round once more at both ends, so that it meets itself without a kink.
	const int n = int(through.size()), wrap = closed ? std::min(n, 8) : 0;
	double s = 0, start = 0, end = 0;
	for (int i = -wrap; i < n + (closed ? wrap + 1 : 0); ++i) {
		const Point2 p = through[size_t((i + n) % n)];
		if (!points.empty()) s += glm::distance(points.back(), p);
		if (i == 0) start = s;
		// For a closed line the end is where point 0 comes round again; for an open one it moves
		// on to the last point.
		end = i == n || !closed ? s : end;
		points.push_back(p);
		knots.push_back(s);
	}
	// Puts s = 0 at the first point given. The extra points of a closed line then lie below 0 and
	// beyond the length. As s adds up the straight distances between points, it is close to the
	// true arc length but not equal to it.
	for (double& knot : knots) knot -= start;
	bend = Bend(knots, points);
	length = end - start;
	// Samples for Nearest about 6 apart, within limits that keep short lines fine and long ones
	// affordable: length 600 gives 100 pieces, length 60 gives 40 of 1.5.
	const int count = std::clamp(int(length / 6), 40, 400);
	step = length / count;
	for (int i = 0; i <= count; ++i) samples.push_back(At(i * step));
}

size_t Line::Piece(double s) const {
	// Leaves out the first and last knot, so that an s outside the knots still yields a valid
	// first or last piece.
	const auto after = std::upper_bound(knots.begin() + 1, knots.end() - 1, s);
	return size_t(after - knots.begin()) - 1;
}

Point2 Line::At(double s) const {
	const size_t i = Piece(s);
	const double h = knots[i + 1] - knots[i], b = (s - knots[i]) / h, a = 1 - b;
	// Happens just beyond the outermost knots. Derivative clamps its share, so it gives the slope
	// at the end, and the line goes on straight from there.
	if (b < 0 || b > 1) return points[b < 0 ? i : i + 1] + Derivative(s) * (b < 0 ? b * h : (b - 1) * h);
	return points[i] * a + points[i + 1] * b +
		   (bend[i] * (a * a * a - a) + bend[i + 1] * (b * b * b - b)) * (h * h / 6);
}

Point2 Line::Derivative(double s) const {
	const size_t i = Piece(s);
	const double h = knots[i + 1] - knots[i], b = std::clamp((s - knots[i]) / h, 0.0, 1.0), a = 1 - b;
	return (points[i + 1] - points[i]) / h + (bend[i + 1] * (3 * b * b - 1) - bend[i] * (3 * a * a - 1)) * (h / 6);
}
Point2 Line::Direction(double s) const { return glm::normalize(Derivative(s)); }

Line::Place Line::Nearest(Point2 p) const {
	// First among few points, then among all round the two nearest of these.
	const auto squared = [&](size_t i) {
		const Point2 off = samples[i] - p;
		return glm::dot(off, off);
	};
	constexpr size_t Stride = 8;
	size_t best = 0, second = 0;
	double least = INFINITY, next = INFINITY;
	for (size_t i = 0; i < samples.size(); i += Stride) {
		const double d = squared(i);
		if (d < least) {
			// The former best is kept as second if it is not merely the neighbouring probe. A line
			// may pass near the point twice, and the coarse pass can favour the wrong stretch.
			if (i - best > Stride) second = best, next = least;
			best = i, least = d;
		} else if (d < next && i - best > Stride)
			second = i, next = d;
	}
	// The list copies both numbers before the loop, so changing `best` inside does not move the
	// stretch searched next.
	for (const size_t middle : {best, second})
		for (size_t i = middle > Stride ? middle - Stride : 0; i < std::min(middle + Stride, samples.size()); ++i)
			if (const double d = squared(i); d < least) least = d, best = i;
	double s = double(best) * step;
	if (!closed && (best == 0 || best + 1 == samples.size())) {
		// How far the point lies beyond the end, along the end's direction. A positive amount at
		// the last sample, or a negative one at the first, takes s outside the line, and the
		// refinement below is then skipped.
		const double past = glm::dot(p - samples[best], Direction(s));
		if (best == 0 ? past < 0 : past > 0) s += past;
	}
	for (int round = 0; round < 5 && (closed || (s >= 0 && s <= length)); ++round) {
		const size_t i = Piece(s);
		const double h = knots[i + 1] - knots[i], b = std::clamp((s - knots[i]) / h, 0.0, 1.0);
		const Point2 off = At(s) - p, way = Derivative(s), turn = bend[i] * (1 - b) + bend[i + 1] * b;
		// Newton's step towards the place where the way to the point stands square to the line.
		// The floor of 0.2 keeps it finite and downhill near a centre of curvature, and the limit
		// of one sample stops it from jumping to another stretch.
		const double steep = glm::dot(way, way) + glm::dot(off, turn), by = glm::dot(off, way) / std::max(steep, 0.2);
		s -= std::clamp(by, -step, step);
		if (std::abs(by) < 1e-7) break;
	}
	// Negative lies to the left of the direction of travel: going along +x, a point at y = 1 has
	// across = −1. On an anticlockwise outline that is the inside.
	const Point2 way = Direction(s), off = p - At(s);
	// Past the ends of an open line the straight lines go on.
	const double across = way.y * off.x - way.x * off.y;
	if (!closed && (s < 0 || s > length)) return {s, across};
	return {s, across < 0 ? -glm::length(off) : glm::length(off)};
}

Line Rounded(const std::vector<Point2>& corners, double radius, double grown) {
	std::vector<Point2> points;
	const size_t n = corners.size();
	double area = 0;
	for (size_t i = 0, j = n - 1; i < n; j = i++) area += corners[j].x * corners[i].y - corners[i].x * corners[j].y;
	for (size_t i = 0; i < n; ++i) {
		const Point2 here = corners[i], before = glm::normalize(corners[(i + n - 1) % n] - here),
					 after = glm::normalize(corners[(i + 1) % n] - here);
		// Half the angle at the corner. The corner must really turn: on a straight run both
		// neighbours' directions cancel and the centre cannot be found.
		const double half = std::acos(std::clamp(glm::dot(before, after), -1.0, 1.0)) / 2;
		// The centre lies on the bisector, and the arc touches the sides at radius / tan(half). A
		// right angle with radius 10 has its centre 14.1 from the corner and touches 10 along each
		// side.
		const Point2 centre = here + glm::normalize(before + after) * (radius / std::sin(half));
		const Point2 from = here + before * (radius / std::tan(half)), to = here + after * (radius / std::tan(half));
		const Point2 a = glm::normalize(from - centre), b = glm::normalize(to - centre);
		for (int k = 0; k <= 6; ++k) {
			// The sine weights turn evenly from a to b, so the seven points are equally spaced.
			// Growing widens the arc about the same centre.
			const double angle = glm::pi<double>() - 2 * half, t = k / 6.0;
			points.push_back(centre + (a * std::sin((1 - t) * angle) + b * std::sin(t * angle)) / std::sin(angle) *
										  (radius + grown));
		}
		// Points on the straight, denser where it begins.
		const Point2 next = corners[(i + 1) % n], onward = glm::normalize(next - here),
					 side = Point2{onward.y, -onward.x} * (area > 0 ? grown : -grown);
		const Point2 further = glm::normalize(corners[(i + 2) % n] - next);
		const double nextHalf = std::acos(std::clamp(glm::dot(-onward, further), -1.0, 1.0)) / 2;
		const Point2 end = next - onward * (radius / std::tan(nextHalf));
		const double length = glm::dot(end - to, onward);
		// When little or no straight is left between two arcs, no points are put there; with a
		// negative length they would run backwards.
		if (length > radius * 0.3)
			for (const double t : {0.08, 0.25, 0.5, 0.75, 0.92}) points.push_back(to + onward * (length * t) + side);
	}
	return Line(points, true);
}

std::vector<Point3> Course(const std::vector<Point3>& given, double step, bool closed) {
	std::vector<Point3> through = given;
	const int n = int(given.size()), wrap = closed ? std::min(n, 6) : 0;
	if (closed) {
		through.clear();
		// Adds up to six points before and after the loop, so that the free ends of the natural
		// curve lie away from the part that is used.
		for (int i = -wrap; i <= n + wrap; ++i) through.push_back(given[size_t((i + n) % n)]);
	}
	std::vector<double> knots{0};
	for (size_t i = 1; i < through.size(); ++i)
		knots.push_back(knots.back() + glm::distance(through[i - 1], through[i]));
	const std::vector<Point3> bend = Bend(knots, through);
	const double start = knots[size_t(wrap)], end = knots[knots.size() - 1 - size_t(wrap)];
	// Rounded up, so pieces never exceed the step along the knots: 100 at step 30 gives 4 pieces
	// of 25.
	const int count = std::max(1, int(std::ceil((end - start) / step)));
	std::vector<Point3> path;
	size_t i = 0;
	// An open course also gets its end point. A closed one leaves it out, because it would repeat
	// the first.
	for (int k = 0; k < count + !closed; ++k) {
		const double s = start + (end - start) * k / count;
		while (i + 2 < knots.size() && s > knots[i + 1]) ++i;
		const double h = knots[i + 1] - knots[i], b = (s - knots[i]) / h, a = 1 - b;
		path.push_back(through[i] * a + through[i + 1] * b +
					   (bend[i] * (a * a * a - a) + bend[i + 1] * (b * b * b - b)) * (h * h / 6));
	}
	return path;
}

// Forms

Form Form::Grown(double mm) const {
	// A negative amount shrinks both the form and its box.
	return {[from = distance, mm](Point3 p) { return from(p) - mm; }, {bounds.min - float(mm), bounds.max + float(mm)}};
}
Form Form::Moved(Point3 by) const {
	return {[from = distance, by](Point3 p) { return from(p - by); }, {bounds.min + Vec3(by), bounds.max + Vec3(by)}};
}

static Point3 Slope(const Form& form, Point3 p) {
	constexpr double H = 0.05;
	const auto along = [&](Point3 by) { return form.distance(p + by) - form.distance(p - by); };
	return Point3{along({H, 0, 0}), along({0, H, 0}), along({0, 0, H})} / (2 * H);
}
Point3 Form::Normal(Point3 p) const {
	const Point3 slope = Slope(*this, p);
	const double steep = glm::length(slope);
	// Where the distance has no slope, as at a centre, there is no direction to give, so up stands
	// in.
	return steep > 1e-9 ? slope / steep : Point3(0, 1, 0);
}
Point3 Form::OnSurface(Point3 p) const {
	for (int round = 0; round < 6; ++round) {
		const double off = distance(p);
		if (std::abs(off) < 1e-4) break;
		const Point3 slope = Slope(*this, p);
		// Dividing by the squared slope corrects for functions that do not grow by 1 per mm: at
		// slope 0.5, a value of 1 moves the point by 2. The floor limits leaps where the slope
		// fades. After six rounds the point is returned as it is.
		p -= slope * (off / std::max(glm::dot(slope, slope), 0.05));
	}
	return p;
}
// `way` should have length 1, or `at` does not count in mm. A start inside the form is returned at
// once as the hit.
std::optional<Point3> Form::Hit(Point3 from, Point3 way, double reach) const {
	double before = 0;
	for (double at = 0; at < reach;) {
		const double off = distance(from + way * at);
		if (off < 0) {
			// The surface lies between the last step outside and this one inside; halving narrows
			// it down and the inner end is returned.
			double inside = at, outside = before;
			for (int i = 0; i < 40; ++i) {
				const double middle = (inside + outside) / 2;
				(distance(from + way * middle) < 0 ? inside : outside) = middle;
			}
			return from + way * inside;
		}
		before = at;
		// Goes half the distance, as the estimates may be too large. The least step of 0.2 keeps
		// grazing rays moving, though it can pass over a thinner wall.
		at += std::clamp(off * 0.5, 0.2, 10.0);
	}
	return std::nullopt;
}

double Blend(double a, double b, double round) {
	if (round <= 0) return std::min(a, b);
	// Where the two distances differ by less than k, the result sinks below both, which fills the
	// corner. With round 3, k is 6.6, and two equal distances sink by 1.1; from a difference of
	// 6.6 on it is the plain minimum.
	const double k = 2.2 * round, h = std::max(k - std::abs(a - b), 0.0) / k;
	return std::min(a, b) - h * h * h * k / 6;
}

Form Join(const Form& a, const Form& b, double round) {
	Box box = a.bounds;
	box.Add(b.bounds);
	return {[=, one = a.distance, other = b.distance](Point3 p) { return Blend(one(p), other(p), round); }, box};
}
Form Join(const Form& a, const Form& b, std::function<double(Point3)> round) {
	Box box = a.bounds;
	box.Add(b.bounds);
	return {[=, one = a.distance, other = b.distance](Point3 p) { return Blend(one(p), other(p), round(p)); }, box};
}
Form Common(const Form& a, const Form& b, double round) {
	// Both forms must hold, so the overlap of the boxes is enough. Negating before and after Blend
	// makes a maximum of its minimum, with rounded edges.
	const Box box{glm::max(a.bounds.min, b.bounds.min), glm::min(a.bounds.max, b.bounds.max)};
	return {[=, one = a.distance, other = b.distance](Point3 p) { return -Blend(-one(p), -other(p), round); }, box};
}
Form Cut(const Form& a, const Form& tool, double round) {
	// Turning the sign of the tool keeps what is outside it. Cutting just removes, so the first
	// form's box still holds.
	return {[=, one = a.distance, other = tool.distance](Point3 p) { return -Blend(-one(p), other(p), round); },
			a.bounds};
}

Form Blow(const Box& bounds, std::function<double(double, double)> halfWidth, std::vector<Edge> edges) {
	return {[=](Point3 p) {
				// x² = width²·(1 − Σ (1 − depth/reach)^fullness): smooth where the surface turns over an edge, too.
				double share = 1, steep = 4 * p.x * p.x;
				// The floor of 20 keeps the divisor below away from zero where the width given
				// runs out.
				const double width = std::max(halfWidth(p.z, p.y), 20.0), square = width * width;
				for (const Edge& edge : edges) {
					// 1 at the edge, 0 at the full reach, above 1 outside. With fullness 2,
					// halfway in gives 0.5, the share falls by 0.25, and the surface stands at
					// √0.75, about 0.87 of the width.
					const double reach = edge.reach(p.z, p.y), left = 1 - edge.depth(p.z, p.y) / reach;
					if (left <= 0) continue;
					const double n = edge.fullness, before = left > 1 ? 1 : std::pow(left, n - 1);
					// Outside the edge the power gives way to its tangent at 1, so value and slope
					// go on without a jump.
					share -= left > 1 ? 1 + n * (left - 1) : before * left;
					const double rise = square * n / reach * before;
					steep += rise * rise;
				}
				// The value divided by its steepness is about the distance in mm. Near the middle
				// plane the steepness fades, and the floor prevents huge results.
				return (p.x * p.x - square * share) / std::max(std::sqrt(steep), 0.7 * width);
			},
			bounds};
}

double Sheet::Off(Point3 p, double& along) const {
	const Line::Place place = middle.Nearest({p.z, p.y});
	// Hands the place along the middle line back to the caller, which needs it for the bulge and
	// the outline.
	along = place.s;
	return place.distance - bulge(along, p.x);
}
Point3 Sheet::At(double along, double x, double off) const {
	// Undoes Off: the sideways direction is the one Nearest counts as positive. The middle line
	// holds z and y, hence the swapped order on return.
	const Point2 way = middle.Direction(along), at = middle.At(along) + Point2{way.y, -way.x} * (off + bulge(along, x));
	return {x, at.y, at.x};
}
Form Sheet::Solid(const Box& bounds) const {
	return {[sheet = *this](Point3 p) {
				double along = 0;
				const double off = sheet.Off(p, along), half = sheet.thickness / 2;
				// The bulge's rise over 1 mm across. A slanted sheet is nearer than the offset
				// says: slope 0.75 divides it by 1.25.
				const double slope = (sheet.bulge(along, p.x + 0.5) - sheet.bulge(along, p.x - 0.5));
				const double across = std::abs(off) / std::sqrt(1 + slope * slope);
				// The outline is drawn in by half the thickness and the rim rounded by as much, so
				// the sheet ends exactly on the outline.
				const double out = std::max(sheet.outline.Nearest({along, p.x}).distance + half, 0.0);
				return std::sqrt(across * across + out * out) - half;
			},
			bounds};
}

Form Through(const Line& outline, int axis, double from, double to) {
	// Swaps the chosen axis with z. Doing it twice restores the point, so the same function leads
	// into the flat view and back.
	const auto read = [axis](Point3 p) {
		return axis == 0 ? Point3{p.z, p.y, p.x} : axis == 1 ? Point3{p.x, p.z, p.y} : p;
	};
	Box flat;
	for (double s = 0; s < outline.Length(); s += 2) flat.Add(Vec3(Point3(outline.At(s), from)));
	flat.max.z = float(to);
	Box box;
	box.Add(Vec3(read(flat.min)));
	box.Add(Vec3(read(flat.max)));
	return {[=](Point3 p) {
				const Point3 q = read(p);
				// The largest of the three is negative just where the point is within the outline
				// and between both ends. `from` must be below `to`, and the outline closed.
				return std::max({outline.Nearest(Point2(q)).distance, from - q.z, q.z - to});
			},
			box};
}

Form Pipe(const std::vector<Point3>& through, std::function<double(double)> radius) {
	// A smooth curve, drawn as short pieces whose places are found exactly enough.
	std::vector<double> knots{0};
	for (size_t i = 1; i < through.size(); ++i)
		knots.push_back(knots.back() + glm::distance(through[i - 1], through[i]));
	const std::vector<Point3> bend = Bend(knots, through);
	const auto at = [=](double s) {
		size_t i = 0;
		while (i + 2 < knots.size() && s > knots[i + 1]) ++i;
		const double h = knots[i + 1] - knots[i], b = (s - knots[i]) / h, a = 1 - b;
		return through[i] * a + through[i + 1] * b +
			   (bend[i] * (a * a * a - a) + bend[i + 1] * (b * b * b - b)) * (h * h / 6);
	};
	const double length = knots.back();
	// Samples about 6 apart and at least four pieces; they give the box and the starting places
	// for the search.
	const int count = std::max(4, int(length / 6));
	std::vector<Point3> samples;
	Box box;
	for (int i = 0; i <= count; ++i) {
		const double t = double(i) / count;
		samples.push_back(at(t * length));
		box.Add({Vec3(samples.back() - radius(t)), Vec3(samples.back() + radius(t))});
	}
	return {[=](Point3 p) {
				int best = 0;
				for (int i = 1; i <= count; ++i)
					if (glm::distance(p, samples[size_t(i)]) < glm::distance(p, samples[size_t(best)])) best = i;
				// Begins at the nearest sample and refines by Newton steps, with derivatives taken
				// from points 0.1 to both sides. Clamping s to the length makes the ends round
				// caps.
				double s = length * best / count;
				for (int i = 0; i < 4; ++i) {
					constexpr double H = 0.1;
					const Point3 here = at(s), before = at(s - H), after = at(s + H), way = (after - before) / (2 * H);
					const double steep =
						glm::dot(way, way) + glm::dot(here - p, (after + before - 2.0 * here) / (H * H));
					s = std::clamp(s - glm::dot(here - p, way) / std::max(steep, 0.2), 0.0, length);
				}
				return glm::distance(p, at(s)) - radius(s / length);
			},
			box};
}

Form Egg(Point3 centre, Point3 half) {
	return {[=](Point3 p) {
				const Point3 q = (p - centre) / half, steep = q / half;
				const double r = glm::length(q);
				// An estimate of the distance to the ellipsoid, exact when all three half axes are
				// equal. The floor avoids dividing by zero at the centre.
				return r * (r - 1) / std::max(glm::length(steep), 1e-3 / glm::length(half));
			},
			{Vec3(centre - half), Vec3(centre + half)}};
}

Form Half(Point3 at, Point3 outwards) {
	const Point3 normal = glm::normalize(outwards);
	// Negative behind the plane, on the side away from `outwards`. The solid has no end, so its
	// box is a nominal 3000 each way; Common crops the other form's box to it.
	return {[=](Point3 p) { return glm::dot(p - at, normal); }, {Vec3(-3000), Vec3(3000)}};
}

} // namespace Torvella::Models
