#include <queue>

#include "scooter.h"

/// Painted steel. A highlight runs on unbroken only if the light between a triangle's corners changes as it does on the
/// form itself. So triangles are made small everywhere and then joined where both place and light hardly change.
namespace Torvella::Models {

using Engine::Vec3;

namespace {

constexpr int Size = 6;      // a place in mm and its normal, seen as one point
constexpr double Light = 30; // so many mm off are as bad as a normal that is off by 1

using Point6 = std::array<double, Size>;

double Dot(const Point6& a, const Point6& b) {
	double sum = 0;
	for (int i = 0; i < Size; ++i) sum += a[size_t(i)] * b[size_t(i)];
	return sum;
}
Point6 Minus(const Point6& a, const Point6& b, double share = 1) {
	Point6 off;
	for (size_t i = 0; i < Size; ++i) off[i] = a[i] - b[i] * share;
	return off;
}
Point6 Unit(const Point6& a) { return Minus({}, a, -1 / std::max(std::sqrt(Dot(a, a)), 1e-9)); }

/// The sum of squared distances from flat pieces: x·A·x + 2 b·x + c.
struct Distances {
	std::array<std::array<double, Size>, Size> a{};
	Point6 b{};
	double c = 0;

	/// Distance from what goes through `at` and spans these directions, in the first `dimensions`.
	void Add(const Point6& at, std::initializer_list<Point6> spans, double weight, size_t dimensions = Size) {
		Point6 off = at;
		double square = 0;
		for (size_t i = 0; i < dimensions; ++i) a[i][i] += weight, square += at[i] * at[i];
		for (const Point6& way : spans) {
			const double along = Dot(at, way);
			square -= along * along;
			off = Minus(off, way, along);
			for (size_t i = 0; i < dimensions; ++i)
				for (size_t k = 0; k < dimensions; ++k) a[i][k] -= weight * way[i] * way[k];
		}
		for (size_t i = 0; i < dimensions; ++i) b[i] -= weight * off[i];
		c += weight * square;
	}
	void Add(const Distances& other) {
		for (size_t i = 0; i < Size; ++i) {
			for (size_t k = 0; k < Size; ++k) a[i][k] += other.a[i][k];
			b[i] += other.b[i];
		}
		c += other.c;
	}
	double Of(const Point6& p) const {
		double sum = c;
		for (size_t i = 0; i < Size; ++i) sum += 2 * b[i] * p[i] + p[i] * Dot(a[i], p);
		return sum;
	}
};

/// Moves points one by one into the neighbour where that changes least.
class Joiner {
public:
	explicit Joiner(Skin& skin) : skin(skin), faces(skin.points.size()), off(skin.points.size()), round(off.size()) {
		for (size_t i = 0; i < skin.points.size(); ++i) {
			const Point3 p = skin.points[i], n = Point3(skin.normals[i]) * Light;
			places.push_back({p.x, p.y, p.z, n.x, n.y, n.z});
		}
		left = skin.corners.size() / 3;
		for (uint32_t i = 0; i < left; ++i) {
			const uint32_t* abc = &skin.corners[i * 3];
			const Point6 &a = places[abc[0]], one = Unit(Minus(places[abc[1]], a));
			const Point6 way = Minus(places[abc[2]], a), other = Unit(Minus(way, one, Dot(way, one)));
			Distances own;
			own.Add(a, {one, other}, glm::length(Area(abc[0], abc[1], abc[2])));
			for (int k = 0; k < 3; ++k) off[abc[k]].Add(own), faces[abc[k]].push_back(i);
		}
		HoldEdges();
	}

	void Run(size_t most) {
		for (uint32_t point = 0; point < places.size(); ++point) Plan(point);
		while (left > most && !plans.empty()) {
			const Step step = plans.top();
			plans.pop();
			if (step.round == round[step.from] && !faces[step.from].empty()) Move(step.from, step.to);
		}
		std::vector<uint32_t> rest;
		for (uint32_t point = 0; point < places.size(); ++point)
			for (const uint32_t face : faces[point])
				if (skin.corners[face * 3] == point)
					rest.insert(rest.end(), &skin.corners[face * 3], &skin.corners[face * 3] + 3);
		skin.corners = std::move(rest);
	}

private:
	struct Step {
		double cost;
		uint32_t from, to, round;
		bool operator<(const Step& other) const { return cost > other.cost; }
	};

	Point3 Area(uint32_t a, uint32_t b, uint32_t c) const {
		return glm::cross(skin.points[b] - skin.points[a], skin.points[c] - skin.points[a]) / 2.0;
	}
	struct Shape {
		double sharpest; // sine of its sharpest corner, nearly
		double facing;   // how far its corners' light agrees with where it faces: 1 = wholly
	};
	Shape ShapeOf(const std::array<uint32_t, 3>& abc) const {
		const Point3 area = Area(abc[0], abc[1], abc[2]);
		const double size = std::max(glm::length(area), 1e-12);
		double longest = 0, facing = 1;
		for (size_t k = 0; k < 3; ++k) {
			longest = std::max(longest, glm::distance(skin.points[abc[k]], skin.points[abc[(k + 1) % 3]]));
			facing = std::min(facing, glm::dot(area, Point3(skin.normals[abc[k]])) / size);
		}
		return {2 * size / std::max(longest * longest, 1e-12), facing};
	}
	bool Has(uint32_t face, uint32_t point) const {
		const uint32_t* abc = &skin.corners[face * 3];
		return abc[0] == point || abc[1] == point || abc[2] == point;
	}
	int Shared(uint32_t a, uint32_t b) const {
		return int(std::count_if(faces[a].begin(), faces[a].end(), [&](uint32_t face) { return Has(face, b); }));
	}
	std::vector<uint32_t> Neighbours(uint32_t point) const {
		std::vector<uint32_t> all;
		for (const uint32_t face : faces[point])
			for (int k = 0; k < 3; ++k)
				if (const uint32_t other = skin.corners[face * 3 + uint32_t(k)]; other != point) all.push_back(other);
		std::sort(all.begin(), all.end());
		all.erase(std::unique(all.begin(), all.end()), all.end());
		return all;
	}

	/// Where the skin is open, its edge keeps its course.
	void HoldEdges() {
		open.assign(places.size(), false);
		for (uint32_t point = 0; point < places.size(); ++point)
			for (const uint32_t next : Neighbours(point)) {
				if (Shared(point, next) != 1) continue;
				open[point] = true;
				Point6 at = places[point], way = Minus(places[next], at);
				for (size_t i = 3; i < Size; ++i) at[i] = way[i] = 0;
				off[point].Add(at, {Unit(way)}, 4 * Dot(way, way), 3);
			}
	}

	bool Fits(uint32_t from, uint32_t to) const {
		const int shared = Shared(from, to);
		if (shared != (open[from] ? 1 : 2)) return false;
		const std::vector<uint32_t> here = Neighbours(from), there = Neighbours(to);
		std::vector<uint32_t> both;
		std::set_intersection(here.begin(), here.end(), there.begin(), there.end(), std::back_inserter(both));
		if (int(both.size()) != shared) return false;
		for (const uint32_t face : faces[from]) {
			if (Has(face, to)) continue;
			std::array<uint32_t, 3> abc;
			std::copy_n(&skin.corners[face * 3], 3, abc.begin());
			const Shape before = ShapeOf(abc);
			std::replace(abc.begin(), abc.end(), from, to);
			const Shape after = ShapeOf(abc);
			if (after.sharpest < std::min(0.05, before.sharpest) || after.facing < std::min(0.3, before.facing))
				return false;
		}
		return true;
	}

	void Plan(uint32_t from) {
		++round[from];
		Step best{INFINITY, from, 0, round[from]};
		for (const uint32_t to : Neighbours(from)) {
			const double cost = off[from].Of(places[to]) + off[to].Of(places[to]);
			if (cost < best.cost && Fits(from, to)) best.cost = cost, best.to = to;
		}
		if (best.cost < INFINITY) plans.push(best);
	}

	void Move(uint32_t from, uint32_t to) {
		if (!Fits(from, to)) return Plan(from);
		off[to].Add(off[from]);
		for (const uint32_t face : faces[from]) {
			uint32_t* abc = &skin.corners[face * 3];
			if (Has(face, to)) {
				--left;
				for (int k = 0; k < 3; ++k)
					if (abc[k] != from) std::erase(faces[abc[k]], face);
				continue;
			}
			std::replace(abc, abc + 3, from, to);
			faces[to].push_back(face);
		}
		faces[from].clear();
		Plan(to);
		for (const uint32_t point : Neighbours(to)) Plan(point);
	}

	Skin& skin;
	std::vector<std::vector<uint32_t>> faces; // at each point
	std::vector<Distances> off;
	std::vector<uint32_t> round; // how often each point's next step was planned
	std::vector<Point6> places;
	std::vector<bool> open;
	std::priority_queue<Step> plans;
	size_t left;
};

} // namespace

Skin Fewer(Skin skin, size_t triangles) {
	Joiner(skin).Run(triangles);
	return skin;
}

Skin Fine(const Form& form, double cell) {
	constexpr double AsTheyAre = 180;
	// A blown form overstates how deep within it a point lies: the press would pass over such places and leave holes.
	const Form shallow{[&](Point3 p) { return std::max(form.distance(p), -8 * cell); }, form.bounds};
	Skin skin = Press(shallow, cell, 0, AsTheyAre);
	InParallel(skin.points.size(), [&](size_t i) {
		skin.points[i] = form.OnSurface(skin.points[i]);
		skin.normals[i] = Vec3(form.Normal(skin.points[i]));
	});
	return skin;
}

void Pierce(Skin& skin, const Form& form, const Form& hole) {
	std::vector<bool> within;
	for (const Point3 p : skin.points) within.push_back(hole.distance(p) < 0);
	std::vector<uint32_t> left;
	for (auto abc = skin.corners.begin(); abc != skin.corners.end(); abc += 3)
		if (!within[abc[0]] || !within[abc[1]] || !within[abc[2]]) left.insert(left.end(), abc, abc + 3);
	skin.corners = std::move(left);
	// What still reaches into the hole is drawn back to its edge.
	for (const uint32_t corner : skin.corners) {
		if (!within[corner]) continue;
		within[corner] = false;
		Point3& p = skin.points[corner];
		for (int round = 0; round < 4; ++round) p = form.OnSurface(hole.OnSurface(p));
		skin.normals[corner] = Vec3(form.Normal(p));
	}
}

Skin Steel(const Form& form, double cell, size_t triangles, const std::function<bool(Point3, Vec3)>& hidden) {
	Skin skin = Fine(form, cell);
	if (hidden) skin.Drop(hidden);
	return Fewer(std::move(skin), triangles);
}

} // namespace Torvella::Models
