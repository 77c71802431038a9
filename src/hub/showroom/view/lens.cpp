/*
 * Finds how far away the camera must stand and how high the picture is shifted, so that the
 * scooter fits the free part of the screen. Fit searches for both by trying distances with Span,
 * which projects the box's corners with the same shift that ApplyLens writes into a camera's
 * projection. ApplyLens uses the lensY of the last Fit.
 */
#include "hub/showroom/view/lens.h"

#include "hub/showroom/room/room.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float LensShiftX = 2 * ShowroomLens::ScreenX - 1;
static const float TanV = std::tan(ShowroomLens::Fov / 2 * DegToRad);

/// The corners of the scooter's box at twelve places of the turntable.
static std::vector<Vec3> FramingPoints(Vec3 ext) {
	constexpr int Turns = 12;
	std::vector<Vec3> points;
	for (int turn = 0; turn < Turns; ++turn) {
		const Quat yaw = Euler(0, 360.f * float(turn) / Turns, 0);
		for (float x : {-ext.x, ext.x})
			for (float z : {-ext.z, ext.z})
				for (float y : {ShowroomKit::TopY, ShowroomKit::TopY + 2 * ext.y})
					points.push_back(yaw * Vec3(x, y, z));
	}
	return points;
}

void ShowroomLens::Fit(Vec3 ext, float centreY, float aspect) {
	const Vec3 change = ext - fitExt;
	if (std::abs(aspect - fitAspect) < 0.0005f && glm::dot(change, change) < 1e-10f) return;
	fitAspect = aspect;
	fitExt = ext;

	constexpr float MiddleY = (RectY0 + RectY1) / 2;
	const std::vector<Vec3> points = FramingPoints(ext);
	lensY = MiddleY;
	// fitDist is the far end, taken to fit, and near the close end; each halving keeps the answer
	// between them. A new lensY moves the framing, so the distance is sought again, and the last
	// pass leaves lensY alone so that both match. If nothing fits, 25 m remains.
	for (int pass = 0; pass < 4; ++pass) {
		float near = 1.2f;
		fitDist = 25;
		for (int halving = 0; halving < 32; ++halving) {
			const float middle = (near + fitDist) / 2;
			(Span(points, centreY, middle, aspect).fits ? fitDist : near) = middle;
		}
		if (pass == 3) break;
		const Range seen = Span(points, centreY, fitDist, aspect);
		lensY = std::clamp(lensY + MiddleY - (seen.yMin + seen.yMax) / 2, 0.3f, 0.7f);
	}
	// The camera's sway comes 2 % closer, and 0.98 / 0.98 brings it just back to the distance
	// found.
	fitDist /= 0.98f; // some air
}

ShowroomLens::Range ShowroomLens::Span(const std::vector<Vec3>& points, float centreY, float distance,
									   float aspect) const {
	const Vec3 aim{0, centreY, 0};
	const Vec2 tan{aspect * TanV, TanV}, shift{LensShiftX, 2 * lensY - 1};
	Range range;
	for (float pitch : {BaseElevation - OrbitEl, BaseElevation + OrbitEl})
		for (float yaw : {180.f, 180 + OrbitAz}) {
			const Quat look = Euler(pitch, yaw, 0), back = glm::conjugate(look);
			const Vec3 eye = aim - look * Forward * distance;
			for (const Vec3& point : points) {
				const Vec3 seen = back * (point - eye);
				// Behind the eye or almost at it, the division below would give no usable place on
				// the screen.
				if (seen.z < 0.1f) {
					range.fits = false;
					continue;
				}
				// A point on the axis lands at (0 + 0.32) / 2 + 0.5 = 0.66 of the width, which is
				// ScreenX.
				const Vec2 at = (Vec2(seen) / (tan * seen.z) + shift) / 2.f + 0.5f;
				range.yMin = std::min(range.yMin, at.y);
				range.yMax = std::max(range.yMax, at.y);
				if (at.x < RectX0 || at.x > RectX1 || at.y < RectY0 || at.y > RectY1) range.fits = false;
			}
		}
	return range;
}

void ShowroomLens::ApplyLens(Camera& camera, const Camera& main, bool mirror) const {
	const Vec2 pixels = main.PixelSize();
	camera.fieldOfView = Fov;
	camera.nearPlane = main.nearPlane;
	camera.farPlane = main.farPlane;
	// Projection() must work from the fields just set, not from the matrix of the last call.
	camera.projection.reset();
	Mat4 projection = camera.Projection();
	projection[0][0] = projection[1][1] * pixels.y / std::max(pixels.x, 1.f); // the main camera's aspect
	projection[2][0] = mirror ? -LensShiftX : LensShiftX;
	projection[2][1] = 2 * lensY - 1;
	camera.projection = projection;
}

} // namespace Torvella::AllodolaSim
