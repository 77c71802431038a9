/*
 * Vector, rotation, box, spring and curve arithmetic on top of glm. The functions keep no state: a
 * curve's keys live in its `KeyCurve`, a spring's speed in the caller's variable. Rotation
 * builders pass directions through `Normalise` and take its zero result as "no direction", which
 * they answer with no rotation. Interpolation limits its parameter with `Clamp01`.
 */
#include "engine/core/maths.h"

#include <algorithm>
#include <limits>

namespace Torvella::Engine {

/// Shorter vectors have no direction.
static constexpr float ShortestVector = 1e-5f;

Colour Lerp(const Colour& from, const Colour& to, float t) {
	return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

// ------------------------------------------------------------------------------------------------------ boxes

void Box::Add(Vec3 point) {
	// An empty box has min at +infinity and max at -infinity, so the first point becomes both
	// corners without a special case.
	min = glm::min(min, point);
	max = glm::max(max, point);
}
void Box::Add(const Box& other) {
	min = glm::min(min, other.min);
	max = glm::max(max, other.max);
}
bool Box::Contains(Vec3 point) const {
	return glm::all(glm::lessThanEqual(min, point)) && glm::all(glm::lessThanEqual(point, max));
}
bool Box::Overlaps(const Box& other) const {
	return glm::all(glm::lessThanEqual(min, other.max)) && glm::all(glm::lessThanEqual(other.min, max));
}
float Box::SquaredDistance(Vec3 point) const {
	// Per axis at most one difference is positive, and inside neither is. For a box from 0 to 2
	// and a point at 5: max(-5, 3) = 3, which adds 9.
	const Vec3 away = glm::max(glm::max(min - point, point - max), Vec3(0));
	return glm::dot(away, away);
}
Box Box::Transformed(const Mat4& matrix) const {
	// The infinite corners of an empty box would turn into NaN below.
	if (Empty()) return {};
	const Vec3 half = (max - min) * 0.5f;
	// Adding absolute values gives the furthest reach of the eight corners without visiting them.
	// A quarter turn about y makes half sizes (1, 2, 3) into (3, 2, 1).
	const Vec3 reach =
		glm::abs(Vec3(matrix[0])) * half.x + glm::abs(Vec3(matrix[1])) * half.y + glm::abs(Vec3(matrix[2])) * half.z;
	const Vec3 centre = TransformPoint(matrix, Centre());
	return {centre - reach, centre + reach};
}

float Hit(const Ray& ray, const Box& box) {
	// The ray is inside the box where its stretches between the three pairs of faces overlap.
	// Starting `enter` at 0 gives 0 from inside and rejects boxes behind: from x = 5 along +x, a
	// box from -1 to 1 gives -6 and -4, so `leave` falls below `enter`.
	float enter = 0, leave = INFINITY;
	for (int axis = 0; axis < 3; ++axis) {
		const float origin = ray.origin[axis], direction = ray.direction[axis];
		// Parallel to these faces: dividing would give infinity, or NaN for an origin on a face,
		// so only the origin's place counts.
		if (direction == 0) {
			if (!(origin >= box.min[axis] && origin <= box.max[axis])) return -1;
			continue;
		}
		const float a = (box.min[axis] - origin) / direction, b = (box.max[axis] - origin) / direction;
		enter = std::max(enter, std::min(a, b));
		leave = std::min(leave, std::max(a, b));
	}
	// An empty box's infinite corners would otherwise pass as a hit at 0.
	return !box.Empty() && enter <= leave ? enter : -1;
}

// ---------------------------------------------------------------------------------------- vectors and numbers

Vec3 Normalise(Vec3 v) {
	const float length = glm::length(v);
	return length > ShortestVector ? v / length : Vec3(0);
}
Vec2 Normalise(Vec2 v) {
	const float length = glm::length(v);
	return length > ShortestVector ? v / length : Vec2(0);
}

float Clamp01(float v) { return v > 0 ? std::min(v, 1.f) : 0; }
float Lerp(float from, float to, float t) { return from + (to - from) * Clamp01(t); }
Vec3 Lerp(Vec3 from, Vec3 to, float t) { return from + (to - from) * Clamp01(t); }
float InverseLerp(float from, float to, float value) { return from == to ? 0 : Clamp01((value - from) / (to - from)); }
float SmoothStep(float from, float to, float t) {
	t = Clamp01(t);
	return from + (to - from) * t * t * (3 - 2 * t);
}
float MoveTowards(float from, float to, float step) {
	if (std::abs(to - from) <= step) return to;
	return to > from ? from + step : from - step;
}
Vec3 MoveTowards(Vec3 from, Vec3 to, float step) {
	const float distance = glm::length(to - from);
	// A negative `step` fails the first test even at distance 0, so the second one prevents a
	// division by zero.
	return distance <= step || distance == 0 ? to : from + (to - from) * (step / distance);
}

int RoundToInt(double value) {
	// Converting NaN or a double beyond the range of int is undefined, hence this test and the
	// clamp before the cast.
	if (std::isnan(value)) return 0;
	using Limits = std::numeric_limits<int>;
	return int(std::clamp(std::nearbyint(value), double(Limits::min()), double(Limits::max())));
}
int FloorToInt(double value) { return RoundToInt(std::floor(value)); }
int CeilToInt(double value) { return RoundToInt(std::ceil(value)); }

float Repeat(float value, float length) {
	// `fmod` keeps the sign of `value`: -450 in 360 leaves -90, which becomes 270. With length 0
	// the rest is NaN, fails both comparisons and gives 0.
	const float rest = std::fmod(value, length);
	if (rest >= 0) return rest;
	return rest + length < length ? rest + length : 0; // a tiny negative rest would round up to the length itself
}

// -------------------------------------------------------------------------------------------------- rotations

Quat AngleAxis(float degrees, Vec3 axis) {
	axis = Normalise(axis);
	return axis == Vec3(0) ? Quat(1, 0, 0, 0) : glm::angleAxis(degrees * DegToRad, axis);
}

Quat Euler(float aboutX, float aboutY, float aboutZ) {
	return AngleAxis(aboutY, Up) * AngleAxis(aboutX, Right) * AngleAxis(aboutZ, Forward);
}

Vec3 EulerAngles(const Quat& rotation) {
	// The matrix of Ry(b)·Rx(a)·Rz(c) has the z axis (sin b cos a, -sin a, cos b cos a) and the second row
	// (cos a sin c, cos a cos c, -sin a).
	const glm::mat3 m = glm::mat3_cast(glm::normalize(rotation));
	// Taking the root as positive keeps `a` within -90..90. It also cancels out of both quotients
	// below, so `b` and `c` don't depend on its size.
	const float cosA = std::hypot(m[2].x, m[2].z);
	const float a = std::atan2(-m[2].y, cosA);
	float b, c;
	if (cosA > 1e-4f) {
		b = std::atan2(m[2].x, m[2].z);
		c = std::atan2(m[0].y, m[1].y);
	} else { // straight up or down: y and z turn about the same line, so y takes it all
		// With c = 0 the matrix's x axis is (cos b, 0, -sin b), from which `b` can still be read.
		b = std::atan2(-m[0].z, m[0].x);
		c = 0;
	}
	return {Repeat(a * RadToDeg, 360), Repeat(b * RadToDeg, 360), Repeat(c * RadToDeg, 360)};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
	const Vec3 z = Normalise(forward);
	if (z == Vec3(0)) return {1, 0, 0, 0};
	const Vec3 x = Normalise(glm::cross(Normalise(up), z));
	if (x == Vec3(0)) return FromTo(Forward, z); // looks along `up`: any roll is as near
	return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quat FromTo(Vec3 from, Vec3 to) {
	from = Normalise(from);
	to = Normalise(to);
	if (from == Vec3(0) || to == Vec3(0)) return {1, 0, 0, 0};
	const Vec3 sum = from + to;
	if (glm::dot(sum, sum) < 1e-8f) { // opposite: half a turn about any axis across
		// The helper axis must not lie along `from`, or the cross product would vanish; near the
		// vertical `Right` replaces `Up`.
		return AngleAxis(180, glm::cross(from, std::abs(from.y) < 0.9f ? Up : Right));
	}
	const Vec3 half = glm::normalize(sum);
	// Between `from` and the halfway direction lies half the angle, so dot and cross product are
	// the cosine and sine that a quaternion stores. From +z to +x gives w = y = 0.707, a yaw of
	// 90.
	const Vec3 axis = glm::cross(from, half);
	return glm::normalize(Quat(glm::dot(from, half), axis.x, axis.y, axis.z));
}

Quat Slerp(const Quat& from, const Quat& to, float t) { return glm::normalize(glm::slerp(from, to, Clamp01(t))); }
Vec3 Slerp(Vec3 from, Vec3 to, float t) { return Slerp(Quat(1, 0, 0, 0), FromTo(from, to), t) * Normalise(from); }

float Angle(Vec3 a, Vec3 b) {
	a = Normalise(a);
	b = Normalise(b);
	// `atan2` stays exact near 0 and 180, where an arc cosine loses digits. A zero vector gives 0.
	return std::atan2(glm::length(glm::cross(a, b)), glm::dot(a, b)) * RadToDeg;
}
float Angle(const Quat& a, const Quat& b) {
	const Quat turn = glm::conjugate(a) * b;
	// q and -q are the same rotation; the absolute w picks the shorter way. A turn of 270 has w =
	// -0.707 and comes out as 90.
	return 2 * std::atan2(glm::length(Vec3(turn.x, turn.y, turn.z)), std::abs(turn.w)) * RadToDeg;
}
float SignedAngle(Vec3 from, Vec3 to, Vec3 axis) {
	return glm::dot(axis, glm::cross(from, to)) < 0 ? -Angle(from, to) : Angle(from, to);
}

float DeltaAngle(float from, float to) {
	// From 350 to 10: -340 wraps to 20. From 10 to 350: 340 becomes -20.
	const float turn = Repeat(to - from, 360);
	return turn > 180 ? turn - 360 : turn;
}

// ------------------------------------------------------------------------------------------------------ follow

static float Length(float v) { return std::abs(v); }
static float Length(Vec3 v) { return glm::length(v); }
static float Dot(float a, float b) { return a * b; }
static float Dot(Vec3 a, Vec3 b) { return glm::dot(a, b); }

/// A spring with critical damping, solved exactly, so that it is stable at any step: x(t) = (x0 + (v0 +
/// w·x0)·t)·e^(-w·t).
template <class T>
static T Follow(T current, T target, T& velocity, float smoothTime, float deltaTime, float maxSpeed) {
	// Written so that NaN returns here too; `velocity` stays as it was.
	if (!(deltaTime > 0)) return current;
	const float w = 2 / std::max(smoothTime, 1e-4f);
	T offset = current - target;
	const float furthest = maxSpeed * std::max(smoothTime, 1e-4f); // a nearer target keeps the speed below the limit
	if (Length(offset) > furthest) offset *= furthest / Length(offset);

	const float fade = std::exp(-w * deltaTime);
	// From 0 to 10 at rest, with smoothTime 1 and deltaTime 0.5: w = 2, offset = -10, fade =
	// 0.368, push = -10, so next = 10 - 20 · 0.368 = 2.64 and the new velocity is 7.36.
	const T push = (velocity + w * offset) * deltaTime;
	const T next = current - offset + (offset + push) * fade;
	// Measured against the real target, not the nearer one that the speed limit may have put in
	// its place.
	if (Dot(target - current, next - target) > 0) { // no overshoot
		velocity = T(0);
		return target;
	}
	velocity = (velocity - w * push) * fade;
	return next;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime, float maxSpeed) {
	return Follow(current, target, velocity, smoothTime, deltaTime, maxSpeed);
}
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float deltaTime, float maxSpeed) {
	return Follow(current, target, velocity, smoothTime, deltaTime, maxSpeed);
}

// ---------------------------------------------------------------------------------------------------- matrices

Mat4 Compose(Vec3 position, const Quat& rotation, Vec3 scale) {
	const glm::mat3 turn = glm::mat3_cast(rotation);
	return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0), Vec4(position, 1)};
}
Vec3 TransformPoint(const Mat4& matrix, Vec3 point) { return Vec3(matrix * Vec4(point, 1)); }
Vec3 TransformVector(const Mat4& matrix, Vec3 vector) { return Vec3(matrix * Vec4(vector, 0)); }
// Two mirrored axes amount to half a turn, so only an odd number makes the determinant negative.
bool Mirrors(const Mat4& matrix) { return glm::determinant(glm::mat3(matrix)) < 0; }

// ------------------------------------------------------------------------------------------------------ curves

void KeyCurve::Add(float x, float y) {
	keys.push_back({x, y, 0});
	if (keys.size() < 2) return;
	// The last key takes the slope of its only stretch, the one before it the mean of its two.
	const auto slope = [this](size_t i) {
		const float width = keys[i].x - keys[i - 1].x;
		return width > 0 ? (keys[i].y - keys[i - 1].y) / width : 0;
	};
	const size_t last = keys.size() - 1;
	// Earlier keys keep their slopes, as their neighbours don't change. Adding (0, 0), (1, 1), (2,
	// 4) ends with slopes 1, 2 and 3.
	keys[last].slope = slope(last);
	keys[last - 1].slope = last > 1 ? (slope(last - 1) + slope(last)) / 2 : slope(last);
}

float KeyCurve::At(float x) const {
	if (keys.empty()) return 0;
	const auto right =
		std::upper_bound(keys.begin(), keys.end(), x, [](float at, const Key& key) { return at < key.x; });
	// `right` is the first key beyond `x`, so between two keys a.x <= x < b.x holds and `width`
	// can't be 0. The search relies on rising x.
	if (right == keys.begin()) return keys.front().y;
	if (right == keys.end()) return keys.back().y;
	const Key &a = right[-1], &b = *right;
	const float width = b.x - a.x, t = (x - a.x) / width, s = 1 - t;
	// A cubic Hermite curve; slopes are multiplied by `width` because `t` runs from 0 to 1.
	// Between (0, 0) with slope 1 and (1, 1) with slope 2, x = 0.5 gives 0.125 + 0.25 = 0.375.
	return s * s * ((1 + 2 * t) * a.y + t * width * a.slope) + t * t * ((1 + 2 * s) * b.y - s * width * b.slope);
}

} // namespace Torvella::Engine
