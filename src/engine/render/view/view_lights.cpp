/*
 * Picks the lights that matter to one view, gives each a numbered slot in the view's block, and
 * prepares the passes for the shadow maps of the sun and of spots. Choose works in a fixed order:
 * it gathers and, if need be, ranks the lamps, hands reserved slots to those that cast shadows,
 * then fills the free slots with the rest. LampsOn answers from the slots of the last Choose, so
 * it must come after it. Positions in the block and in the matrices are relative to the eye;
 * culling is done in world space.
 */
#include "engine/render/view/view_lights.h"

#include <bit>

#include "engine/render/environment.h"
#include "engine/render/light_colour.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine {

/// Radius of a lamp of ordinary size as it is mirrored in metal, m; of the sun at a distance of 1.
static constexpr float LampRadius = 0.04f, SunRadius = 0.012f;
/// What stands up to here before a cascade's box casts into it with its true depth, m; beyond, flattened.
static constexpr float CasterRoom = 30;
static constexpr float SpotNear = 0.03f; // m; nothing closer to the lamp casts; see lighting.glsl

// Expects a block whose lightKinds are zero: y and z only gain bits here, so bits left from an
// earlier view would stay set.
void ViewLights::Choose(const Sight& sight, ViewBlock& block, FewLamps* few) {
	sunMapSize = std::clamp(Quality::Current().shadowResolution, 64, 8192) / (few ? 2 : 1);
	chosen.clear();
	sun.clear();
	spots.clear();
	const Camera::Frustum frustum = FrustumOf(sight.toClip, sight.eye);
	for (const Light* light : RenderWorld::Get().lights) {
		if (!(light->intensity > 0) || !(light->layers & sight.layers)) continue;
		const Node& node = light->node();
		// Directional lights keep this infinite score, so a sort puts them before lamps that have
		// a place.
		LampInView one{light, node.Position(), node.ForwardAxis(), INFINITY};
		if (light->type != Light::Type::Directional) {
			if (!(light->range > 0) || !frustum.Sees(Box::FromCentre(one.position, Vec3(light->range * 2)))) continue;
			const Vec3 away = one.position - sight.eye;
			// The 1 keeps the score finite at the eye itself. Intensity 2 and range 10 at 3 m give
			// 20 / 10 = 2.
			one.score = light->intensity * light->range / (1 + glm::dot(away, away));
		}
		chosen.push_back(one);
	}
	if (few) few->Choose(sight, chosen, block);
	// Only when there are too many: a lamp that keeps its place keeps its shadow map.
	const auto shadowed =
		std::count_if(chosen.begin(), chosen.end(), [](const LampInView& one) { return one.light->shadows; });
	if (chosen.size() > ViewBlock::MaxLights || shadowed > ViewBlock::MaxSpotShadows)
		std::stable_sort(chosen.begin(), chosen.end(),
						 [](const LampInView& a, const LampInView& b) { return a.score > b.score; });
	if (chosen.size() > ViewBlock::MaxLights) chosen.resize(ViewBlock::MaxLights);

	uint32_t taken = 0; // slots in the block
	for (LampInView& one : chosen) {
		const Light& light = *one.light;
		if (!sight.shadows || !light.shadows || !(light.shadowStrength > 0)) continue;
		if (one.IsSun(sight) && sun.empty()) {
			AddCascades(one, sight, block, few);
			one.slot = ViewBlock::SunSlot;
			block.lightKinds.x = 1u << one.slot;
		} else if (light.type == Light::Type::Spot && !few && spots.size() < ViewBlock::MaxSpotShadows) {
			AddSpotMap(one, sight, block);
			// AddSpotMap has already added its map, so the first spot gets 32 - 1 = 31 and the
			// eighth 24, just above the sun's 23.
			one.slot = ViewBlock::MaxLights - int(spots.size());
			block.lightKinds.y |= 1u << one.slot;
		} else
			continue;
		taken |= 1u << one.slot;
	}
	for (LampInView& one : chosen) {
		if (one.slot < 0) {
			// The lowest free slot: with bits 0 to 23 taken it is 24. Reserved slots must all be
			// given out before this loop, or a plain lamp could sit in one.
			one.slot = std::countr_one(taken);
			taken |= 1u << one.slot;
			block.lightKinds.z |= 1u << one.slot;
		}
		Write(one, sight, block.lights[one.slot]);
	}
}

/// Whether a spot's cone touches the ball around the box.
static bool Lights(const Light& spot, Vec3 position, Vec3 direction, const Box& box) {
	const float half = std::clamp(spot.outerAngle, 0.1f, 179.f) * DegToRad / 2;
	const Vec3 away = box.Centre() - position;
	const float along = glm::dot(away, direction);
	const float aside = std::sqrt(std::max(glm::dot(away, away) - along * along, 0.f));
	// The left side is how far the ball's centre lies outside the cone's flank, negative inside.
	// With a half angle of 45°, 3 m along and 5 m aside give about 1.41, so a ball of radius 1.5
	// is lit.
	return aside * std::cos(half) - along * std::sin(half) <= glm::length(box.Size()) / 2;
}

uint32_t ViewLights::LampsOn(const Box& box, int layer) const {
	uint32_t bits = 0;
	for (const LampInView& one : chosen) {
		const Light& light = *one.light;
		if (!(light.layers >> (layer & 31) & 1)) continue;
		if (light.type != Light::Type::Directional && box.SquaredDistance(one.position) >= light.range * light.range)
			continue;
		if (light.type != Light::Type::Spot || Lights(light, one.position, one.direction, box)) bits |= 1u << one.slot;
	}
	return bits;
}

void ViewLights::Write(const LampInView& one, const Sight& sight, ViewBlock::Light& to) {
	const Light& light = *one.light;
	const bool directional = light.type == Light::Type::Directional;
	to.colour = Vec4(Vec3(ToLight(light.colour)) * light.intensity * one.share, 0);
	to.position = directional ? Vec4(0) : Vec4(one.position - sight.eye, 1 / (light.range * light.range));
	to.direction = Vec4(one.direction, (directional ? SunRadius : LampRadius) * std::max(light.shadowSoftness, 0.1f));
	to.cone = {0, 1, Clamp01(light.shadowStrength), std::clamp(light.shadowSoftness, 0.1f, 3.f)};
	if (light.type != Light::Type::Spot) return;
	const float outer = std::cos(std::clamp(light.outerAngle, 0.1f, 179.f) * DegToRad / 2);
	const float inner = std::cos(std::clamp(light.innerAngle, 0.f, 178.f) * DegToRad / 2);
	// A cosine times x plus y is 0 at the outer edge and 1 at the inner. For angles of 90° and
	// 60°, x is about 6.29 and y about -4.45. The lower limit keeps x finite when both angles are
	// equal.
	to.cone.x = 1 / std::max(inner - outer, 1e-3f);
	to.cone.y = -outer * to.cone.x;
}

/// From clip space to places and depths in the map.
static Mat4 ToMap(const Mat4& toLamp) {
	Mat4 half(1);
	// Halves x and y and adds half of w, so that -1..1 becomes 0..1 after the division by w. Depth
	// is 0..1 already and passes unchanged.
	half[0][0] = half[1][1] = half[3][0] = half[3][1] = 0.5f;
	return half * toLamp;
}

static uint64_t HashOf(const Mat4& matrix, Vec3 eye) {
	uint64_t hash = 1469598103934665603u;
	const auto add = [&](float value) { hash = (hash ^ std::bit_cast<uint32_t>(value)) * 1099511628211u; };
	// Takes the exact bits of each number, so the smallest change gives another hash. The eye
	// belongs to it because the matrix is relative to the eye.
	for (int i = 0; i < 16; ++i) add(matrix[i / 4][i % 4]);
	for (int i = 0; i < 3; ++i) add(eye[i]);
	return hash;
}

void ViewLights::AddCascades(const LampInView& one, const Sight& sight, ViewBlock& block, bool few) {
	const Quality& quality = Quality::Current();
	const int count = std::clamp(quality.shadowCascades, 1, ViewBlock::MaxCascades);
	const float start = std::max(sight.nearPlane, 0.01f);
	// Twice the start stands in both bounds, so the lower never exceeds the upper, as clamp
	// requires, and the range is never empty.
	const float end = std::clamp(quality.shadowDistance, start * 2, std::max(sight.farPlane, start * 2));

	// Where the view's four edges pass at the distances 0 and 1 along its axis.
	const glm::dmat4 back = glm::inverse(glm::dmat4(sight.toClip));
	glm::dvec3 edges[4][2];
	for (int i = 0; i < 4; ++i) {
		glm::dvec3 points[2];
		for (int far = 0; far < 2; ++far) {
			const glm::dvec4 point = back * glm::dvec4(i & 1 ? 1 : -1, i & 2 ? 1 : -1, far ? 0.9 : 0.0, 1);
			points[far] = glm::dvec3(point) / point.w;
		}
		const glm::dvec3 axis(sight.forward), ray = points[1] - points[0];
		const double along = std::max(glm::dot(ray, axis), 1e-9);
		// Both points lie on the edge's line, so sliding along it reaches the wanted distance. Any
		// other distance then follows from these two by a straight line.
		for (int far = 0; far < 2; ++far) edges[i][far] = points[0] + ray * ((far - glm::dot(points[0], axis)) / along);
	}

	const Node& node = one.light->node();
	const glm::dvec3 right(node.RightAxis()), up(node.UpAxis()), along(node.ForwardAxis()), eye(sight.eye);
	float from = 0;
	for (int i = 0; i < count; ++i) {
		const float part = float(i + 1) / float(count);
		// Between even steps and equal ratios.
		const float first = std::max(start, 0.5f);
		// With 4 cascades, first 0.5 and end 128, the even step is 32 and the ratio step 2, so the
		// first slice ends at 0.2 * 32 + 0.8 * 2 = 8; the others end at 19.2, 44.8 and 128.
		const float to = i + 1 == count ? end : Lerp(end * part, first * std::pow(end / first, part), 0.8f);
		// A ball around the slice: the map keeps its size however the camera turns.
		glm::dvec3 centre(0);
		for (const auto& edge : edges)
			for (const double distance : {from, to}) centre += (edge[0] + (edge[1] - edge[0]) * distance) / 8.0;
		double radius = 0;
		for (const auto& edge : edges)
			for (const double distance : {from, to})
				radius = std::max(radius, glm::length(edge[0] + (edge[1] - edge[0]) * distance - centre));
		// Rounded up to 1/32 so that tiny errors in the corners seldom change the texel size, on
		// which the steps below rest.
		radius = std::ceil(radius * 32) / 32;
		from = to;

		// Moved in whole texels only: edges of shadows stand still.
		const double texel = 2 * radius / sunMapSize;
		// Snapped in world space, then made relative to the eye again: with texels of 0.5, a
		// centre at 7.3 and the eye at 5 give 7 - 5 = 2.
		const double x = std::floor(glm::dot(centre + eye, right) / texel) * texel - glm::dot(eye, right);
		const double y = std::floor(glm::dot(centre + eye, up) / texel) * texel - glm::dot(eye, up);
		// A ball of radius 10 centred 100 along the light gets a box from 60 to 110, so the depth
		// is 50.
		const double nearest = glm::dot(centre, along) - radius - CasterRoom, depth = 2 * radius + CasterRoom;

		ShadowMap& map = sun.emplace_back();
		map.layer = i;
		for (int axis = 0; axis < 3; ++axis)
			map.toLamp[axis] = Vec4(right[axis] / radius, up[axis] / radius, along[axis] / depth, 0);
		map.toLamp[3] = Vec4(-x / radius, -y / radius, -nearest / depth, 1);
		map.lamp = HashOf(map.toLamp, sight.eye);
		map.pass.eye = sight.eye;
		map.pass.frustum = FrustumOf(map.toLamp, sight.eye);
		map.pass.frustum.planes[4] = Vec4(0, 0, 0, 1); // whatever stands nearer to the sun casts too
		map.pass.layers = sight.layers;
		map.pass.shadows = true;
		// Coarser land beside the road would shade itself, and its low walls would lose their shadows.
		map.pass.grain = {sight.eye, float(texel) * (few ? 2 : 1), true, few ? 4.f : 1.f};
		block.cascades[i] = ToMap(map.toLamp);
		block.cascadeTexel[i] = float(texel);
		block.cascadeDepth[i] = float(depth);
		// Also fills the entries after this one, so with fewer cascades the unused ends repeat the
		// last: 20, 100, 100, 100 for two.
		for (int rest = i; rest < ViewBlock::MaxCascades; ++rest) block.cascadeEnds[rest] = to;
	}
}

void ViewLights::AddSpotMap(const LampInView& one, const Sight& sight, ViewBlock& block) {
	const size_t index = spots.size();
	const Light& light = *one.light;
	// Two degrees wider than the cone, so its rim does not fall on the border of the map; the
	// limits keep the tangent finite.
	const float angle = std::clamp(light.outerAngle + 2, 5.f, 170.f) * DegToRad, side = std::tan(angle / 2);
	Mat4 lens(0);
	lens[0][0] = lens[1][1] = 1 / side;
	lens[2][2] = lens[2][3] = 1; // depth = 1 - near / distance
	lens[3][2] = -SpotNear;
	const Mat4 turn = glm::mat4_cast(glm::conjugate(light.node().Rotation()));

	ShadowMap& map = spots.emplace_back();
	map.layer = int(index);
	// Made without the eye, unlike a cascade's, so a moving camera leaves it as it is while lamp
	// and angle stay.
	map.lamp = light.id << 32 ^ light.node().TransformVersion() ^ uint64_t(light.outerAngle * 1000) << 40;
	map.toLamp = lens * turn * glm::translate(Mat4(1), sight.eye - one.position);
	map.pass.eye = sight.eye;
	map.pass.frustum = FrustumOf(map.toLamp, sight.eye);
	// The lens has no far end, its depth only nears 1, so this plane cuts at the lamp's range:
	// with range 10, a point 12 ahead gives -2.
	map.pass.frustum.planes[5] = Vec4(-one.direction, glm::dot(one.direction, one.position) + light.range);
	map.pass.layers = sight.layers;
	map.pass.shadows = true;
	block.spots[index] = ToMap(map.toLamp);
	// Width of a texel at 1 m from the lamp, for a map half as wide as the sun's: a 90° lens and a
	// sun map of 2048 give 2 / 1024.
	block.spotTexel[index] = 2 * side / float(sunMapSize / 2);
	map.pass.grain = {one.position, block.spotTexel[index], false};
}

} // namespace Torvella::Engine
