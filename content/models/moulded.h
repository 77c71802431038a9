/*
 * Gives the mesh that `Cast` makes of a lump smoother shading, with normals read from the lump's
 * distance field. It first samples a normal at each point, then looks for the largest flat face
 * around that point, and last writes the better of the two into the face corners. Points and
 * triangles stay as `Cast` left them.
 */
#pragma once

#include "cast.h"

namespace Torvella::Models {

/// As `Cast`, but every normal is the lump's own: however few triangles are left, the light runs evenly over them. What
/// is flat looks flat up to where its rounding begins.
inline Solid Moulded(const Lump& lump, float cell, float tolerance = 0.06f) {
	Solid solid = Cast(lump, cell, tolerance);
	const auto normalAt = [&](Vec3 at) {
		constexpr float Step = 0.03f;
		Vec3 slope;
		for (int axis = 0; axis < 3; ++axis) {
			Vec3 aside(0);
			aside[axis] = Step;
			// Samples 0.03 to either side give the slope along this axis.
			slope[axis] = lump.distance(at + aside) - lump.distance(at - aside);
		}
		return Engine::Normalise(slope * 100.f);
	};
	std::vector<Vec3> own(solid.points.size()), flat(solid.points.size());
	std::vector<float> largest(solid.points.size());
	for (size_t i = 0; i < own.size(); ++i) own[i] = normalAt(Vec3(solid.points[i]));
	for (const Solid::Face& face : solid.faces) {
		Vec3 corners[3], inside[3];
		for (int k = 0; k < 3; ++k) corners[k] = Vec3(solid.points[face.points[k]]);
		const Vec3 middle = (corners[0] + corners[1] + corners[2]) / 3.f;
		for (int k = 0; k < 3; ++k) inside[k] = normalAt(glm::mix(middle, corners[k], 0.5f));
		constexpr float Same = 0.9995f; // 2°
		if (glm::dot(inside[0], inside[1]) < Same || glm::dot(inside[1], inside[2]) < Same) continue;
		const float area = glm::length(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
		// The largest flat face wins, unless its normal is over about 45° from the point's own.
		for (const uint32_t point : face.points)
			if (area > largest[point] && glm::dot(inside[0], own[point]) > 0.7f)
				largest[point] = area, flat[point] = inside[0];
	}
	for (Solid::Face& face : solid.faces)
		for (int k = 0; k < 3; ++k) {
			const uint32_t point = face.points[k];
			const Vec3 normal = largest[point] > 0 ? flat[point] : own[point];
			// A corner keeps its old normal if the new one is over about 72° away, as across a
			// sharp edge.
			if (glm::dot(normal, face.normals[k]) > 0.3f) face.normals[k] = normal;
		}
	return solid;
}

} // namespace Torvella::Models
