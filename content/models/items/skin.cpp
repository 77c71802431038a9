/*
 * Makes triangle skins, either from a form's distance field or by sweeping and turning outlines.
 * Press takes the first way: Net weaves a raw skin from grid samples, Thin drops triangles, the
 * points that remain are moved on to the form, and Light then fits normals and divides triangles
 * that are still lit wrongly. The other makers place rings or flat faces directly, with normals
 * worked out from the geometry. Throughout, `points` and `normals` run in parallel and `corners`
 * holds three indices into them per triangle, so a step that renumbers points has to rebuild all
 * three together.
 */
#include "skin.h"

#include "thinning.h"

namespace Torvella::Models {

using Engine::Box;
using Engine::Vec3;

namespace {

/// Finds the surface in a grid of cells, of which only blocks near it are looked at: a point in each cell that it
/// passes, a face across each edge that it cuts.
class Net {
public:
	Net(const Form& form, double cell) : form(form), cell(cell), origin(Point3(form.bounds.min) - 2 * cell) {
		// The margin of two cells on both sides keeps the surface off the border of the grid. A
		// form 21 mm long with cells of 1 mm needs 25 cells, which gives 25 / 8 + 1 = 4 blocks.
		const Point3 size = (Point3(form.bounds.max) + 2 * cell - origin) / cell;
		for (int i = 0; i < 3; ++i) blocks[i] = int(size[i]) / Side + 1;
	}

	// Sampling the field runs in parallel, but joining runs block after block, because it numbers
	// points in the shared `cells` and appends to the skin. That also gives the same order of
	// points on each run.
	void Weave(Skin& skin) {
		for (int z = 0; z < blocks[2]; ++z)
			for (int y = 0; y < blocks[1]; ++y)
				for (int x = 0; x < blocks[0]; ++x) parts.push_back({{x * Side, y * Side, z * Side}, {}});
		InParallel(parts.size(), [&](size_t i) { Fill(parts[i]); });
		for (const Part& part : parts)
			if (!part.values.empty()) Join(part, skin);
		// Two steps along the grid's slope bring each point closer to the surface. Dividing by the
		// squared slope allows for fields that do not grow by 1 per mm: at a distance of 0.2 and a
		// slope of 0.5 the point moves 0.2 / 0.25 * 0.5 = 0.4. The clamp to half a cell and the
		// floor of 0.1 keep a point from being flung away where the field is nearly flat.
		InParallel(skin.points.size(), [&](size_t i) {
			for (int round = 0; round < 2; ++round) {
				const double off = std::clamp(form.distance(skin.points[i]), -0.5 * cell, 0.5 * cell);
				skin.points[i] -= slopes[i] * (off / std::max(glm::dot(slopes[i], slopes[i]), 0.1));
			}
		});
	}

private:
	static constexpr int Side = 8;

	// Each coordinate has 21 bits to itself, so keys differ as long as the cell numbers lie from
	// -8 to below 2^21 - 8.
	static uint64_t Key(int x, int y, int z) { return uint64_t(x + 8) << 42 | uint64_t(y + 8) << 21 | uint64_t(z + 8); }

	/// A block's corner values, with one layer before it, whose cells share faces with it. None far from the surface.
	struct Part {
		// In cells of the whole grid. Corner 1 of the part lies here and corner 0 one cell before
		// it, which is why Place subtracts 1.
		glm::ivec3 start;
		std::vector<double> values;
		// Ten corners a side: one for the layer before, eight where the block's own edges start,
		// and one where the last of them end.
		static constexpr int N = Side + 2;
		double At(glm::ivec3 i) const { return values[size_t((i.z * N + i.y) * N + i.x)]; }
	};
	Point3 Place(const Part& part, Point3 local) const { return origin + (Point3(part.start - 1) + local) * cell; }

	void Fill(Part& part) const {
		// Measured from the middle, the furthest sample is 5 cells away along each axis, about 8.7
		// cells in all, while the limit is 12.8 cells. The room between lets a field overstate
		// distances by nearly half before a block with surface in it is skipped.
		if (std::abs(form.distance(Place(part, Point3(1 + 0.5 * Side)))) > Side * cell * 1.6) return;
		part.values.reserve(Part::N * Part::N * Part::N);
		for (int z = 0; z < Part::N; ++z)
			for (int y = 0; y < Part::N; ++y)
				for (int x = 0; x < Part::N; ++x) {
					const double value = form.distance(Place(part, {x, y, z}));
					// An exact zero would count as outside in the tests for `< 0` but not in
					// Join's test for `start > 0`, and the face there would be wound the wrong way
					// round.
					part.values.push_back(value == 0 ? 1e-9 : value);
				}
	}

	// Looks at edges that start at corners 1 to 8, so each edge of the grid belongs to one block
	// and its face is made once. The cells round such an edge may lie in the layer before, and
	// their points are then shared with the neighbouring block through `cells`.
	void Join(const Part& part, Skin& skin) {
		const auto point = [&](glm::ivec3 at) {
			const glm::ivec3 whole = part.start + at;
			// The number is taken before the point exists, so AddPoint must append exactly one
			// point, and one slope with it.
			const auto [known, fresh] = cells.try_emplace(Key(whole.x, whole.y, whole.z), uint32_t(skin.points.size()));
			if (fresh) AddPoint(part, at, skin);
			return known->second;
		};
		for (int z = 1; z <= Side; ++z)
			for (int y = 1; y <= Side; ++y)
				for (int x = 1; x <= Side; ++x)
					for (int axis = 0; axis < 3; ++axis) {
						const glm::ivec3 from{x, y, z};
						glm::ivec3 to = from;
						++to[axis];
						const double start = part.At(from);
						if ((start < 0) == (part.At(to) < 0)) continue;
						// The four cells round this edge.
						uint32_t corner[4];
						// Goes round the edge in a ring: the cell itself, one step back on the
						// first side axis, back on both, back on the second only. A different
						// order would make the four-sided face cross itself.
						for (int i = 0; i < 4; ++i) {
							glm::ivec3 beside = from;
							beside[(axis + 1) % 3] -= i == 1 || i == 2;
							beside[(axis + 2) % 3] -= i >= 2;
							corner[i] = point(beside);
						}
						// The ring is wound to look along the axis, which is outwards when the
						// edge starts inside. Where it starts outside, swapping two opposite
						// corners turns the face round.
						if (start > 0) std::swap(corner[1], corner[3]);
						const auto apart = [&](int i, int j) {
							return glm::distance(skin.points[corner[i]], skin.points[corner[j]]);
						};
						// The face is split along its shorter diagonal, which avoids slivers. With
						// `first` = 1 the triangles are 1, 2, 3 and 3, 0, 1.
						const int first = apart(0, 2) < apart(1, 3) ? 0 : 1;
						for (const int i : {0, 2})
							for (const int k : {0, 1, 2}) skin.corners.push_back(corner[(first + i + k) % 4]);
					}
	}

	/// In the middle of where the surface cuts the cell's edges.
	void AddPoint(const Part& part, glm::ivec3 at, Skin& skin) {
		// The slope along each axis is the mean of the differences over the cell's four edges in
		// that direction, cut or not.
		Point3 sum(0), slope(0);
		int count = 0;
		for (int axis = 0; axis < 3; ++axis)
			for (int i = 0; i < 4; ++i) {
				glm::ivec3 a = at;
				a[(axis + 1) % 3] += i & 1;
				a[(axis + 2) % 3] += i >> 1;
				glm::ivec3 b = a;
				++b[axis];
				const double from = part.At(a), to = part.At(b);
				slope[axis] += (to - from) / (4 * cell);
				if ((from < 0) == (to < 0)) continue;
				Point3 cut(a);
				// Where the straight line between the two values crosses zero: from -1 to 3 it is
				// -1 / -4, a quarter of the way.
				cut[axis] += from / (from - to);
				sum += cut;
				++count;
			}
		skin.points.push_back(Place(part, sum / double(std::max(count, 1))));
		slopes.push_back(slope);
	}

	std::vector<Part> parts;
	// Kept in step with the skin's points, since Weave looks them up by the same number.
	std::vector<Point3> slopes; // of the field at each point
	const Form& form;
	double cell;
	Point3 origin;
	int blocks[3];
	// From a cell's key to the number of its point, for all blocks together.
	std::unordered_map<uint64_t, uint32_t> cells;
};

/// Gives a surface's points the normals with which its triangles are lit most like the form itself, and divides those
/// that are not lit well enough even so.
class Light {
public:
	// The angle in radians is later compared with the length of the difference between two unit
	// normals, which is nearly the same for small angles.
	Light(Skin& skin, const Form& form, double degrees)
		: skin(skin), form(form), enough(float(degrees * Engine::DegToRad)) {}

	// Divides at most six times, and each division is followed by another Measure and Fit, so the
	// last triangles also get fitted normals.
	void Set() {
		for (int round = 0; round < 7; ++round) {
			Measure();
			Fit();
			if (round == 6 || !Divide()) break;
		}
	}

private:
	/// Three places within each triangle, so much of each corner.
	static Vec3 Share(int sample) {
		// The shares add up to one: 0.7 for the near corner and 0.15 for each of the others.
		Vec3 share(0.15f);
		share[sample] = 0.7f;
		return share;
	}
	using Normals = std::array<Vec3, 3>;

	// Asks the form only about triangles after those already in `truth`. That works because Divide
	// puts the kept triangles first and shortens `truth` to them.
	void Measure() {
		const size_t known = truth.size(), count = skin.corners.size() / 3;
		truth.resize(count);
		area.resize(count);
		InParallel(count - known, [&](size_t i) {
			i += known;
			const uint32_t* abc = &skin.corners[i * 3];
			const Point3 a = skin.points[abc[0]], b = skin.points[abc[1]], c = skin.points[abc[2]];
			// The small addition keeps a triangle without area from having no weight at all.
			area[i] = float(glm::length(glm::cross(b - a, c - a))) / 2 + 1e-4f;
			for (int sample = 0; sample < 3; ++sample) {
				const Vec3 share = Share(sample);
				truth[i][size_t(sample)] =
					Vec3(form.Normal(a * double(share.x) + b * double(share.y) + c * double(share.z)));
			}
		});
	}

	// Left unnormalised, so that it changes in proportion to the corner normals, as Fit needs;
	// Divide normalises it before comparing.
	Vec3 Shown(size_t triangle, int sample) const {
		const uint32_t* abc = &skin.corners[triangle * 3];
		const Vec3 share = Share(sample);
		return skin.normals[abc[0]] * share.x + skin.normals[abc[1]] * share.y + skin.normals[abc[2]] * share.z;
	}

	// Each round collects, for each point, the mean error of the samples round it, weighted by
	// area and share, and only then moves the normals. The factor 1.3 oversteps a little to settle
	// in fewer rounds.
	void Fit() {
		for (int round = 0; round < 12; ++round) {
			std::vector<Vec3> change(skin.points.size());
			// Starts above zero, because a point that no triangle uses would otherwise divide by
			// zero.
			std::vector<float> weight(skin.points.size(), 1e-6f);
			for (size_t i = 0; i < truth.size(); ++i)
				for (int sample = 0; sample < 3; ++sample) {
					const Vec3 off = truth[i][size_t(sample)] - Shown(i, sample), share = Share(sample);
					for (int k = 0; k < 3; ++k) {
						change[skin.corners[i * 3 + size_t(k)]] += off * share[k] * area[i];
						weight[skin.corners[i * 3 + size_t(k)]] += share[k] * area[i];
					}
				}
			for (size_t i = 0; i < change.size(); ++i)
				skin.normals[i] = Engine::Normalise(skin.normals[i] + change[i] * (1.3f / weight[i]));
		}
	}

	/// The longest side of each triangle whose light is wrong, the more so the larger it is, gets a point in its
	/// middle.
	bool Divide() {
		// The smaller number goes first, so that both triangles at a side find the same middle.
		const auto key = [](uint32_t a, uint32_t b) { return uint64_t(std::min(a, b)) << 32 | std::max(a, b); };
		std::unordered_map<uint64_t, uint32_t> middles;
		for (size_t i = 0; i < truth.size(); ++i) {
			float off = 0;
			for (int sample = 0; sample < 3; ++sample)
				off = std::max(off, glm::length(truth[i][size_t(sample)] - Engine::Normalise(Shown(i, sample))));
			constexpr float Usual = 20; // mm, for which `enough` is meant
			// At 400 mm² the root is 20 and the limit is `enough` itself; at 100 mm² twice that
			// error passes, at 1600 mm² only half. A triangle under 12 mm² asks for no division,
			// though a neighbour may still cut its side.
			if (off * std::sqrt(area[i]) < enough * Usual || area[i] < 12) continue;
			const uint32_t* abc = &skin.corners[i * 3];
			const auto length = [&](int k) {
				return glm::distance(skin.points[abc[k]], skin.points[abc[(k + 1) % 3]]);
			};
			const int longest = length(0) > length(1) ? (length(0) > length(2) ? 0 : 2) : length(1) > length(2) ? 1 : 2;
			const uint32_t a = abc[longest], b = abc[(longest + 1) % 3];
			const auto [there, fresh] = middles.try_emplace(key(a, b), uint32_t(skin.points.size()));
			// The neighbour across this side has already made the point.
			if (!fresh) continue;
			skin.points.push_back(form.OnSurface((skin.points[a] + skin.points[b]) * 0.5));
			skin.normals.emplace_back(form.Normal(skin.points.back()));
		}
		if (middles.empty()) return false;

		// Triangles that stay come first, so that what is known of them stays, too.
		std::vector<uint32_t> corners, fresh;
		std::vector<Normals> kept;
		const auto add = [&](uint32_t a, uint32_t b, uint32_t c) { fresh.insert(fresh.end(), {a, b, c}); };
		const auto middle = [&](uint32_t a, uint32_t b) {
			const auto found = middles.find(key(a, b));
			return found == middles.end() ? ~0u : found->second;
		};
		for (size_t i = 0; i < skin.corners.size(); i += 3) {
			uint32_t a = skin.corners[i], b = skin.corners[i + 1], c = skin.corners[i + 2];
			uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
			const int count = (ab != ~0u) + (bc != ~0u) + (ca != ~0u);
			// Turns the triangle by one corner, its sides with it, which keeps its winding. The
			// right side is a tuple of copies, so no value is overwritten before it is read.
			const auto turn = [&] { std::tie(a, b, c, ab, bc, ca) = std::tuple(b, c, a, bc, ca, ab); };
			if (count == 0) {
				// Packing in place is possible because `kept` is never longer than the number of
				// triangles already passed.
				area[kept.size()] = area[i / 3];
				kept.push_back(truth[i / 3]);
				corners.insert(corners.end(), {a, b, c});
			} else if (count == 3)
				add(a, ab, ca), add(ab, b, bc), add(ca, bc, c), add(ab, bc, ca);
			else if (count == 1) {
				while (ab == ~0u) turn();
				// After turning, the cut side is a-b, and the middle is joined to the corner
				// opposite. A cut made by one triangle is always followed by its neighbour, or a
				// crack would open.
				add(a, ab, c), add(ab, b, c);
			} else {
				while (ca != ~0u) turn();
				// After turning, c-a is the whole side. Corner b is cut off, and the four-sided
				// rest is split along its shorter diagonal.
				add(ab, b, bc);
				if (glm::distance(skin.points[a], skin.points[bc]) < glm::distance(skin.points[ab], skin.points[c]))
					add(a, ab, bc), add(a, bc, c);
				else
					add(a, ab, c), add(ab, bc, c);
			}
		}
		corners.insert(corners.end(), fresh.begin(), fresh.end());
		skin.corners = std::move(corners);
		truth = std::move(kept);
		return true;
	}

	Skin& skin;
	const Form& form;
	float enough;
	std::vector<Normals> truth; // the form's own, by triangle
	std::vector<float> area;
};

} // namespace

// Judges a triangle by its middle and mean normal. Points that no triangle uses any more stay in
// the arrays, so the numbers in `corners` remain valid.
Skin& Skin::Drop(const std::function<bool(Point3, Vec3)>& what) {
	std::vector<uint32_t> left;
	for (size_t i = 0; i < corners.size(); i += 3) {
		const uint32_t* c = &corners[i];
		if (!what((points[c[0]] + points[c[1]] + points[c[2]]) / 3.0,
				  Engine::Normalise(normals[c[0]] + normals[c[1]] + normals[c[2]])))
			left.insert(left.end(), c, c + 3);
	}
	corners = std::move(left);
	return *this;
}
// Thinning needs a Solid, whose normals are mere fillers here. The faces that come back are read
// as numbers into the old points, from which points and normals are copied in the order they are
// first met; those not met fall away.
Skin& Skin::Thin(double tolerance) {
	Solid solid;
	solid.points = points;
	for (size_t i = 0; i < corners.size(); i += 3)
		solid.faces.push_back({{corners[i], corners[i + 1], corners[i + 2]}, {Engine::Up, Engine::Up, Engine::Up}, {}});
	solid = Thinned(std::move(solid), float(tolerance));
	std::vector<uint32_t> order(points.size(), ~0u);
	Skin thin;
	for (const Solid::Face& face : solid.faces)
		for (const uint32_t corner : face.points) {
			if (order[corner] == ~0u) {
				order[corner] = uint32_t(thin.points.size());
				thin.points.push_back(points[corner]);
				thin.normals.push_back(normals[corner]);
			}
			thin.corners.push_back(order[corner]);
		}
	return *this = std::move(thin);
}
Skin& Skin::Reverse() {
	// Swapping two corners reverses the winding, which has to agree with the negated normals.
	for (size_t i = 0; i < corners.size(); i += 3) std::swap(corners[i], corners[i + 1]);
	for (Vec3& normal : normals) normal = -normal;
	return *this;
}
Skin& Skin::Add(const Skin& other) {
	// Taken before the points are appended, as the other skin's corners count from here.
	const uint32_t first = uint32_t(points.size());
	points.insert(points.end(), other.points.begin(), other.points.end());
	normals.insert(normals.end(), other.normals.begin(), other.normals.end());
	for (const uint32_t corner : other.corners) corners.push_back(first + corner);
	return *this;
}

Skin Press(const Form& form, double cell, double tolerance, double degrees) {
	Skin skin;
	Net(form, cell).Weave(skin);
	// The grid found no change of sign, so there is no surface to work on.
	if (skin.points.empty()) return skin;
	// Thin copies a normal for each point it keeps, so there must be as many as points, whatever
	// they hold.
	skin.normals.assign(skin.points.size(), Engine::Up);
	skin.Thin(tolerance);
	skin.normals.resize(skin.points.size());
	// Comes after thinning, so that the form is asked only about points that stay.
	InParallel(skin.points.size(), [&](size_t i) {
		skin.points[i] = form.OnSurface(skin.points[i]);
		skin.normals[i] = Vec3(form.Normal(skin.points[i]));
	});
	Light(skin, form, degrees).Set();
	return skin;
}

/// Rings round a path, joined by faces. `ring` gives the place of corner k at point i, and which way it looks.
template <class Ring>
static Skin Rings(size_t count, int sides, bool closed, bool round, const Ring& ring) {
	Skin skin;
	for (size_t i = 0; i < count; ++i)
		for (int k = 0; k < sides; ++k) {
			const auto [place, normal] = ring(i, k);
			skin.points.push_back(place);
			skin.normals.emplace_back(glm::normalize(normal));
		}
	const uint32_t n = uint32_t(sides);
	// Adding on the left keeps the test right for a count of 0. With 4 rings of 6 sides that are
	// round, an open path gives 3 * 6 = 18 four-sided faces and a closed one 24.
	for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
		for (uint32_t k = 0; k + (round ? 0 : 1) < n; ++k) {
			const uint32_t next = (i + 1) % uint32_t(count), a = i * n + k, b = i * n + (k + 1) % n, c = next * n + k,
						   d = next * n + (k + 1) % n;
			// The step to the next corner crossed with the step to the next ring points out of the
			// skin, so `ring` must number its corners accordingly.
			skin.corners.insert(skin.corners.end(), {a, b, c, b, d, c});
		}
	return skin;
}

// Direction from the point before to the one after. Of five points, the first looks from 0 to 1 on
// an open path and from 4 to 1 on a closed one. The two points must differ, or there is nothing to
// normalise.
static Point3 WayAt(const std::vector<Point3>& path, size_t i, bool closed) {
	const size_t n = path.size(),
				 before = i        ? i - 1
						  : closed ? n - 1
								   : 0,
				 after = i + 1 < n ? i + 1
						 : closed  ? 0
								   : n - 1;
	return glm::normalize(path[after] - path[before]);
}

Skin Hose(const std::vector<Point3>& course, double diameter, int sides, bool closed) {
	std::vector<Point3> path = course;
	std::vector<double> radius(path.size(), diameter / 2);
	if (!closed) { // round ends
		// Both ends are worked out before either is inserted, since inserting shifts the path.
		const Point3 first = path.front() - WayAt(path, 0, false) * (diameter * 0.3),
					 last = path.back() + WayAt(path, path.size() - 1, false) * (diameter * 0.3);
		path.insert(path.begin(), first), radius.insert(radius.begin(), 0.01);
		path.push_back(last), radius.push_back(0.01);
	}
	std::vector<Point3> sideways;
	Point3 side = std::abs(WayAt(path, 0, closed).y) < 0.8 ? Point3(0, 1, 0) : Point3(1, 0, 0);
	for (size_t i = 0; i < path.size(); ++i) {
		const Point3 way = WayAt(path, i, closed);
		// The sideways direction is carried on from ring to ring, less its part along the path, so
		// the section does not twist suddenly where the path bends.
		side = glm::normalize(side - way * glm::dot(side, way));
		sideways.push_back(side);
	}
	return Rings(path.size(), sides, closed, true, [&](size_t i, int k) {
		const Point3 way = WayAt(path, i, closed), other = glm::cross(way, sideways[i]);
		const double turn = 2 * glm::pi<double>() * k / sides;
		const Point3 out = sideways[i] * std::cos(turn) + other * std::sin(turn);
		// With a diameter of 0.2 or more, only the rings added at the ends are this small. Their
		// normals look mainly along the path, which makes the ends appear round.
		const bool end = radius[i] < 0.1;
		return std::pair{path[i] + out * radius[i], end ? (i ? way : -way) + out * 0.3 : out};
	});
}

Skin Turned(const std::vector<Point2>& profile, Point3 base, Point3 axis, int sides) {
	// The helper axis is chosen well away from `up`, as the cross product of nearly parallel
	// vectors has hardly any length.
	const Point3 up = glm::normalize(axis),
				 side = glm::normalize(std::abs(up.x) < 0.9 ? glm::cross(Point3(1, 0, 0), up)
															: glm::cross(Point3(0, 1, 0), up));
	const Point3 other = glm::cross(up, side);
	// Points at sharp corners stand twice, each with the light of its own side.
	struct Corner {
		Point2 place, normal;
		bool gap; // nothing between this and the next
	};
	std::vector<Corner> corners;
	const auto outwards = [&](size_t i) {
		const Point2 way = glm::normalize(profile[i + 1] - profile[i]);
		// A stretch that goes straight up, (0, 1), looks outwards as (1, 0). The profile needs at
		// least two points, and neighbours must differ.
		return Point2{way.y, -way.x};
	};
	for (size_t i = 0; i < profile.size(); ++i) {
		const bool first = i == 0, last = i + 1 == profile.size();
		const Point2 before = outwards(first ? 0 : i - 1), after = outwards(last ? i - 1 : i);
		// 0.82 is about the cosine of 35°. A right angle gives 0 and is doubled; a gentle bend
		// gets one point with the mean normal.
		if (!first && !last && glm::dot(before, after) < 0.82) {
			corners.push_back({profile[i], before, true});
			corners.push_back({profile[i], after, false});
		} else
			corners.push_back({profile[i], glm::normalize(before + after), false});
	}
	Skin skin;
	for (const Corner& corner : corners)
		for (int k = 0; k < sides; ++k) {
			const double turn = 2 * glm::pi<double>() * k / sides;
			const Point3 out = side * std::cos(turn) + other * std::sin(turn);
			skin.points.push_back(base + out * corner.place.x + up * corner.place.y);
			skin.normals.emplace_back(out * corner.normal.x + up * corner.normal.y);
		}
	const uint32_t n = uint32_t(sides);
	for (uint32_t i = 0; i + 1 < corners.size(); ++i)
		for (uint32_t k = 0; k < n && !corners[i].gap; ++k) {
			const uint32_t a = i * n + k, b = i * n + (k + 1) % n, c = a + n, d = b + n;
			// On the axis a ring shrinks to a point, and a triangle with two corners there would
			// have no area. A cone's tip thus gets one triangle per side instead of two.
			if (corners[i].place.x > 1e-6) skin.corners.insert(skin.corners.end(), {a, b, c});
			if (corners[i + 1].place.x > 1e-6) skin.corners.insert(skin.corners.end(), {b, d, c});
		}
	return skin;
}

Skin Hexagon(Point3 base, Point3 axis, double acrossFlats, double height) {
	const Point3 up = glm::normalize(axis),
				 side = glm::normalize(std::abs(up.x) < 0.9 ? glm::cross(Point3(1, 0, 0), up)
															: glm::cross(Point3(0, 1, 0), up));
	const Point3 other = glm::cross(up, side);
	// For 10 mm across flats the corners lie 5.77 mm out and the chamfer is 0.92 mm, which leaves
	// the top corners at 4.85 mm, just within the flats.
	const double corner = acrossFlats / std::sqrt(3.0), chamfer = corner - acrossFlats / 2 * 0.97;
	Skin skin;
	const auto out = [&](double sixth) {
		const double turn = sixth * glm::pi<double>() / 3;
		return side * std::cos(turn) + other * std::sin(turn);
	};
	// Each face has points of its own, so that edges stay sharp, and is filled as a fan from its
	// first point, which suits convex faces given in order.
	const auto face = [&](std::initializer_list<Point3> points, Point3 normal) {
		const uint32_t first = uint32_t(skin.points.size());
		for (const Point3 p : points)
			skin.points.push_back(base + p), skin.normals.emplace_back(glm::normalize(normal));
		for (uint32_t i = 2; i < points.size(); ++i)
			skin.corners.insert(skin.corners.end(), {first, first + i - 1, first + i});
	};
	// Six sides, six chamfers and six parts of the top; the underside on `base` stays open.
	for (int i = 0; i < 6; ++i) {
		const Point3 a = out(i) * corner, b = out(i + 1) * corner, high = up * (height - chamfer * 0.7);
		const Point3 a2 = out(i) * (corner - chamfer) + up * height, b2 = out(i + 1) * (corner - chamfer) + up * height;
		face({a, b, b + high, a + high}, out(i + 0.5));
		face({a + high, b + high, b2, a2}, out(i + 0.5) + up);
		face({up * height, a2, b2}, up);
	}
	return skin;
}

Skin Bead(const std::vector<Point3>& path, const std::vector<Point3>& ups, double width, double height, int sides,
		  bool closed) {
	// The arch is open below, so `sides` strips need one more point than that. `ups` must have an
	// entry for each point of the path.
	return Rings(path.size(), sides + 1, closed, false, [&](size_t i, int k) {
		const Point3 way = WayAt(path, i, closed), across = glm::normalize(glm::cross(ups[i], way));
		// Ends come down to the surface.
		const size_t from = std::min(i, path.size() - 1 - i);
		// Six points on an open path get 0.05, 0.75, 1, 1, 0.75 and 0.05 of the full size.
		const double full = closed || from > 1 ? 1 : from == 1 ? 0.75 : 0.05;
		const double turn = glm::pi<double>() * k / sides, c = std::cos(turn), s = std::sin(turn);
		// The normal of an ellipse of half the width and the full height: each part is divided by
		// its half axis, with a common factor of 2 left out. The outermost rings also lean along
		// the path.
		const Point3 out =
			across * c / width + ups[i] * s / height / 2.0 + (full < 0.5 ? (i ? way : -way) / width : Point3(0));
		// The edges sink by 0.15 of the height, so that no gap shows on a curved surface, while
		// the top still reaches the full height: 1.15 - 0.15 = 1.
		return std::pair{path[i] + across * (c * width / 2 * full) + ups[i] * ((s * 1.15 - 0.15) * height * full), out};
	});
}

Skin BeadOn(const Form& form, std::vector<Point3> path, double width, double height, int sides, bool closed) {
	std::vector<Point3> ups;
	for (Point3& p : path) {
		// Moved first, so that the normal belongs to the place where the strip really lies.
		p = form.OnSurface(p);
		ups.push_back(form.Normal(p));
	}
	return Bead(path, ups, width, height, sides, closed);
}

} // namespace Torvella::Models
