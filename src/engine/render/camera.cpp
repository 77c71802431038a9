/*
 * Turns a camera's settings into a projection and, from that, into screen positions, rays and the
 * planes that boxes are tested against. All of these go through `Projection`, so a matrix set in
 * its place reaches them too. Enabled cameras stand in a list of `RenderWorld`, which `Main`
 * searches.
 */
#include "engine/render/camera.h"

#include "engine/render/graphics.h"
#include "engine/render/view/render_world.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine {

void Camera::OnEnable() { RenderWorld::Get().cameras.push_back(this); }
void Camera::OnDisable() { std::erase(RenderWorld::Get().cameras, this); }

Camera* Camera::Main() {
	Camera* first = nullptr;
	for (Camera* camera : RenderWorld::Get().cameras) {
		if (camera->target) continue;
		if (camera->node().name == "MainCamera") return camera;
		if (!first) first = camera;
	}
	return first;
}

void Camera::Render() { DrawCamera(*this); }

// Node and registration stay as they are. A new setting must be added here by hand, or copies will
// lack it.
void Camera::CopySettings(const Camera& from) {
	fieldOfView = from.fieldOfView, nearPlane = from.nearPlane, farPlane = from.farPlane;
	orthographicSize = from.orthographicSize;
	clear = from.clear, clearColour = from.clearColour;
	layers = from.layers, order = from.order, target = from.target, automatic = from.automatic;
	hdr = from.hdr, msaa = from.msaa, postEffects = from.postEffects, shadows = from.shadows, fog = from.fog;
	detailLevels = from.detailLevels, smoothing = from.smoothing;
	projection = from.projection;
}

// Geometry

Vec2 Camera::PixelSize() const { return target ? Vec2(target->Width(), target->Height()) : Graphics::ScreenSize(); }

Mat4 Camera::Projection() const {
	if (projection) return *projection;
	const Vec2 size = PixelSize();
	const float aspect = size.x > 0 && size.y > 0 ? size.x / size.y : 1;
	// A far plane at or before the near one is moved just beyond it, since their difference
	// divides below.
	const double near = nearPlane, far = std::max(farPlane, nearPlane + 0.001f);
	Mat4 matrix(0);
	if (orthographicSize) {
		const float half = std::max(*orthographicSize, 1e-6f);
		matrix[0][0] = 1 / (half * aspect);
		matrix[1][1] = 1 / half;
		matrix[2][2] = float(1 / (far - near));
		matrix[3][2] = float(-near / (far - near));
		matrix[3][3] = 1;
	} else {
		const float scale = 1 / std::tan(std::clamp(fieldOfView, 0.01f, 179.f) * DegToRad / 2);
		matrix[0][0] = scale / aspect;
		matrix[1][1] = scale;
		matrix[2][2] = float(far / (far - near));
		// Depth is 0 at the near plane and 1 at the far one, but not even between: with planes at
		// 0.1 and 1000, a point at 0.2 already has about 0.5.
		matrix[3][2] = float(-far * near / (far - near));
		matrix[2][3] = 1;
	}
	return matrix;
}

/// From the camera's own axes to -1..1, and the way back.
static Vec3 ToOwnAxes(const Camera& camera, Vec3 point) {
	return glm::conjugate(camera.node().Rotation()) * (point - camera.node().Position());
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
	const Vec3 own = ToOwnAxes(*this, point);
	const Vec4 clip = Projection() * Vec4(own, 1);
	// Keeps the division from zero. Behind a perspective camera w is negative and x and y come out
	// mirrored, so callers must look at the sign of z.
	const float w = std::abs(clip.w) > 1e-9f ? clip.w : 1e-9f;
	return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, own.z};
}
Vec3 Camera::WorldToScreen(Vec3 point) const { return WorldToViewport(point) * Vec3(PixelSize(), 1); }

Ray Camera::ScreenToRay(Vec2 pixel) const {
	const Vec2 size = glm::max(PixelSize(), Vec2(1));
	const Vec2 at = pixel / size * 2.f - 1.f;
	const glm::dmat4 back = glm::inverse(glm::dmat4(Projection()));
	// Two points under the pixel give the ray, which starts on the near plane. Depth 0.5 keeps the
	// second finite even if a replaced projection has no far end. They may lie only 0.1 m apart,
	// hence the doubles.
	const glm::dvec4 near = back * glm::dvec4(at.x, at.y, 0, 1), far = back * glm::dvec4(at.x, at.y, 0.5, 1);
	const glm::dvec3 from = glm::dvec3(near) / near.w, to = glm::dvec3(far) / far.w;
	const Quat rotation = node().Rotation();
	return {node().Position() + rotation * Vec3(from), glm::normalize(rotation * Vec3(glm::normalize(to - from)))};
}

Vec3 Camera::ScreenToWorld(Vec3 pixelAndDepth) const {
	const Ray ray = ScreenToRay(Vec2(pixelAndDepth));
	const Vec3 axis = node().ForwardAxis();
	const float start = glm::dot(ray.origin - node().Position(), axis);
	// Depth counts along the axis, not along the ray: for depth 10, a start at 0.1 and a ray 60°
	// off the axis, it is 9.9 / 0.5 = 19.8.
	return ray.At((pixelAndDepth.z - start) / std::max(glm::dot(ray.direction, axis), 1e-6f));
}

Camera::Frustum Camera::GetFrustum() const {
	const Mat4 turn = glm::mat4_cast(glm::conjugate(node().Rotation()));
	return FrustumOf(Projection() * turn, node().Position());
}

Camera::Frustum FrustumOf(const Mat4& toClip, Vec3 eye) {
	const Mat4 rows = glm::transpose(toClip);
	// Inside means -w <= x <= w, the same for y, and 0 <= z <= w, so the near plane is the third
	// row alone.
	const Vec4 planes[6] = {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1],
							rows[3] - rows[1], rows[2],           rows[3] - rows[2]};
	Camera::Frustum frustum;
	for (int i = 0; i < 6; ++i) {
		const float length = glm::length(Vec3(planes[i]));
		// A plane without a direction, as from an endless far plane, becomes one that every box
		// passes.
		frustum.planes[i] = length > 1e-12f ? planes[i] / length : Vec4(0, 0, 0, 1);
		// The matrix knows only the rotation, so the planes are moved to the eye here: looking
		// along +z from z = 100, a near plane at 0.1 gets w = -100.1.
		frustum.planes[i].w -= glm::dot(Vec3(frustum.planes[i]), eye);
	}
	return frustum;
}

bool Camera::Frustum::Sees(const Box& box) const {
	if (box.Empty()) return false;
	for (const Vec4& plane : planes) {
		// If even the corner farthest along the inward normal is outside, the whole box is.
		const Vec3 farthest{plane.x > 0 ? box.max.x : box.min.x, plane.y > 0 ? box.max.y : box.min.y,
							plane.z > 0 ? box.max.z : box.min.z};
		if (glm::dot(Vec3(plane), farthest) + plane.w < 0) return false;
	}
	return true;
}

} // namespace Torvella::Engine
