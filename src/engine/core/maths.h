#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

/// Vectors, rotations and boxes in the game's axes: left-handed, x right, y up, z forward, metres, degrees.
/// A positive yaw turns +z towards +x, a positive pitch looks down. A triangle (a, b, c) is seen from the side to which
/// (b - a) x (c - a) points.
namespace Torvella::Engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using DVec3 = glm::dvec3; // places, where a float is too coarse
using Quat = glm::quat;   // constructor order: w, x, y, z
using Mat4 = glm::mat4;   // column vectors, translation in column 3

inline constexpr Vec3 Right{1, 0, 0};
inline constexpr Vec3 Up{0, 1, 0};
inline constexpr Vec3 Forward{0, 0, 1};
inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegToRad = Pi / 180;
inline constexpr float RadToDeg = 180 / Pi;

/// Red, green, blue and opacity, 0..1 in display space; light and emission may exceed 1.
struct Colour {
	float r = 0, g = 0, b = 0, a = 1;

	constexpr Colour() = default;
	constexpr Colour(float red, float green, float blue, float alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
	/// From 0xRRGGBB.
	static constexpr Colour Hex(uint32_t rgb, float alpha = 1) {
		return {((rgb >> 16) & 255) / 255.f, ((rgb >> 8) & 255) / 255.f, (rgb & 255) / 255.f, alpha};
	}
	constexpr bool operator==(const Colour&) const = default;
	constexpr Colour operator*(float f) const { return {r * f, g * f, b * f, a}; }
	constexpr Colour operator*(const Colour& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
	constexpr Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
Colour Lerp(const Colour& from, const Colour& to, float t); // t is clamped to 0..1

/// An axis-aligned box. A new one is empty and grows with what is added.
struct Box {
	Vec3 min{INFINITY}, max{-INFINITY};

	static Box FromCentre(Vec3 centre, Vec3 size) { return {centre - size * 0.5f, centre + size * 0.5f}; }
	bool Empty() const { return !(min.x <= max.x); }
	Vec3 Centre() const { return Empty() ? Vec3(0) : (min + max) * 0.5f; }
	Vec3 Size() const { return Empty() ? Vec3(0) : max - min; }
	void Add(Vec3 point);
	void Add(const Box& other);
	bool Contains(Vec3 point) const;
	bool Overlaps(const Box& other) const;
	float SquaredDistance(Vec3 point) const; // 0 inside
	/// The box around this one's eight corners after the transform.
	Box Transformed(const Mat4& matrix) const;
};

struct Ray {
	Vec3 origin{0};
	Vec3 direction = Forward; // length 1
	Vec3 At(float distance) const { return origin + direction * distance; }
};
/// Distance to where the ray enters the box (0 from inside), or a negative number when it misses.
float Hit(const Ray& ray, const Box& box);

/// A vector no longer than 1e-5 gives zero.
Vec3 Normalise(Vec3 v);
Vec2 Normalise(Vec2 v);

float Clamp01(float v);                               // NaN gives 0
float Lerp(float from, float to, float t);            // t is clamped to 0..1
Vec3 Lerp(Vec3 from, Vec3 to, float t);               // t is clamped to 0..1
float InverseLerp(float from, float to, float value); // 0..1; 0 when from equals to
float SmoothStep(float from, float to, float t);      // eased, t is clamped to 0..1
float MoveTowards(float from, float to, float step);
Vec3 MoveTowards(Vec3 from, Vec3 to, float step);

/// Rotation about z first, then x, then y, each about the parent's fixed axes: Ry(b)·Rx(a)·Rz(c).
Quat Euler(float aboutX, float aboutY, float aboutZ);
inline Quat Euler(Vec3 degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
Vec3 EulerAngles(const Quat& rotation); // each 0..360; feeds back into `Euler`
Quat AngleAxis(float degrees, Vec3 axis);
/// Turns +z to `forward` and +y as near as possible to `up`. A zero `forward` gives no rotation.
Quat LookRotation(Vec3 forward, Vec3 up = Up);
/// The shortest turn that brings one direction to the other.
Quat FromTo(Vec3 from, Vec3 to);
Quat Slerp(const Quat& from, const Quat& to, float t); // t is clamped to 0..1
Vec3 Slerp(Vec3 from, Vec3 to, float t);               // directions
float Angle(Vec3 a, Vec3 b);                           // 0..180
float Angle(const Quat& a, const Quat& b);             // 0..180
float SignedAngle(Vec3 from, Vec3 to, Vec3 axis);      // -180..180, positive about the axis
float DeltaAngle(float from, float to);                // the shortest way round, -180..180

/// Critically damped follow: returns the next value and keeps `velocity` for the next call.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime,
				 float maxSpeed = INFINITY);
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float deltaTime,
				float maxSpeed = INFINITY);

Mat4 Compose(Vec3 position, const Quat& rotation, Vec3 scale); // translation · rotation · scale
Vec3 TransformPoint(const Mat4& matrix, Vec3 point);
Vec3 TransformVector(const Mat4& matrix, Vec3 vector); // rotated and scaled, not moved
/// Is the object mirrored, so that its triangles' winding flips?
bool Mirrors(const Mat4& matrix);

/// To the nearest whole number, halves to the even one. Beyond the range of int it stops there; NaN gives 0.
int RoundToInt(double value);
int FloorToInt(double value);
int CeilToInt(double value);
float Repeat(float value, float length); // wraps into 0..length

/// Keys joined by a smooth curve that passes through each of them; the end values hold outside. Add keys in rising x.
class KeyCurve {
public:
	void Add(float x, float y);
	float At(float x) const; // 0 without keys
	size_t Count() const { return keys.size(); }

private:
	struct Key {
		float x, y, slope;
	};
	std::vector<Key> keys;
};

} // namespace Torvella::Engine
