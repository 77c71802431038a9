/*
 * Checks the engine's maths helpers against values worked out by hand: rotations, angles, damping,
 * matrices, boxes and rays, rounding, curves, random numbers and noise. The tests share no state,
 * so they may run in any order. Vector results go through the local ExpectNear, while scalars get
 * a tolerance that suits the formula, or none where the answer must be exact. The expected values
 * also fix the conventions: angles are in degrees, +z is forward and +x is right.
 */
#include "engine/core/maths.h"

#include <climits>

#include <gtest/gtest.h>

#include "engine/core/random.h"

using namespace Torvella::Engine;

namespace {

// The bound is on the length of the difference, not on each component, and it is absolute: angles
// in the hundreds need a wider one than the default. A NaN fails too, since no comparison with it
// holds.
void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-5f) {
	EXPECT_LT(glm::length(a - b), tolerance)
		<< a.x << " " << a.y << " " << a.z << " wanted " << b.x << " " << b.y << " " << b.z;
}

} // namespace

TEST(Rotation, EulerTurnsAboutZThenXThenY) {
	ExpectNear(Euler(0, 90, 0) * Forward, Right); // yaw turns +z towards +x
	ExpectNear(Euler(90, 0, 0) * Forward, -Up);   // pitch looks down
	ExpectNear(Euler(0, 0, 90) * Right, Up);
	// A single angle cannot show the order. Here pitch takes Up to Forward and yaw takes that to
	// Right; with yaw first, Up would stay put and end at Forward.
	ExpectNear(Euler(90, 90, 0) * Up, Right);      // up → forward → right
	ExpectNear(Euler(90, 0, 90) * Right, Forward); // right → up → forward
}

TEST(Rotation, EulerAnglesFeedBack) {
	for (const Vec3 angles :
		 {Vec3(10, 200, 300), Vec3(89.99f, 40, 20), Vec3(90, 40, 20), Vec3(270, 10, 350), Vec3(120, 5, 7)}) {
		const Quat rotation = Euler(angles);
		// Compares turns, not angles, because different angles can mean the same turn: (120, 5, 7)
		// equals (60, 185, 187), and at a pitch of 90 yaw and roll share an axis.
		EXPECT_LT(Angle(Euler(EulerAngles(rotation)), rotation), 0.05f) << angles.x;
	}
	// Away from the poles the angles themselves come back, as 200 and 300 rather than -160 and
	// -60.
	ExpectNear(EulerAngles(Euler(10, 200, 300)), {10, 200, 300}, 1e-3f);
}

TEST(Rotation, LookRotation) {
	const Vec3 forward = Normalise(Vec3(1, 2, -3));
	const Quat look = LookRotation(forward * 5.f);
	ExpectNear(look * Forward, forward);
	EXPECT_NEAR((look * Right).y, 0, 1e-5f); // no roll
	EXPECT_GT((look * Up).y, 0);
	// Along up there is no single right axis, so only the forward axis is checked.
	ExpectNear(LookRotation(Up) * Forward, Up); // along the up direction
	ExpectNear(LookRotation(-Up) * Forward, -Up);
	// A zero direction names no turn and gives the identity; w comes first in the constructor.
	EXPECT_EQ(LookRotation(Vec3(0)), Quat(1, 0, 0, 0));
}

TEST(Rotation, FromToTakesTheShortestTurn) {
	// Opposite vectors leave the axis of the half turn open, and the nearly opposite pair has a
	// cross product close to zero. Any axis will do, as long as the turn lands on the target and
	// is no longer than the angle between the two.
	const Vec3 pairs[][2] = {
		{Right, Up}, {Up, -Up}, {Forward, -Forward}, {{1, 2, 3}, {-1, -2, -3}}, {{1, 2, 3}, {-1, -2, -3.001f}},
		{Up, Up}};
	for (const auto& [from, to] : pairs) {
		const Quat turn = FromTo(from, to);
		ExpectNear(turn * Normalise(from), Normalise(to), 1e-3f);
		EXPECT_NEAR(Angle(turn, Quat(1, 0, 0, 0)), Angle(from, to), 0.1f);
	}
	ExpectNear(Slerp(Forward, Right, 0.5f), Normalise(Vec3(1, 0, 1)));
}

TEST(Angles, SignsAndShortestWay) {
	EXPECT_NEAR(SignedAngle(Forward, Right, Up), 90, 1e-3f);
	EXPECT_NEAR(SignedAngle(Right, Forward, Up), -90, 1e-3f);
	// 10 - 350 is -340, and a full turn more makes 20.
	EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
	EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
	// The difference of 900 is two turns and 180, which stays 180 and does not become -180.
	EXPECT_FLOAT_EQ(DeltaAngle(-720, 180), 180);
}

TEST(SmoothDamp, ArrivesWithoutOvershootAtAnyStep) {
	for (const float step : {0.001f, 0.02f, 1.f, 100.f}) {
		float value = 0, velocity = 0;
		// With a step of 100 the loop runs once, so a single call has to arrive without passing
		// 10.
		for (float time = 0; time < 5; time += step) {
			value = SmoothDamp(value, 10, velocity, 0.3f, step);
			ASSERT_LE(value, 10.f);
		}
		EXPECT_NEAR(value, 10, 1e-3f) << step;
	}
	float velocity = 0;
	EXPECT_EQ(SmoothDamp(3, 10, velocity, 0.3f, 0), 3) << "no time, no change";

	Vec3 place{0}, speed{0};
	for (int i = 0; i < 50; ++i) {
		// The last argument caps the speed: 50 steps of 0.02 s make one second, in which a cap of
		// 5 allows about 5 units.
		place = SmoothDamp(place, {100, 0, 0}, speed, 0.3f, 0.02f, 5);
		EXPECT_LE(glm::length(speed), 5.01f);
	}
	EXPECT_GT(place.x, 3);
}

TEST(Matrix, ComposeMirrorsAndBounds) {
	const Mat4 matrix = Compose({1, 2, 3}, Euler(0, 90, 0), {1, 1, 2});
	// Scale, then turn, then shift: (0, 0, 1) becomes (0, 0, 2), then (2, 0, 0), then (3, 2, 3).
	// TransformVector leaves out the shift.
	ExpectNear(TransformPoint(matrix, Forward), {3, 2, 3});
	ExpectNear(TransformVector(matrix, Forward), {2, 0, 0});
	EXPECT_FALSE(Mirrors(matrix));
	// One negative axis flips the handedness; two cancel out, as they amount to a half turn.
	EXPECT_TRUE(Mirrors(Compose(Vec3(0), Euler(10, 20, 30), {1, -1, 1})));
	EXPECT_FALSE(Mirrors(Compose(Vec3(0), Euler(10, 20, 30), {-1, -1, 1})));

	const Box box = Box::FromCentre(Vec3(0), {1, 1, 4}).Transformed(matrix);
	// FromCentre takes full sizes: the depth of 4 is doubled to 8 and the yaw lays it along x.
	ExpectNear(box.Size(), {8, 1, 1});
	ExpectNear(box.Centre(), {1, 2, 3});
	EXPECT_TRUE(Box().Transformed(matrix).Empty());
}

TEST(Ray, HitsBoxes) {
	const Box box = Box::FromCentre({0, 0, 5}, Vec3(2));
	// The box spans z from 4 to 6, and a default ray starts at the origin and looks along Forward.
	EXPECT_FLOAT_EQ(Hit({}, box), 4);
	EXPECT_FLOAT_EQ(Hit({{1, 0, 0}, Forward}, box), 4); // along a face
	// A start inside gives 0; a negative result means a miss, whether the box is behind, beside or
	// empty.
	EXPECT_EQ(Hit({{0, 0, 5}, Forward}, box), 0);
	EXPECT_LT(Hit({{0, 0, 7}, Forward}, box), 0);
	EXPECT_LT(Hit({{2, 0, 0}, Forward}, box), 0);
	EXPECT_LT(Hit({}, Box()), 0);
}

TEST(Rounding, HalvesToEvenWithinTheRange) {
	const struct {
		double value;
		int rounded;
	} cases[] = {{0.5, 0}, {1.5, 2}, {2.5, 2}, {-0.5, 0}, {-1.5, -2}, {1e20, INT_MAX}, {-1e20, INT_MIN}, {NAN, 0}};
	// Values beyond the range of int stop at its ends and NaN gives 0, where a plain cast would be
	// undefined.
	for (const auto& c : cases) EXPECT_EQ(RoundToInt(c.value), c.rounded) << c.value;
	EXPECT_EQ(FloorToInt(-0.1), -1);
	EXPECT_EQ(CeilToInt(0.1), 1);
	EXPECT_EQ(Repeat(-1, 3), 2);
	// In float, 360 - 1e-9 rounds to 360 itself, the end that the range excludes.
	EXPECT_LT(Repeat(-1e-9f, 360), 360);
	EXPECT_EQ(Normalise(Vec3(1e-5f, 0, 0)), Vec3(0));
}

TEST(KeyCurve, PassesThroughItsKeysAndHoldsTheEnds) {
	KeyCurve curve;
	EXPECT_EQ(curve.At(1), 0);
	for (const Vec2 key : {Vec2(0, 0), Vec2(1, 1), Vec2(3, 3), Vec2(4, 0)}) curve.Add(key.x, key.y);
	EXPECT_FLOAT_EQ(curve.At(-1), 0);
	EXPECT_FLOAT_EQ(curve.At(1), 1);
	EXPECT_FLOAT_EQ(curve.At(3), 3);
	EXPECT_FLOAT_EQ(curve.At(9), 0);
	EXPECT_FLOAT_EQ(curve.At(0.5f), 0.5f); // straight where its neighbours are
}

TEST(Random, SeedsRepeatAndNeighboursDiffer) {
	double sum = 0;
	for (uint64_t seed = 0; seed < 1000; ++seed) {
		const double first = Random(seed).NextDouble();
		EXPECT_EQ(first, Random(seed).NextDouble());
		// If neighbouring seeds drew alike, this would average a square, about 1/3, instead of 1/2
		// times 1/2.
		sum += first * Random(seed + 1).NextDouble();
	}
	EXPECT_NEAR(sum / 1000, 0.25, 0.03); // the mean product of unrelated draws

	Random random(1);
	int counts[3] = {};
	for (int i = 0; i < 3000; ++i) {
		++counts[random.Next(3)];
		EXPECT_LE(glm::length(random.InSphere()), 1.0001f);
	}
	// The spread of such a count is about 26, so 150 is generous, and the fixed seed makes the
	// result repeat.
	for (int count : counts) EXPECT_NEAR(count, 1000, 150);
	EXPECT_EQ(random.Next(0), 0);
	// The upper end is excluded, which leaves -5 alone.
	EXPECT_EQ(random.Range(-5, -4), -5);
}

TEST(Noise, IsSmoothAndFillsItsRange) {
	// Each extreme starts at the opposite end, so that the samples have to move it.
	float lowest = 1, highest = 0;
	for (float x = -300; x < 300; x += 0.37f) {
		const float height = Noise(x, x * 0.7f);
		EXPECT_NEAR(height, Noise(x + 0.001f, x * 0.7f), 0.01f) << x;
		lowest = std::min(lowest, height);
		highest = std::max(highest, height);
	}
	EXPECT_GE(lowest, 0);
	EXPECT_LT(lowest, 0.2f);
	EXPECT_GT(highest, 0.8f);
	EXPECT_LE(highest, 1);
}
